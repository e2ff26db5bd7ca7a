/*
 * Switches between the views of a vehicle and sets the camera up for whoever gets on or off.
 * getPlayer() comes first, because the later steps reach the camera and head through what it
 * stores. setCameraPosition() then picks a view, and changeCameraDrivingState() starts or ends the
 * driving with the view that was picked. Each switch goes through setCameraState(), which puts a
 * copy of the listed view into currentState, and the rest of the class works from that copy.
 */
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/camera.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/seats/vehicleCameraShake.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

// One view after another, and who looks through them.

void vehicleCameraController::sendViewToWeapons() {
    // The weapons are handed the transform of one particular view, so it is sent again after a
    // switch.
    if (weaponManager && currentState) weaponManager->getCameraInfo(currentState->cameraTransform, currentState->useRotationInput);
}

/// A view without a width of its own has the player's.
static float fieldOfViewOf(const vehicleCameraStateInfo& view, const playerCamera& playerView) {
    // A view that asks for its own width but gives 0 falls back to the player's too.
    return view.useNewCameraFov && view.newCameraFov > 0 ? view.newCameraFov : playerView.getOriginalCameraFov();
}

void vehicleCameraController::chooseState(int index) {
    // An index out of range, such as that of an unknown name, keeps the view in use.
    if (index < 0 || index >= static_cast<int>(vehicleCameraStates.size())) return;
    // Later changes to the copy's plain values don't reach the list, but its transforms are the
    // same scene objects.
    currentState = std::make_shared<vehicleCameraStateInfo>(*vehicleCameraStates[index]);
    currentStateName = currentState->name;
    cameraStateIndex = index;
    isFirstPerson = currentState->firstPersonCamera;
}

void vehicleCameraController::setCameraState(const std::string& stateName) {
    chooseState(indexNamed(vehicleCameraStates, stateName, &vehicleCameraStateInfo::name));
    if (hudManager) hudManager->disableUnlockedCursor();
    // Runs after the new view is in place, and even when the name was not found.
    disableZoom();
    if (!currentState) return;
    if (gravityControl) gravityControl->getCurrentCameraPivot(currentState->pivotTransform);
    if (IKDrivingManager) IKDrivingManager->setPassengerFirstPersonState(currentState->firstPersonCamera, player);
    if (sendCurrentCameraTransformOnChangeState) eventToSendCurrentCameraTransformOnChangeState(currentState->cameraTransform);
}

void vehicleCameraController::setFirstOrThirdPerson(bool state) {
    // Takes the first view of that kind, whether enabled or not. If there is none, the present
    // view stays.
    for (std::size_t i = 0; i < vehicleCameraStates.size(); ++i)
        if (vehicleCameraStates[i]->firstPersonCamera == state) return setCameraState(std::string(vehicleCameraStates[i]->name));
}

void vehicleCameraController::changeCameraPosition() {
    if (playerCameraManager && !playerCameraManager->isCameraTypeFree()) return logInformation("camera is locked", this);
    if (!cameraChangeEnabled) return;
    const int next = nextIndexWhere(vehicleCameraStates, cameraStateIndex, [](const auto& state) { return state->enabled; });
    if (next < 0) return logWarning("error", this);
    cameraStateIndex = next;
    updateCameraPositionOnCameraStateChange(false);
}

