#pragma once
#include "blocks/confirmation.h"
#include "platform/math/shapes.h"
#include "platform/scene/component.h"

class camera;
class clipPlayer;
class gameManager;
class playerCamera;
class playerComponentsManager;
class playerController;
class saveGameInfo;
class texture;
class uiButton;
class uiImage;
class uiRawImage;
class uiScrollBar;
class uiText;

/// The saved games, in slots: some that the player fills from the menu, some where games save themselves, one for the way into
/// another scene. Each player has such a menu, and so has each save station and the home menu. Whoever saves, saves everybody.
///
/// The slots and their file (saveGameSystem.cpp), the saves of one game
/// (…Games.cpp), saving (…Save.cpp), loading (…Load.cpp), the menu (…Menu.cpp).
class saveGameSystem : public component {
public:
    /// A saved game: where it goes on. The file holds its members in this order.
    struct saveStationInfo {
        std::string chapterNumberAndName;
        float saveStationPositionX = 0, saveStationPositionY = 0, saveStationPositionZ = 0;
        float saveStationRotationX = 0, saveStationRotationY = 0, saveStationRotationZ = 0;  ///< Degrees.
        bool usePlayerCameraOrientation = false;
        float playerCameraRotationX = 0, playerCameraRotationY = 0, playerCameraRotationZ = 0;
        float playerCameraPivotRotationX = 0;  ///< 0 to 360.
        int saveStationScene = 0;              ///< By build index.
        bool isPlayerDriving = false;
        std::string currentVehicleName;
        int id = 0;                            ///< Of the save station.
        int saveNumber = 0;                    ///< The slot.
        float playTime = 0;                    ///< Seconds.
        std::int64_t saveDate = 0;             ///< As `currentLocalDate` tells it.
        bool useRaycastToPlacePlayer = false;  ///< He is set down on the ground.
        bool isCheckpointSave = false;
        int checkpointID = 0;       ///< On the way into another scene: the level manager where he arrives …
        int checkpointSceneID = 0;  ///< … and that scene.
        bool savingGameToChangeScene = false, usedForAutoLoadSave = false;
    };

    /// A slot on the screen. Any part may be missing.
    struct buttonInfo {
        ref<sceneObject> slotSceneObject;
        ref<uiButton> button;
        ref<uiRawImage> icon;  ///< What one saw when one saved.
        ref<uiText> chapterName, playTime, saveNumber, saveDate, saveHour;
        ref<sceneObject> pressedIcon;  ///< It is the chosen one.
        bool infoAdded = false;        ///< It shows a saved game.
        bool isCheckpointSave = false, usedForAutoLoadSave = false;
    };

    /// What is saved of a player, each kind in a file of its own.
    struct saveInfo {
        std::string Name;
        bool saveInfoEnabled = true;
        std::string saveFileName;  ///< Version and ending follow.
        bool showDebugInfo = false;
        ref<saveGameInfo> mainSaveGameInfo;
    };

    // The slots
    ref<sceneObject> saveMenu, saveGameList;  ///< The menu, and in it the list, with a slot as the pattern for all.
    ref<sceneObject> slotTemplate;
    std::vector<shared<buttonInfo>> saveGameListElements;
    int checkpointSlotsAmount = 1;  ///< Each game saves itself in one of them. Two or more: others are added when long games fill them.
    ref<uiScrollBar> scrollBar;
    bool isPhysicalSaveStation = true;
    ref<transform> saveStationPosition;  ///< Where the player will appear …
    layerMask savePositionLayermask;     ///< … set down on this ground at a station.
    ref<camera> photoCapturer;
    vector2 captureResolution{240, 135};
    std::string currentSaveDataPath, currentSaveDataName;
    bool useEventIfGameToContinueAvailable = false;
    event<> eventfGameToContinueAvailable;
    bool showDebugInfo = false;

    // Saving and loading
    int sceneToLoadNewGame = 0;
    bool usePlayerCameraOrientation = false;
    saveStationInfo mainSaveStationInfo;         ///< What the next saved game begins as.
    std::vector<shared<saveInfo>> saveInfoList;  ///< Numbers first, missions last: these tell all others how things stand.
    bool ignoreShowDebugInfoOnSave = false, ignoreShowDebugInfoOnLoad = false;
    bool useSavingIcon = false;
    ref<sceneObject> savingIcon;
    std::string savingGameAnimationName;
    float animationSpeed = 0.5f;
    ref<sceneObject> messagePanel;  ///< Tells that the disk refuses, or that a file was damaged …
    ref<uiText> messageText;
    float messageDuration = 6;  ///< … for so many real seconds.
    ref<sceneObject> playerCameraSceneObject, playerControllerSceneObject;
    ref<playerController> mainPlayerController;
    ref<playerCamera> mainPlayerCameraManager;
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<gameManager> gameManagerComponent;

    // The menu
    ref<uiImage> saveButton, loadButton, deleteButton;  ///< The first may be missing.
    color disableButtonsColor, originalColor;
    std::string animationName;  ///< Of a station that opens.
    ref<clipPlayer> stationAnimation;
    bool usingSaveStation = false;
    ref<uiButton> currentButton;  ///< The chosen slot …
    int currentButtonIndex = -1;  ///< … and its place.
    bool canSave = false, canLoad = false, canDelete = false;

