// The power: lift, hover, choose a way, fly there, and stand on what is met.
#include "abilities/powers/otherPowers.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/material.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/collision.h"
#include "platform/physics/sphereCollider.h"
#include "weapons/manager/playerWeaponsManager.h"

void gravitySystem::inputSetGravityPowerState(bool enablePower) { if (gravityPowerInputEnabled) setGravityPowerState(enablePower); }
void gravitySystem::inputChangeGravitySpeed(bool increaseSpeed) {
    if (!dead && !playerControllerManager->usingDevice && gravityPowerEnabled) changeMovementVelocity(increaseSpeed);
}
void gravitySystem::setGravityPowerState(bool enablePower) {
    if (dead || playerControllerManager->usingDevice || !gravityPowerEnabled) return;
    if (enablePower) return activateGravityPower();
    if (rotating && !(currentRotatingNormal == regularGravity)) becomeUp(currentRotatingNormal);  // as good as there: it can be undone
    deactivateGravityPower();
}

/// The power takes the body over from the controller, or gives it back.
void gravitySystem::engage(bool state) {
    playerControllerManager->gravityPowerActive = state;
    if (playerCameraManager) playerCameraManager->horizontalCameraLimitActiveOnAir = !state;
    setPowerActivateState(state);
}
void gravitySystem::setPowerActivateState(bool state) {
    powerActivated = state;
    if (useEventsOnUseGravityPowerStateChange) state ? eventsOnUseGravityPowerStateEnabled() : eventsOnUseGravityPowerStateDisabled();
}
/// In flight the body passes through things and a sphere about its middle meets them.
void gravitySystem::setFlightColliders(bool flying) {
    if (gravityCenterCollider) gravityCenterCollider->setEnabled(flying);
    if (playerCollider) playerCollider->setTrigger(flying);
}
void gravitySystem::resetFlight() {
    accelerating = choosingDirection = circumnavigableSurfaceFound = false;
    hovering = turning = lifting = recalculatingSurface = searchingSurface = searchAround = searchingNewSurfaceBelow = false;
    liftTime = 0.75f;
    playerControllerManager->setLastTimeFalling();
    playerControllerManager->gravityMultiplier = normalGravityMultiplier;
    removeParent();
    if (!playerCameraManager) return;
    playerCameraManager->stopShakeCamera();
    playerCameraManager->changeCameraFov(false);
}

void gravitySystem::activateGravityPower() {
    gravityPowerActive = true;
    if (!liftToSearchEnabled) return changeOnTrigger(mainCameraTransform->forward(), mainCameraTransform->right());

    setFlightColliders(true);
    playerControllerManager->setLastTimeFalling();
    recalculatingSurface = accelerating = searchingNewSurfaceBelow = circumnavigableSurfaceFound = false;
    changeColor(true);
    removeParent();
    engage(true);
    if (playerCameraManager) playerCameraManager->calibrateAccelerometer();
    if (stopAimModeWhenSearchingSurface) {
        if (powers && powers->aimingInThirdPerson) powers->deactivateAimMode();
        if (weaponsManager && (weaponsManager->aimingInThirdPerson || weaponsManager->carryingWeaponInThirdPerson)) weaponsManager->checkIfKeepSingleOrDualWeapon();
    }
    if (grabObjectsManager) grabObjectsManager->checkIfDropObjectIfNotPhysical(false);

    if (onGround) lifting = choosingDirection = true;
    else if (lifting) return;
    else if (choosingDirection) {  // it hovers: off it goes
        if (playerCameraManager) playerCameraManager->startShakeCamera();
        hovering = choosingDirection = false;
        searchingSurface = searchAround = true;
        gravityDirection = mainCameraTransform->forward();
        rightAxis = mainCameraTransform->right();
        if (!canRotatePlayer()) return;
        rotateMeshPlayer();
        checkRotateCharacter(-gravityDirection);
    } else {                       // in the air: it stops and hovers
        if (playerCameraManager) {
            playerCameraManager->stopShakeCamera();
            playerCameraManager->changeCameraFov(false);
        }
        hovering = choosingDirection = true;
        searchingSurface = searchAround = false;
        if (canRotatePlayer()) rotateMeshPlayer();
    }
}
void gravitySystem::changeOnTrigger(vector3 direction, vector3 right) {
    searchingNewSurfaceBelow = circumnavigableSurfaceFound = false;
    removeParent();
    searchingSurface = searchAround = true;
    changeColor(true);
    playerControllerManager->gravityMultiplier = normalGravityMultiplier;
    engage(true);
    if (playerCameraManager) {
        playerCameraManager->calibrateAccelerometer();
        playerCameraManager->startShakeCamera();
    }
    gravityDirection = direction;
    rightAxis = right;
    gravityPowerActive = true;
    if (!canRotatePlayer()) return;
    rotateMeshPlayer();
    checkRotateCharacter(-direction);
}
void gravitySystem::deactivateGravityPower() {
    if ((!choosingDirection && !searchingSurface && isUsingRegularGravity()) || playerControllerManager->usingDevice) return;
    setFlightColliders(false);
    changeColor(false);
    resetFlight();
    if (!isUsingRegularGravity()) {
        if (preserveVelocityWhenDisableGravityPower) {
            previousRigidbodyVelocity = mainRigidbody->velocity();
            preservingVelocity = true;
            extraMultiplierPreserveVelocity = 1;
        }
        checkRotateToSurface(regularGravity, rotateToRegularGravitySpeed);
    }
    checkRotateCharacter(regularGravity);
    engage(false);
    playerControllerManager->currentNormal = regularGravity;  // its own follows when the turn ends
    gravityPowerActive = false;
    currentSetGravityManager = {};
}
void gravitySystem::stopGravityPower() {
    setFlightColliders(false);
    resetFlight();
    engage(false);
    playerTransform->setRotation({});
    if (gravityCenter) gravityCenter->setLocalRotation({});
    mainRigidbody->setVelocity({});
    gravityPowerActive = false;
}
void gravitySystem::disableGravityPowerIfOnAir() { if (choosingDirection || searchingSurface) deactivateGravityPower(); }

