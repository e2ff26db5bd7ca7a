#include "devices/world/elevatorSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/electronicDevice.h"
#include "devices/world/doorSystem.h"
#include "devices/world/elevatorFloorsPanel.h"
#include "devices/world/hologramDoor.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

/// A cabin of 4 by 4 metres between three floors, 10 metres apart, with a door of its own and one on each floor.
class elevatorTests : public playerScene {
protected:
    void makeLift(const std::string& settings = "", const std::string& more = "", const std::string& doorSettings = "",
            const std::string& doorParts = "") {
        const auto door = [&](const std::string& name, const std::string& extra, const std::string& parts) {
            return R"({ "name": ")" + name
                    + R"(", "doorSystem": { "doorTypeInfo": "button", "openSpeed": 4, "doorsInfo": [ { "doorMesh": "leaf", "openedPosition": "open" } ])"
                    + extra + " }" + parts + R"(,
                "children": [ { "name": "leaf" }, { "name": "open", "localPosition": [1, 0, 0] } ] })";
        };
        std::string floors, marks;
        for (int i = 0; i < 3; ++i) {
            const std::string n = std::to_string(i);
            floors += std::string(i ? ", " : "") + R"({ "floorNumber": )" + std::to_string(i + 4) + R"(, "floorPosition": "../floor)" + n
                    + R"(", "floorButton": "../floor)" + n + R"(/button", "outsideElevatorDoor": "../floor)" + n
                    + R"(/door", "useEventsOnMoveStartAndEnd": true, "eventOnMoveStart": [ { "on": "..", "call": "hear", "with": "to)" + n
                    + R"(" } ], "eventOnMoveEnd": [ { "on": "..", "call": "hear", "with": "at)" + n + R"(" } ] })";
            marks += R"({ "name": "floor)" + n + R"(", "localPosition": [0, )" + std::to_string(i * 10)
                    + R"(, 0], "children": [ { "name": "button" }, )" + door("door", doorSettings, doorParts) + " ] }, ";
        }
        shaft = build(R"({ "name": "shaft", "witness": {}, "localPosition": [0, 0.2, 30], "children": [ )" + marks
                + R"({ "name": "cabin", "rigidBody": { "isKinematic": true },
            "boxCollider": { "isTrigger": true, "size": [4, 3, 4], "center": [0, 1.5, 0] }, "elevatorSystem": { "insideElevatorDoor": "door", "floors": [ )"
                + floors + " ]" + settings + R"( },
            "children": [ { "name": "ground", "tag": "moving", "localPosition": [0, -0.1, 0], "boxCollider": { "size": [4, 0.2, 4] } }, )"
                + door("door", "", "") + R"( ] } ] })");
        if (!more.empty()) build(more);
        lift = shaft->transform.find("cabin")->object().get<elevatorSystem>();
        seconds(0.1f);
    }

    void enter(const ref<sceneObject>& who, vector3 place) {
        who->transform.setPosition(lift->object().transform.position() + place);
        seconds(0.5f);
    }

    ref<sceneObject> button(int floor) const { return &shaft->transform.find("floor" + std::to_string(floor) + "/button")->object(); }

    doorSystem& door(int floor) const {
        return *shaft->transform.find("floor" + std::to_string(floor) + "/door")->object().get<doorSystem>();
    }

    float height() const { return lift->object().transform.localPosition().y; }

    std::string heard() { return shaft->get<witness>()->take(); }

    ref<sceneObject> shaft;
    ref<elevatorSystem> lift;
};

/// He came along with the player, and was shut in behind him.
TEST_F(elevatorTests, waitsForACompanionToGetOut) {
    makePlayer("character");
    makeLift("",
            R"([ { "template": "managers/factions" }, { "name": "friend", "template": "npc/friend", "localPosition": [0, 0.25, 30] } ])");
    lift->callElevator(button(0));
    const ref<sceneObject> companion = &world().first<findObjectivesSystem>()->object();
    enter(body, {0, 0.05f, 1});
    ASSERT_TRUE(lift->inside);
    enter(body, {0, 0, -3});
    EXPECT_TRUE(door(0).isDoorOpened());
    companion->get<ragdollActivator>()->pushCharacterWithoutForce(), seconds(1);
    EXPECT_TRUE(door(0).isDoorOpened()) << "he lies in there";
    seconds(7);
    enter(companion, {3, 0, -3});
    seconds(0.5f);
    EXPECT_TRUE(door(0).isDoorClosed());
}