    void startGameSystem();  ///< Once, by its start or by who needs it before.
    std::vector<shared<saveStationInfo>> loadFile();
    void saveCameraView(const std::string& saveNumber);
    void pressDelete();  ///< Asks first, and deletes when pressed again; so does `pressSave`, where a game would be lost.
    void pressSave();
    void deleteGame();  ///< The chosen slot.

    const std::vector<shared<saveInfo>>& getSaveInfoList() const { return saveInfoList; }

    void showSaveList(const std::vector<shared<saveStationInfo>>& list);
    void showSaveSlotInfo(shared<saveStationInfo> entry, int index);

    // Saving. False: nothing was saved.
    void saveGame();  ///< Into the chosen slot.
    bool saveCurrentGame(int saveSlotIndex, bool useCustomSaveTransform, bool isCheckpointSave, int checkpointID, int checkpointSceneID,
            bool savingGameToChangeScene);
    /// Every save that nobody chose in a menu.
    bool saveGameCheckpoint(ref<transform> customTransform, int checkpointID, int checkpointSceneID, bool overwriteThisCheckpointActive,
            bool savingGameToChangeScene);
    void saveGameWhenReturningHomeMenu();
    void saveGameInfoFromEditor(int saveNumberToLoad, const std::string& infoTypeName, const std::string& extraFileString);
    void setSaveGameTransformInfo(ref<transform> savePosition, bool canUsePlayerCameraOrientation);
    void getPlayerComponents();

    void setStationIde(int idValue) { mainSaveStationInfo.id = idValue; }

    void playSavingGameAnimation();
    void saveParts(int saveNumber);  ///< Those of its player; they wait to be written.
    void initializeSlot(int saveNumber);
    int slotAtSceneStart();  ///< It keeps the things of players who aren't here. -1: none.

    // Loading. False: there is no such game.
    void loadGame();  ///< The chosen slot.
    void continueGame();
    void newGame();
    bool reloadLastCheckpoint();
    bool activateAutoLoad();
    void cancelTravel();       ///< He was saved to change scenes, but stays.
    bool isOverAbyss() const;  ///< He has stood before, and there is nothing below him, however deep.
    void standWhereHeStood();
    bool loadSceneAgain();  ///< The present scene, from the slot in which it began.
    void checkGameInfoToLoad(int lastSaveNumber, const std::string& folder, const std::string& extraFileString);
    void checkComponentsToInitialize();

    // The menu
    void activateSaveStation();  ///< With each use: opens it, or closes it.
    void closeSaveStation();     ///< By whoever uses it.
    void openSaveGameMenu();
    void loadStates();
    void getSaveButtonSelected(ref<uiButton> buttonToCheck);
    void changeButtonsColor(bool keepSelection, bool allowSave, bool allowLoad, bool allowDelete);
    void updateSaveSlotContent(int slotIndex, shared<saveStationInfo> entry);
    std::string convertSecondsIntoHours(float value) const;
    void setPhotoCapturerState(bool state);
    void showMessage(const std::string& message);

protected:
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    using record = shared<saveStationInfo>;
    bool findGameManager();
    const std::vector<record>& refreshSavedGames();
    record recordInSlot(int slot);
    bool isSavedOrLoadedByThisScene(const record&, bool onlySavedByThisScene = false) const;
    static record newest(const std::vector<record>& list, const std::function<bool(const record&)>& isWanted);
    bool isAutosave(const saveStationInfo&) const;
    int autosaveSlot();
    std::int64_t idOfThisGame(const std::vector<record>& list) const;
    std::int64_t nextSaveDate(const std::vector<record>& list) const;

    struct slotCandidate {
        int slot;
        float cost;  // seconds of play that would be lost
    };

    slotCandidate cheapestAutosaveSlot(const std::vector<record>& list) const;
    void reportDamagedFiles();

    static constexpr int maxSlots = 200;
    void buildSlots();
    void ensureSlotFor(const saveStationInfo&);

    int autosaveSlotCount() const {
        return static_cast<int>(std::ranges::count_if(saveGameListElements, [](const auto& slot) { return slot->isCheckpointSave; }));
    }

    shared<buttonInfo> addSlot(bool isCheckpointSave, bool usedForAutoLoadSave);
    int lastSlotWith(bool buttonInfo::*flag) const;
    std::string screenshotFile(int slot) const;
    bool takeScreenshot(int slot);
    void showScreenshot(buttonInfo& slot, int index, std::int64_t date);
    void showSlotEmpty(int index);

    void clearSelection() { changeButtonsColor(false, false, false, false); }

    void setStationOpen(bool state);
    void sortSlotsAndFocus();

    ref<sceneObject> user() const;
    saveGameSystem& userSaveSystem();
    int claimSavedID() const;
    routine trackLastGround();
    enum class groundKind { firm, any };
    bool hasSupport(const playerController&, groundKind, float depth) const;

    // a fall from there does no harm
    bool hasFirmGround(const playerController& player) const { return hasSupport(player, groundKind::firm, 5); }

    void updateSavedPose();
    bool loadSlot(int index);
    void showNotice(const std::string& message);  // what is no fault
    routine showMessagePanel();

    routineSlot groundRoutine, messageRoutine;
    vector3 lastGroundPosition;  // where he stood last, on firm ground
    rotation lastGroundRotation;
    bool hasLastGround = false, slotsBuilt = false;
    confirmation pendingConfirmation;
    std::vector<ref<texture>> screenshots;          // its own, by slot …
    std::vector<std::int64_t> screenshotSaveDates;  // … and of which games: each is read once
};
