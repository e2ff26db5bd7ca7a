// What the weapon meets: how that sounds, what it sets off, and who is pushed by it.
#include "blocks/getFrom.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "melee/closecombat/sliceSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "weapons/firing/shot.h"

// The hit trigger reports

void grabbedObjectMeleeAttackSystem::setDamageDetectedOnTriggerById(int attackID) {
    const auto weaponInfo = currentGrabbedWeaponInfo;
    if (!canWeaponHit() || !weaponInfo || !weaponInfo->useEventsOnDamageDetected) return;
    const auto found =
            std::ranges::find_if(weaponInfo->eventOnDamageInfoList, [&](const auto& entry) { return entry->damageInfoID == attackID; });
    if (found == weaponInfo->eventOnDamageInfoList.end()) return;
    const auto damageEvent = *found;
    const ref<sceneObject> hitObject = currentHitCombat ? currentHitCombat->getLastSurfaceDetected() : nullptr;
    damageEvent->eventOnDamageDetected();
    if (damageEvent->useRemoteEvent && hitObject) {
        logDebug("object detected to set remote event");
        if (!weaponInfo->checkObjectsToUseRemoteEventsOnDamage || weaponInfo->layerToUseRemoteEventsOnDamage.has(hitObject->layer()))
            remoteEventSystem::callEvents(getFrom<remoteEventSystem>(hitObject), damageEvent->remoteEventNameList);
    }
    checkSurfaceFoundOnAttack(true);
}

void grabbedObjectMeleeAttackSystem::setNoDamageDetectedOnTriggerById(ref<sceneObject>) {
    if (canWeaponHit()) checkSurfaceFoundOnAttack(true);
}

/// Else the fists' triggers would count here.
bool grabbedObjectMeleeAttackSystem::canWeaponHit() const { return grabbedObjectMeleeAttackActive && (attackInProcess || objectThrown); }

// A blow

