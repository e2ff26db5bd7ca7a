#include "input/inputManager.h"
#include "melee/grab/grabObjects.h"
#include "platform/animation/animator.h"
#include "platform/ui/uiText.h"
#include "tests/vehicles/vehicleScene.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/menuPause.h"

/// Who sits in a car: what he reads, and how his body sways.
class seated : public vehicleScene {
protected:
    void makeCar(std::string_view more = "", std::string_view its = "") { makeVehicle("car", more, "", its); }

    void ride() {
        getIn(), seconds(1);
        ASSERT_EQ(seats->driver(), body);
    }
};

TEST_F(seated, whoReadsTheirKeysStaysInside) {
    makeCar();
    ride();
    tap(keyCode::Tab), seconds(0.5f);
    ASSERT_TRUE(seats->controlsMenuOpened);
    tap(keyCode::E), seconds(3);
    EXPECT_TRUE(seats->driver() == body && seats->controlsMenuOpened);
    if (seats->controlsMenuOpened) tap(keyCode::Tab), seconds(0.5f);
    if (seats->driver()) getIn(), seconds(3);  // and out
    expectFree();
}

TEST_F(seated, theirKeysAreNamedAsTheyAreNow) {
    makeCar();
    ride();
    const auto horn = [&] {
        tap(keyCode::Tab), seconds(0.5f);
        const auto& rows = part<playerHUDManager>()->actionList;
        const auto row = std::ranges::find_if(rows, [](const auto& r) { return r->name == "Horn"; });
        const std::string key = (*row)->transform.child(1)->object().template getBelow<uiText>(true)->text();
        tap(keyCode::Tab), seconds(0.5f);
        return key;
    };
    EXPECT_EQ(horn(), "H");
    for (const auto& group : world().first<inputManager>()->multiAxesList)
        for (const auto& action : group->axes)
            if (action->Name == "Horn") action->key = keyCode::J, action->keyButton = "J";  // as the keys' menu does
    EXPECT_EQ(horn(), "J");
}

TEST_F(seated, whoGetsOnCrouchingGetsOffUpright) {
    makeCar();
    tap(keyCode::C), seconds(0.5f);
    ASSERT_TRUE(body->get<playerController>()->isCrouching());
    ride();
    getIn(), seconds(3);  // and out
    EXPECT_FALSE(body->get<playerController>()->isCrouching());
    expectFree();
}

TEST_F(seated, whoBrakesByTriggerAimsAtNothing) {
    makeCar();
    const auto hands = part<grabObjects>();
    for (const bool drives : {false, true}) {
        if (drives) ride();
        hands->inputSetAimingState(true);
        frames(2);
        EXPECT_EQ(hands->grabbedObjectCursor->isActive(), !drives);
        hands->inputSetAimingState(false);
    }
}

TEST_F(seated, theirKeysAreNotShownToWhomTheGameLeads) {
    makeCar();
    ride();
    tap(keyCode::Tab), seconds(0.5f);
    ASSERT_TRUE(seats->controlsMenuOpened);
    body->get<playerController>()->setUsedByAIState(true), seconds(0.5f);
    EXPECT_FALSE(seats->controlsMenuOpened || part<menuPause>()->isAnyMenuOpen());
}

TEST_F(seated, whoStaysSitsUprightWhenNobodySteers) {
    makeCar(R"({ "name": "other", "template": "characterBody", "localPosition": [4.4, 0.05, 0], "playerController": { "usedByAI": true } }, { "name": "spine" })");
    const ref<sceneObject> other = world().find("other");
    ride();
    hub->setCurrentPassenger(other), hub->activateDevice(), seconds(2);
    ASSERT_TRUE(seats->isAboard(other));
    IKDrivingInformation& seat = *seats->getIKVehiclePassengerInfo(other);
    const ref<transform> spine = &world().find("spine")->transform;
    seat.shakePlayerBodyOnCollision = true, seat.playerBodyParent = spine, seat.stabilitySpeed = 5;
    hands.press(keyCode::W), hands.press(keyCode::D), seconds(1);
    EXPECT_GT(angleBetween(spine->up(), vector3::up), 5);
    hub->putOut(body);
    hands.release(keyCode::W), hands.release(keyCode::D), seconds(5);
    EXPECT_LT(angleBetween(spine->up(), vector3::up), 1);
}

TEST_F(seated, aTaxiTellsWhetherOneGetsInOrOut) {
    makeCar("",
            R"("children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true, "useEventsOnStateChanged": true, "eventOnGetOn": [ { "call": "setInvencibleState", "with": true } ], "eventOnGetOff": [ { "call": "setInvencibleState", "with": false } ] } },
        { "name": "seats", "IKDrivingSystem": { "IKVehiclePassengersList": { "Wheel": { "vehicleSeatInfo": { "isDriverSeat": false } } } } } ])");
    EXPECT_FALSE(hub->invincible);  // nobody has come yet
    for (const bool in : {true, false}) {
        getIn(), seconds(3);
        ASSERT_EQ(seats->isAboard(body), in);
        EXPECT_EQ(hub->invincible, in);
    }
}

