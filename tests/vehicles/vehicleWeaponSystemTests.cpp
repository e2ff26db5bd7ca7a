#include "damage/applyDamage.h"
#include "damage/breaking/explosiveBarrel.h"
#include "damage/health.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"
#include "tests/vehicles/vehicleScene.h"
#include "vehicles/driving/turretController.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

/// Guns without a vehicle around them: rounds and the order in which they follow each other.
class vehicleGuns : public testScene {
protected:
    vehicleWeaponSystem& make(const std::string& weapons) {
        build(R"([ { "name": "guns", "vehicleWeaponSystem": { "weaponsSlotsAmount": 3, "hasBaseRotation": false, "weapons": )" + weapons
                + R"( }, "children": [ { "name": "a" }, { "name": "b" } ] } ])");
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
    struct {
        const char* what;
        int clip, left, reserve;
        bool throwsAway, endless;
        int loaded, remain;
    } const cases[] = {{"all that fits", 10, 0, 25, false, false, 10, 15}, {"what is missing", 10, -2, 25, false, false, 10, 13},
            {"the last ones", 10, 0, 4, false, false, 4, 0}, {"without end", 10, 0, 0, false, true, 10, 0},
            {"none", 10, 0, 0, false, false, 0, 0}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        vehicleWeaponSystem& guns = make(R"([ { "Name": "Gun", "enabled": true, "reloadTime": 0.2, "clipSize": )" + std::to_string(c.clip)
                + R"(, "remainAmmo": )" + std::to_string(c.reserve) + R"(, "infiniteAmmo": )" + (c.endless ? "true" : "false") + " } ]");
        guns.currentWeapon->clipSize = c.left;
        reload(guns);
        EXPECT_EQ(guns.getCurrentWeaponClipSize(), c.loaded);
        EXPECT_EQ(guns.getCurrentWeaponRemainAmmo(), c.remain);
        EXPECT_EQ(guns.currentWeapon->auxRemainAmmo, c.remain);
        world().clear(true);
    }
}

TEST_F(vehicleGuns, followEachOtherByTheirKeys) {
    vehicleWeaponSystem& guns = make(
            R"([ { "Name": "A", "numberKey": 1, "enabled": true }, { "Name": "off", "numberKey": 2 }, { "Name": "C", "numberKey": 3, "enabled": true }, { "Name": "D", "numberKey": 0, "enabled": true } ])");
    for (const char* next : {"C", "D", "A"}) {
        guns.inputNextOrPreviousWeapon(true);
        EXPECT_EQ(guns.getCurrentWeaponName(), next);
    }
    for (const char* previous : {"D", "C", "A"}) {
        guns.inputNextOrPreviousWeapon(false);
        EXPECT_EQ(guns.getCurrentWeaponName(), previous);
    }
}

TEST_F(vehicleGuns, beginWithOneThatIsSwitchedOn) {
    EXPECT_EQ(make(R"([ { "Name": "off", "numberKey": 1 }, { "Name": "B", "numberKey": 2, "enabled": true } ])").getCurrentWeaponName(),
            "B");
}

TEST_F(vehicleGuns, takeRoundsForOneThatRestsWithoutLoadingAnother) {
    vehicleWeaponSystem& guns = make(
            R"([ { "Name": "A", "numberKey": 1, "enabled": true, "clipSize": 5, "remainAmmo": 5, "removePreviousAmmoOnClip": true }, { "Name": "B", "numberKey": 2, "enabled": true, "useAmmoLimit": true, "ammoLimit": 20 } ])");
    guns.currentWeapon->clipSize = 3;
    guns.getAmmo("B", 12);
    seconds(0.2f);
    EXPECT_EQ(guns.getCurrentWeaponClipSize(), 3);
    EXPECT_EQ(guns.weapons[1]->remainAmmo, 12);
    EXPECT_TRUE(guns.hasAmmoLimit("B"));
    EXPECT_EQ(guns.ammoAmountToMaximumLimit(guns.weapons[1]), 8);
    EXPECT_FALSE(guns.checkIfWeaponIsAvailable("C"));
}

/// Somebody at a gun with settings that no vehicle of the game has.
class gunners : public vehicleScene {
protected:
    gunners() { beside = 1.7f; }

