#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerSphereModeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "input/inputManager.h"
#include "input/touch/touchButtonListener.h"
#include "input/touch/touchJoystick.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotElement.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/textLines.h"
#include "platform/graphics/worldText.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/mapSystem.h"

/// The playground, played with the controls on the screen.
class touchPlay : public testScene {
protected:
    scriptedInput hands;

    void start(bool useTouchControls = false, const char* scene = "playground") {
        setScreenSize(1280, 720);
        loadScene(findOrListScene(scene));
        frames(1);
        world().first<gameManager>()->useTouchControls = useTouchControls;
        seconds(1);
    }

    static ref<sceneObject> player(const std::string& part) { return world().find("players/Player 1/" + part); }

    static vector3 body() { return player("body")->transform.position(); }
};

TEST_F(touchPlay, byFingers) {
    hands.setTouchPlatform(true);
    start();
    EXPECT_TRUE(player("controls/panel")->isActiveInScene() && !world().find("screen/hints")->isActiveInScene());
    const vector3 before = body();
    hands.placeFinger({200, 200}, 0);  // the left thumb walks …
    frames(1);
    hands.placeFinger({200, 300}, 0);
    hands.placeFinger({760, 400}, 1);  // … and the right one looks around
    seconds(1);
    EXPECT_GT(body().z, before.z + 1);
    const float heading = toEuler(player("rig")->transform.rotation()).y;
    for (int i = 1; i <= 10; ++i) {
        hands.placeFinger({760.f + i * 10, 400}, 1);
        frames(1);
    }
    frames(5);
    EXPECT_NEAR(deltaAngle(heading, toEuler(player("rig")->transform.rotation()).y), 100 / 18.f * 5, 3);
    hands.liftFinger(0);
    hands.liftFinger(1);
    seconds(1);
    const vector3 stood = body();
    seconds(0.5f);
    EXPECT_NEAR(distance(body(), stood), 0, 0.02f);

    player("body")->transform.setPosition(world().find("lamps/switch")->transform.pointToWorld({0, -1.1f, 0.7f}));
    seconds(0.3f);
    const auto light = world().find("lamps/left/light");
    const bool lit = light->isActive();
    const vector3 use = player("controls/panel/actions/Use")->transform.position();
    hands.placeFinger({use.x, use.y}, 4);
    seconds(0.2f);
    hands.liftFinger(4);
    seconds(0.2f);
    EXPECT_NE(light->isActive(), lit);
}

/// It went by the signs of the stick's axes: ahead and aside. In the air it went no farther than the thumb was pushed.
TEST_F(touchPlay, aRollGoesWhereTheThumbPoints) {
    for (const std::string how : {"seen from outside", "before his eyes", "in the air"}) {
        SCOPED_TRACE(how);
        world().clear(true);
        hands.setTouchPlatform(true);
        start();
        const vector3 roll = player("controls/panel/actions/Dash")->transform.position(),
                      jump = player("controls/panel/actions/Jump")->transform.position();
        if (how == "before his eyes") player("rig")->get<playerCamera>()->changeCameraToThirdOrFirstView(true), seconds(1);
        if (how == "in the air") hands.placeFinger({jump.x, jump.y}, 1), frames(4), hands.liftFinger(1), frames(8);
        const vector3 before = body();
        hands.placeFinger({200, 200}, 0), frames(1), hands.placeFinger({201, 220}, 0), frames(2);
        hands.placeFinger({roll.x, roll.y}, 1), seconds(0.4f);
        const vector3 way = projectOnPlane(body() - before, vector3::up);
        EXPECT_LT(angleBetween(way, vector3::forward), 10);
        EXPECT_GT(length(way), how == "in the air" ? 2.5f : 1.f);
        hands.liftFinger(0), hands.liftFinger(1);
    }
}

