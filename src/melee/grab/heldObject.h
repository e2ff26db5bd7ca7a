#pragma once
#include "platform/physics/rigidBody.h"
#include "platform/scene/sceneObject.h"

class collider;

inline constexpr float fastestHeld = 15;       ///< What hangs far behind comes back no faster: it would hit like a shell.

/// A loose thing in somebody's power, and what it was before: `giveBack` makes it that again, however the hold ends. Whoever
/// holds something changes it through here only, and gives it back from `switchedOff()` too.
class heldObject {
public:
    struct terms {
        ref<sceneObject> holder;                        ///< Whom others ask to let go.
        std::string tag = "Untagged", layer = "Ignore Raycast";     ///< What it wears meanwhile.
        ref<sceneObject> whole;                         ///< The character or vehicle that it belongs to, if any: hears the remote events.
        bool isLimp = false;                            ///< That is a limp body: all its limbs change their layer.
        bool isVehicle = false;                         ///< Keeps tag, layer and its own gravity.
        ref<sceneObject> marker;                        ///< The part that was touched and stands for the thing.
        ref<collider> passes;                           ///< The holder's body, which it does not push.
        bool freezesRotation = false, hidesUseIcon = false, marksState = true;
        std::vector<std::string> remoteEventsOnGrab, remoteEventsOnDrop;
    };

    void take(ref<sceneObject> thing, terms how);       ///< What was held before is given back first.
    void giveBack();                                    ///< Also of a thing that is gone; nothing without one.

    bool isHeld() const { return holds_; }              ///< True until it is given back, also when the thing is gone.
    const ref<sceneObject>& thing() const { return thing_; }
    const ref<rigidBody>& body() const { return body_; }
    bool hasLostWhole() const { return holds_ && !(how_.whole && how_.whole->isActiveInScene()); }      ///< A limb of somebody who has left the scene.

private:
    void restoreLook(sceneObject& what, const terms& how) const;
    terms how_;
    ref<sceneObject> thing_;
    ref<rigidBody> body_;
    bool holds_ = false, wasInRoom_ = false, wasFrozen_ = false;
    axisLocks locks_;
    std::string tag_;
    int layer_ = 0, markerLayer_ = 0;
    std::vector<int> limbLayers_;
};
