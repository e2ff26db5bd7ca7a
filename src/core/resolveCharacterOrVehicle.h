#pragma once
#include "platform/scene/ref.h"
#include <vector>

/// Scenes name the parent object of a player or a vehicle: this replaces it by the child that has the body. For `prepared`:
/// later the child may have left.
void resolveCharacterOrVehicle(ref<sceneObject>& reference);

inline void resolveCharactersOrVehicles(std::vector<ref<sceneObject>>& references) {
    for (auto& reference : references) resolveCharacterOrVehicle(reference);
}
