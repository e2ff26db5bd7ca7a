#include "devices/core/deviceStringAction.h"
#include "devices/world/doorSystem.h"
#include "tests/camera/viewTest.h"

/// The playground's doors, used by a player who stands before them.
class doorsPlay : public viewTest {
protected:
    void makeDoor(const std::string& name, const std::string& file) {
        makePlayer(R"({ "name": ")" + name + R"(", "template": ")" + file + R"(", "localPosition": [0, 0, 2] }, )");
        door = world().find(name)->get<doorSystem>();
        play(0.3f);
    }

    void use() {
        hands.tap(keyCode::E);
        play(0.2f);
    }

    void walk(float time) {
        hands.press(keyCode::W), play(time);
        hands.release(keyCode::W), play(0.2f);
    }

    void stand(vector3 place) {
        body().setPosition(place);
        play(0.3f);
    }

    std::string label() const { return door->deviceStringActionManager->getDeviceAction(); }

    ref<doorSystem> door;
};

TEST_F(doorsPlay, openByTheKeyAndLetPeopleThrough) {
    atAllRates([&] {
        for (const std::string file : {"gate", "doors/slidingDoor", "doors/turningDoor"}) {
            SCOPED_TRACE(file);
            makeDoor("door", "playground/" + file);
            walk(1);
            EXPECT_LT(body().position().z, 2);
            use();
            EXPECT_TRUE(door->enter);
            play(2.2f);
            EXPECT_TRUE(door->isDoorOpened());
            walk(1.5f);
            EXPECT_GT(body().position().z, 2.5f);
            world().clear(true);
        }
    });
}

TEST_F(doorsPlay, closeAroundNobody) {
    atAllRates([&] {
        for (const std::string file : {"gate", "doors/slidingDoor", "doors/turningDoor", "doors/leverDoor"}) {
            SCOPED_TRACE(file);
            makeDoor("door", "playground/" + file);
            door->openDoors();
            play(3);
            stand({0.1f, 0.05f, 2.02f});
            door->closeDoors();
            play(4);
            const vector3 place = body().position();
            EXPECT_GT(std::fabs(place.z - 2), 0.3f);
            EXPECT_NEAR(place.y, 0, 0.1f);
            EXPECT_TRUE(door->isDoorClosed());
            world().clear(true);
        }
    });
}

TEST_F(doorsPlay, sayWhatTheButtonDoes) {
    makeDoor("door", "playground/gate");
    EXPECT_EQ(label(), "Open");
    stand({0, 0.05f, 1});
    use();
    EXPECT_EQ(label(), "Close");
    play(9);  // it comes down by itself
    EXPECT_EQ(label(), "Open");
}

TEST_F(doorsPlay, openToWhoeverComesNear) {
    atAllRates([&] {
        makeDoor("door", "playground/doors/nearDoor");
        walk(2);
        EXPECT_GT(body().position().z, 2.5f);
        const auto guest = build(
                R"({ "tag": "friend", "localPosition": [0, 1, 2], "sphereCollider": { "radius": 0.3 }, "rigidBody": { "isKinematic": true } })");
        stand({0, 0.05f, 1});
        stand({0, 0.05f, -3});
        play(1.2f);
        EXPECT_TRUE(door->isDoorOpened()) << "somebody stands in the doorway yet";
        world().destroyNow(guest);
        play(1.2f);
        EXPECT_TRUE(door->isDoorClosed());
    });
}

/// A way led round the house to the wall behind which he was to go.
TEST_F(doorsPlay, letInWhoWalksByHimself) {
    const auto wall = [](const char* place, const char* size) {
        return std::string(R"({ "localPosition": )") + place + R"(, "boxCollider": { "size": )" + size + " } }, ";
    };
    makePlayer(wall("[-2.9, 1.45, 6]", "[2.2, 2.9, 0.24]") + wall("[2.9, 1.45, 6]", "[2.2, 2.9, 0.24]")
            + wall("[-4, 1.45, 10]", "[0.24, 2.9, 8]") + wall("[4, 1.45, 10]", "[0.24, 2.9, 8]")
            + wall("[0, 1.45, 14]", "[8.24, 2.9, 0.24]") + R"(
        { "name": "door", "template": "playground/doors/nearDoor", "localPosition": [0, 0, 6] }, { "name": "inside", "localPosition": [2, 0.1, 12.5] },
        { "name": "round", "AIWayPointPatrol": { "patrolList": [ { "patrolTransform": ".", "wayPoints": ["scene:inside"] } ] } },
        { "name": "guest", "template": "npc/civilian", "localPosition": [3, 0.05, 1], "children": [ { "name": "body", "AIPatrolSystem": { "patrolPath": "scene:round", "patrolSpeed": 0.5 }, "findObjectivesSystem": { "wanderEnabled": false } } ] }, )");
    const auto guest = world().find("guest/body");
    play(12);
    EXPECT_LT(distance(guest->transform.position(), world().find("inside")->transform.position()), 1.5f);
}

TEST_F(doorsPlay, areUnlockedByACard) {
    makeDoor("door", "playground/doors/cardDoor");
    stand({0, 0.05f, 1});
    EXPECT_EQ(label(), "Locked");
    use();
    EXPECT_TRUE(door->isDoorClosed());
    const auto card = door->object().transform.find("table/card");
    stand(card->position() + vector3{0, -0.9f, 0.8f});
    use();
    EXPECT_FALSE(card->object().isActive());
    EXPECT_EQ(label(), "Open");
    use();  // nothing is left to be taken
    EXPECT_TRUE(door->isDoorClosed());
    stand({0, 0.05f, 1});
    use();
    play(1);
    EXPECT_TRUE(door->isDoorOpened());
}

TEST_F(doorsPlay, obeyALeverFarAway) {
    makeDoor("door", "playground/doors/leverDoor");
    const auto lever = door->object().transform.find("post/lever");
    stand(lever->pointToWorld({0, -1, 0.6f}));
    use();
    EXPECT_TRUE(door->enter);
    play(1);
    use();  // down again before it is up
    play(2);
    EXPECT_TRUE(door->isDoorClosed());
}
