#include "benchmarks/compare.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/inside/bullet.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"
#include "platform/platform.h"

static vector3 placeOf(int i) {
    return {1.3f * static_cast<float>(i % 10), 1 + 1.5f * static_cast<float>(i / 100), 1.3f * static_cast<float>(i / 10 % 10)};
}

/// A frame with 500 boxes, falling or asleep, beside the same boxes in Bullet alone.
static void boxes(benchmark::State& state, bool asleep) {
    world().clear(true);
    const auto floor = world().create("floor");
    floor->transform.setPosition({0, -0.5f, 0});
    floor->add<boxCollider>()->setSize({200, 1, 200});
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase pairs;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld bare(&dispatcher, &pairs, &solver, &configuration);
    bare.setGravity({0, -9.81f, 0});
    bare.setForceUpdateAllAabbs(false);
    bare.getSolverInfo().m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
    btBoxShape ground({100, 0.5f, 100}), cube({0.5f, 0.5f, 0.5f});
    btVector3 inertia;
    cube.calculateLocalInertia(1, inertia);
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    const auto add = [&](btCollisionShape& shape, float mass, vector3 at) {
        bodies.push_back(std::make_unique<btRigidBody>(mass, nullptr, &shape, inertia));
        bodies.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), toBullet(at)));
        bodies.back()->setFriction(0.77f);
        bodies.back()->setSleepingThresholds(0.1f, 0.15f);
        bare.addRigidBody(bodies.back().get());
    };
    add(ground, 0, {0, -0.5f, 0});
    std::vector<ref<rigidBody>> ours;
    for (int i = 0; i < 500; ++i) {
        add(cube, 1, placeOf(i));
        const auto o = world().create("crate");
        o->transform.setPosition(placeOf(i));
        o->add<boxCollider>();
        ours.push_back(o->add<rigidBody>());
    }
    if (asleep)
        for (int i = 0; i < 600; ++i) world().runFrame(0.02f), bare.stepSimulation(0.02f, 0);
    int step = 0;
    compare(
            state, 1.5, [&] { world().runFrame(0.02f); },
            [&] {
                bare.stepSimulation(0.02f, 0);
                if (asleep || ++step % 100) return;
                for (int i = 0; i < 500; ++i) {  // up again, all of them
                    ours[i]->object().transform.setPose(placeOf(i), {});
                    ours[i]->setVelocity({});
                    bodies[i + 1]->setWorldTransform(btTransform(btQuaternion::getIdentity(), toBullet(placeOf(i))));
                    bodies[i + 1]->setLinearVelocity({0, 0, 0});
                    bodies[i + 1]->activate(true);
                }
            });
    for (auto& b : bodies) bare.removeRigidBody(b.get());
    world().clear(true);
}

BENCHMARK_CAPTURE(boxes, awake, false)->UseManualTime();
BENCHMARK_CAPTURE(boxes, asleep, true)->UseManualTime();

/// The end of a scene with 20,000 bodies, each in a zone, beside that of one with 10,000: what leaves must not be looked for.
static void clearingZones(benchmark::State& state) {
    world().clear(true);
    const auto fill = [](int count) {
        for (int i = 0; i < count; ++i) {
            const auto body = world().create("body"), zone = world().create("zone");
            for (const auto& o : {body, zone})
                o->transform.setPosition({3 * static_cast<float>(i % 100), 0, 3 * static_cast<float>(i / 100)});
            body->add<boxCollider>();
            body->add<rigidBody>()->setUseGravity(false);
            zone->add<sphereCollider>()->setTrigger(true);
        }
        world().runFrame(0.02f);
    };
    const auto clear = [] { world().clear(true); };
    fill(20000);
    compare(
            state, 2.5, clear, clear, [&] { fill(20000); }, [&] { fill(10000); });
    world().clear(true);
}

BENCHMARK(clearingZones)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The frame in which 1000 boxes come at once, beside their places being put into a bare tree of Bullet's.
static void comingAtOnce(benchmark::State& state) {
    world().clear(true);
    const auto at = [](int i) { return vector3(3 * static_cast<float>(i % 32), 0, 3 * static_cast<float>(i / 32)); };
    const auto come = [&] {
        for (int i = 0; i < 1000; ++i) {
            const auto o = world().create("box");
            o->transform.setPosition(at(i));
            o->add<boxCollider>();
        }
        world().runFrame(0.02f);
    };
    const auto bare = [&] {
        btDbvt tree;
        for (int i = 0; i < 1000; ++i) tree.insert(btDbvtVolume::FromCR(toBullet(at(i)), 0.5f), nullptr);
    };
    compare(state, 12, come, bare, [] { world().clear(true); });
}

BENCHMARK(comingAtOnce)->UseManualTime()->Unit(benchmark::kMillisecond);

/// 400 zones within one another, beside 16 crowds of 100, which are as many pairs.
static void crowd(benchmark::State& state) {
    world().clear(true);
    const auto fill = [](int count, int crowds) {
        for (int i = 0; i < count; ++i) {
            const auto o = world().create("zone");
            o->transform.setPosition({10 * static_cast<float>(i % crowds), 0, 0});
            o->add<sphereCollider>()->setTrigger(true);
            o->add<rigidBody>()->setUseGravity(false);
        }
        for (int i = 0; i < 3; ++i) world().runFrame(0.02f);
    };
    const auto clear = [] { world().clear(true); };
    compare(
            state, 1.5, [&] { fill(400, 1); }, [&] { fill(1600, 16); }, clear, clear);
}

BENCHMARK(crowd)->UseManualTime()->Unit(benchmark::kMillisecond);
