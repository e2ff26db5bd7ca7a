#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/input/activeGamepad.h"
#include "platform/input/deviceEvents.h"
#include "platform/input/recordedInput.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"
#include <SDL2/SDL.h>
#include <fstream>

class devicesTests : public testScene {
protected:
    scriptedInput hands;
};

TEST_F(devicesTests, aPressShorterThanAFrameIsSeenOnce) {
    hands.tap(keyCode::Space);
    hands.tap(keyCode::Space);
    EXPECT_FALSE(keyIsDown(keyCode::Space)) << "a frame's state never changes";
    for (int i = 0; i < 2; ++i) {
        frames(1);
        EXPECT_TRUE(keyWentDown("space") && keyIsDown("Space") && !keyWentUp("space") && anyKeyWentDown());
        frames(1);
        EXPECT_TRUE(!keyWentDown("space") && !keyIsDown("space") && keyWentUp("space") && !anyKeyWentDown());
    }
    frames(1);
    EXPECT_FALSE(keyWentUp("space"));
}

/// Writes down what each physics step sees.
class stepReader : public frameSystem {
public:
    stepReader() { world().install(*this); }

    std::string seen;

private:
    void simulate(float) override {
        seen += std::string(keyWentDown(keyCode::E) ? "down " : "") + (keyIsDown(keyCode::E) ? "held " : "")
                + (keyWentUp(keyCode::E) ? "up " : "");
        seen += toText(axisValue("Mouse X")) + "|";
    }
};

TEST_F(devicesTests, aStepSeesWhatHappenedSinceTheLastOne) {
    static stepReader reader;  // systems are never removed
    constexpr float third = step / 3;
    hands.tap(keyCode::E);
    for (int i = 0; i < 3; ++i) {
        hands.moveMouse({20, 0});
        frames(1, third);
    }
    EXPECT_EQ(reader.seen, "down held up 3|");
    EXPECT_FLOAT_EQ(axisValue("Mouse X"), 1) << "a frame sees its own share";
    hands.press(keyCode::E);
    hands.moveMouse({20, 0});
    frames(1, 2 * step);
    EXPECT_EQ(reader.seen, "down held up 3|down held 1|held 0|");
}

/// Some programs show a gamepad a second time.
TEST_F(devicesTests, whatTwoGamepadsPressAtOnceIsPressedOnce) {
    hands.connectGamepad(1), hands.connectGamepad(2);
    setActiveGamepadAsFirst(true);
    seconds(1);
    int presses = 0;
    for (const auto& [sooner, later] :
            {std::pair{keyCode::Joystick2Button0, keyCode::Joystick1Button0}, {keyCode::Joystick1Button0, keyCode::Joystick2Button0}}) {
        for (const keyCode k : {sooner, later}) hands.tap(k), frames(1), presses += keyWentDown(keyCode::Joystick1Button0);
        seconds(1);
    }
    EXPECT_EQ(presses, 2);
}

TEST_F(devicesTests, whatIsHeldOnAGamepadEndsThoughAnotherIsTouched) {
    hands.connectGamepad(1), hands.connectGamepad(2);
    setActiveGamepadAsFirst(true);
    hands.tap(keyCode::Joystick1Button1), seconds(1);
    hands.press(keyCode::Joystick1Button0), seconds(1);
    hands.tap(keyCode::Joystick2Button1), seconds(1);
    EXPECT_TRUE(keyIsDown(keyCode::Joystick1Button0));
    hands.release(keyCode::Joystick1Button0), frames(1);
    EXPECT_TRUE(keyWentUp(keyCode::Joystick1Button0));
}

TEST_F(devicesTests, losingTheFocusReleasesWhatIsHeld) {
    hands.press(keyCode::W);
    hands.connectGamepad();
    hands.setAxis("Right Trigger 1", 1);
    hands.placeFinger({10, 10});
    frames(2);
    hands.setWindowFocus(false);
    frames(1);
    EXPECT_TRUE(keyWentUp(keyCode::W) && !keyIsDown(keyCode::W) && !gameHasFocus());
    EXPECT_EQ(axisValue("Right Trigger 1"), 0);
    EXPECT_EQ(touchAt(0).phase, touchPhase::Canceled);
    frames(1);
    EXPECT_TRUE(touches().empty());
}

