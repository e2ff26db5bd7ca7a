#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class electronicDevice;
class hideCharacterFixedPlaceSystemPlayerManagement;
class moveCameraToDevice;
class playerCamera;
class playerController;
class playerInputManager;
class usingDevicesSystem;

/// A hiding place, such as a closet: the player inside is invisible to AI and can look out. Once detected he can't use it.
/// Its `electronicDevice` calls `checkIfDetected` about whoever comes near or is about to use it (`setCurrentPlayerEvent`), and
/// `enableOrDisableHideState` with each use.
class hideCharacterFixedPlaceSystem : public component {
public:
    bool hidingCharacter = false;
    bool cameraCanRotate = true;
    float rotationSpeed = 10;
    vector2 rangeAngleX{-90, 90}, rangeAngleY{-90, 90};  ///< Up and down; left and right.
    bool useSpringRotation = false;                      ///< The view returns to its centre …
    float springRotationDelay = 1;                       ///< … after this time.
    float smoothCameraRotationSpeed = 5;
    bool cameraCanMove = true;
    float moveCameraSpeed = 10, smoothMoveCameraSpeed = 5;
    vector2 moveCameraLimitsX{-2, 2}, moveCameraLimitsY{-2, 2};
    bool useSpringMovement = false;
    float springMovementDelay = 1;
    bool checkIfDetectedWhileHidden = false;  ///< Being detected ends hiding.
    bool setHiddenFov = false;
    float hiddenFov = 20;
    bool zoomEnabled = false;
    float zoomSpeed = 10, maxZoom = 10, minZoom = 90;  ///< Degrees a second; the narrowest and the widest view.
    ref<transform> cameraTransform, pivotTransform, cameraPositionTransform;
    event<> hidenEvent, visbleEvent;
    float hideEventDelay = 0, visibleEventDelay = 0;
    bool canResetCameraRotation = true, canResetCameraPosition = true;
    bool useCharacterStateIcon = true;
    std::string visibleCharacterStateName = "Visible", notVisibleCharacterStateName = "Not Visible";
    bool activateActionScreen = true;
    std::string actionScreenName = "Use Hide System";
    bool useMessageWhenUnableToHide = false;
    std::string unableToHideMessage;
    float showMessageTime = 0;

    ref<sceneObject> currentPlayer;
    bool characterIsDetected = false;  ///< At the last check.
    float currentFovValue = 0;
    vector2 currentLookAngle, currentMoveCameraPosition;

    void enableOrDisableHideState() { hidingCharacter ? leave() : hide(); }

    void checkIfDetected();
    void showUnableToHideMessage();
    void setCurrentPlayer(ref<sceneObject> player);
    void setCharacterState();

    void callHideSignals() { visibilityEventRoutine = callVisibilityEvent(hidingCharacter); }

    void resetCameraInputValues();
    void changeResetCameraTransfrom();  ///< Toggles whether the view recentres.

    void inputResetCameraTransform() {
        if (acceptsInput()) changeResetCameraTransfrom();
    }

    void inputSetIncreaseZoomStateByButton(bool state) {
        if (acceptsZoom()) increaseZoom = state;
    }

    void inputSetDecreaseZoomStateByButton(bool state) {
        if (acceptsZoom()) decreaseZoom = state;
    }

    void inputSetZoomValueByMouseWheel(bool state);

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void hide();
    void leave();
    void applyHideState();  // updates all that depends on it
    void updateVisibilityToAI();
    bool isPlayerDetected() const;
    void updateLook();
    void moveView();
    void updateZoom();
    bool acceptsInput() const;

    bool acceptsZoom() const { return zoomEnabled && acceptsInput(); }

    routine callVisibilityEvent(bool hidden);
    routineSlot visibilityEventRoutine;
    vector3 originalCameraLocalPosition;
    float originalCameraRotationX = 0, originalPivotRotationY = 0;
    bool increaseZoom = false, decreaseZoom = false, mouseWheelUsedPreviously = false;
    float wheelZoomTimeLeft = 0;
    timestamp lastTimeSpringRotation, lastTimeSpringMovement;

    ref<electronicDevice> deviceAdapter;
    ref<moveCameraToDevice> cameraMover;
    ref<playerController> controller;  // these are the player's
    ref<playerCamera> cameraController;
    ref<playerInputManager> input;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<hideCharacterFixedPlaceSystemPlayerManagement> playerHidingManager;
};