TEST_F(touchPlay, lockedOnAnUnhurriedSwipeLeadsToTheNextFoe) {
    hands.setTouchPlatform(true);
    start(false, "arena");
    player("body")->transform.setPosition({0, 0.1f, 22});
    build(R"([ { "template": "npc/asleep", "localPosition": [-1.5, 0.05, 27] }, { "template": "npc/asleep", "localPosition": [1.5, 0.05, 27] } ])"),
            seconds(1);
    const vector3 lock = player("controls/panel/actions/Lock On")->transform.position();
    hands.placeFinger({lock.x, lock.y}, 1), frames(5), hands.liftFinger(1), seconds(0.5f);
    const auto first = player("rig")->get<playerCamera>()->targetToLook;
    ASSERT_TRUE(first);
    for (float way = 0; way <= 100; way += 8) hands.placeFinger({760 - std::copysign(way, first->position().x), 440}, 1), frames(1);
    const auto next = player("rig")->get<playerCamera>()->targetToLook;
    EXPECT_TRUE(next && next->position().x * first->position().x < 0);
}

TEST_F(touchPlay, aQuickSwipeFromTheWheelBringsTheNextPower) {
    hands.setTouchPlatform(true);
    start();
    player("body")->get<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    const vector3 wheel = player("controls/panel/actions/holdForWheel")->transform.position();
    const auto swipe = [&](float way) {
        for (int i = 0; i < 6; ++i) hands.placeFinger({wheel.x + way * i / 5, wheel.y}, 1), frames(1);
        hands.liftFinger(1), seconds(1);
        return player("body")->get<otherPowers>()->currentPowerName;
    };
    EXPECT_EQ(swipe(-120), "Swarm");
    EXPECT_EQ(swipe(120), "Bolt");
    EXPECT_EQ(swipe(-20), "Bolt");
}

TEST_F(touchPlay, eachWayToFightIsChosenInOneGoWhateverIsInTheHands) {
    hands.setTouchPlatform(true);
    start();
    const auto modes = player("body")->get<playerStatesManager>();
    const auto guns = player("body")->get<playerWeaponsManager>();
    for (const auto& [way, mode] : {std::pair{"powers", "Powers"}, {"weapons", "Weapons"}, {"weapons", "Weapons"}, {"spells", "Magic"},
                 {"weapons", "Weapons"}, {"fists", "Close Combat"}}) {
        player("pockets")->get<inventoryManager>()->openOrCloseInventory(true), frames(5);
        player("pockets/panel/acts/fighting")->get<uiButton>()->click(), frames(5);
        player(std::string("pockets/panel/ways/") + way)->get<uiButton>()->click(), seconds(2);
        EXPECT_EQ(modes->currentPlayersModeName, mode);
        EXPECT_FALSE(guns->isUsingWeapons() || player("pockets/panel")->isActiveInScene() || player("pockets/panel/ways")->isActive());
        if (modes->currentPlayersModeName != "Weapons") continue;
        guns->inputDrawWeapon(), seconds(2);
        EXPECT_TRUE(guns->isUsingWeapons());
    }
}

TEST_F(touchPlay, timeIsSlowedDownByAnAbility) {
    hands.setTouchPlatform(true);
    for (const char* scene : {"playground", "arena", "valley", "island"}) {
        start(false, scene);
        ASSERT_TRUE(player("body")->get<playerAbilitiesSystem>()->chooseToUse("Slow Motion"));
        const vector3 ability = player("controls/panel/actions/Ability")->transform.position();
        for (const bool slow : {true, false}) {
            hands.placeFinger({ability.x, ability.y}), frames(5), hands.liftFinger(), frames(5);
            EXPECT_EQ(gameTime().scale < 1, slow) << scene;
        }
    }
}

