#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "blocks/screenPoint.h"
#include "camera/dynamicSplitScreenSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/borrowedPlayer.h"
#include "core/playerCharactersManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "npc/brain/friendListManager.h"
#include "platform/animation/animator.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/renderer.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/storage/preferences.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiText.h"
#include "tests/support/pictureTest.h"
#include "ui/menuPause.h"
#include "weapons/manager/IKWeaponInfo.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/mapSystem.h"

class twoPlayers : public testScene {
protected:
    static float way(const char* player) { return world().find(std::string("players/") + player + "/body")->transform.position().z; }
};

TEST_F(twoPlayers, oneHasTheKeysAndTheOtherTheGamepad) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const float first = way("Player 1"), second = way("Player 2");
    hands.press(keyCode::W);
    seconds(1);
    hands.release(keyCode::W);
    seconds(0.5f);
    EXPECT_GT(way("Player 1"), first + 2);
    EXPECT_NEAR(way("Player 2"), second, 0.01);

    const float there = way("Player 1");
    hands.setAxis("Vertical Y1", 1);
    seconds(1);
    EXPECT_NEAR(way("Player 1"), there, 0.01);
    EXPECT_GT(way("Player 2"), second + 1);
}

/// One of them went through the other's pockets with his next weapon.
TEST_F(twoPlayers, bothMayHaveGamepads) {
    scriptedInput hands;
    hands.connectGamepad(1), hands.connectGamepad(2);
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    world().first<playerCharactersManager>()->toogleUseOnlyKeyboardGamepad("Player 1");
    seconds(0.5f);
    const auto push = [&](const char* axis, float way) { hands.setAxis(axis, way), frames(3), hands.setAxis(axis, 0), seconds(0.5f); };
    const auto chosenBy = [](int pad) { return selectedElement(pad) ? selectedElement(pad)->path() : std::string(); };
    push("DPad X1", -1);
    const std::string first = chosenBy(1);
    EXPECT_TRUE(first.starts_with("players/Player 1/pockets")) << first;
    push("DPad X2", 1);
    EXPECT_EQ(chosenBy(1), first);
    push("DPad X2", -1), push("DPad Y2", 1);
    EXPECT_EQ(chosenBy(1), first);
    EXPECT_TRUE(chosenBy(2).starts_with("players/Player 2/pockets")) << chosenBy(2);
    hands.disconnectGamepad(2), seconds(1.5f);
    EXPECT_EQ(gameTime().scale, 0);
    hands.tap(keyCode::Joystick1Button7), seconds(0.3f);
    EXPECT_EQ(gameTime().scale, 1);
}

/// At home any gamepad presses "Play", and then the second one did nothing.
TEST_F(twoPlayers, whoeverHasTheOnlyGamepadMayTakeUpAnother) {
    for (const auto& [scene, player] : {std::pair{"arena", "Player 1"}, {"arenaForTwo", "Player 2"}}) {
        scriptedInput hands;
        hands.connectGamepad(1), hands.connectGamepad(2);
        loadScene(findOrListScene(scene));
        seconds(0.5f);
        const auto goesOnBy = [&](const char* axis) {
            const float before = way(player);
            hands.setAxis(axis, 1), seconds(0.6f), hands.setAxis(axis, 0), seconds(0.6f);
            return std::fabs(way(player) - before) > 1;
        };
        hands.tap(keyCode::Joystick1Button0), seconds(1);
        hands.setAxis("Left Trigger 2", 1), seconds(1);
        EXPECT_TRUE(goesOnBy("Vertical Y1")) << "the other one lies on its trigger";
        hands.setAxis("Left Trigger 2", 0);
        for (const auto& [button, axis] :
                {std::pair{keyCode::Joystick2Button0, "Vertical Y2"}, {keyCode::Joystick1Button0, "Vertical Y1"}}) {
            hands.tap(button), seconds(1);
            EXPECT_TRUE(goesOnBy(axis)) << scene;
        }
        hands.disconnectGamepad(1), seconds(1.5f);
        EXPECT_EQ(gameTime().scale, 0) << "his is gone";
        hands.tap(keyCode::Joystick2Button7), seconds(0.3f);
        EXPECT_TRUE(goesOnBy("Vertical Y2")) << scene;
    }
}

/// Who staggers asks for it when he can raise a guard again.
TEST_F(twoPlayers, eachHoldsTheirOwnKey) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto blocks = [](const char* player) {
        return world()
                .find(std::string("players/") + player + "/body")
                ->get<playerInputManager>()
                ->isKeyboardButtonPressed("Fighting", "Block Attack");
    };
    hands.press(keyCode::Mouse1), frames(2);
    EXPECT_TRUE(blocks("Player 1"));
    EXPECT_FALSE(blocks("Player 2"));
    hands.release(keyCode::Mouse1), hands.setAxis("Left Trigger 1", 1), frames(2);
    EXPECT_FALSE(blocks("Player 1"));
    EXPECT_TRUE(blocks("Player 2"));
}

/// As in the playground for one: its racks and ranges are for both.
TEST_F(twoPlayers, bothAreArmedInThePlayground) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto isArmed = [](const char* player) {
        return world().find(std::string("players/") + player + "/body")->get<playerWeaponsManager>()->isPlayerCarringWeapon();
    };
    hands.tap(keyCode::Alpha1), seconds(1), hands.tap(keyCode::Alpha1), seconds(2);  // marked, then drawn
    EXPECT_TRUE(isArmed("Player 1"));
    EXPECT_FALSE(isArmed("Player 2"));
    hands.setAxis("DPad X1", 1), frames(3), hands.setAxis("DPad X1", 0), seconds(2);
    EXPECT_TRUE(isArmed("Player 2"));
}

