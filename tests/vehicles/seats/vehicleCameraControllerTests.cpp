#include "platform/graphics/meshRenderer.h"
#include "tests/vehicles/vehicleScene.h"
#include "vehicles/seats/vehicleCameraController.h"

/// One view from a vehicle after another.
class vehicleViews : public vehicleScene {
protected:
    void makeCar(std::string_view its = "") {
        world().clear(true);
        makeVehicle("car", "", "", its);
        view = hub->vehicleCameraManager;
    }

    void ride() {
        getIn(), seconds(1);
        ASSERT_EQ(seats->driver(), body);
    }

    /// As the key does it, and what follows for so many frames.
    void otherView(int wait = 25) { view->inputChangeCamera(), frames(wait); }

    ref<vehicleCameraController> view;
};

TEST_F(vehicleViews, theyFlyWhereTheNewViewLooks) {
    makeCar();
    ride();
    otherView(), otherView();
    ASSERT_EQ(view->currentStateName, "Driver");
    hands.moveMouse({900, 0}), seconds(0.5f);  // a look out at the side
    getIn(), seconds(3);
    ride();
    ASSERT_EQ(view->currentStateName, "Behind");
    tap(keyCode::F), seconds(1);
    EXPECT_LT(angleBetween(hub->currentVehicleVelocity(), vector3::forward), 20);
}

TEST_F(vehicleViews, whoTookACornerByHisOwnEyesSeesItFromBehindAtOnce) {
    makeCar();
    ride();
    otherView(), otherView();
    hold({keyCode::W, keyCode::D}, 3);
    otherView(1);
    ASSERT_EQ(view->currentStateName, "Behind");
    EXPECT_LT(angleBetween(view->getCurrentCameraTransform()->forward(), car->transform.forward()), 25);
}

TEST_F(vehicleViews, beginWithTheOneThatDataNames) {
    for (const std::vector<std::string>& order : {std::vector<std::string>{"Around", "Driver", "Behind"}, {"Driver", "Behind", "Around"}}) {
        makeCar(R"("children": [ { "name": "rig", "vehicleCameraController": { "currentStateName": ")" + order[0] + R"(" } } ])");
        for (int i = 0; i < 2; ++i) {
            ride();
            for (const auto& name : order) {
                EXPECT_EQ(view->currentStateName, name);
                otherView();
            }
            getIn(), seconds(3);
        }
    }
}

TEST_F(vehicleViews, withADeadZoneSteerOnlyBeyondIt) {
    for (const float aside : {0.f, 15.f, 50.f}) {  // degrees
        SCOPED_TRACE(aside);
        makeCar(R"("localRotation": [0, 45, 0], "children": [ { "name": "seats", "IKDrivingSystem": { "setVehicleCameraStateOnGetOn": true, "vehicleCameraStateOnGetOn": "Around" } },
            { "name": "rig", "vehicleCameraController": { "vehicleCameraStates": { "Around": { "useCameraSteer": true, "useDeadZoneForCameraSteer": true, "deadZoneAngle": 30 } } } } ])");
        ride();
        hands.moveMouse({aside * 4, 0}), seconds(0.2f);
        hold({keyCode::W}, 3);
        EXPECT_NEAR(car->transform.eulerAngles().y, aside > 30 ? 70 : 45, 5);
    }
}

TEST_F(vehicleViews, throughOnesEyesTurnAsFarAsTheySay) {
    for (const bool free : {false, true}) {
        SCOPED_TRACE(free);
        makeCar(free ? R"("children": [ { "name": "rig", "vehicleCameraController": { "vehicleCameraStates": { "Driver": { "rotateMainCameraOnFirstPerson": true } } } } ])"
                     : "");
        ride();
        otherView(), otherView();
        ASSERT_EQ(view->currentStateName, "Driver");
        hands.moveMouse({600, 0}), seconds(0.2f);
        EXPECT_NEAR(angleBetween(view->viewDirection(), car->transform.forward()), free ? 150 : 110, 2);
    }
}

TEST_F(vehicleViews, thePictureGlidesBackToWhoGetsOut) {
    makeCar();
    ride();
    const transform& eye = part<playerCamera>()->mainCamera->object().transform;
    hands.tap(keyCode::E);
    float longest = 0;
    for (int i = 0; i < 50; ++i) {
        const vector3 before = eye.position();
        frames(1);
        longest = std::max(longest, distance(before, eye.position()));
    }
    EXPECT_FALSE(seats->driver());
    EXPECT_LT(longest, 1);
}

