#include "world/missions/objectiveEventSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/puzzles/waypointPlayerPathSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"
#include "ui/hud/showGameInfoHud.h"
#include "ui/menuPause.h"
#include "world/map/mapObjectInformation.h"
#include "world/missions/objectiveLogSystem.h"
#include "world/missions/objectiveManager.h"
#include "world/missions/objectiveStationUISystem.h"

class missions : public playerScene {
protected:
    ref<objectiveEventSystem> its;
    ref<witness> ear;

    /// Steps a, b, c; "c" isn't asked for.
    ref<objectiveEventSystem> add(const std::string& more = "", int number = 0) {
        const auto made = build(R"({ "name": "mission", "witness": {}, "objectiveEventSystem": { "missionID": )" + toText(number)
                + R"(, "generalObjectiveName": "Work )" + toText(number)
                + R"(", "generalObjectiveDescription": "Do it", "showObjectiveName": true, "showObjectiveDescription": true, "showAmountOfSubObjectivesComplete": true,
            "callEventWhenObjectiveNotComplete": true, "eventWhenObjectiveNotComplete": [ { "call": "hear", "with": "failed" } ], "eventWhenObjectiveComplete": [ { "call": "hear", "with": "complete" } ],
            "useEventObjectiveCompleteReward": true, "eventObjectiveCompleteReward": [ { "call": "hear", "with": "reward" } ],
            "objectiveInfoList": [ { "Name": "a" }, { "Name": "b", "setObjectiveDescriptionOnScreen": true, "objectiveDescription": "Now b" }, { "Name": "c", "objectiveEnabled": false } ])"
                + more + " } }");
        frames(2);
        made->get<objectiveEventSystem>()->setCurrentPlayer(body);
        return made->get<objectiveEventSystem>();
    }

    void make(const std::string& more = "") {
        makePlayer();
        its = add(more);
        ear = its->object().get<witness>();
        its->startObjective();
    }

    std::string onScreen(const std::string& group, const std::string& element) {
        const auto line = part<showGameInfoHud>()->getHudElement(group, element);
        return line->isActive() ? line->get<uiText>()->text() : "";
    }
};

TEST_F(missions, areDoneInOrderOrInAny) {
    const struct {
        const char* name;
        bool ordered;
        std::vector<std::string> steps;
        const char* outcome;
    } cases[] = {{"in order", true, {"a", "b"}, "complete"}, {"the wrong way round", true, {"b"}, "failed"},
            {"in any order", false, {"b", "a"}, "complete"}, {"with one that isn't asked for", false, {"a", "c"}, "complete"},
            {"past one that is", true, {"a", "c"}, "failed"}, {"half", false, {"a"}, ""}, {"the same twice", false, {"a", "a"}, ""},
            {"by an unknown name", false, {"a", "x"}, ""}};

    for (const auto& [name, ordered, steps, outcome] : cases) {
        SCOPED_TRACE(name);
        make(ordered ? R"(, "objectivesFollowsOrder": true)" : "");
        for (const auto& step : steps) its->addSubObjectiveComplete(step);
        EXPECT_EQ(ear->take(), outcome);
        world().clear(true);
    }
}

TEST_F(missions, beginWithAStepOfTheirOwn) {
    makePlayer();
    its = add(R"(, "addMissionToLogIfMissionStartsAndNotBeingInProcess": true)");
    for (const char* step : {"x", "a"}) {
        its->addSubObjectiveComplete(step);
        EXPECT_EQ(its->objectiveInProcess, *step == 'a');
    }
}

TEST_F(missions, areListedFromTheNewestOn) {
    makePlayer();
    for (int n = 1; n < 10; ++n) add("", n)->startObjective();
    const auto log = part<objectiveLogSystem>();
    const auto bar = player->transform.find("missions/log/list/scrollBar")->object().get<uiScrollBar>();
    log->openOrCloseObjectiveMenu(true), seconds(0.5f);
    bar->setValue(0), seconds(0.1f);  // down to what is done
    log->openOrCloseObjectiveMenu(false), seconds(0.5f);
    log->openOrCloseObjectiveMenu(true), seconds(0.5f);
    EXPECT_EQ(bar->value(), 1);
}

