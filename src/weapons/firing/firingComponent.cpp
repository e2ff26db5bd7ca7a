#include "weapons/firing/firingComponent.h"
#include "blocks/aimRay.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "npc/brain/noiseMeshSystem.h"
#include "damage/applyDamage.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/math/random.h"
#include "platform/scene/rules.h"
#include "platform/physics/collider.h"
#include "platform/graphics/lightSource.h"
#include "weapons/firing/inside/effects.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/firing/inside/shotRecord.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/projectileSystem.h"
#include "weapons/thrown/launchTrayectory.h"

// The trigger
void firingComponent::pull(triggers next) {
    const bool unlocks = trigger == triggers::locking && next != triggers::locking;
    trigger = next;
    currentBurstAmount = next == triggers::burst ? settings().burstAmount : 0;
    if (unlocks) forgetTargets();
}
/// A reload goes on: its routine ends it.
void firingComponent::letGo() {
    ++lettingGo;
    if (trigger != triggers::reloading) pull(triggers::free);
    muzzleFlashRoutine.stop();
}
/// Nobody else would clear its cases away.
void firingComponent::switchedOff() {
    letGo();
    if (!world().isClosing()) shells.remove();
}
/// Whether it fires now. What looks for its targets does as it is let go.
bool firingComponent::isDue(bool shootAtKeyDown) {
    const firearmSettings& s = settings();
    const bool isRefused = isHeldBack(), isEmpty = usesRounds() && s.isEmpty();
    if (!isRefused || !shootAtKeyDown) checkWeaponAbility(shootAtKeyDown);  // who lets go is heard at any time
    if (!isRefused && isEmpty) clickEmpty(shootAtKeyDown);
    if (isRefused || isEmpty || !isPaceOver()) return false;
    if (s.shootAProjectile || s.launchProjectile) manager()->setVisibleToAIState(true);
    if (s.isHommingProjectile && shootAtKeyDown) pull(triggers::locking);
    return (s.isHommingProjectile ? !shootAtKeyDown && !locatedEnemies.empty() : shootAtKeyDown) && !isFireClipPlaying();
}
void firingComponent::shootWeapon(bool isThirdPersonView, bool shootAtKeyDown) {
    if (isDue(shootAtKeyDown)) {
        const firearmSettings& s = settings();
        if (s.automatic && s.useBurst && s.burstAmount > 0 && trigger == triggers::free) pull(triggers::burst);
        kick(isThirdPersonView);
        if (!shoot()) return;
        pushShooter();
        shotFired();
    }
    if (!shootAtKeyDown) endLock();
}
/// The press has fired the first shot; the last turn is a release.
void firingComponent::goOnWithBurst() {
    const bool isLast = currentBurstAmount-- <= 1;
    shootWeapon(!isFirstPersonActive(), !isLast);
    if (isLast && trigger == triggers::burst) pull(triggers::free);
}
template <class Gun> static bool heedsNoTrigger(const Gun& gun) {
    const firearmSettings& its = gun.weaponSettings;
    return !its.weaponWithAbility && (its.useDownButton || its.useHoldButton || its.useUpButton);
}
static constexpr char unheeded[] = "weaponSettings: its useDownButton, useHoldButton and useUpButton count only with \"weaponWithAbility\": true";
static const faults abilities[] = {{&heedsNoTrigger<playerWeaponSystem>, unheeded}, {&heedsNoTrigger<simpleWeaponSystem>, unheeded}};
void firingComponent::checkWeaponAbility(bool keyDown) {
    const firearmSettings& s = settings();
    if (!s.weaponWithAbility) return;
    if (keyDown ? s.useDownButton : s.useUpButton) (keyDown ? s.downButtonAction : s.upButtonAction)();
}
void firingComponent::belongTo(ref<sceneObject> character) {
    playerControllerSceneObject = character;
    const auto parts = character->get<playerComponentsManager>();
    if (!parts) return;
    const auto controller = parts->getPlayerController();
    if (controller) playerCollider = controller->getMainCollider();
    auto view = controller ? controller->playerCameraManager : nullptr;
    if (!view && !(controller && controller->usedByAI)) view = parts->getPlayerCamera();            // an NPC has one, too, and shoots where he looks
    if (!view) return;
    playerCameraSceneObject = &view->object();
    mainCameraTransform = view->getCameraTransform();
    mainCamera = view->getMainCamera();
}
bool firingComponent::isFirstPersonActive() const { return manager() && manager()->isFirstPersonActive(); }

