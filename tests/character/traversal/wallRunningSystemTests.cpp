#include "tests/character/playedCourse.h"
#include "camera/playerCamera.h"
#include "character/actions/actionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/flySystem.h"
#include "character/traversal/wallRunningSystem.h"
#include "core/playerStatesManager.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "npc/movement/AINavMeshMoveInfo.h"
#include "tests/support/playerScene.h"
#include "weapons/manager/playerWeaponsManager.h"
using enum keyCode;

/// A player on a wide floor who looks along -z, with a high wall to his left, 0.55 m away.
class wallRuns : public playedCourse {
protected:
    void standBeside(float framesPerSecond = 60, float length = 60) {
        beginOnPlain(framesPerSecond);
        makeWall(1.05f, length);
        runs = body().object().get<wallRunningSystem>();
    }

    ref<sceneObject> makeWall(float x, float length = 60) {
        const auto wall = build(R"({ "boxCollider": {} })");
        wall->transform.setLocalScale({1, 20, length});
        wall->transform.setPosition({x, 110, 3 - length / 2});
        return wall;
    }

    void run() {
        hold({W}, 0.5f);
        hold({W, Space}, 0.1f);
        for (int i = 0; i < 40 && !runs->wallRunningActive; ++i) hold({W}, 0.02f);
        ASSERT_TRUE(runs->wallRunningActive);
    }

    ref<wallRunningSystem> runs;
};

TEST_F(wallRuns, itGoesOnAtOneHeightThenSinks) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const bool first : {false, true}) {
            SCOPED_TRACE(toText(rate) + (first ? " first person" : ""));
            standBeside(rate);
            if (first) rig().changeCameraView();
            run();
            const vector3 start = gone();
            EXPECT_GT(start.y, 1.3f);
            hold({W}, 0.6f);
            EXPECT_NEAR(gone().y, start.y, 0.02f);
            EXPECT_NEAR(gone().z - start.z, -3.6f, 0.15f);
            EXPECT_NEAR(gone().x, 0.55f - 0.32f, 0.03f);
            EXPECT_LT(angleBetween(body().forward(), vector3::back), 2);
            hold({W}, 1.5f);
            EXPECT_FALSE(runs->wallRunningActive);
            EXPECT_TRUE(player().playerOnGround);
        }
}

TEST_F(wallRuns, aCliffOfTheGroundWillDo) {
    beginOnPlain();
    makeWall(1.05f)->setLayer(layerIndexNamed("Ground"));
    runs = body().object().get<wallRunningSystem>();
    run();
}

TEST_F(wallRuns, howItEndsSaysWhereItGoes) {
    const struct {
        const char* what;
        std::function<void()> happens;
        vector3 push;
    } cases[] = {{"let go",
                         [&] {
                             for (int i = 0; i < 20 && runs->wallRunningActive; ++i) play(0.02f);
                             play(0.02f);
                         },
                         {-1, 0, 0}},
            {"jumped",
                    [&] {
                        hold({W, Space}, 0.04f);
                    },
                    {-8, 7, -2}},
            {"reset", [&] { body().object().get<playerStatesManager>()->checkPlayerStates(); }, {}},
            {"forbidden",
                    [&] {
                        runs->setWallRunningEnabledState(false);
                        play(0.04f);
                    },
                    {-1, 0, 0}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        standBeside();
        run();
        hold({W}, 0.3f);
        const vector3 before = player().mainRigidbody->velocity();
        c.happens();
        EXPECT_FALSE(runs->wallRunningActive || player().wallRunningActive || player().isHeld(playerController::held::viewChange));
        const vector3 change = player().mainRigidbody->velocity() - before;
        EXPECT_NEAR(change.x, c.push.x, 0.6f);
        EXPECT_NEAR(change.y, c.push.y, 1.5f);  // it falls again
        play(1.5f);
        expectStanding();
        EXPECT_LT(angleBetween(runs->COM->up(), vector3::up), 0.1f);
    }
}

TEST_F(wallRuns, aJumpJustBehindAnEdgeLeadsAlongTheWall) {
    for (const bool first : {false, true}) {
        SCOPED_TRACE(first ? "first person" : "");
        standBeside();
        if (first) rig().changeCameraView();
        build(R"({ "localPosition": [0, 105, 0], "boxCollider": { "size": [1.1, 2, 4] } })");
        body().move({0, 6, 1.5f});
        play(0.5f);
        hands.press(W);
        for (int i = 0; i < 100 && !runs->wallRunningActive; ++i) play(0.02f);
        play(0.08f);
        tap(Space);
        play(0.3f);
        EXPECT_TRUE(runs->wallRunningActive);
        tap(Space);
        EXPECT_FALSE(runs->wallRunningActive);
        hands.release(W);
    }
}

TEST_F(wallRuns, inACornerNobodyRunsOn) {
    standBeside();
    run();
    build(R"({ "localPosition": [0, 110, 0], "boxCollider": { "size": [4, 20, 1] } })")
            ->transform.setPosition({0, 110, body().position().z - 3});
    hands.press(W);
    play(0.7f);
    float ran = 0;
    for (int i = 0; i < 50; ++i) play(0.02f), ran += runs->wallRunningActive ? 0.02f : 0;
    hands.release(W);
    EXPECT_EQ(ran, 0);
    EXPECT_TRUE(player().playerOnGround);
}

TEST_F(wallRuns, whoLeapsAtAWallClimbsIt) {
    for (const float angle : {35.f, -35.f}) {
        beginOnPlain();
        build(R"({ "localPosition": [0, 101.3, -5], "boxCollider": { "size": [8, 2.6, 3] } })")
                ->transform.setRotation(rotation::fromEuler(0, angle, 0));
        hold({W}, 0.3f);
        hold({W, Space}, 0.1f);
        hold({W}, 3);
        EXPECT_GT(gone().y, 2.4f) << "he ran along it";
    }
}

TEST_F(wallRuns, anActThatEndsItKeepsItsPose) {
    standBeside();
    run();
    hold({W}, 0.3f);
    const auto act = build(
            R"({ "actionSystem": { "actionInfoList": [ { "Name": "Roll", "useActionName": true, "actionName": "Roll", "animationDuration": 1,
        "resumePlayerAfterAction": true, "useInteractionButtonToActivateAnimation": false, "checkIfPlayerOnGround": false } ] } })");
    act->get<actionSystem>()->activateCustomAction(&body().object());
    EXPECT_TRUE(player().actionActive);
    hold({W}, 0.2f);
    EXPECT_FALSE(runs->wallRunningActive);
    EXPECT_TRUE(player().actionActive && runs->mainAnimator->getBool("Action Active"));
}

