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
void uiScrollView::switchedOn() { rect_->changed(); }
void uiScrollView::switchedOff() {
    speed_ = {};
    held_ = false;
    if (rect_) rect_->changed();
}

vector2 uiScrollView::hidden() const {
    if (!content || !rect_) return {};
    return {std::max(content->width() - rect_->width(), 0.f), std::max(content->height() - rect_->height(), 0.f)};
}
vector2 uiScrollView::scrolled() const {
    if (!content || !rect_) return {};
    const vector3 corner = object().transform.pointToLocal(content->object().transform.pointToWorld({content->low().x, content->high().y, 0}));
    return {rect_->low().x - corner.x, corner.y - rect_->high().y};
}
void uiScrollView::scrollTo(vector2 wanted) {
    if (!content) return;
    const vector2 most = hidden(), now = scrolled(), to{clamp(wanted.x, 0, most.x), clamp(wanted.y, 0, most.y)}, way = to - now;
    if (std::fabs(way.x) < 0.01f && std::fabs(way.y) < 0.01f) return;
    content->setAnchoredPosition(content->anchoredPosition() + vector2{-way.x, way.y});
    showPosition();
    onChange(this);
}
void uiScrollView::showPosition() {
    if (std::exchange(telling_, true)) return;
    const vector2 most = hidden();
    const auto tell = [](uiScrollBar& bar, float room, float hidden, float position) {
        bar.setHandleSize(room / std::max(room + hidden, 1.f));
        bar.setValue(position);
        bar.setInteractable(hidden > 0);       // or a gamepad would stand on it for nothing
    };
    if (horizontalBar && rect_) tell(*horizontalBar, rect_->width(), most.x, horizontalPosition());
    if (verticalBar && rect_) tell(*verticalBar, rect_->height(), most.y, verticalPosition());
    shown_ = most;
    telling_ = false;
}
float uiScrollView::horizontalPosition() const { return hidden().x > 0 ? clamp01(scrolled().x / hidden().x) : 0; }
float uiScrollView::verticalPosition() const { return hidden().y > 0 ? 1 - clamp01(scrolled().y / hidden().y) : 1; }
void uiScrollView::setHorizontalPosition(float f) {
    ui().layOut();  // what has just been put in counts
    speed_ = {};
    scrollTo({clamp01(f) * hidden().x, scrolled().y});
}
void uiScrollView::setVerticalPosition(float f) {
    ui().layOut();
    speed_ = {};
    scrollTo({scrolled().x, (1 - clamp01(f)) * hidden().y});
}
void uiScrollView::reveal(ref<uiRect> element) {
    if (!element || !rect_) return;
    ui().layOut();
    const transform &mine = object().transform, &its = element->object().transform;
    const vector3 low = mine.pointToLocal(its.pointToWorld({element->low().x, element->low().y, 0})), high = mine.pointToLocal(its.pointToWorld({element->high().x, element->high().y, 0}));
    const auto beyond = [](float from, float to, float low, float high) { return from < low ? from - low : to > high ? std::min(to - high, from - low) : 0; };
    const vector2 way{beyond(low.x, high.x, rect_->low().x, rect_->high().x), beyond(low.y, high.y, rect_->low().y, rect_->high().y)};
    speed_ = {};
    scrollTo(scrolled() + vector2{way.x, -way.y});
}
void uiScrollView::followBar(ref<uiScrollBar> bar) {
    if (telling_ || !bar) return;
    if (bar == horizontalBar) setHorizontalPosition(bar->value);
    if (bar == verticalBar) setVerticalPosition(bar->value);
}

static constexpr float slowing = 5;           // what is left of its speed: e to the minus so many, each second
bool uiScrollView::stop() {
    if (held_) return false;
    const vector2 before = scrolled(), most = hidden(), end = before + std::exchange(speed_, {}) / slowing;
    return distance({clamp(end.x, 0, most.x), clamp(end.y, 0, most.y)}, before) > 10;
}
void uiScrollView::frame() {
    if (!(hidden() == shown_)) {  // something came or went
        scrollTo(scrolled());
        showPosition();
    }
    if (held_ || (speed_.x == 0 && speed_.y == 0)) return;
    const float kept = std::exp(-slowing * realFrameTime());
    scrollTo(scrolled() + speed_ * ((1 - kept) / slowing));  // as far at any frame rate
    speed_ *= kept;
    if (length(speed_) < 5) speed_ = {};
}
void uiScrollView::dragBegan(const pointerInfo&) {
    held_ = true;
    speed_ = {};
}
void uiScrollView::dragged(const pointerInfo& p) {
    if (!rect_) return;
    const vector2 way = rect_->pointInside(p.position) - rect_->pointInside(p.position - p.moved);
    const vector2 scroll{horizontal ? -way.x : 0, vertical ? way.y : 0};
    scrollTo(scrolled() + scroll);
    if (realFrameTime() > 0) speed_ = lerp(speed_, scroll / realFrameTime(), 0.5f);
    movedAt_ = gameTime().realTime;
}
void uiScrollView::dragEnded(const pointerInfo&) {
    held_ = false;
    const bool rested = gameTime().realTime - movedAt_ > 0.1;  // a finger that held still throws nothing
    if (!glides || rested) speed_ = {};
}
void uiScrollView::wheelTurned(const pointerInfo& p) {
    speed_ = {};
    if (vertical) scrollTo(scrolled() - vector2{0, p.wheel * wheelSpeed});
    else if (horizontal) scrollTo(scrolled() - vector2{p.wheel * wheelSpeed, 0});
}
