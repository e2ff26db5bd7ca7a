#include "blocks/slotRecords.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "inventory/trade/vendorSystem.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/window.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "platform/time/date.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"
#include "save/checkpointElement.h"
#include "save/checkpointSystem.h"
#include "save/saveGameInfoHelper.h"
#include "save/saveGameSystem.h"
#include "save/writers/saveVendorInfo.h"
#include "tests/support/testScene.h"
#include <filesystem>

/// A menu of saved games, and nobody else.
class saveMenus : public testScene {
protected:
    ref<saveGameSystem> saves;
    ref<gameManager> game;
    static constexpr const char* scene =
            R"([ { "name": "game", "gameManager": { "loadEnabled": true, "slotBySaveStation": 3, "chapterInfo": "One" } },
        { "name": "sheet", "canvas": {}, "children": [ { "name": "saves", "template": "ui/saves", "saveGameSystem": { "isPhysicalSaveStation": false, "checkpointSlotsAmount": 2, "saveStationPosition": "mark", "saveMenu": ".", "saveGameList": "list/view/content",
              "saveButton": "save", "loadButton": "load", "deleteButton": "delete", "disableButtonsColor": "#000000" }, "children": [ { "name": "mark" } ] } ] } ])";

    void begin(int slotsOfGames = 2) {
        world().clear();
        build(scene);
        game = world().first<gameManager>();
        world().find("sheet/saves")->setActive(true);
        saves = world().find("sheet/saves")->get<saveGameSystem>();
        saves->checkpointSlotsAmount = slotsOfGames;
        frames(2);
        saves->openSaveGameMenu();
    }

    void SetUp() override {
        setPersistentFolder(persistentFolder() + "/.");  // as if the game had been started again
        begin();
    }

    void choose(int slot) { saves->getSaveButtonSelected(saves->saveGameListElements[slot]->button); }

    void save(int slot) { choose(slot), saves->saveGame(); }

    std::string shown(int slot) const {
        const auto& its = *saves->saveGameListElements[slot];
        return its.chapterName->text() + "|" + its.saveNumber->text() + "|" + its.playTime->text();
    }

    bool readsEmpty(int slot) const {
        const auto isThere = [&](const char* part) {
            return saves->saveGameListElements[slot]->slotSceneObject->transform.find(part)->object().isActive();
        };
        return isThere("empty") && !isThere("game");
    }

    std::string can() const {
        return std::string(saves->canSave ? "s" : "-") + (saves->canLoad ? "l" : "-") + (saves->canDelete ? "d" : "-");
    }

    saveGameSystem::saveStationInfo savedIn(int slot) const {
        for (const auto& its : saves->loadFile())
            if (its->saveNumber == slot) return *its;
        return {};
    }
};

TEST_F(saveMenus, keepWhatAnotherWindowHasSavedMeanwhile) {
    const auto reachRing = [&] { return game->playTime = 100, saves->saveGameCheckpoint(nullptr, 1, 0, true, false); };
    saves->mainSaveStationInfo.saveStationScene = 0;
    save(0), reachRing();
    const auto known = game->getCurrentSaveList();
    const auto dates = std::exchange(game->savedDates, {});
    game->playTimeBefore = 0;
    save(1), reachRing();  // the other one, with another game
    game->setSaveList(known), game->savedDates = dates;
    reachRing();
    EXPECT_EQ(saves->loadFile().size(), 4u);
    EXPECT_TRUE(saves->reloadLastCheckpoint());
    EXPECT_EQ(gamePreferences().integer("saveNumber"), 4);
    game->lastSaveNumber = 3;
    EXPECT_TRUE(saves->loadSceneAgain()) << "where he began lies another game";
    EXPECT_EQ(gamePreferences().integer("saveNumber"), 4);
    frames(2);  // he goes on there
}

