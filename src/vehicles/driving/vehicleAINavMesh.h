#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/sceneObject.h"

class drivenVehicle;
class inputActionManager;
class rigidBody;

/// Drives a vehicle toward a target as a person would: slower before corners and near the goal, never quite straight, giving
/// way to others like it and to people, and back and round what it has run into.
class vehicleAINavMesh : public component {
public:
    /// It slows down in bends, where the goal's own forward turns off its way, or before the goal.
    enum class BrakeCondition { NeverBrake, TargetDirectionDifference, TargetDistance };

    float maxSpeed = 0;                          ///< Miles an hour, like all its speeds.
    float m_CautiousSpeedFactor = 0.05f;         ///< Of that, at full caution: …
    float m_CautiousMaxAngle = 50;               ///< … in a bend of so many degrees, …
    float m_CautiousMaxDistance = 100;           ///< … or at the goal. From so many metres before it on it slows down.
    float m_CautiousAngularVelocityFactor = 30;  ///< What its own turning, in radians a second, counts as a bend.
    float m_SteerSensitivity = 0.05f, m_AccelSensitivity = 0.04f, m_BrakeSensitivity = 1;
    float m_LateralWanderDistance = 3, m_LateralWanderSpeed = 0.1f, m_AccelWanderAmount = 0.1f, m_AccelWanderSpeed = 0.1f;
    BrakeCondition m_BrakeCondition = BrakeCondition::TargetDistance;
    bool m_Driving = false;  ///< Off: it stands, whoever sits at the wheel. Only switched off as a whole it leaves him the driving.
    ref<transform> m_Target;
    bool m_StopWhenTargetReached = false;
    float m_ReachTargetThreshold = 2;
    ref<inputActionManager> mainInputActionManager;
    ref<rigidBody> m_Rigidbody;
    float currentSpeed = 0;

    void SetTarget(ref<transform> target) { m_Target = target, m_Driving = true, detourUntil = detourOffset = 0; }

protected:
    void created() override;
    void step() override;
    void switchedOff() override;
    void collisionStayed(const collision&) override;

private:
    float desiredSpeed() const;
    void startDetour();
    bool shouldReverse(vector3 goal) const;
    ref<drivenVehicle> vehicle;
    float m_RandomPerlin = 0;  // nobody wanders like another
    double avoidingUntil = 0;
    float m_AvoidOtherCarSlowdown = 0, m_AvoidPathOffset = 0;
    float throttleBias = 0;  // what a hill takes besides
    timestamp lastContact;
    float stuckFor = 0;  // seconds, blocked or circling a goal too near to turn to
    double detourUntil = 0;
    vector3 detourPoint;     // beside the obstacle, …
    float detourOffset = 0;  // … so far to the right; none for a new run-up
};
