#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"
#include "vehicles/driving/skidsManager.h"
#include "vehicles/driving/vehicleAINavMesh.h"
#include "vehicles/hub/vehicleHUDManager.h"

class selfDriving : public testScene {};

TEST_F(selfDriving, carsReachTheirGoal) {
    atAllRates([&] {
        build(R"([ { "name": "ground", "boxCollider": { "size": [200, 1, 200], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [14, 0, 50] },
                   { "name": "car", "template": "vehicles/car", "localPosition": [0, 0.75, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true }, "vehicleAINavMesh": { "maxSpeed": 25, "m_Driving": true, "m_StopWhenTargetReached": true, "m_ReachTargetThreshold": 5,
                       "m_Target": "scene:goal", "mainInputActionManager": "../seats", "m_CautiousMaxDistance": 20 } } ] } ])");
        const auto car = world().find("car/body");
        const auto driver = car->get<vehicleAINavMesh>();
        seconds(20);
        EXPECT_FALSE(driver->m_Driving);
        EXPECT_LT(distance(car->transform.position(), {14, 0.6f, 50}), 8);
        seconds(3);
        EXPECT_LT(length(car->get<rigidBody>()->velocity()), 0.3f);
    });
}

TEST_F(selfDriving, flyersAndBallsWithoutHandsReachTheirGoal) {
    for (const std::string kind : {"flyer", "ball"}) {
        SCOPED_TRACE(kind);
        build(R"([ { "name": "ground", "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [25, 0, 50] },
                   { "name": "it", "template": "vehicles/)"
                + kind + R"(", "localPosition": [0, 0.75, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true },
                       "vehicleAINavMesh": { "maxSpeed": 25, "m_Driving": true, "m_StopWhenTargetReached": true, "m_ReachTargetThreshold": 8, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] } ])");
        const auto it = world().find("it/body");
        float nearest = 1000;
        for (int i = 0; i < 400 && nearest > 9; ++i)
            seconds(0.1f), nearest = std::min(nearest, distance(it->transform.position(), {25, 0.75f, 50}));
        EXPECT_LT(nearest, 9);
        world().clear(true);
    }
}

TEST_F(selfDriving, getPastWhatTheyRunInto) {
    const std::string drives =
            R"("children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true }, "vehicleAINavMesh": { "maxSpeed": 34, "m_BrakeCondition": "NeverBrake", "m_Driving": true, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] })";

    const struct {
        std::string what, kind, obstacle;
    } cases[] = {{"a tent", "car", R"("localPosition": [0, 1, 20], "boxCollider": { "size": [4, 2, 4] } })"},
            {"a house", "car", R"("localPosition": [0, 2, 25], "boxCollider": { "size": [20, 4, 16] } })"},
            {"a parked car", "bike", R"("template": "vehicles/car", "localPosition": [0, 0.75, 20], "localRotation": [0, 90, 0] })"},
            {"another boat on its way there", "hovercraft",
                    R"("template": "vehicles/hovercraft", "localPosition": [0, 0.75, 3.4], "localRotation": [0, 180, 0], )" + drives}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        atAllRates([&] {
            build(R"([ { "name": "ground", "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [0, 0, 60] }, { "name": "obstacle", )"
                    + c.obstacle + R"(, { "name": "it", "template": "vehicles/)" + c.kind
                    + R"(", "localPosition": [0, 0.75, 0], "localRotation": [0, 10, 0], )" + drives + " ]");
            const transform& it = world().find("it/body")->transform;
            float nearest = 1000;
            for (int i = 0; i < 400 && nearest > 8; ++i)
                seconds(0.1f), nearest = std::min(nearest, distance(it.position(), {0, 0.75f, 60}));
            EXPECT_LT(nearest, 8);
        });
    }
}

/// A motorbike needs eight seconds to turn round, and whoever climbs a hill is slow.
TEST_F(selfDriving, backOutOfNothingWhereTheyOnlyTurnOrClimb) {
    const struct {
        std::string kind;
        float speed, slope, goal, time;
        const char* brakes;
    } cases[] = {{"bike", 34, 0, -20, 14, "TargetDistance"}, {"bike", 34, 12, 120, 18, "NeverBrake"}, {"car", 8, 8, 25, 25, "NeverBrake"}};

    for (const auto& c : cases)
        atAllRates([&] {
            SCOPED_TRACE(c.kind + " " + toText(c.slope));
            build(R"([ { "name": "hill", "localRotation": [)" + toText(-c.slope)
                    + R"(, 0, 0], "boxCollider": { "size": [400, 1, 800], "center": [0, -0.5, 0] }, "children": [ { "name": "goal", "localPosition": [0, 0, )"
                    + toText(c.goal) + R"(] } ] }, { "template": "input/actions" },
            { "name": "it", "template": "vehicles/)"
                    + c.kind + R"(", "localPosition": [0, 0.75, 0], "localRotation": [)" + toText(-c.slope)
                    + R"(, 0, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true },
                "vehicleAINavMesh": { "maxSpeed": )"
                    + toText(c.speed) + R"(, "m_BrakeCondition": ")" + c.brakes
                    + R"(", "m_Driving": true, "m_Target": "scene:hill/goal", "mainInputActionManager": "../seats" } } ] } ])");
            const transform &it = world().find("it/body")->transform, &goal = world().find("hill/goal")->transform;
            float time = 0;
            for (; time < 40 && distance(it.position(), goal.position()) > 8; time += 0.1f) seconds(0.1f);
            EXPECT_LT(time, c.time);
        });
}

