#include "tests/character/testCharacter.h"
#include "character/actions/playerActionSystem.h"
#include "core/playerComponentsManager.h"
#include "tests/support/witness.h"

/// An event that the log hears as this word.
static std::string says(const std::string& word) { return R"([ { "on": "scene:log", "call": "hear", "with": ")" + word + R"(" } ])"; }

class choosing : public characterScene {
protected:
    ref<witness> told;

    void SetUp() override { told = build(R"({ "name": "log", "witness": {} })")->get<witness>(); }

    ref<actionSystem> place(const std::string& name, const std::string& settings) {
        return build(R"({ "name": ")" + name + R"(", "actionSystem": { )" + settings + " } }")->get<actionSystem>();
    }
};

TEST_F(choosing, aPlaceHearsOfTheFirstToComeAndTheLastToGo) {
    const auto lever = place("lever", R"("actionInfoList": [ {} ], "useEventsOnPlayerInsideOutside": true,
        "eventOnPlayerInside": )" + says("inside") + R"(, "eventOnPlayerOutside": )" + says("outside"));
    const auto ann = world().create("ann"), ben = world().create("ben");
    lever->setPlayerActionActive(ann);
    lever->setPlayerActionActive(ben);
    lever->setPlayerActionActive(ben);
    lever->setPlayerActionDeactivate(ann);
    EXPECT_EQ(told->take(), "inside");
    lever->setPlayerActionDeactivate(ben);
    lever->setPlayerActionDeactivate(ben);
    EXPECT_EQ(told->take(), "outside");
    lever->setPlayerActionActive(ann);
    lever->object().setActive(false);
    EXPECT_EQ(told->take(), "inside outside");
}
TEST_F(choosing, theStepOfAnActStaysAmongItsSteps) {
    const auto act = place("act", R"("actionInfoList": [ {}, {}, {} ])");
    for (const auto& [asked, is] : {std::pair{7, 2}, {-3, 0}, {1, 1}}) {
        act->setCurrentActionInfoIndex(asked);
        EXPECT_EQ(act->getCurrentActionInfoIndex(), is);
    }
    act->increaseCurrentActionInfoIndex();
    act->increaseCurrentActionInfoIndex();
    EXPECT_EQ(act->getCurrentActionInfoIndex(), 2);
}
