/*
 * Carries a character through death and back. `die` settles the dead state first, then runs
 * listeners, ragdoll, map entry, delayed functions and scorch mark in turn, and looks at `dead`
 * again after the listeners. `resurrect` first ends what still runs over time, then restores
 * health and weak spots and tells its own listeners. Both work on `dead`, `lastTimeDead` and the
 * stored routine.
 */
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/queries.h"
#include "ui/targets/damageInScreen.h"
#include "world/map/mapObjectInformation.h"

// Death and return. A listener may bring the character back at once: what is left of dying is left out then.

/// Callers give the way of a hit in either sense; nobody falls toward the blast or the blade that killed him.
static vector3 fallDirection(const hitInfo& hit, const sceneObject& victim) {
    const vector3 direction = -hit.fromDirection;
    const auto& source = hit.projectile ? hit.projectile : hit.attacker;
    // A blast at x = 0, a victim at x = 5 and a direction of -1 give a dot product of -5, so the
    // fall turns to +1. With neither projectile nor attacker the reversed direction stands.
    return source && dot(direction, victim.transform.position() - source->transform.position()) < 0 ? -direction : direction;
}

void health::die(const hitInfo& hit) {
    // Complete before the first event, so a listener that asks finds a dead character without
    // health.
    dead = true;
    lastTimeDead = gameTime().time;
    healthAmount = 0;
    if (useEventWithAttackerOnDeath) eventWithAttackerOnDeath(hit.attacker);
    if (!dead) return;
    removeHealthSlider();
    deadFuncionCall();
    if (!dead) return;

    if (hasRagdoll()) {
        ragdollManager->deathDirection(fallDirection(hit, object()));
        ragdollManager->die(hit.damagePosition);
    }
    if (!object().hasTag("Player"))
        if (const auto onMap = object().get<mapObjectInformation>()) onMap->removeMapObject();
    if (useExtraDeadFunctions) callExtraDeadFunctions();
    dropScorchMark();
    // Left set, the state would make `isRefused` turn away hits after a return.
    if (invincible) {  // burning has killed it
        setInvincibleState(false);
        stopDamageOverTime();
    }
    if (hit.attacker) applyDamage::checkIfPlayerIsLookingAtDeadTarget(&hit.attacker->transform, &object().transform, placeToShoot);
}

// Kept in a member so that `resurrect` can stop it while the delay still runs.
void health::callExtraDeadFunctions() { extraDeadFunctionsRoutine = callExtraDeadFunctionsLater(); }

routine health::callExtraDeadFunctionsLater() {
    co_await seconds(delayInExtraDeadFunctions);
    extraDeadFunctionCall();
}

void health::dropScorchMark() {
    if (!scorchMarkTemplate) return;
    scorchMarkTemplate->setActive(true);
    // Detached, the mark no longer follows the body; with no ground within 200 it stays where it
    // was.
    scorchMarkTemplate->transform.setParent({});
    const transform& ownTransform = object().transform;
    rayHit ground;
    if (findSolid(ownTransform.position(), -ownTransform.up(), ground, 200, settings.layer))
        scorchMarkTemplate->transform.setPosition(ground.point + ground.normal * 0.03f);
}

void health::resurrect() {
    stopDamageOverTime();  // both would go on from before
    extraDeadFunctionsRoutine.stop();
    dead = false;
    lastTimeDead = gameTime().time;
    setHealthAmount(maxHealthAmount);
    const auto& spots = advancedSettings.weakSpots;
    // The lists may differ in length; a spot without a stored amount keeps what it has.
    for (std::size_t i = 0; i < std::min(spots.size(), fullSpotAmounts.size()); ++i)
        spots[i]->healhtAmountOnSpot = fullSpotAmounts[i], spots[i]->healthAmountOnSpotEmpty = false;
    if (damageInScreenManager) damageInScreenManager->reregister();
    resurrectFunctionCall();
    checkEventOnHealthValueList(false);
    // A listener just called may have killed the character again.
    if (!dead) initializeHealthBar();
}

// Pausing and resuming both set the time of death to now, so a delay measured from it starts over.
void health::setPauseResurrectCheckState(bool state) {
    pauseResurrectAfterDelay = state;
    lastTimeDead = gameTime().time;
}

void health::resurrectFromExternalCall() {
    if (dead) eventToResurrectAfterDelay();
}
