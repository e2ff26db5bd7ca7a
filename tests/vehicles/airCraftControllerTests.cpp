#include "blocks/timeScale.h"
#include "platform/audio/soundSource.h"
#include "tests/vehicles/vehicleScene.h"
#include "vehicles/driving/airCraftController.h"

/// Pilots who change their mind.
class pilots : public vehicleScene {
protected:
    pilots() { beside = 1.7f; }

    airCraftController& plane() const { return *car->get<airCraftController>(); }

    void takeOff() {
        makeVehicle("plane");
        getIn();
        tap(keyCode::F);
        seconds(2);
        ASSERT_TRUE(plane().enginesOn);
    }

    /// Near enough to the ground to land, and on again a moment later.
    void beginToLandAndFlyOn() {
        takeOff();
        car->transform.setPose({0, 7, 0}, {});
        frames(3);
        ASSERT_TRUE(plane().canLand);
        tap(keyCode::F);
        seconds(0.3f);
        EXPECT_FALSE(plane().enginesOn);
        tap(keyCode::F);
        seconds(4);
        ASSERT_TRUE(plane().enginesOn);
    }
};

TEST_F(pilots, flyOnInsteadOfLandingAsFastAsBefore) {
    beginToLandAndFlyOn();
    EXPECT_GT(length(hub->currentVehicleVelocity()), 17);  // of 20
    EXPECT_TRUE(plane().vehicleParts.engineAudio->isPlaying());
}

TEST_F(pilots, hearTheirEngineWhileTheyFlyAndItsEndOnlyThen) {
    makeVehicle("plane");
    getIn();
    tap(keyCode::E);  // he never took off
    seconds(0.5f);
    const soundSource& engine = *plane().vehicleParts.engineAudio;
    EXPECT_FALSE(engine.isPlaying());
    world().clear(true);
    takeOff();
    car->transform.setPose({0, 100, 0}, {});
    seconds(4);
    const soundSource& running = *plane().vehicleParts.engineAudio;
    EXPECT_TRUE(running.loop && running.isPlaying());
    EXPECT_GT(running.volume(), 0.4f);
    EXPECT_GT(running.pitch, 1);
    tap(keyCode::E);
    EXPECT_TRUE(!running.loop && running.isPlaying() && running.pitch == 1);
}

TEST_F(pilots, turnAsFarInSlowMotion) {
    float turned[2]{};
    for (const int slow : {0, 1}) {
        takeOff();
        car->transform.setPose({0, 100, 0}, {});
        seconds(2);
        const float scale = slow ? 0.2f : 1;
        if (slow) holdTimeScale(scale, body);
        const vector3 ahead = car->transform.forward();
        hold({keyCode::D}, 1 / scale);
        turned[slow] = angleBetween(ahead, car->transform.forward());
        letGoTimeScale(body);
        world().clear(true);
    }
    EXPECT_GT(turned[0], 30);
    EXPECT_GT(turned[1], turned[0] * 0.7f);
}

TEST_F(pilots, whoDontSteerToASideFlyOnFromAWall) {
    for (const bool holdsAhead : {false, true}) {
        SCOPED_TRACE(holdsAhead);
        takeOff();  // so low that ahead doesn't dive
        build(R"({ "localPosition": [0, 20, 45], "boxCollider": { "size": [400, 60, 1] } })");
        holdsAhead ? hold({keyCode::W}, 10) : seconds(10);
        EXPECT_GT(length(hub->currentVehicleVelocity()), 15);
        EXPECT_LT(car->transform.forward().z, 0.1f);
        world().clear(true);
    }
}

TEST_F(pilots, leaveNoTurnToTheNextFlight) {
    for (const keyCode ends : {keyCode::G, keyCode::E}) {  // the engine, or the ride
        SCOPED_TRACE(ends == keyCode::E);
        makeVehicle("plane");
        getIn();
        hands.press(keyCode::Z);
        seconds(0.1f);
        tap(ends);
        seconds(0.5f);
        hands.release(keyCode::Z);
        seconds(0.5f);
        tap(ends);
        seconds(1);
        ASSERT_TRUE(hub->isBeingDriven && plane().isTurnedOn);
        tap(keyCode::F);
        seconds(3);
        EXPECT_GT(car->transform.up().y, 0.95f);
        world().clear(true);
    }
}

TEST_F(pilots, takeTheLandingMarkAlong) {
    makeVehicle("plane");
    const auto mark = plane().vehicleParts.landMark;
    EXPECT_FALSE(mark->isActiveInScene());
    getIn();
    EXPECT_TRUE(mark->isActiveInScene());
    getIn();
    EXPECT_FALSE(mark->isActiveInScene());
}

TEST_F(pilots, steerAircraftOfAnyWeightAlike) {
    for (const bool realistic : {false, true}) {
        float usual = 0;
        for (const float mass : {300.f, 100.f, 900.f}) {
            SCOPED_TRACE(toText(mass) + (realistic ? " kg in real air" : " kg"));
            makeVehicle("plane", "", "", R"("children": [ { "name": "body", "rigidBody": { "mass": )" + toText(mass) + " } } ]");
            plane().realisticMovements = realistic;
            getIn();
            tap(keyCode::F), seconds(2);
            hold({keyCode::S}, 0.8f);
            const float turned = angleBetween(car->transform.up(), vector3::up);
            if (mass == 300) usual = turned;
            EXPECT_GT(turned, 10);
            EXPECT_NEAR(turned, usual, 3);
            world().clear(true);
        }
    }
}
