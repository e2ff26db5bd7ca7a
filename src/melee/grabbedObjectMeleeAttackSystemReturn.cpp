// The thrown weapon comes back to the hand, or its thrower goes after it.
#include "abilities/abilities/playerTeleportSystem.h"
#include "blocks/launches.h"
#include "blocks/riding.h"
#include "character/locomotion/playerController.h"
#include "core/BezierSpline.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "platform/physics/collider.h"
#include "weapons/firing/inside/shot.h"

void grabbedObjectMeleeAttackSystem::returnObject() {
    if (!returnObjectEnabled || !currentGrabPhysicalObjectMeleeAttackSystem || !currentGrabPhysicalObjectMeleeAttackSystem->canReturnObject) return;
    const bool early = now == states::flying && currentGrabPhysicalObjectMeleeAttackSystem->canReturnWeaponIfNoSurfaceFound && flight.isOver(0.6);
    if (now != states::lying && !early) return;
    throwRoutine.stop();
    returnRoutine = returnObjectRoutine();
}
/// The arm is held out for as long as the weapon is called, however that ends.
struct callingAct {
    ref<playerController> who;
    std::string name;
    callingAct(ref<playerController> caller, std::string act) : who(std::move(caller)), name(std::move(act)) { if (who && !name.empty()) who->activateCustomAction(name); }
    callingAct(const callingAct&) = delete;
    ~callingAct() { if (who && !name.empty()) who->stopCustomAction(name); }
};
routine grabbedObjectMeleeAttackSystem::returnObjectRoutine() {
    co_await flyBackRoutine();
    if (now == states::returning) catchObject();
}
routine grabbedObjectMeleeAttackSystem::flyBackRoutine() {
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<transform> thing = currentGrabbedObjectTransform;
    setThrown(states::returning);
    spendStamina(useStaminaOnReturnObjectEnabled, returnObjectStaminaState, staminaToUseOnReturnObject, customRefillStaminaDelayAfterReturn);
    const callingAct call(mainPlayerController, weapon->useStartReturnActionName ? weapon->startReturnActionName : "");
    const float delay = weapon ? weapon->delayToReturnObject : 0;
    co_await seconds(delay);
    if (!weapon || !thing) co_return;
    pullOut();
    if (now != states::returning) co_return;            // who was hurt by it took revenge
    weapon->checkEventOnReturn(true);

    const bool followsSpline = useSplineToReturnObject && weapon->useSplineForReturn && splineToReturnObject;
    if (followsSpline) layPathOfReturn();
    const auto farFromHand = [&] { return distance(thing->position(), placeInHand().position); };
    std::optional<glide> way, straighten;               // straight to the hand; the blade, near it
    if (!followsSpline) way = glide::atSpeed(farFromHand(), weapon->returnSpeed);
    float progress = 0;
    for (bool caught = false; !caught && now == states::returning;) {
        co_await nextFrame();
        if (!weapon || !thing) co_return;
        const vector3 before = thing->position();
        const poseInHand hand = placeInHand();
        if (!way && (progress >= 0.7f || farFromHand() < 2.5f)) way = glide::atSpeed(farFromHand(), weapon->resetObjectRotationSpeed);
        if (way) {
            const float share = way->share();
            thing->setPose(lerp(before, hand.position, share), slerp(thing->rotation(), hand.turned, share));
            caught = share >= 1 || (farFromHand() < 0.01f && angleBetween(thing->rotation(), hand.turned) < 0.2f);
        } else {
            progress = weapon->returnSplineSpeed > 0 ? progress + frameTime() / weapon->returnSplineSpeed : 1;
            thing->setPosition(splineToReturnObject->GetPoint(progress));
        }
        const float left = distance(thing->position(), hand.position);
        if (!straighten && left < 4) straighten = glide::atSpeed(left, weapon->resetObjectRotationSpeed);
        turnOnReturn(straighten ? straighten->share() : 0);
        hurtOnReturn(before, thing->position());
        if (now == states::returning && weapon->useCutOnReturnObject) cut();
    }
}
/// Toward the weapon, level with its thrower.
void grabbedObjectMeleeAttackSystem::layPathOfReturn() {
    transform& path = splineToReturnObject->object().transform;
    const vector3 up = path.parent() ? path.parent()->up() : vector3::up, way = projectOnPlane(currentGrabbedObjectTransform->position() - path.position(), up);
    if (length(way) > 0.01f) path.setRotation(rotation::looking(way, up));
    splineToReturnObject->setInitialSplinePoint(currentGrabbedObjectTransform->position());
}
/// Whatever it does on its way back, the next throw hurts as this one did.
static void hurtInPassing(const ref<hitCombat>& blade, const ref<sceneObject>& whom, float damage) {
    const float own = std::exchange(blade->hitDamage, damage);
    blade->activateDamage(whom);
    if (blade) blade->hitDamage = own;
}
/// It hurts whom it leaves, as well.
void grabbedObjectMeleeAttackSystem::pullOut() {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    const ref<hitCombat> blade = currentHitCombat;
    const ref<sceneObject> left = std::exchange(surfaceDetecetedOnObjectThrown, nullptr);
    hangOn(currentGrabbedObjectTransform, {});
    currentGrabPhysicalObjectMeleeAttackSystem->setMainObjectColliderEnabledState(false);
    if (currentObjectRigidbody) setFalling(false), currentObjectRigidbody->setKinematic(true);
    detectedObjectsOnReturn.clear();
    const bool wasStuck = std::exchange(isAttachedToSurface, false);
    if (!blade) return;
    blade->setCurrentExtraDamageValue(0);
    beginLaunch(&blade->object());
    const bool hurts = applyDamageOnSurfaceDetectedOnReturnEnabled && weapon.applyDamageOnSurfaceDetectedOnReturn;
    if (wasStuck && left && hurts && blade->checkObjectDetection(left, false)) hurtInPassing(blade, left, generalDamageMultiplierOnObjectReturn * weapon.damageOnSurfaceDetectedOnReturn);
}
void grabbedObjectMeleeAttackSystem::hurtOnReturn(vector3 from, vector3 to) {
    const ref<hitCombat> blade = currentHitCombat;
    if (!blade || !applyDamageOnObjectReturnPathEnabled || !currentGrabPhysicalObjectMeleeAttackSystem->applyDamageOnObjectReturnPath || distance(from, to) < 0.001f) return;
    const float damage = generalDamageMultiplierOnReturnPath * currentGrabPhysicalObjectMeleeAttackSystem->damageOnObjectReturnPath;
    for (const rayHit& hit : castSphereAll(from, currentGrabPhysicalObjectMeleeAttackSystem->capsuleCastRadius, to - from, distance(from, to), blade->layerMask)) {
        if (!hit.object || contains(detectedObjectsOnReturn, hit.object) || !meetsShots(hit.collider, playerControllerSceneObject)) continue;
        if (!blade || !blade->checkObjectDetection(hit.object, false)) continue;
        detectedObjectsOnReturn.push_back(hit.object);
        hurtInPassing(blade, hit.object, damage);
    }
}
void grabbedObjectMeleeAttackSystem::turnOnReturn(float straightened) {
    if (!objectRotationPoint) return;
    transform& pivot = *objectRotationPoint;
    if (straightened > 0) pivot.setLocalRotation(slerp(pivot.localRotation(), {}, straightened));
    else if (currentGrabPhysicalObjectMeleeAttackSystem->returnObjectWithRotation) pivot.turn({throwObjectRotationSpeed * frameTime(), 0, 0});
}
/// As the hands would hold it now, whatever the view has become since the throw.
grabbedObjectMeleeAttackSystem::poseInHand grabbedObjectMeleeAttackSystem::placeInHand() const {
    poseInHand hand;
    if (currentGrabPhysicalObjectSystem) hand.parent = currentGrabPhysicalObjectSystem->getCurrentObjectParent();
    if (mainGrabObjects) hand.reference = mainGrabObjects->getCurrentReferencePosition();
    const transform& parent = hand.parent ? *hand.parent : object().transform;
    hand.position = hand.reference ? parent.pointToWorld(hand.reference->localPosition()) : parent.position();
    hand.turned = parent.rotation() * (hand.reference ? hand.reference->localRotation() : rotation{});
    return hand;
}
void grabbedObjectMeleeAttackSystem::catchObject() {
    const ref<grabPhysicalObjectMeleeAttackSystem> weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const poseInHand hand = placeInHand();
    hangOn(currentGrabbedObjectTransform, hand.parent ? hand.parent : ref<transform>(&object().transform));
    hand.reference ? currentGrabbedObjectTransform->setLocalPose(hand.reference->localPosition(), hand.reference->localRotation()) : currentGrabbedObjectTransform->setLocalPose({}, {});
    if (objectRotationPoint) objectRotationPoint->setLocalRotation({});
    const auto thing = weapon->mainGrabPhysicalObjectSystem;
    weapon->setMainObjectColliderEnabledState(!thing || !thing->disableObjectColliderWhileGrabbed);
    setThrown(states::ready);
    lastTimeObjectReturn = ::now();
    takeShieldAndBumperBack();
    checkGrabbedWeaponInfoStateAtStart(weapon->weaponInfoName, false);
    if (mainPlayerController && weapon->useEndReturnActionName) mainPlayerController->activateCustomAction(weapon->endReturnActionName);
    weapon->checkEventOnReturn(false);
    checkEventOnThrowOrReturnObject(false);
}
/// Its bearer sleeps: what is still in the hand stays there, what flies falls, and what comes back is there.
void grabbedObjectMeleeAttackSystem::endThrow() {
    stopDisableBlockInputPausedStateWithDurationRoutine();
    stopActivateTeleportRoutine();
    throwRoutine.stop();
    returnRoutine.stop();
    if (!currentGrabPhysicalObjectMeleeAttackSystem || !currentGrabbedObjectTransform) return;
    if (now == states::leaving) cancelThrowObject();
    else if (now == states::flying) land({});
    else if (now == states::returning) catchObject();
}

