#include "core/MVX_PoolingSystem.h"
#include "damage/health.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/storage/files.h"
#include "tests/support/allocations.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "tests/support/whistle.h"
#include "tests/support/witness.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/decalTypeInformation.h"
#include "weapons/projectiles/fakeProjectileTrailSystem.h"
#include "weapons/projectiles/projectileImpactSystem.h"
#include "weapons/projectiles/projectileSystem.h"

/// A bullet flies along z from the origin, unless a test says otherwise.
class projectileTests : public testScene {
protected:
    projectileTests() {
        info.projectileSpeed = 100;
        info.projectileDamage = 10;
        info.forwardDirection = vector3::forward;
        info.useDisableTimer = info.projectilesPoolEnabled = true;
        info.noImpactDisableTimer = 3;
        info.impactDisableTimer = 0.5f;
        info.scorchRayCastDistance = 2;
    }

    /// `parts` are more of its components, `settings` those of its projectileSystem.
    void makeBullet(const std::string& settings = "", const std::string& parts = "") {
        bullet = build(
                R"({ "name": "bullet", "active": false, "sphereCollider": { "radius": 0.05 }, "rigidBody": { "useGravity": false }, "witness": {}, )"
                + parts + R"("projectileSystem": { )" + settings
                + R"( }, "children": [ { "name": "mesh" }, { "name": "fallen", "active": false } ] })");
    }

    ref<projectileSystem> take(vector3 place = {}, vector3 way = vector3::forward) {
        if (!bullet) makeBullet();
        const auto flight = MVX_PoolingSystem::Spawn(bullet, place, rotation::looking(way))->get<projectileSystem>();
        flight->checkToResetProjectile();
        flight->setProjectileInfo(info);
        return flight;
    }

    ref<projectileSystem> launch(vector3 place = {}, vector3 way = vector3::forward) {
        const auto flight = take(place, way);
        flight->initializeProjectile();
        return flight;
    }

    ref<hurtable> makeTarget(float far, const std::string& parts = "") {
        return build(R"({ "name": "target", "hurtable": {}, "boxCollider": { "size": [2, 2, 0.02] }, )" + parts
                + R"( "localPosition": [0, 0, )" + toText(far) + "] }")
                ->get<hurtable>();
    }

    static vector3 placeOf(const ref<projectileSystem>& flight) { return flight->object().transform.position(); }

    projectileInfo info;
    ref<sceneObject> bullet;
};

TEST_F(projectileTests, nothingIsTooThinOrTooNear) {
    for (const float speed : {5.f, 100.f, 2000.f})
        for (const bool falls : {false, true})
            atAllRates([&] {
                SCOPED_TRACE(toText(speed) + (falls ? " by physics" : ""));
                info.projectileSpeed = speed;
                info.useGravityOnLaunch = falls;
                const auto near = makeTarget(0.3f), behind = makeTarget(0.6f);
                const auto flight = launch();
                seconds(0.3f);
                EXPECT_EQ(near->hits, 1);
                EXPECT_EQ(near->last.damageAmount, 10);
                EXPECT_EQ(behind->hits, 0);
                EXPECT_TRUE(flight->isSpent());
                EXPECT_LT(placeOf(flight).z, 0.6f);
                seconds(0.4f);
                EXPECT_FALSE(flight->object().isActive());
            });
}

TEST_F(projectileTests, itFliesAtItsSpeedAndGoesWhenItsTimeIsOver) {
    atAllRates([&] {
        const auto flight = launch();
        seconds(1);
        EXPECT_NEAR(placeOf(flight).z, 100, 4);
        EXPECT_NEAR(placeOf(flight).y, 0, 0.01f);
        seconds(1.9f);
        EXPECT_TRUE(flight->isFlying());
        seconds(0.2f);
        EXPECT_FALSE(flight->object().isActive());
        EXPECT_EQ(&take()->object(), &flight->object());
    });
}

TEST_F(projectileTests, noStepIsTooShortToBeSeen) {
    playAt(144);
    info.projectileSpeed = 0.01f;  // as in slow motion
    const auto target = makeTarget(0.02f);
    launch();
    seconds(2);
    EXPECT_EQ(target->hits, 1);
}

