#pragma once
#include "platform/ui/uiControl.h"

/// A place in something longer, 0..1. An upright one is 1 at the top.
class uiScrollBar : public uiControl {
public:
    enum class directions { right, left, up, down };
    setting<float> value = 0;               ///< Always within 0..1.
    setting<float> handleSize = 0.2f;       ///< Share of the bar that the handle takes.
    int steps = 0;                          ///< It rests at so many places only; 0 or 1: anywhere. 2: a switch.
    directions direction = directions::up;  ///< Where the larger values are.
    ref<uiRect> handle;                     ///< By default its child "handle".
    event<ref<uiScrollBar>> onChange;       ///< Passes the bar itself. Not raised when an equal value is written.
    event<float> onValue;                   ///< The same with the value.

    void setValue(float);
    void setHandleSize(float);

    /// Only a switch is clicked: any other one follows at once.
    bool canHandle(callbackKind which) const override { return which != callbackKind::pointerClicked || steps == 2; }

protected:
    void created() override;
    void pointerDown(const pointerInfo&) override;
    void dragged(const pointerInfo&) override;
    void pointerClicked(const pointerInfo&) override;  ///< Turns a switch.
    bool tryAdjust(vector2) override;

private:
    void placeHandle();
    float fractionAt(const pointerInfo&) const;  // 0..1 of its length, toward the larger values
    float grabOffset_ = 0;                       // from the handle's lower end, in the same measure
};
