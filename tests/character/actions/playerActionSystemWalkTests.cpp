#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "tests/character/playedCourse.h"
#include "tests/character/testCharacter.h"
#include "tests/support/walkers.h"

/// Somebody who walks 6 m to a lever, or away from it.
class actionWalk : public characterScene {
protected:
    using held = playerController::held;

    enum led { byMind, byClick, byNobody };

    void make(led how) {
        mind = {}, clicks = {};
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeCharacter();
        character->firstPersonActive = false;
        {
            const scene::callbackDeferral complete;
            auto& body = character->object();
            acts = body.add<playerActionSystem>();
            acts->mainPlayerController = character;
            character->mainPlayerActionSystem = acts;
            acts->playerTransform = &body.transform;
            if (how == byMind) acts->mainAINavmesh = mind = body.add<walkingMind>();
            if (how == byClick) acts->mainPlayerNavMeshSystem = clicks = body.add<walkingByClick>();
            target = &world().create("target")->transform;
            target->setPosition({0, 0, 6});
            lever = makeAct();
            step = lever->actionInfoList[0];
            step->playerWalkTarget = target;
            step->usePlayerWalkTarget = step->activateDynamicObstacleDetection = true;
        }
        seconds(0.2f);
    }

    static ref<actionSystem> makeAct() {
        const auto act = world().create("act")->add<actionSystem>();
        const auto only = std::make_shared<actionInfo>();
        only->animationDuration = 1;
        only->resumePlayerAfterAction = true;
        act->actionInfoList = {only};
        return act;
    }

    void begin() {
        lever->setPlayerActionActive(&character->object());
        acts->setPlayerActionActive(lever);
        acts->playCurrentAnimation();
    }

    bool walks() const { return acts->isPlayerWalkingToDirectionActive(); }

    float left() const { return distance(position(), target->position()); }

    void expectFree() {
        EXPECT_FALSE(acts->isActionActive() || walks());
        EXPECT_TRUE(character->canPlayerMove());
        for (const held what : {held::strafing, held::gravity, held::inAction, held::solidBody}) EXPECT_FALSE(character->isHeld(what));
    }

    ref<playerActionSystem> acts;
    ref<actionSystem> lever;
    shared<actionInfo> step;
    ref<walkingMind> mind;
    ref<walkingByClick> clicks;
    ref<transform> target;
};

TEST_F(actionWalk, leadsToThePlaceWhereTheActBegins) {
    atAllRates([&] {
        for (const led how : {byMind, byClick}) {
            SCOPED_TRACE(how == byMind ? "NPC" : "player");
            make(how);
            begin();
            EXPECT_TRUE(walks() && !acts->isActionActive());
            EXPECT_TRUE(character->isHeld(held::strafing));
            seconds(0.7f);
            const bool& detects = mind ? mind->useDynamicObstacleDetection : clicks->useDynamicObstacleDetection;
            EXPECT_TRUE(detects);
            for (int i = 0; i < 1000 && walks(); ++i) frames(1);
            EXPECT_LT(left(), 0.6f);
            EXPECT_FALSE(detects) << "close to its target it goes straight there";
            EXPECT_TRUE(acts->isActionActive() && acts->playingAnimation);
            EXPECT_FALSE(character->canPlayerMove() || character->isHeld(held::strafing));
            seconds(1.1f);
            expectFree();
            world().clear(true);
        }
    });
}

TEST_F(actionWalk, leadsAwayWhenTheAnimationIsOver) {
    make(byClick);
    step->useWalkAtTheEndOfAction = step->disablePlayerGravity = step->disablePlayerCollider = true;
    begin();
    seconds(0.9f);
    EXPECT_TRUE(acts->playingAnimation && !walks());
    seconds(0.2f);
    EXPECT_TRUE(acts->isActionActive() && walks());
    seconds(4);
    EXPECT_LT(left(), 0.6f) << "on the ground, not through it";
    expectFree();
}

TEST_F(actionWalk, givesTheMoverBackHoweverTheActEnds) {
    const std::pair<const char*, std::function<void()>> ends[] = {{"by itself", [&] { seconds(5); }},
            {"stopped on the way", [&] { acts->stopAllActions(); }},
            {"stopped at its place", [&] { seconds(2.5f), acts->stopAllActions(); }},
            {"switched off", [&] { character->object().setActive(false), character->object().setActive(true); }},
            {"cut by another act", [&] {
                 const auto dodge = makeAct();
                 dodge->canStopPreviousAction = dodge->ignorePlayerList = true;
                 dodge->actionInfoList[0]->useInteractionButtonToActivateAnimation = false;
                 acts->setPlayerActionActive(dodge);
                 EXPECT_EQ(acts->getCurrentActionSystem(), dodge);
                 EXPECT_FALSE(clicks && clicks->playerNavMeshEnabled) << "not while an act goes on";
                 seconds(1.2f);
             }}};
    for (const auto& [how, end] : ends)
        for (const bool wasOn : {true, false}) {
            SCOPED_TRACE(how);
            make(byClick);
            clicks->setPlayerNavMeshEnabledState(wasOn);
            begin();
            seconds(1);
            EXPECT_TRUE(clicks->usingPlayerNavmeshExternally && clicks->playerNavMeshEnabled);
            end();
            EXPECT_EQ(clicks->playerNavMeshEnabled, wasOn);
            EXPECT_FALSE(clicks->usingPlayerNavmeshExternally || clicks->showCursorPaused);
            expectFree();
            world().clear(true);

            make(byMind);
            begin();
            seconds(1);
            end();
            EXPECT_FALSE(mind->paused || mind->target);
            world().clear(true);
        }
}

