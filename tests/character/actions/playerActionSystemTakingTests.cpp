#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/playerInputManager.h"
#include "platform/physics/collider.h"
#include "tests/character/playedCourse.h"
#include "tests/support/walkers.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"
using enum keyCode;
using held = playerController::held;

/// An event that the log hears as this word.
static std::string says(const std::string& word) { return R"([ { "on": "scene:log", "call": "hear", "with": ")" + word + R"(" } ])"; }

static const std::string lasts = R"("useActionName": true, "actionName": "Roll", "animationDuration": 1, "resumePlayerAfterAction": true)";
static const std::string begins = lasts + R"(, "useInteractionButtonToActivateAnimation": false)";

/// The playground's player plays acts that take all they can, and is whole again afterwards.
class taking : public playedCourse {
protected:
    static constexpr const char* everything =
            R"("pausePlayerActionsInput": true, "pauseInteractionButton": true, "pausePlayerCameraRotationInput": true, "pausePlayerCameraActionsInput": true,
        "pauseStrafeState": true, "disablePlayerGravity": true, "disablePlayerOnGroundState": true, "disablePlayerCollider": true, "disablePlayerColliderComponent": true,
        "enablePlayerColliderComponentOnActionEnd": true, "ignoreCameraDirectionOnMovement": true,
        "actionCanHappenOnAir": true, "allowDownVelocityDuringAction": true, "actionUsesMovement": true, "disableHUDOnAction": true,
        "pauseActivationOfOtherCustomActions": true,
        "useNewCameraStateOnActionStart": true, "newCameraStateNameOnActionStart": "Aim Right",
        "setPreviousCameraStateOnActionEnd": true, "setPreviousCrouchStateOnActionEnd": true)";

    void SetUp() override {
        beginOnPlain();
        told = build(R"({ "name": "log", "witness": {} })")->get<witness>();
        acts().inputToPauseOnActionIfoList = {
                std::make_shared<inputToPauseOnActionIfo>("Movement"), std::make_shared<inputToPauseOnActionIfo>("Camera")};
    }

    playerActionSystem& acts() const { return *player().mainPlayerActionSystem; }

    playerInputManager& keys() const { return *player().playerInput; }

    /// Offered and played by its key.
    ref<actionSystem> act(const std::string& steps, const std::string& more = {}) {
        const auto system = build(R"({ "name": "act", "actionSystem": { )" + more + R"(
            "changeCameraViewToThirdPersonOnAction": true, "actionInfoList": [ )"
                + steps + " ] } }")
                                    ->get<actionSystem>();
        system->activateCustomAction(&player().object());
        acts().playCurrentAnimation();
        return system;
    }

    void expectFree() {
        for (int i = 0; i < static_cast<int>(held::count); ++i) EXPECT_FALSE(player().isHeld(static_cast<held>(i))) << i;
        EXPECT_TRUE(player().canMove);
        EXPECT_FALSE(player().actionActive);
        EXPECT_FALSE(player().actionCanHappenOnAir || player().allowDownVelocityDuringAction || player().ignoreCameraDirectionOnMovement);
        EXPECT_TRUE(player().isMainColliderEnabled());
        EXPECT_FALSE(player().getMainCollider()->isTrigger());
        EXPECT_TRUE(rig().cameraCanBeUsedActive());
        EXPECT_FALSE(acts().actionActive || acts().pausePlayerActivated || acts().activateCustomActionsPaused);
        for (const char* group : {"Movement", "Camera"}) EXPECT_TRUE(keys().getPlayerInputMultiAxesState(group)) << group;
        EXPECT_FALSE(player().animator->getBool("Action Active"));
    }

    void expectWalks() {
        const vector3 before = body().position();
        hold({W}, 1);
        EXPECT_GT(distance(before, body().position()), 1);
        EXPECT_LT(std::fabs(body().position().y - 100), 0.1f);
    }

    ref<witness> told;
};

