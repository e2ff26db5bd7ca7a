#include "world/map/mapObjectInformation.h"
#include "blocks/fill.h"
#include "core/MVX_Utils.h"
#include "platform/scene/rules.h"
#include "world/map/mapCreator.h"
#include "world/map/mapTileBuilder.h"
#include "world/map/objectiveMark.h"
#include "world/map/screenObjectivesSystem.h"

/// Its kind of marker on the players' screens; none: it has no marker.
static std::string markerOf(const mapObjectInformation& its) { return its.disableWhenPlayerHasReached ? its.typeName : its.useCustomValues ? its.objectiveIconName : ""; }
static bool isUnmarked(const mapObjectInformation& its) {
    const auto screens = markerOf(its).empty() ? nullptr : checkedScene::find<screenObjectivesSystem>();
    return screens && std::ranges::none_of(screens->objectiveIconList, [&](const auto& kind) { return kind->name == markerOf(its); });
}
static const faults marks[] = {
    {[](const mapObjectInformation& its) { return its.activateAtStart && its.typeName.empty(); }, "it is on no map: say its typeName, or \"activateAtStart\": false if somebody else puts it there"},
    {isUnmarked, "nobody sees a marker: the screenObjectivesSystem has none of this kind in its objectiveIconList"},
};

// Who it must tell

void mapObjectInformation::know() { if (!std::exchange(mapObjectAssigned, true) && !mapObject) mapObject = &object(); }
void mapObjectInformation::checkGetMapManager() { fillFromScene(mapManager); }
void mapObjectInformation::checkGetMapCreatorManager() { fillFromScene(mapCreatorManager); }
void mapObjectInformation::getCurrentMapManager() { mapManager = world().first<mapSystem>(); }
void mapObjectInformation::getScreenObjectivesManager() { if (!screenObjectivesManager) screenObjectivesManager = MVX_Utils::mainManager<screenObjectivesSystem>(mainScreenObjectivesManagerName); }

/// Each has a number of its own, copies too: a hidden room hides by it.
void mapObjectInformation::created() {
    checkGetMapCreatorManager();
    if (mapCreatorManager) ID = mapCreatorManager->getAndIncreaselastMapObjectInformationIDAssigned();
}
void mapObjectInformation::start() {
    know();
    if (activateAtStart) createMapIconInfo();
    run(checkIfBelongToMapPartRoutine());
}

// On the map and on the screens

/// A goal lies in no room, and on the floor that its data says.
void mapObjectInformation::tellMap(const std::string& type, bool asGoal) {
    if (!mapCreatorManager) return;
    const bool byHeight = calculateFloorAtStart && !asGoal;
    if (byHeight && mapObject) floorIndex = std::max(mapCreatorManager->floorAt(buildingIndex, mapObject->transform.position().y), 0);
    mapCreatorManager->addMapObject({.obj = mapObject, .type = type, .buildingIndex = buildingIndex, .mapPartIndex = asGoal ? -1 : mapPartIndex, .ID = asGoal ? -1 : ID,
        .visibleInAllBuildings = visibleInAllBuildings, .visibleInAllFloors = visibleInAllFloors, .calculateFloorAtStart = byHeight, .offset = offset,
        .extraIconSizeOnMap = extraIconSizeOnMap, .followCameraRotation = followCameraRotation,
        .setCustomCompassSettings = setCustomCompassSettings, .useCompassIcon = useCompassIcon, .compassIconTemplate = compassIconTemplate, .verticalOffset = verticalOffset});
    mapObjectRemoved = false;
}
/// What both kinds of settings say of a mark on the screen.
template <class T> static objectiveMark markAsSet(const T& from, const ref<sceneObject>& thing, const std::string& kind) {
    objectiveMark its;
    its.obj = thing;
    its.objectiveIconName = kind;
    its.iconOffset = from.objectiveOffset;
    its.useCloseDistance = from.useCloseDistance;
    its.radiusDistance = from.triggerRadius;
    its.showOffScreen = from.showOffScreenIcon;
    its.showDistanceInfo = from.showDistance;
    its.showDistanceOffScreenInfo = from.showDistanceOffScreen;
    its.useCustomObjectiveColor = from.useCustomObjectiveColor;
    its.objectiveColor = from.objectiveColor;
    its.removeCustomObjectiveColor = from.removeCustomObjectiveColor;
    return its;
}
void mapObjectInformation::mark(const std::string& kind) {
    getScreenObjectivesManager();
    if (!screenObjectivesManager) return;
    screenObjectivesManager->addElementToScreenObjectiveList(markAsSet(*this, mapObject, kind));
    mapObjectRemoved = false;
}
void mapObjectInformation::createMapIconInfo() {
    know();
    if (!belongToMapPart) mapPartIndex = -1;
    if (typeName.empty()) return logWarning("WARNING: map object information not properly configured in object " + (mapObject ? mapObject->name : object().name), this);
    checkGetMapCreatorManager();
    if (disableWhenPlayerHasReached) {
        if (showMapWindowIcon) tellMap(typeName, true);
        return mark(typeName);
    }
    tellMap(typeAnnounced.empty() ? typeName : typeAnnounced, false);
    if (useCustomValues) mark(objectiveIconName);
}
void mapObjectInformation::addMapObject(const std::string& mapIconType) {
    know();
    typeAnnounced = mapIconType;
    if (!belongToMapPart) mapPartIndex = -1;
    tellMap(mapIconType, false);
}
/// It makes no manager for that: its scene may be closing.
void mapObjectInformation::takeOff(void (screenObjectivesSystem::*how)(ref<sceneObject>)) {
    mapObjectRemoved = true;
    if (!screenObjectivesManager) screenObjectivesManager = world().first<screenObjectivesSystem>();
    if (screenObjectivesManager) ((*screenObjectivesManager).*how)(mapObject);
    if (mapCreatorManager) mapCreatorManager->removeMapObject(mapObject, false);
}
void mapObjectInformation::removeMapObject() {
    know();
    takeOff(&screenObjectivesSystem::removeSceneObjectFromList);
}
void mapObjectInformation::leaveMap() {
    know();
    const bool goesForGood = std::exchange(removeComponentWhenObjectiveReached, false);
    takeOff(&screenObjectivesSystem::takeSceneObjectAway);
    removeComponentWhenObjectiveReached = goesForGood;
}
void mapObjectInformation::removedFromScene() { if (!mapObjectRemoved && !world().isClosing()) takeOff(&screenObjectivesSystem::removeSceneObjectFromList); }

