// A blow with a firearm: before the camera the rig thrusts it; seen from outside it is an act of the whole body.
#include "blocks/launches.h"
#include "blocks/addImpulse.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

void IKWeaponSystem::walkOrMeleeAttackWeaponPosition() {
    if (meleeAtacking || !currentWeapon || moving) return;
    if (isReloadingWeapon() || weaponsManager->isActionActiveInPlayer()) return;
    const bool first = inFirstPerson;
    const IKWeaponInfo& info = *viewInfo(first);
    if (!info.useMeleeAttack) return;
    if (!first) {
        if (!surfaceDetected && info.useActionSystemForMeleeAttack) activateCustomAction(info.meleeAttackActionName);
        return;
    }
    if (weaponsManager->isAimingWeapons()) return;
    disableOtherWeaponsStates();
    currentMeleeAttackPositionTransform = poses(true).meleeAttackPosition;
    setTargetPose(currentMeleeAttackPositionTransform);
    stopWeaponMovement();
    startMotion(motions::meleeAttack, weaponStartMeleeAttack(info.meleeAttackStartMovementSpeed, info.meleeAttackEndDelay));
}
routine IKWeaponSystem::weaponStartMeleeAttack(float movementSpeed, float delayEndMeleeAttack) {
    const ref<weaponAnimatorSystem> animatorSystem = useWeaponAnimatorFirstPerson ? mainWeaponAnimatorSystem : nullptr;
    if (animatorSystem) {
        animatorSystem->setMeleeAttackInfo();
        animatorSystem->setMeleeAttackState(true);
        co_await seconds(animatorSystem->getMeleeAttackStartDuration());
    } else co_await moveWeaponToPositionRoutine(movementSpeed);
    checkMeleeAttackExternally();
    const float middleDuration = animatorSystem ? animatorSystem->getMeleeAttackMiddleDuration() : delayEndMeleeAttack;
    co_await seconds(middleDuration);
    currentMeleeAttackPositionTransform = carryPosition(true);
    setTargetPose(currentMeleeAttackPositionTransform);
    const float speed = animatorSystem ? 1 / std::max(animatorSystem->getMeleeAttackEndDuration(), 0.01f) : firstPersonWeaponInfo->meleeAttackEndMovementSpeed;
    co_await moveWeaponToPositionRoutine(speed);        // also with clips: it may have been lowered
    endMotion();
}
void IKWeaponSystem::checkMeleeAttackExternally() {
    checkMeleeAttackShakeInfo();
    checkMeleeAttackDamage();
}
void IKWeaponSystem::checkMeleeAttackShakeInfo() { weaponSystemManager->checkMeleeAttackShakeInfo(); }

/// What a blow from there meets first. One that finds what is near turns toward it.
static bool findMeleeHit(const transform& from, const IKWeaponInfo& info, const ref<sceneObject>& wielder, layerMask layer, rayHit& hit) {
    const float reach = info.meleeAttackRaycastDistance;
    ray attackRay{from.position(), from.forward()};
    if (info.useCapsuleRaycast) {
        auto near = overlapBox(attackRay.origin, vector3::one * (reach / 2), from.rotation(), layer);
        std::erase_if(near, [&](const auto& met) { return !stopsShots(met, wielder); });
        if (near.empty()) return false;
        const vector3 toIt = near.front()->box().nearest(attackRay.origin) - attackRay.origin;
        if (length(toIt) > 0.001f) attackRay.direction = normalized(toIt);        // else one stands in it
    }
    return castShot(attackRay, wielder, hit, reach, layer);
}
static void push(const ref<sceneObject>& thing, vector3 direction, const IKWeaponInfo& info) {
    const bool isVehicle = applyDamage::isVehicle(thing);
    if (isVehicle && !info.meleeAttackApplyForceToVehicles) return;
    const float force = isVehicle ? info.meleAttackForceToVehicles * 0.25f : info.meleeAttackForceAmount;
    if (const auto body = applyDamage::applyForce(thing)) body->addForce(direction * force, ignoringMass(info.meleeAttackForceMode));
}
/// Walls lower a weapon, but a blow meets whatever a shot would, and hurts each only once, by the part that it meets first.
void IKWeaponSystem::checkMeleeAttackDamage() {
    const bool first = inFirstPerson;
    const IKWeaponInfo& info = *viewInfo(first);
    const ref<transform> from = first ? weaponsManager->getMainCameraTransform() : info.meleeAttackRaycastPosition;
    const layerMask damageLayer = weaponSystemManager->layer;
    rayHit hit;
    const bool hasHit = findMeleeHit(*from, info, player, damageLayer, hit);
    const vector3 direction = from->forward();
    if (hasHit) {
        beginLaunch(&object());
        std::vector<ref<collider>> struck = overlapSphere(hit.point, std::max(info.meleeAttackRaycastRadius, 0.01f), damageLayer);
        struck.insert(struck.begin(), hit.collider);
        std::vector<ref<sceneObject>> alreadyHit;
        for (const auto& met : struck) {
            if (!met || !stopsShots(met, player)) continue;
            const ref<sceneObject> thing = &met->object(), whole = applyDamage::ownerOrSelf(thing);
            if (contains(alreadyHit, whole)) continue;
            alreadyHit.push_back(whole);
            applyDamage::checkHealth(thing, {.damageAmount = info.meleeAttackDamageAmount, .fromDirection = -direction, .damagePosition = hit.point, .attacker = player, .projectile = &object(),
                .searchClosestWeakSpot = true, .ignoreShield = info.meleeAttackIgnoreShield, .canActivateReactionSystemTemporally = info.canActivateReactionSystemTemporally,
                .damageReactionID = info.damageReactionID, .damageTypeID = info.damageTypeID});
            if (thing && info.applyMeleeAtackForce) push(thing, direction, info);
        }
    }
    if (info.useMeleeAttackSound) weaponSystemManager->playSound(hasHit ? info.meleeAttackSurfaceSound : info.meleeAttackAirSound);
    if (!hasHit || !info.useMeleeAttackParticles) return;
    world().copy(info.meleeAttackParticles, hit.point + hit.normal * 0.1f, rotation::looking(hit.normal));
}
