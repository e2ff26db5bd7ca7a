#pragma once
#include "platform/scene/component.h"

class playerComponentsManager;
class travelStationUISystem;

/// A station from which one travels to others, also in other scenes. Its address is a scene and the number of the level
/// manager beside it; one can go where one has been.
class travelStationSystem : public component {
public:
    /// Where one can go from here.
    struct travelStationInfo {
        std::string Name;
        int sceneNumberToLoad = 0, levelManagerIDToLoad = 0;
        bool zoneFound = false;
    };

    int sceneNumberToLoad = 0, levelManagerIDToLoad = 0;  ///< Its own address.
    bool allStationsUnlocked = false;                     ///< From here one can go everywhere.
    std::vector<shared<travelStationInfo>> travelStationInfoList;
    bool usingTravelStation = false;
    ref<sceneObject> currentPlayer;
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<travelStationUISystem> currentTravelStationUISystem;

    void setCurrentPlayer(ref<sceneObject> player);
    void activateTravelStation();  ///< With each use.

    void setUsingTravelStationSystemState(bool state) { usingTravelStation = state; }

    const std::vector<shared<travelStationInfo>>& getTravelStationInfoList() const { return travelStationInfoList; }

protected:
    void switchedOff() override;

private:
    void setMenuOpen(bool state);
};