/// It opens beside the menu, and what he had chosen there led him back at once.
TEST_F(twoPlayers, theSecondOneGoesThroughTheListOfTheMap) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto menus = world().find("players/Player 2/menus");
    const std::string map = "players/Player 2/map/content/";
    menus->get<menuPause>()->openPlayerOpenMenuByName("Map System"), seconds(0.3f);
    menus->get<mapSystem>()->changeMapIndexWindowState(), frames(3);
    ASSERT_EQ(selectedElement(1), world().find(map + "menu/zoom"));
    for (const auto& [axis, way, to] : {std::tuple{"DPad X1", -1.f, "Place"}, {"DPad Y1", 1.f, "Beacon"}, {"DPad Y1", 1.f, "Mark"}}) {
        hands.setAxis(axis, way), frames(3), hands.setAxis(axis, 0), frames(3);
        EXPECT_EQ(selectedElement(1)->path(), map + "kinds/view/content/" + to + "/switch");
    }
}

/// The other one went on at a seventh of his speed, and nothing told him why.
TEST_F(twoPlayers, whoChoosesAtAWheelSlowsNobodyDown) {
    scriptedInput hands;
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto his = [](const char* part) { return world().find(std::string("players/Player 1/") + part); };
    for (const auto& [wheel, mode, key] : {std::tuple{"weaponWheel", "Weapons", keyCode::U}, {"powerWheel", "Powers", keyCode::U},
                 {"abilities", "Powers", keyCode::PageUp}}) {
        his("body")->get<playerStatesManager>()->setPlayerModeByName(mode), seconds(0.5f);
        hands.press(key), seconds(0.5f);
        EXPECT_TRUE(his(wheel)->transform.find("panel")->object().isActiveInScene()) << wheel;
        EXPECT_EQ(gameTime().scale, 1) << wheel;
        hands.release(key), seconds(0.3f);
    }
}

TEST_F(twoPlayers, whoLeavesTheRingLeavesHisPartnerSomebodyToFight) {
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto bodyOf = [](const char* player) -> transform& {
        return world().find(std::string("players/") + player + "/body")->transform;
    };
    const vector3 start = bodyOf("Player 2").position();
    for (const char* player : {"Player 1", "Player 2"}) bodyOf(player).setPosition(world().find("yard/ring/start")->transform.position());
    seconds(0.5f);
    ASSERT_TRUE(world().find("yard/ring/people")->isActive());
    bodyOf("Player 2").setPosition(start);
    seconds(0.5f);
    EXPECT_TRUE(world().find("yard/ring/people")->isActive());
}

/// He stood before its door.
TEST_F(twoPlayers, whoHidesInAClosetIsGoneForHisPartnerToo) {
    scriptedInput hands;
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto body = world().find("players/Player 1/body")->get<playerController>();
    build(R"({ "name": "closet", "template": "playground/camp/closet" })")
            ->transform.setPosition(body->object().transform.position() + vector3{0, 0, 1.2f});
    seconds(0.5f);
    for (const bool isSeen : {false, true}) {
        hands.tap(keyCode::E), seconds(2);
        EXPECT_EQ(body->getGravityCenter()->object().isActiveInScene(), isSeen);
    }
}

TEST_F(twoPlayers, eachAimsInTheMiddleOfTheirOwnHalf) {
    loadScene(findOrListScene("playgroundForTwo"));
    frames(3);
    for (const auto& player : world().first<playerCharactersManager>()->playerList) {
        const auto view = player->playerCameraManager->mainCamera->viewport;
        const vector3 aim = world().find("players/" + player->Name + "/menus/aim")->transform.position();
        EXPECT_NEAR(aim.y, (view.y + view.height / 2) * screenSize().y, 1) << player->Name;
    }
}

TEST_F(twoPlayers, eachSeesTheirOwnKeyOverWhatTheyCanUse) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto thing = build(R"({ "template": "devices/button", "boxCollider": { "size": [9, 3, 9] } })");
    thing->transform.setPosition(world().find("players/Player 1/body")->transform.position() + vector3{1, 1, 2});
    seconds(0.2f);
    for (const auto& [name, key] : {std::pair{"Player 1", "E"}, {"Player 2", "X"}}) {
        const auto devices = world().find(std::string("players/") + name + "/body")->get<usingDevicesSystem>();
        const auto icon = devices->iconButtonRectTransform;
        EXPECT_EQ(devices->iconButton->isActiveInScene() ? devices->keyText->text() : "", key);
        const screenPoint place(thing->transform.pointToWorld({0, 0.3f, 0}), devices->mainCamera, icon->object().getAbove<canvas>());
        EXPECT_TRUE(place.isOnScreen && distance(icon->anchoredPosition(), place.canvasPosition) < 0.5f) << name;
    }
}

/// Beside his own arms he had two more, which ended before his chest with the weapon in their hands; then he had none in his hands.
TEST_F(twoPlayers, whoSeesByHisPartnersEyesSeesTheBodyHoldTheWeapon) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    hands.tap(keyCode::G), seconds(2), hands.tap(keyCode::V), seconds(2);
    const auto body = world().find("players/Player 1/body");
    const auto weapon = body->get<playerWeaponsManager>()->currentIKWeapon;
    ASSERT_TRUE(weapon->carryingWeapon && weapon->firstPersonArms->isActiveInScene());
    const auto sees = [&](const char* player, const ref<renderer>& part) {
        return world()
                .find(std::string("players/") + player + "/body")
                ->get<playerController>()
                ->playerCameraManager->mainCamera->layers.has(part->object().layer());
    };
    for (const auto& part : weapon->mainWeaponMeshTransform->object().allBelow<renderer>(false)) {
        EXPECT_TRUE(sees("Player 1", part));
        EXPECT_EQ(sees("Player 2", part), !part->object().transform.isSameOrBelow(&weapon->firstPersonArms->transform))
                << part->object().path();
    }
    for (const auto& hand : weapon->activeHands())
        EXPECT_LT(distance(hand->handTransform->position(), hand->position->position()), 0.15f) << hand->Name;
}

