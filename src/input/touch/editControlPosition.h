#pragma once
#include "platform/scene/component.h"

class gameManager;
class inputManager;
class touchButtonListener;
class uiRect;

/// Lets the player drag the controls on the screen to where the thumbs want them, and remembers that over restarts.
/// What can be moved are all buttons that the scene's `inputManager` knows; a stick with a `touchButtonListener` is one of them.
class editControlPosition : public component {
public:
    bool loadButtonsPos = false;  ///< The stored places are still to be taken; needs the game manager's `loadEnabled`.
    ref<inputManager> input;      ///< Found in the scene when it is not set, like the next.
    ref<gameManager> mainGameManager;

    // One entry for each button, in the order of the input manager.
    std::vector<ref<uiRect>> buttons;  ///< Empty: collected when the scene begins.
    std::vector<ref<touchButtonListener>> touchButtonList;
    std::vector<vector2> buttonsPos;        ///< Where they were last put, in pixels.
    std::vector<vector2> buttonPosDefault;  ///< Where the scene has them: anchored, so that it fits any screen.

    bool enableButtonEdit = false;  ///< The player is moving them.
    ref<uiRect> buttonToMove;
    bool grab = false;  ///< A finger holds that one.

    // The file.
    std::string touchControlsPositionFolderName, touchControlsPositionFileName;
    std::string currentSaveDataPath;
    bool useRelativePath = false;
    bool checkSettingsInitialized = false;

    void activateEdit();                  ///< Begins, or ends and keeps the moves.
    void disableEdit();                   ///< Ends and puts all back.
    void changeToDefault();               ///< As the scene has them; that is kept, too.
    void changeButtonsState(bool state);  ///< Whether they do anything when they are touched.
    void getTouchButtons();               ///< Takes the stored places, once.
    void getTouchButtonsComponents();     ///< Collects the buttons again.
    void Save();
    void Load();

protected:
    void frame() override;

private:
    void checkSettings();
    void findManagers();
    void recordPositions();
    void dragButtons();
    std::vector<vector2> positionsBeforeEdit;  // anchored, so that they hold on a screen of any size
    int movingFinger = -1;
    bool initialized = false;
};
