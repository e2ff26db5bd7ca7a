#pragma once
#include "platform/scene/component.h"

class dynamicSplitScreenSystem;
class friendListManager;
class menuPause;
class playerCamera;
class playerComponentsManager;
class playerController;
class playerInputManager;
class saveGameSystem;

/// The player characters of the scene, as the parent of them all: who they are, how they share the screen, and which
/// one the human controls while the others are partners led by the game.
class playerCharactersManager : public component {
public:
    struct playerInfo {
        std::string Name;                          ///< "Player 1", "Player 2" …
        ref<sceneObject> playerParentSceneObject;  ///< The player's top object.
        ref<sceneObject> playerControllerSceneObject;
        ref<sceneObject> playerCameraSceneObject;
        ref<playerController> playerControllerManager;
        ref<playerCamera> playerCameraManager;
        ref<playerInputManager> playerInput;
        ref<menuPause> pauseManager;
        ref<playerComponentsManager> mainPlayerComponentsManager;
        ref<friendListManager> mainFriendListManager;
        ref<saveGameSystem> mainSaveGameSystem;
        bool useByAI = false;
        bool showEventSettings = false;
        event<> eventToSetCharacterAsAI;
        event<> eventToSetCharacterAsPlayer;
        bool useOnlyKeyboard = false;
    };

    /// One viewport, in parts of the screen.
    struct cameraInfo {
        float newX = 0, newY = 0, newW = 1, newH = 1;
    };

    struct cameraStates {
        std::string Name;
        int numberfOfPlayers = 1;
        std::vector<shared<cameraInfo>> cameraInfoList;
    };

    bool searchPlayersAtStart = false;  ///< Make the list of players from the characters below.
    int currentNumberOfPlayers = 1;     ///< So many may play; the others are inactive.
    ref<sceneObject> mainCharacter;     ///< The first player's top object.
    std::vector<shared<playerInfo>> playerList;
    std::string cameraStateNameToUse = "1 Player";
    std::vector<shared<cameraStates>> cameraStatesList;
    std::vector<ref<sceneObject>> extraCharacterList;  ///< The other players. Missing ones are copies of the first.
    vector3 newPlayerPositionOffset;                   ///< From each player to the next, wherever the scene has put him.
    vector2 regularReferenceResolution{1280, 720};
    vector2 splitReferenceResolution{2560, 1440};
    vector3 currentCharacterPosition;
    std::vector<ref<sceneObject>> auxPlayerList;
    shared<playerInfo> currentPlayeraInfoActive;  ///< Whom the human controls.
    bool setCurrentCharacterToControlAndAIAtStart = false;
    std::string currentCharacterToControlName = "Player 1";
    float delayTimeToChangeBetweenCharacters = 1;
    int currentCharacterToControlIndex = 0;
    std::vector<std::string> cameraStatesListString;
    int currentCameraStateIndex = 0;
    bool characterToControlAtStartConfigured = false;
    float lastTimeCharacterChange = 0;
    ref<saveGameSystem> lastAtCheckpoint;  ///< Who came to the last checkpoint: there all go on.
    shared<playerInfo> previousCharacterInfoActive;
    bool configureLocalMultiplayerCharactersOnAwake = false;
    int numberOfPlayersOnAwake = 0;
    std::string cameraStateNameOnAwake;
    ref<dynamicSplitScreenSystem> mainDynamicSplitScreenSystem;

    static std::vector<shared<playerInfo>> playerListValue;  ///< Of the scene's manager.
    static int playerListCount;
    /// Tells the player of that number whether the keyboard or a gamepad was used last.
    static void checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard, int playerID);

    // Local multiplayer, step by step. The last argument says that a tool asks.
    void searchPlayersOnTheLevel(bool creatingNewPlayers, bool creatingCharactersOnEditor);
    void setNumberOfPlayers(bool creatingCharactersOnEditor);
    void setCameraConfiguration(bool creatingCharactersOnEditor);
    void updateHUD(bool creatingCharactersOnEditor);
    void setPlayerID(bool creatingCharactersOnEditor);
    void assignMapSystem(bool creatingCharactersOnEditor);
    void enableOrDisableSingleCameraState(bool state, bool creatingCharactersOnEditor);
    void enableOrDisableDynamicSplitCameraState(bool state, bool creatingCharactersOnEditor);

    void setAsCurrentCharacterToControlByName(const std::string& playerName);
    void setAsCurrentCharacterToControlBySceneObject(ref<sceneObject> character);
    void setAsCurrentCharacterToControlByPlayerTransform(ref<transform> character);
    void setNextCharacterToControl();
    void inputSetNextCharacterToControl();
    void setAsCurrentPlayerActive(const std::string& playerName);  ///< Another body takes the place of the present one.

    void setCharactersManagerPauseState(bool state);
    void checkGameInfoToLoad(int slot, const std::string& saveFolderPath, const std::string& fileSuffix);
    void checkComponentsToInitialize();
    void saveGameInfoFromEditor(int slot, const std::string& infoTypeName, const std::string& fileSuffix);
    void saveGameWhenReturningHomeMenu();
    void saveEverybody(int slot, ref<saveGameSystem> requester);  ///< What all players have, into one slot.
    int claimSavedID(const ref<playerController>& controller);    ///< By which saved files know him: each has his own.

    bool isCharacterInList(ref<sceneObject> character) const;
    bool anyCharacterDead() const;
    ref<playerController> getMainPlayerController() const;
    ref<sceneObject> getMainPlayerSceneObject() const;
    ref<menuPause> getPauseManagerFromPlayerByIndex(int index) const;

    int getPlayerListCount() const { return static_cast<int>(playerList.size()); }

    // For tools.
    void toogleUseOnlyKeyboardGamepad(const std::string& playerName);
    void setExtraCharacterList();
    void getCameraStateListString();

protected:
    void created() override;
    void frame() override;

private:
    void configurePlayers();  // once, for whoever needs them first
    void createOtherPlayers();
    static void deactivatePlayer(const playerInfo&);
    void bringIntoGame(const playerInfo&, float playerIndex);
    void setUpScreen(playerInfo&, const cameraInfo&);
    bool playersHaveOwnInput() const;  // one has the keyboard alone, or each his gamepad
    void assignMenuInput();
    bool menusHaveOwnInput = false;
    static void showBodyToOthers(const playerInfo&);
    void makeFollow(playerInfo&, ref<sceneObject> partner);

    bool playersConfigured = false;
    std::vector<ref<sceneObject>> extraCharacterPool;  // all who may play beside the first one
    std::vector<std::pair<ref<playerController>, int>> saveIDByPlayer;
};
