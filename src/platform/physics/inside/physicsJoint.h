#pragma once
#include "platform/physics/inside/bullet.h"
#include "platform/physics/joint.h"
#include <algorithm>
#include <memory>

class physicsBody;

/// How a joint gives way: along and about the three axes of a frame in its object.
class jointLimits {
public:
    explicit jointLimits(vector3 anchor) : frame_(btQuaternion::getIdentity(), toBullet(anchor)) {}

    void setAxes(vector3 x, vector3 nearY);

    struct range {
        float low = 0, high = 0, spring = 0, damper = 0;
    };

    /// In either order: data may have the limits the wrong way round.
    static range between(float a, float b, float spring = 0, float damper = 0) { return {std::min(a, b), std::max(a, b), spring, damper}; }

    range linear[3];   ///< Metres.
    range angular[3];  ///< Degrees, as the joint's own body turns.

    const btTransform& frame() const { return frame_; }

private:
    btTransform frame_;
};

/// A joint that is switched on, as the physics has it. Its constraint is there while both bodies are.
class physicsJoint {
public:
    explicit physicsJoint(joint& j) : owner(j) {}

    joint& owner;
    physicsBody *ownBody = nullptr, *otherBody = nullptr;  ///< With a constraint only; `otherBody` is null for the world.
    std::unique_ptr<btGeneric6DofSpring2Constraint> constraint;

    void createConstraint(physicsBody& own, physicsBody* other);
    void followParent();  ///< For one without another body: it follows its parent, or stays in the world.
};
