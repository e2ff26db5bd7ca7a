// What is carried in the hands: where it hangs, how its bearer walks, and what he bumps with meanwhile.
#include "abilities/powers/otherPowers.h"
#include "blocks/reparent.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"
#include "weapons/manager/playerWeaponsManager.h"

static constexpr float never = std::numeric_limits<float>::infinity();

// Taken and let go

void grabObjects::grabPhysicalObject(const grabPhysicalObjectSystem::grabPhysicalObjectInfo& newGrabPhysicalObjectInfo) {
    carryInfo = newGrabPhysicalObjectInfo;
    currentPhysicalObjectGrabbed = carryInfo.objectToGrab;
    IKSystemEnabledOnCurrentGrabbedObject = carryInfo.IKSystemEnabled;
    const bool firstPerson = isFirstPersonActive();
    if (weaponsManager) {
        carryingWeaponsPreviously = carryingWeaponsPreviously || weaponsManager->isUsingWeapons();
        weaponsManager->setCarryingPhysicalObjectState(true);
        weaponsManager->checkIfDisableCurrentWeapon();
    }
    checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    removeCurrentPhysicalObjectToGrabFound(currentPhysicalObjectGrabbed);
    if (!firstPerson) {
        if (powersManager && powersManager->aimingInThirdPerson) powersManager->deactivateAimMode();
        if (grabbedObjectCursor) grabbedObjectCursor->setActive(false);
    }
    grabeObjectColliderList = currentPhysicalObjectGrabbed->allBelow<collider>(true);
    ignoreCollisions(grabeObjectColliderList, true);
    if (const auto box = grabbedObjectClonnedCollider(); box && currentGrabPhysicalObjectSystem) {
        box->object().setActive(true);
        box->setSize(currentGrabPhysicalObjectSystem->colliderScale);
        box->setCenter(currentGrabPhysicalObjectSystem->colliderOffset);
        setGrabbedObjectClonnedColliderEnabledState(true);
    }
    if (const auto body = currentPhysicalObjectGrabbed->get<rigidBody>()) body->setKinematic(true);
    attachCarriedObject(firstPerson);
    setCarryingGait(true);
    if (const auto room = gravityManager ? gravityManager->getCurrentZeroGravityRoom() : nullptr)
        room->removeObjectFromRoom(currentPhysicalObjectGrabbed);
}

/// Also when the thing is gone.
void grabObjects::dropPhysicalObject() {
    const auto thing = std::exchange(currentPhysicalObjectGrabbed, nullptr);
    currentReferencePosition = {};
    stopTranslatePhysicalObject();
    setCarryingGait(false);
    setHandsOnObject(false);
    IKSystemEnabledOnCurrentGrabbedObject = carryObjectOutOfPlayerBody = false;
    setGrabbedObjectClonnedColliderEnabledState(false);
    if (grabbedObjectClonnedColliderTransform) grabbedObjectClonnedColliderTransform->object().setActive(false);
    if (weaponsManager) weaponsManager->setCarryingPhysicalObjectState(false);
    if (thing) {
        reparentKeepingSize(&thing->transform, {});
        // a thrown one is away
        if (!mainGrabbedObjectMeleeAttackSystem || !mainGrabbedObjectMeleeAttackSystem->objectThrown) moveIntoFreeSpace(*thing);
        if (const auto body = thing->get<rigidBody>()) {
            body->setKinematic(false);
            body->setVelocity(platformVelocity());
        }
    }
    if (const auto parent = std::exchange(transformParentToCarryObjectOutOfPlayerBody, nullptr)) world().destroy(&parent->object());
    const auto objectColliders = std::exchange(grabeObjectColliderList, {});
    if (object().isActiveInScene()) run(dropObjectRoutine(thing, objectColliders));
    else ignoreCollisions(objectColliders, false);
}

vector3 grabObjects::platformVelocity() const {
    const auto body = object().get<rigidBody>();
    return body ? body->platformVelocity() : vector3();
}

