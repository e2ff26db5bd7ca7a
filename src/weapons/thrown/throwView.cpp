#include "blocks/aimRay.h"
#include "camera/playerCamera.h"
#include "weapons/thrown/inside/throwView.h"

ray throwView(bool heedsFixedCameras, const ref<playerCamera>& rig, const transform& eye, vector3 hand) {
    return heedsFixedCameras && rig && !rig->isCameraTypeFree() ? rig->getCameraRaycastDirection() : aimRay(eye, hand);
}
