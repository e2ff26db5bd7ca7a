// The physics step: from the movement axes to the velocity of the body.
#include "abilities/powers/otherPowers.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/inside/playerController.h"
#include "input/playerInputManager.h"
#include "platform/physics/queries.h"

void playerController::step() {
    if (!mainRigidbody) return;  // nothing to move
    inner->currentFixedUpdateDeltaTime = getCurrentDeltaTime();
    inner->playerTransformUp = playerTransform->up();
    inner->playerTransformForward = playerTransform->forward();
    inner->playerTransformRight = playerTransform->right();

    inner->readAxes();
    inner->chooseMoveVector();
    if (useObstacleDetectionToAvoidMovement && playerOnGround) checkObstacleToAvoidMovement();
    isMoving = isPlayerMoving(0.1f);
    currentMoveInput = withLengthAtMost(currentMoveInput, 1);
    if (!gravityPowerActive && (inner->movesWithAnimator() || !playerOnGround)) currentVelocity = mainRigidbody->velocity();
    inner->keepFrameVelocity();

    inner->updateTurnAndForwardAmount();
    inner->turnBodyWithCamera();
    inner->turnToMoveDirection();

    if (inner->movesWithAnimator()) {
        inner->checkOnGround();
        if (crouchSlidingActive && playerOnGround) inner->updateCrouchSlide();
        inner->updateAnimator();
    } else {
        playerOnGround ? inner->moveOnGroundWithoutAnimator() : inner->moveInAirWithoutAnimator();
        if (!gravityPowerActive) currentVelocity = mainRigidbody->velocity();
        inner->checkOnGround();
        if (usingAnimator && firstPersonActive) inner->updateAnimator();  // for others, who see him
    }
    if (playerOnGround) inner->updateWhileGrounded();
    else inner->updateInAir();
    inner->extendJump();

    inner->externalForceOnAirActive = false;  // one that found no air to act in must not wait for the next jump
    if (currentExternalControllerBehavior && !isHeld(held::gravity)) currentExternalControllerBehavior->updateControllerBehavior();

    if (!gravityPowerActive) {
        if (inner->movesWithAnimator() || !playerOnGround) mainRigidbody->setVelocity(currentVelocity);
        if (std::exchange(inner->externalForceActive, false))
            mainRigidbody->setVelocity(mainRigidbody->velocity() + inner->externalForceValue);
    }
    if (lockedCameraActive && isPlayerMovingOn2_5dWorld()) inner->stayOn2_5dPlane();
    if (useLandMark) updateLandMark();
}

/// The animation gives him his speed once a frame. A long frame has several steps, and what he pushes stops him in the first.
void playerController::internals::keepFrameVelocity() {
    const bool isFirstStep = std::exchange(lastStepFrame, gameTime().frame) != gameTime().frame;
    if (isFirstStep) frameVelocity = owner.currentVelocity;
    else if (owner.playerOnGround && movesWithAnimator()) owner.currentVelocity = frameVelocity;
}

void playerController::internals::readAxes() {
    const bool isAIControlled = owner.usedByAI || owner.playerNavMeshEnabled;
    if (!owner.acceptsMoveInput() || isAIControlled || !owner.playerInput) owner.axisValues = {};
    else {
        owner.axisValues = owner.playerInput->getPlayerMovementAxis();
        owner.horizontalInput = owner.axisValues.x;
        owner.verticalInput = owner.axisValues.y;
    }
    if (!owner.acceptsMoveInput()) owner.rawAxisValues = {};
    else if (owner.playerInput) owner.rawAxisValues = owner.playerInput->getMoveInput();
}

void playerController::internals::chooseMoveVector() {
    if (owner.playerCameraManager && (owner.lockedCameraActive || owner.playerNavMeshEnabled))
        currentLockedCameraTransform = owner.playerCameraManager->lockedMainCameraTransform;
    if (owner.usedByAI || owner.playerNavMeshEnabled) readNavigationInput();
    else {
        if (owner.lockedCameraActive) chooseLockedCameraDirections();
        else chooseFreeCameraDirections();
        if (overrideMainCameraTransformActive && overrideMainCameraTransform) {
            currentForwardDirection = overrideMainCameraTransform->forward();
            currentRightDirection = overrideMainCameraTransform->right();
        }
        owner.moveInput = (currentForwardDirection * owner.verticalInput + currentRightDirection * owner.horizontalInput) * owner.walkSpeed;
    }
    owner.currentMoveInput = owner.moveInput;
}

