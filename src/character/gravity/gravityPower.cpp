// The power: lift, hover, choose a way, fly there, and stand on what is met.
#include "abilities/powers/otherPowers.h"
#include "blocks/easedMove.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/material.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/collision.h"
#include "platform/physics/sphereCollider.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Nobody floats off a bench or a ladder.
bool gravitySystem::isBodyBusy() const { return playerControllerManager->isActionActive() || playerControllerManager->ladderFound; }

bool gravitySystem::canUsePower() const { return !dead && !playerControllerManager->usingDevice && gravityPowerEnabled; }

/// Who flies by himself needs no other flight.
void gravitySystem::inputSetGravityPowerState(bool enablePower) {
    fliesAfterLift = enablePower && lifting;  // pressed twice, as one does
    if (!gravityPowerInputEnabled || isBodyBusy() || (enablePower && playerControllerManager->flyModeActive)) return;
    if (enablePower) setGravityPowerState(true);
    else if (canUsePower()) comeDown();
}

void gravitySystem::comeDown() {
    const bool isUp = flight != flightState::none || !targetsRegularGravity();
    deactivateGravityPower();
    if (isUp && flight == flightState::none && targetsRegularGravity())
        playerControllerManager->hold(playerController::held::fallDamage, this);  // the way back hurts nobody
}

void gravitySystem::inputChangeGravitySpeed(bool increaseSpeed) {
    if (canUsePower()) changeMovementVelocity(increaseSpeed);
}

void gravitySystem::setGravityPowerState(bool enablePower) {
    if (canUsePower()) enablePower ? activateGravityPower() : deactivateGravityPower();
}

void gravitySystem::setGravityPowerEnabledState(bool state) {
    if (std::exchange(gravityPowerEnabled, state) == state) return;
    powerLossRoutine.stop();
    if (!state) powerLossRoutine = comeDownWhenFree();
}

/// A zone may have taken him to its wall, or be on the way there with him.
routine gravitySystem::comeDownWhenFree() {
    while (isBodyBusy() || playerControllerManager->usingDevice || playerControllerManager->driving) co_await nextFrame();
    const bool isHeldByPlace = currentSetGravityManager || currentZeroGravityRoom;
    if (choosingDirection || !isHeldByPlace) comeDown();
}

void gravitySystem::setFlight(flightState next) {
    flight = next;
    lifting = next == flightState::lifting;
    hovering = next == flightState::hovering;
    choosingDirection = lifting || hovering;
    searchingSurface = next == flightState::flying || next == flightState::falling;
    searchAround = next == flightState::flying;
}

/// The power takes the body over from the controller, or gives it back.
void gravitySystem::setFlightAndNotify(flightState next) {
    setFlight(next);
    const bool takesOver = next != flightState::none;
    playerControllerManager->setGravityPowerActiveState(takesOver);
    if (takesOver) playerControllerManager->setPlayerOnGroundState(false);  // whoever asks in this frame may no longer sit down
    if (playerCameraManager) playerCameraManager->horizontalCameraLimitActiveOnAir = !takesOver;
    setPowerActivateState(takesOver);
}

void gravitySystem::setPowerActivateState(bool state) {
    powerActivated = state;
    if (useEventsOnUseGravityPowerStateChange) state ? eventsOnUseGravityPowerStateEnabled() : eventsOnUseGravityPowerStateDisabled();
}

/// In flight the body passes through things and a sphere about its middle meets them.
void gravitySystem::setFlightColliders(bool flying) {
    if (gravityCenterCollider) gravityCenterCollider->setEnabled(flying);
    if (playerCollider) playerControllerManager->setMainColliderSolidState(!flying);
}

void gravitySystem::resetFlight() {
    setFlight(flightState::none);
    setFlightColliders(false);
    accelerating = turning = circumnavigableSurfaceFound = recalculatingSurface = false;
    playerControllerManager->resetGravityMultiplier();
    removeParent();
    resetCameraEffects();
}

void gravitySystem::resetCameraEffects() {
    if (!playerCameraManager) return;
    playerCameraManager->stopShakeCamera();
    playerCameraManager->changeCameraFov(false);
}

