#include "platform/graphics/meshRenderer.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/terrainCollider.h"
#include "tests/platform/physics/physicsScene.h"
#include "tests/support/allocations.h"

class queries : public physicsScene {
protected:
    ref<meshCollider> solidMesh(const std::string& shape, vector3 at, bool convex = false) {
        const auto o = world().create(shape);
        o->transform.setPosition(at);
        const auto c = o->add<meshCollider>();
        c->setMesh(assetNamed<mesh>(shape));
        c->setConvex(convex);
        return c;
    }

    static std::string names(const std::vector<ref<collider>>& list) {
        std::string all;
        for (const auto& c : list) all += (all.empty() ? "" : " ") + c->object().name;
        return all;
    }

    static std::string names(const std::vector<rayHit>& list) {
        std::vector<ref<collider>> all;
        for (const rayHit& h : list) all.push_back(h.collider);
        return names(all);
    }
};

TEST_F(queries, aRayMeetsTheNearestAndAMissChangesNothing) {
    const auto body = free(box("body", {0, 50, 0}));
    box("far", {0, 0, 10});
    const auto near = box("near", {0, 0, 5}, vector3::one, &body->object());
    rayHit hit;
    ASSERT_TRUE(castRay({}, vector3::forward * 3, hit));
    EXPECT_EQ(hit.collider, near);
    EXPECT_EQ(hit.object, &near->object());
    EXPECT_EQ(hit.body, body);
    EXPECT_NEAR(hit.distance, 4.5f, 1e-5f);
    EXPECT_EQ(hit.point, (vector3{0, 0, 4.5f}));
    EXPECT_EQ(hit.normal, vector3::back);
    EXPECT_FALSE(castRay({}, vector3::down, hit));
    EXPECT_FALSE(castRay({}, vector3::forward, hit, 4.49f));
    EXPECT_FALSE(castLine({}, {0, 0, 4.49f}, hit));
    EXPECT_FALSE(castRay({}, vector3::zero, hit));
    EXPECT_FALSE(castRay({NAN, 0, 0}, vector3::forward, hit));
    EXPECT_EQ(hit.collider, near);
    EXPECT_TRUE(castLine({}, {0, 0, 4.51f}));
    near->object().transform.setPosition({0, 5, 0});
    ASSERT_TRUE(castRay({}, vector3::forward, hit)) << "what was moved a moment ago is seen where it is";
    EXPECT_EQ(hit.object->name, "far");
}

TEST_F(queries, seeTriggersAndTheLayersAskedFor) {
    const auto zone = box("zone", {0, 0, 5});
    zone->setTrigger(true);
    zone->object().setLayer(9);
    EXPECT_TRUE(castRay({}, vector3::forward));
    EXPECT_TRUE(castRay({}, vector3::forward, endless, layerMask{1u << 9}));
    EXPECT_FALSE(castRay({}, vector3::forward, endless, layerMask{~(1u << 9)}));
    EXPECT_FALSE(castRay({}, vector3::forward, endless, layerMask{}));
    EXPECT_FALSE(isSphereOccupied({0, 0, 5}, 1, layerMask{1}));
    EXPECT_TRUE(isSphereOccupied({0, 0, 5}, 1));
    zone->setEnabled(false);
    EXPECT_FALSE(castRay({}, vector3::forward));
}

