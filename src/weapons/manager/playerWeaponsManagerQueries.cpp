// What others ask the weapons manager, and what they tell it.
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "ui/menuPause.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

bool playerWeaponsManager::isFirstPersonActive() const { return playerCameraManager && playerCameraManager->firstPersonActive; }

bool playerWeaponsManager::isCarryWeaponInLowerPositionActive() const {
    return carryWeaponInLowerPositionActive || inner->loweredOnAvoidShoot
            || (playerManager && playerManager->isHeld(playerController::held::weaponLowered));
}

bool playerWeaponsManager::isPlayerCarringWeapon() {
    if (usingDualWeapon)
        return currentRightIKWeapon && currentRightIKWeapon->carryingWeapon && currentLeftIkWeapon && currentLeftIkWeapon->carryingWeapon;
    return currentIKWeapon && currentIKWeapon->carryingWeapon;
}

bool playerWeaponsManager::currentWeaponIsMoving() {
    bool moves = false;
    inner->forEachCurrentWeapon([&](const IKWeaponSystem& weapon) { moves = moves || weapon.moving; });
    return moves;
}

bool playerWeaponsManager::checkIfWeaponStateIsBusy() { return currentWeaponIsMoving() || !isPlayerCarringWeapon(); }

bool playerWeaponsManager::currentWeaponWithHandsInPosition() {
    return currentIKWeapon && currentIKWeapon->thirdPersonWeaponInfo->handsInPosition;
}

bool playerWeaponsManager::isPlayerUsingWeapon(const std::string& weaponNameToCheck) const {
    return usingDualWeapon ? weaponNameToCheck == currentRighWeaponName || weaponNameToCheck == currentLeftWeaponName
                           : weaponNameToCheck == currentWeaponName;
}

int playerWeaponsManager::getNumberOfWeaponsAvailable() {
    return static_cast<int>(std::count_if(weaponsList.begin(), weaponsList.end(),
            [](const auto& weapon) { return weapon->weaponEnabled; }));
}

bool playerWeaponsManager::isPlayerOnGroundForWeapons() {
    return playerManager->playerOnGround || playerManager->ladderFound || playerManager->wallRunningActive;
}

bool playerWeaponsManager::isPlayerCrouching() { return playerManager && playerManager->crouching; }

bool playerWeaponsManager::isPlayerMoving() { return playerManager->isPlayerMoving(0); }

bool playerWeaponsManager::isObstacleToAvoidMovementFound() { return playerManager->obstacleToAvoidMovementFound; }

bool playerWeaponsManager::isActionActiveInPlayer() { return playerManager->actionActive; }

bool playerWeaponsManager::currentWeaponUsesHeadLookWhenAiming() {
    return inner->mainHandWeapon() && inner->mainHandWeapon()->headLookWhenAiming && inner->mainHandWeapon()->currentHeadLookTarget;
}

float playerWeaponsManager::getCurrentWeaponHeadLookSpeed() { return inner->mainHandWeapon() ? inner->mainHandWeapon()->headLookSpeed : 0; }

vector3 playerWeaponsManager::getCurrentHeadLookTargetPosition() {
    const auto& weapon = inner->mainHandWeapon();
    return weapon && weapon->currentHeadLookTarget ? weapon->currentHeadLookTarget->position() : vector3{};
}

bool playerWeaponsManager::playerCanAIm() {
    if (currentIKWeapon && currentIKWeapon->isReloadingWeapon()) return false;
    return canAimOnAirThirdPerson || isFirstPersonActive() || playerOnGround || aimingInThirdPerson;
}

bool playerWeaponsManager::reloadingActionNotActive() {
    if (lastTimeReload > 0 && now() <= lastTimeReload + 0.8f) return false;
    lastTimeReload = 0;
    return true;
}

bool playerWeaponsManager::isUsingScreenSpaceCamera() { return playerCameraManager->usingScreenSpaceCamera; }

bool playerWeaponsManager::isCameraPlacedInFirstPerson() { return playerCameraManager->isCameraPlacedInFirstPerson(); }

bool playerWeaponsManager::isCameraTypeFree() { return !playerCameraManager || playerCameraManager->isCameraTypeFree(); }

vector2 playerWeaponsManager::getMainCanvasSizeDelta() { return playerCameraManager->mainCanvasSizeDelta; }

vector3 playerWeaponsManager::getCurrentNormal() const { return playerManager ? playerManager->getCurrentNormal() : vector3::up; }

ref<sceneObject> playerWeaponsManager::getPlayerManagersParentSceneObject() {
    return playerManager ? playerManager->getPlayerManagersParentSceneObject() : nullptr;
}

