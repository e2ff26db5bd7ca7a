#pragma once
#include "platform/scene/sceneObject.h"
#include <map>

class uiControl;
class uiEvents;

/// What each player stands on in a menu: the control that is lit, or the one under the pointer that his gamepad steers. Keys and
/// gamepads go on from there and press it. `pointing.h` tells what each question means.
class uiFocus {
public:
    void update();  ///< In each frame, once the pointers have moved.
    void select(const ref<uiControl>&, int inputDevice);

    /// A pointer or a finger needs no selected control.
    void clearForPointer() { select(nullptr, isGamepadPointing() ? steeringDevice_ : 0); }

    ref<uiControl> selected(int inputDevice) const;
    ref<uiControl> selectedOrPointed(int inputDevice) const;
    bool hasPressedControlThisFrame(int inputDevice) const;

    bool isGamepadPointing() const { return gameTime().frame < pointerSteeredUntilFrame_; }

    bool continuePointerSteering(int inputDevice, bool followsFocus);  ///< True: the pointer has been put on another control.

private:
    struct playerFocus {
        ref<uiControl> visibleFocus() const;  // what is lit, unless it is hidden
        bool takeDueStep(vector2 heading);    // as it begins, and again and again while it is held
        ref<uiControl> focused;
        ref<uiEvents> pressedControlEvents;
        vector2 heldDirection;
        double nextRepeat = 0;
        bool ignoresHeldDirection = false;  // what is held now was meant for something else
        std::uint64_t pressedInFrame = 0;
    };

    void handleInput(playerFocus&, int inputDevice);
    void warpPointerTo(const uiControl&);
    ref<uiControl> controlAt(vector2 screenPoint) const;
    ref<uiControl> nearestToPointer(vector2 heading) const;

    std::map<int, playerFocus> focusByDevice_;  // by the `steeredBy` of their canvases
    int steeringDevice_ = -1;                   // whose gamepad steers the pointer, or did
    std::uint64_t pointerSteeredUntilFrame_ = 0;
    bool pointerFollowsFocus_ = false, hasUnreportedWarp_ = false;
};
