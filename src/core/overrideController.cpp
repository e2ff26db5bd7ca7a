#include "core/overrideController.h"
#include "blocks/forceModes.h"
#include "blocks/assignMissing.h"
#include "blocks/reparent.h"
#include "character/gravity/parentAssignedSystem.h"
#include "damage/applyDamage.h"
#include "input/overrideInputManager.h"
#include "platform/physics/collision.h"
#include "platform/physics/queries.h"

void overrideController::created() { assignMissing(object(), mainRigidbody, overrideInput); }

void overrideController::step() {
    if (!mainRigidbody || !overrideCameraTransform) return;
    if (!mainRigidbody->useGravity) mainRigidbody->addForce(currentNormal * -length(worldGravity()), forceMode::acceleration);
    if (controllerEnabled) updateGroundAndInput();
    const vector3 force = moveInput * (onGround ? moveSpeedMultiplier : airControlAmount);
    if (std::exchange(externalForceActivated, false)) {
        onGround = false;
        addForceAtOnce(*mainRigidbody, externalForceValue, forceMode::acceleration);
        mainRigidbody->addForce(force);
    } else if (onGround) moveOnGround(runActive ? force * runSpeed : force);
    else mainRigidbody->addForce(force);
}

void overrideController::updateGroundAndInput() {
    rayHit ground;
    onGround = raycastPosition && findSolid(raycastPosition->position(), -raycastPosition->up(), ground, raycastDistance, layerMask);
    if (onGround) lastTimeOnGround.setToNow();
    const vector2 axisValues = overrideInput ? overrideInput->getCustomMovementAxis() : vector2();
    const transform& view = *overrideCameraTransform;
    if (braking) {
        const vector3 velocity = mainRigidbody->velocity(), verticalVelocity = view.up() * dot(velocity, view.up());
        mainRigidbody->setVelocity(lerp(velocity, verticalVelocity, clamp01(frameTime() * brakeForce)));
    }
    moveInput = view.forward() * axisValues.y + view.right() * axisValues.x;
}

void overrideController::moveOnGround(vector3 push) {
    currentSpeed = length(mainRigidbody->velocity());
    const vector3 change = push * (frameTime() / 0.02f);  // meant for steps of 0.02 s, which are shorter in slow motion
    if (!useAngularVelocity) return mainRigidbody->addForce(change, forceMode::velocityChange);
    if (push == vector3()) return;
    transform& body = object().transform;
    const rotation targetRotation = rotation::looking(cross(push, overrideCameraTransform->up()), body.up());
    body.setRotation(slerp(body.rotation(), targetRotation, frameTime() * angularVelocityRotationLerpSpeed));
    mainRigidbody->setAngularVelocity(body.directionToWorld({0, 0, -angularVelocityRotationSpeed}));
    if (applyForceOnAngularVelocity) mainRigidbody->addForce(change * forceMultiplierOnAngularVelocity, forceMode::velocityChange);
}

void overrideController::inputJump() {
    if (!canJump || !onGround || lastTimeOnGround.hasElapsed(timeToJumpOnCollidingExit)) return;
    externalForceValue = overrideCameraTransform->up() * jumpPower;
    externalForceActivated = true;
}

void overrideController::inputImpulse() {
    if (!canImpulse || !lastTimeImpulse.hasElapsed(impulseCoolDown)) return;
    lastTimeImpulse.setToNow();
    const vector3 direction =
            length(moveInput) < 0.1f && overrideCameraParentTransform ? overrideCameraParentTransform->forward() : normalized(moveInput);
    externalForceValue = direction * impulseForce;
    externalForceActivated = true;
}

void overrideController::inputSetBrakeState(bool state) { braking = state && onGround; }

void overrideController::inputRunState(bool state) {
    if (canRun) runActive = state;
}

/// The velocity stays: a thing that was carried goes on as fast.
void overrideController::changeControllerState(bool state) {
    braking = runActive = externalForceActivated = false;
    moveInput = {};
    controllerEnabled = state;
    if (mainRigidbody) mainRigidbody->setKinematic(!state);
}

void overrideController::setCurrentNormal(vector3 newNormal) {
    currentNormal = newNormal;
    if (mainRigidbody) mainRigidbody->setUseGravity(currentNormal == vector3::up);
}

void overrideController::setControllerMesh(ref<sceneObject> newControllerMesh) {
    controllerMesh = newControllerMesh;
    attachToCarrier(&controllerMesh->transform, controllerMeshParent);
    if (!controllerMesh->get<parentAssignedSystem>())
        (addedParentLink = controllerMesh->add<parentAssignedSystem>())->assignParent(&object());
}

void overrideController::removeControllerMesh() {
    const auto thing = std::exchange(controllerMesh, nullptr);
    if (!thing) return;
    attachToCarrier(&thing->transform, nullptr);
    world().destroyNow(addedParentLink);
}

void overrideController::collisionEntered(const collision& hit) {
    const float speed = length(hit.relativeVelocity);
    if (!damageObjectsEnabled || speed <= collisionForceLimit || hit.contacts.empty()) return;
    applyDamage::checkHealth(hit.otherObject,
            withHitSettings({.damageAmount = speed * damageObjectsMultiplier,
                    .fromDirection = hit.contacts[0].normal,
                    .damagePosition = hit.contacts[0].point,
                    .attacker = &object(),
                    .projectile = &object(),
                    .searchClosestWeakSpot = true}));
}