/// At any stage; and the next act runs to its end.
TEST_F(taking, whateverCutsItShortTheCharacterIsWhole) {
    const auto clicks = player().object().add<walkingByClick>();
    acts().mainPlayerNavMeshSystem = clicks;
    build(R"({ "name": "there", "localPosition": [0, 100, -15] })");
    const std::string rolls = R"("useActionName": true, "actionName": "Roll", "animationDuration": )";
    const std::pair<const char*, std::string> stages[] = {
            {"walks there", R"("usePlayerWalkTarget": true, "playerWalkTarget": "scene:there")"},
            {"turns",
                    R"("setPlayerFacingDirection": true, "playerFacingDirectionTransform": "scene:there", "maxRotationAmount": 0, "minRotationAmount": 0)"},
            {"slides", R"("usePositionToAdjustPlayer": true, "positionToAdjustPlayer": "scene:there", "adjustPlayerPositionSpeed": 1)"},
            {"waits", R"("delayToPlayAnimation": 3)"}, {"plays", rolls + "3"}, {"stays", rolls + R"(0.1, "stayInState": true)"},
            {"awaits a key", rolls + R"(0.1, "waitForNextPlayerInteractionButtonPress": true)"},
            {"walks away",
                    R"("usePlayerWalkTarget": true, "useWalkAtTheEndOfAction": true, "playerWalkTarget": "scene:there", "resumePlayerAfterAction": true)"}};
    const std::pair<const char*, std::function<void()>> cuts[] = {{"stopped", [&] { acts().stopAllActions(); }},
            {"forgotten", [&] { acts().resetAllActionStates(); }},
            {"handed to a mind",
                    [&] {
                        acts().stopAllActions();
                        player().changeControlInputType(true);
                        const vector3 place = body().position();
                        play(1);
                        EXPECT_LT(distance(place, body().position()), 0.3f);
                        player().changeControlInputType(false);
                    }},
            {"its object is off", [&] { acts().currentActionSystem->object().setActive(false); }},
            {"its object goes", [&] { world().destroy(&acts().currentActionSystem->object()); }},
            {"another act",
                    [&] {
                        act("{ " + begins + " }", R"("canStopPreviousAction": true,)");
                        EXPECT_TRUE(player().isMainColliderEnabled());
                        play(1.2f);
                    }},
            {"away and back", [&] { player().object().setActive(false), player().object().setActive(true); }},
            {"knocked down", [&] { player().object().get<ragdollActivator>()->pushCharacterWithoutForce(), play(8); }},
            {"dies", [&] {
                 player().healthManager->killByButton();
                 play(3);
                 player().object().get<ragdollActivator>()->getUp();
                 play(8);
             }}};
    for (const auto& [stage, settings] : stages)
        for (const auto& [what, happens] : cuts) {
            SCOPED_TRACE(std::string(what) + " while it " + stage);
            body().setPose({0, 100, 0}, rotation::looking(-vector3::forward, vector3::up));
            play(0.2f);
            const std::string view = rig().getCurrentStateName();
            act("{ " + std::string(everything) + ", " + settings + " }");
            play(0.5f);
            ASSERT_TRUE(acts().actionActive || acts().walkingToDirectionActive);
            if (!acts().walkingToDirectionActive)
                EXPECT_FALSE(player().canMove || player().isMainColliderEnabled() || keys().getPlayerInputMultiAxesState("Movement"));
            happens();
            play(0.1f);
            expectFree();
            EXPECT_TRUE(player().animator->getBool("OnGround"));
            EXPECT_FALSE(clicks->playerNavMeshEnabled);
            EXPECT_EQ(rig().getCurrentStateName(), view);
            expectWalks();
            act("{ " + lasts + " }");
            EXPECT_TRUE(acts().actionActive);
            play(1.2f);
            expectFree();
        }
}

