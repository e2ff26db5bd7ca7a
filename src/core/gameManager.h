#pragma once
#include "platform/scene/component.h"
#include "save/saveGameSystem.h"

class camera;
class playerCamera;
class playerCharactersManager;
class playerController;

/// The one component that every game scene carries: global settings, where the game's files lie, and the start of the
/// scene. What the save system wrote into the preferences before it loaded this scene places the player here.
class gameManager : public component {
public:
    bool loadEnabled = false;  ///< This scene loads save slots and takes over what the last scene handed on.
    bool limitFps = false;
    bool updateLimitFpsIfChangeDetected = false;  ///< Sets the limit again whenever something changed it.
    int targetFps = 60;
    float playTime = 0;                  ///< Scaled seconds since the start, or since the save system last took them.
    float playTimeBefore = 0;            ///< What this game had been played until then.
    std::string chapterInfo;             ///< Stored with each save.
    bool useRelativePath = false;        ///< Data folders in the working folder; never on phones.
    std::string versionNumber = "3-01";  ///< Ends the name of every data file.
    std::string saveGameFolderName = "Save";
    std::string saveFileName = "Save State";
    std::string saveCaptureFolder = "Captures";
    std::string saveCaptureFileName = "Photo";
    std::string touchControlsPositionFolderName = "Touch Buttons Position";
    std::string touchControlsPositionFileName = "Touch Positions";
    std::string saveInputFileFolderName = "Input";
    std::string saveInputFileName = "Input File";
    std::string defaultInputSaveFileName = "Default Input File";
    std::string fileExtension = ".txt";
    int slotBySaveStation = 0;  ///< Slots that the save menu offers.
    bool saveCameraCapture = true;
    layerMask layer{1};         ///< Onto what an arriving player is dropped.
    int saveNumberToLoad = -1;  ///< When the last scene named no slot; -1: none.
    std::string currentPersistentDataPath, currentSaveDataPath;
    bool gamePaused = false;
    bool useTouchControls = false;
    bool touchPlatform = false;
    ref<playerCharactersManager> charactersManager;
    ref<camera> mainCamera;
    ref<sceneObject> mainPlayerSceneObject;
    ref<sceneObject> mainPlayerCameraSceneObject;
    ref<playerCamera> currentPlayerCamera;
    ref<sceneObject> templatesManagerTemplate;  ///< Made when the scene has none.
    std::vector<shared<saveGameSystem::saveStationInfo>> saveList;
    int lastSaveNumber = -1;               ///< The slot from which this scene began; -1: none.
    std::int64_t lastSaveDate = -1;        ///< When that was saved: since then another window may have saved there.
    std::vector<std::int64_t> savedDates;  ///< When this scene has saved, each time.
    bool FPSLimitAdjusted = false;

    std::string getDataPath();  ///< The save folder, which is made when missing; ends with "/".

    std::string getDataName() const { return saveFileName + " " + versionNumber; }

    std::string getTouchControlsPositionFileName() const { return touchControlsPositionFileName + " " + versionNumber; }

    int getLastSaveNumber();
    /// Writes into the preferences where the player goes on, and loads the record's scene. False: there is no such scene.
    bool getPlayerPrefsInfo(shared<saveGameSystem::saveStationInfo>);
    static void forgetHandOff();                              ///< What one scene has told the next; the player's own settings stay.
    void handOffPlayerCount();                                ///< Those who play together begin the next scene together.
    void loadOrInitializePlayer(saveGameSystem& saveSystem);  ///< From the slot from which this scene began, or as in a new game.
    void saveGameWhenReturningHomeMenu();
    void saveGameInfoFromEditor(const std::string& infoTypeName);

    void setCharactersManagerPauseState(bool state);
    ref<playerController> getMainPlayerController() const;
    bool anyCharacterDead() const;
    /// Lets go of all that keeps somebody there, before he is sent elsewhere.
    static void prepareTeleport(const ref<sceneObject>& character);
    /// Sets somebody down, or a vehicle: at rest, upright on whatever surface that is, with his view behind him.
    static void teleport(ref<sceneObject> traveller, vector3 position, rotation facing);
    static void placeBeside(const ref<sceneObject>& character, const playerController& other, vector3 offset);  ///< Where there is ground.

    const std::string& getVersionNumber() const { return versionNumber; }

    const std::string& getFileExtension() const { return fileExtension; }

    const std::vector<shared<saveGameSystem::saveStationInfo>>& getCurrentSaveList() const { return saveList; }

    void setSaveList(std::vector<shared<saveGameSystem::saveStationInfo>> l) { saveList = std::move(l); }

    ref<camera> getMainCamera() const { return mainCamera; }

    void setMainCamera(ref<camera> c) { mainCamera = c; }

    void setGamePauseState(bool state) { gamePaused = state; }

    bool isGamePaused() const { return gamePaused; }

    bool isUsingTouchControls() const { return useTouchControls; }

    void setUseTouchControlsState(bool state) { useTouchControls = state; }

    const std::string& getSaveCaptureFolder() const { return saveCaptureFolder; }

    const std::string& getSaveCaptureFileName() const { return saveCaptureFileName; }

    const std::string& getTouchControlsPositionFolderName() const { return touchControlsPositionFolderName; }

    bool isLoadGameEnabled() const { return loadEnabled; }

    bool hasLoadedGame() const { return loadEnabled && lastSaveNumber >= 0; }  ///< This scene began from a slot.

    // For tools; they change stored values only.
    void setUseTouchControlsStateFromEditor(bool state) { useTouchControls = state; }

    void setCurrentPersistentDataPath();
    void getCurrentDataPath();
    void deletePlayerPrefs();

protected:
    void created() override;

    void allCreated() override { loadOrInitializePlayers(); }

    void start() override;
    void frame() override;

private:
    std::string fileSuffix() const { return " " + versionNumber + fileExtension; }

    void loadOrInitializePlayers();
    template <class T>
    void loadOrInitialize(T& saveSystem, int slot);
    void receiveHandOff();
    void spawnDrivenVehicle(vector3 position, rotation);

    float playTimeRemainder = 0;  // seconds that `playTime`, after hours, is too coarse for
};
