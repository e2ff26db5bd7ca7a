#include "abilities/abilities/playerTeleportSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/remoteEventSystem.h"
#include "damage/health.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponRangeAttacksManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "tests/camera/viewTest.h"
#include "tests/support/witness.h"
#include "weapons/firing/simpleWeaponSystem.h"

/// The game's player with an axe in hand, and a wall before him.
class axeInHand : public viewTest {
protected:
    void begin(const std::string& axeIs = "", const std::string& surroundings = "") {
        makePlayer(
                R"({ "name": "ear", "witness": {} }, { "name": "wall", "localPosition": [0, 5, 12], "boxCollider": { "size": [30, 10, 0.4] } }, )"
                + surroundings);
        player = &rig->playerControllerManager->object();
        fighter = player->get<grabbedObjectMeleeAttackSystem>();
        grab = player->get<grabObjects>();
        arms = player->get<meleeWeaponsGrabbedManager>();
        ear = world().find("ear")->get<witness>();
        axe = build(R"({ "template": "blades/axe", "localPosition": [0.5, 0.5, 0])" + axeIs + " }");
        its = axe->get<grabPhysicalObjectMeleeAttackSystem>();
        grab->grabPhysicalObjectExternally(axe);
        play(0.7f);
        ASSERT_TRUE(fighter->carryingObject);
    }

    void throwIt() {
        fighter->inputThrowOrReturnObject();
        play(1.5f);
        ASSERT_TRUE(fighter->surfaceDetected);
    }

    void sheathe() {
        arms->inputDrawOrKeepMeleeWeapon();
        play(0.5f);
        ASSERT_FALSE(fighter->carryingObject);
    }

    /// A kind of weapon as scenes describe it: events can't be bound otherwise.
    shared<grabbedWeaponInfo> kindOf(const std::string& text) {
        return build(R"({ "grabbedObjectMeleeAttackSystem": { "grabbedWeaponInfoList": [ { )" + text + " } ] } }")
                ->get<grabbedObjectMeleeAttackSystem>()
                ->grabbedWeaponInfoList.front();
    }

    static std::string tell(const std::string& word) {
        return R"([ { "on": "scene:ear", "call": "witness.hear", "with": ")" + word + R"(" } ])";
    }

    ref<sceneObject> player, axe;
    ref<grabPhysicalObjectMeleeAttackSystem> its;
    ref<grabbedObjectMeleeAttackSystem> fighter;
    ref<grabObjects> grab;
    ref<meleeWeaponsGrabbedManager> arms;
    ref<witness> ear;
};

// Thrown

/// It sticks in the wall, is put away, and asked for again among the open pockets.
TEST_F(axeInHand, comesBackWhenItIsTakenFromAMenu) {
    begin();
    throwIt();
    sheathe();
    rig->playerControllerManager->usingSubMenu = true;
    arms->equipMeleeWeapon("Axe", false);
    play(0.2f);
    rig->playerControllerManager->usingSubMenu = false;
    play(2);
    EXPECT_FALSE(fighter->objectThrown);
}

TEST_F(axeInHand, isHeardWhenItIsCaught) {
    begin();
    throwIt();
    fighter->inputThrowOrReturnObject();
    EXPECT_FALSE(axe->get<soundSource>()->isPlaying());
    for (int i = 0; i < 150 && fighter->objectThrown; ++i) frames(1);
    EXPECT_TRUE(axe->get<soundSource>()->isPlaying());
}

TEST_F(axeInHand, isNotThrownAgainAtTheEndOfALeapAfterIt) {
    begin();
    const auto leap = player->getOrAdd<playerTeleportSystem>();
    fighter->mainPlayerTeleportSystem = leap;
    throwIt();
    leap->teleportInProcess = true;
    fighter->inputActivateTeleport();
    fighter->inputThrowOrReturnObject();  // he doesn't wait for that
    play(2);
    ASSERT_TRUE(fighter->teleportInProcess && !fighter->objectThrown);
    leap->teleportInProcess = false;
    play(0.1f);
    EXPECT_FALSE(fighter->objectThrown);
}

TEST_F(axeInHand, isStillHisWhenHisEmptyHandReachesForAThing) {
    begin();
    throwIt();
    hands.tap(keyCode::E);
    play(0.3f);
    hands.tap(keyCode::R);
    play(2);
    EXPECT_TRUE(fighter->carryingObject && !fighter->objectThrown);
}

/// One that wants his hands free.
TEST_F(axeInHand, isStillHisWhenAnActBeginsWhileItFlies) {
    begin();
    fighter->inputThrowOrReturnObject();
    play(0.45f);
    ASSERT_TRUE(fighter->objectThrownTravellingToTarget);
    MVX_Utils::keepMeleeWeaponGrabbed(player);
    play(1);
    EXPECT_TRUE(fighter->surfaceDetected);
}