/// Both may have their pockets open: beside his sword one saw the other's pistol.
TEST_F(twoPlayers, eachSeesOnlyHisOwnThingInHisPockets) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("arenaForTwo"));
    seconds(0.5f);
    hands.tap(keyCode::I), hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(0.5f);
    const auto first = world().find("players/Player 1/pockets")->get<inventoryManager>(),
               second = world().find("players/Player 2/pockets")->get<inventoryManager>();
    ASSERT_TRUE(first->objectInCamera && second->objectInCamera);
    for (const auto& [mine, others] : {std::pair{first, second}, {second, first}})
        EXPECT_GT(distance(mine->inventoryCamera->object().transform.position(), others->objectInCamera->transform.position()),
                mine->inventoryCamera->farthest + 1);
}

TEST_F(twoPlayers, whatIsDraggedAlongABarStaysOnIt) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(1);
    std::vector<std::string> had;
    const auto his = [](const char* player) {
        return world().find(std::string("players/") + player + "/pockets")->get<inventoryQuickAccessSlotsSystem>();
    };
    for (const char* player : {"Player 1", "Player 2"}) his(player)->mainInventoryManager->openOrCloseInventory(true);
    seconds(0.5f);
    for (const char* player : {"Player 1", "Player 2"}) {
        const auto& slots = his(player)->quickAccessSlotInfoList;
        const auto goTo = [&](int slot) {
            const vector3 at = slots[slot]->slot->transform.position();
            hands.placeMouse({at.x, at.y}), seconds(0.3f);
        };
        goTo(1);
        hands.press(keyCode::Mouse0);
        seconds(0.4f);
        goTo(5);
        hands.release(keyCode::Mouse0);
        seconds(0.5f);
        EXPECT_EQ(slots[5]->Name, "Pistol") << player;
    }
}

/// The picture that a player finds themselves in stays the same as the view splits.
TEST_F(twoPlayers, theGardenSplitsWhenTheyPart) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("gardenForTwo"));
    seconds(0.5f);
    const auto split = world().first<dynamicSplitScreenSystem>();
    const auto placeOf = [&](int player) {
        return (player == 1 ? split->camera1 : split->camera2)
                ->worldToViewport((player == 1 ? split->player1 : split->player2)->position());
    };
    EXPECT_FALSE(split->camera2->isEnabled());
    const vector3 together = placeOf(1);
    EXPECT_NEAR(together.x + split->camera1->worldToViewport(split->player2->position()).x, 1, 0.02f);

    hands.press(keyCode::A);
    for (int i = 0; i < 200 && !split->maxDistanceReached; ++i) frames(1);
    const vector3 justSplit = placeOf(1);
    seconds(1);
    hands.release(keyCode::A);
    seconds(0.2f);
    EXPECT_TRUE(split->splitter->isActiveInScene() && split->camera2->isEnabled() && split->camera2->target);
    EXPECT_LT(distance(vector2{justSplit.x, justSplit.y}, vector2{placeOf(1).x, placeOf(1).y}), 0.05f);
    EXPECT_LT(placeOf(1).x, 0.45f);
    EXPECT_GT(placeOf(2).x, 0.55f);

    hands.press(keyCode::D);
    for (int i = 0; i < 300 && split->maxDistanceReached; ++i) frames(1);
    hands.release(keyCode::D);
    EXPECT_FALSE(split->splitter->isActiveInScene() || split->camera2->isEnabled());
}

/// In a view that they share nothing of the other one lies over the menu of who paused.
TEST_F(twoPlayers, whoeverPausesTheGardenSeesHisMenu) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("gardenForTwo"));
    seconds(1.2f);
    const auto isCovered = [](const std::string& player) {
        const auto menus = world().find("players/" + player + "/menus")->get<menuPause>();
        return menus->pauseMenu->isActiveInScene() || menus->blurUIPanel->isActiveInScene()
                || menus->blackBottomImage->object().isActiveInScene();
    };
    for (const auto& [pauser, other, key] :
            {std::tuple{"Player 1", "Player 2", keyCode::Escape}, {"Player 2", "Player 1", keyCode::Joystick1Button7}}) {
        hands.tap(key), frames(20);
        EXPECT_TRUE(world().find(std::string("players/") + pauser + "/menus/pause/menu")->isActiveInScene()) << pauser;
        EXPECT_FALSE(isCovered(other)) << "by " << other;
        hands.tap(key), frames(20);
        EXPECT_EQ(gameTime().scale, 1);
    }
}

TEST_F(twoPlayers, whoeverDiesInTheGardenSeesHisMenuBeforeTheOthersPockets) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("gardenForTwo"));
    seconds(1.2f);
    world().find("players/Player 1/body")->get<health>()->takeConstantDamage(500), seconds(3.5f);
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(0.5f);
    ASSERT_TRUE(world().find("players/Player 2/menus")->get<menuPause>()->playerMenuActive);
    const auto goOn = world().find("players/Player 1/menus/death/entries/goOn");
    const vector3 at = goOn->transform.position();
    EXPECT_TRUE(elementsAt({at.x, at.y}).front()->transform.isSameOrBelow(&goOn->transform));
}

