/*
 * Passes changes of graphics and groups on to their rect, which marks the canvas, and times the
 * rest of a group.
 */
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiGroup.h"

void uiGraphic::created() { rect_ = object().getOrAdd<uiRect>(); }

void uiGraphic::switchedOn() { markRedraw(); }  // drawings go by address, which may recur

void uiGraphic::switchedOff() {
    if (rect_) rect_->markRelayout();
}

void uiGraphic::markRedraw() {
    needsRedraw_ = true;
    if (rect_) rect_->markRedraw();
}

void uiGraphic::setTakesPointer(bool state) {
    takesPointer.change(state);
    if (rect_) rect_->markRelayout();
}

void uiGroup::created() { rect_ = object().getOrAdd<uiRect>(); }

void uiGroup::switchedOn() {
    // Set before the routine runs, so controls below are locked at once. It also clears a flag
    // left over when switching off stopped a rest halfway.
    if ((isResting_ = restsFor > 0)) restRoutine_ = runRest();
    rect_->markRelayout();
}

void uiGroup::switchedOff() {
    restRoutine_.stop();
    if (rect_) rect_->markRelayout();
}

routine uiGroup::runRest() {
    co_await nextFrame();  // in a new scene that begins when all is loaded
    co_await realSeconds(restsFor);
    isResting_ = false;
    rect_->markRelayout();
}
