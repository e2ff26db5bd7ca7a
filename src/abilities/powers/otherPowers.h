#pragma once
#include "abilities/powers/otherPowersSettings.h"
#include "blocks/timestamp.h"

struct projectileInfo;
struct ray;
struct rayHit;

/// The powers of a character, and the energy that they, abilities and spells share. It also decides when the character runs,
/// so every body has it; who has no powers, or is in another mode, is not touched by the rest.
///
/// The pool (otherPowersEnergy.cpp); which power is chosen (…Choice.cpp); the arm goes up through `raiseArm`, and every way
/// down passes `deactivateAimMode` (…Aim.cpp); trigger, shots and marks (…Shot.cpp); the run, which may lead up walls (…Run.cpp).
class otherPowers : public component, public otherPowersSettings {
public:
    // The character's other parts, found when data leaves them empty
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<playerInputManager> playerInput;
    ref<gravitySystem> gravityManager;
    ref<IKSystem> IKSystemManager;
    ref<upperBodyRotationSystem> upperBodyRotationManager;
    ref<headTrack> headTrackManager;
    ref<headBob> headBobManager;
    ref<grabObjects> grabObjectsManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<playerScreenObjectivesSystem> playerScreenObjectivesManager;
    ref<playerStatsSystem> playerStatsManager;
    ref<powersListManager> powersManager;  ///< Its wheel.
    ref<collider> playerCollider;
    ref<transform> mainCameraTransform;
    ref<camera> mainCamera;

    bool usedByAI = false, powersModeActive = false, playerIsDead = false;
    bool canMove = false, firstPersonActive = false, playerCurrentlyBusy = false;  ///< As of this frame.
    void setPowersModeState(bool state);

    bool isPowersModeActive() const { return powersModeActive; }

    bool ownsAttackKeys() const { return powersModeActive || spellsClaimKeys; }  ///< Melee and zoom get none then.

    void setSpellsClaimKeysState(bool state) { spellsClaimKeys = state; }

    void checkEventsOnStateChange(bool state);
    void enableOrDisablePowersInfoPanel(bool state);
    bool playerIsBusy() const;
    void death(bool state);
    void letGo();  ///< Ends trigger and aim at once; fires nothing, releases what was held.

    void setUsedByAIState(bool state) { usedByAI = state; }

    void setShootEnabledState(bool state) { settings.shootEnabled = state; }

    void setRunEnabledState(bool state);

    void setWalkWallEnabledState(bool state) { wallWalkEnabled = state; }

    void setMeshCharacter(ref<renderer> currentMeshCharacter) {
        if (currentMeshCharacter) playerRenderer = currentMeshCharacter;
    }

    // One energy pool for all; slider and stat follow each change.
    float auxPowerAmount = 0;  ///< Energy, with what pickups on their way have promised.
    void getEnergy(float amount);
    void usePowerBar(float amount);   ///< The price of a power; may leave a debt.
    void useEnergy(float amount);     ///< The same, as far as there is any.
    void removeEnergy(float amount);  ///< By others: endless energy is no protection.

    bool isThereEnergy() const { return shootsettings.powerAmount > 0 || infinitePower; }

    float getCurrentEnergyAmount() const { return shootsettings.powerAmount; }

    float getMaxEnergyAmount() const { return shootsettings.maxPowerAmount; }

    float getAuxEnergyAmount() const { return auxPowerAmount; }

    /// Room that no pickup on its way has been promised.
    float getEnergyAmountToLimit() const { return shootsettings.maxPowerAmount - auxPowerAmount; }

    void addAuxEnergyAmount(float amount) { auxPowerAmount += amount; }

    void setPowerAmountOnMaxValue() { getEnergy(shootsettings.maxPowerAmount - shootsettings.powerAmount); }

    void initializePowerAmount(float newValue) { shootsettings.powerAmount = auxPowerAmount = newValue; }

    void initializeMaxPowerAmount(float newValue) { shootsettings.maxPowerAmount = newValue; }

    void increaseMaxPowerAmount(float increase);

    void initializeRegenerateSpeed(float newValue) { regenerateSpeed = newValue; }

    void increaseRegenerateSpeed(float newValue) { regenerateSpeed += newValue; }

    void updateSlider(float value);
    void updateSliderMaxValue(float newMaxValue);

