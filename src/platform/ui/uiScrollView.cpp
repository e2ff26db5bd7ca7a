/*
 * Moves a content rectangle behind a smaller one and keeps up to two bars in step with it.
 * Dragging, the wheel, gliding, reveal and the position setters all end in scrollTo, which clamps
 * the offset, shifts the content, updates the bars and raises onChange. The offset is not stored
 * but read back from the transforms, x counted from the left and y downward from the top. Bars
 * answer through followBar, and isUpdatingBars_ keeps that from going round in a circle.
 */
#include "platform/ui/uiScrollView.h"
#include "platform/ui/inside/uiSystem.h"

void uiScrollView::created() {
    rect_ = object().getOrAdd<uiRect>();
    if (!content) content = rect_->part("content");
    for (const auto& bar : {horizontalBar, verticalBar}) {
        if (!bar) continue;
        bar->onChange.remove(this);  // a copy's bar comes bound
        bar->onChange.bind(this, "followBar");
    }
}

void uiScrollView::switchedOn() { rect_->markRelayout(); }

void uiScrollView::switchedOff() {
    velocity_ = {};
    isDragged_ = false;
    if (rect_) rect_->markRelayout();
}

vector2 uiScrollView::scrollRange() const {
    if (!content || !rect_) return {};
    // Content smaller than the view gives 0, so scrollTo holds it at the left and top edges.
    return {std::max(content->width() - rect_->width(), 0.f), std::max(content->height() - rect_->height(), 0.f)};
}

vector2 uiScrollView::scrollOffset() const {
    if (!content || !rect_) return {};
    const vector3 corner =
            object().transform.pointToLocal(content->object().transform.pointToWorld({content->lowerLeft().x, content->upperRight().y, 0}));
    return {rect_->lowerLeft().x - corner.x, corner.y - rect_->upperRight().y};
}

void uiScrollView::scrollTo(vector2 wanted) {
    if (!content) return;
    const vector2 range = scrollRange(), current = scrollOffset(), to{clamp(wanted.x, 0, range.x), clamp(wanted.y, 0, range.y)},
                  change = to - current;
    // Without a real move nothing is raised. This is also why frame calls updateBars itself after
    // a change of size.
    if (std::fabs(change.x) < 0.01f && std::fabs(change.y) < 0.01f) return;
    // A larger offset moves the content left and up, hence the opposite signs.
    content->setAnchoredPosition(content->anchoredPosition() + vector2{-change.x, change.y});
    updateBars();
    onChange(this);
}

void uiScrollView::updateBars() {
    // While this runs, setValue on a bar raises its onChange, which leads to followBar; the flag
    // makes that return at once.
    if (std::exchange(isUpdatingBars_, true)) return;
    const vector2 range = scrollRange();
    const auto updateBar = [](uiScrollBar& bar, float viewLength, float hiddenLength, float position) {
        // A view of 300 with 900 hidden gives a handle of 0.25. The lower bound of 1 avoids
        // dividing by zero when both lengths are 0.
        bar.setHandleSize(viewLength / std::max(viewLength + hiddenLength, 1.f));
        bar.setValue(position);
        bar.setInteractable(hiddenLength > 0);  // or a gamepad would stand on it for nothing
    };
    if (horizontalBar && rect_) updateBar(*horizontalBar, rect_->width(), range.x, horizontalPosition());
    if (verticalBar && rect_) updateBar(*verticalBar, rect_->height(), range.y, verticalPosition());
    shownRange_ = range;
    isUpdatingBars_ = false;
}

float uiScrollView::horizontalPosition() const { return scrollRange().x > 0 ? clamp01(scrollOffset().x / scrollRange().x) : 0; }

// Turned round, because the offset counts down from the top: 150 of 600 gives 0.75. With nothing
// to scroll it is at the top.
float uiScrollView::verticalPosition() const { return scrollRange().y > 0 ? 1 - clamp01(scrollOffset().y / scrollRange().y) : 1; }

void uiScrollView::setHorizontalPosition(float f) {
    ui().layOut();  // what has just been put in counts
    velocity_ = {};
    scrollTo({clamp01(f) * scrollRange().x, scrollOffset().y});
}

void uiScrollView::setVerticalPosition(float f) {
    ui().layOut();
    velocity_ = {};
    scrollTo({scrollOffset().x, (1 - clamp01(f)) * scrollRange().y});
}

