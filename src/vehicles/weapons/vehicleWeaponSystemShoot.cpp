#include "blocks/playForwardOrBack.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "damage/breaking/explosiveBarrel.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/lightSource.h"
#include "platform/math/random.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/weapons/vehicleLaser.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/firing/effects.h"
#include "weapons/firing/fillShotInfo.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/projectileSystem.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

// Shots. How a projectile is made, aimed and fired stands in shot.h, as for all weapons.

// The trigger

void vehicleWeaponSystem::inputShootWeapon() {
    if (hasActiveWeapon() && currentWeapon->automatic) shootWeapon(true);
}

void vehicleWeaponSystem::inputHoldOrReleaseShootWeapon(bool holdingButton) {
    if (!hasActiveWeapon()) return;
    shootWeapon(holdingButton);
    if (holdingButton) return;
    lastShoot.clear();  // the next press fires at once
    aimingHomingProjectile = false;
    if (!launchingProjectile) clearTargets();  // else it is for them
    changeWeaponLaserState(false);
}

void vehicleWeaponSystem::shootWeapon(bool shootAtKeyDown) {
    if (!hasActiveWeapon() || weaponsPaused || (!shootAtKeyDown && !aimingHomingProjectile)) return;
    const vehicleWeapons& w = *currentWeapon;
    if (w.isMagazineEmpty()) {
        if (w.autoReloadWhenClipEmpty) autoReload();
        return;
    }
    if (reloading || launchingProjectile || usingLaser || !lastShoot.hasElapsed(w.fireRate)) return;
    if (w.isHommingProjectile && shootAtKeyDown) {
        aimingHomingProjectile = true;
        return;
    }
    if (!shootAtKeyDown && (!w.isHommingProjectile || locatedEnemies.empty())) return shakeCamera(w);
    fireWeapon();
}

void vehicleWeaponSystem::fireWeapon() {
    const vehicleWeapons& w = *currentWeapon;
    shakeCamera(w);
    if (w.isLaser) return changeWeaponLaserState(true);
    if (weaponsEffectsSource && w.shootSoundEffect) {
        weaponsEffectsSource->clip = w.shootSoundEffect;
        weaponsEffectsSource->play();
    }
    createMuzzleFlash();
    enableMuzzleFlashLight();
    const auto animationPlayer = weaponClipPlayer();
    if (animationPlayer) playForwardOrBack(*animationPlayer, w.animation, true);
    if (w.launchProjectile && animationPlayer) {  // it leaves at the end of the clip
        rayWhenFired = aimLine;
        launchingProjectile = isShotPending = true;
    } else {
        rayWhenFired = aimLine;
        fireProjectiles();
    }
    ejectShells();
    aimingHomingProjectile = false;
}

ref<clipPlayer> vehicleWeaponSystem::weaponClipPlayer() const {
    return currentWeapon->weapon && !currentWeapon->animation.empty() ? currentWeapon->weapon->get<clipPlayer>() : nullptr;
}

void vehicleWeaponSystem::updateLaunch() {
    const auto animationPlayer = weaponClipPlayer();
    const vehicleWeapons& w = *currentWeapon;
    if (animationPlayer && animationPlayer->isPlaying(w.animation)) return;
    if (std::exchange(isShotPending, false)) {
        if (w.projectileModel) w.projectileModel->setActive(false);
        fireProjectiles();
        if (animationPlayer && launchingProjectile) playForwardOrBack(*animationPlayer, w.animation, false);
        return;
    }
    endLaunch();
}

/// The launcher is loaded again.
void vehicleWeaponSystem::endLaunch() {
    if (std::exchange(launchingProjectile, false) && currentWeapon->projectileModel) currentWeapon->projectileModel->setActive(true);
}

// Projectiles

