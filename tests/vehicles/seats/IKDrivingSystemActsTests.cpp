#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "damage/applyDamage.h"
#include "devices/core/electronicDevice.h"
#include "tests/support/witness.h"
#include "tests/vehicles/vehicleScene.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "weapons/manager/playerWeaponsManager.h"

/// One climbs into a car by an act, and out by another; off a fast one one jumps.
class climbing : public vehicleScene {
protected:
    void SetUp() override { makeClimbable(); }

    void makeClimbable(std::string_view more = "") {
        world().clear(true);
        makeVehicle("car", more);
        seat = &seats->IKVehiclePassengersList[0]->vehicleSeatInfo;
        him = body->get<playerController>();
    }

    void use() { tap(keyCode::E); }

    void climbIn() {
        use();
        seconds(2);
        ASSERT_EQ(seats->driver(), body);
    }

    void expectNobodyInIt() {
        EXPECT_TRUE(seat->seatIsFree);
        EXPECT_FALSE(seat->enterExitActionInProcess);
        EXPECT_FALSE(him->isActionToGetOnVehicleActive());
        EXPECT_FALSE(him->isActionToGetOffFromVehicleActive());
        EXPECT_FALSE(him->isPlayerDriving());
        EXPECT_FALSE(hub->isBeingDriven);
        EXPECT_FALSE(hub->passengersOnVehicle);
        EXPECT_TRUE(hasHisPicture());
    }

    seatInfo* seat = nullptr;
    ref<playerController> him;
};

TEST_F(climbing, takesItsTimeBothWays) {
    atAllRates([&] {
        makeClimbable();
        use(), seconds(0.1f), use();  // a double press
        seconds(0.4f);
        EXPECT_TRUE(him->isActionToGetOnVehicleActive());
        EXPECT_FALSE(hub->isBeingDriven);
        seconds(1.5f);
        ASSERT_EQ(seats->driver(), body);
        hold({keyCode::W}, 1.5f);
        use();
        EXPECT_FALSE(hub->isBeingDriven);  // it brakes
        EXPECT_TRUE(him->isPlayerDriving());
        seconds(6);
        expectNobodyInIt();
        EXPECT_GT(distance(body->transform.position(), car->transform.position()), 1.2f);
        EXPECT_LT(length(hub->currentVehicleVelocity()), 0.2f);
        expectFree();
    });
}

TEST_F(climbing, inEndsWithAnotherUseASpeedOrADeath) {
    const std::pair<const char*, std::function<void()>> ends[] = {{"used again", [&] { use(); }},
            {"driven away",
                    [&] {
                        for (int i = 0; i < 30; ++i) car->get<rigidBody>()->setVelocity({0, 0, 45}), frames(1);
                    }},
            {"dead", [&] { applyDamage::killCharacter(body); }}};
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        makeClimbable();
        use();
        seconds(0.3f);
        end();
        seconds(1);
        expectNobodyInIt();
        EXPECT_EQ(him->getCurrentNormal(), vector3::up);  // not the car's, which leans a little
        if (!him->isPlayerDead()) expectFree();
    }
}

TEST_F(climbing, inLetsGoOfWhatOneUsesOnTheWay) {
    makeClimbable(R"({ "name": "screen", "template": "devices/computer", "localPosition": [-3, 0, 3] })");
    const auto user = body->get<usingDevicesSystem>();
    const auto screen = world().find("screen");
    use();
    bool used = false;
    for (int i = 0; i < 200 && seats->driver() != body; ++i) {
        if (!used) user->useCurrentDevice(screen), used = user->isUsing(screen);
        frames(1);
    }
    ASSERT_TRUE(used);
    seconds(1);
    ASSERT_EQ(seats->driver(), body);
    EXPECT_FALSE(screen->get<electronicDevice>()->usingDevice);
    use(), seconds(6);
    expectNobodyInIt();
    expectFree();
}

