#include "world/tutorials/playerTutorialSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/input/devices.h"
#include "platform/time/clock.h"
#include "platform/video/videoPlayer.h"
#include "tests/support/playerScene.h"
#include "ui/menuPause.h"
#include <thread>

class lessons : public playerScene {
protected:
    ref<playerTutorialSystem> its;

    void make(const std::string& more = "") {
        makePlayer("character",
                R"({ "name": "lessons", "tutorialUISystem": { "tutorialInfoList": [
            { "Name": "First", "panelSceneObject": "a", "tutorialPanelList": [ { "panelSceneObject": "a/1" }, { "panelSceneObject": "a/2" } ], "pressAnyButtonToNextTutorial": true, "timeToEnableKeys": 1, "playTutorialOnlyOnce": true },
            { "Name": "Second", "panelSceneObject": "b", "tutorialPanelList": [ { "panelSceneObject": "b/1" } ], "setCustomTimeScale": true, "customTimeScale": 0 },
            { "Name": "Third", "panelSceneObject": "a", "tutorialPanelList": [ { "panelSceneObject": "a/1" }, { "panelSceneObject": "a/2" } ] } ] },
            "children": [ { "name": "a", "active": false, "children": [ { "name": "1" }, { "name": "2" } ] }, { "name": "b", "active": false, "children": [ { "name": "1" } ] } ] })"
                        + more);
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
    tap(keyCode::X);  // too soon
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
    const std::pair<const char*, std::function<void()>> ends[] = {{"closed", [&] { its->closeTutorial(); }},
            {"another one opens", [&] { its->activateTutorialByName("First"), frames(2), its->closeTutorial(); }},
            {"he is switched off", [&] { body->setActive(false), frames(3), body->setActive(true); }},
            {"he has closed it and is switched off",
                    [&] { its->closeTutorial(), frames(3), body->setActive(false), frames(3), body->setActive(true); }},
            {"one opens while he is off",
                    [&] { body->setActive(false), its->activateTutorialByName("Second"), frames(3), body->setActive(true); }}};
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

TEST_F(lessons, letWhoFloatsFloatOn) {
    make(), frames(1);
    tap(keyCode::F), seconds(1);
    EXPECT_GT(body->transform.position().y, 2);
    its->activateTutorialByName("Second");
    frames(10);
    its->closeTutorial();
    seconds(1);
    EXPECT_GT(body->transform.position().y, 2);
}

TEST_F(lessons, calledOffBeforeTheyComeGiveTheKeysBack) {
    make();
    world().find("lessons")->get<tutorialUISystem>()->tutorialInfoList[0]->openTutorialDelay = 2;
    its->activateTutorialByName("First");
    seconds(0.5f);
    its->stopCheckOpenOrCloseTutorial();
    expectHeIsFree();
    EXPECT_FALSE(its->tutorialOpened);
}

/// By a key, by the key for use, by the end of a film: whatever the lesson asks for, he gets through.
TEST_F(lessons, neverKeepAnybodyForGood) {
    const struct {
        const char* name;
        std::function<void(tutorialInfo&)> set;
        keyCode key;
    } cases[] = {{"nothing turns the pages", [](tutorialInfo&) {}, keyCode::X},
            {"the key for use", [](tutorialInfo& lesson) { lesson.useActionButtonToMoveThroughTutorial = true; }, keyCode::E},
            {"there is no film", [](tutorialInfo& lesson) { lesson.containsVideo = lesson.setNextPanelWhenVideoEnds = true; }, keyCode::X}};

    for (const auto& [name, set, key] : cases) {
        SCOPED_TRACE(name);
        make();
        set(*world().find("lessons")->get<tutorialUISystem>()->tutorialInfoList[2]);
        its->activateTutorialByName("Third");
        frames(2);
        EXPECT_TRUE(its->tutorialOpened);
        for (int i = 0; i < 3; ++i) seconds(1.2f), tap(key);
        EXPECT_FALSE(its->tutorialOpened);
        expectHeIsFree();
        world().clear(true);
    }
}

TEST_F(lessons, openedInAPauseOutliveIt) {
    make();
    its->pauseManager->pauseGame();
    frames(2);
    ASSERT_TRUE(its->pauseManager->gamePaused);
    its->activateTutorialByName("Third");
    frames(2);
    its->pauseManager->pauseGame();
    frames(2);
    for (int i = 0; i < 3; ++i) seconds(1.2f), tap(keyCode::X);
    EXPECT_FALSE(its->tutorialOpened);
    expectHeIsFree();
}

