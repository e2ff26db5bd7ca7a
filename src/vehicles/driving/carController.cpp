#include "vehicles/driving/carController.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/wheelCollider.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"

// How a car drives: by motor, brake and steering of its wheels. Their grip and its weight are the physics' business.

void carController::created() {
    wheeledVehicle::created();
    if (mainRigidbody) mainRigidbody->maxAngularSpeed = 5;
    std::erase_if(wheelsList, [](const auto& w) { return !w->wheelCollider || !w->wheelMesh; });
    allWheels.assign(wheelsList.begin(), wheelsList.end());
    for (const auto& w : wheelsList) {
        const vector3 wheelPosition = w->wheelMesh->transform.localPosition();
        if (w->mudGuard)
            w->mudGuardOriginalLocalEuler = w->mudGuard->transform.localEulerAngles(),
            w->mudGuardOffset = w->mudGuard->transform.localPosition() - wheelPosition;
        if (w->suspension) w->suspensionOffset = w->suspension->transform.localPosition() - wheelPosition;
    }
}

// Each frame: steering and gears

void carController::updateControls() {
    if (changingGear) motorInput = std::min(motorInput, 0.f);
    steerInput = lerp(steerInput, horizontalAxis, frameTime() * settings.steerInputSpeed);
    currentRearRPM = 0;
    for (const auto& w : wheelsList) {
        if (w->steerable) w->wheelCollider->steering = steerInput * settings.steerAngleLimit * (w->reverseSteer ? -1.f : 1.f);
        if (w->powered) currentRearRPM += w->wheelCollider->rpm();
    }
    shiftGearIfDue(currentRearRPM, 0);
}

// Each physics step

bool carController::allOnGround(bool Wheels::*kind) const {
    return std::all_of(wheelsList.begin(), wheelsList.end(),
            [kind](const auto& w) { return !((*w).*kind) || w->wheelCollider->isOnGround(); });
}

void carController::updateMotion() {
    if (needsParkingBrake()) {
        currentSpeed = length(mainRigidbody->velocity()) * 3;
        mainRigidbody->drag = 0;
        return applyParkingBrake();
    }
    for (const auto& w : wheelsList) tiltWheelByLoad(*w);
    updateBrakes();
    applyAntiRollBar(&Wheels::steerable);
    applyAntiRollBar(&Wheels::powered);
    const vector3 velocity = mainRigidbody->velocity();
    if (allOnGround(&Wheels::powered)) {
        const vector3 up = object().transform.up();
        // it turns in willingly, and a light one does not spin
        const float assistance = std::min(5000.f, mainRigidbody->inertia(up) * 1.2f);
        mainRigidbody->addTorque(up * (steerInput * assistance));
    }
    currentSpeed = length(velocity) * 3;
    const float forwardSpeed = dot(velocity, object().transform.forward());
    mainRigidbody->drag = clamp01((forwardSpeed - std::exchange(lastVelocity, forwardSpeed)) / frameTime() / 50);
    updateSteerAngleLimit();
    reversing = motorInput <= 0 && currentRearRPM < 20;
    applyMotorTorque();
    levelInAir();
    updateSlipAndSkidMarks();
}

void carController::updateBrakes() {
    const float brake = settings.brake;
    const bool stops = isBraking(), coasts = std::fabs(motorInput) <= 0.05f && !changingGear,
               brakesToReverse = motorInput < 0 && !reversing;
    // into a bend by the rear wheels alone; straight ahead it just stops
    const bool isHandbrakeTurn = stops && std::fabs(horizontalAxis) > 0.1f;
    for (const auto& w : wheelsList) {
        const bool front = w->steerable;
        const float coastingBrake = 2 * mainRigidbody->mass * w->wheelCollider->radius
                / static_cast<float>(wheelsList.size());  // two metres a second less, each second
        const float baseBrake = brake * (front ? 1 : 0.5f);
        w->wheelCollider->brake = isHandbrakeTurn ? (front ? brake / 10 : brake * 15)
                : stops                           ? baseBrake * 1.4f
                : coasts                          ? std::max(brake / 25, coastingBrake)
                : brakesToReverse                 ? std::fabs(motorInput) * baseBrake
                                                  : 0;
    }
}