TEST_F(climbing, outMayBeThoughtBetterOf) {
    climbIn();
    hold({keyCode::W}, 2);
    use();
    use();
    seconds(1);
    EXPECT_EQ(seats->driver(), body);
    EXPECT_FALSE(seat->enterExitActionInProcess);
    hold({keyCode::W}, 1);
    EXPECT_GT(length(hub->currentVehicleVelocity()), 3);
}

TEST_F(climbing, outOfOneThatDriftsWithoutWeightTakesNoLonger) {
    climbIn();
    car->get<rigidBody>()->setUseGravity(false);
    car->get<rigidBody>()->setVelocity({0, 1, 2});
    seconds(0.1f), use(), seconds(3);
    expectNobodyInIt();
    EXPECT_GT(length(hub->currentVehicleVelocity()), 1);
}

TEST_F(climbing, outMayBeCutShort) {
    const std::pair<const char*, std::function<void()>> cuts[] = {{"put out", [&] { hub->putOut(body); }},
            {"gone", [&] { hub->destroyVehicleAtOnce(); }}, {"thrown", [&] { hub->ejectFromVehicle(); }}};
    for (const bool jumps : {false, true})
        for (const auto& [what, cut] : cuts) {
            SCOPED_TRACE(std::string(what) + (jumps ? ", jumping" : ""));
            makeClimbable();
            climbIn();
            if (jumps) hold({keyCode::W}, 4), seat->minSpeedToJumpOffFromVehicle = 5;
            use();
            seconds(0.2f);
            EXPECT_TRUE(him->isActionToGetOffFromVehicleActive());
            cut();
            EXPECT_FALSE(him->isActionToGetOffFromVehicleActive());
            EXPECT_FALSE(him->isActionActive());
            EXPECT_TRUE(hasHisPicture());
            seconds(3);
            const vector3 place = body->transform.position();
            seconds(1);
            EXPECT_LT(distance(place, body->transform.position()), 0.1f);
        }
}

TEST_F(climbing, outNeverEndsInside) {
    for (const bool begins : {false, true}) {
        SCOPED_TRACE(begins);
        makeClimbable();
        climbIn();
        actionInfo& step = *seat->actionSystemToExitVehicle->actionInfoList[0];
        step.checkIfPlayerOnGround = !begins;
        step.usePositionToAdjustPlayer = false;
        const vector3 parked = car->transform.position();
        use();
        seconds(3);
        EXPECT_GT(distance(body->transform.position(), car->transform.position()), 1.2f);
        EXPECT_LT(distance(parked, car->transform.position()), 0.3f);
        expectNobodyInIt();
    }
}

TEST_F(climbing, isToldOnceEachWay) {
    const auto heard = build(R"({ "name": "heard", "witness": {} })")->get<witness>();
    hub->useEventsOnStateChanged = true;
    hub->eventOnGetOn.bindWithArgument(heard, "hear", "on"), hub->eventOnGetOff.bindWithArgument(heard, "hear", "off");
    hub->passengerGettingOnOffEvent.bindWithArgument(heard, "hear", "moved"),
            hub->changeVehicleStateEvent.bindWithArgument(heard, "hear", "driven");
    climbIn();
    EXPECT_EQ(heard->take(), "moved driven on");
    use();
    seconds(3);
    EXPECT_EQ(heard->take(), "moved driven off");
}

TEST_F(climbing, outBringsTheWeaponBack) {
    world().clear(true);
    makePlayer("armedPlayer", R"({ "name": "it", "template": "vehicles/car", "localPosition": [2.2, 0.7, 0] })");
    seats = world().find("it/seats")->get<IKDrivingSystem>();
    seconds(1);
    const auto weapons = part<playerWeaponsManager>();
    weapons->drawOrKeepWeapon(true);
    seconds(1.5f);
    ASSERT_TRUE(weapons->isUsingWeapons());
    climbIn();
    EXPECT_FALSE(weapons->isUsingWeapons());
    use();
    seconds(4);
    EXPECT_TRUE(weapons->isUsingWeapons());
}

