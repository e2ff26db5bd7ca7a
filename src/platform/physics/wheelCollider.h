#pragma once
#include "platform/math/math.h"
#include "platform/scene/component.h"

class physicsWheel;

/// A wheel on a spring that works along its object's down. It belongs to the nearest rigidBody on its object or above it,
/// and stands on anything solid but that body and what hangs on it.
/// The body sleeps on its wheels as on its colliders. It wakes when the ground moves or goes, or when motor or brake
/// are others than when it fell asleep.
class wheelCollider : public component {
public:
    vector3 center;                       ///< In its own frame, with the spring pressed together.
    float radius = 0.35f, travel = 0.3f;  ///< Metres, by the object's scale.
    float mass = 20;                      ///< Kilograms, which count for its turning only.
    float spring = 60000;                 ///< Newtons a metre.
    float damper = 6000;                  ///< Newtons that brake each metre a second.
    float grip = 1.1f;                    ///< The most that it holds, along and sideways together, as a share of its load.

    // Written by the vehicle, read in each step.
    float steering = 0;  ///< Degrees to the right.
    float motor = 0;     ///< Newton metres, forward.
    float brake = 0;     ///< Newton metres that stop it; they never turn it back.

    /// Where it stands. Speeds count from the ground's, and slips are shares of the wheel's speed over it, of 2 m/s at least:
    /// from 0.25 sideways on it drifts.
    struct contact {
        vector3 point, normal;
        ref<collider> ground;
        float load = 0;          ///< Newtons.
        float forwardSlip = 0;   ///< Positive when it spins, −1 when it slides without turning.
        float sidewaysSlip = 0;  ///< Positive to its right.
    };

    const contact& groundContact() const { return groundContact_; }  ///< In the air all of it is 0.

    bool isOnGround() const { return groundContact_.load > 0; }

    float rpm() const;                                       ///< Forward is positive, rolling free too.
    void getVisualPose(vector3& position, rotation&) const;  ///< Where its picture belongs: sprung, steered and turned.

protected:
    void switchedOn() override;
    void switchedOff() override;

private:
    friend class physicsSystem;
    friend class physicsWheel;
    contact groundContact_;
    physicsWheel* physicsWheel_ = nullptr;  // in the physics; none while switched off
};
