// Turning with the player's look, and by itself.
#include "abilities/powers/otherPowers.h"
#include "blocks/lookInput.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "platform/input/devices.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerCamera::checkCurrentRotationSpeed() {
    currentVerticalRotationSpeed = firstPersonActive ? firstPersonVerticalRotationSpeed : thirdPersonVerticalRotationSpeed;
    currentHorizontalRotationSpeed = firstPersonActive ? firstPersonHorizontalRotationSpeed : thirdPersonHorizontalRotationSpeed;
}
void playerCamera::changeRotationSpeedValue(float newVerticalRotationValue, float newHorizontalRotationValue) {
    (firstPersonActive ? firstPersonVerticalRotationSpeed : thirdPersonVerticalRotationSpeed) = newVerticalRotationValue;
    (firstPersonActive ? firstPersonHorizontalRotationSpeed : thirdPersonHorizontalRotationSpeed) = newHorizontalRotationValue;
}
void playerCamera::setOriginalRotationSpeed() {
    firstPersonVerticalRotationSpeed = originalSpeeds.firstVertical;
    firstPersonHorizontalRotationSpeed = originalSpeeds.firstHorizontal;
    thirdPersonVerticalRotationSpeed = originalSpeeds.thirdVertical;
    thirdPersonHorizontalRotationSpeed = originalSpeeds.thirdHorizontal;
}
void playerCamera::onGroundOrOnAir(bool state) {
    onGround = state;
    if (!onGround) adjustPivotAngle = true;
}

// Look input of this frame

void playerCamera::readLookInput() {
    const bool bodyTurns = gravityManager && gravityManager->rotating;
    horizontalInput = verticalInput = 0;
    motion = {};
    if (lookingAtTarget && targetToLook && isCameraTypeFree()) checkChangeCurrentTargetToLook();
    if (lookingAtTarget) lookAtTarget();
    bool byItself = usedByAI || lookingAtTarget;
    if (!byItself && cameraCanRotate && !bodyTurns && playerInput) {
        axisValues = playerInput->getPlayerMouseAxis();
        motion = playerInput->getPlayerMouseMotion();
        horizontalInput = axisValues.x;
        verticalInput = axisValues.y;
        if (!(axisValues == vector2{})) lastTimeCameraRotated = now(), resetingCameraActive = false;
        if (playerAiming || (playerControllerManager && playerControllerManager->isPlayerMoving(0))) lastTimeCameraRotated = now();
        if (useEventOnFreeCamereToo) checkEventOnMoveCamera(axisValues);
    }
    if (!usedByAI && playerNavMeshEnabled && !playerAiming) byItself = true;
    if (byItself) turnByItself();

    if (!cameraCanRotate || !isUsable() || !cameraRotationInputEnabled) {
        horizontalInput = verticalInput = 0;
        motion = {};
    }
    const vector2 way = lookWay(realFrameTime());
    isMoving = std::max(std::fabs(way.x), std::fabs(way.y)) > 0.1f * realFrameTime() / 0.02f;
    if (isMoving) lastTimeMoved = now();
    addDeviceTilt();
}
/// What is left of a turn shrinks with each 0.02 seconds: so much less is to be turned in a longer frame, or it would swing past its target.
static float shareOfTurn(float degreesPerUnit) {
    const float steps = realFrameTime() / 0.02f, each = clamp(degreesPerUnit * degreesToRadians, 0, 0.9f);
    return steps * each > 0 ? (1 - std::pow(1 - each, steps)) / (steps * each) : 1;
}
/// Toward a target, or where an NPC's mover looks.
void playerCamera::turnByItself() {
    motion = {};
    lastTimeCameraRotated = now();
    const vector3 way = normalized(navMeshCurrentLookPos);
    const transform& root = *playerCameraTransform;
    const vector3 aim = root.directionToLocal(way);
    if (angleBetween(way, root.forward()) < 1) horizontalInput = 0;
    else if (using2_5ViewActive && lookDirectionTransform) horizontalInput = clamp(signedAngle(lookDirectionTransform->forward(), root.forward(), root.up()) * -degreesToRadians, -1, 1);
    else horizontalInput = aim.z < 0 && std::fabs(aim.x) < 0.1f ? std::copysign(0.1f, aim.x) : aim.x;  // straight behind lies on no side
    // as high as it will be once the rig has turned: from behind, up and down would change places
    verticalInput = pivotCameraTransform->directionToLocal(root.directionToWorld({0, aim.y, std::hypot(aim.x, aim.z)})).y;
    if (!lookingAtTarget) return;
    const float angle = angleBetween(mainCameraTransform->forward(), way);
    const float speed = using2_5ViewActive ? lookAtTargetSpeed2_5dView : !isCameraTypeFree() ? lookAtTargetSpeedOthersLockedViews
        : angle > 0.5f ? lookAtTargetSpeed : lookCloserAtTargetSpeed;
    // Who is near the cross stays there; to the next one the view swings.
    const float least = playerAiming && isCameraTypeFree() ? lookAtTargetSpeedOnAim * clamp01(1.2f - angle / 15) : 0;
    const auto turn = [&](float& input, float sensitivity) {
        const float faster = sensitivity > 0 ? std::max(speed, least / sensitivity) : speed;
        input *= faster * shareOfTurn(faster * sensitivity);
    };
    turn(horizontalInput, currentHorizontalRotationSpeed);
    turn(verticalInput, currentVerticalRotationSpeed);
}

