// The thrown weapon comes back to the hand, or its thrower goes after it.
#include "abilities/abilities/playerTeleportSystem.h"
#include "blocks/reparent.h"
#include "blocks/repeatedHits.h"
#include "character/locomotion/playerController.h"
#include "core/BezierSpline.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "platform/physics/collider.h"
#include "weapons/firing/shot.h"

// Calls the weapon back if both fighter and weapon allow it. A weapon already on its way or back
// in the hand is in neither accepted state, so a repeated call does nothing.
void grabbedObjectMeleeAttackSystem::returnObject() {
    if (!returnObjectEnabled || !currentGrabPhysicalObjectMeleeAttackSystem || !currentGrabPhysicalObjectMeleeAttackSystem->canReturnObject)
        return;
    // A landed weapon can be called at once, one in flight only if it permits that and 0.6 has
    // passed since the launch. At 0.4 the call is ignored, at 0.7 it is heard.
    const bool canReturnInFlight = currentState == states::flying
            && currentGrabPhysicalObjectMeleeAttackSystem->canReturnWeaponIfNoSurfaceFound && launchTime.hasElapsed(0.6);
    if (currentState != states::landed && !canReturnInFlight) return;
    // The throw has to stop first, or two routines would be moving the same weapon.
    throwRoutine.stop();
    returnRoutine = returnObjectRoutine();
}

/// The arm is held out for as long as the weapon is called, however that ends.
struct scopedAction {
    ref<playerController> controller;
    std::string name;

    scopedAction(ref<playerController> thrower, std::string action) : controller(std::move(thrower)), name(std::move(action)) {
        // An empty name stands for no action; nothing is then started here or stopped in the
        // destructor.
        if (controller && !name.empty()) controller->activateCustomAction(name);
    }

    // A copy would stop the action a second time, and possibly too early.
    scopedAction(const scopedAction&) = delete;

    ~scopedAction() {
        if (controller && !name.empty()) controller->stopCustomAction(name);
    }
};

routine grabbedObjectMeleeAttackSystem::returnObjectRoutine() {
    // The flight is a routine of its own so that its recallAction is gone, and the start action
    // stopped, before catchObject plays the end action.
    co_await flyBackRoutine();
    // The flight also ends when the weapon has vanished or something else has changed the state,
    // and then there is nothing to catch.
    if (currentState == states::returning) catchObject();
}

routine grabbedObjectMeleeAttackSystem::flyBackRoutine() {
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<transform> weaponTransform = currentGrabbedObjectTransform;
    // Set before the delay, so a second call to returnObject during the wait is turned away.
    setThrowState(states::returning);
    spendStamina(useStaminaOnReturnObjectEnabled, returnObjectStaminaState, staminaToUseOnReturnObject,
            customRefillStaminaDelayAfterReturn);
    const scopedAction recallAction(mainPlayerController, weapon->useStartReturnActionName ? weapon->startReturnActionName : "");
    const float delay = weapon ? weapon->delayToReturnObject : 0;
    co_await seconds(delay);
    // The weapon may disappear during any wait, so both refs are tested after each one before they
    // are used.
    if (!weapon || !weaponTransform) co_return;
    detachAndDamage();
    if (currentState != states::returning) co_return;  // whom it hurt may have ended it
    weapon->checkEventOnReturn(true);

    // The curved way needs the fighter's switch, the weapon's switch and a spline to follow.
    // Otherwise the weapon comes straight.
    const bool followsSpline = useSplineToReturnObject && weapon->useSplineForReturn && splineToReturnObject;
    if (followsSpline) alignReturnPath();
    // Measured anew at each call, because the hand moves while the weapon flies.
    const auto handDistance = [&] { return distance(weaponTransform->position(), getHandPose().position); };
    std::optional<easedMove> approach, straightening;  // to the hand; of the blade, close to it
    // A straight return eases toward the hand from the first frame; on a spline, approach stays
    // empty until the weapon is near.
    if (!followsSpline) approach = easedMove::atSpeed(handDistance(), weapon->returnSpeed);
    float progress = 0;
    for (bool caught = false; !caught && currentState == states::returning;) {
        co_await nextFrame();
        if (!weapon || !weaponTransform) co_return;
        const vector3 previousPosition = weaponTransform->position();
        const handPose hand = getHandPose();
        // Leaves the spline for the hand after 0.7 of the way or within 2.5 of it. The path knows
        // nothing of where the hand has moved, so its end can't be relied on for the catch.
        if (!approach && (progress >= 0.7f || handDistance() < 2.5f))
            approach = easedMove::atSpeed(handDistance(), weapon->resetObjectRotationSpeed);
        if (approach) {
            const float fraction = approach->nextLerpFactor();
            // Starts from where the weapon is now, not from where it set out, so a moving hand is
            // followed.
            weaponTransform->setPose(lerp(previousPosition, hand.position, fraction),
                    slerp(weaponTransform->rotation(), hand.orientation, fraction));
            // Caught when the easing is done, or earlier if place and angle already match closely
            // enough.
            caught = fraction >= 1 || (handDistance() < 0.01f && angleBetween(weaponTransform->rotation(), hand.orientation) < 0.2f);
        } else {
            // returnSplineSpeed is the time the whole path takes, so a larger value is slower. At
            // 2, a frame of 0.02 adds 0.01, and 0.7 is reached after 1.4. Zero or less jumps to
            // the end at once.
            progress = weapon->returnSplineSpeed > 0 ? progress + frameTime() / weapon->returnSplineSpeed : 1;
            weaponTransform->setPosition(splineToReturnObject->GetPoint(progress));
        }
        const float remaining = distance(weaponTransform->position(), hand.position);
        // Within 4 of the hand the blade stops spinning and begins to turn straight; until then
        // rotateOnReturn is given 0.
        if (!straightening && remaining < 4) straightening = easedMove::atSpeed(remaining, weapon->resetObjectRotationSpeed);
        rotateOnReturn(straightening ? straightening->nextLerpFactor() : 0);
        damageAlongReturn(previousPosition, weaponTransform->position());
        // The damage just dealt may have ended the return, so the state is asked again before
        // cutting.
        if (currentState == states::returning && weapon->useCutOnReturnObject) tryCut();
    }
}

