#include "ai/support/common/PoolManager.h"
#include "ai/support/common/PoolableSceneObject.h"
#include "ai/support/tools/EngineObjectPool.h"
#include "blocks/repeatedHits.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/loading.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"

using namespace PlixModules::PlixUtilities;
using CircularBuffer::RingBuffer;
using PlixModules::PlixCommonGameLibrary::Pooling::PoolableSceneObject;
using PlixModules::PlixCommonGameLibrary::Pooling::PoolManager;
using PlixModules::PlixCommonGameLibrary::Pooling::PoolSceneObjectExtensions;
using testing::ElementsAre;

TEST(ringBuffer, keepsTheLatestAtBothEnds) {
    RingBuffer<int> ring(3);
    for (int i = 1; i <= 4; ++i) ring.PushBack(i);
    EXPECT_THAT(ring.ToArray(), ElementsAre(2, 3, 4));
    ring.PushFront(0);
    EXPECT_THAT(ring.ToArray(), ElementsAre(0, 2, 3));
    EXPECT_TRUE(ring.Front() == 0 && ring.Back() == 3 && ring[1] == 2);
    EXPECT_TRUE(ring.PopBack() == 3 && ring.PopFront() == 0 && ring.PopFront() == 2 && ring.IsEmpty());
    const auto message = [](auto&& does) -> std::string {
        try {
            does();
        } catch (const std::exception& e) { return e.what(); }
        return "nothing";
    };
    RingBuffer<int> full(3, {1, 2, 3});
    EXPECT_TRUE(full.IsFull());
    EXPECT_EQ(message([&] { full[3]; }), "Cannot access index 3. Buffer size is 3");
    EXPECT_EQ(message([&] { ring[0]; }), "Cannot access index 0. Buffer is empty");
    EXPECT_EQ(message([&] { ring.Front(); }), "Cannot access an empty buffer.");
    EXPECT_EQ(message([&] { ring.PopBack(); }), "Cannot take elements from an empty buffer.");
    EXPECT_EQ(message([&] { RingBuffer<int>(0); }), "Circular buffer cannot have negative or zero capacity.");
    EXPECT_EQ(message([&] { RingBuffer<int>(1, {1, 2}); }), "Too many items to fit circular buffer");
}

class pools : public testScene {
protected:
    static ref<sceneObject> objectOf(const ref<IPoolable>& item) { return &dynamic_cast<component&>(*item).object(); }

    ref<sceneObject> original;

    void SetUp() override {
        testScene::SetUp();
        original = build(R"({ "name": "pebble", "active": false, "rigidBody": {}, "PoolableSceneObject": {} })");
    }
};

TEST_F(pools, lendEachThingOnce) {
    PoolSceneObjectExtensions::CreatePoolIfDoesntExist(original);
    const auto manager = PoolManager::Instance();
    const auto one = manager->GetObject("pebble"), other = manager->GetObject("pebble");
    EXPECT_TRUE(one && other && one != other && objectOf(one)->isActiveInScene());
    const unsigned firstUse = launchNumber(objectOf(one));
    one->OnDespawn();
    EXPECT_TRUE(!objectOf(one)->isActiveInScene() && objectOf(one)->get<rigidBody>()->isKinematic);
    one->OnDespawn(), manager->ReturnObject("pebble", one);  // once more, and once more
    const auto again = manager->GetObject("pebble"), next = manager->GetObject("pebble");
    EXPECT_TRUE(again == one && next != one && next != other);
    EXPECT_NE(launchNumber(objectOf(one)), firstUse) << "it hurts anew";
    EXPECT_FALSE(objectOf(one)->get<rigidBody>()->isKinematic);
    other->OnDespawn(), one->OnDespawn();
    EXPECT_TRUE(manager->GetObject("pebble") == other) << "first come, first served";

    manager->TryGetPool("pebble")->Clear();
    const auto made = manager->GetObject("pebble");
    EXPECT_TRUE(made != one);
    one->OnDespawn();  // what was dropped may come in
    EXPECT_TRUE(manager->GetObject("pebble") == one);
    EXPECT_THROW(manager->GetObject("boulder"), std::runtime_error);
    EXPECT_FALSE(manager->TryGetObject("boulder"));
    expectLog("There is no pool for object");
    EXPECT_FALSE(manager->ReturnObject("boulder", one));
}

