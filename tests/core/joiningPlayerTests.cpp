#include "abilities/abilities/playerAbilitiesSystem.h"
#include "blocks/eventMachine.h"
#include "camera/photoModeSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/world/elevatorSystem.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/currencySystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/animation/animator.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/storage/preferences.h"
#include "save/saveGameSystem.h"
#include "tests/support/playerScene.h"
#include "ui/hud/showGameInfoHud.h"
#include "ui/menuPause.h"
#include "ui/targets/playerHealthBarManagementSystem.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/dialog/dialogContentSystem.h"
#include "world/missions/objectiveEventSystem.h"

/// One plays, and a second one joins him. The data has that one, too, or only the first.
class joiningPlayer : public playerScene {
protected:
    void begin(const std::string& kind = "character", bool isInData = false, const std::string& more = R"({ "name": "nothing" })") {
        world().clear(true);
        build(R"([ { "template": "input/actions" }, { "template": "map/plan" }, )" + more + " ]");
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [80, 1, 80] } })");
        const std::string second =
                R"(, { "name": "second", "active": false, "template": ")" + kind + R"(", "layers": ["character/second"] })";
        all = build(R"({ "name": "players", "children": [ { "name": "player", "template": ")" + kind
                + R"(", "localPosition": [0, 0.05, 0] })" + (isInData ? second : "") + R"( ],
            "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player", "newPlayerPositionOffset": [2, 0, 0], "currentNumberOfPlayers": 2,
                "cameraStateNameToUse": "2 Players", "cameraStatesList": [ { "Name": "2 Players", "cameraInfoList": [ { "newY": 0.5, "newH": 0.5 }, { "newH": 0.5 } ] } ])"
                + (isInData ? R"(, "extraCharacterList": ["second"])" : "")
                + R"( }, "gameManager": { "charactersManager": ".", "loadEnabled": true, "slotBySaveStation": 6 } })")
                      ->get<playerCharactersManager>();
        seconds(0.5f);
    }

    void join() {
        all->setNumberOfPlayers(false);
        frames(3);
        ASSERT_EQ(all->playerList.size(), 2u);
    }

    template <class T>
    ref<T> of(int who) const {  // who has been on a ferry hangs on nothing
        const auto& its = *all->playerList.at(who);
        const auto found = its.playerControllerSceneObject->getBelow<T>(true);
        return found ? found : its.playerParentSceneObject->getBelow<T>(true);
    }

    ref<playerCharactersManager> all;
};

TEST_F(joiningPlayer, isFreeWhateverHoldsTheFirstOne) {
    for (const std::string_view what : {"nothing", "menu", "pause", "rides", "runs", "crouches", "crouches below a roof", "is spared"}) {
        SCOPED_TRACE(what);
        begin();
        const auto& first = *all->playerList[0];
        const auto menus = first.pauseManager;
        const auto by = world().create("seat")->add<playerController>();
        if (what == "menu") menus->openOrCloseIngameMenu("Any", true, {}, false, true);
        if (what == "pause") menus->pauseGame();
        if (what == "rides")
            first.playerControllerManager->hold({playerController::held::capsule, playerController::held::gravity,
                                                        playerController::held::bodyInOwnView},
                    by);
        if (what == "runs") first.playerControllerManager->setRunnningState(true);
        if (what.starts_with("crouches")) first.playerControllerManager->crouch();
        if (what == "crouches below a roof") build(R"({ "localPosition": [0, 1.7, 0], "boxCollider": { "size": [2, 1, 2] } })");
        if (what == "is spared") first.playerControllerSceneObject->get<health>()->setInvincibleStateDuration(0.3f);
        frames(3);
        join();
        if (what == "menu") menus->openOrCloseIngameMenu("Any", false, {}, false, true);
        if (what == "pause") menus->pauseGame();
        seconds(0.5f);
        const auto& second = *all->playerList[1];
        EXPECT_TRUE(second.playerCameraManager->cameraCanBeUsedActive());
        EXPECT_TRUE(second.playerControllerManager->canMove);
        EXPECT_FALSE(second.pauseManager->isAnyMenuOpen());
        EXPECT_TRUE(second.playerControllerManager->isMainColliderEnabled());
        EXPECT_TRUE(second.playerControllerManager->getGravityCenter()->object().isActiveInScene());
        EXPECT_GT(second.playerControllerSceneObject->transform.position().y, -0.2f);
        EXPECT_FALSE(second.playerControllerSceneObject->get<health>()->invincible);
        EXPECT_FALSE(second.playerControllerManager->running || second.playerControllerManager->crouching);
        second.playerControllerManager->resetPlayerControllerMovementValues();
        EXPECT_LT(second.playerControllerManager->jumpPower, second.playerControllerManager->sprintJumpPower);
        EXPECT_GT(second.playerControllerManager->capsule->height, 1.7f);
    }
}