TEST_F(wallRuns, whereTheWallEndsItIsLiftedOff) {
    standBeside(60, 14);
    runs->useDownMovementOnWallRunning = false;
    run();
    hands.press(W);
    for (int i = 0; i < 100 && runs->wallRunningActive; ++i) play(0.02f);
    play(0.02f);
    EXPECT_NEAR(gone().z, -11, 0.3f);
    EXPECT_GT(player().mainRigidbody->velocity().y, 1);
}

TEST_F(wallRuns, theOtherWallIsRunOnAtOnceTheSameAfterAWhile) {
    standBeside();
    makeWall(-2.2f);
    run();
    hold({W}, 0.2f);
    hold({W, Space}, 0.1f);
    hold({W}, 0.35f);
    EXPECT_TRUE(runs->wallRunningActive && runs->wallRunningOnRightSide);

    runs->setExternalForceActiveState(false);
    hold({W}, 0.2f);
    EXPECT_FALSE(runs->wallRunningActive);
    hold({W}, 0.2f);
    EXPECT_TRUE(runs->wallRunningActive);
}

TEST_F(wallRuns, zonesForbidItOrLetItSink) {
    for (const bool allowed : {false, true}) {
        SCOPED_TRACE(allowed);
        standBeside();
        runs->useDownMovementOnWallRunning = false;
        const auto zone = build(R"({ "localPosition": [0, 105, -10], "localScale": [6, 10, 10], "boxCollider": { "isTrigger": true },
            "wallRunningZoneSystem": { "tagToCheck": "Player", "autoUseDownMovementOnWallRunningActive": true, "wallRunningEnabled": )"
                + std::string(allowed ? "true" : "false") + " } }");
        run();
        const float height = gone().y;
        hold({W}, 1.2f);
        EXPECT_EQ(runs->wallRunningActive, allowed);
        EXPECT_LT(gone().y, height - 0.3f);
        world().destroy(zone);
        play(0.04f);
        EXPECT_TRUE(runs->wallRunningEnabled && !runs->autoUseDownMovementOnWallRunningActive);
    }
}

TEST_F(wallRuns, upIsWhereItsGravitySays) {
    for (const char* up : {"[0, 1, 0]", "[-1, 0, 0]", "[0, -1, 0]"}) {
        SCOPED_TRACE(up);
        const auto friendly = build(
                R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "gravitySystem": { "startWithNewGravity": true, "regularGravity": )"
                + std::string(up) + R"(, "newGravityToStart": )" + up + " } }");
        frames(1);
        const transform& t = friendly->transform;
        // what an NPC calls forward
        const vector3 start = t.position(), height = t.up(), along = rotation::between(vector3::up, height) * vector3::forward;
        friendly->transform.setRotation(rotation::looking(along, height));
        const auto wall = build(R"({ "localScale": [1, 20, 60], "boxCollider": {} })");
        wall->transform.setPose(start + t.right(), t.rotation());
        const auto way = std::make_shared<AINavMeshMoveInfo>();
        for (int i = 0; i < 40; ++i) {
            way->moveInput = along;
            friendly->get<playerController>()->Move(way);
            frames(1);
        }
        EXPECT_TRUE(friendly->get<wallRunningSystem>()->wallRunningActive);
        EXPECT_GT(dot(t.position() - start, along), 3.5f);
        EXPECT_GT(dot(t.position() - start, height), -0.5f);
        world().clear(true);
    }
}

