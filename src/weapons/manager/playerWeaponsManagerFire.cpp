// The triggers: of one weapon, or of each of two. A press may first draw it or raise it for the shot; then one tap is still one shot.
#include "blocks/aimRay.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/physics/queries.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

constexpr float justDrawn = 0.2f, patience = 0.4f;      // seconds

playerWeaponsManager::inside::trigger playerWeaponsManager::inside::of(triggers which) {
    if (which == triggers::right) return {manager.currentRightIKWeapon, manager.currentRightWeaponSystem, manager.shootingRightWeapon, manager.holdRightShootActive, rightPressed};
    if (which == triggers::left) return {manager.currentLeftIkWeapon, manager.currentLeftWeaponSystem, manager.shootingLeftWeapon, manager.holdLeftShootActive, leftPressed};
    return {manager.currentIKWeapon, manager.currentWeaponSystem, manager.shootingSingleWeapon, manager.holdShootActive, singlePressed};
}
bool playerWeaponsManager::inside::areKeysHeard() const { return manager.generalWeaponsInputActive && manager.weaponsModeActive && manager.anyWeaponAvailable && !manager.playerIsBusy(); }
bool playerWeaponsManager::inside::areTriggersHeard() const { return areKeysHeard() && manager.fireWeaponsInputActive && manager.shootWeaponEnabled; }
void playerWeaponsManager::drawWithNextShot() {
    inner->nextShotDraws = weaponsModeActive && !isUsingWeapons();
    if (inner->nextShotDraws) inner->nameButtonsForBareHands();
}
bool playerWeaponsManager::drawsWithNextShot() const { return inner->nextShotDraws; }
bool playerWeaponsManager::inside::isOnItsWay() const {
    bool isOnWay = manager.weaponsAreMoving();
    forEachCurrent([&](IKWeaponSystem& weapon) {
        const bool hasHands = !manager.isThirdPersonView || manager.usingDualWeapon || weapon.isWeaponHandsOnPositionToAim();
        const bool isInHand = weapon.carryingWeapon && hasHands && (!weapon.isBetweenPlaces() || weapon.isReloadingWeapon());
        isOnWay = isOnWay || (weapon.weaponSystemManager->carryingWeapon() && !isInHand);
    });
    return isOnWay;
}
bool playerWeaponsManager::inside::raiseForShot(triggers which) {
    const bool draws = manager.drawWeaponIfFireButtonPressed || manager.drawAndAimWeaponIfFireButtonPressed || nextShotDraws;
    if (!manager.cursorLocked) return false;
    if (!manager.isUsingWeapons()) {
        if (draws && of(which).isHeld && !manager.currentIKWeapon->moving) manager.checkIfDrawSingleOrDualWeapon();
        return false;
    }
    const IKWeaponSystem& weapon = *of(which).weapon;
    if (manager.carryingWeaponInFirstPerson) return weapon.carryingWeapon && !weapon.moving;
    const bool isByItself = manager.canFireWeaponsWithoutAiming && !manager.playerManager->playerNavMeshEnabled;
    if (isByItself && !manager.aimingInThirdPerson && !(manager.useQuickDrawWeapon && now() <= manager.lastTimeDrawWeapon + justDrawn)) {
        aimFor(manager.playerManager->isPlayerMovingOn3dWorld() ? aims::shot : aims::afterShotOnLine);
        manager.aimCurrentWeapon(true);
        if (!manager.aimingInThirdPerson) aimFor(aims::none);   // he has no room to rise
    } else if (isByItself && manager.checkToKeepWeaponAfterAimingWeaponFromShooting && isAnyTriggerHeld()) aimFor(aims::shot);
    const bool isUp = manager.aimingInThirdPerson && weapon.carryingWeapon && !weapon.moving;
    return isUp && (which == triggers::single ? manager.currentWeaponWithHandsInPosition() : manager.currentDualWeaponWithHandsInPosition(which == triggers::right));
}
void playerWeaponsManager::inside::lowerAfterShot() {
    if (!manager.aimingWeaponFromShooting || isAnyTriggerHeld()) return;
    if (manager.aimingInThirdPerson) aimFor(aims::afterShot);
    else if (now() < manager.lastTimeDrawWeapon + justDrawn) manager.disableFreeFireModeState();
    else aimFor(aims::none);
}