/// Behind a menu an action goes on, and so does the way to it.
bool playerController::internals::acceptsNavigationInput() const {
    return owner.acceptsMoveInput() || (owner.mainPlayerActionSystem && owner.mainPlayerActionSystem->isPlayerWalkingToDirectionActive());
}

/// Who is moved by AI or by a click on the ground brings its move vector along. Its axes are those of the level it walks on.
/// Held, it comes to rest as its last inputs do.
void playerController::internals::readNavigationInput() {
    owner.moveInput = acceptsNavigationInput()
            ? navMeshMoveInput
            : withLengthAtMost(owner.moveInput, length(vector2{owner.horizontalInput, owner.verticalInput}));
    const vector3 levelInput = rotation::between(owner.currentNormal, vector3::up) * owner.moveInput;
    const vector2 axes{levelInput.x, levelInput.z};
    const bool isLed = owner.usedByAI || acceptsNavigationInput();  // else he may steer something
    if (owner.playerInput) owner.playerInput->overrideInputValues(axes, isLed);
    if (owner.playerInput && isLed) {  // so that others who ask the input see the same axes
        owner.axisValues = owner.playerInput->getPlayerMovementAxisWithoutCheckingEnabled();
        owner.rawAxisValues = owner.playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled();
    } else owner.axisValues = owner.rawAxisValues = axes;

    if (!owner.isPlayerAiming() && !AIStrafeModeActive) {
        owner.horizontalInput = axes.x;
        owner.verticalInput = axes.y;
    } else if (!AIEnableInputMovementOnStrafe) {
        owner.horizontalInput = 0;
        owner.verticalInput = length(owner.moveInput);
    } else {
        const vector3 local = owner.playerTransform->directionToLocal(owner.moveInput);
        owner.horizontalInput = local.x;
        owner.verticalInput = local.z;
    }
}

void playerController::internals::chooseLockedCameraDirections() {
    const vector3 cameraForward = currentLockedCameraTransform ? currentLockedCameraTransform->forward() : vector3::forward;
    const vector3 cameraRight = currentLockedCameraTransform ? currentLockedCameraTransform->right() : vector3::right;
    if (owner.isPlayerMovingOn2_5dWorld()) {
        currentForwardDirection = {};
        currentRightDirection = cameraRight;
        return;
    }
    if (!owner.canMoveWhileAimLockedCamera && owner.isPlayerAiming()) owner.resetPlayerControllerInput();
    if (owner.useTankControls) {
        currentForwardDirection = playerTransformForward;
        // in the air it would make him drift as he turns
        currentRightDirection = owner.playerOnGround ? playerTransformRight : vector3();
    } else if (owner.isPlayerLookingAtTarget() && owner.playerOnGround) {
        currentForwardDirection = cameraRigForward();
        currentRightDirection = owner.mainCameraTransform->right();
    } else {
        currentForwardDirection = cameraForward;
        currentRightDirection = cameraRight;
    }
}

void playerController::internals::chooseFreeCameraDirections() {
    const bool mayMoveWhileAiming = owner.firstPersonActive ? owner.canMoveWhileAimFirstPerson : owner.canMoveWhileAimThirdPerson;
    if (owner.isPlayerAiming() && !owner.usingFreeFireMode && !mayMoveWhileAiming) owner.resetPlayerControllerInput();

    if (checkCameraDirectionFromLockedToFree) {  // a held stick keeps its meaning until it is let go or pushed anew
        const bool hasRawInput = owner.isPlayerUsingInput();
        if (!owner.isPlayerMoving(0.6f) && !hasRawInput) inputNotPressed = true;
        if (inputNotPressed && (hasRawInput || (owner.horizontalInput == 0 && owner.verticalInput == 0)))
            inputNotPressed = checkCameraDirectionFromLockedToFree = false;
        if (currentLockedCameraTransform) {
            currentForwardDirection = currentLockedCameraTransform->forward();
            currentRightDirection = currentLockedCameraTransform->right();
        }
    } else if (owner.ignoreCameraDirectionOnMovement) {
        currentForwardDirection = lastForwardDirection;
        currentRightDirection = lastRightDirection;
    } else {
        currentForwardDirection = cameraRigForward();
        currentRightDirection = owner.mainCameraTransform ? owner.mainCameraTransform->right() : playerTransformRight;
    }
}

