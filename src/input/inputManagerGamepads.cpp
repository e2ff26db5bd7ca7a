#include "input/inputManager.h"

void inputManager::checkConnectedGamepads() {
    if (ignoreGamepad) return;
    const bool due = now() > lastGamepadUpdateCheckTime + checkConnectedGamepadRate;
    if (!due && !gameManagerPaused) return;
    lastGamepadUpdateCheckTime = now();
    takeConnectedNames(false);
    if (static_cast<int>(currentGamepadConnectedNameArray.size()) != numberOfGamepads) setGamePadList();
    if (allowKeyboardAndGamepad) usingKeyBoard = true;
}

/// A free place has an empty name.
void inputManager::takeConnectedNames(bool freePlacesToo) {
    currentGamepadConnectedNameArray = gamepadNames();
    if (!freePlacesToo) std::erase(currentGamepadConnectedNameArray, std::string());
}

void inputManager::setGamePadList() {
    gamepadList.clear();
    for (const auto& name : currentGamepadConnectedNameArray) {
        const auto pad = std::make_shared<gamepadInfo>();
        pad->gamepadNumber = static_cast<int>(gamepadList.size()) + 1;
        pad->gamepadName = name;
        gamepadList.push_back(pad);
    }
    numberOfGamepads = static_cast<int>(gamepadList.size());
    usingGamepad = numberOfGamepads > 0;
    usingKeyBoard = !usingGamepad;
    onlyOnePlayer |= numberOfGamepads < 2;
}
