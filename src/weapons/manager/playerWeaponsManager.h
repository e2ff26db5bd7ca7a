#pragma once
#include "blocks/timestamp.h"
#include "weapons/manager/playerWeaponsManagerSettings.h"
#include "weapons/manager/playerWeaponsManagerState.h"
#include "weapons/manager/weaponModifiers.h"

class uiButton;
struct weaponShotShakeInfo;

/// The firearms that a character carries: which one is chosen, in hand, aimed, and what keys do with them. Each weapon has a
/// rig (`IKWeaponSystem`), which moves it, and a firearm (`playerWeaponSystem`), which fires.
///
/// Whoever wants another weapon says which and calls `changeToChosen`; only `frame` carries a change on. The aim goes up
/// through `aimCurrentWeapon` and every way down passes `stopAiming`.
class playerWeaponsManager : public component,
                             public playerWeaponsManagerSettings,
                             public playerWeaponsManagerState,
                             public weaponModifiers {
public:
    playerWeaponsManager();
    ~playerWeaponsManager() override;

    // The mode and the gates of all keys
    void initializePlayerWeaponsValues();  ///< Puts all weapons in their places; once, by whoever needs them first.
    void getPlayerWeaponsManagerComponents(bool isFirstPerson);
    void setWeaponsModeActive(bool state);
    void setDrawOnNextShot();  ///< The fire key then draws the chosen firearm, in place of a blow with the fists.
    bool isDrawnOnNextShot() const;
    void nameButtonsForNextShot();  ///< When the next shot draws, the touch buttons say so.
    bool playerIsBusy();
    bool canUseWeaponsInput();
    bool canUseCarriedWeaponsInput();
    bool checkPlayerIsNotCarringWeapons();
    void stopAllRoutinesOnDeath();
    void weaponChanged();  ///< The chosen one becomes the current one.
    void getCurrentWeapon();
    void getCurrentWeaponRotation(ref<IKWeaponSystem> weapon);  ///< Makes its rotation the one to turn to.
    bool checkAndSetWeaponsAvailable();
    void setFirstWeaponWithLowerKeyNumber();
    void selectInitialWeapon();

    // Asked by others
    bool isUsingWeapons() const { return carryingWeaponInThirdPerson || carryingWeaponInFirstPerson; }

    bool isAimingWeapons() const { return aimingInThirdPerson || aimingInFirstPerson; }

    bool isCarryingWeaponInThirdPerson() const { return carryingWeaponInThirdPerson; }

    bool isAimingInThirdPerson() const { return aimingInThirdPerson; }

    bool isFirstPersonActive() const;

    bool canUseWeapons() const { return weaponsModeActive; }

    bool isWeaponsModeActive() const { return weaponsModeActive; }

    bool isPlayerRunning() const { return running; }

    bool isPlayerRunningWithNewFov() const { return playerRunningWithNewFov; }

    bool isPlayerOnGround() const { return playerOnGround; }

    bool isCursorLocked() const { return cursorLocked; }

    bool canPlayerMove() const { return canMove; }

    bool isUsingFreeFireMode() const { return usingFreeFireMode || checkToKeepWeaponAfterAimingWeaponFromShooting; }

    bool isCheckToKeepWeaponAfterAimingWeaponFromShooting() const { return checkToKeepWeaponAfterAimingWeaponFromShooting; }

    bool isCarryWeaponInLowerPositionActive() const;

    bool isReloadingWithAnimationActive() const { return reloadingWithAnimationActive; }

    float getLastTimeReload() const { return lastTimeReload; }

    float getLastTimeFired() const { return lastTimeFired; }

    ref<playerWeaponSystem> getCurrentWeaponSystem() const { return currentWeaponSystem; }

    ref<IKSystem> getIKSystem() const { return IKManager; }

    ref<transform> getWeaponsParent() const { return weaponsParent; }

    ref<transform> getTemporalParentForWeapons() const { return temporalParentForWeapons; }

    ref<transform> getMainCameraTransform() const { return mainCameraTransform; }

    ref<camera> getMainCamera() const { return mainCamera; }

    ref<playerScreenObjectivesSystem> getPlayerScreenObjectivesManager() const { return playerScreenObjectivesManager; }

    bool isPlayerCarringWeapon();
    bool currentWeaponIsMoving();
    bool checkIfWeaponStateIsBusy();

    bool weaponsAreMoving() const { return changingWeapon || keepingWeapon; }

    bool currentWeaponWithHandsInPosition();

    bool isCharacterShooting() const { return usingDualWeapon ? shootingRightWeapon || shootingLeftWeapon : shootingSingleWeapon; }

    bool isPlayerUsingWeapon(const std::string& weaponNameToCheck) const;
    int getNumberOfWeaponsAvailable();

    bool moreThanOneWeaponAvailable() { return getNumberOfWeaponsAvailable() > 1; }

    bool checkIfWeaponsAvailable() { return getNumberOfWeaponsAvailable() > 0; }

    bool isPlayerOnGroundForWeapons();  ///< A ladder and a wall that one runs on count.
    bool isPlayerCrouching();
    bool isPlayerMoving();
    bool isObstacleToAvoidMovementFound();
    bool isActionActiveInPlayer();
    bool currentWeaponUsesHeadLookWhenAiming();
    float getCurrentWeaponHeadLookSpeed();
    vector3 getCurrentHeadLookTargetPosition();
    bool playerCanAIm();
    bool reloadingActionNotActive();  ///< False for 0.8 s after a reload.
    bool isUsingScreenSpaceCamera();
    bool isCameraPlacedInFirstPerson();
    bool isCameraTypeFree();
    vector2 getMainCanvasSizeDelta();
    vector3 getCurrentNormal() const;  ///< Of the ground that the character stands on.

    ref<sceneObject> getPlayerSceneObject() const { return &object(); }

    ref<sceneObject> getPlayerManagersParentSceneObject();

    // Told by others
    void setRunningState(bool state) { running = state; }

    void setCarryingPhysicalObjectState(bool state) { carryingPhysicalObject = state; }

    void setUsedByAIState(bool state) { usedByAI = state; }

    void startOverride() { usedByAI = false; }

    void stopOverride() { usedByAI = true; }

    void overrideTurretControlState(bool byPlayer) { usedByAI = !byPlayer; }

    void setDrawWeaponsPausedState(bool state) { drawWeaponsPaused = state; }

    void setChangingWeaponState(bool state) { changingWeapon = state; }

    void setSelectingWeaponState(bool usesDualWeapon) { usingDualWeapon = usesDualWeapon; }

    void setTouchingMenuPanelState(bool state) { fingerPressingTouchPanel = state; }

    void setPauseCurrentWeaponSwayMovementInputActiveState(bool state) { pauseCurrentWeaponSwayMovementInputActive = state; }

    void setCarryWeaponInLowerPositionActiveState(bool state) { carryWeaponInLowerPositionActive = state; }

    void setFireWeaponsInputActiveState(bool state) { fireWeaponsInputActive = state; }

    void setGeneralWeaponsInputActiveState(bool state) { generalWeaponsInputActive = state; }

    void setChangeWeaponsWithNumberKeysActiveState(bool state) { changeWeaponsWithNumberKeysActive = state; }

    void setChangeWeaponsWithKeysActive(bool state) { changeWeaponsWithKeysActive = state; }

    void setAimModeInputPressedState(bool state) { aimModeInputPressed = state; }

    void disableAimModeInputPressedState() { aimModeInputPressed = false; }

    void updateCanMoveValue();

    void checkTypeView() { isThirdPersonView = !isFirstPersonActive(); }

    void checkTypeViewBeforeStart() { checkTypeView(); }

    void setLastTimeFired() { lastTimeFired = now(); }

    void setLastTimeUsed() { lastTimeWeaponUsed = now(); }

    void setLastTimeReload() { lastTimeReload = now(); }

    void setReloadingWithAnimationActiveState(bool state);

    void setGamePausedState(bool) { setLastTimeFired(), setLastTimeUsed(), setLastTimeMoved(); }

    void setUsingDeviceState(bool) { setLastTimeFired(), setLastTimeUsed(), setLastTimeMoved(); }

    void setShootingState(bool state);
    void setVisibleToAIState(bool state);
    void externalForce(vector3 direction);
    void activateCustomAction(const std::string& actionName);
    void setHeadBobShotShakeState(const weaponShotShakeInfo& info);
    void setShotCameraNoise(vector2 noiseAmount);
    void setCameraPositionMouseWheelEnabledState(bool state);
    void changeCameraStateInPauseManager(bool state);
    void resetWeaponHandIKWeight();
    void setKillInOneShootToAllWeaponsState(bool state);
    void enableOrDisableIKOnHands(bool state);
    void enableOrDisableIKOnWeaponsDuringAction(bool state);
    void setActionActiveState(bool state);
    void setLastTimeMoved();
    void setWeaponsJumpStartPositionState(bool state);
    void setWeaponsJumpEndPositionState(bool state);
    void disableWeaponJumpState();
    void setPlayerControllerMovementValues(bool useNewCarrySpeed, float newCarrySpeed);
    void setPlayerControllerCanRunValue(bool canRun);
    void setPlayerControllerMovementOriginalValues();

    // Choosing
    void inputNextOrPreviousWeaponByButton(bool setNextWeapon);
    void inputNextOrPreviousWeapnByMouse(bool setNextWeapon);
    void setNextOrPreviousWeapon(bool setNextWeapon);
    void choosePreviousWeapon(bool isDroppingWeapon, bool checkIfMoreThanOneWeaponAvailable);
    void chooseNextWeapon(bool isDroppingWeapon, bool checkIfMoreThanOneWeaponAvailable);
    bool checkWeaponToChangeByIndex(ref<IKWeaponSystem> currentWeaponToCheck, int keyNumberToCheck, int weaponSlotIndex, int weaponIndex);
    void checkIfChangeWeapon(bool isDroppingWeapon);
    void quicChangeWeaponThirdPersonAction();
    void changeSingleWeapon(const std::string& singleWeaponName);
    void selectWeaponByName(const std::string& weaponName, bool drawSelectedWeapon);
    bool isReadyToChange();  ///< For a player's keys.
    bool checkWeaponToSelectOnQuickAccessSlots(const std::string& weaponName, bool changeToWeaponWithoutDoubleSelection);
    void changeCurrentWeaponByName(const std::string& weaponName);
    void changeCurrentWeaponByNameCheckingIfReady(const std::string& weaponName);
    void setWeaponByName(const std::string& weaponName);

    void setWeaponToStartGame(const std::string& weaponName) { setWeaponByName(weaponName); }

    void setWeaponByElement(ref<IKWeaponSystem> weaponToConfigure);
    bool setNextWeaponAvailableToIndex(int currentIndex);
    void setFirstWeaponAvailable();
    void checkInitialWeapon();
    bool checkIfWeaponEnabledByName(const std::string& weaponName);
    void checkShowWeaponSlotsParentWhenWeaponSelected(int weaponSlotIndex);
    void updateWeaponSlotInfo();
    void updateSingleWeaponSlotInfo();

    // The list, the places on the body, the layers
    ref<IKWeaponSystem> getIKWeaponSystem(const std::string& weaponName);
    ref<playerWeaponSystem> getWeaponSystemByName(const std::string& weaponName);
    int getWeaponIndexByName(const std::string& weaponName);

    bool checkIfWeaponExists(const std::string& weaponName) { return getWeaponIndexByName(weaponName) >= 0; }

    bool checkIfWeaponIsAvailable(const std::string& weaponName);
    bool checkIfWeaponIsOnSamePocket(const std::string& firstWeaponName, const std::string& secondWeaponName);

    std::vector<ref<IKWeaponSystem>> getPlayerWeaponList() const { return weaponsList; }

    bool checkIfUsableWeaponsTemplateListActive() const { return useUsableWeaponTemplateInfoList && !usableWeaponTemplateInfoList.empty(); }

    void instantiateWeaponInRunTime(const std::string& weaponName);
    void addWeaponToListInRunTime(ref<sceneObject> weaponObject, bool showDebugInfo, bool addingOnRunTime, bool weaponEnabledState);
    void addWeaponToPocketByTemplate(const std::string& newWeaponName, ref<sceneObject> newWeaponObject);
    void addWeaponToSamePocket(const std::string& newWeaponName, const std::string& weaponToGetPocket);
    void setWeaponList();
    void getAnimatorElements();
    void setWeaponsParent(bool isFirstPerson, bool settingInEditor, bool addingOnRunTime);
    void setCurrentWeaponsParent(bool isFirstPerson);  ///< The view has changed.
    void enableOrDisableWeaponsMesh(bool state);
    void enableOrDisableEnabledWeaponsMesh(bool state);

    void setWeaponPartLayer(ref<sceneObject> weaponPart) { setWeaponPartLayerFromCameraView(weaponPart, isFirstPersonActive()); }

    void setWeaponPartLayerFromCameraView(ref<sceneObject> weaponPart, bool firstPersonActive);

    // The same for tools
    void addPocket();
    void addSubPocket(int index);
    void removePocket(int index);
    void removeSubPocket(int pocketIndex, int subPocketIndex);
    void removeWeaponFromSubPocket(int pocketIndex, int subPocketIndex, int weaponIndex);
    void removeAllWeaponsFromPocketList();
    void removeAllNullWeaponsFromPocketList();
    void removeWeaponFromList(int weaponIndex);
    void clearWeaponList();
    void removeWeaponsFromPlayerBody();
    void enableOrDisableWeaponSceneObjectList(bool state);
    void enableOrDisableWeaponsList(bool value);
    void getAvailableWeaponListString();
    void getWeaponListString();
    void instantiateUsableWeaponTemplateInfoListFromEditor();

    void setThirdPersonParent(ref<transform> newParent) { thirdPersonParent = newParent; }

    void setRightHandTransform(ref<transform> handTransform) { rightHandTransform = handTransform; }

    void setLeftHandTransform(ref<transform> handTransform) { leftHandTransform = handTransform; }

    // Taken out and put away
    void inputDrawWeapon();
    void drawOrKeepWeapon(bool state);
    void drawOrKeepWeaponInput();
    void drawOrKeepWeaponThirdPerson(bool state);
    void drawOrKeepWeaponFirstPerson(bool state);
    void quickDrawWeaponThirdPersonAction();
    void quickKeepWeaponThirdPersonAction();
    void drawWeaponAIInput();
    void keepWeaponAIInput();
    void drawCurrentWeaponWhenItIsReady(bool isRequested);
    void keepCurrentWeaponWhenItIsReady(bool isRequested);
    void disableCurrentWeapon();  ///< Put away at once.
    void checkIfDisableCurrentWeapon();
    void checkIfKeepSingleOrDualWeapon();  ///< Puts away what is in hand …
    void checkIfDrawSingleOrDualWeapon();  ///< … and takes it up again; it puts nothing away.
    void setDeadState(bool state);

    bool isDrawWeaponWhenResurrectActive() const { return drawWeaponWhenResurrect; }

    void weaponReadyToMove();  ///< The hand has reached the weapon.
    void weaponReadyToMoveDirectlyOnDrawHand();
    void grabWeaponWithNoDrawHand();
    void inputSetCurrentWeaponAsOneOrTwoHandsWield();
    void setCurrentWeaponAsOneHandWield();
    void setCurrentWeaponAsTwoHandsWield();

    // Aimed
    void inputAimWeapon();
    void inputStartOrStopAimWeapon(bool aimingWeapon);
    void aimCurrentWeapon(bool state);

    void aimCurrentWeaponInput() { aimCurrentWeapon(!(isThirdPersonView ? aimingInThirdPerson : aimingInFirstPerson)); }

    void aimOrDrawWeaponThirdPerson(bool state);
    void aimOrDrawWeaponFirstPerson(bool state);
    void activateOrDeactivateAimMode(bool state);
    void aimCurrentWeaponWhenItIsReady(bool isRequested);
    void stopAimCurrentWeaponWhenItIsReady(bool isRequested);
    void setAimAssistInThirdPersonState();
    void setAimAssistInFirstPersonState();
    void changeCameraFov(bool isAiming);
    void changeWeaponsCameraFov(bool useTargetFov, float targetFov, float speed);
    void stopChangeWeaponsCameraFovRoutine();
    void setPlayerRunningState(bool state, ref<IKWeaponSystem> IKWeaponToUse);
    void disablePlayerRunningState();
    void resetPlayerRunningState();
    void enableOrDisableWeaponsCamera(bool state);
    void checkUseCustomCameraStateOnAim();
    void checkSetExtraRotationRoutine(bool toTarget);
    void stopSetExtraRotationRoutine();
    void enableOrDisableIKUpperBodyExternally(bool state);
    void checkShakeUpperBodyRotationRoutine(float extraAngleValue, float speedValue);
    void checkDualWeaponShakeUpperBodyRotationRoutine(float extraAngleValue, float speedValue, bool isRightWeapon);
    void resetCurrentWeaponRotation(ref<IKWeaponSystem> weapon);
    void checkPlayerCanJumpWhenAimingState();
    void enableOrDisableGrabObjectsManager(bool state);
    void checkIfStopAimIfPlayerCantGetUpFromCrouch();

    // Fired and reloaded
    void inputHoldOrReleaseShootWeapon(bool holdingButton);
    void inputHoldShootWeapon();
    void inputReloadWeapon();
    void inputActivateSecondaryAction();
    void inputActivateSecondaryActionOnPressDown();
    void inputActivateSecondaryActionOnPressUp();
    void inputActivateSecondaryActionOnPressHold();
    void inputWeaponMeleeAttack();
    void shootWeapon(bool state);
    void resetWeaponFiringAndAimingIfPlayerDisabled();

    void setHoldShootWeaponState(bool state) { holdShootActive = state; }

    void stopUpdateHoldShootWeaponRoutine() { setHoldShootWeaponState(false); }

    void activateSecondaryAction();
    void activateSecondaryActionOnDownPress();
    void activateSecondaryActionOnUpPress();
    void activateSecondaryActionOnUpHold();
    void activateForwardAcion();
    void activateBackwardAcion();
    void useMeleeAttack();
    void checkMeleeAttackExternally();
    void enableFreeFireModeState();
    void disableFreeFireModeState();
    void checkForDisableFreeFireModeAfterStopFiring();
    void disableFreeFireModeAfterStopFiring();
    void checkAutoShootOnTag();
    void checkAvoidShootOnTag();
    void checkIfCanMarkTargets();
    void addElementToPlayerList(const objectiveMark&);

    // Shown
    void enableOrDisableWeaponsHUD(bool state);
    void enableOrDisableHUD(bool state);

    bool isWeaponsHUDActive() const { return weaponsHUDActive; }

    void checkDisableWeaponsHUDAfterDelay(bool state);
    void stopDisableWeaponsHUDAfterDelay();
    void updateWeaponHUDInfo();
    void updateAmmo();
    void updateElementsEnabledOnHUD();
    void enableOrDisableGeneralWeaponCursor(bool state);
    void enableOrDisableWeaponCursor(bool value);
    void enableOrDisableRegularWeaponCursor(bool state);
    void checkRegularCustomWeaponReticle(ref<sceneObject> cursorToCheck, bool state, bool weaponReticleActive);
    void checkIfAnyReticleActive();
    void checkUpdateReticleActiveState(bool state);
    void enableOrDisableWeaponCursorUnableToShoot(bool state);
    void inputLockOrUnLockCursor();
    void lockOrUnlockCursor(bool state);

    void lockCursorAgain() {
        if (!cursorLocked) lockOrUnlockCursor(true);
    }

    // Had and given up
    bool checkIfWeaponCanBePicked(const std::string& weaponName);

    bool canStoreAnyNumberSameWeaponState() const { return canStoreAnyNumberSameWeapon; }

    void enableWeaponByName(const std::string& weaponName);
    bool pickWeapon(const std::string& weaponName);
    ref<IKWeaponSystem> equipWeapon(const std::string& weaponName, bool initializingInventory, bool equippingDualWeapon,
            const std::string& rightWeaponName, const std::string& lefWeaponName);
    void unequipWeapon(const std::string& weaponName, bool unequippingDualWeapon);

    void setEquippingPickedWeaponActiveState(bool state) { equippingPickedWeaponActive = state; }

    void dropWeapon();
    void dropWeaponByBebugButton();
    bool dropCurrentWeapon(ref<IKWeaponSystem> weaponToDrop, bool ignoreRagdollCollision, bool checkChangeToNextWeapon);
    bool dropCurrentDualWeapon(ref<IKWeaponSystem> weaponToDrop, bool ignoreRagdollCollision, bool checkChangeToNextWeapon);
    void launchWeaponRigidbodyWhenDropWeapon(ref<IKWeaponSystem> weaponToDrop, bool ignoreRagdollCollision);
    void inputPressDownOrReleaseDropWeapon(bool holdingButton);
    void inputHoldDropWeapon();
    void dropWeaponWhenPlayerDies();
    void showObjectMessage(const std::string& message, float messageDuration, ref<sceneObject> messagePanel);
    void stopShowObjectMessageRoutine();

    // Rounds: given by name or to what is in hand, and taken from the inventory
    bool hasAmmoLimit(const std::string& weaponName);
    bool hasMaximumAmmoAmount(const std::string& weaponName);
    int getAmmoAmountToMaximumLimit(const std::string& weaponName);  ///< -1: the character has no such weapon.
    void AddAmmo(int amount, const std::string& weaponName);
    void addAmmoToCurrentWeapon(float amount);
    void addAmmoForAllWeapons(float amount);
    std::string getWeaponNameByAmmoName(const std::string& ammoName);
    void changeToNextWeaponWithAmmo();
    void checkIfWeaponUseAmmoFromInventory();

    bool isUseAmmoFromInventoryInAllWeaponsActive() const { return useAmmoFromInventoryInAllWeapons; }

    void setWeaponRemainAmmoFromInventory(ref<playerWeaponSystem> weaponSystemToCheck);
    void useAmmoFromInventory(const std::string& ammoName, int amount);
    void checkToUpdateInventoryWeaponAmmoText();
    void checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(int currentWeaponNumberKey);

    // Two at a time
    void changeDualWeapons(const std::string& rightWeaponName, const std::string& lefWeaponName);
    void drawDualWeapons();
    void keepDualWeapons();
    void keepDualWeaponAndDrawSingle(bool drawRightWeaponActive);
    void disableCurrentDualWeapon();
    void disableDualWeaponStateOnWeapons();
    void shootDualWeapon(bool state, bool rightWeapon, bool shootBothWeapons);
    void setCurrentRightIkWeaponByName(const std::string& weaponName);
    void setCurrentLeftIKWeaponByName(const std::string& weaponName);
    void updateCurrentChoosedDualWeaponIndex();
    void dualWeaponReadyToMove(bool isRightWeapon);
    void dualWeaponReadyToMoveDirectlyOnDrawHand(bool isRightWeapon);
    void drawRightWeapon();
    void drawLeftWeapon();
    void drawCurrentDualWeaponSelected(bool isRightWeapon);  ///< Draws it, or puts it away.
    void separateDualWeapons();
    void drawDualWeaponsIfNotCarryingWeapons();  ///< The current one and another.
    void removeWeaponConfiguredAsDualWeaponState(int keyNumberToSearch);
    bool canBePaired(const std::string& rightWeaponName, const std::string& lefWeaponName);  ///< Some weapons need both hands.
    void inputDrawRightWeapon();                                                             ///< That one alone.
    void inputDrawLeftWeapon();
    void inputKeepDualWeapons();
    void inputHoldOrReleaseShootRightWeapon(bool holdingButton);
    void inputHoldOrReleaseShootLeftWeapon(bool holdingButton);
    void inputHoldShootRightWeapon();
    void inputHoldShootLeftWeapon();
    void holdOrReleaseShootRightOrLeftDualWeapon(bool holdingButton, bool isRightWeapon);
    void holdShootRightOrLeftDualWeapon(bool isRightWeapon);

    void setHoldRightShootWeaponState(bool state) { holdRightShootActive = state; }

    void setHoldLeftShootWeaponState(bool state) { holdLeftShootActive = state; }

    void stopUpdateHoldRightShootWeaponRoutine() { setHoldRightShootWeaponState(false); }

    void stopUpdateHoldLeftShootWeaponRoutine() { setHoldLeftShootWeaponState(false); }

    bool currentDualWeaponWithHandsInPosition(bool isRightWeapon);

    bool isActivateDualWeaponsEnabled() const { return activateDualWeaponsEnabled; }

    bool isUsingDualWeapons() const { return usingDualWeapon; }

    void checkIfCurrentIkWeaponNotNull() { currentIKWeaponLocated = currentIKWeapon.operator bool(); }

    // What is fitted to weapons, and changing it
    void inputEditWeaponAttachments();
    void editWeaponAttachments();
    void openOrCloseWeaponAttachmentEditor(bool state, bool disableHUDWhenEditingAttachments);  ///< Only menu, HUD, head and cursors.
    void cancelWeaponAttachmentEditor(bool disableHUDWhenEditingAttachments);
    void setChangeTypeOfViewState();

    bool isEditinWeaponAttachments() const { return editingWeaponAttachments; }

    void checkPressedAttachmentButton(ref<uiButton> pressedButton);
    void enableAllAttachmentsInCurrentWeapon();
    bool pickupAttachment(const std::string& weaponName, const std::string& attachmentName);
    void showCantPickAttacmentMessage(const std::string& attachmentName);

    bool isUseForwardDirectionOnLaserAttachmentsActive() const { return useForwardDirectionOnLaserAttachments; }

    void checkSniperSightUsedOnWeapon(bool state);
    void setRightWeaponAttachmentPanelState(bool state);
    void setLeftWeaponAttachmentPanelState(bool state);
    void setAttachmentPanelState(bool state);
    void setAttachmentIcon(ref<texture> newIcon);
    void setAttachmentPanelAmmoText(const std::string& ammoText);

private:
    void created() override;
    void start() override;
    void frame() override;
    void step() override;
    void switchedOn() override;
    void switchedOff() override;

    struct internals;  // all the rest: inside/playerWeaponsManager.h
    std::unique_ptr<internals> inner;
};
