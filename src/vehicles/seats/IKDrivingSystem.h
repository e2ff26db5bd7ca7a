#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/sceneObject.h"
#include "vehicles/seats/IKDrivingInformation.h"
#include "vehicles/seats/passengerComponents.h"
#include <optional>

class collider;
class inputActionManager;
class vehicleCameraController;
class vehicleGravityControl;
class vehicleHUDManager;
class vehicleWeaponSystem;

/// The seats of a vehicle: who gets which, how one gets in and out, and what a character gives up meanwhile. Stepping out
/// may be refused or take its time; being put out never.
///
/// Seats and places to get off (IKDrivingSystem.cpp); sitting down and standing up (…Body.cpp); what a player has at the wheel
/// or at a window (…Player.cpp); climbing in and out by actions (…Actions.cpp).
class IKDrivingSystem : public component {
public:
    ref<sceneObject> vehicle, vehicelCameraSceneObject;
    std::vector<shared<IKDrivingInformation>> IKVehiclePassengersList;  ///< The seats.
    ref<collider> mainCollider;                                         ///< The zone to get in.
    ref<inputActionManager> actionManager;
    ref<vehicleCameraController> vehicleCameraManager;
    ref<vehicleHUDManager> HUDManager;
    ref<vehicleWeaponSystem> currentVehicleWeaponSystem;
    ref<vehicleGravityControl> vehicleGravityManager;

    // Who sits there
    bool hidePlayerFromNPCs = false;
    bool playerVisibleInVehicle = true, hidePlayerWeaponsWhileDriving = false;
    bool playerIsAlwaysDriver = true;  ///< If nobody drives.
    bool canBeDrivenRemotely = false;  ///< A player drives it without sitting in it.
    bool drawFireWeaponIfCarryingPreviously = true, drawMeleeWeaponIfCarryingPreviously = true;
    bool startGameInThisVehicle = false;
    ref<sceneObject> playerForVehicle;         ///< His body.
    int resetAnimatorDrivingStateID = 666777;  ///< The animator's action to stand up at once, without climbing out.
    bool useRemoteEventsOnPassengers = false;
    std::vector<std::string> remoteEventNameListGetOn, remoteEventNameListGetOff;

    // The driver's view and screen
    bool resetCameraRotationWhenGetOn = true, resetCameraRotationWhenGetOff = false;
    bool setVehicleCameraStateOnGetOn = false, setVehicleCameraStateOnFirstPersonOnGetOn = false;
    std::string vehicleCameraStateOnGetOn;
    bool setPlayerCameraStateOnGetOff = false, setPlayerCameraStateOnFirstPersonOnGetOff = false;
    std::string playerCameraStateOnGetOff;
    bool activateActionScreen = false;
    std::string actionScreenName;  ///< Controls on the screen.
    bool useEventOnDriverGetOn = false, useEventOnDriverGetOff = false;
    event<ref<sceneObject>> eventOnDriverGetOn, eventOnDriverGetOff;

    // Bodies that sway and shake
    bool addCollisionForceDirectionToPassengers = false;
    vector3 extraCollisionForceAmount = vector3::one;
    bool useMinCollisionForce = false;
    float minCollisionForce = 0;
    bool addAngularDirectionToPassengers = false;
    float vehicleStabilitySpeed = 1;
    vector3 extraAngularDirectioAmount;

    // When it blows up
    bool ejectPlayerWhenDestroyed = false;  ///< Otherwise they die.
    float ejectingPlayerForce = 0;
    bool activateFreeFloatingModeOnEject = false;  ///< A player drifts without weight …
    float activateFreeFloatingModeOnEjectDelay = 0.5f;
    bool activateFreeFloatingModeOnEjectEnabled = false;  ///< … this one time.
    bool useExplosionForceWhenDestroyed = false;
    float explosionRadius = 0, explosionForce = 0, explosionDamage = 0;
    bool ignoreShield = false;
    int damageTypeID = -1;
    bool pushCharactersOnExplosion = true, applyExplosionForceToVehicles = true, killObjectsInRadius = false;
    float explosionForceToVehiclesMultiplier = 0.2f;
    ::forceMode forceMode = ::forceMode::impulse;
    bool useLayerMask = false;
    layerMask layer;
    bool useRemoteEventOnObjectsFound = false;
    std::string removeEventName;
    bool showDebugPrint = false;

