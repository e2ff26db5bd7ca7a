/*
 * Plays a weapon's own animations in first person and times its shots, reloads and melee attacks.
 * One action at a time is held beside a locomotion state and the aim flags; while an action lasts,
 * requests to idle, walk or run are dropped. Shots, reloads and blows each run as a routine that
 * plays an animation, waits for a set duration and then returns to aim or idle, shots and reloads
 * reporting to the IK weapon first. A new action ends the old one, and the state setters do
 * nothing until the animator has been enabled.
 */
#include "weapons/manager/weaponAnimatorSystem.h"
#include "platform/animation/animator.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"

// The resting pose of each part is kept, because animations move the parts and leaving first
// person has to put them back.
void weaponAnimatorSystem::created() {
    for (const auto& part : weaponMeshPartInfoList) {
        part->originalWeaponMeshPosition = part->weaponMeshTransform->localPosition();
        part->originalWeaponMeshRotation = part->weaponMeshTransform->localRotation();
    }
}

/// The rig waits for the end of a reload.
void weaponAnimatorSystem::switchedOff() {
    // Read first, since the reset below clears the action.
    const bool wasReloading = action == actionKind::reload;
    resetActiveStates();
    if (wasReloading && mainIKWeaponSystem && !world().isClearing()) mainIKWeaponSystem->snapToTarget();
}

void weaponAnimatorSystem::logState(const char* stateName, bool state) const {
    if (showDebugPrint) logInformation(std::string("Set ") + stateName + " State " + (state ? "True" : "False"), this);
}

// Without an animator nothing is played, but the routines still wait and report, so the weapon's
// timing stays the same.
void weaponAnimatorSystem::play(const std::string& stateName) {
    if (weaponAnimator) weaponAnimator->crossFade(stateName, 0.1f);
}

// Needs the IK weapon and its weapon system to be set; a reload reads the magazine each time, a
// shot only with checkIfNoAmmoRemain.
static const magazine& magazineOf(const weaponAnimatorSystem& animatorSystem) {
    return animatorSystem.mainIKWeaponSystem->weaponSystemManager->weaponSettings;
}

// How its carrier moves

void weaponAnimatorSystem::setIdleState(bool state) { setLocomotion(locomotionKind::idle, state); }

void weaponAnimatorSystem::setWalkState(bool state) { setLocomotion(locomotionKind::walk, state); }

void weaponAnimatorSystem::setRunState(bool state) { setLocomotion(locomotionKind::run, state); }

void weaponAnimatorSystem::setLocomotion(locomotionKind which, bool state) {
    // A request that changes nothing ends here. While walking, setRunState(false) finds that run
    // is off already and leaves the walk alone; setRunState(true) replaces it.
    if (!weaponAnimatorEnabled || action != actionKind::none || (locomotion == which) == state) return;
    logState(which == locomotionKind::idle ? "Idle" : which == locomotionKind::walk ? "Walk" : "Run", state);
    locomotion = state ? which : locomotionKind::none;
    // The exchange uses the flag up: the first idle after the last round shows the empty weapon,
    // and later ones are ordinary.
    if (locomotion == locomotionKind::idle && std::exchange(noAmmoActive, false)) play(noAmmoAnimatorName);
    else if (locomotion == locomotionKind::idle && useIdleAnimation) play(idleAnimatorName);
    else if (locomotion == locomotionKind::walk && useWalkAnimation) play(walkAnimatorName);
    else if (locomotion == locomotionKind::run && useRunAnimation) play(runAnimatorName);
}

// Taken out, aimed, put away

void weaponAnimatorSystem::setDrawState(bool state) {
    if (!weaponAnimatorEnabled || !state) return;
    logState("Draw", state);
    // This restarts the animator, so it has to come before the draw animation is played.
    setWeaponInFirstPersonStateActiveState(true);
    play(drawAnimatorname);
}

void weaponAnimatorSystem::setHolsterState(bool state) {
    if (!weaponAnimatorEnabled || !state) return;
    logState("Holster", state);
    // The reset sets the action to none, so holster is assigned after it. No routine ends a
    // holster by time, and meanwhile idle, walk and run are refused.
    resetActiveStates();
    action = actionKind::holster;  // until it is handed back or drawn again
    play(holsterAnimatorName);
}

void weaponAnimatorSystem::setAimState(bool state) {
    if (!weaponAnimatorEnabled) return;
    logState("Aim", state);
    aimActive = state;
    // Forgotten so that the next idle, walk or run request counts as a change and plays again,
    // even if he moved that way all along.
    locomotion = locomotionKind::none;
    if (state ? useAimInAnimation : useAimOutAnimation) play(state ? aimInAnimatorName : aimOutAnimatorName);
}

