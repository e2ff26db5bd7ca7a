#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/scene/layers.h"
#include "platform/ui/canvas.h"
#include "tests/character/playedCourse.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"

class players : public testScene {
protected:
    /// The least of a player: menus, body and camera rig, each a branch of its own.
    static std::string player(const std::string& name) {
        return R"({ "name": ")" + name + R"(", "witness": {}, "children": [
            { "name": "menus", "canvas": {}, "menuPause": { "mainCanvas": ".", "canvasInfoList": [ { "mainCanvas": "." } ], "mainCanvasCamera": "hudCamera" },
              "children": [ { "name": "hudCamera", "active": false, "camera": {} } ] },
            { "name": "body", "playerInputManager": {}, "playerController": { "playerCameraSceneObject": "../rig", "characterMeshSceneObject": "flesh", "extraCharacterMeshSceneObject": ["hat"] },
              "playerComponentsManager": { "mainPlayerController": ".", "mainPlayerInputManager": ".", "mainPauseManager": "../menus", "mainPlayerCamera": "../rig" },
              "children": [ { "name": "flesh" }, { "name": "hat", "children": [ { "name": "brim" } ] } ] },
            { "name": "rig", "playerCamera": { "cameraList": [ "eye" ], "mainCameraTransform": "eye" }, "children": [ { "name": "eye", "camera": {} } ] } ] })";
    }

    ref<playerCharactersManager> make(const std::string& settings, int count = 1) {
        std::string all;
        for (int i = 0; i < count; ++i) all += (i ? ", " : "") + player("somebody");
        return build(R"({ "name": "players", "children": [ )" + all
                + R"( ], "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "somebody", )" + settings + " } }")
                ->get<playerCharactersManager>();
    }
};

TEST_F(players, aSecondOneSplitsTheScreen) {
    const auto all = make(
            R"("configureLocalMultiplayerCharactersOnAwake": true, "numberOfPlayersOnAwake": 2, "cameraStateNameOnAwake": "2 Players", "newPlayerPositionOffset": [2, 0, 0],
        "cameraStatesList": [ { "Name": "2 Players", "cameraInfoList": [ { "newY": 0.5, "newH": 0.5 }, { "newH": 0.5 } ] } ])");
    expectLog("There is no map creator in the scene");
    expectLog("There is no map creator in the scene");
    ASSERT_EQ(all->playerList.size(), 2u);
    const auto &first = *all->playerList[0], &second = *all->playerList[1];
    EXPECT_TRUE(first.Name == "Player 1" && second.Name == "Player 2" && second.playerParentSceneObject->name == "Player 2");
    EXPECT_TRUE(second.playerCameraManager != first.playerCameraManager && second.playerControllerManager->getPlayerID() == 2);
    EXPECT_EQ(second.playerControllerSceneObject->transform.position() - first.playerControllerSceneObject->transform.position(),
            (vector3{2, 0, 0}));
    EXPECT_EQ(second.playerCameraSceneObject->transform.position(), second.playerControllerSceneObject->transform.position());
    EXPECT_EQ(first.playerCameraManager->cameraList[0]->viewport.y, 0.5f);
    EXPECT_EQ(second.playerCameraManager->cameraList[0]->viewport.y, 0);
    for (const char* seen : {"flesh", "hat", "hat/brim"})
        EXPECT_EQ(second.playerControllerSceneObject->transform.find(seen)->object().layer(), layerIndexNamed("Player 2")) << seen;
    const auto hud = second.pauseManager->mainCanvas;
    EXPECT_TRUE(hud->isDrawnByCamera() && hud->referenceResolution() == (vector2{2560, 1440})
            && second.pauseManager->mainCanvasCamera->object().isActive());
    EXPECT_EQ(MVX_Utils::findMainPlayerOnScene(), first.playerControllerSceneObject);

    all->currentNumberOfPlayers = 1;  // and back
    all->setNumberOfPlayers(false);
    EXPECT_TRUE(all->playerList.size() == 1 && all->extraCharacterList.empty());
}

TEST_F(players, leaveTheKeysToTheOneWhoHasNothingElseAlsoWhenTheyJoinLater) {
    const auto all = make(R"("currentNumberOfPlayers": 2)");
    const auto table = build(R"({ "name": "actions", "inputManager": { "allowKeyboardAndGamepad": true } })")->get<inputManager>();
    frames(2);
    EXPECT_TRUE(table->isPlayedByKeyboard(false));
    all->setNumberOfPlayers(false);
    all->playerList[0]->playerInput->useOnlyKeyboard = true;
    EXPECT_FALSE(table->isPlayedByKeyboard(false));
}

TEST_F(players, countTheirGamepadsPastWhoHasOnlyTheKeyboard) {
    const auto all = make(R"("currentNumberOfPlayers": 3)", 3);
    const std::pair<std::vector<bool>, std::vector<int>> cases[] = {
            {{false, true, false}, {1, 1, 2}}, {{true, false, false}, {0, 1, 2}}, {{false, false, false}, {1, 2, 3}}};
    for (const auto& [keyboardOnly, expected] : cases) {
        for (int i = 0; i < 3; ++i) all->playerList[i]->playerInput->useOnlyKeyboard = keyboardOnly[i];
        all->setPlayerID(false);
        for (int i = 0; i < 3; ++i) EXPECT_EQ(all->playerList[i]->playerControllerManager->getPlayerID(), expected[i]);
    }
}

