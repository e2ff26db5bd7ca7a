#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/thrown/launchTrayectory.h"

/// A firearm in the hands of somebody who looks over his own shoulder.
class firearmTests : public testScene {
protected:
    playerWeaponSystem& firearm(const std::string& settings) {
        build(R"([ { "name": "somebody", "playerWeaponsManager": {} }, { "name": "hand" }, { "name": "ear", "witness": {} },
          { "name": "gun", "IKWeaponSystem": {}, "playerWeaponSystem": { "playerControllerSceneObject": "scene:somebody", "weaponsManager": "scene:somebody", "IKWeaponManager": ".",
            "weaponSettings": { "Name": "Rifle", "weaponParent": "scene:hand", )"
                + settings + " } } } ]");
        ear = world().first<witness>();
        frames(1);
        return *world().first<playerWeaponSystem>();
    }

    void listen(event<>& to, const std::string& word) { to.bindWithArgument(ear, "hear", anyValue(word)); }

    ref<witness> ear;
};

TEST_F(firearmTests, itHangsFromTheHandUnderItsName) {
    const playerWeaponSystem& gun = firearm(R"("numberKey": 3)");
    EXPECT_EQ(gun.object().name, "gun (Rifle) ");
    ASSERT_TRUE(gun.object().parent());
    EXPECT_EQ(gun.object().parent()->name, "hand");
    EXPECT_TRUE(gun.object().parent()->transform.find("Rifle Keep Positions Parent"));
}

TEST_F(firearmTests, takingItUpAimingAndPuttingItAwayAreToldInOrder) {
    playerWeaponSystem& gun = firearm(
            R"("useStartDrawAction": true, "useStopDrawAction": true, "useStartDrawActionThirdPerson": true, "useStopDrawActionThirdPerson": true,
      "useStartAimActionThirdPerson": true, "useStopAimActionThirdPerson": true)");
    weaponInfo& s = gun.weaponSettings;
    listen(s.startDrawAction, "drawn"), listen(s.startDrawActionThirdPerson, "drawnThere"), listen(s.stopDrawAction, "kept"),
            listen(s.stopDrawActionThirdPerson, "keptThere");
    listen(s.startAimActionThirdPerson, "aimed"), listen(s.stopAimActionThirdPerson, "lowered"),
            listen(s.startDrawActionFirstPerson, "wrong");
    gun.setWeaponCarryState(true, false);
    gun.setWeaponAimState(true, false);
    EXPECT_TRUE(gun.isAimingWeapon());
    gun.setWeaponAimState(false, false);
    gun.setWeaponCarryState(false, false);
    EXPECT_FALSE(gun.carryingWeapon());
    EXPECT_EQ(ear->take(), "drawn drawnThere aimed lowered kept keptThere");
}

TEST_F(firearmTests, itsSecondActionMayNeedAiming) {
    playerWeaponSystem& gun = firearm(R"("useSecondaryAction": true, "useSecondaryActionsOnlyAimingThirdPerson": true)");
    listen(gun.weaponSettings.secondaryAction, "second");
    gun.setWeaponCarryState(true, false);
    gun.activateSecondaryAction();
    EXPECT_EQ(ear->take(), "");
    gun.setWeaponAimState(true, false);
    gun.activateSecondaryAction();
    EXPECT_EQ(ear->take(), "second");
}

TEST_F(firearmTests, whatWasChangedForAWhileComesBack) {
    playerWeaponSystem& gun =
            firearm(R"("numberKey": 3, "fireRate": 0.4, "projectileDamage": 10, "isExplosive": true, "damageTargetOverTime": true)");
    const weaponInfo& s = gun.weaponSettings;
    gun.setFireRate(0.2f);
    gun.setFireRate(0.1f);
    gun.setOriginalFireRate();
    EXPECT_EQ(s.fireRate, 0.4f);

    gun.setBurstModeState(true);
    EXPECT_TRUE(s.automatic);
    gun.setOriginalBurstMode();
    EXPECT_FALSE(s.automatic || s.useBurst);

    gun.setProjectileDamageMultiplier(2);
    gun.setProjectileDamageMultiplier(3);
    EXPECT_EQ(s.projectileDamage, 30);
    gun.setRemoveDamageOverTimeAmmoState(true);
    EXPECT_TRUE(s.projectileDamage == 0 && !s.isExplosive && !s.damageTargetOverTime);
    gun.setOriginalRemoveDamageOverTimeAmmoState();
    EXPECT_TRUE(s.projectileDamage == 10 && s.isExplosive && s.damageTargetOverTime && !s.removeDamageOverTimeState);

    gun.setNumberKey(5);
    gun.setNumberKey(7);
    EXPECT_EQ(gun.getWeaponNumberKey(), 7);
    EXPECT_EQ(gun.getOriginalWeaponNumberKey(), 3);
}

TEST_F(firearmTests, aShotWaitsForTheLastOneAndForTheRig) {
    playerWeaponSystem& gun =
            firearm(R"("weaponUsesAmmo": false, "fireRate": 0.2, "weaponWithAbility": true, "useEventOnFireWeapon": true)");
    listen(gun.weaponSettings.eventOnFireWeapon, "shot");
    gun.setWeaponCarryState(true, false);
    ear->take();
    seconds(0.5f);
    gun.shootWeapon(true, true);
    gun.shootWeapon(true, true);
    EXPECT_EQ(ear->take(), "shot");
    seconds(0.3f);
    gun.IKWeaponManager->moving = true;
    gun.shootWeapon(true, true);
    EXPECT_EQ(ear->take(), "");
    gun.IKWeaponManager->moving = false;
    gun.shootWeapon(true, false);  // letting go fires nothing
    EXPECT_EQ(ear->take(), "");
    gun.shootWeapon(true, true);
    EXPECT_EQ(ear->take(), "shot");
}

TEST_F(firearmTests, oneThatIsHandedOverWhileTheGameRunsGoesToItsPlaceOnTheBody) {
    build(R"([ { "name": "somebody", "playerWeaponsManager": {} }, { "name": "hand" },
      { "name": "rifle", "active": false, "IKWeaponSystem": {}, "children": [ { "name": "gun", "playerWeaponSystem": { "weaponSettings": { "Name": "Rifle", "clipSize": 30, "useReloadAnimation": true } } } ] } ])");
    const auto character = world().first<playerWeaponsManager>();
    character->magazineExtraSizeStat = 5;
    const auto made = world().copy(world().find("rifle"));
    made->setActive(true);
    const auto gun = made->getBelow<playerWeaponSystem>();
    gun->setMagazineSize(50);  // an attachment that it has from the start
    gun->setCharacter(&character->object(), {});
    gun->setWeaponParent(&world().find("hand")->transform, {});
    gun->getWeaponComponents();
    gun->object().transform.setParent({});  // from its place in the template to the one on the body
    gun->initializeComponents();
    EXPECT_EQ(gun->object().parent()->name, "hand");
    EXPECT_EQ(gun->getWeaponParent(), &made->transform) << "from there it is drawn";
    gun->getWeaponComponents();
    EXPECT_EQ(gun->getIKWeaponSystem(), made->get<IKWeaponSystem>());
    EXPECT_EQ(gun->getPlayerWeaponsManger(), character);
    EXPECT_EQ(gun->getProjectilesInMagazine(), 35);
    gun->setOriginalMagazineSize();
    EXPECT_EQ(gun->getMagazineSize(), 30);
}

TEST_F(firearmTests, theArcOfAGrenadeComesBackWithIt) {
    playerWeaponSystem& gun = firearm(R"("launchProjectile": true, "activateLaunchParableThirdPerson": true)");
    gun.parable = build(R"({ "name": "arc", "launchTrayectory": {} })")->get<launchTrayectory>();
    gun.setWeaponCarryState(true, false);
    EXPECT_FALSE(gun.parable->parableEnabled);
    gun.setWeaponAimState(true, false);
    EXPECT_TRUE(gun.parable->parableEnabled);
    gun.object().setActive(false);
    EXPECT_FALSE(gun.parable->parableEnabled);
    gun.object().setActive(true);
    EXPECT_TRUE(gun.parable->parableEnabled);
    gun.setWeaponCarryState(false, false);
    EXPECT_FALSE(gun.parable->parableEnabled);
}
