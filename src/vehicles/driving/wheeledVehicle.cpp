/*
 * Shifts the gears of a vehicle on tyres, narrows its steering with speed, brakes it when nobody
 * drives, and turns the slip of its wheels into skid marks, sound and smoke. Settings and parts
 * come through ownSettings and ownParts, which the derived kinds supply. updateSlipAndSkidMarks
 * writes the slip of the wheels and anyOnGround; updateSkidSound and updateTyreSmoke read them, so
 * they show the state of its last call. currentSpeed is only read here and has to be up to date
 * before gears and steering are worked out.
 */
#include "vehicles/driving/wheeledVehicle.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/wheelCollider.h"
#include "vehicles/driving/skidsManager.h"

void wheeledVehicle::created() {
    drivenVehicle::created();
    // Kept because updateSteerAngleLimit overwrites steerAngleLimit; starting from the narrowed
    // value again and again would shrink the angle further with each call.
    defSteerAngle = ownSettings().steerAngleLimit;
    if (mainRigidbody && ownParts().COM) mainRigidbody->setCenterOfMass(ownParts().COM->localPosition());
    if (!skidMarksManager) skidMarksManager = world().first<skidsManager>();
}

void wheeledVehicle::changeGravityControlUse(bool state) {
    drivenVehicle::changeGravityControlUse(state);
    // It goes back to the first gear here, because shiftGearIfDue returns early while
    // usingGravityControl is set.
    if (state && currentGear > 0) gearRoutine = changeGear(0);
}

// Gears

/// While it shifts the engine doesn't drive, which costs speed uphill: so after shifting up it waits before it shifts down again.
void wheeledVehicle::shiftGearIfDue(float rpm, int maxGearAtCrawl) {
    constexpr float downshiftDelay = 2;
    // A shift under way must end before the next is chosen, as currentGear still holds the old
    // gear until then.
    if (changingGear || usingGravityControl || gearsList.empty() || !driving) return;
    const int highestGear = static_cast<int>(gearsList.size()) - 1;
    // Below 5 it drops straight to the first gear instead of one by one. Otherwise, with gear
    // speeds of 20, 40 and 60, gear 1 shifts up at 40 and gear 2 goes back below that same 40;
    // near it, only the wait since lastUpshift keeps the two from alternating.
    if (currentGear > maxGearAtCrawl && currentSpeed < 5) gearRoutine = changeGear(0);
    else if (currentGear < highestGear && currentSpeed >= gearsList[currentGear]->gearSpeed && rpm > 0)
        gearRoutine = changeGear(currentGear + 1);
    else if (currentGear > 0 && currentSpeed < gearsList[currentGear - 1]->gearSpeed && lastUpshift.hasElapsed(downshiftDelay))
        gearRoutine = changeGear(currentGear - 1);
}

routine wheeledVehicle::changeGear(int gear) {
    const scopedFlag shiftFlag(changingGear, gearRoutine);
    if (gear >= 0 && gear < static_cast<int>(gearsList.size()))
        playSound(ownParts().gearShiftingSound, gearsList[gear]->gearShiftingClip, 0.3f, false);
    // The old gear stays current for this half second, so torque and engine sound still go by it.
    co_await seconds(0.5);
    // Has to come before currentGear changes, or a shift up could no longer be told from a shift
    // down.
    if (gear > currentGear) lastUpshift.setToNow();
    // A gear beyond the list becomes the last one, and an empty list gives 0.
    currentGear = clamp(gear, 0, std::max(static_cast<int>(gearsList.size()) - 1, 0));
}

// The result is 1, full power, without curves, without a matching gear or with a curve that has no
// keys. Otherwise the curve is read at currentSpeed, not at the engine's rpm.
float wheeledVehicle::gearTorqueFactor() const {
    if (!const_cast<wheeledVehicle*>(this)->ownSettings().useCurves || currentGear >= static_cast<int>(gearsList.size())) return 1;
    const curve& torqueCurve = gearsList[currentGear]->engineTorqueCurve;
    return torqueCurve.keys.empty() ? 1 : torqueCurve.at(currentSpeed);
}

// Wheels

void wheeledVehicle::updateSteerAngleLimit() {
    roadSettings& s = ownSettings();
    // From 35 degrees at rest to 10 at a speed of 100, it is 22.5 at 50. The lower bound keeps a
    // setting of 0 from dividing by zero.
    s.steerAngleLimit = lerp(defSteerAngle, s.highSpeedSteerAngle, currentSpeed / std::max(s.highSpeedSteerAngleAtSpeed, 0.001f));
}

