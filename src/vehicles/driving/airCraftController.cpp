#include "vehicles/driving/airCraftController.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/cockpit/shipInterfaceInfo.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"

void airCraftController::created() {
    drivenVehicle::created();
    if (vehicleParts.exhausts) {
        for (const auto& flame : vehicleParts.exhausts->allBelow<particles>()) {
            exhaustParticles.push_back({flame, flame->startSpeed, 0});
            flame->startSpeed = 0;
            flame->object().setActive(false);
        }
    }
    for (const auto& trail : vehicleParts.trails)
        if (trail) trail->time = 0;
    if (vehicleParts.landMark) vehicleParts.landMark->setActive(false);
    if (!mainRigidbody) return;
    originalDrag = mainRigidbody->drag = realisticMovements ? realisticSettings.initialDrag : nonRealisticSettings.initialDrag;
    originalAngularDrag = mainRigidbody->angularDrag =
            realisticMovements ? realisticSettings.initialAngularDrag : nonRealisticSettings.initialAngularDrag;
}

// The hands

/// With both hands off it flies where one looks.
void airCraftController::applyCameraSteer() {
    if (!isSteeredByCamera() || horizontalAxis != 0 || verticalAxis != 0) return;
    horizontalAxis = cameraSteerInput();
    if (!settings.vehicleCamera || !vCamera->getCurrentCameraPivot()) return;
    const vector3 look = settings.vehicleCamera->transform.directionToLocal(vCamera->getCurrentCameraPivot()->forward());
    verticalAxis = -(look.z < 0 ? signOf(look.y) : clamp(look.y, -1, 1));
}

void airCraftController::resetInputValues() {
    yawInput = rollInput = pitchInput = currentVelocity = 0;
    airCraftVelocity = {};
}

void airCraftController::onTurnedOff() {
    resetInputValues();
    rollDirection = 0;  // nobody hears when its key is let go
    takeOff = false;
    takeOffRoutine.stop();
    if (vehicleParts.landMark) vehicleParts.landMark->setActive(false);
    if (enginesOn) moveWingsAndGear(false);
    setFlying(false);
}

void airCraftController::disableVehicle() {
    for (const auto& exhaust : exhaustParticles)
        if (exhaust.flame) exhaust.flame->stop();
    if (vehicleParts.windAudio) vehicleParts.windAudio->stop();
    drivenVehicle::disableVehicle();
}

// Up and down again

void airCraftController::landingOrTakeOffAirCraft() {
    takeOffRoutine.stop();
    if (enginesOn) {
        resetInputValues();
        if (canLand) {
            landing = true;
            takeOff = false;
            stopEngineSound();
            moveWingsAndGear(false);
            landingRoutine = stopShip();
        }
        setFlying(false);
        if (canLand && settings.rotateToSurfaceInLand && vehicleGravityControlManager)
            vehicleGravityControlManager->rotateVehicleToLandSurface(hit.normal);
        return;
    }
    const bool isOnGround = !vehicleGravityControlManager || vehicleGravityControlManager->OnGround;
    moveWingsAndGear(true);
    landing = false;
    landingRoutine.stop();
    if (isOnGround || !isEngineLoopPlaying()) setTurnOnStateSound();
    if (!isOnGround) return setFlying(true);
    takeOff = justTookOff = true;
    takeOffRoutine = liftOff();
}

routine airCraftController::liftOff() {
    if (vehicleGravityControlManager) vehicleGravityControlManager->pauseDownForce(true);
    mainRigidbody->addForce(object().transform.up() * settings.extraTakeOffForce, forceMode::velocityChange);
    co_await seconds(settings.waitTimeToTakeOff);
    setFlying(true);
}

/// With simple flight gravity is off while the engines run; with realistic flight the wings carry it.
void airCraftController::setFlying(bool state) {
    if (vehicleGravityControlManager) vehicleGravityControlManager->pauseDownForce(state && !realisticMovements);
    if (std::exchange(enginesOn, state) == state) return;
    if (state) resetSlopeGravity();
    for (const auto& exhaust : exhaustParticles) {
        if (!exhaust.flame) continue;
        exhaust.flame->loop = state;
        if (!state || exhaust.flame->isEmitting()) continue;
        exhaust.flame->object().setActive(true);
        exhaust.flame->play();
    }
    if (!state && mainRigidbody) {
        mainRigidbody->drag = originalDrag;
        mainRigidbody->angularDrag = originalAngularDrag;
    }
    trailsRoutine = enableOrDisableTrailsState(state);
}

