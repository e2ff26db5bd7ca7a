#include "platform/graphics/screen.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiWay.h"

/// Where keys and gamepads point: one of four directions, or nowhere. The stick steers nothing but a light.
static vector2 direction(int steeredBy, const ref<uiControl>& lit) {
    const auto on = lit ? lit->object().getAbove<canvas>() : nullptr;
    const auto held = [steeredBy](keyCode k) { return steeredBy <= 0 && keyIsDown(k) ? 1.f : 0.f; };
    vector2 d{held(keyCode::RightArrow) - held(keyCode::LeftArrow), held(keyCode::UpArrow) - held(keyCode::DownArrow)};
    for (int i = 1; i <= std::ssize(gamepadNames()); ++i) {
        if (!areSameHands(steeredBy, i)) continue;
        const std::string pad = toText(i);
        d += {axisValue("DPad X" + pad), -axisValue("DPad Y" + pad)};
        if (on && on->stickSteers) d += {axisValue("Horizontal X" + pad), axisValue("Vertical Y" + pad)};
    }
    if (std::fabs(d.x) < 0.5f && std::fabs(d.y) < 0.5f) return {};
    return std::fabs(d.x) > std::fabs(d.y) ? vector2{signOf(d.x), 0} : vector2{0, signOf(d.y)};
}
/// The button of a gamepad that has the pointer clicks by itself.
static bool confirmed(int steeredBy, bool byPointer, bool (*is)(keyCode)) {
    bool any = steeredBy <= 0 && (is(keyCode::Return) || is(keyCode::KeypadEnter));
    for (int i = 1; i <= std::ssize(gamepadNames()) && !byPointer; ++i) any |= areSameHands(steeredBy, i) && is(gamepadButton(i, 0));
    return any;
}
bool uiChoice::player::counts(vector2 way) {
    const bool isNew = !(way == std::exchange(held, way));
    if (way == vector2{}) waits = false;
    if (way == vector2{} || waits || (!isNew && gameTime().realTime < again)) return false;
    again = gameTime().realTime + (isNew ? 0.4 : 0.12);
    return true;
}

// What is laid out around a control