    // State
    bool isBeingDriven = false, passengersOnVehicle = false, isBeingDrivenRemotely = false, vehicleDestroyed = false;
    bool controlsMenuOpened = false, cursorUnlocked = false;
    std::vector<ref<sceneObject>> passengerSceneObjectList;  ///< In the order in which they came.
    std::vector<ref<sceneObject>> passengersInsideTrigger;

    // Who
    ref<sceneObject> getcurrentDriver() const;  ///< The driver, else a passenger; nobody with `hidePlayerFromNPCs`.
    ref<sceneObject> driver() const;            ///< Who sits at the wheel.

    bool isVehicleFull() const { return passengerSceneObjectList.size() >= IKVehiclePassengersList.size(); }

    bool isAboard(const ref<sceneObject>& character) const { return character && contains(passengerSceneObjectList, character); }

    std::vector<ref<sceneObject>> getPassengerSceneObjectList() const { return passengerSceneObjectList; }

    int seatedCount() const;  ///< Without those who climb in or out.
    shared<IKDrivingInformation> getIKVehiclePassengerInfo(ref<sceneObject> character) const;
    int getDriverSeatPassengerIndex() const;  ///< -1 for none, like the next.
    int getClosestSeatToPassengerIndex(ref<sceneObject> character) const;

    bool checkIfNotDrivenRemotely(bool isPlayer) const { return !(isPlayer && canBeDrivenRemotely); }

    ref<vehicleHUDManager> getHUDManager() const { return HUDManager; }

    // In and out
    void checkTriggerInfo(ref<collider> col, bool isEnter);
    /// For who comes: gives a seat. For who sits there: where he can stand. None: neither is possible.
    std::optional<vector3> getPassengerGetOffPosition(ref<sceneObject> character);
    vector3 getGetOffPosition(const IKDrivingInformation& seat) const;
    bool startOrStopVehicle(ref<sceneObject> character, ref<transform> passengerParent, vector3 normal,
            vector3 nextPlayerPos);           ///< True at the driver's seat.
    void putOut(ref<sceneObject> character);  ///< Now: beside it, or on top of it.
    void getOffFromVehicle();
    void setDriverExternally(ref<sceneObject> character);
    void setPlayerToStartGameOnThisVehicle(ref<sceneObject> player);
    void checkStartGameInVehicle();

    // Its end
    void shutDown();        ///< Nothing of it works any more, and all fly out …
    void disableVehicle();  ///< … and it bursts.
    void destroyVehicle();
    void ejectVehiclePassengers(bool ejectPassenger, float ejectForce);

    void ejectVehiclePassengersOnSelfDestruct(float force) { ejectVehiclePassengers(true, force); }

    // The driver's menu, cursor and camera
    void openOrCloseControlsMenu(bool state);
    void inputOpenOrCloseControlsMenu(bool state);

    void checkDisableShowControlsMenu() {
        if (controlsMenuOpened) openOrCloseControlsMenu(false);
    }

    bool setUnlockCursorState(bool state);           ///< False: not now.
    void setViewPaused(bool state);                  ///< While the cursor is free.
    void setCameraAndWeaponsPauseState(bool state);  ///< Of a menu that is not its own.
    void pauseOrPlayVehicleCamera(bool state);
    void setPlayerCameraParentAndPosition(ref<transform> mainCameraTransform, ref<playerCamera> playerCameraManager);
    void checkCameraTranslationByPlayerCamera(bool state, ref<playerCamera> playerCameraManager);
    void stopCameraTranslationByPlayerCamera(ref<playerCamera> playerCameraManager);

    // Bodies that sway and shake
    void setNewAngularDirection(vector3 newValue) { newAngularDirection = scaled(newValue, extraAngularDirectioAmount); }

