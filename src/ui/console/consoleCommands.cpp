// What typed lines do.
#include "core/MVX_Utils.h"
#include "core/templatesManager.h"
#include "damage/health.h"
#include "ui/console/consoleMode.h"
#include "vehicles/hub/vehicleHUDManager.h"

std::vector<commandSyntax> consoleMode::commandSyntaxes() const {
    std::vector<commandSyntax> syntaxes;
    for (const auto& command : commandInfoList)
        syntaxes.push_back({command->Name, command->containsAmount, command->containsBool, command->containsName});
    return syntaxes;
}

bool consoleMode::checkCurrentCommand(const std::string& currentCommand) {
    const std::string line = currentCommand;
    createNewCommandText("> " + line);
    if (line.empty()) return false;
    arrowKeyPressed = false;
    previousCommandList.push_back(line);
    previousCommandListIndex = static_cast<int>(previousCommandList.size()) - 1;
    resetAutocompleteParameters();

    const parsedCommand typed = readCommand(commandSyntaxes(), line);
    if (typed.commandIndex < 0) {
        createNewCommandText(incorrectCommandMessage);
        return false;
    }
    const auto command = commandInfoList[static_cast<std::size_t>(typed.commandIndex)];
    if (command->containsAmount)
        for (const int number : readAmount(line).numbers) logInformation(toText(number), this);
    if (command->containsBool) logInformation(toText(typed.state), this);
    if (!typed.hasValidParameters) {
        createNewCommandText(command->incorrectParametersText);
        return false;
    }
    if (command->eventSendValues) {
        if (command->containsAmount) command->eventToCallAmount(static_cast<float>(typed.amount));
        if (command->containsBool) command->eventToCallBool(typed.state);
        if (command->containsName) {
            logInformation(typed.name, this);
            command->eventToCallName(typed.name);
        }
    } else command->eventToCall();
    createNewCommandText(command->commandExecutedText);
    return true;
}

void consoleMode::showCommandList() {
    for (const auto& command : std::vector(commandInfoList)) createNewCommandText(command->Name + " -> " + command->description);
}

// Things from the catalogue

static const std::string unknownObjectMessage = "That object doesn't exist";
constexpr int maxSpawnCount = 100;  // a slip of the finger must not end the game

bool consoleMode::ensureTemplatesManager() {
    if (!mainTemplatesManager) mainTemplatesManager = world().first<templatesManager>();
    if (!mainTemplatesManager && templatesManagerTemplate) {
        const auto managerObject = world().copy(templatesManagerTemplate, vector3());
        managerObject->name = "Templates Manager";
        mainTemplatesManager = managerObject->getBelow<templatesManager>();
    }
    if (mainTemplatesManager) return true;
    logWarning("WARNING: no templates manager component was found in the scene, make sure to add one to the level", this);
    createNewCommandText(unknownObjectMessage);
    return false;
}

void consoleMode::spawnObject() {
    if (!ensureTemplatesManager()) return;
    const spawnRequest request = readSpawnRequest(previousTextWritten);
    for (const int number : request.count.numbers) logInformation(toText(number), this);
    if (request.name.empty()) return;
    logInformation(request.name, this);
    const auto original = mainTemplatesManager->getTemplateSceneObject(request.name);
    if (!original) return createNewCommandText(unknownObjectMessage);
    const transform& spawnTransform = spawnPosition ? *spawnPosition : object().transform;
    for (int i = 0; i < std::min(request.count.value, maxSpawnCount); ++i)
        spawnSceneObject(original, spawnTransform.position() + maxRadiusToInstantiate * randomInUnitSphere(), spawnTransform.rotation());
}

void consoleMode::spawnSceneObject(ref<sceneObject> objectToSpawn, vector3 position, ::rotation orientation) {
    world().copy(objectToSpawn, position, orientation);
}

void consoleMode::showSpawnObjectsList() {
    if (!ensureTemplatesManager()) return;
    for (const auto& category : mainTemplatesManager->templateCategoryInfoList)
        for (const auto& entry : category->templateInfoList) createNewCommandText(entry->Name);
}

// Everybody

void consoleMode::killAllEnemies() {
    for (const auto& somebody : world().all<health>())
        if (somebody && !somebody->object().hasTag("Player") && !somebody->object().hasTag("friend")) somebody->killByButton();
}

void consoleMode::killAllCharacters() {
    for (const auto& somebody : world().all<health>())
        if (somebody) somebody->killByButton();
}

void consoleMode::destroyAllVehicles() {
    for (const auto& vehicle : world().all<vehicleHUDManager>())
        if (vehicle) vehicle->destroyVehicle();
}

void consoleMode::addCommand() {
    const auto command = std::make_shared<commandInfo>();
    command->Name = "New Command";
    commandInfoList.push_back(command);
}
