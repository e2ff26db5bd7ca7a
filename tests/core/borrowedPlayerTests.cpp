#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/borrowedPlayer.h"
#include "input/playerInputManager.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"
#include <algorithm>

class borrowedPlayerTest : public testScene {};

/// A thing in use, a film and a thing steered from afar, which all have the same player in first person.
TEST_F(borrowedPlayerTest, isWholeAgainInWhateverOrderTheyLetGo) {
    const std::vector<borrowedPlayer::wishes> wishes = {
        {.hidesBody = true, .freesHands = true, .cursor = true, .hidesSecondaryHUD = true, .hidesMarks = true},
        {.usesThing = false, .showsBody = true, .closesAllKeys = true, .closesPauseKey = true, .cursor = true, .isMenu = true, .hidesAllHUD = true},
        {.restsHead = true, .restsKeys = true, .showsBody = true, .hidesAllHUD = true}};
    loadScene(sceneNamed("playground"));
    seconds(0.3f);
    std::vector<borrowedPlayer> borrowers(wishes.size());
    std::vector<ref<witness>> holders;
    for (auto& one : borrowers) one.know(world().find("players/Player 1/body")), holders.push_back(build(R"({ "name": "holder", "witness": {} })")->get<witness>());
    playerController& body = *borrowers[0].controller;
    playerCamera& rig = *borrowers[0].camera;
    const menuPause& menus = *borrowers[0].menus;
    rig.changeCameraToThirdOrFirstView();
    seconds(2);

    const auto figure = &body.getGravityCenter()->object();
    const auto isWhole = [&] {
        return body.canPlayerMove() && rig.cameraCanBeUsed && body.headTrackCanBeUsed && !body.isUsingDevice() && figure->isActive()
            && !menus.usingDevice && !menus.usingSubMenu && !menus.pauseGameInputPaused && !borrowers[0].keys->avoidInputActive;
    };
    const auto seesItself = [&] { return figure->isActive() && body.characterMeshSceneObject->isActive(); };
    ASSERT_TRUE(isWhole() && !seesItself());
    std::vector<std::size_t> order = {0, 1, 2};
    do {
        for (std::size_t i = 0; i < wishes.size(); ++i) borrowers[i].take(wishes[i], holders[i]);
        frames(2);
        EXPECT_TRUE(seesItself()) << "a film shows whom a device hides";
        for (const std::size_t i : order) {
            EXPECT_FALSE(body.canPlayerMove());
            EXPECT_TRUE(body.isUsingDevice());
            borrowers[i].giveBack(), frames(2);
        }
        EXPECT_TRUE(isWhole()) << order[0] << order[1] << order[2];
        EXPECT_FALSE(seesItself());
    } while (std::next_permutation(order.begin(), order.end()));
}