/// An event of the drop may put this weapon in the hand while the fighter still has the older one.
void grabObjects::equipMeleeWeapon() {
    const auto grabbable = currentGrabPhysicalObjectSystem;
    if (!mainGrabbedObjectMeleeAttackSystem || !grabbable || !grabbable->useMeleeAttackSystem) return;
    unequipMeleeWeapon();
    mainGrabbedObjectMeleeAttackSystem->setNewGrabPhysicalObjectSystem(grabbable);
    mainGrabbedObjectMeleeAttackSystem->setNewGrabPhysicalObjectMeleeAttackSystem(grabbable->mainGrabPhysicalObjectMeleeAttackSystem);
    if (currentGrabPhysicalObjectSystem == grabbable) currentReferencePosition = referencePoseOf(*grabbable, isFirstPersonActive());
}

void grabObjects::unequipMeleeWeapon() {
    if (isCarryingMeleeWeapon()) mainGrabbedObjectMeleeAttackSystem->removeGrabPhysicalObjectMeleeAttackSystem();
}

/// What they hold stays behind and falls.
void grabObjects::removedFromScene() {
    if (carryingPhysicalObject && !world().isClearing()) releaseObject();
}

/// It leaves his arms before he bumps into it, and he takes up his weapon again, as soon as nothing else needs his hands.
routine grabObjects::dropObjectRoutine(ref<sceneObject> thing, std::vector<ref<collider>> objectColliders) {
    struct bearerCollisionRestorer {
        grabObjects& grabber;
        ref<sceneObject> thing;
        std::vector<ref<collider>> objectColliders;

        ~bearerCollisionRestorer() {
            const bool isHeldOtherwise = thing && grabber.isHeldByBearer(*thing);  // he has taken it another way, which ends by itself
            if (!grabber.isCarriedAgain(objectColliders)) grabber.ignoreCollisions(objectColliders, false, !isHeldOtherwise);
        }
    };

    {
        const bearerCollisionRestorer guard{*this, std::move(thing), std::move(objectColliders)};
        co_await seconds(0.5);
    }
    co_await until([this] {
        if (carryingPhysicalObject || !playerControllerManager) return true;
        const playerController& controller = *playerControllerManager;
        const bool swimsGlidesOrClimbs =
                controller.isSwimModeActive() || controller.isSlowFallExternallyActive() || controller.isLadderFound();
        return controller.canPlayerRagdollMove() && !controller.isUsingDevice() && !swimsGlidesOrClimbs;
    });
    if (carryingPhysicalObject) co_return;
    if (weaponsManager && std::exchange(carryingWeaponsPreviously, false)) weaponsManager->checkIfDrawSingleOrDualWeapon();
    if (const auto meleeWeapons = object().get<meleeWeaponsGrabbedManager>()) meleeWeapons->drawNotedWeapon();
}

bool grabObjects::isCarriedAgain(const std::vector<ref<collider>>& objectColliders) const {
    return !objectColliders.empty() && contains(grabeObjectColliderList, objectColliders.front());
}

void grabObjects::ignoreCollisions(const std::vector<ref<collider>>& objectColliders, bool ignored, bool includesBody) const {
    const ref<collider> ownColliders[]{includesBody ? mainCollider : nullptr,
            gravityManager ? gravityManager->gravityCenterCollider : nullptr, grabbedObjectClonnedCollider()};
    for (const auto& part : objectColliders)
        for (const auto& ownCollider : ownColliders)
            if (part && ownCollider) part->ignore(ownCollider, ignored);
}

