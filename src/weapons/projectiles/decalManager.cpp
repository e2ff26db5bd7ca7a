#include "weapons/projectiles/decalManager.h"
#include "blocks/on.h"
#include "character/gravity/parentAssignedSystem.h"
#include "core/behaviours/fadeObject.h"
#include "core/MVX_PoolingSystem.h"
#include "damage/applyDamage.h"
#include "damage/characterDamageReceiver.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/terrainCollider.h"
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "weapons/firing/inside/effects.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/projectiles/decalTypeInformation.h"
#include "weapons/projectiles/projectileSystem.h"

/// What the manager that started last has said. It holds when that one is gone, too.
static struct {
    std::vector<shared<decalManager::impactInfo>> kinds;
    bool fadeDecals = false;
    float fadeSpeed = 0;
} published;
static constexpr int poolSize = 30;
static constexpr float offSurface = 0.03f;     // or the mark would flicker through it

/// Marks, sparks and sounds that belong to nothing that moves.
static ref<transform> decalParent() {
    static ref<sceneObject> parent;
    if (!parent) parent = world().create("Decal Parent");
    return parent ? ref<transform>(&parent->transform) : nullptr;
}
void decalManager::start() { published = {impactListInfo, fadeDecals, fadeSpeed}; }
std::vector<std::string> decalManager::kindsOf(const ref<decalManager>& its) {
    if (!its) return {};
    std::vector<std::string> names(its->impactListInfo.size() + 1);
    std::ranges::transform(its->impactListInfo, names.begin(), &impactInfo::name);
    return names;
}
bool decalManager::surfaceUseNoise(int i) const { return i >= 0 && i < static_cast<int>(impactListInfo.size()) && impactListInfo[i]->useNoise; }

int decalManager::checkIfHasDecalImpact(ref<sceneObject> o) {
    if (const auto information = on<decalTypeInformation>(o)) return information->getDecalImpactIndex();
    if (const auto health = on<healthManagement>(o)) return health->getDecalImpactIndexWithHealthManagement();
    return on<terrainCollider>(o) ? asTheTerrainHas : noKind;
}

/// The kind of that number, or of the ground at that place.
static shared<decalManager::impactInfo> kindOf(int index, const ref<sceneObject>& surface, vector3 place) {
    const auto& kinds = published.kinds;
    if (index == decalManager::asTheTerrainHas) {
        const auto ground = on<terrainCollider>(surface);
        const int main = ground ? ground->mainTextureAt(place) : -1;
        for (const auto& kind : kinds) if (kind->checkTerrain && kind->decalEnabled && kind->terrainTextureIndex == main) return kind;
    }
    return index >= 0 && index < static_cast<int>(kinds.size()) && kinds[index]->decalEnabled ? kinds[index] : nullptr;
}
static ref<transform> vehicleOf(const ref<sceneObject>& part) {
    const auto receiver = on<vehicleDamageReceiver>(part);
    return receiver && receiver->vehicle ? ref<transform>(&receiver->vehicle->transform) : nullptr;
}
/// Where marks, sparks and all that sticks hang, so that they go along with what was hit.
static ref<transform> carrierOf(const ref<sceneObject>& surface) {
    if (!surface) return decalParent();
    if (on<rigidBody>(surface)) return &surface->transform;
    if (const auto vehicle = vehicleOf(surface)) return vehicle;
    if (const auto named = on<parentAssignedSystem>(surface)) return &named->getAssignedParent()->transform;
    return surface->getAbove<rigidBody>() ? ref<transform>(&surface->transform) : decalParent();       // a part, the leaf of a door for one
}

