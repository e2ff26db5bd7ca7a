#include "devices/core/usingDevicesSystem.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/friendListManager.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "npc/movement/AIWayPointPatrol.h"
#include "platform/navigation/navigationAgent.h"
#include "platform/physics/sphereCollider.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "tests/character/testCharacter.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// Somebody with a brain and a mover on a floor of 60 m.
class offDuty : public characterScene {
protected:
    void settle() {
        makeBox({0, -0.5f, 0}, {60, 1, 60});
        const scene::callbackDeferral complete;
        body = &makeCharacter()->object();
        body->transform.setParent(&world().create("guard")->transform);
        const auto agent = body->add<navigationAgent>();
        agent->updateRotation = false;
        mover = body->add<AINavMesh>();
        mover->agent = agent;
        mover->playerControllerManager = character;
        mover->rayCastPosition = &body->transform;
        mover->AISceneObject = body;
        mover->minDistanceToObjects = 0.5f;
        mover->minDistanceToMoveBack = 1;  // from people, not from places
    }

    void giveBrain() {
        build(R"({ "name": "factions", "factionSystem": { "factionList": [ { "Name": "Friends" }, { "Name": "Player" } ] } })");
        const scene::callbackDeferral complete;
        brain = body->add<findObjectivesSystem>();
        brain->factionManager = body->add<characterFactionManager>();
        brain->factionManager->factionName = "Friends";
        const auto head = world().create("head", body);
        brain->fovTrigger = head->add<sphereCollider>();
        head->transform.setLocalPosition({0, 1.6f, 0});
        brain->rayCastPosition = &head->transform;
        brain->AINavMeshManager = mover;
        brain->playerControllerManager = character;
        brain->layerToCheckTargets = brain->layerMaskToRaycastToWander = brain->layerToCheckRaycastToViewTarget = layerMask{1};
    }

    ref<sceneObject> makeFriendOfPlayer() {
        settle();
        giveBrain();
        const auto player = build(
                R"({ "name": "player", "localPosition": [0, 0, 9], "sphereCollider": {}, "characterFactionManager": { "factionName": "Player" } })");
        frames(1);
        brain->addPlayerAsPartner(player);
        brain->useVisionRange = false;
        return player;
    }

    void giveRounds(const std::vector<std::vector<vector3>>& rounds) {
        const scene::callbackDeferral complete;
        const auto path = world().create("rounds")->add<AIWayPointPatrol>();
        for (int i = 0; const auto& round : rounds) {
            path->addNewPatrol();
            for (const vector3 point : round) {
                path->addNewWayPoint(i);
                path->patrolList[i]->wayPoints.back()->setPosition(point);
            }
            ++i;
        }
        walk(path);
    }

    void walk(ref<AIWayPointPatrol> path) {
        const scene::callbackDeferral complete;
        patrol = body->add<AIPatrolSystem>();
        patrol->patrolPath = path;
        patrol->patrolSpeed = 1;
        patrol->changeBetweenPointRandomly = false;
    }

    /// The way points that it goes to, by route and number, as "a0 a1".
    std::string watch(float time) {
        std::string visited;
        for (const double end = gameTime().time + time; gameTime().time < end;) {
            frames(1);
            const std::string now = {
                    static_cast<char>('a' + patrol->currentPatrolIndex), static_cast<char>('0' + patrol->currentWaypointIndex)};
            if (!visited.ends_with(now)) visited += (visited.empty() ? "" : " ") + now;
        }
        return visited;
    }

    ref<sceneObject> body;
    ref<AINavMesh> mover;
    ref<findObjectivesSystem> brain;
    ref<AIPatrolSystem> patrol;
};

TEST_F(offDuty, walksItsRoundsInOrder) {
    atAllRates([&] {
        settle();
        giveRounds({{{4, 0, 0}, {4, 0, 4}}, {{0, 0, 4}}});
        EXPECT_THAT(watch(14), testing::StartsWith("a0 a1 b0 a0 a1")) << "of two as near, the first";
    });
}

TEST_F(offDuty, walksToAllThatHangsBelowARoundAndLeavesOutAnEmptyOne) {
    settle();
    expectLog("a round without wayPoints leads nowhere");
    walk(build(
            R"({ "name": "rounds", "AIWayPointPatrol": { "patrolList": [ { "patrolTransform": "yard" }, { "patrolTransform": "nowhere" } ] }, "children": [
        { "name": "yard", "children": [ { "name": "1", "localPosition": [4, 0, 0] }, { "name": "2", "localPosition": [4, 0, 4] } ] }, { "name": "nowhere" } ] })")
                    ->get<AIWayPointPatrol>());
    EXPECT_THAT(watch(8), testing::StartsWith("a0 a1 a0"));
    patrol->patrolPath->clearPatrolList();
    // he stands, and nothing else happens
    for (const bool randomly : {false, true}) randomly ? patrol->setNextRandomWaypoint() : patrol->setNextWaypoint(), seconds(0.1f);
}

