// Its lifecycle, and each frame.
#include "npc/movement/AINavMesh.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/queries.h"

void AINavMesh::created() {
    if (!AISceneObject) AISceneObject = &object();
    navMeshWalker::created();
    originalAIWalkSpeed = walkSpeed;
}

void AINavMesh::frame() {
    if (navMeshPaused) return goIdle();
    if (!bodyCanMove()) return halt();
    onGround = playerControllerManager->isPlayerOnGround();
    if (isJumpOver(1)) lookingPathAfterJump = false;
    if (checkingToResumeNavmesh) {
        if (!onGround && !swimsOrFloats()) return;
        if (agent) agent->setStopped(false);
        checkingToResumeNavmesh = usingSamplePosition = false;
        return;
    }
    if (playerControllerManager->isSwimModeActive()) return swim();
    const bool canPlan = agent && agent->isEnabled();
    // a jump is finished, target or not
    if (lookingPathAfterJump && canPlan) return moveNavMesh(agent->desiredVelocity() * navSpeed, false, false);
    if (partnerLocated && !partner) forgetPartner();
    updateGuideTarget();
    if (!currentTarget || !canPlan) {
        moveNavMesh({}, false, false);
        return goIdle();
    }
    updateTargetInfo();
    makeRoomForPartner();
    if (updateDestinationUnlessArrived()) return swimsOrFloats() ? drift() : walk();
    canReachCurrentTarget = true;  // it is close enough, even if the last path was incomplete
    arrive();
}

/// Not in a vehicle, and not while the game or a menu has stopped its body. The controller itself
/// blocks the rest.
bool AINavMesh::bodyCanMove() const {
    return playerControllerManager && frameTime() > 0 && !playerControllerManager->isPlayerDriving()
            && playerControllerManager->getAnimSpeedMultiplier() > 0;
}

/// Without weight it goes through the air: round the corners of the way on the ground below, or straight if there is none.
void AINavMesh::drift() {
    if (driftCornerTimer.restartIfDue()) driftCorner = findCornerBelow();
    moveNavMesh(normalized(driftCorner.value_or(currentTargetPosition) - currentPosition) * navSpeed, false, false);
}

std::optional<vector3> AINavMesh::findCornerBelow() const {
    constexpr float maxHeight = 20, reached = 0.3f;
    rayHit ground;
    navigationPath path;
    if (!findSolid(currentPosition + vector3::up, vector3::down, ground, maxHeight, layerMask::all, {&object().transform})
            || !findPath(ground.point, currentTargetPosition, path) || path.status != pathStatus::complete)
        return {};
    for (std::size_t i = 1; i + 1 < path.corners.size(); ++i)
        if (const vector3 corner = path.corners[i]; length(projectOnPlane(corner - currentPosition, vector3::up)) > reached) return corner;
    return {};
}

/// The navigation mesh has no water: swims straight to its target or the shore, where it climbs out.
void AINavMesh::swim() {
    const transform& ownTransform = object().transform;
    constexpr float floatingDepth = 1.6f;
    const vector3 toDestination = (currentTarget ? currentTarget->position() : chooseGround(floatingDepth, ownTransform.forward()))
            - ownTransform.position(),
                  flatOffset = projectOnPlane(toDestination, ownTransform.up());
    // waits beside a swimming friend
    const bool isBeside = currentTarget && targetIsFriendly && length(flatOffset) < 2 && dot(toDestination, ownTransform.up()) < 1;
    const vector3 direction =
            length(flatOffset) > 1 ? normalized(flatOffset) * (currentTarget && runFromTarget ? -1.f : 1.f) : ownTransform.forward();
    moveNavMesh(isBeside ? vector3() : direction, false, false);
}

/// The nearest walkable ground at that height above its feet, ahead first. Without any it goes on.
vector3 AINavMesh::chooseGround(float height, vector3 ahead) {
    if (!chosenPointTimer.restartIfDue()) return chosenPoint;
    const vector3 here = object().transform.position();
    for (float searchDistance = 2; searchDistance < 100; searchDistance *= 2)
        for (const float angle : {0.f, 45.f, -45.f, 90.f, -90.f, 135.f, -135.f, 180.f})
            if (findNearestWalkable(here + vector3::up * height + rotation::about(vector3::up, angle) * ahead * searchDistance, 1,
                        chosenPoint))
                return chosenPoint;
    return chosenPoint = here + ahead * 100;
}

void AINavMesh::goIdle() {
    usingSamplePosition = false;
    if (std::exchange(followingTarget, false)) {
        halt();
        if (agent) agent->resetPath();
    }
    tracker.reset();
    hidePath();
}

void AINavMesh::switchedOff() {
    AIMoveInput->strafeModeActive = AIMoveInput->lookAtTarget = lookingPathAfterJump = false;
    halt();
    goIdle();
}

void AINavMesh::pauseAI(bool state) {
    if (AIDead && !state) return logInformation("WARNING: trying to resume a dead AI", this);
    navMeshPaused = state;
    rangeToTargetReached = false;
    if (state) {
        AIMoveInput->lookAtTarget = lookingPathAfterJump = checkingToResumeNavmesh = false;
        halt();
        goIdle();
    }
    if (agent && agent->isEnabled() == state) {
        agent->setStopped(true);
        agent->setEnabled(!state);
        checkingToResumeNavmesh = !state;  // once it stands, swims or floats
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
    tracker.reset();
    eventOnAlive();
}

void AINavMesh::jumpEnded() {
    lookingPathAfterJump = navMeshPaused = false;
    if (!agent) return;
    agent->setEnabled(true);
    agent->completeLink();
    agent->setStopped(false);
}
