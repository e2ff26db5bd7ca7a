#pragma once
#include "platform/physics/queries.h"

/// The first solid thing that a ray meets; it passes through triggers.
bool findSolid(vector3 from, vector3 direction, rayHit&, float length = endless, layerMask = layerMask::all);
