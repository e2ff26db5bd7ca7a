#include "blocks/assignMissing.h"
#include "blocks/lookInput.h"
#include "blocks/pointerTouches.h"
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
#include "weapons/manager/inside/playerWeaponsManager.h"
#include "world/map/playerScreenObjectivesSystem.h"

// Set-up. A weapon's holster is where it hangs on the body at first: until that is noted, none moves to the first person

playerWeaponsManager::playerWeaponsManager() : inner(std::make_unique<internals>(*this)) {}

playerWeaponsManager::~playerWeaponsManager() = default;

void playerWeaponsManager::created() {
    inner->assignMissingParts();
    if (weaponsList.empty()) weaponsList = object().allBelow<IKWeaponSystem>(true);
    for (const auto& weapon : weaponsList)
        if (weapon && weapon->weaponSceneObject) inner->setUpWeapon(*weapon);
}

void playerWeaponsManager::internals::assignMissingParts() {
    assignMissing(manager.object(), manager.playerManager, manager.IKManager, manager.upperBodyRotationManager, manager.headTrackManager,
            manager.playerInput, manager.ragdollManager, manager.grabObjectsManager, manager.playerInventoryManager,
            manager.usingDevicesManager, manager.playerScreenObjectivesManager, manager.mainCollider);
    if (!manager.playerCameraManager) return;
    if (!manager.mainCamera) manager.mainCamera = manager.playerCameraManager->mainCamera;
    if (!manager.mainCameraTransform) manager.mainCameraTransform = manager.playerCameraManager->mainCameraTransform;
    if (!manager.headBobManager) manager.headBobManager = manager.playerCameraManager->headBobManager;
}

void playerWeaponsManager::initializePlayerWeaponsValues() {
    if (std::exchange(inner->weaponsInitialized, true)) return;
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
    if (storePickedWeaponsOnInventory)
        for (const auto& weapon : weaponsList) weapon->setWeaponEnabledState(false);
    else if (useUsableWeaponTemplateInfoList) {
        for (const auto& entry : usableWeaponTemplateInfoList) instantiateWeaponInRunTime(entry->Name);
        for (std::size_t i = 0; i < weaponsList.size(); ++i) {
            weaponsList[i]->setWeaponEnabledState(true);
            weaponsList[i]->weaponSystemManager->setNumberKey(static_cast<int>(i) + 1);
        }
    }
    for (const auto& weapon : weaponsList) {  // notes their holsters, before any moves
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
void playerWeaponsManager::selectInitialWeapon() {
    initializePlayerWeaponsValues();
    anyWeaponAvailable = checkIfWeaponsAvailable();
    const bool hasOneInHand = isUsingWeapons();  // somebody has given it to him
    const bool isFromSave = loadCurrentPlayerWeaponsFromSaveFile && gameSystemManager && gameSystemManager->hasLoadedGame();
    const bool isSavedWeaponChosen = isFromSave && !storePickedWeaponsOnInventory && checkAndSetWeaponsAvailable();
    if (anyWeaponAvailable && !hasOneInHand && !isSavedWeaponChosen) setFirstWeaponWithLowerKeyNumber();
    else if (!anyWeaponAvailable) anyWeaponAvailable = checkAndSetWeaponsAvailable();
    if (!anyWeaponAvailable) return;
    getCurrentWeapon();
    getCurrentWeaponRotation(currentIKWeapon);
}

void playerWeaponsManager::start() {
    selectInitialWeapon();
    if (mainCamera) originalFov = mainCamera->fieldOfView;
    if (weaponsCamera) originalWeaponsCameraFov = weaponsCamera->fieldOfView;
    touchPlatform = isTouchPlatform();
    if (weaponsSlotsAmount <= 9) ++weaponsSlotsAmount;
    if (storePickedWeaponsOnInventory) inner->addWeaponsToInventory();
    if (!weaponCursorActive) enableOrDisableGeneralWeaponCursor(false);
}

void playerWeaponsManager::internals::addWeaponsToInventory() {
    if (!manager.mainInventoryListManager)
        manager.mainInventoryListManager = MVX_Utils::findOrCreateManager<inventoryListManager>(manager.mainInventoryManagerName);
    if (manager.notActivateWeaponsAtStart || !manager.mainInventoryListManager || !manager.playerInventoryManager) return;
    for (const auto& weapon : manager.weaponsList) {
        if (!weapon->weaponEnabled || manager.playerInventoryManager->existInPlayerInventoryFromName(weapon->getWeaponSystemName()))
            continue;  // they may have begun already
        const auto info = manager.mainInventoryListManager->getInventoryInfoFromName(weapon->getWeaponSystemName());
        if (!info) continue;
        info->amount = 1;
        manager.playerInventoryManager->tryToPickUpObject(info);
    }
}

void playerWeaponsManager::switchedOff() {
    stopShowObjectMessageRoutine();
    inner->releaseTriggers();
    lockCursorAgain();
    cancelWeaponAttachmentEditor(true);
    aimWhenItIsReady = false;  // whoever lets go now is not heard
    if (isAimingWeapons()) aimCurrentWeapon(false);
    inner->changeExtraRotation.stop();  // nobody turns it back meanwhile
    extraRotation = 0;
    if (currentWeaponSceneObject) currentWeaponSceneObject->transform.setLocalRotation({});
    if (upperBodyRotationManager) upperBodyRotationManager->setCurrentBodyRotation(0);
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.snapToTarget(); });
    if (isUsingWeapons() && !isPlayerCarringWeapon()) disableCurrentWeapon();  // its hand had not got there
}

