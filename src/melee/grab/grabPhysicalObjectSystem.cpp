/*
 * Makes an object one that characters can take in their hands. Its trigger reports who comes near,
 * and each such grabObjects is offered the object until it leaves or somebody takes it. grabObject
 * remembers masses, layers and the parent of the hips before it changes them, and dropObject puts
 * them back. Dropping goes through both sides: while the hands still hold the object, dropObject
 * passes the request to them, and they call it again once they have let go. objectGrabed is the
 * state that the other steps depend on.
 */
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "blocks/getFrom.h"
#include "core/remoteEventSystem.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "platform/scene/rules.h"

/// Characters take only what has one of their tags.
static bool isUngrabbable(const grabPhysicalObjectSystem& grabbable) {
    // A character, or an object with its own objectToGrabParent, is passed over by leaving the
    // list empty. A scene without any grabObjects raises no complaint either.
    const auto grabbers = grabbable.objectIsCharacter || grabbable.objectToGrabParent ? std::vector<ref<grabObjects>>()
                                                                                      : checkedScene::all<grabObjects>();
    return !grabbers.empty()
            && std::ranges::none_of(grabbers, [&](const auto& grabber) { return grabber->checkTypeObject(&grabbable.object()); });
}

static const faults things[] = {
        {isUngrabbable, "nobody can take it: hands go by its tag, which their ableToGrabTags must name, as they do \"box\""}};

// Other methods go through this instead of reading the field, so they also work when created() has
// not yet run.
const ref<sceneObject>& grabPhysicalObjectSystem::assignObjectToGrabParentIfNull() {
    if (!objectToGrabParent) objectToGrabParent = &object();
    return objectToGrabParent;
}

void grabPhysicalObjectSystem::created() { assignObjectToGrabParentIfNull(); }

/// Drops it, unless its holder is inactive himself or his body is hidden: then it stays in his hands.
void grabPhysicalObjectSystem::switchedOff() {
    // The hand is whatever the object hangs under at this moment; an object without a parent has
    // none.
    const ref<transform> hand = objectGrabed && objectToGrabParent ? objectToGrabParent->transform.parent() : nullptr;
    const bool isHandInactive = hand && !hand->object().isActiveInScene();
    const bool staysInHands = objectGrabed && grabObjectsManager && (isHandInactive || !grabObjectsManager->object().isActiveInScene());
    if (!staysInHands) removeAllGrabObjectsFound();
}

// Who is near

void grabPhysicalObjectSystem::checkTriggerInfo(const ref<collider>& col, bool isEnter) {
    // While it is held, comings and goings do not count, so the list of those nearby stays as it
    // was.
    if (objectGrabed || !col || !layerForUsers.has(col->object().layer())) return;
    const auto grabber = col->object().get<grabObjects>();
    if (!grabber) return;
    if (!isEnter) {
        if (grabObjectTrigger && grabObjectTrigger->touches(col)) return;  // it has left another zone of this thing
        grabber->removeCurrentPhysicalObjectToGrabFound(assignObjectToGrabParentIfNull());
        std::erase(grabObjectsList, grabber);
        return;
    }
    // Tested on entering only. Somebody whose physical grabbing was switched off meanwhile is
    // still taken off the list when he leaves.
    if (!grabber->grabObjectsPhysicallyEnabled) return;
    currentUser = &col->object();
    // A limp character must not be offered his own body.
    if (!grabObjectPhysically || (objectIsCharacter && currentUser == character)) return;
    // Several colliders may report the same character, yet he stands in the list once.
    if (!contains(grabObjectsList, grabber)) grabObjectsList.push_back(grabber);
    grabber->addCurrentPhysicalObjectToGrabFound(assignObjectToGrabParentIfNull());
}

void grabPhysicalObjectSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    if (newPlayer) checkTriggerInfo(newPlayer->get<collider>(), true);
}

void grabPhysicalObjectSystem::removeFromGrabberLists() {
    // Works on a copy, so that a grabber which changes the list during the call cannot upset the
    // loop. The list itself is emptied only by removeAllGrabObjectsFound.
    for (const auto& grabber : std::vector(grabObjectsList))
        if (grabber) grabber->removeCurrentPhysicalObjectToGrabFound(objectToGrabParent);
}

