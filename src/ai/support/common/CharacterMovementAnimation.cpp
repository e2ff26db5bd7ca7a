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
    hasPreviousPose = false;  // it may be put elsewhere before its first turn
    LoadBalancedBehaviour::switchedOn();
}

void CharacterMovementAnimation::LoadBalancedUpdate(float) {
    const float elapsed = PlixUtilities::EngineTime::DeltaTime();
    if (elapsed <= 0 || !animator || !transformToCalcVelocityFrom) return;
    const transform& body = *transformToCalcVelocityFrom;
    const vector3 previousPosition = std::exchange(lastPos, body.position()), previousDirection = std::exchange(lastDir, body.forward());
    if (!std::exchange(hasPreviousPose, true)) return;

    const float angle = signedAngle(lastDir, previousDirection, body.up());
    currentRotation = lerp(currentRotation, angle / elapsed * rotationMul, elapsed * rotationDeltaSpeed);
    const vector2 velocity = VectorUtilities::ToVector2(movementMul * (lastPos - previousPosition) / elapsed);
    const bool turnsOnTheSpot = dot(velocity, velocity) <= 0.1f && std::fabs(currentRotation) > 0.5f;  // the blend never quite ends
    animator->setBool("rotating", turnsOnTheSpot);
    if (turnsOnTheSpot) animator->setFloat("rotation", -currentRotation);
    else updateMovementBlend(velocity, elapsed);
}

void CharacterMovementAnimation::updateMovementBlend(vector2 horizontalVelocity, float elapsed) {
    const transform& body = *transformToCalcVelocityFrom;
    const vector2 target{dot(VectorUtilities::ToVector2(body.right()), horizontalVelocity),
            dot(VectorUtilities::ToVector2(body.forward()), horizontalVelocity)};
    currentVelocity = lerp(currentVelocity, target, elapsed * velocityDeltaSpeed);
    animator->setFloat("x", currentVelocity.x);
    animator->setFloat("y", currentVelocity.y);
}

}
