#include "abilities/hook/grapplingHookSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "save/checkpointElement.h"
#include "save/checkpointSystem.h"
#include "save/levelManagerIngame.h"
#include "save/quickTravelStationSystem.h"
#include "save/saveGameSystem.h"
#include "save/travelStationSystem.h"
#include "save/travelStationUISystem.h"
#include "tests/save/playedWays.h"
#include "ui/menuPause.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/mapSystem.h"
#include <functional>

class ways : public playedWays {
protected:
    void stand(const std::string& where, vector3 beside = {}) {
        const transform& there = world().find(where)->transform;
        gameManager::teleport(player(), there.pointToWorld(beside), there.rotation());
        seconds(0.3f);
    }

    static int apples() { return his<inventoryManager>()->getInventoryObjectAmountByName("Apple"); }

    static vector3 place(const std::string& what) { return world().find(what)->transform.position(); }
};

TEST_F(ways, leadIntoAnotherSceneAndBack) {
    enter("playground");
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 2);
    gameManager::teleport(player(), place("yard/travel/way") + vector3{0, 0.1f, 1.4f}, rotation::fromEuler(vector3{0, 180, 0}));
    hands.press(keyCode::W);
    for (int i = 0; i < 200 && currentSceneIndex() != findOrListScene("island"); ++i) frames(1);
    hands.release(keyCode::W);
    seconds(0.6f);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("island")) << "through the arch";
    EXPECT_LT(distance(player()->transform.position(), place("way/before")), 0.7f);
    EXPECT_EQ(apples(), 2);
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 1);
    world().find("way")->get<levelManagerIngame>()->activateChangeOfLevel();
    seconds(0.6f);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("playground"));
    EXPECT_LT(distance(player()->transform.position(), place("yard/travel/way/before")), 0.7f);
    EXPECT_EQ(apples(), 3);

    his<menuPause>()->restart();  // from the way in, with all that one had then
    seconds(0.6f);
    EXPECT_LT(distance(player()->transform.position(), place("yard/travel/way/before")), 0.7f);
    EXPECT_EQ(apples(), 3);
}

/// Nobody in the garden has a firearm: his were taken from him there.
TEST_F(ways, leadThroughASceneWithoutFirearms) {
    expectLog("no level manager 1 where the player could arrive");
    enter("playground");
    const auto pockets = [] { return his<inventoryManager>(); };
    const auto fitted = [&] {
        return pockets()
                ->weaponsManager->getIKWeaponSystem("Rifle")
                ->mainWeaponAttachmentSystem->attachmentInfoList[0]
                ->attachmentPlaceInfoList[0];
    };
    pockets()->weaponsManager->getIKWeaponSystem("Rifle")->mainWeaponAttachmentSystem->pickupAttachment(fitted()->Name);
    pockets()->dropEquipByName("Pistol", 1, true);  // the second place is empty
    const auto goTo = [&](const char* scene, levelManagerIngame& way) {
        way.sceneNumberToLoad = findOrListScene(scene);
        way.setCurrentPlayerAndActivateChangeOfLevel(player()), seconds(1);
        ASSERT_EQ(currentSceneIndex(), findOrListScene(scene));
    };
    goTo("gardenForTwo", *world().find("yard/travel/way")->get<levelManagerIngame>());
    const auto back = build(
            R"({ "template": "playground/travel/way", "localPosition": [0, 0, 200], "levelManagerIngame": { "levelManagerIDToLoad": 1 } })");
    goTo("playground", *back->get<levelManagerIngame>());
    for (const char* its : {"Rifle", "Bow"}) EXPECT_TRUE(pockets()->checkIfInventoryObjectEquipped(its)) << its;
    EXPECT_EQ(pockets()->mainInventoryQuickAccessSlotsSystem->quickAccessSlotInfoList[2]->Name, "Bow");
    EXPECT_TRUE(fitted()->attachmentEnabled);
}

