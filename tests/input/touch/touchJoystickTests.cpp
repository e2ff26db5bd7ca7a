#include "input/touch/touchJoystick.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/uiImage.h"
#include "tests/support/testScene.h"

/// Two sticks on a phone, each resting in the middle of an area of 400 × 400: at (200, 200) and (1080, 200). They go 50 pixels far.
class touchSticks : public testScene {
protected:
    scriptedInput hands;
    ref<touchJoystick> left, right;

    touchSticks() { place(1280, 720); }

    void place(int width, int height, const char* settings = "") {
        world().clear();
        setScreenSize(width, height);
        hands.setTouchPlatform(true);
        const std::string parts = R"("touchJoystick": { "dragDistance": 50, "showJoystick": true, "stickBase": "base", "stick": "stick" )"
                + std::string(settings) + R"( },
            "children": [ { "name": "base", "uiImage": {} }, { "name": "stick", "uiImage": {} } ])";
        build(R"({ "name": "controls", "canvas": {}, "children": [
            { "name": "left", "uiRect": { "place": "bottomLeft", "size": [400, 400] }, )"
                + parts + R"( },
            { "name": "right", "uiRect": { "place": "bottomRight", "size": [400, 400] }, )"
                + parts + " } ] }");
        left = world().find("controls/left")->get<touchJoystick>();
        right = world().find("controls/right")->get<touchJoystick>();
        frames(1);
    }

    static vector2 at(const ref<sceneObject>& part) { return {part->transform.position().x, part->transform.position().y}; }

    vector2 drag(vector2 to, int finger = 0) {
        hands.placeFinger(to, finger);
        frames(1);
        return left->GetAxis();
    }
};

TEST_F(touchSticks, followTheirFingerAndSpringBack) {
    EXPECT_EQ(drag({150, 250}), vector2());  // jumps to the finger
    EXPECT_TRUE(left->touchJoystickIsPressed() && !right->touching);
    EXPECT_EQ(at(left->stickBase), vector2(150, 250));
    EXPECT_EQ(drag({180, 210}), vector2(0.6f, -0.8f));  // as far as it goes
    EXPECT_EQ(at(left->stick), vector2(180, 210));
    EXPECT_EQ(drag({150, 650}), vector2(0, 1));
    EXPECT_EQ(at(left->stick), vector2(150, 300)) << "stays on its circle";
    EXPECT_EQ(drag({600, 600}, 4), vector2(0, 1)) << "another finger";
    EXPECT_EQ(drag({150, 249}), vector2(0, -0.02f)) << "there is no dead zone";
    EXPECT_EQ(left->getRawAxis(), vector2(0, -1));
    hands.liftFinger();
    frames(1);
    EXPECT_TRUE(!left->touching && left->GetAxis() == vector2() && at(left->stick) == vector2(200, 200)
            && at(left->stickBase) == vector2(200, 200));
}

/// No thumb stays where it went down.
TEST_F(touchSticks, turnRoundAtOnceForAThumbThatHasCreptOn) {
    place(1280, 720, R"(, "followsThumb": true)");
    drag({150, 150});
    EXPECT_EQ(drag({156, 143}), vector2()) << "nor does it rest quite still";
    EXPECT_EQ(drag({150, 220}), vector2(0, 1));
    EXPECT_EQ(at(left->stickBase), vector2(150, 150)) << "while it only pushes, the base stays";
    drag({150, 350});
    EXPECT_EQ(drag({150, 225}), vector2(0, -1));
}

/// Each swing took some of the way ahead: whoever steered to and fro lost his speed.
TEST_F(touchSticks, goOnAheadForAThumbThatSwingsToAndFro) {
    place(1280, 720, R"(, "followsThumb": true)");
    drag({200, 150});
    for (const float side : {-1, 1, -1, 1, -1, 1, -1, 1})
        for (int way = -4; way <= 4; ++way) drag({200 + side * way * 20, 225});
    EXPECT_GT(drag({200, 225}).y, 0.9f);
}

TEST_F(touchSticks, takeOnlyFingersThatGoDownOnThem) {
    drag({600, 600});
    drag({200, 200});  // slides onto it
    EXPECT_FALSE(left->touching);
    hands.liftFinger();
    hands.placeFinger({100, 100}, 1);  // two thumbs at once
    hands.placeFinger({1000, 100}, 2);
    frames(1);
    EXPECT_TRUE(left->currentFingerId == 1 && right->currentFingerId == 2);
    EXPECT_EQ(at(left->stickBase), vector2(100, 100));
}

TEST_F(touchSticks, goAsFarOnEveryScreen) {
    place(2560, 1440, R"(, "snapsToFinger": false)");
    EXPECT_EQ(drag({450, 400}), vector2(0.5f, 0)) << "50 of 100 pixels from its base";
    EXPECT_EQ(at(left->stickBase), vector2(400, 400));
}

TEST_F(touchSticks, canTellTheWayOfTheFingerInstead) {
    place(1280, 720, R"(, "touchPad": true, "touchPadVerticalExtraValue": 2)");
    left->setShowJoystickState(false);
    EXPECT_EQ(drag({100, 100}), vector2());
    EXPECT_EQ(drag({200, 150}), vector2(2, 2)) << "not bounded";
    EXPECT_EQ(drag({200, 150}), vector2());
    EXPECT_FALSE(left->stick->isActive());
}

TEST_F(touchSticks, letGoWhenTheyAreHidden) {
    drag({200, 200});
    EXPECT_EQ(drag({250, 200}), vector2(1, 0));
    left->object().setActive(false);
    EXPECT_EQ(left->GetAxis(), vector2());
    left->object().setActive(true);
    EXPECT_EQ(drag({260, 200}), vector2(1, 0)) << "and go on for a thumb that still pushes";
}

TEST_F(touchSticks, followTheMouseWhereThereAreNoFingers) {
    hands.setTouchPlatform(false);
    hands.placeMouse({200, 200});
    frames(2);
    hands.press(keyCode::Mouse0);
    frames(1);
    hands.placeMouse({225, 200});
    frames(5);
    EXPECT_TRUE(left->currentFingerId == 11 && left->GetAxis() == vector2(0.5f, 0));
    hands.release(keyCode::Mouse0);
    frames(1);
    EXPECT_FALSE(left->touching);
}

TEST_F(touchSticks, showWhetherTheyAreHeld) {
    place(1280, 720, R"(, "hideOnRelease": true, "useChaneColor": true, "changeColorSpeed": 25,
        "regularBaseColor": [1, 1, 1, 0.5], "pressedBaseColor": [1, 0, 0, 0.5], "regularStickColor": [1, 1, 1, 0.8], "pressedStickColor": [1, 1, 1, 0.8])");
    seconds(1);
    EXPECT_FALSE(left->stick->isActive());
    drag({200, 200});
    seconds(1);
    EXPECT_TRUE(left->stick->isActive() && left->baseRenderer->color() == color(1, 0, 0, 0.5f));
    left->setJoystickColorVisibleState(false);
    EXPECT_EQ(drag({250, 200}), vector2(1, 0)) << "works unseen";
    EXPECT_EQ(left->baseRenderer->color().a, 0);
    left->setJoystickColorVisibleState(true);
    EXPECT_EQ(left->stickRenderer->color().a, 0.8f);
}
