#pragma once
#include "platform/physics/inside/colliderTree.h"
#include "platform/physics/wheelCollider.h"

class physicsBody;

/// A wheel that is switched on, as the physics has it.
class physicsWheel : public pooled<physicsWheel> {
public:
    explicit physicsWheel(wheelCollider&);
    wheelCollider& owner;
    physicsBody* body = nullptr;                             ///< To which it belongs.
    float spin = 0;                                          ///< Radians a second.
    float suspensionLength = 0, suspensionLengthBefore = 0;  ///< How far the spring lets it down, after the last step and before it.
    float spinAngle = 0, spinAngleBefore = 0;                ///< Radians.
    unsigned lastAwakeStep = 0;                              ///< The last step in which its body was awake.

    const physicsCollider* groundCollider() const;  ///< Null in the air, or when it has gone.
    bool mustWakeBody() const;                      ///< Something is not as it was when its body fell asleep.

    // One step, in this order. Speeds are those that its body is about to have.
    struct bodyVelocity {
        btVector3 linear, angular;
    };

    void prepare(const colliderTree&, const bodyVelocity& before, bodyVelocity&, float step);
    void solve(bodyVelocity&);
    void finish(const bodyVelocity&, float step);

private:
    /// A direction in which the wheel and the ground push each other.
    struct axis {
        btVector3 direction{0, 0, 0}, torqueAxis{0, 0, 0}, angularComponent{0, 0, 0};  // the last: how the body turns by it
        float inverseEffectiveMass = 1;
        float surfaceSpeed = 0, impulse = 0;
        void set(const btVector3& newDirection, const btVector3& arm, const btRigidBody&, const btVector3& groundVelocity);

        float speed(const bodyVelocity& velocity) const {
            return velocity.linear.dot(direction) + velocity.angular.dot(torqueAxis) - surfaceSpeed;
        }

        void applyTotalImpulse(float to, const btRigidBody&, bodyVelocity&);
    };

    bool canStandOn(const physicsCollider&) const;
    void pushGround(const physicsCollider&, const bodyVelocity&) const;

    int groundIndex_ = -1;       // the ground's `colliderIndex`, -1 in the air
    unsigned groundSerial_ = 0;  // its `serial`: a later one may have the same index
    float lastMotor_ = 0, lastBrake_ = 0;
    axis normalAxis_, forwardAxis_, sideAxis_;
    btVector3 contactPoint_{0, 0, 0};
    float radius_ = 0, inertia_ = 0, drivenSpin_ = 0, maxBrakeImpulse_ = 0;  // drivenSpin_: by its motor alone
    float softness_ = 0, bias_ = 0, bumpStopBias_ = 0;  // of the spring: how it yields, how fast it wants to lift, and the same at its end
    float speedOverGround_ = 0;
};
