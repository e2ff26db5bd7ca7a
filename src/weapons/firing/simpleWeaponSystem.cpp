#include "weapons/firing/simpleWeaponSystem.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "weapons/firing/shot.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/projectileSystem.h"

// The trigger
void simpleWeaponSystem::inputHoldOrReleaseShootWeapon(bool holding) {
    if (holding) setHoldShootWeaponState(true);
    else stopUpdateHoldShootWeaponRoutine();
}

void simpleWeaponSystem::setHoldShootWeaponState(bool state) {
    stopUpdateHoldShootWeaponRoutine();
    if (state) holdShootRoutine = updateHoldShootWeaponRoutine();
}

void simpleWeaponSystem::stopUpdateHoldShootWeaponRoutine() {
    if (!holdShootRoutine.running()) return;
    holdShootRoutine.stop();
    shootWeapon(false);
}

routine simpleWeaponSystem::updateHoldShootWeaponRoutine() {
    for (;;) {
        co_await afterPhysicsStep();
        shootWeapon(true);
    }
}

void simpleWeaponSystem::letGo() {
    holdShootRoutine.stop();
    simpleFiringComponent::letGo();
}

void simpleWeaponSystem::shootWeaponExternally() {
    shootWeapon(true);
    shootWeapon(false);
}

void simpleWeaponSystem::shootWeapon(bool state) {
    checkWeaponAbility(state);
    if (weaponSettings.isMagazineEmpty()) {
        if (!weaponSettings.hasReserve()) playWeaponSoundEffect(false);
    } else if (isPreviousShotOver()) shoot();
}

/// The blade's: this object is at the feet.
vector3 simpleWeaponSystem::gripPosition() {
    const auto& muzzles = weaponSettings.projectilePosition;
    const auto blade = muzzles.empty() || !muzzles.front() ? nullptr : muzzles.front()->object().getAbove<grabPhysicalObjectSystem>();
    return blade ? blade->object().transform.position() : simpleFiringComponent::gripPosition();
}

void simpleWeaponSystem::adjustShotRequest(shotRequest& request) {
    if (mainPlayerWeaponsManager) request.groundNormal = mainPlayerWeaponsManager->getCurrentNormal();
    request.spread = [this] { return randomSpread(weaponSettings.useProjectileSpread ? weaponSettings.thirdPersonSpreadAmountAiming : 0); };
    request.onMuzzleFired = [this] {
        if (consumesRounds()) useAmmo();
        startCooldown();
    };
    if (sendProjectileEventOnFire) request.onMuzzleProjectile = [this](projectileSystem& last) { projectileEventOnFire(&last.object()); };
}

void simpleWeaponSystem::adjustProjectileInfo(projectileInfo& info) {
    info.allowDamageForProjectileOwner = false;
    info.targetToDamageLayer = targetToDamageLayer;
    if (mainPlayerWeaponsManager) info.targetForScorchLayer = mainPlayerWeaponsManager->targetForScorchLayer;
}
