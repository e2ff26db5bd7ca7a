#pragma once
#include "blocks/timestamp.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class grabObjects;
class otherPowers;
class playerCamera;
class playerController;
class playerInputManager;
class playerWeaponsManager;
class renderer;
class rigidBody;
class setGravity;
class sphereCollider;
class collider;
class zeroGravityRoomSystem;

/// Owns a character's up. It turns the body and its camera rig from one up to another, lets the character fly to any
/// surface and stand on it, walk around spheres, ride what moves, and float.
class gravitySystem : public component {
public:
    // The character's parts
    ref<playerController> playerControllerManager;
    ref<otherPowers> powers;
    ref<playerInputManager> playerInput;
    ref<playerWeaponsManager> weaponsManager;
    ref<rigidBody> mainRigidbody;
    ref<playerCamera> playerCameraManager;
    ref<grabObjects> grabObjectsManager;
    ref<renderer> playerRenderer;
    ref<sceneObject> playerCameraSceneObject;  ///< The camera rig's root, with the pivot and the camera below.
    ref<transform> pivotCameraTransform, mainCameraTransform;
    ref<transform> gravityCenter;  ///< Carries the model: it spins in flight and leans toward surfaces.
    ref<sphereCollider> gravityCenterCollider;
    ref<collider> playerCollider;

    // Where up is
    vector3 currentNormal{0, 1, 0};
    vector3 regularGravity{0, 1, 0};         ///< The up of ordinary gravity.
    vector3 currentRotatingNormal{0, 1, 0};  ///< Where a running turn leads; without one the same as `currentNormal`.
    bool startWithNewGravity = false, usePlayerRotation = false, adjustRotationToSurfaceFound = false;
    vector3 newGravityToStart{0, 1, 0};
    bool startWithZeroGravityMode = false;

    // The power: fly to a surface and stand on it
    bool gravityPowerEnabled = false, gravityPowerInputEnabled = true;
    bool liftToSearchEnabled = true;  ///< Lifts and hovers first; off: flies at once.
    layerMask layer{1};
    float searchSurfaceSpeed = 5, accelerateSpeed = 20, airControlSpeed = 5;
    float highGravityMultiplier = 4;
    bool preserveVelocityWhenDisableGravityPower = false;
    float extraMultiplierPreserveVelocity = 1;
    float rotateToSurfaceSpeed = 2, rotateToRegularGravitySpeed = 2;  ///< Turns a second.
    bool randomRotationOnAirEnabled = false;
    float rotateAmount = 40;  ///< Degrees a second.
    float hoverSpeed = 2, hoverAmount = 0.2f, hoverSmooth = 0.15f;
    bool stopAimModeWhenSearchingSurface = false;
    bool changeModelColor = false;
    color powerColor;
    std::vector<bool> materialToChange;  ///< One for each material of the model.
    ref<sceneObject> arrow, cursor;
    bool checkGravityArrowStateActive = true;
    bool shakeCameraOnHighFallSpeed = true;
    float minSpeedToShakeCamera = 15;
    bool searchNewSurfaceOnHighFallSpeed = true;
    float minSpeedToSearchNewSurface = 15;
    bool cameraShakeCanBeUsed = true;
    bool useEventsOnUseGravityPowerStateChange = false;
    event<> eventsOnUseGravityPowerStateEnabled, eventsOnUseGravityPowerStateDisabled;

    // Surfaces that the character follows, and things that carry it
    std::string tagForCircumnavigate = "sphere", tagForMovingObjects = "moving";
    float circumnavigateRotationSpeed = 10;
    bool circumnavigateCurrentSurfaceActive = false;  ///< Follows them without the power too.
    bool useLerpRotation = false;
    ref<transform> gravityAdherenceRaycastParent, surfaceBelowRaycastTransform, surfaceInFrontRaycastTransform;
    bool checkSurfaceBelowLedge = false;  ///< Walks over edges.
    float surfaceBelowLedgeRaycastDistance = 3, belowLedgeRotationSpeed = 10;
    bool checkSurfaceInFront = false;  ///< Walks up what stands in front.
    float surfaceInFrontRaycastDistance = 0.5f, surfaceInFrontRotationSpeed = 10;
    bool checkCircumnavigateSurfaceOnZeroGravity = true;
    bool checkSurfaceBelowOnRegularState = false;  ///< Rides moving things under ordinary gravity too.
    float timeToSetNullParentOnAir = 0.5f;

