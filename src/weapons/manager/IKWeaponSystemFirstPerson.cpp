// First person, where only the weapon's own hands are seen; and drawing or holstering at once, in both views.
#include "character/ik/IKSystem.h"
#include "core/BezierSpline.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

// Draws, holsters, aims and reloads the weapon in first person, and draws or holsters it at once
// in either view. The timed actions set their state and start a routine through startMotion, which
// eases the weapon or waits for the animator's clips before the motion is ended. A reload played
// by clips is the exception: its routine returns early and reloadAnimatorStateComplete ends the
// motion. The quick versions stop any movement first and then write the end state directly.
void IKWeaponSystem::resetWeaponPositionInFirstPerson() { placeAt(poses(true).keepPosition); }

void IKWeaponSystem::drawOrKeepWeaponFirstPerson(bool state) {
    // Only a weapon at rest and not yet carried is put at the keep position. One caught in the
    // middle of a motion is drawn from where it is, so it doesn't jump.
    if (state && !carryingWeapon && !moving) resetWeaponPositionInFirstPerson();
    const bool isMotionNeeded = beginDrawOrKeep(state);
    if (state) crouchingActive = firstPersonWeaponInfo->useCrouchPosition && weaponsManager->isPlayerCrouching();
    if (isMotionNeeded) startMotion(motionType::drawOrKeep, drawOrKeepWeaponFirstPersonRoutine());
    setLastTimeMoved();
    clearRunWallAndMeleeStates();
}

routine IKWeaponSystem::drawOrKeepWeaponFirstPersonRoutine() {
    // Kept as a local for the whole routine, since carrying may change while it waits.
    const bool draws = carrying;
    const ref<transform> end = draws ? carryPosition(true) : poses(true).keepPosition;
    if (draws) {
        enableOrDisableWeaponMesh(true);
        enableOrDisableFirstPersonArms(true);
        weaponSystemManager->changeHUDPosition(false);
    }
    if (useWeaponAnimatorFirstPerson && mainWeaponAnimatorSystem) {
        const ref<weaponAnimatorSystem> animatorSystem = mainWeaponAnimatorSystem;
        draws ? animatorSystem->setDrawState(true) : animatorSystem->setHolsterState(true);
        // A draw clip plays with the weapon already in its carry position. For a holster the
        // weapon stays where it is while the clip runs, and finishDrawOrKeepFirstPerson moves it
        // afterwards.
        if (draws) placeAt(end);
        const float duration = draws ? animatorSystem->drawDuration : animatorSystem->holsterDuration;
        co_await seconds(duration);
    } else {
        // Holstering runs at half the drawing speed: a setting of 4 draws at 4 and holsters at 2.
        const float speed = firstPersonWeaponInfo->drawWeaponMovementSpeed / (draws ? 1 : 2);
        co_await easeTo(end, speed);
    }
    endMotion();
}

void IKWeaponSystem::finishDrawOrKeepFirstPerson() {
    // motionEndsInHand decides which end this is: in the hand the weapon only needs its carry
    // position, otherwise everything seen in first person is put away below.
    carryingWeapon = motionEndsInHand;
    if (motionEndsInHand) return placeAt(carryPosition(true));
    if (useWeaponAnimatorFirstPerson && mainWeaponAnimatorSystem) mainWeaponAnimatorSystem->setWeaponInFirstPersonStateActiveState(false);
    attachTo(weaponSystemManager->getWeaponParent());
    resetWeaponPositionInFirstPerson();
    resetWeaponMeshTransform();
    enableOrDisableWeaponMesh(false);
    enableOrDisableFirstPersonArms(false);
    // The camera is shared, so it stays on while the manager still has weapons in use.
    if (!weaponsManager->isUsingWeapons()) weaponsManager->enableOrDisableWeaponsCamera(false);
    setWeaponParent(false);
}

void IKWeaponSystem::aimOrDrawWeaponFirstPerson(bool state) {
    if (!currentWeapon) return;
    const IKWeaponInfo& info = *firstPersonWeaponInfo;
    stopWeaponMovement();
    aiming = state;
    // Leaving aim returns to the crouch pose only when crouching is active and such a pose exists;
    // otherwise the walk pose is used.
    if (!state) setTargetPose(crouchingActive && info.crouchPosition ? info.crouchPosition : info.walkPosition);
    else setTargetPose(info.useSightPosition && weaponSystemManager->isUsingSight() ? info.sightPosition : info.aimPosition);
    startMotion(motionType::aim, aimOrDrawWeaponFirstPersonRoutine());
    setLastTimeMoved();
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
    if (state) resetSwayValue();
}

routine IKWeaponSystem::aimOrDrawWeaponFirstPersonRoutine() {
    const bool hasClips = useWeaponAnimatorFirstPerson && mainWeaponAnimatorSystem;
    if (hasClips) mainWeaponAnimatorSystem->setAimState(aiming);
    // Without extra movement the target set by the caller is replaced by the carry position. This
    // has to happen before the move below starts towards it.
    if (hasClips && !mainWeaponAnimatorSystem->useAimExtraMovement) setTargetPose(carryPosition(true));  // the clips do the rest
    co_await moveWeaponToPositionRoutine(firstPersonWeaponInfo->aimMovementSpeed);
    endMotion();
}

// At once

