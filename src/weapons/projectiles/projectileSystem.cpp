// The launch, and what becomes of a flight.
#include "weapons/projectiles/projectileSystem.h"
#include "abilities/powers/otherPowers.h"
#include "character/gravity/artificialObjectGravity.h"
#include "core/MVX_PoolingSystem.h"
#include "core/behaviours/audioClipBip.h"
#include "damage/applyDamage.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/firing/effects.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/projectiles/fakeProjectileTrailSystem.h"
#include "weapons/projectiles/projectileImpactSystem.h"
#include "world/map/mapObjectInformation.h"

/// Its ability counts only if the weapon has `projectileWithAbility`.
static bool isAbilityIgnored(const ref<sceneObject>& projectile, const shotSettings& settings) {
    const auto projectileComponent = projectile ? projectile->getBelow<projectileSystem>(true) : nullptr;
    return projectileComponent && !settings.projectileWithAbility
            && !(projectileComponent->abilityFunctionName.empty() && projectileComponent->abilityFunctionNameAtStart.empty());
}

static constexpr char abilityIgnoredText[] =
        "its projectile flies as a plain one: its abilityFunctionName counts only with the weapon's \"projectileWithAbility\": true";
static const faults rounds[] = {
        {[](const playerWeaponSystem& gun) { return isAbilityIgnored(gun.weaponProjectile, gun.weaponSettings); }, abilityIgnoredText},
        {[](const vehicleWeaponSystem& guns) {
             return std::ranges::any_of(guns.weapons, [](const auto& gun) { return isAbilityIgnored(gun->projectileToShoot, *gun); });
         },
                abilityIgnoredText},
        {[](const otherPowers& powers) {
             return std::ranges::any_of(powers.shootsettings.powersList,
                     [](const auto& power) { return isAbilityIgnored(power->projectile, *power); });
         },
                abilityIgnoredText},
};

void projectileSystem::created() {
    getProjectileComponents(false);
    templateInfo = std::make_shared<projectileInfo>(currentProjectileInfo);
    templateRotationSpeed = rotationSpeed;
    if (bulletMesh) templateMeshRotation = bulletMesh->transform.localRotation();
    setFlightState(flightState::inactive);
}

void projectileSystem::getProjectileComponents(bool) {
    const sceneObject& own = object();
    const auto child = [&](int i) {
        return i < own.transform.childCount() ? ref<sceneObject>(&own.transform.child(i)->object()) : nullptr;
    };
    if (!mainCollider) mainCollider = own.getBelow<collider>(true);
    if (!mainRigidbody) mainRigidbody = own.get<rigidBody>();
    if (!mainTrailRenderer) mainTrailRenderer = own.get<trailDrawer>();
    if (!mainMapObjectInformation) mainMapObjectInformation = own.get<mapObjectInformation>();
    if (!audioClipBipManager) audioClipBipManager = own.getBelow<audioClipBip>(true);
    if (!mainProjectileImpactSystem) mainProjectileImpactSystem = own.getBelow<projectileImpactSystem>(true);
    if (!fakeProjectileTrail) fakeProjectileTrail = own.getBelow<fakeProjectileTrailSystem>(true);
    if (!bulletMesh) bulletMesh = child(0);
    if (!secondaryBulletMesh) secondaryBulletMesh = child(1);
    if (!secondaryBulletMeshCollider && secondaryBulletMesh) secondaryBulletMeshCollider = secondaryBulletMesh->getBelow<collider>(true);
}

ref<rigidBody> projectileSystem::getProjectileRigibody() { return mainRigidbody; }

void projectileSystem::setKinematicState(bool state) {
    if (mainRigidbody) mainRigidbody->setKinematic(state);
}

// States

/// A bullet flies by itself: a body would cost more than all the rest of it.
bool projectileSystem::needsRigidBody() const {
    return alwaysUsesPhysics || currentProjectileInfo.launchProjectile || currentProjectileInfo.useGravityOnLaunch || hasOwnGravity();
}

bool projectileSystem::hasOwnGravity() const {
    const auto gravity = object().get<artificialObjectGravity>();
    return gravity && gravity->isEnabled();
}

void projectileSystem::setUsesWorldGravity(bool state) {
    if (mainRigidbody) mainRigidbody->setUseGravity(state && !hasOwnGravity());
}

/// What is spent may still fall, or roll until it bursts. What is not solid would sink through the ground: it stays.
bool projectileSystem::shouldFall() const {
    const projectileInfo& info = currentProjectileInfo;
    const bool willExplode = info.useExplosionDelay && !explosionActivatedd && (info.isExplosive || info.isImplosive);
    const auto isSolid = [](const ref<collider>& c) { return c && !c->isTrigger; };
    const bool canRest = isSolid(mainCollider) || isSolid(secondaryBulletMeshCollider);
    return canRest && !projectileAttachedToSurface && (info.useGraivtyOnImpact || willExplode);
}

