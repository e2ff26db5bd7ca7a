#include "input/actionInputDelaySystem.h"
#include "input/inputDoubleClickEventSystem.h"
#include "input/playerInputManager.h"
#include "input/playerInputPauseSystem.h"
#include "input/pressMultipleKeysActionInputSystem.h"
#include "input/showPlayerInputValues.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class smallInputComponents : public testScene {
protected:
    /// The component with these settings; its event is heard as "x".
    template <class T>
    ref<T> make(const std::string& name, const std::string& event, const std::string& settings) {
        heard_ = build(R"({ "name": "it", "witness": {}, ")" + name + "\": { " + settings + ", \"" + event
                + R"(": [ { "call": "hear", "with": "x" } ] } })");
        return heard_->get<T>();
    }

    int count() {
        const std::string story = heard_->get<witness>()->take();
        return static_cast<int>(std::count(story.begin(), story.end(), 'x'));
    }

private:
    ref<sceneObject> heard_;
};

TEST_F(smallInputComponents, pausedCategoriesComeBackAsTheyWere) {
    const auto player = build(
            R"({ "name": "player", "playerInputManager": { "multiAxesList": [ { "axesName": "guns" }, { "axesName": "grenades", "currentlyActive": false } ] },
        "playerInputPauseSystem": { "mainPlayerInputManager": ".", "inputCategoryInfoList": [ { "Name": "combat", "inputInfoList": [ { "inputName": "guns" }, { "inputName": "grenades" }, { "inputName": "gone" } ] } ] } })");
    const auto input = player->get<playerInputManager>();
    const auto pause = player->get<playerInputPauseSystem>();
    const auto active = [&] {
        return toText(input->getPlayerInputMultiAxesState("guns")) + toText(input->getPlayerInputMultiAxesState("grenades"));
    };
    pause->pauseInputByCategory("combat");
    pause->pauseInputByCategory("combat");
    pause->pauseInputByCategory("peace");
    EXPECT_EQ(active(), "FalseFalse");
    pause->resumeInputByCategory("combat");
    EXPECT_EQ(active(), "TrueFalse");
    input->disablePlayerInputMultiAxes("guns");
    pause->pauseInputByCategory("combat");
    pause->resumeInputByCategory("combat");
    EXPECT_EQ(active(), "FalseFalse") << "it was off this time";

    input->enablePlayerInputMultiAxes("guns");
    const ref<component> act = &player->transform;
    input->blockGroupIfOn("guns", act);
    pause->pauseInputByCategory("combat");
    input->unblockGroup("guns", act);
    EXPECT_EQ(active(), "FalseFalse") << "the act is over, the pause is not";
    pause->resumeInputByCategory("combat");
    EXPECT_EQ(active(), "TrueFalse");
}

TEST_F(smallInputComponents, whatTwoCategoriesPauseComesBackWithTheLast) {
    const auto player = build(R"({ "name": "player", "playerInputManager": { "multiAxesList": [ { "axesName": "guns" } ] },
        "playerInputPauseSystem": { "mainPlayerInputManager": ".", "inputCategoryInfoList": [ { "Name": "talk", "inputInfoList": [ { "inputName": "guns" } ] }, { "Name": "film", "inputInfoList": [ { "inputName": "guns" } ] } ] } })");
    const auto pause = player->get<playerInputPauseSystem>();
    for (const char* category : {"talk", "film"}) pause->pauseInputByCategory(category);
    for (const char* category : {"talk", "film"}) {
        EXPECT_FALSE(player->get<playerInputManager>()->getPlayerInputMultiAxesState("guns"));
        pause->resumeInputByCategory(category);
    }
    EXPECT_TRUE(player->get<playerInputManager>()->getPlayerInputMultiAxesState("guns"));
}

TEST_F(smallInputComponents, countKeys) {
    auto keys = make<pressMultipleKeysActionInputSystem>("pressMultipleKeysActionInputSystem", "eventToUseOnKeysPressed",
            R"("numberOfKeysToPress": 3, "resetNumberOfKeysPressedAtEnd": true)");
    for (const bool down : {true, true, false, true}) keys->setPressedKeyState(down);
    EXPECT_EQ(count(), 0);
    keys->setPressedKeyState(true);
    EXPECT_EQ(count(), 1);
    for (const bool down : {false, false, false, true, true, true}) keys->setPressedKeyState(down);
    EXPECT_EQ(count(), 1) << "and the next time";

    keys->currentNumberOfKeysPressed = 0;
    for (const int id : {0, 2, 1, 2}) keys->setPressedKeyStateInOrder(id);
    EXPECT_EQ(count(), 1) << "a wrong key does no harm";
    keys->resetNumberOfKeysPressedIfNotCorrectOrder = true;
    for (const int id : {0, 2, 1, 2}) keys->setPressedKeyStateInOrder(id);
    EXPECT_EQ(count(), 0) << "it begins anew";
}