// A shot
bool firingComponent::shoot() {
    checkWeaponShootNoise();
    playWeaponSoundEffect(true);
    enableMuzzleFlashLight();
    createMuzzleFlash();
    if (hasFireClip()) playFireClip();
    shellCreated = false;
    const unsigned before = lettingGo;
    fireProjectiles();
    if (lettingGo != before) return false;              // a hit of its own has killed who fires, or taken it from him
    if (settings().weaponWithAbility) noteShot();
    return true;
}
void firingComponent::fireProjectiles() {
    const firearmSettings& s = settings();
    const transform& eye = mainCameraTransform ? *mainCameraTransform : object().transform;
    shotOrder order{s, s.projectilePosition, s.projectilesPerShoot, weaponProjectile, projectilesPoolEnabled, maxAmountOfPoolElementsOnWeapon, {}, {}, {}, {}};
    order.isFirstPerson = isFirstPersonActive();
    order.grip = grip();
    order.view = shotView(eye, order.grip, order.isFirstPerson, playerCameraSceneObject ? playerCameraSceneObject->get<playerCamera>() : nullptr);
    order.facing = rotation::looking(order.view.direction, eye.up());
    order.owner = playerControllerSceneObject;
    order.layers = layer;
    order.firesForward = s.fireWeaponForward;
    order.landsWhereOneLooks = s.useParableSpeed;
    order.throwWay = s.parableDirectionTransform;
    if (s.useMaxDistanceWhenNoSurfaceFound) order.farthest = s.maxDistanceWhenNoSurfaceFound;
    if (playerCameraSceneObject) order.up = playerCameraSceneObject->transform.up();

    order.goesOn = [this, before = lettingGo] { return lettingGo == before && (!usesRounds() || !settings().isEmpty()); };
    order.record = [this]() -> const projectileInfo& { return setProjectileInfo(); };
    order.guide = [this](projectileSystem& flight, int muzzle) {
        if (settings().isSeeker)
            if (const auto target = setSeekerProjectileInfo(settings().projectilePosition[muzzle]->position())) flight.setEnemy(target);
        if (trigger == triggers::locking && muzzle < static_cast<int>(locatedEnemies.size())) flight.setEnemy(locatedEnemies[muzzle]);
        currentProjectileSystem = &flight;
    };
    order.muzzleDone = [this] {
        useAmmo();
        noteShot();
    };
    completeOrder(order);
    fire(order);
}
const projectileInfo& firingComponent::setProjectileInfo() {
    projectileInfo& record = newProjectileInfo;
    describeShot(record, settings(), *this, *this);
    record.owner = playerControllerSceneObject;
    record.forwardDirection = (mainCameraTransform ? *mainCameraTransform : object().transform).forward();
    fillRecord(record);
    return record;
}
ref<sceneObject> firingComponent::setSeekerProjectileInfo(vector3 shootPosition) {
    const firearmSettings& s = settings();
    return applyDamage::setSeekerProjectileInfo(shootPosition, s.tagToLocate, false, s.targetOnScreenForSeeker && mainCamera, mainCamera,
        newProjectileInfo.targetToDamageLayer, object().transform.position(), false, {});
}
void firingComponent::pushShooter() {
    const firearmSettings& s = settings();
    if (!s.applyForceAtShoot || !manager() || !mainCameraTransform) return;
    manager()->externalForce(mainCameraTransform->rotation() * s.forceDirection * s.forceAmount);
}
void firingComponent::checkWeaponCameraShake(const IKWeaponSystem& rig) {
    playerWeaponsManager& host = *manager();
    if (rig.sameValueBothViews) host.setHeadBobShotShakeState(rig.thirdPersonshotShakeInfo);
    else if (host.carryingWeaponInFirstPerson && rig.useShotShakeInFirstPerson) host.setHeadBobShotShakeState(rig.firstPersonshotShakeInfo);
    else if (host.carryingWeaponInThirdPerson && rig.useShotShakeInThirdPerson) host.setHeadBobShotShakeState(rig.thirdPersonshotShakeInfo);
}
vector3 firingComponent::randomSpread(float most) {
    if (most <= 0) return {};
    const float x = randomFloat(-most, most), y = randomFloat(-most, most);
    return {x, y, randomFloat(-most, most)};
}

