#include "weapons/firing/inside/shot.h"
#include "blocks/aimRay.h"
#include "blocks/launches.h"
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

ray shotView(const transform& eye, vector3 hand, bool isFirstPerson, const ref<playerCamera>& rig) {
    if (isFirstPerson) return {eye.position(), eye.forward()};
    constexpr float noseToNose = 3.5f, trails = 20;        // metres, degrees
    const auto marked = rig && rig->isCameraTypeFree() ? rig->targetToLook : nullptr;
    if (marked && distance(marked->position(), hand) < noseToNose) return {hand, normalized(marked->position() - hand)};
    vector3 from = aimRay(eye, hand).origin;
    if (marked && dot(hand - from, rig->playerCameraTransform->up()) > 0) from = hand;        // from a crouch it looks over cover before the eye does
    if (marked && angleBetween(eye.forward(), marked->position() - from) < trails) return {from, normalized(marked->position() - from)};
    const bool looksDown = rig && dot(eye.forward(), rig->playerCameraTransform->up()) < 0;
    if (looksDown) hand += rig->playerCameraTransform->up() * 0.9f;        // who looks down on somebody sees his head before the hand
    return aimRay(eye, hand);
}

bool meetsShots(const ref<collider>& met, const ref<sceneObject>& owner) {
    const ref<sceneObject> thing = &met->object();
    if (applyDamage::belongsTo(thing, owner)) return false;
    static const int armor = layerNamed("Armor Surface");
    if (!met->isTrigger || applyDamage::objectCanBeDamaged(thing)) return true;
    return thing->get<checkCollisionType>() || (armor >= 0 && thing->layer() == armor);
}
bool castShot(const ray& way, const ref<sceneObject>& owner, rayHit& found, float length, layerMask layers, std::span<const std::string> letPast) {
    const auto findAmong = [&](std::span<const rayHit> all) {
        const auto at = std::ranges::find_if(all, [&](const rayHit& hit) { return !std::ranges::count(letPast, hit.object->tag()) && meetsShots(hit.collider, owner); });
        if (at != all.end()) found = *at;
        return at != all.end();
    };
    rayHit few[32];
    const int count = castRayAll(way.origin, way.direction, few, length, layers);
    return findAmong({few, static_cast<std::size_t>(count)}) || (count == std::ssize(few) && findAmong(castRayAll(way.origin, way.direction, length, layers)));
}
bool findSurface(const ref<transform>& projectile, const ref<sceneObject>& met, float behind, rayHit& found, float length, layerMask layers) {
    const auto all = castRayAll(projectile->position() - projectile->forward() * behind, projectile->forward(), length, layers);
    auto at = std::ranges::find_if(all, [&](const rayHit& hit) { return hit.distance > 0 && hit.object == met; });
    if (at == all.end()) at = std::ranges::find_if(all, [&](const rayHit& hit) { return hit.distance > 0 && !hit.collider->isTrigger && !hit.object->transform.isSameOrBelow(projectile); });
    if (at == all.end()) return false;
    found = *at;
    return true;
}

ref<sceneObject> findTarget(const ray& view, const ref<sceneObject>& owner, float reach, layerMask layers, const std::vector<std::string>& tags) {
    rayHit met;
    const auto found = castShot(view, owner, met, reach, layers) ? applyDamage::getCharacterOrVehicle(met.object) : nullptr;
    if (!found || found == owner || applyDamage::checkIfDead(found) || !std::ranges::count(tags, found->tag())) return {};
    return applyDamage::getPlaceToShootSceneObject(found);
}
bool firesByItself(const ray& view, const ref<sceneObject>& owner, float reach, layerMask layers, const std::vector<std::string>& tags, bool atAllElse) {
    rayHit met;
    if (!castShot(view, owner, met, reach, layers)) return false;
    const auto whose = applyDamage::getCharacterOrVehicle(met.object), target = whose ? whose : met.object;
    return !applyDamage::checkIfDead(target) && (contains(tags, target->tag()) || (!whose && atAllElse));
}
bool isLost(const ref<sceneObject>& target) {
    if (!target || !target->isActiveInScene()) return true;
    const auto whose = target->getAbove<healthManagement>();
    return whose && whose->checkIfDeadWithHealthManagement();
}
void markTarget(std::vector<ref<sceneObject>>& marked, const ref<sceneObject>& seen, std::size_t most, const ref<playerScreenObjectivesSystem>& screen, const std::string& icon) {
    std::erase_if(marked, [&](const ref<sceneObject>& target) {
        if (!isLost(target)) return false;
        if (target && screen) screen->removeElementFromListByPlayer(target);
        return true;
    });
    if (!seen || marked.size() >= most || contains(marked, seen)) return;
    marked.push_back(seen);
    if (screen) screen->addElementToPlayerList({.obj = seen, .objectiveIconName = icon});
}
void forgetTargets(std::vector<ref<sceneObject>>& marked, const ref<playerScreenObjectivesSystem>& screen) {
    for (const auto& target : std::exchange(marked, {})) if (target && screen) screen->removeElementFromListByPlayer(target);
}

