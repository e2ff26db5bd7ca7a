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

    void deactivateAimMode();
    void changeCameraToThirdOrFirstView(bool state);
    void setAimModeSide(bool state);
    bool isAimingPower() const { return aimingInThirdPerson || aimingInFirstPerson; }

    void checkIfCanRun();                     ///< Each frame while the run input is held.
    void checkIfStopRun();                    ///< On its release: a quick tap leaves the run on.
    void run();
    void stopRun();

private:
    void frame() override;
    float buttonTimer = 0, lastTimeRun = 0, lastTimeMoving = 0;
};