/// What stands over things is placed for one whole picture.
TEST_F(twoPlayers, noIconsLieOverTheGardenAlsoAfterAMenu) {
    scriptedInput hands;
    loadScene(findOrListScene("gardenForTwo"));
    seconds(1.2f);
    const auto icons = world().find("players/Player 1/overTargets/pickups");
    EXPECT_FALSE(icons->isActive());
    hands.tap(keyCode::I), seconds(0.5f);
    hands.tap(keyCode::I), seconds(0.5f);
    EXPECT_FALSE(icons->isActive());
}

/// Hints lie over both halves, and would lie over the map and the pockets, too.
TEST_F(twoPlayers, nobodysHintsLieOverHisMenus) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(1.2f);
    const auto keys = world().find("screen/keys"), buttons = world().find("screen/gamepad");
    EXPECT_TRUE(keys->isActiveInScene() && buttons->isActiveInScene());
    hands.tap(keyCode::M), seconds(0.5f);
    EXPECT_TRUE(!keys->isActiveInScene() && buttons->isActiveInScene());
    hands.tap(keyCode::M), seconds(0.5f);
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(0.5f);
    EXPECT_TRUE(keys->isActiveInScene() && !buttons->isActiveInScene());
}

TEST_F(twoPlayers, aTaskLeavesTheMenusOfItsPlayer) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("valleyForTwo"));
    seconds(1.2f);
    const auto first = world().find("story/screen/task/text"), second = world().find("guideOfSecond/screen/task/text");
    hands.tap(keyCode::M), seconds(0.5f);
    EXPECT_TRUE(!first->isActiveInScene() && second->isActiveInScene());
    hands.tap(keyCode::M), seconds(0.5f);
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(0.5f);
    EXPECT_TRUE(first->isActiveInScene() && !second->isActiveInScene());
}

/// It went to the first one alone, whoever had pulled the lever.
TEST_F(twoPlayers, whatTheyDoTogetherTeachesBoth) {
    for (const auto& [scene, what, call] :
            {std::tuple{"arenaForTwo", "story/lever", "activateDevice"}, {"valleyForTwo", "village/elder/told", "callEvent"}}) {
        loadScene(findOrListScene(scene)), seconds(1);
        world().find(what)->send(call), seconds(0.5f);
        for (const char* player : {"Player 1", "Player 2"})
            EXPECT_EQ(world().find(std::string("players/") + player + "/body")->get<playerExperienceSystem>()->totalExperienceAmount, 25)
                    << player << " in " << scene;
    }
}

/// The second one had no switch for it, and his options still showed the volume from before.
TEST_F(twoPlayers, eitherSwitchesTheMusicForBoth) {
    gamePreferences().removeAll();
    loadScene(findOrListScene("valleyForTwo")), seconds(0.5f);
    for (const auto& [player, plays] : {std::pair{"Player 1", false}, {"Player 2", true}}) {
        const auto menus = world().find(std::string("players/") + player + "/menus")->get<menuPause>();
        menus->pauseGame(), menus->openPauseMenuByName("Options");
        const auto its = world().find(std::string("players/") + player + "/menus/pause/options/entries/music/switch")->get<uiScrollBar>();
        EXPECT_EQ(its->value(), plays ? 0 : 1) << player;
        its->setValue(plays ? 1 : 0);
        EXPECT_EQ(world().find("story/music")->get<soundSource>()->isPlaying(), plays) << player;
        menus->pauseGame(), menus->pauseGame();  // back, and on
    }
    gamePreferences().removeAll();
}

TEST_F(twoPlayers, theSecondOneWaitsForAGamepad) {
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    scriptedInput hands;
    const float first = way("Player 1"), second = way("Player 2");
    hands.press(keyCode::W);
    seconds(1);
    EXPECT_GT(way("Player 1"), first + 2);
    EXPECT_NEAR(way("Player 2"), second, 0.01);
}

/// A keypad has to be pointed at.
TEST_F(twoPlayers, aThingInUseHasAPointerForTheGamepad) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto menus = world().find("players/Player 2/menus")->get<menuPause>();
    menus->hold(menuPause::held::cursor, menus);
    frames(3);
    EXPECT_TRUE(cursorIsVisible());
    const vector2 before = cursorPositionYDown();
    hands.setAxis("Mouse X1", 1);
    seconds(1.5f);
    EXPECT_GT(cursorPositionYDown().x, before.x + 50);
    menus->letGo(menuPause::held::cursor, menus);
    frames(3);
    EXPECT_FALSE(cursorIsVisible());
}

/// While he types there, his friend goes through his pockets by keys or by mouse.
TEST_F(twoPlayers, theKeysOfOneLeaveTheOthersPointerAlone) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const std::string keypad = "yard/riddles/keypad/panel";
    world().find("players/Player 2/body")->transform.setPosition(world().find(keypad)->transform.position() + vector3{0, -1.4f, -1});
    const auto press = [&](keyCode key) { hands.press(key), frames(3), hands.release(key), frames(3); };
    const auto pointsAt = [] { return selectedOrPointedElement(1) ? selectedOrPointedElement(1)->path() : ""; };
    seconds(1), press(keyCode::Joystick1Button2), seconds(1.5f);
    const std::string before = pointsAt();
    ASSERT_THAT(before, testing::StartsWith(keypad));
    press(keyCode::I), seconds(0.5f);
    press(keyCode::DownArrow), press(keyCode::Return);
    EXPECT_EQ(pointsAt(), before);
    hands.placeMouse({853, 396}), frames(3);
    press(keyCode::Joystick1Button0);
    EXPECT_TRUE(world().find("players/Player 1/menus")->get<menuPause>()->playerMenuActive) << "the mouse is on 'Close'";
    hands.setAxis("DPad Y1", 1), frames(3);
    EXPECT_THAT(pointsAt(), testing::StartsWith(keypad));
}

