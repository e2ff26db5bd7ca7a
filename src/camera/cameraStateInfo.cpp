#include "camera/cameraStateInfo.h"

void cameraStateInfo::assignCameraStateValues(const cameraStateInfo& from, float fraction) {
    const cameraStateInfo before = *this;
    *this = from;
    showGizmo = before.showGizmo;
    gizmoColor = before.gizmoColor;
    if (leanResetSpeed <= 0) leanResetSpeed = before.leanResetSpeed;  // a lean ends evenly in a state without any, too
    if (fraction <= 0) return;
    const auto glide = [fraction](vector3 a, vector3 b) { return a == b ? a : lerp(a, b, fraction); };
    camPositionOffset = glide(before.camPositionOffset, from.camPositionOffset);
    pivotPositionOffset = glide(before.pivotPositionOffset, from.pivotPositionOffset);
    pivotParentPositionOffset = glide(before.pivotParentPositionOffset, from.pivotParentPositionOffset);
    yLimits = lerp(before.yLimits, from.yLimits, fraction);
}
