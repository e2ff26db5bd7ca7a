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
#include "weapons/firing/inside/effects.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/firing/inside/shotRecord.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/projectileSystem.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

static constexpr float minimumFireRate = 0.2f;             // of powers that have no pace of their own

// The trigger

void otherPowers::pull(triggers next) {
    const bool forgets = trigger == triggers::marking && next != triggers::marking;
    trigger = next;
    shootingBurst = next == triggers::burst;
    homingProjectiles = next == triggers::marking;
    currentBurstAmount = shootingBurst ? currentPower->burstAmount : 0;
    if (forgets) removeLocatedEnemiesIcons();
}
float otherPowers::pace() const { return currentPower->useFireRate || currentPower->automatic ? currentPower->fireRate : minimumFireRate; }
bool otherPowers::heedsTrigger() const { return currentPower && powersModeActive && canMoveNow() && !playerIsBusy(); }
void otherPowers::inputHoldOrReleaseShootPower(bool holdingButton) {
    if (!holdingButton) return releaseTrigger();
    if (!heedsTrigger()) return;
    enterFreeFire();
    if (!currentPower->automatic || currentPower->useBurst) shootPower(true);
}
void otherPowers::inputHoldShootPower() {
    if (!heedsTrigger() || !currentPower->automatic || currentPower->useBurst) return;
    enterFreeFire();
    shootPower(true);
}
/// In a menu it fires nothing, but what was held ends.
void otherPowers::releaseTrigger() {
    if (!currentPower || !powersModeActive) return;
    if (heedsTrigger()) {
        shootPower(false);
        if (trigger == triggers::marking) fireHomingProjectiles();
    }
    releaseHeldPower();
    if (trigger == triggers::marking) pull(triggers::free);
    if (aim == aims::shot) aimFor(aims::afterShot);
}
void otherPowers::releaseHeldPower() {
    const auto held = std::exchange(heldPower, nullptr);
    if (held && held->useUpButton) held->upButtonAction();
}
void otherPowers::checkPowerAbility(bool keyDown) {
    if (!currentPower || !currentPower->powerWithAbility) return;
    if (!keyDown) return releaseHeldPower();
    heldPower = currentPower;
    if (currentPower->useDownButton) currentPower->downButtonAction();
}
void otherPowers::inputActivateSecondaryAction() { if (powersModeActive && !playerIsBusy()) activateSecondaryAction(); }
void otherPowers::activateSecondaryAction() { if (const auto power = currentPower; power && power->useSecondaryAction) power->secondaryAction(); }

void otherPowers::shootPower(bool state) {
    if (state && trigger == triggers::burst) return;
    powerShoot(state);
    if (state) setLastTimeFired();
}
void otherPowers::shootPowerExternally() {
    firesUnaimed = true;
    shootPower(true);
    powerShoot(false);
    firesUnaimed = false;
    releaseHeldPower();
}
void otherPowers::shootPowerExternally(const std::string& powerName) {
    setCurrentPowerByName(powerName);
    shootPowerExternally();
}
void otherPowers::powerShoot(bool shootAtKeyDown) {
    const auto power = currentPower;                       // whoever hears of the shot may choose another
    if (!power || !lastShoot.isOver(pace())) return;
    shootAtKeyDown ? lastShoot.setToBeat(pace()) : lastShoot.set();
    const bool hasAim = isAimingPower() || firstPersonActive || firesUnaimed;
    if (!hasAim || !settings.shootEnabled || !canMoveNow()) return;
    if (grabObjectsManager && grabObjectsManager->isGrabbedObject() && !grabObjectsManager->isCarryingMeleeWeapon()) {
        if (shootAtKeyDown) grabObjectsManager->checkGrabbedObjectAction();
        return;
    }
    const bool isFree = infinitePower || power->amountPowerNeeded <= 0;    // a spell has paid for it, perhaps with a debt
    if (amountPowersEnabled <= 0) return;
    if (!isFree && shootsettings.powerAmount < power->amountPowerNeeded) {
        if (shootAtKeyDown) sayNothingDone(notEnough);
        return;
    }
    checkPowerAbility(shootAtKeyDown);
    if (power->isHommingProjectile && shootAtKeyDown) return pull(triggers::marking);
    if (!shootAtKeyDown && (!power->isHommingProjectile || locatedEnemies.empty())) {
        if (trigger == triggers::marking) pull(triggers::free);
        return;
    }
    if (power->automatic && power->useBurst && trigger != triggers::burst && power->burstAmount > 0) pull(triggers::burst);

    playShootSound();
    usePowerBar(power->amountPowerNeeded);
    if (!isLedByGame()) checkPowerShake();
    if (power->useEventToCall) return power->eventToCall();
    if (!power->isHommingProjectile && !power->powerWithAbility) {
        createShootParticles();
        launch({});
        pushShooter();
    }
    activatePowerHandRecoil();
}
/// The last beat fires nothing: from it on the next press waits.
void otherPowers::goOnWithBurst() {
    if (trigger != triggers::burst || !lastShoot.isOver(currentPower->fireRate)) return;
    if (--currentBurstAmount > 0) return powerShoot(true);
    pull(triggers::free);
    powerShoot(false);
}

