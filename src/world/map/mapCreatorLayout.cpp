// Tools that lay out the plan of a scene: buildings, floors, rooms, and the zones between them.
#include "core/behaviours/eventTriggerSystem.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapTileBuilder.h"

// Signed, so that sizes compare directly with the int indexes used here, where a negative index
// must fail a range test instead of turning into a huge unsigned number.
template <class T>
static int sizeOf(const std::vector<T>& list) {
    return static_cast<int>(list.size());
}

static void destroyNow(const ref<sceneObject>& what) {
    if (what) world().destroyNow(what);
}

static void destroyAll(std::vector<ref<sceneObject>>& list) {
    // The list is emptied before the first object goes, so code that runs during the destruction
    // finds no dying entries in it and cannot disturb this loop, which walks the old contents.
    for (const auto& what : std::exchange(list, {})) destroyNow(what);
}

static void destroyAndClear(ref<transform>& parent) {
    // The reference is nulled before the object goes. For the zones' parents that null is also the
    // sign for ensureParent to create a new one next time.
    if (const auto oldParent = std::exchange(parent, nullptr)) destroyNow(&oldParent->object());
}

// Removes one zone and ignores an index out of range. Later zones move down: of zones 0, 1 and 2,
// removing 1 leaves the old 2 at index 1.
static void destroyZone(std::vector<ref<sceneObject>>& list, int index, ref<transform>& parent) {
    if (index < 0 || index >= sizeOf(list)) return;
    destroyNow(list[index]);
    list.erase(list.begin() + index);
    // The parent goes with its last zone, so no empty holder stays in the scene.
    if (list.empty()) destroyAndClear(parent);
}

// Buildings, floors, rooms

void mapCreator::addNewBuilding() {
    // A copy of the shared pointer, not a reference into the list, so it stays valid even if
    // buildingList grows and moves its entries.
    const auto buildingData = buildingList.emplace_back(std::make_shared<buildingInfo>());
    // The new entry is already counted, so building names start from 1, while the floor names
    // below start from 0.
    buildingData->Name = "Building-" + threeDigits(sizeOf(buildingList));
    const auto root = world().create(buildingData->Name, &object());
    buildingData->buildingMapParent = &root->transform;
    buildingData->buildingFloorsParent = &world().create("Building Content", root)->transform;
    // The building has its index by now, and addNewFloor needs it together with
    // buildingFloorsParent. A new building therefore starts with one floor, which in turn starts
    // with one room.
    addNewFloor(sizeOf(buildingList) - 1);
}

void mapCreator::addNewFloor(int buildingIndex) {
    const auto buildingData = building(buildingIndex);
    if (!buildingData || !buildingData->buildingFloorsParent) return;
    const auto floorData = std::make_shared<floorInfo>();
    // Read before the push below, so it is also the index the floor is about to get: with two
    // floors present, the new one has number 2 and index 2.
    floorData->floorNumber = sizeOf(buildingData->buildingFloorsList);
    floorData->Name = "Floor-" + threeDigits(floorData->floorNumber);
    floorData->floor = world().create(floorData->Name, &buildingData->buildingFloorsParent->object());
    // Must come before the room is added, since addNewMapPartFromMapCreator looks the floor up by
    // its index.
    buildingData->buildingFloorsList.push_back(floorData);
    addNewMapPartFromMapCreator(buildingIndex, floorData->floorNumber);
}

// Creates a room below the floor object and tells its builder where it belongs. Without floorData
// the room is still made, with index 0, but no list knows it.
static ref<sceneObject> makeMapPart(mapCreator& creator, const ref<sceneObject>& floorObject, int buildingIndex, int floorIndex,
        mapCreator::floorInfo* floorData) {
    // Counts from 0 while the name counts from 1: on a floor with four rooms the new one has index
    // 4 and a name made from 5.
    const int index = floorData ? sizeOf(floorData->mapPartsList) : 0;
    const auto room = world().create(threeDigits(index + 1), floorObject);
    room->transform.setLocalRotation(rotation::fromEuler(90, 0, 0));
    const auto builder = room->add<mapTileBuilder>();
    builder->mapManager = &creator;
    builder->mapPartParent = &floorObject->transform;
    builder->mapPartBuildingIndex = buildingIndex;
    builder->mapPartFloorIndex = floorIndex;
    builder->mapPartIndex = index;
    // Both lists grow together, which keeps a room and its builder at the same index.
    if (floorData) floorData->mapPartsList.push_back(room), floorData->mapTileBuilderList.push_back(builder);
    return room;
}

