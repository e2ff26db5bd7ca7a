#pragma once
#include "blocks/timestamp.h"
#include "platform/physics/forceMode.h"
#include "platform/reflection/liveFlag.h"
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class checkCollisionType;
class launchedObjects;
class otherPowers;
class particles;
class rigidBody;

/// Two uses mark two things, which are then drawn together until they touch, or for a while.
class joinObjectsPower : public component {
public:
    bool powerEnabled = true;
    ref<otherPowers> powersManager;
    float joinObjectsForce = 40;  ///< For each kilogram.
    layerMask layer = layersCalled("Can Be Hit");
    ref<transform> mainCameraTransform;
    ref<sceneObject> impactParticles;    ///< The mark on each.
    ref<sceneObject> playerSceneObject;  ///< The attacker when they hurt somebody.
    float timeToRemoveJoin = 5;
    float extraForceOnVehicles = 1;
    bool useForceMode = false;
    forceMode forceModeObject1 = forceMode::force, forceModeObject2 = forceMode::force;

    /// One of the two: a character or a vehicle as a whole.
    struct joinedObject {
        ref<transform> joinObject;
        vector3 joinPosition;  ///< Where it was hit, in its own space: its place if no force can move it.
        bool joinKinematic = false, isVehicle = false, usedGravity = false;
        ref<sceneObject> joinParticles;
        ref<particles> sparks;
        ref<rigidBody> currentRigidbody;
        ref<checkCollisionType> currentCheckCollisionType;
        ref<launchedObjects> impactDamage;

        vector3 position() const { return joinKinematic ? joinObject->pointToWorld(joinPosition) : joinObject->position(); }
    };

    std::vector<joinedObject> marked;  ///< Those marked so far.
    liveFlag joinObjects;              ///< They are drawn together.

    void activatePower();
    void addForce(vector3 force, ref<rigidBody> rigidbodyAffected, forceMode forceModeToUsse, bool isVehicle);
    void removeObjectsjoin();

protected:
    void step() override;
    void switchedOff() override;

private:
    void addAimedObject(const struct rayHit&);
    void join();
    void prepareForPull(joinedObject& one, const joinedObject& other);
    void pull(joinedObject& one, const joinedObject& other, forceMode);
    timestamp lastTimeJoined;
};
