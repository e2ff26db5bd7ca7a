#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/puzzles/waypointPlayerPathSystem.h"
#include "platform/physics/rigidBody.h"
#include "save/saveGameSystem.h"
#include "tests/save/playedWays.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/missions/objectiveEventSystem.h"
#include <functional>

/// The playground, left and entered again wherever one was and whatever one did.
class goingOnFromAnywhere : public playedWays {
protected:
    void put(vector3 place, vector3 angles = {}, int number = 1) {
        gameManager::teleport(player("body", number), place, rotation::fromEuler(angles));
    }
};

TEST_F(goingOnFromAnywhere, runsOnWhereItRanAgainstTime) {
    enter("playground");
    const auto feet = [] { return world().find("yard/village/tasks/board/feet")->get<objectiveEventSystem>(); };
    const auto course = [] { return world().find("yard/village/tasks/course")->get<waypointPlayerPathSystem>(); };
    feet()->startObjective();
    EXPECT_TRUE(course()->pathActive);
    goHomeAndContinue();
    EXPECT_TRUE(feet()->isObjectiveInProcess() && course()->pathActive);
    for (const auto& ring : std::vector(course()->wayPoints)) {
        player()->transform.setPosition(ring->point->position());
        frames(10);
        EXPECT_TRUE(ring->reached);
    }
    EXPECT_TRUE(feet()->isObjectiveComplete());
}

TEST_F(goingOnFromAnywhere, standsWhereOneStoodOnAnySurface) {
    enter("playground");
    const auto body = player();
    const vector3 planet = world().find("yard/planet")->transform.position();
    const float radius = 3;
    gameManager::teleport(body, planet - vector3::up * (radius + 0.2f), rotation::fromEuler(vector3{180, 0, 0}));
    seconds(1);
    const vector3 place = body->transform.position(), up = body->transform.up();
    ASSERT_LT(up.y, -0.9f) << "head down";
    goHomeAndContinue();
    EXPECT_LT(distance(player()->transform.position(), place), 0.4f);
    EXPECT_GT(dot(player()->transform.up(), up), 0.95f);
    EXPECT_FALSE(player()->get<gravitySystem>()->isUsingRegularGravity()) << "the key leads back to the ground";
}

TEST_F(goingOnFromAnywhere, whateverOneWasDoing) {
    enter("playground");
    const vector3 start = player()->transform.position();

    const struct {
        const char* what;
        std::function<void()> begin;
        vector3 place;
    } cases[] = {
            {"looks into the pockets", [&] { hands.tap(keyCode::I); }, start},
            {"reloads",
                    [&] {
                        his<playerWeaponsManager>()->drawOrKeepWeapon(true), seconds(1.5f),
                                his<playerWeaponsManager>()->currentWeaponSystem->useAmmo(5), hands.tap(keyCode::R);
                    },
                    start},
            {"jumps", [&] { hands.tap(keyCode::Space); }, start},
            {"falls into the depths",
                    [&] {
                        seconds(1.2f), player()->transform.setPosition({300, -40, 300});
                    },
                    start},
            {"sits in a car on a slope",
                    [&] {
                        const ref<sceneObject> car = world().find("yard/roads/car/body");
                        car->get<rigidBody>()->setKinematic(true);
                        car->transform.setPose(start + vector3::up * 0.7f, rotation::fromEuler(0, 0, 20));
                        player()->get<usingDevicesSystem>()->useCurrentDevice(car);
                        seconds(1.5f);
                        ASSERT_TRUE(his<saveGameSystem>()->mainPlayerController->isPlayerDriving());
                    },
                    start},
            {"turns to a wall", [&] { player()->get<gravitySystem>()->changeGravityDirectionDirectly(vector3::right, false); }, start},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        c.begin();
        frames(10);
        goHomeAndContinue();
        const auto body = player()->get<playerController>();
        transform& his = body->object().transform;  // while he turns he hangs elsewhere
        EXPECT_LT(distance(his.position(), c.place), 2);
        seconds(0.5f);
        EXPECT_GT(his.up().y, 0.99f);
        EXPECT_TRUE(body->isPlayerOnGround() && body->canPlayerMove() && !body->playerMenuActive && gameTime().scale == 1);
        his.setPosition(start);
        seconds(0.5f);
    }
}