/// The hands had been stopped on their way, and so had the panel's wait.
void playerWeaponsManager::switchedOn() {
    checkDisableWeaponsHUDAfterDelay(weaponsHUDActive);
    if (carryingWeaponInThirdPerson && IKManager)
        inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
            if (weapon.carryingWeapon) IKManager->quickDrawWeaponState(weapon.thirdPersonWeaponInfo);
        });
}

// The gates of all keys

bool playerWeaponsManager::playerIsBusy() {
    const playerController* controller = playerManager.get();
    const bool usesDeviceOrMenu = controller && (controller->usingDevice || controller->usingSubMenu || controller->playerMenuActive);
    return usesDeviceOrMenu || carryingPhysicalObject || editingWeaponAttachments;
}

bool playerWeaponsManager::internals::isWeaponSelected() const {
    return manager.usingDualWeapon || (manager.currentIKWeapon && manager.currentIKWeapon->currentWeapon);
}

bool playerWeaponsManager::canUseWeaponsInput() {
    if (!canMove || !weaponsModeActive || playerIsBusy()) return false;
    return anyWeaponAvailable && inner->isWeaponSelected();
}

bool playerWeaponsManager::canUseCarriedWeaponsInput() { return canUseWeaponsInput() && isUsingWeapons(); }

bool playerWeaponsManager::checkPlayerIsNotCarringWeapons() {
    if (!anyWeaponAvailable) return true;
    const bool isPaused = gameSystemManager && gameSystemManager->gamePaused;
    const bool reloads = reloadingWithAnimationActive || (currentIKWeapon && currentIKWeapon->isReloadingWeapon());
    bool isDrawingOrHolstering = weaponsAreMoving();
    inner->forEachCurrentWeapon([&](const IKWeaponSystem& weapon) {
        isDrawingOrHolstering = isDrawingOrHolstering || weapon.isBeingDrawnOrKept();
    });
    return !isPaused && !reloads && !isDrawingOrHolstering;
}

void playerWeaponsManager::setWeaponsModeActive(bool state) {
    const bool wasActive = std::exchange(weaponsModeActive, state);
    if (!state) inner->nextShotDrawsWeapon = false;
    updateCanMoveValue();
    const bool isActivationAllowed = startInitialized || !notActivateWeaponsAtStart, isFree = canMove && !playerIsBusy();
    if (drawKeepWeaponWhenModeChanged && isFree && checkIfWeaponsAvailable() && isActivationAllowed) {
        checkTypeView();
        if (!state) {
            checkIfKeepSingleOrDualWeapon();
            disableFreeFireModeState();
        } else if (!std::exchange(drawWeaponsPaused, false) && (!wasActive || playerIsDead)) checkIfDrawSingleOrDualWeapon();
    }
    if (wasActive == state) return;
    if (useEventsOnStateChange) (state ? evenOnStateEnabled : eventOnStateDisabled)();
    if (storePickedWeaponsOnInventory && playerInventoryManager)
        playerInventoryManager->checkToEnableOrDisableWeaponSlotsParentOutOfInventory(state);
}

