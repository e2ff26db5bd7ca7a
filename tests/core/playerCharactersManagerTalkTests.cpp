#include "abilities/stats/playerStatsSystem.h"
#include "core/playerCharactersManager.h"
#include "core/remoteEventActivator.h"
#include "damage/applyDamage.h"
#include "devices/core/usingDevicesSystem.h"
#include "npc/brain/friendListManager.h"
#include "online/MoneyManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/time/clock.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "world/dialog/dialogSystem.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/tutorials/playerTutorialSystem.h"

/// Two characters of one player, who goes over from one to the other.
class heirs : public testScene {
protected:
    scriptedInput hands;
    ref<playerCharactersManager> all;
    ref<sceneObject> first, second;

    void make(const std::string& kind = "", bool bothAreHere = true) {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" },
            { "name": "smith", "localPosition": [0, 0, 1.2], "tag": "device", "witness": {}, "boxCollider": { "isTrigger": true, "size": [3, 3, 3] }, "deviceStringAction": {},
            "electronicDevice": { "useOnlyForTrigger": true, "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "call": "dialogContentSystem.setCurrentPlayer" } ], "functionToUseDevice": [ { "call": "activateDialog" } ] },
            "dialogContentSystem": { "useEventsOnStartEndDialog": true, "eventOnStartDialog": [ { "call": "hear", "with": "hello" } ], "eventOnEndDialog": [ { "call": "hear", "with": "bye" } ], "completeDialogInfoList": [ { )"
                + kind + R"( "dialogInfoList": [ { "dialogContent": "One" }, { "dialogContent": "Two", "isEndOfDialog": true } ] } ] } },
            { "name": "lessons", "tutorialUISystem": { "tutorialInfoList": [ { "Name": "Lesson", "panelSceneObject": "a", "setCustomTimeScale": true, "customTimeScale": 0 }, { "Name": "Late", "panelSceneObject": "a", "openTutorialDelay": 1 } ] }, "children": [ { "name": "a", "active": false } ] },
            { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "one" }, "children": [ { "name": "one", "template": "character" }, { "name": "other", "template": "character", "localPosition": [1, 0, 0] } ] } ])");
        seconds(1.5f);
        all = world().first<playerCharactersManager>();
        if (bothAreHere) all->setAsCurrentCharacterToControlByName("Player 1");
        else all->playerList[1]->playerParentSceneObject->setActive(false);
        first = all->playerList[0]->playerControllerSceneObject, second = all->playerList[1]->playerControllerSceneObject;
        seconds(0.3f);
    }

    void expectFree(const ref<sceneObject>& who) {
        const auto talk = who->get<dialogSystem>();
        EXPECT_FALSE(talk->dialogActive || talk->dialogInProcess || talk->dialogPanel->isActive() || talk->simpleDialogContent->isActive());
        EXPECT_FALSE(who->get<playerTutorialSystem>()->tutorialOpened);
        const vector3 before = who->transform.position();
        hands.press(keyCode::S), seconds(1), hands.release(keyCode::S);
        EXPECT_GT(distance(before, who->transform.position()), 0.5f);
        EXPECT_EQ(gameTime().scale, 1);
    }
};

TEST_F(heirs, takeOverInTheMiddleOfATalk) {
    const struct {
        const char* name;
        std::function<void()> change, back;
    } ways[] = {{"from the list",
                        [&] {
                            friendListManager& its = *all->playerList[0]->mainFriendListManager;
                            its.addFriend(second);
                            its.setIndividualOrder(its.friendsList.front()->switchCharacterButton);
                        },
                        [&] { all->setAsCurrentCharacterToControlByName("Player 1"); }},
            {"in his place", [&] { all->setAsCurrentPlayerActive("Player 2"); }, [&] { all->setAsCurrentPlayerActive("Player 1"); }},
            {"after his death",
                    [&] {
                        applyDamage::killCharacter(first), seconds(1),
                                all->playerList[0]->mainFriendListManager->inputSwitchToNextCharacter();
                    },
                    nullptr}};

    for (const std::string kind : {"", R"("stopDialogIfPlayerDistanceTooFar": true, "maxDistanceToStopDialog": 5, )",
                 R"("playDialogWithoutPausingPlayerActions": true, "pausePlayerMovementInput": true, )"})
        for (const auto& [name, change, back] : ways) {
            SCOPED_TRACE(kind + name);
            make(kind, std::string(name) != "in his place");
            const auto smith = world().find("smith");
            first->get<usingDevicesSystem>()->useCurrentDevice(smith);
            seconds(0.7f);
            ASSERT_TRUE(first->get<dialogSystem>()->dialogActive);
            change();
            frames(5);
            EXPECT_EQ(smith->get<witness>()->take(), "hello bye");
            expectFree(second);
            second->transform.setPosition({1, 0, 0});
            seconds(0.6f);
            second->get<usingDevicesSystem>()->useCurrentDevice(smith);
            EXPECT_TRUE(second->get<dialogSystem>()->dialogActive);  // he can ask again
            second->get<dialogSystem>()->closeDialog();
            if (back) back(), seconds(0.6f), expectFree(first);
            world().clear(true);
        }
}

/// A voice on the radio, a mission that is begun again.
TEST_F(heirs, areMeantByWhatKnewTheFirstOne) {
    for (const bool bothAreHere : {true, false}) {
        make(R"("playDialogWithoutPausingPlayerActions": true, )", bothAreHere);
        const auto radio = build(
                R"({ "externalDialogTriggerSystem": { "mainDialogContentSystem": "../smith", "mainElectronicDevice": "../smith", "assignObjectManually": true, "searchPlayerOnSceneIfNotAssigned": true } })")
                                   ->get<externalDialogTriggerSystem>();
        const auto work = build(R"({ "objectiveEventSystem": { "objectiveInfoList": [ { "Name": "a" } ] } })")->get<objectiveEventSystem>();
        const auto purse = build(R"({ "uiText": {}, "MoneyManager": {} })")->get<MoneyManager>();
        const auto order = build(
                R"({ "remoteEventActivator": { "remoteEventToCall": "Sit", "assignObjectManually": true, "searchPlayerOnSceneIfNotAssigned": true } })")
                                   ->get<remoteEventActivator>();
        second->get<playerStatsSystem>()->updateStatValue("Money", 70);
        purse->UpdateMoney(), order->callEvent();
        radio->activateDialog(), work->startObjective();
        first->get<dialogSystem>()->closeDialog(), work->stopObjective();
        bothAreHere ? all->setAsCurrentCharacterToControlByName("Player 2") : all->setAsCurrentPlayerActive("Player 2");
        seconds(0.6f);
        radio->activateDialog(), work->startObjective();
        EXPECT_TRUE(second->get<dialogSystem>()->dialogActive);
        EXPECT_EQ(work->currentPlayer, second);
        purse->UpdateMoney(), order->callEvent();
        EXPECT_EQ(purse->moneyAmount, 70);
        EXPECT_EQ(order->currentObjectToCall, second);
        world().clear(true);
    }
}

TEST_F(heirs, areWhereAMissionLeadsOnlyIfTheyArePlayed) {
    make();
    const auto goal = build(
            R"({ "witness": {}, "localPosition": [15, 0, 15], "mapObjectInformation": { "typeName": "Mission", "disableWhenPlayerHasReached": true, "callEventWhenPointReached": true, "pointReachedEvent": [ { "call": "hear", "with": "reached" } ] } })");
    second->transform.setPosition({15, 0, 14}), seconds(0.2f);
    EXPECT_EQ(goal->get<witness>()->take(), "");
    first->transform.setPosition({14, 0, 15}), seconds(0.2f);
    EXPECT_EQ(goal->get<witness>()->take(), "reached");
}

/// It stops the time, or is still to come.
TEST_F(heirs, takeOverInTheMiddleOfALesson) {
    for (const char* lesson : {"Lesson", "Late"}) {
        SCOPED_TRACE(lesson);
        make();
        first->get<playerTutorialSystem>()->activateTutorialByName(lesson);
        frames(3);
        all->setAsCurrentCharacterToControlByName("Player 2");
        seconds(1.2f);
        expectFree(second);
        world().find("lessons")->get<tutorialUISystem>()->activateTutorialByName("Lesson");
        EXPECT_TRUE(second->get<playerTutorialSystem>()->tutorialOpened);
        second->get<playerTutorialSystem>()->closeTutorial();
        all->setAsCurrentCharacterToControlByName("Player 1");
        seconds(0.6f);
        expectFree(first);
        world().clear(true);
    }
}
