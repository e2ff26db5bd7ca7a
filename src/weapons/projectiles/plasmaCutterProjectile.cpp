#include "weapons/projectiles/plasmaCutterProjectile.h"
#include "damage/applyDamage.h"
#include "melee/closecombat/simpleSliceSystem.h"
#include "melee/closecombat/sliceSystemUtils.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/graphics/material.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"

void plasmaCutterProjectile::checkObjectDetected(ref<collider> col) {
    if (!meets(col)) return;
    processObject(objectToDamage, col, placeOf(cutPositionTransform).position());
    if (!cutMultipleTimesActive || (useCutLimit && currentNumberOfCuts >= cutLimit)) destroyProjectile();
}
void plasmaCutterProjectile::processObject(ref<sceneObject> obj, ref<collider> objectCollider, vector3 slicePosition) {
    if (!obj || (cutMultipleTimesActive && contains(objectsDetected, obj))) return;
    currentSurfaceToSlice = obj->get<surfaceToSlice>();
    if (!currentSurfaceToSlice) currentSurfaceToSlice = sliceSystemUtils::getSurfaceToSlice(obj);
    const auto surface = currentSurfaceToSlice;
    if (surface && surface->cutSurfaceEnabled && surface->sliceCanBeActivated(minDelayToSliceSameObject))
        return sliceCurrentObject(obj, objectCollider, surface->crossSectionMaterial ? surface->crossSectionMaterial : defaultSliceMaterial, slicePosition);
    const bool isSpared = surface && !surface->cutSurfaceEnabled;
    if (activateDamageOnSlice) hurt(obj, slicePosition);
    if (!obj || isSpared || !applyForcesOnObjectsDetected) return;
    if (!checkObjectLayerAndTagToApplyForces || (targetToApplyForceLayer.has(obj->layer()) && contains(tagetToApplyForceTagList, obj->tag()))) checkForceToApplyOnObject(obj);
}

// Cutting

