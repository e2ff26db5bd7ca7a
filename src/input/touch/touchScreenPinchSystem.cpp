#include "input/touch/touchScreenPinchSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/pointerTouches.h"
#include "input/playerInputManager.h"
#include "platform/ui/canvas.h"

void touchScreenPinchSystem::start() {
    touchPlatform = isTouchPlatform();
    assignMissingFromScene(input);
}

void touchScreenPinchSystem::frame() {
    if (!pinchEnabled || !input || !input->isUsingTouchControls()) return;
    currentNumberOfTouchButtonsPressed = input->getCurrentNumberOfTouchButtonsPressed();
    const bool holdsControls = currentNumberOfTouchButtonsPressed != 0 || (playerInput && playerInput->areTouchJoysticksPressed());
    if (!readTwoTouches() || holdsControls) {  // what fingers do meanwhile is no pinch afterwards
        initialDistance = 0;
        return;
    }
    currentDistance = distance(firstTouch.position, secondTouch.position);
    if (initialDistance == 0) initialDistance = currentDistance;
    if (firstTouch.phase != touchPhase::Moved && secondTouch.phase != touchPhase::Moved) return;
    distanceDifference = currentDistance - initialDistance;
    const auto parentCanvas = object().getAbove<canvas>();
    const float stepDistance = minDistanceToUpdatePinch * (parentCanvas ? parentCanvas->scale() : 1),
                change = std::fabs(distanceDifference);
    if (change <= stepDistance) return;
    const int steps = stepDistance > 0 ? toInt(std::ceil(change / stepDistance)) - 1 : 1;  // a slow frame holds several
    initialDistance = stepDistance > 0 ? initialDistance + std::copysign(stepDistance * static_cast<float>(steps), distanceDifference)
                                       : currentDistance;
    const auto& pinchEvent = distanceDifference < 0 ? eventOnPinchIn : eventOnPinchOut;
    for (int i = 0; i < steps; ++i) pinchEvent();
}

bool touchScreenPinchSystem::readTwoTouches() {
    if (!touchPlatform) return readMouseTouches();
    const auto& fingers = touches();
    if (fingers.size() < 2) return false;
    if (fingers[0].fingerId != firstTouch.fingerId || fingers[1].fingerId != secondTouch.fingerId) initialDistance = 0;
    firstTouch = fingers[0];
    secondTouch = fingers[1];
    return true;
}

bool touchScreenPinchSystem::readMouseTouches() {
    if (keyWentDown(keyCode::Mouse1)) {
        secondaryMouseTouchActive = !secondaryMouseTouchActive;
        if (secondaryMouseTouchActive) secondTouch = mouseAsTouch();
        else firstMouseTouchActive = false;
        return false;
    }
    firstTouch = mouseAsTouch();
    if (firstTouch.phase == touchPhase::Began) firstMouseTouchActive = true;
    if (firstTouch.phase == touchPhase::Ended) firstMouseTouchActive = false;
    return firstMouseTouchActive && secondaryMouseTouchActive;
}
