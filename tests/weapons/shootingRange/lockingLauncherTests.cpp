#include "tests/weapons/rangeLane.h"
#include "weapons/shootingRange/lockingLauncher.h"

/// Holding marks whom one looks at, letting go sends a rocket to each; what stands beside flies about and is tidied up.
TEST_F(rangeLane, rocketsFlyToWhomeverOneHasLookedAt) {
    stand("rocket", "target/board/middle");
    const auto launcher = world().find("range/rocket/gun")->get<lockingLauncher>();
    const auto crate = world().find("range/rocket/crates/b");
    const vector3 before = crate->transform.position();
    hands.press(keyCode::Mouse0);
    seconds(0.2f);
    lookAt("far/board/middle");
    EXPECT_TRUE(launcher->marks[1]->isActive());
    EXPECT_EQ(lane->shots, 0);
    hands.release(keyCode::Mouse0);
    seconds(1.2f);
    EXPECT_FALSE(launcher->marks[0]->isActive());
    EXPECT_EQ(lane->shots, launcher->weaponSettings.ammoPerClip - launcher->weaponSettings.clipSize);
    EXPECT_TRUE(target()->isDead());
    seconds(1);
    EXPECT_TRUE(target("far")->isDead());
    EXPECT_GT(distance(crate->transform.position(), before), 1);
    seconds(9);
    EXPECT_LT(distance(crate->transform.position(), before), 0.1f);
}
