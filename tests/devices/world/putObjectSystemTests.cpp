#include "devices/world/putObjectSystem.h"
#include "devices/world/objectToPlaceSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"
#include "tests/support/witness.h"

/// A slot two metres before a player, and a core beside him.
class putObjectSystemTests : public viewTest {
protected:
    void place(const std::string& settings = "\"placeObjectPositionSpeed\": 1, ") {
        makePlayer(
                R"({ "name": "slot", "localPosition": [0, 0, 2], "witness": {}, "sphereCollider": { "isTrigger": true, "radius": 0.6, "center": [0, 1, 0] },
            "children": [ { "name": "place", "localPosition": [0, 1, 0] } ],
            "putObjectSystem": { "objectNameToPlace": "Core", "placeToPutObject": "place", )"
                + settings + R"(
              "objectPlacedEvent": [ { "call": "hear", "with": "placed" } ], "objectRemovedEvent": [ { "call": "hear", "with": "removed" } ] } },
            { "name": "core", "template": "playground/riddles/core", "localPosition": [3, 0.2, 0] }, )");
        slot = world().find("slot")->get<putObjectSystem>();
        core = world().find("core");
        hand = body().object().get<grabObjects>();
    }

    void give() { hand->grabPhysicalObjectExternally(core), play(0.5f); }

    void walk(keyCode way, float time) { hands.press(way), play(time), hands.release(way), play(0.4f); }

    std::string heard() const { return slot->object().get<witness>()->take(); }

    bool isIn() const { return distance(core->transform.position(), slot->placeToPutObject->position()) < 0.01f; }

    ref<putObjectSystem> slot;
    ref<sceneObject> core;
    ref<grabObjects> hand;
};

TEST_F(putObjectSystemTests, takesItOutOfTheHandsAndGivesItBack) {
    atAllRates([&] {
        place();
        give();
        ASSERT_TRUE(hand->isGrabbedObject());
        walk(keyCode::W, 0.7f);
        play(1);
        EXPECT_TRUE(isIn() && !hand->isGrabbedObject());
        EXPECT_EQ(heard(), "placed");
        give();
        EXPECT_EQ(heard(), "removed");
        EXPECT_TRUE(hand->isGrabbedObject() && !slot->objectPlaced);
        walk(keyCode::S, 1.2f);
        body().setPose({0, 0.05f, 0}, {});
        walk(keyCode::W, 0.7f);
        play(1);
        EXPECT_TRUE(isIn());
        EXPECT_EQ(heard(), "placed");
    });
}

/// In the playground, where one has just taken it out and thinks better of it.
TEST_F(putObjectSystemTests, theBowlTakesTheCoreBackSoonAfter) {
    makePlayer(
            R"({ "name": "bowl", "template": "playground/riddles/socket", "localPosition": [0, 0, 0.8] }, { "name": "core", "template": "playground/riddles/core", "localPosition": [0, 1.2, 0.8] }, )");
    slot = world().find("bowl")->get<putObjectSystem>();
    core = world().findByName("core");
    hand = body().object().get<grabObjects>();
    play(1);
    EXPECT_TRUE(slot->objectPlaced);
    give(), play(1.5f);
    EXPECT_TRUE(hand->isGrabbedObject() && !slot->objectPlaced);
    body().setPosition({0, 0.05f, -1.5f}), play(0.3f);
    body().setPosition({0, 0.05f, 0}), play(1.5f);
    EXPECT_TRUE(slot->objectPlaced && !hand->isGrabbedObject());
}

