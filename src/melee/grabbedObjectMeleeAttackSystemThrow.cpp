// The weapon leaves the hand: aimed, in flight, and where it lands. Its way back is in a file of its own.
#include "abilities/stats/staminaSystem.h"
#include "blocks/aimRay.h"
#include "blocks/forceModes.h"
#include "blocks/getFrom.h"
#include "blocks/reparent.h"
#include "blocks/repeatedHits.h"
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
#include "weapons/firing/shot.h"

// Asked for

void grabbedObjectMeleeAttackSystem::inputThrowOrReturnObject() {
    if (currentState == states::none || playerIsBusy() || blockActive || attackInProcess) return;
    if (throwObjectInputPausedForStamina && generalStaminaUseMultiplier > 0) return logDebug("not enough stamina");
    if (objectThrown) returnObject();
    else if (!playerOnGroundToActivateThrow || !mainPlayerController || mainPlayerController->isPlayerOnGround()) throwObject();
}

void grabbedObjectMeleeAttackSystem::throwObject() {
    if (!throwObjectEnabled || currentState != states::ready) return;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    if (weapon.canThrowObject && !weapon.keepGrabbedObjectState) throwRoutine = prepareThrow();
}

routine grabbedObjectMeleeAttackSystem::prepareThrow() {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    continueObjecThrowActivated = false;
    setThrowState(states::throwing);
    spendStamina(useStaminaOnThrowObjectEnabled, throwObjectStaminaState, staminaToUseOnThrowObject, customRefillStaminaDelayAfterThrow);
    setGrabbedObjectClonnedColliderEnabledState(false);
    findObjectToFollow();
    turnThrowerToAim();
    if (shieldActive) setShieldParentState(false);
    if (weapon.useThrowActionName && mainPlayerController) mainPlayerController->activateCustomAction(weapon.throwActionName);
    co_await nextFrame();
    if (currentGrabPhysicalObjectMeleeAttackSystem->delayToThrowObject > 0) continueThrowObject();
}

void grabbedObjectMeleeAttackSystem::continueThrowObject() {
    if (currentState == states::throwing && !continueObjecThrowActivated) throwRoutine = performThrow();
}

void grabbedObjectMeleeAttackSystem::cancelThrowObject() {
    if (currentState != states::throwing) return;
    logDebug("cancel throw object");
    throwRoutine.stop();
    setThrowState(states::ready);
    restoreShieldAndCollider();
}

/// The weapon knows it too: put away in flight, it is called back when it is drawn again.
void grabbedObjectMeleeAttackSystem::setThrowState(states next) {
    setState(next);
    currentGrabPhysicalObjectMeleeAttackSystem->setObjectThrownState(next != states::ready);
}

void grabbedObjectMeleeAttackSystem::restoreShieldAndCollider() {
    if (!currentGrabPhysicalObjectMeleeAttackSystem->disableMeleeObjectCollider) setGrabbedObjectClonnedColliderEnabledState(true);
    if (shieldActive) setShieldParentState(true);
}

void grabbedObjectMeleeAttackSystem::spendStamina(bool enabled, const std::string& stateName, float amount, float refillDelay) {
    if (enabled && mainStaminaSystem)
        mainStaminaSystem->activeStaminaStateWithCustomAmount(stateName, generalStaminaUseMultiplier * amount, refillDelay);
}

void grabbedObjectMeleeAttackSystem::setGrabbedObjectClonnedColliderEnabledState(bool state) {
    if (mainGrabObjects) mainGrabObjects->setGrabbedObjectClonnedColliderEnabledState(state);
}

void grabbedObjectMeleeAttackSystem::checkEventOnThrowOrReturnObject(bool state) {
    if (useEventsOnThrowReturnObject) state ? eventOnThrowObject() : eventOnReturnObject();
}

// Aimed

/// Where its thrower looks, or faces when he has no camera.
ray grabbedObjectMeleeAttackSystem::getThrowRay() const {
    const vector3 hand = currentGrabbedObjectTransform->position();
    return mainCameraTransform ? aimRay(*mainCameraTransform, hand) : ray{hand, object().transform.forward()};
}

/// Otherwise he could throw through his own body.
void grabbedObjectMeleeAttackSystem::turnThrowerToAim() {
    transform& character = playerControllerSceneObject->transform;
    const vector3 direction = mainCameraTransform ? projectOnPlane(getThrowRay().direction, character.up()) : vector3::zero;
    if (length(direction) > 0.01f) character.setRotation(rotation::looking(direction, character.up()));
}