TEST_F(offDuty, leavesItsRoundOnlyWhenThatTimeIsOver) {
    settle();
    giveRounds({{{9, 0, 0}}, {{0, 0, 15}}});
    patrol->changeBetweenPointRandomly = patrol->useTimeToChangeBetweenPointRandomly = true;
    patrol->fixedTimeToChangeBetweenPatrols = 1.5f;
    EXPECT_EQ(watch(1.4f), "a0");
    EXPECT_EQ(watch(0.3f), "a0 b0");
}

TEST_F(offDuty, goesOnFromAPointThatItCannotReach) {
    const struct {
        const char* where;
        vector3 place;
    } cases[] = {{"beyond the floor", {40, 0, 0}}, {"overhead", {3, 2, 3}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.where);
        settle();
        giveRounds({{{3, 0, 0}, c.place, {0, 0, 3}}});
        EXPECT_THAT(watch(25), testing::StartsWith("a0 a1 a2 a0"));
        world().clear(true);
    }
}

TEST_F(offDuty, standsStillWhileItsPatrolIsPaused) {
    settle();
    giveRounds({{{15, 0, 0}, {0, 0, 3}}});
    seconds(1);
    patrol->pausePatrolStateOnAI();
    seconds(0.5f);
    const vector3 there = position();
    seconds(1);
    EXPECT_LT(distance(position(), there), 0.05f);
    patrol->resumePatrolStateOnAI();
    seconds(1);
    EXPECT_GT(distance(position(), there), 0.5f);
}

TEST_F(offDuty, goesOnToTheSamePointAfterAPause) {
    settle();
    giveRounds({{{0, 0, 1}, {15, 0, 0}}});
    EXPECT_EQ(watch(2), "a0 a1");
    for (const bool state : {true, false}) {
        patrol->pauseOrPlayPatrol(state);
        EXPECT_EQ(watch(0.5f), "a1") << state;
    }
}

/// Whoever fought meanwhile has nothing else to do now.
TEST_F(offDuty, takesItsRoundUpAgainAlsoAfterAFightInThePause) {
    for (const bool byFlag : {false, true}) {
        settle();
        giveRounds({{{15, 0, 0}, {0, 0, 3}}});
        seconds(1);
        byFlag ? patrol->pauseOrPlayPatrol(true) : patrol->pausePatrolStateOnAI();
        mover->setMoveGoal(moveGoal::enemy, &world().create("foe")->transform);
        seconds(1);
        mover->setMoveGoal(moveGoal::none, {});
        seconds(1);
        byFlag ? patrol->pauseOrPlayPatrol(false) : patrol->resumePatrolStateOnAI();
        const vector3 there = position();
        seconds(1);
        EXPECT_GT(distance(position(), there), 0.5f) << byFlag;
        world().clear(true);
    }
}

TEST_F(offDuty, takesItsRoundUpAgainWhereItIsNearest) {
    settle();
    giveRounds({{{3, 0, 0}, {-20, 0, 0}}});
    seconds(0.5f);
    const auto far = world().create("noise");
    far->transform.setPosition({-14, 0, 0});
    mover->setMoveGoal(moveGoal::place, &far->transform);
    patrol->setClosestWayPoint();
    EXPECT_EQ(mover->getCurrentTarget(), &far->transform) << "a patrol takes nobody away from something else";
    seconds(8);
    mover->setPatrolPauseState(false);
    patrol->setClosestWayPoint();
    patrol->setReturningToPatrolState(true);
    EXPECT_EQ(patrol->currentWaypointIndex, 1);
    seconds(4);
    EXPECT_FALSE(patrol->returningToPatrol);
}

TEST_F(offDuty, strollsEverFartherFromItsFirstPlace) {
    seedRandom(3);
    settle();
    giveBrain();
    brain->wanderEnabled = brain->wanderAlwaysFartherFromInitialPosition = true;
    brain->wanderPositionRange = {2, 4};
    float last = 0;
    for (int point = 0; point < 5; ++point) {
        SCOPED_TRACE(point);
        seconds(4);
        EXPECT_GT(length(position()), last);
        last = length(position());
    }
}

