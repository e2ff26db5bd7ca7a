#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/pickups/pickUpObject.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AICloseCombatSystemBrain.h"
#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "npc/movement/AIWayPointPatrol.h"
#include "platform/physics/rigidBody.h"
#include "tests/character/testCharacter.h"
#include "tests/support/witness.h"

/// Whole guards on a wide floor, who look along z, and raiders, whom they hunt.
class sentries : public characterScene {
protected:
    void settle() {
        makeBox({0, -0.5f, 0}, {80, 1, 80});
        build(R"({ "template": "managers/factions" })");
    }

    ref<findObjectivesSystem> make(const std::string& kind, vector3 at = {}) {
        const auto root = build("{ \"template\": \"npc/" + kind + "\" }");
        root->transform.setPosition(at + vector3{0, 0.05f, 0});
        return root->transform.find("body")->object().get<findObjectivesSystem>();
    }

    /// Somebody who just stands there.
    ref<sceneObject> bystander(vector3 at, const std::string& side = "Raiders") {
        const auto who = build(
                R"({ "name": "bystander", "template": "characterBody", "playerController": { "usedByAI": true }, "characterFactionManager": { "characterTransform": ".", "factionName": ")"
                + side + "\" } }");
        who->transform.setPosition(at + vector3{0, 0.05f, 0});
        return who;
    }

    /// A round 10 m to the left.
    void giveRounds(findObjectivesSystem& guard) {
        const auto path = build(
                R"({ "name": "rounds", "AIWayPointPatrol": { "patrolList": [ { "wayPoints": ["a", "b"] } ] }, "children": [ { "name": "a", "localPosition": [-10, 0, 0] }, { "name": "b", "localPosition": [-10, 0, 4] } ] })");
        guard.object().add<AIPatrolSystem>()->patrolPath = path->get<AIWayPointPatrol>();
        guard.returnToPositionAfterNoEnemiesFound = false;
    }

    static vector3 placeOf(const ref<findObjectivesSystem>& guard) { return guard->AITransform->position(); }
};

/// Nobody has eyes in his back for it, neither on his way nor later.
TEST_F(sentries, forgetAnAlarmInVain) {
    for (const float later : {6.f, 60.f}) {
        SCOPED_TRACE(later);
        settle();
        makeBox({0, 2, 33}, {16, 4, 0.3f});
        const auto guard = make("withSword", {0, 0, -28});
        const auto who = bystander({0, 0, 36});
        seconds(1);
        guard->enemyAlert(who);
        seconds(later);
        who->transform.setPosition(placeOf(guard) - guard->AITransform->forward() * 8);
        seconds(1);
        EXPECT_FALSE(guard->isOnSpotted());
        world().clear(true);
    }
}

/// What stands in the way for good is no reason to stand before it.
TEST_F(sentries, goRoundWhatStandsInTheirWay) {
    for (const std::string thing : {R"("npc/turret", "localPosition": [0, 0.5, 8])",
                 R"("vehicles/car", "localPosition": [0, 0.7, 8], "localRotation": [0, 90, 0])"}) {
        SCOPED_TRACE(thing);
        settle();
        build("{ \"template\": " + thing + " }");
        const auto guard = make("withFists");
        seconds(1);
        guard->checkNoisePosition({0, 0.1f, 16}, 100);
        seconds(7);
        EXPECT_GT(placeOf(guard).z, 13);
        world().clear(true);
    }
}

TEST_F(sentries, seeWhoStandsInPlainSightWhoeverHidesNearer) {
    const struct {
        const char* where;
        vector3 nearer;
        bool shoots;
    } cases[] = {{"behind a wall", {0, 0, 5}, false}, {"behind his back", {0, 0, -5}, false},
            {"behind a wall, while the other one shoots", {0, 0, 5}, true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.where);
        settle();
        makeBox({0, 2, 3}, {2, 4, 0.3f});
        const auto guard = make("withFists");
        bystander(c.nearer);
        const auto other = bystander({4, 0, 7});
        seconds(1);
        if (c.shoots) guard->checkShootOrigin(other);
        seconds(2);
        EXPECT_TRUE(guard->isOnSpotted());
        world().clear(true);
    }
}

