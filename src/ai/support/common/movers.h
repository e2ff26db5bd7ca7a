#pragma once
#include "ai/support/loadBalancing/LoadBalancedBehaviour.h"
#include "platform/reflection/event.h"
#include "platform/scene/transform.h"

// Small parts that move things. They do it in their turns, so that many of them can share the work.
namespace PlixModules::PlixCommonGameLibrary::Gameplay {

using PlixLoadBalancer::LoadBalancedBehaviour;
using PlixLoadBalancer::LoadBalancerType;

enum class Space { World, Self };

/// With delta time.
inline const PlixLoadBalancer::LoadBalancerConfig everyFrame{LoadBalancerType::EveryXFrames, 0, true};

/// Signals once, after a while, and goes.
class TimedSignal : public LoadBalancedBehaviour {
public:
    float invokeAfter = 1;  ///< Seconds.
    event<> signal;

    PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override { return everyFrame; }

private:
    void LoadBalancedUpdate(float deltaTime) override;
    float elapsed = 0;
};

class TransformRotate : public LoadBalancedBehaviour {
public:
    vector3 axis;
    float angle = 0;  ///< Degrees a second.
    Space relativeTo = Space::Self;
    PlixLoadBalancer::LoadBalancerConfig loadBalancerConfig = everyFrame;  ///< Without delta times it turns backwards.

    PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override { return loadBalancerConfig; }

private:
    void LoadBalancedUpdate(float deltaTime) override;
};

class TransformTranslate : public LoadBalancedBehaviour {
public:
    vector3 translation;  ///< Metres a second.
    Space space = Space::Self;
    PlixLoadBalancer::LoadBalancerConfig loadBalancerConfig = everyFrame;  ///< Without delta times it moves backwards.

    PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override { return loadBalancerConfig; }

private:
    void LoadBalancedUpdate(float deltaTime) override;
};

/// Keeps something in the middle of others.
class SetPositionToAverage : public LoadBalancedBehaviour {
public:
    ref<transform> transformToSetPosition;  ///< None: itself.
    std::vector<ref<transform>> transforms;
    PlixLoadBalancer::LoadBalancerConfig loadBalancerConfig;

    PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override { return loadBalancerConfig; }

private:
    void created() override {
        if (!transformToSetPosition) transformToSetPosition = &object().transform;
    }

    void LoadBalancedUpdate(float deltaTime) override;
};

/// Lets something follow smoothly; itself, if nothing else is named.
class InterpolateTransform : public LoadBalancedBehaviour {
public:
    ref<transform> interpolatedTransform, targetTransform;
    bool lerpPosition = true, lerpRotation = true;
    float positionLerpSpeed = 10, rotationLerpSpeed = 10;  ///< Shares of the way a second.

    PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override {
        return {"Transforms interpolation", LoadBalancerType::EveryXFrames, 0};
    }

protected:
    void created() override {
        if (!interpolatedTransform) interpolatedTransform = &object().transform;
    }

    void LoadBalancedUpdate(float deltaTime) override;
    virtual void SetViewTransformPosition(float deltaTime);
    virtual void SetViewTransformRotation(float deltaTime);
};

/// Follows smoothly itself, in each frame.
class InterpolatedTransformVelocityWIP : public component {
public:
    ref<transform> transformToFollow;
    bool lerpPosition = true, lerpRotation = true;
    int positionLerpSpeed = 10, rotationLerpSpeed = 10;

protected:
    void frame() override;
    virtual void SetViewTransformPosition(ref<transform> followTarget, float deltaTime);
    virtual void SetViewTransformRotation(ref<transform> followTarget, float deltaTime);
};

/// Takes what one sees of a thing out of it, so that it can follow smoothly.
class SceneObjectViewHandler : public component {
public:
    std::vector<ref<sceneObject>> viewSceneObjects;
    ref<InterpolateTransform> interpolateTransform;  ///< Switched on once there is something to move.

    const ref<sceneObject>& ViewSceneObject() const { return viewSceneObject; }

protected:
    virtual void CreateViewObject();
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    ref<sceneObject> viewSceneObject;
};

}
