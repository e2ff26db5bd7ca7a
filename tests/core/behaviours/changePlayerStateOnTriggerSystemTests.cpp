#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/changePlayerStateOnTriggerSystem.h"
#include "core/playerStatesManager.h"
#include "tests/camera/viewTest.h"
#include "tests/support/witness.h"

/// A whole player and a place that changes things about it.
class changedPlayer : public viewTest {
protected:
    void makePlayer() {
        viewTest::makePlayer();
        modes().playersMode.push_back(std::make_shared<playerStatesManager::playerMode>());
        modes().playersMode.back()->nameMode = "Powers";
    }

    ref<changePlayerStateOnTriggerSystem> place(const std::string& settings) {
        const auto made = build(R"({ "name": "place", "witness": {}, "changePlayerStateOnTriggerSystem": { )" + settings + " } }")
                                  ->get<changePlayerStateOnTriggerSystem>();
        made->setCurrentPlayer(&player().object());
        return made;
    }

    playerController& player() const { return *rig->playerControllerManager; }

    playerStatesManager& modes() const { return *player().object().get<playerStatesManager>(); }
};

TEST_F(changedPlayer, getsWhatIsFlaggedAndNothingElse) {
    makePlayer();

    const struct {
        const char *flag, *values;
        std::function<bool()> isChanged;
    } cases[] = {{"changePlayerMode", R"("playerModeName": "Powers")", [&] { return modes().currentPlayersModeName == "Powers"; }},
            {"setJumpEnabledState", "", [&] { return !player().enabledRegularJump; }},
            {"setDoubleJumpState", "", [&] { return !player().enabledDoubleJump; }},
            {"setActionToChangeBetweenViewsState", "", [&] { return !rig->changeCameraViewEnabled; }},
            {"setCameraStateName", R"("cameraStateName": "Move Away")", [&] { return rig->getCurrentStateName() == "Move Away"; }},
            {"setGravityPowerState", "", [&] { return !player().gravityManager->gravityPowerEnabled; }},
            {"setCameraZoomState", R"("cameraZoomState": true)", [&] { return rig->isUsingZoom(); }},
            {"setSprintEnabledState", "", [&] { return !player().isSprintEnabled(); }},
            {"setWalkSpeedValue", R"("walkSpeedValue": 0.25)", [&] { return player().walkSpeed == 0.25f; }},
            {"changeRootMotionActive", R"("useRootMotionActive": false)", [&] { return !player().useRootMotionActive; }},
            {"setFreeFloatingModeState", R"("freeFloatingModeState": true)", [&] { return player().freeFloatingModeOn; }},
            {"setCameraViewState", R"("setCameraToFirstPerson": true)", [&] { return rig->isFirstPersonActive(); }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.flag);
        const std::string values = *c.values ? std::string(c.values) + ", " : "";
        place(values + R"("drawCurrentWeapon": true)")->changePlayerState();
        EXPECT_FALSE(c.isChanged());
        place(values + "\"" + c.flag + "\": true")->changePlayerState();
        EXPECT_TRUE(c.isChanged());
    }
    place(R"("setCameraStateName": true, "cameraStateName": "Aim Left", "setSprintEnabledState": true, "setOriginalSprintEnabledState": true)")
            ->changePlayerState();
    EXPECT_NE(rig->getCurrentStateName(), "Aim Left");  // the first person's own stays
    EXPECT_TRUE(player().isSprintEnabled());
}

TEST_F(changedPlayer, isNamedToOthersBeforeThePlaceGoesAway) {
    makePlayer();
    const auto p = place(R"("changePlayerMode": true, "playerModeName": "Powers", "disableTriggerAfterEnter": true,
        "sendPlayerOnEvent": true, "playerSendEvent": [ { "call": "hearObject" } ], "useEventOnTrigger": true, "eventOnTrigger": [ { "call": "hearNothing" } ])");
    const auto heard = p->object().get<witness>();
    for (const auto& nobody : {ref<sceneObject>(), ref<sceneObject>(&p->object())}) {
        p->setCurrentPlayer(nobody);
        p->changePlayerState();
        EXPECT_EQ(heard->take(), "");
    }
    p->setCurrentPlayer(&player().object());
    p->changePlayerStatesEnabled = false;
    p->changePlayerState();
    EXPECT_EQ(heard->take(), "");
    p->changePlayerStatesEnabled = true;
    p->changePlayerState();
    EXPECT_EQ(heard->take(), player().object().name + " -");
    EXPECT_FALSE(p->object().isActive());
    EXPECT_EQ(modes().currentPlayersModeName, "Powers");
}

TEST_F(changedPlayer, mayBeNamedInDataWhoeverCallsFirst) {
    const auto o = build(
            R"({ "template": "characterBody", "changePlayerStateOnTriggerSystem": { "setPlayerManually": true, "playerToConfigure": ".", "setJumpEnabledState": true } })");
    o->get<changePlayerStateOnTriggerSystem>()->changePlayerState();
    EXPECT_FALSE(o->get<playerController>()->enabledRegularJump);
}

TEST_F(changedPlayer, hasTheZoomsKeyAgainAfterAPlaceThatZooms) {
    for (const bool may : {true, false}) {
        makePlayer();
        const auto p =
                place(R"("setCameraZoomState": true, "cameraZoomState": true, "useCameraZoomDuration": true, "cameraZoomDuration": 0.5)");
        rig->settings.zoomEnabled = may;
        for (int i = 0; i < 2; ++i) p->changePlayerState(), play(0.3f);  // walked through twice
        EXPECT_FALSE(rig->settings.zoomEnabled);
        play(0.5f);
        EXPECT_EQ(rig->settings.zoomEnabled, may);
    }
}

/// In a scene he is called "player", and his body hangs below.
TEST_F(changedPlayer, isMeantByTheNameOfTheWholePlayer) {
    makePlayer();
    const auto p = place(R"("setPlayerManually": true, "playerToConfigure": "scene:player", "setJumpEnabledState": true)");
    p->setCurrentPlayer(p->playerToConfigure);
    p->changePlayerState();
    EXPECT_FALSE(player().enabledRegularJump);
}