void mapCreator::addNewMapPartFromMapCreator(int buildingIndex, int floorIndex) {
    const auto floorData = floor(buildingIndex, floorIndex);
    if (!floorData || !floorData->floor) return;
    const auto room = makeMapPart(*this, floorData->floor, buildingIndex, floorIndex, floorData.get());
    // Rooms on the floor at index 0 are moved to the zero position; rooms of other floors stay
    // where world().create put them.
    if (floorIndex == 0) room->transform.setPosition({});
}

// For callers that hold the floor's transform instead of indexes. A null parent does nothing.
void mapCreator::addNewMapPart(ref<transform> mapPartParent) {
    if (!mapPartParent) return;
    const auto [b, f] = buildingAndFloorOf(&mapPartParent->object());
    makeMapPart(*this, &mapPartParent->object(), b, f, floor(b, f).get());
}

void mapCreator::duplicateMapPart(ref<transform> mapPartParent, ref<sceneObject> mapPartToDuplicate) {
    // Without a parent the pair (-1, -1) stands for no floor, so the test below ends the call
    // before anything is copied.
    const auto [b, f] = mapPartParent ? buildingAndFloorOf(&mapPartParent->object()) : std::pair(-1, -1);
    const auto floorData = floor(b, f);
    if (!floorData || !mapPartToDuplicate) return;
    const auto room = world().copy(mapPartToDuplicate, &mapPartParent->object());
    // Name and index are both taken before the pushes: a copy made on a floor with three rooms
    // gets a name from 4 and index 3.
    room->name = threeDigits(sizeOf(floorData->mapPartsList) + 1);
    const auto builder = room->get<mapTileBuilder>();
    if (builder) builder->setMapPartIndex(sizeOf(floorData->mapTileBuilderList));
    floorData->mapPartsList.push_back(room);
    // Pushed even when the copy has no builder, so that the two lists stay parallel.
    floorData->mapTileBuilderList.push_back(builder);
}

void mapCreator::removeMapPart(int buildingIndex, int floorIndex, int mapPartIndex) {
    const auto floorData = floor(buildingIndex, floorIndex);
    if (!floorData || mapPartIndex < 0 || mapPartIndex >= sizeOf(floorData->mapPartsList)) return;
    // Has to take effect at once: GetAllFloorParts rebuilds the lists from the floor's children
    // and would list the room again if it were still among them. Later rooms then move down, so of
    // rooms 0, 1 and 2, removing 1 gives the old 2 index 1.
    destroyNow(floorData->mapPartsList[mapPartIndex]);
    GetAllFloorParts(buildingIndex, floorIndex);
}

void mapCreator::removeMapPart(ref<transform> mapPartParent, ref<sceneObject> mapPartToDelete) {
    const auto [b, f] = mapPartParent ? buildingAndFloorOf(&mapPartParent->object()) : std::pair(-1, -1);
    destroyNow(mapPartToDelete);
    GetAllFloorParts(b, f);
}

// Works from the lists, not from the scene tree: a child of the floor that GetAllFloorParts has
// not gathered yet is left in place.
void mapCreator::removeAllMapParts(int buildingIndex, int floorIndex) {
    if (const auto floorData = floor(buildingIndex, floorIndex)) destroyAll(floorData->mapPartsList), floorData->mapTileBuilderList.clear();
}