/// Nobody's game goes for another one, and no slot moves. A menu that has fewer shows them, too.
TEST_F(saveMenus, growWhenAllSlotsAreTaken) {
    const auto play = [&](float time) { begin(), game->playTime = time, saves->saveGameCheckpoint(nullptr, 1, 0, true, false); };
    for (const float time : {1000.f, 1100.f, 1200.f, 1300.f, 200.f, 250.f}) play(time);
    for (const int slotsOfGames : {2, 1}) {
        begin(slotsOfGames);

        const struct {
            int slot;
            float time;
        } cases[] = {{4, 1000}, {3, 1100}, {6, 1200}, {7, 1300}, {8, 250}};

        EXPECT_EQ(saves->loadFile().size(), std::size(cases));
        for (const auto& c : cases) {
            SCOPED_TRACE(c.slot);
            EXPECT_NEAR(savedIn(c.slot).playTime, c.time, 1);
            EXPECT_TRUE(saves->saveGameListElements[c.slot]->slotSceneObject->isActive());
            choose(c.slot);
            EXPECT_EQ(can(), "-ld");
        }
        EXPECT_FALSE(saves->saveGameListElements[5]->slotSceneObject->isActive()) << "the way's";
    }
    EXPECT_TRUE(saves->saveGameCheckpoint(nullptr, 0, 0, true, true));
    EXPECT_NEAR(savedIn(4).playTime, 1000, 1) << "there the way has its slot elsewhere";
}

/// He had chosen the slot while it was empty.
TEST_F(saveMenus, askAlsoBeforeTheyReplaceWhatAnotherWindowHasJustSaved) {
    const savedFile file(saves->currentSaveDataPath + saves->currentSaveDataName + ".txt");
    save(0);
    const auto others = file.read();
    const auto date = savedIn(0).saveDate;
    choose(0), saves->deleteGame();
    choose(0);
    file.put(*others);
    saves->pressSave();
    EXPECT_EQ(savedIn(0).saveDate, date);
}

TEST_F(saveMenus, tellWhyNobodyReplacesAGameThatSavesItself) {
    saves->object().setActive(true);
    saves->messagePanel = world().create("message");
    saves->saveGameCheckpoint(nullptr, 1, 0, true, false);
    const auto tell = [&](int slot) { return choose(slot), saves->pressSave(), frames(1), saves->messagePanel->isActive(); };
    EXPECT_TRUE(tell(4));
    EXPECT_FALSE(tell(0));
    EXPECT_EQ(saves->loadFile().size(), 2u);
}

/// Who joins brings a menu of his own.
TEST_F(saveMenus, knowTheGameAlsoOnceSomebodyHasJoined) {
    const auto reachRing = [&] { game->playTime = 100, saves->saveGameCheckpoint(nullptr, 1, 0, true, false); };
    reachRing();
    build(R"({ "saveGameSystem": {} })");
    frames(2);
    reachRing();
    ASSERT_EQ(saves->loadFile().size(), 1u);
    EXPECT_NEAR(savedIn(4).playTime, 200, 1);
}

TEST_F(saveMenus, haveSlotsForPlayersForCheckpointsAndForTheWay) {
    std::string all;
    for (const auto& slot : saves->saveGameListElements)
        all += slot->slotSceneObject->name + (slot->slotSceneObject->isActive() ? "" : " hidden")
                + (slot->isCheckpointSave ? " checkpoint" : "") + (slot->usedForAutoLoadSave ? " way" : "") + ", ";
    EXPECT_EQ(all,
            "slot, Save Game Slot 2, Save Game Slot 3, Save Game Slot 4 hidden checkpoint, Save Game Slot 5 hidden checkpoint, Save Game Slot 6 hidden way, ");
    saves->startGameSystem();
    EXPECT_EQ(saves->saveGameListElements.size(), 6u) << "once";
}

