#pragma once
#include "input/steeredInput.h"

class playerController;

/// What the hands of a driver do to a vehicle. It asks the driver's input for its own actions and axes; whoever drives
/// without hands, or from afar, gives it values in their place.
class inputActionManager : public steeredInput {
public:
    bool usingTouchMovementJoystick = true;  ///< Fingers steer with the stick, not with four buttons.

    // Whether the driver's stick counts while no key is pressed. The speeds: by how much a second keys move the axis.
    bool useAxisAsHorizontalMovementInput = true, useAxisAsVerticalMovementInput = true;
    float horizontalMovementInputLerpSpeed = 10, verticalMovementInputLerpSpeed = 5;

    // State
    bool inputActivated = false;       ///< Somebody's hands are on it.
    bool inputCurrentlyActive = true;  ///< The driver has no menu open.
    bool inputPaused = false;
    bool isUsingTouchControls = false;
    ref<sceneObject> currentDriver;
    vector2 movementAxis, rawMovementAxis, mouseAxis;
    vector2 mouseMotion;  ///< The part of `mouseAxis` that is a displacement, not a speed.

    void enableOrDisableInput(bool state, ref<sceneObject> driver);
    void updateKeyNames();                  ///< For the menu, as the driver has them now.
    vector2 getPlayerMovementAxis() const;  ///< To the right, ahead. Zero while nobody drives, like the next three.
    vector2 getPlayerRawMovementAxis() const;
    vector2 getPlayerMouseAxis() const;
    vector2 getPlayerMouseMotion() const;

    void pauseOrResumeInput(bool state) { inputPaused = state; }

    void setInputCurrentlyActiveState(bool state) { inputCurrentlyActive = state; }

    // In place of the driver's hands
    bool manualControlActive = false;
    float manualHorizontalInput = 0, manualVerticalInput = 0, manualMouseHorizontalInput = 0, manualMouseVerticalInput = 0;
    bool overrideInputValuesActive = false;
    vector2 overrideInputAxisValue;
    void overrideInputValues(vector2 newInputValues, float newFootBrakeValue, float newHandBrakeValue, bool overrideState);

    float getFootBrakeValue() const { return footBrake; }

    float getHandBrakeValue() const { return handBrake; }

    // Bound to keys: 1 or -1 as one goes down, 0 as it comes up.
    void setPositiveVerticalMovementAxisValue(int newValue) { verticalKeys.setKey(verticalKeys.positivePressed, 1, newValue); }

    void setNegativeVerticalMovementAxisValue(int newValue) { verticalKeys.setKey(verticalKeys.negativePressed, -1, newValue); }

    void setPositiveHorizontalMovementAxisValue(int newValue) { horizontalKeys.setKey(horizontalKeys.positivePressed, 1, newValue); }

    void setNegativeHorizontalMovementAxisValue(int newValue) { horizontalKeys.setKey(horizontalKeys.negativePressed, -1, newValue); }

    void setInputManager() { steeredInput::start(); }

    void setInputManagerOnEditor() { findInputManager(); }

protected:
    void pollInput() override;

    bool isPlayerInControl() const override { return inputActivated && playerInput; }

    bool acceptsInput() const override { return inputCurrentlyActive; }

private:
    void readAxes();
    vector2 effectiveInput(vector2 manual, const vector2& overriding, const vector2& driverInput) const;

    /// Opposite keys at once (SOCD), by last-input priority: the one that went down last counts.
    class keyAxis {
    public:
        bool positivePressed = false, negativePressed = false;
        void setKey(bool& isPressed, int sign, int newValue);
        float nextValue(float value, float speed) const;

        void reset() { *this = {}; }

        int direction = 0;
    } horizontalKeys, verticalKeys;

    float footBrake = 0, handBrake = 0;
    ref<playerController> driverController;
};
