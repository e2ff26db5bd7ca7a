#include "input/actionInputDelaySystem.h"

void actionInputDelaySystem::inputSetPressedDownState() {
    if (!checkInputEnabled) return;
    pressedDown = true;
    const std::uint64_t previousFrame = std::exchange(lastFramePressedDown, gameTime().frame);
    if (!previousPressedDown || previousFrame + 1 < lastFramePressedDown) {
        previousPressedDown = true;
        lastTimePressedDown = now();
        eventTriggered = false;
    }
    if (!eventTriggered && pressTypeCheck == pressType::hold && now() > lastTimePressedDown + actionDelay) trigger();
}

void actionInputDelaySystem::inpuSetPressedUpState() {
    if (!checkInputEnabled) return;
    pressedDown = false;
    if (previousPressedDown) previousPressedDown = eventTriggered = false;
    else if (eventTriggered) return;
    const float delayEnd = lastTimePressedDown + actionDelay;
    if (pressTypeCheck == pressType::up && (useLowerDelay ? now() < delayEnd : now() > delayEnd)) trigger();
}

void actionInputDelaySystem::trigger() {
    eventTriggered = true;
    actionEvent();
}
