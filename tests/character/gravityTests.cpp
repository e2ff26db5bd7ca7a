#include "tests/character/testCharacter.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"

class anyFloor : public characterScene {
protected:
    gravitySystem& gravity() { return *character->gravityManager; }
};

TEST_F(anyFloor, aWallBecomesTheFloor) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeBox({5, 5, 0}, {1, 50, 50});
    makeCharacter({3, 0, 0});
    seconds(0.5f);
    gravity().changeGravityDirectionDirectly({-1, 0, 0}, false);
    EXPECT_TRUE(gravity().isCharacterRotatingToSurface());
    seconds(2);
    EXPECT_FALSE(gravity().isCharacterRotatingToSurface());
    EXPECT_EQ(character->object().transform.up(), (vector3{-1, 0, 0}));
    EXPECT_NEAR(position().x, 4.5, 0.05);
    EXPECT_TRUE(character->isPlayerOnGround());
    walk({0, 0, 1}, 1);
    EXPECT_NEAR(position().z, 4, 0.6);
    EXPECT_NEAR(position().x, 4.5, 0.05);
}

TEST_F(anyFloor, whoTurnsTowardAWallCanStillChangeHisMind) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter({3, 0, 0});
    gravity().gravityPowerEnabled = true;
    seconds(0.5f);
    gravity().changeGravityDirectionDirectly({-1, 0, 0}, false);
    seconds(0.1f);
    EXPECT_TRUE(gravity().isCharacterRotatingToSurface());
    gravity().inputSetGravityPowerState(false);
    seconds(2);
    EXPECT_EQ(character->object().transform.up(), vector3::up);
    EXPECT_TRUE(character->isPlayerOnGround());
}

TEST_F(anyFloor, aSmallPlanetIsWalkedAround) {
    auto planet = world().create("planet");
    planet->setTag("sphere");
    planet->transform.setLocalScale({10, 10, 10});
    planet->add<sphereCollider>();             // five metres in radius
    makeCharacter({0, 5, 0});
    gravity().circumnavigateCurrentSurfaceActive = true;
    seconds(0.5f);
    EXPECT_TRUE(character->isPlayerOnGround());
    float lowest = 5;
    for (int i = 0; i < 500; ++i) {
        walk(character->object().transform.forward(), step);
        lowest = std::min(lowest, position().y);
        ASSERT_NEAR(length(position()), 5, 0.4) << i;
        ASSERT_LT(angleBetween(character->object().transform.up(), position()), 25) << i;
    }
    EXPECT_LT(lowest, -4);                     // it was on the far side
}

TEST_F(anyFloor, aMovingPlatformCarriesAndItsEndSetsFree) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    auto platform = makeBox({0, 2, 0}, {4, 0.4f, 4});
    platform->setTag("moving");
    makeCharacter({0.5f, 2.2f, 0});
    gravity().checkSurfaceBelowOnRegularState = true;
    seconds(0.5f);
    for (int i = 0; i < 100; ++i) {
        platform->transform.move({0.04f, 0, 0});
        frames(1);
    }
    EXPECT_NEAR(position().x, 4.5, 0.1);
    EXPECT_NEAR(position().y, 2.2, 0.05);
    world().destroy(platform);
    seconds(1);
    ASSERT_TRUE(character);
    EXPECT_NEAR(position().y, 0, 0.05);
}

TEST_F(anyFloor, withoutGravityOneFloats) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter({0, 3, 0});
    gravity().setZeroGravityModeOnState(true);
    frames(5);
    mainBodyAtRest();
    const vector3 before = position();
    seconds(1);
    EXPECT_LT(distance(before, position()), 0.1);
    gravity().setZeroGravityModeOnState(false);
    seconds(2);
    EXPECT_NEAR(position().y, 0, 0.05);
}