/// Neither his body nor what he carries stands before his own eyes, but his friend sees both.
TEST_F(twoPlayers, whoUsesAThingIsSeenByTheOther) {
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto body = world().find("players/Player 1/body")->get<playerController>();
    const auto figure = &body->getGravityCenter()->object();
    const auto seenBy = [&](const char* player) {
        const auto eyes =
                world().find(std::string("players/") + player + "/body")->get<playerController>()->playerCameraManager->mainCamera;
        int seen = 0;
        for (const auto& its : figure->allBelow<renderer>()) seen += eyes->layers.has(its->object().layer());
        return seen;
    };
    const int whole = seenBy("Player 1");
    ASSERT_GT(whole, 3);
    borrowedPlayer borrowed;
    borrowed.setPlayer(&body->object());
    borrowed.borrow({.hidesBody = true}, body);
    EXPECT_EQ(seenBy("Player 1"), 0);
    EXPECT_EQ(seenBy("Player 2"), whole);
    borrowed.release();
    EXPECT_EQ(seenBy("Player 1"), whole);
}

class arenaForTwo : public twoPlayers {
protected:
    void SetUp() override {
        hands.connectGamepad();
        loadScene(findOrListScene("arenaForTwo"));
        seconds(1);
        first = world().find("players/Player 1/body"), second = world().find("players/Player 2/body");
    }

    void press(keyCode button) {
        hands.press(button), frames(3);
        hands.release(button), frames(3);
    }

    static bool isSelected(const std::string& button) { return selectedElement() && selectedElement()->path().ends_with(button); }

    scriptedInput hands;
    ref<sceneObject> first, second;
};

/// The dead one chooses by gamepad, but not by the stick that he held as he fell;
/// the other one's mouse still turns the view, and strikes press no button.
TEST_F(arenaForTwo, oneGoesOnWhileTheOtherLies) {
    const auto friend_ = world().find("things/friend/body");
    friend_->get<health>()->killByButton();
    hands.setAxis("Vertical Y1", -1);
    second->get<health>()->killByButton();
    seconds(5);
    EXPECT_TRUE(isSelected("Player 2/menus/death/entries/goOn"));
    hands.setAxis("Vertical Y1", 0);
    EXPECT_EQ(currentCursorMode(), cursorMode::locked);
    const rotation view = world().find("players/Player 1/rig")->transform.rotation();
    press(keyCode::Mouse0);
    hands.moveMouse({90, 0});
    seconds(0.5f);
    EXPECT_GT(angleBetween(world().find("players/Player 1/rig")->transform.rotation(), view), 5);
    press(keyCode::DownArrow), press(keyCode::Return);
    EXPECT_TRUE(isSelected("Player 2/menus/death/entries/goOn"));
    press(keyCode::Joystick1Button0);
    seconds(0.5f);
    EXPECT_FALSE(second->get<health>()->dead || selectedElement());
    EXPECT_LT(distance(second->transform.position(), {1.5f, 0, 0}), 0.5f);
    EXPECT_FALSE(friend_->get<health>()->dead);
    EXPECT_LT(distance(friend_->transform.position(), {-1.5f, 0, 0}), 1);
}

/// It would end the game of who lives.
TEST_F(arenaForTwo, theDeadAskBeforeTheyLeaveSomebodyWhoLives) {
    const auto menu = [](const char* who, const char* part) {
        return world().find("players/Player " + std::string(who) + "/menus/" + part);
    };
    const auto leave = [&](const char* who) { menu(who, "death/entries/home")->get<uiButton>()->click(), seconds(0.6f); };
    second->get<health>()->killByButton(), seconds(5);
    first->get<ragdollActivator>()->pushCharacterWithoutForce();  // who is knocked over lives, too
    for (const keyCode back : {keyCode::Joystick1Button0, keyCode::Joystick1Button1}) {
        leave("2");
        EXPECT_TRUE(menu("2", "pause/goHome")->isActiveInScene() && !menu("2", "death")->isActive() && isSelected("goHome/entries/no"));
        press(back), seconds(1.5f);
        EXPECT_TRUE(!menu("2", "pause")->isActive() && menu("2", "death")->isActiveInScene() && selectedElement());
        EXPECT_EQ(gameTime().scale, 1);
    }
    leave("2");
    second->get<ragdollActivator>()->quickGetUp(), frames(3);
    EXPECT_FALSE(menu("2", "pause")->isActive() || menu("2", "death")->isActive()) << "somebody helped him up";
    for (const auto& who : {first, second}) who->get<health>()->killByButton();
    seconds(5);
    leave("2");
    ASSERT_EQ(currentSceneIndex(), findOrListScene("home"));
    EXPECT_TRUE(world().find("menu/first/entries/continue")->isActive()) << "both got up and were saved";
}

/// Those who followed him are gone as he begins again, but not while his partner fights in their camp.
TEST_F(arenaForTwo, whoRanPastTheGuardsDoesNotWakeAmongThem) {
    const auto dieAndGoOn = [&] {
        first->get<health>()->killByButton(), seconds(5);
        world().find("players/Player 1/menus")->get<menuPause>()->goOn(), seconds(1);
        EXPECT_NEAR(first->transform.position().z, 52, 1);
    };
    second->get<health>()->setInvincibleState(true);
    second->transform.setPosition({0, 0.05f, 20}), seconds(0.5f);
    first->transform.setPosition({0, 0.05f, 56}), seconds(0.5f);
    dieAndGoOn();
    EXPECT_TRUE(world().find("campFoes")->isActive());
    second->get<ragdollActivator>()->quickGetUp();
    second->transform.setPosition({0, 0.05f, 60}), seconds(0.5f);
    dieAndGoOn();
    EXPECT_FALSE(world().find("campFoes")->isActive());
}

