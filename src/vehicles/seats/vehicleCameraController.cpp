/*
 * Carries the rig along with its vehicle, tilts it to the local up, turns it by the driver's look
 * or after the vehicle, and sets how far the camera sits behind its pivot. lateFrame() is the main
 * path, and its order matters, as turning and placing start from the pose that following and
 * tilting leave. originalCameraDistance is the distance wanted, which a boost or a change of view
 * moves; currentCameraDistance is what walls leave of it. created() has to run first, since it
 * measures the distances and pivot places that later code returns to.
 */
#include "vehicles/seats/vehicleCameraController.h"
#include "blocks/lookInput.h"
#include "blocks/named.h"
#include "blocks/reparent.h"
#include "camera/blocksCamera.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "input/inputActionManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraShake.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

void vehicleCameraController::created() {
    // Measures the views before setCameraState() below copies one into currentState; a copy made
    // earlier would lack its distance and pivot place.
    for (const auto& state : vehicleCameraStates) {
        if (state->cameraTransform) state->originalDist = length(state->cameraTransform->localPosition());
        if (state->pivotTransform) state->originalPivotPosition = state->pivotTransform->localPosition();
    }
    originalRotationSpeeds = {firstPersonVerticalRotationSpeed, firstPersonHorizontalRotationSpeed, thirdPersonVerticalRotationSpeed,
            thirdPersonHorizontalRotationSpeed};
    if (!shakingManager) shakingManager = object().get<vehicleCameraShake>();
    // With views A, B, C and C named, the index is 2 and the rotation gives C, A, B.
    // setCameraState() then searches the new order, so cameraStateIndex becomes 0.
    const int first = indexNamed(vehicleCameraStates, currentStateName, &vehicleCameraStateInfo::name);
    // who gets on takes the first
    if (first > 0) std::rotate(vehicleCameraStates.begin(), vehicleCameraStates.begin() + first, vehicleCameraStates.end());
    setCameraState(currentStateName);
    if (!currentState) return;
    originalCameraDistance = currentCameraDistance = currentState->originalDist;
}

void vehicleCameraController::start() { sendViewToWeapons(); }

/// The player's camera, if it hangs here, returns by itself.
void vehicleCameraController::switchedOff() {
    moveCamera.stop();
    boosting = releaseCamera = pickCamera = false;
}

void vehicleCameraController::setPaused(pauseReasons reason, bool state, ref<component> by) {
    if (state) pauses_.hold(reason, by);
    else pauses_.letGo(reason, by);
    // Worked out afresh from what is still held: with menus and cursor both held, letting go of
    // the cursor leaves the camera paused. A new reason has to join this list too, or holding it
    // would pause nothing.
    cameraPaused = false;
    for (const pauseReasons r :
            {pauseReasons::controls, pauseReasons::cursor, pauseReasons::menus, pauseReasons::modes, pauseReasons::external})
        cameraPaused |= pauses_.isHeld(r);
}

vector3 vehicleCameraController::up() const { return hudManager ? hudManager->up() : vector3::up; }

// Each frame, when everything has moved

void vehicleCameraController::lateFrame() {
    if (!vehicle) return;
    followVehicle();
    alignToGravity();
    updateBoostDistance();
    // Following, tilting and the boost distance also run for a vehicle without a driver; turning
    // and placing need a driver, no pause and running time.
    if (!isLive() || !currentState) return;
    isFirstPerson = currentState->firstPersonCamera;
    if (currentState->cameraFixed) turnWithVehicle();
    else turnByLook();
    if (!isFirstPerson || currentState->cameraFixed) placeCamera();
}

// Tests the vehicle itself because frame() calls it too, without the check that lateFrame() makes.
void vehicleCameraController::followVehicle() {
    if (vehicle && followVehiclePosition) object().transform.setPosition(vehicle->transform.position());
}

/// On a wall, a ceiling or a planet up is another way.
void vehicleCameraController::alignToGravity() {
    transform& rig = object().transform;
    const vector3 targetUp = up();
    if (!hudManager || !hudManager->vehicleGravitymanager || angleBetween(rig.up(), targetUp) < 0.01f) return;
    constexpr float speed = 10;
    // When the two ups are nearly opposite, the shortest turn between them has no clear axis, so
    // the rig is aligned to the normal instead. Otherwise that turn is laid over the present
    // rotation, which keeps the heading.
    const rotation upright =
            dot(rig.up(), targetUp) < -0.99f ? alignedToNormal(targetUp, rig) : rotation::between(rig.up(), targetUp) * rig.rotation();
    // The exponential makes the pace independent of the frame rate: one frame of 0.02 s covers 1 -
    // exp(-0.2), about 18 % of the way, and two of 0.01 s cover the same.
    rig.setRotation(slerp(rig.rotation(), upright, 1 - std::exp(-speed * frameTime())));
}

