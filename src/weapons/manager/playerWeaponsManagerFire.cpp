// The triggers: of one weapon, or of each of two. A press may first draw it or raise it for the shot; then one tap is still one shot.
#include "blocks/aimRay.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/physics/queries.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/shot.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

constexpr float postDrawDelay = 0.2f, inputBufferTime = 0.4f;  // seconds

playerWeaponsManager::internals::trigger playerWeaponsManager::internals::triggerFor(triggerSide which) {
    if (which == triggerSide::right)
        return {manager.currentRightIKWeapon, manager.currentRightWeaponSystem, manager.shootingRightWeapon, manager.holdRightShootActive,
                rightBufferedAt};
    if (which == triggerSide::left)
        return {manager.currentLeftIkWeapon, manager.currentLeftWeaponSystem, manager.shootingLeftWeapon, manager.holdLeftShootActive,
                leftBufferedAt};
    return {manager.currentIKWeapon, manager.currentWeaponSystem, manager.shootingSingleWeapon, manager.holdShootActive, singleBufferedAt};
}

bool playerWeaponsManager::internals::acceptsInput() const {
    return manager.generalWeaponsInputActive && manager.weaponsModeActive && manager.anyWeaponAvailable && !manager.playerIsBusy();
}

bool playerWeaponsManager::internals::acceptsFireInput() const {
    return acceptsInput() && manager.fireWeaponsInputActive && manager.shootWeaponEnabled;
}

void playerWeaponsManager::setDrawOnNextShot() {
    inner->nextShotDrawsWeapon = weaponsModeActive && !isUsingWeapons();
    if (inner->nextShotDrawsWeapon) inner->labelTouchButtonsForBareHands();
}

bool playerWeaponsManager::isDrawnOnNextShot() const { return inner->nextShotDrawsWeapon; }

bool playerWeaponsManager::internals::isSwitchingWeapon() const {
    bool isSwitching = manager.weaponsAreMoving();
    forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        const bool handsReady = !manager.isThirdPersonView || manager.usingDualWeapon || weapon.isWeaponHandsOnPositionToAim();
        const bool isInHand = weapon.carryingWeapon && handsReady && (!weapon.isBeingDrawnOrKept() || weapon.isReloadingWeapon());
        isSwitching = isSwitching || (weapon.weaponSystemManager->carryingWeapon() && !isInHand);
    });
    return isSwitching;
}

bool playerWeaponsManager::internals::tryRaiseForShot(triggerSide which) {
    const bool draws = manager.drawWeaponIfFireButtonPressed || manager.drawAndAimWeaponIfFireButtonPressed || nextShotDrawsWeapon;
    if (!manager.cursorLocked) return false;
    if (!manager.isUsingWeapons()) {
        if (draws && triggerFor(which).isHeld && !manager.currentIKWeapon->moving) manager.checkIfDrawSingleOrDualWeapon();
        return false;
    }
    const IKWeaponSystem& weapon = *triggerFor(which).weapon;
    if (manager.carryingWeaponInFirstPerson) return weapon.carryingWeapon && !weapon.moving;
    const bool canRaiseWithoutAiming = manager.canFireWeaponsWithoutAiming && !manager.playerManager->playerNavMeshEnabled;
    if (canRaiseWithoutAiming && !manager.aimingInThirdPerson
            && !(manager.useQuickDrawWeapon && now() <= manager.lastTimeDrawWeapon + postDrawDelay)) {
        setAimReason(manager.playerManager->isPlayerMovingOn3dWorld() ? aimReason::freeFire : aimReason::shotIn2_5d);
        manager.aimCurrentWeapon(true);
        if (!manager.aimingInThirdPerson) setAimReason(aimReason::none);  // he crouches, and cannot stand up here
    } else if (canRaiseWithoutAiming && manager.checkToKeepWeaponAfterAimingWeaponFromShooting && isAnyTriggerHeld())
        setAimReason(aimReason::freeFire);
    const bool isRaised = manager.aimingInThirdPerson && weapon.carryingWeapon && !weapon.moving;
    return isRaised
            && (which == triggerSide::single ? manager.currentWeaponWithHandsInPosition()
                                             : manager.currentDualWeaponWithHandsInPosition(which == triggerSide::right));
}

void playerWeaponsManager::internals::updateAimAfterShot() {
    if (!manager.aimingWeaponFromShooting || isAnyTriggerHeld()) return;
    if (manager.aimingInThirdPerson) setAimReason(aimReason::afterShot);
    else if (now() < manager.lastTimeDrawWeapon + postDrawDelay) manager.disableFreeFireModeState();
    else setAimReason(aimReason::none);
}

