#include "weapons/manager/playerWeaponsManager.h"
#include "blocks/fill.h"
#include "blocks/lookInput.h"
#include "blocks/pointers.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "ui/menuPause.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "world/map/playerScreenObjectivesSystem.h"

// Set-up. A holster is where its weapon hangs on the body as all is created, so weapons stand in third person until then

void playerWeaponsManager::created() {
    fillParts();
    if (weaponsList.empty()) weaponsList = object().allBelow<IKWeaponSystem>(true);
    for (const auto& weapon : weaponsList) if (weapon && weapon->weaponSceneObject) connect(*weapon);
}
void playerWeaponsManager::fillParts() {
    fillFrom(object(), playerManager, IKManager, upperBodyRotationManager, headTrackManager, playerInput, ragdollManager, grabObjectsManager,
        playerInventoryManager, usingDevicesManager, playerScreenObjectivesManager, mainCollider);
    if (!playerCameraManager) return;
    if (!mainCamera) mainCamera = playerCameraManager->mainCamera;
    if (!mainCameraTransform) mainCameraTransform = playerCameraManager->mainCameraTransform;
    if (!headBobManager) headBobManager = playerCameraManager->headBobManager;
}
void playerWeaponsManager::initializePlayerWeaponsValues() {
    if (std::exchange(isPrepared, true)) return;
    std::erase_if(weaponsList, [](const auto& weapon) { return !weapon; });
    if (weaponsTransformInThirdPerson) {
        originalWeaponsPositionThirdPerson = weaponsTransformInThirdPerson->localPosition();
        originalWeaponsRotationThirdPerson = weaponsTransformInThirdPerson->localRotation();
    }
    if (weaponsTransformInFirstPerson) {
        originalWeaponsPositionFirstPerson = weaponsTransformInFirstPerson->localPosition();
        originalWeaponsRotationFirstPerson = weaponsTransformInFirstPerson->localRotation();
    }
    if (!gameSystemManager) gameSystemManager = world().first<gameManager>();
    canMove = true;
    if (storePickedWeaponsOnInventory) for (const auto& weapon : weaponsList) weapon->setWeaponEnabledState(false);
    else if (useUsableWeaponTemplateInfoList) {
        for (const auto& entry : usableWeaponTemplateInfoList) instantiateWeaponInRunTime(entry->Name);
        for (std::size_t i = 0; i < weaponsList.size(); ++i) {
            weaponsList[i]->setWeaponEnabledState(true);
            weaponsList[i]->weaponSystemManager->setNumberKey(static_cast<int>(i) + 1);
        }
    }
    for (const auto& weapon : weaponsList) {            // their holsters need them where they are
        weapon->weaponSystemManager->initializeComponents();
        weapon->initializeComponents();
    }
    checkTypeView();
    if (!weaponsList.empty()) setWeaponsParent(!isThirdPersonView, false, false);
}
void playerWeaponsManager::getPlayerWeaponsManagerComponents(bool) {
    initializePlayerWeaponsValues();
    anyWeaponAvailable = checkAndSetWeaponsAvailable();
}

