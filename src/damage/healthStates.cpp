#include "blocks/timestamp.h"
#include "blocks/cappedAmount.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "damage/shieldSystem.h"
#include "melee/damageHitReactionSystem.h"
#include "platform/physics/collider.h"
#include "ui/targets/damageInScreen.h"

// Amounts

void health::setHealthAmount(float newAmount) {
    healthAmount = auxHealthAmount = newAmount;
    updateSlider(healthAmount);
}

void health::getHealth(float amount) {
    if (damageInScreenManager && !dead) damageInScreenManager->showScreenInfo(amount, false, {}, healthAmount, 0);
    addHealth(amount);
}

void health::addHealth(float amount) {
    if (dead) {
        auxHealthAmount = healthAmount;
        return updatePlayerStatsManagerValue();  // who healed it by its stat hears that nothing came of it
    }
    setHealthAmount(std::min(maxHealthAmount, healthAmount + amount));
    checkEventOnHealthValueList(false);
}

float health::getHealthAmountToPick(float amount) {
    if (showDamageReceivedDebugInfo) logInformation("amount to refill " + toText(getHealthAmountToLimit()), this);
    const float reserved = cappedAmount(healthAmount, maxHealthAmount, auxHealthAmount).reserve(amount);
    if (showDamageReceivedDebugInfo) logInformation(toText(reserved), this);
    return reserved;
}

void health::increaseMaxHealthAmount(float newAmount) {
    updateSliderMaxValue(maxHealthAmount += newAmount);
    updatePlayerStatesManagerMaxHealthValue();
}

void health::increaseMaxHealthAmountByMultiplier(float amountMultiplier) {
    increaseMaxHealthAmount(maxHealthAmount * (amountMultiplier - 1));
}

void health::checkEventOnHealthValueList(bool receivingDamage) {
    if (!useEventOnHealthValueList) return;
    for (std::size_t i = 0; i < eventOnHealthValueList.size(); ++i) {  // no copy: hits allocate nothing
        const auto currentEventOnHealthValue = eventOnHealthValueList[i];
        eventOnHealthValue& entry = *currentEventOnHealthValue;
        const bool reached = receivingDamage ? healthAmount < entry.minDamageToReceive : healthAmount >= entry.minDamageToReceive;
        if (!entry.eventEnabled || entry.useEventOnDamageReceived != receivingDamage || !reached) continue;
        if (entry.eventActivated && entry.callEventOnce) continue;
        if (!receivingDamage && entry.beingCalled) continue;  // it heals
        entry.eventActivated = entry.beingCalled = true;
        entry.eventToCall();
        entry.beingCalled = false;
    }
}

void health::regenerate() {
    if (!regenerateHealth || healthAmount >= maxHealthAmount) return;
    const double last = std::max(lastDamageTime, lastTimeRegenerated);
    if (gameTime().time <= last + regenerateTime) return;
    if (!constantRegenerate) {
        lastTimeRegenerated = lastDueTime(last, regenerateTime);
        getHealth(regenerateAmount);
    } else if (regenerateSpeed > 0) getHealth(regenerateSpeed * frameTime());
}

// Its shield

void health::setShieldState(bool state) {
    useShield = state;
    if (!mainShieldSystem) return;
    if (!state) return mainShieldSystem->disableShield();
    mainShieldSystem->startShieldComponents();
    maxShieldAmount = mainShieldSystem->maxShieldAmount;
    mainShieldSystem->setUseShieldState(true);
}

void health::setShield(float shieldAmount) {
    if (useShield && mainShieldSystem) mainShieldSystem->getShield(shieldAmount);
}

float health::getCurrentShieldAmount() const { return useShield && mainShieldSystem ? mainShieldSystem->getCurrentShieldAmount() : 0; }

// Burning

void health::setDamageTargetOverTimeState(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount,
        float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
    damageOverTimeRoutine = takeDamageOverTime(damageOverTimeDelay, damageOverTimeDuration, damageOverTimeAmount, damageOverTimeRate,
            damageOverTimeToDeath, damageTypeID);
}

void health::setDamageTargetOverTimeToDeath(float damageOverTimeAmount) {
    setDamageTargetOverTimeState(0.5f, 1, damageOverTimeAmount, 0.4f, true, -1);
}

void health::stopDamageOverTime() {
    damageOverTimeRoutine.stop();
    receivingDamageOverTimeActive = false;  // at once, though it may be the routine itself that has killed
}

routine health::takeDamageOverTime(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount,
        float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
    const scopedFlag burning(receivingDamageOverTimeActive, damageOverTimeRoutine);
    co_await seconds(damageOverTimeDelay);
    const double start = gameTime().time;
    double lastTick = start;
    while (gameTime().time < start + damageOverTimeDuration || (damageOverTimeToDeath && !dead)) {
        if (gameTime().time > lastTick + damageOverTimeRate) {
            lastTick = lastDueTime(lastTick, damageOverTimeRate);
            hitInfo hit = selfInflictedHit(damageOverTimeAmount);
            hit.damageConstant = true;
            hit.ignoreShield = false;
            hit.damageTypeID = damageTypeID;
            setDamage(hit);
        }
        co_await nextFrame();
    }
}