// Gone after

void grabbedObjectMeleeAttackSystem::inputActivateTeleport() {
    if (!objectThrown || playerIsBusy() || blockActive || attackInProcess) return;
    if (!teleportPlayerOnThrowEnabled || !currentGrabPhysicalObjectMeleeAttackSystem->teleportPlayerOnThrowEnabled) return;
    activateTeleport();
}
void grabbedObjectMeleeAttackSystem::activateTeleport() {
    if (!mainPlayerTeleportSystem || !mainPlayerController || !currentGrabbedObjectTransform) return;
    mainPlayerTeleportSystem->teleportPlayer(&mainPlayerController->object().transform, currentGrabbedObjectTransform->position(), false, true, cameraFovOnTeleport, cameraFovOnTeleportSpeed,
                                             teleportSpeed, true, teleportInstantlyToPosition, true, useSmoothCameraFollowStateOnTeleport, smoothCameraFollowDuration);
    teleportRoutine = activateTeleportRoutine();
}
void grabbedObjectMeleeAttackSystem::stopActivateTeleportRoutine() { teleportRoutine.stop(); }
routine grabbedObjectMeleeAttackSystem::activateTeleportRoutine() {
    {
        const whileRunning teleporting(teleportInProcess, teleportRoutine);
        const vector3 target = currentGrabbedObjectTransform->position();
        eventOnStartTeleport();
        std::optional<moment> near;
        for (bool there = false; !there && mainPlayerTeleportSystem && mainPlayerTeleportSystem->teleportInProcess;) {
            co_await nextFrame();
            if (!mainPlayerController) co_return;
            const float left = distance(mainPlayerController->object().transform.position(), target);
            there = left < minDistanceToStopTeleport;
            if (!near && left < minDistanceToStopTeleport + 1) near.emplace().set();
            if (there || !near || !near->isOver(0.5)) continue;
            logInformation("too much time without moving", this);
            there = true;
        }
        if (mainPlayerTeleportSystem) mainPlayerTeleportSystem->resumeIfTeleportActive();
    }
    if (grabMeleeWeaponOnTeleportPositionReached) returnObject();           // the key would throw what he has called back himself
    eventOnEndTeleport();
}
