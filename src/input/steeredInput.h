#pragma once
#include "input/inputManager.h"

class playerInputManager;

/// The actions of whatever a player steers, such as a vehicle; the keys of his own input raise them.
class steeredInput : public component {
public:
    struct Axes {
        std::string Name;                       ///< The action of the table.
        std::string actionName = "New Action";  ///< What tools call it.
        bool actionEnabled = true, canBeUsedOnPausedGame = false;
        bool showInControlsMenu = false;  ///< Of a vehicle.
        std::string keyButton;            ///< What that menu shows as its key.
        inputManager::buttonType buttonPressType = inputManager::buttonType::getKey;
        event<> buttonEvent;
        int axesStringIndex = -1;  ///< Of the action in its group of the table; -1: found by name at the start.
        std::vector<std::string> axesStringList;
        int multiAxesStringIndex = 0;
    };

    struct multiAxes {
        std::string axesName;
        std::vector<shared<Axes>> axes;
        bool currentlyActive = true;
        int multiAxesStringIndex = -1;  ///< Of the group in the table; -1: found by name at the start.
        std::vector<std::string> multiAxesStringList;
    };

    std::vector<shared<multiAxes>> multiAxesList;
    ref<inputManager> input;
    ref<playerInputManager> playerInput;
    bool showDebugActions = false;

    void setMultiAxesEnabledState(bool state) {
        for (const auto& group : multiAxesList) group->currentlyActive = state;
    }

    void setAllActionsEnabledState(int multiAxesListIndex, bool state);

    // For tools
    void addNewAxes();
    void addNewAction(int multiAxesIndex);
    void updateMultiAxesList();
    void updateAxesList(int multiAxesListIndex);
    void setAllAxesList(int multiAxesListIndex);

protected:
    void switchedOn() override;
    void switchedOff() override;
    void start() override;
    bool findInputManager();
    virtual void pollInput();                    // raises the actions that were pressed
    virtual bool isPlayerInControl() const = 0;  // by somebody's hands …
    virtual bool acceptsInput() const = 0;       // … and he is in no menu

private:
    friend class steeredInputSystem;
    int currentMultiAxesCount = 0;  // at the start; groups added later are not asked for
};
