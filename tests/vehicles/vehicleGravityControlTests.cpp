#include "tests/vehicles/vehicleScene.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/seats/vehicleCameraShake.h"

/// Vehicles on walls and on what carries them.
class vehicleGravity : public vehicleScene {
protected:
    vehicleGravity() { beside = 1.7f; }

    vehicleGravityControl& gravity() const { return *car->get<vehicleGravityControl>(); }

    bool shakes() const { return hub->vehicleCameraManager->shakingManager->shakingActive; }

    void landOnWall() {
        for (int i = 0; i < 300 && length(gravity().getCurrentNormal() - vector3::back) > 0.01f; ++i) frames(1);
        ASSERT_LT(length(gravity().getCurrentNormal() - vector3::back), 0.01f);
        seconds(1.5f);
    }

    static constexpr auto wall = R"({ "name": "wall", "localPosition": [0, 20, 40], "boxCollider": { "size": [80, 40, 1] } })";
};

TEST_F(vehicleGravity, whatIsSwitchedOnAgainKeepsToItsWall) {
    makeVehicle("car", wall);
    getIn();
    tap(keyCode::F);
    landOnWall();
    hold({keyCode::W}, 2);
    hold({keyCode::Space}, 2);
    getIn();
    seconds(2);
    const vector3 parked = car->transform.position();
    ASSERT_GT(parked.y, 8);
    car->setActive(false);
    seconds(0.2f);
    EXPECT_LT(distance(parked, car->transform.position()), 0.1f);
    car->setActive(true);
    seconds(3);
    EXPECT_LT(distance(parked, car->transform.position()), 1);
}

TEST_F(vehicleGravity, whoFallsWithHisFootDownComesDown) {
    makeVehicle("car");
    getIn();
    const vector3 slanted = normalized(vector3{0, 1, -0.12f});
    for (const bool pressesAnew : {false, true}) {
        gravity().setCustomNormal(slanted);
        car->transform.setPosition({0, 40, -30});
        hands.press(keyCode::W);
        seconds(1.5f);
        EXPECT_TRUE(gravity().searchingNewSurfaceBelow);
        if (pressesAnew) hands.release(keyCode::W), frames(2), hands.press(keyCode::W);
        seconds(3);
        hands.release(keyCode::W);
        EXPECT_LT(car->transform.position().y, 1.5f) << pressesAnew;
        EXPECT_GT(car->transform.up().y, 0.95f);
    }
}

TEST_F(vehicleGravity, whoDrivesOverTheBowWithHisFootDownIsDrawnToTheHull) {
    makeVehicle("hovercraft", R"({ "name": "hull", "tag": "sphere", "localPosition": [0, 45, 0], "boxCollider": { "size": [20, 10, 60] } },
        { "name": "pull", "layer": "Ignore Raycast", "localPosition": [0, 45, 40], "boxCollider": { "size": [40, 30, 20], "isTrigger": true },
          "setGravity": { "useWithVehicles": true, "useCenterPoint": true, "centerPoint": "scene:hull" } })");
    getIn();
    car->transform.setPosition({0, 50.7f, 0});
    hands.press(keyCode::W);
    for (int i = 0; i < 500 && !gravity().searchingSurface; ++i) frames(1);
    ASSERT_TRUE(gravity().searchingSurface);
    for (int i = 0; i < 300 && gravity().searchingSurface; ++i) frames(1);
    EXPECT_FALSE(gravity().searchingSurface);
    EXPECT_LT(car->transform.position().y, 60);
}

TEST_F(vehicleGravity, fliesOffASlopeThatRisesBeforeIt) {
    makeVehicle("car",
            R"({ "name": "slope", "localPosition": [0, 0, 20], "localRotation": [-20, 0, 0], "boxCollider": { "size": [20, 0.2, 30] } })");
    getIn();
    car->transform.setPosition({0, 1.5f, 20});
    car->transform.setRotation(rotation::fromEuler(-20, 0, 0));
    seconds(0.5f);
    tap(keyCode::F);
    seconds(1);
    EXPECT_TRUE(gravity().powerActivated);
    EXPECT_GT(car->transform.position().y, 5);
}

