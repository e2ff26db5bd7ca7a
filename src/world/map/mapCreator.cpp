// The scene's plan, and who is told of what stands on it.
#include "world/map/mapCreator.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapTileBuilder.h"

// An index outside the list gives null, so -1 can be passed along as "none" without a check by the
// caller.
template <class T>
static shared<T> elementOrNull(const std::vector<shared<T>>& list, int index) {
    return index >= 0 && index < static_cast<int>(list.size()) ? list[index] : nullptr;
}

// Leaves an object alone that is already in the wanted state, so the many repeated calls below do
// not switch anything anew.
static void setActiveIfChanged(const ref<sceneObject>& what, bool state) {
    if (what && what->isActive() != state) what->setActive(state);
}

shared<mapCreator::buildingInfo> mapCreator::building(int index) const { return elementOrNull(buildingList, index); }

shared<mapCreator::floorInfo> mapCreator::floor(int buildingIndex, int floorIndex) const {
    const auto buildingData = building(buildingIndex);
    return buildingData ? elementOrNull(buildingData->buildingFloorsList, floorIndex) : nullptr;
}

// A wrong index at any of the three levels gives an empty reference. isRoomUndiscovered counts on
// this when it passes -1 as the floor.
ref<mapTileBuilder> mapCreator::mapPartByIndex(int buildingIndex, int floorIndex, int partIndex) const {
    const auto floorData = floor(buildingIndex, floorIndex);
    return floorData && partIndex >= 0 && partIndex < static_cast<int>(floorData->mapTileBuilderList.size())
            ? floorData->mapTileBuilderList[partIndex]
            : ref<mapTileBuilder>();
}

// The floor nearest in height, above or below. With floors at 0, 4 and 8 and a height of 3 the
// differences are 3, 1 and 5, so index 1 is returned. On a tie the earlier floor stays. Floors
// without an object count as infinitely far, and if there is nothing else the result is -1.
int mapCreator::floorIndexAt(int buildingIndex, float height) const {
    const auto buildingData = building(buildingIndex);
    int best = -1;
    float closestDifference = INFINITY;
    for (std::size_t i = 0; buildingData && i < buildingData->buildingFloorsList.size(); ++i) {
        const auto& floorObject = buildingData->buildingFloorsList[i]->floor;
        const float heightDifference = floorObject ? std::fabs(floorObject->transform.position().y - height) : INFINITY;
        if (heightDifference < closestDifference) closestDifference = heightDifference, best = static_cast<int>(i);
    }
    return best;
}

// Rooms may lie inside one another, and the smallest that holds the point wins: in a closet of 12
// within a hall of 100 it is the closet, whatever their order in the list. An area of 0 means the
// point is not in the room, and -1 that no room has it.
int mapCreator::partIndexAt(int buildingIndex, int floorIndex, vector3 point) const {
    const auto floorData = floor(buildingIndex, floorIndex);
    int best = -1;
    float smallestArea = INFINITY;
    for (std::size_t i = 0; floorData && i < floorData->mapTileBuilderList.size(); ++i) {
        const auto room = floorData->mapTileBuilderList[i];
        const float area = room ? room->areaIfContains(point) : 0;
        if (area > 0 && area < smallestArea) smallestArea = area, best = static_cast<int>(i);
    }
    return best;
}

// Found in the data: buildings below it, floors in their "Building Content", rooms in these

