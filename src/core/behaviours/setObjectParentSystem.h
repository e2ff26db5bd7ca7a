#pragma once
#include "platform/scene/component.h"

/// Puts a list of objects under another one.
class setObjectParentSystem : public component {
public:
    ref<transform> parentTransform;
    bool resetChildLocalPosition = false;  ///< Move them to the parent's own place.
    std::vector<ref<transform>> childList;

    void setObjectsParent();
};
