#include "character/gravity/gravitySystem.h"
#include "core/behaviours/changePlayerStateOnTriggerSystem.h"
#include "core/remoteEventActivator.h"
#include "tests/support/witness.h"
#include "tests/vehicles/vehicleScene.h"
using enum keyCode;

/// Who comes and who goes, told by zones that a scene puts down.
class eventTriggerSystemZones : public vehicleScene {
protected:
    static std::string zone(const std::string& shape) {
        return R"({ "name": "zone", "witness": {}, )" + shape
                + R"(, "eventTriggerSystem": { "useTagToTrigger": true, "tagNeededToTrigger": "Player", "callFunctionEveryTimeTriggered": true, "dontUseDelay": true,
            "triggerEventType": "both", "enterEventList": [ { "useEventFunction": true, "eventFunction": [ { "call": "hear", "with": "in" } ] } ],
            "exitEventList": [ { "useEventFunction": true, "eventFunction": [ { "call": "hear", "with": "out" } ] } ] } })";
    }

    static std::string heard() { return world().find("zone")->get<witness>()->take(); }
};

TEST_F(eventTriggerSystemZones, areLeftByWhoDrivesAway) {
    makeVehicle("car", zone(R"("boxCollider": { "isTrigger": true, "size": [8, 4, 8] })"));
    getIn();
    hold({W}, 4);
    ASSERT_GT(car->transform.position().z, 20);
    EXPECT_EQ(heard(), "in out");
}

/// Round a corner, say. The parts overlap.
TEST_F(eventTriggerSystemZones, mayConsistOfTwoParts) {
    const std::string parts =
            R"("boxCollider": { "isTrigger": true, "center": [0, 3, 4], "size": [4, 8, 4] }, "boxCollider#2": { "isTrigger": true, "center": [0, 3, 9], "size": [4, 8, 8] })";
    makePlayer("character", zone(parts));
    hold({W}, 5);
    EXPECT_EQ(heard(), "in out");
    world().clear(true);

    makePlayer("character",
            R"({ "name": "weightless", )" + parts
                    + R"(, "setGravity": { "useWithPlayer": true, "setZeroGravity": true, "useAnimation": false },
        "setGravity#2": { "typeOfTrigger": "exit", "useWithPlayer": true, "setRegularGravity": true, "useAnimation": false } })");
    for (const float way : {4.f, 5.5f, 7.f, 8.5f, 10.f}) {
        body->transform.setPosition({0, 1, way});
        seconds(0.3f);
        EXPECT_TRUE(body->get<gravitySystem>()->isZeroGravityModeOn()) << way;
    }
}

/// Not for each sole of his feet, too, which would be handed over in his place. He may be named as a whole.
TEST_F(eventTriggerSystemZones, meetAPlayerOnceAlsoWhenTheyAreForAnybody) {
    const char* const all = R"("justCallOnTrigger": true)";

    const struct {
        const char *who, *later;
    } cases[] = {
            {all, ""}, {all, R"("secondsDelay": 0.7, )"}, {R"("useObjectToTrigger": true, "objectNeededToTrigger": "scene:player")", ""}};

    for (const auto& [who, later] : cases) {
        SCOPED_TRACE(who + std::string(later));
        makePlayer("character",
                R"({ "name": "zone", "witness": {}, "localPosition": [0, 1, 5], "boxCollider": { "isTrigger": true, "size": [4, 2, 4] },
            "eventTriggerSystem": { )"
                        + std::string(who) + R"(, "callFunctionEveryTimeTriggered": true, "eventList": [ { )" + std::string(later)
                        + R"("sendObjectDetected": true, "sendObjectDetectedByEvent": true,
                "eventToSendObjectDetected": [ { "call": "hearObject" } ] } ] } })");
        hold({W}, 4);
        EXPECT_EQ(heard(), "body");
        world().clear(true);
    }
}

/// One names what one has put into the scene, and that is the whole vehicle, or player, wherever he hangs since his ride.
TEST_F(eventTriggerSystemZones, mayBeForWhoIsNamedAsAWhole) {
    makeVehicle("car",
            R"({ "name": "zone", "witness": {}, "localPosition": [2.2, 1, 12], "boxCollider": { "isTrigger": true, "size": [8, 4, 4] },
        "eventTriggerSystem": { "useObjectToTrigger": true, "objectNeededToTrigger": "scene:it", "eventList": [ { "useEventFunction": true, "eventFunction": [ { "call": "hear", "with": "car" } ] } ] },
        "eventTriggerSystem#2": { "useObjectToTrigger": true, "objectNeededToTrigger": "scene:player", "eventList": [ { "useEventFunction": true, "eventFunction": [ { "call": "hear", "with": "player" } ] } ] },
        "remoteEventActivator": { "assignObjectManually": true, "objectToAssign": "scene:player" },
        "changePlayerStateOnTriggerSystem": { "setPlayerManually": true, "playerToConfigure": "scene:player", "useEventOnTrigger": true, "eventOnTrigger": [ { "call": "hear", "with": "changed" } ] } })");
    const vector3 besideIt = body->transform.position();
    getIn();
    getIn();  // the same key leads out
    body->transform.setPosition({2.2f, 1, 12});
    seconds(0.3f);
    EXPECT_EQ(heard(), "player");
    const auto toHim = world().find("zone")->get<remoteEventActivator>();
    toHim->callEvent();
    EXPECT_EQ(toHim->currentObjectToCall, body);
    world().find("zone")->get<changePlayerStateOnTriggerSystem>()->changePlayerState();
    EXPECT_EQ(heard(), "changed");
    body->transform.setPosition(besideIt);
    seconds(0.3f);
    getIn();
    hold({W}, 4);
    EXPECT_EQ(heard(), "car");
}

/// A relay is told of him, not of his feet, too.
TEST_F(eventTriggerSystemZones, relaysTellOfAPlayerOnce) {
    for (const char* whom : {"", R"("objectToCollide": "scene:player/body", )", R"("objectToCollide": "scene:player", )"}) {
        SCOPED_TRACE(whom);
        makePlayer("character",
                R"({ "name": "zone", "witness": {}, "localPosition": [0, 1, 5], "boxCollider": { "isTrigger": true, "size": [4, 2, 4] },
            "checkCollisionType": { )"
                        + std::string(whom)
                        + R"("onTriggerEnter": true, "onTriggerExit": true, "onTriggerEnterFunctionName": "hearObject", "useEvents": true, "onTriggerExitEvent": [ { "call": "hear", "with": "out" } ] } })");
        hold({W}, 4);
        EXPECT_EQ(heard(), "body out");
        world().clear(true);
    }
}
