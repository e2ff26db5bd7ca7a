#include "world/map/mapZoneUnlocker.h"
#include "blocks/assignMissing.h"
#include "inventory/pickups/pickUpObject.h"
#include "world/map/mapCreator.h"
#include "world/map/mapTileBuilder.h"

void mapZoneUnlocker::start() { assignMissingFromScene(mapCreatorManager); }

void mapZoneUnlocker::unlockMapZone() {
    assignMissingFromScene(mapCreatorManager);
    if (!mapCreatorManager) return;
    for (int b = 0; b < static_cast<int>(buildingList.size()); ++b)
        for (int f = 0; f < static_cast<int>(buildingList[b]->buildingFloorsList.size()); ++f) {
            const floorInfo& floorData = *buildingList[b]->buildingFloorsList[f];
            for (int p = 0; floorData.floorEnabled && p < static_cast<int>(floorData.mapPartsList.size()); ++p)
                if (const auto room = floorData.mapPartsList[p]->mapPartEnabled ? mapCreatorManager->mapPartByIndex(b, f, p) : nullptr)
                    room->enableMapPart();
        }
}

void mapZoneUnlocker::searchBuildingList() {
    assignMissingFromScene(mapCreatorManager);
    if (!mapCreatorManager) return;
    buildingList.clear();
    for (const auto& source : mapCreatorManager->buildingList) {
        buildingList.push_back(std::make_shared<buildingInfo>(buildingInfo{source->Name, {}}));
        for (const auto& floorData : source->buildingFloorsList) {
            const auto newFloor = std::make_shared<floorInfo>(floorInfo{floorData->Name, floorData->floorEnabled, {}});
            buildingList.back()->buildingFloorsList.push_back(newFloor);
            for (const auto& room : floorData->mapTileBuilderList) {
                newFloor->mapPartsList.push_back(std::make_shared<mapPartInfo>());
                if (room) *newFloor->mapPartsList.back() = {room->mapPartName, false, room};
                else
                    logWarning(
                            "Warning, map tile builder component not found, make sure to use the button Set All Buildings Info or Get All Floor parts in every building in the Map Creator inspector, too assign the elements needed to the map system",
                            this);
            }
        }
    }
}

std::vector<shared<mapZoneUnlocker::mapPartInfo>> mapZoneUnlocker::partsOf(int buildingIndex, int floorIndex) const {
    if (buildingIndex < 0 || buildingIndex >= static_cast<int>(buildingList.size())) return {};
    const auto& floorList = buildingList[buildingIndex]->buildingFloorsList;
    return floorIndex >= 0 && floorIndex < static_cast<int>(floorList.size()) ? floorList[floorIndex]->mapPartsList
                                                                              : std::vector<shared<mapPartInfo>>();
}

void mapZoneUnlocker::enableOrDisableAllFloorParts(bool state, int buildingIndex, int floorIndex) {
    for (const auto& mapPart : partsOf(buildingIndex, floorIndex)) mapPart->mapPartEnabled = state;
}

void mapZoneUnlocker::enableOrDisableMapPartsRange(bool state, int buildingIndex, int floorIndex) {
    const int from = roundToInt(initialIndex), to = roundToInt(finalIndex);
    int index = 0;
    for (const auto& mapPart : partsOf(buildingIndex, floorIndex)) {
        mapPart->mapPartEnabled = state && index >= from && index < to;
        ++index;
    }
}

bool mapPickup::checkIfCanBePicked() {
    if (finderIsPlayer) canPickCurrentObject = true;
    return canPickCurrentObject;
}

void mapPickup::confirmTakePickup() {
    if (finderIsPlayer) {
        if (const auto unlocker = object().get<mapZoneUnlocker>()) unlocker->unlockMapZone();
        if (useCustomPickupMessage) showPickupTakenMessage(amountTaken);
        else showPickupTakenMessage("Map Zone Picked");
        if (mainPickupObject) mainPickupObject->playPickupSound();
    }
    if (mainPickupObject) mainPickupObject->removePickupFromLevel();
}
