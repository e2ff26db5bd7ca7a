#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerShieldSystem.h"
#include "abilities/hook/grapplingHookSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/drainStatSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "tests/support/playerScene.h"
#include <functional>
#include <set>

/// What powers are for in the playground, played by a player's hands.
class placeOfPowers : public playerScene {
protected:
    void standAt(vector3 place) {
        makePlayer("character", R"({ "name": "place", "template": "playground/powers" }, { "template": "slowMotion" })");
        body->transform.setPose(place, rotation::fromEuler(0, 180, 0));
        seconds(0.5f);
        eye = part<playerCamera>()->getCameraTransform();
    }

    void aimPower(vector3 from, keyCode digit) {
        standAt(from);
        part<playerStatesManager>()->setPlayerModeByName("Powers");
        seconds(0.3f);
        tap(digit);
        hands.press(keyCode::Mouse1);
        seconds(0.5f);
    }

    void lookAt(vector3 point) {
        for (int i = 0; i < 60; ++i) {
            const vector3 seen = normalized(eye->pointToLocal(point));
            const float side = seen.z > 0.3f ? seen.x / seen.z : signOf(seen.x), height = seen.z > 0.3f ? seen.y / seen.z : 0;
            hands.moveMouse({clamp(side * 100, -30, 30), clamp(height * 100, -30, 30)});
            frames(1);
        }
    }

    static vector3 placeOf(const char* path) { return world().find(std::string("place/") + path)->transform.position(); }

    ref<transform> eye;
};

TEST_F(placeOfPowers, theHookLeadsOnToTheTower) {
    standAt({-5.9f, 0.05f, 2});
    lookAt(placeOf("tower/low"));
    tap(keyCode::Mouse2);
    hold({keyCode::W}, 1.5f);
    EXPECT_GT(body->transform.position().y, 5.9f);
}

TEST_F(placeOfPowers, strengthCanBeTakenFromWhereOneComesIn) {
    standAt({4.4f, 0.05f, 5.6f});
    ASSERT_TRUE(part<playerAbilitiesSystem>()->chooseToUse("Drain"));
    lookAt(placeOf("pupils/strong") + vector3::up * 1.2f);
    tap(keyCode::B);
    EXPECT_TRUE(part<drainStatSystem>()->drainActive);
}

/// Nobody has sights for it.
TEST_F(placeOfPowers, strengthIsTakenFromWhoeverStandsNextToWhereOneLooks) {
    standAt({4.4f, 0.05f, 5.6f});
    ASSERT_TRUE(part<playerAbilitiesSystem>()->chooseToUse("Drain"));
    const auto takesBeside = [&](float side) {
        lookAt(placeOf("pupils/strong") + vector3(side, 1.2f, 0));
        tap(keyCode::B);
        return part<drainStatSystem>()->drainActive;
    };
    EXPECT_FALSE(takesBeside(-2.5f));
    EXPECT_TRUE(takesBeside(-0.8f));
}

TEST_F(placeOfPowers, whoStrikesAPupilDownFromAboveLearnsFromIt) {
    standAt({4.4f, 0.05f, 0});
    ASSERT_TRUE(part<playerAbilitiesSystem>()->chooseToUse("Plunge"));
    const vector3 over = placeOf("pupils/a") + vector3(0.9f, 3, 0);
    for (int i = 0; i < 3; ++i) {
        body->transform.setPosition(over);
        frames(2);
        tap(keyCode::B);
        seconds(2.3f);
    }
    EXPECT_GE(part<playerExperienceSystem>()->totalExperienceAmount, 35);
}

TEST_F(placeOfPowers, whatLiesInTheRoomFallsAside) {
    standAt({-4.1f, 0.05f, 5});
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    tap(keyCode::Alpha6);
    hands.press(keyCode::Mouse1);
    lookAt(placeOf("room/left") + vector3(-0.05f, 0.3f, 0.6f));
    const float before = placeOf("room/yellow").x;
    tap(keyCode::Mouse0);
    seconds(1);
    EXPECT_GT(placeOf("room/yellow").x, before + 0.4f);
}

/// The ground is close behind him, and the wall's end close ahead.
TEST_F(placeOfPowers, whoFallsToTheRoomsWallSeesItAndWalksOnOverIt) {
    standAt({-0.3f, 0.05f, 1});
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    tap(keyCode::Alpha6);
    lookAt(placeOf("room/left"));
    tap(keyCode::R);
    seconds(2);
    ASSERT_LT(angleBetween(body->transform.up(), vector3::right), 1);
    EXPECT_LT(angleBetween(eye->forward(), -body->transform.up()), 75);
    hold({keyCode::W}, 1.5f);
    EXPECT_TRUE(body->get<playerController>()->isPlayerOnGround());
    EXPECT_LT(distance(body->transform.position(), placeOf("room/roof")), 3);
}

TEST_F(placeOfPowers, aTargetStandsOnTheGroundWhereOneStood) {
    standAt({-1.5f, 0.05f, 0.5f});
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    tap(keyCode::Alpha5);
    lookAt(placeOf("targets/a") + vector3::up);
    tap(keyCode::Mouse0);
    seconds(0.5f);
    EXPECT_GT(placeOf("targets/a").z, 0);
    EXPECT_NEAR(placeOf("targets/a").y, 0, 0.05f);
}

