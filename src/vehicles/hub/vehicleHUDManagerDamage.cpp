/*
 * Takes health from the vehicle and shows the loss. Hits go through applyHit, which refuses those
 * that do not count, lets a weak spot change the amount, subtracts it, updates HUD and fire, and
 * starts destroyVehicle at zero. Damage over time builds its own hits and sends them the same way.
 * healthAmount, auxHealthAmount and destroyed are the shared state, and their order of change
 * matters to what is called afterwards.
 */
#include "blocks/repeatedHits.h"
#include "platform/graphics/particles.h"
#include "platform/physics/queries.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/targets/damageInScreen.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"

// One way in for all that hurts a vehicle.

void vehicleHUDManager::applyHit(const hitInfo& hit, bool skipsRepeatCheck) {
    // Hits marked damageConstant pass, or the ticks of takeDamageOverTime, which name the same
    // projectile, would count as one within timeToBeHurtAgain.
    if (!hit.damageConstant && !skipsRepeatCheck && isRepeatedHit(projectilesReceived, hit.projectile, timeToBeHurtAgain)) return;
    float amount = hit.damageAmount;
    // A negative amount would add health. Refusing hits once destroyed is set keeps destroyVehicle
    // from being started again from here.
    if (invincible || amount <= 0 || destroyed) return;
    if (isBeingDriven && vehicleCameraManager && vehicleCameraManager->shakeSettings.useDamageShake)
        vehicleCameraManager->setDamageCameraShake();

    const int index = useWeakSpots && hit.searchClosestWeakSpot ? getClosesWeakSpotIndex(hit.damagePosition) : -1;
    const auto spot = index < 0 ? nullptr : advancedSettings.damageReceiverList[index];
    // A hit that kills anyway goes past the spot's own health, though the spot's damageFunction
    // can still run at the end.
    if (spot && amount < healthAmount) amount = damageThroughWeakSpot(*spot, amount);

    // Capped so health ends at exactly zero: a hit of 50 on 30 deals 30, and that is also what the
    // screen shows.
    const float dealt = std::min(amount, healthAmount);
    healthAmount = auxHealthAmount = healthAmount - dealt;
    lastDamageTime.setToNow();
    if (currentHUDElements) showAmount(currentHUDElements->vehicleHealth, healthAmount);
    if (damageInScreenManager) damageInScreenManager->showScreenInfo(dealt, true, hit.fromDirection, healthAmount, 0);
    changeDamageParticlesValue(true, dealt);
    if (healthAmount <= 0) {
        // Set before the call, because destroyVehicle leads to code that reads it, such as
        // updateOccupancy.
        destroyed = true;
        destroyVehicle(hit.damagePosition);
    }
    if (spot && (spot->sendFunctionWhenDamage || (spot->sendFunctionWhenDie && destroyed))) spot->damageFunction();
}

/// Answers what the vehicle loses by it.
float vehicleHUDManager::damageThroughWeakSpot(damageReceiverInfo& spot, float amount) {
    // The minimum must be exceeded: with 40, a hit of 40 stays as it is and one of 41 takes all
    // the health.
    if (spot.killedWithOneShoot && (!spot.needMinValueToBeKilled || amount > spot.minValueToBeKilled)) amount = healthAmount;
    if (!spot.useHealthAmountOnSpot || spot.healthAmountOnSpotEmtpy) return amount;
    // A spot with 50 hit twice by 30 goes to 20, then to -10 and is empty. The flag is set before
    // the event, so the event is sent once; later hits pass through unchanged.
    spot.healhtAmountOnSpot -= amount;
    if (spot.healhtAmountOnSpot > 0) return amount;
    spot.healthAmountOnSpotEmtpy = true;
    const bool kills = spot.killCharacterOnEmtpyHealthAmountOnSpot;
    spot.eventOnEmtpyHealthAmountOnSpot();
    return kills ? healthAmount : amount;
}

