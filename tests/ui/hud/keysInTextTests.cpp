#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "platform/graphics/worldText.h"
#include "platform/input/inside/deviceState.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"

class keysInTextTests : public testScene {};

TEST_F(keysInTextTests, theLineNamesTheKeyThatTheActionHasNow) {
    const auto table = build(R"([ { "name": "actions", "template": "input/actions", "inputManager": { "loadOption": "loadEditorConfig" } },
        { "name": "screen", "canvas": {}, "children": [ { "name": "line", "uiRect": {}, "uiText": { "text": "[Use]  take     [Run]  run     mouse  look" }, "keysInText": {} } ] } ])")
                               ->get<inputManager>();
    const auto line = world().find("screen/line")->get<uiText>();
    frames(2);
    EXPECT_EQ(line->text(), "E  take     Shift  run     mouse  look");
    table->setEditInputMenuOpenedState(true);
    frames(2);
    table->changeKeyValue("PageDown", 2, 0);
    table->setEditInputMenuOpenedState(false);
    frames(2);
    EXPECT_EQ(line->text(), "Page down  take     Shift  run     mouse  look");
    line->setText("[Fire]  strike");  // the next step of a story
    frames(2);
    EXPECT_EQ(line->text(), "left mouse  strike");

    const auto next = build(
            R"([ { "name": "next", "canvas": {}, "children": [ { "name": "line", "active": false, "uiRect": {}, "uiText": { "text": "[Use]  get out" }, "keysInText": {} } ] } ])")
                              ->transform.child(0);
    next->object().setActive(true);
    EXPECT_EQ(next->object().get<uiText>()->text(), "Page down  get out") << "not even in its first picture a key stands in brackets";
}

using signs = playerScene;

TEST_F(signs, nameWhatThePlayerHasInHand) {
    makePlayer("character",
            R"({ "name": "sign", "worldText": { "text": "[Use]  take     [Crouch]  duck     [Next Weapon]  draw     [Ability Wheel]  choose     [Pointer]  point" }, "keysInText": {} })");
    frames(3);
    const std::string& text = world().find("sign")->get<worldText>()->text;
    EXPECT_EQ(text, "E  take     C  duck     Y  draw     Page up  choose     mouse  point");
    hands.connectGamepad();
    seconds(2);
    hands.tap(keyCode::Joystick1Button0);
    frames(4);
    EXPECT_EQ(text, "X  take     B  duck     D-pad right  draw     Pockets, Abilities  choose     right stick  point");
    EXPECT_TRUE(body->get<playerInputManager>()->showsGamepadButtons()) << "menus, too, lead him as one who has one";
    hands.tap(keyCode::W);
    frames(4);
    EXPECT_EQ(text, "E  take     C  duck     Y  draw     Page up  choose     mouse  point");
    world().first<inputManager>()->setUseTouchControlsState(true);
    frames(4);
    EXPECT_EQ(text, "Use  take     Crouch  duck     Weapon  draw     Pockets, Abilities  choose     finger  point");
}

TEST_F(signs, nameTheSameToWhoLeadsSeveralCharacters) {
    build(R"([ { "template": "input/actions" }, { "name": "sign", "worldText": { "text": "[Use]  take" }, "keysInText": {} },
        { "playerCharactersManager": { "searchPlayersAtStart": true, "setCurrentCharacterToControlAndAIAtStart": true }, "children": [ { "template": "character" }, { "template": "character" } ] } ])");
    hands.connectGamepad();
    seconds(2);
    hands.tap(keyCode::Joystick1Button0);
    frames(4);
    EXPECT_EQ(world().find("sign")->get<worldText>()->text(), "X  take");
}

TEST_F(signs, leaveOutWhatTheDeviceCannotDo) {
    makePlayer("character",
            R"({ "name": "sign", "worldText": { "text": "[Use]  take     [Lean Left]  lean     [Lift Objects]  lift all\n[Mouse Wheel]  nearer\n[Run]  run" }, "keysInText": {} })");
    frames(3);
    const std::string& text = world().find("sign")->get<worldText>()->text;
    EXPECT_EQ(text, "E  take     Z  lean     End  lift all\nwheel  nearer\nShift  run");
    world().first<inputManager>()->setUseTouchControlsState(true);
    frames(4);
    EXPECT_EQ(text, "Use  take     Ability (Lift)  lift all\nRun  run");
}

TEST_F(signs, nameWhatStandsOnTheKeysAndWhoTypesMeansThat) {
    makePlayer("character",
            R"({ "name": "sign", "worldText": { "text": "[Ahead] [Left] [Back] [Right]  walk     [Map]  map" }, "keysInText": {} })");
    frames(3);
    const std::string& text = world().find("sign")->get<worldText>()->text;
    EXPECT_EQ(text, "W A S D  walk     M  map");
    const std::pair<char, char> french[] = {{'q', 'a'}, {'a', 'q'}, {'w', 'z'}, {'z', 'w'}, {'m', ','}};
    for (const auto& [place, label] : french) devices().keyboardLayout[deviceState::usLayout.find(place)] = label;
    hands.press(keyCode::W);
    frames(1);
    EXPECT_EQ(world().first<inputManager>()->getKeysPressed(inputManager::buttonType::getKey, true), std::vector<std::string>{"Z"});
    frames(2);
    EXPECT_EQ(text, "Z Q S D  walk     Comma  map");
}

TEST_F(signs, ofAGamepadNameItsButtonsToWhoHoldsNone) {
    makePlayer("character",
            R"({ "name": "sign", "worldText": { "text": "[Use]  take     [Run]  run" }, "keysInText": { "isForGamepad": true } })");
    frames(3);
    const std::string& text = world().find("sign")->get<worldText>()->text;
    EXPECT_EQ(text, "X  take     Left stick pressed  run");
}

TEST_F(signs, ofThingsNameItToo) {
    makePlayer("character", R"({ "name": "zone", "boxCollider": { "isTrigger": true, "size": [9, 9, 9] },
        "infoPanelOnScreenSystem": { "tagsToCheck": ["Player"], "layermaskToCheck": "all", "panelOnScreenText": "-ACTION NAME-: open", "includedActionNameOnText": "Use", "useFixedPanelPosition": true } })");
    seconds(0.5f);
    const auto text = world().find("player/hud/hints/default")->getBelow<uiText>(true);
    EXPECT_EQ(text->text(), "E: open");
    hands.connectGamepad();
    seconds(2);
    hands.tap(keyCode::Joystick1Button0);
    frames(4);
    EXPECT_EQ(text->text(), "X: open");
    world().first<inputManager>()->setUseTouchControlsState(true);
    frames(4);
    EXPECT_EQ(text->text(), "Use: open");
}

TEST_F(signs, nameKeysFromTheStartAsLongAsNobodyPressesTheGamepadBesideThem) {
    hands.connectGamepad();
    makePlayer("character", R"({ "name": "sign", "worldText": { "text": "[Use]  take" }, "keysInText": {} })");
    const auto keys = body->get<playerInputManager>();
    const std::string& text = world().find("sign")->get<worldText>()->text;
    for (int i = 0; i < 4; ++i) {
        frames(2);
        EXPECT_EQ(text, "E  take") << i;
        EXPECT_EQ(keys->getButtonKey("Use"), "E") << i;
        EXPECT_FALSE(keys->showsGamepadButtons()) << i;
        seconds(0.5f);
    }
}