TEST_F(climbing, outGoesWhereThereIsRoom) {
    climbIn();
    build(R"({ "name": "wall", "localPosition": [0.9, 1.5, 0], "boxCollider": { "size": [0.4, 3, 8] } })");
    use();
    seconds(2);
    EXPECT_GT(body->transform.position().x, car->transform.position().x + 1);
    expectNobodyInIt();
}

TEST_F(climbing, asAPassengerOutStopsTheCarForAMoment) {
    makeClimbable(
            R"({ "name": "other", "template": "characterBody", "localPosition": [4.4, 0.05, 0], "playerController": { "usedByAI": true } })");
    const ref<sceneObject> other = world().find("other");
    const auto otherUses = [&] { hub->setCurrentPassenger(other), hub->activateDevice(); };
    climbIn();
    otherUses();
    seconds(1.5f);
    ASSERT_EQ(seats->getPassengerSceneObjectList().size(), 2u);
    hands.press(keyCode::W);
    seconds(2);
    otherUses();
    seconds(4);
    EXPECT_FALSE(seats->isAboard(other));
    EXPECT_TRUE(other->get<playerController>()->isPlayerOnGround());
    seconds(2);
    EXPECT_GT(length(hub->currentVehicleVelocity()), 4);  // he has kept his foot down
    hands.release(keyCode::W);
}

TEST_F(climbing, outOnASlopeEndsUpright) {
    makeClimbable(
            R"({ "name": "slope", "localPosition": [4, 0, 30], "localRotation": [0, 0, 15], "boxCollider": { "size": [30, 1, 30] } })");
    climbIn();
    car->transform.setPose({4, 1.5f, 30}, rotation::fromEuler(0, 0, 15));
    seconds(2);
    use();
    seconds(3);
    EXPECT_GT(body->transform.up().y, 0.999f);
    expectNobodyInIt();
}

TEST_F(climbing, outOfAPlanetsPullItHoldsHimAnew) {
    makeClimbable(
            R"({ "name": "planet", "localPosition": [0, 40, 60], "children": [ { "name": "ball", "tag": "sphere", "sphereCollider": { "radius": 12 } }, { "name": "pull", "sphereCollider": { "radius": 18, "isTrigger": true },
      "setGravity": { "useWithPlayer": true, "useWithVehicles": true, "useCenterPoint": true, "changeGravityDirectionActive": true, "useAnimation": false, "setCircumnavigateSurfaceState": true, "circumnavigateSurfaceState": true },
      "setGravity#2": { "useWithPlayer": true, "useWithVehicles": true, "typeOfTrigger": "exit", "setRegularGravity": true, "useAnimation": false, "setCircumnavigateSurfaceState": true } } ] })");
    const vector3 planet = world().find("planet")->transform.position();
    const auto side = [&](float height) { return planet + vector3{height, 0, 0}; };
    climbIn();
    car->transform.setPose(side(12.8f), rotation::fromEuler(0, 0, -90));
    seconds(3);
    use(), seconds(3);
    EXPECT_GT(dot(body->transform.up(), normalized(body->transform.position() - planet)), 0.99f) << "on its side";
    climbIn();
    car->transform.setPose({4, 0.7f, 0}, {});
    seconds(3);
    use(), seconds(3);
    EXPECT_GT(body->transform.up().y, 0.99f) << "back on the ground";
    body->transform.setPosition(side(15));
    seconds(3);
    EXPECT_NEAR(distance(body->transform.position(), planet), 12, 0.2f) << "it pulls him again";
}

