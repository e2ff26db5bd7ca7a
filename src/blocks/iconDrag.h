#pragma once
#include "blocks/pointers.h"
#include "platform/ui/pointing.h"

/// One pointer takes an icon of the interface and lets it go elsewhere. It must rest on it for a while first, so that a tap
/// or a stroke over a list is no drag. Other fingers are ignored meanwhile.
class iconDrag {
public:
    bool isUnderWay() const { return finger_ >= 0; }
    void end() { finger_ = -1, follows_ = false; }

    /// Once a frame. `picks(elements)` says whether one of those under the pointer is taken, `follows(pixels)` moves the
    /// picture of it, `drops(elements, dragged)` ends it; after a tap there are none.
    template <class Picks, class Follows, class Drops> void serve(float time, float rest, Picks picks, Follows follows, Drops drops) {
        for (const touchRecord& pointer : pointers()) {
            const bool isOver = pointer.phase == touchPhase::Ended || pointer.phase == touchPhase::Canceled;
            if (pointer.phase == touchPhase::Began && !isUnderWay()) {
                if (!picks(elementsAt(pointer.position))) continue;
                finger_ = pointer.fingerId;
                since_ = time;
            } else if (pointer.fingerId != finger_) {
                continue;
            } else if (isOver) {
                const bool dragged = follows_;
                end();
                return drops(dragged ? elementsAt(pointer.position) : std::vector<ref<sceneObject>>(), dragged);
            } else if (time > since_ + rest) {
                follows_ = true;
                follows(pointer.position);
            }
        }
    }

private:
    int finger_ = -1;
    float since_ = 0;
    bool follows_ = false;
};
