#include "blocks/repeatedHits.h"
#include "blocks/getFrom.h"
#include "blocks/playForwardOrBack.h"
#include "core/MVX_PoolingSystem.h"
#include "damage/applyDamage.h"
#include "npc/brain/validTarget.h"
#include "npc/turrets/AITurret.h"
#include "npc/turrets/enemyLaser.h"
#include "npc/turrets/manageAITarget.h"
#include "platform/audio/soundSource.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/projectileSystem.h"

static ref<transform> transformOf(const ref<sceneObject>& part) { return part ? ref<transform>(&part->transform) : nullptr; }

// Which one

void AITurret::setWeapon() {
    typeWeaponChoosed = currentWeapon;
    if (currentWeapon == weaponType::laser) {
        shootPosition = transformOf(laserShootPosition);
        return;
    }
    const bool isCannon = currentWeapon == weaponType::cannon;
    shootPosition = transformOf(isCannon ? cannonShootPosition : machineGunShootPosition);
    shellPosition = transformOf(isCannon ? cannonShellPosition : machineGunShellPosition);
    shootTimerLimit = isCannon ? 0.7f : 0.1f;
}

void AITurret::setWeapon(int weaponNumber) {
    if (weaponNumber >= 0 && weaponNumber < 3) currentWeapon = static_cast<weaponType>(weaponNumber);
    setWeapon();
}

void AITurret::setRandomWeapon() { setWeapon(randomIntBelow(0, 2)); }

void AITurret::cycleWeapon(int step) {
    setWeapon((static_cast<int>(typeWeaponChoosed) + step + 3) % 3);
    if (weaponsActive || controlOverriden || targetManager->onSpotted) activateWeapon();  // otherwise its next target deploys it
}

void AITurret::setNewTurretAttacker(ref<sceneObject> newAttacker) {
    turretAttacker = newAttacker;
    updateBeamOwner();
}

void AITurret::updateBeamOwner() {
    if (const auto beam = getFrom<enemyLaser>(laserBeam)) beam->setOwner(turretAttacker);
}

// Out and in

bool AITurret::isWeaponDeployed() const {
    if (currentWeapon == weaponType::laser) return !laserBeam || laserBeam->isActive();
    return currentWeapon == weaponType::cannon ? cannonDeployed : machineGunDeployed;
}

bool AITurret::isDeployAnimationPlaying() const {
    return (machineGunAnim && machineGunAnim->isPlaying()) || (cannonAnim && cannonAnim->isPlaying());
}

static void setDeployed(bool& deployed, bool state, const ref<sceneObject>& weaponObject, const ref<clipPlayer>& animation,
        const std::string& clip) {
    if (std::exchange(deployed, state) == state) return;
    if (state && weaponObject) weaponObject->setActive(true);
    if (animation) playForwardOrBack(*animation, clip, state);
}

void AITurret::setCannonDeployed(bool state) { setDeployed(cannonDeployed, state, aimCannon, cannonAnim, cannonAnimationName); }

void AITurret::setMachineGunDeployed(bool state) {
    setDeployed(machineGunDeployed, state, aimMachineGun, machineGunAnim, machineGunAnimationName);
}

void AITurret::activateWeapon() {
    setWeapon();
    const bool isLaser = currentWeapon == weaponType::laser;
    setCannonDeployed(currentWeapon == weaponType::cannon);
    setMachineGunDeployed(currentWeapon == weaponType::machineGun);
    setBeamActive(isLaser);
    if (!audioSource) return;
    if (locatedEnemy) audioSource->playOnce(locatedEnemy, randomFloat(0.8f, 1.2f));
    audioSource->clip = isLaser ? laserSound : currentWeapon == weaponType::cannon ? cannonSound : machineGunSound;
    audioSource->loop = isLaser;
    if (isLaser) audioSource->play();
}

void AITurret::deactivateWeapon() {
    if (audioSource) audioSource->loop = false;
    setCannonDeployed(false);
    setMachineGunDeployed(false);
    setBeamActive(false);
}

void AITurret::enableOrDisableWeapons(bool state) {
    weaponsActive = state;
    state ? activateWeapon() : deactivateWeapon();
}

// Shots

bool AITurret::isAimedAt(const ref<sceneObject>& enemy) const {
    const transform& aim = rayCastPosition->transform;
    rayHit hit;
    return enemy && castLineOfFire({aim.position(), aim.forward()}, &object(), hit, endless, layer) && hitsTarget(enemy, hit.object);
}

void AITurret::shootWeapon(ref<sceneObject> enemyToShoot, ref<transform> placeToShoot, bool checkTargetOnRaycast) {
    if (currentWeapon == weaponType::laser) return;
    const bool isReady = !isDeployAnimationPlaying() && (!checkTargetOnRaycast || isAimedAt(enemyToShoot));
    if (isReady) timer += frameTime() * speedMultiplier;
    const bool isCannon = currentWeapon == weaponType::cannon;
    if (const auto barrel = transformOf(isCannon ? aimCannon : aimMachineGun); barrel && placeToShoot)
        barrel->setRotation(slerp(barrel->rotation(),
                rotation::looking(placeToShoot->position() - barrel->position(), object().transform.up()),
                currentRotationSpeed() * frameTime()));
    if (!isCannon && rotor) rotor->transform.turn({0, 0, frameTime() * 800 * speedMultiplier});
    if (!isReady || timer < shootTimerLimit) return;  // a slower weapon may have counted further
    timer = std::fmod(timer, shootTimerLimit);        // as many shots at any frame rate
    fire(enemyToShoot);
}

void AITurret::fire(const ref<sceneObject>& enemy) {
    const bool isCannon = currentWeapon == weaponType::cannon;
    if (const auto recoil = isCannon ? getFrom<clipPlayer>(aimCannon) : nullptr) recoil->play("cannonRecoil");
    if (audioSource) audioSource->play();
    ejectShell();
    const ref<sceneObject>& projectileTemplate = isCannon ? hommingMissile : regularProjectile;
    if (!shootPosition) return;
    ref<sceneObject> projectileObject;
    if (projectilesPoolEnabled)
        projectileObject = MVX_PoolingSystem::Spawn(projectileTemplate, shootPosition->position(), shootPosition->rotation(),
                maxAmountOfPoolElementsOnWeapon);
    else if ((projectileObject = world().copy(projectileTemplate, shootPosition->position(), shootPosition->rotation()))) {
        forgetPastHits(projectileObject);
        projectileObject->setActive(true);
    }
    const auto projectile = getFrom<projectileSystem>(projectileObject);
    if (!projectile) return;
    projectile->checkToResetProjectile();
    projectile->setProjectileOnwer(turretAttacker);
    projectile->setTargetToDamageLayer(layerToDamage);
    projectile->setEnemy(applyDamage::objectCanBeDamaged(enemy) ? enemy : nullptr);  // no homing on walls
    projectile->initializeProjectile();
}

void AITurret::ejectShell() {
    shells.postponeRemoval();
    if (!shellPosition || !bulletShell) return;
    const int soundCount = static_cast<int>(shellDropSoundList.size());
    shells.eject({bulletShell, shellPosition, shellPosition->forward() * shellEjectionForce, {},
            soundCount ? shellDropSoundList[randomIntBelow(0, soundCount - 1)] : nullptr,
            projectilesPoolEnabled ? maxAmountOfPoolElementsOnWeapon : 0,
            removeDroppedShellsAfterTime ? maxAmountOfShellsBeforeRemoveThem : -1});
}

void AITurret::checkDroppedShellsRemoval() { shells.updateRemoval(frameTime()); }
