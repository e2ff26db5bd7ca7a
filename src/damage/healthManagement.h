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
    using base = healthManagement;

public:
    virtual void setDamageWithHealthManagement(const hitInfo& hit) { passOn(&base::setDamageWithHealthManagement, hit); }

    virtual bool checkIfDeadWithHealthManagement() { return query(&base::checkIfDeadWithHealthManagement); }

    virtual bool checkIfMaxHealthWithHealthManagement() { return query(&base::checkIfMaxHealthWithHealthManagement); }

    virtual void setDamageTargetOverTimeStateWithHealthManagement(float damageOverTimeDelay, float damageOverTimeDuration,
            float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
        passOn(&base::setDamageTargetOverTimeStateWithHealthManagement, damageOverTimeDelay, damageOverTimeDuration, damageOverTimeAmount,
                damageOverTimeRate, damageOverTimeToDeath, damageTypeID);
    }

    virtual void removeDamagetTargetOverTimeStateWithHealthManagement() {
        passOn(&base::removeDamagetTargetOverTimeStateWithHealthManagement);
    }

    virtual void sedateCharacterithHealthManagement(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay,
            bool sedateUntilReceiveDamage, float sedateDuration) {
        passOn(&base::sedateCharacterithHealthManagement, position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage,
                sedateDuration);
    }

    virtual void setHealWithHealthManagement(float healAmount) { passOn(&base::setHealWithHealthManagement, healAmount); }

    virtual void setShieldWithHealthManagement(float shieldAmount) { passOn(&base::setShieldWithHealthManagement, shieldAmount); }

    virtual float getCurrentHealthAmountWithHealthManagement() { return query(&base::getCurrentHealthAmountWithHealthManagement); }

    virtual float getMaxHealthAmountWithHealthManagement() { return query(&base::getMaxHealthAmountWithHealthManagement); }

    virtual float getAuxHealthAmountWithHealthManagement() { return query(&base::getAuxHealthAmountWithHealthManagement); }

    virtual void addAuxHealthAmountWithHealthManagement(float amount) { passOn(&base::addAuxHealthAmountWithHealthManagement, amount); }

    virtual float getHealthAmountToPickWithHealthManagement(float amount) {
        return query(&base::getHealthAmountToPickWithHealthManagement, amount);
    }

    /// By that hit, whatever its amount; vehicles ignore it.
    virtual void killCharacterWithHealthManagement(const hitInfo& hit) {
        passOn<const hitInfo&>(&base::killCharacterWithHealthManagement, hit);
    }

    virtual void killCharacterWithHealthManagement() { passOn<>(&base::killCharacterWithHealthManagement); }

    virtual ref<transform> getPlaceToShootWithHealthManagement() { return query(&base::getPlaceToShootWithHealthManagement); }

    virtual ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() {
        return query(&base::getPlaceToShootSceneObjectWithHealthManagement);
    }

    virtual bool isCharacterWithHealthManagement() { return query(&base::isCharacterWithHealthManagement); }

    virtual bool isVehicleWithHealthManagement() { return query(&base::isVehicleWithHealthManagement); }

    virtual const std::vector<shared<weakSpot>>* getCharacterWeakSpotListWithHealthManagement() {
        return query(&base::getCharacterWeakSpotListWithHealthManagement);
    }

    virtual bool isCharacterInRagdollState() { return query(&base::isCharacterInRagdollState); }

    virtual ref<transform> getCharacterRootMotionTransform() { return query(&base::getCharacterRootMotionTransform); }

    virtual ref<sceneObject> getCharacterOrVehicleWithHealthManagement() { return query(&base::getCharacterOrVehicleWithHealthManagement); }

    virtual void setFuelWithHealthManagement(float fuelAmount) { passOn(&base::setFuelWithHealthManagement, fuelAmount); }

    virtual void removeFuelWithHealthManagement(float fuelAmount) { passOn(&base::removeFuelWithHealthManagement, fuelAmount); }

    virtual float getCurrentFuelAmountWithHealthManagement() { return query(&base::getCurrentFuelAmountWithHealthManagement); }

    virtual bool checkIfMaxFuelWithHealthManagement() { return query(&base::checkIfMaxFuelWithHealthManagement); }

    virtual ref<sceneObject> getCharacterWithHealthManagement() { return query(&base::getCharacterWithHealthManagement); }

    virtual ref<sceneObject> getVehicleWithHealthManagement() { return query(&base::getVehicleWithHealthManagement); }

    virtual ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() {
        return query(&base::getVehicleHUDManagerWithHealthManagement);
    }

    virtual ref<sceneObject> getVehicleDriverWithHealthManagement() { return query(&base::getVehicleDriverWithHealthManagement); }

    virtual bool isVehicleBeingDrivenWithHealthManagement() { return query(&base::isVehicleBeingDrivenWithHealthManagement); }

    virtual bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider> surfaceFound) {
        return query(&base::checkIfDetectSurfaceBelongToVehicleWithHealthManagement, surfaceFound);
    }

    virtual bool checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> transformToCheck) {
        return query(&base::checkIfWeakSpotListContainsTransformWithHealthManagement, transformToCheck);
    }

    virtual void setEnergyWithHealthManagement(float energyAmount) { passOn(&base::setEnergyWithHealthManagement, energyAmount); }

    virtual void removeEnergyWithHealthManagement(float energyAmount) { passOn(&base::removeEnergyWithHealthManagement, energyAmount); }

    virtual float getCurrentEnergyAmountWithHealthManagement() { return query(&base::getCurrentEnergyAmountWithHealthManagement); }

    virtual bool checkIfMaxEnergyWithHealthManagement() { return query(&base::checkIfMaxEnergyWithHealthManagement); }

    virtual int getDecalImpactIndexWithHealthManagement() {
        return healthOwner() ? query(&base::getDecalImpactIndexWithHealthManagement) : -1;
    }

protected:
    virtual ref<healthManagement> healthOwner() { return {}; }  ///< Whose part this is.

private:
    template <class R, class... P>
    R query(R (base::*method)(P...), std::type_identity_t<P>... args) {
        const auto owner = healthOwner();
        return owner ? ((*owner).*method)(args...) : R();
    }

    template <class... P>
    void passOn(void (base::*method)(P...), std::type_identity_t<P>... args) {
        if (const auto owner = healthOwner()) ((*owner).*method)(args...);
    }
};
