#pragma once
#include "blocks/holdList.h"
#include "input/inputManager.h"
#include <unordered_map>

class playerController;
class playerInputPanelSystem;
class touchJoystick;
struct touchPanelsInfo;

/// What the hands of one player do to their character. Its bindings name actions of the scene's `inputManager`; each frame
/// it raises the events of those that were pressed. From keys, mouse, gamepad or the sticks on the screen it makes the axes
/// by which the character moves and looks around.
class playerInputManager : public component {
public:
    struct Axes {
        std::string Name;                       ///< The action of the table.
        std::string actionName = "New Action";  ///< What tools call it.
        bool actionEnabled = true;
        bool canBeUsedOnPausedGame = false;  ///< Also while the game is paused or the character's input is not active.
        inputManager::buttonType buttonPressType = inputManager::buttonType::getKey;
        event<> buttonEvent;
        int axesStringIndex = -1;  ///< Of the action in its group of the table; -1: found by name at the start.
        std::vector<std::string> axesStringList;
        int multiAxesStringIndex = 0;  ///< Of its group in `multiAxesList`.
    };

    struct multiAxes {
        std::string axesName;
        std::vector<shared<Axes>> axes;
        int axesCount = 0;  ///< How many of them are asked for; 0: all that there are at the start.
        bool currentlyActive = true;
        bool canUseInputOnPlayerPaused = false;  ///< Also while `avoidInputActive` is set.
        int multiAxesStringIndex = -1;           ///< Of the group in the table; -1: found by name at the start.
        std::vector<std::string> multiAxesStringList;
    };

    struct inputCurrentlyActiveInfo {
        std::string inputName;
        bool currentState = false;
    };

    std::vector<shared<multiAxes>> multiAxesList;
    std::vector<inputCurrentlyActiveInfo> inputCurrentlyActiveInfoList;
    ref<inputManager> input;  ///< Found in the scene when it is not set.
    ref<playerController> playerControllerManager;
    ref<playerInputPanelSystem> mainPlayerInputPanelSystem;
    int playerID = 0;  ///< Also the number of the player's gamepad.
    bool useOnlyKeyboard = false;
    bool showDebugActions = false;

    // Switches, independent of each other.
    bool inputEnabled = true;
    bool inputCurrentlyActive = true;       ///< Off: only actions that can be used while the game is paused.
    bool inputPaused = false;               ///< No actions, and nobody is told the axes.
    bool ignorePlayerActionsInput = false;  ///< Neither actions nor axes are worked out.
    bool avoidInputActive = false;          ///< Only groups that can be used while the player is paused.
    bool inputPausedForExternalComponents = false, usingPlayerMenu = false;  ///< Kept for others.

    // Copied each frame.
    bool usingTouchControls = false, usingKeyBoard = false, usingGamepad = false;
    bool allowKeyboardAndGamepad = false, allowGamepadInTouchDevice = false;
    bool gameManagerPaused = false;
    bool ignoreGamepad = false;
    bool playerIsDead = false;
    bool lastButtonPressedOnGamepad = false, lastKeyPressedOnKeyboard = false;

    // What the axes are made from.
    ref<touchJoystick> touchMovementControl, touchCameraControl;
    float leftTouchSensitivity = 1, rightTouchSensitivity = 1;
    float mouseSensitivity = 1;
    float leftGamepadJoystickSensitivity = 1, rightGamepadJoystickSensitivity = 1;
    ref<sceneObject> touchPanel;             ///< The character's controls on the screen.
    bool usingTouchMovementJoystick = true;  ///< Or else four buttons.
    bool originalUsingTouchMovementJoystickValue = true;
    bool useHorizontaTouchMovementButtons = false, useVerticalTouchMovementButtons = false;
    ref<sceneObject> horizontalTouchMovementButtons, verticalTouchMovementButtons;
    float inputLerpSpeedTouchMovementButtons = 5;  ///< Of the movement axis toward what the buttons say, a second.
    bool pressingTouchHorizontalRightInput = false, pressingTouchHorizontalLeftInput = false;
    bool pressingTouchVerticalUpInput = false, pressingTouchVerticalDownInput = false;
    std::string horizontalString = "Horizontal", verticalString = "Vertical", mouseXString = "Mouse X", mouseYString = "Mouse Y";
    std::string horizontalXString = "Horizontal X", verticalYString = "Vertical Y";  ///< Of gamepads; the player's number follows.
    std::string playerIDString, horizontalXPlayerIDString, vertircalYPlayerIDString, mouseXPlayerIDString, mouseYPlayerIDString;
    bool useMovementOrientation = false, useCameraOrientation = false;
    int horizontalMovementOrientation = 1, verticalMovementOrientation = 1;  ///< -1 inverts.
    int horizontalCameraOrientation = 1, verticalCameraOrientation = 1;

