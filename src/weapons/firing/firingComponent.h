#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/layers.h"
#include "weapons/firing/droppedShells.h"
#include "weapons/firing/firearmSettings.h"
#include "weapons/projectiles/projectileInfo.h"

class camera;
class clipPlayer;
class collider;
class decalManager;
class IKWeaponSystem;
class launchTrayectory;
class noiseMeshSystem;
class playerScreenObjectivesSystem;
class playerWeaponsManager;
class projectileSystem;
class shotRequest;
class soundSource;

/// What a firearm, its twin on bows and blades, and a weapon below a barrel have in common: the trigger, the rounds, and
/// all that is seen and heard of a shot. What differs between them they answer themselves; how a projectile is made,
/// aimed and launched stands in `shot.h`. Time between shots, reloads and bursts is the game's.
class firingComponent : public component {
public:
    ref<soundClip> outOfAmmo;
    ref<sceneObject> weaponProjectile;
    layerMask layer = layersCalled("Can Be Hit");  ///< What one can aim at.
    bool projectilesPoolEnabled = true;            ///< Projectiles, shells and flashes are used again.
    int maxAmountOfPoolElementsOnWeapon = 30;
    bool useRemoteEventOnObjectsFound = false;
    onlyWith(useRemoteEventOnObjectsFound) std::vector<std::string> remoteEventNameList;
    bool useRemoteEventOnObjectsFoundOnExplosion = false;
    onlyWith(useRemoteEventOnObjectsFoundOnExplosion) std::string remoteEventNameOnExplosion;
    bool reloading = false;

    ref<sceneObject> playerControllerSceneObject, playerCameraSceneObject;  ///< Who fires, and his camera rig.
    ref<transform> mainCameraTransform;                                     ///< Where he looks.
    ref<camera> mainCamera;
    ref<collider> playerCollider;
    ref<clipPlayer> weaponAnimation;

    std::string mainDecalManagerName = "Decal Manager", mainNoiseMeshManagerName = "Noise Mesh Manager";
    std::vector<std::string> impactDecalList;
    int impactDecalIndex = 0;
    std::string impactDecalName;

    /// Ends whatever the trigger has begun, a burst, marks, holding, beams, and fires nothing.
    virtual void letGo();

    unsigned getCancelCount() const { return cancelCount; }

    // Rounds
    void useAmmo(int amount = 1);
    virtual void getAmmo(int amount) = 0;

    virtual void getAndUpdateAmmo(int amount) { getAmmo(amount); }

    void addAuxRemainAmmo(int amount) { settings().auxRemainAmmo += amount; }

    bool canIncreaseRemainAmmo() { return settings().auxRemainAmmo < settings().ammoLimit; }

    /// Room that no pickup on its way has been promised.
    int ammoAmountToMaximumLimit() { return settings().ammoLimit - settings().auxRemainAmmo; }

    bool hasAmmoLimit() { return settings().useAmmoLimit; }

    bool hasMaximumAmmoAmount() { return settings().isReserveFull(); }

    bool hasAnyAmmo() { return !usesAmmo() || settings().hasReserve() || !settings().isMagazineEmpty(); }

    bool remainAmmoInClip() { return !settings().isMagazineEmpty(); }

    int getWeaponClipSize() { return settings().clipSize; }

    std::string getCurrentAmmoText() { return settings().ammoText(); }

    std::string getWeaponSystemName() { return settings().Name; }

    virtual void manualReload() = 0;

    // Seen and heard
    void checkWeaponAbility(bool keyDown);
    void playWeaponSoundEffect(bool hasAmmo);
    virtual void playSound(ref<soundClip> clipToPlay);

    void setReducedVelocity(float multiplierValue) { weaponSpeed = originalWeaponSpeed * multiplierValue; }

    void setNormalVelocity() { weaponSpeed = originalWeaponSpeed; }

    void getImpactListInfo();
    void checkWeaponCameraShake(const IKWeaponSystem& rig);

protected:
    // What each kind answers
    virtual firearmSettings& settings() = 0;

    virtual ref<playerWeaponsManager> getWeaponsManager() const { return {}; }

    virtual bool isFirstPersonActive() const;

    virtual vector3 gripPosition() { return object().transform.position(); }  // where it is held

    virtual float fireInterval() { return settings().fireRate; }

    virtual bool usesAmmo() { return true; }

    virtual bool consumesRounds() { return usesAmmo(); }  // one with each shot

    virtual int magazineCapacity() { return settings().ammoPerClip; }

    virtual void updateAmmoDisplay() {}  // if it has one

    virtual void removeAmmoFromInventory(int) {}  // if it loads from there

    virtual void adjustProjectileInfo(projectileInfo&) {}  // beyond what `setProjectileInfo` does for all

