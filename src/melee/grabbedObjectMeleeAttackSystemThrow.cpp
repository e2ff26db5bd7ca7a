// The weapon leaves the hand: aimed, in flight, and where it lands. Its way back is in a file of its own.
#include "abilities/stats/staminaSystem.h"
#include "blocks/aimRay.h"
#include "blocks/launches.h"
#include "blocks/on.h"
#include "blocks/pushOnce.h"
#include "blocks/riding.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/applyDamage.h"
#include "melee/closecombat/sliceSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/objectToFollowOnThrowMeleeWeapon.h"
#include "platform/physics/collider.h"
#include "weapons/firing/inside/shot.h"

// Asked for

void grabbedObjectMeleeAttackSystem::inputThrowOrReturnObject() {
    if (now == states::none || playerIsBusy() || blockActive || attackInProcess) return;
    if (throwObjectInputPausedForStamina && generalStaminaUseMultiplier > 0) return trace("not enough stamina");
    if (objectThrown) returnObject();
    else if (!playerOnGroundToActivateThrow || !mainPlayerController || mainPlayerController->isPlayerOnGround()) throwObject();
}
void grabbedObjectMeleeAttackSystem::throwObject() {
    if (!throwObjectEnabled || now != states::ready) return;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    if (weapon.canThrowObject && !weapon.keepGrabbedObjectState) throwRoutine = throwObjectRoutine();
}
routine grabbedObjectMeleeAttackSystem::throwObjectRoutine() {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    continueObjecThrowActivated = false;
    setThrown(states::leaving);
    spendStamina(useStaminaOnThrowObjectEnabled, throwObjectStaminaState, staminaToUseOnThrowObject, customRefillStaminaDelayAfterThrow);
    setGrabbedObjectClonnedColliderEnabledState(false);
    findObjectToFollow();
    faceAim();
    if (shieldActive) setShieldParentState(false);
    if (weapon.useThrowActionName && mainPlayerController) mainPlayerController->activateCustomAction(weapon.throwActionName);
    co_await nextFrame();
    if (currentGrabPhysicalObjectMeleeAttackSystem->delayToThrowObject > 0) continueThrowObject();
}
void grabbedObjectMeleeAttackSystem::continueThrowObject() { if (now == states::leaving && !continueObjecThrowActivated) throwRoutine = flyRoutine(); }
void grabbedObjectMeleeAttackSystem::cancelThrowObject() {
    if (now != states::leaving) return;
    trace("cancel throw object");
    throwRoutine.stop();
    setThrown(states::ready);
    takeShieldAndBumperBack();
}
/// The weapon knows it too: put away in flight, it is called back when it is drawn again.
void grabbedObjectMeleeAttackSystem::setThrown(states next) {
    become(next);
    currentGrabPhysicalObjectMeleeAttackSystem->setObjectThrownState(next != states::ready);
}
void grabbedObjectMeleeAttackSystem::takeShieldAndBumperBack() {
    if (!currentGrabPhysicalObjectMeleeAttackSystem->disableMeleeObjectCollider) setGrabbedObjectClonnedColliderEnabledState(true);
    if (shieldActive) setShieldParentState(true);
}
void grabbedObjectMeleeAttackSystem::spendStamina(bool enabled, const std::string& stateName, float amount, float refillDelay) {
    if (enabled && mainStaminaSystem) mainStaminaSystem->activeStaminaStateWithCustomAmount(stateName, generalStaminaUseMultiplier * amount, refillDelay);
}
void grabbedObjectMeleeAttackSystem::setGrabbedObjectClonnedColliderEnabledState(bool state) { if (mainGrabObjects) mainGrabObjects->setGrabbedObjectClonnedColliderEnabledState(state); }
void grabbedObjectMeleeAttackSystem::checkEventOnThrowOrReturnObject(bool state) { if (useEventsOnThrowReturnObject) state ? eventOnThrowObject() : eventOnReturnObject(); }

// Aimed

