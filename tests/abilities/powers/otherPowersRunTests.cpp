#include "abilities/powers/otherPowers.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "tests/support/playerScene.h"

class powerRun : public playerScene {
protected:
    ref<otherPowers> its;

    void runAt(const std::string& things) {
        makePlayer("character", things);
        seconds(0.5f);
        its = part<otherPowers>();
        part<playerStatesManager>()->setPlayerModeByName("Powers");
        hands.press(keyCode::W);
        hands.press(keyCode::LeftShift);
    }

    /// It begins between 8 and 9 metres ahead.
    static std::string wall(float height, float thickness) {
        return R"({ "name": "wall", "localPosition": [0, )" + toText(height / 2) + ", " + toText(8.5f + thickness / 2)
                + R"(], "boxCollider": { "size": [20, )" + toText(height) + ", " + toText(thickness) + "] } }";
    }

    float upright() const { return body->transform.up().y; }

    void runUpTheWall() {
        runAt(wall(20, 1));
        for (int i = 0; i < 250 && body->transform.position().y < 2.5f; ++i) frames(1);
    }
};

TEST_F(powerRun, leadsUpAWallAndBackDown) {
    runUpTheWall();
    EXPECT_GT(body->transform.position().y, 2);
    EXPECT_GT(dot(body->transform.up(), vector3::back), 0.9f);
    EXPECT_TRUE(its->wallWalk);
    hands.release(keyCode::LeftShift);
    hands.release(keyCode::W);
    seconds(2.5f);
    EXPECT_FALSE(its->wallWalk || its->running);
    EXPECT_GT(dot(body->transform.up(), vector3::up), 0.99f);
    EXPECT_LT(body->transform.position().y, 0.3f);
}

TEST_F(powerRun, whoeverFallsThereHasDownWhereItWas) {
    runUpTheWall();
    part<playerStatesManager>()->letGoOfEverything();
    EXPECT_GT(dot(body->transform.up(), vector3::up), 0.99f);
    hands.release(keyCode::LeftShift);
    hands.release(keyCode::W);
    seconds(2);
    EXPECT_TRUE(part<gravitySystem>()->isUsingRegularGravity() && part<playerController>()->isPlayerOnGround() && !its->running);
}

TEST_F(powerRun, isWatchedInMenusToo) {
    makePlayer();
    seconds(0.5f);
    its = part<otherPowers>();
    hands.press(keyCode::W);
    hold({keyCode::LeftShift}, 0.06f);
    seconds(0.5f);
    EXPECT_TRUE(its->running);
    hands.tap(keyCode::I);
    hands.release(keyCode::W);
    seconds(1.5f);
    EXPECT_FALSE(its->running);
}

TEST_F(powerRun, aTapLeavesItOnAfterALongOneToo) {
    makePlayer();
    seconds(0.5f);
    its = part<otherPowers>();
    hands.press(keyCode::W);
    hands.press(keyCode::LeftShift);
    seconds(1);
    hands.release(keyCode::W);  // he stops first
    seconds(1);
    hands.release(keyCode::LeftShift);
    EXPECT_FALSE(its->running);
    hands.press(keyCode::W);
    seconds(0.3f);
    hold({keyCode::LeftShift}, 0.06f);
    seconds(0.3f);
    EXPECT_TRUE(its->running);
}

TEST_F(powerRun, nobodyFallsSidewaysOverALowWall) {
    for (const float height : {1.2f, 2.f, 4.f}) {
        SCOPED_TRACE(height);
        runAt(wall(height, 0.3f));
        float highest = 0;
        for (int i = 0; i < 300; ++i) frames(1), highest = std::max(highest, body->transform.position().y);
        EXPECT_LT(highest, height + 2);
        world().clear(true);
    }
}

TEST_F(powerRun, whoRunsOutOfWallIsNotTurnedOntoItAgainInTheAir) {
    runAt(wall(6, 1));
    for (int i = 0; i < 200 && upright() > 0.1f; ++i) frames(1);
    for (int i = 0; i < 200 && upright() < 0.99f; ++i) frames(1);
    ASSERT_GT(body->transform.position().y, 4);
    float least = 1;
    for (int i = 0; i < 35; ++i) frames(1), least = std::min(least, upright());
    EXPECT_GT(least, 0.9f);
}

TEST_F(powerRun, stairsAreNoWall) {
    std::string steps;
    for (int i = 0; i < 12; ++i)
        steps += (i ? ", " : "") + std::string(R"({ "name": "step", "localPosition": [0, )") + toText(0.125f + 0.25f * i) + ", "
                + toText(17 + 0.4f * i) + R"(], "boxCollider": { "size": [8, 0.25, 20] } })";
    runAt(steps);
    float least = 1;
    for (int i = 0; i < 150; ++i) frames(1), least = std::min(least, upright());
    EXPECT_GT(least, 0.5f);
}

TEST_F(powerRun, aboveARampOneStandsStraightAgain) {
    runAt(R"({ "name": "ramp", "localPosition": [0, 0, 12], "localRotation": [-30, 0, 0], "boxCollider": { "size": [20, 1, 16] } }, { "name": "plateau", "localPosition": [0, 1.94, 38.4], "boxCollider": { "size": [20, 5, 40] } })");
    for (int i = 0; i < 400 && body->transform.position().z < 32; ++i) frames(1);
    ASSERT_GT(body->transform.position().y, 4);
    EXPECT_GT(upright(), 0.99f);
}

TEST_F(powerRun, leadsOntoWhatIsAboveTheWall) {
    runAt(wall(6, 60));
    seconds(4);
    EXPECT_NEAR(body->transform.position().y, 6, 0.1f);
    EXPECT_GT(upright(), 0.99f);
}
