/*
 * Switches, selects and fires the ranged attacks that come with a melee weapon. A shot joins two
 * lists by the same ID: the character's own list, which holds what fires, and the list on the
 * weapon in hand, which holds muzzle places and events. Switching on reads the weapon in hand and
 * selects its first entry; after that shots are single or held. A held shot also changes strafe,
 * crouch, aiming and head tracking, and stopping gives them back, so each start needs its stop.
 */
#include "melee/meleeWeaponRangeAttacksManager.h"
#include "camera/playerCamera.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"

using held = playerController::held;

// On and off

void meleeWeaponRangeAttacksManager::setMeleeWeaponRangeAttackManagerActiveState(bool state) {
    if (rangeAttacksActive == state) return;
    // The held trigger is let go and the stance given back before the firing system is switched
    // off below.
    if (!state) stopFireCurrentRangeWeapon();
    rangeAttacksActive = state;
    if (!state) {
        if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->setEnabled(false);
        // Cleared directly, not through setAimState, so the event for the end of aiming comes only
        // if the next flag asks for it, and then even if nobody was aiming.
        aimingActive = false;
        if (callEventsOnDisableRangeAttacksState) checkEventsOnStateChange(false);
        return;
    }
    const auto weapon =
            mainGrabbedObjectMeleeAttackSystem ? mainGrabbedObjectMeleeAttackSystem->getCurrentGrabbedObjectTransform() : nullptr;
    const auto rangeAttacksSystem = weapon ? weapon->object().get<meleeWeaponRangeAttacksSystem>() : nullptr;
    if (!rangeAttacksSystem || rangeAttacksSystem->rangeWeaponInfoList.empty()) return;
    currentMeleeWeaponRangeAttacksSystem = rangeAttacksSystem;
    // The first entry on the weapon is the default until an attack asks for another ID.
    currentRangeWeaponID = rangeAttacksSystem->rangeWeaponInfoList.front()->rangeWeaponID;
    selectRangeWeapon(currentRangeWeaponID);
}

void meleeWeaponRangeAttacksManager::setCurrentRangeWeaponSystemByID(int rangeWeaponID) {
    // while it can still hear of it
    if (currentRangeWeaponSystemInfo && currentRangeWeaponSystemInfo->rangeWeaponID != rangeWeaponID) stopFireCurrentRangeWeapon();
    // Flags the entries with this ID and switches off the one that loses its place. With two
    // entries of the same ID the later one ends up current; with an unknown ID the former system
    // stays assigned, though no longer flagged.
    for (const auto& entry : rangeWeaponSystemInfoList) {
        const bool wasCurrent = std::exchange(entry->isCurrentWeapon, entry->rangeWeaponID == rangeWeaponID);
        if (wasCurrent && !entry->isCurrentWeapon && entry->mainSimpleWeaponSystem) entry->mainSimpleWeaponSystem->setEnabled(false);
        if (!entry->isCurrentWeapon) continue;
        currentRangeWeaponSystemInfo = entry;
        currentSimpleWeaponSystem = entry->mainSimpleWeaponSystem;
        currentSimpleWeaponSystemAssigned = bool(currentSimpleWeaponSystem);
        if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->setEnabled(true);
    }
}

// The firing system is changed first, then the weapon's own list is searched. So false can come
// back after the change, and callers must not fire then.
bool meleeWeaponRangeAttacksManager::selectRangeWeapon(int rangeWeaponID) {
    setCurrentRangeWeaponSystemByID(rangeWeaponID);
    if (!currentMeleeWeaponRangeAttacksSystem) return false;
    const auto& rangeWeapons = currentMeleeWeaponRangeAttacksSystem->rangeWeaponInfoList;
    const auto found = std::ranges::find(rangeWeapons, rangeWeaponID, [](const auto& rangeWeapon) { return rangeWeapon->rangeWeaponID; });
    if (found == rangeWeapons.end()) return false;
    // The place in the weapon's list, not the ID: with IDs 5 and 7, asking for 7 stores 1.
    currentRangeWeaponInfo = static_cast<int>(found - rangeWeapons.begin());
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->setCustomprojectilePosition((*found)->projectilePosition);
    return true;
}

// Fired

bool meleeWeaponRangeAttacksManager::hasActiveWeapon() const {
    return rangeAttacksActive && currentMeleeWeaponRangeAttacksSystem && currentSimpleWeaponSystem;
}

// Callers check hasActiveWeapon first, as the weapon's component is used here without a test.
void meleeWeaponRangeAttacksManager::callShotEvent() {
    const auto& rangeWeapons = currentMeleeWeaponRangeAttacksSystem->rangeWeaponInfoList;
    // The place was stored at an earlier selection and may lie beyond the present list: 2 with
    // only two entries calls nothing.
    if (currentRangeWeaponInfo >= std::ssize(rangeWeapons)) return;
    // A shared copy, so the entry outlives whatever its event does to the list.
    const auto rangeWeapon = rangeWeapons[currentRangeWeaponInfo];
    if (rangeWeapon->useEventOnRangeWeapon) rangeWeapon->eventOnRangeWeapon();
}