// Rebuilds both room lists from the children of the floor object and renumbers the rooms in that
// order. The tree decides here, so this also picks up rooms that were added, deleted or reordered
// by hand. It can be repeated freely, as the lists are cleared first.
void mapCreator::GetAllFloorParts(int buildingIndex, int floorIndex) {
    const auto floorData = floor(buildingIndex, floorIndex);
    if (!floorData || !floorData->floor) return;
    logInformation("Updating info of building " + toText(buildingIndex) + " " + buildingList[buildingIndex]->Name);
    floorData->mapPartsList.clear();
    floorData->mapTileBuilderList.clear();
    // Walks a copy of the child list, so nothing done to a room in the loop can upset the
    // iteration.
    for (const transform* child : std::vector(floorData->floor->transform.children())) {
        const int index = sizeOf(floorData->mapPartsList);
        const auto builder = child->object().get<mapTileBuilder>();
        logInformation("Updating info of floor " + toText(index) + " " + floorData->Name);
        floorData->mapPartsList.push_back(&child->object());
        // May be null, for a child without a builder. The place is kept so that indexes in both
        // lists agree, and loops over the builders have to skip nulls.
        floorData->mapTileBuilderList.push_back(builder);
        child->object().name = threeDigits(index + 1);
        if (!builder) continue;
        builder->setMapManager(this);
        builder->setInternalName(threeDigits(index + 1));
        builder->setMapPartParent(&floorData->floor->transform);
        // Indexes are written again on each pass because they go stale as soon as an earlier
        // building, floor or room is taken out.
        builder->setMapPartBuildingIndex(buildingIndex);
        builder->setMapPartFlooorIndex(floorIndex);
        builder->setMapPartIndex(index);
    }
}

// Refreshes the rooms of the whole plan. It finds new rooms on known floors, but adds no buildings
// or floors to the lists.
void mapCreator::getAllBuildings() {
    for (int b = 0; b < sizeOf(buildingList); ++b)
        for (int f = 0; f < sizeOf(buildingList[b]->buildingFloorsList); ++f) GetAllFloorParts(b, f);
}

// Takes a floor out with its rooms and zones, then renumbers the building's remaining rooms. The
// local shared pointer keeps the record alive after the erase.
void mapCreator::removeFloor(int buildingIndex, int floorIndex) {
    const auto floorData = floor(buildingIndex, floorIndex);
    if (!floorData) return;
    removeAllMapParts(buildingIndex, floorIndex);
    // The floor's zones hang under the building's root, so destroying the floor object would leave
    // them behind. This helper finds the floor by index and must run before the erase, after which
    // the same index means the next floor.
    removeTriggerToChangeFloorList(buildingIndex, floorIndex);
    destroyNow(floorData->floor);
    auto& floors = buildingList[buildingIndex]->buildingFloorsList;
    floors.erase(floors.begin() + floorIndex);
    // Floors behind the removed one have moved down by one, and their builders still hold the old
    // floor index. Other buildings are not affected.
    for (int f = 0; f < sizeOf(floors); ++f) GetAllFloorParts(buildingIndex, f);
}

// Takes index 0 again and again, because the remaining floors move down after each removal. The
// building is looked up anew each time, and a wrong index ends the loop at once.
void mapCreator::removeAllFloors(int buildingIndex) {
    while (building(buildingIndex) && !building(buildingIndex)->buildingFloorsList.empty()) removeFloor(buildingIndex, 0);
}

void mapCreator::removeBuilding(int buildingIndex) {
    const auto buildingData = building(buildingIndex);
    if (!buildingData) return;
    // Has to come while the building is still in buildingList, since floors are found through its
    // index.
    removeAllFloors(buildingIndex);
    destroyAndClear(buildingData->buildingMapParent);
    buildingList.erase(buildingList.begin() + buildingIndex);
    // Later buildings have moved down, and their rooms store the building index: after building 1
    // of three is removed, the rooms of the old building 2 must say 1.
    getAllBuildings();
}

// Relies on removeBuilding(0) erasing one entry per call; if that call could return without
// erasing, the loop would not end.
void mapCreator::removeAllBuildings() {
    while (!buildingList.empty()) removeBuilding(0);
}

// Copies the record's Name to the scene object, so Name has to be changed first. The object's own
// name is never read back.
void mapCreator::renameFloor(int buildingIndex, int floorIndex) {
    if (const auto floorData = floor(buildingIndex, floorIndex); floorData && floorData->floor) floorData->floor->name = floorData->Name;
}

void mapCreator::renameBuilding(int index) {
    if (const auto buildingData = building(index); buildingData && buildingData->buildingMapParent)
        buildingData->buildingMapParent->object().name = buildingData->Name;
}

