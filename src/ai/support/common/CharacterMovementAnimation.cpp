#include "ai/support/common/CharacterMovementAnimation.h"
#include "ai/support/tools/EngineTime.h"
#include "ai/support/tools/Utilities.h"
#include "platform/animation/animator.h"

namespace PlixModules::PlixCommonGameLibrary::Animation {

using PlixUtilities::VectorUtilities;

void CharacterMovementAnimation::created() {
    if (!animator) animator = object().get<::animator>();
    if (!transformToCalcVelocityFrom) transformToCalcVelocityFrom = &object().transform;
}
void CharacterMovementAnimation::switchedOn() {
    hasSeen = false;                           // it may be put elsewhere before its first turn
    LoadBalancedBehaviour::switchedOn();
}
void CharacterMovementAnimation::LoadBalancedUpdate(float) {
    const float passed = PlixUtilities::EngineTime::DeltaTime();
    if (passed <= 0 || !animator || !transformToCalcVelocityFrom) return;
    const transform& moved = *transformToCalcVelocityFrom;
    const vector3 wasAt = std::exchange(lastPos, moved.position()), looked = std::exchange(lastDir, moved.forward());
    if (!std::exchange(hasSeen, true)) return;

    const float angle = signedAngle(lastDir, looked, moved.up());
    currentRotation = lerp(currentRotation, angle / passed * rotationMul, passed * rotationDeltaSpeed);
    const vector2 velocity = VectorUtilities::ToVector2(movementMul * (lastPos - wasAt) / passed);
    const bool turnsOnTheSpot = dot(velocity, velocity) <= 0.1f && std::fabs(currentRotation) > 0.5f;  // the blend never quite ends
    animator->setBool("rotating", turnsOnTheSpot);
    if (turnsOnTheSpot) animator->setFloat("rotation", -currentRotation);
    else show(velocity, passed);
}
void CharacterMovementAnimation::show(vector2 groundVelocity, float passed) {
    const transform& moved = *transformToCalcVelocityFrom;
    const vector2 target{dot(VectorUtilities::ToVector2(moved.right()), groundVelocity), dot(VectorUtilities::ToVector2(moved.forward()), groundVelocity)};
    currentVelocity = lerp(currentVelocity, target, passed * velocityDeltaSpeed);
    animator->setFloat("x", currentVelocity.x);
    animator->setFloat("y", currentVelocity.y);
}

}
