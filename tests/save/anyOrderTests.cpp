#include "blocks/slotRecords.h"
#include "core/gameManager.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "platform/time/date.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"

/// Somebody who plays, saves, leaves and comes back in any order. ANY_ORDER=100000 takes a while.
class anyOrder : public testScene {
protected:
    static constexpr int byHand = 3, byThemselves = 6, way = byHand + byThemselves;

    struct state {
        int before;
        float time;
    };

    struct saved {
        int slot, number;
        bool isByHand;
    };

    std::vector<state> states;  // that games have been in: each saved game has the number of one for its chapter
    int present = -1;           // at home there is none

    static ref<saveGameSystem> saves() { return world().first<saveGameSystem>(); }

    static ref<gameManager> game() { return world().first<gameManager>(); }

    void SetUp() override {
        const std::string
                data = persistentFolder() + "/data",
                system =
                        R"("slotBySaveStation": 3 } }, { "name": "saves", "saveGameSystem": { "isPhysicalSaveStation": false, "checkpointSlotsAmount": 6 } } ] })";
        writeFileSafely(data + "/game.json", R"({ "scenes": ["scenes/home.json", "scenes/hill.json", "scenes/lake.json"] })");
        writeFileSafely(data + "/scenes/home.json", R"({ "objects": [ { "name": "game", "gameManager": { )" + system);
        for (const char* scene : {"hill", "lake"})
            writeFileSafely(data + "/scenes/" + scene + ".json",
                    R"({ "objects": [ { "name": "game", "gameManager": { "loadEnabled": true, )" + system);
        setDataFolder(data);
        goTo(0);
    }

    std::vector<saved> all() const {
        std::vector<saved> list;
        for (const auto& its : saves()->loadFile())
            if (its->saveNumber != way) list.push_back({its->saveNumber, std::stoi(its->chapterNumberAndName), !its->isCheckpointSave});
        return list;
    }

    void play(float time) {
        states.push_back({present, time + (present < 0 ? 0 : states[present].time)});
        present = static_cast<int>(states.size()) - 1;
        game()->playTime += time;
        game()->chapterInfo = toText(present);
    }

    void reachRing(float time) { play(time), saves()->saveGameCheckpoint(nullptr, 1, 0, true, false); }

    void goTo(int scene) { loadScene(scene), arrive(); }

    void arrive() {
        frames(2);
        present = -1;
        if (currentSceneIndex() == 0) return;
        for (const auto& its : saves()->loadFile())
            if (its->saveNumber == game()->lastSaveNumber) present = std::stoi(its->chapterNumberAndName);
        play(0);
    }

    /// Two windows play with one folder. That is what the other one knows.
    struct window {
        int present = -1, scene = 0, slot = -1;
        std::int64_t lastDate = -1;
        std::vector<std::int64_t> dates;
        float before = 0, time = 0;
    } other;

    void goToOtherWindow() {
        gameManager* its = &*game();
        const window here{
                present, currentSceneIndex(), its->lastSaveNumber, its->lastSaveDate, its->savedDates, its->playTimeBefore, its->playTime};
        if (other.scene != currentSceneIndex()) loadScene(other.scene), frames(2), its = &*game();
        present = other.present, its->chapterInfo = toText(present);
        its->lastSaveNumber = other.slot, its->lastSaveDate = other.lastDate, its->savedDates = other.dates,
        its->playTimeBefore = other.before, its->playTime = other.time;
        other = here;
    }

    /// What of the first one is not in the second one.
    float lost(int one, int other) const {
        const float time = states[one].time;
        while (one >= 0 && other >= 0 && one != other) (one > other ? one : other) = states[std::max(one, other)].before;
        return one < 0 || other < 0 ? time : time - states[one].time;
    }

    void load(int slot) {
        for (const auto& its : saves()->loadFile())
            if (its->saveNumber == slot) game()->getPlayerPrefsInfo(its);
        arrive();
    }

    void remove(int slot) { saves()->currentButtonIndex = slot, saves()->canDelete = true, saves()->deleteGame(); }

