#include "melee/closecombat/surfaceToSlice.h"
#include "character/gravity/artificialObjectGravity.h"
#include "core/MVX_Utils.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/reflection/copy.h"
#include "platform/scene/layers.h"

bool surfaceToSlice::sliceCanBeActivated(float minDelayToSliceSameObject) const {
    return (!useLimitedNumberOfCuts || limitedNumberOfCuts > 0) && lastTimeSliced.isOver(minDelayToSliceSameObject);
}
void surfaceToSlice::copySurfaceInfo(ref<surfaceToSlice> surfaceToCopy) {
    lastTimeSliced.set();
    surfaceToSlice& piece = *surfaceToCopy;
    piece.crossSectionMaterial = crossSectionMaterial;
    piece.setNewTagOnCut = setNewTagOnCut, piece.newTagOnCut = newTagOnCut;
    piece.setNewLayerOnCut = setNewLayerOnCut, piece.newLayerOnCut = newLayerOnCut;
    piece.cutMultipleTimesActive = cutMultipleTimesActive;
    if (useLimitedNumberOfCuts) {
        piece.useLimitedNumberOfCuts = true;
        piece.limitedNumberOfCuts = limitedNumberOfCuts - 1;
    }
    piece.useCustomForceAmount = useCustomForceAmount, piece.customForceAmount = customForceAmount;
    piece.useBoxCollider = useBoxCollider;
    piece.lastTimeSliced = lastTimeSliced;
}

/// Whether it touches something that stands still, other than the whole.
static bool isCarried(sceneObject& piece, sceneObject& whole) {
    const auto seen = piece.get<renderer>()->box();
    return std::ranges::any_of(overlapBox(seen.center, seen.halfSize + vector3::one * 0.02f), [&](const auto& near) {
        return !near->isTrigger && !near->body() && !near->object().transform.isSameOrBelow(&whole.transform);
    });
}
void surfaceToSlice::comeApart(ref<sceneObject> object1, ref<sceneObject> object2, const burst& apart, bool bothFall) {
    sceneObject& whole = object();
    MVX_Utils::checkDropObject(&whole);        // who held it has its tag and layer
    const auto howFar = [&](const ref<sceneObject>& piece) { return distance(piece->get<renderer>()->box().center, whole.transform.position()); };
    const bool firstStands = isCarried(*object1, whole), secondStands = isCarried(*object2, whole);
    const bool secondFalls = firstStands == secondStands ? howFar(object2) > howFar(object1) : firstStands;
    bothFall |= static_cast<bool>(whole.get<rigidBody>());
    for (const auto& piece : {object1, object2}) placePiece(piece);
    if (bothFall || !secondFalls) letFall(object1, apart);
    if (bothFall || secondFalls) letFall(object2, apart);
    whole.setActive(false);
    checkEventOnCut();
}
void surfaceToSlice::placePiece(const ref<sceneObject>& piece) {
    const transform& place = object().transform;
    piece->transform.setPose(place.position(), place.rotation());
    if (place.parent()) piece->transform.setParent(place.parent());
    const auto surface = piece->getOrAdd<surfaceToSlice>();
    copySurfaceInfo(surface);
    surface->cutSurfaceEnabled = cutMultipleTimesActive;
    if (useBoxCollider) piece->add<boxCollider>();
    else piece->add<meshCollider>()->setConvex(true);
    if (const auto made = object().get<meleeAttackSurfaceInfo>()) piece->getOrAdd<meleeAttackSurfaceInfo>()->setNewSurfaceName(made->getSurfaceName());
    piece->setLayer(object().layer());
    piece->setTag(object().tag());
    if (setNewLayerOnCut) piece->setLayer(layerNamed(newLayerOnCut));
    if (setNewTagOnCut) piece->setTag(newTagOnCut);
}
void surfaceToSlice::letFall(const ref<sceneObject>& piece, const burst& apart) const {
    const auto body = piece->getOrAdd<rigidBody>();
    if (const auto before = object().get<rigidBody>()) {
        body->setMass(before->mass / 2);
        body->setVelocity(before->velocity());
        body->setUseGravity(before->useGravity);
    }
    if (const auto pull = object().get<artificialObjectGravity>()) {
        copyMap same;
        copyFields(pull->type(), &*pull, &*piece->getOrAdd<artificialObjectGravity>(), same);
    }
    body->addExplosionForce(useCustomForceAmount ? customForceAmount : apart.force, apart.center, apart.radius, apart.up, apart.mode);
}
