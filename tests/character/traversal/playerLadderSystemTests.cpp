#include "tests/character/playedCourse.h"
#include "camera/playerCamera.h"
#include "character/feet/footStepManager.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/flySystem.h"
#include "character/traversal/ladderSystem.h"
#include "character/traversal/playerLadderSystem.h"
#include "damage/health.h"
#include "npc/movement/AINavMeshMoveInfo.h"
using enum keyCode;

/// A player who looks along -z, at a ladder on a block of its height.
class ladders : public playedCourse {
protected:
    void standBefore(float framesPerSecond = 60) {
        beginOnPlain(framesPerSecond);
        build(R"({ "localPosition": [0, 102, -4], "localScale": [6, 4, 4], "boxCollider": {} })");
        ladder = build(R"({ "template": "ladder", "localPosition": [0, 100, -2], "localRotation": [0, 180, 0] })");
        reach = ladder->getBelow<ladderSystem>();
        climbs = body().object().get<playerLadderSystem>();
    }

    void hangOnIt() {
        standBefore();
        hold({W}, 1.5f);
        ASSERT_TRUE(climbs->ladderFound);
        ASSERT_GT(gone().y, 1);
        play(0.3f);
    }

    /// He falls, lands, looks as before and walks.
    void expectFree() {
        EXPECT_FALSE(climbs->ladderFound || player().ladderFound || player().pauseAllPlayerDownForces
                || player().ignoreExternalActionsActiveState);
        play(1);
        EXPECT_NEAR(gone().y, 0, 0.01f);
        EXPECT_FALSE(player().isHeld(playerController::held::viewChange));
        const vector3 before = gone();
        hold({S}, 1);
        EXPECT_GT(distance(before, gone()), 1);
    }

    ref<sceneObject> ladder;
    ref<ladderSystem> reach;
    ref<playerLadderSystem> climbs;
};

TEST_F(ladders, upOverTheEdgeAndDownAgain) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        standBefore(rate);
        hold({W}, 1.5f);
        EXPECT_TRUE(climbs->ladderFound && player().firstPersonActive);  // he came in third person
        const float height = gone().y;
        hold({W}, 0.5f);
        EXPECT_NEAR(gone().y - height, 1, 0.05f);
        hold({W}, 1.5f);
        expectStanding();
        EXPECT_NEAR(gone().y, 4, 0.01f);
        EXPECT_FALSE(climbs->ladderFound || player().firstPersonActive);
        hold({S}, 4.5f);
        expectStanding();
        EXPECT_NEAR(gone().y, 0, 0.01f);
        EXPECT_GT(gone().z, -1.3f);
        EXPECT_FALSE(climbs->ladderFound || player().firstPersonActive);
    }
}

TEST_F(ladders, inFirstPersonOneWalksOverTheEdgeAndDown) {
    for (const float rate : {30.f, 144.f}) {
        SCOPED_TRACE(rate);
        standBefore(rate);
        rig().changeCameraView();
        body().setPosition({0, 104, -3});
        rig().object().transform.setRotation({});
        hold({W}, 4.5f);
        EXPECT_NEAR(gone().y, 0, 0.01f);
        EXPECT_FALSE(climbs->ladderFound);
    }
}

TEST_F(ladders, theViewSaysWhatIsUp) {
    const struct {
        float turned;
        bool local;
        keyCode key;
        vector3 way;
    } cases[] = {{0, false, W, {0, 1, 0}}, {0, false, S, {0, -1, 0}}, {180, false, W, {0, -1, 0}}, {90, false, W, {0, 1, 0}},
            {0, true, W, {0, 1, 0}}, {90, true, A, {0, 1, 0}}, {90, true, D, {0, -1, 0}}, {-90, true, D, {0, 1, 0}},
            {-90, true, A, {0, -1, 0}}, {0, false, D, {-1, 0, 0}}, {0, false, A, {1, 0, 0}}};

    hangOnIt();
    reach->useLadderHorizontalMovement = true;
    reach->configureClimber(*climbs);
    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.turned) + " " + toText(static_cast<int>(c.key)));
        climbs->setUseLocalMovementDirectionState(c.local);
        rig().object().transform.setRotation(rotation::fromEuler(0, 180 + c.turned, 0));
        body().setPosition({0, 102, body().position().z});
        const vector3 before = gone();
        hold({c.key}, 0.2f);
        EXPECT_GT(dot(normalized(gone() - before), c.way), 0.9f) << gone().x - before.x << " " << gone().y - before.y;
        play(0.2f);
    }
}

