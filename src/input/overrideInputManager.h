#pragma once
#include "input/steeredInput.h"

class overrideCameraController;
class overrideElementControlSystem;
class playerController;

/// What the hands of a player do to a thing that is steered from afar. It asks that player's input for its own actions.
class overrideInputManager : public steeredInput {
public:
    bool inputEnabled = false;        ///< Somebody steers it.
    bool isPlayerController = false;  ///< It is a character with an input of its own.
    event<> startOverrideFunction, stopOverrideFunction;
    bool usePreOverrideFunctions = false;
    event<> preStartOverrideFunction, preStopOverrideFunction;  ///< While the camera is on its way.
    bool activateActionScreen = true;
    std::string actionScreenName;
    bool destroyObjectOnStopOverride = false;
    event<> eventToDestroy;
    ref<overrideCameraController> overrideCameraControllerManager;
    ref<sceneObject> currentPlayer;
    ref<playerController> playerControllerManager;
    ref<overrideElementControlSystem> currentOverrideElementControlSystem;

    void overrideControlState(bool state, ref<sceneObject> newPlayer);
    void setPreOverrideControlState(bool state);
    void stopOverride();
    void removeNewTemporalObjectFromOverrideControlSystem(ref<sceneObject> newObject);
    vector2 getCustomMovementAxis() const;  ///< Zero while nobody steers it, like the next three.
    vector2 getCustomRawMovementAxis() const;
    vector2 getCustomMouseAxis() const;
    vector2 getCustomMouseMotion() const;  ///< The part of it that is a displacement.

    void setCustomInputEnabledState(bool state) { inputEnabled = state; }

    ref<overrideCameraController> getOverrideCameraControllerManager() const { return overrideCameraControllerManager; }

    void setPlayerInputActionState(bool playerInputActionState, const std::string& multiAxesInputName, const std::string& axesInputName);
    void setPlayerInputMultiAxesState(bool playerInputMultiAxesState, const std::string& multiAxesInputName);

    void enablePlayerInputMultiAxes(const std::string& multiAxesInputName) { setPlayerInputMultiAxesState(true, multiAxesInputName); }

    void disablePlayerInputMultiAxes(const std::string& multiAxesInputName) { setPlayerInputMultiAxesState(false, multiAxesInputName); }

protected:
    bool isPlayerInControl() const override { return inputEnabled && playerInput; }

    bool acceptsInput() const override;
    void switchedOff() override;

private:
    void setInputRedirected(bool state);
};
