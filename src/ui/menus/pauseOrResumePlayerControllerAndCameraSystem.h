#pragma once
#include "core/borrowedPlayer.h"
#include "core/eventParameters.h"

class playerStatesManager;

/// Takes a player's character and camera out of play for a mission's screen, a cutscene or a device, and gives them back.
class pauseOrResumePlayerControllerAndCameraSystem : public component {
public:
    bool searchPlayerOnSceneIfNotAssigned = true;  ///< Without a player it takes the scene's main one.
    bool assignPlayerManually = false;
    ref<sceneObject> currentPlayer;
    bool unlockCursor = false;
    bool resumePlayerAfterDelay = false;
    float delayToResumePlayer = 0;        ///< Seconds.
    bool activatePlayerMeshModel = true;  ///< Who plays in first person sees the own body meanwhile.
    bool pauseEscapeMenu = false;         ///< The pause key does nothing meanwhile.
    bool cameraIsMoved = false;           ///< Something else moves the camera; `resetCameraPosition` brings it back …
    float resetCameraPositionSpeed = 0;   ///< … at so many metres a second; 0: at once.
    bool setCameraDirectionAtEnd = false;
    ref<transform> cameraDirection, pivotDirection;
    bool disableAllPlayerHUD = true, disableSecondaryPlayerHUD = false;
    bool disableTouchControls = true;
    bool useEventOnPause = false;
    event<> eventOnPause;
    eventParameters::eventToCallWithSceneObject eventToSendCamera;
    bool useEventOnResume = false;
    event<> eventOnResume;

    bool playerComponentsPaused = false;
    bool playerAssignedProperly = false;
    bool playerIsDriving = false, usingDevicePreviously = false, headScaleChanged = false;  ///< When it was paused.
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<sceneObject> playerCameraSceneObject;
    ref<transform> mainCamera;
    ref<headBob> headBobManager;
    ref<playerStatesManager> statesManager;
    ref<menuPause> pauseManager;
    ref<playerInputManager> playerInput;
    ref<headTrack> mainHeadTrack;

    void getCurrentPlayer(ref<sceneObject> player);
    void findPlayerOnScene();
    void pauseOrPlayPlayerComponents(bool state);  ///< True pauses.
    void resumePlayerAfterTimeDelay();

    void stopResumePlayerAfterTimeDelay() { resumeRoutine.stop(); }

    void resetCameraPosition();  ///< Flies the camera back, then the player goes on.
    void setCameraDirection();

protected:
    void start() override;
    void switchedOff() override;

private:
    void borrowPlayer();
    void setOnFootPartsPaused(bool state);
    routine resumeAfterDelay();
    routine flyCameraBack();

    routineSlot resumeRoutine, cameraRoutine;
    borrowedPlayer borrowed;
};
