#include "abilities/effects/timeBullet.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/closecombat/cuttingModeSystem.h"
#include "melee/closecombat/perfectDodgeSystem.h"
#include "melee/damageHitReactionSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "melee/meleeWeaponRangeAttacksManager.h"
#include "npc/brain/friendListManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/sphereCollider.h"
#include "tests/camera/viewTest.h"
#include "tests/support/hurtable.h"
#include "tests/support/witness.h"
#include "weapons/firing/simpleWeaponSystem.h"

/// The game's own player, and whom he fights.
class brawls : public viewTest {
protected:
    void stand(std::string_view surroundings = "") {
        makePlayer(surroundings);
        player = &rig->playerControllerManager->object();
        fists = player->get<closeCombatSystem>();
    }

    ref<sceneObject> makeFoe(vector3 place, const std::string& parts = "") {
        const auto foe = build(
                R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localRotation": [0, 180, 0], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true })"
                + parts + " }");
        foe->transform.setPosition(place);
        play(0.3f);
        return foe;
    }

    void tap(keyCode key, float then = 0.4f) { hands.tap(key), play(then); }

    void takeSword() {
        player->get<grabObjects>()
                ->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword", "localPosition": [0.5, 0.5, 0] })"));
        play(0.9f);
    }

    ref<sceneObject> player;
    ref<closeCombatSystem> fists;
};

TEST_F(brawls, whoStaggersStrikesNobodyEvenIfABrainSaysSo) {
    stand();
    const auto foe = makeFoe({0, 0, 1});
    const auto its = foe->get<closeCombatSystem>();
    its->setCurrentPlayerMode(true);
    foe->get<damageHitReactionSystem>()->checkDamageReceivedTemporally(10, foe->transform.pointToWorld({0, 1, 1}), {});
    play(0.05f);
    ASSERT_EQ(foe->get<playerActionSystem>()->getCurrentActionName(), "Hit From Front");
    its->useAttack("Punches");
    EXPECT_FALSE(its->combatPlaying);
}

/// By the time a fist hurts it was through already.
TEST_F(brawls, noPaneIsTooThinOrTooNear) {
    for (const float away : {0.4f, 0.6f, 0.8f}) {
        stand();
        const auto pane = build(R"({ "name": "pane", "boxCollider": { "size": [2, 2.5, 0.03] }, "hurtable": {} })");
        pane->transform.setPosition(player->transform.position() + vector3(0, 1.25f, away));
        for (int i = 0; i < 4; ++i) {
            const int before = pane->get<hurtable>()->hits;
            hands.tap(keyCode::Mouse0), play(0.55f, 30);
            EXPECT_GT(pane->get<hurtable>()->hits, before) << away << " " << i;
        }
        world().clear(true);
    }
}

TEST_F(brawls, whoSitsStaysSeatedWhenHeClicks) {
    build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "acts", "template": "playground/acts" }, { "template": "input/actions" } ])");
    build(R"({ "name": "player", "template": "character" })")->transform.setPose({6.3f, 0.05f, -3}, rotation::fromEuler({0, 180, 0}));
    play(0.5f);
    tap(keyCode::F4);
    player = world().find("player/body");
    hands.press(keyCode::W);
    for (int i = 0; i < 300 && !player->get<playerActionSystem>()->actionFound; ++i) frames(1);
    hands.release(keyCode::W);
    play(0.5f);
    tap(keyCode::E, 4);
    const auto hips = player->transform.find("gravityCenter/COM/model/hips");
    ASSERT_LT(hips->position().y, 0.7f);
    tap(keyCode::Mouse0, 1);
    EXPECT_LT(hips->position().y, 0.7f);
}

TEST_F(brawls, whoHasTakenACrateGuardsNoLonger) {
    stand();
    build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 0.5, 1] })");
    play(0.5f);
    tap(keyCode::F4);
    hands.press(keyCode::Mouse1), play(0.3f);
    ASSERT_TRUE(fists->blockActive);
    tap(keyCode::E, 1);
    ASSERT_TRUE(player->get<grabObjects>()->isGrabbedObject());
    EXPECT_FALSE(fists->blockActive || player->get<health>()->blockDamageActive);
    hands.release(keyCode::Mouse1);
}

TEST_F(brawls, guardOnlyAfterTheBlowThatWasAskedForJustBefore) {
    stand();
    tap(keyCode::F4);
    const auto uppercut = fists->getCombatTypeInfoByName("Punches")->combatAttackInfoList.back();
    for (const float then : {0.4f, 0.4f, 0.46f}) tap(keyCode::Mouse0, then);
    hands.press(keyCode::Mouse1);
    tap(keyCode::Mouse0);
    EXPECT_TRUE(fists->combatPlaying) << "it has hardly begun to hurt";
    play(uppercut->duration());
    EXPECT_TRUE(fists->blockActive);
    hands.release(keyCode::Mouse1);
}

