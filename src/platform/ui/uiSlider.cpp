/*
 * Keeps a number between two limits and shows it through the anchors of a fill and a handle. After
 * creation the class writes the value through setValue, which rounds and clamps it, then places
 * the parts and raises both events if it has changed. Pointer positions become a fraction of the
 * track and then a value. With just two whole values it is a switch, which ignores where it is
 * pressed and turns when the pointer is released.
 */
#include "platform/ui/uiSlider.h"
#include "platform/ui/pointing.h"

void uiSlider::created() {
    uiControl::created();
    const auto rect = object().get<uiRect>();
    if (!fill) fill = rect->part("fill");
    if (!handle) handle = rect->part("handle");
    value.change(validValue(value));
    placeParts();
}

// The limits come last and win: with a maximum of 2.5, 2.7 is rounded to 3 and ends at 2.5.
float uiSlider::validValue(float v) const { return clamp(wholeNumbers ? std::nearbyint(v) : v, minValue, maxValue); }

void uiSlider::setMinValue(float v) {
    minValue.change(v);
    setValue(value);
    placeParts();
}

void uiSlider::setMaxValue(float v) {
    maxValue.change(v);
    setValue(value);
    // Needed even if the value stays: 5 of 10 stands halfway, 5 of 20 at a quarter.
    placeParts();
}

void uiSlider::setValue(float v) {
    if (!value.change(validValue(v))) return;
    placeParts();
    onChange(this);
    onValue(value);
}

float uiSlider::fraction() const { return maxValue() > minValue() ? inverseLerp(minValue, maxValue, value) : 0; }

void uiSlider::setFraction(float f) { setValue(lerp(minValue, maxValue, f)); }

static bool isVertical(uiSlider::directions d) { return d >= uiSlider::directions::up; }

static bool isReversed(uiSlider::directions d) { return d == uiSlider::directions::left || d == uiSlider::directions::down; }

void uiSlider::placeParts() {
    // Reversed, the fill grows from the far end: a fraction of 0.3 puts the handle at 0.7 and the
    // fill from 0.7 to 1.
    const float f = isReversed(direction) ? 1 - fraction() : fraction(), from = isReversed(direction) ? f : 0,
                to = isReversed(direction) ? 1 : f;
    if (fill)
        fill->setAnchors(isVertical(direction) ? vector2{0, from} : vector2{from, 0},
                isVertical(direction) ? vector2{1, to} : vector2{to, 1});
    if (handle)
        handle->setAnchors(isVertical(direction) ? vector2{0, f} : vector2{f, 0}, isVertical(direction) ? vector2{1, f} : vector2{f, 1});
}

void uiSlider::setFromPointer(const pointerInfo& p) {
    const vector2 f = fractionOnTrack(handle ? handle : fill, p.position);
    const float along = isVertical(direction) ? f.y : f.x;
    setFraction(isReversed(direction) ? 1 - along : along);
}

/// Of two values a press means the other one, wherever it is.
bool uiSlider::isSwitch() const { return wholeNumbers && maxValue - minValue == 1; }

void uiSlider::pointerDown(const pointerInfo& p) {
    uiControl::pointerDown(p);
    if (!isSwitch()) setFromPointer(p);
}

void uiSlider::dragged(const pointerInfo& p) { setFromPointer(p); }

void uiSlider::pointerUp(const pointerInfo& p) {
    uiControl::pointerUp(p);
    const vector2 drag = p.position - p.pressPosition;
    const bool isAlongTrack = isVertical(direction) == (std::fabs(drag.y) > std::fabs(drag.x));  // across it, a list is pulled
    const bool countsAsPress =
            !isBeyondDragThreshold(p.pressPosition, p.position) || (isAlongTrack && object().get<uiRect>()->contains(p.position));
    if (isSwitch() && countsAsPress && canBeUsed()) setFraction(1 - fraction());
}

bool uiSlider::tryAdjust(vector2 heading) {
    const float along = (isVertical(direction) ? heading.y : heading.x) * (isReversed(direction) ? -1.f : 1.f);
    if (along == 0) return false;
    setValue(value + along * (wholeNumbers ? 1 : (maxValue - minValue) * 0.1f));
    // True even at a limit, where the value no longer changes.
    return true;
}