    /// As earlier versions left them: their dates tell no number. Where a clock had been set back, several are of one second.
    static void makeEarlier(bool ofOneSecond = false) {
        const auto list = saves()->loadFile();
        std::int64_t last = 0;
        for (const auto& its : list) {
            its->saveDate -= ticksOf(its->saveDate) % 10'000'000 - (its->saveNumber == way ? 0 : 800'360);
            if (ofOneSecond && last) its->saveDate = last + 1;
            last = its->saveDate;
        }
        writeRecords(savedFile(game()->getDataPath() + game()->getDataName() + ".txt"), list);
    }

    int doAnything() {  // the slot that he has chosen himself
        if (randomIntBelow(0, 8) == 0) return goToOtherWindow(), -1;
        const auto list = saves()->loadFile();
        const auto loadAny = [&] { game()->getPlayerPrefsInfo(list[randomIntBelow(0, static_cast<int>(list.size()))]), arrive(); };
        const int what = randomIntBelow(0, present < 0 ? 5 : 20), slot = randomIntBelow(0, byHand), scene = randomIntBelow(1, 3);
        if (what == 15 || what == 16) other = {};  // closed before that with which it goes on may be gone
        if (present < 0) {
            if (what == 4 && other.present < 0) makeEarlier();
            else if (what == 0 || list.empty()) goTo(scene);
            else if (what == 1) saves()->continueGame(), arrive();
            else loadAny();
        } else if (what < 6) play(std::array{2.f, 40.f, 70.f, 400.f, 3600.f, 9000.f}[what]);
        else if (what < 9) saves()->saveGameCheckpoint(nullptr, 1, 0, true, false);
        else if (what < 11) saves()->saveGameWhenReturningHomeMenu(), goTo(0);
        else if (what == 11) goTo(0);  // the window was closed
        else if (what == 12) saves()->saveGameCheckpoint(nullptr, 1, scene, true, true), saves()->activateAutoLoad(), arrive();
        else if (what == 13) saves()->loadSceneAgain() ? arrive() : goTo(currentSceneIndex());
        else if (what == 14 && saves()->reloadLastCheckpoint()) arrive();
        else if (what == 15) return saves()->saveCurrentGame(slot, false, false, -1, -1, false), slot;
        else if (what == 16) return remove(slot), slot;
        else if (what == 17 && !list.empty()) loadAny();
        // he closed the window on his way, or died
        else if (what >= 18) saves()->saveGameCheckpoint(nullptr, 1, scene, true, true), what == 18 ? goTo(0) : saves()->cancelTravel();
        return -1;
    }
};

TEST_F(anyOrder, costsNobodyMoreThanAMinuteWhileASlotIsFree) {
    expectAnyLog();
    const char* wanted = std::getenv("ANY_ORDER");
    const std::string folder = persistentFolder() + "/";
    int full = 0;
    for (int i = 0, times = wanted ? std::atoi(wanted) : 1200; i < times && !HasFailure(); ++i) {
        if (i % 200 == 0) setPersistentFolder(folder + toText(i)), states.clear(), other = {}, goTo(0);  // as if nobody had ever played
        const auto before = all();
        const int chosen = doAnything();
        const auto after = all();
        const auto more = std::ranges::count_if(before, [](const saved& its) { return its.slot >= byHand; }) - byThemselves;
        const float most = more < 0 ? 61 : 301;
        full += more >= 0;
        for (const saved& its : before) {
            float least = states[its.number].time;
            for (const saved& other : after) least = std::min(least, lost(its.number, other.number));
            if (its.slot != chosen) EXPECT_LE(least, its.isByHand ? 61 : most) << "step " << i << ", slot " << its.slot;
        }
    }
    EXPECT_GT(full, 0);
}

/// They told other things where a game's number stands now, often the same of several.
TEST_F(anyOrder, takesNoTwoGamesOfAnEarlierVersionForOne) {
    for (const bool ofOneSecond : {false, true}) {
        SCOPED_TRACE(ofOneSecond);
        setPersistentFolder(persistentFolder() + "/next");
        for (const float time : {3600.f, 7200.f}) goTo(1), reachRing(time);
        makeEarlier(ofOneSecond);
        game()->getPlayerPrefsInfo(saves()->loadFile()[1]), arrive(), reachRing(70);
        ASSERT_EQ(saves()->loadFile().size(), 2u);
        EXPECT_NEAR(saves()->loadFile()[0]->playTime, 3600, 1);
        EXPECT_NEAR(saves()->loadFile()[1]->playTime, 7270, 1);
    }
}

/// The clock was a year ahead, and the other window plays on.
TEST_F(anyOrder, leavesAloneWhatAnotherWindowSavesAfterADeletion) {
    goTo(1), reachRing(100);
    const auto list = saves()->loadFile();
    list.back()->saveDate += std::int64_t(365 * 86'400) * 10'000'000;
    writeRecords(savedFile(game()->getDataPath() + game()->getDataName() + ".txt"), list);
    goTo(1), play(0), saves()->saveCurrentGame(0, false, false, -1, -1, false);
    const auto dates = game()->savedDates;
    remove(0);
    goTo(1), reachRing(3600);
    goTo(1), play(0), game()->savedDates = dates, reachRing(100);
    EXPECT_EQ(saves()->loadFile().size(), 3u);
}

/// The other window deletes what he has loaded, and goes on from an older one.
TEST_F(anyOrder, takesNobodysPlaceWhenWhatHeLoadedIsGone) {
    goTo(1), play(100), saves()->saveCurrentGame(0, false, false, -1, -1, false);
    play(7200), saves()->saveCurrentGame(1, false, false, -1, -1, false);
    load(1), goToOtherWindow();
    remove(1), load(0), reachRing(1800), reachRing(1800);
    goToOtherWindow(), reachRing(40);
    EXPECT_EQ(all().size(), 3u);
}

/// With many games in the list, steps of some minutes count as the same game: each window took the other's place again and again.
TEST_F(anyOrder, leavesBothTheirHoursToTwoWindowsThatGoOnWithOneGame) {
    for (int i = 0; i < byThemselves + 10; ++i) goTo(1), reachRing(3600);
    game()->getPlayerPrefsInfo(saves()->loadFile().back()), arrive();
    other = {present, 1, game()->lastSaveNumber, game()->lastSaveDate, {}, game()->playTimeBefore};
    for (int i = 0; i < 24; ++i) reachRing(300), goToOtherWindow();
    for (const int last : {present, other.present}) {
        float least = states[last].time;
        for (const saved& one : all()) least = std::min(least, lost(last, one.number));
        EXPECT_LE(least, 1201);
    }
}

/// He dies and goes on. Meanwhile the other one, who began from the same place, has played on for ten minutes and is closed.
TEST_F(anyOrder, leavesTheOtherWindowWhatItMadeOfTheSameGame) {
    for (int i = 0; i < byThemselves; ++i) goTo(1), reachRing(3600);
    goTo(1), reachRing(1000);
    const int slot = all().back().slot;
    load(slot), goToOtherWindow(), load(slot);
    reachRing(290), saves()->reloadLastCheckpoint(), arrive();
    goToOtherWindow(), reachRing(580);
    goToOtherWindow(), reachRing(1);
    EXPECT_EQ(all().size(), byThemselves + 2u);
}

/// With twenty in the list, a look of half a minute took the place of one of nineteen minutes.
TEST_F(anyOrder, takesNoPlayedGameForALook) {
    for (int i = 0; i < 20; ++i) goTo(1), reachRing(1260);
    goTo(1), reachRing(360), goTo(1), reachRing(35);
    EXPECT_EQ(all().size(), 22u);
}

/// Each left an entry of an hour behind, up to the end of all slots: there the shortest game went, whoever had played it.
TEST_F(anyOrder, fillsNoListWithTriesAtOnePlace) {
    goTo(1), play(3600), saves()->saveCurrentGame(0, false, false, -1, -1, false), reachRing(7200);
    for (int i = 0; i < 40; ++i) game()->getPlayerPrefsInfo(saves()->loadFile().front()), arrive(), reachRing(240);
    EXPECT_LE(all().size(), 2u * byThemselves);
}

/// Also where the old one was saved by an earlier version, whose dates tell no number.
TEST_F(anyOrder, fillsNoListWithTriesAtAPlaceOfAnEarlierVersion) {
    goTo(1), play(3600), saves()->saveCurrentGame(0, false, false, -1, -1, false);
    makeEarlier();
    for (int i = 0; i < 40; ++i) game()->getPlayerPrefsInfo(saves()->loadFile().front()), arrive(), reachRing(240);
    EXPECT_LE(all().size(), 2u * byThemselves);
}

/// He looked once more at what he had saved by hand, ten minutes before.
TEST_F(anyOrder, costsNobodyWhatHeHasGoneBackFrom) {
    for (int i = 0; i < byThemselves - 1; ++i) goTo(1), reachRing(3600);
    goTo(1), play(3000), saves()->saveCurrentGame(0, false, false, -1, -1, false), reachRing(590);
    load(0), reachRing(40);
    EXPECT_EQ(all().size(), byThemselves + 2u);
}

/// Two places saved by hand lie five minutes apart. He tries ten from the first one, then a look from the second.
TEST_F(anyOrder, costsNobodyTwiceAMoment) {
    for (int i = 0; i < byThemselves; ++i) goTo(1), reachRing(3600);
    goTo(1), play(3600), saves()->saveCurrentGame(0, false, false, -1, -1, false);
    play(290), saves()->saveCurrentGame(1, false, false, -1, -1, false);
    load(0), reachRing(570);
    load(1), reachRing(40);
    EXPECT_EQ(all().size(), byThemselves + 4u);
}

/// The list was long, so what he had gone back from counted as his own; then he deletes others in the menu, and plays on.
TEST_F(anyOrder, takesNoSecondPlaceAfterDeletions) {
    for (int i = 0; i < byThemselves + 8; ++i) goTo(1), reachRing(3600);
    goTo(1), play(3600), saves()->saveCurrentGame(0, false, false, -1, -1, false);
    play(900), saves()->saveCurrentGame(1, false, false, -1, -1, false);
    load(0), reachRing(100);
    for (int slot = byHand; slot < way; ++slot) remove(slot);
    const auto before = all().size();
    reachRing(100);
    EXPECT_EQ(all().size(), before) << "it is the same game";
}

/// He had taken a way in an earlier version.
TEST_F(anyOrder, forgetsADeletedGameOfAnEarlierVersionAltogether) {
    goTo(1), play(3600), saves()->saveGameCheckpoint(nullptr, 1, 2, true, true), saves()->activateAutoLoad(), arrive();
    makeEarlier(), goTo(0);
    remove(all().front().slot);
    EXPECT_TRUE(saves()->loadFile().empty());
}
