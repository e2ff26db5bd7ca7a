/*
 * Drives the body down along its own up axis, one push per physics step, until a ray finds ground
 * or, in zero gravity, finds nothing at all; activateAirAttackToLand starts this as the plunge
 * coroutine.
 */
#include "abilities/abilities/airAttackToLandSystem.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/queries.h"

void airAttackToLandSystem::start() {
    assignMissing(object(), mainPlayerController);
    if (!playerTransform) playerTransform = &object().transform;
}

void airAttackToLandSystem::activateAirAttackToLand() {
    cancelMovingPowers(*this);
    attackRoutine = plunge();
}

bool airAttackToLandSystem::isNearGround() const {
    const vector3 up = playerTransform->up();
    // The ray begins 0.2 above his position, so ground right at that position still lies ahead of
    // it. With a detect distance of 1 it reaches 0.8 below.
    return mainPlayerController->isPlayerOnGround()
            || castRay(playerTransform->position() + up * 0.2f, -up, minDistanceToDetectGround, raycastLayermask);
}

/// Without weight, and with nothing below, he would fly on for ever.
bool airAttackToLandSystem::leadsNowhere() const {
    return mainPlayerController->isPlayerOnZeroGravityMode()
            && !castRay(playerTransform->position(), -playerTransform->up(), endless, raycastLayermask);
}

routine airAttackToLandSystem::plunge() {
    if (!mainPlayerController || !playerTransform) co_return;
    {
        const scopedFlag inProcess(attackLandingInProcess, attackRoutine);
        eventOnStartAttack();
        while (!isNearGround() && !leadsNowhere()) {
            mainPlayerController->addExternalForce(-playerTransform->up() * downForceAmount);
            co_await afterPhysicsStep();
        }
        co_await nextFrame();
    }
    eventOnEndAttack();
}
