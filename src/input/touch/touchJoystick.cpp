/*
 * Makes an axis value out of one finger, either as a stick, by its distance from the centre, or as
 * a touch pad, by its movement since the last frame. Pointer events choose the finger and
 * `beginTouch` notes where it started; from then on `frame` looks it up among the touches and
 * recomputes the value until it is gone, when the parts return to their places. Colours and
 * visibility follow the same `touching` state.
 */
#include "input/touch/touchJoystick.h"
#include "blocks/pointerTouches.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointerInfo.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiImage.h"

bool touchJoystick::checkTouchPlatform() { return isTouchPlatform(); }

touchRecord touchJoystick::convertMouseIntoFinger() { return mouseAsTouch(); }

vector2 touchJoystick::getRawAxis() const { return {signOrZero(currentAxisValue.x), signOrZero(currentAxisValue.y)}; }

void touchJoystick::start() {
    touchPlatform = checkTouchPlatform();
    const auto assignParts = [](const ref<sceneObject>& part, ref<uiRect>& rect, ref<uiImage>& image) {
        if (part && !rect) rect = part->getOrAdd<uiRect>();
        if (part && !image) image = part->get<uiImage>();
    };
    assignParts(stickBase, baseRectTransform, baseRenderer);
    assignParts(stick, stickRectTransform, stickRenderer);
    // Noted before any touch can move the parts, since `resetJoystickPosition` brings them back
    // here.
    if (stickRectTransform) originalStickPosition = stickRectTransform->anchoredPosition;
    if (baseRectTransform) originalBasePosition = baseRectTransform->anchoredPosition;
    if (!showJoystick || hideOnRelease) setImagesShown(false);
}

void touchJoystick::frame() {
    setJoystickColors();
    // The request is used up whether or not a thumb is found, so there is just one attempt.
    if (std::exchange(resumePending, false)) resumeTouch();
    if (currentFingerId >= 0 && touching) moveJoystick();
}

// Taking hold and letting go

void touchJoystick::setHoverState(bool state) {
    hoveringJoystick = state;
    // A finger that already holds the stick keeps it, even when it slides off: leaving ends the
    // hovering, not the touch.
    if (!state || touching) return;
    for (const touchRecord& currentTouch : pointerTouches())
        if (currentTouch.phase == touchPhase::Began) beginTouch(currentTouch);
}

/// Only the finger that came: a thumb that goes down elsewhere in the same frame is another stick's.
void touchJoystick::pointerEntered(const pointerInfo& pointer) {
    hoveringJoystick = true;
    if (touching) return;
    for (const touchRecord& currentTouch : pointerTouches())
        if (currentTouch.phase == touchPhase::Began && currentTouch.fingerId == pointer.finger)
            beginTouch(currentTouch), awaitsSwipe = pointer.hoveredObject != &object();
}

void touchJoystick::pointerDown(const pointerInfo& pointer) {  // a mouse has entered already
    // `pointerEntered` ignores newcomers while `touching` is true, so clearing it lets the new
    // finger take over the pad.
    if (touchPad) touching = false;                            // whoever swipes counts, not who rests on a button above the pad
    pointerEntered(pointer);
}

/// Who waited on the stick for the end of a menu walks on without lifting the thumb.
void touchJoystick::resumeTouch() {
    if (touching || touchPad || !isTouchPlatform()) return;
    for (const touchRecord& thumb : pointerTouches()) {
        if (thumb.phase == touchPhase::Ended || thumb.phase == touchPhase::Canceled) continue;
        const auto elements = elementsAt(thumb.position);
        // The foremost element under the thumb must be this stick or part of it; a thumb covered
        // by something else does not count.
        if (elements.empty() || !elements.front()->transform.isSameOrBelow(&object().transform)) continue;
        // A thumb that has barely moved keeps its old centre and so its old deflection; one that
        // has moved starts anew with the centre under it.
        const bool hasStayed = !isBeyondDragThreshold(thumb.position, previousPosition);
        return beginTouch({thumb.phase, thumb.fingerId, hasStayed ? currentTouchPosition : thumb.position});
    }
}

void touchJoystick::pointerLeft(const pointerInfo&) { setHoverState(false); }

void touchJoystick::beginTouch(const touchRecord& touch) {
    currentTouchPosition = previousPosition = touch.position;
    currentFingerId = touch.fingerId;
    awaitsSwipe = false;
    fingerTouching(true);
    if (!snapsToFinger) return;
    for (const auto& part : {stickRectTransform, baseRectTransform})
        if (part) part->setPosition({touch.position.x, touch.position.y, 0});
}

void touchJoystick::fingerTouching(bool state) {
    touching = state;
    setImagesShown(showJoystick && (state || !hideOnRelease));
}

// The two touch positions are kept on purpose: `resumeTouch` compares a resting thumb with them.
void touchJoystick::resetJoystickPosition() {
    if (stickRectTransform) stickRectTransform->setAnchoredPosition(originalStickPosition);
    if (baseRectTransform) baseRectTransform->setAnchoredPosition(originalBasePosition);
    currentAxisValue = {};
    currentFingerId = -1;
    fingerTouching(false);
}

void touchJoystick::switchedOff() {
    if (touching) resetJoystickPosition();
}

// Following the finger

