#include "core/behaviours/checkCollisionType.h"
#include "core/behaviours/eventInfoSystem.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "core/behaviours/onEnableCheckSystem.h"
#include "core/behaviours/simpleEventSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"
#include "tests/character/playedCourse.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class triggers : public testScene {
protected:
    ref<sceneObject> crate = build(
            R"({ "name": "crate", "tag": "Box", "witness": {}, "remoteEventSystem": { "eventInfoList": [ { "Name": "lift", "eventToActive": [ { "call": "hear", "with": "lifted" } ] } ] } })");

    std::string entry(const char* word, const char* more = "") {
        return std::string(R"({ "useEventFunction": true, "eventFunction": [ { "call": "hear", "with": ")") + word + "\" } ]" + more + " }";
    }

    ref<eventTriggerSystem> make(const std::string& settings) {
        const auto o = build(R"({ "name": "zone", "witness": {}, "eventTriggerSystem": { )" + settings + " } }");
        heard = o->get<witness>();
        return o->get<eventTriggerSystem>();
    }

    ref<witness> heard;
};

TEST_F(triggers, fireForWhomAndWhenDataSays) {
    const std::string event = R"(, "dontUseDelay": true, "eventList": [ )" + entry("!") + " ]";

    const struct {
        const char* settings;
        const char* onEnter;
        const char* onExit;
    } cases[] = {
            {R"("justCallOnTrigger": true)", "!", ""},
            {R"("justCallOnTrigger": true, "triggerEventType": "exit")", "", "!"},
            {R"("useTagToTrigger": true, "tagNeededToTrigger": "Box")", "!", ""},
            {R"("useTagToTrigger": true, "tagNeededToTrigger": "Player")", "", ""},
            {R"("useTagToTrigger": true, "useTagList": true, "tagList": ["Player", "Box"])", "!", ""},
            {R"("useObjectToTrigger": true, "objectNeededToTrigger": "scene:crate", "justCallOnTrigger": true)", "!", ""},
            {R"("useObjectToTrigger": true, "objectNeededToTrigger": "scene:crate", "justCallOnTrigger": true, "callFunctionEveryTimeTriggered": true)",
                    "! !", ""},
            {R"("justCallOnTrigger": true, "triggeredByButton": true)", "", ""},
    };

    for (const auto& c : cases) {
        const auto trigger = make(c.settings + event);
        trigger->checkTriggerEventEnterType(crate);
        EXPECT_EQ(heard->take(), c.onEnter) << c.settings;
        trigger->checkTriggerEventExitType(crate);
        EXPECT_EQ(heard->take(), c.onExit) << c.settings;
    }
    const auto button = make(R"("triggeredByButton": true)" + event);
    button->activateEvent();
    button->activateEvent();
    button->resetEventTriggered();
    button->activateEvent();
    EXPECT_EQ(heard->take(), "! !");
    const auto both = make(
            R"("triggerEventType": "both", "justCallOnTrigger": true, "callFunctionEveryTimeTriggered": true, "dontUseDelay": true, "enterEventList": [ )"
            + entry("in") + R"( ], "exitEventList": [ )" + entry("out") + " ]");
    both->checkTriggerEventEnterType(crate);
    both->checkTriggerEventExitType(crate);
    EXPECT_EQ(heard->take(), "in out");
}

TEST_F(triggers, handOnWhoCameAndCallByName) {
    const auto trigger = make(R"("justCallOnTrigger": true, "dontUseDelay": true, "callFunctionEveryTimeTriggered": true, "eventList": [
        { "objectToCall": ".", "sendObjectDetected": true, "sendObjectDetectedFunction": "hearObject", "useRemoteEvent": true, "remoteEventNameList": [ "lift" ], "functionNameList": [ "hearNothing", "noSuchThing" ] },
        { "sendObjectDetected": true, "sendObjectDetectedByEvent": true, "eventToSendObjectDetected": [ { "call": "hearObject" } ], "useBroadcastMessage": true, "broadcastMessageStringList": [ "hearNothing" ] } ])");
    expectLog("no object to call has been configure on the event trigger system zone");
    trigger->checkTriggerEventEnterType(crate);
    EXPECT_EQ(heard->take(), "crate - crate");
    EXPECT_EQ(crate->get<witness>()->take(), "lifted");
    EXPECT_EQ(trigger->getLastObjectDetected(), crate);

    trigger->useSameFunctionInList = trigger->useSameObjectToCall = true;  // then nothing else of an entry runs
    trigger->sameObjectToCall = crate;
    trigger->sameFunctionList = {"hearNothing"};
    trigger->activateEvent();
    EXPECT_EQ(heard->take(), "");
    EXPECT_EQ(crate->get<witness>()->take(), "- -");
}

