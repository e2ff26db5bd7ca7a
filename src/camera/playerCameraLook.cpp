// Turning with the player's look, and by itself.
#include "abilities/powers/otherPowers.h"
#include "blocks/lookInput.h"
#include "camera/inside/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "platform/input/devices.h"
#include "weapons/manager/playerWeaponsManager.h"

// Look input turns a two-part rig: yaw goes to playerCameraTransform, pitch to
// pivotCameraTransform. readLookInput fills horizontalInput, verticalInput and mouseMotion from
// the player, a locked target or navigation; clampLookAngle turns them into lookAngle; turnRig
// applies that to the transforms, so each step needs the one before. lookAngle.x is the yaw of a
// single step, while lookAngle.y is a lasting pitch, positive downward. The current rotation
// speeds are copies, refreshed here after a change of view or speed.
void playerCamera::checkCurrentRotationSpeed() {
    currentVerticalRotationSpeed = firstPersonActive ? firstPersonVerticalRotationSpeed : thirdPersonVerticalRotationSpeed;
    currentHorizontalRotationSpeed = firstPersonActive ? firstPersonHorizontalRotationSpeed : thirdPersonHorizontalRotationSpeed;
}

// Writes the pair of the active view and leaves the other alone. clampLookAngle reads the current
// copies, so new values count once checkCurrentRotationSpeed has run.
void playerCamera::changeRotationSpeedValue(float newVerticalRotationValue, float newHorizontalRotationValue) {
    (firstPersonActive ? firstPersonVerticalRotationSpeed : thirdPersonVerticalRotationSpeed) = newVerticalRotationValue;
    (firstPersonActive ? firstPersonHorizontalRotationSpeed : thirdPersonHorizontalRotationSpeed) = newHorizontalRotationValue;
}

void playerCamera::setOriginalRotationSpeed() {
    std::tie(firstPersonVerticalRotationSpeed, firstPersonHorizontalRotationSpeed, thirdPersonVerticalRotationSpeed,
            thirdPersonHorizontalRotationSpeed) = inner->originalRotationSpeeds;
}

void playerCamera::onGroundOrOnAir(bool isOnGround) { onGround = isOnGround; }

// Look input of this frame

void playerCamera::internals::readLookInput() {
    const bool bodyTurns = rig.gravityManager && rig.gravityManager->rotating;
    // Cleared first, since the branches below may be skipped and the last input would then go on
    // turning the view.
    rig.horizontalInput = rig.verticalInput = 0;
    mouseMotion = {};
    if (rig.lookingAtTarget && rig.targetToLook && rig.isCameraTypeFree()) rig.checkChangeCurrentTargetToLook();
    if (rig.lookingAtTarget) rig.lookAtTarget();
    bool isAutomatic = rig.usedByAI || rig.lookingAtTarget;
    if (!isAutomatic && rig.cameraCanRotate && !bodyTurns && rig.playerInput) {
        axisValues = rig.playerInput->getPlayerMouseAxis();
        mouseMotion = rig.playerInput->getPlayerMouseMotion();
        rig.horizontalInput = axisValues.x;
        rig.verticalInput = axisValues.y;
        // Look input cancels a return behind the character. Aiming or walking, below, merely
        // restarts the wait and lets a running return go on.
        if (!(axisValues == vector2{})) rig.lastTimeCameraRotated = now(), resetingCameraActive = false;
        if (rig.playerAiming || (rig.playerControllerManager && rig.playerControllerManager->isPlayerMoving(0)))
            rig.lastTimeCameraRotated = now();
        if (rig.useEventOnFreeCamereToo) rig.checkEventOnMoveCamera(axisValues);
    }
    // Navigation overrides what was just read, as setAutomaticInput replaces both inputs and
    // clears the mouse motion.
    if (!rig.usedByAI && rig.playerNavMeshEnabled && !rig.playerAiming) isAutomatic = true;
    if (isAutomatic) setAutomaticInput();

    if (!rig.cameraCanRotate || !rig.isControllable() || !rig.cameraRotationInputEnabled) {
        rig.horizontalInput = rig.verticalInput = 0;
        mouseMotion = {};
    }
    const vector2 delta = lookDelta(realFrameTime());
    // The threshold grows with the frame, so the same hand speed counts at any frame rate: 0.1 for
    // a frame of 0.02 s, 0.05 for one of 0.01 s.
    rig.isMoving = std::max(std::fabs(delta.x), std::fabs(delta.y)) > 0.1f * realFrameTime() / 0.02f;
    if (rig.isMoving) rig.lastTimeMoved = now();
    addDeviceTilt();
}