TEST_F(vehicleViews, slowMotionDoesNotSlowAHandAtTheWheel) {
    hands.connectGamepad();
    float turned[2];
    for (const bool slow : {false, true}) {
        makeCar();
        ride();
        otherView();
        const vector3 before = view->object().transform.forward();
        if (slow) slowDown(0.2f);
        hands.setAxis("Mouse X1", 0.6f), seconds(0.3f), hands.setAxis("Mouse X1", 0);
        turned[slow] = angleBetween(before, view->object().transform.forward());
        slowDown(1);
    }
    EXPECT_GT(turned[0], 10);
    EXPECT_NEAR(turned[1], turned[0], turned[0] * 0.2f);
}

TEST_F(vehicleViews, aSmoothChangeCutShortLeavesEachViewItsPlace) {
    makeCar(R"("children": [ { "name": "rig", "vehicleCameraController": { "vehicleCameraStates": { "Around": { "smoothTransition": true }, "Driver": { "enabled": false } } },
        "children": [ { "name": "around", "localPosition": [0, 4, 0], "children": [ { "name": "camera", "localPosition": [0, 0, -12] } ] } ] } ])");
    ride();
    const float behind = view->originalCameraDistance;
    const transform& pivot = *view->vehicleCameraStates[1]->pivotTransform;
    ASSERT_NEAR(pivot.localPosition().y, 4, 0.01f);
    otherView(4), otherView(1);
    EXPECT_NEAR(pivot.localPosition().y, 4, 0.01f);  // for whoever comes back at once
    seconds(1);
    ASSERT_EQ(view->currentStateName, "Behind");
    EXPECT_NEAR(view->originalCameraDistance, behind, 0.01f);
}

TEST_F(vehicleViews, aViewThroughOnesEyesIsNotInsideTheHead) {
    makeCar(R"("children": [ { "name": "seats", "IKDrivingSystem": { "setVehicleCameraStateOnGetOn": true, "vehicleCameraStateOnGetOn": "driver" } } ])");
    ride();
    ASSERT_EQ(view->currentStateName, "Driver");
    EXPECT_LT(body->get<playerController>()->head->localScale().x, 0.01f);
}

TEST_F(vehicleViews, withoutAWidthHaveThePlayersOwn) {
    makeCar(R"("children": [ { "name": "rig", "vehicleCameraController": { "vehicleCameraStates": { "Behind": { "newCameraFov": 0 }, "Around": { "newCameraFov": 0 } } } } ])");
    const camera& eye = *part<playerCamera>()->mainCamera;
    const float usual = eye.fieldOfView;
    ride();
    EXPECT_EQ(eye.fieldOfView, usual);
    otherView();
    EXPECT_EQ(eye.fieldOfView, usual);
}

/// Close before a camera that is farther away than the one of who walks.
TEST_F(vehicleViews, aTreeBetweenTheCameraAndTheVehicleFades) {
    world().clear(true);
    makeVehicle("car",
            R"({ "name": "crown", "layer": "See Through", "localPosition": [0, 2, -60], "meshRenderer": { "mesh": "box 6 4 0.1" }, "boxCollider": { "isTrigger": true } })");
    view = hub->vehicleCameraManager;
    ride();
    const auto crown = world().find("crown");
    const auto opacity = [&] { return crown->get<meshRenderer>()->materialOf(0)->mainColor().a; };
    const transform& eye = part<playerCamera>()->mainCamera->object().transform;
    crown->transform.setPosition(eye.position() + eye.forward()), seconds(0.5f);
    EXPECT_LT(opacity(), 0.5f);
    crown->transform.setPosition(eye.position() - eye.forward() * 5), seconds(0.5f);
    EXPECT_EQ(opacity(), 1);
}

/// As an aircraft under the sky of its world: the middle of the view is above it already. Whoever was run over flies past.
TEST_F(vehicleViews, bordersAndLimbsHideNothing) {
    makeCar();
    ride();
    const vector3 pivot = view->currentState->pivotTransform->position();
    const vector3 limb = pivot - view->currentState->pivotTransform->forward() * 3;
    build(R"({ "localPosition": [)" + toText(limb.x) + ", " + toText(limb.y) + ", " + toText(limb.z)
            + R"(], "boxCollider": { "size": [0.3, 0.3, 0.5] }, "rigidBody": { "useGravity": false } })");
    seconds(0.1f);
    EXPECT_GT(view->currentCameraDistance, view->originalCameraDistance * 0.9f);
    build(R"({ "tag": "border", "localPosition": [0, )" + toText(pivot.y + 1.8f) + R"(, 0], "boxCollider": { "size": [40, 4, 40] } })");
    build(R"({ "tag": "border", "localPosition": [0, 0, )" + toText(pivot.z - 4) + R"(], "boxCollider": { "size": [40, 40, 0.2] } })");
    seconds(1);
    EXPECT_GT(view->currentCameraDistance, view->originalCameraDistance * 0.9f);
}
