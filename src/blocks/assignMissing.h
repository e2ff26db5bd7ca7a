#pragma once
#include "platform/scene/scene.h"

// References that data may leave empty, filled at the start with what lies nearest. What is set stays.

/// With the object's own components of these classes: `assignMissing(object(), mainRigidbody, capsule);`
template <class... T>
void assignMissing(const sceneObject& o, ref<T>&... fields) {
    ((fields ? void() : void(fields = o.get<T>())), ...);
}

/// With the scene's first ones.
template <class... T>
void assignMissingFromScene(ref<T>&... fields) {
    ((fields ? void() : void(fields = world().first<T>())), ...);
}