static ref<projectileSystem> makeProjectile(const shotOrder& order, vector3 place) {
    ref<sceneObject> made;
    if (order.usesPool) made = MVX_PoolingSystem::Spawn(order.projectile, place, order.facing, order.poolSize);
    else if (order.projectile && (made = world().copy(order.projectile, place, order.facing))) {
        beginLaunch(made);
        made->setActive(true);
    }
    const auto flight = made ? made->get<projectileSystem>() : nullptr;
    if (flight) flight->checkToResetProjectile();
    return flight;
}

vector3 bendOfThrow(const ref<sceneObject>& thrower, vector3 up) {
    const auto who = applyDamage::getPlayerControllerComponent(thrower);
    return who && who->isPlayerOnZeroGravityMode() ? vector3() : up;
}
ref<artificialObjectGravity> fallToward(sceneObject& thrown, vector3 normal) {
    if (normal == vector3::up) return {};
    const auto pull = thrown.getOrAdd<artificialObjectGravity>();
    pull->setEnabled(true);                             // one from the pool has rested, and may have fallen elsewhere
    pull->setCurrentGravity(-normal);
    pull->setUseCenterPointActiveState(false, {});
    pull->setGravityForceValue(true, 0);
    return pull;
}
static void giveGravity(const shotOrder& order, sceneObject& thrown) {
    const auto pull = fallToward(thrown, order.normal);
    if (pull && order.roundGravity > 0) MVX_Utils::setGravityValueOnObjectFromPlayerValues(pull, order.owner, order.roundGravity);
}
static void throwIt(const shotOrder& order, projectileSystem& flight, const rayHit* aimed) {
    const transform& from = flight.object().transform;
    const auto body = flight.getProjectileRigibody();
    if (!body) return;
    body->setEnabled(true);                             // one that rests takes no forces
    body->setKinematic(false);
    if (!order.landsWhereOneLooks) return body->addForce((order.throwWay ? order.throwWay->forward() : order.view.direction) * order.settings.projectileSpeed, forceMode::impulse);
    if (!aimed && order.farthest <= 0) return body->addForce(from.forward() * 100, forceMode::velocityChange);
    const vector3 goal = aimed ? aimed->point : from.position() + order.view.direction * order.farthest;
    body->addForce(throwVelocity(from.position(), goal, bendOfThrow(order.owner, order.up)), forceMode::velocityChange);
}

static bool castRound(const shotOrder& order, const ray& way, rayHit& met, float length) { return castShot(way, order.owner, met, length, order.layers, order.letPast); }

/// Hitscan: the ray decides, and the projectile only does at the end of it what it does.
static void shootByRay(const shotOrder& order, projectileSystem& flight, const transform& muzzle, vector3 from, bool fromEye, vector3 spread) {
    ray way = order.firesForward && !fromEye ? ray{from, muzzle.forward()} : order.view;
    rayHit met;
    if (!fromEye && order.closest > 0 && castRound(order, {muzzle.position() - muzzle.forward() * 0.4f, order.view.direction}, met, order.closest))
        way = {from, muzzle.forward()};
    if (!(spread == vector3())) way.direction = rotation::looking(way.direction) * rotation::fromEuler(spread) * vector3::forward;
    const bool trail = order.settings.useFakeProjectileTrails;
    if (castRound(order, way, met, order.reach)) {
        if (trail) flight.creatFakeProjectileTrail(met.point);
        return flight.rayCastShoot(met.collider, met.point, way.direction);
    }
    flight.initializeProjectile();
    if (trail && order.showsMisses) {
        flight.creatFakeProjectileTrail(way.at(50));
        flight.setFakeProjectileTrailSpeedMultiplier(0.3f);
        flight.setDestroyTrailAfterTimeState(true);
    }
    flight.destroyProjectile();
}

