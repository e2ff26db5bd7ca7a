#include "weapons/projectiles/decalManager.h"
#include "blocks/getFrom.h"
#include "character/gravity/parentAssignedSystem.h"
#include "core/MVX_PoolingSystem.h"
#include "core/behaviours/fadeObject.h"
#include "damage/applyDamage.h"
#include "damage/characterDamageReceiver.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/terrainCollider.h"
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "weapons/firing/effects.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/decalTypeInformation.h"
#include "weapons/projectiles/projectileSystem.h"

/// Of the manager that started last, even when it is gone.
static struct {
    std::vector<shared<decalManager::impactInfo>> impacts;
    bool fadeDecals = false;
    float fadeSpeed = 0;
} activeSettings;

static constexpr int poolSize = 30;
static constexpr float surfaceOffset = 0.03f;  // or the mark would flicker through it

/// Marks, sparks and sounds that belong to nothing that moves.
static ref<transform> decalParent() {
    static ref<sceneObject> parent;
    if (!parent) parent = world().create("Decal Parent");
    return parent ? ref<transform>(&parent->transform) : nullptr;
}

void decalManager::start() { activeSettings = {impactListInfo, fadeDecals, fadeSpeed}; }

std::vector<std::string> decalManager::impactNames(const ref<decalManager>& manager) {
    if (!manager) return {};
    std::vector<std::string> names(manager->impactListInfo.size() + 1);
    std::ranges::transform(manager->impactListInfo, names.begin(), &impactInfo::name);
    return names;
}

bool decalManager::surfaceUseNoise(int surfaceIndex) const {
    return surfaceIndex >= 0 && surfaceIndex < static_cast<int>(impactListInfo.size()) && impactListInfo[surfaceIndex]->useNoise;
}

int decalManager::checkIfHasDecalImpact(ref<sceneObject> objectToCheck) {
    if (const auto information = getFrom<decalTypeInformation>(objectToCheck)) return information->getDecalImpactIndex();
    if (const auto health = getFrom<healthManagement>(objectToCheck)) return health->getDecalImpactIndexWithHealthManagement();
    return getFrom<terrainCollider>(objectToCheck) ? terrainSurface : noSurface;
}

/// The kind of that number, or of the ground at that place.
static shared<decalManager::impactInfo> findImpactInfo(int index, const ref<sceneObject>& surface, vector3 position) {
    const auto& impacts = activeSettings.impacts;
    if (index == decalManager::terrainSurface) {
        const auto ground = getFrom<terrainCollider>(surface);
        const int mainTexture = ground ? ground->mainTextureAt(position) : -1;
        for (const auto& impact : impacts)
            if (impact->checkTerrain && impact->decalEnabled && impact->terrainTextureIndex == mainTexture) return impact;
    }
    return index >= 0 && index < static_cast<int>(impacts.size()) && impacts[index]->decalEnabled ? impacts[index] : nullptr;
}

static ref<transform> vehicleOf(const ref<sceneObject>& part) {
    const auto receiver = getFrom<vehicleDamageReceiver>(part);
    return receiver && receiver->vehicle ? ref<transform>(&receiver->vehicle->transform) : nullptr;
}

/// Where marks, sparks and all that sticks hang, so that they go along with what was hit.
static ref<transform> attachmentParentOf(const ref<sceneObject>& surface) {
    if (!surface) return decalParent();
    if (getFrom<rigidBody>(surface)) return &surface->transform;
    if (const auto vehicle = vehicleOf(surface)) return vehicle;
    if (const auto assigned = getFrom<parentAssignedSystem>(surface)) return &assigned->getAssignedParent()->transform;
    return surface->getAbove<rigidBody>() ? ref<transform>(&surface->transform) : decalParent();  // a part, the leaf of a door for one
}