TEST_F(saveMenus, keepOneGameInEachSlotAndAddUpItsTime) {
    EXPECT_EQ(shown(1), "Chapter -|Save -|--:--:--");
    choose(1);
    EXPECT_EQ(can(), "s--");
    game->playTime = 3600;
    saves->saveGame();
    EXPECT_EQ(can(), "---");
    EXPECT_LT(game->playTime, 1);
    const auto first = savedIn(1).saveDate;
    game->playTime = 125;
    save(1);
    EXPECT_EQ(saves->loadFile().size(), 1u);
    EXPECT_EQ(shown(1), "One|Save 2|01:02:05");
    EXPECT_TRUE(!readsEmpty(1) && readsEmpty(0));
    EXPECT_GT(ticksOf(savedIn(1).saveDate), ticksOf(first));
    choose(1);
    EXPECT_EQ(can(), "sld");

    begin();  // the next run
    EXPECT_EQ(shown(1), "One|Save 2|01:02:05");
    EXPECT_EQ(shown(0), "Chapter -|Save -|--:--:--");
    choose(1);
    saves->deleteGame();
    EXPECT_TRUE(saves->loadFile().empty());
    EXPECT_EQ(shown(1), "Chapter -|Save -|--:--:--");
    EXPECT_TRUE(readsEmpty(1));
    choose(1);
    EXPECT_EQ(can(), "s--");
    EXPECT_EQ(saves->convertSecondsIntoHours(90'000), "01:00:00") << "days are not shown";
}

TEST_F(saveMenus, deleteNothingByOnePress) {
    const auto caption = saves->deleteButton->object().getBelow<uiText>();
    save(0), save(1);
    choose(0);
    saves->pressDelete(), seconds(0.25f), saves->pressDelete();  // a slow double click
    EXPECT_EQ(caption->text(), "Really?");
    choose(1);
    EXPECT_EQ(caption->text(), "Delete");
    saves->pressDelete(), seconds(0.5f);
    EXPECT_EQ(saves->loadFile().size(), 2u);
    saves->pressDelete();
    EXPECT_EQ(saves->loadFile().size(), 1u);
    EXPECT_EQ(caption->text(), "Delete");
}

TEST_F(saveMenus, replaceNoGameByOnePress) {
    const auto save = saves->saveButton->object().getBelow<uiText>(), remove = saves->deleteButton->object().getBelow<uiText>();
    const auto time = [&] { return game->playTime = 60, saves->pressSave(), savedIn(0).playTime; };
    choose(0);
    EXPECT_FLOAT_EQ(time(), 60) << "nothing is lost in an empty slot";
    choose(0);
    EXPECT_FLOAT_EQ(time(), 60);
    EXPECT_EQ(save->text(), "Really?");
    seconds(0.5f), saves->pressDelete();
    EXPECT_EQ(save->text() + remove->text(), "SaveReally?") << "one question at a time";
    seconds(0.5f);
    EXPECT_FLOAT_EQ(time(), 60);
    seconds(0.5f);
    EXPECT_GT(time(), 100);
    EXPECT_EQ(save->text(), "Save");
}

/// A pillar sets one down on the ground. Who saves later in the same slot, swimming, stays where he is.
TEST_F(saveMenus, knowForEachGameWhetherItStandsOnTheGround) {
    saves->isPhysicalSaveStation = true;
    save(0);
    EXPECT_TRUE(savedIn(0).useRaycastToPlacePlayer);
    saves->isPhysicalSaveStation = false;
    save(0);
    EXPECT_FALSE(savedIn(0).useRaycastToPlacePlayer);
}

TEST_F(saveMenus, goOnWithTheNewestGame) {
    saves->continueGame();
    EXPECT_TRUE(std::ranges::any_of(logged(), [](const logLine& l) {
        return l.text == "WARNING: the game hasn't been saved previously, so there is no game to continue yet";
    }));
    const int there = findOrListScene("boxes");
    saves->mainSaveStationInfo.saveStationScene = there;
    save(2), save(0), save(1);
    saves->continueGame();
    EXPECT_EQ(gamePreferences().integer("saveNumber"), 1);
    frames(2);
    EXPECT_EQ(currentSceneIndex(), there);

    begin();
    auto list = saves->loadFile();
    for (const auto& its : list) its->saveDate += 3 * 864'000'000'000;  // the clock was ahead, and is set right
    writeRecords(savedFile(game->getDataPath() + "Save State 3-01.txt"), list);
    save(0);
    saves->continueGame();
    EXPECT_EQ(gamePreferences().integer("saveNumber"), 0);
    frames(2);
}

TEST_F(saveMenus, refuseWhatLeadsNowhere) {
    expectLog("leads to scene 99");
    saves->mainSaveStationInfo.saveStationScene = 99;
    save(0);
    choose(0);
    saves->loadGame();
    EXPECT_FALSE(gamePreferences().has("loadingGame"));
    choose(0);
    // another window has deleted it
    savedFile(game->getDataPath() + "Save State 3-01.txt").put(toNrbf(std::vector<shared<saveGameSystem::saveStationInfo>>()));
    saves->loadGame();
    EXPECT_FALSE(gamePreferences().has("loadingGame"));
}

TEST_F(saveMenus, leaveTheOldGameWhenTheDiskRefuses) {
    save(0);
    for (int i = 0; i < 3; ++i) expectLog("disk refuses");
    saveFolder::of(game->getDataPath()).waitForJournalDeletion();
    std::filesystem::create_directories(game->getDataPath() + "Unfinished Save/full");  // nothing can be written there
    game->playTime = 100;
    save(0), save(1);
    EXPECT_EQ(saves->loadFile().size(), 1u);
    EXPECT_GE(game->playTime, 100) << "it counts for the next save";
    EXPECT_EQ(shown(1), "Chapter -|Save -|--:--:--");
    EXPECT_TRUE(saves->saveGameCheckpoint(nullptr, 0, findOrListScene("boxes"), true, true)) << "nobody is locked in";
    EXPECT_TRUE(saves->activateAutoLoad());
    frames(2);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("boxes"));
}

TEST_F(saveMenus, setADamagedFileAside) {
    save(0);
    const std::string file = game->getDataPath() + "Save State 3-01.txt";
    std::string content = readFile(file).value();
    content[content.size() / 2] ^= 64;
    writeFileSafely(file, content.substr(0, content.size() - 3));
    expectLog("is damaged");
    begin();
    EXPECT_EQ(shown(0), "Chapter -|Save -|--:--:--");
    EXPECT_TRUE(fileExists(file + ".damaged"));
    save(1);
    EXPECT_EQ(saves->loadFile().size(), 1u);
}

TEST_F(saveMenus, showWhatOneSawWhenOneSaved) {
    save(1);
    EXPECT_FALSE(saves->saveGameListElements[1]->icon->object().isActive()) << "without a window nobody saw anything";
    ASSERT_TRUE(openWindow("test", true));
    build(R"({ "name": "eye", "camera": { "clears": "color", "background": "#ff0000" } })");
    saves->photoCapturer = world().find("eye")->get<camera>();
    save(2);
    const auto file = readFile(game->getDataPath() + "Save State 3-01_2.png").value();
    const auto seen = decodeImage({file.begin(), file.end()});
    ASSERT_TRUE(seen);
    EXPECT_TRUE(seen->width == 240 && seen->height == 135 && seen->at(200, 100)[0] > 200 && seen->at(200, 100)[1] < 50);
    EXPECT_TRUE(saves->saveGameListElements[2]->icon->object().isActive());
    choose(2);
    saves->deleteGame();
    EXPECT_FALSE(fileExists(game->getDataPath() + "Save State 3-01_2.png"));
}

/// Who comes back to a checkpoint stands in it. That is refused once, and only in that scene.
TEST_F(saveMenus, refuseACheckpointWhereOneHasJustBegun) {
    build(R"({ "name": "checkpoints", "checkpointSystem": {}, "children": [ { "name": "1", "checkpointElement": { "checkpointID": 1 } }, { "name": "2", "checkpointElement": { "checkpointID": 2 } } ] })");
    const auto isOn = [](const char* name) { return world().find(std::string("checkpoints/") + name)->isActive(); };
    const auto saveAt = [&](int id, bool overwrites = false) { return saves->saveGameCheckpoint(nullptr, id, 7, overwrites, false); };
    EXPECT_TRUE(saveAt(1) && saveAt(1)) << "a new game";
    EXPECT_EQ(savedIn(4).checkpointID, 1);
    game->lastSaveDate = savedIn(4).saveDate;  // as after a load of that slot
    EXPECT_FALSE(saveAt(1));
    EXPECT_TRUE(!isOn("1") && isOn("2"));
    EXPECT_TRUE(saveAt(1, true));
    EXPECT_TRUE(saveAt(2) && saveAt(2));
    saves->saveGameWhenReturningHomeMenu();
    EXPECT_TRUE(savedIn(4).isCheckpointSave && savedIn(3).checkpointID == 0);
}

TEST_F(saveMenus, tellTheHomeMenuWhetherThereIsAGame) {
    const auto ask = [&] {
        const auto helper = build(
                R"({ "name": "helper", "saveGameInfoHelper": { "mainSaveGameSystem": "scene:sheet/saves", "eventOnGameSavesLocated": [ { "on": "yes", "call": "setActive", "with": true } ],
            "eventOnGameSavesNotLocated": [ { "on": "no", "call": "setActive", "with": true } ] }, "children": [ { "name": "yes", "active": false }, { "name": "no", "active": false } ] })");
        frames(2);
        const std::string answer = std::string(helper->transform.find("yes")->object().isActive() ? "yes" : "")
                + (helper->transform.find("no")->object().isActive() ? "no" : "");
        world().destroyNow(helper);
        return answer;
    };
    EXPECT_EQ(ask(), "no");
    save(0);
    EXPECT_EQ(ask(), "yes");
}

