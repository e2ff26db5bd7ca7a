#include "platform/graphics/screen.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiWay.h"

/// Where keys and gamepads point: one of four directions, or nowhere. Without a focused control the stick only moves the pointer.
static vector2 inputDirection(int inputDevice, const ref<uiControl>& focused) {
    const auto parentCanvas = focused ? focused->object().getAbove<canvas>() : nullptr;
    const auto keyValue = [inputDevice](keyCode k) { return inputDevice <= 0 && keyIsDown(k) ? 1.f : 0.f; };
    vector2 d{keyValue(keyCode::RightArrow) - keyValue(keyCode::LeftArrow), keyValue(keyCode::UpArrow) - keyValue(keyCode::DownArrow)};
    for (int i = 1; i <= std::ssize(gamepadNames()); ++i) {
        if (!inputDevicesMatch(inputDevice, i)) continue;
        const std::string pad = toText(i);
        d += {axisValue("DPad X" + pad), -axisValue("DPad Y" + pad)};
        if (parentCanvas && parentCanvas->stickSteers) d += {axisValue("Horizontal X" + pad), axisValue("Vertical Y" + pad)};
    }
    if (std::fabs(d.x) < 0.5f && std::fabs(d.y) < 0.5f) return {};
    return std::fabs(d.x) > std::fabs(d.y) ? vector2{signOf(d.x), 0} : vector2{0, signOf(d.y)};
}

/// The button of a gamepad that has the pointer clicks by itself.
static bool confirmKeyIs(int inputDevice, bool usesPointer, bool (*keyTest)(keyCode)) {
    bool any = inputDevice <= 0 && (keyTest(keyCode::Return) || keyTest(keyCode::KeypadEnter));
    for (int i = 1; i <= std::ssize(gamepadNames()) && !usesPointer; ++i)
        any |= inputDevicesMatch(inputDevice, i) && keyTest(gamepadButton(i, 0));
    return any;
}

bool uiFocus::playerFocus::takeDueStep(vector2 heading) {
    const bool isNew = !(heading == std::exchange(heldDirection, heading));
    if (heading == vector2{}) ignoresHeldDirection = false;
    if (heading == vector2{} || ignoresHeldDirection || (!isNew && gameTime().realTime < nextRepeat)) return false;
    nextRepeat = gameTime().realTime + (isNew ? 0.4 : 0.12);
    return true;
}

// What is laid out around a control

/// An element's display list, and its entry there; none: it can't be touched.
static std::pair<const uiDisplayList*, const uiDisplayList::element*> elementOf(const sceneObject& o) {
    const auto parentCanvas = o.get<uiRect>()->canvas();
    if (!parentCanvas) return {};
    const uiDisplayList& displayList = uiSystem::displayListOf(*parentCanvas);
    const auto entry = std::ranges::find(displayList.elements, &o, [](const uiDisplayList::element& e) { return &e.rect->object(); });
    return {&displayList, entry == displayList.elements.end() ? nullptr : &*entry};
}

/// What has opened over all of it, so that no pointer would reach it.
static ref<sceneObject> coverOf(const uiDisplayList& displayList, const uiDisplayList::element& element) {
    transform& ownTransform = element.rect->object().transform;
    const auto at = [&element](vector2 p) { return element.origin + element.xAxis * p.x + element.yAxis * p.y; };
    const vector2 center = (element.low + element.high) * 0.5f, cornerOffset = (element.high - element.low) * 0.49f;
    for (std::size_t i = &element - displayList.elements.data() + 1; i < displayList.elements.size(); ++i) {
        const uiDisplayList::element& e = displayList.elements[i];
        const auto hides = [&](vector2 p) { return e.contains(p) && (!e.clipIndex || displayList.clips[e.clipIndex].contains(p)); };
        if (e.takesPointer && hides(at(center - cornerOffset)) && hides(at(center + cornerOffset))
                && !e.rect->object().transform.isSameOrBelow(&ownTransform))
            return &e.rect->object();
    }
    return nullptr;
}

/// Keys go on in what has opened over the selected control.
static bool redirectIfCovered(const sceneObject& selected) {
    const auto [displayList, element] = elementOf(selected);
    const auto cover = element ? coverOf(*displayList, *element) : nullptr;
    for (auto o = cover; o && !selected.transform.isSameOrBelow(&o->transform); o = o->parent())
        if (selectFirstControl(*o)) return true;
    return !!cover;
}

/// Its middle, and how far it reaches to either side of a way that goes up, down, left or right.
static std::pair<vector2, float> centerAndReach(const uiDisplayList::element& e, vector2 perpendicular) {
    const vector2 center = (e.low + e.high) * 0.5f, half = (e.high - e.low) * 0.5f;
    return {e.origin + e.xAxis * center.x + e.yAxis * center.y,
            std::fabs(dot(e.xAxis, perpendicular)) * half.x + std::fabs(dot(e.yAxis, perpendicular)) * half.y};
}