TEST_F(projectileTests, itsShooterIsNotInItsWay) {
    atAllRates([&] {
        const auto shooter = build(
                R"({ "name": "shooter", "hurtable": {}, "sphereCollider": { "radius": 1 }, "children": [ { "name": "hand", "boxCollider": { "size": [3, 3, 0.1] }, "localPosition": [0, 0, 2] } ] })");
        info.owner = shooter;
        const auto target = makeTarget(5);
        for (const bool thrown : {false, true}) {
            info.useGravityOnLaunch = thrown;
            launch();
            seconds(0.2f);
        }
        EXPECT_EQ(shooter->get<hurtable>()->hits, 0);
        EXPECT_EQ(target->hits, 2);
        info.useGravityOnLaunch = false;
        info.allowDamageForProjectileOwner = true;
        launch({0, 0, -3});
        seconds(0.2f);
        EXPECT_EQ(shooter->get<hurtable>()->hits, 1);
        info.allowDamageForProjectileOwner = false;
    });
}

TEST_F(projectileTests, aBarrelThroughAWallHitsTheWall) {
    const auto wall = makeTarget(0.5f), behind = makeTarget(3);
    build(R"({ "name": "zone", "boxCollider": { "isTrigger": true }, "localPosition": [0, 0, 2] })");
    for (const bool reachesBack : {false, true}) {
        const auto flight = take({0, 0, 1});
        if (reachesBack) flight->setSweepStart({0, 0, 0.1f});
        flight->initializeProjectile();
        seconds(0.2f);
        EXPECT_EQ(wall->hits, reachesBack);
        EXPECT_EQ(behind->hits, 1);
    }
}

TEST_F(projectileTests, aFlightTakesNoMemory) {
    const auto target = makeTarget(5);
    const auto shoot = [&] {
        for (int i = 0; i < 3; ++i) launch();
        seconds(0.8f);
    };
    shoot();
    const long before = allocations();
    shoot();
    EXPECT_EQ(allocations(), before);
    EXPECT_EQ(target->hits, 6);
}

TEST_F(projectileTests, healthGoesDownByTheDamage) {
    const auto target = build(
            R"({ "name": "target", "localPosition": [0, 0, 5], "boxCollider": {}, "health": { "healthAmount": 100, "maxHealthAmount": 100 } })")
                                ->get<health>();
    frames(2);
    launch();
    seconds(0.2f);
    EXPECT_EQ(target->getCurrentHealthAmount(), 90);
    info.killInOneShot = true;
    launch();
    seconds(0.2f);
    EXPECT_TRUE(target->isDead());
}

TEST_F(projectileTests, itGoesThroughAsManyAsItMay) {
    for (const bool atOnce : {false, true})
        for (const float delay : {0.f, 0.1f}) {
            SCOPED_TRACE(toText(delay) + (atOnce ? " by ray" : ""));
            info.breakThroughObjects = true;
            info.numberOfImpacts = 3;
            info.useRayCastShoot = atOnce;
            info.useRaycastShootDelay = delay > 0;
            info.raycastShootDelay = delay;
            ref<hurtable> targets[] = {makeTarget(1), makeTarget(2), makeTarget(3), makeTarget(4)};
            const auto flight = take();
            if (atOnce) flight->rayCastShoot(targets[0]->object().get<collider>(), {0, 0, 0.99f}, vector3::forward);
            else flight->initializeProjectile();
            seconds(0.4f);
            for (int i = 0; i < 4; ++i) EXPECT_EQ(targets[i]->hits, i < 3) << i;
            EXPECT_TRUE(flight->isSpent());
            world().clear(true);
        }
}

TEST_F(projectileTests, aRayGoesThroughEachWhenItWouldHaveBeenThere) {
    info.breakThroughObjects = info.useRayCastShoot = info.useRaycastShootDelay = info.getDelayWithDistance = true;
    info.numberOfImpacts = 3;
    info.delayWithDistanceSpeed = 100;
    build(R"({ "name": "man", "health": {}, "boxCollider": {}, "localPosition": [0, 0, 10.5], "children": [
        { "name": "coat", "boxCollider": {}, "localPosition": [0, 0, 2], "characterDamageReceiver": { "character": "..", "healthManager": ".." } } ] })");
    const auto behind = makeTarget(20), last = makeTarget(30);
    take()->rayCastShoot(world().find("man")->get<collider>(), {0, 0, 10}, vector3::forward);
    seconds(0.16f);
    EXPECT_EQ(behind->hits, 0);
    seconds(0.1f);
    EXPECT_EQ(behind->hits, 1);  // both parts of the man count as one
    EXPECT_EQ(last->hits, 0);
    seconds(0.14f);
    EXPECT_EQ(last->hits, 1);
}

