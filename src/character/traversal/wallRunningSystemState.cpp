// The beginning and the end of a run along a wall, and the pushes off it.
#include "blocks/easedMove.h"
#include "camera/playerCamera.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/wallRunningSystem.h"
#include "platform/animation/animator.h"
#include "platform/log.h"
#include "weapons/manager/playerWeaponsManager.h"

using held = playerController::held;

void wallRunningSystem::setWallRunningEnabledState(bool state) {
    if (!state) {
        // The run has to end before wallRunningEnabled turns false, since
        // setWallRunningActiveState does nothing once it is. The side is forgotten after the push,
        // which still needs it to know where the wall is.
        if (wallRunningActive) leaveWall(wallRunningStopMovemmentImpulse);
        forgetLastWall();
    }
    wallRunningEnabled = state;
}

void wallRunningSystem::setWallRunningActiveState(bool state) {
    // Asking for the present state again does nothing, so events and holds follow real changes
    // alone.
    if (!wallRunningEnabled || state == wallRunningActive) return;
    playerController& c = *mainPlayerController;
    wallRunningActive = state;
    c.setWallRunningActiveValue(state);
    // Noted before beginRun and the choice of events, which both go by it.
    isFirstPersonActive = c.isPlayerOnFirstPerson();
    logDebug(std::string("Wall running active state ") + (state ? "True" : "False"));
    if (state) beginRun();
    else {
        // From here count the half second until the wall is forgotten and the full second in
        // hasJustRunOntoWall.
        lastTimeWallRunningDisabled.setToNow();
        // Gives back the view change and the camera zoom that beginRun held.
        c.letGoAll(this);
        if (mainAnimator && !c.actionActive) mainAnimator->setBool(actionActiveAnimatorID, false);  // an action in progress needs it
        resetCOMRotation();
        if (keepWeaponsOnWallRunning && mainPlayerWeaponsManager) mainPlayerWeaponsManager->generalWeaponsInputActive = true;
        // Without drawing again afterwards, the note would have no use and is dropped.
        if (!drawWeaponsIfCarriedPreviously) carryingWeaponsPreviously = false;
    }
    if (c.stepManager) c.stepManager->setWallRunningState(state, wallRunningOnRightSide);
    if (setNewCameraStateOnThirdPerson && mainPlayerCamera && !isFirstPersonActive) changeCameraState();

    if (!state) return isFirstPersonActive ? eventOnWallRunningEndFirstPerson() : eventOnWallRunningEndThirdPerson();
    const bool right = wallRunningOnRightSide;
    if (isFirstPersonActive) {
        eventOnWallRunningStartFirstPerson();
        right ? eventOnWallRunningToRightFirstPerson() : eventOnWallRunningToLeftFirstPerson();
    } else {
        eventOnWallRunningStartThirdPerson();
        right ? eventOnWallRunningToRightThirdPerson() : eventOnWallRunningToLeftThirdPerson();
    }
}

void wallRunningSystem::beginRun() {
    playerController& c = *mainPlayerController;
    extraYPosition = 0;
    // Height is measured along his own up, as in moveAlongWall, so it also holds where up is not
    // the world's.
    playerYPositionOnWallRunningStart = dot(playerTransform->position(), playerTransform->up());
    c.setJumpsAmountValue(0);
    lastTimeWallRunningActive.setToNow();
    c.hold(held::viewChange, this);
    c.hold(held::cameraZoom, this);
    // A recovery from the last run would pull the body upright against the lean. Its pending draw
    // of a weapon stops too, but the note about it stays for the end of this run.
    resetCOMRoutine.stop();
    // Animation and weapons are handled in third person alone.
    if (isFirstPersonActive) return;
    if (mainAnimator) {
        mainAnimator->crossFade(wallRunningOnRightSide ? wallRunningRightActionName : wallRunnigLeftActionName, 0.1f);
        mainAnimator->setBool(actionActiveAnimatorID, true);
    }
    // With keepWeaponsOnWallRunning set, a weapon in use is put away and weapon input stays off
    // until the run ends.
    if (!keepWeaponsOnWallRunning || !mainPlayerWeaponsManager) return;
    // one put away at the last wall stays noted
    if (mainPlayerWeaponsManager->isUsingWeapons() || mainPlayerWeaponsManager->changingWeapon) {
        carryingWeaponsPreviously = true;
        mainPlayerWeaponsManager->checkIfDisableCurrentWeapon();
    }
    mainPlayerWeaponsManager->generalWeaponsInputActive = false;
}

void wallRunningSystem::changeCameraState() {
    if (!wallRunningActive) return mainPlayerCamera->letGo(this);
    previousCameraState = mainPlayerCamera->getCurrentStateName();
    if (mainPlayerCamera->isCameraTypeFree())
        mainPlayerCamera->hold(wallRunningOnRightSide ? newCameraStateOnThirdPersonRightSide : newCameraStateOnThirdPersonLeftSide, this);
}

