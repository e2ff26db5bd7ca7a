#include "damage/health.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AICloseCombatSystemBrain.h"
#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "npc/combat/AIMeleeCombatSystemBrain.h"
#include "platform/scene/loading.h"
#include "tests/character/testCharacter.h"
#include "tests/support/hurtable.h"
#include "tests/support/witness.h"
#include "tests/weapons/armed.h"

/// A brain that sleeps: the test says what it sees.
static ref<findObjectivesSystem> sleepingBrain() {
    const auto where = world().create("brain");
    where->setActive(false);
    const auto brain = where->add<findObjectivesSystem>();
    brain->useMinAngleToTargetToAttack = false;
    brain->targetToAttack = where;
    brain->minDistanceToDraw = brain->minDistanceToAim = brain->minDistanceToShoot = 8;
    brain->currentPathDistanceToTarget = 5;
    return brain;
}

class fightersWithGuns : public armedTests {
protected:
    void makeFighter() {
        makePlayer();
        arms->usedByAI = true;
        brain = sleepingBrain();
        fighter = body->add<AIFireWeaponsSystemBrain>();
        fighter->mainPlayerWeaponsManager = arms;
        fighter->mainFindObjectivesSystem = brain;
        fighter->weaponsSystemActive = fighter->attackEnabled = true;
        fighter->fireWeaponAttackRate = 0.5f;
    }

    void fight(float time) {
        for (const double end = gameTime().time + time; gameTime().time < end; frames(1)) {
            fighter->updateAI();
            fighter->updateMainFireWeaponsBehavior();
            fighter->canUseAttackActive = true;
            fighter->updateInsideMinDistance(brain->currentPathDistanceToTarget <= 8);
        }
    }

    int rounds() const { return gun().getProjectilesInMagazine(); }

    ref<findObjectivesSystem> brain;
    ref<AIFireWeaponsSystemBrain> fighter;
};

TEST_F(fightersWithGuns, drawAimAndFireInTheirOwnTimeAtAnyFrameRate) {
    atAllRates([&] {
        makeFighter();
        const int before = rounds();
        fight(2.5f);
        ASSERT_TRUE(arms->isAimingWeapons());
        const int ready = rounds();
        EXPECT_LT(ready, before);
        fight(3);
        EXPECT_NEAR(ready - rounds(), 6, 1);
        brain->currentPathDistanceToTarget = 20;
        fight(1);
        EXPECT_FALSE(arms->isAimingWeapons()) << "it is too far away";
        fighter->keepWeaponsIfNotTargetsToAttack = true;
        fighter->resetBehaviorStates();
        seconds(2);
        EXPECT_FALSE(arms->isUsingWeapons() || arms->isCharacterShooting());
    });
}

TEST_F(fightersWithGuns, dontShootThroughTheirFriends) {
    makeFighter();
    const vector3 here = fighter->object().transform.position();
    brain->targetToAttack->transform.setPosition(here + vector3{0, 0, 5});
    const auto other = build(R"({ "name": "friend", "hurtable": {} })");
    other->transform.setPosition(here + vector3{0.4f, 0, 3});
    brain->notEnemies = {other};
    const int before = rounds();
    fight(4);
    EXPECT_TRUE(arms->isAimingWeapons());
    EXPECT_EQ(rounds(), before);
    other->transform.setPosition(here + vector3{2, 0, 3});
    fight(2);
    EXPECT_LT(rounds(), before);
}

/// Fists whose clips nobody plays: only what is asked of them counts.
class fightersWithFists : public characterScene {
protected:
    void makeFighter() {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeCharacter();
        const ref<sceneObject> body = &character->object();
        fists = body->add<closeCombatSystem>();
        fists->combatSystemEnabled = fists->blockEnabled = true;
        for (const std::string name : {"Kicks", "Punches"}) {
            const auto combo = std::make_shared<closeCombatSettings::combatTypeInfo>();
            combo->Name = name;
            combo->combatTypeID = name == "Kicks" ? 1 : 0;
            for (int i = 0; i < 3; ++i) {
                const auto attack = std::make_shared<closeCombatSettings::combatAttackInfo>();
                attack->Name = name + toText(i);
                attack->attackDuration = 0.4f;
                attack->minTimeToPlayNextAttack = 0.2f;
                combo->combatAttackInfoList.push_back(attack);
            }
            fists->combatTypeInfoList.push_back(combo);
        }
        fighter = body->add<AICloseCombatSystemBrain>();
        fighter->mainCloseCombatSystem = fists;
        fighter->mainFindObjectivesSystem = sleepingBrain();
        fighter->closeCombatSystemActive = fighter->canUseAttackActive = fighter->insideMinDistanceToMelee = true;
        seconds(0.2f);
        fists->setCurrentPlayerMode(true);
    }

