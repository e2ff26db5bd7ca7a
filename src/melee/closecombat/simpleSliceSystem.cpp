/*
 * Keeps the list of a body's severable parts and passes a cut on to sliceSystemUtils, after
 * optional particles.
 */
#include "melee/closecombat/simpleSliceSystem.h"
#include "melee/closecombat/sliceSystemUtils.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void simpleSliceSystem::created() { sliceSystemUtils::initializeValuesOnHackableComponent(&object(), this); }

void simpleSliceSystem::activateSlice(ref<collider> objectCollider, vector3 newNormalInWorldSpaceValue, vector3 positionInWorldSpace,
        vector3 slicePosition) {
    if (mainSurfaceToSlice && mainSurfaceToSlice->useParticlesOnSlice)
        world().copy(mainSurfaceToSlice->particlesOnSliceTemplate, slicePosition, rotation::looking(newNormalInWorldSpaceValue));
    // The plane is moved to the point of the collider's box nearest to the given position, so it
    // meets this part even if that position lies outside.
    sliceSystemUtils::sliceCharacter(objectToSlice, objectCollider->box().nearest(positionInWorldSpace), newNormalInWorldSpaceValue);
}

void simpleSliceSystem::searchBodyParts() {
    if (!objectToSlice) objectToSlice = &object();
    // Starting afresh keeps a repeated search from listing parts twice.
    severables.clear();
    for (const auto& body : objectToSlice->allBelow<rigidBody>(true))
        if (const auto bodyCollider = body->object().get<collider>(); bodyCollider && !bodyCollider->isTrigger)
            severables.push_back(&body->object().transform);
}

void simpleSliceSystem::setTagOnBodyParts(const std::string& newTag) {
    // Parts may have been destroyed since the search.
    for (const auto& part : severables)
        if (part) part->object().setTag(newTag);
}