TEST_F(ways, waitWhenToldToAndEndWithDeath) {
    enter("playground");
    const auto way = world().find("yard/travel/way")->get<levelManagerIngame>();
    way->changeLevelWithDelay = true;
    way->delayToChangeLevel = 1;
    way->setCurrentPlayerAndActivateChangeOfLevel(player());
    seconds(0.5f);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("playground"));
    player()->get<health>()->killByButton();
    seconds(2);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("playground"));
    way->activateChangeOfLevel();
    seconds(2);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("playground")) << "nobody sets out dead";
}

/// Whoever had set out and died goes on where he was, however he comes back.
TEST_F(ways, leadNowhereForTheDead) {
    const auto comeBack = {+[] { his<menuPause>()->restart(); }, +[] { his<menuPause>()->confirmGoToHomeMenu(); }};
    for (const auto& how : comeBack) {
        enter("playground");
        his<inventoryManager>()->tryToPickUpObjectByName("Apple", 2);
        world().find("yard/travel/way")->get<levelManagerIngame>()->setCurrentPlayerAndActivateChangeOfLevel(player());
        seconds(0.6f);
        ASSERT_EQ(currentSceneIndex(), findOrListScene("island"));
        const auto way = world().find("way")->get<levelManagerIngame>();
        way->changeLevelWithDelay = true;
        way->delayToChangeLevel = 1;
        way->setCurrentPlayerAndActivateChangeOfLevel(player());
        seconds(0.2f);
        player()->get<health>()->killByButton();
        seconds(1.5f);
        how();
        seconds(0.6f);
        if (currentSceneIndex() == findOrListScene("home")) world().first<saveGameSystem>()->continueGame(), seconds(0.6f);
        EXPECT_EQ(currentSceneIndex(), findOrListScene("island"));
        EXPECT_LT(distance(player()->transform.position(), place("way/before")), 0.7f);
        EXPECT_EQ(apples(), 2);
    }
}

TEST_F(ways, takeAlongWhateverHeDrives) {
    for (const char* kind : {"car", "bike", "flyer", "hovercraft", "plane", "ball", "board"}) {
        SCOPED_TRACE(kind);
        enter("playground");
        const ref<sceneObject> vehicle = world().copy(templateNamed(std::string("vehicles/") + kind), vector3{0, 1.4f, -14});
        seconds(0.5f);
        const ref<sceneObject> driver = player();
        vehicle->getBelow<IKDrivingSystem>()->setDriverExternally(driver);
        seconds(2);
        ASSERT_TRUE(driver->get<playerController>()->isPlayerDriving());
        world().find("yard/travel/way")
                ->get<levelManagerIngame>()
                ->setCurrentPlayerAndActivateChangeOfLevel(driver->get<playerController>()->getCurrentVehicle());
        seconds(3);
        ASSERT_EQ(currentSceneIndex(), findOrListScene("island"));
        EXPECT_TRUE(world().first<playerCharactersManager>()->getMainPlayerController()->isPlayerDriving());
        EXPECT_EQ(world().all<IKDrivingSystem>().size(), 1u);
    }
}

TEST_F(ways, leadToStationsThatOneHasFound) {
    enter("playground");
    const auto use = [&](const std::string& station) {
        stand(station + "/before");
        world().find(station)->get<travelStationSystem>()->setCurrentPlayer(player());
        return his<travelStationUISystem>();
    };
    const auto names = [&] {
        std::string all;
        for (const auto& panel : his<travelStationUISystem>()->travelStationPanelInfoList)
            all += his<travelStationUISystem>()->currentTravelStationInfoList[panel->travelStationInfoIndex]->Name + " ";
        return all;
    };
    auto menu = use("yard/travel/station");
    menu->openOrCloseTravelStationMenu(true);
    EXPECT_EQ(names(), "Playground ");
    menu->confirmTravelToStationSelected();
    frames(3);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("playground")) << "he is there";
    menu->openOrCloseTravelStationMenu(false);
    world().find("yard/travel/way")->get<levelManagerIngame>()->setCurrentPlayerAndActivateChangeOfLevel(player());
    seconds(0.6f);
    menu = use("station");
    menu->openOrCloseTravelStationMenu(true);
    EXPECT_EQ(names(), "Playground Island ");
    menu->checkPressedButton(menu->travelStationPanelInfoList[0]->panelSceneObject);
    menu->confirmTravelToStationSelected();
    seconds(0.6f);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("playground"));
    EXPECT_LT(distance(player()->transform.position(), place("yard/travel/station/before")), 0.7f);
    EXPECT_EQ(his<travelStationUISystem>()->foundTravelStationInfoList.size(), 2u);
}

