#include "benchmarks/compare.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/inside/bullet.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/wheelCollider.h"
#include "platform/platform.h"

/// A frame with a hundred cars that drive in circles, or fifty frames with a hundred parked ones, beside as many bare Bullet
/// boxes that glide over a floor with four rays each. At 2.6 GHz a frame should take 0.4 ms, and 0.01 ms with parked ones.
static void cars(benchmark::State& state, bool parked) {
    constexpr int count = 100;
    const auto placeOf = [](int i) { return vector3{40 * static_cast<float>(i % 10), 0.73f, 40 * static_cast<float>(i / 10)}; };
    world().clear(true);
    const auto floor = world().create("floor");
    floor->transform.setPosition({0, -0.5f, 0});
    floor->add<boxCollider>()->setSize({2000, 1, 2000});
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase pairs;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld bare(&dispatcher, &pairs, &solver, &configuration);
    bare.setGravity({0, 0, 0});
    bare.setForceUpdateAllAabbs(false);
    btBoxShape ground({1000, 0.5f, 1000}), hull({0.95f, 0.5f, 2.2f});
    btVector3 inertia;
    hull.calculateLocalInertia(3000, inertia);
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    const auto add = [&](btCollisionShape& shape, float mass, vector3 at) {
        bodies.push_back(std::make_unique<btRigidBody>(mass, nullptr, &shape, inertia));
        bodies.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), toBullet(at)));
        bodies.back()->setLinearVelocity({0, 0, mass > 0 ? 5.f : 0});
        bodies.back()->setActivationState(DISABLE_DEACTIVATION);
        bare.addRigidBody(bodies.back().get());
    };
    add(ground, 0, {0, -0.5f, 0});

    const vector3 wheels[] = {{-0.8f, -0.2f, 1.4f}, {0.8f, -0.2f, 1.4f}, {-0.8f, -0.2f, -1.4f}, {0.8f, -0.2f, -1.4f}};
    for (int i = 0; i < count; ++i) {
        add(hull, 3000, placeOf(i));
        const auto car = world().create("car");
        car->transform.setPosition(placeOf(i));
        car->add<boxCollider>()->setSize({1.9f, 1, 4.4f});
        const auto body = car->add<rigidBody>();
        body->setMass(3000);
        body->setCenterOfMass({0, -0.35f, 0});
        for (const vector3& at : wheels) {
            const auto o = world().create("wheel", car);
            o->transform.setLocalPosition(at);
            const auto w = o->add<wheelCollider>();
            if (parked) w->brake = 4000;
            else if (at.z > 0) w->steering = 15;
            else w->motor = 150;
        }
    }
    for (int i = 0; i < 300; ++i) world().runFrame(0.02f);
    compare(
            state, 0.8,
            [parked] {
                for (int i = parked ? 50 : 1; i--;) world().runFrame(0.02f);
            },
            [&] {
                for (const auto& b : bodies)
                    if (b->getInvMass() > 0)
                        for (const vector3& at : wheels) {
                            const btVector3 from = b->getWorldTransform() * toBullet(at), to = from - btVector3(0, 0.65f, 0);
                            btCollisionWorld::ClosestRayResultCallback hit(from, to);
                            bare.rayTest(from, to, hit);
                            benchmark::DoNotOptimize(hit.m_closestHitFraction);
                        }
                bare.stepSimulation(0.02f, 0);
            });
    for (auto& b : bodies) bare.removeRigidBody(b.get());
    world().clear(true);
}

BENCHMARK_CAPTURE(cars, driving, false)->UseManualTime();
BENCHMARK_CAPTURE(cars, parked, true)->UseManualTime();
