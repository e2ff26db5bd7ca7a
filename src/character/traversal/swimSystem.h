#pragma once
#include "blocks/timestamp.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "core/eventParameters.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/transform.h"

class headTrack;
class playerController;
class playerInputManager;
class rigidBody;

/// Swims: on the surface, where the eyes lead under it, or with both feet on the bottom. Whatever else moves the body,
/// a ledge, an action, wings, the water takes it back afterwards, as long as it is around.
class swimSystem : public externalControllerBehavior {
public:
    bool swimSystemEnabled = true;
    layerMask layerForGroundDetection{1};
    float groundDetectionRaycastDistance = 1;            ///< Ground this near under who comes in: he wades.
    float groundDetectionRaycastDistanceOnWater = 0.1f;  ///< Ground this near under a swimmer: he stands up.
    float maxDistanceToWalkOnWater = 1;                  ///< From the surface to the feet.

    // What the animator hears
    int swimID = 0, regularID = 1;                                                     ///< "Air ID" in the water and out of it.
    int swimStateID = 0, diveStateID = 1, movingUpStateID = 1, movingDownStateID = 1;  ///< "Idle ID".

    // How it swims. Friction limits its speed to force / friction.
    bool useForceMode = false;
    forceMode swimForceMode = forceMode::force;
    bool moveUpAndDownEnabled = true, turboEnabled = true;
    float waterFriction = 0, maxSwimVelocity = 0, swimTurboSpeed = 1;  ///< The second limits the force.
    float swimForce = 0, swimMoveUpSpeed = 0, swimMoveDownSpeed = 0, swimSpeedOnAimMultiplier = 1;
    float swimVerticalSpeedMultiplier = 1, swimHorizontalSpeedMultiplier = 1, diveVerticalSpeedMultiplier = 1,
          diveHorizontalSpeedMultiplier = 1;  ///< Below 1 they slow it down; above 1 it gets no faster.

    // Where the surface keeps it
    float autoAdjustDistanceToSwimSurfaceSpeed = 2;
    float autoAdjustDistanceToSwimSurface = 1.6f;  ///< The feet come to rest so deep, or up to 0.2 deeper.
    float minDistanceForSwimSurface = 0.2f;        ///< Who has risen to this depth has surfaced.

    // How it begins
    bool setInitialStateOnSurfaceOnEnterWater = true;
    bool useMaxSpeedToMoveToSurfaceOnSwimEnabled = false;  ///< Who falls in comes up again by himself …
    float maxSpeedToMoveToSurfaceOnSwimEnabled = 20;       ///< … unless he is faster.
    float minSpeedToSetSwimOnSurfaceState = 5;             ///< Who falls in slower doesn't go under.
    bool cancelReturnToSurfaceIfInputPressed = false;

    // Out of it
    bool canJumpWhenSwimmingOnSurface = false;
    float jumpForceOnSurface = 0;
    bool onlyClimbOnCloseSurfaces = false;
    float maxAngleDifferenceOnSurfaceToClimb = 90, maxClimbSurfaceHeight = 4;
    bool allowJumpOnSwimIfNoCloseSurfaceToClimbFound = false;
    ref<transform> climbSurfaceActionSystemTransform;  ///< The action that climbs, brought to the edge.
    eventParameters::eventToCallWithSceneObject eventToActivateClimbSurfaceActionSystem;

    bool showDebugPrint = false;
    event<> eventBeforeActivatingSwimSystem, eventBeforeDeactivatingSwimSystem;
    event<> eventOnStateEnabled, eventOnStateDisabled;
    bool useEventsOnDiveStateChange = false;
    event<> eventOnStartDive, eventOnEndDive;
    bool useEventOnCameraUnderwaterEffect = false;
    event<> eventOnCameraUnderWaterStart, eventOnCameraUnderWaterEnd;

    ref<playerController> mainPlayerController;
    ref<transform> playerTransform;
    ref<transform> mainCameraTransform, playerCameraTransform;  ///< The camera itself; its rig.
    ref<rigidBody> mainRigidbody;
    ref<playerInputManager> playerInput;
    ref<headTrack> mainHeadTrack;

    // State
    bool swimSystemActive = false;  ///< In the water.
    bool walkingOnWater = false, currentlyOnSurface = false, currentlyDiving = false;
    bool overridingMovementToSurfaceActive = false;  ///< It comes up by itself.
    bool movingUp = false, movingDown = false, turboActive = false;
    bool playerIsMoving = false, cameraBelowWater = false;
    float currentDistanceToSurface = 0;
    ref<transform> currentSwimZoneTransform;  ///< The surface.

    /// For waters, several of which may touch: it is out when it has left the last one.
    void enterWater(ref<transform> surface);
    void leaveWater(ref<transform> surface);

    void setSwimZoneTransform(ref<transform> newTransform) { currentSwimZoneTransform = newTransform; }

    void setSwimSystemActivestate(bool state);
    void setDivingState(bool state);
    void enableOrDisableTurbo(bool state);

    void inputMoveUp(bool state);
    void inputMoveDown(bool state);
    void inputChangeTurboState(bool state);

    void updateControllerBehavior() override;

    bool isBehaviorActive() override { return swimSystemActive && !walkingOnWater; }

    void disableExternalControllerState() override { setSwimSystemActivestate(false); }

protected:
    void start() override {
        if (climbSurfaceActionSystemTransform) climbSurfaceActionSystemTransform->setFollowsParent(false);
    }

    void step() override;

    void switchedOff() override { disableExternalControllerState(), setCameraBelowWater(false); }

private:
    enum class phase { outside, wading, rising, surface, diving };
    void setPhase(phase);
    void logDebug(const std::string& text) const;

    // In and out
    bool isBodyFree() const;  // no ledge, action, ladder or vehicle has it
    bool isGroundBelow(float length) const;
    float sizeInWater() const;
    float distanceToSurface() const;
    phase chooseSwimPhase(bool walkedIn);
    void enableOrDisableSwimState(phase next);
    void updateWading();
    void checkIfGroundDetectedOnSwimActiveState();
    void updateCameraBelowWater();
    void setCameraBelowWater(bool below);
    void notifyDiveChange();
    std::vector<ref<transform>> waterSurfaces;  // of all waters around, the last one counts
    ref<transform> cameraWaterSurface;
    timestamp lastTimeSwimActive, lastTimeWalkingOnWaterActive;
    bool wasDiving = false;

    // Each step
    void updateSwimActiveState();
    vector2 updateMovementInput();
    bool isUpPressed = false, isDownPressed = false;
    void setInputOverride(vector2 stick);  // zero: the player has it again
    void updateDepthPhase();
    vector3 swimDirection(vector2 movement) const;
    vector3 updateBuoyancy();
    void updateCurrentStateIDValue();
    int currentDiveStateID() const;
    bool isInputOverridden = false, brakesAfterEntry = false;

    // Keys
    bool acceptsInput() const;
    void stopVerticalAndTurbo();
    void enableOrDisableVerticalMovementUp(bool state);
    void enableOrDisableVerticalMovementDown(bool state);
    void changeVerticalMovement(bool& movingFlag, bool state);
    bool tryClimbOut();
    bool lookingInCameraDirection = false;
};
