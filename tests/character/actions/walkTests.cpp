#include "character/actions/playerActionSystem.h"
#include "tests/character/testCharacter.h"
#include "tests/support/walkers.h"

namespace {
class actionWalk : public characterScene {
protected:
    enum class led { byMind, byClick, byNobody };
    void make(led how) {
        mind = {}, clicks = {};
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeCharacter();
        const scene::construction complete;
        auto& body = character->object();
        acts = body.add<playerActionSystem>();
        acts->mainPlayerController = character;
        acts->playerTransform = &body.transform;
        if (how == led::byMind) acts->mainAINavmesh = mind = body.add<walkingMind>();
        if (how == led::byClick) acts->mainPlayerNavMeshSystem = clicks = body.add<walkingByClick>();
        act = world().create("lever")->add<actionSystem>();
        step = std::make_shared<actionInfo>();
        step->animationDuration = 100;
        act->actionInfoList = {step};
        acts->currentActionSystem = act;
        acts->currentActionInfo = step;
        target = &world().create("target")->transform;
        target->setPosition({0, 0, 6});
        step->playerWalkTarget = target;
        step->usePlayerWalkTarget = step->activateDynamicObstacleDetection = true;
    }
    ref<playerActionSystem> acts;
    ref<actionSystem> act;
    std::shared_ptr<actionInfo> step;
    ref<walkingMind> mind;
    ref<walkingByClick> clicks;
    ref<transform> target;
};
}

TEST_F(actionWalk, leadsToItsPlaceAndStopsThere) {
    atAllRates([&] {
        for (const led how : {led::byMind, led::byClick}) {
            SCOPED_TRACE(how == led::byMind ? "NPC" : "player");
            make(how);
            frames(1);
            acts->setPlayerWalkState(false);
            EXPECT_TRUE(acts->isPlayerWalkingToDirectionActive());
            EXPECT_TRUE(character->isHeld(playerController::held::strafing));
            seconds(0.7f);
            const bool& detects = mind ? mind->useDynamicObstacleDetection : clicks->useDynamicObstacleDetection;
            EXPECT_TRUE(detects);
            seconds(4);
            EXPECT_LT(distance(position(), target->position()), 0.6f);
            EXPECT_FALSE(detects) << "close to its target it goes straight there";
            EXPECT_FALSE(character->canPlayerMove());
            EXPECT_FALSE(character->isHeld(playerController::held::strafing));
            if (mind) EXPECT_TRUE(mind->paused && !mind->target);
            else EXPECT_FALSE(clicks->playerNavMeshEnabled || clicks->usingPlayerNavmeshExternally || clicks->showCursorPaused);
            world().clear(true);
        }
    });
}

TEST_F(actionWalk, givesTheMoverBackAsItWas) {
    for (const bool wasOn : {true, false}) {
        make(led::byClick);
        clicks->setPlayerNavMeshEnabledState(wasOn);
        acts->setPlayerWalkState(false);
        seconds(5);
        EXPECT_FALSE(clicks->playerNavMeshEnabled) << "not while the act goes on";
        acts->stopSetPlayerWalkState();
        EXPECT_EQ(clicks->playerNavMeshEnabled, wasOn);
        world().clear(true);
    }
}

TEST_F(actionWalk, withoutAWayToGoLastsAFrame) {
    for (const led how : {led::byMind, led::byNobody}) {
        make(how);
        if (mind) step->playerWalkTarget = {};
        acts->setPlayerWalkState(false);
        EXPECT_TRUE(character->canPlayerMove());
        frames(2);
        EXPECT_FALSE(character->canPlayerMove());
        world().clear(true);
    }
}
