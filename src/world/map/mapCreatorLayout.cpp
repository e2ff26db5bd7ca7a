// Tools that lay out the plan of a scene: buildings, floors, rooms, and the zones between them.
#include "core/behaviours/eventTriggerSystem.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapTileBuilder.h"

template <class T> static int sizeOf(const std::vector<T>& list) { return static_cast<int>(list.size()); }
static void destroy(const ref<sceneObject>& what) { if (what) world().destroyNow(what); }
static void destroyAll(std::vector<ref<sceneObject>>& list) { for (const auto& what : std::exchange(list, {})) destroy(what); }
static void destroyParent(ref<transform>& parent) { if (const auto gone = std::exchange(parent, nullptr)) destroy(&gone->object()); }
static void destroyOne(std::vector<ref<sceneObject>>& list, int index, ref<transform>& parent) {
    if (index < 0 || index >= sizeOf(list)) return;
    destroy(list[index]);
    list.erase(list.begin() + index);
    if (list.empty()) destroyParent(parent);
}

// Buildings, floors, rooms

void mapCreator::addNewBuilding() {
    const auto its = buildingList.emplace_back(std::make_shared<buildingInfo>());
    its->Name = "Building-" + numbered(sizeOf(buildingList));
    const auto root = world().create(its->Name, &object());
    its->buildingMapParent = &root->transform;
    its->buildingFloorsParent = &world().create("Building Content", root)->transform;
    addNewFloor(sizeOf(buildingList) - 1);
}
void mapCreator::addNewFloor(int buildingIndex) {
    const auto its = building(buildingIndex);
    if (!its || !its->buildingFloorsParent) return;
    const auto level = std::make_shared<floorInfo>();
    level->floorNumber = sizeOf(its->buildingFloorsList);
    level->Name = "Floor-" + numbered(level->floorNumber);
    level->floor = world().create(level->Name, &its->buildingFloorsParent->object());
    its->buildingFloorsList.push_back(level);
    addNewMapPartFromMapCreator(buildingIndex, level->floorNumber);
}
static ref<sceneObject> makeRoom(mapCreator& of, const ref<sceneObject>& story, int building, int floor, mapCreator::floorInfo* level) {
    const int index = level ? sizeOf(level->mapPartsList) : 0;
    const auto room = world().create(numbered(index + 1), story);
    room->transform.setLocalRotation(rotation::fromEuler(90, 0, 0));
    const auto builder = room->add<mapTileBuilder>();
    builder->mapManager = &of;
    builder->mapPartParent = &story->transform;
    builder->mapPartBuildingIndex = building;
    builder->mapPartFloorIndex = floor;
    builder->mapPartIndex = index;
    if (level) level->mapPartsList.push_back(room), level->mapTileBuilderList.push_back(builder);
    return room;
}
void mapCreator::addNewMapPartFromMapCreator(int buildingIndex, int floorIndex) {
    const auto level = floor(buildingIndex, floorIndex);
    if (!level || !level->floor) return;
    const auto room = makeRoom(*this, level->floor, buildingIndex, floorIndex, level.get());
    if (floorIndex == 0) room->transform.setPosition({});
}
void mapCreator::addNewMapPart(ref<transform> mapPartParent) {
    if (!mapPartParent) return;
    const auto [b, f] = floorOf(&mapPartParent->object());
    makeRoom(*this, &mapPartParent->object(), b, f, floor(b, f).get());
}
void mapCreator::duplicateMapPart(ref<transform> mapPartParent, ref<sceneObject> mapPartToDuplicate) {
    const auto [b, f] = mapPartParent ? floorOf(&mapPartParent->object()) : std::pair(-1, -1);
    const auto level = floor(b, f);
    if (!level || !mapPartToDuplicate) return;
    const auto room = world().copy(mapPartToDuplicate, &mapPartParent->object());
    room->name = numbered(sizeOf(level->mapPartsList) + 1);
    const auto builder = room->get<mapTileBuilder>();
    if (builder) builder->setMapPartIndex(sizeOf(level->mapTileBuilderList));
    level->mapPartsList.push_back(room);
    level->mapTileBuilderList.push_back(builder);
}
void mapCreator::removeMapPart(int buildingIndex, int floorIndex, int mapPartIndex) {
    const auto level = floor(buildingIndex, floorIndex);
    if (!level || mapPartIndex < 0 || mapPartIndex >= sizeOf(level->mapPartsList)) return;
    destroy(level->mapPartsList[mapPartIndex]);
    GetAllFloorParts(buildingIndex, floorIndex);
}
void mapCreator::removeMapPart(ref<transform> mapPartParent, ref<sceneObject> mapPartToDelete) {
    const auto [b, f] = mapPartParent ? floorOf(&mapPartParent->object()) : std::pair(-1, -1);
    destroy(mapPartToDelete);
    GetAllFloorParts(b, f);
}
void mapCreator::removeAllMapParts(int buildingIndex, int floorIndex) {
    if (const auto level = floor(buildingIndex, floorIndex)) destroyAll(level->mapPartsList), level->mapTileBuilderList.clear();
}
void mapCreator::GetAllFloorParts(int buildingIndex, int floorIndex) {
    const auto level = floor(buildingIndex, floorIndex);
    if (!level || !level->floor) return;
    logInformation("Updating info of building " + toText(buildingIndex) + " " + buildingList[buildingIndex]->Name);
    level->mapPartsList.clear();
    level->mapTileBuilderList.clear();
    for (const transform* child : std::vector(level->floor->transform.children())) {
        const int index = sizeOf(level->mapPartsList);
        const auto builder = child->object().get<mapTileBuilder>();
        logInformation("Updating info of floor " + toText(index) + " " + level->Name);
        level->mapPartsList.push_back(&child->object());
        level->mapTileBuilderList.push_back(builder);
        child->object().name = numbered(index + 1);
        if (!builder) continue;
        builder->setMapManager(this);
        builder->setInternalName(numbered(index + 1));
        builder->setMapPartParent(&level->floor->transform);
        builder->setMapPartBuildingIndex(buildingIndex);
        builder->setMapPartFlooorIndex(floorIndex);
        builder->setMapPartIndex(index);
    }
}
void mapCreator::getAllBuildings() { for (int b = 0; b < sizeOf(buildingList); ++b) for (int f = 0; f < sizeOf(buildingList[b]->buildingFloorsList); ++f) GetAllFloorParts(b, f); }
void mapCreator::removeFloor(int buildingIndex, int floorIndex) {
    const auto level = floor(buildingIndex, floorIndex);
    if (!level) return;
    removeAllMapParts(buildingIndex, floorIndex);
    removeTriggerToChangeFloorList(buildingIndex, floorIndex);
    destroy(level->floor);
    auto& floors = buildingList[buildingIndex]->buildingFloorsList;
    floors.erase(floors.begin() + floorIndex);
    for (int f = 0; f < sizeOf(floors); ++f) GetAllFloorParts(buildingIndex, f);
}
void mapCreator::removeAllFloors(int buildingIndex) { while (building(buildingIndex) && !building(buildingIndex)->buildingFloorsList.empty()) removeFloor(buildingIndex, 0); }
void mapCreator::removeBuilding(int buildingIndex) {
    const auto its = building(buildingIndex);
    if (!its) return;
    removeAllFloors(buildingIndex);
    destroyParent(its->buildingMapParent);
    buildingList.erase(buildingList.begin() + buildingIndex);
    getAllBuildings();
}
void mapCreator::removeAllBuildings() { while (!buildingList.empty()) removeBuilding(0); }
void mapCreator::renameFloor(int buildingIndex, int floorIndex) { if (const auto level = floor(buildingIndex, floorIndex); level && level->floor) level->floor->name = level->Name; }
void mapCreator::renameBuilding(int index) { if (const auto its = building(index); its && its->buildingMapParent) its->buildingMapParent->object().name = its->Name; }

