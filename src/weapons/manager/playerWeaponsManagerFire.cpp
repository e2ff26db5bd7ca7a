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

constexpr float justDrawn = 0.2f;                       // seconds

playerWeaponsManager::inside::trigger playerWeaponsManager::inside::of(triggers which) {
    if (which == triggers::right) return {manager.currentRightIKWeapon, manager.currentRightWeaponSystem, manager.shootingRightWeapon, manager.holdRightShootActive,
        rightShotWaits, holdShootRightWeaponRoutine};
    if (which == triggers::left) return {manager.currentLeftIkWeapon, manager.currentLeftWeaponSystem, manager.shootingLeftWeapon, manager.holdLeftShootActive,
        leftShotWaits, holdShootLeftWeaponRoutine};
    return {manager.currentIKWeapon, manager.currentWeaponSystem, manager.shootingSingleWeapon, manager.holdShootActive, singleShotWaits, holdShootWeaponRoutine};
}
bool playerWeaponsManager::inside::isTriggerHeard(triggers which) {
    const bool isOn = manager.generalWeaponsInputActive && manager.fireWeaponsInputActive && manager.shootWeaponEnabled;
    return isOn && manager.usingDualWeapon == (which != triggers::single) && manager.canUseWeaponsInput();
}
void playerWeaponsManager::drawWithNextShot() {
    inner->nextShotDraws = weaponsModeActive && !isUsingWeapons();
    if (inner->nextShotDraws) inner->nameButtonsForBareHands();
}
bool playerWeaponsManager::drawsWithNextShot() const { return inner->nextShotDraws; }
bool playerWeaponsManager::inside::mayFire() const {
    const bool isRaised = manager.aimingInThirdPerson || manager.carryingWeaponInFirstPerson;
    const bool isReady = manager.isUsingWeapons() && (isRaised || manager.canFireWeaponsWithoutAiming);
    return (isReady || shotDraws()) && manager.cursorLocked && !manager.weaponsAreMoving();
}
bool playerWeaponsManager::inside::isReadyToFire(triggers which) {
    if (!of(which).weapon->carryingWeapon || of(which).weapon->moving) return false;
    if (!manager.isThirdPersonView) return manager.carryingWeaponInFirstPerson;
    return manager.aimingInThirdPerson && (which == triggers::single ? manager.currentWeaponWithHandsInPosition() : manager.currentDualWeaponWithHandsInPosition(which == triggers::right));
}
bool playerWeaponsManager::inside::aimForShot() {
    if (!manager.isUsingWeapons()) {
        if (shotDraws() && !manager.currentIKWeapon->moving) manager.checkIfDrawSingleOrDualWeapon();
        return false;
    }
    if (!manager.carryingWeaponInThirdPerson || !manager.canFireWeaponsWithoutAiming || manager.playerManager->playerNavMeshEnabled) return true;
    if (manager.aimingInThirdPerson) {
        if (manager.checkToKeepWeaponAfterAimingWeaponFromShooting) aimFor(aims::shot);
        return true;
    }
    if (manager.useQuickDrawWeapon && now() <= manager.lastTimeDrawWeapon + justDrawn) return true;
    aimFor(manager.playerManager->isPlayerMovingOn3dWorld() ? aims::shot : aims::afterShotOnLine);
    manager.aimCurrentWeapon(true);
    if (!manager.aimingInThirdPerson) aimFor(aims::none);       // the hands have not got it yet
    return true;
}

