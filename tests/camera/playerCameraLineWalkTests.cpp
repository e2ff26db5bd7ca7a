#include "tests/camera/viewTest.h"
#include "character/locomotion/playerControllerHeld.h"

/// A view from the side whose line runs along z at x = 2, or along x at z = 2.
class lineWalkTest : public viewTest {
protected:
    void enterView(bool alongX) {
        const auto view = std::make_shared<cameraAxis>();
        view->rotatePlayerToward2dCameraOnZoneEnter = true;
        rig->currentLockedCameraAxisInfo = view;
        rig->using2_5ViewActive = true;
        rig->moveInXAxisOn2_5d = alongX;
        rig->originalLockedCameraPivotPosition = {2, 0, 2};
        controller().set3dOr2_5dWorldType(false);
        controller().setLockedCameraState(true, false, true);
        rig->movePlayerToDefaultHorizontalValue2_5d();
    }

    playerController& controller() { return *rig->playerControllerManager; }

    float depth() { return rig->moveInXAxisOn2_5d ? body().position().z : body().position().x; }
};

TEST_F(lineWalkTest, whoeverComesInWalksOntoTheLineAndStands) {
    for (const bool alongX : {true, false})
        atAllRates([&] {
            makePlayer();
            body().setEulerAngles({0, alongX ? 30.f : 100.f, 0});
            enterView(alongX);
            play(0.2f);
            EXPECT_GT(depth(), 0.5f);
            EXPECT_LT(depth(), 1.5f);
            EXPECT_FALSE(controller().canPlayerMove());
            play(0.3f);
            EXPECT_NEAR(depth(), 2, 0.001f);
            // the way it looked before, more or less
            EXPECT_NEAR(angleBetween(body().forward(), alongX ? vector3::right : vector3::back), 0, 0.5f);
            EXPECT_FALSE(controller().canPlayerMove());
            play(0.6f);
            EXPECT_TRUE(controller().canPlayerMove());
            EXPECT_NEAR(depth(), 2, 0.001f);
        });
}

/// Who jumps in lands as soon as anybody, and does not leave the line again.
TEST_F(lineWalkTest, theWalkLeavesTheFallToGravity) {
    atAllRates([&] {
        const auto fallen = [&](bool walks) {
            world().clear(true);
            makePlayer();
            body().setPosition({0, 4, 0});
            controller().mainRigidbody->setVelocity({0, 0, 3});
            controller().setCurrentVelocityValue({0, 0, 3});
            if (walks) enterView(true);
            play(0.4f);
            return 4 - body().position().y;
        };
        const float freely = fallen(false);
        EXPECT_GT(freely, 0.3f);
        EXPECT_NEAR(fallen(true), freely, 0.1f);
        for (int i = 0; i < 20; ++i) {
            play(0.04f);
            EXPECT_NEAR(depth(), 2, 0.02f);
        }
    });
}

TEST_F(lineWalkTest, theLegsComeBackHoweverItEnds) {
    void (*const ends[])(playerCamera&) = {[](playerCamera& c) { c.death(true, false); },
            [](playerCamera& c) { c.using2_5ViewActive = false; }, [](playerCamera& c) { c.object().setActive(false); }};
    for (const auto end : ends) {
        makePlayer();
        enterView(true);
        play(0.1f);
        end(*rig);
        const float before = depth();
        play(1);
        EXPECT_FALSE(controller().isHeld(playerController::held::movement));
        EXPECT_FALSE(rig->isLeadingPlayerOntoLine());
        EXPECT_TRUE(depth() == 2 || depth() == before);
        world().clear(true);
    }
}
