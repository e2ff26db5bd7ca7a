#pragma once
#include "platform/scene/component.h"

class animator;
class playerCamera;
class playerController;
class playerInputManager;
class staminaSystem;
class timeBullet;

/// Aimed cuts: the look turns a line on a panel before the character, who holds the blade along it. Each cut swings from one
/// side to the other. What it cuts is up to who listens to `eventOnCutting`.
class cuttingModeSystem : public component {
public:
    bool cuttingModeActive = false;
    float cuttingPanelRotationSpeed = 5;  ///< Degrees for each unit of the look.
    float cuttingSpeed = 10;              ///< Metres a second.
    bool playerCanMoveOnCuttingModeActive = true;
    bool useCameraStateOnCuttingMode = false;
    std::string cameraStateNameOnCuttingMode;
    bool setBulletTime = false;
    float bulletTimeScale = 0, delayToSetBulletTime = 0;
    bool canToggleCameraRotation = false;
    bool pauseCameraRotationAtStartOnCutModeActive = true;
    int cuttingModeStateID = 50000;  ///< For the animator.
    std::string cuttingModeActionActiveName = "Action Active Upper Body", cuttingModeActionIDName = "Action ID";
    std::string horizontalAnimatorName = "Horizontal Action", verticalAnimatorName = "Vertical Action";
    bool useStaminaOnSliceEnabled = true;
    std::string sliceStaminaState = "Slice Object";
    float staminaToUseOnSlice = 10, customRefillStaminaDelayAfterSlice = 0, generalStaminaUseMultiplier = 1;
    event<> eventOnCuttingModeStart, eventOnCuttingModeEnd, eventOnCutting;

    ref<transform> cutParticlesParent;
    ref<sceneObject> cuttingPanelSceneObject;                              ///< Seen during the mode.
    ref<transform> cuttingPanelTransform, cuttingPanelTransformReference;  ///< The panel that rolls, and what rolls with it.
    /// The first swings below the panel; the second goes along, and its place gives the pose.
    ref<transform> cuttingPanelFirstReferenceTransform, cuttingPanelSecondReferenceTransform;
    ref<transform> cuttingDirectionTransform;
    ref<playerController> mainPlayerController;
    ref<playerCamera> mainPlayerCamera;
    ref<playerInputManager> mainPlayerInputManager;
    ref<timeBullet> timeBulletManager;
    ref<staminaSystem> mainStaminaSystem;
    ref<animator> mainAnimator;

    std::string previousCameraStateName;
    vector2 axisValues, rotationValues;
    float horizontalRotationValue = 0, verticalRotationValue = 0, horizontalOffset = 0.3f, verticalOffset = 0.18f;
    float cutDirection = 1;
    bool cutPanelRotationActive = true;  ///< Otherwise the look turns the view.
    bool sliceInputPausedForStamina = false, cuttingInProcess = false;

    void setCuttingModeActiveState(bool state);
    void inputActivateCut();
    void inputToggleCameraRotation();

    void setSliceInputPausedForStaminaState(bool state) { sliceInputPausedForStamina = state; }

    void setGeneralStaminaUseMultiplierValue(float newValue) { generalStaminaUseMultiplier = newValue; }

    void setUseStaminaOnSliceEnabledState(bool state) { useStaminaOnSliceEnabled = state; }

    void stopActivateCutRoutine() { cutRoutine.stop(); }

    void stopCheckSetBulletTimeRoutine() { bulletTimeRoutine.stop(); }

protected:
    void start() override;
    void frame() override;

    void switchedOff() override { setCuttingModeActiveState(false); }

private:
    void enterMode();
    void leaveMode();
    void preparePanel();
    void turnPanel();
    void poseCharacter();
    routine activateCutRoutine();
    routine startBulletTimeWithDelay();
    routineSlot cutRoutine, bulletTimeRoutine;
};
