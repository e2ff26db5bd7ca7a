#include "input/touch/touchJoystick.h"
#include "blocks/pointers.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointerInfo.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiImage.h"

bool touchJoystick::checkTouchPlatform() { return isTouchPlatform(); }
touchRecord touchJoystick::convertMouseIntoFinger() { return mouseAsFinger(); }

vector2 touchJoystick::getRawAxis() const { return {signOrZero(currentAxisValue.x), signOrZero(currentAxisValue.y)}; }

void touchJoystick::start() {
    touchPlatform = checkTouchPlatform();
    const auto find = [](const ref<sceneObject>& part, ref<uiRect>& place, ref<uiImage>& image) {
        if (part && !place) place = part->getOrAdd<uiRect>();
        if (part && !image) image = part->get<uiImage>();
    };
    find(stickBase, baseRectTransform, baseRenderer);
    find(stick, stickRectTransform, stickRenderer);
    if (stickRectTransform) originalStickPosition = stickRectTransform->anchoredPosition;
    if (baseRectTransform) originalBasePosition = baseRectTransform->anchoredPosition;
    if (!showJoystick || hideOnRelease) showImages(false);
}
void touchJoystick::frame() {
    setJoystickColors();
    if (std::exchange(thumbMayRest, false)) takeRestingThumb();
    if (currentFingerId >= 0 && touching) moveJoystick();
}

// Taking hold and letting go

void touchJoystick::setHoverState(bool state) {
    hoveringJoystick = state;
    if (!state || touching) return;
    for (const touchRecord& currentTouch : pointers()) if (currentTouch.phase == touchPhase::Began) takeHold(currentTouch);
}
/// Only the finger that came: a thumb that goes down elsewhere in the same frame is another stick's.
void touchJoystick::pointerEntered(const pointerInfo& pointer) {
    hoveringJoystick = true;
    if (touching) return;
    for (const touchRecord& currentTouch : pointers())
        if (currentTouch.phase == touchPhase::Began && currentTouch.fingerId == pointer.finger) takeHold(currentTouch), presses = pointer.over != &object();
}
void touchJoystick::pointerDown(const pointerInfo& pointer) {                              // a mouse has been there before
    if (touchPad) touching = false;                        // whoever swipes counts, not who rests on a button above the pad
    pointerEntered(pointer);
}
/// Who waited on the stick for the end of a menu walks on without lifting the thumb.
void touchJoystick::takeRestingThumb() {
    if (touching || touchPad || !isTouchPlatform()) return;
    for (const touchRecord& thumb : pointers()) {
        if (thumb.phase == touchPhase::Ended || thumb.phase == touchPhase::Canceled) continue;
        const auto there = elementsAt(thumb.position);
        if (there.empty() || !there.front()->transform.isSameOrBelow(&object().transform)) continue;
        const bool stillPushes = !isWayOff(thumb.position, previousPosition);
        return takeHold({thumb.phase, thumb.fingerId, stillPushes ? currentTouchPosition : thumb.position});
    }
}
void touchJoystick::pointerLeft(const pointerInfo&) { setHoverState(false); }

void touchJoystick::takeHold(const touchRecord& by) {
    currentTouchPosition = previousPosition = by.position;
    currentFingerId = by.fingerId;
    presses = false;
    fingerTouching(true);
    if (!snapsToFinger) return;
    for (const auto& part : {stickRectTransform, baseRectTransform}) if (part) part->setPosition({by.position.x, by.position.y, 0});
}
void touchJoystick::fingerTouching(bool state) {
    touching = state;
    showImages(showJoystick && (state || !hideOnRelease));
}
void touchJoystick::resetJoystickPosition() {
    if (stickRectTransform) stickRectTransform->setAnchoredPosition(originalStickPosition);
    if (baseRectTransform) baseRectTransform->setAnchoredPosition(originalBasePosition);
    currentAxisValue = {};
    currentFingerId = -1;
    fingerTouching(false);
}
void touchJoystick::switchedOff() { if (touching) resetJoystickPosition(); }

