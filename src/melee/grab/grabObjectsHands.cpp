// What is carried in the hands: where it hangs, how its bearer walks, and what he bumps with meanwhile.
#include "abilities/powers/otherPowers.h"
#include "blocks/riding.h"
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
    carriedHow = newGrabPhysicalObjectInfo;
    currentPhysicalObjectGrabbed = carriedHow.objectToGrab;
    IKSystemEnabledOnCurrentGrabbedObject = carriedHow.IKSystemEnabled;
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
    passThrough(grabeObjectColliderList, true);
    if (const auto box = grabbedObjectClonnedCollider(); box && currentGrabPhysicalObjectSystem) {
        box->object().setActive(true);
        box->setSize(currentGrabPhysicalObjectSystem->colliderScale);
        box->setCenter(currentGrabPhysicalObjectSystem->colliderOffset);
        setGrabbedObjectClonnedColliderEnabledState(true);
    }
    if (const auto body = currentPhysicalObjectGrabbed->get<rigidBody>()) body->setKinematic(true);
    hangInHands(firstPerson);
    setMovementWhileCarrying(true);
    if (const auto room = gravityManager ? gravityManager->getCurrentZeroGravityRoom() : nullptr) room->removeObjectFromRoom(currentPhysicalObjectGrabbed);
}
/// Also when the thing is gone.
void grabObjects::dropPhysicalObject() {
    const auto thing = std::exchange(currentPhysicalObjectGrabbed, nullptr);
    currentReferencePosition = {};
    stopTranslatePhysicalObject();
    setMovementWhileCarrying(false);
    setHandsOnObject(false);
    IKSystemEnabledOnCurrentGrabbedObject = carryObjectOutOfPlayerBody = false;
    setGrabbedObjectClonnedColliderEnabledState(false);
    if (grabbedObjectClonnedColliderTransform) grabbedObjectClonnedColliderTransform->object().setActive(false);
    if (weaponsManager) weaponsManager->setCarryingPhysicalObjectState(false);
    if (thing) {
        hangOn(&thing->transform, {});
        if (!mainGrabbedObjectMeleeAttackSystem || !mainGrabbedObjectMeleeAttackSystem->objectThrown) bringWithinReach(*thing);     // a thrown one isn't there
        if (const auto body = thing->get<rigidBody>()) {
            body->setKinematic(false);
            body->setVelocity(carriersVelocity());
        }
    }
    if (const auto place = std::exchange(transformParentToCarryObjectOutOfPlayerBody, nullptr)) world().destroy(&place->object());
    const auto parts = std::exchange(grabeObjectColliderList, {});
    if (object().isActiveInScene()) run(dropObjectRoutine(thing, parts));
    else passThrough(parts, false);
}
vector3 grabObjects::carriersVelocity() const {
    const auto body = object().get<rigidBody>();
    return body ? body->carriersVelocity() : vector3();
}
/// Whoever heard of the drop of an older weapon may have had this one taken before the fighter knew.
void grabObjects::arm() {
    const auto how = currentGrabPhysicalObjectSystem;
    if (!mainGrabbedObjectMeleeAttackSystem || !how || !how->useMeleeAttackSystem) return;
    disarm();
    mainGrabbedObjectMeleeAttackSystem->setNewGrabPhysicalObjectSystem(how);
    mainGrabbedObjectMeleeAttackSystem->setNewGrabPhysicalObjectMeleeAttackSystem(how->mainGrabPhysicalObjectMeleeAttackSystem);
    if (currentGrabPhysicalObjectSystem == how) currentReferencePosition = referenceOf(*how, isFirstPersonActive());
}
void grabObjects::disarm() { if (isCarryingMeleeWeapon()) mainGrabbedObjectMeleeAttackSystem->removeGrabPhysicalObjectMeleeAttackSystem(); }
/// What they hold stays behind and falls.
void grabObjects::removedFromScene() { if (carryingPhysicalObject && !world().isClosing()) letGo(); }
/// It leaves his arms before he bumps into it, and he takes up his weapon again, as soon as nothing else needs his hands.
routine grabObjects::dropObjectRoutine(ref<sceneObject> thing, std::vector<ref<collider>> parts) {
    struct passing {
        grabObjects& bearer;
        ref<sceneObject> thing;
        std::vector<ref<collider>> parts;
        ~passing() {
            const bool floats = thing && bearer.isInOwnTool(*thing);       // he has taken it another way, which ends by itself
            if (!bearer.hasAgain(parts)) bearer.passThrough(parts, false, !floats);
        }
    };
    {
        const passing untilThen{*this, std::move(thing), std::move(parts)};
        co_await seconds(0.5);
    }
    co_await until([this] {
        if (carryingPhysicalObject || !playerControllerManager) return true;
        const playerController& he = *playerControllerManager;
        const bool swimsSailsOrClimbs = he.isSwimModeActive() || he.isSlowFallExternallyActive() || he.isLadderFound();
        return he.canPlayerRagdollMove() && !he.isUsingDevice() && !swimsSailsOrClimbs;
    });
    if (carryingPhysicalObject) co_return;
    if (weaponsManager && std::exchange(carryingWeaponsPreviously, false)) weaponsManager->checkIfDrawSingleOrDualWeapon();
    if (const auto blades = object().get<meleeWeaponsGrabbedManager>()) blades->drawNotedWeapon();
}
bool grabObjects::hasAgain(const std::vector<ref<collider>>& parts) const { return !parts.empty() && contains(grabeObjectColliderList, parts.front()); }
void grabObjects::passThrough(const std::vector<ref<collider>>& parts, bool state, bool hisBodyToo) const {
    const ref<collider> his[]{hisBodyToo ? mainCollider : nullptr, gravityManager ? gravityManager->gravityCenterCollider : nullptr, grabbedObjectClonnedCollider()};
    for (const auto& part : parts) for (const auto& own : his) if (part && own) part->ignore(own, state);
}
/// Arms reach through a wall, and hold things close to the chest, or under the eyes of who looks down. What he lets go there stays with him, clear of his body.
void grabObjects::bringWithinReach(sceneObject& thing) const {
    const auto solid = std::find_if(grabeObjectColliderList.begin(), grabeObjectColliderList.end(), [](const auto& part) { return part && !part->isTrigger; });
    if (solid == grabeObjectColliderList.end() || !mainCollider) return;
    const bounds its = (*solid)->box(), his = mainCollider->box();
    const auto reach = [&](vector3 way) { return dot(its.halfSize, {std::fabs(way.x), std::fabs(way.y), std::fabs(way.z)}); };
    const auto box = grabbedObjectClonnedCollider();
    vector3 way = its.center - his.center;
    const vector3 forward = object().transform.forward();
    const float before = dot(way, forward), clear = std::min({his.halfSize.x, his.halfSize.y, his.halfSize.z}) + (box ? box->size().z / 2 : 0);
    if (before < clear && (before > 0 || isFirstPersonActive()) && !isCharged()) way += forward * (clear - before);
    if (const float free = freeWay(his.center, way); free < length(way)) way = normalized(way) * std::max(free - reach(normalized(way)), 0.f);
    thing.transform.move(his.center + way - its.center);
}
/// To the first wall, or as far as that.
float grabObjects::freeWay(vector3 from, vector3 way) const {
    for (const rayHit& hit : castRayAll(from, way, length(way)))
        if (!hit.body && !hit.collider->isTrigger && !hit.object->transform.isSameOrBelow(&object().transform)) return hit.distance;
    return length(way);
}

