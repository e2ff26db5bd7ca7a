#pragma once
#include "platform/scene/component.h"

/// On a moving part: names the object on which riders shall hang instead of this one.
class parentAssignedSystem : public component {
public:
    ref<sceneObject> parentSceneObject;

    void assignParent(ref<sceneObject> newParent) { parentSceneObject = newParent; }

    ref<sceneObject> getAssignedParent();               ///< Its own object when none is assigned.
    ref<transform> getAssignedParentTransform() const;  ///< Empty when none is assigned.
};
