#include "camera/playerCullingSystem.h"
#include "damage/applyDamage.h"
#include "inventory/inventoryManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "platform/animation/animator.h"
#include "tests/vehicles/vehicleScene.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/menuPause.h"
#include "vehicles/driving/carController.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"

class cars : public vehicleScene {
protected:
    void makeCar(std::string_view more = "", std::string_view his = "") { makeVehicle("car", more, his); }
};

TEST_F(cars, driveSteerBrakeAndLetGoOfTheirDriver) {
    atAllRates([&] {
        makeCar(R"({ "template": "managers/pickups" }, { "name": "can", "template": "things/fuel", "localPosition": [2.2, 0.3, 10] })");
        const transform& place = car->transform;
        const vector3 parked = place.position();
        getIn();
        ASSERT_EQ(seats->driver(), body);
        const auto unusableHere = player->transform.find("abilities/keys");
        EXPECT_FALSE(unusableHere->object().isActive());
        EXPECT_TRUE(hub->isBeingDriven);
        EXPECT_FALSE(hasHisPicture());
        EXPECT_LT(distance(body->transform.position(), place.position()), 1.5f);
        hub->removeFuel(30);
        hold({keyCode::W}, 3);
        const vector3 ahead = place.position();
        EXPECT_GT(ahead.z - parked.z, 12);
        EXPECT_LT(std::fabs(ahead.x - parked.x), 1);  // it keeps its line
        EXPECT_FALSE(world().find("can"));
        hold({keyCode::W, keyCode::D}, 1.5f);
        EXPECT_GT(place.position().x - ahead.x, 1);
        EXPECT_GT(place.up().y, 0.95f);
        hold({keyCode::Space}, 3);
        EXPECT_LT(length(hub->currentVehicleVelocity()), 0.3f);
        getIn();  // and out
        EXPECT_FALSE(hub->isBeingDriven);
        expectFree();
        EXPECT_TRUE(unusableHere->object().isActive());
    });
}

TEST_F(cars, keepTheirLineHoweverLightTheyAre) {
    makeVehicle("car", "", "",
            R"("children": [ { "name": "body", "rigidBody": { "mass": 500 }, "boxCollider": { "size": [1.2, 0.4, 2.2] }, "carController": { "settings": { "engineTorque": 400, "antiRoll": 1000 } } } ])");
    getIn();
    hold({keyCode::W}, 3);
    hold({keyCode::W, keyCode::D}, 1);
    EXPECT_LT(angleBetween(car->transform.forward(), hub->currentVehicleVelocity()), 30);
}

TEST_F(cars, areSeenFromWhereTheyComeOnALongWayBackAndSoonFromBehindAgain) {
    atAllRates([&] {
        makeCar();
        getIn();
        const transform &rig = hub->vehicleCameraManager->object().transform, &place = car->transform;
        hold({keyCode::S}, 0.6f);
        EXPECT_LT(angleBetween(rig.forward(), place.forward()), 20);
        hold({keyCode::S}, 3);
        EXPECT_GT(angleBetween(rig.forward(), place.forward()), 160);
        hold({keyCode::W}, 2.5f);
        EXPECT_GT(dot(hub->currentVehicleVelocity(), place.forward()), 3);
        EXPECT_LT(angleBetween(rig.forward(), place.forward()), 20);
    });
}

TEST_F(cars, driveUpACurvedWallAtOnce) {
    for (const char* begin : {"24", "28", "38"}) {
        SCOPED_TRACE(begin);
        makeCar(std::string(R"({ "name": "wall", "template": "playground/roads/wall", "localPosition": [2.2, 0, )") + begin + "] }");
        getIn();
        hands.press(keyCode::W);
        float speed = 0;
        for (int i = 0; i < 500 && car->transform.position().y < 16; ++i) {
            frames(1);
            const float before = std::exchange(speed, length(hub->currentVehicleVelocity()));
            ASSERT_LT(before - speed, 2) << "at " << car->transform.position().y;
        }
        EXPECT_GT(car->transform.position().y, 15.9f);
        hands.release(keyCode::W);
        world().clear(true);
    }
}