/// Crouched, in first person: both are as before, also when one act cuts another that would have given them back.
TEST_F(taking, postureViewAndScreenComeBack) {
    acts().pauseManager->eventToEnableOrDisableAllPlayerHUD.bind(told, "hear");
    for (const bool isCut : {false, true}) {
        SCOPED_TRACE(isCut);
        tap(V);
        tap(C);
        play(0.5f);
        ASSERT_TRUE(rig().isFirstPersonActive() && player().isCrouching());
        told->take();
        act("{ " + std::string(everything) + R"(, "animationDuration": 2, "increaseActionIndexAfterComplete": true }, { )" + lasts + " }");
        play(0.5f);
        EXPECT_FALSE(rig().isFirstPersonActive() || player().isCrouching());
        if (isCut) act("{ " + begins + " }", R"("canStopPreviousAction": true,)");
        else play(1.6f);  // its second step asks for nothing of it
        play(0.5f);
        EXPECT_EQ(told->take(), "False");
        play(1);
        EXPECT_EQ(told->take(), "True");
        EXPECT_TRUE(rig().isFirstPersonActive() && player().isCrouching());
        expectFree();
        tap(C);
        tap(V);
    }
}

TEST_F(taking, aMenuThatOpenedMeanwhileKeepsItsHolds) {
    menuPause& menus = *acts().pauseManager;
    hold({W}, 0.5f);
    hands.press(W);
    act("{ " + lasts + " }");
    menus.openOrCloseIngameMenu("Player States Manager", true, {}, false, true);
    play(1.2f);
    ASSERT_FALSE(acts().actionActive);
    const vector3 place = body().position();
    play(1);
    EXPECT_LT(distance(place, body().position()), 0.05f);
    EXPECT_FALSE(player().canMove || rig().cameraCanBeUsedActive());
    menus.openOrCloseIngameMenu("Player States Manager", false, {}, false, true);
    hands.release(W);
    expectFree();
    expectWalks();
}

TEST_F(taking, keysThatWereOffStayOff) {
    keys().setPlayerInputMultiAxesState(false, "Camera");
    act("{ " + lasts
            + R"(, "pauseCustomInputListDuringActionActive": true, "customInputToPauseOnActionInfoList": [ { "inputName": "Hands" }, { "inputName": "Camera" } ] })");
    EXPECT_FALSE(keys().getPlayerInputMultiAxesState("Hands"));
    EXPECT_TRUE(keys().getPlayerInputMultiAxesState("Movement"));
    act("{ " + begins + " }", R"("canStopPreviousAction": true,)");
    EXPECT_TRUE(keys().getPlayerInputMultiAxesState("Hands"));
    EXPECT_FALSE(keys().getPlayerInputMultiAxesState("Movement"));
    acts().stopAllActions();
    EXPECT_TRUE(keys().getPlayerInputMultiAxesState("Movement"));
    EXPECT_FALSE(keys().getPlayerInputMultiAxesState("Camera"));
}

/// What puts things back happens at once; what was to come later does not.
TEST_F(taking, aJumpOrAFallCutsAnActThatAllowsIt) {
    const std::string stops = R"(, "useEventIfActionStopped": true, "eventIfActionStopped": )" + says("stopped")
            + R"(, "useEventInfoList": true, "eventInfoList": [
        { "delayToActivate": 0.55, "eventToUse": )"
            + says("never") + R"( }, { "delayToActivate": 0.6, "callThisEventIfActionStopped": true, "eventToUse": )" + says("back")
            + " } ]";
    acts().inputToPauseOnActionIfoList.clear();
    for (const bool allowed : {false, true}) {
        act("{ " + lasts + stops + R"(, "jumpCanResumePlayer": )" + (allowed ? "true" : "false") + " }");
        play(0.3f);
        tap(Space);
        play(0.1f);
        EXPECT_EQ(player().playerOnGround, !allowed);
        EXPECT_EQ(told->take(), allowed ? "stopped back" : "");
        play(2);
        EXPECT_EQ(told->take(), allowed ? "" : "never back");
    }
    act(R"({ "animationDuration": 0.5, "increaseActionIndexAfterComplete": true }, { )" + lasts + stops
            + R"(, "stopActionIfPlayerIsOnAir": true, "delayToStopActionIfPlayerIsOnAir": 0.2 })");
    play(0.49f);
    body().setPosition({0, 130, 0});
    play(0.1f);
    EXPECT_TRUE(acts().actionActive);
    play(0.2f);
    EXPECT_FALSE(acts().actionActive);
    expectFree();
}