void projectileSystem::setFlightState(flightState next) {
    flight = next;
    staysInPlace = false;
    const bool usesPhysics = next == flightState::flying && needsRigidBody() && !currentProjectileInfo.useRayCastShoot;
    setPhysicsActive(usesPhysics || (next == flightState::spent && shouldFall()));
}

void projectileSystem::setPhysicsActive(bool state) {
    if (!mainRigidbody) return;
    const vector3 velocity = mainRigidbody->velocity();
    if (mainRigidbody->isEnabled() != state) mainRigidbody->setEnabled(state);
    const bool collides = state && !(isFlying() && currentProjectileInfo.breakThroughObjects);  // a sweep finds what it goes through
    if (mainCollider && mainCollider->isEnabled() != collides) mainCollider->setEnabled(collides);
    mainRigidbody->setKinematic(!state && !isFlying());  // a kinematic one would forget how fast it flies
    mainRigidbody->setVelocity(velocity);
}

/// A solid one would bounce off the hand that throws it. Empty: it collides with everybody again.
void projectileSystem::setIgnoredCharacter(const ref<sceneObject>& character) {
    for (const auto& c : ignoredColliders)
        if (c && mainCollider) mainCollider->ignore(c, false);
    ignoredColliders.clear();
    if (!character || !mainCollider || mainCollider->isTrigger || !mainCollider->isEnabled()) return;
    ignoredColliders = character->allBelow<collider>(true);
    for (const auto& c : ignoredColliders) mainCollider->ignore(c);
}

void projectileSystem::markSpent() { setFlightState(flightState::spent); }

void projectileSystem::resumeFlight(vector3 velocity) {
    setFlightState(flightState::flying);
    if (mainRigidbody) mainRigidbody->setVelocity(velocity);
    sweepStart = object().transform.position();
}

void projectileSystem::stopInPlace() {
    markSpent();
    setPhysicsActive(false);
    staysInPlace = true;
}

// The launch

void projectileSystem::initializeProjectile() {
    if (flight != flightState::inactive) return;
    const projectileInfo& info = currentProjectileInfo;
    transform& ownTransform = object().transform;
    if (sweepStart == vector3()) sweepStart = ownTransform.position();
    const vector3 thrownVelocity = mainRigidbody ? mainRigidbody->velocity() : vector3();
    ++flightCount;
    setFlightState(flightState::flying);
    setIgnoredCharacter(ignoredOwner());
    launchFrame = gameTime().frame;
    if (bulletMesh && info.setProjectileMeshRotationToFireRotation) bulletMesh->transform.setLocalEulerAngles(projectileLocalRotation);
    if (mainTrailRenderer) {
        mainTrailRenderer->clear();
        mainTrailRenderer->setEnabled(true);
    }
    if (mainRigidbody && !info.useRayCastShoot) {
        setUsesWorldGravity(info.launchProjectile || info.useGravityOnLaunch);
        mainRigidbody->setVelocity(info.launchProjectile ? thrownVelocity : ownTransform.forward() * info.projectileSpeed);
    }
    if (info.projectileParticles
            && (flightParticles = info.projectilesPoolEnabled
                            ? MVX_PoolingSystem::Spawn(info.projectileParticles, ownTransform.position(), ownTransform.rotation())
                            : world().copy(info.projectileParticles, ownTransform.position(), ownTransform.rotation()))) {
        flightParticles->setActive(true);
        flightParticles->transform.setParent(&ownTransform);
    }
    if (info.projectileWithAbility && !abilityFunctionNameAtStart.empty()) object().send(abilityFunctionNameAtStart);
}

/// The hit is certain: it is placed there, and does what it does at once or when it would have arrived.
void projectileSystem::rayCastShoot(ref<collider> surface, vector3 position, vector3 forwardDirection) {
    transform& ownTransform = object().transform;
    originalProjectilePosition = ownTransform.position();
    ownTransform.setPose(position, rotation::looking(forwardDirection));
    currentProjectileInfo.useRayCastShoot = true;
    initializeProjectile();
    if (currentProjectileInfo.useRaycastShootDelay) {
        if (bulletMesh && disableProjectileMeshOnImpact) bulletMesh->setActive(false);
        setFlightState(flightState::hitPending);
        surfaceRoutine = hitLater(surface);
    } else if (surface && flyPastOrHit(surface)) destroyProjectile();  // it flies on, and nothing is left ahead
}

