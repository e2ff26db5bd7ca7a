#pragma once
#include "core/eventParameters.h"
#include "weapons/firing/firingComponent.h"
#include "weapons/firing/weaponInfo.h"

/// The firearm's twin without a rig: bows fire through it, and blades that also shoot.
class simpleWeaponSystem : public firingComponent {
public:
    weaponInfo weaponSettings;
    layerMask targetToDamageLayer{1};
    bool sendProjectileEventOnFire = false;
    eventParameters::eventToCallWithSceneObject projectileEventOnFire;
    bool usingWeapon = false;
    ref<soundSource> weaponsEffectsSource;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;

    void inputShootWeaponOnPressDown() { shootWeapon(true); }
    void inputShootWeaponOnPressUp() { shootWeapon(false); }
    void inputShootWeaponOnPress() { if (weaponSettings.automatic) shootWeapon(true); }
    void inputHoldOrReleaseShootWeapon(bool holding);
    void setHoldShootWeaponState(bool state);
    void stopUpdateHoldShootWeaponRoutine();
    void shootWeaponExternally();
    void shootWeapon(bool state);                       ///< Press and release both fire.
    void letGo() override;

    void reloadWeapon(float waitTimeAmount);
    void manualReload() override;
    void getAmmo(int amount) override;
    ref<projectileSystem> getCurrentProjectileSystem() const { return currentProjectileSystem; }
    void setCustomprojectilePosition(const std::vector<ref<transform>>& newProjectilePositionList) { weaponSettings.projectilePosition = newProjectilePositionList; }

protected:
    void created() override;
    void frame() override;
    firearmSettings& settings() override { return weaponSettings; }
    ref<playerWeaponsManager> manager() const override { return mainPlayerWeaponsManager; }
    void fillRecord(projectileInfo&) override;
    void completeOrder(shotOrder&) override;
    ref<soundSource> nextSource() override;

private:
    routine updateHoldShootWeaponRoutine();
    routine waitToReload(float seconds);
    routineSlot holdShootRoutine;
};
