#pragma once
#include "platform/math/shapes.h"
#include <vector>

class sceneObject;

/// What ways lead over, as the physics knows it: solid colliders without a body, and those of obstacles.
namespace navigationGround {

void install();                     ///< The physics' turn in a frame is before that of whoever is installed later.
void watchChanges();                ///< From now on `takeChanges` answers …
std::vector<bounds> takeChanges();  ///< … where something came, went or moved since it was last asked.
void markObstacleDirty(sceneObject&);

/// At least those within that box; three corners each, who came first is first.
void addTriangles(vector3 low, vector3 high, std::vector<vector3>& corners);
/// How far down it lies; less than 0 when there is none within `maxDistance`.
float distanceBelow(vector3, float maxDistance);

}
