#include "vehicles/driving/sphereController.h"
#include "blocks/forceModes.h"
#include "platform/physics/queries.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"

void sphereController::updateMotion() {
    currentSpeed = length(mainRigidbody->velocity());
    moveInput = view().forward() * verticalAxis + view().right() * horizontalAxis;
    if (!isBraking() && currentSpeed <= settings.maxForwardSpeed * boostInput)
        mainRigidbody->addForce(moveInput * (settings.moveSpeedMultiplier * boostInput));
    const vector3 center = (vehicleParts.chassis ? *vehicleParts.chassis : object()).transform.position();
    const float rayLength = vehicleGravityControlManager ? vehicleGravityControlManager->settings.rayDistance : 1;
    rayHit hit;
    anyOnGround = findSolid(center, -normal, hit, rayLength, settings.layer, {&object().transform});
    if (isBraking() || pendingBrakeTime > 0) brake(isBraking() ? frameTime() : std::min(pendingBrakeTime, frameTime()));
    else if (!driving) brake(frameTime() * 0.3f);  // left rolling it comes to rest not far away
    pendingBrakeTime = 0;
}

/// The speed along the view's up stays: it goes on falling.
void sphereController::brake(float time) {
    if (!anyOnGround) return;
    const vector3 velocity = mainRigidbody->velocity(), up = vCamera ? vCamera->object().transform.up() : normal;
    mainRigidbody->setVelocity(lerp(velocity, up * dot(velocity, up), clamp01(time * settings.brakeForce)));
}

void sphereController::applyJump() { addForceAtOnce(*mainRigidbody, normal * settings.jumpPower, forceMode::acceleration); }