TEST_F(brawls, goOnWithAComboThoughTheOneBeforeEndsLate) {
    stand();
    tap(keyCode::F4);
    const auto punches = fists->getCombatTypeInfoByName("Punches"), kicks = fists->getCombatTypeInfoByName("Kicks");
    for (const bool shared : {false, true}) {
        if (shared) kicks->combatAttackInfoList.push_back(punches->combatAttackInfoList.front());
        fists->useAttack("Punches"), play(0.4f);
        fists->useAttack("Kicks"), play(0.3f);
        EXPECT_TRUE(kicks->attackActive) << shared;
        play(2);
    }
}

TEST_F(brawls, rollOutOfAGuardAtOnceOrNotAtAll) {
    stand();
    tap(keyCode::F4);
    hands.press(keyCode::Mouse1), hands.press(keyCode::W), play(0.5f);
    tap(keyCode::LeftControl, 2);
    hands.release(keyCode::Mouse1), play(0.2f);
    EXPECT_NE(player->get<playerActionSystem>()->getCurrentActionName(), "Roll") << "the key was pressed two seconds ago";
    hands.release(keyCode::W);
}

TEST_F(brawls, guardAgainWhicheverWayOneHasDodgedOrBeenCaught) {
    stand();
    tap(keyCode::F4);
    hands.press(keyCode::Mouse1), play(0.5f);
    const auto acts = player->get<playerActionSystem>();
    for (const std::string way : {"Roll", "Dodge Back", "Dodge Right", "Dodge Left", "Blade Bounces"}) {
        acts->activateCustomAction(way), play(0.2f);
        EXPECT_EQ(acts->getCurrentActionName(), way);
        play(1);
        EXPECT_EQ(acts->getCurrentActionName(), "Block Close Combat") << way;
    }
    hands.release(keyCode::Mouse1);
}

TEST_F(brawls, lookNoLongerCloserWhenTheyBeginInACrouch) {
    stand();
    tap(keyCode::C, 1);
    const float width = rig->mainCamera->fieldOfView;
    hands.press(keyCode::Mouse1), play(1);
    ASSERT_LT(rig->mainCamera->fieldOfView, width);
    tap(keyCode::Mouse0, 2);
    EXPECT_EQ(rig->mainCamera->fieldOfView, width);
}

TEST_F(brawls, guardAfterADodgeWhoseKeyWentDownInIt) {
    stand();
    fists->alwaysRaiseFistsToBlock = true;
    player->get<playerActionSystem>()->activateCustomAction("Roll"), play(0.2f);
    hands.press(keyCode::Mouse1), play(1);
    EXPECT_TRUE(fists->blockActive);
}

TEST_F(brawls, guardOnceTheyHaveLandedOrRisen) {
    for (const bool armed : {true, false})
        for (const bool falls : {true, false}) {
            SCOPED_TRACE(std::string(armed ? "sword" : "fists") + (falls ? ", felled" : ", leapt"));
            stand();
            fists->alwaysRaiseFistsToBlock = true;
            if (armed) takeSword();
            if (falls) player->send("pushCharacterWithoutForce"), play(0.2f);
            else tap(keyCode::Space, 0.2f);
            hands.press(keyCode::Mouse1), play(0.1f);
            const auto guards = [&] { return armed ? player->get<grabbedObjectMeleeAttackSystem>()->blockActive : fists->blockActive; };
            EXPECT_FALSE(guards());
            play(falls ? 4 : 1.2f);
            EXPECT_TRUE(guards());
            hands.release(keyCode::Mouse1), play(0.1f);
            EXPECT_FALSE(guards());
            world().clear(true);
        }
}

TEST_F(brawls, dodgeWithABladeOrStrikeWithItNeverBoth) {
    stand();
    takeSword();
    const auto acts = player->get<playerActionSystem>();
    const auto blade = player->get<grabbedObjectMeleeAttackSystem>();
    for (const std::string way : {"Roll", "Dodge Left"}) {
        SCOPED_TRACE(way);
        acts->activateCustomAction(way), play(0.1f);
        hands.tap(keyCode::Mouse0);
        for (int i = 0; i < 100 && !blade->damageTriggerInProcess; ++i) play(step);
        EXPECT_EQ(acts->getCurrentActionName().substr(0, 5), "Sword") << "the stroke follows, and hurts";
        play(1);
    }
    hands.press(keyCode::Mouse1), play(0.5f);
    tap(keyCode::Mouse0, 0.1f);
    ASSERT_TRUE(blade->attackInProcess);
    tap(keyCode::LeftControl, 0.1f);
    EXPECT_FALSE(blade->attackInProcess) << "a roll ends it";
    play(1.2f);
    tap(keyCode::Mouse0, 0.8f);
    acts->activateCustomAction("Dodge Left"), play(0.5f);
    EXPECT_EQ(acts->getCurrentActionName(), "Dodge Left") << "the guard comes back after it";
    hands.release(keyCode::Mouse1);
}

