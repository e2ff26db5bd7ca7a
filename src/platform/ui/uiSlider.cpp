#include "platform/ui/uiSlider.h"

void uiSlider::created() { uiControl::created(); }
void uiSlider::setMinValue(float v) { minValue.change(v); setValue(value); }
void uiSlider::setMaxValue(float v) { maxValue.change(v); setValue(value); }
void uiSlider::setValue(float v) {
    v = clamp(v, minValue, maxValue);
    if (v == value()) return;
    value.change(v);
    onChange(this);
    onValue(v);
}
float uiSlider::fraction() const { return inverseLerp(minValue, maxValue, value); }
void uiSlider::setFraction(float f) { setValue(lerp(minValue, maxValue, f)); }
void uiSlider::pointerDown(const pointerInfo& p) { uiControl::pointerDown(p); }
void uiSlider::dragged(const pointerInfo&) {}
bool uiSlider::steered(vector2) { return false; }
