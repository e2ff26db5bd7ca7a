#include "blocks/ground.h"
#include "tests/support/testScene.h"

using ground = testScene;

TEST_F(ground, isSolidAndLiesBehindAllTriggers) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [10, 1, 10] } },
               { "name": "zone", "localPosition": [0, 2, 0], "boxCollider": { "size": [10, 1, 10], "isTrigger": true } },
               { "name": "other", "localPosition": [0, 2, 0], "boxCollider": { "size": [10, 1.2, 10], "isTrigger": true } } ])");
    rayHit hit;
    for (const float height : {5.f, 2.f, 1.f}) {   // above, within and below the zones
        ASSERT_TRUE(findSolid({0, height, 0}, vector3::down * 3, hit));
        EXPECT_EQ(hit.object->name, "floor");
        EXPECT_NEAR(hit.distance, height, 0.001f);
    }
    hit = {};
    EXPECT_FALSE(findSolid({0, 5, 0}, vector3::down, hit, 4.9f));
    EXPECT_FALSE(findSolid({0, 5, 0}, vector3::up, hit));
    EXPECT_FALSE(hit.object);
}
