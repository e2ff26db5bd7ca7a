#include "weapons/firing/firingComponent.h"
#include "blocks/aimRay.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "npc/brain/noiseMeshSystem.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/lightSource.h"
#include "platform/math/random.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "weapons/firing/effects.h"
#include "weapons/firing/fillShotInfo.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/shot.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/projectileSystem.h"
#include "weapons/thrown/launchTrayectory.h"

// The trigger
void firingComponent::setTriggerState(triggerState next) {
    const bool dropsMarks = trigger == triggerState::marking && next != triggerState::marking;
    trigger = next;
    currentBurstAmount = next == triggerState::burst ? settings().burstAmount : 0;
    if (dropsMarks) clearTargets();
}

/// A reload goes on: its routine ends it.
void firingComponent::letGo() {
    ++cancelCount;
    if (trigger != triggerState::reloading) setTriggerState(triggerState::ready);
    muzzleFlashRoutine.stop();
}

/// Nobody else would clear its shells away.
void firingComponent::switchedOff() {
    letGo();
    if (!world().isClearing()) shells.removeAll();
}

/// Whether it fires now: with homing projectiles as the trigger is released.
bool firingComponent::triggersShot(bool shootAtKeyDown) {
    const firearmSettings& s = settings();
    const bool isRefused = isFireBlocked(), isEmpty = usesAmmo() && s.isMagazineEmpty();
    if (!isRefused || !shootAtKeyDown) checkWeaponAbility(shootAtKeyDown);  // a release counts at any time
    if (!isRefused && isEmpty) handleEmptyMagazine(shootAtKeyDown);
    if (isRefused || isEmpty || !isCooldownOver()) return false;
    if (s.shootAProjectile || s.launchProjectile) getWeaponsManager()->setVisibleToAIState(true);
    if (s.isHommingProjectile && shootAtKeyDown) setTriggerState(triggerState::marking);
    return (s.isHommingProjectile ? !shootAtKeyDown && !locatedEnemies.empty() : shootAtKeyDown) && !isFireAnimationActive();
}

void firingComponent::shootWeapon(bool isThirdPersonView, bool shootAtKeyDown) {
    if (triggersShot(shootAtKeyDown)) {
        const firearmSettings& s = settings();
        if (s.automatic && s.useBurst && s.burstAmount > 0 && trigger == triggerState::ready) setTriggerState(triggerState::burst);
        recoil(isThirdPersonView);
        if (!shoot()) return;
        applyRecoilForce();
        callFireEvent();
    }
    if (!shootAtKeyDown) stopMarking();
}

/// The press has fired the first shot; the last turn is a release.
void firingComponent::continueBurst() {
    const bool isLast = currentBurstAmount-- <= 1;
    shootWeapon(!isFirstPersonActive(), !isLast);
    if (isLast && trigger == triggerState::burst) setTriggerState(triggerState::ready);
}

template <class Gun>
static bool ignoresTriggerEvents(const Gun& gun) {
    const firearmSettings& info = gun.weaponSettings;
    return !info.weaponWithAbility && (info.useDownButton || info.useHoldButton || info.useUpButton);
}

static constexpr char triggerEventsIgnoredText[] =
        "weaponSettings: its useDownButton, useHoldButton and useUpButton count only with \"weaponWithAbility\": true";
static const faults abilities[] = {{&ignoresTriggerEvents<playerWeaponSystem>, triggerEventsIgnoredText},
        {&ignoresTriggerEvents<simpleWeaponSystem>, triggerEventsIgnoredText}};

void firingComponent::checkWeaponAbility(bool keyDown) {
    const firearmSettings& s = settings();
    if (!s.weaponWithAbility) return;
    if (keyDown ? s.useDownButton : s.useUpButton) (keyDown ? s.downButtonAction : s.upButtonAction)();
}

void firingComponent::assignCharacterParts(ref<sceneObject> character) {
    playerControllerSceneObject = character;
    const auto components = character->get<playerComponentsManager>();
    if (!components) return;
    const auto controller = components->getPlayerController();
    if (controller) playerCollider = controller->getMainCollider();
    auto cameraRig = controller ? controller->playerCameraManager : nullptr;
    // an NPC has one, too, and shoots where he looks
    if (!cameraRig && !(controller && controller->usedByAI)) cameraRig = components->getPlayerCamera();
    if (!cameraRig) return;
    playerCameraSceneObject = &cameraRig->object();
    mainCameraTransform = cameraRig->getCameraTransform();
    mainCamera = cameraRig->getMainCamera();
}

