// Bodies to come; each goes when the real one stands.
#include "weapons/projectiles/projectileSystem.h"
#include "weapons/projectiles/fakeProjectileTrailSystem.h"

// Defines members of projectileSystem and fakeProjectileTrailSystem that neither move, hit nor
// destroy anything. Contacts go nowhere: collisionEntered and triggerEntered do not call contact,
// and contact does not lead on to damage, effects or an explosion. A projectile handled by these
// bodies keeps its state through frame and step. The bool queries give false, and the three
// routines end without a wait.
void projectileSystem::checkToResetProjectile() {}
void projectileSystem::setEnemy(ref<sceneObject> obj) {}
void projectileSystem::initializeProjectile() {}
void projectileSystem::rayCastShoot(ref<collider> surface, vector3 position, vector3 forwardDirection) {}
void projectileSystem::creatFakeProjectileTrail(vector3 targetPosition) {}
void projectileSystem::setDestroyTrailAfterTimeState(bool state) {}
void projectileSystem::setFakeProjectileTrailSpeedMultiplier(float newValue) {}
void projectileSystem::setKinematicState(bool state) {}
// Gives a default-built ref without searching the object, so the result says nothing about whether
// a body is attached.
ref<rigidBody> projectileSystem::getProjectileRigibody() { return {}; }
void projectileSystem::getProjectileComponents(bool calledFromEditor) {}
void projectileSystem::checkSurface(ref<collider> col) {}
bool projectileSystem::canActivateEffect(ref<collider> col) { return {}; }
void projectileSystem::checkExplodeProjectile() {}
void projectileSystem::explodeProjectile() {}
void projectileSystem::setProjectileScorch() {}
void projectileSystem::creatImpactParticles() {}
void projectileSystem::createImpactSound(ref<soundClip> impactSoundEffect) {}
void projectileSystem::projectimeImpactState(ref<sceneObject> objectFound) {}
void projectileSystem::callEventOnImpact() {}
void projectileSystem::checkRemoteEvents(ref<sceneObject> objectToCheck) {}
void projectileSystem::checkMapIcon() {}
// The time is not used: disableBullet(0) and disableBullet(5) both return at once with the
// projectile unchanged.
void projectileSystem::disableBullet(float time) {}
void projectileSystem::attachProjectileToSurface() {}
void projectileSystem::checkProjectilesParent() {}
void projectileSystem::parentDestroyed() {}
void projectileSystem::enableOrDisableProjectileCollider(bool state) {}
void projectileSystem::enableOrDisableSecondaryMeshCollider(bool state) {}
void projectileSystem::returnBullet(vector3 direction, ref<sceneObject> owner) {}
void projectileSystem::destroyProjectile() {}
void projectileSystem::resetProjectile() {}
// Reports false for whatever collider it is given, and does not count the contact through
// countImpact.
bool projectileSystem::contact(ref<collider> col) { return {}; }
void projectileSystem::spend() {}
void projectileSystem::flyOn(vector3 velocity) {}
void projectileSystem::waitHere() {}
void projectileSystem::created() {}
void projectileSystem::step() {}
void projectileSystem::frame() {}
void projectileSystem::triggerEntered(ref<collider>) {}
void projectileSystem::collisionEntered(const collision&) {}
void projectileSystem::switchedOff() {}
void projectileSystem::go(flights next) {}
// False on every call, so callers that branch on it take the path for a projectile without a body.
bool projectileSystem::hasBody() const { return {}; }
void projectileSystem::steer(float deltaTime) {}
void projectileSystem::lookBack() {}
// Keeps no tally, so the tenth impact gets the same false as the first.
bool projectileSystem::countImpact(ref<collider> col) { return {}; }
void projectileSystem::damageTarget() {}
void projectileSystem::pushTarget() {}
void projectileSystem::passOn() {}
void projectileSystem::explodeProjectileFunction() {}
// Returns without a delay and without calling checkSurface for the collider.
routine projectileSystem::checkRaycastWithDelay(ref<collider> surface) { co_return; }
routine projectileSystem::takeTargetLater(ref<sceneObject> obj) { co_return; }
// Does not go on to explodeProjectileFunction; the coroutine just completes.
routine projectileSystem::explodeLater() { co_return; }
// The target position is dropped, so a later frame or resetFakeProjectileTrail has no trail to
// work on from here.
void fakeProjectileTrailSystem::instantiateFakeProjectileTrail(vector3 newTargetPosition) {}
void fakeProjectileTrailSystem::resetFakeProjectileTrail() {}
void fakeProjectileTrailSystem::frame() {}
void fakeProjectileTrailSystem::end() {}
