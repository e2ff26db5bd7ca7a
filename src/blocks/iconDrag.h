#pragma once
#include "blocks/pointers.h"
#include "platform/scene/scene.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiScrollView.h"

/// One pointer takes an icon of the interface and lets it go elsewhere. It must be on it for a while first, or a mouse move
/// it; a finger must rest there, so that a tap or a stroke over a list is no drag. Other fingers are ignored meanwhile, and lists stand still.
class iconDrag {
public:
    bool isUnderWay() const { return finger_ >= 0; }
    bool wasStroke() const { return isStroke_; }           ///< What ended last has moved a list instead.
    void end() {
        finger_ = -1, follows_ = false;
        for (const auto& list : std::exchange(still_, {})) if (list) list->vertical = true;
    }

    /// Once a frame. `pick(elements)` says whether one of those under the pointer is taken, `moveIcon(pixels)` moves the
    /// picture of it, `drop(elements, dragged)` ends it; after a tap there are none.
    template <class Picks, class Follows, class Drops> void serve(float time, float rest, Picks picks, Follows follows, Drops drops) {
        for (const touchRecord& pointer : pointers()) {
            const bool isOver = pointer.phase == touchPhase::Ended || pointer.phase == touchPhase::Canceled;
            if (pointer.phase == touchPhase::Began && !isUnderWay()) {
                const auto elements = elementsAt(isTouchPlatform() ? meantByFinger(pointer.position) : pointer.position);
                if (!picks(elements)) continue;
                finger_ = pointer.fingerId;
                since_ = time;
                from_ = pointer.position;
                isStroke_ = false;
                if (!isTouchPlatform()) holdLists(elements);           // a mouse has a wheel for them
                continue;
            }
            if (pointer.fingerId != finger_) continue;
            const bool moves = !follows_ && isWayOff(from_, pointer.position), isStroke = moves && isTouchPlatform();
            if (!isStroke && (moves || (!isOver && time > since_ + rest))) {
                if (!std::exchange(follows_, true)) holdLists(elementsAt(from_));
                follows(pointer.position);
            }
            if (isOver || isStroke) {
                const bool dragged = follows_;
                end();
                isStroke_ = isStroke && !isOver;
                return drops(dragged ? elementsAt(pointer.position) : std::vector<ref<sceneObject>>(), dragged);
            }
        }
    }

private:
    void holdLists(const std::vector<ref<sceneObject>>& elements) {
        for (const auto& element : elements)
            if (const auto list = element->get<uiScrollView>(); list && std::exchange(list->vertical, false)) still_.push_back(list);
    }
    std::vector<ref<uiScrollView>> still_;
    vector2 from_;
    bool isStroke_ = false;
    int finger_ = -1;
    float since_ = 0;
    bool follows_ = false;
};
