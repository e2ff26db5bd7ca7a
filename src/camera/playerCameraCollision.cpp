// Keeping out of walls, and leaning around corners.
#include "camera/playerCamera.h"
#include "platform/physics/queries.h"

/// Before an obstacle the camera stands at once; when the way is free it eases back.
void playerCamera::checkCameraPosition() {
    const vector3 from = pivotCameraTransform->position(), way = mainCameraTransform->position() - from, wanted = currentState->camPositionOffset;
    rayHit hit;
    if ((cameraCollisionAlwaysActive || currentState->cameraCollisionActive) && !(way == vector3::zero)
        && castSphere(from, maxCheckDist, way, hit, length(wanted) + extraCameraCollisionDistance, settings.layer)) {
        const vector3 place = pivotCameraTransform->pointToLocal(from + normalized(way) * hit.distance);
        // its height stays the state's, unless that would lift it beyond what the way to the wall allows
        const float height = wanted.z == 0 ? wanted.y : wanted.y * clamp01(place.z / wanted.z);
        return mainCameraTransform->setLocalPosition({place.x, height, place.z});
    }
    mainCameraTransform->setLocalPosition(lerp(mainCameraTransform->localPosition(), wanted, getCurrentDeltaTime() * movementLerpSpeed));
}

void playerCamera::lean(bool state, bool right) {
    if (state && !currentState->leanEnabled) return;
    leanActive_ = state;
    leanToRightActive_ = right;
    if (state) setLeanState();
    else checkToRemoveMainCameraPivotFromLeanPivot_ = true;
}
void playerCamera::setLeanState() {
    if (!pivotLeanTransform || !pivotLeanChildTransform) return;
    pivotLeanTransform->setLocalPosition({0, lerpState->leanHeight, 0});
    pivotLeanChildTransform->setLocalPosition({0, -lerpState->leanHeight, 0});
    pivotCameraTransform->setParent(pivotLeanChildTransform);
}
void playerCamera::disableLean() {
    leanActive_ = false;
    checkToRemoveMainCameraPivotFromLeanPivot_ = true;
}
void playerCamera::removeMainCameraPivotFromLeanPivot() { pivotCameraTransform->setParent(playerCameraTransform); }

void playerCamera::updateLean(float deltaTime) {
    float roll = 0, speed = currentState->leanResetSpeed;
    if (leanActive_ && currentState->leanEnabled) {
        roll = leanToRightActive_ ? -currentState->maxLeanAngle : currentState->maxLeanAngle;
        speed = currentState->leanSpeed;
        const vector3 side = mainCameraTransform->right() * (leanToRightActive_ ? 1.f : -1.f);
        const vector3 from = playerCameraTransform->position() + playerCameraTransform->directionToWorld(currentState->pivotPositionOffset);
        if (roll != 0 && castRay(from, side, currentState->leanRaycastDistance, settings.layer)) roll = currentState->leanAngleOnSurfaceFound;
    }
    pivotLeanTransform->setLocalRotation(lerp(pivotLeanTransform->localRotation(), rotation::fromEuler(0, 0, roll), deltaTime * speed));
    if (leanActive_ || !checkToRemoveMainCameraPivotFromLeanPivot_ || angleBetween(pivotLeanTransform->localRotation(), rotation()) > 0) return;
    pivotLeanTransform->setLocalRotation({});
    removeMainCameraPivotFromLeanPivot();
    checkToRemoveMainCameraPivotFromLeanPivot_ = false;
}
