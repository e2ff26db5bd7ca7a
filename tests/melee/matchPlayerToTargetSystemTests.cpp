#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/damageHitReactionSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/graphics/screen.h"
#include "platform/physics/collider.h"
#include "tests/camera/viewTest.h"

/// A player, and whom he fights.
class closingIn : public viewTest {
protected:
    /// Before the player, and looking at him.
    ref<sceneObject> makeFoe() {
        return build(
                R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, 1.2], "localRotation": [0, 180, 0], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    }

    void arm(sceneObject& who) {
        who.get<grabObjects>()->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword", "localPosition": [3, 0.5, 0] })"));
    }
};

TEST_F(closingIn, playersHearWhoIsAroundAndNeedNoZoneOfTheirOwn) {
    makePlayer();
    sceneObject& player = rig->playerControllerManager->object();
    for (const auto& part : player.allBelow<collider>())
        if (part->isTrigger && part->isEnabled()) EXPECT_LT(length(part->box().halfSize), 0.5f) << part->object().name;
    const auto foe = build(R"({ "name": "foe", "position": [0, 0, 3] })");
    const auto slide = player.get<matchPlayerToTargetSystem>();
    applyDamage::sendCharacterAroundToAdd(&player, &foe->transform, "Add Character Around");
    slide->activateMatchPosition(1);
    play(1);
    EXPECT_NEAR(distance(player.transform.position(), foe->transform.position()), 1, 0.1f);
    applyDamage::sendCharacterAroundToRemove(&player, &foe->transform, "Remove Character Around");
    EXPECT_TRUE(slide->charactersAround.empty());
}

TEST_F(closingIn, theKeysMeanWhoIsInReach) {
    makePlayer();
    const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
    for (const char* who : {R"({ "position": [0.8, 0, 2.5] })", R"({ "position": [0, 0, 12] })"}) slide->addCharacterAround(build(who));
    play(0.5f);
    hands.press(keyCode::W);
    play(0.02f);
    slide->activateMatchPosition(1);
    EXPECT_TRUE(slide->movementActive);
}

TEST_F(closingIn, whomOneLooksAtIsMeantAndNotWhoStandsALittleNearer) {
    makePlayer();
    const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
    for (const char* who : {R"({ "position": [0, 0, 1.3] })", R"({ "position": [0.9, 0, -0.6] })"}) slide->addCharacterAround(build(who));
    play(0.5f);
    slide->activateMatchPosition(1);
    play(0.5f);
    EXPECT_LT(angleBetween(body().forward(), vector3::forward), 10);
    slide->charactersAround = {&build(R"({ "position": [0, 0, -3] })")->transform};
    for (const bool areForgiven : {true, false}) {  // behind the camera, but at hand
        slide->stopMovement(), slide->forgivesHands = areForgiven;
        slide->activateMatchPosition(1);
        EXPECT_EQ(slide->movementActive, areForgiven);
    }
}

TEST_F(closingIn, whomOneLooksAtIsTheSameOnEachScreen) {
    for (const int scale : {1, 2, 3}) {
        setScreenSize(1280 * scale, 720 * scale);
        makePlayer();
        play(0.5f);
        const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
        slide->addCharacterAround(build(R"({ "position": [0.5, 0, 1.3] })"));
        slide->activateMatchPosition(1);
        EXPECT_TRUE(slide->movementActive) << scale;
        world().clear(true);
    }
    setScreenSize(1280, 720);
}

