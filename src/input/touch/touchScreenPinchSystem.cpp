#include "input/touch/touchScreenPinchSystem.h"
#include "blocks/fill.h"
#include "blocks/pointers.h"
#include "input/playerInputManager.h"
#include "platform/ui/canvas.h"

void touchScreenPinchSystem::start() {
    touchPlatform = isTouchPlatform();
    fillFromScene(input);
}

void touchScreenPinchSystem::frame() {
    if (!pinchEnabled || !input || !input->isUsingTouchControls()) return;
    currentNumberOfTouchButtonsPressed = input->getCurrentNumberOfTouchButtonsPressed();
    const bool holdsControls = currentNumberOfTouchButtonsPressed != 0 || (playerInput && playerInput->areTouchJoysticksPressed());
    if (!findFingers() || holdsControls) {     // what fingers do meanwhile is no pinch afterwards
        initialDistance = 0;
        return;
    }
    currentDistance = distance(firstTouch.position, secondTouch.position);
    if (initialDistance == 0) initialDistance = currentDistance;
    if (firstTouch.phase != touchPhase::Moved && secondTouch.phase != touchPhase::Moved) return;
    distanceDifference = currentDistance - initialDistance;
    const auto on = object().getAbove<canvas>();
    const float each = minDistanceToUpdatePinch * (on ? on->scale() : 1), way = std::fabs(distanceDifference);
    if (way <= each) return;
    const int count = each > 0 ? toInt(std::ceil(way / each)) - 1 : 1;     // a slow frame holds several
    initialDistance = each > 0 ? initialDistance + std::copysign(each * static_cast<float>(count), distanceDifference) : currentDistance;
    const auto& tell = distanceDifference < 0 ? eventOnPinchIn : eventOnPinchOut;
    for (int i = 0; i < count; ++i) tell();
}

bool touchScreenPinchSystem::findFingers() {
    if (!touchPlatform) return moveMouseFingers();
    const auto& fingers = touches();
    if (fingers.size() < 2) return false;
    if (fingers[0].fingerId != firstTouch.fingerId || fingers[1].fingerId != secondTouch.fingerId) initialDistance = 0;
    firstTouch = fingers[0];
    secondTouch = fingers[1];
    return true;
}
bool touchScreenPinchSystem::moveMouseFingers() {
    if (keyWentDown(keyCode::Mouse1)) {
        secondaryMouseTouchActive = !secondaryMouseTouchActive;
        if (secondaryMouseTouchActive) secondTouch = mouseAsFinger();
        else firstMouseTouchActive = false;
        return false;
    }
    firstTouch = mouseAsFinger();
    if (firstTouch.phase == touchPhase::Began) firstMouseTouchActive = true;
    if (firstTouch.phase == touchPhase::Ended) firstMouseTouchActive = false;
    return firstMouseTouchActive && secondaryMouseTouchActive;
}
