#pragma once
#include "blocks/timestamp.h"
#include "damage/healthManagement.h"
#include "vehicles/hub/vehicleHUDManagerSettings.h"

class audioClipBip;
class damageInScreen;
class IKDrivingSystem;
class mapObjectInformation;
class material;
class playerCamera;
class playerHUDManager;
class uiSlider;
class uiText;
class useInventoryObject;
class vehicleCameraController;
class vehicleController;
class vehicleGravityControl;
class vehicleWeaponSystem;
struct vehicleHUDElements;

/// The one place through which others reach a vehicle: its health, energy and fuel, who is in it, and what becomes of it
/// in a crash. The seats say who sits where; `updateOccupancy` then switches all that follows from it.
///
/// What it has and shows its driver (vehicleHUDManager.cpp); people (…People.cpp); hits (…Damage.cpp); crashes and its end
/// (…Crash.cpp); what it consists of (…Parts.cpp).
class vehicleHUDManager : public healthManagement, public vehicleHUDManagerSettings {
public:
    // Its other parts; found beside it when data does not say
    ref<IKDrivingSystem> IKDrivingManager;
    ref<vehicleCameraController> vehicleCameraManager;
    ref<vehicleController> mainVehicleController;
    ref<vehicleWeaponSystem> weaponsManager;
    ref<vehicleGravityControl> vehicleGravitymanager;
    ref<rigidBody> mainRigidbody;
    ref<damageInScreen> damageInScreenManager;
    ref<mapObjectInformation> mapInformationManager;
    ref<useInventoryObject> gasTankManager;

    // State
    bool destroyed = false, vehicleDisabled = false;  ///< Blown up; and its pieces gone.
    bool isBeingDriven = false, passengersOnVehicle = false;
    bool cursorUnlocked = false, selfDestructionActivated = false, vehicleSetAsChildOfParent = false;
    ref<sceneObject> currentPassenger;  ///< Who used it last.
    float maxhealthAmount = 0, maxBoostAmount = 0, maxFuelAmount = 0;
    float auxHealthAmount = 0, auxPowerAmount = 0, auxFuelAmount = 0;  ///< With what pickups on their way have promised.

    // Health, energy and fuel
    void getHealth(float amount);
    void getEnergy(float amount);
    void getFuel(float amount);
    void removeEnergy(float amount);
    void removeFuel(float amount);
    void refillFuelTank();             ///< With the can that its tank has just been given. A pump calls `getFuel` with an amount.
    void setGasTankState(bool state);  ///< Whether one can pour fuel into it.

    void setVehicleUseFuelState(bool state) { vehicleUseFuel = state; }

    void setInvencibleState(bool state) { invincible = state; }

    void setInfiniteEnergyState(bool state) { infiniteBoost = state; }

    void setInfiniteFuelState(bool state) { infiniteFuel = state; }

    void setHealthAmount(float newValue) { healthAmount = newValue; }

    float getCurrentHealthAmount() const { return healthAmount; }

    float getMaxHealthAmount() const { return maxhealthAmount; }

    float getAuxHealthAmount() const { return auxHealthAmount; }

    float getHealthAmountToLimit() const { return maxhealthAmount - auxHealthAmount; }

    float getHealthAmountToPick(float amount);  ///< How much of it a pickup may give; promised from now on.

    void addAuxHealthAmount(float amount) { auxHealthAmount += amount; }

    float getCurrentEnergyAmount() const { return boostAmount; }

    float getMaxEnergyAmount() const { return maxBoostAmount; }

    float getAuxEnergyAmount() const { return auxPowerAmount; }

    float getEnergyAmountToLimit() const { return maxBoostAmount - auxPowerAmount; }

    void addAuxEnergyAmount(float amount) { auxPowerAmount += amount; }

    float getCurrentFuelAmount() const { return fuelAmount; }

    float getMaxFuelAmount() const { return maxFuelAmount; }

    float getAuxFuelAmount() const { return auxFuelAmount; }

    float getFuelAmountToLimit() const { return maxFuelAmount - auxFuelAmount; }

    void addAuxFuelAmount(float amount) { auxFuelAmount += amount; }

    bool checkIfMaxHealth() const { return healthAmount >= maxhealthAmount; }

    bool checkIfMaxEnergy() const { return boostAmount >= maxBoostAmount; }

    bool checkIfMaxFuel() const { return fuelAmount >= maxFuelAmount; }