/// The end of an act may begin the next one, but not with somebody who falls.
TEST_F(taking, theEndOfAnActMayBeginTheNext) {
    const auto next = build(R"({ "name": "next", "actionSystem": { "actionInfoList": [ { )" + begins + R"(, "Name": "next" } ] } })")
                              ->get<actionSystem>();
    next->ignorePlayerList = true;
    const std::string first =
            R"("useEventsOnStartEndAction": true, "useEventAfterResumePlayer": true, "eventAfterResumePlayer": )" + says("after") + ",";
    act("{ " + lasts + " }", first)->eventOnEndAction.bindWithArgument(next, "setPlayerActionActive", ref<sceneObject>(&player().object()));
    play(1.05f);
    EXPECT_EQ(acts().currentActionName, "next");
    EXPECT_TRUE(acts().actionActive && player().actionActive);
    EXPECT_EQ(told->take(), "");
    play(0.1f);
    EXPECT_EQ(told->take(), "after");
    play(1);
    expectFree();
    act("{ " + lasts + " }", first)->eventOnEndAction.bindWithArgument(next, "setPlayerActionActive", ref<sceneObject>(&player().object()));
    play(0.2f);
    player().object().get<ragdollActivator>()->pushCharacterWithoutForce();
    play(0.2f);
    EXPECT_FALSE(acts().actionActive);
    play(8);
    expectFree();
    expectWalks();
}

/// A car or a cupboard takes over a body without collider, unless the act never got there.
TEST_F(taking, aColliderMayStayOffAfterAnAct) {
    for (const bool asked : {true, false})
        for (const bool isCut : {true, false}) {
            act("{ " + lasts
                    + R"(, "disablePlayerGravity": true, "disablePlayerColliderComponent": true, "enablePlayerColliderComponentOnActionEnd": )"
                    + (asked ? "true" : "false") + " }");
            play(0.5f);
            if (isCut) acts().stopAllActions();
            else play(0.52f);
            EXPECT_FALSE(acts().actionActive);
            EXPECT_EQ(player().isMainColliderEnabled(), asked || isCut);
            player().setMainColliderState(true);
        }
}

/// Whoever is thrown off a bench can sit down again, and jumps up from it.
TEST_F(taking, aBenchIsAsBeforeForWhoLeftItInAHurry) {
    build(R"({ "name": "acts", "template": "playground/acts", "localPosition": [-20, 100, 20] })");
    const auto place = world().find("acts/bench/sit/place");
    body().setPose(place->transform.position(), place->transform.rotation());
    acts().inputToPauseOnActionIfoList.clear();
    play(0.5f);
    for (const bool jumps : {false, true}) {
        tap(E);
        play(2);
        ASSERT_TRUE(acts().waitingForNextPlayerInput);
        tap(F);
        EXPECT_FALSE(player().gravityPowerActive) << "nobody floats off a bench";
        if (jumps) tap(Space);
        else acts().stopAllActions();
        play(1);
        expectFree();
    }
    tap(E);
    play(2);
    EXPECT_TRUE(acts().waitingForNextPlayerInput);
    tap(E);
    play(2);
    expectFree();
}