void grabPhysicalObjectSystem::removeAllGrabObjectsFound() {
    if (objectGrabed && grabObjectsManager) grabObjectsManager->checkIfDropObject(assignObjectToGrabParentIfNull());
    removeFromGrabberLists();
    grabObjectsList.clear();
}

// Withdraws the offer and stops new ones, but does not take the object from somebody who already
// holds it.
void grabPhysicalObjectSystem::disableGrabPhysicalObject() {
    grabObjectPhysically = false;
    removeFromGrabberLists();
}

void grabPhysicalObjectSystem::disableGrabPhysicalObjectComponent() {
    // This has to come first: a drop switches the trigger on again, which would undo the next
    // line.
    removeAllGrabObjectsFound();
    if (grabObjectTrigger) grabObjectTrigger->setEnabled(false);
    setActiveOrInactiveObjectState(false);
}

void grabPhysicalObjectSystem::setActiveOrInactiveObjectState(bool state) {
    // A reference, so the default chosen for an empty tag is also stored in the field.
    std::string& tag = state ? tagForObjectWhenActive : tagForObjectWhenInactive;
    if (tag.empty()) tag = state ? "box" : "Untagged";
    assignObjectToGrabParentIfNull()->setTag(tag);
}

// In the hands

void grabPhysicalObjectSystem::grabObject(ref<sceneObject> currentPlayer) {
    const auto grabber = getFrom<grabObjects>(currentPlayer);
    if (objectGrabed || !grabber) return;
    const transform& grabbedTransform = assignObjectToGrabParentIfNull()->transform;
    // Set before the trigger goes off and before the hands are told, so that anything they cause
    // in checkTriggerInfo or a second grabObject is ignored.
    objectGrabed = true;
    grabObjectsManager = grabber;
    currentUser = currentPlayer;
    if (grabObjectTrigger) grabObjectTrigger->setEnabled(false);
    lastPositionBeforeGrabbed = grabbedTransform.position();
    lastRotationBeforeGrabbed = grabbedTransform.rotation();
    // Read before the hands take the object, since they may hang it elsewhere; reattachHips needs
    // this parent later.
    if (objectIsCharacter) originalHipsParent = grabbedTransform.parent();
    grabber->grabPhysicalObject({*this, objectToGrabParent});
    // Nobody else nearby should still be offered what is now in somebody's hands.
    removeFromGrabberLists();
    if (setRigidbodyMassValue) {
        // Masses and layers must be noted before the loop overwrites them.
        setRigidbodyList();
        for (const bodyValues& original : originalBodyValues) {
            if (!original.body) continue;
            original.body->setMass(rigidbodyMassValue);
            original.body->object().setLayer(layerIndexNamed("Ignore Raycast"));
        }
    }
    setExtraBodiesKinematic(true);
    // Otherwise the ragdoll could try to stand up while it is being carried.
    if (const auto ragdoll = getFrom<ragdollActivator>(character); ragdoll && objectIsCharacter) ragdoll->setCheckGetUpPausedState(true);
    if (disableObjectColliderWhileGrabbed && mainCollider) mainCollider->setEnabled(false);
    checkEventsOnGrabDrop(true);
    if (objectGrabed) checkRemoteEvents(true);  // who heard of it may have had it dropped
}