// A shot

vector3 otherPowers::chest() const { return object().transform.position() + object().transform.up() * 1.3f; }
ray otherPowers::view() const { return shotView(mainCameraTransform ? *mainCameraTransform : object().transform, chest(), firstPersonActive, playerCameraManager); }
void otherPowers::launch(const ref<sceneObject>& marked) {
    const auto power = currentPower;
    const ref<transform> muzzles[] = {shootsettings.shootZone};
    const projectileInfo record = setPowerProjectileInfo(*power);
    shotOrder order{*power, muzzles, 1, power->projectile, projectilesPoolEnabled, maxAmountOfPoolElementsOnWeapon, view(), {}, chest(), &object()};
    order.facing = rotation::looking(order.view.direction, object().transform.up());
    if (firstPersonActive) order.grip = order.view.origin;
    order.layers = layerToDamage;
    if (shootsettings.useCustomIgnoreTags) order.letPast = shootsettings.customTagsToIgnoreList;
    order.isFirstPerson = firstPersonActive;
    order.landsWhereOneLooks = power->useParableSpeed;
    order.throwWay = power->parableDirectionTransform;
    if (power->useMaxDistanceWhenNoSurfaceFound) order.farthest = power->maxDistanceWhenNoSurfaceFound;
    order.up = object().transform.up();
    if (gravityManager) order.normal = gravityManager->getCurrentNormal();
    order.goesOn = [this, before = lettingGo] { return lettingGo == before; };
    if (power->useProjectileSpread) order.spread = [this] { return setProjectileSpread(); };
    order.record = [&record]() -> const projectileInfo& { return record; };
    order.guide = [&](projectileSystem& flight, int) {
        currentProjectile = &flight.object();
        if (marked) return flight.setEnemy(marked);
        if (power->isSeeker && (closestEnemy = setSeekerProjectileInfo())) flight.setEnemy(closestEnemy);
    };
    fire(order);
}
projectileInfo otherPowers::setPowerProjectileInfo(const Powers& selectedPower) const {
    projectileInfo record;
    describeShot(record, selectedPower, selectedPower, *this);
    record.owner = &object();
    record.forwardDirection = view().direction;
    record.targetToDamageLayer = shootsettings.targetToDamageLayer;
    record.useCustomIgnoreTags = shootsettings.useCustomIgnoreTags;
    record.customTagsToIgnoreList = shootsettings.customTagsToIgnoreList;
    record.targetForScorchLayer = targetForScorchLayer;
    return record;
}
vector3 otherPowers::setProjectileSpread() const {
    const float most = currentPower ? currentPower->spreadAmount : 0;
    const float x = randomFloat(-most, most), y = randomFloat(-most, most);
    return {x, y, randomFloat(-most, most)};
}
ref<sceneObject> otherPowers::setSeekerProjectileInfo() {
    const Powers& power = *currentPower;
    const vector3 from = shootsettings.shootZone ? shootsettings.shootZone->position() : chest();
    return applyDamage::setSeekerProjectileInfo(from, power.tagToLocate, false, power.targetOnScreenForSeeker && mainCamera, mainCamera,
                                                weaponsManager ? weaponsManager->targetToDamageLayer : shootsettings.targetToDamageLayer, object().transform.position(), true, playerCollider);
}
void otherPowers::pushShooter() {
    const Powers& power = *currentPower;
    if (power.applyForceAtShoot && mainCameraTransform && playerControllerManager) playerControllerManager->externalForce(mainCameraTransform->rotation() * power.forceDirection * power.forceAmount);
}
/// What somebody looks at may set it off.
void otherPowers::checkAutoShootOnTag() {
    const Powers& power = *currentPower;
    if (power.autoShootOnTag && firesByItself(view(), &object(), power.maxDistanceToRaycast, power.layerToAutoShoot, power.autoShootTagList, power.shootAtLayerToo)) shootPower(true);
}

