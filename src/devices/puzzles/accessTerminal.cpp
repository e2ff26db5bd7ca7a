#include "devices/puzzles/accessTerminal.h"
#include "blocks/getFrom.h"
#include "blocks/screenParts.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/puzzles/panelHelpers.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiScrollBar.h"

void accessTerminal::dataLoaded() {
    if (code.find_first_not_of("0123456789") != code.npos)
        logError("code: nobody can type \"" + code + "\" on a keypad: it has digits only", this);
}

void accessTerminal::start() {
    if (!audioSource) audioSource = object().get<soundSource>();
    if (!deviceManager) deviceManager = object().get<electronicDevice>();
    if (!hackTerminalManager) hackTerminalManager = getFrom<hackTerminal>(hackPanel);
    if (hackPanel && hackTerminalManager && useMoveCameraToDevice) hackTerminalManager->hasMoveCameraToDevice();
    int digit = 0;
    if (keys)
        for (const auto& image : keys->allBelow<uiImage>(true))
            if (parseInteger(image->object().name, digit)) keysList.push_back(image);
    if (stateText) lockedText = stateText->text();
    if (!unlocked) writeText(currectCode, std::string(code.size(), '0'));
}

// Who uses it

void accessTerminal::activateTerminal() { adapterInUse().value_or(!usingDevice) ? enableTerminal() : disableTerminal(); }

void accessTerminal::enableTerminal() {
    usingDevice = true;
    getCurrentUser();
}

void accessTerminal::disableTerminal() {
    usingDevice = false;
    if (std::exchange(hackingTerminal, false) && hackTerminalManager) hackTerminalManager->stopHacking();
    if (!unlocked && std::exchange(totalKeysPressed, 0) > 0) setTypedDigits(std::string(code.size(), '0'));  // who comes back begins anew
}

void accessTerminal::getCurrentUser() { currentPlayer = deviceManager ? deviceManager->currentPlayer : nullptr; }

void accessTerminal::frame() {
    if (hasUseJustEnded()) disableTerminal();
    if (acceptsDigits()) handleTouches();
    if (acceptsDigits()) handleKeyboard();
    checkPressedButton = false;
    if (!unlocked || changedColor) return;
    const bool isWallPaperDone = advanceFade(wallPaper, unlockedColor), isTextDone = advanceFade(stateText, unlockedColor);
    changedColor = isWallPaperDone && isTextDone;
}

// Keys

/// Not while the hacking panel covers it.
bool accessTerminal::acceptsDigits() const {
    return !unlocked && usingDevice && !(hackTerminalManager && hackTerminalManager->blocksAccessTerminal());
}

void accessTerminal::handleTouches() {
    std::vector<touchRecord> touchList = userTouches();
    // a mouse hovers, too
    if (touchList.empty() && !isTouchPlatform() && acceptsInput()) touchList.push_back({touchPhase::Moved, 11, mousePosition()});
    for (const touchRecord& currentTouch : touchList) {
        elementsAt(currentTouch.position, captureRaycastResults);
        for (const auto& currentCaptured : std::vector(captureRaycastResults)) {
            if (!currentCaptured || !acceptsDigits()) continue;
            if (currentCaptured->name == backgroundPanelName) movePointerTo(currentTouch.position);
            if (currentTouch.phase == touchPhase::Began) checkButton(currentCaptured);
            if (checkPressedButton) checkButton(currentCaptured);
        }
    }
}

void accessTerminal::movePointerTo(vector2 screenPoint) {
    const auto viewCamera = userCamera();
    rayHit hit;
    if (!viewCamera || !pointer) return;
    const ray pointerRay = viewCamera->screenRay(screenPoint);
    if (findSolid(pointerRay.origin, pointerRay.direction, hit, endless, layer)) pointer->setPosition(hit.point);
}

void accessTerminal::handleKeyboard() {
    if (!allowToUseKeyboard) return;
    for (int digit = 0; digit < 10; ++digit)
        if (acceptsDigits() && digitWentDown(digit)) checkNumber(toText(digit));
}

void accessTerminal::checkButton(ref<sceneObject> button) {
    const auto image = getFrom<uiImage>(button);
    if (!image) return;
    if (contains(keysList, image)) return checkNumber(button->name);
    if (button != hackActiveButton || !hackTerminalManager) return;
    hackingTerminal = true;
    hackTerminalManager->activeHack();
}

// The code

void accessTerminal::setTypedDigits(const std::string& digits) {
    typedDigits = digits;
    writeText(currectCode, typedDigits);
}

/// A wrong code stays on the screen until the next digit.
void accessTerminal::checkNumber(const std::string& numberString) {
    setTypedDigits((totalKeysPressed == 0 ? std::string() : typedDigits) + numberString);
    if (++totalKeysPressed == 1) writeText(stateText, lockedText);
    if (audioSource) audioSource->playOnce(keyPressSound);
    if (totalKeysPressed != static_cast<int>(code.size())) return;
    if (typedDigits == code) return setLockedState(true);
    if (audioSource) audioSource->playOnce(wrongPassSound);
    writeText(stateText, "Wrong code");
    totalKeysPressed = 0;
}

void accessTerminal::unlockAccessTerminal() {
    setTypedDigits({});
    totalKeysPressed = static_cast<int>(code.size()) - 1;
    checkNumber(code);
}

void accessTerminal::setLockedState(bool state) {
    if (!state || unlocked) return;
    unlocked = true;
    hackingTerminal = false;
    if (audioSource) audioSource->playOnce(corretPassSound);
    writeText(stateText, "Unlocked");
    if (hackPanel && hackTerminalManager) hackTerminalManager->moveHackTerminal(false);
    if (disableCodeScreenAfterUnlock) setActiveIfPresent(codeScreen, false), setActiveIfPresent(unlockedScreen, true);
    if (!unlockThisTerminal) leaveDeviceLater(waitDelayAfterUnlock);
    if (!unlockThisTerminal && deviceManager) deviceManager->unlockObject();
    if (useEventOnDeviceUnlocked) eventOnDeviceUnlocked();
}

// For events

void accessTerminal::showPasswordOnHackPanel() {
    if (hackTerminalManager) hackTerminalManager->setTextContent(code);
}

void accessTerminal::activateHackButton() { setActiveIfPresent(hackActiveButton, true); }

void accessTerminal::setLockState(ref<uiScrollBar> info) {
    if (!info || !deviceManager) return;
    const float switchValue = info->value;
    if (switchValue != 0 && switchValue != 1) return;
    switchValue == 0 ? deviceManager->lockObject() : deviceManager->unlockObject();
    if (info) info->setValue(switchValue);
}
