#pragma once
#include "input/gamepadInfo.h"
#include "platform/input/devices.h"
#include "platform/scene/component.h"
#include <optional>

class editButtonInput;
class editInputPanelInfo;
class gameManager;
class menuPause;
class playerCharactersManager;
class playerInputManager;
class touchButtonListener;
class uiScrollBar;
class uiText;
struct multiAxesEditButtonInput;

/// The scene's input actions, in named groups. Each action has a key, a gamepad button and a button on the screen at once.
/// It calls nobody: the characters' `playerInputManager`s ask it each frame for the actions that they are bound to, by the
/// numbers of group and action.
class inputManager : public component, public connectedGamepads {
public:
    enum class buttonType { getKey, getKeyDown, getKeyUp, negMouseWheel, posMouseWheel };  ///< Held, went down, went up …
    /// Up to 9 the number of the button on the gamepad; the others are axes there.
    enum class joystickButtons {
        None = -1,
        A,
        B,
        X,
        Y,
        LeftBumper,
        RightBumper,
        Back,
        Start,
        LeftStickClick,
        RightStickClick,
        LeftDPadX,
        RightDPadX,
        TopDPadY,
        BottomDPadY,
        LeftTrigger,
        RightTrigger
    };
    enum class loadType { loadFile, loadEditorConfig };

    // These two are also what the input file holds: names and order stay as they are.
    struct Axes {
        std::string Name;
        bool actionEnabled = true;
        bool showActionInRebindPanel = true;
        std::string keyButton;  ///< The key's name, to be shown.
        joystickButtons joystickButton = joystickButtons::A;
        int touchButtonPanelIndex = 0;  ///< 0: no button on the screen; else the panel's place in `touchButtonsInfoList`, from 1.
        int touchButtonIndex = 0;       ///< In that panel.
        std::string touchButtonName, touchButtonPanel;  ///< From these the two numbers are found. Without a name it is the action's.
        std::string elsewhere;  ///< What hints name in its place where it has no button: a page, or a choice behind another [action].
        int currentTouchButtonIndex = 0;  ///< In `touchButtonList`.
        keyCode key = keyCode::A;
    };

    struct multiAxes {
        std::string axesName;
        bool currentlyActive = true;
        std::vector<shared<Axes>> axes;
        bool multiAxesEditPanelActive = true;  ///< The player may rebind it.
    };

    struct touchButtonsInfo {
        std::string Name;
        std::vector<ref<touchButtonListener>> touchButtonList;
    };

    struct touchButtonsStringInfo {
        std::string Name;
        std::vector<std::string> touchButtonListString;
    };

    std::vector<shared<multiAxes>> multiAxesList;
    loadType loadOption = loadType::loadFile;
    ref<sceneObject> touchPanel;                                  ///< Above all controls on the screen.
    std::vector<ref<sceneObject>> buttonsDisabledAtStart;         ///< Of those on the screen.
    std::vector<ref<playerInputManager>> playerInputManagerList;  ///< The characters'.
    bool ignoreGamepad = false;
    bool allowKeyboardAndGamepad = false;
    bool allowGamepadInTouchDevice = false;  ///< Its sticks steer beside the controls on the screen; without it a gamepad is ignored there.
    bool useTouchControls = false;
    ref<playerCharactersManager> charactersManager;
    ref<gameManager> mainGameManager;
    ref<menuPause> pauseManager;  ///< The first player's, or of whomever he plays.

    // Counted when the table is built; what was added later cannot be pressed.
    int numberOfMultiAxes = 0;
    std::vector<int> multiAxesIndexList;  ///< The actions of each group.
    int numberOfTouchControls = 0;

    // The buttons on the screen, panel by panel.
    std::vector<ref<touchButtonListener>> touchButtonList;
    std::vector<shared<touchButtonsInfo>> touchButtonsInfoList;
    std::vector<ref<touchButtonListener>> buttonsToIgnoreSetVisibleStateList;
    bool touchButtonsCurrentlyVisible = true;
    int currentNumberOfTouchButtonsPressed = 0;

    // Which devices count now.
    bool touchPlatform = false;
    bool usingTouchControls = false;
    bool usingKeyBoard = false;
    bool usingGamepad = false;
    bool gameManagerPaused = false;
    bool gameCurrentlyPaused = false;  ///< As the pause manager says.
    bool lastButtonPressedOnGamepad = false, lastKeyPressedOnKeyboard = false;

