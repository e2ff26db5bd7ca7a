/*
 * Checks on a real disk that files are replaced whole or not at all, and that preferences kept in
 * such a file outlive their object. Each test gets a fixture of its own, whose destructor removes
 * the test folder. Preferences change in memory and reach the file through write() or when their
 * object is destroyed, so tests close an inner block before they read the file again. Time zone,
 * signals and size limits belong to the whole process, not to one test.
 */
#include "platform/storage/files.h"
#include "platform/time/date.h"
#include "platform/storage/preferences.h"
#include "tests/support/testScene.h"
#include <csignal>
#include <filesystem>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

/// Has a folder of its own, which is gone afterwards.
class storage : public testScene {
public:
    // file is built from folder, so folder has to be declared first. Nothing makes the folder deep
    // beforehand; the first write to file must do it.
    const std::string folder = persistentFolder() + "/test", file = folder + "/deep/file";

    ~storage() override { std::filesystem::remove_all(folder); }
};

TEST_F(storage, replacesWholeFilesAndListsThem) {
    // The length is given because the text would otherwise end at the zero after the a.
    const std::string binary("a\0\r\n\xFF", 5);
    EXPECT_FALSE(readFile(file));
    EXPECT_TRUE(writeFileSafely(file, "old") && writeFileSafely(file, binary));
    EXPECT_EQ(readFile(file), binary);
    EXPECT_TRUE(writeFileSafely(folder + "/b", "") && writeFileSafely(folder + "/a", ""));
    // b was written before a, so the order comes from sorting. The folder deep is no file and is
    // left out.
    EXPECT_EQ(filesIn(folder), (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(filesBelow(folder), (std::vector<std::string>{"a", "b", "deep/file"}));
    EXPECT_TRUE(filesIn(folder + "/nowhere").empty());
    EXPECT_TRUE(deleteFile(file) && deleteFile(file) && !fileExists(file));
    EXPECT_FALSE(deleteFile(folder));
    EXPECT_FALSE(readFile("/dev/null")) << "what is no file may never end";
}

TEST_F(storage, findsFilesByPatternAndCopiesThem) {
    for (const char* name : {"shot_1.png", "shot_2.png", "shot.txt"}) ASSERT_TRUE(writeFileSafely(folder + "/" + name, name));
    EXPECT_EQ(filesIn(folder, "shot_?.png"), (std::vector<std::string>{"shot_1.png", "shot_2.png"}));
    ASSERT_TRUE(writeFileSafely(folder + "/notes", ""));
    EXPECT_EQ(stemsIn(folder), (std::vector<std::string>{"notes", "shot", "shot_1", "shot_2"}));
    EXPECT_TRUE(copyFile(folder + "/shot_1.png", folder + "/shot_3.png"));
    EXPECT_EQ(readFile(folder + "/shot_3.png"), "shot_1.png");
    EXPECT_FALSE(copyFile(folder + "/nothing", folder + "/shot_3.png"));
    EXPECT_EQ(readFile(folder + "/shot_3.png"), "shot_1.png");
    EXPECT_GT(creationTime(folder + "/shot_3.png"), 1.7e9);
    EXPECT_EQ(creationTime(folder + "/nothing"), 0);
}

TEST_F(storage, datesAreTheOnesOnThePlayersClock) {
    ::setenv("TZ", "XYZ-5:30", 1);  // half past five ahead
    ::tzset();
    const std::int64_t local = currentLocalDate();
    ::setenv("TZ", "UTC", 1);
    ::tzset();
    // Both values carry the same mark in their top bits, which cancels here. What is left counts
    // 10,000,000 to the second: 5.5 * 3600 is 19,800 seconds, with a minute allowed for the time
    // between the two calls.
    const std::int64_t ahead = local - currentLocalDate();
    EXPECT_NEAR(static_cast<double>(ahead) / 1e7, 5.5 * 3600, 60);
    EXPECT_EQ(static_cast<std::uint64_t>(local) >> 62, 2u);
    EXPECT_EQ(dateText(637'134'336'000'000'000) + " " + timeText(637'134'336'000'000'000), "01/01/20 00:00");
    EXPECT_EQ(dateText(0), "");
}

TEST_F(storage, aFailedWriteIsReportedAndLeavesTheOldFile) {
    ASSERT_TRUE(writeFileSafely(file, "old"));
    // At its default this signal would kill the test at the limit; ignored, it lets the write fail
    // with an error instead.
    std::signal(SIGXFSZ, SIG_IGN);  // the disk is full after 1000 bytes
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // The hard limit stays as it was, or the old soft limit could not be put back.
    const rlimit small{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(writeFileSafely(file, std::string(5000, 'x')));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(readFile(file), "old");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder + "/deep"), {}), 1);
    EXPECT_FALSE(writeFileSafely(file + "/below a file", ""));
}