TEST_F(axeInHand, isSolidWhereverItIsLetGo) {
    for (const bool inFlight : {true, false}) {
        begin(R"(, "grabPhysicalObjectSystem": { "disableObjectColliderWhileGrabbed": false })");
        its->canReturnObject = inFlight;
        fighter->inputThrowOrReturnObject();
        play(inFlight ? 0.45f : 1.5f);
        if (!inFlight) grab->grabPhysicalObjectExternally(axe), play(0.7f);  // pulled out by hand
        grab->dropObject();
        play(2);
        ASSERT_FALSE(fighter->carryingObject);
        EXPECT_GT(axe->transform.position().y, -0.1f) << inFlight;
        world().clear(true);
    }
}

TEST_F(axeInHand, soundsLikeWhatItHasHit) {
    const auto part = [](const std::string& name, const std::string& place) {
        return R"({ "name": ")" + name + R"(", )" + place
                + R"(, "meleeAttackSurfaceInfo": { "useEventOnSurfaceDetected": true, "eventOnSurfaceDeteceted": )" + tell(name) + " } }, ";
    };
    begin("",
            part("pillar", R"("localPosition": [2, 5, 11], "boxCollider": { "size": [0.5, 10, 1.5] })")
                    + part("long wall", R"("localPosition": [8, 5, 11.5], "boxCollider": { "size": [20, 10, 0.4] })"));
    throwIt();
    EXPECT_EQ(ear->heard, "long wall");
}

TEST_F(axeInHand, sticksInTheGroundWithItsShaftInTheAir) {
    begin("", R"({ "name": "mark", "localPosition": [0, 0, 6] }, )");
    rig->setLookAtTargetStateManual(true, &world().find("mark")->transform);
    play(1);
    throwIt();
    EXPECT_GT(axe->transform.position().y, 0);
}

TEST_F(axeInHand, staysThereWhenItsThrowerIsStruck) {
    begin();
    fighter->inputThrowOrReturnObject();
    play(0.1f);  // his arm is still back
    fighter->disableCurrentAttackInProcess();
    play(0.5f);
    EXPECT_FALSE(fighter->objectThrown);
}

// Blows and guards

TEST_F(axeInHand, waitsUntilItsBearerStandsFirm) {
    for (const bool wasCaught : {false, true}) {
        begin();
        hitInfo blow;
        blow.damageAmount = 10;
        blow.canActivateReactionSystemTemporally = true;
        blow.fromDirection = -player->transform.forward();
        blow.damagePosition = player->transform.pointToWorld({0, 1.2f, 0.4f});
        wasCaught ? player->get<remoteEventSystem>()->callRemoteEvent("Blow Was Caught") : player->get<health>()->setDamage(blow);
        play(0.1f);
        fighter->activateGrabbedObjectMeleeAttack("");
        EXPECT_FALSE(fighter->attackInProcess) << wasCaught;
        play(0.8f);
        fighter->activateGrabbedObjectMeleeAttack("");
        EXPECT_TRUE(fighter->attackInProcess) << wasCaught;
        world().clear(true);
    }
}

/// He staggers, and is felled meanwhile.
TEST_F(axeInHand, waitsForTheLongestPause) {
    begin();
    fighter->disableMeleeAttackInputPausedStateWithDuration(0.3f);
    fighter->setMeleeAttackInputPausedState(true);
    play(0.5f);
    fighter->activateGrabbedObjectMeleeAttack("");
    EXPECT_FALSE(fighter->attackInProcess);
}

/// An act hangs it there for as long as it lasts.
TEST_F(axeInHand, doesNothingOnTheBack) {
    begin();
    fighter->inputActivateBlock();
    ASSERT_TRUE(fighter->blockActive);
    grab->keepOrCarryGrabbebObject(true);
    EXPECT_FALSE(fighter->blockActive);
    fighter->inputDeactivateBlock();
    fighter->inputThrowOrReturnObject();
    EXPECT_FALSE(fighter->objectThrown);
    fighter->cancelThrowObject();
    grab->keepOrCarryGrabbebObject(false);
    fighter->activateGrabbedObjectMeleeAttack("");
    ASSERT_TRUE(fighter->attackInProcess);
    grab->keepOrCarryGrabbebObject(true);
    EXPECT_FALSE(fighter->attackInProcess);
}

