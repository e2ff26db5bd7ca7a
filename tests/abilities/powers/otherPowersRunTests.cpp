#include "abilities/powers/otherPowers.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "tests/support/playerScene.h"

class powerRun : public playerScene {
protected:
    ref<otherPowers> its;
    void runUpTheWall() {
        makePlayer("character", R"({ "name": "wall", "localPosition": [0, 10, 9], "boxCollider": { "size": [20, 20, 1] } })");
        seconds(0.5f);
        its = part<otherPowers>();
        part<playerStatesManager>()->setPlayerModeByName("Powers");
        hands.press(keyCode::W);
        hands.press(keyCode::LeftShift);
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
    hands.release(keyCode::W);                 // he stops first
    seconds(1);
    hands.release(keyCode::LeftShift);
    EXPECT_FALSE(its->running);
    hands.press(keyCode::W);
    seconds(0.3f);
    hold({keyCode::LeftShift}, 0.06f);
    seconds(0.3f);
    EXPECT_TRUE(its->running);
}
