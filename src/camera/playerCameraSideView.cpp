// A view from the side: the look input moves the aim in the plane of the line that the character walks on.
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/queries.h"

// Look input or a target moves an aim point, lookCameraDirection, in the plane of the walking line
// and the vertical. The first pass sets up the rig; after that the point is moved, held within
// limits, snapped to a few directions if wanted, and used to place the cursor and turn
// lookDirectionTransform. addLookAhead works apart from this and shifts the point that the camera
// follows, from the side and from above.
void playerCamera::aimFromTheSide(vector2 lookDelta) {
    if (now() <= lastTimeAiming + 0.01f) return;  // lock-on may find a target first
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (!std::exchange(inner->setLookDirection, true)) inner->startAimFromTheSide(view);

    transform& aim = *lookCameraDirection;
    // On a target the aim takes the target's place in the plane but keeps its own depth, and the
    // view's limits do not apply.
    if (targetToLook)
        aim.setPosition(inner->fromViewPlane(inner->toViewPlane(targetToLook->position()), inner->viewPlaneDepth(aim.position())));
    else {
        aim.move((inner->lineDirection() * (view.reverseMovementDirection ? -lookDelta.x : lookDelta.x) + vector3::up * lookDelta.y)
                * view.moveCameraCursorSpeed);
        aim.setLocalPosition(inner->fromViewPlane(inner->clampAimToLimits(inner->toViewPlane(aim.localPosition())),
                inner->viewPlaneDepth(aim.localPosition())));
    }

    // The snapped point has a transform of its own, so the free aim goes on collecting input;
    // snapping the aim itself would swallow small movements before they reached the next
    // direction.
    const bool snaps = clampAimDirections && !targetToLook;
    if (snaps)
        clampAimDirectionTransform->setLocalPosition(inner->fromViewPlane(inner->snappedAim(), inner->viewPlaneDepth(aim.localPosition())));
    pointTargetPosition = (snaps ? clampAimDirectionTransform : lookCameraDirection)->position();
    inner->placeCursorOver(pointTargetPosition);

    transform& origin = *lookDirectionTransform;
    // The character's side follows the free aim, not the snapped one, and eases over by about a
    // tenth of the way in 0.02 s.
    const rotation facing = rotation::fromEuler(getLookDirectionTransformRotationValue(aim.position() - origin.position()));
    origin.setLocalRotation(lerp(origin.localRotation(), facing, getCurrentDeltaTime() * 5));
}

/// Keeps the aim within the view's limits.
vector2 playerCamera::internals::clampAimToLimits(vector2 position) const {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    if (!view.useCircleCameraLimit2_5d)
        return {clamp(position.x, view.moveCameraLimitsX2_5d.x, view.moveCameraLimitsX2_5d.y),
                clamp(position.y, view.moveCameraLimitsY2_5d.x, view.moveCameraLimitsY2_5d.y)};
    const float radius = scaledCircleRadius(view.circleCameraLimit2_5d, view.scaleCircleCameraLimitWithDistanceToCamera2_5d,
            view.circleCameraLimitScaleClamp2_5d);
    // With a radius of 3, an aim at (6, 8) has length 10 and comes back to (1.8, 2.4). In fixed
    // circle mode an aim at (0.3, 0.4) is pushed out to the same point.
    return view.moveReticleInFixedCircleRotation2_5d || length(position) > radius ? normalized(position) * radius : position;
}

void playerCamera::internals::startAimFromTheSide(const cameraAxis& view) {
    // Comes first, because the facing and the starting side below are read from the rig's forward
    // direction.
    alignRigToCharacter();
    rig.pivotCameraTransform->setLocalRotation({});
    rig.lookAngle = {};
    rig.lookDirectionTransform->setLocalEulerAngles(rig.getLookDirectionTransformRotationValue(rig.playerCameraTransform->forward()));
    if (!rig.targetToLook)
        rig.lookCameraDirection->setLocalPosition(fromViewPlane(
                {facesForwardOnLine(rig.playerCameraTransform->forward()) ? view.moveCameraLimitsX2_5d.y : view.moveCameraLimitsX2_5d.x, 0},
                0));
}

