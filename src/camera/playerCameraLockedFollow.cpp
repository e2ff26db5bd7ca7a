// Where the pivot of a fixed view goes: after the player, or along a rail beside him.
#include "camera/inside/playerCamera.h"
#include "platform/log.h"

// Moves the pivot of a fixed view toward a goal, which is either a point on a rail of waypoints or
// the result of getPositionToLimit. The pivot jumps there, moves at a constant speed or is damped,
// as the view's settings say, and lockedMainCameraTransform is put in the same place. The damping
// velocities stay in inner between calls, so each call continues the last one's motion. The
// setters at the end supply the limits and targets that getPositionToLimit reads.
void playerCamera::followPlayerPositionOnLockedCamera(float deltaTimeToUse) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (!targetToFollow) return;
    lookCameraParent->setPosition(targetToFollow->position());  // the cursor's limits count from the player
    if (!view.followPlayerPosition) return;
    // A rail replaces the whole of getPositionToLimit, so the pushed box, the look-ahead and the
    // camera limits have no effect on it.
    const vector3 goal = view.useWaypoints ? inner->nearestRailPoint() : getPositionToLimit(true), from = lockedCameraPivot->position();
    vector3 position = goal;
    if (view.followPlayerPositionSmoothly) {
        if (view.useLerpToFollowPlayerPosition) {
            // A constant speed: 5 with a step of 0.02 moves at most 0.1. At zero or less the pivot
            // jumps to the goal.
            if (view.followPlayerPositionSpeed > 0) position = moveToward(from, goal, view.followPlayerPositionSpeed * deltaTimeToUse);
        } else if (view.useSeparatedVerticalHorizontalSpeed) {
            // On a side view the goal takes over the pivot's present depth, so damping moves it
            // within the picture and not toward or away from it.
            const vector3 goalAtSameDepth =
                    using2_5ViewActive ? inner->fromViewPlane(inner->toViewPlane(goal), inner->viewPlaneDepth(from)) : goal;
            position = smoothDamp(from, goalAtSameDepth, inner->newHorizontalPositionVelocity, view.horizontalFollowPlayerPositionSpeed,
                    deltaTimeToUse);
            // Replaces the height from the damping above, which lets height follow at its own pace
            // with its own velocity.
            position.y =
                    smoothDamp(from.y, goal.y, inner->newVerticalPositionVelocity, view.verticalFollowPlayerPositionSpeed, deltaTimeToUse);
        } else
            position =
                    smoothDamp(from, goal, inner->lockedCameraFollowPlayerPositionVelocity, view.followPlayerPositionSpeed, deltaTimeToUse);
    }
    lockedCameraPivot->setPosition(position);
    lockedMainCameraTransform->setPosition(position);
}

// Clamping keeps the point between the ends. From x = 0 to x = 10, a player at (4, 3, 0) gives 40
// / 100 = 0.4 and so x = 4; one at x = -2 gives v1. Ends that coincide also give v1, without
// dividing by zero.
vector3 playerCamera::projectOnSegment(vector3 v1, vector3 v2, vector3 playerPosition) {
    const vector3 segment = v2 - v1;
    const float segmentLength = length(segment);
    return segmentLength > 0 ? v1 + segment * clamp01(dot(playerPosition - v1, segment) / (segmentLength * segmentLength)) : v1;
}

/// The point of the rail nearest to the player, on one of the two pieces that meet at the nearest waypoint.
vector3 playerCamera::internals::nearestRailPoint() const {
    const vector3 player = rig.targetToFollow->position();
    std::vector<ref<transform>> rail;
    // Waypoints that are gone are dropped first, so their neighbours become joined by a straight
    // piece.
    for (const auto& t : rig.currentLockedCameraAxisInfo->waypointList)
        if (t) rail.push_back(t);
    if (rail.empty()) {
        logWarning("WARNING: Closest position of the player to the waypoint list not found, make sure it is properly configured", &rig);
        return player;
    }
    std::size_t nearest = 0;
    for (std::size_t i = 1; i < rail.size(); ++i)
        if (distance(rail[i]->position(), player) < distance(rail[nearest]->position(), player)) nearest = i;
    // The waypoint itself is the starting candidate, so a rail of one point works too.
    vector3 best = rail[nearest]->position();
    const auto consider = [&](std::size_t adjacentIndex) {
        const vector3 point = projectOnSegment(rail[adjacentIndex]->position(), rail[nearest]->position(), player);
        if (distance(point, player) < distance(best, player)) best = point;
    };
    // The ends have one neighbour each; the rail is not closed into a loop.
    if (nearest > 0) consider(nearest - 1);
    if (nearest + 1 < rail.size()) consider(nearest + 1);
    return best;
}

// The extents in the box count from newCameraLimitPosition. They are stored even when the limit is
// switched off.
void playerCamera::setCameraLimit(bool useCameraLimitValue, const cameraLimitBox& newLimit, vector3 newCameraLimitPosition) {
    useCameraLimit = useCameraLimitValue;
    cameraLimit = newLimit;
    currentCameraLimitPosition = newCameraLimitPosition;
}

void playerCamera::setFollowingMultipleTargetsState(bool state, bool) {
    // fitTargetsInView writes straight to the camera's field of view, so the original one is
    // restored when following ends, but not when it was already off.
    if (std::exchange(followingMultipleTargets, state) && !state && useMultipleTargetFov) setOriginalCameraFov();
}

void playerCamera::setMultipleTargetsToFollowList(const std::vector<ref<transform>>& newMultipleTargetsToFollowList, bool) {
    multipleTargetsToFollowList = newMultipleTargetsToFollowList;
}
