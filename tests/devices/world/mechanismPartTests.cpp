#include "devices/world/mechanismPart.h"
#include "devices/core/electronicDevice.h"
#include "devices/world/putGear.h"
#include "devices/world/rotatoryGear.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/playerScene.h"

class gears : public playerScene {
protected:
    void make(float turned, const std::string& whenPlaced = "") {
        build(R"([
          { "name": "gear", "tag": "box", "localPosition": [0, 1, 2], "boxCollider": { "size": [0.5, 0.5, 0.1] }, "rigidBody": { "isKinematic": true }, "rotatoryGear": {} },
          { "name": "socket", "active": false, "localPosition": [0, 1, 2], "boxCollider": { "isTrigger": true }, "putGear": { "initPos": "entry", "finalPos": "seat", "parent": "scene:machine",
              "eventOnGearPlaced": [ { "on": "scene:count", "call": "setLocalScale", "with": [2, 2, 2] } )"
                + whenPlaced
                + R"( ] }, "children": [ { "name": "entry", "localPosition": [0, 0, 2] }, { "name": "seat", "localPosition": [0, 0, 3] } ] },
          { "name": "count" },
          { "name": "machine", "localPosition": [0, 1, 5.5], "electronicDevice": { "unlockFunctionCall": [ { "on": "scene:count", "call": "setTag", "with": "open" } ] },
            "mechanismPart": { "enableRotation": true, "mechanimType": 1, "rotateDirection": [0, 0, 1], "rotor": "rotor", "gear": "scene:gear" }, "children": [ { "name": "rotor" } ] } ])");
        gear = world().find("gear");
        socket = world().find("socket");
        machine = world().find("machine")->get<mechanismPart>();
        socket->transform.find("seat")->setLocalEulerAngles({0, 0, turned});
    }

    ref<sceneObject> gear, socket;
    ref<mechanismPart> machine;
};

TEST_F(gears, aSocketTakesOneOutOfTheHandsAndSeatsIt) {
    atAllRates([&] {
        makePlayer();
        make(90);
        seconds(0.5f);
        const auto hands = body->get<grabObjects>();
        hands->grabObjectsPhysicallyEnabled = false;
        hands->grabCurrenObject(gear);
        ASSERT_TRUE(hands->isGrabbedObject());
        socket->setActive(true);
        seconds(0.2f);
        EXPECT_FALSE(hands->isGrabbedObject());
        EXPECT_FALSE(gear->get<rigidBody>());
        EXPECT_EQ(gear->tag(), "box");
        EXPECT_EQ(world().find("count")->transform.localScale().x, 2);
        seconds(1);
        EXPECT_LT(angleBetween(gear->transform.rotation(), rotation::fromEuler(0, 0, 90)), 0.1f);
        seconds(1);
        EXPECT_EQ(gear->transform.position(), vector3(0, 1, 5));
        EXPECT_FALSE(socket->get<putGear>()->isEnabled());
    });
}

TEST_F(gears, aMachineRunsOnceHandsHaveTurnedItsGearIntoLine) {
    makePlayer();
    make(0);
    gear->transform.setEulerAngles({0, 0, 60});
    const auto hands = body->get<grabObjects>();
    machine->setGearActivatedState(true);
    seconds(0.1f);
    EXPECT_FALSE(machine->rotatoryGearEngaged);
    gear->transform.setEulerAngles({0, 0, -11});
    frames(1);
    EXPECT_FALSE(machine->rotatoryGearEngaged);
    hands->grabCurrenObject(gear);
    ASSERT_TRUE(hands->isGrabbedObject());
    frames(2);  // held, it turns by itself
    EXPECT_TRUE(machine->rotatoryGearEngaged);
    EXPECT_FALSE(hands->isGrabbedObject());
    EXPECT_EQ(gear->tag(), "Untagged");
    EXPECT_EQ(world().find("count")->tag(), "open");
    const rotation before = gear->transform.rotation(), rotor = machine->rotor->transform.rotation();
    seconds(1);
    EXPECT_NEAR(angleBetween(before, gear->transform.rotation()), 10, 0.5f);
    EXPECT_NEAR(angleBetween(rotor, machine->rotor->transform.rotation()), 10, 0.5f);
}

TEST_F(gears, aMachineThatHearsOfItsGearAtOnceStillWantsItTurned) {
    make(130, R"(, { "on": "scene:machine", "call": "setGearActivatedState", "with": true })");
    socket->setActive(true);
    seconds(4);
    EXPECT_EQ(gear->transform.position(), vector3(0, 1, 5));
    EXPECT_FALSE(machine->rotatoryGearEngaged);
}