    // Floating
    bool canResetRotationOnZeroGravityMode = false;
    float resetRotationZeroGravitySpeed = 2;
    bool canAdjustToForwardSurface = false;
    ref<transform> forwardSurfaceRayPosition;
    float maxDistanceToAdjust = 20, adjustToForwardSurfaceSpeed = 10;
    bool canActivateFreeFloatingMode = false;
    bool useEventsOnZeroGravityModeStateChange = false, useEventsOnFreeFloatingModeStateChange = false;
    event<> evenOnZeroGravityModeStateEnabled, eventOnZeroGravityModeStateDisabled;
    event<> evenOnFreeFloatingModeStateEnabled, eventOnFreeFloatingModeStateDisabled;

    // State that others read
    bool gravityPowerActive = false;  ///< Under a changed gravity, or using the power.
    bool powerActivated = false;      ///< It has taken the body over: lifting, hovering or flying.
    bool lifting = false, hovering = false, choosingDirection = false, searchingSurface = false;  ///< These follow from the flight.
    bool turning = false, accelerating = false;  ///< The model spins; the flight or fall is a fast one.
    bool rotating = false;                       ///< A turn of the whole character runs.
    bool circumnavigableSurfaceFound = false, recalculatingSurface = false;
    bool zeroGravityModeOn = false, freeFloatingModeOn = false;
    bool onGround = false, dead = false, firstPersonView = false, usedByAI = false;
    ref<sceneObject> fatherDetected;  ///< What carries the character.
    ref<setGravity> currentSetGravityManager;
    ref<zeroGravityRoomSystem> currentZeroGravityRoom;

    // Turning to another up
    void setNormal(vector3 normal);  ///< At once.
    void changeGravityDirectionDirectly(vector3 newDirection, bool preserveVelocity);

    void changeGravityDirectionDirectlyInvertedValue(vector3 newDirection, bool preserveVelocity) {
        changeGravityDirectionDirectly(-newDirection, preserveVelocity);
    }

    void checkRotateToSurface(vector3 normal, float rotSpeed);               ///< About the model's middle.
    void checkRotateToSurfaceWithoutParent(vector3 normal, float rotSpeed);  ///< About the feet.

    void stopRotateToSurfaceRoutine() { cancelTurn(); }

    void stopRotateToSurfaceWithOutParentRoutine() { cancelTurn(); }

    void checkRotateCharacter(vector3 normal);  ///< Leans the model only; zero: upright again.

    void updateCurrentRotatingNormal(vector3 newNormal) { currentRotatingNormal = newNormal; }

    vector3 getCurrentRotatingNormal() const { return currentRotatingNormal; }

    vector3 getCurrentNormal() const { return currentNormal; }

    vector3 getRegularGravity() const { return regularGravity; }

    bool isUsingRegularGravity() const { return currentNormal == regularGravity; }

    bool isCharacterRotatingToSurface() const { return rotating; }

    ref<transform> getGravityCenter() const { return gravityCenter; }

    // Ground and life
    void onGroundOrOnAir(bool isOnGround);
    void checkOnGroundOrAirState();
    void death(bool state);

    // Riding
    void addParent(ref<sceneObject> newParent);
    void removeParent();
    void setNewParent(ref<transform> newParent);
    void setFatherDetectedAsParent();

    void setExternalGravityCenterAsParent() { setNewParent(externalGravityCenter); }

    void setNullParent() { setNewParent({}); }

    void setCorrectParent();

