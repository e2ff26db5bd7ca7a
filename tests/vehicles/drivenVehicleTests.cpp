#include "tests/vehicles/vehicleScene.h"
#include "vehicles/driving/drivenVehicle.h"

/// What a driver's hands do in any vehicle.
class drivingHands : public vehicleScene {
protected:
    drivingHands() { beside = 1.7f; }

    bool boosts() const { return car->get<drivenVehicle>()->usingBoost; }
};

TEST_F(drivingHands, mayHoldTheBoostBeforeItMoves) {
    makeVehicle("car");
    getIn();
    hands.press(keyCode::LeftShift);
    seconds(0.3f);
    EXPECT_FALSE(boosts());
    hands.press(keyCode::W);
    seconds(1);
    EXPECT_TRUE(boosts());
    hub->removeEnergy(1000);
    seconds(4);  // some has come back by then
    EXPECT_FALSE(boosts()) << "it wants another press";
    hands.release(keyCode::LeftShift), seconds(0.1f);
    hands.press(keyCode::LeftShift), seconds(0.2f);
    EXPECT_TRUE(boosts());
    hands.release(keyCode::LeftShift), seconds(0.1f);
    EXPECT_FALSE(boosts());
}

TEST_F(drivingHands, driveAndBrakeByTriggersAndByTheStick) {
    hands.connectGamepad();
    for (const char* kind : {"car", "bike", "ball", "board", "hovercraft", "flyer"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind);
        getIn();
        const auto pull = [this](const char* axis, float value, float time) {
            hands.setAxis(axis, value), seconds(time), hands.setAxis(axis, 0);
        };
        const auto ahead = [this] { return hub->currentVehicleVelocity().z; };
        pull("Right Trigger 1", 1, 1.5f);
        const float fast = ahead();
        EXPECT_GT(fast, 2);
        pull("Left Trigger 1", 1, 0.7f);
        EXPECT_LT(ahead(), fast - 1);
        pull("Vertical Y1", 1, 2);
        EXPECT_GT(ahead(), 2);
        world().clear(true);
    }
}

/// Whoever is called first in that frame: on foot it means something else.
TEST_F(drivingHands, doNotYetPressAVehiclesKeyAsTheyGetOn) {
    makeVehicle("bike");
    hands.press(keyCode::E), hands.press(keyCode::K), seconds(0.1f);
    hands.release(keyCode::E), hands.release(keyCode::K), seconds(6);
    EXPECT_FALSE(hub->destroyed);
    tap(keyCode::K), seconds(6);
    EXPECT_TRUE(hub->destroyed);
}

TEST_F(drivingHands, noLongerPressWhatAKeyMeansOnFootAsTheyAreThrownOut) {
    makeVehicle("bike");
    getIn();
    hands.press(keyCode::B), hands.press(keyCode::V), seconds(0.1f);
    hands.release(keyCode::B), hands.release(keyCode::V), seconds(1);
    EXPECT_FALSE(seats->driver());
    EXPECT_FALSE(part<playerCamera>()->isFirstPersonActive());
}

TEST_F(drivingHands, mayJumpOffAndFindTheVehicleNearby) {
    for (const char* kind : {"bike", "ball"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind);
        getIn();
        hold({keyCode::W}, 3);
        ASSERT_GT(length(car->get<rigidBody>()->velocity()), 7);
        tap(keyCode::E);
        const vector3 left = car->transform.position();
        seconds(5);
        EXPECT_LT(distance(car->transform.position(), left), 25);
        EXPECT_LT(length(car->get<rigidBody>()->velocity()), 0.5f);
        world().clear(true);
    }
}

class vehiclesOnPads : public vehicleScene {
protected:
    vehiclesOnPads() { beside = 1.7f; }

    vector3 place() const { return car->transform.position(); }
};

TEST_F(vehiclesOnPads, areThrownToTheirMark) {
    for (const char* kind : {"car", "bike", "ball", "hovercraft", "board"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind,
                R"({ "name": "pad", "localPosition": [0, 0, 30], "boxCollider": { "isTrigger": true, "size": [2, 2, 2] }, "children": [ { "name": "mark", "localPosition": [0, 0, 30] } ],
            "jumpPlatform": { "jumpForce": 1, "useParableLaunch": true, "useWithVehicles": true, "targetPosition": "mark" } })");
        getIn();
        ASSERT_EQ(seats->driver(), body);
        car->transform.setPose({0, 0.7f, 30}, {});
        car->get<rigidBody>()->setVelocity({0, 0, 12});
        seconds(0.5f);
        for (int i = 0; i < 250 && place().y > 1.1f; ++i) frames(1);
        EXPECT_NEAR(place().z, 60, 7);
        EXPECT_GT(car->transform.up().y, 0.7f);
        world().clear(true);
    }
}

TEST_F(vehiclesOnPads, areThrownOnceThoughDataBindsThemToo) {
    makeVehicle("car", "", "",
            R"("children": [ { "name": "body", "vehicleHUDManager": { "jumpPlatformEvent": [ { "call": "useVehicleJumpPlatform" } ] } } ])");
    hub->useJumpPlatform({0, 6, 0}), frames(2);
    EXPECT_NEAR(hub->currentVehicleVelocity().y, 6, 1);
}

TEST_F(vehiclesOnPads, hopHigherButDoNotFlyAway) {
    for (const char* kind : {"hovercraft", "board"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind);
        getIn();
        hub->useJumpPlatformWithKeyButton(true, 10);  // metres a second
        tap(keyCode::J);
        seconds(0.8f);
        EXPECT_GT(place().y, 2);
        EXPECT_LT(place().y, 10);
        world().clear(true);
    }
}
