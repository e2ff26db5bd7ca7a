// A blow with a firearm: before the camera the rig thrusts it; seen from outside it is an act of the whole body.
#include "blocks/repeatedHits.h"
#include "blocks/forceModes.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/shot.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

void IKWeaponSystem::walkOrMeleeAttackWeaponPosition() {
    // A blow does not break into a draw, a reload or a regrip, since those set the moving flag,
    // nor into another blow.
    if (meleeAtacking || !currentWeapon || moving) return;
    if (isReloadingWeapon() || weaponsManager->isActionActiveInPlayer()) return;
    const bool firstPerson = inFirstPerson;
    const IKWeaponInfo& info = *viewInfo(firstPerson);
    if (!info.useMeleeAttack) return;
    if (!firstPerson) {
        // From outside, the blow is left to the named action, and no motion of the rig starts.
        // With a surface detected, nothing happens at all.
        if (!surfaceDetected && info.useActionSystemForMeleeAttack) activateCustomAction(info.meleeAttackActionName);
        return;
    }
    if (weaponsManager->isAimingWeapons()) return;
    disableOtherWeaponsStates();
    currentMeleeAttackPositionTransform = poses(true).meleeAttackPosition;
    // Without such a pose the target becomes the weapon's present one, so the blow still runs its
    // course but the rig stays in place.
    setTargetPose(currentMeleeAttackPositionTransform);
    stopWeaponMovement();
    startMotion(motionType::meleeAttack, weaponStartMeleeAttack(info.meleeAttackStartMovementSpeed, info.meleeAttackEndDelay));
}

routine IKWeaponSystem::weaponStartMeleeAttack(float movementSpeed, float delayEndMeleeAttack) {
    const ref<weaponAnimatorSystem> animatorSystem = useWeaponAnimatorFirstPerson ? mainWeaponAnimatorSystem : nullptr;
    if (animatorSystem) {
        animatorSystem->setMeleeAttackInfo();
        animatorSystem->setMeleeAttackState(true);
        // The clip takes the place of the rig's thrust; its length is waited out so that the hit
        // below falls at the end of the start phase either way.
        co_await seconds(animatorSystem->getMeleeAttackStartDuration());
    } else co_await moveWeaponToPositionRoutine(movementSpeed);
    checkMeleeAttackExternally();
    const float middleDuration = animatorSystem ? animatorSystem->getMeleeAttackMiddleDuration() : delayEndMeleeAttack;
    co_await seconds(middleDuration);
    // The way back is chosen now and not at the start, so it leads to the carry position that
    // applies after the blow.
    currentMeleeAttackPositionTransform = carryPosition(true);
    setTargetPose(currentMeleeAttackPositionTransform);
    // The rate is the inverse of the clip's length: 0.25 s gives 4, which covers the way in 0.25
    // s. The lower bound keeps a length of 0 from dividing by zero.
    const float speed = animatorSystem ? 1 / std::max(animatorSystem->getMeleeAttackEndDuration(), 0.01f)
                                       : firstPersonWeaponInfo->meleeAttackEndMovementSpeed;
    co_await moveWeaponToPositionRoutine(speed);  // also with clips: it may have been lowered
    endMotion();
}

void IKWeaponSystem::checkMeleeAttackExternally() {
    checkMeleeAttackShakeInfo();
    checkMeleeAttackDamage();
}

void IKWeaponSystem::checkMeleeAttackShakeInfo() { weaponSystemManager->checkMeleeAttackShakeInfo(); }

/// What a blow from there meets first; `useCapsuleRaycast` turns it to the nearest.
static bool findMeleeHit(const transform& from, const IKWeaponInfo& info, const ref<sceneObject>& wielder, layerMask layer, rayHit& hit) {
    const float reach = info.meleeAttackRaycastDistance;
    ray attackRay{from.position(), from.forward()};
    if (info.useCapsuleRaycast) {
        auto candidates = overlapBox(attackRay.origin, vector3::one * (reach / 2), from.rotation(), layer);
        // What would not stop a shot is removed before choosing, otherwise the ray could be turned
        // towards something it then passes through.
        std::erase_if(candidates, [&](const auto& candidate) { return !stopsShots(candidate, wielder); });
        if (candidates.empty()) return false;
        const vector3 toNearest = candidates.front()->box().nearest(attackRay.origin) - attackRay.origin;
        // From inside the box the nearest point is the origin itself, and a zero vector has no
        // direction to normalize, so the ray keeps pointing forward.
        if (length(toNearest) > 0.001f) attackRay.direction = normalized(toNearest);  // else one stands in it
    }
    // The search above just turns the ray. Whether there is a hit is decided here, so a candidate
    // beyond reach still counts as a miss.
    return castLineOfFire(attackRay, wielder, hit, reach, layer);
}