void grabbedObjectMeleeAttackSystem::findObjectToFollow() {
    objectToFollow = {};
    if (!checkIfObjectToFollowOnThrowMeleeWeapon) return;
    rayHit aimHit;
    if (mainPlayerController && mainPlayerController->isPlayerLookingAtTarget())
        objectToFollow = mainPlayerController->getCurrentTargetToLook();
    else if (castLineOfFire(getThrowRay(), playerControllerSceneObject, aimHit, endless, throwObjectsLayerToCheck))
        if (const auto marked = getFrom<objectToFollowOnThrowMeleeWeapon>(aimHit.object)) objectToFollow = marked->getMainObjectToFollow();
}

// In flight

routine grabbedObjectMeleeAttackSystem::performThrow() {
    continueObjecThrowActivated = true;
    if (const float delay = currentGrabPhysicalObjectMeleeAttackSystem->delayToThrowObject; delay > 0) co_await seconds(delay);
    launch();
    std::optional<rayHit> hit;
    vector3 previousPosition = pointOnBodyAxis(currentGrabbedObjectTransform->position());
    for (bool endsInAir = false; !hit && !endsInAir;) {
        co_await nextFrame();
        if (!currentGrabbedObjectTransform || !currentObjectRigidbody) co_return;
        const vector3 position = currentGrabbedObjectTransform->position();
        hit = sweepForHit(previousPosition, position);
        if (!hit && surfaceToQuicklyTeleportLocated && launchTime.elapsed() > timeToReachSurfaceOnQuickTeleport
                && hitToQuicklyTeleport.object)
            hit = hitToQuicklyTeleport;
        endsInAir = launchTime.hasElapsed(maxFlightTime())
                || (hit && currentGrabPhysicalObjectMeleeAttackSystem->useCutOnThrowObject && tryCut());
        if (endsInAir) hit.reset();
        if (objectToFollow)
            currentObjectRigidbody->setVelocity(normalized(objectToFollow->position() - position) * followObjectOnThrowMeleeWeaponSpeed);
        turnInFlight(position - previousPosition);
        previousPosition = position;
    }
    endFlight(hit);
    if (currentState != states::landed) co_return;  // whoever was hit has taken it, or it is dropped for good
    if (surfaceDetected && currentGrabPhysicalObjectMeleeAttackSystem->returnWeaponIfObjectDetected) returnObject();
    else if (surfaceToQuicklyTeleportLocated) inputActivateTeleport();
    if (currentState != states::landed || !isAttachedToSurface) co_return;
    const ref<transform> attachReference = currentGrabPhysicalObjectMeleeAttackSystem->attachToCharactersReferenceTransform;
    easedMove ease(currentGrabPhysicalObjectMeleeAttackSystem->attachToSurfaceAdjustSpeed);
    while (surfaceDetecetedOnObjectThrown && surfaceDetecetedOnObjectThrown->isActiveInScene()) {
        if (isStuckInLimb && attachReference && !ease.isOverdue(0)) {
            const float lerpFactor = ease.nextLerpFactor();
            transform& weapon = *currentGrabbedObjectTransform;
            weapon.setLocalPose(lerp(weapon.localPosition(), attachReference->localPosition(), lerpFactor),
                    slerp(weapon.localRotation(), attachReference->localRotation(), lerpFactor));
        }
        co_await nextFrame();
        if (!currentGrabbedObjectTransform) co_return;
    }
    isAttachedToSurface = false;
    startFalling();  // what it stuck in is gone
}

