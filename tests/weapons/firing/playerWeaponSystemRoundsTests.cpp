#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/weaponShellSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// A firearm with 30 rounds in its magazine, as a character carries it.
class roundsTests : public testScene {
protected:
    struct opened : playerWeaponSystem {
        static constexpr auto ejectInTime = &opened::createShells;
        static constexpr auto eject = &opened::createShellsAtOnce;
        static constexpr auto cases = &opened::shells;
    };

    playerWeaponSystem& firearm(int inMagazine, int reserve, const std::string& settings = "") {
        build(R"([ { "name": "somebody", "playerWeaponsManager": {} }, { "name": "ear", "witness": {} },
          { "name": "case", "active": false, "rigidBody": {}, "weaponShellSystem": { "mainRigidbody": "." } }, { "name": "empty", "active": false, "tag": "dropped" },
          { "name": "gun", "IKWeaponSystem": {}, "playerWeaponSystem": { "playerControllerSceneObject": "scene:somebody", "weaponsManager": "scene:somebody", "IKWeaponManager": ".",
            "weaponSettings": { "ammoPerClip": 30, "shell": "scene:case", "shellPosition": ["."], "clipModel": "scene:empty", "positionToDropClip": ".")"
                + settings + " } } } ]");
        playerWeaponSystem& gun = *world().first<playerWeaponSystem>();
        gun.weaponSettings.clipSize = inMagazine;
        gun.weaponSettings.remainAmmo = reserve;
        return gun;
    }

    static std::size_t cases() { return world().all<weaponShellSystem>().size(); }
};

TEST_F(roundsTests, aReloadFillsTheMagazineFromTheReserve) {
    const struct {
        int inMagazine, reserve, bonus;
        const char *settings, *then;
    } table[] = {
            {5, 100, 0, "", "30/75"},
            {0, 12, 0, "", "12/0"},
            {5, 3, 0, "", "8/0"},
            {5, 100, 5, "", "35/70"},
            {5, 100, 0, R"(, "removePreviousAmmoOnClip": true)", "30/70"},
            {5, 0, 0, R"(, "removePreviousAmmoOnClip": true)", "5/0"},
            {5, 0, 0, R"(, "infiniteAmmo": true)", "30/Inf"},
            {40, 10, 0, "", "40/10"},
            {5, 100, 0, R"(, "weaponUsesAmmo": false)", "5/100"},
    };

    for (const auto& row : table) {
        playerWeaponSystem& gun = firearm(row.inMagazine, row.reserve, row.settings);
        gun.weaponsManager->magazineExtraSizeStat = row.bonus;
        gun.stopReloadAction();
        EXPECT_EQ(gun.getCurrentAmmoText(), row.then) << row.inMagazine << "/" << row.reserve << row.settings;
        world().clear(true);
    }
}

TEST_F(roundsTests, roundByRoundNothingIsLoadedThatIsNotThereNorThrownOutAgain) {
    playerWeaponSystem& gun = firearm(5, 3, R"(, "removePreviousAmmoOnClip": true)");
    for (const char* then : {"1/2", "2/1", "3/0", "3/0"}) {
        gun.reloadSingleProjectile();
        EXPECT_EQ(gun.getCurrentAmmoText(), then);
    }
    gun.getAmmo(40);
    gun.stopReloadAction();  // the refill at the end
    EXPECT_EQ(gun.getCurrentAmmoText(), "30/13");
    gun.useAmmo(50);
    EXPECT_EQ(gun.getProjectilesInMagazine(), 0);
}

TEST_F(roundsTests, aReloadTakesItsTimeAndDropsTheOldMagazine) {
    atAllRates([&] {
        playerWeaponSystem& gun =
                firearm(5, 100, R"(, "reloadTimeThirdPerson": 1, "dropClipWhenReload": true, "delayDropClipWhenReloadThirdPerson": 0.5)");
        gun.manualReload();
        seconds(0.3f);
        EXPECT_TRUE(gun.isWeaponReloading());
        EXPECT_FALSE(world().findByTag("dropped"));
        seconds(1);
        EXPECT_TRUE(world().findByTag("dropped"));
        EXPECT_EQ(gun.getProjectilesInMagazine(), 5);
        seconds(0.4f);
        EXPECT_EQ(gun.getCurrentAmmoText(), "30/75");
        EXPECT_FALSE(gun.isWeaponReloading());
        gun.manualReload();  // it is full
        EXPECT_FALSE(gun.isWeaponReloading());
    });
}

TEST_F(roundsTests, aReloadThatIsCutOffMovesNothingAndCanBeginAnew) {
    playerWeaponSystem& gun = firearm(5, 100);
    gun.manualReload();
    seconds(0.5f);
    gun.object().setActive(false);
    gun.object().setActive(true);
    EXPECT_FALSE(gun.isWeaponReloading());
    seconds(2);
    EXPECT_EQ(gun.getCurrentAmmoText(), "5/100");
    gun.manualReload();
    seconds(0.5f);
    gun.reloadWeapon();  // from the beginning
    seconds(0.8f);
    EXPECT_TRUE(gun.isWeaponReloading());
    gun.stopReloadRoutine();  // put away in a hurry
    gun.stopReloadAction();
    EXPECT_EQ(gun.getCurrentAmmoText(), "30/75");
    EXPECT_FALSE(gun.isWeaponReloading());
    gun.setCurrentProjectilesInMagazine(0);
    gun.setRemainAmmoAmount(0);
    gun.reloadWeapon();  // only clicks
    EXPECT_FALSE(gun.isWeaponReloading());
}

TEST_F(roundsTests, aSavedMagazineComesBackAsItWas) {
    playerWeaponSystem& gun = firearm(30, 100, R"(, "startWithEmptyClip": true)");
    gun.weaponsManager->magazineExtraSizeStat = 5;
    gun.setInitialProjectilesInMagazine(7);
    EXPECT_EQ(gun.getProjectilesInMagazine(), 7);
}

TEST_F(roundsTests, aSmallerMagazineGivesBackWhatItCannotHold) {
    playerWeaponSystem& gun = firearm(30, 100);
    gun.setAmmoValues();
    gun.setMagazineSize(40);
    gun.stopReloadAction();
    EXPECT_EQ(gun.getCurrentAmmoText(), "40/90");
    gun.setInitialProjectilesInMagazine(40);  // a saved game, which has brought the larger one back first
    gun.setOriginalMagazineSize();
    EXPECT_EQ(gun.getCurrentAmmoText(), "30/100");
    EXPECT_EQ(gun.getMagazineSize(), 30);
}

TEST_F(roundsTests, casesAreFewAndGoAfterAWhile) {
    playerWeaponSystem& gun = firearm(30, 100, R"(, "maxAmountOfShellsBeforeRemoveThem": 3)");
    for (const bool usesPool : {true, false}) {
        gun.projectilesPoolEnabled = usesPool;
        for (int i = 0; i < 5; ++i) (gun.*opened::eject)();
        frames(1);
        EXPECT_EQ(cases(), 3u);
        const auto one = world().first<weaponShellSystem>()->mainRigidbody;
        EXPECT_GT(one->velocity().x, 0.5f);  // to the right
        (gun.*opened::cases).updateRemoval(2.9f);
        EXPECT_EQ(cases(), 3u);
        (gun.*opened::cases).updateRemoval(0.2f);
        frames(1);
        EXPECT_EQ(cases(), 0u);
    }
}

TEST_F(roundsTests, casesThatComeLateComeForEachShot) {
    playerWeaponSystem& gun = firearm(30, 100, R"(, "useShellDelay": true, "shellDelayThirdPerson": 0.3)");
    for (int i = 0; i < 3; ++i) {
        (gun.*opened::ejectInTime)();
        seconds(0.1f);
    }
    EXPECT_LT(cases(), 3u);
    seconds(0.3f);
    EXPECT_EQ(cases(), 3u);
    gun.object().setActive(false);  // nobody is left to clear them away
    frames(1);
    EXPECT_EQ(cases(), 0u);
}
