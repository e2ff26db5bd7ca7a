#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/characterDamageReceiver.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/sphereCollider.h"
#include "tests/character/testCharacter.h"
#include "tests/support/hurtable.h"
#include "tests/support/witness.h"

/// A guard who looks along z, and thieves.
class watching : public characterScene {
protected:
    void makeGuard() {
        build(R"({ "name": "factions", "factionSystem": { "factionList": [
            { "Name": "Guards", "relationWithFactions": [ { "factionName": "Thieves", "relation": "enemy" } ] }, { "Name": "Thieves", "relationWithFactions": [ { "factionName": "Guards", "relation": "enemy" } ] } ] } })");
        makeBox({0, -0.5f, 0}, {60, 1, 60});
        makeCharacter();
        const scene::callbackDeferral complete;
        sceneObject& body = character->object();
        const auto head = world().create("head", &body);
        head->transform.setLocalPosition({0, 1.5f, 0});
        guard = body.add<findObjectivesSystem>();
        guard->rayCastPosition = &head->transform;
        guard->fovTrigger = head->add<sphereCollider>();
        guard->fovTrigger->radius.change(15);
        guard->layerToCheckTargets = guard->layerToCheckRaycastToViewTarget = layerMask::all;
        guard->playerControllerManager = character;
        guard->AINavMeshManager = body.add<AINavMesh>();
        body.add<navigationAgent>();
        guard->factionManager = body.add<characterFactionManager>();
        guard->factionManager->factionName = "Guards";
        guard->AINavMeshManager->pauseMovementToTarget = true;
    }

    ref<sceneObject> makeThief(vector3 place) {
        const auto mine = character;
        const ref<sceneObject> thief = &makeCharacter(place)->object();
        const scene::callbackDeferral complete;
        thief->add<playerComponentsManager>()->mainPlayerController = character;
        thief->add<characterFactionManager>()->factionName = "Thieves";
        thief->add<hurtable>()->character = true;
        character = mine;
        return thief;
    }

    bool isDetected(const ref<sceneObject>& who) { return guard->factionManager->isCharacterDetectedAsEnemyByOtherFaction(who); }

    ref<findObjectivesSystem> guard;
};

TEST_F(watching, spotsWhoIsInSightAtAnyFrameRate) {
    const struct {
        const char* what;
        vector3 place;
        bool wall, hidden, attacked, spotted;
    } cases[] = {{"ahead", {0, 0, 8}, false, false, false, true}, {"behind", {0, 0, -8}, false, false, false, false},
            {"close behind", {0, 0, -1.5f}, false, false, false, true}, {"behind a wall", {0, 0, 8}, true, false, false, false},
            {"in stealth", {0, 0, 8}, false, true, false, false}, {"behind, but he has struck", {0, 0, -8}, false, false, true, true},
            {"far away", {0, 0, 18}, false, false, false, false}};

    atAllRates([&] {
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what);
            makeGuard();
            if (c.wall) makeBox({0, 2, 4}, {8, 4, 0.5f});
            const auto thief = makeThief(c.place);
            thief->get<playerController>()->setStealthModeActiveState(c.hidden);
            guard->hasBeenAttacked = c.attacked;
            seconds(0.5f);
            EXPECT_EQ(guard->onSpotted, c.spotted);
            EXPECT_EQ(isDetected(thief), c.spotted);
            EXPECT_EQ(guard->AINavMeshManager->getCurrentTarget() == &thief->transform, c.spotted);
            world().clear(true);
        }
    });
}

TEST_F(watching, turnsToTheNextWhenOneFallsAndCalmsDownAfterTheLast) {
    makeGuard();
    const auto near = makeThief({0, 0, 5}), far = makeThief({1, 0, 9});
    seconds(0.5f);
    EXPECT_EQ(guard->getCurrentTargetToAttack(), near);
    near->get<hurtable>()->dead = true;
    frames(1);
    EXPECT_EQ(guard->getCurrentTargetToAttack(), far);
    EXPECT_TRUE(guard->isOnSpotted());
    far->transform.setPosition({1, 0, 14});  // a step back is no escape
    seconds(0.5f);
    EXPECT_TRUE(guard->isOnSpotted());
    far->transform.setPosition({1, 0, 25});
    seconds(0.5f);
    EXPECT_FALSE(guard->isOnSpotted() || isDetected(near) || isDetected(far));
    EXPECT_EQ(guard->fovTrigger->radius, 15.f);
}

