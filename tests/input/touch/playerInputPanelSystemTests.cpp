#include "core/gameManager.h"
#include "input/playerInputManager.h"
#include "input/touch/inputPanelUISystem.h"
#include "input/touch/playerInputPanelSystem.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"

/// A player with three groups of controls and four schemes, two of them main ones; the scene's hints for walking (the main
/// one), a lift and a boat.
class inputPanels : public testScene {
protected:
    scriptedInput hands;
    ref<gameManager> game =
            build(R"({ "name": "game", "gameManager": {}, "inputManager": { "loadOption": "loadEditorConfig" } })")->get<gameManager>();
    ref<playerInputPanelSystem> panels;

    inputPanels() {
        const std::string hint =
                R"("children": [ { "name": "keys" }, { "name": "pad", "active": false }, { "name": "moreKeys", "active": false }, { "name": "morePad", "active": false } ])";
        const auto screen = [](const std::string& name, const std::string& more = "") {
            return R"({ "screenActionName": ")" + name + R"(", "screenActionsSceneObject": ")" + name
                    + R"(", "mainScreenActionSceneObject": ")" + name + R"(/keys", "screenActionsGamepadSceneObject": ")" + name
                    + R"(/pad", "secondaryActionPanelSceneObject": ")" + name + R"(/moreKeys", "secondaryActionPanelGamepadSceneObject": ")"
                    + name + R"(/morePad")" + more + " }";
        };
        build(R"({ "name": "hints", "inputPanelUISystem": { "screenActionParent": ".", "inputPanelSceneObject": ".", "screenActionInfoList": [ )"
                + screen("walk", R"(, "isMainGameScreenActionPanel": true, "mainGameScreenActionPanelActive": true)") + "," + screen("lift")
                + "," + screen("boat", R"(, "hasSecondaryActionPanel": true)") + R"( ] }, "children": [ { "name": "walk", )" + hint
                + R"( }, { "name": "lift", "active": false, )" + hint + R"( }, { "name": "boat", "active": false, )" + hint + " } ] }");
        panels = build(
                R"({ "name": "player", "playerInputManager": { "mainPlayerInputPanelSystem": "." }, "playerInputPanelSystem": { "playerInput": ".",
            "touchPanelsInfoList": [ { "Name": "stick", "touchPanel": "stick" }, { "Name": "moves", "touchPanel": "moves" }, { "Name": "wheel", "touchPanel": "wheel" } ],
            "touchPanelsSchemesInfoList": [
                { "Name": "on foot", "currentTouchPanelScheme": true, "isMainGameTouchPanel": true, "mainGameTouchPanelActive": true, "enabledPanels": ["stick", "moves"] },
                { "Name": "aiming", "isMainGameTouchPanel": true, "enabledPanels": ["moves"] },
                { "Name": "driving", "enabledPanels": ["wheel"] }, { "Name": "film" } ] },
            "children": [ { "name": "stick" }, { "name": "moves" }, { "name": "wheel", "active": false } ] })")
                         ->get<playerInputPanelSystem>();
        frames(2);
    }

    std::string shown() const {
        std::string all;
        for (const auto& panel : panels->touchPanelsInfoList)
            if (panel->touchPanel->isActive()) all += panel->Name + " ";
        return all;
    }

    /// "walk:keys boat:pad+morePad "
    std::string hints() const {
        std::string all;
        for (const transform* screen : world().find("hints")->transform.children()) {
            if (!screen->object().isActiveInScene()) continue;
            all += screen->object().name + ":";
            for (const transform* part : screen->children())
                if (part->object().isActive()) all += part->object().name + "+";
            all.back() = ' ';
        }
        return all;
    }

    void plugIn() {
        hands.connectGamepad();
        seconds(1.2f);
    }
};

TEST_F(inputPanels, changeWithTheSituation) {
    EXPECT_EQ(shown(), "stick moves ");
    panels->enableTouchPanelSchemeByName("driving");
    EXPECT_EQ(shown(), "wheel ");
    panels->enablePreviousTouchPanelScheme();
    EXPECT_EQ(shown(), "stick moves ") << "the one that the game began with";
    panels->enableTouchPanelSchemeByName("aiming");
    panels->enableTouchPanelSchemeByName("film");
    EXPECT_EQ(shown(), "");
    panels->enableTouchPanelSchemeByName("driving");
    panels->enableTouchPanelSchemeByName("nothing");
    EXPECT_EQ(shown(), "wheel ");
    panels->enableCurrentMainTouchPanelScheme();
    EXPECT_EQ(shown(), "moves ");
    panels->playerInput->enableOrDisableTouchPanelByName("wheel", true);
    EXPECT_EQ(shown(), "moves wheel ");
}