void vehicleCameraController::updateBoostDistance() {
    if (!boosting || !currentState) return;
    const float normalDistance = currentState->originalDist, boostDistance = normalDistance + maximumBoostDistance;
    // With a normal distance of 5 and a maximumBoostDistance of 2, the goal is 7 while
    // releaseCamera is set and 5 afterwards.
    originalCameraDistance =
            moveToward(originalCameraDistance, releaseCamera ? boostDistance : normalDistance, frameTime() * cameraBoostSpeed);
    // The boost ends on exact equality, which relies on moveToward() landing on its goal and not
    // just near it.
    if (!pickCamera || originalCameraDistance != normalDistance) return;
    pickCamera = boosting = false;
}

/// Driving backward it looks back.
void vehicleCameraController::turnWithVehicle() {
    transform& rig = object().transform;
    const transform& body = vehicle->transform;
    const float forwardMotion = mainRigidbody ? dot(mainRigidbody->velocity(), body.forward()) * 3 : 0;
    // Sine of the angle from the rig's right to the vehicle's, signed about the rig's up. It is
    // the same for 30 and 150 degrees, so looksBack tells the two halves apart.
    const float sine = dot(cross(rig.right(), body.right()), rig.up());
    // The speed along the vehicle was tripled, so going back starts at about 0.67 units a second;
    // slower rolling doesn't swing the view round.
    const bool goesBack = forwardMotion < -2, looksBack = dot(rig.right(), body.right()) < 0;
    const float minAngle = goesBack == looksBack ? 0 : goesBack ? 0.5f : 90;  // a short way back is soon over, but nobody drives off blind
    // Driving forward with the view 150 degrees off, asin gives 30 and minAngle lifts it to 90, so
    // the view comes round quickly. Driving backward flips the sign, and the rig turns away from
    // the vehicle's heading until it faces the opposite way. Rounding can push the sine just past
    // 1, where asin gives NaN, hence the min.
    const float angle =
            signOf(sine) * std::max(std::asin(std::min(std::fabs(sine), 1.f)) * radiansToDegrees, minAngle) * (goesBack ? -1.f : 1.f);
    rig.turn({0, angle * (1 - std::exp(-rotationDamping * frameTime())), 0});
}

vehicleCameraController::rotationSpeeds vehicleCameraController::currentRotationSpeeds() const {
    if (currentState->firstPersonCamera) return {firstPersonVerticalRotationSpeed, firstPersonHorizontalRotationSpeed};
    return {thirdPersonVerticalRotationSpeed, thirdPersonHorizontalRotationSpeed};
}

// The first limit is negated: with yLimits of 80 and 60, a yaw of -100 becomes -80 and one of 75
// becomes 60.
float vehicleCameraController::clampYaw(float yaw) const {
    return currentState->rotateMainCameraOnFirstPerson ? yaw : clamp(yaw, -currentState->yLimits.x, currentState->yLimits.y);
}