/// Steps that each take the share k of what is left take 1 − (1 − k)ⁿ of it together, not n k.
static float frameRateCorrection(float degreesPerUnit) {
    // With 5 degrees per unit the step share is about 0.087. A frame of 0.04 s is two steps, which
    // together should take 0.167 rather than 0.175, so the factor is about 0.956; at 0.02 s it is
    // 1. The cap of 0.9 keeps the base of the power positive, and a product of zero returns 1
    // instead of dividing by zero.
    const float steps = realFrameTime() / 0.02f, stepFraction = clamp(degreesPerUnit * degreesToRadians, 0, 0.9f);
    return steps * stepFraction > 0 ? (1 - std::pow(1 - stepFraction, steps)) / (steps * stepFraction) : 1;
}

/// Toward a target, or where an NPC's mover looks.
void playerCamera::internals::setAutomaticInput() {
    mouseMotion = {};
    rig.lastTimeCameraRotated = now();
    const vector3 direction = normalized(rig.navMeshCurrentLookPos);
    const transform& root = *rig.playerCameraTransform;
    // For a level unit direction, local x is the sine of the angle to the side: 30 degrees to the
    // right gives 0.5, so the input fades as the view arrives.
    const vector3 localDirection = root.directionToLocal(direction);
    const auto& aimOrigin = rig.lookDirectionTransform;
    const bool isNpcAiming = rig.usedByAI && rig.aimingInThirdPerson;  // a degree is half a metre at thirty
    if (!isNpcAiming && angleBetween(direction, root.forward()) < 1) rig.horizontalInput = 0;
    else if (rig.using2_5ViewActive && aimOrigin)
        rig.horizontalInput = clamp(signedAngle(aimOrigin->forward(), root.forward(), root.up()) * -degreesToRadians, -1, 1);
    // straight behind lies on no side
    else
        rig.horizontalInput =
                localDirection.z < 0 && std::fabs(localDirection.x) < 0.1f ? std::copysign(0.1f, localDirection.x) : localDirection.x;
    // as high as it will be once the rig has turned: from behind, up and down would change places
    rig.verticalInput =
            rig.pivotCameraTransform
                    ->directionToLocal(root.directionToWorld({0, localDirection.y, std::hypot(localDirection.x, localDirection.z)}))
                    .y;
    // An AI without a locked target keeps the plain input; the speeds below belong to lock-on.
    if (!rig.lookingAtTarget) return;
    const float angle = angleBetween(rig.mainCameraTransform->forward(), direction);
    const float speed = rig.using2_5ViewActive ? rig.lookAtTargetSpeed2_5dView
            : !rig.isCameraTypeFree()          ? rig.lookAtTargetSpeedOthersLockedViews
            : angle > 0.5f                     ? rig.lookAtTargetSpeed
                                               : rig.lookCloserAtTargetSpeed;
    // A target near the crosshair stays there; toward another one the view swings. In first person one shoots without aiming, too.
    const bool isArmed =
            (rig.weaponsManager && rig.weaponsManager->isUsingWeapons()) || (rig.powersManager && rig.powersManager->ownsAttackKeys());
    const bool readyToShoot = rig.playerAiming || (rig.firstPersonActive && isArmed);
    // The aiming speed counts in full up to 3 degrees off the target, by half at 10.5 and not at
    // all from 18 degrees on.
    const float minSpeed = readyToShoot && rig.isCameraTypeFree() ? rig.lookAtTargetSpeedOnAim * clamp01(1.2f - angle / 15) : 0;
    const auto scaleInput = [&](float& input, float sensitivity) {
        // clampLookAngle multiplies by the sensitivity later, so the minimum is divided by it
        // here: a minimum of 20 at sensitivity 5 asks for an input factor of 4, which again makes
        // 20. A sensitivity of zero skips the division.
        const float turnSpeed = sensitivity > 0 ? std::max(speed, minSpeed / sensitivity) : speed;
        input *= turnSpeed * frameRateCorrection(turnSpeed * sensitivity);
    };
    scaleInput(rig.horizontalInput, rig.currentHorizontalRotationSpeed);
    scaleInput(rig.verticalInput, rig.currentVerticalRotationSpeed);
}

