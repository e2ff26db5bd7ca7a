// What the weapon meets: how that sounds, what it sets off, and who is pushed by it.
#include "blocks/on.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "melee/closecombat/sliceSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "weapons/firing/inside/shot.h"

// The hit trigger reports

void grabbedObjectMeleeAttackSystem::setDamageDetectedOnTriggerById(int attackID) {
    const auto kind = currentGrabbedWeaponInfo;
    if (!isStriking() || !kind || !kind->useEventsOnDamageDetected) return;
    const auto at = std::ranges::find_if(kind->eventOnDamageInfoList, [&](const auto& entry) { return entry->damageInfoID == attackID; });
    if (at == kind->eventOnDamageInfoList.end()) return;
    const auto what = *at;
    const ref<sceneObject> met = currentHitCombat ? currentHitCombat->getLastSurfaceDetected() : nullptr;
    what->eventOnDamageDetected();
    if (what->useRemoteEvent && met) {
        trace("object detected to set remote event");
        if (!kind->checkObjectsToUseRemoteEventsOnDamage || kind->layerToUseRemoteEventsOnDamage.has(met->layer()))
            remoteEventSystem::callAll(on<remoteEventSystem>(met), what->remoteEventNameList);
    }
    checkSurfaceFoundOnAttack(true);
}
void grabbedObjectMeleeAttackSystem::setNoDamageDetectedOnTriggerById(ref<sceneObject>) { if (isStriking()) checkSurfaceFoundOnAttack(true); }
/// Fists report to the same character.
bool grabbedObjectMeleeAttackSystem::isStriking() const { return grabbedObjectMeleeAttackActive && (attackInProcess || objectThrown); }

// A blow