TEST_F(triggers, runTheirListInTime) {
    const auto trigger = make(R"("triggerEventAtStart": true, "eventList": [ )" + entry("a", R"(, "secondsDelay": 0.5)") + ", "
            + entry("b", R"(, "secondsDelay": 1)") + " ]");
    seconds(0.4f);
    EXPECT_TRUE(heard->take() == "" && trigger->routineActive);
    seconds(0.2f);
    EXPECT_EQ(heard->take(), "a");
    seconds(0.8f);
    EXPECT_EQ(heard->take(), "");
    seconds(0.3f);
    EXPECT_TRUE(heard->take() == "b" && !trigger->routineActive);
    trigger->resetEventTriggered();
    trigger->activateEvent();
    trigger->stopAllEventsAndDisableTriggerSystem();
    trigger->activateEvent();
    seconds(2);
    EXPECT_TRUE(heard->take() == "" && !trigger->routineActive);
}

TEST_F(triggers, noticeRealContacts) {
    make(R"("justCallOnTrigger": true, "callFunctionEveryTimeTriggered": true, "triggerEventType": "both", "dontUseDelay": true, "useLayerMask": true, "layerMask": ["Default"], "enterEventList": [ )"
            + entry("in") + R"( ], "exitEventList": [ )" + entry("out") + " ]");
    const auto ball = build(
            R"([ { "name": "ball", "localPosition": [0, 5, 0], "sphereCollider": {}, "rigidBody": { "useGravity": false } }, { "name": "ghost", "layer": "Ignore Raycast", "sphereCollider": {}, "rigidBody": { "useGravity": false } } ])");
    const auto shape = heard->object().add<boxCollider>();
    shape->setTrigger(true);
    frames(2);
    ball->transform.setPosition({});
    frames(2);
    ball->transform.setPosition({0, 5, 0});
    frames(2);
    EXPECT_EQ(heard->take(), "in out");
}

TEST_F(triggers, eventListsRunAtOnceInARowOrSideBySide) {
    const auto o = build(
            R"({ "name": "list", "witness": {}, "eventInfoSystem": { "eventInfoList": [ { "delayToActivate": 1, "eventToUse": [ { "call": "hear", "with": "a" } ] }, { "delayToActivate": 1, "eventToUse": [ { "call": "hear", "with": "b" } ] } ] } })");
    const auto list = o->get<eventInfoSystem>();
    const auto notes = o->get<witness>();

    const struct {
        bool delay, inARow;
        const char *at0, *at1, *at2;
    } cases[] = {{false, false, "a b", "", ""}, {true, false, "", "a b", ""}, {true, true, "", "a", "b"}};

    for (const auto& c : cases) {
        list->useDelayEnabled = c.delay;
        list->useAccumulativeDelay = c.inARow;
        list->activateActionEventInfoList();
        EXPECT_EQ(notes->take(), c.at0);
        for (const char* expected : {c.at1, c.at2}) {
            seconds(1.1f);
            EXPECT_EQ(notes->take(), expected);
        }
        EXPECT_FALSE(list->eventInProcess);
    }
    list->activateActionEventInfoList();
    EXPECT_TRUE(list->eventInProcess);
    list->stopCheckActionEventInfoList();
    seconds(3);
    EXPECT_TRUE(notes->take() == "" && !list->eventInProcess);
}

TEST_F(triggers, eventListsFindTheRemoteEventsBesideThem) {
    const auto o = build(
            R"({ "name": "list", "witness": {}, "remoteEventSystem": { "eventInfoList": [ { "Name": "lift", "eventToActive": [ { "call": "hear", "with": "lifted" } ] } ] },
        "eventInfoSystem": { "useDelayEnabled": false, "eventInfoList": [ { "useRemoteEvent": true, "remoteEventName": "lift" } ] } })");
    o->get<eventInfoSystem>()->activateActionEventInfoList();
    EXPECT_EQ(o->get<witness>()->take(), "lifted");
}

