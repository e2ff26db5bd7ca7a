// Keeping out of walls, and leaning around corners.
#include "camera/keepsOff.h"
#include "camera/inside/playerCamera.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

static bool findWall(vector3 from, float radius, vector3 way, rayHit& hit, float length, layerMask walls, bool lies) {
    if (!(radius > 0 ? findSolid(from, radius, way, hit, length, walls) : findSolid(from, way, hit, length, walls))) return false;
    if (keepsOff(hit, lies)) return true;
    for (const rayHit& behind : radius > 0 ? castSphereAll(from, radius, way, length, walls) : castRayAll(from, way, length, walls)) {
        if (behind.distance <= 0 || behind.collider->isTrigger || !keepsOff(behind, lies)) continue;
        hit = behind;
        return true;
    }
    return false;
}
/// Where two walls are near, one of them would fill half of the picture before a camera that looks over the shoulder.
static std::optional<float> middleBetweenWalls(const transform& pivot, layerMask walls) {
    const vector3 from = pivot.position(), right = pivot.right();
    constexpr float near = 1;
    rayHit atRight, atLeft;
    if (!findSolid(from, right, atRight, near, walls) || !findSolid(from, -right, atLeft, near, walls)) return {};
    return (atRight.distance - atLeft.distance) / 2;
}
/// Before an obstacle the camera stands at once; when the way is free it eases back.
void playerCamera::checkCameraPosition() {
    const transform& root = *playerCameraTransform;
    const vector3 pivot = pivotCameraTransform->position();
    vector3 wanted = currentState->camPositionOffset;
    if (wanted.x != 0 && !aimingInThirdPerson) wanted.x = middleBetweenWalls(*pivotCameraTransform, settings.layer).value_or(wanted.x);
    const bool collides = cameraCollisionAlwaysActive || currentState->cameraCollisionActive;
    const auto room = [&](vector3 offset) { return distance(pivot, inner->reach(pivot, pivot + pivotCameraTransform->directionToWorld(offset))); };

    // under a roof lower than his head, and while one is behind him, it creeps as he does
    const vector3 chest = pivot - root.up() * 0.6f, back = projectOnPlane(pivotCameraTransform->directionToWorld({wanted.x, 0, wanted.z}), root.up());
    const auto isFree = [&](vector3 to) { return distance(inner->reach(chest, to), to) < 0.01f; };
    const auto isRoofBehind = [&](rayHit hit = {}) { return isFree(chest + back) && findSolid(chest, pivot, inner->roomAround(), normalized(back), hit, length(back), settings.layer); };
    const bool isLow = crouching && collides && wanted.z != 0, creeps = isLow && (!isFree(pivot) || isRoofBehind());
    if (creeps) wanted = pivotCameraTransform->pointToLocal(chest + back);
    else if (collides && wanted.z != 0 && room(wanted) < length(wanted) - 0.01f) {       // still at his side, or he would stand before whom he strikes; but not so far that both are out of the picture
        const float part = room({0, 0, wanted.z}) / std::fabs(wanted.z);
        wanted.y *= part;
        wanted.z *= part;
        const float most = (1 + std::fabs(wanted.z)) / 2;
        wanted.x = clamp(wanted.x, -most, most);
    }
    const vector3 eased = lerp(mainCameraTransform->localPosition(), wanted, getCurrentDeltaTime() * movementLerpSpeed);
    collisionSurfaceFound = false;
    if (!collides) return mainCameraTransform->setLocalPosition(eased);

    // the rig itself may be in a wall beside him, or in the ground around who lies there
    const vector3 body = (targetToFollow ? targetToFollow : playerCameraTransform)->position() + root.up() * (inner->smoothFollow ? 0 : 0.5f);
    const vector3 free = inner->reach(body, pivot);            // a pivot over the shoulder or under a low roof may lie in a wall
    const vector3 there = pivotCameraTransform->pointToWorld(eased);
    const vector3 place = creeps ? inner->reach(chest, there) : inner->reach(free, free + there - pivot);
    if (collisionSurfaceFound) mainCameraTransform->setPosition(place);
    else mainCameraTransform->setLocalPosition(eased);
}
/// The picture's corners lie in front of the camera, and the farther out the wider it is.
float playerCamera::inside::roomAround() const {
    if (!rig.mainCamera) return rig.maxCheckDist;
    const float up = std::tan(rig.mainCamera->fieldOfView * 0.5f * degreesToRadians);
    return std::max(rig.maxCheckDist, rig.mainCamera->nearest * std::hypot(1.f, up, up * rig.mainCamera->aspect()));
}
/// As far toward a place as the camera gets with a little room around it.
vector3 playerCamera::inside::reach(vector3 from, vector3 to) {
    const float far = distance(from, to);
    if (far < 0.001f) return to;
    const vector3 way = (to - from) / far;
    const float around = roomAround();
    rayHit hit;
    if (!findWall(from, around, way, hit, far + rig.extraCameraCollisionDistance, rig.settings.layer, smoothFollow)) {
        // a wall that the ball touches already is not met by it, but by its middle
        if (!findWall(from, 0, way, hit, far + around, rig.settings.layer, smoothFollow)) return to;
        hit.distance = std::max(hit.distance - around, 0.f);
    }
    rig.collisionSurfaceFound = true;
    return from + way * std::min(hit.distance, far);
}

void playerCamera::lean(bool state, bool right) {
    if (state ? !currentState->leanEnabled : right != inner->leanToRightActive) return;   // a key ends its own lean only
    inner->leanActive = state;
    inner->leanToRightActive = right;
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

void playerCamera::inside::updateLean(float deltaTime) {
    float roll = 0, speed = rig.currentState->leanResetSpeed;
    if (leanActive && rig.currentState->leanEnabled) {
        roll = leanToRightActive ? -rig.currentState->maxLeanAngle : rig.currentState->maxLeanAngle;
        speed = rig.currentState->leanSpeed;
        const vector3 side = rig.mainCameraTransform->right() * (leanToRightActive ? 1.f : -1.f);
        const vector3 from = rig.playerCameraTransform->position() + rig.playerCameraTransform->directionToWorld(rig.currentState->pivotPositionOffset);
        rayHit wall;
        if (roll != 0 && findSolid(from, side, wall, rig.currentState->leanRaycastDistance, rig.settings.layer)) roll = rig.currentState->leanAngleOnSurfaceFound;
    }
    rig.pivotLeanTransform->setLocalRotation(lerp(rig.pivotLeanTransform->localRotation(), rotation::fromEuler(0, 0, roll), speed > 0 ? deltaTime * speed : 1));
    if (leanActive || !checkToRemoveMainCameraPivotFromLeanPivot || angleBetween(rig.pivotLeanTransform->localRotation(), rotation()) > 0) return;
    rig.pivotLeanTransform->setLocalRotation({});
    rig.removeMainCameraPivotFromLeanPivot();
    checkToRemoveMainCameraPivotFromLeanPivot = false;
}
