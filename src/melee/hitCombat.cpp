/*
 * Sweeps a hitbox along its path and passes on damage, push and force to what it touches. While it
 * is on, step divides the way from the last pose to the present one, hitOverlapsAt finds new
 * colliders at each part, and checkTriggerInfo and checkObjectDetected sift them before anything
 * is done to them. What a hit sets off may destroy this component, switch it off or begin another
 * blow, so the code holds a ref to itself and compares launch numbers before it goes on.
 */
#include "melee/hitCombat.h"
#include "blocks/forceModes.h"
#include "blocks/getFrom.h"
#include "blocks/reach.h"
#include "blocks/repeatedHits.h"
#include "damage/applyDamage.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"

void hitCombat::created() {
    assignMainCollider();
    if (!mainBoxCollider) mainBoxCollider = object().get<boxCollider>();
    // A sphere is looked for only when there is no box. If both have been set beforehand, ownShape
    // takes the sphere.
    if (!mainSphereCollider && !mainBoxCollider) mainSphereCollider = object().get<sphereCollider>();
    startOrStopSweep();
}

void hitCombat::switchedOff() {
    // Being disabled is not enough to end the blow: startOrStopSweep also disables the component
    // while the hitbox is merely put aside, and the blow must survive that.
    if (currentlyEnabled && !object().isActiveInScene()) setCurrentState(false);
}

// On and off

void hitCombat::setCurrentState(bool value) {
    // Every call starts clean, even one that repeats the present state. Dropping the last pose
    // makes the sweep begin where the blade is now, and dropping the overlaps lets the first step
    // hit whoever already stands in it.
    currentlyEnabled = value;
    damageAppliedInLastAttack = false;
    if (!value) pushCharacterOnce = false;
    if (storeDetectedObjectOnList) detectedObjectList.clear();
    if (value) forgetPastHits(&object());
    hasLastPose = false;
    lastOverlaps.clear();
    startOrStopSweep();
}

/// Off it gets no steps, and costs nothing.
void hitCombat::startOrStopSweep() {
    const bool on = currentlyEnabled && hitboxEnabled;
    setEnabled(on);
    // A sweep already under way keeps its last pose; taking a new one here would skip the stretch
    // travelled since the last step.
    if (!on || hasLastPose) return;
    hasLastPose = true;
    // For a sphere on its owner, the start is then drawn in to the owner's upright axis. A fist
    // 0.6 ahead and 1.2 up starts at 0 ahead and 1.2 up, so the first step covers the whole reach
    // of the arm.
    lastPose = {object().transform.position(), object().transform.rotation()};
    // A fist comes from the body: it may be through a pane already when it begins to hurt.
    if (mainSphereCollider && isOnOwner())
        lastPose.position -= projectOnPlane(lastPose.position - currentPlayer->transform.position(), currentPlayer->transform.up());
    lastParent = object().transform.parent();
    // Looked up at each start, as the weapon may hang under another body by then. hitOverlapsAt
    // passes over colliders of this body.
    ownBody = object().getAbove<rigidBody>();
}

void hitCombat::setMainColliderEnabledState(bool state) {
    // This does not end the blow: currentlyEnabled and the list of those already hurt stay, so
    // with that list in use a character met again is not hurt twice.
    if (state == hitboxEnabled) return;
    hitboxEnabled = state;
    if (!state) {
        hasLastPose = false;
        lastOverlaps.clear();  // who stands there when it comes back is met anew
    }
    startOrStopSweep();
}

void hitCombat::getOwner(ref<sceneObject> ownerObject) {
    // Takes the owner in rather than giving him back. Whatever belongs to him is left out by
    // checkObjectDetection.
    currentPlayer = ownerObject;
    assignMainCollider();
}

/// It only gives the blade's size: `step` finds what that touches, so physics needn't move the collider.
void hitCombat::assignMainCollider() {
    if (!mainCollider) mainCollider = object().get<collider>();
    if (mainCollider) mainCollider->setEnabled(false);
}

ref<collider> hitCombat::getMainCollider() {
    assignMainCollider();
    return mainCollider;
}

void hitCombat::setNewSphereColliderTriggerRadius(float newValue) {
    // Works from the next step on, since ownShape reads the collider's size each time, even while
    // the collider is disabled.
    if (mainSphereCollider) mainSphereCollider->setRadius(newValue);
}