TEST_F(triggers, relaysPassContactsOn) {
    const auto o = build(
            R"({ "name": "relay", "witness": {}, "checkCollisionType": { "onTriggerEnter": true, "onTriggerExit": true, "objectToCollide": "scene:crate", "useEvents": true,
        "onTriggerEnterEvent": [ { "call": "hear", "with": "in" } ], "useOnTriggerEnterEventWithObject": true, "onTriggerEnterEventWithObject": [ { "call": "hearObject" } ],
        "onTriggerExitFunctionName": "hearObject" } })");
    const auto relay = o->get<checkCollisionType>();
    const auto stone = world().create("stone");
    frames(1);
    relay->checkTriggerWithSceneObject(stone, true);
    EXPECT_FALSE(relay->active);
    relay->checkTriggerWithSceneObject(crate, true);
    relay->checkTriggerWithSceneObject(stone, false);  // whoever leaves is told, the filter is for those who come
    relay->setCheckCollisionsEnabledState(false);
    relay->checkTriggerWithSceneObject(crate, false);
    EXPECT_EQ(o->get<witness>()->take(), "in crate stone");
}

TEST_F(triggers, devicesAlternate) {
    const auto o = build(
            R"({ "name": "lever", "witness": {}, "simpleEventSystem": { "callOnStart": true, "eventToCallOnActivate": [ { "call": "hear", "with": "on" } ], "eventToCallOnDisable": [ { "call": "hear", "with": "off" } ], "regularEventToCall": [ { "call": "hear", "with": "used" } ] },
        "onEnableCheckSystem": { "checkEnabled": true, "eventOnEnabled": [ { "call": "hear", "with": "awake" } ] } })");
    const auto lever = o->get<simpleEventSystem>();
    frames(1);
    o->send("activateDevice");
    o->send("activateDevice");
    lever->useEventsOnActivateAndDisabled = false;
    lever->useDelayToEvent = true;
    lever->delayToEvent = 0.5f;
    lever->activateDevice();
    seconds(0.3f);
    lever->activateDevice();  // begins to wait anew
    seconds(0.3f);
    EXPECT_EQ(o->get<witness>()->take(), "awake on off on");
    seconds(0.3f);
    o->setActive(false);
    o->setActive(true);
    EXPECT_EQ(o->get<witness>()->take(), "used awake");
}

/// What an entry does to its own list holds at once: the rest of the old run is silent, the new one is whole.
TEST_F(triggers, eventListsCanBeStoppedAndBegunAnewByTheirOwnEntries) {
    const auto make = [&](const std::string& first) {
        const auto o = build(
                R"({ "name": "list", "witness": {}, "eventTriggerSystem": { "dontUseDelay": true, "eventList": [ { "useEventFunction": true, "eventFunction": [ { "call": "activateActionEventInfoList" } ] } ] },
            "eventInfoSystem": { "eventInfoList": [ { "delayToActivate": 0.5, "eventToUse": [ { "call": "hear", "with": "a" }, { "call": ")"
                + first + R"(" } ] },
                { "delayToActivate": 0.5, "eventToUse": [ { "call": "hear", "with": "b" } ] } ] } })");
        o->get<eventInfoSystem>()->activateActionEventInfoList();
        seconds(3);
        EXPECT_FALSE(o->get<eventInfoSystem>()->eventInProcess) << first;
        return o->get<witness>()->take();
    };
    EXPECT_EQ(make("stopCheckActionEventInfoList"), "a");
    EXPECT_EQ(make("activateEvent"), "a a b");  // the trigger begins it anew, once
}

