#include "save/travelStationUISystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "devices/core/atDevice.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"

// What he has found

bool travelStationUISystem::hasFound(int sceneNumber, int levelManagerID) const {
    return std::ranges::any_of(foundTravelStationInfoList, [&](const auto& its) { return its->sceneNumberToLoad == sceneNumber && its->levelManagerIDToLoad == levelManagerID; });
}
bool travelStationUISystem::addFound(int sceneNumber, int levelManagerID) {
    if (hasFound(sceneNumber, levelManagerID)) return false;
    foundTravelStationInfoList.push_back(std::make_shared<foundTravelStationInfo>(sceneNumber, levelManagerID));
    return true;
}
void travelStationUISystem::setCurrentTravelStationSystem(ref<travelStationSystem> station, bool settingPhysicalStation) {
    currentTravelStationSystem = station;
    if (!station) return currentTravelStationInfoList.clear();
    currentTravelStationInfoList = station->getTravelStationInfoList();
    const bool isNew = settingPhysicalStation && addFound(station->sceneNumberToLoad, station->levelManagerIDToLoad);
    if (isNew) logInformation("new station");
    const bool isOpen = station->allStationsUnlocked || allStationsUnlocked;
    for (const auto& its : currentTravelStationInfoList) {
        its->zoneFound = its->zoneFound || isOpen || hasFound(its->sceneNumberToLoad, its->levelManagerIDToLoad);
        const bool isThisOne = its->sceneNumberToLoad == station->sceneNumberToLoad && its->levelManagerIDToLoad == station->levelManagerIDToLoad;
        if (isNew && !isOpen && isThisOne) showTravelStationFound(its->Name);
    }
}
routine travelStationUISystem::announce(std::string name) {
    ::write(travelStationFoundPanelText, name + " " + travelStationFoundExtraMessage);
    show(travelStationFoundPanel, true);
    co_await seconds(showTraveStationPanelDuration);
    show(travelStationFoundPanel, false);
}

// The menu

void travelStationUISystem::openOrCloseTravelStationMenu(bool state) {
    if (state == menuOpened) return;
    menuOpened = state;
    if (pauseManager) pauseManager->openOrCloseIngameMenu("Travel Station System", state, travelStationMenu ? &travelStationMenu->transform : nullptr, useBlurUIPanel, true, false);
    else show(travelStationMenu, state);
    if (!state) return;
    setTravelStationInfoList();
    if (travelStationPanelInfoList.empty()) return;
    auto first = travelStationPanelInfoList.front();       // the last one in this scene, if there is any
    if (const auto station = currentTravelStationSystem)
        for (const auto& panel : travelStationPanelInfoList)
            if (currentTravelStationInfoList[panel->travelStationInfoIndex]->sceneNumberToLoad == station->sceneNumberToLoad) first = panel;
    checkPressedButton(first->panelSceneObject);
}
void travelStationUISystem::setTravelStationInfoList() {
    for (const auto& panel : travelStationPanelInfoList) world().destroy(panel->panelSceneObject);
    travelStationPanelInfoList.clear();
    currentTravelStationPanelInfo = nullptr;
    if (!currentTravelStationSystem || currentTravelStationInfoList.empty())
        if (const auto first = world().first<travelStationSystem>()) setCurrentTravelStationSystem(first, false);
    show(travelStationPanelTemplate, false);
    for (std::size_t i = 0; i < currentTravelStationInfoList.size(); ++i) {
        if (!currentTravelStationInfoList[i]->zoneFound || !travelStationPanelParent) continue;
        const ref<sceneObject> made = oneMore(travelStationPanelTemplate, &travelStationPanelParent->object());
        const auto parts = made ? made->get<travelStationPanel>() : nullptr;
        const auto panel = parts && parts->mainTravelStationPanelInfo ? parts->mainTravelStationPanelInfo : std::make_shared<travelStationPanelInfo>();
        panel->panelSceneObject = made;
        panel->travelStationInfoIndex = static_cast<int>(i);
        ::write(panel->panelText, currentTravelStationInfoList[i]->Name);
        travelStationPanelInfoList.push_back(panel);
    }
}
void travelStationUISystem::checkPressedButton(ref<sceneObject> panel) {
    if (currentTravelStationPanelInfo) show(currentTravelStationPanelInfo->pressedPanelIcon, false);
    for (const auto& its : travelStationPanelInfoList) {
        if (!panel || !(its->panelSceneObject == panel)) continue;
        show(its->pressedPanelIcon, true);
        currentTravelStationPanelInfo = its;
    }
}
void travelStationUISystem::confirmTravelToStationSelected() {
    const auto panel = currentTravelStationPanelInfo;
    if (!panel || panel->travelStationInfoIndex >= static_cast<int>(currentTravelStationInfoList.size())) return;
    const auto to = currentTravelStationInfoList[panel->travelStationInfoIndex];
    const auto station = currentTravelStationSystem;
    if (station && to->sceneNumberToLoad == station->sceneNumberToLoad && to->levelManagerIDToLoad == station->levelManagerIDToLoad)
        return logInformation("trying to travel to this station system"), eventIfAlreadyThere();
    if (mainSaveGameSystem && mainSaveGameSystem->saveGameCheckpoint(nullptr, to->levelManagerIDToLoad, to->sceneNumberToLoad, true, true)) mainSaveGameSystem->activateAutoLoad();
}

void travelStationUISystem::openOrCloseTravelStationMenuFromTouch() {
    openOrCloseTravelStationMenu(!menuOpened);
    if (pauseManager) pauseManager->setIngameMenuOpenedState("Travel Station System", menuOpened, true);
}
void travelStationUISystem::checkOpenOrCloseTravelStationMenuByButton() {
    if (!pauseManager || !pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()) oopenOrCloseTravelStationMenuByButton();
}
/// At a station the menu goes with its use.
void travelStationUISystem::oopenOrCloseTravelStationMenuByButton() {
    const auto station = currentTravelStationSystem;
    if (station && playerControllerManager && leaveThing(&station->object(), &playerControllerManager->object())) return station->setUsingTravelStationSystemState(menuOpened);
    if (!playerControllerManager || !playerControllerManager->usingDevice || menuOpened) openOrCloseTravelStationMenuFromTouch();
}
void travelStationUISystem::switchedOff() {
    show(travelStationFoundPanel, false);
    if (!menuOpened || world().isClosing()) return;
    oopenOrCloseTravelStationMenuByButton();
    openOrCloseTravelStationMenu(false);
}