    bool hasFuel() const { return fuelAmount > 0; }

    // For what drives it
    bool useBoost(bool moving);  ///< Each frame while it boosts; false: that is over.
    bool useFuel();              ///< Each frame while it drives; false: the engine stops.
    void tellThatTankIsEmpty() const;

    bool canTurnOn() const { return !vehicleUseFuel || hasFuel(); }

    void activateHorn();
    void startBrakeVehicleToStopCompletely();
    void endBrakeVehicleToStopCompletely();
    float getCurrentSpeed() const;  ///< In the measure of what drives it.
    vector3 currentVehicleVelocity() const;
    vector3 up() const;  ///< Against its own gravity.

    void useJumpPlatform(vector3 direction) {
        if (useJumpPlatformEvents) jumpPlatformEvent(direction);
    }

    void useJumpPlatformParable(vector3 direction) {
        if (useJumpPlatformEvents) jumpPlatformParableEvent(direction);
    }

    void useJumpPlatformWithKeyButton(bool isOnPlatform, float newJumpPower);

    // What its driver sees
    void getSpeed(float speed, float maxSpeed);
    void getHUDBars(ref<playerHUDManager> newVehicleHUDInfo, shared<vehicleHUDElements> hudElements, bool drivingState);
    void setFuelInfo();
    void setWeaponName(const std::string& name, int ammoPerClip, int clipSize);
    void useAmmo(int clipSize, const std::string& remainAmmo);  ///< "-1": without end.
    void setWeaponState(bool state);
    void getAmmo(const std::string& ammoName, int amount);

    shared<vehicleHUDElements> getCurrentHUDElements() const { return currentHUDElements; }

    ref<playerHUDManager> getCurrentVehicleHUDInfo() const { return currentVehicleHUDInfo; }

    bool showVehicleHUDActive() const { return showVehicleHUD; }

    // Who is in it
    void activateDevice() { addOrRemovePassengerToVehicle(); }

    void setCurrentPassenger(ref<sceneObject> passenger) { currentPassenger = passenger; }

    void addOrRemovePassengerToVehicle();
    void manualStartOrStopVehicle(bool state, ref<sceneObject> passenger);
    void putOut(ref<sceneObject> character);  ///< Now, whatever stands in the way. Harmless for who is not in it.
    void updateOccupancy();                   ///< After any change of who sits where, or of who leads the driver.

    void setPassengerState(bool) { updateOccupancy(); }

    void updatePassengersInVehicleCheckState() { updateOccupancy(); }

    void checkTriggerInfo(ref<collider> col, bool isEnter);
    void ejectFromVehicle();
    void ejectFromVehicleWithFreeFloatingMode();
    void activateSelfDestruction();  ///< Or stops it, while it counts.

    void callEventOnGetOn() {
        if (useEventsOnStateChanged) eventOnGetOn();
    }

    void callEventOnGetOff() {
        if (useEventsOnStateChanged) eventOnGetOff();
    }

    void callEventOnDestroyed() {
        if (useEventsOnStateChanged) eventOnDestroyed();
    }

    void setUnlockCursorState(bool state);
    void disableUnlockedCursor();
    /// Takes the picture into the vehicle.
    void setPlayerCameraParentAndPosition(ref<transform> mainCameraTransform, ref<playerCamera> playerCameraManager);
    void setVehicleAndCameraParent(ref<transform> newParent);

    bool isVehicletAsChildOfParent() const { return vehicleSetAsChildOfParent; }

    void setVehicletAsChildOfParentState(bool state) { vehicleSetAsChildOfParent = state; }

    // Keys of the driver
    void inputShowControlsMenu();

    void inputSelfDestruct() {
        if (isBeingDriven && canUseSelfDestruct) activateSelfDestruction();
    }

    void inputEject() {
        if (isBeingDriven && canEjectFromVehicle) ejectFromVehicle();
    }

    void inputEjectWithFreeFloatingMode() {
        if (isBeingDriven && canEjectFromVehicle) ejectFromVehicleWithFreeFloatingMode();
    }

    void inputUnLockCursor() {
        if (isBeingDriven && canUnlockCursor) setUnlockCursorState(!cursorUnlocked);
    }

    void inputHoldOrReleaseSecondaryButton(bool holdingButton);  ///< With a free cursor one looks around while it is held.
    void inputGetOffFromVehicle();