TEST_F(offDuty, strollsNearItsFirstPlaceAndRestsAtEachPoint) {
    seedRandom(3);
    settle();
    giveBrain();
    body->add<AIPatrolSystem>();  // without any rounds
    brain->wanderEnabled = brain->useMaxDistanceToWanderFromInitialPosition = true;
    brain->delaySecondsToWanderToRandomPositionRange = {1, 2};
    brain->wanderPositionRange = {5, 30};
    brain->maxDistanceToWanderFromInitialPosition = 6;
    float farthest = 0, rest = 0, longest = 0;
    int points = 0;
    for (const double end = gameTime().time + 40; gameTime().time < end;) {
        frames(1);
        farthest = std::max(farthest, length(position()));
        if (!brain->waitingToCalculateNextWanderPosition && rest > 0) ++points, longest = std::max(longest, std::exchange(rest, 0.f));
        if (brain->waitingToCalculateNextWanderPosition) rest += frameTime();
    }
    ASSERT_GT(points, 4);
    EXPECT_GT(farthest, 3);
    EXPECT_LT(farthest, 6.5f);
    EXPECT_GT(longest, 1);
    EXPECT_LT(longest, 2.1f);

    while (!brain->waitingToCalculateNextWanderPosition) frames(1);
    const auto home = world().create("home");
    home->transform.setPosition({-18, 0, 0});
    mover->setMoveGoal(moveGoal::place, &home->transform);
    seconds(2.5f);
    EXPECT_EQ(mover->getCurrentTarget(), &home->transform) << "no stroll on the way back";
}

