#include "devices/world/jumpPlatform.h"
#include "blocks/throwVelocity.h"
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
    {[](const jumpPlatform& pad) { return !pad.useWithPlayer && !pad.useWithNPC && !pad.useWithVehicles && !pad.useWithAnyRigidbody; }, "it throws nobody: say \"useWithPlayer\": true, or who else"},
    {[](const jumpPlatform& pad) { return pad.jumpForce <= 0; }, "it throws nobody: say its jumpForce"},
};

void jumpPlatform::start() { mainAnimation = object().get<clipPlayer>(); }
void jumpPlatform::frame() {
    for (const auto& who : inside.removeGone(&object())) objectLeft(who);
    if (platformEnabled && mainAnimation && !mainAnimation->isPlaying(platformAnimation)) mainAnimation->play(platformAnimation);
}
vector3 jumpPlatform::getParableSpeed(vector3 origin, vector3 target) const { return throwVelocity(origin, target, object().transform.up()); }

// Who comes

static bool isCharacter(const sceneObject& o) { return o.hasTag("Player") || o.hasTag("friend") || o.hasTag("enemy"); }
bool jumpPlatform::acceptsCharacter(const sceneObject& o) const { return o.hasTag("Player") ? useWithPlayer : useWithNPC; }

/// Itself, what it is marked as a part of, or whose body it is.
ref<sceneObject> jumpPlatform::findObjectToThrow(const ref<collider>& c) {
    sceneObject& own = c->object();
    if (own.get<rigidBody>()) return &own;
    currentParentAssignedSystem = own.get<parentAssignedSystem>();
    if (currentParentAssignedSystem) return currentParentAssignedSystem->getAssignedParent();
    return applyDamage::getCharacterOrVehicle(&own);
}
void jumpPlatform::triggerEntered(ref<collider> c) {
    if (!platformEnabled) return;
    const ref<sceneObject> own = &c->object();
    const bool isCharacterItself = isCharacter(*own) && own->get<playerController>();
    if (isCharacterItself ? !acceptsCharacter(*own) : c->isTrigger()) return;
    const ref<sceneObject> who = isCharacterItself ? own : findObjectToThrow(c);
    const bool isPartOfCharacter = who && !isCharacterItself && who->get<playerController>();    // which comes itself
    if (!who || isPartOfCharacter || !inside.enter(c, who)) return;
    objectToImpulse = who;
    objectToImpulseList = inside.all();
    if (isCharacterItself) throwCharacter(*who);
    else throwThing(who);
}
void jumpPlatform::throwCharacter(sceneObject& who) {
    playerControllerManager = who.get<playerController>();
    playerController& controller = *playerControllerManager;
    if (controller.isPlayerDriving() || (controller.getRigidbody() && controller.getRigidbody()->isKinematic)) return;   // something else has him
    if (useKeyToJumpWithPlayer) return controller.holdAt(playerController::held::jumpPower, this, jumpForce);
    const auto states = partOf(&who, &playerComponentsManager::mainPlayerStatesManager);
    if (states && !controller.isPlayerOnFirstPerson()) states->checkPlayerStates();
    if (!useParableLaunch) controller.useJumpPlatform(object().transform.up() * jumpForce, forceMode::impulse);
    else if (targetPosition) who.getOrAdd<ballisticFlight>()->begin(targetPosition->position(), object().transform.up(), jumpForce);
}
void jumpPlatform::throwThing(const ref<sceneObject>& who) {
    currentGrabbedObject = who->get<grabbedObjectState>();
    if (currentGrabbedObject) MVX_Utils::checkDropObject(who);
    if (!who) return;
    currentVehicleHUDManager = who->get<vehicleHUDManager>();
    currentRigidbody = who->get<rigidBody>();
    if (useWithVehicles && currentVehicleHUDManager && who->hasTag("vehicle")) return throwVehicle();
    if (!useWithAnyRigidbody || !currentRigidbody) return;
    if (!useParableLaunch) return currentRigidbody->addForce(object().transform.up() * (jumpForce * 0.5f), forceMode::velocityChange);
    if (!targetPosition) return;
    currentRigidbody->setVelocity({});
    currentRigidbody->addForce(getParableSpeed(who->transform.position(), targetPosition->position()) * jumpForce, forceMode::velocityChange);
}
void jumpPlatform::throwVehicle() {
    vehicleHUDManager& hub = *currentVehicleHUDManager;
    if (useKeyToJumpWithVehicles) hub.useJumpPlatformWithKeyButton(true, jumpForce);
    else if (!useParableLaunch) hub.useJumpPlatform(object().transform.up() * jumpForce);
    else if (targetPosition) {
        if (currentRigidbody) currentRigidbody->setVelocity({});           // or it would fly past its mark
        hub.useJumpPlatformParable(getParableSpeed(hub.object().transform.position(), targetPosition->position()) * jumpForce);
    }
}

// Who goes

void jumpPlatform::triggerLeft(ref<collider> c) {
    const auto previous = inside.all();
    if (!inside.leave(c)) return;
    for (const auto& who : previous) if (!inside.has(who)) objectLeft(who);
}
void jumpPlatform::objectLeft(const ref<sceneObject>& who) {
    objectToImpulseList = inside.all();
    if (objectToImpulse == who) objectToImpulse = nullptr;
    if (!who) return;
    if (const auto controller = who->get<playerController>(); controller && useKeyToJumpWithPlayer) controller->letGo(playerController::held::jumpPower, this);
    if (const auto hub = who->get<vehicleHUDManager>(); hub && useKeyToJumpWithVehicles) hub->useJumpPlatformWithKeyButton(false, 0);
}
void jumpPlatform::switchedOff() {
    const auto all = inside.all();
    inside.clear();
    for (const auto& who : all) objectLeft(who);
}
