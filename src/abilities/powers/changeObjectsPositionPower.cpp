#include "abilities/powers/changeObjectsPositionPower.h"
#include "abilities/powers/powerAim.h"
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "damage/applyDamage.h"
#include "platform/navigation/navigationAgent.h"
#include "platform/physics/rigidBody.h"

void changeObjectsPositionPower::activatePower() {
    rayHit aimHit;
    if (!powerEnabled || !playerTransform) return;
    if (!findAimed(*this, mainCameraTransform, layer, aimHit)) return reportNothingThere(*this);
    if (powersManager) powersManager->createShootParticles();
    ref<sceneObject> target = applyDamage::getCharacterOrVehicle(aimHit.object);
    if (!target && isDynamic(aimHit.body)) target = &aimHit.body->object();
    if (!target) return reportNothingThere(*this);

    transform& targetTransform = target->transform;
    const vector3 targetPosition = targetTransform.position(), ownPosition = playerTransform->position(), up = playerTransform->up();
    const vector3 normal = gravityManager ? gravityManager->getCurrentNormal() : vector3::up;
    rayHit ground;
    const bool isWeightless = gravityManager && gravityManager->isZeroGravityModeOn();
    const auto findFloor = [&](vector3 from) {
        return !isWeightless && findSolid(from, -normal, ground, endless, groundLayer, {&targetTransform, playerTransform});
    };
    const vector3 newOwnPosition =
            findFloor(targetPosition + normal * 0.2f) ? ground.point : targetPosition;  // feet may be a little below it
    const vector3 dropOffset = isDynamic(target->get<rigidBody>()) ? up : vector3();    // others would stay in the air
    targetTransform.setPosition(findFloor(ownPosition + up) ? ground.point + dropOffset : ownPosition);
    playerTransform->setPosition(newOwnPosition);
    if (playerCameraTransform) playerCameraTransform->setPosition(newOwnPosition);
    if (const auto agent = target->getBelow<navigationAgent>()) agent->resetPath();
}