void grabbedObjectMeleeAttackSystem::launch() {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<transform> weaponTransform = currentGrabbedObjectTransform;
    turnThrowerToAim();  // he may have walked on
    const ray view = getThrowRay();
    rayHit aimHit;
    const bool found = castLineOfFire(view, playerControllerSceneObject, aimHit, endless, throwObjectsLayerToCheck);
    const vector3 from = weaponTransform->position();
    throwDirection = found ? normalized(aimHit.point - from) : view.direction;
    surfaceToQuicklyTeleportLocated = found && weapon.throwWeaponQuicklyAndTeleportIfSurfaceFound;
    setThrowState(states::flying);
    reparentKeepingSize(weaponTransform, {});
    currentGrabPhysicalObjectMeleeAttackSystem->setMainObjectColliderEnabledState(false);  // `sweepForHit` sees more
    if (objectRotationPoint) flightRotation = rotation::looking(throwDirection, objectRotationPoint->up());
    if (currentObjectRigidbody) {
        rigidBody& body = *currentObjectRigidbody;
        const float speed = weapon.throwSpeed * (surfaceToQuicklyTeleportLocated ? weapon.extraSpeedOnThrowWeaponQuicklyAndTeleport : 1)
                * (isContinuous(throwObjectsForceMode) ? 0.02f : 1);
        body.setKinematic(false);
        body.setUseGravity(false);
        body.setFreezeRotation(true);  // what turns is the blade
        body.setVelocity(throwDirection * speed);
        hitToQuicklyTeleport = aimHit;
        timeToReachSurfaceOnQuickTeleport = speed > 0 ? distance(from, aimHit.point) / speed : 0;
    }
    launchTime.setToNow();
    lastTimeObjectThrown = now();
    takeUnarmedStance();
    currentGrabPhysicalObjectMeleeAttackSystem->checkEventOnThrow(true);
    if (currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->useEventsOnGrabDropObject) currentGrabbedWeaponInfo->eventOnDropObject();
    checkEventOnThrowOrReturnObject(true);
}

/// He moves like somebody without a weapon, until he has it back.
void grabbedObjectMeleeAttackSystem::takeUnarmedStance() {
    if (!currentGrabbedWeaponInfo || !mainPlayerController) return;
    using held = playerController::held;
    if (currentGrabbedWeaponInfo->setPreviousStrafeModeOnDropObject) mainPlayerController->letGo(held::strafeMode, this);
    mainPlayerController->hold({held::facingRunDirection, held::strafeID}, this, false);
    mainPlayerController->holdWithValue(held::playerStatusID, this, 0);
}

float grabbedObjectMeleeAttackSystem::maxFlightTime() const {
    return currentGrabPhysicalObjectMeleeAttackSystem->maxTimeOnAirIfNoSurfaceFound
            + (objectToFollow ? extraWeaponOnAirTimeIfObjectToFollowDetected : 0);
}

/// Within him, level with a point: what lies between him and his hand is met as well.
vector3 grabbedObjectMeleeAttackSystem::pointOnBodyAxis(vector3 position) const {
    const transform& character = playerControllerSceneObject->transform;
    return character.position() + project(position - character.position(), character.up());
}

/// Walls are met where the weapon flies. Who can be hurt is met by the whole of it, and nobody aims to a hand's breadth.
std::optional<rayHit> grabbedObjectMeleeAttackSystem::sweepForHit(vector3 from, vector3 to) const {
    const vector3 movement = to - from;
    if (length(movement) < 0.001f) return {};
    const auto canHit = [&](const rayHit& hit) {
        return stopsShots(hit.collider, playerControllerSceneObject) && !hit.object->transform.isSameOrBelow(currentGrabbedObjectTransform);
    };
    std::optional<rayHit> wall;
    for (const rayHit& hit : castRayAll(from, movement, length(movement), throwObjectsLayerToCheck))
        if (canHit(hit)) {
            wall = hit;
            break;
        }
    const float clearDistance = wall ? wall->distance : length(movement);
    const float radius = std::max(currentGrabPhysicalObjectMeleeAttackSystem->capsuleCastRadius, 0.25f);
    for (rayHit& hit :
            castSphereAll(from, radius, movement, clearDistance, currentHitCombat ? currentHitCombat->layerMask : throwObjectsLayerToCheck))
        if (canHit(hit) && applyDamage::objectCanBeDamaged(hit.object)) return hit;
    return wall;
}

void grabbedObjectMeleeAttackSystem::turnInFlight(vector3 movement) {
    if (!objectRotationPoint) return;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    transform& pivot = *objectRotationPoint;
    const auto turnTo = [&](rotation targetRotation, float speed) {
        pivot.setRotation(slerp(pivot.rotation(), targetRotation, 1 - std::exp(-speed * frameTime())));
    };
    rayHit ahead;
    if (!weapon.throwObjectWithRotation) turnTo(flightRotation, 10);
    else if (weapon.rotateWeaponToSurfaceLocatedWhenCloseEnough && length(movement) > 0
            && castLineOfFire({pivot.position(), movement}, playerControllerSceneObject, ahead, 5, throwObjectsLayerToCheck))
        turnTo(rotation::looking(ahead.point - pivot.position(), pivot.up()), 25);
    else pivot.turn({throwObjectRotationSpeed * frameTime(), 0, 0});
}