// Zones

ref<sceneObject> mapCreator::makeZone(const ref<sceneObject>& source, const ref<transform>& parent, const std::string& name) {
    // An empty result means that nothing was made; callers must test it before they connect or
    // list the zone.
    if (!source || !parent) return {};
    const auto zone = world().copy(source, parent->position(), {}, &parent->object());
    zone->name = name;
    if (mapPartEnabledTriggerScale != vector3::zero) zone->transform.setLocalScale(mapPartEnabledTriggerScale);
    return zone;
}

// Takes the record's field by reference, so a parent created here is stored there and shared by
// later zones. Without a parent or a grandparent the result is null, and makeZone then makes
// nothing.
static ref<transform> ensureParent(ref<transform>& parent, const std::string& name, const ref<transform>& grandparent) {
    if (!parent && grandparent) parent = &world().create(name, &grandparent->object())->transform;
    return parent;
}

// Points the zone's first event at the creator; further events and other settings stay as they
// are. A zone without a trigger system or without events is left unconnected, yet its caller still
// lists it.
static void connectTrigger(const ref<sceneObject>& zone, mapCreator& receiver, const ref<sceneObject>& objectToSend) {
    const auto trigger = zone->get<eventTriggerSystem>();
    if (!trigger || trigger->eventList.empty()) return;
    trigger->eventList.front()->objectToCall = &receiver.object();
    trigger->eventList.front()->objectToSend = objectToSend;
}

void mapCreator::addTriggerToChangeFloor(int buildingIndex, int floorIndex) {
    const auto floorData = floor(buildingIndex, floorIndex);
    if (!floorData) return;
    const std::string number = toText(floorData->floorNumber);
    // The zone is numbered by the count before it is added: the first one for floor number 2 is
    // called "Trigger To Change Floor 2-0".
    const auto zone = makeZone(triggerToChangeFloorTemplate,
            ensureParent(floorData->currentFloorParent, "Trigger Parent Floor " + number, buildingList[buildingIndex]->buildingMapParent),
            "Trigger To Change Floor " + number + "-" + toText(sizeOf(floorData->triggerToChangeFloorList)));
    if (!zone) return;
    // The event hands over the floor's scene object, not an index, so later renumbering does not
    // make the zone out of date.
    connectTrigger(zone, *this, floorData->floor);
    floorData->triggerToChangeFloorList.push_back(zone);
}

void mapCreator::removeTriggerToChangeFloor(int buildingIndex, int floorIndex, int triggerIndex) {
    if (const auto floorData = floor(buildingIndex, floorIndex))
        destroyZone(floorData->triggerToChangeFloorList, triggerIndex, floorData->currentFloorParent);
}

// Clears the zones and their common parent in one go, whereas destroyZone drops the parent only
// with the last zone.
void mapCreator::removeTriggerToChangeFloorList(int buildingIndex, int floorIndex) {
    if (const auto floorData = floor(buildingIndex, floorIndex))
        destroyAll(floorData->triggerToChangeFloorList), destroyAndClear(floorData->currentFloorParent);
}

void mapCreator::addTriggerToChangeBuilding(int buildingIndex) {
    const auto buildingData = building(buildingIndex);
    if (!buildingData) return;
    const auto zone = makeZone(triggerToChangeBuildingTemplate,
            ensureParent(buildingData->triggerToChangeBuildingParent, "Trigger Parent Building " + buildingData->Name,
                    buildingData->buildingMapParent),
            "Trigger To Change Building-" + buildingData->Name + "-" + toText(sizeOf(buildingData->triggerToChangeBuildingList)));
    if (!zone) return;
    // Sends the building's root object, where a floor zone sends the floor object.
    connectTrigger(zone, *this, &buildingData->buildingMapParent->object());
    buildingData->triggerToChangeBuildingList.push_back(zone);
}

void mapCreator::removeTriggerToChangeBuilding(int buildingIndex, int triggerIndex) {
    if (const auto buildingData = building(buildingIndex))
        destroyZone(buildingData->triggerToChangeBuildingList, triggerIndex, buildingData->triggerToChangeBuildingParent);
}