    void fight(float time) {
        for (const double end = gameTime().time + time; gameTime().time < end; frames(1)) {
            fighter->updateAI();
            fighter->updateMainCloseCombatBehavior();
            punches = std::max(punches, fists->combatTypeInfoList[1]->currentAttackIndex);
        }
    }

    int punches = 0;
    ref<closeCombatSystem> fists;
    ref<AICloseCombatSystemBrain> fighter;
};

TEST_F(fightersWithFists, playWholeCombosOfTheirStyleAndRestBetweenThem) {
    atAllRates([&] {
        makeFighter();
        fighter->makeFullCombos = fighter->useWaitTimeBetweenFullCombos = true;
        fighter->minRandomTimeBetweenFullCombos = fighter->maxRandomTimeBetweenFullCombos = 2;
        fight(1.2f);
        EXPECT_EQ(fighter->currentComboNameSelected, "Punches");
        EXPECT_EQ(std::exchange(punches, 0), 3);
        EXPECT_FALSE(fighter->waitingForFullComboComplete);
        EXPECT_EQ(fighter->currentRandomTimeToFullCombo, 2);
    });
}

TEST_F(fightersWithFists, lowerTheirGuardInTimeAlsoWhenTheFightIsOver) {
    makeFighter();
    fighter->blockEnabled = true;
    fighter->randomBlockWaitTime = {0.2f, 0.2f};
    fighter->randomBlockDuration = {0.5f, 0.5f};
    fight(0.3f);
    ASSERT_TRUE(fists->blockActive);
    for (int i = 0; i < 40; ++i) fighter->updateAI(), frames(1);
    EXPECT_FALSE(fists->blockActive || fighter->blockActive);
}

TEST_F(fightersWithFists, waitWhileAFriendStandsInTheWay) {
    makeFighter();
    fighter->makeFullCombos = true;
    const auto brain = fighter->mainFindObjectivesSystem;
    const vector3 here = character->object().transform.position();
    brain->targetToAttack->transform.setPosition(here + vector3{0, 0, 1.2f});
    const auto other = build(R"({ "name": "friend", "hurtable": {} })");
    brain->notEnemies = {other};
    other->transform.setPosition(here + vector3{0.3f, 0, 0.7f});
    fight(1);
    EXPECT_EQ(punches, 0);
    other->transform.setPosition(here - vector3{0, 0, 1});
    fight(1);
    EXPECT_GT(punches, 0) << "he is behind";
    brain->notEnemies.push_back(brain->targetToAttack);
    brain->enemies = {brain->targetToAttack};
    seconds(2);
    punches = 0;
    fight(1);
    EXPECT_GT(punches, 0) << "he was harmless before";
}

TEST_F(fightersWithFists, answerABlowOnceWithTheirWeapon) {
    makeFighter();
    const ref<sceneObject> body = &character->object();
    const auto blade = body->add<grabbedObjectMeleeAttackSystem>();
    const auto swordsman = body->add<AIMeleeCombatSystemBrain>();
    swordsman->mainGrabbedObjectMeleeAttackSystem = blade;
    swordsman->mainFindObjectivesSystem = sleepingBrain();
    swordsman->combatSystemActive = swordsman->insideMinDistanceToMelee = swordsman->checkCurrentTargetState =
            swordsman->activateBlockIfTargetAttack = true;
    swordsman->randomBlockDurationIfTargetAttack = {0.3f, 0.3f};
    swordsman->randomWaitTimeToActivateBlockIfTargetAttack = {1, 1};
    const auto his = world().create("foe")->add<grabbedObjectMeleeAttackSystem>();
    swordsman->targetGrabbedObjectMeleeAttackSystem = his;
    const auto blocksWithin = [&](float time) {
        int blocks = 0;
        bool was = swordsman->blockActive;
        for (const double end = gameTime().time + time; gameTime().time < end; frames(1)) {
            swordsman->updateAI();
            blocks += swordsman->blockActive && !was;
            was = swordsman->blockActive;
        }
        return blocks;
    };
    his->attackInProcess = true;
    EXPECT_EQ(blocksWithin(0.8f), 1);
    EXPECT_FALSE(swordsman->blockActive);
    his->attackInProcess = false;
    blocksWithin(1);
    swordsman->probabilityToActiveBlockIfTargetAttack = -1;
    his->attackInProcess = true;
    EXPECT_EQ(blocksWithin(1), 0);
    world().destroyNow(&his->object());
    swordsman->updateAI();
    EXPECT_FALSE(swordsman->targetCurrentlyAttacking);
}