TEST_F(ways, leadOverTheMapOntoAWall) {
    enter("playground");
    const auto stone = world().find("yard/travel/wall/stone")->get<quickTravelStationSystem>();
    EXPECT_FALSE(stone->stationActivated);
    stand("yard/travel/wall/stone", {-0.8f, 1, 0});
    gameManager::teleport(player(), place("yard/travel/wall") + vector3{-1.2f, -2.4f, 0}, {});
    seconds(0.5f);
    EXPECT_TRUE(stone->stationActivated) << "he has touched it";
    gameManager::teleport(player(), {0, 0.2f, -9}, {});
    seconds(0.5f);
    stone->travelToThisStation(&player()->transform);
    seconds(1.5f);
    const vector3 up = player()->transform.up();
    EXPECT_LT(up.x, -0.95f) << "the wall is his floor";
    EXPECT_LT(distance(player()->transform.position(), stone->quickTravelTransform->position()), 1);
    EXPECT_TRUE(player()->get<playerController>()->isPlayerOnGround());
}

TEST_F(ways, leadOverTheMapAfterALoad) {
    enter("playground");
    const auto isKnown = [](const char* stone) { return world().find(stone)->get<quickTravelStationSystem>()->stationActivated; };
    stand("yard/travel/stone", {0, 0, 1.1f});
    EXPECT_TRUE(isKnown("yard/travel/stone"));
    gameManager::teleport(player(), {0, 0.2f, -9}, {});
    seconds(1.5f);
    goHomeAndContinue();
    EXPECT_TRUE(isKnown("yard/travel/stone"));
    EXPECT_FALSE(isKnown("yard/travel/wall/stone"));
}

TEST_F(ways, goOnFromACheckpointAfterADeath) {
    enter("playground");
    seconds(1);  // it does not listen before
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 2);
    stand("yard/travel/checkpoints/ring");
    const auto checkpoints = world().first<checkpointSystem>();
    ASSERT_TRUE(checkpoints->thereIsLasCheckpoint());
    checkpoints->deathLoackCheckpointType = checkpointSystem::deathLoadCheckpoint::reloadScene;
    checkpoints->object().setActive(false);  // nobody saves in a fight
    his<inventoryManager>()->removeObjectAmountFromInventoryByName("Apple", 2);
    gameManager::teleport(player(), {0, 0.2f, -9}, {});
    player()->get<health>()->killByButton();
    seconds(2);
    player()->get<ragdollActivator>()->setcheckToGetUpState();
    seconds(0.6f);
    EXPECT_FALSE(player()->get<health>()->dead);
    EXPECT_EQ(apples(), 2);
    EXPECT_LT(distance(player()->transform.position(), place("yard/travel/checkpoints/ring")), 0.5f);

    // Without a saved game he gets up as without a checkpoint.
    seconds(1.5f);
    world().first<checkpointSystem>()->setCurrentCheckpointElement(&world().find("yard/travel/checkpoints/ring")->transform);
    const auto saves = his<saveGameSystem>();
    for (const auto& its : saves->loadFile()) {
        saves->currentButtonIndex = its->saveNumber;
        saves->canDelete = true;
        saves->deleteGame();
    }
    player()->get<health>()->killByButton();
    seconds(2);
    player()->get<ragdollActivator>()->setcheckToGetUpState();
    seconds(8);
    EXPECT_FALSE(player()->get<health>()->dead);

    // As the playground has it, he keeps what he has got since.
    enter("playground");
    seconds(1);
    stand("yard/travel/checkpoints/ring");
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 3);
    gameManager::teleport(player(), {0, 0.2f, -9}, {});
    player()->get<health>()->killByButton();
    seconds(2);
    player()->get<ragdollActivator>()->setcheckToGetUpState();
    seconds(0.5f);
    EXPECT_FALSE(player()->get<health>()->dead);
    EXPECT_EQ(apples(), 3);
    EXPECT_LT(distance(player()->transform.position(), place("yard/travel/checkpoints/ring")), 0.5f);
}

