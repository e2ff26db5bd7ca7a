#pragma once
#include "platform/scene/component.h"

class menuPause;
class playerCamera;
class playerController;
class playerInputManager;

/// The player's camera leaves him and flies as he likes, to take photographs. Meanwhile his keys do nothing else, and he
/// sees nothing of the interface.
class photoModeSystem : public component {
public:
    bool photoModeActive = false;
    float rotationSpeed = 0;  ///< Degrees for each unit of look input.
    float smoothCameraRotationSpeedVertical = 0, smoothCameraRotationSpeedHorizontal = 0;
    vector2 clampTiltX;  ///< How far up, how far down.
    float movementSpeed = 0;
    float sidesRotationSpeed = 1;  ///< Of the roll, degrees for each 0.02 seconds.
    bool clampCameraDistance = false;
    float maxCameraRadius = 0;
    bool setCustomTimeScale = false;
    float customTimeScale = 0;
    bool freezeAllCharactersOnScene = false;
    event<> eventOnPhotoModeActive, eventOnPhotoModeDeactive, eventOnTakePhoto, eventOnNextFilter;
    ref<transform> mainTransform, pivotTransform;  ///< What the camera hangs on: it turns and rolls; below it looks up and down.
    ref<transform> mainCameraTransform;            ///< The camera itself.
    ref<playerInputManager> playerInput;
    ref<playerCamera> mainPlayerCamera;
    ref<playerController> playerControllerManager;
    ref<menuPause> pauseManager;
    std::string photoKeysName = "Photo";           ///< The keys that go on working.
    ref<sceneObject> helpForKeys, helpForFingers;  ///< Say what to press, whichever the player needs.
    bool cameraRotationActive = true;

    void setPhotoModeActiveState(bool state);

    void enableOrDisablePhotoMode() { setPhotoModeActiveState(!photoModeActive); }

    void inputEnableOrDisablePhotoMode() { enableOrDisablePhotoMode(); }

    void takePhoto() { eventOnTakePhoto(); }

    void inputTakePhoto() {
        if (photoModeActive) takePhoto();
    }

    void inputNextFilter() {
        if (photoModeActive) eventOnNextFilter();
    }

    void inputToogleCameraRotation() {
        if (photoModeActive) cameraRotationActive = !cameraRotationActive;
    }

    void inputMoveCameraUp() { movingCameraUp = true; }

    void inputMoveCameraDown() { movingCameraDown = true; }

    void inputRotategCameraToRight() { rotatingCameraToRight = true; }

    void inputRotateCameraToLeft() { rotatingCameraToLeft = true; }

    void resetCameraPosition();
    void setCameraDirection();

protected:
    void frame() override;
    void switchedOff() override;

private:
    void enter();
    void releaseHolds();
    void fly(float deltaTime);
    void setOtherInputBlocked(bool state);
    void forceBodyVisible(bool state);
    void setHelpShown(bool state);
    routine resetCameraRoutine();
    bool resetingCamera = false, isBodyForcedVisible = false;
    // until the next frame
    bool movingCameraUp = false, movingCameraDown = false, rotatingCameraToRight = false, rotatingCameraToLeft = false;
    vector2 currentLookAngle;  // x: the yaw that is still to be turned; y: the pitch
    vector2 stickLook;
    vector3 lastCameraPosition;
    std::vector<std::string> blockedInputGroups;
    routineSlot resetCameraPositionRoutine;
};
