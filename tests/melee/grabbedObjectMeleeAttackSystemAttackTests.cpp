#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "platform/animation/animator.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"
#include "tests/character/testCharacter.h"
#include "tests/support/hurtable.h"
#include "tests/support/puppet.h"

/// Somebody with a sword in a hand that goes round with it while he strikes.
class blows : public characterScene {
protected:
    void arm() {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeCharacter();
        const ref<sceneObject> body = &character->object();
        fighter = body->add<grabbedObjectMeleeAttackSystem>();
        fighter->mainPlayerController = character;
        fighter->playerControllerSceneObject = body;
        kind = std::make_shared<grabbedWeaponInfo>();
        kind->Name = "sword";
        fighter->grabbedWeaponInfoList = {kind};
        const auto hand = world().create("hand", body);
        hand->transform.setLocalPosition({0, 1, 0});
        hand->add<puppet>()->at(callbackKind::frame, [this, place = ref<transform>(&hand->transform)] {
            place->setLocalEulerAngles({0,
                    fighter->attackInProcess ? static_cast<float>((gameTime().time - fighter->lastTimeAttackActive) * speed) : 0, 0});
        });
        const auto thing = build(
                R"({ "name": "sword", "rigidBody": { "isKinematic": true }, "grabPhysicalObjectSystem": {}, "grabPhysicalObjectMeleeAttackSystem": {
            "weaponName": "sword", "weaponInfoName": "sword", "mainHitCombat": "blade", "minDelayBetweenAttacks": 0, "canUseBlock": true,
            "attackInfoList": [ { "Name": "first", "attackType": "A", "attackDamage": 10, "attackDuration": 0.5 }, { "Name": "second", "attackType": "B", "attackDamage": 20, "attackDuration": 0.5 },
                                { "Name": "third", "attackType": "A", "attackDamage": 30, "attackDuration": 0.5 } ] },
            "children": [ { "name": "blade", "localPosition": [0, 0, 1], "boxCollider": { "size": [0.05, 0.1, 0.8], "isTrigger": true }, "hitCombat": { "storeDetectedObjectOnList": true } } ] })");
        thing->transform.setParent(&hand->transform, false);
        sword = thing->get<grabPhysicalObjectMeleeAttackSystem>();
        for (const auto& blow : sword->attackInfoList) open(*blow, 0.1f, 0.4f);
        take();
        seconds(0.5f);
    }

    void take() {
        fighter->setNewGrabPhysicalObjectSystem(sword->object().get<grabPhysicalObjectSystem>());
        fighter->setNewGrabPhysicalObjectMeleeAttackSystem(sword);
    }

    static void open(attackInfo& blow, float from, float to) {
        const auto on = std::make_shared<damageTriggerActiveInfo>(), off = std::make_shared<damageTriggerActiveInfo>();
        on->delayToActiveTrigger = from;
        off->delayToActiveTrigger = to;
        off->activateDamageTrigger = false;
        blow.damageTriggerActiveInfoList = {on, off};
    }

    ref<hurtable> makeFoe(vector3 place) {
        const auto foe = makeBox(place, {0.3f, 2, 0.3f});
        return foe->add<hurtable>();
    }

    ref<grabbedObjectMeleeAttackSystem> fighter;
    ref<grabPhysicalObjectMeleeAttackSystem> sword;
    shared<grabbedWeaponInfo> kind;
    double speed = 900;  // degrees a second
};

TEST_F(blows, hitEverybodyOnTheirWayOnce) {
    atAllRates([&] {
        arm();
        const ref<hurtable> foes[]{makeFoe({1.1f, 1, 0}), makeFoe({0, 1, -1.1f})}, bystander = makeFoe({0, 1, 3});
        for (int i = 1; i <= 3; ++i) {
            fighter->activateGrabbedObjectMeleeAttack("");
            EXPECT_TRUE(fighter->attackInProcess);
            seconds(0.8f);
            EXPECT_FALSE(fighter->attackInProcess || sword->mainHitCombat->currentlyEnabled);
            for (const auto& foe : foes) EXPECT_EQ(foe->hits, i);
            EXPECT_EQ(foes[0]->last.damageAmount, 10 * static_cast<float>(i));
        }
        EXPECT_EQ(bystander->hits, 0);
    });
}

