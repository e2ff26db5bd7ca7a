// Blows: who may strike, with which one, and how it goes until `resumeState` ends it.
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/remoteEventSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/matchPlayerToTargetSystem.h"

// Keys

bool grabbedObjectMeleeAttackSystem::playerIsBusy() const { return mainPlayerController && mainPlayerController->playerIsBusy(); }

void grabbedObjectMeleeAttackSystem::inputSetPressDownState() {
    logDebug("input activated");
    if (objectThrown) return inputThrowOrReturnObject();  // without it he can do nothing else
    const bool isWeaponReady = grabbedObjectMeleeAttackActive && !objectThrown && !cuttingModeActive;
    if (isWeaponReady && !areAttacksPaused() && !playerIsBusy()) setPressDownState();
}

/// Whatever has opened meanwhile: what the press began must end.
void grabbedObjectMeleeAttackSystem::inputSetPressUpState() {
    logDebug("input activated");
    if (grabbedObjectMeleeAttackActive) setPressUpState();
}

void grabbedObjectMeleeAttackSystem::setPressDownState() {
    attackKeyIsDown = true;
    if (const auto weaponInfo = currentGrabbedWeaponInfo; weaponInfo && weaponInfo->useEventsOnPressDownState)
        weaponInfo->eventOnPressDownState();
}

void grabbedObjectMeleeAttackSystem::setPressUpState() {
    attackKeyIsDown = false;
    if (const auto weaponInfo = currentGrabbedWeaponInfo; weaponInfo && weaponInfo->useEventsOnPressUpState)
        weaponInfo->eventOnPressUpState();
}

// Asked for

void grabbedObjectMeleeAttackSystem::activateGrabbedObjectMeleeAttack(const std::string& attackType) {
    if (!canStartAttack()) return;
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (weapon->resetIndexIfNotAttackAfterDelay && !attackInProcess
            && now() > lastTimeAttackComplete + weapon->delayToResetIndexAfterAttack)
        currentAttackIndex = 0;
    if (currentAttackIndex >= attackListCount) currentAttackIndex = 0;  // the weapon before had more
    const auto previousAttack = currentAttackInfo;
    const bool attackFound = trySelectAttack(attackType),
               lacksGround = attackFound && attackActivatedOnAir && currentAttackInfo->playerOnGroundToActivateAttack;
    if (lacksGround) {
        currentAttackIndex = std::max(currentAttackIndex - 1, 0);
        logDebug("cancel attack on air");
    }
    if (!attackFound || lacksGround) {
        if (attackInProcess) currentAttackInfo = previousAttack;  // that one goes on
        return;
    }
    const auto attack = currentAttackInfo;
    spendStamina(useStaminaOnAttackEnabled && weapon->objectUsesStaminaOnAttacks, attackStaminaStateName, attack->staminaUsedOnAttack,
            attack->customRefillStaminaDelayAfterUse);
    stopRangeAttacks();
    prepareDamage(*attack);
    if (!weapon || weapon != currentGrabPhysicalObjectMeleeAttackSystem) return;  // a listener has taken the weapon from him
    attackRoutine = runAttack(attack);
    if (!useAttackTypes) setNextAttackIndex();
}

bool grabbedObjectMeleeAttackSystem::canStartAttack() {
    if (!grabbedObjectMeleeAttackActive || objectThrown || cuttingModeActive) return false;
    if (areAttacksPaused() || playerIsBusy()) return false;
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (!weapon || weapon->attackInfoList.empty()) return false;
    attackActivatedOnAir = mainPlayerController && !mainPlayerController->isPlayerOnGround();
    if (attackActivatedOnAir && playerOnGroundToActivateAttack) return false;
    if (attackInputPausedForStamina && generalStaminaUseMultiplier > 0) {
        logDebug("Not enough stamina");
        return false;
    }
    if (!weapon->attacksEnabled || weapon->keepGrabbedObjectState) return false;
    if (now() < lastTimeAttackActive + weapon->minDelayBetweenAttacks) return false;
    if (weapon->onlyAttackIfNoPreviousAttackInProcess) return !attackInProcess;
    const bool isFirstAttack =
            currentAttackIndex == 0 && !attackInProcess;  // after the last blow of a row the first one only waits for its end
    return isFirstAttack || !currentAttackInfo || now() >= lastTimeAttackActive + currentAttackInfo->minDelayBeforeNextAttack;
}

bool grabbedObjectMeleeAttackSystem::trySelectAttack(const std::string& attackType) {
    const auto& attacks = currentGrabPhysicalObjectMeleeAttackSystem->attackInfoList;
    if (!useAttackTypes) {
        currentAttackInfo = attacks[currentAttackIndex];
        return true;
    }
    if (countAttacksOfType(attackType) == 1 && (attackInProcess || now() < lastTimeAttackComplete + 0.4f)) {
        logDebug("just one attack type available and it is in process, avoiding to play it again");
        return false;
    }
    for (int tries = 0; tries <= attackListCount; ++tries) {
        currentAttackInfo = attacks[currentAttackIndex];
        setNextAttackIndex();
        if (currentAttackInfo->attackType == attackType) return true;
    }
    return false;
}

int grabbedObjectMeleeAttackSystem::countAttacksOfType(const std::string& attackType) const {
    const auto& attacks = currentGrabPhysicalObjectMeleeAttackSystem->attackInfoList;
    return static_cast<int>(std::ranges::count_if(attacks, [&](const auto& attack) { return attack->attackType == attackType; }));
}

/// A random choice never takes the last attack, on purpose.
void grabbedObjectMeleeAttackSystem::setNextAttackIndex() {
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (weapon && weapon->useRandomAttackIndex) currentAttackIndex = randomIntBelow(0, attackListCount - 1);
    else if (++currentAttackIndex >= attackListCount) currentAttackIndex = 0;
}

