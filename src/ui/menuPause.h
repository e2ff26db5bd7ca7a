#pragma once
#include "blocks/holdList.h"
#include "ui/menuFocus.h"
#include "ui/menuPauseSettings.h"

/// A player's menus: the pause, the menus of the running game and that of the dead. While one of them is open, it holds
/// the view, the cursor and, if it wants, the character's feet; the last one to close lets go. In play the system's cursor
/// is hidden and held in the window, so that the mouse can turn the view without end.
class menuPause : public component, public menuPauseSettings {
public:
    struct cursorStateInfo {
        bool currentVisible = false, previousVisible = false;
        bool currentCameraEnabled = false, previousCameraEnabled = false;
    };

    cursorStateInfo cursorState;                 ///< What those want who show the cursor or stop the camera without a menu.
    float timeToResetCursorAfterDisable = 0.1f;  ///< Seconds; who is that quick from one menu to the next keeps the cursor captured.
    int currentPlayerMenuInfoIndex = 0;
    bool gamePaused = false;
    bool pauseCalledFromGameManager = false;  ///< Another player paused; only that one can go on.
    bool subMenuActive = false;               ///< Of the pause: its key leads back to the first page.
    bool playerMenuActive = false, usingSubMenu = false;
    bool useTouchControls = false, usingTouchControlsPreviously = false;
    bool usingDevice = false, usingPointAndClick = false;
    bool dead = false;                   ///< No pause, and a click leaves the cursor free.
    bool regularTimeScaleActive = true;  ///< No menu holds the game's time; slow motion does not count.
    bool blurUIPanelActive = false;
    bool ignoreChangeHUDElements = false, ignoreDisableTouchZoneList = false;

    // Set by others.
    bool pauseGameInputPaused = false;  ///< The pause key does nothing.
    bool changeBetweenIngameMenuPaused = false;
    bool openOrClosePlayerOpenMenuByNamePaused = false;  ///< The keys of all menus do nothing.
    bool openOrClosePauseMenuExternallyPaused = false;
    bool mouseButtonPressPaused = false;  ///< A click leaves the cursor free.

    void reloadStart();

    // The pause.
    void inputPauseGame();
    void pauseGame();                                        ///< Pauses or goes on; from a page of the pause menu back to the first.
    void pause();                                            ///< Pauses or goes on, with all players.
    void setMenuPausedState(bool state);                     ///< Another player did: this one cannot go on by itself.
    void setPauseScreenWithoutPausingGameState(bool state);  ///< All but the time as in a pause.
    void checkEventOnPauseResumeGame(bool state);

    bool isMenuPaused() const { return gamePaused; }

    bool isPauseScreenShown() const { return gamePaused || showsPauseScreenUnpaused; }

    bool isAnyMenuOpen() const { return gamePaused || showsPauseScreenUnpaused || dead || !openMenus.empty(); }

    bool isGamePaused() const;
    void setGameVolume(float newValue);

    // The game's time.
    void setTimeScale(float newValue);

    bool isRegularTimeScaleActive() const { return regularTimeScaleActive; }

    float getDeltaTime() const;  ///< For what moves in menus: also while they hold the game's time.
    float getTimeTime() const;

    // Pages of the pause menu.
    void openPauseMenuByName(const std::string& menuName);
    void closePauseMenuByName(const std::string& menuName);
    void openOrClosePauseMenuByName(const std::string& menuName, bool state);
    void disableMenuList();

    void enterSubMenu() { subMenuActive = true; }

    void exitSubMenu() { subMenuActive = false; }

    // The menus of the running game. Their owners call the first of these, and nothing else, to open or close one.
    /// Shows or hides the panel and takes or gives back what the menu needs; the events come last. In any order, also twice.
    void openOrCloseIngameMenu(const std::string& ingameMenuName, bool state, ref<transform> panel, bool useBlurUIPanel, bool stopsMovement,
            bool raisesEvents = true);
    bool isIngameMenuOpened(const std::string& ingameMenuName) const;
    void closeAllIngameMenus();  ///< Each by its own way of closing.
    void inputLeaveMenu();       ///< Or the page of it that the player is on.
    void openOrClosePlayerMenu(bool state, ref<transform> blurUIParent, bool useBlurUIPanel);
    void setIngameMenuOpenedState(const std::string& ingameMenuName, bool state, bool activateEvents);
    void enableOrDisablePlayerMenu(bool state, bool pausePlayerMovement);

    void usingSubMenuState(bool state) { setOwnHold(held::subMenu, state); }

    // Leafing through them.
    void inputOpenOrClosePlayerMenu();
    void inputOpenNextPlayerOpenMenu();
    void inputOpenPreviousPlayerOpenMenu();
    void openOrClosePlayerMenu();

    void openNextPlayerOpenMenu() { cycleMenus(1); }

    void openPreviousPlayerOpenMenu() { cycleMenus(-1); }

