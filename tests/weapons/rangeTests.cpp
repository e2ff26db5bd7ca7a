#include "tests/weapons/rangeLane.h"

/// Whoever stands in a lane fires its weapon where he looks; the board has counted it; who leaves lets go.
TEST_F(rangeLane, firesForWhoeverStandsInIt) {
    stand("rifle", "target/board/middle");
    fire(1.5f);
    EXPECT_EQ(lane->hits, 2);
    EXPECT_TRUE(target()->isDead());
    EXPECT_GT(lane->shots, 2);
    seconds(2);
    EXPECT_FALSE(target()->isDead());

    input.press(keyCode::Mouse0);
    seconds(0.2f);
    player->transform.setPosition({0, 0.1f, 0});
    seconds(0.2f);
    const int shots = lane->shots;
    seconds(2);
    EXPECT_EQ(lane->shots, shots);
    EXPECT_FALSE(lane->isManned());
}
