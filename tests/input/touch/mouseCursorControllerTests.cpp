#include "input/playerInputManager.h"
#include "input/touch/mouseCursorController.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

/// A gamepad's pointer over a button that fills the right half of the screen.
class gamepadPointer : public testScene {
protected:
    scriptedInput hands;
    ref<mouseCursorController> pointer;
    ref<playerInputManager> player;

    gamepadPointer() {
        setScreenSize(1280, 720);
        build(R"({ "name": "menu", "canvas": {}, "witness": {}, "children": [
            { "name": "resume", "uiImage": {}, "uiRect": { "place": "wholeRight", "size": [640, 0] }, "uiButton": { "onClick": [ { "on": "..", "call": "hear", "with": "clicked" } ] } } ] })");
        build(R"({ "name": "game", "gameManager": {}, "inputManager": { "loadOption": "loadEditorConfig" } })");
        const auto object = build(
                R"({ "name": "player", "playerInputManager": { "playerID": 1 }, "mouseCursorController": { "useSmoothCursorSpeedOnGame": false, "cursorLerpSpeed": 1000 } })");
        player = object->get<playerInputManager>();
        pointer = object->get<mouseCursorController>();
        hands.connectGamepad();
        hands.placeMouse({600, 360});
        seconds(1.2f);
    }

    void show(bool state, bool pausing = false) { pointer->showOrHideMouseController(player, state, 1, pausing); }

    /// How far the pointer goes in a tenth of a second; y down.
    vector2 move(float x, float y) {
        const vector2 before = cursorPositionYDown();
        hands.setAxis("Mouse X1", x);
        hands.setAxis("Mouse Y1", y);
        frames(5);
        hands.setAxis("Mouse X1", 0);
        hands.setAxis("Mouse Y1", 0);
        frames(2);
        return cursorPositionYDown() - before;
    }
};

TEST_F(gamepadPointer, worksTheMenus) {
    EXPECT_EQ(move(1, 0), vector2()) << "not shown yet";
    show(true);
    const vector2 way = move(1, 0);
    EXPECT_NEAR(way.x, 7 * 6, 2);  // 7 pixels for each sixtieth of a second
    EXPECT_EQ(move(0.3f, 0), way) << "however far the stick is pushed";
    EXPECT_EQ(move(0, 1), vector2(0, -way.x));
    EXPECT_GT(cursorPositionYDown().x, 640);
    hands.tap(keyCode::Joystick1Button0);
    frames(4);
    EXPECT_EQ(world().first<witness>()->take(), "clicked");
    gameTime().scale = 0;  // a pause
    EXPECT_EQ(move(1, 0), way);
    pointer->enableGamepadCursorOnPause = false;
    EXPECT_EQ(move(1, 0), vector2());
    gameTime().scale = 1;
}

TEST_F(gamepadPointer, jumpsToWhatItCanClick) {
    build(R"({ "name": "behind", "canvas": { "drawOrder": -1 }, "children": [ { "name": "covered", "uiRect": { "anchoredPosition": [-100, 0] }, "uiImage": {}, "uiButton": {} }, { "name": "cover", "uiImage": {}, "uiRect": { "size": [300, 300] } } ] })");
    show(true);
    frames(2);
    hands.setAxis("DPad X1", 1), frames(3);
    EXPECT_EQ(cursorPositionYDown(), vector2(960, 576)) << "below its caption";
    hands.setAxis("DPad X1", 0), frames(3);
    hands.setAxis("DPad X1", 1), frames(3);  // there is nothing further
    hands.tap(keyCode::Joystick1Button0), frames(4);
    EXPECT_EQ(world().first<witness>()->take(), "clicked") << "once";
}

/// As the end's screen does, which opens after the pointer was shown.
TEST_F(gamepadPointer, goesToWhatAMenuProposesLater) {
    show(true);
    frames(5);
    world().find("menu/resume")->get<uiButton>()->select();
    frames(3);
    EXPECT_GT(cursorPositionYDown().x, 640);
    EXPECT_FALSE(selectedElement()) << "one press would click it twice";
}

