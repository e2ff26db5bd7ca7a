#include "devices/core/usingDevicesSystem.h"
#include "platform/input/scriptedInput.h"
#include "platform/storage/files.h"
#include "tests/support/hurtable.h"
#include "tests/weapons/armed.h"

class newWeapons : public armedTests {
protected:
    /// A player who has found that weapon and has no other, before a wall that counts hits.
    void makeOwner(const std::string& weapon) {
        build(R"([ { "name": "ground", "meshRenderer": { "mesh": "box 200 1 200" }, "boxCollider": {}, "localPosition": [0, -0.5, 0] },
            { "name": "wall", "meshRenderer": { "mesh": "box 8 8 0.5" }, "boxCollider": {}, "localPosition": [0, 2, 8], "hurtable": {} },
            { "template": "input/actions" }, { "name": "player", "template": "character", "localPosition": [0, 0.05, 0], "children": [ { "name": "body", "children": [ { "name": "gravityCenter", "children": [ { "name": "COM", "children": [ { "name": "model", "children": [
              { "name": "hips", "children": [ { "name": "spine", "children": [ { "name": "chest", "children": [ { "name": "weaponsPlace", "children": [ { "name": "weapons", "children": [ )"
                + weapon + " ] } ] } ] } ] } ] } ] } ] } ] } ] } ] } ]");
        body = world().find("player/body");
        arms = body->get<playerWeaponsManager>();
        wall = world().find("wall")->get<hurtable>();
        seconds(0.5f);
        arms->pickWeapon(arms->weaponsList.at(0)->getWeaponName());
        seconds(2);
    }

    /// Holds the trigger for a while: "1 of 40".
    std::string fireFor(float time) {
        const int rounds = gun().getProjectilesInMagazine(), hits = wall->hits;
        arms->inputHoldOrReleaseShootWeapon(true);
        seconds(time);
        arms->inputHoldOrReleaseShootWeapon(false);
        seconds(0.3f);
        EXPECT_EQ(rounds - gun().getProjectilesInMagazine(), wall->hits - hits);
        return toText(wall->hits - hits) + " of " + toText(wall->last.damageAmount);
    }

    ref<hurtable> wall;
};

/// Whoever follows the page gets a weapon that works.
TEST_F(newWeapons, theShortestOneOfThePageFires) {
    const std::string text = *readFile("docs/weapons.md"), mark = "```json\n";
    const std::size_t at = text.find(mark) + mark.size();
    makeOwner(text.substr(at, text.find("```", at) - at));
    EXPECT_EQ(arms->currentWeaponName, "Musket");
    aim();
    EXPECT_LT(handsOff(), 0.02f);
    EXPECT_EQ(fireFor(0.2f), "1 of 40");
}

TEST_F(newWeapons, theMarksmansRifleFiresOneHeavyShotAPress) {
    makeOwner(R"({ "name": "marksman", "template": "weapons/marksman" })");
    aim();
    EXPECT_LT(handsOff(), 0.02f);
    EXPECT_EQ(fireFor(1.5f), "1 of 60");
    EXPECT_EQ(fireFor(0.1f), "1 of 60");
}

/// All that the place offers can be had with the use key: a weapon from the rack, and from the bench what it fires.
TEST_F(newWeapons, theArmouryFitsOut) {
    playerScene::makePlayer("playgroundPlayer", R"({ "name": "armoury", "template": "playground/armoury" })");
    arms = body->get<playerWeaponsManager>();
    const auto standAt = [&](const std::string& thing, vector3 from) {
        vector3 place = world().find("armoury/" + thing)->transform.position() + from;
        place.y = 0.05f;
        body->transform.setPose(place, rotation::fromEuler({0, from.x > 0 ? 270.f : 90.f, 0}));
        seconds(1);
    };
    const auto takeAt = [&](const char* thing, vector3 from) {
        standAt(thing, from);
        hands.tap(keyCode::E);
        seconds(2.5f);
    };
    for (const std::string weapon : {"rack/rifle", "rack/pistol", "rack/machinePistol", "rack/marksman"}) {
        standAt(weapon, {0.6f, 0, 0});
        EXPECT_EQ(body->get<usingDevicesSystem>()->objectToUse, world().find("armoury/" + weapon + "/use"));
    }
    takeAt("rack/marksman", {0.6f, 0, 0});
    ASSERT_EQ(arms->currentWeaponName, "Marksman");
    EXPECT_TRUE(weapon().carryingWeapon);
    EXPECT_EQ(weapon().getAmmoText(), "5/0");
    takeAt("bench/marksmanAmmo0", {-0.7f, 0, 0});
    EXPECT_EQ(weapon().getAmmoText(), "5/10");
}

/// They hung above each other, and the rifle was never offered.
TEST_F(newWeapons, bothOfTheRackCanBeTaken) {
    playerScene::makePlayer("playgroundPlayer",
            R"({ "name": "rack", "template": "weapons/rack", "localPosition": [0, 0, 1], "localRotation": [0, 180, 0] })");
    for (const std::string weapon : {"rack/rifle", "rack/pistol"}) {
        body->transform.setPosition({world().find(weapon)->transform.position().x, 0.05f, 0.1f}), seconds(0.5f);
        EXPECT_EQ(body->get<usingDevicesSystem>()->objectToUse, world().find(weapon + "/use"));
    }
}