// Where it hangs

ref<transform> grabObjects::placeToCarry(bool firstPerson) const {
    if (firstPerson) return placeToCarryPhysicalObjectsFirstPerson;
    if (carriedHow.IKSystemEnabled || !playerControllerManager) return placeToCarryPhysicalObjectsThirdPerson;
    const bool right = carriedHow.useRightHandForObjectParent && carriedHow.rightHandPosition;
    const auto hand = playerControllerManager->getCharacterHumanBone(static_cast<int>(right ? bodyBone::rightHand : bodyBone::leftHand));
    return hand ? hand : placeToCarryPhysicalObjectsThirdPerson;
}
ref<transform> grabObjects::referenceOf(const grabPhysicalObjectSystem& thing, bool firstPerson) const {
    const auto fighter = isCarryingMeleeWeapon() ? mainGrabbedObjectMeleeAttackSystem : nullptr;
    const auto ofItsKind = !fighter ? nullptr : thing.keepGrabbedObjectState ? fighter->getCustomReferencePositionToKeepObject() : fighter->getCustomGrabbedWeaponReferencePosition();
    if (ofItsKind) return ofItsKind;
    if (thing.keepGrabbedObjectState && thing.referencePositionToKeepObject) return thing.referencePositionToKeepObject;
    if (!thing.useReferencePositionForEveryView) return thing.referencePosition;
    return firstPerson ? thing.referencePositionFirstPerson : thing.referencePositionThirdPerson;
}
void grabObjects::hangInHands(bool firstPerson) {
    if (!currentGrabPhysicalObjectSystem) return;
    grabPhysicalObjectSystem& how = *currentGrabPhysicalObjectSystem;
    const ref<transform> thing = &currentPhysicalObjectGrabbed->transform;
    ref<transform> hands = placeToCarry(firstPerson);
    const bool sleeps = !isEnabled() || !object().isActiveInScene();       // out of the body it would stay behind
    carryObjectOutOfPlayerBody = how.carryObjectOutOfPlayerBody && !firstPerson && !sleeps && hands;
    if (carryObjectOutOfPlayerBody) {
        if (!transformParentToCarryObjectOutOfPlayerBody) transformParentToCarryObjectOutOfPlayerBody = &world().create("Carried")->transform;
        followHands();
        hands = transformParentToCarryObjectOutOfPlayerBody;
    }
    stopTranslatePhysicalObject();
    setHandsOnObject(!how.keepGrabbedObjectState);
    how.assignObjectParent(hands);
    currentReferencePosition = referenceOf(how, firstPerson);
    if (mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->objectThrown) return;         // it comes back to there
    if (!hands) return hangOn(thing, &object().transform);                  // a body without a place for it: as it is
    if (!how.keepGrabbedObjectState || !positionToKeepObject) hangOn(thing, hands);
    else if (!how.useBoneToKeepObject || (playerControllerManager && playerControllerManager->getCharacterHumanBone(static_cast<int>(how.boneToKeepObject)))) hangOn(thing, positionToKeepObject);
    if (firstPerson && !grabbed) return translatePhysicalObject(hands->position());
    currentReferencePosition ? thing->setLocalPose(currentReferencePosition->localPosition(), currentReferencePosition->localRotation()) : thing->setLocalPose({}, {});
}
void grabObjects::followHands() {
    const auto hands = placeToCarry(false);
    if (hands && transformParentToCarryObjectOutOfPlayerBody) transformParentToCarryObjectOutOfPlayerBody->setPose(hands->position(), hands->rotation());
}
void grabObjects::checkPhysicalObjectGrabbedPosition(bool firstPersonActive) { if (currentPhysicalObjectGrabbed) hangInHands(firstPersonActive); }
void grabObjects::keepOrCarryGrabbebObject(bool keepGrabbedObject) {
    if (!currentPhysicalObjectGrabbed || !currentGrabPhysicalObjectSystem) return;
    if (keepGrabbedObject && isCarryingMeleeWeapon()) {
        mainGrabbedObjectMeleeAttackSystem->disableCurrentAttackInProcess();
        mainGrabbedObjectMeleeAttackSystem->disableBlockStateInProcess();
        if (!currentGrabPhysicalObjectSystem) return;   // whoever heard of it has taken it
    }
    currentGrabPhysicalObjectSystem->setKeepOrCarryGrabbebObjectState(keepGrabbedObject);
    checkPhysicalObjectGrabbedPosition(isFirstPersonActive());
    if (const auto weapon = currentGrabPhysicalObjectSystem->mainGrabPhysicalObjectMeleeAttackSystem) weapon->checkEventWhenKeepingOrDrawingMeleeWeapon(keepGrabbedObject);
}
void grabObjects::translatePhysicalObject(vector3 worldPosition) {
    if (currentPhysicalObjectGrabbed) slideIntoPose = glide::atSpeed(distance(currentPhysicalObjectGrabbed->transform.position(), worldPosition), translatePhysicalObjectSpeed);
}

