#include "camera/cameraStateInfo.h"

void cameraStateInfo::assignCameraStateValues(const cameraStateInfo& from, float lerpSpeed) {
    const cameraStateInfo before = *this;
    *this = from;
    showGizmo = before.showGizmo;
    gizmoColor = before.gizmoColor;
    if (leanResetSpeed <= 0) leanResetSpeed = before.leanResetSpeed;  // a lean ends evenly in a state without any, too
    if (lerpSpeed <= 0) return;
    const auto glide = [lerpSpeed](vector3 a, vector3 b) { return a == b ? a : lerp(a, b, lerpSpeed); };
    camPositionOffset = glide(before.camPositionOffset, from.camPositionOffset);
    pivotPositionOffset = glide(before.pivotPositionOffset, from.pivotPositionOffset);
    pivotParentPositionOffset = glide(before.pivotParentPositionOffset, from.pivotParentPositionOffset);
    yLimits = lerp(before.yLimits, from.yLimits, lerpSpeed);
}