/// Where its thrower looks, or faces if nobody looks for him.
ray grabbedObjectMeleeAttackSystem::aim() const {
    const vector3 hand = currentGrabbedObjectTransform->position();
    return mainCameraTransform ? aimRay(*mainCameraTransform, hand) : ray{hand, object().transform.forward()};
}
/// Nobody throws through himself.
void grabbedObjectMeleeAttackSystem::faceAim() {
    transform& body = playerControllerSceneObject->transform;
    const vector3 way = mainCameraTransform ? projectOnPlane(aim().direction, body.up()) : vector3::zero;
    if (length(way) > 0.01f) body.setRotation(rotation::looking(way, body.up()));
}
void grabbedObjectMeleeAttackSystem::findObjectToFollow() {
    objectToFollow = {};
    if (!checkIfObjectToFollowOnThrowMeleeWeapon) return;
    rayHit met;
    if (mainPlayerController && mainPlayerController->isPlayerLookingAtTarget()) objectToFollow = mainPlayerController->getCurrentTargetToLook();
    else if (castShot(aim(), playerControllerSceneObject, met, endless, throwObjectsLayerToCheck))
        if (const auto marked = on<objectToFollowOnThrowMeleeWeapon>(met.object)) objectToFollow = marked->getMainObjectToFollow();
}

// In flight

