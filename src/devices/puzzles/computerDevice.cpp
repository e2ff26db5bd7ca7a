#include "devices/puzzles/computerDevice.h"
#include "blocks/getFrom.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/puzzles/panelHelpers.h"
#include "input/inputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/pointing.h"

using buttonType = inputManager::buttonType;

void computerDevice::start() {
    if (!audioSource) audioSource = object().get<soundSource>();
    if (!deviceManager) deviceManager = object().get<electronicDevice>();
    if (!input) input = world().first<inputManager>();
    if (keyboard) keysList = keyboard->allBelow<uiImage>(true);
    if (stateText) lockedText = stateText->text();
    if (currentCode) currentCodeRectTransform = currentCode->rect();
    if (currentCodeRectTransform) originalCurrentCodePosition = currentCodeRectTransform->anchoredPosition;
    if (!locked) showUnlockedContent(), writeText(stateText, unlockedText);
}

void computerDevice::showUnlockedContent() {
    setActiveIfPresent(computerLockedContent, false);
    setActiveIfPresent(computerUnlockedContent, true);
}

void computerDevice::activateComputer() { setUsing(adapterInUse().value_or(!usingDevice)); }

void computerDevice::setUsing(bool state) {
    usingDevice = state;
    if (const auto previousPlayer = std::exchange(currentPlayer, nullptr)) previousPlayer->letGo(playerController::held::useKey, this);
    if (!state || !locked || unlocked) return;
    capsLockActivated = false;  // a shift that was held then is long up
    lastTimeComputerActive.setToNow();
    if (disableUseDeviceActionButton && deviceManager)
        currentPlayer = partOf(deviceManager->currentPlayer, &playerComponentsManager::mainPlayerController);
    if (currentPlayer) currentPlayer->hold(playerController::held::useKey, this);
}

void computerDevice::frame() {
    if (hasUseJustEnded()) setUsing(false);
    if (usingDevice && locked && !unlocked) handleTouches();
    if (usingDevice && locked && !unlocked) handleKeyboard();
    if (locked && !unlocked) return;
    if (changedColor && std::exchange(changeScreen, false)) showUnlockedContent();
    if (changedColor) return;
    const bool isWallPaperDone = advanceFade(wallPaper, unlockedColor), isTextDone = advanceFade(stateText, unlockedColor);
    changedColor = isWallPaperDone && isTextDone;
}

// Keys

void computerDevice::handleTouches() {
    for (const touchRecord& currentTouch : std::vector(userTouches())) {
        if (currentTouch.phase != touchPhase::Began) continue;
        elementsAt(currentTouch.position, captureRaycastResults);
        for (const auto& currentCaptured : std::vector(captureRaycastResults))
            if (!unlocked) checkButton(currentCaptured);
    }
}

void computerDevice::checkButton(ref<sceneObject> button) {
    if (const auto image = getFrom<uiImage>(button); image && contains(keysList, image)) checkKeyPressed(button->name);
}

/// The key that began the use does not type. Quick fingers press two in a frame.
void computerDevice::handleKeyboard() {
    if (!allowToUseKeyboard || !input || !lastTimeComputerActive.hasElapsed(0.3) || !acceptsKeys()) return;
    for (const std::string& key : input->getKeysPressed(buttonType::getKeyDown, false))
        if (!unlocked) checkKeyPressed(key);
    for (const std::string& key : input->getKeysPressed(buttonType::getKeyUp, false))
        if (lowerCase(key) == leftShiftKey) capsLockActivated = !capsLockActivated;
}

void computerDevice::checkKeyPressed(const std::string& keyPressed) {
    std::string originalKeyPressed = keyPressed, currentKeyPressed = lowerCase(keyPressed);
    if (!contains(allowedKeysList, currentKeyPressed)) return;
    if (showDebugPrint && printKeysPressed) logInformation(originalKeyPressed, this);
    if (typedCode.empty()) writeText(currentCode, {}), writeText(stateText, lockedText);  // "Password" stood there
    if (currentKeyPressed == capsLockKey || currentKeyPressed == leftShiftKey) {
        capsLockActivated = !capsLockActivated;
        return;
    }
    if (currentKeyPressed.find(numberKey) != std::string::npos)
        originalKeyPressed = currentKeyPressed = currentKeyPressed.substr(currentKeyPressed.size() - 1);
    const bool submits = currentKeyPressed == enterKey || currentKeyPressed == returnKey;
    std::string text = typedCode;
    if (currentKeyPressed == spaceKey) text += ' ';
    else if (currentKeyPressed == deleteKey || currentKeyPressed == backSpaceKey)
        text = text.substr(0, text.size() - std::min<std::size_t>(text.size(), 1));
    else if (!submits) text += capsLockActivated ? upperCase(originalKeyPressed) : lowerCase(originalKeyPressed);
    setTypedCode(text);
    playSound(keyPressSound);
    if (submits) submit();
}

/// A long one moves to the left, so that one sees its end.
void computerDevice::setTypedCode(const std::string& text) {
    typedCode = text;
    writeText(currentCode, typedCode);
    const int excessLetters = std::max(static_cast<int>(typedCode.size()) - numberLetterToStartToMovePasswordText, 0);
    const vector2 offset{-passwordTextMoveDistacePerLetter * static_cast<float>(excessLetters), 0};
    if (currentCodeRectTransform) currentCodeRectTransform->setAnchoredPosition(originalCurrentCodePosition + offset);
}

void computerDevice::submit() {
    if (typedCode == code) return enableAccessToCompturer();
    playSound(wrongPassSound);
    setTypedCode({});
    writeText(currentCode, passwordText);
    writeText(stateText, "Wrong password");
}

void computerDevice::playSound(ref<soundClip> clipToPlay) {
    if (audioSource) audioSource->playOnce(clipToPlay);
}

// Open

void computerDevice::enableAccessToCompturer() {
    if (std::exchange(unlocked, true)) return;
    playSound(corretPassSound);
    writeText(stateText, unlockedText);
    if (currentPlayer) currentPlayer->letGo(playerController::held::useKey, this);
    if (deviceManager) deviceManager->unlockObject();
    if (useEventOnComputerUnlocked) eventOnComputerUnlocked();
}

void computerDevice::unlockComputerWithUsb() {
    unlockComputer();
    enableAccessToCompturer();
}
