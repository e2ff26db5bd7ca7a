#pragma once
#include "platform/reflection/event.h"
#include "platform/scene/component.h"

class camera;
class canvas;
class editControlPosition;
class gameManager;
class inputManager;
class mouseCursorController;
class playerCamera;
class playerController;
class playerInputManager;

/// Stops the game for one player's menus, and frees the system's cursor for them: in play it is hidden and held in the
/// window, so that the mouse can turn the view without end. Cursor and camera remember one menu inside another.
class menuPause : public component {
public:
    struct canvasInfo {
        std::string Name;
        ref<canvas> mainCanvas;
    };
    /// A menu of the running game, as whoever owns it reports it.
    struct ingameMenuInfo {
        std::string Name;
        bool menuOpened = false;
        event<> closeMenuEvent;                ///< The pause closes what is open.
        bool useEventOnOpenClose = false;
        event<> eventOnOpen, eventOnClose;
    };
    struct cursorStateInfo {
        bool currentVisible = false, previousVisible = false;
        bool currentCameraEnabled = false, previousCameraEnabled = false;
    };
    bool menuPauseEnabled = true;
    bool pauseAudioListenerOnGamePaused = true;
    bool closeOnlySubMenuIfOpenOnEscape = false;  ///< While a menu is open, the pause only closes it.
    std::vector<std::shared_ptr<ingameMenuInfo>> ingameMenuInfoList;
    ref<sceneObject> pauseMenu;                ///< Shown while the game is paused.
    bool gamePaused = false;
    bool playerMenuActive = false, usingSubMenu = false;
    bool useTouchControls = false;
    bool dead = false;                         ///< No pause, and a click leaves the cursor free.
    bool openOrClosePlayerOpenMenuByNamePaused = false;
    bool pauseGameInputPaused = false;         ///< The pause key does nothing.
    bool mouseButtonPressPaused = false;       ///< A click leaves the cursor free.
    ref<gameManager> mainGameManager;          ///< Found in the scene when empty.
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<playerInputManager> playerInput;
    ref<camera> mainCanvasCamera;              ///< Draws the player's canvases while the screen is split.
    ref<canvas> mainCanvas;
    ref<editControlPosition> editControlPositionManager;
    ref<mouseCursorController> mouseCursorControllerManager;  ///< A gamepad's way through the menus.
    std::vector<std::shared_ptr<canvasInfo>> canvasInfoList;

    void start() { reloadStart(); }
    void frame();
    void reloadStart();
    void setUseTouchControlsStateFromEditor(bool state) { useTouchControls = state; }
    void updateTouchButtonsComponents();

    void inputPauseGame();
    void pause();                              ///< Pauses or goes on, with all players.
    void setPauseScreenWithoutPausingGameState(bool state);  ///< Cursor and view as in a pause, while time goes on.
    void setPauseGameInputPausedState(bool state) { pauseGameInputPaused = state; }
    void setMenuPausedState(bool state);       ///< Another player did: this one cannot go on by itself.
    bool isMenuPaused() const { return gamePaused; }
    bool isGamePaused() const;
    void closeAllIngameMenus();                ///< Each by its own way of closing.
    void confirmExit();                        ///< Ends the game.

    void openOrClosePlayerMenu(bool state, ref<transform> blurUIParent, bool useBlurUIPanel);
    void setIngameMenuOpenedState(const std::string& ingameMenuName, bool state, bool activateEvents);
    void enableOrDisablePlayerMenu(bool state, bool pausePlayerMovement);
    void usingSubMenuState(bool state);
    void showOrHideCursor(bool value);
    void changeCameraState(bool state);        ///< False: the view stands still.

    void setCanvasInfo(bool fromEditor);
    void addNewCanvasToList(ref<canvas> newCanvas);
    void enableOrDisableDynamicElementsOnScreen(bool state);

private:
    bool aClickCapturesTheCursor() const;
    bool needsTheCursor() const;
    void showOrHideGamepadCursor(bool state);

    cursorStateInfo cursorState;
    ref<inputManager> input;
    bool forced = false;                      // another player's pause
    bool leavingMenu = false;
    float cursorChanged = -10;                // real seconds
};
