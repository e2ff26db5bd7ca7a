#include "online/RandomEnemySpawnerManager.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"

class RandomEnemySpawnerManagerTests : public testScene {
protected:
    void SetUp() override { setDataFolder("tests/data"); }

    ref<RandomEnemySpawnerManager> spawner(int points, const std::string& how) {
        std::string children;
        for (int i = 0; i < points; ++i)
            children += (i ? ", " : "") + std::string("{ \"name\": \"p") + toText(i) + "\", \"localPosition\": [" + toText(i * 10)
                    + ", 0, 0] }";
        return build(
                R"({ "name": "spawner", "RandomEnemySpawnerManager": { "templateToSpawnPath": "NetObjects", "templateToSpawnName": ["chest"], "spawnPointsParent": "points", )"
                + how + R"( }, "children": [ { "name": "points", "children": [)" + children + "] } ] }")
                ->get<RandomEnemySpawnerManager>();
    }
};

TEST_F(RandomEnemySpawnerManagerTests, keepsOnePlaceFree) {
    const struct {
        int points, left;
    } cases[] = {{7, 3}, {4, 3}, {3, 2}, {1, 0}};

    for (const auto& c : cases) {
        EXPECT_EQ(spawner(c.points, R"("maxSpawnedEnemies": 0)")->minDifferentSpawnPoints, c.left) << c.points;
        world().clear(true);
    }
    // Listed twice, a place counts once.
    const auto twice = spawner(2, R"("maxSpawnedEnemies": 0, "spawnPointTransform": ["points/p0", "points/p1"])");
    EXPECT_EQ(twice->spawnPointTransform.size(), 2u);
    for (int i = 0; i < 20; ++i) twice->TrySpawnRandomEnemy();
}

TEST_F(RandomEnemySpawnerManagerTests, replacesTheDeadOneAfterTheOther) {
    const auto s = spawner(4, R"("maxSpawnedEnemies": 3, "spawnTime": 0.5, "steadySpawn": true)");
    seconds(0.3f);
    EXPECT_EQ(s->spawnedObj.size(), 1u);
    seconds(3);
    ASSERT_EQ(s->spawnedObj.size(), 3u);
    const auto all = s->spawnedObj;
    all[1]->setActive(false);
    seconds(2.5f);
    EXPECT_FALSE(all[1]);
    EXPECT_TRUE(all[0] && all[2]);
    EXPECT_EQ(s->spawnedObj.size(), 3u);
    EXPECT_EQ(s->FindInActiveObjectsByName({"chest"}).size(), 3u);
    EXPECT_TRUE(s->FindInActiveObjectsByName({"nobody"}).empty());
}

TEST_F(RandomEnemySpawnerManagerTests, usesTheSameEnemyAgain) {
    const auto s = spawner(4, R"("maxSpawnedEnemies": 1)");
    seconds(1);  // one pass at the start
    ASSERT_EQ(s->spawnedObj.size(), 1u);
    const auto enemy = s->spawnedObj[0];
    s->TrySpawnRandomEnemy();  // it is busy: no place is noted
    EXPECT_TRUE(s->spawnedPoint.empty());
    vector3 last = vector3::one;
    for (int i = 0; i < 12; ++i) {
        enemy->setActive(false);
        s->TrySpawnRandomEnemy();
        ASSERT_TRUE(enemy->isActive());
        EXPECT_NE(enemy->transform.position(), last);
        last = enemy->transform.position();
        EXPECT_LE(s->spawnedPoint.size(), 3u);
    }
    enemy->setActive(false);
    s->SpawnWithReuse();
    seconds(3);
    EXPECT_TRUE(enemy->isActive());
    EXPECT_EQ(s->spawnedObj.size(), 1u);
}

TEST_F(RandomEnemySpawnerManagerTests, makesDoWithThePlacesThatAreLeft) {
    const auto s = spawner(2, R"("maxSpawnedEnemies": 9)");
    seconds(1);
    s->TrySpawnRandomEnemy();
    const auto used = s->spawnedPoint.at(0);
    for (const auto& point : std::vector(s->spawnPointTransform))
        if (point != used) world().destroyNow(&point->object());
    for (int i = 0; i < 3; ++i) s->TrySpawnRandomEnemy();
    EXPECT_EQ(s->spawnedObj.size(), 5u);
    world().destroyNow(&used->object());
    s->TrySpawnRandomEnemy();
    EXPECT_EQ(s->spawnedObj.size(), 5u);
}