TEST_F(brawls, areAsCloseOnWhatMovesAndOnSlopesAsOnTheGround) {
    struct {
        const char* where;
        vector3 speed;
        float tilt;
    } cases[] = {{"still", {}, 0}, {"a lift", {0, 2, 0}, 0}, {"a wagon", {4, 0, 0}, 0}, {"uphill", {}, -15}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.where);
        stand(R"({ "name": "floor2", "localPosition": [0, 9, 0], "boxCollider": { "size": [12, 0.3, 12] }, "rigidBody": { "isKinematic": true } }, )");
        transform& ground = world().find("floor2")->transform;
        ground.setRotation(rotation::fromEuler({c.tilt, 0, 0}));
        const auto foe = build(R"({ "name": "foe" })");
        foe->transform.setPosition(ground.pointToWorld({0, 0.15f, 2}));
        foe->transform.setParent(&ground);
        body().setPosition(ground.pointToWorld({0, 0.17f, -1}));
        const auto ride = [&](float time) {
            for (const double end = gameTime().time + time; gameTime().time < end; play(0.02f))
                ground.setPosition(ground.position() + c.speed * 0.02f);
        };
        ride(0.5f);
        const auto slide = player->get<matchPlayerToTargetSystem>();
        slide->addCharacterAround(ref<transform>(&foe->transform));
        slide->activateMatchPosition(1);
        ride(0.5f);
        EXPECT_NEAR(distance(body().position(), foe->transform.position()), 1, 0.15f);
        world().clear(true);
    }
}

TEST_F(brawls, turnToWhomOneLooksAtOnHalfAScreenToo) {
    for (const float height : {1.f, 0.5f}) {
        stand();
        rig->mainCamera->viewport = {0, 1 - height, 1, height};
        const auto slide = player->get<matchPlayerToTargetSystem>();
        slide->addCharacterAround(build(R"({ "localPosition": [7, 0, 3] })"));
        slide->activateMatchPosition(1);
        EXPECT_FALSE(slide->movementActive) << height;
        world().clear(true);
    }
}

TEST_F(brawls, goRoundTheFoeForAsLongAsOneLooksAtHim) {
    shared<meleeWeaponRangeAttacksManager::rangeWeaponSystemInfo> firing;
    ref<meleeWeaponRangeAttacksManager> staff;

    struct {
        const char* how;
        std::function<void()> before, then;
    } cases[] = {
            {"with a sword", [&] { takeSword(); }, [] {}},
            {"with fists", [&] { tap(keyCode::F4); }, [] {}},
            {"after an aimed cut", [&] { takeSword(); }, [&] { tap(keyCode::T), tap(keyCode::T); }},
            {"after a shot of the sword",
                    [&] {
                        takeSword();
                        const auto blades = player->get<grabbedObjectMeleeAttackSystem>();
                        blades->getCurrentGrabbedObjectTransform()->object().add<meleeWeaponRangeAttacksSystem>()->rangeWeaponInfoList = {
                                std::make_shared<meleeWeaponRangeAttacksSystem::rangeWeaponInfo>()};
                        staff = player->add<meleeWeaponRangeAttacksManager>();
                        firing = std::make_shared<meleeWeaponRangeAttacksManager::rangeWeaponSystemInfo>();
                        firing->useStrafeMode = true;
                        firing->mainSimpleWeaponSystem =
                                build(R"({ "soundSource": {}, "simpleWeaponSystem": {} })")->get<simpleWeaponSystem>();
                        staff->rangeWeaponSystemInfoList = {firing};
                        staff->mainPlayerController = player->get<playerController>();
                        staff->mainGrabbedObjectMeleeAttackSystem = blades;
                        staff->setMeleeWeaponRangeAttackManagerActiveState(true);
                        staff->startFireCurrentRangeWeapon();
                    },
                    [&] { staff->stopFireCurrentRangeWeapon(); }},
    };

    expectAnyLog();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.how);
        stand();
        makeFoe({0, 0, 5});
        c.before();
        tap(keyCode::Tab);
        c.then();
        play(0.3f);
        EXPECT_TRUE(player->get<playerController>()->isPlayerLookingAtTarget());
        EXPECT_TRUE(player->get<playerController>()->isStrafeModeActive());
        world().clear(true);
    }
}

