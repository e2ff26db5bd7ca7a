/*
 * Handles the dodging common to the fighting styles: sidesteps, rolls, pauses in attacking and the
 * check for friends in the line of attack. tryDefend() is the entry point; it tries a sidestep,
 * then a block, then a roll, and returns true while one of them should hold back an attack.
 * Sidesteps and rolls are planned on one call and carried out on a later one. A friend in the way
 * hastens the next sidestep.
 */
#include "npc/combat/combatBrain.h"
#include "abilities/abilities/dashSystem.h"
#include "damage/applyDamage.h"
#include "npc/brain/findObjectivesSystem.h"

bool combatBrain::tryDefend() {
    checkWalkState();
    if (walkActive || tryDefendWithBlock()) return true;
    checkRollState();
    // Also true right after checkRollState() has started a roll, as that sets the stamp, and until
    // minWaitTimeAfterRollActive is over.
    return canRoll() && !lastTimeRollActive.hasElapsed(minWaitTimeAfterRollActive);
}

void combatBrain::checkWalkState() {
    if (!randomWalkEnabled || walkActive || !isFreeToDodge()) return;
    rollCoolDownActive = !lastTimeRollActive.hasElapsed(0.7f);
    if (rollCoolDownActive) return;
    // The first call draws wait, duration and radius and returns; later calls keep these values
    // until resetRandomWalkState() clears the flag.
    if (!std::exchange(waitingWalkActive, true)) {
        currentWalkTime = randomIn(randomWalkWaitTime);
        currentWalkDuration = randomIn(randomWalkDuration);
        currentWalkRadius = randomIn(randomWalkRadius);
        return lastTimeWaitWalkActive.setToNow();
    }
    if (!lastTimeWaitWalkActive.hasElapsed(currentWalkTime)) return;
    walkActive = true;
    lastTimeWalkActive.setToNow();
    // The offset is the zero vector if noteFriendInWay() last found nobody in the way.
    mainFindObjectivesSystem->setRandomWalkPositionState(currentWalkRadius, friendInWayOffset);
}

void combatBrain::endFinishedSidestep() {
    // A sidestep ends when its time is up or when less than 0.5 of the way remains, whichever
    // comes first.
    if (walkActive
            && (lastTimeWalkActive.hasElapsed(currentWalkDuration) || mainFindObjectivesSystem->getRemainingDistanceToTarget() < 0.5f))
        resetRandomWalkState();
}

void combatBrain::resetRandomWalkState() {
    waitingWalkActive = false;
    lastTimeWalkActive.setToNow();
    // The radius 0 is sent only if a sidestep was under way.
    if (std::exchange(walkActive, false)) mainFindObjectivesSystem->setRandomWalkPositionState(0);
}

void combatBrain::checkRollState() {
    if (!canRoll() || walkActive || !isFreeToDodge()) return;
    if (!isEnemyInRange()) {
        // Out of range a planned roll is forgotten, so it cannot go off the moment the enemy comes
        // near again.
        waitingRollActive = false;
        return lastTimeRollActive.clear();
    }
    if (waitingRollActive) {
        if (!lastTimeWaitRollActive.hasElapsed(currentRollWaitTime)) return;
        const vector2 direction = rollMovementDirectionList[randomIndexExceptLast(rollMovementDirectionList)];
        // Clears the plan and stamps the time before the dash, so the next roll has to be planned
        // afresh.
        resetRollState();
        return mainDashSystem->activateDashStateWithCustomDirection({direction.x, direction.y, 0});
    }
    if (!canScheduleDefence(defence::roll, lastTimeRollActive)) return;
    currentRollWaitTime = randomIn(randomRollWaitTime);
    waitingRollActive = true;
    lastTimeWaitRollActive.setToNow();
    onDefenceScheduled();
}

void combatBrain::resetRollState() {
    waitingRollActive = false;
    // Any reset counts as a roll just made, which delays sidesteps and blocks that wait on this
    // stamp.
    lastTimeRollActive.setToNow();
}

void combatBrain::resetStates() {
    resetRandomWalkState();
    resetRollState();
}

void combatBrain::pauseAttackDuringXTime(float newDuration) {
    currentPauseAttackStateDuration = newDuration;
    lastTimeAttackPauseWithDuration.setToNow();
    attackStatePaused = true;
    if (showDebugPrint) logInformation("Pause attack", this);
}

// The pause ends here, when somebody asks, and not by itself; until then attackStatePaused stays
// set.
bool combatBrain::checkIfAttackPaused() {
    if (attackStatePaused && lastTimeAttackPauseWithDuration.hasElapsed(currentPauseAttackStateDuration))
        attackStatePaused = false, currentPauseAttackStateDuration = 0;
    return attackStatePaused;
}

bool combatBrain::noteFriendInWay() {
    const findObjectivesSystem& brain = *mainFindObjectivesSystem;
    // Needs a target: targetToAttack is dereferenced without a test.
    const vector3 here = object().transform.position(), enemyOffset = brain.targetToAttack->transform.position() - here;
    const auto friendInWay = std::ranges::find_if(brain.notEnemies, [&](const ref<sceneObject>& character) {
        return character && wouldHitBystander(character->transform.position() - here, enemyOffset) && !contains(brain.enemies, character)
                && !applyDamage::checkIfDead(character);  // factions change
    });
    const bool isBlocked = friendInWay != brain.notEnemies.end();
    friendInWayOffset = isBlocked ? (*friendInWay)->transform.position() - here : vector3();
    // Makes a sidestep that is already waiting due at once, to get clear of the friend.
    if (isBlocked) currentWalkTime = 0;
    return isBlocked;
}

bool combatBrain::wouldHitBystander(vector3 bystanderOffset, vector3 enemyOffset) const {
    // Projects the bystander onto the line to the enemy. With the enemy 5 ahead, somebody 3 ahead
    // and 0.5 aside is in the way; at 0.8 aside, or behind the NPC, he is not.
    const vector3 direction = normalized(enemyOffset);
    const float along = dot(bystanderOffset, direction);
    return along > 0 && along < length(enemyOffset) && distance(bystanderOffset, direction * along) < 0.7f;
}