TEST_F(watching, forgetsItsFoesHoweverItEnds) {
    const struct {
        const char* what;
        void (*ends)(findObjectivesSystem&);
    } cases[] = {{"switched off", [](findObjectivesSystem& g) { g.setEnabled(false); }},
            {"put to sleep", [](findObjectivesSystem& g) { g.object().setActive(false); }},
            {"dead", [](findObjectivesSystem& g) { g.paused = g.AIDead = true; }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeGuard();
        const auto thief = makeThief({0, 0, 5});
        seconds(0.5f);
        ASSERT_TRUE(guard->isOnSpotted() && isDetected(thief));
        c.ends(*guard);
        frames(2);
        EXPECT_FALSE(guard->isOnSpotted() || isDetected(thief));
        guard->addEnemy(thief);
        EXPECT_TRUE(guard->enemies.empty());
        guard->object().setActive(true);
        guard->setEnabled(true);
        guard->paused = guard->AIDead = false;
        seconds(0.5f);
        EXPECT_TRUE(guard->isOnSpotted()) << "it is back";
        world().clear(true);
    }
}

TEST_F(watching, losesWhoRushesFromTheEdgeOfItsView) {
    makeGuard();
    const auto thief = makeThief({0, 0, 22});
    seconds(0.2f);
    guard->checkShootOrigin(thief);
    bool hasSpotted = false;
    for (int i = 0; i < 100; ++i) {
        thief->transform.move(vector3::forward * 0.3f);
        frames(1);
        hasSpotted |= guard->isOnSpotted();
    }
    EXPECT_TRUE(hasSpotted && !guard->isOnSpotted());
}

TEST_F(watching, goesHomeAlsoWhenItWasSwitchedOffInTheFight) {
    makeGuard();
    const auto home = world().create("home");
    home->transform.setPosition({4, 0.05f, -4});
    guard->returnToPositionAfterNoEnemiesFound = true;
    guard->positionToReturnAfterNoEnemiesFound = &home->transform;
    AINavMesh& mover = *guard->AINavMeshManager;
    mover.pauseMovementToTarget = false;
    mover.minDistanceToObjects = 0.5f;
    const auto thief = makeThief({0, 0, 8});
    seconds(1);
    ASSERT_TRUE(guard->isOnSpotted());
    guard->object().setActive(false);
    thief->setActive(false);
    frames(2);
    guard->object().setActive(true);
    seconds(2);
    EXPECT_EQ(mover.getCurrentTarget(), &home->transform);
    seconds(8);
    EXPECT_FALSE(mover.anyTargetToReach());
    EXPECT_LT(distance(guard->AITransform->position(), home->transform.position()), 0.6f);
}

TEST_F(watching, staysAroundForAPlayerWhosePartsComeAndGo) {
    makeGuard();
    guard->addAndRemoveEnemyAroundToDetectedPlayers = true;
    const auto thief = makeThief({0, 0, 5});
    const auto shield = makeBox({0, 1, 4.5f}, {0.5f, 0.5f, 0.1f});
    shield->transform.setParent(&thief->transform);
    shield->add<characterDamageReceiver>()->character = thief;
    thief->get<playerController>()->usedByAI = false;
    witness& hears = *thief->add<witness>();
    for (const std::string& name : {guard->sendCharacterAroundToAddName, guard->sendCharacterAroundToRemoveName}) {
        const auto info = std::make_shared<remoteEventSystem::eventInfo>();
        info->Name = name;
        info->useTransformOnEvent = true;
        info->eventToActiveTransform.bind(&hears, "hearPlace");
        thief->getOrAdd<remoteEventSystem>()->eventInfoList.push_back(info);
    }
    seconds(0.5f);
    EXPECT_NE(hears.take(), "");
    shield->setActive(false);
    seconds(0.5f);
    EXPECT_EQ(hears.take(), "");
    guard->removeEnemy(thief);
    EXPECT_NE(hears.take(), "");
}

TEST_F(watching, noticesAfterABreakWhoCameMeanwhile) {
    makeGuard();
    guard->setPauseTargetDetectionOnTriggerDuration(100);
    guard->setCheckTargetsOnTriggerPausedState(true);
    makeThief({0, 0, 5});
    seconds(0.5f);
    EXPECT_TRUE(guard->enemies.empty());
    guard->setCheckTargetsOnTriggerPausedState(false);
    seconds(0.5f);
    EXPECT_TRUE(guard->isOnSpotted());
}
