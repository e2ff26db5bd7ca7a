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
    const bool wasReloading = deed == deeds::reload;
    resetActiveStates();
    if (wasReloading && mainIKWeaponSystem && !world().isClosing()) mainIKWeaponSystem->arriveAtOnce();
}
void weaponAnimatorSystem::say(const char* what, bool state) const {
    if (showDebugPrint) logInformation(std::string("Set ") + what + " State " + (state ? "True" : "False"), this);
}
void weaponAnimatorSystem::play(const std::string& clip) { if (weaponAnimator) weaponAnimator->crossFade(clip, 0.1f); }
static const magazine& roundsOf(const weaponAnimatorSystem& clips) { return clips.mainIKWeaponSystem->weaponSystemManager->weaponSettings; }

// How its carrier moves

void weaponAnimatorSystem::setIdleState(bool state) { setWay(ways::idle, state); }
void weaponAnimatorSystem::setWalkState(bool state) { setWay(ways::walk, state); }
void weaponAnimatorSystem::setRunState(bool state) { setWay(ways::run, state); }
void weaponAnimatorSystem::setWay(ways next, bool state) {
    if (!weaponAnimatorEnabled || deed != deeds::none || (way == next) == state) return;
    say(next == ways::idle ? "Idle" : next == ways::walk ? "Walk" : "Run", state);
    way = state ? next : ways::none;
    if (way == ways::idle && std::exchange(noAmmoActive, false)) play(noAmmoAnimatorName);
    else if (way == ways::idle && useIdleAnimation) play(idleAnimatorName);
    else if (way == ways::walk && useWalkAnimation) play(walkAnimatorName);
    else if (way == ways::run && useRunAnimation) play(runAnimatorName);
}

// Taken out, aimed, put away

void weaponAnimatorSystem::setDrawState(bool state) {
    if (!weaponAnimatorEnabled || !state) return;
    say("Draw", state);
    setWeaponInFirstPersonStateActiveState(true);
    play(drawAnimatorname);
}
void weaponAnimatorSystem::setHolsterState(bool state) {
    if (!weaponAnimatorEnabled || !state) return;
    say("Holster", state);
    resetActiveStates();
    deed = deeds::holster;                              // until it is handed back or drawn again
    play(holsterAnimatorName);
}
void weaponAnimatorSystem::setAimState(bool state) {
    if (!weaponAnimatorEnabled) return;
    say("Aim", state);
    aimActive = state;
    way = ways::none;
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
    for (const auto& part : weaponMeshPartInfoList) part->weaponMeshTransform->setLocalPose(part->originalWeaponMeshPosition, part->originalWeaponMeshRotation);
}

// Shots, reloads and blows: the new one ends the old one

void weaponAnimatorSystem::beginDeed(deeds next, routine course) {
    stopAnimatorRoutine();
    way = ways::none;
    deed = next;
    animatorRoutine = std::move(course);
}
void weaponAnimatorSystem::stopAnimatorRoutine() {
    animatorRoutine.stop();
    if (std::exchange(deed, deeds::none) == deeds::shot && mainIKWeaponSystem) mainIKWeaponSystem->shootAnimatorStateComplete();
}
void weaponAnimatorSystem::resetActiveStates() {
    stopAnimatorRoutine();
    way = ways::none;
    aimActive = aimingPreviously = noAmmoActive = false;
}
void weaponAnimatorSystem::endDeed() {
    deed = deeds::none;
    if (!aimActive && !aimingPreviously) return setWay(ways::idle, true);
    if (!std::exchange(aimActive, true) && useAimInAnimation) play(aimInAnimatorName);
}

void weaponAnimatorSystem::setShootState(bool state) {
    if (!weaponAnimatorEnabled) return;
    say("Shoot", state);
    if (!state) return stop(deeds::shot);
    aimingPreviously = false;
    noAmmoActive = checkIfNoAmmoRemain && !roundsOf(*this).hasReserve() && roundsOf(*this).clipSize <= 1;
    beginDeed(deeds::shot, shootRoutine());
}
routine weaponAnimatorSystem::shootRoutine() {
    play(noAmmoActive ? shootLastProjectileAnimatorName : aimActive ? shootAimAnimatorName : shootAnimatorName);
    const float length = noAmmoActive ? shootDuration / 2 : shootDuration;
    co_await seconds(length);
    mainIKWeaponSystem->shootAnimatorStateComplete();
    endDeed();
}

