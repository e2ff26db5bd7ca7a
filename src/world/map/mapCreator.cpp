// The scene's plan, and who is told of what stands on it.
#include "world/map/mapCreator.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapTileBuilder.h"

template <class T> static shared<T> at(const std::vector<shared<T>>& list, int index) { return index >= 0 && index < static_cast<int>(list.size()) ? list[index] : nullptr; }
static void switchTo(const ref<sceneObject>& what, bool state) { if (what && what->isActive() != state) what->setActive(state); }

shared<mapCreator::buildingInfo> mapCreator::building(int index) const { return at(buildingList, index); }
shared<mapCreator::floorInfo> mapCreator::floor(int buildingIndex, int floorIndex) const {
    const auto its = building(buildingIndex);
    return its ? at(its->buildingFloorsList, floorIndex) : nullptr;
}
ref<mapTileBuilder> mapCreator::part(int buildingIndex, int floorIndex, int partIndex) const {
    const auto its = floor(buildingIndex, floorIndex);
    return its && partIndex >= 0 && partIndex < static_cast<int>(its->mapTileBuilderList.size()) ? its->mapTileBuilderList[partIndex] : ref<mapTileBuilder>();
}
int mapCreator::floorAt(int buildingIndex, float height) const {
    const auto its = building(buildingIndex);
    int best = -1;
    float closest = INFINITY;
    for (std::size_t i = 0; its && i < its->buildingFloorsList.size(); ++i) {
        const auto& level = its->buildingFloorsList[i]->floor;
        const float away = level ? std::fabs(level->transform.position().y - height) : INFINITY;
        if (away < closest) closest = away, best = static_cast<int>(i);
    }
    return best;
}
int mapCreator::partAt(int buildingIndex, int floorIndex, vector3 point) const {
    const auto its = floor(buildingIndex, floorIndex);
    int best = -1;
    float smallest = INFINITY;
    for (std::size_t i = 0; its && i < its->mapTileBuilderList.size(); ++i) {
        const auto room = its->mapTileBuilderList[i];
        const float area = room ? room->areaAround(point) : 0;
        if (area > 0 && area < smallest) smallest = area, best = static_cast<int>(i);
    }
    return best;
}

// Found in the data: buildings lie below it, in their "Building Content" floors, in these rooms

