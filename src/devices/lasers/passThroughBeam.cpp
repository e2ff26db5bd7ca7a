#include "devices/lasers/passThroughBeam.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/queries.h"
#include "weapons/firing/shot.h"

/// The first accepted hit along the ray. There are few, so it allocates nothing.
template <class F>
static bool findAlongRay(const ray& beamRay, rayHit& found, float length, layerMask layers, F&& accepts) {
    rayHit hits[32];
    const int count = castRayAll(beamRay.origin, beamRay.direction, hits, length, layers);
    const std::span<rayHit> all(hits, static_cast<std::size_t>(count));
    const auto at = std::ranges::find_if(all, accepts);
    if (at == all.end()) return false;
    found = *at;
    return true;
}

bool castBeam(const ray& beamRay, const ref<sceneObject>& ignored, rayHit& found, float length, layerMask layers) {
    return findAlongRay(beamRay, found, length, layers,
            [&](const rayHit& hit) { return hit.distance > 0 && stopsShots(hit.collider, ignored); });
}

ref<sceneObject> playerOf(const ref<sceneObject>& object) {
    const auto parts = object ? object->getAbove<playerComponentsManager>() : nullptr;
    return parts && parts->object().hasTag("Player") ? &parts->object() : nullptr;
}

/// Looks 2 m farther for the player, who is behind his shield.
bool passThroughBeam::cast(const ray& beamRay, rayHit& found, float length, layerMask layers) {
    rayHit playerHit;
    if (ignoredPlayer_ && !findAlongRay(beamRay, playerHit, length + 2, layers, [&](const rayHit& hit) {
            return playerOf(hit.object) == ignoredPlayer_;
        }))
        ignoredPlayer_ = nullptr;
    return castBeam(beamRay, ignoredPlayer_, found, length, layers);
}