    // The power
    void inputSetGravityPowerState(bool enablePower);
    void inputChangeGravitySpeed(bool increaseSpeed);
    void setGravityPowerState(bool enablePower);
    void activateGravityPower();
    void deactivateGravityPower();
    void stopGravityPower();  ///< At once, upright, whatever was under way.
    void disableGravityPowerIfOnAir();
    void changeOnTrigger(vector3 direction, vector3 right);  ///< Flies that way until a surface is met.
    void changeMovementVelocity(bool increaseSpeed);

    void setGravityPowerEnabledState(bool state);  ///< Who loses it in the air or on a wall comes down.

    void setGravityPowerInputEnabledState(bool state) { gravityPowerInputEnabled = state; }

    void setPowerActivateState(bool state);

    void setHoverState(bool state) { hovering = state; }

    void setCameraShakeCanBeUsedState(bool state);
    void changeColor(bool state);
    void setGravityArrowState(bool state);
    void changeCameraView(bool firstPerson);

    bool isGravityPowerActive() const { return gravityPowerActive; }

    bool isPlayerSearchingGravitySurface() const { return powerActivated; }

    bool isSearchingSurface() const { return searchingSurface; }

    bool canRotatePlayer() const;
    void rotateMeshPlayer();

    // Surfaces
    void setCircumnavigateSurfaceState(bool state);

    void setCheckSurfaceInFrontState(bool state) { checkSurfaceInFront = state; }

    void setCheckSurfaceBelowLedgeState(bool state) { checkSurfaceBelowLedge = state; }

    bool walksOverEdgeTo(const sceneObject& beyondEdge) const;  ///< Instead of falling off the edge.

    bool isCurcumnavigating() const { return circumnavigableSurfaceFound; }

    ref<sceneObject> getCurrentSurfaceBelowPlayer() const { return currentSurfaceBelowPlayer; }

    // Floating
    void setZeroGravityModeOnState(bool state);
    void setZeroGravityModeOnStateWithOutRotation(bool state);

    bool isZeroGravityModeOn() const { return zeroGravityModeOn; }

    void setfreeFloatingModeOnState(bool state);

    void changeFreeFloatingModeOnState() { setfreeFloatingModeOnState(!freeFloatingModeOn); }

    void setfreeFloatingModeOnStateWithDelay(float delayAmount, bool state);

    void stopSetfreeFloatingModeOnStateWithDelayRoutine() { freeFloatingModeRoutine.stop(); }

    void setCanActivateFreeFloatingModeState(bool state) { canActivateFreeFloatingMode = state; }

    void rotateCharacterInZeroGravityMode(vector3 normal, float rotSpeed);
    void teleportPlayer(vector3 teleportPosition, float teleportSpeed, vector3 normal, float rotSpeed);  ///< A guided move.
    void stopTeleporting();

    bool isTeleportInProcess() const { return teleportInProcess; }

    void setPlayerControlState(bool state);
    void inputResetRotationOnZeroGravity();
    void inputAdjustToSurfaceOnZeroGravity();

    void setGravityArrow(ref<sceneObject> newArrow) { arrow = newArrow; }

    void setFirstPersonView(bool state) { firstPersonView = state; }

    void setUsedByAIState(bool state) { usedByAI = state; }

    void startOverride() { usedByAI = false; }

    void stopOverride() { usedByAI = true; }

    void overrideTurretControlState(bool state) { usedByAI = !state; }

    void setCurrentSetGravityManager(ref<setGravity> zone) { currentSetGravityManager = zone; }

    ref<setGravity> getCurrentSetGravityManager() const { return currentSetGravityManager; }

    void setCurrentZeroGravityRoom(ref<zeroGravityRoomSystem> room) { currentZeroGravityRoom = room; }

    ref<zeroGravityRoomSystem> getCurrentZeroGravityRoom() const { return currentZeroGravityRoom; }

    bool isPlayerInsiderGravityRoom() const { return bool(currentZeroGravityRoom); }

    void addObjectToCurrentZeroGravityRoomSystem(ref<sceneObject> newObject);

