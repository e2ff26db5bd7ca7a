// The bow's buttons, its kinds of arrows, the pull and the shot.
#include "blocks/repeatedHits.h"
#include "character/locomotion/playerController.h"
#include "weapons/bow/arrowManager.h"
#include "weapons/bow/bowHolderSystem.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/projectiles/projectileSystem.h"

// inputChangeArrowType() and inputFireArrow() do nothing while this is false, but
// inputSetAimBowState() still lets go of an aim that was pressed before.
bool bowSystem::canUseWeaponsInput() const { return mainPlayerController->canMove && !mainPlayerController->playerIsBusy(); }

// Kinds of arrows

bowWeaponSystemInfo* bowSystem::currentBowWeaponSystemInfo() {
    // The first flagged entry wins, and null means that no kind is selected, so callers test the
    // result. The pointer leads into the list itself and must not be kept while entries are added
    // or removed.
    for (auto& info : bowWeaponSystemInfoList)
        if (info.isCurrentBowWeapon) return &info;
    return nullptr;
}

void bowSystem::setCurrentBowWeaponSystemByID(int id) {
    for (auto& info : bowWeaponSystemInfoList) {
        // The id is compared first, so the kind being chosen keeps its flag and gets no unselect
        // event even if it is current already. For the others std::exchange clears the flag and
        // tells in one step whether there is anything to switch off.
        if (info.bowWeaponID == id || !std::exchange(info.isCurrentBowWeapon, false)) continue;
        if (info.mainSimpleWeaponSystem) info.mainSimpleWeaponSystem->setEnabled(false);
        if (info.useEventOnBowSelected) info.eventOnBowUnselected();
    }
    const auto found = std::find_if(bowWeaponSystemInfoList.begin(), bowWeaponSystemInfoList.end(),
            [&](const auto& info) { return info.bowWeaponID == id; });
    if (found == bowWeaponSystemInfoList.end()) return;
    found->isCurrentBowWeapon = true;
    currentBowWeaponID = id;
    currentSimpleWeaponSystem = found->mainSimpleWeaponSystem;
    // Enabled only after the loop above has disabled the old one, so a weapon system that two
    // kinds share ends up enabled.
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->setEnabled(true);
    if (arrowsManagedByInventory) checkArrowsOnInventory = found->checkArrowsOnInventory;
    if (mainArrowManager) {
        mainArrowManager->enableOrDisableArrowInfoPanel(found->showArrowTypeIcon);
        mainArrowManager->setArrowTypeIcon(found->bowIcon, !found->checkArrowsOnInventory);
        if (usesInventoryArrows()) mainArrowManager->setCurrentArrowInventoryObjectName(found->arrowInventoryObjectName);
    }
    if (found->useEventOnBowSelected) found->eventOnBowSelected();
}

void bowSystem::inputChangeArrowType() {
    if (!bowActive || !canUseWeaponsInput() || aimingBowActive || !currentBowHolderSystem) return;
    const auto& arrowTypes = currentBowHolderSystem->bowWeaponIDList;
    if (!currentBowHolderSystem->canUseMultipleArrowType || arrowTypes.empty()) return;
    // Wraps round: with three types, index 2 becomes (2 + 1) % 3 = 0. The empty list is turned
    // away above because a remainder by zero is undefined.
    currentMultipleArrowTypeIndex = (currentMultipleArrowTypeIndex + 1) % static_cast<int>(arrowTypes.size());
    setCurrentBowWeaponSystemByID(arrowTypes[currentMultipleArrowTypeIndex]);
    refreshArrowCount();
}

void bowSystem::refreshArrowCount() {
    if (!usesInventoryArrows()) return;
    mainArrowManager->updateArrowAmountText();
    mainArrowManager->checkIfArrowsFoundOnInventory();
}

/// The manager's events say by `setArrowsAvailableToFireState` what it found.
bool bowSystem::hasInventoryArrows() {
    if (mainArrowManager) mainArrowManager->checkIfArrowsFoundOnInventory();
    return arrowsAvailableToFire;
}

/// In the inventory or in the magazine, whichever this kind shoots from.
bool bowSystem::hasArrowToFire() {
    return (!usesInventoryArrows() || hasInventoryArrows()) && (!currentSimpleWeaponSystem || currentSimpleWeaponSystem->hasAnyAmmo());
}

// Buttons

void bowSystem::inputSetAimBowState(bool state) {
    logDebug("input aim bow " + toText(state) + " " + toText(bowActive));
    if (!bowActive) return;
    if (!canUseWeaponsInput()) {
        if (state) return;
        // A release passes even while the player is busy, provided that its press was accepted;
        // otherwise he could not let go of the bow.
        if (!aimInputPressedDown) return logInformation("no input down pressed before, cancelling", this);
    }
    // Arrows matter only for starting an aim. A loaded bow skips this test, so it can be lowered
    // with nothing left to shoot.
    if (!bowLoadedActive && !hasArrowToFire()) {
        if (!state) logDebug("no arrows available when releasing the aim button");
        return;
    }
    aimInputPressedDown = state;
    if (bowLoadedActive == state) return;  // the last arrow, or somebody else, has ended it already
    if (bowLoadedActive && !arrowIsFired) logDebug("bow loaded but not fired");
    lastTimeAimBow = gameTime().realTime;
    // Each change of the aim starts unpulled: inputFireArrow() refuses until setPullBowState(true)
    // has set this time again.
    lastTimePullBow = 0;
    setBowLoadedState(state);
    logDebug("aim " + toText(state));
}