TEST_F(brawls, leaveNoSlowMotionBehindWhenTheGameTakesTheCharacter) {
    stand(R"({ "name": "time", "timeBullet": { "timeBulletEnabled": true } }, )");
    takeSword();
    tap(keyCode::T, 0.6f);
    ASSERT_LT(gameTime().scale, 0.5f);
    player->broadcast("setUsedByAIState", true);
    play(0.1f);
    EXPECT_EQ(gameTime().scale, 1);
    EXPECT_TRUE(rig->cameraCanRotate);
}

TEST_F(brawls, findTheFoeAmongAnyNumberOfZones) {
    for (int i = 0; i < 40; ++i) build(R"({ "name": "zone", "sphereCollider": { "radius": 8, "isTrigger": true } })");
    const auto fist = build(
            R"({ "name": "fist", "sphereCollider": { "radius": 0.2, "isTrigger": true }, "hitCombat": { "storeDetectedObjectOnList": true } })")
                              ->get<hitCombat>();
    const auto post = build(R"({ "name": "post", "boxCollider": { "size": [0.1, 2, 0.1] }, "hurtable": {} })")->get<hurtable>();
    play(0.1f);
    fist->setCurrentState(true);
    play(0.1f);
    EXPECT_EQ(post->hits, 1);
}

TEST_F(brawls, areHeardOnceABlow) {
    stand();
    const auto foe = makeFoe({0, 0, 1},
            R"(, "witness": {}, "damageHitReactionSystem": { "damageStateInfoList": [ { "damageStateRange": [1, 90], "eventOnDamageState": [ { "call": "hear", "with": "ouch" } ] } ] })");
    tap(keyCode::F4);
    tap(keyCode::Mouse0);
    EXPECT_EQ(foe->get<witness>()->take(), "ouch");
}

TEST_F(brawls, changeNothingInHowOneTakesBullets) {
    stand();
    const auto foe = makeFoe({0, 0, 2}, R"(, "damageHitReactionSystem": { "hitReactionActive": true })");
    const auto its = foe->get<closeCombatSystem>();
    its->setCurrentPlayerMode(true);
    for (const bool up : {true, false}) its->inputSetBlockState(up), play(0.3f);
    EXPECT_TRUE(foe->get<damageHitReactionSystem>()->hitReactionActive);
}

TEST_F(brawls, rewardTheFirstDodgeHoweverLongTheNextOneHasToWait) {
    const auto dodge = build(R"({ "perfectDodgeSystem": { "useCoolDown": true, "coolDownAmount": 60 } })")->get<perfectDodgeSystem>();
    frames(1);
    dodge->activatePerfectDodge();
    EXPECT_TRUE(dodge->perfectDodgeActive);
}

TEST_F(brawls, tellWhoeverTunesThemWhatTheyDo) {
    stand();
    expectAnyLog();
    tap(keyCode::F4);
    fists->showDebugPrint = true;
    for (const auto& limb : fists->combatLimbList) limb->hitCombatManager->showDebugPrint = true;
    const auto punches = fists->getCombatTypeInfoByName("Punches");
    punches->useMinTimeToChangeCombo = true;
    punches->combatAttackInfoList[1]->damageTriggerActiveInfoList.back()->delayToActiveTrigger = 60;  // meant as a percentage
    tap(keyCode::Mouse0), tap(keyCode::Mouse0);
    fists->useAttack("Kicks");
    for (const char* line : {" attack Left Punch", "Checking info of the combo counter of Left Punch", "can play next attack",
                 "next attack Right Punch", "checking if combo change is possible", "setting can be blocked state "})
        EXPECT_TRUE(std::ranges::any_of(logged(), [&](const logLine& l) { return l.text.starts_with(line); })) << line;
    EXPECT_TRUE(std::ranges::any_of(logged(), [](const logLine& l) { return l.level == severity::error; })) << "a window that never opens";
}

TEST_F(brawls, haveFeetAsLargeAsDataMakesThem) {
    stand();
    const auto large = build(R"({ "template": "characterBody" })")
                               ->transform.find("gravityCenter/COM/model/hips/leftUpperLeg/leftLowerLeg/leftFoot/blow")
                               ->object()
                               .get<sphereCollider>();
    const float before = large->radius;
    play(0.1f);
    EXPECT_EQ(large->radius, before);
}