/// A shop that stands in another scene: a game goes on with its own stock, not with what an older game has left in the same slot.
TEST_F(saveMenus, leaveOtherScenesTheirShops) {
    const auto enter = [&](int slot, bool hasShop) {
        if (slot < 0) gamePreferences().remove("saveNumber");
        else gamePreferences().set("saveNumber", slot);
        begin();
        game->lastSaveNumber = slot;
        const auto made = build(R"({ "name": "writer", "saveVendorInfo": {} })");
        saves->saveInfoList = {std::make_shared<saveGameSystem::saveInfo>(saveGameSystem::saveInfo{
                .Name = "Vendor", .saveFileName = "Vendor", .mainSaveGameInfo = made->get<saveVendorInfo>()})};
        if (!hasShop) return ref<vendorSystem>();
        const auto shop = build(R"({ "name": "shop", "template": "managers/things" })")->get<vendorSystem>();
        shop->saveCurrentVendorInventoryToSaveFile = true;
        saves->checkGameInfoToLoad(slot, game->getDataPath(), " 3-01.txt");
        frames(1);
        return shop;
    };
    const std::size_t full = enter(-1, true)->vendorInventoryList.size();
    world().first<vendorSystem>()->vendorInventoryList.resize(1);
    save(0);
    enter(0, false);
    save(1);  // the same game, elsewhere
    EXPECT_EQ(enter(1, true)->vendorInventoryList.size(), 1u);
    enter(-1, false);
    save(1);  // another one
    EXPECT_EQ(enter(1, true)->vendorInventoryList.size(), full);
    EXPECT_EQ(enter(0, true)->vendorInventoryList.size(), 1u);

    const auto reachRing = [&](float time) { game->playTime = time, saves->saveGameCheckpoint(nullptr, 1, 0, true, false); };
    reachRing(100);
    enter(-1, true), reachRing(200);  // another game lies beside it
    enter(0, false), reachRing(100);
    EXPECT_EQ(enter(4, true)->vendorInventoryList.size(), 1u);
    EXPECT_EQ(enter(3, true)->vendorInventoryList.size(), full);
}