void mapCreator::dataLoaded() {
    std::vector<std::string_view> unlisted;  // buildings that lie there, but have no entry
    // Joins the scene's objects with the entries in buildingList. What an entry already says, such
    // as names and floor numbers, is kept; the references to objects and the indices in the rooms
    // are set again.
    for (transform* child : object().transform.children()) {
        const ref<transform> content = child->find("Building Content");
        const std::string& name = child->object().name;
        if (!content) {
            // Other children may lie here too. One without floors is reported only if an entry
            // bears its name.
            if (firstNamed(buildingList, name))
                logError(name + ": a building's floors lie in its \"Building Content\", which is missing", this);
            continue;
        }
        // An entry belongs to this child if it already points to it, or if it points to none and
        // has its name. An entry taken by one child is therefore not given to a second child of
        // the same name, which gets a new entry.
        auto found = std::ranges::find_if(buildingList,
                [&](const auto& b) { return b->buildingMapParent == child || (!b->buildingMapParent && b->Name == name); });
        if (found == buildingList.end()) {
            unlisted.push_back(name);
            // New entries go to the end, so the building indices already written into rooms stay
            // right. The iterator is taken anew because the insertion may have moved the list.
            found = buildingList.insert(found, std::make_shared<buildingInfo>());
        }
        buildingInfo& buildingEntry = **found;
        if (buildingEntry.Name.empty()) buildingEntry.Name = name;
        buildingEntry.buildingMapParent = child;
        buildingEntry.buildingFloorsParent = content;
        const int buildingIndex = static_cast<int>(found - buildingList.begin());
        for (int i = 0; i < content->childCount(); ++i) {
            sceneObject& floorObject = content->child(i)->object();
            // Floors are matched by position, not by name: child i is entry i. Moving a floor
            // among its siblings gives it the data of another entry.
            if (i >= static_cast<int>(buildingEntry.buildingFloorsList.size())) {
                buildingEntry.buildingFloorsList.push_back(std::make_shared<floorInfo>());
                buildingEntry.buildingFloorsList.back()->floorNumber = i;
            }
            floorInfo& floorData = *buildingEntry.buildingFloorsList[i];
            if (floorData.Name.empty()) floorData.Name = floorObject.name;
            floorData.floor = &floorObject;
            // Emptied first, so that loading again does not list each room twice.
            floorData.mapPartsList.clear();
            floorData.mapTileBuilderList.clear();
            for (transform* room : floorObject.transform.children()) {
                // Children without a builder are passed over, so mapPartIndex counts rooms and not
                // children: with a room, a lamp and a room, the second room gets 1. Both lists
                // grow together, and one index serves for both.
                const auto builder = room->object().get<mapTileBuilder>();
                if (!builder) continue;
                builder->mapManager = this;
                builder->mapPartParent = &floorObject.transform;
                builder->mapPartBuildingIndex = buildingIndex;
                builder->mapPartFloorIndex = i;
                builder->mapPartIndex = static_cast<int>(floorData.mapPartsList.size());
                // Corners set by hand are kept. Otherwise they are taken in the order of the
                // children.
                if (builder->verticesPosition.empty())
                    for (transform* corner : room->children())
                        if (corner->object().name.starts_with("corner")) builder->verticesPosition.push_back(corner);
                floorData.mapPartsList.push_back(&room->object());
                floorData.mapTileBuilderList.push_back(builder);
            }
        }
        auto& floorList = buildingEntry.buildingFloorsList;
        // If all the numbers are 0, nobody has numbered the floors, and their positions serve. A
        // single other number, such as -1 for a cellar, leaves the whole building as it is.
        if (std::ranges::all_of(floorList, [](const auto& floorData) { return floorData->floorNumber == 0; }))
            for (std::size_t i = 0; i < floorList.size(); ++i) floorList[i]->floorNumber = static_cast<int>(i);
    }
    // An entry without an object is reported only when some building had no entry, since then the
    // two may be one building under two spellings. The unlisted names are what the suggestion is
    // chosen from.
    for (std::size_t i = 0; i < buildingList.size() && !unlisted.empty(); ++i)
        if (!buildingList[i]->buildingMapParent) {
            const std::string suggestion = similarName(buildingList[i]->Name, unlisted);
            logError("buildingList[" + std::to_string(i) + "].Name: no building below is called \"" + buildingList[i]->Name + "\""
                            + (suggestion.empty() ? "" : ", did you mean " + suggestion + "?"),
                    this);
        }
}