TEST_F(touchPlay, theButtonLightsUpForABladeInReachToo) {
    hands.setTouchPlatform(true);
    start();
    const auto light = player("controls/panel/actions/Use/face/ready");
    seconds(0.5f);
    EXPECT_FALSE(light->isActiveInScene());
    const auto blade = build(R"({ "template": "blades/sword" })");
    blade->transform.setPosition(player("body")->transform.pointToWorld({0, 0.3f, 0.7f}));
    seconds(1);
    EXPECT_TRUE(light->isActiveInScene());
    const vector3 use = player("controls/panel/actions/Use")->transform.position();
    hands.placeFinger({use.x, use.y}, 1), seconds(0.2f), hands.liftFinger(1), seconds(1);
    EXPECT_FALSE(light->isActiveInScene());
    EXPECT_FALSE(player("controls/panel/menus/Scanner")->isActive()) << "no visor with a blade in the hand";
    player("body")->get<meleeWeaponsGrabbedManager>()->drawOrKeepMeleeWeaponWithoutCheckingInputActive(), seconds(1.5f);
    EXPECT_TRUE(player("controls/panel/menus/Scanner")->isActive());
}

TEST_F(touchPlay, whoLeavesWhatHeSteeredCanStillUseThings) {
    hands.setTouchPlatform(true);
    start();
    const auto ball = player("body")->get<playerSphereModeSystem>();
    ball->setSphereModeActiveState(true), seconds(2);
    const auto use = player("controls/panel/actions/Use");
    hands.placeFinger({use->transform.position().x, use->transform.position().y}, 1), seconds(0.2f), hands.liftFinger(1), seconds(2);
    EXPECT_TRUE(!ball->usingSphereMode && use->isActiveInScene());
}

TEST_F(touchPlay, aTapOnTheLabelUsesTheThingASwipeFromThereDoesNot) {
    hands.setTouchPlatform(true);
    start();
    player("body")->transform.setPosition(world().find("lamps/switch")->transform.pointToWorld({0, -1.1f, 0.7f})), seconds(0.5f);
    const auto light = world().find("lamps/left/light");
    const bool lit = light->isActive();
    const auto label = player("controls/panel/actions/label")->get<uiRect>();
    EXPECT_GE(label->height(), 88);
    const auto touch = [&](float way) {
        const vector2 at{label->position().x, label->position().y};
        for (int i = 0; i <= 5; ++i) hands.placeFinger({at.x + way * i / 5, at.y}), frames(1);
        hands.liftFinger(), seconds(0.5f);
        return light->isActive();
    };
    EXPECT_NE(touch(0), lit);
    EXPECT_NE(touch(40), lit);
    for (int i = 0; i <= 10; ++i) hands.placeFinger({760.f - i * 10, 400}), frames(1);  // it goes to the right, where the buttons are
    hands.liftFinger(), seconds(0.5f);
    EXPECT_EQ(elementsAt({label->position().x, label->position().y}).front(), &label->object());
    EXPECT_EQ(touch(0), lit);
}

TEST_F(touchPlay, aThumbThatHoldsAButtonLooksAroundUntilAnotherOneSwipes) {
    hands.setTouchPlatform(true);
    start();
    const vector3 aim = player("controls/panel/actions/Zoom")->transform.position();
    const auto turned = [&](vector2 from, int finger, float far = 120) {  // pixels to the left
        const float before = toEuler(player("rig")->transform.rotation()).y;
        for (float way = 0; way <= far; way += 10) {
            hands.placeFinger({from.x - way, from.y}, finger);
            frames(1);
        }
        frames(5);
        return deltaAngle(before, toEuler(player("rig")->transform.rotation()).y);
    };
    EXPECT_LT(turned({aim.x, aim.y}, 1), -10);
    EXPECT_LT(turned({860, 400}, 2), -10);
    EXPECT_NEAR(turned({aim.x - 120, aim.y}, 1), 0, 0.5f);
    EXPECT_NEAR(turned({aim.x, aim.y}, 3, 10), 0, 0.1f)
            << "a thumb that only presses rolls by as much, and would turn the view before the shot";
}