void playerWeaponsManager::updateCanMoveValue() { canMove = !playerIsDead && (!playerManager || playerManager->canMove); }

void playerWeaponsManager::setReloadingWithAnimationActiveState(bool state) {
    reloadingWithAnimationActive = state;
    if (!state) setLastTimeReload();
}

void playerWeaponsManager::setShootingState(bool state) {
    if (usingDualWeapon) shootingRightWeapon = shootingLeftWeapon = state;
    else shootingSingleWeapon = state;
}

void playerWeaponsManager::setVisibleToAIState(bool state) {
    if (playerManager) playerManager->setVisibleToAIState(state);
}

void playerWeaponsManager::externalForce(vector3 direction) {
    if (playerManager) playerManager->externalForce(direction);
}

void playerWeaponsManager::activateCustomAction(const std::string& actionName) {
    if (playerManager) playerManager->activateCustomAction(actionName);
}

void playerWeaponsManager::setHeadBobShotShakeState(const weaponShotShakeInfo& info) {
    if (headBobManager) headBobManager->setShotShakeState(info);
}

void playerWeaponsManager::setShotCameraNoise(vector2 noiseAmount) {
    if (playerCameraManager) playerCameraManager->setShotCameraNoise(noiseAmount);
}

void playerWeaponsManager::setCameraPositionMouseWheelEnabledState(bool state) {
    if (playerCameraManager) playerCameraManager->setCameraPositionMouseWheelEnabledState(state);
}

void playerWeaponsManager::changeCameraStateInPauseManager(bool state) {
    if (pauseManager) pauseManager->changeCameraState(state);
}

void playerWeaponsManager::resetWeaponHandIKWeight() {
    if (IKManager) IKManager->resetWeaponHandIKWeight();
}

void playerWeaponsManager::setKillInOneShootToAllWeaponsState(bool state) {
    for (const auto& weapon : weaponsList) weapon->weaponSystemManager->setKillOneShotState(state);
}

void playerWeaponsManager::enableOrDisableIKOnHands(bool state) {
    inner->forEachCurrentWeapon([state](IKWeaponSystem& weapon) { weapon.enableOrDisableIKOnHands(state); });
}

void playerWeaponsManager::enableOrDisableIKOnWeaponsDuringAction(bool state) {
    inner->forEachCurrentWeapon([state](IKWeaponSystem& weapon) { weapon.enableOrDisableIKOnWeaponsDuringAction(state); });
}

void playerWeaponsManager::setActionActiveState(bool state) {
    inner->forEachCurrentWeapon([state](IKWeaponSystem& weapon) { weapon.setActionActiveState(state); });
}

void playerWeaponsManager::setLastTimeMoved() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.setLastTimeMoved(); });
}

void playerWeaponsManager::setWeaponsJumpStartPositionState(bool state) {
    inner->forEachCurrentWeapon([state](IKWeaponSystem& weapon) {
        if (weapon.weaponUseJumpPositions()) weapon.setPlayerOnJumpStartState(state);
    });
}

void playerWeaponsManager::setWeaponsJumpEndPositionState(bool state) {
    inner->forEachCurrentWeapon([state](IKWeaponSystem& weapon) {
        if (weapon.weaponUseJumpPositions()) weapon.setPlayerOnJumpEndState(state);
    });
}

void playerWeaponsManager::disableWeaponJumpState() {
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.playerOnJumpStart = weapon.playerOnJumpEnd = false; });
}

// How who carries a weapon walks

/// Keys and zones choose it, too: a weapon only holds him back.
void playerWeaponsManager::setPlayerControllerMovementValues(bool useNewCarrySpeed, float newCarrySpeed) {
    if (!playerManager) return;
    if (isFirstPersonActive()) playerManager->setNoAnimatorGeneralMovementSpeed(newCarrySpeed, !useNewCarrySpeed);
    else if (useNewCarrySpeed) playerManager->holdWithValue(playerController::held::walkSpeed, this, clamp01(newCarrySpeed));
    else playerManager->letGo(playerController::held::walkSpeed, this);
}

void playerWeaponsManager::setPlayerControllerCanRunValue(bool canRun) {
    if (!playerManager) return;
    if (isFirstPersonActive()) playerManager->setNoAnimatorCanRunState(canRun, false);
    else playerManager->setAnimatorCanRunState(canRun, false);
    if (!canRun) playerManager->stopRun();
}

void playerWeaponsManager::setPlayerControllerMovementOriginalValues() {
    if (!playerManager) return;
    playerManager->letGo(playerController::held::walkSpeed, this);
    playerManager->setNoAnimatorGeneralMovementSpeed(0, true);
    playerManager->setAnimatorCanRunState(false, true);
    playerManager->setNoAnimatorCanRunState(false, true);
}