    void openPlayerOpenMenuByName(const std::string& menuName);
    void closePlayerMenuByName(const std::string& menuName);
    void setMenuCanBeUsedState(const std::string& menuNameToSearch, bool state);

    void setEnabledMenuCanBeUsedState(const std::string& menuNameToSearch) { setMenuCanBeUsedState(menuNameToSearch, true); }

    void setDisabledMenuCanBeUsedState(const std::string& menuNameToSearch) { setMenuCanBeUsedState(menuNameToSearch, false); }

    void setPauseGameInputPausedState(bool state) { setOwnHold(held::pauseKey, state); }

    void setChangeBetweenIngameMenuPausedState(bool state) { setOwnHold(held::menuCycling, state); }

    void setOpenOrClosePlayerOpenMenuByNamePausedState(bool state) { setOwnHold(held::menuKeys, state); }

    bool isOpenOrClosePlayerOpenMenuByNamePaused() const { return openOrClosePlayerOpenMenuByNamePaused; }

    void setOpenOrClosePauseMenuExternallyPausedState(bool state) { setOwnHold(held::pages, state); }

    void setMouseButtonPressPausedState(bool state) { mouseButtonPressPaused = state; }

    // Cursor and view, for those without a menu.
    void showOrHideCursor(bool value);
    void changeCameraState(bool state);  ///< False: the view stands still.
    void changeCursorState(bool state);  ///< Only notes it; true: the view stands still.

    void setCurrentCursorState(bool curVisible) { cursorState.currentVisible = curVisible; }

    void setPreviousCursorState(bool prevVisible) { cursorState.previousVisible = prevVisible; }

    void setCurrentCameraState(bool curCamera) { cursorState.currentCameraEnabled = curCamera; }

    void setPreviousCameraState(bool prevCamera) { cursorState.previousCameraEnabled = prevCamera; }

    bool inGameWindowOpened() const;  ///< Nothing but the game is open: a click may capture the cursor.
    void showOrHideMouseCursorController(ref<playerInputManager> newInput, bool state, bool pausingGame);
    void showOrHideMouseCursorController(bool state);
    void setMouseCursorControllerSpeedOnGameValue(float newValue);

    // Controls on the screen.
    void enableOrDisableTouchControls(bool state);            ///< Everybody's.
    void enableOrDisableTouchControlsExternally(bool state);  ///< This player's.
    void checkTouchControls(bool state);                      ///< Away for a menu, or back.
    void checkTouchControlsWithoutDisableThem(bool state);
    void checkEnableOrDisableTouchZoneList(bool state);
    void switchControls();  ///< Keys or the screen, from the pause menu.

    void setUseTouchControlsState(bool state) { useTouchControls = state; }

    void setUseTouchControlsStateFromEditor(bool state) { useTouchControls = state; }

    bool isUsingTouchControls() const { return useTouchControls; }

    void updateTouchButtonsComponents();
    void setUsedByAIState(bool state);  ///< The player has gone over to another character, or come back.

    void setHeadBobPausedState(bool state);

    void usingDeviceState(bool state) { setOwnHold(held::device, state); }

    void usingPointAndClickState(bool state) { usingPointAndClick = state; }

    void setIgnoreChangeHUDElementsState(bool state) { ignoreChangeHUDElements = state; }

    void setIgnoreDisableTouchZoneListState(bool state) { ignoreDisableTouchZoneList = state; }

    // What is shown of the game.
    void enableOrDisablePlayerHUD(bool state);
    /// Acts, films and things in use need the cursor, or the screen free of these; all is as it was when the last one lets go.
    enum class held {
        HUD,
        secondaryHUD,
        vehicleHUD,
        dynamicElements,
        touchZones,
        touchControls,
        cursor,
        // Flags above. Their setters are a hold of the menus' own, which others don't end.
        pauseKey,
        menuCycling,
        menuKeys,
        pages,
        device,
        subMenu,
        count
    };
    void hold(held what, ref<component> by);
    void hold(std::initializer_list<held> list, ref<component> by, bool state = true);  ///< False lets go.
    void letGo(held what, ref<component> by);
    void letGoAll(ref<component> by);
    void enableOrDisableSecondaryPlayerHUD(bool state);

    void enableOrDisableVehicleHUD(bool state) { eventToEnableOrDisableAllVehicleHUD(state && !holders.isHeld(held::vehicleHUD)); }

    void enableOrDisableDynamicElementsOnScreen(bool state);
    void pauseOrResumeShowHealthSliders(bool state);
    void pauseOrResumeShowObjectives(bool state);
    void pauseOrResumeShowIcons(bool state);
    void enableOrDisableDynamicUIElementsParent(bool state);
    void activateFadePanelBackgroundIn();   ///< From black to the game …
    void activateFadePanelBackgroundOut();  ///< … and from the game to black, which stays until then.
    void changeBlurUIPanelValue(bool state, ref<transform> blurUIParent, bool useBlurUIPanel);
    void openPlayerMenuWithBlurPanel(ref<transform> blurUIParent);

