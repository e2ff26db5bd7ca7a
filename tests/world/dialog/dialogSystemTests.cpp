#include "world/dialog/dialogSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/animation/animator.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiScrollView.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"

class talks : public playerScene {
protected:
    ref<dialogSystem> its;
    ref<dialogContentSystem> smith;

    /// Somebody to talk to, right before the player: his first conversation is this.
    void meet(const std::string& conversation, const std::string& his = "") {
        makePlayer("character",
                R"({ "name": "smith", "localPosition": [0, 0, 1.2], "tag": "device", "witness": {}, "boxCollider": { "isTrigger": true, "size": [3, 3, 3] }, "deviceStringAction": {},
            "electronicDevice": { "useOnlyForTrigger": true, "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "call": "dialogContentSystem.setCurrentPlayer" } ], "functionToUseDevice": [ { "call": "activateDialog" } ] },
            "dialogContentSystem": { "useEventsOnStartEndDialog": true, "eventOnStartDialog": [ { "call": "hear", "with": "hello" } ], "eventOnEndDialog": [ { "call": "hear", "with": "bye" } ], "completeDialogInfoList": [ )"
                        + conversation
                        + R"(, { "Name": "second", "dialogInfoList": [ { "dialogContent": "Again?", "isEndOfDialog": true } ] } ] } })",
                his);
        its = part<dialogSystem>();
        smith = world().find("smith")->get<dialogContentSystem>();
        seconds(0.2f);
        tap(keyCode::E);
    }

    std::string line() const { return its->mainLineText->text(); }

    std::string heard() { return smith->object().get<witness>()->take(); }

    void expectHeIsFree() {
        frames(5);
        EXPECT_FALSE(its->dialogActive || its->dialogPanel->isActive() || its->simpleDialogContent->isActive());
        const vector3 before = body->transform.position();
        hold({keyCode::S}, 1);
        EXPECT_GT(distance(before, body->transform.position()), 0.5f);
    }
};

static const char* const questions = R"({ "dialogInfoList": [
    { "dialogContent": "Strong?", "useNexLineButton": false, "dialogLineInfoList": [ { "dialogLineContent": "Yes", "dialogInfoIDToActivate": 1, "useStatToShowLine": true, "statName": "Level", "statIsAmount": true, "minStateValue": 3 }, { "dialogLineContent": "No", "dialogInfoIDToActivate": 2 } ] },
    { "dialogContent": "Good", "isEndOfDialog": true, "setNextCompleteDialogID": true }, { "dialogContent": "Pity", "isEndOfDialog": true } ] })";

TEST_F(talks, goByWhatOneAnswersAndIs) {
    meet(questions);
    EXPECT_EQ(line(), "Strong?");
    EXPECT_EQ(its->dialogPanelInfoList[0]->dialogOptionText->text(), "Yes (Level -> 3 )");
    its->setDialogContentAnswer(its->dialogPanelInfoList[0]->dialogOptionButton);
    EXPECT_EQ(line(), "Strong?");  // he isn't
    part<playerStatsSystem>()->updateStatValue("Level", 3);
    its->updateDialogContent();
    its->setDialogContentAnswer(its->dialogPanelInfoList[0]->dialogOptionButton);
    EXPECT_EQ(line(), "Good");
    its->closeDialog();
    EXPECT_EQ(smith->currentDialogIndex, 1);
    EXPECT_EQ(heard(), "hello bye");
    expectHeIsFree();
}

TEST_F(talks, areAnsweredByKeys) {
    for (const auto& keys : {std::vector{keyCode::Alpha2}, std::vector{keyCode::DownArrow, keyCode::DownArrow, keyCode::Return}}) {
        meet(questions);
        for (const keyCode key : keys) tap(key), seconds(0.1f);
        EXPECT_EQ(line(), "Pity");
        world().clear(true);
    }
}