/// A film that is to turn the page has an end, though it is one that repeats itself.
TEST_F(lessons, turnWithTheEndOfAFilm) {
    make();
    const auto screen = world().find("lessons");
    const auto lesson = screen->get<tutorialUISystem>()->tutorialInfoList[2];
    screen->get<tutorialUISystem>()->mainVideoPlayerPanel = &screen->transform;
    screen->add<videoPlayer>();
    lesson->containsVideo = lesson->setNextPanelWhenVideoEnds = true;
    for (int i = 0; i < 2; ++i)
        lesson->videoInfoList.push_back(std::make_shared<videoInfo>()),
                lesson->videoInfoList.back()->videoFile = assetNamed<video>("videos/map.ogv");
    its->activateTutorialByName("Third");
    frames(2);
    for (int i = 0; i < 100'000 && its->tutorialOpened; ++i) frames(1), std::this_thread::sleep_for(std::chrono::microseconds(200));
    EXPECT_FALSE(its->tutorialOpened);
}

TEST_F(lessons, areNotForWhoIsLedByTheGame) {
    make();
    body->get<playerController>()->setUsedByAIState(true);
    const auto zone =
            build(R"({ "tutorialActivatorSystem": { "tutorialName": "First", "extraString": "" } })")->get<tutorialActivatorSystem>();
    zone->activateTutorial(body);
    frames(3);
    EXPECT_FALSE(its->tutorialOpened);
}

/// The buttons on a phone's screen rest meanwhile, that for use, too.
TEST_F(lessons, areTappedThroughOnAPhone) {
    make();
    hands.setTouchPlatform(true);
    world().find("lessons")->get<tutorialUISystem>()->tutorialInfoList[2]->useActionButtonToMoveThroughTutorial = true;
    its->activateTutorialByName("Third");
    for (int i = 0; i < 2; ++i) seconds(1.2f), hands.placeFinger({640, 360}), frames(3), hands.liftFinger(), frames(3);
    EXPECT_FALSE(its->tutorialOpened);
}

/// The button below, which had opened it, was pressed again by the same A.
TEST_F(lessons, areClosedByAGamepadThatPressesNothingElse) {
    hands.connectGamepad();
    makePlayer("character",
            R"({ "name": "lessons", "canvas": { "drawOrder": 6 }, "tutorialUISystem": { "tutorialInfoList": [ { "Name": "Film", "panelSceneObject": "page", "tutorialPanelList": [ { "panelSceneObject": "page" } ], "pressAnyButtonToNextTutorial": true } ] },
            "children": [ { "name": "page", "active": false, "uiRect": { "size": [700, 500] }, "uiImage": {} } ] },
        { "name": "desk", "template": "devices/computer", "localPosition": [0, 0, 1.1], "computerDevice": { "locked": false }, "children": [ { "name": "top/screen/wall/content/leave", "uiButton": { "onClick": [ { "on": "scene:lessons", "call": "activateTutorialByName", "with": "Film" } ] } } ] })");
    its = part<playerTutorialSystem>();
    seconds(0.5f);
    const auto pressA = [&] { hands.press(gamepadButton(1, 0)), frames(4), hands.release(gamepadButton(1, 0)), frames(6); };
    hands.tap(gamepadButton(1, 2)), seconds(1.5f);
    const auto button = world().find("desk/top/screen/wall/content/leave");
    const vector3 at = part<playerCamera>()->mainCamera->worldToScreen(button->transform.position() + vector3{0, 0.03f, 0});
    for (int i = 0; i < 200 && std::fabs(mousePosition().y - at.y) > 8; ++i)
        hands.setAxis("Mouse Y1", mousePosition().y > at.y ? -0.5f : 0.5f), frames(1);
    hands.setAxis("Mouse Y1", 0), frames(2);
    pressA();
    EXPECT_TRUE(its->tutorialOpened);
    seconds(1.5f), pressA();
    EXPECT_FALSE(its->tutorialOpened);
}

/// The key that has opened it, in a talk or a menu, turns no page.
TEST_F(lessons, beginWithTheirFirstPage) {
    make();
    seconds(1);
    hands.press(keyCode::E);
    frames(1);
    its->activateTutorialByName("Second");
    its->updateTutorialOpenedState();
    EXPECT_TRUE(its->tutorialOpened);
}

/// Also for who has turned back.
TEST_F(lessons, showTheFilmOfEachPage) {
    make();
    const auto lesson = world().find("lessons")->get<tutorialUISystem>()->tutorialInfoList[2];
    lesson->containsVideo = true;
    its->activateTutorialByName("Third");
    for (int i = 0; i < 2; ++i) {
        its->setNextPanelOnTutorial();
        EXPECT_EQ(lesson->currentVideoIndex, 1);
        its->setPreviousPanelOnTutorial();
    }
}

TEST_F(lessons, lookedUpStillComeByThemselves) {
    make();
    world().find("lessons")->get<tutorialUISystem>()->activateTutorialByName("First");
    frames(3);
    its->closeTutorial();
    seconds(1);
    its->activateTutorialByName("First");
    frames(3);
    EXPECT_TRUE(its->tutorialOpened);
}

TEST_F(lessons, lookedUpInAPauseBringNoOtherBack) {
    make();
    its->activateTutorialByName("First"), frames(3), its->closeTutorial(), seconds(1);
    its->pauseManager->pauseGame(), frames(2);
    world().find("lessons")->get<tutorialUISystem>()->activateTutorialByName("Third"), frames(3);
    its->closeTutorial();
    its->pauseManager->pauseGame(), seconds(1);
    its->activateTutorialByName("First"), frames(3);
    EXPECT_FALSE(its->tutorialOpened);  // it was read before
}

TEST_F(lessons, giveBackNoKeysThatOthersTook) {
    make(R"(, { "name": "car", "template": "vehicles/car", "localPosition": [2.2, 0.7, 0] })");
    const auto keys = body->get<playerInputManager>();
    seconds(1), tap(keyCode::E), seconds(1);
    its->activateTutorialByName("Third"), frames(3);
    body->get<ragdollActivator>()->damageToFall(), seconds(1);  // out of the car, too
    EXPECT_FALSE(its->tutorialOpened || keys->inputPaused || keys->inputCurrentlyActive);
    seconds(8);
    expectHeIsFree();
    EXPECT_TRUE(keys->inputCurrentlyActive);

    its->activateTutorialByName("Third"), frames(3), its->closeTutorial();
    keys->pauseOrResumeInput(true), seconds(1);
    EXPECT_TRUE(keys->inputPaused);
}