/// And the first one goes on with what he does.
TEST_F(joiningPlayer, hasNothingThatTheFirstOneHasByThen) {
    for (const bool isInData : {false, true}) {
        SCOPED_TRACE(isInData);
        begin("playgroundPlayer", isInData);
        build(R"({ "template": "npc/withFists", "localPosition": [0, 0.05, 20] })");
        const auto task = build(
                R"({ "objectiveEventSystem": { "generalObjectiveName": "Lamps", "showObjectiveName": true, "objectiveInfoList": [ { "Name": "one" }, { "Name": "two" } ] } })")
                                  ->get<objectiveEventSystem>();
        seconds(0.5f);
        const auto body = all->playerList[0]->playerControllerSceneObject;
        task->setCurrentPlayer(body);
        task->startObjective();
        of<currencySystem>(0)->increaseTotalMoneyAmount(30);
        of<playerWeaponsManager>(0)->drawOrKeepWeapon(true);
        body->transform.setPose({5, 0.05f, 5}, rotation::fromEuler(0, 90, 0));
        seconds(2);
        ASSERT_TRUE(of<playerWeaponsManager>(0)->isUsingWeapons());
        join();
        seconds(1);
        EXPECT_TRUE(of<playerWeaponsManager>(0)->isUsingWeapons());
        EXPECT_FALSE(of<playerWeaponsManager>(1)->isUsingWeapons());
        EXPECT_EQ(of<currencySystem>(1)->getCurrentMoneyAmount(), of<currencySystem>(0)->getCurrentMoneyAmount() - 30);
        const auto shownTask = [&](int who) {
            return of<showGameInfoHud>(who)->getHudElement("Objective Info", "Objective Info Panel")->isActive();
        };
        EXPECT_TRUE(shownTask(0) && !shownTask(1));
        for (int who : {0, 1}) EXPECT_EQ(of<playerHealthBarManagementSystem>(who)->healthSliderInfoList.size(), 1u);
        const transform& his = all->playerList[1]->playerControllerSceneObject->transform;
        EXPECT_NEAR(distance(his.position(), {7, 0, 5}), 0, 0.2f);
        EXPECT_NEAR(his.eulerAngles().y, 90, 1) << "he looks where the first one looks";
    }
}

TEST_F(joiningPlayer, leavesTheFirstOneWithWhatHeDoes) {
    struct deed {
        const char* name;
        std::function<void()> begins;
        std::function<bool()> goesOn;
    };

    const deed deeds[] = {
            {"rides",
                    [&] {
                        const auto bike =
                                build(R"({ "template": "vehicles/bike", "localPosition": [2, 0.7, 0] })")->getBelow<vehicleHUDManager>();
                        seconds(0.5f), bike->setCurrentPassenger(all->getMainPlayerSceneObject()), bike->activateDevice();
                    },
                    [&] { return all->getMainPlayerController()->isPlayerDriving(); }},
            {"carries",
                    [&] {
                        build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 0.5, 1] })"), seconds(0.5f),
                                hands.tap(keyCode::E);
                    },
                    [&] { return of<grabObjects>(0)->carryingPhysicalObject; }},
            {"aims",
                    [&] {
                        of<playerWeaponsManager>(0)->drawOrKeepWeapon(true), seconds(2),
                                of<playerWeaponsManager>(0)->aimCurrentWeapon(true);
                    },
                    [&] { return of<playerWeaponsManager>(0)->isAimingWeapons(); }},
            {"swims", [&] { build(R"({ "template": "pool", "localPosition": [0, 4, 0] })"); },
                    [&] { return all->getMainPlayerController()->isSwimModeActive(); }},
            {"photographs", [&] { of<photoModeSystem>(0)->setPhotoModeActiveState(true); },
                    [&] { return of<photoModeSystem>(0)->photoModeActive; }},
            {"falls",
                    [&] {
                        all->getMainPlayerSceneObject()->transform.setPosition({0, 60, 0});
                    },
                    [&] { return !all->getMainPlayerController()->isPlayerOnGround(); }}};
    for (const auto& [name, begins, goesOn] : deeds) {
        SCOPED_TRACE(name);
        begin("playgroundPlayer", true);
        begins();
        seconds(1);
        ASSERT_TRUE(goesOn());
        join();
        seconds(0.5f);
        EXPECT_TRUE(goesOn());
        const auto& second = *all->playerList[1];
        const vector3 place = second.playerControllerSceneObject->transform.position(),
                      first = all->getMainPlayerSceneObject()->transform.position();
        EXPECT_LT(distance(vector3{place.x, 0, place.z}, {first.x, 0, first.z}), 5);
        EXPECT_TRUE(place.y > -0.1f && place.y < 5);
        EXPECT_TRUE(second.playerControllerManager->canMove && second.playerCameraManager->cameraCanBeUsedActive());
    }
}

