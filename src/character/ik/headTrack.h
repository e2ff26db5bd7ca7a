#pragma once
#include "blocks/timestamp.h"
#include "character/ik/IKPassComponent.h"

class animator;
class headTrackTarget;
class IKSystem;
class playerCamera;
class playerController;

/// Turns a character's head, and a little of its body, toward the nearest thing worth a look, else where its camera looks.
class headTrack : public IKPassComponent {
public:
    bool headTrackEnabled = true;
    ref<::animator> animator;
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<IKSystem> IKManager;
    bool useHeadRangeRotation = true;                    ///< What lies outside the ranges is not looked at.
    vector2 rangeAngleX{-90, 90}, rangeAngleY{-90, 90};  ///< Up and down, and to the sides: least and most.
    ref<transform> head;
    float headWeight = 1, bodyWeight = 0.4f;
    float rotationSpeed = 3, weightChangeSpeed = 2;
    bool useTimeToChangeTarget = false;
    float timeToChangeTarget = 0;
    layerMask obstacleLayer{1};
    bool showGizmo = false;
    float gizmoRadius = 0.2f, arcGizmoRadius = 0;

    // Where the camera looks
    bool lookInCameraDirection = false;
    ref<transform> cameraTargetToLook;
    vector2 cameraRangeAngleX{-90, 90}, cameraRangeAngleY{-90, 90};
    float cameraHeadWeight = 1, cameraBodyWeight = 0.4f, cameraBodyWeightTarget = 0.4f, cameraBodyWeightSpeed = 2;
    float maxDistanceToHeadToLookAtCameraTarget = 1;  ///< Only while the camera's pivot is as near as this.
    bool lookInOppositeDirectionOutOfRange = false;   ///< A camera in front is answered by a look to the other side.
    ref<transform> oppositeCameraTargetToLook, oppositeCameraTargetToLookParent;
    float oppositeCameraParentRotationSpeed = 5;
    bool lookBehindIfMoving = false;  ///< Over the shoulder, when walking toward the camera.
    float lookBehindRotationSpeed = 5;
    bool useDeadZone = false;
    float deadZoneLookBehind = 10;

    bool useHeadTrackTarget = false;  ///< Lends a look target to devices.
    ref<transform> headTrackTargeTransform, headTrackTargetParent;
    vector3 originalHeadTrackTargetTransformPosition;
    std::vector<ref<headTrackTarget>> lookTargetList;
    bool useTargetsToIgnoreList = false;
    std::vector<ref<sceneObject>> targetsToIgnoreList;
    bool useSmoothHeadTrackDisable = false;  ///< A pause lets the head come back slowly.
    bool headTrackActiveWhileAiming = false;
    bool externalHeadTrackPauseActive = false;
    float currentHeadWeight = 0, currentbodyWeight = 0;

    void updateIKPassState() override;
    bool playerCanLook();
    void updateHeadTrack();
    vector3 getLookPosition();
    bool isTargetOnHeadRange(vector3 direction) const;
    void getClosestTarget();
    void lerpWeights(float headWeightTarget, float bodyWeightTarget);
    void checkHeadTrackTarget(ref<headTrackTarget> target);

    void removeHeadTrackTarget(ref<headTrackTarget> target) { std::erase(lookTargetList, target); }

    void setHeadTrackEnabledState(bool state) { headTrackEnabled = state; }

    void setHeadTrackEnabledStateFromEditor(bool state) { headTrackEnabled = state; }

    bool isHeadTrackEnabled() const { return headTrackEnabled; }

    void setExternalHeadTrackPauseActiveState(bool state) { externalHeadTrackPauseActive = state; }

    void setSmoothHeadTrackDisableState(bool state) { useSmoothHeadTrackDisable = state; }

    void setHeadTrackSmoothPauseState(bool state) { externalHeadTrackPauseActive = useSmoothHeadTrackDisable = state; }

    void setHeadTrackActiveWhileAimingState(bool state) { headTrackActiveWhileAiming = state; }

    void setHeadWeight(float newValue) { headWeight = newValue; }

    void setBodyWeight(float newValue) { bodyWeight = newValue; }

    void setCameraBodyWeightValue(float newValue) { cameraBodyWeightTarget = newValue; }

    void setOriginalCameraBodyWeightValue() { cameraBodyWeightTarget = originalCameraBodyWeight; }

    ref<transform> getHeadTrackTargetTransform() const { return headTrackTargeTransform; }

    ref<transform> getHeadTrackTargetParent() const { return headTrackTargetParent; }

    vector3 getOriginalHeadTrackTargetPosition() const { return originalHeadTrackTargetTransformPosition; }

    void setHeadTransform(ref<transform> newHead) { head = newHead; }

    void searchHead();

private:
    void start() override;
    void updateOppositePoint();
    bool findTargetPoint();
    bool findCameraPoint();

    struct {
        vector2 pitchRange, yawRange;
        float headWeight = 0, bodyWeight = 0;
    } currentLookSettings;  // ranges and weights for the point found

    vector3 transformForward, transformUp, transformPosition, headPosition, positionToLook;
    vector3 currentDirectionToLook, IKDirection;  // both smoothed; the head rests if either is zero
    bool headTrackPaused = false, currentTargetVisible = false, lookingInCameraDirection = false, targetOnHeadRange = false;
    ref<headTrackTarget> currentLookTarget;
    float headHeight = 0, originalCameraBodyWeight = 0.4f;
    timestamp lastTimeTargetChanged;
    ref<transform> cameraPivotTransform;
};