/// Keys only note a shot, which `updateTrigger` fires; the weapon is raised for it at once. With empty hands a press only draws.
void playerWeaponsManager::internals::pressOrReleaseTrigger(triggerSide which, bool isDown) {
    const trigger current = triggerFor(which);
    if (!isDown) {
        current.isHeld = false;
        if (current.bufferedAt.hasElapsed(inputBufferTime)) releaseTrigger(which);
        return updateAimAfterShot();
    }
    if (!acceptsFireInput()) return;
    current.isHeld = manager.canMove;
    if (!manager.canMove || manager.isUsingWeapons() || manager.weaponsAreMoving()) current.bufferedAt.setToNow();
    if (current.isHeld && hasTrigger(which) && isWeaponSelected() && !isSwitchingWeapon()) tryRaiseForShot(which);
}

void playerWeaponsManager::internals::keepTriggerHeld(triggerSide which) {
    if (acceptsFireInput() && manager.canMove && hasTrigger(which)) triggerFor(which).isHeld = true;
}

/// In each step, as soon as the weapon can: a press fires once, and an automatic one goes on while it is held.
void playerWeaponsManager::internals::updateTrigger(triggerSide which) {
    const trigger current = triggerFor(which);
    const bool isBuffered = !current.bufferedAt.hasElapsed(inputBufferTime);
    if (!current.isHeld && !isBuffered) return;
    if (!acceptsFireInput() || (current.isHeld && !manager.canMove)) return releaseTrigger(which);
    if (!manager.canMove) return;  // a roll is over soon
    const bool isSwitching = isSwitchingWeapon();
    if (isBuffered && (isSwitching || current.isHeld)) current.bufferedAt.setToNow();
    if (isSwitching) return;
    if (!hasTrigger(which) || !isWeaponSelected()) return releaseTrigger(which);
    const bool isReloading = current.weapon->isReloadingWeapon() || current.gun->isWeaponReloading();
    if (!isReloading && tryRaiseForShot(which) && (!isBuffered || current.gun->isPreviousShotOver())) {
        const bool isAutomatic = current.gun->weaponSettings.automatic;
        if (isBuffered || (isAutomatic && !current.gun->weaponSettings.useBurst)) fireOrRelease(which, true);
        else if (!isAutomatic) current.gun->checkWeaponAbilityHoldButton();
        current.bufferedAt.clear();
        if (!current.isHeld) releaseTrigger(which);
    }
    updateAimAfterShot();
}

void playerWeaponsManager::internals::releaseTrigger(triggerSide which) {
    const trigger current = triggerFor(which);
    current.isHeld = current.shooting = false;
    current.bufferedAt.clear();
    if (current.gun && hasTrigger(which))
        acceptsFireInput() && manager.canMove ? current.gun->shootWeapon(manager.isThirdPersonView, false) : current.gun->letGo();
}

void playerWeaponsManager::internals::fireOrRelease(triggerSide which, bool fires) {
    if (!fires) return releaseTrigger(which);
    const trigger current = triggerFor(which);
    if (!current.gun || manager.playerIsBusy() || current.gun->isShootingBurst()) return;
    if (std::exchange(current.weapon->cursorHidden, false)) manager.enableOrDisableGeneralWeaponCursor(true);
    manager.disablePlayerRunningState();
    current.shooting = !current.gun->isWeaponReloading() && current.gun->getProjectilesInMagazine() >= 1;
    current.gun->shootWeapon(manager.isThirdPersonView, true);
    manager.lastTimeFired = manager.lastTimeWeaponUsed = now();
    manager.checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(current.gun->getWeaponNumberKey());
    current.gun->checkWeaponAbilityHoldButton();
}

void playerWeaponsManager::internals::startRequestedReload() {
    if (reloadBufferedAt.hasElapsed(inputBufferTime) || !manager.canMove) return;
    if (isSwitchingWeapon() || std::ranges::any_of(allTriggers, [&](triggerSide which) {
            return !triggerFor(which).bufferedAt.hasElapsed(inputBufferTime);
        }))
        return reloadBufferedAt.setToNow();  // a shot comes first
    reloadBufferedAt.clear();
    if (manager.canUseCarriedWeaponsInput())
        forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->manualReload(); });
}

void playerWeaponsManager::internals::clearInputBuffer() {
    for (timestamp* each : {&singleBufferedAt, &rightBufferedAt, &leftBufferedAt, &reloadBufferedAt}) each->clear();
}

