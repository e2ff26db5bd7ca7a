#pragma once
#include "blocks/pointerTouches.h"
#include "platform/scene/scene.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiScrollView.h"

/// One pointer takes an icon of the interface and lets it go elsewhere. It must be on it for a while first, or a mouse move
/// it; a finger must rest there, so that a tap or a stroke over a list is no drag. Other fingers are ignored meanwhile, and lists stand still.
class iconDrag {
public:
    bool isUnderWay() const { return finger_ >= 0; }
    bool wasScroll() const { return isScroll_; }           ///< What ended last has moved a list instead.
    void end() {
        finger_ = -1, isDragging_ = false;
        for (const auto& list : std::exchange(lockedLists_, {})) if (list) list->vertical = true;
    }

    /// Once a frame. `pick(elements)` says whether one of those under the pointer is taken, `moveIcon(pixels)` moves the
    /// picture of it, `drop(elements, dragged)` ends it; after a tap there are none.
    template <class Picks, class Follows, class Drops> void update(float time, float holdSeconds, Picks pick, Follows moveIcon, Drops drop) {
        for (const touchRecord& pointer : pointerTouches()) {
            const bool hasEnded = pointer.phase == touchPhase::Ended || pointer.phase == touchPhase::Canceled;
            if (pointer.phase == touchPhase::Began && !isUnderWay()) {
                const auto elements = elementsAt(isTouchPlatform() ? nearestTouchTarget(pointer.position) : pointer.position);
                if (!pick(elements)) continue;
                finger_ = pointer.fingerId;
                pressTime_ = time;
                pressPosition_ = pointer.position;
                isScroll_ = false;
                if (!isTouchPlatform()) lockLists(elements);           // a mouse has a wheel for them
                continue;
            }
            if (pointer.fingerId != finger_) continue;
            const bool isBeyondThreshold = !isDragging_ && isBeyondDragThreshold(pressPosition_, pointer.position), isScroll = isBeyondThreshold && isTouchPlatform();
            if (!isScroll && (isBeyondThreshold || (!hasEnded && time > pressTime_ + holdSeconds))) {
                if (!std::exchange(isDragging_, true)) lockLists(elementsAt(pressPosition_));
                moveIcon(pointer.position);
            }
            if (hasEnded || isScroll) {
                const bool dragged = isDragging_;
                end();
                isScroll_ = isScroll && !hasEnded;
                return drop(dragged ? elementsAt(pointer.position) : std::vector<ref<sceneObject>>(), dragged);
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
    bool isScroll_ = false;
    int finger_ = -1;
    float pressTime_ = 0;
    bool isDragging_ = false;
};
