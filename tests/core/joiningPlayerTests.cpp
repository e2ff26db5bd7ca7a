#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerCharactersManager.h"
#include "damage/health.h"
#include "platform/physics/capsuleCollider.h"
#include "tests/support/playerScene.h"
#include "ui/menuPause.h"

using joiningPlayer = playerScene;

TEST_F(joiningPlayer, isFreeWhateverHoldsTheFirstOne) {
    for (const std::string_view what : {"nothing", "menu", "pause", "rides", "runs", "crouches", "crouches below a roof", "is spared"}) {
        SCOPED_TRACE(what);
        build(R"({ "template": "input/actions" })");
        const auto all = build(R"({ "name": "players", "children": [ { "name": "first", "template": "character", "localPosition": [0, 0.05, 0] } ],
            "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "first", "newPlayerPositionOffset": [2, 0, 0], "currentNumberOfPlayers": 2 }, "gameManager": { "charactersManager": "." } })")->get<playerCharactersManager>();
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [50, 1, 50] } })");
        seconds(0.5f);
        const auto& first = *all->playerList[0];
        const auto menus = first.pauseManager;
        const auto by = world().create("seat")->add<playerController>();
        if (what == "menu") menus->openOrCloseIngameMenu("Any", true, {}, false, true);
        if (what == "pause") menus->pauseGame();
        if (what == "rides") first.playerControllerManager->hold({playerController::held::capsule, playerController::held::gravity, playerController::held::ownBody}, by);
        if (what == "runs") first.playerControllerManager->setRunnningState(true);
        if (what.starts_with("crouches")) first.playerControllerManager->crouch();
        if (what == "crouches below a roof") build(R"({ "localPosition": [0, 1.7, 0], "boxCollider": { "size": [2, 1, 2] } })");
        if (what == "is spared") first.playerControllerSceneObject->get<health>()->setInvincibleStateDuration(0.3f);
        frames(3);
        all->setNumberOfPlayers(false);
        frames(3);
        if (what == "menu") menus->openOrCloseIngameMenu("Any", false, {}, false, true);
        if (what == "pause") menus->pauseGame();
        seconds(0.5f);
        ASSERT_EQ(all->playerList.size(), 2u);
        const auto& second = *all->playerList[1];
        EXPECT_TRUE(second.playerCameraManager->cameraCanBeUsedActive());
        EXPECT_TRUE(second.playerControllerManager->canMove);
        EXPECT_FALSE(second.pauseManager->needsView());
        EXPECT_TRUE(second.playerControllerManager->isMainColliderEnabled());
        EXPECT_TRUE(second.playerControllerManager->getGravityCenter()->object().isActiveInScene());
        EXPECT_GT(second.playerControllerSceneObject->transform.position().y, -0.2f);
        EXPECT_FALSE(second.playerControllerSceneObject->get<health>()->invincible);
        if (what == "crouches below a roof") second.playerControllerManager->crouch(), frames(3);
        EXPECT_FALSE(second.playerControllerManager->running || second.playerControllerManager->crouching);
        second.playerControllerManager->resetPlayerControllerMovementValues();
        EXPECT_LT(second.playerControllerManager->jumpPower, second.playerControllerManager->sprintJumpPower);
        EXPECT_GT(second.playerControllerManager->capsule->height, 1.7f);
        world().clear(true);
    }
}