TEST_F(players, areControlledOneAtATime) {
    const auto all = make(R"("setCurrentCharacterToControlAndAIAtStart": true, "currentCharacterToControlName": "Player 2")", 3);
    for (const auto& p : all->playerList) {
        const auto heard = p->playerParentSceneObject->get<witness>();
        p->eventToSetCharacterAsAI.bindWithArgument(heard, "hear", "ai");
        p->eventToSetCharacterAsPlayer.bindWithArgument(heard, "hear", "human");
    }
    const auto story = [&] {
        std::string s;
        for (const auto& p : all->playerList) s += p->playerParentSceneObject->get<witness>()->take() + ",";
        return s;
    };
    EXPECT_EQ(story(), ",,,");
    seconds(0.2f);
    EXPECT_EQ(story(), "ai,human,ai,");
    seconds(1);
    all->inputSetNextCharacterToControl();
    all->inputSetNextCharacterToControl();  // too soon
    EXPECT_TRUE(story() == "ai,ai,human," && all->playerList[0]->useByAI && !all->playerList[2]->useByAI);
    EXPECT_EQ(MVX_Utils::findMainPlayerOnScene(), all->playerList[2]->playerControllerSceneObject)
            << "missions and films mean him who is played";
    all->setNextCharacterToControl();
    EXPECT_EQ(all->currentPlayeraInfoActive, all->playerList[0]);
    story();
    expectLog("no player is called Nobody");
    expectLog("no player is called Nobody");
    all->setAsCurrentCharacterToControlByName("Nobody");
    all->setAsCurrentPlayerActive("Nobody");
    EXPECT_EQ(story(), ",,,");
    EXPECT_TRUE(all->playerList[0]->playerParentSceneObject->isActive());
}

TEST_F(players, theNextOneIsAliveAndThere) {
    const auto all = make(R"("currentNumberOfPlayers": 1)", 4);
    frames(1);
    all->playerList[1]->playerControllerSceneObject->add<health>()->killByButton();
    all->playerList[2]->playerParentSceneObject->setActive(false);
    for (const char* next : {"Player 4", "Player 1"}) {
        all->setNextCharacterToControl();
        EXPECT_EQ(all->currentPlayeraInfoActive->Name, next);
    }
}

TEST_F(players, swapTheirBodiesInPlace) {
    const auto all = make(R"("currentNumberOfPlayers": 2)", 2);
    frames(1);
    all->playerList[0]->playerControllerManager->setPlayerAndCameraParent(&build(R"({ "name": "ferry" })")->transform);
    const auto &first = *all->playerList[0], &second = *all->playerList[1];
    first.playerControllerSceneObject->transform.setPose({5, 0, 5}, rotation::fromEuler(0, 90, 0));
    second.playerParentSceneObject->setActive(false);
    all->setAsCurrentPlayerActive("Player 2");
    EXPECT_TRUE(!first.playerControllerSceneObject->isActiveInScene() && second.playerControllerSceneObject->isActiveInScene());
    EXPECT_EQ(second.playerControllerSceneObject->transform.position(), (vector3{5, 0, 5}));
    EXPECT_EQ(second.playerControllerSceneObject->transform.eulerAngles(), (vector3{0, 90, 0}));
}

TEST_F(players, withoutAFittingLayoutKeepTheirCameras) {
    const auto all =
            make(R"("currentNumberOfPlayers": 3, "cameraStatesList": [ { "Name": "1 Player", "cameraInfoList": [ { "newW": 0.1 } ] } ])",
                    3);
    for (int i = 0; i < 3; ++i) expectLog("WARNING: Camera state called 1 Player is not assigned");
    all->setCameraConfiguration(false);
    EXPECT_EQ(all->playerList[0]->playerCameraManager->cameraList[0]->viewport.width, 1);
}

TEST_F(players, whoSwappedKeepTheirSizeInAnotherWindow) {
    const auto all = make(R"("currentNumberOfPlayers": 2)", 2);
    transform& body = all->playerList[0]->playerControllerSceneObject->transform;
    body.setPosition({0, 0, -9});
    for (const char* name : {"Player 2", "Player 1"}) all->setAsCurrentPlayerActive(name);
    const vector3 place = body.position();
    const vector2 size = screenSize();
    setScreenSize(toInt(size.x * 1.5f), toInt(size.y * 1.5f));
    frames(1);
    EXPECT_EQ(body.worldScale(), vector3::one);
    EXPECT_NEAR(distance(body.position(), place), 0, 0.01f);
    setScreenSize(toInt(size.x), toInt(size.y));
}

TEST_F(players, hintsFollowWhoIsControlled) {
    const auto all = make(R"("currentNumberOfPlayers": 2)", 2);
    all->setAsCurrentCharacterToControlByName("Player 2");
    const auto hands = all->playerList[1]->playerInput;
    MVX_Utils::eventOnPressingGamepadInput(hands->getPlayerID());
    EXPECT_TRUE(hands->lastButtonPressedOnGamepad);
}

TEST_F(players, theControlledOneIsAmongThem) {
    const auto all = make(R"("currentNumberOfPlayers": 2)");
    all->setNumberOfPlayers(false);
    EXPECT_EQ(all->currentPlayeraInfoActive, all->playerList[0]);
    all->setAsCurrentCharacterToControlByName("Player 2");
    all->currentNumberOfPlayers = 1;  // who was controlled leaves
    all->setNumberOfPlayers(false);
    EXPECT_EQ(all->currentPlayeraInfoActive, all->playerList[0]);
}

class playersRegistry : public playedCourse {
protected:
    void SetUp() override { beginOnPlain(); }
};

TEST_F(playersRegistry, namesWhatHePhotographsAndHidesWith) {
    const auto parts = player().object().get<playerComponentsManager>();
    EXPECT_TRUE(parts->getCameraCaptureSystem());
    EXPECT_TRUE(parts->getHideCharacterFixedPlaceSystemPlayerManagement());
}
