#include "abilities/stats/objectExperienceSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "tests/support/testScene.h"

using rewards = testScene;

TEST_F(rewards, forOneGoToThatOneWhoeverDestroysTheThing) {
    const auto hero =
            build(R"([ { "name": "hero", "playerComponentsManager": { "mainPlayerExperienceSystem": "." }, "playerExperienceSystem": {} },
        { "name": "other", "playerComponentsManager": { "mainPlayerExperienceSystem": "." }, "playerExperienceSystem": {} },
        { "name": "thing", "objectExperienceSystem": { "experienceAmount": 5, "setPlayerManually": true, "playerToConfigure": "../hero" } } ])");
    frames(2);
    const auto thing = world().find("thing")->get<objectExperienceSystem>();
    thing->sendExperienceToAttacker(world().find("other"));
    thing->sendExperienceToAttacker(nullptr);
    EXPECT_EQ(hero->get<playerExperienceSystem>()->totalExperienceAmount, 10);
}