/// The bar of a list, which follows whoever goes through the entries.
static bool isListScrollBar(const uiControl& bar) {
    return std::ranges::any_of(bar.object().get<uiRect>()->canvas()->object().allBelow<uiScrollView>(), [&bar](const auto& view) {
        return (view->verticalBar == &bar || view->horizontalBar == &bar)
                && std::ranges::any_of(view->object().template allBelow<uiControl>(), &uiControl::canBeUsed);
    });
}

/// Spatial navigation: the least distance that way wins, and what lies aside counts double.
static ref<uiControl> nearestInDirection(const sceneObject& object, vector2 heading) {
    const auto [displayList, element] = elementOf(object);
    if (!element) return nullptr;
    const vector2 perpendicular{heading.y, heading.x};
    const auto [from, reach] = centerAndReach(*element, perpendicular);
    uiControl* best = nullptr;
    float least = 0;
    for (const uiDisplayList::element& e : displayList->elements) {
        uiControl* c = uiParts(e.rect->object()).control;
        if (!c || &c->object() == &object || !c->canBeUsed() || coverOf(*displayList, e)) continue;
        const auto [center, otherReach] = centerAndReach(e, perpendicular);
        // only who is in a list scrolls it
        if (e.clipIndex && e.clipIndex != element->clipIndex && !displayList->clips[e.clipIndex].contains(center)) continue;
        const float ahead = dot(center - from, heading);
        float aside = std::fabs(dot(center - from, perpendicular));
        if (aside < reach + otherReach) aside = 0;  // a small one at the end of a row is not passed by
        // a wide row below a button lies neither left nor right of it
        const bool surrounds = ahead < centerAndReach(e, heading).second - centerAndReach(*element, heading).second;
        if (ahead <= 0 || surrounds || aside > ahead * 2) continue;  // nor is another column meant
        constexpr float otherRowPenalty = 10000;                     // it comes last, however near it is
        const float cost = ahead + aside * 2 + (heading.x != 0 && aside > 0 ? otherRowPenalty : 0);
        if ((!best || cost < least) && !isListScrollBar(*c)) best = c, least = cost;
    }
    return best;
}

static ref<uiControl> navigationTarget(const sceneObject& object, vector2 heading) {
    const auto navigationOverride = heading.x > 0 ? object.getAbove<uiWay>() : nullptr;
    const auto next = nearestInDirection(object, heading);
    const bool staysInList = next && navigationOverride && &navigationOverride->object() != &object
            && next->object().transform.isSameOrBelow(&navigationOverride->object().transform);
    if (!navigationOverride || staysInList) return next;
    for (const auto& target : navigationOverride->right)
        if (target)
            for (const auto& first : target->allBelow<uiControl>())
                if (first->canBeUsed()) return first;
    return next;
}

// The focused control

ref<uiControl> uiFocus::playerFocus::visibleFocus() const { return focused && focused->object().isActiveInScene() ? focused : nullptr; }

ref<uiControl> uiFocus::selected(int inputDevice) const {
    for (const auto& [playerDevice, player] : focusByDevice_)
        if (const auto focused = inputDevicesMatch(playerDevice, inputDevice) ? player.visibleFocus() : nullptr) return focused;
    return nullptr;
}

bool uiFocus::hasPressedControlThisFrame(int inputDevice) const {
    return std::ranges::any_of(focusByDevice_, [inputDevice](const auto& each) {
        return each.second.pressedInFrame == gameTime().frame && inputDevicesMatch(each.first, inputDevice);
    });
}

/// In place of what the same input device had selected. A direction still held as a menu opens selects nothing.
void uiFocus::select(const ref<uiControl>& control, int inputDevice) {
    if (control && focusByDevice_[inputDevice].focused == control) return;
    const auto redraw = [](const ref<uiControl>& changed) {
        if (changed) changed->markDirty();
    };
    for (auto& [playerDevice, player] : focusByDevice_)
        if (inputDevicesMatch(playerDevice, inputDevice)) redraw(std::exchange(player.focused, nullptr));
    redraw(focusByDevice_[inputDevice].focused = control);
    if (control && !(inputDirection(inputDevice, control) == vector2{})) focusByDevice_[inputDevice].ignoresHeldDirection = true;
}

// A gamepad's pointer shows what is selected, in place of a highlight

bool uiFocus::continuePointerSteering(int inputDevice, bool followsFocus) {
    focusByDevice_[inputDevice].ignoresHeldDirection |= !isGamepadPointing() && !(inputDirection(inputDevice, nullptr) == vector2{});
    steeringDevice_ = inputDevice;
    pointerFollowsFocus_ = followsFocus;
    pointerSteeredUntilFrame_ = gameTime().frame + 2;
    return std::exchange(hasUnreportedWarp_, false);
}

static vector2 pointerPosition() { return {cursorPositionYDown().x, screenSize().y - cursorPositionYDown().y}; }

