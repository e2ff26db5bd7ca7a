#include "platform/ui/uiScrollView.h"

void uiScrollBar::created() { uiControl::created(); }
void uiScrollBar::setValue(float v) {
    v = clamp01(v);
    if (v == value()) return;
    value.change(v);
    onChange(this);
    onValue(v);
}
void uiScrollBar::setHandleSize(float s) { handleSize.change(clamp01(s)); }
void uiScrollBar::pointerDown(const pointerInfo& p) { uiControl::pointerDown(p); }
void uiScrollBar::dragged(const pointerInfo&) {}
bool uiScrollBar::steered(vector2) { return false; }

void uiScrollView::created() {}
void uiScrollView::switchedOn() {}
void uiScrollView::switchedOff() {}
void uiScrollView::frame() {}
float uiScrollView::horizontalPosition() const { return 0; }
float uiScrollView::verticalPosition() const { return 1; }
void uiScrollView::setHorizontalPosition(float) {}
void uiScrollView::setVerticalPosition(float) {}
void uiScrollView::followBar(ref<uiScrollBar>) {}
void uiScrollView::dragBegan(const pointerInfo&) {}
void uiScrollView::dragged(const pointerInfo&) {}
void uiScrollView::dragEnded(const pointerInfo&) {}
void uiScrollView::wheelTurned(const pointerInfo&) {}