// Each frame

void playerWeaponsManager::frame() {
    startInitialized = true;
    updateCanMoveValue();
    playerOnGround = !playerManager || playerManager->playerOnGround;
    running = playerManager && playerManager->running;
    if (gameTime().scale == 0) inner->clearInputBuffer();  // no step sees a pause, or a photograph
    if (playerInput && frameTime() > 0 && realFrameTime() > 0) {
        const vector2 look = lookDeltaFor(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), realFrameTime())
                * (0.02f / realFrameTime());
        cameraHorizontalInput = look.x, cameraVerticalInput = look.y;
    }
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.applySway(); });
    if ((!weaponsModeActive || canMove) && inner->updateWeaponsMode()) return;
    inner->continueWeaponChange();
}

/// True: a key has asked for another weapon, which comes up from the next frame on.
bool playerWeaponsManager::internals::updateWeaponsMode() {
    if (manager.weaponsModeActive) {
        manager.playerCurrentlyBusy = manager.playerIsBusy();
        manager.checkTypeView();
        if (manager.playerCurrentlyBusy || !manager.anyWeaponAvailable) {
            manager.initialWeaponChecked = true;
            manager.fingerPressingTouchPanel = manager.touching = false;  // it may be lifted unseen
            return false;
        }
        if (isWeaponSelected() && manager.isUsingWeapons()) {
            holsterIfIdle();
            if (manager.aimingInThirdPerson && manager.stopAimingOnAirThirdPerson && !manager.canAimOnAirThirdPerson
                    && !manager.playerOnGround)
                manager.aimCurrentWeapon(false);
            if (manager.isThirdPersonView) manager.checkForDisableFreeFireModeAfterStopFiring();
            if (!manager.usedByAI && manager.pauseManager && manager.pauseManager->useTouchControls) handleSwipe();
        }
        handlePendingRequests();
        if (!manager.usedByAI && tryChangeByNumberKey()) return true;
    } else if (!manager.anyWeaponAvailable) return false;
    if (!std::exchange(manager.initialWeaponChecked, true)) manager.checkInitialWeapon();
    return false;
}

void playerWeaponsManager::internals::holsterIfIdle() {
    const bool holstersAfterDelay =
            manager.isThirdPersonView ? manager.keepWeaponAfterDelayThirdPerson : manager.keepWeaponAfterDelayFirstPerson;
    const bool isAtRest = !manager.isAimingWeapons() && !manager.isCharacterShooting() && !manager.weaponsAreMoving();
    if (holstersAfterDelay && isAtRest && now() > manager.lastTimeWeaponUsed + manager.keepWeaponDelay)
        manager.checkIfKeepSingleOrDualWeapon();
}

void playerWeaponsManager::internals::handlePendingRequests() {
    if (manager.drawWhenItIsReady && !manager.isUsingWeapons()) manager.inputDrawWeapon();
    if (manager.keepWhenItIsReady && manager.isUsingWeapons()) manager.inputDrawWeapon();
    if (manager.aimWhenItIsReady && !manager.isAimingWeapons()) manager.inputAimWeapon();
    if (manager.stopAimWhenItIsReady && manager.isAimingWeapons()) manager.inputAimWeapon();
    manager.drawWhenItIsReady = manager.drawWhenItIsReady && !manager.isUsingWeapons();
    manager.keepWhenItIsReady = manager.keepWhenItIsReady && manager.isUsingWeapons();
    manager.aimWhenItIsReady = manager.aimWhenItIsReady && !manager.isAimingWeapons();
    manager.stopAimWhenItIsReady = manager.stopAimWhenItIsReady && manager.isAimingWeapons();
}

void playerWeaponsManager::internals::handleSwipe() {
    const auto fingers = pointerTouches();
    if (manager.fingerPressingTouchPanel && !manager.touching && !fingers.empty()) {
        swipingFinger = fingers.back().fingerId;  // the last one that came down
        manager.swipeStartPos = fingers.back().position;
        manager.touching = true;
    }
    for (const touchRecord& finger : fingers) {
        if (!manager.touching || finger.fingerId != swipingFinger || finger.phase != touchPhase::Ended) continue;
        manager.fingerPressingTouchPanel = manager.touching = false;
        const float swipe = finger.position.x - manager.swipeStartPos.x;
        if (std::fabs(swipe) <= manager.minSwipeDist) continue;
        if (manager.usingDualWeapon) manager.keepDualWeaponAndDrawSingle(swipe > 0);
        else manager.setNextOrPreviousWeapon(swipe < 0);
    }
}

