#include "character/feet/playerIdleSystem.h"
#include "character/locomotion/playerController.h"

void playerIdleSystem::start() {
    if (idleEnabledAtStart) playIdle();
}

void playerIdleSystem::switchedOn() {
    inputWatch = watchInput();
    if (currentIdleInfo && idleActive && !idleStoppedAutomatically) playIdle();  // where it was
}

void playerIdleSystem::setIdleIndex(int newValue) {
    currentIdleInfoIndex = newValue >= 0 && newValue < static_cast<int>(idleInfoList.size()) ? newValue : 0;
}

void playerIdleSystem::playIdle() {
    if (idleInfoList.empty()) return;
    stopIdle();
    eventOnStartIdle();
    setIdleIndex(currentIdleInfoIndex);
    currentIdleInfo = idleInfoList[currentIdleInfoIndex];
    idleActive = true;
    idleRoutine = cycleIdles();
}

void playerIdleSystem::stopIdle() {
    idleRoutine.stop();
    idleActive = false;
    if (currentIdleInfo) currentIdleInfo->currentState = false;
    eventOnStopIdle();
}

routine playerIdleSystem::cycleIdles() {
    currentIdleInfo->currentState = true;
    currentIdleInfo->eventToSetIdle();
    co_await seconds(currentIdleInfo->duration);
    setIdleIndex(nextIdleIndex());
    playIdle();
}

int playerIdleSystem::nextIdleIndex() const {
    const int count = static_cast<int>(idleInfoList.size());
    if (!playRandomIdle || count < 2) return currentIdleInfoIndex + 1;
    const int roll = randomIntBelow(0, count - 1);
    return roll < currentIdleInfoIndex ? roll : roll + 1;
}

routine playerIdleSystem::watchInput() {
    for (;;) {
        co_await afterPhysicsStep();
        if (!idleActive || !mainPlayerController) continue;
        const bool hasInput = mainPlayerController->isPlayerUsingInput();
        if (hasInput == idleStoppedAutomatically) continue;
        idleStoppedAutomatically = hasInput;
        if (hasInput) {
            stopIdle();
            idleActive = true;  // it goes on by itself later
        } else {
            currentIdleInfoIndex = 0;
            playIdle();
        }
    }
}
