#pragma once
#include "platform/scene/component.h"

/// The marks that shots leave, by what they hit.
class decalManager : public component {
public:
    struct impactInfo {
        std::string name;
    };
    std::vector<std::shared_ptr<impactInfo>> impactListInfo;
};