TEST_F(sentries, seeWhoStandsBehindAComrade) {
    settle();
    const auto guard = make("withFists");
    bystander({0, 0, 4}, "Guards");
    bystander({0, 0, 8});
    seconds(2);
    EXPECT_TRUE(guard->isOnSpotted());
}

TEST_F(sentries, sleepOnBeforeWhoeverStandsThere) {
    settle();
    const auto guard = make("asleep");
    bystander({0, 0, 6});
    seconds(2);
    EXPECT_FALSE(guard->isOnSpotted());
}

TEST_F(sentries, dontKnowAfterAFightWhoHidAllTheWhile) {
    for (const bool behindWall : {true, false}) {
        SCOPED_TRACE(behindWall ? "behind a wall" : "in the grass");
        settle();
        if (behindWall) makeBox({-5, 2, 0}, {0.3f, 4, 12});
        const auto guard = make("withFists");
        const auto foe = bystander({2, 0, 4}), hidden = bystander({-7, 0, 0});
        if (!behindWall) hidden->get<playerController>()->setVisibleToAIState(false);
        seconds(2);
        ASSERT_EQ(guard->getCurrentTargetToAttack(), foe);
        world().destroyNow(foe);
        seconds(4);
        EXPECT_FALSE(guard->isOnSpotted());
        world().clear(true);
    }
}

TEST_F(sentries, whoAreCalledLookBehindTheWall) {
    const struct {
        const char* kind;
        bool comes;
    } cases[] = {{"withFists", true}, {"asleep", false}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.kind);
        settle();
        makeBox({0, 2, 4}, {6, 4, 0.3f});
        const auto guard = make(c.kind);
        seconds(2.5f);
        guard->enemyAlert(bystander({0, 0, 9}));
        seconds(6);
        EXPECT_EQ(guard->isOnSpotted(), c.comes);
        world().clear(true);
    }
}

TEST_F(sentries, calledToAGateBreakIt) {
    for (const bool hasSide : {true, false}) {
        settle();
        const auto gate = build(
                R"({ "name": "gate", "localPosition": [0, 1.3, 9], "boxCollider": { "size": [4, 2.6, 0.3] }, "health": { "objectIsCharacter": false } })");
        if (hasSide) gate->add<characterFactionManager>()->factionName = "Raiders";
        make("withFists")->enemyAlert(gate);
        seconds(8);
        EXPECT_EQ(gate->get<health>()->healthAmount < 100, hasSide);
        world().clear(true);
    }
    expectLog("without a characterFactionManager 'gate' is nobody's enemy");
}

/// However high its middle is, and however long the way: they look for it when they have come.
TEST_F(sentries, calledToWhatTheyCannotSeeYetBreakIt) {
    for (const float middle : {0.5f, 1.5f}) {
        SCOPED_TRACE(middle);
        settle();
        makeBox({0, 2, 14}, {12, 4, 0.3f});
        const auto post = build(
                R"({ "name": "post", "boxCollider": { "size": [1, 3, 1] }, "health": { "objectIsCharacter": false }, "characterFactionManager": { "factionName": "Raiders" } })");
        post->transform.setPosition({0, middle, 28});
        make("withSword", {0, 0, -25})->enemyAlert(post);
        seconds(20);
        EXPECT_LT(post->get<health>()->healthAmount, 100);
        world().clear(true);
    }
}

/// It lies on a layer of its own, so that its foes find it.
TEST_F(sentries, canStandOnATurret) {
    settle();
    build(R"({ "template": "npc/turret", "localPosition": [0, 0.5, 0] })");
    const auto who = bystander({0.2f, 1.2f, 0}, "Guards");
    seconds(1);
    EXPECT_NEAR(who->transform.position().y, 1.1f, 0.05f);
    EXPECT_TRUE(who->get<playerController>()->playerOnGround);
}

/// In one event somebody wakes them and calls them, or all of their side.
TEST_F(sentries, comeAlsoWhenTheyAreCalledAsTheyWake) {
    for (const bool callsAll : {false, true}) {
        settle();
        const auto who = bystander({0, 0, 27});
        const auto guard = make("withFists");
        callsAll ? guard->object().get<characterFactionManager>()->alertFactionOnSpotted(50, who, {}) : guard->enemyAlert(who);
        seconds(4);
        EXPECT_GT(placeOf(guard).z, 5) << callsAll;
        world().clear(true);
    }
}