void gravitySystem::activateGravityPower() {
    if (!liftToSearchEnabled) return changeOnTrigger(mainCameraTransform->forward(), mainCameraTransform->right());

    gravityPowerActive = true;
    setFlightColliders(true);
    recalculatingSurface = accelerating = circumnavigableSurfaceFound = false;
    changeColor(true);
    removeParent();
    if (playerCameraManager) playerCameraManager->calibrateAccelerometer();
    if (stopAimModeWhenSearchingSurface) {
        if (powers && powers->aimingInThirdPerson) powers->deactivateAimMode();
        if (weaponsManager && (weaponsManager->aimingInThirdPerson || weaponsManager->carryingWeaponInThirdPerson))
            weaponsManager->checkIfKeepSingleOrDualWeapon();
    }
    if (grabObjectsManager) grabObjectsManager->checkIfDropObjectIfNotPhysical(false);

    if (flight == flightState::hovering) return changeOnTrigger(mainCameraTransform->forward(), mainCameraTransform->right());
    if (flight == flightState::lifting) return;
    if (onGround) {
        liftTimeLeft = 0.75f, fliesAfterLift = false;
        return setFlightAndNotify(flightState::lifting);
    }
    resetCameraEffects();  // in the air: it stops and hovers
    if (canRotatePlayer()) rotateMeshPlayer();
    setFlightAndNotify(flightState::hovering);
}

void gravitySystem::changeOnTrigger(vector3 direction, vector3 right) {
    gravityPowerActive = true;
    circumnavigableSurfaceFound = false;
    removeParent();
    changeColor(true);
    playerControllerManager->resetGravityMultiplier();
    if (playerCameraManager) {
        playerCameraManager->calibrateAccelerometer();
        if (cameraShakeCanBeUsed) playerCameraManager->startShakeCamera();
    }
    gravityDirection = direction;
    rightAxis = right;
    if (canRotatePlayer()) {
        rotateMeshPlayer();
        checkRotateCharacter(-direction);
    }
    setFlightAndNotify(flightState::flying);
}

/// His feet have come over the top of a wall, and his middle is still outside: upright about that, he would fall back.
bool gravitySystem::isStraddlingEdge() const {
    rayHit floor;
    const auto isAboveFloor = [&](vector3 from) { return findSolid(from, -regularGravity, floor, 1, layer); };
    return isAboveFloor(playerTransform->position()) && !isAboveFloor(gravityCenter->position());
}

void gravitySystem::deactivateGravityPower() {
    // who has walked back onto the floor still follows walls and edges
    const bool isPowerOver = targetsRegularGravity() && (rotating || !gravityPowerActive);
    if ((flight == flightState::none && isPowerOver) || playerControllerManager->driving) return;
    changeColor(false);
    resetFlight();
    if (!targetsRegularGravity()) {
        if (preserveVelocityWhenDisableGravityPower) preserveVelocityForTurn(1);
        isStraddlingEdge() ? checkRotateToSurfaceWithoutParent(regularGravity, rotateToRegularGravitySpeed)
                           : checkRotateToSurface(regularGravity, rotateToRegularGravitySpeed);
    }
    checkRotateCharacter({});
    playerControllerManager->setCurrentNormalCharacter(regularGravity);  // its own follows when the turn ends
    gravityPowerActive = false;
    forgetGravityZone();
    setFlightAndNotify(flightState::none);
}

void gravitySystem::stopGravityPower() {
    resetFlight();
    setNormal(regularGravity);
    rotateToSurfaceState.stop();
    if (gravityCenter) gravityCenter->setLocalRotation({});
    mainRigidbody->setVelocity({});
    gravityPowerActive = false;
    setFlightAndNotify(flightState::none);
}

void gravitySystem::disableGravityPowerIfOnAir() {
    if (flight != flightState::none) deactivateGravityPower();
}

void gravitySystem::changeMovementVelocity(bool increaseSpeed) {
    if (choosingDirection || (!powerActivated && (onGround || targetsRegularGravity()))) return;
    accelerating = increaseSpeed;
    if (increaseSpeed) playerControllerManager->gravityMultiplier = highGravityMultiplier;
    else playerControllerManager->resetGravityMultiplier();
    if (!playerCameraManager) return;
    playerCameraManager->changeCameraFov(increaseSpeed);
    if (!increaseSpeed || playerCameraManager->settings.enableShakeCamera) playerCameraManager->accelerateShake(increaseSpeed);
}

// Each frame

void gravitySystem::frame() {
    if (onGround && !rotating) playerControllerManager->letGo(playerController::held::fallDamage, this);
    updateArrow();
    const bool needsButtons = gravityPowerEnabled || playerControllerManager->isPlayerDriving();  // at the wheel they do something else
    if (playerInput && std::exchange(arePowerButtonsShown, needsButtons) != needsButtons)
        playerInput->setPartButtonsShown(*this, needsButtons);
    if (lifting) updateLift();
    if (searchingSurface) updateFlight();
    updateHighSpeedFall();
    alignToFollowedSurface();
    updateFloatingNormal();
    setDirectionReticleShown(choosingDirection && !usedByAI);
    if (choosingDirection) mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), {}, 2 * frameTime()));
    if (rotating && !usesRunPower()) mainRigidbody->setVelocity({});
    updateSurfaceAndCarrier();
}