// Zones

ref<sceneObject> mapCreator::placeZone(const ref<sceneObject>& pattern, const ref<transform>& parent, const std::string& name) {
    if (!pattern || !parent) return {};
    const auto zone = world().copy(pattern, parent->position(), {}, &parent->object());
    zone->name = name;
    if (mapPartEnabledTriggerScale != vector3::zero) zone->transform.setLocalScale(mapPartEnabledTriggerScale);
    return zone;
}
static ref<transform> parentOf(ref<transform>& its, const std::string& name, const ref<transform>& below) {
    if (!its && below) its = &world().create(name, &below->object())->transform;
    return its;
}
static void sends(const ref<sceneObject>& zone, mapCreator& to, const ref<sceneObject>& what) {
    const auto trigger = zone->get<eventTriggerSystem>();
    if (!trigger || trigger->eventList.empty()) return;
    trigger->eventList.front()->objectToCall = &to.object();
    trigger->eventList.front()->objectToSend = what;
}
void mapCreator::addTriggerToChangeFloor(int buildingIndex, int floorIndex) {
    const auto level = floor(buildingIndex, floorIndex);
    if (!level) return;
    const std::string number = toText(level->floorNumber);
    const auto zone = placeZone(triggerToChangeFloorTemplate, parentOf(level->currentFloorParent, "Trigger Parent Floor " + number, buildingList[buildingIndex]->buildingMapParent),
                                "Trigger To Change Floor " + number + "-" + toText(sizeOf(level->triggerToChangeFloorList)));
    if (!zone) return;
    sends(zone, *this, level->floor);
    level->triggerToChangeFloorList.push_back(zone);
}
void mapCreator::removeTriggerToChangeFloor(int buildingIndex, int floorIndex, int triggerIndex) {
    if (const auto level = floor(buildingIndex, floorIndex)) destroyOne(level->triggerToChangeFloorList, triggerIndex, level->currentFloorParent);
}
void mapCreator::removeTriggerToChangeFloorList(int buildingIndex, int floorIndex) {
    if (const auto level = floor(buildingIndex, floorIndex)) destroyAll(level->triggerToChangeFloorList), destroyParent(level->currentFloorParent);
}
void mapCreator::addTriggerToChangeBuilding(int buildingIndex) {
    const auto its = building(buildingIndex);
    if (!its) return;
    const auto zone = placeZone(triggerToChangeBuildingTemplate, parentOf(its->triggerToChangeBuildingParent, "Trigger Parent Building " + its->Name, its->buildingMapParent),
                                "Trigger To Change Building-" + its->Name + "-" + toText(sizeOf(its->triggerToChangeBuildingList)));
    if (!zone) return;
    sends(zone, *this, &its->buildingMapParent->object());
    its->triggerToChangeBuildingList.push_back(zone);
}
void mapCreator::removeTriggerToChangeBuilding(int buildingIndex, int triggerIndex) {
    if (const auto its = building(buildingIndex)) destroyOne(its->triggerToChangeBuildingList, triggerIndex, its->triggerToChangeBuildingParent);
}
void mapCreator::removeTriggerToChangeBuildingList(int buildingIndex) {
    if (const auto its = building(buildingIndex)) destroyAll(its->triggerToChangeBuildingList), destroyParent(its->triggerToChangeBuildingParent);
}
void mapCreator::addTriggerToDynamicObject(int buildingIndex, int floorIndex) {
    const auto its = building(buildingIndex);
    const auto level = floor(buildingIndex, floorIndex);
    if (!level) return;
    const auto zone = placeZone(triggerToChangeDynamicObjectTemplate, parentOf(its->triggerToChangeDynamicObjectsParent, "Trigger Dynamic Objects " + its->Name, its->buildingMapParent),
                                "Trigger Dynamic Object-" + its->Name + "-" + level->Name + " " + toText(sizeOf(its->triggerForDynamicObjectsList) + 1));
    if (!zone) return;
    if (const auto info = zone->get<buildingAndFloorObjectInfoSystem>()) info->setBuildingFloorInfo(its->buildingMapParent, &level->floor->transform, this);
    its->triggerForDynamicObjectsList.push_back(zone);
}
void mapCreator::removeTriggerToDynamicObject(int buildingIndex, int triggerIndex) {
    if (const auto its = building(buildingIndex)) destroyOne(its->triggerForDynamicObjectsList, triggerIndex, its->triggerToChangeDynamicObjectsParent);
}
void mapCreator::removeTriggerToDynamicObjectList(int buildingIndex) {
    if (const auto its = building(buildingIndex)) destroyAll(its->triggerForDynamicObjectsList), destroyParent(its->triggerToChangeDynamicObjectsParent);
}
void mapCreator::addCameraPositionOnMapMenu(int buildingIndex) {
    const auto its = building(buildingIndex);
    if (!its || !its->buildingMapParent) return;
    its->cameraPositionOnMapMenu = &world().create(its->Name + "-Camera Position On Map Menu", &its->buildingMapParent->object())->transform;
    its->cameraPositionOnMapMenu->setRotation(rotation::fromEuler(90, 0, 0));
}

