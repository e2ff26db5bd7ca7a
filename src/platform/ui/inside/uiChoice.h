#pragma once
#include "platform/scene/sceneObject.h"
#include <map>

class uiControl;
class uiEvents;

/// What each player stands on in a menu: the control that is lit, or the one under the pointer that his gamepad steers. Keys and
/// gamepads go on from there and press it. `pointing.h` tells what each question means.
class uiChoice {
public:
    void steer();                             ///< In each frame, once the pointers have moved.
    void select(const ref<uiControl>&, int steeredBy);
    void leaveToPointer() { select(nullptr, isPointerSteered() ? pointerOf_ : 0); }  ///< Who presses by that, or by a finger, needs no light.
    ref<uiControl> selected(int steeredBy) const;
    ref<uiControl> chosen(int steeredBy) const;
    bool hasPressed(int steeredBy) const;
    bool isPointerSteered() const { return gameTime().frame < pointerSteeredUntil_; }
    bool steerPointer(int steeredBy, bool walks);

private:
    struct player {
        ref<uiControl> shown() const;         // what is lit, unless it is hidden
        bool counts(vector2 way);             // as it begins, and again and again while it is held
        ref<uiControl> lit;
        ref<uiEvents> presses;
        vector2 held;
        double again = 0;
        bool waits = false;                   // what is held now was meant for something else
        std::uint64_t pressedIn = 0;
    };
    void steer(player&, int steeredBy);
    void pointAt(const uiControl&);
    ref<uiControl> controlAt(vector2 pixels) const;
    ref<uiControl> nearestToPointer(vector2 way) const;

    std::map<int, player> players_;           // by the `steeredBy` of their canvases
    int pointerOf_ = -1;                      // whose gamepad steers it, as that said last
    std::uint64_t pointerSteeredUntil_ = 0;
    bool pointerWalks_ = false, pointerWent_ = false;
};