/// In the air the horizon lies level again, whatever slope it stood on; walls and ceilings stay its floor.
void airCraftController::resetSlopeGravity() {
    constexpr float maxSlope = 50;
    const auto& gravity = vehicleGravityControlManager;
    if (gravity && !gravity->isUsingRegularGravity() && angleBetween(gravity->getCurrentNormal(), gravity->regularGravity) < maxSlope)
        gravity->deactivateGravityPower();
}

void airCraftController::moveWingsAndGear(bool flying) {
    if (std::exchange(wingsOut, flying) == flying || !settings.useAnimations) return;
    playAnimation(vehicleParts.landingGear, settings.landingGearAnimation, flying);
    playAnimation(vehicleParts.wings, settings.wingsAnimation, flying);
}

routine airCraftController::stopShip() {
    while (length(mainRigidbody->velocity()) > 0.1f) {
        mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), {}, clamp01(2 * gameTime().fixedStep)));
        co_await afterPhysicsStep();
        if (vehicleGravityControlManager && vehicleGravityControlManager->OnGround) break;
    }
}

routine airCraftController::enableOrDisableTrailsState(bool state) {
    for (float t = 0; t < 1;) {
        t += frameTime();
        for (const auto& trail : vehicleParts.trails)
            if (trail) trail->time = lerp(trail->time, state ? settings.trailsTime : 0, clamp01(t));
        co_await nextFrame();
    }
}

// Each physics step

void airCraftController::updateMotion() {
    currentSpeed = length(mainRigidbody->velocity());
    if (!driving) return;
    updateLandingSurface();
    if (!enginesOn) return;
    pitchInput = verticalAxis;
    yawInput = horizontalAxis;
    justTookOff = justTookOff && canLand;
    if (realisticMovements) flyRealistic();
    else flyNonRealistic();
}

void airCraftController::updateLandingSurface() {
    const transform& from = vehicleParts.landMarkRaycasPosition ? *vehicleParts.landMarkRaycasPosition : object().transform;
    canLand = findSolid(from.position(), -object().transform.up(), hit, settings.distanceToLand, settings.layer, {&object().transform});
    if (interfaceInfo) {
        interfaceInfo->shipCanLand(canLand);
        interfaceInfo->shipEnginesState(enginesOn);
    }
    const auto& mark = vehicleParts.landMark;
    if (!mark || !settings.useLandMark) return;
    mark->setActive(canLand);
    if (!canLand) return;
    mark->transform.setPose(hit.point + hit.normal * 0.2f, rotation::looking(cross(mark->transform.right(), hit.normal), hit.normal));
    if (mark->transform.childCount() > 0) mark->transform.child(0)->turn({0, 100 * frameTime(), 0});
}

/// Levels by itself: curves that climb or sink bank it, and a gamepad has no button to roll it back.
void airCraftController::updateRollInput(float responseRate, float leveling) {
    if (settings.canRoll && rollDirection != 0) rollInput = lerp(rollInput, rollDirection, frameTime() * responseRate);
    else rollInput = clamp(RollAngle * leveling, -1, 1);
}

/// Just after the start, holding forward as in a car must not steer it into the ground.
void airCraftController::preventDive() {
    constexpr float stiffness = 4;
    pitchInput = std::min(pitchInput, clamp(-PitchAngle * stiffness, -1, 1));
}

/// Unless one steers to a side, it turns by itself: nobody sees the world's edge from near.
void airCraftController::turnFromWall() {
    transform& ownTransform = object().transform;
    constexpr float wallDistance = 4, turnTime = 2;
    rayHit wall;
    if (!lastBlocked.hasElapsed(0) && lastTurnedAway.hasElapsed(turnTime)
            && findSolid(ownTransform.position(), ownTransform.forward(), wall, wallDistance, settings.layer, {&ownTransform})) {
        lastTurnedAway.setToNow();
        escapeSide = dot(wall.normal, ownTransform.right()) < 0 ? -1 : 1;
    }
    if (horizontalAxis == 0 && !lastTurnedAway.hasElapsed(turnTime)) yawInput = escapeSide;
}

