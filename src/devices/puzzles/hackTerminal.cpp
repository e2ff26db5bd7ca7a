#include "devices/puzzles/hackTerminal.h"
#include "blocks/easedMove.h"
#include "blocks/getFrom.h"
#include "blocks/playForwardOrBack.h"
#include "blocks/poseOnScopeExit.h"
#include "blocks/screenParts.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/puzzles/accessTerminal.h"
#include "devices/puzzles/panelHelpers.h"
#include "input/playerInputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiSlider.h"

void hackTerminal::start() {
    getElements();
    getCameraMovementManager();
    if (const auto terminal = getFrom<accessTerminal>(objectToHack)) setTextContent(std::string(terminal->code.size(), '#'));
    if (!content) return;
    originalHackTerminalPosition = content->transform.localPosition();
    originalHackTerminalRotation = content->transform.localRotation();
    content->setActive(false);
}

void hackTerminal::getElements() {
    if (!hackHud) return;
    iconsImage = hackHud->allBelow<uiRawImage>(true);
    hackHudAnimation = hackHud->get<clipPlayer>();
    hackHud->setActive(false);
}

void hackTerminal::getCameraMovementManager() {
    if (!cameraMovementManager) cameraMovementManager = object().get<moveCameraToDevice>();
}

void hackTerminal::hasMoveCameraToDevice() {
    getCameraMovementManager();
    if (cameraMovementManager) cameraMovementManager->hasSecondMoveCameraToDevice();
}

ref<electronicDevice> hackTerminal::deviceAdapter() const { return getFrom<electronicDevice>(electronicDeviceSceneObject); }

void hackTerminal::setCurrentPlayer() {
    if (const auto device = deviceAdapter()) cameraMovementManager->setCurrentPlayer(device->currentPlayer);
}

void hackTerminal::setTextContent(const std::string& textContent) { writeText(currentPasswordText, textContent); }

void hackTerminal::activeHack() {
    if (usingPanel || hacked || !object().isActiveInScene()) return;
    usingPanel = true;
    setActiveIfPresent(content, true);
    moveHackTerminal(true);
    cameraReturn.stop();
    if (cameraMovementManager) {
        setCurrentPlayer();
        cameraMovementManager->moveCamera(true);
    }
    setActiveIfPresent(hackHud, true);
    animateHud(true);
    randomizeSequence();
    hackTimer = 0;
    if (timeSlider) timeSlider->setValue(0);
    setHackText("Hacking...");
    swiping = setSliderToZero = disableHud = false;
    checkHackState = true;
    lastGamepadDirection = heldSinceBefore;  // a stick held since before doesn't count
}

void hackTerminal::randomizeSequence() {
    constexpr color dimmed{1, 1, 1, 0.5f};
    order.clear();
    currentButtonIndex = 0;
    for (std::size_t step = 0; step < icons.size(); ++step) {
        order.push_back(randomIntBelow(0, static_cast<int>(icons.size())));
        if (step >= iconsImage.size() || !iconsImage[step]) continue;
        iconsImage[step]->setTexture(icons[order.back()]);
        iconsImage[step]->setColor(dimmed);
    }
}

void hackTerminal::frame() {
    if (hasUseJustEnded()) stopHacking();
    if (checkHackState && !isHudAnimating()) readInput();
    if (checkHackState && !isHudAnimating()) advanceTimer();
    updateHudClosing();
    advanceTyping();
    if (changeColor) changeColor = !advanceFade(backGround, hackedColor);
    if (hacked && panelClosed && !hackTerminalMoving && !isCameraBusy()) object().setActive(false);
}

bool hackTerminal::isCameraBusy() const {
    return cameraReturn.running() || (cameraMovementManager && cameraMovementManager->isCameraMoving());
}

bool hackTerminal::blocksAccessTerminal() const { return checkHackState || isCameraBusy(); }

// Hands