TEST_F(sentries, noticeAgainWhoWasOutOfSight) {
    for (const float away : {7.f, 25.f}) {
        const bool keepsTrack = away > 20;
        SCOPED_TRACE(keepsTrack ? "beyond its view, though it never loses track" : "so long that it has given up");
        settle();
        makeBox({0, 2, 4}, {6, 4, 0.3f});
        const auto guard = make("withFists");
        guard->avoidLoseTrackOfDetectedTargets = keepsTrack;
        guard->useMaxTimeToLoseTargetIfNotVisible = !keepsTrack;
        const auto who = bystander({0, 0, 7});
        seconds(1);
        who->transform.setPosition({0, 0.05f, away});
        seconds(6);
        EXPECT_FALSE(guard->isOnSpotted());
        who->transform.setPosition({away, 0.05f, away});
        seconds(1);
        EXPECT_TRUE(guard->isOnSpotted());
        world().clear(true);
    }
}

TEST_F(sentries, attackWhomTheyHaveWatchedLongEnough) {
    const struct {
        const char* what;
        vector3 place;
        float time;
    } cases[] = {{"beside them", {3.3f, 0, 1.3f}, 1.5f}, {"at first sight, before a wall", {2.5f, 0, 12.5f}, 0}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        settle();
        makeBox({0, 2, 20}, {40, 4, 1});
        const auto guard = make("withFists");
        guard->timeToCheckSuspect = c.time;
        bystander(c.place);
        seconds(4);
        EXPECT_TRUE(guard->isOnSpotted());
        world().clear(true);
    }
}

TEST_F(sentries, giveUpWhoHidesBeforeTheirEyes) {
    settle();
    const auto guard = make("withFists");
    const auto who = bystander({0, 0, 13});
    seconds(0.7f);
    ASSERT_TRUE(guard->checkingThreatVisible);
    who->get<playerController>()->setVisibleToAIState(false);  // in the grass
    seconds(8);
    EXPECT_FALSE(guard->checkingThreatVisible || guard->checkingThreatNotVisible);
}

TEST_F(sentries, whoSeeTheHiddenDontSpotWhoSneaksOverAndOver) {
    settle();
    const auto guard = make("withFists");
    guard->canSeeHiddenTargets = true;
    witness& hears = *guard->object().add<witness>();
    guard->eventOnSpotted.bind(&hears, "hearNothing");
    bystander({0, 0, 7})->get<playerController>()->setStealthModeActiveState(true);
    seconds(3);
    EXPECT_EQ(hears.take(), "");
}

TEST_F(sentries, keepThePeaceThatWasMadeWhileTheyWereAway) {
    for (const bool dead : {false, true}) {
        SCOPED_TRACE(dead ? "dead" : "switched off");
        settle();
        const auto guard = make("withFists"), other = make("withFists", {20, 0, 20});
        bystander({0, 0, 5});
        seconds(1);
        ASSERT_TRUE(guard->isOnSpotted());
        if (dead) guard->object().get<health>()->killByButton();
        else guard->object().setActive(false);
        seconds(2);
        other->factionManager->setFriendRelationWithFactionByName("Raiders");
        if (dead) guard->object().get<health>()->resurrect();
        else guard->object().setActive(true);
        seconds(6);
        EXPECT_FALSE(guard->isOnSpotted());
        world().clear(true);
    }
}

TEST_F(sentries, leaveInPeaceWhoJoinsThem) {
    settle();
    const auto guard = make("withFists");
    const auto who = bystander({0, 0, 5});
    seconds(1);
    ASSERT_TRUE(guard->isOnSpotted());
    who->get<characterFactionManager>()->changeCharacterToFactionAndCleanTargetListIngame("Guards");
    seconds(1);
    EXPECT_FALSE(guard->isOnSpotted());
}