TEST_F(gamepadPointer, jumpsTheWayThatIsPressed) {
    build(R"({ "name": "wheel", "canvas": { "drawOrder": 1 }, "children": [ { "name": "over", "uiImage": {}, "uiRect": { "place": "whole", "size": [0, 0] } },
        { "name": "left", "uiRect": { "anchoredPosition": [-180, 0] }, "uiImage": {}, "uiButton": {} }, { "name": "above", "uiRect": { "anchoredPosition": [0, 190] }, "uiImage": {}, "uiButton": {} },
        { "name": "right", "uiRect": { "anchoredPosition": [200, 0] }, "uiImage": {}, "uiButton": {} }, { "name": "below", "uiRect": { "anchoredPosition": [0, -210] }, "uiImage": {}, "uiButton": {} } ] })");
    show(true);

    struct {
        const char* axis;
        float value;
        vector2 way;
    } cases[] = {{"DPad X1", 1, {1, 0}}, {"DPad X1", -1, {-1, 0}}, {"DPad Y1", 1, {0, 1}}, {"DPad Y1", -1, {0, -1}}};

    for (const auto& c : cases) {
        hands.placeMouse({640, 360}), frames(3);
        hands.setAxis(c.axis, c.value), frames(3);
        EXPECT_GT(dot(cursorPositionYDown() - vector2{640, 360}, c.way), 100) << c.axis << " " << c.value;
        hands.setAxis(c.axis, 0), frames(3);
    }
}

