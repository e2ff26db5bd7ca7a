// The triggers: of one weapon, or of each of two. A press may first draw it or raise it for the shot; then one tap is still one shot.
#include "blocks/aimRay.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/physics/queries.h"
#include "platform/scene/sceneObject.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

constexpr float justDrawn = 0.2f;                       // seconds

playerWeaponsManager::trigger playerWeaponsManager::of(triggers which) {
    if (which == triggers::right) return {currentRightIKWeapon, currentRightWeaponSystem, shootingRightWeapon, holdRightShootActive, rightShotWaits, holdShootRightWeaponRoutine};
    if (which == triggers::left) return {currentLeftIkWeapon, currentLeftWeaponSystem, shootingLeftWeapon, holdLeftShootActive, leftShotWaits, holdShootLeftWeaponRoutine};
    return {currentIKWeapon, currentWeaponSystem, shootingSingleWeapon, holdShootActive, singleShotWaits, holdShootWeaponRoutine};
}
bool playerWeaponsManager::isTriggerHeard(triggers which) {
    const bool isOn = generalWeaponsInputActive && fireWeaponsInputActive && shootWeaponEnabled;
    return isOn && usingDualWeapon == (which != triggers::single) && canUseWeaponsInput();
}
bool playerWeaponsManager::mayFire() const {
    const bool isRaised = aimingInThirdPerson || carryingWeaponInFirstPerson;
    const bool isReady = isUsingWeapons() && (isRaised || canFireWeaponsWithoutAiming);
    return (isReady || drawWeaponIfFireButtonPressed) && cursorLocked && !weaponsAreMoving();
}
bool playerWeaponsManager::isReadyToFire(triggers which) {
    if (!of(which).weapon->carryingWeapon || of(which).weapon->moving) return false;
    if (!isThirdPersonView) return carryingWeaponInFirstPerson;
    return aimingInThirdPerson && (which == triggers::single ? currentWeaponWithHandsInPosition() : currentDualWeaponWithHandsInPosition(which == triggers::right));
}
bool playerWeaponsManager::aimForShot() {
    if (!isUsingWeapons()) {
        if (drawWeaponIfFireButtonPressed && !currentIKWeapon->moving) drawOrKeepWeapon(true);
        return false;
    }
    if (!carryingWeaponInThirdPerson || !canFireWeaponsWithoutAiming || playerManager->playerNavMeshEnabled) return true;
    if (aimingInThirdPerson) {
        if (checkToKeepWeaponAfterAimingWeaponFromShooting) aimFor(aims::shot);
        return true;
    }
    if (useQuickDrawWeapon && now() <= lastTimeDrawWeapon + justDrawn) return true;
    aimFor(playerManager->isPlayerMovingOn3dWorld() ? aims::shot : aims::afterShotOnLine);
    aimCurrentWeapon(true);
    if (!aimingInThirdPerson) aimFor(aims::none);       // the hands have not got it yet
    return true;
}

