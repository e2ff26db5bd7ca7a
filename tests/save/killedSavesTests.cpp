#include "abilities/stats/playerSkillsSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/slotRecords.h"
#include "core/gameManager.h"
#include "inventory/inventoryManager.h"
#include "platform/storage/files.h"
#include "platform/ui/uiButton.h"
#include "save/levelManagerIngame.h"
#include "save/records/characterRecords.h"
#include "save/saveGameSystem.h"
#include "tests/save/playedWays.h"
#include "ui/menus/playerOptionsEditorSystem.h"
#include <csignal>
#include <functional>
#include <sys/wait.h>
#include <unistd.h>

static int times() {
    const char* wanted = std::getenv("KILLED_SAVES");
    return wanted ? std::atoi(wanted) : 100;
}

/// A game that does nothing but save, and somebody who kills it. `tools/killSaves 1000` does it more often.
class killedSaves : public testScene {
protected:
    /// One number stands in all files.
    static void goOnForEver(int number, int told) {
        const auto saves = world().first<saveGameSystem>();
        for (;; ++number) {
            world().first<gameManager>()->chapterInfo = toText(number);
            world().first<playerStatsSystem>()->statInfoList[0]->currentValue = static_cast<float>(number);
            world().first<playerSkillsSystem>()->skillCategoryInfoList[0]->skillInfoList[0]->currentSkillLevel = number;
            world().first<playerOptionsEditorSystem>()->optionInfoList[0]->currentSliderValue = static_cast<float>(number);
            const bool isSaved = number % 3 ? saves->saveGameCheckpoint(nullptr, 0, 1, true, number % 3 == 1)
                                            : saves->saveCurrentGame(0, false, false, -1, -1, false);
            if (!isSaved || write(told, &number, sizeof number) < 0) _exit(1);
        }
    }

    template <class T>
    static std::vector<shared<T>> read(saveFolder& folder, const std::string& name) {
        const auto content = folder.read(name + " 3-01.txt");
        if (!content) return {};
        std::string_view data = *content;
        std::string fault;
        const auto list = fromNrbf<std::vector<shared<T>>>(data, fault);
        EXPECT_TRUE(list) << name << ": " << fault;
        return list.value_or(std::vector<shared<T>>());
    }

    /// The newest number; each slot has its own in all files.
    static int look(const std::string& path) {
        saveFolder folder(path);  // as the next run finds it
        const auto slots = read<saveGameSystem::saveStationInfo>(folder, "Save State");
        const auto stats = read<persistancePlayerStatsListBySaveSlotInfo>(folder, "Stats");
        const auto skills = read<persistancePlayerSkillsListBySaveSlotInfo>(folder, "Skills");
        const auto options = read<persistancePlayerOptionsListBySaveSlotInfo>(folder, "Options");
        EXPECT_TRUE(slots.size() == stats.size() && slots.size() == skills.size() && slots.size() == options.size());
        int newest = 0;
        for (std::size_t i = 0; i < slots.size() && !testing::Test::HasFailure(); ++i) {
            const int number = std::stoi(slots[i]->chapterNumberAndName);
            EXPECT_EQ(slots[i]->saveNumber, stats[i]->saveNumber);
            EXPECT_EQ(stats[i]->playerStatsList.at(0)->statsList.at(0)->currentValue, number);
            EXPECT_EQ(skills[i]->playerSkillsList.at(0)->categorySkillsList.at(0)->skillsList.at(0)->currentSkillLevel, number);
            EXPECT_EQ(options[i]->playerOptionsList.at(0)->optionsList.at(0)->currentSliderValue, number);
            newest = std::max(newest, number);
        }
        return newest;
    }
};