TEST_F(talks, numberTheAnswersThatAreLeft) {
    meet(R"({ "dialogInfoList": [ { "dialogContent": "Ask", "useNexLineButton": false, "dialogLineInfoList": [ { "dialogLineContent": "This", "dialogInfoIDToActivate": 0 }, { "dialogLineContent": "That", "dialogInfoIDToActivate": 0, "disableLineAfterSelect": true }, { "dialogLineContent": "No more", "dialogInfoIDToActivate": 1 } ] },
        { "dialogContent": "Well", "isEndOfDialog": true } ] })");
    hands.tap(keyCode::Alpha2), frames(1);
    EXPECT_TRUE(its->pauseManager->object().get<soundSource>()->isPlaying()) << "heard like one that is clicked";
    seconds(0.1f);
    EXPECT_EQ(its->dialogPanelInfoList[2]->dialogOptionSceneObject->transform.find("number")->object().get<uiText>()->text(), "2");
    tap(keyCode::Alpha2), seconds(0.1f);
    EXPECT_EQ(line(), "Well");
}

TEST_F(talks, letGoHoweverTheyEnd) {
    const std::pair<const char*, std::function<void()>> ends[] = {{"he leaves", [&] { its->closeDialog(); }},
            {"the smith is gone", [&] { world().destroy(&smith->object()); }},
            {"the smith sleeps", [&] { smith->object().setActive(false); }},
            {"another begins", [&] {
                 const auto other = build(
                         R"({ "dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "dialogContent": "Hey", "isEndOfDialog": true } ] } ] } })")
                                            ->get<dialogContentSystem>();
                 other->setCurrentPlayer(body), other->activateDialog();
                 EXPECT_EQ(line(), "Hey");
                 its->closeDialog();
             }}};
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        meet(questions);
        ASSERT_TRUE(its->dialogActive);
        end();
        expectHeIsFree();
        world().clear(true);
    }
}

TEST_F(talks, typeSubtitlesWhileOneWalksOn) {
    atAllRates([&] {
        meet(R"({ "playDialogWithoutPausingPlayerActions": true, "showDialogLineLetterByLetter": true, "dialogLineLetterSpeed": 0.1, "dialogInfoList": [ { "dialogOwnerName": "Child", "dialogContent": "Hello there", "delayToShowNextDialogLine": 2 }, { "dialogOwnerName": "Child", "dialogContent": "Bye", "delayToShowNextDialogLine": 1 } ] })");
        seconds(0.45f);
        EXPECT_NEAR(its->simpleDialogText->text().size(), std::string("Child: Hello").size(), 1.5);
        seconds(1);
        EXPECT_EQ(its->simpleDialogText->text(), "Child: Hello there");
        seconds(0.9f);
        EXPECT_TRUE(its->simpleDialogText->text().starts_with("Child: B")) << its->simpleDialogText->text();
        seconds(2);
        EXPECT_EQ(heard(), "hello bye");
        expectHeIsFree();
    });
}

TEST_F(talks, mayBeEndedByTheirOwnLines) {
    const std::string line =
            R"("dialogInfoList": [ { "dialogContent": "Off, you", "eventOnDialog": [ { "on": "../player/body", "call": "dialogSystem.closeDialog" } ] } ] })";
    const std::string kinds[] = {"{ ", R"({ "playDialogWithoutPausingPlayerActions": true, "pausePlayerActionsInput": true, )",
            R"({ "playDialogWithoutPausingPlayerActions": true, "pausePlayerActionsInput": true, "showDialogLineWordByWord": true, )",
            R"({ "playDialogWithoutPausingPlayerActions": true, "pausePlayerActionsInput": true, "showDialogLineLetterByLetter": true, "playDialogsAutomatically": false, )"};
    for (const auto& kind : kinds) {
        SCOPED_TRACE(kind);
        meet(kind + line,
                R"("children": [ { "name": "body", "witness": {}, "dialogSystem": { "eventOnPausePlayerActionsInput": [ { "call": "hear", "with": "paused" } ], "eventOnResumePlayerActionsInput": [ { "call": "hear", "with": "resumed" } ] } } ])");
        EXPECT_EQ(heard(), "hello bye");
        EXPECT_EQ(body->get<witness>()->take(), "");  // so nothing had to be paused
        expectHeIsFree();
        world().clear(true);
    }
}

