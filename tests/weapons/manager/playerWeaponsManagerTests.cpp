#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "devices/core/electronicDevice.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "tests/weapons/armed.h"
#include <functional>
#include <random>

TEST_F(armedTests, bothHandsHoldWhatTheyDrawAndAim) {
    atAllRates([&] {
        makePlayer();
        for (const int key : {1, 2}) {
            SCOPED_TRACE(key);
            arms->changeCurrentWeaponByName(key == 1 ? "Rifle" : "Pistol");
            seconds(0.1f);
            if (!arms->isUsingWeapons()) arms->drawOrKeepWeapon(true);
            seconds(2.5f);
            ASSERT_TRUE(weapon().carryingWeapon);
            EXPECT_EQ(weapon().getWeaponSystemKeyNumber(), key);
            EXPECT_LT(handsOff(), 0.01f) << "carried";
            aim();
            ASSERT_TRUE(arms->aimingInThirdPerson);
            seconds(0.5f);
            EXPECT_LT(handsOff(), 0.01f) << "aimed";
            EXPECT_LT(angleBetween(gun().weaponSettings.projectilePosition[0]->forward(), arms->mainCameraTransform->forward()), 4)
                    << "the barrel points where one looks";
            arms->inputStartOrStopAimWeapon(false);
            seconds(0.5f);
        }
        arms->drawOrKeepWeapon(false);
        seconds(1.5f);
        EXPECT_FALSE(arms->isUsingWeapons());
        EXPECT_FALSE(weapon().carryingWeapon || weapon().moving);
        for (const auto& hand : weapon().thirdPersonWeaponInfo->handsInfo) EXPECT_EQ(hand->HandIKWeight, 0);
    });
}

TEST_F(armedTests, handsStayOnTheWeaponWhereverTheHeadLooks) {
    makePlayer();
    const auto rig = world().find("player/rig")->get<playerCamera>();
    for (const std::string name : {"Rifle", "Pistol", "Bow"}) {
        arms->changeCurrentWeaponByName(name);
        seconds(0.1f);
        if (!arms->isUsingWeapons()) arms->drawOrKeepWeapon(true);
        seconds(3);
        for (const float pitch : {0.f, -35.f, 35.f}) {
            SCOPED_TRACE(name + " " + toText(pitch));
            rig->lookAngle.y = pitch;
            float most = 0;
            for (int i = 0; i < 200; ++i) frames(1), most = std::max(most, handsOff());
            EXPECT_LT(most, 0.01f);
        }
    }
}

TEST_F(armedTests, whoThrowsAWeaponAwayCanTakeItUpAgain) {
    makePlayer();
    for (const std::string name : {"Rifle", "Pistol"}) {
        SCOPED_TRACE(name);
        if (arms->currentWeaponName != name) arms->setWeaponByName(name);
        draw();
        const int owned = arms->getNumberOfWeaponsAvailable();
        arms->inputPressDownOrReleaseDropWeapon(true);
        arms->inputPressDownOrReleaseDropWeapon(false);
        seconds(2);
        EXPECT_EQ(arms->getNumberOfWeaponsAvailable(), owned - 1);
        EXPECT_FALSE(arms->isUsingWeapons());
        const auto thing = world().find(name == "Rifle" ? "rifle(Clone)" : "pistol(Clone)");
        ASSERT_TRUE(thing);
        EXPECT_LT(std::fabs(thing->transform.position().y), 0.15f) << "on the ground";
        const auto use = thing->getBelow<electronicDevice>();
        use->setCurrentUser(body);
        use->activateDevice();
        seconds(2.5f);
        EXPECT_FALSE(thing);
        EXPECT_EQ(arms->currentWeaponName, name);
        EXPECT_TRUE(weapon().carryingWeapon);
        EXPECT_LT(handsOff(), 0.05f);
        arms->disableCurrentWeapon();
    }
}

/// On a ledge, say.
TEST_F(armedTests, whoTakesAShieldAlongStillDrawsHisRifle) {
    makePlayer("armedPlayer", R"({ "template": "things/shield", "localPosition": [0, 0.3, 1] })");
    tap(keyCode::E), seconds(1);
    tap(keyCode::G), seconds(1.5f);
    EXPECT_TRUE(part<grabbedObjectMeleeAttackSystem>()->carryingShield);
    EXPECT_TRUE(arms->isUsingWeapons());
    const auto hisFriends = build(R"({ "template": "things/shield", "localPosition": [0, 0.3, 1] })");
    seconds(0.5f), tap(keyCode::E), seconds(1);
    EXPECT_TRUE(hisFriends) << "he has one";
}

