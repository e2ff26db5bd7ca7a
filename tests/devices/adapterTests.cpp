#include "tests/devices/seat.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"

/// A thing that says what it is told to do, with a chair that keeps who uses it, if it is asked to. Anna stands before it, Ben far away.
class deviceAdapter : public testScene {
protected:
    void make(const std::string& settings, bool keeps = false) {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } },
          { "name": "thing", "tag": "device", "localPosition": [0, 1, 0], "boxCollider": { "isTrigger": true, "size": [4, 2, 4] }, "witness": {}, "deviceStringAction": {},
            "children": [ { "name": "chair", "seat": { "keeps": )" + std::string(keeps ? "true" : "false") + R"( } } ],
            "electronicDevice": { )" + settings + R"(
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
        press(ben);
        EXPECT_EQ(heard(), "no");
        EXPECT_TRUE(keeps(anna) && !keeps(ben) && thing->currentPlayer == &anna->object());
        thing->setDeviceCanBeUsedState(false);             // starting may be refused, leaving never
        anna->useDevice();
        EXPECT_EQ(heard(), "turn off");
        press(ben);
        EXPECT_EQ(heard(), "ben no");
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
