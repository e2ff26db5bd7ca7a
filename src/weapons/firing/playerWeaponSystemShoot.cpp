#include "platform/audio/soundSource.h"
#include "platform/scene/scene.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

float playerWeaponSystem::pace() { return weaponSettings.fireRate * (weaponsManager ? weaponsManager->fireRateMultiplierStat : 1); }
float playerWeaponSystem::reach() const { return weaponSettings.useInfiniteRaycastDistance ? endless : weaponSettings.maxRaycastDistance; }

void playerWeaponSystem::shootWeapon(bool isThirdPersonView, bool shootAtKeyDown) {
    const weaponInfo& s = weaponSettings;
    if (!maySend(shootAtKeyDown)) return;
    if (s.automatic && s.useBurst && trigger == triggers::free && s.burstAmount >= 1) pull(triggers::burst);

    if (weaponsManager->useCameraShakeOnShootEnabled) checkWeaponCameraShake();
    IKWeaponManager->startRecoil(isThirdPersonView);
    IKWeaponManager->setLastTimeMoved();
    if (usingDualWeapon) {
        if (s.shakeUpperBodyShootingDualWeapons) weaponsManager->checkDualWeaponShakeUpperBodyRotationRoutine(s.dualWeaponShakeAmount, s.dualWeaponShakeSpeed, usingRightHandDualWeapon);
    } else if (s.shakeUpperBodyWhileShooting) weaponsManager->checkShakeUpperBodyRotationRoutine(s.shakeAmount, s.shakeSpeed);
    IKWeaponManager->setShotCameraNoise();
    if (!silencerActive) checkWeaponShootNoise();
    playWeaponSoundEffect(true);
    enableMuzzleFlashLight();
    createMuzzleFlash();
    if (weaponHasAnimation && s.useFireAnimation) playFireClip();
    if (!s.createShellsOnReload) shellCreated = false;

    const unsigned before = lettingGo;
    fireProjectiles();
    if (lettingGo != before) return;                    // a hit of its own has killed who fires, or taken it from him
    if (s.weaponWithAbility) noteShot();
    pushShooter();
    endLock();
    if (s.weaponWithAbility && s.useEventOnFireWeapon) s.eventOnFireWeapon();
}

bool playerWeaponSystem::maySend(bool shootAtKeyDown) {
    const weaponInfo& s = weaponSettings;
    const bool isRefused = !IKWeaponManager->weaponCanFire() || IKWeaponManager->moving || reloading || reloadingWithAnimationActive;
    if (!isRefused || !shootAtKeyDown) checkWeaponAbility(shootAtKeyDown);  // who lets go is heard at any time
    const bool isEmpty = usesRounds() && s.isEmpty();
    if (!isRefused && isEmpty) clickEmpty(shootAtKeyDown);
    if (isRefused || isEmpty || !isPaceOver()) {
        if (!shootAtKeyDown) endLock();
        return false;
    }
    if (s.shootAProjectile || s.launchProjectile) weaponsManager->setVisibleToAIState(true);
    if (s.isHommingProjectile && shootAtKeyDown) {
        if (trigger == triggers::free) pull(triggers::locking);
        return false;
    }
    const bool isFireClipInTheWay = weaponHasAnimation && s.useFireAnimation && isFireClipPlaying();
    const bool fires = (shootAtKeyDown || (s.isHommingProjectile && !locatedEnemies.empty())) && !isFireClipInTheWay;
    if (!fires && !shootAtKeyDown) endLock();
    return fires;
}
void playerWeaponSystem::clickEmpty(bool shootAtKeyDown) {
    if (!shootAtKeyDown || weaponSettings.hasReserve()) return;
    weaponsManager->setWeaponRemainAmmoFromInventory(this);
    if (weaponSettings.hasReserve()) return;            // it reloads by itself
    playWeaponSoundEffect(false);
    if (!weaponsManager->changeToNextWeaponIfAmmoEmpty) return;
    weaponsManager->changeToNextWeaponWithAmmo();
    const bool hasNone = weaponsManager->currentIKWeapon == IKWeaponManager && !weaponsManager->changingWeapon;
    if (hasNone) weaponsManager->checkIfKeepSingleOrDualWeapon();      // with free hands one can strike
}
void playerWeaponSystem::checkWeaponAbilityHoldButton() {
    if (weaponSettings.weaponWithAbility && weaponSettings.useHoldButton) weaponSettings.holdButtonAction();
}

// What its projectiles are told

vector3 playerWeaponSystem::setProjectileSpread() const {
    const weaponInfo& s = weaponSettings;
    float most = 0;
    if (carryingWeaponInFirstPerson) most = aimingInFirstPerson ? s.firstPersonSpreadAmountAiming : s.firstPersonSpreadAmountNoAiming;
    if (carryingWeaponInThirdPerson) most = weaponsManager->isUsingFreeFireMode() ? s.thirdPersonSpreadAmountNoAiming : s.thirdPersonSpreadAmountAiming;
    const float multiplier = weaponsManager->spreadMultiplierStat;
    return randomSpread(most) * (multiplier > 0 ? multiplier : 1);
}
void playerWeaponSystem::fillRecord(projectileInfo& record) {
    const playerWeaponsManager& m = *weaponsManager;
    record.projectileDamage = m.damageMultiplierStat * (weaponSettings.projectileDamage + m.extraDamageStat);
    record.targetToDamageLayer = m.targetToDamageLayer;
    record.targetForScorchLayer = m.targetForScorchLayer;
    record.useCustomIgnoreTags = m.useCustomIgnoreTags;
    record.customTagsToIgnoreList = m.customTagsToIgnoreList;
}
void playerWeaponSystem::completeOrder(shotOrder& order) {
    const weaponInfo& s = weaponSettings;
    order.reach = reach();
    if (s.checkIfSurfacesCloseToWeapon && carryingWeaponInThirdPerson && !weaponsManager->usedByAI) order.closest = s.minDistanceToCheck;
    order.showsMisses = true;
    if (weaponsManager->useCustomIgnoreTags) order.letPast = weaponsManager->customTagsToIgnoreList;
    if (s.useProjectileSpread) order.spread = [this] { return setProjectileSpread(); };
    if (!s.checkGravitySystemOnProjectile) return;
    order.normal = weaponsManager->getCurrentNormal();
    if (s.checkCircumnavigationValuesOnProjectile) order.roundGravity = s.gravityForceForCircumnavigationOnProjectile;
}

ref<soundSource> playerWeaponSystem::nextSource() { return weaponSettings.useSoundsPool && weaponSettings.weaponEffectSourceTemplate ? getAudioSourceFromPool() : weaponEffectsSource; }
ref<soundSource> playerWeaponSystem::getAudioSourceFromPool() {
    weaponInfo& s = weaponSettings;
    const int count = static_cast<int>(weaponEffectsSourceList.size());
    if (count >= s.maxSoundsPoolAmount) {
        for (const auto& source : weaponEffectsSourceList)
            if (!source->isPlaying()) return source;
        s.maxSoundsPoolAmount = count + 1;
    }
    const auto made = world().copy(s.weaponEffectSourceTemplate, object().transform.position(), {}, s.weaponEffectSourceParent ? &s.weaponEffectSourceParent->object() : &object());
    made->setActive(true);
    return weaponEffectsSourceList.emplace_back(made->get<soundSource>());
}