/// Toward the weapon, level with its thrower.
void grabbedObjectMeleeAttackSystem::alignReturnPath() {
    transform& path = splineToReturnObject->object().transform;
    const vector3 up = path.parent() ? path.parent()->up() : vector3::up,
                  toWeapon = projectOnPlane(currentGrabbedObjectTransform->position() - path.position(), up);
    // A weapon right above or below the path's origin leaves no direction to look in, and the path
    // then keeps its old rotation.
    if (length(toWeapon) > 0.01f) path.setRotation(rotation::looking(toWeapon, up));
    // Set after the turn, so that turning the path can't carry its first point away from the
    // weapon.
    splineToReturnObject->setInitialSplinePoint(currentGrabbedObjectTransform->position());
}

/// The hitbox keeps its own damage for the next throw.
static void dealDamage(const ref<hitCombat>& hitbox, const ref<sceneObject>& target, float damage) {
    const float originalDamage = std::exchange(hitbox->hitDamage, damage);
    hitbox->activateDamage(target);
    // The hit may have removed the hitbox itself, so it is tested before its own damage is put
    // back.
    if (hitbox) hitbox->hitDamage = originalDamage;
}

/// It hurts whom it leaves, as well.
void grabbedObjectMeleeAttackSystem::detachAndDamage() {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<hitCombat> hitbox = currentHitCombat;
    // Taken and cleared together: the surface is needed once more below, but must not stay noted
    // for the next throw.
    const ref<sceneObject> previousSurface = std::exchange(surfaceDetecetedOnObjectThrown, nullptr);
    reparentKeepingSize(currentGrabbedObjectTransform, {});
    // With the collider off, gravity off and the body kinematic, physics no longer moves the
    // weapon, and flyBackRoutine alone decides where it is.
    currentGrabPhysicalObjectMeleeAttackSystem->setMainObjectColliderEnabledState(false);
    if (currentObjectRigidbody) setWeaponGravity(false), currentObjectRigidbody->setKinematic(true);
    detectedObjectsOnReturn.clear();
    const bool wasStuck = std::exchange(isAttachedToSurface, false);
    if (!hitbox) return;
    hitbox->setCurrentExtraDamageValue(0);
    forgetPastHits(&hitbox->object());
    const bool hurts = applyDamageOnSurfaceDetectedOnReturnEnabled && weapon.applyDamageOnSurfaceDetectedOnReturn;
    // Leaving hurts only if the weapon was really stuck, both switches allow it and the hitbox
    // accepts the target. With a multiplier of 1.5 and damage of 20, it deals 30.
    if (wasStuck && previousSurface && hurts && hitbox->checkObjectDetection(previousSurface, false))
        dealDamage(hitbox, previousSurface, generalDamageMultiplierOnObjectReturn * weapon.damageOnSurfaceDetectedOnReturn);
}

