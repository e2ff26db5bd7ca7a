#include "damage/breaking/explosiveBarrel.h"
#include "platform/graphics/lineDrawer.h"
#include "tests/weapons/rangeLane.h"

/// The arc is there while the key is held; the grenade leaves with the key, bursts where the arc ended, and takes the group along.
TEST_F(rangeLane, aGrenadeBurstsWhereItsArcEnds) {
    stand("grenade", "target/board/middle");
    const auto arc = world().find(path + "/gun")->get<lineDrawer>();
    EXPECT_FALSE(arc->isEnabled());
    hands.press(keyCode::Mouse0);
    seconds(0.5f);
    ASSERT_TRUE(arc->isEnabled());
    EXPECT_EQ(lane->shots, 0);
    const auto grenade = world().find(path + "/gun/muzzle")->getBelow<explosiveBarrel>();
    ASSERT_TRUE(grenade);
    const vector3 end = arc->points.back();
    hands.release(keyCode::Mouse0);
    for (int i = 0; i < 100 && !grenade->exploded; ++i) frames(1);
    EXPECT_LT(distance(grenade->object().transform.position(), end), 0.4f);
    EXPECT_FALSE(arc->isEnabled());
    frames(2);
    for (const char* name : {"target", "left", "right"}) EXPECT_TRUE(target(name)->isDead()) << name;
    EXPECT_EQ(lane->shots, 1);
    EXPECT_EQ(lane->hits, 1);
    EXPECT_FLOAT_EQ(player->get<health>()->healthAmount, 100);
}