TEST_F(closingIn, whoStrikesTooFarAwayFacesHisFoeAtLeast) {
    makePlayer();
    sceneObject& player = rig->playerControllerManager->object();
    const auto slide = player.get<matchPlayerToTargetSystem>();
    const auto turnsTo = [&](const ref<sceneObject>& foe, keyCode key) {
        player.transform.setPosition({}), player.transform.setRotation(rotation::fromEuler({0, 175, 0}));
        play(0.1f);
        hands.press(key);
        play(0.02f);
        slide->activateMatchPosition(1);
        hands.release(key);
        play(0.4f);
        return angleBetween(player.transform.forward(), foe->transform.position() - player.transform.position()) < 5;
    };
    const auto far = build(R"({ "position": [0, 0, 6] })");
    slide->addCharacterAround(far);
    EXPECT_TRUE(turnsTo(far, keyCode::None));
    EXPECT_LT(player.transform.position().z, 0.5f);
    const auto near = build(R"({ "position": [1, 0, 2] })");
    slide->addCharacterAround(near);
    EXPECT_TRUE(turnsTo(near, keyCode::W)) << "though the key points at the other one";
}

TEST_F(closingIn, whoRunsFromAFoeStrikesWhatIsAhead) {
    makePlayer();
    const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
    slide->addCharacterAround(build(R"({ "position": [0, 0, -6] })"));
    play(0.5f);
    hands.press(keyCode::W);
    play(0.02f);
    slide->activateMatchPosition(1);
    EXPECT_FALSE(slide->movementActive);
}

TEST_F(closingIn, whoStrikesStaysOnHisRoofAndHeedsNobodyBehindAWall) {
    makePlayer();
    build(R"([ { "name": "roof", "localPosition": [0, 10, 0], "boxCollider": { "size": [4, 1, 4] } }, { "name": "wall", "localPosition": [-0.8, 12, 1], "boxCollider": { "size": [0.1, 3, 2] } } ])");
    transform& he = rig->playerControllerManager->object().transform;
    const auto slide = he.object().get<matchPlayerToTargetSystem>();
    for (const char* who : {R"({ "position": [0, 8.5, 3.2] })", R"({ "position": [-1.6, 10.5, 1] })"})
        slide->addCharacterAround(build(who));
    he.setPosition({0, 10.5f, 1});
    play(0.5f);
    for (int i = 0; i < 8; ++i) hands.tap(keyCode::Mouse0), play(0.5f);
    EXPECT_GT(he.position().y, 10.4f);
    EXPECT_LT(angleBetween(he.forward(), vector3::forward), 10);
}

TEST_F(closingIn, aPostHidesNobody) {
    makePlayer();
    build(R"({ "localPosition": [0.8, 1, 0], "boxCollider": { "size": [0.1, 2, 0.1] } })");
    const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
    slide->addCharacterAround(build(R"({ "position": [1.6, 0, 0] })"));
    play(0.5f);
    EXPECT_TRUE(slide->hasTarget());
}

TEST_F(closingIn, whoSeesThroughHisOwnEyesTurnsToNobodyBehindHim) {
    makePlayer();
    rig->inputChangeCameraView();
    play(1);
    const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
    const auto foe = build(R"({ "name": "foe" })");
    slide->addCharacterAround(foe);
    for (const float ahead : {-3.f, 3.f}) {
        foe->transform.setPosition({0, 0, ahead});
        slide->activateMatchPosition(1);
        EXPECT_EQ(slide->movementActive, ahead > 0);
    }
}

TEST_F(closingIn, whoTurnsHisBackToWhomHeLooksAtStrikesAndBlocksHimAllTheSame) {
    makePlayer();
    sceneObject& player = rig->playerControllerManager->object();
    const auto foe = makeFoe();
    arm(player);
    player.get<matchPlayerToTargetSystem>()->addCharacterAround(foe);
    play(1);
    const auto faces = [&] {
        return angleBetween(player.transform.forward(), foe->transform.position() - player.transform.position()) < 20;
    };
    for (const keyCode key : {keyCode::Mouse0, keyCode::Mouse1}) {
        player.transform.setRotation(rotation::fromEuler({0, 175, 0}));
        play(0.1f);
        ASSERT_FALSE(faces());
        hands.press(key);
        play(0.4f);
        EXPECT_TRUE(faces());
        hands.release(key);
        play(1);
    }
    EXPECT_LT(foe->get<health>()->healthAmount, 100);
}

