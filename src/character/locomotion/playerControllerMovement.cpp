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
    if (!gravityPowerActive && (inner->movesByAnimation() || !playerOnGround)) currentVelocity = mainRigidbody->velocity();
    inner->keepStride();

    inner->updateTurnAndForwardAmount();
    inner->updateFacing();
    inner->addExtraRotation();

    if (inner->movesByAnimation()) {
        inner->checkOnGround();
        if (crouchSlidingActive && playerOnGround) inner->updateCrouchSlidingSpeed();
        inner->updateAnimator();
    } else {
        playerOnGround ? inner->moveOnGroundWithoutAnimator() : inner->moveInAirWithoutAnimator();
        if (!gravityPowerActive) currentVelocity = mainRigidbody->velocity();
        inner->checkOnGround();
        if (usingAnimator && firstPersonActive) inner->updateAnimator();       // for others, who see him
    }
    if (playerOnGround) inner->updateOnGround();
    else inner->updateInAir();
    inner->updateHeldJump();

    inner->externalForceOnAirActive = false;   // one that found no air to act in must not wait for the next jump
    if (currentExternalControllerBehavior && !isHeld(held::gravity)) currentExternalControllerBehavior->updateControllerBehavior();

    if (!gravityPowerActive) {
        if (inner->movesByAnimation() || !playerOnGround) mainRigidbody->setVelocity(currentVelocity);
        if (std::exchange(inner->externalForceActive, false)) mainRigidbody->setVelocity(mainRigidbody->velocity() + inner->externalForceValue);
    }
    if (lockedCameraActive && isPlayerMovingOn2_5dWorld()) inner->stayOn2_5dPlane();
    if (useLandMark) updateLandMark();
}

/// The animation gives him his speed once a frame. A long one has several steps, and what he pushes has stopped him after the first.
void playerController::inside::keepStride() {
    const bool isFirst = std::exchange(frameOfStride, gameTime().frame) != gameTime().frame;
    if (isFirst) stride = his.currentVelocity;
    else if (his.playerOnGround && movesByAnimation()) his.currentVelocity = stride;
}

void playerController::inside::readAxes() {
    const bool isLed = his.usedByAI || his.playerNavMeshEnabled;
    if (!his.isSteered() || isLed || !his.playerInput) his.axisValues = {};
    else {
        his.axisValues = his.playerInput->getPlayerMovementAxis();
        his.horizontalInput = his.axisValues.x;
        his.verticalInput = his.axisValues.y;
    }
    if (!his.isSteered()) his.rawAxisValues = {};
    else if (his.playerInput) his.rawAxisValues = his.playerInput->getPushedWay();
}

void playerController::inside::chooseMoveVector() {
    if (his.playerCameraManager && (his.lockedCameraActive || his.playerNavMeshEnabled)) currentLockedCameraTransform = his.playerCameraManager->lockedMainCameraTransform;
    if (his.usedByAI || his.playerNavMeshEnabled) readNavigationInput();
    else {
        if (his.lockedCameraActive) chooseLockedCameraAxes();
        else chooseFreeCameraAxes();
        if (overrideMainCameraTransformActive && overrideMainCameraTransform) {
            currentForwardDirection = overrideMainCameraTransform->forward();
            currentRightDirection = overrideMainCameraTransform->right();
        }
        his.moveInput = (currentForwardDirection * his.verticalInput + currentRightDirection * his.horizontalInput) * his.walkSpeed;
    }
    his.currentMoveInput = his.moveInput;
}

/// Behind a menu an act goes on, and so does the way to it.
bool playerController::inside::heedsMover() const { return his.isSteered() || (his.mainPlayerActionSystem && his.mainPlayerActionSystem->isPlayerWalkingToDirectionActive()); }
/// Who is moved by AI or by a click on the ground brings its move vector along. Its axes are those of the level it walks on.
/// Held, it comes to rest as its last inputs do.
void playerController::inside::readNavigationInput() {
    his.moveInput = heedsMover() ? navMeshMoveInput : withLengthAtMost(his.moveInput, length(vector2{his.horizontalInput, his.verticalInput}));
    const vector3 level = rotation::between(his.currentNormal, vector3::up) * his.moveInput;
    const vector2 axes{level.x, level.z};
    if (his.playerInput) {  // so that others who ask the input see the same axes
        his.playerInput->overrideInputValues(axes, true);
        his.axisValues = his.playerInput->getPlayerMovementAxisWithoutCheckingEnabled();
        his.rawAxisValues = his.playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled();
    } else his.axisValues = his.rawAxisValues = axes;

    if (!his.isPlayerAiming() && !AIStrafeModeActive) {
        his.horizontalInput = axes.x;
        his.verticalInput = axes.y;
    } else if (!AIEnableInputMovementOnStrafe) {
        his.horizontalInput = 0;
        his.verticalInput = length(his.moveInput);
    } else {
        const vector3 local = his.playerTransform->directionToLocal(his.moveInput);
        his.horizontalInput = local.x;
        his.verticalInput = local.z;
    }
}