void grabbedObjectMeleeAttackSystem::checkSurfaceFoundOnAttack(bool surfaceLocated) {
    if (!checkSurfaceInfoEnabled || objectThrown) return;
    const auto attack = currentAttackInfo;
    meleeImpactEffects::impact impact;
    impact.ignoreBounceEvent = !currentAttackCanBeBlocked;
    impact.ignoreSound = attackActivatedOnAir && attack && attack->pauseSoundIfAttackOnAir;
    const auto playSurface = [&](const std::string& name) {
        checkSurfaceFoundOnAttackToProcess(name, impact.surfaceLocated, impact.position, impact.normal, impact.ignoreBounceEvent,
                impact.ignoreSound);
    };
    if (!surfaceLocated) return playSurface(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    const ref<sceneObject> hitObject = currentHitCombat ? currentHitCombat->getLastSurfaceDetected() : nullptr;
    if (currentHitCombat) currentHitCombat->setLastSurfaceDetected({});
    if (!hitObject) {
        logDebug("SURFACE NOT FOUND BY TRIGGER!!!!!!!!!!");
        impact.surfaceLocated = true;
        return playSurface(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    }
    findHitPoint(hitObject, impact);
    const auto surface = meleeImpactEffects::surfaceOf(hitObject);  // before it is cut or pushed away
    const std::string name = surface.nameOr(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    impact.surfaceLocated = surface.isFound;
    cutActivatedOnAttackChecked = attack && attack->useCutModeOnAttack && currentGrabPhysicalObjectMeleeAttackSystem;
    if (cutActivatedOnAttackChecked) tryCut();
    if (attack && attack->pushCharactersOnDamage && hitObject) pushHitObject(*attack, hitObject);
    if (surface.isIgnored) return;
    if (surface.info) callSurfaceEvents(hitObject, surface.info);
    playSurface(name);
}

/// Where the blade has gone in: by rays from the weapon or, when they start inside as well, from the character's chest.
void grabbedObjectMeleeAttackSystem::findHitPoint(ref<sceneObject> hitObject, meleeImpactEffects::impact& impact) const {
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (!weapon) return;
    const auto blade =
            weapon->mainDamagePositionTransform ? weapon->mainDamagePositionTransform : ref<transform>(&weapon->object().transform);
    const vector3 nearest = meleeImpactEffects::nearestPointOnBounds(hitObject, blade->position());
    std::vector<vector3> rayOrigins;
    for (const auto& rayOrigin : weapon->raycastCheckTransfromList)
        if (rayOrigin) rayOrigins.push_back(rayOrigin->position());
    const transform& character = playerControllerSceneObject->transform;
    rayOrigins.push_back(character.position() + character.up() * 1.2f);
    for (const vector3 rayOrigin : rayOrigins) {
        rayHit hit;
        if (castToward(rayOrigin, nearest, 0.5f, hit)) {
            logDebug("SURFACE FOUND " + hit.object->name);
            impact.position = hit.point;
            impact.normal = hit.normal;
            return;
        }
        logDebug("detected " + hitObject->name + " no raycast found");
    }
    logDebug("SURFACE NOT FOUND BY RAYCAST!!!!!!!!!!");
    impact.position = nearest;
    impact.normal = normalized(nearest - hitObject->transform.position());
}

bool grabbedObjectMeleeAttackSystem::castToward(vector3 from, vector3 point, float extraDistance, rayHit& found) const {
    const vector3 direction = point - from;
    if (direction == vector3::zero) return false;
    return castLineOfFire({from, normalized(direction)}, playerControllerSceneObject, found, length(direction) + extraDistance,
            currentHitCombat ? currentHitCombat->layerMask : raycastLayers);
}

void grabbedObjectMeleeAttackSystem::pushHitObject(const attackInfo& attack, ref<sceneObject> hitObject) {
    if (attack.messageNameToSend.empty() || (attack.useIgnoreTagsToPush && contains(attack.tagsToIgnorePush, hitObject->tag()))) return;
    if (attack.useProbabilityToPushCharacters && attack.probability < static_cast<float>(randomIntBelow(1, 100)) / 100) return;
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const transform& character = playerControllerSceneObject->transform;
    const auto blade = weapon ? weapon->mainDamagePositionTransform : nullptr;
    vector3 push = (attack.ignoreMeleeWeaponAttackDirection || !blade ? character.forward() : blade->forward()) * attack.pushForceAmount;
    if (attack.useExtraPushDirection) push = (push + character.directionToWorld(attack.extraPushDirection)) * attack.extraPushForce;
    const auto hitCharacter = applyDamage::getCharacterOrVehicle(hitObject);  // a limb can't be pushed over
    hitInfo hit;
    hit.attacker = &character.object();
    hit.damagePosition = character.position();
    hit.damageCanBeBlocked = currentAttackCanBeBlocked;
    if (const auto targetHealth = hitCharacter ? hitCharacter->get<health>() : nullptr;
            targetHealth && attack.useProbabilityToPushCharacters && targetHealth->wouldBlock(hit))
        return;  // only an attack that always pushes gets through a guard
    (hitCharacter ? hitCharacter : hitObject)->send(attack.messageNameToSend, push);
}

void grabbedObjectMeleeAttackSystem::callSurfaceEvents(ref<sceneObject> hitObject, ref<meleeAttackSurfaceInfo> surface) {
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (weapon && hitObject == &surface->object()) {
        if (surface->useRemoteEventOnWeapon) {
            logDebug("remote event on weapon detected");
            remoteEventSystem::callEvents(weapon->object().get<remoteEventSystem>(), surface->remoteEventOnWeaponNameList);
        }
        if (surface && weapon && weapon->useRemoteEventOnSurfacesDetected && surface->useRemoteEvent) {
            logDebug("remote event on object detected");
            std::vector<std::string> included;
            for (const std::string& name : surface->remoteEventNameList)
                if (weapon->isRemoteEventIncluded(name)) included.push_back(name);
            remoteEventSystem::callEvents(getFrom<remoteEventSystem>(hitObject), included);
        }
    }
    if (surface) surface->checkEventOnSurfaceDetected();
}

void grabbedObjectMeleeAttackSystem::checkSurfaceFoundOnAttackToProcess(const std::string& surfaceName, bool surfaceLocated,
        vector3 attackPosition, vector3 attackNormal, bool ignoreBounceEvent, bool ignoreSoundOnSurface) {
    impactEffects.playAndCheckBlowEnd(surfaceInfoOnMeleeAttackList, surfaceName,
            {surfaceLocated, attackPosition, attackNormal, ignoreBounceEvent, ignoreSoundOnSurface || meleeAttackSoundPaused},
            mainAudioSource);
}

// A landing, a cut

void grabbedObjectMeleeAttackSystem::checkSurfaceOnThrowWeapon(ref<sceneObject> objectToCheck) {
    const auto weaponTransform = currentGrabbedObjectTransform;
    if (!objectToCheck || !weaponTransform) return;
    const auto surface = meleeImpactEffects::surfaceOf(objectToCheck);
    if (surface.isIgnored) return;
    const auto blade = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    const vector3 nearest = meleeImpactEffects::nearestPointOnBounds(objectToCheck, (blade ? blade : weaponTransform)->position());
    rayHit hit;
    if (!castToward(weaponTransform->position(), nearest, 1, hit)) hit.point = nearest;
    const std::string name = surface.nameOr(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    if (surface.info) surface.info->checkEventOnSurfaceDetected();
    checkSurfaceFoundOnAttackToProcess(name, true, hit.point, hit.normal, true, false);
}

void grabbedObjectMeleeAttackSystem::checkObjectsDetectedOnCuttingMode() {
    if (!cuttingModeActive || !mainSliceSystem) return;
    const auto cutObjects = mainSliceSystem->getLastCollidersListDetected();
    if (cutObjects.empty()) return checkSurfaceFoundOnAttack(false);
    const transform& character = playerControllerSceneObject->transform;
    for (const auto& cutObject : cutObjects) {
        const auto surface = getFrom<meleeAttackSurfaceInfo>(cutObject);
        if (!surface || !surface->isSurfaceEnabled()) continue;
        rayHit hit;
        castToward(character.position() + character.up(), cutObject->transform.position(), 1, hit);
        const std::string name = surface->getSurfaceName();
        surface->checkEventOnSurfaceDetected();
        checkSurfaceFoundOnAttackToProcess(name, true, hit.point, hit.normal, false, false);
    }
}
