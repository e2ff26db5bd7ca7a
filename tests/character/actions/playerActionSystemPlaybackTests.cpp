#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "tests/character/playedCourse.h"
#include "tests/support/witness.h"

using enum keyCode;

/// The playground's player plays acts that the test writes, each a list of steps.
class actionPlayback : public playedCourse {
protected:
    playerActionSystem& acts() const { return *player().mainPlayerActionSystem; }

    /// What the steps name hangs below the act, which stands where the world begins.
    void act(const std::string& steps, const std::string& children = {}) {
        system_ =
                build(R"({ "name": "act", "children": [ )" + children + R"( ], "actionSystem": { "actionInfoList": [ )" + steps + " ] } }")
                        ->get<actionSystem>();
        system_->activateCustomAction(&player().object());
        acts().playCurrentAnimation();
    }

    /// Seconds until it is so; 12 if never.
    template <class Condition>
    float until(Condition holds) {
        const double begin = gameTime().time;
        while (!holds() && gameTime().time < begin + 12) frames(1);
        return static_cast<float>(gameTime().time - begin);
    }

    float untilOver() {
        return until([&] { return !acts().actionActive; });
    }

    ref<actionSystem> system_;
};

/// An event that the log hears as this word.
static std::string says(const std::string& word) { return R"([ { "on": "scene:log", "call": "hear", "with": ")" + word + R"(" } ])"; }

static const std::string roll = R"("useActionName": true, "actionName": "Roll", "animationDuration": 0.9, "resumePlayerAfterAction": true)";

TEST_F(actionPlayback, bringsTheBodyToTheSamePlaceInTheSameTimeAnywhere) {
    constexpr float far = 3.12f;  // as the clip goes, less its beginning, which fades in

    struct {
        const char* where;
        float slope;
        vector3 up, forward;
        float way;
        const char* settings;
    } cases[] = {
            {"on the level", 0, vector3::up, vector3::forward, far, ""},
            {"on the level, by velocity", 0, vector3::up, vector3::forward, far, R"(, "actionUsesMovement": true)"},
            {"downhill", 15, vector3::up, vector3::forward, far / std::cos(15 * degreesToRadians), ""},
            {"uphill", -15, vector3::up, vector3::forward, far / std::cos(15 * degreesToRadians), ""},
            {"against a wall", 0, vector3::up, vector3::right, 1.2f, ""},
            {"on a wall", 0, vector3::left, vector3::down, far, ""},
            {"on a wall, by velocity", 0, vector3::left, vector3::down, far, R"(, "actionUsesMovement": true)"},
            {"in the air", 0, vector3::up, vector3::forward, far, R"(, "checkIfPlayerOnGround": false, "disablePlayerGravity": true)"},
    };

    for (const float rate : {30.f, 60.f, 144.f}) {
        beginOnPlain(rate);
        playAt(rate);
        const auto floor = build(R"({ "localPosition": [0, 199.5, 0], "localScale": [40, 1, 40], "boxCollider": {} })");
        build(R"({ "localPosition": [1.525, 200, 0], "localScale": [0.05, 40, 40], "boxCollider": {} })");
        for (const auto& c : cases) {
            SCOPED_TRACE(c.where + (" at " + toText(rate)));
            floor->transform.setEulerAngles({c.slope, 0, 0});
            player().gravityManager->changeGravityDirectionDirectly(c.up, false);
            play(1.5f);
            body().setPose(c.up == vector3::up ? vector3{0, 200.1f, 0} : vector3{1.45f, 210, 0}, rotation::looking(c.forward, c.up));
            play(0.7f);
            if (c.where == std::string("in the air")) body().move(vector3::up * 3);
            const vector3 start = body().position();
            act("{" + roll + c.settings + "}");
            EXPECT_NEAR(untilOver(), 0.9f, 0.035f);
            EXPECT_NEAR(distance(body().position(), start), c.way, 0.05f);
            EXPECT_LT(angleBetween(body().position() - start, c.forward), std::fabs(c.slope) + 1);
        }
    }
}

