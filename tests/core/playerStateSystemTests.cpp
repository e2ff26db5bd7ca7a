#include "core/playerStateSystem.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

using timedStates = testScene;

TEST_F(timedStates, replaceEachOtherByPriorityAndEndInTime) {
    const auto o = build(
            R"({ "name": "player", "witness": {}, "playerStateSystem": { "activateStateOnStart": true, "stateToActivateOnStart": "calm", "playerStateInfoList": [
        { "Name": "calm", "eventOnStateEnd": [ { "call": "hear", "with": "calm-" } ] },
        { "Name": "dizzy", "useStateDuration": true, "stateDuration": 1, "eventOnStateStart": [ { "call": "hear", "with": "dizzy+" } ], "eventOnStateEnd": [ { "call": "hear", "with": "dizzy-" } ] },
        { "Name": "stunned", "statePriority": 1, "canBeInterruptedWhileActive": false, "eventOnStateEnd": [ { "call": "hear", "with": "stunned-" } ] },
        { "Name": "hurt", "statePriority": 2 }, { "Name": "off", "stateEnabled": false } ] } })");
    const auto states = o->get<playerStateSystem>();
    const auto heard = o->get<witness>();
    states->setPlayerState("dizzy");
    seconds(0.6f);
    states->setPlayerState("dizzy");  // begins anew, without an end
    seconds(0.9f);
    EXPECT_EQ(heard->take(), "calm- dizzy+ dizzy+");
    seconds(0.2f);
    EXPECT_EQ(heard->take(), "dizzy-");

    states->setUseTemporalDurationOnState("dizzy_0.2");
    states->setUseTemporalDurationOnState("dizzy_soon");
    states->setUseTemporalDurationOnState("dizzy");
    for (const char* expected : {"dizzy+ dizzy-", "dizzy+"}) {  // only once
        states->setPlayerState("dizzy");
        seconds(0.3f);
        EXPECT_EQ(heard->take(), expected);
    }
    states->setPlayerState("stunned");
    heard->take();
    states->setPlayerState("hurt");
    states->setPlayerState("off");
    states->setPlayerState("nobody");
    EXPECT_EQ(states->currentStateName, "stunned");
    EXPECT_EQ(logged()[0].text, "State stunned can't be interrupted or has a higher priority");
    EXPECT_EQ(logged()[1].text, "State off not enabled");
    states->setPlayerState("calm");
    EXPECT_EQ(heard->take(), "stunned-");
}

/// Three states that tell when they begin and end.
static const char* moods = R"({ "name": "player", "witness": {}, "playerStateSystem": { "playerStateInfoList": [
    { "Name": "calm", "eventOnStateStart": [ { "call": "hear", "with": "calm+" } ], "eventOnStateEnd": [ { "call": "hear", "with": "calm-" } ] },
    { "Name": "dizzy", "eventOnStateStart": [ { "call": "hear", "with": "dizzy+" } ], "eventOnStateEnd": [ { "call": "hear", "with": "dizzy-" } ] },
    { "Name": "stunned", "eventOnStateStart": [ { "call": "hear", "with": "stunned+" } ], "eventOnStateEnd": [ { "call": "hear", "with": "stunned-" } ] } ] } })";

TEST_F(timedStates, endInTimeAlsoWhenTheCharacterWasAwayMeanwhile) {
    atAllRates([&] {
        const auto o = build(moods);
        const auto states = o->get<playerStateSystem>();
        const auto heard = o->get<witness>();
        states->playerStateInfoList[1]->useStateDuration = true;
        states->playerStateInfoList[1]->stateDuration = 1;
        for (const float began : {0.4f, 0.f}) {  // there, and away already
            o->setActive(began > 0);
            states->setPlayerState("dizzy");
            seconds(began);
            o->setActive(false);
            seconds(0.8f - began);
            o->setActive(true);
            seconds(0.1f);
            EXPECT_EQ(heard->take(), "dizzy+");
            seconds(0.2f);
            EXPECT_EQ(heard->take(), "dizzy-");
        }
    });
}

TEST_F(timedStates, holdOneAtATimeThoughOneAsksForAnotherAsItEnds) {
    const auto o = build(moods);
    const auto states = o->get<playerStateSystem>();
    states->playerStateInfoList[1]->eventOnStateEnd.bindWithArgument(states, "setPlayerState", "calm");
    states->setPlayerState("dizzy");
    states->setPlayerState("stunned");
    EXPECT_TRUE(states->playerStateInfoList[2]->stateActive);
    EXPECT_FALSE(states->playerStateInfoList[0]->stateActive);
}

TEST_F(timedStates, takeTheDurationThatTheirStartAsksFor) {
    const auto o = build(moods);
    const auto states = o->get<playerStateSystem>();
    states->playerStateInfoList[1]->eventOnStateStart.bindWithArgument(states, "setUseTemporalDurationOnState", "dizzy_0.5");
    states->setPlayerState("dizzy");
    seconds(0.7f);
    EXPECT_EQ(o->get<witness>()->take(), "dizzy+ dizzy-");
}

TEST_F(timedStates, loseAShortDurationWhenAnotherCutsThem) {
    const auto o = build(moods);
    const auto states = o->get<playerStateSystem>();
    states->setUseTemporalDurationOnState("dizzy_0.1");
    states->setPlayerState("dizzy");
    seconds(0.2f);  // it has had a timer
    states->setPlayerState("dizzy");
    states->setUseTemporalDurationOnState("dizzy_0.1");
    for (const char* name : {"calm", "dizzy"}) states->setPlayerState(name);
    seconds(0.2f);
    EXPECT_TRUE(states->playerStateInfoList[1]->stateActive);
}

TEST_F(timedStates, fromTheBeginningReachWhatStandsLaterInTheFile) {
    build(R"([ { "name": "rules", "playerStateSystem": { "activateStateOnStart": true, "stateToActivateOnStart": "on the wall", "playerStateInfoList": [
                 { "Name": "on the wall", "eventOnStateStart": [ { "on": "scene:guard", "call": "setNormal", "with": [1, 0, 0] } ] } ] } },
               { "name": "guard", "template": "characterBody" } ])");
    frames(3);
    EXPECT_EQ(world().find("guard")->transform.up(), vector3::right);
}
