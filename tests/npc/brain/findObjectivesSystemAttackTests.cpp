#include "core/playerComponentsManager.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/navigation/navigationAgent.h"
#include "platform/physics/sphereCollider.h"
#include "tests/character/testCharacter.h"
#include "tests/support/fightNote.h"
#include "tests/support/hurtable.h"

/// Somebody with a brain in the middle of a floor, looking forward. Of itself it notices nobody: the tests say who is there.
class attackers : public characterScene {
protected:
    void make() {
        makeBox({0, -0.5f, 0}, {60, 1, 60});
        makeCharacter();
        const scene::callbackDeferral complete;
        auto& body = character->object();
        const auto head = world().create("head", &body);
        head->transform.setLocalPosition({0, 1.6f, 0});
        body.add<navigationAgent>()->radius = 0.3f;
        mover = body.add<AINavMesh>();
        mover->rayCastPosition = &head->transform;
        way = body.add<fightNote>();
        brain = body.add<findObjectivesSystem>();
        brain->layerMask = brain->layerToCheckTargets = brain->layerToCheckRaycastToViewTarget = brain->layerToCheckNoises = layerMask::all;
        brain->rayCastPosition = &head->transform;
        brain->fovTrigger = head->add<sphereCollider>();
        brain->fovTrigger->radius.change(0.5f);
        brain->AINavMeshManager = mover;
        brain->factionManager = body.add<characterFactionManager>();
        brain->playerControllerManager = character;
        brain->mainWeaponAIBehavior = brain->mainMeleAIBehavior = way;
        brain->attackType = AIAttackType::melee;
    }

    /// Known as a foe from before.
    ref<sceneObject> foe(vector3 feet) {
        const auto who = makeBox(feet + vector3{0, 1, 0}, {0.6f, 2, 0.6f});
        who->add<hurtable>();
        brain->fullEnemyList.push_back(who);
        return who;
    }

    ref<findObjectivesSystem> brain;
    ref<AINavMesh> mover;
    ref<fightNote> way;
};

TEST_F(attackers, fightOnUntilTheFoeIsTwoMetresFarther) {
    make();
    const auto who = foe({0, 0, 3});
    frames(1);
    brain->targetToAttack = who;
    brain->placeToShoot = &who->transform;
    brain->minDistanceToMelee = 2;

    const struct {
        float way;
        bool strikes, inRange;
    } cases[] = {{2.1f, false, false}, {1.9f, true, true}, {2.2f, true, true}, {2.4f, true, false}, {3.9f, true, false},
            {4.1f, false, false}, {3, false, false}, {2, true, true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.way) + " m");
        brain->currentPathDistanceToTarget = c.way;
        brain->setAttackMode(false, true);
        EXPECT_EQ(way->mayStrike, c.strikes);
        EXPECT_EQ(way->inRange, c.inRange);
    }
    brain->setMeleeAttackMode();
    EXPECT_FALSE(way->mayStrike) << "interrupted";
    brain->setAttackMode(false, false);
    EXPECT_FALSE(way->mayStrike) << "behind a wall";
    who->transform.setPosition({3, 1, 0});
    brain->setAttackMode(false, true);
    EXPECT_FALSE(way->mayStrike) << "beside it";
}

TEST_F(attackers, shootFromWhereTheyStandAtWhomTheyCannotReach) {
    make();
    brain->attackType = AIAttackType::weapons;
    brain->minDistanceToDraw = 10;
    makeBox({0, 1.5f, 5}, {2, 3, 2});
    const auto who = foe({0, 3, 5});
    frames(1);
    brain->addEnemy(who);
    seconds(1.5f);
    ASSERT_TRUE(brain->onSpotted && brain->attackTargetDirectly);
    EXPECT_TRUE(mover->moveNavMeshPaused && way->mayStrike);
    who->get<hurtable>()->dead = true;
    seconds(0.5f);
    EXPECT_FALSE(brain->onSpotted || brain->attackTargetDirectly || mover->moveNavMeshPaused) << "it may walk again";
    EXPECT_GT(way->interruptions, 0);
}

