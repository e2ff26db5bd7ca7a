#include "platform/graphics/screen.h"
#include "platform/input/devices.h"
#include "platform/physics/queries.h"
#include "platform/scene/scene.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiWay.h"

void uiSystem::readInput() {
    layOut();
    movePointers();
    steer();
}

void uiSystem::movePointers() {
    const bool isUsed = keyWentDown(pointerButton()) || axisValue("Mouse ScrollWheel") != 0;
    if (isUsed || (mouseRests_ && !(*mouseRests_ == mousePosition()))) mouseRests_.reset();
    const bool sameHand = std::exchange(pressedBy_, pointerButton()) == pointerButton();
    const bool isAway = isTouchPlatform() || currentCursorMode() == cursorMode::locked || mouseRests_;
    if (!sameHand || !gameHasFocus() || isAway) mouse_.leave();
    else {
        mouse_.moveTo(mousePosition());
        if (keyWentDown(pointerButton())) mouse_.press();
        if (keyWentUp(pointerButton())) mouse_.release();
        if (const float notches = isPointerApart() ? 0 : axisValue("Mouse ScrollWheel")) mouse_.turnWheel(notches);
    }
    const auto& now = touches();
    for (int i = 0; i < static_cast<int>(fingers_.size()); ++i)
        if (std::none_of(now.begin(), now.end(), [i](const touchRecord& t) { return t.fingerId == i; })) fingers_[i].leave();
    for (std::size_t i = 0; i < touches().size(); ++i) {
        const touchRecord t = touches()[i];
        if (t.fingerId < 0 || t.fingerId >= static_cast<int>(fingers_.size())) continue;
        uiHand& f = fingers_[t.fingerId];
        if (t.phase == touchPhase::Canceled) { f.leave(); continue; }
        if (t.phase == touchPhase::Began) f.aimAt(meantByFinger(t.position), t.position);
        f.moveTo(t.position);
        if (t.phase == touchPhase::Began) f.press();
        if (t.phase == touchPhase::Ended) f.release(), f.leave();
    }
}

ref<sceneObject> uiSystem::frontAt(vector2 pixels) {
    ref<sceneObject> front;
    const auto first = [&front](sceneObject& o) { return front = &o, false; };
    if (visitAt(pixels, first)) visitSceneAt(pixels, first);
    return front;
}