    // Gamepads.
    int numberOfGamepads = -1;
    float checkConnectedGamepadRate = 1;  ///< Seconds between looks at what is connected.
    float lastGamepadUpdateCheckTime = 0;
    std::vector<std::string> currentGamepadConnectedNameArray;
    bool onlyOnePlayer = false;
    bool useMultipleGamepadDictionary = false;  ///< Some models number their buttons otherwise.
    float currentAxisValue = 0;                 ///< Of the trigger or direction pad that was asked last.

    // The input file.
    std::string saveFileFolderName = "Input";
    std::string saveFileName = "Input File", defaultSaveFileName = "Default Input File";  ///< The game manager adds version and ending.
    bool useRelativePath = false;

    // Choosing other keys.
    bool showActionKeysOnMenu = true;  ///< The rebind menu is made at the start.
    ref<sceneObject> editInputMenu;
    ref<sceneObject> editInputPanelTemplate;            ///< With an `editInputPanelInfo`; the menu's panels are copies of it.
    bool createRebindInputMenuWithCurrentAxes = false;  ///< As many panels and buttons as there are groups and actions; or these:
    int rebindInputMenuPanelsAmount = 0, rebindInputMenuActionsPerPanelAmount = 0;
    std::vector<shared<multiAxesEditButtonInput>> multiAxesEditButtonInputList;
    int currentInputPanelListIndex = 0;
    ref<uiText> currentInputPanelListText;
    ref<uiScrollBar> scroller;  ///< The menu's.
    bool editInputMenuOpened = false;
    bool checkInputKeyDuplicatedOnRebindAction = false;           ///< A key of another action is refused …
    bool checkInputKeyDuplicatedOnlyOnSameInputCategory = false;  ///< … if that is in the same group.
    bool editingInput = false;                                    ///< Waits for a key or button.
    bool newKeyAssigned = false;                                  ///< The menu shows what is not saved yet.
    ref<editButtonInput> currentEditButtonInputToRebind;
    std::string currentEditButtonInputPreviouseValue;
    ref<uiText> editInputMessage;  ///< What the menu says of a choice: which action had the key.

    // For tools: names to choose from, and the listing of actions with its filter.
    std::vector<std::string> touchButtonListString;
    std::vector<shared<touchButtonsStringInfo>> touchButtonsStringInfoList;
    std::vector<std::string> currentInputActionList;
    keyCode actionKeyToFilter = keyCode::None;
    joystickButtons joystickButtonToFilter = joystickButtons::None;
    bool keyFilterActive = false, joystickFilterActive = false;

    // Lines in the log, for whoever looks for a fault.
    bool showKeyboardPressed = false, showKeyboardPressedAction = false;
    bool showGamepadPressed = false, showGamepadPressedAction = false;
    bool showDebugKeyPressed = false, showPressedKeyWhenEditingInput = false;

