#pragma once
#include "platform/scene/sceneObject.h"

/// Flashes, sparks, marks: something to see for a moment. It vanishes when its `destroySceneObject` says, otherwise after a
/// second, back to its pool if it came from there.
ref<sceneObject> spawnEffect(const ref<sceneObject>& original, vector3 position, rotation, bool usesPool, int poolSize = 30);
/// Back to its pool, or gone.
void despawnEffect(const ref<sceneObject>&);
