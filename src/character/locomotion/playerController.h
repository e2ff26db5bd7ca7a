#pragma once
#include "platform/scene/component.h"

class playerCamera;

/// Moves a character over the ground and through the air.
class playerController : public component {
public:
    int playerID = 0;                          ///< Also the number of its gamepad; 0 takes the keyboard only.
    ref<playerCamera> playerCameraManager;
    ref<sceneObject> playerCameraSceneObject;  ///< The camera rig's top object.
    ref<sceneObject> currentVehicle;
    bool isDead = false;
    bool usedByAI = false;
    bool driving = false, drivingRemotely = false, overridingElement = false;
    bool usingDevice = false, usingSubMenu = false, playerMenuActive = false;
    bool gravityPowerActive = false;
    bool overrideAnimationSpeedActive = false;
    float animSpeedMultiplier = 1;

    int getPlayerID() const { return playerID; }
    void setPlayerID(int newID) { playerID = newID; }
    ref<playerCamera> getPlayerCameraManager() const { return playerCameraManager; }
    ref<sceneObject> getPlayerCameraSceneObject() const { return playerCameraSceneObject; }
    ref<sceneObject> getCurrentVehicle() const { return currentVehicle; }
    bool isPlayerDead() const { return isDead; }
    bool isCharacterUsedByAI() const { return usedByAI; }
    bool isPlayerDriving() const { return driving; }
    bool isDrivingRemotely() const { return drivingRemotely; }
    bool isOverridingElement() const { return overridingElement; }
    bool isUsingDevice() const { return usingDevice; }
    bool isUsingSubMenu() const { return usingSubMenu; }
    bool isPlayerMenuActive() const { return playerMenuActive; }
    bool isGravityPowerActive() const { return gravityPowerActive; }
    void setOverrideAnimationSpeedActiveState(bool state) { overrideAnimationSpeedActive = state; }
    void setReducedVelocity(float newValue) { animSpeedMultiplier = newValue; }

    void setNormalVelocity();
    bool checkWeaponsState();
    void resetAnimatorState();
    void setMainColliderState(bool state);
    void enableOrDisablePlayerControllerScript(bool state);
};