TEST_F(storage, whatAKilledWriterLeavesIsNoFileOfTheGame) {
    ASSERT_TRUE(writeFileSafely(file, "old"));
    if (const pid_t child = fork(); child) waitpid(child, nullptr, 0);
    else {  // dies in the middle of the write
        // A child inherits ignored signals, and the test above leaves this one ignored. Here it
        // has to kill.
        std::signal(SIGXFSZ, SIG_DFL);
        const rlimit small{1000, 1000}, noCore{0, 0};
        setrlimit(RLIMIT_CORE, &noCore);
        setrlimit(RLIMIT_FSIZE, &small);
        writeFileSafely(file, std::string(5000, 'x'));
        // Reached only if the write returns. The child must not go on in the test, where it would
        // delete the folder the parent still looks into.
        _exit(0);
    }
    EXPECT_EQ(readFile(file), "old");
    // The old file and the unfinished one, which filesBelow then leaves out.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder + "/deep"), {}), 2);
    EXPECT_EQ(filesBelow(folder), std::vector<std::string>{"deep/file"});
}

TEST_F(storage, preferencesSurviveARestart) {
    {
        preferences p(file);
        p.set("int", 0);
        p.set("float", 2.f);
        p.set("exact", 0.1f);
        p.set("text", "\"Zoë\"\n");
        p.set("gone", 1);
        p.remove("gone");
        EXPECT_TRUE(p.has("int") && p.number("float") == 2);
    }
    preferences p(file);
    EXPECT_TRUE(p.has("int") && !p.has("gone") && p.integer("gone", -1) == -1);
    EXPECT_TRUE(p.number("float") == 2 && p.number("exact") == 0.1f && p.text("text") == "\"Zoë\"\n");
    EXPECT_TRUE(p.integer("float") == 2 && p.number("int", 5) == 0 && p.text("int", "other") == "other");
    expectLog("is not a number");
    p.set("float", NAN);
    EXPECT_EQ(p.number("float"), 2);
    p.removeAll();
    EXPECT_TRUE(p.write() && !preferences(file).has("int"));
}

TEST_F(storage, whatAnotherWindowHasChosenSinceStays) {
    preferences(file).set("gone", 1);
    {
        // Both have read gone as 1. When other is destroyed it must add only speed to the file: if
        // it wrote all it holds, gone would come back and volume be lost. one is destroyed after
        // it and must not put back its own view, which lacks speed.
        preferences one(file), other(file);
        one.set("volume", 1);
        one.remove("gone");
        ASSERT_TRUE(one.write());
        other.set("speed", 2);
    }
    preferences p(file);
    EXPECT_TRUE(p.integer("volume") == 1 && p.integer("speed") == 2 && !p.has("gone"));
}

/// Of all that he had chosen only the last was written.
TEST_F(storage, preferencesAreWrittenAgainWhenTheirFileHasGone) {
    {
        preferences p(file);
        p.set("volume", 1);
        ASSERT_TRUE(p.write());
        // The volume was already saved, so writing only what changed since would lose it. Without
        // a file to add to, everything has to be written.
        deleteFile(file);
        p.set("speed", 2);
    }
    preferences p(file);
    EXPECT_TRUE(p.integer("volume") == 1 && p.integer("speed") == 2);
}

TEST_F(storage, preferencesThatTheDiskRefusedAreWrittenLater) {
    ASSERT_TRUE(writeFileSafely(folder + "/deep", "a file where the folder should be"));
    expectLog("could not be written");
    {
        preferences p(file);
        p.set("volume", 3);
        // All three attempts fail, but only the first is logged.
        for (int i = 0; i < 3; ++i) EXPECT_FALSE(p.write());
        EXPECT_EQ(logged().size(), 1u);
        deleteFile(folder + "/deep");  // there is room again
        EXPECT_TRUE(p.write() && fileExists(file));
        p.set("volume", 4);
    }
    EXPECT_EQ(preferences(file).integer("volume"), 4);
}

TEST_F(storage, damagedPreferencesAreSetAsideAndTheGameGoesOn) {
    for (const char* damaged : {R"({ "a": 1, "b)", "", "[]", "\xFF\xFE"}) {
        ASSERT_TRUE(writeFileSafely(file, damaged));
        expectLog("the preferences are damaged");
        preferences p(file);
        EXPECT_FALSE(p.has("a"));
        p.set("a", 2);
    }
    EXPECT_EQ(preferences(file).integer("a"), 2);
    // The first damaged content is still under the plain name, so later ones did not replace it.
    // Four set aside and the file itself make five.
    EXPECT_EQ(readFile(file + ".damaged"), R"({ "a": 1, "b)");
    EXPECT_EQ(filesIn(folder + "/deep").size(), 5u);
}

TEST_F(storage, aChangedPreferenceIsOnTheDiskASecondLater) {
    for (const double sinceTheStart : {500., 0.}) {  // a test before this one may have run for longer
        // In the second round the clock stands before the first one's, so a time remembered from
        // then must not hold the write back.
        gameTime().realTime = sinceTheStart;
        gamePreferences().removeAll();
        gamePreferences().set("volume", 0.5f);
        frames(2, 1);
        EXPECT_EQ(preferences(persistentFolder() + "/preferences.json").number("volume"), 0.5f);
        deleteFile(persistentFolder() + "/preferences.json");
    }
}
