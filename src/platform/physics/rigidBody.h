#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class physicsBody;

/// Along and about which axes of the world a body cannot move.
struct axisLocks {
    bool moveX = false, moveY = false, moveZ = false, turnX = false, turnY = false, turnZ = false;
    bool operator==(const axisLocks&) const = default;
};

/// Makes an object fall, push and be pushed, with all colliders on it and below it that have no nearer body.
/// Writing its transform moves it at once. Forces wait for the next physics step and add to the velocity that it has
/// then, also to one written after them.
/// What stands on something that the game moves is taken along, as by a moving parent: nothing slides. Its velocity
/// counts from there, until it leaves.
/// Steps see where it is. Frames that end between two steps see it on its way from one to the other, so that it never
/// jerks; a frame of whole steps after another one, as tests have them, sees the true place as well.
class rigidBody : public component {
public:
    setting<float> mass = 1;  ///< Kilograms.
    setting<bool> useGravity = true;
    setting<bool> isKinematic = false;     ///< Only its transform moves it; forces and blows do nothing.
    setting<bool> freezeRotation = false;  ///< About all axes, beside the locks.
    setting<axisLocks> locks;
    float drag = 0;  ///< Loses drag × speed each second.
    float angularDrag = 0.05f;
    float maxAngularSpeed = 50;  ///< Radians a second.

    void setMass(float);
    void setUseGravity(bool);
    void setKinematic(bool);  ///< Becoming kinematic loses the velocity.
    void setFreezeRotation(bool);
    void setLocks(axisLocks);

    vector3 velocity() const { return velocity_; }  ///< Of the centre of mass, metres a second.

    void setVelocity(vector3);
    /// Of what takes it along, at its place. `velocity()` counts from there: both together are the one in the world.
    vector3 platformVelocity() const;

    vector3 angularVelocity() const { return angularVelocity_; }  ///< In the world, radians a second.

    void setAngularVelocity(vector3);
    vector3 velocityAt(vector3 point) const;  ///< Of that point of it.
    vector3 centerOfMass() const;             ///< In its own frame; where its colliders have it, unless it was set.
    vector3 worldCenterOfMass() const;
    void setCenterOfMass(vector3 local);
    float inertia(vector3 axis) const;  ///< About an axis of the world through its centre of mass; endless when it cannot turn.

    /// Its own pull in place of the scene's, an acceleration; `useGravity` switches either. Another one wakes it.
    void setGravity(vector3 acceleration);
    void resetGravity();  ///< The scene's again.

    void addForce(vector3, forceMode = forceMode::force);
    void addForceAt(vector3 force, vector3 point, forceMode = forceMode::force);
    void addRelativeForce(vector3 inOwnAxes, forceMode = forceMode::force);
    void addTorque(vector3, forceMode = forceMode::force);
    void addRelativeTorque(vector3 inOwnAxes, forceMode = forceMode::force);
    /// Weaker with the distance, nothing from the radius on. It pushes as if the centre lay `lift` metres lower;
    /// from its own middle a body is pushed straight up.
    void addExplosionForce(float force, vector3 center, float radius, float lift = 0, forceMode = forceMode::force);

    bool isAsleep() const;  ///< At rest, until something touches or pushes it.
    void wakeUp();

protected:
    void switchedOn() override;
    void switchedOff() override;

private:
    friend class physicsSystem;
    friend class physicsBody;
    void queueForce(vector3 force, forceMode);
    void queueTorque(vector3 torque, forceMode);

    vector3 velocity_, angularVelocity_;

    struct pendingForces {
        vector3 acceleration, velocityChange, torque, angularImpulse, angularAcceleration, angularVelocityChange;
    };

    pendingForces pendingForces_;  // until the next step
    bool hasPendingForces_ = false;
    std::optional<vector3> customCenterOfMass_, customGravity_;
    physicsBody* physicsBody_ = nullptr;  // in the physics; none while switched off
};