TEST_F(projectileTests, aRayArrivesWhenItWouldHaveFlownThere) {
    const auto target = makeTarget(30);
    info.useRaycastShootDelay = info.getDelayWithDistance = true;
    info.delayWithDistanceSpeed = 60;
    for (const float longest : {0.f, 0.2f}) {
        info.maxDelayWithDistance = longest;
        target->hits = 0;
        take()->rayCastShoot(target->object().get<collider>(), {0, 0, 29.99f}, vector3::forward);
        seconds(longest > 0 ? 0.16f : 0.46f);
        EXPECT_EQ(target->hits, 0);
        seconds(0.08f);
        EXPECT_EQ(target->hits, 1);
    }
}

TEST_F(projectileTests, whatIsThrownFallsInAnArc) {
    atAllRates([&] {
        info.launchProjectile = true;
        info.impactDisableTimer = 2;
        makeBullet();
        const auto ground =
                build(R"({ "name": "ground", "hurtable": {}, "boxCollider": { "size": [80, 0.1, 80] }, "localPosition": [0, -1, 0] })");
        const auto hand = build(R"({ "name": "hand" })");
        const ref<transform> muzzles[] = {&hand->transform};
        shotRequest order{
                .settings = info, .muzzles = muzzles, .projectileTemplate = bullet, .viewRay = {{}, normalized(vector3(0, -1, 25))}};
        order.landsAtAimPoint = true;
        order.getProjectileInfo = [&]() -> const projectileInfo& { return info; };
        ref<projectileSystem> thrown;
        order.onMuzzleProjectile = [&](projectileSystem& flight) { thrown = &flight; };
        fire(order);
        ASSERT_TRUE(thrown);
        float highest = 0;
        for (int i = 0; i < 300 && thrown->isFlying(); ++i) frames(1, 0.01f), highest = std::max(highest, placeOf(thrown).y);
        EXPECT_NEAR(highest, 1.4f, 0.2f);
        EXPECT_EQ(ground->get<hurtable>()->hits, 1);
        EXPECT_NEAR(placeOf(thrown).z, 23.8f, 0.5f);
    });
}

TEST_F(projectileTests, whatIsThrownFromAWallFallsTowardIt) {
    atAllRates([&] {
        info.launchProjectile = true;
        info.projectileSpeed = 10;
        makeBullet();
        const auto hand = build(R"({ "name": "hand" })");
        const ref<transform> muzzles[] = {&hand->transform};
        shotRequest order{.settings = info,
                .muzzles = muzzles,
                .projectileTemplate = bullet,
                .viewRay = {{}, vector3::forward},
                .groundNormal = vector3::right};
        order.getProjectileInfo = [&]() -> const projectileInfo& { return info; };
        ref<projectileSystem> thrown;
        order.onMuzzleProjectile = [&](projectileSystem& flight) { thrown = &flight; };
        for (const bool again : {false, true}) {
            SCOPED_TRACE(again);
            info.launchProjectile = !again;  // the second one is shot, and falls as well
            info.useGravityOnLaunch = again;
            fire(order);
            ASSERT_TRUE(thrown);
            seconds(1);
            EXPECT_NEAR(placeOf(thrown).x, -4.9f, 0.5f);
            EXPECT_NEAR(placeOf(thrown).y, 0, 0.01f);
            thrown->destroyProjectile();
        }
    });
}

TEST_F(projectileTests, itTurnsTowardItsTarget) {
    atAllRates([&] {
        info.isHommingProjectile = true;
        info.projectileSpeed = 20;
        info.waitTimeToSearchTarget = 0.1f;
        const auto target = build(R"({ "name": "target", "hurtable": {}, "boxCollider": {}, "localPosition": [12, 3, 15] })");
        const auto flight = take();
        flight->setEnemy(target);
        flight->initializeProjectile();
        seconds(0.08f);
        EXPECT_NEAR(placeOf(flight).x, 0, 0.01f);
        seconds(1.9f);
        EXPECT_EQ(target->get<hurtable>()->hits, 1);
    });
}