void playerWeaponsManager::press(triggers which, bool holdingButton) {
    const trigger its = of(which);
    if (holdingButton) {
        if (!isTriggerHeard(which)) return;
        hold(which, true);
        its.shotWaits = true;
        const weaponInfo& settings = its.gun->weaponSettings;
        if (mayFire() && aimForShot() && (!settings.automatic || settings.useBurst)) fireWaitingShot(which);     // others begin with the next step
        return;
    }
    hold(which, false);
    if (!its.weapon || usingDualWeapon == (which == triggers::single)) {        // other weapons have come up meanwhile
        its.shooting = its.shotWaits = false;
        return;
    }
    if (!its.shotWaits) pull(which, false);
    if (!aimingWeaponFromShooting || isAnyTriggerHeld()) return;
    if (aimingInThirdPerson) aimFor(aims::afterShot);
    else if (now() < lastTimeDrawWeapon + justDrawn) disableFreeFireModeState();
    else aimFor(aims::none);
}
void playerWeaponsManager::goOnHolding(triggers which) {
    const trigger its = of(which);
    if (!isTriggerHeard(which)) {
        if (!its.isHeld) return;
        hold(which, false);
        return pull(which, false);
    }
    if (its.weapon->isReloadingWeapon() || its.gun->isWeaponReloading()) {
        if (its.isHeld) hold(which, false);
        return;
    }
    if (!mayFire() || !aimForShot() || !isReadyToFire(which)) return;
    const weaponInfo& settings = its.gun->weaponSettings;
    if (!settings.automatic) its.gun->checkWeaponAbilityHoldButton();
    else if (!settings.useBurst) pull(which, true);
}
/// The key of a trigger that a blow or a new magazine has ended; what its press began goes on by itself.
void playerWeaponsManager::keepDown(triggers which) { if (!of(which).isHeld) goOnHolding(which); }
void playerWeaponsManager::hold(triggers which, bool state) {
    if (which == triggers::right) setHoldRightShootWeaponState(state);
    else if (which == triggers::left) setHoldLeftShootWeaponState(state);
    else setHoldShootWeaponState(state);
}
void playerWeaponsManager::pull(triggers which, bool state) {
    const trigger its = of(which);
    if (!its.gun) return;
    if (!state) {
        its.shooting = its.shotWaits = false;
        if (isTriggerHeard(which)) its.gun->shootWeapon(isThirdPersonView, false);
        else its.gun->letGo();                          // it fires nothing, but nothing goes on without the button
        return;
    }
    if (playerIsBusy() || its.gun->isShootingBurst()) return;
    if (std::exchange(its.weapon->cursorHidden, false)) enableOrDisableGeneralWeaponCursor(true);
    disablePlayerRunningState();
    its.shooting = !its.gun->isWeaponReloading() && its.gun->getProjectilesInMagazine() >= 1;
    its.gun->shootWeapon(isThirdPersonView, true);
    lastTimeFired = lastTimeWeaponUsed = now();
    checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(its.gun->getWeaponNumberKey());
    its.gun->checkWeaponAbilityHoldButton();
}
/// A press fires as soon as the weapon is up: a tap that has raised it, or one that is held until the hands have it.
void playerWeaponsManager::fireWaitingShot(triggers which) {
    const trigger its = of(which);
    its.shotWaits = its.shotWaits && usingDualWeapon == (which != triggers::single);       // a pair may have ended before it was up
    if (!its.shotWaits) return;
    const bool isUp = mayFire() && isReadyToFire(which);
    if (!isUp && (aimingInThirdPerson || its.isHeld)) return;
    its.shotWaits = false;
    if (!isUp || !isTriggerHeard(which)) return;
    pull(which, true);
    if (!its.isHeld) pull(which, false);
}
void playerWeaponsManager::releaseTriggers() {
    holdingDropButtonToIncreaseForce = false;           // nor is anything thrown
    for (const triggers which : {triggers::single, triggers::right, triggers::left}) {
        hold(which, false);
        pull(which, false);
    }
}

void playerWeaponsManager::inputHoldOrReleaseShootWeapon(bool holdingButton) { press(triggers::single, holdingButton); }
void playerWeaponsManager::inputHoldShootWeapon() { keepDown(triggers::single); }
void playerWeaponsManager::shootWeapon(bool state) { pull(triggers::single, state); }
void playerWeaponsManager::setHoldShootWeaponState(bool state) {
    holdShootWeaponRoutine.stop();
    if (state) holdShootWeaponRoutine = updateHoldShootWeaponRoutine();
}
routine playerWeaponsManager::updateHoldShootWeaponRoutine() { return updateHeld(triggers::single); }
routine playerWeaponsManager::updateHeld(triggers which) {
    const trigger its = of(which);
    const whileRunning holds(its.isHeld, its.holding);
    for (;;) {
        co_await afterStep();
        goOnHolding(which);
    }
}
void playerWeaponsManager::resetWeaponFiringAndAimingIfPlayerDisabled() {
    if (!weaponsModeActive) return;
    const bool wasUpForShot = isUsingFreeFireMode() || checkToKeepWeaponAfterAimingWeaponFromShooting2_5d;
    disableFreeFireModeState();
    if (wasUpForShot) leaveAim();
    releaseTriggers();
}

