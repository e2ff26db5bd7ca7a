#pragma once
#include "platform/reflection/event.h"
#include "platform/scene/component.h"

class camera;
class canvas;
class editControlPosition;
class gameManager;
class inputManager;
class material;
class mouseCursorController;
class playerCamera;
class playerController;
class playerHealthBarManagementSystem;
class playerInputManager;
class playerPickupIconManager;
class playerScreenObjectivesSystem;
class playerWeaponsManager;
class timeBullet;
class uiButton;
class uiGroup;
class uiImage;
class uiRect;

/// What a scene says about a player's menus, and where they find the player's other parts.
struct menuPauseSettings {
    /// A page of the pause menu.
    struct submenuInfo {
        std::string Name;
        ref<sceneObject> menuSceneObject;
        bool isSubMenu = false;  ///< From here the pause key leads back to the first page.
        bool menuOpened = false;
        bool useEventOnOpen = false;
        event<> eventOnOpen;
        bool useEventOnClose = false;
        event<> eventOnClose;
    };

    /// One of the menus that the player leafs through.
    struct playerMenuInfo {
        std::string Name;  ///< As its owner reports it.
        bool menuCanBeUsed = true;
        event<> currentMenuEvent;  ///< Opens it, or closes it when it is open.
    };

    /// A menu of the running game, as whoever owns it reports it.
    struct ingameMenuInfo {
        std::string Name;
        bool menuOpened = false;
        event<> closeMenuEvent;  ///< The pause closes what is open.
        event<> stepBackEvent;   ///< The player's keys for leaving do this instead, where a menu has pages.
        bool useEventOnOpenClose = false;
        onlyWith(useEventOnOpenClose) event<> eventOnOpen, eventOnClose;
        bool useMenuCanvasGroup = false;  ///< It fades, if `useCanvasGroup` is set, too.
        ref<uiGroup> menuCanvasGroup;
        routineSlot menuCanvasGroupRoutine;
        ref<sceneObject> menuPanelSceneObject;  ///< Shown until it has faded out.
        bool setCustomTimeScale = false;
        float customTimeScale = 0;  ///< How fast the game goes on meanwhile.
        bool pauseAIWhenOpenMenu = false;
    };

    struct canvasInfo {
        std::string Name;
        ref<canvas> mainCanvas;
        ref<canvas> mainCanvasScaler;  ///< A canvas scales itself: the same one.
    };

    /// Of questions and pages that open over a menu: the keys for leaving press the one that is shown, and leave nothing else.
    std::vector<ref<uiButton>> waysBack;

    // The pause.
    bool menuPauseEnabled = false;                ///< The player can pause.
    bool closeOnlySubMenuIfOpenOnEscape = false;  ///< While a menu is open, the player's pause key only closes it.
    bool pauseAudioListenerOnGamePaused = true;
    bool useEventsOnPauseResume = false;
    onlyWith(useEventsOnPauseResume) event<> eventOnPauseGame, eventOnResumeGame;
    std::vector<shared<submenuInfo>> submeneInfoList;
    std::string mainPauseMenuName = "Pause Menu";  ///< The page that opens with the pause.
    ref<sceneObject> pauseMenu;                    ///< Shown while the game is paused; the pages may lie below it.
    bool usePreviousMenuManagement = false;        ///< No pages; nor are there if none is `mainPauseMenuName`.
    ref<transform> pauseMenuParent;

    // The menus of the running game.
    std::vector<shared<playerMenuInfo>> playerMenuInfoList;
    bool changeBetweenMenusInputEnabled = true;
    bool useDefaultPlayerMenuNameToOpen = false;  ///< Otherwise the first usable one opens.
    std::string defaultPlayerMenuNameToOpen;
    std::vector<shared<ingameMenuInfo>> ingameMenuInfoList;
    bool useCanvasGroup = false;
    float fadeOnPanelSpeed = 0, fadeOffPanelSpeed = 0;  ///< Alpha a second as they close, and as they open; 0: at once.
    std::vector<ref<sceneObject>> touchZoneList;        ///< Off while a menu is open.

    // Death and scenes.
    bool activateDeathMenuWhenPlayeDies = true;
    ref<sceneObject> dieMenu;
    event<> eventToGoOn;  ///< Gets the dead up, where the scene wants it.
    int sceneNumberForHomeMenu = 0;
    bool saveGameAutomaticallyOnReturnToHome = false;

    // What lies over the game.
    bool fadeScreenActive = true;   ///< The scene begins black and clears up. Also: a fade is under way.
    float fadeScreenSpeed = 2;      ///< Seconds.
    ref<uiImage> blackBottomImage;  ///< Covers the whole screen.
    bool blurPanelEnabled = true;
    bool useBlurUIPanelOnPlayerMenu = false, useBlurUIPanelOnPause = false;
    ref<sceneObject> blurUIPanel;      ///< Lies behind whatever menu is open.
    ref<transform> blurUIPanelParent;  ///< Its home.
    ref<material> blurUIPanelMaterial;
    ref<uiImage> blurUIPanelImage;
    float blurUIPanelValue = 4.4f, blurUIPanelSpeed = 10;           ///< The material's "_Size", and its change a second.
    float blurUIPanelAlphaValue = 120, blurUIPanelAlphaSpeed = 10;  ///< 0 to 255, and its change a second.

    // Help, on F1 and F2.
    bool inputHelpMenuEnabled = false, inputHelpMenuEnabledState = false;
    ref<sceneObject> inputHelpMenuSceneObject;
    bool mechanicsHelpMenuEnabled = false, mechanicsHelpMenuEnabledState = false;
    ref<sceneObject> mechanicsHelpMenuSceneObject;

    // What is shown of the game.
    event<bool> eventToEnableOrDisableAllPlayerHUD, eventToEnableOrDisableSecondaryPlayerHUD, eventToEnableOrDisableAllVehicleHUD;
    event<bool> eventToEnableOrDisableDynamicElements;  ///< Hides what else would lie over an open menu.
    /// A menu for thumbs takes the whole of a split screen: hides what the scene says to the others there.
    event<bool> eventToShowOrHideOthers;
    ref<sceneObject> dynamicUIElementsParent;
    std::vector<shared<canvasInfo>> canvasInfoList;  ///< All that is drawn for this player.
    ref<canvas> mainCanvas;
    ref<canvas> mainCanvasScaler;  ///< The same one.
    ref<uiRect> mainCanvasRectTransform;
    ref<camera> mainCanvasCamera;  ///< Draws the player's canvases while the screen is split.
    ref<sceneObject> touchPanel;

    // The player's parts, and the scene's: those are found when empty.
    ref<gameManager> mainGameManager;
    ref<inputManager> input;
    ref<timeBullet> timeManager;
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<playerInputManager> playerInput;
    ref<playerWeaponsManager> mainWeaponsManager;
    ref<playerHealthBarManagementSystem> mainPlayerHealthBarManager;
    ref<playerScreenObjectivesSystem> playerScreenObjectivesManager;
    ref<playerPickupIconManager> mainPlayerPickupIconManager;
    ref<editControlPosition> editControlPositionManager;
    ref<mouseCursorController> mouseCursorControllerManager;  ///< A gamepad's way through the menus.
};
