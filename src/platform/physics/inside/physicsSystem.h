#pragma once
#include "platform/physics/inside/colliderTree.h"
#include "platform/physics/inside/dirtyColliders.h"
#include "platform/physics/inside/physicsBody.h"
#include "platform/platform.h"
#include "platform/scene/componentList.h"

class bulletWorld;
class joint;
class physicsJoint;
class physicsWheel;
class wheelCollider;

/// The physics' part in a frame. Changes are only noted when they happen; `flush` carries them out before the next
/// query or step.
class physicsSystem : public frameSystem {
public:
    physicsSystem();
    ~physicsSystem() override;
    static physicsSystem& get();

    void carryRiders() override;
    void beforeSteps() override;
    void simulate(float step) override;
    void afterSteps() override;
    void sceneCleared() override;

    void add(collider&);
    void remove(collider&);
    void add(rigidBody&);
    void remove(rigidBody&);
    void add(joint&);
    void remove(joint&);
    void add(wheelCollider&);
    void remove(wheelCollider&);
    void requeueConstraint(physicsJoint&);  ///< Its settings changed: Bullet gets a new one.
    void markShapeDirty(physicsCollider&);
    void markDirty(physicsBody&);              ///< Its mass or its centre is another.
    void handleKinematicChange(physicsBody&);  ///< It became kinematic or dynamic.

    void markDirty(physicsCollider& c) { dirtyColliders_.add(c); }  ///< It became a trigger or solid.

    void markMaterialsDirty() { materialsDirty_ = true; }

    void flush(neededBy = neededBy::contact);  ///< Carries out the changes that these need; by default all.
    /// For queries of those layers alone: characters move a dozen times a frame, and few queries look for them.
    void flushFor(layerMask);

    const colliderTree& flushedTree(layerMask layers = layerMask::all) {
        flushFor(layers);
        return *tree_;
    }

    physicsBody* bodyOf(physicsCollider&);  ///< The nearest one at its object or above.

    physicsCollider* colliderByIndex(int index) const { return colliders_[index]; }

    static unsigned serialOf(const collider& c) { return c.physicsCollider_ ? c.physicsCollider_->serial : 0; }

    /// Where frames show what moved in that step: 0 as before it, 1 as after it.
    float interpolationAlpha(unsigned step) const { return step == currentStep_ ? interpolationAlpha_ : 1; }

    bulletWorld& bullet() {
        flush();
        return *bullet_;
    }

    /// From now on `takeNavigationChanges` answers where something came, went or moved that ways lead over or round:
    /// colliders without a body, and those of obstacles.
    void watchNavigationChanges();
    std::vector<bounds> takeNavigationChanges();
    void markNavigationObstacleDirty(sceneObject& o);

    void setGravity(vector3);

    vector3 gravity() const { return gravity_; }

    void ignore(collider&, collider&, bool ignored);
    static bool ignores(const collider&, const collider&);
    /// Whether the two are told when they overlap, as triggers are.
    static bool canTrigger(const physicsCollider&, const physicsCollider&);

private:
    // what an object has
    struct objectPhysics {
        physicsCollider* colliders = nullptr;
        physicsBody* body = nullptr;
    };

    struct pairEvent {  // callbacks to come
        callbackKind kind;
        ref<collider> a, b;
        unsigned lowSerial, highSerial;
        vector3 velocityA, velocityB;
        std::size_t firstContact, contactCount;  // in `eventContacts_`: as `a` sees them, then `b`
        bool notifiesA = true, notifiesB = true;
        std::size_t sequenceNumber = 0;  // in the order in which it was noted
    };

