/*
 * Holds a scene's plan as nested lists, where a building, a floor and a room are named by their
 * indexes. The scene tree mirrors these lists, and a room's mapTileBuilder stores its own three
 * indexes, so removing a room, floor or building is followed by renumbering the rooms that stay.
 * Players' maps sit in mapSystemList, through which forEachMap reaches them. Zones copied from
 * templates are linked back to the creator: floor and building zones through an event, zones for
 * moving things through buildingAndFloorObjectInfoSystem. The layout tools test the records from
 * building() and floor() for null before using them.
 */
#pragma once
#include "platform/scene/component.h"
#include "world/map/mapSystem.h"

class mapTileBuilder;
class material;

/// The plan of a scene: buildings, their floors, and the rooms of each floor. It knows all things on the map and tells the
/// maps of all players, also of those who come later. Tools for laying out the plan stand in mapCreatorLayout.cpp.
class mapCreator : public component {
public:
    // mapPartsList and mapTileBuilderList run parallel: entry i of both belongs to the same room,
    // and a room without a builder has a null in the second. Whatever adds or drops an entry in
    // one must do the same in the other.
    struct floorInfo {
        std::string Name;
        // Not the index in buildingFloorsList. addNewFloor makes the two equal, but removeFloor
        // moves later floors down without changing their numbers: take out index 0 of three new
        // floors, and the floor now at index 0 has number 1.
        int floorNumber = 0;
        ref<sceneObject> floor;    ///< With its rooms; active while some player's map shows it.
        bool floorEnabled = true;  ///< Otherwise its rooms begin unknown.
        // currentFloorParent holds the zones in triggerToChangeFloorList. It hangs under the
        // building's buildingMapParent and must stay out of the floor object, because
        // GetAllFloorParts counts each child there as a room.
        ref<transform> currentFloorParent, mapPart3dMeshesParent;
        std::vector<ref<sceneObject>> triggerToChangeFloorList;
        std::vector<ref<sceneObject>> mapPartsList;
        std::vector<ref<mapTileBuilder>> mapTileBuilderList;  ///< Of the same rooms.
    };

    // buildingMapParent is the root in the scene: the layout tools create the floors' parent, the
    // zones' parents and the camera position below it, so destroying it takes them along.
    struct buildingInfo {
        std::string Name;
        ref<transform> buildingMapParent, buildingFloorsParent;
        std::vector<shared<floorInfo>> buildingFloorsList;
        std::vector<ref<sceneObject>> triggerToChangeBuildingList;
        ref<transform> triggerToChangeBuildingParent;
        bool useCameraPositionOnMapMenu = false;
        ref<transform> cameraPositionOnMapMenu;
        bool useCameraOffset = true, isCurrentMap = false, isInterior = false, buildingMapEnabled = true;
        // One list for the zones of all floors of this building, which is why they are removed by
        // building and zone index, without a floor.
        std::vector<ref<sceneObject>> triggerForDynamicObjectsList;
        ref<transform> triggerToChangeDynamicObjectsParent;
    };

    struct mapSystemInfo {
        std::string Name;
        ref<sceneObject> playerSceneObject;
        ref<mapSystem> mainMapSystem;
    };

    // Positions here are the building indexes used elsewhere, also those stored in each room's
    // builder. After an erase or a reorder, getAllBuildings must run to bring the builders up to
    // date.
    std::vector<shared<buildingInfo>> buildingList;  ///< Found below it, where data leaves them out.
    layerMask layerToPlaceElements;
    bool useRaycastToPlaceElements = false;
    // Zero means that new zones keep the size of their template; otherwise it becomes their local
    // scale.
    vector3 mapPartEnabledTriggerScale;
    ref<material> floorMaterial;
    // A zone tool whose template is not set adds no zone.
    ref<sceneObject> triggerToChangeBuildingTemplate, triggerToChangeFloorTemplate, triggerToChangeDynamicObjectTemplate;
    std::string mapLayer = "Map";
    bool generate3dMeshesActive = false, generateFull3dMapMeshes = false;
    ref<material> mapPart3dMeshMaterial;
    color mapPart3dMaterialColor;
    vector3 mapPart3dOffset;
    float mapPart3dHeight = 1;
    // forEachMap walks this list, while the icon type tools walk mapSystemInfoList; a map that is
    // in just one of them is reached by just one of the two.
    std::vector<ref<mapSystem>> mapSystemList;
    std::vector<shared<mapSystemInfo>> mapSystemInfoList;
    std::vector<shared<mapIconType>> mapIconTypes;
    bool floorsConfiguredByTriggers = false, generate3dMapPartMesh = false;
    int lastMapObjectInformationIDAssigned = 1;
    ref<sceneObject> currentPlayerDetected, currentCharacterToUse;