    /// Whether an action was pressed in that way in this frame. The controller's number is the player's; 0 has no gamepad.
    bool checkPlayerInputButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type, int controllerNumber,
            bool canBeUsedOnPausedGame, bool useOnlyKeyboard);
    bool getTouchButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type);
    bool getKeyboardButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type, bool canBeUsedOnPausedGame);
    bool getJoystickButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type, int controllerNumber,
            bool canBeUsedOnPausedGame);
    /// Held, by name; on any device.
    bool isKeyboardButtonPressed(int controllerNumber, const std::string& multiAxesName, const std::string& axesName);
    static std::string_view joystickButtonName(joystickButtons);
    std::string getButtonKey(const std::string& actionName,
            bool useOnlyKeyboard = false);                                   ///< What a hint on the screen calls its key or button.
    std::string getKeyPressed(buttonType type, bool canBeUsedOnGamePaused);  ///< The name of a key in that state, to enter text.
    std::vector<std::string> getKeysPressed(buttonType type,
            bool canBeUsedOnGamePaused);                                           ///< All of them: quick fingers press two in a frame.
    bool checkJoystickButton(const std::string& joystickString, buttonType type);  ///< Down or up: "joystick 1 button 0".

    void setKeyboardControls(bool state);  ///< Or else the controls on the screen.
    /// The buttons on his screen count from now on.
    void takeTouchButtonsOf(const ref<playerInputManager>& player);

    bool isUsingGamepad() const { return usingGamepad; }

    bool isUsingKeyBoard() const { return usingKeyBoard; }

    bool isUsingTouchControls() const { return usingTouchControls; }

    // By what a character is played. When another player has the keyboard, that is a gamepad or nothing.
    bool isPlayedByTouch(bool useOnlyKeyboard) const {
        return usingTouchControls && (useOnlyKeyboard || !allowGamepadInTouchDevice || !isKeyboardReserved());
    }

    bool isPlayedByKeyboard(bool useOnlyKeyboard) const {
        return useOnlyKeyboard || ((allowKeyboardAndGamepad || !usingGamepad) && !isKeyboardReserved());
    }

    bool isPlayedByGamepad(bool useOnlyKeyboard) const { return usingGamepad && !useOnlyKeyboard; }

    /// In hints, in place of keys.
    bool showsGamepadButtons(bool useOnlyKeyboard) const {
        return isPlayedByGamepad(useOnlyKeyboard) && (lastButtonPressedOnGamepad || !isPlayedByKeyboard(useOnlyKeyboard));
    }

    bool isUsingTouchControlsOnGameManager() const;

    bool isGameManagerPaused() const { return gameManagerPaused; }

    bool isAllowKeyboardAndGamepad() const { return allowKeyboardAndGamepad; }

    bool isAllowGamepadInTouchDevice() const { return allowGamepadInTouchDevice; }

    bool isTouchPlatform() const { return touchPlatform; }

    void setUseTouchControlsState(bool state) { useTouchControls = state; }

    void setPauseState(bool state) { gameCurrentlyPaused = state; }

    void checkButtonPressedOnGamepadOrKeyboard(bool checkKeyboard) {
        lastKeyPressedOnKeyboard = checkKeyboard;
        lastButtonPressedOnGamepad = usedGamepadLast = !checkKeyboard;
    }

    void enableOrDisableTouchButtonByName(bool state, const std::string& touchButtonName);

    void enableTouchButtonByName(const std::string& touchButtonName) { enableOrDisableTouchButtonByName(true, touchButtonName); }

    void disableTouchButtonByName(const std::string& touchButtonName) { enableOrDisableTouchButtonByName(false, touchButtonName); }

    void setTouchButtonVisibleState(bool state);  ///< Of all buttons and sticks; invisible ones still work.
    void toggleTouchButtonsVisibleState();
    void increaseCurrentNumberOfTouchButtonsPressed();
    void decreaseCurrentNumberOfTouchButtonsPressed();

    int getCurrentNumberOfTouchButtonsPressed() const { return currentNumberOfTouchButtonsPressed; }

    // Gamepads.
    void setGamePadList();  ///< From what is connected; chooses between keyboard and gamepad.
    /// The triggers and the direction pad, which are axes, as buttons of one action.
    bool getAxisValue(int numberPlayer, int keyPressed, int multiAxesIndex, int axesIndex, buttonType type);
    std::string getKeyString(int joystickNumber, int keyIndex) const;  ///< "joystick 1 button 0", by the numbers of its model.

    // The input file: keys and buttons that the player chose.
    void getGameManagerSettings();                              ///< Where it lies.
    std::string getDataPath(const std::string& fileNameToUse);  ///< Makes the folder when it is missing.
    void saveButtonsInputFromInspector(const std::string& fileNameToUse);
    void loadButtonsInputFromInspector(const std::string& fileNameToUse);
    void saveCurrentInputAsDefault();
    void saveButtonsInputToSaveFile();
    void setCurrentInputToDefault();
    void loadButtonsInspectorFromSaveFile();

    // The rebind menu.
    void startEditingInput(ref<sceneObject> button);  ///< The next key or gamepad button is the new one.
    void cancelEditingInput();

    bool isEditingInput() const { return editingInput; }

    void checkIfSaveInputAfterRebind();  ///< When the menu closes.
    void saveButtonsInput();
    void takeBackOwnKeys();  ///< The scene's again, as before the player's changes.
    void changeKeyValue(const std::string& keyButton, int multiAxesIndex, int axesIndex);
    void changeGamepadKeyValue(const std::string& keyButton, int multiAxesIndex, int axesIndex);
    void openInputMenu();
    void setNextInputPanel();
    void setPreviousInputPanel();
    void updateCurrentInputPanel(int index);
    void setKeyNamesInActionsList();
    void reloadInputMenu();
    void leaveInputMenu();                         ///< Or only gives up the choice that waits for a key.
    void setEditInputMenuOpenedState(bool state);  ///< Closed, it waits for no key any more.
    void instantiateRebindMenusAndActionsPanels(bool updateComponentActive);
    void destroyRebindMenusAndActionsPanels();
    void getCurrentAxesListFromInspector();  ///< Fills the menu.

    // For tools that prepare a scene.
    void addNewAxesList();
    void addNewAxe(int axeListIndex);
    void removeAxesList(int multiAxesIndex);
    void removeAxesElement(int multiAxesIndex, int axesIndex);
    int getAxesListIndexByName(const std::string& axesName) const;  ///< -1: none, here and below.
    int getTouchPanelIndexByName(const std::string& touchPanelName) const;
    int getTouchButtonIndexByName(const std::string& touchPanelName, const std::string& touchButtonName) const;
    void getTouchButtonList();        ///< Collects the buttons on the first character's screen.
    void getTouchButtonListString();  ///< The same, with all names and numbers.
    void updateTouchButtonListString();
    void updateTouchButtonList();  ///< Finds each action's button again by name.
    void removeTouchPanel(int touchPanelIndex);
    void removeTouchButton(int touchPanelIndex, int touchButtonIndex);
    bool isInTouchButtonToDisableList(ref<sceneObject> touchButton) const;
    void showCurrentInputActionList(bool showOnlyKeys, bool showOnlyJoystick);
    void showCurrentInputActionListByKeyFilter();
    void showCurrentInputActionListByJoystickFilter();

    void clearInputActionListText() { currentInputActionList.clear(); }

    void setKeyboardControlsFromEditor(bool state);
    void updateInputInspector();

    void selectMainTouchButtonPanelOnEditor() {}