/// Every shape, turned and scaled, is met where overlaps say that it begins.
TEST_F(queries, raysAndThrownShapesAgreeWithOverlaps) {
    std::vector<ref<collider>> shapes;
    const auto any = [](float most) { return vector3{randomFloat(-most, most), randomFloat(-most, most), randomFloat(-most, most)}; };
    const auto add = [&](ref<collider> c) {
        shapes.push_back(c);
        c->object().transform.setRotation(rotation::fromEuler(any(180)));
        c->object().transform.setLocalScale(vector3::one * 1.25f + any(0.75f));
    };
    for (int i = 0; i < 4; ++i) {
        const vector3 at{static_cast<float>(i) * 20, 0, 0};
        add(box("box", at, {1, 2, 3}));
        add(ball("ball", at + vector3{0, 0, 20}, 0.8f));
        add(capsule("capsule", at + vector3{0, 0, 40}));
        add(solidMesh("cylinder 1 2", at + vector3{0, 0, 60}));
        add(solidMesh("cone 1 2", at + vector3{0, 0, 80}, true));
    }
    int met = 0;
    for (int i = 0; i < 4000; ++i) {
        const auto& c = shapes[i % shapes.size()];
        const vector3 from = placeOf(*c) + normalized(any(1)) * 6, way = normalized(placeOf(*c) + any(2) - from);
        const float radius = i / 20 % 2 ? 0.3f : 0, reach = std::max(radius, 1e-3f);
        const std::string who = c->object().name + " by " + (radius > 0 ? "ball " : "ray ") + std::to_string(i);
        rayHit hit;
        if (!(radius > 0 ? castSphere(from, radius, way, hit, 12) : castRay(from, way, hit, 12))) {
            for (float f = 0; f < 12; f += 0.1f) ASSERT_FALSE(isSphereOccupied(from + way * f, reach * 0.9f)) << who;
            continue;
        }
        ++met;
        const float against = -dot(hit.normal, way);
        ASSERT_EQ(hit.collider, c) << who;
        ASSERT_GT(against, -0.001f) << who;
        if (against > 0.1f) ASSERT_FALSE(isSphereOccupied(from + way * (hit.distance - 0.02f / against), reach)) << who;
        ASSERT_TRUE(isSphereOccupied(from + way * hit.distance, reach + 0.001f)) << who;
        ASSERT_NEAR(length(hit.normal), 1, 1e-3f) << who;
        ASSERT_NEAR(distance(hit.point, from + way * hit.distance - hit.normal * radius), 0, 1e-3f) << who;
    }
    EXPECT_GT(met, 1500);
}

TEST_F(queries, whatHoldsTheStartIsNotMetButListed) {
    for (const char* shape : {"box", "ball", "capsule", "closed", "convex"}) {
        const std::string s = shape;
        const ref<collider> c = s == "box" ? ref<collider>(box(s, {}, {2, 2, 2}))
                : s == "ball"              ? ref<collider>(ball(s, {}, 1))
                : s == "capsule"           ? ref<collider>(capsule(s, {}))
                                           : ref<collider>(solidMesh("box 2 2 2", {}, s == "convex"));
        const auto wall = box("wall", {0, 0, 10});
        rayHit hit;
        ASSERT_TRUE(castRay({0, 0, 0.1f}, vector3::forward, hit));
        EXPECT_EQ(hit.collider, wall) << s;
        ASSERT_TRUE(castSphere({0, 0, 0.1f}, 0.2f, vector3::forward, hit));
        EXPECT_EQ(hit.collider, wall) << s;
        EXPECT_NEAR(hit.distance, 9.2f, 0.001f);
        if (s != "closed") {  // the hollow of a mesh is not in it
            const auto all = castRayAll({0, 0, 0.1f}, vector3::forward);
            ASSERT_EQ(all.size(), 2u) << s;
            EXPECT_EQ(all[0].collider, c);
            EXPECT_EQ(all[0].distance, 0);
            EXPECT_EQ(all[0].point, (vector3{0, 0, 0.1f}));
        }
        const auto touched = castCapsuleAll({0, -1, 0.8f}, {0, 1, 0.8f}, 0.4f, vector3::forward, 0);
        ASSERT_EQ(touched.size(), 1u) << s << ": a cast of no length lists what it touches";
        EXPECT_EQ(touched[0].distance, 0);
        c->object().setActive(false);
        wall->object().setActive(false);
    }
}

