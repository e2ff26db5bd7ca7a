// What a weapon in hand does by itself: lowered before walls, swung on the run, in jumps and in a crouch.
#include "platform/physics/queries.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

constexpr float calmSeconds = 0.4f;  // without a shot, before a weapon is lowered or swung

void IKWeaponSystem::activateWeaponUpdate() {
    if (isEnabled() && object().isActiveInScene()) updateRoutine = updateWeaponRoutine();
}

void IKWeaponSystem::stopActivateWeaponUpdate() { updateRoutine.stop(); }

routine IKWeaponSystem::updateWeaponRoutine() {
    const scopedFlag guard(weaponUpdateActive, updateRoutine);
    do {
        co_await afterPhysicsStep();
        if (!std::exchange(startInitialized, true)) {
            lastTimeWeaponActive.setToNow();
            if (!carrying) {
                setInitialWeaponState();
                setWeaponParent(false);
            }
        }
        updateWeaponState();
    } while (currentWeapon || !lastTimeWeaponActive.hasElapsed(5));
}

void IKWeaponSystem::updateWeaponState() {
    if (currentWeapon) {
        if (!weaponSystemManager->isWeaponUpdateActive()) weaponSystemManager->activateWeaponUpdate();
        if (!weaponsManager->weaponsAreMoving() && !editingAttachments)
            inFirstPerson ? updateFirstPersonStance() : updateThirdPersonStance();
    }
    if (!moving) disablingDualWeapon = false;
}

bool IKWeaponSystem::hasNotFiredFor(float time) const { return now() > weaponsManager->lastTimeFired + time; }

bool IKWeaponSystem::isSurfaceAhead(bool firstPerson) const {
    const weaponPoses& viewPoses = poses(firstPerson);
    const auto& from = viewPoses.surfaceCollisionRayPosition;
    rayHit hit;
    if (!from || !findSolid(from->position(), from->forward(), hit, viewPoses.collisionRayDistance, layer)) return false;
    // no floor is in the way of who aims at somebody before his feet
    return dot(hit.normal, weaponsManager->object().transform.up()) < 0.7f;
}

void IKWeaponSystem::updateThirdPersonStance() {
    const IKWeaponInfo& info = *thirdPersonWeaponInfo;
    playerWeaponsManager& m = *weaponsManager;
    if (meleeAtacking || actionActive || m.reloadingWithAnimationActive) return;
    if (weaponSystemManager->aimingInThirdPerson && !aimingWeaponInProcess && info.checkSurfaceCollision
            && !m.ignoreCheckSurfaceCollisionThirdPerson)
        if (const bool found = isSurfaceAhead(false); found != surfaceDetected) walkOrSurfaceCollision(found);
    const bool isAtRest = carryingWeapon && !moving && !aiming && !checkIfDeactivateIKIfNotAimingActive();
    if (info.useRunPosition && isAtRest && hasNotFiredFor(calmSeconds))
        walkOrRunWeaponPosition(m.isPlayerMoving() && !m.isObstacleToAvoidMovementFound());
}

void IKWeaponSystem::updateFirstPersonStance() {
    const IKWeaponInfo& info = *firstPersonWeaponInfo;
    playerWeaponsManager& m = *weaponsManager;
    if (!weaponSystemManager->carryingWeaponInFirstPerson || moving || meleeAtacking || aiming) {
        playerOnJumpStart = playerOnJumpEnd = false;  // it doesn't land later on
        return;
    }
    const bool hasStoppedFiring = hasNotFiredFor(calmSeconds), onGround = m.isPlayerOnGroundForWeapons(),
               isRunning = m.isPlayerMoving() && m.running;
    if (hasStoppedFiring && !weaponInRunPosition && info.checkSurfaceCollision && !m.ignoreCheckSurfaceCollisionFirstPerson)
        if (const bool found = m.isCarryWeaponInLowerPositionActive() || isSurfaceAhead(true); found != surfaceDetected)
            walkOrSurfaceCollision(found);
    if (hasStoppedFiring && info.useRunPosition && !jumpingOnProcess) walkOrRunWeaponPosition(isRunning && onGround);
    if (hasStoppedFiring && info.useNewFovOnRun && isRunning != playerRunning) m.setPlayerRunningState(isRunning, this);
    if (info.useJumpPositions) {
        // a jump reports twice
        if (!onGround && std::exchange(playerOnJumpStart, false) && !weaponInJumpStart) setJumpStatetWeaponPosition(true, false);
        if (onGround && std::exchange(playerOnJumpEnd, false) && !weaponInJumpEnd) setJumpStatetWeaponPosition(false, true);
    }
    if (info.useCrouchPosition && crouchingActive != m.isPlayerCrouching()) setCrouchStatetWeaponPosition(!crouchingActive);
}