TEST_F(missions, sayWhatIsNextAndTakeAStepBack) {
    make(R"(, "objectivesFollowsOrder": true)");
    EXPECT_EQ(onScreen("Objective Info", "Objective Name Text"), "Work 0");
    EXPECT_EQ(onScreen("Objective Info", "Objective Description Text"), "Do it (0/2)");
    its->addSubObjectiveComplete("a");
    EXPECT_EQ(onScreen("Objective Info", "Objective Description Text"), "Now b (1/2)");
    its->removeSubObjectiveComplete("a");
    EXPECT_EQ(onScreen("Objective Info", "Objective Description Text"), "Do it (0/2)");
    EXPECT_TRUE(its->isObjectiveInProcess());
    EXPECT_EQ(ear->take(), "");
}

TEST_F(missions, hideTheirWordsWhileHeReadsAThing) {
    make();
    const auto isReadable = [&] {
        return part<showGameInfoHud>()->getHudElement("Objective Info", "Objective Name Text")->get<uiText>()->isEnabled();
    };
    build(R"({ "name": "keypad", "template": "devices/keypad", "localPosition": [0, 1.4, 0.9], "localRotation": [0, 0, 0] })"),
            seconds(0.5f);
    ASSERT_TRUE(isReadable());
    tap(keyCode::E), seconds(1);
    EXPECT_FALSE(isReadable());
    tap(keyCode::E), seconds(1);
    EXPECT_TRUE(isReadable());
}

TEST_F(missions, shareOneScreenAndOneLog) {
    make();
    const auto second = add("", 1);
    second->startObjective();
    EXPECT_EQ(onScreen("Objective Info", "Objective Name Text"), "Work 1");
    second->stopObjective();
    EXPECT_EQ(onScreen("Objective Info", "Objective Name Text"), "Work 0");
    const auto log = part<objectiveLogSystem>();
    EXPECT_EQ(log->objectiveSlotInfoList.size(), 2u);
    EXPECT_TRUE(log->isObjectiveInProcess());
    its->addSubObjectiveComplete("a"), its->addSubObjectiveComplete("b");
    EXPECT_FALSE(log->isObjectiveInProcess());
    EXPECT_TRUE(log->objectiveSlotInfoList.front()->missionComplete);
    EXPECT_EQ(onScreen("Objective Info", "Objective Name Text"), "");
    its->giveRewardToPlayer(), its->giveRewardToPlayer();
    EXPECT_EQ(ear->take(), "complete reward");
}

/// A course that belongs to a mission has a clock of its own.
TEST_F(missions, keepTheirWordsBesideTheClockOfACourse) {
    make();
    const auto course = build(
            R"({ "name": "course", "waypointPlayerPathSystem": { "useTimer": true, "timerSpeed": 1, "secondsToComplete": 9, "wayPoints": [ { "point": "." } ] } })")
                                ->get<waypointPlayerPathSystem>();
    course->setCurrentUser(body);
    course->resetPath();
    EXPECT_EQ(onScreen("Objective Info", "Objective Name Text"), "Work 0");
    its->addSubObjectiveComplete("a");
    seconds(2.1f);
    EXPECT_EQ(onScreen("Timer", "Timer Text"), "00:06");
    EXPECT_EQ(onScreen("Objective Info", "Objective Description Text"), "Now b (1/2)");
}

TEST_F(missions, runOutOfTimeAlikeAtAnyRate) {
    atAllRates([&] {
        make(R"(, "useTimeLimit": true, "timerSpeed": 2, "secondsToComplete": 5)");
        EXPECT_EQ(onScreen("Timer", "Timer Text"), "00:05");
        seconds(2.1f);
        EXPECT_EQ(onScreen("Timer", "Timer Text"), "00:00");
        seconds(0.5f);
        EXPECT_EQ(ear->take(), "failed");
        EXPECT_EQ(onScreen("Timer", "Timer Text"), "");
    });
}

/// Two coins, whichever comes first.
TEST_F(missions, countStepsOfOneName) {
    make();
    its->stopObjective(), ear->take();
    its->objectiveInfoList[1]->Name = "a";
    its->startObjective();
    its->addSubObjectiveComplete("a");
    EXPECT_EQ(ear->take(), "");
    its->addSubObjectiveComplete("a");
    EXPECT_EQ(ear->take(), "complete");
}