TEST_F(ways, leadBackFromWhereThereIsNoGround) {
    enter("playground");
    seconds(1.2f);
    const vector3 stood = player()->transform.position();
    gameManager::teleport(player(), {0, -200, 0}, {}), seconds(0.5f);
    player()->get<health>()->killByButton(), seconds(2);
    player()->get<ragdollActivator>()->setcheckToGetUpState(), seconds(1);
    EXPECT_FALSE(player()->get<health>()->dead);
    EXPECT_LT(distance(player()->transform.position(), stood), 0.5f);

    // Nor does he fall on for ever where checkpoints bring nobody back.
    stand("yard/travel/checkpoints/ring");
    world().first<checkpointSystem>()->deathLoackCheckpointType = checkpointSystem::deathLoadCheckpoint::none;
    gameManager::teleport(player(), {0, -200, 0}, {}), seconds(0.5f);
    player()->get<health>()->killByButton(), seconds(2);
    player()->get<ragdollActivator>()->setcheckToGetUpState(), seconds(1);
    EXPECT_FALSE(player()->get<health>()->dead);
    EXPECT_GT(player()->transform.position().y, -1);
}

TEST_F(ways, beginAtAPillarThatSaves) {
    enter("playground");
    const std::string pillar = "yard/saveStation";
    stand(pillar, {0, 0.1f, 1.4f});
    player()->transform.lookAt(place(pillar));
    seconds(0.3f);
    const auto station = world().find(pillar)->get<saveGameSystem>();
    const auto menus = his<menuPause>();
    const auto isOpen = [&] { return station->usingSaveStation && world().find(pillar + "/screen/saves")->isActiveInScene(); };
    const auto press = [&](const std::string& what) {
        world().find(pillar + "/screen/saves/" + what)->get<uiButton>()->click(), frames(2);
    };
    hands.tap(keyCode::E), frames(5);
    ASSERT_TRUE(isOpen());
    EXPECT_FALSE(player()->get<playerController>()->canPlayerMove());
    press("list/view/content/Save Game Slot 2");
    press("save");
    EXPECT_TRUE(station->saveGameListElements[1]->infoAdded);
    hands.tap(keyCode::Escape), frames(5);
    EXPECT_TRUE(!isOpen() && !menus->gamePaused && player()->get<playerController>()->canPlayerMove());
    hands.tap(keyCode::E), frames(5);
    ASSERT_TRUE(isOpen()) << "again";
    press("list/view/content/Save Game Slot 2");
    press("load");
    seconds(0.6f);
    EXPECT_LT(distance(player()->transform.position(), place(pillar + "/place")), 0.3f);
    EXPECT_TRUE(player()->get<playerController>()->canPlayerMove());
    seconds(2), hands.tap(keyCode::E), frames(5);  // until then nothing hurts him
    ASSERT_TRUE(world().find(pillar)->get<saveGameSystem>()->usingSaveStation);
    EXPECT_EQ(gameTime().scale, 0) << "whoever looks for a slot is killed by no boar";
    player()->get<health>()->killByButton();
    frames(5);
    EXPECT_TRUE(!world().find(pillar)->get<saveGameSystem>()->usingSaveStation && gameTime().scale == 1);
}

/// Nobody is saved while one of them lies dead. The ring waits, and what it has kept of an older game brings nobody back.
TEST_F(ways, leadIntoNoOtherGame) {
    const auto step = [&](vector3 beside) {
        gameManager::teleport(player("body", 2), place("yard/travel/checkpoints/ring") + beside, {}), seconds(0.5f);
    };
    for (const bool isNew : {false, true}) {
        enter("playgroundForTwo");
        seconds(1.2f);
        if (!isNew) step({});
    }
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 2);
    player()->get<health>()->killByButton();
    seconds(1);
    step({});
    seconds(2);
    EXPECT_FALSE(his<saveGameSystem>()->reloadLastCheckpoint());
    player()->get<ragdollActivator>()->setcheckToGetUpState();
    seconds(7);
    EXPECT_FALSE(player()->get<health>()->dead);
    EXPECT_EQ(apples(), 2);
    step({5, 0, 0}), step({});
    EXPECT_TRUE(world().find("yard/travel/checkpoints/ring")->get<checkpointElement>()->checkpointAlreadyFound);
    EXPECT_EQ(world().first<gameManager>()->savedDates.size(), 1u);
}