TEST_F(closingIn, whoIsStruckFromBehindStrikesBack) {
    makePlayer();
    const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
    for (const vector3 place : {vector3{0, 0, -1}, {-0.8f, 0, 0}, {0.3f, 0, 0.7f}}) {
        const auto foe = makeFoe();
        foe->transform.setPosition(place);
        slide->charactersAround = {&foe->transform};
        slide->activateMatchPosition(1);
        play(0.5f);
        EXPECT_LT(angleBetween(body().forward(), projectOnPlane(foe->transform.position() - body().position(), vector3::up)), 10)
                << place.z;
        world().destroyNow(foe);
        body().setRotation({});
    }
}

/// The camera looks past his shoulder, so it points far beside somebody who stands that near.
TEST_F(closingIn, whoIsLockedOnFacesHisFoeAtArmsLength) {
    makePlayer();
    const auto foe = makeFoe();
    arm(rig->playerControllerManager->object());
    play(1);
    hands.tap(keyCode::Tab);
    play(0.5f);
    ASSERT_TRUE(rig->lookingAtTarget);
    for (const vector3 place : {vector3{0, 0, 0.9f}, {0.9f, 0, 0}}) {
        foe->transform.setPosition(body().position() + place);
        play(1.5f);
        EXPECT_LT(angleBetween(body().forward(), projectOnPlane(foe->transform.position() - body().position(), vector3::up)), 8);
    }
}

/// Or a lock would hold him where others strike at him.
TEST_F(closingIn, whoIsLockedOnIsAsQuickAsBefore) {
    makePlayer();
    makeFoe()->transform.setPosition({0, 0, 8});
    play(1);
    hands.tap(keyCode::Tab);
    play(0.5f);
    ASSERT_TRUE(rig->lookingAtTarget);
    for (const keyCode way : {keyCode::S, keyCode::D}) {
        hands.press(way);
        play(0.5f);
        const vector3 from = body().position();
        play(0.5f);
        hands.release(way);
        EXPECT_GT(distance(body().position(), from), 1.3f);
        play(0.5f);
    }
}

TEST_F(closingIn, aGuardTurnsToWhoeverStrikesAndCoversTwo) {
    makePlayer();
    sceneObject& player = rig->playerControllerManager->object();
    arm(player);
    const auto ahead = makeFoe(), beside = makeFoe();
    const auto stand = [&] {
        player.transform.setPose({}, {});
        ahead->transform.setPosition({0, 0, 1.2f});
        beside->transform.setPosition({1.2f, 0, -0.4f});
    };
    stand();
    for (const auto& foe : {ahead, beside}) arm(*foe), player.get<matchPlayerToTargetSystem>()->addCharacterAround(foe);
    play(1);
    const auto off = [&](const ref<sceneObject>& foe) {
        return angleBetween(player.transform.forward(),
                projectOnPlane(foe->transform.position() - player.transform.position(), vector3::up));
    };
    const auto strike = [](const ref<sceneObject>& foe) {
        foe->get<grabbedObjectMeleeAttackSystem>()->activateGrabbedObjectMeleeAttack("");
    };
    hands.press(keyCode::Mouse1);
    play(0.4f);
    EXPECT_LT(off(ahead), 10);
    strike(beside), play(0.2f);
    EXPECT_LT(off(beside), 10);
    play(2);
    stand();
    strike(ahead), strike(beside), play(0.2f);
    EXPECT_LT(std::max(off(ahead), off(beside)), 70);
    hands.release(keyCode::Mouse1), play(2);
    stand();
    strike(beside), play(0.2f);
    EXPECT_GT(off(beside), 90) << "without a guard he stands as he likes";
}