TEST_F(projectileTests, itSticksInWhatItHitsAndMovesWithIt) {
    atAllRates([&] {
        info.adhereToSurface = true;
        info.impactDisableTimer = 5;
        const auto target = makeTarget(3, R"("rigidBody": { "isKinematic": true },)");
        const auto flight = launch();
        seconds(0.2f);
        ASSERT_TRUE(flight->isAttached());
        EXPECT_NEAR(placeOf(flight).z, 2.96f, 0.02f);
        target->object().transform.move({4, 0, 0});
        seconds(0.1f);
        EXPECT_NEAR(placeOf(flight).x, 4, 0.01f);
        target->dead = true;
        seconds(0.1f);
        EXPECT_FALSE(flight->object().isActive());  // nothing of it could fall
        EXPECT_FALSE(flight->object().transform.parent());
    });
}

TEST_F(projectileTests, itFallsWhenWhomItSticksInIsDeadOrGone) {
    for (const bool gone : {false, true})
        atAllRates([&] {
            bullet = build(
                    R"({ "name": "bullet", "active": false, "sphereCollider": { "radius": 0.05 }, "rigidBody": { "useGravity": false }, "projectileSystem": {},
                "children": [ { "name": "mesh" }, { "name": "fallen", "active": false, "boxCollider": { "size": [0.1, 0.1, 0.1] } } ] })");
            info.adhereToSurface = true;
            info.impactDisableTimer = 2;
            const auto target = makeTarget(3, R"("rigidBody": { "isKinematic": true },)");
            const auto flight = launch();
            seconds(0.2f);
            ASSERT_TRUE(flight->isAttached());
            EXPECT_TRUE(flight->secondaryBulletMesh->isActive());
            if (gone) world().destroy(&target->object());
            else target->dead = true;
            seconds(0.5f);
            ASSERT_TRUE(flight);
            EXPECT_FALSE(flight->isAttached());
            EXPECT_LT(placeOf(flight).y, -0.5f);
            seconds(1.6f);
            EXPECT_FALSE(flight->object().isActive());
        });
}

TEST_F(projectileTests, aWideOneTouchesWhatIsBesideItsWay) {
    for (const bool isTrigger : {false, true})
        atAllRates([&] {
            SCOPED_TRACE(isTrigger);
            bullet = build(
                    std::string(
                            R"({ "name": "bullet", "active": false, "rigidBody": {}, "projectileSystem": {}, "sphereCollider": { "radius": 0.5, "isTrigger": )")
                    + (isTrigger ? "true" : "false") + " } }");
            info.useGravityOnLaunch = true;
            info.projectileSpeed = 15;
            const auto beside = build(R"({ "name": "beside", "hurtable": {}, "boxCollider": {}, "localPosition": [0.8, 0, 4] })");
            launch();
            seconds(0.5f);
            EXPECT_EQ(beside->get<hurtable>()->hits, 1);
        });
}

TEST_F(projectileTests, whatWaitsForShotsHearsOfEachOnce) {
    for (const std::string parts : {"", R"("isTrigger": true)"})
        for (const bool falls : {false, true})
            for (const float speed : {5.f, 200.f})
                atAllRates([&] {
                    SCOPED_TRACE(parts + (falls ? " by physics " : " ") + toText(speed));
                    bullet = build(
                            R"({ "name": "bullet", "active": false, "rigidBody": { "useGravity": false }, "projectileSystem": {}, "sphereCollider": { "radius": 0.05 )"
                            + (parts.empty() ? "" : ", " + parts) + " } }");
                    info.projectileSpeed = speed;
                    info.useGravityOnLaunch = falls;
                    const auto button =
                            build(R"({ "name": "button", "localPosition": [0, 0, 1], "boxCollider": { "size": [2, 2, 0.02] }, "witness": {},
                        "checkCollisionType": { "onTriggerEnter": true, "useEvents": true, "onTriggerEnterEvent": [ { "call": "hear", "with": "hit" } ] } })");
                    launch();
                    seconds(0.5f);
                    EXPECT_EQ(button->get<witness>()->take(), "hit");
                });
}