routine projectileSystem::hitLater(ref<collider> surface) {
    const projectileInfo& info = currentProjectileInfo;
    float wait = info.raycastShootDelay;
    if (info.getDelayWithDistance) {
        wait = info.delayWithDistanceSpeed > 0
                ? distance(originalProjectilePosition, object().transform.position()) / info.delayWithDistanceSpeed
                : 0;
        if (info.maxDelayWithDistance > 0) wait = std::min(wait, info.maxDelayWithDistance);
    }
    const bool showsTrail = info.useFakeProjectileTrails && fakeProjectileTrail;
    if (showsTrail) fakeProjectileTrail->setSpeedMultiplier(wait);
    co_await seconds(wait);
    if (showsTrail && fakeProjectileTrail) fakeProjectileTrail->stopTrailMovement();
    setFlightState(flightState::flying);
    if (!surface || flyPastOrHit(surface)) destroyProjectile();
}

void projectileSystem::setEnemy(ref<sceneObject> obj) { targetRoutine = setTargetLater(obj); }

routine projectileSystem::setTargetLater(ref<sceneObject> obj) {
    if (currentProjectileInfo.waitTimeToSearchTarget > 0) co_await seconds(currentProjectileInfo.waitTimeToSearchTarget);
    if (!obj) co_return;
    currentProjectileInfo.target = obj;
    const auto aimPoint = applyDamage::getPlaceToShoot(obj);
    currentTargetTransform = aimPoint ? aimPoint : ref<transform>(&obj->transform);
}

/// The trail of its last shot is still on its way.
void projectileSystem::takePooledTrail() {
    if (!contains(trailPool, fakeProjectileTrail)) trailPool.push_back(fakeProjectileTrail);
    const auto freeTrail = std::ranges::find_if(trailPool, [](const auto& trail) { return trail && !trail->trailActive; });
    if (freeTrail != trailPool.end()) fakeProjectileTrail = *freeTrail;
    else if (const auto trailObject = world().copy(&fakeProjectileTrail->object(), {}, {}))
        fakeProjectileTrail = trailObject->get<fakeProjectileTrailSystem>();
}

void projectileSystem::creatFakeProjectileTrail(vector3 targetPosition) {
    if (!fakeProjectileTrail) return;
    if (fakeProjectileTrail->trailActive) takePooledTrail();
    fakeProjectileTrail->resetFakeProjectileTrail();
    fakeProjectileTrail->object().transform.setPosition(object().transform.position());
    fakeProjectileTrail->instantiateFakeProjectileTrail(targetPosition);
    if (currentProjectileInfo.projectilesPoolEnabled) fakeProjectileTrail->changeDestroyForSetActiveFunction(true);
}

void projectileSystem::setDestroyTrailAfterTimeState(bool state) {
    if (fakeProjectileTrail) fakeProjectileTrail->setDestroyTrailAfterTimeState(state);
}

void projectileSystem::setFakeProjectileTrailSpeedMultiplier(float newValue) {
    if (fakeProjectileTrail) fakeProjectileTrail->setSpeedMultiplier(newValue);
}

// The end, and another launch

void projectileSystem::destroyProjectile() {
    if (projectileRemovedPreviously) return;
    checkMapIcon();
    setFlightState(flightState::inactive);
    projectileRemovedPreviously = true;
    if (!currentProjectileInfo.projectilesPoolEnabled) return world().destroy(&object());
    MVX_PoolingSystem::Despawn(&object());
    resetProjectile();
    object().transform.setPosition(vector3::up * 3000);
}

void projectileSystem::checkToResetProjectile() {
    if (projectileRemovedPreviously || flight != flightState::inactive) resetProjectile();
}

void projectileSystem::resetProjectile() {
    surfaceRoutine.stop();
    targetRoutine.stop();
    explosionRoutine.stop();
    setIgnoredCharacter({});
    if (bulletMesh && disableProjectileMeshOnImpact) bulletMesh->setActive(true);
    if (secondaryBulletMesh) secondaryBulletMesh->setActive(false);
    if (object().transform.parent()) object().transform.setParent({});
    object().transform.setOutlivesParent(false);
    if (const auto gravity = object().get<artificialObjectGravity>()) gravity->setEnabled(false);
    if (mainTrailRenderer) mainTrailRenderer->clear();
    despawnEffect(std::exchange(flightParticles, nullptr));
    if (templateInfo) {
        currentProjectileInfo = *templateInfo;
        rotationSpeed = templateRotationSpeed;
        if (bulletMesh) bulletMesh->transform.setLocalRotation(templateMeshRotation);
    }
    objectToDamage = nullptr;
    currentTargetTransform = nullptr;
    mainHealthManagement = nullptr;
    projectileCaptured = projectileAttachedToSurface = projectileRemovedPreviously = explosionActivatedd = impactParticlesCreated = false;
    currentNumberOfImpacts = loop = 0;
    listOfSceneObjectImpacts.clear();
    listOfColliderImpacts.clear();
    orbitingTargetTime = 0;
    sweepStart = velocityDirection = {};
    setFlightState(flightState::inactive);
}

/// With its carrier or its level: it does not fly on when they are switched on again.
void projectileSystem::switchedOff() {
    if (flight != flightState::inactive && !world().isClearing()) destroyProjectile();
}
