#pragma once
#include "core/MVXConditionInfo.h"

/// Sells one thing: takes the money of whoever has enough, and its event hands the thing over.
class MVXVendorConditionSystem : public MVXConditionInfo {
public:
    int vendorObjectAmount = 0;
    bool useInfiniteVendorAmount = false;
    float vendorObjectPrice = 0;
    float customMoneyChangeSpeed = 20;

    void checkIfConditionComplete() override;
};
