#pragma once
#include "platform/scene/sceneObject.h"

/// A component of whatever was met: `getFrom<rigidBody>(hit.object)`. Empty when there is no such object or component.
template <class T>
ref<T> getFrom(const ref<sceneObject>& object) {
    return object ? object->get<T>() : ref<T>();
}