void uiScrollView::reveal(ref<uiRect> element) {
    if (!element || !rect_) return;
    ui().layOut();
    const transform &ownTransform = object().transform, &elementTransform = element->object().transform;
    const vector3 lowerLeft = ownTransform.pointToLocal(elementTransform.pointToWorld({element->lowerLeft().x, element->lowerLeft().y, 0})),
                  upperRight =
                          ownTransform.pointToLocal(elementTransform.pointToWorld({element->upperRight().x, element->upperRight().y, 0}));
    const auto overshoot = [](float from, float to, float viewLow, float viewHigh) {
        // In a view from 0 to 100 an element from 120 to 150 asks for 50. One from 20 to 200 is
        // too long to fit and asks for only 20, so that its lower end is not pushed out.
        return from < viewLow ? from - viewLow : to > viewHigh ? std::min(to - viewHigh, from - viewLow) : 0;
    };
    const vector2 change{overshoot(lowerLeft.x, upperRight.x, rect_->lowerLeft().x, rect_->upperRight().x),
            overshoot(lowerLeft.y, upperRight.y, rect_->lowerLeft().y, rect_->upperRight().y)};
    velocity_ = {};
    scrollTo(scrollOffset() + vector2{change.x, -change.y});
}

void uiScrollView::followBar(ref<uiScrollBar> bar) {
    if (isUpdatingBars_ || !bar) return;
    if (bar == horizontalBar) setHorizontalPosition(bar->value);
    if (bar == verticalBar) setVerticalPosition(bar->value);
}

static constexpr float damping = 5;  // each second its speed falls to exp(-damping) of it

bool uiScrollView::stop() {
    if (isDragged_) return false;
    // A speed that decays this way covers velocity / damping in all: 500 units a second would
    // still go 100. The range then cuts off what lies beyond the ends.
    const vector2 before = scrollOffset(), range = scrollRange(), end = before + std::exchange(velocity_, {}) / damping;
    return distance({clamp(end.x, 0, range.x), clamp(end.y, 0, range.y)}, before) > 10;
}

void uiScrollView::frame() {
    // shownRange_ starts at -1, which no range can be, so the first frame brings the bars up to
    // date.
    if (!(scrollRange() == shownRange_)) {  // something came or went
        scrollTo(scrollOffset());
        updateBars();
    }
    if (isDragged_ || (velocity_.x == 0 && velocity_.y == 0)) return;
    const float decay = std::exp(-damping * realFrameTime());
    // This is the exact way covered during the frame while the speed falls: at 500 units a second
    // and a frame of 0.1 seconds about 39 units.
    scrollTo(scrollOffset() + velocity_ * ((1 - decay) / damping));  // as far at any frame rate
    velocity_ *= decay;
    // At 5 units a second no more than one unit would be left to go.
    if (length(velocity_) < 5) velocity_ = {};
}

void uiScrollView::dragBegan(const pointerInfo&) {
    isDragged_ = true;
    velocity_ = {};
}

void uiScrollView::dragged(const pointerInfo& p) {
    if (!rect_) return;
    // Both points are converted before they are subtracted, which gives the pull in the view's own
    // units.
    const vector2 change = rect_->localPoint(p.position) - rect_->localPoint(p.position - p.delta);
    const vector2 scroll{horizontal ? -change.x : 0, vertical ? change.y : 0};
    scrollTo(scrollOffset() + scroll);
    // Averaging with the earlier speed evens out single jerky frames. A frame time of zero has no
    // speed to offer.
    if (realFrameTime() > 0) velocity_ = lerp(velocity_, scroll / realFrameTime(), 0.5f);
    lastDragTime_ = gameTime().realTime;
}

void uiScrollView::dragEnded(const pointerInfo&) {
    isDragged_ = false;
    const bool heldStill = gameTime().realTime - lastDragTime_ > 0.1;  // a finger that held still throws nothing
    if (!glides || heldStill) velocity_ = {};
}

void uiScrollView::wheelTurned(const pointerInfo& p) {
    velocity_ = {};
    if (vertical) scrollTo(scrollOffset() - vector2{0, p.wheel * wheelSpeed});
    else if (horizontal) scrollTo(scrollOffset() - vector2{p.wheel * wheelSpeed, 0});
}
