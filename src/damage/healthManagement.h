#pragma once
#include "blocks/hitInfo.h"
#include "platform/scene/component.h"

class collider;
class vehicleHUDManager;
struct weakSpot;

/// What everything that can be hurt, healed or killed answers. Whoever hits something finds this on it, by way of
/// `applyDamage`, and may ask anything: what does not apply answers false, 0 or nothing.
class healthManagement : public component {
public:
    virtual void setDamageWithHealthManagement(const hitInfo&) {}
    virtual bool checkIfDeadWithHealthManagement() { return false; }
    virtual bool checkIfMaxHealthWithHealthManagement() { return false; }
    virtual void setDamageTargetOverTimeStateWithHealthManagement(float /*damageOverTimeDelay*/, float /*damageOverTimeDuration*/, float /*damageOverTimeAmount*/,
                                                                  float /*damageOverTimeRate*/, bool /*damageOverTimeToDeath*/, int /*damageTypeID*/) {}
    virtual void removeDamagetTargetOverTimeStateWithHealthManagement() {}
    virtual void sedateCharacterithHealthManagement(vector3 /*position*/, float /*sedateDelay*/, bool /*useWeakSpotToReduceDelay*/, bool /*sedateUntilReceiveDamage*/, float /*sedateDuration*/) {}
    virtual void setHealWithHealthManagement(float /*healAmount*/) {}
    virtual void setShieldWithHealthManagement(float /*shieldAmount*/) {}
    virtual float getCurrentHealthAmountWithHealthManagement() { return 0; }
    virtual float getMaxHealthAmountWithHealthManagement() { return 0; }
    virtual float getAuxHealthAmountWithHealthManagement() { return 0; }
    virtual void addAuxHealthAmountWithHealthManagement(float /*amount*/) {}
    virtual float getHealthAmountToPickWithHealthManagement(float /*amount*/) { return 0; }
    virtual void killCharacterWithHealthManagement(const hitInfo&) {}   ///< By that hit, whatever its amount; vehicles ignore it.
    virtual void killCharacterWithHealthManagement() {}
    virtual ref<transform> getPlaceToShootWithHealthManagement() { return {}; }
    virtual ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() { return {}; }
    virtual bool isCharacterWithHealthManagement() { return false; }
    virtual bool isVehicleWithHealthManagement() { return false; }
    virtual const std::vector<std::shared_ptr<weakSpot>>* getCharacterWeakSpotListWithHealthManagement() { return nullptr; }
    virtual bool isCharacterInRagdollState() { return false; }
    virtual ref<transform> getCharacterRootMotionTransform() { return {}; }
    virtual ref<sceneObject> getCharacterOrVehicleWithHealthManagement() { return {}; }
    virtual void setFuelWithHealthManagement(float /*fuelAmount*/) {}
    virtual void removeFuelWithHealthManagement(float /*fuelAmount*/) {}
    virtual float getCurrentFuelAmountWithHealthManagement() { return 0; }
    virtual bool checkIfMaxFuelWithHealthManagement() { return false; }
    virtual ref<sceneObject> getCharacterWithHealthManagement() { return {}; }
    virtual ref<sceneObject> getVehicleWithHealthManagement() { return {}; }
    virtual ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() { return {}; }
    virtual ref<sceneObject> getVehicleDriverWithHealthManagement() { return {}; }
    virtual bool isVehicleBeingDrivenWithHealthManagement() { return false; }
    virtual bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider> /*surfaceFound*/) { return false; }
    virtual bool checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> /*transformToCheck*/) { return false; }
    virtual void setEnergyWithHealthManagement(float /*energyAmount*/) {}
    virtual void removeEnergyWithHealthManagement(float /*energyAmount*/) {}
    virtual float getCurrentEnergyAmountWithHealthManagement() { return 0; }
    virtual bool checkIfMaxEnergyWithHealthManagement() { return false; }
    virtual int getDecalImpactIndexWithHealthManagement() { return -1; }
};