TEST_F(gamepadPointer, showsWhatAListMovedBelowIt) {
    const std::string entry =
            R"("uiRect": { "size": [200, 100] }, "uiImage": {}, "uiButton": {}, "uiEvents": { "onEnter": [ { "on": "scene:list", "call": "hearObject" } ] } })";
    build(R"({ "name": "list", "witness": {}, "canvas": { "drawOrder": 1 }, "uiImage": {}, "children": [ { "name": "view", "uiRect": { "size": [200, 100] }, "uiImage": {}, "uiScrollView": { "content": "content" }, "children": [
        { "name": "content", "uiRect": { "place": "wholeTop", "size": [0, 0] }, "uiListLayout": { "fitsChildren": true }, "children": [ { "name": "a", )"
            + entry + R"(, { "name": "b", )" + entry + R"(, { "name": "c", )" + entry + " ] } ] } ] }");
    hands.placeMouse({640, 342});  // where the pointer jumps to on each of them
    show(true);
    for (int i = 0; i < 3; ++i) {
        hands.setAxis("DPad Y1", 1), frames(10);
        hands.setAxis("DPad Y1", 0), frames(10);
    }
    EXPECT_EQ(world().find("list")->get<witness>()->take(), "a b c");
}

TEST_F(gamepadPointer, waitsForAStickThatWasPushedBefore) {
    hands.setAxis("Mouse X1", 1), frames(2);
    const vector2 before = cursorPositionYDown();
    show(true);
    EXPECT_EQ(move(1, 0), vector2());
    EXPECT_EQ(cursorPositionYDown(), before);
    EXPECT_GT(move(1, 0).x, 30);
}

/// An end's screen comes up under hands that still walk; nothing there would be lit.
TEST_F(gamepadPointer, staysOnWhatAMenuThatRestsProposes) {
    show(true);
    frames(5);
    build(R"({ "name": "end", "canvas": { "drawOrder": 1 }, "children": [ { "name": "menu", "uiGroup": { "restsFor": 1.2 }, "children": [ { "name": "again", "uiRect": { "size": [200, 60] }, "uiImage": {}, "uiButton": {} } ] } ] })");
    const auto again = world().find("end/menu/again");
    again->get<uiButton>()->select();
    frames(3);
    for (const float held : {0.9f, 1.f}) {  // on beyond its rest
        hands.setAxis("Mouse X1", 1), seconds(held);
        EXPECT_EQ(selectedOrPointedElement(), again);
        if (held < 1) hands.setAxis("Mouse X1", 0), frames(2);
    }
    hands.setAxis("Mouse X1", 0), frames(2);
    EXPECT_GT(move(1, 0).x, 30);
}

TEST_F(gamepadPointer, leavesTheMouseAlone) {
    show(true);
    hands.placeMouse({200, 200});
    hands.moveMouse({50, 0});
    frames(1);
    EXPECT_EQ(move(1, 0), vector2());
    EXPECT_EQ(cursorPositionYDown(), vector2(250, 520));
    seconds(1);
    EXPECT_GT(move(1, 0).x, 30);
    EXPECT_GT(cursorPositionYDown().x, 280) << "from where the mouse left it";
    EXPECT_EQ(cursorPositionYDown().y, 520);
    const vector2 before = cursorPositionYDown();
    for (int i = 0; i < 100; ++i) {  // so slowly that it hardly counts
        hands.moveMouse({1, 0});
        frames(1);
    }
    EXPECT_EQ(cursorPositionYDown(), before + vector2(100, 0));
}

TEST_F(gamepadPointer, letsGoWhenItIsHidden) {
    show(true);
    hands.press(keyCode::Joystick1Button0);
    frames(3);
    EXPECT_TRUE(keyIsDown(keyCode::Mouse0));
    show(false);
    frames(2);
    EXPECT_FALSE(keyIsDown(keyCode::Mouse0));
    EXPECT_EQ(move(1, 0), vector2());
    player->useOnlyKeyboard = true;
    show(true);
    EXPECT_FALSE(pointer->cursorCurrentlyActive);
}

TEST_F(gamepadPointer, stopsAtTheEdgesOfAnyWindow) {
    show(true);
    for (int i = 0; i < 30; ++i) move(1, -1);
    EXPECT_EQ(cursorPositionYDown(), vector2(1279, 719));
    EXPECT_LT(move(-1, 0).x, -30) << "and comes back at once";
}

TEST_F(gamepadPointer, goesStraightThoughNoThumbDoes) {
    show(true);
    const vector2 way = move(1, 0.05f);
    EXPECT_GT(way.x, 30);
    EXPECT_EQ(way.y, 0);
}

TEST_F(gamepadPointer, reachesTheEdgeAfterTheMouseTurnedBack) {
    show(true);
    seconds(0.5f);
    for (const float way : {550.f, -150.f}) {
        hands.moveMouse({way, 0});
        seconds(1.2f);
    }
    EXPECT_EQ(cursorPositionYDown().x, 1000);
    for (int i = 0; i < 10; ++i) move(1, 0);
    EXPECT_EQ(cursorPositionYDown().x, 1279);
}

TEST_F(gamepadPointer, reachesTheEdgeAfterASlowFrame) {
    show(true);
    seconds(0.5f);
    while (cursorPositionYDown().x < 900) move(1, 0);
    hands.setAxis("Mouse X1", 1);
    frames(1, 0.2f);
    for (int i = 0; i < 10; ++i) move(1, 0);
    EXPECT_EQ(cursorPositionYDown().x, 1279);
}

TEST_F(gamepadPointer, isWhereItWasWhenItSoonComesBack) {
    show(true);
    move(1, -1);
    const vector2 before = cursorPositionYDown();
    show(false);
    setCursorMode(cursorMode::locked);  // the game goes on
    seconds(0.5f);
    setCursorMode(cursorMode::free);
    show(true);
    frames(3);
    EXPECT_EQ(cursorPositionYDown(), before);
}

TEST_F(gamepadPointer, canBeThereFromTheStartWhateverComesFirstInTheScene) {
    for (const bool first : {false, true}) {
        world().clear();
        const auto table = [this] {
            build(R"({ "name": "game", "gameManager": {}, "inputManager": { "loadOption": "loadEditorConfig" } })");
        };
        if (!first) table();
        pointer = build(
                R"({ "name": "player", "playerInputManager": { "playerID": 1 }, "mouseCursorController": { "playerInput": ".", "activateCursorOnStart": true } })")
                          ->get<mouseCursorController>();
        if (first) table();
        frames(3);
        EXPECT_TRUE(pointer->cursorCurrentlyActive) << first;
    }
}

/// Its pointer is shown, and the mouse rests.
class pointerOfAGamepad : public testScene {
protected:
    scriptedInput hands;
    ref<mouseCursorController> pointer;

    ~pointerOfAGamepad() override { setScreenSize(1280, 720); }

    void show(int width, int height) {
        world().clear();
        setScreenSize(width, height);
        build(R"({ "name": "game", "gameManager": {}, "inputManager": { "loadOption": "loadEditorConfig" } })");
        pointer = build(
                R"({ "name": "player", "canvas": {}, "playerInputManager": { "playerID": 1 }, "mouseCursorController": { "playerInput": "." } })")
                          ->get<mouseCursorController>();
        hands.connectGamepad();
        hands.placeMouse({100, 600});
        seconds(1.2f);
        pointer->showOrHideMouseController(true, true);
        seconds(0.5f);
    }

    float push(float time) {
        hands.setAxis("Mouse X1", 1), seconds(time);
        hands.setAxis("Mouse X1", 0), seconds(1);
        return cursorPositionYDown().x;
    }
};

TEST_F(pointerOfAGamepad, reachesTheEdgeOfAWindowThatGrew) {
    show(640, 360);
    setScreenSize(1280, 720);
    EXPECT_EQ(push(6), 1279);
}

TEST_F(pointerOfAGamepad, reachesTheEdgeAfterTheGamepadSlept) {
    show(1280, 720);
    EXPECT_EQ(push(6), 1279);
    hands.disconnectGamepad(), seconds(1.2f);
    hands.moveMouse({-280, 0}), seconds(1.2f);
    hands.connectGamepad(), seconds(1.2f);
    EXPECT_EQ(push(6), 1279);
}

TEST_F(pointerOfAGamepad, crossesEveryScreenEquallySoon) {
    show(1280, 720);
    const float way = push(1) - 100;
    show(2560, 1440);
    EXPECT_NEAR(push(1) - 100, way * 2, 10);
}
