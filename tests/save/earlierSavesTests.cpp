#include "abilities/stats/playerSkillsSystem.h"
#include "blocks/slotRecords.h"
#include "damage/health.h"
#include "inventory/inventoryManager.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/trade/currencySystem.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "platform/ui/uiButton.h"
#include "save/records/characterRecords.h"
#include "save/records/inventoryRecords.h"
#include "save/records/storyRecords.h"
#include "save/records/weaponRecords.h"
#include "save/saveGameInfo.h"
#include "save/saveGameSystem.h"
#include "save/travelStationUISystem.h"
#include "save/writers/saveMissionsInfo.h"
#include "tests/save/playedWays.h"
#include "world/dialog/dialogContentSystem.h"
#include "world/missions/objectiveEventSystem.h"

/// Games that players have: one of each version, kept for good in tests/data/saves.
class earlierSaves : public playedWays {
protected:
    static std::string folder(const std::string& version) { return "tests/data/saves/" + version + "/"; }
};

TEST_F(earlierSaves, goOnInEveryLaterVersion) {
    for (const std::string version : {"3-01"}) {
        SCOPED_TRACE(version);
        for (const std::string& file : filesIn(folder(version))) copyFile(folder(version) + file, persistentFolder() + "/Save/" + file);
        enter("home");
        world().find("menu/first/entries/continue")->get<uiButton>()->click();
        seconds(0.6f);
        ASSERT_EQ(currentSceneIndex(), findOrListScene("playground"));
        EXPECT_LT(distance(player()->transform.position(), {1.5f, 0, -8}), 0.2f);
        EXPECT_EQ(his<inventoryManager>()->getInventoryObjectAmountByName("Apple"), 3);
        EXPECT_TRUE(his<inventoryManager>()->checkIfInventoryObjectEquipped("Rifle"));
        EXPECT_EQ(his<currencySystem>()->getCurrentMoneyAmount(), 120);
        EXPECT_NEAR(player()->get<health>()->healthAmount, 70, 1);
        EXPECT_TRUE(his<playerSkillsSystem>()->skillCategoryInfoList[1]->skillInfoList[1]->skillComplete);
        EXPECT_EQ(his<travelStationUISystem>()->foundTravelStationInfoList.size(), 2u);
        const auto mission = world().find("yard/village/tasks/board/jars")->get<objectiveEventSystem>();
        EXPECT_TRUE(mission->isObjectiveInProcess() && mission->objectiveInfoList[0]->subObjectiveComplete);
        EXPECT_EQ(world().first<dialogContentSystem>()->currentDialogIndex, 1);
    }
}

/// They know only that a chest was opened.
TEST_F(earlierSaves, fillNoChestAnew) {
    enter("playground");
    const auto chest = world().find("yard/market/chest")->get<chestSystem>();
    const auto writer = his<saveMissionsInfo>();
    const auto saved = std::make_shared<persistanceMissionInfo>();
    saved->missionScene = chest->memory->missionScene, saved->missionID = chest->memory->missionID;
    saved->missionComplete = true, saved->subObjectiveCompleteList = {true};
    writer->persistanceInfoList = {saved};
    writer->loadInfoOnMainComponent();
    EXPECT_TRUE(chest->opened);
    EXPECT_EQ(chest->numberOfObjects, 0);
}

TEST_F(earlierSaves, thatAreDamagedAreToldOf) {
    expectAnyLog();
    writeFileSafely(persistentFolder() + "/Save/Save State 3-01.txt", "nothing that one could read");
    enter("home");
    EXPECT_TRUE(world().find("menu/trouble")->isActive());
    EXPECT_FALSE(world().find("menu/first/entries/continue")->isActive());
    EXPECT_TRUE(fileExists(persistentFolder() + "/Save/Save State 3-01.txt.damaged"));
    writeFileSafely(persistentFolder() + "/Save/Stats 3-01.txt", "!");
    gamePreferences().set("saveNumber", 0);
    enter("playground");
    EXPECT_TRUE(player("menus/trouble")->isActive());
    EXPECT_EQ(player()->get<health>()->healthAmount, 100);
}

static std::string altered(std::string file) {
    const auto place = static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(file.size())));
    switch (randomIntBelow(0, 4)) {
    case 0: file.resize(place); break;
    case 1: file.erase(place, static_cast<std::size_t>(randomIntBelow(1, 9))); break;
    case 2: file.insert(place, 1, static_cast<char>(randomIntBelow(0, 256))); break;
    default: file[place] = static_cast<char>(file[place] ^ 1 << randomIntBelow(0, 8));
    }
    return file;
}

/// ALTERED_SAVES=1000000 takes a while.
TEST_F(earlierSaves, areNeverReadWrong) {
    expectAnyLog();
    const char* wanted = std::getenv("ALTERED_SAVES");
    const int times = wanted ? std::atoi(wanted) / 12 : 300;
    const auto attack = [&]<class T>(const std::string& name, const T&) {
        const std::string whole = readFile(folder("3-01") + name + " 3-01.txt").value(), path = persistentFolder() + "/altered/";
        const savedFile file(path + name);
        file.put(whole);
        const std::string right = toNrbf(readRecords<T>(file));
        EXPECT_GT(right.size(), 500u) << name;
        int read = 0;
        for (int i = 0; i < times; ++i) {
            file.put(altered(whole));
            const auto list = readRecords<T>(file);
            if (list.empty()) continue;
            ++read;
            ASSERT_EQ(toNrbf(list), right) << name;
        }
        EXPECT_LT(read, times / 4) << name;
    };
    attack("Save State", saveGameSystem::saveStationInfo());
    attack("Stats", persistancePlayerStatsListBySaveSlotInfo());
    attack("Skills", persistancePlayerSkillsListBySaveSlotInfo());
    attack("Options", persistancePlayerOptionsListBySaveSlotInfo());
    for (const char* name : {"Inventory", "Bank", "Vendor"}) attack(name, persistanceInventoryListBySaveSlotInfo());
    attack("Weapons", persistanceWeaponListBySaveSlotInfo());
    attack("Missions", persistancePlayerMissionsListBySaveSlotInfo());
    attack("Dialogs", persistanceDialogContentListBySaveSlotInfo());
    attack("Travel Stations", persistanceTravelStationListBySaveSlotInfo());
}

/// Files of others have no sum: whatever they say, the game goes on.
TEST_F(earlierSaves, ofOthersMaySayAnything) {
    expectAnyLog();
    enter("playground");
    const auto saves = his<saveGameSystem>();
    for (const auto& part : saves->getSaveInfoList()) {
        const auto kept = readFile(folder("3-01") + part->saveFileName + " 3-01.txt");
        if (!kept) continue;  // blades live in the pockets
        const std::string whole = kept->substr(0, kept->rfind("sum "));
        const savedFile file(persistentFolder() + "/altered/" + part->saveFileName);
        for (int i = 0; i < 60; ++i) {
            file.put(altered(whole));
            part->mainSaveGameInfo->loadGame(2, 1, persistentFolder() + "/altered/" + part->saveFileName, false);
        }
    }
    seconds(1);
    EXPECT_LE(his<inventoryManager>()->inventorySlotAmount, 1000);
    EXPECT_GE(player()->get<health>()->healthAmount, 1);
}