void weaponAnimatorSystem::setWeaponInFirstPersonStateActiveState(bool state) {
    if (!weaponAnimatorEnabled) return;
    resetActiveStates();
    if (weaponAnimator) weaponAnimator->setEnabled(state);
    if (mainWeaponMeshParent) mainWeaponMeshParent->setLocalPosition(state ? weaponMeshOffsetAnimatorFirstPerson : vector3{});
    if (state) {
        if (!weaponAnimator) return;
        weaponAnimator->restart();
        weaponAnimator->advance(0.1f);
        return;
    }
    // The animator is off by now and can't overwrite the restored poses.
    for (const auto& part : weaponMeshPartInfoList)
        part->weaponMeshTransform->setLocalPose(part->originalWeaponMeshPosition, part->originalWeaponMeshRotation);
}

// Shots, reloads and blows: the new one ends the old one

void weaponAnimatorSystem::startAction(actionKind next, routine newRoutine) {
    stopAnimatorRoutine();
    // If idle stayed set, the return to idle at the end of the routine would look like no change
    // and play nothing.
    locomotion = locomotionKind::none;
    action = next;
    animatorRoutine = std::move(newRoutine);
}

void weaponAnimatorSystem::stopAnimatorRoutine() {
    animatorRoutine.stop();
    // A shot that is cut short is still reported as complete, so the weapon doesn't wait for it;
    // an interrupted reload is not. The action is cleared before the call.
    if (std::exchange(action, actionKind::none) == actionKind::shot && mainIKWeaponSystem) mainIKWeaponSystem->shootAnimatorStateComplete();
}

void weaponAnimatorSystem::resetActiveStates() {
    stopAnimatorRoutine();
    locomotion = locomotionKind::none;
    aimActive = aimingPreviously = noAmmoActive = false;
}

void weaponAnimatorSystem::resumeAimOrIdle() {
    // Cleared first, as setLocomotion refuses while an action lasts. After an aimed shot aimActive
    // is still true and nothing is played; after a reload from aim only aimingPreviously is, so
    // the weapon is raised again.
    action = actionKind::none;
    if (!aimActive && !aimingPreviously) return setLocomotion(locomotionKind::idle, true);
    if (!std::exchange(aimActive, true) && useAimInAnimation) play(aimInAnimatorName);
}

void weaponAnimatorSystem::setShootState(bool state) {
    if (!weaponAnimatorEnabled) return;
    logState("Shoot", state);
    if (!state) return stop(actionKind::shot);
    aimingPreviously = false;
    // With no reserve, a clip of 1 or 0 makes this the last shot, and a clip of 2 an ordinary one.
    noAmmoActive = checkIfNoAmmoRemain && !magazineOf(*this).hasReserve() && magazineOf(*this).clipSize <= 1;
    startAction(actionKind::shot, shootRoutine());
}

routine weaponAnimatorSystem::shootRoutine() {
    play(noAmmoActive ? shootLastProjectileAnimatorName : aimActive ? shootAimAnimatorName : shootAnimatorName);
    // The last shot takes half the time: a shootDuration of 0.4 gives 0.2, after which idle shows
    // the empty weapon.
    const float duration = noAmmoActive ? shootDuration / 2 : shootDuration;
    co_await seconds(duration);
    mainIKWeaponSystem->shootAnimatorStateComplete();
    resumeAimOrIdle();
}

void weaponAnimatorSystem::setReloadState(bool state) {
    if (!weaponAnimatorEnabled) return;
    logState("Reload", state);
    if (!state) return stop(actionKind::reload);
    // A reload lowers the weapon, and the earlier aim is remembered for resumeAimOrIdle.
    aimingPreviously = std::exchange(aimActive, false);
    noAmmoActive = false;
    startAction(actionKind::reload, reloadRoutine());
}

routine weaponAnimatorSystem::reloadRoutine() {
    // Decided before the wait, while the clip still has its old count. Loading one by one uses the
    // animation with ammo even from an empty clip, and does its own waiting.
    const bool isEmptyReload = magazineOf(*this).clipSize <= 0 && !reloadProjectilesOneByOne;
    play(isEmptyReload ? reloadWithoutAmmoAnimatorName : reloadWithAmmoAnimatorName);
    const float duration = isEmptyReload ? reloadWithoutAmmoDuration : reloadWithAmmoDuration;
    if (reloadProjectilesOneByOne) co_await reloadOneByOne();
    else co_await seconds(duration);
    mainIKWeaponSystem->reloadAnimatorStateComplete();
    resumeAimOrIdle();
}