// Sweeps a sphere along the step of this frame, so a fast weapon doesn't jump over what stands
// between two positions. A step under 0.001 is left out, as it has hardly any direction.
void grabbedObjectMeleeAttackSystem::damageAlongReturn(vector3 from, vector3 to) {
    const ref<hitCombat> hitbox = currentHitCombat;
    if (!hitbox || !applyDamageOnObjectReturnPathEnabled || !currentGrabPhysicalObjectMeleeAttackSystem->applyDamageOnObjectReturnPath
            || distance(from, to) < 0.001f)
        return;
    const float damage = generalDamageMultiplierOnReturnPath * currentGrabPhysicalObjectMeleeAttackSystem->damageOnObjectReturnPath;
    for (const rayHit& hit : castSphereAll(from, currentGrabPhysicalObjectMeleeAttackSystem->capsuleCastRadius, to - from,
                 distance(from, to), hitbox->layerMask)) {
        // Each object is struck once in a return, even if it has several colliders or lies in the
        // way for several frames.
        if (!hit.object || contains(detectedObjectsOnReturn, hit.object) || !stopsShots(hit.collider, playerControllerSceneObject))
            continue;
        // Tested on each turn, since the hit before may have taken the hitbox away.
        if (!hitbox || !hitbox->checkObjectDetection(hit.object, false)) continue;
        detectedObjectsOnReturn.push_back(hit.object);
        dealDamage(hitbox, hit.object, damage);
    }
}

// Either straightens or spins, not both. Once straightening has begun the spin stops; a weapon
// that doesn't spin keeps its angle until then.
void grabbedObjectMeleeAttackSystem::rotateOnReturn(float straightenFraction) {
    if (!objectRotationPoint) return;
    transform& pivot = *objectRotationPoint;
    if (straightenFraction > 0) pivot.setLocalRotation(slerp(pivot.localRotation(), {}, straightenFraction));
    else if (currentGrabPhysicalObjectMeleeAttackSystem->returnObjectWithRotation)
        pivot.turn({throwObjectRotationSpeed * frameTime(), 0, 0});
}

/// As the hands would hold it now, whatever the view has become since the throw.
grabbedObjectMeleeAttackSystem::handPose grabbedObjectMeleeAttackSystem::getHandPose() const {
    handPose hand;
    if (currentGrabPhysicalObjectSystem) hand.carryPoint = currentGrabPhysicalObjectSystem->getCurrentObjectParent();
    if (mainGrabObjects) hand.heldPose = mainGrabObjects->getCurrentReferencePosition();
    // Without a carry point the fighter's own transform serves as parent, and without a held pose
    // the weapon sits right at that parent. catchObject falls back the same way, so the flight
    // ends where the catch puts the weapon.
    const transform& parent = hand.carryPoint ? *hand.carryPoint : object().transform;
    hand.position = hand.heldPose ? parent.pointToWorld(hand.heldPose->localPosition()) : parent.position();
    hand.orientation = parent.rotation() * (hand.heldPose ? hand.heldPose->localRotation() : rotation{});
    return hand;
}

// Puts the weapon back in the hand and undoes what detachAndDamage and the flight changed. Also
// called by endThrow, with the weapon still some way off.
void grabbedObjectMeleeAttackSystem::catchObject() {
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const handPose hand = getHandPose();
    reparentKeepingSize(currentGrabbedObjectTransform, hand.carryPoint ? hand.carryPoint : ref<transform>(&object().transform));
    hand.heldPose ? currentGrabbedObjectTransform->setLocalPose(hand.heldPose->localPosition(), hand.heldPose->localRotation())
                  : currentGrabbedObjectTransform->setLocalPose({}, {});
    // Removes whatever is left of the spin, since the return may end before the blade is straight.
    if (objectRotationPoint) objectRotationPoint->setLocalRotation({});
    const auto grabbable = weapon->mainGrabPhysicalObjectSystem;
    // Back on after the flight, unless the weapon wants its collider off while it is held.
    weapon->setMainObjectColliderEnabledState(!grabbable || !grabbable->disableObjectColliderWhileGrabbed);
    setThrowState(states::ready);
    lastTimeObjectReturn = now();
    restoreShieldAndCollider();
    // The profile is put in force again; false marks this as a return, so it isn't turned away as
    // thrown. It follows setThrowState, when the fighter is ready once more.
    checkGrabbedWeaponInfoStateAtStart(weapon->weaponInfoName, false);
    if (mainPlayerController && weapon->useEndReturnActionName) mainPlayerController->activateCustomAction(weapon->endReturnActionName);
    weapon->checkEventOnReturn(false);
    checkEventOnThrowOrReturnObject(false);
}