TEST_F(sentries, comeBackWithTheirFistsDown) {
    settle();
    const auto guard = make("withFists");
    const auto fists = guard->object().get<closeCombatSystem>();
    const auto who = bystander({0, 0, 5});
    seconds(1);
    ASSERT_TRUE(fists->currentPlayerMode);
    guard->object().setActive(false);
    world().destroyNow(who);
    guard->object().setActive(true);
    seconds(3);
    EXPECT_FALSE(fists->currentPlayerMode);
}

TEST_F(sentries, goTheirRoundsAgainAfterTheyDiedInAFight) {
    settle();
    const auto guard = make("withFists");
    giveRounds(*guard);
    const auto who = bystander({0, 0, 5});
    seconds(1);
    ASSERT_TRUE(guard->isOnSpotted());
    guard->object().get<health>()->killByButton();
    world().destroyNow(who);
    seconds(3);
    guard->object().get<health>()->resurrect();
    seconds(12);
    EXPECT_LT(placeOf(guard).x, -8);
}

TEST_F(sentries, goTheirRoundsAgainWhereverTheirPatrolStands) {
    settle();
    const auto guard = make("withFists");
    build(R"({ "name": "beside", "AIPatrolSystem": { "AICharacter": "scene:guard", "patrolPath": "." }, "AIWayPointPatrol": { "patrolList": [ { "patrolTransform": "." } ] }, "children": [ { "name": "a", "localPosition": [-10, 0, 0] } ] })");
    guard->returnToPositionAfterNoEnemiesFound = false;
    const auto who = bystander({0, 0, 5});
    seconds(1);
    ASSERT_TRUE(guard->isOnSpotted());
    world().destroyNow(who);
    seconds(12);
    EXPECT_LT(placeOf(guard).x, -8);
}

TEST_F(sentries, lookWhatANoiseWasBeforeTheyGoTheirRoundsAgain) {
    settle();
    const auto guard = make("withFists");
    giveRounds(*guard);
    guard->delayToResumeActivityAfterOnSpottedDisable = 4;
    const auto who = bystander({0, 0, 5});
    seconds(1);
    ASSERT_TRUE(guard->isOnSpotted());
    world().destroyNow(who);
    seconds(2.5f);
    guard->checkNoisePosition({12, 0.1f, 0}, 1);
    seconds(6);
    EXPECT_GT(placeOf(guard).x, 8);
}

TEST_F(sentries, withoutARoundStayWhereTheFightEnded) {
    settle();
    const auto raider = make("raider");
    const auto who = bystander({0, 0, 5}, "Guards");
    seconds(1);
    ASSERT_TRUE(raider->isOnSpotted());
    world().destroyNow(who);
    seconds(3);  // and nobody logs an error
}

TEST_F(sentries, fetchAWeaponInSightOfTheirFoe) {
    settle();
    const auto guard = make("withRifle");
    bystander({0, 0, 6});
    seconds(1);
    ASSERT_TRUE(guard->isOnSpotted());
    guard->dropWeapon();
    world().first<pickUpObject>()->object().transform.setPosition({-13, 0.3f, 0});
    seconds(6);
    EXPECT_LT(placeOf(guard).x, -8);
}

TEST_F(sentries, changeTheirMindInTheMiddle) {
    settle();
    const auto guard = make("withFists");
    bystander({0, 0, 7});
    seconds(1);
    ASSERT_TRUE(guard->isOnSpotted());
    guard->disableAttackMode();
    guard->setAvoidEnemiesState(true);
    frames(2);
    EXPECT_TRUE(guard->AINavMeshManager->runFromTarget);
    guard->setCloseCombatAttackMode();
    guard->setAvoidEnemiesState(false);
    frames(2);
    EXPECT_FALSE(guard->AINavMeshManager->runFromTarget);
}

