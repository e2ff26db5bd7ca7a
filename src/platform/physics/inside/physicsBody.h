#pragma once
#include "platform/physics/inside/physicsCollider.h"
#include "platform/physics/rigidBody.h"

/// What Bullet moves: a rigidBody with its colliders, or a single collider that has none above it.
/// A body has a true pose in each step, the simulation's or, when it is kinematic, the game's. Frames between two steps
/// see it on its way.
class physicsBody : public pooled<physicsBody> {
public:
    physicsBody(rigidBody*, transform&);

    ~physicsBody() {
        expects(!isInBullet && joints.empty() && wheels.empty(), "a body that goes has left the world, and nothing hangs on it");
        expects(!isDirty && !isKinematicMover && !carrier, "a body that goes stands in no list");
    }

    static physicsBody& of(const btCollisionObject* o) { return *static_cast<physicsBody*>(o->getUserPointer()); }

    static constexpr float teleportSpeed = 50;  ///< Metres a second: more than that is a jump, which nobody sees or feels.
    rigidBody* const owner;                     ///< Null for a collider that stands alone.
    transform& objectTransform;

    // What steps and frames ask of those at rest, too, lies together.
    std::uint64_t lastMovedStep = 0;     ///< The last step in which it moved; frames of that one see it on its way.
    physicsBody* parentBody = nullptr;   ///< The nearest body of which its object is a descendant.
    physicsBody* carrier = nullptr;      ///< The moving thing on which it stands, maybe with others between.
    physicsBody* groundBody = nullptr;   ///< While carriers are looked for: what it stands on itself …
    float groundOffsetSquared = 0;       ///< … and how far beside its middle.
    int framesSinceKinematicMotion = 3;  ///< Frames with a step since others took it along last; from 3 on it rests.
    bool isInBullet = false, isDirty = false, isKinematicMover = false, beganStepAwake = false, isLimb = false;
    std::vector<class physicsWheel*> wheels;

    btRigidBody bulletBody;
    std::vector<physicsCollider*> colliders;  ///< All its colliders, triggers too.
    std::vector<class physicsJoint*> joints;  ///< Which tie it to others while it is in the world.
    int hierarchyDepth = 0;                   ///< Of its object in the scene.

    btTransform currentPose,
            previousPose;           ///< The object after the last step and before it, if it moved in that one; else both are the same.
    btTransform centerOfMassFrame;  ///< Bullet's frame in the object's: centre of mass, and axes in which it turns evenly.
    btVector3 velocityBeforeStep{0, 0, 0};              ///< Before the last step.
    btVector3 appliedAcceleration{0, 0, 0};             ///< What pulls at it, as an acceleration.
    vector3 lastKnownPosition, lastKnownLocalPosition;  ///< Where its transform was when the physics last looked.
    rotation lastKnownRotation, lastKnownLocalRotation;
    bool isBeyondWorldLimit = false, hasReportedRunaway = false;  ///< Put out of reach; told that it ran off.

    // Others take it along: the game, a moving parent, or what it stands on.
    struct motion {
        btVector3 linear{0, 0, 0}, angular{0, 0, 0};
    };

    motion kinematicVelocity;      ///< How fast, in this step. It has gone that way already.
    bool mayHaveRiders = false;    ///< Is a carrier, or was one.
    bool mustCarryRiders = false;  ///< Moved, which its riders have not followed yet …
    btTransform carryStartPose;    ///< … from where.
    /// Its `groundBody` if the contacts say so and none lies nearer below it.
    void considerGround(physicsBody& ground, const btPersistentManifold&, float normalSign);
    void setGroundFromWheels();
    motion kinematicVelocityFrom(const physicsBody& carrier) const;
    // A character that hangs on a free body, a cart on which it stands, goes with it: its velocity counts from there, too.
    physicsBody* referenceBody = nullptr;  ///< As in the last step …
    btVector3 referenceVelocity{0, 0, 0};  ///< … and how fast that went where the character is.
    void updateReferenceBody(physicsBody*);

    bool isDynamic() const { return owner && !owner->isKinematic; }

    bool isAwake() const { return beganStepAwake || bulletBody.isActive(); }  ///< Also in the step in which it falls asleep.

    bool isKinematicMotionOver() const { return framesSinceKinematicMotion >= 3; }

    btTransform lastKnownPose() const { return btTransform(toBullet(lastKnownRotation), toBullet(lastKnownPosition)); }

    bool hasTransformChanged() const;       ///< Its transform is elsewhere …
    bool hasLocalTransformChanged() const;  ///< … and not only because a parent is.
    void beginStepMove();                   ///< Before it moves in one.
    bool hasMovedThisStep() const;          ///< Frames see it between its two poses.
    void interpolate(float alpha);
    void acceptDynamicMove();                     ///< The game put a dynamic one where its transform is.
    void acceptKinematicMove(bool movedLocally);  ///< Also of a dynamic one, by a parent.
    void addKinematicMotion(const btTransform&);  ///< Bullet's body was there before.
    /// The frames since their last step covered so many seconds; none: this is not the first step of a frame.
    void measureKinematicVelocity(std::optional<float> secondsSinceStep, float stepSeconds);
    void rebuild();  ///< Shape, centre of mass and inertia from its parts; not while in the world.

    void placeBulletBody() { bulletBody.setWorldTransform(currentPose * centerOfMassFrame); }  ///< Puts Bullet's body where the object is.

    void updateSleepingThresholds();  ///< Finds how slow it must be to fall asleep …

    void setLimbSleepingThresholds() { bulletBody.setSleepingThresholds(0.8f, 3); }  ///< … or, in this step, what lies among limbs.

    void updateLastKnownPose();
    void writeTransform(const btTransform&);

private:
    motion frameMotion_, stepMotion_, frameVelocity_;  // since the last step; what the frames add to `kinematicVelocity`
    btVector3 gameCorrection_{0, 0, 0};                // by the game, in the last step
    vector3 gameLocalPosition_;                        // by the game, in its parent
    rotation gameLocalRotation_;
    btCollisionShape* buildShape(const std::vector<physicsCollider*>& solidColliders, float mass, btVector3& inertia);
    std::unique_ptr<btCompoundShape> compound_;
    btEmptyShape emptyShape_;
};