void hitCombat::setNewBoxColliderTriggerSize(vector3 newValue) {
    if (mainBoxCollider) mainBoxCollider->setSize(newValue);
}

void hitCombat::setCustomDamageCanBeBlockedState(bool state) {
    damageCanBeBlocked = state;
    if (showDebugPrint) logInformation("setting can be blocked state " + toText(state), this);
}

// Whom it meets

hitCombat::shape hitCombat::ownShape() const {
    // The centre keeps the sign of the scale, so a mirrored object has its hitbox on the mirrored
    // side, while sizes need the bare amount. A box of 0.1, 0.1, 1 at scale 2 gets half sizes 0.1,
    // 0.1, 1. A sphere grows with the largest axis. With neither, a ball of 0.1 serves.
    const vector3 signedScale = object().transform.worldScale(),
                  scale{std::fabs(signedScale.x), std::fabs(signedScale.y), std::fabs(signedScale.z)};
    const auto scaled = [&](vector3 v) { return vector3{v.x * signedScale.x, v.y * signedScale.y, v.z * signedScale.z}; };
    if (mainSphereCollider)
        return {scaled(mainSphereCollider->center), {}, mainSphereCollider->radius * std::max({scale.x, scale.y, scale.z})};
    if (!mainBoxCollider) return {{}, {}, 0.1f};
    const vector3 size = mainBoxCollider->size;
    return {scaled(mainBoxCollider->center), vector3{size.x * scale.x, size.y * scale.y, size.z * scale.z} * 0.5f};
}

void hitCombat::step() {
    const transform& ownTransform = object().transform;
    const pose from = lastPose, to{ownTransform.position(), ownTransform.rotation()};
    const bool hasSameParent = ownTransform.parent() == lastParent;  // otherwise it was put somewhere else
    // Stored before any hit is reported, because a hit may begin another blow, and the start pose
    // which that blow takes must not be overwritten.
    lastPose = to;
    lastParent = ownTransform.parent();
    const shape hitbox = ownShape();
    const vector3 half = hitbox.radius > 0 ? vector3::one * hitbox.radius : hitbox.halfSize;
    // The ends of a blade travel farthest. The substeps lie so close that it skips nothing as thick as a forearm.
    float maxTravel = 0;
    for (const vector3 end : {hitbox.center + half, hitbox.center - half})
        maxTravel = std::max(maxTravel, distance(from.position + from.orientation * end, to.position + to.orientation * end));
    // Example: half sizes 0.02, 0.02, 0.5 give a thickness of 0.04, raised to 0.12. Ends that
    // travel 0.9 need 7.5 parts, so 8. A travel of 3 would need 25 and gets 12, which lie 0.25
    // apart. After a change of parent only the new pose is tested, so the jump itself hits
    // nothing.
    const float thickness = std::max(2 * std::min({half.x, half.y, half.z}), 0.12f);
    const int substeps = hasSameParent ? std::clamp(static_cast<int>(std::ceil(maxTravel / thickness)), 1, 12) : 1;
    const ref<hitCombat> self = this;
    overlaps.clear();
    bool continues = true;
    for (int i = 1; i <= substeps && continues; ++i) {
        const float fraction = static_cast<float>(i) / static_cast<float>(substeps);
        continues = hitOverlapsAt(hitbox, {lerp(from.position, to.position, fraction), slerp(from.orientation, to.orientation, fraction)});
    }
    // If a hit destroyed this component, no member may be touched any more.
    if (!self) return;
    poseAtHit.reset();
    // Whoever was touched in this step counts as met in the next. After a break the old list must
    // stay, since a new blow has already emptied it for itself.
    if (continues) std::swap(lastOverlaps, overlaps);
}

