#include "core/remoteEventActivator.h"
#include "core/remoteEventSystem.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

using remoteEvents = testScene;

TEST_F(remoteEvents, answerByNameAndKind) {
    const auto o = build(R"({ "name": "target", "witness": {}, "remoteEventSystem": { "eventInfoList": [
        { "Name": "off", "eventEnabled": false, "eventToActive": [ { "call": "hear", "with": "disabled" } ] },
        { "Name": "off", "eventToActive": [ { "call": "hear", "with": "second" } ] },
        { "Name": "a", "useRegularEvent": false, "useAmountOnEvent": true, "eventToActiveAmount": [ { "call": "hear" } ] },
        { "Name": "a", "eventToActive": [ { "call": "hear", "with": "never" } ], "useBoolOnEvent": true, "eventToActiveBool": [ { "call": "hear" } ],
          "useSceneObjectOnEvent": true, "eventToActiveSceneObject": [ { "call": "hearObject" } ],
          "useTransformOnEvent": true, "eventToActiveTransform": [ { "call": "hearPlace" } ] } ] } })");
    const auto events = o->get<remoteEventSystem>();
    const auto heard = o->get<witness>();
    events->callRemoteEvent("off");
    events->callRemoteEvent("a");  // the first "a" takes no plain calls and hides the second
    events->callRemoteEventWithAmount("a", 5);
    events->callRemoteEventWithBool("a", true);
    events->callRemoteEventWithSceneObject("a", o);
    events->callRemoteEventWithTransform("a", &o->transform);
    events->callRemoteEvent("A");
    EXPECT_EQ(heard->take(), "second 5 True target target");

    events->setDisabledEventState("off");  // only ever the first of a name
    events->callRemoteEvent("off");
    events->setEnabledEventState("off");
    events->callRemoteEvent("off");
    events->remoteEventsEnabled = false;
    events->callRemoteEvent("off");
    EXPECT_EQ(heard->take(), "second disabled");
}

TEST_F(remoteEvents, areRaisedAtTheStartAndByActivators) {
    const auto scene = build(R"({ "name": "all", "children": [
        { "name": "target", "witness": {}, "remoteEventSystem": { "activateRemoteEventsOnStart": true, "remoteEventsOnStartList": ["c", "c"], "eventInfoList": [
            { "Name": "b", "useAmountOnEvent": true, "eventToActiveAmount": [ { "call": "hear" } ] }, { "Name": "c", "eventToActive": [ { "call": "hear", "with": "c" } ] } ] } },
        { "name": "caller", "remoteEventActivator": { "remoteEventToCall": "c", "useRemoveEventInfoList": true, "removeEventInfoList": [
            { "remoteEventToCall": "b", "useAmount": true, "amountValue": 5 }, { "remoteEventToCall": "c" } ] } } ] })");
    const auto heard = scene->getBelow<witness>();
    const auto caller = scene->getBelow<remoteEventActivator>();
    EXPECT_EQ(heard->take(), "");
    frames(1);
    EXPECT_EQ(heard->take(), "c c");
    caller->callRemoteEvent(&heard->object());
    caller->useRemoveEventInfoList = false;
    caller->callEvent();
    EXPECT_EQ(heard->take(), "5 c c");
    caller->callRemoteEvent(&caller->object());  // nobody there answers
    expectLog("no object has been assigned manually");
    caller->assignObjectManually = true;
    caller->callEvent();
    caller->objectToAssign = &heard->object();
    caller->callEvent();
    EXPECT_EQ(heard->take(), "c");
}
