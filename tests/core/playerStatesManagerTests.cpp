#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "weapons/manager/playerWeaponsManager.h"

class playerModes : public testScene {
protected:
    ref<sceneObject> player = build(
            R"({ "name": "player", "witness": {}, "menuPause": {}, "playerController": {}, "playerWeaponsManager": {}, "playerStatesManager": { "pauseManager": ".",
        "playerManager": ".", "weaponsManager": ".", "useDefaultPlayersMode": true, "defaultPlayersModeName": "Weapons",
        "playersMode": [ { "nameMode": "Powers", "activatePlayerModeEvent": [ { "call": "hear", "with": "powers+" } ], "deactivatePlayerModeEvent": [ { "call": "hear", "with": "powers-" } ] },
                         { "nameMode": "Weapons", "activatePlayerModeEvent": [ { "call": "hear", "with": "weapons+" } ], "deactivatePlayerModeEvent": [ { "call": "hear", "with": "weapons-" } ] },
                         { "nameMode": "Fists", "modeEnabled": false, "activatePlayerModeEvent": [ { "call": "hear", "with": "fists+" } ] } ],
        "playerControlList": [ { "Name": "Regular Mode", "activateControlModeEvent": [ { "call": "hear", "with": "regular+" } ], "deactivateControlModeEvent": [ { "call": "hear", "with": "regular-" } ] },
                               { "Name": "Sphere", "avoidToSetRegularModeWhenActive": true, "deactivateControlModeEvent": [ { "call": "hear", "with": "sphere-" } ] },
                               { "Name": "Fly", "deactivateControlModeEvent": [ { "call": "hear", "with": "fly-" } ] },
                               { "Name": "Off", "modeEnabled": false, "deactivateControlModeEvent": [ { "call": "hear", "with": "off-" } ] } ],
        "playerStateInfoList": [ { "Name": "wet", "eventOnState": [ { "call": "hear", "with": "wet" } ] }, { "Name": "dry" } ] } })");
    ref<playerStatesManager> states = player->get<playerStatesManager>();
    ref<witness> heard = player->get<witness>();

    playerModes() { frames(1); }
};

TEST_F(playerModes, changeThroughTheirEvents) {
    EXPECT_EQ(heard->take(), "weapons+ regular+ sphere- fly-");
    states->setModeIndex();  // the disabled one is passed over
    EXPECT_EQ(heard->take(), "weapons- powers+");
    states->setPlayerModeByName("Powers");
    EXPECT_EQ(heard->take(), "powers+");
    states->setPlayerModeByName("Fists");
    states->setPlayerModeByName("Song");
    EXPECT_EQ(heard->take(), "");

    const auto weapons = player->get<playerWeaponsManager>();
    weapons->aimingInThirdPerson = true;
    states->inputChangeMode();  // refused, but not forgotten
    EXPECT_EQ(states->currentPlayersModeName, "Powers");
    weapons->aimingInThirdPerson = false;
    states->updateCurrentPlayerModeByName("Powers");
    EXPECT_EQ(heard->take(), "powers- weapons+");
    player->get<playerController>()->driving = true;
    states->inputChangeMode();
    EXPECT_EQ(heard->take(), "");
}

TEST_F(playerModes, ofControlExcludeEachOther) {
    heard->take();
    states->setCurrentControlMode("Regular Mode");
    states->setCurrentControlMode("Off");
    states->setCurrentControlMode("Nonsense");
    EXPECT_EQ(heard->take(), "");
    states->setNextPlayerControl();
    EXPECT_EQ(heard->take(), "regular- fly-");
    states->checkPlayerStates();  // this one stays through a reset
    EXPECT_EQ(states->currentControlStateName, "Sphere");
    player->get<playerController>()->driving = true;
    states->openOrCloseControlMode(true);
    EXPECT_TRUE(states->menuOpened);
    states->toogleCurrentControlMode("Sphere");
    EXPECT_TRUE(states->currentControlStateName == "Regular Mode" && !states->menuOpened);
    states->openOrCloseControlMode(true);  // not at the wheel
    EXPECT_FALSE(states->menuOpened);
    states->setCurrentControlMode("Fly");
    states->checkPlayerStates();
    EXPECT_EQ(states->currentControlStateName, "Regular Mode");
}

TEST_F(playerModes, simpleStatesHoldOneAtATime) {
    heard->take();
    states->setPlayerStateByName("wet");
    states->setPlayerStateByName("dry");
    states->setPlayerStateByName("purple");  // nobody knows what that is
    EXPECT_TRUE(!states->playerStateInfoList[0]->stateActive && states->playerStateInfoList[1]->stateActive);
    EXPECT_EQ(heard->take(), "wet");
}

TEST_F(playerModes, ofControlMaySendBackWhoChoosesThem) {
    states->playerControlList[0]->activateControlModeEvent.bindWithArgument(states, "setCurrentControlMode",
            "Fly");  // nobody may be regular here
    states->setCurrentControlMode("Fly");
    heard->take();
    states->setCurrentControlMode("Regular Mode");
    EXPECT_EQ(states->currentControlStateName, "Fly");
    EXPECT_TRUE(states->playerControlList[2]->isCurrentState);
    EXPECT_FALSE(heard->take().ends_with("fly-"));
}

TEST_F(playerModes, theirMenuFreesTheVehiclesCameraAlsoWhenThePlayerGotOut) {
    const auto car = build(R"({ "name": "car", "vehicleCameraController": {}, "vehicleHUDManager": { "vehicleCameraManager": "." } })");
    states->setCurrentControlMode("Sphere");  // its menu opens at the wheel
    player->get<playerController>()->setDrivingState(true, car, "car");
    states->openOrCloseControlMode(true);
    EXPECT_TRUE(car->get<vehicleCameraController>()->cameraPaused);
    player->get<playerController>()->setDrivingState(false, {}, "");
    states->openOrCloseControlMode(false);
    EXPECT_FALSE(car->get<vehicleCameraController>()->cameraPaused);
}

TEST_F(playerModes, stayOnALadder) {
    heard->take();
    player->get<playerController>()->setLadderFoundState(true);
    states->inputChangeMode();
    EXPECT_EQ(heard->take(), "");
    player->get<playerController>()->setLadderFoundState(false);
    states->inputChangeMode();
    EXPECT_EQ(heard->take(), "weapons- powers+");
}

using wholePlayer = testScene;

TEST_F(wholePlayer, comesDownFromAFlightWhenItIsReset) {
    atAllRates([&] {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [50, 1, 50] } }, { "template": "input/actions" }, { "template": "character" } ])");
        const auto body = world().first<playerController>();
        seconds(0.2f);
        world().first<gravitySystem>()->inputSetGravityPowerState(true);
        seconds(0.5f);
        EXPECT_GT(body->object().transform.position().y, 1);
        world().first<playerStatesManager>()->checkPlayerStates();
        seconds(1.5f);
        EXPECT_FALSE(body->isGravityPowerActive());
        EXPECT_NEAR(body->object().transform.position().y, 0, 0.05f);
    });
}