TEST_F(sentries, goOnWithTheirFistsAndWithTheirWeaponsAgain) {
    for (const std::string before : {"withRifle", "withSword"}) {
        SCOPED_TRACE(before);
        settle();
        const auto guard = build("{ \"template\": \"npc/" + before
                + R"(", "children": [ { "name": "body", "findObjectivesSystem": { "mainCloseCombatAIBehavior": ".:closeCombatAIBehavior", "minDistanceToCloseCombat": 1.6, "minDistanceToEnemyUsingCloseCombat": 1.1 },
            "closeCombatAIBehavior": { "mainAICloseCombatSystemBrain": "." }, "AICloseCombatSystemBrain": { "closeCombatSystemActive": true, "makeFullCombos": true, "mainCloseCombatSystem": ".", "mainFindObjectivesSystem": "." } } ] })")
                                   ->transform.find("body");
        const auto foe = bystander({0, 0, 4})->get<health>();
        foe->healthAmount = foe->maxHealthAmount = 1000;
        const auto brain = guard->object().get<findObjectivesSystem>();
        // but his hands must be free
        if (const auto shooter = guard->object().get<AIFireWeaponsSystemBrain>()) shooter->keepWeaponsIfNotTargetsToAttack = false;
        seconds(2);
        brain->setCloseCombatAttackMode();
        const auto expectBlows = [&](float after) {
            seconds(after);
            const float left = foe->healthAmount;
            seconds(4);
            EXPECT_LT(foe->healthAmount, left);
        };
        expectBlows(1);
        guard->object().get<ragdollActivator>()->pushCharacter({0, 0, -5});
        expectBlows(8);  // he takes up his sword as he gets up
        before == "withSword" ? brain->setMeleeAttackMode() : brain->setWeaponsAttackMode();
        expectBlows(2);
        world().clear(true);
    }
}

/// Who began with powers stood before his foe afterwards: his sword lay where he had raised his hand.
TEST_F(sentries, fightWithPowersAndWithHandsOrSwordAgain) {
    for (const bool hasSword : {false, true}) {
        SCOPED_TRACE(hasSword);
        settle();
        const auto guard = build(std::string(R"({ "template": "npc/)") + (hasSword ? "withSword" : "withFists")
                + R"(", "children": [ { "name": "body", "powersAIBehavior": { "mainOtherPowers": "." },
            "otherPowers": { "shootsettings": { "powersList": [ { "Name": "Bolt", "projectile": "template:powers/bolt", "projectileDamage": 5, "projectileSpeed": 46 } ] } },
            "findObjectivesSystem": { "attackType": "powers", "mainPowerAIBehavior": ".:powersAIBehavior", "minDistanceToAimPower": 14, "minDistanceToShootPower": 12 } } ] })")
                                   ->transform.find("body");
        seconds(1);  // his sword is in his hand
        const auto foe = bystander({0, 0, 6})->get<health>();
        foe->healthAmount = foe->maxHealthAmount = 1000;
        seconds(4);
        EXPECT_LT(foe->healthAmount, 1000);
        const auto brain = guard->object().get<findObjectivesSystem>();
        hasSword ? brain->setMeleeAttackMode() : brain->setCloseCombatAttackMode();
        seconds(1);  // the last bolt has arrived
        const float left = foe->healthAmount;
        seconds(8);
        EXPECT_LT(foe->healthAmount, left);
        world().clear(true);
    }
}

TEST_F(sentries, backAwayAndGoIntoCoverWhileTheyShoot) {
    settle();
    const auto guard = make("withRifle");
    guard->minDistanceToEnemyUsingWeapons = 10;
    guard->AINavMeshManager->minDistanceToMoveBack = 9;
    guard->returnToPositionAfterNoEnemiesFound = false;
    const auto foe = bystander({0, 0, 2});
    foe->get<health>()->healthAmount = 10000;
    seconds(8);
    ASSERT_TRUE(guard->isOnSpotted());
    EXPECT_GT(distance(placeOf(guard), foe->transform.position()), 8);
    const auto cover = world().create("cover");
    cover->transform.setPosition(placeOf(guard) + vector3{6, 0.1f, 0});
    guard->AINavMeshManager->hide(&cover->transform);
    seconds(8);
    EXPECT_LT(distance(placeOf(guard), cover->transform.position()), 1);
}

/// An arrow bounces off before it hurts, and what it had turned to by then was taken for its way: up, into the head.
TEST_F(sentries, whoShootAnArrowAtAChestHitNoHead) {
    for (int i = 0; i < 4; ++i) {
        settle();
        make("withBow");
        const auto foe = bystander({0, 0, 4})->get<health>();
        float least = foe->maxHealthAmount = foe->healthAmount = 1000, most = 0;
        for (int n = 0; n < 150; ++n) seconds(0.1f), most = std::max(most, least - foe->healthAmount), least = foe->healthAmount;
        EXPECT_GT(most, 0);
        EXPECT_LE(most, 15);
        world().clear(true);
    }
}