TEST_F(triggers, sparksAreNoticedByTheirOwnSourceOnly) {
    const auto torch = build(
            R"({ "name": "torch", "boxCollider": { "size": [10, 1, 10] }, "witness": {}, "particles": { "playsAtOnce": false }, "particleCollisionDetection": { "eventOnCollision": [ { "call": "hearNothing" } ] } })");
    const auto sparks = build(
            R"({ "name": "sparks", "localPosition": [0, 3, 0], "witness": {}, "particles": { "shape": "box", "burst": 5, "rate": 0, "startSpeed": 0, "gravity": 1, "lifetime": 5, "collides": true, "loop": false },
        "particleCollisionDetection": { "useEventOnCollision": false, "useEventOnCollisionWithSceneObject": true, "eventOnCollisionWithSceneObject": [ { "call": "hearObject" } ] } })");
    seconds(1.5f);
    EXPECT_EQ(sparks->get<witness>()->take().substr(0, 5), "torch");
    EXPECT_EQ(torch->get<witness>()->take(), "");
}

/// Says "in" and "out" of whoever has the tag "Player".
static std::string inAndOut() {
    const auto say = [](const std::string& word) {
        return R"([ { "useEventFunction": true, "eventFunction": [ { "call": "hear", "with": ")" + word + "\" } ] } ]";
    };
    return R"("boxCollider": { "isTrigger": true, "size": [8, 4, 4] }, "witness": {}, "eventTriggerSystem": { "useTagToTrigger": true, "tagNeededToTrigger": "Player",
        "callFunctionEveryTimeTriggered": true, "triggerEventType": "both", "dontUseDelay": true, "enterEventList": )"
            + say("in") + R"(, "exitEventList": )" + say("out") + " }";
}

/// The scent of a hound, say, which is a trigger below him.
TEST_F(triggers, mayBeMeantForAPart) {
    const auto hound = build(
            R"({ "name": "hound", "localPosition": [0, 9, 0], "sphereCollider": {}, "rigidBody": { "useGravity": false }, "children": [ { "name": "scent", "tag": "Scent", "sphereCollider": { "isTrigger": true, "radius": 2 } } ] })");
    for (const char* who : {R"("useTagToTrigger": true, "tagNeededToTrigger": "Scent")",
                 R"("useObjectToTrigger": true, "objectNeededToTrigger": "scene:hound/scent")"}) {
        make(who + std::string(R"(, "dontUseDelay": true, "eventList": [ )") + entry("!") + " ]");
        heard->object().add<boxCollider>()->setTrigger(true);
        for (const float height : {0.f, 9.f}) {
            hound->transform.setPosition({0, height, 0});
            frames(3);
        }
        EXPECT_EQ(heard->take(), "!") << who;
    }
}

TEST_F(triggers, aThingOfSeveralShapesComesAndGoesOnce) {
    const auto zone = build(R"({ "name": "zone", )" + inAndOut() + " }");
    const auto thing = build(
            R"({ "tag": "Player", "localPosition": [0, 9, 0], "sphereCollider": {}, "boxCollider": {}, "rigidBody": { "useGravity": false } })");
    for (const float height : {9.f, 0.f, 9.f}) {
        thing->transform.setPosition({0, height, 0});
        frames(3);
    }
    EXPECT_EQ(zone->get<witness>()->take(), "in out");
}

TEST_F(triggers, manyShortDelaysTakeAsLongAsTheySay) {
    atAllRates([&] {
        std::string list;
        for (int i = 0; i < 20; ++i) list += (i ? ", " : "") + entry(".", R"(, "secondsDelay": 0.05)");
        const auto o = build(R"({ "witness": {}, "eventTriggerSystem": { "eventList": [ )" + list + " ] } }");
        o->get<eventTriggerSystem>()->activateEvent();
        seconds(1.05f);
        EXPECT_EQ(o->get<witness>()->take().size(), 39u);
    });
}

TEST_F(triggers, aTriggerThatDidNothingIsNotSpent) {
    for (const bool isOffBefore : {true, false}) {
        const auto o =
                build(R"({ "witness": {}, "eventTriggerSystem": { "eventList": [ )" + entry("a", R"(, "secondsDelay": 0.5)") + " ] } }");
        const auto trigger = o->get<eventTriggerSystem>();
        if (isOffBefore) o->setActive(false);
        trigger->activateEvent();
        frames(2);
        o->setActive(false);
        o->setActive(true);
        trigger->activateEvent();
        seconds(1);
        EXPECT_EQ(o->get<witness>()->take(), "a")
                << (isOffBefore ? "set off while its object is off" : "its object is switched off before the first delay is over");
    }
}

