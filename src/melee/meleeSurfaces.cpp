#include "melee/meleeSurfaces.h"
#include "blocks/on.h"
#include "damage/applyDamage.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"

std::string meleeSurfaces::surface::nameOr(const std::string& swing) const { return info ? info->getSurfaceName() : swing; }

meleeSurfaces::surface meleeSurfaces::surfaceOf(ref<sceneObject> met) {
    if (const auto own = on<meleeAttackSurfaceInfo>(met)) return own->isSurfaceEnabled() ? surface{false, true, own} : surface{};
    const auto owner = applyDamage::getCharacterOrVehicle(met);
    const auto whole = on<meleeAttackSurfaceInfo>(owner);
    if (!owner || (whole && !whole->isSurfaceEnabled())) return {true};
    return {false, true, whole};
}
vector3 meleeSurfaces::nearestPoint(ref<sceneObject> met, vector3 to) {
    const auto shape = on<collider>(met);
    return shape ? shape->box().nearest(to) : to;
}

bool meleeSurfaces::play(const table& list, const std::string& surfaceName, const landing& where, ref<soundSource> source) {
    const auto at = std::ranges::find_if(list, [&](const auto& entry) { return entry->surfaceName == surfaceName; });
    if (at == list.end()) return false;
    const auto entry = *at;
    const int index = static_cast<int>(at - list.begin()), sounds = static_cast<int>(entry->soundsList.size());
    if (sounds > 0) {
        const int next = entry->useSoundsListOnOrder ? entry->currentSoundIndex = (entry->currentSoundIndex + 1) % sounds : randomInt(0, sounds);
        if (last != index || lastTime.isOver(0.5)) {
            if (source && !where.ignoreSound) source->playOnce(entry->soundsList[next]);
            last = index;
            lastTime.set();
        }
    }
    if (!where.located) return false;
    if (entry->useParticlesOnSurface && entry->particlesOnSurface && where.position != vector3::zero) {
        const auto spray = world().copy(entry->particlesOnSurface, where.position, where.normal == vector3::zero ? rotation() : rotation::looking(where.normal));
        if (spray) spray->setActive(true);
    }
    if (!entry->surfaceActivatesBounceOnCharacter || where.ignoreBounceEvent) return false;
    entry->eventOnBounceCharacter();
    return entry->stopAttackOnBounce;
}