    objectPhysics& physicsOf(const transform&);
    template <class F>
    void eachColliderOfObjectAndBody(const sceneObject&, F&& visit);  // its colliders, and those of its body
    void unwatchIfUnused(transform&);
    physicsBody* bodyAtOrAbove(const transform*);
    void markSubtreeDirty(const transform&);
    void handleMove(transform&);
    void handleMove(physicsBody&);
    void flushCollider(physicsCollider&);
    bool updateShape(physicsCollider&, const physicsBody* body);  // both answer whether it has changed
    bool updateAttachment(physicsCollider&, physicsBody* body);
    void updatePose(physicsCollider&, physicsBody* body, bool shapeOrAttachmentChanged);
    void flushBody(physicsBody&);
    void detach(physicsCollider&);
    void removeFromBullet(physicsBody&);
    void clearBulletWorld();
    void requeueConstraints(physicsBody&);  // Bullet must not meet a joint without its body
    void createPendingConstraints();
    void setWheelBody(physicsWheel&, physicsBody*);
    void updateWheelBodies();
    void solveWheels(physicsBody&, float step);
    void wakeAround(physicsBody&);
    void forgetContacts(physicsBody&);

    template <class F>
    void eachRigidBody(F&& visit) {
        for (rigidBody& b : bodies_) visit(*b.physicsBody_);
    }

    const std::vector<physicsBody*>& dynamicBodies();  // which forces move, parents first
    void handleMoves();
    void handleMoves(int watcher);
    void flushDirty(neededBy);
    void requestCarryingRiders(physicsBody&);
    void addKinematicMover(physicsBody&);
    void removeKinematicMover(physicsBody&);
    void stopOutsideWorld(physicsBody&);
    void carryRider(physicsBody& rider);
    void updateRiders(bool keepRiders = false);
    void setCarrier(physicsBody&, physicsBody* carrier);
    void clearCarryLinks(physicsBody&);
    void applyForces(physicsBody&, float step);
    void applyKinematicVelocity(physicsBody&);
    void interpolate(float alpha);
    void noteNavigationChange(physicsCollider&);

    void queueOverlapCheck(physicsCollider& c) {
        if (!std::exchange(c.isOverlapCheckQueued, true)) collidersToCheck_.push_back(c.colliderIndex);
    }

    void updateTriggerOverlaps();
    void updateCollisions();
    void notifyNewTriggerListeners();
    void dispatchEvents();
    void queueEvent(callbackKind, const physicsCollider& a, const physicsCollider& b, std::span<const contactPoint> = {});
    void queueTriggerEvent(callbackKind, const colliderPair& overlap);

    std::unique_ptr<bulletWorld> bullet_;
    std::unique_ptr<colliderTree> tree_;
    std::vector<objectPhysics> physicsBySlot_;  // by the transform's slot
    std::vector<physicsCollider*> colliders_;   // by index
    std::vector<int> freeIndices_;
    componentList<rigidBody> bodies_;            // parents first
    std::vector<physicsBody*> dynamicBodies_;    // as `dynamicBodies` found them last
    std::vector<physicsBody*> kinematicMovers_;  // moved by the game, not by forces
    std::vector<physicsBody*> riders_;           // who stands on them
    dirtyColliders dirtyColliders_;
    std::vector<physicsBody*> dirtyBodies_;
    std::vector<physicsJoint*> pendingJoints_;  // which wait for one of their bodies
    componentList<wheelCollider> wheels_;
    unsigned wheelHierarchyVersion_ = 0;  // of the hierarchy in which their bodies were found
    pairList pairs_;
    std::vector<int> collidersToCheck_;  // indices of the colliders that may overlap others than in the last step
    std::vector<pairEvent> events_;
    std::vector<contactPoint> eventContacts_;          // of all of these
    std::vector<ref<component>> newTriggerListeners_;  // switched on among what touches them already
    collision reusedCollision_;                        // the last one, kept for its room
    static constexpr vector3 defaultGravity{0, -9.81f, 0};
    vector3 gravity_ = defaultGravity;
    std::vector<bounds> navigationChanges_;
    bool watchesNavigation_ = false;
    unsigned lastSerial_ = 0, currentStep_ = 1, seenCallbacksVersion_ = 0, callbackChangeStep_ = 0;
    bool mayCreateConstraints_ = false, dynamicBodiesOutdated_ = false, previousFrameEndedOnStep_ = true, materialsDirty_ = false,
         hasPendingCarries_ = false, hasNewKinematicMovers_ = false, isBulletCleared_ = false;
    float interpolationAlpha_ = 1;               // 1 during steps
    std::optional<float> secondsSinceStep_ = 0;  // covered by the frames since the last one that had a step
};
