// The physics step: from the movement axes to the velocity of the body.
#include "abilities/powers/otherPowers.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "platform/physics/queries.h"

void playerController::step() {
    if (!mainRigidbody) return;  // nothing to move
    currentFixedUpdateDeltaTime = getCurrentDeltaTime();
    playerTransformUp = playerTransform->up();
    playerTransformForward = playerTransform->forward();
    playerTransformRight = playerTransform->right();

    readAxes();
    chooseMoveVector();
    if (useObstacleDetectionToAvoidMovement && playerOnGround) checkObstacleToAvoidMovement();
    isMoving = isPlayerMoving(0.1f);
    currentMoveInput = withLengthAtMost(currentMoveInput, 1);
    if (!gravityPowerActive && (movesByAnimation() || !playerOnGround)) currentVelocity = mainRigidbody->velocity();

    updateTurnAndForwardAmount();
    updateFacing();
    addExtraRotation();

    if (movesByAnimation()) {
        checkOnGround();
        if (crouchSlidingActive && playerOnGround) updateCrouchSlidingSpeed();
        updateAnimator();
    } else {
        moveWithoutAnimator();
        if (!gravityPowerActive) currentVelocity = mainRigidbody->velocity();
        checkOnGround();
    }
    if (playerOnGround) updateOnGround();
    else updateInAir();
    updateHeldJump();

    externalForceOnAirActive = false;          // one that found no air to act in must not wait for the next jump
    if (currentExternalControllerBehavior && !isHeld(held::gravity)) currentExternalControllerBehavior->updateControllerBehavior();

    if (!gravityPowerActive) {
        if (movesByAnimation() || !playerOnGround) mainRigidbody->setVelocity(currentVelocity);
        if (std::exchange(externalForceActive, false)) mainRigidbody->setVelocity(mainRigidbody->velocity() + externalForceValue);
    }
    if (lockedCameraActive && isPlayerMovingOn2_5dWorld()) stayOn2_5dPlane();
    if (useLandMark) updateLandMark();
}

void playerController::readAxes() {
    const bool isLed = usedByAI || playerNavMeshEnabled;
    if (!isSteered(*this) || isLed || !playerInput) axisValues = {};
    else {
        axisValues = playerInput->getPlayerMovementAxis();
        horizontalInput = axisValues.x;
        verticalInput = axisValues.y;
    }
    if (!isSteered(*this)) rawAxisValues = {};
    else if (playerInput) rawAxisValues = playerInput->getPlayerRawMovementAxis();
}

void playerController::chooseMoveVector() {
    if (playerCameraManager && (lockedCameraActive || playerNavMeshEnabled)) currentLockedCameraTransform = playerCameraManager->lockedMainCameraTransform;
    if (usedByAI || playerNavMeshEnabled) readNavigationInput();
    else {
        if (lockedCameraActive) chooseLockedCameraAxes();
        else chooseFreeCameraAxes();
        if (overrideMainCameraTransformActive && overrideMainCameraTransform) {
            currentForwardDirection = overrideMainCameraTransform->forward();
            currentRightDirection = overrideMainCameraTransform->right();
        }
        moveInput = (currentForwardDirection * verticalInput + currentRightDirection * horizontalInput) * walkSpeed;
    }
    currentMoveInput = moveInput;
}

/// Behind a menu an act goes on, and so does the way to it.
bool playerController::heedsMover() const { return isSteered(*this) || (mainPlayerActionSystem && mainPlayerActionSystem->isPlayerWalkingToDirectionActive()); }
/// Who is moved by AI or by a click on the ground brings its move vector along. Its axes are those of the level it walks on.
/// Held, it comes to rest as its last inputs do.
void playerController::readNavigationInput() {
    moveInput = heedsMover() ? navMeshMoveInput : withLengthAtMost(moveInput, length(vector2{horizontalInput, verticalInput}));
    const vector3 level = rotation::between(currentNormal, vector3::up) * moveInput;
    const vector2 axes{level.x, level.z};
    if (playerInput) {  // so that others who ask the input see the same axes
        playerInput->overrideInputValues(axes, true);
        axisValues = playerInput->getPlayerMovementAxisWithoutCheckingEnabled();
        rawAxisValues = playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled();
    } else axisValues = rawAxisValues = axes;

    if (!isPlayerAiming() && !AIStrafeModeActive) {
        horizontalInput = axes.x;
        verticalInput = axes.y;
    } else if (!AIEnableInputMovementOnStrafe) {
        horizontalInput = 0;
        verticalInput = length(moveInput);
    } else {
        const vector3 local = playerTransform->directionToLocal(moveInput);
        horizontalInput = local.x;
        verticalInput = local.z;
    }
}