void grabbedObjectMeleeAttackSystem::prepareDamage(const attackInfo& attack) {
    currentAttackCanBeBlocked = true;
    const int attackID = currentAttackIndex > 0 ? currentAttackIndex - 1 : attackListCount - 1;
    if (currentHitCombat) {
        currentHitCombat->setNewHitDamage(generalAttackDamageMultiplier * attack.attackDamage);
        currentHitCombat->setTriggerId(attackID);
    }
    const auto weaponInfo = currentGrabbedWeaponInfo;
    if (!weaponInfo || !weaponInfo->attacksCantBeBlocked) return;
    currentAttackCanBeBlocked = !contains(weaponInfo->attackIDCantBeBlockedList, attackID);
    if (currentHitCombat) currentHitCombat->setCustomDamageCanBeBlockedState(currentAttackCanBeBlocked);
    if (!currentAttackCanBeBlocked && useEventsOnAttackCantBeBlocked) eventOnAttackCantBeBlocked();
}

// Done

/// It counts as an attack from here on, though a block may still have to be cancelled first.
routine grabbedObjectMeleeAttackSystem::runAttack(shared<attackInfo> attack) {
    hitWindowRoutine.stop();
    if (currentHitCombat) currentHitCombat->setCurrentState(false);  // of the blow before
    if (blockActive) {
        disableBlockState();
        blockActivePreviously = true;
    }
    setState(states::attacking);
    lastTimeAttackActive = now();
    if (canCancelBlockToStartAttackActive) {
        logDebug("cancel block");
        if (mainAnimator) mainAnimator->setBool(cancelBlockReactionStateName, true);
        co_await seconds(0.3);
        if (mainAnimator) mainAnimator->setBool(cancelBlockReactionStateName, false);
        canCancelBlockToStartAttackActive = false;
        lastTimeAttackActive = now();
    }
    // or the blade would stay where it was last seen
    if (mainPlayerController) mainPlayerController->hold(playerController::held::animatedOffscreen, this);
    approachTarget(*attack);
    impactEffects.forgetLastSurface();
    checkEventsOnAttack(true);
    if (attack->useRemoteEvent) remoteEventSystem::callEvents(mainRemoteEventSystem, attack->remoteEventNameList);
    if (attack->useCustomAction && mainPlayerController && attackInProcess) {
        mainPlayerController->activateCustomAction(attack->customActionName);
        logDebug("attack activated :" + mainPlayerController->getCurrentActionName());
        const auto playerActions = mainPlayerController->mainPlayerActionSystem;
        // until he has rolled
        while (playerActions && playerActions->isCustomActionWaiting(attack->customActionName)) co_await nextFrame();
    }
    if (attackInProcess) hitWindowRoutine = runHitWindowsOf(attack);
    co_await seconds(attack->duration());
    if (damageTriggerInProcess && showDebugPrint) logInformation("damage in process, waiting to finish", this);
    co_await until([this] { return !damageTriggerInProcess; });
    lastTimeAttackComplete = now();
    resumeState();
    logDebug("end of attack");
    if (!blockActivePreviously || blockInputPaused) co_return;
    co_await seconds(0.3);
    if (blockActivePreviously && !blockInputPaused) setBlockActiveState(true);
}

void grabbedObjectMeleeAttackSystem::approachTarget(const attackInfo& attack) {
    if (!useMatchTargetSystemOnAttack || !mainMatchPlayerToTargetSystem) return;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    if (attack.useMatchPositionSystem) mainMatchPlayerToTargetSystem->activateMatchPosition(attack.matchPositionOffset);
    else if (weapon.useMatchPositionSystemOnAllAttacks || ignoreAttackSettingToMatchTarget)
        mainMatchPlayerToTargetSystem->activateMatchPosition(weapon.matchPositionOffsetOnAllAttacks);
}

void grabbedObjectMeleeAttackSystem::resumeState() {
    if (!attackInProcess) return;
    setState(states::ready);
    hitWindowRoutine.stop();
    if (currentHitCombat) currentHitCombat->setCurrentState(false);
    setHitCombatScale(originalHitCombatColliderSize);
    detachHitbox();
    stopRangeAttacks();
    // it didn't come to the swing
    if (std::exchange(canCancelBlockToStartAttackActive, false) && mainAnimator) mainAnimator->setBool(cancelBlockReactionStateName, false);
    if (mainMatchPlayerToTargetSystem) mainMatchPlayerToTargetSystem->stopMovement();
    if (mainPlayerController) mainPlayerController->letGo(playerController::held::animatedOffscreen, this);
    checkEventsOnAttack(false);
}

void grabbedObjectMeleeAttackSystem::disableCurrentAttackInProcess() {
    if (attackInProcess) {
        attackRoutine.stop();
        if (currentHitCombat) currentHitCombat->setIgnoreDetectedObjectsOnListState(false);
        lastTimeAttackComplete = now();
        blockActivePreviously = false;
        resumeState();
    }
    cancelThrowObject();  // what has left the hand flies on
}

void grabbedObjectMeleeAttackSystem::checkEventsOnAttack(bool state) {
    if (useEventsOnAttack) state ? eventOnAttackStart() : eventOnAttackEnd();
}

// Paused for a while

void grabbedObjectMeleeAttackSystem::disableMeleeAttackInputPausedStateWithDuration(float pauseDuration) {
    attackPauseRoutine = pauseAttacksFor(pauseDuration);
}

routine grabbedObjectMeleeAttackSystem::pauseAttacksFor(float pauseDuration) {
    const scopedFlag paused(timedAttackPauseActive, attackPauseRoutine);
    co_await seconds(pauseDuration);
}
