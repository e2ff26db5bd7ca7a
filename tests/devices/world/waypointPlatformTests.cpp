#include "devices/world/waypointPlatform.h"
#include "character/locomotion/playerController.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

/// Between three marks, 2 metres apart along x. It sets out from the first.
class waypointPlatformTests : public playerScene {
protected:
    ref<waypointPlatform> make(const std::string& settings, const std::string& name = "ferry", vector3 place = {0, 1, 20},
            const std::string& speed = "4") {
        build(R"({ "name": ")" + name + R"(", "localPosition": [)" + toText(place.x) + ", " + toText(place.y) + ", " + toText(place.z)
                + R"(], "witness": {}, "children": [ { "name": "a" }, { "name": "b", "localPosition": [2, 0, 0] }, { "name": "c", "localPosition": [4, 0, 0] },
            { "name": "deck", "tag": "moving", "rigidBody": { "isKinematic": true }, "boxCollider": { "isTrigger": true, "size": [1.8, 2, 1.8], "center": [0, 1.1, 0] },
              "waypointPlatform": { "wayPoints": ["../a", "../b", "../c"], "movementSpeed": )"
                + speed + settings
                + R"( }, "children": [ { "name": "ground", "tag": "moving", "boxCollider": { "size": [2, 0.2, 2] } } ] } ] })");
        return world().find(name + "/deck")->get<waypointPlatform>();
    }

    static float at(const waypointPlatform& p) { return p.object().transform.localPosition().x; }

    void board(const waypointPlatform& p) {
        body->transform.setPosition(p.object().transform.position() + vector3(0, 0.12f, 0));
        seconds(0.3f);
    }
};

TEST_F(waypointPlatformTests, travelsThereAndBackOrRound) {
    const std::string events =
            R"(, "useEventOnWaypointReached": true, "eventOnWaypointReachedList": [ { "waypointToReach": 3, "eventOnWaypoint": [ { "on": "..", "call": "hear", "with": "end" } ] } ])";
    atAllRates([&] {
        const auto once = make(events), back = make(R"(, "repeatWaypoints": true)" + events, "back", {0, 1, 30}),
                   round = make(R"(, "repeatWaypoints": true, "moveInCircles": true)", "round", {0, 1, 40});
        seconds(1.3f);
        for (const auto& p : {once, back}) EXPECT_EQ(world().find(p->object().parent()->name)->get<witness>()->take(), "end");
        seconds(0.6f);
        EXPECT_EQ(at(*once), 4);
        EXPECT_NEAR(at(*back), 0.4f, 0.3f);  // after 1.9 seconds: 4 metres there, 3.6 back
        EXPECT_NEAR(at(*round), 0.4f, 0.3f);
        seconds(0.5f);
        EXPECT_NEAR(at(*back), 1.6f, 0.3f);
        EXPECT_NEAR(at(*round), 1.6f, 0.3f);
        seconds(0.8f);
        EXPECT_NEAR(at(*back), 3.2f, 0.3f);  // back from the end
    });
}

TEST_F(waypointPlatformTests, waitsAsLongWhereItTurnsAsElsewhere) {
    atAllRates([&] {
        const auto p = make(R"(, "repeatWaypoints": true, "waitTimeBetweenPoints": 0.5)");
        seconds(0.75f);
        for (const float there : {0.f, 2.f, 4.f, 2.f, 0.f, 2.f}) {  // half a second at each, half a second to the next
            EXPECT_EQ(at(*p), there);
            seconds(1);
        }
    });
}

TEST_F(waypointPlatformTests, carriesACharacterToTheCentimetreAndLetsHimGo) {
    atAllRates([&] {
        makePlayer();
        const auto p = make(R"(, "repeatWaypoints": true, "waitTimeBetweenPoints": 0.3)");
        board(*p);
        const transform& deck = p->object().transform;
        const vector3 place = deck.pointToLocal(body->transform.position());
        float worst = 0;
        for (int i = 0; i < 300; ++i) frames(1), worst = std::max(worst, distance(deck.pointToLocal(body->transform.position()), place));
        EXPECT_LT(worst, 0.01f);
        EXPECT_TRUE(body->get<playerController>()->isMovingOnPlatformActive());
        p->disablePlatform();
        EXPECT_FALSE(body->get<playerController>()->isMovingOnPlatformActive() || body->transform.parent());
        const float where = at(*p);
        seconds(1);
        EXPECT_EQ(at(*p), where);
    });
}

TEST_F(waypointPlatformTests, waitsForSomebodyAndStopsWithTheLast) {
    makePlayer("character",
            R"({ "name": "other", "template": "characterBody", "tag": "Player", "localPosition": [9, 0.05, 0], "playerController": { "usedByAI": true } })");
    const auto other = world().find("other");
    const auto p = make(R"(, "stopIfPlayerOutside": true)", "ferry", {0, 1, 20}, "0.5");
    seconds(1);
    EXPECT_EQ(at(*p), 0);
    board(*p);
    other->transform.setPosition(p->object().transform.position() + vector3(0.6f, 0.12f, 0.6f));
    seconds(0.5f);
    body->transform.setPosition({0, 0.05f, 0});  // the first one goes
    seconds(0.3f);
    const float there = at(*p);
    EXPECT_GT(there, 0);
    seconds(0.5f);
    EXPECT_GT(at(*p), there);
    world().destroy(other);  // the last one never leaves
    seconds(0.1f);
    const float end = at(*p);
    seconds(0.5f);
    EXPECT_EQ(at(*p), end);
}

TEST_F(waypointPlatformTests, setsOutAlsoBeforeItsFirstFrame) {
    const auto p = make(R"(, "useJustToMovePlatform": true)");
    p->activatePlatformMovement();
    seconds(1.5f);
    EXPECT_EQ(at(*p), 4) << "as a loaded game asks it to";
}

TEST_F(waypointPlatformTests, goesThereAndBackByButtonAlsoFromMidway) {
    const auto p = make(R"(, "useJustToMovePlatform": true)");
    seconds(1);
    EXPECT_EQ(at(*p), 0);
    p->activetMovementByButton();
    seconds(1.5f);
    EXPECT_EQ(at(*p), 4);
    p->activetMovementByButton();
    seconds(1.5f);
    EXPECT_EQ(at(*p), 0);
    p->activetMovementByButton();
    seconds(0.3f);
    p->object().setActive(false);
    p->object().setActive(true);  // a route goes on
    seconds(1.5f);
    EXPECT_EQ(at(*p), 4);
}

TEST_F(waypointPlatformTests, itsPartnerGoesAsFarAndComesBack) {
    const auto partner = make(R"(, "platformActive": false, "mirrorPlatformMovement": true, "mirrorMovementDirection": [0, -1, 0])",
            "partner", {0, 9, 30});
    const auto p = make(R"(, "repeatWaypoints": true, "mirrorPlatformMovement": true, "platformToMirror": "scene:partner/deck")");
    float deepest = 0, last = 0;
    for (int i = 0; i < 105; ++i) {
        frames(1);
        last = partner->object().transform.localPosition().y;
        deepest = std::min(deepest, last);
        EXPECT_NEAR(last, -at(*p), 0.01f);
    }
    EXPECT_NEAR(deepest, -4, 0.01f);
    EXPECT_GT(last, -3);
}

TEST_F(waypointPlatformTests, aCarRidesWithItAndDrivesOff) {
    build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [99, 1, 99] } }, { "template": "input/actions" },
        { "name": "a" }, { "name": "b", "localPosition": [0, 4, 8] },
        { "name": "ferry", "rigidBody": { "isKinematic": true }, "boxCollider": { "isTrigger": true, "size": [6, 3, 8], "center": [0, 2, 0] }, "waypointPlatform": { "platformActive": false, "wayPoints": ["scene:a", "scene:b"], "movementSpeed": 3 },
          "children": [ { "name": "deck", "tag": "moving", "boxCollider": { "size": [6, 0.4, 8] } } ] },
        { "name": "car", "template": "vehicles/car", "localPosition": [0, 0.95, 0] } ])");
    const auto ferry = world().find("ferry"), car = world().find("car/body");
    seconds(2);
    EXPECT_TRUE(car->transform.isSameOrBelow(&ferry->transform));
    const vector3 place = ferry->transform.pointToLocal(car->transform.position());
    ferry->get<waypointPlatform>()->platformActive = true;
    ferry->get<waypointPlatform>()->activatePlatformMovement();
    seconds(4);
    EXPECT_LT(distance(ferry->transform.position(), {0, 4, 8}), 0.001f);
    EXPECT_LT(distance(ferry->transform.pointToLocal(car->transform.position()), place), 0.1f);
    car->transform.setPosition({20, 0.8f, 0});
    seconds(0.2f);
    EXPECT_FALSE(car->transform.isSameOrBelow(&ferry->transform));
}

TEST_F(waypointPlatformTests, takesHimAlongWhoSwitchesItOn) {
    for (const char* settings : {"", R"(, "stopIfPlayerOutside": true)"}) {
        SCOPED_TRACE(settings);
        makePlayer();
        const auto p = make(std::string(R"(, "enabled": false)") + settings, "ferry", {0, 1, 20}, "2");
        board(*p);
        p->setEnabled(true);
        seconds(1);
        EXPECT_GT(at(*p), 1.5f);
        EXPECT_TRUE(body->get<playerController>()->isMovingOnPlatformActive());
        world().clear(true);
    }
}
