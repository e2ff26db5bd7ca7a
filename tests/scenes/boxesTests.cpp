#include "platform/scene/loading.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"

using boxes = testScene;

static vector3 placeOf(const char* name) { return world().find(name)->transform.position(); }

/// The scene's small story, as a player sees it.
TEST_F(boxes, fallSlideRideAndOpenAGate) {
    loadScene(findOrListScene("boxes"));
    frames(1);
    const vector3 ball = placeOf("ball"), gate = placeOf("gate");
    const float riding = placeOf("crate").x;

    seconds(1.5f);  // the tower falls into place, one box upon the other
    EXPECT_NEAR(placeOf("lowest").y, 0.4f, 0.02f);
    EXPECT_NEAR(placeOf("highest").y, 2, 0.05f);
    EXPECT_LT(placeOf("slider").y, 2);
    EXPECT_EQ(placeOf("gate"), gate);  // nobody was in the zone yet
    EXPECT_LT(distance(placeOf("ball"), ball), 0.6f);
    EXPECT_FALSE(world().find("lamp")->isActive());

    seconds(2);
    EXPECT_TRUE(world().find("lamp")->isActive());
    EXPECT_GT(placeOf("gate").y, gate.y + 2);

    seconds(4);
    EXPECT_LT(placeOf("ball").x, 5);
    EXPECT_LT(placeOf("highest").y, 1.5f);
    const vector3 crate = placeOf("crate"), lift = placeOf("lift");
    EXPECT_GT(std::fabs(crate.x - riding), 1);
    EXPECT_NEAR(crate.x, lift.x, 0.1f);
    EXPECT_NEAR(crate.y, lift.y + 0.6f, 0.02f);
}

TEST_F(boxes, takeNoMemoryWhileOnlyTheLiftMoves) {
    loadScene(findOrListScene("boxes"));
    seconds(20);
    const long before = allocations();
    seconds(5);
    EXPECT_EQ(allocations(), before);
}
