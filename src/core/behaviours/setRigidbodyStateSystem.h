#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class rigidBody;

/// Lets a set of bodies go, pushes them or blows them apart.
class setRigidbodyStateSystem : public component {
public:
    std::vector<ref<sceneObject>> rigidbodyList;
    ::forceMode forceMode = ::forceMode::force;
    float forceAmount = 0;
    float explosionRadius = 0, explosioUpwardAmount = 0;

    void setKinematicState(bool state);            ///< Makes them dynamic, whatever `state` says.
    void addForce(ref<transform> forceDirection);  ///< Along its up axis.
    void addExplosiveForce(ref<transform> explosionCenter);
    void addForceToThis(ref<transform> forceDirection);

private:
    static ref<rigidBody> makeDynamic(ref<sceneObject>);
};
