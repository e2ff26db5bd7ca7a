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
    idleRoutine = playVariant();
}

void playerIdleSystem::stopIdle() {
    idleRoutine.stop();
    idleActive = false;
    if (currentIdleInfo) currentIdleInfo->currentState = false;
    eventOnStopIdle();
}

routine playerIdleSystem::playVariant() {
    currentIdleInfo->currentState = true;
    currentIdleInfo->eventToSetIdle();
    co_await seconds(currentIdleInfo->duration);
    setIdleIndex(nextIdleIndex());
    playIdle();
}

int playerIdleSystem::nextIdleIndex() const {
    const int count = static_cast<int>(idleInfoList.size());
    if (!playRandomIdle || count < 2) return currentIdleInfoIndex + 1;
    const int other = randomIntBelow(0, count - 1);
    return other < currentIdleInfoIndex ? other : other + 1;
}

routine playerIdleSystem::watchInput() {
    for (;;) {
        co_await afterStep();
        if (!idleActive || !mainPlayerController) continue;
        const bool input = mainPlayerController->isPlayerUsingInput();
        if (input == idleStoppedAutomatically) continue;
        idleStoppedAutomatically = input;
        if (input) {
            stopIdle();
            idleActive = true;  // it goes on by itself later
        } else {
            currentIdleInfoIndex = 0;
            playIdle();
        }
    }
}