TEST_F(joiningPlayer, findsFirmGroundBesideTheFirstOne) {
    for (const vector3 place : {vector3{39.5f, 0.05f, 0}, vector3{0, 0.05f, 39.5f}, vector3{-39.5f, 0.05f, 0}}) {
        begin();
        all->playerList[0]->playerControllerSceneObject->transform.setPosition(place);
        frames(3);
        join();
        seconds(1);
        EXPECT_GT(all->playerList[1]->playerControllerSceneObject->transform.position().y, -0.1f);
    }
}

/// Whatever all share stays as it is by then.
TEST_F(joiningPlayer, hasAgainWhatWasSavedOfHim) {
    const auto money = [&](int who) { return of<currencySystem>(who); };
    const std::string shared =
            R"({ "name": "talk", "dialogContentSystem": { "dialogContentID": 1, "completeDialogInfoList": [ {}, {}, {} ] } },
        { "name": "errand", "objectiveStationSystem": {}, "objectiveEventSystem": { "missionID": 1, "objectiveInfoList": [ { "Name": "found" }, { "Name": "brought" } ] } })";
    const auto beginErrand = [&](int who) {
        const auto errand = world().find("errand")->get<objectiveEventSystem>();
        errand->setCurrentPlayer(all->playerList[who]->playerControllerSceneObject);
        errand->startObjective();
        return errand;
    };
    begin("playgroundPlayer", false, shared);
    join();
    beginErrand(1);
    money(0)->increaseTotalMoneyAmount(7);
    money(1)->increaseTotalMoneyAmount(30);
    const float first = money(0)->getCurrentMoneyAmount(), second = money(1)->getCurrentMoneyAmount();
    const auto save = [&](int slot) {
        ASSERT_TRUE(all->playerList[0]->mainSaveGameSystem->saveCurrentGame(slot, false, false, -1, -1, false));
    };
    const auto load = [&](int slot) { gamePreferences().set("saveNumber", slot), begin("playgroundPlayer", false, shared); };
    save(0);
    load(0);
    save(1);  // alone
    load(1);
    const auto talk = world().first<dialogContentSystem>();
    talk->setCompleteDialogIndex(2);
    const auto errand = beginErrand(0);
    errand->addSubObjectiveComplete("found");
    join();
    EXPECT_EQ(talk->currentDialogIndex, 2);
    EXPECT_TRUE(errand->isObjectiveInProcess() && errand->objectiveInfoList[0]->subObjectiveComplete);
    EXPECT_EQ(money(0)->getCurrentMoneyAmount(), first);
    EXPECT_EQ(money(1)->getCurrentMoneyAmount(), second);

    load(-1);  // another game
    save(1);
    load(1);
    join();
    EXPECT_EQ(money(1)->getCurrentMoneyAmount(), money(0)->getCurrentMoneyAmount());
}

TEST_F(joiningPlayer, hasWhatTheStoryGaveHimWhileHeSlept) {
    for (const bool isLoaded : {false, true}) {
        SCOPED_TRACE(isLoaded);
        begin("playgroundPlayer", true);
        if (isLoaded) {
            join();
            seconds(0.5f);
            of<inventoryManager>(1)->tryToPickUpObjectByName("Shield", 1);
            ASSERT_TRUE(all->playerList[0]->mainSaveGameSystem->saveCurrentGame(0, false, false, -1, -1, false));
            gamePreferences().set("saveNumber", 0);
            begin("playgroundPlayer", true);
        }
        const auto second = all->extraCharacterList.at(0);
        second->getBelow<inventoryManager>(true)->tryToPickUpObjectByName("Apple", 2);
        second->getBelow<playerAbilitiesSystem>(true)->enableAbilityByName("Hide");
        second->getBelow<gravitySystem>(true)->setGravityPowerEnabledState(true);
        join();
        seconds(1);
        EXPECT_EQ(of<inventoryManager>(1)->getInventoryObjectAmountByName("Apple"), 2);
        EXPECT_EQ(of<inventoryManager>(1)->getInventoryObjectAmountByName("Shield") > 0, isLoaded);
        EXPECT_EQ(of<inventoryManager>(1)->getInventoryObjectAmountByName("Rifle"), 1);
        EXPECT_TRUE(of<playerAbilitiesSystem>(1)->getAbilityByName("Hide")->abilityEnabled);
    }
}