// Up for a shot only

void playerWeaponsManager::enableFreeFireModeState() { aimFor(aims::shot); }
void playerWeaponsManager::disableFreeFireModeState() {
    aimFor(aimModeInputPressed ? aims::asked : aims::none);
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    if (aimingInThirdPerson) return;
    checkSetExtraRotationRoutine(false);
    if (!upperBodyRotationManager) return;
    upperBodyRotationManager->enableOrDisableIKUpperBody(false);
    upperBodyRotationManager->setCurrentBodyRotation(extraRotation);
}
void playerWeaponsManager::checkForDisableFreeFireModeAfterStopFiring() {
    if (!aimingInThirdPerson || !(checkToKeepWeaponAfterAimingWeaponFromShooting || (checkToKeepWeaponAfterAimingWeaponFromShooting2_5d && !isAnyTriggerHeld()))) return;
    if (reloadingWithAnimationActive || singleShotWaits || rightShotWaits || leftShotWaits) setLastTimeFired();
    if (now() > lastTimeFired + timeToStopAimAfterStopFiring) disableFreeFireModeAfterStopFiring();
}
void playerWeaponsManager::disableFreeFireModeAfterStopFiring() {
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    aimCurrentWeapon(false);
}

// By itself at enemies, and never at friends

/// What one looks at, ahead of one's own body.
bool playerWeaponsManager::lookAhead(float reach, layerMask layers) {
    if (!mainCameraTransform) return false;
    const ray view = aimRay(*mainCameraTransform, object().transform.position());
    return findSolid(view.origin, view.direction, hit, reach, layers);
}
bool playerWeaponsManager::looksAtTag(float reach, layerMask layers, const std::vector<std::string>& tags, bool anythingOfLayers, bool anybodyOfLayers) {
    if (!lookAhead(reach, layers)) return false;
    const auto isListed = [&](const sceneObject& o) { return std::find(tags.begin(), tags.end(), o.tag()) != tags.end(); };
    const auto somebody = applyDamage::getCharacterOrVehicle(hit.object);
    if (somebody == &object()) return false;
    return somebody ? anybodyOfLayers || isListed(*somebody) : anythingOfLayers || isListed(*hit.object);
}
void playerWeaponsManager::checkAutoShootOnTag() {
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    const bool isUp = aimingInThirdPerson || carryingWeaponInFirstPerson;
    const bool shoots = s.autoShootOnTag && canUseWeaponsInput() && isUp
        && looksAtTag(s.maxDistanceToRaycast, s.layerToAutoShoot, s.autoShootTagList, s.shootAtLayerToo, false);
    if (!shoots && (!autoShooting || isAnyTriggerHeld())) return;
    autoShooting = shoots;
    if (usingDualWeapon) shootDualWeapon(shoots, false, true);
    else shootWeapon(shoots);
}
void playerWeaponsManager::checkAvoidShootOnTag() {
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    const bool isRaised = (carryingWeaponInThirdPerson && aimingInThirdPerson) || carryingWeaponInFirstPerson;
    avoidShootCurrentlyActive = s.avoidShootAtTag && isRaised && looksAtTag(s.avoidShootMaxDistanceToRaycast, s.layertToAvoidShoot, s.avoidShootTagList,
        s.avoidShootAtLayerToo, s.avoidShootAtLayerToo);
    if (std::exchange(avoidShootPreviouslyActive, avoidShootCurrentlyActive) == avoidShootCurrentlyActive) return;
    shootWeaponEnabled = !avoidShootCurrentlyActive;
    const bool lowers = avoidShootCurrentlyActive && s.useLowerPositionOnAvoidShoot && !carryWeaponInLowerPositionActive;
    if (lowers || loweredBeforeFriend) carryWeaponInLowerPositionActive = loweredBeforeFriend = lowers;
}
void playerWeaponsManager::checkIfCanMarkTargets() {
    const playerWeaponSystem& gun = *currentWeaponSystem;
    if (!canMarkTargets || !gun.canMarkTargets || !playerScreenObjectivesManager) return;
    const bool marksOutside = gun.canMarkTargetsOnThirdPerson && aimingInThirdPerson;
    const bool marksInside = gun.canMarkTargetsOnFirstPerson && carryingWeaponInFirstPerson && (aimingInFirstPerson || !gun.aimOnFirstPersonToMarkTarget);
    const bool marks = isThirdPersonView ? marksOutside : marksInside;
    if (!marks || !lookAhead(gun.maxDistanceToMarkTargets, gun.markTargetsLayer)) return;
    currentObjectToMarkTargetDetected = hit.object;
    if (std::exchange(previousObjectToMarkTargetDetected, hit.object) == hit.object) return;
    if (std::find(gun.tagListToMarkTargets.begin(), gun.tagListToMarkTargets.end(), hit.object->tag()) == gun.tagListToMarkTargets.end()) return;
    const auto target = applyDamage::getCharacterOrVehicle(hit.object);
    if (!target || playerScreenObjectivesManager->objectAlreadyOnList(target)) return;
    const float height = applyDamage::getCharacterHeight(target);
    addElementToPlayerList({.obj = target, .objectiveIconName = gun.markTargetName, .iconOffset = height < 0 ? 2 : height, .showDistanceInfo = true});
    if (gun.useMarkTargetSound) currentWeaponSystem->playSound(gun.markTargetSound);
}
void playerWeaponsManager::addElementToPlayerList(const objectiveMark& mark) { if (playerScreenObjectivesManager) playerScreenObjectivesManager->addElementToPlayerList(mark); }
void playerWeaponsManager::addLocatedEnemyIcon(ref<sceneObject> target, const std::string& iconName) { addElementToPlayerList({.obj = target, .objectiveIconName = iconName}); }
void playerWeaponsManager::removeLocatedEnemiesIcons(ref<sceneObject> objectToRemove) {
    if (playerScreenObjectivesManager) playerScreenObjectivesManager->removeElementFromListByPlayer(objectToRemove);
}