TEST_F(blows, keepTheHandsBusyAndLeaveThemToWhoElseHasPausedThem) {
    arm();
    const auto hands = character->object().add<grabObjects>();
    for (const bool byOthers : {false, true}) {
        hands->setGrabObjectsInputPausedState(byOthers);
        fighter->activateGrabbedObjectMeleeAttack("");
        frames(1);
        EXPECT_TRUE(hands->grabObjectsInputPaused);
        seconds(0.8f);
        EXPECT_EQ(hands->grabObjectsInputPaused, byOthers);
    }
}

TEST_F(blows, hurtInTheShortestWindowAtAnyRate) {
    speed = 0;
    atAllRates([&] {
        arm();
        const auto foe = makeFoe({0, 1, 1.1f});
        open(*sword->attackInfoList[0], 0.1f, 0.101f);
        fighter->activateGrabbedObjectMeleeAttack("");
        seconds(0.8f);
        EXPECT_EQ(foe->hits, 1);
    });
}

TEST_F(blows, openTheNextWindowAfterTheOneBefore) {
    speed = 0;
    atAllRates([&] {
        arm();
        attackInfo& blow = *sword->attackInfoList[0];
        open(blow, 0.102f, 0.4f);
        const auto later = blow.damageTriggerActiveInfoList;
        open(blow, 0.1f, 0.101f);
        blow.damageTriggerActiveInfoList.insert(blow.damageTriggerActiveInfoList.end(), later.begin(), later.end());
        fighter->activateGrabbedObjectMeleeAttack("");
        seconds(0.25f);
        EXPECT_TRUE(sword->mainHitCombat->currentlyEnabled);
    });
}

TEST_F(blows, openNoWindowWhileTheirPoseIsHeld) {
    speed = 0;
    arm();
    const auto clip = fighter->mainAnimator = character->object().add<animator>();
    for (int since = 1; since < 8; ++since) {
        fighter->activateGrabbedObjectMeleeAttack("");
        frames(since);
        const bool hurts = sword->mainHitCombat->currentlyEnabled;
        clip->speed = 0, frames(5);
        EXPECT_EQ(sword->mainHitCombat->currentlyEnabled, hurts) << since;
        clip->speed = 1, seconds(1);
    }
}

TEST_F(blows, ofARowAllHurtHoweverFastTheyAreAskedFor) {
    speed = 0;
    arm();
    const auto foe = makeFoe({0, 1, 1.1f});
    for (const auto& blow : sword->attackInfoList) blow->minDelayBeforeNextAttack = 0.3f;
    for (int i = 0; i < 40; ++i) {
        fighter->activateGrabbedObjectMeleeAttack("");
        frames(1);
    }
    EXPECT_EQ(foe->hits, 3);
    EXPECT_EQ(foe->last.damageAmount, 30);
}

TEST_F(blows, leaveNothingOfAGuardThatTheyBreakOff) {
    arm();
    fighter->mainAnimator = character->object().add<animator>();
    fighter->setCanCancelBlockToStartAttackActiveState(true);
    fighter->activateGrabbedObjectMeleeAttack("");
    seconds(0.1f);
    fighter->disableCurrentAttackInProcess();
    EXPECT_FALSE(fighter->canCancelBlockToStartAttackActive);
    fighter->setMeleeAttackInputPausedState(true);
    fighter->removeGrabPhysicalObjectMeleeAttackSystem();
    take();
    fighter->activateGrabbedObjectMeleeAttack("");
    EXPECT_TRUE(fighter->attackInProcess);
}

TEST_F(blows, areChosenByTheirType) {
    arm();
    fighter->useAttackTypes = true;
    fighter->activateGrabbedObjectMeleeAttack("B");
    EXPECT_EQ(fighter->currentAttackInfo->Name, "second");
    EXPECT_EQ(fighter->currentAttackIndex, 2);
    EXPECT_EQ(sword->mainHitCombat->triggerId, 1);
    seconds(0.6f);
    fighter->activateGrabbedObjectMeleeAttack("B");  // there is no other one, and it has just been seen
    EXPECT_FALSE(fighter->attackInProcess);
    seconds(0.5f);
    fighter->activateGrabbedObjectMeleeAttack("C");
    EXPECT_FALSE(fighter->attackInProcess);
    EXPECT_EQ(fighter->currentAttackIndex, 0);  // four tries
}