vector3 playerCamera::getLookDirectionTransformRotationValue(vector3 forwardDirection) const {
    if (!lookCameraDirection) return {};
    // The sign of the dot product picks one of two opposite yaws, so the result flips from side to
    // side and takes no angle between.
    const bool back = dot(forwardDirection, moveInXAxisOn2_5d ? lookCameraDirection->right() : lookCameraDirection->forward()) < 0;
    return vector3::up * (moveInXAxisOn2_5d ? (back ? -90.f : 90.f) : back ? -180.f : 0.f);
}

void playerCamera::checkEventOnMoveCamera(vector2 currentAxisValues) {
    // The exchange keeps the previous state, so start and stop fire on a change alone. On the
    // first moving call the keep event fires before the start event.
    const bool wasMoving = std::exchange(inner->movingCameraState, length(currentAxisValues) > 0);
    if (inner->movingCameraState) eventOnKeepMovingLockedCamera();
    if (inner->movingCameraState && !wasMoving) eventOnStartMovingLockedCamera();
    if (!inner->movingCameraState && wasMoving) eventOnStopMovingLockedCamera();
}

// Device tilt

void playerCamera::calibrateAccelerometer() {
    // Stores the turn that brings the present pose back to the right axis; lowpass applies it, so
    // tilt up and down counts from how the device is held now.
    if (settings.useAcelerometer) accelerometerCalibration = inverse(rotation::between(vector3::right, deviceAcceleration()));
}

vector3 playerCamera::lowpass() {
    return inner->lowPassValue = lerp(inner->lowPassValue, accelerometerCalibration * deviceAcceleration(),
                   AccelerometerUpdateInterval / LowPassKernelWidthInSeconds);
}

void playerCamera::internals::addDeviceTilt() {
    if (!rig.settings.useAcelerometer || rig.usedByAI || !rig.playerInput || !rig.playerInput->usingTouchControls) return;
    if (!rig.playerAiming && !(rig.playerControllerManager && rig.playerControllerManager->gravityPowerActive)) return;
    rig.horizontalInput += deviceAcceleration().x * rig.playerInput->rightTouchSensitivity;
    rig.verticalInput += rig.lowpass().z * rig.playerInput->rightTouchSensitivity;
}

// The look angles

/// None where the view may loop: weightless, and in flight unless he aims a power or holds a weapon.
std::optional<vector2> playerCamera::internals::currentYLimits() const {
    const bool aimsPower = rig.powersManager && rig.powersManager->aimingInThirdPerson,
               holdsWeapon = rig.weaponsManager && rig.weaponsManager->isUsingWeapons();
    const bool currentlyAimingThirdPerson = !rig.firstPersonActive && (aimsPower || holdsWeapon);
    // An empty result makes clampLookAngle skip its limits altogether.
    if (!rig.onGround && (rig.zeroGravityModeOn || !(rig.horizontalCameraLimitActiveOnAir || currentlyAimingThirdPerson))) return {};
    // Even with the limit switched off, the pitch on the ground stops 5 degrees short of straight
    // up or down.
    if (rig.onGround && !rig.horizontalCameraLimitActiveOnGround) return vector2{-85, 85};
    if (!rig.lookingAtTarget) return rig.currentState->yLimits;
    // locked on, the next state's limits count at once: gliding there, they would tear the view off its target
    return rig.lerpState->useYLimitsOnLookAtTargetActive ? rig.lerpState->YLimitsOnLookAtTargetActive : rig.lerpState->yLimits;
}

vector2 playerCamera::internals::lookDelta(float deltaTime) const {
    return lookDeltaFor({rig.horizontalInput, rig.verticalInput}, mouseMotion, deltaTime);
}

