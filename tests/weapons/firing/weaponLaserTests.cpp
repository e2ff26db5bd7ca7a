#include "platform/graphics/lineDrawer.h"
#include "tests/support/testScene.h"
#include "tests/weapons/patient.h"
#include "weapons/firing/flamethrowerWeapon.h"
#include "weapons/firing/healerWeapon.h"
#include "weapons/firing/weaponLaser.h"
#include "weapons/projectiles/projectilesOnCharacterBodyManager.h"

/// An eye at the origin that looks along z, the weapon below it, and somebody 10 m ahead.
class beamTests : public testScene {
protected:
    playerWeaponSystem& weapon(const std::string& kind, int inMagazine = 10) {
        build(R"([ { "name": "eye" }, { "name": "target", "layer": "Ignore Raycast", "position": [0, 0, 10], "boxCollider": {}, "patient": {} },
          { "name": "gun", "position": [0, -0.2, 0], "playerWeaponSystem": { "mainCameraTransform": "scene:eye" }, "children": [
            { "name": "sparks", "active": false }, { "name": "beam", "lineDrawer": {}, )"
                + kind + " } ] } ]");
        playerWeaponSystem& gun = *world().first<playerWeaponSystem>();
        gun.weaponSettings.clipSize = inMagazine;
        gun.weaponSettings.autoReloadWhenClipEmpty = false;
        gun.setWeaponCarryStateAtOnce(true);
        return gun;
    }
};

TEST_F(beamTests, aBeamRunsDryAndWaitsForRounds) {
    atAllRates([&] {
        playerWeaponSystem& gun = weapon(R"("weaponLaser": { "weaponManager": "..", "useEnergyRate": 0.5 })");
        weaponLaser& beam = *world().first<weaponLaser>();
        seconds(1);
        beam.enableWeaponLaser();
        seconds(4.2f);
        EXPECT_TRUE(beam.weaponLaserEnabled);
        EXPECT_EQ(gun.getProjectilesInMagazine(), 1);
        seconds(1);
        beam.enableWeaponLaser();
        EXPECT_FALSE(beam.weaponLaserEnabled);
        EXPECT_EQ(beam.lRenderer->pointCount(), 0);
        gun.weaponSettings.clipSize = 5;
        frames(2);
        EXPECT_FALSE(beam.weaponLaserEnabled);
        beam.enableWeaponLaser();
        EXPECT_TRUE(beam.weaponLaserEnabled);
    });
}

TEST_F(beamTests, aBeamBurnsWhatItTouchesAndEndsThere) {
    weapon(R"("weaponLaser": { "weaponManager": "..", "hitSparks": "../sparks", "useMinTimeToUseLaserDamageRate": true, "minTimeToUseLaserDamageRate": 1, "laserDamageRate": 0.5 })");
    weaponLaser& beam = *world().first<weaponLaser>();
    patient& target = *world().first<patient>();
    beam.enableWeaponLaser();
    frames(1, 0.01f);
    EXPECT_FLOAT_EQ(target.last.damageAmount, 0.15f) << "half a frame burns half as much";
    frames(50);
    EXPECT_NEAR(target.hits, 50, 2);
    EXPECT_NEAR(beam.lRenderer->points.back().z, 9.5f, 0.01f);
    EXPECT_TRUE(beam.hitSparks->isActive());
    const int before = target.hits;
    seconds(2);
    EXPECT_NEAR(target.hits - before, 4, 1);
    EXPECT_FLOAT_EQ(target.last.damageAmount, 0.3f);
    world().first<playerWeaponSystem>()->mainCameraTransform->setEulerAngles({-90, 0, 0});
    frames(1);
    EXPECT_NEAR(beam.lRenderer->points.back().y, 999.8f, 0.1f);
    EXPECT_FALSE(beam.hitSparks->isActive());
}

TEST_F(beamTests, aBeamBouncesBetweenMirrors) {
    weapon(R"("weaponLaser": { "weaponManager": "..", "lasertype": "refraction", "reflactionLimit": 3 })");
    build(R"({ "name": "mirror", "position": [0, 0, -10], "boxCollider": {} })");
    weaponLaser& beam = *world().first<weaponLaser>();
    beam.enableWeaponLaser();
    frames(1);
    ASSERT_EQ(beam.lRenderer->pointCount(), 5);
    EXPECT_NEAR(beam.lRenderer->points[1].z, 9.5f, 0.01f);
    EXPECT_NEAR(beam.lRenderer->points[2].z, -9.5f, 0.01f);
}

TEST_F(beamTests, aHealerGivesUntilItIsEnoughAndTakesRoundsInItsOtherMode) {
    atAllRates([&] {
        playerWeaponSystem& gun = weapon(
                R"("healerWeapon": { "weaponManager": "..", "canHeal": true, "healRate": 0.5, "healtAmount": 5, "canGatherHealth": true,
            "canDamage": true, "damageRate": 0.5, "damageAmount": 2.5 })",
                20);
        healerWeapon& healer = *world().first<healerWeapon>();
        patient& target = *world().first<patient>();
        healer.downButtonAction();
        seconds(3);
        EXPECT_EQ(target.health, 60);
        EXPECT_EQ(gun.getProjectilesInMagazine(), 10);
        healer.upButtonAction();
        healer.changeMode();
        const int reserve = gun.weaponSettings.remainAmmo;
        healer.downButtonAction();
        seconds(1.2f);
        EXPECT_EQ(target.hits, 2);
        EXPECT_EQ(gun.getProjectilesInMagazine() + gun.weaponSettings.remainAmmo - reserve, 14);
        healer.upButtonAction();
        seconds(1);
        EXPECT_EQ(target.hits, 2);
        target.dead = true;
        healer.downButtonAction();
        seconds(1);
        EXPECT_EQ(target.hits, 2);
    });
}