void grabbedObjectMeleeAttackSystem::checkSurfaceFoundOnAttack(bool surfaceLocated) {
    if (!checkSurfaceInfoEnabled || objectThrown) return;
    const auto blow = currentAttackInfo;
    meleeSurfaces::landing where;
    where.ignoreBounceEvent = !currentAttackCanBeBlocked;
    where.ignoreSound = attackActivatedOnAir && blow && blow->pauseSoundIfAttackOnAir;
    const auto play = [&](const std::string& name) {
        checkSurfaceFoundOnAttackToProcess(name, where.located, where.position, where.normal, where.ignoreBounceEvent, where.ignoreSound);
    };
    if (!surfaceLocated) return play(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    const ref<sceneObject> met = currentHitCombat ? currentHitCombat->getLastSurfaceDetected() : nullptr;
    if (currentHitCombat) currentHitCombat->setLastSurfaceDetected({});
    if (!met) {
        trace("SURFACE NOT FOUND BY TRIGGER!!!!!!!!!!");
        where.located = true;
        return play(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    }
    findPlaceOn(met, where);
    const auto surface = meleeSurfaces::surfaceOf(met);    // before it is cut or pushed away
    const std::string name = surface.nameOr(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    where.located = surface.located;
    cutActivatedOnAttackChecked = blow && blow->useCutModeOnAttack && currentGrabPhysicalObjectMeleeAttackSystem;
    if (cutActivatedOnAttackChecked) cut();
    if (blow && blow->pushCharactersOnDamage && met) pushStruck(*blow, met);
    if (surface.silent) return;
    if (surface.info) tellSurface(met, surface.info);
    play(name);
}
/// Where the blade has gone in: seen from its guard or, when that is inside as well, from the breast.
void grabbedObjectMeleeAttackSystem::findPlaceOn(ref<sceneObject> met, meleeSurfaces::landing& where) const {
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (!weapon) return;
    const auto blade = weapon->mainDamagePositionTransform ? weapon->mainDamagePositionTransform : ref<transform>(&weapon->object().transform);
    const vector3 nearest = meleeSurfaces::nearestPoint(met, blade->position());
    std::vector<vector3> eyes;
    for (const auto& eye : weapon->raycastCheckTransfromList) if (eye) eyes.push_back(eye->position());
    const transform& own = playerControllerSceneObject->transform;
    eyes.push_back(own.position() + own.up() * 1.2f);
    for (const vector3 eye : eyes) {
        rayHit hit;
        if (castToward(eye, nearest, 0.5f, hit)) {
            trace("SURFACE FOUND " + hit.object->name);
            where.position = hit.point;
            where.normal = hit.normal;
            return;
        }
        trace("detected " + met->name + " no raycast found");
    }
    trace("SURFACE NOT FOUND BY RAYCAST!!!!!!!!!!");
    where.position = nearest;
    where.normal = normalized(nearest - met->transform.position());
}
bool grabbedObjectMeleeAttackSystem::castToward(vector3 from, vector3 point, float beyond, rayHit& found) const {
    const vector3 way = point - from;
    if (way == vector3::zero) return false;
    return castShot({from, normalized(way)}, playerControllerSceneObject, found, length(way) + beyond, currentHitCombat ? currentHitCombat->layerMask : seenByRays);
}
void grabbedObjectMeleeAttackSystem::pushStruck(const attackInfo& blow, ref<sceneObject> met) {
    if (blow.messageNameToSend.empty() || (blow.useIgnoreTagsToPush && contains(blow.tagsToIgnorePush, met->tag()))) return;
    if (blow.useProbabilityToPushCharacters && blow.probability < static_cast<float>(randomInt(1, 100)) / 100) return;
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    const transform& own = playerControllerSceneObject->transform;
    const auto blade = weapon ? weapon->mainDamagePositionTransform : nullptr;
    vector3 push = (blow.ignoreMeleeWeaponAttackDirection || !blade ? own.forward() : blade->forward()) * blow.pushForceAmount;
    if (blow.useExtraPushDirection) push = (push + own.directionToWorld(blow.extraPushDirection)) * blow.extraPushForce;
    const auto whole = applyDamage::getCharacterOrVehicle(met);        // a limb can't be pushed over
    hitInfo stroke;
    stroke.attacker = &own.object();
    stroke.damagePosition = own.position();
    stroke.damageCanBeBlocked = currentAttackCanBeBlocked;
    if (const auto struck = whole ? whole->get<health>() : nullptr; struck && blow.useProbabilityToPushCharacters && struck->wardsOff(stroke)) return;       // what always fells breaks a guard
    (whole ? whole : met)->send(blow.messageNameToSend, push);
}
void grabbedObjectMeleeAttackSystem::tellSurface(ref<sceneObject> met, ref<meleeAttackSurfaceInfo> surface) {
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (weapon && met == &surface->object()) {
        if (surface->useRemoteEventOnWeapon) {
            trace("remote event on weapon detected");
            remoteEventSystem::callAll(weapon->object().get<remoteEventSystem>(), surface->remoteEventOnWeaponNameList);
        }
        if (surface && weapon && weapon->useRemoteEventOnSurfacesDetected && surface->useRemoteEvent) {
            trace("remote event on object detected");
            std::vector<std::string> included;
            for (const std::string& name : surface->remoteEventNameList)
                if (weapon->isRemoteEventIncluded(name)) included.push_back(name);
            remoteEventSystem::callAll(on<remoteEventSystem>(met), included);
        }
    }
    if (surface) surface->checkEventOnSurfaceDetected();
}

void grabbedObjectMeleeAttackSystem::checkSurfaceFoundOnAttackToProcess(const std::string& surfaceName, bool surfaceLocated, vector3 attackPosition, vector3 attackNormal, bool ignoreBounceEvent,
                                                                         bool ignoreSoundOnSurface) {
    surfaces.play(surfaceInfoOnMeleeAttackList, surfaceName, {surfaceLocated, attackPosition, attackNormal, ignoreBounceEvent, ignoreSoundOnSurface || meleeAttackSoundPaused}, mainAudioSource);
}

// A landing, a cut

void grabbedObjectMeleeAttackSystem::checkSurfaceOnThrowWeapon(ref<sceneObject> objectToCheck) {
    const auto grip = currentGrabbedObjectTransform;
    if (!objectToCheck || !grip) return;
    const auto surface = meleeSurfaces::surfaceOf(objectToCheck);
    if (surface.silent) return;
    const auto tip = currentGrabPhysicalObjectMeleeAttackSystem->mainDamagePositionTransform;
    const vector3 nearest = meleeSurfaces::nearestPoint(objectToCheck, (tip ? tip : grip)->position());
    rayHit hit;
    if (!castToward(grip->position(), nearest, 1, hit)) hit.point = nearest;
    const std::string name = surface.nameOr(surfaceInfoOnMeleeAttackNameForSwingOnAir);
    if (surface.info) surface.info->checkEventOnSurfaceDetected();
    checkSurfaceFoundOnAttackToProcess(name, true, hit.point, hit.normal, true, false);
}
void grabbedObjectMeleeAttackSystem::checkObjectsDetectedOnCuttingMode() {
    if (!cuttingModeActive || !mainSliceSystem) return;
    const auto cut = mainSliceSystem->getLastCollidersListDetected();
    if (cut.empty()) return checkSurfaceFoundOnAttack(false);
    const transform& own = playerControllerSceneObject->transform;
    for (const auto& met : cut) {
        const auto surface = on<meleeAttackSurfaceInfo>(met);
        if (!surface || !surface->isSurfaceEnabled()) continue;
        rayHit hit;
        castToward(own.position() + own.up(), met->transform.position(), 1, hit);
        const std::string name = surface->getSurfaceName();
        surface->checkEventOnSurfaceDetected();
        checkSurfaceFoundOnAttackToProcess(name, true, hit.point, hit.normal, false, false);
    }
}
