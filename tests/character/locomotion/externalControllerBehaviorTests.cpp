#include "character/traversal/climbLedgeSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "tests/character/traversal/inAir.h"
using enum keyCode;

/// From one way of moving into the next.
class changing : public inAir {};

TEST_F(changing, whateverBringsHimIntoTheSeaHeSwimsThereAndLeavesItAsBefore) {
    struct {
        const char* by;
        std::function<void()> begins;
    } const cases[] = {{"a sail", [&] { hands.press(Space); }}, {"a jetpack", [&] { hands.press(Space), play(0.3f), lift(-19); }},
            {"wings", [&] {
                 flight().enableOrDisableFlyingMode(true);
                 hands.press(C);
             }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.by);
        beginOnPlain();
        const auto pool = build(
                R"({ "template": "pool", "localPosition": [0, 110, 0], "children": [ { "name": "volume", "boxCollider": { "center": [0, -5.65, 0], "size": [40, 8.7, 40] } } ] })");
        player().fallDamageEnabled = false;
        jetpack().enableOrDisableJetpack(c.by == std::string("a jetpack"));
        lift(25);
        c.begins();
        play(8);
        EXPECT_TRUE(player().swimModeActive);
        EXPECT_EQ(player().currentAirID, 5);
        EXPECT_FALSE(sail().paragliderModeActive || flight().flyModeActive || jetpack().usingJetpack);
        for (const keyCode k : {Space, C}) hands.release(k);
        hold({Space}, 0.8f);  // in the water neither thrust nor sail
        EXPECT_FALSE(sail().paragliderModeActive || jetpack().usingJetpack);

        flight().enableOrDisableFlyingMode(true);  // it lifts him out
        hold({Space}, 3);
        EXPECT_FALSE(player().swimModeActive);
        EXPECT_GT(gone().y, 10);
        flight().enableOrDisableFlyingMode(false);
        world().destroy(pool);
        play(4);
        expectStanding();
        expectFree();
        if (jetpack().jetPackEquiped) EXPECT_EQ(jetpack().jetpackFuelAmount, 100);
    }
}

TEST_F(changing, upIsWhereHisGravityHasIt) {
    const vector3 up = vector3::right;
    beginOnPlain();
    player().gravityManager->changeGravityDirectionDirectly(up, false);
    play(1);
    const auto rise = [&] { return dot(velocity(), up); };
    body().setPosition({200, 300, 0});
    hands.press(Space);
    play(3);
    EXPECT_NEAR(rise(), -3.4f, 0.5f);
    hands.release(Space);
    jetpack().enableOrDisableJetpack(true);
    play(0.1f);
    hands.press(Space);
    play(2.5f);
    EXPECT_NEAR(rise(), 6.3f, 0.4f);
    hands.release(Space);
    flight().enableOrDisableFlyingMode(true);
    play(2);
    hold({C}, 2);
    EXPECT_LT(rise(), -5);
    EXPECT_LT(length(velocity() - up * rise()), 0.2f);
}

TEST_F(changing, fromAWallOrALedgeTheJetpackTakesHimOn) {
    beginOnPlain();
    const auto wall = build(R"({ "localPosition": [1.05, 110, -27], "localScale": [1, 20, 60], "boxCollider": {} })");
    jetpack().enableOrDisableJetpack(true);
    play(0.1f);
    hands.press(W);
    hold({Space}, 0.9f);
    play(0.6f);
    EXPECT_TRUE(player().wallRunningActive);
    hands.press(Space);
    play(0.5f);
    EXPECT_TRUE(jetpack().usingJetpack);
    EXPECT_FALSE(player().wallRunningActive);
    EXPECT_GT(velocity().y, 2);
    hands.release(W);
    hands.release(Space);

    world().destroy(wall);
    build(R"({ "localPosition": [0, 102, -3], "localScale": [4, 4, 4], "boxCollider": {} })");
    body().setPosition({0, 100.1f, -0.6f});
    play(3);
    hands.press(Space);
    play(1.5f);
    EXPECT_TRUE(part<climbLedgeSystem>().climbingLedge);
    EXPECT_FALSE(jetpack().usingJetpack);
    hands.release(Space);
    hold({W}, 0.1f);
    play(2.3f);
    EXPECT_NEAR(gone().y, 4, 0.05f);
    expectFree();
    hold({Space}, 0.5f);
    EXPECT_GT(velocity().y, 2);
}

TEST_F(changing, wingsTakeHimOffALedgeOrALadder) {
    for (const bool ladder : {false, true}) {
        SCOPED_TRACE(ladder ? "a ladder" : "a ledge");
        beginOnPlain();
        build(R"({ "localPosition": [0, 102, -4], "localScale": [6, 4, 4], "boxCollider": {} })");
        if (ladder) {
            build(R"({ "template": "ladder", "localPosition": [0, 100, -2], "localRotation": [0, 180, 0] })");
            hold({W}, 1.5f);
        } else {
            body().setPosition({0, 104, -1.6f});
            play(1.5f);
        }
        EXPECT_TRUE(player().isHeld(playerController::held::gravity));
        flight().enableOrDisableFlyingMode(true);
        play(0.5f);  // nor does it take him back
        EXPECT_FALSE(player().ladderFound || part<climbLedgeSystem>().climbingLedge);
        hold({Space}, 1);
        EXPECT_GT(velocity().y, 5);
    }
}

TEST_F(changing, eachKeepsItsPoseWhenAimingEnds) {
    drop();
    player().enableOrDisableAiminig(true);
    EXPECT_EQ(player().currentAirID, 0);
    flight().enableOrDisableFlyingMode(true);
    player().enableOrDisableAiminig(false);
    EXPECT_EQ(player().currentAirID, 4);
    player().enableOrDisableAiminig(true);
    flight().enableOrDisableFlyingMode(false);
    EXPECT_EQ(player().currentAirID, 0);
    player().enableOrDisableAiminig(false);
    EXPECT_EQ(player().currentAirID, -1);
    player().setZeroGravityModeOnState(true);
    for (const bool aims : {true, false}) player().enableOrDisableAiminig(aims);
    player().setZeroGravityModeOnState(false);
    EXPECT_EQ(player().currentAirID, -1);
}