TEST_F(ladders, whoPassesByKeepsHisViewAndWhoAimsChangesItAfterwards) {
    standBefore();

    const struct {
        const char* where;
        vector3 start;
        keyCode key;
    } cases[] = {
            {"at its foot", {1.5f, 100, -1.5f}, D}, {"along the edge", {1.5f, 104, -2.1f}, D}, {"away from the edge", {0, 104, -2.1f}, W}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.where);
        body().setPosition(c.start);
        hands.press(c.key);
        for (int i = 0; i < 60; ++i) {
            play(0.02f);
            EXPECT_FALSE(player().firstPersonActive);
        }
        hands.release(c.key);
        EXPECT_GT(distance(body().position(), c.start), 2);
    }

    body().setPosition({0, 100, 0});
    player().enableOrDisableAimingInThirdPerson(true);
    hold({W}, 1.5f);
    EXPECT_FALSE(player().firstPersonActive);
    player().enableOrDisableAimingInThirdPerson(false);
    hold({W}, 1);
    EXPECT_TRUE(climbs->ladderFound && player().firstPersonActive);
    EXPECT_GT(gone().y, 1);
}

/// Who looks over the edge thinks that he is up already, and behind a narrow ledge stands the next wall.
TEST_F(ladders, nobodyStepsOffAboveTheGround) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const float depth : {4.f, 0.8f})
            for (const float climbed : {1.8f, 2.4f, 2.5f, 2.6f, 2.8f}) {
                SCOPED_TRACE(toText(rate) + " " + toText(depth) + " " + toText(climbed));
                standBefore(rate);
                build(R"({ "localPosition": [0, 105, )" + toText(-4 - depth) + R"(], "localScale": [6, 10, 4], "boxCollider": {} })");
                hold({W}, climbed);
                hold({A}, 0.6f);
                EXPECT_GT(gone().y, 2);
                EXPECT_TRUE(climbs->ladderFound || player().playerOnGround);
            }
    standBefore();
    hands.press(W);
    while (!climbs->ladderFound) play(0.02f);
    hands.release(W);
    hold({A}, 1);
    EXPECT_FALSE(climbs->ladderFound);
    EXPECT_GT(std::fabs(gone().x), 1);
}

TEST_F(ladders, leadToTheStoreysBesideThem) {
    standBefore();
    build(R"({ "localPosition": [-1.6, 101.9, -1.2], "localScale": [2, 0.2, 1.6], "boxCollider": {} })");
    hold({W}, 1.6f);
    hold({D}, 0.6f);
    expectStanding();
    EXPECT_NEAR(gone().y, 2, 0.01f);
}

TEST_F(ladders, whoIsGoneForLessThanAFrameClimbsOn) {
    hangOnIt();
    for (const bool there : {false, true}) body().object().setActive(there);
    const float height = gone().y;
    hold({W}, 0.4f);
    EXPECT_TRUE(climbs->ladderFound);
    EXPECT_GT(gone().y, height + 0.5f);
}

TEST_F(ladders, someDrawToTheirMiddle) {
    hangOnIt();
    for (const bool draws : {false, true}) {
        climbs->setMoveInLadderCenterState(draws);
        body().setPosition({0.3f, 102, body().position().z});
        play(0.4f);
        EXPECT_NEAR(gone().x, draws ? 0 : 0.3f, 0.01f);
        EXPECT_NEAR(gone().y, 2, 0.01f);
    }
}

