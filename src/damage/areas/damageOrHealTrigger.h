#pragma once
#include "blocks/occupants.h"
#include "blocks/timestamp.h"
#include "damage/areas/hitSettings.h"
#include "platform/scene/component.h"

/// Fills up or drains whoever came last, as long as it stays: a charging station, a leak. Health, energy and fuel share
/// one clock.
class damageOrHealTrigger : public component, public hitSettings {
public:
    bool useWithPlayer = false, useWithVehicles = false, useWithCharacters = false;
    bool addAmountEnabled = false, removeAmountEnabled = false;
    bool canHeal = false;                 ///< Or hurt.
    float healRate = 0, healtAmount = 0;  ///< Seconds between two times; the amount each time.
    bool canRefillEnergy = false;
    float energyRate = 0, energyAmount = 0;
    bool canRefillFuel = false;
    float fuelRate = 0, fuelAmount = 0;
    bool applyValueAtOnce = false;             ///< All at one go, whatever the amounts.
    std::vector<std::string> tagToAffectList;  ///< Of vehicles and characters.
    ref<sceneObject> player;                   ///< The last one that came in.
    ref<sceneObject> objectWithHealth;         ///< Whom it acts on.

    void changeTriggerState(bool isInside, ref<sceneObject> obj, float time);
    bool isInTagToAffectList(ref<sceneObject> objectToCheck) const;

protected:
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    bool passesFilter(const ref<sceneObject>&) const;
    bool tickIfDue(bool isWanted, float interval);
    void addAmounts();
    void removeAmounts();
    void releaseTarget();

    bool objectInside = false;
    double lastTime = 0;
    occupants zoneOccupants;
};