TEST_F(projectileTests, eachShotHasATrailOfItsOwn) {
    bullet = build(
            R"({ "name": "bullet", "active": false, "rigidBody": {}, "projectileSystem": {}, "children": [ { "name": "mesh" }, { "name": "fallen" }, { "name": "trail", "active": false, "fakeProjectileTrailSystem": {} } ] })");
    std::vector<ref<fakeProjectileTrailSystem>> trails;
    const auto shoot = [&] {
        const auto flight = take();
        flight->creatFakeProjectileTrail({0, 0, 50});
        flight->setFakeProjectileTrailSpeedMultiplier(0.3f);
        trails.push_back(flight->fakeProjectileTrail);
        flight->initializeProjectile();
        flight->destroyProjectile();
    };
    shoot();
    seconds(0.1f);
    shoot();
    EXPECT_NE(trails[0], trails[1]);
    EXPECT_NEAR(trails[0]->object().transform.position().z, 50.f / 3, 0.1f);
    seconds(0.4f);
    for (const auto& trail : trails) EXPECT_FALSE(trail->object().isActive());
    shoot();
    EXPECT_EQ(trails[2], trails[1]);
}

TEST_F(projectileTests, whoIsHitHearsOfIt) {
    makeBullet(
            R"("useEventOnImpact": true, "useLayerMaskImpact": true, "layerMaskImpact": ["Default"], "sendObjectDetectedOnImpactEvent": true,
        "objectDetectedOnImpactEvent": [ { "call": "hearObject" } ], "eventOnImpact": [ { "call": "hear", "with": "hit" } ])");
    info.targetToDamageLayer = layerMask::all;
    info.useRemoteEventOnObjectsFound = true;
    info.remoteEventNameList = {"ring", "none", "open"};
    info.impactForceApplied = 3;
    info.forceMode = forceMode::impulse;
    for (const std::string layer : {"Default", "Armor Surface"}) {
        const auto bell = build(
                R"({ "name": "bell", "boxCollider": {}, "localPosition": [0, 0, 5], "rigidBody": { "useGravity": false, "mass": 4 }, "witness": {}, "layer": ")"
                + layer + R"(", "remoteEventSystem": { "eventInfoList": [
            { "Name": "open", "eventToActive": [ { "call": "hear", "with": "opens" } ] }, { "Name": "ring", "eventToActive": [ { "call": "hear", "with": "rings" } ] } ] } })");
        const auto flight = launch();
        seconds(0.2f);
        EXPECT_EQ(bell->get<witness>()->take(), "rings opens");
        EXPECT_EQ(flight->object().get<witness>()->take(), layer == "Default" ? "bell hit" : "");
        EXPECT_NEAR(bell->get<rigidBody>()->velocity().z, 3, 0.05f);
        seconds(1);
        world().destroy(bell);
    }
}

TEST_F(projectileTests, whatIsCaughtFliesBackAtItsShooter) {
    atAllRates([&] {
        info.owner = build(R"({ "name": "shooter", "hurtable": {}, "boxCollider": {} })");
        const auto wearer = build(R"({ "name": "wearer", "hurtable": {}, "boxCollider": {}, "localPosition": [0, 0, 9] })");
        build(R"({ "name": "armor", "boxCollider": {}, "localPosition": [0, 0, 8], "layer": "Armor Surface", "armorSurfaceSystem": {} })");
        info.targetToDamageLayer = layerMask::all;
        expectAnyLog();  // the armor does not keep it yet
        const auto flight = launch();
        seconds(0.2f);
        ASSERT_TRUE(flight->isCaptured());
        EXPECT_TRUE(flight->isPaused());
        seconds(3.5f);
        EXPECT_TRUE(flight->object().isActive());
        flight->returnBullet({}, wearer);
        seconds(0.3f);
        EXPECT_NEAR(placeOf(flight).z, 7.5f - 15 * 0.3f, 0.7f);
        seconds(0.5f);
        EXPECT_EQ(info.owner->get<hurtable>()->hits, 1);
        EXPECT_EQ(wearer->get<hurtable>()->hits, 0);
    });
}

