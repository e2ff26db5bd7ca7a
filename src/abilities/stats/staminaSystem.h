#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class uiGroup;
class uiImage;
class uiSlider;
class uiText;

/// A character's stamina for running, striking and dashing. It is spent at once, or continuously while a named state
/// lasts; after a delay it refills. Events tell when it is empty and when it is back.
class staminaSystem : public component {
public:
    struct staminaStateInfo {
        std::string Name;
        bool stateEnabled = true;
        float staminaUseRate = 0;  ///< A second.
        bool staminaStateInUse = false;
        bool useCustomRefillStaminaDelayAfterUse = false;
        float customRefillStaminaDelayAfterUse = 0;
        event<> eventOnStaminaEmpty, eventOnStaminaRefilled;
    };

    bool useStaminaEnabled = true;
    color regularStaminaColor, closeToEmptyStaminaColor;
    float closeToEmptyStaminaAmount = 0;
    float staminaAmount = 0;       ///< At the start also the maximum.
    float refillStaminaRate = 18;  ///< A second.
    float refillStaminaDelayAfterUse = 0, refillStaminaDelayAfterEmpty = 0;
    bool staminaObjectAlwaysActive = false;  ///< Its panel never hides.
    float timeToDisableStaminaObject = 0;
    bool waitToStaminaFilledToUseAgain = false;
    bool useFade = false;
    float fadeSpeed = 0;  ///< Seconds that it takes to fade.
    float enabledAlphaValue = 1;
    bool useSliderCircle = true;  ///< An image that empties; otherwise a bar.
    std::vector<shared<staminaStateInfo>> staminaStateInfoList;
    bool UIElementsAssigned = true;
    ref<uiImage> circleStaminaSlider;
    ref<uiText> staminaAmountText;
    ref<sceneObject> staminaPanel;
    ref<uiSlider> regularStaminaSlider;
    ref<uiGroup> staminaCanvasGroup;

    bool staminaEmpty = false;  ///< Until it is full or topped up.
    bool refillingStamina = false, usingStamina = false, staminaRefilled = true, staminaUsePaused = false;
    float totalStaminaRateAmount = 0;  ///< Of all states in use, a second.
    float customRefillStaminaDelayAfterUse = 0;
    float originalStaminaAmount = 0;  ///< The most that there can be.
    float auxStaminaAmount = 0;       ///< Including pickups still on their way.
    bool staminaSliderHidden = false;

    void activeStaminaState(const std::string& staminaName);
    void disableStaminaState(const std::string& staminaName);
    void activeStaminaStateWithCustomAmount(const std::string& staminaName, float customAmountToUse, float newDelayAfterUse);
    void useStaminaAmountExternally(float amount);
    bool anyStaminaStateInUse() const;

    void setStaminaUsePausedState(bool state) { staminaUsePaused = state; }

    void setUseStaminaEnabledState(bool state) { useStaminaEnabled = state; }

    void setCustomRefillStaminaDelayAfterUseValue(float newValue) { customRefillStaminaDelayAfterUse = newValue; }

    void getStamina(float amount);

    void refillFullStamina() { getStamina(originalStaminaAmount); }

    void refillStamina(float refillDelay) { refillRoutine = refill(refillDelay); }

    void stopRefillRoutine() { refillRoutine.stop(); }

    /// Room left after what pickups on their way bring.
    float getStaminaAmountToLimit() const { return originalStaminaAmount - auxStaminaAmount; }

    void addAuxStaminaAmount(float amount) { auxStaminaAmount += amount; }

    void initializeStaminaAmount(float newValue) { staminaAmount = newValue; }

    void increaseTotalStaminaAmount(float extraValue);

    void initializeRefillStaminaRate(float newValue) { refillStaminaRate = newValue; }

    void increaseTotalRefillStaminaRate(float extraValue) { refillStaminaRate += extraValue; }

    void setStaminaRefilledOrEmptyOnStateList(bool state);  ///< Raises the states' events; true: refilled.
    void updateStaminaState();
    void setStaminaSliderAlphaValue(float value);

protected:
    void start() override;
    void step() override;

    void switchedOff() override { refillingStamina = false; }  ///< Refills again when reactivated.

private:
    bool isExhausted() const { return staminaEmpty && (waitToStaminaFilledToUseAgain || staminaAmount <= 0); }

    void postponeRefill(const staminaStateInfo&, float customDelay);
    void applyRefillDelay(const staminaStateInfo&);
    void spend(float amount);
    void showPanel();
    void hidePanelWhenFull();
    void showAmount();
    routine refill(float delay);
    routineSlot refillRoutine;
    timestamp lastTimeStaminaRefilled, lastTimeStaminaUsed;
};