TEST_F(touchPlay, nothingCoversButtonsAndSlots) {
    hands.setTouchPlatform(true);
    start();
    std::vector<ref<sceneObject>> places;
    for (const auto& button : player("controls/panel")->allBelow<touchButtonListener>()) places.push_back(&button->object());
    for (const auto& slot : player("controls/quickSlots")->allBelow<inventoryQuickAccessSlotElement>()) places.push_back(&slot->object());
    EXPECT_GT(places.size(), 25u);
    for (const auto& place : places) {
        const vector3 middle = place->transform.position();
        const auto there = elementsAt({middle.x, middle.y});
        EXPECT_TRUE(!there.empty() && (there.front() == place || there.front()->parent() == place))
                << place->path() << (there.empty() ? "" : " lies below " + there.front()->path());
    }
}

/// 9 mm on a phone of 6 inches, whose height is 75.
TEST_F(touchPlay, buttonsAreLargeEnoughForAThumbAlsoForTwo) {
    hands.setTouchPlatform(true);
    const auto checkBelow = [](const std::string& part) {
        int found = 0;
        const auto check = [&](const ref<sceneObject>& button) {
            const auto rect = button->get<uiRect>();
            const float scale = rect->canvas() ? rect->canvas()->scale() * button->parent()->parent()->transform.localScale().y : 0;
            EXPECT_GE(rect->height() * scale, 86) << button->path();
            ++found;
        };
        for (const auto& button : player(part)->allBelow<uiButton>()) check(&button->object());
        for (const auto& button : player(part)->allBelow<touchButtonListener>())
            if (!button->object().get<touchJoystick>()) check(&button->object());
        EXPECT_GT(found, 4) << part;
    };
    for (const char* scene : {"playground", "playgroundForTwo"}) {
        SCOPED_TRACE(scene);
        start(false, scene);
        checkBelow("controls/panel");
        player("menus")->get<menuPause>()->pauseGame(), frames(2);
        checkBelow("menus/pause/menu");
    }
    for (const char* scene : {"playground", "playgroundForTwo"}) {
        SCOPED_TRACE(scene);
        start(false, scene);
        player("pockets")->get<inventoryManager>()->openOrCloseInventory(true), frames(2);
        checkBelow("pockets/panel/acts");
    }
    for (const char* scene : {"playground", "arenaForTwo"}) {
        start(false, scene);
        for (const auto& slot : player("controls/quickSlots")->allBelow<inventoryQuickAccessSlotElement>())
            EXPECT_GE(std::min(slot->object().get<uiRect>()->width(), slot->object().get<uiRect>()->height())
                            * slot->object().transform.worldScale().y,
                    86)
                    << scene;
    }
}

/// The others see nothing meanwhile, so nothing happens to them.
TEST_F(touchPlay, aMenuTakesTheWholeOfASplitScreen) {
    hands.setTouchPlatform(true);
    start(false, "arenaForTwo");
    const auto task = world().find("story/screen")->get<canvas>();
    const auto menus = player("menus")->get<menuPause>();
    const auto lies = [&](bool whole) {
        return gameTime().scale == (whole ? 0 : 1) && task->isEnabled() == !whole
                && menus->mainCanvasCamera->viewport.height == (whole ? 1 : 0.5f)
                && player("controls/quickSlots")->isActiveInScene() == !whole;
    };
    EXPECT_TRUE(lies(false));
    player("pockets")->get<inventoryManager>()->openOrCloseInventory(true), frames(2);
    EXPECT_TRUE(lies(true));
    player("pockets")->get<inventoryManager>()->openOrCloseInventory(false), frames(2);
    EXPECT_TRUE(lies(false));
    menus->openOrCloseIngameMenu("Player Weapons Manager", true, nullptr, false, true), frames(2);
    EXPECT_TRUE(task->isEnabled() && gameTime().scale == 1) << "he fits his weapon, which comes before his eyes";
    menus->openOrCloseIngameMenu("Player Weapons Manager", false, nullptr, false, true), frames(2);
    menus->setPauseScreenWithoutPausingGameState(true), frames(2);  // at the end of the game, say
    EXPECT_TRUE(task->isEnabled() && gameTime().scale == 1);
    menus->setPauseScreenWithoutPausingGameState(false);
    world().find("players/Player 2/menus")->get<menuPause>()->pauseGame(), frames(2);
    EXPECT_TRUE(menus->mainCanvasCamera->viewport.height == 0.5f && player("menus/pause/byAnother")->isActiveInScene())
            << "what another one says is in his half";
}

