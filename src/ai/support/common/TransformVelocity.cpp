/*
 * Derives velocities from how far a transform has moved between two turns of the load balancer.
 * Each of the three measures has its own registration and its own last sample, so they can run at
 * different paces without disturbing each other. CalcVel() does the measuring for all of them; the
 * smoothed and the interpolated one then ease toward its result.
 */
#include "ai/support/common/TransformVelocity.h"
#include "ai/support/loadBalancing/LB.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

using namespace PlixLoadBalancer;

void TransformVelocity::created() {
    if (!transformToCalcVelocityFrom) transformToCalcVelocityFrom = &object().transform;
    SelectedVelocity();  // complains at once when there is no such one
}

vector3 TransformVelocity::SelectedVelocity() const {
    switch (selectedVelocity) {
    case VelocityType::Direct: return velocity;
    case VelocityType::Smoothed: return smoothedVelocity;
    case VelocityType::Lerped: return lerpedVelocity;
    }
    throw std::out_of_range("selectedVelocity");
}

void TransformVelocity::switchedOn() {
    // Forgets the old samples, so that a move made while switched off does not show up as a burst
    // of speed.
    lastPos = lastPosSmooth = lastPosLerp = {};
    if (calculateVelocity) LB::Register(this, balancedCall::to<&TransformVelocity::CalculateVelocity>(this), velocityLbc);
    if (calculateSmoothVelocity)
        LB::Register(this, balancedCall::to<&TransformVelocity::CalculateSmoothedVelocity>(this), smoothVelocityLbc);
    if (calculateLerpedVelocity) LB::Register(this, balancedCall::to<&TransformVelocity::CalculateLerpedVelocity>(this), lerpVelocityLbc);
}

void TransformVelocity::switchedOff() { LB::Unregister(this); }

bool TransformVelocity::CalcVel(vector3& outVelocity, sample& previous, float deltaTime) const {
    if (deltaTime == 0) return false;  // a second turn in one frame says nothing new
    outVelocity = {};
    if (!transformToCalcVelocityFrom) return false;
    const vector3 current = transformToCalcVelocityFrom->position();
    // The first turn only takes the sample, and so yields zero. After that, going from 2 to 5 in
    // 0.5 seconds gives (5 - 2) / 0.5 = 6.
    if (!std::exchange(previous.isTaken, true)) previous.position = current;
    if (current == previous.position) return false;
    outVelocity = (current - std::exchange(previous.position, current)) / deltaTime;
    return true;
}

void TransformVelocity::CalculateVelocity(float dt) { CalcVel(velocity, lastPos, dt); }

void TransformVelocity::CalculateSmoothedVelocity(float dt) {
    vector3 v;
    CalcVel(v, lastPosSmooth, dt);
    // Changes by a bounded amount: at speed 10 and a dt of 0.1, going from 0 toward 6 gives 1.
    smoothedVelocity = moveToward(smoothedVelocity, v, velocitySmoothingSpeed * dt);
}

void TransformVelocity::CalculateLerpedVelocity(float dt) {
    vector3 v;
    CalcVel(v, lastPosLerp, dt);
    // Closes a share of the gap: at speed 10 and a dt of 0.02 that is 0.2, so 0 toward 6 gives
    // 1.2.
    lerpedVelocity = lerp(lerpedVelocity, v, velocityLerpSpeed * dt);
}

}