void gravitySystem::updateLift() {
    const vector3 up = playerTransform->up();
    rayHit ceiling;
    const bool blocked = findSolid(playerTransform->position() + up * 1.5f, 0.4f, up, ceiling, 0.5f, layer);
    if (!blocked) {
        liftTimeLeft -= frameTime();
        for (const auto& t : {playerTransform, playerCameraTransform})
            if (t) t->move(t->up() * (4 * frameTime()));
        if (liftTimeLeft >= 0) return;
    }
    setFlight(flightState::hovering);
    if (canRotatePlayer()) rotateMeshPlayer();
    if (std::exchange(fliesAfterLift, false)) inputSetGravityPowerState(true);
}

void gravitySystem::updateFlight() {
    vector3 from = playerTransform->position(), direction = -playerTransform->up();
    const float landingDistance = 0.6f;
    // as far as it falls until it looks again
    float maxDistance = landingDistance + std::max(dot(mainRigidbody->velocity(), direction), 0.f) * (frameTime() + gameTime().fixedStep);
    if (flight == flightState::flying) {
        vector3 target = gravityDirection * (std::fabs(playerControllerManager->getGravityForce()) * searchSurfaceSpeed);
        if (!usesRunPower()) {
            const vector3 steering = cross(gravityDirection, rightAxis) * playerControllerManager->verticalInput
                    + rightAxis * playerControllerManager->horizontalInput;
            target += withLengthAtMost(steering, 1) * airControlSpeed;
        }
        if (accelerating) target += gravityDirection * accelerateSpeed;
        mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), target, 2 * frameTime()));
        if (pivotCameraTransform) from = pivotCameraTransform->position();
        direction = gravityDirection;
        maxDistance = isUsingRegularGravity() ? distance(from, playerTransform->position()) + 0.5f : 2;
    }
    rayHit hit;
    if (findSolid(from, direction, hit, maxDistance, layer) && !isDynamic(hit.body)) {
        // or it would stop high above the floor
        if (flight == flightState::falling) playerTransform->move(direction * std::max(hit.distance - landingDistance, 0.f));
        land(hit);
    }
    if (!turning && canRotatePlayer()) rotateMeshPlayer();
}

void gravitySystem::land(const rayHit& hit) {
    mainRigidbody->setVelocity({});
    setFlightColliders(false);
    const float height = dot(gravityCenter->position() - hit.point, hit.normal), minHeight = 0.3f;
    if (height < minHeight) playerTransform->move(hit.normal * (minHeight - height));  // a fast flight has already carried the body into it
    if (hit.object->hasTag(tagForCircumnavigate)) circumnavigableSurfaceFound = true;
    if (hit.object->hasTag(tagForMovingObjects)) addParent(hit.object);
    if (playerCameraManager) {
        playerCameraManager->changeCameraFov(false);
        playerCameraManager->setResetVerticalCameraRotationActiveState(true);  // who looked up at a wall would see nothing but sky from it
    }
    if (!(hit.normal == currentRotatingNormal)) checkRotateToSurface(hit.normal, rotateToSurfaceSpeed);
    else if (isUsingRegularGravity()) gravityPowerActive = false;  // back on the floor, no turn ends it
    if (hit.normal == regularGravity) changeColor(false);
    setFlightAndNotify(flightState::none);
}

/// The first thing that it comes to touch in flight draws the character toward it.
void gravitySystem::collisionEntered(const collision& c) {
    if (!searchAround || usesRunPower() || !turning || c.contacts.empty()) return;
    if (c.otherObject->hasTag("Player") || isDynamic(c.otherBody) || c.other->isTrigger) return;
    gravityDirection = normalized(c.contacts[0].point - pivotCameraTransform->position());
    searchAround = false;
}

void gravitySystem::updateHighSpeedFall() {
    const bool isInAir = !onGround && (flight == flightState::none || flight == flightState::falling),
               hasWeight = !freeFloatingModeOn && !zeroGravityModeOn;
    const bool falls = isInAir && hasWeight && !playerControllerManager->flyModeActive && !playerControllerManager->swimModeActive;
    const float speed = falls ? -dot(mainRigidbody->velocity(), playerTransform->up()) : 0;
    updateFallEffects(shakeCameraOnHighFallSpeed && cameraShakeCanBeUsed && speed > minSpeedToShakeCamera
            && !playerControllerManager->slowFallExternallyActive);
    const bool fallsToPlanet = currentSetGravityManager && currentSetGravityManager->useCenterPoint;
    const bool canSearchSurface = flight == flightState::none && searchNewSurfaceOnHighFallSpeed && !fallsToPlanet;
    if (canSearchSurface && speed > minSpeedToSearchNewSurface && !targetsRegularGravity()) {
        setFlight(flightState::falling);
        recalculatingSurface = circumnavigableSurfaceFound = false;
    }
}