bool firingComponent::isFirstPersonActive() const { return getWeaponsManager() && getWeaponsManager()->isFirstPersonActive(); }

// A shot
bool firingComponent::shoot() {
    checkWeaponShootNoise();
    playWeaponSoundEffect(true);
    enableMuzzleFlashLight();
    createMuzzleFlash();
    if (hasFireAnimation()) playFireAnimation();
    shellCreated = false;
    const unsigned cancelCountAtStart = cancelCount;
    fireProjectiles();
    if (cancelCount != cancelCountAtStart) return false;  // a hit of its own has killed who fires, or taken it from him
    if (settings().weaponWithAbility) startCooldown();
    return true;
}

void firingComponent::fireProjectiles() {
    const firearmSettings& s = settings();
    const transform& eye = mainCameraTransform ? *mainCameraTransform : object().transform;
    shotRequest request{s, s.projectilePosition, s.projectilesPerShoot, weaponProjectile, projectilesPoolEnabled,
            maxAmountOfPoolElementsOnWeapon, {}, {}, {}, {}};
    request.isFirstPerson = isFirstPersonActive();
    request.gripPosition = gripPosition();
    request.viewRay = shotAimRay(eye, request.gripPosition, request.isFirstPerson,
            playerCameraSceneObject ? playerCameraSceneObject->get<playerCamera>() : nullptr);
    request.projectileRotation = rotation::looking(request.viewRay.direction, eye.up());
    request.owner = playerControllerSceneObject;
    request.layers = layer;
    request.firesAlongMuzzle = s.fireWeaponForward;
    request.landsAtAimPoint = s.useParableSpeed;
    request.throwDirectionTransform = s.parableDirectionTransform;
    if (s.useMaxDistanceWhenNoSurfaceFound) request.maxThrowDistance = s.maxDistanceWhenNoSurfaceFound;
    if (playerCameraSceneObject) request.up = playerCameraSceneObject->transform.up();

    request.canContinue = [this, cancelCountAtStart = cancelCount] {
        return cancelCount == cancelCountAtStart && (!usesAmmo() || !settings().isMagazineEmpty());
    };
    request.getProjectileInfo = [this]() -> const projectileInfo& { return setProjectileInfo(); };
    request.prepareProjectile = [this](projectileSystem& projectile, int muzzleIndex) {
        if (settings().isSeeker)
            if (const auto target = setSeekerProjectileInfo(settings().projectilePosition[muzzleIndex]->position()))
                projectile.setEnemy(target);
        if (trigger == triggerState::marking && muzzleIndex < static_cast<int>(locatedEnemies.size()))
            projectile.setEnemy(locatedEnemies[muzzleIndex]);
        currentProjectileSystem = &projectile;
    };
    request.onMuzzleFired = [this] {
        useAmmo();
        startCooldown();
    };
    adjustShotRequest(request);
    fire(request);
}

const projectileInfo& firingComponent::setProjectileInfo() {
    projectileInfo& info = newProjectileInfo;
    fillShotInfo(info, settings(), *this, *this);
    info.owner = playerControllerSceneObject;
    info.forwardDirection = (mainCameraTransform ? *mainCameraTransform : object().transform).forward();
    adjustProjectileInfo(info);
    return info;
}

ref<sceneObject> firingComponent::setSeekerProjectileInfo(vector3 shootPosition) {
    const firearmSettings& s = settings();
    return applyDamage::setSeekerProjectileInfo(shootPosition, s.tagToLocate, false, s.targetOnScreenForSeeker && mainCamera, mainCamera,
            newProjectileInfo.targetToDamageLayer, object().transform.position(), false, {});
}

void firingComponent::applyRecoilForce() {
    const firearmSettings& s = settings();
    if (!s.applyForceAtShoot || !getWeaponsManager() || !mainCameraTransform) return;
    getWeaponsManager()->externalForce(mainCameraTransform->rotation() * s.forceDirection * s.forceAmount);
}