    event<std::string> eventOnNothingDone;  ///< A power found nothing, a spell isn't needed, or there is too little energy: why.
    static constexpr const char* notEnoughEnergy = "Not enough energy";
    void reportNothingDone(const std::string& reason);  ///< The same reason isn't repeated within two seconds.

    // Which power
    int choosedPower = 0;         ///< Its place in the list.
    shared<Powers> currentPower;  ///< None: there are no powers.
    std::string currentPowerName;
    int amountPowersEnabled = 0;  ///< Of those with a place on the wheel.
    bool selection = false, touching = false, fingerPressingTouchPanel = false;
    void chooseNextPower();
    void choosePreviousPower();
    void powerChanged();  ///< To `choosedPower`.
    void setCurrentPowerByName(const std::string& powerName);
    void setPower(shared<Powers> power);  ///< By the wheel; drops no carried object.
    /// Puts it on the wheel, or takes it off; `countChange` is added to `amountPowersEnabled`.
    void changePowerState(shared<Powers> powerToCheck, int numberKey, bool isAssigned, int countChange);
    void enableRegularPowerListElement(const std::string& powerName);
    void disableRegularPowerListElement(const std::string& powerName);
    void updateAmountPowersEnabled();
    int getNumberOfPowersAvailable() const;
    void setFirstPowerAvailable();
    void setSelectedPowerIconState(bool state);

    shared<Powers> getCurrentPower() const { return currentPower; }

    int getPowerIndexByNumberKey(int numberKeyToSearch) const;
    void enableOrDisableAllPowers(bool state);
    void inputNextOrPreviousPowerByButton(bool setNextPower);
    void inputNextOrPreviousPowerByMouse(bool setNextPower);

    void setTouchingMenuPanelState(bool state) { fingerPressingTouchPanel = state; }

    // Aiming
    bool usingPowers = false, aimingInThirdPerson = false, aimingInFirstPerson = false;
    bool aimingPowerFromShooting = false, usingFreeFireMode = false;  ///< For a shot only …
    /// … and for a while after it.
    bool checkToKeepPowersAfterAimingPowerFromShooting = false, checkToKeepPowersAfterAimingPowerFromShooting2_5d = false;
    bool weaponAimedFromFiringActive = false, aimModeInputPressed = false, actionActive = false;
    void useAimMode();  ///< Up, or down.
    void activateAimMode();
    void deactivateAimMode();  ///< Gives back what was taken, and nothing else.
    void aimOrKeepPower();
    void aimOrKeepPowerInThirdPerson(bool state);

    void aimOrKeepPowerInFirstPerson(bool state) { aimingInFirstPerson = state; }

    void setAimOrKeepPowerState(bool firstPersonState, bool thirdPersonState);

    void keepPower() { setAimOrKeepPowerState(false, false); }

    bool isAimingPower() const { return aimingInThirdPerson || aimingInFirstPerson; }

    bool isAimingPowerInFirstPerson() const { return aimingInFirstPerson; }

    bool isAimingPowerInThirdPerson() const { return aimingInThirdPerson; }

    void setAimModeSide(bool isRightHand);  ///< True: with the right hand.
    void changeCameraToThirdOrFirstView(bool isFirstPersonActive);
    void changePlayerMode(bool state);

    void checkIfChangePlayerMode() {
        if (usingPowers) changePlayerMode(true);
    }

    void checkIfChangePlayerModeAccordingToViewType() { changePlayerMode(firstPersonActive); }

    bool isUsingPowers() const { return usingPowers; }

    void setUsingPowersState(bool state) { usingPowers = state; }

    void enableOrDisablePowerCursor(bool state);
    void checkCustomReticle();
    void checkParableTrayectory(bool parableState);
    void enableOrDisableIKOnPowersDuringAction(bool state);

    void setActionActiveState(bool state) { actionActive = state; }

    void disableFreeFireModeState();  ///< The aim itself stays.
    void disableFreeFireModeAfterStopFiring();
    void resetPowerFiringAndAimingIfPlayerDisabled();
    void inputSetAimPowerState(bool state);

    void inputAimPower() { inputSetAimPowerState(aim != aimState::manual); }

