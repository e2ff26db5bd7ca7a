#include "input/pressMultipleKeysActionInputSystem.h"

void pressMultipleKeysActionInputSystem::setPressedKeyState(bool state) {
    if (!checkPressKeysEnabled) return;
    currentNumberOfKeysPressed = std::max(currentNumberOfKeysPressed + (state ? 1 : -1), 0);  // keys held beyond the end are let go later
    triggerIfComplete();
}

void pressMultipleKeysActionInputSystem::setPressedKeyStateInOrder(int pressedKeyID) {
    if (!checkPressKeysEnabled) return;
    if (pressedKeyID == currentNumberOfKeysPressed) ++currentNumberOfKeysPressed;
    else if (resetNumberOfKeysPressedIfNotCorrectOrder) currentNumberOfKeysPressed = 0;
    triggerIfComplete();
}

void pressMultipleKeysActionInputSystem::triggerIfComplete() {
    if (currentNumberOfKeysPressed < numberOfKeysToPress) return;
    eventToUseOnKeysPressed();
    if (resetNumberOfKeysPressedAtEnd) currentNumberOfKeysPressed = 0;
}