void mapCreator::prepared() {
    std::vector<std::string_view> unlisted;    // buildings that lie there, but have no entry
    for (transform* child : object().transform.children()) {
        const ref<transform> content = child->find("Building Content");
        const std::string& name = child->object().name;
        if (!content) {
            if (firstNamed(buildingList, name)) logError(name + ": a building's floors lie in its \"Building Content\", which is missing", this);
            continue;
        }
        auto its = std::ranges::find_if(buildingList, [&](const auto& b) { return b->buildingMapParent == child || (!b->buildingMapParent && b->Name == name); });
        if (its == buildingList.end()) {
            unlisted.push_back(name);
            its = buildingList.insert(its, std::make_shared<buildingInfo>());
        }
        buildingInfo& found = **its;
        if (found.Name.empty()) found.Name = name;
        found.buildingMapParent = child;
        found.buildingFloorsParent = content;
        const int building = static_cast<int>(its - buildingList.begin());
        for (int i = 0; i < content->childCount(); ++i) {
            sceneObject& story = content->child(i)->object();
            if (i >= static_cast<int>(found.buildingFloorsList.size())) {
                found.buildingFloorsList.push_back(std::make_shared<floorInfo>());
                found.buildingFloorsList.back()->floorNumber = i;
            }
            floorInfo& level = *found.buildingFloorsList[i];
            if (level.Name.empty()) level.Name = story.name;
            level.floor = &story;
            level.mapPartsList.clear();
            level.mapTileBuilderList.clear();
            for (transform* room : story.transform.children()) {
                const auto builder = room->object().get<mapTileBuilder>();
                if (!builder) continue;
                builder->mapManager = this;
                builder->mapPartParent = &story.transform;
                builder->mapPartBuildingIndex = building;
                builder->mapPartFloorIndex = i;
                builder->mapPartIndex = static_cast<int>(level.mapPartsList.size());
                if (builder->verticesPosition.empty()) for (transform* corner : room->children()) if (corner->object().name.starts_with("corner")) builder->verticesPosition.push_back(corner);
                level.mapPartsList.push_back(&room->object());
                level.mapTileBuilderList.push_back(builder);
            }
        }
        auto& levels = found.buildingFloorsList;
        if (std::ranges::all_of(levels, [](const auto& level) { return level->floorNumber == 0; })) for (std::size_t i = 0; i < levels.size(); ++i) levels[i]->floorNumber = static_cast<int>(i);
    }
    for (std::size_t i = 0; i < buildingList.size() && !unlisted.empty(); ++i) if (!buildingList[i]->buildingMapParent) {
        const std::string near = closestName(buildingList[i]->Name, unlisted);
        logError("buildingList[" + std::to_string(i) + "].Name: no building below is called \"" + buildingList[i]->Name + "\"" + (near.empty() ? "" : ", did you mean " + near + "?"), this);
    }
}
void mapCreator::created() {
    for (const auto& its : mapSystemInfoList) if (its->mainMapSystem && !contains(mapSystemList, its->mainMapSystem)) mapSystemList.push_back(its->mainMapSystem);
    for (std::size_t i = mapSystemList.size(); i-- > 0;) {
        if (mapSystemList[i]) continue;
        mapSystemList.erase(mapSystemList.begin() + i);
        logWarning("WARNING: the map system list configured in Map Creator inspector contains some missing element related to a player map system, make sure it is properly configured", this);
    }
}
/// By now the players' maps are there.
void mapCreator::start() {
    if (mapSystemInfoList.empty())
        logInformation("The Map System and the Map Creator are not configured correctly. If both objects are in the scene, go to Map System inspector, Map Floor And Icons, "
            "and press Search Floor List, to assign the created map floors to the map system");
    for (const auto& its : buildingList) for (const auto& level : its->buildingFloorsList) {
        if (!level->floorEnabled) for (const auto& room : level->mapTileBuilderList) if (room) room->setMapPartEnabledState(false);
        for (std::size_t i = 0; i < level->mapTileBuilderList.size(); ++i) {
            if (level->mapTileBuilderList[i]) level->mapTileBuilderList[i]->createMapTileElement();
            else logWarning("Warning: there is a map tile builder element in the list which is not assigned correctly with index " + toText(static_cast<int>(i))
                + ", use the button to get all floor parts", this);
        }
    }
    for (const mapEntry& its : records) if (isUnknown(its)) enableOrDisableSingleMapIconByID(its.ID, false);
    keepWhatIsShown();
}

// Things

