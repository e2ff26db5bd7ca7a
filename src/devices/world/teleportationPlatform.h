#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"
#include "platform/scene/transform.h"

class setGravity;

/// Sends who stands on it to another one.
class teleportationPlatform : public component {
public:
    bool teleportEnabled = true;
    ref<transform> platformToMove;  ///< The other one.
    layerMask layermask{1};         ///< What one can stand on there.
    bool checkIfPlayer = false;     ///< Things stay.
    ref<sceneObject> objectInside;
    bool useButtonToActivate = false;  ///< Using it sends them; otherwise events do.
    // What this one does to those who arrive
    bool setGravityDirection = false;
    ref<setGravity> setGravityManager;
    bool setObjectRotation = false;
    bool setFullObjectRotation = false;  ///< Not only about their own up.
    ref<transform> objectRotationTransform;
    bool callEventOnTeleport = false;
    onlyWith(callEventOnTeleport) event<> eventOnTeleport;
    bool callEventOnEveryTeleport = false;  ///< Not only the first time.
    bool eventCalled = false;
    ref<teleportationPlatform> platformToMoveManager;

    /// Sends who uses it, not who came first.
    void setCurrentUser(ref<sceneObject> user) {
        if (zoneOccupants.has(user)) objectInside = user;
    }

    void activateDevice() {
        if (teleportEnabled && useButtonToActivate) activateTeleport();
    }

    void activateTeleport();
    void sendObject(ref<sceneObject> traveller);  ///< Brings it here.

    void setTeleportEnabledState(bool state) { teleportEnabled = state; }

protected:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    void updateObjectInside();
    occupants zoneOccupants;
};
