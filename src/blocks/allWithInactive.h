#pragma once
#include "platform/scene/scene.h"

/// All of a scene, also what sleeps: lists that saves go by must not depend on who is near. Costly; ask once.
template <class T>
std::vector<ref<T>> allWithInactive() {
    std::vector<ref<T>> found;
    for (const transform* top : world().roots()) {
        const auto below = top->object().allBelow<T>(true);
        found.insert(found.end(), below.begin(), below.end());
    }
    return found;
}
