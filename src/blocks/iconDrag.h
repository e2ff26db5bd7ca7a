#pragma once
#include "blocks/pointerTouches.h"
#include "platform/scene/scene.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiScrollView.h"

/// Drags an icon of the interface with one pointer and drops it elsewhere. A mouse drags as soon as it moves or has been held
/// for a while; a finger must rest first, since a tap or a swipe that scrolls
/// is no drag. Meanwhile other fingers are ignored and lists don't scroll.
class iconDrag {
public:
    bool isPressed() const { return pointerId_ >= 0; }

    bool wasScroll() const { return endedAsScroll_; }  ///< The last press scrolled a list instead.

    void end() {
        pointerId_ = -1, isDragging_ = false;
        for (const auto& list : std::exchange(lockedLists_, {}))
            if (list) list->vertical = true;
    }

    /// Once a frame. `pick(elements)` takes one of those under the pointer and tells whether it did, `moveIcon(pixels)` moves its
    /// picture, `finish(elements, dragged)` gets what lies under the pointer at the end; nothing after a tap.
    template <class Picks, class Moves, class Finishes>
    void update(float currentTime, float holdSeconds, Picks pick, Moves moveIcon, Finishes finish) {
        for (const touchRecord& pointer : pointerTouches()) {
            const bool hasEnded = pointer.phase == touchPhase::Ended || pointer.phase == touchPhase::Canceled;
            if (pointer.phase == touchPhase::Began && !isPressed()) {
                const auto elements = elementsAt(isTouchPlatform() ? snapTouchToControl(pointer.position) : pointer.position);
                if (!pick(elements)) continue;
                pointerId_ = pointer.fingerId;
                pressTime_ = currentTime;
                pressPosition_ = pointer.position;
                endedAsScroll_ = false;
                if (!isTouchPlatform()) lockLists(elements);  // a mouse has a wheel for them
                continue;
            }
            if (pointer.fingerId != pointerId_) continue;
            const bool crossesThreshold = !isDragging_ && isBeyondDragThreshold(pressPosition_, pointer.position),
                       isScroll = crossesThreshold && isTouchPlatform();
            if (!isScroll && (crossesThreshold || (!hasEnded && (isDragging_ || currentTime > pressTime_ + holdSeconds)))) {
                if (!std::exchange(isDragging_, true)) lockLists(elementsAt(pressPosition_));
                moveIcon(pointer.position);
            }
            if (hasEnded || isScroll) {
                const bool dragged = isDragging_;
                end();
                endedAsScroll_ = isScroll && !hasEnded;
                return finish(dragged ? elementsAt(pointer.position) : std::vector<ref<sceneObject>>(), dragged);
            }
        }
    }

private:
    void lockLists(const std::vector<ref<sceneObject>>& elements) {
        for (const auto& element : elements)
            if (const auto list = element->get<uiScrollView>(); list && std::exchange(list->vertical, false)) lockedLists_.push_back(list);
    }

    std::vector<ref<uiScrollView>> lockedLists_;
    vector2 pressPosition_;
    bool endedAsScroll_ = false;
    int pointerId_ = -1;
    float pressTime_ = 0;
    bool isDragging_ = false;
};
