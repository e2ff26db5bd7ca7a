#pragma once
#include "platform/scene/ref.h"
#include <vector>

/// Scenes name a player's or vehicle's parent object: this replaces it by the child that has the body. For `dataLoaded`:
/// later the child may have left.
void replaceParentByBody(ref<sceneObject>& reference);

inline void replaceParentsByBodies(std::vector<ref<sceneObject>>& references) {
    for (auto& reference : references) replaceParentByBody(reference);
}
