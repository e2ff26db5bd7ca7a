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

/// A closet, a bin, a bush: who uses it can't be seen, and looks out of it. Who has been seen already can't hide there.
/// Its `electronicDevice` calls `checkIfDetected` about whoever comes near or is about to use it (`setCurrentPlayerEvent`), and
/// `enableOrDisableHideState` with each use.
class hideCharacterFixedPlaceSystem : public component {
public:
    bool hidingCharacter = false;
    bool cameraCanRotate = true;
    float rotationSpeed = 10;
    vector2 rangeAngleX{-90, 90}, rangeAngleY{-90, 90};        ///< Down and up; left and right.
    bool useSpringRotation = false;                            ///< It looks ahead again after a while …
    float springRotationDelay = 1;                             ///< … this long.
    float smoothCameraRotationSpeed = 5;
    bool cameraCanMove = true;
    float moveCameraSpeed = 10, smoothMoveCameraSpeed = 5;
    vector2 moveCameraLimitsX{-2, 2}, moveCameraLimitsY{-2, 2};
    bool useSpringMovement = false;
    float springMovementDelay = 1;
    bool checkIfDetectedWhileHidden = false;                   ///< Then it is no safe place: who is noticed comes out.
    bool setHiddenFov = false;
    float hiddenFov = 20;
    bool zoomEnabled = false;
    float zoomSpeed = 10, maxZoom = 10, minZoom = 90;          ///< Degrees a second; the narrowest and the widest view.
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
    bool characterIsDetected = false;                          ///< When somebody came near, or asked last.
    float currentFovValue = 0;
    vector2 currentLookAngle, currentMoveCameraPosition;

    void enableOrDisableHideState() { hidingCharacter ? leave() : hide(); }
    void checkIfDetected();
    void showUnableToHideMessage();
    void setCurrentPlayer(ref<sceneObject> player);
    void setCharacterState();
    void callHideSignals() { hideEventRoutine = raiseHideEvent(hidingCharacter); }
    void resetCameraInputValues();
    void changeResetCameraTransfrom();                         ///< Whether it looks ahead again.

    void inputResetCameraTransform() { if (acceptsInput()) changeResetCameraTransfrom(); }
    void inputSetIncreaseZoomStateByButton(bool state) { if (acceptsZoom()) increaseZoom = state; }
    void inputSetDecreaseZoomStateByButton(bool state) { if (acceptsZoom()) decreaseZoom = state; }
    void inputSetZoomValueByMouseWheel(bool state);

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void hide();
    void leave();
    void applyHideState();                                          // to all who go by it
    void updateVisibility();
    bool isNoticed() const;
    void updateLook();
    void moveView();
    void updateZoom();
    bool acceptsInput() const;
    bool acceptsZoom() const { return zoomEnabled && acceptsInput(); }
    routine raiseHideEvent(bool hidden);
    routineSlot hideEventRoutine;
    vector3 originalCameraLocalPosition;
    float originalCameraRotationX = 0, originalPivotRotationY = 0;
    bool increaseZoom = false, decreaseZoom = false, mouseWheelUsedPreviously = false;
    float mouseWheelTimeLeft = 0;
    timestamp lastTimeSpringRotation, lastTimeSpringMovement;

    ref<electronicDevice> adapter;
    ref<moveCameraToDevice> cameraMover;
    ref<playerController> controller;                          // the player's, and so on
    ref<playerCamera> view;
    ref<playerInputManager> input;
    ref<usingDevicesSystem> devices;
    ref<hideCharacterFixedPlaceSystemPlayerManagement> management;
};