// Carried and aimed
void firingComponent::raiseDrawActions(bool thirdPersonCarry, bool firstPersonCarry, bool wasInFirstPerson) {
    const firearmSettings& s = settings();
    if (thirdPersonCarry || firstPersonCarry) raise(s.useStartDrawAction, s.startDrawAction);
    else raise(s.useStopDrawAction, s.stopDrawAction);
    if (firstPersonCarry) raise(s.useStartDrawActionFirstPerson, s.startDrawActionFirstPerson);
    else if (thirdPersonCarry) raise(s.useStartDrawActionThirdPerson, s.startDrawActionThirdPerson);
    else if (wasInFirstPerson) raise(s.useStopDrawActionFirstPerson, s.stopDrawActionFirstPerson);
    else raise(s.useStopDrawActionThirdPerson, s.stopDrawActionThirdPerson);
}
void firingComponent::raiseAimActions(bool thirdPersonAim, bool firstPersonAim, bool wasInFirstPerson) {
    const firearmSettings& s = settings();
    if (firstPersonAim) raise(s.useStartAimActionFirstPerson, s.startAimActionFirstPerson);
    else if (thirdPersonAim) raise(s.useStartAimActionThirdPerson, s.startAimActionThirdPerson);
    else if (wasInFirstPerson ? s.useStopAimActionFirstPerson : s.useStopAimActionThirdPerson) {
        if (weaponHasAnimation && s.playAnimationBackwardOnlyOnAim) weaponAnimation->setSpeed(s.animation, s.animationSpeed);     // it may be on its way back
        (wasInFirstPerson ? s.stopAimActionFirstPerson : s.stopAimActionThirdPerson)();
    }
}
void firingComponent::showParable(const ref<launchTrayectory>& parable, bool usingThirdPerson, bool usingFirstPerson) {
    if (!parable) return;
    const firearmSettings& s = settings();
    const bool isShownOutside = usingThirdPerson && s.activateLaunchParableThirdPerson, isShownInside = usingFirstPerson && s.activateLaunchParableFirstPerson;
    const bool isWanted = s.launchProjectile && (isShownOutside || isShownInside);
    if (isWanted && !s.projectilePosition.empty()) parable->shootPosition = s.projectilePosition.front();
    parable->changeParableState(isWanted);
}

// Marked targets
void firingComponent::lockTarget(float reach, layerMask layers) {
    const firearmSettings& s = settings();
    const auto seen = mainCameraTransform ? findTarget(aimRay(*mainCameraTransform, object().transform.position()), playerControllerSceneObject, reach, layers, s.tagToLocate) : nullptr;
    markTarget(locatedEnemies, seen, s.projectilePosition.size(), screen(), s.locatedEnemyIconName);
}
void firingComponent::forgetTargets() { ::forgetTargets(locatedEnemies, screen()); }
ref<playerScreenObjectivesSystem> firingComponent::screen() { return manager() ? manager()->getPlayerScreenObjectivesManager() : nullptr; }

