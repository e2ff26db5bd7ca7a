#include "melee/grab/gravityGun.h"
#include "blocks/getFrom.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/simpleAnimationSystem.h"
#include "core/playerComponentsManager.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void gravityGun::created() {
    grabObjects::created();
    grabObjectsEnabled = grabObjectsPhysicallyEnabled = false;
    useInfiniteStrength = canGrabVehicles = true;
    maxDistanceHeld += holdDistance + 2.5f;  // a gun reaches farther than a power
}

void gravityGun::start() {
    grabObjects::start();
    initializeComponents();
}

void gravityGun::initializeComponents() {
    const auto manager = mainPlayerWeaponSystem ? mainPlayerWeaponSystem->getPlayerWeaponsManger() : nullptr;
    const auto components = manager ? manager->object().get<playerComponentsManager>() : nullptr;
    if (!components || std::exchange(componentsInitialized, true)) return;
    playerControllerManager = components->getPlayerController();
    playerCameraManager = components->getPlayerCamera();
    mainCameraTransform = playerCameraManager->getCameraTransform();
    mainCamera = playerCameraManager->getMainCamera();
    mainCollider = playerControllerManager->mainCollider;
    // his own, free meanwhile
    if (const auto grabber = components->getGrabObjects(); grabber && !powerSlider) powerSlider = grabber->powerSlider;
}

sceneObject& gravityGun::bearer() const { return playerControllerManager ? playerControllerManager->object() : object(); }

// In use

void gravityGun::updateAimingState() {
    grabObjectsEnabled = weaponActive && canUseWeapon;
    setAimingState(grabObjectsEnabled);
}

void gravityGun::setWeaponActiveState(bool state) {
    initializeComponents();
    weaponActive = state;
    releaseObject();
    updateAimingState();
    if (useEventOnChangeGravityGunActiveState) (state ? eventOnGravityGunActive : eventOnGravityGunDeactivate)();
}

void gravityGun::setCanUseWeaponState(bool state) {
    initializeComponents();
    canUseWeapon = state;
    if (!state) releaseObject();
    updateAimingState();
}

/// Whoever slept with it in hand goes on with it.
void gravityGun::switchedOn() {
    grabObjects::switchedOn();
    weaponActive = mainPlayerWeaponSystem && mainPlayerWeaponSystem->carryingWeapon();
    updateAimingState();
}

void gravityGun::switchedOff() {
    weaponActive = false;
    grabObjects::switchedOff();
    updateAimingState();
    if (!world().isClearing()) checkObjectFoundOrLostState();
}

void gravityGun::frame() {
    grabObjects::frame();
    chargingThrowObject = holdingLaunchInputActive && currentGrabMode == grabMode::powers;
    if (isGrabbedObject()) rotateRotor(chargingThrowObject ? rotorRotationSpeedOnThrowCharge : rotorRotationSpeed);
    checkObjectFoundOrLostState();
}

void gravityGun::rotateRotor(float newSpeed) {
    if (rotor) rotor->turn({0, 0, newSpeed * frameTime()});
}

/// What it holds counts as found until it is let go.
void gravityGun::checkObjectFoundOrLostState() {
    const bool hasTarget = objectFocus || isGrabbedObject();
    if (std::exchange(hadTarget, hasTarget) == hasTarget) return;
    if (animationSystem) hasTarget ? animationSystem->playForwardAnimation() : animationSystem->playBackwardAnimation();
    if (useEventOnObjectFound) (hasTarget ? eventOnObjectFound : eventOnObjectLost)();
}

// Thrown, or given another pull

void gravityGun::inputReleaseToLaunchObject() {
    if (!weaponActive) return;
    const bool wasHolding = isGrabbedObject(), willThrow = grabbed && holdingLaunchInputActive && isThrowCharged();
    grabObjects::inputReleaseToLaunchObject();
    if (useEventOnObjectGrabbedDropped && wasHolding) (isGrabbedObject() ? eventOnObjectGrabbed : eventOnObjectDropped)();
    if (useEventOnLaunchObjects && willThrow && !isGrabbedObject()) eventOnLaunchObjects();
}

void gravityGun::setNewGravityToGrabbedObject() {
    const ref<sceneObject> object = objectHeld;
    if (!changeGravityObjectsEnabled || !getFrom<rigidBody>(object)) return;
    releaseObject();
    if (const auto vehicle = getFrom<vehicleGravityControl>(object))
        vehicle->activateGravityPower(mainCameraTransform->forward(), mainCameraTransform->right());
    else setGravityAlongView(object);
}