/// Whoever begins anew where he arrived has no second game by that, which takes a slot from others.
TEST_F(ways, beginAnewAtTheirEnd) {
    enter("playground");
    world().find("yard/travel/way")->get<levelManagerIngame>()->activateChangeOfLevel(), seconds(0.6f);
    const int arrived = world().first<gameManager>()->lastSaveNumber;
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(his<saveGameSystem>()->saveGameCheckpoint(nullptr, 1, 0, true, false));
        EXPECT_EQ(his<saveGameSystem>()->loadFile().size(), 2u);
        his<menuPause>()->restart(), seconds(0.6f);
        EXPECT_EQ(world().first<gameManager>()->lastSaveNumber, arrived);
    }
    world().first<gameManager>()->playTime = 3600;  // but an hour that he spent there stays
    for (int i = 0; i < 2; ++i)
        his<saveGameSystem>()->saveGameCheckpoint(nullptr, 1, 0, true, false), his<menuPause>()->restart(), seconds(0.6f);
    EXPECT_TRUE(std::ranges::any_of(his<saveGameSystem>()->loadFile(), [](const auto& its) { return its->playTime >= 3600; }));
    EXPECT_EQ(world().first<gameManager>()->lastSaveNumber, arrived);
}

TEST_F(ways, leadOverTheMapFromThePlanetToo) {
    enter("playground");
    const ref<sceneObject> body = player();
    const auto stone = world().find("yard/travel/wall/stone")->get<quickTravelStationSystem>();
    gameManager::teleport(body, place("yard/planet") - vector3::up * 3.2f, rotation::fromEuler(vector3{180, 0, 0}));
    seconds(2);
    ASSERT_LT(body->transform.up().y, -0.9f);
    stone->travelToThisStation(&body->transform);
    seconds(2);
    EXPECT_LT(body->transform.up().x, -0.95f) << "the wall is his floor";
}

/// He arrives on his feet and sees himself. What stands firm stays.
TEST_F(ways, leadOverTheMapWhateverHeDoes) {
    enter("playground");
    const ref<sceneObject> body = player(), stone = world().find("yard/travel/stone"), gun = world().find("yard/roads/turret/body");
    const playerController& he = *body->get<playerController>();
    const auto eyes = partOf(body, &playerComponentsManager::mainPlayerCamera);
    const vector3 itsPlace = gun->transform.position();
    const auto travel = [&, map = his<mapSystem>()] {
        map->openOrCloseMap(true), map->currentQuickTravelStation = stone, map->activateQuickTravel(), seconds(1);
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
            {"a taxi",
                    [&] {
                        gameManager::teleport(body, place("yard/roads/taxi/body") + vector3{0, 0, -2.4f}, {}), frames(5),
                                hands.tap(keyCode::E), seconds(4);
                    }},
            {"a car's door",
                    [&] {
                        gameManager::teleport(body, place("yard/roads/car/body") + vector3{2.5f, 0, -1}, {}), seconds(0.5f),
                                hands.tap(keyCode::E), seconds(0.5f);
                    }},
            {"a bench",
                    [&] {
                        gameManager::teleport(body, {-21.5f, 0.1f, 10}, rotation::fromEuler(0, 180, 0)), seconds(0.5f),
                                hands.tap(keyCode::E), seconds(2.5f);
                    }},
            {"an edge",
                    [&] {
                        gameManager::teleport(body, {-25.5f, 0.1f, 17.2f}, {}), seconds(0.5f), hands.press(keyCode::W), seconds(0.2f),
                                hands.tap(keyCode::Space), seconds(1), hands.release(keyCode::W);
                    }},
            {"a gun", [&] { world().find("yard/roads/turret")->getBelow<IKDrivingSystem>()->setDriverExternally(body), seconds(2); }}};
    const auto isThere = [&] {
        return distance(body->transform.position(), stone->get<quickTravelStationSystem>()->quickTravelTransform->position()) < 1;
    };
    for (const auto& [what, begins] : cases) {
        SCOPED_TRACE(what);
        begins();
        EXPECT_TRUE(he.isActionActive() || he.isPlayerDriving());
        travel();
        const vector3 arrived = body->transform.position();
        EXPECT_TRUE(isThere() && !he.isPlayerDriving());
        hands.press(keyCode::W), seconds(1), hands.release(keyCode::W);
        EXPECT_GT(distance(body->transform.position(), arrived), 1);
    }
    EXPECT_EQ(gun->transform.position(), itsPlace);
    for (const vector3 view : {vector3{35.7f, 0.1f, 35}, vector3{30, 0.1f, 7}}) {  // a room, and a line that he is held on
        gameManager::teleport(body, view, {}), seconds(1);
        EXPECT_TRUE(eyes->cameraCurrentlyLocked);
        travel();
        EXPECT_FALSE(eyes->cameraCurrentlyLocked);
        EXPECT_TRUE(isThere());
    }
    gameManager::teleport(body, {0, 0.1f, -9}, {}), seconds(0.5f);
    hands.press(keyCode::Mouse2), seconds(0.3f);
    EXPECT_TRUE(body->getBelow<grapplingHookSystem>(true)->grapplingHookActive);
    travel();
    EXPECT_TRUE(isThere());
    hands.release(keyCode::Mouse2);
}

