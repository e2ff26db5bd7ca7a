#include "blocks/aimRay.h"
#include "camera/playerCamera.h"
#include "weapons/thrown/inside/throwAimRay.h"

ray throwAimRay(bool usesFixedCameras, const ref<playerCamera>& rig, const transform& eye, vector3 hand) {
    return usesFixedCameras && rig && !rig->isCameraTypeFree() ? rig->getCameraRaycastDirection() : aimRay(eye, hand);
}
