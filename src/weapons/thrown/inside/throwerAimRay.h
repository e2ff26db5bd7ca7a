#pragma once
#include "platform/math/shapes.h"
#include "platform/scene/ref.h"

class playerCamera;
class transform;

/// Where a thrower looks: under a fixed camera at the cursor, if `allowsCursorAim`.
ray throwerAimRay(bool allowsCursorAim, const ref<playerCamera>& rig, const transform& eye, vector3 hand);
