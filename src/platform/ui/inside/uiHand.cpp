/*
 * Follows one pointer over the interface and turns its moves, presses and releases into callbacks
 * on scene objects. A press, click, drag or wheel turn goes to the nearest object, from the front
 * one upwards, with a component that takes it; entering and leaving concern the whole chain. A
 * press chooses who is pressed, clicked and dragged, and later moves and the release keep to that
 * choice. A move has to come before the press, which goes by the position and chain that the move
 * left.
 */
#include "platform/ui/inside/uiHand.h"
#include "platform/graphics/screen.h"
#include "platform/input/devices.h"
#include "platform/scene/steadyList.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"

// On a screen 1080 pixels high, a mouse is way off after more than 36 pixels.
bool isWayOff(vector2 a, vector2 b) { return distance(a, b) > (isTouchPlatform() ? fingertip() * 0.3f : screenSize().y / 30); }

static bool takes(const component& c, callback which) {
    if (!c.type().overridesCallback(which) || !c.isEnabled()) return false;
    const auto* events = dynamic_cast<const uiEvents*>(&c);
    const auto* control = dynamic_cast<const uiControl*>(&c);
    return (!events || events->isBound(which)) && (!control || control->hears(which));
}
// Ends the way up at a canvas whose isElement() is false; other canvases are passed through to
// their parents.
static ref<sceneObject> above(const ref<sceneObject>& o) {
    const auto c = o->get<canvas>();
    return c && !c->isElement() ? ref<sceneObject>() : o->parent();
}

static ref<sceneObject> takerFrom(const ref<sceneObject>& front, std::initializer_list<callback> any) {
    for (auto o = front; o; o = above(o))
        for (const component* c : o->components()) for (callback which : any) if (takes(*c, which)) return o;
    return {};
}
ref<sceneObject> uiHand::taker(std::initializer_list<callback> any) const { return takerFrom(info_.over, any); }
ref<sceneObject> hearsPress(const ref<sceneObject>& front) { return takerFrom(front, {callback::pointerDown, callback::pointerClicked}); }
void tellPointer(const ref<sceneObject>& whom, callback which, const pointerInfo& info) {
    if (!whom || !whom->isActiveInScene()) return;
    const bool always = contains(std::initializer_list{callback::pointerEntered, callback::pointerLeft, callback::pointerUp, callback::dragEnded}, which);
    // Callbacks may change the component list during the loop, hence the steady list and the check
    // for removed parts.
    const steadyList<component> parts(whom->components());
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (parts[i].isRemoved() || !takes(parts[i], which)) continue;
        const auto* control = dynamic_cast<const uiControl*>(&parts[i]);
        if (always || !control || control->canBeUsed()) callBack(parts[i], which, &info);   // locked meanwhile, it is still let go
    }
}

void uiHand::enter(ref<sceneObject> front) {
    info_.over = front;
    insideBefore_.clear();
    for (auto o = front; o; o = above(o)) insideBefore_.push_back(o);
    if (insideBefore_ == inside_) return;
    std::swap(inside_, insideBefore_);
    const auto has = [](const std::vector<ref<sceneObject>>& list, const ref<sceneObject>& o) { return std::find(list.begin(), list.end(), o) != list.end(); };
    const auto left = insideBefore_, entered = inside_;  // callbacks may let it move on
    // From one button to another in the same panel, only the buttons hear of it, as the panel is
    // in both chains.
    for (const auto& o : left) if (!has(entered, o)) tell(o, callback::pointerLeft);
    for (const auto& o : entered) if (!has(left, o)) tell(o, callback::pointerEntered);
}
void uiHand::moveTo(vector2 pixels) {
    pixels += aside_;
    // Until then a move counts as none: 20 pixels with a limit of 36 give a moved of zero, so no
    // drag starts. The first move beyond the limit brings the whole way at once.
    if (clickable_ && !dragging_ && !isWayOff(pixels, info_.pressedAt)) pixels = info_.pressedAt;    // who holds still leaves no button
    info_.moved = there_ ? pixels - info_.position : vector2{};
    info_.position = pixels;
    there_ = true;
    enter(ui().frontAt(pixels));
    if (down_ && draggable_ && (info_.moved.x != 0 || info_.moved.y != 0)) drag();
}

void uiHand::press() {
    down_ = true;
    const bool isAgain = clicked_ && gameTime().realTime - clickedAt_ < 0.3 && distance(info_.position, info_.pressedAt) < fingertip();     // whoever knows the menu clicks on after 0.36
    // down_ is set but nothing is held, so the release tells nobody. A third quick press is still
    // measured against the same click.
    if (isAgain && takerFrom(ui().frontAt(info_.pressedAt), {callback::pointerClicked}) != clicked_) return;    // a double click means nothing of what has come in its place or over it
    info_.pressedAt = info_.position;
    clicked_ = {};
    ui().choice.leaveToPointer();
    // pressed_ stays empty here, so drag() waits until the hand is way off before the list moves.
    for (const auto& o : inside_) if (const auto list = o->get<uiScrollView>(); list && list->stop()) {
        clickable_ = draggable_ = o;           // it can be pulled on from there, but hears no click
        return;
    }
    pressed_ = taker({callback::pointerDown});
    clickable_ = taker({callback::pointerClicked});
    if (const auto control = clickable_ ? clickable_->get<uiControl>() : nullptr; control && !control->canBeUsed()) clickable_ = {};   // it may be free before the release
    draggable_ = taker({callback::dragBegan, callback::dragged, callback::dragEnded});
    // Without a clickable_, moveTo() does not hold the position still, and drag() begins at once
    // because the pressed object is the dragged one.
    if (pressed_ && pressed_ == draggable_ && clickable_ != pressed_) clickable_ = {};     // what only slides follows from the first pixel on
    tell(pressed_, callback::pointerDown);
}
void uiHand::drag() {
    const bool far = isWayOff(info_.position, info_.pressedAt);
    if (far) clickable_ = {};
    if (!dragging_) {
        if (!far && pressed_ != draggable_) return;
        if (pressed_ != draggable_) tell(std::exchange(pressed_, {}), callback::pointerUp);  // a list is moved by its buttons
        dragging_ = true;
        tell(draggable_, callback::dragBegan);
    }
    tell(draggable_, callback::dragged);
}
void uiHand::letGo(bool clicks) {
    if (!std::exchange(down_, false)) return;
    // All that is held leaves the members first, so a callback that comes back to this hand finds
    // it empty.
    const auto pressed = std::exchange(pressed_, {}), clickable = std::exchange(clickable_, {}), draggable = std::exchange(draggable_, {});
    const bool dragged = std::exchange(dragging_, false);
    tell(pressed, callback::pointerUp);
    // Takers are compared, not front elements: let go on a label within the pressed button, it is
    // still a click.
    if (clicks && clickable && taker({callback::pointerClicked}) == clickable) {
        clicked_ = clickable, clickedAt_ = gameTime().realTime;
        tell(clickable, callback::pointerClicked);
    }
    if (dragged) tell(draggable, callback::dragEnded);
}
void uiHand::release() { letGo(true); }
void uiHand::leave() {
    letGo(false);
    if (std::exchange(there_, false)) enter({});
}
void uiHand::turnWheel(float notches) {
    info_.wheel = notches;
    tell(taker({callback::wheelTurned}), callback::wheelTurned);
    info_.wheel = 0;
}
