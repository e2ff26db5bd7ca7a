#pragma once
#include "devices/core/interactiveDevice.h"

/// Only for tests: a panel that notes what the hands of its user do.
class panelForTests : public interactiveDevice {
public:
    bool isOn = false;
    int overs = 0, keys = 0, downs = 0, held = 0, ups = 0, lost = 0;

    void activateDevice() { isOn = adapterInUse().value_or(!isOn); }

    void solve(float delay) { leaveDeviceLater(delay); }

private:
    void frame() override {
        overs += hasUseJustEnded();
        keys += keyWentDown(keyCode::K);
        for (const touchRecord& finger : userTouches()) {
            downs += finger.phase == touchPhase::Began;
            held += finger.phase == touchPhase::Moved || finger.phase == touchPhase::Stationary;
            ups += finger.phase == touchPhase::Ended;
            lost += finger.phase == touchPhase::Canceled;
        }
    }
};
