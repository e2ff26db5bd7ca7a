// The trigger of powers, and what leaves the hand.
#include "abilities/powers/otherPowers.h"
#include "camera/headBob.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "melee/grab/grabObjects.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/lightSource.h"
#include "platform/physics/collider.h"
#include "weapons/firing/effects.h"
#include "weapons/firing/fillShotInfo.h"
#include "weapons/firing/shot.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/projectileSystem.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

static constexpr float minimumFireRate = 0.2f;  // seconds, where no rate is set

// The trigger

void otherPowers::setTriggerState(triggerState next) {
    const bool dropsMarks = trigger == triggerState::marking && next != triggerState::marking;
    trigger = next;
    shootingBurst = next == triggerState::burst;
    homingProjectiles = next == triggerState::marking;
    currentBurstAmount = shootingBurst ? currentPower->burstAmount : 0;
    if (dropsMarks) removeLocatedEnemiesIcons();
}

float otherPowers::fireInterval() const {
    return currentPower->useFireRate || currentPower->automatic ? currentPower->fireRate : minimumFireRate;
}

bool otherPowers::canUseTrigger() const { return currentPower && powersModeActive && canMoveNow() && !playerIsBusy(); }

void otherPowers::inputHoldOrReleaseShootPower(bool holdingButton) {
    if (!holdingButton) return releaseTrigger();
    if (!canUseTrigger()) return;
    enterFreeFire();
    if (!currentPower->automatic || currentPower->useBurst) shootPower(true);
}

void otherPowers::inputHoldShootPower() {
    if (!canUseTrigger() || !currentPower->automatic || currentPower->useBurst) return;
    enterFreeFire();
    shootPower(true);
}

/// In a menu it fires nothing, but what was held ends.
void otherPowers::releaseTrigger() {
    if (!currentPower || !powersModeActive) return;
    if (canUseTrigger()) {
        shootPower(false);
        if (trigger == triggerState::marking) fireHomingProjectiles();
    }
    releasePressedPower();
    if (trigger == triggerState::marking) setTriggerState(triggerState::ready);
    if (aim == aimState::freeFire) setAimState(aimState::afterShot);
}

void otherPowers::releasePressedPower() {
    const auto releasedPower = std::exchange(pressedPower, nullptr);
    if (releasedPower && releasedPower->useUpButton) releasedPower->upButtonAction();
}

void otherPowers::checkPowerAbility(bool keyDown) {
    if (!currentPower || !currentPower->powerWithAbility) return;
    if (!keyDown) return releasePressedPower();
    pressedPower = currentPower;
    if (currentPower->useDownButton) currentPower->downButtonAction();
}

void otherPowers::inputActivateSecondaryAction() {
    if (powersModeActive && !playerIsBusy()) activateSecondaryAction();
}

void otherPowers::activateSecondaryAction() {
    if (const auto power = currentPower; power && power->useSecondaryAction) power->secondaryAction();
}

void otherPowers::shootPower(bool state) {
    if (state && trigger == triggerState::burst) return;
    powerShoot(state);
    if (state) setLastTimeFired();
}

void otherPowers::shootPowerExternally() {
    mayFireUnaimed = true;
    shootPower(true);
    powerShoot(false);
    mayFireUnaimed = false;
    releasePressedPower();
}

void otherPowers::shootPowerExternally(const std::string& powerName) {
    setCurrentPowerByName(powerName);
    shootPowerExternally();
}

void otherPowers::powerShoot(bool shootAtKeyDown) {
    const auto power = currentPower;  // a listener may change the power
    if (!power || !lastShoot.hasElapsed(fireInterval())) return;
    shootAtKeyDown ? lastShoot.advanceToDueTime(fireInterval()) : lastShoot.setToNow();
    const bool aimAllowsShot = isAimingPower() || firstPersonActive || mayFireUnaimed;
    if (!aimAllowsShot || !settings.shootEnabled || !canMoveNow()) return;
    if (grabObjectsManager && grabObjectsManager->isGrabbedObject() && !grabObjectsManager->isCarryingMeleeWeapon()) {
        if (shootAtKeyDown) grabObjectsManager->checkGrabbedObjectAction();
        return;
    }
    const bool costsNothing = infinitePower || power->amountPowerNeeded <= 0;  // a spell has paid for it, perhaps with a debt
    if (amountPowersEnabled <= 0) return;
    if (!costsNothing && shootsettings.powerAmount < power->amountPowerNeeded) {
        if (shootAtKeyDown) reportNothingDone(notEnoughEnergy);
        return;
    }
    checkPowerAbility(shootAtKeyDown);
    if (power->isHommingProjectile && shootAtKeyDown) return setTriggerState(triggerState::marking);
    if (!shootAtKeyDown && (!power->isHommingProjectile || locatedEnemies.empty())) {
        if (trigger == triggerState::marking) setTriggerState(triggerState::ready);
        return;
    }
    if (power->automatic && power->useBurst && trigger != triggerState::burst && power->burstAmount > 0)
        setTriggerState(triggerState::burst);

    playShootSound();
    usePowerBar(power->amountPowerNeeded);
    if (!isControlledByAI()) checkPowerShake();
    if (power->useEventToCall) return power->eventToCall();
    if (!power->isHommingProjectile && !power->powerWithAbility) {
        createShootParticles();
        fireProjectile({});
        applyRecoilForce();
    }
    activatePowerHandRecoil();
}

