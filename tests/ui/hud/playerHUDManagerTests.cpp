#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "input/inputActionManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/worldText.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "ui/characterStateIconSystem.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/hud/showGameInfoHud.h"
#include "ui/hud/showMessageOnHUDSystem.h"
#include "vehicles/hub/vehicleHUDManager.h"

class hudTests : public testScene {
protected:
    static bool isShown(const std::string& path) { return world().find(path)->isActiveInScene(); }

    static std::string textOf(const std::string& path) { return world().find(path)->getBelow<uiText>(true)->text; }
};

TEST_F(hudTests, groupsShowByNameUnlessAToolHasSwitchedThemOff) {
    const auto hud = build(R"({ "name": "hud", "playerHUDManager": { "HUDElementInfoList": [
        { "Name": "Player Info", "HUDElement": "a" }, { "Name": "Player Info", "HUDElement": "b" }, { "Name": "Player Bars", "HUDElement": "c" } ] },
        "children": [ { "name": "a" }, { "name": "b" }, { "name": "c" } ] })")
                             ->get<playerHUDManager>();
    frames(1);
    hud->enableOrDisableHUD(false);
    EXPECT_TRUE(!isShown("hud/a") && !isShown("hud/b") && isShown("hud/c"));
    EXPECT_TRUE(hud->isHUDElementEnabled("Player Info"));
    hud->enableOrDisableHUD(true);
    EXPECT_TRUE(isShown("hud/a") && isShown("hud/b"));

    hud->disableHUDElementFromEditor("Player Bars");
    hud->enableHUDElement("Player Bars");
    EXPECT_FALSE(isShown("hud/c"));
    hud->enableHUDElementFromEditor("Player Bars");
    EXPECT_TRUE(isShown("hud/c") && hud->isHUDElementEnabled("Player Bars"));
}

TEST_F(hudTests, theMenuOfAVehicleListsTheKeysOfThatVehicle) {
    build(R"([ { "name": "screen", "canvas": {}, "playerHUDManager": { "vehicleControlsMenu": "menu", "vehicleControlsMenuElement": "menu/rows/row", "vehicleCursor": "cursor" }, "children": [ { "name": "cursor" },
        { "name": "menu", "children": [ { "name": "bar", "uiScrollBar": {} }, { "name": "rows", "children": [
          { "name": "row", "children": [ { "name": "action", "uiText": {} }, { "name": "key", "children": [ { "name": "text", "uiText": {} } ] } ] } ] } ] } ] },
      { "name": "car", "inputActionManager": { "multiAxesList": [
        { "axes": [ { "Name": "Brake", "keyButton": "Space", "showInControlsMenu": true }, { "Name": "Steer" } ] }, { "axes": [ { "Name": "Horn", "keyButton": "H", "showInControlsMenu": true } ] } ] } },
      { "name": "boat", "inputActionManager": { "multiAxesList": [ { "axes": [ { "Name": "Anchor", "keyButton": "X", "showInControlsMenu": true } ] } ] } } ])");
    const auto hud = world().find("screen")->get<playerHUDManager>();
    const auto early = hud->getHudElements();  // before the start
    frames(1);
    ASSERT_TRUE(early && early == hud->getHudElements());
    EXPECT_EQ(early->vehicleCursor, world().find("screen/cursor"));
    hud->setControlList(world().find("car")->get<inputActionManager>());
    ASSERT_EQ(hud->actionList.size(), 2u);
    EXPECT_EQ(textOf("screen/menu/rows/Brake/action"), "Brake");
    EXPECT_EQ(textOf("screen/menu/rows/Horn/key"), "H");
    EXPECT_FALSE(isShown("screen/menu"));
    EXPECT_FLOAT_EQ(world().find("screen/menu/bar")->get<uiScrollBar>()->value, 1);
    hud->openOrCloseControlsMenu(true);
    EXPECT_TRUE(isShown("screen/menu/rows/Brake") && !isShown("screen/menu/rows/row"));

    hud->setControlList(world().find("boat")->get<inputActionManager>());
    EXPECT_EQ(hud->actionList.size(), 1u);
    EXPECT_FALSE(world().find("screen/menu/rows/Brake"));
}

TEST_F(hudTests, commandsReachOnlyAVehicleThatIsDriven) {
    build(R"([ { "name": "hud", "playerHUDManager": {} }, { "name": "car", "vehicleHUDManager": {} } ])");
    const auto hud = world().find("hud")->get<playerHUDManager>();
    const auto car = world().find("car")->get<vehicleHUDManager>();
    hud->setInfiniteStatCurrentVehicleState(true);
    hud->setCurrentVehicleHUD(&car->object());
    hud->setInfiniteStatCurrentVehicleState(true);
    EXPECT_FALSE(car->invincible);
    car->isBeingDriven = true;
    hud->setInfiniteStatCurrentVehicleState(true);
    EXPECT_TRUE(car->invincible && car->infiniteBoost && car->infiniteFuel);
    car->destroyed = true;
    hud->setInfiniteStatCurrentVehicleState(false);
    EXPECT_TRUE(car->invincible);
    hud->setCurrentVehicleHUD(nullptr);
    EXPECT_FALSE(hud->currentVehicleHUDManager);
}