routine grabbedObjectMeleeAttackSystem::flyRoutine() {
    continueObjecThrowActivated = true;
    if (const float delay = currentGrabPhysicalObjectMeleeAttackSystem->delayToThrowObject; delay > 0) co_await seconds(delay);
    launch();
    std::optional<rayHit> met;
    vector3 before = middleBeside(currentGrabbedObjectTransform->position());
    for (bool lost = false; !met && !lost;) {
        co_await nextFrame();
        if (!currentGrabbedObjectTransform || !currentObjectRigidbody) co_return;
        const vector3 place = currentGrabbedObjectTransform->position();
        met = meetOnWay(before, place);
        if (!met && surfaceToQuicklyTeleportLocated && flight.passed() > timeToReachSurfaceOnQuickTeleport && hitToQuicklyTeleport.object) met = hitToQuicklyTeleport;
        lost = flight.isOver(longestFlight()) || (met && currentGrabPhysicalObjectMeleeAttackSystem->useCutOnThrowObject && cut());
        if (lost) met.reset();
        if (objectToFollow) currentObjectRigidbody->setVelocity(normalized(objectToFollow->position() - place) * followObjectOnThrowMeleeWeaponSpeed);
        turnInFlight(place - before);
        before = place;
    }
    land(met);
    if (now != states::lying) co_return;                // whoever was hit has taken it, or it is dropped for good
    if (surfaceDetected && currentGrabPhysicalObjectMeleeAttackSystem->returnWeaponIfObjectDetected) returnObject();
    else if (surfaceToQuicklyTeleportLocated) inputActivateTeleport();
    if (now != states::lying || !isAttachedToSurface) co_return;
    const ref<transform> place = currentGrabPhysicalObjectMeleeAttackSystem->attachToCharactersReferenceTransform;
    glide way(currentGrabPhysicalObjectMeleeAttackSystem->attachToSurfaceAdjustSpeed);
    while (surfaceDetecetedOnObjectThrown && surfaceDetecetedOnObjectThrown->isActiveInScene()) {
        if (isOnBone && place && !way.isLate(0)) {
            const float share = way.share();
            transform& weapon = *currentGrabbedObjectTransform;
            weapon.setLocalPose(lerp(weapon.localPosition(), place->localPosition(), share), slerp(weapon.localRotation(), place->localRotation(), share));
        }
        co_await nextFrame();
        if (!currentGrabbedObjectTransform) co_return;
    }
    isAttachedToSurface = false;
    letFall();                                          // what it stuck in is gone
}
void grabbedObjectMeleeAttackSystem::launch() {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<transform> thing = currentGrabbedObjectTransform;
    faceAim();                                          // he may have walked on
    const ray view = aim();
    rayHit aimed;
    const bool found = castShot(view, playerControllerSceneObject, aimed, endless, throwObjectsLayerToCheck);
    const vector3 from = thing->position();
    throwDirection = found ? normalized(aimed.point - from) : view.direction;
    surfaceToQuicklyTeleportLocated = found && weapon.throwWeaponQuicklyAndTeleportIfSurfaceFound;
    setThrown(states::flying);
    hangOn(thing, {});
    currentGrabPhysicalObjectMeleeAttackSystem->setMainObjectColliderEnabledState(false);   // `meetOnWay` sees more
    if (objectRotationPoint) launchRotation = rotation::looking(throwDirection, objectRotationPoint->up());
    if (currentObjectRigidbody) {
        rigidBody& body = *currentObjectRigidbody;
        const float speed = weapon.throwSpeed * (surfaceToQuicklyTeleportLocated ? weapon.extraSpeedOnThrowWeaponQuicklyAndTeleport : 1) * (lasts(throwObjectsForceMode) ? 0.02f : 1);
        body.setKinematic(false);
        body.setUseGravity(false);
        body.setFreezeRotation(true);                   // what turns is the blade
        body.setVelocity(throwDirection * speed);
        hitToQuicklyTeleport = aimed;
        timeToReachSurfaceOnQuickTeleport = speed > 0 ? distance(from, aimed.point) / speed : 0;
    }
    flight.set();
    lastTimeObjectThrown = ::now();
    freeHandsOfThrower();
    currentGrabPhysicalObjectMeleeAttackSystem->checkEventOnThrow(true);
    if (currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->useEventsOnGrabDropObject) currentGrabbedWeaponInfo->eventOnDropObject();
    checkEventOnThrowOrReturnObject(true);
}
/// He moves like somebody without a weapon, until he has it back.
void grabbedObjectMeleeAttackSystem::freeHandsOfThrower() {
    if (!currentGrabbedWeaponInfo || !mainPlayerController) return;
    using held = playerController::held;
    if (currentGrabbedWeaponInfo->setPreviousStrafeModeOnDropObject) mainPlayerController->letGo(held::strafeMode, this);
    mainPlayerController->hold({held::turningToRun, held::strafeID}, this, false);
    mainPlayerController->holdAt(held::playerStatusID, this, 0);
}
float grabbedObjectMeleeAttackSystem::longestFlight() const {
    return currentGrabPhysicalObjectMeleeAttackSystem->maxTimeOnAirIfNoSurfaceFound + (objectToFollow ? extraWeaponOnAirTimeIfObjectToFollowDetected : 0);
}
/// Within him, level with a point: what lies between him and his hand is met as well.
vector3 grabbedObjectMeleeAttackSystem::middleBeside(vector3 place) const {
    const transform& body = playerControllerSceneObject->transform;
    return body.position() + project(place - body.position(), body.up());
}
/// Walls are met where the weapon flies. Who can be hurt is met by the whole of it, and nobody aims to a hand's breadth.
std::optional<rayHit> grabbedObjectMeleeAttackSystem::meetOnWay(vector3 from, vector3 to) const {
    const vector3 way = to - from;
    if (length(way) < 0.001f) return {};
    const auto isMet = [&](const rayHit& hit) { return meetsShots(hit.collider, playerControllerSceneObject) && !hit.object->transform.isSameOrBelow(currentGrabbedObjectTransform); };
    std::optional<rayHit> wall;
    for (const rayHit& hit : castRayAll(from, way, length(way), throwObjectsLayerToCheck))
        if (isMet(hit)) {
            wall = hit;
            break;
        }
    const float free = wall ? wall->distance : length(way);
    const float width = std::max(currentGrabPhysicalObjectMeleeAttackSystem->capsuleCastRadius, 0.25f);
    for (rayHit& hit : castSphereAll(from, width, way, free, currentHitCombat ? currentHitCombat->layerMask : throwObjectsLayerToCheck))
        if (isMet(hit) && applyDamage::objectCanBeDamaged(hit.object)) return hit;
    return wall;
}
void grabbedObjectMeleeAttackSystem::turnInFlight(vector3 way) {
    if (!objectRotationPoint) return;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    transform& pivot = *objectRotationPoint;
    const auto turnTo = [&](rotation wanted, float speed) { pivot.setRotation(slerp(pivot.rotation(), wanted, 1 - std::exp(-speed * frameTime()))); };
    rayHit ahead;
    if (!weapon.throwObjectWithRotation) turnTo(launchRotation, 10);
    else if (weapon.rotateWeaponToSurfaceLocatedWhenCloseEnough && length(way) > 0 && castShot({pivot.position(), way}, playerControllerSceneObject, ahead, 5, throwObjectsLayerToCheck))
        turnTo(rotation::looking(ahead.point - pivot.position(), pivot.up()), 25);
    else pivot.turn({throwObjectRotationSpeed * frameTime(), 0, 0});
}
bool grabbedObjectMeleeAttackSystem::cut() {
    if (!mainSliceSystem) return false;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    mainSliceSystem->setCustomCutTransformValues(weapon.cutOverlapBoxSize, weapon.cutPositionTransform, weapon.cutDirectionTransform, weapon.planeDefiner1, weapon.planeDefiner2, weapon.planeDefiner3);
    mainSliceSystem->activateCut();
    return mainSliceSystem->anyObjectDetectedOnLastSlice();
}