bool hitCombat::hitOverlapsAt(const shape& hitbox, const pose& where) {
    const vector3 center = where.position + where.orientation * hitbox.center;
    ref<collider> found[32];
    const int count = hitbox.radius > 0 ? overlapSphere(center, hitbox.radius, found, layerMask)
                                        : overlapBox(center, hitbox.halfSize, found, where.orientation, layerMask);
    std::vector<ref<collider>> all;  // only when `found` is full
    // A full buffer may have left some out, so the search is run again without a limit.
    if (count == static_cast<int>(std::size(found)))
        all = hitbox.radius > 0 ? overlapSphere(center, hitbox.radius, layerMask)
                                : overlapBox(center, hitbox.halfSize, where.orientation, layerMask);
    const ref<hitCombat> self = this;
    for (const auto& col : all.empty() ? std::span<ref<collider>>(found, count) : std::span<ref<collider>>(all)) {
        if (!col || col == mainCollider || contains(overlaps, col)) continue;
        // Noted before the next test, so that a collider which stays in the blade is carried from
        // step to step and hit only on entering. One that was out for a whole step can be hit
        // again.
        overlaps.push_back(col);
        if (contains(lastOverlaps, col) || (ownBody && col->body() == ownBody)) continue;
        poseAtHit = where;
        const unsigned attackNumber = launchNumber(&object());
        checkTriggerInfo(col, true);  // whoever hears of it may end the blow, begin another, or take the weapon away
        // False stops the remaining substeps too: their poses belong to a blow that is over or has
        // been replaced.
        if (!self || !currentlyEnabled || launchNumber(&object()) != attackNumber) return false;
    }
    return true;
}

void hitCombat::setUseCastAllDamageDetectionState(bool state) {
    useCastAllDamageDetection = state;
    if (!state) return;
    const transform& ownTransform = object().transform;
    // A single look at what surrounds the hitbox now, without waiting for a step. It hurts only
    // while the blow is on, as checkTriggerInfo turns everything else away.
    const ref<hitCombat> self = this;
    const auto found = mainSphereCollider ? overlapSphere(ownTransform.position(), mainSphereCollider->radius, layerMask)
            : mainBoxCollider             ? overlapBox(ownTransform.position(), mainBoxCollider->size, ownTransform.rotation(), layerMask)
                                          : std::vector<ref<collider>>();
    for (const auto& col : found) {
        if (!self) return;
        if (!col || col == mainCollider || (col->isTrigger && !checkTriggerSurfaces)) continue;
        lastOverlaps.push_back(col);  // the next step needn't hit it again
        checkTriggerInfo(col, true);
    }
    if (self) useCastAllDamageDetection = false;
}

void hitCombat::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!currentlyEnabled || !isEnter || !col) return;
    if (showDebugPrint) logInformation("possible object to process " + col->object().name, this);
    // A blade held by its owner can't hurt through what blocks his reach; one that is not on him
    // skips this test.
    if (isOnOwner() && isReachBlocked(currentPlayer->transform, col->box(), applyDamage::ownerOrSelf(&col->object())->transform)) return;
    checkObjectDetected(&col->object(), col->isTrigger);
}

bool hitCombat::checkObjectDetection(ref<sceneObject> objectDetected, bool isTrigger) {
    if (!objectDetected || (isTrigger && !checkTriggerSurfaces) || !layerMask.has(objectDetected->layer())) return false;
    return !(useIgnoreTags && contains(tagsToIgnoreList, objectDetected->tag())) && !applyDamage::belongsTo(objectDetected, currentPlayer);
}

void hitCombat::checkObjectDetected(ref<sceneObject> objectDetected, bool isTrigger) {
    if (!checkObjectDetection(objectDetected, isTrigger)) return;
    if (showDebugPrint) logInformation("current object to process " + objectDetected->name, this);
    if (storeDetectedObjectOnList) {
        const auto character = applyDamage::getCharacterOrVehicle(objectDetected);
        // The list holds whole characters, so an arm and then a head count as one hit. Things that
        // are no character are never found as already met: a crate with two colliders is struck
        // once for each.
        const bool alreadyDetected = character && contains(detectedObjectList, character);
        if (alreadyDetected && !ignoreDetectedObjectsOnList) {
            if (showDebugPrint) logInformation("already detected " + character->name, this);
            return;
        }
        if (!alreadyDetected) detectedObjectList.push_back(character ? character : objectDetected);
    }
    lastSurfaceDetected = objectDetected;
    const ref<hitCombat> self = this;
    checkDamageToApplyOnObject(objectDetected);
    // Damage may destroy the target or this component, so both are asked again before each further
    // effect.
    if (self && objectDetected) checkPushCharactersOnObject(objectDetected);
    if (self && objectDetected) checkForceToApplyOnObject(objectDetected);
    if (self && std::exchange(detectSurfaceStateActive, false)) eventOnDetectSurfaceStateActive();
}