/// Light loose things, unless he stands on one himself.
static bool canBePushed(const ref<rigidBody>& body, const ref<sceneObject>& floor) {
    return isDynamic(body) && body->mass() <= 30 && !(floor && isDynamic(floor->get<rigidBody>()));
}

/// He goes along what stops him. Who runs straight against it, or into a corner, stands.
void playerController::checkObstacleToAvoidMovement() {
    obstacleToAvoidMovementFound = false;
    const vector3 direction = normalized(inner->movesRelativeToLockedCamera() ? inner->lockedCameraMoveInput : moveInput);
    vector3 wallNormal, nextNormal;
    if (direction == vector3::zero) return;
    if (inner->findObstacle(direction, wallNormal)) {
        const vector3 along = projectOnPlane(direction, wallNormal);
        obstacleToAvoidMovementFound = length(along) < 0.1f || inner->findObstacle(normalized(along), nextNormal);
        currentMoveInput = projectOnPlane(currentMoveInput, wallNormal);
    }
    if (inner->checkIfStuck(direction)) obstacleToAvoidMovementFound = true;
    if (obstacleToAvoidMovementFound) currentMoveInput = {};
}

/// His legs run, and he gets nowhere: whatever it is that holds him, he stands until it is gone or he turns elsewhere.
bool playerController::internals::checkIfStuck(vector3 direction) {
    const vector3 up = ground.currentPlayerUp, feet = ground.currentPlayerPosition;
    const auto hasStalled = [&] { return stuckCheck.stalledTime > 0.2f; };
    const float tolerance = hasStalled() ? 0.2f : 0.03f;  // out of a gap he slips back a little
    if (owner.usedByAI || distance(feet, stuckCheck.position) > tolerance || dot(direction, stuckCheck.direction) < 0.97f)
        stuckCheck = {feet, direction};
    if (!hasStalled() && length(owner.characterVelocity) > 1) stuckCheck.stalledTime += currentFixedUpdateDeltaTime;
    if (!hasStalled()) return false;
    rayHit hit;
    const float castRadius = originalRadius * 0.9f, contactDistance = originalRadius - castRadius + 0.05f;
    const vector3 low = feet + up * originalRadius, high = feet + up * (owner.currentHeight - originalRadius);
    const bool isBlocked =
            findSolid(low, high, castRadius, direction, hit, contactDistance, owner.obstacleDetectionToAvoidMovementLayermask)
            && !canBePushed(hit.body, owner.currentSurfaceBelowPlayer);
    if (!isBlocked) stuckCheck = {feet, direction};
    return isBlocked;
}