TEST_F(queries, thrownShapesFindTheGroundThatTheyRestOn) {
    floor();
    box("wall", {0.8f, 1, 0}, {1, 2, 10});
    rayHit hit;
    for (const float sunk : {-0.001f, 0.f, 0.003f}) {
        ASSERT_TRUE(castSphere({0, 0.3f - sunk, 0}, 0.3f, vector3::down, hit, 0.1f)) << sunk;
        EXPECT_NEAR(hit.distance, std::max(0.f, -sunk), 1e-3f);
        EXPECT_EQ(hit.object->name, "floor");
        ASSERT_TRUE(castCapsule({0, 0.3f - sunk, 0}, {0, 1, 0}, 0.3f, vector3::down, hit, 0.1f)) << sunk;
        EXPECT_EQ(hit.object->name, "floor");
    }
    ASSERT_TRUE(castSphere({-10, 800, 0}, 0.3f, vector3::down, hit));
    EXPECT_NEAR(hit.distance, 799.7f, 1e-3f);
    EXPECT_NEAR(distance(hit.point, {-10, 0, 0}), 0, 1e-3f);
}

TEST_F(queries, listsAreOrderedWhateverTheTreeLooksLike) {
    box("c", {0, 0, 6});
    box("b", {0, 0, 4});
    box("a", {0, 0, 2});
    box("aside", {5, 0, 2});
    EXPECT_EQ(names(castRayAll({}, vector3::forward)), "a b c");
    EXPECT_EQ(names(castSphereAll({}, 0.2f, vector3::forward, 4)), "a b");
    EXPECT_EQ(names(overlapSphere({0, 0, 4}, 2)), "c b a");
    EXPECT_EQ(names(overlapBox({0, 0, 3}, {0.1f, 0.1f, 1})), "b a");
    EXPECT_EQ(names(overlapBox({0, 0, 3}, {0.1f, 0.1f, 1}, rotation::fromEuler(0, 90, 0))), "");
    EXPECT_EQ(names(overlapCapsule({0, 0, 1.7f}, {5, 0, 1.7f}, 0.1f)), "a aside");
    rayHit hits[2];
    ref<collider> found[2];
    ASSERT_EQ(castRayAll({}, vector3::forward, hits), 2);
    EXPECT_EQ(hits[0].object->name + hits[1].object->name, "ab") << "the nearest ones find room";
    ASSERT_EQ(overlapSphere({0, 0, 4}, 2, found), 2);
    EXPECT_EQ(found[0]->object().name + found[1]->object().name, "cb");
    EXPECT_EQ(overlapSphere({0, 50, 4}, 2, found), 0);
}

TEST_F(queries, takeNoMemory) {
    for (int i = 0; i < 200; ++i) ball("thing", {static_cast<float>(i % 20), 0, static_cast<float>(i / 20)});
    solidMesh("cylinder 1 2", {5, 0, 5});
    const auto ask = [] {
        rayHit hit, hits[32];
        ref<collider> found[32];
        for (float x = 0; x < 20; x += 0.7f) {
            castRay({x, 5, -5}, {0, -1, 1}, hit);
            castSphere({x, 5, -5}, 0.3f, {0, -1, 1}, hit);
            castCapsule({x, 5, 5}, {x, 6, 5}, 0.3f, vector3::down, hit);
            castRayAll({x, 0, -5}, vector3::forward, hits);
            overlapSphere({x, 0, 3}, 2, found);
            overlapBox({x, 0, 3}, {1, 1, 1}, found);
            isSphereOccupied({x, 0, 3}, 2);
        }
    };
    ask();  // finds its room
    const long before = allocations();
    ask();
    EXPECT_EQ(allocations(), before);
}

TEST_F(queries, raysMeetTheFrontOfMeshesOnly) {
    const auto sheet = solidMesh("plane 10 10", {0, 2, 0});
    rayHit hit;
    ASSERT_TRUE(castRay({1, 50, 1}, vector3::down, hit));
    EXPECT_NEAR(hit.distance, 48, 1e-3f);
    EXPECT_NEAR(distance(hit.normal, vector3::up), 0, 1e-4f);
    EXPECT_FALSE(castRay({1, -50, 1}, vector3::up));
    sheet->object().transform.setLocalScale({3, 1, 1});
    EXPECT_TRUE(castRay({14, 50, 1}, vector3::down, hit));
    const auto guest = free(ball("guest", {14, 3, 0}));
    seconds(2);
    EXPECT_NEAR(placeOf(*guest).y, 2.5f, 0.005f) << "and bodies rest on it";
}