    /// A gun of its own kind in the place of the usual ones. `its` are further settings of all, `view` those of the view from outside.
    void sitAtGun(const std::string& weapon, std::string_view more = "", const std::string& its = "", const std::string& view = "",
            const std::string& projectile = "template:vehicles/bullet") {
        world().clear(true);
        makeVehicle("turret", more, "",
                R"("children": [ { "name": "rig", "vehicleCameraController": { "vehicleCameraStates": { "Around": { )" + view
                        + R"( } } } }, { "name": "body", "children": [ { "name": "chassis", "children": [ { "name": "guns",
            "vehicleWeaponSystem": { )"
                        + its
                        + R"( "weapons": [ { "Name": "Gun", "numberKey": 1, "enabled": true, "clipSize": 20, "projectilesPerShoot": 1, "projectileSpeed": 60, "projectileToShoot": ")"
                        + projectile + R"(",
                "weapon": "side", "projectilePosition": ["side/barrel/left"], )"
                        + weapon + R"( } ] },
            "children": [ { "name": "side", "clipPlayer": { "clips": ["cannonRecoil"] } } ] } ] } ] } ])");
        getIn();
        ASSERT_EQ(seats->driver(), body);
        guns = hub->weaponsManager;
    }

    static constexpr const char* walker =
            R"({ "name": "walker", "localPosition": [0, 1, 25], "rigidBody": { "isKinematic": true }, "boxCollider": { "size": [0.6, 1.8, 0.4] }, "health": { "healthAmount": 500, "maxHealthAmount": 500 } })";

    static transform& foe() { return world().find("walker")->transform; }

    /// He is there as the trigger is tapped.
    template <class F>
    bool isHitAt(vector3 place, F wait) {
        const health& his = *foe().object().get<health>();
        const float before = his.healthAmount;
        foe().setPosition(place);
        hands.tap(keyCode::Mouse0);
        wait();
        return his.healthAmount < before;
    }

    ref<vehicleWeaponSystem> guns;
};

TEST_F(gunners, roundsMeetWhoeverWalksUnderTheCross) {
    for (const float ride : {0.f, 0.5f}) {  // metres a frame, the other way
        SCOPED_TRACE(ride);
        world().clear(true);
        makeVehicle("turret", walker);
        getIn();
        const transform& eye = part<playerCamera>()->mainCamera->object().transform;
        int hits = 0;
        for (int i = 0; i < 10; ++i) {
            const auto goOn = [&] { car->transform.move({-ride, 0, 0}), frames(1), foe().move({0.05f, 0, 0}); };
            goOn(), goOn();
            hits += isHitAt(eye.position() + eye.forward() * 25, [&] {
                for (int f = 0; f < 15; ++f) goOn();
            });
        }
        EXPECT_GE(hits, 9);
    }
}

TEST_F(gunners, roundsGoToTheCursorBeforeTheGunsHaveTurned) {
    sitAtGun(R"("projectileDamage": 12)", walker, "", R"("useRotationInput": false)");
    const auto cursor = world().find("player/hud/aim")->get<uiRect>();
    for (const float way : {60.f, -90.f}) {
        hands.moveMouse({way, 0}), frames(1);
        const vector2 place = cursor->anchoredPosition(), whole = cursor->canvas()->size();
        const vector3 there = part<playerCamera>()->mainCamera->viewportRay({0.5f + place.x / whole.x, 0.5f + place.y / whole.y}).at(20);
        foe().setPosition(there), frames(1);
        EXPECT_TRUE(isHitAt(there, [&] { seconds(0.3f); })) << way;
    }
}

TEST_F(gunners, roundsGoPastAPartnerToWhomTheCrossCovers) {
    sitAtGun(R"("projectileDamage": 12)", walker, R"("useCustomIgnoreTags": true, "customTagsToIgnoreList": ["friend"], )");
    const transform& eye = part<playerCamera>()->mainCamera->object().transform;
    build(R"({ "tag": "friend", "boxCollider": { "size": [1, 1, 0.3] } })")->transform.setPosition(eye.position() + eye.forward() * 9);
    EXPECT_TRUE(isHitAt(eye.position() + eye.forward() * 25, [&] { seconds(0.6f); }));
}

TEST_F(gunners, anAircraftHitsWhomItsCrossCovers) {
    beside = 2.2f;
    makeVehicle("plane", walker);
    getIn();
    const auto& muzzles = hub->weaponsManager->currentWeapon->projectilePosition;
    const vector3 middle = lerp(muzzles[0]->position(), muzzles[1]->position(), 0.5f);
    for (const float far : {10.f, 20.f}) EXPECT_TRUE(isHitAt(middle + muzzles[0]->forward() * far, [&] { seconds(0.3f); })) << far;
}