TEST_F(ways, leadOverTheMapFromAPlanetWithWhatOneDrives) {
    enter("playground");
    const ref<sceneObject> bike = world().copy(templateNamed("vehicles/bike"), vector3{0, 0.7f, -14});
    seconds(0.5f);
    bike->getBelow<IKDrivingSystem>()->setDriverExternally(player());
    seconds(2);
    const auto stone = world().find("yard/travel/stone")->get<quickTravelStationSystem>();
    transform& ridden = bike->getBelow<vehicleGravityControl>()->object().transform;
    bike->getBelow<vehicleGravityControl>()->setCustomNormal(vector3::down);
    stone->travelToThisStation(&ridden);
    seconds(1);
    EXPECT_GT(ridden.up().y, 0.95f);
    EXPECT_LT(distance(ridden.position(), stone->quickTravelTransform->position()), 1);
}

TEST_F(ways, areOpenToRiders) {
    enter("playground");
    const ref<sceneObject> bike = world().copy(templateNamed("vehicles/bike"), place("yard/travel/way") + vector3{0, 0.7f, 6},
            rotation::fromEuler(vector3{0, 180, 0}));
    seconds(0.5f);
    bike->getBelow<IKDrivingSystem>()->setDriverExternally(player());
    seconds(2);
    hands.press(keyCode::W);
    for (int i = 0; i < 300 && currentSceneIndex() != findOrListScene("island"); ++i) frames(1);
    hands.release(keyCode::W);
    seconds(0.5f);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("island"));
}

/// Two stations in one scene: he has found the first.
TEST_F(ways, tellWhichStationHeHasFound) {
    enter("island");
    using destination = travelStationSystem::travelStationInfo;
    const auto station = world().find("station")->get<travelStationSystem>();
    station->travelStationInfoList = {
            std::make_shared<destination>(destination{"Beach", 8, 2}), std::make_shared<destination>(destination{"Summit", 8, 3})};
    station->setCurrentPlayer(player());
    frames(3);
    EXPECT_EQ(player("news/found/text")->get<uiText>()->text(), "Beach Travel Station Found");
}

TEST_F(ways, takeAlongWhatHeFoundWhileHeWaited) {
    enter("playground");
    const auto way = world().find("yard/travel/way")->get<levelManagerIngame>();
    way->changeLevelWithDelay = true;
    way->delayToChangeLevel = 2;
    way->setCurrentPlayerAndActivateChangeOfLevel(player());
    seconds(0.5f);
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 2);
    player()->get<ragdollActivator>()->pushCharacterWithoutForce();  // who is knocked over sets out all the same
    seconds(2.5f);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("island"));
    EXPECT_EQ(apples(), 2);
}