/// Who is in no hurry pressed the pedal so little that he stood on it for ever.
TEST_F(selfDriving, getUpAHill) {
    for (const std::string kind : {"car", "bike"}) {
        SCOPED_TRACE(kind);
        build(R"([ { "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "localPosition": [0, 0, 30], "localRotation": [-10, 0, 0], "boxCollider": { "size": [60, 1, 42], "center": [0, -0.5, 19] } },
            { "localPosition": [0, 6.95, 69.4], "boxCollider": { "size": [60, 1, 80], "center": [0, -0.5, 40] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [0, 6.95, 89.4] },
            { "name": "it", "template": "vehicles/)"
                + kind
                + R"(", "localPosition": [0, 0.75, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true, "infiniteFuel": true },
                "vehicleAINavMesh": { "maxSpeed": 25, "m_Driving": true, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] } ])");
        float nearest = 1000;
        for (int i = 0; i < 2400 && nearest > 8; ++i)
            seconds(0.1f),
                    nearest = std::min(nearest,
                            distance(world().find("it/body")->transform.position(), world().find("goal")->transform.position()));
        EXPECT_LT(nearest, 8);
        world().clear(true);
    }
}

/// At walking pace it pushed him along in his own car, thirty metres far.
TEST_F(selfDriving, goRoundACarThatRolls) {
    for (const float speed : {8.f, 15.f})
        atAllRates([&] {
            SCOPED_TRACE(speed);
            build(R"([ { "name": "ground", "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [0, 0, 200] },
            { "name": "other", "template": "vehicles/car", "localPosition": [0, 0.75, 6], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true } } ] },
            { "name": "it", "template": "vehicles/car", "localPosition": [0, 0.75, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true },
                "vehicleAINavMesh": { "maxSpeed": )"
                    + toText(speed)
                    + R"(, "m_BrakeCondition": "NeverBrake", "m_Driving": true, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] } ])");
            seconds(20);
            EXPECT_LT(world().find("other/body")->transform.position().z, 12);
            EXPECT_GT(world().find("it/body")->transform.position().z, 30);
        });
}

/// What it is after it leaves for a new run-up only, and whoever waits before it in a queue goes on soon.
TEST_F(selfDriving, leaveNeitherTheirGoalNorAQueue) {
    const std::string waits = R"(, "vehicleAINavMesh": { "mainInputActionManager": "../seats" })";

    const struct {
        std::string kind, driver, goal;
        float farthest, time;
    } cases[] = {{"hovercraft", "", "other/body", 16, 40}, {"car", waits, "other/body", 6, 40}, {"car", waits, "goal", 6, 10}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.kind + " to " + c.goal);
        build(R"([ { "name": "ground", "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [0, 0, 60] },
            { "name": "other", "template": "vehicles/car", "localPosition": [0, 0.75, 15], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true })"
                + c.driver + R"( } ] },
            { "name": "it", "template": "vehicles/)"
                + c.kind + R"(", "localPosition": [0, 0.75, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true },
                "vehicleAINavMesh": { "maxSpeed": 20, "m_BrakeCondition": "NeverBrake", "m_LateralWanderDistance": 0, "m_Driving": true, "m_Target": "scene:)"
                + c.goal + R"(", "mainInputActionManager": "../seats" } } ] } ])");
        const transform &it = world().find("it/body")->transform, &other = world().find("other/body")->transform;
        seconds(5);
        for (float t = 0; t < c.time; t += 0.5f) {
            seconds(0.5f);
            EXPECT_LT(distance(it.position(), other.position()), c.farthest);
        }
        world().clear(true);
    }
}

/// It pushed him along without end. Who stands upon it rides along.
TEST_F(selfDriving, waitForWhoIsInTheirWayAndThenGoRoundHim) {
    for (const bool rides : {false, true})
        atAllRates([&] {
            SCOPED_TRACE(rides);
            build(R"([ { "name": "ground", "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [0, 0, 50] },
            { "name": "player", "template": "character", "localPosition": )"
                    + std::string(rides ? "[0, 1.3, 1.2]" : "[0, 0.05, 9]")
                    + R"( }, { "name": "it", "template": "vehicles/car", "localPosition": [0, 0.75, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true },
                "vehicleAINavMesh": { "maxSpeed": 15, "m_BrakeCondition": "NeverBrake", "m_Driving": true, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] } ])");
            const transform &it = world().find("it/body")->transform, &his = world().find("player/body")->transform;
            seconds(9);
            EXPECT_EQ(it.position().z > 20, rides);
            EXPECT_EQ(his.position().z > 12, rides);
            float nearest = 1000;
            for (int i = 0; i < 400 && nearest > 8; ++i)
                seconds(0.1f), nearest = std::min(nearest, distance(it.position(), {0, 0.75f, 50}));
            EXPECT_LT(nearest, 8);
            EXPECT_EQ(his.position().z > 12, rides);
        });
}

