#include "platform/audio/soundSource.h"
#include "platform/scene/scene.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/shot.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

float playerWeaponSystem::fireInterval() { return weaponSettings.fireRate * (weaponsManager ? weaponsManager->fireRateMultiplierStat : 1); }

float playerWeaponSystem::shotRange() const {
    return weaponSettings.useInfiniteRaycastDistance ? endless : weaponSettings.maxRaycastDistance;
}

bool playerWeaponSystem::isFireBlocked() const {
    return reloading || reloadingWithAnimationActive || !IKWeaponManager->weaponCanFire() || IKWeaponManager->moving;
}

void playerWeaponSystem::recoil(bool isThirdPersonView) {
    const weaponInfo& s = weaponSettings;
    if (weaponsManager->useCameraShakeOnShootEnabled) checkWeaponCameraShake();
    IKWeaponManager->startRecoil(isThirdPersonView);
    IKWeaponManager->setLastTimeMoved();
    if (usingDualWeapon) {
        if (s.shakeUpperBodyShootingDualWeapons)
            weaponsManager->checkDualWeaponShakeUpperBodyRotationRoutine(s.dualWeaponShakeAmount, s.dualWeaponShakeSpeed,
                    usingRightHandDualWeapon);
    } else if (s.shakeUpperBodyWhileShooting) weaponsManager->checkShakeUpperBodyRotationRoutine(s.shakeAmount, s.shakeSpeed);
    IKWeaponManager->setShotCameraNoise();
}

void playerWeaponSystem::handleEmptyMagazine(bool shootAtKeyDown) {
    if (!shootAtKeyDown || weaponSettings.hasReserve()) return;
    weaponsManager->setWeaponRemainAmmoFromInventory(this);
    if (weaponSettings.hasReserve()) return;  // it reloads by itself
    playWeaponSoundEffect(false);
    const bool pairHasAmmo = usingDualWeapon
            && (weaponsManager->currentRightWeaponSystem->hasAnyAmmo() || weaponsManager->currentLeftWeaponSystem->hasAnyAmmo());
    if (!weaponsManager->changeToNextWeaponIfAmmoEmpty || pairHasAmmo) return;
    weaponsManager->changeToNextWeaponWithAmmo();
    const bool noneHasAmmo = weaponsManager->currentIKWeapon == IKWeaponManager && !weaponsManager->changingWeapon;
    if (noneHasAmmo) weaponsManager->checkIfKeepSingleOrDualWeapon();  // with free hands one can strike
}

void playerWeaponSystem::checkWeaponAbilityHoldButton() {
    if (weaponSettings.weaponWithAbility && weaponSettings.useHoldButton) weaponSettings.holdButtonAction();
}

// What its projectiles are told

vector3 playerWeaponSystem::setProjectileSpread() const {
    const weaponInfo& s = weaponSettings;
    float maxAngle = 0;
    if (carryingWeaponInFirstPerson) maxAngle = aimingInFirstPerson ? s.firstPersonSpreadAmountAiming : s.firstPersonSpreadAmountNoAiming;
    if (carryingWeaponInThirdPerson)
        maxAngle = weaponsManager->isUsingFreeFireMode() ? s.thirdPersonSpreadAmountNoAiming : s.thirdPersonSpreadAmountAiming;
    const float multiplier = weaponsManager->spreadMultiplierStat;
    return randomSpread(maxAngle) * (multiplier > 0 ? multiplier : 1);
}

void playerWeaponSystem::adjustProjectileInfo(projectileInfo& info) {
    const playerWeaponsManager& m = *weaponsManager;
    info.projectileDamage = m.damageMultiplierStat * (weaponSettings.projectileDamage + m.extraDamageStat);
    info.targetToDamageLayer = m.targetToDamageLayer;
    info.targetForScorchLayer = m.targetForScorchLayer;
    info.useCustomIgnoreTags = m.useCustomIgnoreTags;
    info.customTagsToIgnoreList = m.customTagsToIgnoreList;
}

void playerWeaponSystem::adjustShotRequest(shotRequest& request) {
    const weaponInfo& s = weaponSettings;
    request.reach = shotRange();
    if (s.checkIfSurfacesCloseToWeapon && carryingWeaponInThirdPerson && !weaponsManager->usedByAI)
        request.muzzleProbeLength = s.minDistanceToCheck;
    request.showsTrailOnMiss = true;
    if (weaponsManager->useCustomIgnoreTags) request.ignoredTags = weaponsManager->customTagsToIgnoreList;
    if (s.useProjectileSpread) request.spread = [this] { return setProjectileSpread(); };
    if (!s.checkGravitySystemOnProjectile) return;
    request.groundNormal = weaponsManager->getCurrentNormal();
    if (s.checkCircumnavigationValuesOnProjectile) request.radialGravity = s.gravityForceForCircumnavigationOnProjectile;
}

ref<soundSource> playerWeaponSystem::nextSoundSource() {
    return weaponSettings.useSoundsPool && weaponSettings.weaponEffectSourceTemplate ? getAudioSourceFromPool() : weaponEffectsSource;
}

ref<soundSource> playerWeaponSystem::getAudioSourceFromPool() {
    weaponInfo& s = weaponSettings;
    const int count = static_cast<int>(weaponEffectsSourceList.size());
    if (count >= s.maxSoundsPoolAmount) {
        for (const auto& source : weaponEffectsSourceList)
            if (!source->isPlaying()) return source;
        s.maxSoundsPoolAmount = count + 1;
    }
    const auto sourceObject = world().copy(s.weaponEffectSourceTemplate, object().transform.position(), {},
            s.weaponEffectSourceParent ? &s.weaponEffectSourceParent->object() : &object());
    sourceObject->setActive(true);
    return weaponEffectsSourceList.emplace_back(sourceObject->get<soundSource>());
}