    void applySeatsForces();
    void setCollisionForceDirectionToPassengers(vector3 forceDirection);
    void setPassengerFirstPersonState(bool state, ref<sceneObject> character);

    void setCanBeDrivenRemotelyState(bool state) { canBeDrivenRemotely = state; }

    bool getCanBeDrivenRemotelyValue() const { return canBeDrivenRemotely; }

    void setPlayerVisibleInVehicleState(bool state) { playerVisibleInVehicle = state; }

    void setResetCameraRotationWhenGetOnState(bool state) { resetCameraRotationWhenGetOn = state; }

    void setEjectPlayerWhenDestroyedState(bool state) { ejectPlayerWhenDestroyed = state; }

    void setActivateFreeFloatingModeOnEjectEnabledState(bool state) { activateFreeFloatingModeOnEjectEnabled = state; }

    void addPassenger();

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    using sharedPassenger = shared<passengerComponents>;
    using playerRoles = passengerComponents::playerRoles;
    sharedPassenger findPassengerInfo(const ref<sceneObject>& character) const;
    sharedPassenger drivingPlayer() const;  // a player who drives
    static bool isPlayer(const passengerComponents&);

    bool drivesRemotely(const passengerComponents& passengerInfo) const { return canBeDrivenRemotely && isPlayer(passengerInfo); }

    void setPassengerInfo(const shared<IKDrivingInformation>& seat, const ref<sceneObject>& character);
    void setPassengerComponents(passengerComponents&, const ref<sceneObject>& character) const;
    void removePassengerInfo(const sharedPassenger&);
    void removeDestroyedPassengers();
    void updateOccupancy();
    void updateSeatOffer(const ref<sceneObject>& character);
    std::optional<vector3> findFreeExitOnSide(const seatInfo&, seatInfo::getOffSide, rotation tilt = {}) const;
    std::optional<vector3> findFreeExit(const seatInfo&) const;  // on his own side first
    vector3 centerInsideWorld() const;
    ref<transform> outermostVehicle() const;
    vector3 positionOnTop() const;
    bool isNearSeat(const passengerComponents&) const;  // not yet halfway to where one gets off
    bool isBehindWall(const passengerComponents&) const;
    void callPassengerEvents(const passengerComponents&, const std::vector<std::string>& names) const;
    routine checkStartGameInVehicleRoutine();
    routine makeWreckSolid(std::vector<ref<collider>> ejectedLimbs);

    // The body
    void sitDown(const sharedPassenger&);
    void standUp(const sharedPassenger&, std::optional<vector3> exitPosition, vector3 newUp);
    vector3 alignPassenger(const passengerComponents&, vector3 newUp) const;
    void attachToSeat(passengerComponents&);
    void detachFromSeat(passengerComponents&);

    // What a player has here
    void applyPlayerRole(passengerComponents&);
    void callDriverChangeEvents(const passengerComponents&, playerRoles previousRole) const;
    void startDriving(passengerComponents&);
    void stopDriving(passengerComponents&);
    void setDriverControls(const passengerComponents&, bool state) const;
    void beginPassengerView(passengerComponents&);
    void endPassengerView(passengerComponents&);
    void keepViewUpright(const passengerComponents&) const;
    void lendCameraToVehicle(passengerComponents&);
    void returnCamera(passengerComponents&);
    void adoptVehicleView(passengerComponents&) const;
    routine adjustCamera(ref<transform> eye, ref<transform> newParent);

    // Actions
    bool shouldClimb(const passengerComponents&) const;
    routine climbIn(sharedPassenger);
    routine climbOut(sharedPassenger);
    void cancelEntry(const sharedPassenger&, bool wasOutside);
    bool isActionRunning(const passengerComponents&) const;

    std::vector<sharedPassenger> passengerComponentsList;  // in arrival order
    bool originalCanBeDrivenRemotelyValue = false, checkIfPlayerStartInVehicle = false, getDriverPosition = false;
    vector3 newAngularDirection;
    routineSlot startInVehicleRoutine, CollidersStateRoutine;
};