TEST_F(queries, groundFromHeightsCarriesAndIsMet) {
    const auto o = world().create("hills");
    o->transform.setPosition({-10, 1, -10});
    std::vector<float> heights;
    // rises along x
    for (int z = 0; z < 21; ++z)
        for (int x = 0; x < 41; ++x) heights.push_back(static_cast<float>(x) / 40);
    o->add<terrainCollider>()->setHeights(heights, 41, {20, 10, 20});
    rayHit hit;
    for (const float x : {-9.9f, -3.f, 0.2f, 9.f}) {
        ASSERT_TRUE(castRay({x, 100, x * 0.5f}, vector3::down, hit)) << x;
        EXPECT_NEAR(hit.point.y, 1 + (x + 10) / 2, 0.002f);
        EXPECT_NEAR(distance(hit.normal, normalized(vector3{-1, 2, 0})), 0, 1e-3f);
        ASSERT_TRUE(castSphere({x, 100, x * 0.5f}, 0.2f, vector3::down, hit)) << x;
    }
    EXPECT_FALSE(castRay({11, 100, 0}, vector3::down));
    const auto b = free(box("crate", {0, 8, 0}));
    seconds(2);
    EXPECT_GT(placeOf(*b).y, 2);
    o->transform.setLocalScale({1, 1, 0});
    // whatever they meet, they end
    for (const vector3 way : {vector3::down, vector3::right, vector3::forward}) castRay(vector3{0, 6, -10} - way * 15, way);
}

TEST_F(queries, collidersFitTheirMeshAndKnowTheirBounds) {
    const auto o = world().create("statue");
    o->transform.setPosition({5, 0, 0});
    o->add<meshRenderer>()->setMesh(assetNamed<mesh>("box 2 4 6"));
    const auto b = o->add<boxCollider>();
    EXPECT_EQ(b->size(), (vector3{2, 4, 6}));
    o->transform.setEulerAngles({0, 90, 0});
    EXPECT_NEAR(distance(b->box().halfSize, {3, 2, 1}), 0, 0.01f);
    EXPECT_NEAR(distance(b->box().center, {5, 0, 0}), 0, 0.01f);
    const auto around = b->box();
    o->setActive(false);
    EXPECT_NEAR(distance(b->box().halfSize, around.halfSize), 0, 0.01f) << "also while it is switched off";
    o->setActive(true);
    const auto m = o->add<meshCollider>();
    EXPECT_NEAR(distance(m->box().halfSize, {3, 2, 1}), 0, 0.01f);
    o->transform.setLocalScale({0, 1, 1});
    EXPECT_TRUE(isFinite(b->box().halfSize));
    frames(2);
}

TEST_F(queries, thrownShapesMeetAFloorWithoutThickness) {
    build(R"({ "name": "floor", "meshRenderer": { "mesh": "plane 10 10" }, "boxCollider": {} })");
    rayHit hit;
    ASSERT_TRUE(castRay({0, 2, 0}, vector3::down, hit));
    EXPECT_NEAR(hit.distance, 2, 0.001f);
    ASSERT_TRUE(castSphere({0, 2, 0}, 0.5f, vector3::down, hit));
    EXPECT_NEAR(hit.distance, 1.5f, 0.001f);
    EXPECT_TRUE(isFinite(hit.point));
    EXPECT_TRUE(isSphereOccupied({0, 0.2f, 0}, 0.5f));
}