TEST_F(closingIn, whoHoldsTheKeyWhileHeStaggersHasAGuardAfterwards) {
    for (const bool withBlade : {true, false}) {
        makePlayer();
        sceneObject& player = rig->playerControllerManager->object();
        if (withBlade) arm(player);
        player.get<matchPlayerToTargetSystem>()->addCharacterAround(makeFoe());
        play(1);
        if (!withBlade) hands.tap(keyCode::Mouse0), play(1.5f);  // the fists are up
        player.get<playerActionSystem>()->activateCustomAction("Hit From Front");
        play(0.2f);
        hands.press(keyCode::Mouse1);
        play(1);
        EXPECT_TRUE(player.get<health>()->blockDamageActive) << withBlade;
        hands.release(keyCode::Mouse1), play(0.1f);
        EXPECT_FALSE(player.get<health>()->blockDamageActive);
        world().clear(true);
    }
}

TEST_F(closingIn, aGuardKeepsOneOnOnesFeetAndWhoRisesIsSpared) {
    makePlayer();
    sceneObject& player = rig->playerControllerManager->object();
    const auto foe = makeFoe();
    arm(player);
    foe->get<grabObjects>()->grabPhysicalObjectExternally(build(
            R"({ "template": "blades/sword", "localPosition": [3, 0.5, 0], "grabPhysicalObjectMeleeAttackSystem": { "attackInfoList": { "2": { "useProbabilityToPushCharacters": true, "probability": 1 } } } })"));
    play(1);
    const auto guard = player.get<grabbedObjectMeleeAttackSystem>();
    const auto falls = player.get<ragdollActivator>();
    foe->get<grabbedObjectMeleeAttackSystem>()->useAttackTypes = true;
    const auto strike = [&] { foe->get<grabbedObjectMeleeAttackSystem>()->activateGrabbedObjectMeleeAttack("Stroke"); };
    guard->setBlockActiveState(true);
    play(0.6f);
    strike();
    bool fell = false;
    for (int i = 0; i < 60; ++i) frames(1), fell |= !falls->canMove;
    EXPECT_FALSE(fell);
    const auto hurt = player.get<health>();
    EXPECT_LT(hurt->healthAmount, hurt->maxHealthAmount);
    guard->disableBlockState();
    play(1);
    foe->transform.setPosition(player.transform.pointToWorld({0, 0, 1.1f}));
    strike();
    for (int i = 0; i < 60 && falls->canMove; ++i) frames(1);
    ASSERT_FALSE(falls->canMove);
    for (int i = 0; i < 300 && falls->playerState != ragdollActivator::healthState::alive; ++i) frames(1);
    ASSERT_FALSE(falls->canMove);
    const float before = hurt->healthAmount;
    hitInfo blow;
    blow.damageAmount = 20;
    blow.attacker = foe;
    applyDamage::checkCanBeDamaged(&player, blow);
    falls->pushCharacter({0, 0, 5});
    EXPECT_EQ(falls->playerState, ragdollActivator::healthState::alive);
    EXPECT_GE(hurt->healthAmount, before);
    play(3);
    ASSERT_TRUE(falls->canMove);
    applyDamage::checkCanBeDamaged(&player, blow);
    EXPECT_LT(hurt->healthAmount, before);
}