bool mapCreator::isUnknown(const mapEntry& its) const {
    const auto onMap = its.obj ? its.obj->get<mapObjectInformation>() : nullptr;
    const auto room = part(its.buildingIndex, onMap ? onMap->floorIndex : -1, its.mapPartIndex);
    return room && !room->mapPartEnabled;
}
void mapCreator::addMapObject(const mapEntry& its) {
    if (!its.obj) return;
    std::erase_if(records, [](const mapEntry& gone) { return !gone.obj; });
    const auto known = std::ranges::find(records, its.obj, &mapEntry::obj);
    if (known == records.end()) records.push_back(its);
    else known->type = its.type;               // a door that is locked keeps its place
    forMaps([&](mapSystem& map) { map.addMapObject(its); });
}
void mapCreator::removeMapObject(ref<sceneObject> obj, bool isPathElement) {
    std::erase_if(records, [&](const mapEntry& its) { return !its.obj || its.obj == obj; });
    forMaps([&](mapSystem& map) { map.removeMapObject(obj, isPathElement); });
}
void mapCreator::enableOrDisableSingleMapIconByID(int ID, bool value) { forMaps([&](mapSystem& map) { map.enableOrDisableSingleMapIconByID(ID, value); }); }
void mapCreator::changeMapObjectIconFloor(ref<sceneObject> objectToSearch, int newFloorIndex) { forMaps([&](mapSystem& map) { map.changeMapObjectIconFloor(objectToSearch, newFloorIndex); }); }
void mapCreator::changeMapObjectIconFloorByPosition(ref<sceneObject> objectToSearch) {
    for (mapEntry& its : records) if (its.obj == objectToSearch) its.calculateFloorAtStart = true;
    forMaps([&](mapSystem& map) { map.changeMapObjectIconFloorByPosition(objectToSearch); });
}
/// The record belongs to one map; the others know the thing by its object.
void mapCreator::setnewBuilingAndFloorIndexToMapObject(shared<mapSystem::mapObjectInfo> mapObjectInfoToModify, int newBuildingIndex, int newFloorIndex) {
    const ref<sceneObject> what = mapObjectInfoToModify ? mapObjectInfoToModify->mapObject : nullptr;
    for (mapEntry& its : records) if (what && its.obj == what) its.buildingIndex = newBuildingIndex;
    forMaps([&](mapSystem& map) {
        const auto its = std::ranges::find_if(map.mapObjects, [&](const auto& o) { return what && o->mapObject == what; });
        if (its != map.mapObjects.end()) map.setnewBuilingAndFloorIndexToMapObject(*its, newBuildingIndex, newFloorIndex);
    });
}
void mapCreator::enableOrDisableSingleMapIconByMapPartIndex(int mapPartBuildingIndex, int mapPartIndex, int mapPartFloorIndex, bool value) {
    forMaps([&](mapSystem& map) { map.enableOrDisableSingleMapIconByMapPartIndex(mapPartBuildingIndex, mapPartIndex, mapPartFloorIndex, value); });
}

// Players

void mapCreator::addNewPlayer(ref<mapSystem> newMapSystem, ref<sceneObject> newPlayer, bool) {
    std::erase_if(mapSystemInfoList, [](const auto& its) { return !its->playerSceneObject; });
    std::erase_if(mapSystemList, [](const auto& map) { return !map; });
    const auto known = std::find_if(mapSystemInfoList.rbegin(), mapSystemInfoList.rend(), [&](const auto& its) { return its->playerSceneObject == newPlayer; });
    if (known != mapSystemInfoList.rend()) (*known)->mainMapSystem = newMapSystem;
    else mapSystemInfoList.push_back(std::make_shared<mapSystemInfo>(mapSystemInfo{"Player " + toText(static_cast<int>(mapSystemInfoList.size()) + 1), newPlayer, newMapSystem}));
    if (newPlayer) logInformation(newPlayer->name + " added to the Map Creator");
    if (!newMapSystem || contains(mapSystemList, newMapSystem)) return;
    mapSystemList.push_back(newMapSystem);
    for (const mapEntry& its : std::vector(records)) {
        newMapSystem->addMapObject(its);
        if (isUnknown(its)) newMapSystem->enableOrDisableSingleMapIconByID(its.ID, false);
    }
}
void mapCreator::removePlayer(ref<mapSystem> leaving) {
    std::erase(mapSystemList, leaving);
    std::erase_if(mapSystemInfoList, [&](const auto& its) { return its->mainMapSystem == leaving; });
}
std::vector<ref<mapSystem>> mapCreator::mapsOf(const ref<sceneObject>& player) const {
    std::vector<ref<mapSystem>> maps;
    for (const auto& its : mapSystemInfoList) if (player && its->playerSceneObject == player && its->mainMapSystem) maps.push_back(its->mainMapSystem);
    return maps;
}

// Where they are

