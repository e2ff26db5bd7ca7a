#include "input/inputDoubleClickEventSystem.h"

void inputDoubleClickEventSystem::checkClickInput() {
    if (!checkDoubleClickEnabled) return;
    if (useMaxTimeDuringAllClicks) return checkAllClicks();
    pressedInTime = now() < lastTimeClickUsed + maxTimeBetweenClicks;
    currentNumberOfClicks = pressedInTime ? currentNumberOfClicks + 1 : 1;
    lastTimeClickUsed = now();
    if (currentNumberOfClicks < numberOfClicksToActivateInput) return;
    currentNumberOfClicks = 0;
    eventOnActivateInput();
}

void inputDoubleClickEventSystem::checkAllClicks() {
    if (lastTimeClickUsed == 0) lastTimeClickUsed = now();
    ++currentNumberOfClicks;
    const float time = now() - lastTimeClickUsed;
    pressedInTime = time < maxTimeForAllClicks;
    const bool enough = currentNumberOfClicks >= numberOfClicksToActivateInput;
    if (!enough && time <= maxTimeForAllClicks) return;
    lastTimeClickUsed = pressedInTime ? 0 : now();     // who comes too late begins anew
    currentNumberOfClicks = pressedInTime ? 0 : 1;
    if (!enough) return logInformation("too much wait", this);
    logInformation(pressedInTime ? "pressed in time" : "amount pressed, but too much wait", this);
    if (pressedInTime) eventOnActivateInput();
}
