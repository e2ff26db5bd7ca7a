#include "core/gameManager.h"
#include "input/inputManager.h"
#include "input/touch/touchButtonListener.h"
#include "input/touch/touchScreenPinchSystem.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiScrollView.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

/// A phone whose screen has something of 100 × 100 in its middle.
class touchButtons : public testScene {
protected:
    scriptedInput hands;
    ref<sceneObject> button;

    touchButtons() {
        setScreenSize(1280, 720);
        hands.setTouchPlatform(true);
    }

    void make(const std::string& what) {
        build(R"({ "name": "controls", "canvas": {}, "witness": {}, "children": [ { "name": "button", "uiImage": { "color": [0, 0, 0, 0.5] }, )"
                + what + " } ] }");
        button = world().find("controls/button");
        frames(1);
    }

    void touch(vector2 at = {640, 360}, int finger = 0) {
        hands.placeFinger(at, finger);
        frames(1);
    }

    void lift(int finger = 0) {
        hands.liftFinger(finger);
        frames(1);
    }

    std::string heard() { return world().first<witness>()->take(); }
};

TEST_F(touchButtons, areDownHeldAndUpOnce) {
    make(R"("touchButtonListener": {})");
    const auto listener = button->get<touchButtonListener>();
    const auto state = [&] {
        return std::string(listener->pressedDown ? "down " : "") + (listener->pressed ? "held " : "") + (listener->pressedUp ? "up" : "");
    };
    touch();
    EXPECT_EQ(state(), "down held ");
    frames(1);
    EXPECT_EQ(state(), "held ");
    touch({900, 100});  // slides away
    EXPECT_EQ(state(), "held ");
    lift();
    EXPECT_EQ(state(), "up");
    frames(1, 0);  // also while the game stands still
    EXPECT_EQ(state(), "");

    touch();
    button->setActive(false);
    button->setActive(true);
    frames(1);
    EXPECT_EQ(state(), "") << "nothing is held that was hidden";
}

TEST_F(touchButtons, lightUpWhileTheyAreHeld) {
    make(R"("touchButtonListener": { "buttonIcon": ".", "changeColorOnPress": true, "useCurrentColorForRelease": true,
        "releaseColor": [1, 1, 1, 0.3], "pressColor": [1, 1, 1, 1] }, "children": [ { "name": "caption", "uiText": { "text": "Jump" } } ])");
    const auto icon = button->get<uiImage>();
    const auto listener = button->get<touchButtonListener>();
    touch();
    const float first = icon->color().r;
    EXPECT_TRUE(first > 0 && first < 1) << "fades";
    seconds(2);
    EXPECT_EQ(icon->color(), color::white);
    lift();
    seconds(2);
    EXPECT_EQ(icon->color(), color(0, 0, 0, 0.5f));
    touch();
    seconds(1);
    listener->setEnabled(false);  // the game is paused
    lift();
    EXPECT_EQ(icon->color(), color(0, 0, 0, 0.5f));
    listener->setEnabled(true);

    touch();
    listener->setButtonColorVisibleState(false);  // ends the fading
    seconds(1);
    EXPECT_TRUE(icon->color().a == 0 && listener->pressed && !world().find("controls/button/caption")->isActive());
    listener->setButtonColorVisibleState(true);
    EXPECT_EQ(icon->color().a, 0.3f);
}

TEST_F(touchButtons, goOutThoughTheyAreHiddenMeanwhile) {
    make(R"("touchButtonListener": { "buttonIcon": ".", "changeColorOnPress": true, "releaseColor": [0, 0, 0, 0.5], "pressColor": [1, 1, 1, 1] })");
    const auto icon = button->get<uiImage>();
    const auto listener = button->get<touchButtonListener>();
    touch();
    seconds(2);
    lift();
    button->setActive(false);  // another panel comes while they fade
    button->setActive(true);
    EXPECT_EQ(icon->color(), color(0, 0, 0, 0.5f));

    touch();
    seconds(2);
    listener->setButtonColorVisibleState(false);
    lift();
    listener->setButtonColorVisibleState(true);
    EXPECT_EQ(icon->color(), color(0, 0, 0, 0.5f));
}

TEST_F(touchButtons, countForTheFingerThatPressesThem) {
    make(R"("touchButtonListener": {}, "gameManager": { "useTouchControls": true }, "inputManager": { "loadOption": "loadEditorConfig",
        "multiAxesList": [ { "axesName": "moves", "axes": [ { "Name": "run", "touchButtonPanelIndex": 1 } ] } ], "touchButtonList": ["."], "touchButtonsInfoList": [ { "touchButtonList": ["."] } ] },
        "playerInputManager": { "multiAxesList": [ { "axesName": "moves", "axes": [
            { "Name": "run", "buttonPressType": "getKeyDown", "buttonEvent": [ { "on": "..", "call": "hear", "with": "run" } ] },
            { "Name": "run", "buttonPressType": "getKeyUp", "buttonEvent": [ { "on": "..", "call": "hear", "with": "stop" } ] } ] } ] })");
    frames(2);
    touch();
    touch({100, 100}, 1);  // the other thumb comes a frame later
    frames(2);
    EXPECT_EQ(heard(), "run");
    lift(1);
    touch({640, 360}, 2);  // and now it takes the button over
    lift(0);
    EXPECT_EQ(heard(), "run");
    lift(2);
    EXPECT_EQ(heard(), "stop");
    touch();
    hands.setWindowFocus(false);  // a call comes
    frames(2);
    hands.setWindowFocus(true);
    frames(2);
    EXPECT_EQ(heard(), "run stop");
}

