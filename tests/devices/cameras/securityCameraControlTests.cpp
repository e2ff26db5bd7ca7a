#include "devices/cameras/securityCameraControl.h"
#include "devices/cameras/securityCamera.h"
#include "camera/playerCamera.h"
#include "damage/health.h"
#include "input/overrideInputManager.h"
#include "platform/graphics/camera.h"
#include "tests/support/playerScene.h"

class cameraDesk : public playerScene {
protected:
    void make() {
        makePlayer("character",
                R"({ "name": "eyeInTheHall", "localPosition": [0, 3, 30], "securityCamera": { "sensitivity": 1, "clampTiltY": [40, 60], "clampTiltX": [10, 20], "zoomLimit": [20, 60], "zoomSpeed": 20, "baseX": "turns/nods", "baseY": "turns", "screen": "scene:desk/screen" }, "overrideInputManager": { "startOverrideFunction": [ { "call": "startOverride" } ], "stopOverrideFunction": [ { "call": "securityCamera.stopOverride" } ] },
            "children": [ { "name": "turns", "children": [ { "name": "nods", "children": [ { "name": "lens", "camera": {} } ] } ] } ] },
          { "name": "desk", "tag": "device", "localPosition": [0, 0, 1.6], "boxCollider": { "isTrigger": true, "size": [2, 2, 3], "center": [0, 1, -1] }, "deviceStringAction": {},
            "electronicDevice": { "useMoveCameraToDevice": true, "useEventOnStartUsingDevice": true, "eventOnStartUsingDevice": [ { "call": "activateSecurityControl" } ], "useEventOnStopUsingDevice": true, "eventOnStopUsingDevice": [ { "call": "deactivateSecurityCameraControl" } ] },
            "moveCameraToDevice": { "cameraPosition": "eye", "smoothCameraMovement": false },
            "securityCameraControl": { "dragDistance": 100, "clampTiltX": [25, 25], "clampTiltZ": [25, 25], "securityCameraSceneObject": "scene:eyeInTheHall", "joystick": "stick", "joystickAxisX": "stick/side", "joystickAxisZ": "stick/side/forth", "zoomInButton": "in", "zoomOutButton": "out" },
            "children": [ { "name": "eye", "localPosition": [0, 1.5, -1] }, { "name": "screen", "canvas": { "kind": "world" }, "uiRawImage": {} },
              { "name": "stick", "localPosition": [0, 1.5, 0], "boxCollider": { "size": [0.2, 0.2, 0.2] }, "children": [ { "name": "side", "children": [ { "name": "forth" } ] } ] },
              { "name": "in", "localPosition": [0.4, 1.5, 0], "boxCollider": { "size": [0.2, 0.2, 0.2] } }, { "name": "out", "localPosition": [-0.4, 1.5, 0], "boxCollider": { "size": [0.2, 0.2, 0.2] } } ] })");
        desk = world().first<securityCameraControl>();
        far = world().first<securityCamera>();
        lens = far->object().getBelow<camera>(true);
        seconds(0.5f);
    }

    void use() {
        tap(keyCode::E);
        seconds(0.3f);
    }

    /// Where something on the desk lies in the player's own picture.
    vector2 place(const char* what) {
        const vector3 seen = part<playerCamera>()->getMainCamera()->worldToScreen(desk->object().transform.find(what)->position());
        return {seen.x, seen.y};
    }

    ref<securityCameraControl> desk;
    ref<securityCamera> far;
    ref<camera> lens;
};

