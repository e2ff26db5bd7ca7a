/*
 * Passes each question or order from a part to whatever it belongs to, such as a hit on a limb to
 * the whole body. Every method does the same by default: `askOwner` or `passToOwner` calls the
 * same method on `partOwner`, and without an owner an order does nothing and a question gets an
 * empty answer. A class that answers for itself overrides the methods it can serve; a mere part
 * need override only `partOwner`. Nothing is stored here, so the owner is looked up anew at each
 * call.
 */
#pragma once
#include "blocks/hitInfo.h"
#include "platform/scene/component.h"

// Declared only, as the signatures below hold nothing but references and pointers to them; whoever
// looks inside needs their headers.
class collider;
class vehicleHUDManager;
struct weakSpot;

/// What everything that can be hurt, healed or killed answers. Whoever hits something finds this on it, by way of
/// `applyDamage`, and may ask anything: what does not apply answers false, 0 or nothing. A part of something larger says
/// what it answers for, and overrides only what differs.
class healthManagement : public component {
    using self = healthManagement;

public:
    // Goes on by reference and unchanged, so the owner sees the very point and direction that
    // struck the part.
    virtual void setDamageWithHealthManagement(const hitInfo& hit) { passToOwner(&self::setDamageWithHealthManagement, hit); }

    // False may mean alive or that nobody is there to answer; the caller cannot tell the two
    // apart.
    virtual bool checkIfDeadWithHealthManagement() { return askOwner(&self::checkIfDeadWithHealthManagement); }

    virtual bool checkIfMaxHealthWithHealthManagement() { return askOwner(&self::checkIfMaxHealthWithHealthManagement); }

    virtual void setDamageTargetOverTimeStateWithHealthManagement(float damageOverTimeDelay, float damageOverTimeDuration,
            float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
        // Four of these are floats in a row, so a swapped pair would compile without complaint;
        // keep the order of the signature.
        passToOwner(&self::setDamageTargetOverTimeStateWithHealthManagement, damageOverTimeDelay, damageOverTimeDuration,
                damageOverTimeAmount, damageOverTimeRate, damageOverTimeToDeath, damageTypeID);
    }

    virtual void removeDamagetTargetOverTimeStateWithHealthManagement() {
        passToOwner(&self::removeDamagetTargetOverTimeStateWithHealthManagement);
    }

    virtual void sedateCharacterithHealthManagement(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay,
            bool sedateUntilReceiveDamage, float sedateDuration) {
        passToOwner(&self::sedateCharacterithHealthManagement, position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage,
                sedateDuration);
    }

    virtual void setHealWithHealthManagement(float healAmount) { passToOwner(&self::setHealWithHealthManagement, healAmount); }

    virtual void setShieldWithHealthManagement(float shieldAmount) { passToOwner(&self::setShieldWithHealthManagement, shieldAmount); }

    // Gives 0 without an owner, the same as for no health left, so 0 alone does not prove a death.
    virtual float getCurrentHealthAmountWithHealthManagement() { return askOwner(&self::getCurrentHealthAmountWithHealthManagement); }

    virtual float getMaxHealthAmountWithHealthManagement() { return askOwner(&self::getMaxHealthAmountWithHealthManagement); }

    virtual float getAuxHealthAmountWithHealthManagement() { return askOwner(&self::getAuxHealthAmountWithHealthManagement); }

    virtual void addAuxHealthAmountWithHealthManagement(float amount) {
        passToOwner(&self::addAuxHealthAmountWithHealthManagement, amount);
    }

    virtual float getHealthAmountToPickWithHealthManagement(float amount) {
        return askOwner(&self::getHealthAmountToPickWithHealthManagement, amount);
    }

    /// By that hit, whatever its amount; vehicles survive.
    virtual void killCharacterWithHealthManagement(const hitInfo& hit) {
        // The name has two overloads, so its address alone does not say which is meant; the type
        // written out picks the one that takes a hit.
        passToOwner<const hitInfo&>(&self::killCharacterWithHealthManagement, hit);
    }

    // The empty list picks the overload without a hit, which leaves the owner to make up its own.
    virtual void killCharacterWithHealthManagement() { passToOwner<>(&self::killCharacterWithHealthManagement); }

    // Empty when nobody answers, so check it before aiming at it.
    virtual ref<transform> getPlaceToShootWithHealthManagement() { return askOwner(&self::getPlaceToShootWithHealthManagement); }

    virtual ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() {
        return askOwner(&self::getPlaceToShootSceneObjectWithHealthManagement);
    }

