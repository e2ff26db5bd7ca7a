#pragma once
#include "platform/scene/ref.h"
#include "platform/time/routine.h"

class gravitySystem;
class health;
class IKSystem;
class menuPause;
class playerActionSystem;
class playerCamera;
class playerController;
class playerHUDManager;
class playerStatesManager;
class playerWeaponsManager;
class remoteEventSystem;
class rigidBody;
class sceneObject;
class transform;
class usingDevicesSystem;
struct IKDrivingInformation;

/// Who is aboard a vehicle: his parts, his seat, and what he had before.
struct passengerComponents {
    enum class phases { seatReserved, climbingIn, sitting, braking, climbingOut };
    enum class playerRoles { none, driver, passenger };  ///< What a player has here. Who is led by the game only sits.

    ref<sceneObject> currentPassenger;
    ref<playerController> playerControllerManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerCamera> playerCameraManager;
    ref<gravitySystem> playerGravityManager;
    ref<playerWeaponsManager> playerWeaponManager;
    ref<rigidBody> mainRigidbody;
    ref<IKSystem> IKManager;
    ref<health> healthManager;
    ref<playerStatesManager> statesManager;
    ref<menuPause> pauseManager;
    ref<playerHUDManager> mainPlayerHUDManager;
    ref<remoteEventSystem> mainRemoteEventSystem;
    ref<playerActionSystem> mainPlayerActionSystem;

    shared<IKDrivingInformation> seat;
    phases phase = phases::seatReserved;
    playerRoles playerRole = playerRoles::none;
    bool passengerPhysicallyOnVehicle = false;  ///< Otherwise he drives it from afar.
    bool passengerOnDriverSeat = false;
    bool carryingFireWeaponsPrevioulsy = false, carryingMeleeWeaponsPreviously = false;
    bool cameraLent = false, wasInFirstPerson = false;
    routineSlot actionSystemRoutine;
};