/// A lap of a race leads into the next one.
TEST_F(missions, beginAnewFromTheirLastStep) {
    make();
    auto& last = *its->objectiveInfoList[1];
    last.useEventOnSubObjectiveComplete =
            last.eventOnSubObjectiveComplete.bind(its, "stopObjective") && last.eventOnSubObjectiveComplete.bind(its, "startObjective");
    for (int lap = 0; lap < 2; ++lap) {
        its->addSubObjectiveComplete("a"), its->addSubObjectiveComplete("b");
        EXPECT_EQ(ear->take(), "failed");
        EXPECT_TRUE(its->isObjectiveInProcess());
    }
}

TEST_F(missions, goOnFromWhatASaveKnows) {
    make();
    its->stopObjective(), ear->take();
    its->setSubObjectiveCompleteListState({true});  // an old save knows fewer steps
    its->resumeObjective();
    EXPECT_EQ(its->currentSubObjectiveIndex, 1);
    its->addSubObjectiveComplete("b");
    EXPECT_EQ(ear->take(), "complete");
}

TEST_F(missions, areAcceptedAtABoardWhichLetsGo) {
    makePlayer("character",
            R"({ "name": "board", "localPosition": [0, 0, 1.2], "tag": "device", "boxCollider": { "isTrigger": true, "size": [3, 3, 3] }, "deviceStringAction": {},
        "electronicDevice": { "useOnlyForTrigger": true, "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "call": "objectiveStationSystem.setCurrentPlayer" } ], "functionToUseDevice": [ { "call": "activateObjectiveStation" } ] }, "objectiveStationSystem": {},
        "children": [ { "name": "work", "objectiveEventSystem": { "generalObjectiveName": "Work", "canCancelPreviousMissionToStartNewOne": true, "objectiveInfoList": [ { "Name": "a" }, { "Name": "b" } ] } } ] })");
    const auto screen = part<objectiveStationUISystem>();
    const auto work = world().find("board/work")->get<objectiveEventSystem>();
    seconds(0.2f);
    tap(keyCode::E);
    ASSERT_TRUE(screen->menuOpened);
    EXPECT_EQ(screen->objectiveSlotInfoList.size(), 1u);
    screen->acceptMissionFromObjectiveStationPanel();
    EXPECT_TRUE(work->isObjectiveInProcess());
    work->addSubObjectiveComplete("a");
    screen->onlyActiveNewMissionIfNoPreviousInProcess = false;
    screen->acceptMissionFromObjectiveStationPanel();  // twice is once
    EXPECT_EQ(work->currentSubObjectiveIndex, 1);
    screen->openOrCloseObjectiveStationMenuByButton();
    frames(5);
    EXPECT_FALSE(screen->menuOpened);
    const vector3 before = body->transform.position();
    hold({keyCode::S}, 1);
    EXPECT_GT(distance(before, body->transform.position()), 0.5f);  // he walks on
}

/// Its last step was done just before the game was saved.
TEST_F(missions, areCompleteWhenASaveKnowsAllSteps) {
    make();
    its->stopObjective(), ear->take();
    its->setSubObjectiveCompleteListState({true, true});
    its->resumeObjective();
    frames(2);
    EXPECT_EQ(ear->take(), "complete");
}

TEST_F(missions, failOnlyWhileTheyRun) {
    make();
    its->stopObjective(), its->stopObjective();
    EXPECT_EQ(ear->take(), "failed");
}

/// He knows that he gave it up.
TEST_F(missions, areGivenUpWithoutASound) {
    make(R"(, "useSoundOnObjectiveNotComplete": true, "soundOnObjectiveNotComplete": "sounds/click.ogg")");
    const auto log = part<objectiveLogSystem>();
    log->showObjectiveInformation(log->objectiveSlotInfoList.front()->objectiveSlotSceneObject);
    log->cancelObjective();
    EXPECT_FALSE(its->mainAudioSource->isPlaying());
    EXPECT_EQ(ear->take(), "failed");
    its->startObjective(), its->stopObjective();
    EXPECT_TRUE(its->mainAudioSource->isPlaying());
}