TEST_F(projectileTests, itBurstsOnceWhereItHitsOrWhenItsTimeIsOver) {
    struct {
        const char* name;
        float target, delay, time;
        int hits;
    } cases[] = {{"hit", 5, 0, 0.2f, 1}, {"hit, not yet", 5, 0.5f, 0.4f, 0}, {"hit, later", 5, 0.5f, 0.8f, 1}, {"time", 500, 0, 0.7f, 1}};

    for (const auto& c : cases)
        atAllRates([&] {
            SCOPED_TRACE(c.name);
            makeBullet(R"("useEventOnExplosion": true, "evenOnExplosion": [ { "call": "hear", "with": "bang" } ])");
            info.isExplosive = true;
            info.projectileDamage = 0;
            info.projectileSpeed = 50;
            info.explosionRadius = 4;
            info.explosionDamage = 40;
            info.useExplosionDelay = c.delay > 0;
            info.explosionDelay = c.delay;
            info.noImpactDisableTimer = 0.5f;
            makeTarget(c.target);
            const auto beside = build(R"({ "name": "beside", "hurtable": {}, "boxCollider": {}, "localPosition": [2.5, 0, )"
                    + toText(std::min(c.target, 25.f)) + "] }")
                                        ->get<hurtable>();
            const auto flight = launch();
            seconds(c.time);
            EXPECT_EQ(beside->hits, c.hits);
            EXPECT_EQ(flight->object().get<witness>()->take(), c.hits ? "bang" : "");
            if (c.hits) EXPECT_EQ(beside->last.damageAmount, 40);
            seconds(1.5f);
            EXPECT_FALSE(flight->object().isActive());
        });
}

TEST_F(projectileTests, aGrenadeRollsOnUntilItBursts) {
    atAllRates([&] {
        info.isExplosive = info.useExplosionDelay = info.useGravityOnLaunch = true;
        info.projectileSpeed = 4;
        info.explosionRadius = 1;
        info.explosionDelay = 1;
        build(R"({ "name": "ground", "boxCollider": { "size": [80, 0.1, 80] }, "localPosition": [0, -0.5, 0] })");
        const auto flight = launch();
        seconds(0.6f);
        ASSERT_TRUE(flight->isSpent());
        const float hit = placeOf(flight).z;
        seconds(0.4f);
        EXPECT_GT(placeOf(flight).z, hit + 0.5f);
        EXPECT_NEAR(placeOf(flight).y, -0.4f, 0.1f);
        EXPECT_TRUE(flight->bulletMesh->isActive());
        seconds(0.6f);
        EXPECT_FALSE(flight->bulletMesh->isActive());
        seconds(0.6f);
        EXPECT_FALSE(flight->object().isActive());
    });
}

TEST_F(projectileTests, eachSurfaceHasItsOwnMarkAndSound) {
    const auto mark = build(R"({ "name": "mark", "active": false, "localScale": [2, 2, 2] })"),
               scorch = build(R"({ "name": "scorch", "active": false })");
    const auto manager = build(
            R"({ "name": "Decal Manager", "decalManager": { "impactListInfo": [ { "name": "wood", "decalEnabled": false }, { "name": "metal", "scorchScale": 0.5 } ] } })")
                                 ->get<decalManager>();
    manager->impactListInfo[1]->scorch = mark;
    info.scorch = scorch;
    frames(1);
    const auto hitWall = [&](int kind) {
        SCOPED_TRACE(kind);
        const auto wall = build(
                R"({ "name": "wall", "localPosition": [0, 0, 5], "boxCollider": { "size": [2, 2, 0.02] }, "decalTypeInformation": { "parentScorchOnThisObject": true, "impactDecalIndex": )"
                + std::to_string(kind) + " } }");
        launch();
        seconds(0.2f);
        ASSERT_EQ(wall->transform.childCount(), 1);
        const transform& left = *wall->transform.child(0);
        EXPECT_THAT(left.object().name, testing::StartsWith(kind == 1 ? "mark" : "scorch"));
        EXPECT_NEAR(left.position().z, 4.96f, 0.001f);
        EXPECT_NEAR(left.up().z, -1, 0.001f);
        EXPECT_NEAR(left.localScale().x, 1, 0.001f);
        world().destroy(wall);
        frames(1);
    };
    for (const int kind : {-1, 0, 1, 2}) hitWall(kind);
    info.adhereToSurface = true;  // then it lies along the surface
    for (const int kind : {0, 1}) hitWall(kind);
    info.isExplosive = info.useExplosionDelay = true;
    info.explosionDelay = 0.05f;
    hitWall(1);
    info.adhereToSurface = false;  // it is still there itself, before the wall
    hitWall(1);
    EXPECT_TRUE(manager->surfaceUseNoise(1));
    for (const int none : {-2, -1, 2}) EXPECT_FALSE(manager->surfaceUseNoise(none));
}

