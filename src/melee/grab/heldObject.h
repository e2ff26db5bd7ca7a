#pragma once
#include "platform/physics/rigidBody.h"
#include "platform/scene/sceneObject.h"

class collider;

inline constexpr float maxHeldSpeed = 15;  ///< What hangs far behind comes back no faster: it would hit like a shell.

/// A loose thing in somebody's power, and what it was before: `release` makes it that again, however the hold ends. Whoever
/// holds something changes it through here only, and releases it in `switchedOff()` too.
class heldObject {
public:
    struct holdSettings {
        ref<sceneObject> holder;                                 ///< Whom others ask to let go.
        std::string tag = "Untagged", layer = "Ignore Raycast";  ///< What it wears meanwhile.
        ref<sceneObject> owner;         ///< The character or vehicle that it belongs to, or the thing itself: hears the remote events.
        bool isRagdoll = false;         ///< The owner is limp: all his limbs change their layer.
        bool isVehicle = false;         ///< Keeps tag, layer and its own gravity.
        ref<sceneObject> grabHandle;    ///< The part that stands for it, to whoever grabs.
        ref<collider> ignoredCollider;  ///< The holder's body, which it does not push.
        bool freezesRotation = false, hidesUseIcon = false, addsGrabbedObjectState = true;
        std::vector<std::string> remoteEventsOnGrab, remoteEventsOnDrop;
    };

    void hold(ref<sceneObject> object, holdSettings newSettings);  ///< What was held before is released first.
    void release();                                                ///< Also of a thing that is gone; nothing without one.

    bool isHeld() const { return isHeld_; }  ///< Until `release`, also when the thing is gone.

    const ref<sceneObject>& object() const { return object_; }

    const ref<rigidBody>& body() const { return body_; }

    /// Whoever it belongs to has left the scene.
    bool hasLostOwner() const { return isHeld_ && !(settings_.owner && settings_.owner->isActiveInScene()); }

private:
    void restoreTagAndLayer(sceneObject& released, const holdSettings& oldSettings) const;
    holdSettings settings_;
    ref<sceneObject> object_;
    ref<rigidBody> body_;
    bool isHeld_ = false, releasedInZeroGravity_ = false, wasRotationFrozen_ = false;
    axisLocks previousLocks_;
    std::string previousTag_;
    int previousLayer_ = 0, previousHandleLayer_ = 0;
    std::vector<int> previousLimbLayers_;
};