void mapCreator::created() {
    // Gathers the maps named in the players' records, each once, beside those listed directly.
    for (const auto& playerInfo : mapSystemInfoList)
        if (playerInfo->mainMapSystem && !contains(mapSystemList, playerInfo->mainMapSystem))
            mapSystemList.push_back(playerInfo->mainMapSystem);
    // Goes backwards, so that erasing one element does not shift those still to be looked at.
    for (std::size_t i = mapSystemList.size(); i-- > 0;) {
        if (mapSystemList[i]) continue;
        mapSystemList.erase(mapSystemList.begin() + i);
        logWarning(
                "WARNING: the map system list configured in Map Creator inspector contains some missing element related to a player map system, make sure it is properly configured",
                this);
    }
}

/// By now the players' maps are there.
void mapCreator::start() {
    if (mapSystemInfoList.empty())
        logInformation(
                "The Map System and the Map Creator are not configured correctly. If both objects are in the scene, go to Map System inspector, Map Floor And Icons, "
                "and press Search Floor List, to assign the created map floors to the map system");
    for (const auto& buildingData : buildingList)
        for (const auto& floorData : buildingData->buildingFloorsList) {
            // Rooms of a floor that is not enabled are set so before their tiles are made and
            // before the icons are gone through below, where isRoomUndiscovered asks for the state
            // of the room.
            if (!floorData->floorEnabled)
                for (const auto& room : floorData->mapTileBuilderList)
                    if (room) room->setMapPartEnabledState(false);
            for (std::size_t i = 0; i < floorData->mapTileBuilderList.size(); ++i) {
                if (floorData->mapTileBuilderList[i]) floorData->mapTileBuilderList[i]->createMapTileElement();
                else
                    logWarning("Warning: there is a map tile builder element in the list which is not assigned correctly with index "
                                    + toText(static_cast<int>(i)) + ", use the button to get all floor parts",
                            this);
            }
        }
    // The icon of a thing in an undiscovered room stays hidden. addNewPlayer does the same for a
    // map that comes later.
    for (const mapEntry& entry : entries)
        if (isRoomUndiscovered(entry)) enableOrDisableSingleMapIconByID(entry.ID, false);
    updateActiveFloors();
}

// Things

bool mapCreator::isRoomUndiscovered(const mapEntry& entry) const {
    // The building and the room come from the entry, but the floor from the object's own
    // information. Without that the floor is -1, no room is found, and the thing does not count as
    // undiscovered.
    const auto information = entry.obj ? entry.obj->get<mapObjectInformation>() : nullptr;
    const auto room = mapPartByIndex(entry.buildingIndex, information ? information->floorIndex : -1, entry.mapPartIndex);
    return room && !room->mapPartEnabled;
}

// Keeps one entry for each object and passes the news on to the maps. The entries are what a map
// that joins later is filled from, so a thing told only to the maps would be missing there.
void mapCreator::addMapObject(const mapEntry& entry) {
    if (!entry.obj) return;
    // Objects destroyed in the meantime are cleared out here, before the search.
    std::erase_if(entries, [](const mapEntry& other) { return !other.obj; });
    const auto existing = std::ranges::find(entries, entry.obj, &mapEntry::obj);
    if (existing == entries.end()) entries.push_back(entry);
    else existing->type = entry.type;  // a door that is locked keeps its place
    forEachMap([&](mapSystem& map) { map.addMapObject(entry); });
}

void mapCreator::removeMapObject(ref<sceneObject> obj, bool isPathElement) {
    // Takes the entries of destroyed objects along with the one asked for.
    std::erase_if(entries, [&](const mapEntry& entry) { return !entry.obj || entry.obj == obj; });
    forEachMap([&](mapSystem& map) { map.removeMapObject(obj, isPathElement); });
}

void mapCreator::enableOrDisableSingleMapIconByID(int ID, bool value) {
    forEachMap([&](mapSystem& map) { map.enableOrDisableSingleMapIconByID(ID, value); });
}

void mapCreator::changeMapObjectIconFloor(ref<sceneObject> objectToSearch, int newFloorIndex) {
    forEachMap([&](mapSystem& map) { map.changeMapObjectIconFloor(objectToSearch, newFloorIndex); });
}

