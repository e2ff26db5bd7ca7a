#pragma once
#include "platform/scene/sceneObject.h"
#include "platform/ui/pointing.h"

ref<sceneObject> findPressHandler(const ref<sceneObject>& frontElement);  ///< Itself, or what it lies on.

/// The mouse or one finger: what it is on, what it holds, and whom it tells.
class uiPointer {
public:
    explicit uiPointer(int finger) { info_.finger = finger; }

    void moveTo(vector2 pixels);  ///< Enters and leaves elements, drags what it holds.
    void press();

    /// Until it is lifted, a finger at `pixels` counts as one on the target.
    void setSnapOffset(vector2 target, vector2 pixels) { snapOffset_ = target - pixels; }

    void release();  ///< On the element that it pressed, that is a click.
    void turnWheel(float notches);
    void leaveScreen();  ///< The finger is lifted, or the window has lost focus: nothing is clicked.

private:
    void setHovered(ref<sceneObject> frontElement);
    void drag();
    void endPress(bool canClick);
    ref<sceneObject> hoveredHandler(std::initializer_list<callbackKind>) const;

    void sendEvent(const ref<sceneObject>& receiver, callbackKind which) const { sendPointerEvent(receiver, which, info_); }

    pointerInfo info_;
    std::vector<ref<sceneObject>> hovered_, hoverBuffer_;  // the front element and all above it
    ref<sceneObject> pressed_, clickHandler_, dragHandler_, lastClicked_;
    double lastClickTime_ = 0;
    vector2 snapOffset_;
    bool isOnScreen_ = false, isDown_ = false, dragging_ = false;
};
