#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/swimSystem.h"
#include "damage/health.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/hitCombat.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "platform/physics/boxCollider.h"
#include "tests/camera/viewTest.h"
#include "tests/character/testCharacter.h"
#include "tests/support/hurtable.h"

/// Somebody whose clips are played by the test: three attacks of 0.4 seconds that hurt between 0.1 and 0.2.
class fists : public characterScene {
protected:
    using info = closeCombatSystem;

    void standReady(vector3 place = {}) {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeCharacter(place);
        const ref<sceneObject> body = &character->object();
        life = body->add<health>();
        fighter = body->add<closeCombatSystem>();
        fighter->combatSystemEnabled = fighter->blockEnabled = true;
        fighter->layerMaskToDamage = layerMask::all;
        fighter->blockDamageProtectionAmount = 0.5f;
        const auto fist = build(
                R"({ "name": "fist", "sphereCollider": { "radius": 0.15, "isTrigger": true }, "hitCombat": { "storeDetectedObjectOnList": true } })");
        fist->transform.setParent(&body->transform, false);
        fist->transform.setLocalPosition({0, 1.2f, 0.8f});
        fighter->addCombatPlace("hand", 10, fist, colliderPlace::left_arm);
        combo = add("Punches", {"one", "two", "three"});
        seconds(0.2f);
        fighter->setCurrentPlayerMode(true);
    }

    shared<info::combatTypeInfo> add(const std::string& name, const std::vector<std::string>& attacks) {
        const auto made = std::make_shared<info::combatTypeInfo>();
        made->Name = name;
        for (const std::string& each : attacks) {
            const auto attack = std::make_shared<info::combatAttackInfo>();
            attack->Name = each;
            attack->limbForAttack = colliderPlace::both_arms;
            attack->attackDuration = 0.4f;
            attack->minTimeToPlayNextAttack = 0.2f;
            attack->useDamageTriggerActiveInfo = true;
            for (const bool on : {true, false}) {
                const auto window = std::make_shared<info::damageTriggerActiveInfo>();
                window->delayToActiveTrigger = on ? 0.25f : 0.5f;
                window->activateDamageTrigger = on;
                attack->damageTriggerActiveInfoList.push_back(window);
            }
            made->combatAttackInfoList.push_back(attack);
        }
        fighter->combatTypeInfoList.push_back(made);
        return made;
    }

    ref<hurtable> foe() {
        const auto post = makeBox({0, 1.2f, 1}, {0.5f, 2, 0.5f});
        return post->add<hurtable>();
    }

    /// The name of the attack that plays; empty between combos.
    std::string playing() const { return combo->attackActive ? combo->combatAttackInfoList[combo->comboCounter]->Name : ""; }

    void punch() {
        const std::string before = playing();
        fighter->inputAttack("Punches");
        if (playing() != before) fighter->setAttackStartState(playing());
    }

    void ends() {  // of the clip that plays
        const std::string before = playing();
        fighter->setAttackEndState(before);
        if (!playing().empty()) fighter->setAttackStartState(playing());
    }

    ref<closeCombatSystem> fighter;
    ref<health> life;
    shared<info::combatTypeInfo> combo;
};

TEST_F(fists, hurtOnceAnAttackAtAnyFrameRate) {
    atAllRates([&] {
        standReady();
        const auto post = foe();
        punch();
        seconds(0.08f);
        EXPECT_EQ(post->hits, 0);  // it winds up
        seconds(0.22f);
        EXPECT_EQ(post->hits, 1);
        EXPECT_FALSE(fighter->combatLimbList[0]->hitCombatManager->currentlyEnabled);
        punch();
        seconds(0.3f);
        EXPECT_EQ(post->hits, 2);
        EXPECT_EQ(post->last.damageAmount, 10);
        EXPECT_TRUE(post->last.damageCanBeBlocked);
        ends();
        EXPECT_FALSE(fighter->combatPlaying);
    });
}

TEST_F(fists, hurtForAMomentEvenBetweenTwoPhysicsSteps) {
    playAt(400);
    standReady();
    combo->combatAttackInfoList[0]->damageTriggerActiveInfoList[1]->delayToActiveTrigger = 0.26f;
    const auto post = foe();
    punch();
    seconds(0.2f);
    EXPECT_EQ(post->hits, 1);
}

