/*
 * Rides a motorbike on two wheel colliders. `created` picks the front and rear wheel and disables
 * the bike without both, so the later steps use them unchecked. Each physics step `updateMotion`
 * keeps it upright, then either parks it or steers, drives and brakes it; `lateFrame` poses the
 * meshes from the colliders and leans the chassis. Below a low speed two routines take over the
 * chassis and one foot, and `adjustChassisLean` says whether the lean into bends or the routine
 * may turn the chassis.
 */
#include "vehicles/driving/motorBikeController.h"
#include "blocks/addAligningTorque.h"
#include "platform/physics/queries.h"
#include "platform/physics/wheelCollider.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"

void motorBikeController::created() {
    wheeledVehicle::created();
    if (mainRigidbody) mainRigidbody->maxAngularSpeed = 2;
    // Later steps use the collider and mesh of each wheel without asking, so wheels that lack one
    // must go before the lists are filled.
    std::erase_if(wheelsList, [](const auto& w) { return !w->wheelCollider || !w->wheelMesh; });
    allWheels.assign(wheelsList.begin(), wheelsList.end());
    // Of several wheels on one side the last one counts.
    for (const auto& w : wheelsList) (w->wheelSide == wheelType::front ? frontWheel : rearWheel) = w;
    if (!frontWheel || !rearWheel) {
        logWarning("a bike needs a front wheel and a rear one", this);
        setEnabled(false);
    }
}

void motorBikeController::changeVehicleState() {
    const bool wasDriving = driving;
    wheeledVehicle::changeVehicleState();
    // The base may leave `driving` as it was, so the stand moves only on a real change: forward
    // when a ride begins, backward when it ends.
    if (driving != wasDriving) playStandAnimation(driving);
}

void motorBikeController::updateControls() {
    // Takes away the throttle during a shift but lets input below 0 through.
    if (changingGear) motorInput = std::min(motorInput, 0.f);
    shiftGearIfDue(rearWheel->wheelCollider->rpm(), 1);
}

// Each physics step

void motorBikeController::updateMotion() {
    currentSpeed = length(mainRigidbody->velocity()) * 3.6f;
    // Comes before the parking brake returns, so that a parked bike is kept upright too.
    if (vCamera)
        addAligningTorque(*mainRigidbody, object().transform.up(), vCamera->object().transform.up(), stabilityForce, stabilitySpeed,
                object().transform.forward());
    if (needsParkingBrake()) return applyParkingBrake();
    levelInAir();
    updateSteerAngleLimit();
    // Closes a share of the gap each step, so the handlebar follows a sudden key press smoothly.
    steerInput = lerp(steerInput, horizontalAxis, frameTime() * settings.steerInputSpeed);
    frontWheel->wheelCollider->steering = steerInput * settings.steerAngleLimit;
    // Must be set before `applyMotorAndBrakes`, which chooses the direction of drive by it.
    reversing = motorInput < 0;
    applyMotorAndBrakes();
    updateSlipAndSkidMarks();
}

/// On a long jump its nose comes down with it.
void motorBikeController::levelInAir() {
    // Left alone on the ground, at up to 5 kilometres an hour, and when it falls at 20 metres a
    // second or faster.
    if (anyOnGround || !settings.preserveDirectionWhileInAir || currentSpeed <= 5 || dot(mainRigidbody->velocity(), normal) <= -20) return;
    const float sine = object().transform.directionToLocal(cross(normal, object().transform.up())).x;
    // Takes the share `frameTime()` of the pitch: at 30 degrees and a step of 0.02 s, 0.6 degrees.
    // Only the pitch is turned.
    object().transform.turn({-std::asin(clamp(sine, -1, 1)) * radiansToDegrees * frameTime(), 0, 0});
}

/// With its nose high in the air the engine would only hold it there.
bool motorBikeController::isInWheelie() const {
    // The sine of the angle at which its nose points up, about 37 degrees. A climb with the front
    // wheel on the ground doesn't count.
    constexpr float steep = 0.6f;
    return !frontWheel->wheelCollider->isOnGround() && dot(object().transform.forward(), normal) > steep;
}

