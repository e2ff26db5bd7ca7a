#include "melee/grab/grabPhysicalObjectSystem.h"
#include "blocks/on.h"
#include "core/remoteEventSystem.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "platform/scene/rules.h"

/// Hands go by tags.
static bool isForNobody(const grabPhysicalObjectSystem& thing) {
    const auto hands = thing.objectIsCharacter || thing.objectToGrabParent ? std::vector<ref<grabObjects>>() : checkedScene::all<grabObjects>();
    return !hands.empty() && std::ranges::none_of(hands, [&](const auto& his) { return his->checkTypeObject(&thing.object()); });
}
static const faults things[] = {{isForNobody, "nobody can take it: hands go by its tag, which their ableToGrabTags must name, as they do \"box\""}};

const ref<sceneObject>& grabPhysicalObjectSystem::assignObjectToGrabParentIfNull() {
    if (!objectToGrabParent) objectToGrabParent = &object();
    return objectToGrabParent;
}
void grabPhysicalObjectSystem::created() { assignObjectToGrabParentIfNull(); }
/// Whoever holds it has free hands again, unless he sleeps himself or his body is hidden: then it sleeps in them.
void grabPhysicalObjectSystem::switchedOff() {
    const ref<transform> hand = objectGrabed && objectToGrabParent ? objectToGrabParent->transform.parent() : nullptr;
    const bool handSleeps = hand && !hand->object().isActiveInScene();
    const bool goesAlong = objectGrabed && grabObjectsManager && (handSleeps || !grabObjectsManager->object().isActiveInScene());
    if (!goesAlong) removeAllGrabObjectsFound();
}

// Who is near

void grabPhysicalObjectSystem::checkTriggerInfo(const ref<collider>& col, bool isEnter) {
    if (objectGrabed || !col || !layerForUsers.has(col->object().layer())) return;
    const auto hands = col->object().get<grabObjects>();
    if (!hands) return;
    if (!isEnter) {
        if (grabObjectTrigger && grabObjectTrigger->touches(col)) return;       // it has left another zone of this thing
        hands->removeCurrentPhysicalObjectToGrabFound(assignObjectToGrabParentIfNull());
        std::erase(grabObjectsList, hands);
        return;
    }
    if (!hands->grabObjectsPhysicallyEnabled) return;
    currentUser = &col->object();
    if (!grabObjectPhysically || (objectIsCharacter && currentUser == character)) return;
    if (!contains(grabObjectsList, hands)) grabObjectsList.push_back(hands);
    hands->addCurrentPhysicalObjectToGrabFound(assignObjectToGrabParentIfNull());
}
void grabPhysicalObjectSystem::setCurrentPlayer(ref<sceneObject> newPlayer) { if (newPlayer) checkTriggerInfo(newPlayer->get<collider>(), true); }
void grabPhysicalObjectSystem::leaveFoundLists() { for (const auto& hands : std::vector(grabObjectsList)) if (hands) hands->removeCurrentPhysicalObjectToGrabFound(objectToGrabParent); }
void grabPhysicalObjectSystem::removeAllGrabObjectsFound() {
    if (objectGrabed && grabObjectsManager) grabObjectsManager->checkIfDropObject(assignObjectToGrabParentIfNull());
    leaveFoundLists();
    grabObjectsList.clear();
}
void grabPhysicalObjectSystem::disableGrabPhysicalObject() {
    grabObjectPhysically = false;
    leaveFoundLists();
}
void grabPhysicalObjectSystem::disableGrabPhysicalObjectComponent() {
    removeAllGrabObjectsFound();
    if (grabObjectTrigger) grabObjectTrigger->setEnabled(false);
    setActiveOrInactiveObjectState(false);
}
void grabPhysicalObjectSystem::setActiveOrInactiveObjectState(bool state) {
    std::string& tag = state ? tagForObjectWhenActive : tagForObjectWhenInactive;
    if (tag.empty()) tag = state ? "box" : "Untagged";
    assignObjectToGrabParentIfNull()->setTag(tag);
}

// In the hands