bool grabbedObjectMeleeAttackSystem::tryCut() {
    if (!mainSliceSystem) return false;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    mainSliceSystem->setCustomCutTransformValues(weapon.cutOverlapBoxSize, weapon.cutPositionTransform, weapon.cutDirectionTransform,
            weapon.planeDefiner1, weapon.planeDefiner2, weapon.planeDefiner3);
    mainSliceSystem->activateCut();
    return mainSliceSystem->anyObjectDetectedOnLastSlice();
}

// Landed

void grabbedObjectMeleeAttackSystem::endFlight(std::optional<rayHit> hit) {
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    surfaceDetecetedOnObjectThrown = hit ? hit->object : nullptr;
    isAttachedToSurface = surfaceDetectedIsDead = isStuckInLimb = false;
    setThrowState(states::landed);
    if (hit) turnTipForward();
    movePivotRotationToWeapon();
    if (hit) {
        const ref<transform> tip =
                weapon->mainDamagePositionTransform ? weapon->mainDamagePositionTransform : currentGrabbedObjectTransform;
        const bool canBeDamaged = applyDamage::objectCanBeDamaged(hit->object);
        if (!canBeDamaged) keepGripOutside(*hit);
        if (!canBeDamaged || hit->distance > 0) currentGrabbedObjectTransform->move(hit->point - tip->position());
        if (currentObjectRigidbody) currentObjectRigidbody->setVelocity({});
        damageAtImpact(hit->object);
        if (currentState != states::landed) return;
        tryStickIn(*hit, canBeDamaged);
        checkSurfaceOnThrowWeapon(surfaceDetecetedOnObjectThrown);
    }
    if (!isAttachedToSurface) startFalling();
    if (currentGrabPhysicalObjectSystem) currentGrabPhysicalObjectSystem->setLastParentAssigned(currentGrabbedObjectTransform->parent());
    if (!weapon->canReturnObject) abandonWeapon();
    weapon->checkEventOnThrow(false);
}

void grabbedObjectMeleeAttackSystem::damageAtImpact(ref<sceneObject> hitObject) {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<hitCombat> hitbox = currentHitCombat;
    if (!hitbox) return;
    if (weapon.damageOnSurfaceDetectedOnThrow > 0)
        hitbox->setNewHitDamage(weapon.damageOnSurfaceDetectedOnThrow * generalDamageOnSurfaceDetectedOnThrow);
    hitbox->setCustomForceDirection(throwDirection);
    hitbox->setCustomForceAmount(weapon.forceToApplyToSurfaceFound);
    hitbox->setCustomForceToVehiclesMultiplier(weapon.forceExtraToApplyOnVehiclesFound);
    hitbox->setCurrentState(false);
    forgetPastHits(&hitbox->object());
    const ref<sceneObject> character = applyDamage::getCharacterOrVehicle(hitObject);
    for (const auto& nearby :
            overlapSphere(currentGrabbedObjectTransform->position(), weapon.capsuleCastRadius + 0.05f, hitbox->layerMask)) {
        const bool isOtherTarget = nearby && &nearby->object() != hitObject
                && (!character || applyDamage::getCharacterOrVehicle(&nearby->object()) != character);
        if (isOtherTarget && stopsShots(nearby, playerControllerSceneObject) && hitbox) hitbox->activateDamage(&nearby->object());
    }
    if (hitbox && hitObject) hitbox->checkObjectDetected(hitObject, false);
    if (!hitbox) return;
    hitbox->setCustomForceDirection({});
    hitbox->setCustomForceAmount(0);
    hitbox->setCustomForceToVehiclesMultiplier(0);
}

/// However it was turning: a sword sticks by its point, an axe by its edge.
void grabbedObjectMeleeAttackSystem::turnTipForward() {
    const ref<transform> tip = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    if (!tip || !objectRotationPoint) return;
    const vector3 toTip = objectRotationPoint->directionToLocal(tip->position() - objectRotationPoint->position());
    objectRotationPoint->setRotation(rotation::looking(throwDirection, playerControllerSceneObject->transform.up())
            * inverse(rotation::looking(toTip)));
}

/// Thrown at the ground some way ahead it would stick there with its shaft below.
void grabbedObjectMeleeAttackSystem::keepGripOutside(const rayHit& hit) {
    const ref<transform> grip = currentGrabbedObjectTransform,
                         tip = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    if (tip && dot(grip->position() - tip->position(), hit.normal) < 0)
        grip->setRotation(rotation::about(throwDirection, 180) * grip->rotation());
}