TEST_F(offDuty, goesAlongWithItsPartnerAndHomeWithoutHim) {
    const struct {
        const char* what;
        void (*leaves)(ref<sceneObject>);
    } cases[] = {
            {"goes too far away",
                    [](ref<sceneObject> o) {
                        o->transform.setPosition({25, 0, 25});
                    }},
            {"is switched off", [](ref<sceneObject> o) { o->setActive(false); }},
            {"is destroyed", [](ref<sceneObject> o) { world().destroyNow(o); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        settle();
        giveBrain();
        brain->returnToPositionWhenPartnerRemoved = brain->removePartnerIfTooFarFromAI = true;
        brain->minDistanceToRemovePartner = 20;
        mover->minDistanceToFriend = 2;
        const auto player = build(
                R"({ "name": "player", "localPosition": [0, 0, 9], "sphereCollider": {}, "characterFactionManager": { "factionName": "Player" }, "friendListManager": {},
            "remoteEventSystem": { "eventInfoList": [ { "Name": "Add AI To Friend List Manager", "useSceneObjectOnEvent": true, "eventToActiveSceneObject": [ { "call": "addFriend" } ] },
                { "Name": "Remove AI From Friend List Manager", "useTransformOnEvent": true, "eventToActiveTransform": [ { "call": "removeFriend" } ] } ] } })");
        brain->positionToReturnAfterPartnerRemoved = &build(R"({ "name": "home", "localPosition": [-4, 0, 0] })")->transform;
        frames(1);
        brain->addPlayerAsPartner(player);
        EXPECT_TRUE(player->get<friendListManager>()->checkIfContains(&body->transform));
        seconds(5);
        EXPECT_NEAR(distance(position(), player->transform.position()), 2, 0.6f);
        c.leaves(player);
        seconds(6);
        EXPECT_FALSE(brain->isPartnerFound());
        EXPECT_LT(distance(position(), {-4, 0, 0}), 0.8f);
        world().clear(true);
    }
}

TEST_F(offDuty, fightsWhomItIsSentAgainstAndComesBackWhenHeIsGone) {
    const auto player = makeFriendOfPlayer();
    const auto foe = makeBox({-12, 1, 0}, {1, 2, 1});
    mover->attack(&foe->transform);
    seconds(2);
    EXPECT_TRUE(brain->onSpotted) << "though he is on no side";
    world().destroyNow(foe);
    seconds(0.5f);
    EXPECT_EQ(mover->getCurrentTarget(), &player->transform);
}

TEST_F(offDuty, waitsOnAfterAFight) {
    makeFriendOfPlayer();
    mover->wait({});
    const auto foe = makeBox({-3, 1, 0}, {1, 2, 1});
    brain->addEnemy(foe);
    seconds(1);
    EXPECT_TRUE(brain->onSpotted);
    world().destroyNow(foe);
    seconds(2);
    EXPECT_FALSE(brain->onSpotted);
    EXPECT_FALSE(mover->getCurrentTarget());
}

TEST_F(offDuty, creepsBesideWhoCreepsAndGivesHimNotAway) {
    for (const bool waits : {false, true}) {
        settle();
        giveBrain();
        const auto guard = character;
        const auto player = makeCharacter({0, 0, 5});
        player->object().add<characterFactionManager>()->factionName = "Player";
        player->object().setLayer(0);
        seconds(0.5f);
        brain->addPlayerAsPartner(&player->object());
        ASSERT_TRUE(brain->isPartnerFound());
        brain->useVisionRange = false;
        player->crouch();
        player->setVisibleToAIState(false);
        seconds(1);
        EXPECT_TRUE(guard->isCrouching());
        if (waits) mover->wait({});
        const auto foe = makeBox({-3, 1, 0}, {1, 2, 1});
        brain->addEnemy(foe);
        seconds(1);
        EXPECT_FALSE(brain->onSpotted);
        player->setVisibleToAIState(true);
        seconds(1);
        EXPECT_TRUE(brain->onSpotted);
        EXPECT_FALSE(guard->isCrouching()) << "it fights upright";
        world().clear(true);
    }
}

TEST_F(offDuty, friendsGetTheOrdersThatTheyCanCarryOut) {
    build(R"([ { "name": "player", "friendListManager": { "tagToLocate": ["enemy"], "friendListElement": "rows/row", "attackButton": "attack", "waitButton": "wait", "hideButton": "hide" }, "children": [
        { "name": "attack", "uiButton": {} }, { "name": "wait", "uiButton": {} }, { "name": "hide", "uiButton": {} },
        { "name": "rows", "children": [ { "name": "row", "friendListElement": { "friendListElementInfo": { "nameText": "name", "currentState": "state", "waitButton": "wait" } },
            "children": [ { "name": "name", "uiText": {} }, { "name": "state", "uiText": {} }, { "name": "wait", "uiButton": {} } ] } ] } ] },
      { "name": "fighter", "children": [ { "name": "mind", "findObjectivesSystem": { "enabled": false, "attackType": "melee", "fovTrigger": "." }, "sphereCollider": {} } ] },
      { "name": "cook" } ])");
    const auto list = world().find("player")->get<friendListManager>();
    const auto states = [&] {
        std::string all;
        for (const auto& its : list->friendsList) all += its->nameText->text() + " " + its->currentState->text() + "; ";
        return all;
    };
    frames(1);
    for (const char* who : {"fighter", "cook", "cook"}) list->addFriend(world().find(who));
    EXPECT_EQ(states(), "1.- fighter State: Following; 2.- cook State: Following; ");
    list->setGeneralOrder(list->attackButton);
    list->setGeneralOrder(list->hideButton);
    EXPECT_EQ(states(), "1.- fighter State: Following; 2.- cook State: Following; ") << "no foe, nowhere to hide";
    world().create("foe")->setTag("enemy");
    list->setGeneralOrder(list->attackButton);
    EXPECT_EQ(states(), "1.- fighter State: Attacking; 2.- cook State: Following; ");
    list->setIndividualOrder(list->friendsList[1]->waitButton);
    EXPECT_EQ(states(), "1.- fighter State: Attacking; 2.- cook State: Waiting; ");
    world().destroyNow(world().find("fighter"));
    list->callToFriends();
    EXPECT_EQ(states(), "2.- cook State: Following; ");
}

TEST_F(offDuty, ridesAlongAndGetsOutWithItsPartner) {
    settle();
    giveBrain();
    mover->minDistanceToFriend = 2;
    character->canGetOnVehicles = true;
    {
        const scene::callbackDeferral complete;
        const auto devices = brain->usingDevicesManager = body->add<usingDevicesSystem>();
        devices->playerControllerManager = character;
        devices->mainCollider = character->mainCollider;
        devices->usedByAI = true;
    }
    const auto car =
            build(R"({ "name": "car", "localPosition": [0, 0, 12], "tag": "device", "vehicleHUDManager": { "vehicleRadius": 2 } })");
    const auto player = build(
            R"({ "name": "player", "localPosition": [0, 0, 12], "sphereCollider": {}, "characterFactionManager": { "factionName": "Player" }, "playerController": { "enabled": false } })");
    frames(1);
    const auto driver = player->get<playerController>();
    driver->driving = true;
    driver->currentVehicle = car;
    brain->addPlayerAsPartner(player);
    seconds(1);
    EXPECT_FALSE(brain->characterOnVehicle) << "it is still on its way";
    seconds(5);
    EXPECT_TRUE(brain->characterOnVehicle);
    driver->driving = false;
    frames(2);
    EXPECT_FALSE(mover->navMeshPaused);
}
