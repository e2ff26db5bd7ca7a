// Keeping out of walls, and leaning around corners.
#include "camera/blocksCamera.h"
#include "camera/inside/playerCamera.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

static bool findWall(vector3 from, float radius, vector3 direction, rayHit& hit, float length, layerMask walls, bool isPlayerDowned) {
    if (!(radius > 0 ? findSolid(from, radius, direction, hit, length, walls) : findSolid(from, direction, hit, length, walls)))
        return false;
    if (blocksCamera(hit, isPlayerDowned)) return true;
    for (const rayHit& behind :
            radius > 0 ? castSphereAll(from, radius, direction, length, walls) : castRayAll(from, direction, length, walls)) {
        if (behind.distance <= 0 || behind.collider->isTrigger || !blocksCamera(behind, isPlayerDowned)) continue;
        hit = behind;
        return true;
    }
    return false;
}

/// Where two walls are near, one of them would fill half of the picture before a camera that looks over the shoulder.
static std::optional<float> centeringOffset(const transform& pivot, layerMask walls) {
    const vector3 from = pivot.position(), right = pivot.right();
    constexpr float maxWallDistance = 1;
    rayHit atRight, atLeft;
    if (!findSolid(from, right, atRight, maxWallDistance, walls) || !findSolid(from, -right, atLeft, maxWallDistance, walls)) return {};
    return (atRight.distance - atLeft.distance) / 2;
}

/// Before an obstacle the camera stands at once; when the way is free it eases back.
void playerCamera::checkCameraPosition() {
    const transform& pivot = *pivotCameraTransform;
    const vector3 up = playerCameraTransform->up();
    const bool avoidsWalls = cameraCollisionAlwaysActive || currentState->cameraCollisionActive;
    vector3 wantedOffset = currentState->camPositionOffset, position = pivot.position();
    if (wantedOffset.x != 0 && !aimingInThirdPerson) wantedOffset.x = centeringOffset(pivot, settings.layer).value_or(wantedOffset.x);
    if (avoidsWalls && wantedOffset.z < 0 && !firstPersonActive) {
        const vector3 chest = position - up * 0.6f,
                      backOffset = projectOnPlane(pivot.directionToWorld({wantedOffset.x, 0, wantedOffset.z}), up);
        if (crouching && inner->shouldStayLow(chest, position + up * wantedOffset.y, backOffset))
            position = chest, wantedOffset = pivot.pointToLocal(chest + backOffset);
        else wantedOffset = inner->offsetNearWall(wantedOffset);
    }
    const vector3 eased = lerp(mainCameraTransform->localPosition(), wantedOffset, getCurrentDeltaTime() * movementLerpSpeed),
                  offset = pivot.pointToWorld(eased) - position;
    collisionSurfaceFound = false;
    if (avoidsWalls) {  // the rig itself may be in a wall beside him, under a low roof, or in the ground around who lies there
        const vector3 body = (targetToFollow ? targetToFollow : playerCameraTransform)->position() + up * (inner->smoothFollow ? 0 : 0.5f);
        position = inner->stopAtWalls(body, position);
        position = inner->stopAtWalls(position, position + offset);
    }
    if (collisionSurfaceFound) mainCameraTransform->setPosition(position);
    else mainCameraTransform->setLocalPosition(eased);
}

/// While he crouches the camera stays at chest height under a roof, or where it gets farther back there.
bool playerCamera::internals::shouldStayLow(vector3 chest, vector3 usualPosition, vector3 backOffset) {
    if (stopAtWalls(chest, usualPosition) != usualPosition) return true;
    rayHit roof;
    return findSolid(chest, usualPosition, nearPlaneRadius(), backOffset, roof, length(backOffset), rig.settings.layer)
            && distance(chest, stopAtWalls(chest, chest + backOffset)) > roof.distance + 0.01f;
}

