// A view from above: the hand moves the aim over the ground. And what both views do without an aim.
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

/// The plane of the aim stays level, whichever part of the view looks down.
static void alignPlaneToCamera(transform& plane, const transform& eye) { plane.setEulerAngles({0, eye.eulerAngles().y, 0}); }

void playerCamera::aimFromAbove(vector2 lookDelta) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (view.useCustomPivotHeightOffset) lookCameraPivot->setLocalPosition({0, view.customPivotOffset, 0});
    alignPlaneToCamera(*lookCameraParent, *lockedCameraPosition);
    if (!std::exchange(inner->setLookDirection, true)) inner->startAimFromAbove(view);
    inner->moveAimFromAbove(lookDelta, view);

    if (targetToLook) return inner->placeCursorAndFindTarget(view);  // the limits are for the hand
    const vector3 aimPosition = lookCameraDirection->localPosition();
    vector2 position{aimPosition.x, aimPosition.z};
    if (view.useCircleCameraLimitTopDown) {
        const float radius = inner->scaledCircleRadius(view.circleCameraLimitTopDown, view.scaleCircleCameraLimitWithDistanceToCamera,
                view.circleCameraLimitScaleClamp);
        if (view.moveReticleInFixedCircleRotationTopDown) position = normalized(position) * view.circleCameraLimitTopDown;
        else if (length(position) > radius) position = normalized(position) * radius;
    } else
        position = {clamp(position.x, view.moveCameraLimitsXTopDown.x, view.moveCameraLimitsXTopDown.y),
                clamp(position.y, view.moveCameraLimitsYTopDown.x, view.moveCameraLimitsYTopDown.y)};
    lookCameraDirection->setLocalPosition({position.x, aimPosition.y, position.y});
    inner->placeCursorAndFindTarget(view);
}

/// Where the body looks.
void playerCamera::internals::startAimFromAbove(const cameraAxis& view) {
    alignRigToCharacter();
    if (!view.use8DiagonalAim) return bringAimOver(rig.character()->position() + rig.character()->forward() * 4);
    const vector2 limitsX = view.moveCameraLimitsXTopDown, limitsY = view.moveCameraLimitsYTopDown;
    const float yaw = deltaAngle(0, rig.character()->eulerAngles().y + view.extraTopDownYRotation), absYaw = std::fabs(yaw);
    const float targetX = absYaw <= 22.5f || absYaw >= 157.5f ? 0 : yaw > 0 ? limitsX.y : limitsX.x;
    const float targetZ = absYaw <= 45 ? limitsY.y : absYaw < 135 ? 0 : limitsY.x;
    rig.lookCameraDirection->setLocalPosition({targetX * 0.5f, rig.lookCameraDirection->localPosition().y, targetZ * 0.5f});
}

void playerCamera::internals::moveAimFromAbove(vector2 lookDelta, const cameraAxis& view) {
    if (rig.targetToLook) bringAimOver(rig.targetToLook->position());
    else rig.lookCameraDirection->moveInOwnAxes(vector3{lookDelta.x, 0, lookDelta.y} * view.moveCameraCursorSpeed);
}

void playerCamera::internals::bringAimOver(vector3 point) {
    rig.lookCameraDirection->setPosition({point.x, rig.lookCameraDirection->position().y, point.z});
}

/// Aims at it, or at whoever is below it.
void playerCamera::internals::placeCursorAndFindTarget(const cameraAxis& view) {
    rig.pointTargetPosition = rig.lookCameraDirection->position() - vector3::up * std::max(view.reticleOffset, 0.f);
    placeCursorOver(rig.pointTargetPosition);
    rig.currentTargetDetected = nullptr;
    if (view.checkPossibleTargetsBelowCursor) {
        const vector3 eye = rig.mainCamera->object().transform.position();
        rayHit hit;
        if (findSolid(eye, rig.pointTargetPosition - eye, hit, endless, rig.layerToCheckPossibleTargetsBelowCursor, {rig.character()}))
            rig.currentTargetDetected = hit.object;
    }
    rig.currentTargetToAim = applyDamage::getPlaceToShoot(rig.currentTargetDetected);
    if (rig.currentTargetToAim) rig.pointTargetPosition = rig.currentTargetToAim->position();
}

// Without an aim

void playerCamera::resetAfterAim() {
    if (!std::exchange(inner->setLookDirection, false)) return;
    if (using2_5ViewActive) {
        lookCameraDirection->setLocalPosition({});
        inner->alignRigToCharacter();
    } else if (currentLockedCameraAxisInfo->showCameraCursorWhenNotAiming) inner->switchToIdleCursor();
    else lookCameraDirection->setLocalPosition({0, lookCameraDirection->localPosition().y, 0});
}

void playerCamera::updateRigWithoutAim() {
    if (using2_5ViewActive || !(useTopDownView || lookingAtTarget)) return inner->alignRigToCharacter();
    if (!useTopDownView) return;
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (view.showCameraCursorWhenNotAiming && currentLockedCameraCursor) {
        alignPlaneToCamera(*lookCameraParent, *lockedCameraPosition);
        inner->moveAimFromAbove(inner->aimDelta(), view);
        const vector3 aimPosition = lookCameraDirection->localPosition();
        lookCameraDirection->setLocalPosition({clamp(aimPosition.x, moveCameraLimitsXTopDown.x, moveCameraLimitsXTopDown.y), aimPosition.y,
                clamp(aimPosition.z, moveCameraLimitsYTopDown.x, moveCameraLimitsYTopDown.y)});
        return inner->placeCursorAndFindTarget(view);
    }
    currentTargetDetected = nullptr;
    currentTargetToAim = nullptr;
    const bool hasMeleeWeapon = playerControllerManager && playerControllerManager->isPlayerUsingMeleeWeapons(),
               strafes = hasMeleeWeapon && playerControllerManager->strafeModeActive;
    const bool onTarget = lookingAtTarget && targetToLook;
    useMouseInputToRotateCameraHorizontally = strafes && !onTarget && !view.showCameraCursorWhenNotAiming;
    if (strafes && onTarget && !view.showCameraCursorWhenNotAiming) inner->bringAimOver(targetToLook->position());
    else if (strafes) playerCameraTransform->setRotation(lockedMainCameraTransform->rotation());
    else if (hasMeleeWeapon || !lookingAtTarget) inner->alignRigToCharacter();
}
