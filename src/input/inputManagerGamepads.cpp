#include "input/JoystickData.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "platform/reflection/classInfo.h"

void inputManager::updateGamepadNames() {
    currentGamepadConnectedNameArray = gamepadNames();
    auto& names = currentGamepadConnectedNameArray;
    while (!names.empty() && names.back().empty()) names.pop_back();  // places in between stay: each player keeps his gamepad
}

void inputManager::checkConnectedGamepads() {
    const auto time = static_cast<float>(gameTime().realTime);  // the game's own stands still in menus
    if (isGamepadIgnored() || (time <= lastGamepadUpdateCheckTime + checkConnectedGamepadRate && !gameManagerPaused)) return;
    lastGamepadUpdateCheckTime = time;
    const auto previousNames = currentGamepadConnectedNameArray;
    updateGamepadNames();
    if (currentGamepadConnectedNameArray != previousNames || static_cast<int>(previousNames.size()) != numberOfGamepads) setGamePadList();
}

void inputManager::setGamePadList() {
    gamepadList.clear();
    for (const auto& name : currentGamepadConnectedNameArray) {
        const auto pad = std::make_shared<gamepadInfo>();
        pad->gamepadNumber = static_cast<int>(gamepadList.size()) + 1;
        pad->gamepadName = name;
        for (const auto& group : multiAxesList) {
            auto& actions = pad->multiGamepadAxisInfoList.emplace_back();
            actions.Name = group->axesName;
            for (const auto& action : group->axes) actions.gamepadAxisInfoList.emplace_back().Name = action->Name;
        }
        const std::string n = toText(pad->gamepadNumber);
        for (int b = 0; b < 20; ++b) pad->joystickButtonStringList.push_back("joystick " + n + " button " + toText(b));
        pad->axisButtonStringList = {"Left Trigger " + n, "Right Trigger " + n, "DPad X" + n, "DPad Y" + n};
        gamepadList.push_back(pad);
    }
    numberOfGamepads = static_cast<int>(gamepadList.size());
    const bool lastGamepadRemoved = std::exchange(usingGamepad, numberOfGamepads > 0) && !usingGamepad;
    usingKeyBoard = allowKeyboardAndGamepad || !usingGamepad;
    onlyOnePlayer |= numberOfGamepads < 2;
    if (!lastGamepadRemoved || !lastButtonPressedOnGamepad) return;
    checkButtonPressedOnGamepadOrKeyboard(true);  // the hints name keys again
    for (const auto& player : std::vector(playerInputManagerList))
        if (player) player->checkPanelsActiveOnGamepadOrKeyboard(true);
}

gamepadAxisInfo& connectedGamepads::axisInfo(int numberPlayer, int multiAxesIndex, int axesIndex) {
    return gamepadList.at(numberPlayer - 1)->multiGamepadAxisInfoList.at(multiAxesIndex).gamepadAxisInfoList.at(axesIndex);
}

namespace {
struct axisButton {
    int axis;    // in the gamepad's list of axes
    float sign;  // of its value while the button is pressed
    bool gamepadAxisInfo::*awaitsRelease, gamepadAxisInfo::*wasDown;
};

constexpr int firstDPadAxis = 2;  // of these axes; the triggers come before
constexpr axisButton axisButtons[] = {{2, -1, &gamepadAxisInfo::usingDPadXNegative, &gamepadAxisInfo::DPadXNegativeDown},
        {2, 1, &gamepadAxisInfo::usingDPadXPositive, &gamepadAxisInfo::DPadXPositiveDown},
        {3, -1, &gamepadAxisInfo::usingDPadYNegative, &gamepadAxisInfo::DPadYNegativeDown},
        {3, 1, &gamepadAxisInfo::usingDPadYPositive, &gamepadAxisInfo::DPadYPositiveDown},
        {0, 1, &gamepadAxisInfo::usingLeftTrigger, &gamepadAxisInfo::leftTriggerDown},
        {1, 1, &gamepadAxisInfo::usingRightTrigger, &gamepadAxisInfo::rightTriggerDown}};

/// There the direction pad goes from button to button.
bool isInMenu(int numberPlayer) {
    const auto players = world().all<playerInputManager>();
    return std::any_of(players.begin(), players.end(),
            [numberPlayer](const auto& player) { return player->playerID == numberPlayer && player->isAnyMenuActive(); });
}
}