/// Keys only write down what they ask, and the hands begin with it at once. If they are empty, a press draws, and that is all it does.
void playerWeaponsManager::inside::press(triggers which, bool state) {
    const trigger its = of(which);
    if (!state) {
        its.isHeld = false;
        if (its.pressed.isOver(patience)) letGo(which);
        return lowerAfterShot();
    }
    if (!areTriggersHeard()) return;
    its.isHeld = manager.canMove;
    if (!manager.canMove || manager.isUsingWeapons() || manager.weaponsAreMoving()) its.pressed.set();
    if (its.isHeld && isMeant(which) && isCurrentSelected() && !isOnItsWay()) raiseForShot(which);
}
void playerWeaponsManager::inside::keepDown(triggers which) { if (areTriggersHeard() && manager.canMove && isMeant(which)) of(which).isHeld = true; }

/// In each step, as soon as the weapon can: a press fires once, and an automatic one goes on while it is held.
void playerWeaponsManager::inside::serve(triggers which) {
    const trigger its = of(which);
    const bool isAsked = !its.pressed.isOver(patience);
    if (!its.isHeld && !isAsked) return;
    if (!areTriggersHeard() || (its.isHeld && !manager.canMove)) return letGo(which);
    if (!manager.canMove) return;                       // a roll is over soon
    const bool isOnWay = isOnItsWay();
    if (isAsked && (isOnWay || its.isHeld)) its.pressed.set();
    if (isOnWay) return;
    if (!isMeant(which) || !isCurrentSelected()) return letGo(which);
    const bool isLoading = its.weapon->isReloadingWeapon() || its.gun->isWeaponReloading();
    if (!isLoading && raiseForShot(which) && (!isAsked || its.gun->isReadyForShot())) {
        const bool isAutomatic = its.gun->weaponSettings.automatic;
        if (isAsked || (isAutomatic && !its.gun->weaponSettings.useBurst)) pull(which, true);
        else if (!isAutomatic) its.gun->checkWeaponAbilityHoldButton();
        its.pressed.forget();
        if (!its.isHeld) letGo(which);
    }
    lowerAfterShot();
}
void playerWeaponsManager::inside::letGo(triggers which) {
    const trigger its = of(which);
    its.isHeld = its.shooting = false;
    its.pressed.forget();
    if (its.gun && isMeant(which)) areTriggersHeard() && manager.canMove ? its.gun->shootWeapon(manager.isThirdPersonView, false) : its.gun->letGo();
}
void playerWeaponsManager::inside::pull(triggers which, bool state) {
    if (!state) return letGo(which);
    const trigger its = of(which);
    if (!its.gun || manager.playerIsBusy() || its.gun->isShootingBurst()) return;
    if (std::exchange(its.weapon->cursorHidden, false)) manager.enableOrDisableGeneralWeaponCursor(true);
    manager.disablePlayerRunningState();
    its.shooting = !its.gun->isWeaponReloading() && its.gun->getProjectilesInMagazine() >= 1;
    its.gun->shootWeapon(manager.isThirdPersonView, true);
    manager.lastTimeFired = manager.lastTimeWeaponUsed = now();
    manager.checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(its.gun->getWeaponNumberKey());
    its.gun->checkWeaponAbilityHoldButton();
}
void playerWeaponsManager::inside::serveLoad() {
    if (loadPressed.isOver(patience) || !manager.canMove) return;
    if (isOnItsWay() || std::ranges::any_of(allTriggers, [&](triggers which) { return !of(which).pressed.isOver(patience); })) return loadPressed.set();     // a shot comes first
    loadPressed.forget();
    if (manager.canUseCarriedWeaponsInput()) forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->manualReload(); });
}
void playerWeaponsManager::inside::forgetPresses() { for (moment* each : {&singlePressed, &rightPressed, &leftPressed, &loadPressed}) each->forget(); }
void playerWeaponsManager::inside::releaseTriggers() {
    manager.holdingDropButtonToIncreaseForce = false;           // nor is anything thrown
    for (const triggers which : allTriggers) letGo(which);
    loadPressed.forget();
}