/// His half has no room for entries as high as a thumb.
TEST_F(touchPlay, theOtherOnesGamepadHasMenusOfItsOwn) {
    hands.setTouchPlatform(true);
    hands.connectGamepad();
    start(false, "arenaForTwo");
    const auto menus = world().find("players/Player 2/menus")->get<menuPause>();
    hands.tap(gamepadButton(1, 7)), frames(5);
    ASSERT_TRUE(menus->gamePaused);
    EXPECT_LT(menus->object().transform.find("pause/menu/entries/resume")->object().get<uiRect>()->height(), 60);
    hands.tap(gamepadButton(1, 1)), frames(5);
    EXPECT_FALSE(menus->gamePaused) << "B leaves them";
}

TEST_F(touchPlay, whoTalksOrLooksCloselyHasOnlyTheButtonsForIt) {
    hands.setTouchPlatform(true);
    start(false, "valley");
    const auto tap = [&](const std::string& part) {
        const auto rect = player(part)->get<uiRect>();
        hands.placeFinger({rect->position().x + (0.5f - rect->pivot().x) * rect->width(),
                rect->position().y + (0.5f - rect->pivot().y) * rect->height()}),
                seconds(0.2f), hands.liftFinger(), seconds(1);
    };
    const auto use = player("controls/panel/actions/Use"), put = player("controls/panel/examining/Put Back");
    player("body")->transform.setPosition({1.7f, 0.05f, 12.4f}), seconds(0.5f);
    tap("controls/panel/actions/Use");
    EXPECT_TRUE(player("talk/panel")->isActiveInScene() && !player("controls/panel")->isActiveInScene());
    tap("talk/panel/answers/view/content/answer(Clone)"), tap("talk/panel/close");
    EXPECT_TRUE(use->isActiveInScene() && !put->isActiveInScene());

    player("body")->transform.setPosition({3.4f, 0.05f, 309}), seconds(0.5f);
    tap("controls/panel/actions/Use");
    EXPECT_TRUE(!use->isActiveInScene() && put->isActiveInScene());
    tap("controls/panel/examining/Put Back");
    EXPECT_TRUE(player("controls/panel/actions/Use/face/ready")->isActiveInScene() && !put->isActiveInScene())
            << "it can be taken up again";
}

TEST_F(touchPlay, twoFingersBringTheMapCloserWhereItIs) {
    hands.setTouchPlatform(true);
    start();
    const auto map = player("menus")->get<mapSystem>();
    map->openOrCloseMap(true), seconds(1);
    const float size = map->currentCameraSize;
    const vector3 place = map->mapCamera->transform.position();
    for (float way = 0; way < 100; way += 10) hands.placeFinger({450 - way, 350}, 0), hands.placeFinger({550 + way, 350}, 1), frames(1);
    EXPECT_LT(map->currentCameraSize, size * 0.9f);
    EXPECT_NEAR(distance(map->mapCamera->transform.position(), place), 0, 0.1f);
}

/// Its sign is as wide as a sixth of a fingertip.
TEST_F(touchPlay, aThumbBesideAPlaceOnTheMapMeansIt) {
    hands.setTouchPlatform(true);
    start();
    const auto map = player("menus")->get<mapSystem>();
    map->openOrCloseMap(true), seconds(2);
    const vector3 plaza = firstNamed(map->mapObjects, "Plaza", &mapSystem::mapObjectInfo::name)->mapIcon->position();
    const vector3 seen = map->mapCamera->transform.position();
    hands.placeFinger({plaza.x + 25, plaza.y}), frames(2), hands.placeFinger({plaza.x + 40, plaza.y - 12}), frames(2);
    EXPECT_EQ(map->mapObjectNameField->text(), "Plaza");
    EXPECT_EQ(map->mapCamera->transform.position(), seen) << "it rolls as it taps";
}

