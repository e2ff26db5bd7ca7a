#pragma once
#include "platform/scene/component.h"

class health;
class healthBarManagementSystem;
class playerStatsSystem;
class uiSlider;
class uiText;

/// An energy shield: takes hits before its character's health does, and comes back after a pause. Its character's `health` updates it.
class shieldSystem : public component {
public:
    bool useShield = false;
    float maxShieldAmount = 0;  ///< 0: what it starts with.
    float shieldAmount = 100;

    // Regeneration
    bool regenerateShield = false;
    onlyWith(regenerateShield) bool constantShieldRegenerate = false;
    onlyWith(regenerateShield) float regenerateShieldSpeed = 0;   ///< Points a second.
    onlyWith(regenerateShield) float regenerateShieldTime = 0;    ///< Seconds after the last damage.
    onlyWith(regenerateShield) float regenerateShieldAmount = 0;  ///< In steps of so much, when it is not constant.

    event<> eventOnStartShield, eventOnDamageShield;
    event<ref<sceneObject>> eventOnDamageShieldWithAttacker;
    event<> eventOnShieldDestroyed, eventOnStartRegenerateShield;
    event<> eventToCheckIfShieldIsActive, eventToCheckIfShieldIsDestroyed;  ///< Answers to `checkEventsForShieldState`.

    // Where it shows
    ref<sceneObject> shieldPanel;
    ref<uiSlider> shieldSlider;
    ref<uiText> shieldSliderText;
    bool useHealthBarManager = true;  ///< The bar over the character.
    std::string mainManagerName = "Health Bar Manager";
    ref<healthBarManagementSystem> healthBarManager;
    std::string shieldStatName = "Current Shield";
    ref<playerStatsSystem> playerStatsManager;
    ref<health> mainHealth;

    float auxShieldAmount = 0;  ///< Including what pickups on their way will add.
    bool dead = false;          ///< As its health has it.

    // For its health
    void startShieldComponents();
    void setUseShieldState(bool state);  ///< Its panel comes and goes with it.

    void disableShield() { setUseShieldState(false); }

    bool receiveDamage(float damageAmount, ref<sceneObject> attacker);  ///< True: it took the hit, whole or as far as it went.
    void getShield(float amount);
    void updateSliderState();  ///< Regenerates it each frame.

    float getCurrentShieldAmount() const { return shieldAmount; }

    float getShieldAmountToLimit() const { return maxShieldAmount - auxShieldAmount; }

    void addAuxShieldAmount(float amount) { auxShieldAmount += amount; }

    // For events
    void setOriginalUseShieldState() { setUseShieldState(originalUseShield); }

    void checkEventsForShieldState();

    void initializeShieldAmount(float newValue) { shieldAmount = auxShieldAmount = newValue; }

    void initializeMaxShieldAmount(float newValue) { maxShieldAmount = newValue; }

    void initializeRegenerateShieldSpeed(float newValue) { regenerateShieldSpeed = newValue; }

    void increaseMaxShieldAmount(float newAmount);
    void increaseMaxShieldAmountByMultiplier(float amountMultiplier);

    void setShieldAmountOnMaxValue() { getShield(maxShieldAmount - shieldAmount); }

    void increaseRegenerateShieldSpeed(float newAmount) { regenerateShieldSpeed += newAmount; }

    void updateShieldSlider(float value);
    void updateShieldSliderMaxValue(float newMaxValue);

private:
    void created() override;

    double lastShieldDamageTime = 0;
    bool hasShieldSlider = false, hasPlayerStatsManager = false, originalUseShield = false;
};