TEST_F(elevatorTests, goesWhereItIsCalledAndOpensThere) {
    atAllRates([&] {
        makeLift();
        lift->callElevator(button(0));
        seconds(0.5f);
        EXPECT_TRUE(door(0).isDoorOpened() && lift->insideElevatorDoorSystem->isDoorOpened());
        lift->callElevator(button(2));
        seconds(0.15f);
        EXPECT_FALSE(lift->moving);  // its doors take a quarter of a second
        seconds(0.65f);
        EXPECT_NEAR(height(), 10, 2);
        seconds(0.6f);
        EXPECT_EQ(height(), 20);
        seconds(0.4f);
        EXPECT_TRUE(door(0).isDoorClosed() && door(2).isDoorOpened() && lift->insideElevatorDoorSystem->isDoorOpened());
        EXPECT_EQ(heard(), "to2 at2");
        lift->callElevator(button(2));  // and shuts them when it is called once more
        seconds(0.5f);
        EXPECT_TRUE(door(2).isDoorClosed());
    });
}

TEST_F(elevatorTests, whoeverIsInItStaysWhereHeStands) {
    atAllRates([&] {
        makePlayer();
        makeLift("",
                R"([ { "name": "crate", "boxCollider": { "size": [0.5, 0.5, 0.5] }, "rigidBody": { "mass": 20 } }, { "name": "friend", "template": "characterBody", "tag": "friend", "playerController": { "usedByAI": true } } ])");
        const auto crate = world().find("crate"), other = world().find("friend");
        const transform& cabin = lift->object().transform;
        crate->transform.setPosition(cabin.position() + vector3(-1.2f, 0.27f, 1));
        other->transform.setPosition(cabin.position() + vector3(1.2f, 0.02f, 1));
        enter(body, {0, 0.02f, -0.5f});
        const std::vector<ref<sceneObject>> all{body, crate, other};
        std::vector<vector3> places;
        for (const auto& who : all) places.push_back(cabin.pointToLocal(who->transform.position()));
        EXPECT_TRUE(lift->inside && lift->goToNumberFloor(2));
        seconds(1);
        EXPECT_TRUE(lift->moving && body->transform.isSameOrBelow(&lift->object().transform));
        for (const int floor : {2, 0}) {
            if (!floor) lift->goToNumberFloor(0);
            float worst = 0;
            for (int i = 0; i < 200; ++i) {
                frames(1);
                for (std::size_t n = 0; n < all.size(); ++n)
                    worst = std::max(worst, distance(cabin.pointToLocal(all[n]->transform.position()), places[n]));
            }
            seconds(2);
            EXPECT_EQ(height(), static_cast<float>(floor) * 10);
            EXPECT_LT(worst, 0.01f);
        }
        EXPECT_FALSE(body->get<playerController>()->isMovingOnPlatformActive());
    });
}

TEST_F(elevatorTests, throwsNobodyWhoStandsBelowIt) {
    atAllRates([&] {
        makePlayer();
        makeLift();
        lift->object().transform.setLocalPosition({0, 10, 0});
        lift->currentFloor = 1;
        body->transform.setPosition({0, 0.05f, 30});
        seconds(0.3f);
        lift->callElevator(button(0));
        float highest = 0;
        for (int i = 0; i < 300; ++i) frames(1), highest = std::max(highest, body->transform.position().y);
        EXPECT_EQ(height(), 0);
        EXPECT_LT(highest, 0.5f);
    });
}

TEST_F(elevatorTests, shutsItsDoorsBehindTheLast) {
    makePlayer("character",
            R"({ "name": "other", "template": "characterBody", "tag": "Player", "playerController": { "usedByAI": true } })");
    const auto other = world().find("other");
    makeLift();
    enter(other, {1.2f, 0.02f, 1});
    enter(body, {0, 0.02f, -0.5f});
    lift->openOrCloseElevatorDoors();
    seconds(0.5f);
    enter(body, {0, 0, 20});
    EXPECT_TRUE(lift->inside && lift->insideElevatorDoorSystem->isDoorOpened() && door(0).isDoorOpened());
    enter(other, {3, 0, 20});
    EXPECT_TRUE(!lift->inside && lift->insideElevatorDoorSystem->isDoorClosed() && door(0).isDoorClosed());
}

TEST_F(elevatorTests, theNewestWishCountsWhileItWaits) {
    makePlayer();
    makeLift();
    EXPECT_FALSE(lift->goToNumberFloor(1));  // nobody is in it
    enter(body, {0, 0.02f, 0});
    EXPECT_FALSE(lift->goToNumberFloor(0) || lift->goToNumberFloor(3) || lift->goToNumberFloor(-1));
    lift->callElevator(button(0));
    seconds(0.5f);
    lift->nextFloor();
    lift->nextFloor();
    seconds(2);
    EXPECT_EQ(height(), 20);
    EXPECT_TRUE(door(1).isDoorClosed());
    lift->moveBetweenTwoPositions();  // up: there is nothing
    lift->moveBetweenTwoPositions();
    seconds(2);
    EXPECT_EQ(height(), 10);
}