/// True: somebody gets on, and the seats bring his camera here. Otherwise this does.
void vehicleCameraController::updateCameraPositionOnCameraStateChange(bool useSmoothTransition) {
    if (cameraStateIndex < 0 || cameraStateIndex >= static_cast<int>(vehicleCameraStates.size())) return;
    // Has to be read before the switch, since viewDirection() asks the view in use.
    const vector3 direction = viewDirection();
    if (currentState) {
        // Read before the pivot is put back, so a transition broken off half way hands its actual
        // place to the next one.
        nextPivotPositon = currentState->pivotTransform->position();
        moveCamera.stop();  // it may have been on its way to the view that one leaves
        currentState->pivotTransform->setLocalPosition(currentState->originalPivotPosition);
    }
    setCameraState(std::string(vehicleCameraStates[cameraStateIndex]->name));
    const vehicleCameraStateInfo& state = *currentState;
    // The old angles belong to another view, with other limits and perhaps another meaning of the
    // yaw.
    lookAngle = {};
    pendingTurn = 0;
    const auto eye = playerCameraManager ? playerCameraManager->mainCamera : nullptr;
    if (!useSmoothTransition) {
        if (!(state.xLimits == vector2()) || !(state.yLimits == vector2()) || state.cameraFixed) resetCameraRotation();
        if (state.cameraFixed) resetAxisCameraRotationToVehicleForwardDirection();  // or it would only begin to turn after it
        else if (state.useCameraSteer) lookAlong(direction);
        if (eye && playerCameraManager->isCameraTypeFree()) {
            playerCameraManager->getVehicleCameraMovementRoutine().stop();
            if (playerCameraManager->lendCamera(this, state.cameraTransform, true)) eye->object().transform.setLocalPose({}, {});
        }
        // With a smoothBetweenState of 0 the transition would never get to its end, so the
        // distance is then set at once.
        if (state.smoothTransition && smoothBetweenState > 0) checkCameraTranslation();
        else originalCameraDistance = state.originalDist;
    }
    if (shakingManager && eye) shakingManager->getCurrentCameraTransform(&eye->object().transform);
    sendViewToWeapons();
    if (playerManager) playerManager->changeHeadScale(state.firstPersonCamera);
    if (!playerCameraManager) return;
    const float fieldOfView = fieldOfViewOf(state, *playerCameraManager);
    // originalCameraFov is also the width that setZoom(false) returns to, so it has to follow the
    // view.
    if (fieldOfView == originalCameraFov && !state.useNewCameraFov) return;  // a zoom stays on
    originalCameraFov = fieldOfView;
    if (smoothTransitionsInNewCameraFov) playerCameraManager->setMainCameraFov(fieldOfView, state.zoomSpeed);
    else playerCameraManager->quickChangeFovValue(fieldOfView);
}

/// Keeps the direction of the look, or a vehicle that is steered by it would turn with the view.
void vehicleCameraController::lookAlong(vector3 direction) {
    const vehicleCameraStateInfo& state = *currentState;
    if (!state.firstPersonCamera) return object().transform.setRotation(uprightRotation(direction));
    transform& pivot = *state.pivotTransform;
    // Projecting drops the pitch. With yLimits.y at 60 and no free yaw, a look 90 degrees to that
    // side becomes 60. The angle is kept in lookAngle because turnByLook() would otherwise turn
    // the pivot back to 0.
    lookAngle.x = clampYaw(signedAngle(pivot.forward(), projectOnPlane(direction, pivot.up()), pivot.up()));
    pivot.setLocalRotation(rotation::fromEuler(0, lookAngle.x, 0));
}

routine vehicleCameraController::changeCamerCollisionDistanceRoutine() {
    // Holds its own share of the view, which therefore outlives a switch made while the routine
    // waits for a frame.
    const auto state = currentState;
    transform& pivot = *state->pivotTransform;
    // Starts at the old pivot's place in the world, then moves in local space, so the path rides
    // along with the vehicle.
    pivot.setPosition(nextPivotPositon);
    const vector3 from = pivot.localPosition();
    const float distanceBefore = originalCameraDistance;
    // A smoothBetweenState of 2 takes half a second. Going from distance 6 to 2, t = 0.25 gives 5.
    // t stays below 1 in here, so the end values are written after the loop.
    for (float t = frameTime() * smoothBetweenState; t < 1; t += frameTime() * smoothBetweenState) {
        originalCameraDistance = lerp(distanceBefore, state->originalDist, t);
        pivot.setLocalPosition(lerp(from, state->originalPivotPosition, t));
        co_await nextFrame();
    }
    originalCameraDistance = state->originalDist;
    pivot.setLocalPosition(state->originalPivotPosition);
}

// Who drives