    void resetPauseMenuBlurPanel() { changeBlurUIPanelValue(true, pauseMenuParent, true); }

    void checkBlurSizeID();
    void setSelectedUIElement(ref<sceneObject> newSceneObject);  ///< For gamepads; nothing is selected for others.

    // Death and scenes.
    void death();
    void getUp();  ///< Back to life; nothing for the living.

    void goOn() { eventToGoOn(); }  ///< From the death menu.

    /// As that page of the pause menu would, which asks first only while another player lives.
    void leaveAfterDeath(const std::string& menuName);
    void restart();
    void confirmGoToHomeMenu();
    void confirmExit();  ///< Ends the game.

    void setSaveGameAutomaticallyOnReturnToHome(bool state) { saveGameAutomaticallyOnReturnToHome = state; }

    void stopEditorOrGame() { confirmExit(); }

    int getCurrentActiveScene() const;

    ref<canvas> getMainCanvas() const { return mainCanvas; }

    vector2 getMainCanvasSizeDelta() const;

    ref<canvas> getMainCanvasScaler() const { return mainCanvas; }

    ref<camera> getMainCanvasCamera() const { return mainCanvasCamera; }

    const std::vector<shared<canvasInfo>>& getCanvasInfoList() const { return canvasInfoList; }

    bool isUsingScreenSpaceCamera() const;
    void addNewCanvasToList(ref<canvas> newCanvas);
    void setCanvasInfo(bool creatingCharactersOnEditor);

    bool isLoadGameEnabled() const;
    void saveGameInfoFromEditor(const std::string& saveInfoName);

protected:
    void start() override;
    void frame() override;
    void beforeDrawing() override;

    void switchedOn() override {
        if (dead) updateMenuHolds();
    }

    void switchedOff() override;
    void removedFromScene() override;

private:
    struct openedMenu {
        std::string name;
        ref<transform> panel;
        bool blurs, stopsMovement;
    };

    std::vector<openedMenu> openMenus;      // the newest last
    bool showsPauseScreenUnpaused = false;  // the game goes on behind it
    bool gamepadIsMissing = true;
    std::string pageBehindPause;  // what it showed when somebody paused
    bool usedByAI = false;

    holdList<held> holders;
    bool hudWanted = true, secondaryHUDWanted = true, dynamicElementsWanted = true, touchZonesWanted = true;
    std::array<bool, static_cast<int>(held::count)> appliedHolds{};
    void setOwnHold(held what, bool state);
    void applyHold(held what);
    void applyIfChanged(held what);
    void applyAllHolds();

    bool tryGoBack();

    bool canPause() const { return menuPauseEnabled && !dead && !usedByAI; }

    void setPaused(bool state);

    bool isOwnPause() const { return gamePaused && !pauseCalledFromGameManager; }

    static ref<menuPause> findPauseOwner();
    void showPauseOwner() const;
    bool lacksGamepad() const;
    void updatePauseScreen();
    bool lacksMainPage() const;
    bool sharesPausingView() const;
    void showPauseMenu();
    void hidePauseMenu();
    void updateDeathMenu();
    void pauseOnGamepadLoss();
    void endControlsEditing();
    void leavePause();
    void requestTimeScale(float scale, std::string_view reason);
    static void updateRegularTimeScaleFlags();
    void updateMenuHolds();
    int drawOrderOffset = 0;  // how far its canvas is raised above those of other menus
    bool needsUnsplitScreen() const;
    void updateScreenForMenus();
    bool hadUnsplitScreen = false;
    enum class inputMode { nothing, world, buttons, pointer };
    inputMode currentInputMode() const;
    void centerCursorInView();
    bool wasInPointerMode = false;
    ref<sceneObject> menuInFront() const;
    void updateFocus();
    menuFocus focus;
    void makeRoomForMenus(bool state);
    void cycleMenus(int direction);
    void toggleCurrentMenu();

    void setFadeOpacity(float opacity);
    void updateScreenFade();
    routine fadePanel(shared<ingameMenuInfo> menu, bool fadesOut);
    void fadeInGameMenuPanel(const shared<ingameMenuInfo>& menu, bool fadesOut);
    routine fadeBlur(bool state);
    void endBlur();

    color alpha{0, 0, 0, 1};  // of the black screen
    float fadeScreenDirection = -1, fadeScreenTarget = 0;
    routineSlot blurRoutine;
    int blurSizeID = -1;
    ref<material> ownBlurMaterial;             // two players don't open their menus together
    bool checkLockCursorBetweenMenus = false;  // they were open for a while, and leave the cursor free
    double lastTimeCursorDisabled = 0;         // or shown again, in real seconds
};