void mapObjectInformation::setPathElementInfo(bool showOffScreenIconInfo, bool showMapWindowIconInfo, bool showDistanceInfo) {
    typeName = "Path Element";
    showOffScreenIcon = showOffScreenIconInfo;
    showMapWindowIcon = showMapWindowIconInfo;
    showDistance = showDistanceInfo;
}
void mapObjectInformation::setCustomValues(const addMapObjectInformation& from) {
    useCustomValues = true;
    visibleInAllBuildings = from.visibleInAllBuildings;
    visibleInAllFloors = from.visibleInAllFloors;
    calculateFloorAtStart = from.calculateFloorAtStart;
    useCloseDistance = from.useCloseDistance;
    triggerRadius = from.triggerRadius;
    showOffScreenIcon = from.showOffScreenIcon;
    showMapWindowIcon = from.showMapWindowIcon;
    showDistance = from.showDistance;
    showDistanceOffScreen = from.showDistanceOffScreen;
    objectiveIconName = from.objectiveIconName;
    useCustomObjectiveColor = from.useCustomObjectiveColor;
    objectiveColor = from.objectiveColor;
    removeCustomObjectiveColor = from.removeCustomObjectiveColor;
}

// Where it is

void mapObjectInformation::changeMapObjectIconFloor(int newFloorIndex) { if (mapCreatorManager) mapCreatorManager->changeMapObjectIconFloor(mapObject, newFloorIndex); }
void mapObjectInformation::changeMapObjectIconFloorByPosition() { if (mapCreatorManager) mapCreatorManager->changeMapObjectIconFloorByPosition(mapObject); }
void mapObjectInformation::enableSingleMapIconByID() { if (mapCreatorManager) mapCreatorManager->enableOrDisableSingleMapIconByID(ID, true); }
void mapObjectInformation::checkEventOnChangeFloor(int currentBuildingIndex, int currentFloorIndex) {
    if (!useEventsOnChangeFloor) return;
    const bool isHere = currentBuildingIndex == buildingIndex && currentFloorIndex == floorIndex;
    if (isHere && useEventOnEnabledFloor) evenOnEnabledFloor();
    if (!isHere && useEventOnDisabledFloor) evenOnDisabledFloor();
}
void mapObjectInformation::setNewBuildingAndFloorIndex(int newBuildingIndex, int newFloorIndex) {
    if (!canChangeBuildingAndFloor) return;
    buildingIndex = newBuildingIndex;
    floorIndex = newFloorIndex;
    if (mapCreatorManager) mapCreatorManager->setnewBuilingAndFloorIndexToMapObject(currentMapObjectInfo, newBuildingIndex, newFloorIndex);
}
routine mapObjectInformation::checkIfBelongToMapPartRoutine() {
    co_await seconds(0.01);
    checkIfBelongToMapPart();
}
void mapObjectInformation::checkIfBelongToMapPart() {
    checkGetMapCreatorManager();
    if (!belongToMapPart || !mapCreatorManager) return;
    const auto room = mapCreatorManager->part(buildingIndex, floorIndex, mapPartIndex);
    if (!room) return logWarning("WARNING: map object information not properly configured in object " + object().name, this);
    if (!room->mapPartEnabled) mapCreatorManager->enableOrDisableSingleMapIconByID(ID, false);
}