TEST_F(hudTests, missionsFindTheirPartsByName) {
    const auto hud = build(R"({ "name": "hud", "canvas": {}, "showGameInfoHud": { "hudElements": [
        { "name": "Timer", "hudParent": "a", "rectTransformList": [ { "name": "Timer Text", "rectTransform": "a" } ] },
        { "name": "Objective Info", "hudParent": "b", "rectTransformList": [ { "name": "Name", "rectTransform": "b" }, { "name": "Other" }, { "name": "Panel", "rectTransform": "a" } ] } ] },
        "children": [ { "name": "a", "uiRect": {} }, { "name": "b", "uiRect": {} } ] })")
                             ->get<showGameInfoHud>();
    const auto a = world().find("hud/a"), b = world().find("hud/b");
    EXPECT_EQ(hud->getHudElement("Objective Info", "Panel"), a);
    EXPECT_FALSE(hud->getHudElement("Timer", "Panel"));
    EXPECT_EQ(hud->getHudElements("Objective Info", {"Panel", "Name"}), (std::vector{b, a}));
    EXPECT_EQ(hud->getHudElementParent("Objective Info"), b);
    EXPECT_FALSE(hud->getHudElementParent("Nothing"));
}

TEST_F(hudTests, aSignIsReadByWhoeverStandsBeforeIt) {
    build(R"([ { "name": "sign", "setText": {}, "uiText": { "text": "Mind|the step" }, "worldText": {}, "boxCollider": { "isTrigger": true, "size": [4, 4, 4] } },
        { "name": "one", "tag": "Player", "position": [20, 0, 0], "boxCollider": {}, "rigidBody": { "isKinematic": true } },
        { "name": "two", "tag": "Player", "position": [30, 0, 0], "boxCollider": {}, "rigidBody": { "isKinematic": true } } ])");
    const auto text = world().find("sign")->get<worldText>();
    const auto put = [&](const char* who, float x) { world().find(who)->transform.setPosition({x, 0, 0}), frames(3); };
    frames(3);
    EXPECT_EQ(text->text(), "Mind\nthe step");
    EXPECT_FALSE(text->isEnabled());
    put("one", 0);
    put("two", 1);
    EXPECT_TRUE(text->isEnabled());
    put("one", 20);
    EXPECT_TRUE(text->isEnabled());  // the other one still reads it
    put("two", 30);
    EXPECT_FALSE(text->isEnabled());
    put("one", 0);
    world().find("one")->setActive(false), frames(3);
    EXPECT_FALSE(text->isEnabled());  // nobody is left
    world().find("one")->setActive(true), frames(3);
    EXPECT_TRUE(text->isEnabled());
    world().find("sign")->setActive(false);
    put("one", 20);
    world().find("sign")->setActive(true), frames(3);
    EXPECT_FALSE(text->isEnabled());
}

TEST_F(hudTests, aMessageShowsForItsTimeAndBeginsAnewWhenItMay) {
    atAllRates([&] {
        for (const bool stays : {false, true}) {
            const auto hud = build(R"({ "name": "hud", "canvas": {}, "showMessageOnHUDSystem": { "messageInfoList": [
                { "Name": "saved", "messageContent": "Game saved", "messagePanel": "panel", "messageText": "panel", "messageDuration": 1 } ] },
                "children": [ { "name": "panel", "active": false, "uiText": {} } ] })");
            const auto messages = hud->get<showMessageOnHUDSystem>();
            messages->messageInfoList[0]->dontActivateMessageIfShowing = stays;
            frames(1);
            messages->showMessagePanel("saved");
            EXPECT_EQ(textOf("hud/panel"), "Game saved");
            seconds(0.6f);
            messages->showMessagePanel("saved");
            seconds(0.6f);
            EXPECT_EQ(isShown("hud/panel"), !stays);
            seconds(0.6f);
            EXPECT_FALSE(isShown("hud/panel"));

            messages->showMessagePanel("saved");
            hud->setActive(false);  // nothing is left of it for the next time
            hud->setActive(true);
            EXPECT_FALSE(isShown("hud/panel") || messages->messageInfoList[0]->showingMessage);
            world().destroyNow(hud);
        }
    });
}

TEST_F(hudTests, iconsTurnToTheCameraThatIsInUse) {
    build(R"([ { "name": "foe", "characterStateIconSystem": { "characterStateInfoList": [ { "Name": "Wonder", "stateIcon": "wonder" } ] }, "children": [ { "name": "wonder", "active": false } ] },
        { "name": "one", "position": [0, 0, -10], "camera": {} }, { "name": "two", "position": [-10, 0, 0], "camera": {} }, { "name": "game", "gameManager": { "mainCamera": "../one" } } ])");
    frames(1);
    world().find("foe")->get<characterStateIconSystem>()->setCharacterStateIcon("Wonder");
    frames(1);
    EXPECT_GT(world().find("foe/wonder")->transform.forward().z, 0.99f);
    world().find("game")->get<gameManager>()->setMainCamera(world().find("two")->get<camera>());
    frames(1);
    EXPECT_GT(world().find("foe/wonder")->transform.forward().x, 0.99f);
}