TEST_F(beamTests, flamesSpendRoundsAndGoOutWithTheLast) {
    playerWeaponSystem& gun = weapon(R"("flamethrowerWeapon": { "weaponManager": "..", "useEnergyRate": 0.1 })");
    flamethrowerWeapon& flames = *world().first<flamethrowerWeapon>();
    seconds(1);
    flames.enableWeapon();
    seconds(0.5f);
    EXPECT_NEAR(gun.getProjectilesInMagazine(), 5, 1);
    EXPECT_TRUE(flames.weaponEnabled);
    seconds(1);
    EXPECT_FALSE(flames.weaponEnabled);
    EXPECT_TRUE(flames.reloading);
}

TEST_F(beamTests, arrowsLeaveTheBodyTheNewestFirst) {
    build(R"({ "name": "body", "projectilesOnCharacterBodyManager": {}, "children": [ { "name": "first" }, { "name": "second" }, { "name": "flown" } ] })");
    auto& body = *world().first<projectilesOnCharacterBodyManager>();
    const ref<sceneObject> first = world().find("body/first"), second = world().find("body/second"), flown = world().find("body/flown");
    body.addProjectileToCharacterBody(first);
    body.addProjectileToCharacterBody(flown);
    seconds(3);
    body.addProjectileToCharacterBody(second);
    body.addProjectileToCharacterBody(second);
    flown->transform.setParent({});
    seconds(4.9f);
    EXPECT_TRUE(second);
    seconds(0.2f);
    EXPECT_FALSE(second);
    seconds(3.8f);
    EXPECT_TRUE(first);
    seconds(0.2f);
    EXPECT_FALSE(first);
    EXPECT_TRUE(flown);
}

TEST_F(beamTests, aBeamTakesOnTheColourAndKindOfALevelsBeam) {
    weapon(R"("weaponLaser": { "weaponManager": ".." })");
    build(R"({ "name": "emitter", "lineDrawer": {} })");
    weaponLaser& beam = *world().first<weaponLaser>();
    const ref<sceneObject> emitter = world().find("emitter");
    for (const auto& line : {beam.lRenderer, emitter->get<lineDrawer>()}) line->setMaterials({makeMaterial(shaderNamed("pixels"))});
    emitter->get<lineDrawer>()->useOwnMaterial()->setColor("_TintColor", {0, 1, 0.5f, 1});
    beam.setLaserInfo(weaponLaser::laserType::refraction, emitter, {});
    EXPECT_EQ(beam.lRenderer->useOwnMaterial()->color("_TintColor").b, 0.5f);
    EXPECT_EQ(beam.lasertype, weaponLaser::laserType::refraction);
}