vector3 playerCamera::getLookDirectionTransformRotationValue(vector3 forwardDirection) const {
    if (!lookCameraDirection) return {};
    const bool back = dot(forwardDirection, moveInXAxisOn2_5d ? lookCameraDirection->right() : lookCameraDirection->forward()) < 0;
    return vector3::up * (moveInXAxisOn2_5d ? (back ? -90.f : 90.f) : back ? -180.f : 0.f);
}

void playerCamera::checkEventOnMoveCamera(vector2 currentAxisValues) {
    const bool before = std::exchange(movingCameraState, length(currentAxisValues) > 0);
    if (movingCameraState) eventOnKeepMovingLockedCamera();
    if (movingCameraState && !before) eventOnStartMovingLockedCamera();
    if (!movingCameraState && before) eventOnStopMovingLockedCamera();
}

// Device tilt

void playerCamera::calibrateAccelerometer() { if (settings.useAcelerometer) calibration = inverse(rotation::between(vector3::right, deviceAcceleration())); }
vector3 playerCamera::lowpass() {
    return lowPassValue = lerp(lowPassValue, calibration * deviceAcceleration(), AccelerometerUpdateInterval / LowPassKernelWidthInSeconds);
}
void playerCamera::addDeviceTilt() {
    if (!settings.useAcelerometer || usedByAI || !playerInput || !playerInput->usingTouchControls) return;
    if (!playerAiming && !(playerControllerManager && playerControllerManager->gravityPowerActive)) return;
    horizontalInput += deviceAcceleration().x * playerInput->rightTouchSensitivity;
    verticalInput += lowpass().z * playerInput->rightTouchSensitivity;
}

// The look angles

