#pragma once
#include "platform/scene/component.h"

class collider;
class rigidBody;
class soundClip;
class soundSource;

/// The empty case of a shot.
class weaponShellSystem : public component {
public:
    ref<rigidBody> mainRigidbody;
    ref<collider> mainCollider;
    ref<soundSource> mainAudioSource;
    bool addRandomRotationToShells = true;
    vector2 randomRotationXRange{-20, 20}, randomRotationYRange{-20, 20}, randomRotationZRange{-20, 20};
    float randomRotationMultiplier = 0;

    void setShellValues(vector3 forceDirection, ref<collider> playerCollider, ref<soundClip> clipToUse);
};