void playerCamera::clampLookAngle(float deltaTimeToUse) {
    lookAngle.x = 0;
    inner->playerLookAngle = {};
    // A pitch of 350 becomes -10 here, without which the comparisons with the limits would fail.
    const float previousPitch = lookAngle.y = deltaAngle(0, lookAngle.y);  // within half a turn, after a loop too
    if (cameraCanRotate && frameTime() != 0 && isControllable()) {
        const vector2 delta = inner->lookDelta(usedByAI ? deltaTimeToUse : realFrameTime());  // slow motion does not slow the player's look
        const vector2 turn{delta.x * currentHorizontalRotationSpeed, delta.y * currentVerticalRotationSpeed};
        lookAngle.x = turn.x;
        lookAngle.y -= turn.y;
        if (zeroGravityModeOn) {
            // turnRigWeightless takes the whole turn from here and pitches the root itself. In the
            // air the pivot's pitch is therefore zeroed, or the view would pitch twice.
            inner->playerLookAngle = turn;
            if (!onGround) lookAngle.y = 0;
            inner->forwardRotationAngle = lerp(inner->forwardRotationAngle, targetForwardRotationAngle,
                    (currentHorizontalRotationSpeed + currentVerticalRotationSpeed) * 0.5f);
        }
    }
    const auto limits = inner->currentYLimits();
    if (!limits) return;
    // then it comes back by itself, and input can't lead it farther out
    const bool adjustPivotAngle = previousPitch < limits->x || previousPitch > limits->y;
    // The range is widened to take in the previous pitch, so that narrower limits do not make the
    // view jump. With limits of -60 and 60, a pitch of 70 and input toward 75, this gives 70; the
    // next line then moves it 5 degrees back in 0.02 s, to 65.
    lookAngle.y = clamp(lookAngle.y, std::min(previousPitch, limits->x), std::max(previousPitch, limits->y));
    if (adjustPivotAngle) lookAngle.y = moveToward(lookAngle.y, clamp(lookAngle.y, limits->x, limits->y), deltaTimeToUse * 250);
}

/// Standing on a low wall: the ground keeps the camera close behind him, and a level view shows only sky.
void playerCamera::lookTowardFloor() {
    constexpr float pitch = 25;
    if (lookAngle.y >= pitch) return;
    // This is a request: turnRig glides there at 120 degrees a second, about 0.2 s from level, and
    // drops it when there is a target.
    resetVerticalCameraRotationActive = true;
    pitchAfterReset = pitch;
}

// Turning the rig

void playerCamera::internals::turnRig(float deltaTime) {
    // During a return this frame's lookAngle is not applied; lookInPlayerDirection clears the flag
    // when the return ends.
    if (resetingCameraActive) return rig.lookInPlayerDirection(rig.resetCameraRotationSpeed, true, true);
    const bool aimsAtSomebody = rig.currentTargetToAim || rig.targetToLook;
    const bool keepsLevel = rig.useTopDownView ? !rig.currentLockedCameraAxisInfo->useCustomPivotHeightOffset
                                               : !rig.isCameraTypeFree() && !rig.lookingAtTarget;
    if (keepsLevel && !aimsAtSomebody) rig.lookAngle.y = 0;             // nobody sees on a fixed view how high he looks
    if (aimsAtSomebody) rig.resetVerticalCameraRotationActive = false;  // who may stand higher
    if (rig.resetVerticalCameraRotationActive) {
        rig.lookAngle.y = moveToward(rig.lookAngle.y, rig.pitchAfterReset, 120 * deltaTime);
        rig.resetVerticalCameraRotationActive = rig.lookAngle.y != rig.pitchAfterReset;
    }
    if (isSmoothRotation() || isWeightless()) return turnRigSmoothly(deltaTime);
    // The pivot carries pitch alone and the root turns about its own up axis, which keeps the two
    // from adding up to a roll.
    rig.pivotCameraTransform->setLocalEulerAngles({rig.lookAngle.y, 0, 0});
    if (std::fabs(rig.lookAngle.x) > 0.0001f) rig.playerCameraTransform->turn({0, rig.lookAngle.x, 0});
}

