#pragma once
#include "blocks/holdList.h"
#include "platform/scene/sceneObject.h"
#include "platform/time/routine.h"
#include "vehicles/seats/vehicleCameraStateInfo.h"

class camera;
class IKDrivingSystem;
class inputActionManager;
class playerCamera;
class playerController;
class rigidBody;
class vehicleCameraShake;
class vehicleGravityControl;
class vehicleHUDManager;
class vehicleWeaponSystem;

/// The camera rig of a vehicle, an object beside it. While a player drives, his main camera hangs under the camera of one of
/// its views. The rig follows the vehicle as the picture shows it, then turns with his look, and keeps out of walls.
class vehicleCameraController : public component {
public:
    std::vector<shared<vehicleCameraStateInfo>> vehicleCameraStates;
    std::string currentStateName;  ///< In data: the view to begin with. Who sees through his own eyes goes on so.
    ref<sceneObject> vehicle;
    ref<vehicleHUDManager> hudManager;
    ref<IKDrivingSystem> IKDrivingManager;
    ref<inputActionManager> actionManager;
    ref<vehicleGravityControl> gravityControl;
    ref<vehicleWeaponSystem> weaponManager;
    ref<vehicleCameraShake> shakingManager;
    ref<rigidBody> mainRigidbody;

    float firstPersonVerticalRotationSpeed = 5, firstPersonHorizontalRotationSpeed = 5;
    float thirdPersonVerticalRotationSpeed = 5, thirdPersonHorizontalRotationSpeed = 5;
    bool useSmoothCameraRotation = false;
    bool useSmoothCameraRotationThirdPerson = false, useSmoothCameraRotationFirstPerson = false;
    float smoothCameraRotationSpeedVerticalThirdPerson = 10, smoothCameraRotationSpeedHorizontalThirdPerson = 10;
    float smoothCameraRotationSpeedVerticalFirstPerson = 10, smoothCameraRotationSpeedHorizontalFirstPerson = 10;
    layerMask layer{1};  ///< What keeps it from its place.
    float clipCastRadius = 0.16f, backClipSpeed = 0;
    float maximumBoostDistance = 0, cameraBoostSpeed = 0;  ///< How far back, how fast.
    float smoothBetweenState = 0;                          ///< Share of a transition a second.
    float rotationDamping = 3;                             ///< How fast a fixed view turns after the vehicle.
    bool cameraChangeEnabled = false, zoomEnabled = false, smoothTransitionsInNewCameraFov = false;
    bool followVehiclePosition = true;
    shakeSettingsInfo shakeSettings;
    bool sendCurrentCameraTransformOnChangeState = false;
    event<ref<transform>> eventToSendCurrentCameraTransformOnChangeState;

    // State
    shared<vehicleCameraStateInfo> currentState;  ///< A copy of the view in use.
    int cameraStateIndex = 0;
    bool drivingVehicle = false, cameraPaused = false, isFirstPerson = false, usingZoomOn = false, boosting = false;
    vector2 lookAngle;  ///< To the side, down.
    ref<sceneObject> player;
    ref<playerController> playerManager;
    ref<playerCamera> playerCameraManager;
    float currentCameraDistance = 0, originalCameraDistance = 0;  ///< Now, and without walls.

    // Who drives
    void getPlayer(ref<sceneObject> playerElement);
    void setCameraPosition(bool state);  ///< Chooses the view for who gets on; true: in first person.
    void changeCameraDrivingState(bool state, bool resetCameraRotationWhenGetOn);
    void setCheckCameraShakeActiveState(bool state);
    /// Menus and a free cursor keep it still. Each lets go of its own.
    enum class pauseReasons { controls, cursor, menus, modes, external };
    void setPaused(pauseReasons reason, bool state, ref<component> by);

    void pauseOrPlayVehicleCamera(bool state) { setPaused(pauseReasons::external, state, this); }

    bool isVehicleCameraPaused() const { return cameraPaused; }

    bool isFirstPersonActive() const { return isFirstPerson; }

    // Views
    void setCameraState(const std::string& stateName);
    void setFirstOrThirdPerson(bool state);
    void changeCameraPosition();
    void updateCameraPositionOnCameraStateChange(bool useSmoothTransition);

    void checkCameraTranslation() { moveCamera = changeCamerCollisionDistanceRoutine(); }

    void inputChangeCamera() {
        if (isLive()) changeCameraPosition();
    }

    ref<transform> getCurrentCameraTransform() const { return currentState ? currentState->cameraTransform : nullptr; }

    ref<transform> getCurrentCameraPivot() const { return currentState ? currentState->pivotTransform : nullptr; }

    ref<transform> getVehicleMainCameraTransform() const { return getCurrentCameraTransform(); }

    void sendViewToWeapons();  ///< They aim along the view.

    // Looking
    vector3 getLookDirection() const;  ///< Where to steer.
    vector3 viewDirection() const;
    rotation uprightRotation(vector3 direction) const;
    void resetCameraRotation();
    void resetAxisCameraRotationToVehicleForwardDirection();
    void changeRotationSpeedValue(float newVerticalRotationValue, float newHorizontalRotationValue);
    void setOriginalRotationSpeed();
    void setZoom(bool state);
    void disableZoom();

    void inputZoom() {
        if (isLive()) setZoom(!usingZoomOn);
    }

    void inputTakeCapture();

    void moveAwayCamera() {}

    // Place
    float checkCameraCollision();
    void adjustCameraToCurrentCollisionDistance();

    void startOrStopFollowVehiclePosition(bool state) { followVehiclePosition = state; }

    void setVehicleAndCameraParent(ref<transform> newParent);

    // Shakes
    void usingBoost(bool state, const std::string& shakeName);
    void setCameraExternalShake(shared<externalShakeInfo> externalShake);
    void setDamageCameraShake();

protected:
    void created() override;
    void start() override;

    void frame() override { followVehicle(); }  ///< Whoever hangs on the rig moves along at once.

    void lateFrame() override;
    void switchedOff() override;

private:
    bool isFrozen() const { return cameraPaused || frameTime() <= 0; }

    bool isLive() const { return drivingVehicle && !isFrozen(); }

    void chooseState(int index);
    void followVehicle();
    void alignToGravity();
    void updateBoostDistance();
    void turnWithVehicle();
    void turnByLook();
    void placeCamera();
    void lookAlong(vector3 direction);
    float clampYaw(float yaw) const;  // of a driver's eyes
    vector3 up() const;

    struct rotationSpeeds {
        float vertical, horizontal;
    };

    rotationSpeeds currentRotationSpeeds() const;
    routine changeCamerCollisionDistanceRoutine();

    holdList<pauseReasons> pauses_;
    std::array<float, 4> originalRotationSpeeds{};
    float originalCameraFov = 0, cameraSpeed = 0;
    float pendingTurn = 0;  // of a smooth look to the side, in degrees
    // `releaseCamera`: back for a boost; `pickCamera`: closer again
    bool releaseCamera = false, pickCamera = false, checkCameraShakeActive = false, firstCameraEnabled = false;
    vector3 nextPivotPositon;
    routineSlot moveCamera;  // on its way to the distance of another view
};
