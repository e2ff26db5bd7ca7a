// What a fixed view follows: one player, several, or a box that he pushes along; and the limits that it keeps to.
#include "camera/inside/playerCamera.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"

// Works out where the pivot of a fixed view should go. getPositionToLimit starts from the player
// or from the middle of several targets, lets the pushed box replace that if the view asks for it,
// adds the look-ahead, and applies the limits last so that they also hold for the look-ahead. The
// box stays in inner->focusArea between calls: a call with isFollowing false builds it anew around
// the player, and later following calls push that same box along. currentLockedCameraAxisInfo must
// be set before either.
vector3 playerCamera::getPositionToLimit(bool isFollowing) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    vector3 position = playerCameraTransform->position();
    if (followingMultipleTargets) position = inner->fitTargetsInView(position);
    else position = position + extraPositionOffset;
    if (!isFollowing) calculateBoundPosition(false);
    else {
        if (view.useBoundToFollowPlayer) position = calculateBoundPosition(true);
        position = addLookAhead(position);
    }
    return useCameraLimit ? inner->clampToCameraLimit(position) : position;
}

/// The middle of all players; the farther apart they are, the wider the picture or the farther the camera.
vector3 playerCamera::internals::fitTargetsInView(vector3 position) {
    // Stays empty when the list holds no living target, which differs from a box of size zero
    // around a single one; the position then passes through unchanged.
    std::optional<bounds> targetBounds;
    for (const auto& t : rig.multipleTargetsToFollowList)
        if (t) targetBounds ? targetBounds->include(t->position()) : void(targetBounds = bounds{t->position(), {}});
    if (!targetBounds) return position;
    const vector3 size = targetBounds->halfSize * 2;
    const float targetSpread = isViewWidthAlongX() ? size.x : size.z;
    position = targetBounds->center;
    // Targets 8 by 6 apart have a diagonal of 10, so a multiplier of 0.5 lifts the point by 2.5.
    // The clamp is on the resulting world height, not on the lift, and a single target skips both.
    if (!rig.useMultipleTargetFov && length(size) > 0)
        position.y = clamp(position.y + std::hypot(size.x, size.z) * 0.5f * rig.multipleTargetsHeightMultiplier,
                rig.minMultipleTargetHeight, rig.maxMultipleTargetHeight);
    // With limits 20 and 70 and a divisor of 40, a spread of 20 gives 45 degrees. It holds off
    // while another change of the field of view is running.
    if (rig.useMultipleTargetFov && rig.mainCamera && !rig.fieldOfViewChanging)
        rig.mainCamera->fieldOfView = lerp(rig.multipleTargetsMinFov, rig.multipleTargetsMaxFov,
                rig.multipleTargetsFovSpeed > 0 ? clamp01(targetSpread / rig.multipleTargetsFovSpeed) : 1);
    // A divisor of zero means the full distance as soon as the targets are apart at all.
    const float distanceFraction =
            rig.multipleTargetsYPositionSpeed > 0 ? clamp01(targetSpread / rig.multipleTargetsYPositionSpeed) : length(size) > 0;
    const float extraDistance = rig.multipleTargetsMaxHeight * distanceFraction;
    // A side view backs off along its depth axis, which is the one the player does not walk on.
    if (rig.using2_5ViewActive) (rig.moveInXAxisOn2_5d ? position.z : position.x) += extraDistance;
    else if (rig.useTopDownView) position.y += extraDistance;
    return position;
}

vector3 playerCamera::internals::clampToCameraLimit(vector3 position) const {
    const cameraLimitBox& box = rig.cameraLimit;
    // The position is the pivot's, but the camera hangs at the axis, so the offset between them is
    // taken off the limits. With an upper limit of 10 and an axis 3 above the pivot, the pivot
    // stops at 7.
    const vector3 center = rig.currentCameraLimitPosition,
                  axisOffset = rig.lockedCameraAxis->position() - rig.lockedCameraPivot->position();
    if (box.useHeightLimit)
        position.y = clamp(position.y, center.y - box.heightLimitLower - axisOffset.y, center.y + box.heightLimitUpper - axisOffset.y);
    if (isViewWidthAlongX()) {
        if (box.useWidthLimit)
            position.x = clamp(position.x, center.x - box.widthLimitLeft - axisOffset.x, center.x + box.widthLimitRight - axisOffset.x);
        if (box.useDepthLimit) position.z = clamp(position.z, center.z - box.depthLimitBackward, center.z + box.depthLimitFront);
    } else {
        if (box.useWidthLimit) position.z = clamp(position.z, center.z - box.widthLimitLeft, center.z + box.widthLimitRight);
        if (box.useDepthLimit) position.x = clamp(position.x, center.x - box.depthLimitBackward, center.x + box.depthLimitFront);
    }
    return position;
}

// The box that the player pushes along

vector3 playerCamera::calculateBoundPosition(bool keepsFocusArea) {
    if (!mainCollider) return playerCameraTransform->position();
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (!keepsFocusArea)
        inner->focusArea = internals::FocusArea(mainCollider->box(), view.heightBoundTop, view.widthBoundRight, view.widthBoundLeft,
                view.depthBoundFront, view.depthBoundBackward);
    // Needed right after a rebuild too, since the constructor does not work out the centre.
    inner->focusArea.update(mainCollider->box());
    return inner->focusArea.centre + view.boundOffset;
}

// Sides count from the middle of the body, but the height counts from its feet, so the box starts
// out standing on the same ground.
playerCamera::internals::FocusArea::FocusArea(const bounds& body, float heightBoundTop, float widthBoundRight, float widthBoundLeft,
        float depthBoundFront, float depthBoundBackward)
    : left(body.center.x - widthBoundLeft),
      right(body.center.x + widthBoundRight),
      top(body.low().y + heightBoundTop),
      bottom(body.low().y),
      front(body.center.z + depthBoundFront),
      backward(body.center.z - depthBoundBackward) {}

void playerCamera::internals::FocusArea::update(const bounds& body) {
    // Moves one pair of sides just far enough to hold the body again. A box from 0 to 4 with a
    // body from 3.5 to 4.5 shifts by 0.5; a body from 1 to 2 leaves it alone.
    const auto push = [](float& low, float& high, float bodyLow, float bodyHigh) {
        const float minShift = bodyHigh - high, maxShift = bodyLow - low;
        // one that is smaller than he is keeps its middle on him
        const float shift = minShift < maxShift ? clamp(0, minShift, maxShift) : (minShift + maxShift) / 2;
        low += shift;
        high += shift;
        return shift;
    };
    // This is the shift of one call, not a speed per second.
    velocity = {push(left, right, body.low().x, body.high().x), push(bottom, top, body.low().y, body.high().y),
            push(backward, front, body.low().z, body.high().z)};
    centre = vector3{left + right, bottom + top, front + backward} * 0.5f;
}