// Third person puts the pitch on the pivot and the yaw on the rig; first person puts the yaw on
// the pivot and the pitch on the eye. The view's two transforms are used unchecked, so both must
// be set.
void vehicleCameraController::turnByLook() {
    const vehicleCameraStateInfo& state = *currentState;
    transform &rig = object().transform, &pivot = *state.pivotTransform, &eye = *state.cameraTransform;
    const bool locked = playerCameraManager && !playerCameraManager->isCameraTypeFree();
    if (state.useRotationInput && actionManager) {
        const vector2 lookDelta =
                lookDeltaFor(actionManager->getPlayerMouseAxis(), actionManager->getPlayerMouseMotion(), inputFrameTime());
        const auto [vertical, horizontal] = currentRotationSpeeds();
        lookAngle.y = clamp(lookAngle.y - lookDelta.y * vertical, -state.xLimits.x, state.xLimits.y);
        const bool firstPerson = state.firstPersonCamera;  // its eyes hang on the vehicle, not on the rig
        // In first person this adds up to a lasting yaw. In third person it is this frame's turn
        // alone, which pendingTurn gathers below.
        lookAngle.x = firstPerson ? clampYaw(lookAngle.x + lookDelta.x * horizontal) : lookDelta.x * horizontal;

        const bool smooth =
                useSmoothCameraRotation && (firstPerson ? useSmoothCameraRotationFirstPerson : useSmoothCameraRotationThirdPerson);
        const float verticalLerpSpeed =
                firstPerson ? smoothCameraRotationSpeedVerticalFirstPerson : smoothCameraRotationSpeedVerticalThirdPerson;
        const float horizontalLerpSpeed =
                firstPerson ? smoothCameraRotationSpeedHorizontalFirstPerson : smoothCameraRotationSpeedHorizontalThirdPerson;
        const auto lerpFactor = [smooth](float speed) { return smooth ? 1 - std::exp(-speed * inputFrameTime()) : 1; };
        if (!firstPerson) {
            pivot.setLocalRotation(slerp(pivot.localRotation(), rotation::fromEuler(lookAngle.y, 0, 0), lerpFactor(verticalLerpSpeed)));
            pendingTurn += lookAngle.x;  // what is still to be turned
            // A look of 10 degrees at a factor of 0.18 turns the rig by 1.8 and leaves 8.2 for
            // later frames, so smoothing delays a turn but loses none of it. Unsmoothed, the
            // factor is 1 and nothing is left over.
            const float turn = pendingTurn * lerpFactor(horizontalLerpSpeed);
            pendingTurn -= turn;
            rig.turn({0, turn, 0});
        } else {
            pivot.setLocalRotation(slerp(pivot.localRotation(), rotation::fromEuler(0, lookAngle.x, 0), lerpFactor(verticalLerpSpeed)));
            eye.setLocalRotation(slerp(eye.localRotation(), rotation::fromEuler(lookAngle.y, 0, 0), lerpFactor(verticalLerpSpeed)));
        }
    }
    // Comes last so that it replaces the turn just made: such a rig keeps the local up but no
    // heading from the look.
    if (state.useIdentityRotation || locked) rig.setRotation(rotation::between(vector3::up, up()));
}

/// Walls bring it closer at once; it goes back softly.
void vehicleCameraController::placeCamera() {
    // The inner max keeps the upper bound from falling below 0 should the wanted distance be
    // negative.
    currentCameraDistance = clamp(checkCameraCollision(), 0, std::max(originalCameraDistance, 0.f));
    currentState->cameraTransform->setLocalPosition({0, 0, -currentCameraDistance});
}

// Returns the next distance and moves nothing; placeCamera() applies it. A sphere is swept
// backward from the pivot, not a thin ray, so the camera keeps some room beside walls too.
float vehicleCameraController::checkCameraCollision() {
    const transform& pivot = *currentState->pivotTransform;
    const auto hides = [&](const rayHit& hit) {
        const bool isOwn = hit.object->transform.isSameOrBelow(&vehicle->transform);  // who rides along hangs below it
        const bool isBorder = gravityControl && hit.object->hasTag(gravityControl->settings.tagForBorders);
        const bool isInWay = hit.distance > 0 && !hit.collider->isTrigger;
        return isInWay && !isOwn && !isBorder && blocksCamera(hit);
    };
    const auto hits = castSphereAll(pivot.position(), clipCastRadius, -pivot.forward(), originalCameraDistance, layer);
    // The first match counts, which relies on the hits coming nearest first.
    const auto hit = std::ranges::find_if(hits, hides);
    // The camera sits on the pivot's negative z axis, so a hit at (0.1, 0, -2.4) in pivot space
    // gives 2.4, and its offset to the side is dropped.
    const float targetDistance =
            clamp(hit != hits.end() ? -pivot.pointToLocal(hit->point).z : originalCameraDistance, 0, std::max(originalCameraDistance, 0.f));
    return smoothDamp(currentCameraDistance, targetDistance, cameraSpeed, currentCameraDistance > targetDistance ? 0 : backClipSpeed,
            frameTime());
}

// Works outside the frame order, even while paused or without a driver.
void vehicleCameraController::adjustCameraToCurrentCollisionDistance() {
    if (!vehicle) return;
    followVehicle();
    if (currentState && !currentState->firstPersonCamera) placeCamera();
}

void vehicleCameraController::setVehicleAndCameraParent(ref<transform> newParent) {
    for (const ref<transform>& t : {ref<transform>(vehicle ? &vehicle->transform : nullptr), ref<transform>(&object().transform)})
        if (t) attachToCarrier(t, newParent);
}

// Where it looks

vector3 vehicleCameraController::viewDirection() const {
    return getCurrentCameraTransform() ? getCurrentCameraTransform()->forward() : object().transform.forward();
}