TEST_F(blows, endWithTheWeaponAndLeaveNothingBehind) {
    arm();
    hitCombat& blade = *sword->mainHitCombat;
    int ended = 0;
    fighter->useEventsOnAttack = true;
    const auto bell = build(
            R"({ "name": "bell", "puppet": {}, "grabbedObjectMeleeAttackSystem": { "eventOnAttackEnd": [ { "call": "puppet.act" } ] } })");
    bell->get<puppet>()->whenTold([&] { ++ended; });
    fighter->eventOnAttackEnd = bell->get<grabbedObjectMeleeAttackSystem>()->eventOnAttackEnd;
    fighter->activateGrabbedObjectMeleeAttack("");
    fighter->blockActivePreviously = true;
    seconds(0.2f);
    EXPECT_TRUE(blade.currentlyEnabled);
    EXPECT_TRUE(character->isPlayerUsingMeleeWeapons());
    fighter->removeGrabPhysicalObjectMeleeAttackSystem();
    seconds(1);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(blade.currentlyEnabled || blade.currentPlayer || blade.useCustomObjectToSendMessage);
    EXPECT_FALSE(fighter->carryingObject || fighter->attackInProcess || fighter->blockActive || character->isPlayerUsingMeleeWeapons());
    take();  // by the next one it can be used again
    fighter->activateGrabbedObjectMeleeAttack("");
    EXPECT_TRUE(fighter->attackInProcess);
}

TEST_F(blows, comeOutOfTheGuardAndGoBackToIt) {
    arm();
    for (const bool letGo : {false, true}) {
        fighter->inputActivateBlock();
        EXPECT_TRUE(fighter->blockActive);
        fighter->activateGrabbedObjectMeleeAttack("");
        EXPECT_TRUE(fighter->attackInProcess && !fighter->blockActive);
        seconds(0.65f);
        if (letGo) fighter->inputDeactivateBlock();  // just as the swing has ended
        seconds(0.6f);
        EXPECT_EQ(fighter->blockActive, !letGo);
        fighter->inputDeactivateBlock();
    }
}

TEST_F(blows, giveBackHowTheirFighterMoved) {
    arm();
    fighter->removeGrabPhysicalObjectMeleeAttackSystem();
    kind->useStrafeMode = kind->setPreviousStrafeModeOnDropObject = kind->setNewMovementID = kind->setSprintEnabledStateWithWeapon = true;
    kind->strafeIDUsed = 3;
    kind->movementIDUsed = 4;
    take();
    EXPECT_TRUE(character->isLookAlwaysInCameraDirectionActive());
    EXPECT_EQ(character->currentStrafeID, 3);
    EXPECT_EQ(character->playerStatusID, 4);
    EXPECT_FALSE(character->sprintEnabled);
    fighter->setStrafeModeState(false, 5);
    EXPECT_FALSE(character->isLookAlwaysInCameraDirectionActive());
    EXPECT_EQ(character->currentStrafeID, 5);
    character->setPlayerStatusIDValue(7);  // by somebody else meanwhile
    fighter->removeGrabPhysicalObjectMeleeAttackSystem();
    EXPECT_FALSE(character->isLookAlwaysInCameraDirectionActive());
    EXPECT_EQ(character->currentStrafeID, 0);
    EXPECT_EQ(character->playerStatusID, 7);
    EXPECT_TRUE(character->sprintEnabled);
}

class duelsOfPlayers : public viewTest {};

TEST_F(duelsOfPlayers, goRoundWhomTheyLookAt) {
    makePlayer();
    const auto foe = build(
            R"({ "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, 3], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    play(0.5f);
    const playerController& body = *rig->playerControllerManager;
    const auto hands = body.object().get<grabObjects>();
    const auto look = [&](bool state) {
        rig->setLookAtTargetState(state, state ? ref<transform>(&foe->transform) : nullptr);
        play(0.1f);
    };
    look(true);
    EXPECT_FALSE(body.isLookAlwaysInCameraDirectionActive()) << "bare hands";
    hands->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword", "localPosition": [0.5, 0.5, 0] })"));
    play(0.7f);
    for (const bool state : {true, false, true}) {
        look(state);
        EXPECT_EQ(body.isLookAlwaysInCameraDirectionActive(), state);
    }
    hands->dropObject();
    play(0.1f);
    EXPECT_FALSE(body.isLookAlwaysInCameraDirectionActive());
}

