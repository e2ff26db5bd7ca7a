#include "tests/platform/physics/physicsScene.h"

class bodies : public physicsScene {};

TEST_F(bodies, fallAndRestOnTheFloorWithinTwoMillimetres) {
    floor();
    const auto b = free(box("crate", {0, 3, 0}));
    const auto s = free(ball("ball", {5, 3, 0}));
    const auto o = world().create("barrel");
    o->transform.setPosition({-5, 3, 0});
    o->add<capsuleCollider>();
    const auto c = o->add<rigidBody>();
    c->setFreezeRotation(true);
    seconds(0.5f);
    EXPECT_NEAR(placeOf(*b).y, 3 - 0.5f * 9.81f * 0.25f, 0.1f);
    EXPECT_NEAR(b->velocity().y, -9.81f * 0.5f, 0.01f);
    seconds(4);
    EXPECT_NEAR(placeOf(*b).y, 0.5f, 0.002f);
    EXPECT_NEAR(placeOf(*s).y, 0.5f, 0.002f);
    EXPECT_NEAR(placeOf(*c).y, 1, 0.002f);
    EXPECT_TRUE(b->isAsleep());
    EXPECT_TRUE(s->isAsleep());
    std::cout << placeOf(*b).y << " " << placeOf(*s).y << " " << placeOf(*c).y << " " << b->velocity().y << "\n";
}