void motorBikeController::applyMotorAndBrakes() {
    wheelCollider &front = *frontWheel->wheelCollider, &rear = *rearWheel->wheelCollider;
    if (currentSpeed > settings.maxForwardSpeed || usingGravityControl || isInWheelie()) rear.motor = 0;
    else if (!reversing && !changingGear) rear.motor = gearTorqueFactor() * settings.engineTorque * clamp01(motorInput) * boostInput;
    // Runs after the forward case and overrides it; reverse has its own speed limit and uses
    // neither gears nor boost.
    if (reversing) {
        const bool canReverse = currentSpeed < settings.maxBackwardSpeed && std::fabs(rear.rpm() * 0.5f) < 3000;
        rear.motor = canReverse && !usingGravityControl ? motorInput * settings.engineTorque : 0;
    }
    // Rolls out gently without throttle: a `brake` of 100 gives 4 here, against 500 in front and
    // 2500 behind when braking. A shift is left out because `updateControls` takes the throttle
    // away then, and each one would brake the bike.
    const float coastingBrake = std::fabs(motorInput) <= 0.05f && !changingGear ? settings.brake / 25 : 0;
    front.brake = isBraking() ? settings.brake * 5 : coastingBrake;
    rear.brake = isBraking() ? settings.brake * 25 : coastingBrake;
}

// What one sees and hears

void motorBikeController::lateFrame() {
    if (needsParkingBrake() && mainRigidbody && mainRigidbody->isAsleep()) return;
    placeWheelMeshes();
    leanChassis();
    updateEngineSound(frontWheel->wheelCollider->rpm() + rearWheel->wheelCollider->rpm(), motorInput);
    const float frontSlip = frontWheel->wheelSlipAmountForward, rearSlip = rearWheel->wheelSlipAmountForward;
    updateSkidSound(rearWheel->wheelSlipAmountSideways, std::max(frontSlip, rearSlip), frontSlip + rearSlip);
    updateTyreSmoke();
    updateExhaustSmoke(20, 20, 0.5f);
}

void motorBikeController::placeWheelMeshes() {
    for (const auto& w : wheelsList) {
        vector3 wheelPosition;
        rotation wheelRotation;
        w->wheelCollider->getVisualPose(wheelPosition, wheelRotation);
        w->wheelMesh->transform.setPose(wheelPosition, wheelRotation);
        // The mudguard takes only the position, or it would spin with the wheel.
        if (w->mudGuard) w->mudGuard->transform.setPosition(wheelPosition);
        if (!w->suspension) continue;
        transform& fork = w->suspension->transform;
        // Where both points meet there is no direction to look along, so the fork keeps its
        // rotation.
        if (distance(fork.position(), wheelPosition) > 0.001f)
            fork.setRotation(rotation::looking(fork.position() - wheelPosition, fork.up()));
    }
    if (otherCarParts.steeringHandlebar) otherCarParts.steeringHandlebar->setLocalEulerAngles({0, frontWheel->wheelCollider->steering, 0});
}

void motorBikeController::leanChassis() {
    const transform& ownTransform = object().transform;
    const vector3 spin = ownTransform.directionToLocal(mainRigidbody->angularVelocity());
    const auto clampLean = [](float lean, float maxLean) { return clamp(lean, -maxLean, maxLean); };
    verticalLean = clampLean(lerp(verticalLean, spin.x * settings.chassisLean.y, 5 * frameTime()), settings.chassisLeanLimit.y);
    if (placeDriverFeetOnGroundOnLowSpeed) {
        lowSpeedDetected = currentSpeed < minimumLowSpeed && anyOnGround;
        // Stays false until `setChassisRotationRoutine` has brought the chassis upright again;
        // until then the lean is still reckoned but not shown, or both would write the same
        // rotation.
        if (lowSpeedDetected) adjustChassisLean = false;
        checkDriverFootPosition();
    } else adjustChassisLean = true;
    const float leanSign = ownTransform.directionToLocal(mainRigidbody->velocity()).z > 0 ? -1.f : 1.f;  // into the bend, both ways
    horizontalLean =
            clampLean(lerp(horizontalLean, spin.y * leanSign * settings.chassisLean.x, 3 * frameTime()), settings.chassisLeanLimit.x);
    if (adjustChassisLean && otherCarParts.chassis) otherCarParts.chassis->transform.setLocalEulerAngles({verticalLean, 0, horizontalLean});
}

// A foot on the ground

