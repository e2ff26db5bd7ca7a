#pragma once
#include "platform/scene/ref.h"
#include <vector>

/// A scene names a player or a vehicle as it has put him down; who meets others is his body. For `prepared`: later he may
/// hang elsewhere, as on what has carried him.
void resolveBody(ref<sceneObject>& reference);
inline void meanBody(std::vector<ref<sceneObject>>& all) { for (auto& reference : all) resolveBody(reference); }