TEST_F(gunners, rocketsChaseWhomTheCrossCoversThoughAnotherOneIsNearer) {
    for (const char* kind : {"turret", "plane"}) {
        SCOPED_TRACE(kind);
        world().clear(true);
        beside = kind == std::string("plane") ? 2.2f : 1.7f;
        const auto foeAt = [](const char* name, const char* place) {
            return std::string(R"({ "tag": "enemy", "name": ")") + name + R"(", "localPosition": )" + place
                    + R"(, "rigidBody": { "isKinematic": true }, "boxCollider": { "size": [0.6, 1.8, 0.4] }, "health": { "healthAmount": 500, "maxHealthAmount": 500 } })";
        };
        makeVehicle(kind, foeAt("walker", "[0, 1, 90]") + ", " + foeAt("near", "[-4, 1, 13]"));
        getIn();
        ASSERT_EQ(seats->driver(), body);
        tap(keyCode::T);
        const transform& muzzle = *hub->weaponsManager->currentWeapon->projectilePosition.front();
        const transform& from = kind == std::string("plane") ? muzzle : part<playerCamera>()->mainCamera->object().transform;
        EXPECT_TRUE(isHitAt(from.position() + from.forward() * 25, [&] { seconds(2); }));
        EXPECT_EQ(world().find("near")->get<health>()->healthAmount, 500);
    }
}

TEST_F(gunners, theCrossIsWhereRocketsAreMarked) {
    sitAtGun(R"("isHommingProjectile": true, "projectileDamage": 12, "tagToLocate": ["enemy"])", walker, R"("hasBaseRotation": false,)");
    foe().object().setTag("enemy");
    const transform& eye = part<playerCamera>()->mainCamera->object().transform;
    car->get<turretController>()->settings.turretCanRotate = false;
    hands.moveMouse({100, 0}), seconds(1);
    EXPECT_EQ(world().find("player/hud/aim")->get<uiRect>()->anchoredPosition(), vector2());
    foe().setPosition(eye.position() + eye.forward() * 25);
    hands.press(keyCode::Mouse0), seconds(0.2f);
    EXPECT_EQ(guns->locatedEnemies.size(), 1);
    hands.release(keyCode::Mouse0);
}

/// The round was spent, and no rocket came.
TEST_F(gunners, whatLeavesAtTheEndOfAClipGoesToThoseMarkedBefore) {
    sitAtGun(
            R"("launchProjectile": true, "animation": "cannonRecoil", "isHommingProjectile": true, "projectileDamage": 12, "tagToLocate": ["enemy"])",
            walker);
    foe().object().setTag("enemy");
    const transform& eye = part<playerCamera>()->mainCamera->object().transform;
    foe().setPosition(eye.position() + eye.forward() * 25);
    hold({keyCode::Mouse0}, 0.3f), seconds(3);
    EXPECT_EQ(foe().object().get<health>()->healthAmount, 488);
    EXPECT_TRUE(guns->locatedEnemies.empty());
}

TEST_F(gunners, markNobodyOnceTheTriggerIsFree) {
    sitAtGun(R"("isHommingProjectile": true, "tagToLocate": ["enemy"])", walker);
    foe().object().setTag("enemy");
    hands.press(keyCode::Mouse0), seconds(0.2f);
    guns->currentWeapon->clipSize = 0;
    hands.release(keyCode::Mouse0), seconds(0.2f);
    guns->currentWeapon->clipSize = 20;
    const transform& eye = part<playerCamera>()->mainCamera->object().transform;
    foe().setPosition(eye.position() + eye.forward() * 25), seconds(0.2f);
    EXPECT_TRUE(guns->locatedEnemies.empty());
}

TEST_F(gunners, onATruckGetOffItAndSurviveIt) {
    for (const bool burnt : {false, true}) {
        SCOPED_TRACE(burnt);
        world().clear(true);
        makeVehicle("car", "", R"("localPosition": [-1.6, 0.05, -1])",
                R"("children": [ { "name": "body", "children": [ { "name": "door", "active": false }, { "name": "gun", "template": "vehicles/turret", "localPosition": [0, 0.3, -1], "children": [
            { "name": "body", "children": [ { "name": "door", "boxCollider": { "size": [9, 4, 9] } }, { "name": "places/outLeft", "localPosition": [-1.8, -0.3, 0] } ] } ] } ] } ])");
        EXPECT_LT(distance(car->transform.position(), {beside, 0.35f, 0}), 0.2f);
        getIn();
        const auto gun = world().find("it/body/gun/seats")->get<IKDrivingSystem>();
        ASSERT_EQ(gun->driver(), body);
        EXPECT_EQ(applyDamage::getVehicleDriver(world().find("it/body/gun/body/cage")), body) << "for guards";
        burnt ? hub->killByButton() : hands.tap(keyCode::E);
        seconds(burnt ? 5 : 1);
        EXPECT_FALSE(gun && gun->driver());
        expectFree();
    }
}

