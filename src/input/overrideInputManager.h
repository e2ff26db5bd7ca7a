#pragma once
#include "input/inputManager.h"

class overrideCameraController;
class overrideElementControlSystem;
class playerController;
class playerInputManager;

/// What the hands of a player do to a thing that is steered from afar. It asks that player's input for its own actions.
class overrideInputManager : public component {
public:
    struct Axes {
        std::string Name;                      ///< The action of the table.
        std::string actionName = "New Action"; ///< What tools call it.
        bool actionEnabled = true, canBeUsedOnPausedGame = false;
        inputManager::buttonType buttonPressType = inputManager::buttonType::getKey;
        event<> buttonEvent;
        int axesStringIndex = -1;              ///< Of the action in its group of the table; -1: found by name at the start.
        std::vector<std::string> axesStringList;
        int multiAxesStringIndex = 0;
    };
    struct multiAxes {
        std::string axesName;
        std::vector<std::shared_ptr<Axes>> axes;
        bool currentlyActive = true;
        int multiAxesStringIndex = -1;         ///< Of the group in the table; -1: found by name at the start.
        std::vector<std::string> multiAxesStringList;
    };

    std::vector<std::shared_ptr<multiAxes>> multiAxesList;
    bool inputEnabled = false;                 ///< Somebody steers it.
    bool isPlayerController = false;           ///< It is a character with an input of its own.
    ref<playerInputManager> playerInput;
    event<> startOverrideFunction, stopOverrideFunction;
    bool usePreOverrideFunctions = false;
    event<> preStartOverrideFunction, preStopOverrideFunction;     ///< While the camera is on its way.
    bool activateActionScreen = true;
    std::string actionScreenName;
    bool destroyObjectOnStopOverride = false;
    event<> eventToDestroy;
    bool showDebugActions = false;
    ref<overrideCameraController> overrideCameraControllerManager;
    ref<sceneObject> currentPlayer;
    ref<playerController> playerControllerManager;
    ref<inputManager> input;
    ref<overrideElementControlSystem> currentOverrideElementControlSystem;

    void overrideControlState(bool state, ref<sceneObject> newPlayer);
    void setPreOverrideControlState(bool state);
    void stopOverride();
    void removeNewTemporalObjectFromOverrideControlSystem(ref<sceneObject> newObject);
    vector2 getCustomMovementAxis() const;     ///< Zero while nobody steers it, like the next three.
    vector2 getCustomRawMovementAxis() const;
    vector2 getCustomMouseAxis() const;
    vector2 getCustomMouseMotion() const;      ///< The part of it that a hand has gone.
    void setCustomInputEnabledState(bool state) { inputEnabled = state; }
    ref<overrideCameraController> getOverrideCameraControllerManager() const { return overrideCameraControllerManager; }

    void setPlayerInputActionState(bool playerInputActionState, const std::string& multiAxesInputName, const std::string& axesInputName);
    void setPlayerInputMultiAxesState(bool playerInputMultiAxesState, const std::string& multiAxesInputName);
    void enablePlayerInputMultiAxes(const std::string& multiAxesInputName) { setPlayerInputMultiAxesState(true, multiAxesInputName); }
    void disablePlayerInputMultiAxes(const std::string& multiAxesInputName) { setPlayerInputMultiAxesState(false, multiAxesInputName); }
    void setMultiAxesEnabledState(bool state);
    void setAllActionsEnabledState(int multiAxesListIndex, bool state);

    // For tools.
    void addNewAxes();
    void addNewAction(int multiAxesIndex);
    void updateMultiAxesList();
    void updateAxesList(int multiAxesListIndex);
    void setAllAxesList(int multiAxesListIndex);

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    bool findTable();
    bool isHeeded() const;
    void lendHands(bool state);
    int currentMultiAxesCount = 0;
};
