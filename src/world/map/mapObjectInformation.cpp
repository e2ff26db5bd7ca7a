/*
 * Places an object on the map and marks it on the players' screens, and takes it off both again.
 * Settings gather in mapObjectInformation, which start(), or a direct call, turns into a map icon
 * through mapCreator and a marker through screenObjectivesSystem. The flag mapObjectRemoved ties
 * the two halves together: adding clears it, removing sets it, and leaving the scene looks at it.
 * addMapObjectInformation works at run time: it either fills in such a component or, with no map
 * icon wanted, asks for a screen marker directly. The list functions further down fill names for
 * tools and rely on managers that were found earlier.
 */
#include "world/map/mapObjectInformation.h"
#include "blocks/assignMissing.h"
#include "core/MVX_Utils.h"
#include "platform/scene/rules.h"
#include "world/map/mapCreator.h"
#include "world/map/mapTileBuilder.h"
#include "world/map/objectiveMark.h"
#include "world/map/screenObjectivesSystem.h"

/// Its kind of marker on the players' screens; none: it has no marker.
static std::string markerKindOf(const mapObjectInformation& information) {
    // A goal wins over custom values, in the same order as in createMapIconInfo(). With both
    // switches on, typeName "Objective" and objectiveIconName "Beacon", the kind is "Objective".
    return information.disableWhenPlayerHasReached ? information.typeName
            : information.useCustomValues          ? information.objectiveIconName
                                                   : "";
}

static bool hasUnknownMarker(const mapObjectInformation& information) {
    // With no kind there is nothing to look up, and with no screenObjectivesSystem in the scene
    // nothing is reported, as addScreenMarker() can still create one.
    const auto screens = markerKindOf(information).empty() ? nullptr : checkedScene::find<screenObjectivesSystem>();
    return screens
            && std::ranges::none_of(screens->objectiveIconList, [&](const auto& kind) { return kind->name == markerKindOf(information); });
}

// The first rule matches createMapIconInfo(), which gives up on an empty typeName. Switching
// activateAtStart off lifts it, because then start() doesn't ask for an icon.
static const faults marks[] = {
        {[](const mapObjectInformation& information) { return information.activateAtStart && information.typeName.empty(); },
                "it is on no map: say its typeName, or \"activateAtStart\": false if somebody else puts it there"},
        {hasUnknownMarker, "nobody sees a marker: the screenObjectivesSystem has none of this kind in its objectiveIconList"},
};

// Its managers

void mapObjectInformation::assignMapObject() {
    // Only the first call can fill mapObject, and only if nobody has set it by then. The flag goes
    // up either way, so a mapObject that becomes null later isn't replaced by the component's own
    // object.
    if (!std::exchange(mapObjectAssigned, true) && !mapObject) mapObject = &object();
}

void mapObjectInformation::checkGetMapManager() { assignMissingFromScene(mapManager); }

void mapObjectInformation::checkGetMapCreatorManager() { assignMissingFromScene(mapCreatorManager); }

// Looks anew on each call and overwrites the mapManager held so far, with null if the scene has
// none.
void mapObjectInformation::getCurrentMapManager() { mapManager = world().first<mapSystem>(); }

void mapObjectInformation::getScreenObjectivesManager() {
    // The name is used only while no manager is held; changing it afterwards has no effect on the
    // one already found.
    if (!screenObjectivesManager)
        screenObjectivesManager = MVX_Utils::findOrCreateManager<screenObjectivesSystem>(mainScreenObjectivesManagerName);
}

/// Each has a number of its own, copies too: a hidden room hides by it.
void mapObjectInformation::created() {
    checkGetMapCreatorManager();
    // This has to come before start(), since addToMap() hands the ID over with the icon. Without a
    // mapCreator the ID stays as it was, 0 by default.
    if (mapCreatorManager) ID = mapCreatorManager->getAndIncreaselastMapObjectInformationIDAssigned();
}

void mapObjectInformation::start() {
    assignMapObject();
    if (activateAtStart) createMapIconInfo();
    // Comes after the icon is made, because a closed room hides that icon by ID.
    run(checkIfBelongToMapPartRoutine());
}

// On the map and on the screens

