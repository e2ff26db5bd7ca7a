#include "damage/sleepingStateIconSystem.h"
#include "platform/graphics/worldText.h"
#include "tests/support/testScene.h"

class sleepingStateIconTests : public testScene {};

TEST_F(sleepingStateIconTests, iconsRiseWhileOneSleeps) {
    atAllRates([&] {
        const auto icons = build(R"([ { "name": "sleeper", "sleepingStateIconSystem": { "lifeTime": 1, "maxNumberOfIconsAtTime": 3, "spawnRate": 0.2, "movementSpeed": 1, "verticalSpeed": 1, "increaseSizeSpeed": 1,
            "changeTextColorToDuration": true, "sleepIcon": "scene:letter", "spawnPosition": "." } }, { "name": "letter", "localPosition": [50, 0, 0], "worldText": { "text": "Z" } } ])")->get<sleepingStateIconSystem>();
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