TEST_F(talks, sayEachLineOnceHoweverImpatientOneIs) {
    std::string lines;
    for (const std::string number : {"1", "2", "3", "4"})
        lines += (lines.empty() ? "" : ", ") + std::string(R"({ "dialogContent": "Line )") + number
                + R"(", "delayToShowThisDialogLine": 1, "delayToShowNextDialogLine": 1, "eventOnDialog": [ { "on": "../smith", "call": "hear", "with": ")"
                + number + "\" } ] }";
    for (const std::string kind : {"", R"("showDialogLineLetterByLetter": true, )"})
        for (const float after : {0.6f, 1.3f}) {
            SCOPED_TRACE(kind + toText(after));
            meet(R"({ "playDialogWithoutPausingPlayerActions": true, )" + kind + "\"dialogInfoList\": [ " + lines + " ] }");
            seconds(after);
            for (int i = 0; i < 12; ++i) its->inputPlayNextDialogWioutPausingPlayer(), seconds(0.4f);
            seconds(8);
            EXPECT_EQ(heard(), "hello 1 2 3 4 bye");
            world().clear(true);
        }
}

/// Whoever presses on through them presses once too often.
TEST_F(talks, areNotBegunAnewByOnePressTooMany) {
    meet(R"({ "dialogInfoList": [ { "dialogContent": "Bye", "isEndOfDialog": true } ] })");
    seconds(0.5f), tap(keyCode::E), seconds(0.1f);
    ASSERT_FALSE(its->dialogActive);
    tap(keyCode::E);
    EXPECT_FALSE(its->dialogActive);
    seconds(0.4f), tap(keyCode::E);
    EXPECT_TRUE(its->dialogActive);
}

TEST_F(talks, thatMoveTheViewLeaveItToWhoPressesOnceTooOften) {
    makePlayer("character",
            R"({ "localPosition": [0, 0, 1.2], "tag": "device", "boxCollider": { "isTrigger": true, "size": [3, 3, 3] }, "deviceStringAction": {}, "children": [ { "name": "view", "localPosition": [0, 1.6, -0.8] } ],
        "moveCameraToDevice": { "cameraPosition": "view" }, "electronicDevice": { "useMoveCameraToDevice": true, "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "call": "dialogContentSystem.setCurrentPlayer" } ], "functionToUseDevice": [ { "call": "activateDialog" } ] },
        "dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "dialogContent": "Bye", "isEndOfDialog": true } ] } ] } })");
    its = part<dialogSystem>();
    seconds(0.2f), tap(keyCode::E), seconds(1);
    ASSERT_TRUE(its->dialogActive);
    for (int i = 0; i < 2; ++i) tap(keyCode::E), seconds(0.2f);
    seconds(1);
    expectHeIsFree();
}

TEST_F(talks, areGoneOnWithByTheirOwnEvents) {
    meet(R"({ "dialogInfoList": [ { "dialogContent": "Bye", "isEndOfDialog": true, "setNextCompleteDialogID": true, "activateWhenDialogClosed": true, "eventOnDialog": [ { "call": "electronicDevice.activateDevice" } ] } ] })");
    seconds(0.5f), tap(keyCode::E);
    EXPECT_EQ(line(), "Again?");
}

TEST_F(talks, endWhenNobodyCanGoOn) {
    meet(R"({ "playDialogWithoutPausingPlayerActions": true, "pausePlayerMovementInput": true, "playDialogsAutomatically": false, "canUseInputToSetNextDialog": false, "dialogInfoList": [ { "dialogContent": "Wait", "delayToShowNextDialogLine": 1 } ] })");
    seconds(1.5f);
    expectHeIsFree();
}

TEST_F(talks, endWithTheLifeOfWhoListens) {
    makePlayer("character",
            R"({ "name": "voice", "dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "dialogContent": "Hey", "isEndOfDialog": true } ] } ] } })");
    its = part<dialogSystem>();
    const auto voice = world().find("voice")->get<dialogContentSystem>();
    voice->setCurrentPlayer(body), voice->activateDialog();
    ASSERT_TRUE(its->dialogActive);
    body->get<health>()->killByButton();
    frames(3);
    EXPECT_FALSE(its->dialogActive || its->dialogPanel->isActive());
}