void gravitySystem::changeMovementVelocity(bool value) {
    if (choosingDirection || (!powerActivated && (onGround || isUsingRegularGravity()))) return;
    accelerating = value;
    playerControllerManager->gravityMultiplier = value ? highGravityMultiplier : normalGravityMultiplier;
    if (!playerCameraManager) return;
    playerCameraManager->changeCameraFov(value);
    if (!value || playerCameraManager->settings.enableShakeCamera) playerCameraManager->accelerateShake(value);
}

// Each frame

void gravitySystem::frame() {
    updateArrow();
    if (lifting) updateLift();
    if (searchingSurface) updateSearch();
    updateHighSpeedFall();
    updateFollowedSurface();
    followBody();
    updateCursor();
    if (choosingDirection) mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), {}, 2 * frameTime()));
    if (rotating && !isFastRunning()) mainRigidbody->setVelocity({});
    trackSurface();
}

void gravitySystem::updateLift() {
    const vector3 up = playerTransform->up();
    rayHit ceiling;
    const bool blocked = findSolid(playerTransform->position() + up * 1.5f, 0.4f, up, ceiling, 0.5f, layer);
    if (!blocked) {
        liftTime -= frameTime();
        for (const auto& t : {playerTransform, playerCameraTransform}) if (t) t->move(t->up() * (4 * frameTime()));
        if (liftTime >= 0) return;
    }
    lifting = searchingSurface = searchAround = false;
    liftTime = 0.75f;
    hovering = true;
    if (canRotatePlayer()) rotateMeshPlayer();
}

void gravitySystem::updateSearch() {
    vector3 from = playerTransform->position(), way = -playerTransform->up();
    float reach = 0.6f;
    if (!searchingNewSurfaceBelow) {
        vector3 target = gravityDirection * (std::fabs(playerControllerManager->gravityForce) * mainRigidbody->mass() * searchSurfaceSpeed);
        if (!isFastRunning()) {
            const vector3 steering = cross(gravityDirection, rightAxis) * playerControllerManager->verticalInput + rightAxis * playerControllerManager->horizontalInput;
            target += withLengthAtMost(steering, 1) * airControlSpeed;
        }
        if (accelerating) target += gravityDirection * accelerateSpeed;
        mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), target, 2 * frameTime()));
        if (pivotCameraTransform) from = pivotCameraTransform->position();
        way = gravityDirection;
        reach = isUsingRegularGravity() ? distance(from, playerTransform->position()) + 0.5f : 2;
    }
    rayHit hit;
    if (findSolid(from, way, hit, reach, layer) && !isLoose(hit.body)) land(hit);
    if (!turning && canRotatePlayer()) rotateMeshPlayer();
}
void gravitySystem::land(const rayHit& hit) {
    engage(false);
    searchingSurface = searchingNewSurfaceBelow = searchAround = false;
    mainRigidbody->setVelocity({});
    setFlightColliders(false);
    const float out = dot(gravityCenter->position() - hit.point, hit.normal), least = 0.3f;
    if (out < least) playerTransform->move(hit.normal * (least - out));  // a fast flight has already carried the body into it
    if (hit.object->hasTag(tagForCircumnavigate)) circumnavigableSurfaceFound = true;
    if (hit.object->hasTag(tagForMovingObjects)) addParent(hit.object);
    if (playerCameraManager) playerCameraManager->changeCameraFov(false);
    if (!(hit.normal == currentNormal)) checkRotateToSurface(hit.normal, rotateToSurfaceSpeed);
    if (hit.normal == regularGravity) changeColor(false);
}
/// The first thing touched in flight draws the character toward it.
void gravitySystem::collisionEntered(const collision& c) { collisionStayed(c); }
void gravitySystem::collisionStayed(const collision& c) {
    if (!searchingSurface || isFastRunning() || !turning || !searchAround || c.contacts.empty()) return;
    if (c.object->hasTag("Player") || isLoose(c.body) || c.other->isTrigger) return;
    gravityDirection = normalized(c.contacts[0].point - pivotCameraTransform->position());
    searchAround = false;
}