/// The last interval fires nothing; it delays the next press.
void otherPowers::updateBurst() {
    if (trigger != triggerState::burst || !lastShoot.hasElapsed(currentPower->fireRate)) return;
    if (--currentBurstAmount > 0) return powerShoot(true);
    setTriggerState(triggerState::ready);
    powerShoot(false);
}

// A shot

vector3 otherPowers::chestPosition() const { return object().transform.position() + object().transform.up() * 1.3f; }

ray otherPowers::viewRay() const {
    return shotAimRay(mainCameraTransform ? *mainCameraTransform : object().transform, chestPosition(), firstPersonActive,
            playerCameraManager);
}

void otherPowers::fireProjectile(const ref<sceneObject>& markedTarget) {
    const auto power = currentPower;
    const ref<transform> muzzles[] = {shootsettings.shootZone};
    const projectileInfo shotInfo = setPowerProjectileInfo(*power);
    shotRequest request{*power, muzzles, 1, power->projectile, projectilesPoolEnabled, maxAmountOfPoolElementsOnWeapon, viewRay(), {},
            chestPosition(), &object()};
    request.projectileRotation = rotation::looking(request.viewRay.direction, object().transform.up());
    if (firstPersonActive) request.gripPosition = request.viewRay.origin;
    request.layers = layerToDamage;
    if (shootsettings.useCustomIgnoreTags) request.ignoredTags = shootsettings.customTagsToIgnoreList;
    request.isFirstPerson = firstPersonActive;
    request.landsAtAimPoint = power->useParableSpeed;
    request.throwDirectionTransform = power->parableDirectionTransform;
    if (power->useMaxDistanceWhenNoSurfaceFound) request.maxThrowDistance = power->maxDistanceWhenNoSurfaceFound;
    request.up = object().transform.up();
    if (gravityManager) request.groundNormal = gravityManager->getCurrentNormal();
    request.canContinue = [this, cancelCountAtStart = cancelCount] { return cancelCount == cancelCountAtStart; };
    if (power->useProjectileSpread) request.spread = [this] { return setProjectileSpread(); };
    request.getProjectileInfo = [&shotInfo]() -> const projectileInfo& { return shotInfo; };
    request.prepareProjectile = [&](projectileSystem& projectile, int) {
        currentProjectile = &projectile.object();
        if (markedTarget) return projectile.setEnemy(markedTarget);
        if (power->isSeeker && (closestEnemy = setSeekerProjectileInfo())) projectile.setEnemy(closestEnemy);
    };
    fire(request);
}

projectileInfo otherPowers::setPowerProjectileInfo(const Powers& selectedPower) const {
    projectileInfo shotInfo;
    fillShotInfo(shotInfo, selectedPower, selectedPower, *this);
    shotInfo.owner = &object();
    shotInfo.forwardDirection = viewRay().direction;
    shotInfo.targetToDamageLayer = shootsettings.targetToDamageLayer;
    shotInfo.useCustomIgnoreTags = shootsettings.useCustomIgnoreTags;
    shotInfo.customTagsToIgnoreList = shootsettings.customTagsToIgnoreList;
    shotInfo.targetForScorchLayer = targetForScorchLayer;
    return shotInfo;
}

vector3 otherPowers::setProjectileSpread() const {
    const float maxAngle = currentPower ? currentPower->spreadAmount : 0;
    const float x = randomFloat(-maxAngle, maxAngle), y = randomFloat(-maxAngle, maxAngle);
    return {x, y, randomFloat(-maxAngle, maxAngle)};
}

