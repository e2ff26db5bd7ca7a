/*
 * Gives out copies of one object, one at a time. A use spawns a copy and switches mainCollider
 * off; once the copy has left the trigger or is gone, close() starts the way back, and the
 * collider returns when the clip has ended. objectSpawned spans the time from spawn to close,
 * isClosing the time from close to finishClosing. The routines share one slot,
 * playAnimationRoutine.
 */
#include "devices/core/objectDistributorSystem.h"
#include "core/playerComponentsManager.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/animation/clipPlayer.h"
#include "platform/graphics/worldText.h"

void objectDistributorSystem::created() {
    if (useSpawnLimit) currentUnitsAmount = spawnLimit;
}

void objectDistributorSystem::start() {
    if (!useSpawnLimit && unitsText) unitsText->object().setActive(false);
    showUnits();
}

void objectDistributorSystem::showUnits() {
    if (useSpawnLimit && useUnitsText) unitsText->setText(toText(currentUnitsAmount));
}

void objectDistributorSystem::spawnObject() {
    // With a limit of 2 the count goes 2, 1, 0 and a third call returns here; without a limit the
    // count is ignored.
    if (!distributorEnabled || objectSpawned || (useSpawnLimit && currentUnitsAmount <= 0)) return;  // two may press at once
    if (useSpawnLimit) --currentUnitsAmount;
    showUnits();
    objectSpawned = true;
    isClosing = false;
    removeDeviceFromList();
    mainCollider->setEnabled(false);
    eventOnOpenDistributor();
    currentObjectSpawned = world().copy(objectToSpawn, positionToSpawn->position(), positionToSpawn->rotation());
    currentObjectSpawned->setActive(true);  // its template may be switched off
    playAnimationRoutine = callSpawnEvent();
}

routine objectDistributorSystem::callSpawnEvent() {
    co_await seconds(0.01f);
    // The copy may have gone during the short wait, so it is checked again.
    if (useEventOnObjectInstatiated && currentObjectSpawned) evenOnObjectInstantiated(currentObjectSpawned);
}

void objectDistributorSystem::removeDeviceFromList() {
    currentPlayer = electronicDeviceManager ? electronicDeviceManager->getCurrentPlayer() : nullptr;
    usingDevicesManager = partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem);
    if (usingDevicesManager) usingDevicesManager->removeDeviceFromListExternalCall(&electronicDeviceManager->object());
}

// Taken out, it leaves the trigger; or it vanishes into a pocket, which nobody reports.

void objectDistributorSystem::triggerEntered(ref<collider> c) {
    // Any part of the copy counts, entered under the copy itself; other things passing through are
    // ignored.
    if (currentObjectSpawned && c->object().transform.isSameOrBelow(&currentObjectSpawned->transform))
        spawnedInTrigger.enter(c, currentObjectSpawned);
}

void objectDistributorSystem::triggerLeft(ref<collider> c) {
    if (spawnedInTrigger.leave(c)) close();
}

void objectDistributorSystem::frame() {
    // The second test also catches a copy that vanished before it ever entered the trigger.
    // objectSpawned keeps close() from running again each frame.
    if (objectSpawned && (!spawnedInTrigger.removeInactive().empty() || !(currentObjectSpawned && currentObjectSpawned->isActiveInScene())))
        close();
}

void objectDistributorSystem::close() {
    objectSpawned = false;
    currentObjectSpawned = nullptr;
    spawnedInTrigger.clear();
    isClosing = true;
    eventOnCloseDistributor();
    playAnimationRoutine = finishClosingAfterClip();
}

routine objectDistributorSystem::finishClosingAfterClip() {
    // Without a clip player there is nothing to wait for.
    co_await until([this] { return !mainAnimation || !mainAnimation->isPlaying(animationName); });
    finishClosing();
}

void objectDistributorSystem::finishClosing() {
    isClosing = false;
    // After the last unit the collider stays off, and the device is taken from the player's list
    // once more.
    if (!useSpawnLimit || currentUnitsAmount > 0) return mainCollider->setEnabled(true);
    eventOnEmptyUnits();
    removeDeviceFromList();
}

/// Switching off ended its routine; and what lay there may have been taken, or have fallen.
void objectDistributorSystem::switchedOn() {
    // The wait for the clip was cut short, so its end is made up for here; otherwise the collider
    // would stay off.
    if (isClosing) finishClosing();
    else if (!spawnedInTrigger.empty()) playAnimationRoutine = recheckTrigger();
}

routine objectDistributorSystem::recheckTrigger() {
    // Emptied first, so that after the physics step it holds just what has entered anew; if that
    // is nothing, the copy counts as taken.
    spawnedInTrigger.clear();
    co_await afterPhysicsStep();
    if (spawnedInTrigger.empty()) close();
}
