#pragma once
#include "platform/scene/component.h"

/// What stands on the map.
class mapObjectInformation : public component {
public:
    void addMapObject(const std::string& mapIconType);
    void removeMapObject();
};
