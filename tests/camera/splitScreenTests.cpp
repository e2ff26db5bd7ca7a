#include "camera/dynamicSplitScreenSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"
#include "camera/playerCamera.h"
#include "tests/support/testScene.h"

class splitScreenTest : public testScene {
protected:
    splitScreenTest() {
        build(R"([ { "name": "one", "playerComponentsManager": { "mainPlayerCamera": "rig" }, "children": [ { "name": "rig", "playerCamera": { "mainCamera": "." }, "camera": {} } ] },
                   { "name": "two", "playerComponentsManager": { "mainPlayerCamera": "rig" }, "children": [ { "name": "rig", "playerCamera": { "mainCamera": "." }, "camera": { "enabled": false } } ] },
                   { "name": "screen", "dynamicSplitScreenSystem": { "usingTopDownView": true, "splitter": "divider", "secondPlayerCameraCullingMask": "all" },
                     "children": [ { "name": "divider", "active": false, "meshRenderer": {} } ] } ])");
        split = world().first<dynamicSplitScreenSystem>();
        split->setDynamicSplitScreenActiveState(true, world().find("one"), world().find("two"), false);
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
TEST_F(splitScreenTest, whoIsNoLongerTheSecondPlayerHasTheScreenAgain) {
    split->split = split->splitter;
    standAt({0, 0, 0}, {6, 0, 0});
    const auto before = split->camera2;
    ASSERT_TRUE(before->target);
    split->setDynamicSplitScreenActiveState(false, world().find("one"), world().find("two"), false);
    EXPECT_TRUE(before->target);               // the halves stay as they are
    split->setDynamicSplitScreenActiveState(true, world().find("two"), world().find("one"), false);
    EXPECT_FALSE(before->target);
}