void wallRunningSystem::leaveWall(vector3 impulse) {
    // Ending first is fine for the push: the side flags it reads survive the end of the run.
    setWallRunningActiveState(false);
    setWallRunningImpulseForce(impulse, false);
}

/// He has just run onto the wall without a jump: one pressed now was to bring him there, not off it.
bool wallRunningSystem::hasJustRunOntoWall() const {
    return !mainPlayerController->jump && lastTimeWallRunningDisabled.hasElapsed(1) && !lastTimeWallRunningActive.hasElapsed(0.25);
}

void wallRunningSystem::setJumpActive() {
    if (!wallRunningActive || hasJustRunOntoWall()) return;
    const float viewAngle = playerCameraTransform
            ? std::fabs(signedAngle(playerCameraTransform->forward(), playerTransform->forward(), playerTransform->up()))
            : 0;
    const vector2 range = surfaceAngleDiffRangeToWallRunning;
    // Both limits are excluded. With a range of {20, 80}, a view turned 45 degrees to either side
    // of the run pushes along the camera, and one turned 10 degrees along the body.
    const bool usesCameraDirection = useSurfaceAngleDiffToJumpInCameraDirection && viewAngle > range.x && viewAngle < range.y;
    // Restarts the 0.05 seconds that checkIfActivateExternalForce waits before it looks for a
    // wall.
    lastTimeWallRunningActive.setToNow();
    setWallRunningActiveState(false);
    setWallRunningImpulseForce(usesCameraDirection ? wallRunningImpulseOnJumpCameraDirection : wallRunningImpulseOnJump,
            usesCameraDirection);
}

void wallRunningSystem::setWallRunningImpulseForce(vector3 forceAmount, bool useCameraDirection) {
    const transform& axes = useCameraDirection && playerCameraTransform ? *playerCameraTransform : *playerTransform;
    // A positive x leads away from the wall on both sides: to his left from a right-hand wall, to
    // his right from a left-hand one.
    vector3 change = axes.forward() * forceAmount.z + axes.up() * forceAmount.y
            + axes.right() * (wallRunningOnRightSide ? -forceAmount.x : forceAmount.x);
    // With a limit the push is a velocity to reach, not one to add. Wanting 8 ahead while moving
    // at 5 leaves a difference of 3, which a limit of 2 cuts to 2.
    if (maxVelocityChangeWallRunning > 0) change = withLengthAtMost(change - mainRigidbody->velocity(), maxVelocityChangeWallRunning);
    // The controller is told the same change that the body receives.
    mainPlayerController->setVelocityChangeValue(change);
    mainRigidbody->addForce(change, forceMode::velocityChange);
}

void wallRunningSystem::resetCOMRotation() { resetCOMRoutine = recoverAfterRun(); }

/// For half a second only, since flying may tilt the body again. Then the weapon is drawn, as soon as he may move.
routine wallRunningSystem::recoverAfterRun() {
    const vector3 uprightPosition{0, originalCOMYPosition, 0};
    // Starting at 1 skips the loop, which would otherwise use a COM that may be missing.
    float lerpFactor = useCharacterCOMOffset && COM ? 0 : 1;
    for (easedMove ease(0.5f); lerpFactor < 1;) {
        lerpFactor = ease.nextLerpFactor();
        COM->setLocalPose(lerp(COM->localPosition(), uprightPosition, lerpFactor), slerp(COM->localRotation(), {}, lerpFactor));
        co_await nextFrame();
    }
    if (!drawWeaponsIfCarriedPreviously) co_return;
    co_await seconds(1);
    while (carryingWeaponsPreviously && !mainPlayerController->canPlayerMove()) co_await nextFrame();
    // Clearing the note while reading it makes for one draw per weapon put away. The manager
    // exists whenever the note is set, since beginRun checks for it first.
    if (std::exchange(carryingWeaponsPreviously, false) && !mainPlayerController->isPlayerOnFirstPerson())
        mainPlayerWeaponsManager->checkIfDrawSingleOrDualWeapon();
}

/// Whoever comes back stands upright.
void wallRunningSystem::switchedOff() {
    disableExternalControllerState();
    // Ending a run has just started a recovery, so this must come after it. The upright pose is
    // then set in one go instead of over half a second.
    resetCOMRoutine.stop();
    carryingWeaponsPreviously = false;
    if (useCharacterCOMOffset && COM) COM->setLocalPose({0, originalCOMYPosition, 0}, {});
}

void wallRunningSystem::logDebug(const std::string& text) const {
    if (showDebugPrint) logInformation(text, this);
}
