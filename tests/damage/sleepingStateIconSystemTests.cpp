#include "damage/sleepingStateIconSystem.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/worldText.h"
#include "tests/support/testScene.h"

class sleepingStateIconTests : public testScene {};

TEST_F(sleepingStateIconTests, iconsRiseWhileOneSleeps) {
    atAllRates([&] {
        const auto icons = build(
                R"([ { "name": "sleeper", "sleepingStateIconSystem": { "lifeTime": 1, "maxNumberOfIconsAtTime": 3, "spawnRate": 0.2, "movementSpeed": 1, "verticalSpeed": 1, "increaseSizeSpeed": 1,
            "changeTextColorToDuration": true, "sleepIcon": "scene:letter", "spawnPosition": "." } }, { "name": "letter", "localPosition": [50, 0, 0], "worldText": { "text": "Z" } } ])")
                                   ->get<sleepingStateIconSystem>();
        icons->setSleepState(true);
        icons->sleepDuration = 2;
        seconds(0.9f);
        ASSERT_EQ(icons->sleepIconList.size(), 3u);
        const auto oldest = icons->sleepIconList.front()->iconTransform;
        EXPECT_NEAR(oldest->position().y, 0.81f, 0.1f);
        EXPECT_NEAR(oldest->localScale().x, 1.81f, 0.1f);
        seconds(0.5f);
        EXPECT_FALSE(oldest);
        EXPECT_NEAR(icons->transitionColor, 0.7f, 0.05f);
        icons->setSleepState(false);
        EXPECT_TRUE(icons->sleepIconList.empty());
        frames(2);
        EXPECT_FALSE(world().findByName("letter(Clone)"));
    });
}

TEST_F(sleepingStateIconTests, whoeverIsKilledAsleepSleepsNoMore) {
    build(R"({ "name": "floor", "boxCollider": { "size": [20, 1, 20] }, "localPosition": [0, -0.5, 0] })");
    const auto own = build(R"({ "template": "characterBody", "playerController": { "usedByAI": true } })")->get<health>();
    const auto icons = own->object().getBelow<sleepingStateIconSystem>();
    frames(2);
    own->sedateCharacter(20);
    seconds(1);
    EXPECT_FALSE(icons->sleepIconList.empty());
    own->killCharacter();
    seconds(0.1f);
    EXPECT_TRUE(icons->sleepIconList.empty());
    EXPECT_FALSE(icons->sleepStateActive);
}

TEST_F(sleepingStateIconTests, lettersOfASleeperFaceTheViewInUse) {
    build(R"([ { "name": "first", "localPosition": [0, 0, -10], "camera": {} }, { "name": "second", "localPosition": [10, 0, 0], "camera": {} }, { "name": "game", "gameManager": { "mainCamera": "scene:first" } }, { "name": "letter", "localPosition": [50, 0, 0] } ])");
    const auto icons = build(
            R"({ "name": "sleeper", "sleepingStateIconSystem": { "lifeTime": 9, "maxNumberOfIconsAtTime": 1, "sleepIcon": "scene:letter", "spawnPosition": "." } })")
                               ->get<sleepingStateIconSystem>();
    icons->setSleepState(true);
    seconds(0.2f);
    world().find("game")->get<gameManager>()->mainCamera = world().find("second")->get<camera>();
    seconds(0.2f);
    EXPECT_LT(angleBetween(icons->sleepIconList.at(0)->iconTransform->forward(), {-1, 0, 0}), 1);
}
