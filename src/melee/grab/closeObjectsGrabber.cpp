/*
 * Gathers tagged rigid bodies within a sphere, keeps them in a list while a derived class pulls
 * them, and lets them go together, to fall or to fly at what the view meets. grabAround() fills
 * the list, step() sorts out what was lost and hands the rest to pullGrabbed(), and letGo()
 * empties it. Releasing may call back into this class, so the loops that release run over a copy
 * or over a list already taken out of the member.
 */
#include "melee/grab/closeObjectsGrabber.h"
#include "blocks/aimRay.h"
#include "blocks/forceModes.h"
#include "blocks/getFrom.h"
#include "character/gravity/artificialObjectGravity.h"
#include "core/MVX_Utils.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "platform/physics/collider.h"
#include "platform/ui/uiSlider.h"
#include "weapons/firing/shot.h"
#include "weapons/thrown/launchedObjects.h"

// Taken

void closeObjectsGrabber::grabAround(vector3 center, float radius, layerMask layers, const std::vector<std::string>& tags) {
    // What is held stays as it is: a further call neither adds to the list nor resets the charge.
    if (carryingObjects) return;
    // weapons are for the hands
    const auto isWeapon = [](const sceneObject& object) { return bool(object.get<grabPhysicalObjectMeleeAttackSystem>()); };
    for (const auto& found : overlapSphere(center, radius, layers))
        if (found && contains(tags, found->object().tag()) && found->object().get<rigidBody>() && !isWeapon(found->object()))
            grab(&found->object());
    carryingObjects = !grabbedObjectList.empty();
    currentForceToLaunchObjects = 0;
}

void closeObjectsGrabber::grab(const ref<sceneObject>& thing) {
    MVX_Utils::checkDropObject(thing);  // somebody else may have it
    heldObject::holdSettings settings;
    settings.holder = &object();
    settings.layer = "Held";  // not in the way of the aim
    settings.ignoredCollider = getBearer().bodyCollider;
    settings.hidesUseIcon = true;
    if (useRemoteEventOnObjectsFound) {
        settings.remoteEventsOnGrab = remoteEventNameListOnGrabObject;
        settings.remoteEventsOnDrop = remoteEventNameListOnDropObject;
    }
    const auto entry = std::make_shared<grabbedObject>();
    // It is listed before it is held, so checkIfDropObject() can find it if the hold's events ask
    // for a drop. The local pointer keeps the entry alive even if the list is emptied meanwhile.
    grabbedObjectList.push_back(entry);
    entry->held.hold(thing, settings);
    onGrabbed(*entry);
}

// Held

void closeObjectsGrabber::step() {
    for (const auto& entry : std::vector(grabbedObjectList)) {  // who hears of a drop may ask for others
        const auto& thing = entry->held.object();
        if (!thing || !thing->isActiveInScene() || !entry->held.body()) entry->held.release();
        else pullGrabbed(*entry);
    }
    // Also takes out what checkIfDropObject() released since the last step, as that leaves its
    // entries in the list.
    std::erase_if(grabbedObjectList, [](const auto& entry) { return !entry->held.isHeld(); });
    // When the last one is lost by itself, this still resets the charge and tells the derived
    // class.
    if (carryingObjects && grabbedObjectList.empty()) letGo();
}

vector3 closeObjectsGrabber::bearerVelocity() const {
    const auto body = getFrom<rigidBody>(getBearer().object);
    return body ? body->velocity() : vector3();
}

void closeObjectsGrabber::charge(float speed, float maximum) {
    // The limit is tested before the addition, so the charge can end above it by less than one
    // frame's gain.
    if (currentForceToLaunchObjects < maximum) currentForceToLaunchObjects += speed * frameTime();
}

void closeObjectsGrabber::updateChargeBar(const ref<uiSlider>& bar, float maximum, bool isShown) const {
    if (!bar) return;
    bar->setMaxValue(maximum);
    bar->setValue(currentForceToLaunchObjects);
    bar->object().setActive(isShown);
}

// Let go

void closeObjectsGrabber::letGo() {
    // List, charge and flag are cleared before the first release. A nested letGo() then finds
    // nothing to do, and onAllReleased() is called once for each load.
    const auto released = std::exchange(grabbedObjectList, {});
    currentForceToLaunchObjects = 0;
    const bool wasCarrying = std::exchange(carryingObjects, false);
    for (const auto& entry : released) entry->held.release();
    if (wasCarrying) onAllReleased();
}

void closeObjectsGrabber::checkIfDropObject(ref<sceneObject> objectToCheck) {
    for (const auto& entry : std::vector(grabbedObjectList))
        if (entry->held.object() == objectToCheck) entry->held.release();
}

void closeObjectsGrabber::dropOrLaunch(float minimumForce) {
    // Charge and things are copied, and the aim is taken, before letGo(), which clears the first
    // two and ends the hold that keeps the things out of the aim.
    const float force = currentForceToLaunchObjects;
    std::vector<ref<sceneObject>> things;
    for (const auto& entry : grabbedObjectList) things.push_back(entry->held.object());
    rayHit aimed;
    const ray view = aimRay(*mainCameraTransform, object().transform.position());
    const bool hasTarget = force > minimumForce && castLineOfFire(view, getBearer().object, aimed, endless, layerToDamage);
    letGo();
    if (force <= minimumForce) return;
    // With a target each flies from its own place to the same point, so they converge; without one
    // they fly side by side along the view.
    for (const auto& thing : things)
        if (thing) throwObject(thing, hasTarget ? aimed.point - thing->transform.position() : view.direction, force);
}

/// However its bearer moves, and aimed higher by what it falls on its way; a weak throw falls short.
void closeObjectsGrabber::throwObject(const ref<sceneObject>& thing, vector3 toTarget, float force) {
    const auto body = thing->get<rigidBody>();
    if (!body) return;
    thing->add<launchedObjects>()->setCurrentPlayerAndCollider(getBearer().object, getBearer().bodyCollider);
    // Whatever speed the pull gave it is wiped out, so the throw depends on the charge alone.
    body->setVelocity({});
    addForceAtOnce(*body, normalized(toTarget) * force, forceMode::acceleration);
    const auto ownGravity = thing->get<artificialObjectGravity>();
    // A thing's own gravity goes first, then the world's if its body uses it, else it gets no
    // lift. For example, force 1500 gives a speed of 30: 15 m take 0.5 s, so a quarter of gravity
    // is added upward; from 30 m on it is half.
    const vector3 gravity = ownGravity ? ownGravity->gravityAt(thing->transform.position()) : body->useGravity ? worldGravity() : vector3();
    // In the time of its flight, t = d / v, it falls g t² / 2: so it starts with g t / 2 upward, where t counts as a second at most.
    body->addForce(gravity * (std::min(length(toTarget) / (force * 0.02f), 1.f) / -2), forceMode::velocityChange);
}
