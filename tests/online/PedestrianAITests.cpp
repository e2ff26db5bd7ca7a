#include "online/PedestrianAI.h"
#include "online/PoolingManager.h"
#include "online/WaypointManager.h"
#include "platform/navigation/navigationAgent.h"
#include "tests/support/testScene.h"

class PedestrianAITests : public testScene {
protected:
    void street() {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "player", "tag": "Player", "localPosition": [0, 0, 0] },
          { "name": "pool", "PoolingManager": { "maxPooledObjs": 2 } },
          { "name": "walker", "active": false, "navigationAgent": { "speed": 5, "updatePosition": true }, "PedestrianAI": { "destinationDistanceTrigger": 1, "despawnAtDistance": true, "distanceToDespawn": 30 } },
          { "name": "a", "localPosition": [-8, 0, 0], "WaypointManager": { "connectedWaypoints": ["scene:b"], "pedestrainPooler": "scene:pool" } },
          { "name": "b", "localPosition": [8, 0, 0], "WaypointManager": { "connectedWaypoints": ["scene:a"] } } ])");
        pool = world().find("pool")->get<PoolingManager>();
        pool->objsToPool = {world().find("walker")};
        pool->InitPool();
        frames(5);
    }

    static int out() { return static_cast<int>(world().all<PedestrianAI>().size()); }

    ref<PoolingManager> pool;
};

TEST_F(PedestrianAITests, walksAlongTheLinksOfWhereItIs) {
    street();
    for (const auto& o : pool->pooledObjs) o->setActive(false);
    const auto a = world().find("a")->get<WaypointManager>();
    a->SpawnPedestrian();
    ASSERT_EQ(out(), 1);
    const auto who = world().first<PedestrianAI>();
    EXPECT_EQ(who->waypointManagerScript, world().find("b")->get<WaypointManager>());
    seconds(5);
    EXPECT_EQ(who->waypointManagerScript, a);  // and back
    a->SpawnPedestrian();
    a->SpawnPedestrian();  // nobody is left
    EXPECT_EQ(out(), 2);
    const auto second = build(R"({ "tag": "Player" })");
    world().find("player")->transform.setPosition({200, 0, 0});
    seconds(3);
    EXPECT_EQ(out(), 2) << "they vanished before the eyes of the second player at a shared screen";
    second->setActive(false);  // he leaves
    seconds(3);
    EXPECT_EQ(out(), 0);
    world().find("player")->transform.setPosition({});
    a->SpawnPedestrian();
    EXPECT_EQ(out(), 1);
}

TEST_F(PedestrianAITests, goesOnAtOnceFromAWaypointAboveTheGround) {
    street();
    for (const char* point : {"a", "b"})
        world().find(point)->transform.setPosition(world().find(point)->transform.position() + vector3{0, 1.5f, 0});
    for (const auto& o : pool->pooledObjs) o->setActive(false), o->get<PedestrianAI>()->destinationDistanceTrigger = 0;
    world().find("a")->get<WaypointManager>()->SpawnPedestrian();
    seconds(5);
    EXPECT_EQ(world().first<PedestrianAI>()->waypointManagerScript, world().find("a")->get<WaypointManager>());
}

TEST_F(PedestrianAITests, comesFromEachTemplateOnce) {
    const auto make = [&](int most, bool all) {
        world().clear(true);
        build(R"([ { "name": "x", "active": false }, { "name": "y", "active": false }, { "name": "z", "active": false }, { "name": "pool", "PoolingManager": {} } ])");
        const auto p = world().find("pool")->get<PoolingManager>();
        p->objsToPool = {world().find("x"), world().find("y"), world().find("z")};
        p->maxPooledObjs = most;
        p->useAllPoolableObj = all;
        p->InitPool();
        return p;
    };
    const auto ten = make(10, true);
    EXPECT_EQ(ten->pooledObjs.size(), 10u);
    for (std::size_t i = 0; i < 3; ++i) EXPECT_EQ(ten->pooledObjs[i]->name, ten->objsToPool[i]->name + "(Clone)");
    EXPECT_EQ(make(2, true)->pooledObjs.size(), 2u);
    EXPECT_EQ(make(0, true)->pooledObjs.size(), 0u);
}
