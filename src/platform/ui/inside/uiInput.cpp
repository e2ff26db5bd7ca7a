#include "platform/graphics/screen.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"

void uiSystem::readInput() {
    layOut();
    movePointers();
    focus.update();
}

void uiSystem::movePointers() {
    const bool isUsed = keyWentDown(pointerButton()) || axisValue("Mouse ScrollWheel") != 0;
    if (isUsed || (ignoredMouse_ && !(*ignoredMouse_ == mousePosition()))) ignoredMouse_.reset();
    const bool isSameButton = std::exchange(pointerButton_, pointerButton()) == pointerButton();
    const bool isAway = isTouchPlatform() || !cursorIsVisible() || ignoredMouse_;
    if (!isSameButton || !gameHasFocus() || isAway) mouse_.leave();
    else {
        mouse_.moveTo(mousePosition());
        if (keyWentDown(pointerButton())) mouse_.press();
        if (keyWentUp(pointerButton())) mouse_.release();
        if (const float notches = isMouseDetached() ? 0 : axisValue("Mouse ScrollWheel")) mouse_.turnWheel(notches);
    }
    for (int i = 0; i < std::ssize(fingers_); ++i) {
        const auto now = std::ranges::find(touches(), i, &touchRecord::fingerId);
        const touchRecord t = now == touches().end() ? touchRecord() : *now;
        uiPointer& f = fingers_[i];
        if (t.phase == touchPhase::Canceled) { f.leave(); continue; }
        if (t.phase == touchPhase::Began) f.setOffset(nearestTouchTarget(t.position), t.position);
        f.moveTo(t.position);
        if (t.phase == touchPhase::Began) f.press();
        if (t.phase == touchPhase::Ended) f.release(), f.leave();
    }
}

ref<sceneObject> uiSystem::hitTest(vector2 pixels) {
    ref<sceneObject> front;
    const auto first = [&front](sceneObject& o) { return front = &o, false; };
    if (visitAt(pixels, first)) visitSceneAt(pixels, first);
    return front;
}

std::optional<uiDisplayList::area> uiSystem::screenAreaOf(const uiRect& r) {
    const auto on = r.canvas();
    if (!on) return std::nullopt;
    const auto seenBy = on->kind == canvas::kinds::world ? cameraOf(*on) : nullptr;
    if (on->kind == canvas::kinds::world && !isSeenThrough(seenBy)) return std::nullopt;
    const transform& t = r.object().transform;
    vector3 a = t.pointToWorld({r.low().x, r.low().y, 0}), b = t.pointToWorld({r.high().x, r.high().y, 0});
    if (seenBy) a = seenBy->worldToScreen(a), b = seenBy->worldToScreen(b);
    if (seenBy && (a.z <= 0 || b.z <= 0)) return std::nullopt;
    return uiDisplayList::area{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
}
/// Controls, and what is nothing but a picture to press. That also comes before a wide area, where thumbs steer.
static bool isTouchTarget(const uiDisplayList::element& e, const ref<sceneObject>& exact) {
    if (!e.takesPointer) return false;
    const sceneObject& o = e.rect->object();
    if (const auto control = uiParts(o).control) return control->canBeUsed() && (!exact || o.transform.isSameOrBelow(&exact->transform));
    const auto heard = o.get<uiEvents>();
    if (!heard || exact == &o || !(heard->isBound(callback::pointerDown) || heard->isBound(callback::pointerClicked))) return false;
    const auto other = exact ? exact->get<uiRect>() : nullptr;
    const auto area = other ? ui().screenAreaOf(*other) : std::nullopt;
    return !exact || (area && area->high.y - area->low.y > minTouchSize() * 2);
}
/// A control that lies exactly there comes first, then the one whose edge is nearest. Whatever else hears presses there gives way
/// only to controls on it.
vector2 uiSystem::nearestTouchTarget(vector2 pixels) {
    const auto pressHandlerAt = [this](vector2 at) { return pressHandler(hitTest(at)); };
    const auto exact = pressHandlerAt(pixels);
    if (exact && exact->get<uiControl>()) return pixels;
    vector2 target = pixels;
    float least = endless;
    for (canvas* on : std::vector(frontToBack()))
        for (const uiDisplayList::element& e : displayListOf(*on).elements) {
            if (!isTouchTarget(e, exact)) continue;
            auto area = screenAreaOf(*e.rect);
            if (!area) continue;
            if (const auto list = e.clip ? e.rect->object().getAbove<uiScrollView>() : nullptr)    // of what it shows half, that half is meant
                if (const auto seen = screenAreaOf(*list->object().get<uiRect>()); seen && seen->contains((area->low + area->high) * 0.5f)) area = area->intersection(*seen);
            const vector2 middle = (area->low + area->high) * 0.5f, half = (area->high - area->low) * 0.5f, away = pixels - middle;
            if (std::fabs(away.x) > std::max(half.x, minTouchSize() / 2) || std::fabs(away.y) > std::max(half.y, minTouchSize() / 2)) continue;
            const vector2 inside = half * 0.98f, nearest = middle + vector2{std::clamp(away.x, -inside.x, inside.x), std::clamp(away.y, -inside.y, inside.y)};
            if (const float aside = distance(nearest, pixels); aside < least && pressHandlerAt(nearest) == &e.rect->object()) least = aside, target = nearest;
        }
    return target;
}
