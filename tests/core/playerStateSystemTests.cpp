#include "core/playerStateSystem.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

using timedStates = testScene;

TEST_F(timedStates, replaceEachOtherByPriorityAndEndInTime) {
    const auto o = build(R"({ "name": "player", "witness": {}, "playerStateSystem": { "activateStateOnStart": true, "stateToActivateOnStart": "calm", "playerStateInfoList": [
        { "Name": "calm", "eventOnStateEnd": [ { "call": "hear", "with": "calm-" } ] },
        { "Name": "dizzy", "useStateDuration": true, "stateDuration": 1, "eventOnStateStart": [ { "call": "hear", "with": "dizzy+" } ], "eventOnStateEnd": [ { "call": "hear", "with": "dizzy-" } ] },
        { "Name": "stunned", "statePriority": 1, "canBeInterruptedWhileActive": false, "eventOnStateEnd": [ { "call": "hear", "with": "stunned-" } ] },
        { "Name": "hurt", "statePriority": 2 }, { "Name": "off", "stateEnabled": false } ] } })");
    const auto states = o->get<playerStateSystem>();
    const auto heard = o->get<witness>();
    states->setPlayerState("dizzy");
    seconds(0.6f);
    states->setPlayerState("dizzy");           // begins anew, without an end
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