void mapCreator::removeTriggerToChangeBuildingList(int buildingIndex) {
    if (const auto buildingData = building(buildingIndex))
        destroyAll(buildingData->triggerToChangeBuildingList), destroyAndClear(buildingData->triggerToChangeBuildingParent);
}

void mapCreator::addTriggerToDynamicObject(int buildingIndex, int floorIndex) {
    const auto buildingData = building(buildingIndex);
    const auto floorData = floor(buildingIndex, floorIndex);
    // Testing the floor is enough, as a floor is only found inside an existing building.
    if (!floorData) return;
    const auto zone = makeZone(triggerToChangeDynamicObjectTemplate,
            ensureParent(buildingData->triggerToChangeDynamicObjectsParent, "Trigger Dynamic Objects " + buildingData->Name,
                    buildingData->buildingMapParent),
            "Trigger Dynamic Object-" + buildingData->Name + "-" + floorData->Name + " "
                    + toText(sizeOf(buildingData->triggerForDynamicObjectsList) + 1));
    if (!zone) return;
    // These zones get their target through a component instead of an event. They keep the
    // transforms of building and floor, which stay right when indexes move.
    if (const auto info = zone->get<buildingAndFloorObjectInfoSystem>())
        info->setBuildingFloorInfo(buildingData->buildingMapParent, &floorData->floor->transform, this);
    buildingData->triggerForDynamicObjectsList.push_back(zone);
}

void mapCreator::removeTriggerToDynamicObject(int buildingIndex, int triggerIndex) {
    if (const auto buildingData = building(buildingIndex))
        destroyZone(buildingData->triggerForDynamicObjectsList, triggerIndex, buildingData->triggerToChangeDynamicObjectsParent);
}

void mapCreator::removeTriggerToDynamicObjectList(int buildingIndex) {
    if (const auto buildingData = building(buildingIndex))
        destroyAll(buildingData->triggerForDynamicObjectsList), destroyAndClear(buildingData->triggerToChangeDynamicObjectsParent);
}

void mapCreator::addCameraPositionOnMapMenu(int buildingIndex) {
    const auto buildingData = building(buildingIndex);
    if (!buildingData || !buildingData->buildingMapParent) return;
    buildingData->cameraPositionOnMapMenu =
            &world().create(buildingData->Name + "-Camera Position On Map Menu", &buildingData->buildingMapParent->object())->transform;
    // Set as a world rotation, so it does not depend on how the building is turned, unlike the
    // local rotation given to rooms.
    buildingData->cameraPositionOnMapMenu->setRotation(rotation::fromEuler(90, 0, 0));
}

// One room, or many

void mapCreator::enableOrDisableFloorPart(bool state, int buildingIndex, int floorIndex, int mapPartIndex) {
    if (const auto room = mapPartByIndex(buildingIndex, floorIndex, mapPartIndex)) room->setMapPartEnabledState(state);
}

// Goes through the builders directly and skips nulls, which stand for children of the floor that
// have no mapTileBuilder.
void mapCreator::enableOrDisableAllFloorParts(bool state, int buildingIndex, int floorIndex) {
    if (const auto floorData = floor(buildingIndex, floorIndex))
        for (const auto& room : floorData->mapTileBuilderList)
            if (room) room->setMapPartEnabledState(state);
}

void mapCreator::enableOrDisableBuilding(bool state, int buildingIndex) {
    if (const auto buildingData = building(buildingIndex))
        for (int f = 0; f < sizeOf(buildingData->buildingFloorsList); ++f) enableOrDisableAllFloorParts(state, buildingIndex, f);
}

void mapCreator::enableOrDisableAllBuildings(bool state) {
    for (int b = 0; b < sizeOf(buildingList); ++b) enableOrDisableBuilding(state, b);
}

// Visits the rooms in plan order and passes each with its floor's record. It walks the lists
// themselves, not copies as forEachMap does, so an action must not add or remove buildings, floors
// or rooms.
static void forEachMapPart(const mapCreator& creator, const std::function<void(mapTileBuilder&, const mapCreator::floorInfo&)>& action) {
    for (const auto& buildingData : creator.buildingList)
        for (const auto& floorData : buildingData->buildingFloorsList)
            for (const auto& room : floorData->mapTileBuilderList)
                if (room) action(*room, *floorData);
}

