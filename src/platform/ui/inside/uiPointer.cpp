#include "platform/ui/inside/uiPointer.h"
#include "platform/graphics/screen.h"
#include "platform/input/devices.h"
#include "platform/scene/listSnapshot.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"

bool isBeyondDragThreshold(vector2 from, vector2 to) {
    return distance(from, to) > (isTouchPlatform() ? minTouchSize() * 0.3f : screenSize().y / 30);
}

static bool canHandle(const component& c, callbackKind which) {
    if (!c.type().overridesCallback(which) || !c.isEnabled()) return false;
    const auto* events = dynamic_cast<const uiEvents*>(&c);
    const auto* control = dynamic_cast<const uiControl*>(&c);
    return (!events || events->isBound(which)) && (!control || control->canHandle(which));
}

static ref<sceneObject> parentElement(const ref<sceneObject>& o) {
    const auto c = o->get<canvas>();
    return c && !c->isNested() ? ref<sceneObject>() : o->parent();
}

static ref<sceneObject> handlerAtOrAbove(const ref<sceneObject>& frontElement, std::initializer_list<callbackKind> kinds) {
    for (auto o = frontElement; o; o = parentElement(o))
        for (const component* c : o->components())
            for (callbackKind which : kinds)
                if (canHandle(*c, which)) return o;
    return {};
}

ref<sceneObject> uiPointer::hoveredHandler(std::initializer_list<callbackKind> kinds) const {
    return handlerAtOrAbove(info_.hoveredObject, kinds);
}

ref<sceneObject> findPressHandler(const ref<sceneObject>& frontElement) {
    return handlerAtOrAbove(frontElement, {callbackKind::pointerDown, callbackKind::pointerClicked});
}

void sendPointerEvent(const ref<sceneObject>& receiver, callbackKind which, const pointerInfo& info) {
    if (!receiver || !receiver->isActiveInScene()) return;
    const bool isHeardWhenLocked =
            contains(std::array{callbackKind::pointerEntered, callbackKind::pointerLeft, callbackKind::pointerUp, callbackKind::dragEnded},
                    which);
    const listSnapshot<component> parts(receiver->components());
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (parts[i].isRemoved() || !canHandle(parts[i], which)) continue;
        const auto* control = dynamic_cast<const uiControl*>(&parts[i]);
        // locked meanwhile, it is still let go
        if (isHeardWhenLocked || !control || control->canBeUsed()) callBack(parts[i], which, &info);
    }
}

void uiPointer::setHovered(ref<sceneObject> frontElement) {
    info_.hoveredObject = frontElement;
    hoverBuffer_.clear();
    for (auto o = frontElement; o; o = parentElement(o)) hoverBuffer_.push_back(o);
    if (hoverBuffer_ == hovered_) return;
    std::swap(hovered_, hoverBuffer_);
    const auto has = [](const std::vector<ref<sceneObject>>& list, const ref<sceneObject>& o) {
        return std::find(list.begin(), list.end(), o) != list.end();
    };
    const auto previous = hoverBuffer_, current = hovered_;  // callbacks may let it move on
    for (const auto& o : previous)
        if (!has(current, o)) sendEvent(o, callbackKind::pointerLeft);
    for (const auto& o : current)
        if (!has(previous, o)) sendEvent(o, callbackKind::pointerEntered);
}

void uiPointer::moveTo(vector2 pixels) {
    pixels += snapOffset_;
    // a hand that holds still doesn't leave the button
    if (clickHandler_ && !dragging_ && !isBeyondDragThreshold(pixels, info_.pressPosition)) pixels = info_.pressPosition;
    info_.delta = isOnScreen_ ? pixels - info_.position : vector2{};
    info_.position = pixels;
    isOnScreen_ = true;
    setHovered(ui().hitTest(pixels));
    if (isDown_ && dragHandler_ && (info_.delta.x != 0 || info_.delta.y != 0)) drag();
}

void uiPointer::press() {
    isDown_ = true;
    const bool isDoubleClick = lastClicked_ && gameTime().realTime - lastClickTime_ < 0.3
            && distance(info_.position, info_.pressPosition) < minTouchSize();  // practised players click the next button after 0.36 s
    // a double click means nothing of what has come in its place or over it
    if (isDoubleClick && handlerAtOrAbove(ui().hitTest(info_.pressPosition), {callbackKind::pointerClicked}) != lastClicked_) return;
    info_.pressPosition = info_.position;
    lastClicked_ = {};
    ui().focus.clearForPointer();
    for (const auto& o : hovered_)
        if (const auto scrollView = o->get<uiScrollView>(); scrollView && scrollView->stop()) {
            clickHandler_ = dragHandler_ = o;  // it can be pulled on from there, but hears no click
            return;
        }
    pressed_ = hoveredHandler({callbackKind::pointerDown});
    clickHandler_ = hoveredHandler({callbackKind::pointerClicked});
    // it may be free before the release
    if (const auto control = clickHandler_ ? clickHandler_->get<uiControl>() : nullptr; control && !control->canBeUsed())
        clickHandler_ = {};
    dragHandler_ = hoveredHandler({callbackKind::dragBegan, callbackKind::dragged, callbackKind::dragEnded});
    if (pressed_ && pressed_ == dragHandler_ && clickHandler_ != pressed_)
        clickHandler_ = {};  // what only slides follows from the first pixel on
    sendEvent(pressed_, callbackKind::pointerDown);
}

void uiPointer::drag() {
    const bool isDrag = isBeyondDragThreshold(info_.position, info_.pressPosition);
    if (isDrag) clickHandler_ = {};
    if (!dragging_) {
        if (!isDrag && pressed_ != dragHandler_) return;
        if (pressed_ != dragHandler_) sendEvent(std::exchange(pressed_, {}), callbackKind::pointerUp);  // a list is moved by its buttons
        dragging_ = true;
        sendEvent(dragHandler_, callbackKind::dragBegan);
    }
    sendEvent(dragHandler_, callbackKind::dragged);
}

void uiPointer::endPress(bool canClick) {
    if (!std::exchange(isDown_, false)) return;
    const auto pressed = std::exchange(pressed_, {}), clickHandler = std::exchange(clickHandler_, {}),
               dragHandler = std::exchange(dragHandler_, {});
    const bool dragged = std::exchange(dragging_, false);
    sendEvent(pressed, callbackKind::pointerUp);
    if (canClick && clickHandler && hoveredHandler({callbackKind::pointerClicked}) == clickHandler) {
        lastClicked_ = clickHandler, lastClickTime_ = gameTime().realTime;
        sendEvent(clickHandler, callbackKind::pointerClicked);
    }
    if (dragged) sendEvent(dragHandler, callbackKind::dragEnded);
}

void uiPointer::release() { endPress(true); }

void uiPointer::leaveScreen() {
    endPress(false);
    if (std::exchange(isOnScreen_, false)) setHovered({});
}

void uiPointer::turnWheel(float notches) {
    info_.wheel = notches;
    sendEvent(hoveredHandler({callbackKind::wheelTurned}), callbackKind::wheelTurned);
    info_.wheel = 0;
}
