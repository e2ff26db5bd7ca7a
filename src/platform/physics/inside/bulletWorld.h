#pragma once
#include "platform/physics/inside/placedCollider.h"

/// Bullet's simulation with all that it needs. Its bodies belong to solids.
class bulletWorld {
    class dispatcher : public btCollisionDispatcher {
    public:
        using btCollisionDispatcher::btCollisionDispatcher;
        bool needsCollision(const btCollisionObject*, const btCollisionObject*) override;
    };
    class steps : public btDiscreteDynamicsWorld {
    public:
        using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
        // Poses, velocities and gravity of all bodies are set before the step.
        void saveKinematicState(btScalar) override {}
        void applyGravity() override {}
        void synchronizeMotionStates() override {}
        void createPredictiveContacts(btScalar) override {}  // they know no colliders; fast bodies are stopped when they move
        void solveConstraints(btContactSolverInfo&) override;
        void integrateTransforms(btScalar) override;
    };
    btDefaultCollisionConfiguration configuration_;
    dispatcher dispatcher_{&configuration_};
    btDbvtBroadphase pairs_;
    btSequentialImpulseConstraintSolver solver_;

public:
    bulletWorld();
    ~bulletWorld() { dropAllPairs(pairs_, &dispatcher_); }
    void refreshSurfaces();                   ///< Contacts keep the friction that they began with.
    steps simulation{&dispatcher_, &pairs_, &solver_, &configuration_};
};
