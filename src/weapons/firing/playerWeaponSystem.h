/*
 * Declares a firearm whose shooting is driven by its base class: the base asks for settings, fire
 * interval, capacity, sounds and recoil through the protected overrides, and this class supplies
 * them. The round counts are part of weaponSettings, so shooting, reloading and the displays work
 * on the same numbers. Carry and aim flags are written from outside and decide which view's
 * settings apply. Reloading and the regular update are separate coroutines. Setters for temporary
 * changes write into the live settings, while a copy made at creation keeps the values to go back
 * to.
 */
#pragma once
#include "platform/animation/bodyBone.h"
#include "weapons/firing/firingComponent.h"
#include "weapons/firing/targetMarking.h"
#include "weapons/firing/weaponInfo.h"

class animator;
class inventoryManager;
class IKWeaponSystem;

/// Fires a firearm that somebody carries, and counts its rounds. The weapons manager says when it is carried and aimed, the
/// rig beside it moves it.
class playerWeaponSystem : public firingComponent, public targetMarking {
public:
    weaponInfo weaponSettings;
    ref<IKWeaponSystem> IKWeaponManager;
    // Found on the character by getWeaponComponents(). While it is null, the weapon has no extra
    // magazine size and takes nothing from an inventory.
    ref<playerWeaponsManager> weaponsManager;
    ref<launchTrayectory> parable;
    ref<soundSource> weaponEffectsSource;

    bool useHumanBodyBonesEnum = false;
    // With useHumanBodyBonesEnum set, setWeaponParent() prefers this bone to the parent it is
    // given, provided that the animator has it.
    bodyBone weaponParentBone = bodyBone::hips;  ///< It hangs from there, whatever the body.

    bool useEventOnSetDualWeapon = false;
    onlyWith(useEventOnSetDualWeapon) event<> eventOnSetRightWeapon, eventOnSetLeftWeapon;
    bool useEventOnSetSingleWeapon = false;
    event<> eventOnSetSingleWeapon;
    bool useAbilitiesListToEnableOnWeapon = false, useAbilitiesListToDisableOnWeapon = false;  ///< Switched on with it; off after it.
    std::vector<std::string> abilitiesListToEnableOnWeapon, abilitiesListToDisableOnWeapon;

    // Written by the manager and the rig
    bool carryingWeaponInThirdPerson = false, carryingWeaponInFirstPerson = false, aimingInThirdPerson = false, aimingInFirstPerson = false;
    // The right-hand flag counts only together with usingDualWeapon: changeHUDPosition() takes the
    // right-hand pose if both are set and the left-hand one if only usingDualWeapon is.
    bool usingDualWeapon = false, usingRightHandDualWeapon = false, currentWeapon = false;
    bool reloadingWithAnimationActive = false;

    // The shot
    using firingComponent::shootWeapon, firingComponent::isPreviousShotOver;

    float getFireRate() { return fireInterval(); }

    void checkWeaponAbilityHoldButton();

    bool isShootingBurst() const { return trigger == triggerState::burst; }

    // Rounds
    void setAmmoValues();
    void reloadSingleProjectile();
    void getAmmo(int amount) override;
    /// Into the inventory if it loads from there, else its own reserve; below 0, out of it. Answers how many had room.
    int receiveRounds(int amount);
    int freeAmmoSpace();
    void setRemainAmmoAmount(int newRemainAmmoAmount);

    // Writes the number alone; setRemainAmmoAmount() also brings auxRemainAmmo and the displays
    // into line.
    void setRemainAmmoAmountFromEditor(int newRemainAmmoAmount) { weaponSettings.remainAmmo = newRemainAmmoAmount; }

    // Sets the capacity before the manager's extra size, which magazineCapacity() adds on top.
    // Rounds already loaded stay as they are.
    void setMagazineSize(int magazineSize);
    void setOriginalMagazineSize();
    void setCurrentProjectilesInMagazine(int newAmount);

    // Sets the rounds that are loaded, not the capacity, and cuts off the fraction: 12.9 becomes
    // 12.
    void setMagazineSizeFromEditor(float newValue) { weaponSettings.clipSize = static_cast<int>(newValue); }