void mapCreator::changeMapObjectIconFloorByPosition(ref<sceneObject> objectToSearch) {
    // The stored entry is marked as well, so that a map added later is given it with the flag set.
    for (mapEntry& entry : entries)
        if (entry.obj == objectToSearch) entry.calculateFloorAtStart = true;
    forEachMap([&](mapSystem& map) { map.changeMapObjectIconFloorByPosition(objectToSearch); });
}

/// The record belongs to one map; the others know the thing by its object.
void mapCreator::setnewBuilingAndFloorIndexToMapObject(shared<mapSystem::mapObjectInfo> mapObjectInfoToModify, int newBuildingIndex,
        int newFloorIndex) {
    // Without a record or its object this is null, and the tests below then match nothing.
    // Otherwise entries that have lost their object would pass for the one meant.
    const ref<sceneObject> what = mapObjectInfoToModify ? mapObjectInfoToModify->mapObject : nullptr;
    // Only the building is kept in the entry. isRoomUndiscovered reads the floor from the object.
    for (mapEntry& entry : entries)
        if (what && entry.obj == what) entry.buildingIndex = newBuildingIndex;
    forEachMap([&](mapSystem& map) {
        // Each map has its own record of the thing, so the one to change is looked up in each, and
        // a map that does not have it is left out.
        const auto found = std::ranges::find_if(map.mapObjects, [&](const auto& o) { return what && o->mapObject == what; });
        if (found != map.mapObjects.end()) map.setnewBuilingAndFloorIndexToMapObject(*found, newBuildingIndex, newFloorIndex);
    });
}

void mapCreator::enableOrDisableSingleMapIconByMapPartIndex(int mapPartBuildingIndex, int mapPartIndex, int mapPartFloorIndex, bool value) {
    forEachMap([&](mapSystem& map) {
        map.enableOrDisableSingleMapIconByMapPartIndex(mapPartBuildingIndex, mapPartIndex, mapPartFloorIndex, value);
    });
}

// Players

void mapCreator::addNewPlayer(ref<mapSystem> newMapSystem, ref<sceneObject> newPlayer, bool) {
    // Records of players who are gone and maps that no longer exist are dropped first, which also
    // keeps them out of the count for the new name.
    std::erase_if(mapSystemInfoList, [](const auto& playerInfo) { return !playerInfo->playerSceneObject; });
    std::erase_if(mapSystemList, [](const auto& map) { return !map; });
    // Searched from the back, so if a player has several records, the last one gets the new map.
    const auto existing = std::find_if(mapSystemInfoList.rbegin(), mapSystemInfoList.rend(),
            [&](const auto& playerInfo) { return playerInfo->playerSceneObject == newPlayer; });
    // A known player only changes his map. A new one is named by the count: after two records
    // comes "Player 3".
    if (existing != mapSystemInfoList.rend()) (*existing)->mainMapSystem = newMapSystem;
    else
        mapSystemInfoList.push_back(std::make_shared<mapSystemInfo>(mapSystemInfo{
                "Player " + toText(static_cast<int>(mapSystemInfoList.size()) + 1), newPlayer, newMapSystem}));
    if (newPlayer) logInformation(newPlayer->name + " added to the Map Creator");
    // A map already listed is not filled a second time.
    if (!newMapSystem || contains(mapSystemList, newMapSystem)) return;
    mapSystemList.push_back(newMapSystem);
    // Goes through a copy, so the loop holds even if the entries change while the map takes them
    // in.
    for (const mapEntry& entry : std::vector(entries)) {
        newMapSystem->addMapObject(entry);
        if (isRoomUndiscovered(entry)) newMapSystem->enableOrDisableSingleMapIconByID(entry.ID, false);
    }
}

void mapCreator::removePlayer(ref<mapSystem> mapToRemove) {
    std::erase(mapSystemList, mapToRemove);
    // All records with this map go, and with them the link from the player to it.
    std::erase_if(mapSystemInfoList, [&](const auto& playerInfo) { return playerInfo->mainMapSystem == mapToRemove; });
}

