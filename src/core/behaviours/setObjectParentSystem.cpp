/*
 * Moves the listed children under parentTransform, skipping empty entries.
 */
#include "core/behaviours/setObjectParentSystem.h"

void setObjectParentSystem::setObjectsParent() {
    // A copy is walked, so childList may change meanwhile.
    for (const auto& child : std::vector(childList)) {
        if (!child) continue;
        child->setParent(parentTransform);
        if (resetChildLocalPosition) child->setLocalPosition(vector3::zero);
    }
}