bool decalManager::setImpactDecal(int impactIndex, ref<transform> projectile, ref<sceneObject> objectToDamage, float projectileRayDistance,
        layerMask projectilelayer, bool useSorch, bool projectilesPoolEnabled) {
    const vector3 place = projectile->position(), way = projectile->forward();
    const auto kind = kindOf(impactIndex, objectToDamage, place);
    if (!kind) return false;
    const auto flight = projectile->object().get<projectileSystem>();
    if (kind->impactSound && flight) flight->createImpactSound(kind->impactSound);
    const bool marks = useSorch && kind->scorch;
    rayHit hit;
    if ((!marks && !kind->impactParticles) || !findSurface(projectile, objectToDamage, 0.4f, hit, projectileRayDistance, projectilelayer)) return true;
    if (marks) setScorchFromList(projectile->rotation(), kind->scorch, hit, objectToDamage, kind->scorchScale, kind->fadeScorch, kind->timeToFade, projectilesPoolEnabled);
    if (!kind->impactParticles) return true;
    const auto sparks = showBriefly(kind->impactParticles, hit.point + hit.normal * offSurface, rotation::looking(hit.normal, cross(way, hit.normal)), projectilesPoolEnabled, poolSize);
    if (!sparks) return true;
    sparks->transform.setOutlivesParent(true);
    sparks->transform.setParent(carrierOf(objectToDamage));
    return true;
}

// Marks

/// Lies on the surface, and keeps the heading that it had.
static void layOn(transform& what, rotation turned, const rayHit& hit) {
    what.setPose(hit.point + hit.normal * offSurface, rotation::looking(cross(turned * vector3::right, hit.normal), hit.normal));
}
static ref<sceneObject> placeMark(rotation turned, const ref<sceneObject>& scorch, const rayHit& hit, const ref<sceneObject>& surface, bool usesPool) {
    const ref<sceneObject> mark = usesPool ? MVX_PoolingSystem::Spawn(scorch, hit.point, turned, poolSize) : world().copy(scorch, hit.point, turned);
    if (!mark) return {};
    mark->setActive(true);
    layOn(mark->transform, turned, hit);
    decalManager::setScorchParent(surface ? ref<transform>(&surface->transform) : nullptr, mark, hit.point);
    return mark;
}
static void fade(const ref<sceneObject>& mark, float speed, bool usesPool) {
    const auto fader = mark->getBelow<fadeObject>();
    if (!fader) return;
    fader->sendObjectToPoolSystemToDisable = usesPool;
    fader->activeVanish(speed);
}
void decalManager::setScorch(rotation turned, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision, bool projectilesPoolEnabled) {
    if (on<characterDamageReceiver>(hit.object) || on<characterDamageReceiver>(collision)) return;    // nor on the wall behind him: it would go along with him
    const auto mark = placeMark(turned, scorch, hit, collision, projectilesPoolEnabled);
    if (mark && published.fadeDecals) fade(mark, published.fadeSpeed, projectilesPoolEnabled);
}
void decalManager::setScorchFromList(rotation turned, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision, float scorchScale,
        bool fadeScorch, float timeToFade, bool projectilesPoolEnabled) {
    const auto mark = placeMark(turned, scorch, hit, collision, projectilesPoolEnabled);
    if (!mark) return;
    const ref<transform> parent = mark->transform.parent();
    mark->transform.setParent({});                      // the scale is one in the world, whatever it lies on
    mark->transform.setLocalScale(scorch->transform.localScale() * scorchScale);
    mark->transform.setParent(parent);
    if (fadeScorch) fade(mark, timeToFade, projectilesPoolEnabled);
}
void decalManager::setScorchParent(ref<transform> objectDetected, ref<sceneObject> newScorch, vector3) {
    if (!newScorch) return;
    const ref<sceneObject> surface = objectDetected ? ref<sceneObject>(&objectDetected->object()) : nullptr;
    const auto information = on<decalTypeInformation>(surface);
    newScorch->transform.setParent(information && information->isParentScorchOnThisObjectEnabled() ? objectDetected : carrierOf(surface));
}
void decalManager::setImpactSoundParent(ref<transform> impactSound) { if (impactSound) impactSound->setParent(decalParent()); }

bool decalManager::placeProjectileInSurface(rotation turned, ref<transform> projectile, const rayHit& hit, ref<sceneObject> objectToDamage, bool attachToLimbs) {
    layOn(*projectile, turned, hit);
    const auto part = on<characterDamageReceiver>(objectToDamage);
    if (attachToLimbs && part) {
        applyDamage::attachObjectToSurfaceFound(&objectToDamage->transform, projectile, hit.point, true);
        if (projectile->parent()) return true;
    }
    projectile->setParent(part && part->character && on<rigidBody>(objectToDamage) ? ref<transform>(&part->character->transform) : carrierOf(objectToDamage));
    return true;
}
