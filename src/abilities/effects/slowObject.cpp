#include "abilities/effects/slowObject.h"
#include "abilities/effects/slowObjectsColor.h"

void slowObject::start() {
    if (!objectToCallFunction) objectToCallFunction = &object();
    if (useMeshesToIgnore)
        for (const auto& part : meshesToIgnore)
            if (part)
                for (const auto& below : part->object().allBelow<transform>(true)) objectsToIgnoreChildren.push_back(below);
}

void slowObject::activateStateAffected(float stateDuration, float stateAmount) {
    const auto slowed = objectToCallFunction ? objectToCallFunction : ref<sceneObject>(&object());
    if (const auto slowEffect = slowed->getOrAdd<slowObjectsColor>())
        slowEffect->startSlowObject(useSlowObjectColor, customSlowObjectsColor, stateAmount, stateDuration, this);
}

bool slowObject::checkChildsObjectsToIgnore(ref<transform> obj) const {
    if (contains(objectsToIgnoreChildren, obj)) return true;
    // it may be slowed before its start
    for (auto above = obj; above; above = above->parent())
        if (contains(meshesToIgnore, above)) return true;
    return false;
}