void playerWeaponsManager::inputHoldOrReleaseShootWeapon(bool holdingButton) { inner->press(inside::triggers::single, holdingButton); }
void playerWeaponsManager::inputHoldShootWeapon() { inner->keepDown(inside::triggers::single); }
void playerWeaponsManager::shootWeapon(bool state) { inner->pull(inside::triggers::single, state); }
void playerWeaponsManager::resetWeaponFiringAndAimingIfPlayerDisabled() {
    if (!weaponsModeActive) return;
    const bool wasUpForShot = isUsingFreeFireMode() || checkToKeepWeaponAfterAimingWeaponFromShooting2_5d;
    disableFreeFireModeState();
    if (wasUpForShot) inner->leaveAim();
    inner->releaseTriggers();
}

// Up for a shot only

void playerWeaponsManager::enableFreeFireModeState() { inner->aimFor(inside::aims::shot); }
void playerWeaponsManager::disableFreeFireModeState() {
    inner->aimFor(aimModeInputPressed ? inside::aims::asked : inside::aims::none);
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    if (aimingInThirdPerson) return;
    checkSetExtraRotationRoutine(false);
    if (!upperBodyRotationManager) return;
    upperBodyRotationManager->enableOrDisableIKUpperBody(false);
    upperBodyRotationManager->setCurrentBodyRotation(extraRotation);
}
void playerWeaponsManager::checkForDisableFreeFireModeAfterStopFiring() {
    if (!aimingInThirdPerson || !(checkToKeepWeaponAfterAimingWeaponFromShooting || (checkToKeepWeaponAfterAimingWeaponFromShooting2_5d && !inner->isAnyTriggerHeld()))) return;
    if (reloadingWithAnimationActive) setLastTimeFired();
    if (now() > lastTimeFired + timeToStopAimAfterStopFiring) disableFreeFireModeAfterStopFiring();
}
void playerWeaponsManager::disableFreeFireModeAfterStopFiring() {
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    aimCurrentWeapon(false);
}

// By itself at enemies, and never at friends