/// Its last line pays, and he is knocked down before he has taken leave.
TEST_F(talks, areOverWithTheirLastLine) {
    meet(questions);
    part<playerStatsSystem>()->updateStatValue("Level", 3);
    its->updateDialogContent();
    its->setDialogContentAnswer(its->dialogPanelInfoList[0]->dialogOptionButton);
    EXPECT_EQ(line(), "Good");
    body->get<health>()->killByButton();
    frames(3);
    EXPECT_EQ(smith->currentDialogIndex, 1);
}

TEST_F(talks, goOnByEitherEnter) {
    for (const keyCode enter : {keyCode::Return, keyCode::KeypadEnter}) {
        meet(R"({ "dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two" } ] })");
        for (int i = 0; i < 2; ++i) seconds(0.7f), tap(enter);  // it is chosen, then pressed
        EXPECT_EQ(line(), "Two") << keyName(enter);
        world().clear(true);
    }
}

/// The same key goes on, takes leave, and begins the next talk.
TEST_F(talks, areLedByTheKeyForUse) {
    for (const std::string kind : {"", R"("playDialogWithoutPausingPlayerActions": true, )"}) {
        SCOPED_TRACE(kind);
        meet("{ " + kind
                + R"("dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two", "isEndOfDialog": true, "setNextCompleteDialogID": true } ] })");
        for (int i = 0; i < 2; ++i) seconds(0.6f), tap(keyCode::E);
        frames(5);
        EXPECT_FALSE(its->dialogActive);
        EXPECT_EQ(heard(), "hello bye");
        seconds(0.6f);
        tap(keyCode::E);
        EXPECT_TRUE(its->dialogActive);
        EXPECT_EQ(line(), "Again?");
        seconds(0.6f);
        tap(keyCode::E);
        EXPECT_EQ(heard(), "hello bye");
        expectHeIsFree();
        world().clear(true);
    }
}

TEST_F(talks, needNoChoiceWhereOneAnswerIsLeft) {
    meet(R"({ "dialogInfoList": [
        { "dialogContent": "Well?", "useNexLineButton": false, "dialogLineInfoList": [ { "dialogLineContent": "How?", "dialogInfoIDToActivate": 0, "disableLineAfterSelect": true }, { "dialogLineContent": "Yes", "dialogInfoIDToActivate": 1 } ] },
        { "dialogContent": "Good", "isEndOfDialog": true } ] })");
    seconds(0.6f), tap(keyCode::E);
    EXPECT_EQ(line(), "Well?");
    its->setDialogContentAnswer(its->dialogPanelInfoList[0]->dialogOptionButton);
    seconds(0.6f), tap(keyCode::E);
    EXPECT_EQ(line(), "Good");
}

TEST_F(talks, areLeftByTheKeyForUseWhereNoAnswerMayBeGiven) {
    meet(R"({ "dialogInfoList": [ { "dialogContent": "Strong?", "useNexLineButton": false, "dialogLineInfoList": [ { "dialogLineContent": "Yes", "useStatToShowLine": true, "statName": "Level", "statIsAmount": true, "minStateValue": 3 } ] } ] })");
    seconds(0.6f), tap(keyCode::E);
    expectHeIsFree();
}

/// A zone has begun it; who stands by the talker goes on with the same key.
TEST_F(talks, goOnWhoeverBeganThem) {
    meet(R"({ "playDialogWithoutPausingPlayerActions": true, "playDialogsAutomatically": false, "dialogInfoList": [ { "dialogContent": "One", "eventOnDialog": [ { "on": "../smith", "call": "hear", "with": "1" } ] }, { "dialogContent": "Two", "eventOnDialog": [ { "on": "../smith", "call": "hear", "with": "2" } ] } ] })");
    its->closeDialog();
    seconds(0.6f);
    heard();
    const auto zone =
            build(R"({ "externalDialogTriggerSystem": { "mainDialogContentSystem": "../smith", "mainElectronicDevice": "../smith" } })")
                    ->get<externalDialogTriggerSystem>();
    zone->playerToConfigure = body;
    zone->activateDialog();
    for (int i = 0; i < 2; ++i) seconds(0.6f), tap(keyCode::E);
    EXPECT_EQ(heard(), "1 hello 2 bye");
    expectHeIsFree();
}

