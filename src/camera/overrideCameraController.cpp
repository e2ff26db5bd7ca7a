#include "camera/overrideCameraController.h"
#include "blocks/lookInput.h"
#include "character/gravity/gravitySystem.h"
#include "core/gameManager.h"
#include "core/overrideController.h"
#include "input/overrideInputManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void overrideCameraController::start() {
    if (!mainGameManager) mainGameManager = world().first<gameManager>();
    currentCameraDistance = originalCameraDistance = length(cameraTransform->localPosition());
}

void overrideCameraController::lateFrame() {
    if (!cameraControllerEnabled || !cameraActive || !targetToFollow) return;
    if (mainGameManager && mainGameManager->gamePaused) return;
    object().transform.setPosition(targetToFollow->position());
    updateLook();
    avoidWalls();
}

/// What is left of a turn goes on after the hand has stopped, so that no way is lost at any frame rate. Slow motion does not
/// slow the eyes.
void overrideCameraController::updateLook() {
    const float scale = gameTime().scale, time = scale > 0 && scale < 1 ? realFrameTime() : frameTime();
    const vector2 lookDelta = overrideInput
            ? lookDeltaFor(overrideInput->getCustomMouseAxis(), overrideInput->getCustomMouseMotion(), realFrameTime()) * rotationSpeed
            : vector2();
    lookAngle = {lookDelta.x, clamp(lookAngle.y - lookDelta.y, xLimits.x, xLimits.y)};
    pivotTransform->setLocalRotation(slerp(pivotTransform->localRotation(), rotation::fromEuler(lookAngle.y, 0, 0),
            cameraRotationSpeedVertical * time));
    currentCameraUpRotation += lookAngle.x;
    if (std::fabs(currentCameraUpRotation) < 0.0001f) return;
    const float turn = currentCameraUpRotation * clamp01(cameraRotationSpeedHorizontal * time);
    currentCameraUpRotation -= turn;
    object().transform.turn({0, turn, 0});
}

/// Before a wall it stands at once; when the way is free it eases back.
void overrideCameraController::avoidWalls() {
    const float availableDistance = freeDistance();
    if (availableDistance == currentCameraDistance) return;
    if (availableDistance < currentCameraDistance) currentCameraDistance = availableDistance, cameraSpeed = 0;
    else currentCameraDistance = smoothDamp(currentCameraDistance, availableDistance, cameraSpeed, backClipSpeed, frameTime());
    currentCameraDistance = clamp(currentCameraDistance, 0, originalCameraDistance);
    cameraTransform->setLocalPosition({0, 0, -currentCameraDistance});
}

/// The thing itself hides nothing. For a wall touched from the start a ray is cast.
float overrideCameraController::freeDistance() const {
    const vector3 from = pivotTransform->position(), back = -pivotTransform->forward();
    const auto hides = [&](const rayHit& hit) { return !hit.collider->isTrigger && !hit.object->transform.isSameOrBelow(targetToFollow); };
    float availableDistance = originalCameraDistance;
    bool startsInWall = false;
    for (const rayHit& hit : castSphereAll(from, clipCastRadius, back, availableDistance, layer)) {
        if (!hides(hit)) continue;
        if (hit.distance > 0) {
            availableDistance = hit.distance;
            break;
        }
        startsInWall = true;
    }
    if (startsInWall)
        for (const rayHit& hit : castRayAll(from, back, availableDistance + clipCastRadius, layer))
            if (hides(hit)) return clamp(hit.distance - clipCastRadius, 0, availableDistance);
    return availableDistance;
}

void overrideCameraController::setCameraActiveState(bool state) {
    if (!cameraControllerEnabled) return;
    cameraActive = state;
    if (state) return;
    lookAngle = {};
    currentCameraUpRotation = 0;
    pivotTransform->setLocalRotation({});
    object().transform.setRotation({});
}

/// Always a child of the thing, so that it is switched off and destroyed with it, even while it stands by itself.
void overrideCameraController::setParentState(bool isDetached) {
    if (!targetToFollow) return;
    transform& rig = object().transform;
    const vector3 worldPosition = isDetached ? targetToFollow->position() : rig.position();
    const rotation worldRotation = rig.rotation();
    rig.setParent(targetToFollow);
    rig.setFollowsParent(!isDetached);
    rig.setPose(worldPosition, worldRotation);
}

/// Back onto the thing that it hangs on. Without one it stands where the scene has put it, as the lens of a camera on a wall.
void overrideCameraController::resetLocalRotationPosition() {
    if (targetToFollow) object().transform.setLocalPose({}, {});
}

/// The heading only. The thing's gravity says what is up.
void overrideCameraController::resetRotation(rotation newRotation) {
    const auto thing = targetToFollow ? targetToFollow->object().get<overrideController>() : nullptr;
    transform& rig = object().transform;
    rig.setRotation(newRotation);
    rig.setRotation(alignedToNormal(thing ? thing->getCurrentNormal() : vector3::up, rig));
}

vector3 overrideCameraController::getPositionToReapear() const { return positionToReapear ? positionToReapear->position() : vector3(); }