/// With a wall behind him it comes closer but stays aside, or he would hide whom he strikes; both stay in the picture.
vector3 playerCamera::internals::offsetNearWall(vector3 wantedOffset) {
    const vector3 pivot = rig.pivotCameraTransform->position();
    const auto freeDistance = [&](vector3 offset) {
        return distance(pivot, stopAtWalls(pivot, pivot + rig.pivotCameraTransform->directionToWorld(offset)));
    };
    if (freeDistance(wantedOffset) >= length(wantedOffset) - 0.01f) return wantedOffset;
    const float freeFraction = freeDistance({0, 0, wantedOffset.z}) / std::fabs(wantedOffset.z),
                maxSide = (1 + std::fabs(wantedOffset.z) * freeFraction) / 2;
    return {clamp(wantedOffset.x, -maxSide, maxSide), wantedOffset.y * freeFraction, wantedOffset.z * freeFraction};
}

/// How far the corners of the near clip plane are: a ball of that radius keeps walls out of the picture.
float playerCamera::internals::nearPlaneRadius() const {
    if (!rig.mainCamera) return rig.maxCheckDist;
    const float halfHeight = std::tan(rig.mainCamera->fieldOfView * 0.5f * degreesToRadians);
    return std::max(rig.maxCheckDist, rig.mainCamera->nearest * std::hypot(1.f, halfHeight, halfHeight * rig.mainCamera->aspect()));
}

/// How far the camera gets toward a place; sets `collisionSurfaceFound` when a wall stops it.
vector3 playerCamera::internals::stopAtWalls(vector3 from, vector3 to) {
    const float fullDistance = distance(from, to);
    if (fullDistance < 0.001f) return to;
    const vector3 direction = (to - from) / fullDistance;
    const float radius = nearPlaneRadius();
    rayHit hit;
    if (!findWall(from, radius, direction, hit, fullDistance + rig.extraCameraCollisionDistance, rig.settings.layer, smoothFollow)) {
        // a wall that the ball touches already is not met by it, but by its middle
        if (!findWall(from, 0, direction, hit, fullDistance + radius, rig.settings.layer, smoothFollow)) return to;
        hit.distance = std::max(hit.distance - radius, 0.f);
    }
    rig.collisionSurfaceFound = true;
    return from + direction * std::min(hit.distance, fullDistance);
}

void playerCamera::lean(bool state, bool toRight) {
    if (state ? !currentState->leanEnabled : toRight != inner->leanToRightActive) return;  // a key ends its own lean only
    inner->leanActive = state;
    inner->leanToRightActive = toRight;
    if (state) setLeanState();
    else inner->checkToRemoveMainCameraPivotFromLeanPivot = true;
}

void playerCamera::setLeanState() {
    if (!pivotLeanTransform || !pivotLeanChildTransform) return;
    pivotLeanTransform->setLocalPosition({0, lerpState->leanHeight, 0});
    pivotLeanChildTransform->setLocalPosition({0, -lerpState->leanHeight, 0});
    pivotCameraTransform->setParent(pivotLeanChildTransform);
}

void playerCamera::disableLean() { lean(false, inner->leanToRightActive); }

void playerCamera::removeMainCameraPivotFromLeanPivot() { pivotCameraTransform->setParent(playerCameraTransform); }

void playerCamera::internals::updateLean(float deltaTime) {
    float roll = 0, speed = rig.currentState->leanResetSpeed;
    if (leanActive && rig.currentState->leanEnabled) {
        roll = leanToRightActive ? -rig.currentState->maxLeanAngle : rig.currentState->maxLeanAngle;
        speed = rig.currentState->leanSpeed;
        const vector3 side = rig.mainCameraTransform->right() * (leanToRightActive ? 1.f : -1.f);
        const vector3 from =
                rig.playerCameraTransform->position() + rig.playerCameraTransform->directionToWorld(rig.currentState->pivotPositionOffset);
        rayHit wall;
        if (roll != 0 && findSolid(from, side, wall, rig.currentState->leanRaycastDistance, rig.settings.layer))
            roll = rig.currentState->leanAngleOnSurfaceFound;
    }
    rig.pivotLeanTransform->setLocalRotation(lerp(rig.pivotLeanTransform->localRotation(), rotation::fromEuler(0, 0, roll),
            speed > 0 ? deltaTime * speed : 1));
    if (leanActive || !checkToRemoveMainCameraPivotFromLeanPivot || angleBetween(rig.pivotLeanTransform->localRotation(), rotation()) > 0)
        return;
    rig.pivotLeanTransform->setLocalRotation({});
    rig.removeMainCameraPivotFromLeanPivot();
    checkToRemoveMainCameraPivotFromLeanPivot = false;
}
