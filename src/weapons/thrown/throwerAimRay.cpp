#include "blocks/aimRay.h"
#include "camera/playerCamera.h"
#include "weapons/thrown/inside/throwerAimRay.h"

ray throwerAimRay(bool allowsCursorAim, const ref<playerCamera>& rig, const transform& eye, vector3 hand) {
    return allowsCursorAim && rig && !rig->isCameraTypeFree() ? rig->getCameraRaycastDirection() : aimRay(eye, hand);
}
