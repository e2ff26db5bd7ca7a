#pragma once
#include "blocks/aimRay.h"
#include "camera/playerCamera.h"

/// Where a thrower looks; under a fixed camera, if it heeds them, at the cursor.
inline ray throwView(bool heedsFixedCameras, const ref<playerCamera>& rig, const transform& eye, vector3 hand) {
    return heedsFixedCameras && rig && !rig->isCameraTypeFree() ? rig->getCameraRaycastDirection() : aimRay(eye, hand);
}