    void setInitialProjectilesInMagazine(int newAmount);

    int getProjectilesInMagazine() const { return weaponSettings.clipSize; }

    int getMagazineSize() const { return weaponSettings.ammoPerClip; }

    // Measured against ammoPerClip without the manager's extra size, so it can be negative:
    // capacity 30 with 35 rounds loaded gives -5.
    int getAmmoAmountToRefillMagazine() const { return weaponSettings.ammoPerClip - weaponSettings.clipSize; }

    bool isCurrentMagazineEmpty() const { return weaponSettings.isMagazineEmpty(); }

    // Looks at the count alone: with infiniteAmmo this can be true although hasReserve() is true
    // as well.
    bool isRemainAmmoEmpty() const { return weaponSettings.remainAmmo <= 0; }

    std::string getWeaponSystemAmmoName() const { return weaponSettings.ammoName; }

    void setWeaponSystemAmmoName(const std::string& newName) { weaponSettings.ammoName = newName; }

    // The weapon's own setting or the manager's switch for all weapons is enough. It does not tell
    // whether there is an inventory; ammoInventory() does.
    bool isUseRemainAmmoFromInventoryActive() const;
    void updateAmmoInfo();
    void checkToUpdateInventoryWeaponAmmoTextFromWeaponSystem();
    void checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey();

    // Reloading
    void reloadWeapon();
    // Does nothing during a reload, with a full magazine or for a weapon that uses no ammo.
    // reloadWeapon() asks none of this and starts over.
    void manualReload() override;

    // Cut off before its last step, a reload loads nothing. To skip the waiting but still get the
    // rounds, use stopReloadAction().
    void stopReloadRoutine() { reloadRoutine.stop(); }

    void stopReloadAction();  ///< It is loaded at once.
    bool canUseReloadAnimation() const;

    // Covers the delays before the loading too, since the flag is raised ahead of the first wait.
    // A reload that finds no reserve does not raise it.
    bool isWeaponReloading() const { return reloading; }

    void setReloadingWithAnimationActiveState(bool state) { reloadingWithAnimationActive = state; }

    bool isReloadingWithAnimationActive() const { return reloadingWithAnimationActive; }

    // A reload under way reads this only when its last wait begins, so a change made before then
    // still counts for it.
    void setNewReloadTimeFirstPerson(float newValue) { weaponSettings.reloadTimeFirstPerson = newValue; }

    void placeMagazineInPlayerHand(bool state);

    // While it is the current one
    void activateWeaponUpdate();
    void stopActivateWeaponUpdate();

    bool isWeaponUpdateActive() const { return updateRoutine.running(); }

    void updateWeaponState();

    // Set-up
    void initializeComponents();
    void getWeaponComponents();
    void setCharacter(ref<sceneObject> character, ref<sceneObject> cameraRig);
    void setWeaponParent(ref<transform> newParent, ref<animator> newAnimator);

    // The parent in use, which setWeaponParent() can change. getWeaponParent(), despite the
    // similar name, answers the one that the weapon had when it was created.
    ref<transform> getWeaponsParent() const { return weaponSettings.weaponParent; }

    ref<transform> getWeaponParent() const { return originalParent; }

    ref<IKWeaponSystem> getIKWeaponSystem() const { return IKWeaponManager; }

    ref<playerWeaponsManager> getPlayerWeaponsManger() const { return weaponsManager; }

    ref<transform> getMainCameraTransform() const { return mainCameraTransform; }

    // Carried, aimed, current
    void setWeaponCarryState(bool thirdPersonCarry, bool firstPersonCarry);

    // Writes the two flags and nothing else; with true the weapon counts as carried in both views
    // at once.
    void setWeaponCarryStateAtOnce(bool state) { carryingWeaponInThirdPerson = carryingWeaponInFirstPerson = state; }

    void setPauseDrawKeepWeaponSound() { pauseDrawKeepWeaponSounds = true; }