/// Where the user's gamepad points with the D-pad or the left stick, which move no pointer meanwhile.
static vector2 consumeGamepadDirection(const ref<sceneObject>& user) {
    const auto menus = partOf(user, &playerComponentsManager::mainPauseManager);
    const auto pointer = menus ? menus->mouseCursorControllerManager : nullptr;
    const auto input = partOf(user, &playerComponentsManager::mainPlayerInputManager);
    if (!pointer || !input || !input->showsGamepadButtons()) return {};
    pointer->consumeDirections();
    const std::string number = toText(pointer->getCurrentJoystickNumber());
    const vector2 direction{axisValue("DPad X" + number) + axisValue("Horizontal X" + number),
            axisValue("Vertical Y" + number) - axisValue("DPad Y" + number)};
    if (length(direction) < 0.5f) return {};
    return std::fabs(direction.x) > std::fabs(direction.y) ? vector2{signOf(direction.x), 0} : vector2{0, signOf(direction.y)};
}

static int directionIndex(vector2 direction) {
    using directions = MVX_Utils::swipeDirections;
    return direction == directions::left ? 0 : direction == directions::right ? 1 : direction == directions::up ? 2 : 3;
}

void hackTerminal::readInput() {
    constexpr keyCode letters[] = {keyCode::A, keyCode::D, keyCode::W, keyCode::S};
    constexpr keyCode arrows[] = {keyCode::LeftArrow, keyCode::RightArrow, keyCode::UpArrow, keyCode::DownArrow};
    for (int direction = 0; direction < 4; ++direction)
        if (keyWentDown(letters[direction]) || keyWentDown(arrows[direction])) checkButton(direction);
    const vector2 gamepadDirection = consumeGamepadDirection(deviceAdapter() ? deviceAdapter()->currentPlayer : nullptr);
    if (gamepadDirection == vector2{} || lastGamepadDirection != heldSinceBefore)
        if (gamepadDirection != std::exchange(lastGamepadDirection, gamepadDirection) && gamepadDirection != vector2{})
            checkButton(directionIndex(gamepadDirection));
    readSwipes();
}

/// A press on one of its arrows is no swipe.
static bool isOnButton(vector2 pixels) {
    const auto elements = elementsAt(pixels);
    return !elements.empty() && elements.front()->getAbove<uiControl>();
}

void hackTerminal::readSwipes() {
    for (const touchRecord& currentTouch : std::vector(userTouches())) {
        if (currentTouch.phase == touchPhase::Began && !swiping && !isOnButton(currentTouch.position)) {
            swipeStartPos = currentTouch.position;
            fingerId = currentTouch.fingerId;
            swiping = true;
        }
        if (!swiping || currentTouch.fingerId != fingerId) continue;
        if (currentTouch.phase == touchPhase::Canceled) swiping = false;
        if (currentTouch.phase != touchPhase::Ended) continue;
        swiping = false;
        const vector2 swipeFinalPos = currentTouch.position, swipe = swipeDirection(swipeStartPos, swipeFinalPos, minSwipeDist);
        if (swipe != vector2{}) return checkButton(directionIndex(swipe));
    }
}

void hackTerminal::advanceTimer() {
    if (!timeSlider) return;
    hackTimer += frameTime() * timerSpeed;
    timeSlider->setValue(hackTimer);
    if (hackTimer >= timeSlider->maxValue) checkButton(-1);
}

void hackTerminal::checkButton(int pressedButton) {
    if (!checkHackState || isHudAnimating()) return;
    if (currentButtonIndex >= static_cast<int>(order.size()) || pressedButton != order[currentButtonIndex] % 4) return incorretlyHacked();
    if (currentButtonIndex < static_cast<int>(iconsImage.size()) && iconsImage[currentButtonIndex])
        iconsImage[currentButtonIndex]->setColor(color::white);
    if (const auto click = object().get<soundSource>()) click->play();
    if (++currentButtonIndex < static_cast<int>(order.size())) return;
    finishHack("Hacked Successfully!");
    hacked = changeColor = true;
    cameraReturn = returnCameraLater();
    correctHackedlyFunction();
}

// The end

void hackTerminal::finishHack(const std::string& result) {
    setHackText(result);
    checkHackState = false;
    setSliderToZero = true;
    currentButtonIndex = 0;
}