TEST_F(wallRuns, whoFliesOffLeansIntoTheFlight) {
    standBeside();
    run();
    hold({W}, 0.3f);
    hold({W, Space}, 0.04f);
    flySystem& wings = *body().object().get<flySystem>();
    wings.enableOrDisableFlyingMode(true);
    rig().lookAngle.y = -40;
    hands.press(W);
    play(2);
    EXPECT_NEAR(angleBetween(wings.COM->localRotation(), {}), 30, 2);
}

TEST_F(wallRuns, sinkAndAreSteeredAlikeInSlowMotion) {
    for (const bool steered : {false, true}) {
        float way[2];
        for (const bool slow : {false, true}) {
            standBeside();
            run();
            runs->delayDownMovementOnWallRunning = 0;
            runs->useDownMovementOnWallRunning = !steered;
            runs->useUpAndDownMovementOnWallRunning = steered;
            runs->upAndDownMovementOnWallRunningAmount = 0.03f;
            const float height = gone().y;
            slowDown(slow ? 0.2f : 1);
            hold({W, D}, slow ? 1.5f : 0.3f);
            way[slow] = gone().y - height;
            slowDown(1);
        }
        EXPECT_NEAR(way[1], way[0], 0.1f) << steered;
    }
}

TEST_F(wallRuns, whoIsKnockedOffGetsUpWithHisWeapon) {
    standBeside();
    const auto weapons = runs->mainPlayerWeaponsManager = body().object().get<playerWeaponsManager>();
    runs->keepWeaponsOnWallRunning = runs->drawWeaponsIfCarriedPreviously = true;
    weapons->checkIfDrawSingleOrDualWeapon();
    play(2);
    run();
    hold({W}, 0.3f);
    EXPECT_FALSE(weapons->isUsingWeapons());
    body().object().get<ragdollActivator>()->pushCharacter({0, 0, 5});
    play(8);
    EXPECT_TRUE(player().canMove && weapons->isUsingWeapons());
}

/// Plain settings of scenes: how high and how far he is after each of these keys.
using waysToMove = playerScene;

TEST_F(waysToMove, keepToWhatAWriterSets) {
    const std::string pool =
            R"({ "template": "pool", "localPosition": [0, 6, 0], "children": [ { "name": "volume", "boxCollider": { "center": [0, -3.65, 0], "size": [60, 4.7, 60] } } ] })";

    const struct {
        const char* name;
        std::string body, around;
        vector3 place;
        std::vector<std::pair<std::vector<keyCode>, float>> keys;
        float lowest, highest, leastWay;
    } cases[] = {
            {"a quick climber", R"("playerLadderSystem": { "ladderMoovementSpeed": 4 })",
                    R"({ "boxCollider": { "size": [6, 4, 4] }, "localPosition": [0, 2, 4] }, { "template": "ladder", "localPosition": [0, 0, 2] })",
                    {}, {{{W}, 1.2f}}, 2.2f, 4, 1},
            {"on the moon he hangs from an edge", R"("playerController": { "gravityForce": -1.6 })",
                    R"({ "boxCollider": { "size": [8, 8, 8] }, "localPosition": [0, 4, 0] })", {0, 8, 2.6f},
                    {{{W}, 0.3f}, {{}, 0.8f}, {{W}, 0.1f}, {{}, 4}}, 6, 6.3f, 4},
            {"who stays under water dives", R"("swimSystem": { "setInitialStateOnSurfaceOnEnterWater": false })", pool, {0, 12, 0},
                    {{{}, 2}, {{Space}, 1.5f}}, 3.2f, 5, -1},
            {"a zone ends runs after a while", R"("wallRunningSystem": {})",
                    R"({ "boxCollider": { "size": [1, 20, 80] }, "localPosition": [1.05, 10, 30] },
            { "boxCollider": { "isTrigger": true, "size": [10, 20, 80] }, "wallRunningZoneSystem": { "tagToCheck": "Player", "autoUseStopWallRunnigAfterDelay": true } })",
                    {}, {{{W}, 0.5f}, {{W, Space}, 0.1f}, {{W}, 0.5f}}, 1.4f, 2, 3},
            {"he flies from the beginning", R"("flySystem": { "flyModeActive": true })", "", {0, 20, 0}, {{{W}, 2}}, 15, 25, 15}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        world().clear(true);
        const std::string place = toText(c.place.x) + ", " + toText(c.place.y + 0.05f) + ", " + toText(c.place.z);
        makePlayer("character", c.around, R"("localPosition": [)" + place + R"(], "children": [ { "name": "body", )" + c.body + " } ]");
        seconds(0.3f);
        for (const auto& [keys, time] : c.keys) hold(keys, time);
        const vector3 there = body->transform.position();
        EXPECT_GT(there.y, c.lowest);
        EXPECT_LT(there.y, c.highest);
        EXPECT_GT(there.z, c.leastWay);
    }
}