    // The axes.
    vector2 movementAxis, rawMovementAxis, mouseAxis;
    vector2 mouseMotion;                          ///< The part of `mouseAxis` that is a displacement, not a speed.
    vector2 auxMovementAxis, auxRawMovementAxis;  ///< What the devices said before other values took their place.
    bool keyboardActive = false;                  ///< They come from the keyboard.
    bool overrideInputValuesActive = false;
    vector2 overrideInputAxisValue;
    bool ignoreOverrideInput = false;
    bool manualControlActive = false;
    float manualMovementHorizontalInput = 0, manualMovementVerticalInput = 0, manualMouseHorizontalInput = 0, manualMouseVerticalInput = 0;
    bool ignorePlayerIsDeadOnCameraAxis = false;

    // Zero while the input is off or paused, or the character is dead.
    vector2 getPlayerMovementAxis() { return inputEnabled ? getPlayerMovementAxisWithoutCheckingEnabled() : vector2(); }

    vector2 getPlayerRawMovementAxis() { return inputEnabled ? getPlayerRawMovementAxisWithoutCheckingEnabled() : vector2(); }

    /// Which way the player steers. Of a stick on the touch screen the raw axis has only the signs, so the smooth one is taken.
    vector2 getMoveInput() { return usingTouchControls ? getPlayerMovementAxis() : getPlayerRawMovementAxis(); }

    vector2 getPlayerMovementAxisWithoutCheckingEnabled() { return readAxes(), inputPaused || playerIsDead ? vector2() : movementAxis; }

    vector2 getPlayerRawMovementAxisWithoutCheckingEnabled() {
        return readAxes(), inputPaused || playerIsDead ? vector2() : rawMovementAxis;
    }

    vector2 getPlayerMouseAxis();
    vector2 getPlayerMouseMotion();  ///< As much of it as a mouse has gone since the last frame; the rest is a speed.

    vector2 getAuxMovementAxis() const { return auxMovementAxis; }

    vector2 getAuxRawMovementAxis() const { return auxRawMovementAxis; }

    // The devices themselves, whatever the switches say.
    vector2 getRealMovementAxisInput() const;
    vector2 getRealMouseAxisInput() const;
    vector2 getRealMouseRawAxisInput() const;
    vector2 getRealMovementGamepadAxisInput() const;
    vector2 getRealMouseGamepadAxisInput() const;
    vector2 getRealMovementAxisInputAnyType() const;
    bool areTouchJoysticksPressed() const;
    bool isAnyMenuActive() const;

    /// Steers the character in place of the devices, until it is called with false.
    void overrideInputValues(vector2 newInputValues, bool overrideState);
    void setManuaInputValues(vector2 newMovementInputValues, vector2 newMouseInputValues);

    void disableManuaInput() { manualControlActive = false; }

    void setIgnoreOverrideInputState(bool state) { ignoreOverrideInput = state; }

    void setIgnorePlayerIsDeadOnCameraAxisState(bool state) { ignorePlayerIsDeadOnCameraAxis = state; }

    void setLeftSensitivityValue(float sensitivityValue) { leftTouchSensitivity = sensitivityValue; }

    void setRightSensitivityValue(float sensitivityValue) { rightTouchSensitivity = sensitivityValue; }

    void setMouseSensitivityValue(float sensitivityValue) { mouseSensitivity = sensitivityValue; }

    void setLeftGamepadJoystickSensitivityValue(float sensitivityValue) { leftGamepadJoystickSensitivity = sensitivityValue; }

    void setRightGamepadJoystickSensitivityValue(float sensitivityValue) { rightGamepadJoystickSensitivity = sensitivityValue; }

    void setHorizontalMovementOrientationValue(int newValue) { horizontalMovementOrientation = newValue; }

    void setHorizontalMovementOrientationValue(bool state) { horizontalMovementOrientation = state ? 1 : -1; }

