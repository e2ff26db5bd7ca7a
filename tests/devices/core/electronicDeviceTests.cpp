#include "character/locomotion/playerController.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"
#include "tests/devices/seat.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

/// A thing that says what it is told to do, with a chair that keeps who uses it, if it is asked to. Anna stands before it, Ben far away.
class deviceAdapter : public testScene {
protected:
    void make(const std::string& settings, bool keeps = false) {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } },
          { "name": "thing", "tag": "device", "localPosition": [0, 1, 0], "boxCollider": { "isTrigger": true, "size": [4, 2, 4] }, "witness": {}, "deviceStringAction": {},
            "children": [ { "name": "chair", "seat": { "keeps": )"
                + std::string(keeps ? "true" : "false") + R"( } } ],
            "electronicDevice": { )"
                + settings + R"(
              "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "call": "hearObject" }, { "on": "chair", "call": "setCurrentUser" } ],
              "functionToUseDevice": [ { "call": "hear", "with": "turn" }, { "on": "chair", "call": "activateDevice" } ],
              "useEventOnStartUsingDevice": true, "eventOnStartUsingDevice": [ { "call": "hear", "with": "on" } ],
              "useEventOnStopUsingDevice": true, "eventOnStopUsingDevice": [ { "call": "hear", "with": "off" } ],
              "activateEventOnTriggerEnter": true, "triggerEnterEvent": [ { "call": "hear", "with": "in" } ],
              "activateEventOnTriggerExit": true, "triggerExitEvent": [ { "call": "hear", "with": "out" } ],
              "activateEventIfUnableToUseDevice": true, "unableToUseDeviceEvent": [ { "call": "hear", "with": "no" } ],
              "useFreeInteractionEvent": true, "freeInteractionEvent": [ { "call": "hear", "with": "more" } ] } },
          { "name": "anna", "template": "characterBody", "tag": "Player", "playerController": { "usedByAI": true } },
          { "name": "ben", "template": "characterBody", "tag": "Player", "localPosition": [20, 0, 0], "playerController": { "usedByAI": true } } ])");
        thing = world().find("thing")->get<electronicDevice>();
        anna = world().find("anna")->get<usingDevicesSystem>();
        ben = world().find("ben")->get<usingDevicesSystem>();
        seconds(0.1f);
    }

    void come(const ref<usingDevicesSystem>& who) { put(who, 1); }

    void go(const ref<usingDevicesSystem>& who) { put(who, 20); }

    void put(const ref<usingDevicesSystem>& who, float x) {
        who->object().transform.setPosition({x, 0.1f, 0});
        seconds(0.1f);
    }

    void press(const ref<usingDevicesSystem>& who) { who->useCurrentDevice(&thing->object()); }

    bool keeps(const ref<usingDevicesSystem>& who) { return who->isUsing(&thing->object()); }

    std::string heard() { return thing->object().get<witness>()->take(); }

    ref<electronicDevice> thing;
    ref<usingDevicesSystem> anna, ben;
};

TEST_F(deviceAdapter, whatKeepsSomebodyIsLeftByThatOneOnly) {
    for (const char* kind : {R"("useOnlyForTrigger": true,)", R"("useMoveCameraToDevice": true,)"}) {
        SCOPED_TRACE(kind);
        make(kind, true);
        EXPECT_EQ(heard(), "anna in");
        press(anna);
        EXPECT_EQ(heard(), "anna turn on");
        come(ben);
        EXPECT_FALSE(ben->objectToUse) << "the key would do nothing there";
        press(ben);
        EXPECT_EQ(heard(), "no");
        thing->setPlayerManually(&ben->object());  // as a dialog does that begins by itself
        thing->activateDevice();
        EXPECT_EQ(heard(), "no");
        EXPECT_TRUE(keeps(anna) && !keeps(ben) && thing->currentPlayer == &anna->object());
        thing->setDeviceCanBeUsedState(false);  // starting may be refused, leaving never
        anna->useDevice();
        EXPECT_EQ(heard(), "turn off");
        seconds(0.1f);
        EXPECT_TRUE(ben->objectToUse);
        press(ben);
        EXPECT_EQ(heard(), "anna in ben no");
        thing->setDeviceCanBeUsedState(true);
        press(ben);
        EXPECT_EQ(heard(), "ben turn on");
        EXPECT_TRUE(keeps(ben) && !keeps(anna));
        thing->cancelUseElectronicDevice();
        EXPECT_TRUE(!keeps(ben) && !thing->usingDevice);
        world().clear(true);
    }
}

TEST_F(deviceAdapter, whatIsMerelyOnIsTurnedByAnybody) {
    make(R"("useOnlyForTrigger": true, "functionToSetPlayer": "setCurrentUser",)");
    press(anna);
    go(anna);
    come(ben);
    EXPECT_EQ(heard(), "anna in anna turn on");
    press(ben);
    EXPECT_EQ(heard(), "ben turn off");
    EXPECT_THAT(thing->playerFoundList, testing::ElementsAre(&ben->object()));
    go(ben);
    EXPECT_EQ(heard(), "out");
    EXPECT_TRUE(!thing->playerInside && !thing->currentPlayer);
}