TEST_F(putObjectSystemTests, wantsTheRightThingInTheRightPose) {
    place(R"("placeObjectPositionSpeed": 1, "useRotationLimit": true, "usePositionLimit": true, "maxPositionDistance": 1.2, "waitToObjectPlacedToCallEvent": true, )");
    const auto its = core->get<objectToPlaceSystem>();
    core->get<rigidBody>()->setUseGravity(false);

    const struct {
        const char* what;
        std::string name;
        rotation turn;
        bool fits;
    } cases[] = {{"another thing", "Ball", {}, false}, {"upside down", "Core", rotation::fromEuler(0, 0, 180), false},
            {"turned too far", "Core", rotation::fromEuler(0, 40, 0), false},
            {"a little askew", "Core", rotation::fromEuler(0, 20, 10), true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        its->objectName = c.name;
        core->get<rigidBody>()->setAngularVelocity({});
        core->transform.setPose({0, 1.2f, 2}, c.turn);
        play(0.04f);
        EXPECT_EQ(heard(), "");
        play(1);
        EXPECT_EQ(slot->objectPlaced, c.fits);
        EXPECT_EQ(heard(), c.fits ? "placed" : "");
        core->transform.setPosition({3, 0.2f, 0});
        play(1);
    }
}

TEST_F(putObjectSystemTests, waitsForOthers) {
    place(R"("needsOtherObjectPlacedBefore": true, "numberOfObjectsToPlaceBefore": 2, )");
    core->get<rigidBody>()->setKinematic(true);
    core->transform.setPosition({0, 1.2f, 2});
    play(0.3f);
    EXPECT_FALSE(slot->objectPlaced);
    for (int i = 0; i < 3; ++i) slot->increaseNumberObjectsPlaced();
    play(0.3f);
    EXPECT_FALSE(slot->objectPlaced) << "neither less nor more";
    slot->decreaseNumberObjectsPlaced();
    play(0.5f);
    EXPECT_TRUE(slot->objectPlaced);
}

TEST_F(putObjectSystemTests, drawsBackWhatIsNotCarriedFar) {
    place(R"("useLimitToCheckIfObjectRemoved": true, "minDistanceToRemoveObject": 0.8, )");
    core->transform.setPosition({0, 1.2f, 2});
    play(1);
    EXPECT_EQ(heard(), "placed");
    const auto its = core->get<objectToPlaceSystem>();
    const auto pull = [&](float far) {
        core->get<rigidBody>()->setUseGravity(false);
        its->setObjectInGrabbedState(true);
        core->transform.setPosition({0, 1, 2 - far});
        play(0.1f);
    };
    pull(0.5f);
    EXPECT_TRUE(slot->checkingIfObjectIsRemoved);
    its->setObjectInGrabbedState(false);
    play(1.5f);
    EXPECT_TRUE(isIn());
    pull(1);
    EXPECT_EQ(heard(), "removed") << "and nothing before";
}

TEST_F(putObjectSystemTests, tellsOnlyOfWhatHasArrived) {
    for (const char* limit : {"", R"("useLimitToCheckIfObjectRemoved": true, "minDistanceToRemoveObject": 0.8, )"}) {
        SCOPED_TRACE(limit);
        place(R"("waitToObjectPlacedToCallEvent": true, "placeObjectPositionSpeed": 0.5, )" + std::string(limit));
        const auto its = core->get<objectToPlaceSystem>();
        core->transform.setPosition({0, 1.4f, 2}), play(0.1f);
        EXPECT_TRUE(slot->objectPlaced);
        its->setObjectInGrabbedState(true), play(*limit ? 4 : 0.1f);
        EXPECT_EQ(heard(), "") << "it is in his hands";
        if (*limit) its->setObjectInGrabbedState(false), play(3);
        else core->transform.setPosition({3, 0.2f, 0}), play(1);
        EXPECT_EQ(heard(), *limit ? "placed" : "");
        world().clear(true);
    }
}

TEST_F(putObjectSystemTests, isEmptyWhenTheThingIsDestroyedAndFinishesWhatASleepCutShort) {
    place(R"("waitToObjectPlacedToCallEvent": true, "placeObjectPositionSpeed": 0.5, )");
    core->transform.setPosition({0, 1.4f, 2});
    play(0.1f);
    EXPECT_TRUE(slot->objectPlaced);
    slot->object().setActive(false);
    play(0.2f);
    slot->object().setActive(true);
    play(2);
    EXPECT_TRUE(isIn());
    EXPECT_EQ(heard(), "placed");
    world().destroyNow(core);
    play(0.1f);
    EXPECT_FALSE(slot->objectPlaced);
    EXPECT_EQ(heard(), "removed");
}

/// Any number of slots, their zones wider than the way between them.
class slotsInARow : public viewTest {
protected:
    static std::string slot(const std::string& name, float x, const std::string& settings = "") {
        return "{ \"name\": \"" + name + "\", \"layer\": \"Ignore Raycast\", \"localPosition\": [" + toText(x)
                + R"(, 0, 2], "witness": {}, "sphereCollider": { "isTrigger": true, "radius": 0.55, "center": [0, 1, 0] }, "children": [ { "name": "place", "localPosition": [0, 1, 0] } ],
            "putObjectSystem": { "objectNameToPlace": "Core", "placeToPutObject": "place", "placeObjectPositionSpeed": 1, )"
                + settings + R"("objectPlacedEvent": [ { "call": "hear", "with": "placed" } ] } }, )";
    }

    static std::string core(const std::string& name, float x) {
        return "{ \"name\": \"" + name
                + R"(", "template": "playground/riddles/core", "rigidBody": { "useGravity": false }, "localPosition": [)" + toText(x)
                + ", 0.2, 0] }, ";
    }

    static void put(const char* thing, vector3 place) { world().find(thing)->transform.setPosition(place); }

    static std::string heard(const char* slot) { return world().find(slot)->get<witness>()->take(); }
};

TEST_F(slotsInARow, oneThingFillsOneOfTwoNeighbours) {
    makePlayer(slot("left", -0.35f) + slot("right", 0.35f) + core("core", 3));
    put("core", {-0.8f, 1.1f, 2}), play(2);
    EXPECT_EQ(heard("left") + heard("right"), "placed");
}

TEST_F(slotsInARow, aHandBringsItFromOneToTheNext) {
    makePlayer(slot("left", -0.35f) + slot("right", 0.35f) + core("core", 3));
    const auto its = world().find("core")->get<objectToPlaceSystem>();
    put("core", {-0.8f, 1.1f, 2}), play(2);
    ASSERT_EQ(heard("left"), "placed");
    its->setObjectInGrabbedState(true), play(0.5f);
    EXPECT_EQ(heard("right"), "") << "it is still in the hand";
    its->object().transform.setPosition({0.2f, 1.1f, 2}), play(0.2f);
    its->setObjectInGrabbedState(false), play(1);
    EXPECT_EQ(heard("right"), "placed");
}

TEST_F(slotsInARow, whatIsPlacedForGoodIsNotTakenFromAfar) {
    makePlayer(slot("slot", 0, R"("disableObjectOnceIsPlaced": true, )") + core("core", 3));
    put("core", {0, 1.1f, 2}), play(1);
    ASSERT_EQ(heard("slot"), "placed");
    body().setPosition({0, 0.05f, -1}), play(0.5f);
    hands.press(keyCode::Mouse1), play(0.6f);
    for (int i = 0; i < 80; ++i) {
        const vector3 seen = eye().pointToLocal(world().find("slot/place")->transform.position());
        hands.moveMouse({seen.x / seen.z * 60, seen.y / seen.z * 60}), frames(1);
    }
    hands.tap(keyCode::E), play(0.5f);
    EXPECT_FALSE(body().object().get<grabObjects>()->isGrabbedObject());
}

TEST_F(slotsInARow, aSecondThingThatPassesByHidesNotTheFirst) {
    makePlayer(slot("slot", 0, R"("needsOtherObjectPlacedBefore": true, "numberOfObjectsToPlaceBefore": 1, )") + core("core", 3)
            + core("other", -3));
    put("core", {0, 1.2f, 2}), play(0.3f);
    put("other", {0.2f, 0.8f, 2}), play(0.3f);
    put("other", {-3, 0.2f, 0}), play(0.3f);
    world().find("slot")->get<putObjectSystem>()->increaseNumberObjectsPlaced(), play(1);
    EXPECT_EQ(heard("slot"), "placed");
}