static ref<projectileSystem> release(const shotOrder& order, int index, vector3 from, bool fromEye) {
    const transform& muzzle = *order.muzzles[index];
    const auto flight = makeProjectile(order, from);
    if (!flight) return {};
    transform& projectile = flight->object().transform;
    const bool isThrown = order.settings.launchProjectile;
    rayHit aimed;
    const bool aims = isThrown ? order.landsWhereOneLooks : !order.firesForward && !fromEye;
    const bool found = aims && castRound(order, order.view, aimed, order.reach);
    if (isThrown || order.settings.useGravityOnLaunch) giveGravity(order, flight->object());
    if (isThrown) throwIt(order, *flight, found ? &aimed : nullptr);
    else if (found) projectile.lookAt(aimed.point);
    else if (order.firesForward && !fromEye) projectile.setRotation(muzzle.rotation());

    const vector3 spread = order.spread ? order.spread() : vector3();
    projectile.turn(spread);
    if (order.settings.setProjectileMeshRotationToFireRotation) flight->projectileLocalRotation = muzzle.localEulerAngles();
    flight->setProjectileInfo(order.record());
    flight->lookFrom(fromEye ? order.view.origin : from);
    if (order.guide) order.guide(*flight, index);
    if (order.settings.useRayCastShoot || fromEye) shootByRay(order, *flight, muzzle, from, fromEye, spread);
    else flight->initializeProjectile();
    return flight;
}

/// In first person a barrel may stick through the wall that one stands before.
static bool isBehindWall(const shotOrder& order, vector3 muzzle) {
    rayHit met;
    const float far = dot(muzzle - order.view.origin, order.view.direction);
    return order.isFirstPerson && far > 0 && castRound(order, order.view, met, far);
}
/// Whom one means an arm's length away is met along the view: a barrel that ends beside him would only graze him. Over a wall that
/// one looks over, but not the hand, it is raised. A barrel that sticks through a wall or into somebody else shoots from the grip.
static vector3 beginning(const shotOrder& order, vector3 muzzle) {
    const float barrel = distance(order.grip, muzzle);
    rayHit met, other;
    const auto isFree = [&](vector3 from, vector3 to) { return !castRound(order, {from, normalized(to - from)}, other, distance(from, to)); };
    const bool isSeen = castRound(order, order.view, met, order.reach);
    if (isSeen && distance(order.grip, met.point) < barrel + 1.3f) return !order.isFirstPerson && isFree(order.grip, order.view.origin) ? order.view.origin : order.grip;
    const auto reaches = [&](vector3 from) { return isFree(from, met.point - normalized(met.point - from)); };        // up to his hands before him
    const vector3 raised = order.grip + order.up * 0.3f;
    if (isSeen && !reaches(muzzle) && reaches(raised)) return raised;
    return isFree(order.grip, muzzle) ? muzzle : order.grip;
}
void fire(const shotOrder& order) {
    const auto goesOn = [&] { return !order.goesOn || order.goesOn(); };
    for (std::size_t i = 0; i < order.muzzles.size(); ++i) {
        if (!order.muzzles[i]) continue;
        const vector3 muzzle = order.muzzles[i]->position(), from = beginning(order, muzzle);
        const bool fromEye = isBehindWall(order, muzzle);
        ref<projectileSystem> last;
        for (int n = 0; n < order.projectilesPerMuzzle; ++n) {
            if (!goesOn()) return;
            last = release(order, static_cast<int>(i), from, fromEye);
        }
        if (order.muzzleDone) order.muzzleDone();
        if (last && order.muzzleFired) order.muzzleFired(*last);
    }
}