TEST_F(armedTests, noWeaponComesUpWhileTheHandsAreNeededElsewhere) {
    makePlayer();
    for (const float when : {0.02f, 0.1f, 0.3f}) {
        SCOPED_TRACE(when);
        draw();
        const std::string next = arms->currentWeaponName == "Rifle" ? "Pistol" : "Rifle";
        arms->changeCurrentWeaponByName(next);
        seconds(when);
        arms->checkIfKeepSingleOrDualWeapon();
        seconds(3);
        EXPECT_FALSE(arms->isUsingWeapons());
        arms->checkIfDrawSingleOrDualWeapon();
        seconds(2);
        EXPECT_EQ(arms->currentWeaponName, next);
        EXPECT_TRUE(weapon().carryingWeapon);
    }
}

TEST_F(armedTests, whoAskedToAimWithEmptyHandsCanFire) {
    makePlayer();
    arms->inputStartOrStopAimWeapon(true);
    draw();
    const int rounds = gun().getProjectilesInMagazine();
    arms->inputHoldOrReleaseShootWeapon(true);
    seconds(1);
    arms->inputHoldOrReleaseShootWeapon(false);
    EXPECT_LT(gun().getProjectilesInMagazine(), rounds);
    arms->weaponsModeActive = false;
    arms->drawOrKeepWeapon(true);
    EXPECT_TRUE(arms->isUsingWeapons()) << "what is in hand stays there";
}

TEST_F(armedTests, whoHoldsTheKeyWhileHeDrawsAimsOnceTheWeaponIsThere) {
    for (const bool letsGo : {false, true}) {
        makePlayer();
        arms->inputDrawWeapon();
        frames(5);
        arms->inputStartOrStopAimWeapon(true);
        EXPECT_FALSE(arms->isAimingWeapons());
        if (letsGo) arms->inputStartOrStopAimWeapon(false);
        seconds(1);
        EXPECT_EQ(arms->isAimingWeapons(), !letsGo);
    }
}

TEST_F(armedTests, noFistsGoUpBetweenTwoWeapons) {
    makePlayer();
    draw();
    const std::string before = arms->currentWeaponName;
    arms->inputNextOrPreviousWeaponByButton(true);
    for (int i = 0; i < 60; ++i) {
        frames(1);
        body->get<closeCombatSystem>()->inputAttack("Punches");
    }
    seconds(1);
    EXPECT_NE(arms->currentWeaponName, before);
    EXPECT_TRUE(arms->weaponsModeActive && weapon().carryingWeapon);
}

TEST_F(armedTests, nobodyRisesToAimBeforeHisHandsAreThere) {
    makePlayer();
    const auto who = body->get<playerController>();
    const auto aimBriefly = [&](float time) {
        arms->inputStartOrStopAimWeapon(true), seconds(time);
        arms->inputStartOrStopAimWeapon(false), seconds(1.5f);
    };
    who->inputCrouch();
    seconds(1);
    arms->inputDrawWeapon();
    seconds(0.1f);
    aimBriefly(0.1f);
    EXPECT_TRUE(who->crouching);
    who->inputCrouch();
    seconds(1);
    aimBriefly(1);
    EXPECT_FALSE(who->crouching) << "he stood when he aimed";
}

TEST_F(armedTests, whoRoseForAShotHidesAgain) {
    makePlayer();
    draw();
    const auto who = body->get<playerController>();
    const auto shoot = [&] {
        arms->inputHoldOrReleaseShootWeapon(true), frames(2);
        arms->inputHoldOrReleaseShootWeapon(false), seconds(0.8f);
        EXPECT_FALSE(who->crouching);
    };
    who->inputCrouch();
    seconds(1);
    shoot();
    seconds(2);
    EXPECT_TRUE(who->crouching);
    shoot();
    who->inputCrouch();
    EXPECT_TRUE(who->crouching) << "the weapon is still up";
    seconds(2);
    EXPECT_TRUE(who->crouching);
    EXPECT_TRUE(weapon().carryingWeapon);
}

