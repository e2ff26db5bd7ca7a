/*
 * Plugs a mounted weapon into the shared firing code: the overrides hand the base class its
 * settings, manager, reload time and raised state. Trigger input enters through three calls, for
 * press, hold and release. Four flags keep carrying and aiming apart for each of the two views.
 */
#pragma once
#include "weapons/firing/simpleFiringComponent.h"
#include "weapons/firing/targetMarking.h"

class IKWeaponSystem;
class texture;

/// A weapon on a weapon, a launcher below a barrel: carried and aimed with the one that it is mounted on.
class weaponSystem : public simpleFiringComponent, public targetMarking {
public:
    // settings() hands this out as its firearmSettings base, so code that works through that
    // reference sees only the inherited fields; those added here are reached through
    // weaponSettings.
    struct weaponInfo : firearmSettings {
        ref<texture> weaponIconHUD;
        float reloadTime = 0;
        float spreadAmount = 0;  ///< Degrees, in first person.
        bool sameSpreadInThirdPerson = false;
        float thirdPersonSpreadAmount = 0;
        bool useSpreadAming = false, useLowerSpreadAiming = false;
        float lowerSpreadAmount = 0;
    };

    weaponInfo weaponSettings;
    bool carryingWeaponInThirdPerson = false, carryingWeaponInFirstPerson = false, aimingInThirdPerson = false, aimingInFirstPerson = false;
    ref<IKWeaponSystem> IKWeaponManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<launchTrayectory> parable;
    bool usingWeapon = false;  ///< The panel of attachments shows it.

    void getWeaponComponents(ref<playerWeaponsManager> newPlayerWeaponsManager);
    void setUsingWeaponState(bool state);
    void inputShootWeaponOnPressDown();
    void inputShootWeaponOnPress();
    void inputShootWeaponOnPressUp();

    void getAndUpdateAmmo(int amount) override;

protected:
    void created() override;
    void frame() override;

    // A reference to the member, not a copy, so what is changed through it shows in weaponSettings
    // at once.
    firearmSettings& settings() override { return weaponSettings; }

    ref<playerWeaponsManager> getWeaponsManager() const override { return weaponsManager; }

    void updateAmmoDisplay() override;
    void adjustProjectileInfo(projectileInfo&) override;
    void adjustShotRequest(shotRequest&) override;

    float reloadTime() const override { return weaponSettings.reloadTime; }

    // Third person needs aiming, first person only carrying: with just carryingWeaponInThirdPerson
    // set the result is false, with just carryingWeaponInFirstPerson set it is true.
    bool isRaised() const override { return aimingInThirdPerson || carryingWeaponInFirstPerson; }

    bool isFireBlocked() const override;
    void recoil(bool isThirdPersonView) override;
    void shootWeapon(bool shootAtKeyDown);  // a press or a release that has come through

private:
    bool isOnCurrentWeapon() const;
    bool canUseTrigger();
    vector3 setProjectileSpread() const;
    void checkCarryAndAimStates();
    void setWeaponCarryState(bool thirdPersonCarry, bool firstPersonCarry);
    void setWeaponAimState(bool thirdPersonAim, bool firstPersonAim);
    void checkParableTrayectory(bool usingThirdPerson, bool usingFirstPerson);
};