static vector2 pitchLimits(const playerCamera& rig) {
    const cameraStateInfo& state = *rig.currentState;
    return state.useYLimitsOnLookAtTargetActive && rig.lookingAtTarget ? state.YLimitsOnLookAtTargetActive : state.yLimits;
}
vector2 playerCamera::lookWay(float time) const { return lookInput({horizontalInput, verticalInput}, motion, time); }
void playerCamera::clampLookAngle(float deltaTimeToUse) {
    lookAngle.x = 0;
    playerLookAngle = {};
    const float before = lookAngle.y = deltaAngle(0, lookAngle.y);         // after a loop it is what it looks like
    if (cameraCanRotate && frameTime() != 0 && isUsable()) {
        const vector2 way = lookWay(usedByAI ? deltaTimeToUse : realFrameTime());   // slow motion does not slow a hand
        const vector2 turn{way.x * currentHorizontalRotationSpeed, way.y * currentVerticalRotationSpeed};
        lookAngle.x = turn.x;
        lookAngle.y -= turn.y;
        if (adjustPivotAngle && (onGround || previouslyAimingThirdPerson)) {   // on its way back no hand, which is faster, leads it farther out
            const vector2 limits = pitchLimits(*this);
            lookAngle.y = clamp(lookAngle.y, std::min(before, limits.x), std::max(before, limits.y));
        }
        if (zeroGravityModeOn) {
            playerLookAngle = turn;
            if (!onGround) lookAngle.y = 0;
            forwardRotationAngle = lerp(forwardRotationAngle, targetForwardRotationAngle, (currentHorizontalRotationSpeed + currentVerticalRotationSpeed) * 0.5f);
        }
    }
    clampPitch(deltaTimeToUse);
}
void playerCamera::clampPitch(float deltaTime) {
    const vector2 limits = pitchLimits(*this);
    float& pitch = lookAngle.y;
    const auto clampToLimits = [&] { pitch = clamp(pitch, limits.x, limits.y); };
    if (onGround) {
        if (adjustPivotAngle) return bringPitchBack(limits, deltaTime);
        if (horizontalCameraLimitActiveOnGround) clampToLimits();
        else pitch = clamp(pitch, -85, 85);
        return;
    }
    if (horizontalCameraLimitActiveOnAir && !zeroGravityModeOn) return clampToLimits();

    // in the air the view may loop, unless the character aims over its shoulder
    const bool aimsPower = powersManager && powersManager->aimingInThirdPerson, hasGun = weaponsManager && weaponsManager->isUsingWeapons();
    const bool armed = !zeroGravityModeOn && !firstPersonActive && (aimsPower || hasGun);
    if (armed) {
        if (!std::exchange(previouslyAimingThirdPerson, true)) adjustPivotAngle = true;
        if (adjustPivotAngle) return bringPitchBack(limits, deltaTime);
        clampToLimits();
    } else previouslyAimingThirdPerson = false;
}
void playerCamera::bringPitchBack(vector2 limits, float deltaTime) {
    if (lookAngle.y < limits.x) lookAngle.y = moveToward(lookAngle.y, limits.x, deltaTime * 250);
    else if (lookAngle.y > limits.y) lookAngle.y = moveToward(lookAngle.y, limits.y, deltaTime * 250);
    else adjustPivotAngle = false;
}

/// On a low wall the ground holds the camera close behind him, and level it would see the sky alone.
void playerCamera::lookTowardFloor() {
    constexpr float pitch = 25;
    if (lookAngle.y >= pitch) return;
    resetVerticalCameraRotationActive = true;
    levelPitch = pitch;
}

// Turning the rig