void firingComponent::checkWeaponCameraShake(const IKWeaponSystem& rig) {
    playerWeaponsManager& weapons = *getWeaponsManager();
    if (rig.sameValueBothViews) weapons.setHeadBobShotShakeState(rig.thirdPersonshotShakeInfo);
    else if (weapons.carryingWeaponInFirstPerson && rig.useShotShakeInFirstPerson)
        weapons.setHeadBobShotShakeState(rig.firstPersonshotShakeInfo);
    else if (weapons.carryingWeaponInThirdPerson && rig.useShotShakeInThirdPerson)
        weapons.setHeadBobShotShakeState(rig.thirdPersonshotShakeInfo);
}

vector3 firingComponent::randomSpread(float maxAngle) {
    if (maxAngle <= 0) return {};
    const float x = randomFloat(-maxAngle, maxAngle), y = randomFloat(-maxAngle, maxAngle);
    return {x, y, randomFloat(-maxAngle, maxAngle)};
}

// Carried and aimed
void firingComponent::callCarryEvents(bool thirdPersonCarry, bool firstPersonCarry, bool wasInFirstPerson) {
    const firearmSettings& s = settings();
    if (thirdPersonCarry || firstPersonCarry) callEventIf(s.useStartDrawAction, s.startDrawAction);
    else callEventIf(s.useStopDrawAction, s.stopDrawAction);
    if (firstPersonCarry) callEventIf(s.useStartDrawActionFirstPerson, s.startDrawActionFirstPerson);
    else if (thirdPersonCarry) callEventIf(s.useStartDrawActionThirdPerson, s.startDrawActionThirdPerson);
    else if (wasInFirstPerson) callEventIf(s.useStopDrawActionFirstPerson, s.stopDrawActionFirstPerson);
    else callEventIf(s.useStopDrawActionThirdPerson, s.stopDrawActionThirdPerson);
}

void firingComponent::callAimEvents(bool thirdPersonAim, bool firstPersonAim, bool wasInFirstPerson) {
    const firearmSettings& s = settings();
    if (firstPersonAim) callEventIf(s.useStartAimActionFirstPerson, s.startAimActionFirstPerson);
    else if (thirdPersonAim) callEventIf(s.useStartAimActionThirdPerson, s.startAimActionThirdPerson);
    else if (wasInFirstPerson ? s.useStopAimActionFirstPerson : s.useStopAimActionThirdPerson) {
        // it may be on its way back
        if (weaponHasAnimation && s.playAnimationBackwardOnlyOnAim) weaponAnimation->setSpeed(s.animation, s.animationSpeed);
        (wasInFirstPerson ? s.stopAimActionFirstPerson : s.stopAimActionThirdPerson)();
    }
}

void firingComponent::showOrHideParable(const ref<launchTrayectory>& parable, bool usingThirdPerson, bool usingFirstPerson) {
    if (!parable) return;
    const firearmSettings& s = settings();
    const bool isShownInThirdPerson = usingThirdPerson && s.activateLaunchParableThirdPerson,
               isShownInFirstPerson = usingFirstPerson && s.activateLaunchParableFirstPerson;
    const bool isWanted = s.launchProjectile && (isShownInThirdPerson || isShownInFirstPerson);
    if (isWanted && !s.projectilePosition.empty()) parable->shootPosition = s.projectilePosition.front();
    parable->changeParableState(isWanted);
}

// Marked targets
void firingComponent::updateMarks(float reach, layerMask layers) {
    const firearmSettings& s = settings();
    const auto target = mainCameraTransform ? findTaggedTarget(aimRay(*mainCameraTransform, object().transform.position()),
                                playerControllerSceneObject, reach, layers, s.tagToLocate)
                                            : nullptr;
    updateMarkedTargets(locatedEnemies, target, s.projectilePosition.size(), screenObjectives(), s.locatedEnemyIconName);
}

void firingComponent::clearTargets() { ::clearMarkedTargets(locatedEnemies, screenObjectives()); }

ref<playerScreenObjectivesSystem> firingComponent::screenObjectives() {
    return getWeaponsManager() ? getWeaponsManager()->getPlayerScreenObjectivesManager() : nullptr;
}

