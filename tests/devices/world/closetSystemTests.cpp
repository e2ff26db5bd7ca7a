#include "devices/world/closetSystem.h"
#include "devices/core/simpleActionButton.h"
#include "melee/grab/grabbedObjectState.h"
#include "tests/support/testScene.h"

/// Two drawers, half a metre long, far from the middle of the world; behind each lies a thing.
class closetTests : public testScene {
protected:
    void make(const std::string& settings = "", const std::string& doorSettings = "", const char* speed = "2") {
        const auto door = [&](const std::string& name, const std::string& other) {
            return R"({ "doorTransform": ")" + name + R"(", "openedPosition": ")" + name + R"(Open", "rotatedPosition": ")" + name
                    + R"(Open", "openSpeed": )" + std::string(speed) + R"(, "othersDoors": [")" + other + R"("], "objectsInDoor": [")"
                    + name + "Thing\"]" + doorSettings + " }";
        };
        closet = build(R"({ "name": "closet", "localPosition": [50, 0, 9], "closetSystem": { "closetDoorList": [ )" + door("left", "right")
                + ", " + door("right", "left") + " ]" + settings + R"( }, "children": [
            { "name": "left" }, { "name": "leftOpen", "localPosition": [0, 0, 0.5], "localRotation": [0, 90, 0] }, { "name": "leftThing" }, { "name": "place" },
            { "name": "right" }, { "name": "rightOpen", "localPosition": [0, 0, 0.5], "localRotation": [0, 90, 0] }, { "name": "rightThing" } ] })")
                         ->get<closetSystem>();
        frames(2);
    }

    transform& part(const char* name) const { return *closet->object().transform.find(name); }

    void press(const char* name) { closet->changeDoorOpenCloseState(&part(name)); }

    bool isThere(const char* name) const { return part(name).object().isActive(); }

    ref<closetSystem> closet;
};

TEST_F(closetTests, drawersSlideStraightAndTurnBack) {
    atAllRates([&] {
        make();
        press("left");
        seconds(0.13f);
        const vector3 way = part("left").localPosition();
        EXPECT_NEAR(way.z, 0.25f, 0.09f);
        EXPECT_NEAR(way.x, 0, 1e-4f);
        seconds(0.2f);
        EXPECT_TRUE(part("left").localPosition() == vector3(0, 0, 0.5f) && closet->closetDoorList[0]->opened);
        press("left");
        seconds(0.1f);
        press("left");  // midway
        seconds(0.4f);
        EXPECT_TRUE(closet->closetDoorList[0]->opened);
        make(R"(, "openType": "rotate")", "", "4");
        press("left");
        seconds(0.125f);
        EXPECT_NEAR(part("left").localEulerAngles().y, 45, 16);
        seconds(0.2f);
        EXPECT_NEAR(part("left").localEulerAngles().y, 90, 0.01f);
    });
}

TEST_F(closetTests, itsThingsAreThereUntilTheLastDoorIsShut) {
    make();
    EXPECT_FALSE(isThere("leftThing") || isThere("rightThing"));
    press("left");
    seconds(0.4f);
    EXPECT_TRUE(isThere("leftThing") && isThere("rightThing"));
    press("right");
    seconds(0.4f);
    press("left");
    seconds(0.4f);
    EXPECT_TRUE(isThere("leftThing") && isThere("rightThing"));
    press("right");
    seconds(0.4f);
    EXPECT_FALSE(isThere("leftThing") || isThere("rightThing"));

    press("left");  // the only one that is ever opened
    seconds(0.4f);
    part("leftThing").object().add<grabbedObjectState>()->setGrabbedState(true);
    frames(2);
    press("left");
    seconds(0.1f);
    closet->object().setActive(false);  // cut off, it is shut
    closet->object().setActive(true);
    EXPECT_TRUE(isThere("leftThing"));  // somebody has it
    EXPECT_FALSE(isThere("rightThing"));
}

/// Whoever pressed a drawer that stays open once more had lost what lay in it.
TEST_F(closetTests, aDrawerThatStaysOpenKeepsItsThings) {
    make("", R"(, "onlyOneDoor": true, "canBeClosed": false)");
    for (const float wait : {0.1f, 0.4f, 0.4f}) {
        press("left"), seconds(wait);
        EXPECT_TRUE(isThere("leftThing"));
    }
    EXPECT_TRUE(closet->closetDoorList[0]->opened);
}

TEST_F(closetTests, makesItsThingsOnceAndTakesOthersIn) {
    make("",
            R"(, "spawnObjectsInsideAtStart": true, "onlyOneDoor": true, "objectToSpawInfoList": [ { "objectToSpawn": "template:playground/ball", "positionToSpawn": "place" } ])");
    const auto apple = build(R"({ "name": "apple" })"),
               button = build(R"({ "name": "put", "simpleActionButton": { "objectToActive": "scene:apple" } })");
    closet->setObjectToAddToCloset(button);
    closet->addObjectToCloset(&part("left"));  // it is shut
    EXPECT_FALSE(apple->parent());
    for (int i = 0; i < 3; ++i) press("left"), seconds(0.4f);
    EXPECT_EQ(part("place").childCount(), 1);
    closet->addObjectToCloset(&part("left"));
    EXPECT_EQ(apple->parent()->name, "left");
    press("left");
    seconds(0.4f);
    EXPECT_FALSE(apple->isActive());
}
