#pragma once
#include "input/touch/MouseOperations.h"
#include "platform/scene/component.h"

class inputManager;
class playerInputManager;

/// A gamepad's stick moves the system's pointer and one of its buttons clicks, so that every menu works with a gamepad.
/// Its direction pad takes the pointer from one button to the next.
/// Whoever takes the mouse has the pointer back at once.
class mouseCursorController : public component {
public:
    bool useMouseCursorEnabled = true;
    bool useSmoothCursorSpeedOnGame = true;   ///< Otherwise it moves as in a pause.
    float cursorSpeedOnGame = 400;            ///< Units of its canvas a second; pixels without one.
    float cursorSpeedOnPauseMenu = 7;         ///< The same for each sixtieth of a second.
    float cursorLerpSpeed = 10;               ///< How soon it follows, while the game runs.
    bool enableGamepadCursorOnPause = true;   ///< Also while the game's time stands still.
    float timeToResetCursorAfterDisable = 1;  ///< Seconds; hidden for longer, it begins where the system has it.
    bool useMouseLimits = true;
    bool activateCursorOnStart = false;
    std::string horizontalXString = "Horizontal X", verticalYString = "Vertical Y", mouseXString = "Mouse X", mouseYString = "Mouse Y";
    int buttonIndex = 0;     ///< The gamepad's button that clicks.
    int joystickNumber = 1;  ///< The gamepad, by its player.
    bool useRightJoystickAxis = true, useBothJoysticks = false;
    ref<playerInputManager> playerInput;
    ref<inputManager> input;  ///< The scene's, when it is not set.

    bool cursorCurrentlyActive = false, cursorPreviouslyActive = false;
    bool usingActualMouse = false;  ///< The player moves the mouse itself.
    vector2 cursorPosition;         ///< Where it goes: pixels from the top left.
    vector2 axisInput;
    vector2 mouseLimits, currentResolution;
    std::string joystickString;

    void showOrHideMouseController(ref<playerInputManager> newInput, bool state, int newJoystickNumber, bool pausingGame);
    void showOrHideMouseController(bool state, bool pausingGame);
    void pointAt(ref<sceneObject> element);  ///< Only a gamepad's pointer goes there.
    void resetCursorPosition();

    MouseOperations::MousePoint getCursorPos() const { return cursorPos; }

    int getCurrentJoystickNumber() const { return joystickNumber; }

    void setUseRightOrLeftJoysticsAxis(bool state) { useRightJoystickAxis = state; }

    /// For this frame and the next: it moves a map, or turns a thing in use.
    void consumeLeftStick() { leftStickConsumedFrame = gameTime().frame; }

    void consumeDirections() { consumeLeftStick(), directionsConsumedFrame = gameTime().frame; }  ///< The D-pad's, too.

    void setMouseCursorControllerSpeedOnGameValue(float newValue) { cursorSpeedOnGame = newValue; }

protected:
    void start() override;
    void frame() override;

    void switchedOff() override { releaseClick(); }

private:
    void updateJoystickString();
    void adoptSystemPosition();
    void updateScreenSize();
    void updateClick();
    void releaseClick();
    void readMouseOrStick();
    vector2 stickInput() const;
    std::uint64_t leftStickConsumedFrame = 0, directionsConsumedFrame = 0;
    bool acceptsStick = true;
    void moveCursor();
    void detectPointerLimits();
    routine showAtStart();

    MouseOperations::MousePoint cursorPos;  // where the system had it last
    float newX = 0, newY = 0;               // on the way to where it goes
    bool clickHeld = false;                 // the button that the gamepad holds down
    bool horizontalLimitConfigured = false, verticalLimitConfigured = false;
    double lastTimeCursorEnabled = 0, lastTimeCursorDisabled = 0, lastTimeRealMouseUsed = 0;
};