void motorBikeController::checkDriverFootPosition() {
    // Acts on the change, not the state: otherwise each frame would start both routines anew.
    if (lowSpeedDetected == previoslyLowSpeedDetected) return;
    previoslyLowSpeedDetected = lowSpeedDetected;
    if (!lowSpeedDetected) {
        setChassisRotation({});
        return adjustFeetToGround(false);
    }
    const transform& ownTransform = object().transform;
    const vector3 up = vehicleGravityControlManager ? vehicleGravityControlManager->currentNormal : normal;
    // An exactly upright bike gives 0 and takes the right foot.
    useRightFootForGround = dot(cross(ownTransform.up(), up), ownTransform.forward()) <= 0;
    const auto& footRayOrigin = useRightFootForGround ? rightRaycastPositionToFeet : leftRaycastPositionToFeet;
    rayHit hit;
    if (!footRayOrigin || !footPositionOnGround
            || !findSolid(footRayOrigin->position(), -up, hit, 20, settings.layer, {&object().transform}))
        return;
    const vector3 offset = footOnGroundPositionOffset;
    footPositionOnGround->setPosition(hit.point + ownTransform.right() * offset.x + hit.normal * offset.y
            + ownTransform.forward() * offset.z);
    footPositionOnGround->setParent(footPositionOnGroundParent);
    // A local rotation counts from the parent, so it is cleared after the parent is set.
    footPositionOnGround->setLocalRotation({});
    setChassisRotation({0, 0, useRightFootForGround ? -lowSpeedChassisRotationAmount : lowSpeedChassisRotationAmount});
    adjustFeetToGround(true);
}

// Each frame turns from the present rotation by a growing share, so it starts softly and speeds
// up. It ends within 0.1 degrees of the goal or after 2 seconds, so a speed of 0 can't keep it
// running.
routine motorBikeController::setChassisRotationRoutine(vector3 rotationAmount) {
    if (!otherCarParts.chassis) co_return;
    transform& chassis = otherCarParts.chassis->transform;
    const rotation goal = rotation::fromEuler(rotationAmount);
    constexpr float maxTime = 2;
    float turnProgress = 0, elapsed = 0;
    for (bool isOver = false; !isOver;) {
        turnProgress += frameTime() * chassisRotationSpeed;
        elapsed += frameTime();
        isOver = angleBetween(chassis.localRotation(), goal) < 0.1f || elapsed > maxTime;
        chassis.setLocalRotation(slerp(chassis.localRotation(), goal, turnProgress));
        co_await nextFrame();
    }
    // Only a return to upright gives the chassis back to `leanChassis`; after leaning onto a foot,
    // that would undo the lean.
    if (rotationAmount == vector3()) adjustChassisLean = true;
}

routine motorBikeController::adjustFeetToGroundRoutine(bool adjustToGround) {
    // The side is still the one chosen when the bike slowed down, so the foot that was put down is
    // the one that goes back.
    const ref<transform> foot = useRightFootForGround ? rightFootTransform : lefFootTransform;
    const ref<transform> rest = useRightFootForGround ? originalRightFootPosition : originalLeftFootPosition,
                         goal = adjustToGround ? footPositionOnGround : rest;
    if (!foot || !goal || adjustFeetToGroundSpeed <= 0) co_return;
    // One metre at speed 4 takes 0.25 s. The lower bound keeps a foot that is already there from
    // dividing by 0.
    const float duration = std::max(distance(foot->position(), goal->position()) / adjustFeetToGroundSpeed, 0.01f);
    const auto hasArrived = [&] {
        return distance(foot->position(), goal->position()) < 0.01f && angleBetween(foot->up(), goal->up()) < 0.1f;
    };
    float moveProgress = 0, turnProgress = 0, elapsed = 0;
    do {
        elapsed += frameTime();
        moveProgress += frameTime() / duration;
        turnProgress += frameTime() * adjustFeetToGroundSpeed;
        // The goal is read anew each frame, since it may move along with the bike.
        foot->setPose(lerp(foot->position(), goal->position(), clamp01(moveProgress)),
                slerp(foot->rotation(), goal->rotation(), clamp01(turnProgress)));
        co_await nextFrame();
    } while (foot && goal && elapsed <= duration + 2 && !hasArrived());
}
