/*
 * Keeps the stations a character has found and runs the menu in which he picks a destination. A
 * station hands itself over through setCurrentTravelStationSystem, which records it and settles
 * which of its destinations are open. Opening the menu rebuilds the panels from that list and
 * selects one; a press moves the selection, and confirming saves a checkpoint aimed at the
 * destination and then activates auto-load. Panels refer to destinations by index, so they fit
 * only the list they were built from.
 */
#include "save/travelStationUISystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "devices/core/interactiveDevice.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"

// What he has found

bool travelStationUISystem::hasFoundStation(int sceneNumber, int levelManagerID) const {
    return std::ranges::any_of(foundTravelStationInfoList,
            [&](const auto& found) { return found->sceneNumberToLoad == sceneNumber && found->levelManagerIDToLoad == levelManagerID; });
}

// The search first keeps the list free of duplicates, and true comes back only at a first visit,
// on which the announcement depends.
bool travelStationUISystem::addFoundStation(int sceneNumber, int levelManagerID) {
    if (hasFoundStation(sceneNumber, levelManagerID)) return false;
    foundTravelStationInfoList.push_back(std::make_shared<foundTravelStationInfo>(sceneNumber, levelManagerID));
    return true;
}

void travelStationUISystem::setCurrentTravelStationSystem(ref<travelStationSystem> station, bool isAtStation) {
    currentTravelStationSystem = station;
    if (!station) return currentTravelStationInfoList.clear();
    // The list is copied but its entries are shared with the station, so a zoneFound set below
    // stays with the station, too.
    currentTravelStationInfoList = station->getTravelStationInfoList();
    // Recorded before the loop, so that the station's own entry already counts as found there.
    // With isAtStation false, nothing is recorded.
    const bool isNew = isAtStation && addFoundStation(station->sceneNumberToLoad, station->levelManagerIDToLoad);
    if (isNew) logInformation("new station");
    const bool isUnlocked = station->allStationsUnlocked || allStationsUnlocked;
    for (const auto& entry : currentTravelStationInfoList) {
        entry->zoneFound = entry->zoneFound || isUnlocked || hasFoundStation(entry->sceneNumberToLoad, entry->levelManagerIDToLoad);
        const bool isThisOne =
                entry->sceneNumberToLoad == station->sceneNumberToLoad && entry->levelManagerIDToLoad == station->levelManagerIDToLoad;
        if (isNew && !isUnlocked && isThisOne) showTravelStationFound(entry->Name);
    }
}

routine travelStationUISystem::announce(std::string name) {
    ::writeText(travelStationFoundPanelText, name + " " + travelStationFoundExtraMessage);
    setActiveIfPresent(travelStationFoundPanel, true);
    co_await seconds(showTraveStationPanelDuration);
    setActiveIfPresent(travelStationFoundPanel, false);
}

// The menu

void travelStationUISystem::openOrCloseTravelStationMenu(bool state) {
    if (state == menuOpened) return;
    menuOpened = state;
    if (pauseManager)
        pauseManager->openOrCloseIngameMenu("Travel Station System", state, travelStationMenu ? &travelStationMenu->transform : nullptr,
                useBlurUIPanel, true, false);
    else setActiveIfPresent(travelStationMenu, state);
    if (!state) return;
    setTravelStationInfoList();
    if (travelStationPanelInfoList.empty()) return;
    // With panels for scenes 1, 2, 2 and 3 and a station in scene 2, the third panel is chosen;
    // with none in its scene, the first stays.
    auto preselected = travelStationPanelInfoList.front();  // the last one in this scene, if there is any
    if (const auto station = currentTravelStationSystem)
        for (const auto& panel : travelStationPanelInfoList)
            if (currentTravelStationInfoList[panel->travelStationInfoIndex]->sceneNumberToLoad == station->sceneNumberToLoad)
                preselected = panel;
    checkPressedButton(preselected->panelSceneObject);
}