TEST_F(triggers, whoWasSwitchedOffInsideComesAnewOrHasLeft) {
    const struct {
        float height;
        const char* heard;
    } cases[] = {{0, "in in"}, {9, "in out"}};

    for (const auto& c : cases) {
        const auto zone = build(R"({ "name": "zone", )" + inAndOut() + " }");
        const auto thing = build(R"({ "tag": "Player", "sphereCollider": {}, "rigidBody": { "useGravity": false } })");
        frames(3);
        thing->setActive(false);
        frames(20);
        thing->transform.setPosition({0, c.height, 0});
        thing->setActive(true);
        frames(20);
        EXPECT_EQ(zone->get<witness>()->take(), c.heard);
        zone->setActive(false);
        thing->setActive(false);
    }
}

TEST_F(triggers, areSilentWhileTheyAreOff) {
    const std::string relay =
            R"("checkCollisionType": { "onTriggerEnter": true, "onTriggerExit": true, "useEvents": true, "onTriggerEnterEvent": [ { "call": "hear", "with": "in" } ], "onTriggerExitEvent": [ { "call": "hear", "with": "out" } ] })";
    const std::string zones[] = {inAndOut(), R"("boxCollider": { "isTrigger": true }, "witness": {}, )" + relay};
    for (const auto& [settings, isWhole] : {std::pair{zones[0], true}, {zones[0], false}, {zones[1], true}}) {
        const auto zone = build(R"({ "name": "zone", )" + settings + " }");
        const auto thing =
                build(R"({ "tag": "Player", "localPosition": [0, 9, 0], "sphereCollider": {}, "rigidBody": { "useGravity": false } })");
        ref<component> part = zone->get<eventTriggerSystem>();
        if (!part) part = zone->get<checkCollisionType>();
        if (!isWhole) part = zone->get<boxCollider>();
        for (const auto& [on, height] : {std::pair{false, 0.f}, {false, 9.f}, {true, 0.f}, {false, 9.f}, {true, 9.f}}) {
            part->setEnabled(on);
            thing->transform.setPosition({0, height, 0});
            frames(3);
        }
        EXPECT_EQ(zone->get<witness>()->take(), "in") << part->type().name;
        world().clear(true);
    }
}

/// As a lift's, whose door somebody has been knocked out of.
TEST_F(triggers, aZoneThatMovesAwayIsLeftByWhoLiesStill) {
    const auto zone = build(R"({ "name": "zone", )" + inAndOut() + " }");
    const auto thing = build(R"({ "tag": "Player", "sphereCollider": {}, "rigidBody": { "useGravity": false } })");
    frames(3);
    thing->get<sphereCollider>()->setEnabled(false);
    frames(20);
    zone->transform.setPosition({0, 30, 0});
    frames(20);
    EXPECT_EQ(zone->get<witness>()->take(), "in out");
}

class triggersForPlayers : public playedCourse {
protected:
    void SetUp() override { beginOnPlain(); }
};

TEST_F(triggersForPlayers, whoIsThrownOutOfAZoneHasLeftIt) {
    const auto zone = build(R"({ "name": "zone", "layer": "Ignore Raycast", "localPosition": [0, 101, -6], )" + inAndOut() + " }");
    hold({keyCode::W}, 1.2f);
    player().object().get<playerComponentsManager>()->getRagdollActivator()->damageToFall();
    play(0.1f);
    for (const auto& limb : player().object().allBelow<rigidBody>()) limb->setVelocity({0, 6, -9});
    play(8);  // and gets up outside
    EXPECT_EQ(zone->get<witness>()->take(), "in out");
}

/// Whoever has used something is noticed anew by all around, and the bell at the shop's door rang after each purchase.
TEST_F(triggersForPlayers, whoHasUsedSomethingInAZoneHasNotLeftIt) {
    const auto zone = build(R"({ "name": "zone", "layer": "Ignore Raycast", "localPosition": [0, 101, -6], )" + inAndOut() + " }");
    hold({keyCode::W}, 1.2f);
    player().reactivateColliderIfPossible();
    play(0.5f);
    EXPECT_EQ(zone->get<witness>()->take(), "in");
    hold({keyCode::S}, 3);
    EXPECT_EQ(zone->get<witness>()->take(), "out");
}
