/*
 * Turns a hit object into a surface name and plays what a list holds for that name. surfaceOf
 * settles whose surface counts, nearestPoint gives a place on the collider's box, and play takes
 * both results for sound, spray and bounce. Between calls only the last heard entry and its time
 * are kept.
 */
#include "melee/meleeSurfaces.h"
#include "blocks/getFrom.h"
#include "damage/applyDamage.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"

std::string meleeSurfaces::surface::nameOr(const std::string& swing) const { return info ? info->getSurfaceName() : swing; }

meleeSurfaces::surface meleeSurfaces::surfaceOf(ref<sceneObject> hitObject) {
    // A surface of its own decides alone: switched off, it gives an empty result and the owner
    // isn't asked.
    if (const auto ownSurface = getFrom<meleeAttackSurfaceInfo>(hitObject)) return ownSurface->isSurfaceEnabled() ? surface{false, true, ownSurface} : surface{};
    const auto owner = applyDamage::getCharacterOrVehicle(hitObject);
    const auto ownerSurface = getFrom<meleeAttackSurfaceInfo>(owner);
    // Ignored when it belongs to nobody, or to somebody whose surface is off. An owner without a
    // surface component still counts as found, but has no name.
    if (!owner || (ownerSurface && !ownerSurface->isSurfaceEnabled())) return {true};
    return {false, true, ownerSurface};
}
vector3 meleeSurfaces::nearestPoint(ref<sceneObject> hitObject, vector3 point) {
    const auto shape = getFrom<collider>(hitObject);
    return shape ? shape->box().nearest(point) : point;
}

bool meleeSurfaces::play(const surfaceList& list, const std::string& surfaceName, const impact& where, ref<soundSource> source) {
    // The first entry of that name is used; later ones of the same name are not reached.
    const auto found = std::ranges::find_if(list, [&](const auto& entry) { return entry->surfaceName == surfaceName; });
    if (found == list.end()) return false;
    const auto entry = *found;
    const int index = static_cast<int>(found - list.begin()), sounds = static_cast<int>(entry->soundsList.size());
    if (sounds > 0) {
        // In order, the step comes first: with four sounds and index 3 the next is (3 + 1) % 4 =
        // 0.
        const int next = entry->useSoundsListOnOrder ? entry->currentSoundIndex = (entry->currentSoundIndex + 1) % sounds : randomInt(0, sounds);
        // Entries are told apart by their place in the list. Within half a second the same place
        // stays silent, and the time isn't renewed, so steady contact is heard again once it has
        // passed.
        if (lastSoundIndex != index || lastSoundTime.hasElapsed(0.5)) {
            if (source && !where.ignoreSound) source->playOnce(entry->soundsList[next]);
            lastSoundIndex = index;
            lastSoundTime.setToNow();
        }
    }
    if (!where.located) return false;
    if (entry->useParticlesOnSurface && entry->particlesOnSurface && where.position != vector3::zero) {
        // A normal of zero has no direction to look along, so the spray keeps the default
        // rotation.
        const auto spray = world().copy(entry->particlesOnSurface, where.position, where.normal == vector3::zero ? rotation() : rotation::looking(where.normal));
        if (spray) spray->setActive(true);
    }
    if (!entry->surfaceActivatesBounceOnCharacter || where.ignoreBounceEvent) return false;
    entry->eventOnBounceCharacter();
    return entry->stopAttackOnBounce;
}
