#include "devices/puzzles/padlockSystem.h"
#include "blocks/poseOnScopeExit.h"
#include "devices/core/examineObjectSystem.h"
#include "devices/puzzles/padlockSystemPlayerManagement.h"
#include "devices/puzzles/panelHelpers.h"
#include "input/playerInputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/pointing.h"

void padlockSystem::dataLoaded() {
    if (!wheels.empty() && !correctCode.empty() && correctCode.size() != wheels.size())
        logError("correctCode: \"" + correctCode + "\" can't be set on " + std::to_string(wheels.size()) + " wheels: each has one digit",
                this);
}

void padlockSystem::start() {
    anglePerWheel = numbersPerWheel > 0 ? 360 / numbersPerWheel : 0;
    audioSource = object().get<soundSource>();
    deviceManager = object().get<electronicDevice>();
    examineObjectManager = object().get<examineObjectSystem>();
    std::erase(wheels, nullptr);
    for (const auto& wheel : wheels) {
        if (!wheel->wheelTransform) continue;
        wheel->zeroRotation = wheel->wheelTransform->localRotation();
        wheel->wheelTransform->setLocalRotation(wheel->zeroRotation
                * rotation::fromEuler(0, 0, static_cast<float>(-anglePerWheel * wheel->currentNumber)));
    }
}

// Who uses it

void padlockSystem::activatePadlock() { setUsing(adapterInUse().value_or(!usingDevice)); }

void padlockSystem::setUsing(bool state) {
    usingDevice = state;
    if (state) {
        currentPlayer = deviceManager ? deviceManager->currentPlayer : nullptr;
        playerInput = partOf(currentPlayer, &playerComponentsManager::mainPlayerInputManager);
        currentPadlockSystemPlayerManagement = partOf(currentPlayer, &playerComponentsManager::mainPadlockSystemPlayerManagement);
        if (currentPadlockSystemPlayerManagement) currentPadlockSystemPlayerManagement->setCurrentPadlockSystem(this);
    } else if (std::exchange(touching, false)) {
        currentWheelInfo = nullptr;
        changeExamineObjectState(true);
    }
    if (currentPadlockSystemPlayerManagement) currentPadlockSystemPlayerManagement->setUsingPadlockState(state);
}

void padlockSystem::changeExamineObjectState(bool state) {
    if (examineObjectManager) examineObjectManager->setRotationState(state);
}

void padlockSystem::frame() {
    if (hasUseJustEnded()) setUsing(false);
    if (unlocked || !usingDevice || !acceptsInput()) return;
    for (const touchRecord& currentTouch : std::vector(userTouches()))
        if (!unlocked) handleTouch(currentTouch);
    if (allowToUseKeyboard)
        for (int digit = 0; digit < 10; ++digit)
            if (digitWentDown(digit)) checkNumberByKeyboard(digit);
    if (allowKeyboardControls && playerInput && !wheels.empty()) handleMovementKeys();
}

// Fingers

void padlockSystem::handleTouch(const touchRecord& currentTouch) {
    if (currentTouch.phase == touchPhase::Began) return beginTouch(currentTouch);
    if (!touching || currentTouch.fingerId != fingerId) return;
    if (currentTouch.phase == touchPhase::Ended || currentTouch.phase == touchPhase::Canceled) return endTouch(currentTouch);
    if (!useSwipeToRotateWheels) stepWheel(currentWheelInfo, currentWheelRotationDirection);
}

/// -1: none. What is under the pointer comes first in `captureRaycastResults`.
int padlockSystem::wheelIndexAt(vector2 pointer) {
    elementsAt(pointer, captureRaycastResults);
    const auto at = std::ranges::find_if(wheels, [&](const auto& wheel) {
        return !captureRaycastResults.empty() && wheel->wheelTransform == &captureRaycastResults.front()->transform;
    });
    return at == wheels.end() ? -1 : static_cast<int>(at - wheels.begin());
}

void padlockSystem::beginTouch(const touchRecord& currentTouch) {
    const int wheelIndex = wheelIndexAt(currentTouch.position);
    if (captureRaycastResults.empty()) return;
    const auto currentCaptured = captureRaycastResults.front();
    if (wheelIndex >= 0) {
        currentWheelInfo = wheels[wheelIndex];
        touching = true;
        fingerId = currentTouch.fingerId;
        swipeStartPos = currentTouch.position;
        changeExamineObjectState(false);
    }
    if (currentCaptured == resetButton) resetPadLock();
    else if (currentCaptured == resolveButton) setCorrectCode();
}

void padlockSystem::endTouch(const touchRecord& currentTouch) {
    const auto wheel = std::exchange(currentWheelInfo, nullptr);
    touching = false;
    changeExamineObjectState(true);
    if (!useSwipeToRotateWheels || currentTouch.phase == touchPhase::Canceled) return;
    const vector2 swipe = swipeDirection(swipeStartPos, currentTouch.position, minSwipeDist);
    if (swipe == MVX_Utils::swipeDirections::up) stepWheel(wheel, -1, true);
    else if (swipe == MVX_Utils::swipeDirections::down) stepWheel(wheel, 1, true);
    else if (useSwipeAndClickForWheels) stepWheel(wheel, currentWheelRotationDirection, true);
}

// Keys

