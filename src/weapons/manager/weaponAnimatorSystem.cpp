#include "weapons/manager/weaponAnimatorSystem.h"
#include "platform/animation/animator.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"

void weaponAnimatorSystem::created() {
    for (const auto& part : weaponMeshPartInfoList) {
        part->originalWeaponMeshPosition = part->weaponMeshTransform->localPosition();
        part->originalWeaponMeshRotation = part->weaponMeshTransform->localRotation();
    }
}

/// The rig waits for the end of a reload.
void weaponAnimatorSystem::switchedOff() {
    const bool wasReloading = action == actions::reload;
    resetActiveStates();
    if (wasReloading && mainIKWeaponSystem && !world().isClosing()) mainIKWeaponSystem->snapToTarget();
}

void weaponAnimatorSystem::logState(const char* stateName, bool state) const {
    if (showDebugPrint) logInformation(std::string("Set ") + stateName + " State " + (state ? "True" : "False"), this);
}

void weaponAnimatorSystem::play(const std::string& stateName) {
    if (weaponAnimator) weaponAnimator->crossFade(stateName, 0.1f);
}

static const magazine& magazineOf(const weaponAnimatorSystem& animatorSystem) {
    return animatorSystem.mainIKWeaponSystem->weaponSystemManager->weaponSettings;
}

// How its carrier moves

void weaponAnimatorSystem::setIdleState(bool state) { setLocomotion(locomotions::idle, state); }

void weaponAnimatorSystem::setWalkState(bool state) { setLocomotion(locomotions::walk, state); }

void weaponAnimatorSystem::setRunState(bool state) { setLocomotion(locomotions::run, state); }

void weaponAnimatorSystem::setLocomotion(locomotions which, bool state) {
    if (!weaponAnimatorEnabled || action != actions::none || (locomotion == which) == state) return;
    logState(which == locomotions::idle ? "Idle" : which == locomotions::walk ? "Walk" : "Run", state);
    locomotion = state ? which : locomotions::none;
    if (locomotion == locomotions::idle && std::exchange(noAmmoActive, false)) play(noAmmoAnimatorName);
    else if (locomotion == locomotions::idle && useIdleAnimation) play(idleAnimatorName);
    else if (locomotion == locomotions::walk && useWalkAnimation) play(walkAnimatorName);
    else if (locomotion == locomotions::run && useRunAnimation) play(runAnimatorName);
}

// Taken out, aimed, put away

void weaponAnimatorSystem::setDrawState(bool state) {
    if (!weaponAnimatorEnabled || !state) return;
    logState("Draw", state);
    setWeaponInFirstPersonStateActiveState(true);
    play(drawAnimatorname);
}

void weaponAnimatorSystem::setHolsterState(bool state) {
    if (!weaponAnimatorEnabled || !state) return;
    logState("Holster", state);
    resetActiveStates();
    action = actions::holster;  // until it is handed back or drawn again
    play(holsterAnimatorName);
}

void weaponAnimatorSystem::setAimState(bool state) {
    if (!weaponAnimatorEnabled) return;
    logState("Aim", state);
    aimActive = state;
    locomotion = locomotions::none;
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
    for (const auto& part : weaponMeshPartInfoList)
        part->weaponMeshTransform->setLocalPose(part->originalWeaponMeshPosition, part->originalWeaponMeshRotation);
}

// Shots, reloads and blows: the new one ends the old one

void weaponAnimatorSystem::startAction(actions next, routine newRoutine) {
    stopAnimatorRoutine();
    locomotion = locomotions::none;
    action = next;
    animatorRoutine = std::move(newRoutine);
}

void weaponAnimatorSystem::stopAnimatorRoutine() {
    animatorRoutine.stop();
    if (std::exchange(action, actions::none) == actions::shot && mainIKWeaponSystem) mainIKWeaponSystem->shootAnimatorStateComplete();
}

void weaponAnimatorSystem::resetActiveStates() {
    stopAnimatorRoutine();
    locomotion = locomotions::none;
    aimActive = aimingPreviously = noAmmoActive = false;
}

void weaponAnimatorSystem::resumeAimOrIdle() {
    action = actions::none;
    if (!aimActive && !aimingPreviously) return setLocomotion(locomotions::idle, true);
    if (!std::exchange(aimActive, true) && useAimInAnimation) play(aimInAnimatorName);
}

void weaponAnimatorSystem::setShootState(bool state) {
    if (!weaponAnimatorEnabled) return;
    logState("Shoot", state);
    if (!state) return stop(actions::shot);
    aimingPreviously = false;
    noAmmoActive = checkIfNoAmmoRemain && !magazineOf(*this).hasReserve() && magazineOf(*this).clipSize <= 1;
    startAction(actions::shot, shootRoutine());
}

routine weaponAnimatorSystem::shootRoutine() {
    play(noAmmoActive ? shootLastProjectileAnimatorName : aimActive ? shootAimAnimatorName : shootAnimatorName);
    const float duration = noAmmoActive ? shootDuration / 2 : shootDuration;
    co_await seconds(duration);
    mainIKWeaponSystem->shootAnimatorStateComplete();
    resumeAimOrIdle();
}

void weaponAnimatorSystem::setReloadState(bool state) {
    if (!weaponAnimatorEnabled) return;
    logState("Reload", state);
    if (!state) return stop(actions::reload);
    aimingPreviously = std::exchange(aimActive, false);
    noAmmoActive = false;
    startAction(actions::reload, reloadRoutine());
}

routine weaponAnimatorSystem::reloadRoutine() {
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

    const soundPause guard(pauseRegularReloadSound ? mainIKWeaponSystem : nullptr);
    const magazine& ammo = magazineOf(*this);
    int missingRounds = mainIKWeaponSystem->weaponSystemManager->getMagazineSize() - ammo.clipSize;
    if (!ammo.infiniteAmmo) missingRounds = std::min(missingRounds, ammo.remainAmmo);
    mainIKWeaponSystem->setNewReloadTimeFirstPerson(reloadProjectileCloseDuration + reloadProjectileOpenDuration
            + reloadWithAmmoDuration * static_cast<float>(missingRounds));
    eventOnReloadProjectileOpen();
    co_await seconds(reloadProjectileOpenDuration);
    for (; missingRounds > 0; --missingRounds) {
        eventOnReloadProjectileOneByone();
        co_await seconds(reloadWithAmmoDuration);
        mainIKWeaponSystem->reloadSingleProjectile();
    }
    if (useReloadProjectileClose) play(reloadProjectileCloseAnimatorName);
    eventOnReloadProjectileClose();
    co_await seconds(reloadProjectileCloseDuration);
}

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
    if (!weaponAnimatorEnabled || (action == actions::meleeAttack) == state) return;
    logState("Melee Attack", state);
    if (!state) return stop(actions::meleeAttack);
    aimActive = aimingPreviously = false;
    startAction(actions::meleeAttack, meleeAttackRoutine());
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
    if (!weaponAnimator) weaponAnimator = object().getBelow<animator>();
    if (!mainIKWeaponSystem) return;
    mainIKWeaponSystem->useWeaponAnimatorFirstPerson = state;
    if (!mainIKWeaponSystem->mainWeaponAnimatorSystem) mainIKWeaponSystem->mainWeaponAnimatorSystem = this;
}
