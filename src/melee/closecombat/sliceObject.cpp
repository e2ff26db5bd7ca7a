/*
 * Cuts what enters the blade's trigger while sliceActive is set. A contact passes from
 * checkObjectDetected, which drops triggers and tests the layer, to processObject, which asks for
 * a surface that can be cut, and on to sliceCurrentObject, which has the halves made and put in
 * place.
 */
#include "melee/closecombat/sliceObject.h"
#include "melee/closecombat/sliceSystemUtils.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/graphics/material.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"

void sliceObject::setSliceActiveState(bool state) {
    sliceActive = state;
    // A countdown left from an earlier contact would otherwise end a new activation too soon.
    stopDisableSliceActiveWithDelay();
    if (mainCollider) mainCollider->setEnabled(!state);
    if (state && triggerCollider) triggerCollider->setEnabled(true);
    if (!state) disableIgnoreCollisionList();
}

void sliceObject::disableIgnoreCollisionList() {
    collidersToIgnoreList.clear();
    if (triggerCollider) triggerCollider->setEnabled(false);
    objectsDetected.clear();
}

routine sliceObject::disableSliceActiveRoutine() {
    // With disableTimeAfterCollision at 0.2, the blade stops 0.7 seconds after the contact.
    co_await seconds(0.5 + disableTimeAfterCollision);
    setSliceActiveState(false);
}

void sliceObject::checkObjectDetected(ref<collider> col) {
    if (!sliceActive || col->isTrigger) return;
    currentColliderFound = col;
    if (targetToDamageLayer.has(col->object().layer())) processObject(&col->object());
    // Reached by solid things on other layers too, so even a wall that isn't cut starts the
    // countdown.
    disableSliceActiveWithDelay();
}

void sliceObject::collisionEntered(const collision& contact) {
    if (contact.other) logInformation("COLLISION " + contact.other->object().name, this);
}

void sliceObject::processObject(ref<sceneObject> obj) {
    if (cutMultipleTimesActive && contains(objectsDetected, obj)) return;
    currentSurfaceToSlice = obj->get<surfaceToSlice>();
    if (!currentSurfaceToSlice || !currentSurfaceToSlice->canBeCut(0)) return;
    logInformation(obj->name, this);
    sliceCurrentObject(obj,
            currentSurfaceToSlice->crossSectionMaterial ? currentSurfaceToSlice->crossSectionMaterial : defaultSliceMaterial);
}

void sliceObject::sliceCurrentObject(ref<sceneObject> obj, ref<material> crossSectionMaterial) {
    bool objectSliced = false;
    ref<sceneObject> object1, object2;
    const vector3 position = object().transform.position();
    // The plane goes through the blade's own position, with the up axis of cutDirectionTransform
    // as its normal.
    sliceSystemUtils::sliceObject(position, obj, cutDirectionTransform->up(), crossSectionMaterial, objectSliced, object1, object2);
    if (!objectSliced) return;
    // Remembered so that processObject can spare them if they enter the trigger next.
    objectsDetected.insert(objectsDetected.end(), {object1, object2});
    currentSurfaceToSlice->replaceWithHalves(object1, object2, {forceToApplyToCutPart, forceMode, position, forceRadius, forceUp}, false);
}