TEST_F(deviceAdapter, freeInteractionGoesOnUntilOneWalksAwayOrMust) {
    const struct {
        const char* what;
        std::function<void()> ends;
        const char* told;
    } cases[] = {
            {"she must let go", [&] { anna->letGo(); }, "turn off"},
            {"the thing sends her away", [&] { thing->stopUseDeviceToPlayer(); }, "turn off"},
            {"she walks away, Ben stays", [&] { go(anna); }, "turn off"},
            {"the last one walks away", [&] { go(ben), go(anna); }, "turn off out"},
            {"she vanishes", [&] { world().destroyNow(&anna->object()), seconds(0.1f); }, "turn off"},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        make(R"("useOnlyForTrigger": true, "useFreeInteraction": true,)", true);
        press(anna), press(anna);
        come(ben);
        press(ben);
        EXPECT_EQ(heard(), "anna in anna turn on more no");
        c.ends();
        EXPECT_EQ(heard(), c.told);
        EXPECT_FALSE(thing->usingDevice || (anna && keeps(anna)));
        world().clear(true);
    }
}

TEST_F(deviceAdapter, freeInteractionThatKeepsNobodyEndsWithTheLastOfTwo) {
    for (const bool annaGoesFirst : {true, false}) {
        make(R"("useOnlyForTrigger": true, "useFreeInteraction": true,)");
        press(anna), come(ben), press(ben);
        EXPECT_EQ(heard(), "anna in anna turn on ben more");
        for (const bool annaGoes : {annaGoesFirst, !annaGoesFirst}) go(annaGoes ? anna : ben);
        EXPECT_FALSE(thing->usingDevice);
        heard(), come(ben), press(ben);
        EXPECT_EQ(heard(), "ben in ben turn on");
        world().clear(true);
    }
}

TEST_F(deviceAdapter, aPlainThingGoesOnWhenSomebodyComes) {
    make("");
    EXPECT_EQ(heard(), "anna turn on in");
    press(anna);
    go(anna);
    EXPECT_EQ(heard(), "anna");
    EXPECT_TRUE(thing->usingDevice);
    thing->setDeviceState(false);
    EXPECT_EQ(heard(), "turn off");
    come(anna), come(ben);
    EXPECT_EQ(heard(), "anna turn on in");
}