void playerWeaponsManager::internals::releaseTriggers() {
    manager.holdingDropButtonToIncreaseForce = false;  // nor is anything thrown
    for (const triggerSide which : allTriggers) releaseTrigger(which);
    reloadBufferedAt.clear();
}

void playerWeaponsManager::inputHoldOrReleaseShootWeapon(bool holdingButton) {
    inner->pressOrReleaseTrigger(internals::triggerSide::single, holdingButton);
}

void playerWeaponsManager::inputHoldShootWeapon() { inner->keepTriggerHeld(internals::triggerSide::single); }

void playerWeaponsManager::shootWeapon(bool state) { inner->fireOrRelease(internals::triggerSide::single, state); }

void playerWeaponsManager::resetWeaponFiringAndAimingIfPlayerDisabled() {
    if (!weaponsModeActive) return;
    const bool wasUpForShot = isUsingFreeFireMode() || checkToKeepWeaponAfterAimingWeaponFromShooting2_5d;
    disableFreeFireModeState();
    if (wasUpForShot) inner->stopAiming();
    inner->releaseTriggers();
}

// Up for a shot only

void playerWeaponsManager::enableFreeFireModeState() { inner->setAimReason(internals::aimReason::freeFire); }

void playerWeaponsManager::disableFreeFireModeState() {
    inner->setAimReason(aimModeInputPressed ? internals::aimReason::manual : internals::aimReason::none);
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    if (aimingInThirdPerson) return;
    checkSetExtraRotationRoutine(false);
    if (!upperBodyRotationManager) return;
    upperBodyRotationManager->enableOrDisableIKUpperBody(false);
    upperBodyRotationManager->setCurrentBodyRotation(extraRotation);
}

void playerWeaponsManager::checkForDisableFreeFireModeAfterStopFiring() {
    if (!aimingInThirdPerson
            || !(checkToKeepWeaponAfterAimingWeaponFromShooting
                    || (checkToKeepWeaponAfterAimingWeaponFromShooting2_5d && !inner->isAnyTriggerHeld())))
        return;
    if (reloadingWithAnimationActive) setLastTimeFired();
    if (now() > lastTimeFired + timeToStopAimAfterStopFiring) disableFreeFireModeAfterStopFiring();
}

void playerWeaponsManager::disableFreeFireModeAfterStopFiring() {
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    aimCurrentWeapon(false);
}

// By itself at enemies, and never at friends

/// Into `hit`: what one looks at, ahead of one's own body.
bool playerWeaponsManager::internals::castAimRay(float reach, layerMask layers) {
    if (!manager.mainCameraTransform) return false;
    const ray view = aimRay(*manager.mainCameraTransform, manager.object().transform.position());
    return findSolid(view.origin, view.direction, manager.hit, reach, layers);
}

bool playerWeaponsManager::internals::looksAtTag(float reach, layerMask layers, const std::vector<std::string>& tags,
        bool anythingOfLayers) {
    if (!castAimRay(reach, layers)) return false;
    const auto somebody = applyDamage::getCharacterOrVehicle(manager.hit.object);
    return somebody != &manager.object() && (anythingOfLayers || contains(tags, (somebody ? somebody : manager.hit.object)->tag()));
}

void playerWeaponsManager::checkAutoShootOnTag() {
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    const bool isRaised = mainCameraTransform && (aimingInThirdPerson || carryingWeaponInFirstPerson);
    const bool shoots = s.autoShootOnTag && canUseWeaponsInput() && isRaised
            && shouldAutoFire(aimRay(*mainCameraTransform, object().transform.position()), &object(), s.maxDistanceToRaycast,
                    s.layerToAutoShoot, s.autoShootTagList, s.shootAtLayerToo);
    if (!shoots && (!inner->autoShooting || inner->isAnyTriggerHeld())) return;
    inner->autoShooting = shoots;
    if (usingDualWeapon) shootDualWeapon(shoots, false, true);
    else shootWeapon(shoots);
}

void playerWeaponsManager::checkAvoidShootOnTag() {
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    const bool isRaised = (carryingWeaponInThirdPerson && aimingInThirdPerson) || carryingWeaponInFirstPerson;
    avoidShootCurrentlyActive = s.avoidShootAtTag && isRaised
            && inner->looksAtTag(s.avoidShootMaxDistanceToRaycast, s.layertToAvoidShoot, s.avoidShootTagList, s.avoidShootAtLayerToo);
    if (std::exchange(avoidShootPreviouslyActive, avoidShootCurrentlyActive) == avoidShootCurrentlyActive) return;
    shootWeaponEnabled = !avoidShootCurrentlyActive;
    inner->loweredOnAvoidShoot = avoidShootCurrentlyActive && s.useLowerPositionOnAvoidShoot;
}

