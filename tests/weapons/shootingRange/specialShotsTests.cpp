#include "tests/weapons/rangeLane.h"

/// Each kind has its turn, hits once a shot, and finds everything in its place again.
TEST_F(rangeLane, offersAllKindsOfSpecialShots) {
    stand("blackHole", "target");
    for (int i = 0; i < 8; ++i) {
        SCOPED_TRACE(lane->title);
        lookAt("things(Clone)/bystander/body/aimPoint");
        fire(0.1f);
        seconds(1);
        EXPECT_EQ(lane->shots, i + 1);
        EXPECT_EQ(lane->hits, i + 1);
        hands.tap(keyCode::E);
        seconds(8);
    }
    EXPECT_EQ(lane->title, "Black hole");
}