/// Without a driver it slows down by at least 4 m/s², so that it doesn't roll far from him. Once it is slow it brakes fully, or
/// it would creep down slopes; then its body can fall asleep.
void wheeledVehicle::applyParkingBrake() {
    constexpr float slow = 1;
    const bool isSlow = length(mainRigidbody->velocity()) < slow;
    for (const auto& w : allWheels) {
        // Torque is force times radius, shared among the wheels: 1500 kg on four wheels of 0.35 m
        // need 4 * 1500 * 0.35 / 4 = 525 each.
        const float coastingBrake = 4 * mainRigidbody->mass * w->wheelCollider->radius / static_cast<float>(allWheels.size());
        w->wheelCollider->motor = 0;
        // With a brake of 4000, a rolling vehicle gets the greater of 400 and those 525, a slow
        // one 60000.
        w->wheelCollider->brake = isSlow ? ownSettings().brake * 15 : std::max(ownSettings().brake * 0.1f, coastingBrake);
    }
    // It can slide without a driver too, and sound and smoke depend on the slip measured here.
    updateSlipAndSkidMarks();
}

void wheeledVehicle::updateSlipAndSkidMarks() {
    const vector3 velocity = mainRigidbody->velocity();
    // Cleared first, since the loop only ever adds wheels that touch the ground.
    anyOnGround = false;
    for (const auto& w : allWheels) {
        const auto& ground = w->wheelCollider->groundContact();
        const bool isOnGround = w->wheelCollider->isOnGround();
        anyOnGround |= isOnGround;
        w->wheelSlipAmountSideways = std::fabs(ground.sidewaysSlip);
        w->wheelSlipAmountForward = std::fabs(ground.forwardSlip);
        const bool slides = isOnGround && (w->wheelSlipAmountSideways > 0.25f || w->wheelSlipAmountForward > 0.5f) && length(velocity) > 1;
        const float strength = w->wheelSlipAmountForward / 2.5f + w->wheelSlipAmountSideways * 0.5f;
        // The last result goes back in so that a mark can continue from it; -1 ends the chain, and
        // the next slide starts a new mark. The point lies two frames of travel ahead.
        w->lastSkidmark = slides && skidMarksManager
                ? skidMarksManager->AddSkidMark(ground.point + velocity * (2 * frameTime()), ground.normal, strength, w->lastSkidmark)
                : -1;
    }
}

// What one sees and hears

void wheeledVehicle::onTurnedOn() { playSound(ownParts().skidAudio, ownParts().skidClip, 0, true); }

void wheeledVehicle::updateEngineSound(float rpm, float throttle) {
    const roadSettings& s = ownSettings();
    // A higher gear lowers the revs: at an rpm of 300, a rate of 10 and a minimum of 1000, the
    // first gear gives 4000 and the second 2000. The sign is dropped, so driving backward sounds
    // the same.
    currentRPM = clamp((std::fabs(rpm) * s.gearShiftRate + s.minRPM) / static_cast<float>(currentGear + 1), s.minRPM, s.maxRPM);
    const auto& engine = ownParts().engineAudio;
    if (!engine || !isTurnedOn) return;
    const float lerpFactor = 5 * frameTime();
    engine->setVolume(lerp(engine->volume, clamp(throttle, 0.35f, 0.85f), lerpFactor));
    // With the default limits the pitch aims at about 1.05 for 1000 revs and 1.76 for 6000, and
    // eases there instead of jumping.
    engine->pitch = lerp(engine->pitch, lerp(1, 2, (currentRPM - s.minRPM / 1.5f) / (s.minRPM + s.maxRPM)), lerpFactor);
}

void wheeledVehicle::updateSkidSound(float sidewaysSlip, float forwardSlip, float totalForwardSlip) {
    const auto& skidSound = ownParts().skidAudio;
    if (!skidSound) return;
    const bool moves = mainRigidbody && length(mainRigidbody->velocity()) > 1;
    const bool slides = moves && anyOnGround && (sidewaysSlip > 0.25f || forwardSlip > 0.5f);
    // A slide sets the volume at once. Afterwards it fades by 1 a second on the ground and ten
    // times as fast in the air, where no tyre can squeal.
    skidSound->setVolume(clamp01(slides ? sidewaysSlip + totalForwardSlip * 0.25f
                                        : skidSound->volume - frameTime() * (anyOnGround ? 1 : 10)));
}

// Speed doesn't count here, unlike for skid marks: wheels that spin on the spot smoke but leave no
// mark.
void wheeledVehicle::updateTyreSmoke() {
    for (const auto& w : allWheels)
        playOrStop(w->wheelParticleSystem, w->wheelSlipAmountSideways > 0.25f || w->wheelSlipAmountForward > 0.5f);
}

/// Rolling backward, wheels turn it the other way.
vector3 wheeledVehicle::driverInputToward(vector3, float throttle, float steering) const {
    return {dot(mainRigidbody->velocity(), object().transform.forward()) < 0 ? -steering : steering, 0, throttle};
}

void wheeledVehicle::disableVehicle() {
    for (const auto& w : allWheels) {
        playOrStop(w->wheelParticleSystem, false);
        if (w->wheelCollider) w->wheelCollider->setEnabled(false);
    }
    if (ownParts().skidAudio) ownParts().skidAudio->stop();
    drivenVehicle::disableVehicle();
}