/// What a ring has kept counts, though his partner still stands in the yard as they leave.
TEST_F(arenaForTwo, whoStaysBehindThrowsNobodyBack) {
    second->transform.setPosition({0, 0.05f, 88}), seconds(2);
    world().find("players/Player 1/menus")->get<menuPause>()->confirmGoToHomeMenu(), seconds(0.5f);
    world().find("menu/first/entries/continue")->get<uiButton>()->click(), seconds(2);
    for (const char* player : {"Player 1", "Player 2"}) EXPECT_NEAR(way(player), 88, 3);
}

TEST_F(arenaForTwo, theFriendRunsAfterWhoGoesOnFarFromAGate) {
    first->transform.setPosition({0, 0.05f, 52}), seconds(1);
    first->transform.setPosition({0, 0.05f, 74}), seconds(0.5f);
    world().find("players/Player 1/menus")->get<menuPause>()->confirmGoToHomeMenu(), seconds(0.5f);
    world().find("menu/first/entries/continue")->get<uiButton>()->click(), seconds(1);
    world().find("marketFoes")->setActive(false), seconds(10);
    EXPECT_LT(distance(world().find("things/friend/body")->transform.position(),
                      world().find("players/Player 1/body")->transform.position()),
            8);
}

TEST_F(arenaForTwo, pocketsCloseBeforeTheEnd) {
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(0.5f);
    const auto menus = world().find("players/Player 2/menus")->get<menuPause>();
    ASSERT_TRUE(menus->playerMenuActive);
    world().find("towerFoes/people/captain/body")->get<health>()->killByButton(), seconds(4);
    EXPECT_FALSE(menus->playerMenuActive);
    EXPECT_TRUE(isSelected("story/screen/end/entries/goOn"));
}

TEST_F(arenaForTwo, bothCountInTheStory) {
    const auto task = [] { return world().find("story/screen/task/text")->get<uiText>()->text; };
    second->transform.setPosition({0, 0.05f, 18});
    seconds(0.5f);
    EXPECT_THAT(task(), testing::HasSubstr("lever"));
    second->transform.setPosition({0, 0.05f, 94});
    seconds(0.5f);
    for (const auto& player : {first, second}) EXPECT_TRUE(player->get<gravitySystem>()->gravityPowerEnabled);
    first->get<health>()->killByButton();
    world().find("towerFoes/people/captain/body")->get<health>()->killByButton();
    seconds(4);
    EXPECT_TRUE(isSelected("story/screen/end/entries/goOn") && !first->get<health>()->dead);
    EXPECT_TRUE(world().find("story/ending")->isActiveInScene()) << "the theme of the end";
    hands.setAxis("DPad Y1", 1), frames(3), hands.setAxis("DPad Y1", 0), frames(3);
    press(keyCode::Joystick1Button0);
    seconds(0.5f);
    EXPECT_THAT(task(), testing::HasSubstr("bench"));
}

TEST_F(arenaForTwo, eachChoosesInHisOwnPockets) {
    const auto chosenBy = [](int hands, const char* player) {
        return selectedElement(hands) && selectedElement(hands)->path().starts_with(player);
    };
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(0.5f);
    press(keyCode::I), seconds(0.5f);
    const auto first = selectedElement(1);
    hands.setAxis("DPad Y1", 1), frames(3), hands.setAxis("DPad Y1", 0), frames(3);
    const auto his = selectedElement(1);
    ASSERT_TRUE(chosenBy(1, "players/Player 2") && his != first);
    press(keyCode::DownArrow);
    ASSERT_TRUE(chosenBy(0, "players/Player 1"));
    const auto mine = selectedElement(0);
    press(keyCode::DownArrow);
    EXPECT_TRUE(chosenBy(0, "players/Player 1") && selectedElement(0) != mine);
    press(keyCode::Mouse0);
    EXPECT_FALSE(selectedElement(0));
    EXPECT_EQ(selectedElement(1), his);
}

/// He came along with the second one, and the first one's list of friends was empty.
TEST_F(arenaForTwo, eachCallsTheFriend) {
    const auto friend_ = world().find("things/friend/body");
    for (const auto& [who, other] : {std::pair{first, second}, {second, first}}) {
        who->transform.setPosition({-8, 0.05f, 6}), other->transform.setPosition({8, 0.05f, -6});
        who->get<friendListManager>()->callToFriends(), seconds(6);
        EXPECT_LT(distance(friend_->transform.position(), who->transform.position()), 6) << who->path();
    }
    second->get<health>()->killByButton(), seconds(1);
    first->get<friendListManager>()->callToFriends(), seconds(10);
    EXPECT_LT(distance(friend_->transform.position(), first->transform.position()), 6) << "away from who has fallen";
    for (const auto& who : {first, second})
        who->get<friendListManager>()->removeAllFriends(), who->get<friendListManager>()->sharesFriends = false;
    first->get<friendListManager>()->addFriend(friend_);
    EXPECT_FALSE(second->get<friendListManager>()->checkIfContains(&friend_->transform)) << "only those who share them";
}

/// Whoever is quicker takes nothing from the other.
TEST_F(arenaForTwo, eachFindsTheSameArms) {
    for (const char* thing : {"sword", "shield", "pistol"}) world().find(std::string("things/") + thing)->setActive(false);
    for (const float x : {3.5f, 4.4f, 5.3f}) {
        second->transform.setPosition({x, 0.05f, 4.6f});
        seconds(0.5f);
        press(keyCode::Joystick1Button2);
        seconds(1);
    }
    const auto& bar = world().find("players/Player 2")->getBelow<inventoryQuickAccessSlotsSystem>()->quickAccessSlotInfoList;
    EXPECT_EQ(std::ranges::count_if(bar, [](const auto& slot) { return slot->slotActive; }), 3);
}