TEST_F(goingOnFromAnywhere, onFirmGround) {
    const struct {
        const char* what;
        std::function<void()> begin;
    } cases[] = {
            {"flies",
                    [&] {
                        const ref<sceneObject> bike = world().copy(templateNamed("vehicles/flyer"), vector3{0, 25, -20});
                        bike->getBelow<rigidBody>()->setKinematic(true);
                        seconds(0.3f);
                        bike->getBelow<IKDrivingSystem>()->setDriverExternally(player());
                        seconds(1.5f);
                        ASSERT_TRUE(his<saveGameSystem>()->mainPlayerController->isPlayerDriving());
                    }},
            {"rides on a lift",
                    [&] {
                        const auto lift = world().find("yard/lift");
                        gameManager::teleport(player(), lift->transform.position() + vector3{0, 2.3f, 0}, {});
                        seconds(2);
                        ASSERT_TRUE(his<saveGameSystem>()->mainPlayerController->isPlayerOnGround());
                    }},
            {"falls for ever",
                    [&] {
                        player()->transform.setPosition({300, -40, 300}), seconds(0.5f);
                    }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        gameManager::forgetHandOff();
        enter("playground");
        seconds(1.5f);
        const vector3 stood = player()->transform.position();
        c.begin();
        saveAndLoad();
        seconds(1);
        EXPECT_LT(distance(player()->transform.position(), stood), 0.3f);
        EXPECT_EQ(player()->get<health>()->healthAmount, 100);
    }
}

/// A ring that he has flown through has saved where one goes on; the menu by which he goes home doesn't take that back.
TEST_F(goingOnFromAnywhere, noFurtherBackThanTheLastRing) {
    enter("playground");
    seconds(1.5f);
    const ref<sceneObject> bike = world().copy(templateNamed("vehicles/flyer"), vector3{0, 25, -20});
    bike->getBelow<rigidBody>()->setKinematic(true);
    seconds(0.3f);
    bike->getBelow<IKDrivingSystem>()->setDriverExternally(player());
    seconds(1.5f);
    const vector3 pier{3, 0.05f, -14};
    ASSERT_TRUE(his<saveGameSystem>()->saveGameCheckpoint(&build(R"({ "localPosition": [3, 0.05, -14] })")->transform, 1, 1, true, false));
    goHomeAndContinue();
    seconds(1);
    EXPECT_LT(distance(player()->transform.position(), pier), 0.5f);
}

TEST_F(goingOnFromAnywhere, hasHisFriendOnTheTowerToo) {
    enter("arenaForTwo");
    seconds(1);
    put({5.6f, 26.05f, 108}), put({4, 26.05f, 108}, {}, 2);
    seconds(1.5f);
    ASSERT_NEAR(player("body", 2)->transform.position().y, 26, 0.1f);
    goHomeAndContinue();
    seconds(3);
    EXPECT_NEAR(player("body", 1)->transform.position().y, 26, 0.1f);
    EXPECT_NEAR(player("body", 2)->transform.position().y, 26, 0.1f);
}

TEST_F(goingOnFromAnywhere, hasHisFriendOnThisSideOfTheGround) {
    enter("gardenForTwo");
    seconds(1);
    put({-17, 1, 3.7f}, {0, 0, 270});  // on his way to the hedge, with the ground to his right
    frames(2);
    goHomeAndContinue();
    seconds(1);
    for (const int number : {1, 2}) EXPECT_GT(player("body", number)->transform.position().y, -0.1f) << number;
}

/// He stood where he had last stood, and saw all of it lying on its side.
TEST_F(goingOnFromAnywhere, seesUprightWhereHeStands) {
    enter("playground");
    seconds(2);
    put(player()->transform.position() + vector3::up * 3, {0, 0, 90});  // in a leap at a wall
    frames(2);
    goHomeAndContinue();
    ASSERT_GT(player()->transform.up().y, 0.99f);
    EXPECT_GT(player("rig")->transform.up().y, 0.99f);
}

TEST_F(goingOnFromAnywhere, canWalkOnUnderALowRoof) {
    enter("playground");
    const vector3 tunnel = world().find("yard/course/tunnel")->transform.position();
    put(tunnel + vector3{0, 0.05f, 2}, {0, 180, 0});
    seconds(0.5f);
    hands.tap(keyCode::C), seconds(1);
    hands.press(keyCode::W);
    for (int i = 0; i < 300 && player()->transform.position().z > tunnel.z - 3; ++i) frames(1);
    hands.release(keyCode::W), seconds(1);
    ASSERT_TRUE(player()->get<playerController>()->isCrouching());
    goHomeAndContinue();
    const vector3 before = player()->transform.position();
    EXPECT_NEAR(before.y, tunnel.y, 0.05f) << "not in the floor";
    hands.press(keyCode::W), seconds(2), hands.release(keyCode::W);
    EXPECT_GT(distance(player()->transform.position(), before), 1);
}