void meleeWeaponRangeAttacksManager::fireCurrentRangeWeapon() {
    if (!hasActiveWeapon()) return;
    callShotEvent();
    // The event just called, and the press itself, may take the firing system away, so it is
    // tested before each half of the click.
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->inputShootWeaponOnPressDown();
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->inputShootWeaponOnPressUp();
}

void meleeWeaponRangeAttacksManager::startFireCurrentRangeWeapon() {
    if (!hasActiveWeapon()) return;
    // Set before anything else, so that a stop from here on finds something to undo.
    firingCurrentSimpleWeaponSystem = true;
    setFiringStance(true);
    currentSimpleWeaponSystem->inputHoldOrReleaseShootWeapon(true);
    if (showDebugPrint) logInformation("Star fire current range weapon", this);
    // One call for the whole held shot, after the trigger is down; a single shot calls it before.
    callShotEvent();
}

void meleeWeaponRangeAttacksManager::startFireCurrentRangeWeaponByAttackRangeID(int newRangeID) {
    if (!rangeAttacksActive) return;
    if (showDebugPrint) logInformation("Start Fire Current Range Weapon By Attack Range ID " + std::to_string(newRangeID), this);
    if (!selectRangeWeapon(newRangeID)) return;
    if (showDebugPrint) logInformation("Range ID detected " + std::to_string(newRangeID), this);
    startFireCurrentRangeWeapon();
}

void meleeWeaponRangeAttacksManager::stopFireCurrentRangeWeapon() {
    // Only the first stop after a start does anything, so it may be called from switching off,
    // from a change of weapon and from outside in any order.
    if (!std::exchange(firingCurrentSimpleWeaponSystem, false)) return;
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->inputHoldOrReleaseShootWeapon(false);
    if (showDebugPrint) logInformation("Stop fire current range weapon", this);
    setFiringStance(false);
}

// Takes or gives back everything that firing changes on the character. The values are held in this
// component's name, so letting go removes just its own holds.
void meleeWeaponRangeAttacksManager::setFiringStance(bool firing) {
    if (mainPlayerController) {
        playerController& shooter = *mainPlayerController;
        rangeWeaponSystemInfo& info = *currentRangeWeaponSystemInfo;
        // An ID below 0 means nothing is recorded yet. Without this test a second start would
        // record the firing strafe as the one from before.
        if (firing && info.useStrafeMode && info.previousStrafeID < 0) {
            info.previousStrafeMode = shooter.isStrafeModeActive();
            info.previousStrafeID = shooter.getCurrentStrafeIDValue();
            shooter.holdWithValue(held::strafeMode, this, true);
            shooter.holdWithValue(held::strafeID, this, info.strafeIDUsed);
        }
        if (firing && info.setNewCrouchID && info.previousCrouchID < 0) {
            info.previousCrouchID = shooter.getCurrentCrouchIDValue();
            shooter.holdWithValue(held::crouchID, this, info.crouchIDUsed);
        }
        // Back to -1, so the next start records and holds anew.
        if (!firing) {
            shooter.letGoAll(this);
            info.previousStrafeMode = false;
            info.previousStrafeID = info.previousCrouchID = -1;
        }
        shooter.enableOrDisableAiminig(firing);
    }
    if (!mainHeadTrack) return;
    mainHeadTrack->setHeadTrackActiveWhileAimingState(firing);
    if (aimingActiveBodyWeight != 0)
        firing ? mainHeadTrack->setCameraBodyWeightValue(aimingActiveBodyWeight) : mainHeadTrack->setOriginalCameraBodyWeightValue();
}

// Aimed

void meleeWeaponRangeAttacksManager::setAimState(bool state) {
    // The events come only when the state changes; aiming twice in a row calls the first one once.
    if (std::exchange(aimingActive, state) != state) checkEventsOnStateChange(state);
}

void meleeWeaponRangeAttacksManager::enableCustomReticle(const std::string& reticleName) {
    if (mainPlayerCamera) mainPlayerCamera->enableOrDisableCustomReticle(true, reticleName);
}

void meleeWeaponRangeAttacksManager::disableCustomReticle(const std::string& reticleName) {
    if (mainPlayerCamera) mainPlayerCamera->enableOrDisableCustomReticle(false, reticleName);
}

void meleeWeaponRangeAttacksManager::disableAllCustomReticle() {
    if (mainPlayerCamera) mainPlayerCamera->disableAllCustomReticle();
}
