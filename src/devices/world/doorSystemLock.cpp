#include "devices/world/doorSystem.h"
#include "devices/world/hologramDoor.h"
#include "platform/audio/soundSource.h"
#include "world/map/mapObjectInformation.h"

void doorSystem::lockDoor() { scheduleLockChange(true); }

void doorSystem::unlockDoor() { scheduleLockChange(false); }

void doorSystem::scheduleLockChange(bool locks) {
    pendingLockState = locks;
    if (!object().isActiveInScene()) applyLockChange();
    else if (locks) lockStateRoutine = lockDoorRoutine();
    else lockStateRoutine = unlockDoorRoutine();
}

routine doorSystem::lockDoorRoutine() {
    co_await seconds(0.01);
    applyLockChange();
}

routine doorSystem::unlockDoorRoutine() {
    co_await seconds(0.01);
    applyLockChange();
}

void doorSystem::switchedOff() { applyLockChange(); }

void doorSystem::applyLockChange() {
    const auto newLockState = std::exchange(pendingLockState, std::nullopt);
    if (!newLockState) return;
    if (*newLockState) lockNow();
    else unlockNow();
}

bool doorSystem::hasLockableHologram() const {
    return hologramDoorManager && (doorTypeInfo == doorType::button || doorTypeInfo == doorType::hologram);
}

void doorSystem::lockNow() {
    if (!isDoorClosed()) closeDoors();
    locked = true;
    if (hasLockableHologram()) hologramDoorManager->lockHologram();
    setMapIcon("Locked Door");
    if (useEventOnLockDoor) eventOnLockDoor();
}

void doorSystem::unlockNow() {
    locked = false;
    if (hasLockableHologram()) hologramDoorManager->unlockHologram();
    if (doorTypeInfo != doorType::hologram && openDoorWhenUnlocked) changeDoorsStateByButton();
    setMapIcon("Unlocked Door");
    if (useSoundOnUnlock && unlockAudioSource) unlockAudioSource->playOnce(unlockSound);
    if (useEventOnUnlockDoor) evenOnUnlockDoor();
}

void doorSystem::setMapIcon(const std::string& mapIconType) {
    if (setMapIconsOnDoor && mapObjectInformationManager) mapObjectInformationManager->addMapObject(mapIconType);
}
