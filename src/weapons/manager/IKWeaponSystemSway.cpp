// The mesh lags behind the look, bobs with the steps and drifts at rest. A physics step says where to; it goes there each frame.
#include "blocks/easedMove.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKWeaponSystem::setCurrentSwayInfo(bool isWalking) {
    const bool firstPerson = inFirstPerson;
    const weaponSwayInfo& info = firstPerson ? isWalking ? firstPersonSwayInfo : runFirstPersonSwayInfo
            : isWalking                      ? thirdPersonSwayInfo
                                             : runThirdPersonSwayInfo;
    currentlyUsingSway = info.useSway;
    // With sway switched off the former settings stay, but the first call stores some in any case,
    // as setWeaponSway() dereferences them before it looks at currentlyUsingSway.
    if (info.useSway || !currentSwayInfo) currentSwayInfo = &info;
}

vector3 IKWeaponSystem::getSwayPosition(vector3 speed, vector3 amount, float multiplier) {
    const double time = gameTime().time;
    const auto wave = [time](float s) { return static_cast<float>(std::sin(s * time)); };
    // Each axis swings at its own speed between minus and plus its amount. At speed 2 the sine
    // peaks after about 0.785 s, which gives the full amount times the multiplier.
    return vector3{amount.x * wave(speed.x), amount.y * wave(speed.y), amount.z * wave(speed.z)} * multiplier;
}