/// Whatever a player presses, in any order and as fast as he can: afterwards the weapon fires, and the hands hold it.
TEST_F(armedTests, noOrderOfKeysEndsWithAWeaponThatDoesNotFire) {
    makePlayer();
    std::mt19937 dice(7);
    const std::function<void()> keys[] = {[&] { arms->inputDrawWeapon(); }, [&] { arms->inputReloadWeapon(); },
            [&] { arms->inputStartOrStopAimWeapon(true); }, [&] { arms->inputStartOrStopAimWeapon(false); },
            [&] { arms->inputHoldOrReleaseShootWeapon(true); }, [&] { arms->inputHoldOrReleaseShootWeapon(false); },
            [&] { arms->inputNextOrPreviousWeaponByButton(true); }, [&] { arms->changeCurrentWeaponByNameCheckingIfReady("Rifle"); },
            [&] { arms->changeCurrentWeaponByNameCheckingIfReady("Pistol"); }, [&] { body->get<playerController>()->inputCrouch(); },
            [&] { body->get<playerController>()->inputJump(); }, [&] { arms->playerCameraManager->inputChangeCameraView(); },
            [&] { body->setActive(false), frames(2), body->setActive(true); },
            [&] { arms->setWeaponsModeActive(false), frames(3), arms->setWeaponsModeActive(true); },
            [&] {
                body->get<playerController>()->setUsingDeviceState(true), frames(4),
                        body->get<playerController>()->setUsingDeviceState(false);
            },
            [&] { arms->checkIfKeepSingleOrDualWeapon(); }, [&] { arms->checkIfDrawSingleOrDualWeapon(); },
            [&] { arms->checkIfDisableCurrentWeapon(); }};
    for (int round = 0; round < 60; ++round) {
        SCOPED_TRACE(round);
        std::string order;
        for (int i = 0; i < 25; ++i) {
            const std::size_t key = dice() % std::size(keys);
            order += std::to_string(key) + " ";
            keys[key]();
            frames(static_cast<int>(dice() % 12));
        }
        SCOPED_TRACE(order);
        arms->inputStartOrStopAimWeapon(false);
        arms->inputHoldOrReleaseShootWeapon(false);
        if (body->get<playerController>()->crouching) body->get<playerController>()->crouch();
        seconds(3);
        if (!arms->isUsingWeapons()) arms->inputDrawWeapon();
        seconds(2);
        ASSERT_TRUE(weapon().carryingWeapon);
        ASSERT_EQ(std::count_if(arms->weaponsList.begin(), arms->weaponsList.end(),
                          [](const auto& w) { return w->carryingWeapon || w->moving; }),
                1);
        gun().getAndUpdateAmmo(100);
        gun().manualReload();
        seconds(2);
        const int rounds = gun().getProjectilesInMagazine();
        aim();
        arms->inputHoldOrReleaseShootWeapon(true);
        seconds(0.3f);
        arms->inputHoldOrReleaseShootWeapon(false);
        ASSERT_LT(gun().getProjectilesInMagazine(), rounds);
        if (arms->isThirdPersonView) ASSERT_LT(handsOff(), 0.01f);
        arms->inputStartOrStopAimWeapon(false);
        seconds(0.5f);
    }
}

TEST_F(armedTests, aWeaponGivesBackOnlyItsOwnWalkingSpeed) {
    makePlayer();
    const auto walker = body->get<playerController>();
    walker->increaseWalkSpeedEnabled = true;
    walker->increaseWalkSpeedValue = 0.5f;
    walker->inputSetIncreaseMovementSpeedState(true);
    draw();
    EXPECT_EQ(walker->walkSpeed, 0.5f);
    walker->inputSetIncreaseMovementSpeedState(true);
    EXPECT_EQ(walker->walkSpeed, 1);
    weapon().thirdPersonWeaponInfo->useNewAimSpeed = true;
    weapon().thirdPersonWeaponInfo->newAimSpeed = 0.3f;
    aim();
    EXPECT_EQ(walker->walkSpeed, 0.3f);
    arms->inputStartOrStopAimWeapon(false);
    seconds(0.5f);
    EXPECT_EQ(walker->walkSpeed, 1);

    const auto& how = weapon().thirdPersonWeaponInfo;  // put away during a slow walk, it leaves that
    how->useNewCarrySpeed = true;
    how->newCarrySpeed = 0.7f;
    for (int i = 0; i < 2; ++i) arms->inputDrawWeapon(), seconds(2);
    EXPECT_EQ(walker->walkSpeed, 0.7f);
    walker->inputSetIncreaseMovementSpeedState(true);
    arms->inputDrawWeapon();
    seconds(2);
    EXPECT_EQ(walker->walkSpeed, 0.5f);
    arms->inputDrawWeapon();
    seconds(2);
    EXPECT_EQ(walker->walkSpeed, 0.5f);
    walker->inputSetIncreaseMovementSpeedState(true);
    EXPECT_EQ(walker->walkSpeed, 0.7f);
}