void playerCamera::turnRig(float deltaTime) {
    if (resetingCameraActive) return lookInPlayerDirection(resetCameraRotationSpeed, true, true);
    const bool aimsAtSomebody = currentTargetToAim || targetToLook;
    const bool isLevel = useTopDownView ? !currentLockedCameraAxisInfo->useCustomPivotHeightOffset : !isCameraTypeFree() && !lookingAtTarget;
    if (isLevel && !aimsAtSomebody) lookAngle.y = 0;                   // nobody sees on a fixed view how high he looks
    if (aimsAtSomebody) resetVerticalCameraRotationActive = false;     // who may stand higher
    if (isSmoothRotation() || isFloating()) return turnRigSmoothly(deltaTime);
    if (resetVerticalCameraRotationActive) {
        lookAngle.y = moveToward(lookAngle.y, levelPitch, 120 * deltaTime);
        resetVerticalCameraRotationActive = lookAngle.y != levelPitch;
    }
    pivotCameraTransform->setLocalEulerAngles({lookAngle.y, 0, 0});
    if (std::fabs(lookAngle.x) > 0.0001f) playerCameraTransform->turn({0, lookAngle.x, 0});
}
void playerCamera::turnRigSmoothly(float deltaTime) {
    const float vertical = firstPersonActive ? smoothCameraRotationSpeedVerticalFirstPerson : smoothCameraRotationSpeedVerticalThirdPerson;
    const float horizontal = firstPersonActive ? smoothCameraRotationSpeedHorizontalFirstPerson : smoothCameraRotationSpeedHorizontalThirdPerson;
    if (!firstPersonActive && resetCameraRotationAfterTime && isCameraTypeFree() && now() > lastTimeCameraRotated + timeToResetCameraRotation) resetingCameraActive = true;
    if (resetVerticalCameraRotationActive) {
        lookAngle.y = lerp(lookAngle.y, levelPitch, currentVerticalRotationSpeed * deltaTime / 0.02f);
        if (std::fabs(lookAngle.y - levelPitch) < 0.05f) resetVerticalCameraRotationActive = false;
    }
    pivotCameraTransform->setLocalRotation(lerp(pivotCameraTransform->localRotation(), rotation::fromEuler(lookAngle.y, 0, 0), vertical * deltaTime));
    if (isFloating()) return turnRigWeightless(deltaTime);

    if (currentState->lookInPlayerDirection && isCameraTypeFree()) {
        if (length(axisValues) > 0.01f) lastTimeInputUsedWhenLookInPlayerDirectionActive.set();
        if (!currentState->allowRotationWithInput || lastTimeInputUsedWhenLookInPlayerDirectionActive.passed() >= currentState->timeToResetRotationAfterInput)
            return lookInPlayerDirection(currentState->lookInPlayerDirectionSpeed, true, false);
    }
    // what is still to be turned goes on after the hand has stopped, so that no way is lost at any frame rate
    currentCameraUpRotation += lookAngle.x;
    const float turn = currentCameraUpRotation * clamp01(horizontal * deltaTime);
    currentCameraUpRotation -= turn;
    if (std::fabs(turn) > 0.0001f) playerCameraTransform->turn({0, turn, 0});
}
void playerCamera::turnRigWeightless(float deltaTime) {
    const float speed = firstPersonActive ? smoothCameraRotationSpeedHorizontalFirstPerson : smoothCameraRotationSpeedHorizontalThirdPerson;
    currentCameraRotation = lerp(currentCameraRotation, rotation::fromEuler(-playerLookAngle.y, lookAngle.x, 0), speed * deltaTime);
    rotation turn = currentCameraRotation;
    if (canRotateForwardOnZeroGravityModeOn) {
        currentForwardRotation = lerp(currentForwardRotation, rotation::fromEuler(0, 0, forwardRotationAngle * deltaTime / 0.02f), rotateForwardOnZeroGravitySpeed * deltaTime);
        turn = turn * currentForwardRotation;
    }
    playerCameraTransform->setLocalRotation(playerCameraTransform->localRotation() * turn);
}

void playerCamera::resetCameraRotation() { if (!firstPersonActive && isCameraTypeFree() && isUsable()) resetingCameraActive = true; }
void playerCamera::lookInPlayerDirection(float rotationSpeedToUse, bool rotatePlayerCameraTransform, bool rotatePivotCameraTransform) {
    const float share = rotationSpeedToUse > 0 ? getCurrentDeltaTime() * rotationSpeedToUse : 1;
    transform &root = *playerCameraTransform, &pivot = *pivotCameraTransform;
    const ref<transform> body = character();
    if (rotatePivotCameraTransform) pivot.setLocalRotation(lerp(pivot.localRotation(), rotation::fromEuler(currentState->pivotRotationOffset, 0, 0), share));
    if (rotatePlayerCameraTransform && body) root.setRotation(lerp(root.rotation(), body->rotation(), share));
    if (rotatePivotCameraTransform) lookAngle.y = deltaAngle(0, pivot.localEulerAngles().x);
    const float pitch = lookAngle.y - currentState->pivotRotationOffset;
    const float yaw = body ? signedAngle(root.forward(), body->forward(), root.up()) : 0;
    if ((std::fabs(pitch) < 1 && std::fabs(yaw) < 1) || (playerControllerManager && playerControllerManager->isPlayerUsingInput())) {
        resetingCameraActive = false;
        lastTimeCameraRotated = now();
    }
}