TEST_F(climbing, offAFastOneOneJumpsAndSeesOneself) {
    climbIn();
    hold({keyCode::W}, 5);
    EXPECT_GT(hub->getCurrentSpeed(), 30);
    use();
    seconds(0.7f);
    EXPECT_TRUE(hasHisPicture());
    hub->vehicleCameraManager->inputChangeCamera();
    EXPECT_TRUE(hasHisPicture());
    seconds(4);
    expectNobodyInIt();
    EXPECT_LT(std::fabs(body->transform.position().y), 0.3f);
    expectFree();
}

/// He rolled through it, out of the world.
TEST_F(climbing, offOneThatIsAboutToHitAWallHeStaysBeforeIt) {
    constexpr float wall = 63;
    atAllRates([&] {
        for (const float away : {5.f, 8.5f, 10.f, 12.f}) {
            makeClimbable(R"({ "name": "wall", "localPosition": [0, 5, )" + toText(wall)
                    + R"(], "boxCollider": { "size": [60, 10, 0.3] } })");
            climbIn();
            hands.press(keyCode::W), hands.press(keyCode::LeftShift);
            while (car->transform.position().z < wall - away) frames(1);
            ASSERT_GT(hub->getCurrentSpeed(), seat->minSpeedToJumpOffFromVehicle);
            hands.release(keyCode::W), hands.release(keyCode::LeftShift);
            use(), seconds(3);
            expectNobodyInIt();
            EXPECT_LT(body->transform.position().z, wall) << away;
        }
    });
}

/// He saw the world stand on its head until he had landed.
TEST_F(climbing, offOneThatDrivesUnderACeilingHeJumpsUpright) {
    makeClimbable(R"({ "name": "ceiling", "localPosition": [0, 20, 0], "boxCollider": { "size": [400, 1, 400] } })");
    climbIn();
    car->get<vehicleGravityControl>()->setCustomNormal(vector3::down);
    car->transform.setPose({0, 18.7f, 0}, rotation::fromEuler(0, 0, 180));
    hold({keyCode::W}, 5);
    ASSERT_GT(hub->getCurrentSpeed(), seat->minSpeedToJumpOffFromVehicle);
    use();
    for (int i = 0; i < 200; ++i) {
        frames(1);
        ASSERT_LT(part<playerCamera>()->mainCamera->object().transform.up().y, -0.5f) << i;
    }
    EXPECT_LT(body->transform.up().y, -0.99f);
    expectNobodyInIt();
}

/// He got in where down is elsewhere, or nowhere, and drives out of there.
TEST_F(climbing, outIsIntoTheGravityOfThatPlace) {
    for (const bool jumps : {false, true})
        for (const char* its : {R"("setZeroGravity": true)",
                     R"("useCenterPoint": true, "centerPoint": "middle", "changeGravityDirectionActive": true, "setCircumnavigateSurfaceState": true, "circumnavigateSurfaceState": true)"}) {
            SCOPED_TRACE(its + toText(jumps));
            makeClimbable(
                    std::string(
                            R"({ "name": "zone", "active": false, "boxCollider": { "size": [16, 16, 16], "isTrigger": true }, "children": [ { "name": "middle", "localPosition": [-3, -20, 0] } ],
            "setGravity": { "useWithPlayer": true, )")
                    + its
                    + R"( }, "setGravity#2": { "useWithPlayer": true, "typeOfTrigger": "exit", "setRegularGravity": true, "setCircumnavigateSurfaceState": true } })");
            world().find("zone")->setActive(true), seconds(0.3f);
            climbIn();
            car->transform.setPosition({25, 1.2f, 0}), seconds(1);
            if (jumps) hold({keyCode::W}, 3);
            use(), seconds(4);
            tap(keyCode::Space), seconds(2);
            EXPECT_TRUE(him->playerOnGround);
            EXPECT_GT(body->transform.up().y, 0.99f);
            EXPECT_FALSE(body->get<gravitySystem>()->circumnavigateCurrentSurfaceActive) << "nor does he walk round edges as there";
        }
}