TEST_F(axeInHand, firesNoLongerThanItsBlow) {
    begin();
    const auto& windows = its->attackInfoList.front()->damageTriggerActiveInfoList;
    windows[0]->useRangeAttackID = windows[1]->disableRangeAttackID = true;
    fighter->currentGrabbedWeaponInfo->useRangeAttackID = true;
    fighter->currentGrabbedWeaponInfo->rangeAttackInfoList = kindOf(R"("rangeAttackInfoList": [ { "eventOnRangeAttack": )" + tell("fires")
            + R"(, "eventOnDisableRangeAttack": )" + tell("stops") + " } ]")
                                                                     ->rangeAttackInfoList;
    fighter->activateGrabbedObjectMeleeAttack("");
    play(0.5f);
    fighter->disableCurrentAttackInProcess();
    EXPECT_EQ(ear->heard, "fires stops");
}

TEST_F(axeInHand, letsGoOfTheKeyWhenItIsSheathed) {
    begin();
    const auto kind = kindOf(R"("eventOnPressDownState": )" + tell("down") + R"(, "eventOnPressUpState": )" + tell("up"));
    fighter->currentGrabbedWeaponInfo->useEventsOnPressUpState = true;
    fighter->currentGrabbedWeaponInfo->eventOnPressDownState = kind->eventOnPressDownState,
    fighter->currentGrabbedWeaponInfo->eventOnPressUpState = kind->eventOnPressUpState;
    hands.press(keyCode::Mouse0);
    play(0.1f);
    sheathe();
    hands.release(keyCode::Mouse0);
    play(0.1f);
    EXPECT_EQ(ear->heard, "down up");
}

/// As one that breaks with its last stroke.
TEST_F(axeInHand, mayBeLostAsItStrikes) {
    begin();
    fighter->currentGrabbedWeaponInfo->attacksCantBeBlocked = fighter->useEventsOnAttackCantBeBlocked = true;
    fighter->currentGrabbedWeaponInfo->attackIDCantBeBlockedList = {1};
    fighter->eventOnAttackCantBeBlocked = build(
            R"({ "grabbedObjectMeleeAttackSystem": { "eventOnAttackCantBeBlocked": [ { "on": "scene:player/body", "call": "grabObjects.dropObject" } ] } })")
                                                  ->get<grabbedObjectMeleeAttackSystem>()
                                                  ->eventOnAttackCantBeBlocked;
    fighter->activateGrabbedObjectMeleeAttack("");
    play(0.1f);
    EXPECT_FALSE(fighter->carryingObject || fighter->attackInProcess);
}

/// A fault in the log is one in the data.
TEST_F(axeInHand, slashesByPercentWithoutAWarning) {
    begin();
    attackInfo& blow = *its->attackInfoList.front();
    its->useAnimationPercentageOver100 = blow.useSingleSlashDamageInfo = true;
    blow.delayToActivateSingleSlashDamageTrigger = 40, blow.delayToDeactivateSingleSlashDamageTrigger = 60;
    fighter->activateGrabbedObjectMeleeAttack("");
    play(0.1f);
}

// The shield beside it

TEST_F(axeInHand, leavesOffTheShieldThatWasTakenOff) {
    begin();
    for (const bool state : {true, false}) arms->setShieldActiveState(state, "Shield");
    ASSERT_FALSE(fighter->currentShieldSceneObject->isActiveInScene());
    sheathe();
    EXPECT_FALSE(fighter->currentShieldSceneObject->isActiveInScene());
}

/// One that needs both hands.
TEST_F(axeInHand, leavesTheShieldOnTheBack) {
    begin();
    fighter->currentGrabbedWeaponInfo->weaponCanUseShield = false;
    arms->setShieldActiveState(true, "Shield");
    sheathe();
    EXPECT_TRUE(fighter->currentShieldSceneObject->transform.isSameOrBelow(&player->transform));
}

/// Each of a blade's blows is heard by what it meets, however many it has.
TEST_F(axeInHand, strikesAlikeWithEachOfManyBlows) {
    std::string blows;
    for (int i = 0; i < 5; ++i)
        blows += std::string(i ? ", " : "")
                + R"({ "attackDuration": 0.3, "useCustomAction": true, "customActionName": "Axe Chop", "damageTriggerActiveInfoList": [ {} ] })";
    begin(R"(, "grabPhysicalObjectMeleeAttackSystem": { "minDelayBetweenAttacks": 0.1, "attackInfoList": [ )" + blows + " ] }",
            R"({ "localPosition": [0, 1, 1], "boxCollider": { "size": [3, 3, 0.6] }, "health": { "healthAmount": 1000 }, "meleeAttackSurfaceInfo": { "useEventOnSurfaceDetected": true, "eventOnSurfaceDeteceted": )"
                    + tell("met") + " } }, ");
    for (int i = 0; i < 5; ++i) {
        fighter->activateGrabbedObjectMeleeAttack("");
        play(0.5f);
        EXPECT_EQ(ear->take(), "met") << i;
    }
}

