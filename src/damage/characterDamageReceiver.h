#pragma once
#include "damage/healthManagement.h"

class health;

/// Stands on each collider of a character, its bones and weak spots: passes everything on to the character's health,
/// damage times its own multiplier.
class characterDamageReceiver : public healthManagement {
public:
    float damageMultiplier = 1;
    ref<sceneObject> character;
    ref<health> healthManager;
    bool characterAssigned = false;
    bool ragdollCanReceiveDamageOnImpact = false;

    void setCharacter(ref<sceneObject> characterSceneObject, ref<health> newHealthManager);
    void setDamage(const hitInfo& hit) { setDamageWithHealthManagement(hit); }
    void setHeal(float amount);
    void setShield(float amount);
    float getCurrentHealthAmount() const;
    float getMaxHealthAmount() const;
    float getAuxHealthAmount() const;
    void addAuxHealthAmount(float amount);
    float getHealthAmountToLimit() const;
    float getShieldAmountToLimit() const;      ///< -1: its health uses no shield.
    void addAuxShieldAmount(float amount);
    void killCharacter(const hitInfo&);
    int getDecalImpactIndex() const;
    bool isCharacterDead() const;
    void setDamageTargetOverTimeState(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID);
    void removeDamagetTargetOverTimeState();
    void sedateCharacter(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage, float sedateDuration);
    bool characterIsOnRagdollState() const;
    ref<transform> getTransformToAttachWeaponsByClosestPosition(vector3 positionToCheck) const;
    ref<health> getHealthManager() const { return healthManager; }

    void setDamageWithHealthManagement(const hitInfo&) override;
    bool checkIfDeadWithHealthManagement() override;
    bool checkIfMaxHealthWithHealthManagement() override;
    void setDamageTargetOverTimeStateWithHealthManagement(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) override;
    void removeDamagetTargetOverTimeStateWithHealthManagement() override;
    void sedateCharacterithHealthManagement(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage, float sedateDuration) override;
    void setHealWithHealthManagement(float healAmount) override;
    void setShieldWithHealthManagement(float shieldAmount) override;
    float getCurrentHealthAmountWithHealthManagement() override;
    float getMaxHealthAmountWithHealthManagement() override;
    float getAuxHealthAmountWithHealthManagement() override;
    void addAuxHealthAmountWithHealthManagement(float amount) override;
    float getHealthAmountToPickWithHealthManagement(float amount) override;
    void killCharacterWithHealthManagement(const hitInfo&) override;
    void killCharacterWithHealthManagement() override;
    ref<transform> getPlaceToShootWithHealthManagement() override;
    ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() override;
    bool isCharacterWithHealthManagement() override { return true; }
    const std::vector<std::shared_ptr<weakSpot>>* getCharacterWeakSpotListWithHealthManagement() override;
    bool isCharacterInRagdollState() override;
    ref<transform> getCharacterRootMotionTransform() override;
    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return character; }
    ref<sceneObject> getCharacterWithHealthManagement() override { return character; }
    bool checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> transformToCheck) override;
    int getDecalImpactIndexWithHealthManagement() override;

private:
    void collisionEntered(const collision&) override;
};