TEST_F(missions, makeRoomForOneThatWantsIt) {
    make();
    const auto second = add("", 1), third = add(R"(, "canCancelPreviousMissionToStartNewOne": true)", 2);
    second->startObjective();
    second->addSubObjectiveComplete("a"), second->addSubObjectiveComplete("b");
    third->startObjective();
    EXPECT_FALSE(its->isObjectiveInProcess());  // begun before the second, it still ran
}

TEST_F(missions, payWhoeverCameForTheOneWhoDidThem) {
    make();
    its->addSubObjectiveComplete("a"), its->addSubObjectiveComplete("b"), ear->take();
    world().destroyNow(player);
    build(R"({ "name": "again", "template": "character" })");
    frames(2);
    const auto screen = world().find("again/body")->get<objectiveStationUISystem>();
    screen->useCharacterObjectivePanel = true;
    screen->currentObjectiveInfo = std::make_shared<objectiveStationSystem::objectiveInfo>(objectiveStationSystem::objectiveInfo{"", its});
    screen->getMissionRewardFromCharacterObjectivePanel();
    EXPECT_EQ(ear->take(), "reward");
    EXPECT_EQ(its->currentPlayer, world().find("again/body"));
}

TEST_F(missions, ofTheVillageCanBeDone) {
    makePlayer("character", R"({ "template": "playground/village/tasks", "localPosition": [0, 0, 30] })");
    const auto feet = world().find("tasks/board/feet")->get<objectiveEventSystem>();
    const auto course = world().find("tasks/course")->get<waypointPlayerPathSystem>();
    frames(3);
    world().find("tasks/board")->get<electronicDevice>()->setCurrentUser(body);
    feet->setCurrentPlayer(body);
    for (int round = 0; round < 2; ++round) {
        feet->startObjective();
        EXPECT_TRUE(course->pathActive);
        feet->stopObjective();
        EXPECT_FALSE(course->pathActive);  // its time runs no further
    }
    feet->startObjective();
    for (const auto& ring : std::vector(course->wayPoints)) course->pointReached(ring->point);
    EXPECT_TRUE(feet->isObjectiveComplete());
}

TEST_F(missions, whatIsCollectedIsGoneUntilTheyBeginAnew) {
    makePlayer("character", R"({ "template": "playground/village/tasks", "localPosition": [0, 0, 30] })");
    const auto jars = world().find("tasks/board/jars")->get<objectiveEventSystem>();
    frames(3);
    jars->setCurrentPlayer(body);
    jars->startObjective();
    const auto red = world().find("tasks/jars/red");
    EXPECT_TRUE(red->isActiveInScene());
    jars->addSubObjectiveComplete("red");
    EXPECT_FALSE(red->isActiveInScene());
    EXPECT_TRUE(world().find("tasks/jars/green")->isActiveInScene());
    jars->addSubObjectiveComplete("blue");  // out of order
    EXPECT_FALSE(jars->isObjectiveInProcess());
    jars->startObjective();
    EXPECT_TRUE(red->isActiveInScene());
}

TEST_F(missions, canBeginAnewRightWhereTheyFailed) {
    makePlayer("character", R"({ "template": "playground/village/tasks", "localPosition": [0, 0, 30] })");
    const auto jars = world().find("tasks/board/jars")->get<objectiveEventSystem>();
    const auto walkTo = [&](const char* jar) {
        body->transform.setPosition(world().find(std::string("tasks/jars/") + jar)->transform.position()), frames(5);
    };
    frames(3);
    jars->setCurrentPlayer(body);
    jars->startObjective();
    walkTo("blue");  // out of order
    EXPECT_FALSE(jars->isObjectiveInProcess());
    jars->startObjective();
    frames(5);
    EXPECT_TRUE(jars->isObjectiveInProcess());
    for (const char* jar : {"red", "green", "red", "blue"}) {  // back over where it was on the way
        walkTo(jar);
        body->transform.setPosition({0, 0, 0}), frames(5);
        EXPECT_TRUE(jars->isObjectiveInProcess() || jars->isObjectiveComplete()) << jar;
    }
    EXPECT_TRUE(jars->isObjectiveComplete());
    walkTo("green");
    EXPECT_TRUE(jars->isObjectiveComplete());
}

