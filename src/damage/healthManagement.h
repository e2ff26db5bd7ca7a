#pragma once
#include "blocks/hitInfo.h"
#include "platform/scene/component.h"

class collider;
class vehicleHUDManager;
struct weakSpot;

/// What everything that can be hurt, healed or killed answers. Whoever hits something finds this on it, by way of
/// `applyDamage`, and may ask anything: what does not apply answers false, 0 or nothing. A part of something larger says
/// what it answers for, and overrides only what differs.
class healthManagement : public component {
    using all = healthManagement;

public:
    virtual void setDamageWithHealthManagement(const hitInfo& hit) { tell(&all::setDamageWithHealthManagement, hit); }
    virtual bool checkIfDeadWithHealthManagement() { return ask(&all::checkIfDeadWithHealthManagement); }
    virtual bool checkIfMaxHealthWithHealthManagement() { return ask(&all::checkIfMaxHealthWithHealthManagement); }
    virtual void setDamageTargetOverTimeStateWithHealthManagement(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount,
                                                                  float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
        tell(&all::setDamageTargetOverTimeStateWithHealthManagement, damageOverTimeDelay, damageOverTimeDuration, damageOverTimeAmount, damageOverTimeRate, damageOverTimeToDeath, damageTypeID);
    }
    virtual void removeDamagetTargetOverTimeStateWithHealthManagement() { tell(&all::removeDamagetTargetOverTimeStateWithHealthManagement); }
    virtual void sedateCharacterithHealthManagement(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage, float sedateDuration) {
        tell(&all::sedateCharacterithHealthManagement, position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage, sedateDuration);
    }
    virtual void setHealWithHealthManagement(float healAmount) { tell(&all::setHealWithHealthManagement, healAmount); }
    virtual void setShieldWithHealthManagement(float shieldAmount) { tell(&all::setShieldWithHealthManagement, shieldAmount); }
    virtual float getCurrentHealthAmountWithHealthManagement() { return ask(&all::getCurrentHealthAmountWithHealthManagement); }
    virtual float getMaxHealthAmountWithHealthManagement() { return ask(&all::getMaxHealthAmountWithHealthManagement); }
    virtual float getAuxHealthAmountWithHealthManagement() { return ask(&all::getAuxHealthAmountWithHealthManagement); }
    virtual void addAuxHealthAmountWithHealthManagement(float amount) { tell(&all::addAuxHealthAmountWithHealthManagement, amount); }
    virtual float getHealthAmountToPickWithHealthManagement(float amount) { return ask(&all::getHealthAmountToPickWithHealthManagement, amount); }
    virtual void killCharacterWithHealthManagement(const hitInfo& hit) { tell<const hitInfo&>(&all::killCharacterWithHealthManagement, hit); }   ///< By that hit, whatever its amount; vehicles ignore it.
    virtual void killCharacterWithHealthManagement() { tell<>(&all::killCharacterWithHealthManagement); }
    virtual ref<transform> getPlaceToShootWithHealthManagement() { return ask(&all::getPlaceToShootWithHealthManagement); }
    virtual ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() { return ask(&all::getPlaceToShootSceneObjectWithHealthManagement); }
    virtual bool isCharacterWithHealthManagement() { return ask(&all::isCharacterWithHealthManagement); }
    virtual bool isVehicleWithHealthManagement() { return ask(&all::isVehicleWithHealthManagement); }
    virtual const std::vector<shared<weakSpot>>* getCharacterWeakSpotListWithHealthManagement() { return ask(&all::getCharacterWeakSpotListWithHealthManagement); }
    virtual bool isCharacterInRagdollState() { return ask(&all::isCharacterInRagdollState); }
    virtual ref<transform> getCharacterRootMotionTransform() { return ask(&all::getCharacterRootMotionTransform); }
    virtual ref<sceneObject> getCharacterOrVehicleWithHealthManagement() { return ask(&all::getCharacterOrVehicleWithHealthManagement); }
    virtual void setFuelWithHealthManagement(float fuelAmount) { tell(&all::setFuelWithHealthManagement, fuelAmount); }
    virtual void removeFuelWithHealthManagement(float fuelAmount) { tell(&all::removeFuelWithHealthManagement, fuelAmount); }
    virtual float getCurrentFuelAmountWithHealthManagement() { return ask(&all::getCurrentFuelAmountWithHealthManagement); }
    virtual bool checkIfMaxFuelWithHealthManagement() { return ask(&all::checkIfMaxFuelWithHealthManagement); }
    virtual ref<sceneObject> getCharacterWithHealthManagement() { return ask(&all::getCharacterWithHealthManagement); }
    virtual ref<sceneObject> getVehicleWithHealthManagement() { return ask(&all::getVehicleWithHealthManagement); }
    virtual ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() { return ask(&all::getVehicleHUDManagerWithHealthManagement); }
    virtual ref<sceneObject> getVehicleDriverWithHealthManagement() { return ask(&all::getVehicleDriverWithHealthManagement); }
    virtual bool isVehicleBeingDrivenWithHealthManagement() { return ask(&all::isVehicleBeingDrivenWithHealthManagement); }
    virtual bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider> surfaceFound) { return ask(&all::checkIfDetectSurfaceBelongToVehicleWithHealthManagement, surfaceFound); }
    virtual bool checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> transformToCheck) {
        return ask(&all::checkIfWeakSpotListContainsTransformWithHealthManagement, transformToCheck);
    }
    virtual void setEnergyWithHealthManagement(float energyAmount) { tell(&all::setEnergyWithHealthManagement, energyAmount); }
    virtual void removeEnergyWithHealthManagement(float energyAmount) { tell(&all::removeEnergyWithHealthManagement, energyAmount); }
    virtual float getCurrentEnergyAmountWithHealthManagement() { return ask(&all::getCurrentEnergyAmountWithHealthManagement); }
    virtual bool checkIfMaxEnergyWithHealthManagement() { return ask(&all::checkIfMaxEnergyWithHealthManagement); }
    virtual int getDecalImpactIndexWithHealthManagement() { return healthOwner() ? ask(&all::getDecalImpactIndexWithHealthManagement) : -1; }

protected:
    virtual ref<healthManagement> healthOwner() { return {}; }  ///< Whose part this is.

private:
    template <class R, class... P> R ask(R (all::*what)(P...), std::type_identity_t<P>... with) {
        const auto whole = healthOwner();
        return whole ? ((*whole).*what)(with...) : R();
    }
    template <class... P> void tell(void (all::*what)(P...), std::type_identity_t<P>... with) {
        if (const auto whole = healthOwner()) ((*whole).*what)(with...);
    }
};