// Marked targets

void otherPowers::markTarget() {
    const Powers& power = *currentPower;
    ::markTarget(locatedEnemies, findTarget(view(), &object(), endless, layerToDamage, power.tagToLocate), static_cast<std::size_t>(std::max(power.homingProjectilesMaxAmount, 0)),
        playerScreenObjectivesManager, power.locatedEnemyIconName);
}
void otherPowers::removeLocatedEnemiesIcons() { forgetTargets(locatedEnemies, playerScreenObjectivesManager); }
/// One at each. The volley has its own price, beside that of the release.
void otherPowers::fireHomingProjectiles() {
    const auto power = currentPower;
    const unsigned before = lettingGo;
    const auto targets = locatedEnemies;
    pull(triggers::free);
    if (targets.empty()) return;
    createShootParticles();
    for (const auto& target : targets) if (!isLost(target) && lettingGo == before) launch(target);
    playShootSound();
    usePowerBar(power->amountPowerNeeded);
    activatePowerHandRecoil();
}

// To hear, see and feel

void otherPowers::playShootSound() const { if (shootZoneAudioSource && currentPower->shootSoundEffect) shootZoneAudioSource->playOnce(currentPower->shootSoundEffect); }
void otherPowers::createShootParticles() {
    const auto& from = shootsettings.shootZone;
    if (currentPower && currentPower->shootParticles && from)
        shootParticles = showBriefly(currentPower->shootParticles, from->position(), rotation::looking(view().direction), projectilesPoolEnabled,
            maxAmountOfPoolElementsOnWeapon);
}
void otherPowers::activatePowerHandRecoil() { if (currentPower->useRecoil && IKSystemManager && armIsUp) IKSystemManager->startRecoil(currentPower->recoilSpeed, currentPower->recoilAmount); }
void otherPowers::checkPowerShake() {
    const Powers& power = *currentPower;
    if (!power.useShake || !headBobManager) return;
    if (power.sameValueBothViews || (!firstPersonActive && power.useShakeInThirdPerson)) headBobManager->setShotShakeState(power.thirdPersonShakeInfo);
    else if (firstPersonActive && power.useShakeInFirstPerson) headBobManager->setShotShakeState(power.firstPersonShakeInfo);
}
void otherPowers::enableMuzzleFlashLight() { if (currentPower && currentPower->useMuzzleFlash && currentPower->muzzleFlahsLight) muzzleFlashRoutine = showMuzzleLight(); }
routine otherPowers::showMuzzleLight() {
    struct lit {
        ref<lightSource> light;
        explicit lit(ref<lightSource> its) : light(its) { light->setEnabled(true); }
        ~lit() { if (light) light->setEnabled(false); }
    } const meanwhile(currentPower->muzzleFlahsLight);
    co_await seconds(currentPower->muzzleFlahsDuration);
}
void otherPowers::getImpactListInfo() { impactDecalList = decalManager::kindsOf(MVX_Utils::mainManager<decalManager>(mainDecalManagerName)); }