// Untouchable

void health::setInvincibleState(bool state) {
    invincibleDurationRoutine.stop();  // or its end would undo this
    invincible = state;
    temporalInvincibilityActive = checkEventsOnTemporalInvincibilityActive = false;
    checkEventsOnInvicibleStateChange(state);
}

void health::checkEventsOnInvicibleStateChange(bool state) {
    if (useEventsOnInvincibleStateChange) (state ? eventOnInvicibleOn : eventOnInvicibleOff)();
}

void health::setInvincibleStateDuration(float invincibleDuration) {
    stopDamageOverTime();
    setInvincibleStateDurationWithoutDisableDamageOverTime(invincibleDuration);
}

void health::setInvincibleStateDurationWithoutDisableDamageOverTime(float invincibleDuration) {
    invincibleDurationRoutine = stayInvincible(invincibleDuration);
}

void health::stopSetInvincibleStateDurationRoutine() { invincibleDurationRoutine.stop(); }

routine health::stayInvincible(float invincibleDuration) {
    invincible = temporalInvincibilityActive = true;
    checkEventsOnInvicibleStateChange(true);
    co_await seconds(invincibleDuration);
    endTemporalInvincibility();
}

void health::endTemporalInvincibility() {
    temporalInvincibilityActive = checkEventsOnTemporalInvincibilityActive = false;
    invincible = originalInvincibleValue;
    checkEventsOnInvicibleStateChange(invincible);
}

void health::setCheckEventsOnTemporalInvincibilityActiveState(bool state) {
    checkEventsOnTemporalInvincibilityActive = state;
    if (state) lastTimeCheckEventsOnTemporalInvincibilityActive = gameTime().time;
}

// Asleep

void health::sedateCharacter(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage,
        float sedateDuration) {
    if (!hasRagdoll() || !canBeSedated) return;
    if (useWeakSpotToReduceDelay)
        if (const int closest = getClosesWeakSpotIndex(position); closest >= 0)
            sedateDelay = std::max(sedateDelay - advancedSettings.weakSpots[closest]->damageMultiplier, 0.f);
    sedateUntilReceiveDamageState = sedateUntilReceiveDamage;
    currentSedateDuration = sedateUntilReceiveDamage ? 0 : sedateDuration;
    ragdollManager->sedateCharacter(sedateDelay, sedateUntilReceiveDamage, sedateDuration);
}

void health::sedateCharacter(float sedateDuration) { sedateCharacter(object().transform.position(), 0, false, false, sedateDuration); }

void health::sedateCharacterUntilReceiveDamage(float sedateDuration) {
    sedateCharacter(object().transform.position(), 0, false, true, sedateDuration);
}

void health::setSedateState(bool state) {
    sedateActive = state;
    if (!dead && useEventOnSedate) (state ? sedateStartEvent : sedateEndEvent)();
}

// What fighters and controllers set

void health::setBlockDamageProtectionAmount(float newValue) { blockDamageProtectionAmount = std::min(newValue, 1.f); }

void health::setBlockDamageRangleAngleState(bool useMaxBlockRangeAngleValue, float maxBlockRangeAngleValue) {
    useMaxBlockRangeAngle = useMaxBlockRangeAngleValue;
    maxBlockRangeAngle = maxBlockRangeAngleValue;
}

void health::setHitReactionBlockIDValue(int newBlockID) {
    if (mainDamageHitReactionSystem) mainDamageHitReactionSystem->setHitReactionBlockIDValue(newBlockID);
}

void health::setGeneralDamageMultiplerActiveState(bool state) {
    if (generalDamageMultiplerEnabled) generalDamageMultiplerActive = state;
}

void health::checkIfEnabledStateCanChange(bool state) {
    if (!receiveDamageEvenDead) setEnabled(state);
}

// The limp body

void health::setImpactReceivedInfo(vector3 impactVelocity, ref<collider> impactCollider) {
    if (hasRagdoll()) ragdollManager->setImpactReceivedInfo(impactVelocity, impactCollider);
}

bool health::characterIsOnRagdollState() const { return hasRagdoll() && ragdollManager->isRagdollActive(); }

ref<transform> health::getCharacterRootMotionTransform() { return ragdollManager ? ragdollManager->getRootMotion() : nullptr; }

void health::pushFullCharacter() {
    if (!ragdollManager) return;
    const transform& ownTransform = object().transform;
    if (ragdollManager->isRagdollActive()) ragdollManager->pushHipsRigidobdy(ownTransform.up() * 80);
    else ragdollManager->pushFullCharacter((ownTransform.forward() + ownTransform.up()) * 0.5f);
}

void health::pushCharacterWithoutForce() {
    if (ragdollManager) ragdollManager->pushCharacterWithoutForce();
}

// Where others aim

ref<sceneObject> health::getPlaceToShootSceneObjectWithHealthManagement() { return placeToShoot ? &placeToShoot->object() : nullptr; }

void health::changePlaceToShootPosition(bool isCrouching) {
    if (placeToShoot)
        placeToShoot->setLocalPosition(originalPlaceToShootPosition
                - (isCrouching ? placeToShoot->localRotation() * vector3::up : vector3()));
}