// The yaw sits on the pivot in first person and on the rig in third, so that is the part asked.
// With a deadZoneAngle of 5, a look 3 degrees off gives the vehicle's own forward, and one 8
// degrees off is returned as it is.
vector3 vehicleCameraController::getLookDirection() const {
    if (!currentState) return object().transform.forward();
    const vector3 direction = currentState->firstPersonCamera ? currentState->pivotTransform->forward() : object().transform.forward();
    const vector3 ahead = vehicle ? vehicle->transform.forward() : vector3::forward;
    return currentState->useDeadZoneForCameraSteer && angleBetween(direction, ahead) < currentState->deadZoneAngle ? ahead : direction;
}

// A direction almost along up leaves no heading once it is levelled, so the rig's own rotation is
// then made upright instead.
rotation vehicleCameraController::uprightRotation(vector3 direction) const {
    const vector3 levelDirection = projectOnPlane(direction, up());
    return length(levelDirection) > 0.01f ? rotation::looking(levelDirection, up()) : alignedToNormal(up(), object().transform);
}

// Leaves lookAngle alone. A caller has to clear it as well, or turnByLook() would turn the view
// back to the old angles.
void vehicleCameraController::resetCameraRotation() {
    if (!currentState) return;
    currentState->pivotTransform->setLocalRotation({});
    currentState->cameraTransform->setLocalRotation({});
}

void vehicleCameraController::resetAxisCameraRotationToVehicleForwardDirection() {
    if (vehicle) object().transform.setRotation(uprightRotation(vehicle->transform.forward()));
}

void vehicleCameraController::changeRotationSpeedValue(float newVerticalRotationValue, float newHorizontalRotationValue) {
    const bool firstPerson = currentState && currentState->firstPersonCamera;
    (firstPerson ? firstPersonVerticalRotationSpeed : thirdPersonVerticalRotationSpeed) = newVerticalRotationValue;
    (firstPerson ? firstPersonHorizontalRotationSpeed : thirdPersonHorizontalRotationSpeed) = newHorizontalRotationValue;
}

// Restores both pairs, whatever the view. setCameraState() has already changed the view when it
// ends a zoom, so restoring the current pair alone could miss the one that the zoom changed.
void vehicleCameraController::setOriginalRotationSpeed() {
    firstPersonVerticalRotationSpeed = originalRotationSpeeds[0], firstPersonHorizontalRotationSpeed = originalRotationSpeeds[1];
    thirdPersonVerticalRotationSpeed = originalRotationSpeeds[2], thirdPersonHorizontalRotationSpeed = originalRotationSpeeds[3];
}

void vehicleCameraController::setZoom(bool state) {
    if (!zoomEnabled || !currentState || !currentState->canUseZoom) return;
    usingZoomOn = state;
    if (state) changeRotationSpeedValue(currentState->verticalRotationSpeedZoomIn, currentState->horizontalRotationSpeedZoomIn);
    else setOriginalRotationSpeed();
    if (playerCameraManager)
        playerCameraManager->setMainCameraFov(state ? currentState->zoomFovValue : originalCameraFov, currentState->zoomSpeed);
}

// Gives back the turning speeds but not the field of view, which is left to the caller. Without a
// zoom it does nothing, so speeds set by other means stay.
void vehicleCameraController::disableZoom() {
    if (std::exchange(usingZoomOn, false)) setOriginalRotationSpeed();
}

void vehicleCameraController::inputTakeCapture() {
    if (isLive() && playerCameraManager) playerCameraManager->takeCapture();
}

// Shakes

void vehicleCameraController::usingBoost(bool state, const std::string& shakeName) {
    if (!checkCameraShakeActive) return;
    // Set when a boost ends as well, because updateBoostDistance() has to keep running to bring
    // the camera back.
    boosting = true;
    releaseCamera = state;
    pickCamera = !state;
    if (!shakingManager) return;
    if (state) shakingManager->startShake(shakeName);
    else shakingManager->stopShake();
}

void vehicleCameraController::setCheckCameraShakeActiveState(bool state) {
    checkCameraShakeActive = state;
    if (shakingManager) shakingManager->setVehicleActiveState(state);
    if (state) return;
    // boosting is left as it was: a boost under way is drawn back to the normal distance, and
    // without one nothing moves.
    releaseCamera = false;
    pickCamera = true;
    if (shakingManager) shakingManager->stopShake();
}

void vehicleCameraController::setCameraExternalShake(shared<externalShakeInfo> externalShake) {
    if (shakingManager && externalShake) shakingManager->setExternalShakeState(externalShake);
}

void vehicleCameraController::setDamageCameraShake() {
    const shakeSettingsInfo& s = shakeSettings;
    if (isFirstPerson ? s.useDamageShakeInFirstPerson : s.useDamageShakeInThirdPerson)
        setCameraExternalShake(isFirstPerson && !s.sameValueBothViews ? s.firstPersonDamageShake : s.thirdPersonDamageShake);
}