void vehicleCameraController::getPlayer(ref<sceneObject> playerElement) {
    // A null player is accepted and clears the manager and the camera with it.
    player = playerElement;
    playerManager = player ? player->get<playerController>() : nullptr;
    playerCameraManager = playerManager ? playerManager->getPlayerCameraManager() : nullptr;
    const auto eye = playerCameraManager ? playerCameraManager->mainCamera : nullptr;
    if (shakingManager) shakingManager->getCurrentCameraTransform(eye ? ref<transform>(&eye->object().transform) : nullptr);
}

void vehicleCameraController::setCameraPosition(bool state) {
    const auto& seats = IKDrivingManager;
    const int wantedIndex = seats && seats->setVehicleCameraStateOnGetOn
            ? indexNamedIgnoringCase(vehicleCameraStates, seats->vehicleCameraStateOnGetOn, &vehicleCameraStateInfo::name)
            : -1;
    firstCameraEnabled = wantedIndex < 0 ? state : seats->setVehicleCameraStateOnFirstPersonOnGetOn;
    // A view named by the seats wins over the argument. Otherwise first person is taken if it was
    // asked for or if the list begins with such a view.
    if (wantedIndex >= 0) {
        cameraStateIndex = wantedIndex;
        updateCameraPositionOnCameraStateChange(true);
    } else setFirstOrThirdPerson(state || (!vehicleCameraStates.empty() && vehicleCameraStates[0]->firstPersonCamera));
    sendViewToWeapons();
}

void vehicleCameraController::changeCameraDrivingState(bool state, bool resetCameraRotationWhenGetOn) {
    drivingVehicle = state;
    if (!currentState) return;
    const vehicleCameraStateInfo& view = *currentState;
    if (!state) {
        pickCamera = boosting = releaseCamera = false;
        moveCamera.stop();
        // A transition just stopped may have left the pivot part of the way.
        view.pivotTransform->setLocalPosition(view.originalPivotPosition);
        originalCameraDistance = view.originalDist;
        if (playerManager) playerManager->changeHeadScale(false);
        disableZoom();
        if (playerCameraManager) playerCameraManager->setMainCameraFov(playerCameraManager->getOriginalCameraFov(), view.zoomSpeed);
        // Lets go of the pauses held by the seats and by the rig itself. The modes reason is not
        // in the list, so a pause for it outlasts the ride.
        for (const pauseReasons r : {pauseReasons::controls, pauseReasons::cursor, pauseReasons::menus, pauseReasons::external})
            for (const ref<component>& by : {ref<component>(IKDrivingManager), ref<component>(this)}) setPaused(r, false, by);
        return;
    }
    if (playerManager) playerManager->changeHeadScale(view.firstPersonCamera);
    originalCameraDistance = view.originalDist;
    pendingTurn = 0;
    lookAngle = {};
    resetCameraRotation();
    // Puts the eye in place at once, without looking for walls; lateFrame() does that for views
    // that need it.
    view.cameraTransform->setLocalPosition({0, 0, view.firstPersonCamera ? -view.originalDist : -originalCameraDistance});
    resetAxisCameraRotationToVehicleForwardDirection();
    if (!resetCameraRotationWhenGetOn && playerCameraManager) {  // he goes on looking where he did
        // Euler angles may run from 0 to 360, so 350 is first folded to -10. With xLimits.x at 30,
        // 315 becomes -45 and is then held at -30.
        lookAngle.y =
                clamp(deltaAngle(0, playerCameraManager->getPivotCameraTransform()->localEulerAngles().x), -view.xLimits.x, view.xLimits.y);
        (view.firstPersonCamera ? view.cameraTransform : view.pivotTransform)->setLocalRotation(rotation::fromEuler(lookAngle.y, 0, 0));
        // Replaces the vehicle's heading set above with the player's own, levelled.
        object().transform.setRotation(uprightRotation(playerCameraManager->playerCameraTransform->forward()));
    }
    if (!playerCameraManager) return;
    originalCameraFov = fieldOfViewOf(view, *playerCameraManager);
    playerCameraManager->setMainCameraFov(originalCameraFov, view.zoomSpeed);
    if (playerCameraManager->usingZoomOn) playerCameraManager->setUsingZoomOnValue(false);
}
