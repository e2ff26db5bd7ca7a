#include "blocks/repeatedHits.h"
#include "core/MVX_PoolingSystem.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

using pool = testScene;

TEST_F(pool, givesTheLastOneReturnedAndMakesOthersOnDemand) {
    const auto bullet = world().create("Bullet");
    MVX_PoolingSystem::Preload(bullet, 4);
    std::string order;
    std::vector<ref<sceneObject>> taken;
    for (int i = 0; i < 5; ++i) {
        taken.push_back(MVX_PoolingSystem::Spawn(bullet, {1, 2, 3}, rotation::fromEuler(0, 90, 0)));
        order += taken.back()->name;
        EXPECT_TRUE(taken.back()->isActive() && taken.back()->transform.position() == (vector3{1, 2, 3}));
    }
    EXPECT_EQ(order, "Bullet (4)Bullet (3)Bullet (2)Bullet (1)Bullet (5)");

    MVX_PoolingSystem::Despawn(taken[0]);
    MVX_PoolingSystem::Despawn(taken[0]);  // twice: still only one
    EXPECT_FALSE(taken[0]->isActive());
    const unsigned firstLaunch = launchNumber(taken[0]);
    const auto again = MVX_PoolingSystem::Spawn(bullet, {}, {}), other = MVX_PoolingSystem::Spawn(bullet, {}, {});
    EXPECT_EQ(again, taken[0]);
    EXPECT_NE(launchNumber(again), firstLaunch);  // whom it has hit before, it may hit again
    EXPECT_EQ(other->name, "Bullet (6)");

    MVX_PoolingSystem::Despawn(taken[1]);
    MVX_PoolingSystem::Despawn(taken[2]);
    world().destroyNow(taken[2]);  // with its scene, say
    EXPECT_EQ(MVX_PoolingSystem::Spawn(bullet, {}, {}), taken[1]);
}

TEST_F(pool, destroysWhatItNeverMade) {
    const auto stray = world().create("stray"), bullet = world().create("Bullet");
    const auto copy = world().copy(MVX_PoolingSystem::Spawn(bullet, {}, {}), vector3::zero);
    MVX_PoolingSystem::Despawn(stray);
    MVX_PoolingSystem::Despawn(copy);  // a copy of a pooled object belongs to no pool
    EXPECT_EQ(logged().front().text, "Object 'stray' wasn't spawned from a pool. Destroying it instead.");
    frames(1);
    EXPECT_TRUE(!stray && !copy);
}

TEST_F(pool, takesPooledObjectsAsTemplatesToo) {
    const auto bullet = MVX_PoolingSystem::Spawn(world().create("Bullet"), {}, {}), split = MVX_PoolingSystem::Spawn(bullet, {}, {});
    MVX_PoolingSystem::Despawn(split);
    frames(1);
    ASSERT_TRUE(split);
    EXPECT_EQ(MVX_PoolingSystem::Spawn(bullet, {}, {}), split);
}

TEST_F(pool, allocatesNothingWhileItIsFilled) {
    const auto spark = build(
            R"({ "name": "spark", "sphereCollider": {}, "rigidBody": {}, "thing": {}, "children": [ { "name": "glow", "thing": {} } ] })");
    std::vector<ref<sceneObject>> taken(20);
    const auto shoot = [&] {
        for (auto& o : taken) o = MVX_PoolingSystem::Spawn(spark, {1, 2, 3}, {});
        for (auto& o : taken) MVX_PoolingSystem::Despawn(o);
    };
    for (int i = 0; i < 5; ++i) shoot(), frames(1);
    const long before = allocations();
    for (auto& o : taken) o = MVX_PoolingSystem::Spawn(spark, {1, 2, 3}, {});
    EXPECT_EQ(allocations(), before);
}

TEST_F(pool, givesBackInItsOwnSizeWhatClungToAStretchedThing) {
    const auto arrow = world().create("arrow"),
               plank = build(R"({ "name": "plank", "localScale": [4, 1, 0.5], "localRotation": [0, 30, 0] })");
    for (int time = 0; time < 3; ++time) {
        const auto shot = MVX_PoolingSystem::Spawn(arrow, {1, 1, 1}, rotation::fromEuler(20, 75, 10));
        EXPECT_LT(distance(shot->transform.worldScale(), vector3::one), 0.01f) << time;
        shot->transform.setParent(&plank->transform);
        MVX_PoolingSystem::Despawn(shot);
    }
}