void vehicleWeaponSystem::fireProjectiles() {
    const auto weapon = currentWeapon;  // a hit may change all that is current
    const vehicleWeapons& w = *weapon;
    const std::size_t muzzleCount =
            w.isHommingProjectile ? std::min(locatedEnemies.size(), w.projectilePosition.size()) : w.projectilePosition.size();
    shotRequest request{w, std::span(w.projectilePosition).first(muzzleCount), w.projectilesPerShoot, w.projectileToShoot,
            projectilesPoolEnabled, maxAmountOfPoolElementsOnWeapon, {}, {}, {}, {}};
    request.viewRay = rayWhenFired;
    request.projectileRotation = rotation::looking(rayWhenFired.direction, object().transform.up());
    request.gripPosition = object().transform.position();
    request.owner = vehicle;
    request.layers = layer;
    if (useCustomIgnoreTags) request.ignoredTags = customTagsToIgnoreList;
    request.firesAlongMuzzle = w.fireWeaponForward || !aimingCorrectly;
    request.showsTrailOnMiss = true;
    request.landsAtAimPoint = w.useParableSpeed;
    request.throwDirectionTransform = w.parableDirectionTransform;
    if (w.useMaxDistanceWhenNoSurfaceFound) request.maxThrowDistance = w.maxDistanceWhenNoSurfaceFound;
    if (vehicleCameraManager) request.up = vehicleCameraManager->object().transform.up();
    if (gravityControlManager) request.groundNormal = gravityControlManager->getCurrentNormal();
    request.canContinue = [this, weapon] { return weaponsActivate && currentWeapon == weapon; };
    request.spread = [weapon] {
        const float maxAngle = weapon->useProjectileSpread ? weapon->spreadAmount : 0;
        if (maxAngle <= 0) return vector3();
        const float x = randomFloat(-maxAngle, maxAngle), y = randomFloat(-maxAngle, maxAngle);
        return vector3{x, y, randomFloat(-maxAngle, maxAngle)};
    };
    request.getProjectileInfo = [this]() -> const projectileInfo& { return setProjectileInfo(); };
    request.prepareProjectile = [this, weapon](projectileSystem& projectile, int muzzleIndex) {
        const transform& from = *weapon->projectilePosition[static_cast<std::size_t>(muzzleIndex)];
        const ray aim = weapon->fireWeaponForward ? ray{from.position(), from.forward()} : rayWhenFired;
        ref<sceneObject> target;
        if (weapon->isHommingProjectile && muzzleIndex < static_cast<int>(locatedEnemies.size()))
            target = locatedEnemies[static_cast<std::size_t>(muzzleIndex)];
        else if (weapon->isSeeker
                && !(target = findTaggedTarget(aim, vehicle, endless, layer,
                             weapon->tagToLocate)))  // whom the cross covers, else the nearest
            target = applyDamage::setSeekerProjectileInfo(from.position(), weapon->tagToLocate, false,
                    weapon->targetOnScreenForSeeker && mainCamera, mainCamera, layer, object().transform.position(), false, {});
        if (target) projectile.setEnemy(target);
        if (const auto barrel = weapon->launchProjectile ? projectile.object().get<explosiveBarrel>() : nullptr) {
            barrel->canExplodeState(true);
            barrel->setExplosiveBarrelOwner(vehicle);
            barrel->setExplosionValues(weapon->explosionForce, weapon->explosionRadius);
        }
    };
    useAmmo(static_cast<int>(w.projectilePosition.size()));
    lastShoot.advanceToDueTime(w.fireRate);
    lastTimeFired.setToNow();
    if (w.applyForceAtShoot && mainRigidbody && vehicleCameraTransform)
        mainRigidbody->addForce(vehicleCameraTransform->rotation() * w.forceDirection * w.forceAmount, forceMode::velocityChange);
    fire(request);
    clearTargets();
}

const projectileInfo& vehicleWeaponSystem::setProjectileInfo() {
    const vehicleWeapons& w = *currentWeapon;
    projectileInfo& info = newProjectileInfo;
    fillShotInfo(info, w, w, *this);
    info.owner = vehicle;
    info.forwardDirection = rayWhenFired.direction;
    info.targetToDamageLayer = layer;
    info.targetForScorchLayer = targetForScorchLayer;
    info.useCustomIgnoreTags = useCustomIgnoreTags;
    info.customTagsToIgnoreList = customTagsToIgnoreList;
    return info;
}

// Marked targets

void vehicleWeaponSystem::markAimedTarget() {
    const vehicleWeapons& w = *currentWeapon;
    const auto target = w.isHommingProjectile ? findTaggedTarget(aimLine, vehicle, endless, layer, w.tagToLocate) : nullptr;
    updateMarkedTargets(locatedEnemies, target, w.projectilePosition.size(), playerScreenObjectivesManager, w.locatedEnemyIconName);
}

void vehicleWeaponSystem::clearTargets() { ::clearMarkedTargets(locatedEnemies, playerScreenObjectivesManager); }