TEST_F(talks, areNotEndedByAnotherPlayer) {
    for (const std::string kind : {"", R"("stopDialogIfPlayerDistanceTooFar": true, "maxDistanceToStopDialog": 5, )",
                 R"("playDialogWithoutPausingPlayerActions": true, )"}) {
        SCOPED_TRACE(kind);
        meet("{ " + kind + R"("dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two", "isEndOfDialog": true } ] })");
        build(R"({ "name": "second", "template": "character", "localPosition": [1, 0, 0] })");
        seconds(0.3f);
        const auto other = world().find("second/body")->get<usingDevicesSystem>();
        for (int i = 0; i < 2; ++i) {
            other->useCurrentDevice(&smith->object());
            frames(3);
            EXPECT_TRUE(its->dialogActive);
            EXPECT_FALSE(other->object().get<dialogSystem>()->dialogActive);
        }
        its->closeDialog();
        frames(3);
        other->useCurrentDevice(&smith->object());
        EXPECT_TRUE(other->object().get<dialogSystem>()->dialogActive);  // his turn
        world().clear(true);
    }
}

/// Whoever is impatient has as long for the next line as anybody.
TEST_F(talks, giveEachSubtitleItsOwnTime) {
    meet(R"({ "playDialogWithoutPausingPlayerActions": true, "dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two", "delayToShowNextDialogLine": 3 }, { "dialogContent": "Three" } ] })");
    seconds(4.7f);
    its->inputPlayNextDialogWioutPausingPlayer();
    seconds(2.5f);
    EXPECT_EQ(its->simpleDialogText->text(), "Two");
    seconds(1);
    EXPECT_EQ(its->simpleDialogText->text(), "Three");
}

/// A line that stands there whole needs no key to be completed.
TEST_F(talks, goOnWithOneKeyOnceALineIsTyped) {
    meet(R"({ "playDialogWithoutPausingPlayerActions": true, "playDialogsAutomatically": false, "showDialogLineLetterByLetter": true, "dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two, and more" } ] })");
    seconds(1);
    EXPECT_EQ(its->simpleDialogText->text(), "One");
    for (int i = 0; i < 2; ++i) its->inputPlayNextDialogWioutPausingPlayer(), frames(3);
    EXPECT_EQ(its->simpleDialogText->text(), "Two, and more");
}

/// Unless the talk lets nobody complete its lines.
TEST_F(talks, goOnWithOneKeyWhileALineIsTyped) {
    meet(R"({ "playDialogWithoutPausingPlayerActions": true, "showFullDialogLineOnInputIfTextPartByPart": false, "showDialogLineWordByWord": true, "dialogInfoList": [ { "dialogContent": "One, two, three" }, { "dialogContent": "Four, five" } ] })");
    seconds(0.7f);
    EXPECT_EQ(its->simpleDialogText->text(), " One,  two,");
    its->inputPlayNextDialogWioutPausingPlayer(), frames(3);
    EXPECT_EQ(its->simpleDialogText->text(), " Four,");
    seconds(20);
    EXPECT_EQ(its->simpleDialogText->text(), "Four, five");  // from then on he says when it is over
    its->inputPlayNextDialogWioutPausingPlayer();
    expectHeIsFree();
}

/// An event may stop them at a line.
TEST_F(talks, goOnByHandOnceTheyAreStopped) {
    for (const std::string kind : {"", R"("showDialogLineWordByWord": true, )"}) {
        SCOPED_TRACE(kind);
        meet(R"({ "playDialogWithoutPausingPlayerActions": true, )" + kind
                + R"("dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two" } ] })");
        seconds(0.7f);
        its->stopPlayDialogWithoutPausingPlayerRoutine();
        for (const char* line : {"One", "Two"}) {
            seconds(11);
            EXPECT_EQ(its->simpleDialogText->text(), line);
            its->inputPlayNextDialogWioutPausingPlayer();
        }
        expectHeIsFree();
        world().clear(true);
    }
}

