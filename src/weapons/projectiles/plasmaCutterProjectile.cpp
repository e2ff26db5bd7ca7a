#include "weapons/projectiles/plasmaCutterProjectile.h"
#include "damage/applyDamage.h"
#include "melee/closecombat/simpleSliceSystem.h"
#include "melee/closecombat/sliceSystemUtils.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/graphics/material.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

void plasmaCutterProjectile::checkObjectDetected(ref<collider> col) {
    if (!tryBeginHit(col)) return;
    const bool isWall =
            !col->isTrigger && !col->body() && !objectToDamage->get<surfaceToSlice>() && !applyDamage::objectCanBeDamaged(objectToDamage);
    processObject(objectToDamage, col, transformOrOwn(cutPositionTransform).position());
    if (isWall || !cutMultipleTimesActive || (useCutLimit && currentNumberOfCuts >= cutLimit)) destroyProjectile();
}

void plasmaCutterProjectile::processObject(ref<sceneObject> obj, ref<collider> objectCollider, vector3 slicePosition) {
    if (!obj || (cutMultipleTimesActive && contains(objectsDetected, obj))) return;
    currentSurfaceToSlice = obj->get<surfaceToSlice>();
    if (!currentSurfaceToSlice) currentSurfaceToSlice = sliceSystemUtils::getSurfaceToSlice(obj);
    const auto surface = currentSurfaceToSlice;
    if (surface && surface->canBeCut(minDelayToSliceSameObject))
        return sliceCurrentObject(obj, objectCollider, surface->crossSectionMaterial ? surface->crossSectionMaterial : defaultSliceMaterial,
                slicePosition);
    damageAndPush(obj,
            {transformOrOwn(cutPositionTransform).forward(), slicePosition, transformOrOwn(cutDirectionTransform).forward(),
                    currentProjectileInfo.owner, &object()});
}

// Cutting

void plasmaCutterProjectile::sliceCurrentObject(ref<sceneObject> obj, ref<collider> objectCollider, ref<material> crossSectionMaterial,
        vector3 slicePosition) {
    const auto surface = currentSurfaceToSlice;
    const auto character = surface->objectIsCharacter ? applyDamage::getCharacterOrVehicle(obj) : nullptr;
    if (character && !applyDamage::checkIfDead(character)) return processCharacter(character);  // comes back here with a limb
    if (useCutLimit) ++currentNumberOfCuts;
    if (surface->objectIsCharacter) {
        if (surface->mainSimpleSliceSystem)
            surface->mainSimpleSliceSystem->activateSlice(objectCollider, normalInWorldSpace(), positionInWorldSpace(), slicePosition);
        return surface->checkEventOnCut();
    }
    if (shatterObjectActive) return shatterObject(obj, crossSectionMaterial);
    bool objectSliced = false;
    ref<sceneObject> object1, object2;
    sliceSystemUtils::sliceObject(object().transform.position(), obj, transformOrOwn(cutDirectionTransform).up(), crossSectionMaterial,
            objectSliced, object1, object2);
    if (objectSliced) replaceWithHalves(*surface, object1, object2);
}

void plasmaCutterProjectile::shatterObject(ref<sceneObject> obj, ref<material> crossSectionMaterial) {
    const transform& objectTransform = obj->transform;
    sliceSystemUtils::shatterObject(obj, shatterAmount, crossSectionMaterial, forceToApplyToCutPart, forceMode,
            object().transform.position(), objectTransform.position(), objectTransform.rotation(), objectTransform.parent());
    world().destroy(obj);
}

void plasmaCutterProjectile::replaceWithHalves(surfaceToSlice& surface, ref<sceneObject> object1, ref<sceneObject> object2) {
    if (cutMultipleTimesActive) objectsDetected.insert(objectsDetected.end(), {object1, object2});
    surface.replaceWithHalves(object1, object2, {forceToApplyToCutPart, forceMode, object().transform.position()},
            addRigidbodyToBothSlicedObjects);
}

/// The living fall first, and die, then the limb that lies in the way is cut. Whoever else stands there stays whole.
void plasmaCutterProjectile::processCharacter(ref<sceneObject> currentCharacter) {
    applyDamage::pushCharacterWithoutForce(currentCharacter);
    const vector3 cutPosition = transformOrOwn(cutPositionTransform).position();
    for (const auto& nearby : overlapBox(cutPosition, cutOverlapBoxSize, transformOrOwn(cutDirectionTransform).rotation(),
                 currentProjectileInfo.targetToDamageLayer)) {
        if (applyDamage::getCharacterOrVehicle(&nearby->object()) != currentCharacter) continue;
        applyDamage::killCharacter(currentCharacter);
        if (nearby && applyDamage::checkIfDead(currentCharacter)) processObject(&nearby->object(), nearby, cutPosition);
        return;
    }
}

vector3 plasmaCutterProjectile::positionInWorldSpace() const {
    return (transformOrOwn(planeDefiner1).position() + transformOrOwn(planeDefiner2).position() + transformOrOwn(planeDefiner3).position())
            / 3;
}

vector3 plasmaCutterProjectile::normalInWorldSpace() const {
    const vector3 corner = transformOrOwn(planeDefiner1).position();
    return cross(transformOrOwn(planeDefiner2).position() - corner, transformOrOwn(planeDefiner3).position() - corner);
}

void plasmaCutterProjectile::checkForceToApplyOnObject(ref<sceneObject> obj) { push(obj, transformOrOwn(cutDirectionTransform).forward()); }

void plasmaCutterProjectile::resetProjectile() {
    projectileSystem::resetProjectile();
    currentNumberOfCuts = 0;
    objectsDetected.clear();
}

const transform& plasmaCutterProjectile::transformOrOwn(const ref<transform>& preferred) const {
    return preferred ? *preferred : object().transform;
}