/// The aim in one of a few directions: ahead, straight up or down, and halfway.
vector2 playerCamera::internals::snappedAim() const {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    const bool facesForward = facesForwardOnLine(rig.lookDirectionTransform->forward());
    const vector2 aim = toViewPlane(rig.lookCameraPivot->directionToLocal(rig.lookCameraDirection->position()
            - rig.lookDirectionTransform->position()));
    // Mirroring x when facing back makes 0 degrees mean ahead on both sides: facing back, an aim
    // at (-1, 1) gives 45 degrees.
    const float angle = std::atan2(aim.y, facesForward ? aim.x : -aim.x) * radiansToDegrees, steepness = std::fabs(angle);
    // The results lie on the view's limits, so a snapped aim is as far out as the view allows.
    const float side = facesForward ? view.moveCameraLimitsX2_5d.y : view.moveCameraLimitsX2_5d.x,
                height = angle > 0 ? view.moveCameraLimitsY2_5d.y : view.moveCameraLimitsY2_5d.x;
    const bool isNearCenter = length(toViewPlane(rig.lookCameraDirection->localPosition())) < rig.minDistanceToCenterClampAim;
    // At 45 degrees four directions give straight up, but eight give the diagonal, which runs from
    // 30 up to 60 degrees. Near the centre, where the angle jumps about, the aim stays level.
    switch (rig.numberOfAimDirections) {
    case 2: return {side, 0};
    case 4: return isNearCenter || steepness < 45 ? vector2{side, 0} : vector2{0, height};
    case 8: return isNearCenter || steepness < 30 ? vector2{side, 0} : vector2{steepness < 60 ? side : 0, height};
    default: return {};
    }
}

/// Of the circle that the cursor stays in; it may grow as the camera goes back.
float playerCamera::internals::scaledCircleRadius(float radius, bool scalesWithZoom, vector2 range) const {
    if (!scalesWithZoom) return radius;
    // A range left at zero means no upper end; otherwise the clamp would shrink the circle to
    // nothing.
    if (range == vector2{}) range.y = endless;
    // Half the camera's zoom is added: a radius of 3 with a zoom of 4 gives 5, if the range allows
    // it.
    return clamp(radius + rig.lockedCameraZoomMovingCameraValue * 0.5f, range.x, range.y);
}

void playerCamera::internals::alignRigToCharacter() { rig.playerCameraTransform->setRotation(rig.character()->rotation()); }

// Looking ahead, from the side and from above

vector3 playerCamera::addLookAhead(vector3 followed) {
    if (!playerControllerManager || !(using2_5ViewActive || useTopDownView)) return followed;
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    const playerController& controller = *playerControllerManager;
    // From the side, ahead is the line's direction with the sign of the facing, so the offset
    // stays on the line even while the character is turning.
    const vector3 forward = character()->forward(),
                  ahead = using2_5ViewActive ? inner->lineDirection() * signOf(dot(forward, inner->lineDirection())) : forward;
    const auto moves = [&](float tolerance) {
        return using2_5ViewActive ? controller.isPlayerMovingHorizontal(tolerance) : controller.isPlayerMoving(tolerance);
    };
    const bool isStill = view.useHorizontalOffsetOnFaceSide && !moves(view.inputToleranceOnFaceSide);
    const bool isWalking = view.useHorizontalOffsetOnFaceSideOnMoving && moves(view.inputToleranceOnFaceSideOnMoving);
    // Offsets that do not apply ease to zero instead of being dropped, so standing and walking
    // offsets cross over without a jump. Their tolerances differ, so both or neither may apply for
    // a while.
    inner->horizontalOffsetOnSide.easeTo(ahead * (isStill ? view.horizontalOffsetOnFaceSide : 0), view.horizontalOffsetOnFaceSideSpeed);
    inner->horizontalOffsetOnSideOnMoving.easeTo(ahead * (isWalking ? view.horizontalOffsetOnFaceSideOnMoving : 0),
            view.horizontalOffsetOnFaceSideOnMovingSpeed);

    const float verticalAxis = using2_5ViewActive && view.use2_5dVerticalOffsetOnMove ? controller.getRawAxisValues().y : 0;
    inner->verticalOffsetOnMove.easeTo(vector3::up
                    * (verticalAxis > 0                ? view.verticalTopOffsetOnMove
                                    : verticalAxis < 0 ? -view.verticalBottomOffsetOnMove
                                                       : 0),
            view.verticalOffsetOnMoveSpeed);
    return followed + inner->horizontalOffsetOnSide.value + inner->horizontalOffsetOnSideOnMoving.value + inner->verticalOffsetOnMove.value;
}