TEST_F(gunners, areShotAtOnATruckToo) {
    for (const char* foe : {"withRifle", "turret"}) {
        world().clear(true);
        makeVehicle("car",
                R"({ "template": "managers/factions" }, { "template": "npc/)" + std::string(foe)
                        + R"(", "localPosition": [1.6, 0.5, 8], "localRotation": [0, 180, 0] })",
                R"("localPosition": [-1.6, 0.05, -1])",
                R"("children": [ { "name": "body", "children": [ { "name": "door", "active": false }, { "name": "gun", "template": "vehicles/turret", "localPosition": [0, 0.3, -1], "children": [ { "name": "body", "children": [ { "name": "door", "boxCollider": { "size": [9, 4, 9] } } ] } ] } ] } ])");
        getIn();
        ASSERT_TRUE(body->get<playerController>()->isPlayerDriving());
        const auto left = [&] { return hub->healthAmount + world().find("it/body/gun/body")->get<vehicleHUDManager>()->healthAmount; };
        const float before = left();
        seconds(4);
        EXPECT_LT(left(), before) << foe;
    }
}

TEST_F(gunners, onAWideTruckStandOnItAfterwards) {
    makeVehicle("car", "", R"("localPosition": [-1.6, 0.05, -1])",
            R"("children": [ { "name": "body", "boxCollider": { "size": [3, 0.56, 4.1] }, "children": [ { "name": "door", "active": false },
        { "name": "gun", "template": "vehicles/turret", "localPosition": [0, 0.3, -1], "children": [ { "name": "body", "children": [ { "name": "door", "boxCollider": { "size": [9, 4, 9] } } ] } ] } ] } ])");
    getIn();
    ASSERT_TRUE(body->get<playerController>()->isPlayerDriving());
    tap(keyCode::E), seconds(1);
    EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
    EXPECT_GT(body->transform.position().y, 0.7f);
}

TEST_F(gunners, nothingIsLaunchedByWhoeverSitsDownNext) {
    sitAtGun(R"("launchProjectile": true, "animation": "cannonRecoil")");
    guns->shootWeapon(true);
    frames(2);
    ASSERT_TRUE(guns->launchingProjectile);
    hub->putOut(body);
    seconds(2);
    const int before = guns->getCurrentWeaponClipSize();
    getIn();
    ASSERT_EQ(seats->driver(), body);
    EXPECT_EQ(guns->getCurrentWeaponClipSize(), before);
}

TEST_F(gunners, gunsSwitchedOffAndOnFireAgain) {
    sitAtGun(R"("fireRate": 0.1)");
    int left = 20;
    const std::function<void(bool)> ways[] = {
            [&](bool on) { guns->setWeaponsEnabledState(on); }, [&](bool on) { guns->object().setActive(on); }};
    for (const auto& turn : ways) {
        turn(false);
        tap(keyCode::Mouse0);
        EXPECT_EQ(guns->getCurrentWeaponClipSize(), left);
        turn(true);
        tap(keyCode::Mouse0);
        EXPECT_EQ(guns->getCurrentWeaponClipSize(), --left);
    }
}

TEST_F(gunners, aShotBringsTheCursorBack) {
    sitAtGun(R"("disableWeaponCursorWhileNotShooting": true, "delayToDisableWeaponCursor": 1)");
    const auto cursor = world().find("player/hud/aim");
    seconds(1.5f);
    EXPECT_FALSE(cursor->isActiveInScene());
    tap(keyCode::Mouse0);
    EXPECT_TRUE(cursor->isActiveInScene());
}

TEST_F(gunners, anArcFollowsTheViewThatOneHas) {
    sitAtGun(R"("launchProjectile": true, "activateLaunchParable": true, "useParableSpeed": true)",
            R"({ "name": "arc", "lineDrawer": {}, "launchTrayectory": { "numberOfPoints": 20, "width": 0.1, "layer": "all" } },
        { "name": "wall", "localPosition": [0, 10, 40], "boxCollider": { "size": [200, 60, 1] } })",
            R"("parable": "scene:arc",)");
    const lineDrawer& arc = *world().find("arc")->get<lineDrawer>();
    hands.moveMouse({0, 100}), seconds(0.5f);
    for (const char* view : {"from outside", "through his eyes"}) {
        SCOPED_TRACE(view);
        const float before = arc.points.back().x;
        hands.moveMouse({100, 0}), seconds(0.5f);
        EXPECT_GT(arc.points.back().x, before + 3);
        tap(keyCode::V), seconds(1);
    }
}

