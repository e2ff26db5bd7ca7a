#include "npc/combat/fightRhythm.h"
#include "abilities/abilities/dashSystem.h"
#include "damage/applyDamage.h"
#include "npc/brain/findObjectivesSystem.h"

bool fightRhythm::defend() {
    checkWalkState();
    if (walkActive || isGuarding()) return true;
    checkRollState();
    return rolls() && !lastTimeRollActive.isOver(minWaitTimeAfterRollActive);
}

void fightRhythm::checkWalkState() {
    if (!randomWalkEnabled || walkActive || !mayStepAside()) return;
    rollCoolDownActive = !lastTimeRollActive.isOver(0.7f);
    if (rollCoolDownActive) return;
    if (!std::exchange(waitingWalkActive, true)) {
        currentWalkTime = drawn(randomWalkWaitTime);
        currentWalkDuration = drawn(randomWalkDuration);
        currentWalkRadius = drawn(randomWalkRadius);
        return lastTimeWaitWalkActive.set();
    }
    if (!lastTimeWaitWalkActive.isOver(currentWalkTime)) return;
    walkActive = true;
    lastTimeWalkActive.set();
    mainFindObjectivesSystem->setRandomWalkPositionState(currentWalkRadius, friendInTheWay);
}
void fightRhythm::endWalkInTime() {
    if (walkActive && (lastTimeWalkActive.isOver(currentWalkDuration) || mainFindObjectivesSystem->getRemainingDistanceToTarget() < 0.5f)) resetRandomWalkState();
}
void fightRhythm::resetRandomWalkState() {
    waitingWalkActive = false;
    lastTimeWalkActive.set();
    if (std::exchange(walkActive, false)) mainFindObjectivesSystem->setRandomWalkPositionState(0);
}

void fightRhythm::checkRollState() {
    if (!rolls() || walkActive || !mayStepAside()) return;
    if (!isInRange()) {
        waitingRollActive = false;
        return lastTimeRollActive.forget();
    }
    if (waitingRollActive) {
        if (!lastTimeWaitRollActive.isOver(currentRollWaitTime)) return;
        const vector2 way = rollMovementDirectionList[drawnIndex(rollMovementDirectionList)];
        resetRollState();
        return mainDashSystem->activateDashStateWithCustomDirection({way.x, way.y, 0});
    }
    if (!mayPlan(defences::roll, lastTimeRollActive)) return;
    currentRollWaitTime = drawn(randomRollWaitTime);
    waitingRollActive = true;
    lastTimeWaitRollActive.set();
    planned();
}
void fightRhythm::resetRollState() {
    waitingRollActive = false;
    lastTimeRollActive.set();
}
void fightRhythm::resetStates() {
    resetRandomWalkState();
    resetRollState();
}

void fightRhythm::pauseAttackDuringXTime(float newDuration) {
    currentPauseAttackStateDuration = newDuration;
    lastTimeAttackPauseWithDuration.set();
    attackStatePaused = true;
    if (showDebugPrint) logInformation("Pause attack", this);
}
bool fightRhythm::isAttackPaused() {
    if (attackStatePaused && lastTimeAttackPauseWithDuration.isOver(currentPauseAttackStateDuration)) attackStatePaused = false, currentPauseAttackStateDuration = 0;
    return attackStatePaused;
}

bool fightRhythm::sparesFriend() {
    const findObjectivesSystem& brain = *mainFindObjectivesSystem;
    const vector3 here = object().transform.position(), foe = brain.targetToAttack->transform.position() - here;
    const auto inTheWay = std::ranges::find_if(brain.notEnemies, [&](const ref<sceneObject>& who) {
        return who && wouldHit(who->transform.position() - here, foe) && !contains(brain.enemies, who) && !applyDamage::checkIfDead(who);      // sides change
    });
    const bool isAny = inTheWay != brain.notEnemies.end();
    friendInTheWay = isAny ? (*inTheWay)->transform.position() - here : vector3();
    if (isAny) currentWalkTime = 0;
    return isAny;
}
bool fightRhythm::wouldHit(vector3 bystander, vector3 foe) const {
    const vector3 way = normalized(foe);
    const float along = dot(bystander, way);
    return along > 0 && along < length(foe) && distance(bystander, way * along) < 0.7f;
}