TEST_F(smallInputComponents, timePresses) {
    struct {
        const char* settings;
        float held;
        int expected;
    } cases[] = {{R"("actionDelay": 1)", 0.5f, 0}, {R"("actionDelay": 1)", 1.2f, 1},
            {R"("actionDelay": 0.3, "pressTypeCheck": "up", "useLowerDelay": true)", 0.1f, 1},
            {R"("actionDelay": 0.3, "pressTypeCheck": "up", "useLowerDelay": true)", 0.5f, 0},
            {R"("actionDelay": 0.3, "pressTypeCheck": "up")", 0.1f, 0}, {R"("actionDelay": 0.3, "pressTypeCheck": "up")", 0.5f, 1}};

    for (const auto& c : cases) {
        const auto delay = make<actionInputDelaySystem>("actionInputDelaySystem", "actionEvent", c.settings);
        for (int press = 0; press < 2; ++press) {
            for (float t = 0; t < c.held; t += step) {
                delay->inputSetPressedDownState();
                frames(1);
            }
            delay->inpuSetPressedUpState();
            seconds(0.5f);
            EXPECT_EQ(count(), c.expected) << c.settings << " held " << c.held;
        }
    }
}

TEST_F(smallInputComponents, countClicks) {
    struct {
        const char* settings;
        std::vector<float> waits;
        int expected;
    } cases[] = {{R"("numberOfClicksToActivateInput": 2)", {0.3f}, 1}, {R"("numberOfClicksToActivateInput": 2)", {0.5f}, 0},
            {R"("numberOfClicksToActivateInput": 2)", {0.5f, 0.3f, 0.3f}, 1}, {R"("numberOfClicksToActivateInput": 0)", {0.5f, 0.1f}, 3},
            {R"("numberOfClicksToActivateInput": 3, "useMaxTimeDuringAllClicks": true, "maxTimeForAllClicks": 0.5)", {0.2f, 0.2f}, 1},
            {R"("numberOfClicksToActivateInput": 3, "useMaxTimeDuringAllClicks": true, "maxTimeForAllClicks": 0.5)", {0.4f, 0.4f}, 0},
            {R"("numberOfClicksToActivateInput": 3, "useMaxTimeDuringAllClicks": true, "maxTimeForAllClicks": 0.5)",
                    {0.6f, 0.1f, 0.1f, 0.1f}, 1},
            {R"("numberOfClicksToActivateInput": 2, "useMaxTimeDuringAllClicks": true, "maxTimeForAllClicks": 0.5)", {5, 0.2f}, 1}};

    for (const auto& c : cases) {
        const auto clicks = make<inputDoubleClickEventSystem>("inputDoubleClickEventSystem", "eventOnActivateInput", c.settings);
        clicks->checkClickInput();
        for (const float wait : c.waits) {
            seconds(wait);
            clicks->checkClickInput();
        }
        EXPECT_EQ(count(), c.expected) << c.settings << " " << testing::PrintToString(c.waits);
        seconds(1);
    }
}

TEST_F(smallInputComponents, showWhereTheCharacterIsToMove) {
    const auto shown = build(
            R"({ "name": "player", "playerInputManager": {}, "uiText": {}, "showPlayerInputValues": { "inputText": ".", "playerInput": "." } })");
    shown->get<playerInputManager>()->overrideInputValues({-0.5f, 1}, true);
    frames(2);
    EXPECT_EQ(shown->get<uiText>()->text(), "(-0.50, 1.00)");
}

/// Who falls, or opens a menu, lets go of a key that nobody listens to.
TEST_F(smallInputComponents, timeAPressAnewAlthoughNobodyHeardTheLastRelease) {
    const auto o = build(
            R"({ "name": "lever", "witness": {}, "actionInputDelaySystem": { "actionDelay": 1, "actionEvent": [ { "call": "hear", "with": "pulled" } ] } })");
    const auto hold = [&](float time) {
        for (const float end = now() + time; now() < end; frames(1)) o->get<actionInputDelaySystem>()->inputSetPressedDownState();
        seconds(0.5f);
        return o->get<witness>()->take();
    };
    EXPECT_EQ(hold(1.2f), "pulled");
    EXPECT_EQ(hold(1.2f), "pulled");
    EXPECT_EQ(hold(0.7f), "");
    EXPECT_EQ(hold(0.7f), "");
}

TEST_F(smallInputComponents, pausedCategoriesComeBackWhenWhoPausedThemIsGone) {
    const auto player = build(R"({ "name": "player", "playerInputManager": { "multiAxesList": [ { "axesName": "Weapons" } ] } })")
                                ->get<playerInputManager>();
    const auto jammer = build(
            R"({ "name": "jammer", "playerInputPauseSystem": { "mainPlayerInputManager": "scene:player", "inputCategoryInfoList": [ { "Name": "arms", "inputInfoList": [ { "inputName": "Weapons" } ] } ] } })");
    jammer->get<playerInputPauseSystem>()->pauseInputByCategory("arms");
    frames(1);
    EXPECT_FALSE(player->getPlayerInputMultiAxesState("Weapons"));
    world().destroy(jammer);
    frames(2);
    EXPECT_TRUE(player->getPlayerInputMultiAxesState("Weapons"));
}
