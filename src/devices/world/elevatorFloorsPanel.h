#pragma once
#include "devices/core/interactiveDevice.h"

class elevatorSystem;
class uiButton;
class uiRect;

/// The buttons in a lift, one for each floor, on a screen of its own.
class elevatorFloorsPanel : public interactiveDevice {
public:
    ref<sceneObject> elevator;
    ref<sceneObject> floorButton;  ///< The template; its `onClick` calls `goToFloor`.
    ref<uiRect> floorListContent;  ///< Where they stand.
    ref<elevatorSystem> elevatorManager;
    std::vector<ref<sceneObject>> floorButtonList;
    bool usingPanel = false;
    ref<electronicDevice> deviceManager;

    void activateElevatorFloorPanel() { usingPanel = adapterInUse().value_or(usingPanel); }

    void goToFloor(ref<uiButton> button);

protected:
    void start() override;

    void frame() override {
        if (hasUseJustEnded()) usingPanel = false;
    }
};