void bowSystem::activateLoadBowAction() {
    if (!aimingBowActive) return logDebug("no aiming active, cancelling load bow action");
    if (!hasArrowToFire()) return;
    arrowIsFired = false;
    playAction(loadArrowActionName);
}

void bowSystem::inputFireArrow() {
    const double time = gameTime().realTime;
    if (!bowActive || !canUseWeaponsInput() || lastTimePullBow <= 0) return;
    // Both waits must be exceeded, so a time exactly equal to the minimum is still too early.
    if (time - lastTimeShootArrow <= minTimeToShootArrows || time - lastTimeAimBow <= minTimeToAimBow) return;
    logDebug("fire");
    fireLoadedArrow();
}

// The shot

void bowSystem::fireLoadedArrow() {
    // Plays the action, raises the event and uses up an inventory arrow. The projectile comes from
    // fireCurrentBowWeapon(), which is not called directly here.
    if (!bowActive || !bowLoadedActive) return;
    arrowIsFired = true;
    lastTimeShootArrow = gameTime().realTime;
    playAction(fireArrowActionName);
    eventOnFireArrow();
    checkIfArrowsFoundOnInventoryToCancelBowState();
}

void bowSystem::checkIfArrowsFoundOnInventoryToCancelBowState() {
    if (!usesInventoryArrows()) return;
    // Taken before the question below, which would otherwise still count the arrow just shot. With
    // one arrow left, this uses it, none is found and the bow state is cancelled.
    mainArrowManager->useArrowFromInventory(1);
    if (!hasInventoryArrows()) cancelBowState();
}

void bowSystem::fireCurrentBowWeapon() {
    if (!bowActive || !currentSimpleWeaponSystem) return;
    const auto previousArrow = currentSimpleWeaponSystem->getCurrentProjectileSystem();
    // The weapon may hand out the same projectile object again, so the pointer alone cannot show a
    // new shot. The launch number is noted as well and compared after the trigger.
    const unsigned previousLaunch = previousArrow ? launchNumber(&previousArrow->object()) : 0;
    currentSimpleWeaponSystem->inputShootWeaponOnPressDown();
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->inputShootWeaponOnPressUp();
    lastFiredArrow = currentSimpleWeaponSystem ? currentSimpleWeaponSystem->getCurrentProjectileSystem() : nullptr;
    arrowLaunchNumber = lastFiredArrow ? launchNumber(&lastFiredArrow->object()) : 0;
    if (lastFiredArrow == previousArrow && arrowLaunchNumber == previousLaunch) lastFiredArrow = nullptr;  // it did not shoot
    const auto info = currentBowWeaponSystemInfo();
    const auto arrowPart = lastFiredArrow ? lastFiredArrow->object().get<arrowProjectile>() : nullptr;
    if (arrowPart && info && info->checkSurfaceTypeDetected) arrowPart->setArrowSurfaceTypeInfoList(info->arrowSurfaceTypeInfoList);
}

void bowSystem::setPullBowState(bool state) {
    // Takes the start of the pull and stores the new one, or 0 on release, in one step. The
    // multipliers below are worked out on release, so fireCurrentBowWeapon() must have set
    // lastFiredArrow by then.
    const double pullStart = std::exchange(lastTimePullBow, state ? gameTime().realTime : 0);
    if (state) return logDebug("start to pull");
    const auto arrow = std::exchange(lastFiredArrow, nullptr);
    const auto info = currentBowWeaponSystemInfo();
    if (!info || !info->usePullBowMultipliers || pullStart <= 0) return;
    // The arrow may have landed or been launched anew since the shot; the strength of this pull
    // must not reach another flight.
    if (!arrow || launchNumber(&arrow->object()) != arrowLaunchNumber || !arrow->isFlying()) return;
    const float pullSeconds = static_cast<float>(gameTime().realTime - pullStart);
    logDebug("time " + toText(pullSeconds));
    // With the defaults 30 and 0.1, a pull of one second gives 30 - 1 / 0.1 = 20. Once the result
    // is no longer positive, 1 is passed on instead.
    const float downForceFactor = info->initialPullBowForceRateMultiplier - pullSeconds / info->pullBowForceRateMultiplier;
    // With the default rate 0.1, five seconds give 5 * 0.1 + 1 = 1.5. The inner std::max keeps the
    // upper bound from falling below the lower one, which std::clamp requires.
    arrow->setProjectileDamageMultiplier(std::clamp(pullSeconds * info->pullBowDamageRateMultiplier + 1, 1.f,
            std::max(1.f, info->maxPullBowDamageRateMultiplier)));
    if (const auto arrowPart = arrow->object().get<arrowProjectile>())
        arrowPart->setNewArrowDownForce(downForceFactor > 0 ? downForceFactor : 1);
}
