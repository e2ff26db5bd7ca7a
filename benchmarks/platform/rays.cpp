/*
 * Times the physics queries (rays, thrown capsules and touching spheres) beside the same questions
 * put straight to Bullet. Three of the benchmarks share one town, which the first of them to run
 * builds and which is left standing for the others; the street is built apart from it and
 * destroyed afterwards. Both sides count what they find, and the ratio of the counts is reported,
 * so a value near 1 means that the answers agree.
 */
#include "benchmarks/compare.h"
#include "platform/graphics/mesh.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"
#include <unordered_set>

/// A town: hills of 20,000 triangles, 2,000 solid things, 200 bodies.
static void buildTown() {
    // The exchange returns the old value: false on the first call, which builds, and true on later
    // ones, which return at once. The town must therefore stay in the world between the
    // benchmarks.
    static bool built = false;
    if (std::exchange(built, true)) return;
    const scene::callbackDeferral complete;
    seedRandom(1);
    meshShape hills;
    hills.submeshIndices.emplace_back();
    for (int z = 0; z <= 100; ++z)
        for (int x = 0; x <= 100; ++x) {
            // A grid of 101 by 101 points, 2 apart, reaches from -100 to 100 both ways.
            hills.positions.push_back({2.f * static_cast<float>(x) - 100,
                    4 * noise(0.1f * static_cast<float>(x), 0.1f * static_cast<float>(z)), 2.f * static_cast<float>(z) - 100});
            // Points are stored row by row, so i + 1 is the next in the row and i + 101 the one in
            // the row behind. The first cell gives the triangles 0, 101, 1 and 1, 101, 102. The
            // last row and column start no cell, which leaves 100 * 100 * 2 = 20,000 triangles.
            const int i = z * 101 + x;
            if (x < 100 && z < 100)
                hills.submeshIndices[0].insert(hills.submeshIndices[0].end(), {i, i + 101, i + 1, i + 1, i + 101, i + 102});
        }
    const auto ground = assetNamed<mesh>("box");
    ground->setShape(hills);
    world().create("hills")->add<meshCollider>()->setMesh(ground);
    for (int i = 0; i < 2000; ++i) {
        const auto o = world().create("thing");
        o->transform.setPose({randomFloat(-100, 100), randomFloat(0, 12), randomFloat(-100, 100)},
                rotation::fromEuler(0, randomFloat(0, 360), 0));
        if (i % 3 == 0) o->add<boxCollider>()->setSize({randomFloat(0.5f, 4), randomFloat(0.5f, 4), randomFloat(0.5f, 4)});
        else if (i % 3 == 1) o->add<sphereCollider>();
        else o->add<capsuleCollider>();
        // Every tenth thing gets a body, 200 in all. Being kinematic, they do not fall, so the
        // town keeps its shape while frames run.
        if (i % 10 == 0) o->add<rigidBody>()->setKinematic(true);
    }
}

// A start and a direction of length 1; whoever uses it chooses how far to go.
struct path {
    vector3 from, way;
};

// Builds the town if need be and runs a frame before anything is asked of it. The seed is set only
// while building, so a later caller goes on with the random numbers where they stand and gets
// other paths through the same town.
static std::vector<path> pathsThroughTown() {
    buildTown();
    world().runFrame(0.02f);
    std::vector<path> paths;
    for (int i = 0; i < 2000; ++i)
        paths.push_back({{randomFloat(-90, 90), randomFloat(3, 12), randomFloat(-90, 90)},
                normalized(vector3{randomFloat(-1, 1), randomFloat(-0.5f, 0.3f), randomFloat(-1, 1)})});
    return paths;
}

// Casts the same 2,000 rays both ways; the length decides how much of the town a ray can pass.
static void rays(benchmark::State& state, float length) {
    const std::vector<path> paths = pathsThroughTown();
    btCollisionWorld& bullet = physicsSystem::get().bullet().simulation;
    int ours = 0, bare = 0;
    compare(
            state, 1.2,
            [&] {
                for (const path& p : paths) {
                    rayHit hit;
                    ours += castRay(p.from, p.way, hit, length);
                }
            },
            [&] {
                for (const path& p : paths) {
                    // Bullet wants two ends instead of a direction and a length, so a ray of 50
                    // ends at the start plus 50 times the direction.
                    const btVector3 from = toBullet(p.from), to = toBullet(p.from + p.way * length);
                    // Made anew for each ray, because it remembers the nearest hit so far and
                    // would cut the next ray short.
                    btCollisionWorld::ClosestRayResultCallback hit(from, to);
                    bullet.rayTest(from, to, hit);
                    bare += hit.hasHit();
                }
            });
    state.counters["hits"] = static_cast<double>(ours) / bare;
}

BENCHMARK_CAPTURE(rays, short, 5.f)->UseManualTime();
BENCHMARK_CAPTURE(rays, long, 50.f)->UseManualTime();

