#pragma once
#include "weapons/bow/arrowProjectile.h"

class simpleWeaponSystem;
class texture;

/// One kind of arrows that a character can shoot, and what shoots them.
struct bowWeaponSystemInfo {
    std::string Name;
    int bowWeaponID = 0;
    bool isCurrentBowWeapon = false;
    bool checkArrowsOnInventory = false;  ///< Each shot takes one from there.
    std::string arrowInventoryObjectName;
    bool checkSurfaceTypeDetected = false;
    std::vector<arrowSurfaceTypeInfo> arrowSurfaceTypeInfoList;
    ref<simpleWeaponSystem> mainSimpleWeaponSystem;
    bool showArrowTypeIcon = true;
    ref<texture> bowIcon;

    // The longer the pull, the harder and straighter the shot
    bool usePullBowMultipliers = false;
    float pullBowForceRateMultiplier = 0.1f, initialPullBowForceRateMultiplier = 30;
    float pullBowDamageRateMultiplier = 0.1f, maxPullBowDamageRateMultiplier = 10;

    bool useEventOnBowSelected = false;
    event<> eventOnBowSelected, eventOnBowUnselected;
};
