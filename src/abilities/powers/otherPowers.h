#pragma once
#include "platform/scene/component.h"

class playerController;
class playerWeaponsManager;

/// The powers of a character. It also decides when the character runs.
class otherPowers : public component {
public:
    struct powersSettings {
        bool runOnCrouchEnabled = false;
    };
    powersSettings settings;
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

    void getEnergy(float amount);
    void removeEnergy(float amount);
    float getCurrentEnergyAmount();
    float getMaxEnergyAmount();
    float getEnergyAmountToLimit();           ///< Room that no pickup on its way has been promised.
    void addAuxEnergyAmount(float amount) { auxPowerAmount += amount; }

    void checkIfCanRun();                     ///< Each frame while the run input is held.
    void checkIfStopRun();                    ///< On its release: a quick tap leaves the run on.
    void run();
    void stopRun();

private:
    void frame() override;
    float buttonTimer = 0, lastTimeRun = 0, lastTimeMoving = 0;
};