void airCraftController::flyNonRealistic() {
    const airCraftNonRealisticSettings& s = nonRealisticSettings;
    measureAttitude();
    if (justTookOff) preventDive();
    updateRollInput(s.rollForce, 0.5f);
    const float speed = currentSpeed, mass = mainRigidbody->mass;
    const float targetSpeed = usingBoost ? s.maxBoostSpeed : isBraking() ? s.brakeSpeed : s.maxForwardSpeed;
    currentVelocity = settings.canUseBoost ? lerp(speed, targetSpeed, s.boostAccelerationSpeed * frameTime()) : speed;
    if (colliding && speed < 1) lastBlocked.setToNow();
    turnFromWall();
    constexpr float reverseSpeed = -4;
    // pressed against a wall it could not turn away
    if ((pitchInput != 0 || yawInput != 0) && !lastBlocked.hasElapsed(1)) currentVelocity = reverseSpeed;
    mainRigidbody->addRelativeTorque(vector3{pitchInput * s.pitchForce, yawInput * s.yawForce, rollInput * s.rollForce} * (6 * mass));
    airCraftVelocity = moveToward(airCraftVelocity, object().transform.forward() * currentVelocity, frameTime() * accelerationSpeed);
    mainRigidbody->setVelocity(airCraftVelocity);
    // only to be heard
    EnginePower = lerp(EnginePower, speed / std::max({s.maxForwardSpeed, s.maxBoostSpeed, 0.001f}) * maxEnginePower, frameTime() * 5);
}

void airCraftController::flyRealistic() {
    const transform& ownTransform = object().transform;
    rigidBody& body = *mainRigidbody;
    const float mass = body.mass;
    updateBanking();
    if (settings.canUseBoost) currentBoost = lerp(currentBoost, usingBoost ? boostMultiplier : 0, boostAccelerationSpeed * frameTime());
    ThrottleInput = isBraking() ? -1.f : 1.f;
    ForwardSpeed = std::max(0.f, ownTransform.directionToLocal(body.velocity()).z);
    Throttle = clamp01(Throttle + ThrottleInput * frameTime() * throttleChangeSpeed);
    EnginePower = Throttle * maxEnginePower + currentBoost;
    body.drag = (currentSpeed * dragIncreaseFactor + originalDrag) * (isBraking() ? brakesForce : 1);
    body.angularDrag = originalAngularDrag + ForwardSpeed / 30;

    // The air along the wings turns it where it flies, and its flight where it points.
    if (currentSpeed > 0.01f) {
        const float alignment = dot(ownTransform.forward(), body.velocity() / currentSpeed);
        m_AeroFactor = alignment * alignment;
        const vector3 velocity = lerp(body.velocity(), ownTransform.forward() * ForwardSpeed,
                clamp01(ForwardSpeed * m_AeroFactor * aeroDynamicForce * frameTime()));
        body.setVelocity(velocity);
        if (length(velocity) > 0.01f)
            object().transform.setRotation(slerp(ownTransform.rotation(), rotation::looking(velocity, ownTransform.up()),
                    clamp01(aeroDynamicForce * frameTime())));
    }
    const vector3 liftDirection = cross(body.velocity(), ownTransform.right());
    const float lift = ForwardSpeed * ForwardSpeed * liftAmount
            * clamp01((stopLiftAtSpeed - ForwardSpeed) / std::max(stopLiftAtSpeed, 0.001f)) * m_AeroFactor;
    body.addForce(ownTransform.forward() * EnginePower + (length(liftDirection) > 0.0001f ? normalized(liftDirection) * lift : vector3()),
            forceMode::acceleration);
    const vector3 torque = ownTransform.right() * (pitchInput * pitchForce)
            + ownTransform.up() * (yawInput * yawForce + m_BankedTurnAmount * bankedTurnForce)
            + ownTransform.forward() * (rollInput * rollForce);
    body.addTorque(torque * (m_AeroFactor * ForwardSpeed * mass));
}

void airCraftController::measureAttitude() {
    const transform& ownTransform = object().transform;
    const vector3 flat = projectOnPlane(ownTransform.forward(), normal);
    if (length(flat) > 0.0001f) {
        const vector3 ahead = ownTransform.directionToLocal(normalized(flat)),
                      side = ownTransform.directionToLocal(cross(normal, normalized(flat)));
        PitchAngle = std::atan2(ahead.y, ahead.z);
        RollAngle = std::atan2(side.y, side.x);
    }
}

