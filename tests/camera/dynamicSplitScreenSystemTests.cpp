#include "camera/dynamicSplitScreenSystem.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/support/testScene.h"

class splitScreenTest : public testScene {
protected:
    splitScreenTest() {
        build(R"([ { "name": "one", "playerComponentsManager": { "mainPlayerCamera": "rig" }, "children": [ { "name": "rig", "playerCamera": { "mainCamera": "." }, "camera": {} } ] },
                   { "name": "two", "playerComponentsManager": { "mainPlayerCamera": "rig" }, "children": [ { "name": "rig", "playerCamera": { "mainCamera": "." }, "camera": { "enabled": false } } ] },
                   { "name": "screen", "dynamicSplitScreenSystem": { "usingTopDownView": true, "splitter": "divider", "secondPlayerCameraCullingMask": "all" },
                     "children": [ { "name": "divider", "active": false, "meshRenderer": {} } ] } ])");
        split = world().first<dynamicSplitScreenSystem>();
        share("one", "two");
    }

    void share(const char* first, const char* second) {
        split->setDynamicSplitScreenActiveState(true, world().find(first), world().find(second), false);
    }

    void standAt(vector3 first, vector3 second) {
        split->player1->setPosition(first);
        split->player2->setPosition(second);
        frames(50);
    }

    ref<dynamicSplitScreenSystem> split;
};

/// Each half of the screen shows its player on the side where the other one is.
TEST_F(splitScreenTest, splitsWhenThePlayersPart) {
    EXPECT_EQ(logged().back().text, "Setting dynamic split camera state as True");
    standAt({0, 0, 0}, {4, 0, 0});
    EXPECT_FALSE(split->splitter->isActive() || split->camera2->isEnabled());

    standAt({0, 0, 0}, {6, 0, 0});
    EXPECT_TRUE(split->splitter->isActive() && split->camera2->isEnabled());
    EXPECT_EQ(split->mainPlayerCameraManager1->extraPositionOffset, (vector3{2.5f, 0, 0}));
    EXPECT_EQ(split->mainPlayerCameraManager2->extraPositionOffset, (vector3{-2.5f, 0, 0}));
    EXPECT_NEAR(split->currentScreenRotation, 90, 0.01f);
    standAt({0, 0, 0}, {0, 0, 6});
    EXPECT_NEAR(split->currentScreenRotation, 180, 0.01f);
    EXPECT_NEAR(angleBetween(split->splitter->transform.localRotation(), rotation::fromEuler(0, 0, 180)), 0, 1);

    standAt({0, 0, 0}, {0, 0, 3});
    EXPECT_FALSE(split->splitter->isActive() || split->camera2->isEnabled());
    EXPECT_EQ(split->mainPlayerCameraManager1->extraPositionOffset, vector3::zero);
}

/// Seen from the side, too, though nobody has set its angles.
TEST_F(splitScreenTest, theDividerStandsBetweenWhoGoLeftAndRight) {
    split->usingTopDownView = false;
    split->using2_5dView = split->movingOnXAxis = true;
    for (const float first : {-9.f, 9.f}) {
        standAt({first, 0, 0}, {0, 0, 0});
        EXPECT_NEAR(split->splitter->transform.up().x, first / 9, 0.05f) << "its lower side shows the second player";
    }
}

TEST_F(splitScreenTest, bothSeeTheSceneThoughNobodyHasNamedLayers) {
    share("two", "one");
    EXPECT_TRUE(split->camera2->layers.has(0));
}

TEST_F(splitScreenTest, whoIsNoLongerTheSecondPlayerHasTheScreenAgain) {
    split->split = split->splitter;
    standAt({0, 0, 0}, {6, 0, 0});
    const auto before = split->camera2;
    ASSERT_TRUE(before->target);
    split->setDynamicSplitScreenActiveState(false, world().find("one"), world().find("two"), false);
    EXPECT_TRUE(before->target);  // the halves stay as they are
    split->setDynamicSplitScreenActiveState(true, world().find("two"), world().find("one"), false);
    EXPECT_FALSE(before->target);
}

TEST_F(splitScreenTest, whoBecomesTheFirstOneHasAPicture) {
    standAt({0, 0, 0}, {3, 0, 0});
    share("two", "one");
    frames(3);
    EXPECT_TRUE(split->camera1->isEnabled());
}

TEST_F(splitScreenTest, playersWhoAreSetUpAnewWhileApartKeepTheirHalves) {
    standAt({0, 0, 0}, {6, 0, 0});
    for (const auto& rig : {split->mainPlayerCameraManager1, split->mainPlayerCameraManager2})
        rig->setFollowingMultipleTargetsState(true, false);  // as the set-up does it
    share("one", "two");
    frames(3);
    EXPECT_FALSE(split->mainPlayerCameraManager1->followingMultipleTargets || split->mainPlayerCameraManager2->followingMultipleTargets);
}

TEST_F(splitScreenTest, whoIsLeftAloneHasTheWholeScreen) {
    standAt({0, 0, 0}, {6, 0, 0});
    ASSERT_TRUE(split->splitter->isActive());
    world().destroyNow(world().find("two"));
    split->setDynamicSplitScreenActiveState(false);  // as for a single player
    frames(3);
    EXPECT_FALSE(split->splitter->isActive());
    EXPECT_EQ(split->mainPlayerCameraManager1->extraPositionOffset, vector3::zero);
}