TEST_F(cameraDesk, aStickTurnsTheCameraAndSpringsBack) {
    atAllRates([&] {
        make();
        EXPECT_FALSE(lens->isEnabled());
        desk->activateSecurityControl();
        EXPECT_FALSE(desk->controlEnabled) << "nobody is there";
        use();
        ASSERT_TRUE(desk->controlEnabled);
        EXPECT_TRUE(lens->isEnabled() && desk->object().transform.find("screen")->object().isActive());
        const vector2 stick = place("stick");
        hands.placeMouse(stick), frames(2);
        hands.press(keyCode::Mouse0), frames(2);
        hands.placeMouse(stick + vector2{50, 0});
        seconds(0.5f);
        EXPECT_NEAR(far->lookAngle.x, 12.5f, 1) << "half the way of the stick";
        EXPECT_GT(angleBetween(desk->joystickAxisX->localRotation(), {}), 5);
        hands.placeMouse(stick + vector2{900, 0});
        seconds(2);
        EXPECT_EQ(far->lookAngle.x, 60);
        hands.release(keyCode::Mouse0);
        seconds(1);
        EXPECT_EQ(far->lookAngle.x, 60);
        EXPECT_LT(angleBetween(desk->joystickAxisX->localRotation(), {}), 0.1f);
    });
}

TEST_F(cameraDesk, keysSteerItToo) {
    make();
    use();
    hold({keyCode::W}, 3);
    EXPECT_EQ(far->lookAngle.y, 20);
    EXPECT_LT(distance(body->transform.position(), {}), 0.3f);
    hold({keyCode::S}, 3);
    EXPECT_EQ(far->lookAngle.y, -10);
    seconds(1);
    EXPECT_LT(angleBetween(desk->joystickAxisZ->localRotation(), {}), 0.1f);
}

TEST_F(cameraDesk, aButtonHeldZoomsUntilTheDeskIsLeftHowever) {
    for (const bool dies : {false, true}) {
        SCOPED_TRACE(dies ? "by dying" : "by the key");
        make();
        use();
        const vector3 up = desk->zoomInButton->transform.localPosition();
        hands.placeMouse(place("in")), frames(2);
        hands.press(keyCode::Mouse0), seconds(0.5f);
        EXPECT_NEAR(lens->fieldOfView, 50, 1);
        EXPECT_NEAR(desk->zoomInButton->transform.localPosition().y, up.y - 0.03f, 1e-4f);
        dies ? body->get<health>()->killByButton() : use();
        seconds(0.3f);
        EXPECT_FALSE(desk->controlEnabled || lens->isEnabled());
        EXPECT_EQ(lens->fieldOfView, 60);
        EXPECT_EQ(desk->zoomInButton->transform.localPosition(), up);
        hands.release(keyCode::Mouse0);
        world().clear(true);
    }
}

TEST_F(cameraDesk, aRoomThatWasOffMeanwhileChangesNothing) {
    make();
    use();
    far->object().setActive(false), frames(3);
    EXPECT_FALSE(lens->isEnabled());
    far->object().setActive(true), frames(3);
    EXPECT_TRUE(lens->isEnabled()) << "that of the camera";
    desk->object().setActive(false), frames(3);
    EXPECT_FALSE(desk->controlEnabled || lens->isEnabled());
    desk->object().setActive(true), seconds(0.3f);
    EXPECT_FALSE(desk->controlEnabled) << "that of the desk";
    use();
    EXPECT_TRUE(desk->controlEnabled && lens->isEnabled()) << "and again";
}

TEST_F(cameraDesk, whoTakesTheCameraOverTurnsItFromWhereItStands) {
    make();
    far->baseY->transform.setLocalEulerAngles({0, 30, 0});
    const auto seat = far->object().get<overrideInputManager>();
    seat->overrideControlState(true, body);
    seconds(0.5f);
    EXPECT_NEAR(far->baseY->transform.localEulerAngles().y, 30, 0.1f);
    hold({keyCode::W, keyCode::A}, 2);
    EXPECT_NEAR(deltaAngle(0, far->baseX->transform.localEulerAngles().x), -20, 0.1f) << "as far up as from the desk";
    EXPECT_NEAR(deltaAngle(0, far->baseY->transform.localEulerAngles().y), -40, 0.1f);
    seat->overrideControlState(false, body);
    hold({keyCode::D}, 1);
    EXPECT_NEAR(deltaAngle(0, far->baseY->transform.localEulerAngles().y), -40, 0.1f);
}

TEST_F(cameraDesk, aCameraWithoutZoomKeepsItsPicture) {
    make();
    far->zoomLimit = {};
    far->setZoom(-1);
    EXPECT_EQ(lens->fieldOfView, 60);
}