/// A goal lies in no room, and on the floor that its data says.
void mapObjectInformation::addToMap(const std::string& type, bool isObjective) {
    if (!mapCreatorManager) return;
    const bool isFloorByHeight = calculateFloorAtStart && !isObjective;
    // The result stays in floorIndex, where checkEventOnChangeFloor() and checkIfBelongToMapPart()
    // read it. A negative answer is raised to 0, so -1 becomes the first floor.
    if (isFloorByHeight && mapObject)
        floorIndex = std::max(mapCreatorManager->floorIndexAt(buildingIndex, mapObject->transform.position().y), 0);
    // A goal goes in with -1 for both room and ID, though the component keeps its own ID and
    // mapPartIndex.
    mapCreatorManager->addMapObject({.obj = mapObject,
            .type = type,
            .buildingIndex = buildingIndex,
            .mapPartIndex = isObjective ? -1 : mapPartIndex,
            .ID = isObjective ? -1 : ID,
            .visibleInAllBuildings = visibleInAllBuildings,
            .visibleInAllFloors = visibleInAllFloors,
            .calculateFloorAtStart = isFloorByHeight,
            .offset = offset,
            .extraIconSizeOnMap = extraIconSizeOnMap,
            .followCameraRotation = followCameraRotation,
            .setCustomCompassSettings = setCustomCompassSettings,
            .useCompassIcon = useCompassIcon,
            .compassIconTemplate = compassIconTemplate,
            .verticalOffset = verticalOffset});
    // From here on removedFromScene() has something to take off again, even after an earlier
    // removal.
    mapObjectRemoved = false;
}

/// What both kinds of settings say of a mark on the screen.
template <class T>
static objectiveMark makeMark(const T& from, const ref<sceneObject>& object, const std::string& markerKind) {
    // A template because the two components share these field names but no base class for them. A
    // setting read here must therefore exist in both. Their defaults differ: triggerRadius is 5 in
    // mapObjectInformation and 0 in addMapObjectInformation.
    objectiveMark mark;
    mark.obj = object;
    mark.objectiveIconName = markerKind;
    mark.iconOffset = from.objectiveOffset;
    mark.useCloseDistance = from.useCloseDistance;
    mark.radiusDistance = from.triggerRadius;
    mark.showOffScreen = from.showOffScreenIcon;
    mark.showDistanceInfo = from.showDistance;
    mark.showDistanceOffScreenInfo = from.showDistanceOffScreen;
    mark.useCustomObjectiveColor = from.useCustomObjectiveColor;
    mark.objectiveColor = from.objectiveColor;
    mark.removeCustomObjectiveColor = from.removeCustomObjectiveColor;
    return mark;
}

void mapObjectInformation::addScreenMarker(const std::string& markerKind) {
    getScreenObjectivesManager();
    if (!screenObjectivesManager) return;
    screenObjectivesManager->addElementToScreenObjectiveList(makeMark(*this, mapObject, markerKind));
    mapObjectRemoved = false;
}

void mapObjectInformation::createMapIconInfo() {
    assignMapObject();
    // The field's default is 0, which would name the first room; -1 stands for no room.
    if (!belongToMapPart) mapPartIndex = -1;
    if (typeName.empty())
        return logWarning("WARNING: map object information not properly configured in object "
                        + (mapObject ? mapObject->name : object().name),
                this);
    checkGetMapCreatorManager();
    // A goal uses typeName twice, as icon type and as marker kind. showMapWindowIcon can suppress
    // its map icon but not its marker, and a requested type is ignored.
    if (disableWhenPlayerHasReached) {
        if (showMapWindowIcon) addToMap(typeName, true);
        return addScreenMarker(typeName);
    }
    // A type given through addMapObject() outlives the start: with typeName "Chest" and a
    // requested "Locked Chest", the icon is "Locked Chest". typeName must still be filled, or the
    // check above ends the call first.
    addToMap(requestedIconType.empty() ? typeName : requestedIconType, false);
    if (useCustomValues) addScreenMarker(objectiveIconName);
}

void mapObjectInformation::addMapObject(const std::string& mapIconType) {
    assignMapObject();
    // Kept even when no mapCreator is there to take the icon, so createMapIconInfo() can use it
    // later. This function doesn't search for a mapCreator itself and adds no screen marker.
    requestedIconType = mapIconType;
    if (!belongToMapPart) mapPartIndex = -1;
    addToMap(mapIconType, false);
}

/// It makes no manager for that: its scene may be closing.
void mapObjectInformation::removeEverywhere(void (screenObjectivesSystem::*removeMarker)(ref<sceneObject>)) {
    // Set before the calls below: if one of them takes this component out of the scene,
    // removedFromScene() won't start the removal a second time.
    mapObjectRemoved = true;
    if (!screenObjectivesManager) screenObjectivesManager = world().first<screenObjectivesSystem>();
    if (screenObjectivesManager) ((*screenObjectivesManager).*removeMarker)(mapObject);
    if (mapCreatorManager) mapCreatorManager->removeMapObject(mapObject, false);
}

void mapObjectInformation::removeMapObject() {
    assignMapObject();
    removeEverywhere(&screenObjectivesSystem::removeSceneObjectFromList);
}

