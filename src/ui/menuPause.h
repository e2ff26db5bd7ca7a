#pragma once
#include "platform/scene/component.h"

class camera;
class canvas;

/// Opens and closes a player's menus and stops the game for them.
class menuPause : public component {
public:
    struct canvasInfo {
        std::string Name;
        ref<canvas> mainCanvas;
    };
    bool gamePaused = false;
    bool useTouchControls = false;
    bool openOrClosePlayerOpenMenuByNamePaused = false;
    ref<camera> mainCanvasCamera;              ///< Draws the player's canvases while the screen is split.
    ref<canvas> mainCanvas;
    std::vector<std::shared_ptr<canvasInfo>> canvasInfoList;

    void reloadStart();
    void setUseTouchControlsStateFromEditor(bool state) { useTouchControls = state; }
    void updateTouchButtonsComponents();
    void setMenuPausedState(bool state);
    void setCanvasInfo(bool fromEditor);
    void addNewCanvasToList(ref<canvas> newCanvas);
    void enableOrDisableDynamicElementsOnScreen(bool state);
    void openOrClosePlayerMenu(bool state, ref<transform> blurUIParent, bool useBlurUIPanel);
    void setIngameMenuOpenedState(const std::string& ingameMenuName, bool state, bool activateEvents);
    void enableOrDisablePlayerMenu(bool state, bool pausePlayerMovement);
};
