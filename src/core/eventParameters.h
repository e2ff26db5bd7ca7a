#pragma once
#include "platform/reflection/event.h"

class sceneObject;
class transform;

/// The events that pass one value.
struct eventParameters {
    using eventToCallWithAmount = event<float>;
    using eventToCallWithBool = event<bool>;
    using eventToCallWithVector3 = event<vector3>;
    using eventToCallWithSceneObject = event<ref<sceneObject>>;
    using eventToCallWithTransform = event<ref<transform>>;
    using eventToCallWithString = event<std::string>;
};