void vehicleWeaponSystem::checkAutoShootOnTag() {
    const vehicleWeapons& w = *currentWeapon;
    if (w.autoShootOnTag
            && shouldAutoFire(aimLine, vehicle, w.maxDistanceToRaycast, w.layerToAutoShoot, w.autoShootTagList, w.shootAtLayerToo))
        shootWeapon(true);
}

// Beams: each lies below the model of its own weapon

void vehicleWeaponSystem::changeWeaponLaserState(bool state) {
    if (state) currentVehicleLaser = currentWeapon->weapon ? currentWeapon->weapon->getBelow<vehicleLaser>() : nullptr;
    if (usingLaser == state || !currentVehicleLaser) return;
    usingLaser = state;
    currentVehicleLaser->changeLaserState(state);
}

void vehicleWeaponSystem::updateLaser() {
    const vehicleWeapons& w = *currentWeapon;
    if (w.isMagazineEmpty()) {
        changeWeaponLaserState(false);
        if (w.autoReloadWhenClipEmpty) autoReload();
        return;
    }
    if (const auto animationPlayer = weaponClipPlayer(); animationPlayer && !animationPlayer->isPlaying(w.animation))
        animationPlayer->play(w.animation);
    shakeCamera(w);
    if (!lastShoot.hasElapsed(w.fireRate)) return;
    lastShoot.advanceToDueTime(w.fireRate);
    lastTimeFired.setToNow();
    playOnce(w.shootSoundEffect);
    useAmmo(1);
}

// To see and feel

void vehicleWeaponSystem::createMuzzleFlash() {
    if (!currentWeapon->muzzleParticles) return;
    for (const auto& muzzle : currentWeapon->projectilePosition) {
        const auto flash = muzzle ? spawnEffect(currentWeapon->muzzleParticles, muzzle->position(), muzzle->rotation(),
                                   projectilesPoolEnabled, maxAmountOfPoolElementsOnWeapon)
                                  : nullptr;
        if (flash) flash->transform.setParent(muzzle);
    }
}

void vehicleWeaponSystem::enableMuzzleFlashLight() {
    if (currentWeapon && currentWeapon->useMuzzleFlash && currentWeapon->muzzleFlahsLight) muzzleFlashRoutine = showMuzzleLight();
}

routine vehicleWeaponSystem::showMuzzleLight() {
    struct lightGuard {
        ref<lightSource> light;

        explicit lightGuard(ref<lightSource> l) : light(l) { light->setEnabled(true); }

        ~lightGuard() {
            if (light) light->setEnabled(false);
        }
    } muzzleLight(currentWeapon->muzzleFlahsLight);

    co_await seconds(currentWeapon->muzzleFlahsDuration);
}

void vehicleWeaponSystem::ejectShells() {
    const vehicleWeapons& w = *currentWeapon;
    if (!w.ejectShellOnShot || !w.shell) return;
    const int soundCount = static_cast<int>(w.shellDropSoundList.size());
    for (const auto& port : w.shellPosition) {
        if (!port) continue;
        const auto sound = soundCount > 0
                ? w.shellDropSoundList[static_cast<std::size_t>(soundCount > 1 ? randomIntBelow(0, soundCount - 1) : 0)]
                : nullptr;
        shells.eject({.shell = w.shell,
                .port = port,
                .force = port->right() * w.shellEjectionForce,
                .shooterCollider = {},
                .sound = sound,
                .poolSize = projectilesPoolEnabled ? maxAmountOfPoolElementsOnWeapon : 0,
                .maxCount = 15});
    }
    shells.postponeRemoval();
}

void vehicleWeaponSystem::shakeCamera(const vehicleWeapons& w) const {
    const shakeSettingsInfo& s = w.shootShakeInfo;
    if (!s.useDamageShake || !vehicleCameraManager) return;
    const bool isFirstPerson = vehicleCameraManager->isFirstPersonActive();
    if (s.sameValueBothViews || (!isFirstPerson && s.useDamageShakeInThirdPerson))
        vehicleCameraManager->setCameraExternalShake(s.thirdPersonDamageShake);
    else if (isFirstPerson && s.useDamageShakeInFirstPerson) vehicleCameraManager->setCameraExternalShake(s.firstPersonDamageShake);
}

void vehicleWeaponSystem::testWeaponShake(int weaponIndex) {
    if (weaponIndex >= 0 && weaponIndex < static_cast<int>(weapons.size())) shakeCamera(*weapons[static_cast<std::size_t>(weaponIndex)]);
}