TEST_F(attackers, watchASuspectBeforeTheyAttackHim) {
    atAllRates([&] {
        make();
        brain->timeToCheckSuspect = 1;
        const auto who = foe({0, 0, 8});
        frames(1);
        brain->checkSuspect(who);
        EXPECT_TRUE(brain->checkingThreatVisible);
        seconds(0.8f);
        EXPECT_TRUE(brain->enemies.empty());
        seconds(0.6f);
        EXPECT_TRUE(brain->onSpotted);
        EXPECT_FALSE(brain->checkingThreatVisible || brain->posibleThreat);
    });
}

TEST_F(attackers, forgetASuspectWhoSneaksDiesOrVanishes) {
    for (const std::string how : {"sneaks", "dies", "vanishes"}) {
        SCOPED_TRACE(how);
        make();
        brain->timeToCheckSuspect = 1;
        const auto who = foe({0, 0, 8});
        const auto body = who->add<playerController>();
        body->setEnabled(false);
        who->add<playerComponentsManager>()->mainPlayerController = body;
        frames(1);
        brain->checkSuspect(who);
        seconds(0.5f);
        if (how == "sneaks") body->setStealthModeActiveState(true);
        else if (how == "dies") who->get<hurtable>()->dead = true;
        else world().destroy(who);
        seconds(1);
        EXPECT_EQ(brain->checkingThreatNotVisible, how == "sneaks") << "it still looks for him";
        seconds(4);
        EXPECT_FALSE(brain->checkingThreatVisible || brain->checkingThreatNotVisible || brain->onSpotted);
        world().clear(true);
    }
}

TEST_F(attackers, goToTheNewestNoiseAndHomeAfterwards) {
    make();
    brain->attackType = AIAttackType::none;  // civilians, too
    const auto home = world().create("home");
    home->transform.setPosition({0, 0, -3});
    brain->returnToPositionWhenNoiseChecked = true;
    brain->positionToReturnAfterNoiseChecked = &home->transform;
    seconds(2.5f);
    brain->checkNoisePosition({-6, 0.5f, 0}, 1);
    seconds(0.5f);
    brain->checkNoisePosition({5, 0.5f, 0}, 1);
    seconds(3.5f);
    EXPECT_NEAR(position().x, 5, 1.7f);
    EXPECT_TRUE(brain->checkingNoiseActive);
    seconds(7);
    EXPECT_FALSE(brain->checkingNoiseActive);
    EXPECT_NEAR(position().x, 0, 1);
    brain->checkNoisePosition({0, 30, 0}, 1);
    EXPECT_FALSE(brain->checkingNoiseActive) << "in the air";
}

TEST_F(attackers, turnOnWhoShootsAtThemButNotOnThemselves) {
    make();
    const auto who = foe({0, 0, -8});
    frames(1);
    brain->fullEnemyList.push_back(&character->object());
    brain->checkShootOrigin(&character->object());
    EXPECT_TRUE(brain->enemies.empty());
    brain->checkShootOrigin(who);
    seconds(0.5f);
    EXPECT_TRUE(brain->onSpotted) << "though he stands behind it";
    seconds(1);
    EXPECT_LT(angleBetween(brain->rayCastPosition->forward(), vector3::back), 30);
}

TEST_F(attackers, preferWhomTheySeeToWhoSneaksAndLookForHimAfterwards) {
    make();
    brain->useDelayToResumeActivityAfterOnSpottedDisable = true;
    brain->delayToResumeActivityAfterOnSpottedDisable = 0.5f;
    const auto sneaking = foe({0, 0, 5}), other = foe({3, 0, 9});
    const auto body = sneaking->add<playerController>();
    body->setEnabled(false);
    sneaking->add<playerComponentsManager>()->mainPlayerController = body;
    sneaking->get<hurtable>()->character = true;
    mover->pauseMovementToTarget = true;
    frames(1);
    brain->addEnemy(sneaking);
    brain->addEnemy(other);
    seconds(0.5f);
    ASSERT_EQ(brain->targetToAttack, sneaking);
    brain->addEnemy(other);
    body->setStealthModeActiveState(true);
    seconds(0.5f);
    EXPECT_EQ(brain->targetToAttack, other);
    other->get<hurtable>()->dead = true;
    body->setStealthModeActiveState(false);
    brain->addEnemy(sneaking);
    seconds(0.5f);
    ASSERT_EQ(brain->targetToAttack, sneaking);
    body->setStealthModeActiveState(true);
    seconds(2);
    EXPECT_FALSE(brain->onSpotted);
    EXPECT_EQ(brain->posibleThreat, sneaking);
}