void playerController::inside::chooseLockedCameraAxes() {
    const vector3 cameraForward = currentLockedCameraTransform ? currentLockedCameraTransform->forward() : vector3::forward;
    const vector3 cameraRight = currentLockedCameraTransform ? currentLockedCameraTransform->right() : vector3::right;
    if (his.isPlayerMovingOn2_5dWorld()) {
        currentForwardDirection = {};
        currentRightDirection = cameraRight;
        return;
    }
    if (!his.canMoveWhileAimLockedCamera && his.isPlayerAiming()) his.resetPlayerControllerInput();
    if (his.useTankControls) {
        currentForwardDirection = playerTransformForward;
        currentRightDirection = his.playerOnGround ? playerTransformRight : vector3();     // elsewhere nothing but his legs keeps him from drifting as he turns
    } else if (his.isPlayerLookingAtTarget() && his.playerOnGround) {
        currentForwardDirection = cameraPivotForward();
        currentRightDirection = his.mainCameraTransform->right();
    } else {
        currentForwardDirection = cameraForward;
        currentRightDirection = cameraRight;
    }
}

void playerController::inside::chooseFreeCameraAxes() {
    const bool mayMoveWhileAiming = his.firstPersonActive ? his.canMoveWhileAimFirstPerson : his.canMoveWhileAimThirdPerson;
    if (his.isPlayerAiming() && !his.usingFreeFireMode && !mayMoveWhileAiming) his.resetPlayerControllerInput();

    if (checkCameraDirectionFromLockedToFree) {  // a held stick keeps its meaning until it is let go or pushed anew
        const bool rawInput = his.isPlayerUsingInput();
        if (!his.isPlayerMoving(0.6f) && !rawInput) inputNotPressed = true;
        if (inputNotPressed && (rawInput || (his.horizontalInput == 0 && his.verticalInput == 0))) inputNotPressed = checkCameraDirectionFromLockedToFree = false;
        if (currentLockedCameraTransform) {
            currentForwardDirection = currentLockedCameraTransform->forward();
            currentRightDirection = currentLockedCameraTransform->right();
        }
    } else if (his.ignoreCameraDirectionOnMovement) {
        currentForwardDirection = lastForwardDirection;
        currentRightDirection = lastRightDirection;
    } else {
        currentForwardDirection = cameraPivotForward();
        currentRightDirection = his.mainCameraTransform ? his.mainCameraTransform->right() : playerTransformRight;
    }
}

