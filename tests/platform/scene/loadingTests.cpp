#include "platform/scene/layers.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/assets.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"
#include <filesystem>

class loading : public testScene {
public:
    loading() { setDataFolder("tests/data"), diary::text.clear(); }

    std::string present() { return world().roots().empty() ? "" : world().roots().back()->object().name; }
};

TEST_F(loading, exchangesTheSceneAtTheEndOfTheFrame) {
    const int before = currentSceneIndex();  // -1, or what a test before this one has loaded
    EXPECT_TRUE(sceneCount() == 3 && findOrListScene("garden") == 1 && findOrListScene("gardn") == -1);
    auto old = world().create("old"), kept = world().create("kept", old);
    world().keepAcrossScenes(kept);
    loadScene(0);
    EXPECT_TRUE(old && currentSceneIndex() == before);  // the caller goes on
    frames(1);
    EXPECT_TRUE(!old && kept && currentSceneIndex() == 0 && present() == "hall");
    EXPECT_EQ(world().find("hall")->get<thing>()->other, world().find("hall/lamp")->get<thing>());
    EXPECT_EQ(diary::text, "hall.created hall.on lamp.created lamp.on");
    frames(1);
    EXPECT_TRUE(diary::text.ends_with("lamp.on hall.start lamp.start hall.step lamp.step hall.frame lamp.frame hall.late lamp.late"));
}

TEST_F(loading, inTheBackgroundShowsItsProgressAndNothingOfTheNewScene) {
    loadScene(0);
    frames(1);
    loadSceneInBackground(1);
    float last = 0;
    while (loadingProgress() < 1) {
        EXPECT_TRUE(loadingProgress() >= last && loadingProgress() <= 0.9f);
        EXPECT_TRUE(currentSceneIndex() == 0 && world().all<thing>().size() == 2);
        last = loadingProgress();
        frames(1);
    }
    EXPECT_EQ(last, 0.9f);
    EXPECT_TRUE(currentSceneIndex() == 1 && world().all<thing>().size() == 100 && present() == "garden");
}

TEST_F(loading, keepsThePresentSceneWhenTheNextCannotBeRead) {
    loadScene(0);
    frames(1);
    expectLog("there is no scene 7: game.json lists 3");
    loadScene(7);
    expectLog("missing.json: cannot be read");
    loadSceneInBackground(2);
    while (loadingProgress() < 1) frames(1);
    EXPECT_TRUE(currentSceneIndex() == 0 && present() == "hall");
}

TEST_F(loading, layersHaveNames) {
    EXPECT_TRUE(layerIndexNamed("Scanner") == 8 && layerIndexNamed("") == -1 && layerIndexNamed("none") == -1
            && layerName(2) == "Ignore Raycast" && layerName(40).empty());
    EXPECT_EQ(maskOfLayers({"Default", "Scanner", "none"}).bits, 0x101u);
    EXPECT_EQ(maskOfLayers({"Scanner", "Can Be Hit"}).bits, 0x105u);
}

TEST_F(loading, checkingAllDataCountsItsFaultsAndStartsNothing) {
    std::filesystem::create_directories(persistentFolder());
    std::filesystem::copy("tests/data", persistentFolder() + "/data", std::filesystem::copy_options::recursive);
    setDataFolder(persistentFolder() + "/data");  // where nobody has read anything yet
    expectLog("game.json: scenes: there is no 'scenes/missing.json'");
    expectLog("shares: \"thing.busi\" is nothing");
    expectLog("calls: nothing beside it can \"opne\"");
    expectLog("templates/endless.json: endless/more: template: a template cannot contain itself");
    writeFileSafely(persistentFolder() + "/data/templates/aGuard.json",
            R"({ "characterFactionManager": { "factionName": "Gaurds" }, "children": [ { "name": "friend", "characterFactionManager": { "factionName": "Guards" } } ] })");
    writeFileSafely(persistentFolder() + "/data/templates/factions.json",
            R"({ "factionSystem": { "factionList": [ { "Name": "Guards" } ] } })");
    expectLog("templates/aGuard.json: aGuard: characterFactionManager.factionName: there is no \"Gaurds\", did you mean Guards?");
    writeFileSafely(persistentFolder() + "/data/templates/gun.json",
            R"({ "name": "gun", "weaponSystem": { "layer": ["Default"] }, "playerWeaponSystem": { "layer": "Can Be Hit" } })");
    expectLog("templates/gun.json: gun: weaponSystem.layer: \"Can Be Hit\" has more: Ignore Raycast");
    writeFileSafely(persistentFolder() + "/data/scenes/plank.json",
            R"({ "objects": [ { "name": "plank", "fallingPlatform": { "fallInTouch": true } } ] })");
    EXPECT_EQ(findDataFaults(), 6);  // that a plank falls for good may be meant
    EXPECT_THAT(logged().back().text, testing::EndsWith(" 6 faults, 1 to look at"));
    EXPECT_TRUE(world().roots().empty() && diary::text.empty());
}

TEST_F(loading, objectsOfOneSceneCanBeFoundByTheFirstCreationCallback) {
    const auto first = build(R"([ { "cook": {} }, { "children": [ { "cook": {} } ] }, { "active": false, "cook": {} } ])");
    EXPECT_EQ(first->get<cook>()->neighbours, 2);
    EXPECT_EQ(world().copy(first)->get<cook>()->neighbours, 3);
    const auto made = world().create("late");
    {
        const scene::callbackDeferral complete;
        made->add<cook>();
        world().create("later")->add<cook>();
    }
    EXPECT_EQ(made->get<cook>()->neighbours, 5);
}
