#include "abilities/abilities/airAttackToLandSystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/abilities/playerTeleportSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "tests/support/playerScene.h"
#include <functional>

class teleports : public playerScene {
protected:
    ref<playerTeleportSystem> its;

    void begin() {
        makePlayer("character",
                R"({ "name": "wall", "localPosition": [0, 4, 20], "boxCollider": { "size": [20, 8, 1] } }, { "template": "slowMotion" })");
        seconds(0.5f);
        its = part<playerTeleportSystem>();
    }

    vector3 place() const { return body->transform.position(); }
};

TEST_F(teleports, carryThereInTheSameTimeAtAnyRate) {
    atAllRates([&] {
        begin();
        its->teleportPlayer(&body->transform, {0, 3, 15}, false, false, 0, 0, 10, false, false, false, false, 0);
        seconds(0.75f);
        EXPECT_NEAR(place().z, 7.4f, 0.5f);
        EXPECT_TRUE(its->teleportInProcess && !part<playerController>()->canPlayerMove());
        seconds(1);
        EXPECT_TRUE(!its->teleportInProcess && part<playerController>()->canPlayerMove());
        EXPECT_NEAR(place().z, 15, 0.3f);
    });
}

TEST_F(teleports, aTapDoesNothingAndAHoldGoesWhereOneLooks) {
    begin();
    hold({keyCode::B}, 0.06f);
    seconds(0.5f);
    EXPECT_NEAR(place().z, 0, 0.1f);
    hold({keyCode::B}, 0.4f);
    seconds(1.5f);
    EXPECT_GT(place().z, 3);
    EXPECT_TRUE(gameTime().scale == 1 && !its->teleportMark->isActive());
}

/// He fell out of the world.
TEST_F(teleports, atTheFootOfABoulderEndOnTheFloor) {
    makePlayer("character",
            R"({ "name": "boulder", "localPosition": [0, 2.5, 12], "sphereCollider": { "radius": 2.5 } }, { "name": "behindHim", "localPosition": [0, 5, -0.6], "boxCollider": { "size": [20, 10, 0.3] } })");
    seconds(0.5f);
    hold({keyCode::B}, 0.4f), seconds(2);
    EXPECT_GT(place().z, 8);
    EXPECT_NEAR(place().y, 0, 0.2f);
}

/// He stood wedged there, and could neither walk nor jump.
TEST_F(teleports, belowATableEndInACrouch) {
    makePlayer("character", R"({ "name": "table", "localPosition": [0, 1.45, 5.2], "boxCollider": { "size": [5, 0.3, 5] } })");
    seconds(0.5f);
    hands.moveMouse({0, -60}), seconds(0.5f);
    hold({keyCode::B}, 0.5f), seconds(2);
    ASSERT_GT(place().z, 4);
    hold({keyCode::S}, 1.5f);
    EXPECT_LT(place().z, 3);
}

/// He was pushed through the roof.
TEST_F(teleports, leadNobodyBetweenAShelfAndTheCeiling) {
    begin();
    build(R"([ { "localPosition": [0, 2.9, 14], "boxCollider": { "size": [10, 0.2, 8] } }, { "localPosition": [0, 3.85, 14], "boxCollider": { "size": [10, 0.2, 8] } } ])");
    its->teleportPlayer(&body->transform, {0, 3.4f, 14}, true, false, 0, 0, 10, false, false, false, false, 0);
    seconds(2);
    EXPECT_TRUE(place().z > 7 && place().z < 10) << place().y << " " << place().z;
}

TEST_F(teleports, whoStillWalksWhenHePressesGoesWhereHeLooks) {
    begin();
    hands.press(keyCode::W), seconds(0.2f);
    hands.press(keyCode::B), seconds(0.1f);
    hands.release(keyCode::W), seconds(0.4f);
    hands.release(keyCode::B), seconds(1.5f);
    EXPECT_GT(place().z, 3);
}

TEST_F(teleports, carryWhoFloatsToo) {
    begin();
    part<gravitySystem>()->setZeroGravityModeOnState(true);
    hold({keyCode::B}, 0.4f);
    seconds(1.5f);
    EXPECT_GT(place().z, 3);
}