TEST_F(pools, takeNoMemoryAndPassOverWhatIsGone) {
    PoolSceneObjectExtensions::CreatePoolIfDoesntExist(original);
    const auto pool = PoolManager::Instance()->TryGetPool("pebble");
    std::vector<ref<IPoolable>> out(20);
    const auto round = [&] {
        for (auto& item : out) item = pool->GetObject();
        for (const auto& item : out) item->OnDespawn();
    };
    round(), round();
    long before = allocations();
    for (auto& item : out) item = pool->GetObject();
    EXPECT_LE(allocations() - before, 60) << "of the scene, as things wake";
    for (const auto& item : out) pool->PutObject(item);
    before = allocations();
    for (int i = 0; i < 100; ++i) pool->PutObject(pool->GetObject());
    EXPECT_LE(allocations() - before, 3) << "of the scene, which notes who moves";
    for (const auto& item : out) world().destroyNow(objectOf(item));
    EXPECT_TRUE(pool->GetObject()->OnDespawn.empty() == false);
}

TEST_F(pools, outliveTheirScene) {
    PoolSceneObjectExtensions::CreatePoolIfDoesntExist(original);
    const auto manager = PoolManager::Instance();
    const auto lent = manager->GetObject("pebble");
    manager->GetObject("pebble")->OnDespawn();
    world().clear();
    EXPECT_TRUE(PoolManager::Instance() == manager && !lent && !manager->HasPool("pebble"));
    original = build(R"({ "name": "pebble", "active": false, "PoolableSceneObject": {} })");
    PoolSceneObjectExtensions::CreatePoolIfDoesntExist(original);  // the same scene again
    EXPECT_TRUE(PoolSceneObjectExtensions::GetFromPool<PoolableSceneObject>(original));
    expectLog("makes copies of another template");
    PoolSceneObjectExtensions::CreatePoolIfDoesntExist(build(R"({ "name": "pebble", "PoolableSceneObject": {} })"));
    expectLog("Can't add pool with null template!");
    manager->AddNewPool(nullptr);
}

TEST_F(pools, areThereWhenAnotherManagerComes) {
    const auto box = build(R"({ "name": "box", "active": false, "PoolableSceneObject": {} })");
    for (const auto& one : {original, box}) PoolSceneObjectExtensions::CreatePoolIfDoesntExist(one);
    const auto place = build(
            R"({ "name": "place", "active": false, "children": [ { "name": "box", "PoolableSceneObject": {} }, { "name": "pools", "PoolManager": { "dontDestroy": false, "poolsConfig": [ { "template": "../box" } ] } } ] })");
    place->setActive(true);  // somebody comes near
    EXPECT_TRUE(PoolManager::Instance()->object().parent() == place
            && PoolSceneObjectExtensions::GetFromPool<PoolableSceneObject>(original));
    EXPECT_TRUE(PoolManager::Instance()->poolsConfig.size() == 1 && PoolManager::Instance()->HasPool("box"))
            << "its own, without a complaint";
    world().destroyNow(place);
    EXPECT_TRUE(PoolSceneObjectExtensions::GetFromPool<PoolableSceneObject>(original));
}

TEST_F(pools, thatAreMadeAheadBringBackTheOldest) {
    const auto manager = build(
            R"([ { "name": "pools", "EngineObjectPoolManager": { "poolsConfig": [ { "template": "../coin", "initialSize": 2, "allowExpand": false } ] } },
        { "name": "coin", "PoolableSceneObject": {} } ])")
                                 ->get<EngineObjectPoolManager>();
    EXPECT_TRUE(manager->PoolsCreated() && world().find("coin_pool")->transform.childCount() == 2);
    const auto first = manager->TryGetObject("coin"), second = manager->TryGetObject("coin");
    EXPECT_TRUE(first && second && first != second && manager->TryGetObject("coin") == first);
    EXPECT_TRUE(manager->ReturnObject(first) && manager->ReturnObject(second) && manager->ReturnObject(second));
    EXPECT_TRUE(!first->isActive() && manager->TryGetObject("coin") == second) << "the last one back is the next one out";
    world().destroyNow(first), world().destroyNow(second);
    EXPECT_THROW(manager->TryGetObject("coin"), std::out_of_range);
    expectLog("Pools has already been created!");
    manager->CreatePools();
}