void travelStationUISystem::setTravelStationInfoList() {
    for (const auto& panel : travelStationPanelInfoList) world().destroy(panel->panelSceneObject);
    travelStationPanelInfoList.clear();
    currentTravelStationPanelInfo = nullptr;
    // Without a station or destinations, the first station in the world supplies the list; false,
    // since he need not be standing at it.
    if (!currentTravelStationSystem || currentTravelStationInfoList.empty())
        if (const auto first = world().first<travelStationSystem>()) setCurrentTravelStationSystem(first, false);
    setActiveIfPresent(travelStationPanelTemplate, false);
    for (std::size_t i = 0; i < currentTravelStationInfoList.size(); ++i) {
        if (!currentTravelStationInfoList[i]->zoneFound || !travelStationPanelParent) continue;
        const ref<sceneObject> panelObject = copyTemplate(travelStationPanelTemplate, &travelStationPanelParent->object());
        const auto parts = panelObject ? panelObject->get<travelStationPanel>() : nullptr;
        const auto panel =
                parts && parts->mainTravelStationPanelInfo ? parts->mainTravelStationPanelInfo : std::make_shared<travelStationPanelInfo>();
        panel->panelSceneObject = panelObject;
        // The index counts skipped destinations, too: if only the first and third are found, the
        // two panels get 0 and 2.
        panel->travelStationInfoIndex = static_cast<int>(i);
        ::writeText(panel->panelText, currentTravelStationInfoList[i]->Name);
        travelStationPanelInfoList.push_back(panel);
    }
}

void travelStationUISystem::checkPressedButton(ref<sceneObject> panel) {
    if (currentTravelStationPanelInfo) setActiveIfPresent(currentTravelStationPanelInfo->pressedPanelIcon, false);
    for (const auto& entry : travelStationPanelInfoList) {
        // A null panel must match nothing, not even an entry whose copy could not be made.
        if (!panel || !(entry->panelSceneObject == panel)) continue;
        setActiveIfPresent(entry->pressedPanelIcon, true);
        currentTravelStationPanelInfo = entry;
    }
}

void travelStationUISystem::confirmTravelToStationSelected() {
    const auto panel = currentTravelStationPanelInfo;
    // A station set since the panels were built may have a shorter list, hence the bound.
    if (!panel || panel->travelStationInfoIndex >= static_cast<int>(currentTravelStationInfoList.size())) return;
    const auto destination = currentTravelStationInfoList[panel->travelStationInfoIndex];
    const auto station = currentTravelStationSystem;
    if (station && destination->sceneNumberToLoad == station->sceneNumberToLoad
            && destination->levelManagerIDToLoad == station->levelManagerIDToLoad)
        return logInformation("trying to travel to this station system"), eventIfAlreadyThere();
    // Auto-load is activated only if the checkpoint call reports success; without a save system,
    // nothing happens.
    if (mainSaveGameSystem
            && mainSaveGameSystem->saveGameCheckpoint(nullptr, destination->levelManagerIDToLoad, destination->sceneNumberToLoad, true,
                    true))
        mainSaveGameSystem->activateAutoLoad();
}

void travelStationUISystem::openOrCloseTravelStationMenuFromTouch() {
    openOrCloseTravelStationMenu(!menuOpened);
    if (pauseManager) pauseManager->setIngameMenuOpenedState("Travel Station System", menuOpened, true);
}

void travelStationUISystem::checkOpenOrCloseTravelStationMenuByButton() {
    if (!pauseManager || !pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()) oopenOrCloseTravelStationMenuByButton();
}

/// At a station, leaving it closes the menu.
void travelStationUISystem::oopenOrCloseTravelStationMenuByButton() {
    const auto station = currentTravelStationSystem;
    // If he leaves the station's device, its flag follows the menu and the toggle below is
    // skipped.
    if (station && playerControllerManager && tryLeaveDevice(&station->object(), &playerControllerManager->object()))
        return station->setUsingTravelStationSystemState(menuOpened);
    // While he uses a device, the menu can be closed from here but not opened.
    if (!playerControllerManager || !playerControllerManager->usingDevice || menuOpened) openOrCloseTravelStationMenuFromTouch();
}

void travelStationUISystem::switchedOff() {
    setActiveIfPresent(travelStationFoundPanel, false);
    if (!menuOpened || world().isClearing()) return;
    oopenOrCloseTravelStationMenuByButton();
    // The call above skips its own toggle when he leaves the device, so this makes sure that the
    // menu is closed; if it already is, nothing happens.
    openOrCloseTravelStationMenu(false);
}