int mapCreator::getBuldingIndexByName(const std::string& buildingName) const { return indexNamed(buildingList, buildingName); }
void mapCreator::keepWhatIsShown() {
    if (mapSystemList.empty()) return;
    for (int b = 0; b < static_cast<int>(buildingList.size()); ++b) {
        const buildingInfo& its = *buildingList[b];
        const auto showsIt = [&](int floor) { return std::ranges::any_of(mapSystemList,
            [&](const auto& map) { return map && map->currentBuildingIndex == b && (floor < 0 || map->currentFloorIndex == floor); }); };
        if (its.buildingFloorsParent) switchTo(&its.buildingFloorsParent->object(), showsIt(-1));
        for (int f = 0; f < static_cast<int>(its.buildingFloorsList.size()); ++f) switchTo(its.buildingFloorsList[f]->floor, showsIt(f));
    }
}
void mapCreator::setCurrentFloorByFloorNumber(int buildingIndex, int floorNumber) {
    if (const auto its = building(buildingIndex)) for (const auto& level : its->buildingFloorsList) switchTo(level->floor, level->floorNumber == floorNumber);
    keepWhatIsShown();
}
void mapCreator::setCurrentFloorByFloorIndex(int buildingIndex, int floorIndex) {
    const auto its = floorIndex >= 0 ? building(buildingIndex) : nullptr;
    if (!its) return;
    for (std::size_t i = 0; i < its->buildingFloorsList.size(); ++i) switchTo(its->buildingFloorsList[i]->floor, static_cast<int>(i) == floorIndex);
    keepWhatIsShown();
}
void mapCreator::setFloorActiveState(int buildingIndex, int floorIndex, bool state) { if (const auto its = floor(buildingIndex, floorIndex)) switchTo(its->floor, state); }
void mapCreator::setCurrentBuildingByBuildingIndex(int buildingIndex) {
    for (std::size_t i = 0; i < buildingList.size(); ++i) if (buildingList[i]->buildingFloorsParent) switchTo(&buildingList[i]->buildingFloorsParent->object(), static_cast<int>(i) == buildingIndex);
    keepWhatIsShown();
}
static void arriveIn(const std::vector<ref<mapSystem>>& maps, int building) {
    for (const auto& map : maps) {
        map->previousBuildingIndex = building;             // he may be carried there with his map open
        map->updateCurrentBuilding(building);
        map->updateCurrentFloorNumber();
    }
}
void mapCreator::changeCurrentBuilding(int newCurrentBuildingIndex, ref<sceneObject> newCharacter) {
    setCurrentBuildingByBuildingIndex(newCurrentBuildingIndex);
    arriveIn(mapsOf(newCharacter), newCurrentBuildingIndex);
}
void mapCreator::changeCurrentBuilding(ref<sceneObject> currentTriggerBuilding) {
    for (std::size_t i = 0; i < buildingList.size(); ++i) {
        if (!currentTriggerBuilding || !buildingList[i]->buildingMapParent || &buildingList[i]->buildingMapParent->object() != currentTriggerBuilding.get()) continue;
        setCurrentBuildingByBuildingIndex(static_cast<int>(i));
        arriveIn(mapsOf(currentPlayerDetected), static_cast<int>(i));
    }
}
std::pair<int, int> mapCreator::floorOf(const ref<sceneObject>& floorObject) const {
    for (int b = 0; b < static_cast<int>(buildingList.size()); ++b)
        for (int f = 0; f < static_cast<int>(buildingList[b]->buildingFloorsList.size()); ++f)
            if (floorObject && buildingList[b]->buildingFloorsList[f]->floor == floorObject) return {b, f};
    return {-1, -1};
}
void mapCreator::changeCurrentFloor(ref<sceneObject> currentTriggerFloor) {
    const auto [b, f] = floorOf(currentTriggerFloor);
    if (f < 0) return;
    setCurrentFloorByFloorNumber(b, buildingList[b]->buildingFloorsList[f]->floorNumber);
    for (const auto& map : mapsOf(currentPlayerDetected)) {
        map->currentFloorIndex = f;
        map->updateCurrentFloorNumber();
    }
}
void mapCreator::setCurrentMapPartIndex(int newValue) { for (const auto& map : mapsOf(currentCharacterToUse)) map->setCurrentMapPartIndex(newValue); }
void mapCreator::setBuildingAndFloorInfoToObject(ref<sceneObject> objectToCheck, ref<transform> buildingParent, ref<transform> floorParent) {
    const auto its = objectToCheck ? objectToCheck->get<mapObjectInformation>() : nullptr;
    if (!its || !floorParent) return;
    const auto [b, f] = floorOf(&floorParent->object());
    if (f >= 0 && buildingList[b]->buildingMapParent == buildingParent) its->setNewBuildingAndFloorIndex(b, f);
}