/// What a bend lifts on one side is pressed down there, and up on the other.
void carController::applyAntiRollBar(bool Wheels::*kind) {
    float difference = 0;
    const auto extension = [](const wheelCollider& c) {
        if (!c.isOnGround()) return 1.f;
        const vector3 contact = c.object().transform.pointToLocal(c.groundContact().point);
        return clamp((c.center.y - contact.y - c.radius) / std::max(c.travel, 0.001f), 0, 1);
    };
    for (const auto& w : wheelsList)
        if ((*w).*kind) difference += w->leftSide ? extension(*w->wheelCollider) : w->rightSide ? -extension(*w->wheelCollider) : 0;
    for (const auto& w : wheelsList) {
        if (!((*w).*kind) || !w->wheelCollider->isOnGround()) continue;
        const transform& wheelTransform = w->wheelCollider->object().transform;
        mainRigidbody->addForceAt(wheelTransform.up() * ((w->leftSide ? -1.f : 1.f) * difference * settings.antiRoll),
                wheelTransform.position());
    }
}

void carController::applyMotorTorque() {
    const bool isOverMaxSpeed = currentSpeed > settings.maxForwardSpeed || std::fabs(currentRearRPM * 0.5f) > 3000;
    const float torqueFactor = gearTorqueFactor();
    const bool isBelowReverseLimit =
            currentSpeed < settings.maxBackWardSpeed && std::fabs(currentRearRPM * 0.5f) < settings.rearEngineTorque + 500;
    for (const auto& w : wheelsList) {
        if (!w->powered) continue;
        w->wheelCollider->motor = usingGravityControl || isBraking() ? 0
                : reversing                                          ? (isBelowReverseLimit ? motorInput * settings.rearEngineTorque : 0)
                : isOverMaxSpeed                                     ? 0
                                 : torqueFactor * settings.engineTorque * clamp01(motorInput) * boostInput;
    }
}

/// On a long jump it comes down on its wheels, nose ahead.
void carController::levelInAir() {
    const bool flies = !anyOnGround && !colliding && !rotating;
    if (!flies || !settings.preserveDirectionWhileInAir || currentSpeed <= 5) {
        timeToStabilize = 0;
        return;
    }
    constexpr float delay = 0.6f;
    timeToStabilize += frameTime();
    if (timeToStabilize < delay) return;
    const transform& ownTransform = object().transform;
    const vector3 lean = ownTransform.directionToLocal(cross(ownTransform.up(), normal)),
                  turn = ownTransform.directionToLocal(cross(ownTransform.forward(),
                          normalized(projectOnPlane(mainRigidbody->velocity(), ownTransform.up()))));
    const auto stepAngle = [](float sine) { return std::asin(clamp(sine, -1, 1)) * radiansToDegrees * frameTime(); };
    object().transform.turn({stepAngle(lean.x), stepAngle(turn.y), stepAngle(lean.z)});
    mainRigidbody->setAngularVelocity({});
}

void carController::tiltWheelByLoad(Wheels& w) const {
    const float tilt = lerp(-1, 1, w.wheelCollider->groundContact().load / std::max(settings.steerWheelRotationPercentage, 1.f))
            * (w.leftSide ? -1.f : 1.f);
    if (std::fabs(tilt - w.lastWheelColliderRotationValue) <= 0.01f) return;
    w.lastWheelColliderRotationValue = tilt;
    transform& wheelTransform = w.wheelCollider->object().transform;
    const vector3 angles = wheelTransform.localEulerAngles();
    wheelTransform.setLocalEulerAngles({angles.x, angles.y, tilt});
}