    void setVerticalMovementOrientationValue(int newValue) { verticalMovementOrientation = newValue; }

    void setVerticalMovementOrientationValue(bool state) { verticalMovementOrientation = state ? 1 : -1; }

    void setHorizontalCameraOrientationValue(int newValue) { horizontalCameraOrientation = newValue; }

    void setHorizontalCameraOrientationValue(bool state) { horizontalCameraOrientation = state ? 1 : -1; }

    void setVerticalCameratOrientationValue(int newValue) { verticalCameraOrientation = newValue; }

    void setVerticalCameratOrientationValue(bool state) { verticalCameraOrientation = state ? 1 : -1; }

    void setPressingTouchHorizontalRightInputState(bool state) { pressingTouchHorizontalRightInput = state; }

    void setPressingTouchHorizontalLeftInputState(bool state) { pressingTouchHorizontalLeftInput = state; }

    void setPressingTouchVerticalUpInputState(bool state) { pressingTouchVerticalUpInput = state; }

    void setPressingTouchVerticalDownInputState(bool state) { pressingTouchVerticalDownInput = state; }

    void setPlayerID(int newID) { playerID = newID; }

    void switchPlayerID(int newID);  ///< Takes another gamepad, too.

    // Actions. Other components may poll one, or the number keys that choose things.
    void dispatchActions();  ///< Raises the events of those that were pressed; done each frame.

    void consumeKeys() { keysConsumedFrame = gameTime().frame; }  ///< What went down now meant something else.

