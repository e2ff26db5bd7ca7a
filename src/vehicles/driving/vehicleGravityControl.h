#pragma once
#include "blocks/timestamp.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/sceneObject.h"

class inputActionManager;
class vehicleCameraController;
class vehicleHUDManager;

/// Owns the up of a vehicle. It gives the body its weight, keeps it on round and moving surfaces, lets the driver fly to
/// any other one, and finds a floor for who falls off one. All of it happens in physics steps.
class vehicleGravityControl : public component {
public:
    struct otherSettings {
        layerMask layer{1};                      ///< What can be a floor.
        float speed = 10, accelerateSpeed = 20;  ///< Of a flight.
        float velocityToSearch = 10;             ///< Falling so fast it looks for a floor, metres a second.
        float gravityMultiplier = 1;
        float rayDistance = 0;    ///< From the middle of its mass to the ground.
        float vehicleRadius = 0;  ///< How near a floor is when it lands there.
        ref<transform> centerOfMass;
        bool canUseGravityControl = false;  ///< The driver may fly to other surfaces.
        float massDivider = 1000;           ///< Should be the vehicle's mass: a smaller one makes it fly faster.
        std::string tagForCircumnavigate = "sphere", tagForMovingObjects = "moving";
        std::string tagForBorders = "border";  ///< They hold it, are no floor, and hide nothing from its view.
    };

    otherSettings settings;
    bool useGravity = true;
    bool searchNewSurfaceOnHighFallSpeed = true, shakeCameraOnHighFallSpeed = true;
    float minSpeedToShakeCamera = 10;
    bool checkSurfaceBelowOnRegularState = false;  ///< What moves under it carries it, without the power too.
    float timeToSetNullParentOnAir = 0.5f;
    bool circumnavigateCurrentSurfaceActive = false;  ///< It keeps to the surface that it is on, without the power too.
    float circumnavigateRotationSpeed = 10;
    bool useLerpRotation = false;
    bool checkSurfaceBelowLedge = false;
    float surfaceBelowLedgeRaycastDistance = 3, belowLedgeRotationSpeed = 10, minAngleDifferenceToAdhereToSurface = 4;
    /// For ledges: the first turns to where it drives; the second, below it, looks back under the edge from ahead.
    ref<transform> gravityAdherenceRaycastParent, surfaceBelowRaycastTransform;
    bool changeDriverGravityWhenGetsOff = true;  ///< Who gets out stands on the same floor.
    vector3 regularGravity{0, 1, 0}, currentNormal{0, 1, 0};
    bool startWithNewGravity = false, useVehicleRotation = false, adjustRotationToSurfaceFound = false;
    vector3 newGravityToStart{0, 1, 0};
    event<vector3> setGravityNormalEvent;       ///< For what drives it: its up …
    event<bool> setGravityControlEnabledEvent;  ///< … and whether it is to keep still.
    ref<collider> gravityCenterCollider;        ///< On during a flight.
    ref<rigidBody> mainRigidbody;
    ref<vehicleCameraController> vehicleCameraManager;
    ref<vehicleHUDManager> HUDManager;
    ref<inputActionManager> actionManager;

    // State
    bool gravityControlEnabled = false;  ///< Somebody drives it.
    bool OnGround = false;
    bool gravityPowerActive = false, powerActivated = false;  ///< The first stays on after the landing, the second ends with the flight.
    bool searchingSurface = false, searchingNewSurfaceBelow = false, searchAround = false;
    bool recalculatingSurface = false, rotating = false, accelerating = false, circumnavigableSurfaceFound = false;
    bool gravityForcePaused = false, checkDownSpeedActive = true;  ///< Other kinds of vehicles fly by themselves.
    ref<sceneObject> currentObjectBelowVehicle, fatherDetected;    ///< Under it; what carries it.

    void activateGravityPower(vector3 gravityDirection, vector3 rightDirection);
    void deactivateGravityPower();
    void changeGravityControlState(bool state);  ///< Somebody begins or ends to drive.
    void setCustomNormal(vector3 normal);        ///< At once.
    void setUpDirection(vector3 normal);         ///< Nothing else writes it.

    void pauseDownForce(bool state) { useGravity = !state, updateGravity(); }

    void rotateVehicleToLandSurface(vector3 hitNormal);
    void setCollisionDetected(const collision&);

    vector3 getCurrentNormal() const { return currentNormal; }

    bool isUsingRegularGravity() const { return currentNormal == regularGravity; }

    bool isBorder(const ref<sceneObject>&) const;

    bool isGravityPowerActive() const { return gravityPowerActive; }

    bool changeDriverGravityWhenGetsOffActive() const { return changeDriverGravityWhenGetsOff; }

    void getCurrentCameraPivot(ref<transform> newPivot) { pivot = newPivot; }  ///< Takes it over.

    void setGravityForcePausedState(bool state) { gravityForcePaused = state, updateGravity(); }

    void setCheckDownSpeedActiveState(bool state) { checkDownSpeedActive = state; }

    void addParent(ref<sceneObject> obj);
    void removeParent();

    void setNullParent() { removeParent(); }

    void inputEnableOrDisableGravityControl(bool enableGravityControl);
    void inputIncreasOrDecreaseGravitySpeed(bool increaseGravitySpeed);

protected:
    void created() override;
    void start() override;
    void step() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    enum class movementModes { regular, flying, falling };  // the flags follow it
    void setMovementMode(movementModes);
    void updateGravity();
    bool canDriveOn(const rayHit&) const;
    bool findSurface(vector3 from, vector3 direction, rayHit&, float length) const;
    void updateGroundContact();
    void easeToRegularGravity();
    bool isNearRegularUp(vector3 normal) const;
    bool turnBody(vector3 up, float factor);  ///< False: it stood nearly so.
    void fly();
    void fall();
    void moveInTheAir(vector3 targetVelocity, float steeringFactor, float accelerationFactor, vector3 movementDirection);
    void land(const rayHit&);
    void followSurface();
    void updateParent();
    void setSpeedEffect(bool state, const char* shakeName) const;
    vector3 centerOfMass() const;
    float massRatio() const;
    routine activateCollider();
    routine rotateToSurface(vector3 normal, float rotSpeed, bool keepsSpeed);

    movementModes movementMode = movementModes::regular;
    vector3 forwardAxisMovement, forwardAxisCamera, rightAxisCamera, previousNormalDetected;
    ref<transform> pivot;
    ref<sceneObject> previousSurfaceBelowVehicle;
    timestamp lastTimeParentFound;
    bool isCarried = false;  // by fatherDetected, as long as that exists
    bool onGroundChecked = false, fallShakesCamera = false;
    bool waitsForStickRelease = false;  ///< He has not let go of the stick that drove him ahead when he took off or fell.
    routineSlot rotateVehicleRoutine, colliderRoutine;
};