TEST_F(killedSaves, areTheOldGameOrTheNewOneAndWhole) {
    build(R"([ { "name": "game", "gameManager": { "loadEnabled": true } },
        { "name": "player", "playerStatsSystem": { "saveCurrentPlayerStatsToSaveFile": true, "statInfoList": [ { "Name": "Number" } ] },
          "playerSkillsSystem": { "saveCurrentPlayerSkillsToSaveFile": true, "skillCategoryInfoList": [ { "Name": "All", "skillInfoList": [ { "Name": "Number" } ] } ] },
          "playerOptionsEditorSystem": { "optionInfoList": [ { "Name": "Number" } ] },
          "saveGameSystem": { "isPhysicalSaveStation": false, "saveInfoList": [
            { "saveFileName": "Stats", "mainSaveGameInfo": "stats" }, { "saveFileName": "Skills", "mainSaveGameInfo": "skills" }, { "saveFileName": "Options", "mainSaveGameInfo": "options" } ] },
          "children": [ { "name": "stats", "saveStatsInfo": { "mainPlayerStatsSystem": ".." } }, { "name": "skills", "saveSkillsInfo": { "mainPlayerSkillsSystem": ".." } }, { "name": "options", "savePlayerOptionsInfo": { "mainPlayerOptionsEditorSystem": ".." } } ] } ])");
    const std::string path = world().first<gameManager>()->getDataPath();
    int last = 0, killed = 0;
    for (int i = 0; i < times() && !HasFailure(); ++i) {
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t game = fork();
        if (game == 0) goOnForEver(last + 1, told[1]);
        ASSERT_GT(game, 0);
        close(told[1]);
        int promised = last;
        EXPECT_EQ(::read(told[0], &promised, sizeof promised), static_cast<ssize_t>(sizeof promised)) << "it has not saved once";
        usleep(static_cast<useconds_t>(randomIntBelow(0, 15'000)));
        kill(game, SIGKILL);
        int how = 0;
        waitpid(game, &how, 0);
        killed += WIFSIGNALED(how);
        for (int number; ::read(told[0], &number, sizeof number) == sizeof number;) promised = number;
        close(told[0]);
        const int found = look(path);
        EXPECT_TRUE(found == promised || found == promised + 1) << found << " of " << promised;
        last = found;
    }
    EXPECT_EQ(killed, times());
    EXPECT_GE(last, times());
}

/// Who shuts the machine down tells all windows at the same time to save and leave.
TEST_F(killedSaves, loseNoGameOfTwoWindowsThatAreClosedTogether) {
    build(R"([ { "gameManager": { "loadEnabled": true } }, { "saveGameSystem": { "isPhysicalSaveStation": false, "checkpointSlotsAmount": 20 } } ])");
    frames(1);
    const auto saves = world().first<saveGameSystem>();
    for (int evening = 1; evening <= 5; ++evening) {
        pid_t windows[2];
        for (pid_t& window : windows)
            if ((window = fork()) == 0) {
                world().first<gameManager>()->playTime = 3600;
                saves->saveGameWhenReturningHomeMenu();
                _exit(0);
            }
        for (const pid_t window : windows) waitpid(window, nullptr, 0);
        EXPECT_EQ(saves->loadFile().size(), 2u * evening);
        saveFolder::of(world().first<gameManager>()->getDataPath())
                .waitForJournalDeletion();  // no thread of it lives on in the next windows
    }
}

/// A game that does nothing but travel, with one apple more each time.
class killedJourneys : public playedWays {
protected:
    static int apples() { return his<inventoryManager>()->getInventoryObjectAmountByName("Apple"); }

    static bool isOnIsland() { return currentSceneIndex() == findOrListScene("island"); }

    static ref<sceneObject> way() { return world().find(isOnIsland() ? "way" : "yard/travel/way"); }

    void travelForEver(int told) {
        enter("playground");
        for (int number = 0;; ++number) {
            if (write(told, &number, sizeof number) < 0) _exit(1);
            his<inventoryManager>()->tryToPickUpObjectByName("Apple", 1);
            way()->get<levelManagerIngame>()->activateChangeOfLevel();
            frames(5);
        }
    }

    /// The next run: how many apples he has, where they have been saved. Below 0: he is elsewhere.
    int goOn() {
        enter("home");
        const auto entry = world().find("menu/first/entries/continue");
        if (!entry->isActive()) return 0;
        entry->get<uiButton>()->click();
        seconds(0.6f);
        const bool hasArrived = isOnIsland() == (apples() % 2 == 1)
                && distance(player()->transform.position(), way()->transform.find("before")->position()) < 0.7f;
        return hasArrived ? apples() : -1;
    }

    /// As a game of its own. Answers what it tells last.
    static int play(const std::function<void(int)>& game, int killedAfter = 0) {
        int told[2], last = -2;
        EXPECT_EQ(pipe(told), 0);
        const pid_t its = fork();
        if (its == 0) game(told[1]), _exit(0);
        close(told[1]);
        for (int number; ::read(told[0], &number, sizeof number) == sizeof number; last = number)
            if (std::exchange(killedAfter, 0) > 0) usleep(static_cast<useconds_t>(randomIntBelow(0, 400'000))), kill(its, SIGKILL);
        close(told[0]);
        waitpid(its, nullptr, 0);
        return last;
    }
};

TEST_F(killedJourneys, goOnAtOneEndOrTheOther) {
    for (int i = 0; i < std::max(times() / 100, 1) && !HasFailure(); ++i) {
        setPersistentFolder(persistentFolder() + "/next");  // as if nobody had ever played
        const int made = play([this](int told) { travelForEver(told); }, 1);
        const int found = play([this](int told) {
            const int has = goOn();
            _exit(write(told, &has, sizeof has) < 0);
        });
        EXPECT_TRUE(found == made || found == made + 1) << found << " of " << made;
    }
}
