#pragma once
#include "blocks/timestamp.h"
#include "platform/math/math.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class rigidBody;

/// Falls under whoever stands on it, and comes back once it has lain still for a while. Its body is kinematic at first.
class fallingPlatform : public component {
public:
    float movementSpeed = 0;                       ///< On its way back, metres a second; its turning keeps pace.
    bool fallInTouch = false, fallInTime = false;  ///< At once; after `fallDelay` seconds.
    onlyWith(fallInTime) float fallDelay = 0;
    bool resetDelayInExit = false;  ///< Who steps off and on again has the whole time.
    float timeToBackInPosition = 0;
    float extraForceInFall = 0;                ///< Newtons, once.
    bool keepFallCheckOnFirstContact = false;  ///< It falls even if they have jumped off.
    ref<rigidBody> mainRigidbody;

    bool inside = false, platformFallen = false, movePlatformToPosition = false;
    float timeOnPlatform = 0, fallenTime = 0;
    vector3 originalPosition;
    rotation originalRotation;
    bool checkingToFallPlatform = false;

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    bool isTouchedByPlayer() const;
    void registerContact();
    void clearContact();
    void fall();
    bool hasFallEnded() const;
    bool hasFallenTooFar() const;
    void finishReturn();
    routine moveToOriginalPosition();
    routineSlot returnRoutine;
    ref<collider> solidCollider;
    timestamp fallStart;
};
