#include "weapons/firing/shot.h"
#include "blocks/aimRay.h"
#include "blocks/repeatedHits.h"
#include "blocks/throwVelocity.h"
#include "camera/playerCamera.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_PoolingSystem.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/checkCollisionType.h"
#include "damage/applyDamage.h"
#include "damage/healthManagement.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "weapons/projectiles/projectileSystem.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"
#include <algorithm>

ray shotAimRay(const transform& eye, vector3 hand, bool isFirstPerson, const ref<playerCamera>& rig) {
    if (isFirstPerson) return {eye.position(), eye.forward()};
    constexpr float pointBlank = 3.5f, maxViewLag = 20;  // metres, degrees
    const auto lockedTarget = rig && rig->isCameraTypeFree() ? rig->targetToLook : nullptr;
    if (lockedTarget && distance(lockedTarget->position(), hand) < pointBlank) return {hand, normalized(lockedTarget->position() - hand)};
    vector3 from = aimRay(eye, hand).origin;
    // from a crouch the hand is over cover before the eye
    if (lockedTarget && dot(hand - from, rig->playerCameraTransform->up()) > 0) from = hand;
    if (lockedTarget && angleBetween(eye.forward(), lockedTarget->position() - from) < maxViewLag)
        return {from, normalized(lockedTarget->position() - from)};
    const bool looksDown = rig && dot(eye.forward(), rig->playerCameraTransform->up()) < 0;
    if (looksDown) hand += rig->playerCameraTransform->up() * 0.9f;  // who looks down on somebody sees his head before the hand
    return aimRay(eye, hand);
}

bool stopsShots(const ref<collider>& hitCollider, const ref<sceneObject>& owner) {
    const ref<sceneObject> hitObject = &hitCollider->object();
    if (applyDamage::belongsTo(hitObject, owner)) return false;
    static const int armorLayer = layerIndexNamed("Armor Surface");
    if (!hitCollider->isTrigger || applyDamage::objectCanBeDamaged(hitObject)) return true;
    return hitObject->get<checkCollisionType>() || (armorLayer >= 0 && hitObject->layer() == armorLayer);
}

bool castLineOfFire(const ray& shotRay, const ref<sceneObject>& owner, rayHit& found, float length, layerMask layers,
        std::span<const std::string> ignoredTags) {
    const auto findAmong = [&](std::span<const rayHit> all) {
        const auto at = std::ranges::find_if(all,
                [&](const rayHit& hit) { return !std::ranges::count(ignoredTags, hit.object->tag()) && stopsShots(hit.collider, owner); });
        if (at != all.end()) found = *at;
        return at != all.end();
    };
    rayHit firstHits[32];
    const int count = castRayAll(shotRay.origin, shotRay.direction, firstHits, length, layers);
    return findAmong({firstHits, static_cast<std::size_t>(count)})
            || (count == std::ssize(firstHits) && findAmong(castRayAll(shotRay.origin, shotRay.direction, length, layers)));
}

bool findImpactPoint(const ref<transform>& projectile, const ref<sceneObject>& hitObject, float backOffset, rayHit& found, float length,
        layerMask layers) {
    const auto all = castRayAll(projectile->position() - projectile->forward() * backOffset, projectile->forward(), length, layers);
    auto at = std::ranges::find_if(all, [&](const rayHit& hit) { return hit.distance > 0 && hit.object == hitObject; });
    if (at == all.end())
        at = std::ranges::find_if(all, [&](const rayHit& hit) {
            return hit.distance > 0 && !hit.collider->isTrigger && !hit.object->transform.isSameOrBelow(projectile);
        });
    if (at == all.end()) return false;
    found = *at;
    return true;
}

ref<sceneObject> findTaggedTarget(const ray& view, const ref<sceneObject>& owner, float reach, layerMask layers,
        const std::vector<std::string>& tags) {
    rayHit hit;
    const auto found = castLineOfFire(view, owner, hit, reach, layers) ? applyDamage::getCharacterOrVehicle(hit.object) : nullptr;
    if (!found || found == owner || applyDamage::checkIfDead(found) || !std::ranges::count(tags, found->tag())) return {};
    return applyDamage::getPlaceToShootSceneObject(found);
}

bool shouldAutoFire(const ray& view, const ref<sceneObject>& owner, float reach, layerMask layers, const std::vector<std::string>& tags,
        bool atAnyObject) {
    rayHit hit;
    if (!castLineOfFire(view, owner, hit, reach, layers)) return false;
    const auto character = applyDamage::getCharacterOrVehicle(hit.object), target = character ? character : hit.object;
    return !applyDamage::checkIfDead(target) && (contains(tags, target->tag()) || (!character && atAnyObject));
}

bool isTargetLost(const ref<sceneObject>& target) {
    if (!target || !target->isActiveInScene()) return true;
    const auto targetHealth = target->getAbove<healthManagement>();
    return targetHealth && targetHealth->checkIfDeadWithHealthManagement();
}

