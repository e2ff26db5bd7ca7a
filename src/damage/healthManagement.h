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
    virtual void setDamageWithHealthManagement(const hitInfo& hit) { passToOwner(&base::setDamageWithHealthManagement, hit); }

    virtual bool checkIfDeadWithHealthManagement() { return askOwner(&base::checkIfDeadWithHealthManagement); }

    virtual bool checkIfMaxHealthWithHealthManagement() { return askOwner(&base::checkIfMaxHealthWithHealthManagement); }

    virtual void setDamageTargetOverTimeStateWithHealthManagement(float damageOverTimeDelay, float damageOverTimeDuration,
            float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
        passToOwner(&base::setDamageTargetOverTimeStateWithHealthManagement, damageOverTimeDelay, damageOverTimeDuration,
                damageOverTimeAmount, damageOverTimeRate, damageOverTimeToDeath, damageTypeID);
    }

    virtual void removeDamagetTargetOverTimeStateWithHealthManagement() {
        passToOwner(&base::removeDamagetTargetOverTimeStateWithHealthManagement);
    }

    virtual void sedateCharacterithHealthManagement(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay,
            bool sedateUntilReceiveDamage, float sedateDuration) {
        passToOwner(&base::sedateCharacterithHealthManagement, position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage,
                sedateDuration);
    }

    virtual void setHealWithHealthManagement(float healAmount) { passToOwner(&base::setHealWithHealthManagement, healAmount); }

    virtual void setShieldWithHealthManagement(float shieldAmount) { passToOwner(&base::setShieldWithHealthManagement, shieldAmount); }

    virtual float getCurrentHealthAmountWithHealthManagement() { return askOwner(&base::getCurrentHealthAmountWithHealthManagement); }

    virtual float getMaxHealthAmountWithHealthManagement() { return askOwner(&base::getMaxHealthAmountWithHealthManagement); }

    virtual float getAuxHealthAmountWithHealthManagement() { return askOwner(&base::getAuxHealthAmountWithHealthManagement); }

    virtual void addAuxHealthAmountWithHealthManagement(float amount) {
        passToOwner(&base::addAuxHealthAmountWithHealthManagement, amount);
    }

    virtual float getHealthAmountToPickWithHealthManagement(float amount) {
        return askOwner(&base::getHealthAmountToPickWithHealthManagement, amount);
    }

    /// By that hit, whatever its amount; vehicles ignore it.
    virtual void killCharacterWithHealthManagement(const hitInfo& hit) {
        passToOwner<const hitInfo&>(&base::killCharacterWithHealthManagement, hit);
    }

    virtual void killCharacterWithHealthManagement() { passToOwner<>(&base::killCharacterWithHealthManagement); }

    virtual ref<transform> getPlaceToShootWithHealthManagement() { return askOwner(&base::getPlaceToShootWithHealthManagement); }

    virtual ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() {
        return askOwner(&base::getPlaceToShootSceneObjectWithHealthManagement);
    }

    virtual bool isCharacterWithHealthManagement() { return askOwner(&base::isCharacterWithHealthManagement); }

    virtual bool isVehicleWithHealthManagement() { return askOwner(&base::isVehicleWithHealthManagement); }

    virtual const std::vector<shared<weakSpot>>* getCharacterWeakSpotListWithHealthManagement() {
        return askOwner(&base::getCharacterWeakSpotListWithHealthManagement);
    }

    virtual bool isCharacterInRagdollState() { return askOwner(&base::isCharacterInRagdollState); }

    virtual ref<transform> getCharacterRootMotionTransform() { return askOwner(&base::getCharacterRootMotionTransform); }

    virtual ref<sceneObject> getCharacterOrVehicleWithHealthManagement() {
        return askOwner(&base::getCharacterOrVehicleWithHealthManagement);
    }

    virtual void setFuelWithHealthManagement(float fuelAmount) { passToOwner(&base::setFuelWithHealthManagement, fuelAmount); }

    virtual void removeFuelWithHealthManagement(float fuelAmount) { passToOwner(&base::removeFuelWithHealthManagement, fuelAmount); }

    virtual float getCurrentFuelAmountWithHealthManagement() { return askOwner(&base::getCurrentFuelAmountWithHealthManagement); }

    virtual bool checkIfMaxFuelWithHealthManagement() { return askOwner(&base::checkIfMaxFuelWithHealthManagement); }

    virtual ref<sceneObject> getCharacterWithHealthManagement() { return askOwner(&base::getCharacterWithHealthManagement); }

    virtual ref<sceneObject> getVehicleWithHealthManagement() { return askOwner(&base::getVehicleWithHealthManagement); }

    virtual ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() {
        return askOwner(&base::getVehicleHUDManagerWithHealthManagement);
    }

    virtual ref<sceneObject> getVehicleDriverWithHealthManagement() { return askOwner(&base::getVehicleDriverWithHealthManagement); }

    virtual bool isVehicleBeingDrivenWithHealthManagement() { return askOwner(&base::isVehicleBeingDrivenWithHealthManagement); }

    virtual bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider> surfaceFound) {
        return askOwner(&base::checkIfDetectSurfaceBelongToVehicleWithHealthManagement, surfaceFound);
    }

    virtual bool checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> transformToCheck) {
        return askOwner(&base::checkIfWeakSpotListContainsTransformWithHealthManagement, transformToCheck);
    }

    virtual void setEnergyWithHealthManagement(float energyAmount) { passToOwner(&base::setEnergyWithHealthManagement, energyAmount); }

    virtual void removeEnergyWithHealthManagement(float energyAmount) {
        passToOwner(&base::removeEnergyWithHealthManagement, energyAmount);
    }

    virtual float getCurrentEnergyAmountWithHealthManagement() { return askOwner(&base::getCurrentEnergyAmountWithHealthManagement); }

    virtual bool checkIfMaxEnergyWithHealthManagement() { return askOwner(&base::checkIfMaxEnergyWithHealthManagement); }

    virtual int getDecalImpactIndexWithHealthManagement() {
        return ownerHealth() ? askOwner(&base::getDecalImpactIndexWithHealthManagement) : -1;
    }

protected:
    virtual ref<healthManagement> ownerHealth() { return {}; }  ///< Whose part this is.

private:
    template <class R, class... P>
    R askOwner(R (base::*method)(P...), std::type_identity_t<P>... args) {
        const auto owner = ownerHealth();
        return owner ? ((*owner).*method)(args...) : R();
    }

    template <class... P>
    void passToOwner(void (base::*method)(P...), std::type_identity_t<P>... args) {
        if (const auto owner = ownerHealth()) ((*owner).*method)(args...);
    }
};
