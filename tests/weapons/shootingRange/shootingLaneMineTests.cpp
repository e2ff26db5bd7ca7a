#include "tests/weapons/rangeLane.h"

/// One mine bursts under whoever breaks its beam, the other one when its owner wants it to.
TEST_F(rangeLane, oneMineWaitsForItsTargetAndOneForItsOwner) {
    stand("mine", "way");
    fire(0.1f);
    EXPECT_EQ(lane->shots, 1);
    for (int i = 0; i < 500 && !target()->isDead(); ++i) frames(1);
    EXPECT_TRUE(target()->isDead());
    EXPECT_EQ(lane->hits, 1);

    const auto use = [&] {
        hands.press(keyCode::E);
        seconds(0.1f);
        hands.release(keyCode::E);
    };
    lookAt("foot");
    use();
    EXPECT_EQ(lane->shots, 2);
    seconds(3);
    EXPECT_FALSE(target("standing")->isDead());
    use();
    seconds(0.1f);
    EXPECT_TRUE(target("standing")->isDead());
    EXPECT_EQ(lane->shots, 2);
    EXPECT_EQ(lane->hits, 2);
}