TEST_F(hudTests, aPanelThatMessagesShareBelongsToTheNewest) {
    const auto messages = build(R"({ "name": "hud", "canvas": {}, "showMessageOnHUDSystem": { "messageInfoList": [
        { "Name": "saved", "messageContent": "Game saved", "messagePanel": "panel", "messageText": "panel", "messageDuration": 1 },
        { "Name": "asleep", "messageContent": "Asleep", "messagePanel": "panel", "messageText": "panel", "messageDuration": 1 } ] },
        "children": [ { "name": "panel", "active": false, "uiText": {} } ] })")
                                  ->get<showMessageOnHUDSystem>();
    frames(1);
    messages->showMessagePanel("saved");
    seconds(0.6f);
    messages->showMessagePanel("asleep");
    seconds(0.6f);
    EXPECT_TRUE(isShown("hud/panel"));
    EXPECT_EQ(textOf("hud/panel"), "Asleep");
    seconds(0.6f);
    EXPECT_FALSE(isShown("hud/panel"));
}

TEST_F(hudTests, iconsTellAStateForAWhileAndFollowTheView) {
    atAllRates([&] {
        build(R"([ { "name": "eye", "position": [0, 0, -10], "camera": {} }, { "name": "foe", "characterStateIconSystem": { "mainCameraTransform": "../eye", "characterStateInfoList": [
            { "Name": "Surprised", "stateIcon": "surprised", "hideAfterTime": true, "hideAfterTimeAmount": 1 }, { "Name": "Wonder", "stateIcon": "wonder", "firstPersonIcon": "wonderOnScreen" } ] },
            "children": [ { "name": "surprised", "active": false }, { "name": "wonder", "active": false }, { "name": "wonderOnScreen", "active": false } ] } ])");
        const auto icons = world().find("foe")->get<characterStateIconSystem>();
        frames(1);
        icons->setCharacterStateIcon("Wonder");
        EXPECT_TRUE(isShown("foe/wonder") && isShown("foe/wonderOnScreen"));
        icons->setCharacterStateIcon("Surprised");
        EXPECT_TRUE(isShown("foe/surprised") && !isShown("foe/wonder"));
        world().find("eye")->transform.setPosition({-10, 0, 0});
        seconds(0.6f);
        EXPECT_GT(world().find("foe/surprised")->transform.forward().x, 0.99f);
        icons->setCharacterStateIcon("Surprised");  // the same again: its time goes on
        seconds(0.5f);
        EXPECT_FALSE(isShown("foe/surprised"));
        EXPECT_EQ(icons->currentCharacterStateName, "");

        icons->setCharacterStateIcon("Wonder");
        icons->disableCharacterStateIcon();
        icons->checkCharacterStateIconForViewChange();
        EXPECT_FALSE(isShown("foe/wonder"));

        icons->setCharacterStateIcon("Surprised");
        icons->statesEnabled = false;  // no more of them, but this one ends
        seconds(1.1f);
        EXPECT_FALSE(isShown("foe/surprised"));
    });
}

TEST_F(hudTests, aPlayersOwnIconMovesToTheScreenWithTheView) {
    loadScene(findOrListScene("playground"));
    frames(5);
    const auto body = world().find("players/Player 1/body")->get<playerController>();
    const auto rig = body->object().get<playerComponentsManager>()->getPlayerCamera();
    const auto icons = build(
            R"({ "name": "state", "characterStateIconSystem": { "characterStateInfoList": [ { "Name": "Wet", "stateIcon": "above", "firstPersonIcon": "onScreen" } ] },
        "children": [ { "name": "above", "active": false }, { "name": "onScreen", "active": false } ] })")
                               ->get<characterStateIconSystem>();
    icons->playerControllerManager = body;
    rig->characterStateIconManager = icons;
    icons->setCharacterStateIcon("Wet");
    for (const bool firstPerson : {false, true, false}) {
        if (rig->firstPersonActive != firstPerson) rig->changeCameraToThirdOrFirstView();
        EXPECT_EQ(rig->firstPersonActive, firstPerson);
        EXPECT_EQ(isShown("state/onScreen"), firstPerson);
        EXPECT_EQ(isShown("state/above"), !firstPerson);
    }
}

TEST_F(hudTests, itCanBeReadOnSmallScreensAndInHalfOfOne) {
    for (const auto& [width, height] : {std::pair{800, 480}, {1280, 720}, {3840, 2160}})
        for (const char* name : {"playground", "playgroundForTwo"}) {
            setScreenSize(width, height);
            loadScene(findOrListScene(name));
            frames(3);
            const auto players = world().all<playerHUDManager>();
            EXPECT_EQ(players.size(), name == std::string("playground") ? 1u : 2u);
            for (const auto& hud : players) {
                const auto amount = hud->object().getBelow<uiText>();
                EXPECT_EQ(amount->text(), "100");
                EXPECT_GT(amount->fontSize * hud->object().get<canvas>()->scale(), height / 51.f) << name << " at " << height;
            }
        }
}