/// A spear that isn't called back.
TEST_F(axeInHand, doesNotPushWhomItSticksIn) {
    begin(R"(, "grabPhysicalObjectMeleeAttackSystem": { "canReturnObject": false, "forceToApplyToSurfaceFound": 0 })",
            R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [0, 0.05, 6], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true }, "health": { "healthAmount": 1000, "maxHealthAmount": 1000 } }, )");
    const auto foe = world().find("foe");
    const vector3 before = foe->transform.position();
    fighter->inputThrowOrReturnObject();
    play(4);
    ASSERT_FALSE(fighter->carryingObject);
    ASSERT_TRUE(axe->transform.isSameOrBelow(&foe->transform));
    EXPECT_LT(distance(foe->transform.position(), before), 2);
    const auto hands = player->get<grabObjects>();
    hands->grabPhysicalObjectExternally(axe);
    play(1);
    hands->dropObject();
    play(1);
    EXPECT_TRUE(its->mainObjectCollider->isEnabled()) << "drawn out of him it is a thing like any other";
    EXPECT_GT(axe->transform.position().y, -0.1f);
}

/// What fires stands at his feet, as whatever belongs to him.
TEST_F(axeInHand, shootsFromItsPoint) {
    begin("", R"({ "name": "target", "localPosition": [0, 3, 8], "boxCollider": { "size": [20, 6, 0.4] }, "health": {} }, )");
    const auto shots = axe->add<meleeWeaponRangeAttacksSystem>();
    shots->rangeWeaponInfoList = {std::make_shared<meleeWeaponRangeAttacksSystem::rangeWeaponInfo>()};
    shots->rangeWeaponInfoList[0]->projectilePosition = {its->mainDamagePositionTransform};
    const auto gun = build(
            R"({ "soundSource": {}, "simpleWeaponSystem": { "weaponsEffectsSource": ".", "weaponProjectile": "template:weapons/bullet", "weaponSettings": { "infiniteAmmo": true, "clipSize": 9, "projectilesPerShoot": 1, "projectileSpeed": 40, "projectileDamage": 7 } } })");
    gun->transform.setParent(&player->transform);
    gun->transform.setLocalPose({}, {});
    const auto firing = std::make_shared<meleeWeaponRangeAttacksManager::rangeWeaponSystemInfo>();
    firing->mainSimpleWeaponSystem = gun->get<simpleWeaponSystem>();
    firing->mainSimpleWeaponSystem->playerControllerSceneObject = player;
    firing->mainSimpleWeaponSystem->mainCameraTransform = &eye();
    const auto manager = player->add<meleeWeaponRangeAttacksManager>();
    manager->mainGrabbedObjectMeleeAttackSystem = fighter;
    manager->rangeWeaponSystemInfoList = {firing};
    manager->setMeleeWeaponRangeAttackManagerActiveState(true);
    manager->fireCurrentRangeWeapon();
    play(1);
    const auto target = world().find("target")->get<health>();
    EXPECT_LT(target->healthAmount, target->maxHealthAmount);
}

/// Made harmless there, it had hurt like the throw; then the next throw was harmless, too.
TEST_F(axeInHand, hurtsOnItsWayBackAsMuchAsItSays) {
    for (const auto& [factor, damage] : {std::pair{1.f, 10.f}, {0.f, 0.f}}) {
        begin(R"(, "grabPhysicalObjectMeleeAttackSystem": { "damageOnSurfaceDetectedOnThrow": 0 })",
                R"({ "name": "post", "localPosition": [0.3, 1.5, -30], "boxCollider": { "size": [3, 3, 0.3] }, "health": {} },
            { "name": "goal", "localPosition": [0, 3, 10], "boxCollider": { "size": [20, 6, 0.4] }, "health": {} }, )");
        fighter->setGeneralDamageMultiplierOnReturnPathValue(factor);
        throwIt();
        const auto post = world().find("post"), goal = world().find("goal");
        const float afterOne = goal->get<health>()->healthAmount;
        post->transform.setPosition({0.3f, 1.5f, 6});
        play(0.1f);
        fighter->inputThrowOrReturnObject();
        play(2);
        EXPECT_EQ(100 - post->get<health>()->healthAmount, damage) << factor;
        post->setActive(false);
        throwIt();
        EXPECT_EQ(goal->get<health>()->healthAmount, 2 * afterOne - 100) << factor;
        world().clear(true);
    }
}

TEST_F(axeInHand, isFollowedByWhoThrowsItForThat) {
    begin(R"(, "grabPhysicalObjectMeleeAttackSystem": { "throwWeaponQuicklyAndTeleportIfSurfaceFound": true })");
    fighter->inputThrowOrReturnObject();
    play(4);
    EXPECT_GT(player->transform.position().z, 8);
}
