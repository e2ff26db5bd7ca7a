#pragma once
#include <string>
#include <vector>

/// Fields that need at least the layers of a set from game.json: `findDataFaults` tells a list that lacks some.
///     static const requiredLayers aims("Can Be Hit", {"weaponSystem.layer"});
class requiredLayers {
public:
    requiredLayers(std::string layerSetName, std::vector<std::string> fields);
};
