#include "platform/physics/queries.h"
#include "platform/physics/collider.h"
#include "tests/support/testScene.h"

using solidThings = testScene;

TEST_F(solidThings, areFoundBehindAllTriggers) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [10, 1, 10] } },
               { "name": "zone", "localPosition": [0, 2, 0], "boxCollider": { "size": [10, 1, 10], "isTrigger": true } },
               { "name": "other", "localPosition": [0, 2, 0], "boxCollider": { "size": [10, 1.2, 10], "isTrigger": true } } ])");
    rayHit hit;
    for (const float height : {5.f, 2.f, 1.f}) {  // above, within and below the zones
        ASSERT_TRUE(findSolid({0, height, 0}, vector3::down * 3, hit));
        EXPECT_EQ(hit.object->name, "floor");
        EXPECT_NEAR(hit.distance, height, 0.001f);
    }
    hit = {};
    EXPECT_FALSE(findSolid({0, 5, 0}, vector3::down, hit, 4.9f));
    EXPECT_FALSE(findSolid({0, 5, 0}, vector3::up, hit));
    EXPECT_FALSE(hit.object);
}

TEST_F(solidThings, areFoundUnderATriggerOfTheirOwnSize) {
    build(R"({ "name": "plate", "boxCollider": { "size": [2, 0.2, 2], "isTrigger": true }, "boxCollider#2": { "size": [2, 0.2, 2] } })");
    build(R"({ "name": "pad", "localPosition": [5, 0, 0], "boxCollider": { "size": [2, 0.2, 2] }, "boxCollider#2": { "size": [2, 0.2, 2], "isTrigger": true } })");
    rayHit hit;
    for (const float x : {0.f, 5.f}) {
        ASSERT_TRUE(findSolid({x, 1, 0}, vector3::down, hit, 2)) << x;
        EXPECT_FALSE(hit.collider->isTrigger);
        EXPECT_NEAR(hit.distance, 0.9f, 0.001f);
    }
}

TEST_F(solidThings, letThroughWhoIsSpared) {
    const auto who = build(R"({ "name": "who", "children": [ { "name": "hand", "localPosition": [0, 0, 2], "boxCollider": {} } ] })");
    const auto wall = build(R"({ "name": "wall", "localPosition": [0, 0, 5], "boxCollider": {} })");
    const ref<transform> him = &who->transform, it = &wall->transform;
    rayHit hit;
    ASSERT_TRUE(findSolid({}, vector3::forward, hit, endless, layerMask::all, {him}));
    EXPECT_EQ(hit.object, wall);
    ASSERT_TRUE(findSolid({}, 0.2f, vector3::forward, hit, endless, layerMask::all, {nullptr, it}));
    EXPECT_EQ(hit.object->name, "hand");
    EXPECT_FALSE(findSolid({0, 0.2f, 0}, {0, -0.2f, 0}, 0.2f, vector3::forward, hit, endless, layerMask::all, {him, it}));
}
