#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "tests/vehicles/vehicleScene.h"

class tyres : public vehicleScene {
protected:
    tyres() { beside = 1.7f; }
};

TEST_F(tyres, fallSilentWhenTheDriverHasJumpedOffASkid) {
    for (const char* kind : {"car", "bike"}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind, "", "",
                std::string_view(kind) == "car"
                        ? R"("children": [ { "name": "body", "carController": { "wheelsList": { "back right": { "wheelParticleSystem": "dust" } } }, "children": [ { "name": "dust", "particles": {} } ] } ])"
                        : "");
        getIn();
        hold({keyCode::W}, 5);
        const auto skid = car->transform.find("sounds/skid")->object().get<soundSource>();
        hands.press(keyCode::Space), hands.press(keyCode::D);
        seconds(0.3f);
        EXPECT_GT(skid->volume, 0.1f);
        hub->putOut(body);
        hands.release(keyCode::Space), hands.release(keyCode::D);
        seconds(2);
        EXPECT_GT(length(hub->currentVehicleVelocity()), 1);  // it rolls, and slides no more
        EXPECT_LT(skid->volume, 0.1f);
        if (const auto dust = car->transform.find("dust")) EXPECT_FALSE(dust->object().get<particles>()->isEmitting());
        world().clear(true);
    }
}

TEST_F(tyres, carryRidersWhoLeanIntoBendsOnABikeAndOutwardInACar) {
    for (const char* kind : {"bike", "car"}) {
        SCOPED_TRACE(kind);
        world().clear(true);
        makeVehicle(kind);
        getIn();
        hold({keyCode::W}, 3);
        hands.press(keyCode::W), hands.press(keyCode::D), seconds(1.5f);
        const vector3 right = cross(vector3::up, normalized(hub->currentVehicleVelocity()));
        if (kind == std::string("bike"))
            for (const transform* t : {&body->transform, &car->transform.find("chassis")->object().transform})
                EXPECT_GT(dot(t->up(), right), 0.04f);
        else EXPECT_LT(dot(body->transform.up(), right), -0.04f);
        hands.release(keyCode::W), hands.release(keyCode::D);
    }
}

TEST_F(tyres, drawFullyInAGearWithoutACurve) {
    makeVehicle("car", "", "", R"("children": [ { "name": "body", "carController": { "settings": { "useCurves": true } } } ])");
    getIn();
    hold({keyCode::W}, 3);
    EXPECT_GT(length(hub->currentVehicleVelocity()), 9);
}

/// While they change gear nothing drives them: a car lost what it had gained, changed back, and never went faster than its first gear does.
TEST_F(tyres, changeGearUphill) {
    for (const char* kind : {"car", "bike"})
        for (const float slope : {7.f, 12.f})
            atAllRates([&] {
                SCOPED_TRACE(std::string(kind) + " " + toText(slope));
                makeVehicle(kind,
                        R"({ "name": "hill", "localPosition": [0, 100, 0], "localRotation": [)" + toText(-slope)
                                + R"(, 0, 0], "boxCollider": { "size": [40, 1, 800], "center": [0, -0.5, 0] } })");
                getIn();
                car->transform.setPose({0, 100.7f, 0}, rotation::fromEuler(-slope, 0, 0));
                hold({keyCode::W}, 8);
                EXPECT_GT(length(hub->currentVehicleVelocity()), 14);
            });
}

TEST_F(tyres, mudGuardsStayAtTheirWheel) {
    makeVehicle("car", "", "",
            R"("children": [ { "name": "body", "carController": { "wheelsList": { "front left": { "mudGuard": "guard" } } }, "children": [ { "name": "guard", "localPosition": [-0.84, 0.3, 1.32] } ] } ])");
    EXPECT_LT(distance(car->transform.find("guard")->position(), car->transform.find("wheels/frontLeft")->position()), 0.8f);
}

TEST_F(tyres, bikesBumpSoftlyWithoutACrash) {
    makeVehicle("bike", R"({ "name": "wall", "localPosition": [0, 2, 8], "boxCollider": { "size": [80, 4, 1] } })");
    getIn();
    const auto crash = car->transform.find("sounds/crash")->object().get<soundSource>();
    car->get<rigidBody>()->setVelocity(vector3::forward * 7.5f);
    for (int i = 0; i < 100; ++i) {
        frames(1);
        ASSERT_FALSE(crash->isPlaying());
    }
}

TEST_F(tyres, bikesThatRearComeDownAtFullThrottle) {
    atAllRates([&] {
        makeVehicle("bike");
        getIn();
        hands.press(keyCode::W);
        seconds(1);
        car->transform.setPose(car->transform.position() + vector3::up * 0.6f, rotation::fromEuler({-80, 0, 0}));  // as over a crate
        seconds(2.5f);
        EXPECT_LT(angleBetween(car->transform.forward(), vector3::forward), 10);
        hands.release(keyCode::W);
    });
}

TEST_F(tyres, keepACarInItsLaneWhoeverPullsTheHandBrake) {
    makeVehicle("car");
    getIn();
    hold({keyCode::W}, 5);
    const float fast = length(hub->currentVehicleVelocity());
    hold({keyCode::Space}, 1.5f);
    EXPECT_LT(length(hub->currentVehicleVelocity()), fast * 0.7f);
    EXPECT_LT(angleBetween(car->transform.forward(), vector3::forward), 10);
    hold({keyCode::Space, keyCode::D}, 1);  // with the wheel turned its back comes round
    EXPECT_GT(angleBetween(car->transform.forward(), vector3::forward), 15);
    seconds(9);  // feet off
    EXPECT_LT(length(hub->currentVehicleVelocity()), 0.1f);
}