void IKWeaponSystem::walkOrSurfaceCollision(bool surfaceFound) {
    if (!currentWeapon) return;
    const bool firstPerson = inFirstPerson;
    const weaponPoses& viewPoses = poses(firstPerson);
    surfaceDetected = surfaceFound;
    if (surfaceFound)
        setTargetPose(firstPerson && viewPoses.lowerWeaponPosition && weaponsManager->isCarryWeaponInLowerPositionActive()
                        ? viewPoses.lowerWeaponPosition
                        : viewPoses.surfaceCollisionPosition);
    else setTargetPose(firstPerson ? carryPosition(true) : viewPoses.aimPosition);
    setWeaponRegularCursorState(firstPerson);
    if (!firstPerson && !isUsingDualWeapon()) weaponsManager->checkSetExtraRotationRoutine(!surfaceFound);
    startMotion(motionType::stance, moveWeaponToPositionRoutine(viewInfo(firstPerson)->collisionMovementSpeed));
}

void IKWeaponSystem::walkOrRunWeaponPosition(bool inRunPosition) {
    if (!currentWeapon || weaponInRunPosition == inRunPosition) return;
    const bool firstPerson = inFirstPerson;
    disableOtherWeaponsStates();
    weaponInRunPosition = inRunPosition;
    setTargetPose(inRunPosition ? poses(firstPerson).runPosition : carryPosition(firstPerson));
    checkCursorState(firstPerson);
    if (firstPerson && useWeaponAnimatorFirstPerson) {
        inRunPosition ? checkRunAnimatorState(true) : checkWalkAnimatorState(true);
        if (mainWeaponAnimatorSystem && !mainWeaponAnimatorSystem->useWalkRunExtraMovement) return returnToCarryPosition();
    }
    startMotion(motionType::stance, moveWeaponToPositionRoutine(viewInfo(firstPerson)->runMovementSpeed));
}

void IKWeaponSystem::setJumpStatetWeaponPosition(bool isJumpStart, bool isJumpEnd) {
    if (!currentWeapon || surfaceDetected) return;  // it stays lowered
    const bool firstPerson = inFirstPerson;
    const IKWeaponInfo& info = *viewInfo(firstPerson);
    disableOtherWeaponsStates();
    setTargetPose(isJumpStart ? poses(firstPerson).jumpStartPosition : poses(firstPerson).jumpEndPosition);
    if (isJumpStart) startMotion(motionType::jump, moveWeaponToPositionRoutine(info.jumpStartMovementSpeed));
    else startMotion(motionType::jump, weaponEndJumpRoutine(info.jumpEndtMovementSpeed, info.delayAtJumpEnd));
    weaponInJumpStart = isJumpStart;
    weaponInJumpEnd = isJumpEnd;
}

routine IKWeaponSystem::weaponEndJumpRoutine(float movementSpeed, float delayAtJumpEnd) {
    co_await moveWeaponToPositionRoutine(movementSpeed);
    co_await seconds(delayAtJumpEnd);
    const bool firstPerson = inFirstPerson;
    setTargetPose(carryPosition(firstPerson));
    jumpingOnProcess = weaponInJumpEnd = false;
    co_await moveWeaponToPositionRoutine(viewInfo(firstPerson)->resetJumpMovementSped);
}