/// Both are told to, and the net above the gate is for who comes too early.
TEST_F(arenaForTwo, whoIsStillInTheMarketFliesToTheTowerToo) {
    first->transform.setPosition({0, 0.05f, 94});
    second->transform.setPosition({8, 0.05f, 76});
    seconds(0.5f);
    world().find("players/Player 2/rig")->get<playerCamera>()->setLookAngleValue({0, -45});
    for (int i = 0; i < 2; ++i) press(keyCode::Joystick1Button4), seconds(1.2f);
    seconds(3);
    EXPECT_GT(second->transform.position().z, 95);
}

TEST_F(arenaForTwo, whoIsStillBelowReadsHowToFly) {
    first->transform.setPosition({0, 26.2f, 105.6f}), seconds(0.5f);
    for (const char* hints : {"keys", "gamepad"})
        EXPECT_THAT(world().find(std::string("story/screen/hints/onFoot/") + hints)->get<uiText>()->text(), testing::HasSubstr("float up"));
}

TEST_F(arenaForTwo, whoRunsOffTheTowersWallComesBackToTheGround) {
    world().find("towerFoes")->setActive(false);
    first->transform.setPosition({0, 0.05f, 96});
    seconds(0.5f);
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.2f);
    seconds(1);
    ASSERT_LT(first->transform.up().z, -0.99f);
    hands.press(keyCode::A), seconds(4), hands.release(keyCode::A);
    seconds(6);
    EXPECT_LT(first->transform.position().y, 0.2f);
    EXPECT_GT(first->transform.up().y, 0.99f);
}

TEST_F(arenaForTwo, eachMenuHidesOnlyTheHintsOfWhoOpenedIt) {
    const auto isShown = [](const char* hints) {
        return world().find(std::string("story/screen/hints/onFoot/") + hints)->isActiveInScene();
    };
    const auto look = [&](bool keys, bool gamepad) {
        seconds(0.2f);
        EXPECT_TRUE(isShown("keys") == keys && isShown("gamepad") == gamepad);
    };
    const auto openPockets = [&] { hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0); };
    look(true, true);
    openPockets(), look(true, false);
    hands.tap(keyCode::Joystick1Button1), look(true, true);
    hands.tap(keyCode::I), look(false, true);
    hands.tap(keyCode::I), look(true, true);
}

TEST_F(arenaForTwo, whoSeesThroughTheirOwnEyesIsSeenByTheOther) {
    hands.tap(keyCode::V);
    seconds(1.5f);
    const auto body = first->get<playerController>()->characterMeshSceneObject;
    const auto sees = [&](const ref<sceneObject>& player) {
        return player->get<playerController>()->playerCameraManager->mainCamera->layers.has(body->layer());
    };
    EXPECT_TRUE(body->isActiveInScene() && sees(second) && !sees(first));
    EXPECT_TRUE(first->get<animator>()->isEnabled());
    hands.tap(keyCode::P);  // a photograph of himself
    frames(10);
    hands.press(keyCode::S), frames(50), hands.release(keyCode::S);
    EXPECT_TRUE(sees(first));
    hands.tap(keyCode::P);
    seconds(2);
    EXPECT_TRUE(body->isActiveInScene() && sees(second) && !sees(first));
    hands.tap(keyCode::V);
    seconds(1.5f);
    EXPECT_TRUE(body->isActiveInScene() && sees(first));
}

/// The body that his partner sees turned first, and he stayed where he was.
TEST_F(arenaForTwo, whoSeesThroughTheirOwnEyesDashesBack) {
    const float from = first->transform.position().z;
    hands.tap(keyCode::V), seconds(1.5f);
    hands.press(keyCode::S), hands.tap(keyCode::Q), seconds(0.3f), hands.release(keyCode::S);
    EXPECT_LT(first->transform.position().z, from - 1);
}

TEST_F(arenaForTwo, aSlideSeenThroughTheirOwnEyesEnds) {
    const auto player = first->get<playerController>();
    hands.tap(keyCode::V);
    seconds(1.5f);
    hands.press(keyCode::W), hands.press(keyCode::LeftShift);
    seconds(0.5f);
    hands.tap(keyCode::C);
    seconds(0.1f);
    ASSERT_TRUE(player->crouchSlidingActive);
    seconds(1.2f);
    EXPECT_FALSE(player->crouchSlidingActive || player->crouching);
}

TEST_F(arenaForTwo, nobodyHurtsTheirPartner) {
    second->transform.setPosition(first->transform.position() + vector3{0, 0, 1.2f});
    const auto states = first->get<playerStatesManager>();
    for (const char* mode : {"Close Combat", "Magic", "Powers", "Push"}) {
        if (std::string_view(mode) != "Push") states->setPlayerModeByName(mode);
        else first->get<otherPowers>()->setCurrentPowerByName(mode);
        for (int i = 0; i < 4; ++i) press(keyCode::Mouse0), seconds(0.7f);
        EXPECT_EQ(second->get<health>()->healthAmount, 100) << mode;
        EXPECT_LT(distance(second->transform.position(), first->transform.position()), 1.3f) << mode;
    }
}