TEST_F(duelsOfPlayers, areSeenFromBehindHoweverNearTheFoeIs) {
    makePlayer();
    const auto foe = build(
            R"({ "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, 0.7], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    play(0.5f);
    rig->setLookAtTargetState(true, &foe->transform);
    const auto looksDown = [&] { return angleBetween(eye().forward(), projectOnPlane(eye().forward(), vector3::up)); };
    play(1.5f);
    EXPECT_LT(looksDown(), 40);
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    hands.press(keyCode::Mouse1);
    play(1);
    EXPECT_TRUE(rig->isPlayerAiming());
    EXPECT_LT(looksDown(), 55);  // at his feet
}

/// Two people as the game has them, one with a weapon in hand.
class duels : public testScene {
protected:
    void meet(const std::string& weapon, float apart) {
        const std::string person =
                R"("template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true })";
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "fighter", )"
                + person + R"(, "localPosition": [0, 0.05, 0] },
            { "name": "foe", )"
                + person + R"(, "localPosition": [0, 0.05, )" + toText(apart)
                + R"(], "localRotation": [0, 180, 0] }, { "name": "weapon", "template": "blades/)" + weapon
                + R"(", "localPosition": [0.5, 0.3, 0.2] } ])");
        seconds(0.5f);
        fighter = world().find("fighter")->get<grabbedObjectMeleeAttackSystem>();
        foe = world().find("foe")->get<health>();
        fighter->mainGrabObjects->grabPhysicalObjectExternally(world().find("weapon"));
        seconds(1);
        ASSERT_TRUE(fighter->carryingObject);
    }

    float harm() const { return foe->maxHealthAmount - foe->healthAmount; }

    ref<grabbedObjectMeleeAttackSystem> fighter;
    ref<health> foe;
};

TEST_F(duels, areTheSameAtAllRates) {
    for (const std::string weapon : {"sword", "axe"})
        for (const float apart : {0.8f, 1.3f})
            for (int which = 0; which < (weapon == "sword" ? 3 : 2); ++which) {
                SCOPED_TRACE(weapon + " " + toText(apart) + " " + toText(which));
                std::vector<float> harms;
                atAllRates([&] {
                    meet(weapon, apart);
                    fighter->lastTimeAttackComplete = now();
                    fighter->currentAttackIndex = which;
                    fighter->activateGrabbedObjectMeleeAttack("");
                    seconds(1.5f);
                    harms.push_back(harm());
                });
                EXPECT_GT(harms[0], 0);
                EXPECT_THAT(harms, testing::Each(harms[0]));
            }
}

TEST_F(duels, areHeard) {
    meet("sword", 1.2f);
    seconds(1);
    const auto voice = fighter->object().get<soundSource>();
    EXPECT_FALSE(voice->isPlaying());
    fighter->activateGrabbedObjectMeleeAttack("");
    seconds(0.34f);
    EXPECT_TRUE(voice->isPlaying());
}

TEST_F(duels, endWithTheFighter) {
    atAllRates([&] {
        meet("sword", 1.2f);
        fighter->activateGrabbedObjectMeleeAttack("");
        seconds(0.1f);
        fighter->object().get<health>()->killByButton();
        seconds(1);
        EXPECT_EQ(harm(), 0);
        EXPECT_FALSE(fighter->attackInProcess || fighter->mainAnimator->posedUnseen);
    });
}

TEST_F(duels, endWithAFall) {
    atAllRates([&] {
        meet("sword", 1.2f);
        fighter->activateGrabbedObjectMeleeAttack("");
        seconds(0.1f);
        fighter->object().send("pushCharacter", vector3{0, 0, -6});
        seconds(0.4f);
        EXPECT_FALSE(fighter->attackInProcess);
        fighter->activateGrabbedObjectMeleeAttack("");
        EXPECT_FALSE(fighter->attackInProcess) << "lying";
        EXPECT_EQ(harm(), 0);
        seconds(6);
        fighter->activateGrabbedObjectMeleeAttack("");
        EXPECT_TRUE(fighter->attackInProcess);
        fighter->object().get<health>()->killByButton();
        seconds(2);
        fighter->object().get<health>()->resurrect();
        seconds(5);
        EXPECT_FALSE(fighter->meleeAttackInputPaused);
    });
}