/// He has changed to another character, who finishes it.
TEST_F(missions, goOverToWhoIsPlayedNow) {
    make();
    build(R"({ "name": "second", "template": "character", "localPosition": [3, 0, 0] })");
    frames(2);
    const auto heir = world().find("second/body");
    its->setCurrentPlayer(heir);
    EXPECT_EQ(its->currentPlayer, body);  // not while the first one is there
    const auto before = part<objectiveLogSystem>(), after = heir->get<objectiveLogSystem>();
    player->setActive(false);
    its->setCurrentPlayer(heir);
    EXPECT_TRUE(!before->isObjectiveInProcess() && after->isObjectiveInProcess());
    EXPECT_EQ(heir->get<playerComponentsManager>()
                      ->gameInfoHudManager->getHudElement("Objective Info", "Objective Name Text")
                      ->get<uiText>()
                      ->text(),
            "Work 0");
    its->addSubObjectiveComplete("a"), its->addSubObjectiveComplete("b");
    ASSERT_EQ(after->objectiveSlotInfoList.size(), 1u);
    EXPECT_TRUE(after->objectiveSlotInfoList.front()->missionComplete);
}

TEST_F(missions, boardsServeOneAfterTheOther) {
    makePlayer("character",
            R"({ "name": "board", "localPosition": [0, 0, 1.2], "tag": "device", "boxCollider": { "isTrigger": true, "size": [4, 4, 4] }, "deviceStringAction": {},
        "electronicDevice": { "useOnlyForTrigger": true, "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "call": "objectiveStationSystem.setCurrentPlayer" } ], "functionToUseDevice": [ { "call": "activateObjectiveStation" } ] }, "objectiveStationSystem": {},
        "children": [ { "name": "work", "objectiveEventSystem": { "generalObjectiveName": "Work", "objectiveInfoList": [ { "Name": "a" }, { "Name": "b" } ] } } ] }, { "name": "second", "template": "character", "localPosition": [1, 0, 0] })");
    const auto one = part<objectiveStationUISystem>(), two = world().find("second")->getBelow<objectiveStationUISystem>(true);
    const auto hands = [](const ref<objectiveStationUISystem>& who) { return who->object().get<usingDevicesSystem>(); };
    seconds(0.3f);
    hands(one)->useDevice();
    frames(2);
    ASSERT_TRUE(one->menuOpened);
    hands(two)->useDevice();
    frames(2);
    EXPECT_TRUE(one->menuOpened && !two->menuOpened);
    one->object().get<health>()->killByButton();
    frames(3);
    EXPECT_FALSE(one->menuOpened);
    hands(two)->useDevice();
    frames(2);
    EXPECT_TRUE(two->menuOpened);
    two->acceptMissionFromObjectiveStationPanel();
    EXPECT_EQ(world().find("board/work")->get<objectiveEventSystem>()->currentPlayer, world().find("second/body"));
    world().destroy(world().find("board"));
    frames(3);
    EXPECT_FALSE(two->menuOpened);
}

static const char* const dailyBoard =
        R"({ "objectiveStationSystem": { "maxDailyMissions": 1, "missionsList": ["one", "two", "three"] }, "children": [ { "name": "one", "objectiveEventSystem": {} }, { "name": "two", "objectiveEventSystem": {} }, { "name": "three", "objectiveEventSystem": {} } ] })";

/// Nobody could be paid for them.
TEST_F(missions, acceptedOnADayAreOnTheBoardOfALoadedGame) {
    for (int tries = 0; tries < 5; ++tries) {
        const auto board = build(dailyBoard)->get<objectiveStationSystem>();
        const auto paid = board->missionsList[0]->get<objectiveEventSystem>(),
                   accepted = board->missionsList[1]->get<objectiveEventSystem>();
        for (const auto& mission : {paid, accepted}) mission->setMissionAcceptedState(true);  // as loading does
        paid->setRewardsObtanedState(true);
        board->getActiveMissionsSystemInParent();
        ASSERT_EQ(board->objectiveInfoList.size(), 2u);
        EXPECT_EQ(board->objectiveInfoList[0]->mainObjectiveEventSystem, accepted);
        EXPECT_NE(board->objectiveInfoList[1]->mainObjectiveEventSystem, paid);
        world().clear(true);
    }
}