// All rooms at once

void mapCreator::enableOrDisableFloorPart(bool state, int buildingIndex, int floorIndex, int mapPartIndex) {
    if (const auto room = part(buildingIndex, floorIndex, mapPartIndex)) room->setMapPartEnabledState(state);
}
void mapCreator::enableOrDisableAllFloorParts(bool state, int buildingIndex, int floorIndex) {
    if (const auto level = floor(buildingIndex, floorIndex)) for (const auto& room : level->mapTileBuilderList) if (room) room->setMapPartEnabledState(state);
}
void mapCreator::enableOrDisableBuilding(bool state, int buildingIndex) {
    if (const auto its = building(buildingIndex)) for (int f = 0; f < sizeOf(its->buildingFloorsList); ++f) enableOrDisableAllFloorParts(state, buildingIndex, f);
}
void mapCreator::enableOrDisableAllBuildings(bool state) { for (int b = 0; b < sizeOf(buildingList); ++b) enableOrDisableBuilding(state, b); }
static void forRooms(const mapCreator& of, const std::function<void(mapTileBuilder&, const mapCreator::floorInfo&)>& act) {
    for (const auto& its : of.buildingList) for (const auto& level : its->buildingFloorsList) for (const auto& room : level->mapTileBuilderList) if (room) act(*room, *level);
}
void mapCreator::calculateAllMapTileMesh() { forRooms(*this, [](mapTileBuilder& room, const floorInfo&) { room.calculateMapTileMesh(); }); }
void mapCreator::removeAllMapTileMesh() { forRooms(*this, [](mapTileBuilder& room, const floorInfo&) { room.removeMapTileRenderer(); }); }
void mapCreator::generateMapPart3dMesh() { forRooms(*this, [&](mapTileBuilder& room, const floorInfo& level) { if (!level.floorEnabled) room.generateMapPart3dMesh(mapPart3dHeight); }); }
void mapCreator::removeMapPart3dMesh() { forRooms(*this, [](mapTileBuilder& room, const floorInfo& level) { if (!level.floorEnabled) room.removeMapPart3dMesh(); }); }
void mapCreator::enableOrDisableMapPart3dMesh(bool state) { forRooms(*this, [&](mapTileBuilder& room, const floorInfo& level) { if (!level.floorEnabled) room.enableOrDisableMapPart3dMesh(state); }); }
void mapCreator::updateMapPart3dMeshPosition() { forRooms(*this, [&](mapTileBuilder& room, const floorInfo& level) { if (!level.floorEnabled) room.updateMapPart3dMeshPosition(mapPart3dOffset); }); }
void mapCreator::setGenerate3dMapPartMeshState() {
    generate3dMapPartMesh = !generate3dMapPartMesh;
    forRooms(*this, [&](mapTileBuilder& room, const floorInfo&) { room.setGenerate3dMapPartMeshState(generate3dMapPartMesh); });
}
void mapCreator::setGenerate3dMapPartMeshStateToFloor(bool value, int buildingIndex, int floorIndex) {
    if (const auto level = floor(buildingIndex, floorIndex)) for (const auto& room : level->mapTileBuilderList) if (room) room->setGenerate3dMapPartMeshState(value);
}
void mapCreator::setMapObjectInformationID() {
    lastMapObjectInformationIDAssigned = 1;
    for (const auto& thing : world().all<mapObjectInformation>()) {
        thing->assignID(lastMapObjectInformationIDAssigned);
        logInformation(thing->object().name + " with ID: " + toText(lastMapObjectInformationIDAssigned++));
    }
    logInformation("\n Object ID assigned to every map object information component in the level");
}
void mapCreator::updateMapObjectInformationMapSystem() {
    for (const auto& thing : world().all<mapObjectInformation>()) thing->getCurrentMapManager();
    logInformation("\n Map Object Information components in the level updated");
}
void mapCreator::setMapIconTypes(int mapSystemIndex) {
    if (mapSystemIndex >= 0 && mapSystemIndex < sizeOf(mapSystemInfoList) && mapSystemInfoList[mapSystemIndex]->mainMapSystem)
        mapIconTypes = mapSystemInfoList[mapSystemIndex]->mainMapSystem->mapIconTypes;
}
void mapCreator::updateMapIconTypesOnMapSystem() { for (const auto& its : mapSystemInfoList) if (its->mainMapSystem) its->mainMapSystem->updateMapIconTypes(mapIconTypes); }