ref<sceneObject> otherPowers::setSeekerProjectileInfo() {
    const Powers& power = *currentPower;
    const vector3 from = shootsettings.shootZone ? shootsettings.shootZone->position() : chestPosition();
    return applyDamage::setSeekerProjectileInfo(from, power.tagToLocate, false, power.targetOnScreenForSeeker && mainCamera, mainCamera,
            weaponsManager ? weaponsManager->targetToDamageLayer : shootsettings.targetToDamageLayer, object().transform.position(), true,
            playerCollider);
}

void otherPowers::applyRecoilForce() {
    const Powers& power = *currentPower;
    if (power.applyForceAtShoot && mainCameraTransform && playerControllerManager)
        playerControllerManager->externalForce(mainCameraTransform->rotation() * power.forceDirection * power.forceAmount);
}

/// Some powers fire by themselves at what is in view.
void otherPowers::checkAutoShootOnTag() {
    const Powers& power = *currentPower;
    if (power.autoShootOnTag
            && shouldAutoFire(viewRay(), &object(), power.maxDistanceToRaycast, power.layerToAutoShoot, power.autoShootTagList,
                    power.shootAtLayerToo))
        shootPower(true);
}

// Marked targets

void otherPowers::updateMarks() {
    const Powers& power = *currentPower;
    ::updateMarkedTargets(locatedEnemies, findTaggedTarget(viewRay(), &object(), endless, layerToDamage, power.tagToLocate),
            static_cast<std::size_t>(std::max(power.homingProjectilesMaxAmount, 0)), playerScreenObjectivesManager,
            power.locatedEnemyIconName);
}

void otherPowers::removeLocatedEnemiesIcons() { clearMarkedTargets(locatedEnemies, playerScreenObjectivesManager); }

/// One at each. The volley has its own price, beside that of the release.
void otherPowers::fireHomingProjectiles() {
    const auto power = currentPower;
    const unsigned cancelCountAtStart = cancelCount;
    const auto targets = locatedEnemies;
    setTriggerState(triggerState::ready);
    if (targets.empty()) return;
    createShootParticles();
    for (const auto& target : targets)
        if (!isTargetLost(target) && cancelCount == cancelCountAtStart) fireProjectile(target);
    playShootSound();
    usePowerBar(power->amountPowerNeeded);
    activatePowerHandRecoil();
}

// Effects

void otherPowers::playShootSound() const {
    if (shootZoneAudioSource && currentPower->shootSoundEffect) shootZoneAudioSource->playOnce(currentPower->shootSoundEffect);
}

void otherPowers::createShootParticles() {
    const auto& muzzle = shootsettings.shootZone;
    if (currentPower && currentPower->shootParticles && muzzle)
        shootParticles = spawnEffect(currentPower->shootParticles, muzzle->position(), rotation::looking(viewRay().direction),
                projectilesPoolEnabled, maxAmountOfPoolElementsOnWeapon);
}

void otherPowers::activatePowerHandRecoil() {
    if (currentPower->useRecoil && IKSystemManager && armIsUp)
        IKSystemManager->startRecoil(currentPower->recoilSpeed, currentPower->recoilAmount);
}

void otherPowers::checkPowerShake() {
    const Powers& power = *currentPower;
    if (!power.useShake || !headBobManager) return;
    if (power.sameValueBothViews || (!firstPersonActive && power.useShakeInThirdPerson))
        headBobManager->setShotShakeState(power.thirdPersonShakeInfo);
    else if (firstPersonActive && power.useShakeInFirstPerson) headBobManager->setShotShakeState(power.firstPersonShakeInfo);
}

void otherPowers::enableMuzzleFlashLight() {
    if (currentPower && currentPower->useMuzzleFlash && currentPower->muzzleFlahsLight) muzzleFlashRoutine = showMuzzleLight();
}

routine otherPowers::showMuzzleLight() {
    struct lightGuard {
        ref<lightSource> light;

        explicit lightGuard(ref<lightSource> source) : light(source) { light->setEnabled(true); }

        ~lightGuard() {
            if (light) light->setEnabled(false);
        }
    } const muzzleFlash(currentPower->muzzleFlahsLight);

    co_await seconds(currentPower->muzzleFlahsDuration);
}

void otherPowers::getImpactListInfo() {
    impactDecalList = decalManager::impactNames(MVX_Utils::findOrCreateManager<decalManager>(mainDecalManagerName));
}
