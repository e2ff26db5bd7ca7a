#include "character/actions/activateReactionSystem.h"
#include "character/actions/characterActionSystemChecker.h"
#include "character/actions/customActionSystemTrigger.h"
#include "character/actions/playerActionSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/animation/animatorController.h"
#include "platform/scene/dataReader.h"
#include "tests/character/testCharacter.h"
#include "tests/support/staggering.h"
#include "tests/support/witness.h"

/// Somebody who can duck.
class actionTriggers : public characterScene {
protected:
    void SetUp() override {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeCharacter();
        character->firstPersonActive = false;
        const scene::callbackDeferral complete;
        auto& body = character->object();
        const auto parts = body.add<playerComponentsManager>();
        acts = parts->mainPlayerActionSystem = body.add<playerActionSystem>();
        parts->mainDamageHitReactionSystem = reactions = body.add<staggering>();
        acts->mainPlayerController = character;
        acts->playerTransform = &body.transform;
        character->mainPlayerActionSystem = acts;
        duck = world().create("duck", &body)->add<actionSystem>();
        duck->ignorePlayerList = true;
        auto step = std::make_shared<actionInfo>();
        step->Name = "Duck";
        step->animationDuration = 100;
        duck->actionInfoList = {step};
        auto known = std::make_shared<playerActionSystem::customActionStateInfo>();
        known->Name = "Duck";
        known->mainActionSystem = duck;
        acts->customActionStateInfoList = {known};
    }

    ref<playerActionSystem> acts;
    ref<actionSystem> duck;
    ref<staggering> reactions;
};

TEST_F(actionTriggers, beginAndEndAnActOfWhoeverComesOrGoes) {
    frames(1);
    const auto zone = build(
            R"({ "name": "zone", "customActionSystemTrigger": { "actionToActivateName": "Duck", "activateActionOnExit": true, "setCustomActionSystemTransform": true, "customActionSystemTransform": "." } })");
    const auto low = zone->get<customActionSystemTrigger>();
    const ref<sceneObject> who = &character->object();
    low->setPlayerOnEnter(who);
    EXPECT_FALSE(acts->isActionActive());
    low->setPlayerOnExit(who);
    EXPECT_TRUE(acts->isActionActive());
    EXPECT_EQ(duck->actionTransform, &zone->transform);

    low->stopActionActive = low->activateActionOnEnter = true;
    for (const auto pass : {&customActionSystemTrigger::setPlayerOnEnter, &customActionSystemTrigger::setPlayerOnExit}) {
        acts->activateCustomAction("Duck");
        EXPECT_TRUE(acts->isActionActive());
        ((*low).*pass)(who);
        EXPECT_FALSE(acts->isActionActive());
    }
    low->activateCustomAction(zone);  // nobody who could act
}

TEST_F(actionTriggers, aCheckerPlaysWhatIsOnItsListWithoutAKey) {
    frames(1);
    const auto lever =
            build(R"({ "name": "lever", "actionSystem": { "actionInfoList": [ { "Name": "Pull", "animationDuration": 100 } ] } })")
                    ->get<actionSystem>();
    const auto checker = character->object().add<characterActionSystemChecker>();
    checker->mainPlayerActionSystem = acts;
    checker->checkToPlayActionAutomatically();
    lever->setPlayerActionActive(&character->object());
    for (const auto& [list, enabled, plays] :
            {std::tuple{std::vector<std::string>{"Push", ""}, true, false}, {{"Pull"}, false, false}, {{"Push", "Pull"}, true, true}}) {
        checker->actionsToPlayAutomaticallyList = list;
        checker->actionSystemCheckerEnabled = enabled;
        checker->checkToPlayActionAutomatically();
        EXPECT_EQ(acts->isActionActive(), plays);
    }
}

TEST_F(actionTriggers, anAreaMakesPeopleStaggerAlsoThoseWhoNeverDo) {
    frames(1);
    const auto area = build(
            R"({ "name": "area", "localPosition": [5, 0, 0], "activateReactionSystem": { "activateReaction": true, "damageToSendOnReaction": 7, "customActionName": "Duck" } })")
                              ->get<activateReactionSystem>();
    area->applyEffect(&character->object());
    EXPECT_EQ(reactions->blow, 0) << "it is not in the mood";
    area->checkToActivateReactionSystemTemporally = true;
    area->applyEffect(&character->object());
    EXPECT_EQ(reactions->blow, 7);
    EXPECT_EQ(reactions->from, vector3(5, 0, 0));
    EXPECT_EQ(reactions->by, &area->object());
    EXPECT_FALSE(reactions->hitReactionActive);
    EXPECT_FALSE(acts->isActionActive());
    area->activateCustomAction = true;
    area->applyEffect(&character->object());
    EXPECT_TRUE(acts->isActionActive());
    area->applyEffect(&area->object());  // a thing
}

TEST_F(actionTriggers, statesOfAnAnimatorCallItsObject) {
    const auto c = asset::make<animatorController>("calling");
    dataReader r("calling");
    r.readFields(classOf<animatorController>(), c.get(), r.parse(R"({ "layers": [ { "name": "base", "states": [
        { "name": "Rest", "behaviors": [ { "animatorTriggerEvent": { "eventMessage": "hear", "eventMessageParameter": "rests" } } ] },
        { "name": "Strike", "behaviors": [
            { "animatorTriggerEnterExitEvent": { "enterEventMessage": "hear", "enterEventMessageParameter": "begins", "exitEventMessage": "hear", "exitEventMessageParameter": "ends" } },
            { "animatorTriggerEvent": { "eventMessage": "hear", "eventMessageParameter": "now" } },
            { "animatorTriggerEvent": { "eventMessage": "hearNothing", "useMessageParameter": false, "eventMessageParameter": "unheard" } },
            { "animatorTriggerEvent": { "eventMessage": "nobodyKnowsThis" } } ] } ] } ] })"));
    EXPECT_EQ(r.faultCount(), 0);
    const auto o = build(R"({ "name": "fighter", "animator": {}, "witness": {} })");
    o->get<animator>()->setController(c);
    EXPECT_EQ(o->get<witness>()->take(), "") << "in a new scene nobody has started yet";
    frames(1);
    EXPECT_EQ(o->get<witness>()->take(), "rests");
    o->get<animator>()->play("Strike");
    EXPECT_EQ(o->get<witness>()->take(), "begins now -");
    o->get<animator>()->play("Rest");
    EXPECT_EQ(o->get<witness>()->take(), "ends rests");
}
