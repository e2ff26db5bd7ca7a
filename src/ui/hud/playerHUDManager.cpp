#include "ui/hud/playerHUDManager.h"
#include "blocks/getFrom.h"
#include "blocks/screenParts.h"
#include "input/inputActionManager.h"
#include "input/keyDisplayNames.h"
#include "platform/ui/uiScrollBar.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"

static void writeFirstText(const ref<transform>& part, const std::string& text) {
    if (part) writeText(part->object().getBelow<uiText>(true), text);
}

void playerHUDManager::start() {
    openOrCloseControlsMenu(true);  // what hangs below it starts now, not when it is first read
    openOrCloseControlsMenu(false);
}

// Groups

void playerHUDManager::enableOrDisableHUDElement(const std::string& elementName, bool state, bool usedFromEditor) {
    for (const auto& info : std::vector(HUDElementInfoList)) {
        if (info->Name != elementName || (!info->HUDElementEnabled && !usedFromEditor)) continue;
        if (usedFromEditor) info->HUDElementEnabled = state;
        setActiveIfPresent(info->HUDElement, state);
    }
}

bool playerHUDManager::isHUDElementEnabled(const std::string& elementName) const {
    return std::any_of(HUDElementInfoList.begin(), HUDElementInfoList.end(),
            [&](const auto& info) { return info->Name == elementName && info->HUDElementEnabled; });
}

// The vehicle

/// Who sits in a vehicle from the beginning may be asked before the start.
shared<vehicleHUDElements> playerHUDManager::getHudElements() {
    if (!hudElements) hudElements = std::make_shared<vehicleHUDElements>(*this);
    return hudElements;
}

/// Menus that close show all again, but who walks has no vehicle to look after.
void playerHUDManager::enableOrDisableVehicleHUD(bool state) { setActiveIfPresent(vehicleHUD, state && vehicleShowsHUD()); }

bool playerHUDManager::vehicleShowsHUD() const { return currentVehicleHUDManager && currentVehicleHUDManager->showVehicleHUD; }

void playerHUDManager::setCurrentVehicleHUD(ref<sceneObject> vehicle) {
    currentVehicle = vehicle;
    currentVehicleHUDManager = getFrom<vehicleHUDManager>(vehicle);
}

void playerHUDManager::setControlList(ref<inputActionManager> manager) {
    for (const auto& row : std::exchange(actionList, {}))
        if (row) world().destroyNow(row);
    if (!manager || !vehicleControlsMenuElement) return;
    manager->updateKeyNames();
    openOrCloseControlsMenu(true);
    for (const auto& group : manager->multiAxesList)
        for (const auto& action : group->axes) {
            if (!action->showInControlsMenu) continue;
            const auto row = copyTemplate(vehicleControlsMenuElement, vehicleControlsMenuElement->parent());
            row->name = action->Name;
            writeFirstText(row->transform.child(0), action->Name);
            writeFirstText(row->transform.child(1), keyDisplayName(action->keyButton));
            actionList.push_back(row);
        }
    if (const auto bar = vehicleControlsMenu ? vehicleControlsMenu->getBelow<uiScrollBar>(true) : nullptr) bar->setValue(1);
    openOrCloseControlsMenu(false);
    setActiveIfPresent(vehicleControlsMenuElement, false);
}

void playerHUDManager::openOrCloseControlsMenu(bool state) { setActiveIfPresent(vehicleControlsMenu, state); }

void playerHUDManager::closeControlsMenu() {
    if (currentVehicleHUDManager && currentVehicleHUDManager->IKDrivingManager)
        currentVehicleHUDManager->IKDrivingManager->openOrCloseControlsMenu(false);
}

ref<vehicleHUDManager> playerHUDManager::drivenVehicleHub() const {
    const auto& hub = currentVehicleHUDManager;
    return hub && !hub->destroyed && hub->isBeingDriven ? hub : nullptr;
}

void playerHUDManager::destroyCurrentVehicle() {
    if (const auto hub = drivenVehicleHub()) hub->destroyVehicle();
}

void playerHUDManager::damageCurrentVehicle(float damageAmount) {
    if (const auto hub = drivenVehicleHub()) hub->damageVehicle(damageAmount);
}

void playerHUDManager::takeEnergyCurrentVehicle(float energyAmount) {
    if (const auto hub = drivenVehicleHub()) hub->removeEnergy(energyAmount);
}

void playerHUDManager::takeFuelCurrentVehicle(float fuelAmount) {
    if (const auto hub = drivenVehicleHub()) hub->removeFuel(fuelAmount);
}

void playerHUDManager::giveHealthCurrentVehicle(float healthAmount) {
    if (const auto hub = drivenVehicleHub()) hub->getHealth(healthAmount);
}

void playerHUDManager::giveEnergyCurrentVehicle(float energyAmount) {
    if (const auto hub = drivenVehicleHub()) hub->getEnergy(energyAmount);
}

void playerHUDManager::giveFuelCurrentVehicle(float fuelAmount) {
    if (const auto hub = drivenVehicleHub()) hub->getFuel(fuelAmount);
}

void playerHUDManager::setInfiniteHealthCurrentVehicleState(bool state) {
    if (const auto hub = drivenVehicleHub()) hub->invincible = state;
}

void playerHUDManager::setInfiniteEnergyCurrentVehicleState(bool state) {
    if (const auto hub = drivenVehicleHub()) hub->infiniteBoost = state;
}

void playerHUDManager::setInfiniteFuelCurrentVehicleState(bool state) {
    if (const auto hub = drivenVehicleHub()) hub->infiniteFuel = state;
}

void playerHUDManager::setInfiniteStatCurrentVehicleState(bool state) {
    setInfiniteHealthCurrentVehicleState(state);
    setInfiniteEnergyCurrentVehicleState(state);
    setInfiniteFuelCurrentVehicleState(state);
}

void playerHUDManager::setFreeInteractionDeviceCursorActiveState(bool state) {
    if (!freeInteractionDeviceCursor) return;
    logInformation(toText(state));
    freeInteractionDeviceCursor->setActive(state);
}
