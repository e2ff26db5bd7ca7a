#include "input/inputActionManager.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "input/boundActions.h"
#include "input/playerInputManager.h"

void inputActionManager::enableOrDisableInput(bool state, ref<sceneObject> driver) {
    currentDriver = driver;
    inputActivated = state;
    playerInput = partOf(driver, &playerComponentsManager::mainPlayerInputManager);
    driverController = partOf(driver, &playerComponentsManager::mainPlayerController);
    inputCurrentlyActive = true;
    inputPaused = false;
    movementAxis = rawMovementAxis = mouseAxis = mouseMotion = {};
    horizontalKeys.reset(), verticalKeys.reset();
    if (!playerInput || !playerInput->usingTouchControls) return;
    if (state) {
        playerInput->setUsingTouchMovementJoystickState(usingTouchMovementJoystick);
        playerInput->enableOrDisableTouchMovementJoystickForButtons(true);
    } else playerInput->setOriginalTouchMovementInputState();
}

/// As this driver has them. On a gamepad an action without a button says so: its key "X" would read as the button X.
void inputActionManager::updateKeyNames() {
    if (!playerInput) return;
    const bool showsGamepad = playerInput->showsGamepadButtons() && findInputManager();
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) {
            if (!action->showInControlsMenu || action->axesStringIndex < 0) continue;
            const auto tableGroup = showsGamepad ? groupAt(input->multiAxesList, group->multiAxesStringIndex) : nullptr;
            const auto tableAction = tableGroup ? firstNamed(tableGroup->axes, action->Name) : nullptr;
            const std::string key = tableAction && tableAction->joystickButton == inputManager::joystickButtons::None
                    ? "no button"
                    : playerInput->getButtonKey(action->Name);
            if (!key.empty()) action->keyButton = key;
        }
}

void inputActionManager::pollInput() {
    inputPaused = playerInput->inputPausedForExternalComponents;
    if (inputPaused) return;
    inputCurrentlyActive = !(driverController && driverController->isPlayerMenuActive());
    steeredInput::pollInput();
    if (isPlayerInControl()) readAxes();
}

void inputActionManager::readAxes() {
    isUsingTouchControls = playerInput->usingTouchControls;
    const vector2 driverAxis = playerInput->getPlayerMovementAxis();
    rawMovementAxis = playerInput->getPlayerRawMovementAxis();
    const auto read = [this](bool useAxis, keyAxis& keys, float speed, float driverValue, float& value, float& raw) {
        if (isUsingTouchControls) keys.reset();
        // a pressed key or trigger counts before the stick
        if ((useAxis || isUsingTouchControls) && keys.direction == 0) value = driverValue;
        else {
            value = keys.nextValue(value, speed);
            raw = std::fabs(value) > 0.01f ? signOf(value) : 0;
        }
    };
    read(useAxisAsHorizontalMovementInput, horizontalKeys, horizontalMovementInputLerpSpeed, driverAxis.x, movementAxis.x,
            rawMovementAxis.x);
    read(useAxisAsVerticalMovementInput, verticalKeys, verticalMovementInputLerpSpeed, driverAxis.y, movementAxis.y, rawMovementAxis.y);
    mouseAxis = playerInput->getPlayerMouseAxis();
    mouseMotion = playerInput->getPlayerMouseMotion();
}

void inputActionManager::keyAxis::setKey(bool& isPressed, int sign, int newValue) {
    isPressed = newValue != 0;
    if (isPressed) direction = newValue;
    else if (direction != -sign) direction = (sign > 0 ? negativePressed : positivePressed) ? -sign : 0;
}

float inputActionManager::keyAxis::nextValue(float value, float speed) const {
    return moveToward(value, static_cast<float>(direction), speed * frameTime());
}

/// Which of the three counts: the driver's only while he drives, none while he is busy with something else.
vector2 inputActionManager::effectiveInput(vector2 manual, const vector2& overriding, const vector2& driverInput) const {
    if (inputPaused || !inputCurrentlyActive) return {};
    return manualControlActive ? manual : overrideInputValuesActive ? overriding : inputActivated ? driverInput : vector2();
}

vector2 inputActionManager::getPlayerMovementAxis() const {
    return effectiveInput({manualHorizontalInput, manualVerticalInput}, overrideInputAxisValue, movementAxis);
}

vector2 inputActionManager::getPlayerRawMovementAxis() const {
    return effectiveInput({signOrZero(manualHorizontalInput), signOrZero(manualVerticalInput)}, overrideInputAxisValue, rawMovementAxis);
}

vector2 inputActionManager::getPlayerMouseAxis() const {
    return effectiveInput({manualMouseHorizontalInput, manualMouseVerticalInput}, mouseAxis, mouseAxis);
}

vector2 inputActionManager::getPlayerMouseMotion() const { return effectiveInput({}, mouseMotion, mouseMotion); }

void inputActionManager::overrideInputValues(vector2 newInputValues, float newFootBrakeValue, float newHandBrakeValue, bool overrideState) {
    overrideInputAxisValue = newInputValues;
    footBrake = newFootBrakeValue;
    handBrake = newHandBrakeValue;
    overrideInputValuesActive = overrideState;
}
