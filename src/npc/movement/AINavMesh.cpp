// Its life: start, rest, death; and what it does each frame.
#include "npc/movement/AINavMesh.h"
#include "character/locomotion/playerController.h"

void AINavMesh::created() {
    if (!AISceneObject) AISceneObject = &object();
    navMeshWalker::created();
    originalAIWalkSpeed = walkSpeed;
}

void AINavMesh::frame() {
    if (navMeshPaused) return idle();
    if (!bodyCanWalk()) return halt();
    onGround = playerControllerManager->isPlayerOnGround();
    if (updateLanding(1)) lookingPathAfterJump = false;
    if (checkingToResumeNavmesh) {
        if (!onGround) return;
        if (agent) agent->setStopped(false);
        checkingToResumeNavmesh = usingSamplePosition = false;
        return;
    }
    if (playerControllerManager->isSwimModeActive()) return swim();
    const bool canPlan = agent && agent->isEnabled();
    if (lookingPathAfterJump && canPlan) return moveNavMesh(agent->desiredVelocity() * navSpeed, false, false);     // to its end, target or not
    if (partnerLocated && !partner) forgetPartner();
    updateGuideTarget();
    if (!currentTarget || !canPlan) {
        moveNavMesh({}, false, false);
        return idle();
    }
    updateDistances();
    leaveSpace();
    if (updateDestination()) return walk();
    canReachCurrentTarget = true;              // or a marksman who finds his foe close by takes him for out of reach
    arrive();
}
/// Whoever has woken it: not in a vehicle, and not while the game or a menu has stopped its body. What else holds the body
/// holds its legs as well.
bool AINavMesh::bodyCanWalk() const {
    return playerControllerManager && frameTime() > 0 && !playerControllerManager->isPlayerDriving() && playerControllerManager->getAnimSpeedMultiplier() > 0;
}
/// No way leads out of the water: straight to its foe or friend, or to the shore, until it climbs out at the edge.
void AINavMesh::swim() {
    const transform& body = object().transform;
    const vector3 toPlace = (currentTarget ? currentTarget->position() : chooseShore()) - body.position(), there = projectOnPlane(toPlace, body.up());
    const bool isBeside = currentTarget && targetIsFriendly && length(there) < 2 && dot(toPlace, body.up()) < 1;       // and he swims, too
    const vector3 ahead = length(there) > 1 ? normalized(there) * (currentTarget && runFromTarget ? -1.f : 1.f) : body.forward();
    moveNavMesh(isBeside ? vector3() : ahead, false, false);
}
/// Ground about as high as the water, near him before far, and ahead before aside. Where there is none he swims on.
vector3 AINavMesh::chooseShore() {
    if (!destinationTimer.restartIfDue()) return chosenDestination;
    const transform& body = object().transform;
    constexpr float floatHeight = 1.6f;
    for (float searchDistance = 2; searchDistance < 100; searchDistance *= 2)
        for (const float angle : {0.f, 45.f, -45.f, 90.f, -90.f, 135.f, -135.f, 180.f})
            if (nearestWalkable(body.position() + vector3::up * floatHeight + rotation::about(vector3::up, angle) * body.forward() * searchDistance, 1, chosenDestination)) return chosenDestination;
    return chosenDestination = body.position() + body.forward() * 100;
}
void AINavMesh::idle() {
    usingSamplePosition = false;
    if (std::exchange(followingTarget, false)) {
        halt();
        if (agent) agent->resetPath();
    }
    tracker.forget();
    hidePath();
}
void AINavMesh::switchedOff() {
    AIMoveInput->strafeModeActive = AIMoveInput->lookAtTarget = lookingPathAfterJump = false;
    halt();
    idle();
}

void AINavMesh::pauseAI(bool state) {
    if (AIDead && !state) return logInformation("WARNING: trying to resume a dead AI", this);
    navMeshPaused = state;
    rangeToTargetReached = false;
    if (state) {
        AIMoveInput->lookAtTarget = lookingPathAfterJump = checkingToResumeNavmesh = false;
        halt();
        idle();
    }
    if (agent && agent->isEnabled() == state) {
        agent->setStopped(true);
        agent->setEnabled(!state);
        checkingToResumeNavmesh = !state;      // once it stands
    }
    (state ? eventToPauseAI : eventToResumeAI)();
}
void AINavMesh::setAIStateToDead() {
    AIDead = true;
    eventOnDeath();
}
void AINavMesh::setAIStateToAlive() {
    AIDead = false;
    if (agent) agent->resetPath();
    tracker.forget();
    eventOnAlive();
}
void AINavMesh::jumpEnded() {
    lookingPathAfterJump = navMeshPaused = false;
    if (!agent) return;
    agent->setEnabled(true);
    agent->completeLink();
    agent->setStopped(false);
}
