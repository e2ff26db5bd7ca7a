#include "devices/world/oneWayPlatformSystem.h"
#include "character/locomotion/playerController.h"
#include "tests/support/playerScene.h"

class oneWayPlatformTests : public playerScene {
protected:
    void stand(vector3 place, float time) {
        body->transform.setPosition(place);
        seconds(time);
    }
};

TEST_F(oneWayPlatformTests, letsPeopleUpAndOnRequestDown) {
    atAllRates([&] {
        makePlayer("character",
                R"({ "name": "shelf", "localPosition": [0, 1.5, 20], "boxCollider": { "isTrigger": true, "size": [5, 4.4, 5], "center": [0, 0.8, 0] },
            "oneWayPlatformSystem": { "platformCollider": "solid", "platformTransform": ".", "tagToCheck": ["Player"], "ignoreCollisionOnTop": true, "ignoreCollisionOnBottom": true },
            "children": [ { "name": "solid", "localPosition": [0, -0.1, 0], "boxCollider": { "size": [5, 0.2, 5] } } ] },
            { "name": "other", "template": "characterBody", "tag": "Player", "localPosition": [1.5, 1.55, 21], "playerController": { "usedByAI": true } })");
        const auto other = world().find("other");
        const auto height = [&] { return body->transform.position().y; };
        stand({0, 0.05f, 20}, 0.5f);
        EXPECT_NEAR(height(), 0, 0.05f);
        body->get<playerController>()->useJumpPlatform(vector3::up * 9, forceMode::velocityChange);
        seconds(2.5f);
        EXPECT_NEAR(height(), 1.5f, 0.05f);  // through it, and on top
        hold({keyCode::S}, 0.12f);
        seconds(0.2f);
        EXPECT_LT(height(), 1.35f);  // he falls, not sinks
        seconds(1);
        EXPECT_NEAR(height(), 0, 0.05f);
        EXPECT_NEAR(other->transform.position().y, 1.5f, 0.05f);
        EXPECT_TRUE(body->get<playerController>()->isPlayerOnGround());  // though its trigger reaches down there
        hands.tap(keyCode::Space);
        seconds(0.2f);
        EXPECT_GT(height(), 0.3f);
        seconds(1.2f);
        stand({0, 0.05f, 0}, 0.3f);
        EXPECT_FALSE(body->get<playerController>()->checkOnGroundStatePaused);
    });
}

/// Its trigger is wider than itself, so that he never leaves it.
TEST_F(oneWayPlatformTests, letsHimUpAgainWhoHasSteppedOffItsSide) {
    makePlayer("character",
            R"({ "name": "balcony", "localPosition": [0, 2.6, 20], "boxCollider": { "isTrigger": true, "size": [4, 6, 4], "center": [0, 0.4, 0] },
        "oneWayPlatformSystem": { "platformCollider": "solid", "platformTransform": ".", "tagToCheck": ["Player"], "ignoreCollisionOnTop": true, "ignoreCollisionOnBottom": true },
        "children": [ { "name": "solid", "localPosition": [0, -0.05, 0], "boxCollider": { "size": [2.4, 0.1, 2.4] } } ] })");
    stand({0, 2.65f, 20}, 0.5f);
    ASSERT_NEAR(body->transform.position().y, 2.6f, 0.05f);
    stand({1.7f, 2.6f, 20}, 1);  // beside it he falls
    stand({0, 0.05f, 20}, 0.3f);
    body->get<playerController>()->useJumpPlatform(vector3::up * 9, forceMode::velocityChange);
    seconds(3);
    EXPECT_NEAR(body->transform.position().y, 2.6f, 0.05f);
}

TEST_F(oneWayPlatformTests, dropsHimOntoTheOneBelow) {
    std::string shelves;
    for (const char* height : {"2", "4"})
        shelves += std::string(R"({ "localPosition": [0, )") + height
                + R"(, 20], "boxCollider": { "isTrigger": true, "size": [3, 5, 3], "center": [0, 0.9, 0] },
            "oneWayPlatformSystem": { "platformCollider": "solid", "platformTransform": ".", "tagToCheck": ["Player"], "ignoreCollisionOnTop": true, "ignoreCollisionOnBottom": true },
            "children": [ { "name": "solid", "localPosition": [0, -0.05, 0], "boxCollider": { "size": [3, 0.1, 3] } } ] }, )";
    makePlayer("character", shelves);
    stand({0, 4.05f, 20}, 0.5f);
    for (const float height : {2.f, 0.f}) {
        hold({keyCode::S}, 0.12f), seconds(1.5f);
        EXPECT_NEAR(body->transform.position().y, height, 0.05f);
    }
}

TEST_F(oneWayPlatformTests, dropsHimThroughAThickOneToo) {
    makePlayer("character",
            R"({ "localPosition": [0, 2, 20], "boxCollider": { "isTrigger": true, "size": [5, 6, 5], "center": [0, 0.5, 0] },
        "oneWayPlatformSystem": { "platformCollider": "solid", "tagToCheck": ["Player"], "ignoreCollisionOnTop": true, "ignoreCollisionOnBottom": true },
        "children": [ { "name": "solid", "boxCollider": { "size": [5, 1, 5] } } ] })");
    stand({0, 2.55f, 20}, 0.5f);
    hold({keyCode::S}, 0.12f), seconds(1.5f);
    EXPECT_NEAR(body->transform.position().y, 0, 0.05f);
}
