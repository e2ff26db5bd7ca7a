#include "benchmarks/compare.h"
#include "damage/ragdoll/ragdollBuilder.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsJoint.h"
#include "platform/physics/sphereCollider.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// The same bones, masses and joints in Bullet alone.
class bareBodies {
public:
    bareBodies() {
        world_.setGravity({0, -9.81f, 0});
        world_.setForceUpdateAllAabbs(false);
        world_.getSolverInfo().m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
        add(std::make_unique<btBoxShape>(btVector3(100, 0.5f, 100)), 0, btTransform(btQuaternion::getIdentity(), {0, -0.5f, 0}));
    }

    ~bareBodies() {
        for (auto& j : joints_) world_.removeConstraint(j.get());
        for (auto& b : bodies_) world_.removeRigidBody(b.get());
    }

    void add(const ragdollBuilder& r) {
        std::unordered_map<const transform*, btRigidBody*> made;
        for (const auto& b : r.bones) {
            const transform& t = *b->boneTransform;
            vector3 center;
            btQuaternion turn = btQuaternion::getIdentity();
            std::unique_ptr<btCollisionShape> shape;
            if (const auto box = t.object().get<boxCollider>())
                center = box->center, shape = std::make_unique<btBoxShape>(toBullet(box->size() * 0.5f));
            else if (const auto ball = t.object().get<sphereCollider>())
                center = ball->center, shape = std::make_unique<btSphereShape>(ball->radius);
            else {
                const auto c = t.object().get<capsuleCollider>();
                center = c->center;
                const float length = c->height - 2 * c->radius;
                if (c->axis() == capsuleCollider::axes::y) shape = std::make_unique<btCapsuleShape>(c->radius, length);
                else if (c->axis() == capsuleCollider::axes::x) shape = std::make_unique<btCapsuleShapeX>(c->radius, length);
                else shape = std::make_unique<btCapsuleShapeZ>(c->radius, length);
            }
            const btTransform middle(turn, toBullet(center)), place = btTransform(toBullet(t.rotation()), toBullet(t.position())) * middle;
            btRigidBody& body = add(std::move(shape), b->mass, place);
            made[&t] = &body;
            middles_[&body] = middle;
            if (!b->parent) continue;
            btRigidBody& above = *made.at(b->parent.get());
            const auto& rest = b->joint->restPose;
            const btTransform inParent =
                    middles_[&above].inverse() * btTransform(toBullet(rest.orientation), toBullet(rest.position)).inverse();
            auto j = std::make_unique<btGeneric6DofSpring2Constraint>(above, body, inParent, middle.inverse());
            const float limits[][2] = {{b->limits.x, b->limits.y}, {-b->swingLimit, b->swingLimit}, {0, 0}};
            for (int i = 0; i < 3; ++i)
                j->setLimit(i, 0, 0), j->setLimit(i + 3, limits[i][0] * degreesToRadians, limits[i][1] * degreesToRadians);
            j->setOverrideNumSolverIterations(15);
            world_.addConstraint(j.get(), true);
            joints_.push_back(std::move(j));
        }
    }

    void step() { world_.stepSimulation(0.02f, 0); }

private:
    btRigidBody& add(std::unique_ptr<btCollisionShape> shape, float mass, const btTransform& place) {
        btVector3 inertia(0, 0, 0);
        if (mass > 0) shape->calculateLocalInertia(mass, inertia);
        bodies_.push_back(std::make_unique<btRigidBody>(mass, nullptr, shape.get(), inertia));
        bodies_.back()->setWorldTransform(place);
        bodies_.back()->setDamping(0, 0.02f);
        world_.addRigidBody(bodies_.back().get());
        shapes_.push_back(std::move(shape));
        return *bodies_.back();
    }

    btDefaultCollisionConfiguration configuration_;
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase pairs_;
    btSequentialImpulseConstraintSolver solver_;
    btDiscreteDynamicsWorld world_{&dispatcher_, &pairs_, &solver_, &configuration_};
    std::vector<std::unique_ptr<btCollisionShape>> shapes_;
    std::vector<std::unique_ptr<btRigidBody>> bodies_;
    std::vector<std::unique_ptr<btTypedConstraint>> joints_;
    std::unordered_map<const btRigidBody*, btTransform> middles_;
};

/// Ten bodies of eleven bones fall from 3 m, for two seconds.
static void limpBodies(benchmark::State& state) {
    std::unique_ptr<bareBodies> bare;
    const auto begin = [&] {
        world().clear(true);
        buildFromText(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } })");
        bare = std::make_unique<bareBodies>();
        for (int i = 0; i < 10; ++i) {
            buildFromText(R"({ "template": "figure", "animator": { "enabled": false }, "children": [ { "name": "body", "active": false } ],
                "localPosition": [)"
                    + std::to_string(2 * i) + R"(, 3, 0], "ragdollBuilder": { "animator": "." } })");
            bare->add(*world().all<ragdollBuilder>().back());
        }
        world().runFrame(0.02f);
        bare->step();
    };
    begin();
    compare(
            state, 1.2,
            [] {
                for (int i = 0; i < 100; ++i) world().runFrame(0.02f);
            },
            [&] {
                for (int i = 0; i < 100; ++i) bare->step();
            },
            begin);
    bare.reset();
    world().clear(true);
}

BENCHMARK(limpBodies)->UseManualTime();