TEST_F(actionWalk, givesUpWhatItCannotReach) {
    for (const bool afterwards : {false, true}) {
        make(byMind);
        makeBox({0, 1, 3}, {20, 4, 0.5f});
        step->useWalkAtTheEndOfAction = afterwards;
        begin();
        seconds(5);
        EXPECT_TRUE(walks());
        seconds(4);
        expectFree();
        EXPECT_FALSE(mind->paused || mind->target);
        world().clear(true);
    }
}

TEST_F(actionWalk, withoutAMoverOrATargetTheActBeginsWhereItIs) {
    for (const led how : {byMind, byNobody}) {
        make(how);
        if (mind) step->playerWalkTarget = {};
        begin();
        frames(2);
        EXPECT_TRUE(acts->isActionActive() && !walks());
        world().clear(true);
    }
}

TEST_F(playedCourse, aPlayersLegsCarryHimToHisActAndAwayFromIt) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const bool afterwards : {false, true}) {
            SCOPED_TRACE(rate);
            beginOnPlain(rate);
            auto& acts = *player().mainPlayerActionSystem;
            const auto act = build(
                    R"({ "name": "roll", "actionSystem": { "ignorePlayerList": true, "actionInfoList": [ { "useActionName": true, "actionName": "Roll",
                "animationDuration": 0.9, "resumePlayerAfterAction": true, "usePlayerWalkTarget": true, "playerWalkTarget": "goal" } ] }, "children": [ { "name": "goal" } ] })")
                                     ->get<actionSystem>();
            act->actionInfoList[0]->useWalkAtTheEndOfAction = afterwards;
            transform& goal = *act->actionInfoList[0]->playerWalkTarget;
            goal.setPosition(body().position() + vector3{3, 0, -4});
            acts.setPlayerActionActive(act);
            acts.playCurrentAnimation();
            float nearest = 5;
            for (int i = 0; i < 40; ++i) play(0.1f), nearest = std::min(nearest, distance(body().position(), goal.position()));
            EXPECT_LT(nearest, 0.5f);
            EXPECT_FALSE(acts.isActionActive() || acts.isPlayerWalkingToDirectionActive());
            EXPECT_EQ(distance(body().position(), goal.position()) < 0.5f, afterwards) << "first he rolls on from there";
            const vector3 place = gone();
            hold({keyCode::W}, 0.5f);
            EXPECT_GT(distance(place, gone()), 0.5f);
        }
}

TEST_F(actionWalk, aHeldCharacterStandsWhateverItsMoverWants) {
    make(byMind);
    mind->setTarget(target);
    seconds(0.5f);
    character->hold(held::movement, target->object().add<actionSystem>());
    seconds(0.2f);
    const vector3 place = position();
    EXPECT_GT(place.z, 0.3f);
    for (int i = 0; i < 50; ++i) {
        const auto jump = std::make_shared<AINavMeshMoveInfo>();
        jump->moveInput = vector3::forward;
        jump->jumpInput = true;
        character->Move(jump);
        frames(1);
        EXPECT_LT(distance(position(), place), 0.01f);
    }
    begin();
    seconds(4);
    EXPECT_LT(left(), 0.6f) << "an act goes on behind a menu, and so does the way to it";
}

TEST_F(actionWalk, mayEndWithItsScene) {
    for (const led how : {byMind, byClick}) {
        make(how);
        begin();
        seconds(1);
        EXPECT_TRUE(walks());
        world().clear(true);
    }
}

TEST_F(playerScene, anActThatBeginsLaterEndsWhereItAlwaysDoes) {
    makePlayer("character",
            R"({ "template": "playground/acts/lever", "localPosition": [0, 0, 1.6], "children": [ { "name": "pull", "actionSystem": { "actionInfoList": { "0": { "delayToPlayAnimation": 1 } } } } ] })",
            R"("localPosition": [0, 0.05, 0.5])");
    seconds(0.5f);
    tap(keyCode::E);
    seconds(4);
    EXPECT_FALSE(part<playerActionSystem>()->isActionActive());
    EXPECT_LT(distance(body->transform.position(), world().find("lever/pull/place")->transform.position()), 0.05f);
}
