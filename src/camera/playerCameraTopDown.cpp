// A view from above: the hand moves the aim over the ground. And what both views do without an aim.
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

/// The plane of the aim stays level, whichever part of the view looks down.
static void turnWithPicture(transform& plane, const transform& eye) { plane.setEulerAngles({0, eye.eulerAngles().y, 0}); }
void playerCamera::aimFromAbove(vector2 way) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (view.useCustomPivotHeightOffset) lookCameraPivot->setLocalPosition({0, view.customPivotOffset, 0});
    turnWithPicture(*lookCameraParent, *lockedCameraPosition);
    if (!std::exchange(setLookDirection, true)) placeAimFromAbove(view);
    moveAimFromAbove(way, view);

    if (targetToLook) return aimBelowCursor(view);      // the limits are for the hand
    const vector3 at = lookCameraDirection->localPosition();
    vector2 place{at.x, at.z};
    if (view.useCircleCameraLimitTopDown) {
        const float radius = circleRadius(view.circleCameraLimitTopDown, view.scaleCircleCameraLimitWithDistanceToCamera, view.circleCameraLimitScaleClamp);
        if (view.moveReticleInFixedCircleRotationTopDown) place = normalized(place) * view.circleCameraLimitTopDown;
        else if (length(place) > radius) place = normalized(place) * radius;
    } else place = {clamp(place.x, view.moveCameraLimitsXTopDown.x, view.moveCameraLimitsXTopDown.y), clamp(place.y, view.moveCameraLimitsYTopDown.x, view.moveCameraLimitsYTopDown.y)};
    lookCameraDirection->setLocalPosition({place.x, at.y, place.y});
    aimBelowCursor(view);
}
/// Where the body looks.
void playerCamera::placeAimFromAbove(const cameraAxis& view) {
    faceAsCharacter();
    if (!view.use8DiagonalAim) return bringAimOver(character()->position() + character()->forward() * 4);
    const vector2 sides = view.moveCameraLimitsXTopDown, ways = view.moveCameraLimitsYTopDown;
    const float yaw = deltaAngle(0, character()->eulerAngles().y + view.extraTopDownYRotation), turned = std::fabs(yaw);
    const float aside = turned <= 22.5f || turned >= 157.5f ? 0 : yaw > 0 ? sides.y : sides.x;
    const float ahead = turned <= 45 ? ways.y : turned < 135 ? 0 : ways.x;
    lookCameraDirection->setLocalPosition({aside * 0.5f, lookCameraDirection->localPosition().y, ahead * 0.5f});
}
void playerCamera::moveAimFromAbove(vector2 way, const cameraAxis& view) {
    if (targetToLook) bringAimOver(targetToLook->position());
    else lookCameraDirection->moveInOwnAxes(vector3{way.x, 0, way.y} * view.moveCameraCursorSpeed);
}
void playerCamera::bringAimOver(vector3 point) { lookCameraDirection->setPosition({point.x, lookCameraDirection->position().y, point.z}); }

/// At the cursor, or at whoever is below it.
void playerCamera::aimBelowCursor(const cameraAxis& view) {
    pointTargetPosition = lookCameraDirection->position() - vector3::up * std::max(view.reticleOffset, 0.f);
    placeCursor(pointTargetPosition);
    currentTargetDetected = nullptr;
    if (view.checkPossibleTargetsBelowCursor) {
        const vector3 eye = mainCamera->object().transform.position();
        rayHit met;
        if (findSolid(eye, pointTargetPosition - eye, met, endless, layerToCheckPossibleTargetsBelowCursor, {character()})) currentTargetDetected = met.object;
    }
    currentTargetToAim = applyDamage::getPlaceToShoot(currentTargetDetected);
    if (currentTargetToAim) pointTargetPosition = currentTargetToAim->position();
}

// Without an aim

void playerCamera::endAimOnLine() {
    if (!std::exchange(setLookDirection, false)) return;
    if (using2_5ViewActive) {
        lookCameraDirection->setLocalPosition({});
        faceAsCharacter();
    } else if (currentLockedCameraAxisInfo->showCameraCursorWhenNotAiming) showCursorAgain();
    else lookCameraDirection->setLocalPosition({0, lookCameraDirection->localPosition().y, 0});
}
void playerCamera::lookWithoutAim() {
    if (using2_5ViewActive || !(useTopDownView || lookingAtTarget)) return faceAsCharacter();
    if (!useTopDownView) return;
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (view.showCameraCursorWhenNotAiming && currentLockedCameraCursor) {
        turnWithPicture(*lookCameraParent, *lockedCameraPosition);
        moveAimFromAbove(aimInput(), view);
        const vector3 at = lookCameraDirection->localPosition();
        lookCameraDirection->setLocalPosition({clamp(at.x, moveCameraLimitsXTopDown.x, moveCameraLimitsXTopDown.y), at.y, clamp(at.z, moveCameraLimitsYTopDown.x, moveCameraLimitsYTopDown.y)});
        return aimBelowCursor(view);
    }
    currentTargetDetected = nullptr;
    currentTargetToAim = nullptr;
    const bool fights = playerControllerManager && playerControllerManager->isPlayerUsingMeleeWeapons(), strafes = fights && playerControllerManager->strafeModeActive;
    const bool onTarget = lookingAtTarget && targetToLook;
    useMouseInputToRotateCameraHorizontally = strafes && !onTarget && !view.showCameraCursorWhenNotAiming;
    if (strafes && onTarget && !view.showCameraCursorWhenNotAiming) bringAimOver(targetToLook->position());
    else if (strafes) playerCameraTransform->setRotation(lockedMainCameraTransform->rotation());
    else if (fights || !lookingAtTarget) faceAsCharacter();
}