TEST_F(touchPlay, whatOneHoldsIsReadBesideTheMapAndTheTask) {
    hands.setTouchPlatform(true);
    start();
    std::vector<ref<uiRect>> parts;
    for (const auto& part : player("")->allBelow<uiRect>(true))
        for (const char* end : {"hud/weapon", "hud/objective", "content/window", "menus/Scanner", "actions/Draw Weapon"})
            if (part->object().path().ends_with(end)) part->object().setActive(true), parts.push_back(part);
    ASSERT_EQ(parts.size(), 5u);
    frames(2);
    for (float x = 0; x < 1280; x += 8)
        for (float y = 0; y < 720; y += 8)
            ASSERT_LE(std::ranges::count_if(parts, [&](const auto& part) { return part->contains({x, y}); }), 1) << x << " " << y;
}

TEST_F(touchPlay, isTheFirstOnesOfTwo) {
    hands.setTouchPlatform(true);
    start(false, "playgroundForTwo");
    EXPECT_FALSE(world().find("screen/keys")->isActiveInScene()) << "he has none";
    const vector3 before = body();
    hands.placeFinger({200, 200});
    frames(1);
    hands.placeFinger({200, 300});
    seconds(1);
    EXPECT_GT(body().z, before.z + 1);
}

/// Who is led by the game had his controls over those of the other one.
TEST_F(touchPlay, isThatOfWhomeverOnePlays) {
    hands.setTouchPlatform(true);
    setScreenSize(1280, 720);
    build(R"([ { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } }, { "template": "input/actions" }, { "template": "managers/game" },
        { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "setCurrentCharacterToControlAndAIAtStart": true }, "children": [
          { "name": "one", "template": "character" }, { "name": "two", "template": "character", "localPosition": [4, 0, 0] } ] } ])");
    seconds(1);
    for (const char* played : {"Player 1", "Player 2", "Player 1"}) {
        world().first<playerCharactersManager>()->setAsCurrentCharacterToControlByName(played);
        seconds(1);
        const auto place = [&] { return world().find("players/" + std::string(played) + "/body")->transform.position(); };
        const vector3 before = place();
        hands.placeFinger({200, 200}), frames(1), hands.placeFinger({200, 300}), seconds(1), hands.liftFinger();
        EXPECT_GT(distance(place(), before), 1) << played;
        const vector3 jump = world().find("players/" + std::string(played) + "/controls/panel/actions/Jump")->transform.position();
        hands.placeFinger({jump.x, jump.y}), seconds(0.2f), hands.liftFinger();
        EXPECT_GT(place().y, before.y + 0.3f) << played;
        seconds(1);
        const auto menus = world().find("players/" + std::string(played) + "/menus")->get<menuPause>();
        menus->inputPauseGame(), frames(3);
        EXPECT_FALSE(world().find("players/" + std::string(played) + "/controls/panel")->isActiveInScene()) << "over the pause menu";
        menus->inputPauseGame(), frames(3);
    }
}

TEST_F(touchPlay, menusOfASplitScreenAreReached) {
    hands.setTouchPlatform(true);
    start(false, "playgroundForTwo");
    const auto tap = [&](const std::string& part) {
        const vector3 place = player(part)->transform.position();
        hands.placeFinger({place.x, place.y}), seconds(0.1f), hands.liftFinger(), seconds(0.5f);
    };
    const auto menus = player("menus")->get<menuPause>();
    tap("controls/panel/menus/Pause");
    EXPECT_TRUE(menus->gamePaused && !player("controls/panel")->isActiveInScene());
    tap("menus/pause/menu/entries/moveControls");
    EXPECT_TRUE(player("controls/panel")->isActiveInScene());
    tap("menus/pause/editor/done");
    tap("menus/pause/menu/entries/resume");
    EXPECT_TRUE(!menus->gamePaused && player("controls/panel")->isActiveInScene());
    player("body")->get<health>()->killByButton(), seconds(5);
    tap("menus/death/entries/goOn");
    seconds(3);
    EXPECT_TRUE(!menus->dead && player("controls/panel")->isActiveInScene());
}