TEST_F(seated, withEndlessFuelOneStillSeesHowMuchBoostIsLeft) {
    makeCar("", R"("children": [ { "name": "body", "vehicleHUDManager": { "infiniteFuel": true } } ])");
    ride();
    EXPECT_TRUE(part<playerHUDManager>()->getHudElements()->energyContent->isActiveInScene());
}

TEST_F(seated, bumpsAreFeltInATaxi) {
    makeCar("", R"("children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true } },
        { "name": "seats", "IKDrivingSystem": { "addCollisionForceDirectionToPassengers": true, "IKVehiclePassengersList": { "Wheel": { "vehicleSeatInfo": { "isDriverSeat": false } } } } } ])");
    getIn(), seconds(1);
    ASSERT_TRUE(hub->isBeingDriven && seats->isAboard(body));
    seats->setCollisionForceDirectionToPassengers({0, 0, 5});
    EXPECT_GT(length(seats->getIKVehiclePassengerInfo(body)->currentSeatShake), 4);
}

TEST_F(seated, whoSteersLooksThere) {
    makeCar(R"({ "name": "way", "localPosition": [2.5, 1.2, 0.4], "localRotation": [0, 45, 0] })");
    IKDrivingInformation& seat = *seats->IKVehiclePassengersList[0];
    const ref<transform> way = &world().find("way")->transform;
    seat.useSteerDirection = true, seat.steerDirecion = way;
    ride();
    const transform& head = *body->get<playerController>()->animator->bone(bodyBone::head);
    EXPECT_GT(signedAngle(vector3::forward, projectOnPlane(head.forward(), vector3::up), vector3::up), 15);
}

TEST_F(seated, whoLeansOnAVehicleIsStillOfferedIt) {
    makeVehicle("flyer");
    const auto user = part<usingDevicesSystem>();
    const auto stand = [&](float behind) {
        body->transform.setPosition(car->transform.position() + vector3{0, -0.2f, -behind}), seconds(0.3f);
    };
    stand(1.1f);  // against its hull …
    stand(1.5f);  // … and a step back, still at its door
    EXPECT_TRUE(user->existInDeviceList(car));
    stand(6);
    EXPECT_FALSE(user->existInDeviceList(car));
}

/// He stands elsewhere, and its key got him into whatever came to him there: he sat in both, for ever.
TEST_F(seated, whoDrivesFromAfarLeavesThatAloneWhateverComesToHim) {
    makeVehicle("hovercraft", R"({ "name": "other", "template": "vehicles/hovercraft", "localPosition": [20, 0.7, 0] })", "",
            R"("children": [ { "name": "seats", "IKDrivingSystem": { "canBeDrivenRemotely": true } } ])");
    getIn();
    ASSERT_EQ(seats->driver(), body);
    const ref<sceneObject> other = world().find("other/body");
    other->transform.setPosition({-1.5f, 0.7f, 0});
    seconds(0.5f);
    getIn();
    EXPECT_FALSE(seats->isAboard(body) || other->get<vehicleHUDManager>()->IKDrivingManager->isAboard(body));
    getIn();
    EXPECT_EQ(other->get<vehicleHUDManager>()->driver(), body);
}

TEST_F(seated, whoIsPutAtAnotherWheelLeavesTheFirst) {
    makeVehicle("hovercraft", R"({ "name": "other", "template": "vehicles/hovercraft", "localPosition": [20, 0.7, 0] })");
    ride();
    const auto others = world().find("other/body")->get<vehicleHUDManager>()->IKDrivingManager;
    others->setDriverExternally(body), seconds(1);
    EXPECT_EQ(others->driver(), body);
    EXPECT_FALSE(seats->isAboard(body));
    getIn();
    expectFree();
}

/// He was put onto it.
TEST_F(seated, whoGetsOutUnderASlopingRoofStaysBelowIt) {
    beside = 1.7f;
    makeVehicle("bike",
            R"({ "name": "roof", "localPosition": [0, 12, 0], "localRotation": [0, 0, 20], "boxCollider": { "size": [60, 0.1, 60] } })");
    getIn();
    car->transform.setPosition({1.7f, 11, 0});
    for (int i = 0; i < 24; ++i) car->get<rigidBody>()->setVelocity({0, 1.5f, 0}), frames(1);  // right up to it
    hub->putOut(body), seconds(3);
    EXPECT_LT(body->transform.position().y, 1);
}