    void setWeaponAimState(bool thirdPersonAim, bool firstPersonAim);
    void checkParableTrayectory(bool usingThirdPerson, bool usingFirstPerson);
    void setCurrentWeaponState(bool state);
    void checkEventsOnWeaponActivatedOrDeactivated(bool state);
    void setUsingDualWeaponState(bool state);
    void setUsingRightHandDualWeaponState(bool state);

    // Either view is enough. supply::isBack() asks this as well, so what has run dry stays off
    // until the weapon is both loaded and carried.
    bool carryingWeapon() const { return carryingWeaponInThirdPerson || carryingWeaponInFirstPerson; }

    bool isAimingWeapon() const { return aimingInThirdPerson || aimingInFirstPerson; }

    bool weaponIsMoving() const;
    bool isWeaponOnRecoil() const;
    void resetWeaponMeshTransform();
    void checkMeleeAttackShakeInfo();

    void checkWeaponCameraShake() { firingComponent::checkWeaponCameraShake(*IKWeaponManager); }

    // Passing true pauses, false resumes.
    void pauseOrResumePlaySoundOnWeapon(bool state) { playSoundPaused = state; }

    void playSound(ref<soundClip> clipToPlay) override;

    // Other actions
    bool canUseSecondaryAction() const;
    void activateSecondaryAction();
    void activateSecondaryActionOnDownPress();
    void activateSecondaryActionOnUpPress();
    void activateSecondaryActionOnUpHold();
    void activateForwardAcion();
    void activateBackwardAcion();

    // Its own display
    void enableHUD(bool state);
    void enableHUDTemporarily(bool state);
    void changeHUDPosition(bool thirdPerson);

    ref<sceneObject> getWeaponHUDSceneObject() const { return weaponSettings.HUD; }

    bool useCustomReticleEnabled() const { return weaponSettings.useCustomReticle; }

    ref<texture> getRegularCustomReticle() const { return weaponSettings.regularCustomReticle; }

    bool useAimCustomReticleEnabled() const { return weaponSettings.useAimCustomReticle; }

    ref<texture> getAimCustomReticle() const { return weaponSettings.aimCustomReticle; }

    ref<texture> getWeaponIcon() const { return weaponSettings.weaponIcon; }

    ref<texture> getWeaponInventorySlotIcon() const { return weaponSettings.weaponInventorySlotIcon; }

    // What attachments, skills and abilities change for a while; the originals are those of the set-up
    void setSilencerState(bool state) { silencerActive = state; }

    void setAutomaticFireMode(bool state) { weaponSettings.automatic = state; }

    void setOriginalAutomaticFireMode();

    void setFireRate(float newFireRate) { weaponSettings.fireRate = newFireRate; }

    void setFireRateFromEditor(float newFireRate) { setFireRate(newFireRate); }

    void setOriginalFireRate();

    void setProjectileDamage(float newDamage) { weaponSettings.projectileDamage = newDamage; }

    void setProjectileDamageFromEditor(float newDamage) { setProjectileDamage(newDamage); }

    void setProjectileDamageMultiplier(float multiplier);
    void setOriginalProjectileDamage();
    void setBurstModeState(bool state);
    void setOriginalBurstMode();

    void setSpreadState(bool state) { weaponSettings.useProjectileSpread = state; }

    void setOriginalSpreadState();

    void setKillOneShotState(bool state) { weaponSettings.killInOneShot = state; }

    void setExplosiveAmmoState(bool state) { weaponSettings.isExplosive = state; }

    void setOriginalExplosiveAmmoState();

    void setDamageOverTimeAmmoState(bool state) { weaponSettings.damageTargetOverTime = state; }

    void setOriginalDamageOverTimeAmmoState();
    void setRemoveDamageOverTimeAmmoState(bool state);
    void setOriginalRemoveDamageOverTimeAmmoState();
    void setSedateAmmoState(bool state);
    void setOriginalSedateAmmoState();
    void resetAmmoState(bool isHarmless);

    void setPushCharacterState(bool state) { weaponSettings.pushCharacter = state; }

    void setOriginalPushCharacterState();