/// Arms reach through a wall, and hold things close to the chest, or under the eyes
/// of who looks down. What he lets go there stays with him, clear of his body.
void grabObjects::moveIntoFreeSpace(sceneObject& thing) const {
    const auto solid = std::find_if(grabeObjectColliderList.begin(), grabeObjectColliderList.end(),
            [](const auto& part) { return part && !part->isTrigger; });
    if (solid == grabeObjectColliderList.end() || !mainCollider) return;
    const bounds objectBox = (*solid)->box(), bodyBox = mainCollider->box();
    const auto extentAlong = [&](vector3 direction) {
        return dot(objectBox.halfSize, {std::fabs(direction.x), std::fabs(direction.y), std::fabs(direction.z)});
    };
    const auto box = grabbedObjectClonnedCollider();
    vector3 offset = objectBox.center - bodyBox.center;
    const vector3 forward = object().transform.forward();
    const float forwardDistance = dot(offset, forward),
                minDistance = std::min({bodyBox.halfSize.x, bodyBox.halfSize.y, bodyBox.halfSize.z}) + (box ? box->size().z / 2 : 0);
    if (forwardDistance < minDistance && (forwardDistance > 0 || isFirstPersonActive()) && !isThrowCharged())
        offset += forward * (minDistance - forwardDistance);
    if (const float available = freeDistance(bodyBox.center, offset); available < length(offset))
        offset = normalized(offset) * std::max(available - extentAlong(normalized(offset)), 0.f);
    thing.transform.move(bodyBox.center + offset - objectBox.center);
}

/// To the first wall, or all of `movement`.
float grabObjects::freeDistance(vector3 from, vector3 movement) const {
    for (const rayHit& hit : castRayAll(from, movement, length(movement)))
        if (!hit.body && !hit.collider->isTrigger && !hit.object->transform.isSameOrBelow(&object().transform)) return hit.distance;
    return length(movement);
}

// Where it hangs

ref<transform> grabObjects::findCarryPoint(bool firstPerson) const {
    if (firstPerson) return placeToCarryPhysicalObjectsFirstPerson;
    if (carryInfo.IKSystemEnabled || !playerControllerManager) return placeToCarryPhysicalObjectsThirdPerson;
    const bool usesRightHand = carryInfo.useRightHandForObjectParent && carryInfo.rightHandPosition;
    const auto hand =
            playerControllerManager->getCharacterHumanBone(static_cast<int>(usesRightHand ? bodyBone::rightHand : bodyBone::leftHand));
    return hand ? hand : placeToCarryPhysicalObjectsThirdPerson;
}

ref<transform> grabObjects::referencePoseOf(const grabPhysicalObjectSystem& grabbable, bool firstPerson) const {
    const auto meleeSystem = isCarryingMeleeWeapon() ? mainGrabbedObjectMeleeAttackSystem : nullptr;
    const auto weaponReference = !meleeSystem  ? nullptr
            : grabbable.keepGrabbedObjectState ? meleeSystem->getCustomReferencePositionToKeepObject()
                                               : meleeSystem->getCustomGrabbedWeaponReferencePosition();
    if (weaponReference) return weaponReference;
    if (grabbable.keepGrabbedObjectState && grabbable.referencePositionToKeepObject) return grabbable.referencePositionToKeepObject;
    if (!grabbable.useReferencePositionForEveryView) return grabbable.referencePosition;
    return firstPerson ? grabbable.referencePositionFirstPerson : grabbable.referencePositionThirdPerson;
}

void grabObjects::attachCarriedObject(bool firstPerson) {
    if (!currentGrabPhysicalObjectSystem) return;
    grabPhysicalObjectSystem& grabbable = *currentGrabPhysicalObjectSystem;
    const ref<transform> objectTransform = &currentPhysicalObjectGrabbed->transform;
    ref<transform> carryPoint = findCarryPoint(firstPerson);
    const bool isSwitchedOff = !isEnabled() || !object().isActiveInScene();  // out of the body it would stay behind
    carryObjectOutOfPlayerBody = grabbable.carryObjectOutOfPlayerBody && !firstPerson && !isSwitchedOff && carryPoint;
    if (carryObjectOutOfPlayerBody) {
        if (!transformParentToCarryObjectOutOfPlayerBody)
            transformParentToCarryObjectOutOfPlayerBody = &world().create("Carried")->transform;
        followCarryPoint();
        carryPoint = transformParentToCarryObjectOutOfPlayerBody;
    }
    stopTranslatePhysicalObject();
    setHandsOnObject(!grabbable.keepGrabbedObjectState);
    grabbable.assignObjectParent(carryPoint);
    currentReferencePosition = referencePoseOf(grabbable, firstPerson);
    if (mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->objectThrown) return;  // it comes back to there
    if (!carryPoint) return reparentKeepingSize(objectTransform, &object().transform);  // a body without a place for it: as it is
    if (!grabbable.keepGrabbedObjectState || !positionToKeepObject) reparentKeepingSize(objectTransform, carryPoint);
    else if (!grabbable.useBoneToKeepObject
            || (playerControllerManager && playerControllerManager->getCharacterHumanBone(static_cast<int>(grabbable.boneToKeepObject))))
        reparentKeepingSize(objectTransform, positionToKeepObject);
    if (firstPerson && !grabbed) return translatePhysicalObject(carryPoint->position());
    currentReferencePosition
            ? objectTransform->setLocalPose(currentReferencePosition->localPosition(), currentReferencePosition->localRotation())
            : objectTransform->setLocalPose({}, {});
}