// Landed

void grabbedObjectMeleeAttackSystem::land(std::optional<rayHit> met) {
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    surfaceDetecetedOnObjectThrown = met ? met->object : nullptr;
    isAttachedToSurface = surfaceDetectedIsDead = isOnBone = false;
    setThrown(states::lying);
    if (met) turnTipForward();
    settlePivot();
    if (met) {
        const ref<transform> tip = weapon->mainDamagePositionTransform ? weapon->mainDamagePositionTransform : currentGrabbedObjectTransform;
        const bool isLiving = applyDamage::objectCanBeDamaged(met->object);
        if (!isLiving) keepGripOutOf(*met);
        if (!isLiving || met->distance > 0) currentGrabbedObjectTransform->move(met->point - tip->position());
        if (currentObjectRigidbody) currentObjectRigidbody->setVelocity({});
        strike(met->object);
        if (now != states::lying) return;
        stickIn(*met, isLiving);
        checkSurfaceOnThrowWeapon(surfaceDetecetedOnObjectThrown);
    }
    if (!isAttachedToSurface) letFall();
    if (currentGrabPhysicalObjectSystem) currentGrabPhysicalObjectSystem->setLastParentAssigned(currentGrabbedObjectTransform->parent());
    if (!weapon->canReturnObject) leaveBehind();
    weapon->checkEventOnThrow(false);
}
void grabbedObjectMeleeAttackSystem::strike(ref<sceneObject> met) {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<hitCombat> blade = currentHitCombat;
    if (!blade) return;
    if (weapon.damageOnSurfaceDetectedOnThrow > 0) blade->setNewHitDamage(weapon.damageOnSurfaceDetectedOnThrow * generalDamageOnSurfaceDetectedOnThrow);
    blade->setCustomForceDirection(throwDirection);
    blade->setCustomForceAmount(weapon.forceToApplyToSurfaceFound);
    blade->setCustomForceToVehiclesMultiplier(weapon.forceExtraToApplyOnVehiclesFound);
    blade->setCurrentState(false);
    beginLaunch(&blade->object());
    const ref<sceneObject> whole = applyDamage::getCharacterOrVehicle(met);
    for (const auto& near : overlapSphere(currentGrabbedObjectTransform->position(), weapon.capsuleCastRadius + 0.05f, blade->layerMask)) {
        const bool isOther = near && &near->object() != met && (!whole || applyDamage::getCharacterOrVehicle(&near->object()) != whole);
        if (isOther && meetsShots(near, playerControllerSceneObject) && blade) blade->activateDamage(&near->object());
    }
    if (blade && met) blade->checkObjectDetected(met, false);
    if (!blade) return;
    blade->setCustomForceDirection({});
    blade->setCustomForceAmount(0);
    blade->setCustomForceToVehiclesMultiplier(0);
}
/// However it was turning: a sword sticks by its point, an axe by its edge.
void grabbedObjectMeleeAttackSystem::turnTipForward() {
    const ref<transform> tip = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    if (!tip || !objectRotationPoint) return;
    const vector3 toTip = objectRotationPoint->directionToLocal(tip->position() - objectRotationPoint->position());
    objectRotationPoint->setRotation(rotation::looking(throwDirection, playerControllerSceneObject->transform.up()) * inverse(rotation::looking(toTip)));
}
/// Thrown at the ground some way ahead it would stick there with its shaft below.
void grabbedObjectMeleeAttackSystem::keepGripOutOf(const rayHit& met) {
    const ref<transform> grip = currentGrabbedObjectTransform, tip = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    if (tip && dot(grip->position() - tip->position(), met.normal) < 0) grip->setRotation(rotation::about(throwDirection, 180) * grip->rotation());
}
/// In walls and in the living; from the dead it falls.
void grabbedObjectMeleeAttackSystem::stickIn(const rayHit& met, bool couldBeDamaged) {
    if (!met.object) return;
    surfaceDetectedIsDead = couldBeDamaged && applyDamage::checkIfDead(met.object);
    if (showDebugPrint && couldBeDamaged == surfaceDetectedIsDead) logInformation(couldBeDamaged ? "target killed" : "target dead", this);
    if (surfaceDetectedIsDead) return;
    isAttachedToSurface = true;
    const ref<transform> thing = currentGrabbedObjectTransform, tip = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    if (currentObjectRigidbody) currentObjectRigidbody->setKinematic(true);
    if (couldBeDamaged) isOnBone = applyDamage::attachObjectToSurfaceFound(&met.object->transform, thing, tip ? tip->position() : thing->position(), false);
    if (!isOnBone && (met.body || met.object->tag() == movingObjectsTag)) applyDamage::checkParentToAssign(thing, &met.object->transform);
    if (isOnBone && tip) thing->move((thing->parent()->position() - tip->position()) * 0.5f);           // it has met the capsule around him, not him
    thing->setOutlivesParent(true);
}
void grabbedObjectMeleeAttackSystem::letFall() {
    hangOn(currentGrabbedObjectTransform, {});
    if (currentObjectRigidbody) {
        currentObjectRigidbody->setKinematic(false);
        currentObjectRigidbody->setFreezeRotation(false);
        setFalling(true);
    }
    currentGrabPhysicalObjectMeleeAttackSystem->setMainObjectColliderEnabledState(true);
}
/// By a pull of its own, if it has one: it may have been taken off a ceiling.
void grabbedObjectMeleeAttackSystem::setFalling(bool state) {
    const auto own = currentObjectRigidbody->object().get<artificialObjectGravity>();
    if (own) own->active = state;
    else currentObjectRigidbody->setUseGravity(state);
}
/// The weapon itself is now turned as its blade has been in flight.
void grabbedObjectMeleeAttackSystem::settlePivot() {
    if (!objectRotationPoint || objectRotationPoint == currentGrabbedObjectTransform) return;
    transform &pivot = *objectRotationPoint, &weapon = *currentGrabbedObjectTransform;
    const vector3 place = pivot.position();
    const rotation turned = pivot.rotation();
    pivot.setLocalRotation({});
    weapon.setRotation(turned * inverse(pivot.rotation()) * weapon.rotation());
    weapon.move(place - pivot.position());
}
/// One that can't come back is nobody's now, and perhaps for ever.
void grabbedObjectMeleeAttackSystem::leaveBehind() {
    trace("object can't return, setting next state");
    const ref<transform> thing = currentGrabbedObjectTransform, stuckIn = thing->parent();
    const ref<rigidBody> body = currentObjectRigidbody;
    const ref<grabPhysicalObjectSystem> forHands = currentGrabPhysicalObjectSystem;
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const bool isFixed = isAttachedToSurface, forEver = !weapon->canReUseObjectIfNotReturnActive;
    const vector3 place = thing->position();
    const rotation turned = thing->rotation();
    if (mainGrabObjects) mainGrabObjects->checkIfDropObject(&thing->object());
    if (!thing) return;
    thing->setPose(place, turned);                      // hands put things down before their bearer
    if (isFixed) {
        thing->setParent(stuckIn);
        thing->setOutlivesParent(true);
        if (body) body->setUseGravity(false), body->setKinematic(true);
        if (stuckIn && weapon) weapon->setMainObjectColliderEnabledState(false);        // or it would push away what it hangs on
        trace("is fixed on surface");
    }
    if (!forEver || !forHands) return;
    if (forHands->grabObjectTrigger) forHands->grabObjectTrigger->setEnabled(false);
    if (mainGrabObjects) mainGrabObjects->removeCurrentPhysicalObjectToGrabFound(&thing->object());
    trace("disabling grabbing properties");
}
