#include "platform/platform.h"
#include <gtest/gtest.h>

TEST(rotations, turnAsTheAxesSay) {
    EXPECT_EQ(rotation::fromEuler(0, 90, 0) * vector3::forward, vector3::right);  // positive yaw turns right
    EXPECT_EQ(rotation::fromEuler(90, 0, 0) * vector3::forward, vector3::down);   // positive pitch looks down
    EXPECT_EQ(rotation::fromEuler(0, 0, 90) * vector3::right, vector3::up);       // positive roll lifts the right side
    EXPECT_EQ(cross(vector3::right, vector3::up), vector3::forward);
}

TEST(rotations, readBackGiveTheSameRotation) {
    for (float x = -90; x <= 90; x += 15)
        for (float y = 0; y < 360; y += 45)
            for (float z = 0; z < 360; z += 45) {
                const rotation r = rotation::fromEuler(x, y, z);
                const vector3 e = toEuler(r);
                EXPECT_LT(angleBetween(rotation::fromEuler(e), r), 0.2f) << x << " " << y << " " << z;
                for (float angle : {e.x, e.y, e.z}) EXPECT_TRUE(angle >= 0 && angle < 360);
            }
    EXPECT_NEAR(toEuler(rotation::fromEuler(-30, 350, 0)).x, 330, 0.001);
}

TEST(rotations, lookSafely) {
    EXPECT_EQ(rotation::looking({}), rotation::identity);
    for (vector3 way : {vector3{0, 1, 0}, vector3{0, -1, 0}, vector3{3, -2, 1}, vector3{-1, 0, 0}, vector3{0, 0, -1}})
        EXPECT_EQ(rotation::looking(way) * vector3::forward, normalized(way));
    EXPECT_EQ(rotation::between(vector3::up, vector3::down) * vector3::up, vector3::down);
}

TEST(blends, clampTheirFraction) {
    const float infinite = 1 / 0.f, undefined = std::nanf("");
    for (float t : {1.f, 7.f, infinite, undefined}) EXPECT_EQ(lerp(2.f, 5.f, t), 5);
    EXPECT_EQ(lerp(2.f, 5.f, -1), 2);
    EXPECT_EQ(slerp(vector3{1, 0, 0}, vector3{0, 0, 3}, 0.5f), (vector3{1, 0, 1} * (2 / std::sqrt(2.f))));
    EXPECT_EQ(moveToward(1.f, 2.f, 5), 2);
    EXPECT_EQ(turnToward(rotation(), rotation::fromEuler(0, 90, 0), 30), rotation::fromEuler(0, 30, 0));
}

TEST(blends, smoothDampArrivesWithoutSwingingPast) {
    float velocity = 0, f = 0;
    for (int i = 0; i < 200; ++i) {
        const float next = smoothDamp(f, 10, velocity, 0.3f, 0.02f);
        EXPECT_TRUE(next >= f && next <= 10);
        f = next;
    }
    EXPECT_NEAR(f, 10, 1e-3);
    EXPECT_EQ(smoothDamp(3, 10, velocity, 0, 0.02f), 10);
}

TEST(numbers, roundTruncateAndPrint) {
    EXPECT_EQ(roundToInt(2.5f), 2);
    EXPECT_EQ(roundToInt(3.5f), 4);
    EXPECT_EQ(toInt(-1.9f), -1);
    EXPECT_EQ(toInt(1e20f), 2147483647);
    EXPECT_EQ(toInt(std::nanf("")), 0);
    EXPECT_EQ(clamp(5.f, 8, 2), 8);  // crossed limits: the lower one wins
    EXPECT_EQ(signedAngle(vector3::forward, vector3::right, vector3::up), 90);
    EXPECT_EQ(toText(1.5f) + toText(2.f) + toText(true) + toText(0.5f, 2), "1.52True0.50");
    for (int i = 0; i < 100; ++i) EXPECT_TRUE(randomIntBelow(2, 4) < 4 && randomIntBelow(5, 5) == 5);
}