TEST_F(devicesTests, aFingerBeginsMovesAndEnds) {
    const auto phases = [] {
        std::string all;
        for (const auto& t : touches()) all += std::to_string(t.fingerId) + "BMSEC"[static_cast<int>(t.phase)] + toText(t.position.x) + " ";
        return all;
    };
    hands.placeFinger({5, 0}, 3);
    hands.placeFinger({6, 0}, 3);  // quicker than a frame
    hands.placeFinger({9, 0}, 1);
    std::string story;
    for (int frame = 0; frame < 5; ++frame) {
        if (frame == 3) hands.liftFinger(3), hands.placeFinger({7, 0}, 3);
        frames(1);
        story += phases() + "/ ";
    }
    EXPECT_EQ(story, "3B5 1B9 / 3M6 1S9 / 3S6 1S9 / 3E6 1S9 / 1S9 3B7 / ");
    EXPECT_EQ(touchAt(2).fingerId, -1);
    EXPECT_EQ(touchAt(-1).phase, touchPhase::Canceled);
}

TEST_F(devicesTests, aClickHitsWhatWasUnderThePointer) {
    hands.placeMouse({100, 100});
    hands.tap(keyCode::Mouse0);
    hands.placeMouse({500, 500});
    frames(1);
    EXPECT_TRUE(keyWentDown(keyCode::Mouse0));
    EXPECT_EQ(mousePosition(), (vector2{100, 100}));
    frames(1);
    EXPECT_TRUE(keyWentUp(keyCode::Mouse0));
    EXPECT_EQ(mousePosition(), (vector2{100, 100}));
    frames(1);
    EXPECT_EQ(mousePosition(), (vector2{500, 500}));
}

TEST_F(devicesTests, keysHaveNamesAndNumbersThatFilesKeep) {
    const struct {
        const char* text;
        int number;
        const char* name;
    } cases[] = {{"A", 97, "A"}, {"g", 103, "G"}, {"0", 48, "Alpha0"}, {"alpha5", 53, "Alpha5"}, {"Space", 32, "Space"},
            {"leftshift", 304, "LeftShift"}, {"uparrow", 273, "UpArrow"}, {"return", 13, "Return"}, {"backspace", 8, "Backspace"},
            {"f1", 282, "F1"}, {"Mouse0", 323, "Mouse0"}, {"Joystick1Button3", 353, "Joystick1Button3"},
            {"joystick 1 button 3", 353, "Joystick1Button3"}, {"joystick 2 button 19", 389, "Joystick2Button19"},
            {"joystick 1 button 20", 0, "None"}, {"joystick 0 button 1", 0, "None"}, {"joystick 1 button ", 0, "None"},
            {"joystick 1 button 3x", 0, "None"}, {"joystick 99 button 3", 0, "None"}, {"...", 0, "None"}, {"", 0, "None"}};

    for (const auto& c : cases) {
        EXPECT_EQ(static_cast<int>(keyNamed(c.text)), c.number) << c.text;
        EXPECT_EQ(keyName(keyNamed(c.text)), c.name) << c.text;
    }
    EXPECT_TRUE(std::is_sorted(allKeys().begin(), allKeys().end()));
    EXPECT_EQ(allKeys().back(), keyCode::Joystick8Button19);
    for (int wrong : {-1, 1, 5000}) EXPECT_TRUE(keyName(static_cast<keyCode>(wrong)).empty() && !keyIsDown(static_cast<keyCode>(wrong)));
}

TEST_F(devicesTests, axesRestAtExactlyZero) {
    hands.press(keyCode::D);
    frames(1);
    EXPECT_EQ(rawAxisValue("Horizontal"), 1);
    EXPECT_TRUE(axisValue("Horizontal") > 0 && axisValue("Horizontal") < 1);
    seconds(0.5f);
    EXPECT_EQ(axisValue("Horizontal"), 1);
    hands.press(keyCode::A);
    seconds(0.5f);
    EXPECT_EQ(axisValue("Horizontal"), 0) << "both directions";
    hands.release(keyCode::D);
    seconds(0.1f);
    EXPECT_LT(axisValue("Horizontal"), 0);

    hands.connectGamepad(2, "Pad");

    const struct {
        const char* name;
        float set, read;
    } cases[] = {{"Horizontal X2", 0.1f, 0}, {"Vertical Y2", 1, 1}, {"Mouse X2", -1, -1}, {"Left Trigger 2", 0.02f, 0},
            {"Right Trigger 2", 1, 1}, {"DPad X2", -1, -1}, {"DPad Y2", 1, 1}};

    for (const auto& c : cases) {
        hands.setAxis(c.name, c.set);
        frames(1);
        EXPECT_NEAR(axisValue(c.name), c.read, 0.01f) << c.name;
        EXPECT_TRUE(c.read != 0 || axisValue(c.name) == 0) << c.name;
        hands.setAxis(c.name, 0);
        frames(1);
        EXPECT_EQ(axisValue(c.name), 0) << c.name;
    }
    EXPECT_EQ(axisValue("Left Trigger 9"), 0);
    EXPECT_EQ(axisValue("nothing"), 0);
}

