#include "melee/grab/grabObjectsPowerSystem.h"
#include "abilities/powers/aimedThing.h"
#include "character/locomotion/playerController.h"
#include "melee/grab/grabObjects.h"
#include "platform/animation/clipPlayer.h"

bool grabObjectsPowerSystem::canAct() const {
    const auto& body = mainOtherPowers->playerControllerManager;
    return !body->playerIsBusy() && body->canPlayerMove();
}

// Lifted

void grabObjectsPowerSystem::inputGrabObjects() {
    if (!grabObjectsEnabled || carryingObjects || !canAct() || grabObjectsManager->isCarryingPhysicalObject()) return;
    if (carryObjectsTransformAnimation) carryObjectsTransformAnimation->play(carryObjectsAnimationName);
    grabCloseObjects();
    if (!carryingObjects) sayNothingThere(*this);
}
void grabObjectsPowerSystem::grabCloseObjects() {
    if (carryingObjects) return;
    grabAround(carryObjectsTransform->position() + object().transform.up(), grabRadius, layerToDetectObjects, ableToGrabTags);
    if (carryingObjects) lastTimeObjectsGrabbed.set();
}
static ref<transform> nearest(const std::vector<ref<transform>>& points, vector3 place, const ref<transform>& otherwise) {
    const auto found = std::ranges::min_element(points, {}, [&](const auto& point) { return distance(point->position(), place); });
    return found == points.end() ? otherwise : *found;
}
void grabObjectsPowerSystem::taken(grabbedObject& its) {
    const vector3 place = its.held.thing()->transform.position();
    its.objectToFollowFirstPerson = nearest(carryObjectsTransformFirstPersonList, place, carryObjectsTransform);
    its.objectToFollowThirdPerson = nearest(carryObjectsTransformThirdPersonList, place, carryObjectsTransform);
}

/// They slow down on the way and stay a little off: several may have the same point.
void grabObjectsPowerSystem::carry(const grabbedObject& its) {
    constexpr float near = 0.8f;
    const bool isFirstPerson = mainOtherPowers->playerControllerManager->isPlayerOnFirstPerson();
    const vector3 way = (isFirstPerson ? its.objectToFollowFirstPerson : its.objectToFollowThirdPerson)->position() - its.held.thing()->transform.position();
    its.held.body()->setVelocity(ownVelocity() + normalized(way) * clamp((length(way) - near) * carryObjectsSpeed, 0, fastestHeld));
}

// Let go

void grabObjectsPowerSystem::inputHoldToLaunchObjects() { if (carryingObjects && canAct()) addForceToLaunchObjects(); }
void grabObjectsPowerSystem::addForceToLaunchObjects() {
    if (!lastTimeObjectsGrabbed.isOver(waitTimeToDropObjects)) return;
    charge(addForceToLaunchObjectsSpeed, maxForceToLaunchObjects);
    if (currentForceToLaunchObjects > minForceToLaunchObjects) showCharge(true);
}
void grabObjectsPowerSystem::inputReleaseToLaunchObjects() {
    if (!carryingObjects || !lastTimeObjectsGrabbed.isOver(waitTimeToDropObjects)) return;
    if (canAct()) return dropObjects();
    currentForceToLaunchObjects = 0;                    // let go in a menu: nothing flies
    showCharge(false);
}
void grabObjectsPowerSystem::showCharge(bool state) {
    mainOtherPowers->enableOrDisablePowerCursor(state || mainOtherPowers->isAimingPower());
    closeObjectsGrabber::showCharge(slider, maxForceToLaunchObjects, state);
}
void grabObjectsPowerSystem::setGrabObjectsEnabledState(bool state) {
    grabObjectsEnabled = state;
    if (!state) letGo();
}
