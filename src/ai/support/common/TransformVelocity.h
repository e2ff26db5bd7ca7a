#pragma once
#include "ai/support/loadBalancing/LoadBalancerConfig.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

enum class VelocityType { Direct, Smoothed, Lerped };

/// Measures how fast something moves, in up to three ways, each at its own pace.
class TransformVelocity : public component {
public:
    ref<::transform> transformToCalcVelocityFrom;  ///< None: its own object.
    bool calculateVelocity = true, calculateSmoothVelocity = false, calculateLerpedVelocity = false;
    float velocitySmoothingSpeed = 10;  ///< By how much the smoothed one may change in a second.
    float velocityLerpSpeed = 10;       ///< Share of the difference that the interpolated one makes up for in a second.
    PlixLoadBalancer::LoadBalancerConfig velocityLbc{PlixLoadBalancer::LoadBalancerType::EveryXFrames, 0, true};
    PlixLoadBalancer::LoadBalancerConfig smoothVelocityLbc = velocityLbc, lerpVelocityLbc = velocityLbc;
    VelocityType selectedVelocity = VelocityType::Direct;

    vector3 Velocity() const { return velocity; }  ///< Metres a second.

    vector3 SmoothedVelocity() const { return smoothedVelocity; }

    vector3 LerpedVelocity() const { return lerpedVelocity; }

    vector3 SelectedVelocity() const;

private:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    void CalculateVelocity(float dt);
    void CalculateSmoothedVelocity(float dt);
    void CalculateLerpedVelocity(float dt);

    struct sample {
        vector3 position;
        bool isTaken = false;  // taken at the first turn: who comes out of a pool is put elsewhere before
    };

    bool CalcVel(vector3& outVelocity, sample& previous, float deltaTime) const;  // whether it has moved
    sample lastPos, lastPosSmooth, lastPosLerp;
    vector3 velocity, smoothedVelocity, lerpedVelocity;
};

}
