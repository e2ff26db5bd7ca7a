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
    choice.steer();
}

void uiSystem::movePointers() {
    const bool isUsed = keyWentDown(pointerButton()) || axisValue("Mouse ScrollWheel") != 0;
    if (isUsed || (mouseRests_ && !(*mouseRests_ == mousePosition()))) mouseRests_.reset();
    const bool sameHand = std::exchange(pressedBy_, pointerButton()) == pointerButton();
    const bool isAway = isTouchPlatform() || !cursorIsVisible() || mouseRests_;
    if (!sameHand || !gameHasFocus() || isAway) mouse_.leave();
    else {
        mouse_.moveTo(mousePosition());
        if (keyWentDown(pointerButton())) mouse_.press();
        if (keyWentUp(pointerButton())) mouse_.release();
        if (const float notches = isPointerApart() ? 0 : axisValue("Mouse ScrollWheel")) mouse_.turnWheel(notches);
    }
    for (int i = 0; i < std::ssize(fingers_); ++i) {
        const auto now = std::ranges::find(touches(), i, &touchRecord::fingerId);
        const touchRecord t = now == touches().end() ? touchRecord() : *now;
        uiHand& f = fingers_[i];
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
/// Controls, and what is nothing but a picture to press. That also comes before a wide area, where thumbs steer.
static bool isMeantFor(const uiSheet::element& e, const ref<sceneObject>& exact) {
    if (!e.takesPointer) return false;
    const sceneObject& o = e.rect->object();
    if (const auto control = uiParts(o).control) return control->canBeUsed() && (!exact || o.transform.isSameOrBelow(&exact->transform));
    const auto heard = o.get<uiEvents>();
    if (!heard || exact == &o || !(heard->isBound(callback::pointerDown) || heard->isBound(callback::pointerClicked))) return false;
    const auto other = exact ? exact->get<uiRect>() : nullptr;
    const auto area = other ? ui().areaOf(*other) : std::nullopt;
    return !exact || (area && area->high.y - area->low.y > fingertip() * 2);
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
            auto area = areaOf(*e.rect);
            if (!area) continue;
            if (const auto list = e.clip ? e.rect->object().getAbove<uiScrollView>() : nullptr)    // of what it shows half, that half is meant
                if (const auto seen = areaOf(*list->object().get<uiRect>()); seen && seen->contains((area->low + area->high) * 0.5f)) area = area->within(*seen);
            const vector2 middle = (area->low + area->high) * 0.5f, half = (area->high - area->low) * 0.5f, away = pixels - middle;
            if (std::fabs(away.x) > std::max(half.x, fingertip() / 2) || std::fabs(away.y) > std::max(half.y, fingertip() / 2)) continue;
            const vector2 inside = half * 0.98f, nearest = middle + vector2{std::clamp(away.x, -inside.x, inside.x), std::clamp(away.y, -inside.y, inside.y)};
            if (const float aside = distance(nearest, pixels); aside < least && pressedAt(nearest) == &e.rect->object()) least = aside, meant = nearest;
        }
    return meant;
}
