#pragma once
#include "platform/scene/sceneObject.h"
#include "platform/ui/pointing.h"

ref<sceneObject> hearsPress(const ref<sceneObject>& front);      ///< Itself, or what it lies on.

/// The mouse or one finger: what it is on, what it holds, and whom it tells.
class uiHand {
public:
    explicit uiHand(int finger) { info_.finger = finger; }

    void moveTo(vector2 pixels);              ///< Enters and leaves elements, drags what it holds.
    void press();
    void aimAt(vector2 meant, vector2 pixels) { aside_ = meant - pixels; }  ///< What a finger there means lies beside it, until it is lifted.
    void release();                           ///< On the element that it pressed, that is a click.
    void turnWheel(float notches);
    void leave();                             ///< The finger is lifted, or the game has lost the player: nothing is clicked.

private:
    void enter(ref<sceneObject> front);
    void drag();
    void letGo(bool clicks);
    ref<sceneObject> taker(std::initializer_list<callback>) const;
    void tell(const ref<sceneObject>& whom, callback which) const { tellPointer(whom, which, info_); }

    pointerInfo info_;
    std::vector<ref<sceneObject>> inside_, insideBefore_;   // the front element and all above it
    ref<sceneObject> pressed_, clickable_, draggable_, clicked_;
    double clickedAt_ = 0;
    vector2 aside_;
    bool there_ = false, down_ = false, dragging_ = false;
};