void mapCreator::calculateAllMapTileMesh() {
    forEachMapPart(*this, [](mapTileBuilder& room, const floorInfo&) { room.calculateMapTileMesh(); });
}

void mapCreator::removeAllMapTileMesh() {
    forEachMapPart(*this, [](mapTileBuilder& room, const floorInfo&) { room.removeMapTileRenderer(); });
}

void mapCreator::generateMapPart3dMesh() {
    forEachMapPart(*this, [&](mapTileBuilder& room, const floorInfo& floorData) {
        if (!floorData.floorEnabled) room.generateMapPart3dMesh(mapPart3dHeight);
    });
}

void mapCreator::removeMapPart3dMesh() {
    forEachMapPart(*this, [](mapTileBuilder& room, const floorInfo& floorData) {
        if (!floorData.floorEnabled) room.removeMapPart3dMesh();
    });
}

void mapCreator::enableOrDisableMapPart3dMesh(bool state) {
    forEachMapPart(*this, [&](mapTileBuilder& room, const floorInfo& floorData) {
        if (!floorData.floorEnabled) room.enableOrDisableMapPart3dMesh(state);
    });
}

void mapCreator::updateMapPart3dMeshPosition() {
    forEachMapPart(*this, [&](mapTileBuilder& room, const floorInfo& floorData) {
        if (!floorData.floorEnabled) room.updateMapPart3dMeshPosition(mapPart3dOffset);
    });
}

// A switch, not a setter: each call flips the creator's flag and gives the new value to all rooms,
// overwriting what setGenerate3dMapPartMeshStateToFloor chose for single floors.
void mapCreator::setGenerate3dMapPartMeshState() {
    generate3dMapPartMesh = !generate3dMapPartMesh;
    forEachMapPart(*this, [&](mapTileBuilder& room, const floorInfo&) { room.setGenerate3dMapPartMeshState(generate3dMapPartMesh); });
}

// Changes only the rooms of one floor; the creator's own generate3dMapPartMesh stays as it was.
void mapCreator::setGenerate3dMapPartMeshStateToFloor(bool value, int buildingIndex, int floorIndex) {
    if (const auto floorData = floor(buildingIndex, floorIndex))
        for (const auto& room : floorData->mapTileBuilderList)
            if (room) room->setGenerate3dMapPartMeshState(value);
}

// Numbers all components anew from 1, so an object's ID may differ from the one it had before.
// With three of them the IDs are 1, 2 and 3, the counter ends at 4, and
// getAndIncreaselastMapObjectInformationIDAssigned next returns 5.
void mapCreator::setMapObjectInformationID() {
    lastMapObjectInformationIDAssigned = 1;
    for (const auto& information : world().all<mapObjectInformation>()) {
        information->assignID(lastMapObjectInformationIDAssigned);
        // The counter is raised inside this log call, after its value is read for the text.
        // Without this line each component would get ID 1.
        logInformation(information->object().name + " with ID: " + toText(lastMapObjectInformationIDAssigned++));
    }
    logInformation("\n Object ID assigned to every map object information component in the level");
}

void mapCreator::updateMapObjectInformationMapSystem() {
    for (const auto& information : world().all<mapObjectInformation>()) information->getCurrentMapManager();
    logInformation("\n Map Object Information components in the level updated");
}

void mapCreator::setMapIconTypes(int mapSystemIndex) {
    // Copies shared pointers, not the icon types themselves, so the creator and that map then work
    // on the same mapIconType objects.
    if (mapSystemIndex >= 0 && mapSystemIndex < sizeOf(mapSystemInfoList) && mapSystemInfoList[mapSystemIndex]->mainMapSystem)
        mapIconTypes = mapSystemInfoList[mapSystemIndex]->mainMapSystem->mapIconTypes;
}

// The opposite direction of setMapIconTypes: one map's types can be taken over there and then
// handed to all listed maps here.
void mapCreator::updateMapIconTypesOnMapSystem() {
    for (const auto& playerInfo : mapSystemInfoList)
        if (playerInfo->mainMapSystem) playerInfo->mainMapSystem->updateMapIconTypes(mapIconTypes);
}
