/*
 * Lets a collider answer as if it were the character's health. Damage, the character queries and
 * the amounts to limit have code of their own; the other short names lead to inherited functions,
 * to which `partOwner` gives the health behind this part. `setCharacter` links the two.
 */
#pragma once
#include "damage/healthManagement.h"

class health;

/// Stands on each collider of a character, its bones and weak spots: passes everything on to the character's health,
/// damage times its own multiplier.
class characterDamageReceiver : public healthManagement {
public:
    // For characters that are not human, `health::dataLoaded` sets it from the weak spot. 1 leaves
    // hits as they are, 0.5 halves them.
    float damageMultiplier = 1;
    ref<sceneObject> character;
    ref<health> healthManager;
    // Becomes true even if `setCharacter` was given no health, so `healthManager` still has to be
    // checked.
    bool characterAssigned = false;
    // A copy of the health's setting, taken in `setCharacter`.
    bool ragdollCanReceiveDamageOnImpact = false;

    // A second call replaces the earlier link but leaves `damageMultiplier` alone.
    void setCharacter(ref<sceneObject> characterSceneObject, ref<health> newHealthManager);
    // 0 without a health, as if nothing were missing.
    float getHealthAmountToLimit() const;
    float getShieldAmountToLimit() const;  ///< -1: its health uses no shield.
    void addAuxShieldAmount(float amount);
    // Null without a health.
    ref<transform> getTransformToAttachWeaponsByClosestPosition(vector3 positionToCheck) const;

    ref<health> getHealthManager() const { return healthManager; }

    void setDamageWithHealthManagement(const hitInfo&) override;

    // True even before a character is assigned, while the two getters below still return null.
    bool isCharacterWithHealthManagement() override { return true; }

    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return character; }

    ref<sceneObject> getCharacterWithHealthManagement() override { return character; }

    // The same by other names
    void setDamage(const hitInfo& hit) { setDamageWithHealthManagement(hit); }

    void setHeal(float amount) { setHealWithHealthManagement(amount); }

    void setShield(float amount) { setShieldWithHealthManagement(amount); }

    float getCurrentHealthAmount() { return getCurrentHealthAmountWithHealthManagement(); }

    float getMaxHealthAmount() { return getMaxHealthAmountWithHealthManagement(); }

    float getAuxHealthAmount() { return getAuxHealthAmountWithHealthManagement(); }

    void addAuxHealthAmount(float amount) { addAuxHealthAmountWithHealthManagement(amount); }

    void killCharacter(const hitInfo& hit) { killCharacterWithHealthManagement(hit); }

    int getDecalImpactIndex() { return getDecalImpactIndexWithHealthManagement(); }

    bool isCharacterDead() { return checkIfDeadWithHealthManagement(); }

    bool characterIsOnRagdollState() { return isCharacterInRagdollState(); }

    void setDamageTargetOverTimeState(float delay, float duration, float amount, float rate, bool toDeath, int damageTypeID) {
        setDamageTargetOverTimeStateWithHealthManagement(delay, duration, amount, rate, toDeath, damageTypeID);
    }

    void removeDamagetTargetOverTimeState() { removeDamagetTargetOverTimeStateWithHealthManagement(); }

    void sedateCharacter(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage,
            float sedateDuration) {
        sedateCharacterithHealthManagement(position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage, sedateDuration);
    }

private:
    ref<healthManagement> partOwner() override;
    // Ignored once the character is dead.
    void collisionEntered(const collision&) override;
};