void playerCamera::internals::turnRigSmoothly(float deltaTime) {
    const float verticalSpeed =
            rig.firstPersonActive ? rig.smoothCameraRotationSpeedVerticalFirstPerson : rig.smoothCameraRotationSpeedVerticalThirdPerson;
    const float horizontalSpeed =
            rig.firstPersonActive ? rig.smoothCameraRotationSpeedHorizontalFirstPerson : rig.smoothCameraRotationSpeedHorizontalThirdPerson;
    // The flag is read at the top of turnRig, so the return begins with the next call.
    if (!rig.firstPersonActive && rig.resetCameraRotationAfterTime && rig.isCameraTypeFree()
            && now() > rig.lastTimeCameraRotated + rig.timeToResetCameraRotation)
        resetingCameraActive = true;
    rig.pivotCameraTransform->setLocalRotation(lerp(rig.pivotCameraTransform->localRotation(), rotation::fromEuler(rig.lookAngle.y, 0, 0),
            verticalSpeed * deltaTime));
    if (isWeightless()) return turnRigWeightless(deltaTime);

    if (rig.currentState->lookInPlayerDirection && rig.isCameraTypeFree()) {
        // Look input holds off the turn behind the character until timeToResetRotationAfterInput
        // has passed. Where the state does not allow input, the view follows the body at once and
        // this step's yaw is dropped.
        if (length(axisValues) > 0.01f) lastTimeInputUsedWhenLookInPlayerDirectionActive.setToNow();
        if (!rig.currentState->allowRotationWithInput
                || lastTimeInputUsedWhenLookInPlayerDirectionActive.elapsed() >= rig.currentState->timeToResetRotationAfterInput)
            return rig.lookInPlayerDirection(rig.currentState->lookInPlayerDirectionSpeed, true, false);
    }
    // what is still to be turned goes on after the hand has stopped, so that the whole turn is made at any frame rate
    rig.currentCameraUpRotation += rig.lookAngle.x;
    // With 10 degrees outstanding, a speed of 10 and 0.02 s, the share is 0.2: 2 degrees are
    // turned now and 8 stay for later. The clamp keeps a long frame from turning past the rest.
    const float turn = rig.currentCameraUpRotation * clamp01(horizontalSpeed * deltaTime);
    rig.currentCameraUpRotation -= turn;
    if (std::fabs(turn) > 0.0001f) rig.playerCameraTransform->turn({0, turn, 0});
}

void playerCamera::internals::turnRigWeightless(float deltaTime) {
    const float speed =
            rig.firstPersonActive ? rig.smoothCameraRotationSpeedHorizontalFirstPerson : rig.smoothCameraRotationSpeedHorizontalThirdPerson;
    // currentCameraRotation is a smoothed turn for one frame, not an orientation; the last line
    // multiplies it onto the root about the root's own axes, so the view can loop.
    currentCameraRotation = lerp(currentCameraRotation, rotation::fromEuler(-playerLookAngle.y, rig.lookAngle.x, 0), speed * deltaTime);
    rotation orientation = currentCameraRotation;
    if (rig.canRotateForwardOnZeroGravityModeOn) {
        // The roll is scaled to the frame: an angle of 1 aims at 1 degree in 0.02 s and at half a
        // degree in 0.01 s.
        currentForwardRotation = lerp(currentForwardRotation, rotation::fromEuler(0, 0, forwardRotationAngle * deltaTime / 0.02f),
                rig.rotateForwardOnZeroGravitySpeed * deltaTime);
        orientation = orientation * currentForwardRotation;
    }
    rig.playerCameraTransform->setLocalRotation(rig.playerCameraTransform->localRotation() * orientation);
}

void playerCamera::resetCameraRotation() {
    if (!firstPersonActive && isCameraTypeFree() && isControllable()) inner->resetingCameraActive = true;
}

void playerCamera::lookInPlayerDirection(float rotationSpeedToUse, bool rotatePlayerCameraTransform, bool rotatePivotCameraTransform) {
    // A speed of zero or less gives the factor 1, which puts the view behind the character in one
    // call.
    const float factor = rotationSpeedToUse > 0 ? getCurrentDeltaTime() * rotationSpeedToUse : 1;
    transform &root = *playerCameraTransform, &pivot = *pivotCameraTransform;
    const ref<transform> body = character();
    if (rotatePivotCameraTransform)
        pivot.setLocalRotation(lerp(pivot.localRotation(), rotation::fromEuler(currentState->pivotRotationOffset, 0, 0), factor));
    if (rotatePlayerCameraTransform && body) root.setRotation(lerp(root.rotation(), body->rotation(), factor));
    // The pitch is read back from the pivot; otherwise clampLookAngle would go on from the old
    // value and the view would jump.
    if (rotatePivotCameraTransform) lookAngle.y = deltaAngle(0, pivot.localEulerAngles().x);
    const float pitch = lookAngle.y - currentState->pivotRotationOffset;
    const float yaw = body ? signedAngle(root.forward(), body->forward(), root.up()) : 0;
    // The return ends within one degree on both axes, or as soon as the player uses the movement
    // input. Restarting the wait keeps the idle timer from starting it again at once. Without a
    // body the yaw counts as reached.
    if ((std::fabs(pitch) < 1 && std::fabs(yaw) < 1) || (playerControllerManager && playerControllerManager->isPlayerUsingInput())) {
        inner->resetingCameraActive = false;
        lastTimeCameraRotated = now();
    }
}
