/*
 * Finds what a blow has met, plays that surface's sound, sprays particles and says whether the
 * blow ends there. surfaceOf looks at the hit object first and then at the character or vehicle it
 * belongs to; the resulting name is looked up in the effect list given to playAndCheckBlowEnd. The
 * object remembers which entry was last heard and when, so that one blow touching several
 * colliders doesn't stutter.
 */
#include "melee/meleeImpactEffects.h"
#include "blocks/getFrom.h"
#include "damage/applyDamage.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"

std::string meleeImpactEffects::surface::nameOr(const std::string& fallback) const { return info ? info->getSurfaceName() : fallback; }

meleeImpactEffects::surface meleeImpactEffects::surfaceOf(ref<sceneObject> hitObject) {
    // The object's own surface wins over its owner's. When it is switched off the result is
    // neither found nor ignored, so the blow counts as one into the air.
    if (const auto ownSurface = getFrom<meleeAttackSurfaceInfo>(hitObject))
        return ownSurface->isSurfaceEnabled() ? surface{false, true, ownSurface} : surface{};
    const auto owner = applyDamage::getCharacterOrVehicle(hitObject);
    const auto ownerSurface = getFrom<meleeAttackSurfaceInfo>(owner);
    // No owner, or an owner whose surface is switched off: ignored altogether, unlike the case
    // above.
    if (!owner || (ownerSurface && !ownerSurface->isSurfaceEnabled())) return {true};
    return {false, true, ownerSurface};
}

vector3 meleeImpactEffects::nearestPointOnBounds(ref<sceneObject> hitObject, vector3 point) {
    const auto hitCollider = getFrom<collider>(hitObject);
    return hitCollider ? hitCollider->box().nearest(point) : point;
}

bool meleeImpactEffects::playAndCheckBlowEnd(const effectList& list, const std::string& surfaceName, const impact& hit,
        ref<soundSource> source) {
    const auto found = std::ranges::find_if(list, [&](const auto& entry) { return entry->surfaceName == surfaceName; });
    if (found == list.end()) return false;
    const auto entry = *found;
    const int index = static_cast<int>(found - list.begin()), soundCount = static_cast<int>(entry->soundsList.size());
    if (soundCount > 0) {
        // The index moves on before it is used: from 0, three sounds give 1, 2, 0. It also moves
        // on when the sound is then held back.
        const int next = entry->useSoundsListOnOrder ? entry->currentSoundIndex = (entry->currentSoundIndex + 1) % soundCount
                                                     : randomIntBelow(0, soundCount);
        // The same entry is heard again only after half a second; another entry is heard at once.
        if (lastSurfaceIndex != index || lastSoundTime.hasElapsed(0.5)) {
            if (source && !hit.ignoreSound) source->playOnce(entry->soundsList[next]);
            lastSurfaceIndex = index;
            lastSoundTime.setToNow();
        }
    }
    if (!hit.surfaceLocated) return false;
    if (entry->useParticlesOnSurface && entry->particlesOnSurface && hit.position != vector3::zero) {
        const auto particles = world().copy(entry->particlesOnSurface, hit.position,
                hit.normal == vector3::zero ? rotation() : rotation::looking(hit.normal));
        if (particles) particles->setActive(true);
    }
    if (!entry->surfaceActivatesBounceOnCharacter || hit.ignoreBounceEvent) return false;
    entry->eventOnBounceCharacter();
    // Reached only by a located blow whose entry throws back and whose bounce isn't ignored; the
    // other ways out return false.
    return entry->stopAttackOnBounce;
}