// How he moves with it

void grabObjects::setHandsOnObject(bool state) {
    const auto& how = carriedHow;
    if (state && how.IKSystemEnabled) for (const auto& hand : handInfoList) {
        const bool right = hand->IKGoal == ikGoal::rightHand;
        hand->handTransform = right ? how.rightHandPosition : how.lefHandPosition;
        hand->useHand = right ? how.useRightHand : how.useLeftHand;
        hand->elbowTransform = right ? how.rightElbowPosition : how.lefElbowPosition;
        hand->useElbow = right ? how.useRightElbow : how.useLeftElbow;
        hand->useAnimationGrabbingHand = how.useAnimationGrabbingHand;
        hand->grabbingHandID = right ? how.rightGrabbingHandID : how.leftGrabbingHandID;
    }
    if (IKManager) IKManager->setGrabedObjectState(state, state && how.IKSystemEnabled, handInfoList);
}
void grabObjects::setMovementWhileCarrying(bool state) {
    if (!playerControllerManager) return;
    playerController& bearer = *playerControllerManager;
    if (state && carriedHow.changeAnimationSpeed) bearer.holdAt(playerController::held::walkSpeed, this, clamp01(carriedHow.animationSpeed));
    else bearer.letGo(playerController::held::walkSpeed, this);
    if (state && carriedHow.setNewMovementTreeID) bearer.holdAt(playerController::held::playerStatusID, this, carriedHow.newMovementTreeID);
    else bearer.letGo(playerController::held::playerStatusID, this);
    if (carriedHow.applyAnimatorVelocityWithoutMoving) bearer.setApplyAnimatorVelocityWithoutMovingState(state);
}
/// Of somebody carried along a thin wall an arm may hang behind it, and something there hold it back.
static void putBack(const characterJoint& limb) {
    if (!limb.connectedBody) return;
    const transform& whole = limb.connectedBody->object().transform;
    const vector3 place = whole.position() - whole.rotation() * (inverse(limb.rest.turn) * limb.rest.position);
    if (distance(limb.object().transform.position(), place) > 0.2f) limb.object().transform.setPosition(place);
}
void grabObjects::keepHands() {
    if (!currentPhysicalObjectGrabbed) return;
    for (const auto& part : grabeObjectColliderList) if (const auto limb = part ? part->object().get<characterJoint>() : nullptr) putBack(*limb);
    transform& thing = currentPhysicalObjectGrabbed->transform;
    if (slideIntoPose) {
        const float share = slideIntoPose->share();
        const vector3 place = currentReferencePosition ? currentReferencePosition->localPosition() : vector3{};
        const rotation turn = currentReferencePosition ? currentReferencePosition->localRotation() : rotation{};
        thing.setLocalPose(lerp(thing.localPosition(), place, share), lerp(thing.localRotation(), turn, share));
        if (share >= 1) slideIntoPose.reset();
    }
    const auto box = grabbedObjectClonnedCollider();
    if (!box || !box->object().isActiveInScene()) return;
    transform& bumper = box->object().transform;
    const vector3 way = thing.position() - middle();
    if (const float free = freeWay(middle(), way); free < length(way))
        bumper.setPose(middle() + normalized(way) * free, thing.rotation());   // a quick turn put it behind a wall, and now pushes him back
    // Not with each sway of his steps: a box that moves loses touch with the wall, and who leans on it would shake.
    else if (distance(bumper.position(), thing.position()) > 0.15f || angleBetween(bumper.rotation(), thing.rotation()) > 20)
        bumper.setPose(lerp(bumper.position(), thing.position(), 0.5f), slerp(bumper.rotation(), thing.rotation(), 0.5f));
    clonnedColliderComesIn = std::max(clonnedColliderComesIn - frameTime(), 0.f);
    const bool swims = playerControllerManager && playerControllerManager->isSwimModeActive();         // it would keep him from the edge that he climbs
    box->setEnabled(clonnedColliderComesIn == 0 && !swims && !wouldRestOnBox(*box));
}

// The box that bumps for it

ref<boxCollider> grabObjects::grabbedObjectClonnedCollider() const { return grabbedObjectClonnedColliderTransform ? grabbedObjectClonnedColliderTransform->object().get<boxCollider>() : nullptr; }
void grabObjects::setGrabbedObjectClonnedColliderEnabledState(bool state) {
    clonnedColliderComesIn = state ? 0.6f : never;
    if (const auto box = grabbedObjectClonnedCollider(); box && !state) box->setEnabled(false);
}
/// On a table, or on the floor as he looks down, it would lift him.
bool grabObjects::wouldRestOnBox(const boxCollider& box) const {
    const transform& place = box.object().transform;
    const vector3 half = box.size() * 0.5f, up = object().transform.up(), along = place.directionToLocal(up);
    const float height = dot(half, {std::fabs(along.x), std::fabs(along.y), std::fabs(along.z)}), width = std::min({half.x, half.y, half.z}) * 0.8f;
    constexpr float margin = 0.05f;
    rayHit met;
    return findSolid(place.pointToWorld(box.center) + up * (height + width), width, -up, met, 2 * height + margin, seenByRays, {&object().transform, &currentPhysicalObjectGrabbed->transform});
}