/// The edges of an element on the screen.
std::optional<uiSheet::area> uiSystem::areaOf(const uiRect& r) {
    const auto on = r.canvas();
    if (!on) return std::nullopt;
    const auto seenBy = on->kind == canvas::kinds::world ? cameraOf(*on) : nullptr;
    if (on->kind == canvas::kinds::world && !isSeenThrough(seenBy)) return std::nullopt;
    const transform& t = r.object().transform;
    vector3 a = t.pointToWorld({r.low().x, r.low().y, 0}), b = t.pointToWorld({r.high().x, r.high().y, 0});
    if (seenBy) a = seenBy->worldToScreen(a), b = seenBy->worldToScreen(b);
    if (seenBy && (a.z <= 0 || b.z <= 0)) return std::nullopt;
    return uiSheet::area{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
}
/// Controls, and what is nothing but a picture to click on.
static bool isMeantFor(const uiSheet::element& e, const ref<sceneObject>& exact) {
    if (!e.takesPointer) return false;
    const sceneObject& o = e.rect->object();
    if (const auto control = uiParts(o).control) return control->canBeUsed() && (!exact || o.transform.isSameOrBelow(&exact->transform));
    const auto clicked = exact ? nullptr : o.get<uiEvents>();
    return clicked && clicked->isBound(callback::pointerClicked);
}
/// A control that lies exactly there comes first, then the one whose edge is nearest. Whatever else hears presses there gives way
/// only to controls on it.
vector2 uiSystem::meantByFinger(vector2 pixels) {
    const auto pressedAt = [this](vector2 at) { return hearsPress(frontAt(at)); };
    const auto exact = pressedAt(pixels);
    if (exact && exact->get<uiControl>()) return pixels;
    vector2 meant = pixels;
    float least = endless;
    for (canvas* on : std::vector(fromFront()))
        for (const uiSheet::element& e : sheetOf(*on).elements) {
            if (!isMeantFor(e, exact)) continue;
            const auto area = areaOf(*e.rect);
            if (!area) continue;
            const vector2 middle = (area->low + area->high) * 0.5f, half = (area->high - area->low) * 0.5f, away = pixels - middle;
            if (std::fabs(away.x) > std::max(half.x, fingertip() / 2) || std::fabs(away.y) > std::max(half.y, fingertip() / 2)) continue;
            const vector2 inside = half * 0.98f, nearest = middle + vector2{std::clamp(away.x, -inside.x, inside.x), std::clamp(away.y, -inside.y, inside.y)};
            if (const float aside = distance(nearest, pixels); aside < least && pressedAt(nearest) == &e.rect->object()) least = aside, meant = nearest;
        }
    return meant;
}

/// The numbers of the gamepads that steer a canvas.
static std::vector<int> gamepads(int steeredBy) {
    std::vector<int> numbers;
    for (int i = 1; i <= static_cast<int>(gamepadNames().size()); ++i)
        if (!gamepadNames()[i - 1].empty() && (steeredBy < 0 || steeredBy == i)) numbers.push_back(i);
    return numbers;
}
/// Where keys and gamepads point: one of four directions, or nowhere.
static vector2 direction(int steeredBy, bool stickSteers) {
    const auto held = [steeredBy](keyCode k) { return steeredBy <= 0 && keyIsDown(k) ? 1.f : 0.f; };
    vector2 d{held(keyCode::RightArrow) - held(keyCode::LeftArrow), held(keyCode::UpArrow) - held(keyCode::DownArrow)};
    for (const int number : gamepads(steeredBy)) {
        const std::string pad = toText(number);
        d += {axisValue("DPad X" + pad), -axisValue("DPad Y" + pad)};
        if (stickSteers) d += {axisValue("Horizontal X" + pad), axisValue("Vertical Y" + pad)};
    }
    if (std::fabs(d.x) < 0.5f && std::fabs(d.y) < 0.5f) return {};
    return std::fabs(d.x) > std::fabs(d.y) ? vector2{signOf(d.x), 0} : vector2{0, signOf(d.y)};
}
/// The button of a gamepad that has the pointer clicks by itself.
static bool confirmed(int steeredBy, bool byPointer, bool (*is)(keyCode)) {
    if (steeredBy <= 0 && (is(keyCode::Return) || is(keyCode::KeypadEnter))) return true;
    return !byPointer && std::ranges::any_of(gamepads(steeredBy), [is](int number) { return is(gamepadButton(number, 0)); });
}
/// What has opened over all of it, so that no pointer would reach it.
static ref<sceneObject> coverOf(const uiSheet& sheet, const uiSheet::element& of) {
    transform& own = of.rect->object().transform;
    const auto at = [&of](vector2 p) { return of.zero + of.x * p.x + of.y * p.y; };
    const vector2 middle = (of.low + of.high) * 0.5f, corner = (of.high - of.low) * 0.49f;
    for (std::size_t i = &of - sheet.elements.data() + 1; i < sheet.elements.size(); ++i) {
        const uiSheet::element& e = sheet.elements[i];
        const auto hides = [&](vector2 p) { return e.contains(p) && (!e.clip || sheet.clips[e.clip].contains(p)); };
        if (e.takesPointer && hides(at(middle - corner)) && hides(at(middle + corner)) && !e.rect->object().transform.isSameOrBelow(&own)) return &e.rect->object();
    }
    return nullptr;
}
/// Keys go on in what has opened over the selected control.
bool uiSystem::selectInFrontOf(const uiControl& selected) {
    const auto on = selected.object().getAbove<canvas>();
    if (!on || !on->sheet_) return false;
    const auto& elements = on->sheet_->elements;
    const auto own = std::ranges::find(elements, &selected.object(), [](const uiSheet::element& e) { return &e.rect->object(); });
    const ref<sceneObject> cover = own == elements.end() ? nullptr : coverOf(*on->sheet_, *own);
    for (ref<transform> t = cover ? &cover->transform : nullptr; t && !selected.object().transform.isSameOrBelow(t); t = t->parent())
        if (selectFirst(t->object())) return true;
    return !!cover;
}
bool uiSystem::steering::counts(vector2 way) {
    const bool isNew = !(way == std::exchange(held, way));
    if (way == vector2{}) waits = false;
    if (way == vector2{} || waits || (!isNew && gameTime().realTime < again)) return false;
    again = gameTime().realTime + (isNew ? 0.4 : 0.12);
    return true;
}

bool areSameHands(int steeredBy, int other) { return steeredBy < 0 || other < 0 || steeredBy == other; }
int handsOn(const sceneObject& o) {
    const auto on = o.getAbove<canvas>();
    return on ? on->steeredBy : -1;
}
ref<sceneObject> selectedElement(int steeredBy) {
    for (const auto& [by, hand] : ui().lit) if (const auto at = areSameHands(by, steeredBy) ? hand.at() : nullptr) return at;
    return nullptr;
}
bool isSelected(const sceneObject& o) { return std::ranges::any_of(ui().lit, [&o](const auto& its) { return its.second.selected == &o; }); }
/// Whoever still walks as a menu opens chooses nothing by it.
void selectElement(ref<sceneObject> o, int steeredBy) {
    if (o && isSelected(*o)) return;
    const auto on = o ? o->getAbove<canvas>() : nullptr;
    if (o) steeredBy = on ? on->steeredBy : -1;
    ui().choose(o, steeredBy);
    if (o && !(direction(steeredBy, !on || on->stickSteers) == vector2{})) ui().lit[steeredBy].waits = true;
}
/// In place of whatever the same hands had selected.
void uiSystem::choose(ref<sceneObject> o, int steeredBy) {
    const auto show = [](const ref<sceneObject>& its) { if (const auto control = its ? its->get<uiControl>() : nullptr) control->changed(); };
    for (auto& [by, hand] : lit) if (areSameHands(by, steeredBy)) show(std::exchange(hand.selected, nullptr));
    show(lit[steeredBy].selected = o);
}
bool selectFirst(const sceneObject& page) {
    for (const auto& control : page.allBelow<uiControl>()) if (control->canBeUsed()) return control->select(), true;
    return false;
}
void selectByKeys(const sceneObject& page) {
    constexpr keyCode keys[] = {keyCode::UpArrow, keyCode::DownArrow, keyCode::LeftArrow, keyCode::RightArrow, keyCode::Return};
    const int by = handsOn(page);
    if (by <= 0 && !chosenElement(by) && std::ranges::any_of(keys, [](keyCode key) { return keyWentDown(key); })) selectFirst(page);
}

// A gamepad's pointer shows what is chosen, in place of a light

bool isPointerSteered() { return ui().pointerSteeredIn && gameTime().frame <= ui().pointerSteeredIn + 1; }
bool steerPointer(int steeredBy, bool walks) {
    if (!isPointerSteered()) ui().pointer.waits = !(direction(steeredBy, false) == vector2{});
    ui().pointerOf = steeredBy;
    ui().pointerWalks = walks;
    ui().pointerSteeredIn = gameTime().frame;
    return std::exchange(ui().pointerWent, false);
}
static vector2 pointerPlace() { return {cursorPosition().x, screenSize().y - cursorPosition().y}; }
/// Whom a click would press there, but in no other player's menu.
static ref<uiControl> controlAt(vector2 pixels) {
    const auto front = ui().frontAt(pixels);
    return front && areSameHands(ui().pointerOf, handsOn(*front)) ? front->getAbove<uiControl>() : ref<uiControl>();
}
ref<sceneObject> chosenElement(int steeredBy) {
    const auto selected = selectedElement(steeredBy);
    const auto control = !selected && isPointerSteered() && areSameHands(ui().pointerOf, steeredBy) ? controlAt(pointerPlace()) : nullptr;
    return control ? &control->object() : selected;
}
/// Below what is written on it, if that part of it can be seen; a slider is taken by its handle.
void uiSystem::pointAt(const uiControl& control) {
    layOut();
    const auto slider = control.object().get<uiSlider>();
    const auto handle = slider ? slider->handle : nullptr;
    const auto area = areaOf(handle ? *handle : *control.object().get<uiRect>());
    if (!area || (!handle && controlAt(pointerPlace()) == &control)) return;
    const vector2 middle = (area->low + area->high) * 0.5f, foot{middle.x, lerp(area->low.y, area->high.y, 0.2f)};
    const vector2 place = !handle && controlAt(foot) == &control ? foot : middle;
    setCursorPosition({std::floor(place.x), std::floor(screenSize().y - place.y)});
    pointerWent = true;
}
/// What lies that way comes first. A menu covers others, and some stand in the world.
ref<uiControl> uiSystem::nearestToPointer(vector2 way) {
    ref<uiControl> nearest;
    std::pair least{false, 0.f};
    for (const auto& control : world().all<uiControl>()) {
        const auto area = control->canBeUsed() ? areaOf(*control->object().get<uiRect>()) : std::nullopt;
        if (!area) continue;
        const vector2 middle = (area->low + area->high) * 0.5f, there = middle - pointerPlace();
        const std::pair rank{dot(there, way) < length(there) * 0.7f, length(there)};
        if ((!nearest || rank < least) && controlAt(middle) == control) nearest = control, least = rank;
    }
    return nearest;
}

void uiSystem::steer() {
    if (const auto at = isPointerSteered() ? selectedElement(pointerOf) : nullptr) {
        if (const auto control = at->get<uiControl>(); control && pointerWalks) pointAt(*control);
        choose(nullptr, pointerOf);
    }
    for (auto& [by, hand] : lit) hand.wasAt = hand.at();   // what a press selects isn't pressed by it
    if (isPointerSteered()) {
        const auto control = controlAt(pointerPlace());
        steer(pointer, control ? &control->object() : nullptr, true);
    }
    for (auto& [by, hand] : lit) steer(hand, hand.wasAt, false);
}
void uiSystem::steer(steering& hand, ref<sceneObject> at, bool byPointer) {
    const auto on = at ? at->getAbove<canvas>() : ref<canvas>();
    const int by = byPointer ? pointerOf : on ? on->steeredBy : -1;
    if (hand.presses && (!confirmed(by, byPointer, keyIsDown) || hand.presses != at))
        if (const auto let = std::exchange(hand.presses, nullptr)->get<uiEvents>()) let->onUp(&let->object());
    const auto selected = at ? at->get<uiControl>() : ref<uiControl>();
    if (!byPointer && (!selected || selectInFrontOf(*selected))) return;
    if (const vector2 d = direction(by, !byPointer && (!on || on->stickSteers)); hand.counts(d) && (!byPointer || pointerWalks)) {
        const auto next = selected ? stepFrom(*selected, d) : nearestToPointer(d);
        if (next && byPointer) pointAt(*next);
        else if (next) {
            choose(&next->object(), by);
            if (next != selected && by <= 0 && !keyIsDown(pointerButton())) mouseRests_ = mousePosition();
        } else if (selected && !selected->canBeUsed()) hand.waits = true;      // the whole menu rests yet
    }
    if (!selected || !selected->canBeUsed() || !confirmed(by, byPointer, keyWentDown)) return;
    lit[by].pressedIn = gameTime().frame;
    if (const auto hears = at->get<uiEvents>()) {              // what is done while it is held
        hand.presses = at;
        hears->onDown(at);
    }
    if (selected) selected->activated();
    if (const auto hears = at ? at->get<uiEvents>() : ref<uiEvents>()) hears->onClick(&hears->object());
}
bool pressedSelected(int steeredBy) {
    return std::ranges::any_of(ui().lit, [steeredBy](const auto& its) { return its.second.pressedIn == gameTime().frame && areSameHands(its.first, steeredBy); });
}
/// Its middle, and how far it reaches to either side of a way that goes up, down, left or right.
static std::pair<vector2, float> extent(const uiSheet::element& e, vector2 across) {
    const vector2 middle = (e.low + e.high) * 0.5f, half = (e.high - e.low) * 0.5f;
    return {e.zero + e.x * middle.x + e.y * middle.y, std::fabs(dot(e.x, across)) * half.x + std::fabs(dot(e.y, across)) * half.y};
}
/// The bar of a list, which follows whoever goes through the entries.
static bool onlyFollows(const uiControl& bar, const canvas& on) {
    return std::ranges::any_of(on.object().allBelow<uiScrollView>(), [&bar](const auto& view) {
        return (view->verticalBar == &bar || view->horizontalBar == &bar) && std::ranges::any_of(view->object().template allBelow<uiControl>(), &uiControl::canBeUsed);
    });
}
/// Its list shows the next one from now on; a slider takes its own directions, and one stays on it.
ref<uiControl> uiSystem::stepFrom(uiControl& from, vector2 way) {
    if (from.canBeUsed() && from.steered(way)) return &from;
    uiControl* next = neighbour(from, way);
    if (const auto view = next ? next->object().getAbove<uiScrollView>() : nullptr) view->reveal(next->object().get<uiRect>());
    return next;
}
uiControl* uiSystem::neighbour(uiControl& of, vector2 d) {
    if (const auto way = d.x > 0 ? of.object().get<uiWay>() : nullptr)
        for (const auto& there : way->right) if (there)
            for (const auto& next : there->allBelow<uiControl>()) if (next->canBeUsed()) return next.get();
    const auto on = of.object().get<uiRect>()->canvas();
    if (!on || !on->sheet_) return nullptr;
    const auto& elements = on->sheet_->elements;
    const auto own = std::find_if(elements.begin(), elements.end(), [&](const uiSheet::element& e) { return &e.rect->object() == &of.object(); });
    if (own == elements.end()) return nullptr;
    const vector2 across{d.y, d.x};
    const auto [from, reach] = extent(*own, across);
    uiControl* best = nullptr;
    float least = 0;
    for (const uiSheet::element& e : elements) {
        uiControl* c = uiParts(e.rect->object()).control;
        if (!c || c == &of || !c->canBeUsed()) continue;
        if (coverOf(*on->sheet_, e)) continue;
        const auto [there, otherReach] = extent(e, across);
        const float ahead = dot(there - from, d);
        float aside = std::fabs(dot(there - from, across));
        if (aside < reach + otherReach) aside = 0;  // a small one at the end of a row is not passed by
        const bool surrounds = ahead < extent(e, d).second - extent(*own, d).second;       // a wide row below a button lies neither left nor right of it
        if (ahead <= 0 || surrounds || aside > ahead * 2) continue;        // nor is another column meant
        const float far = ahead + aside * 2;  // what lies straight ahead comes first
        if ((!best || far < least) && !onlyFollows(*c, *on)) best = c, least = far;
    }
    return best;
}