TEST_F(sentries, hitFromAfar) {
    settle();
    const auto guard = build(
            R"({ "template": "npc/withRifle", "children": [ { "name": "body", "AIFireWeaponsSystemBrain": { "randomWalkEnabled": false },
        "findObjectivesSystem": { "minDistanceToLookAtTarget": 45, "minDistanceToDraw": 45, "minDistanceToAim": 45, "minDistanceToShoot": 45, "minDistanceToEnemyUsingWeapons": 45 } } ] })")
                               ->transform.find("body");
    const auto foe = bystander({0.4f, 0, 38})->get<health>();  // nearly ahead
    guard->object().get<findObjectivesSystem>()->enemyAlert(&foe->object());
    seconds(8);
    EXPECT_LT(foe->healthAmount, 91);
}

TEST_F(sentries, onAStrollHurryWhenSomethingHappens) {
    for (const bool noise : {false, true}) {
        SCOPED_TRACE(noise ? "a noise" : "a blow, while its strolls are paused");
        settle();
        const auto civilian = make("civilian");
        const AINavMesh& mover = *civilian->AINavMeshManager;
        for (int i = 0; i < 600 && !mover.useCustomNavMeshSpeed; ++i) frames(1);
        ASSERT_TRUE(mover.useCustomNavMeshSpeed);
        civilian->setWanderStatePaused(!noise);
        if (noise) civilian->canHearNoises = true, civilian->checkNoisePosition({0, 0.1f, 15}, 1);
        else civilian->checkShootOrigin(bystander({0, 0, 4}, "Bandits"));
        seconds(0.5f);
        EXPECT_TRUE(civilian->checkingNoiseActive || civilian->runningAway);
        EXPECT_FALSE(mover.useCustomNavMeshSpeed);
        world().clear(true);
    }
}

TEST_F(sentries, rollAsideWithWhateverTheyFight) {
    for (const std::string kind : {"withFists", "withSword", "withRifle"}) {
        SCOPED_TRACE(kind);
        settle();
        const auto guard = make(kind, {0, 0, -4});
        combatBrain& fighter = *guard->object().get<combatBrain>();
        fighter.rollEnabled = true;
        fighter.randomRollWaitTime = {0.5f, 1};
        fighter.rollMovementDirectionList = {{1, 0}};
        bystander({});
        bool plans = false;
        for (int i = 0; i < 400 && !plans; ++i) frames(1), plans = fighter.waitingRollActive;
        EXPECT_TRUE(plans);
        world().clear(true);
    }
}

// Friends of the player

/// In the open they walked round who stood there, without end.
TEST_F(sentries, standStillWhereOthersHideAlready) {
    for (const bool inACorner : {true, false}) {
        SCOPED_TRACE(inACorner);
        settle();
        if (inACorner) makeBox({9, 1, 0}, {0.3f, 2, 4}), makeBox({8, 1, 1}, {3, 2, 0.3f});
        const auto place = world().create("place");
        place->transform.setPosition({8, 0.1f, 0});
        std::vector<ref<AINavMesh>> friends;
        for (const float x : {-3.f, -1.f, 1.f, 3.f}) friends.push_back(make("friend", {x, 0, -1})->AINavMeshManager);
        seconds(1);
        for (const auto& f : friends) f->hide(&place->transform);
        seconds(15);
        for (const auto& f : friends) EXPECT_EQ(f->getCurrentMovementDirection(), vector3());
        world().clear(true);
    }
}

TEST_F(sentries, comeAlongWithWhoFindsThemAtANoise) {
    settle();
    const auto mate = make("friend");
    seconds(2.5f);
    mate->checkNoisePosition({0, 0.1f, 4}, 1);
    seconds(3);
    const auto player = bystander({0, 0, 9}, "Player");
    seconds(1);
    ASSERT_TRUE(mate->isPartnerFound());
    player->transform.setPosition({0, 0.05f, 20});
    seconds(8);
    EXPECT_LT(distance(placeOf(mate), player->transform.position()), 5);
}

