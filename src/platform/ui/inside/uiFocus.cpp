#include "platform/graphics/screen.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiWay.h"

/// Where keys and gamepads point: one of four directions, or nowhere. The stick steers nothing but a light.
static vector2 direction(int steeredBy, const ref<uiControl>& focused) {
    const auto on = focused ? focused->object().getAbove<canvas>() : nullptr;
    const auto held = [steeredBy](keyCode k) { return steeredBy <= 0 && keyIsDown(k) ? 1.f : 0.f; };
    vector2 d{held(keyCode::RightArrow) - held(keyCode::LeftArrow), held(keyCode::UpArrow) - held(keyCode::DownArrow)};
    for (int i = 1; i <= std::ssize(gamepadNames()); ++i) {
        if (!isSameInputDevice(steeredBy, i)) continue;
        const std::string pad = toText(i);
        d += {axisValue("DPad X" + pad), -axisValue("DPad Y" + pad)};
        if (on && on->stickSteers) d += {axisValue("Horizontal X" + pad), axisValue("Vertical Y" + pad)};
    }
    if (std::fabs(d.x) < 0.5f && std::fabs(d.y) < 0.5f) return {};
    return std::fabs(d.x) > std::fabs(d.y) ? vector2{signOf(d.x), 0} : vector2{0, signOf(d.y)};
}
/// The button of a gamepad that has the pointer clicks by itself.
static bool confirmKeyIs(int steeredBy, bool byPointer, bool (*state)(keyCode)) {
    bool any = steeredBy <= 0 && (state(keyCode::Return) || state(keyCode::KeypadEnter));
    for (int i = 1; i <= std::ssize(gamepadNames()) && !byPointer; ++i) any |= isSameInputDevice(steeredBy, i) && state(gamepadButton(i, 0));
    return any;
}
bool uiFocus::playerFocus::updateRepeat(vector2 heading) {
    const bool isNew = !(heading == std::exchange(heldDirection, heading));
    if (heading == vector2{}) ignoresHeld = false;
    if (heading == vector2{} || ignoresHeld || (!isNew && gameTime().realTime < nextRepeat)) return false;
    nextRepeat = gameTime().realTime + (isNew ? 0.4 : 0.12);
    return true;
}

// What is laid out around a control