bool playerWeaponsManager::internals::tryChangeByNumberKey() {
    const bool usesTouch = manager.pauseManager && manager.pauseManager->useTouchControls;
    const bool hasKeys =
            manager.changeWeaponsWithNumberKeysActive && manager.playerInput && manager.playerInput->playerID <= 1 && !usesTouch;
    if (!hasKeys || !manager.isReadyToChange()) return false;
    const int count = static_cast<int>(manager.weaponsList.size());
    for (int key = 0; key < std::min(manager.weaponsSlotsAmount, 10); ++key) {
        if (!keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha0) + key))) continue;
        for (int i = 0; i < count; ++i) {
            const int index = (manager.choosedWeapon + manager.isUsingWeapons() + i) % count;  // those on one key take turns
            if (manager.weaponsList[index]->weaponEnabled && manager.weaponsList[index]->getWeaponSystemKeyNumber() == key)
                return tryChangeToWeaponAt(index);
        }
    }
    return false;
}

// Each physics step

void playerWeaponsManager::step() {
    if (inner->autoShooting && !canUseWeaponsInput()) checkAutoShootOnTag();  // it lets go
    for (const auto which : internals::allTriggers) inner->updateTrigger(which);
    inner->startRequestedReload();
    if (!weaponsModeActive || !anyWeaponAvailable) return;
    inner->updateSway();
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) {
        if (!weapon.weaponUpdateActive) weapon.activateWeaponUpdate();
    });
    if (!canMove || playerIsBusy() || !currentWeaponSystem) return;
    checkAutoShootOnTag();
    checkAvoidShootOnTag();
    checkIfCanMarkTargets();
    inner->turnWeaponPivot();
}

void playerWeaponsManager::internals::updateSway() {
    if (manager.usedByAI || !isWeaponSelected() || !manager.isPlayerCarringWeapon()) return;
    if (manager.editingWeaponAttachments || !manager.cursorLocked || manager.aimingInThirdPerson) return;
    const playerController& controller = *manager.playerManager;
    const bool usesMovementInput = !manager.pauseCurrentWeaponSwayMovementInputActive && !controller.obstacleToAvoidMovementFound;
    manager.movementHorizontalInput = usesMovementInput ? controller.horizontalInput : 0;
    manager.movementVerticalInput = usesMovementInput ? controller.verticalInput : 0;
    manager.swayCanBeActive = manager.isPlayerOnGroundForWeapons();
    const bool isShaking = manager.headBobManager && manager.headBobManager->externalShakingActive;
    forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        const bool shoots = !manager.usingDualWeapon            ? manager.shootingSingleWeapon
                : &weapon == manager.currentRightIKWeapon.get() ? manager.shootingRightWeapon
                                                                : manager.shootingLeftWeapon;
        weapon.setWeaponSway(manager.cameraHorizontalInput, manager.cameraVerticalInput, manager.movementVerticalInput,
                manager.movementHorizontalInput, manager.running, shoots, manager.swayCanBeActive, isShaking, controller.usingDevice,
                manager.isThirdPersonView, manager.canMove);
    });
}

void playerWeaponsManager::internals::turnWeaponPivot() {
    if (manager.usingDualWeapon || !manager.pivotPointRotationActive || !manager.carryingWeaponInThirdPerson) return;
    if (!isWeaponSelected() || !manager.isCameraTypeFree() || manager.checkToKeepWeaponAfterAimingWeaponFromShooting) return;
    const ref<transform> pivot = manager.currentIKWeapon->thirdPersonWeaponInfo->weaponPivotPoint;
    if (!pivot) return;
    float yaw = -180;
    const transform& body = manager.object().transform;
    if (manager.usingFreeFireMode && manager.running && manager.playerManager->isPlayerMoving(0.1f))
        yaw += signedAngle(-pivot->forward(), body.forward(), body.up());
    pivot->setLocalRotation(slerp(pivot->localRotation(), rotation::fromEuler(0, yaw, 0), frameTime() * manager.pivotPointRotationSpeed));
}