TEST_F(fists, chainWhatIsAskedForInTimeAndKeepOrPunishWhatComesEarly) {
    standReady();
    punch();
    seconds(0.26f);
    punch();
    EXPECT_EQ(playing(), "two");
    fighter->setAttackEndState("one");  // of the clip before: too late to matter
    EXPECT_EQ(playing(), "two");
    punch();  // early: kept for the end of this one
    EXPECT_EQ(playing(), "two");
    seconds(0.3f);
    ends();
    EXPECT_EQ(playing(), "three");
    punch();  // there is no fourth
    ends();
    EXPECT_EQ(playing(), "");

    combo->combatAttackInfoList[0]->resetComboIfIncorrectMinTime = true;
    punch();
    punch();
    ends();
    EXPECT_EQ(playing(), "");
    EXPECT_FALSE(fighter->combatPlaying);

    punch();  // a clip that never says that it is over
    seconds(0.5f);
    EXPECT_FALSE(fighter->combatPlaying);
    EXPECT_TRUE(character->canPlayerMove());
}

TEST_F(fists, goOverToAnotherComboOnlyWhereTheFirstOneLetsThem) {
    standReady();
    const auto kicks = add("Kicks", {"kick", "one"});
    combo->canChangeOfComboWhenPreviousNotComplete = false;
    punch();
    fighter->useAttack("Kicks");
    EXPECT_FALSE(kicks->attackActive);
    EXPECT_EQ(fighter->currentComboInProcessName, "Punches");
    combo->canChangeOfComboWhenPreviousNotComplete = true;
    fighter->useAttack("Kicks");
    EXPECT_TRUE(kicks->attackActive);
    EXPECT_EQ(playing(), "");
    seconds(0.25f);
    fighter->useAttack("Kicks");
    fighter->setAttackStartState("one");  // both have it: it is the second of this one
    EXPECT_EQ(fighter->combatLimbList[0]->hitCombatManager->currentCombatTypeIndex, 1);
    EXPECT_EQ(fighter->combatLimbList[0]->hitCombatManager->currentAttackIndex, 1);
}

TEST_F(fists, guardAgainAfterABlowAsLongAsTheKeyIsHeld) {
    for (const bool letGo : {false, true}) {
        standReady();
        fighter->inputSetBlockState(true);
        EXPECT_TRUE(fighter->blockActive && life->blockDamageActive);
        punch();
        EXPECT_FALSE(fighter->blockActive || life->blockDamageActive);
        seconds(0.3f);
        ends();
        seconds(0.1f);
        EXPECT_FALSE(fighter->blockActive);
        character->usingSubMenu = true;
        if (letGo) fighter->inputSetBlockState(false);  // in a menu, too
        character->usingSubMenu = false;
        seconds(0.3f);
        EXPECT_EQ(fighter->blockActive, !letGo);
        EXPECT_EQ(life->blockDamageActive, !letGo);
        world().clear(true);
    }
}

TEST_F(fists, strikeWhileTheGuardIsOnItsWayBack) {
    standReady();
    fighter->inputSetBlockState(true);
    punch();
    seconds(0.3f);
    ends();
    seconds(0.16f);
    fighter->inputAttack("Punches");  // its clip has yet to begin
    seconds(0.08f);
    EXPECT_TRUE(fighter->combatPlaying);
    EXPECT_FALSE(fighter->blockActive);
}

TEST_F(fists, takeLongerWhileTheyAreSlowedDown) {
    atAllRates([&] {
        standReady();
        fighter->animator = character->object().add<animator>();
        fighter->animator->speed = 0.5f;
        const auto post = foe();
        punch();
        seconds(0.16f);
        EXPECT_EQ(post->hits, 0);
        seconds(0.44f);
        EXPECT_EQ(post->hits, 1);
        EXPECT_TRUE(fighter->combatPlaying);
        seconds(0.3f);
        EXPECT_FALSE(fighter->combatPlaying);
    });
}

TEST_F(fists, giveAllBackHoweverTheyAreStopped) {
    for (const int way : {0, 1, 2}) {
        SCOPED_TRACE(way);
        standReady();
        const auto post = foe();
        punch();
        seconds(0.14f);
        EXPECT_FALSE(character->acceptsMoveInput());
        EXPECT_TRUE(fighter->combatLimbList[0]->hitCombatManager->currentlyEnabled);
        if (way == 0) fighter->enableOrDisableTriggers(false);  // knocked down
        if (way == 1) fighter->setEnabled(false);
        if (way == 2) fighter->stopAllAttacks();
        EXPECT_FALSE(fighter->combatPlaying);
        EXPECT_TRUE(character->acceptsMoveInput());
        const int hits = post->hits;
        fighter->setAttackStartState("one");  // a clip that began just before
        seconds(0.3f);
        EXPECT_EQ(post->hits, hits);
        world().clear(true);
    }
}

/// The game's own player with his fists up.
class raisedFists : public viewTest {
protected:
    void SetUp() override {
        viewTest::SetUp();
        makePlayer();
        play(0.5f);
        hands.tap(keyCode::F4);
        play(0.3f);
        fighter = body().object().get<closeCombatSystem>();
        ASSERT_TRUE(fighter->currentPlayerMode);
    }