void playerWeaponsManager::inside::press(triggers which, bool holdingButton) {
    const trigger its = of(which);
    if (holdingButton) {
        if (which == triggers::single && isForNext(wishes::shot)) return;
        if (!isTriggerHeard(which)) return;
        hold(which, true);
        its.shotWaits = true;
        const weaponInfo& settings = its.gun->weaponSettings;
        if (mayFire() && aimForShot() && (!settings.automatic || settings.useBurst)) fireWaitingShot(which);     // others begin with the next step
        return;
    }
    hold(which, false);
    if (!its.weapon || manager.usingDualWeapon == (which == triggers::single)) {        // other weapons have come up meanwhile
        its.shooting = its.shotWaits = false;
        return;
    }
    if (!its.shotWaits) pull(which, false);
    if (!manager.aimingWeaponFromShooting || isAnyTriggerHeld()) return;
    if (manager.aimingInThirdPerson) aimFor(aims::afterShot);
    else if (now() < manager.lastTimeDrawWeapon + justDrawn) manager.disableFreeFireModeState();
    else aimFor(aims::none);
}
void playerWeaponsManager::inside::goOnHolding(triggers which) {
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
void playerWeaponsManager::inside::keepDown(triggers which) { if (!of(which).isHeld) goOnHolding(which); }
void playerWeaponsManager::inside::hold(triggers which, bool state) {
    if (which == triggers::right) manager.setHoldRightShootWeaponState(state);
    else if (which == triggers::left) manager.setHoldLeftShootWeaponState(state);
    else manager.setHoldShootWeaponState(state);
}
void playerWeaponsManager::inside::pull(triggers which, bool state) {
    const trigger its = of(which);
    if (!its.gun) return;
    if (!state) {
        its.shooting = its.shotWaits = false;
        if (isTriggerHeard(which)) its.gun->shootWeapon(manager.isThirdPersonView, false);
        else its.gun->letGo();                          // it fires nothing, but nothing goes on without the button
        return;
    }
    if (manager.playerIsBusy() || its.gun->isShootingBurst()) return;
    if (std::exchange(its.weapon->cursorHidden, false)) manager.enableOrDisableGeneralWeaponCursor(true);
    manager.disablePlayerRunningState();
    its.shooting = !its.gun->isWeaponReloading() && its.gun->getProjectilesInMagazine() >= 1;
    its.gun->shootWeapon(manager.isThirdPersonView, true);
    manager.lastTimeFired = manager.lastTimeWeaponUsed = now();
    manager.checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(its.gun->getWeaponNumberKey());
    its.gun->checkWeaponAbilityHoldButton();
}
/// A press fires as soon as the weapon is up: a tap that has raised it, or one that is held until the hands have it.
void playerWeaponsManager::inside::fireWaitingShot(triggers which) {
    const trigger its = of(which);
    its.shotWaits = its.shotWaits && manager.usingDualWeapon == (which != triggers::single);       // a pair may have ended before it was up
    if (!its.shotWaits) return;
    const bool isUp = mayFire() && isReadyToFire(which);
    if (!isUp && (manager.aimingInThirdPerson || its.isHeld)) return;
    its.shotWaits = false;
    if (!isUp || !isTriggerHeard(which)) return;
    pull(which, true);
    if (!its.isHeld) pull(which, false);
}
bool playerWeaponsManager::inside::isInHand() const {
    return !manager.checkIfWeaponStateIsBusy() && (!manager.isThirdPersonView || manager.usingDualWeapon || manager.currentIKWeapon->isWeaponHandsOnPositionToAim());
}
bool playerWeaponsManager::inside::isForNext(wishes what) {
    const bool comesUp = manager.isUsingWeapons() && now() < manager.lastTimeDrawWeapon + 1 && !isInHand();
    const bool isHeard = manager.generalWeaponsInputActive && manager.weaponsModeActive && manager.canMove && !manager.playerIsBusy();
    if (!isHeard || !(manager.weaponsAreMoving() || comesUp)) return false;
    wish = what;
    wishStood.set();
    return true;
}
void playerWeaponsManager::inside::fulfilWish() {
    if (wish == wishes::none) return;
    if (wishStood.isOver(1)) wish = wishes::none;
    else if (manager.weaponsAreMoving()) wishStood.set();
    else if (isInHand()) {
        if (std::exchange(wish, wishes::none) == wishes::load) return manager.inputReloadWeapon();
        for (const bool down : {true, false}) press(triggers::single, down);
    }
}
void playerWeaponsManager::inside::forgetPresses() {
    wish = wishes::none;
    singleShotWaits = rightShotWaits = leftShotWaits = false;
}
void playerWeaponsManager::inside::releaseTriggers() {
    wish = wishes::none;
    manager.holdingDropButtonToIncreaseForce = false;           // nor is anything thrown
    for (const triggers which : {triggers::single, triggers::right, triggers::left}) {
        hold(which, false);
        pull(which, false);
    }
}

void playerWeaponsManager::inputHoldOrReleaseShootWeapon(bool holdingButton) { inner->press(inside::triggers::single, holdingButton); }
void playerWeaponsManager::inputHoldShootWeapon() { inner->keepDown(inside::triggers::single); }
void playerWeaponsManager::shootWeapon(bool state) { inner->pull(inside::triggers::single, state); }
void playerWeaponsManager::setHoldShootWeaponState(bool state) {
    inner->holdShootWeaponRoutine.stop();
    if (state) inner->holdShootWeaponRoutine = inside::updateHoldShootWeaponRoutine(*this);
}
routine playerWeaponsManager::inside::updateHoldShootWeaponRoutine(playerWeaponsManager& manager) { return updateHeld(manager, triggers::single); }
routine playerWeaponsManager::inside::updateHeld(playerWeaponsManager& manager, triggers which) {
    const trigger its = manager.inner->of(which);
    const whileRunning holds(its.isHeld, its.holding);
    for (;;) {
        co_await afterStep();
        manager.inner->goOnHolding(which);
    }
}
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
    if (reloadingWithAnimationActive || inner->singleShotWaits || inner->rightShotWaits || inner->leftShotWaits) setLastTimeFired();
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

void playerWeaponsManager::inputReloadWeapon() {
    if (inner->isForNext(inside::wishes::load)) return;
    if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) inner->forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->manualReload(); });
}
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
