#include "vehicles/driving/vehicleAINavMesh.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"
#include "input/inputActionManager.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"
#include "vehicles/driving/airCraftController.h"
#include "vehicles/driving/drivenVehicle.h"

static const faults drivers[] = {{[](const vehicleAINavMesh& driver) { return bool(driver.object().get<airCraftController>()); },
        "it flies no plane, which would stand for ever: it drives on the ground, or what hovers above it"}};

void vehicleAINavMesh::created() {
    assignMissing(object(), m_Rigidbody, mainInputActionManager, vehicle);
    m_RandomPerlin = randomFloat(0, 100);
}

void vehicleAINavMesh::switchedOff() {
    if (mainInputActionManager) mainInputActionManager->overrideInputValues({}, 0, 0, false);
}

void vehicleAINavMesh::step() {
    if (!m_Rigidbody || !mainInputActionManager || !vehicle) return;
    constexpr float toMilesAnHour = 2.2369363f;
    currentSpeed = length(m_Rigidbody->velocity()) * toMilesAnHour;
    if (!m_Target || !m_Driving) return mainInputActionManager->overrideInputValues({}, -1, 1, true);

    const float time = now();
    const bool isAvoiding = gameTime().time < avoidingUntil, isOnDetour = gameTime().time < detourUntil;
    const float normalSpeed = desiredSpeed(), wantedSpeed = normalSpeed * (isAvoiding ? m_AvoidOtherCarSlowdown : 1);
    const float lateralOffset =
            isAvoiding ? m_AvoidPathOffset : m_LateralWanderDistance * (noise(time * m_LateralWanderSpeed, m_RandomPerlin) * 2 - 1);
    const transform& ownTransform = object().transform;
    const vector3 goal = isOnDetour ? detourPoint : m_Target->position() + m_Target->right() * lateralOffset,
                  localGoal = ownTransform.pointToLocal(goal);
    const float forwardSpeed = dot(m_Rigidbody->velocity(), vehicle->throttleDirection(goal)) * toMilesAnHour;
    const bool isReversing = shouldReverse(goal);
    // A P controller of the speed, with a bias that grows below half of the
    // wanted speed and shrinks above it: unlike an integral it cannot wind up.
    throttleBias =
            clamp(throttleBias + (vehicle->braking || forwardSpeed >= wantedSpeed / 2 ? -12 : 12) * m_AccelSensitivity * frameTime(), 0, 1);
    const float throttle = isReversing
            ? -1
            : clamp(throttleBias + (wantedSpeed - forwardSpeed) * (wantedSpeed < forwardSpeed ? m_BrakeSensitivity : m_AccelSensitivity),
                      -1, 1)
                    * (1 - m_AccelWanderAmount + noise(time * m_AccelWanderSpeed, m_RandomPerlin) * m_AccelWanderAmount);
    const float steering = clamp(std::atan2(localGoal.x, localGoal.z) * radiansToDegrees * m_SteerSensitivity, -1, 1);
    const vector3 input = vehicle->driverInputToward(goal, throttle, steering);
    mainInputActionManager->overrideInputValues({input.x, input.z}, throttle, 0, true);
    if (isOnDetour && !isReversing && length(localGoal) < 4) detourUntil = gameTime().time;
    else if (!isOnDetour && m_StopWhenTargetReached && length(localGoal) < m_ReachTargetThreshold) m_Driving = false;

    // giving way or not
    const bool wantsToAccelerate = !isReversing && (normalSpeed - forwardSpeed) * m_AccelSensitivity > 0.1f && !vehicle->braking;
    const bool isBlocked = !lastContact.hasElapsed(0.5) && currentSpeed < std::min(normalSpeed / 2, 8.f),
               isAtFullLock = std::fabs(steering) == 1;
    if (!wantsToAccelerate || !(isBlocked || isAtFullLock)) stuckFor = 0;
    else stuckFor += frameTime() * (isBlocked ? 1 : 0.125f);
    if (stuckFor > 1.5f) startDetour();
}