// To hear
void firingComponent::checkWeaponShootNoise() {
    const firearmSettings& s = settings();
    if (!s.useNoise || isSilenced()) return;
    const vector3 noisePosition = (playerControllerSceneObject ? *playerControllerSceneObject : object()).transform.position();
    if (s.useNoiseDetection)
        applyDamage::sendNoiseSignal(s.noiseRadius, noisePosition, s.noiseDetectionLayer, s.noiseDecibels, s.showNoiseDetectionGizmo);
    if (!s.useNoiseMesh) return;
    if (!noiseMeshManager) noiseMeshManager = MVX_Utils::findOrCreateManager<noiseMeshSystem>(mainNoiseMeshManagerName);
    if (noiseMeshManager) noiseMeshManager->addNoiseMesh(s.noiseRadius, noisePosition + vector3::up, s.noiseExpandSpeed);
}

ref<soundSource> firingComponent::nextSoundSource() { return object().get<soundSource>(); }

void firingComponent::playSound(ref<soundClip> clipToPlay) {
    if (!clipToPlay) return;
    if (const auto source = nextSoundSource()) source->playOnce(clipToPlay);
}

void firingComponent::playWeaponSoundEffect(bool hasAmmo) {
    if (!hasAmmo && !isCooldownOver()) return;
    if (!hasAmmo) lastShoot.advanceToDueTime(fireInterval());
    const auto source = nextSoundSource();
    const auto sound = hasAmmo ? shotSound() : outOfAmmo;
    if (!source || !sound) return;
    source->pitch = hasAmmo ? weaponSpeed : emptyClickPitch();
    if (!hasAmmo) return source->playOnce(sound);
    source->clip = sound;
    source->play();
}

// To see
void firingComponent::enableMuzzleFlashLight() {
    if (settings().useMuzzleFlash && settings().muzzleFlahsLight) muzzleFlashRoutine = showMuzzleLight();
}

routine firingComponent::showMuzzleLight() {
    struct lightGuard {
        ref<lightSource> light;
        bool wholeObject;

        lightGuard(ref<lightSource> l, bool whole) : light(l), wholeObject(whole) { set(true); }

        ~lightGuard() {
            if (light) set(false);
        }

        void set(bool state) { wholeObject ? light->object().setActive(state) : light->setEnabled(state); }
    } guard(settings().muzzleFlahsLight, togglesFlashObject());

    co_await seconds(settings().muzzleFlahsDuration);
}

void firingComponent::createMuzzleFlash() {
    const firearmSettings& s = settings();
    if (!s.shootParticles) return;
    int rounds = consumesRounds() ? s.clipSize : static_cast<int>(s.projectilePosition.size());
    for (const auto& muzzle : s.projectilePosition) {
        if (!muzzle || rounds-- <= 0) continue;
        const auto flash = spawnEffect(s.shootParticles, muzzle->position(), muzzle->rotation(), projectilesPoolEnabled,
                maxAmountOfPoolElementsOnWeapon);
        if (!flash) continue;
        if (s.setShootParticlesLayerOnFirstPerson && getWeaponsManager()) getWeaponsManager()->setWeaponPartLayer(flash);
        flash->transform.setParent(muzzle);
    }
}

void firingComponent::getImpactListInfo() {
    impactDecalList = decalManager::impactNames(MVX_Utils::findOrCreateManager<decalManager>(mainDecalManagerName));
}

// Its own clip
void firingComponent::playFireAnimation() {
    const firearmSettings& s = settings();
    weaponAnimation->setSpeed(s.animation, s.animationSpeed);
    weaponAnimation->play(s.animation);
    animationForwardPlayed = true;
    playSound(s.cockSound);
}

bool firingComponent::isFireAnimationOver() { return !weaponAnimation->isPlaying(settings().animation); }

void firingComponent::updateFireAnimation(bool playsBackward) {
    const firearmSettings& s = settings();
    if (!s.playAnimationBackward || !playsBackward) animationForwardPlayed = animationBackPlayed = false;
    if (!isFireAnimationActive() || weaponAnimation->isPlaying(s.animation)) return;
    animationBackPlayed = std::exchange(animationForwardPlayed, false);
    if (!animationBackPlayed) return;
    weaponAnimation->setSpeed(s.animation, -s.animationSpeed);
    weaponAnimation->setTime(s.animation, weaponAnimation->length(s.animation));
    weaponAnimation->play(s.animation);
}