TEST_F(joiningPlayer, hasWhatHeLeftWith) {
    begin("playgroundPlayer");
    join();
    of<currencySystem>(1)->increaseTotalMoneyAmount(30);
    const float his = of<currencySystem>(1)->getCurrentMoneyAmount();
    const auto setNumber = [&](int number) {
        all->currentNumberOfPlayers = number;
        all->setNumberOfPlayers(false);
        seconds(0.5f);
        ASSERT_EQ(all->playerList.size(), static_cast<std::size_t>(number));
    };
    for (const std::string_view how : {"as he stands", "with a weapon", "limp", "on a ferry", "on a lift", "on a lift that sets out later",
                 "as he gets into a car", "as his gravity turns"}) {
        SCOPED_TRACE(how);
        if (how == "with a weapon") of<playerWeaponsManager>(1)->drawOrKeepWeapon(true);
        if (how == "limp") of<ragdollActivator>(1)->pushCharacter({0, 0, 3});
        if (how == "on a ferry") {
            build(R"({ "localPosition": [-20, 0.1, 0], "rigidBody": { "isKinematic": true }, "boxCollider": { "isTrigger": true, "size": [4, 2, 4], "center": [0, 1.1, 0] }, "waypointPlatform": {},
                "children": [ { "tag": "moving", "boxCollider": { "size": [4, 0.2, 4] } } ] })");
            all->playerList[1]->playerControllerSceneObject->transform.setPosition({-20, 0.25f, 0});
        }
        ref<elevatorSystem> lift;  // which goes on without him
        if (how.starts_with("on a lift")) {
            const auto shaft = build(
                    R"({ "localPosition": [-30, 0.1, 0], "children": [ { "name": "cabin", "rigidBody": { "isKinematic": true }, "boxCollider": { "isTrigger": true, "size": [4, 2, 4], "center": [0, 1.1, 0] },
                "elevatorSystem": { "elevatorSpeed": 2, "floors": [ {}, { "floorPosition": "../roof" } ] }, "children": [ { "tag": "moving", "boxCollider": { "size": [4, 0.2, 4] } } ] }, { "name": "roof", "localPosition": [0, 20, 0] } ] })");
            all->playerList[1]->playerControllerSceneObject->transform.setPosition({-30, 0.25f, 0}), seconds(0.3f);
            lift = shaft->getBelow<elevatorSystem>();
            if (how == "on a lift") ASSERT_TRUE(lift->goToNumberFloor(1));
        }
        if (how == "as he gets into a car")
            of<usingDevicesSystem>(1)->useCurrentDevice(
                    &build(R"({ "template": "vehicles/car", "localPosition": [-10, 0.7, 0] })")->getBelow<vehicleHUDManager>()->object());
        if (how == "as his gravity turns") of<gravitySystem>(1)->checkRotateToSurface(vector3::right, 1);
        seconds(0.7f);
        setNumber(1);
        if (how == "on a lift that sets out later") ASSERT_TRUE(lift->goToNumberFloor(1));
        ASSERT_TRUE(all->playerList[0]->mainSaveGameSystem->saveCurrentGame(0, false, false, -1, -1, false));
        all->playerList[0]->playerControllerSceneObject->transform.setPosition({5, 0.05f, 5});
        setNumber(2);
        EXPECT_EQ(of<currencySystem>(1)->getCurrentMoneyAmount(), his);
        const transform& body = all->playerList[1]->playerControllerSceneObject->transform;
        EXPECT_NEAR(distance(body.position(), {7, 0, 5}), 0, 0.2f);
        EXPECT_LT(distance(body.position(), all->playerList[1]->playerControllerManager->animator->bone(bodyBone::hips)->position()), 1.5f);
        all->playerList[1]->playerInput->overrideInputValues({0, 1}, true);
        seconds(1);
        EXPECT_GT(distance(body.position(), {7, 0, 5}), 2);
        all->playerList[1]->playerInput->overrideInputValues({}, false);
    }
    gamePreferences().set("saveNumber", 0);
    begin("playgroundPlayer");
    join();
    EXPECT_EQ(of<currencySystem>(1)->getCurrentMoneyAmount(), his);
}