TEST_F(inputPanels, tellWhatASituationOffers) {
    EXPECT_EQ(hints(), "walk:keys ");
    panels->enableOrDisableActionScreen("lift", true);
    EXPECT_EQ(hints(), "lift:keys ") << "the game's own make room";
    panels->enableOrDisableActionScreen("lift", false);
    EXPECT_EQ(hints(), "walk:keys ");
    panels->enableOrDisableActionScreen("walk", true);  // already shown
    EXPECT_EQ(hints(), "walk:keys ");
    panels->enableSingleActionScreen("boat");
    EXPECT_EQ(hints(), "boat:keys ");
    panels->enablePreviousActionScreen();
    EXPECT_EQ(hints(), "walk:keys ");
    panels->enableOrDisableActionScreenTemporally("lift");
    EXPECT_EQ(hints(), "walk:keys lift:keys ");
    EXPECT_EQ(panels->currentScreenActionInfo->screenActionName, "walk");
    panels->enableOrDisableActionScreen("lift");
    panels->disableActionScreen("walk");
    EXPECT_EQ(hints(), "");
    panels->checkEnableMainGameScreenActionPanel();
    EXPECT_EQ(hints(), "") << "it was given up";
}

TEST_F(inputPanels, nameTheButtonsOfTheDeviceInUse) {
    panels->enableSingleActionScreen("boat");
    panels->enableSecondaryActionPanel("boat");
    EXPECT_EQ(hints(), "boat:keys+moreKeys ");
    panels->checkPanelsActiveOnGamepadOrKeyboard(false);
    EXPECT_EQ(hints(), "boat:pad+morePad ");
    panels->checkPanelsActiveOnGamepadOrKeyboard(true);
    EXPECT_EQ(hints(), "boat:keys+moreKeys ");
    plugIn();
    panels->enableSingleActionScreen("lift");
    EXPECT_EQ(hints(), "lift:pad ");
}

TEST_F(inputPanels, giveFingersNoHints) {
    const auto table = game->object().get<inputManager>();
    table->playerInputManagerList = {panels->playerInput};
    table->setKeyboardControls(false);
    frames(1);
    EXPECT_EQ(hints(), "");
    panels->enableSingleActionScreen("boat");
    panels->setScreenActionPanelsActiveState(false);
    panels->setScreenActionPanelsActiveState(true);
    EXPECT_EQ(hints(), "");
    table->setKeyboardControls(true);
    frames(1);
    EXPECT_EQ(hints(), "walk:keys ");
    panels->setScreenActionPanelsActiveState(false);  // a film
    EXPECT_EQ(hints(), "");
    panels->setScreenActionPanelsActiveState(true);
    EXPECT_EQ(hints(), "walk:keys ");
}

TEST_F(inputPanels, makeTheirHintsWhenTheSceneHasNone) {
    world().destroyNow(world().find("hints"));
    expectLog("No Input Panel UI system found, make sure to drop it on the scene");
    panels->enableActionScreen("boat");
    panels->inputPanelTemplate = build(R"({ "name": "ownHints", "active": false, "inputPanelUISystem": {
        "screenActionInfoList": [ { "screenActionName": "boat", "screenActionsSceneObject": "boat" } ] }, "children": [ { "name": "boat", "active": false } ] })");
    panels->enableActionScreen("boat");
    EXPECT_TRUE(panels->mainInputPanelUISystemFound && panels->currentScreenActionInfo->screenActionsSceneObject->isActive());
    EXPECT_EQ(panels->mainInputPanelUISystem->object().name, "ownHints");
}

TEST_F(inputPanels, nameTheKeysForWhoeverPressesThem) {
    const auto table = game->object().get<inputManager>();
    table->allowKeyboardAndGamepad = true;
    plugIn();
    hands.tap(keyCode::W);
    frames(3);
    panels->enableSingleActionScreen("lift");
    EXPECT_EQ(hints(), "lift:keys ");
}

TEST_F(inputPanels, comeBackAfterAFilmThatBeganInAMenu) {
    panels->enableOrDisableScreenActionParent(false);  // a menu opens
    panels->setScreenActionPanelsActiveState(false);
    panels->enableOrDisableScreenActionParent(true);
    panels->setScreenActionPanelsActiveState(true);
    EXPECT_EQ(hints(), "walk:keys ");
}