void grabPhysicalObjectSystem::grabObject(ref<sceneObject> currentPlayer) {
    const auto hands = on<grabObjects>(currentPlayer);
    if (objectGrabed || !hands) return;
    const transform& place = assignObjectToGrabParentIfNull()->transform;
    objectGrabed = true;
    grabObjectsManager = hands;
    currentUser = currentPlayer;
    if (grabObjectTrigger) grabObjectTrigger->setEnabled(false);
    lastPositionBeforeGrabbed = place.position();
    lastRotationBeforeGrabbed = place.rotation();
    if (objectIsCharacter) bodyHungOn = place.parent();
    hands->grabPhysicalObject({*this, objectToGrabParent});
    leaveFoundLists();
    if (setRigidbodyMassValue) {
        setRigidbodyList();
        for (const part& p : parts) {
            if (!p.body) continue;
            p.body->setMass(rigidbodyMassValue);
            p.body->object().setLayer(layerNamed("Ignore Raycast"));
        }
    }
    setExtraBodiesKinematic(true);
    if (const auto limbs = on<ragdollActivator>(character); limbs && objectIsCharacter) limbs->setCheckGetUpPausedState(true);
    if (disableObjectColliderWhileGrabbed && mainCollider) mainCollider->setEnabled(false);
    checkEventsOnGrabDrop(true);
    if (objectGrabed) checkRemoteEvents(true);          // who heard of it may have had it dropped
}
void grabPhysicalObjectSystem::dropObject() {
    if (objectGrabed && grabObjectsManager && grabObjectsManager->isGrabbedObject() && grabObjectsManager->getGrabbedObject() == objectToGrabParent)
        return grabObjectsManager->checkIfDropObject(objectToGrabParent);       // the hands open first, and come back to here
    if (!std::exchange(objectGrabed, false)) return;
    if (const auto thing = assignObjectToGrabParentIfNull()) {             // none: it is being destroyed, far from the hand that threw it
        lastPositionBeforeDropped = thing->transform.position();
        lastRotationBeforeDropped = thing->transform.rotation();
    }
    markKept(false);
    currentObjectParent = {};
    if (const auto hands = std::exchange(grabObjectsManager, nullptr)) hands->dropPhysicalObject();
    if (grabObjectTrigger) grabObjectTrigger->setEnabled(true);
    setExtraBodiesKinematic(false);
    if (setRigidbodyMassValue) for (const part& p : parts) {
        if (!p.body) continue;
        p.body->setMass(p.mass);
        p.body->object().setLayer(p.layer);
    }
    if (objectIsCharacter) layBodyDown();
    if (disableObjectColliderWhileGrabbed && mainCollider) mainCollider->setEnabled(true);
    checkEventsOnGrabDrop(false);
    if (!objectGrabed) checkRemoteEvents(false);
}
/// Somebody's hips go back to where they hang in his figure, and the figure comes to where they are.
void grabPhysicalObjectSystem::layBodyDown() {
    const auto limbs = on<ragdollActivator>(character);
    if (!characterBody && limbs && limbs->characterBody) characterBody = &limbs->characterBody->transform;
    transform& hips = objectToGrabParent->transform;
    if (characterBody) {
        characterBody->setPosition(hips.position());
        hips.setParent(bodyHungOn ? bodyHungOn : characterBody);
    }
    if (limbs) limbs->setCheckGetUpPausedState(false);
}
void grabPhysicalObjectSystem::setExtraBodiesKinematic(bool state) { if (setExtraListKinematic) for (const auto& body : extraListKinematic) if (body) body->setKinematic(state); }
void grabPhysicalObjectSystem::setRigidbodyList() {
    if (!parts.empty()) return;
    for (const auto& body : assignObjectToGrabParentIfNull()->allBelow<rigidBody>(true)) parts.push_back({body, body->mass, body->object().layer()});
}
void grabPhysicalObjectSystem::setKeepOrCarryGrabbebObjectState(bool state) { if (objectGrabed) markKept(state); }
void grabPhysicalObjectSystem::markKept(bool state) {
    keepGrabbedObjectState = state;
    if (useMeleeAttackSystem && mainGrabPhysicalObjectMeleeAttackSystem) mainGrabPhysicalObjectMeleeAttackSystem->setKeepOrCarryGrabbebObjectState(state);
}

// Who hears of it

void grabPhysicalObjectSystem::checkEventsOnGrabDrop(bool state) { if (useEventsOnGrabDrop) (state ? eventOnGrab : eventOnDrop)(); }
void grabPhysicalObjectSystem::checkRemoteEvents(bool state) { state ? checkRemoteEventOnStart() : checkRemoteEventOnEnd(); }
void grabPhysicalObjectSystem::checkRemoteEventOnStart() { tellUser(remoteEventNameListOnStart); }
void grabPhysicalObjectSystem::checkRemoteEventOnEnd() { tellUser(remoteEventNameListOnEnd); }
void grabPhysicalObjectSystem::tellUser(const std::vector<std::string>& names) {
    if (useRemoteEventOnObjectsFound) remoteEventSystem::callAll(on<remoteEventSystem>(currentUser), names);
}