TEST_F(cars, standStillOnSlopesAndSleep) {
    for (const float slope : {0.f, 12.f, 28.f}) {
        SCOPED_TRACE(slope);
        build(R"([ { "name": "ground", "localRotation": [)" + toText(slope)
                + R"(, 0, 0], "boxCollider": { "size": [40, 1, 60], "center": [0, -0.5, 0] } },
                   { "name": "car", "template": "vehicles/car", "localPosition": [0, 0.8, 0], "localRotation": [)"
                + toText(slope) + R"(, 0, 0] }, { "template": "input/actions" } ])");
        const auto body = world().find("car/body")->get<rigidBody>();
        seconds(3);
        const vector3 settled = body->object().transform.position();
        seconds(5);
        EXPECT_LT(distance(settled, body->object().transform.position()), 0.02f);
        EXPECT_TRUE(body->isAsleep());
        world().clear(true);
    }
}

/// Their weight lies below their floor and was kept out of the hill: no key moved them any more, and nobody got out.
TEST_F(cars, fallOverTheEdgeOfAHill) {
    const struct {
        float speed, turn, z;
    } cases[] = {{3, -90, 43}, {3, -66, 0}, {3, -66, 43}, {4, -90, 0}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.speed) + " " + toText(c.turn) + " " + toText(c.z));
        makeCar(R"({ "name": "hill", "localPosition": [100, 0, 0], "meshRenderer": { "mesh": "ramp 16 12 110" }, "meshCollider": {} })");
        getIn();
        car->transform.setPose({95.3f, 6.55f + c.z * 12 / 110, c.z}, rotation::fromEuler(0, c.turn, 0));
        car->get<rigidBody>()->setVelocity(car->transform.forward() * c.speed);
        for (int i = 0; i < 80; ++i)
            if (length(hub->currentVehicleVelocity()) < c.speed) hold({keyCode::W}, 0.06f);
            else seconds(0.06f);
        EXPECT_LT(car->transform.position().y, 2);
        world().clear(true);
    }
}

TEST_F(cars, letSomebodyOutWhateverEndsTheRide) {
    const std::pair<const char*, std::function<void()>> ends[] = {{"the car blows up", [&] { hub->destroyVehicle(); }},
            {"it is gone at once", [&] { hub->destroyVehicleAtOnce(); }}, {"it is switched off", [&] { car->setActive(false); }},
            {"it throws him out", [&] { hub->ejectFromVehicle(); }}, {"somebody says so", [&] { hub->putOut(body); }}};
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        makeCar();
        getIn();
        ASSERT_EQ(seats->driver(), body);
        hold({keyCode::W}, 1);
        end();
        seconds(0.5f);
        EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
        EXPECT_TRUE(hasHisPicture());
        seconds(9);  // a wreck has faded
        EXPECT_TRUE(hasHisPicture());
        EXPECT_LT(body->transform.position().y, 1);  // and who was thrown up has come down
        world().clear(true);
    }
}

TEST_F(cars, letNobodyOutWhereThereIsNoRoomButPutThemOutAnyway) {
    makeCar(R"({ "name": "left", "localPosition": [1.5, 1.5, 30], "boxCollider": { "size": [0.4, 3, 8] } }, { "name": "right", "localPosition": [4.5, 1.5, 30], "boxCollider": { "size": [0.4, 3, 8] } })");
    getIn();
    car->transform.setPosition({3, car->transform.position().y, 30});
    seconds(0.3f);
    getIn();
    EXPECT_TRUE(body->get<playerController>()->isPlayerDriving());
    hub->putOut(body);
    seconds(0.2f);
    EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
    EXPECT_GT(body->transform.position().y, 0.5f);  // on top of it
}

TEST_F(cars, letOneOutAlsoWhileTheyLeanOnAWall) {
    for (const float side : {-1.f, 1.f}) {
        SCOPED_TRACE(side);
        makeCar(R"({ "name": "wall", "localPosition": [0, 3, 60], "boxCollider": { "size": [0.4, 6, 12] } })");
        getIn();
        car->get<rigidBody>()->setKinematic(true);
        car->transform.setPose({3, 0.95f, 30}, rotation::fromEuler(0, 0, 40 * side));
        world().find("wall")->transform.setPosition({3 + 1.3f * side, 3, 30});
        seconds(0.3f);
        getIn();
        EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
        EXPECT_LT((body->transform.position().x - 3) * side, 0);
        EXPECT_NEAR(body->transform.position().y, 0, 0.1f);
        world().clear(true);
    }
}