// A player may have several records and so several maps. Without a player the result is empty; the
// test is needed because a record whose player is gone would otherwise match.
std::vector<ref<mapSystem>> mapCreator::mapsOf(const ref<sceneObject>& player) const {
    std::vector<ref<mapSystem>> maps;
    for (const auto& playerInfo : mapSystemInfoList)
        if (player && playerInfo->playerSceneObject == player && playerInfo->mainMapSystem) maps.push_back(playerInfo->mainMapSystem);
    return maps;
}

// Where they are

int mapCreator::getBuldingIndexByName(const std::string& buildingName) const { return indexNamed(buildingList, buildingName); }

// Several players may be in different places, so a floor is active if at least one map is on it.
// With one map on floor 1 and another on floor 2 of the same building, both are on and the rest
// off. Without maps everything stays as it is.
void mapCreator::updateActiveFloors() {
    if (mapSystemList.empty()) return;
    for (int b = 0; b < static_cast<int>(buildingList.size()); ++b) {
        const buildingInfo& buildingData = *buildingList[b];
        const auto isShownByAnyMap = [&](int floorIndex) {
            return std::ranges::any_of(mapSystemList, [&](const auto& map) {
                // A negative floor asks only for the building, which is how the parent of the
                // floors is decided.
                return map && map->currentBuildingIndex == b && (floorIndex < 0 || map->currentFloorIndex == floorIndex);
            });
        };
        if (buildingData.buildingFloorsParent) setActiveIfChanged(&buildingData.buildingFloorsParent->object(), isShownByAnyMap(-1));
        for (int f = 0; f < static_cast<int>(buildingData.buildingFloorsList.size()); ++f)
            setActiveIfChanged(buildingData.buildingFloorsList[f]->floor, isShownByAnyMap(f));
    }
}

// Goes by the number given to the floor, not by its place in the list, and floors that share a
// number are switched together. If there are maps, updateActiveFloors has the last word and
// settles the floors by where the maps are; without maps the choice made here stands.
void mapCreator::setCurrentFloorByFloorNumber(int buildingIndex, int floorNumber) {
    if (const auto buildingData = building(buildingIndex))
        for (const auto& floorData : buildingData->buildingFloorsList)
            setActiveIfChanged(floorData->floor, floorData->floorNumber == floorNumber);
    updateActiveFloors();
}

void mapCreator::setCurrentFloorByFloorIndex(int buildingIndex, int floorIndex) {
    // A negative floor or an unknown building changes nothing, rather than switching off every
    // floor.
    const auto buildingData = floorIndex >= 0 ? building(buildingIndex) : nullptr;
    if (!buildingData) return;
    for (std::size_t i = 0; i < buildingData->buildingFloorsList.size(); ++i)
        setActiveIfChanged(buildingData->buildingFloorsList[i]->floor, static_cast<int>(i) == floorIndex);
    updateActiveFloors();
}

// Switches one floor and leaves the others. It does not go through updateActiveFloors, so the
// state holds only until that is next called.
void mapCreator::setFloorActiveState(int buildingIndex, int floorIndex, bool state) {
    if (const auto floorData = floor(buildingIndex, floorIndex)) setActiveIfChanged(floorData->floor, state);
}

void mapCreator::setCurrentBuildingByBuildingIndex(int buildingIndex) {
    // Turns on the floors' parent of one building and turns off the others. An index that fits
    // none turns them all off, until the maps are asked below.
    for (std::size_t i = 0; i < buildingList.size(); ++i)
        if (buildingList[i]->buildingFloorsParent)
            setActiveIfChanged(&buildingList[i]->buildingFloorsParent->object(), static_cast<int>(i) == buildingIndex);
    updateActiveFloors();
}

static void switchBuilding(const std::vector<ref<mapSystem>>& maps, int buildingIndex) {
    for (const auto& map : maps) {
        map->previousBuildingIndex = buildingIndex;  // he may be carried there with his map open
        map->updateCurrentBuilding(buildingIndex);
        map->updateCurrentFloorNumber();
    }
}

