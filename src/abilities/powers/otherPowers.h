#pragma once
#include "blocks/moment.h"
#include "platform/scene/component.h"

class playerController;
class playerStatsSystem;
class playerWeaponsManager;
class uiSlider;
class uiText;

/// The powers of a character. It also decides when the character runs.
class otherPowers : public component {
public:
    struct powersSettings {
        bool runOnCrouchEnabled = false;
        ref<uiSlider> powerBar;
        ref<uiText> powerBarText;
    };
    struct shootSettings {
        float powerAmount = 0, maxPowerAmount = 0;             ///< The energy; without a maximum it begins with the most that there can be.
    };
    powersSettings settings;
    shootSettings shootsettings;
    bool infinitePower = false;
    bool regeneratePower = false, constantRegenerate = false;  ///< Bit by bit, otherwise in portions.
    float regenerateSpeed = 0, regenerateTime = 0, regenerateAmount = 0;   ///< A second; seconds after the last use, and between portions; of each.
    ref<playerStatsSystem> playerStatsManager;
    std::string energyStatName = "Current Energy";
    bool usedByAI = false, powersModeActive = false, playerIsDead = false;
    ref<playerController> playerControllerManager;
    bool running = false;
    bool aimingInThirdPerson = false, aimingInFirstPerson = false;
    bool usingPowers = false;
    float lastTimeFired = 0;
    float auxPowerAmount = 0;                 ///< Energy, with what pickups on their way have promised.

    void setCurrentPowerByName(const std::string& powerName);
    void deactivateAimMode();
    void enableOrDisablePowerCursor(bool state);
    void changeCameraToThirdOrFirstView(bool state);
    void setAimModeSide(bool state);
    bool isAimingPower() const { return aimingInThirdPerson || aimingInFirstPerson; }
    void inputSetAimPowerState(bool state);
    void inputHoldOrReleaseShootPower(bool holdingButton);
    void inputHoldShootPower();
    void enableOrDisableIKOnPowersDuringAction(bool state);
    void setActionActiveState(bool state);

    void death(bool state);
    void setLastTimeFired() { lastTimeFired = now(); }

    // One purse for all that costs energy: whoever changes it, bar and stat say the same.
    void getEnergy(float amount);
    void usePowerBar(float amount);           ///< The price of a power; may leave a debt.
    void useEnergy(float amount);             ///< The same, as far as there is any.
    void removeEnergy(float amount);          ///< By others: endless energy is no protection.
    bool isThereEnergy() const { return shootsettings.powerAmount > 0 || infinitePower; }
    float getCurrentEnergyAmount() const { return shootsettings.powerAmount; }
    float getMaxEnergyAmount() const { return shootsettings.maxPowerAmount; }
    float getAuxEnergyAmount() const { return auxPowerAmount; }
    float getEnergyAmountToLimit() const { return shootsettings.maxPowerAmount - auxPowerAmount; }     ///< Room that no pickup on its way has been promised.
    void addAuxEnergyAmount(float amount) { auxPowerAmount += amount; }
    void setPowerAmountOnMaxValue() { getEnergy(shootsettings.maxPowerAmount - shootsettings.powerAmount); }
    void initializePowerAmount(float newValue) { shootsettings.powerAmount = auxPowerAmount = newValue; }
    void initializeMaxPowerAmount(float newValue) { shootsettings.maxPowerAmount = newValue; }
    void increaseMaxPowerAmount(float newAmount);
    void initializeRegenerateSpeed(float newValue) { regenerateSpeed = newValue; }
    void increaseRegenerateSpeed(float newValue) { regenerateSpeed += newValue; }
    void updateSlider(float value);
    void updateSliderMaxValue(float newMaxValue);
    void setUsedByAIState(bool state) { usedByAI = state; }

    void checkIfCanRun();                     ///< Each frame while the run input is held.
    void checkIfStopRun();                    ///< On its release: a quick tap leaves the run on.
    void run();
    void stopRun();

protected:
    void start() override;
    void frame() override;

private:
    void setPowerAmount(float amount);
    void regenerate();
    void watchRun();
    moment lastTimeUsed;
    float buttonTimer = 0, lastTimeRun = 0, lastTimeMoving = 0;
};