TEST_F(cars, putNobodyOutBehindTheNetAroundTheWorld) {
    constexpr auto nets =
            R"({ "name": "sky", "tag": "border", "localPosition": [0, 32, 0], "boxCollider": { "size": [60, 4, 60] } }, { "name": "side", "tag": "border", "localPosition": [0, 10, 32], "boxCollider": { "size": [60, 24, 4] } },
        { "name": "slanting", "tag": "border", "localPosition": [-100, 10, 0], "localRotation": [0, 45, 0], "boxCollider": { "size": [60, 24, 4] } })";

    const struct {
        const char* what;
        vector3 place;
        bounds room;
    } cases[] = {{"a step deep in it", {0, 31, 0}, {{0, 25, 0}, {5, 5, 5}}}, {"parked on it", {0, 34.7f, 0}, {{0, 34, 0}, {5, 0.1f, 5}}},
            {"at its side", {0, 3, 31}, {{0, 2, 25}, {5, 2.1f, 5}}},
            {"at one that stands slantwise", {-100.7f, 3, -0.7f}, {{-103, 2, -3}, {4, 2.1f, 4}}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeCar(nets);
        getIn();
        car->get<rigidBody>()->setKinematic(true);
        car->transform.setPosition(c.place);
        hub->putOut(body);
        EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
        EXPECT_TRUE(c.room.has(body->transform.position())) << body->transform.position().y << " " << body->transform.position().z;
        world().clear(true);
    }
}

TEST_F(cars, keepWhoTheGameLeadsAndGiveThePlayerAllBack) {
    makeCar();
    getIn();
    playerController& him = *body->get<playerController>();
    him.setUsedByAIState(true);
    seconds(0.2f);
    EXPECT_TRUE(him.isPlayerDriving());
    EXPECT_TRUE(hasHisPicture());
    EXPECT_FALSE(part<playerHUDManager>()->vehicleHUD->isActive());
    him.setUsedByAIState(false);
    seconds(1);
    EXPECT_FALSE(hasHisPicture());
    EXPECT_TRUE(part<playerHUDManager>()->vehicleHUD->isActive());
    him.setUsedByAIState(true);
    seconds(0.2f);
    hub->putOut(body);
    him.setUsedByAIState(false);
    seconds(1);
    expectFree();
}

TEST_F(cars, flyToAWallAndLetPeopleOutThere) {
    makeCar(R"({ "name": "wall", "localPosition": [0, 20, 40], "boxCollider": { "size": [80, 40, 1] } })");
    getIn();
    tap(keyCode::F);
    for (int i = 0; i < 300 && length(car->get<vehicleGravityControl>()->getCurrentNormal() - vector3::back) > 0.01f; ++i) frames(1);
    seconds(2);
    EXPECT_LT(angleBetween(car->transform.up(), vector3::back), 12);
    EXPECT_LT(length(hub->currentVehicleVelocity()), 1);  // it stands there
    const transform& rig = hub->vehicleCameraManager->object().transform;
    EXPECT_LT(angleBetween(rig.up(), vector3::back), 1);  // and so does its view
    EXPECT_LT(angleBetween(rig.forward(), car->transform.forward()), 15);
    part<playerCullingSystem>()->minDistanceToApplyShader = 50;
    frames(2);
    EXPECT_FALSE(part<playerCullingSystem>()->cullingActive);  // he is seen from there, however near his own camera is
    getIn();
    EXPECT_LT(angleBetween(body->transform.up(), vector3::back), 5);
    EXPECT_TRUE(body->get<playerController>()->isPlayerOnGround());
}

