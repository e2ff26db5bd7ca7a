#pragma once
#include "core/MVXConditionInfo.h"

/// Sells one thing: who can pay does, and its event hands over what it is.
class MVXVendorConditionSystem : public MVXConditionInfo {
public:
    int vendorObjectAmount = 0;
    bool useInfiniteVendorAmount = false;
    float vendorObjectPrice = 0;
    float customMoneyChangeSpeed = 20;

    void checkIfConditionComplete() override;
};
