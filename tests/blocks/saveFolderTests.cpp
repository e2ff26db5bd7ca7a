#include "blocks/saveFolder.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"
#include <filesystem>

class saveFolderTests : public testScene {
protected:
    const std::string path = persistentFolder() + "/Save/";

    std::vector<std::string> there() const { return filesIn(path); }
};

TEST_F(saveFolderTests, changesAllOrNothing) {
    saveFolder folder(path);
    folder.put("a", "1");
    folder.put("b", std::string("two\nlines\0", 10));
    EXPECT_EQ(folder.read("a"), "1") << "the newest content, written yet or not";
    EXPECT_TRUE(there().empty());
    EXPECT_TRUE(folder.commit());
    folder.waitForJournalDeletion();
    EXPECT_EQ(there(), (std::vector<std::string>{"a", "b"}));
    folder.remove("a");
    folder.put("b", "3");
    EXPECT_FALSE(folder.read("a"));
    EXPECT_TRUE(folder.commit());
    folder.waitForJournalDeletion();
    EXPECT_EQ(there(), std::vector<std::string>{"b"});
    EXPECT_EQ(saveFolder(path).read("b"), "3");
}

/// Killed after the one file was written and before the others were.
TEST_F(saveFolderTests, theNextRunFinishesWhatWasBegun) {
    std::filesystem::create_directories(path + "b");  // nothing can take its place
    saveFolder folder(path);
    expectLog("no room for all files");
    folder.put("a", "1");
    folder.put("b", std::string(70'000, '\n'));
    EXPECT_TRUE(folder.commit()) << "it is saved";
    EXPECT_EQ(there(), (std::vector<std::string>{"Unfinished Save", "a"}));
    EXPECT_EQ(folder.read("b")->size(), 70'000u);
    std::filesystem::remove(path + "b");
    EXPECT_EQ(saveFolder(path).read("b"), folder.read("b"));  // which waits for the disk as it goes
    EXPECT_EQ(there(), (std::vector<std::string>{"a", "b"}));
}

/// Each knew only its own, and wiped out the other's with the next save.
TEST_F(saveFolderTests, whatHasFoundNoPlaceIsKnownToEachWindowThatSaves) {
    std::filesystem::create_directories(path + "b");
    expectAnyLog();
    saveFolder one(path), other(path);
    for (const char* content : {"1", "2", "3", "4"}) {
        saveFolder& its = content[0] % 2 ? one : other;
        const auto turn = its.lock();
        if (content[0] > '1') EXPECT_EQ(its.read("b"), std::string(1, static_cast<char>(content[0] - 1)));
        its.put("b", content);
        EXPECT_TRUE(its.commit());
    }
}

TEST_F(saveFolderTests, aDamagedOrHostileListIsSetAside) {
    std::filesystem::create_directories(path + "b");
    expectAnyLog();
    saveFolder folder(path);
    folder.put("b", "two");
    folder.commit();
    const std::string whole = readFile(path + "Unfinished Save").value();
    std::filesystem::remove(path + "b");
    for (std::size_t i = 0; i < whole.size(); ++i) {
        std::string altered = whole;
        altered[i] ^= 1 << i % 8;
        writeFileSafely(path + "Unfinished Save", altered);
        saveFolder next(path);
        EXPECT_FALSE(next.read("b")) << i;
        EXPECT_EQ(next.takeDamagedFiles(), std::vector<std::string>{"Unfinished Save"});
    }
    for (const char* name : {"../outside", "/outside", "..", ""}) {
        saveFolder other(persistentFolder() + "/other/");
        std::filesystem::create_directories(persistentFolder() + "/other/" + name + "/x");
        other.put(name, "!");
        other.commit();
        if (const auto list = readFile(persistentFolder() + "/other/Unfinished Save")) writeFileSafely(path + "Unfinished Save", *list);
        saveFolder next(path);
        next.read("a");
        EXPECT_FALSE(next.takeDamagedFiles().empty()) << name;
        std::filesystem::remove_all(persistentFolder() + "/other");
    }
}

/// It may belong to somebody else, or the disk has a fault: what is saved next must not take its place.
TEST_F(saveFolderTests, aFileThatCannotBeReadIsSetAside) {
    std::filesystem::create_directories(path);
    for (const char* name : {"a", "Unfinished Save"}) std::filesystem::create_symlink("/proc/self/mem", path + name);
    for (int i = 0; i < 2; ++i) expectLog("cannot be read");
    saveFolder folder(path);
    folder.put("a", "1");
    EXPECT_TRUE(folder.commit());
    folder.waitForJournalDeletion();
    EXPECT_EQ(folder.takeDamagedFiles(), (std::vector<std::string>{"Unfinished Save", "a"}));
    for (const char* name : {"a.damaged", "Unfinished Save.damaged"}) EXPECT_TRUE(std::filesystem::is_symlink(path + name));
}

TEST_F(saveFolderTests, whatTheDiskRefusesIsForgottenOrKeptForThisRun) {
    const std::string place = persistentFolder() + "/file";
    for (const char* noRoomFor : {"nothing", "b", "a"}) {
        SCOPED_TRACE(noRoomFor);
        std::filesystem::remove_all(place);
        writeFileSafely(place, "no folder");
        saveFolder folder(place + "/");
        folder.put("a", "1");
        EXPECT_FALSE(folder.commit());
        EXPECT_FALSE(folder.read("a"));
        folder.put("a", "1");
        EXPECT_FALSE(folder.commit(true));
        EXPECT_EQ(folder.read("a"), "1");

        std::filesystem::remove(place);
        std::filesystem::create_directories(place + "/" + noRoomFor);
        expectAnyLog();
        saveFolder anotherWindow(place + "/");
        for (const char* name : {"a", "b"}) anotherWindow.put(name, "2");
        EXPECT_TRUE(anotherWindow.commit());
        for (const char* name : {"a", "b"}) EXPECT_EQ(folder.read(name), "2") << "or the next save would undo the other's";
    }
}

/// It had saved just before the disk was full, and tidies up.
TEST_F(saveFolderTests, whatTheDiskRefusesOutlastsTheTidyingOfAnotherWindow) {
    const std::string place = persistentFolder() + "/", last = place + "Unfinished Save";
    saveFolder folder(place);
    EXPECT_FALSE(folder.read("a"));
    writeFileSafely(last, "in its places");
    std::filesystem::create_directories(last + ".new");
    folder.put("a", "1");
    EXPECT_FALSE(folder.commit(true));
    deleteFile(last);
    EXPECT_EQ(folder.read("a"), "1");
}