    int stance() const { return rig->playerControllerManager->currentIdleID; }

    ref<closeCombatSystem> fighter;
};

TEST_F(raisedFists, stayUpWhereverOneGoes) {
    const int up = stance();
    EXPECT_EQ(up, fighter->combatIdleID);
    hands.press(keyCode::W);
    play(0.5f);
    EXPECT_EQ(stance(), up);
    hands.release(keyCode::W);
    play(12);  // long enough to look around
    EXPECT_EQ(stance(), up);
    hands.press(keyCode::Mouse1);
    play(0.1f);
    EXPECT_TRUE(fighter->blockActive);
    EXPECT_FALSE(body().object().get<grabObjects>()->aiming) << "the key is taken";
    hands.release(keyCode::Mouse1);
    body().object().get<swimSystem>()->eventOnStateEnabled();
    play(0.1f);
    EXPECT_FALSE(fighter->currentPlayerMode);
    EXPECT_NE(stance(), up);
}

TEST_F(raisedFists, doNotStrikeWithWhatTheyCarry) {
    const auto carrier = body().object().get<grabObjects>();
    const auto crate = build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 0.5, 1] })");
    carrier->grabPhysicalObjectExternally(crate);
    play(0.7f);
    ASSERT_TRUE(carrier->isGrabbedObject());
    hands.tap(keyCode::Mouse0);
    play(0.1f);
    EXPECT_FALSE(fighter->combatPlaying);
}

TEST_F(raisedFists, meetWhoStandsBeforeThemWithEachBlow) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const keyCode key : {keyCode::Mouse0, keyCode::T}) {
            const auto foe = build(
                    R"({ "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, 1], "localRotation": [0, 180, 0], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })")
                                     ->get<health>();
            // one goes after those who reel back
            body().object().get<matchPlayerToTargetSystem>()->addCharacterAround(ref<transform>(&foe->object().transform));
            play(0.3f, rate);
            hands.tap(key);
            play(0.05f, rate);
            const auto combo = fighter->getCombatTypeInfoByName(fighter->currentComboInProcessName);
            ASSERT_TRUE(combo);
            for (const auto& attack : combo->combatAttackInfoList) {
                SCOPED_TRACE(attack->Name + " at " + std::to_string(rate));
                const float before = foe->healthAmount;
                play(attack->duration() * 0.7f, rate);
                EXPECT_LT(foe->healthAmount, before);
                hands.tap(key);
                play(0.05f, rate);
            }
            world().destroy(&foe->object());
            play(1, rate);
            body().setPosition({});
            body().setRotation({});
            play(0.2f, rate);
        }
}

TEST_F(raisedFists, restWhileOneStaggers) {
    const auto player = rig->playerControllerManager;
    for (const std::string hit : {"Hit From Front", "Hit From Back", "Hit From Right", "Hit From Left", "Thrown Back", "Blade Bounces"}) {
        SCOPED_TRACE(hit);
        player->activateCustomAction(hit);
        play(0.1f);
        hands.tap(keyCode::Mouse0);
        play(0.1f);
        EXPECT_FALSE(fighter->combatPlaying);
        play(1.5f);
        hands.tap(keyCode::Mouse0);
        play(0.1f);
        EXPECT_TRUE(fighter->combatPlaying);
        play(1);
    }
}

TEST_F(raisedFists, strikeTheSameBlowTwiceHoweverOneClicks) {
    auto& blows = fighter->getCombatTypeInfoByName("Punches")->combatAttackInfoList;
    blows[1] = std::make_shared<closeCombatSystem::combatAttackInfo>(*blows[0]);
    for (const float wait : {0.3f, 0.36f, 0.4f}) {  // the later ones begin while the clip of the first one ends
        SCOPED_TRACE(wait);
        hands.tap(keyCode::Mouse0), play(wait);
        hands.tap(keyCode::Mouse0), play(0.15f);
        EXPECT_TRUE(fighter->combatLimbList[0]->hitCombatManager->currentlyEnabled);
        play(1.5f);
    }
}

TEST_F(raisedFists, hitThoughNobodyLooks) {
    const char* who =
            R"({ "template": "characterBody", "tag": "enemy", "localPosition": [10, 0, 0], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })";
    const auto unseen = build(who)->get<closeCombatSystem>();
    const auto foe = build(who)->get<health>();
    foe->object().transform.setPosition({10, 0, 0.9f});
    play(0.5f);
    unseen->setCurrentPlayerMode(true);
    unseen->useAttack("Punches");
    play(0.6f);
    EXPECT_LT(foe->healthAmount, foe->maxHealthAmount);
}
