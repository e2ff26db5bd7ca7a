#include "tests/support/testScene.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

/// Guns without a vehicle around them: rounds and the order in which they follow each other.
class vehicleGuns : public testScene {
protected:
    vehicleWeaponSystem& make(const std::string& weapons) {
        build(R"([ { "name": "guns", "vehicleWeaponSystem": { "weaponsSlotsAmount": 3, "hasBaseRotation": false, "weapons": )" + weapons + R"( }, "children": [ { "name": "a" }, { "name": "b" } ] } ])");
        auto& guns = *world().find("guns")->get<vehicleWeaponSystem>();
        guns.setVehicleWeaponsComponents();
        guns.changeWeaponState(true);
        frames(2);
        return guns;
    }
    void reload(vehicleWeaponSystem& guns) {
        guns.shootWeapon(true);
        seconds(0.5f);
    }
};

TEST_F(vehicleGuns, loadFromTheirReserve) {
    struct { const char* what; int clip, left, reserve; bool throwsAway, endless; int loaded, remain; } const cases[] = {
        {"all that fits", 10, 0, 25, false, false, 10, 15},
        {"what is missing", 10, -2, 25, false, false, 10, 13},
        {"the last ones", 10, 0, 4, false, false, 4, 0},
        {"without end", 10, 0, 0, false, true, 10, 0},
        {"none", 10, 0, 0, false, false, 0, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        vehicleWeaponSystem& guns = make(R"([ { "Name": "Gun", "enabled": true, "reloadTime": 0.2, "clipSize": )" + std::to_string(c.clip) + R"(, "remainAmmo": )" + std::to_string(c.reserve) + R"(, "infiniteAmmo": )" + (c.endless ? "true" : "false") + " } ]");
        guns.currentWeapon->clipSize = c.left;
        reload(guns);
        EXPECT_EQ(guns.getCurrentWeaponClipSize(), c.loaded);
        EXPECT_EQ(guns.getCurrentWeaponRemainAmmo(), c.remain);
        EXPECT_EQ(guns.currentWeapon->auxRemainAmmo, c.remain);
        world().clear(true);
    }
}
TEST_F(vehicleGuns, followEachOtherByTheirKeys) {
    vehicleWeaponSystem& guns = make(R"([ { "Name": "A", "numberKey": 1, "enabled": true }, { "Name": "off", "numberKey": 2 }, { "Name": "C", "numberKey": 3, "enabled": true }, { "Name": "D", "numberKey": 0, "enabled": true } ])");
    for (const char* next : {"C", "D", "A"}) {
        guns.inputNextOrPreviousWeapon(true);
        EXPECT_EQ(guns.getCurrentWeaponName(), next);
    }
    for (const char* previous : {"D", "C", "A"}) {
        guns.inputNextOrPreviousWeapon(false);
        EXPECT_EQ(guns.getCurrentWeaponName(), previous);
    }
}
TEST_F(vehicleGuns, takeRoundsForOneThatRestsWithoutLoadingAnother) {
    vehicleWeaponSystem& guns = make(R"([ { "Name": "A", "numberKey": 1, "enabled": true, "clipSize": 5, "remainAmmo": 5, "removePreviousAmmoOnClip": true }, { "Name": "B", "numberKey": 2, "enabled": true, "useAmmoLimit": true, "ammoLimit": 20 } ])");
    guns.currentWeapon->clipSize = 3;
    guns.getAmmo("B", 12);
    seconds(0.2f);
    EXPECT_EQ(guns.getCurrentWeaponClipSize(), 3);
    EXPECT_EQ(guns.weapons[1]->remainAmmo, 12);
    EXPECT_TRUE(guns.hasAmmoLimit("B"));
    EXPECT_EQ(guns.ammoAmountToMaximumLimit(guns.weapons[1]), 8);
    EXPECT_FALSE(guns.checkIfWeaponIsAvailable("C"));
}