void IKWeaponSystem::quickDrawWeaponThirdPerson() {
    // Read before the two calls below and put back after them, so the flag comes through the draw
    // unchanged whatever they do to it.
    const bool wereHandsBusy = handsBusyWithAct;
    stopWeaponMovement();
    beginDrawOrKeep(true);
    handsBusyWithAct = wereHandsBusy;  // the view has changed in the middle of an act
    takeFromHolster();
    placeAt(poses(false).walkPosition);
    carryingWeapon = true;
    clearRunWallAndMeleeStates();
    checkDeactivateIKIfNotAiming();
    resetElbowIKPositions();
}

void IKWeaponSystem::quickKeepWeaponThirdPerson() {
    completeReload();
    stopWeaponMovement();
    aiming = carrying = false;
    placeOnHolster();
    // The followers are put where the hands are now, so none is left at the point a stopped
    // movement had reached.
    for (const auto& hand : activeHands())
        if (hand->waypointFollower && hand->handTransform) hand->waypointFollower->setPosition(hand->handTransform->position());
    clearRunWallAndMeleeStates();
}

void IKWeaponSystem::quickKeepWeaponThirdPersonAction() {
    quickKeepWeaponThirdPerson();
    // Takes the hands off IK in the same call, with no fading out.
    for (const auto& hand : activeHands()) hand->HandIKWeight = 0;
}

void IKWeaponSystem::quickKeepWeaponFirstPerson() {
    completeReload();
    stopWeaponMovement();
    // Clearing motionEndsInHand makes the finish step below take its holster branch, which also
    // leaves carryingWeapon false.
    aiming = carrying = motionEndsInHand = false;
    finishDrawOrKeepFirstPerson();
    clearRunWallAndMeleeStates();
}

/// Putting it away completes a reload.
void IKWeaponSystem::completeReload() {
    if (!reloadingWeapon) return;
    endMotion();
    weaponSystemManager->stopReloadAction();
}

// Reloading

bool IKWeaponSystem::isReloadingWeapon() { return reloadingWeapon || weaponSystemManager->isReloadingWithAnimationActive(); }

void IKWeaponSystem::reloadWeaponFirstPerson() {
    if (!firstPersonWeaponInfo->useReloadMovement) return;
    // Aiming is given up before the reload motion starts, both the aim itself and the pressed
    // state of its input.
    if (aiming) {
        weaponsManager->aimCurrentWeapon(false);
        weaponsManager->disableAimModeInputPressedState();
    }
    startMotion(motionType::reload, reloadRoutine());
    clearRunWallAndMeleeStates();
}

routine IKWeaponSystem::reloadRoutine() {
    const weaponPoses& viewPoses = poses(true);
    // Must come before the lines below, which read reloadAnimatorActive. It is set only when the
    // weapon uses its animator, so testing it first also guards the access to the animator.
    checkReloadAnimatorState(true);
    const bool hasReloadPosition = reloadAnimatorActive && mainWeaponAnimatorSystem->useReloadPosition;
    const ref<transform> begin = hasReloadPosition ? mainWeaponAnimatorSystem->reloadPosition : viewPoses.walkPosition;
    co_await easeTo(begin, 1);
    // The motion stays open here on purpose, until reloadAnimatorStateComplete ends it.
    if (reloadAnimatorActive) co_return;  // its clips say when it is over
    const ref<BezierSpline> curve = viewPoses.reloadSpline;
    if (curve) co_await followSpline(curve, viewPoses.reloadDuration, viewPoses.reloadLookDirectionSpeed, false);
    // Asked for only after the curve, so a carry position that changed during the reload is the
    // one returned to.
    const ref<transform> end = carryPosition(true);
    co_await easeTo(end, firstPersonWeaponInfo->drawWeaponMovementSpeed);
    endMotion();
}

void IKWeaponSystem::reloadAnimatorStateComplete() {
    if (!useWeaponAnimatorFirstPerson) return;
    reloadAnimatorActive = false;
    // Another motion may have taken over from the reload by now, and that one must not be cut
    // short.
    if (motion == motionType::reload) endMotion();
    // A reload position of its own leaves the weapon away from its carry pose, so the move out of
    // aim is used to bring it back.
    if (mainWeaponAnimatorSystem->useReloadPosition) aimOrDrawWeaponFirstPerson(false);
}

void IKWeaponSystem::setNewReloadTimeFirstPerson(float newValue) { weaponSystemManager->setNewReloadTimeFirstPerson(newValue); }

void IKWeaponSystem::reloadSingleProjectile() { weaponSystemManager->reloadSingleProjectile(); }

void IKWeaponSystem::pauseOrResumePlaySoundOnWeapon(bool state) { weaponSystemManager->pauseOrResumePlaySoundOnWeapon(state); }

// Its own clips

void IKWeaponSystem::checkIdleAnimatorState(bool state) {
    // Does nothing for a weapon without an animator, so callers needn't ask first; the walk, run
    // and reload versions below work the same way.
    if (useWeaponAnimatorFirstPerson) mainWeaponAnimatorSystem->setIdleState(state);
}

void IKWeaponSystem::checkWalkAnimatorState(bool state) {
    if (useWeaponAnimatorFirstPerson) mainWeaponAnimatorSystem->setWalkState(state);
}

void IKWeaponSystem::checkRunAnimatorState(bool state) {
    if (useWeaponAnimatorFirstPerson) mainWeaponAnimatorSystem->setRunState(state);
}

void IKWeaponSystem::checkReloadAnimatorState(bool state) {
    if (!useWeaponAnimatorFirstPerson) return;
    // Set along with the clip, so that reloadRoutine knows whether to follow the spline or leave
    // the ending to the animator.
    reloadAnimatorActive = state;
    mainWeaponAnimatorSystem->setReloadState(state);
}