/// Hands off, it levels; in a bank it turns.
void airCraftController::updateBanking() {
    measureAttitude();
    m_BankedTurnAmount = std::sin(RollAngle);
    updateRollInput(rollForce, bankedRollForce);
    if (pitchInput == 0) pitchInput = -PitchAngle * bankedPitchForce - std::fabs(m_BankedTurnAmount * m_BankedTurnAmount * bankedTurnPitch);
}

// What one sees and hears

void airCraftController::lateFrame() {
    updateExhaust();
    if (!driving) return;
    moveJoysticks();
    updateFlightSound();
}

void airCraftController::moveJoysticks() {
    const float centeringFactor = frameTime() * settings.joysticksSensitivity,
                inputStep = settings.joysticksSensitivity * (frameTime() / 0.02f);
    const auto updateAngle = [&](float& angle, float input) {
        angle += input * inputStep;
        if (std::fabs(input) <= 0.1f) angle = lerp(angle, 0, centeringFactor);
        angle = clamp(angle, -settings.joystickClamps.x, settings.joystickClamps.y);
    };
    updateAngle(rightJoystickAngle.x, horizontalAxis);
    updateAngle(rightJoystickAngle.y, verticalAxis);
    updateAngle(leftJoystickAngle.x, -rollInput);
    updateAngle(leftJoystickAngle.y, usingBoost ? 0.5f : isBraking() ? -0.5f : 0);
    const auto turn = [](const ref<transform>& stick, vector2 angle) {
        if (stick) stick->setLocalEulerAngles({angle.y, 0, -angle.x});
    };
    turn(vehicleParts.rightJoystick, rightJoystickAngle);
    turn(vehicleParts.leftJoystick, leftJoystickAngle);
}

void airCraftController::setTurnOnStateSound() {
    playSound(vehicleParts.engineAudio, vehicleParts.engineClip, 0, true);
    playSound(vehicleParts.windAudio, vehicleParts.windClip, 0, true);
    playSound(vehicleParts.engineStartAudio, vehicleParts.engineStartClip, 0.7f, false);
}

void airCraftController::stopEngineSound() {
    if (vehicleParts.windAudio) vehicleParts.windAudio->stop();
    if (isEngineLoopPlaying()) drivenVehicle::stopEngineSound();
}

bool airCraftController::isEngineLoopPlaying() const {
    const auto& engine = vehicleParts.engineAudio;
    return engine && engine->isPlaying() && engine->loop;
}

void airCraftController::updateFlightSound() {
    const auto &engine = vehicleParts.engineAudio, &wind = vehicleParts.windAudio;
    if (enginesOn) {
        const float power = clamp01(EnginePower / std::max(maxEnginePower, 0.001f));
        if (engine) {
            engine->pitch = lerp(m_EngineMinThrottlePitch, m_EngineMaxThrottlePitch, power) + ForwardSpeed * m_EngineFwdSpeedMultiplier;
            engine->setVolume(clamp01(EnginePower / std::max(maxEnginePower * engineMasterVolume, 0.001f)));
        }
        if (wind) {
            wind->pitch = m_WindBasePitch + m_WindSpeedPitchFactor * currentSpeed;
            wind->setVolume(clamp01(currentSpeed / std::max(m_WindMaxSpeedVolume, 0.001f)) * windMasterVolume);
        }
        return;
    }
    for (const auto& source : {engine, wind})
        if (source && source->loop) source->pitch = lerp(source->pitch, 0, 2 * frameTime());
}

void airCraftController::updateExhaust() {
    if (!mainRigidbody || mainRigidbody->velocity() == vector3()) return;
    const float boost = usingBoost ? boostInput * 0.5f : 0, maxSpeed = std::max(nonRealisticSettings.maxForwardSpeed, 0.001f);
    for (auto& exhaust : exhaustParticles) {
        if (!exhaust.flame) continue;
        const float targetSpeed = clamp(currentSpeed / maxSpeed * exhaust.startSpeed + boost, 0, exhaust.startSpeed + boost);
        exhaust.flame->startSpeed = exhaust.currentSpeed = lerp(exhaust.currentSpeed, targetSpeed, frameTime() * 5);
    }
}