// Following the finger

vector2 touchJoystick::basePosition() const {
    if (!baseRectTransform) return currentTouchPosition;
    const vector3 place = baseRectTransform->position();
    return {place.x, place.y};
}
float touchJoystick::reach() const {
    const auto rect = object().get<uiRect>();
    const auto on = rect ? rect->canvas() : nullptr;
    return dragDistance * (on ? on->scale() : 1);
}
void touchJoystick::moveJoystick() {
    const auto records = pointers();
    const auto currentPressedTouch = std::find_if(records.begin(), records.end(), [this](const touchRecord& t) { return t.fingerId == currentFingerId; });
    if (currentPressedTouch == records.end() || currentPressedTouch->phase == touchPhase::Ended) return resetJoystickPosition();

    const vector2 globalTouchPosition = currentPressedTouch->position;
    const float radius = reach(), farthest = radius * 1.5f;
    const vector2 away = globalTouchPosition - basePosition();
    const vector2 kept = {std::clamp(away.x, -farthest, farthest), std::clamp(away.y, -farthest, farthest)};       // each way by itself: who swings to the side goes on ahead
    if (followsThumb && kept != away) takeHold({currentPressedTouch->phase, currentFingerId, globalTouchPosition - kept});
    const vector2 base = basePosition();
    const vector2 differenceVector = withLengthAtMost(globalTouchPosition - base, radius);
    if (stickRectTransform) stickRectTransform->setPosition({base.x + differenceVector.x, base.y + differenceVector.y, 0});

    if (presses && isWayOff(currentTouchPosition, globalTouchPosition)) presses = false, previousPosition = globalTouchPosition;
    const vector2 moved = globalTouchPosition - std::exchange(previousPosition, globalTouchPosition), way = !touchPad ? differenceVector : presses ? vector2() : moved;
    const bool rests = followsThumb && length(way) < radius * 0.2f;        // a thumb is never quite still, and that would turn him
    currentAxisValue = radius > 0 && !rests ? way / radius : vector2();
    if (touchPad) currentAxisValue = {currentAxisValue.x * touchPadHorizontalExtraValue, currentAxisValue.y * touchPadVerticalExtraValue};
}

// Looks

void touchJoystick::showImages(bool state) { for (const auto& part : {stickBase, stick}) if (part) part->setActive(state); }
void touchJoystick::setShowJoystickState(bool state) {
    showJoystick = state;
    showImages(state && (touching || !hideOnRelease));
}
void touchJoystick::setJoystickColorVisibleState(bool state) {
    buttonColorVisible = state;
    if (baseRenderer) baseRenderer->setAlpha(state ? regularBaseColor.a : 0);
    if (stickRenderer) stickRenderer->setAlpha(state ? regularStickColor.a : 0);
    for (const auto& part : {stickBase, stick}) if (part) for (transform* ornament : std::vector(part->transform.children())) ornament->object().setActive(state);
}
void touchJoystick::setJoystickColors() {
    if (!useChaneColor || !buttonColorVisible) return;
    if (touching != touchingPreviously || !firstTouchActive) {
        adjustinColors = firstTouchActive = true;
        touchingPreviously = touching;
    }
    if (!adjustinColors) return;
    const color currentBaseColor = touching ? pressedBaseColor : regularBaseColor, currentStickColor = touching ? pressedStickColor : regularStickColor;
    const float share = frameTime() * changeColorSpeed;
    const auto fade = [share](const ref<uiImage>& image, color target) {
        if (!image || image->color == target) return true;
        image->setColor(lerp(image->color, target, share));
        return image->color == target;
    };
    const bool baseArrived = fade(baseRenderer, currentBaseColor), stickArrived = fade(stickRenderer, currentStickColor);
    adjustinColors = !(baseArrived && stickArrived);
}