/// An act may leave its NPC asleep for whoever goes on with it, but not when it never got there.
TEST_F(taking, aMindWakesUpWhenItsActIsCut) {
    const auto mind = player().object().add<walkingMind>();
    acts().mainAINavmesh = mind;
    acts().usingAINavmesh = true;
    const std::string sleeps = "{ " + lasts + R"(, "pauseAIOnActionStart": true })";
    act(sleeps);
    EXPECT_TRUE(mind->paused);
    play(1.2f);
    EXPECT_TRUE(mind->paused);
    act(sleeps);
    acts().stopAllActions();
    EXPECT_TRUE(mind->paused) << "it slept before";
    mind->pauseAI(false);
    act(sleeps);
    acts().stopAllActions();
    EXPECT_FALSE(mind->paused);
    act(sleeps);
    act("{ " + begins + " }", R"("canStopPreviousAction": true,)");
    EXPECT_TRUE(mind->paused);
    play(1.2f);
    EXPECT_FALSE(mind->paused);
}

/// The legs cannot walk while the animator still shows the step before.
TEST_F(taking, aLaterStepIsWalkedToAsWell) {
    const auto clicks = player().object().add<walkingByClick>();
    acts().mainPlayerNavMeshSystem = clicks;
    const auto goal = build(R"({ "name": "goal" })");
    goal->transform.setPosition(body().position() + vector3{0, 0, -4});
    act(R"({ "useActionName": true, "actionName": "Sitting", "animationDuration": 1, "increaseActionIndexAfterComplete": true }, { "usePlayerWalkTarget": true, "playerWalkTarget": "scene:goal", "animationDuration": 9 })");
    play(6);
    EXPECT_TRUE(acts().playingAnimation);
    EXPECT_LT(distance(body().position(), goal->transform.position()), 0.6f);
}

/// Neither a thing that comes into the hand too late, nor a raised arm, nor the air under the feet.
TEST_F(taking, nothingOfAnActGoesOnOnceItIsCut) {
    acts().inputToPauseOnActionIfoList.clear();
    const std::tuple<const char*, std::function<void()>, const char*> cuts[] = {
            {"stopped", [&] { acts().stopAllActions(); }, "stopped back"}, {"forgotten", [&] { acts().resetAllActionStates(); }, ""},
            {"another act", [&] { act("{ " + begins + " }", R"("canStopPreviousAction": true,)"); }, "stopped back"}};
    for (const auto& [what, happens, heard] : cuts) {
        SCOPED_TRACE(what);
        const auto cup = build(R"({ "name": "cup" })");
        act("{ " + lasts + R"(, "disablePlayerGravity": true, "disablePlayerOnGroundState": true, "useMovementInput": true,
            "setObjectParent": true, "objectToSetParent": "scene:cup", "boneParent": "rightHand", "waitTimeToParentObject": 0.5,
            "useEventIfActionStopped": true, "eventIfActionStopped": )"
                        + says("stopped") + R"(, "useEventInfoList": true, "eventInfoList": [
            { "delayToActivate": 0.6, "callThisEventIfActionStopped": true, "eventToUse": )"
                        + says("back") + " } ] }",
                R"("animationUsedOnUpperBody": true,)");
        play(0.3f);
        EXPECT_TRUE(player().animator->getBool("Action Active Upper Body") && !player().animator->getBool("OnGround"));
        happens();
        play(0.5f);
        EXPECT_EQ(told->take(), heard);
        EXPECT_FALSE(cup->transform.parent());
        EXPECT_FALSE(player().animator->getBool("Action Active Upper Body") || acts().actionMovementInputActive);
        EXPECT_TRUE(player().animator->getBool("OnGround"));
        acts().stopAllActions();
        world().destroy(cup);
    }
    acts().setEnabled(false);
    act("{ " + lasts + " }");
    EXPECT_FALSE(acts().actionActive) << "nobody would end it";
}

TEST_F(taking, whoRunsOnAfterACutActIsAsFastAsBefore) {
    acts().inputToPauseOnActionIfoList.clear();
    hands.press(W);
    play(0.5f);
    act("{ " + lasts + R"(, "resetPlayerMovementInputSmoothly": true })");
    play(0.1f);
    EXPECT_LT(player().verticalInput, 1);
    acts().stopAllActions();
    play(1);
    EXPECT_EQ(player().verticalInput, 1);
    hands.release(W);
}