TEST_F(projectileTests, aBodyTakesOnlyMarksOfItsOwnKind) {
    const auto mark = build(R"({ "name": "mark", "active": false })"), scorch = build(R"({ "name": "scorch", "active": false })");
    const auto manager =
            build(R"({ "name": "Decal Manager", "decalManager": { "impactListInfo": [ { "name": "flesh", "scorchScale": 1 } ] } })")
                    ->get<decalManager>();
    manager->impactListInfo[0]->scorch = mark;
    info.scorch = scorch;
    const auto body = build(
            R"({ "name": "body", "localPosition": [0, 0, 5], "boxCollider": {}, "rigidBody": { "isKinematic": true }, "characterDamageReceiver": {}, "decalTypeInformation": { "impactDecalIndex": -1 } })");
    frames(1);
    launch();
    seconds(0.2f);
    EXPECT_EQ(body->transform.childCount(), 0);
    body->get<decalTypeInformation>()->impactDecalIndex = 0;
    launch();
    seconds(0.2f);
    EXPECT_EQ(body->transform.childCount(), 1);
}

TEST_F(projectileTests, itsSoundStaysBehindForAsLongAsItLasts) {
    const std::string file = persistentFolder() + "/hit.wav";
    ASSERT_TRUE(writeFileSafely(file, whistle(0.4f)));
    info.impactSoundEffect = soundClip::fromFile(file);
    while (!info.impactSoundEffect->isReady()) std::this_thread::yield();
    info.impactDisableTimer = 0.1f;
    bullet = build(
            R"({ "name": "bullet", "active": false, "sphereCollider": { "radius": 0.05 }, "rigidBody": { "useGravity": false }, "projectileSystem": {}, "children": [ { "name": "mesh" },
        { "name": "fallen", "active": false }, { "name": "sound", "active": false, "soundSource": {}, "destroySceneObject": {}, "projectileImpactSystem": { "mainAudioSource": ".", "mainDestroySceneObject": "." } } ] })");
    makeTarget(5);
    const auto flight = launch();
    seconds(0.2f);
    const auto sound = world().find("Decal Parent/sound (1)");
    ASSERT_TRUE(sound);
    EXPECT_TRUE(sound->get<soundSource>()->isPlaying());
    EXPECT_NEAR(sound->transform.position().z, 5, 0.02f);
    EXPECT_TRUE(flight->object().isActive());
    seconds(0.7f);
    EXPECT_FALSE(sound->isActive());
    EXPECT_FALSE(flight->object().isActive());
}

TEST_F(projectileTests, theNextFlightKnowsNothingOfTheLast) {
    makeBullet(
            R"("useCustomValues": true, "currentProjectileInfo": { "projectileSpeed": 50, "projectileDamage": 7, "projectilesPoolEnabled": true, "useDisableTimer": true, "noImpactDisableTimer": 0.5, "impactDisableTimer": 0.1 })");
    const auto target = makeTarget(5);
    for (int i = 1; i <= 3; ++i) {
        const auto flight = launch();
        flight->setProjectileDamageMultiplier(2);
        EXPECT_TRUE(flight->bulletMesh->isActive());
        seconds(0.15f);
        EXPECT_EQ(target->hits, i);
        EXPECT_EQ(target->last.damageAmount, 14);
        EXPECT_FALSE(flight->bulletMesh->isActive());
        seconds(0.2f);
        EXPECT_FALSE(flight->object().isActive());
    }
}

/// That of the wood, then that of the grenade.
TEST_F(projectileTests, aLongSoundAfterAShortOneIsHeardToItsEnd) {
    const auto made = build(
            R"({ "name": "sound", "soundSource": {}, "destroySceneObject": { "destroyObjectAtStart": false }, "projectileImpactSystem": { "mainAudioSource": ".", "mainDestroySceneObject": "." },
        "children": [ { "name": "short", "soundSource": { "clip": "sounds/click.ogg" } }, { "name": "long", "soundSource": { "clip": "sounds/explosion.ogg" } } ] })");
    const auto shortOne = world().find("sound/short")->get<soundSource>()->clip,
               longOne = world().find("sound/long")->get<soundSource>()->clip;
    made->get<projectileImpactSystem>()->activateImpactElements({}, shortOne);
    made->get<projectileImpactSystem>()->activateImpactElements({}, longOne);
    seconds(longOne->length());
    EXPECT_TRUE(made);
}