void IKWeaponSystem::setCrouchStatetWeaponPosition(bool state) {
    if (!currentWeapon) return;
    setLastTimeMoved();
    crouchingActive = state;
    if (surfaceDetected) return;
    disableOtherWeaponsStates();
    setTargetPose(carryPosition(true));
    startMotion(motionType::stance, moveWeaponToPositionRoutine(firstPersonWeaponInfo->crouchMovementSpeed));
}

// What other motions leave behind

void IKWeaponSystem::resetOtherWeaponsStates() {
    if (!weaponsManager) return;
    if (std::exchange(playerRunning, false)) weaponsManager->resetPlayerRunningState();
    weaponsManager->checkIfAnyReticleActive();
}

/// Its clips begin from where it is carried: it may have been lowered.
void IKWeaponSystem::returnToCarryPosition() {
    stopWeaponMovement();
    setTargetPose(carryPosition(true));
    if (distance(weaponTransform->localPosition(), weaponPositionTarget) > 0.001f)
        startMotion(motionType::stance, moveWeaponToPositionRoutine(firstPersonWeaponInfo->collisionMovementSpeed));
}

void IKWeaponSystem::disableOtherWeaponsStates() {
    const bool cursorNeedsReset = surfaceDetected || cursorHidden;
    surfaceDetected = weaponInRunPosition = cursorHidden = meleeAtacking = false;
    setCurrentSwayInfo(true);
    if (!cursorNeedsReset || !weaponsManager) return;
    weaponsManager->enableOrDisableGeneralWeaponCursor(true);
    weaponsManager->enableOrDisableWeaponCursorUnableToShoot(false);
    weaponsManager->checkIfAnyReticleActive();
}

void IKWeaponSystem::setPlayerControllerMovementValues() {
    if (!weaponsManager) return;
    const IKWeaponInfo& info = *viewInfo(inFirstPerson);
    if (!aiming && !carrying) weaponsManager->setPlayerControllerMovementOriginalValues();
    else {
        weaponsManager->setPlayerControllerMovementValues(aiming ? info.useNewAimSpeed : info.useNewCarrySpeed,
                aiming ? info.newAimSpeed : info.newCarrySpeed);
        weaponsManager->setPlayerControllerCanRunValue(aiming ? info.canRunWhileAiming : info.canRunWhileCarrying);
    }
}

void IKWeaponSystem::setPlayerControllerMovementOriginalValues() {
    if (weaponsManager) weaponsManager->setPlayerControllerMovementOriginalValues();
}

void IKWeaponSystem::setWeaponRegularCursorState(bool firstPersonActive) {
    playerWeaponsManager& m = *weaponsManager;
    if (firstPersonActive && isOneOfPair() && surfaceDetected)
        if (!m.currentRightIKWeapon->surfaceDetected || !m.currentLeftIkWeapon->surfaceDetected) return;
    const bool hidesCursor = viewInfo(firstPersonActive)->hideCursorOnCollision && surfaceDetected;
    m.enableOrDisableGeneralWeaponCursor(!hidesCursor);
    cursorHidden = hidesCursor;
    m.enableOrDisableWeaponCursorUnableToShoot(surfaceDetected);
    m.checkIfAnyReticleActive();
}

void IKWeaponSystem::checkCursorState(bool firstPersonActive) {
    if (viewInfo(firstPersonActive)->hideCursorOnRun) {
        weaponsManager->enableOrDisableGeneralWeaponCursor(!weaponInRunPosition);
        cursorHidden = weaponInRunPosition;
    }
    if (thirdPersonWeaponInfo->useSwayInfo || firstPersonWeaponInfo->useSwayInfo) setCurrentSwayInfo(!weaponInRunPosition);
    weaponsManager->checkIfAnyReticleActive();
}