static void push(const ref<sceneObject>& hitObject, vector3 direction, const IKWeaponInfo& info) {
    const bool isVehicle = applyDamage::isVehicle(hitObject);
    if (isVehicle && !info.meleeAttackApplyForceToVehicles) return;
    // A vehicle gets a quarter of its own setting: 400 pushes with 100. Without the flag for
    // vehicles the function has already returned.
    const float force = isVehicle ? info.meleAttackForceToVehicles * 0.25f : info.meleeAttackForceAmount;
    if (const auto body = applyDamage::applyForce(hitObject)) body->addForce(direction * force, ignoringMass(info.meleeAttackForceMode));
}

/// Walls lower a weapon, but a blow meets whatever a shot would, and hurts each only once, by the part that it meets first.
void IKWeaponSystem::checkMeleeAttackDamage() {
    const bool firstPerson = inFirstPerson;
    const IKWeaponInfo& info = *viewInfo(firstPerson);
    // In first person the blow starts at the camera, from outside at a point set for the weapon,
    // which must then exist.
    const ref<transform> from = firstPerson ? weaponsManager->getMainCameraTransform() : info.meleeAttackRaycastPosition;
    const layerMask damageLayer = weaponSystemManager->layer;
    rayHit hit;
    const bool hasHit = findMeleeHit(*from, info, player, damageLayer, hit);
    // This is the forward direction even when findMeleeHit() turned its ray, so the push and the
    // reported direction follow the view or the raycast point.
    const vector3 direction = from->forward();
    if (hasHit) {
        forgetPastHits(&object());
        // The radius has a floor of 0.01, so a setting of 0 still searches a small sphere around
        // the point of impact.
        std::vector<ref<collider>> hitColliders = overlapSphere(hit.point, std::max(info.meleeAttackRaycastRadius, 0.01f), damageLayer);
        // The collider that the ray met goes first, so its part is the one that counts for its
        // owner. If the sphere finds it again, alreadyHit drops it.
        hitColliders.insert(hitColliders.begin(), hit.collider);
        std::vector<ref<sceneObject>> alreadyHit;
        for (const auto& hitCollider : hitColliders) {
            if (!hitCollider || !stopsShots(hitCollider, player)) continue;
            // Damage goes to the part, but repeats are judged by the owner: the head and arm of
            // one character share a target, and just the first of them is hurt.
            const ref<sceneObject> hitObject = &hitCollider->object(), target = applyDamage::ownerOrSelf(hitObject);
            if (contains(alreadyHit, target)) continue;
            alreadyHit.push_back(target);
            applyDamage::checkHealth(hitObject,
                    {.damageAmount = info.meleeAttackDamageAmount,
                            .fromDirection = -direction,
                            .damagePosition = hit.point,
                            .attacker = player,
                            .projectile = &object(),
                            .searchClosestWeakSpot = true,
                            .ignoreShield = info.meleeAttackIgnoreShield,
                            .canActivateReactionSystemTemporally = info.canActivateReactionSystemTemporally,
                            .damageReactionID = info.damageReactionID,
                            .damageTypeID = info.damageTypeID});
            if (hitObject && info.applyMeleeAtackForce) push(hitObject, direction, info);
        }
    }
    if (info.useMeleeAttackSound) weaponSystemManager->playSound(hasHit ? info.meleeAttackSurfaceSound : info.meleeAttackAirSound);
    if (!hasHit || !info.useMeleeAttackParticles) return;
    // The particles start 0.1 off the surface, along its normal, so that they do not begin inside
    // it.
    world().copy(info.meleeAttackParticles, hit.point + hit.normal * 0.1f, rotation::looking(hit.normal));
}