    // Things
    void addMapObject(const mapEntry&);
    void removeMapObject(ref<sceneObject> obj, bool isPathElement);
    void enableOrDisableSingleMapIconByID(int ID, bool value);
    void changeMapObjectIconFloor(ref<sceneObject> objectToSearch, int newFloorIndex);
    void changeMapObjectIconFloorByPosition(ref<sceneObject> objectToSearch);
    void setnewBuilingAndFloorIndexToMapObject(shared<mapSystem::mapObjectInfo> mapObjectInfoToModify, int newBuildingIndex,
            int newFloorIndex);
    void enableOrDisableSingleMapIconByMapPartIndex(int mapPartBuildingIndex, int mapPartIndex, int mapPartFloorIndex, bool value);

    // Raises first, then returns: from the starting value 1 the first ID handed out is 2, and
    // after setlastMapObjectInformationIDAssignedValue(7) the next is 8.
    int getAndIncreaselastMapObjectInformationIDAssigned() { return ++lastMapObjectInformationIDAssigned; }

    void setlastMapObjectInformationIDAssignedValue(int newValue) { lastMapObjectInformationIDAssigned = newValue; }

    const std::vector<shared<mapIconType>>& getMapIconTypes() const { return mapIconTypes; }

    // Where players are
    int getBuldingIndexByName(const std::string& buildingName) const;
    void setCurrentFloorByFloorNumber(int buildingIndex, int floorNumber);
    void setCurrentFloorByFloorIndex(int buildingIndex, int floorIndex);
    void setFloorActiveState(int buildingIndex, int floorIndex, bool state);
    void setCurrentBuildingByBuildingIndex(int buildingIndex);
    void changeCurrentBuilding(int newCurrentBuildingIndex, ref<sceneObject> newCharacter);
    void enableOrDisabled2dMap(bool state, int buildingIndex);
    void enableOrDisabled3dMap(bool state, int buildingIndex);
    void set3dMapPartMeshColor(color newColor, bool setOriginalColor, int currentBuildingIndex, int currentFloorIndex,
            int currentMapPartIndex);
    void addNewPlayer(ref<mapSystem> newMapSystem, ref<sceneObject> newPlayer, bool callingFunctionOnEditor);
    void removePlayer(ref<mapSystem> mapToRemove);
    void addMapPart3dMeshToFloorParent(ref<sceneObject> mapPart3dMesh, ref<sceneObject> mapPart);
    void setCurrentMapPartIndex(int newValue);
    void setBuildingAndFloorInfoToObject(ref<sceneObject> objectToCheck, ref<transform> buildingParent, ref<transform> floorParent);

    // For the zones between floors and buildings
    void changeCurrentFloor(ref<sceneObject> currentTriggerFloor);
    void changeCurrentBuilding(ref<sceneObject> currentTriggerBuilding);

    // A setter in spite of its name: it stores the player in currentPlayerDetected and returns
    // nothing.
    void getPlayerSceneObject(ref<sceneObject> newPlayerDetected) { currentPlayerDetected = newPlayerDetected; }

    void setCurrentObjectToChangeBuildingInfo(ref<sceneObject> newCharacter) { currentCharacterToUse = newCharacter; }

    /// Before a map is drawn. Only maps see the plan, so it stays until one shows something else.
    void showPlanFor(const mapSystem& map);
    // Returns a shared record, so a caller that holds it can still use it after the entry is
    // erased from its list, as removeFloor and removeBuilding do.
    shared<buildingInfo> building(int index) const;
    shared<floorInfo> floor(int buildingIndex, int floorIndex) const;
    ref<mapTileBuilder> mapPartByIndex(int buildingIndex, int floorIndex, int partIndex) const;
    int floorIndexAt(int buildingIndex, float height) const;                  ///< The nearest one; -1: it has none.
    int partIndexAt(int buildingIndex, int floorIndex, vector3 point) const;  ///< The smallest room there; -1: none.
    /// A floor and a building are there for as long as any player's map shows them.
    void updateActiveFloors();

