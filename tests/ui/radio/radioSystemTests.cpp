#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/storage/files.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "tests/support/whistle.h"
#include "ui/radio/radioSystem.h"
#include "ui/radio/songsManager.h"
#include <filesystem>

class radioTests : public testScene {
protected:
    void SetUp() override { std::filesystem::create_directories(folder); }

    void TearDown() override {
        testScene::TearDown();
        std::filesystem::remove_all(folder);
    }

    void put(const std::string& name, float seconds) const { EXPECT_TRUE(writeFileSafely(folder + "/" + name, whistle(seconds))); }

    void begin(const std::string& settings = "") {
        build(R"([ { "name": "songs", "songsManager": { "absolutePathBuild": ")" + folder + R"(" } },
            { "name": "radio", "canvas": {}, "radioSystem": { )"
                + settings
                + R"( "radioVolume": 1, "radioActive": true, "currentSongNameText": "title", "songLenghtSlider": "bar", "playButton": "play", "pauseButton": "pause",
              "songListElementParent": "list", "songListElement": "list/entry" }, "children": [ { "name": "title", "uiText": {} }, { "name": "play" }, { "name": "pause", "active": false },
              { "name": "bar", "uiSlider": { "onValue": [ { "on": "..", "call": "setSongPart" } ] } }, { "name": "list", "children": [ { "name": "entry", "uiText": {} } ] } ] } ])");
        songs = world().find("songs")->get<songsManager>();
        radio = world().find("radio")->get<radioSystem>();
        frames(1);
        while (!songs->allSongsLoaded()) std::this_thread::yield(), frames(1);
        frames(2);
    }

    std::string title() const { return world().find("radio/title")->get<uiText>()->text; }

    bool offersToPlay() const { return world().find("radio/play")->isActive() && !world().find("radio/pause")->isActive(); }

    std::string folder = testing::TempDir() + "songs #" + std::to_string(getpid());
    ref<songsManager> songs;
    ref<radioSystem> radio;
};

TEST_F(radioTests, theFolderGivesThoseSongsThatCanBePlayed) {
    put("a.long #1.wav", 1);
    put("b.WAV", 1);
    put("c.mp3", 1);
    EXPECT_TRUE(writeFileSafely(folder + "/broken.ogg", "no sound"));
    expectLog("broken.ogg");
    begin();
    ASSERT_EQ(songs->clips.size(), 1u);
    const auto entry = world().find("radio/list/Song List Element (a)");
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->get<uiText>()->text(), "a");
}

TEST_F(radioTests, withoutAFolderItPlaysTheSongsOfTheScene) {
    std::filesystem::remove_all(folder);
    begin();
    songs->useInternalSongsList = true;
    songs->internalClips = {nullptr};  // a line left empty in the data is no song
    songs->ReloadSounds();
    EXPECT_TRUE(std::any_of(logged().begin(), logged().end(),
            [](const logLine& line) { return line.text.find("Directory with song files doesn't exist.") != std::string::npos; }));
    radio->setNextSong();
    radio->playCurrentSong();
    EXPECT_FALSE(radio->playingSong);
}

TEST_F(radioTests, songsFollowEachOtherToTheEndOfTheList) {
    for (const char* name : {"one.wav", "stone.wav"}) put(name, 1);
    atAllRates([&] {
        for (const bool repeats : {false, true}) {
            begin(repeats ? R"("repeatList": true,)" : "");
            const auto first = songs->clips[0]->file(), second = songs->clips[1]->file();
            const auto called = [](const std::string& file) { return file.substr(0, file.find('.')); };
            radio->playCurrentSong();
            EXPECT_EQ(title(), called(first));
            seconds(0.5f);
            EXPECT_NEAR(world().find("radio/bar")->get<uiSlider>()->value, 0.5f, 0.1f);
            radio->pauseCurrentSong();
            seconds(1);
            EXPECT_EQ(title(), called(first));
            radio->playCurrentSong();
            seconds(0.7f);
            EXPECT_EQ(title(), called(second));
            seconds(1);
            EXPECT_EQ(radio->playingSong, repeats);
            EXPECT_EQ(radio->currentIndex, 0);
            EXPECT_EQ(offersToPlay(), !repeats);
            world().clear(true);
        }
    });
}

TEST_F(radioTests, anEntryPlaysItsOwnSong) {
    for (const char* name : {"stone.wav", "one.wav"}) put(name, 1);
    begin();
    songs->ReloadSounds();  // the same files, in any order
    while (!songs->allSongsLoaded()) std::this_thread::yield(), frames(1);
    for (const char* name : {"one", "stone"}) {
        radio->selectSongOnList(world().find("radio/list/Song List Element (" + std::string(name) + ")"));
        EXPECT_EQ(title(), name);
        EXPECT_FALSE(offersToPlay());
    }
    radio->pauseCurrentSong();  // who asks for the next one wants to hear it
    radio->setNextSong();
    EXPECT_EQ(title(), "one");
    seconds(1.2f);
    EXPECT_TRUE(title() == "stone" || !radio->playingSong) << "it never ends";
    radio->object().setActive(false);
    EXPECT_FALSE(radio->playingSong);
}

TEST_F(radioTests, playsASongAgainThoughItWasNeverSwitchedOn) {
    put("one.wav", 1);
    begin();
    radio->radioActive = false;
    for (int times = 0; times < 2; ++times) {
        radio->playCurrentSong();
        EXPECT_TRUE(radio->source->isPlaying());
        seconds(1.5f);
    }
}

TEST_F(radioTests, randomMeansAnotherOne) {
    for (const char* name : {"a.wav", "b.wav", "c.wav"}) put(name, 1);
    begin(R"("playSongsRandomly": true,)");
    for (int i = 0, last = radio->currentIndex; i < 20; last = radio->currentIndex, ++i) {
        i % 2 ? radio->setNextSong() : radio->setPreviousSong();
        EXPECT_NE(radio->currentIndex, last);
    }
}

TEST_F(radioTests, whoIsSwitchedOnBeforeTheSongsAreThereStillPlays) {
    put("one.wav", 9);
    begin();
    build(R"({ "name": "car", "radioSystem": { "playSongsOnActive": true } })");
    const auto early = world().find("car")->get<radioSystem>();
    songs->ReloadSounds();  // as at the start
    early->setRadioActiveState(true);
    while (!songs->allSongsLoaded()) std::this_thread::yield(), frames(1);
    frames(3);
    EXPECT_TRUE(early->playingSong);
}