/// His buttons and his bar lay over what he worked on, and over the question that he is asked.
TEST_F(touchPlay, nothingComesBackOverWhatOneStillDoesInASplitScreen) {
    hands.setTouchPlatform(true);
    hands.connectGamepad();
    start(false, "playgroundForTwo");
    const auto bar = player("controls/quickSlots");
    const auto tap = [&](const ref<sceneObject>& button) {
        vector3 at = button->transform.position();
        if (button->getAbove<canvas>()->kind == canvas::kinds::world)
            at = player("rig")->get<playerCamera>()->mainCamera->worldToScreen(at);
        hands.placeFinger({at.x, at.y}), seconds(0.1f), hands.liftFinger(), seconds(1.5f);
    };
    const std::pair<const char*, const char*> things[] = {
            {"padlock/lock", "leave"}, {"computer/desk", "top/screen/wall/locked/keys/last/leave"}};
    for (const auto& [name, leave] : things) {
        SCOPED_TRACE(name);
        const auto thing = world().find("yard/riddles/" + std::string(name));
        const ref<sceneObject> button = &thing->transform.find(leave)->object();
        const vector3 before = thing->transform.pointToWorld({0, 0, -0.9f});
        player("body")->transform.setPose({before.x, 0.05f, before.z}, thing->transform.rotation()), seconds(0.5f);
        tap(player("controls/panel/actions/Use"));
        ASSERT_TRUE(player("body")->get<playerController>()->isUsingDevice());
        for (int i = 0; i < 2; ++i) hands.tap(gamepadButton(1, 7)), seconds(0.3f);  // the other one pauses, and goes on
        EXPECT_FALSE(player("controls/panel/actions")->isActiveInScene());
        tap(button);
        EXPECT_TRUE(!player("body")->get<playerController>()->isUsingDevice() && bar->isActiveInScene());
    }

    const vector3 fire = player("controls/panel/actions/Fire")->transform.position();
    hands.placeFinger({fire.x, fire.y}), frames(5);
    player("body")->get<health>()->killByButton(), seconds(8);
    EXPECT_FALSE(bar->isActiveInScene());
    hands.liftFinger(), tap(player("menus/death/entries/goOn")), seconds(3);
    EXPECT_TRUE(bar->isActiveInScene());
}

TEST_F(touchPlay, theSecondOneHasTheGamepad) {
    hands.setTouchPlatform(true);
    hands.connectGamepad();
    start(false, "playgroundForTwo");
    const auto second = world().find("players/Player 2/body");
    const vector3 before = body(), beside = second->transform.position();
    hands.setAxis("Vertical Y1", 1);
    seconds(1);
    EXPECT_TRUE(distance(body(), before) < 0.05f && second->transform.position().z > beside.z + 1);
    hands.setAxis("Vertical Y1", 0);
    hands.placeFinger({200, 200}), frames(1), hands.placeFinger({200, 300});
    seconds(1);
    EXPECT_GT(body().z, before.z + 1);
}

TEST_F(touchPlay, aThumbThatWaitedOnTheStickWalksOn) {
    hands.setTouchPlatform(true);
    start();
    const auto menus = player("menus")->get<menuPause>();
    hands.placeFinger({200, 200});
    menus->pauseGame(), seconds(0.5f);
    menus->pauseGame(), seconds(0.2f);
    const vector3 before = body();
    hands.placeFinger({200, 300});
    seconds(1);
    EXPECT_GT(body().z, before.z + 1);
    menus->pauseGame(), seconds(0.5f);
    menus->pauseGame(), seconds(0.2f);
    const vector3 again = body();
    seconds(0.5f);
    EXPECT_GT(body().z, again.z + 0.5f) << "it still pushes";
}