/// The view shakes while the fall is fast. A flight that follows goes on with it, and a shake that others have begun stays.
void gravitySystem::updateFallEffects(bool fast) {
    const bool ends = std::exchange(fallEffectsActive, fast) && !fast && flight != flightState::flying;
    if (fast && (!weaponsManager || !weaponsManager->carryingWeaponInThirdPerson)) rotateMeshPlayer();
    if (!playerCameraManager) return;
    if (fast) playerCameraManager->startShakeCamera();
    else if (ends && playerCameraManager->currentCameraShakeStateName == "Shaking") playerCameraManager->stopShakeCamera();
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
        const float maxStep = frameTime() * hoverSmooth;
        playerTransform->move(playerTransform->up() * clamp(std::sin(now() * hoverSpeed) * hoverAmount, -maxStep, maxStep));
    }
    if (powerActivated) resolveFlightOverlap();
}

/// In flight the capsule lets everything through: legs would go into the floor, and the head into the ceiling.
void gravitySystem::resolveFlightOverlap() {
    const vector3 up = playerTransform->up();
    for (const bool atHead : {false, true}) {
        const vector3 direction = atHead ? up : -up, velocity = mainRigidbody->velocity();
        const float bodyExtent = atHead ? std::max(playerControllerManager->currentHeight - 1, 0.3f) : 1,
                    stepDistance = std::max(dot(velocity, direction) * frameTime(), 0.f);
        rayHit hit;
        if (!findSolid(playerTransform->position() + up, direction, hit, bodyExtent + stepDistance, layer)) continue;
        const float gap = hit.distance - bodyExtent;
        mainRigidbody->setVelocity(velocity - direction * ((stepDistance - clamp(gap, 0, stepDistance)) / frameTime()));
        if (gap < 0) playerTransform->move(-direction * std::min(-gap, frameTime() * 4));
    }
}

bool gravitySystem::canRotatePlayer() const {
    const bool holdsWeapon = weaponsManager && weaponsManager->carryingWeaponInThirdPerson,
               aimsPower = powers && powers->aimingInThirdPerson;
    return stopAimModeWhenSearchingSurface || (!holdsWeapon && !aimsPower);
}

void gravitySystem::rotateMeshPlayer() {
    if (std::exchange(turning, true)) return;
    const auto randomComponent = [] { return static_cast<float>(randomIntBelow(-1, 1)); };
    turnDirection.x = randomComponent();
    turnDirection.y = randomComponent();
    turnDirection.z = randomComponent();
    if (turnDirection == vector3::zero) turnDirection.x = 1;
}

// Feedback

void gravitySystem::changeColor(bool state) {
    if (changeModelColor) colorRoutine = recolor(state);
}

routine gravitySystem::recolor(bool usesPowerColor) {
    const color target = usesPowerColor ? powerColor : color::white;
    for (easedMove ease(1); !ease.isOver() && playerRenderer; co_await nextFrame()) {
        const float lerpFactor = ease.nextLerpFactor();
        const auto& materials = playerRenderer->useOwnMaterials();
        for (std::size_t i = 0; i < materialToChange.size() && materials.size() >= materialToChange.size(); ++i)
            if (materialToChange[i] && materials[i]) materials[i]->setMainColor(lerp(materials[i]->mainColor(), target, lerpFactor));
    }
}

void gravitySystem::updateArrow() {
    if (!arrow) return;
    const bool wanted = !firstPersonView && (powerActivated || searchingSurface || !targetsRegularGravity());
    if (!arrow->isActive()) {
        if (wanted) arrow->setActive(true);
        return;
    }
    const vector3 position = arrow->transform.position(), horizontalPosition{position.x, 0, position.z};
    if (!(horizontalPosition == vector3::zero)) arrow->transform.setRotation(rotation::looking(horizontalPosition));
    if (checkGravityArrowStateActive && !wanted) arrow->setActive(false);
}

void gravitySystem::setGravityArrowState(bool state) {
    if (arrow) arrow->setActive(state);
}

void gravitySystem::setDirectionReticleShown(bool state) {
    if (std::exchange(cursorActive, state) != state && cursor) cursor->setActive(state);
}

void gravitySystem::changeCameraView(bool firstPerson) {
    firstPersonView = firstPerson;
    setGravityArrowState(!firstPerson);
    if (!grabObjectsManager) return;
    if (firstPerson) grabObjectsManager->setAimingState(true);
    else grabObjectsManager->checkIfDropObjectIfNotPhysical(true);
}
