#include "character/gravity/parentAssignedSystem.h"

ref<sceneObject> parentAssignedSystem::getAssignedParent() {
    if (!parentSceneObject) parentSceneObject = &object();
    return parentSceneObject;
}

ref<transform> parentAssignedSystem::getAssignedParentTransform() const {
    return parentSceneObject ? ref<transform>(&parentSceneObject->transform) : nullptr;
}