void mapObjectInformation::leaveMap() {
    assignMapObject();
    // While the removal runs, removeComponentWhenObjectiveReachedEnabled() answers false, so
    // whoever asks then leaves the component in place. The old value returns afterwards, ready for
    // the next time the object is put on the map.
    const bool removesWhenReached = std::exchange(removeComponentWhenObjectiveReached, false);
    removeEverywhere(&screenObjectivesSystem::takeSceneObjectAway);
    removeComponentWhenObjectiveReached = removesWhenReached;
}

void mapObjectInformation::removedFromScene() {
    // While the whole world is being cleared, the managers may be going too, so nothing is taken
    // off one by one.
    if (!mapObjectRemoved && !world().isClearing()) removeEverywhere(&screenObjectivesSystem::removeSceneObjectFromList);
}

// Only sets fields; call it before createMapIconInfo(), which reads them.
void mapObjectInformation::setPathElementInfo(bool showOffScreenIconInfo, bool showMapWindowIconInfo, bool showDistanceInfo) {
    typeName = "Path Element";
    showOffScreenIcon = showOffScreenIconInfo;
    showMapWindowIcon = showMapWindowIconInfo;
    showDistance = showDistanceInfo;
}

void mapObjectInformation::setCustomValues(const addMapObjectInformation& from) {
    // This switch makes createMapIconInfo() add a marker of kind objectiveIconName, unless the
    // object is a goal.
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

void mapObjectInformation::changeMapObjectIconFloor(int newFloorIndex) {
    if (mapCreatorManager) mapCreatorManager->changeMapObjectIconFloor(mapObject, newFloorIndex);
}

void mapObjectInformation::changeMapObjectIconFloorByPosition() {
    if (mapCreatorManager) mapCreatorManager->changeMapObjectIconFloorByPosition(mapObject);
}

void mapObjectInformation::enableSingleMapIconByID() {
    if (mapCreatorManager) mapCreatorManager->enableOrDisableSingleMapIconByID(ID, true);
}

void mapObjectInformation::checkEventOnChangeFloor(int currentBuildingIndex, int currentFloorIndex) {
    if (!useEventsOnChangeFloor) return;
    // Both indices must match. For an object in building 0 on floor 2, the call (0, 2) raises the
    // enabled event, while (0, 1) and (1, 2) raise the disabled one. No earlier state is kept, so
    // repeated calls raise it again.
    const bool isOwnFloor = currentBuildingIndex == buildingIndex && currentFloorIndex == floorIndex;
    if (isOwnFloor && useEventOnEnabledFloor) evenOnEnabledFloor();
    if (!isOwnFloor && useEventOnDisabledFloor) evenOnDisabledFloor();
}

void mapObjectInformation::setNewBuildingAndFloorIndex(int newBuildingIndex, int newFloorIndex) {
    if (!canChangeBuildingAndFloor) return;
    buildingIndex = newBuildingIndex;
    floorIndex = newFloorIndex;
    // setCurrentMapObjectInfo() stores its value only under the same canChangeBuildingAndFloor, so
    // that switch must be on before the icon's data is handed over.
    if (mapCreatorManager) mapCreatorManager->setnewBuilingAndFloorIndexToMapObject(currentMapObjectInfo, newBuildingIndex, newFloorIndex);
}

routine mapObjectInformation::checkIfBelongToMapPartRoutine() {
    co_await seconds(0.01);
    checkIfBelongToMapPart();
}

void mapObjectInformation::checkIfBelongToMapPart() {
    checkGetMapCreatorManager();
    if (!belongToMapPart || !mapCreatorManager) return;
    const auto room = mapCreatorManager->mapPartByIndex(buildingIndex, floorIndex, mapPartIndex);
    if (!room) return logWarning("WARNING: map object information not properly configured in object " + object().name, this);
    // Only ever hides: an enabled room leaves the icon as it is, and enableSingleMapIconByID()
    // brings a hidden one back.
    if (!room->mapPartEnabled) mapCreatorManager->enableOrDisableSingleMapIconByID(ID, false);
}

// Lists that tools show

void mapObjectInformation::getMapObjectInformation() {
    // Must come first: it looks up both managers, and getFloorList() returns at once if either is
    // missing.
    getBuildingList();
    getFloorList();
    getMapIconTypeList();
}

void mapObjectInformation::getIconTypeIndexByName(const std::string& iconTypeName) {
    checkGetMapManager();
    const int index = mapManager ? mapManager->getIconTypeIndexByName(iconTypeName) : -1;
    // An unknown name changes neither field, so typeIndex and typeName don't drift apart here.
    if (index < 0) return;
    typeIndex = index;
    typeName = iconTypeName;
}

void mapObjectInformation::getMapIconTypeList() {
    checkGetMapManager();
    typeNameList.clear();
    if (mapManager)
        for (const auto& type : mapManager->mapIconTypes) typeNameList.push_back(type->typeName);
}

void mapObjectInformation::getBuildingList() {
    checkGetMapManager();
    checkGetMapCreatorManager();
    if (!mapManager) return;
    if (mapManager->buildingList.empty())
        return logInformation(
                "Not buildings were found. To use the map object information component, first add and configure different floors in the map creator component. Check the documentation of the Map System for a better explanation");
    buildingList.clear();
    for (const auto& buildingData : mapManager->buildingList) buildingList.push_back(buildingData->Name);
}

void mapObjectInformation::getFloorList() {
    if (!mapManager || !mapCreatorManager) return;
    if (mapManager->buildingList.empty())
        return logInformation(
                "Not floors were found. To use the map object information component, first add and configure different floors in the map creator component. Check the documentation of the Map System for a better explanation");
    const auto buildingData = mapCreatorManager->building(buildingIndex);
    if (!buildingData || buildingData->buildingFloorsList.empty()) return;
    floorList.clear();
    // A missing floor gets an empty name instead of being skipped, so that positions in the list
    // still equal floor indices.
    for (const auto& floorData : buildingData->buildingFloorsList) floorList.push_back(floorData->floor ? floorData->floor->name : "");
    if (belongToMapPart) getMapPartList();
}

void mapObjectInformation::getMapPartList() {
    if (!mapCreatorManager || buildingIndex < 0 || floorIndex < 0) return;
    mapPartList.clear();
    const auto floorData = mapCreatorManager->floor(buildingIndex, floorIndex);
    // An index with no floor behind it falls back to 0; the room list stays empty until the next
    // call.
    if (!floorData) floorIndex = 0;
    else
        for (const auto& room : floorData->mapPartsList) mapPartList.push_back(room ? room->name : "");
}

void mapObjectInformation::checkIfMapObjectInformationFound() {
    if (!mapManager) return;
    if (mapManager->buildingList.empty()) return buildingList.clear();
    // With two buildings, a buildingIndex of 3 becomes 0 and floorIndex becomes -1, meaning no
    // floor chosen yet. The casts to int matter: compared as unsigned, that -1 would count as huge
    // and be reset to 0 on the next call.
    if (buildingIndex >= static_cast<int>(mapManager->buildingList.size())) {
        buildingIndex = 0;
        floorList.clear();
        floorIndex = -1;
    } else if (floorIndex >= static_cast<int>(floorList.size())) floorIndex = 0;
}

// Put there while the game runs

void addMapObjectInformation::findScreenObjectivesSystem() {
    if (!mainscreenObjectivesSystem) mainscreenObjectivesSystem = MVX_Utils::findOrCreateManager<screenObjectivesSystem>(mainManagerName);
}

void addMapObjectInformation::activateMapObject() {
    if (addMapIcon) {
        assignMissingFromScene(mapCreatorManager);
        // Ends the whole call, so without a map no screen marker is made either, even with
        // addIconOnScreen set.
        if (!mapCreatorManager)
            return logWarning("Warning: there is no map system configured, so the object " + object().name
                            + " won't use a new map object icon",
                    this);
        if (!mapObjectInformationManager) mapObjectInformationManager = object().getOrAdd<mapObjectInformation>();
        mapObjectInformation& information = *mapObjectInformationManager;
        information.mapObjectName = mapObjectName;
        // setCustomValues() copies the three visibility and floor settings as well; the other
        // branch copies just those and leaves useCustomValues alone.
        if (addIconOnScreen) information.setCustomValues(*this);
        else
            information.visibleInAllBuildings = visibleInAllBuildings, information.visibleInAllFloors = visibleInAllFloors,
            information.calculateFloorAtStart = calculateFloorAtStart;
        // Has to precede the lists below, which read both indices to pick the building and its
        // rooms.
        if (setFloorNumber) information.floorIndex = floorNumber, information.buildingIndex = buildingIndex;
        information.getMapObjectInformation();
        // Set directly first, so an icon type that mapSystem doesn't know still keeps its name;
        // the lookup then only adds the matching typeIndex.
        information.typeName = mapObjectTypeName;
        information.getIconTypeIndexByName(mapObjectTypeName);
        information.description = description;
    } else if (addIconOnScreen) {
        findScreenObjectivesSystem();
        if (!mainscreenObjectivesSystem) return;
        // The marker belongs to this component's own object, and no mapObjectInformation is
        // involved.
        mainscreenObjectivesSystem->addElementToScreenObjectiveList(makeMark(*this, &object(), objectiveIconName));
    }
}

void addMapObjectInformation::removeMapObject() {
    // Takes off the screen marker only; a map icon is removed through mapObjectInformation.
    findScreenObjectivesSystem();
    if (mainscreenObjectivesSystem) mainscreenObjectivesSystem->removeSceneObjectFromList(&object());
}