    bool checkPlayerInputButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, inputManager::buttonType type,
            bool canBeUsedOnPausedGame);
    bool checkPlayerInputButtonWithoutEvents(int multiAxesStringIndex, int axesStringIndex, inputManager::buttonType buttonType);
    bool isKeyboardButtonPressed(const std::string& multiAxesName, const std::string& axesName) const;
    std::string getButtonKey(const std::string& buttonName) const;
    std::string keyLabel(const std::string& buttonName) const;  ///< The same in a player's words.
    int checkNumberInput(int numberAmount) const;               ///< Which of the keys 0, 1, 2 … went down; -1: none of the first so many.

    // Switches.
    void setPlayerInputEnabledState(bool state) { inputEnabled = state; }

    void setPlayerInputEnabledStateWithDelay(bool state);  ///< On after 0.3 seconds, off at once.

    void setIgnorePlayerActionsInputState(bool state) { ignorePlayerActionsInput = state; }
    /// The flags of those names are up while anybody holds them, and `inputCurrentlyActive`
    /// while nobody holds `inputNotActive`. Their setters hold in its own name.
    enum class held { avoidInputActive, inputPausedForExternalComponents, inputPaused, inputNotActive };
    void hold(held what, ref<component> holder, bool state = true);  ///< False lets go.

    void setInputCurrentlyActiveState(bool state) { hold(held::inputNotActive, this, !state); }

    void pauseOrResumeInput(bool state) { hold(held::inputPaused, this, state); }

    void setAvoidInputActiveState(bool state) { hold(held::avoidInputActive, this, state); }

    void setInputPausedForExternalComponentsState(bool state) { hold(held::inputPausedForExternalComponents, this, state); }

    void setUsingPlayerMenuState(bool state) { usingPlayerMenu = state; }

    // Groups and actions by name.
    void setPlayerInputActionState(bool playerInputActionState, const std::string& multiAxesInputName, const std::string& axesInputName);
    bool getPlayerInputMultiAxesState(const std::string& multiAxesInputName) const;
    void setPlayerInputMultiAxesState(bool playerInputMultiAxesState, const std::string& multiAxesInputName);

    void enablePlayerInputMultiAxes(const std::string& multiAxesInputName) { setPlayerInputMultiAxesState(true, multiAxesInputName); }

    void disablePlayerInputMultiAxes(const std::string& multiAxesInputName) { setPlayerInputMultiAxesState(false, multiAxesInputName); }

    bool setPlayerInputMultiAxesStateAndGetPreviousState(bool playerInputMultiAxesState, const std::string& multiAxesInputName);
    /// An act and a mission may both want a group off: it is on again when the last of them lets go. False: it was off anyway.
    bool blockGroupIfOn(const std::string& multiAxesInputName, ref<component> holder);
    void unblockGroup(const std::string& multiAxesInputName, ref<component> holder);
    void setMultiAxesEnabledState(bool state);
    void setAllActionsEnabledState(int multiAxesListIndex, bool state);
    void updateCurrentActiveInputList();  ///< Remembers which groups are active …
    void setCurrentActiveInputList();     ///< … and brings that back.

    // Controls and hints on the screen.
    void changeControlsType(bool isTouch);  ///< Controls on the screen instead of keys.
    void setUsedByAIState(bool state);      ///< Whom the game leads has none there.
    void enableOrDisableTouchControls(bool state);
    /// On the screen: those of the actions that only this part of him hears.
    void setPartButtonsShown(const component& part, bool state);
    void enableOrDisableTouchMovementJoystickForButtons(bool state);

    void setUsingTouchMovementJoystickState(bool state) { usingTouchMovementJoystick = state; }

    void setOriginalTouchMovementInputState();
    void setJoystickColorVisibleState(bool state);
    void checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard);  ///< Hints show the keys, or the gamepad's buttons.
    void checkButtonPressedOnGamepadOrKeyboard(bool checkKeyboard);
    std::vector<shared<touchPanelsInfo>> getTouchPanelsList() const;

    void enableTouchPanelByName(const std::string& panelName) { enableOrDisableTouchPanelByName(panelName, true); }

    void disableTouchPanelByName(const std::string& panelName) { enableOrDisableTouchPanelByName(panelName, false); }

    void enableOrDisableTouchPanelByName(const std::string& panelName, bool state);
    void enableTouchPanelSchemeByName(const std::string& panelName);
    void enablePreviousTouchPanelScheme();
    void enableOrDisableActionScreen(const std::string& actionScreenName);
    void enableOrDisableActionScreen(const std::string& actionScreenName, bool state);
    void enableActionScreen(const std::string& actionScreenName);
    void disableActionScreen(const std::string& actionScreenName);
    void enableSingleActionScreen(const std::string& actionScreenName);
    void enablePreviousActionScreen();
    void enableOrDisableScreenActionParent(bool state);

    bool isUsingGamepad() const { return input && input->isUsingGamepad(); }

    bool isUsingTouchControls() const { return input && input->isPlayedByTouch(useOnlyKeyboard); }

    /// Its buttons are to be named, not keys.
    bool showsGamepadButtons() const { return input && input->showsGamepadButtons(useOnlyKeyboard); }

    bool lacksGamepad() const;  ///< False for keys only or touch.

    bool isUsingTouchControlsOnGameManager() const { return input && input->isUsingTouchControlsOnGameManager(); }

    ref<inputManager> getInputManager() const { return input; }

    int getPlayerID() const { return playerID; }

    bool isPlayerDead() const { return playerIsDead; }

    bool isInputPaused() const { return inputPaused; }

    bool isUsingPlayerMenu() const { return usingPlayerMenu; }

    bool isInputPausedForExternalComponents() const { return inputPausedForExternalComponents; }

    // For tools that prepare a scene.
    void addNewAxes();
    void addNewAction(int multiAxesIndex);
    void setAxesActionName(int multiAxesIndex, int axesIndex);
    void updateMultiAxesList();                   ///< Finds the groups in the table again by name …
    void updateAxesList(int multiAxesListIndex);  ///< … and the actions of one group.
    void setAllAxesList(int multiAxesListIndex);  ///< Binds all actions that its group has in the table, to nothing yet.
    void updateCurrentInputValues();

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    bool findInputManager();
    bool usedByAI = false;
    routine enableAfterDelay();
    routineSlot enablePlayerInputRoutine;
    holdList<std::string> blockedGroups;
    holdList<held> holders;
    int currentMultiAxesCount = 0;  // at the start; groups added later are not asked for

    bool pollAction(const multiAxes&, const Axes&);

    struct pollState {
        std::uint64_t frame = 0;
        bool isDown = false;
    };

    std::unordered_map<const Axes*, pollState> pollStates;

    vector2 touchButtonsAxis;  // glides to what the four buttons say
    std::uint64_t axesReadFrame = 0, keysConsumedFrame = 0;
    void readAxes();
    void readDevices();
    void readKeyboardAndMouse();
    void readTouchControls();
    void readGamepad();
    void applyAxisInversion();
    void applyOverrides();
};
