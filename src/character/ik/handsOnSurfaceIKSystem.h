#pragma once
#include "blocks/timestamp.h"
#include "character/ik/IKPassComponent.h"
#include "platform/animation/bodyBone.h"

class animator;
class closeCombatSystem;
class IKSystem;
class playerController;

/// Lets hands touch what is near while a character stands or walks: a wall beside it, a corner ahead. Each hand feels for it
/// with a fan of rays; when it finds nothing, or is needed elsewhere, it goes back to its place of rest.
class handsOnSurfaceIKSystem : public IKPassComponent {
public:
    struct multipleRayInfo {
        ref<transform> raycastTransform;  ///< Begins there, along its forward.
        bool surfaceFound = false;
        vector3 hitPoint, hitNormal;
        float rayCastDistance = 0;
        bool raycastEnabled = true;
    };

    struct handsToSurfaceInfo {
        std::string Name;
        ref<transform> raycastTransform;  ///< At the shoulder.
        bool useMultipleRaycast = false;
        std::vector<shared<multipleRayInfo>> raycastTransformList;
        ikHint IKHint = ikHint::leftElbow;
        vector3 elbowPosition, currentElbowPosition;  ///< Where it shall be and where it is; so with position and rotation.
        bool isRightHand = false;
        ikGoal IKGoal = ikGoal::leftHand;
        float handSurfaceOffset = 0;  ///< Beyond the surface; below 0 before it.
        float rayCastDistance = 0;
        float currentHandWeight = 0;
        float movementSpeed = 0, rotationSpeed = 0;
        float walkingMovementSpeed = 0;  ///< With the hand on a surface.
        bool surfaceFound = false;
        bool useMinDistance = false;
        float minDistance = 0, currentDistance = 0;  ///< What is nearer to the shoulder is not touched.
        vector3 multipleRaycastDirection;            ///< This and the next three: sums over the rays that hit.
        int numberOfSurfacesFound = 0;
        vector3 multipleRaycastHitNormal, multipleRaycastHitPoint;
        float handWeight = 0;
        vector3 handPosition;
        rotation handRotation;
        vector3 currentHandPosition;
        rotation currentHandRotation;
        ref<transform> noSurfaceHandPosition, noSurfaceElbowPosition;
    };

    bool adjustHandsToSurfacesEnabled = true;
    layerMask layerToAdjustHandsToSurfaces{1};
    float movementSpeedLerpSpeed = 2;
    float waitTimeAfterGroundToCheckSurface = 1.5f, waitTimeAfterCrouchToCheckSurface = 1.5f;
    float weightLerpSpeed = 6;
    float maxHandsDistance = 3;  ///< From the middle of the body, along each axis.
    float minMovingInputToUseWalkSpeed = 0.5f, minIKWeightToUseWalkSpeed = 0.4f;
    std::vector<shared<handsToSurfaceInfo>> handsToSurfaceInfoList;
    bool adjustHandsPaused = false;
    bool smoothBusyDisableActive = false;  ///< Busy hands let go slowly, this time.
    bool showGizmo = false;
    color gizmoColor;
    float gizmoRadius = 0;
    ref<::animator> animator;
    ref<IKSystem> IKManager;
    ref<playerController> playerControllerManager;
    ref<closeCombatSystem> closeCombatManager;
    ref<transform> playerTransform;

    void updateIKPassState() override;
    bool playerIsBusy() const;
    bool currentWeightInBothHandsEqualTo(float weightValue) const;

    void setWeightLerpSpeedValue(float newValue) { weightLerpSpeed = newValue; }

    void setOriginalWeightLerpSpeed() { weightLerpSpeed = originalWeightLerpSpeed; }

    void setAdjustHandsPausedState(bool state) { adjustHandsPaused = state; }

    void setSmoothBusyDisableActiveState(bool state) { smoothBusyDisableActive = state; }

    void setAdjustHandsToSurfacesEnabledState(bool state);

private:
    void start() override;
    void step() override;

    void switchedOff() override { releaseHands(); }

    void noteLandingAndStandingUp();
    bool canTouch() const;
    void castRays(handsToSurfaceInfo&) const;
    void trySurfaceTarget(handsToSurfaceInfo&) const;
    void setRestTarget(handsToSurfaceInfo&) const;
    void moveHand(handsToSurfaceInfo&);
    void releaseHands();

    float originalWeightLerpSpeed = 0;
    float currentMovementSpeed = 0;  // of both hands
    bool groundChecked = false, crouchingChecked = false;
    timestamp lastTimeOnGround, lastTimeCrouch;
    vector3 currentTransformUp{0, 1, 0}, currentTransformForward{0, 0, 1}, positionAtPhysicsStep;
};