void updateMarkedTargets(std::vector<ref<sceneObject>>& marked, const ref<sceneObject>& newTarget, std::size_t maxCount,
        const ref<playerScreenObjectivesSystem>& screenObjectives, const std::string& icon) {
    std::erase_if(marked, [&](const ref<sceneObject>& target) {
        if (!isTargetLost(target)) return false;
        if (target && screenObjectives) screenObjectives->removeElementFromListByPlayer(target);
        return true;
    });
    if (!newTarget || marked.size() >= maxCount || contains(marked, newTarget)) return;
    marked.push_back(newTarget);
    if (screenObjectives) screenObjectives->addElementToPlayerList({.obj = newTarget, .objectiveIconName = icon});
}

void clearMarkedTargets(std::vector<ref<sceneObject>>& marked, const ref<playerScreenObjectivesSystem>& screenObjectives) {
    for (const auto& target : std::exchange(marked, {}))
        if (target && screenObjectives) screenObjectives->removeElementFromListByPlayer(target);
}

static ref<projectileSystem> makeProjectile(const shotRequest& request, vector3 position) {
    ref<sceneObject> projectileObject;
    if (request.usesPool)
        projectileObject = MVX_PoolingSystem::Spawn(request.projectileTemplate, position, request.projectileRotation, request.poolSize);
    else if (request.projectileTemplate
            && (projectileObject = world().copy(request.projectileTemplate, position, request.projectileRotation))) {
        forgetPastHits(projectileObject);
        projectileObject->setActive(true);
    }
    const auto projectile = projectileObject ? projectileObject->get<projectileSystem>() : nullptr;
    if (projectile) projectile->checkToResetProjectile();
    return projectile;
}

vector3 arcUpAxis(const ref<sceneObject>& thrower, vector3 up) {
    const auto controller = applyDamage::getPlayerControllerComponent(thrower);
    return controller && controller->isPlayerOnZeroGravityMode() ? vector3() : up;
}

ref<artificialObjectGravity> giveOwnGravity(sceneObject& thrown, vector3 normal) {
    if (normal == vector3::up) return {};
    const auto gravity = thrown.getOrAdd<artificialObjectGravity>();
    gravity->setEnabled(true);  // one from the pool has rested, and may have fallen elsewhere
    gravity->setCurrentGravity(-normal);
    gravity->setUseCenterPointActiveState(false, {});
    gravity->setGravityForceValue(true, 0);
    return gravity;
}

static void applyThrowerGravity(const shotRequest& request, sceneObject& thrown) {
    const auto gravity = giveOwnGravity(thrown, arcUpAxis(request.owner, request.groundNormal));
    if (gravity && request.radialGravity > 0)
        MVX_Utils::setGravityValueOnObjectFromPlayerValues(gravity, request.owner, request.radialGravity);
}

static void throwProjectile(const shotRequest& request, projectileSystem& projectile, const rayHit* aimHit) {
    const transform& from = projectile.object().transform;
    const auto body = projectile.getProjectileRigibody();
    if (!body) return;
    body->setEnabled(true);  // one that rests takes no forces
    body->setKinematic(false);
    if (!request.landsAtAimPoint)
        return body->addForce((request.throwDirectionTransform ? request.throwDirectionTransform->forward() : request.viewRay.direction)
                        * request.settings.projectileSpeed,
                forceMode::impulse);
    if (!aimHit && request.maxThrowDistance <= 0) return body->addForce(from.forward() * 100, forceMode::velocityChange);
    const vector3 goal = aimHit ? aimHit->point : from.position() + request.viewRay.direction * request.maxThrowDistance;
    body->addForce(throwVelocity(from.position(), goal, arcUpAxis(request.owner, request.up)), forceMode::velocityChange);
}

static bool castLineFor(const shotRequest& request, const ray& shotRay, rayHit& hit, float length) {
    return castLineOfFire(shotRay, request.owner, hit, length, request.layers, request.ignoredTags);
}

/// Hitscan: a ray finds what is hit, and the projectile takes effect there at once.
static void shootByRay(const shotRequest& request, projectileSystem& projectile, const transform& muzzle, vector3 from, bool firesFromEye,
        vector3 spread) {
    ray shotRay = request.firesAlongMuzzle && !firesFromEye ? ray{from, muzzle.forward()} : request.viewRay;
    rayHit hit;
    if (!firesFromEye && request.muzzleProbeLength > 0
            && castLineFor(request, {muzzle.position() - muzzle.forward() * 0.4f, request.viewRay.direction}, hit,
                    request.muzzleProbeLength))
        shotRay = {from, muzzle.forward()};
    if (!(spread == vector3())) shotRay.direction = rotation::looking(shotRay.direction) * rotation::fromEuler(spread) * vector3::forward;
    const bool showsTrail = request.settings.useFakeProjectileTrails;
    if (castLineFor(request, shotRay, hit, request.reach)) {
        if (showsTrail) projectile.creatFakeProjectileTrail(hit.point);
        return projectile.rayCastShoot(hit.collider, hit.point, shotRay.direction);
    }
    projectile.initializeProjectile();
    if (showsTrail && request.showsTrailOnMiss) {
        projectile.creatFakeProjectileTrail(shotRay.at(50));
        projectile.setFakeProjectileTrailSpeedMultiplier(0.3f);
        projectile.setDestroyTrailAfterTimeState(true);
    }
    projectile.destroyProjectile();
}