// To hear
void firingComponent::checkWeaponShootNoise() {
    const firearmSettings& s = settings();
    if (!s.useNoise || isSilenced()) return;
    const vector3 place = (playerControllerSceneObject ? *playerControllerSceneObject : object()).transform.position();
    if (s.useNoiseDetection) applyDamage::sendNoiseSignal(s.noiseRadius, place, s.noiseDetectionLayer, s.noiseDecibels, s.showNoiseDetectionGizmo);
    if (!s.useNoiseMesh) return;
    if (!noiseMeshManager) noiseMeshManager = MVX_Utils::mainManager<noiseMeshSystem>(mainNoiseMeshManagerName);
    if (noiseMeshManager) noiseMeshManager->addNoiseMesh(s.noiseRadius, place + vector3::up, s.noiseExpandSpeed);
}
ref<soundSource> firingComponent::nextSource() { return object().get<soundSource>(); }
void firingComponent::playSound(ref<soundClip> clipToPlay) {
    if (!clipToPlay) return;
    if (const auto source = nextSource()) source->playOnce(clipToPlay);
}
void firingComponent::playWeaponSoundEffect(bool hasAmmo) {
    if (!hasAmmo && !isPaceOver()) return;
    if (!hasAmmo) lastShoot.setToBeat(pace());
    const auto source = nextSource();
    const auto sound = hasAmmo ? shotSound() : outOfAmmo;
    if (!source || !sound) return;
    source->pitch = hasAmmo ? weaponSpeed : clickPitch();
    if (!hasAmmo) return source->playOnce(sound);
    source->clip = sound;
    source->play();
}

// To see
void firingComponent::enableMuzzleFlashLight() {
    if (settings().useMuzzleFlash && settings().muzzleFlahsLight) muzzleFlashRoutine = showMuzzleLight();
}
routine firingComponent::showMuzzleLight() {
    struct lit {
        ref<lightSource> light;
        bool wholeObject;
        lit(ref<lightSource> l, bool whole) : light(l), wholeObject(whole) { set(true); }
        ~lit() { if (light) set(false); }
        void set(bool state) { wholeObject ? light->object().setActive(state) : light->setEnabled(state); }
    } meanwhile(settings().muzzleFlahsLight, muzzleLightIsObject());
    co_await seconds(settings().muzzleFlahsDuration);
}
void firingComponent::createMuzzleFlash() {
    const firearmSettings& s = settings();
    if (!s.shootParticles) return;
    int rounds = takesRounds() ? s.clipSize : static_cast<int>(s.projectilePosition.size());
    for (const auto& muzzle : s.projectilePosition) {
        if (!muzzle || rounds-- <= 0) continue;
        const auto flash = showBriefly(s.shootParticles, muzzle->position(), muzzle->rotation(), projectilesPoolEnabled, maxAmountOfPoolElementsOnWeapon);
        if (!flash) continue;
        if (s.setShootParticlesLayerOnFirstPerson && manager()) manager()->setWeaponPartLayer(flash);
        flash->transform.setParent(muzzle);
    }
}
void firingComponent::getImpactListInfo() { impactDecalList = decalManager::kindsOf(MVX_Utils::mainManager<decalManager>(mainDecalManagerName)); }

// Its own clip
void firingComponent::playFireClip() {
    const firearmSettings& s = settings();
    weaponAnimation->setSpeed(s.animation, s.animationSpeed);
    weaponAnimation->play(s.animation);
    animationForwardPlayed = true;
    playSound(s.cockSound);
}
bool firingComponent::isFireClipOver() { return !weaponAnimation->isPlaying(settings().animation); }
void firingComponent::returnFireClip(bool isWanted) {
    const firearmSettings& s = settings();
    if (!s.playAnimationBackward || !isWanted) animationForwardPlayed = animationBackPlayed = false;
    if (!isFireClipPlaying() || weaponAnimation->isPlaying(s.animation)) return;
    animationBackPlayed = std::exchange(animationForwardPlayed, false);
    if (!animationBackPlayed) return;
    weaponAnimation->setSpeed(s.animation, -s.animationSpeed);
    weaponAnimation->setTime(s.animation, weaponAnimation->length(s.animation));
    weaponAnimation->play(s.animation);
}
