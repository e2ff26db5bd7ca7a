/*
 * Decides whether a thing may be cut now, and puts two halves in its place. replaceWithHalves
 * first picks which half falls, before any colliders are added, then sets up both, gives a body
 * and a push to what falls, hides the whole and raises its event. Each half carries on the cutting
 * rules of the whole, with one cut less if cuts are limited.
 */
#include "melee/closecombat/surfaceToSlice.h"
#include "character/gravity/artificialObjectGravity.h"
#include "core/MVX_Utils.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/reflection/fieldValues.h"
#include "platform/scene/layers.h"

bool surfaceToSlice::sliceCanBeActivated(float minDelayToSliceSameObject) const {
    return (!useLimitedNumberOfCuts || limitedNumberOfCuts > 0) && lastTimeSliced.hasElapsed(minDelayToSliceSameObject);
}

void surfaceToSlice::copySurfaceInfo(ref<surfaceToSlice> surfaceToCopy) {
    // Stamped before it is copied below, so that a new piece also waits out the delay and is not
    // cut again at once.
    lastTimeSliced.setToNow();
    surfaceToSlice& piece = *surfaceToCopy;
    piece.crossSectionMaterial = crossSectionMaterial;
    piece.setNewTagOnCut = setNewTagOnCut, piece.newTagOnCut = newTagOnCut;
    piece.setNewLayerOnCut = setNewLayerOnCut, piece.newLayerOnCut = newLayerOnCut;
    piece.cutMultipleTimesActive = cutMultipleTimesActive;
    if (useLimitedNumberOfCuts) {
        piece.useLimitedNumberOfCuts = true;
        // With 3 cuts left each piece gets 2; with 1 left it gets 0, and sliceCanBeActivated then
        // refuses.
        piece.limitedNumberOfCuts = limitedNumberOfCuts - 1;
    }
    piece.useCustomForceAmount = useCustomForceAmount, piece.customForceAmount = customForceAmount;
    piece.useBoxCollider = useBoxCollider;
    piece.lastTimeSliced = lastTimeSliced;
}

/// Whether it touches something that stands still, other than the whole.
static bool touchesStatic(sceneObject& piece, sceneObject& whole) {
    const auto pieceBox = piece.get<renderer>()->box();
    // The halves lie where the whole still is, so its own colliders must not count. The box grows
    // by 0.02 on each side, to find what the piece merely rests against.
    return std::ranges::any_of(overlapBox(pieceBox.center, pieceBox.halfSize + vector3::one * 0.02f), [&](const auto& nearby) {
        return !nearby->isTrigger && !nearby->body() && !nearby->object().transform.isSameOrBelow(&whole.transform);
    });
}

void surfaceToSlice::replaceWithHalves(ref<sceneObject> object1, ref<sceneObject> object2, const explosion& push, bool bothFall) {
    sceneObject& whole = object();
    // Must come before setUpPiece, which copies tag and layer.
    MVX_Utils::checkDropObject(&whole);  // gives back its own tag and layer
    const auto centerDistance = [&](const ref<sceneObject>& piece) {
        return distance(piece->get<renderer>()->box().center, whole.transform.position());
    };
    const bool firstStands = touchesStatic(*object1, whole), secondStands = touchesStatic(*object2, whole);
    // If just one half touches something static, the other falls. If both or neither do, the one
    // whose centre is farther from the origin of the whole falls: at 0.4 and 0.9 the second, at
    // equal distances the first.
    const bool secondFalls = firstStands == secondStands ? centerDistance(object2) > centerDistance(object1) : firstStands;
    bothFall |= static_cast<bool>(whole.get<rigidBody>());
    for (const auto& piece : {object1, object2}) setUpPiece(piece);
    if (bothFall || !secondFalls) launchPiece(object1, push);
    if (bothFall || secondFalls) launchPiece(object2, push);
    // Switched off, not destroyed, for the event below is still read from this component.
    whole.setActive(false);
    checkEventOnCut();
}

void surfaceToSlice::setUpPiece(const ref<sceneObject>& piece) {
    const transform& original = object().transform;
    piece->transform.setPose(original.position(), original.rotation());
    if (original.parent()) piece->transform.setParent(original.parent());
    const auto surface = piece->getOrAdd<surfaceToSlice>();
    copySurfaceInfo(surface);
    surface->cutSurfaceEnabled = cutMultipleTimesActive;
    if (useBoxCollider) piece->add<boxCollider>();
    else piece->add<meshCollider>()->setConvex(true);
    if (const auto surfaceInfo = object().get<meleeAttackSurfaceInfo>())
        piece->getOrAdd<meleeAttackSurfaceInfo>()->setNewSurfaceName(surfaceInfo->getSurfaceName());
    piece->setLayer(object().layer());
    piece->setTag(object().tag());
    // Set after the layer and tag of the whole, or those would overwrite the new ones.
    if (setNewLayerOnCut) piece->setLayer(layerIndexNamed(newLayerOnCut));
    if (setNewTagOnCut) piece->setTag(newTagOnCut);
}

void surfaceToSlice::launchPiece(const ref<sceneObject>& piece, const explosion& push) const {
    const auto body = piece->getOrAdd<rigidBody>();
    if (const auto originalBody = object().get<rigidBody>()) {
        // Each half gets half the mass, whatever its size: 10 becomes 5 and 5.
        body->setMass(originalBody->mass / 2);
        body->setVelocity(originalBody->velocity());
        body->setUseGravity(originalBody->useGravity);
    }
    if (const auto gravity = object().get<artificialObjectGravity>()) {
        copyMap mapping;
        copyFields(gravity->type(), &*gravity, &*piece->getOrAdd<artificialObjectGravity>(), mapping);
    }
    // A force of its own replaces just the strength; centre, radius, lift and mode stay the
    // cutter's.
    body->addExplosionForce(useCustomForceAmount ? customForceAmount : push.force, push.center, push.radius, push.lift, push.mode);
}