/// Whole guards against a player who stands still.
class guardsInTheYard : public testScene {
protected:
    void meet(const std::string& kind, vector3 at) {
        loadScene(findOrListScene("playground"));
        seconds(0.3f);
        player = world().find("players/Player 1/body");
        const auto who = build("{ \"name\": \"guard\", \"template\": \"" + kind + "\", \"localRotation\": [0, 180, 0] }");
        who->transform.setPosition(player->transform.position() + at);
        brain = who->transform.find("body")->object().get<findObjectivesSystem>();
        seconds(1);
    }

    vector3 toPlayer() const { return player->transform.position() - brain->object().transform.position(); }

    ref<sceneObject> player;
    ref<findObjectivesSystem> brain;
};

TEST_F(guardsInTheYard, faceTheirFoeWhileTheyBackOffAndStrike) {
    meet("npc/withSword", {0, 0, 0.8f});
    const auto blade = brain->object().get<grabbedObjectMeleeAttackSystem>();
    int blows = 0;
    for (int i = 0; i < 400; ++i) {
        if (i % 100 == 0) brain->object().transform.setPosition(player->transform.position() - normalized(toPlayer()) * 0.7f);
        frames(1);
        if (!blade->attackInProcess) continue;
        ++blows;
        ASSERT_LT(angleBetween(brain->object().transform.forward(), toPlayer()), 90);  // who turned his back had 180
    }
    EXPECT_GT(blows, 0);
}

TEST_F(guardsInTheYard, hitWhoeverTheyStrikeWithFistsAndFeetInTurn) {
    meet("npc/withFists", {0, 0, 1.2f});
    const auto its = brain->object().get<AICloseCombatSystemBrain>();
    its->makeFullCombos = its->blockEnabled = its->rollEnabled = its->randomWalkEnabled = false;
    its->alternateAttackTypes = true;
    its->resetBehaviorStates();
    seconds(1);  // the last combo is over
    const float before = player->get<health>()->healthAmount;
    seconds(4);
    EXPECT_LT(player->get<health>()->healthAmount, before);
}

TEST_F(guardsInTheYard, stepAsideBetweenTheirBlows) {
    meet("npc/withFists", {0, 0, 1.2f});
    brain->object().get<AICloseCombatSystemBrain>()->setCloseCombatSystemActiveState(false);  // it only walks
    seconds(1);
    float farthest = 0;  // one place in six that he draws lies too near
    for (int i = 0; i < 4; ++i) {
        const vector3 before = brain->object().transform.position();
        brain->setRandomWalkPositionState(2);
        seconds(0.6f);
        farthest = std::max(farthest, distance(brain->object().transform.position(), before));
    }
    EXPECT_GT(farthest, 0.3f);
}

TEST_F(guardsInTheYard, strikeFromTheOtherSideOfAFriendWhoStaysInTheWay) {
    for (const float aside : {-0.9f, -0.5f, 0.5f}) {
        meet("npc/withSword", {0, 0, 1.2f});
        const auto other = build(R"({ "name": "friend", "hurtable": {} })");
        other->transform.setPosition(player->transform.position() + vector3{aside, 0, 0.5f});
        brain->notEnemies.push_back(other);
        player->get<health>()->setInvincibleStateDuration(60);
        const auto blade = brain->object().get<grabbedObjectMeleeAttackSystem>();
        int blows = 0;
        bool strikes = false;
        for (int i = 0; i < 1500 && blows < 4; ++i, frames(1)) {
            const bool struck = std::exchange(strikes, blade->attackInProcess);
            blows += strikes && !struck;
        }
        EXPECT_EQ(blows, 4) << aside;
    }
}

