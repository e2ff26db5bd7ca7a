/*
 * Gathers the transforms below some chosen ones into one flat list with its count.
 */
#include "core/behaviours/rigIgnoreTransformAndChilds.h"

void rigIgnoreTransformAndChilds::setChildrenList() {
    // Without this a second call would list everything twice. Overlapping branches still give
    // repeated entries.
    removeChildList();
    for (const auto& top : objectsToIgnoreChildren) {
        if (!top) continue;
        const auto descendants = top->object().allBelow<transform>(true);
        childsToIgnore.insert(childsToIgnore.end(), descendants.begin(), descendants.end());
    }
    numberOfChilds = static_cast<int>(childsToIgnore.size());
}

void rigIgnoreTransformAndChilds::removeChildList() {
    childsToIgnore.clear();
    numberOfChilds = 0;
}
