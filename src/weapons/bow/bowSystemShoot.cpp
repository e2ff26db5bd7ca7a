// The bow's buttons, its kinds of arrows, the pull and the shot.
#include "blocks/launches.h"
#include "character/locomotion/playerController.h"
#include "weapons/bow/arrowManager.h"
#include "weapons/bow/bowHolderSystem.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/projectiles/projectileSystem.h"

bool bowSystem::canUseWeaponsInput() const { return mainPlayerController->canMove && !mainPlayerController->playerIsBusy(); }

// Kinds of arrows

bowWeaponSystemInfo* bowSystem::currentBowWeaponSystemInfo() {
    for (auto& info : bowWeaponSystemInfoList) if (info.isCurrentBowWeapon) return &info;
    return nullptr;
}
void bowSystem::setCurrentBowWeaponSystemByID(int id) {
    for (auto& info : bowWeaponSystemInfoList) {
        if (info.bowWeaponID == id || !std::exchange(info.isCurrentBowWeapon, false)) continue;
        if (info.mainSimpleWeaponSystem) info.mainSimpleWeaponSystem->setEnabled(false);
        if (info.useEventOnBowSelected) info.eventOnBowUnselected();
    }
    const auto found = std::find_if(bowWeaponSystemInfoList.begin(), bowWeaponSystemInfoList.end(), [&](const auto& info) { return info.bowWeaponID == id; });
    if (found == bowWeaponSystemInfoList.end()) return;
    found->isCurrentBowWeapon = true;
    currentBowWeaponID = id;
    currentSimpleWeaponSystem = found->mainSimpleWeaponSystem;
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->setEnabled(true);
    if (arrowsManagedByInventory) checkArrowsOnInventory = found->checkArrowsOnInventory;
    if (mainArrowManager) {
        mainArrowManager->enableOrDisableArrowInfoPanel(found->showArrowTypeIcon);
        mainArrowManager->setArrowTypeIcon(found->bowIcon, !found->checkArrowsOnInventory);
        if (spendsArrows()) mainArrowManager->setCurrentArrowInventoryObjectName(found->arrowInventoryObjectName);
    }
    if (found->useEventOnBowSelected) found->eventOnBowSelected();
}
void bowSystem::inputChangeArrowType() {
    if (!bowActive || !canUseWeaponsInput() || aimingBowActive || !currentBowHolderSystem) return;
    const auto& kinds = currentBowHolderSystem->bowWeaponIDList;
    if (!currentBowHolderSystem->canUseMultipleArrowType || kinds.empty()) return;
    currentMultipleArrowTypeIndex = (currentMultipleArrowTypeIndex + 1) % static_cast<int>(kinds.size());
    setCurrentBowWeaponSystemByID(kinds[currentMultipleArrowTypeIndex]);
    showArrows();
}
void bowSystem::showArrows() {
    if (!spendsArrows()) return;
    mainArrowManager->updateArrowAmountText();
    mainArrowManager->checkIfArrowsFoundOnInventory();
}
/// The manager's events say by `setArrowsAvailableToFireState` what it found.
bool bowSystem::countArrows() {
    if (mainArrowManager) mainArrowManager->checkIfArrowsFoundOnInventory();
    return arrowsAvailableToFire;
}
/// In the inventory or in the magazine, whichever this kind shoots from.
bool bowSystem::hasArrow() { return (!spendsArrows() || countArrows()) && (!currentSimpleWeaponSystem || currentSimpleWeaponSystem->hasAnyAmmo()); }

// Buttons

void bowSystem::inputSetAimBowState(bool state) {
    debug("input aim bow " + toText(state) + " " + toText(bowActive));
    if (!bowActive) return;
    if (!canUseWeaponsInput()) {
        if (state) return;
        if (!aimInputPressedDown) return logInformation("no input down pressed before, cancelling", this);
    }
    if (!bowLoadedActive && !hasArrow()) {
        if (!state) debug("no arrows available when releasing the aim button");
        return;
    }
    aimInputPressedDown = state;
    if (bowLoadedActive == state) return;      // the last arrow, or somebody else, has ended it already
    if (bowLoadedActive && !arrowIsFired) debug("bow loaded but not fired");
    lastTimeAimBow = gameTime().realTime;
    lastTimePullBow = 0;
    setBowLoadedState(state);
    debug("aim " + toText(state));
}
void bowSystem::activateLoadBowAction() {
    if (!aimingBowActive) return debug("no aiming active, cancelling load bow action");
    if (!hasArrow()) return;
    arrowIsFired = false;
    play(loadArrowActionName);
}
void bowSystem::inputFireArrow() {
    const double time = gameTime().realTime;
    if (!bowActive || !canUseWeaponsInput() || lastTimePullBow <= 0) return;
    if (time - lastTimeShootArrow <= minTimeToShootArrows || time - lastTimeAimBow <= minTimeToAimBow) return;
    debug("fire");
    fireLoadedArrow();
}

// The shot

void bowSystem::fireLoadedArrow() {
    if (!bowActive || !bowLoadedActive) return;
    arrowIsFired = true;
    lastTimeShootArrow = gameTime().realTime;
    play(fireArrowActionName);
    eventOnFireArrow();
    checkIfArrowsFoundOnInventoryToCancelBowState();
}
void bowSystem::checkIfArrowsFoundOnInventoryToCancelBowState() {
    if (!spendsArrows()) return;
    mainArrowManager->useArrowFromInventory(1);
    if (!countArrows()) cancelBowState();
}
void bowSystem::fireCurrentBowWeapon() {
    if (!bowActive || !currentSimpleWeaponSystem) return;
    const auto last = currentSimpleWeaponSystem->getCurrentProjectileSystem();
    const unsigned lastLaunch = last ? launchOf(&last->object()) : 0;
    currentSimpleWeaponSystem->inputShootWeaponOnPressDown();
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->inputShootWeaponOnPressUp();
    arrow = currentSimpleWeaponSystem ? currentSimpleWeaponSystem->getCurrentProjectileSystem() : nullptr;
    arrowLaunch = arrow ? launchOf(&arrow->object()) : 0;
    if (arrow == last && arrowLaunch == lastLaunch) arrow = nullptr;       // it did not shoot
    const auto info = currentBowWeaponSystemInfo();
    const auto flown = arrow ? arrow->object().get<arrowProjectile>() : nullptr;
    if (flown && info && info->checkSurfaceTypeDetected) flown->setArrowSurfaceTypeInfoList(info->arrowSurfaceTypeInfoList);
}
void bowSystem::setPullBowState(bool state) {
    const double pulled = std::exchange(lastTimePullBow, state ? gameTime().realTime : 0);
    if (state) return debug("start to pull");
    const auto shot = std::exchange(arrow, nullptr);
    const auto info = currentBowWeaponSystemInfo();
    if (!info || !info->usePullBowMultipliers || pulled <= 0) return;
    if (!shot || launchOf(&shot->object()) != arrowLaunch || !shot->isFlying()) return;
    const float held = static_cast<float>(gameTime().realTime - pulled);
    debug("time " + toText(held));
    const float flight = info->initialPullBowForceRateMultiplier - held / info->pullBowForceRateMultiplier;
    shot->setProjectileDamageMultiplier(std::clamp(held * info->pullBowDamageRateMultiplier + 1, 1.f, std::max(1.f, info->maxPullBowDamageRateMultiplier)));
    if (const auto flown = shot->object().get<arrowProjectile>()) flown->setNewArrowDownForce(flight > 0 ? flight : 1);
}
