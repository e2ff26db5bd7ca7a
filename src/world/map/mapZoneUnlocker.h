#pragma once
#include "inventory/pickups/pickupType.h"

class mapCreator;
class mapTileBuilder;

/// Makes some rooms of the map known at once, as if somebody had been in all of them.
class mapZoneUnlocker : public component {
public:
    // The lists of `mapCreator`, in its order: tools copy them, and one ticks what is to be unlocked.
    struct mapPartInfo {
        std::string mapPartName;
        bool mapPartEnabled = false;  ///< Unlocked.
        ref<mapTileBuilder> mapTileBuilderManager;
    };

    struct floorInfo {
        std::string Name;
        bool floorEnabled = false;  ///< Otherwise none of its rooms is.
        std::vector<shared<mapPartInfo>> mapPartsList;
    };

    struct buildingInfo {
        std::string Name;
        std::vector<shared<floorInfo>> buildingFloorsList;
    };

    std::vector<shared<buildingInfo>> buildingList;
    float initialIndex = 0, finalIndex = 0;  ///< For tools that tick a range.
    ref<mapCreator> mapCreatorManager;

    void unlockMapZone();

    // For tools
    void searchBuildingList();

    void clearAllBuildingList() { buildingList.clear(); }

    void enableOrDisableAllFloorParts(bool state, int buildingIndex, int floorIndex);
    void enableOrDisableMapPartsRange(bool state, int buildingIndex, int floorIndex);

protected:
    void start() override;

private:
    std::vector<shared<mapPartInfo>> partsOf(int buildingIndex, int floorIndex) const;
};

/// A thing that shows whoever takes it a part of the map: that of the unlocker beside it.
class mapPickup : public pickupType {
public:
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};