/// The floor was looked for only straight ahead: he went through it, and drove on below the world.
TEST_F(vehicleGravity, whoSteersDownInFlightLandsOnTheGround) {
    for (const char* kind : {"car", "board"}) {
        makeVehicle(kind);
        getIn(), seconds(1);
        for (const float height : {30.f, 36.f, 42.f}) {
            gravity().setCustomNormal(vector3::up);
            car->transform.setPose({0, height, -60}, {});
            gravity().activateGravityPower(vector3::forward, vector3::right);
            hold({keyCode::S}, 2);
            EXPECT_GT(car->transform.position().y, 0) << kind << " from " << height;
        }
        world().clear(true);
    }
}

TEST_F(vehicleGravity, aBorderEndsTheFlightGently) {
    for (const char* kind : {"car", "board"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind, std::string(wall).insert(2, R"("tag": "border", )"));
        const float health = hub->getCurrentHealthAmount();
        getIn();
        tap(keyCode::F);
        seconds(8);
        EXPECT_GT(car->transform.position().z, 20);
        EXPECT_LT(car->transform.position().y, 1.5f);
        EXPECT_GT(car->transform.up().y, 0.95f);
        EXPECT_EQ(hub->getCurrentHealthAmount(), health);
        world().clear(true);
    }
}

/// It turned from its way to him, on whom it can't land, and flew on for ever.
TEST_F(vehicleGravity, whoIsBrushedPastOnTheWayTurnsNoFlight) {
    makeVehicle("bike",
            std::string(wall)
                    + R"(, { "name": "post", "layer": "Character", "localPosition": [2, 2, 12], "boxCollider": { "size": [0.4, 6, 0.4] } })");
    getIn();
    tap(keyCode::F);
    landOnWall();
}

TEST_F(vehicleGravity, aFlightThatEndsAtACornerHurtsNothing) {
    makeVehicle("car", R"({ "name": "tower", "localPosition": [4.2, 0, 45], "boxCollider": { "size": [4, 40, 4] } })");
    const float health = hub->getCurrentHealthAmount();
    getIn();
    tap(keyCode::F);
    seconds(3);
    EXPECT_GT(car->transform.position().z, 35);
    EXPECT_EQ(hub->getCurrentHealthAmount(), health);
}

TEST_F(vehicleGravity, whoFallsOntoABorderFallsToTheGround) {
    for (const char* kind : {"car", "bike", "board"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind, std::string(wall).insert(2, R"("tag": "border", )"));
        getIn();
        for (const float away : {10.f, 38.f}) {  // fast, and at once
            gravity().setCustomNormal(vector3::back);
            car->transform.setPosition({0, 20, away});
            seconds(12);
            EXPECT_LT(car->transform.position().y, 2) << away;
            EXPECT_GT(car->transform.up().y, 0.9f) << away;
        }
        world().clear(true);
    }
}

TEST_F(vehicleGravity, whoComesOffACurveStandsLevel) {
    makeVehicle("car");
    getIn();
    gravity().setUpDirection({0, 0.75f, -0.66f});
    seconds(2);
    EXPECT_TRUE(gravity().isUsingRegularGravity());
}

TEST_F(vehicleGravity, whoLeapsHighOffARoofDrivesOnWhereHeLands) {
    makeVehicle("car", R"({ "name": "roof", "tag": "sphere", "localPosition": [0, 0, 60], "boxCollider": { "size": [30, 0.2, 60] } })");
    getIn();
    for (const float up : {12.f, 18.f}) {  // one sees the roof all the time, the other doesn't
        SCOPED_TRACE(up);
        car->transform.setPosition({0, 0.8f, 40});
        car->get<rigidBody>()->setVelocity({});
        seconds(1);
        car->get<rigidBody>()->setVelocity({0, up, 6});
        seconds(0.6f);
        gravity().setUpDirection({0, 0.99f, -0.13f});  // as he left the curve
        for (int i = 0; i < 250; ++i) {
            frames(1);
            ASSERT_FALSE(gravity().searchingSurface);
            if (i == 20) car->transform.setRotation(rotation::fromEuler(-25, 0, 0));
            if (i == 50) EXPECT_LT(angleBetween(car->transform.up(), vector3::up), 10);
        }
        EXPECT_LT(car->transform.position().y, 1);
        EXPECT_GT(car->transform.position().z, 50);
    }
}

TEST_F(vehicleGravity, whoDrivesRoundAPlanetStaysOnItAndCanBrake) {
    for (const char* kind : {"car", "bike", "hovercraft", "ball", "board"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind, R"({ "name": "planet", "tag": "sphere", "localPosition": [0, 40, 60], "sphereCollider": { "radius": 15 } })");
        getIn();
        car->transform.setPosition({0, 40, 20});
        tap(keyCode::F);
        seconds(2);
        hold({keyCode::W}, 10);
        EXPECT_LT(distance(car->transform.position(), {0, 40, 60}), 16.5f);
        const float fast = length(car->get<rigidBody>()->velocity());
        hold({keyCode::S}, 1);
        EXPECT_LT(length(car->get<rigidBody>()->velocity()), fast - 3);
        world().clear(true);
    }
}

