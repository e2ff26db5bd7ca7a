#include "ui/console/consoleMode.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiText.h"
#include "ui/menuPause.h"

/// By keys that put in one letter each: "a", "alpha1" and "space".
static bool canBeTyped(const std::string& word, const std::vector<std::string>& keys) {
    return std::ranges::all_of(lowerCase(word), [&](char letter) {
        return std::ranges::any_of(keys, [&](const std::string& key) {
            return key == "space" ? letter == ' ' : key.find("alpha") != key.npos ? key.back() == letter : key == std::string(1, letter);
        });
    });
}

static bool dropsValues(const shared<consoleMode::commandInfo>& command) {
    return !command->eventSendValues
            && (command->eventToCallAmount.hasListener() || command->eventToCallBool.hasListener()
                    || command->eventToCallName.hasListener());
}

static const faults commandFaults[] = {
        {[](const consoleMode& console) {
             return !std::ranges::all_of(console.commandInfoList,
                     [&](const auto& command) { return canBeTyped(command->Name, console.allowedKeysList); });
         },
                "nobody can type one of its commands: its allowedKeysList lacks a key"},
        {[](const consoleMode& console) { return std::ranges::any_of(console.commandInfoList, dropsValues); },
                "a command hands over what was typed only with \"eventSendValues\": true"},
};

// The window and its keys.

static const std::string menuName = "Console Mode";

void consoleMode::start() {
    if (consoleWindow && !consoleOpened) consoleWindow->setActive(false);
}

void consoleMode::switchedOff() {
    if (!world().isClearing()) openOrCloseConsoleMode(false);
}

/// Its key works while the game counts as paused, since the console itself
/// pauses it; over the pause menu and that of the dead it opens nothing.
void consoleMode::inputActivateConsoleMode() {
    if (!consoleModeEnabled || (pauseManager && pauseManager->openOrClosePlayerOpenMenuByNamePaused)) return;
    if (consoleOpened || !pauseManager || !(pauseManager->isMenuPaused() || pauseManager->dead)) openOrCloseConsoleMode(!consoleOpened);
}

/// The player's input goes on for the keys that close menus: who could not press them would never get out again.
void consoleMode::openOrCloseConsoleMode(bool state) {
    if (consoleOpened == state) return;
    consoleOpened = state;
    stopDeletingText();
    capsLockActivated = shiftHeld = false;
    if (consoleWindow) consoleWindow->setActive(state);
    if (playerInput) playerInput->hold(playerInputManager::held::avoidInputActive, this, state);
    if (!mainGameManager) mainGameManager = world().first<gameManager>();
    const auto players = mainGameManager ? mainGameManager->charactersManager : nullptr;
    const bool isAlone = !players || players->currentNumberOfPlayers < 2;  // a partner's buttons go on working
    if (mainGameManager) mainGameManager->setGamePauseState((state && isAlone) || (pauseManager && pauseManager->isMenuPaused()));
    if (!pauseManager) return;
    pauseManager->setHeadBobPausedState(state);
    pauseManager->hold({menuPause::held::device}, this, state);
    pauseManager->openOrCloseIngameMenu(menuName, state, {}, false, true);
}

void consoleMode::frame() {
    if (!consoleOpened) return;
    if (!input) input = world().first<inputManager>();
    if (!input) return;
    for (const std::string& key : input->getKeysPressed(inputManager::buttonType::getKeyDown, true)) {
        checkKeyPressed(key);
        if (!consoleOpened) return;  // a command may close it
        if (const std::string name = lowerCase(key); name == "delete" || name == "backspace") {
            deletingText = true;
            lastTimeDeletePressed = gameTime().realTime;
        }
    }
    for (const std::string& key : input->getKeysPressed(inputManager::buttonType::getKeyUp, true)) handleKeyUp(lowerCase(key));
    if (deletingText) repeatDeleting();
}

void consoleMode::handleKeyUp(const std::string& key) {
    if (key == "leftshift" && std::exchange(shiftHeld, false)) capsLockActivated = !capsLockActivated;
    if (key == "delete" || key == "backspace") stopDeletingText();
}

