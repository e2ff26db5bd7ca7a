#include "core/MVX_Utils.h"
#include "platform/audio/soundSource.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerWeaponSystem::setWeaponCarryState(bool thirdPersonCarry, bool firstPersonCarry) {
    initializeComponents();  // it may be drawn before its own start
    const bool wasCarried = carryingWeapon(),
               wasInFirstPerson = isSeenInFirstPerson(carryingWeaponInThirdPerson, carryingWeaponInFirstPerson);
    const bool silent = std::exchange(pauseDrawKeepWeaponSounds, false);
    carryingWeaponInThirdPerson = thirdPersonCarry;
    carryingWeaponInFirstPerson = firstPersonCarry;
    const bool isCarried = carryingWeapon();
    checkParableTrayectory(false, firstPersonCarry);
    if (!isCarried) letGo();
    checkWeaponAbility(false);
    callCarryEvents(thirdPersonCarry, firstPersonCarry, wasInFirstPerson);

    const weaponInfo& s = weaponSettings;
    if (silent || !s.useSoundOnDrawKeepWeapon) return;
    if (isCarried) playSound(s.drawWeaponSound);
    else if (wasCarried) playSound(s.keepWeaponSound);
}

void playerWeaponSystem::setWeaponAimState(bool thirdPersonAim, bool firstPersonAim) {
    const bool wasInFirstPerson = isSeenInFirstPerson(aimingInThirdPerson, aimingInFirstPerson);
    aimingInThirdPerson = thirdPersonAim;
    aimingInFirstPerson = firstPersonAim;
    if (isAimingWeapon() && needsAutomaticReload()) manualReload();

    updateParableVisibility();
    if (carryingWeaponInThirdPerson) checkWeaponAbility(false);
    if (isAimingWeapon()) lastTimeAimWeapon.setToNow();
    else if (!locatedEnemies.empty()) stopMarking();
    callAimEvents(thirdPersonAim, firstPersonAim, wasInFirstPerson);
    checkSniperSightUsedOnWeapon();
}

/// Shown in first person until the weapon is aimed, in third from then on.
void playerWeaponSystem::updateParableVisibility() {
    checkParableTrayectory(carryingWeaponInThirdPerson && aimingInThirdPerson, carryingWeaponInFirstPerson && !aimingInFirstPerson);
}

/// Told for both views: the player may have just left the one with the sight.
void playerWeaponSystem::checkSniperSightUsedOnWeapon() {
    const bool sightInFirstPerson = weaponSettings.sniperSightFirstPersonEnabled,
               sightInThirdPerson = weaponSettings.sniperSightThirdPersonEnabled;
    if (sightInFirstPerson || sightInThirdPerson)
        IKWeaponManager->checkSniperSightUsedOnWeapon((sightInFirstPerson && aimingInFirstPerson)
                || (sightInThirdPerson && aimingInThirdPerson));
}

void playerWeaponSystem::checkParableTrayectory(bool usingThirdPerson, bool usingFirstPerson) {
    showOrHideParable(parable, usingThirdPerson, usingFirstPerson);
}

void playerWeaponSystem::setCurrentWeaponState(bool state) {
    currentWeapon = state;
    if (!state) lastTimeWeaponActive.setToNow();
    if (!(state ? useAbilitiesListToEnableOnWeapon : useAbilitiesListToDisableOnWeapon)) return;
    MVX_Utils::enableOrDisableAbilityGroupByName(&playerControllerSceneObject->transform, state,
            state ? abilitiesListToEnableOnWeapon : abilitiesListToDisableOnWeapon);
}

void playerWeaponSystem::checkEventsOnWeaponActivatedOrDeactivated(bool state) {
    if (state) callEventIf(weaponSettings.useEventOnWeaponActivated, weaponSettings.eventOnWeaponActivated);
    else callEventIf(weaponSettings.useEventOnWeaponDeactivated, weaponSettings.eventOnWeaponDeactivated);
}

void playerWeaponSystem::setUsingDualWeaponState(bool state) {
    usingDualWeapon = state;
    if (!state) callEventIf(useEventOnSetSingleWeapon, eventOnSetSingleWeapon);
}

void playerWeaponSystem::setUsingRightHandDualWeaponState(bool state) {
    usingRightHandDualWeapon = state;
    callEventIf(useEventOnSetDualWeapon, state ? eventOnSetRightWeapon : eventOnSetLeftWeapon);
}

bool playerWeaponSystem::weaponIsMoving() const { return IKWeaponManager->moving; }

bool playerWeaponSystem::isWeaponOnRecoil() const { return IKWeaponManager->weaponOnRecoil; }

void playerWeaponSystem::checkMeleeAttackShakeInfo() {
    const IKWeaponSystem& rig = *IKWeaponManager;
    if (weaponsManager->carryingWeaponInFirstPerson && rig.firstPersonWeaponInfo->useMeleeAttackShakeInfo)
        weaponsManager->setHeadBobShotShakeState(rig.firstPersonMeleeAttackShakeInfo);
    if (weaponsManager->carryingWeaponInThirdPerson && rig.thirdPersonWeaponInfo->useMeleeAttackShakeInfo)
        weaponsManager->setHeadBobShotShakeState(rig.thirdPersonMeleeAttackShakeInfo);
}

void playerWeaponSystem::resetWeaponMeshTransform() { weaponSettings.weaponMesh->transform.setLocalPose({}, {}); }

void playerWeaponSystem::playSound(ref<soundClip> clipToPlay) {
    if (!playSoundPaused && weaponEffectsSource) weaponEffectsSource->playOnce(clipToPlay);
}

bool playerWeaponSystem::canUseSecondaryAction() const {
    return !weaponSettings.useSecondaryActionsOnlyAimingThirdPerson || isFirstPersonActive() || aimingInThirdPerson;
}

void playerWeaponSystem::activateSecondaryAction() {
    callEventIf(weaponSettings.useSecondaryAction && canUseSecondaryAction(), weaponSettings.secondaryAction);
}

void playerWeaponSystem::activateSecondaryActionOnDownPress() {
    callEventIf(weaponSettings.useSecondaryActionOnDownPress && canUseSecondaryAction(), weaponSettings.secondaryActionOnDownPress);
}

void playerWeaponSystem::activateSecondaryActionOnUpPress() {
    callEventIf(weaponSettings.useSecondaryActionOnUpPress && canUseSecondaryAction(), weaponSettings.secondaryActionOnUpPress);
}

void playerWeaponSystem::activateSecondaryActionOnUpHold() {
    callEventIf(weaponSettings.useSecondaryActionOnHoldPress && canUseSecondaryAction(), weaponSettings.secondaryActionOnHoldPress);
}

static void callActionEvent(IKWeaponSystem& rig, bool isEnabled, const event<>& action) {
    if (!isEnabled) return;
    rig.setLastTimeMoved();
    action();
}

void playerWeaponSystem::activateForwardAcion() {
    callActionEvent(*IKWeaponManager, weaponSettings.useForwardActionEvent, weaponSettings.forwardActionEvent);
}

void playerWeaponSystem::activateBackwardAcion() {
    callActionEvent(*IKWeaponManager, weaponSettings.useBackwardActionEvent, weaponSettings.backwardActionEvent);
}