void plasmaCutterProjectile::sliceCurrentObject(ref<sceneObject> obj, ref<collider> objectCollider, ref<material> crossSectionMaterial, vector3 slicePosition) {
    const auto surface = currentSurfaceToSlice;
    const auto owner = surface->objectIsCharacter ? applyDamage::getCharacterOrVehicle(obj) : nullptr;
    if (owner && !applyDamage::checkIfDead(owner)) return processCharacter(owner);      // comes back here with a limb
    if (useCutLimit) ++currentNumberOfCuts;
    if (surface->objectIsCharacter) {
        if (surface->mainSimpleSliceSystem) surface->mainSimpleSliceSystem->activateSlice(objectCollider, normalInWorldSpace(), positionInWorldSpace(), slicePosition);
        return surface->checkEventOnCut();
    }
    if (shatterObjectActive) return shatterObject(obj, crossSectionMaterial);
    bool objectSliced = false;
    ref<sceneObject> object1, object2;
    sliceSystemUtils::sliceObject(object().transform.position(), obj, placeOf(cutDirectionTransform).up(), crossSectionMaterial, objectSliced, object1, object2);
    if (objectSliced) placePieces(obj, *surface, object1, object2);
}
void plasmaCutterProjectile::shatterObject(ref<sceneObject> obj, ref<material> crossSectionMaterial) {
    const transform& place = obj->transform;
    sliceSystemUtils::shatterObject(obj, shatterAmount, crossSectionMaterial, forceToApplyToCutPart, forceMode, object().transform.position(), place.position(), place.rotation(), place.parent());
    world().destroy(obj);
}
void plasmaCutterProjectile::placePieces(ref<sceneObject> whole, surfaceToSlice& surface, ref<sceneObject> object1, ref<sceneObject> object2) {
    const vector3 middle = whole->transform.position();
    const auto howFar = [&](const ref<sceneObject>& piece) {
        const auto seen = piece->get<renderer>();
        return distance(seen ? seen->box().center : piece->transform.position(), middle);
    };
    for (const auto& piece : {object1, object2}) {
        piece->transform.setPose(middle, whole->transform.rotation());
        if (whole->transform.parent()) piece->transform.setParent(whole->transform.parent());
        surface.copySurfaceInfo(piece->getOrAdd<surfaceToSlice>());
        if (surface.useBoxCollider) piece->add<boxCollider>();
        else piece->add<meshCollider>()->setConvex(true);
        if (surface.setNewLayerOnCut) piece->setLayer(layerNamed(surface.newLayerOnCut));
        if (surface.setNewTagOnCut) piece->setTag(surface.newTagOnCut);
        if (cutMultipleTimesActive) objectsDetected.push_back(piece);
    }
    const bool bothFall = addRigidbodyToBothSlicedObjects || whole->get<rigidBody>(), secondFalls = howFar(object2) > howFar(object1);
    if (bothFall || !secondFalls) push(object1, surface);
    if (bothFall || secondFalls) push(object2, surface);
    whole->setActive(false);
    surface.checkEventOnCut();
}
void plasmaCutterProjectile::push(ref<sceneObject> piece, const surfaceToSlice& surface) {
    piece->getOrAdd<rigidBody>()->addExplosionForce(surface.useCustomForceAmount ? surface.customForceAmount : forceToApplyToCutPart, object().transform.position(), 10, 1, forceMode);
}
/// The living fall first, and die, then the limb that lies in the way is cut. Whoever else stands there stays whole.
void plasmaCutterProjectile::processCharacter(ref<sceneObject> currentCharacter) {
    applyDamage::pushCharacterWithoutForce(currentCharacter);
    const vector3 place = placeOf(cutPositionTransform).position();
    for (const auto& near : overlapBox(place, cutOverlapBoxSize, placeOf(cutDirectionTransform).rotation(), currentProjectileInfo.targetToDamageLayer)) {
        if (applyDamage::getCharacterOrVehicle(&near->object()) != currentCharacter) continue;
        applyDamage::killCharacter(currentCharacter);
        if (near && applyDamage::checkIfDead(currentCharacter)) processObject(&near->object(), near, place);
        return;
    }
}
vector3 plasmaCutterProjectile::positionInWorldSpace() const { return (placeOf(planeDefiner1).position() + placeOf(planeDefiner2).position() + placeOf(planeDefiner3).position()) / 3; }
vector3 plasmaCutterProjectile::normalInWorldSpace() const {
    const vector3 corner = placeOf(planeDefiner1).position();
    return cross(placeOf(planeDefiner2).position() - corner, placeOf(planeDefiner3).position() - corner);
}

// What cannot be cut

void plasmaCutterProjectile::hurt(ref<sceneObject> obj, vector3 slicePosition) {
    hitInfo hit;
    hit.damageAmount = damageAmountToApplyOnSlice;
    hit.fromDirection = -placeOf(cutPositionTransform).forward();
    hit.damagePosition = applyDamage::checkIfDead(obj) ? obj->transform.position() : slicePosition;
    hit.attacker = currentProjectileInfo.owner;
    hit.projectile = &object();
    hit.damageConstant = hit.searchClosestWeakSpot = true;
    hit.ignoreShield = ignoreShieldOnDamage;
    hit.canActivateReactionSystemTemporally = canActivateReactionSystemTemporally;
    hit.damageReactionID = damageReactionID;
    hit.damageTypeID = damageTypeID;
    applyDamage::checkCanBeDamaged(obj, hit);
}
void plasmaCutterProjectile::checkForceToApplyOnObject(ref<sceneObject> obj) {
    vector3 force = placeOf(cutDirectionTransform).forward() * addForceMultiplier;
    ref<rigidBody> body;
    if (applyImpactForceToVehicles) {
        body = applyDamage::applyForce(obj);
        if (applyDamage::isVehicle(obj)) force = force * impactForceToVehiclesMultiplier;
    } else if (applyDamage::canApplyForce(obj)) body = obj->get<rigidBody>();
    if (body) body->addForce(force * body->mass, forceMode);
}
void plasmaCutterProjectile::resetProjectile() {
    projectileSystem::resetProjectile();
    currentNumberOfCuts = 0;
    objectsDetected.clear();
}
const transform& plasmaCutterProjectile::placeOf(const ref<transform>& place) const { return place ? *place : object().transform; }
