/*
 * Lifts the loose objects around a character, keeps them hovering near him and throws them
 * together. A press searches a sphere and fills the inherited list, where onGrabbed picks for each
 * entry one point per view to follow. While the key is held the launch force grows, and the
 * release either launches everything or, when the player cannot act, only clears the charge. The
 * time of the lift is shared by hold and release: both do nothing until waitTimeToDropObjects has
 * passed.
 */
#include "melee/grab/grabObjectsPowerSystem.h"
#include "abilities/powers/powerAim.h"
#include "character/locomotion/playerController.h"
#include "melee/grab/grabObjects.h"
#include "platform/animation/clipPlayer.h"

bool grabObjectsPowerSystem::canAct() const {
    const auto& controller = mainOtherPowers->playerControllerManager;
    return !controller->playerIsBusy() && controller->canPlayerMove();
}

// Lifted

void grabObjectsPowerSystem::inputGrabObjects() {
    if (!grabObjectsEnabled || carryingObjects || !canAct() || grabObjectsManager->isCarryingPhysicalObject()) return;
    if (carryObjectsTransformAnimation) carryObjectsTransformAnimation->play(carryObjectsAnimationName);
    grabCloseObjects();
    if (!carryingObjects) reportNothingThere(*this);
}

void grabObjectsPowerSystem::grabCloseObjects() {
    if (carryingObjects) return;
    grabAround(carryObjectsTransform->position() + object().transform.up(), grabRadius, layerToDetectObjects, ableToGrabTags);
    // Stamped only when something was caught. The wait counted from here keeps the press that
    // lifted the objects from also throwing them.
    if (carryingObjects) lastTimeObjectsGrabbed.setToNow();
}

static ref<transform> nearest(const std::vector<ref<transform>>& points, vector3 position, const ref<transform>& fallback) {
    const auto found = std::ranges::min_element(points, {}, [&](const auto& point) { return distance(point->position(), position); });
    // An empty list of points gives end(), so the object follows the carry transform itself.
    return found == points.end() ? fallback : *found;
}

void grabObjectsPowerSystem::onGrabbed(grabbedObject& entry) {
    const vector3 position = entry.held.object()->transform.position();
    entry.objectToFollowFirstPerson = nearest(carryObjectsTransformFirstPersonList, position, carryObjectsTransform);
    entry.objectToFollowThirdPerson = nearest(carryObjectsTransformThirdPersonList, position, carryObjectsTransform);
}

/// They slow down on the way and stay a little off: several may have the same point.
void grabObjectsPowerSystem::pullGrabbed(const grabbedObject& entry) {
    constexpr float minDistance = 0.8f;
    const bool isFirstPerson = mainOtherPowers->playerControllerManager->isPlayerOnFirstPerson();
    const vector3 toTarget = (isFirstPerson ? entry.objectToFollowFirstPerson : entry.objectToFollowThirdPerson)->position()
            - entry.held.object()->transform.position();
    // With a speed of 5, an object 2.8 m off closes in at (2.8 - 0.8) * 5 = 10 m/s on top of the
    // bearer's own velocity. Nearer than 0.8 m the product is negative and clamps to 0, so it
    // moves along with him and is not pushed away.
    entry.held.body()->setVelocity(bearerVelocity()
            + normalized(toTarget) * clamp((length(toTarget) - minDistance) * carryObjectsSpeed, 0, maxHeldSpeed));
}

// Let go

void grabObjectsPowerSystem::inputHoldToLaunchObjects() {
    if (carryingObjects && canAct()) addForceToLaunchObjects();
}

void grabObjectsPowerSystem::addForceToLaunchObjects() {
    if (!lastTimeObjectsGrabbed.hasElapsed(waitTimeToDropObjects)) return;
    charge(addForceToLaunchObjectsSpeed, maxForceToLaunchObjects);
    if (currentForceToLaunchObjects > minForceToLaunchObjects) setChargeBarShown(true);
}

void grabObjectsPowerSystem::inputReleaseToLaunchObjects() {
    if (!carryingObjects || !lastTimeObjectsGrabbed.hasElapsed(waitTimeToDropObjects)) return;
    if (canAct()) return dropObjects();
    currentForceToLaunchObjects = 0;  // let go in a menu: nothing flies
    setChargeBarShown(false);
}

void grabObjectsPowerSystem::setChargeBarShown(bool isShown) {
    // The cursor is shared with aiming, so hiding the bar must not take it from a player who still
    // aims a power.
    mainOtherPowers->enableOrDisablePowerCursor(isShown || mainOtherPowers->isAimingPower());
    closeObjectsGrabber::updateChargeBar(slider, maxForceToLaunchObjects, isShown);
}

void grabObjectsPowerSystem::setGrabObjectsEnabledState(bool state) {
    grabObjectsEnabled = state;
    if (!state) letGo();
}
