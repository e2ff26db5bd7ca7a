#include "weapons/thrown/throwObjectTrayectorySystem.h"
#include "blocks/getFrom.h"
#include "blocks/throwVelocity.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/shot.h"
#include "weapons/thrown/inside/throwerAimRay.h"
#include "weapons/thrown/launchedObjects.h"

void throwObjectTrayectorySystem::created() {
    if (!throwPosition) throwPosition = &object().transform;
    const auto bearer = object().getAbove<playerController>();
    if (!bearer) return;
    if (!playerControllerSceneObject) playerControllerSceneObject = &bearer->object();
    if (!playerCollider) playerCollider = bearer->getMainCollider();
    if (!playerCameraSceneObject) playerCameraSceneObject = bearer->getPlayerCameraSceneObject();
    if (!mainPlayerCamera) mainPlayerCamera = getFrom<playerCamera>(playerCameraSceneObject);
    if (!mainCameraTransform && mainPlayerCamera) mainCameraTransform = mainPlayerCamera->mainCameraTransform;
}

void throwObjectTrayectorySystem::instantiateObject() {
    if (!currentObjectToThrow && objectToThrow)
        setCurrentObjectToThrow(world().copy(objectToThrow, throwPosition->position(), throwPosition->rotation()));
}

void throwObjectTrayectorySystem::setCurrentObjectToThrow(ref<sceneObject> newObject) {
    if (newObject == currentObjectToThrow) return;
    if (const auto dropped = releaseObject()) run(restoreThrowerCollisionLater(dropped));
    currentObjectToThrow = newObject;
    if (!newObject) return;
    newObject->transform.setParent(throwPosition);
    newObject->transform.setPosition(throwPosition->position());
    newObject->setActive(true);
    if (const auto body = newObject->get<rigidBody>()) body->setKinematic(true);
    if (playerCollider)
        for (const auto& part : newObject->allBelow<collider>(true)) part->ignore(playerCollider);
}

void throwObjectTrayectorySystem::calculateThrowDirection() {
    const ray throwRay = throwerAimRay(checkIfLockedCameraActive, mainPlayerCamera, *mainCameraTransform, throwPosition->position());
    rayHit hit;
    if (castLineOfFire(throwRay, playerControllerSceneObject, hit, maxRaycastDistance, layerToCheckThrowObject))
        currentTargetPosition = hit.point;
    else if (useMaxDistanceWhenNoSurfaceFound) currentTargetPosition = throwRay.at(maxDistanceWhenNoSurfaceFound);
    else if (!targetPositionTransform) currentTargetPosition = throwRay.at(maxRaycastDistance);
    else {
        const transform& defaultTarget = *targetPositionTransform;
        const bool hasGround = castLineOfFire({defaultTarget.position(), -defaultTarget.up()}, playerControllerSceneObject, hit, endless,
                layerToCheckThrowObject);
        currentTargetPosition = hasGround ? hit.point : defaultTarget.position();
    }
}

ref<sceneObject> throwObjectTrayectorySystem::releaseObject() {
    const auto object = std::exchange(currentObjectToThrow, nullptr);
    if (!object) return {};
    object->transform.setParent({});
    if (const auto body = object->get<rigidBody>()) {
        body->setKinematic(false);
        if (const auto thrower = applyDamage::getPlayerControllerComponent(playerControllerSceneObject))
            giveOwnGravity(*object, arcUpAxis(playerControllerSceneObject, thrower->getCurrentNormal()));
    }
    return object;
}

/// It leaves through his body.
routine throwObjectTrayectorySystem::restoreThrowerCollisionLater(ref<sceneObject> object) {
    struct throwerCollisionRestorer {
        ref<sceneObject> thing;
        ref<collider> throwerCollider;

        ~throwerCollisionRestorer() {
            if (thing && throwerCollider)
                for (const auto& part : thing->allBelow<collider>(true)) part->ignore(throwerCollider, false);
        }
    } const guard{object, playerCollider};

    co_await seconds(1);
}

void throwObjectTrayectorySystem::throwObject() {
    instantiateObject();
    if (currentObjectToThrow && rotateObjectTowardThrowDirection) currentObjectToThrow->transform.lookAt(currentTargetPosition);
    const auto thrown = releaseObject();
    if (!thrown) return;
    const vector3 arcUp = arcUpAxis(playerControllerSceneObject, playerCameraSceneObject->transform.up());
    if (const auto body = thrown->get<rigidBody>())
        body->addForce(throwVelocity(thrown->transform.position(), currentTargetPosition, arcUp), forceMode::velocityChange);
    if (addLaunchObjectComponent)
        thrown->getOrAdd<launchedObjects>()->setCurrentPlayerAndCollider(playerControllerSceneObject, playerCollider);
    else run(restoreThrowerCollisionLater(thrown));
    if (addGrabbedObjectStateComponent) applyDamage::checkGravityRoomForGrabbedObject(thrown, playerControllerSceneObject);
}
