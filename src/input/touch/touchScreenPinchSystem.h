#pragma once
#include "platform/input/devices.h"
#include "platform/scene/component.h"

class inputManager;
class playerInputManager;

/// Two fingers that close or part on the free part of the screen. With a mouse the right button puts a second finger down
/// and takes it away again.
class touchScreenPinchSystem : public component {
public:
    bool pinchEnabled = true;
    /// Change of the fingers' distance for each event, in units of the canvas above; without one, in pixels.
    float minDistanceToUpdatePinch = 5;
    event<> eventOnPinchIn, eventOnPinchOut;
    ref<inputManager> input;  ///< The scene's, when it is not set.
    ref<playerInputManager> playerInput;

    bool touchPlatform = false;
    bool firstMouseTouchActive = false, secondaryMouseTouchActive = false;
    int currentNumberOfTouchButtonsPressed = 0;
    float initialDistance = 0;  ///< When it began, or at its last event; 0: there is none.
    float currentDistance = 0, distanceDifference = 0;
    touchRecord firstTouch, secondTouch;

protected:
    void start() override;
    void frame() override;

private:
    bool readTwoTouches();
    bool readMouseTouches();
};