/// An element's display list, and its entry there; none: it can't be touched.
static std::pair<const uiDisplayList*, const uiDisplayList::element*> elementOf(const sceneObject& o) {
    const auto on = o.get<uiRect>()->canvas();
    if (!on) return {};
    const uiDisplayList& sheet = uiSystem::displayListOf(*on);
    const auto own = std::ranges::find(sheet.elements, &o, [](const uiDisplayList::element& e) { return &e.rect->object(); });
    return {&sheet, own == sheet.elements.end() ? nullptr : &*own};
}
/// What has opened over all of it, so that no pointer would reach it.
static ref<sceneObject> coverOf(const uiDisplayList& sheet, const uiDisplayList::element& of) {
    transform& own = of.rect->object().transform;
    const auto at = [&of](vector2 p) { return of.origin + of.x * p.x + of.y * p.y; };
    const vector2 middle = (of.low + of.high) * 0.5f, corner = (of.high - of.low) * 0.49f;
    for (std::size_t i = &of - sheet.elements.data() + 1; i < sheet.elements.size(); ++i) {
        const uiDisplayList::element& e = sheet.elements[i];
        const auto hides = [&](vector2 p) { return e.contains(p) && (!e.clip || sheet.clips[e.clip].contains(p)); };
        if (e.takesPointer && hides(at(middle - corner)) && hides(at(middle + corner)) && !e.rect->object().transform.isSameOrBelow(&own)) return &e.rect->object();
    }
    return nullptr;
}
/// Keys go on in what has opened over the selected control.
static bool selectInCover(const sceneObject& selected) {
    const auto [sheet, own] = elementOf(selected);
    const auto cover = own ? coverOf(*sheet, *own) : nullptr;
    for (auto o = cover; o && !selected.transform.isSameOrBelow(&o->transform); o = o->parent()) if (selectFirst(*o)) return true;
    return !!cover;
}
/// Its middle, and how far it reaches to either side of a way that goes up, down, left or right.
static std::pair<vector2, float> extent(const uiDisplayList::element& e, vector2 perpendicular) {
    const vector2 middle = (e.low + e.high) * 0.5f, half = (e.high - e.low) * 0.5f;
    return {e.origin + e.x * middle.x + e.y * middle.y, std::fabs(dot(e.x, perpendicular)) * half.x + std::fabs(dot(e.y, perpendicular)) * half.y};
}
/// The bar of a list, which follows whoever goes through the entries.
static bool isListScrollBar(const uiControl& bar) {
    return std::ranges::any_of(bar.object().get<uiRect>()->canvas()->object().allBelow<uiScrollView>(), [&bar](const auto& view) {
        return (view->verticalBar == &bar || view->horizontalBar == &bar) && std::ranges::any_of(view->object().template allBelow<uiControl>(), &uiControl::canBeUsed);
    });
}
/// Spatial navigation: the least distance that way wins, and what lies aside counts double.
static ref<uiControl> nearest(const sceneObject& of, vector2 d) {
    const auto [sheet, own] = elementOf(of);
    if (!own) return nullptr;
    const vector2 perpendicular{d.y, d.x};
    const auto [from, reach] = extent(*own, perpendicular);
    uiControl* best = nullptr;
    float least = 0;
    for (const uiDisplayList::element& e : sheet->elements) {
        uiControl* c = uiParts(e.rect->object()).control;
        if (!c || &c->object() == &of || !c->canBeUsed() || coverOf(*sheet, e)) continue;
        const auto [there, otherReach] = extent(e, perpendicular);
        if (e.clip && e.clip != own->clip && !sheet->clips[e.clip].contains(there)) continue;      // only who is in a list scrolls it
        const float ahead = dot(there - from, d);
        float aside = std::fabs(dot(there - from, perpendicular));
        if (aside < reach + otherReach) aside = 0;  // a small one at the end of a row is not passed by
        const bool surrounds = ahead < extent(e, d).second - extent(*own, d).second;       // a wide row below a button lies neither left nor right of it
        if (ahead <= 0 || surrounds || aside > ahead * 2) continue;        // nor is another column meant
        constexpr float otherRow = 10000;     // it comes last, however near it is
        const float cost = ahead + aside * 2 + (d.x != 0 && aside > 0 ? otherRow : 0);
        if ((!best || cost < least) && !isListScrollBar(*c)) best = c, least = cost;
    }
    return best;
}
static ref<uiControl> neighbour(const sceneObject& of, vector2 d) {
    const auto group = d.x > 0 ? of.getAbove<uiWay>() : nullptr;
    const auto next = nearest(of, d);
    const bool staysInList = next && group && &group->object() != &of && next->object().transform.isSameOrBelow(&group->object().transform);
    if (!group || staysInList) return next;
    for (const auto& there : group->right) if (there)
        for (const auto& first : there->allBelow<uiControl>()) if (first->canBeUsed()) return first;
    return next;
}

// What is lit

ref<uiControl> uiFocus::playerFocus::visibleFocus() const { return focused && focused->object().isActiveInScene() ? focused : nullptr; }
ref<uiControl> uiFocus::selected(int steeredBy) const {
    for (const auto& [by, player] : players_) if (const auto focused = isSameInputDevice(by, steeredBy) ? player.visibleFocus() : nullptr) return focused;
    return nullptr;
}
bool uiFocus::hasPressed(int steeredBy) const {
    return std::ranges::any_of(players_, [steeredBy](const auto& each) { return each.second.pressedInFrame == gameTime().frame && isSameInputDevice(each.first, steeredBy); });
}
/// In place of whatever the same hands had selected. Whoever still walks as a menu opens chooses nothing by it.
void uiFocus::select(const ref<uiControl>& control, int steeredBy) {
    if (control && players_[steeredBy].focused == control) return;
    const auto show = [](const ref<uiControl>& its) { if (its) its->markDirty(); };
    for (auto& [by, player] : players_) if (isSameInputDevice(by, steeredBy)) show(std::exchange(player.focused, nullptr));
    show(players_[steeredBy].focused = control);
    if (control && !(direction(steeredBy, control) == vector2{})) players_[steeredBy].ignoresHeld = true;
}

// A gamepad's pointer shows what is chosen, in place of a light