void playerController::chooseLockedCameraAxes() {
    const vector3 cameraForward = currentLockedCameraTransform ? currentLockedCameraTransform->forward() : vector3::forward;
    const vector3 cameraRight = currentLockedCameraTransform ? currentLockedCameraTransform->right() : vector3::right;
    if (isPlayerMovingOn2_5dWorld()) {
        currentForwardDirection = {};
        currentRightDirection = cameraRight;
        return;
    }
    if (!canMoveWhileAimLockedCamera && isPlayerAiming()) resetPlayerControllerInput();
    if (useTankControls) {
        currentForwardDirection = playerTransformForward;
        currentRightDirection = playerTransformRight;
    } else if (isPlayerLookingAtTarget() && playerOnGround) {
        currentForwardDirection = cameraPivotForward();
        currentRightDirection = mainCameraTransform->right();
    } else {
        currentForwardDirection = cameraForward;
        currentRightDirection = cameraRight;
    }
}

void playerController::chooseFreeCameraAxes() {
    const bool mayMoveWhileAiming = firstPersonActive ? canMoveWhileAimFirstPerson : canMoveWhileAimThirdPerson;
    if (isPlayerAiming() && !usingFreeFireMode && !mayMoveWhileAiming) resetPlayerControllerInput();

    if (checkCameraDirectionFromLockedToFree) {  // a held stick keeps its meaning until it is let go or pushed anew
        const bool rawInput = isPlayerUsingInput();
        if (!isPlayerMoving(0.6f) && !rawInput) inputNotPressed = true;
        if (inputNotPressed && (rawInput || (horizontalInput == 0 && verticalInput == 0))) inputNotPressed = checkCameraDirectionFromLockedToFree = false;
        if (currentLockedCameraTransform) {
            currentForwardDirection = currentLockedCameraTransform->forward();
            currentRightDirection = currentLockedCameraTransform->right();
        }
    } else if (ignoreCameraDirectionOnMovement) {
        currentForwardDirection = lastForwardDirection;
        currentRightDirection = lastRightDirection;
    } else {
        currentForwardDirection = cameraPivotForward();
        currentRightDirection = mainCameraTransform ? mainCameraTransform->right() : playerTransformRight;
    }
}