/// He hung in the air where they had brought him, and no key to walk did anything.
TEST_F(teleports, andPlungesBringWhoHoversToTheGround) {
    for (const char* ability : {"Teleport", "Plunge"}) {
        SCOPED_TRACE(ability);
        world().clear(true);
        begin();
        ASSERT_TRUE(part<playerAbilitiesSystem>()->chooseToUse(ability));
        tap(keyCode::F), seconds(1);
        hold({keyCode::B}, 0.4f), seconds(3);
        EXPECT_TRUE(body->get<playerController>()->isPlayerOnGround());
    }
}

TEST_F(teleports, showWhetherThereIsAnythingToLeapTo) {
    begin();
    its->useTeleportIfSurfaceNotFound = false;
    for (const bool isThere : {false, true}) {  // from the same place
        part<playerController>()->playerCameraManager->setLookAngleValue({0, isThere ? 0.f : -60.f});
        seconds(0.2f);
        hands.press(keyCode::B), seconds(0.3f);
        EXPECT_EQ(its->teleportMark->isActive(), isThere);
        EXPECT_EQ(its->nowhereMark->isActive(), !isThere);
        hands.release(keyCode::B), seconds(1);
        EXPECT_FALSE(its->teleportMark->isActive() || its->nowhereMark->isActive());
    }
}

/// The view past his shoulder begins inside it.
TEST_F(teleports, leadNobodyThroughAWallBesideHim) {
    begin();
    build(R"({ "localPosition": [0.8, 4, 0.22], "localRotation": [0, -15, 0], "boxCollider": { "size": [1, 8, 20] } })");
    hold({keyCode::B}, 0.5f);
    seconds(1.5f);
    EXPECT_LT(place().z, 2);
}

TEST_F(teleports, leadNobodyOutOfTheWorld) {
    begin();
    build(R"({ "layer": "Obstacle", "localPosition": [0, 4, 5], "boxCollider": { "size": [20, 8, 0.2] } })");
    hold({keyCode::B}, 0.5f);
    seconds(1.5f);
    EXPECT_LT(place().z, 5);
}

TEST_F(teleports, leaveRoomForTheHead) {
    begin();
    build(R"({ "localPosition": [0, 2.3, 12], "boxCollider": { "size": [10, 0.2, 15] } })");
    part<playerCamera>()->lookAngle.y = 0, seconds(0.2f);
    hold({keyCode::B}, 0.5f);
    seconds(1.5f);
    EXPECT_TRUE(place().z > 15 && place().y < 0.5f) << place().y << " " << place().z;
}

TEST_F(teleports, whoeverCutsItOffGetsTheBodyBack) {
    for (const bool aims : {true, false}) {
        world().clear(true);
        begin();
        part<playerController>()->activateJump();
        seconds(0.3f);
        hands.press(keyCode::B);
        seconds(0.4f);
        if (!aims) hands.release(keyCode::B), frames(3);
        ASSERT_TRUE(aims ? its->teleportCanBeExecuted : its->teleportInProcess);
        const float height = place().y;
        part<playerStatesManager>()->letGoOfEverything();
        seconds(1.5f);
        hands.release(keyCode::B);
        seconds(0.3f);
        EXPECT_LT(place().y, height - 0.2f) << "it falls";
        EXPECT_TRUE(part<playerController>()->canPlayerMove() && gameTime().scale == 1 && !its->teleportInProcess
                && !its->searchingForTeleport);
    }
}

TEST_F(teleports, aNewMoverEndsTheOlderOne) {
    begin();
    body->transform.setPosition({0, 20, 0});
    const auto plunge = part<airAttackToLandSystem>();
    frames(3);
    plunge->activateAirAttackToLand();
    frames(5);
    EXPECT_TRUE(plunge->attackLandingInProcess);
    its->teleportPlayer(&body->transform, {0, 20, 15}, false, false, 0, 0, 10, false, false, false, false, 0);
    EXPECT_FALSE(plunge->attackLandingInProcess);
    plunge->activateAirAttackToLand();
    EXPECT_FALSE(its->teleportInProcess);
    seconds(3);
    EXPECT_TRUE(!plunge->attackLandingInProcess && part<playerController>()->isPlayerOnGround());
}

TEST_F(teleports, aPlungeIsAsFastAtAnyRate) {
    atAllRates([&] {
        begin();
        body->transform.setPosition({0, 60, 0});
        frames(3);
        part<airAttackToLandSystem>()->activateAirAttackToLand();
        seconds(0.8f);
        EXPECT_NEAR(place().y, 38, 6);
    });
}

