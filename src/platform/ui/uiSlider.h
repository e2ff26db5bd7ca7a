#pragma once
#include "platform/ui/uiControl.h"

/// A number between two limits, to be dragged or only to be shown: health, ammunition, volume.
class uiSlider : public uiControl {
public:
    enum class directions { right, left, up, down };
    setting<float> minValue = 0, maxValue = 1;
    setting<float> value = 0;  ///< Always within the limits.
    bool wholeNumbers = false;
    directions direction = directions::right;  ///< Where the larger values are.
    ref<uiRect> fill, handle;                  ///< By default its children "fill" and "handle"; either may be missing.
    event<ref<uiSlider>> onChange;             ///< Passes the slider itself. Not raised when an equal value is written.
    event<float> onValue;                      ///< The same with the value.

    void setMinValue(float);
    void setMaxValue(float);
    void setValue(float);
    float fraction() const;  ///< 0..1 of the way between the limits.
    void setFraction(float);

    /// A switch leaves drags to the list around it.
    bool canHandle(callbackKind which) const override { return which != callbackKind::dragged || !isSwitch(); }

protected:
    void created() override;
    void pointerDown(const pointerInfo&) override;
    void pointerUp(const pointerInfo&) override;
    void dragged(const pointerInfo&) override;
    bool tryAdjust(vector2) override;

private:
    float validValue(float) const;
    bool isSwitch() const;
    void setFromPointer(const pointerInfo&);
    void placeParts();
};