/// At the start, or for whoever wants something of it before.
void playerWeaponsManager::chooseFirst() {
    initializePlayerWeaponsValues();
    anyWeaponAvailable = checkIfWeaponsAvailable();
    const bool hasOneInHand = isUsingWeapons();         // somebody has given it to him
    const bool isLoaded = loadCurrentPlayerWeaponsFromSaveFile && gameSystemManager && gameSystemManager->hasLoadedGame();
    const bool isChosen = isLoaded && !storePickedWeaponsOnInventory && checkAndSetWeaponsAvailable();
    if (anyWeaponAvailable && !hasOneInHand && !isChosen) setFirstWeaponWithLowerKeyNumber();
    else if (!anyWeaponAvailable) anyWeaponAvailable = checkAndSetWeaponsAvailable();
    if (!anyWeaponAvailable) return;
    getCurrentWeapon();
    getCurrentWeaponRotation(currentIKWeapon);
}
void playerWeaponsManager::start() {
    chooseFirst();
    if (mainCamera) originalFov = mainCamera->fieldOfView;
    if (weaponsCamera) originalWeaponsCameraFov = weaponsCamera->fieldOfView;
    touchPlatform = isTouchPlatform();
    if (weaponsSlotsAmount <= 9) ++weaponsSlotsAmount;
    if (storePickedWeaponsOnInventory) storeWeapons();
    if (!weaponCursorActive) enableOrDisableGeneralWeaponCursor(false);
}
void playerWeaponsManager::storeWeapons() {
    if (!mainInventoryListManager) mainInventoryListManager = MVX_Utils::mainManager<inventoryListManager>(mainInventoryManagerName);
    if (notActivateWeaponsAtStart || !mainInventoryListManager || !playerInventoryManager) return;
    for (const auto& weapon : weaponsList) {
        if (!weapon->weaponEnabled || playerInventoryManager->existInPlayerInventoryFromName(weapon->getWeaponSystemName())) continue;     // they may have begun already
        const auto info = mainInventoryListManager->getInventoryInfoFromName(weapon->getWeaponSystemName());
        if (!info) continue;
        info->amount = 1;
        playerInventoryManager->tryToPickUpObject(info);
    }
}
void playerWeaponsManager::switchedOff() {
    stopShowObjectMessageRoutine();
    releaseTriggers();
    lockCursorAgain();
    cancelWeaponAttachmentEditor(true);
    aimWhenItIsReady = false;                           // whoever lets go now is not heard
    if (isAimingWeapons()) aimCurrentWeapon(false);
    changeExtraRotation.stop();                         // nobody turns it back meanwhile
    extraRotation = 0;
    if (currentWeaponSceneObject) currentWeaponSceneObject->transform.setLocalRotation({});
    if (upperBodyRotationManager) upperBodyRotationManager->setCurrentBodyRotation(0);
    forEachCurrent([](IKWeaponSystem& weapon) { weapon.arriveAtOnce(); });
    if (isUsingWeapons() && !isPlayerCarringWeapon()) disableCurrentWeapon();       // its hand had not got there
}

/// The hands had been stopped on their way, and so had the panel's wait.
void playerWeaponsManager::switchedOn() {
    checkDisableWeaponsHUDAfterDelay(weaponsHUDActive);
    if (carryingWeaponInThirdPerson && IKManager) forEachCurrent([&](IKWeaponSystem& weapon) { if (weapon.carryingWeapon) IKManager->quickDrawWeaponState(weapon.thirdPersonWeaponInfo); });
}

// The gates of all keys

bool playerWeaponsManager::playerIsBusy() {
    const playerController* who = playerManager.get();
    const bool isElsewhere = who && (who->usingDevice || who->usingSubMenu || who->playerMenuActive);
    return isElsewhere || carryingPhysicalObject || editingWeaponAttachments;
}
bool playerWeaponsManager::isCurrentSelected() const { return usingDualWeapon || (currentIKWeapon && currentIKWeapon->currentWeapon); }
bool playerWeaponsManager::canUseWeaponsInput() {
    if (!canMove || !weaponsModeActive || playerIsBusy()) return false;
    return anyWeaponAvailable && isCurrentSelected();
}
bool playerWeaponsManager::canUseCarriedWeaponsInput() { return canUseWeaponsInput() && isUsingWeapons(); }
bool playerWeaponsManager::checkPlayerIsNotCarringWeapons() {
    if (!anyWeaponAvailable) return true;
    const bool isPaused = gameSystemManager && gameSystemManager->gamePaused;
    const bool reloads = reloadingWithAnimationActive || (currentIKWeapon && currentIKWeapon->isReloadingWeapon());
    return !isPaused && !reloads && !currentWeaponIsMoving() && !weaponsAreMoving();
}
void playerWeaponsManager::setWeaponsModeActive(bool state) {
    const bool was = std::exchange(weaponsModeActive, state);
    updateCanMoveValue();
    const bool hasBegun = startInitialized || !notActivateWeaponsAtStart, isFree = canMove && !playerIsBusy();
    if (drawKeepWeaponWhenModeChanged && isFree && checkIfWeaponsAvailable() && hasBegun) {
        checkTypeView();
        if (!state) {
            checkIfKeepSingleOrDualWeapon();
            disableFreeFireModeState();
        } else if (!std::exchange(drawWeaponsPaused, false) && (!was || playerIsDead)) checkIfDrawSingleOrDualWeapon();
    }
    if (was == state) return;
    if (useEventsOnStateChange) (state ? evenOnStateEnabled : eventOnStateDisabled)();
    if (storePickedWeaponsOnInventory && playerInventoryManager) playerInventoryManager->checkToEnableOrDisableWeaponSlotsParentOutOfInventory(state);
}

