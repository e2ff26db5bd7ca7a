#include "world/tutorials/playerTutorialSystem.h"
#include "platform/time/clock.h"
#include "tests/support/playerScene.h"

class lessons : public playerScene {
protected:
    ref<playerTutorialSystem> its;
    void make() {
        makePlayer("character", R"({ "name": "lessons", "tutorialUISystem": { "tutorialInfoList": [
            { "Name": "First", "panelSceneObject": "a", "tutorialPanelList": [ { "panelSceneObject": "a/1" }, { "panelSceneObject": "a/2" } ], "pressAnyButtonToNextTutorial": true, "timeToEnableKeys": 1, "playTutorialOnlyOnce": true },
            { "Name": "Second", "panelSceneObject": "b", "tutorialPanelList": [ { "panelSceneObject": "b/1" } ], "setCustomTimeScale": true, "customTimeScale": 0 } ] },
            "children": [ { "name": "a", "active": false, "children": [ { "name": "1" }, { "name": "2" } ] }, { "name": "b", "active": false, "children": [ { "name": "1" } ] } ] })");
        its = part<playerTutorialSystem>();
    }
    static bool shown(const char* path) { return world().find(path)->isActiveInScene(); }
    void expectHeIsFree() {
        seconds(0.8f);
        const vector3 before = body->transform.position();
        hold({keyCode::S}, 1);
        EXPECT_GT(distance(before, body->transform.position()), 0.5f);
        EXPECT_EQ(gameTime().scale, 1);
    }
};

TEST_F(lessons, areReadPageByPageAndOnce) {
    make();
    its->activateTutorialByName("First");
    frames(2);
    EXPECT_TRUE(shown("lessons/a/1") && !shown("lessons/a/2"));
    tap(keyCode::X);                           // too soon
    EXPECT_TRUE(shown("lessons/a/1"));
    seconds(1);
    tap(keyCode::X);
    EXPECT_TRUE(shown("lessons/a/2"));
    seconds(0.5f);
    tap(keyCode::X);
    EXPECT_FALSE(its->tutorialOpened || shown("lessons/a"));
    expectHeIsFree();
    its->activateTutorialByName("First");
    frames(2);
    EXPECT_FALSE(its->tutorialOpened);
}
TEST_F(lessons, giveTimeAndPlayerBackHoweverTheyEnd) {
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"closed", [&] { its->closeTutorial(); }}, {"another one opens", [&] { its->activateTutorialByName("First"), frames(2), its->closeTutorial(); }},
        {"he is switched off", [&] { body->setActive(false), frames(3), body->setActive(true); }}};
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        make();
        its->activateTutorialByName("Second");
        frames(2);
        EXPECT_EQ(gameTime().scale, 0);
        end();
        EXPECT_FALSE(shown("lessons/b"));
        expectHeIsFree();
        world().clear(true);
    }
}