TEST_F(actionPlayback, beginsWhereAndHowItsPlaceLies) {
    struct {
        const char* settings;
        float shortest, longest;
    } cases[] = {
            {R"("adjustPlayerPositionSpeed": 1)", 0.6f, 1},
            {"\"adjustRotationAtOnce\": true, \"adjustPlayerPositionSpeed\": 1", 0.2f, 0.5f},
            {R"("adjustRotationAtOnce": true)", 0, 0.01f},
            {R"("adjustFacingDirectionBasedOnPlayerPosition": true, "facingDirectionPositionTransform": "aside", "adjustPlayerPositionSpeed": 1, "delayToPlayAnimation": 0.5)",
                    1.1f, 1.5f},
            {R"("adjustFacingDirectionBasedOnPlayerPosition": true, "facingDirectionPositionTransform": "handle", "adjustPlayerPositionSpeed": 1)",
                    0.6f, 1},
            {R"("maxRotationAmount": 0, "minRotationAmount": 0, "adjustPlayerPositionSpeed": 1)", 10, 10.6f},
    };

    for (const float rate : {30.f, 144.f})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.settings + (" at " + toText(rate)));
            beginOnPlain(rate);
            playAt(rate);
            player().activateStrafeMode();
            act(R"({ "stayInState": true, "setPlayerFacingDirection": true, "playerFacingDirectionTransform": "way", "usePositionToAdjustPlayer": true, "positionToAdjustPlayer": "place", )"
                            + std::string(c.settings) + "}",
                    R"({ "name": "way", "localRotation": [0, 90, 0] }, { "name": "aside", "localPosition": [5, 100, 0] }, { "name": "handle", "localPosition": [2, 101.2, 0] }, { "name": "place", "localPosition": [0.5, 100, 0], "localRotation": [0, 90, 0] })");
            const float time = until([&] { return acts().playingAnimation; });
            EXPECT_GE(time, c.shortest);
            EXPECT_LE(time, c.longest);
            EXPECT_LT(distance(body().position(), {0.5f, 100, 0}), 0.012f);
            EXPECT_LT(angleBetween(body().forward(), vector3::right), 2);
            EXPECT_FALSE(player().isHeld(playerController::held::strafing));
        }
}

/// Two who turn to one lever share its mark.
TEST_F(actionPlayback, whoTurnsToAPointHeedsNobodyElsesTurn) {
    beginOnPlain();
    act("{" + roll + R"(, "setPlayerFacingDirection": true, "playerFacingDirectionTransform": "way", "adjustFacingDirectionBasedOnPlayerPosition": true, "facingDirectionPositionTransform": "point" })",
            R"({ "name": "way" }, { "name": "point", "localPosition": [5, 100, 0] })");
    play(0.1f);
    ASSERT_TRUE(acts().isRotatingTowardFacingDirection());
    world().find("act/way")->transform.setPose({0, 100, 0}, rotation::looking(vector3::left, vector3::up));
    until([&] { return !acts().isRotatingTowardFacingDirection(); });
    EXPECT_LT(angleBetween(body().forward(), vector3::right), 6);
}

TEST_F(actionPlayback, aStepLastsAsLongAsItsAnimation) {
    struct {
        const char* settings;
        float animator, time;
    } cases[] = {{"", 1, 1}, {R"(, "animationSpeed": 2)", 1, 0.5f}, {R"(, "animationSpeed": 0)", 1, 1}, {"", 0.5f, 2}, {"", 0, 12}};

    beginOnPlain();
    player().setAnimatorSpeedUpdatePausedState(true);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.settings + (" at speed " + toText(c.animator)));
        player().updateCurrentAnimatorSpeed(c.animator);
        play(0.1f);
        act(R"({ "resumePlayerAfterAction": true, "animationDuration": 1)" + std::string(c.settings) + "}");
        EXPECT_NEAR(untilOver(), c.time, 0.05f);
        acts().stopAllActions();
    }
}

TEST_F(actionPlayback, endsAlsoWhenTheViewChangesOnTheWay) {
    beginOnPlain();
    for (const float when : {0.05f, 0.3f}) {  // while it turns, while it rolls
        act("{" + roll + R"(, "pausePlayerCameraViewChange": false, "setPlayerFacingDirection": true, "playerFacingDirectionTransform": "way" })",
                R"({ "name": "way" })");
        play(when);
        rig().changeCameraView();
        EXPECT_LT(untilOver(), 2);
        EXPECT_TRUE(player().canMove);
        rig().changeCameraView();
        play(1);
    }
}

TEST_F(actionPlayback, aDelayCountsOnce) {
    beginOnPlain();
    act(R"({ "animationDuration": 1, "delayToPlayAnimation": 1, "resumePlayerAfterAction": true })");
    EXPECT_NEAR(untilOver(), 2, 0.2f);
}

TEST_F(actionPlayback, stepsFollowEachOther) {
    beginOnPlain();
    build(R"({ "name": "log", "witness": {} })");
    const auto step = [](const std::string& name, const std::string& settings) {
        return R"({ "Name": ")" + name + R"(", "animationDuration": 0.2, "useEventInfoList": true, "eventInfoList": [ { "eventToUse": )"
                + says(name) + " } ]" + settings + " }";
    };
    const std::string goesOn = R"(, "increaseActionIndexAfterComplete": true)";
    act(step("sits", goesOn) + "," + step("rests", goesOn + R"(, "waitForNextPlayerInteractionButtonPress": true)") + ","
            + step("rises", goesOn));
    const auto log = world().find("log")->get<witness>();
    play(1);
    EXPECT_EQ(log->take(), "sits rests");
    EXPECT_TRUE(acts().waitingForNextPlayerInput && acts().actionActive);
    acts().playCurrentAnimation();
    play(0.1f);
    EXPECT_TRUE(acts().actionActive);
    play(0.4f);
    EXPECT_EQ(log->take(), "rises");
    EXPECT_FALSE(acts().actionActive) << "nothing follows the last step";
}