/// A character feeling for the ground: a capsule thrown down, beside Bullet's own sweep.
static void capsules(benchmark::State& state) {
    const std::vector<path> paths = pathsThroughTown();
    btCollisionWorld& bullet = physicsSystem::get().bullet().simulation;
    int ours = 0, bare = 0;
    compare(
            state, 1,
            [&] {
                for (const path& p : paths) {
                    rayHit hit;
                    // The two points are the middles of the round ends, 1 apart, so with a radius
                    // of 0.4 the capsule is 1.8 high. It is thrown 5 down.
                    ours += castCapsule(p.from, p.from + vector3::up, 0.4f, vector3::down, hit, 5);
                }
            },
            [&] {
                // Bullet's height, too, is only the distance between the middles of the round
                // ends, here 1.
                btCapsuleShape shape(0.4f, 1);
                for (const path& p : paths) {
                    // Bullet places a capsule by its centre, which is 0.5 above the lower point.
                    // Thrown 5 down, it ends at 0.5 - 5 = -4.5, hence the 4.5 below.
                    const btTransform from(btQuaternion::getIdentity(), toBullet(p.from + vector3::up * 0.5f)),
                            to(btQuaternion::getIdentity(), toBullet(p.from - vector3::up * 4.5f));
                    btCollisionWorld::ClosestConvexResultCallback hit(from.getOrigin(), to.getOrigin());
                    bullet.convexSweepTest(&shape, from, to, hit);
                    bare += hit.hasHit();
                }
            });
    state.counters["hits"] = static_cast<double>(ours) / bare;
}

BENCHMARK(capsules)->UseManualTime();

/// Who is around: the colliders that a sphere touches, beside Bullet's own test.
static void overlaps(benchmark::State& state) {
    const std::vector<path> paths = pathsThroughTown();
    ref<collider> found[256];
    int ours = 0;
    std::size_t bare = 0;
    compare(
            state, 1,
            [&] {
                for (const path& p : paths) ours += overlapSphere(p.from, 5, found);
            },
            [&] {
                struct : btCollisionWorld::ContactResultCallback {
                    // Bullet reports single points of contact, and one object may have several.
                    // The set counts it once, as a list of colliders would.
                    std::unordered_set<const btCollisionObject*> who;
                    btScalar addSingleResult(btManifoldPoint& p, const btCollisionObjectWrapper*, int, int,
                            const btCollisionObjectWrapper* b, int, int) override {
                        // A positive distance means that the two are close but do not touch yet.
                        if (p.getDistance() <= 0) who.insert(b->getCollisionObject());
                        return 0;
                    }
                } each;
                btSphereShape shape(5);
                btCollisionObject object;
                object.setCollisionShape(&shape);
                for (const path& p : paths) {
                    // Without this, the objects of earlier spheres would be counted again for each
                    // later one.
                    each.who.clear();
                    object.setWorldTransform(btTransform(btQuaternion::getIdentity(), toBullet(p.from)));
                    physicsSystem::get().bullet().simulation.contactTest(&object, each);
                    bare += each.who.size();
                }
            });
    state.counters["found"] = static_cast<double>(ours) / static_cast<double>(bare);
}

BENCHMARK(overlaps)->UseManualTime();

/// A street that grew house by house, as a player builds or a way ahead is made.
static void street(benchmark::State& state) {
    const auto all = world().create("street");
    for (int i = 0; i < 4000; ++i) {
        const auto house = world().create("house", all);
        // At z = 500 the street lies well away from the town, which ends near 100, so rays cast
        // here meet only houses.
        house->transform.setPosition({2.f * static_cast<float>(i), 0, 500});
        house->add<boxCollider>();
        // A frame after every tenth house lets the street reach the physics in some 400 small
        // portions instead of one large one.
        if (i % 10 == 0) world().runFrame(0.02f);
    }
    // More frames, with nothing added, leave time for upkeep that is spread over several frames
    // before the timing begins.
    for (int i = 0; i < 100; ++i) world().runFrame(0.02f);
    btCollisionWorld& bullet = physicsSystem::get().bullet().simulation;
    int ours = 0, bare = 0;
    compare(
            state, 1.2,
            [&] {
                // One ray for each house, straight down from 5 above its centre to 4 below it. The
                // yardstick casts the same rays.
                for (int i = 0; i < 4000; ++i) ours += castRay({2.f * static_cast<float>(i), 5, 500}, vector3::down, 9);
            },
            [&] {
                for (int i = 0; i < 4000; ++i) {
                    const btVector3 from(2.f * static_cast<float>(i), 5, 500), to = from - btVector3(0, 9, 0);
                    btCollisionWorld::ClosestRayResultCallback hit(from, to);
                    bullet.rayTest(from, to, hit);
                    bare += hit.hasHit();
                }
            });
    state.counters["hits"] = static_cast<double>(ours) / bare;
    // Destroying the parent takes the 4,000 houses with it and leaves the rest of the world as it
    // was.
    world().destroyNow(all);
}

BENCHMARK(street)->UseManualTime();
