#pragma once
#include "devices/core/interactiveDevice.h"

class soundClip;
class soundSource;

/// Buttons, plates, symbols that want to be pressed in one order. Their `uiEvents` report their names; a finger may also be
/// drawn from one to the next.
class pressObjectsInOrderSystem : public interactiveDevice {
public:
    struct positionInfo {
        std::string positionName;
        bool usePositionEvent = false;
        event<> positionEvent;
        bool positionActive = false;  ///< Pressed, so far in the right order.
    };

    std::vector<shared<positionInfo>> positionInfoList;  ///< In the order in which they want it.
    event<> allPositionsPressedEvent;
    bool allPositionsPressed = false;  ///< For good.
    int correctPressedIndex = 0;       ///< The next one.
    bool useIncorrectOrderSound = false;
    ref<soundClip> incorrectOrderSound;
    /// Presses count only while it is true: for plain buttons from the start; a device switches it with each use.
    bool usingPressedObjectSystem = false;
    layerMask pressObjectsLayer{1};
    bool pressObjectsWhileMousePressed = false;
    ref<soundSource> mainAudioSource;
    ref<camera> mainCamera;  ///< Through which one presses; its user's own when empty.
    ref<sceneObject> currentObjectPressed, previousObjectPressed;

    void checkPressedPosition(const std::string& positionName);
    void resetPressedObjects();

    void startOrStopPressedObjectSystem() {
        usingPressedObjectSystem = adapterInUse().value_or(!usingPressedObjectSystem);
    }  ///< With each use.

    void setUsingPressedObjectSystemState(bool state) { usingPressedObjectSystem = state; }

protected:
    void start() override;
    void frame() override;

private:
    void handleTouch(const touchRecord& currentTouch);
    bool touching = false;
};