TEST_F(gunners, slowMotionDoesNotSlowTheGunnersHand) {
    hands.connectGamepad();
    float moved[2];
    for (const bool slow : {false, true}) {
        sitAtGun(R"("fireRate": 0.1)", "", "", R"("useRotationInput": false)");
        const auto cursor = world().find("player/hud/aim")->get<uiRect>();
        if (slow) slowDown(0.2f);
        hands.setAxis("Mouse X1", 0.6f), seconds(0.3f), hands.setAxis("Mouse X1", 0);
        moved[slow] = cursor->anchoredPosition().x;
        slowDown(1);
    }
    EXPECT_GT(moved[0], 30);
    EXPECT_NEAR(moved[1], moved[0], moved[0] * 0.2f);
}

TEST_F(gunners, launchedBarrelsBurstForTheirGunner) {
    sitAtGun(R"("launchProjectile": true, "explosionForce": 10, "explosionRadius": 7)",
            R"({ "name": "bomb", "active": false, "rigidBody": { "mass": 0.4 }, "sphereCollider": { "radius": 0.1 }, "projectileSystem": {}, "explosiveBarrel": { "explosionDamage": 25, "canExplode": false } })",
            "", "", "scene:bomb");
    guns->shootWeapon(true);
    ref<explosiveBarrel> thrown;
    for (const auto& b : world().all<explosiveBarrel>())
        if (b->object().isActiveInScene()) thrown = b;
    ASSERT_TRUE(thrown);
    EXPECT_TRUE(thrown->canExplode);
    EXPECT_EQ(thrown->barrelOwner, car);
    EXPECT_EQ(thrown->damageRadius, 7);
}

TEST_F(gunners, gunsThatFireByThemselvesSpareTheDead) {
    sitAtGun(
            R"("fireRate": 0.2, "projectileDamage": 30, "autoShootOnTag": true, "autoShootTagList": ["enemy"], "layerToAutoShoot": "all", "maxDistanceToRaycast": 60)",
            R"({ "name": "foe", "tag": "enemy", "localPosition": [1.7, 1.5, 15], "boxCollider": { "size": [30, 30, 1] }, "health": { "healthAmount": 50, "maxHealthAmount": 50 } })");
    seconds(1);
    EXPECT_EQ(world().find("foe")->get<health>()->healthAmount, 0);
    const int left = guns->getCurrentWeaponClipSize();
    seconds(1);
    EXPECT_EQ(guns->getCurrentWeaponClipSize(), left);
}

TEST_F(gunners, gunsThatFireByThemselvesSeePeople) {
    makeVehicle("turret",
            R"({ "name": "foe", "tag": "enemy", "layer": "Ignore Raycast", "localPosition": [1.7, 1.5, 15], "boxCollider": { "size": [9, 9, 1] }, "health": {} })",
            "",
            R"("children": [ { "name": "body", "children": [ { "name": "chassis", "children": [ { "name": "guns", "vehicleWeaponSystem": { "weapons": { "Cannon": { "autoShootOnTag": true, "autoShootTagList": ["enemy"], "maxDistanceToRaycast": 60 } } } } ] } ] } ])");
    getIn();
    seconds(1);
    EXPECT_LT(hub->weaponsManager->getCurrentWeaponClipSize(), 60);
}

TEST_F(gunners, gunsThatTurnOnlySoFarHitNothingBeyond) {
    for (const bool limited : {false, true}) {
        SCOPED_TRACE(limited);
        sitAtGun(R"("projectileDamage": 30)",
                R"({ "name": "aside", "localPosition": [20, 1.5, 0], "boxCollider": { "size": [1, 20, 20] }, "health": { "healthAmount": 50, "maxHealthAmount": 50 } })",
                limited ? R"("minimumY": 30, "maximumY": 330,)" : "");
        car->get<turretController>()->settings.turretCanRotate = false;
        hands.moveMouse({360, 0}), seconds(1.5f);
        tap(keyCode::Mouse0), seconds(1);
        EXPECT_EQ(world().find("aside")->get<health>()->healthAmount, limited ? 50 : 20);
    }
}

TEST_F(gunners, gunsThatDoNotTurnHaveTheirCursorWhereTheyPoint) {
    sitAtGun("", "", R"("hasBaseRotation": false,)");
    car->get<turretController>()->settings.turretCanRotate = false;
    hands.moveMouse({100, 0}), seconds(1);
    EXPECT_LT(world().find("player/hud/aim")->get<uiRect>()->anchoredPosition().x, -50);
}
