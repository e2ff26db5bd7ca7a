#pragma once
#include "core/borrowedPlayer.h"
#include "platform/time/routine.h"

class camera;

/// Puts the player's camera before a thing in use, a terminal, a keypad, and back again. Meanwhile the player stands still,
/// with free hands and a cursor. The camera always comes home: the use ends, the thing is destroyed, the player dies.
class moveCameraToDevice : public component {
public:
    bool cameraMovementActive = true;
    ref<sceneObject> cameraPosition;  ///< From where one looks at it.
    bool smoothCameraMovement = true, useFixedLerpMovement = true;
    float fixedLerpMovementSpeed = 2;                                                 ///< Moves per second …
    float cameraMovementSpeedThirdPerson = 1, cameraMovementSpeedFirstPerson = 0.2f;  ///< … or metres.
    bool secondMoveCameraToDevice = false;                                            ///< Another one has the player already.
    bool unlockCursor = true;
    bool setNewMouseCursorControllerSpeed = false;
    float newMouseCursroControllerSpeed = 0;
    bool disablePlayerMeshSceneObject = true, enablePlayerMeshSceneObjectIfFirstPersonActive = false;
    bool disableWeaponsCamera = false;
    bool keepWeaponsIfCarrying = false, drawWeaponsIfPreviouslyCarrying = false, keepOnlyIfPlayerIsOnFirstPerson = false,
         disableWeaponsDirectlyOnStart = false;
    bool carryWeaponOnLowerPositionActive = false;
    bool setPlayerCameraRotationOnExit = false;
    ref<transform> playerPivotTransformThirdPerson, playerCameraTransformThirdPerson, playerPivotTransformFirstPerson,
            playerCameraTransformFirstPerson;
    bool alignPlayerWithCameraPositionOnStartUseDevice = false, alignPlayerWithCameraPositionOnStopUseDevice = false;
    bool alignPlayerWithCameraRotationOnStartUseDevice = false, alignPlayerWithCameraRotationOnStopUseDevice = false;
    ref<transform> customAlignPlayerTransform;
    bool resetPlayerCameraDirection = false;
    bool disableSecondaryPlayerHUD = true, disableAllPlayerHUD = false, disableTouchControls = false;

    bool deviceEnabled = false, movingCamera = false;
    ref<sceneObject> currentPlayer;

    void setCurrentPlayer(ref<sceneObject> player);  ///< Whose use comes next.
    void moveCamera(bool state);

    void hasSecondMoveCameraToDevice() { secondMoveCameraToDevice = true; }

    void stopMovement();

    bool isCameraMoving() const { return movingCamera; }

    void enableFreeInteractionState();
    void disableFreeInteractionState();
    void setCurrentPlayerUseDeviceButtonEnabledState(bool state);

protected:
    void switchedOff() override;  // all is back at once

private:
    void startUse();
    void endUse(bool atOnce);
    void borrowCamera();
    void returnCamera(bool atOnce);
    void alignPlayer(bool alignPosition, bool alignRotation);
    void setExitCameraRotation();
    void resetCameraDirection();

    ref<transform> deviceViewpoint() const { return cameraPosition ? ref<transform>(&cameraPosition->transform) : nullptr; }

    routine animateTo(ref<transform> objectTransform, ref<transform> parent, vector3 localPosition);
    routine animateBack(ref<transform> objectTransform, ref<transform> parent, vector3 localPosition, ref<playerController> controller);
    routine flagCameraMoving(routine movement);
    routineSlot cameraState, headTrackTargetRoutine;
    borrowedPlayer borrowed;
    ref<camera> mainCamera;  // while it is lent
    ref<transform> headTrackTargeTransform;
};