TEST_F(touchPlay, byMouseWhenTheSettingAsksForIt) {
    start(true);
    EXPECT_TRUE(player("controls/panel")->isActiveInScene() && !world().find("screen/hints")->isActiveInScene());
    const vector3 before = body();
    hands.placeMouse({200, 200});
    hands.press(keyCode::Mouse0);
    frames(1);
    hands.placeMouse({200, 300});
    seconds(1);
    EXPECT_GT(body().z, before.z + 1);
    world().first<inputManager>()->setKeyboardControls(true);  // while it is held
    seconds(1);
    const vector3 stood = body();
    seconds(0.5f);
    EXPECT_TRUE(distance(body(), stood) < 0.02f && world().find("screen/hints")->isActiveInScene()
            && !player("controls/panel")->isActiveInScene());
}

TEST_F(touchPlay, aimsWithTheMouseInThePauseThoughAGamepadIsPluggedIn) {
    start();
    hands.connectGamepad();
    seconds(1.2f);
    player("menus")->get<menuPause>()->inputPauseGame();
    seconds(1.2f);
    const vector2 before = cursorPositionYDown();
    for (int i = 0; i < 30; ++i) {
        hands.moveMouse({1, 0});
        frames(1, 1 / 60.f);
    }
    EXPECT_NEAR(cursorPositionYDown().x - before.x, 30, 1);
}

TEST_F(touchPlay, noAbilityIsUsedBehindAnOpenMenu) {
    hands.setTouchPlatform(true);
    start();
    const auto chosen = player("body")->get<playerAbilitiesSystem>();
    const vector3 shield = player("abilities/keys/down")->transform.position();
    const auto tap = [&] { hands.placeFinger({shield.x, shield.y}), seconds(0.2f), hands.liftFinger(), seconds(0.5f); };
    const std::string before = chosen->currentAbilityName;
    player("pockets")->get<inventoryManager>()->openOrCloseInventory(true), seconds(0.5f), tap();
    EXPECT_EQ(chosen->currentAbilityName, before);
    player("pockets")->get<inventoryManager>()->openOrCloseInventory(false), seconds(0.5f), tap();
    EXPECT_NE(chosen->currentAbilityName, before);
}

TEST_F(touchPlay, aTapOnALabelTakesOneThing) {
    hands.setTouchPlatform(true);
    start(false, "arena");
    player("body")->transform.setPosition({-3.1f, 0.05f, 3.1f}), seconds(1);  // the bench
    const auto label = player("controls/panel/actions/label");
    ASSERT_GT(label->get<uiRect>()->width(), 50);
    const auto pockets = player("pockets")->get<inventoryManager>();
    const auto carried = [&] { return std::ranges::count_if(pockets->inventoryList, [](const auto& slot) { return slot->amount > 0; }); };
    const auto before = carried();
    hands.placeFinger({label->transform.position().x, label->transform.position().y}), frames(5), hands.liftFinger(), seconds(0.5f);
    EXPECT_EQ(carried(), before + 1);
}

/// Fingers know a key by longer names than hands on a keyboard do.
TEST_F(touchPlay, whatABoardSaysFitsOnIt) {
    hands.setTouchPlatform(true);
    start();
    int boards = 0;
    for (const auto& said : world().all<worldText>()) {
        const auto board = said->object().transform.parent() ? said->object().transform.parent()->object().get<meshRenderer>() : nullptr;
        if (!board || said->object().transform.parent()->object().name.find("keys") != 0) continue;
        textLines lines;
        lines.layOut(said->text(), {&font::named("sans", said->bold), 48});
        EXPECT_LT(lines.size().x * said->size / lines.lineHeight(), board->mesh()->box().halfSize.x * 2) << board->object().path();
        ++boards;
    }
    EXPECT_GT(boards, 5);
}
