#pragma once
#include "core/eventParameters.h"
#include "platform/scene/layers.h"
#include "weapons/firing/simpleFiringComponent.h"
#include "weapons/firing/weaponInfo.h"

/// The firearm's twin without a rig: bows fire through it, and blades that also shoot.
class simpleWeaponSystem : public simpleFiringComponent {
public:
    weaponInfo weaponSettings;
    layerMask targetToDamageLayer = layersCalled("Can Be Hit");
    bool sendProjectileEventOnFire = false;
    eventParameters::eventToCallWithSceneObject projectileEventOnFire;
    bool usingWeapon = false;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;

    void inputShootWeaponOnPressDown() { shootWeapon(true); }

    void inputShootWeaponOnPressUp() { shootWeapon(false); }

    void inputShootWeaponOnPress() {
        if (weaponSettings.automatic) shootWeapon(true);
    }

    void inputHoldOrReleaseShootWeapon(bool holding);
    void setHoldShootWeaponState(bool state);
    void stopUpdateHoldShootWeaponRoutine();
    void shootWeaponExternally();
    void shootWeapon(bool state);  ///< Press and release both fire.
    void letGo() override;

    void checkParableTrayectory(bool, bool) {}  ///< It shows no arc.

    ref<projectileSystem> getCurrentProjectileSystem() const { return currentProjectileSystem; }

    void setCustomprojectilePosition(const std::vector<ref<transform>>& newProjectilePositionList) {
        weaponSettings.projectilePosition = newProjectilePositionList;
    }

protected:
    void frame() override { updateShellsAndReload(), checkDroppedShellsRemoval(frameTime()); }

    firearmSettings& settings() override { return weaponSettings; }

    ref<playerWeaponsManager> getWeaponsManager() const override { return mainPlayerWeaponsManager; }

    void adjustProjectileInfo(projectileInfo&) override;
    void adjustShotRequest(shotRequest&) override;
    vector3 gripPosition() override;

    bool consumesRounds() override { return !weaponSettings.infiniteAmmo; }

    bool togglesFlashObject() const override { return true; }

    float reloadTime() const override { return weaponSettings.reloadDelayThirdPerson; }

private:
    routine updateHoldShootWeaponRoutine();
    routineSlot holdShootRoutine;
};