/// Whoever writes a scene need not tell the manager who plays, nor where the ground is.
TEST_F(saveMenus, findThePlayerByThemselves) {
    world().clear(true);
    build(R"([ { "template": "input/actions" }, { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [50, 1, 50] } }, { "template": "managers/game" },
        { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player" }, "children": [ { "name": "player", "template": "character", "localPosition": [3, 0.05, 0] } ] } ])");
    seconds(1.5f);
    game = world().first<gameManager>();
    saves = world().first<saveGameSystem>();
    ASSERT_TRUE(game->mainPlayerSceneObject && game->mainPlayerCameraSceneObject && game->currentPlayerCamera && game->mainCamera);
    game->mainPlayerSceneObject->transform.setPosition({300, -40, 300});
    frames(5);
    EXPECT_TRUE(saves->saveGameCheckpoint(nullptr, 0, 0, true, false));
    EXPECT_NEAR(saves->loadFile().at(0)->saveStationPositionX, 3, 0.1f) << "where he last stood";

    expectLog("and there is none");
    EXPECT_FALSE(saves->saveGameCheckpoint(nullptr, 1, 99, true, true));
    EXPECT_EQ(saves->loadFile().size(), 1u) << "nobody goes on from nowhere";
}

/// A scene for one needs nothing that keeps several together.
TEST_F(saveMenus, findTheOnlyPlayer) {
    const auto enter = [&] {
        world().clear(true);
        build(R"([ { "template": "input/actions" }, { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [50, 1, 50] } }, { "template": "managers/game" }, { "name": "player", "template": "character" } ])");
        seconds(0.5f);
        game = world().first<gameManager>();
        return world().find("player/body");
    };
    const auto before = enter();
    EXPECT_EQ(game->mainPlayerSceneObject, before);
    before->get<health>()->takeHealth(30);
    seconds(1.5f);
    game->saveGameWhenReturningHomeMenu();
    saves = world().first<saveGameSystem>();
    ASSERT_EQ(saves->loadFile().size(), 1u);
    gamePreferences().set("saveNumber", saves->loadFile().front()->saveNumber);
    EXPECT_FLOAT_EQ(enter()->get<health>()->healthAmount, 70) << "he goes on as he was";
}