TEST_F(actionPlayback, eventsComeAtTheirTime) {
    for (const float rate : {30.f, 144.f}) {
        beginOnPlain(rate);
        playAt(rate);
        const auto log = build(R"({ "name": "log", "witness": {} })")->get<witness>();
        for (const bool inTurn : {false, true}) {
            act(R"({ "animationDuration": 2.5, "resumePlayerAfterAction": true, "useEventInfoList": true, "useAccumulativeDelay": )"
                    + std::string(inTurn ? "true" : "false") + R"(, "eventInfoList": [
                { "delayToActivate": 0.5, "eventToUse": )"
                    + says("a") + R"( },
                { "delayToActivate": 0.5, "sendCurrentPlayerOnEvent": true, "eventToSendCurrentPlayer": [ { "on": "scene:log", "call": "hearObject" } ] },
                { "delayToActivate": 1, "eventToUse": )"
                    + says("c") + " } ] }");
            const auto after = [&](float time) { return play(time), log->take(); };
            const std::string me = player().object().name;
            EXPECT_EQ(after(0.45f), "");
            EXPECT_EQ(after(0.1f), inTurn ? "a" : "a " + me);
            EXPECT_EQ(after(0.4f), "");
            EXPECT_EQ(after(0.15f), inTurn ? me : "c");
            EXPECT_EQ(after(0.8f), "");
            EXPECT_EQ(after(0.2f), inTurn ? "c" : "");
            untilOver();
        }
    }
}

TEST_F(actionPlayback, putsThingsIntoAHand) {
    beginOnPlain();
    act(R"({ "animationDuration": 2, "resumePlayerAfterAction": true, "setObjectParent": true, "boneParent": "rightHand", "objectToSetParent": "cup", "bonePositionReference": "grip", "waitTimeToParentObject": 0.3, "setObjectParentSpeed": 200 })",
            R"({ "name": "cup", "localPosition": [0, 101, 1] }, { "name": "grip", "localPosition": [0, 0.1, 0.05], "localRotation": [0, 90, 0] })");
    const auto cup = world().find("act/cup");
    play(0.2f);
    EXPECT_TRUE(cup);
    play(1);
    const auto hand = player().animator->bone(bodyBone::rightHand);
    ASSERT_EQ(hand->childCount() > 0 ? hand->find("cup") : nullptr, &cup->transform);
    EXPECT_LT(distance(cup->transform.localPosition(), {0, 0.1f, 0.05f}), 0.011f);
}

TEST_F(actionPlayback, aHandMeetsItsPlaceAndTheSceneMayEndMeanwhile) {
    for (const float rate : {30.f, 144.f}) {
        beginOnPlain(rate);  // while the last one still pulls
        playAt(rate);
        build(R"({ "name": "acts", "template": "playground/acts", "localPosition": [-20, 100, 20] })");
        const auto lever = world().find("acts/lever");
        body().setPose(lever->transform.pointToWorld({0, 0.05f, -1}), lever->transform.rotation());
        play(0.5f);
        tap(E);
        until([&] { return acts().playingAnimation; });
        play(0.6f);
        EXPECT_LT(distance(player().animator->bone(bodyBone::rightHand)->position(), lever->transform.find("hand")->position()), 0.005f);
    }
}

TEST_F(actionPlayback, whoHasAnActFromTheBeginningPlaysIt) {
    makePlayer("character",
            R"({ "name": "sit", "actionSystem": { "actionInfoList": [ { "animationDuration": 2, "stayInState": true, "useInteractionButtonToActivateAnimation": false } ] } })",
            R"("children": [ { "name": "body", "playerActionSystem": { "setCurrentActionSystemManually": true, "currentActionSystemToSetManually": "scene:sit" } } ])");
    seconds(1);
    EXPECT_TRUE(part<playerActionSystem>()->isActionActive());
}

/// So a guard's alarm can be heard as he blows his horn.
TEST_F(actionPlayback, tellsWhoPlaysItAlsoIfHeIsNoPlayer) {
    const auto guard = build(
            R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "witness": {}, "remoteEventSystem": { "eventInfoList": { "+": [ { "Name": "Alarm", "eventToActive": [ { "call": "hear", "with": "heard" } ] } ] } },
        "children": [ { "name": "acts/roll", "actionSystem": { "actionInfoList": { "0": { "useEventInfoList": true, "eventInfoList": [ { "useRemoteEvent": true, "remoteEventName": "Alarm" } ] } } } } ] })");
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [20, 1, 20] } })");
    seconds(0.5f);
    guard->get<playerActionSystem>()->activateCustomAction("Roll");
    seconds(0.3f);
    EXPECT_EQ(guard->get<witness>()->heard, "heard");
}