void consoleMode::repeatDeleting() {
    const double time = gameTime().realTime;
    if (!canStartDeletingText) canStartDeletingText = time - lastTimeDeletePressed > startDeletingTimeAmount;
    else if (time - lastTimeDeletingText > deletingTextRate) {
        deleteLastLetter();
        showTypedLine();
        lastTimeDeletingText = time;
    }
}

void consoleMode::deleteLastLetter() {
    if (!currentTextWritten.empty()) currentTextWritten.pop_back();
}

void consoleMode::showTypedLine() {
    if (currentConsoleCommandText) currentConsoleCommandText->setText("> " + currentTextWritten);
}

void consoleMode::checkKeyPressed(const std::string& keyPressed) {
    std::string key = lowerCase(keyPressed), addedText;
    if (!contains(allowedKeysList, key)) return;
    if (key.find("alpha") != std::string::npos) key = key.substr(key.size() - 1);
    if (key == "tab") {
        addedText = completion.next(commandSyntaxes(), currentTextWritten);
        if (!addedText.empty()) {
            logInformation(completion.currentAutocompleteCommandFound + " " + toText(completion.currentAutocompleteCommandIndex), this);
            logInformation(toText(completion.autocompletingCommand), this);
            currentTextWritten.clear();
        }
    } else resetAutocompleteParameters();

    if (key == "capslock" || key == "leftshift") {
        capsLockActivated = !capsLockActivated;
        if (key == "leftshift") shiftHeld = true;
        return;
    }
    if (key == "uparrow" || key == "downarrow") addedText = stepThroughHistory(key == "uparrow");
    else if (key == "space") addedText = " ";
    else if (key == "delete" || key == "backspace") deleteLastLetter();
    else if (key == "enter" || key == "return") runTypedLine();
    else if (key != "tab") addedText = key;

    currentTextWritten += capsLockActivated ? upperCase(addedText) : lowerCase(addedText);
    showTypedLine();
    setScrollRectPosition(vector3::up * (lineSpacingAmount * static_cast<float>(numberOfLines)));
}

/// The first one after a command has run is the newest.
std::string consoleMode::stepThroughHistory(bool earlier) {
    if (previousCommandList.empty()) return {};
    const int newest = static_cast<int>(previousCommandList.size()) - 1;
    if (arrowKeyPressed) previousCommandListIndex += earlier ? -1 : 1;
    previousCommandListIndex = std::clamp(previousCommandListIndex, 0, newest);
    arrowKeyPressed = true;
    logInformation("index " + toText(previousCommandListIndex), this);
    currentTextWritten.clear();
    return previousCommandList[static_cast<std::size_t>(previousCommandListIndex)];
}

void consoleMode::runTypedLine() {
    showTypedLine();
    previousTextWritten = lowerCase(currentTextWritten);
    const std::string line = std::exchange(currentTextWritten, "");
    checkCurrentCommand(line);
}

// What is printed

void consoleMode::createNewCommandText(const std::string& commandContent) {
    if (commandContent.empty() || !currentConsoleCommandText || !commandTextParent) return;
    sceneObject& inputLine = currentConsoleCommandText->object();
    const auto line = world().copy(&inputLine, &commandTextParent->object());
    line->transform.setLocalScale(vector3::one);
    if (const auto text = line->get<uiText>()) text->setText(commandContent);
    printedLines.push_back(line);
    inputLine.transform.moveToLast();
    currentConsoleCommandText->setText(">");
    ++numberOfLines;
    setScrollRectPosition(vector3::up * (lineSpacingAmount * static_cast<float>(numberOfLines)));
}

void consoleMode::clearCommandList() {
    for (const auto& line : std::exchange(printedLines, {})) world().destroy(line);
    setScrollRectPosition({});
    numberOfLines = 0;
    previousCommandList.clear();
    previousCommandListIndex = 0;
}

void consoleMode::setScrollRectPosition(vector3 position) { scrollRoutine = scrollTo(position); }

/// The view must not pull the list back meanwhile.
routine consoleMode::scrollTo(vector3 position) {
    if (commandListScrollRect) commandListScrollRect->vertical = false;
    if (commandTextParent) commandTextParent->setLocalPosition(position);
    co_await realSeconds(0.01);
    if (commandListScrollRect) commandListScrollRect->vertical = true;
}