// Pictures

void mapCreator::enableOrDisabled2dMap(bool state, int buildingIndex) {
    const auto its = building(buildingIndex);
    if (its && its->buildingFloorsParent) switchTo(&its->buildingFloorsParent->object(), state);
}
void mapCreator::enableOrDisabled3dMap(bool state, int buildingIndex) {
    if (const auto its = building(buildingIndex)) for (const auto& level : its->buildingFloorsList) if (level->mapPart3dMeshesParent) switchTo(&level->mapPart3dMeshesParent->object(), state);
}
void mapCreator::showFor(const mapSystem& map) {
    const plan wanted{map.currentBuildingIndex, map.mapViewIn2dActive ? map.currentFloorIndex : allFloors};
    if (!(wanted == shown)) show(shown, false);
    show(shown = wanted, true);
}
void mapCreator::show(plan which, bool state) {
    const bool solid = which.floor == allFloors;
    if (solid) enableOrDisabled3dMap(state, which.building);
    const auto its = building(which.building);
    if (!its) return;
    for (std::size_t f = 0; f < its->buildingFloorsList.size(); ++f)
        if (solid || static_cast<int>(f) == which.floor)
            for (const auto& room : its->buildingFloorsList[f]->mapTileBuilderList) if (room) room->showOnPicture(state && !solid, state && solid);
}
void mapCreator::set3dMapPartMeshColor(color newColor, bool setOriginalColor, int currentBuildingIndex, int currentFloorIndex, int currentMapPartIndex) {
    const auto room = part(currentBuildingIndex, currentFloorIndex, currentMapPartIndex);
    if (room) setOriginalColor ? room->setOriginal3dMapPartMaterialColor() : room->set3dMapPartMaterialColor(newColor);
}
void mapCreator::addMapPart3dMeshToFloorParent(ref<sceneObject> mapPart3dMesh, ref<sceneObject> mapPart) {
    for (const auto& its : buildingList) for (const auto& level : its->buildingFloorsList) {
        const auto place = std::ranges::find(level->mapPartsList, mapPart);
        if (place == level->mapPartsList.end()) continue;
        if (!level->mapPart3dMeshesParent)
            level->mapPart3dMeshesParent = &world().create("Map Part3d Meshes Parent " + level->Name, its->buildingMapParent ? &its->buildingMapParent->object()
                : nullptr)->transform;
        mapPart3dMesh->transform.setParent(level->mapPart3dMeshesParent);
        if (place + 1 == level->mapPartsList.end()) level->mapPart3dMeshesParent->object().setActive(false);
        return;
    }
    logInformation("Map floor or map part " + (mapPart ? mapPart->name : "") + " not found");
}

void buildingAndFloorObjectInfoSystem::setBuildingFloorInfo(ref<transform> newBuildingParent, ref<transform> newFloorParent, ref<mapCreator> newMapCreator) {
    buildingParent = newBuildingParent;
    floorParent = newFloorParent;
    mapCreatorManager = newMapCreator;
}
void buildingAndFloorObjectInfoSystem::setBuildingAndFloorInfoToObject() {
    if (mapCreatorManager) mapCreatorManager->setBuildingAndFloorInfoToObject(currentObjectToChangeBuildingInfo, buildingParent, floorParent);
}