TEST_F(attackers, strikeNobodyOnARoofAboveThem) {
    make();
    makeBox({0, 1.5f, 4}, {4, 3, 4});
    brain->visionRange = 180;
    brain->minDistanceToMelee = 2.5f;
    const auto who = foe({0, 3, 2.5f});
    frames(1);
    brain->addEnemy(who);
    for (int i = 0; i < 20; ++i) {
        seconds(0.2f);
        EXPECT_FALSE(way->mayStrike || way->inRange);
    }
    EXPECT_TRUE(brain->onSpotted);
}

TEST_F(attackers, lookAheadAgainAfterASuspect) {
    make();
    brain->timeToCheckSuspect = 1;
    const auto who = foe({5, 0, 5});
    frames(1);
    brain->checkSuspect(who);
    seconds(0.5f);
    EXPECT_GT(angleBetween(brain->rayCastPosition->forward(), vector3::forward), 30);
    brain->cancelCheckSuspect(who);
    seconds(1);
    EXPECT_LT(angleBetween(brain->rayCastPosition->forward(), vector3::forward), 2);
}

TEST_F(attackers, forgetWhoShotFromAfarAndHides) {
    make();
    makeBox({0, 2, 12}, {8, 4, 0.5f});
    const auto who = foe({0, 0, 15});
    frames(1);
    brain->checkShootOrigin(who);
    seconds(2);
    EXPECT_FALSE(brain->enemies.empty());
    seconds(3);
    EXPECT_TRUE(brain->enemies.empty());
}

TEST_F(attackers, wonderWhoIsFarAheadAndThenCome) {
    makeBox({0, -0.5f, 0}, {60, 1, 60});
    build(R"({ "template": "managers/factions" })");
    const auto guard = build(R"({ "template": "npc/withFists", "localPosition": [0, 0.05, -8] })")
                               ->transform.child(0)
                               ->object()
                               .get<findObjectivesSystem>();
    build(R"({ "name": "thief", "template": "characterBody", "localPosition": [0, 0.05, 4.5], "playerController": { "usedByAI": true }, "characterFactionManager": { "factionName": "Raiders", "characterTransform": "." } })");
    seconds(0.8f);
    EXPECT_TRUE(guard->checkingThreatVisible && !guard->onSpotted);
    seconds(2);
    EXPECT_TRUE(guard->onSpotted);
}

TEST_F(attackers, onlyWonderWithoutAWayToFight) {
    make();
    brain->attackType = AIAttackType::none;
    const auto who = foe({0, 0, 8});
    frames(1);
    brain->checkSuspect(who);
    seconds(2);
    EXPECT_TRUE(brain->threatInfoStored && brain->enemies.empty());
    world().destroy(who);
    frames(2);
    EXPECT_FALSE(brain->checkingThreatVisible) << "it hears again";
}

TEST_F(attackers, gatherRoundANoiseInPeace) {
    makeBox({0, -0.5f, 0}, {60, 1, 60});
    build(R"({ "template": "managers/factions" })");
    std::vector<ref<findObjectivesSystem>> guards;
    for (const int x : {-4, -2, 0, 2, 4})
        guards.push_back(build(R"({ "template": "npc/withFists", "localPosition": [)" + std::to_string(x) + ", 0.05, -3] }")
                                 ->transform.child(0)
                                 ->object()
                                 .get<findObjectivesSystem>());
    seconds(3);
    for (const auto& guard : guards) guard->checkNoisePosition({0, 0.1f, 3}, 1);
    seconds(4);
    for (const auto& guard : guards) {
        EXPECT_TRUE(guard->checkingNoiseActive);
        EXPECT_EQ(guard->AINavMeshManager->currentMovementDirection, vector3::zero) << "nobody pushes the others from the spot";
    }
}