TEST_F(arenaForTwo, aPauseEndsThoughTheGamepadThatBeganItIsGone) {
    press(keyCode::Joystick1Button7);
    hands.tap(keyCode::Escape), frames(3);
    EXPECT_EQ(gameTime().scale, 0);  // whoever paused goes on
    hands.disconnectGamepad(), frames(1);
    hands.tap(keyCode::Escape), frames(3);
    EXPECT_EQ(gameTime().scale, 1);
    const float before = first->transform.position().z;
    hands.press(keyCode::W), seconds(0.5f), hands.release(keyCode::W);
    EXPECT_GT(first->transform.position().z, before + 1);
}

TEST_F(arenaForTwo, aLostGamepadPausesAndTheOtherOneReadsWhy) {
    const auto says = [] { return world().find("players/Player 1/menus/pause/byAnother/text")->get<uiText>()->text(); };
    press(keyCode::Joystick1Button7), frames(3);
    EXPECT_EQ(says(), "Player 2 has paused");
    EXPECT_FALSE(world().find("players/Player 1/menus/pause/menu")->isActiveInScene());
    press(keyCode::Joystick1Button7), frames(3);
    EXPECT_EQ(gameTime().scale, 1);
    first->get<health>()->killByButton(), seconds(5), press(keyCode::Joystick1Button7);
    world().find("players/Player 1/menus")->get<menuPause>()->goOn(), frames(3);
    EXPECT_TRUE(world().find("players/Player 1/menus/pause/byAnother")->isActiveInScene()) << "he gets up while nothing moves";
    press(keyCode::Joystick1Button7), seconds(1);
    hands.disconnectGamepad();
    frames(5);
    EXPECT_EQ(gameTime().scale, 0);
    EXPECT_TRUE(world().find("players/Player 1/menus/pause/byAnother")->isActiveInScene());
    EXPECT_THAT(says(), testing::HasSubstr("Esc"));
    hands.connectGamepad(), frames(5);
    EXPECT_EQ(says(), "Player 2 has paused") << "he can go on by himself";
    hands.disconnectGamepad(), frames(5);
    EXPECT_THAT(says(), testing::HasSubstr("Esc"));
    hands.tap(keyCode::Escape), frames(5);
    EXPECT_EQ(gameTime().scale, 1);
}

TEST_F(arenaForTwo, eachChoosesAtTheirOwnWheel) {
    const auto nameOn = [](const char* who) -> std::string {
        return world().find(std::string("players/") + who + "/abilities/panel/wheel/name")->get<uiText>()->text();
    };
    second->get<playerAbilitiesUISystem>()->selectAbilitySlots(true);
    seconds(0.3f);
    const std::string current = nameOn("Player 2");
    hands.press(keyCode::PageUp);
    frames(5);
    hands.moveMouse({0, -60});
    frames(5);
    EXPECT_NE(nameOn("Player 1"), current);
    EXPECT_EQ(nameOn("Player 2"), current);
    hands.setAxis("DPad X1", 1), frames(3), hands.setAxis("DPad X1", 0), frames(3);
    const std::string wanted = nameOn("Player 2");
    EXPECT_NE(wanted, current);
    hands.release(keyCode::PageUp);
    frames(5);
    EXPECT_EQ(nameOn("Player 2"), wanted);
    EXPECT_TRUE(world().find("players/Player 2/abilities/panel")->isActiveInScene()) << "the other one still chooses";
    const float ground = second->transform.position().y;
    press(keyCode::Joystick1Button0);
    seconds(0.2f);
    EXPECT_NEAR(second->transform.position().y, ground, 0.05f);
    EXPECT_EQ(second->get<playerAbilitiesSystem>()->currentAbilityInfo->Name, wanted);
}

/// It went from place to place, as the direction pad does, and each third push ended beside the one that was meant.
TEST_F(arenaForTwo, aStickPointsAtPlacesOfTheWheel) {
    const auto wheel = second->get<playerAbilitiesUISystem>();
    wheel->selectAbilitySlots(true), wheel->selectAbilitySlots(false);
    EXPECT_GT(std::ranges::count_if(wheel->abilitySlotInfoList, [](const auto& slot) { return slot->slotActive; }), 3);
    for (const auto& slot : std::vector(wheel->abilitySlotInfoList)) {
        if (!slot->slotActive) continue;
        wheel->selectAbilitySlots(true), seconds(0.3f);
        const vector3 way = slot->slot->transform.up();
        for (const float far : {0.6f, 1.f, 0.4f, 0.f})
            hands.setAxis("Horizontal X1", way.x * far), hands.setAxis("Vertical Y1", way.y * far), frames(3);
        press(keyCode::Joystick1Button0), seconds(0.3f);
        EXPECT_EQ(second->get<playerAbilitiesSystem>()->currentAbilityInfo->Name, slot->Name);
    }
}

/// A partner who stands right before one's camera filled half of the screen.
class twoInPicture : public pictureTest {};

TEST_F(twoInPicture, nobodyHidesWhatHisPartnerSees) {
    loadScene(findOrListScene("arenaForTwo"));
    setDrawing(false), seconds(0.5f), setDrawing(true);
    const auto partner = world().find("players/Player 2/body");
    const transform& eye = world().find("players/Player 1/rig/pivot/holder/camera")->transform;
    const auto colorBehind = [&](float far) {
        partner->transform.setPosition(eye.position() + eye.forward() * far - eye.up() * 1.2f);
        frames(1);
        return at(0.5f, 0.75f);
    };
    const auto differ = [](color a, color b) { return std::fabs(a.r - b.r) + std::fabs(a.g - b.g) + std::fabs(a.b - b.b); };
    const color free = colorBehind(-5);
    EXPECT_LT(differ(colorBehind(0.5f), free), 0.12f);
    EXPECT_GT(differ(colorBehind(2), free), 0.2f) << "farther away he is seen";
}