TEST_F(vehicleGravity, whoJumpsOffOnAPlanetFallsBackToIt) {
    makeVehicle("car", R"({ "name": "planet", "tag": "sphere", "localPosition": [0, 40, 60], "sphereCollider": { "radius": 15 } })");
    getIn();
    car->transform.setPosition({0, 40, 20});
    tap(keyCode::F);
    seconds(2);
    hold({keyCode::W}, 7);
    tap(keyCode::E);
    seconds(5);
    EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
    EXPECT_LT(distance(body->transform.position(), {0, 40, 60}), 15.2f);
}

TEST_F(vehicleGravity, boostOnAWallLeavesTheViewInPeace) {
    makeVehicle("car", wall);
    getIn();
    tap(keyCode::F);
    landOnWall();
    ASSERT_FALSE(shakes());
    hands.press(keyCode::W);
    seconds(0.1f);
    hands.press(keyCode::LeftShift);
    seconds(0.5f);
    EXPECT_TRUE(shakes());
    hands.release(keyCode::W);  // his foot first, then the boost
    seconds(0.2f);
    hands.release(keyCode::LeftShift);
    seconds(2);
    EXPECT_FALSE(shakes());
    EXPECT_FALSE(hub->vehicleCameraManager->boosting);
}

TEST_F(vehicleGravity, whoAcceleratesUntilHeLandsSeesStraightAgain) {
    makeVehicle("car", wall);
    getIn();
    tap(keyCode::F);
    gravity().inputIncreasOrDecreaseGravitySpeed(true);
    landOnWall();
    ASSERT_FALSE(shakes());
    gravity().inputIncreasOrDecreaseGravitySpeed(false);  // lets go of the key
    seconds(2);
    EXPECT_FALSE(shakes());
}

TEST_F(vehicleGravity, ferriesTakeABoardAlongEachTime) {
    makeVehicle("board",
            R"({ "name": "ferry", "tag": "moving", "localPosition": [1.7, -0.1, 14], "boxCollider": { "size": [10, 0.3, 8] }, "rigidBody": { "isKinematic": true } })");
    getIn();
    const ref<sceneObject> ferry = world().find("ferry");
    const auto ride = [&](keyCode key, float to) {
        const bool ahead = to > car->transform.position().z;
        hands.press(key);
        for (int i = 0; i < 900 && (car->transform.position().z < to) == ahead; ++i) frames(1);
        hands.release(key);
    };
    ride(keyCode::W, 14);
    EXPECT_EQ(gravity().fatherDetected, ferry);
    ride(keyCode::W, 22);
    EXPECT_FALSE(gravity().fatherDetected);
    seconds(1);
    ride(keyCode::S, 14);  // back onto it
    car->get<rigidBody>()->setVelocity({});
    const float before = car->transform.position().x;
    for (int i = 0; i < 100; ++i) ferry->transform.setPosition(ferry->transform.position() + vector3::right * 0.04f), frames(1);
    EXPECT_GT(car->transform.position().x, before + 3);
}

TEST_F(vehicleGravity, anotherFerryTakesItAlongWhenTheFirstIsGone) {
    constexpr auto ferry = R"("tag": "moving", "boxCollider": { "size": [8, 0.3, 8] }, "rigidBody": { "isKinematic": true } })";
    makeVehicle("hovercraft",
            std::string(R"({ "name": "first", "localPosition": [40, 0.1, 0], )") + ferry
                    + R"(, { "name": "second", "localPosition": [-40, 0.1, 0], )" + ferry,
            "",
            R"("children": [ { "name": "body", "vehicleGravityControl": { "checkSurfaceBelowOnRegularState": true, "circumnavigateCurrentSurfaceActive": false } } ])");
    getIn();
    car->transform.setPosition({40, 0.8f, 0});
    seconds(1);
    EXPECT_EQ(gravity().fatherDetected, world().find("first"));
    world().destroy(world().find("first"));
    seconds(1);
    car->transform.setPosition({-40, 0.8f, 0});
    seconds(1);
    EXPECT_EQ(gravity().fatherDetected, world().find("second"));
}