TEST_F(guardsInTheYard, dontTakeAFoeCloseByForOutOfReach) {
    meet("npc/withRifle", {0, 0, 5});
    EXPECT_TRUE(brain->onSpotted);
    EXPECT_FALSE(brain->attackTargetDirectly);
}

TEST_F(guardsInTheYard, pickUpTheWeaponThatLiesAtTheirFeet) {
    meet("npc/withRifle", {0, 0, 7});
    const auto arms = brain->object().get<playerWeaponsManager>();
    ASSERT_TRUE(arms->isUsingWeapons());
    brain->dropWeapon();
    ASSERT_FALSE(arms->checkIfWeaponsAvailable());
    seconds(4);
    EXPECT_TRUE(arms->isUsingWeapons());
}

/// Fighters without a body: what they ask of it is heard by nobody.
class fightersAlone : public testScene {
protected:
    ref<sceneObject> make(const std::string& parts) {
        return build(R"({ "name": "fighter", "children": [ { "name": "mind", "active": false, "findObjectivesSystem": {} } ], )" + parts
                + " }");
    }
};

TEST_F(fightersAlone, whoOnlyBlocksOrOnlyRollsGoesOnWithIt) {
    for (const char* defences : {R"("blockEnabled": true)", R"("rollEnabled": true, "rollMovementDirectionList": [[1, 0]])",
                 R"("blockEnabled": true, "rollEnabled": true)"}) {
        SCOPED_TRACE(defences);
        const auto fighter = make(
                R"("grabbedObjectMeleeAttackSystem": {}, "dashSystem": {}, "AIMeleeCombatSystemBrain": { "combatSystemActive": true, "insideMinDistanceToMelee": true, "randomBlockWaitTime": [0.1, 0.1], "randomBlockDuration": [0.1, 0.1],
            "randomRollWaitTime": [0.1, 0.1], "mainGrabbedObjectMeleeAttackSystem": ".", "mainDashSystem": ".", "mainFindObjectivesSystem": "mind", )"
                + std::string(defences) + " }")
                                     ->get<AIMeleeCombatSystemBrain>();
        int late = 0;
        for (int i = 0; i < 3000; ++i) {
            fighter->updateAI();
            fighter->fight();
            frames(1);
            late += i > 2000 && (fighter->blockActive || fighter->waitingRollActive);
        }
        EXPECT_GT(late, 0);
    }
}

TEST_F(fightersAlone, whoChangesHisStyleInAComboBeginsOneOfTheNewStyle) {
    const auto fighter = make(
            R"("closeCombatSystem": { "combatTypeInfoList": [ { "Name": "Punches", "combatAttackInfoList": [ {}, {} ] }, { "Name": "Kicks", "combatTypeID": 1, "combatAttackInfoList": [ {}, {} ] } ] },
        "AICloseCombatSystemBrain": { "closeCombatSystemActive": true, "canUseAttackActive": true, "insideMinDistanceToMelee": true, "makeFullCombos": true, "mainCloseCombatSystem": ".", "mainFindObjectivesSystem": "mind" })");
    const auto brain = fighter->get<AICloseCombatSystemBrain>();
    brain->mainFindObjectivesSystem->targetToAttack = world().create("foe");
    for (const int style : {0, 1}) {
        fighter->get<closeCombatSystem>()->combatTypeID = style;
        for (int i = 0; i < 100; ++i) brain->fight(), frames(1);
        EXPECT_EQ(brain->currentComboNameSelected, style ? "Kicks" : "Punches");
    }
}

TEST_F(fightersAlone, whoIsSwitchedOffLowersWhatHeAims) {
    const auto fighter = make(
            R"("witness": {}, "AIMeleeCombatSystemBrain": { "combatSystemActive": true, "attackEnabled": true, "currentMeleeWeaponAtDistance": true,
        "eventToStartAimMeleeWeapon": [ { "call": "hear", "with": "up" } ], "eventToStopAimMeleeWeapon": [ { "call": "hear", "with": "down" } ] })");
    const auto brain = fighter->get<AIMeleeCombatSystemBrain>();
    brain->checkAttackState();
    brain->setCombatSystemActiveState(false);
    EXPECT_EQ(fighter->get<witness>()->heard, "up down");
}