bool decalManager::setImpactDecal(int impactIndex, ref<transform> projectile, ref<sceneObject> objectToDamage, float projectileRayDistance,
        layerMask projectilelayer, bool useSorch, bool projectilesPoolEnabled) {
    const vector3 position = projectile->position(), direction = projectile->forward();
    const auto impact = findImpactInfo(impactIndex, objectToDamage, position);
    if (!impact) return false;
    const auto projectileComponent = projectile->object().get<projectileSystem>();
    if (impact->impactSound && projectileComponent) projectileComponent->createImpactSound(impact->impactSound);
    const bool leavesDecal = useSorch && impact->scorch;
    rayHit hit;
    if ((!leavesDecal && !impact->impactParticles)
            || !findImpactPoint(projectile, objectToDamage, 0.4f, hit, projectileRayDistance, projectilelayer))
        return true;
    if (leavesDecal)
        setScorchFromList(projectile->rotation(), impact->scorch, hit, objectToDamage, impact->scorchScale, impact->fadeScorch,
                impact->timeToFade, projectilesPoolEnabled);
    if (!impact->impactParticles) return true;
    const auto sparks = spawnEffect(impact->impactParticles, hit.point + hit.normal * surfaceOffset,
            rotation::looking(hit.normal, cross(direction, hit.normal)), projectilesPoolEnabled, poolSize);
    if (!sparks) return true;
    sparks->transform.setOutlivesParent(true);
    sparks->transform.setParent(attachmentParentOf(objectToDamage));
    return true;
}

// Marks

/// Lies on the surface, and keeps the heading that it had.
static void placeOnSurface(transform& placed, rotation heading, const rayHit& hit) {
    placed.setPose(hit.point + hit.normal * surfaceOffset, rotation::looking(cross(heading * vector3::right, hit.normal), hit.normal));
}

static ref<sceneObject> spawnDecal(rotation heading, const ref<sceneObject>& scorch, const rayHit& hit, const ref<sceneObject>& surface,
        bool usesPool) {
    const ref<sceneObject> decal =
            usesPool ? MVX_PoolingSystem::Spawn(scorch, hit.point, heading, poolSize) : world().copy(scorch, hit.point, heading);
    if (!decal) return {};
    decal->setActive(true);
    placeOnSurface(decal->transform, heading, hit);
    decalManager::setScorchParent(surface ? ref<transform>(&surface->transform) : nullptr, decal, hit.point);
    return decal;
}

static void fade(const ref<sceneObject>& decal, float speed, bool usesPool) {
    const auto fader = decal->getBelow<fadeObject>();
    if (!fader) return;
    fader->sendObjectToPoolSystemToDisable = usesPool;
    fader->activeVanish(speed);
}

void decalManager::setScorch(rotation heading, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision,
        bool projectilesPoolEnabled) {
    // not on him, nor behind him: it would go along with him
    if (getFrom<characterDamageReceiver>(hit.object) || getFrom<characterDamageReceiver>(collision)) return;
    const auto decal = spawnDecal(heading, scorch, hit, collision, projectilesPoolEnabled);
    if (decal && activeSettings.fadeDecals) fade(decal, activeSettings.fadeSpeed, projectilesPoolEnabled);
}

void decalManager::setScorchFromList(rotation heading, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision,
        float scorchScale, bool fadeScorch, float vanishSpeed, bool projectilesPoolEnabled) {
    const auto decal = spawnDecal(heading, scorch, hit, collision, projectilesPoolEnabled);
    if (!decal) return;
    const ref<transform> parent = decal->transform.parent();
    decal->transform.setParent({});  // a scale in the world, whatever it lies on
    decal->transform.setLocalScale(scorch->transform.localScale() * scorchScale);
    decal->transform.setParent(parent);
    if (fadeScorch) fade(decal, vanishSpeed, projectilesPoolEnabled);
}

void decalManager::setScorchParent(ref<transform> objectDetected, ref<sceneObject> newScorch, vector3) {
    if (!newScorch) return;
    const ref<sceneObject> surface = objectDetected ? ref<sceneObject>(&objectDetected->object()) : nullptr;
    const auto information = getFrom<decalTypeInformation>(surface);
    newScorch->transform.setParent(information && information->isParentScorchOnThisObjectEnabled() ? objectDetected
                                                                                                   : attachmentParentOf(surface));
}

void decalManager::setImpactSoundParent(ref<transform> impactSound) {
    if (impactSound) impactSound->setParent(decalParent());
}

bool decalManager::placeProjectileInSurface(rotation heading, ref<transform> projectile, const rayHit& hit, ref<sceneObject> objectToDamage,
        bool attachToLimbs) {
    placeOnSurface(*projectile, heading, hit);
    const auto receiver = getFrom<characterDamageReceiver>(objectToDamage);
    if (attachToLimbs && receiver) {
        applyDamage::attachObjectToSurfaceFound(&objectToDamage->transform, projectile, hit.point, true);
        if (projectile->parent()) return true;
    }
    projectile->setParent(receiver && receiver->character && getFrom<rigidBody>(objectToDamage)
                    ? ref<transform>(&receiver->character->transform)
                    : attachmentParentOf(objectToDamage));
    return true;
}