/// A pile of crates is pushed, but no car, and nothing by who stands on a thing as loose.
static bool canBePushed(const ref<rigidBody>& body, const ref<sceneObject>& floor) {
    return isLoose(body) && body->mass() <= 30 && !(floor && isLoose(floor->get<rigidBody>()));
}
/// He goes along what stops him. Who runs straight against it, or into a corner, stands.
void playerController::checkObstacleToAvoidMovement() {
    obstacleToAvoidMovementFound = false;
    const vector3 way = normalized(isOnLockedRelativeMovement() ? lockedCameraMoveInput : moveInput);
    vector3 wall, next;
    if (way == vector3::zero) return;
    if (findObstacle(way, wall)) {
        const vector3 along = projectOnPlane(way, wall);
        obstacleToAvoidMovementFound = length(along) < 0.1f || findObstacle(normalized(along), next);
        currentMoveInput = projectOnPlane(currentMoveInput, wall);
    }
    if (treadsOnTheSpot(way)) obstacleToAvoidMovementFound = true;
    if (obstacleToAvoidMovementFound) currentMoveInput = {};
}
/// His legs run, and he gets nowhere: whatever it is that holds him, he stands until it is gone or he turns elsewhere.
bool playerController::treadsOnTheSpot(vector3 way) {
    const vector3 up = ground.currentPlayerUp, feet = ground.currentPlayerPosition;
    const auto isHeld = [&] { return treading.time > 0.2f; };
    const float slip = isHeld() ? 0.2f : 0.03f;             // out of a gap he slips back a little
    if (usedByAI || distance(feet, treading.at) > slip || dot(way, treading.way) < 0.97f) treading = {feet, way};
    if (!isHeld() && length(characterVelocity) > 1) treading.time += currentFixedUpdateDeltaTime;
    if (!isHeld()) return false;
    rayHit hit;
    const float thin = originalRadius * 0.9f, near = originalRadius - thin + 0.05f;
    const vector3 low = feet + up * originalRadius, high = feet + up * (currentHeight - originalRadius);
    const bool holds = findSolid(low, high, thin, way, hit, near, obstacleDetectionToAvoidMovementLayermask) && !canBePushed(hit.body, currentSurfaceBelowPlayer);
    if (!holds) treading = {feet, way};
    return holds;
}
/// What stops him on this way, and where it faces. It looks as high crouching as upright, or slopes and steps would stop who is low.
bool playerController::findObstacle(vector3 way, vector3& wall) const {
    const vector3 up = ground.currentPlayerUp, feet = ground.currentPlayerPosition, from = feet + up * (originalHeight * 0.5f + obstacleDetectionRaycastHeightOffset);
    const vector3 aside = playerTransformRight * obstacleDetectionRaycastDistanceRightAndLeft;
    const float reach = obstacleDetectionToAvoidMovementRaycastDistance;
    const layerMask seen = obstacleDetectionToAvoidMovementLayermask;
    const auto facing = [&](const rayHit& hit) { return normalized(projectOnPlane(hit.normal, up)); };
    rayHit hit;
    const auto blocked = [&](vector3 origin, vector3 there) { return findSolid(origin, there, hit, reach, seen) && !canBePushed(hit.body, currentSurfaceBelowPlayer); };
    const float thin = originalRadius * 0.9f, near = originalRadius - thin + 0.05f, step = stairsMaxValue + 0.02f + thin;
    const vector3 low = feet + up * step, high = feet + up * std::max(currentHeight - originalRadius, step);
    const auto touches = [&](vector3 there, float length, vector3 out = {}) {
        return findSolid(low + out, high + out, thin, there, hit, length, seen) && !canBePushed(hit.body, currentSurfaceBelowPlayer) && isTooSteep(hit.normal);
    };
    // Between two things that his body touches he is wedged, unless one only stands out of the other by less than half of him,
    // as a post does out of a wall: then he goes on along that.
    if (touches(way, near)) {
        const vector3 side = cross(up, facing(hit));
        for (vector3 sideways : {side, -side}) {
            if (dot(sideways, way) < -0.1f || !touches(sideways, originalRadius)) continue;
            const bool touchesBoth = hit.distance < near;
            const vector3 second = facing(hit), along = normalized(projectOnPlane(way, second));
            if (dot(along, way) > 0.1f && !touches(along, originalRadius * 1.5f, second * (originalRadius * 0.65f))) return wall = second, true;
            if (touchesBoth) return wall = -way, true;
        }
    }
    for (vector3 origin : {from + aside, from - aside})
        if (blocked(origin, way)) return wall = facing(hit), true;
    const bool isBeam = !crouching && findSolid(from + way * reach, up, hit, originalHeight * 0.45f, seen) && dot(hit.normal, up) < -0.7f;
    if (isBeam) return wall = -way, true;      // before his head

    rayHit floor;
    const bool isTooHigh = blocked(feet + up * (stairsMaxValue + 0.02f), way) && isTooSteep(hit.normal);
    if (!isTooHigh || findSolid(hit.point - way * 0.05f, -up, floor, stairsMaxValue, seen)) return false;
    return wall = facing(hit), true;           // a bench, not the next but one of some stairs
}

// Without an animator the body is pushed toward the velocity it should have.

void playerController::moveWithoutAnimator() {
    if (playerOnGround) moveOnGroundWithoutAnimator();
    else moveInAirWithoutAnimator();
}
void playerController::applyVelocityChange(vector3 target) {
    velocityChange = withLengthAtMost(target - mainRigidbody->velocity(), maxVelocityChange);
    mainRigidbody->addForce(velocityChange, forceMode::velocityChange);
}