void IKWeaponSystem::setWeaponSway(float mouseX, float mouseY, float vertical, float horizontal, bool running, bool shooting, bool onGround,
        bool externalShakingActive, bool usingDevice, bool isThirdPersonView, bool canMove) {
    // A pause returns before the targets are cleared, so a pose given by
    // setWeaponMeshPositionRotation() is kept.
    if (weaponSwayPaused) return;
    mainSwayTargetPosition = {};
    swayTargetRotation = {};
    const weaponSwayInfo& info = *currentSwayInfo;
    // These hold for the early returns below: with rest as the target, the mesh glides back at the
    // reset rate instead of stopping askew.
    currentSwayPositionSmooth = currentSwayRotationSmooth = info.resetSwayRotationSmooth;
    if (!currentlyUsingSway || !carrying) return;
    if (isThirdPersonView && (isDeactivateIKIfNotAimingActive() || isUsingDualWeapon())) return;

    constexpr float deadZone = 0.01f;
    const bool isMoving = std::fabs(horizontal) >= deadZone || std::fabs(vertical) >= deadZone,
               isLooking = std::fabs(mouseX) >= deadZone || std::fabs(mouseY) >= deadZone;
    if (useWeaponIdle) {
        movementNotActive = !isMoving;
        cameraRotationNotActive = !isLooking;
        playerMoving = isMoving || isLooking || !onGround;
        // Shaking from outside puts off the idle drift but does not count as movement, so it does
        // not touch lastTimePlayerMoving.
        if (playerMoving || externalShakingActive) lastTimeMoved.setToNow();
        if (playerMoving) lastTimePlayerMoving.setToNow();
        const bool isStill = !playerMoving && !moving;
        idleActive = isStill && canMove && !usingDevice && lastTimeMoved.hasElapsed(timeToActiveWeaponIdle);
    }
    // With horizontal cleared too, just the forward and backward input still drives bob and
    // offsets in this view.
    if (isThirdPersonView) horizontal = mouseX = mouseY = 0;  // it stays in the hands, whatever one looks at
    // Small movements are dropped and large ones capped: 1.7 becomes 1, and what does not exceed
    // minMouseAmountForSway becomes 0.
    const float lookX = std::fabs(mouseX) > info.minMouseAmountForSway ? clamp(mouseX, -1, 1) : 0,
                lookY = std::fabs(mouseY) > info.minMouseAmountForSway ? clamp(mouseY, -1, 1) : 0;
    // Inputs of 0.3 and 0.4 give 0.7, and a full diagonal is held at 1, so it does not bob more
    // than walking straight.
    const float movementAmount = std::min(std::fabs(vertical) + std::fabs(horizontal), 1.f);
    // For 0.6 s after the last movement the normal smoothing goes on, so a short stop does not
    // switch at once to the reset rate.
    const bool isRunning = running && !aiming, movedRecently = playerMoving || !lastTimePlayerMoving.hasElapsed(0.6);
    currentSwayPositionSmooth = movedRecently ? info.swayPositionSmooth : info.resetSwayPositionSmooth;
    currentSwayRotationSmooth = movedRecently ? info.swayRotationSmooth : info.resetSwayRotationSmooth;
    const bool isIdle = idleActive && !moving;

    if (info.usePositionSway || info.useBobPosition) {
        vector3 positionOffset;
        if (info.usePositionSway) {
            const float runningMultiplier = isRunning ? info.swayPositionRunningMultiplier : 1, maxAmount = info.swayPositionMaxAmount;
            // The sign is reversed so that the mesh lags behind the look. A look of 1 with a
            // factor of 0.05 and a limit of 0.03 gives -0.03.
            positionOffset.x = clamp(-lookX * info.swayPositionVertical * runningMultiplier, -maxAmount, maxAmount);
            positionOffset.y = clamp(-lookY * info.swayPositionHorizontal * runningMultiplier, -maxAmount, maxAmount);
        }
        if (info.useBobPosition && onGround && (std::fabs(horizontal) > deadZone || std::fabs(vertical) > deadZone))
            positionOffset += getSwayPosition(info.bobPositionSpeed, info.bobPositionAmount,
                    (aiming ? info.bobPositionPercentageAiming : 1) * (isRunning ? info.bobPositionRunningMultiplier : 1)
                            * (info.useInputMultiplierForBobPosition ? movementAmount : 1));
        // The bob was already scaled for aiming and is scaled here with the rest: 0.5 and 0.5
        // leave a quarter of it. The fixed shift for the direction of walking is left out when
        // aiming.
        if (aiming) positionOffset = positionOffset * info.swayPositionPercentageAiming;
        else {
            if (std::fabs(vertical) > deadZone) positionOffset.z += vertical > 0 ? info.movingExtraPosition.z : -info.movingExtraPosition.z;
            if (horizontal != 0) positionOffset.x += horizontal > 0 ? info.movingExtraPosition.x : -info.movingExtraPosition.x;
        }
        // The drift replaces what was worked out so far instead of adding to it; the clamp below
        // still applies.
        if (isIdle) positionOffset = getSwayPosition(idleSpeed, idlePositionAmount, 1);
        if (info.useSwayPositionClamp) {
            positionOffset.x = clamp(positionOffset.x, info.swayPositionHorizontalClamp.x, info.swayPositionHorizontalClamp.y);
            positionOffset.y = clamp(positionOffset.y, info.swayPositionVerticalClamp.x, info.swayPositionVerticalClamp.y);
        }
        mainSwayTargetPosition = positionOffset;
    }

    if (info.useRotationSway || info.useBobRotation) {
        vector3 rotationOffset;
        if (info.useRotationSway)
            rotationOffset = vector3{lookY * info.swayRotationVertical, 0, lookX * info.swayRotationHorizontal}
                    * (isRunning ? info.swayRotationRunningMultiplier : 1);
        // Unlike the bob in position this is no wave but a tilt in proportion to the input, and it
        // is dropped while shooting.
        if (info.useBobRotation && !shooting)
            rotationOffset += vector3{info.bobRotationVertical * vertical, 0, info.bobRotationHorizontal * horizontal}
                    * ((isRunning ? info.bobRotationRunningMultiplier : 1) * (aiming ? info.bobRotationPercentageAiming : 1)
                            * (info.useInputMultiplierForBobRotation ? movementAmount : 1));
        if (aiming) rotationOffset = rotationOffset * info.swayRotationPercentageAiming;
        if (isIdle) rotationOffset = getSwayPosition(idleSpeed, idleRotationAmount, 1);
        if (info.useSwayRotationClamp) {
            rotationOffset.x = clamp(rotationOffset.x, info.swayRotationClampX.x, info.swayRotationClampX.y);
            rotationOffset.z = clamp(rotationOffset.z, info.swayRotationClampZ.x, info.swayRotationClampZ.y);
        }
        swayTargetRotation = rotation::fromEuler(rotationOffset);
    }

    // The clips belong to the first-person animator and give way to aiming, from the moment the
    // aim motion starts.
    if (isThirdPersonView || aiming || aimingWeaponInProcess || !useWeaponAnimatorFirstPerson) return;
    // In the air the idle clip plays even when the player pushes a direction, so no steps are
    // shown without ground.
    if (movementNotActive || !onGround) checkIdleAnimatorState(true);
    else running ? checkRunAnimatorState(true) : checkWalkAnimatorState(true);
}

