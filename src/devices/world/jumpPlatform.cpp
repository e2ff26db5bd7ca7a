#include "devices/world/jumpPlatform.h"
#include "blocks/throwVelocity.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/parentAssignedSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/applyDamage.h"
#include "devices/world/ballisticFlight.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/animation/clipPlayer.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "vehicles/hub/vehicleHUDManager.h"

static const faults pads[] = {
        {[](const jumpPlatform& pad) { return !pad.useWithPlayer && !pad.useWithNPC && !pad.useWithVehicles && !pad.useWithAnyRigidbody; },
                "it throws nobody: say \"useWithPlayer\": true, or who else"},
        {[](const jumpPlatform& pad) { return pad.jumpForce <= 0; }, "it throws nobody: say its jumpForce"},
};

void jumpPlatform::start() { mainAnimation = object().get<clipPlayer>(); }

void jumpPlatform::frame() {
    for (const auto& occupant : zoneOccupants.removeInactive(&object())) releaseOccupant(occupant);
    if (platformEnabled && mainAnimation && !mainAnimation->isPlaying(platformAnimation)) mainAnimation->play(platformAnimation);
}

vector3 jumpPlatform::getParableSpeed(vector3 origin, vector3 target) const {
    return throwVelocity(origin, target, object().transform.up());
}

// Who comes

static bool isCharacter(const sceneObject& o) { return o.hasTag("Player") || o.hasTag("friend") || o.hasTag("enemy"); }

bool jumpPlatform::acceptsCharacter(const sceneObject& o) const { return o.hasTag("Player") ? useWithPlayer : useWithNPC; }

/// Itself, what it is marked as a part of, or whose body it is.
ref<sceneObject> jumpPlatform::findObjectToThrow(const ref<collider>& c) {
    sceneObject& colliderObject = c->object();
    if (colliderObject.get<rigidBody>()) return &colliderObject;
    currentParentAssignedSystem = colliderObject.get<parentAssignedSystem>();
    if (currentParentAssignedSystem) return currentParentAssignedSystem->getAssignedParent();
    return applyDamage::getCharacterOrVehicle(&colliderObject);
}

void jumpPlatform::triggerEntered(ref<collider> c) {
    const ref<sceneObject> colliderObject = &c->object();
    const bool isCharacterItself = isCharacter(*colliderObject) && colliderObject->get<playerController>();
    if (isCharacterItself ? !acceptsCharacter(*colliderObject) : c->isTrigger()) return;
    const ref<sceneObject> objectToThrow = isCharacterItself ? colliderObject : findObjectToThrow(c);
    const bool isPartOfCharacter = objectToThrow && !isCharacterItself && objectToThrow->get<playerController>();  // which comes itself
    if (!objectToThrow || isPartOfCharacter || !zoneOccupants.enter(c, objectToThrow)) return;
    if (platformEnabled) throwOccupant(objectToThrow);
}

void jumpPlatform::setPlatformEnabledState(bool state) {
    if (std::exchange(platformEnabled, state) == state) return;
    for (const auto& occupant : zoneOccupants.all()) state ? throwOccupant(occupant) : releaseOccupant(occupant);
}

void jumpPlatform::throwOccupant(const ref<sceneObject>& occupant) {
    if (!occupant) return;
    objectToImpulse = occupant;
    objectToImpulseList = zoneOccupants.all();
    if (occupant->get<playerController>()) throwCharacter(*occupant);
    else throwObject(occupant);
}

/// Whoever falls onto it is thrown as high as who walks there.
static void setSpeedAlong(vector3 up, rigidBody& body, float speed) { body.setVelocity(projectOnPlane(body.velocity(), up) + up * speed); }

void jumpPlatform::throwCharacter(sceneObject& character) {
    playerControllerManager = character.get<playerController>();
    playerController& controller = *playerControllerManager;
    // something else has him
    if (controller.isPlayerDriving() || (controller.getRigidbody() && controller.getRigidbody()->isKinematic)) return;
    if (useKeyToJumpWithPlayer) return controller.holdWithValue(playerController::held::jumpPower, this, jumpForce);
    const auto states = partOf(&character, &playerComponentsManager::mainPlayerStatesManager);
    if (states && !controller.isPlayerOnFirstPerson()) states->checkPlayerStates();
    const auto actions = partOf(&character, &playerComponentsManager::mainPlayerActionSystem);
    if (actions) actions->stopAllActions();  // a roll would keep him on the ground
    if (!useParableLaunch) {
        setSpeedAlong(character.transform.up(), *controller.getRigidbody(), controller.jumpPower);
        controller.useJumpPlatform(object().transform.up() * jumpForce, forceMode::impulse);
    } else if (targetPosition) character.getOrAdd<ballisticFlight>()->begin(targetPosition->position(), object().transform.up(), jumpForce);
}

void jumpPlatform::throwObject(const ref<sceneObject>& thing) {
    currentGrabbedObject = thing->get<grabbedObjectState>();
    if (currentGrabbedObject) MVX_Utils::checkDropObject(thing);
    if (!thing) return;
    currentVehicleHUDManager = thing->get<vehicleHUDManager>();
    currentRigidbody = thing->get<rigidBody>();
    if (useWithVehicles && currentVehicleHUDManager && thing->hasTag("vehicle")) return throwVehicle();
    if (!useWithAnyRigidbody || !currentRigidbody) return;
    if (!useParableLaunch) return setSpeedAlong(object().transform.up(), *currentRigidbody, jumpForce * 0.5f);
    if (!targetPosition) return;
    currentRigidbody->setVelocity({});
    currentRigidbody->addForce(getParableSpeed(thing->transform.position(), targetPosition->position()) * jumpForce,
            forceMode::velocityChange);
}

void jumpPlatform::throwVehicle() {
    vehicleHUDManager& hub = *currentVehicleHUDManager;
    if (useKeyToJumpWithVehicles) hub.useJumpPlatformWithKeyButton(true, jumpForce);
    else if (!useParableLaunch) {
        if (currentRigidbody) setSpeedAlong(object().transform.up(), *currentRigidbody, 0);
        hub.useJumpPlatform(object().transform.up() * jumpForce);
    } else if (targetPosition) {
        if (currentRigidbody) currentRigidbody->setVelocity({});  // or it would fly past its mark
        hub.useJumpPlatformParable(getParableSpeed(hub.object().transform.position(), targetPosition->position()) * jumpForce);
    }
}

// Who goes

void jumpPlatform::triggerLeft(ref<collider> c) {
    const auto previous = zoneOccupants.all();
    if (!zoneOccupants.leave(c)) return;
    for (const auto& occupant : previous)
        if (!zoneOccupants.has(occupant)) releaseOccupant(occupant);
}

void jumpPlatform::releaseOccupant(const ref<sceneObject>& occupant) {
    objectToImpulseList = zoneOccupants.all();
    if (objectToImpulse == occupant) objectToImpulse = nullptr;
    if (!occupant) return;
    if (const auto controller = occupant->get<playerController>(); controller && useKeyToJumpWithPlayer)
        controller->letGo(playerController::held::jumpPower, this);
    if (const auto hub = occupant->get<vehicleHUDManager>(); hub && useKeyToJumpWithVehicles) hub->useJumpPlatformWithKeyButton(false, 0);
}

void jumpPlatform::switchedOff() {
    const auto all = zoneOccupants.all();
    zoneOccupants.clear();
    for (const auto& occupant : all) releaseOccupant(occupant);
}
