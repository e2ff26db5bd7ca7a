#pragma once
#include "damage/areas/hitSettings.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class soundClip;

/// What a projectile does, as every weapon, power or vehicle sets it, and each projectile takes it along.
/// Distances in metres, times in seconds.
struct shotSettings : hitSettings {
    // Guided ones
    bool isHommingProjectile = false;  ///< A press marks targets, the release fires at them.
    bool isSeeker = false;             ///< It finds its own target.
    bool targetOnScreenForSeeker = true;
    float waitTimeToSearchTarget = 0;  ///< How long it flies straight on first.

    bool useRaycastCheckingOnRigidbody = false;
    float customRaycastCheckingRate = 0, customRaycastCheckingDistance = 0.1f;

    // It hits at once, or after a delay as if it had flown
    bool useRayCastShoot = false;
    onlyWith(useRayCastShoot) bool useRaycastShootDelay = false;
    float raycastShootDelay = 0;
    bool getDelayWithDistance = false;
    float delayWithDistanceSpeed = 0, maxDelayWithDistance = 0;      ///< 0: no longest delay.
    onlyWith(useRayCastShoot) bool useFakeProjectileTrails = false;  ///< Something to see on the way.

    float projectileDamage = 0;
    float projectileSpeed = 0;  ///< A thrown one's impulse.
    float impactForceApplied = 0;
    ::forceMode forceMode = ::forceMode::force;
    bool applyImpactForceToVehicles = false;
    float impactForceToVehiclesMultiplier = 1;
    bool projectileWithAbility = false;  ///< It does something of its own to what it meets, in place of damage.
    ref<soundClip> impactSoundEffect;
    ref<sceneObject> scorch;  ///< The mark it leaves where the surface has none of its own.
    float scorchRayCastDistance = 0;
    ref<sceneObject> projectileParticles, impactParticles;

    bool isExplosive = false, isImplosive = false;  ///< It pushes away, or pulls in.
    float explosionForce = 0, explosionRadius = 0;
    bool useExplosionDelay = false;
    float explosionDelay = 0, explosionDamage = 0;
    bool pushCharacters = false, canDamageProjectileOwner = true;
    bool applyExplosionForceToVehicles = true;
    float explosionForceToVehiclesMultiplier = 0.2f;

    bool killInOneShot = false;
    bool useDisableTimer = false;  ///< Otherwise it stays for ever.
    onlyWith(useDisableTimer) float noImpactDisableTimer = 0;
    float impactDisableTimer = 0;

    bool launchProjectile = false;  ///< Thrown, in an arc.
    bool adhereToSurface = false, adhereToLimbs = false;
    bool useGravityOnLaunch = false, useGraivtyOnImpact = false;
    bool breakThroughObjects = false;
    onlyWith(breakThroughObjects) bool infiniteNumberOfImpacts = false;
    onlyWith(breakThroughObjects) int numberOfImpacts = 0;  ///< The last of so many stops it.
    onlyWith(breakThroughObjects) bool canDamageSameObjectMultipleTimes = false;

    bool damageTargetOverTime = false;
    onlyWith(damageTargetOverTime) float damageOverTimeDelay = 0, damageOverTimeDuration = 0, damageOverTimeAmount = 0,
                                         damageOverTimeRate = 0;
    onlyWith(damageTargetOverTime) bool damageOverTimeToDeath = false;
    bool removeDamageOverTimeState = false;  ///< It heals of that.
    bool sedateCharacters = false;
    onlyWith(sedateCharacters) float sedateDelay = 0;
    onlyWith(sedateCharacters) bool useWeakSpotToReduceDelay = false, sedateUntilReceiveDamage = false;
    onlyWith(sedateCharacters) float sedateDuration = 0;
    bool pushCharacter = false;
    onlyWith(pushCharacter) float pushCharacterForce = 0, pushCharacterRagdollForce = 0;

    bool setProjectileMeshRotationToFireRotation = false;
    bool allowDamageForProjectileOwner = false;
};
