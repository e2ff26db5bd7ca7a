#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiGroup.h"

void uiGraphic::created() { rect_ = object().getOrAdd<uiRect>(); }
void uiGraphic::switchedOn() { changed(); }  // it may lie in memory where a former one did
void uiGraphic::switchedOff() { if (rect_) rect_->changed(); }
void uiGraphic::changed() {
    redraw_ = true;
    if (rect_) rect_->redraw();
}
void uiGraphic::setTakesPointer(bool state) {
    takesPointer.change(state);
    if (rect_) rect_->changed();
}

void uiGroup::created() { rect_ = object().getOrAdd<uiRect>(); }
void uiGroup::switchedOn() {
    if ((rests_ = restsFor > 0)) resting_ = rest();
    rect_->changed();
}
void uiGroup::switchedOff() {
    resting_.stop();
    if (rect_) rect_->changed();
}
routine uiGroup::rest() {
    co_await nextFrame();                      // in a new scene that begins when all is loaded
    co_await realSeconds(restsFor);
    rests_ = false;
    rect_->changed();
}
