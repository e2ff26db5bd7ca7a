#include "input/pressMultipleKeysActionInputSystem.h"

void pressMultipleKeysActionInputSystem::setPressedKeyState(bool state) {
    if (!checkPressKeysEnabled) return;
    currentNumberOfKeysPressed += state ? 1 : -1;
    checkIfEnough();
}
void pressMultipleKeysActionInputSystem::setPressedKeyStateInOrder(int pressedKeyID) {
    if (!checkPressKeysEnabled) return;
    if (pressedKeyID == currentNumberOfKeysPressed) ++currentNumberOfKeysPressed;
    else if (resetNumberOfKeysPressedIfNotCorrectOrder) currentNumberOfKeysPressed = 0;
    checkIfEnough();
}
void pressMultipleKeysActionInputSystem::checkIfEnough() {
    if (currentNumberOfKeysPressed < numberOfKeysToPress) return;
    eventToUseOnKeysPressed();
    if (resetNumberOfKeysPressedAtEnd) currentNumberOfKeysPressed = 0;
}