void grabObjects::followCarryPoint() {
    const auto carryPoint = findCarryPoint(false);
    if (carryPoint && transformParentToCarryObjectOutOfPlayerBody)
        transformParentToCarryObjectOutOfPlayerBody->setPose(carryPoint->position(), carryPoint->rotation());
}

void grabObjects::checkPhysicalObjectGrabbedPosition(bool firstPersonActive) {
    if (currentPhysicalObjectGrabbed) attachCarriedObject(firstPersonActive);
}

void grabObjects::keepOrCarryGrabbebObject(bool keepGrabbedObject) {
    if (!currentPhysicalObjectGrabbed || !currentGrabPhysicalObjectSystem) return;
    if (keepGrabbedObject && isCarryingMeleeWeapon()) {
        mainGrabbedObjectMeleeAttackSystem->disableCurrentAttackInProcess();
        mainGrabbedObjectMeleeAttackSystem->disableBlockStateInProcess();
        if (!currentGrabPhysicalObjectSystem) return;  // an event has had it dropped
    }
    currentGrabPhysicalObjectSystem->setKeepOrCarryGrabbebObjectState(keepGrabbedObject);
    checkPhysicalObjectGrabbedPosition(isFirstPersonActive());
    if (const auto weapon = currentGrabPhysicalObjectSystem->mainGrabPhysicalObjectMeleeAttackSystem)
        weapon->checkEventWhenKeepingOrDrawingMeleeWeapon(keepGrabbedObject);
}

void grabObjects::translatePhysicalObject(vector3 worldPosition) {
    if (currentPhysicalObjectGrabbed)
        poseEase = easedMove::atSpeed(distance(currentPhysicalObjectGrabbed->transform.position(), worldPosition),
                translatePhysicalObjectSpeed);
}

// How he moves with it

void grabObjects::setHandsOnObject(bool state) {
    const auto& settings = carryInfo;
    if (state && settings.IKSystemEnabled)
        for (const auto& hand : handInfoList) {
            const bool isRightHand = hand->IKGoal == ikGoal::rightHand;
            hand->handTransform = isRightHand ? settings.rightHandPosition : settings.lefHandPosition;
            hand->useHand = isRightHand ? settings.useRightHand : settings.useLeftHand;
            hand->elbowTransform = isRightHand ? settings.rightElbowPosition : settings.lefElbowPosition;
            hand->useElbow = isRightHand ? settings.useRightElbow : settings.useLeftElbow;
            hand->useAnimationGrabbingHand = settings.useAnimationGrabbingHand;
            hand->grabbingHandID = isRightHand ? settings.rightGrabbingHandID : settings.leftGrabbingHandID;
        }
    if (IKManager) IKManager->setGrabedObjectState(state, state && settings.IKSystemEnabled, handInfoList);
}

void grabObjects::setCarryingGait(bool state) {
    if (!playerControllerManager) return;
    playerController& controller = *playerControllerManager;
    if (state && carryInfo.changeAnimationSpeed)
        controller.holdWithValue(playerController::held::walkSpeed, this, clamp01(carryInfo.animationSpeed));
    else controller.letGo(playerController::held::walkSpeed, this);
    if (state && carryInfo.setNewMovementTreeID)
        controller.holdWithValue(playerController::held::playerStatusID, this, carryInfo.newMovementTreeID);
    else controller.letGo(playerController::held::playerStatusID, this);
    if (carryInfo.applyAnimatorVelocityWithoutMoving) controller.setApplyAnimatorVelocityWithoutMovingState(state);
}

