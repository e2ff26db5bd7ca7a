#pragma once
#include "core/eventParameters.h"
#include "ui/console/commandParser.h"

class gameManager;
class inputManager;
class menuPause;
class playerController;
class playerInputManager;
class templatesManager;
class uiRect;
class uiScrollView;
class uiText;

/// A player's console: commands are typed key by key, and scene data says what each of them does.
class consoleMode : public component {
public:
    struct commandInfo {
        std::string Name;  ///< The word to type, in any case.
        std::string description;
        std::string commandExecutedText;      ///< Printed after it ran …
        std::string incorrectParametersText;  ///< … or when what follows the word makes no sense.
        event<> eventToCall;
        bool eventSendValues = false;  ///< Raises those below instead.
        bool containsAmount = false;
        eventParameters::eventToCallWithAmount eventToCallAmount;
        bool containsBool = false;
        eventParameters::eventToCallWithBool eventToCallBool;
        bool containsName = false;
        eventParameters::eventToCallWithString eventToCallName;
    };

    bool consoleModeEnabled = true;
    std::vector<shared<commandInfo>> commandInfoList;
    ref<sceneObject> consoleWindow;
    ref<transform> commandTextParent;  ///< Holds the printed lines …
    ref<uiRect> commandTextParentRectTransform;
    ref<uiText> currentConsoleCommandText;  ///< … and, as the last of them, the line that is being typed.
    ref<uiScrollView> commandListScrollRect;
    std::string incorrectCommandMessage;
    float lineSpacingAmount = 0;  ///< Units of the canvas for a line.
    ref<transform> spawnPosition;
    float maxRadiusToInstantiate = 0;          ///< Metres.
    float deletingTextRate = 0.3f;             ///< Seconds for a letter while a key that deletes is held …
    float startDeletingTimeAmount = 0.5f;      ///< … for as long as this.
    std::vector<std::string> allowedKeysList;  ///< Names of keys in lower case; the others do nothing.
    ref<inputManager> input;                   ///< By default the scene's.
    ref<playerInputManager> playerInput;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<gameManager> mainGameManager;            ///< By default the scene's.
    ref<templatesManager> mainTemplatesManager;  ///< By default the scene's …
    ref<sceneObject> templatesManagerTemplate;   ///< … or one made from this.

    bool consoleOpened = false;
    std::string currentTextWritten;
    std::string previousTextWritten;  ///< The last line that ran, in lower case.
    bool capsLockActivated = false;
    int numberOfLines = 0;
    std::vector<std::string> previousCommandList;
    int previousCommandListIndex = 0;

    void inputActivateConsoleMode();
    void openOrCloseConsoleMode(bool state);

    void setConsoleModeEnabledState(bool state) { consoleModeEnabled = state; }

    bool checkCurrentCommand(const std::string& currentCommand);  ///< True when a command ran.
    void createNewCommandText(const std::string& commandContent);

    void stopDeletingText() { deletingText = canStartDeletingText = false; }

    // For the events of commands.
    void showCommandList();
    void clearCommandList();
    void spawnObject();
    void showSpawnObjectsList();
    void killAllEnemies();  ///< All but players and friends.
    void killAllCharacters();
    void destroyAllVehicles();
    static void spawnSceneObject(ref<sceneObject> objectToSpawn, vector3 position, ::rotation orientation);

    void addCommand();

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void checkKeyPressed(const std::string& keyPressed);
    void handleKeyUp(const std::string& key);
    void repeatDeleting();
    void deleteLastLetter();
    void runTypedLine();
    std::string stepThroughHistory(bool earlier);

    void resetAutocompleteParameters() { completion.reset(); }

    void showTypedLine();
    void setScrollRectPosition(vector3 position);
    routine scrollTo(vector3 position);
    std::vector<commandSyntax> commandSyntaxes() const;
    bool ensureTemplatesManager();

    std::vector<ref<sceneObject>> printedLines;
    bool arrowKeyPressed = false;
    bool shiftHeld = false;  // since the console is open
    commandCompletion completion;
    bool deletingText = false, canStartDeletingText = false;
    double lastTimeDeletePressed = 0, lastTimeDeletingText = 0;  // real seconds
    routineSlot scrollRoutine;
};