// What it does to them

bool hitCombat::activateDamage(ref<sceneObject> objectToDamage) {
    // During a sweep the hit takes the pose of the substep that touched, not the end of the step;
    // outside one, the present pose.
    const pose at = poseAtHit.value_or(pose{object().transform.position(), object().transform.rotation()});
    hitInfo hit;
    hit.damageAmount = hitDamage * damageMultiplier;
    hit.fromDirection = -(at.orientation * vector3::forward);
    hit.damagePosition = at.position;
    hit.attacker = currentPlayer;
    hit.projectile = &object();
    hit.damageConstant = configureDamageAsConstant;
    hit.searchClosestWeakSpot = true;
    hit.damageCanBeBlocked = damageCanBeBlocked;
    return applyDamage::checkCanBeDamaged(objectToDamage, withHitSettings(hit));
}

void hitCombat::checkDamageToApplyOnObject(ref<sceneObject> objectToDamage) {
    const ref<hitCombat> self = this;
    // Hurting somebody may begin a new blow on this hitbox. The number then differs, and the new
    // blow is neither switched off nor marked as having hurt.
    const unsigned attackNumber = launchNumber(&object());
    const bool damaged = activateDamage(objectToDamage);
    if (!self) return;
    const auto messageReceiver = currentObjectToSendMessage = messageTarget();
    if (!damaged) {
        if (sendMessageOnSurfaceWithNoDamageDetected && messageReceiver)
            messageReceiver->send(messageOnSurfaceWithNoDamageDetectedName, objectToDamage);
        return;
    }
    if (showDebugPrint && objectToDamage)
        logInformation("Object detected " + objectToDamage->name + " " + toText(objectToDamage == &object())
                        + " damage: " + toText(hitDamage * damageMultiplier),
                this);
    if (launchNumber(&object()) == attackNumber) {
        // Without the list, the first one hurt ends the blow, while a target that took no damage
        // leaves it on. setCurrentState(false) would do too much here, as it also drops
        // pushCharacterOnce, which is still needed for the push that follows.
        if (!storeDetectedObjectOnList && currentlyEnabled) {
            currentlyEnabled = false;
            startOrStopSweep();
        }
        damageAppliedInLastAttack = true;
    }
    if (sendMessageOnDamageDetected && messageReceiver) messageReceiver->send(messageOnDamageDetectedName, triggerId);
}

void hitCombat::checkPushCharactersOnObject(ref<sceneObject> objectToDamage) {
    if (!usePushCharacter && !pushCharacterOnce) return;
    const auto character = applyDamage::getCharacterOrVehicle(objectToDamage);
    if (!character || !currentPlayer) return;
    if (showDebugPrint) logInformation("Use push character on " + character->name, this);
    // The single push is spent only once a character has been found, so striking a wall first does
    // not use it up.
    pushCharacterOnce = false;
    character->send(pushCharacterFunctionName, currentPlayer->transform.forward());
}

void hitCombat::checkForceToApplyOnObject(ref<sceneObject> objectToDamage) {
    const transform& pusher = currentPlayer ? currentPlayer->transform : object().transform;
    // Example: with no custom values and a multiplier of 5, an owner facing along z gives 0, 5, 5.
    // A custom direction is taken as it stands, not turned with the owner. A zero push ends here.
    vector3 push = customForceDirection != vector3::zero ? customForceDirection : pusher.up() + pusher.forward();
    push *= customForceAmount != 0 ? customForceAmount : addForceMultiplier;
    if (push == vector3::zero) return;
    if (applyImpactForceToVehicles) {
        objectToDamageRigidbody = applyDamage::applyForce(objectToDamage);
        if (applyDamage::isVehicle(objectToDamage))
            push *= customForceToVehiclesMultiplier != 0 ? customForceToVehiclesMultiplier : impactForceToVehiclesMultiplier;
    } else objectToDamageRigidbody = applyDamage::canApplyForce(objectToDamage) ? getFrom<rigidBody>(objectToDamage) : nullptr;
    if (objectToDamageRigidbody) objectToDamageRigidbody->addForce(push, ignoringMass(forceMode));
}