void playerWeaponsManager::checkIfCanMarkTargets() {
    const playerWeaponSystem& gun = *currentWeaponSystem;
    if (!canMarkTargets || !gun.canMarkTargets || !playerScreenObjectivesManager) return;
    const bool marksInThirdPerson = gun.canMarkTargetsOnThirdPerson && aimingInThirdPerson;
    const bool marksInFirstPerson =
            gun.canMarkTargetsOnFirstPerson && carryingWeaponInFirstPerson && (aimingInFirstPerson || !gun.aimOnFirstPersonToMarkTarget);
    const bool marks = isThirdPersonView ? marksInThirdPerson : marksInFirstPerson;
    if (!marks || !inner->castAimRay(gun.maxDistanceToMarkTargets, gun.markTargetsLayer)) return;
    currentObjectToMarkTargetDetected = hit.object;
    if (std::exchange(previousObjectToMarkTargetDetected, hit.object) == hit.object) return;
    if (std::find(gun.tagListToMarkTargets.begin(), gun.tagListToMarkTargets.end(), hit.object->tag()) == gun.tagListToMarkTargets.end())
        return;
    const auto target = applyDamage::getCharacterOrVehicle(hit.object);
    if (!target || playerScreenObjectivesManager->objectAlreadyOnList(target)) return;
    const float height = applyDamage::getCharacterHeight(target);
    addElementToPlayerList({.obj = target,
            .objectiveIconName = gun.markTargetName,
            .iconOffset = height < 0 ? 2 : height,
            .showDistanceInfo = true});
    if (gun.useMarkTargetSound) currentWeaponSystem->playSound(gun.markTargetSound);
}

void playerWeaponsManager::addElementToPlayerList(const objectiveMark& mark) {
    if (playerScreenObjectivesManager) playerScreenObjectivesManager->addElementToPlayerList(mark);
}

// Its other keys

void playerWeaponsManager::inputReloadWeapon() {
    if (inner->acceptsInput()) inner->reloadBufferedAt.setToNow();
}

void playerWeaponsManager::inputActivateSecondaryAction() {
    if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryAction();
}

void playerWeaponsManager::inputActivateSecondaryActionOnPressDown() {
    if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnDownPress();
}

void playerWeaponsManager::inputActivateSecondaryActionOnPressUp() {
    if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnUpPress();
}

void playerWeaponsManager::inputActivateSecondaryActionOnPressHold() {
    if (generalWeaponsInputActive && canUseCarriedWeaponsInput()) activateSecondaryActionOnUpHold();
}

void playerWeaponsManager::activateSecondaryAction() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryAction(); });
}

void playerWeaponsManager::activateSecondaryActionOnDownPress() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnDownPress(); });
}

void playerWeaponsManager::activateSecondaryActionOnUpPress() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnUpPress(); });
}

void playerWeaponsManager::activateSecondaryActionOnUpHold() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateSecondaryActionOnUpHold(); });
}

void playerWeaponsManager::activateForwardAcion() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateForwardAcion(); });
}

void playerWeaponsManager::activateBackwardAcion() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->activateBackwardAcion(); });
}

void playerWeaponsManager::inputWeaponMeleeAttack() {
    if (generalWeaponsInputActive && shootWeaponEnabled && canUseCarriedWeaponsInput()) useMeleeAttack();
}

/// Each that does not fire, and that the hands have.
template <class F>
void playerWeaponsManager::internals::forEachReadyForMelee(F&& f) {
    forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        const bool fires = !manager.usingDualWeapon ? manager.shootingSingleWeapon
                : weapon.usingRightHandDualWeapon   ? manager.shootingRightWeapon
                                                    : manager.shootingLeftWeapon;
        if (!fires && (manager.usingDualWeapon || manager.carryingWeaponInFirstPerson || weapon.isWeaponHandsOnPositionToAim())) f(weapon);
    });
}

void playerWeaponsManager::useMeleeAttack() {
    inner->forEachReadyForMelee([](IKWeaponSystem& weapon) { weapon.walkOrMeleeAttackWeaponPosition(); });
}

void playerWeaponsManager::checkMeleeAttackExternally() {
    inner->forEachReadyForMelee([](IKWeaponSystem& weapon) { weapon.checkMeleeAttackExternally(); });
}