/// The window's events, with a gamepad that SDL itself plays.
TEST_F(devicesTests, eventsOfTheWindowArrive) {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");  // the window of another test has no focus
    handleDeviceEvent({});
    const auto pass = [&] {
        for (SDL_Event e; SDL_PollEvent(&e);) handleDeviceEvent(e);
        frames(1);
    };
    const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(device, 0) << SDL_GetError();
    pass();
    ASSERT_TRUE(gamepadNames().size() && !gamepadNames()[0].empty());
    SDL_Joystick* pad = SDL_JoystickOpen(device);
    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_LEFTSHOULDER, 1);
    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_DPAD_UP, 1);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTY, -32768);
    pass();
    pass();
    EXPECT_TRUE(keyIsDown("joystick 1 button 4"));
    EXPECT_EQ(axisValue("DPad Y1"), -1) << "up is negative";
    EXPECT_FLOAT_EQ(axisValue("Vertical Y1"), 1) << "away from the player is forward";
    for (const Uint32 type : {SDL_CONTROLLERBUTTONDOWN, SDL_CONTROLLERBUTTONUP}) {
        SDL_Event e{};
        e.type = type;
        e.cbutton = {type, 0, SDL_JoystickInstanceID(pad), SDL_CONTROLLER_BUTTON_DPAD_LEFT, Uint8(type == SDL_CONTROLLERBUTTONDOWN), 0, 0};
        handleDeviceEvent(e);
    }
    frames(1);
    EXPECT_EQ(axisValue("DPad X1"), -1) << "over before the frame began";
    frames(1);
    EXPECT_EQ(axisValue("DPad X1"), 0);
    SDL_JoystickClose(pad);
    SDL_JoystickDetachVirtual(device);
    pass();
    pass();
    EXPECT_EQ(gamepadNames()[0], "") << "a free place";
    EXPECT_TRUE(!keyIsDown("joystick 1 button 4") && axisValue("Vertical Y1") == 0);

    const struct {
        SDL_Scancode place;
        SDL_Keycode text;
        keyCode key;
    } keys[] = {{SDL_SCANCODE_W, SDLK_z, keyCode::W},  // where the fingers lie, in France as in Russia
            {SDL_SCANCODE_Q, 0x439, keyCode::Q}, {SDL_SCANCODE_GRAVE, 0xb2, keyCode::BackQuote}, {SDL_SCANCODE_1, '&', keyCode::Alpha1},
            {SDL_SCANCODE_0, SDLK_0, keyCode::Alpha0}, {SDL_SCANCODE_KP_7, SDLK_KP_7, keyCode::Keypad7},
            {SDL_SCANCODE_F12, SDLK_F12, keyCode::F12}, {SDL_SCANCODE_RETURN, SDLK_RETURN, keyCode::Return},
            {SDL_SCANCODE_LSHIFT, SDLK_LSHIFT, keyCode::LeftShift}, {SDL_SCANCODE_DELETE, SDLK_DELETE, keyCode::Delete},
            {SDL_SCANCODE_MUTE, SDLK_MUTE, keyCode::None}};

    for (const auto& k : keys) {
        SDL_Event e{};
        e.type = SDL_KEYDOWN;
        e.key.keysym.scancode = k.place;
        e.key.keysym.sym = k.text;
        handleDeviceEvent(e);
        frames(1);
        EXPECT_EQ(keyIsDown(k.key), k.key != keyCode::None) << keyName(k.key);
        e.type = SDL_KEYUP;
        handleDeviceEvent(e);
        frames(1);
        EXPECT_FALSE(keyIsDown(k.key));
    }
}

TEST_F(devicesTests, aMouseTurnsNothingWhileSomebodyElseHasTheFocus) {
    const auto movedAfter = [this](SDL_WindowEventID what) {
        SDL_Event e{};
        e.type = SDL_WINDOWEVENT;
        e.window.event = what;
        handleDeviceEvent(e);
        e = {};
        e.type = SDL_MOUSEMOTION;
        e.motion.xrel = 30;
        handleDeviceEvent(e);
        frames(1);
        return axisValue("Mouse X") != 0;
    };
    for (const cursorMode mode : {cursorMode::locked, cursorMode::free}) {  // free: a menu was closed, and the mouse has not moved since
        setCursorMode(mode);
        EXPECT_FALSE(movedAfter(SDL_WINDOWEVENT_FOCUS_LOST));
        EXPECT_TRUE(movedAfter(SDL_WINDOWEVENT_FOCUS_GAINED));
    }
}

