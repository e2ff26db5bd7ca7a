#include "platform/storage/files.h"
#include "tests/support/assets.h"
#include "tests/support/testScene.h"

class assets : public testScene {
public:
    assets() { setDataFolder("tests/data"); }
};

TEST_F(assets, areTheSameForTheSameNameAndOutliveScenes) {
    const char* kitchen = R"({ "name": "kitchen", "cook": { "today": "recipes/soup.json", "pot": "box" } })";
    const auto soup = build(kitchen)->get<cook>()->today;
    world().clear();
    EXPECT_TRUE(soup && build(kitchen)->get<cook>()->today == soup && soup->next == soup);
    EXPECT_EQ(assetNamed<recipe>("recipes/soup.json"), soup);
    EXPECT_TRUE(soup->ingredients.at(0)->amount == 2 && soup->heat.at(5) == 60 && soup->seenBy.bits == 0x101u);
    EXPECT_TRUE(world().find("kitchen")->get<cook>()->pot->isBuiltIn());
}

TEST_F(assets, withFaultsAreNamedByWhoeverUsesThem) {
    expectLog("recipes/sour.json: ingredients[0].nam: no such field, did you mean name?");
    expectLog("recipes/nothing.json: cannot be read");
    expectLog("recipes/sour.json: next: 'recipes/nothing.json' could not be read");
    expectLog("text: kitchen: cook.today: 'recipes/sour.json' could not be read");
    EXPECT_TRUE(build(R"({ "name": "kitchen", "cook": { "today": "recipes/sour.json" } })")->get<cook>()->today);
}

TEST_F(assets, areArgumentsOfEvents) {
    const auto c = build(R"({ "cook": { "onReady": [ { "call": "learn", "with": "recipes/soup.json" } ] } })")->get<cook>();
    c->onReady();
    EXPECT_EQ(c->today, assetNamed<recipe>("recipes/soup.json"));
}
