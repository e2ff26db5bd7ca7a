#pragma once
#include "platform/scene/component.h"

class collider;

/// Cuts a body of several parts where a plane meets one of its colliders.
class simpleSliceSystem : public component {
public:
    void activateSlice(ref<collider> objectCollider, vector3 newNormalInWorldSpaceValue, vector3 positionInWorldSpace, vector3 slicePosition);
};