// Lists that tools show

void mapObjectInformation::getMapObjectInformation() {
    getBuildingList();
    getFloorList();
    getMapIconTypeList();
}
void mapObjectInformation::getIconTypeIndexByName(const std::string& iconTypeName) {
    checkGetMapManager();
    const int index = mapManager ? mapManager->getIconTypeIndexByName(iconTypeName) : -1;
    if (index < 0) return;
    typeIndex = index;
    typeName = iconTypeName;
}
void mapObjectInformation::getMapIconTypeList() {
    checkGetMapManager();
    typeNameList.clear();
    if (mapManager) for (const auto& type : mapManager->mapIconTypes) typeNameList.push_back(type->typeName);
}
void mapObjectInformation::getBuildingList() {
    checkGetMapManager();
    checkGetMapCreatorManager();
    if (!mapManager) return;
    if (mapManager->buildingList.empty())
        return logInformation("Not buildings were found. To use the map object information component, first add and configure different floors in the map creator component. Check the documentation of the Map System for a better explanation");
    buildingList.clear();
    for (const auto& its : mapManager->buildingList) buildingList.push_back(its->Name);
}
void mapObjectInformation::getFloorList() {
    if (!mapManager || !mapCreatorManager) return;
    if (mapManager->buildingList.empty())
        return logInformation("Not floors were found. To use the map object information component, first add and configure different floors in the map creator component. Check the documentation of the Map System for a better explanation");
    const auto its = mapCreatorManager->building(buildingIndex);
    if (!its || its->buildingFloorsList.empty()) return;
    floorList.clear();
    for (const auto& level : its->buildingFloorsList) floorList.push_back(level->floor ? level->floor->name : "");
    if (belongToMapPart) getMapPartList();
}
void mapObjectInformation::getMapPartList() {
    if (!mapCreatorManager || buildingIndex < 0 || floorIndex < 0) return;
    mapPartList.clear();
    const auto level = mapCreatorManager->floor(buildingIndex, floorIndex);
    if (!level) floorIndex = 0;
    else for (const auto& room : level->mapPartsList) mapPartList.push_back(room ? room->name : "");
}
void mapObjectInformation::checkIfMapObjectInformationFound() {
    if (!mapManager) return;
    if (mapManager->buildingList.empty()) return buildingList.clear();
    if (buildingIndex >= static_cast<int>(mapManager->buildingList.size())) {
        buildingIndex = 0;
        floorList.clear();
        floorIndex = -1;
    } else if (floorIndex >= static_cast<int>(floorList.size())) floorIndex = 0;
}

// Put there while the game runs

void addMapObjectInformation::findMarkers() { if (!mainscreenObjectivesSystem) mainscreenObjectivesSystem = MVX_Utils::mainManager<screenObjectivesSystem>(mainManagerName); }
void addMapObjectInformation::activateMapObject() {
    if (addMapIcon) {
        fillFromScene(mapCreatorManager);
        if (!mapCreatorManager) return logWarning("Warning: there is no map system configured, so the object " + object().name + " won't use a new map object icon", this);
        if (!mapObjectInformationManager) mapObjectInformationManager = object().getOrAdd<mapObjectInformation>();
        mapObjectInformation& its = *mapObjectInformationManager;
        its.mapObjectName = mapObjectName;
        if (addIconOnScreen) its.setCustomValues(*this);
        else its.visibleInAllBuildings = visibleInAllBuildings, its.visibleInAllFloors = visibleInAllFloors, its.calculateFloorAtStart = calculateFloorAtStart;
        if (setFloorNumber) its.floorIndex = floorNumber, its.buildingIndex = buildingIndex;
        its.getMapObjectInformation();
        its.typeName = mapObjectTypeName;
        its.getIconTypeIndexByName(mapObjectTypeName);
        its.description = description;
    } else if (addIconOnScreen) {
        findMarkers();
        if (!mainscreenObjectivesSystem) return;
        mainscreenObjectivesSystem->addElementToScreenObjectiveList(markAsSet(*this, &object(), objectiveIconName));
    }
}
void addMapObjectInformation::removeMapObject() {
    findMarkers();
    if (mainscreenObjectivesSystem) mainscreenObjectivesSystem->removeSceneObjectFromList(&object());
}
