/*
 * Declares the menu side of travelling: the list of found stations, the destinations of the
 * station at hand, and the panels that show them on the screen. These are linked by numbers rather
 * than pointers: a scene with a level manager between found stations and destinations, and an
 * index between panels and destinations. Whoever replaces the destinations must therefore rebuild
 * the panels before their indices can be relied on.
 */
#pragma once
#include "save/travelStationSystem.h"

class menuPause;
class playerController;
class saveGameSystem;
class uiText;
class usingDevicesSystem;

/// The stations that a character has found, and the menu in which he chooses where to go.
class travelStationUISystem : public component {
public:
    // make_shared fills these two by position, so swapping them would swap scene and level manager
    // in new records.
    struct foundTravelStationInfo {
        int sceneNumberToLoad = 0, levelManagerIDToLoad = 0;
    };

    /// An entry on the screen.
    struct travelStationPanelInfo {
        ref<sceneObject> panelSceneObject, pressedPanelIcon;
        ref<uiText> panelText;
        int travelStationInfoIndex = 0;  ///< Its destination's place in the station's list.
    };

    bool travelStationUIActive = true, menuOpened = false;
    bool useBlurUIPanel = false;
    bool saveCurrentTravelStationToSaveFile = true;
    // Opens all destinations, as the station's own flag of that name does; either is enough, and
    // no announcement is made then.
    bool allStationsUnlocked = false;
    // Governs only the announcement; a station is recorded as found either way.
    bool showTravelStationFoundPanel = false;
    float showTraveStationPanelDuration = 1;  ///< Seconds.
    std::string travelStationFoundExtraMessage = "Travel Station Found";
    std::vector<shared<foundTravelStationInfo>> foundTravelStationInfoList;
    ref<travelStationSystem> currentTravelStationSystem;
    bool useEventIfSystemDisabled = false;
    event<> eventIfSystemDisabled;
    event<> eventIfAlreadyThere;  ///< He wants to travel to where he is.
    ref<sceneObject> travelStationMenu, travelStationPanelTemplate;
    ref<transform> travelStationPanelParent;
    ref<sceneObject> travelStationFoundPanel;
    ref<uiText> travelStationFoundPanelText;
    // Shows and hides the menu if set; without it, the menu object is switched directly.
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<saveGameSystem> mainSaveGameSystem;
    ref<usingDevicesSystem> usingDevicesManager;
    std::vector<shared<travelStationSystem::travelStationInfo>> currentTravelStationInfoList;
    std::vector<shared<travelStationPanelInfo>> travelStationPanelInfoList;
    // Null after each rebuild until a panel is selected; confirming does nothing then.
    shared<travelStationPanelInfo> currentTravelStationPanelInfo;

    void setCurrentTravelStationSystem(ref<travelStationSystem> station, bool isAtStation);
    bool addFoundStation(int sceneNumber, int levelManagerID);  ///< False: he knows it.
    void openOrCloseTravelStationMenu(bool state);
    void openOrCloseTravelStationMenuFromTouch();
    void checkOpenOrCloseTravelStationMenuByButton();
    void oopenOrCloseTravelStationMenuByButton();
    void checkPressedButton(ref<sceneObject> panel);
    void confirmTravelToStationSelected();
    void setTravelStationInfoList();

    void showTravelStationFound(const std::string& name) {
        if (showTravelStationFoundPanel) showTravelStationRoutine = announce(name);
    }

    void initializeTravelStationValues() { checkEventOnSystemDisabled(); }

    void checkEventOnSystemDisabled() {
        if (!travelStationUIActive && useEventIfSystemDisabled) eventIfSystemDisabled();
    }

protected:
    void switchedOff() override;

private:
    bool hasFoundStation(int sceneNumber, int levelManagerID) const;
    routine announce(std::string name);
    routineSlot showTravelStationRoutine;
};

/// On an entry's template: its parts.
class travelStationPanel : public component {
public:
    shared<travelStationUISystem::travelStationPanelInfo> mainTravelStationPanelInfo;
};