/// His body turns there only afterwards.
TEST_F(placeOfPowers, aPushThrowsWhatHeLooksAtFromTheHip) {
    makePlayer("character", R"({ "name": "crate", "localPosition": [0.5, 0.5, -2.5], "boxCollider": {}, "rigidBody": { "mass": 3 } })");
    seconds(0.5f);
    eye = part<playerCamera>()->getCameraTransform();
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    tap(keyCode::Alpha3);
    lookAt(world().find("crate")->transform.position());
    tap(keyCode::Mouse0);
    seconds(0.5f);
    EXPECT_LT(world().find("crate")->transform.position().z, -4);
}

TEST_F(placeOfPowers, aCrateFliesToTheTargetThatItIsJoinedWith) {
    aimPower({-2.4f, 0.05f, -1}, keyCode::Alpha4);
    const float before = distance(placeOf("tower/crateB"), placeOf("targets/a"));
    for (const char* path : {"tower/crateB", "targets/a"}) {
        lookAt(placeOf(path) + vector3::up * (path == std::string("targets/a") ? 1.2f : 0));
        tap(keyCode::Mouse0);
        seconds(0.3f);
    }
    seconds(1);
    EXPECT_LT(distance(placeOf("tower/crateB"), placeOf("targets/a")), before - 0.5f);
}

TEST_F(placeOfPowers, theTowersLeverIsPulledFromWhereTheBoardIsRead) {
    aimPower({-1.8f, 0.05f, -1}, keyCode::Alpha7);
    lookAt(placeOf("tower/lever"));
    tap(keyCode::Mouse0);
    seconds(1);
    EXPECT_TRUE(world().find("place/tower/lamp")->isActiveInScene());
}

TEST_F(placeOfPowers, eyesCutTheMat) {
    aimPower({-2.2f, 0.05f, -1.3f}, keyCode::Alpha8);
    const auto mat = world().find("place/targets/toCut/thickMat");
    const vector3 middle = mat->transform.position() + vector3::up * 0.3f;
    lookAt(middle + vector3(0, 0, 1));
    hands.press(keyCode::Mouse0);
    lookAt(middle - vector3(0, 0, 1));
    EXPECT_FALSE(mat->isActiveInScene());
}

TEST_F(placeOfPowers, everyPowerThatHeHasIsReachedByDigitAndByNext) {
    aimPower({-2.2f, 0.05f, -1}, keyCode::Alpha9);
    EXPECT_EQ(part<otherPowers>()->currentPowerName, "Orb");
    std::set<std::string> met;
    for (int i = 0; i < part<otherPowers>()->getNumberOfPowersAvailable(); ++i)
        tap(keyCode::Y), met.insert(part<otherPowers>()->currentPowerName);
    EXPECT_EQ(static_cast<int>(met.size()), part<otherPowers>()->getNumberOfPowersAvailable());
}

TEST_F(placeOfPowers, digitsChoosePowersWhileTheyAreUsed) {
    standAt({-4.1f, 0.05f, 5});
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    for (const keyCode digit : {keyCode::Alpha2, keyCode::Alpha1}) tap(digit), seconds(0.5f);
    EXPECT_TRUE(part<otherPowers>()->isPowersModeActive() && part<otherPowers>()->currentPowerName == "Bolt");
    EXPECT_FALSE(part<playerController>()->isPlayerUsingWeapons());
}

/// On the rope, on a wall, with the shield up, with a power aimed.
TEST_F(placeOfPowers, whoDiesOfThemStandsAgainAndAllWorks) {
    const std::function<void()> acts[] = {[&] { tap(keyCode::Mouse2), seconds(0.2f); },
            [&] {
                for (int i = 0; i < 250 && body->transform.position().y < 2.5f; ++i)
                    hands.press(keyCode::W), hands.press(keyCode::LeftShift), frames(1);
            },
            [&] { part<playerAbilitiesSystem>()->chooseToUse("Shield"), tap(keyCode::B); },
            [&] { hands.press(keyCode::Mouse1), seconds(0.5f); }};
    for (const auto& act : acts) {
        SCOPED_TRACE(&act - acts);
        world().clear(true);
        makePlayer("character",
                R"({ "name": "wall", "localPosition": [0, 10, 9], "boxCollider": { "size": [20, 20, 1] } }, { "template": "slowMotion" })");
        seconds(0.5f);
        part<playerStatesManager>()->setPlayerModeByName("Powers");
        seconds(0.3f);
        act();
        part<health>()->killByButton();
        seconds(1);
        for (const keyCode key : {keyCode::W, keyCode::LeftShift, keyCode::Mouse1}) hands.release(key);
        const auto its = part<otherPowers>();
        EXPECT_FALSE(part<grapplingHookSystem>()->grapplingHookActive || its->wallWalk || part<playerShieldSystem>()->shieldActive
                || its->isAimingPower());
        part<health>()->resurrect();
        seconds(7);
        EXPECT_GT(body->transform.up().y, 0.99f);
        EXPECT_TRUE(part<playerController>()->isPlayerOnGround() && part<playerController>()->canPlayerMove());
        part<playerStatesManager>()->setPlayerModeByName("Powers");
        hands.press(keyCode::Mouse1), seconds(0.5f);
        EXPECT_TRUE(its->isAimingPower());
        hands.release(keyCode::Mouse1), seconds(0.5f);
        part<playerAbilitiesSystem>()->chooseToUse("Shield"), tap(keyCode::B);
        EXPECT_TRUE(part<playerShieldSystem>()->shieldActive);
        body->transform.setPose({0, 0.05f, 0}, {});  // away from the wall
        seconds(0.5f);
        tap(keyCode::Mouse2);
        EXPECT_TRUE(part<grapplingHookSystem>()->grapplingHookActive);
    }
}
