#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/stats/playerSkillsSystem.h"
#include "blocks/eventMachine.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "inventory/inventoryInfo.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/vendorSystem.h"
#include "platform/storage/preferences.h"
#include "platform/ui/uiText.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"
#include "world/missions/objectiveEventSystem.h"

/// Small scenes of one's own, left and gone on with.
class ownScenes : public testScene {
protected:
    void begin(const std::string& things, const std::string& his = "") {
        world().clear(true);
        build("[ " + things
                + R"(, { "template": "input/actions" }, { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [50, 1, 50] } },
            { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player" }, "children": [ { "name": "player", "template": "character", "localPosition": [0, 0.05, 0])"
                + his + R"( } ] },
            { "name": "game", "template": "managers/game", "gameManager": { "charactersManager": "../players", "mainPlayerSceneObject": "../players/player/body", "mainPlayerCameraSceneObject": "../players/player/rig", "currentPlayerCamera": "../players/player/rig" } } ])");
        seconds(0.5f);
    }

    void save() {
        ASSERT_TRUE(world().first<saveGameSystem>()->saveCurrentGame(0, false, false, -1, -1, false));
        gamePreferences().set("saveNumber", 0);
    }
};

TEST_F(ownScenes, showTheMoneyThatASavedGameHas) {
    const std::string purse =
            R"({ "name": "purse", "canvas": {}, "children": [ { "name": "text", "uiText": {}, "MoneyManager": { "playerStatsManager": "scene:players/player/body", "moneyText": "." } } ] })";
    begin(purse);
    world().first<currencySystem>()->increaseTotalMoneyAmount(70);
    save();
    begin(purse);
    seconds(3);
    ASSERT_EQ(world().first<currencySystem>()->getCurrentMoneyAmount(), 120);
    EXPECT_EQ(world().find("purse/text")->get<uiText>()->text(), "120 $");
}

/// A shop that is not to be loaded has what its scene gives it.
TEST_F(ownScenes, haveShopsWithGoodsOfTheirOwn) {
    const auto shop = [](const std::string& goods) {
        return R"({ "template": "managers/things", "vendorSystem": { "loadCurrentVendorInventoryFromSaveFile": false, "inventoryListManagerList": [ { "inventoryObjectName": ")"
                + goods + R"(", "amount": 3 } ] } })";
    };
    begin(shop("Oil"));
    save();
    begin(shop("Bread"));
    EXPECT_EQ(world().first<vendorSystem>()->vendorInventoryList.at(0)->Name, "Bread");
}

TEST_F(ownScenes, healNobodyByALoad) {
    begin(R"({ "name": "nothing" })");
    seconds(6);
    const auto life = [] { return world().findByTag("Player")->get<health>(); };
    life()->takeConstantDamageWithoutShield(60);
    for (int i = 0; i < 3; ++i) {
        save();
        begin(R"({ "name": "nothing" })");
        EXPECT_EQ(life()->healthAmount, 40);
    }
}

/// What he took stays away, and what he got for it comes once.
TEST_F(ownScenes, giveNothingASecondTimeForAStepOfAMission) {
    const std::string things =
            R"({ "name": "jar" }, { "name": "errand", "objectiveStationSystem": {}, "objectiveEventSystem": { "missionID": 1, "objectiveInfoList": [ { "Name": "found", "useEventOnSubObjectiveComplete": true,
        "eventOnSubObjectiveComplete": [ { "on": "scene:players/player/body", "call": "increaseTotalMoneyAmount", "with": 100 } ],
        "eventWhenLoadingGameAndSubObjectiveComplete": [ { "on": "scene:jar", "call": "setActive", "with": false } ] }, { "Name": "brought" } ] } })";
    begin(things);
    const auto errand = [] { return world().find("errand")->get<objectiveEventSystem>(); };
    errand()->startObjective();
    errand()->addSubObjectiveComplete("found");
    for (int i = 0; i < 3; ++i) {
        save();
        begin(things);
        EXPECT_EQ(world().first<currencySystem>()->getCurrentMoneyAmount(), 150);
        EXPECT_FALSE(world().find("jar")->isActive());
    }
    errand()->addSubObjectiveComplete("brought");
    EXPECT_TRUE(errand()->isObjectiveComplete());
}