    // Leaves originalWeaponProjectile alone, so that the projectile of the set-up is still known
    // afterwards.
    void setNewWeaponProjectile(ref<sceneObject> newProjectile) { weaponProjectile = newProjectile; }

    void setOriginalWeaponProjectile();

    void setProjectileWithAbilityState(bool newValue) { weaponSettings.projectileWithAbility = newValue; }

    void setOriginalProjectileWithAbilityValue();

    void setUsingSightState(bool state) { usingSight = state; }

    bool isUsingSight() const { return usingSight; }

    // ammoName does not follow, even if initializeComponents() built it from the old name;
    // inventory lookups go by ammoName.
    void setWeaponSystemName(const std::string& newName) { weaponSettings.Name = newName; }

    int getWeaponNumberKey() const { return weaponSettings.numberKey; }

    void setNumberKey(int newNumberKey);

    int getOriginalWeaponNumberKey() const { return originalNumberKey; }

protected:
    void created() override;

    void start() override { initializeComponents(); }

    void switchedOn() override { updateParableVisibility(); }

    void switchedOff() override;

    // A reference to the live settings, not a copy, so the base class sees what the setters above
    // have changed.
    firearmSettings& settings() override { return weaponSettings; }

    ref<playerWeaponsManager> getWeaponsManager() const override { return weaponsManager; }

    float fireInterval() override;

    bool usesAmmo() override { return weaponSettings.weaponUsesAmmo; }

    int magazineCapacity() override;
    void updateAmmoDisplay() override;
    void removeAmmoFromInventory(int amount) override;
    void adjustProjectileInfo(projectileInfo&) override;
    void adjustShotRequest(shotRequest&) override;
    ref<soundSource> nextSoundSource() override;

    // weaponHasAnimation can be true because of the reload animation alone, so the fire setting is
    // asked as well.
    bool hasFireAnimation() const override { return weaponHasAnimation && weaponSettings.useFireAnimation; }

    bool isSilenced() const override { return silencerActive; }

    bool isFireBlocked() const override;
    void recoil(bool isThirdPersonView) override;

    void callFireEvent() override {
        callEventIf(weaponSettings.weaponWithAbility && weaponSettings.useEventOnFireWeapon, weaponSettings.eventOnFireWeapon);
    }

    void handleEmptyMagazine(bool shootAtKeyDown) override;

    // The silencer only replaces a sound that exists: without a shootSoundEffect the answer is
    // null, even if silencerShootEffect is set.
    ref<soundClip> shotSound() override {
        return silencerActive && weaponSettings.shootSoundEffect ? weaponSettings.silencerShootEffect : weaponSettings.shootSoundEffect;
    }

private:
    vector3 setProjectileSpread() const;
    float shotRange() const;
    ref<inventoryManager> ammoInventory() const;
    bool needsAutomaticReload() const;
    bool isAutomaticReloadDue() const;
    void checkSniperSightUsedOnWeapon();
    void updateParableVisibility();
    void assignMissingParts();
    void createHolsterParent();
    routine waitToReload();
    void handleReloadEnd();
    routine updateWeaponStateRoutine();
    ref<soundSource> getAudioSourceFromPool();

    // -1 stands for no saved count, which leaves 0 free to mean a magazine that was saved empty.
    int projectilesInMagazine = -1;  // of a saved game
    int originalNumberKey = -1;
    timestamp lastTimeAimWeapon, lastTimeWeaponActive;
    bool silencerActive = false, usingSight = false, pauseDrawKeepWeaponSounds = false, playSoundPaused = false,
         componentsInitialized = false;
    // Copied in created(), with ammoPerClip already filled in from clipSize if it was 0.
    weaponInfo originalSettings;  // as its data has it
    ref<sceneObject> originalWeaponProjectile, currentMagazine;
    ref<transform> originalParent;
    std::vector<ref<soundSource>> weaponEffectsSourceList;
    // Has its own slot beside reloadRoutine, so starting or stopping a reload does not disturb the
    // update.
    routineSlot updateRoutine;
};