TEST_F(devicesTests, fingersLostWithTheFocusLeaveRoomForOthers) {
    hands.setTouchPlatform(true);
    const auto happens = [](Uint32 type, SDL_FingerID finger) {
        SDL_Event e{};
        e.type = type;
        if (type == SDL_WINDOWEVENT) e.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
        else e.tfinger.fingerId = finger;
        handleDeviceEvent(e);
    };
    for (int i = 0; i < 10; ++i) happens(SDL_FINGERDOWN, 100 + i);
    happens(SDL_WINDOWEVENT, 0);  // nobody tells when they are lifted
    frames(3);
    happens(SDL_FINGERDOWN, 200);
    frames(1);
    EXPECT_EQ(touches().size(), 1u);
    happens(SDL_FINGERUP, 200);
    hands.setWindowFocus(true);
    frames(2);
}

TEST_F(devicesTests, theGameMovesThePointer) {
    setCursorPositionYDown({300, 20});
    EXPECT_EQ(cursorPositionYDown(), (vector2{300, 20})) << "read back at once";
    setMouseButton(0, true);
    frames(1);
    EXPECT_EQ(mousePosition(), (vector2{300, 700}));
    EXPECT_TRUE(keyWentDown(keyCode::Mouse0));
    EXPECT_EQ(axisValue("Mouse X"), 0) << "nobody moved the mouse";
    setCursorPositionYDown({5000, -3});
    EXPECT_LT(cursorPositionYDown().x, 1280);
    setCursorMode(cursorMode::locked);
    hands.moveMouse({40, 0});
    frames(1);
    EXPECT_EQ(mousePosition(), (vector2{640, 360}));
    EXPECT_FLOAT_EQ(axisValue("Mouse X"), 2);
}

/// A pointer let go is first put back where it was caught, and the system tells that, too.
TEST_F(devicesTests, thePointersOwnWayIsNoMotionThoughTheSystemTellsOfAnotherPlaceBefore) {
    ASSERT_TRUE(openWindow("test", true));
    setCursorPositionYDown({300, 200});
    SDL_FlushEvent(SDL_MOUSEMOTION);
    for (const int rel : {0, 250}) {
        SDL_Event e{};
        e.type = SDL_MOUSEMOTION;
        e.motion.x = 50 + rel, e.motion.y = 200;
        e.motion.xrel = rel;
        handleDeviceEvent(e);
    }
    frames(1);
    EXPECT_EQ(axisValue("Mouse X"), 0);
}

TEST_F(devicesTests, aWindowThatGrowsLeavesThePointerWhereItIs) {
    ASSERT_TRUE(openWindow("test", true));
    for (const bool locked : {false, true}) {
        setCursorMode(locked ? cursorMode::locked : cursorMode::free);
        setScreenSize(640, 360);
        frames(2);
        setCursorPositionYDown({300, 20});
        setScreenSize(1280, 720);
        frames(2);
        EXPECT_EQ(cursorPositionYDown(), (locked ? vector2{640, 360} : vector2{300, 20}));
    }
}

TEST_F(devicesTests, theKeyThatFillsTheScreenIsTheWindowsOwn) {
    ASSERT_TRUE(openWindow("test", true));
    for (const bool fills : {true, false}) {
        SDL_Event e{};
        e.type = SDL_KEYDOWN;
        e.key.keysym.scancode = SDL_SCANCODE_F11;
        SDL_PushEvent(&e);
        frames(1);
        EXPECT_EQ((SDL_GetWindowFlags(gameWindow()) & SDL_WINDOW_FULLSCREEN_DESKTOP) != 0, fills);
        EXPECT_FALSE(anyKeyWentDown());
    }
}

TEST_F(devicesTests, recordedInputPlaysTheSameEachTime) {
    const std::string file = testing::TempDir() + "hands.input";
    std::ofstream(file) << "wait 0.04   # two frames\nhold W 0.04\npress Foo\ntap e\nmouse 10 20\naxis 1 Left Trigger 1\n";
    for (int i = 0; i < 2; ++i) expectLog("hands.input:3: not understood: press Foo");
    std::string stories[2];
    for (auto& story : stories) {
        ASSERT_TRUE(replayInput(file));
        while (isReplayingInput()) {
            frames(1);
            story += keyIsDown("w") ? "W" : keyIsDown("e") ? "e" : ".";
        }
        frames(1);
        story += keyIsDown("w") ? "W" : keyIsDown("e") ? "e" : ".";
        EXPECT_EQ(mousePosition(), (vector2{10, 20}));
        frames(1);
    }
    EXPECT_EQ(stories[0], "..WWe");
    EXPECT_EQ(stories[0], stories[1]);
    expectLog("cannot read the recorded input");
    EXPECT_FALSE(replayInput("nowhere.input"));
}
