#include "tests/weapons/rangeLane.h"

TEST_F(rangeLane, aWoundedFriendGetsWellByTheBeam) {
    stand("healing", "target/heart");
    const auto target = this->target();
    fire(2);
    EXPECT_GT(target->healthAmount, 40);
    EXPECT_LT(target->healthAmount, 80);
    EXPECT_EQ(lane->hits, 0);
    fire(4);
    EXPECT_EQ(target->healthAmount, 100);
    EXPECT_EQ(lane->shots, 2);
    EXPECT_EQ(lane->hits, 1);
    seconds(7);
    EXPECT_EQ(target->healthAmount, 20);  // it never ends

    hands.press(keyCode::Mouse0);
    seconds(1);
    lane->reload();  // ends the beam, and with it what it does
    seconds(0.1f);
    const float before = target->healthAmount;
    seconds(2);
    EXPECT_EQ(target->healthAmount, before);
    hands.release(keyCode::Mouse0);
}

TEST_F(rangeLane, strawBurnsDownForAsLongAsThereAreFlames) {
    stand("flame", "target/board/middle");
    const auto target = this->target();
    fire(1.5f);
    EXPECT_TRUE(target->isDead());
    EXPECT_EQ(lane->shots, 1);
    EXPECT_GE(lane->hits, 1);
    seconds(3);
    EXPECT_FALSE(target->isDead());
    const float before = target->healthAmount;
    seconds(2);
    EXPECT_EQ(target->healthAmount, before);
}