/// The sheet of an element, and itself there; none: it can't be touched.
static std::pair<const uiSheet*, const uiSheet::element*> placeOf(const sceneObject& o) {
    const auto on = o.get<uiRect>()->canvas();
    if (!on) return {};
    const uiSheet& sheet = uiSystem::sheetOf(*on);
    const auto own = std::ranges::find(sheet.elements, &o, [](const uiSheet::element& e) { return &e.rect->object(); });
    return {&sheet, own == sheet.elements.end() ? nullptr : &*own};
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
static bool selectInFrontOf(const sceneObject& selected) {
    const auto [sheet, own] = placeOf(selected);
    const auto cover = own ? coverOf(*sheet, *own) : nullptr;
    for (auto o = cover; o && !selected.transform.isSameOrBelow(&o->transform); o = o->parent()) if (selectFirst(*o)) return true;
    return !!cover;
}
/// Its middle, and how far it reaches to either side of a way that goes up, down, left or right.
static std::pair<vector2, float> extent(const uiSheet::element& e, vector2 across) {
    const vector2 middle = (e.low + e.high) * 0.5f, half = (e.high - e.low) * 0.5f;
    return {e.zero + e.x * middle.x + e.y * middle.y, std::fabs(dot(e.x, across)) * half.x + std::fabs(dot(e.y, across)) * half.y};
}
/// The bar of a list, which follows whoever goes through the entries.
static bool onlyFollows(const uiControl& bar) {
    return std::ranges::any_of(bar.object().get<uiRect>()->canvas()->object().allBelow<uiScrollView>(), [&bar](const auto& view) {
        return (view->verticalBar == &bar || view->horizontalBar == &bar) && std::ranges::any_of(view->object().template allBelow<uiControl>(), &uiControl::canBeUsed);
    });
}
/// Spatial navigation: the least distance that way wins, and what lies aside counts double.
static ref<uiControl> nearest(const sceneObject& of, vector2 d) {
    const auto [sheet, own] = placeOf(of);
    if (!own) return nullptr;
    const vector2 across{d.y, d.x};
    const auto [from, reach] = extent(*own, across);
    uiControl* best = nullptr;
    float least = 0;
    for (const uiSheet::element& e : sheet->elements) {
        uiControl* c = uiParts(e.rect->object()).control;
        if (!c || &c->object() == &of || !c->canBeUsed() || coverOf(*sheet, e)) continue;
        const auto [there, otherReach] = extent(e, across);
        if (e.clip && e.clip != own->clip && !sheet->clips[e.clip].contains(there)) continue;      // only who is in a list scrolls it
        const float ahead = dot(there - from, d);
        float aside = std::fabs(dot(there - from, across));
        if (aside < reach + otherReach) aside = 0;  // a small one at the end of a row is not passed by
        const bool surrounds = ahead < extent(e, d).second - extent(*own, d).second;       // a wide row below a button lies neither left nor right of it
        if (ahead <= 0 || surrounds || aside > ahead * 2) continue;        // nor is another column meant
        constexpr float otherRow = 10000;     // it comes last, however near it is
        const float far = ahead + aside * 2 + (d.x != 0 && aside > 0 ? otherRow : 0);
        if ((!best || far < least) && !onlyFollows(*c)) best = c, least = far;
    }
    return best;
}
static ref<uiControl> neighbour(const sceneObject& of, vector2 d) {
    const auto way = d.x > 0 ? of.getAbove<uiWay>() : nullptr;
    const auto next = nearest(of, d);
    const bool staysInList = next && way && &way->object() != &of && next->object().transform.isSameOrBelow(&way->object().transform);
    if (!way || staysInList) return next;
    for (const auto& there : way->right) if (there)
        for (const auto& first : there->allBelow<uiControl>()) if (first->canBeUsed()) return first;
    return next;
}

// What is lit

ref<uiControl> uiChoice::player::shown() const { return lit && lit->object().isActiveInScene() ? lit : nullptr; }
ref<uiControl> uiChoice::selected(int steeredBy) const {
    for (const auto& [by, its] : players_) if (const auto lit = areSameHands(by, steeredBy) ? its.shown() : nullptr) return lit;
    return nullptr;
}
bool uiChoice::hasPressed(int steeredBy) const {
    return std::ranges::any_of(players_, [steeredBy](const auto& each) { return each.second.pressedIn == gameTime().frame && areSameHands(each.first, steeredBy); });
}
/// In place of whatever the same hands had selected. Whoever still walks as a menu opens chooses nothing by it.
void uiChoice::select(const ref<uiControl>& control, int steeredBy) {
    if (control && players_[steeredBy].lit == control) return;
    const auto show = [](const ref<uiControl>& its) { if (its) its->changed(); };
    for (auto& [by, its] : players_) if (areSameHands(by, steeredBy)) show(std::exchange(its.lit, nullptr));
    show(players_[steeredBy].lit = control);
    if (control && !(direction(steeredBy, control) == vector2{})) players_[steeredBy].waits = true;
}

// A gamepad's pointer shows what is chosen, in place of a light

bool uiChoice::steerPointer(int steeredBy, bool walks) {
    players_[steeredBy].waits |= !isPointerSteered() && !(direction(steeredBy, nullptr) == vector2{});
    pointerOf_ = steeredBy;
    pointerWalks_ = walks;
    pointerSteeredUntil_ = gameTime().frame + 2;
    return std::exchange(pointerWent_, false);
}
static vector2 pointerPlace() { return {cursorPosition().x, screenSize().y - cursorPosition().y}; }
/// Whom a click would press there, but in no other player's menu.
ref<uiControl> uiChoice::controlAt(vector2 pixels) const {
    const auto front = ui().frontAt(pixels);
    return front && areSameHands(pointerOf_, handsOn(*front)) ? front->getAbove<uiControl>() : nullptr;
}
ref<uiControl> uiChoice::chosen(int steeredBy) const {
    const auto lit = selected(steeredBy);
    return lit || !isPointerSteered() || !areSameHands(pointerOf_, steeredBy) ? lit : controlAt(pointerPlace());
}
/// Below what is written on it, if that part of it can be seen; a slider is taken by its handle.
void uiChoice::pointAt(const uiControl& control) {
    ui().layOut();
    const auto slider = control.object().get<uiSlider>();
    const auto handle = slider ? slider->handle : nullptr;
    const auto area = ui().areaOf(handle ? *handle : *control.object().get<uiRect>());
    if (!area || (!handle && controlAt(pointerPlace()) == &control)) return;
    const vector2 middle = (area->low + area->high) * 0.5f, foot{middle.x, lerp(area->low.y, area->high.y, 0.2f)};
    const vector2 place = !handle && controlAt(foot) == &control ? foot : middle;
    setCursorPosition({std::floor(place.x), std::floor(screenSize().y - place.y)});
    pointerWent_ = true;
}
/// What lies that way comes first. A menu covers others, and some stand in the world.
ref<uiControl> uiChoice::nearestToPointer(vector2 way) const {
    ref<uiControl> nearest;
    std::pair least{false, 0.f};
    for (const auto& control : world().all<uiControl>()) {
        const auto area = control->canBeUsed() ? ui().areaOf(*control->object().get<uiRect>()) : std::nullopt;
        if (!area) continue;
        const vector2 middle = (area->low + area->high) * 0.5f, there = middle - pointerPlace();
        const std::pair rank{dot(there, way) < length(there) * 0.7f, length(there)};
        if ((!nearest || rank < least) && controlAt(middle) == control) nearest = control, least = rank;
    }
    return nearest;
}

// Each frame

void uiChoice::steer() {
    for (auto& [by, its] : players_)           // their menu may go over to other hands
        if (const auto control = its.lit; control && handsOn(control->object()) != by) its.lit = nullptr, select(control, handsOn(control->object()));
    if (const auto lit = isPointerSteered() ? selected(pointerOf_) : nullptr) {
        if (pointerWalks_) pointAt(*lit);
        select(nullptr, pointerOf_);
    }
    for (auto& [by, its] : players_) if (!hasPressed(by)) steer(its, by);  // what a press selects isn't pressed by it
}
void uiChoice::steer(player& its, int by) {
    const bool points = isPointerSteered() && by == pointerOf_;
    const auto at = points ? controlAt(pointerPlace()) : its.shown();
    const auto hears = at ? at->object().get<uiEvents>() : nullptr;
    if (its.presses && (its.presses != hears || !confirmed(by, points, keyIsDown)))
        if (const auto let = std::exchange(its.presses, nullptr)) let->onUp(&let->object());
    if (!points && (!at || selectInFrontOf(at->object()))) return;
    if (const vector2 way = direction(by, points ? nullptr : at); its.counts(way) && (!points || pointerWalks_)) {
        const auto next = !at ? nearestToPointer(way) : at->canBeUsed() && at->steered(way) ? at : neighbour(at->object(), way);
        if (const auto list = next ? next->object().getAbove<uiScrollView>() : nullptr) list->reveal(next->object().get<uiRect>());
        if (next && points) pointAt(*next);
        else if (next) {
            select(next, by), its.waits = false;                           // held on, it goes on
            if (next != at && by <= 0) ui().letMouseRest();
        } else if (at && !at->canBeUsed()) its.waits = true;               // the whole menu rests yet
    }
    if (!at || !at->canBeUsed() || !confirmed(by, points, keyWentDown)) return;
    its.pressedIn = gameTime().frame;
    if ((its.presses = hears)) hears->onDown(&hears->object());            // what is done while it is held
    if (at) tellPointer(&at->object(), callback::pointerClicked);
}