routine weaponAnimatorSystem::reloadOneByOne() {
    /// However it ends, the weapon is heard again.
    struct soundPause {
        explicit soundPause(const ref<IKWeaponSystem>& w) : weapon(w) {
            if (weapon) weapon->pauseOrResumePlaySoundOnWeapon(true);
        }

        ~soundPause() {
            if (weapon) weapon->pauseOrResumePlaySoundOnWeapon(false);
        }

        ref<IKWeaponSystem> weapon;
    };

    // With pauseRegularReloadSound off the guard holds null and leaves the sound alone.
    const soundPause guard(pauseRegularReloadSound ? mainIKWeaponSystem : nullptr);
    const magazine& ammo = magazineOf(*this);
    // A magazine of 8 with 3 in the clip lacks 5; with 2 in reserve, 2 are loaded, but infinite
    // ammo loads all 5. Opening and closing at 0.5 each and 0.6 a round then make 2.2 in all.
    int missingRounds = mainIKWeaponSystem->weaponSystemManager->getMagazineSize() - ammo.clipSize;
    if (!ammo.infiniteAmmo) missingRounds = std::min(missingRounds, ammo.remainAmmo);
    mainIKWeaponSystem->setNewReloadTimeFirstPerson(reloadProjectileCloseDuration + reloadProjectileOpenDuration
            + reloadWithAmmoDuration * static_cast<float>(missingRounds));
    eventOnReloadProjectileOpen();
    co_await seconds(reloadProjectileOpenDuration);
    // The event opens each round and the round goes in after its wait, so a reload stopped midway
    // doesn't add the one in progress. With none missing, opening and closing still take their
    // time.
    for (; missingRounds > 0; --missingRounds) {
        eventOnReloadProjectileOneByone();
        co_await seconds(reloadWithAmmoDuration);
        mainIKWeaponSystem->reloadSingleProjectile();
    }
    if (useReloadProjectileClose) play(reloadProjectileCloseAnimatorName);
    eventOnReloadProjectileClose();
    co_await seconds(reloadProjectileCloseDuration);
}

// Call this before the durations are asked for and the attack begins, so that they all speak of
// the same blow. Null means the single attack's own values.
void weaponAnimatorSystem::setMeleeAttackInfo() {
    currentWeaponMeleeAttackInfo = nullptr;
    if (useMultipleMeleeAttacks && !meleeAttackAnimatorNameList.empty())
        currentWeaponMeleeAttackInfo = meleeAttackAnimatorNameList[randomIntBelow(0, static_cast<int>(meleeAttackAnimatorNameList.size()))];
}

float weaponAnimatorSystem::getMeleeAttackStartDuration() const {
    return currentWeaponMeleeAttackInfo ? currentWeaponMeleeAttackInfo->meleeAttackStartDuration : meleeAttackStartDuration;
}

float weaponAnimatorSystem::getMeleeAttackMiddleDuration() const {
    return currentWeaponMeleeAttackInfo ? currentWeaponMeleeAttackInfo->meleeAttackMiddleDuration : meleeAttackMiddleDuration;
}

float weaponAnimatorSystem::getMeleeAttackEndDuration() const {
    return currentWeaponMeleeAttackInfo ? currentWeaponMeleeAttackInfo->meleeAttackEndDuration : meleeAttackEndDuration;
}

void weaponAnimatorSystem::setMeleeAttackState(bool state) {
    // A second request during a blow is ignored and does not restart it, unlike a shot or a
    // reload.
    if (!weaponAnimatorEnabled || (action == actionKind::meleeAttack) == state) return;
    logState("Melee Attack", state);
    if (!state) return stop(actionKind::meleeAttack);
    // Neither aim flag survives, so the blow ends in idle unless he aims again meanwhile.
    aimActive = aimingPreviously = false;
    startAction(actionKind::meleeAttack, meleeAttackRoutine());
}

routine weaponAnimatorSystem::meleeAttackRoutine() {
    const auto attackInfo = currentWeaponMeleeAttackInfo;
    play(attackInfo ? attackInfo->meleeAttackAnimatorName : meleeAttackAnimatorName);
    const float duration = attackInfo ? attackInfo->meleeAttackAnimationDuration : meleeAttackAnimationDuration;
    co_await seconds(duration);
    resumeAimOrIdle();
}

void weaponAnimatorSystem::enableOrDisableWeaponAnimator(bool state) {
    weaponAnimatorEnabled = state;
    // Searched for below this object when none has been set. An IK weapon that already has an
    // animator system keeps it.
    if (!weaponAnimator) weaponAnimator = object().getBelow<animator>();
    if (!mainIKWeaponSystem) return;
    mainIKWeaponSystem->useWeaponAnimatorFirstPerson = state;
    if (!mainIKWeaponSystem->mainWeaponAnimatorSystem) mainIKWeaponSystem->mainWeaponAnimatorSystem = this;
}
