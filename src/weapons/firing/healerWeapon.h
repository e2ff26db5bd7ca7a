#pragma once
#include "blocks/timestamp.h"
#include "damage/areas/hitSettings.h"
#include "platform/scene/layers.h"
#include "weapons/firing/playerWeaponSystem.h"

/// Gives health, fuel and energy to whom it is pointed at, or in its other mode takes them and makes rounds of them.
class healerWeapon : public component, public hitSettings {
public:
    layerMask layer = layersCalled("Can Be Hit");
    bool canHeal = false;
    float healRate = 0.5f, healtAmount = 5;  ///< Rates are seconds between two portions of a kind.
    bool canRefillEnergy = false;
    float energyRate = 0.5f, energyAmount = 5;
    bool canRefillFuel = false;
    float fuelRate = 0.5f, fuelAmount = 5;
    bool canDamage = false;
    float damageRate = 0.5f, damageAmount = 5;
    bool canGatherHealth = false, canGatherEnergy = false, canGatherFuel = false;  ///< Giving costs rounds, taking brings some.
    bool useWithVehicles = true, useWithCharacters = true;
    bool healModeActive = true;
    ref<playerWeaponSystem> weaponManager;

    void downButtonAction();
    void upButtonAction();

    void changeMode() { healModeActive = !healModeActive; }

    void changeTriggerState(bool inside, ref<sceneObject> target, float time);
    void checkTarget(ref<sceneObject> target);

    ref<sceneObject> getTarget() const { return targetFound ? currentHealthElement : ref<sceneObject>(); }

protected:
    void frame() override;

    void switchedOff() override { upButtonAction(); }

private:
    void updateTarget();
    void dropTarget();

    void resetTimers(double time) { lastTime.health = lastTime.fuel = lastTime.energy = time; }

    bool isDue(bool wanted, double lastPortionTime, float interval) const {
        return wanted && targetFound && gameTime().time > lastPortionTime + interval;
    }

    void givePortion(double& lastPortionTime, float interval, float amount, bool costsRounds, bool (*isFull)(ref<sceneObject>),
            void (*add)(float, ref<sceneObject>));
    void takePortion(double& lastPortionTime, float interval, float amount, bool bringsRounds, float (*amountLeft)(ref<sceneObject>),
            void (*remove)(float, ref<sceneObject>));
    void damage();
    void supply();
    void drain();
    ref<sceneObject> currentHealthElement;
    bool searchinTargets = false, targetFound = false;
    unsigned cancelCountAtStart = 0;  // a higher one now means that firing was cancelled

    struct {
        double health = 0, fuel = 0, energy = 0;
    } lastTime;  // it gave or took some; each kind waits for its own rate
};
