#pragma once
#include "platform/ui/uiScrollBar.h"

/// A window onto something larger, moved by dragging, by the wheel or by scroll bars.
class uiScrollView : public component {
public:
    ref<uiRect> content;                      ///< What moves; by default its child "content", also further below.
    bool horizontal = false, vertical = true; ///< Ways in which it can be moved; neither: not at all.
    float wheelSpeed = 60;                    ///< Units of the canvas for a notch.
    bool glides = true;                       ///< Goes on for a while when it is let go.
    ref<uiScrollBar> horizontalBar, verticalBar;
    event<ref<uiScrollView>> onChange;        ///< It has been moved; passes the view itself.

    float horizontalPosition() const;         ///< 0..1; 0 is the left end.
    float verticalPosition() const;           ///< 0..1; 1 is the top.
    void setHorizontalPosition(float);
    void setVerticalPosition(float);
    void followBar(ref<uiScrollBar>);

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    void frame() override;
    void dragBegan(const pointerInfo&) override;
    void dragged(const pointerInfo&) override;
    void dragEnded(const pointerInfo&) override;
    void wheelTurned(const pointerInfo&) override;

private:
    vector2 speed_;
    bool held_ = false;
};