TEST_F(missions, drawnForADayStayUntilTheyArePaid) {
    const auto board = build(dailyBoard)->get<objectiveStationSystem>();
    board->missionsList.pop_back();
    board->getActiveMissionsSystemInParent();
    const auto accepted = board->objectiveInfoList[0]->mainObjectiveEventSystem;
    accepted->setMissionAcceptedState(true);
    board->getActiveMissionsSystemInParent();
    EXPECT_EQ(board->objectiveInfoList.size(), 2u);
    accepted->setRewardsObtanedState(true);
    board->getActiveMissionsSystemInParent();
    EXPECT_TRUE(board->objectiveInfoList.empty());
}

/// The first was done and paid before the game was saved.
TEST_F(missions, areOfferedOneAfterTheOtherInALoadedGame) {
    makePlayer("character", R"({ "name": "woman", "objectiveStationSystem": { "useCharacterObjectivePanel": true }, "children": [
        { "name": "first", "objectiveEventSystem": { "generalObjectiveName": "First", "objectiveComplete": true, "rewardsObtained": true, "objectiveInfoList": [ { "Name": "a" } ] } },
        { "name": "second", "objectiveEventSystem": { "missionID": 1, "generalObjectiveName": "Second", "objectiveInfoList": [ { "Name": "a" } ] } } ] })");
    seconds(0.3f);
    const auto woman = world().find("woman")->get<objectiveStationSystem>();
    woman->checkMissionsState();  // as loading does
    woman->setCurrentPlayer(body);
    woman->activateObjectiveStation();
    const auto screen = part<objectiveStationUISystem>();
    ASSERT_TRUE(screen->menuOpened);
    EXPECT_EQ(screen->characterObjectiveNameText->text(), "Second");
    screen->pauseManager->setTimeScale(0);  // as menus may
    screen->acceptMissionFromCharacterObjectivePanel();
    seconds(1.2f);
    EXPECT_FALSE(screen->menuOpened);
}

/// The second took the first one's place, which never began.
TEST_F(missions, acceptedWithADelayBeginEachOnce) {
    const auto woman = [](const std::string& name) {
        return "{ \"name\": \"" + name
                + R"(", "objectiveStationSystem": { "useCharacterObjectivePanel": true, "useDelayToStartMission": true, "delayToStartMission": 4 }, "children": [
            { "name": "work", "witness": {}, "objectiveEventSystem": { "canCancelPreviousMissionToStartNewOne": true, "useEventOnObjectiveStart": true, "eventOnObjectiveStart": [ { "call": "hear", "with": "begun" } ], "objectiveInfoList": [ { "Name": "a" }, { "Name": "b" } ] } } ] })";
    };
    makePlayer("character", woman("one") + ", " + woman("two"));
    seconds(0.3f);
    const auto screen = part<objectiveStationUISystem>();
    screen->onlyActiveNewMissionIfNoPreviousInProcess = false;
    for (const char* name : {"one", "one", "two"}) {
        const auto station = world().find(name)->get<objectiveStationSystem>();
        station->setCurrentPlayer(body);
        station->activateObjectiveStation();
        frames(2);
        screen->acceptMissionFromCharacterObjectivePanel();
        frames(2);
        station->activateObjectiveStation();
        seconds(0.5f);
    }
    seconds(4);
    for (const char* work : {"one/work", "two/work"}) EXPECT_EQ(world().find(work)->get<witness>()->take(), "begun") << work;
}

TEST_F(missions, markAgainAStepTakenBack) {
    for (const std::string way : {R"("enableAllMapObjectInformationAtOnce": true)",
                 R"("enableAllMapObjectInformationOnTime": true, "timeToEnableAllMapObjectInformation": 0.5)"}) {
        SCOPED_TRACE(way);
        makePlayer("character",
                R"({ "name": "one", "template": "map/goal", "localPosition": [0, 0, 20] }, { "name": "two", "template": "map/goal", "localPosition": [9, 0, 20] }, { "name": "three", "template": "map/goal", "localPosition": [9, 0, 30] },
            { "name": "work", "objectiveEventSystem": { )"
                        + way
                        + R"(, "objectiveInfoList": [ { "Name": "a", "useMapObjectInformation": true, "currentMapObjectInformation": "../one" },
                { "Name": "b", "useMapObjectInformation": true, "currentMapObjectInformation": "../two" }, { "Name": "c", "useMapObjectInformation": true, "currentMapObjectInformation": "../three" } ] } })");
        const auto work = world().find("work")->get<objectiveEventSystem>();
        work->setCurrentPlayer(body);
        work->startObjective();
        seconds(1);
        work->addSubObjectiveComplete("a");
        work->removeSubObjectiveComplete("a");
        for (const char* goal : {"one", "two", "three"})
            EXPECT_FALSE(world().find(goal)->get<mapObjectInformation>()->mapObjectRemoved) << goal;
        world().clear(true);
    }
}