TEST_F(talks, areLedByHandFromALineOnThatSaysSo) {
    meet(R"({ "playDialogWithoutPausingPlayerActions": true, "dialogInfoList": [ { "dialogContent": "One", "eventOnDialog": [ { "on": "../player/body", "call": "playDialogWithoutPausingPlayerOneByOne" } ] }, { "dialogContent": "Two" } ] })");
    seconds(11);
    EXPECT_EQ(its->simpleDialogText->text(), "Two");
    its->inputPlayNextDialogWioutPausingPlayer();
    expectHeIsFree();
}

/// While he listens he may walk, but does nothing else, and bows when the talker asks him to.
TEST_F(talks, mayRestHandsAndMoveTheListener) {
    meet(R"({ "playDialogWithoutPausingPlayerActions": true, "pausePlayerActionsInput": true, "dialogInfoList": [ { "dialogContent": "Listen" }, { "dialogContent": "Roll!", "animationName": "Roll", "animationUsedOnPlayer": true, "delayToShowNextDialogLine": 1 } ] })");
    smith->useAnimations = true;
    const auto height = [&] {
        hands.press(keyCode::Space), seconds(0.3f), hands.release(keyCode::Space);
        const float reached = body->transform.position().y;
        seconds(1);
        return reached;
    };
    EXPECT_LT(height(), 0.2f);
    its->useAnimations = true;
    tap(keyCode::E);
    frames(3);
    EXPECT_TRUE(body->get<animator>()->isInState("Roll", 0));
    seconds(2);
    EXPECT_GT(height(), 0.2f);
}

TEST_F(talks, showTheFirstAnswersFirst) {
    std::string answers;
    for (int i = 0; i < 6; ++i) answers += std::string(i ? ", " : "") + R"({ "dialogLineContent": "Perhaps" })";
    meet(R"({ "dialogInfoList": [ { "dialogContent": "Well?", "dialogLineInfoList": [ )" + answers + " ] } ] }");
    frames(2);
    EXPECT_EQ(its->dialogOptionsScrollRect->verticalPosition(), 1);
}

/// He may walk off, and clicks on an answer: his fists rest all the same.
TEST_F(talks, endInNoBlow) {
    makePlayer("character",
            R"({ "name": "smith", "template": "npc/civilian", "localPosition": [0, 0, 1.2], "children": [ { "name": "talk", "new": true,
        "dialogContentSystem": { "completeDialogInfoList": [ { "stopDialogIfPlayerDistanceTooFar": true, "maxDistanceToStopDialog": 5, "dialogInfoList": [ { "dialogContent": "One" } ] } ] } } ] })");
    seconds(0.5f);
    its = part<dialogSystem>();
    const auto voice = world().find("smith/talk")->get<dialogContentSystem>();
    voice->setCurrentPlayer(body), voice->activateDialog();
    for (int i = 0; i < 2; ++i) seconds(0.4f), tap(keyCode::Mouse0);
    seconds(0.5f);
    EXPECT_TRUE(its->dialogActive);
    EXPECT_EQ(world().find("smith")->getBelow<health>(true)->healthAmount, 100);
    hold({keyCode::S}, 4);
    EXPECT_FALSE(its->dialogActive);
}

TEST_F(talks, leaveNoGestureBehind) {
    meet(R"({ "dialogInfoList": [ { "dialogContent": "Roll!", "animationName": "Roll", "animationUsedOnPlayer": true, "useDelayToDisableAnimation": true, "delayToDisableAnimation": 1 } ] })");
    its->closeDialog();
    smith->useAnimations = true;
    seconds(0.6f);
    tap(keyCode::E);
    EXPECT_TRUE(body->get<animator>()->getBool("Dialogue Active"));
    body->setActive(false), frames(3), body->setActive(true);
    seconds(2);
    EXPECT_FALSE(body->get<animator>()->getBool("Dialogue Active"));
}