void IKWeaponSystem::applySway() {
    // While the reset routine runs it moves the same mesh, and two writers would pull against each
    // other.
    if (resetingWeaponSwayValue || !mainWeaponMeshTransform) return;
    transform& mesh = *mainWeaponMeshTransform;
    // Covers a share of what is left in each frame: a smoothing of 10 and a frame of 0.02 s close
    // 0.2 of the gap, so it slows as it nears the target.
    const vector3 position = lerp(mesh.localPosition(), mainSwayTargetPosition, frameTime() * currentSwayPositionSmooth);
    mesh.setLocalPose(position, lerp(mesh.localRotation(), swayTargetRotation, frameTime() * currentSwayRotationSmooth));
}

// Back to rest, or to another pose

void IKWeaponSystem::resetSwayValue() {
    // The targets go to rest as well, so applySway() does not pull the mesh back to an old offset
    // once the routine is done.
    mainSwayTargetPosition = {};
    swayTargetRotation = {};
    if (mainWeaponMeshTransform) swayValueRoutine = resetSwayValueRoutine();
}

void IKWeaponSystem::stopResetSwayValue() { swayValueRoutine.stop(); }

void IKWeaponSystem::checkIfResetWeaponSway() {
    if (weaponsManager->aimingInThirdPerson) resetSwayValue();
}

void IKWeaponSystem::setWeaponMeshPositionRotation(ref<transform> referenceTransform) {
    // The targets match the routine's goal, so applySway(), which keeps running here, pulls the
    // same way. setWeaponSway() replaces them at its next call unless weaponSwayPaused is set.
    mainSwayTargetPosition = referenceTransform->localPosition();
    swayTargetRotation = referenceTransform->localRotation();
    swayValueRoutine = setWeaponMeshPositionRotationRoutine(mainSwayTargetPosition, swayTargetRotation);
}

// Stops the movement but leaves the targets, so applySway() goes on towards them.
void IKWeaponSystem::stopSetWeaponMeshPositionRotation() { swayValueRoutine.stop(); }

// Brings the mesh to rest at once, where resetSwayValue() takes time over it.
void IKWeaponSystem::resetWeaponMeshTransform() {
    mainSwayTargetPosition = {};
    swayTargetRotation = {};
    if (mainWeaponMeshTransform) mainWeaponMeshTransform->setLocalPose({}, {});
}

routine IKWeaponSystem::resetSwayValueRoutine() {
    // The guard lives as long as the routine, so applySway() stays out until the mesh is back.
    const scopedFlag guard(resetingWeaponSwayValue, swayValueRoutine);
    co_await setWeaponMeshPositionRotationRoutine({}, {});
}

routine IKWeaponSystem::setWeaponMeshPositionRotationRoutine(vector3 targetPosition, rotation targetRotation) {
    transform& mesh = *mainWeaponMeshTransform;
    const float meshDistance = distance(mesh.position(), weaponTransform->position());
    // The speed is applied to the distance between mesh and weapon. When they all but coincide, 1
    // is used instead, so that a change of rotation alone still gets time to be seen.
    easedMove easing = easedMove::atSpeed(meshDistance < 0.01f ? 1 : meshDistance, viewInfo(inFirstPerson)->aimMovementSpeed);
    for (float lerpFactor = 0; lerpFactor < 1;) {
        lerpFactor = easing.nextLerpFactor();
        // Starts from the present pose in each pass and not from the first one, so the last factor
        // of 1 lands exactly on the target.
        mesh.setLocalPose(lerp(mesh.localPosition(), targetPosition, lerpFactor), slerp(mesh.localRotation(), targetRotation, lerpFactor));
        if (lerpFactor < 1) co_await nextFrame();
    }
}
