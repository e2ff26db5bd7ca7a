#include "character/feet/footStep.h"
#include "character/locomotion/playerController.h"
#include "platform/audio/soundSource.h"
#include "tests/support/playerScene.h"

/// What one hears of a player who moves.
class movingHeard : public playerScene {};

TEST_F(movingHeard, eachOfTwoJumps) {
    for (const bool ownEyes : {false, true}) {
        SCOPED_TRACE(ownEyes);
        world().clear(true);
        makePlayer();
        seconds(1);
        if (ownEyes) tap(keyCode::V), seconds(1);
        const auto sound = body->get<soundSource>();
        body->get<playerController>()->setGravityMultiplierValue(false, 0.3f);
        for (int jump = 1; jump <= 2; ++jump) {
            EXPECT_FALSE(sound->isPlaying());
            hands.tap(keyCode::Space), frames(6);
            EXPECT_TRUE(sound->isPlaying()) << jump;
            seconds(0.7f);
        }
    }
}

TEST_F(movingHeard, oneRushForEachFlightAndNoJumps) {
    makePlayer("playgroundPlayer");
    seconds(1);
    tap(keyCode::Alpha1), seconds(1.5f);
    const auto sound = body->get<soundSource>();
    for (int press = 0; press < 2; ++press) {
        tap(keyCode::F), seconds(0.5f);
        EXPECT_TRUE(sound->isPlaying()) << press;
    }
    seconds(2);
    for (int i = 0; i < 150; ++i) {
        frames(1);
        ASSERT_FALSE(sound->isPlaying()) << i;
    }
}

TEST_F(movingHeard, aFallOnlyWhenItEnds) {
    makePlayer("character", R"({ "localPosition": [0, 1.5, 0], "boxCollider": { "size": [4, 3, 4] } })");
    body->transform.setPosition({0, 3.05f, 0});
    seconds(1);
    const auto walker = body->get<playerController>();
    hands.press(keyCode::W);
    for (int i = 0; i < 200 && walker->playerOnGround; ++i) frames(1);
    frames(10);
    EXPECT_FALSE(walker->playerOnGround || body->get<soundSource>()->isPlaying());
    seconds(1);
    EXPECT_TRUE(walker->playerOnGround);
}

TEST_F(movingHeard, nobodyWhoAppearsOnTheGround) {
    seconds(2);
    makePlayer();
    for (int i = 0; i < 15; ++i) {
        for (const auto& foot : world().all<footStep>()) EXPECT_FALSE(foot->audioSource->isPlaying()) << i;
        frames(1);
    }
}

TEST_F(movingHeard, hisArmsInTheWater) {
    makePlayer("character", R"({ "template": "pool", "localPosition": [0, 5, 0] })");
    body->transform.setPosition({0, 3.4f, -3});
    seconds(1);
    int strokes = 0;
    const auto sound = body->transform.find("strokes")->object().get<soundSource>();
    hands.press(keyCode::W);
    for (int i = 0; i < 100; ++i) frames(1), strokes += sound->isPlaying() && sound->time() < 0.01f;
    EXPECT_THAT(strokes, testing::AllOf(testing::Ge(2), testing::Le(4)));
}