void padlockSystem::handleMovementKeys() {
    consumeLeftStick(user());
    const vector2 direction = swipeDirection({}, playerInput->getPlayerMovementAxis(), 0);  // no thumb pushes a stick quite straight
    if (direction.y != 0) {
        currentWheelInfo = selectedWheel();
        stepWheel(currentWheelInfo, direction.y < 0 ? -1 : 1);
    }
    if (direction.x > 0 && !std::exchange(pressingHorizontalRight, true)) setCurrentWheelIndex(1);
    if (direction.x < 0 && !std::exchange(pressingHorizontalLeft, true)) setCurrentWheelIndex(-1);
    if (direction.x == 0) pressingHorizontalRight = pressingHorizontalLeft = false;
}

void padlockSystem::inputRotateWheel(bool directionUp) {
    if (!useMouseWheelToRotateActive || !usingDevice || !acceptsInput()) return;
    if (const int pointedWheel = mousePosition() == pointerAtSelection ? -1 : wheelIndexAt(mousePosition()); pointedWheel >= 0)
        setCurrentWheelIndex(pointedWheel - currentWheelIndex);
    currentWheelInfo = selectedWheel();
    stepWheel(currentWheelInfo, directionUp ? -1 : 1, true);
}

void padlockSystem::checkNumberByKeyboard(int number) {
    const auto wheel = selectedWheel();
    if (!wheel || (wheel->wheelRotating && !resetingPadlock)) return;
    checkNumber(wheel, number);
    setCurrentWheelIndex(1);
}

shared<padlockSystem::wheelInfo> padlockSystem::selectedWheel() const {
    return currentWheelIndex < static_cast<int>(wheels.size()) ? wheels[currentWheelIndex] : nullptr;
}

void padlockSystem::setCurrentWheelIndex(int amount) {
    const int count = static_cast<int>(wheels.size());
    if (count == 0) return;
    currentWheelIndex = ((currentWheelIndex + amount) % count + count) % count;
    pointerAtSelection = mousePosition();
    const auto wheel = selectedWheel()->wheelTransform;
    if (wheel && currentWheelMark) currentWheelMark->setLocalPosition(wheel->localPosition() + currentWheelMarkOffset);
}

// The wheels

/// A held key or finger waits for the wheel; each tap, swipe and notch of a mouse counts.
void padlockSystem::stepWheel(shared<wheelInfo> wheel, int direction, bool alsoWhileItTurns) {
    resetingPadlock = alsoWhileItTurns;
    currentWheelRotationDirection = direction;
    checkNumber(wheel, -1);
    currentWheelRotationDirection = 1;
    resetingPadlock = false;
}

/// All zeros, or these digits; wheels that still turn, too.
void padlockSystem::setAllWheels(const std::string& digits) {
    resetingPadlock = true;
    for (std::size_t i = 0; i < wheels.size() && !unlocked; ++i) {
        setCurrentWheelIndex(static_cast<int>(i) - currentWheelIndex);
        checkNumberByKeyboard(i < digits.size() ? digits[i] - '0' : 0);
    }
    resetingPadlock = false;
    setCurrentWheelIndex(-currentWheelIndex);
}

void padlockSystem::checkNumber(shared<wheelInfo> wheel, int newNumber) {
    if (unlocked || !wheel || (wheel->wheelRotating && !resetingPadlock)) return;
    if (audioSource) audioSource->playOnce(keyPressSound);
    const int next = wheel->currentNumber + currentWheelRotationDirection;
    const int number = newNumber >= 0 ? newNumber : next < 0 ? numbersPerWheel - 1 : next >= numbersPerWheel ? 0 : next;
    if (number >= 0 && number < std::max(numbersPerWheel, 1)) {
        wheel->currentNumber = number;
        checkRotateWheel(currentWheelRotationDirection, wheel, number);
    }
    currentCodeOnWheels = getCurrentCodeOnWheels();
    if (currentCodeOnWheels == correctCode) setLockedState(true);
}

std::string padlockSystem::getCurrentCodeOnWheels() const {
    std::string code;
    for (const auto& wheel : wheels) code += toText(wheel->currentNumber);
    return code;
}

/// The short way, whichever it came from.
void padlockSystem::checkRotateWheel(int, shared<wheelInfo> wheel, int number) {
    if (wheel && wheel->wheelTransform) wheel->turnRoutine = rotateWheel(wheel, static_cast<float>(-anglePerWheel * number));
}

routine padlockSystem::rotateWheel(shared<wheelInfo> wheel, float targetAngle) {
    const scopedFlag turning(wheel->wheelRotating, wheel->turnRoutine);
    const ref<transform> wheelTransform = wheel->wheelTransform;
    const rotation from = wheelTransform->localRotation(), targetRotation = wheel->zeroRotation * rotation::fromEuler(0, 0, targetAngle);
    const poseOnScopeExit finalPose(wheelTransform, wheelTransform->localPosition(), targetRotation, wheel->turnRoutine);
    for (float t = 0; t < 1 && wheelTransform;) {
        t += rotateWheelSpeed > 0 ? frameTime() * rotateWheelSpeed : 1;
        wheelTransform->setLocalRotation(slerp(from, targetRotation, t));
        co_await nextFrame();
    }
}

void padlockSystem::setLockedState(bool unlocks) {
    if (!unlocks || unlocked) return;
    unlocked = true;
    touching = false;
    currentWheelInfo = nullptr;
    changeExamineObjectState(true);
    if (audioSource) audioSource->playOnce(corretPassSound);
    if (const auto shape = object().get<collider>()) shape->setEnabled(false);
    leaveDeviceLater(waitDelayAfterUnlock);
    if (deviceManager) deviceManager->unlockObject();
}
