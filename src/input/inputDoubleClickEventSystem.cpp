#include "input/inputDoubleClickEventSystem.h"

void inputDoubleClickEventSystem::checkClickInput() {
    if (!checkDoubleClickEnabled) return;
    if (useMaxTimeDuringAllClicks) return handleClickInSeries();
    pressedInTime = now() < lastTimeClickUsed + maxTimeBetweenClicks;
    currentNumberOfClicks = pressedInTime ? currentNumberOfClicks + 1 : 1;
    lastTimeClickUsed = now();
    if (currentNumberOfClicks < numberOfClicksToActivateInput) return;
    currentNumberOfClicks = 0;
    eventOnActivateInput();
}

void inputDoubleClickEventSystem::handleClickInSeries() {
    if (lastTimeClickUsed == 0) lastTimeClickUsed = now();
    ++currentNumberOfClicks;
    const float elapsed = now() - lastTimeClickUsed;
    pressedInTime = elapsed < maxTimeForAllClicks;
    const bool hasEnoughClicks = currentNumberOfClicks >= numberOfClicksToActivateInput;
    if (!hasEnoughClicks && elapsed <= maxTimeForAllClicks) return;
    lastTimeClickUsed = pressedInTime ? 0 : now();  // who comes too late begins anew
    currentNumberOfClicks = pressedInTime ? 0 : 1;
    if (!hasEnoughClicks) return logInformation("too much wait", this);
    logInformation(pressedInTime ? "pressed in time" : "amount pressed, but too much wait", this);
    if (pressedInTime) eventOnActivateInput();
}