bool uiFocus::reportPointerSteering(int steeredBy, bool walks) {
    players_[steeredBy].ignoresHeld |= !isPointerSteered() && !(direction(steeredBy, nullptr) == vector2{});
    pointerDevice_ = steeredBy;
    pointerFollowsFocus_ = walks;
    pointerSteeredUntil_ = gameTime().frame + 2;
    return std::exchange(pointerWarped_, false);
}
static vector2 pointerPosition() { return {cursorPosition().x, screenSize().y - cursorPosition().y}; }
/// Whom a click would press there, but in no other player's menu.
ref<uiControl> uiFocus::controlAt(vector2 pixels) const {
    const auto front = ui().hitTest(pixels);
    return front && isSameInputDevice(pointerDevice_, inputDeviceOf(*front)) ? front->getAbove<uiControl>() : nullptr;
}
ref<uiControl> uiFocus::selectedOrPointed(int steeredBy) const {
    const auto focused = selected(steeredBy);
    return focused || !isPointerSteered() || !isSameInputDevice(pointerDevice_, steeredBy) ? focused : controlAt(pointerPosition());
}
/// Below what is written on it, if that part of it can be seen; a slider is taken by its handle.
void uiFocus::warpPointerTo(const uiControl& control) {
    ui().layOut();
    const auto slider = control.object().get<uiSlider>();
    const auto handle = slider ? slider->handle : nullptr;
    const auto area = ui().screenAreaOf(handle ? *handle : *control.object().get<uiRect>());
    if (!area || (!handle && controlAt(pointerPosition()) == &control)) return;
    const vector2 middle = (area->low + area->high) * 0.5f, foot{middle.x, lerp(area->low.y, area->high.y, 0.2f)};
    const vector2 place = !handle && controlAt(foot) == &control ? foot : middle;
    setCursorPosition({std::floor(place.x), std::floor(screenSize().y - place.y)});
    pointerWarped_ = true;
}
/// What lies that way comes first. A menu covers others, and some stand in the world.
ref<uiControl> uiFocus::nearestToPointer(vector2 heading) const {
    ref<uiControl> nearest;
    std::pair least{false, 0.f};
    for (const auto& control : world().all<uiControl>()) {
        const auto area = control->canBeUsed() ? ui().screenAreaOf(*control->object().get<uiRect>()) : std::nullopt;
        if (!area) continue;
        const vector2 middle = (area->low + area->high) * 0.5f, there = middle - pointerPosition();
        const std::pair rank{dot(there, heading) < length(there) * 0.7f, length(there)};
        if ((!nearest || rank < least) && controlAt(middle) == control) nearest = control, least = rank;
    }
    return nearest;
}

// Each frame

void uiFocus::update() {
    for (auto& [by, player] : players_)           // their menu may go over to other hands
        if (const auto control = player.focused; control && inputDeviceOf(control->object()) != by) player.focused = nullptr, select(control, inputDeviceOf(control->object()));
    if (const auto focused = isPointerSteered() ? selected(pointerDevice_) : nullptr) {
        if (pointerFollowsFocus_) warpPointerTo(*focused);
        select(nullptr, pointerDevice_);
    }
    for (auto& [by, player] : players_) if (!hasPressed(by)) steer(player, by);  // what a press selects isn't pressed by it
}
void uiFocus::steer(playerFocus& player, int by) {
    const bool points = isPointerSteered() && by == pointerDevice_;
    const auto at = points ? controlAt(pointerPosition()) : player.visibleFocus();
    const auto events = at ? at->object().get<uiEvents>() : nullptr;
    if (player.pressedEvents && (player.pressedEvents != events || !confirmKeyIs(by, points, keyIsDown)))
        if (const auto released = std::exchange(player.pressedEvents, nullptr)) released->onUp(&released->object());
    if (!points && (!at || selectInCover(at->object()))) return;
    if (const vector2 heading = direction(by, points ? nullptr : at); player.updateRepeat(heading) && (!points || pointerFollowsFocus_)) {
        const auto next = !at ? nearestToPointer(heading) : at->canBeUsed() && at->handleDirection(heading) ? at : neighbour(at->object(), heading);
        if (const auto list = next ? next->object().getAbove<uiScrollView>() : nullptr) list->reveal(next->object().get<uiRect>());
        if (next && points) warpPointerTo(*next);
        else if (next) {
            select(next, by), player.ignoresHeld = false;                           // held on, it goes on
            if (next != at && by <= 0) ui().ignoreMouseUntilMoved();
        } else if (at && !at->canBeUsed()) player.ignoresHeld = true;               // the whole menu rests yet
    }
    if (!at || !at->canBeUsed() || !confirmKeyIs(by, points, keyWentDown)) return;
    player.pressedInFrame = gameTime().frame;
    if ((player.pressedEvents = events)) events->onDown(&events->object());            // what is done while it is held
    if (at) sendPointerEvent(&at->object(), callback::pointerClicked);
}
