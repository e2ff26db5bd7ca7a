#pragma once
#include "ai/support/loadBalancing/LoadBalancedBehaviour.h"

class animator;

namespace PlixModules::PlixCommonGameLibrary::Animation {

/// Shows how a character moves and turns, whoever moves him: tells his animator "x", "y", "rotation" and "rotating".
class CharacterMovementAnimation : public PlixLoadBalancer::LoadBalancedBehaviour {
public:
    ref<::animator> animator;                    ///< None: its object's.
    ref<transform> transformToCalcVelocityFrom;  ///< Whose motion counts; none: its object's.
    float velocityDeltaSpeed = 10;               ///< How quickly the shown velocity follows, a second.
    float movementMul = 1;
    float rotationDeltaSpeed = 5;
    float rotationMul = 1;

    vector2 CurrentVelocity() const { return currentVelocity; }  ///< To the right and forward, metres a second.

    PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const override {
        return {PlixLoadBalancer::LoadBalancerType::EveryXFrames, 0};
    }

private:
    void created() override;
    void switchedOn() override;
    void LoadBalancedUpdate(float) override;
    void updateMovementBlend(vector2 horizontalVelocity, float elapsed);
    vector3 lastPos, lastDir;
    bool hasPreviousPose = false;
    vector2 currentVelocity;
    float currentRotation = 0;  // degrees a second
};

}