/// What stops him on this way, and where it faces. Crouching, he looks as high as upright, or slopes and steps would stop him.
bool playerController::internals::findObstacle(vector3 direction, vector3& wallNormal) const {
    const vector3 up = ground.currentPlayerUp, feet = ground.currentPlayerPosition,
                  from = feet + up * (owner.originalHeight * 0.5f + owner.obstacleDetectionRaycastHeightOffset);
    const vector3 aside = playerTransformRight * owner.obstacleDetectionRaycastDistanceRightAndLeft;
    const float maxDistance = owner.obstacleDetectionToAvoidMovementRaycastDistance;
    const layerMask layers = owner.obstacleDetectionToAvoidMovementLayermask;
    const auto normalOf = [&](const rayHit& hit) { return normalized(projectOnPlane(hit.normal, up)); };
    rayHit hit;
    const auto blocked = [&](vector3 origin, vector3 toward) {
        return findSolid(origin, toward, hit, maxDistance, layers) && !canBePushed(hit.body, owner.currentSurfaceBelowPlayer);
    };
    const float castRadius = originalRadius * 0.9f, contactDistance = originalRadius - castRadius + 0.05f,
                lowCenterHeight = owner.stairsMaxValue + 0.02f + castRadius;
    const vector3 low = feet + up * lowCenterHeight, high = feet + up * std::max(owner.currentHeight - originalRadius, lowCenterHeight);
    const auto touches = [&](vector3 toward, float length, vector3 offset = {}) {
        return findSolid(low + offset, high + offset, castRadius, toward, hit, length, layers)
                && !canBePushed(hit.body, owner.currentSurfaceBelowPlayer) && isTooSteep(hit.normal);
    };
    // Between two things that his body touches he is wedged, unless one only stands out of the other by less than half of him,
    // as a post does out of a wall: then he goes on along that.
    if (touches(direction, contactDistance)) {
        const vector3 side = cross(up, normalOf(hit));
        for (vector3 sideways : {side, -side}) {
            if (dot(sideways, direction) < -0.1f || !touches(sideways, originalRadius)) continue;
            const bool touchesBoth = hit.distance < contactDistance;
            const vector3 secondNormal = normalOf(hit), along = normalized(projectOnPlane(direction, secondNormal));
            if (dot(along, direction) > 0.1f && !touches(along, originalRadius * 1.5f, secondNormal * (originalRadius * 0.65f)))
                return wallNormal = secondNormal, true;
            if (touchesBoth) return wallNormal = -direction, true;
        }
    }
    for (vector3 origin : {from + aside, from - aside})
        if (blocked(origin, direction)) return wallNormal = normalOf(hit), true;
    const bool isBeam = !owner.crouching && findSolid(from + direction * maxDistance, up, hit, owner.originalHeight * 0.45f, layers)
            && dot(hit.normal, up) < -0.7f;
    if (isBeam) return wallNormal = -direction, true;  // before his head

    rayHit floor;
    const bool isTooHigh = blocked(feet + up * (owner.stairsMaxValue + 0.02f), direction) && isTooSteep(hit.normal);
    if (!isTooHigh || findSolid(hit.point - direction * 0.05f, -up, floor, owner.stairsMaxValue, layers)) return false;
    return wallNormal = normalOf(hit), true;  // a bench, not the second step of some stairs
}

// Without an animator the body is pushed toward the velocity it should have.

void playerController::internals::approachVelocity(vector3 target) {
    owner.velocityChange = withLengthAtMost(target - owner.mainRigidbody->velocity(), owner.maxVelocityChange);
    owner.mainRigidbody->addForce(owner.velocityChange, forceMode::velocityChange);
}

void playerController::internals::moveOnGroundWithoutAnimator() {
    if (!owner.isMoving) owner.currentMoveInput = {};
    chooseSpeedWithoutAnimator();
    const vector3 wantedVelocity = owner.currentMoveInput * (owner.noAnimatorSpeed * noAnimatorCurrentMovementSpeed * bulletTimeFactor());
    approachVelocity(projectOnPlane(wantedVelocity, playerTransformUp) * owner.noAnimatorMovementSpeedMultiplier);
}

void playerController::internals::chooseSpeedWithoutAnimator() {
    const bool movesForward = owner.verticalInput >= 0;
    float& speed = noAnimatorCurrentMovementSpeed;
    if (!owner.running) {
        if (owner.crouching) speed = movesForward ? owner.noAnimatorCrouchMovementSpeed : owner.noAnimatorCrouchBackwardMovementSpeed;
        else if (std::fabs(owner.verticalInput) > 0.5f && std::fabs(owner.horizontalInput) > 0.5f)
            speed = movesForward ? owner.noAnimatorStrafeMovementSpeed : owner.noAnimatorStrafeBackwardMovementSpeed;
        else speed = movesForward ? owner.noAnimatorWalkMovementSpeed : owner.noAnimatorWalkBackwardMovementSpeed;
    } else if (!owner.noAnimatorCanRun) owner.stopRun();
    else if (!movesForward) {
        if (!owner.noAnimatorCanRunBackwards) owner.stopRun();
        else speed = owner.crouching ? owner.noAnimatorRunCrouchBackwardMovementSpeed : owner.noAnimatorRunBackwardMovementSpeed;
    } else if (!owner.crouching) speed = owner.noAnimatorRunMovementSpeed;
    else if (owner.crouchSlidingActive) updateCrouchSlide();
    else speed = owner.noAnimatorRunCrouchMovementSpeed;
}

