#pragma once
#include "blocks/pointers.h"
#include "platform/graphics/screen.h"
#include "platform/scene/sceneObject.h"
#include "platform/time/clock.h"
#include "platform/ui/uiRect.h"
#include <limits>
#include <memory>
#include <vector>

// Wheels of choices: an arrow in the middle follows the pointer, the whole leans that way, and the place nearest to the arrow's tip is meant.

/// Turns the arrow toward a point, counted from where the hand began: for a mouse, the middle of the screen. Answers the angle in radians; up is 0.
inline float turnArrow(const ref<transform>& arrow, vector2 point) {
    const auto rect = arrow->object().get<uiRect>();
    const vector2 way = point - (rect ? rect->anchoredPosition() : vector2());
    const float angle = std::atan2(way.y, way.x) - pi / 2;
    arrow->setLocalRotation(rotation::fromEuler({0, 0, angle * radiansToDegrees}));
    return angle;
}
/// How far a wheel leans by now, -1..1 each way; `share` of the way that is left goes in this frame.
inline vector2 leanToward(vector2 now, vector2 target, float share) {
    return lerp(now, {clamp(target.x, -1, 1), clamp(target.y, -1, 1)}, clamp(share, 0, 1));
}
inline rotation leaning(vector2 lean, vector2 most) { return rotation::fromEuler({lean.y * most.y, -lean.x * most.x, 0}); }

/// The hand on a wheel: where its way to a place began, and the finger that holds it open. In slow motion, too, it is as
/// quick as it is.
class wheelHand {
public:
    /// For whoever opens the wheel: the hand's way counts, not where the mouse was left.
    void begin() {
        openedIn_ = gameTime().frame;
        lean_ = {};
        if (!touching_) setCursorPosition(from_ = screenSize() / 2.f);
    }
    void letGo() { touching_ = false; }
    bool isHolding() const { return touching_; }

    /// Once a frame. A finger that rests on the panel (`panelPressed`) opens the wheel after a while, and closes it when it is
    /// lifted: `opens()`, `lifted(whether it held the wheel)`. While `isOpen()`, `points(place)` follows the pointer.
    template <class IsOpen, class Opens, class Lifted, class Points>
    void serve(bool panelPressed, float patience, IsOpen isOpen, Opens opens, Lifted lifted, Points points) {
        for (const touchRecord& pointer : pointers()) {
            if (panelPressed && !touching_ && pointer.phase == touchPhase::Began) {
                touching_ = true;
                finger_ = pointer.fingerId;
                from_ = pointer.position;
                since_ = gameTime().realTime;
            }
            if (touching_ && pointer.fingerId != finger_) continue;            // the other thumb walks on
            const bool rests = pointer.phase == touchPhase::Stationary || pointer.phase == touchPhase::Moved;
            if (touching_ && rests && !isOpen() && gameTime().realTime - since_ > patience) opens();
            if (pointer.phase == touchPhase::Ended || pointer.phase == touchPhase::Canceled) return lifted(std::exchange(touching_, false));
            if (isOpen() && openedIn_ != gameTime().frame) points(pointer.position);       // the mouse is there from the next frame on
        }
    }
    /// Turns the arrow and leans the wheel from how it stood at first. False while the pointer is still too close to where it began.
    bool point(vector2 pointer, float deadZone, const ref<transform>& arrow, const ref<sceneObject>& wheel, rotation upright, vector2 most, float quickness) {
        const vector2 half = screenSize() / 2.f, way = pointer - from_;
        const bool isFar = distance(from_, pointer) > deadZone;
        if (arrow) {
            turnArrow(arrow, way);
            arrow->object().setActive(isFar);
        }
        if (!isFar) return false;
        lean_ = leanToward(lean_, {way.x / half.x, way.y / half.y}, realFrameTime() * quickness);
        if (wheel) wheel->transform.setLocalRotation(upright * leaning(lean_, most));
        return true;
    }

private:
    vector2 from_, lean_;
    std::uint64_t openedIn_ = 0;
    bool touching_ = false;
    int finger_ = -1;
    double since_ = 0;
};

/// Of those in use; the first one of several at the same distance. `placeOf(slot)` says where one lies.
template <class T, class F> std::shared_ptr<T> nearestInUse(const std::vector<std::shared_ptr<T>>& slots, bool T::*inUse, vector3 tip, F placeOf) {
    std::shared_ptr<T> nearest;
    float least = std::numeric_limits<float>::infinity();
    for (const auto& slot : slots) {
        if (!((*slot).*inUse)) continue;
        if (const float away = distance(placeOf(*slot), tip); away < least) least = away, nearest = slot;
    }
    return nearest;
}