// Each frame

void playerWeaponsManager::frame() {
    startInitialized = true;
    updateCanMoveValue();
    playerOnGround = !playerManager || playerManager->playerOnGround;
    running = playerManager && playerManager->running;
    if (playerInput && frameTime() > 0 && realFrameTime() > 0) {
        const vector2 look = lookInput(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), realFrameTime()) * (0.02f / realFrameTime());
        cameraHorizontalInput = look.x, cameraVerticalInput = look.y;
    }
    forEachCurrent([](IKWeaponSystem& weapon) { weapon.easeSway(); });
    if ((!weaponsModeActive || canMove) && goOn()) return;
    goOnWithChange();
}
/// True: a key has asked for another weapon, which comes up from the next frame on.
bool playerWeaponsManager::goOn() {
    if (weaponsModeActive) {
        playerCurrentlyBusy = playerIsBusy();
        checkTypeView();
        if (playerCurrentlyBusy || !anyWeaponAvailable) {
            initialWeaponChecked = true;
            fingerPressingTouchPanel = touching = false;            // it may be lifted unseen
            return false;
        }
        if (isCurrentSelected() && isUsingWeapons()) {
            checkKeepAfterDelay();
            if (aimingInThirdPerson && stopAimingOnAirThirdPerson && !canAimOnAirThirdPerson && !playerOnGround) aimCurrentWeapon(false);
            if (isThirdPersonView) checkForDisableFreeFireModeAfterStopFiring();
            if (!usedByAI && pauseManager && pauseManager->useTouchControls) checkSwipe();
        }
        serveRequests();
        if (!usedByAI && checkNumberKeys()) return true;
    } else if (!anyWeaponAvailable) return false;
    if (!std::exchange(initialWeaponChecked, true)) checkInitialWeapon();
    return false;
}
void playerWeaponsManager::checkKeepAfterDelay() {
    const bool puts = isThirdPersonView ? keepWeaponAfterDelayThirdPerson : keepWeaponAfterDelayFirstPerson;
    const bool isAtRest = !isAimingWeapons() && !isCharacterShooting() && !weaponsAreMoving();
    if (puts && isAtRest && now() > lastTimeWeaponUsed + keepWeaponDelay) checkIfKeepSingleOrDualWeapon();
}
void playerWeaponsManager::serveRequests() {
    if (drawWhenItIsReady && !isUsingWeapons()) inputDrawWeapon();
    if (keepWhenItIsReady && isUsingWeapons()) inputDrawWeapon();
    if (aimWhenItIsReady && !isAimingWeapons()) inputAimWeapon();
    if (stopAimWhenItIsReady && isAimingWeapons()) inputAimWeapon();
    drawWhenItIsReady = drawWhenItIsReady && !isUsingWeapons();
    keepWhenItIsReady = keepWhenItIsReady && isUsingWeapons();
    aimWhenItIsReady = aimWhenItIsReady && !isAimingWeapons();
    stopAimWhenItIsReady = stopAimWhenItIsReady && isAimingWeapons();
}
void playerWeaponsManager::checkSwipe() {
    const auto fingers = pointers();
    if (fingerPressingTouchPanel && !touching && !fingers.empty()) {
        swipingFinger = fingers.back().fingerId;        // the last one that came down
        swipeStartPos = fingers.back().position;
        touching = true;
    }
    for (const touchRecord& finger : fingers) {
        if (!touching || finger.fingerId != swipingFinger || finger.phase != touchPhase::Ended) continue;
        fingerPressingTouchPanel = touching = false;
        const float way = finger.position.x - swipeStartPos.x;
        if (std::fabs(way) <= minSwipeDist) continue;
        if (usingDualWeapon) keepDualWeaponAndDrawSingle(way > 0);
        else setNextOrPreviousWeapon(way < 0);
    }
}
bool playerWeaponsManager::checkNumberKeys() {
    const bool isOnScreen = pauseManager && pauseManager->useTouchControls;
    const bool hasKeys = changeWeaponsWithNumberKeysActive && playerInput && playerInput->playerID <= 1 && !isOnScreen;
    if (!hasKeys || !isReadyToChange()) return false;
    for (int key = 0; key < std::min(weaponsSlotsAmount, 10); ++key) {
        if (!keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha0) + key))) continue;
        for (std::size_t i = 0; i < weaponsList.size(); ++i)
            if (weaponsList[i]->weaponEnabled && weaponsList[i]->getWeaponSystemKeyNumber() == key && checkWeaponToChangeByIndex(weaponsList[i], key, key, static_cast<int>(i))) return true;
    }
    return false;
}