// There is no limit on the distance: a hit far from every spot still goes to the nearest. Of two
// equally near the earlier wins, and -1 means that no spot is usable.
int vehicleHUDManager::getClosesWeakSpotIndex(vector3 collisionPosition) const {
    int closest = -1;
    float minDistance = endless;
    const auto& spots = advancedSettings.damageReceiverList;
    for (std::size_t i = 0; i < spots.size(); ++i) {
        if (!spots[i]->spotTransform) {
            logWarning("WARNING: some damage spot is not configured properly in the vehicle " + vehicleName, this);
            continue;
        }
        const float spotDistance = distance(spots[i]->spotTransform->position(), collisionPosition);
        if (spotDistance < minDistance) minDistance = spotDistance, closest = static_cast<int>(i);
    }
    return closest;
}

// The vehicle is attacker and projectile at once, so its repeated crashes can be recognised as the
// same hit.
hitInfo vehicleHUDManager::makeHit(float amount, vector3 direction, vector3 position) const {
    return {.damageAmount = amount,
            .fromDirection = direction,
            .damagePosition = position,
            .attacker = &object(),
            .projectile = &object(),
            .searchClosestWeakSpot = true};
}

hitInfo vehicleHUDManager::selfInflictedHit(float amount) const {
    hitInfo hit = makeHit(amount, object().transform.forward(), object().transform.position() + object().transform.up() * 1.5f);
    // This damage has no real point of impact, so no weak spot may change it.
    hit.searchClosestWeakSpot = false;
    return hit;
}

void vehicleHUDManager::damageItself(float amount, bool skipsRepeatCheck) { applyHit(selfInflictedHit(amount), skipsRepeatCheck); }

void vehicleHUDManager::setDamageTargetOverTimeState(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount,
        float damageOverTimeRate, bool damageOverTimeToDeath, int) {
    // The new routine takes the place of the one held before; the last parameter is unused.
    damageOverTimeRoutine = takeDamageOverTime(damageOverTimeDelay, damageOverTimeDuration, damageOverTimeAmount, damageOverTimeRate,
            damageOverTimeToDeath);
}

routine vehicleHUDManager::takeDamageOverTime(float delay, float duration, float amount, float interval, bool toDeath) {
    co_await seconds(delay);
    timestamp begin, lastTick;
    begin.setToNow(), lastTick.setToNow();
    while (!destroyed && (!begin.hasElapsed(duration) || toDeath)) {
        if (lastTick.hasElapsed(interval)) {
            // Moves to the moment the tick was due, so late frames do not add up: due at 1.0 and
            // noticed at 1.03, the next comes at 2.0. The first tick comes one interval after the
            // delay.
            lastTick.advanceToDueTime(interval);
            hitInfo hit = selfInflictedHit(amount);
            hit.damageConstant = true;
            applyHit(hit, false);
        }
        co_await nextFrame();
    }
}

/// It burns and smokes while little health is left, the more the less there is.
void vehicleHUDManager::changeDamageParticlesValue(bool, float) {
    if (!damageParticles) return;
    // With a maximum of 200 and 25 percent, fire starts at 50; at 30 health its size is 1 + 20 *
    // 0.05 = 2.
    const float threshold = maxhealthAmount * healthPercentageDamageParticles / 100;
    const bool burns = healthAmount > 0 && healthAmount <= threshold;
    for (const auto& fire : fireParticles) {
        if (!fire) continue;
        if (healthAmount <= 0) fire->object().setActive(false);
        else if (burns) {
            fire->object().setActive(true);
            // Recovery above the threshold clears loop, letting the fire burn out, so it has to be
            // set again here.
            fire->loop = true;
            if (!fire->isEmitting()) fire->play();
            fire->sizeMultiplier = 1 + (threshold - healthAmount) * 0.05f;
        } else if (fire->isEmitting()) fire->loop = false;
    }
}
