#pragma once
#include "platform/scene/component.h"
#include "world/map/mapSystem.h"

class addMapObjectInformation;
class mapCreator;
class screenObjectivesSystem;

/// Puts its object on the map, and marks it on the screens of players: a door, a chest, a foe, the goal of a mission.
class mapObjectInformation : public component {
public:
    std::string mapObjectName;  ///< Empty: that of its object.
    std::string description;
    ref<sceneObject> mapObject;  ///< Its own, unless another is set.
    bool showOffScreenIcon = true, showMapWindowIcon = true, showDistance = true, showDistanceOffScreen = false;
    bool isActivate = true;
    bool visibleInAllBuildings = false, visibleInAllFloors = false;
    bool calculateFloorAtStart = false;  ///< By its height.
    bool useCloseDistance = true;
    float triggerRadius = 5;  ///< Whoever is that near has reached it; below 0: as the kind of marker says.
    int typeIndex = 0;
    std::string typeName;  ///< Of the icon.
    int floorIndex = 0, buildingIndex = 0;
    float extraIconSizeOnMap = 0;
    bool followCameraRotation = false;
    vector3 offset;
    ref<mapSystem> mapManager;
    bool useCustomObjectiveColor = false;
    color objectiveColor = color::clear;              ///< The thing has it while it is marked, if that kind of marker tints at all.
    bool removeCustomObjectiveColor = false;          ///< A marker leaves its colours alone.
    float objectiveOffset = 0;                        ///< So many metres above it stands its marker.
    bool removeComponentWhenObjectiveReached = true;  ///< There is no second time.
    bool disableWhenPlayerHasReached = false;         ///< A goal: its marker goes when somebody is there.
    bool belongToMapPart = false;                     ///< Hidden until its room is known.
    int mapPartIndex = 0;
    ref<mapCreator> mapCreatorManager;
    bool useCustomValues = false;
    int ID = 0;
    bool callEventWhenPointReached = false;
    event<> pointReachedEvent;
    bool useEventsOnChangeFloor = false, useEventOnEnabledFloor = false, useEventOnDisabledFloor = false;
    onlyWith(useEventsOnChangeFloor) event<> evenOnEnabledFloor, evenOnDisabledFloor;
    bool canChangeBuildingAndFloor = false, activateAtStart = true;
    onlyWith(useCustomValues) std::string objectiveIconName;  ///< The kind of marker.
    shared<mapSystem::mapObjectInfo> currentMapObjectInfo;
    bool setCustomCompassSettings = false, useCompassIcon = false;
    ref<sceneObject> compassIconTemplate;
    float verticalOffset = 0;
    bool mapObjectAssigned = false;
    std::string mainScreenObjectivesManagerName = "Screen Objectives Manager";
    ref<screenObjectivesSystem> screenObjectivesManager;
    bool mapObjectRemoved = false;
    std::vector<std::string> typeNameList, floorList, buildingList, mapPartList;  ///< For tools.

    void createMapIconInfo();
    void addMapObject(const std::string& mapIconType);
    void removeMapObject();
    void leaveMap();  ///< Taken off by a mission: nobody has reached it, and it may come again.
    void setPathElementInfo(bool showOffScreenIconInfo, bool showMapWindowIconInfo, bool showDistanceInfo);
    void setCustomValues(const addMapObjectInformation&);
    void changeMapObjectIconFloor(int newFloorIndex);
    void changeMapObjectIconFloorByPosition();
    void enableSingleMapIconByID();

    void assignID(int newID) { ID = newID; }

    void checkPointReachedEvent() {
        if (callEventWhenPointReached) pointReachedEvent();
    }

    void checkEventOnChangeFloor(int currentBuildingIndex, int currentFloorIndex);

    void setCurrentMapObjectInfo(shared<mapSystem::mapObjectInfo> newMapObjectInfo) {
        if (canChangeBuildingAndFloor) currentMapObjectInfo = newMapObjectInfo;
    }

    void setNewBuildingAndFloorIndex(int newBuildingIndex, int newFloorIndex);

    void setNewBuildingAndFloorIndexByInspector() { setNewBuildingAndFloorIndex(buildingIndex, floorIndex); }

    void setNewBuildingIndex(int newBuildingIndex) { buildingIndex = newBuildingIndex; }

    void setNewFloorIndex(int newFloorIndex) { floorIndex = newFloorIndex; }

    int getBuildingIndex() const { return buildingIndex; }

    int getFloorIndex() const { return floorIndex; }

    bool removeComponentWhenObjectiveReachedEnabled() const { return removeComponentWhenObjectiveReached; }

    void setMapObjectName(const std::string& newName) { mapObjectName = newName; }

    std::string getMapObjectName() const { return mapObjectName.empty() ? object().name : mapObjectName; }

    void checkIfBelongToMapPart();

    // Looked up
    void getIconTypeIndexByName(const std::string& iconTypeName);
    void getMapObjectInformation();
    void getBuildingList();
    void getFloorList();
    void getMapPartList();
    void getMapIconTypeList();
    void getCurrentMapManager();
    void checkIfMapObjectInformationFound();
    void checkGetMapManager();
    void checkGetMapCreatorManager();
    void getScreenObjectivesManager();

protected:
    void created() override;
    void start() override;
    void removedFromScene() override;

private:
    void assignMapObject();
    void addToMap(const std::string& type, bool isObjective);
    void addScreenMarker(const std::string& markerKind);
    void removeEverywhere(void (screenObjectivesSystem::*removeMarker)(ref<sceneObject>));
    routine checkIfBelongToMapPartRoutine();
    std::string requestedIconType;  // before its start somebody may have given it another
};

/// Puts an object on the map while the game runs.
class addMapObjectInformation : public component {
public:
    bool activateAtStart = false, activateOnEnable = false, addMapIcon = false;
    std::string mapObjectName, mapObjectTypeName, description;
    bool visibleInAllBuildings = false, visibleInAllFloors = false, calculateFloorAtStart = false, setFloorNumber = false;
    int buildingIndex = 0, floorNumber = 0;
    bool addIconOnScreen = false;
    float triggerRadius = 0;
    bool showOffScreenIcon = false, useCloseDistance = false, showMapWindowIcon = false, showDistance = false,
         showDistanceOffScreen = false;
    std::string objectiveIconName;
    float objectiveOffset = 0;
    bool useCustomObjectiveColor = false;
    color objectiveColor = color::clear;
    bool removeCustomObjectiveColor = false;
    std::string mainManagerName = "Screen Objectives Manager";
    ref<mapObjectInformation> mapObjectInformationManager;
    ref<mapCreator> mapCreatorManager;
    ref<screenObjectivesSystem> mainscreenObjectivesSystem;

    void activateMapObject();
    void removeMapObject();

protected:
    void switchedOn() override {
        if (activateOnEnable) activateMapObject();
    }

    void start() override {
        if (activateAtStart) activateMapObject();
    }

private:
    void findScreenObjectivesSystem();
};