TEST_F(missions, markWhatTheirWordsSayAlsoPastAnOpenStep) {
    makePlayer("character",
            R"({ "name": "one", "template": "map/goal", "localPosition": [0, 0, 20] }, { "name": "three", "template": "map/goal", "localPosition": [9, 0, 30] },
        { "name": "work", "objectiveEventSystem": { "objectiveInfoList": [ { "Name": "a", "useMapObjectInformation": true, "currentMapObjectInformation": "../one" }, { "Name": "b" }, { "Name": "c", "useMapObjectInformation": true, "currentMapObjectInformation": "../three" } ] } })");
    const auto work = world().find("work")->get<objectiveEventSystem>();
    const auto isMarked = [](const char* goal) { return !world().find(goal)->get<mapObjectInformation>()->mapObjectRemoved; };
    work->setCurrentPlayer(body);
    work->startObjective();
    EXPECT_TRUE(isMarked("one"));
    work->addSubObjectiveComplete("b");
    EXPECT_FALSE(isMarked("one"));
    EXPECT_TRUE(isMarked("three"));
    work->addSubObjectiveComplete("c");
    EXPECT_TRUE(isMarked("one"));
    EXPECT_FALSE(isMarked("three"));
}

TEST_F(missions, runOutOfTimeThoughNobodySaysHowFastItGoes) {
    make(R"(, "useTimeLimit": true, "secondsToComplete": 2)");
    seconds(4);
    EXPECT_EQ(ear->take(), "failed");
}

TEST_F(missions, sayWhatIsNextAlsoOnceTheirWordsWereHidden) {
    make(R"(, "hideObjectivePanelsAfterXTime": true, "timeToHideObjectivePanel": 1)");
    seconds(2);
    EXPECT_EQ(onScreen("Objective Info", "Objective Description Text"), "");
    its->addSubObjectiveComplete("a");
    EXPECT_EQ(onScreen("Objective Info", "Objective Description Text"), "Now b (1/2)");
}

/// Two guards stand in one camp, or two missions end there.
TEST_F(missions, markAPlaceAsLongAsSomethingIsToBeDoneThere) {
    const std::string there = R"("useMapObjectInformation": true, "currentMapObjectInformation": "../camp" })";

    const struct {
        const char* name;
        std::string steps, others;
    } cases[] = {{"two steps", R"({ "Name": "a", )" + there + R"(, { "Name": "b", )" + there, R"({ "Name": "x" })"},
            {"two missions", R"({ "Name": "a", )" + there + R"(, { "Name": "b" })", R"({ "Name": "x", )" + there}};

    for (const auto& [name, steps, others] : cases) {
        SCOPED_TRACE(name);
        makePlayer("character",
                R"({ "name": "camp", "template": "map/goal", "localPosition": [0, 0, 20] }, { "name": "work", "objectiveEventSystem": { "enableAllMapObjectInformationAtOnce": true, "objectiveInfoList": [ )"
                        + steps + R"( ] } },
            { "name": "other", "objectiveEventSystem": { "missionID": 1, "objectiveInfoList": [ )"
                        + others + " ] } }");
        for (const char* mission : {"work", "other"})
            world().find(mission)->get<objectiveEventSystem>()->setCurrentPlayer(body),
                    world().find(mission)->get<objectiveEventSystem>()->startObjective();
        world().find("work")->get<objectiveEventSystem>()->addSubObjectiveComplete("a");
        EXPECT_FALSE(world().find("camp")->get<mapObjectInformation>()->mapObjectRemoved);
        world().clear(true);
    }
}