protected:
    void start() override;
    void frame() override;

private:
    void loadButtonsInput();
    void loadOrCreateBindings();
    std::vector<shared<multiAxes>> currentBindings() const;
    void restoreSceneBindings();
    bool writeBindings(const std::string& fileName);
    bool readBindings(const std::string& fileName);
    void assignMissingTouchButtons();
    void resolveTouchButtons();
    void resolveTouchButton(const multiAxes&, Axes&);

    bool isGamepadIgnored() const { return ignoreGamepad || (usingTouchControls && !allowGamepadInTouchDevice); }

    void checkConnectedGamepads();
    void updateGamepadNames();
    bool isKeyboardReserved() const;  // by one of several players, who has nothing else

    static bool isAxis(joystickButtons b) { return b >= joystickButtons::LeftDPadX; }

    keyCode gamepadKey(int controllerNumber, int button) const;
    static std::optional<joystickButtons> joystickButtonNamed(std::string_view);
    const touchButtonsInfo* updateTouchPanelIndex(Axes&);
    bool updateTouchButtonIndex(Axes&, const touchButtonsInfo& panel);
    Axes* actionAt(int multiAxesIndex, int axesIndex) const;
    ref<touchButtonListener> touchButtonOf(const Axes&) const;

    /// While keys are being chosen they do nothing else, as in a pause.
    bool areKeysBlocked(bool canBeUsedOnPausedGame) const {
        return ((gameManagerPaused || editInputMenuOpened) && !canBeUsedOnPausedGame) || (usingTouchControls && !allowGamepadInTouchDevice);
    }

    bool hasGamepad(int controllerNumber) const { return controllerNumber >= 1 && controllerNumber <= numberOfGamepads; }

    bool isTriggeredOnKeyboard(const Axes&, buttonType) const;
    bool isTriggeredOnGamepad(const Axes&, int multiAxesIndex, int axesIndex, buttonType, int controllerNumber);
    const Axes* usableAction(int multiAxesIndex, int axesIndex, const char* warningSuffix = "");
    void reportStaleIndex(int multiAxesIndex, int axesIndex, const char* warningSuffix);

    void fillPanel(multiAxesEditButtonInput&, const editInputPanelInfo&, int buttonCount);
    void switchPanel(int direction);
    void updateRebindButtons();
    void updateRebindMenuAccess();
    void matchMenuToDevice();
    void selectFirstOnKeyPress();
    bool shouldMenuShowGamepad() const;
    routine beginCapture(ref<editButtonInput> button);
    void updateCapture();
    std::string captureKey();
    std::string captureGamepadButton();
    bool rejectIfTaken(keyCode);
    bool rejectIfReserved(const std::string& chosenKey);
    std::string keyInMenu(std::size_t groupIndex, std::size_t actionIndex) const;
    void swapKeys(const std::string& chosenKey);
    void showMessage(const std::string& text);
    void applyCapture();
    bool tryEndCapture();

    routineSlot captureStartRoutine;
    std::string capturedKeyName;                   // what was pressed, until it is let go: its name in the menu …
    keyCode capturedKeyCode = keyCode::None;       // … and its key; an axis has none
    std::vector<shared<multiAxes>> sceneBindings;  // as the scene has it
    std::vector<shared<multiAxes>> otherScenesBindings, otherScenesOwnBindings;  // for groups that this scene lacks
    bool gamepadAxesReleased = false;                  // since the capture began: what was held before is no choice
    bool menuShowsGamepad = false;                     // buttons of a gamepad, not keys
    std::vector<std::pair<int, int>> reportedIndices;  // so that a binding does not complain in every frame
    inline static bool usedGamepadLast = false;        // kept between scenes
};