void hackTerminal::incorretlyHacked() {
    finishHack("Hack failed!");
    disableHack(!resetAfterIncorrectHack);
    incorrectlyHackedFunction();
}

void hackTerminal::disableHack(bool delaysReturn) {
    if (delaysReturn) cameraReturn = returnCameraLater();
    else if (cameraMovementManager) cameraMovementManager->moveCamera(false);
}

routine hackTerminal::returnCameraLater() {
    co_await seconds(1);
    if (cameraMovementManager) cameraMovementManager->moveCamera(false);
}

void hackTerminal::stopHacking() {
    cameraReturn.stop();
    if (cameraMovementManager) cameraMovementManager->moveCamera(false);
    if (!checkHackState) return;
    finishHack("Hack failed!");
    incorrectlyHackedFunction();
}

// What one sees

bool hackTerminal::isHudAnimating() const { return hackHudAnimation && hackHudAnimation->isPlaying(hackingAnimation); }

void hackTerminal::animateHud(bool opens) {
    if (hackHudAnimation) playForwardOrBack(*hackHudAnimation, hackingAnimation, !opens);
}

void hackTerminal::updateHudClosing() {
    if (setSliderToZero) {
        if (timeSlider) timeSlider->setValue(timeSlider->value - 15 * frameTime());
        if (timeSlider && timeSlider->value > 0) return;
        setSliderToZero = false;
        disableHud = true;
        animateHud(false);
    }
    if (disableHud && !isHudAnimating()) disableHud = usingPanel = false;
}

void hackTerminal::setHackText(const std::string& text) {
    finalText = text;
    writeText(getFrom<uiText>(hackText), {});
    typeRate = typeTime / static_cast<float>(std::max<std::size_t>(text.size(), 1));
    hackTextComplete = false;
}

std::string hackTerminal::randomChar() {
    const int letter = static_cast<int>(randomFloat(41, 128));  // 127 has no sign
    return std::string(1, letter > 126 ? '?' : static_cast<char>(letter));
}

/// A random letter flickers behind what is typed. `j` goes on from the last text, which may be longer.
void hackTerminal::advanceTyping() {
    if (hackTextComplete || !hackHud || !hackHud->isActiveInScene()) return;
    const int letterCount = static_cast<int>(finalText.size());
    if (characterTime.hasElapsed(characterChangeRate)) {
        characterTime.advanceToDueTime(characterChangeRate);
        randomCharacter = randomChar();
    }
    for (time += frameTime(); time >= typeRate && j < letterCount; time -= typeRate) {
        ++j;
        while (j + 1 < letterCount && finalText[j] == ' ') ++j;
    }
    hackTextComplete = j >= letterCount;
    writeText(getFrom<uiText>(hackText), hackTextComplete ? finalText : finalText.substr(0, j) + randomCharacter);
    if (hackTextComplete) j = 0, time = 0;
}

/// It slides in once, and out for good.
void hackTerminal::moveHackTerminal(bool opens) {
    if (opens == hackTerminalOpened) return;
    (opens ? hackTerminalOpened : panelClosed) = true;
    if (!content || !hackTerminalTargetTransform) return;
    hackTerminalMovementRoutine = opens ? slide(hackTerminalTargetTransform->localPosition(), hackTerminalTargetTransform->localRotation())
                                        : slide(originalHackTerminalPosition, originalHackTerminalRotation);
}

routine hackTerminal::slide(vector3 hackTerminalTargetPosition, rotation hackTerminaTargetRotation) {
    const scopedFlag moves(hackTerminalMoving, hackTerminalMovementRoutine);
    const ref<transform> panel = &content->transform;
    const poseOnScopeExit finalPose(panel, hackTerminalTargetPosition, hackTerminaTargetRotation, hackTerminalMovementRoutine);
    for (easedMove easing(1); panel && !easing.isOver();) {
        const float lerpFactor = easing.nextLerpFactor();
        panel->setLocalPose(lerp(panel->localPosition(), hackTerminalTargetPosition, lerpFactor),
                slerp(panel->localRotation(), hackTerminaTargetRotation, lerpFactor));
        co_await nextFrame();
    }
}