TEST_F(touchButtons, stayDownAfterATapUntilTheNext) {
    make(R"("touchButtonListener": { "staysDownAfterTap": true }, "gameManager": { "useTouchControls": true }, "inputManager": { "loadOption": "loadEditorConfig",
        "multiAxesList": [ { "axesName": "moves", "axes": [ { "Name": "aim", "touchButtonPanelIndex": 1 } ] } ], "touchButtonList": ["."], "touchButtonsInfoList": [ { "touchButtonList": ["."] } ] },
        "playerInputManager": { "multiAxesList": [ { "axesName": "moves", "axes": [
            { "Name": "aim", "buttonPressType": "getKeyDown", "buttonEvent": [ { "on": "..", "call": "hear", "with": "aim" } ] },
            { "Name": "aim", "buttonPressType": "getKeyUp", "buttonEvent": [ { "on": "..", "call": "hear", "with": "stop" } ] } ] } ] })");
    frames(2);
    touch(), frames(2), lift(), frames(5);
    EXPECT_EQ(heard(), "aim");
    touch(), frames(2), lift(), frames(5);
    EXPECT_EQ(heard(), "stop");
    touch(), seconds(0.5f), lift(), frames(5);  // held, it ends with the finger
    EXPECT_EQ(heard(), "aim stop");
    touch(), frames(2), lift(), frames(5);
    button->get<touchButtonListener>()->setEnabled(false), frames(2);  // nobody aims on behind a menu
    EXPECT_EQ(heard(), "aim stop");
}

TEST_F(touchButtons, canCallSomebodyThemselves) {
    make(R"("touchButtonEventSystem": { "eventEnabled": true, "eventOnPressDown": [ { "on": "..", "call": "hear", "with": "down" } ], "eventOnPressUp": [ { "on": "..", "call": "hear", "with": "up" } ] },
        "UIMouseHoverEvent": { "eventOnTriggerEnter": [ { "on": "..", "call": "hear", "with": "enter" } ], "eventOnTriggerExit": [ { "on": "..", "call": "hear", "with": "exit" } ] })");
    touch();
    lift();
    EXPECT_EQ(heard(), "enter down up exit");
    touch();
    button->setActive(false);
    EXPECT_EQ(heard(), "enter down up exit") << "a held one does not stay pressed when it is hidden";
}

TEST_F(touchButtons, canLieOnAListThatFingersDoNotMove) {
    for (const auto& [view, moves] : {std::pair("uiScrollView", true), std::pair("preventClickDrag", false)}) {
        make(R"(")" + std::string(view)
                + R"(": { "content": "content", "glides": false }, "children": [ { "name": "content", "uiRect": { "size": [100, 900] }, "uiImage": {} } ])");
        const float before = button->get<uiScrollView>()->verticalPosition();
        touch();
        touch({640, 500});
        lift();
        EXPECT_EQ(button->get<uiScrollView>()->verticalPosition() != before, moves) << view;
        world().clear();
    }
}

/// The same screen, with a table of actions that goes by fingers.
class pinching : public touchButtons {
protected:
    ref<touchScreenPinchSystem> pinch;

    pinching() {
        make(R"("touchScreenPinchSystem": { "eventOnPinchIn": [ { "on": "..", "call": "hear", "with": "in" } ], "eventOnPinchOut": [ { "on": "..", "call": "hear", "with": "out" } ] })");
        pinch = button->get<touchScreenPinchSystem>();
        pinch->input = build(
                R"({ "name": "game", "gameManager": { "useTouchControls": true }, "inputManager": { "loadOption": "loadEditorConfig" } })")
                               ->get<inputManager>();
        frames(1);
    }
};

TEST_F(pinching, tellsEachStep) {
    touch({100, 100}, 0);
    touch({200, 100}, 1);
    touch({205, 100}, 1);
    EXPECT_EQ(heard(), "") << "5 pixels are not yet one";
    touch({206, 100}, 1);
    touch({208, 100}, 1);
    EXPECT_EQ(heard(), "out");
    touch({199, 100}, 1);
    EXPECT_EQ(heard(), "in");
    pinch->input->increaseCurrentNumberOfTouchButtonsPressed();
    touch({300, 100}, 1);  // holds a button meanwhile
    pinch->input->decreaseCurrentNumberOfTouchButtonsPressed();
    touch({303, 100}, 1);
    lift(0);
    touch({600, 100}, 2);  // another pair of fingers
    touch({604, 100}, 2);
    EXPECT_EQ(heard(), "");
}

TEST_F(pinching, worksWithAMouseAlone) {
    hands.setTouchPlatform(false);
    pinch->touchPlatform = false;
    hands.placeMouse({100, 100});
    hands.tap(keyCode::Mouse1);
    frames(2);
    hands.placeMouse({200, 100});
    hands.press(keyCode::Mouse0);
    frames(2);
    EXPECT_EQ(heard(), "");
    hands.placeMouse({208, 100});
    frames(2);
    EXPECT_EQ(heard(), "out");
    hands.tap(keyCode::Mouse1);  // takes the second finger away
    frames(1);
    hands.placeMouse({150, 100});
    frames(2);
    EXPECT_EQ(heard(), "");
}

TEST_F(pinching, goesAsFarAtAnyFrameRate) {
    for (const int count : {9, 18, 43}) {  // frames in 0.3 seconds, at 30, 60 and 144 a second
        touch({100, 100}, 0);
        touch({200, 100}, 1);
        for (int i = 1; i <= count; ++i) touch({200 + 400.f * i / count, 100}, 1);
        const std::string all = heard();
        EXPECT_NEAR(std::count(all.begin(), all.end(), 'o'), 400 / 5, 1) << count;
        lift(0);
        lift(1);
    }
}