bool inputManager::getAxisValue(int numberPlayer, int keyPressed, int multiAxesIndex, int axesIndex, buttonType type) {
    const auto buttonIndex = static_cast<std::size_t>(keyPressed - static_cast<int>(joystickButtons::LeftDPadX));
    if (buttonIndex >= std::size(axisButtons) || type > buttonType::getKeyUp) return false;
    const axisButton& button = axisButtons[buttonIndex];
    currentAxisValue = axisValue(gamepadList.at(numberPlayer - 1)->axisButtonStringList[button.axis]);
    const bool active = currentAxisValue * button.sign > 0;
    auto& info = axisInfo(numberPlayer, multiAxesIndex, axesIndex);
    const int frame = static_cast<int>(gameTime().frame);
    bool answer = active;
    if (type == buttonType::getKeyUp) {
        if (currentAxisValue == 0 && std::exchange(info.*button.awaitsRelease, false)) info.releaseFrame = frame;
        answer = info.releaseFrame == frame;
    } else {
        if (type == buttonType::getKeyDown) {
            if (!std::exchange(info.*button.wasDown, active)) info.pressFrame = frame;
            answer = active && info.pressFrame == frame;
        }
        if (answer) info.*button.awaitsRelease = true;
    }
    if (!answer || (type != buttonType::getKeyUp && axisButtons[buttonIndex].axis >= firstDPadAxis && isInMenu(numberPlayer))) return false;
    if (showGamepadPressed) logInformation(toText(numberPlayer) + "-" + toText(keyPressed));
    if (showGamepadPressedAction) {
        const char* pressName = type == buttonType::getKeyDown ? " Action On Key Down: "
                : type == buttonType::getKeyUp                 ? " Action On Key Up: "
                                                               : " Action On Key: ";
        logInformation(toText(numberPlayer) + pressName + info.Name);
    }
    return true;
}

keyCode inputManager::gamepadKey(int controllerNumber, int button) const {
    return useMultipleGamepadDictionary ? keyNamed(getKeyString(controllerNumber, button)) : gamepadButton(controllerNumber, button);
}

std::string inputManager::getKeyString(int joystickNumber, int keyIndex) const {
    const auto& joystickNames = gamepadNames();
    if (joystickNumber < 1 || joystickNumber > static_cast<int>(joystickNames.size())) return {};
    const auto& models = JoystickData::register_default;
    const auto model = models.find(joystickNames[joystickNumber - 1]);
    const auto& buttonConfig = model == models.end() ? models.at("default") : model->second;
    const auto number = buttonConfig.find(keyIndex);
    return number == buttonConfig.end() ? std::string() : "joystick " + toText(joystickNumber) + " button " + toText(number->second);
}

static const reflection::classTable& buttonTable() {
    static const auto& t = classOf<inputManager::joystickButtons>().table;
    return t;
}

std::string_view inputManager::joystickButtonName(joystickButtons button) {
    const auto& t = buttonTable();
    for (int i = 0; i < t.enumeratorCount; ++i)
        if (t.enumerators[i].number == static_cast<int>(button)) return t.enumerators[i].name;
    return {};
}

std::optional<inputManager::joystickButtons> inputManager::joystickButtonNamed(std::string_view name) {
    const auto& t = buttonTable();
    for (int i = 0; i < t.enumeratorCount; ++i)
        if (t.enumerators[i].name == name) return static_cast<joystickButtons>(t.enumerators[i].number);
    return {};
}
