#pragma once
#include "ai/support/loadBalancing/LoadBalancedBehaviour.h"
#include "platform/reflection/event.h"
#include "platform/scene/transform.h"

class rigidBody;

namespace PlixVorhalAI {

using PlixModules::PlixLoadBalancer::LoadBalancedBehaviour, PlixModules::PlixLoadBalancer::LoadBalancerType;

/// The limp body that takes a character's place when he dies. It is made with him and sleeps until then. Its objects must
/// stand in the order of his own, which come first: the poses are handed over one by one.
struct RagdollCreator {
    ref<sceneObject> ragdollTemplate;  ///< None: he leaves nothing behind.
    ref<transform> sourceRoot;         ///< The living one.

    void Initialize();
    ref<sceneObject> Create(vector3 velocity = {}, vector3 scale = vector3::one);
    void ApplyPointForce(vector3 totalForce, vector3 forceSourcePoint, float forceRadius);  ///< Shared by its parts, the nearest get most.

    const ref<sceneObject>& Ragdoll() const { return ragdoll; }

private:
    ref<sceneObject> ragdoll;
    std::vector<ref<transform>> rootTransforms, ragdollTransforms;
    std::vector<ref<rigidBody>> rigidbodies;
};

class DestroySceneObjectAfter : public LoadBalancedBehaviour {
public:
    float destroyAfter = 3.4028235e38f;  ///< Seconds from its creation.

private:
    void created() override;
    void LoadBalancedUpdate(float) override;
    double creationTime = 0;
};

/// Takes a body out of the simulation once it lies still: many of them cost nothing.
class DisableRigidbodyOnSleep : public LoadBalancedBehaviour {
public:
    int forceDisableAfter = 20;    ///< Seconds, whether it lies still or not; below 0: never.
    bool removeRigidbody = false;  ///< Otherwise it becomes kinematic.
    bool removeColliders = false;
    event<> onRigidbodySleep;

    PlixModules::PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override {
        return {LoadBalancerType::EveryXFrames, 0, true};
    }

private:
    void created() override;
    void LoadBalancedUpdate(float deltaTime) override;
    ref<rigidBody> rb;
    float elapsedTime = 0;
};

/// The same with all bodies on its object and below.
class DisableRigidbodiesOnSleep : public LoadBalancedBehaviour {
public:
    int forceDisableAfter = 20;
    bool removeRigidbody = false, removeColliders = false;
    event<> onAllRigidbodiesSleep;

    PlixModules::PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override {
        return {"DisableRigidbodiesOnSleep", LoadBalancerType::EveryXFrames, 0, true};
    }

private:
    void created() override;
    void LoadBalancedUpdate(float deltaTime) override;
    std::vector<ref<rigidBody>> rigidbodies;
    float elapsedTime = 0;
};

}
