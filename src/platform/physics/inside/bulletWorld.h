#pragma once
#include "platform/physics/inside/physicsSystem.h"
#include <BulletCollision/CollisionDispatch/btConvexConvexAlgorithm.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>

/// Bullet's simulation with all that it needs. Its bodies belong to physicsBody.
class bulletWorld {
    class dispatcher : public btCollisionDispatcher {
    public:
        using btCollisionDispatcher::btCollisionDispatcher;
        bool needsCollision(const btCollisionObject*, const btCollisionObject*) override;
    };

    class polyhedronTriangleAlgorithm : public btConvexConvexAlgorithm {
    public:
        struct factory : CreateFunc {
            using CreateFunc::CreateFunc;

            btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& i, const btCollisionObjectWrapper* a,
                    const btCollisionObjectWrapper* b) override {
                return new (i.m_dispatcher1->allocateCollisionAlgorithm(sizeof(polyhedronTriangleAlgorithm)))
                        polyhedronTriangleAlgorithm(i.m_manifold, i, a, b, m_pdSolver, 0, 0);
            }
        };

        using btConvexConvexAlgorithm::btConvexConvexAlgorithm;
        void processCollision(const btCollisionObjectWrapper*, const btCollisionObjectWrapper*, const btDispatcherInfo&,
                btManifoldResult*) override;
    };

    class dynamicsWorld : public btDiscreteDynamicsWorld {
    public:
        using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;

        // Poses, velocities and gravity of all bodies are set before the step.
        void saveKinematicState(btScalar) override {}

        void applyGravity() override {}

        void synchronizeMotionStates() override {}

        void createPredictiveContacts(btScalar) override {}  // they know no colliders; fast bodies are stopped when they move

        void solveConstraints(btContactSolverInfo&) override;
        void integrateTransforms(btScalar) override;

        // Bullet walks through all bodies several times a step. Here it meets those that may move, in the same order.
        void advance(btScalar step);

        /// Calls `visit(manifold)` for all that touch, or for those of which one is awake.
        template <class F>
        void eachManifold(bool includeAsleep, F&& visit) {
            for (int i = 0; i < m_dispatcher1->getNumManifolds(); ++i) {
                btPersistentManifold& m = *m_dispatcher1->getManifoldByIndexInternal(i);
                if (includeAsleep || physicsBody::of(m.getBody0()).isAwake() || physicsBody::of(m.getBody1()).isAwake()) visit(m);
            }
        }

        /// The same with `visit(point, collider, other collider)` for each contact of these.
        template <class F>
        void eachContact(bool includeAsleep, F&& visit) {
            eachManifold(includeAsleep, [&](btPersistentManifold& m) {
                for (int k = 0; k < m.getNumContacts(); ++k) {
                    btManifoldPoint& p = m.getContactPoint(k);
                    physicsCollider *a = physicsSystem::get().colliderByIndex(p.m_index0),
                                    *b = physicsSystem::get().colliderByIndex(p.m_index1);
                    if (a && b) visit(p, *a, *b);
                }
            });
        }

        void updateAabbs() override;
        void calculateSimulationIslands() override;

    private:
        void rotateCcdStoppedBodies(btScalar step);
        void preventMeshTunneling();
        void collectAwake();
        btAlignedObjectArray<btRigidBody*> allNonStatic_;
        std::vector<btRigidBody*> dynamic_;  // those that forces move
    };

    btDefaultCollisionConfiguration configuration_;
    btGjkEpaPenetrationDepthSolver penetrationSolver_;
    polyhedronTriangleAlgorithm::factory polyhedronTriangleFactory_{&penetrationSolver_};
    dispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btSequentialImpulseConstraintSolver solver_;

public:
    bulletWorld();
    ~bulletWorld();
    void refreshContactMaterials();  ///< Contacts keep the friction that they began with.
    dynamicsWorld simulation{&dispatcher_, &broadphase_, &solver_, &configuration_};
};