// Each physics step

void playerWeaponsManager::step() {
    if (autoShooting && !canUseWeaponsInput()) checkAutoShootOnTag();       // it lets go
    if (!weaponsModeActive || !anyWeaponAvailable) return;
    feedSway();
    forEachCurrent([](IKWeaponSystem& weapon) { if (!weapon.weaponUpdateActive) weapon.activateWeaponUpdate(); });
    if (!canMove || playerIsBusy() || !currentWeaponSystem) return;
    for (const triggers which : {triggers::single, triggers::right, triggers::left}) fireWaitingShot(which);
    checkAutoShootOnTag();
    checkAvoidShootOnTag();
    checkIfCanMarkTargets();
    turnPivot();
}
void playerWeaponsManager::feedSway() {
    if (usedByAI || !isCurrentSelected() || !isPlayerCarringWeapon()) return;
    if (editingWeaponAttachments || !cursorLocked || aimingInThirdPerson) return;
    const playerController& who = *playerManager;
    const bool goes = !pauseCurrentWeaponSwayMovementInputActive && !who.obstacleToAvoidMovementFound;
    movementHorizontalInput = goes ? who.horizontalInput : 0;
    movementVerticalInput = goes ? who.verticalInput : 0;
    swayCanBeActive = isPlayerOnGroundForWeapons();
    const bool shakes = headBobManager && headBobManager->externalShakingActive;
    forEachCurrent([&](IKWeaponSystem& weapon) {
        const bool shoots = !usingDualWeapon ? shootingSingleWeapon : &weapon == currentRightIKWeapon.get() ? shootingRightWeapon : shootingLeftWeapon;
        weapon.setWeaponSway(cameraHorizontalInput, cameraVerticalInput, movementVerticalInput, movementHorizontalInput, running, shoots, swayCanBeActive,
            shakes, who.usingDevice, isThirdPersonView, canMove);
    });
}
void playerWeaponsManager::turnPivot() {
    if (usingDualWeapon || !pivotPointRotationActive || !carryingWeaponInThirdPerson) return;
    if (!isCurrentSelected() || !isCameraTypeFree() || checkToKeepWeaponAfterAimingWeaponFromShooting) return;
    const ref<transform> pivot = currentIKWeapon->thirdPersonWeaponInfo->weaponPivotPoint;
    if (!pivot) return;
    float yaw = -180;
    if (usingFreeFireMode && running && playerManager->isPlayerMoving(0.1f)) yaw += signedAngle(-pivot->forward(), object().transform.forward(), object().transform.up());
    pivot->setLocalRotation(slerp(pivot->localRotation(), rotation::fromEuler(0, yaw, 0), frameTime() * pivotPointRotationSpeed));
}
