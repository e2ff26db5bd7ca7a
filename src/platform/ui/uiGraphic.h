#pragma once
#include "platform/ui/uiRect.h"

/// What texts and pictures of the interface share.
class uiGraphic : public component {
public:
    setting<::color> color;             ///< Keeps values outside 0..1; only drawing clamps.
    setting<bool> takesPointer = true;  ///< Otherwise the pointer reaches what lies behind.

    void setColor(::color c) { assign(color, c); }

    void setAlpha(float a) { setColor(color().withAlpha(a)); }

    void setTakesPointer(bool);

    ref<uiRect> rect() const { return rect_; }

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    void markRedraw();  ///< It must be drawn anew.

    template <class T>
    void assign(setting<T>& field, const T& value) {
        if (field.change(value)) markRedraw();
    }

    virtual void paint(class uiPainter&) const = 0;

private:
    friend class uiControl;
    friend class uiDisplayList;
    ref<uiRect> rect_;
    ::color shade_;            // by the state of its control
    bool needsRedraw_ = true;  // it looks different in the same place
};
