#include "tests/character/testCharacter.h"
#include "platform/physics/rigidBody.h"

class locomotion : public characterScene {};

TEST_F(locomotion, standsStillOnTheFloor) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter({0, 0.5f, 0});
    seconds(1);
    EXPECT_TRUE(character->isPlayerOnGround());
    const vector3 before = position();
    EXPECT_NEAR(before.y, 0, 0.03);
    seconds(1);
    EXPECT_LT(distance(before, position()), 0.005);
}

TEST_F(locomotion, walksWhereItIsTold) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(0.5f);
    walk({0, 0, 1}, 2);
    EXPECT_NEAR(position().z, 8, 0.8);         // four metres a second
    EXPECT_NEAR(position().y, 0, 0.03);
    seconds(0.5f);
    const vector3 stopped = position();
    seconds(0.5f);
    EXPECT_LT(distance(stopped, position()), 0.01);
}

TEST_F(locomotion, jumpsAndLands) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(1);
    character->activateJump();
    float highest = 0;
    for (int i = 0; i < 100; ++i) frames(1), highest = std::max(highest, position().y);
    EXPECT_GT(highest, 1);
    EXPECT_LT(highest, 6);
    EXPECT_TRUE(character->isPlayerOnGround());
    EXPECT_NEAR(position().y, 0, 0.03);
}

TEST_F(locomotion, climbsStairs) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    for (int i = 0; i < 8; ++i) makeBox({0, 0.22f * i, 4 + 0.4f * i}, {4, 0.44f, 0.4f});
    makeCharacter();
    seconds(0.5f);
    walk({0, 0, 1}, 1.7f);
    EXPECT_GT(position().y, 1);
}

TEST_F(locomotion, followsASlopeUpAndDown) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeBox({0, 0, 6}, {4, 0.4f, 12}, {-20, 0, 0});
    makeCharacter({0, 0, 3});
    seconds(0.5f);
    const auto height = [&] { return std::max(0.f, (position().z - 6) * std::tan(20 * degreesToRadians) + 0.2f / std::cos(20 * degreesToRadians)); };
    for (vector3 way : {vector3{0, 0, 1}, vector3{0, 0, -1}}) {
        for (int i = 0; i < 75; ++i) {
            walk(way, step);
            EXPECT_NEAR(position().y, height(), 0.2) << position().z;
            EXPECT_TRUE(character->isPlayerOnGround());
        }
        const vector3 before = position();
        seconds(1);
        EXPECT_LT(distance(before, position()), 0.05);  // it does not slide away
    }
}

TEST_F(locomotion, crouchesAndStandsUpOnlyWhereThereIsRoom) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(0.5f);
    character->crouch();
    EXPECT_TRUE(character->isCrouching());
    EXPECT_NEAR(character->currentHeight, 1, 0.001);
    auto ceiling = makeBox({0, 1.5f, 0}, {3, 0.4f, 3});
    character->crouch();
    EXPECT_TRUE(character->isCrouching());
    world().destroyNow(ceiling);
    character->crouch();
    EXPECT_FALSE(character->isCrouching());
    EXPECT_NEAR(character->currentHeight, 1.8, 0.001);
}