    // Shots
    float lastTimeFired = 0;
    bool shootingBurst = false, homingProjectiles = false;  ///< They follow from the trigger.
    int currentBurstAmount = 0;
    ref<sceneObject> currentProjectile, shootParticles, closestEnemy;
    std::vector<ref<sceneObject>> locatedEnemies;  ///< Marked for the next volley.
    void inputHoldOrReleaseShootPower(bool holdingButton);
    void inputHoldShootPower();
    void inputActivateSecondaryAction();
    void shootPower(bool state);
    void powerShoot(bool shootAtKeyDown);
    void shootPowerExternally();  ///< Aimed or not.
    void shootPowerExternally(const std::string& powerName);
    void checkPowerAbility(bool keyDown);
    void activateSecondaryAction();
    void fireHomingProjectiles();
    vector3 setProjectileSpread() const;
    ref<sceneObject> setSeekerProjectileInfo();
    projectileInfo setPowerProjectileInfo(const Powers& selectedPower) const;
    void createShootParticles();
    void activatePowerHandRecoil();
    void checkPowerShake();
    void enableMuzzleFlashLight();
    void removeLocatedEnemiesIcons();
    void checkAutoShootOnTag();

    void resetLastShoot() { lastShoot.clear(); }

    void setLastTimeFired() { lastTimeFired = now(); }

    float getLastTimeFired() const { return lastTimeFired; }

    void getImpactListInfo();
    std::vector<std::string> impactDecalList;

    // The run
    bool running = false, wallWalk = false;
    vector3 normalOrig{0, 1, 0};  ///< Up where it began.
    float trailTimer = -1;
    void checkIfCanRun();   ///< Each frame while the run input is held.
    void checkIfStopRun();  ///< On its release: a quick tap leaves the run on.
    void run();
    void stopRun();
    void leaveWall();  ///< Whoever falls there: down is at once where it was.

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void assignParts();
    bool canMoveNow() const;
    bool isControlledByAI() const;
    bool usesTouchControls() const;
    void updateSelectionAndFiring();
    bool startInitialized = false, spellsClaimKeys = false;

    void initializeEnergy();
    void setPowerAmount(float amount);
    void regenerateEnergy();
    timestamp lastTimeUsed;
    timestamp lastTimeReported;
    std::string lastReportedReason;

    void setCurrentPower(int index);                                // however it was chosen: icons, reticle, arc and marks follow
    void requestPower(int index);                                   // by a key or a name
    int setPowerEnabled(const std::string& powerName, bool state);  // its index or -1
    void setPowerIcon(const ref<texture>&, bool isVisible);
    void choosePowerNextTo(int key, int direction);
    void handleNumberKeys();
    void handleSwipe();
    float powerSelectionTimer = 0;
    int swipingFinger = -1;
    vector2 swipeStartPos;

    enum class aimState { none, manual, freeFire, afterShot, shotIn2_5d };  // changed by `setAimState` alone; the flags follow it
    void setAimState(aimState newState);
    bool tryPrepareToAim();
    void raiseArm(aimState newState);
    void updateFirstPersonAim();
    void placeShootZone();
    void setAimAssist(bool state);
    void setBodyAim(bool state);
    void enterFreeFire();
    void expireFreeFire();
    aimState aim = aimState::none;
    bool armIsUp = false, isCameraAiming = false, runStartedByAim = false;  // what the aim has taken

    enum class triggerState { ready, burst, marking };  // changed by `setTriggerState` alone
    void setTriggerState(triggerState next);
    bool canUseTrigger() const;
    void releaseTrigger();
    void releasePressedPower();
    float fireInterval() const;
    ray viewRay() const;
    vector3 chestPosition() const;
    void playShootSound() const;
    void fireProjectile(const ref<sceneObject>& markedTarget);
    void applyRecoilForce();
    void updateBurst();
    void updateMarks();
    routine showMuzzleLight();
    triggerState trigger = triggerState::ready;
    shared<Powers> pressedPower;  // pressed, not yet released
    timestamp lastShoot;
    unsigned cancelCount = 0;  // rises with each `letGo`: a running volley notices
    bool mayFireUnaimed = false;
    routineSlot muzzleFlashRoutine;

    void endIdleRun();
    bool findWallAhead(rayHit&) const;
    void updateWallWalk();
    void rotateGravityTo(vector3 normal);
    void setRunEffects(bool state);
    void fadeTrails();
    std::vector<ref<material>> auxMats;                       // of the body before the run
    bool showsRunMaterials = false, checkRunGravity = false;  // the second: gravity turns back, and he hasn't stood again yet
    float buttonTimer = 0, lastTimeRun = 0, lastTimeMoving = 0;
};