static ref<projectileSystem> fireProjectile(const shotRequest& request, int index, vector3 from, bool firesFromEye) {
    const transform& muzzle = *request.muzzles[index];
    const auto projectile = makeProjectile(request, from);
    if (!projectile) return {};
    transform& projectileTransform = projectile->object().transform;
    const bool isThrown = request.settings.launchProjectile;
    rayHit aimHit;
    const bool needsAimPoint = isThrown ? request.landsAtAimPoint : !request.firesAlongMuzzle && !firesFromEye;
    const bool found = needsAimPoint && castLineFor(request, request.viewRay, aimHit, request.reach);
    if (isThrown || request.settings.useGravityOnLaunch) applyThrowerGravity(request, projectile->object());
    if (isThrown) throwProjectile(request, *projectile, found ? &aimHit : nullptr);
    else if (found) projectileTransform.lookAt(aimHit.point);
    else if (request.firesAlongMuzzle && !firesFromEye) projectileTransform.setRotation(muzzle.rotation());

    const vector3 spread = request.spread ? request.spread() : vector3();
    projectileTransform.turn(spread);
    if (request.settings.setProjectileMeshRotationToFireRotation) projectile->projectileLocalRotation = muzzle.localEulerAngles();
    projectile->setProjectileInfo(request.getProjectileInfo());
    projectile->setSweepStart(firesFromEye ? request.viewRay.origin : from);
    if (request.prepareProjectile) request.prepareProjectile(*projectile, index);
    if (request.settings.useRayCastShoot || firesFromEye) shootByRay(request, *projectile, muzzle, from, firesFromEye, spread);
    else projectile->initializeProjectile();
    return projectile;
}

/// In first person a barrel may stick through the wall that one stands before.
static bool isMuzzleBehindWall(const shotRequest& request, vector3 muzzlePosition) {
    rayHit hit;
    const float muzzleDistance = dot(muzzlePosition - request.viewRay.origin, request.viewRay.direction);
    return request.isFirstPerson && muzzleDistance > 0 && castLineFor(request, request.viewRay, hit, muzzleDistance);
}

/// Usually the muzzle. At an arm's length the eye or the grip: a barrel that ends beside the target would only graze him. Above the
/// grip if only from there it gets over a wall. The grip if the barrel sticks through a wall or into somebody else.
static vector3 findShotOrigin(const shotRequest& request, vector3 muzzlePosition) {
    const float barrelLength = distance(request.gripPosition, muzzlePosition);
    rayHit hit, obstacle;
    const auto isPathFree = [&](vector3 from, vector3 to) {
        return !castLineFor(request, {from, normalized(to - from)}, obstacle, distance(from, to));
    };
    const bool hasHit = castLineFor(request, request.viewRay, hit, request.reach);
    if (hasHit && distance(request.gripPosition, hit.point) < barrelLength + 1.3f)
        return !request.isFirstPerson && isPathFree(request.gripPosition, request.viewRay.origin) ? request.viewRay.origin
                                                                                                  : request.gripPosition;
    // a target's arm may hide it
    const auto hitsFrom = [&](vector3 from) { return isPathFree(from, hit.point - normalized(hit.point - from)); };
    const vector3 raised = request.gripPosition + request.up * 0.3f;
    if (hasHit && !hitsFrom(muzzlePosition) && hitsFrom(raised)) return raised;
    return isPathFree(request.gripPosition, muzzlePosition) ? muzzlePosition : request.gripPosition;
}

void fire(const shotRequest& request) {
    const auto canContinue = [&] { return !request.canContinue || request.canContinue(); };
    for (std::size_t i = 0; i < request.muzzles.size(); ++i) {
        if (!request.muzzles[i]) continue;
        const vector3 muzzlePosition = request.muzzles[i]->position(), from = findShotOrigin(request, muzzlePosition);
        const bool firesFromEye = isMuzzleBehindWall(request, muzzlePosition);
        ref<projectileSystem> last;
        for (int pellet = 0; pellet < request.projectilesPerMuzzle; ++pellet) {
            if (!canContinue()) return;
            last = fireProjectile(request, static_cast<int>(i), from, firesFromEye);
        }
        if (request.onMuzzleFired) request.onMuzzleFired();
        if (last && request.onMuzzleProjectile) request.onMuzzleProjectile(*last);
    }
}