void gravitySystem::updateHighSpeedFall() {
    if (freeFloatingModeOn || zeroGravityModeOn || onGround || searchingNewSurfaceBelow || choosingDirection || powerActivated
        || playerControllerManager->flyModeActive || playerControllerManager->swimModeActive) return;
    const float speed = -dot(mainRigidbody->velocity(), playerTransform->up());
    if (shakeCameraOnHighFallSpeed && cameraShakeCanBeUsed && speed > minSpeedToShakeCamera && !playerControllerManager->slowFallExternallyActive) {
        if (playerCameraManager) playerCameraManager->startShakeCamera();
        if (!weaponsManager || !weaponsManager->carryingWeaponInThirdPerson) rotateMeshPlayer();
    }
    if (searchNewSurfaceOnHighFallSpeed && speed > minSpeedToSearchNewSurface && !isUsingRegularGravity()) {
        searchingNewSurfaceBelow = searchingSurface = true;
        recalculatingSurface = circumnavigableSurfaceFound = false;
    }
}
void gravitySystem::setCameraShakeCanBeUsedState(bool state) {
    cameraShakeCanBeUsed = state;
    if (!state && playerCameraManager) playerCameraManager->stopShakeCamera();
}

// Each physics step: the model spins, the body hovers

void gravitySystem::step() {
    if (turning && (randomRotationOnAirEnabled || powerActivated)) {
        if (gravityCenter) gravityCenter->turn(turnDirection * (rotateAmount * frameTime()));
        if ((weaponsManager && weaponsManager->carryingWeaponInThirdPerson) || (powers && powers->aimingInThirdPerson)) {
            turning = false;
            checkRotateCharacter({});
        }
    }
    if (hovering) {
        const float most = frameTime() * hoverSmooth;
        playerTransform->move(playerTransform->up() * clamp(std::sin(now() * hoverSpeed) * hoverAmount, -most, most));
    }
    if (powerActivated) keepOutOfFloorAndCeiling();
}
/// In flight the capsule lets everything through: legs would go into the floor, and the head into the ceiling.
void gravitySystem::keepOutOfFloorAndCeiling() {
    const vector3 up = playerTransform->up();
    for (const bool head : {false, true}) {
        const vector3 way = head ? up : -up, velocity = mainRigidbody->velocity();
        const float own = head ? std::max(playerControllerManager->currentHeight - 1, 0.3f) : 1, nearer = std::max(dot(velocity, way) * frameTime(), 0.f);
        rayHit hit;
        if (!findSolid(playerTransform->position() + up, way, hit, own + nearer, layer)) continue;
        const float gap = hit.distance - own;
        mainRigidbody->setVelocity(velocity - way * ((nearer - clamp(gap, 0, nearer)) / frameTime()));
        if (gap < 0) playerTransform->move(-way * std::min(-gap, frameTime() * 4));
    }
}
bool gravitySystem::canRotatePlayer() const {
    return stopAimModeWhenSearchingSurface || ((!weaponsManager || !weaponsManager->carryingWeaponInThirdPerson) && (!powers || !powers->aimingInThirdPerson));
}
void gravitySystem::rotateMeshPlayer() {
    if (std::exchange(turning, true)) return;
    const auto axis = [] { return static_cast<float>(randomInt(-1, 1)); };
    turnDirection.x = axis();
    turnDirection.y = axis();
    turnDirection.z = axis();
    if (turnDirection == vector3::zero) turnDirection.x = 1;
}

// Feedback

void gravitySystem::changeColor(bool state) { if (changeModelColor) colorRoutine = recolor(state); }
routine gravitySystem::recolor(bool on) {
    const color target = on ? powerColor : color::white;
    for (float t = 0; t < 1 && playerRenderer;) {
        t += frameTime();
        const auto& materials = playerRenderer->ownMaterials();
        for (std::size_t i = 0; i < materialToChange.size() && materials.size() >= materialToChange.size(); ++i)
            if (materialToChange[i] && materials[i]) materials[i]->setMainColor(lerp(materials[i]->mainColor(), target, t));
        co_await nextFrame();
    }
}
void gravitySystem::updateArrow() {
    if (!arrow) return;
    const bool wanted = powerActivated || searchingSurface || !isUsingRegularGravity();
    if (!arrow->isActive()) { if (wanted) arrow->setActive(true); return; }
    const vector3 place = arrow->transform.position(), flat{place.x, 0, place.z};
    if (!(flat == vector3::zero)) arrow->transform.setRotation(rotation::looking(flat));
    if (checkGravityArrowStateActive && !wanted) arrow->setActive(false);
}
void gravitySystem::setGravityArrowState(bool state) { if (arrow) arrow->setActive(state); }
void gravitySystem::updateCursor() {
    if (!cursor || usedByAI || cursorActive == choosingDirection) return;
    cursorActive = choosingDirection;
    cursor->setActive(cursorActive);
}
void gravitySystem::changeCameraView(bool firstPerson) {
    firstPersonView = firstPerson;
    setGravityArrowState(!firstPerson);
    if (!grabObjectsManager) return;
    if (firstPerson) grabObjectsManager->setAimingState(true);
    else grabObjectsManager->checkIfDropObjectIfNotPhysical(true);
}
