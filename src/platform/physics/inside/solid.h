#pragma once
#include "platform/physics/inside/placedCollider.h"
#include "platform/physics/rigidBody.h"

/// What Bullet moves: a rigidBody with its colliders, or a single collider that has none above it.
/// Of the two poses of a body, the true one is the simulation's; the picture sees one between two steps.
class solid : public recycled<solid> {
public:
    solid(rigidBody*, transform&);

    rigidBody* const owner;                   ///< Null for a collider that stands alone.
    transform& place;
    btRigidBody bullet;
    std::vector<placedCollider*> parts;       ///< All its colliders, triggers too.
    std::vector<class placedJoint*> joints;   ///< Which tie it to others while it is in the world.
    solid* above = nullptr;                   ///< The nearest body of which its object is a descendant.
    int depth = 0;                            ///< Of its object in the scene.

    btTransform now, before;                  ///< The object after the last step and before it.
    btTransform frame;                        ///< Bullet's frame in the object's: centre of mass, and axes in which it turns evenly.
    btVector3 velocityBefore{0, 0, 0}, spinBefore{0, 0, 0};  ///< Before the last step.
    btVector3 carried{0, 0, 0}, carriedSpin{0, 0, 0};        ///< How far its parents took it since the last step.
    std::optional<vector3> ownCenterOfMass;
    vector3 seenPosition, seenLocalPosition;  ///< Where its transform was when the physics last looked.
    rotation seenTurn, seenLocalTurn;
    bool inWorld = false, listed = false, moving = false, written = false, woke = false;
    int still = 0;                            ///< Steps since something else moved it.

    bool isDynamic() const { return owner && !owner->isKinematic; }
    void rebuild();                           ///< Shape, centre of mass and inertia from its parts; not while in the world.
    void follow() { bullet.setWorldTransform(now * frame); }  ///< Puts Bullet's body where the object is.
    void setRestless(bool state) { state ? bullet.setSleepingThresholds(0.3f, 0.45f) : bullet.setSleepingThresholds(0.1f, 0.15f); }  ///< Joints never come to rest quite.
    void look();                              ///< Remembers where the transform is.
    void write(const btTransform&);           ///< Moves the transform.

private:
    btCollisionShape* shapeOf(const std::vector<placedCollider*>& hard, float mass, btVector3& inertia);
    std::unique_ptr<btCompoundShape> compound_;
    btEmptyShape none_;
};
