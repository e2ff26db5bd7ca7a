#pragma once
#include "platform/ui/uiScrollBar.h"

/// A window onto something larger, moved by dragging, by the wheel or by scroll bars. Shows nothing beyond its edges.
class uiScrollView : public component {
public:
    ref<uiRect> content;                          ///< What moves; by default its child "content", also further below.
    bool horizontal = false, vertical = true;     ///< Ways in which it can be moved; neither: not at all.
    float wheelSpeed = 60;                        ///< Units of the canvas for a notch.
    bool glides = true;                           ///< Goes on for a while when it is let go.
    ref<uiScrollBar> horizontalBar, verticalBar;  ///< Either may be missing.
    event<ref<uiScrollView>> onChange;            ///< It has been moved; passes the view itself.

    float horizontalPosition() const;  ///< 0..1; 0 is the left end.
    float verticalPosition() const;    ///< 0..1; 1 is the top.
    void setHorizontalPosition(float);
    void setVerticalPosition(float);
    void reveal(ref<uiRect>);  ///< Moves as far as it takes to show an element of its content.
    void followBar(ref<uiScrollBar>);
    bool stop();  ///< Ends its gliding. True: it would have gone on by more than a little.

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
    vector2 scrollRange() const;
    vector2 scrollOffset() const;
    void scrollTo(vector2);
    void updateBars();
    ref<uiRect> rect_;
    vector2 velocity_, shownRange_{-1, -1};  // what the bars show
    bool isDragged_ = false, isUpdatingBars_ = false;
    double lastDragTime_ = 0;  // real time of the last pull
};