TEST_F(queries, aRodNoticesATurnedHollowShapeWhereItIs) {
    const auto rod = solidMesh("box 8 0.2 0.2", {}, true);
    rod->setTrigger(true);
    free(rod);
    const auto house = solidMesh("box 1 2 2", {3, 0, 0});
    house->object().transform.setEulerAngles({0, 90, 0});
    frames(1);
    EXPECT_TRUE(rod->touches(house));
    house->object().transform.setPosition({0, 0, 3});
    frames(1);
    EXPECT_FALSE(rod->touches(house));
}

TEST_F(queries, aThingIsWhereItsMeshIsNotItsPivot) {
    const auto m = asset::make<mesh>("gate wing");
    meshShape s = assetNamed<mesh>("box 1 2 0.1")->shape();
    for (vector3& p : s.positions) p.x += 2;
    m->setShape(s);
    const auto wing = solidMesh("box 1 2 0.1", {}, true);
    wing->setMesh(m);
    free(wing);
    const auto hinge = box("hinge", {});
    hinge->setTrigger(true);
    EXPECT_FALSE(hinge->touches(wing));
    EXPECT_FALSE(wing->touches(hinge));
    EXPECT_THAT(overlapBox({}, {0.2f, 0.2f, 0.2f}), testing::Not(testing::Contains(wing)));
    EXPECT_THAT(overlapBox({2, 0, 0}, {0.2f, 0.2f, 0.2f}), testing::ElementsAre(wing));
}

TEST_F(queries, aMeshThatIsMadeAnewIsMetAsItIsNow) {
    const auto ground = world().create("ground")->add<meshCollider>();
    for (const float height : {1.f, 3.f}) {
        const auto m = asset::make<mesh>("ground");
        meshShape s;
        s.positions = {{-5, height, -5}, {-5, height, 5}, {5, height, 5}, {5, height, -5}};
        s.submeshIndices = {{0, 1, 2, 0, 2, 3}};
        m->setShape(s);
        ground->setMesh(m);
        rayHit hit;
        ASSERT_TRUE(castRay({0.5f, 9, 0}, vector3::down, hit));
        EXPECT_NEAR(hit.point.y, height, 0.001f);
        asset::discard(m);
    }
}

TEST_F(queries, aColliderBeyondAllMeasureLeavesTheOthersAlone) {
    std::vector<ref<sphereCollider>> all;
    for (int i = 0; i < 20; ++i) all.push_back(ball("ball", {3.f * i, 0, 0}));
    const auto met = [] {
        int n = 0;
        for (int i = 0; i < 20; ++i) n += castRay({3.f * i, 5, 0}, vector3::down);
        return n;
    };
    for (const float far : {-1e38f, 1e20f, 1e8f}) {
        expectLog("too far away touches nothing");
        all[5]->object().transform.setPosition({0, 0, far});
        for (int i = 0; i < 100; ++i) ball("another", {3.f * i, -20, 5});  // the tree grows round it
        frames(2);
        EXPECT_EQ(met(), 19) << far;
        all[5]->object().transform.setPosition({15, 0, 0});
        EXPECT_EQ(met(), 20) << far;
    }
}

TEST_F(queries, aColliderOfNoSoundSizeLeavesTheOthersAlone) {
    for (const float size : {INFINITY, 1e30f}) {
        expectLog("boundless or not a number");
        std::vector<ref<sphereCollider>> all;
        for (int i = 0; i < 20; ++i) all.push_back(ball("ball", {3.f * i, 0, 0}));
        const auto met = [] {
            int n = 0;
            for (int i = 0; i < 20; ++i) n += castRay({3.f * i, 5, 0}, vector3::down);
            return n;
        };
        EXPECT_EQ(met(), 20);
        all[5]->setRadius(size);
        EXPECT_EQ(met(), 19) << size;
        for (int i = 0; i < 300; ++i) ball("another", {3.f * i, -20, 5});  // the tree grows round it
        EXPECT_EQ(met(), 19) << size;
        all[5]->setRadius(0.5f);
        EXPECT_EQ(met(), 20) << size;
        world().clear(true);
    }
}