vector2 touchJoystick::basePosition() const {
    // Without a base the point where the touch began serves as the centre.
    if (!baseRectTransform) return currentTouchPosition;
    const vector3 position = baseRectTransform->position();
    return {position.x, position.y};
}

float touchJoystick::dragRadius() const {
    const auto rect = object().get<uiRect>();
    const auto parentCanvas = rect ? rect->canvas() : nullptr;
    // From canvas units to pixels, as touches are measured: 50 units at scale 2 are 100 pixels.
    return dragDistance * (parentCanvas ? parentCanvas->scale() : 1);
}

void touchJoystick::moveJoystick() {
    const auto records = pointerTouches();
    const auto currentPressedTouch =
            std::find_if(records.begin(), records.end(), [this](const touchRecord& t) { return t.fingerId == currentFingerId; });
    // A finger that is no longer listed counts as lifted.
    if (currentPressedTouch == records.end() || currentPressedTouch->phase == touchPhase::Ended) return resetJoystickPosition();

    const vector2 globalTouchPosition = currentPressedTouch->position;
    const float radius = dragRadius(), maxOffset = radius * 1.5f;
    const vector2 offset = globalTouchPosition - basePosition();
    // each axis by itself: who swings to the side still goes ahead
    const vector2 clampedOffset = {std::clamp(offset.x, -maxOffset, maxOffset), std::clamp(offset.y, -maxOffset, maxOffset)};
    // With a radius of 100 the limit is 150. A thumb 200 to the right and 40 up is clamped to
    // (150, 40), so the new centre lies 50 further right. The base itself moves there only with
    // `snapsToFinger`.
    if (followsThumb && clampedOffset != offset)
        beginTouch({currentPressedTouch->phase, currentFingerId, globalTouchPosition - clampedOffset});
    // Read again, because `beginTouch` may just have moved the base. The stick is then held within
    // the radius, even where the thumb may be further out.
    const vector2 base = basePosition();
    const vector2 differenceVector = withLengthAtMost(globalTouchPosition - base, radius);
    if (stickRectTransform) stickRectTransform->setPosition({base.x + differenceVector.x, base.y + differenceVector.y, 0});

    // Starting the count at the present position drops the way to the threshold, so the first
    // swipe does not begin with a jump.
    if (awaitsSwipe && isBeyondDragThreshold(currentTouchPosition, globalTouchPosition))
        awaitsSwipe = false, previousPosition = globalTouchPosition;
    const vector2 fingerDelta = globalTouchPosition - std::exchange(previousPosition, globalTouchPosition),
                  axisOffset = !touchPad ? differenceVector
            : awaitsSwipe                ? vector2()
                                         : fingerDelta;
    const bool inDeadZone = followsThumb && length(axisOffset) < radius * 0.2f;  // a thumb is never quite still, and that would turn him
    // With a radius of 100, an offset of 15 gives 0 where the dead zone applies, and one of 25
    // gives 0.25 at once. A radius of 0 gives 0 instead of a division by it.
    currentAxisValue = radius > 0 && !inDeadZone ? axisOffset / radius : vector2();
    if (touchPad) currentAxisValue = {currentAxisValue.x * touchPadHorizontalExtraValue, currentAxisValue.y * touchPadVerticalExtraValue};
}

// Looks

void touchJoystick::setImagesShown(bool state) {
    for (const auto& part : {stickBase, stick})
        if (part) part->setActive(state);
}

void touchJoystick::setShowJoystickState(bool state) {
    showJoystick = state;
    // The same rule as in `fingerTouching`: with `hideOnRelease` the parts appear only during a
    // touch.
    setImagesShown(state && (touching || !hideOnRelease));
}

void touchJoystick::setJoystickColorVisibleState(bool state) {
    buttonColorVisible = state;
    // Only the alpha changes and the objects stay active. `setJoystickColors` pauses meanwhile, as
    // its fade would bring the alpha back.
    if (baseRenderer) baseRenderer->setAlpha(state ? regularBaseColor.a : 0);
    if (stickRenderer) stickRenderer->setAlpha(state ? regularStickColor.a : 0);
    for (const auto& part : {stickBase, stick})
        if (part)
            for (transform* ornament : std::vector(part->transform.children())) ornament->object().setActive(state);
}

void touchJoystick::setJoystickColors() {
    if (!useChaneColor || !buttonColorVisible) return;
    // A fade starts when the touch state changes, and once at the beginning, so that the regular
    // colours are reached without any touch.
    if (touching != touchingPreviously || !firstTouchActive) {
        adjustinColors = firstTouchActive = true;
        touchingPreviously = touching;
    }
    if (!adjustinColors) return;
    const color currentBaseColor = touching ? pressedBaseColor : regularBaseColor,
                currentStickColor = touching ? pressedStickColor : regularStickColor;
    const float fraction = frameTime() * changeColorSpeed;
    const auto fade = [fraction](const ref<uiImage>& image, color target) {
        // A missing image counts as arrived; otherwise the fade would never end.
        if (!image || image->color == target) return true;
        image->setColor(lerp(image->color, target, fraction));
        return image->color == target;
    };
    // Both are called before their results are joined; inside the `&&` the stick would wait until
    // the base had arrived.
    const bool baseArrived = fade(baseRenderer, currentBaseColor), stickArrived = fade(stickRenderer, currentStickColor);
    adjustinColors = !(baseArrived && stickArrived);
}