/// What one looks at, ahead of one's own body.
bool playerWeaponsManager::inside::lookAhead(float reach, layerMask layers) {
    if (!manager.mainCameraTransform) return false;
    const ray view = aimRay(*manager.mainCameraTransform, manager.object().transform.position());
    return findSolid(view.origin, view.direction, manager.hit, reach, layers);
}
bool playerWeaponsManager::inside::looksAtTag(float reach, layerMask layers, const std::vector<std::string>& tags, bool anythingOfLayers) {
    if (!lookAhead(reach, layers)) return false;
    const auto somebody = applyDamage::getCharacterOrVehicle(manager.hit.object);
    return somebody != &manager.object() && (anythingOfLayers || contains(tags, (somebody ? somebody : manager.hit.object)->tag()));
}
void playerWeaponsManager::checkAutoShootOnTag() {
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    const bool isUp = mainCameraTransform && (aimingInThirdPerson || carryingWeaponInFirstPerson);
    const bool shoots = s.autoShootOnTag && canUseWeaponsInput() && isUp
        && firesByItself(aimRay(*mainCameraTransform, object().transform.position()), &object(), s.maxDistanceToRaycast, s.layerToAutoShoot, s.autoShootTagList, s.shootAtLayerToo);
    if (!shoots && (!inner->autoShooting || inner->isAnyTriggerHeld())) return;
    inner->autoShooting = shoots;
    if (usingDualWeapon) shootDualWeapon(shoots, false, true);
    else shootWeapon(shoots);
}
void playerWeaponsManager::checkAvoidShootOnTag() {
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    const bool isRaised = (carryingWeaponInThirdPerson && aimingInThirdPerson) || carryingWeaponInFirstPerson;
    avoidShootCurrentlyActive = s.avoidShootAtTag && isRaised && inner->looksAtTag(s.avoidShootMaxDistanceToRaycast, s.layertToAvoidShoot, s.avoidShootTagList, s.avoidShootAtLayerToo);
    if (std::exchange(avoidShootPreviouslyActive, avoidShootCurrentlyActive) == avoidShootCurrentlyActive) return;
    shootWeaponEnabled = !avoidShootCurrentlyActive;
    inner->loweredBeforeFriend = avoidShootCurrentlyActive && s.useLowerPositionOnAvoidShoot;
}
void playerWeaponsManager::checkIfCanMarkTargets() {
    const playerWeaponSystem& gun = *currentWeaponSystem;
    if (!canMarkTargets || !gun.canMarkTargets || !playerScreenObjectivesManager) return;
    const bool marksOutside = gun.canMarkTargetsOnThirdPerson && aimingInThirdPerson;
    const bool marksInside = gun.canMarkTargetsOnFirstPerson && carryingWeaponInFirstPerson && (aimingInFirstPerson || !gun.aimOnFirstPersonToMarkTarget);
    const bool marks = isThirdPersonView ? marksOutside : marksInside;
    if (!marks || !inner->lookAhead(gun.maxDistanceToMarkTargets, gun.markTargetsLayer)) return;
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

// Its other keys

void playerWeaponsManager::inputReloadWeapon() { if (inner->areKeysHeard()) inner->loadPressed.set(); }
void playerWeaponsManager::inputActivateSecondaryAction() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryAction(); }
void playerWeaponsManager::inputActivateSecondaryActionOnPressDown() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnDownPress(); }
void playerWeaponsManager::inputActivateSecondaryActionOnPressUp() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnUpPress(); }
void playerWeaponsManager::inputActivateSecondaryActionOnPressHold() { if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnUpHold(); }
void playerWeaponsManager::activateSecondaryAction() { inner->forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryAction(); }); }
void playerWeaponsManager::activateSecondaryActionOnDownPress() { inner->forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnDownPress(); }); }
void playerWeaponsManager::activateSecondaryActionOnUpPress() { inner->forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnUpPress(); }); }
void playerWeaponsManager::activateSecondaryActionOnUpHold() { inner->forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnUpHold(); }); }
void playerWeaponsManager::activateForwardAcion() { inner->forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateForwardAcion(); }); }
void playerWeaponsManager::activateBackwardAcion() { inner->forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateBackwardAcion(); }); }
void playerWeaponsManager::inputWeaponMeleeAttack() { if (generalWeaponsInputActive && shootWeaponEnabled && canUseCarriedWeaponsInput()) useMeleeAttack(); }
/// Each that does not fire, and that the hands have.
template <class F> void playerWeaponsManager::inside::forEachThatCanStrike(F&& f) {
    forEachCurrent([&](IKWeaponSystem& weapon) {
        const bool fires = !manager.usingDualWeapon ? manager.shootingSingleWeapon : weapon.usingRightHandDualWeapon ? manager.shootingRightWeapon : manager.shootingLeftWeapon;
        if (!fires && (manager.usingDualWeapon || manager.carryingWeaponInFirstPerson || weapon.isWeaponHandsOnPositionToAim())) f(weapon);
    });
}
void playerWeaponsManager::useMeleeAttack() { inner->forEachThatCanStrike([](IKWeaponSystem& weapon) { weapon.walkOrMeleeAttackWeaponPosition(); }); }
void playerWeaponsManager::checkMeleeAttackExternally() { inner->forEachThatCanStrike([](IKWeaponSystem& weapon) { weapon.checkMeleeAttackExternally(); }); }