TEST_F(beamTests, aHealerThatIsPointedAtAnotherDropsTheFirst) {
    playerWeaponSystem& gun = weapon(R"("healerWeapon": { "weaponManager": ".." })");
    build(R"({ "name": "other", "position": [10, 0, 0], "boxCollider": {}, "patient": {} })");
    healerWeapon& healer = *world().first<healerWeapon>();
    healer.downButtonAction();
    frames(1);
    EXPECT_EQ(healer.getTarget(), world().find("target"));
    gun.mainCameraTransform->setEulerAngles({0, 90, 0});
    frames(1);
    EXPECT_FALSE(healer.getTarget());
    frames(1);
    EXPECT_EQ(healer.getTarget(), world().find("other"));
}

TEST_F(beamTests, whoeverStandsBehindTheShooterIsNotBurnt) {
    playerWeaponSystem& gun = weapon(R"("weaponLaser": { "weaponManager": ".." })");
    build(R"({ "name": "friend", "position": [0, 0, -2], "boxCollider": {}, "patient": {} })");
    gun.mainCameraTransform->setPosition({0, 0, -4});
    world().first<weaponLaser>()->enableWeaponLaser();
    frames(2);
    EXPECT_EQ(world().find("friend")->get<patient>()->hits, 0);
    EXPECT_GT(world().find("target")->get<patient>()->hits, 0);
}

TEST_F(beamTests, aBouncingBeamAtItsRateBurnsAllThatItMeets) {
    weapon(R"("weaponLaser": { "weaponManager": "..", "lasertype": "refraction", "reflactionLimit": 3, "useMinTimeToUseLaserDamageRate": true, "laserDamageRate": 0.5 })");
    build(R"({ "name": "other", "position": [0, 0, -10], "boxCollider": {}, "patient": {} })");
    world().first<weaponLaser>()->enableWeaponLaser();
    seconds(1.2f);
    EXPECT_GT(world().find("target")->get<patient>()->hits, 0);
    EXPECT_GT(world().find("other")->get<patient>()->hits, 0);
}

TEST_F(beamTests, allEndWhenTheWeaponLetsGo) {
    for (const char* kind : {R"("weaponLaser": { "weaponManager": ".." })", R"("flamethrowerWeapon": { "weaponManager": ".." })",
                 R"("healerWeapon": { "weaponManager": ".." })"}) {
        playerWeaponSystem& gun = weapon(kind);
        const auto beam = world().first<weaponLaser>();
        const auto flames = world().first<flamethrowerWeapon>();
        const auto healer = world().first<healerWeapon>();
        const auto isOn = [&] {
            return (beam && beam->weaponLaserEnabled) || (flames && flames->weaponEnabled) || (healer && healer->getTarget());
        };
        if (beam) beam->enableWeaponLaser();
        if (flames) flames->enableWeapon();
        if (healer) healer->downButtonAction();
        frames(2);
        EXPECT_TRUE(isOn()) << kind;
        gun.letGo();
        frames(2);
        EXPECT_FALSE(isOn()) << kind;
        world().clear(true);
    }
}

/// Neither keeps it from the other, whichever is due more often.
TEST_F(beamTests, whoGivesStrengthMoreOftenThanHealthGivesBoth) {
    build(R"([ { "name": "eye" }, { "name": "target", "position": [0, 0, 10], "boxCollider": {}, "patient": {} },
        { "name": "gun", "playerWeaponSystem": { "mainCameraTransform": "scene:eye", "weaponSettings": { "clipSize": 20 } }, "healerWeapon": { "weaponManager": ".", "canHeal": true, "healRate": 0.5, "canRefillEnergy": true, "energyRate": 0.3 } } ])");
    world().first<healerWeapon>()->downButtonAction();
    seconds(3);
    EXPECT_EQ(world().first<patient>()->health, 60);
}