    // Colliders
    void checkIgnorPassengersCollidersState();
    void changeIgnorePassengerCollidersState(bool state);
    void ignoreCollisionWithVehicleColliderList(const std::vector<ref<collider>>& colliderList, bool state);
    void ignoreCollisionWithVehicleColliderList(ref<collider> colliderToIgnore, bool state);
    void setVehiceColliderWithMeshListLayer(const std::string& newLayerName);
    void setVehiceColliderListLayer(const std::string& newLayerName);
    void setVehicleOriginalListLayer();

    // Hits and the end
    void setDamage(const hitInfo& hit) { applyHit(hit, false); }

    void setDamageTargetOverTimeState(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount,
            float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID);

    void stopDamageOverTime() { damageOverTimeRoutine.stop(); }

    int getClosesWeakSpotIndex(vector3 collisionPosition) const;  ///< -1 for none.
    void changeDamageParticlesValue(bool damaging, float amount);

    void destroyVehicle() { damageItself(healthAmount, true); }

    void killByButton() { destroyVehicle(); }

    void damageVehicle(float damageAmount) { damageItself(damageAmount, false); }

    void takeHealth(float damageAmount) { damageVehicle(damageAmount); }

    void destroyVehicle(vector3 damagePosition);  ///< Blows it apart.
    void destroyVehicleAtOnce();                  ///< It is gone; who was in it stands there.
    void launchCharacterOnVehicleCollision(vector3 collisionDirection, float collisionVelocity);
    float debugLaunchCharacterSpeed = 0;
    vector3 debugLaunchCharacterPosition;
    void debugLaunchCharacterOnVehicleCollision();

    // Asked by others
    std::string getVehicleName() const { return vehicleName; }

    void setVehicleName(const std::string& newName) { vehicleName = newName; }

    float getVehicleRadius() const { return vehicleRadius; }

    ref<transform> getPlaceToShoot() const { return placeToShoot; }

    bool vehicleIsDestroyed() const { return destroyed; }

    bool isVehicleBeingDriven() const { return isBeingDriven; }

    int getDecalImpactIndex() const { return impactDecalIndex; }

    ref<IKDrivingSystem> getIKDrivingSystem() const { return IKDrivingManager; }

    ref<vehicleGravityControl> getVehicleGravityControl() const { return vehicleGravitymanager; }

    ref<vehicleCameraController> getVehicleCameraController() const { return vehicleCameraManager; }

    ref<sceneObject> getCurrentDriver();  ///< None if the vehicle hides him from others.
    ref<sceneObject> driver();            ///< Even a hidden one: for its own parts, and for those who serve him.
    bool isVehicleFull();
    bool checkIfDetectSurfaceBelongToVehicle(ref<collider> surfaceFound) const;
    ref<collider> getVehicleCollider();
    ref<soundSource> getAudioSourceElement(const std::string& name);

    // For tools; the lists are gathered whenever a vehicle is read
    void setVehicleParts();
    void setVehicleDamageReceivers();
    void setColliderList();
    void setVehicleRendererParts();
    void setVehicleParticleSystemList();
    void setVehiclePartsInfoList();
    void setCustomVehiclePartsListToDestroy();
    void setVehicleInput();
    void setVehicleWeaponsComponents();
    void getAllDamageReceivers();
    void getImpactListInfo();

    void setDamageWithHealthManagement(const hitInfo& hit) override { setDamage(hit); }

    bool checkIfDeadWithHealthManagement() override { return destroyed; }

    bool checkIfMaxHealthWithHealthManagement() override { return checkIfMaxHealth(); }

    void setDamageTargetOverTimeStateWithHealthManagement(float delay, float duration, float amount, float rate, bool toDeath,
            int kind) override {
        setDamageTargetOverTimeState(delay, duration, amount, rate, toDeath, kind);
    }

    void removeDamagetTargetOverTimeStateWithHealthManagement() override { stopDamageOverTime(); }

    void setHealWithHealthManagement(float healAmount) override { getHealth(healAmount); }

    float getCurrentHealthAmountWithHealthManagement() override { return healthAmount; }

    float getMaxHealthAmountWithHealthManagement() override { return maxhealthAmount; }

    float getAuxHealthAmountWithHealthManagement() override { return auxHealthAmount; }

    void addAuxHealthAmountWithHealthManagement(float amount) override { addAuxHealthAmount(amount); }