void weaponAnimatorSystem::setReloadState(bool state) {
    if (!weaponAnimatorEnabled) return;
    say("Reload", state);
    if (!state) return stop(deeds::reload);
    aimingPreviously = std::exchange(aimActive, false);
    noAmmoActive = false;
    beginDeed(deeds::reload, reloadRoutine());
}
routine weaponAnimatorSystem::reloadRoutine() {
    const bool isEmpty = roundsOf(*this).clipSize <= 0 && !reloadProjectilesOneByOne;
    play(isEmpty ? reloadWithoutAmmoAnimatorName : reloadWithAmmoAnimatorName);
    const float length = isEmpty ? reloadWithoutAmmoDuration : reloadWithAmmoDuration;
    if (reloadProjectilesOneByOne) co_await reloadOneByOne();
    else co_await seconds(length);
    mainIKWeaponSystem->reloadAnimatorStateComplete();
    endDeed();
}
routine weaponAnimatorSystem::reloadOneByOne() {
    /// However it ends, the weapon is heard again.
    struct silence {
        explicit silence(const ref<IKWeaponSystem>& w) : weapon(w) { if (weapon) weapon->pauseOrResumePlaySoundOnWeapon(true); }
        ~silence() { if (weapon) weapon->pauseOrResumePlaySoundOnWeapon(false); }
        ref<IKWeaponSystem> weapon;
    };
    const silence rests(pauseRegularReloadSound ? mainIKWeaponSystem : nullptr);
    const magazine& rounds = roundsOf(*this);
    int missing = mainIKWeaponSystem->weaponSystemManager->getMagazineSize() - rounds.clipSize;
    if (!rounds.infiniteAmmo) missing = std::min(missing, rounds.remainAmmo);
    mainIKWeaponSystem->setNewReloadTimeFirstPerson(reloadProjectileCloseDuration + reloadProjectileOpenDuration + reloadWithAmmoDuration * static_cast<float>(missing));
    eventOnReloadProjectileOpen();
    co_await seconds(reloadProjectileOpenDuration);
    for (; missing > 0; --missing) {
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
        currentWeaponMeleeAttackInfo = meleeAttackAnimatorNameList[randomInt(0, static_cast<int>(meleeAttackAnimatorNameList.size()))];
}
float weaponAnimatorSystem::getMeleeAttackStartDuration() const { return currentWeaponMeleeAttackInfo ? currentWeaponMeleeAttackInfo->meleeAttackStartDuration : meleeAttackStartDuration; }
float weaponAnimatorSystem::getMeleeAttackMiddleDuration() const { return currentWeaponMeleeAttackInfo ? currentWeaponMeleeAttackInfo->meleeAttackMiddleDuration : meleeAttackMiddleDuration; }
float weaponAnimatorSystem::getMeleeAttackEndDuration() const { return currentWeaponMeleeAttackInfo ? currentWeaponMeleeAttackInfo->meleeAttackEndDuration : meleeAttackEndDuration; }
void weaponAnimatorSystem::setMeleeAttackState(bool state) {
    if (!weaponAnimatorEnabled || (deed == deeds::blow) == state) return;
    say("Melee Attack", state);
    if (!state) return stop(deeds::blow);
    aimActive = aimingPreviously = false;
    beginDeed(deeds::blow, meleeAttackRoutine());
}
routine weaponAnimatorSystem::meleeAttackRoutine() {
    const auto blow = currentWeaponMeleeAttackInfo;
    play(blow ? blow->meleeAttackAnimatorName : meleeAttackAnimatorName);
    const float length = blow ? blow->meleeAttackAnimationDuration : meleeAttackAnimationDuration;
    co_await seconds(length);
    endDeed();
}

void weaponAnimatorSystem::enableOrDisableWeaponAnimator(bool state) {
    weaponAnimatorEnabled = state;
    if (!weaponAnimator) weaponAnimator = object().getBelow<animator>();
    if (!mainIKWeaponSystem) return;
    mainIKWeaponSystem->useWeaponAnimatorFirstPerson = state;
    if (!mainIKWeaponSystem->mainWeaponAnimatorSystem) mainIKWeaponSystem->mainWeaponAnimatorSystem = this;
}
