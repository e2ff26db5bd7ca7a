#include "damage/areas/damageOrHealTrigger.h"
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "vehicles/hub/vehicleHUDManager.h"

static bool doesNothing(const damageOrHealTrigger& trigger) {
    const bool affectsAnyStat = trigger.canHeal || trigger.canRefillEnergy || trigger.canRefillFuel;
    return !affectsAnyStat || !(trigger.addAmountEnabled || trigger.removeAmountEnabled);
}

static const faults areas[] = {
        {[](const damageOrHealTrigger& trigger) {
             return !trigger.useWithPlayer && !trigger.useWithVehicles && !trigger.useWithCharacters;
         },
                "it is for nobody: say \"useWithPlayer\": true, or for whom else"},
        {doesNothing,
                "it does nothing to anybody: say whether it gives (\"addAmountEnabled\") or takes (\"removeAmountEnabled\"), and what: \"canHeal\", \"canRefillEnergy\" or \"canRefillFuel\""},
};

// Who is inside

bool damageOrHealTrigger::passesFilter(const ref<sceneObject>& object) const {
    if (object->hasTag("Player")) return useWithPlayer;
    if (!isInTagToAffectList(object)) return false;
    return (useWithVehicles && getFrom<vehicleHUDManager>(object)) || (useWithCharacters && getFrom<AINavMesh>(object));
}

bool damageOrHealTrigger::isInTagToAffectList(ref<sceneObject> objectToCheck) const {
    return objectToCheck && contains(tagToAffectList, objectToCheck->tag());
}

void damageOrHealTrigger::triggerEntered(ref<collider> c) {
    const ref<sceneObject> object = &c->object();
    if (!passesFilter(object) || !zoneOccupants.enter(c, object)) return;
    if (object->hasTag("Player")) {
        player = object;
        if (const auto controller = applyDamage::getPlayerControllerComponent(object); controller && controller->driving) return;
    }
    changeTriggerState(true, object, now());
}

void damageOrHealTrigger::triggerLeft(ref<collider> c) {
    if (zoneOccupants.leave(c)) releaseTarget();
}

void damageOrHealTrigger::switchedOff() {
    zoneOccupants.clear();
    releaseTarget();
}

void damageOrHealTrigger::changeTriggerState(bool isInside, ref<sceneObject> obj, float time) {
    objectInside = isInside;
    objectWithHealth = obj;
    lastTime = time;
}

void damageOrHealTrigger::releaseTarget() { changeTriggerState(false, nullptr, 0); }

// What it does to them

void damageOrHealTrigger::frame() {
    if (contains(zoneOccupants.removeInactive(&object()), objectWithHealth)) releaseTarget();
    if (addAmountEnabled) addAmounts();
    if (removeAmountEnabled) removeAmounts();
}

/// One clock for all: what was just given or taken lets the others wait.
bool damageOrHealTrigger::tickIfDue(bool isWanted, float interval) {
    if (!isWanted || !objectInside || !objectWithHealth || gameTime().time - lastTime <= interval) return false;
    lastTime = lastDueTime(lastTime, interval);
    return true;
}

/// Whoever has enough of one kind gets the next.
void damageOrHealTrigger::addAmounts() {
    const ref<sceneObject> target = objectWithHealth;
    if (tickIfDue(canHeal && !applyDamage::checkIfMaxHealth(target), healRate))
        applyDamage::setHeal(applyValueAtOnce ? applyDamage::getMaxHealthAmount(target) : healtAmount, target);
    else if (tickIfDue(canRefillFuel && applyDamage::getCurrentFuelAmount(target) < applyDamage::getMaxFuelAmount(target), fuelRate))
        applyDamage::setFuel(applyValueAtOnce ? applyDamage::getMaxFuelAmount(target) : fuelAmount, target);
    else if (tickIfDue(canRefillEnergy && !applyDamage::checkIfMaxEnergy(target), energyRate))
        applyDamage::setEnergy(applyValueAtOnce ? applyDamage::getMaxEnergyAmount(target) : energyAmount, target);
}

void damageOrHealTrigger::removeAmounts() {
    const ref<sceneObject> target = objectWithHealth;
    if (tickIfDue(canHeal, healRate)) {
        const float amount = applyValueAtOnce ? applyDamage::getCurrentHealthAmount(target) : healtAmount;
        applyDamage::checkHealth(target, makeWholeBodyHit(*this, &object(), target, amount));
        if (applyDamage::checkIfDead(target)) releaseTarget();
    } else if (tickIfDue(canRefillFuel && applyDamage::getCurrentFuelAmount(target) > 0, fuelRate))
        applyDamage::removeFuel(applyValueAtOnce ? applyDamage::getMaxFuelAmount(target) : fuelAmount, target);
    else if (tickIfDue(canRefillEnergy && applyDamage::getCurrentEnergyAmount(target) > 0, energyRate))
        applyDamage::removeEnergy(applyValueAtOnce ? applyDamage::getMaxEnergyAmount(target) : energyAmount, target);
}
