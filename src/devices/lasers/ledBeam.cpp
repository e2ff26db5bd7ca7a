#include "devices/lasers/ledBeam.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/queries.h"
#include "weapons/firing/inside/shot.h"

/// The first on the way that fits; few things are, so it costs no memory.
template <class F> static bool findOnWay(const ray& way, rayHit& met, float length, layerMask layers, F&& fits) {
    rayHit few[32];
    const int count = castRayAll(way.origin, way.direction, few, length, layers);
    const std::span<rayHit> all(few, static_cast<std::size_t>(count));
    const auto at = std::ranges::find_if(all, fits);
    if (at == all.end()) return false;
    met = *at;
    return true;
}
bool castBeam(const ray& way, const ref<sceneObject>& passes, rayHit& met, float length, layerMask layers) {
    return findOnWay(way, met, length, layers, [&](const rayHit& hit) { return hit.distance > 0 && meetsShots(hit.collider, passes); });
}
ref<sceneObject> playerOf(const ref<sceneObject>& thing) {
    const auto parts = thing ? thing->getAbove<playerComponentsManager>() : nullptr;
    return parts && parts->object().hasTag("Player") ? &parts->object() : nullptr;
}
/// He stands a little behind where his shield was.
bool ledBeam::cast(const ray& way, rayHit& met, float length, layerMask layers) {
    rayHit his;
    if (passes_ && !findOnWay(way, his, length + 2, layers, [&](const rayHit& hit) { return playerOf(hit.object) == passes_; })) passes_ = nullptr;
    return castBeam(way, passes_, met, length, layers);
}