TEST_F(closingIn, aGuardRaisedInTimeThrowsTheFoeBack) {
    makePlayer();
    sceneObject& player = rig->playerControllerManager->object();
    const auto foe = makeFoe();
    arm(player);
    arm(*foe);
    play(1);
    const auto guard = player.get<grabbedObjectMeleeAttackSystem>(), blade = foe->get<grabbedObjectMeleeAttackSystem>();
    const auto acts = player.get<playerActionSystem>(), foesActs = foe->get<playerActionSystem>();
    guard->setBlockActiveState(true);
    play(0.6f);
    blade->activateGrabbedObjectMeleeAttack("");
    play(0.4f);
    EXPECT_EQ(acts->getCurrentActionName(), "Block With Blade");
    EXPECT_TRUE(blade->attackInProcess);
    EXPECT_EQ(player.get<meleeAttackSurfaceInfo>()->getSurfaceName(), "Flesh") << "it was something else for that blow only";
    guard->disableBlockState();
    play(1);
    blade->activateGrabbedObjectMeleeAttack("");
    play(0.1f);
    guard->setBlockActiveState(true);
    play(0.3f);
    EXPECT_EQ(acts->getCurrentActionName(), "Parry");
    EXPECT_EQ(foesActs->getCurrentActionName(), "Blade Bounces");
    EXPECT_FALSE(blade->attackInProcess);
    play(0.8f);
    EXPECT_TRUE(guard->blockActive);

    hitInfo fromBehind;
    fromBehind.damageAmount = 10;
    fromBehind.damageCanBeBlocked = true;
    fromBehind.damagePosition = player.transform.pointToWorld({0, 1, -1});
    const auto behind = build(R"({ "position": [0, 0, -2] })");
    fromBehind.attacker = behind;
    applyDamage::checkCanBeDamaged(&player, fromBehind);
    play(0.1f);
    EXPECT_EQ(acts->getCurrentActionName(), "Hit From Back") << "a guard is no good there";
    play(1);
    EXPECT_EQ(acts->getCurrentActionName(), "Block With Blade") << "and it is up again";
}

TEST_F(closingIn, aBlowEndsWithWhoStaggers) {
    makePlayer();
    const auto foe = makeFoe();
    const auto hurt = rig->playerControllerManager->object().get<health>();
    const auto struck = [&] {
        foe->get<damageHitReactionSystem>()->checkDamageReceivedTemporally(10, foe->transform.pointToWorld({0, 1, 1}), {});
    };
    const auto fists = foe->get<closeCombatSystem>();
    fists->setCurrentPlayerMode(true);
    play(0.5f);
    fists->useAttack("Punches");
    play(0.02f);
    EXPECT_TRUE(fists->combatPlaying);
    struck();
    EXPECT_FALSE(fists->combatPlaying);
    fists->setCurrentPlayerMode(false);
    play(1);
    arm(*foe);
    play(1);
    const auto blade = foe->get<grabbedObjectMeleeAttackSystem>();
    blade->activateGrabbedObjectMeleeAttack("");
    play(0.1f);
    struck();
    EXPECT_FALSE(blade->attackInProcess);
    play(1);
    EXPECT_EQ(hurt->healthAmount, hurt->maxHealthAmount);
}

TEST_F(closingIn, whoIsSurroundedCanWalkOutOfIt) {
    makePlayer();
    play(0.5f);
    sceneObject& player = rig->playerControllerManager->object();
    const auto struckFrom = [&](vector3 side) {
        player.get<damageHitReactionSystem>()->checkDamageReceivedTemporally(10, player.transform.pointToWorld(side), {});
    };
    const vector3 before = player.transform.position();
    hands.press(keyCode::W);
    for (int i = 0; i < 4; ++i)
        for (const vector3 side : {vector3::forward, vector3::right, -vector3::forward, -vector3::right}) struckFrom(side), play(0.35f);
    EXPECT_GT(distance(player.transform.position(), before), 6);
    play(1.5f);
    struckFrom(vector3::forward);
    play(0.1f);
    EXPECT_EQ(player.get<playerActionSystem>()->getCurrentActionName(), "Hit From Front");
}

TEST_F(closingIn, fightersOfTheRingAreAroundAsLongAsTheyLive) {
    makePlayer();
    build(R"({ "template": "playground/ring", "localPosition": [0, 0, 3] })");
    const auto slide = rig->playerControllerManager->object().get<matchPlayerToTargetSystem>();
    play(0.5f);
    ASSERT_EQ(slide->charactersAround.size(), 2u);
    const auto one = slide->charactersAround[0]->object().get<health>();
    one->killByButton();
    slide->activateMatchPosition(1);
    EXPECT_EQ(slide->charactersAround.size(), 1u);
    play(7);
    EXPECT_FALSE(one->dead);
    EXPECT_EQ(slide->charactersAround.size(), 2u);
}
