#include "blocks/eventMachine.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

using eventMachineTests = testScene;

TEST_F(eventMachineTests, followsEventsWhileItIsOn) {
    const auto top = build(R"({ "name": "top", "thing": {}, "eventMachine": {
        "states": [
          { "Name": "waits", "ways": [ { "event": "go", "to": "goes" } ], "left": [ { "call": "drop", "with": "left" } ] },
          { "Name": "goes", "passes": "Target", "entered": [ { "call": "drop" } ], "ways": [ { "event": "stop", "to": "waits" } ] } ],
        "fromAnywhere": [ { "event": "stop", "to": "nowhere" }, { "event": "reset", "to": "waits" } ] } })");
    const auto machine = top->get<eventMachine>();
    const auto its = top->get<thing>();
    frames(2);
    EXPECT_EQ(machine->currentState, "waits");
    machine->sendEvent("stranger");
    machine->setEnabled(false);
    machine->sendEvent("go");
    EXPECT_EQ(machine->currentState, "waits");
    machine->setEnabled(true);
    machine->setVariable("Target", top);
    machine->sendEvent("go");
    EXPECT_EQ(machine->currentState, "goes");
    EXPECT_NE(its->last.find("top"), its->last.npos) << its->last;  // the variable came with the event
    machine->sendEvent("stop");                                     // its own way comes first
    EXPECT_EQ(machine->currentState, "waits");
    machine->sendEvent("go");
    machine->sendEvent("reset");
    EXPECT_EQ(machine->currentState, "waits");
}

/// An object that stands before them in the file calls them at its start.
TEST_F(eventMachineTests, hearsAndPointsBeforeItsOwnStart) {
    build(R"([ { "name": "first", "simpleEventSystem": { "callOnStart": true, "useEventsOnActivateAndDisabled": false, "regularEventToCall": [
            { "on": "scene:pointer", "call": "SetNewTarget", "with": "scene:first" }, { "on": "scene:machine", "call": "sendEvent", "with": "go" } ] } },
        { "name": "pointer", "MineSetTarget": { "arrowLookAt": "arrow" }, "eventMachine": { "enabled": false, "states": [ { "Name": "Looks" } ] }, "children": [ { "name": "arrow", "active": false } ] },
        { "name": "machine", "eventMachine": { "states": [ { "Name": "waits", "ways": [ { "event": "go", "to": "runs" } ] }, { "Name": "runs" } ] } } ])");
    frames(3);
    EXPECT_TRUE(world().find("pointer/arrow")->isActive());
    EXPECT_EQ(world().find("machine")->get<eventMachine>()->currentState, "runs");
}