/// No other one took him along: on a train he fell behind with each leap.
TEST_F(joiningPlayer, isCarriedAgainAfterHeLeftOnAFerry) {
    begin("playgroundPlayer");
    join();
    const auto ferry = [&](const char* name, float x) {
        const std::string at = toText(x), n = name;
        build(R"([ { "name": "from)" + n + R"(", "localPosition": [)" + at + R"(, 0.1, 0] }, { "name": "to)" + n
                + R"(", "localPosition": [)" + at + R"(, 0.1, 30] }, { "name": ")" + n + R"(", "localPosition": [)" + at
                + R"(, 0.1, 0], "rigidBody": { "isKinematic": true },
            "boxCollider": { "isTrigger": true, "size": [4, 2, 4], "center": [0, 1.1, 0] }, "waypointPlatform": { "wayPoints": ["scene:from)"
                + n + R"(", "scene:to)" + n
                + R"("], "repeatWaypoints": true, "movementSpeed": 2 }, "children": [ { "tag": "moving", "boxCollider": { "size": [4, 0.2, 4] } } ] } ])");
        all->playerList[1]->playerControllerSceneObject->transform.setPosition({x, 0.25f, 0}), seconds(1);
    };
    const auto body = all->playerList[1]->playerControllerManager;
    ferry("first", -20);
    for (const int number : {1, 2}) all->currentNumberOfPlayers = number, all->setNumberOfPlayers(false), seconds(0.5f);
    ASSERT_EQ(all->playerList.size(), 2u);
    ferry("second", 20);
    EXPECT_TRUE(body->isMovingOnPlatformActive());
}

/// There is one slot for all ways, and another window has taken it since.
TEST_F(joiningPlayer, hasNothingOfAnotherGame) {
    begin("playgroundPlayer");
    join();
    of<currencySystem>(1)->increaseTotalMoneyAmount(30);
    const float his = of<currencySystem>(1)->getCurrentMoneyAmount();
    const auto saves = [&] { return all->playerList[0]->mainSaveGameSystem; };
    const int way = static_cast<int>(saves()->saveGameListElements.size()) - 1;
    const auto takeWay = [&] {
        world().first<gameManager>()->playTime = 100;
        ASSERT_TRUE(saves()->saveCurrentGame(way, false, true, 1, 0, true));
    };
    takeWay();
    gamePreferences().set("saveNumber", way);
    begin("playgroundPlayer");
    gameManager& game = *world().first<gameManager>();
    const int slot = std::exchange(game.lastSaveNumber, -1);
    const auto date = std::exchange(game.lastSaveDate, -1);
    takeWay();
    game.savedDates.clear(), game.lastSaveNumber = slot, game.lastSaveDate = date, game.playTimeBefore = 100;
    ASSERT_TRUE(saves()->saveCurrentGame(0, false, false, -1, -1, false));
    join();
    EXPECT_EQ(of<currencySystem>(1)->getCurrentMoneyAmount(), his);
}

TEST_F(joiningPlayer, isThereAgainWhenBothBeginAnew) {
    begin();
    join();
    world().first<gameManager>()->handOffPlayerCount();
    begin();
    EXPECT_EQ(all->playerList.size(), 2u);
    begin();
    EXPECT_EQ(all->playerList.size(), 1u);
}

/// Who was away when the game was saved has an older record of them.
TEST_F(joiningPlayer, doesNotThrowMachinesBack) {
    const std::string more =
            R"({ "name": "story", "eventMachine": { "states": [ { "Name": "first", "ways": [ { "event": "on", "to": "second" } ] }, { "Name": "second", "ways": [ { "event": "on", "to": "third" } ] }, { "Name": "third" } ] } })";
    const auto machine = [] { return world().find("story")->get<eventMachine>(); };
    const auto save = [&](int slot) {
        ASSERT_TRUE(all->playerList[0]->mainSaveGameSystem->saveCurrentGame(slot, false, false, -1, -1, false));
    };
    const auto load = [&](int slot) { gamePreferences().set("saveNumber", slot), begin("playgroundPlayer", false, more); };
    begin("playgroundPlayer", false, more);
    join();
    machine()->sendEvent("on");
    frames(2);
    save(0);
    load(0);
    EXPECT_EQ(machine()->stateToSave(), "second");
    machine()->sendEvent("on");
    frames(2);
    save(0);  // alone
    join();
    EXPECT_EQ(machine()->stateToSave(), "third");
    world().first<gameManager>()->handOffPlayerCount();
    load(0);
    EXPECT_EQ(all->playerList.size(), 2u);
    EXPECT_EQ(machine()->stateToSave(), "third");
}