/// In walls and in the living; from the dead it falls.
void grabbedObjectMeleeAttackSystem::tryStickIn(const rayHit& hit, bool couldBeDamaged) {
    if (!hit.object) return;
    surfaceDetectedIsDead = couldBeDamaged && applyDamage::checkIfDead(hit.object);
    if (showDebugPrint && couldBeDamaged == surfaceDetectedIsDead) logInformation(couldBeDamaged ? "target killed" : "target dead", this);
    if (surfaceDetectedIsDead) return;
    isAttachedToSurface = true;
    const ref<transform> weaponTransform = currentGrabbedObjectTransform,
                         tip = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    if (currentObjectRigidbody) currentObjectRigidbody->setKinematic(true);
    if (couldBeDamaged)
        isStuckInLimb = applyDamage::attachObjectToSurfaceFound(&hit.object->transform, weaponTransform,
                tip ? tip->position() : weaponTransform->position(), false);
    if (!isStuckInLimb && (hit.body || hit.object->tag() == movingObjectsTag))
        applyDamage::checkParentToAssign(weaponTransform, &hit.object->transform);
    // it has met the capsule around him, not him
    if (isStuckInLimb && tip) weaponTransform->move((weaponTransform->parent()->position() - tip->position()) * 0.5f);
    weaponTransform->setOutlivesParent(true);
}

void grabbedObjectMeleeAttackSystem::startFalling() {
    reparentKeepingSize(currentGrabbedObjectTransform, {});
    if (currentObjectRigidbody) {
        currentObjectRigidbody->setKinematic(false);
        currentObjectRigidbody->setFreezeRotation(false);
        setWeaponGravity(true);
    }
    currentGrabPhysicalObjectMeleeAttackSystem->setMainObjectColliderEnabledState(true);
}

/// By a pull of its own, if it has one: it may have been taken off a ceiling.
void grabbedObjectMeleeAttackSystem::setWeaponGravity(bool state) {
    const auto ownGravity = currentObjectRigidbody->object().get<artificialObjectGravity>();
    if (ownGravity) ownGravity->active = state;
    else currentObjectRigidbody->setUseGravity(state);
}

/// The weapon itself is now turned as its blade has been in flight.
void grabbedObjectMeleeAttackSystem::movePivotRotationToWeapon() {
    if (!objectRotationPoint || objectRotationPoint == currentGrabbedObjectTransform) return;
    transform &pivot = *objectRotationPoint, &weapon = *currentGrabbedObjectTransform;
    const vector3 position = pivot.position();
    const rotation orientation = pivot.rotation();
    pivot.setLocalRotation({});
    weapon.setRotation(orientation * inverse(pivot.rotation()) * weapon.rotation());
    weapon.move(position - pivot.position());
}

/// One that can't come back is nobody's now, and perhaps for ever.
void grabbedObjectMeleeAttackSystem::abandonWeapon() {
    logDebug("object can't return, setting next state");
    const ref<transform> weaponTransform = currentGrabbedObjectTransform, stuckIn = weaponTransform->parent();
    const ref<rigidBody> body = currentObjectRigidbody;
    const ref<grabPhysicalObjectSystem> grabbable = currentGrabPhysicalObjectSystem;
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const bool wasStuck = isAttachedToSurface, isLostForGood = !weapon->canReUseObjectIfNotReturnActive;
    const vector3 position = weaponTransform->position();
    const rotation orientation = weaponTransform->rotation();
    if (mainGrabObjects) mainGrabObjects->checkIfDropObject(&weaponTransform->object());
    if (!weaponTransform) return;
    weaponTransform->setPose(position, orientation);  // hands put things down before their bearer
    if (wasStuck) {
        weaponTransform->setParent(stuckIn);
        weaponTransform->setOutlivesParent(true);
        if (body) body->setUseGravity(false), body->setKinematic(true);
        if (stuckIn && weapon) weapon->setMainObjectColliderEnabledState(false);  // or it would push away what it hangs on
        logDebug("is fixed on surface");
    }
    if (!isLostForGood || !grabbable) return;
    if (grabbable->grabObjectTrigger) grabbable->grabObjectTrigger->setEnabled(false);
    if (mainGrabObjects) mainGrabObjects->removeCurrentPhysicalObjectToGrabFound(&weaponTransform->object());
    logDebug("disabling grabbing properties");
}
