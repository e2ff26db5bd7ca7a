#include "weapons/thrown/throwObjectTrayectorySystem.h"
#include "blocks/throwVelocity.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/platform.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/thrown/inside/throwView.h"
#include "weapons/thrown/launchedObjects.h"

void throwObjectTrayectorySystem::created() { if (!throwPosition) throwPosition = &object().transform; }
void throwObjectTrayectorySystem::instantiateObject() {
    if (!currentObjectToThrow && objectToThrow) setCurrentObjectToThrow(world().copy(objectToThrow, throwPosition->position(), throwPosition->rotation()));
}
void throwObjectTrayectorySystem::setCurrentObjectToThrow(ref<sceneObject> newObject) {
    currentObjectToThrow = newObject;
    if (!newObject) return;
    newObject->transform.setParent(throwPosition);
    newObject->transform.setPosition(throwPosition->position());
    newObject->setActive(true);
    if (const auto body = newObject->get<rigidBody>()) body->setKinematic(true);
    if (playerCollider) for (const auto& part : newObject->allBelow<collider>(true)) part->ignore(playerCollider);
}
void throwObjectTrayectorySystem::calculateThrowDirection() {
    const ray view = throwView(checkIfLockedCameraActive, mainPlayerCamera, *mainCameraTransform, throwPosition->position());
    rayHit met;
    if (castShot(view, playerControllerSceneObject, met, maxRaycastDistance, layerToCheckThrowObject)) currentTargetPosition = met.point;
    else if (useMaxDistanceWhenNoSurfaceFound) currentTargetPosition = view.at(maxDistanceWhenNoSurfaceFound);
    else {
        const transform& usual = *targetPositionTransform;
        const bool hasGround = castShot({usual.position(), -usual.up()}, playerControllerSceneObject, met, endless, layerToCheckThrowObject);
        currentTargetPosition = hasGround ? met.point : usual.position();
    }
}
void throwObjectTrayectorySystem::throwObject() {
    instantiateObject();
    const auto thrown = std::exchange(currentObjectToThrow, nullptr);
    if (!thrown) return;
    transform& own = thrown->transform;
    if (rotateObjectTowardThrowDirection) own.lookAt(currentTargetPosition);
    own.setParent({});
    if (const auto body = thrown->get<rigidBody>()) {
        body->setKinematic(false);
        if (const auto thrower = applyDamage::getPlayerControllerComponent(playerControllerSceneObject)) fallToward(*thrown, thrower->getCurrentNormal());
        body->addForce(throwVelocity(own.position(), currentTargetPosition, playerCameraSceneObject->transform.up()), forceMode::velocityChange);
    }
    if (addLaunchObjectComponent) thrown->getOrAdd<launchedObjects>()->setCurrentPlayerAndCollider(playerControllerSceneObject, playerCollider);
    if (addGrabbedObjectStateComponent) applyDamage::checkGravityRoomForGrabbedObject(thrown, playerControllerSceneObject);
}
