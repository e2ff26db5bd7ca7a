#pragma once
#include "platform/physics/queries.h"

class playerController;

/// The first solid thing on the way of a ray, or of a ball, that holds him up: players walk over the fallen, not on them.
bool findFloor(const playerController&, vector3 from, float radius, vector3 way, rayHit&, float length, layerMask);
