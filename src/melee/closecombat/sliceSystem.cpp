/*
 * Carries out a single cut through whatever lies in a box before the blade. activateCut fixes the
 * place of the cut, collects the colliders and hands each body to processObject once. What can't
 * be cut is hurt and pushed; the rest goes to sliceCurrentObject, which splits plain objects and
 * leaves dead characters to their simpleSliceSystem. A living character takes a detour:
 * knockDownAndCut fells it, waits, and brings a limb back to processObject. The currentCut values
 * are shared by all these steps and must hold still until the last of them.
 */
#include "melee/closecombat/sliceSystem.h"
#include "blocks/occupants.h"
#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/closecombat/simpleSliceSystem.h"
#include "melee/closecombat/sliceSystemUtils.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/graphics/material.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void sliceSystem::setCustomCutTransformValues(vector3 newCutOverlapBoxSize, ref<transform> newcutPositionTransform,
        ref<transform> newCutDirectionTransform, ref<transform> newPlaneDefiner1, ref<transform> newPlaneDefiner2,
        ref<transform> newPlaneDefiner3) {
    // Makes the next activateCut use these values in place of its own transforms.
    usingCustomCutValues = true;
    currentCutOverlapBoxSize = newCutOverlapBoxSize;
    // Places and directions are taken now, as values, so the cut stays where it was even if the
    // blade moves on.
    currentCutPosition = newcutPositionTransform->position();
    currentCutRotation = newcutPositionTransform->rotation();
    currentCutUp = newcutPositionTransform->up();
    currentCutForward = newcutPositionTransform->forward();
    currentCutDirection = newCutDirectionTransform->right();
    currentPlaneDefiner1 = newPlaneDefiner1->position();
    currentPlaneDefiner2 = newPlaneDefiner2->position();
    currentPlaneDefiner3 = newPlaneDefiner3->position();
}

void sliceSystem::setCurrentCutTransformValues() {
    if (!usingCustomCutValues)
        setCustomCutTransformValues(cutOverlapBoxSize, cutPositionTransform, cutDirectionTransform, planeDefiner1, planeDefiner2,
                planeDefiner3);
    // Cleared in both cases, as the call above sets it too. Custom values therefore serve one cut,
    // and the next goes back to the system's own transforms.
    usingCustomCutValues = false;
}

std::vector<ref<collider>> sliceSystem::collidersInBox() const {
    auto found = overlapBox(currentCutPosition, currentCutOverlapBoxSize, currentCutRotation, targetToDamageLayer);
    std::erase_if(found, [&](const auto& hitCollider) {
        // Leaves out triggers and whatever belongs to the player who holds the blade.
        return hitCollider->isTrigger
                || (playerSceneObject && hitCollider->object().transform.isSameOrBelow(&playerSceneObject->transform));
    });
    return found;
}

void sliceSystem::activateCut() {
    objectsDetectedOnLastSlice = false;
    setCurrentCutTransformValues();
    hits = collidersInBox();
    hitsSceneObjectList.clear();
    for (const auto& hitCollider : hits) hitsSceneObjectList.push_back(&hitCollider->object());
    collidersListSent = false;
    // A copy, so the loop isn't upset if hits changes while something is being processed.
    const auto all = hits;
    std::vector<ref<sceneObject>> processed;  // a thing may have several colliders
    for (const auto& hitCollider : all) {
        // it may have been destroyed along with the one before
        const ref<sceneObject> owner = hitCollider ? occupants::bodyObjectOf(hitCollider) : nullptr;
        if (!owner || contains(processed, owner)) continue;
        processed.push_back(owner);
        processObject(&hitCollider->object(), hitCollider, hitCollider->box().nearest(currentCutPosition));
    }
}

std::vector<ref<sceneObject>> sliceSystem::getLastCollidersListDetected() {
    // Each cut's list is handed out once; asking again before the next cut gives an empty one.
    if (std::exchange(collidersListSent, true)) return {};
    // The cut itself may have destroyed some of them.
    std::erase_if(hitsSceneObjectList, [](const auto& hitObject) { return !hitObject; });
    return hitsSceneObjectList;
}

