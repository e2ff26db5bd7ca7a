/*
 * Turns presses, drags and steps by keys or gamepad into a value from 0 to 1 and shows it by
 * moving the anchors of the handle. fractionAt measures the pointer toward the larger values, so
 * the pointer methods need no case for each direction. All input ends in setValue, which clamps
 * and snaps, and raises the events only after the handle is in place.
 */
#include "platform/ui/uiScrollBar.h"

static bool isVertical(uiScrollBar::directions d) { return d >= uiScrollBar::directions::up; }

static bool isReversed(uiScrollBar::directions d) { return d == uiScrollBar::directions::left || d == uiScrollBar::directions::down; }

void uiScrollBar::created() {
    uiControl::created();
    if (!handle) handle = object().get<uiRect>()->part("handle");
    value.change(clamp01(value));
    placeHandle();
}

void uiScrollBar::setValue(float v) {
    v = clamp01(v);
    // With 5 steps 0.6 becomes 2.4, is rounded to 2 and rests at 0.5.
    if (steps > 1) v = std::nearbyint(v * static_cast<float>(steps - 1)) / static_cast<float>(steps - 1);
    if (!value.change(v)) return;
    placeHandle();
    onChange(this);
    onValue(v);
}

void uiScrollBar::setHandleSize(float s) {
    handleSize.change(clamp01(s));
    placeHandle();
}

void uiScrollBar::placeHandle() {
    if (!handle) return;
    // Only what the handle leaves free is travelled: at size 0.2 and value 0.5 it spans 0.4 to
    // 0.6.
    const float from = (1 - handleSize) * (isReversed(direction) ? 1 - value : value()), to = from + handleSize;
    handle->setAnchors(isVertical(direction) ? vector2{0, from} : vector2{from, 0},
            isVertical(direction) ? vector2{1, to} : vector2{to, 1});
}

float uiScrollBar::fractionAt(const pointerInfo& p) const {
    const vector2 f = fractionOnTrack(handle, p.position);
    const float a = isVertical(direction) ? f.y : f.x;
    return isReversed(direction) ? 1 - a : a;
}

void uiScrollBar::pointerDown(const pointerInfo& p) {
    uiControl::pointerDown(p);
    const float from = (1 - handleSize) * value;
    grabOffset_ = fractionAt(p) - from;
    if (grabOffset_ >= 0 && grabOffset_ <= handleSize) return;
    grabOffset_ = handleSize * 0.5f;  // beside the handle: it comes to the pointer
    if (steps != 2) dragged(p);
}

void uiScrollBar::dragged(const pointerInfo& p) {
    // A handle that fills the bar has no way to go, and the division would be by zero.
    if (handleSize < 1) setValue((fractionAt(p) - grabOffset_) / (1 - handleSize));
}

void uiScrollBar::pointerClicked(const pointerInfo&) {
    if (steps == 2) setValue(1 - value);
}

bool uiScrollBar::tryAdjust(vector2 heading) {
    const float movement = (isVertical(direction) ? heading.y : heading.x) * (isReversed(direction) ? -1.f : 1.f), before = value;
    if (movement != 0) setValue(value + movement * (steps > 1 ? 1 / static_cast<float>(steps - 1) : 0.1f));
    return value != before;  // at its end the selection moves on
}