    void setMeshCharacter(ref<renderer> newRenderer) {
        if (newRenderer) playerRenderer = newRenderer;
    }

protected:
    void created() override;
    void start() override;
    void step() override;
    void frame() override;
    void collisionEntered(const collision&) override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    enum class flightState { none, lifting, hovering, flying, falling };  // falling fast, it looks for a floor but leaves the body alone

    // Turns (gravitySystem.cpp)
    void setCurrentNormal(vector3 normal);  // here and in the controller
    void alignToNormal(vector3 normal);     // and body and rig upright on it

    bool targetsRegularGravity() const { return currentRotatingNormal == regularGravity; }  // or has it already

    // unless he floats in it
    void forgetGravityZone() {
        if (!zeroGravityModeOn) currentSetGravityManager = {};
    }

    void alignCameraRig(float lerpFactor);

    const transform& cameraRig() const { return playerCameraTransform ? *playerCameraTransform : *playerTransform; }

    void preserveVelocityForTurn(float multiplier);
    void beginTurn(vector3 normal);
    void beginTurnAbout(vector3 position, rotation, vector3 normal);  // character and rig hang on the outer centre from now on
    void endTurn();
    void attach(ref<transform> child, ref<transform> parent);
    ref<transform> carrier() const;
    void resolveTurnOverlap();
    void cancelTurn();
    void alignAndEndTurn(vector3 normal);
    bool usesRunPower() const;
    const transform& headingSource(vector3 normal);
    routine turnAboutCenter(vector3 normal, float speed);
    routine turnAboutFeet(vector3 normal, float speed);
    routine leanModel(vector3 normal);

    // Power (gravityPower.cpp)
    bool isBodyBusy() const;
    bool canUsePower() const;
    void comeDown();
    routine comeDownWhenFree();
    void setFlight(flightState);
    void setFlightAndNotify(flightState);  // the same, and everybody hears whose the body is now
    void resetFlight();
    void resetCameraEffects();  // neither wide nor shaking
    void setFlightColliders(bool flying);
    void land(const rayHit&);
    void updateArrow();
    void setDirectionReticleShown(bool state);
    void updateLift();
    void resolveFlightOverlap();
    bool isStraddlingEdge() const;
    void updateFlight();
    void updateHighSpeedFall();
    void updateFallEffects(bool fast);
    routine recolor(bool usesPowerColor);

    // Surfaces (gravitySurfaces.cpp)
    void alignToFollowedSurface();
    bool findSurfaceInFront(rayHit&) const;
    void updateSurfaceAndCarrier();
    bool findSurfaceToFollow(rayHit& found, float& turnSpeed);

    // Floating (gravityWeightless.cpp)
    void changeZeroGravityMode(bool state);
    void notifyZeroGravityMode();
    void updateFloatingNormal();
    routine turnFloating(vector3 normal, float speed);
    routine moveAndTurnTo(vector3 position, float speed, vector3 normal, float rotSpeed);
    routine changeFreeFloatingLater(float delay, bool state);

    ref<transform> playerTransform, playerCameraTransform, externalGravityCenter;
    bool preservingVelocity = false;
    vector3 previousRigidbodyVelocity;
    bool turnsAboutExternalCenter = false, teleportInProcess = false;

    flightState flight = flightState::none;
    vector3 gravityDirection, rightAxis, turnDirection;
    float liftTimeLeft = 0;
    bool fliesAfterLift = false;
    bool searchAround = false, cursorActive = false, fallEffectsActive = false, arePowerButtonsShown = true;

    vector3 surfaceNormal{0, 1, 0};
    ref<sceneObject> currentSurfaceBelowPlayer, previousSurfaceBelowPlayer;
    timestamp lastTimeParentFound;
    routineSlot rotateCharacterState, rotateToSurfaceState, colorRoutine, freeFloatingModeRoutine, powerLossRoutine;
};

/// Up is the normal; the right axis stays as far as it can, so that nobody spins about the normal.
rotation alignedToNormal(vector3 normal, const transform&);