TEST_F(ladders, whateverEndsItGivesTheBodyBack) {
    const struct {
        const char* what;
        std::function<void()> happens;
    } cases[] = {{"destroyed", [&] { world().destroy(ladder); }}, {"switched off", [&] { ladder->setActive(false); }},
            {"no longer one, and left",
                    [&] {
                        reach->ladderActive = false;
                        body().setPosition(body().position() + vector3::forward * 2);
                    }},
            {"jumped off",
                    [&] {
                        hold({S, Space}, 0.1f);
                    }},
            {"hidden", [&] {
                 ladder->setActive(false);
                 body().object().setActive(false);
                 body().object().setActive(true);
             }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        hangOnIt();
        c.happens();
        play(0.04f);
        expectFree();
        EXPECT_FALSE(player().firstPersonActive);
    }
}

TEST_F(ladders, whoDiesOnOneFalls) {
    hangOnIt();
    player().healthManager->killByButton();
    play(0.04f);
    EXPECT_FALSE(climbs->ladderFound || player().firstPersonActive);
    play(1);
    EXPECT_FALSE(climbs->ladderFound || player().pauseAllPlayerDownForces);
}

TEST_F(ladders, theNextOneTakesOver) {
    hangOnIt();
    const auto other = build(R"({ "template": "ladder", "localPosition": [0.2, 100, -2], "localRotation": [0, 180, 0] })");
    play(0.1f);
    world().destroy(other);
    play(0.1f);
    EXPECT_TRUE(climbs->ladderFound);  // it is on the first one
    build(R"({ "template": "ladder", "localPosition": [0.2, 100, -2], "localRotation": [0, 180, 0] })");
    play(0.1f);
    const float height = gone().y;
    world().destroy(ladder);
    play(0.5f);
    EXPECT_TRUE(climbs->ladderFound);
    EXPECT_NEAR(gone().y, height, 0.01f);
}

TEST_F(ladders, stepsAreHeardWhileItMoves) {
    hangOnIt();
    const auto steps = player().stepManager;
    const std::string ground = steps->defaultGroundFootStepState;
    play(0.3f);
    EXPECT_EQ(steps->currentFootStepStateName, ground);
    hold({W}, 0.2f);
    EXPECT_EQ(steps->currentFootStepStateName, "Climb Ladders");
    play(0.3f);
    EXPECT_EQ(steps->currentFootStepStateName, ground);
}

TEST_F(ladders, theyLeadOutOfTheWater) {
    standBefore();
    build(R"({ "template": "pool", "localPosition": [0, 102.8, 0] })");
    body().setPosition({0, 101, 0});
    hold({W}, 0.5f);
    EXPECT_TRUE(player().swimModeActive);
    hold({W}, 1.5f);
    EXPECT_TRUE(climbs->ladderFound && !player().swimModeActive);
    hold({W}, 1.6f);
    expectStanding();
    EXPECT_NEAR(gone().y, 4, 0.01f);
    EXPECT_FALSE(climbs->ladderFound || player().firstPersonActive);
}

TEST_F(ladders, theyStandOnAnyFloor) {
    beginOnPlain();
    player().gravityManager->changeGravityDirectionDirectly(vector3::right, false);
    play(1);
    build(R"({ "localPosition": [200, 300, 0], "localRotation": [0, 0, -90], "children": [ { "localPosition": [0, -0.5, 0], "localScale": [60, 1, 60], "boxCollider": {} },
        { "localPosition": [0, 2, -4], "localScale": [6, 4, 4], "boxCollider": {} }, { "template": "ladder", "localPosition": [0, 0, -2], "localRotation": [0, 180, 0] } ] })");
    for (transform* t : {&body(), &rig().object().transform}) t->setPosition({200.1f, 300, 0});
    player().setPlayerVelocityToZero();
    play(0.5f);
    hold({W}, 3.2f);
    expectStanding();
    EXPECT_NEAR(body().position().x, 204, 0.05f);
    hold({S}, 4.5f);
    expectStanding();
    EXPECT_NEAR(body().position().x, 200, 0.05f);
}

TEST_F(ladders, whoFliesIsNotCaught) {
    standBefore();
    auto& flight = *body().object().get<flySystem>();
    flight.enableOrDisableFlyingMode(true);
    hands.press(W);
    play(1.5f);
    EXPECT_FALSE(climbs->ladderFound || player().firstPersonActive);
    flight.enableOrDisableFlyingMode(false);
    play(0.5f);
    EXPECT_TRUE(climbs->ladderFound);
    hands.release(W);
}

TEST_F(ladders, whoLeapsFromTheRoofIsNotCaught) {
    for (const float back : {0.1f, 0.2f, 0.3f, 0.4f, 0.5f}) {
        SCOPED_TRACE(back);
        standBefore();
        body().object().transform.setPosition({0, 104, -2 - back});
        play(0.3f);
        hold({S}, 0.35f);
        hold({S, Space}, 0.1f);
        for (int i = 0; i < 20; ++i) {
            hold({S}, 0.05f);
            EXPECT_FALSE(climbs->ladderFound);
        }
    }
}

TEST_F(ladders, whoIsLedByTheAIIsNotCaught) {
    standBefore();
    player().setUsedByAIState(true);
    const auto way = std::make_shared<AINavMeshMoveInfo>();
    way->moveInput = vector3::back;
    for (int i = 0; i < 75; ++i) {
        player().Move(way);
        play(0.02f);
        ASSERT_FALSE(climbs->ladderFound || player().firstPersonActive);
    }
    EXPECT_LT(gone().z, -1);
}

TEST_F(ladders, whoIsDrawnToTheMiddleStillGetsUp) {
    standBefore();
    reach->moveInLadderCenter = true;
    body().move({0.3f, 0, 0});
    hold({W}, 2);
    EXPECT_NEAR(gone().x, 0, 0.05f);
    hold({W}, 1.5f);
    expectStanding();
    EXPECT_NEAR(gone().y, 4, 0.01f);
}

TEST_F(ladders, stepsAreHeardAllTheWayInSlowMotion) {
    for (const float scale : {1.f, 0.2f}) {
        SCOPED_TRACE(scale);
        hangOnIt();
        slowDown(scale);
        hands.press(S);
        play(0.1f);
        for (int i = 0; i < 10; ++i) {
            play(0.02f);
            EXPECT_TRUE(climbs->movingOnLadder);
        }
        hands.release(S);
        play(0.5f);
        EXPECT_FALSE(climbs->movingOnLadder);
        slowDown(1);
    }
}

/// A fall hurts by how long it takes.
TEST_F(ladders, theTimeOnOneIsNoFall) {
    hangOnIt();
    play(8);
    world().destroy(ladder);
    play(0.1f);
    EXPECT_LT(now() - player().getLastTimeFalling(), 0.2f);
}