// What it has run into

/// Until its nose points past the obstacle or it has room for a new run-up; three seconds at most.
bool vehicleAINavMesh::shouldReverse(vector3 goal) const {
    if (gameTime().time >= detourUntil - std::fabs(detourOffset)) return false;
    const transform& ownTransform = object().transform;
    return detourOffset == 0 ? length(ownTransform.pointToLocal(goal)) < 6
                             : angleBetween(vehicle->throttleDirection(goal), goal - ownTransform.position()) > 40;
}

/// Stuck again, it goes twice as far round; stuck on its way round, to the
/// other side. Near its target it backs for a new run-up every other time.
void vehicleAINavMesh::startDetour() {
    const double time = gameTime().time;
    const transform& ownTransform = object().transform;
    const vector3 toTarget = m_Target->position() - ownTransform.position();
    if (length(toTarget) < 10 && detourOffset != 0) detourOffset = 0;
    else if (detourOffset == 0 || time > detourUntil + 20) detourOffset = 8 * signOf(ownTransform.directionToLocal(toTarget).x);
    else detourOffset = time < detourUntil ? -detourOffset : clamp(detourOffset * 2, -64, 64);
    detourPoint = ownTransform.position() + normalized(cross(ownTransform.up(), toTarget)) * detourOffset;
    detourUntil = time + 3 + std::fabs(detourOffset);  // in those three seconds it backs
    stuckFor = 0;
}

// How fast, and who goes first

float vehicleAINavMesh::desiredSpeed() const {
    if (m_BrakeCondition == BrakeCondition::NeverBrake) return maxSpeed;
    const float spin = vehicle->turnRate() * m_CautiousAngularVelocityFactor;
    float caution = inverseLerp(0, m_CautiousMaxAngle, spin);
    if (m_BrakeCondition == BrakeCondition::TargetDirectionDifference) {
        const vector3 heading = length(m_Rigidbody->velocity()) > maxSpeed * 0.1f ? m_Rigidbody->velocity() : object().transform.forward();
        caution = std::max(caution, inverseLerp(0, m_CautiousMaxAngle, angleBetween(m_Target->forward(), heading)));
    } else
        caution = std::max(caution, inverseLerp(m_CautiousMaxDistance, 0, distance(m_Target->position(), object().transform.position())));
    return lerp(maxSpeed, maxSpeed * m_CautiousSpeedFactor, caution);
}

/// Who is ahead goes first, and pedestrians always; it passes on their other side. For pedestrians and in a queue it is ten
/// times as patient, and endlessly with whom it follows.
void vehicleAINavMesh::collisionStayed(const collision& c) {
    lastContact.setToNow();
    if (!c.otherBody) return;
    transform &ownTransform = object().transform, &otherTransform = c.otherBody->object().transform;
    const vector3 otherLocalPosition = ownTransform.pointToLocal(otherTransform.position());
    if (otherLocalPosition.z > otherLocalPosition.y) throttleBias = 0;  // a loose thing ahead is only touched, not pushed along
    const bool isPedestrian = otherTransform.object().get<playerController>() && otherLocalPosition.y < 0;  // else he rides along
    if (!isPedestrian && !otherTransform.object().get<vehicleAINavMesh>()) return;
    if (otherLocalPosition.z < 0 && gameTime().time < avoidingUntil) return;  // who pushes from behind must wait, too
    avoidingUntil = gameTime().time + 1;
    m_AvoidOtherCarSlowdown = otherLocalPosition.z < 0 ? 1 : isPedestrian ? 0 : 0.5f;
    m_AvoidPathOffset = -m_LateralWanderDistance * signOf(otherLocalPosition.x);
    if (m_Target && m_Target->isSameOrBelow(&otherTransform)) stuckFor = 0;
    else if (otherLocalPosition.z > 0 && (isPedestrian || dot(ownTransform.forward(), otherTransform.forward()) > 0))
        stuckFor -= 0.9f * frameTime();
}