void playerController::internals::updateCrouchSlide() {
    noAnimatorCurrentMovementSpeed = owner.noAnimatorCrouchSlidingSpeed;
    if (owner.keepCrouchSlidingOnInclinatedSurface && owner.hitAngle > owner.minInclinitaonSurfaceAngleToCrouchcSliding) {
        rayHit hit;
        const vector3 ahead = owner.playerTransform->position() + playerTransformForward * 0.5f;
        if (findSolid(ahead, -playerTransformUp, hit, 1, owner.layer) && std::fabs(heightAboveFeet(hit.point)) > 0.1f)
            lastTimeCrouchSlidingActive.setToNow();
    }
    if (lastTimeCrouchSlidingActive.hasElapsed(owner.noAnimatorCrouchSlidingLerpDelay)) {
        currentNoAnimatorSlidingCrouchSpeed = lerp(currentNoAnimatorSlidingCrouchSpeed, owner.noAnimatorRunCrouchMovementSpeed,
                gameTime().fixedStep * owner.noAnimatorCrouchSlidingLerpSpeed);
        noAnimatorCurrentMovementSpeed = currentNoAnimatorSlidingCrouchSpeed;
    } else currentNoAnimatorSlidingCrouchSpeed = owner.noAnimatorCrouchSlidingSpeed;
    if (lastTimeCrouchSlidingActive.hasElapsed(owner.noAnimatorCrouchSlidingDuration)) {
        owner.stopCrouchSliding();
        if (owner.getUpAfterCrouchSlidingEnd && owner.crouching) owner.crouch();
    }
}

void playerController::internals::moveInAirWithoutAnimator() {
    if (externalForceOnAirActive) {
        const float lerpFactor = clamp01(currentFixedUpdateDeltaTime * externalForceOnAirControlValue);  // as with an animator
        return approachVelocity(lerp(owner.mainRigidbody->velocity(), externalForceOnAirValue, lerpFactor));
    }
    if (isWeightless() || owner.wallRunningActive || owner.gravityPowerActive || owner.pauseAllPlayerDownForces) return;
    if (owner.usingJetpack || owner.flyModeActive || owner.swimModeActive) return;
    float speed = owner.noAnimatorAirSpeed;
    if (currentPosture == posture::slidingInAir) {
        speed = owner.noAnimatorCrouchSlidingOnAirSpeed;
        if (owner.useNoAnimatorCrouchSlidingDurationOnAir
                && lastTimeCrouchSlidingActive.hasElapsed(owner.noAnimatorCrouchSlidingDurationOnAir))
            owner.stopCrouchSliding();
    }
    approachVelocity(owner.currentMoveInput * (speed * owner.noAnimatorMovementSpeedMultiplier * bulletTimeFactor())
            + project(owner.currentVelocity, playerTransformUp));
}

// How the character moves now

bool playerController::internals::isPulledByGravity() const {
    return !owner.isGravityForcePaused() && !isWeightless() && !owner.wallRunningActive && !owner.pauseAllPlayerDownForces;
}

vector3 playerController::getCurrentForwardDirection() const { return inner->currentForwardDirection; }

vector3 playerController::getCurrentRightDirection() const { return inner->currentRightDirection; }

vector3 playerController::internals::cameraRigForward() const {
    // The rig carries heading and up; the pitch of the pivot must not slow the walk.
    return owner.playerCameraTransform ? owner.playerCameraTransform->forward() : playerTransformForward;
}

float playerController::internals::heightAboveFeet(vector3 point) const {
    return dot(point - owner.playerTransform->position(), playerTransformUp);
}

// Other ways of moving

void playerController::setWallRunningActiveState(bool state) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior)
        wallRunningExternalControllerBehavior->setExternalForceActiveState(state);
}

void playerController::updateWallRunningState() {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->updateControllerBehavior();
}

void playerController::checkIfActivateWallRunningState() {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->checkIfActivateExternalForce();
}

void playerController::setWallRunningImpulseForce(vector3 forceAmount, bool useCameraDirection) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior)
        wallRunningExternalControllerBehavior->setExtraImpulseForce(forceAmount, useCameraDirection);
}

void playerController::setWallRunningEnabledState(bool state) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior)
        wallRunningExternalControllerBehavior->setExternalForceEnabledState(state);
}