/// When switched off: what is still in the hand stays there, what flies falls, what comes back is caught.
void grabbedObjectMeleeAttackSystem::endThrow() {
    // All routines are stopped before the state is looked at, so none of them can go on moving the
    // weapon after it has been settled. A weapon that has landed stays where it is.
    stopDisableBlockInputPausedStateWithDurationRoutine();
    stopActivateTeleportRoutine();
    throwRoutine.stop();
    returnRoutine.stop();
    if (!currentGrabPhysicalObjectMeleeAttackSystem || !currentGrabbedObjectTransform) return;
    if (currentState == states::throwing) cancelThrowObject();
    else if (currentState == states::flying) endFlight({});
    else if (currentState == states::returning) catchObject();
}

// Teleport to it

void grabbedObjectMeleeAttackSystem::inputActivateTeleport() {
    // Needs a thrown weapon and a fighter who isn't busy, blocking or attacking, and then the
    // leave of both fighter and weapon.
    if (!objectThrown || playerIsBusy() || blockActive || attackInProcess) return;
    if (!teleportPlayerOnThrowEnabled || !currentGrabPhysicalObjectMeleeAttackSystem->teleportPlayerOnThrowEnabled) return;
    activateTeleport();
}

void grabbedObjectMeleeAttackSystem::activateTeleport() {
    if (!mainPlayerTeleportSystem || !mainPlayerController || !currentGrabbedObjectTransform) return;
    mainPlayerTeleportSystem->teleportPlayer(&mainPlayerController->object().transform, currentGrabbedObjectTransform->position(), false,
            true, cameraFovOnTeleport, cameraFovOnTeleportSpeed, teleportSpeed, true, teleportInstantlyToPosition, true,
            useSmoothCameraFollowStateOnTeleport, smoothCameraFollowDuration);
    // Started after teleportPlayer, because its loop runs only while the teleport system reports a
    // teleport in process.
    teleportRoutine = activateTeleportRoutine();
}

void grabbedObjectMeleeAttackSystem::stopActivateTeleportRoutine() { teleportRoutine.stop(); }

routine grabbedObjectMeleeAttackSystem::activateTeleportRoutine() {
    {
        const scopedFlag teleporting(teleportInProcess, teleportRoutine);
        // Taken once: the journey goes to where the weapon was at the start, even if it moves on.
        const vector3 target = currentGrabbedObjectTransform->position();
        eventOnStartTeleport();
        std::optional<timestamp> nearSince;
        for (bool arrived = false; !arrived && mainPlayerTeleportSystem && mainPlayerTeleportSystem->teleportInProcess;) {
            co_await nextFrame();
            if (!mainPlayerController) co_return;
            const float remaining = distance(mainPlayerController->object().transform.position(), target);
            arrived = remaining < minDistanceToStopTeleport;
            // A clock for getting stuck just short of the goal. With a stop distance of 1, he has
            // arrived below 1 and the clock starts below 2; if 0.5 passes without arrival, it
            // counts as arrived. Once started, the clock isn't set back.
            if (!nearSince && remaining < minDistanceToStopTeleport + 1) nearSince.emplace().setToNow();
            if (arrived || !nearSince || !nearSince->hasElapsed(0.5)) continue;
            logInformation("too much time without moving", this);
            arrived = true;
        }
        // Reached by arrival, by giving up and by a teleport that ended by itself, so the teleport
        // system is told in each of these cases.
        if (mainPlayerTeleportSystem) mainPlayerTeleportSystem->resumeIfTeleportActive();
    }
    if (grabMeleeWeaponOnTeleportPositionReached) returnObject();  // not by its key: that would throw it if it is back already
    eventOnEndTeleport();
}