    // For tools: the layout
    void addNewBuilding();
    void addNewFloor(int buildingIndex);
    void addNewMapPartFromMapCreator(int buildingIndex, int floorIndex);
    void addNewMapPart(ref<transform> mapPartParent);
    void duplicateMapPart(ref<transform> mapPartParent, ref<sceneObject> mapPartToDuplicate);
    void removeMapPart(int buildingIndex, int floorIndex, int mapPartIndex);
    void removeMapPart(ref<transform> mapPartParent, ref<sceneObject> mapPartToDelete);
    void removeAllMapParts(int buildingIndex, int floorIndex);
    void GetAllFloorParts(int buildingIndex, int floorIndex);
    void getAllBuildings();
    void removeFloor(int buildingIndex, int floorIndex);
    void removeAllFloors(int buildingIndex);
    void removeBuilding(int buildingIndex);
    void removeAllBuildings();
    void renameFloor(int buildingIndex, int floorIndex);
    void renameBuilding(int index);
    void addTriggerToChangeFloor(int buildingIndex, int floorIndex);
    void removeTriggerToChangeFloor(int buildingIndex, int floorIndex, int triggerIndex);
    void removeTriggerToChangeFloorList(int buildingIndex, int floorIndex);
    void addTriggerToChangeBuilding(int buildingIndex);
    void removeTriggerToChangeBuilding(int buildingIndex, int triggerIndex);
    void removeTriggerToChangeBuildingList(int buildingIndex);
    void addTriggerToDynamicObject(int buildingIndex, int floorIndex);
    void removeTriggerToDynamicObject(int buildingIndex, int triggerIndex);
    void removeTriggerToDynamicObjectList(int buildingIndex);
    void addCameraPositionOnMapMenu(int buildingIndex);
    void enableOrDisableAllFloorParts(bool state, int buildingIndex, int floorIndex);
    void enableOrDisableFloorPart(bool state, int buildingIndex, int floorIndex, int mapPartIndex);
    void enableOrDisableBuilding(bool state, int buildingIndex);
    void enableOrDisableAllBuildings(bool state);
    void calculateAllMapTileMesh();
    void removeAllMapTileMesh();
    void generateMapPart3dMesh();
    void removeMapPart3dMesh();
    void enableOrDisableMapPart3dMesh(bool state);
    void updateMapPart3dMeshPosition();
    void setGenerate3dMapPartMeshState();
    void setGenerate3dMapPartMeshStateToFloor(bool value, int buildingIndex, int floorIndex);
    void setMapObjectInformationID();
    void updateMapObjectInformationMapSystem();
    void setMapIconTypes(int mapSystemIndex);
    void updateMapIconTypesOnMapSystem();

protected:
    void dataLoaded() override;
    void created() override;
    void start() override;

private:
    bool isRoomUndiscovered(const mapEntry&) const;

    template <class F>
    void forEachMap(F action) const {
        // Walks a copy, so an action may add or remove entries of mapSystemList without breaking
        // the loop. Null entries are skipped.
        for (const auto& map : std::vector(mapSystemList))
            if (map) action(*map);
    }

    std::vector<ref<mapSystem>> mapsOf(const ref<sceneObject>& player) const;
    // Building index first, then floor index. It lets the tools that are given a parent in the
    // scene find the matching record through floor().
    std::pair<int, int> buildingAndFloorOf(const ref<sceneObject>& floorObject) const;
    ref<sceneObject> makeZone(const ref<sceneObject>& source, const ref<transform>& parent, const std::string& name);
    std::vector<mapEntry> entries;  // of all that is on the map

    static constexpr int allFloors = -1;  // in the 3D view

    struct shownPlan {
        // The defaults name no building, as -1 is no position in buildingList, and all floors.
        int buildingIndex = -1, floorIndex = allFloors;
        // Compares both members, so {2, allFloors} and {2, 0} count as different plans although
        // the building is the same.
        bool operator==(const shownPlan&) const = default;
    };

    void setPlanShown(shownPlan which, bool state);
    shownPlan lastShownPlan;  // on the last picture of a map
};

/// On a zone that moving things cross: they are in that building, on that floor, from now on.
class buildingAndFloorObjectInfoSystem : public component {
public:
    ref<mapCreator> mapCreatorManager;
    // Filled by addTriggerToDynamicObject with the building's buildingMapParent and the transform
    // of the floor object. With the object below, they match the three parameters of
    // mapCreator::setBuildingAndFloorInfoToObject.
    ref<transform> buildingParent, floorParent;
    ref<sceneObject> currentObjectToChangeBuildingInfo;

    void setBuildingFloorInfo(ref<transform> newBuildingParent, ref<transform> newFloorParent, ref<mapCreator> newMapCreator);

    void setCurrentObjectToChangeBuildingInfo(ref<sceneObject> newObject) { currentObjectToChangeBuildingInfo = newObject; }

    void setBuildingAndFloorInfoToObject();
};