TEST_F(talks, passOverNoLineOnAGamepad) {
    meet(R"({ "dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two" }, { "dialogContent": "Three" }, { "dialogContent": "Four" } ] })");
    its->closeDialog();
    hands.connectGamepad();
    seconds(2);
    tap(keyCode::Joystick1Button15);  // from now on he plays by it
    tap(keyCode::Joystick1Button2);
    seconds(1);
    ASSERT_TRUE(its->dialogActive);
    for (const char* next : {"Two", "Three", "Four"}) {
        tap(keyCode::Joystick1Button0);
        seconds(0.5f);
        EXPECT_EQ(line(), next);
    }
}

/// Whoever doesn't take leave properly has heard the last line all the same: it isn't said again.
TEST_F(talks, loseNothingThatTheirLastLineBrings) {
    const std::pair<const char*, std::function<void()>> ends[] = {
            {"he is called away", [&] { its->leave(smith); }}, {"he walks off", [&] { hold({keyCode::S}, 3); }}};
    for (const std::string kind : {"", R"("rewindLastDialogIfStopped": true, )", R"("playDialogWithoutPausingPlayerActions": true, )"})
        for (const auto& [name, end] : ends) {
            SCOPED_TRACE(kind + name);
            meet("{ " + kind
                    + R"("stopDialogIfPlayerDistanceTooFar": true, "maxDistanceToStopDialog": 3, "dialogInfoList": [ { "dialogContent": "Thank you!", "isEndOfDialog": true, "setNextCompleteDialogID": true, "activateWhenDialogClosed": true, "eventOnDialog": [ { "call": "hear", "with": "task" } ] } ] })");
            ASSERT_TRUE(its->dialogActive);
            end();
            ASSERT_FALSE(its->dialogActive);
            EXPECT_EQ(smith->currentDialogIndex, 1);
            EXPECT_EQ(heard(), "hello task bye");
            world().clear(true);
        }
}

TEST_F(talks, waitBehindAPause) {
    meet(R"({ "dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two" } ] })");
    seconds(1);
    part<menuPause>()->pauseGame();
    frames(3);
    ASSERT_TRUE(part<menuPause>()->gamePaused);
    tap(keyCode::E);
    EXPECT_EQ(line(), "One");
}

TEST_F(talks, areWhereTheyWereWhoeverShootsAtHim) {
    makePlayer("character", R"({ "name": "miller", "template": "talker", "localPosition": [0, 0, 5] })");
    const auto miller = world().find("miller"), hit = world().find("miller/body");
    for (int i = 0; i < 4; ++i) {
        hit->get<health>()->takeConstantDamage(5);
        seconds(0.3f);
        EXPECT_TRUE(miller->get<animator>()->isInState("Hit"));
        seconds(1);
    }
    EXPECT_LT(distance(miller->transform.position(), {0, 0, 5}), 0.01f);
}

TEST_F(talks, alignTheirOwnLinesOnly) {
    meet(R"({ "useCustomTextAnchorAndAligment": true, "textAnchor": "topRight", "dialogInfoList": [ { "dialogContent": "Hey", "isEndOfDialog": true, "setNextCompleteDialogID": true } ] })");
    const auto asked = its->mainLineText->alignment();
    its->closeDialog();
    seconds(0.6f), tap(keyCode::E);
    ASSERT_EQ(line(), "Again?");
    EXPECT_NE(its->mainLineText->alignment(), asked);
}

TEST_F(talks, moveWhoeverSpeaks) {
    makePlayer("character",
            R"({ "name": "miller", "template": "talker", "localPosition": [0, 0, 1.2], "dialogContentSystem": { "useAnimations": true, "completeDialogInfoList": [ { "dialogInfoList": [ { "dialogContent": "Ha!", "animationName": "Right", "isEndOfDialog": true } ] } ] } })");
    seconds(0.3f), tap(keyCode::E), frames(10);
    ASSERT_TRUE(part<dialogSystem>()->dialogActive);
    EXPECT_TRUE(world().find("miller")->get<animator>()->isInState("Right"));
}

TEST_F(talks, leaveTheCameraBehindHim) {  // it jumped into his head as he turned his back on somebody
    makePlayer("character", R"({ "name": "miller", "template": "talker", "localPosition": [0.2, 0, -1] })");
    seconds(1);
    EXPECT_LT(part<playerCamera>()->getCameraTransform()->position().z, -2);
}