void grabPhysicalObjectSystem::dropObject() {
    if (objectGrabed && grabObjectsManager && grabObjectsManager->isGrabbedObject()
            && grabObjectsManager->getGrabbedObject() == objectToGrabParent)
        return grabObjectsManager->checkIfDropObject(objectToGrabParent);  // the hands let go first, and call this again
    // Ends a second call at once, so the restoring and the events below run once for each grab.
    if (!std::exchange(objectGrabed, false)) return;
    if (const auto thing = assignObjectToGrabParentIfNull()) {  // none: it is being destroyed
        lastPositionBeforeDropped = thing->transform.position();
        lastRotationBeforeDropped = thing->transform.rotation();
    }
    setStowed(false);
    currentObjectParent = {};
    // The field is emptied before the grabber is told. Should that lead back here, the object
    // already counts as dropped and has no holder.
    if (const auto grabber = std::exchange(grabObjectsManager, nullptr)) grabber->dropPhysicalObject();
    if (grabObjectTrigger) grabObjectTrigger->setEnabled(true);
    setExtraBodiesKinematic(false);
    if (setRigidbodyMassValue)
        for (const bodyValues& original : originalBodyValues) {
            if (!original.body) continue;
            original.body->setMass(original.mass);
            original.body->object().setLayer(original.layer);
        }
    if (objectIsCharacter) reattachHips();
    if (disableObjectColliderWhileGrabbed && mainCollider) mainCollider->setEnabled(true);
    checkEventsOnGrabDrop(false);
    // A listener to eventOnDrop may have had it taken again; then the remote events for the end
    // are left out.
    if (!objectGrabed) checkRemoteEvents(false);
}

/// Somebody's hips go back to where they hang in his figure, and the figure comes to where they are.
void grabPhysicalObjectSystem::reattachHips() {
    const auto ragdoll = getFrom<ragdollActivator>(character);
    if (!characterBody && ragdoll && ragdoll->characterBody) characterBody = &ragdoll->characterBody->transform;
    transform& hips = objectToGrabParent->transform;
    if (characterBody) {
        // The figure moves before the hips hang in it again; the other way round, moving it would
        // carry the hips along.
        characterBody->setPosition(hips.position());
        hips.setParent(originalHipsParent ? originalHipsParent : characterBody);
    }
    if (ragdoll) ragdoll->setCheckGetUpPausedState(false);
}

void grabPhysicalObjectSystem::setExtraBodiesKinematic(bool state) {
    // No earlier state is kept: a drop makes every listed body non-kinematic, so the list suits
    // only bodies that are so when free.
    if (setExtraListKinematic)
        for (const auto& body : extraListKinematic)
            if (body) body->setKinematic(state);
}

void grabPhysicalObjectSystem::setRigidbodyList() {
    // Filled at the first grab and kept. Reading again later could note a changed mass or layer as
    // the original one.
    if (!originalBodyValues.empty()) return;
    for (const auto& body : assignObjectToGrabParentIfNull()->allBelow<rigidBody>(true))
        originalBodyValues.push_back({body, body->mass, body->object().layer()});
}

void grabPhysicalObjectSystem::setKeepOrCarryGrabbebObjectState(bool state) {
    // Only a held object can be stowed. dropObject calls setStowed directly, because objectGrabed
    // is already false by then and this test would stop it.
    if (objectGrabed) setStowed(state);
}

void grabPhysicalObjectSystem::setStowed(bool state) {
    keepGrabbedObjectState = state;
    if (useMeleeAttackSystem && mainGrabPhysicalObjectMeleeAttackSystem)
        mainGrabPhysicalObjectMeleeAttackSystem->setKeepOrCarryGrabbebObjectState(state);
}

// Who hears of it

void grabPhysicalObjectSystem::checkEventsOnGrabDrop(bool isGrabbed) {
    if (useEventsOnGrabDrop) (isGrabbed ? eventOnGrab : eventOnDrop)();
}

void grabPhysicalObjectSystem::checkRemoteEvents(bool isGrabbed) { isGrabbed ? checkRemoteEventOnStart() : checkRemoteEventOnEnd(); }

void grabPhysicalObjectSystem::checkRemoteEventOnStart() { callRemoteEvents(remoteEventNameListOnStart); }

void grabPhysicalObjectSystem::checkRemoteEventOnEnd() { callRemoteEvents(remoteEventNameListOnEnd); }

void grabPhysicalObjectSystem::callRemoteEvents(const std::vector<std::string>& names) {
    // The names go to currentUser, which dropObject does not clear, so the events for the end
    // still have somebody to reach.
    if (useRemoteEventOnObjectsFound) remoteEventSystem::callEvents(getFrom<remoteEventSystem>(currentUser), names);
}