// For a character who is named by the caller. The scene is switched first, then his maps; without
// maps of his only the scene is touched.
void mapCreator::changeCurrentBuilding(int newCurrentBuildingIndex, ref<sceneObject> newCharacter) {
    setCurrentBuildingByBuildingIndex(newCurrentBuildingIndex);
    switchBuilding(mapsOf(newCharacter), newCurrentBuildingIndex);
}

// For a trigger, which must be the building's own map parent. Whose maps follow is decided by
// currentPlayerDetected, so that has to be set before the call.
void mapCreator::changeCurrentBuilding(ref<sceneObject> currentTriggerBuilding) {
    for (std::size_t i = 0; i < buildingList.size(); ++i) {
        if (!currentTriggerBuilding || !buildingList[i]->buildingMapParent
                || &buildingList[i]->buildingMapParent->object() != currentTriggerBuilding.get())
            continue;
        setCurrentBuildingByBuildingIndex(static_cast<int>(i));
        switchBuilding(mapsOf(currentPlayerDetected), static_cast<int>(i));
    }
}

// The way back from a floor's object to its two indices, or -1 twice. A null object is refused,
// because it would equal the first floor that has no object.
std::pair<int, int> mapCreator::buildingAndFloorOf(const ref<sceneObject>& floorObject) const {
    for (int b = 0; b < static_cast<int>(buildingList.size()); ++b)
        for (int f = 0; f < static_cast<int>(buildingList[b]->buildingFloorsList.size()); ++f)
            if (floorObject && buildingList[b]->buildingFloorsList[f]->floor == floorObject) return {b, f};
    return {-1, -1};
}

void mapCreator::changeCurrentFloor(ref<sceneObject> currentTriggerFloor) {
    const auto [b, f] = buildingAndFloorOf(currentTriggerFloor);
    if (f < 0) return;
    // The scene goes by the floor's number, the maps by its index, and the two may differ: a
    // cellar numbered -1 can be at index 0.
    setCurrentFloorByFloorNumber(b, buildingList[b]->buildingFloorsList[f]->floorNumber);
    for (const auto& map : mapsOf(currentPlayerDetected)) {
        map->currentFloorIndex = f;
        map->updateCurrentFloorNumber();
    }
}

void mapCreator::setCurrentMapPartIndex(int newValue) {
    // This follows currentCharacterToUse, not currentPlayerDetected as the changes of building and
    // floor do.
    for (const auto& map : mapsOf(currentCharacterToUse)) map->setCurrentMapPartIndex(newValue);
}

void mapCreator::setBuildingAndFloorInfoToObject(ref<sceneObject> objectToCheck, ref<transform> buildingParent,
        ref<transform> floorParent) {
    const auto information = objectToCheck ? objectToCheck->get<mapObjectInformation>() : nullptr;
    if (!information || !floorParent) return;
    const auto [b, f] = buildingAndFloorOf(&floorParent->object());
    // Written only if the floor really belongs to the building named with it, so the object never
    // gets a pair that does not fit together.
    if (f >= 0 && buildingList[b]->buildingMapParent == buildingParent) information->setNewBuildingAndFloorIndex(b, f);
}

// What is drawn

void mapCreator::enableOrDisabled2dMap(bool state, int buildingIndex) {
    const auto buildingData = building(buildingIndex);
    if (buildingData && buildingData->buildingFloorsParent) setActiveIfChanged(&buildingData->buildingFloorsParent->object(), state);
}

// Works on the parents of the 3d meshes, which a floor has only once addMapPart3dMeshToFloorParent
// has made one. Floors without are passed over.
void mapCreator::enableOrDisabled3dMap(bool state, int buildingIndex) {
    if (const auto buildingData = building(buildingIndex))
        for (const auto& floorData : buildingData->buildingFloorsList)
            if (floorData->mapPart3dMeshesParent) setActiveIfChanged(&floorData->mapPart3dMeshesParent->object(), state);
}

