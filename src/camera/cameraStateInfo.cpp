/*
 * Takes over another camera state, either whole or, for the offsets and pitch limits, by a
 * fraction of the way.
 */
#include "camera/cameraStateInfo.h"

void cameraStateInfo::assignCameraStateValues(const cameraStateInfo& from, float lerpFactor) {
    const cameraStateInfo before = *this;
    *this = from;
    showGizmo = before.showGizmo;
    gizmoColor = before.gizmoColor;
    if (leanResetSpeed <= 0) leanResetSpeed = before.leanResetSpeed;  // a lean ends evenly in a state without any, too
    if (lerpFactor <= 0) return;
    // From 2 toward 6 with a factor of 0.25 gives 3. Equal vectors skip the lerp and stay exact.
    const auto glide = [lerpFactor](vector3 a, vector3 b) { return a == b ? a : lerp(a, b, lerpFactor); };
    camPositionOffset = glide(before.camPositionOffset, from.camPositionOffset);
    pivotPositionOffset = glide(before.pivotPositionOffset, from.pivotPositionOffset);
    pivotParentPositionOffset = glide(before.pivotParentPositionOffset, from.pivotParentPositionOffset);
    yLimits = lerp(before.yLimits, from.yLimits, lerpFactor);
}
