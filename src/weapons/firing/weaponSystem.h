#pragma once
#include "weapons/firing/firingComponent.h"

class IKWeaponSystem;
class texture;

/// A weapon on a weapon, a launcher below a barrel: carried and aimed with the one that it is mounted on.
class weaponSystem : public firingComponent {
public:
    struct weaponInfo : firearmSettings {
        ref<texture> weaponIconHUD;
        float reloadTime = 0;
        float spreadAmount = 0;                         ///< Degrees, in first person.
        bool sameSpreadInThirdPerson = false;
        float thirdPersonSpreadAmount = 0;
        bool useSpreadAming = false, useLowerSpreadAiming = false;
        float lowerSpreadAmount = 0;
    };
    weaponInfo weaponSettings;
    bool carryingWeaponInThirdPerson = false, carryingWeaponInFirstPerson = false, aimingInThirdPerson = false, aimingInFirstPerson = false;
    bool canMarkTargets = false;
    std::vector<std::string> tagListToMarkTargets;
    layerMask markTargetsLayer{1};
    std::string markTargetName;
    float maxDistanceToMarkTargets = 0;
    bool canMarkTargetsOnFirstPerson = false, canMarkTargetsOnThirdPerson = false, aimOnFirstPersonToMarkTarget = false;
    bool useMarkTargetSound = false;
    ref<soundClip> markTargetSound;
    ref<IKWeaponSystem> IKWeaponManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<soundSource> weaponsEffectsSource;
    ref<launchTrayectory> parable;
    bool usingWeapon = false;                           ///< The panel of attachments shows it.

    void getWeaponComponents(ref<playerWeaponsManager> newPlayerWeaponsManager);
    void setUsingWeaponState(bool state);
    void inputShootWeaponOnPressDown();
    void inputShootWeaponOnPress();
    void inputShootWeaponOnPressUp();
    void letGo() override;

    void manualReload() override;
    void getAmmo(int amount) override;
    void getAndUpdateAmmo(int amount) override;
    void updateComponent() {}

protected:
    void created() override;
    void frame() override;
    firearmSettings& settings() override { return weaponSettings; }
    ref<playerWeaponsManager> manager() const override { return weaponsManager; }
    void roundsChanged() override;
    void fillRecord(projectileInfo&) override;
    void completeOrder(shotOrder&) override;
    ref<soundSource> nextSource() override;

private:
    bool readyForInput();
    void shootWeapon(bool state);
    void shootWeapon(bool isThirdPersonView, bool shootAtKeyDown);
    vector3 setProjectileSpread() const;
    void checkCarryAndAimStates();
    void setWeaponCarryState(bool thirdPersonCarry, bool firstPersonCarry);
    void setWeaponAimState(bool thirdPersonAim, bool firstPersonAim);
    void checkParableTrayectory(bool usingThirdPerson, bool usingFirstPerson);
    void reloadWeapon(float waitTimeAmount);
    routine waitToReload(float waitTimeAmount);
};