    virtual void adjustShotRequest(shotRequest&) {}  // what differs in its shots

    virtual ref<soundSource> nextSoundSource();

    virtual ref<soundClip> shotSound() { return settings().shootSoundEffect; }

    virtual float emptyClickPitch() const { return weaponSpeed; }

    virtual bool togglesFlashObject() const { return false; }  // all of it comes and goes, not the light alone

    virtual bool hasFireAnimation() const { return weaponHasAnimation; }

    virtual bool isSilenced() const { return false; }

    virtual bool isFireBlocked() const { return reloading; }  // by the hands that carry it, too

    virtual void recoil(bool /*isThirdPersonView*/) {}  // felt by who fires

    virtual void callFireEvent() {}

    virtual void handleEmptyMagazine(bool /*shootAtKeyDown*/) {
        if (!settings().hasReserve()) playWeaponSoundEffect(false);
    }

    void switchedOff() override;

    // The trigger: one state, changed by `setTriggerState` alone
    enum class triggerState { ready, burst, marking, reloading };
    void setTriggerState(triggerState next);
    void shootWeapon(bool isThirdPersonView, bool shootAtKeyDown);  // a press or a release, and each turn of a burst
    void continueBurst();

    void stopMarking() {
        if (trigger == triggerState::marking) setTriggerState(triggerState::ready);
    }

    triggerState trigger = triggerState::ready;
    int currentBurstAmount = 0;
    unsigned cancelCount = 0;  // rises with each `letGo`: who shoots sees that it is over

    // A shot
    bool shoot();            // all that is seen, heard and fired. False: its own hit killed who fires, or took the weapon from him
    void fireProjectiles();  // all muzzles
    const projectileInfo& setProjectileInfo();
    ref<sceneObject> setSeekerProjectileInfo(vector3 shootPosition);
    void checkWeaponShootNoise();
    void enableMuzzleFlashLight();
    void createMuzzleFlash();
    void applyRecoilForce();

    void startCooldown() { lastShoot.advanceToDueTime(fireInterval()), shells.postponeRemoval(); }

    bool isCooldownOver() { return lastShoot.hasElapsed(fireInterval()); }

    bool isPreviousShotOver() { return isCooldownOver() && !isFireAnimationActive(); }  // after the last one

    static vector3 randomSpread(float maxAngle);  // degrees

    void assignCharacterParts(ref<sceneObject> character);  // his collider and camera

    // Carried and aimed. Events at the end are those of the view it was in: the camera may have changed since
    static void callEventIf(bool isUsed, const event<>& eventToCall) {
        if (isUsed) eventToCall();
    }

    bool isSeenInFirstPerson(bool thirdPerson, bool firstPerson) const { return firstPerson || (!thirdPerson && isFirstPersonActive()); }

    void callCarryEvents(bool thirdPersonCarry, bool firstPersonCarry, bool wasInFirstPerson);
    void callAimEvents(bool thirdPersonAim, bool firstPersonAim, bool wasInFirstPerson);
    void showOrHideParable(const ref<launchTrayectory>& parable, bool usingThirdPerson, bool usingFirstPerson);

    // Targets marked while the trigger is held
    void updateMarks(float reach, layerMask layers);  // the one that is looked at, one a step
    void clearTargets();
    ref<playerScreenObjectivesSystem> screenObjectives();
    std::vector<ref<sceneObject>> locatedEnemies;

    // Shells, and the weapon's own clip
    void createShells();
    void createShellsAtOnce();
    void ejectShells();  // whatever is left to fire

    void checkDroppedShellsRemoval(float deltaTime) { shells.updateRemoval(deltaTime); }

    void playFireAnimation();
    void updateFireAnimation(bool playsBackward = true);  // false: it stays as it is
    bool isFireAnimationOver();                           // forward or back

    bool isFireAnimationActive() const { return animationForwardPlayed || animationBackPlayed; }

    droppedShells shells;
    bool weaponHasAnimation = false, animationForwardPlayed = false, animationBackPlayed = false, shellCreated = false;

    // Rounds
    void checkRemainAmmo();                      // the refill at the end of a reload
    void removeLoadedFromInventory(int amount);  // what a reload has put in, if it comes from there
    void dropMagazine();

    timestamp lastShoot;                             // or the last click of an empty one
    float weaponSpeed = 1, originalWeaponSpeed = 1;  // of its sounds
    projectileInfo newProjectileInfo;                // the last one handed over; used again, so that a shot allocates nothing
    ref<projectileSystem> currentProjectileSystem;
    routineSlot muzzleFlashRoutine, reloadRoutine;

private:
    bool triggersShot(bool shootAtKeyDown);
    routine showMuzzleLight();
    routine createShellsWithDelay();
    ref<noiseMeshSystem> noiseMeshManager;
};