/// A pile of crates is pushed, but no car, and nothing by who stands on a thing as loose.
static bool canBePushed(const ref<rigidBody>& body, const ref<sceneObject>& floor) {
    return isLoose(body) && body->mass() <= 30 && !(floor && isLoose(floor->get<rigidBody>()));
}
/// He goes along what stops him. Who runs straight against it, or into a corner, stands.
void playerController::checkObstacleToAvoidMovement() {
    obstacleToAvoidMovementFound = false;
    const vector3 way = normalized(inner->isOnLockedRelativeMovement() ? inner->lockedCameraMoveInput : moveInput);
    vector3 wall, next;
    if (way == vector3::zero) return;
    if (inner->findObstacle(way, wall)) {
        const vector3 along = projectOnPlane(way, wall);
        obstacleToAvoidMovementFound = length(along) < 0.1f || inner->findObstacle(normalized(along), next);
        currentMoveInput = projectOnPlane(currentMoveInput, wall);
    }
    if (inner->treadsOnTheSpot(way)) obstacleToAvoidMovementFound = true;
    if (obstacleToAvoidMovementFound) currentMoveInput = {};
}
/// His legs run, and he gets nowhere: whatever it is that holds him, he stands until it is gone or he turns elsewhere.
bool playerController::inside::treadsOnTheSpot(vector3 way) {
    const vector3 up = ground.currentPlayerUp, feet = ground.currentPlayerPosition;
    const auto isHeld = [&] { return treading.time > 0.2f; };
    const float slip = isHeld() ? 0.2f : 0.03f;             // out of a gap he slips back a little
    if (his.usedByAI || distance(feet, treading.at) > slip || dot(way, treading.way) < 0.97f) treading = {feet, way};
    if (!isHeld() && length(his.characterVelocity) > 1) treading.time += currentFixedUpdateDeltaTime;
    if (!isHeld()) return false;
    rayHit hit;
    const float thin = originalRadius * 0.9f, near = originalRadius - thin + 0.05f;
    const vector3 low = feet + up * originalRadius, high = feet + up * (his.currentHeight - originalRadius);
    const bool holds = findSolid(low, high, thin, way, hit, near, his.obstacleDetectionToAvoidMovementLayermask) && !canBePushed(hit.body, his.currentSurfaceBelowPlayer);
    if (!holds) treading = {feet, way};
    return holds;
}
/// What stops him on this way, and where it faces. It looks as high crouching as upright, or slopes and steps would stop who is low.
bool playerController::inside::findObstacle(vector3 way, vector3& wall) const {
    const vector3 up = ground.currentPlayerUp, feet = ground.currentPlayerPosition, from = feet + up * (his.originalHeight * 0.5f + his.obstacleDetectionRaycastHeightOffset);
    const vector3 aside = playerTransformRight * his.obstacleDetectionRaycastDistanceRightAndLeft;
    const float reach = his.obstacleDetectionToAvoidMovementRaycastDistance;
    const layerMask seen = his.obstacleDetectionToAvoidMovementLayermask;
    const auto facing = [&](const rayHit& hit) { return normalized(projectOnPlane(hit.normal, up)); };
    rayHit hit;
    const auto blocked = [&](vector3 origin, vector3 there) { return findSolid(origin, there, hit, reach, seen) && !canBePushed(hit.body, his.currentSurfaceBelowPlayer); };
    const float thin = originalRadius * 0.9f, near = originalRadius - thin + 0.05f, step = his.stairsMaxValue + 0.02f + thin;
    const vector3 low = feet + up * step, high = feet + up * std::max(his.currentHeight - originalRadius, step);
    const auto touches = [&](vector3 there, float length, vector3 out = {}) {
        return findSolid(low + out, high + out, thin, there, hit, length, seen) && !canBePushed(hit.body, his.currentSurfaceBelowPlayer) && isTooSteep(hit.normal);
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
    const bool isBeam = !his.crouching && findSolid(from + way * reach, up, hit, his.originalHeight * 0.45f, seen) && dot(hit.normal, up) < -0.7f;
    if (isBeam) return wall = -way, true;      // before his head

    rayHit floor;
    const bool isTooHigh = blocked(feet + up * (his.stairsMaxValue + 0.02f), way) && isTooSteep(hit.normal);
    if (!isTooHigh || findSolid(hit.point - way * 0.05f, -up, floor, his.stairsMaxValue, seen)) return false;
    return wall = facing(hit), true;           // a bench, not the next but one of some stairs
}

// Without an animator the body is pushed toward the velocity it should have.

void playerController::inside::applyVelocityChange(vector3 target) {
    his.velocityChange = withLengthAtMost(target - his.mainRigidbody->velocity(), his.maxVelocityChange);
    his.mainRigidbody->addForce(his.velocityChange, forceMode::velocityChange);
}

void playerController::inside::moveOnGroundWithoutAnimator() {
    if (!his.isMoving) his.currentMoveInput = {};
    chooseSpeedWithoutAnimator();
    const vector3 force = his.currentMoveInput * (his.noAnimatorSpeed * noAnimatorCurrentMovementSpeed * pace());
    applyVelocityChange(projectOnPlane(force, playerTransformUp) * his.noAnimatorMovementSpeedMultiplier);
}
void playerController::inside::chooseSpeedWithoutAnimator() {
    const bool forward = his.verticalInput >= 0;
    float& speed = noAnimatorCurrentMovementSpeed;
    if (!his.running) {
        if (his.crouching) speed = forward ? his.noAnimatorCrouchMovementSpeed : his.noAnimatorCrouchBackwardMovementSpeed;
        else if (std::fabs(his.verticalInput) > 0.5f && std::fabs(his.horizontalInput) > 0.5f) speed = forward ? his.noAnimatorStrafeMovementSpeed : his.noAnimatorStrafeBackwardMovementSpeed;
        else speed = forward ? his.noAnimatorWalkMovementSpeed : his.noAnimatorWalkBackwardMovementSpeed;
    } else if (!his.noAnimatorCanRun) his.stopRun();
    else if (!forward) {
        if (!his.noAnimatorCanRunBackwards) his.stopRun();
        else speed = his.crouching ? his.noAnimatorRunCrouchBackwardMovementSpeed : his.noAnimatorRunBackwardMovementSpeed;
    } else if (!his.crouching) speed = his.noAnimatorRunMovementSpeed;
    else if (his.crouchSlidingActive) updateCrouchSlidingSpeed();
    else speed = his.noAnimatorRunCrouchMovementSpeed;
}
void playerController::inside::updateCrouchSlidingSpeed() {
    noAnimatorCurrentMovementSpeed = his.noAnimatorCrouchSlidingSpeed;
    if (his.keepCrouchSlidingOnInclinatedSurface && his.hitAngle > his.minInclinitaonSurfaceAngleToCrouchcSliding) {
        rayHit hit;
        const vector3 ahead = his.playerTransform->position() + playerTransformForward * 0.5f;
        if (findSolid(ahead, -playerTransformUp, hit, 1, his.layer) && std::fabs(heightOf(hit.point)) > 0.1f) lastTimeCrouchSlidingActive.set();
    }
    if (lastTimeCrouchSlidingActive.isOver(his.noAnimatorCrouchSlidingLerpDelay)) {
        currentNoAnimatorSlidingCrouchSpeed = lerp(currentNoAnimatorSlidingCrouchSpeed, his.noAnimatorRunCrouchMovementSpeed, gameTime().fixedStep * his.noAnimatorCrouchSlidingLerpSpeed);
        noAnimatorCurrentMovementSpeed = currentNoAnimatorSlidingCrouchSpeed;
    } else currentNoAnimatorSlidingCrouchSpeed = his.noAnimatorCrouchSlidingSpeed;
    if (lastTimeCrouchSlidingActive.isOver(his.noAnimatorCrouchSlidingDuration)) {
        his.stopCrouchSliding();
        if (his.getUpAfterCrouchSlidingEnd && his.crouching) his.crouch();
    }
}

void playerController::inside::moveInAirWithoutAnimator() {
    if (externalForceOnAirActive) {
        const float share = clamp01(currentFixedUpdateDeltaTime * externalForceOnAirControlValue);     // as with an animator
        return applyVelocityChange(lerp(his.mainRigidbody->velocity(), externalForceOnAirValue, share));
    }
    if (isWeightless() || his.wallRunningActive || his.gravityPowerActive || his.pauseAllPlayerDownForces) return;
    if (his.usingJetpack || his.flyModeActive || his.swimModeActive) return;
    float speed = his.noAnimatorAirSpeed;
    if (currentPosture == posture::slidingInAir) {
        speed = his.noAnimatorCrouchSlidingOnAirSpeed;
        if (his.useNoAnimatorCrouchSlidingDurationOnAir && lastTimeCrouchSlidingActive.isOver(his.noAnimatorCrouchSlidingDurationOnAir)) his.stopCrouchSliding();
    }
    applyVelocityChange(his.currentMoveInput * (speed * his.noAnimatorMovementSpeedMultiplier * pace()) + project(his.currentVelocity, playerTransformUp));
}

// How the character moves now

bool playerController::inside::isCharacterPulledDown() const {
    return !his.isGravityForcePaused() && !isWeightless() && !his.wallRunningActive && !his.pauseAllPlayerDownForces;
}
vector3 playerController::getCurrentForwardDirection() const { return inner->currentForwardDirection; }
vector3 playerController::getCurrentRightDirection() const { return inner->currentRightDirection; }
vector3 playerController::inside::cameraPivotForward() const {
    // The rig carries heading and up; the pitch of the pivot must not slow the walk.
    return his.playerCameraTransform ? his.playerCameraTransform->forward() : playerTransformForward;
}
float playerController::inside::heightOf(vector3 point) const { return dot(point - his.playerTransform->position(), playerTransformUp); }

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