TEST_F(deviceAdapter, theLastOneWhoLeavesEndsIt) {
    const struct {
        const char* what;
        std::function<void()> leaves;
    } cases[] = {
            {"on foot", [&] { go(anna); }},
            {"switched off", [&] { anna->object().setActive(false), seconds(0.1f); }},
            {"destroyed", [&] { world().destroyNow(&anna->object()), seconds(0.1f); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        make(R"("useMoveCameraToDevice": true, "disableDeviceWhenStopUsing": true,)");
        come(ben);
        heard();
        go(ben);
        EXPECT_EQ(heard(), "");
        c.leaves();
        EXPECT_EQ(heard(), "turn off out");
        EXPECT_TRUE(!thing->currentPlayer && thing->playerFoundList.empty());
        world().clear(true);
    }
}

TEST_F(deviceAdapter, lateCallsStartNothing) {
    make(R"("useOnlyForTrigger": true, "stopUsingDeviceWhenUnlock": true,)", true);
    press(anna), press(anna);
    heard();
    thing->stopUsindDevice(), thing->stopUseDeviceToPlayer(), thing->cancelUseElectronicDevice();
    EXPECT_EQ(heard(), "");
    press(anna);
    thing->stopUsindDevice();
    EXPECT_EQ(heard(), "anna turn on turn off");
}

TEST_F(deviceAdapter, whoDiesOfItIsFree) {
    make(R"("useOnlyForTrigger": true,)", true);
    const auto label = thing->object().get<deviceStringAction>();
    label->setUsingDeviceState = true;
    world().find("thing/chair")->get<seat>()->onUse.bind(anna, "letGo");
    heard();
    press(anna);
    EXPECT_EQ(heard(), "anna turn turn off");
    EXPECT_FALSE(keeps(anna) || thing->usingDevice || label->usingDevice);
}

TEST_F(deviceAdapter, whatBeginsByItselfCanBeLeftToo) {
    const struct {
        const char* what;
        std::function<void()> ends;
    } cases[] = {
            {"she presses the key", [&] { anna->useDevice(); }},
            {"she falls", [&] { anna->letGo(); }},
            {"the thing sends her away", [&] { thing->stopUseDeviceToPlayer(); }},
    };

    for (const std::string by : {"her coming", "a dialog", "a button"})
        for (const auto& c : cases) {
            SCOPED_TRACE(by + ", " + c.what);
            make(by == "her coming" ? "" : R"("useOnlyForTrigger": true,)", true);
            if (by == "a dialog") thing->setPlayerManually(&anna->object()), thing->activateDevice();
            if (by == "a button") {
                const auto button = world().create("button")->add<seat>();
                button->keeps = false;
                button->onUse.bind(thing, "activateDevice");
                anna->useCurrentDevice(&button->object());
            }
            // that is what the key does now
            EXPECT_TRUE(keeps(anna) && anna->objectToUse == &thing->object() && !anna->currentDeviceToUseFound);
            seconds(0.1f);
            c.ends();
            seconds(0.1f);
            EXPECT_FALSE(keeps(anna) || thing->usingDevice || anna->playerControllerManager->isUsingDevice());
            world().clear(true);
        }
}

TEST_F(deviceAdapter, worksBeforeItsFirstFrame) {
    make("");
    const auto terminal =
            build(R"({ "name": "terminal", "electronicDevice": { "useMoveCameraToDevice": true }, "moveCameraToDevice": {} })")
                    ->get<electronicDevice>();
    terminal->setPlayerManually(&anna->object());
    terminal->activateDevice();
    EXPECT_TRUE(anna->isUsing(&terminal->object()));
}

TEST_F(deviceAdapter, whoIsRefusedKeepsTheIcon) {
    make(R"("useOnlyForTrigger": true,)", true);
    const auto label = thing->object().get<deviceStringAction>();
    label->setUsingDeviceState = label->hideIconOnUseDevice = label->showIcon = true;
    label->setDeviceAction("Sit");
    press(anna);
    come(ben);
    press(ben);
    EXPECT_TRUE(ben->iconButtonCanBeShown && !anna->iconButtonCanBeShown);
}

TEST_F(deviceAdapter, whoIsNamedFromAfarIsNotInside) {
    make(R"("useOnlyForTrigger": true,)");
    thing->setPlayerManually(&ben->object());
    EXPECT_EQ(heard(), "anna in ben in");
    go(anna);
    EXPECT_EQ(heard(), "out");
    EXPECT_FALSE(thing->playerInside);
}

TEST_F(deviceAdapter, theGamesOwnPeopleReadNoMessages) {
    make("");
    anna->checkShowObjectMessage("Locked", 1);
    seconds(0.1f);
}

TEST_F(deviceAdapter, aThingThatWasSwitchedOffKeepsNobody) {
    for (const bool keepsHer : {true, false}) {
        make(R"("useOnlyForTrigger": true,)", keepsHer);
        press(anna);
        thing->object().setActive(false);
        seconds(0.1f);
        EXPECT_FALSE(keeps(anna) || thing->playerInside);
        thing->object().setActive(true);
        seconds(0.1f);
        EXPECT_TRUE(thing->playerInside);
        EXPECT_EQ(thing->usingDevice, !keepsHer);  // a lamp is still on
        world().clear(true);
    }
}

TEST_F(deviceAdapter, tellsAtItsRateThatSomebodyIsInside) {
    atAllRates([&] {
        make(R"("useOnlyForTrigger": true, "activateEventOnTriggerStay": true, "eventOnTriggerStayRate": 0.25, "triggerStayEvent": [ { "call": "hear", "with": "." } ],)");
        press(anna);
        heard();
        seconds(5);
        EXPECT_NEAR(static_cast<float>(heard().size()) / 2, 20, 1);
        go(anna);
        heard();
        seconds(1);
        EXPECT_EQ(heard(), "");
    });
}

TEST_F(deviceAdapter, isTakenFromAllWhoAreNear) {
    make(R"("useOnlyForTrigger": true, "disableAndRemoveDeviceWhenUnlock": true,)");
    press(anna);
    come(ben);  // while it is on
    const auto listed = [&] { return anna->existInDeviceList(&thing->object()) + ben->existInDeviceList(&thing->object()); };
    EXPECT_EQ(listed(), 2);
    thing->removeDeviceFromListWithoutDisablingDevice();
    EXPECT_EQ(listed(), 0);
    thing->addDeviceToList();
    EXPECT_EQ(listed(), 2);
    thing->unlockObject();
    EXPECT_EQ(listed(), 0);
    go(ben), come(ben);
    EXPECT_EQ(listed(), 0);
}

TEST_F(deviceAdapter, itsLabelSaysWhatCanBeDone) {
    const auto door = build(
            R"({ "name": "door", "active": false, "deviceStringAction": { "deviceAction": "Open", "secondaryDeviceAction": "Close" } })");
    const auto label = door->get<deviceStringAction>();
    label->changeActionName(true);  // while its room sleeps
    door->setActive(true);
    EXPECT_EQ(label->getDeviceAction(), "Close");
    label->changeActionName(false);
    EXPECT_EQ(label->getDeviceAction(), "Open");
    label->secondaryDeviceAction = "";
    label->changeActionName(true);
    EXPECT_EQ(label->getDeviceAction(), "Open");
    EXPECT_EQ(label->getRegularTransformForIcon(), &door->transform);
}

TEST_F(deviceAdapter, whoIsInsideAZoneThatGoesOffHasLeft) {
    make(R"("useOnlyForTrigger": true,)");
    heard();
    const auto zone = thing->object().get<collider>();
    zone->setEnabled(false);
    go(anna);
    zone->setEnabled(true);
    seconds(0.1f);
    EXPECT_EQ(heard(), "out");
    EXPECT_TRUE(thing->playerFoundList.empty() && !thing->playerInside);
    come(anna);
    EXPECT_EQ(heard(), "anna in");
}