TEST_F(sentries, carryOutWhatTheyAreToldRightAfterAFight) {
    for (const std::string order : {"hide", "attack", "wait"}) {
        SCOPED_TRACE(order);
        settle();
        const auto mate = make("friend");
        const auto home = mate->positionToReturnAfterNoEnemiesFound;
        home->setPosition({-12, 0.05f, -12});
        mate->returnToPositionAfterNoEnemiesFound = true;  // when it has nobody to go along with
        bystander({-5, 0, 0}, "Player");
        seconds(1);
        ASSERT_TRUE(mate->isPartnerFound());
        const auto foe = bystander({0, 0, 5}, "Bandits");
        mate->checkShootOrigin(foe);
        seconds(1);
        ASSERT_TRUE(mate->isOnSpotted());
        world().destroyNow(foe);
        seconds(0.5f);
        const vector3 before = placeOf(mate);
        const auto there = makeBox({12, 0.5f, 0}, {0.4f, 1, 0.4f});
        AINavMesh& mover = *mate->AINavMeshManager;
        if (order == "hide") mover.hide(&there->transform);
        else if (order == "attack") mover.attack(&there->transform);
        else mover.wait({});
        seconds(6);
        if (order == "wait") EXPECT_LT(distance(placeOf(mate), before), 1);
        else EXPECT_GT(placeOf(mate).x, 8);
        world().clear(true);
    }
}

TEST_F(sentries, comeRoundTheWallBehindWhichTheyLostSomebody) {
    for (const char* kind : {"withRifle", "withBow"}) {
        SCOPED_TRACE(kind);
        settle();
        const auto guard = make(kind);
        const auto who = bystander({0, 0, 10});
        seconds(3);
        ASSERT_TRUE(guard->isOnSpotted());
        makeBox({0, 1.5f, 9}, {4, 3, 0.3f});
        seconds(1);
        const float before = who->get<health>()->getCurrentHealthAmount();
        seconds(20);
        EXPECT_LT(who->get<health>()->getCurrentHealthAmount(), before);
        world().clear(true);
    }
}

TEST_F(sentries, goRoundWhatIsInTheirWayWhileTheyAim) {
    settle();
    makeBox({0, 0.25f, 4}, {3, 0.5f, 0.5f});  // low: he sees and aims over it
    const auto guard = make("withRifle");
    guard->object().get<AIFireWeaponsSystemBrain>()->randomWalkEnabled = false;
    bystander({0, 0, 13});
    seconds(6);
    EXPECT_GT(placeOf(guard).z, 5);
}

/// He counted the way to the spot below him, and shot only from where the roof hid him.
TEST_F(sentries, hitWhoStandsOnAWideRoof) {
    for (const vector3 roof : {vector3{6, 3, 6}, vector3{10, 2, 10}}) {
        SCOPED_TRACE(roof.x);
        settle();
        makeBox({0, roof.y / 2, 16}, roof);
        const auto who = bystander({0, roof.y, 16})->get<health>();
        make("withRifle")->enemyAlert(&who->object());
        seconds(10);
        EXPECT_LT(who->healthAmount, 80);
        world().clear(true);
    }
}

TEST_F(sentries, goUpToWhoHasClimbedOnABox) {
    settle();
    makeBox({0, 0.5f, 0}, {2, 1, 2});
    const auto who = bystander({0, 1, 0});
    const auto guard = make("withSword", {0, 0, -8});
    seconds(2);
    guard->enemyAlert(who);
    seconds(25);
    EXPECT_LT(who->get<health>()->getCurrentHealthAmount(), 100);
}