    float getHealthAmountToPickWithHealthManagement(float amount) override { return getHealthAmountToPick(amount); }

    using healthManagement::killCharacterWithHealthManagement;  // by a hit: nothing happens

    void killCharacterWithHealthManagement() override { destroyVehicle(); }

    ref<transform> getPlaceToShootWithHealthManagement() override { return placeToShoot; }

    ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() override {
        return placeToShoot ? ref<sceneObject>(&placeToShoot->object()) : nullptr;
    }

    bool isVehicleWithHealthManagement() override { return !destroyed; }

    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return &object(); }

    void setFuelWithHealthManagement(float amount) override { getFuel(amount); }

    void removeFuelWithHealthManagement(float amount) override { removeFuel(amount); }

    float getCurrentFuelAmountWithHealthManagement() override { return fuelAmount; }

    bool checkIfMaxFuelWithHealthManagement() override { return checkIfMaxFuel(); }

    ref<sceneObject> getVehicleWithHealthManagement() override { return &object(); }

    ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() override { return this; }

    ref<sceneObject> getVehicleDriverWithHealthManagement() override { return getCurrentDriver(); }

    bool isVehicleBeingDrivenWithHealthManagement() override { return isBeingDriven; }

    bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider> surfaceFound) override {
        return checkIfDetectSurfaceBelongToVehicle(surfaceFound);
    }

    void setEnergyWithHealthManagement(float energyAmount) override { getEnergy(energyAmount); }

    void removeEnergyWithHealthManagement(float energyAmount) override { removeEnergy(energyAmount); }

    float getCurrentEnergyAmountWithHealthManagement() override { return boostAmount; }

    bool checkIfMaxEnergyWithHealthManagement() override { return checkIfMaxEnergy(); }

    int getDecalImpactIndexWithHealthManagement() override { return impactDecalIndex; }

protected:
    void dataLoaded() override;
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

    void triggerEntered(ref<collider> c) override { checkTriggerInfo(c, true); }

    void triggerLeft(ref<collider> c) override { checkTriggerInfo(c, false); }

    void collisionEntered(const collision&) override;

private:
    void bindControllerEvents();

    /// One of the three that come back by themselves.
    struct regeneration {
        bool enabled, isContinuous;
        float speed, delay, amount, current, max;
    };

    void regenerate(const regeneration&, timestamp& lastChange, void (vehicleHUDManager::*refill)(float));
    void regenerateAll();
    void showAmount(const ref<uiSlider>& bar, float value) const;
    void showFuel();
    shared<vehicleHUDElements> currentHUDElements;
    ref<playerHUDManager> currentVehicleHUDInfo;
    timestamp lastDamageTime, lastBoostTime, lastFuelTime;

    // People
    void removeAllPassengers();
    routine selfDestructVehicle();
    routine ignoreEjectedColliders();
    int previousPassengerCount = 0;  // at the last update
    bool startFunctionCalled = false;
    std::vector<ref<sceneObject>> previousPassengerSceneObjectList;  // ejected a moment ago
    ref<audioClipBip> selfDestructAudioClipBipManager;
    routineSlot CollidersStateRoutine, selfDestructionRoutine;

    // Hits
    struct receivedHit {
        ref<sceneObject> projectile;
        unsigned launchNumber;
        double time;
    };

    void applyHit(const hitInfo&, bool skipsRepeatCheck);
    float damageThroughWeakSpot(damageReceiverInfo&, float amount);
    void damageItself(float amount, bool skipsRepeatCheck);
    hitInfo makeHit(float amount, vector3 direction, vector3 position) const;  // dealt by it
    hitInfo selfInflictedHit(float amount) const;
    routine takeDamageOverTime(float delay, float duration, float amount, float interval, bool toDeath);
    std::vector<receivedHit> projectilesReceived;
    routineSlot damageOverTimeRoutine;

    // Crashes and the end
    void takeCrashDamage(vector3 contact, float speed);
    void damageHitObject(const collision&, float relativeSpeed);
    void disableWithoutExplosion();
    void launchPiece(vehiclePartInfo&, vector3 center, float force, float radius, forceMode mode);
    void enablePieceCollider(vehiclePartInfo&, const std::vector<ref<collider>>& passengerColliders);
    void updateWreck();
    std::vector<ref<material>> rendererParts;  // being faded
};