TEST_F(teleports, aPlungeEndsWhereNothingIsBelowAndNobodyFalls) {
    begin();
    part<gravitySystem>()->setZeroGravityModeOnState(true);
    body->transform.setPosition({0, -20, 0});
    frames(3);
    part<airAttackToLandSystem>()->activateAirAttackToLand();
    seconds(1);
    EXPECT_FALSE(part<airAttackToLandSystem>()->attackLandingInProcess);
    EXPECT_GT(place().y, -25);
}

TEST_F(teleports, whoLooksAtTheSignGetsOverTheGap) {
    for (const bool firstPerson : {false, true}) {
        world().clear(true);
        makePlayer("character",
                R"({ "template": "playground/powers/gap", "localPosition": [0, 0, 3.4], "localRotation": [0, 180, 0] }, { "template": "slowMotion" })");
        body->transform.setPosition({0, 2.05, 0.6});
        if (firstPerson) part<playerCamera>()->changeCameraToThirdOrFirstView(true);
        seconds(1);
        const vector3 way = world().find("gap/arrow")->transform.position() - part<playerTeleportSystem>()->mainCameraTransform->position();
        part<playerCamera>()->lookAngle.y = std::atan2(-way.y, way.z) * radiansToDegrees;
        seconds(0.5f);
        hold({keyCode::B}, 0.5f);
        seconds(2);
        EXPECT_TRUE(place().z > 7 && place().y > 1.9f) << firstPerson << " " << place().y << " " << place().z;
    }
}

/// Nobody is left in slow motion, and nobody leaps by himself later.
TEST_F(teleports, aHeldKeyEndsWhateverBecomesOfIt) {
    const auto endsByTime = [&](bool abilityInfo::*how) {
        its->useTimeLimit = its.get()->*how = true;
        its->timeLimit = 0.2f;
        its->activateTimeLimit(), seconds(2), hands.release(keyCode::Keypad8);
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
            {"its time is over, which lets the key go", [&] { endsByTime(&abilityInfo::callInputToDeactivateAbilityOnTimeLimit); }},
            {"its time is over, which forgets the key",
                    [&] { endsByTime(&abilityInfo::resetAbilityCurrentlyActiveFromPressStateOnTimeLimit); }},
            {"another key is pressed meanwhile", [&] { tap(keyCode::B), frames(2), hands.release(keyCode::Keypad8); }},
            {"the player goes over to somebody else",
                    [&] {
                        body->broadcast("setUsedByAIState", true), hands.release(keyCode::Keypad8), seconds(0.2f),
                                body->broadcast("setUsedByAIState", false);
                    }},
            {"it was on the screen, and is hidden", [&] {
                 hands.release(keyCode::Keypad8), seconds(2);
                 hands.setTouchPlatform(true);
                 part<playerAbilitiesUISystem>()->inputTouchPressDown(0), seconds(0.4f);
                 ASSERT_TRUE(its->teleportCanBeExecuted);
                 part<playerAbilitiesUISystem>()->dpadPanel->setActive(false);
             }}};
    for (const auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        world().clear(true);
        begin();
        hands.press(keyCode::Keypad8), seconds(0.4f);
        ASSERT_TRUE(its->teleportCanBeExecuted);
        happens();
        seconds(2);
        EXPECT_TRUE(gameTime().scale == 1 && !its->searchingForTeleport && !its->teleportInProcess
                && !part<playerAbilitiesSystem>()->abilityInputInUse);
        EXPECT_EQ(part<playerAbilitiesUISystem>()->currentAbilityPressedIndex, -1);
    }
}

/// As thrown blades fetch their owner.
TEST_F(teleports, whoLeavesAFlightIsPushedWhereItWent) {
    begin();
    its->stopTeleportIfMoving = its->addForceIfTeleportStops = true;
    its->forceIfTeleportStops = 8;
    body->transform.setPosition({0, 0, 10});
    frames(3);
    its->teleportPlayer(&body->transform, {0, 3, 40}, false, false, 0, 0, 10, false, false, false, false, 0);
    seconds(0.5f);
    const float there = place().z;
    hold({keyCode::D}, 0.1f);
    seconds(0.2f);
    EXPECT_FALSE(its->teleportInProcess);
    EXPECT_GT(place().z, there);
}