/// Its door is shut again in a loaded scene, and is opened by the state that the machine has come to, though that puts it to sleep.
TEST_F(ownScenes, goOnInTheStateOfAMachine) {
    const std::string things =
            R"({ "name": "door" }, { "name": "order", "eventMachine": { "states": [ { "Name": "one", "entered": [ { "on": "scene:players/player/body", "call": "increaseTotalMoneyAmount", "with": 5 } ], "ways": [ { "event": "go", "to": "two" } ] },
        { "Name": "two", "ways": [ { "event": "go", "to": "three" } ] }, { "Name": "three", "entered": [ { "on": "scene:door", "call": "setActive", "with": false }, { "call": "setActive", "with": false } ] } ] } })";
    begin(things);
    const auto order = [] { return world().find("order")->get<eventMachine>(); };
    order()->sendEvent("go"), order()->sendEvent("go");
    for (int i = 0; i < 2; ++i) {
        save();
        begin(things);
        EXPECT_EQ(order()->currentState, "three");
        EXPECT_FALSE(world().find("door")->isActive());
        EXPECT_EQ(world().first<currencySystem>()->getCurrentMoneyAmount(), 55) << "the first one was entered once";
    }
    gamePreferences().remove("saveNumber");
    begin(things);
    EXPECT_EQ(order()->currentState, "one") << "a new game";
}

/// What is not saved is as in a new game.
TEST_F(ownScenes, beginAnewWithWhatTheyDoNotSave) {
    const std::string rich = R"(, "saveGameSystem": { "saveInfoList": { "Player Stats": { "saveInfoEnabled": false } } },
        "children": [ { "name": "body", "playerStatsSystem": { "initializeStatsOnlyWhenLoadingGame": false, "statInfoList": { "Money": { "currentValue": 500 } } } } ])";
    for (int i = 0; i < 2; ++i) {
        begin(R"({ "name": "nothing" })", rich);
        EXPECT_EQ(world().first<currencySystem>()->getCurrentMoneyAmount(), 500);
        save();
    }
}

/// Powers themselves are in no file.
TEST_F(ownScenes, giveBackThePowerThatASkillHasBrought) {
    const std::string gift = R"([ { "call": "playerAbilitiesSystem.enableAbilityByName", "with": "Teleport" } ])";
    const std::string his =
            R"(, "children": [ { "name": "body/abilities/Teleport", "playerTeleportSystem": { "abilityEnabled": false } }, { "name": "body", "playerSkillsSystem": { "skillCategoryInfoList": { "+": [ { "Name": "Gifts", "skillInfoList": [
        { "Name": "Far Steps", "useBoolValue": true, "boolStateToConfigure": true, "useTwoEventsForActiveAndNotActive": true, "eventToActivateBoolSkill": )"
            + gift + R"(, "eventToInitializeSkillActive": )" + gift + " } ] } ] } } } ]";
    for (const bool learns : {false, true, false}) {
        begin(R"({ "name": "nothing" })", his);
        if (learns) world().first<playerSkillsSystem>()->getSkillByName("Far Steps");
        save();
    }
    EXPECT_TRUE(world().first<playerAbilitiesSystem>()->getAbilityByName("Teleport")->abilityEnabled);
    gamePreferences().remove("saveNumber");
    begin(R"({ "name": "nothing" })", his);
    EXPECT_FALSE(world().first<playerAbilitiesSystem>()->getAbilityByName("Teleport")->abilityEnabled) << "a new game";
}

/// Each load put him back into it, where a new game begins.
TEST_F(ownScenes, thatBeginInAVehicleGoOnBesideIt) {
    const std::string car = R"({ "name": "car", "template": "vehicles/car", "localPosition": [9, 0.7, 0],
        "children": [ { "name": "seats", "IKDrivingSystem": { "startGameInThisVehicle": true, "playerForVehicle": "scene:players/player/body" } } ] })";
    for (const bool isLoaded : {false, true}) {
        gamePreferences().set("loadingGame", isLoaded);
        begin(car), seconds(1);
        EXPECT_EQ(world().findByTag("Player")->get<playerController>()->isPlayerDriving(), !isLoaded);
    }
}