TEST_F(cars, showTheirKeysAndACursor) {
    makeCar();
    getIn();
    const auto view = hub->vehicleCameraManager;
    tap(keyCode::Tab);
    EXPECT_TRUE(seats->controlsMenuOpened);
    EXPECT_TRUE(view->cameraPaused);
    seconds(0.3f);
    ASSERT_FALSE(part<playerHUDManager>()->actionList.empty());
    for (const auto& row : part<playerHUDManager>()->actionList) EXPECT_GT(row->transform.position().y, 0) << row->name;  // on the screen
    tap(keyCode::Escape);
    seconds(0.3f);
    EXPECT_FALSE(seats->controlsMenuOpened);
    EXPECT_FALSE(view->cameraPaused);
    tap(keyCode::C);
    EXPECT_TRUE(hub->cursorUnlocked);
    hub->destroyVehicle();
    seconds(0.2f);
    EXPECT_FALSE(hub->cursorUnlocked);
    EXPECT_FALSE(part<menuPause>()->isAnyMenuOpen());
}

TEST_F(cars, haveTwoPeopleWhoComeAndGo) {
    makeCar(R"({ "name": "other", "template": "characterBody", "localPosition": [6, 0.05, 0], "playerController": { "usedByAI": true } })");
    const ref<sceneObject> other = world().find("other");
    getIn();
    hub->setCurrentPassenger(other);
    hub->activateDevice();
    seconds(0.3f);
    EXPECT_EQ(seats->getPassengerSceneObjectList().size(), 2u);
    EXPECT_EQ(seats->driver(), body);
    getIn();  // the driver leaves
    EXPECT_FALSE(hub->isBeingDriven);
    EXPECT_TRUE(hub->passengersOnVehicle);
    expectFree();
    hub->ejectFromVehicle();
    seconds(0.3f);
    EXPECT_FALSE(hub->passengersOnVehicle);
}

TEST_F(cars, forgetTheBrakeKeyOfWhomTheGameLeads) {
    makeCar();
    getIn();
    playerController& him = *body->get<playerController>();
    hands.press(keyCode::Space);
    seconds(0.5f);
    him.setUsedByAIState(true);
    seconds(0.2f);
    hands.release(keyCode::Space);
    seconds(0.2f);
    him.setUsedByAIState(false);
    seconds(0.5f);
    const vector3 parked = car->transform.position();
    hold({keyCode::W}, 2);
    EXPECT_GT(distance(parked, car->transform.position()), 4);
}

TEST_F(cars, areDrivenBeforeAnybodyHearsOfIt) {
    makeVehicle("car", "", "",
            R"("children": [ { "name": "seats", "IKDrivingSystem": { "useEventOnDriverGetOn": true, "eventOnDriverGetOn": [ { "on": "../body", "call": "inputSelfDestruct" } ] } } ])");
    getIn();
    EXPECT_TRUE(hub->selfDestructionActivated);
}

TEST_F(cars, seatWhoComesInFirstPersonBehindTheirWheel) {
    makeCar();
    part<playerCamera>()->changeCameraToThirdOrFirstView(true);
    seconds(0.5f);
    getIn();
    EXPECT_LT(distance(part<playerCamera>()->mainCamera->object().transform.position(), car->transform.find("eyes")->position()), 0.01f);
    const transform& hand = *body->get<playerController>()->animator->bone(bodyBone::leftHand);
    EXPECT_LT(distance(hand.position(), car->transform.find("chassis/column/wheel")->position()), 0.4f);
    getIn();
    EXPECT_TRUE(part<playerCamera>()->isFirstPersonActive());
    EXPECT_EQ(body->get<playerController>()->animator->bone(bodyBone::head)->localScale(), vector3::one);
    expectFree();
}

/// No key lets him go there: wherever the driver got off, his view swung back to whom he had left.
TEST_F(cars, endTheirDriversLockOn) {
    makeCar(R"({ "name": "foe", "localPosition": [4, 1, 12] })");
    const auto rig = part<playerCamera>();
    rig->setLookAtTargetStateManual(true, &world().find("foe")->transform);
    seconds(0.5f);
    ASSERT_TRUE(rig->lookingAtTarget);
    getIn();
    ASSERT_EQ(seats->driver(), body);
    EXPECT_FALSE(rig->lookingAtTarget || rig->lookAtTargetIcon->isActive());
}