TEST_F(elevatorTests, neverWaitsForEver) {
    struct {
        const char* what;
        std::function<void()> happens;
    } const cases[] = {{"its door was opened by somebody else", [&] { door(0).openDoors(); }},
            {"it is opened and can not be closed", [&] { door(0).openDoors(), seconds(0.5f), door(0).disableDoorOpenCloseAction = true; }},
            {"the room before it is off", [&] { door(0).openDoors(), seconds(0.1f), door(0).object().setActive(false); }},
            {"the door is gone", [&] { door(0).openDoors(), world().destroy(&door(0).object()); }},
            {"it was off itself",
                    [&] { lift->callElevator(button(1)), lift->object().setActive(false), seconds(0.1f), lift->object().setActive(true); }},
            {"it was off on its way", [&] {
                 lift->callElevator(button(1)), seconds(0.5f), lift->object().setActive(false), seconds(0.1f),
                         lift->object().setActive(true);
             }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeLift();
        c.happens();
        lift->callElevator(button(1));
        seconds(3);
        EXPECT_EQ(height(), 10);
        EXPECT_TRUE(door(1).isDoorOpened());
        EXPECT_FALSE(lift->moving || lift->closingDoors);
        world().clear(true);
    }
    makeLift();
    door(0).locked = true;
    lift->callElevator(button(1));
    seconds(1);
    EXPECT_TRUE(lift->lockedElevator && height() == 0);
}

TEST_F(elevatorTests, whoRidesIsFreeWhenItGoes) {
    for (const bool destroyed : {false, true}) {
        makePlayer();
        makeLift();
        enter(body, {0, 0.02f, 0});
        lift->goToNumberFloor(2);
        seconds(0.3f);
        const auto cabin = ref<sceneObject>(&lift->object());
        if (destroyed) world().destroy(cabin);
        else cabin->setActive(false);
        seconds(3);
        ASSERT_TRUE(body && body->isActiveInScene());
        EXPECT_FALSE(body->get<playerController>()->isMovingOnPlatformActive()
                || body->get<playerController>()->isPlayerSetAsChildOfParent());
        EXPECT_NEAR(body->transform.position().y, 0, 0.1f);
        world().clear(true);
    }
}

TEST_F(elevatorTests, waitsForAPanelOfLightThatIsAboutToOpen) {
    makeLift("", "", R"(, "hologram": ".")", R"(, "hologramDoor": { "doorToOpen": ".", "openDelay": 0.5 })");
    lift->callElevator(button(0));
    seconds(0.2f);
    lift->callElevator(button(1));
    seconds(0.5f);
    EXPECT_FALSE(lift->moving);
    seconds(3);
    EXPECT_EQ(height(), 10);
    EXPECT_TRUE(door(0).isDoorClosed() && door(1).isDoorOpened());
}

TEST_F(elevatorTests, whoFallsBetweenTwoFloorsGetsUpOnTheNext) {
    makePlayer();
    makeLift(R"(, "elevatorSpeed": 4)");
    enter(body, {0, 0.02f, 0});
    lift->goToNumberFloor(1);
    seconds(1);
    body->get<ragdollActivator>()->pushCharacterWithoutForce();
    seconds(9);
    EXPECT_EQ(height(), 10);
    EXPECT_LT(distance(body->transform.position(), lift->object().transform.position()), 1.9f);
    EXPECT_TRUE(body->get<playerController>()->canPlayerMove() && lift->inside);
    lift->goToNumberFloor(0);
    seconds(3.5f);
    EXPECT_EQ(height(), 0);
    EXPECT_LT(distance(body->transform.position(), lift->object().transform.position()), 1.9f);
}

TEST_F(elevatorTests, aPanelHasAButtonForEachFloor) {
    makePlayer();
    makeLift("",
            R"({ "name": "screen", "canvas": {}, "electronicDevice": { "useOnlyForTrigger": true, "functionToUseDevice": [ { "call": "activateElevatorFloorPanel" } ] }, "elevatorFloorsPanel": { "elevator": "scene:shaft/cabin", "floorButton": "list/pattern", "floorListContent": "list" },
        "children": [ { "name": "list", "uiRect": {}, "children": [ { "name": "pattern", "template": "ui/button", "uiButton": { "onClick": [ { "on": "../..", "call": "goToFloor" } ] } } ] } ] })");
    const auto panel = world().find("screen")->get<elevatorFloorsPanel>();
    ASSERT_EQ(panel->floorButtonList.size(), 3u);
    EXPECT_EQ(panel->floorButtonList[2]->name, "Floor - 3");
    EXPECT_EQ(panel->floorButtonList[2]->getBelow<uiText>()->text(), "6");
    enter(body, {0, 0.02f, 0});
    panel->deviceManager->setDeviceState(true);
    EXPECT_TRUE(panel->usingPanel);
    panel->floorButtonList[0]->get<uiButton>()->click();  // it is there
    EXPECT_TRUE(panel->deviceManager->usingDevice);
    panel->floorButtonList[2]->get<uiButton>()->click();
    EXPECT_FALSE(panel->deviceManager->usingDevice || panel->usingPanel);
    seconds(2);
    EXPECT_EQ(height(), 20);
}
