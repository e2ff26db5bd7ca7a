/*
 * Pulls loose tagged bodies toward a point, keeps them there by speed or force, and throws them
 * where one looks once enough charge has built up. A press starts a short delayed routine that has
 * the base grabber fill its list; from then on the base's step calls the pull here for each entry.
 * Holding the key adds to the shared charge, and the release passes it on to the base, which drops
 * or throws. The flag launchesOnRelease ties the inputs together, so a release counts after a
 * second press or a hold.
 */
#include "melee/grab/attrackObjectsSystem.h"
#include "blocks/forceModes.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "platform/graphics/camera.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void attrackObjectsSystem::created() {
    if (!mainCameraTransform) mainCameraTransform = &object().transform;
    if (!playerSceneObject) playerSceneObject = &object();
}

void attrackObjectsSystem::initializeComponents() {
    // The flag is set before the weapon system is looked at, so this runs its lookups once at
    // most; without a weapon system the values from created() stay.
    if (std::exchange(componentsInitialized, true) || !mainPlayerWeaponSystem) return;
    playerSceneObject = &mainPlayerWeaponSystem->getPlayerWeaponsManger()->object();
    playerCollider = partOf(playerSceneObject, &playerComponentsManager::mainPlayerController)->getMainCollider();
    mainCameraTransform = &partOf(playerSceneObject, &playerComponentsManager::mainPlayerCamera)->getMainCamera()->object().transform;
}

// Taken

void attrackObjectsSystem::inputGrabObjects() {
    launchesOnRelease = carryingObjects;  // a second press lets go of them, however short it is
    if (!carryingObjects) checkGrabObject();
}

void attrackObjectsSystem::checkGrabObject() { delayedGrab = grabRoutine(); }

routine attrackObjectsSystem::grabRoutine() {
    co_await seconds(0.05);
    // Asked after the wait, as the weapon may have been disabled or filled in the meantime.
    if (!attractionEnabled || carryingObjects) co_return;
    // From here canLaunch() refuses for half a second, so a key kept down after the taking press
    // does not charge at once.
    lastTimeActivateAttraction.setToNow();
    initializeComponents();
    grabCloseObjects();
    if (carryingObjects) eventsOnActivateAttraction();
}

void attrackObjectsSystem::grabCloseObjects() {
    grabAround(attractionPosition->position(), attractionRadius, layerToSearch, tagToLocate);
    attractionActive = carryingObjects;
}

void attrackObjectsSystem::step() {
    if (carryingObjects && mainPlayerWeaponSystem && !mainPlayerWeaponSystem->carryingWeapon()) letGo();  // it was put away
    closeObjectsGrabber::step();
}

/// With no more than its force, and braked in time, so that they come to rest there.
void attrackObjectsSystem::pullGrabbed(const grabbedObject& entry) {
    rigidBody& body = *entry.held.body();
    const vector3 toTarget = attractionPosition->position() - entry.held.object()->transform.position();
    if (!attractionApplyForce) return body.setVelocity(bearerVelocity() + (toTarget + attractionPosition->forward()) * attractionVelocity);
    // With the defaults the strength is 1000 * 0.02 = 20, and the two speed limits below meet at
    // 0.2 m: from 5 m off sqrt(20 * 5) = 10 is the smaller, at 0.1 m it is 10 * 0.1 = 1.
    const float strength = attractionForce * 0.02f, maxChange = isContinuous(forceMode) ? strength * frameTime() : strength,
                targetDistance = length(toTarget);
    // v² = 2 a s: the fastest from which half of the force still stops it in time.
    const vector3 targetVelocity =
            bearerVelocity() + normalized(toTarget) * std::min(std::sqrt(strength * targetDistance), attractionVelocity * targetDistance);
    const vector3 change = targetVelocity - body.velocity();
    // The change keeps its direction and is cut to maxChange; the 0.0001 avoids a division by zero
    // once the speed already fits.
    body.addForce(change * std::min(1.f, maxChange / std::max(length(change), 0.0001f)), ::forceMode::velocityChange);
}

// Let go

void attrackObjectsSystem::inputHoldToLaunchObject() {
    if (!canLaunch()) return;
    launchesOnRelease = true;
    addForceToLaunchObjects();
}

void attrackObjectsSystem::addForceToLaunchObjects() {
    charge(increaseThrowForceSpeed, maxThrowForce);
    if (currentForceToLaunchObjects > minThrowForce) updateChargeBar(powerSlider, maxThrowForce, true);
}

/// A weapon that is lowered releases its trigger once more.
void attrackObjectsSystem::inputReleaseToLaunchObject() {
    if (std::exchange(launchesOnRelease, false) && canLaunch()) dropObjects();
}

void attrackObjectsSystem::onAllReleased() {
    attractionActive = false;
    updateChargeBar(powerSlider, maxThrowForce, false);
    eventOnDeactivateAttraction();
}

void attrackObjectsSystem::setAttractionEnabledState(bool state) {
    attractionEnabled = state;
    if (!state) letGo();
}