    virtual bool isCharacterWithHealthManagement() { return askOwner(&self::isCharacterWithHealthManagement); }

    virtual bool isVehicleWithHealthManagement() { return askOwner(&self::isVehicleWithHealthManagement); }

    // A null pointer means there is no list at all, which is not the same as a list without spots.
    virtual const std::vector<shared<weakSpot>>* getCharacterWeakSpotListWithHealthManagement() {
        return askOwner(&self::getCharacterWeakSpotListWithHealthManagement);
    }

    virtual bool isCharacterInRagdollState() { return askOwner(&self::isCharacterInRagdollState); }

    virtual ref<transform> getCharacterRootMotionTransform() { return askOwner(&self::getCharacterRootMotionTransform); }

    virtual ref<sceneObject> getCharacterOrVehicleWithHealthManagement() {
        return askOwner(&self::getCharacterOrVehicleWithHealthManagement);
    }

    virtual void setFuelWithHealthManagement(float fuelAmount) { passToOwner(&self::setFuelWithHealthManagement, fuelAmount); }

    virtual void removeFuelWithHealthManagement(float fuelAmount) { passToOwner(&self::removeFuelWithHealthManagement, fuelAmount); }

    virtual float getCurrentFuelAmountWithHealthManagement() { return askOwner(&self::getCurrentFuelAmountWithHealthManagement); }

    virtual bool checkIfMaxFuelWithHealthManagement() { return askOwner(&self::checkIfMaxFuelWithHealthManagement); }

    virtual ref<sceneObject> getCharacterWithHealthManagement() { return askOwner(&self::getCharacterWithHealthManagement); }

    virtual ref<sceneObject> getVehicleWithHealthManagement() { return askOwner(&self::getVehicleWithHealthManagement); }

    virtual ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() {
        return askOwner(&self::getVehicleHUDManagerWithHealthManagement);
    }

    virtual ref<sceneObject> getVehicleDriverWithHealthManagement() { return askOwner(&self::getVehicleDriverWithHealthManagement); }

    virtual bool isVehicleBeingDrivenWithHealthManagement() { return askOwner(&self::isVehicleBeingDrivenWithHealthManagement); }

    virtual bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider> surfaceFound) {
        return askOwner(&self::checkIfDetectSurfaceBelongToVehicleWithHealthManagement, surfaceFound);
    }

    virtual bool checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> transformToCheck) {
        return askOwner(&self::checkIfWeakSpotListContainsTransformWithHealthManagement, transformToCheck);
    }

    virtual void setEnergyWithHealthManagement(float energyAmount) { passToOwner(&self::setEnergyWithHealthManagement, energyAmount); }

    virtual void removeEnergyWithHealthManagement(float energyAmount) {
        passToOwner(&self::removeEnergyWithHealthManagement, energyAmount);
    }

    virtual float getCurrentEnergyAmountWithHealthManagement() { return askOwner(&self::getCurrentEnergyAmountWithHealthManagement); }

    virtual bool checkIfMaxEnergyWithHealthManagement() { return askOwner(&self::checkIfMaxEnergyWithHealthManagement); }

    virtual int getDecalImpactIndexWithHealthManagement() {
        // The usual empty answer for an int would be 0, which reads as the first index; -1 says
        // that there is none.
        return partOwner() ? askOwner(&self::getDecalImpactIndexWithHealthManagement) : -1;
    }

protected:
    // Empty by default, for what stands on its own. An override must not lead back to the part
    // itself, directly or in a ring, or the calls below would never end.
    virtual ref<healthManagement> partOwner() { return {}; }  ///< Whose part this is.

private:
    template <class R, class... P>
    R askOwner(R (self::*method)(P...), std::type_identity_t<P>... args) {
        // Fetched once, so the test and the call are sure to mean the same owner.
        const auto owner = partOwner();
        // The call through the pointer is still virtual: the owner's override runs, and an owner
        // that is itself a part passes the question on, from finger to hand to body. `R()` is
        // false, 0, a null pointer or an empty reference.
        return owner ? ((*owner).*method)(args...) : R();
    }

    // `std::type_identity_t` keeps the arguments out of deduction, so the types come from the
    // method alone: a `const hitInfo&` stays a reference instead of becoming a copy, and other
    // arguments convert as in a plain call.
    template <class... P>
    void passToOwner(void (self::*method)(P...), std::type_identity_t<P>... args) {
        if (const auto owner = partOwner()) ((*owner).*method)(args...);
    }
};
