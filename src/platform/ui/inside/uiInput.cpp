/*
 * Brings the interface up to date at the start of a frame: layout, then mouse and fingers, then
 * focus, since pointers are tested against the places that the layout gave. Pointers are fed in
 * the order move, press, release, and what lies under a point is looked for among the interface
 * elements before the scene. A finger that begins to touch may get an offset onto a nearby
 * control, found by comparing the elements' screen areas with the touch point.
 */
#include "platform/graphics/screen.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiEvents.h"
#include "platform/ui/uiScrollView.h"

void uiSystem::startFrame() {
    layOut();
    updatePointers();
    focus.update();
}

void uiSystem::updatePointers() {
    // While restingMousePosition_ is set, a mouse that lies exactly there is taken as inactive; a
    // click, the wheel or the slightest move ends that.
    const bool isMouseUsed = keyWentDown(uiClickKey()) || axisValue("Mouse ScrollWheel") != 0;
    if (isMouseUsed || (restingMousePosition_ && !(*restingMousePosition_ == mousePosition()))) restingMousePosition_.reset();
    // If the click key changes while it is held, the release of the old one would not be noticed
    // below, so the mouse leaves the screen for that frame.
    const bool isSameButton = std::exchange(lastClickKey_, uiClickKey()) == uiClickKey();
    const bool isMouseInactive = isTouchPlatform() || !cursorIsVisible() || restingMousePosition_;
    if (!isSameButton || !gameHasFocus() || isMouseInactive) mouse_.leaveScreen();
    else {
        mouse_.moveTo(mousePosition());
        if (keyWentDown(uiClickKey())) mouse_.press();
        if (keyWentUp(uiClickKey())) mouse_.release();
        if (const float notches = uiIgnoresMouse() ? 0 : axisValue("Mouse ScrollWheel")) mouse_.turnWheel(notches);
    }
    for (int i = 0; i < std::ssize(fingers_); ++i) {
        const auto found = std::ranges::find(touches(), i, &touchRecord::fingerId);
        const touchRecord t = found == touches().end() ? touchRecord() : *found;
        uiPointer& f = fingers_[i];
        if (t.phase == touchPhase::Canceled) {
            f.leaveScreen();
            continue;
        }
        // The offset must be set before moveTo(), so that the press lands on the control and not
        // beside it.
        if (t.phase == touchPhase::Began) f.setSnapOffset(snapTouchToControl(t.position), t.position);
        f.moveTo(t.position);
        if (t.phase == touchPhase::Began) f.press();
        if (t.phase == touchPhase::Ended) f.release(), f.leaveScreen();
    }
}

ref<sceneObject> uiSystem::hitTest(vector2 screenPoint) {
    ref<sceneObject> front;
    // Answers false to end the visit at the first object. The scene is searched only if
    // visitElementsAt() returns true.
    const auto takeFirst = [&front](sceneObject& o) { return front = &o, false; };
    if (visitElementsAt(screenPoint, takeFirst)) visitSceneAt(screenPoint, takeFirst);
    return front;
}

std::optional<uiDisplayList::area> uiSystem::screenAreaOf(const uiRect& r) {
    const auto parentCanvas = r.canvas();
    if (!parentCanvas) return std::nullopt;
    const auto viewer = parentCanvas->kind == canvas::kinds::world ? cameraOf(*parentCanvas) : nullptr;
    if (parentCanvas->kind == canvas::kinds::world && !isDrawingToScreen(viewer)) return std::nullopt;
    const transform& t = r.object().transform;
    vector3 a = t.pointToWorld({r.lowerLeft().x, r.lowerLeft().y, 0}), b = t.pointToWorld({r.upperRight().x, r.upperRight().y, 0});
    if (viewer) a = viewer->worldToScreen(a), b = viewer->worldToScreen(b);
    // A point behind the camera has no usable place on the screen, so one such corner is enough to
    // give no area.
    if (viewer && (a.z <= 0 || b.z <= 0)) return std::nullopt;
    return uiDisplayList::area{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
}

/// Controls, and mere pictures that hear presses: these even before a wide area, where thumbs steer.
static bool isSnapTarget(const uiDisplayList::element& e, const ref<sceneObject>& touchedHandler) {
    if (!e.takesPointer) return false;
    const sceneObject& o = e.rect->object();
    if (const auto control = uiParts(o).control)
        return control->canBeUsed() && (!touchedHandler || o.transform.isSameOrBelow(&touchedHandler->transform));
    const auto events = o.get<uiEvents>();
    if (!events || touchedHandler == &o || !(events->isBound(callbackKind::pointerDown) || events->isBound(callbackKind::pointerClicked)))
        return false;
    const auto handlerRect = touchedHandler ? touchedHandler->get<uiRect>() : nullptr;
    const auto area = handlerRect ? ui().screenAreaOf(*handlerRect) : std::nullopt;
    // With a minTouchSize() of 80, a picture takes the touch from another handler only if that one
    // is more than 160 pixels high.
    return !touchedHandler || (area && area->high.y - area->low.y > minTouchSize() * 2);
}

/// A control that lies exactly there comes first, then the one whose edge is nearest. Whatever else hears presses there gives way
/// only to controls on it.
vector2 uiSystem::snapTouchToControl(vector2 screenPoint) {
    const auto pressHandlerAt = [this](vector2 at) { return findPressHandler(hitTest(at)); };
    const auto touchedHandler = pressHandlerAt(screenPoint);
    if (touchedHandler && touchedHandler->get<uiControl>()) return screenPoint;
    vector2 target = screenPoint;
    float leastGap = endless;
    for (canvas* drawnCanvas : std::vector(canvasesFrontToBack()))
        for (const uiDisplayList::element& e : displayListOf(*drawnCanvas).elements) {
            if (!isSnapTarget(e, touchedHandler)) continue;
            auto area = screenAreaOf(*e.rect);
            if (!area) continue;
            if (const auto scrollView =
                            e.clipIndex ? e.rect->object().getAbove<uiScrollView>() : nullptr)  // only the part that it shows counts
                if (const auto visibleArea = screenAreaOf(*scrollView->object().get<uiRect>());
                        visibleArea && visibleArea->contains((area->low + area->high) * 0.5f))
                    area = area->intersection(*visibleArea);
            const vector2 center = (area->low + area->high) * 0.5f, half = (area->high - area->low) * 0.5f, offset = screenPoint - center;
            // Small controls reach further than they look: 40 pixels wide with a minTouchSize() of
            // 100, one takes touches up to 50 pixels beside its middle instead of 20.
            if (std::fabs(offset.x) > std::max(half.x, minTouchSize() / 2) || std::fabs(offset.y) > std::max(half.y, minTouchSize() / 2))
                continue;
            // Slightly inside the edge, so that the hit test below finds the element: for that
            // control at most 19.6 pixels from the middle.
            const vector2 innerHalf = half * 0.98f,
                          nearest = center
                    + vector2{std::clamp(offset.x, -innerHalf.x, innerHalf.x), std::clamp(offset.y, -innerHalf.y, innerHalf.y)};
            // An element that is covered at that point is passed over. Of equal gaps, the first
            // one found stays.
            if (const float gap = distance(nearest, screenPoint); gap < leastGap && pressHandlerAt(nearest) == &e.rect->object())
                leastGap = gap, target = nearest;
        }
    return target;
}
