#include "abilities/powers/changeObjectsPositionPower.h"
#include "abilities/powers/powerAim.h"
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "damage/applyDamage.h"
#include "platform/navigation/navigationAgent.h"
#include "platform/physics/rigidBody.h"

void changeObjectsPositionPower::activatePower() {
    rayHit aimed;
    if (!powerEnabled || !playerTransform) return;
    if (!findAimed(*this, mainCameraTransform, layer, aimed)) return reportNothingThere(*this);
    if (powersManager) powersManager->createShootParticles();
    ref<sceneObject> target = applyDamage::getCharacterOrVehicle(aimed.object);
    if (!target && isDynamic(aimed.body)) target = &aimed.body->object();
    if (!target) return reportNothingThere(*this);

    transform& other = target->transform;
    const vector3 there = other.position(), here = playerTransform->position(), up = playerTransform->up();
    const vector3 normal = gravityManager ? gravityManager->getCurrentNormal() : vector3::up;
    rayHit ground;
    const bool floats = gravityManager && gravityManager->isZeroGravityModeOn();
    const auto findFloor = [&](vector3 from) { return !floats && findSolid(from, -normal, ground, endless, groundLayer, {&other, playerTransform}); };
    const vector3 newPlace = findFloor(there + normal * 0.2f) ? ground.point : there;       // feet may be a little below it
    const vector3 above = isDynamic(target->get<rigidBody>()) ? up : vector3();      // others would stay in the air
    other.setPosition(findFloor(here + up) ? ground.point + above : here);
    playerTransform->setPosition(newPlace);
    if (playerCameraTransform) playerCameraTransform->setPosition(newPlace);
    if (const auto agent = target->getBelow<navigationAgent>()) agent->resetPath();
}