TEST_F(cars, takeTheViewOfPassengersAlongToACeiling) {
    makeCar(R"({ "name": "second", "template": "character", "localPosition": [7, 0, 0] }, { "name": "ceiling", "localPosition": [0, 15, 0], "boxCollider": { "size": [80, 1, 80] } })");
    const ref<sceneObject> her = world().find("second/body");
    for (const auto& who : {body, her}) hub->setCurrentPassenger(who), hub->activateDevice();
    seconds(1);
    car->get<vehicleGravityControl>()->activateGravityPower(vector3::up, vector3::right);
    seconds(4);
    EXPECT_LT(car->transform.up().y, -0.95f);
    const transform& eye = her->get<playerController>()->getPlayerCameraManager()->mainCamera->object().transform;
    EXPECT_LT(eye.up().y, -0.9f);
    EXPECT_GT(distance(eye.position(), car->transform.position()), 4);  // outside, not pressed into it by the ceiling
    hub->putOut(her);
    seconds(1);
    EXPECT_LT(her->transform.up().y, -0.99f);
    EXPECT_LT(eye.up().y, -0.9f);
}

TEST_F(cars, flyAheadWhileTheirDriverStillDrives) {
    makeCar();
    getIn();
    const rigidBody& solid = *car->get<rigidBody>();
    hands.press(keyCode::W);
    seconds(1);
    car->get<vehicleGravityControl>()->inputEnableOrDisableGravityControl(true);
    seconds(0.2f);
    EXPECT_GT(solid.velocity().z, 20);
    EXPECT_LT(solid.velocity().y, 4);
    hands.release(keyCode::W);
    seconds(0.3f);
    hands.press(keyCode::W);  // now it steers
    seconds(0.2f);
    EXPECT_GT(solid.velocity().y, 12);
}

TEST_F(cars, thrownUpWhileTheyFallComeDownAgain) {
    makeCar();
    vehicleGravityControl& gravity = *car->get<vehicleGravityControl>();
    rigidBody& solid = *car->get<rigidBody>();
    car->transform.setPosition({0, 300, 0});
    gravity.setCustomNormal(vector3::back);
    solid.setVelocity(vector3::forward * 20);
    seconds(0.2f);
    ASSERT_TRUE(gravity.searchingNewSurfaceBelow);
    solid.setVelocity(vector3::back * 60);
    seconds(3);
    EXPECT_LT(length(solid.velocity()), 60);
}

TEST_F(cars, pushTheirNeighbourAsideWhenTheyBlowUp) {
    makeCar(R"({ "name": "other", "template": "vehicles/car", "localPosition": [2.2, 0.7, 5] })");
    const transform& other = world().find("other/body")->transform;
    const vector3 parked = other.position();
    hub->destroyVehicle();
    seconds(3);
    EXPECT_LT(distance(parked, other.position()), 8);
}

TEST_F(cars, areFilledUpByWhoCarriesACanToThem) {
    makeCar(R"({ "template": "managers/pickups" }, { "template": "managers/things" }, { "name": "can", "template": "things/fuel", "localPosition": [0, 0.3, 1] })",
            "");
    const auto pockets = part<inventoryManager>();
    const auto use = [&] { return pockets->useInventoryObjectByName("Fuel", 1); };
    tap(keyCode::E);  // takes the can, which is nearer
    seconds(0.5f);
    ASSERT_TRUE(pockets->existInPlayerInventoryFromName("Fuel"));
    use();
    EXPECT_TRUE(pockets->existInPlayerInventoryFromName("Fuel"));  // the tank is full
    hub->removeFuel(90);
    seconds(0.5f);
    use();
    EXPECT_FLOAT_EQ(hub->fuelAmount, 50);
    EXPECT_FALSE(pockets->existInPlayerInventoryFromName("Fuel"));
}

TEST_F(cars, sayOnceThatTheirTankIsEmptyAndGoOnOnceItIsFilled) {
    makeCar();
    const auto news = part<pickUpsScreenInfo>();
    hub->removeFuel(hub->fuelAmount);
    getIn();
    hold({keyCode::W}, 1);
    EXPECT_EQ(news->textList.size(), 1);
    hub->getFuel(10);
    hold({keyCode::W}, 1);
    EXPECT_GT(length(hub->currentVehicleVelocity()), 2);
    seconds(3);
    hub->removeFuel(10);
    hold({keyCode::W}, 0.5f);
    EXPECT_EQ(news->textList.size(), 1);
}