void playerController::moveOnGroundWithoutAnimator() {
    if (!isMoving) currentMoveInput = {};
    chooseSpeedWithoutAnimator();
    const vector3 force = currentMoveInput * (noAnimatorSpeed * noAnimatorCurrentMovementSpeed * paceOf(*this));
    applyVelocityChange(projectOnPlane(force, playerTransformUp) * noAnimatorMovementSpeedMultiplier);
}
void playerController::chooseSpeedWithoutAnimator() {
    const bool forward = verticalInput >= 0;
    float& speed = noAnimatorCurrentMovementSpeed;
    if (!running) {
        if (crouching) speed = forward ? noAnimatorCrouchMovementSpeed : noAnimatorCrouchBackwardMovementSpeed;
        else if (std::fabs(verticalInput) > 0.5f && std::fabs(horizontalInput) > 0.5f) speed = forward ? noAnimatorStrafeMovementSpeed : noAnimatorStrafeBackwardMovementSpeed;
        else speed = forward ? noAnimatorWalkMovementSpeed : noAnimatorWalkBackwardMovementSpeed;
    } else if (!noAnimatorCanRun) stopRun();
    else if (!forward) {
        if (!noAnimatorCanRunBackwards) stopRun();
        else speed = crouching ? noAnimatorRunCrouchBackwardMovementSpeed : noAnimatorRunBackwardMovementSpeed;
    } else if (!crouching) speed = noAnimatorRunMovementSpeed;
    else if (crouchSlidingActive) updateCrouchSlidingSpeed();
    else speed = noAnimatorRunCrouchMovementSpeed;
}
void playerController::updateCrouchSlidingSpeed() {
    noAnimatorCurrentMovementSpeed = noAnimatorCrouchSlidingSpeed;
    if (keepCrouchSlidingOnInclinatedSurface && hitAngle > minInclinitaonSurfaceAngleToCrouchcSliding) {
        rayHit hit;
        const vector3 ahead = playerTransform->position() + playerTransformForward * 0.5f;
        if (findSolid(ahead, -playerTransformUp, hit, 1, layer) && std::fabs(heightOf(hit.point)) > 0.1f) lastTimeCrouchSlidingActive.set();
    }
    if (lastTimeCrouchSlidingActive.isOver(noAnimatorCrouchSlidingLerpDelay)) {
        currentNoAnimatorSlidingCrouchSpeed = lerp(currentNoAnimatorSlidingCrouchSpeed, noAnimatorRunCrouchMovementSpeed, gameTime().fixedStep * noAnimatorCrouchSlidingLerpSpeed);
        noAnimatorCurrentMovementSpeed = currentNoAnimatorSlidingCrouchSpeed;
    } else currentNoAnimatorSlidingCrouchSpeed = noAnimatorCrouchSlidingSpeed;
    if (lastTimeCrouchSlidingActive.isOver(noAnimatorCrouchSlidingDuration)) {
        stopCrouchSliding();
        if (getUpAfterCrouchSlidingEnd && crouching) crouch();
    }
}

void playerController::moveInAirWithoutAnimator() {
    if (std::exchange(externalForceOnAirActive, false)) {
        const float share = clamp01(currentFixedUpdateDeltaTime * externalForceOnAirControlValue);     // as with an animator
        return applyVelocityChange(lerp(mainRigidbody->velocity(), externalForceOnAirValue, share));
    }
    if (isWeightless() || wallRunningActive || gravityPowerActive || pauseAllPlayerDownForces) return;
    if (usingJetpack || flyModeActive || swimModeActive) return;
    float speed = noAnimatorAirSpeed;
    if (currentPosture == posture::slidingInAir) {
        speed = noAnimatorCrouchSlidingOnAirSpeed;
        if (useNoAnimatorCrouchSlidingDurationOnAir && lastTimeCrouchSlidingActive.isOver(noAnimatorCrouchSlidingDurationOnAir)) stopCrouchSliding();
    }
    applyVelocityChange(currentMoveInput * (speed * noAnimatorMovementSpeedMultiplier * paceOf(*this)) + project(currentVelocity, playerTransformUp));
}

// How the character moves now

bool playerController::isCharacterPulledDown() const {
    return !isGravityForcePaused() && !isWeightless() && !wallRunningActive && !pauseAllPlayerDownForces;
}
vector3 playerController::cameraPivotForward() const {
    // The rig carries heading and up; the pitch of the pivot must not slow the walk.
    return playerCameraTransform ? playerCameraTransform->forward() : playerTransformForward;
}
float playerController::heightOf(vector3 point) const { return dot(point - playerTransform->position(), playerTransformUp); }

// Other ways of moving

void playerController::setWallRunningActiveState(bool state) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setExternalForceActiveState(state);
}
void playerController::updateWallRunningState() {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->updateControllerBehavior();
}
void playerController::checkIfActivateWallRunningState() {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->checkIfActivateExternalForce();
}
void playerController::setWallRunningImpulseForce(vector3 forceAmount, bool useCameraDirection) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setExtraImpulseForce(forceAmount, useCameraDirection);
}
void playerController::setWallRunningEnabledState(bool state) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setExternalForceEnabledState(state);
}