/// An arm of somebody carried along a thin wall may get stuck behind it.
static void freeStuckLimb(const characterJoint& limb) {
    if (!limb.connectedBody) return;
    const transform& connected = limb.connectedBody->object().transform;
    const vector3 position = connected.position() - connected.rotation() * (inverse(limb.restPose.orientation) * limb.restPose.position);
    if (distance(limb.object().transform.position(), position) > 0.2f) limb.object().transform.setPosition(position);
}

void grabObjects::updateCarriedObject() {
    if (!currentPhysicalObjectGrabbed) return;
    for (const auto& part : grabeObjectColliderList)
        if (const auto limb = part ? part->object().get<characterJoint>() : nullptr) freeStuckLimb(*limb);
    transform& objectTransform = currentPhysicalObjectGrabbed->transform;
    if (poseEase) {
        const float lerpFactor = poseEase->nextLerpFactor();
        const vector3 targetPosition = currentReferencePosition ? currentReferencePosition->localPosition() : vector3{};
        const rotation targetRotation = currentReferencePosition ? currentReferencePosition->localRotation() : rotation{};
        objectTransform.setLocalPose(lerp(objectTransform.localPosition(), targetPosition, lerpFactor),
                lerp(objectTransform.localRotation(), targetRotation, lerpFactor));
        if (lerpFactor >= 1) poseEase.reset();
    }
    const auto box = grabbedObjectClonnedCollider();
    if (!box || !box->object().isActiveInScene()) return;
    transform& bumper = box->object().transform;
    const vector3 offset = objectTransform.position() - bearerCenter();
    if (const float available = freeDistance(bearerCenter(), offset); available < length(offset))
        bumper.setPose(bearerCenter() + normalized(offset) * available,
                objectTransform.rotation());  // a quick turn put it behind a wall, and now pushes him back
    // Not with each sway of his steps: a box that moves loses touch with the wall, and who leans on it would shake.
    else if (distance(bumper.position(), objectTransform.position()) > 0.15f
            || angleBetween(bumper.rotation(), objectTransform.rotation()) > 20)
        bumper.setPose(lerp(bumper.position(), objectTransform.position(), 0.5f),
                slerp(bumper.rotation(), objectTransform.rotation(), 0.5f));
    clonnedColliderDelay = std::max(clonnedColliderDelay - frameTime(), 0.f);
    // it would keep him from climbing ashore
    const bool swims = playerControllerManager && playerControllerManager->isSwimModeActive(),
               isSolid = !mainCollider || mainCollider->isEnabled();
    box->setEnabled(clonnedColliderDelay == 0 && isSolid && !swims && !wouldLiftBearer(*box));
}

// The box that bumps for it

ref<boxCollider> grabObjects::grabbedObjectClonnedCollider() const {
    return grabbedObjectClonnedColliderTransform ? grabbedObjectClonnedColliderTransform->object().get<boxCollider>() : nullptr;
}

void grabObjects::setGrabbedObjectClonnedColliderEnabledState(bool state) {
    clonnedColliderDelay = state ? 0.6f : never;
    if (const auto box = grabbedObjectClonnedCollider(); box && !state) box->setEnabled(false);
}

/// On a table, or on the floor as he looks down, it would lift him.
bool grabObjects::wouldLiftBearer(const boxCollider& box) const {
    const transform& boxTransform = box.object().transform;
    const vector3 halfSize = box.size() * 0.5f, up = object().transform.up(), localUp = boxTransform.directionToLocal(up);
    const float halfHeight = dot(halfSize, {std::fabs(localUp.x), std::fabs(localUp.y), std::fabs(localUp.z)}),
                radius = std::min({halfSize.x, halfSize.y, halfSize.z}) * 0.8f;
    constexpr float margin = 0.05f;
    rayHit hit;
    return findSolid(boxTransform.pointToWorld(box.center) + up * (halfHeight + radius), radius, -up, hit, 2 * halfHeight + margin,
            raycastLayers, {&object().transform, &currentPhysicalObjectGrabbed->transform});
}