/// Whom a click would press there, but in no other player's menu.
ref<uiControl> uiFocus::controlAt(vector2 screenPoint) const {
    const auto front = ui().hitTest(screenPoint);
    return front && inputDevicesMatch(steeringDevice_, inputDeviceOf(*front)) ? front->getAbove<uiControl>() : nullptr;
}

ref<uiControl> uiFocus::selectedOrPointed(int inputDevice) const {
    const auto focused = selected(inputDevice);
    return focused || !isGamepadPointing() || !inputDevicesMatch(steeringDevice_, inputDevice) ? focused : controlAt(pointerPosition());
}

/// Below what is written on it, if that part of it can be seen; a slider is taken by its handle.
void uiFocus::warpPointerTo(const uiControl& control) {
    ui().layOut();
    const auto slider = control.object().get<uiSlider>();
    const auto handle = slider ? slider->handle : nullptr;
    const auto area = ui().screenAreaOf(handle ? *handle : *control.object().get<uiRect>());
    if (!area || (!handle && controlAt(pointerPosition()) == &control)) return;
    const vector2 center = (area->low + area->high) * 0.5f, lowerPoint{center.x, lerp(area->low.y, area->high.y, 0.2f)};
    const vector2 position = !handle && controlAt(lowerPoint) == &control ? lowerPoint : center;
    setCursorPositionYDown({std::floor(position.x), std::floor(screenSize().y - position.y)});
    hasUnreportedWarp_ = true;
}

/// What lies that way comes first. A menu covers others, and some stand in the world.
ref<uiControl> uiFocus::nearestToPointer(vector2 heading) const {
    ref<uiControl> nearest;
    std::pair least{false, 0.f};
    for (const auto& control : world().all<uiControl>()) {
        const auto area = control->canBeUsed() ? ui().screenAreaOf(*control->object().get<uiRect>()) : std::nullopt;
        if (!area) continue;
        const vector2 center = (area->low + area->high) * 0.5f, toCenter = center - pointerPosition();
        const std::pair rank{dot(toCenter, heading) < length(toCenter) * 0.7f, length(toCenter)};
        if ((!nearest || rank < least) && controlAt(center) == control) nearest = control, least = rank;
    }
    return nearest;
}

// Each frame

void uiFocus::update() {
    for (auto& [playerDevice, player] : focusByDevice_)  // a menu may pass to another input device
        if (const auto control = player.focused; control && inputDeviceOf(control->object()) != playerDevice)
            player.focused = nullptr, select(control, inputDeviceOf(control->object()));
    if (const auto focused = isGamepadPointing() ? selected(steeringDevice_) : nullptr) {
        if (pointerFollowsFocus_) warpPointerTo(*focused);
        select(nullptr, steeringDevice_);
    }
    // what a press selects isn't pressed by it
    for (auto& [playerDevice, player] : focusByDevice_)
        if (!hasPressedControlThisFrame(playerDevice)) handleInput(player, playerDevice);
}

void uiFocus::handleInput(playerFocus& player, int inputDevice) {
    const bool usesPointer = isGamepadPointing() && inputDevice == steeringDevice_;
    const auto control = usesPointer ? controlAt(pointerPosition()) : player.visibleFocus();
    const auto events = control ? control->object().get<uiEvents>() : nullptr;
    if (player.pressedControlEvents && (player.pressedControlEvents != events || !confirmKeyIs(inputDevice, usesPointer, keyIsDown)))
        if (const auto released = std::exchange(player.pressedControlEvents, nullptr)) released->onUp(&released->object());
    if (!usesPointer && (!control || redirectIfCovered(control->object()))) return;
    if (const vector2 heading = inputDirection(inputDevice, usesPointer ? nullptr : control);
            player.takeDueStep(heading) && (!usesPointer || pointerFollowsFocus_)) {
        const auto next = !control                                    ? nearestToPointer(heading)
                : control->canBeUsed() && control->tryAdjust(heading) ? control
                                                                      : navigationTarget(control->object(), heading);
        if (const auto list = next ? next->object().getAbove<uiScrollView>() : nullptr) list->reveal(next->object().get<uiRect>());
        if (next && usesPointer) warpPointerTo(*next);
        else if (next) {
            select(next, inputDevice), player.ignoresHeldDirection = false;  // held on, it goes on
            if (next != control && inputDevice <= 0) ui().ignoreMouseUntilMoved();
        } else if (control && !control->canBeUsed()) player.ignoresHeldDirection = true;  // the whole menu is still disabled
    }
    if (!control || !control->canBeUsed() || !confirmKeyIs(inputDevice, usesPointer, keyWentDown)) return;
    player.pressedInFrame = gameTime().frame;
    if ((player.pressedControlEvents = events)) events->onDown(&events->object());  // what is done while it is held
    if (control) sendPointerEvent(&control->object(), callbackKind::pointerClicked);
}