void sliceSystem::processObject(ref<sceneObject> obj, ref<collider> objectCollider, vector3 slicePosition) {
    currentSurfaceToSlice = obj->get<surfaceToSlice>();
    if (!currentSurfaceToSlice) currentSurfaceToSlice = sliceSystemUtils::getSurfaceToSlice(obj);
    const auto surface = currentSurfaceToSlice;
    // A surface that refuses, for instance because it was cut too recently, is treated like none
    // at all: the object is hurt and pushed, and objectsDetectedOnLastSlice stays as it was.
    if (!surface || !surface->canBeCut(minDelayToSliceSameObject))
        return damageAndPush(obj, {currentCutForward, currentCutPosition, currentCutDirection, playerSceneObject, &object()});
    objectsDetectedOnLastSlice = true;
    sliceCurrentObject(obj, objectCollider, surface->crossSectionMaterial ? surface->crossSectionMaterial : defaultSliceMaterial,
            slicePosition);
}

void sliceSystem::sliceCurrentObject(ref<sceneObject> obj, ref<collider> objectCollider, ref<material> crossSectionMaterial,
        vector3 slicePosition) {
    // A copy of its own, as processing another object sets the member anew.
    const auto surface = currentSurfaceToSlice;
    if (surface->objectIsCharacter) {
        const auto owner = applyDamage::getCharacterOrVehicle(obj);
        // Leaves before setLastTimeSliced, so the surface isn't marked as just cut when the limb
        // arrives a moment later.
        if (owner && !applyDamage::checkIfDead(owner)) return processCharacter(owner);  // comes back here with a limb
        surface->setLastTimeSliced();
        if (surface->mainSimpleSliceSystem)
            surface->mainSimpleSliceSystem->activateSlice(objectCollider, normalInWorldSpace(), positionInWorldSpace(), slicePosition);
        return surface->checkEventOnCut();
    }
    surface->setLastTimeSliced();
    bool objectSliced = false;
    ref<sceneObject> object1, object2;
    sliceSystemUtils::sliceObject(positionInWorldSpace(), obj, normalInWorldSpace(), crossSectionMaterial, objectSliced, object1, object2);
    // Without two halves the object stays as it is, though its time of slicing has been set.
    if (objectSliced)
        surface->replaceWithHalves(object1, object2, {forceToApplyToCutPart, forceMode, currentCutPosition, forceRadius, forceUp},
                activateRigidbodiesOnNewObjects);
}

/// Keeps somebody on the ground, at the latest until the blade is put away.
struct keepDownGuard {
    explicit keepDownGuard(const ref<sceneObject>& character) : ragdoll(character->get<ragdollActivator>()) {
        applyDamage::pushCharacterWithoutForceAndPauseGetUp(character);
    }

    // A copy would let the character up as soon as the first of the two was gone.
    keepDownGuard(const keepDownGuard&) = delete;

    // Runs however the routine ends: after a cut, without one, or when it is stopped during the
    // wait. The character may be gone by then, hence the test.
    ~keepDownGuard() {
        if (ragdoll) ragdoll->setCheckGetUpPausedState(false);
    }

    ref<ragdollActivator> ragdoll;
};

/// The limbs of the living can be met only once they have fallen. Whoever has none in the way by then gets up again.
routine sliceSystem::knockDownAndCut(ref<sceneObject> currentCharacter, std::vector<ref<collider>> earlierHits) {
    // Lives in the routine's own frame and so lasts through the wait below.
    const keepDownGuard fallen(currentCharacter);
    co_await seconds(0.1);
    // Searches the same box as the cut did, since the currentCut values aren't read from the
    // transforms again.
    for (const auto& limb : collidersInBox()) {
        // Colliders met while the character still stood don't count, nor do those of others
        // nearby.
        if (contains(earlierHits, limb) || applyDamage::getCharacterOrVehicle(&limb->object()) != currentCharacter) continue;
        // Has to come before processObject: sliceCurrentObject sends a living character back to
        // processCharacter instead of cutting it.
        applyDamage::killCharacter(currentCharacter);
        // The death may have removed the limb, so it is tested once more. One limb is the most a
        // cut takes here, as the routine then ends.
        if (limb) processObject(&limb->object(), limb, currentCutPosition);
        co_return;
    }
}