// In 2d the plan is one floor, in 3d all floors of the building. The plan shown before is hidden
// only if it is another one, but the new one is shown in any case, so its rooms are told again
// even when nothing else has changed.
void mapCreator::showPlanFor(const mapSystem& map) {
    const shownPlan next{map.currentBuildingIndex, map.mapViewIn2dActive ? map.currentFloorIndex : allFloors};
    if (!(next == lastShownPlan)) setPlanShown(lastShownPlan, false);
    setPlanShown(lastShownPlan = next, true);
}

// Hiding needs the same record that was used for showing, because it names the rooms to be
// reached.
void mapCreator::setPlanShown(shownPlan which, bool state) {
    const bool is3d = which.floorIndex == allFloors;
    if (is3d) enableOrDisabled3dMap(state, which.buildingIndex);
    const auto buildingData = building(which.buildingIndex);
    if (!buildingData) return;
    for (std::size_t f = 0; f < buildingData->buildingFloorsList.size(); ++f)
        if (is3d || static_cast<int>(f) == which.floorIndex)
            for (const auto& room : buildingData->buildingFloorsList[f]->mapTileBuilderList)
                if (room) room->setShownOnMap(state && !is3d, state && is3d);
}

void mapCreator::set3dMapPartMeshColor(color newColor, bool setOriginalColor, int currentBuildingIndex, int currentFloorIndex,
        int currentMapPartIndex) {
    const auto room = mapPartByIndex(currentBuildingIndex, currentFloorIndex, currentMapPartIndex);
    // If the original colour is asked for, newColor is not used.
    if (room) setOriginalColor ? room->setOriginal3dMapPartMaterialColor() : room->set3dMapPartMaterialColor(newColor);
}

// Finds the floor that lists the room and hangs the mesh under a parent of its own, apart from the
// flat rooms. It depends on dataLoaded, which fills mapPartsList.
void mapCreator::addMapPart3dMeshToFloorParent(ref<sceneObject> mapPart3dMesh, ref<sceneObject> mapPart) {
    for (const auto& buildingData : buildingList)
        for (const auto& floorData : buildingData->buildingFloorsList) {
            const auto found = std::ranges::find(floorData->mapPartsList, mapPart);
            if (found == floorData->mapPartsList.end()) continue;
            // Made with the first mesh of the floor and used for the rest.
            if (!floorData->mapPart3dMeshesParent)
                floorData->mapPart3dMeshesParent =
                        &world().create("Map Part3d Meshes Parent " + floorData->Name,
                                        buildingData->buildingMapParent ? &buildingData->buildingMapParent->object() : nullptr)
                                 ->transform;
            mapPart3dMesh->transform.setParent(floorData->mapPart3dMeshesParent);
            // The mesh of the last room in the list closes the floor: from then on the parent is
            // off until a 3d plan is shown. This expects the rooms to come in the order of the
            // list.
            if (found + 1 == floorData->mapPartsList.end()) floorData->mapPart3dMeshesParent->object().setActive(false);
            return;
        }
    logInformation("Map floor or map part " + (mapPart ? mapPart->name : "") + " not found");
}

// Only remembers the three; nothing is looked up until setBuildingAndFloorInfoToObject is called.
void buildingAndFloorObjectInfoSystem::setBuildingFloorInfo(ref<transform> newBuildingParent, ref<transform> newFloorParent,
        ref<mapCreator> newMapCreator) {
    buildingParent = newBuildingParent;
    floorParent = newFloorParent;
    mapCreatorManager = newMapCreator;
}

void buildingAndFloorObjectInfoSystem::setBuildingAndFloorInfoToObject() {
    // The object to change must be set beforehand. If it or the floor is missing, or the floor is
    // not in that building, the map creator leaves the object's indices as they were.
    if (mapCreatorManager)
        mapCreatorManager->setBuildingAndFloorInfoToObject(currentObjectToChangeBuildingInfo, buildingParent, floorParent);
}