/// He counted for nothing as soon as the next car pushed from behind.
TEST_F(selfDriving, waitForHimAlsoInAQueue) {
    const auto car = [](const std::string& name, const std::string& place) {
        return R"({ "name": ")" + name + R"(", "template": "vehicles/car", "localPosition": [0, 0.75, )" + place
                + R"(], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true },
            "vehicleAINavMesh": { "maxSpeed": 20, "m_BrakeCondition": "NeverBrake", "m_Driving": true, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] })";
    };
    build(R"([ { "name": "ground", "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [0, 0, 60] }, { "name": "player", "template": "character", "localPosition": [0, 0.05, 12] }, )"
            + car("first", "0") + ", " + car("second", "-17") + ", " + car("third", "-34") + " ]");
    seconds(14);
    EXPECT_LT(world().find("player/body")->transform.position().z, 30);
}

TEST_F(selfDriving, theTaxiKeepsToItsRoad) {
    build(R"([ { "name": "ground", "boxCollider": { "size": [200, 1, 200], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "roads", "template": "playground/roads" } ])");
    const transform& taxi = world().find("roads/taxi/body")->transform;
    for (int i = 0; i < 20; ++i) {
        const vector3 before = taxi.position();
        seconds(2);
        const float fromMiddle = distance({taxi.position().x, 0, taxi.position().z}, {-18, 0, 0});
        EXPECT_GT(fromMiddle, 22);
        EXPECT_LT(fromMiddle, 34);
        EXPECT_GT(distance(before, taxi.position()), 4);
    }
}

/// Whoever gets out stops it, and the way straight on to its goal leads against the deck.
TEST_F(selfDriving, theTaxiKeepsToItsRoadAfterEachStop) {
    build(R"([ { "name": "ground", "boxCollider": { "size": [200, 1, 200], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "roads", "template": "playground/roads" } ])");
    const auto taxi = world().find("roads/taxi/body");
    for (int i = 0; i < 10; ++i) {
        taxi->get<vehicleHUDManager>()->startBrakeVehicleToStopCompletely(), seconds(3);
        taxi->get<vehicleHUDManager>()->endBrakeVehicleToStopCompletely(), seconds(5);
        const vector3 place = taxi->transform.position();
        EXPECT_GT(distance({place.x, 0, place.z}, {-18, 0, 0}), 22);
        EXPECT_GT(length(taxi->get<rigidBody>()->velocity()), 3);
    }
}

TEST_F(selfDriving, tyresLeaveMarksThatAreForgottenInTheirOrder) {
    const auto marks = build(
            R"({ "name": "marks", "skidsManager": { "maxMarks": 10, "originalMesh": "lines" }, "children": [ { "name": "lines", "meshRenderer": {} } ] })")
                               ->get<skidsManager>();
    int last = -1;
    for (int i = 0; i < 25; ++i) {
        last = marks->AddSkidMark({0, 0, static_cast<float>(i)}, vector3::up, 0.5f, last);
        EXPECT_EQ(last, i);
        frames(1);
    }
    EXPECT_EQ(marks->AddSkidMark({}, vector3::up, -0.1f, -1), -1);
    marks->setSkidsEnabledState(false);
    EXPECT_EQ(marks->AddSkidMark({}, vector3::up, 1, -1), -1);
}

class taxis : public testScene {
protected:
    ref<sceneObject> makeTaxi(const std::string& driver) {
        build(R"([ { "name": "ground", "boxCollider": { "size": [400, 1, 400], "center": [0, -0.5, 0] } }, { "template": "input/actions" }, { "name": "goal", "localPosition": [0, 0, 60] },
            { "name": "taxi", "template": "vehicles/car", "localPosition": [0, 0.7, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true }, "vehicleAINavMesh": { )"
                + driver + R"("m_Driving": true, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] } ])");
        return world().find("taxi/body");
    }
};

TEST_F(taxis, withoutASpeedStandStill) {
    const auto taxi = makeTaxi("");
    seconds(5);
    EXPECT_LT(distance(taxi->transform.position(), {0, 0.7f, 0}), 1);
}

TEST_F(taxis, pushedBackDriveAheadAgain) {
    const auto taxi = makeTaxi(R"("maxSpeed": 25, )");
    seconds(5);
    rigidBody& solid = *taxi->get<rigidBody>();
    solid.setVelocity({0, 0, -8});
    seconds(1);
    EXPECT_GT(solid.velocity().z, -8);  // it was 11 backward by then
    seconds(3);
    EXPECT_GT(solid.velocity().z, 0);
}
