#pragma once
#include "input/gamepadInfo.h"
#include "platform/input/devices.h"
#include "platform/scene/component.h"

class gameManager;
class menuPause;
class playerCharactersManager;
class playerInputManager;
class touchButtonListener;

/// The scene's input actions, in named groups. Each action has a key, a gamepad button and a button on the screen at once.
/// It calls nobody: the characters' `playerInputManager`s ask it each frame for the actions that they are bound to, by the
/// numbers of group and action.
class inputManager : public component {
public:
    enum class buttonType { getKey, getKeyDown, getKeyUp, negMouseWheel, posMouseWheel };  ///< Held, went down, went up …
    /// Up to 9 the number of the button on the gamepad; the others are axes there.
    enum class joystickButtons {
        None = -1, A, B, X, Y, LeftBumper, RightBumper, Back, Start, LeftStickClick, RightStickClick,
        LeftDPadX, RightDPadX, TopDPadY, BottomDPadY, LeftTrigger, RightTrigger
    };
    enum class loadType { loadFile, loadEditorConfig };

    // These two are also what the input file holds: names and order stay as they are.
    struct Axes {
        std::string Name;
        bool actionEnabled = true;
        bool showActionInRebindPanel = true;
        std::string keyButton;                 ///< The key's name, to be shown.
        joystickButtons joystickButton = joystickButtons::A;
        int touchButtonPanelIndex = 0;         ///< 0: no button on the screen; else the panel's place in `touchButtonsInfoList`, from 1.
        int touchButtonIndex = 0;              ///< In that panel.
        std::string touchButtonName, touchButtonPanel;  ///< From which tools find the two numbers again.
        int currentTouchButtonIndex = 0;       ///< In `touchButtonList`.
        keyCode key = keyCode::A;
    };
    struct multiAxes {
        std::string axesName;
        bool currentlyActive = true;
        std::vector<std::shared_ptr<Axes>> axes;
        bool multiAxesEditPanelActive = true;  ///< The player may rebind it.
    };
    struct touchButtonsInfo {
        std::string Name;
        std::vector<ref<touchButtonListener>> touchButtonList;
    };

    std::vector<std::shared_ptr<multiAxes>> multiAxesList;
    loadType loadOption = loadType::loadFile;
    ref<sceneObject> touchPanel;               ///< Above all controls on the screen.
    std::vector<ref<sceneObject>> buttonsDisabledAtStart;
    std::vector<ref<playerInputManager>> playerInputManagerList;
    bool ignoreGamepad = false;
    bool allowKeyboardAndGamepad = false;
    bool allowGamepadInTouchDevice = false;
    bool useTouchControls = false;
    ref<playerCharactersManager> charactersManager;
    ref<gameManager> mainGameManager;
    ref<menuPause> pauseManager;               ///< The first player's.

    // The buttons on the screen, panel by panel.
    std::vector<ref<touchButtonListener>> touchButtonList;
    std::vector<std::shared_ptr<touchButtonsInfo>> touchButtonsInfoList;
    std::vector<ref<touchButtonListener>> buttonsToIgnoreSetVisibleStateList;
    bool touchButtonsCurrentlyVisible = true;
    int currentNumberOfTouchButtonsPressed = 0;

    // Which devices count now.
    bool touchPlatform = false;
    bool usingTouchControls = false;
    bool usingKeyBoard = false;
    bool usingGamepad = false;
    bool gameManagerPaused = false;
    bool gameCurrentlyPaused = false;          ///< As the pause manager says.
    bool lastButtonPressedOnGamepad = false, lastKeyPressedOnKeyboard = false;

    // Gamepads.
    std::vector<std::shared_ptr<gamepadInfo>> gamepadList;
    int numberOfGamepads = -1;
    float checkConnectedGamepadRate = 1;       ///< Seconds between looks at what is connected.
    float lastGamepadUpdateCheckTime = 0;
    std::vector<std::string> currentGamepadConnectedNameArray;
    bool onlyOnePlayer = false;

    bool isUsingGamepad() const { return usingGamepad; }
    bool isUsingKeyBoard() const { return usingKeyBoard; }
    bool isUsingTouchControls() const { return usingTouchControls; }
    bool isUsingTouchControlsOnGameManager() const;
    bool isGameManagerPaused() const { return gameManagerPaused; }
    bool isAllowKeyboardAndGamepad() const { return allowKeyboardAndGamepad; }
    bool isAllowGamepadInTouchDevice() const { return allowGamepadInTouchDevice; }
    bool isTouchPlatform() const { return touchPlatform; }
    void setUseTouchControlsState(bool state) { useTouchControls = state; }
    void setPauseState(bool state) { gameCurrentlyPaused = state; }
    void checkButtonPressedOnGamepadOrKeyboard(bool checkKeyboard) {
        lastKeyPressedOnKeyboard = checkKeyboard;
        lastButtonPressedOnGamepad = !checkKeyboard;
    }

    void increaseCurrentNumberOfTouchButtonsPressed();
    void decreaseCurrentNumberOfTouchButtonsPressed();
    int getCurrentNumberOfTouchButtonsPressed() const { return currentNumberOfTouchButtonsPressed; }

    void setGamePadList();                     ///< From what is connected; chooses between keyboard and gamepad.

protected:
    void start() override;
    void frame() override;

private:
    void checkConnectedGamepads();
    void takeConnectedNames(bool freePlacesToo);
};
