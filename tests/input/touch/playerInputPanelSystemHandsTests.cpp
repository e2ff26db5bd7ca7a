#include "input/touch/playerInputPanelSystem.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class handsOnControls : public testScene {
protected:
    scriptedInput hands;

    handsOnControls() { setScreenSize(1280, 720); }

    ~handsOnControls() override { setScreenSize(1280, 720); }

    /// Names of the children that are seen.
    static std::string shown(const std::string& parent) {
        std::string all;
        for (const transform* part : world().find(parent)->transform.children())
            if (part->object().isActiveInScene()) all += part->object().name + " ";
        return all;
    }
};

/// A floor, the actions and a character, as docs/scenes.md has it.
TEST_F(handsOnControls, playTheSmallestScene) {
    for (const std::string device : {"keys", "gamepad", "fingers"}) {
        hands.setTouchPlatform(device == "fingers");
        if (device == "gamepad") hands.connectGamepad();
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "meshRenderer": { "mesh": "box 50 1 50" }, "boxCollider": {} }, { "template": "input/actions" }, { "template": "character", "localPosition": [0, 0.05, 0] } ])");
        seconds(1.5f);
        const auto body = world().find("player/body");
        const float before = body->transform.position().z;
        if (device == "keys") hands.press(keyCode::W);
        if (device == "gamepad") hands.setAxis("Vertical Y1", 1);
        if (device == "fingers") hands.placeFinger({200, 200}), frames(1), hands.placeFinger({200, 300});
        seconds(1);
        EXPECT_GT(body->transform.position().z, before + 1) << device;
        hands.release(keyCode::W);
        hands.disconnectGamepad();
        world().clear();
    }
}

/// Two fingers part by a tenth of the screen's height.
TEST_F(handsOnControls, pinchWithoutReferencesAndAsFarOnEveryScreen) {
    hands.setTouchPlatform(true);
    for (const float size : {1.f, 2.f}) {
        setScreenSize(toInt(1280 * size), toInt(720 * size));
        build(R"([ { "name": "game", "gameManager": { "useTouchControls": true }, "inputManager": { "loadOption": "loadEditorConfig" } },
            { "name": "sheet", "canvas": {}, "witness": {}, "touchScreenPinchSystem": { "eventOnPinchOut": [ { "call": "hear", "with": "out" } ] } } ])");
        frames(2);
        hands.placeFinger({100, 500}, 0), hands.placeFinger({200, 500}, 1), frames(1);
        hands.placeFinger({200 + 72 * size, 500}, 1), frames(1);
        const std::string all = world().first<witness>()->take();
        EXPECT_EQ(std::count(all.begin(), all.end(), 'o'), 14) << size;
        hands.liftFinger(0), hands.liftFinger(1), frames(1);
        world().clear();
    }
}

TEST_F(handsOnControls, leaveWhatIsHiddenUnderThePointer) {
    build(R"({ "name": "sheet", "canvas": {}, "witness": {}, "children": [ { "name": "button", "uiImage": {}, "UIMouseHoverEvent": {
        "eventOnTriggerEnter": [ { "on": "..", "call": "hear", "with": "enter" } ], "eventOnTriggerExit": [ { "on": "..", "call": "hear", "with": "exit" } ] } } ] })");
    hands.placeMouse({640, 360}), frames(2);
    world().find("sheet/button")->setActive(false), frames(2);
    EXPECT_EQ(world().first<witness>()->take(), "enter exit");
}

TEST_F(handsOnControls, hintsAreThoseOfTheMainSituationThatCameLast) {
    build(R"([ { "name": "game", "gameManager": {}, "inputManager": { "loadOption": "loadEditorConfig" } },
        { "name": "hints", "inputPanelUISystem": { "screenActionInfoList": [
            { "screenActionName": "walk", "screenActionsSceneObject": "walk", "isMainGameScreenActionPanel": true, "mainGameScreenActionPanelActive": true },
            { "screenActionName": "ride", "screenActionsSceneObject": "ride", "isMainGameScreenActionPanel": true }, { "screenActionName": "lift", "screenActionsSceneObject": "lift" } ] },
          "children": [ { "name": "walk" }, { "name": "ride", "active": false }, { "name": "lift", "active": false } ] } ])");
    const auto panels = build(R"({ "name": "player", "playerInputPanelSystem": {} })")->get<playerInputPanelSystem>();
    frames(1);
    panels->enableSingleActionScreen("ride");
    panels->enableOrDisableActionScreen("lift", true);
    EXPECT_EQ(shown("hints"), "lift ");
    panels->enableOrDisableActionScreen("lift", false);
    EXPECT_EQ(shown("hints"), "ride ");
}

TEST_F(handsOnControls, hintsNameKeysWhenTheGamepadIsGone) {
    loadScene(findOrListScene("playground"));
    hands.connectGamepad(), seconds(1.5f);
    hands.setAxis("Vertical Y1", 1), seconds(0.2f), hands.setAxis("Vertical Y1", 0), frames(2);
    EXPECT_EQ(shown("screen/hints/onFoot"), "gamepad ");
    hands.disconnectGamepad(), seconds(1.5f);
    EXPECT_EQ(shown("screen/hints/onFoot"), "keys ");
}