// Its other keys

void playerWeaponsManager::inputReloadWeapon() {
    if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->manualReload(); });
}
void playerWeaponsManager::inputActivateSecondaryAction() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryAction(); }
void playerWeaponsManager::inputActivateSecondaryActionOnPressDown() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnDownPress(); }
void playerWeaponsManager::inputActivateSecondaryActionOnPressUp() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnUpPress(); }
void playerWeaponsManager::inputActivateSecondaryActionOnPressHold() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnUpHold(); }
void playerWeaponsManager::activateSecondaryAction() { forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryAction(); }); }
void playerWeaponsManager::activateSecondaryActionOnDownPress() { forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnDownPress(); }); }
void playerWeaponsManager::activateSecondaryActionOnUpPress() { forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnUpPress(); }); }
void playerWeaponsManager::activateSecondaryActionOnUpHold() { forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnUpHold(); }); }
void playerWeaponsManager::activateForwardAcion() { forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateForwardAcion(); }); }
void playerWeaponsManager::activateBackwardAcion() { forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateBackwardAcion(); }); }
void playerWeaponsManager::inputWeaponMeleeAttack() { if (generalWeaponsInputActive && shootWeaponEnabled && canUseCarriedWeaponsInput()) useMeleeAttack(); }
/// Each that does not fire, and that the hands have.
template <class F> void playerWeaponsManager::forEachThatCanStrike(F&& f) {
    forEachCurrent([&](IKWeaponSystem& weapon) {
        const bool fires = !usingDualWeapon ? shootingSingleWeapon : weapon.usingRightHandDualWeapon ? shootingRightWeapon : shootingLeftWeapon;
        if (!fires && (usingDualWeapon || carryingWeaponInFirstPerson || weapon.isWeaponHandsOnPositionToAim())) f(weapon);
    });
}
void playerWeaponsManager::useMeleeAttack() { forEachThatCanStrike([](IKWeaponSystem& weapon) { weapon.walkOrMeleeAttackWeaponPosition(); }); }
void playerWeaponsManager::checkMeleeAttackExternally() { forEachThatCanStrike([](IKWeaponSystem& weapon) { weapon.checkMeleeAttackExternally(); }); }