TEST_F(sentries, carryOutWhatTheyAreToldInTheMiddleOfAFight) {
    for (const std::string order : {"wait", "follow", "hide"}) {
        SCOPED_TRACE(order);
        settle();
        const auto mate = make("friend");
        mate->object().get<AICloseCombatSystemBrain>()->randomWalkWaitTime = {0.5f, 1};  // each step aside ended at the foe
        const auto partner = bystander({-5, 0, 0}, "Player"), place = world().create("place");
        const auto foe = bystander({0, 0, 14}, "Bandits");
        bystander({3, 0, 14}, "Bandits");  // the nearer one, later
        place->transform.setPosition({10, 0.1f, 10});
        foe->get<health>()->setInvincibleState(true);
        seconds(1);
        mate->checkShootOrigin(foe);
        seconds(6);
        ASSERT_GT(placeOf(mate).z, 10);
        AINavMesh& mover = *mate->AINavMeshManager;
        if (order == "wait") mover.wait({});
        else if (order == "follow") mover.follow(&partner->transform);
        else mover.hide(&place->transform);
        seconds(1);
        foe->transform.setPosition({0, 0.05f, 20});
        seconds(9);
        EXPECT_TRUE(mate->isOnSpotted());
        if (order == "wait") EXPECT_LT(placeOf(mate).z, 15);
        else if (order == "follow") EXPECT_LT(distance(placeOf(mate), partner->transform.position()), 5);
        else {
            EXPECT_LT(distance(placeOf(mate), place->transform.position()), 1) << "and does not circle round it";
            world().destroyNow(foe);
            seconds(4);
            EXPECT_LT(distance(placeOf(mate), place->transform.position()), 1) << "nor does he leave it when the fight is over";
        }
        world().clear(true);
    }
}

/// They watched how he was struck, until nobody was left of those whom they had been called away from.
TEST_F(sentries, whoHaveComeFightBesideTheirPartner) {
    settle();
    const auto mate = make("friend", {0, 0, 5});
    const auto partner = bystander({}, "Player");
    seconds(1);
    const auto far = bystander({0, 0, 14}, "Bandits"), near = bystander({2, 0, 15}, "Bandits");
    mate->checkShootOrigin(far);
    seconds(4);
    mate->AINavMeshManager->follow(&partner->transform);
    seconds(4);
    ASSERT_LT(placeOf(mate).z, 5);
    near->transform.setPosition({0, 0.05f, -3});
    seconds(8);
    EXPECT_LT(near->get<health>()->healthAmount, 100);
    near->get<health>()->setInvincibleState(true);
    partner->transform.setPosition({0, 0.05f, -25});
    seconds(7);
    EXPECT_LT(distance(placeOf(mate), partner->transform.position()), 6) << "and come along when he goes on";
}

/// Their first step aside was taken for the way to the place, and they stood there while they were shot at.
TEST_F(sentries, whoAreHurtWhereTheyHideFightToTheEnd) {
    settle();
    bystander({-5, 0, 0}, "Player");
    const auto mate = make("friend");
    mate->object().get<AICloseCombatSystemBrain>()->randomWalkWaitTime = {0.5f, 1};
    seconds(1);
    mate->AINavMeshManager->hide(&world().create("place")->transform);
    const auto foe = bystander({0, 0, 9}, "Bandits");
    foe->get<health>()->setInvincibleState(true);
    seconds(1);
    mate->checkShootOrigin(foe);
    seconds(5);
    foe->transform.setPosition({0, 0.05f, 18});
    seconds(6);
    EXPECT_GT(placeOf(mate).z, 14);
    world().destroyNow(foe);
    seconds(8);
    EXPECT_LT(length(placeOf(mate)), 1.5f) << "and hide again";
}

/// What they had with them lies beside or on them: below them it kept them moving.
TEST_F(sentries, lieStillSoonAfterTheyDied) {
    settle();
    build(R"({ "template": "managers/pickups" })");
    std::vector<ref<ragdollActivator>> dead;
    for (int i = 0; i < 24; ++i)
        dead.push_back(
                make("withFists", {static_cast<float>(i % 6) * 4, 0, static_cast<float>(i / 6) * 4})->object().get<ragdollActivator>());
    seconds(1);
    for (const auto& body : dead) body->object().get<health>()->takeConstantDamage(1000), seconds(0.1f);
    seconds(7);
    EXPECT_FALSE(world().all<pickUpObject>().empty());
    EXPECT_LE(std::ranges::count_if(dead, [](const auto& body) { return !body->getHipsRigidbody()->isAsleep(); }), 2);
}
