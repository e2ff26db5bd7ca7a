/*
 * Finds the view that belongs to a given camera and hands it to the camera of the player
 * concerned. This takes two steps in a fixed order: getPlayerSceneObject settles who is meant,
 * then setCameraTransform looks the view up and passes it on. Both work on the same two fields,
 * currentPlayer and playerCameraManager, so one player is served at a time. The views to start
 * with take the same path, shortly after start(). Before a view is handed over, the poses of all
 * of them are stored.
 */
#include "camera/lockedCameraSystem.h"
#include "camera/playerCamera.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/replaceParentByBody.h"
#include "damage/applyDamage.h"
#include "vehicles/hub/vehicleHUDManager.h"

void lockedCameraSystem::dataLoaded() {
    // Covers the single player and the list, as checkStartGameWithView takes one or the other.
    for (const auto& zone : lockedCameraList)
        for (const auto& view : zone->cameraTransformList)
            replaceParentByBody(view->playerForView), replaceParentsByBodies(view->playerForViewList);
}

void lockedCameraSystem::start() {
    storeOriginalPoses();
    initialViewRoutine = enterInitialViews();
}

/// Once, before anybody moves them: a view may be taken before this has started.
void lockedCameraSystem::storeOriginalPoses() {
    if (std::exchange(originalPosesStored, true)) return;
    for (const auto& zone : lockedCameraList)
        for (const auto& view : zone->cameraTransformList) storeOriginalPose(*zone, *view);
}

// A missing axis or camera is logged and its values stay as they were; the rest of the view is
// still stored.
void lockedCameraSystem::storeOriginalPose(const cameraElement& zone, cameraAxis& view) {
    const auto warnMissing = [&](const char* what) {
        logWarning("WARNING: camera " + std::string(what) + " on " + zone.name + " " + view.name
                        + " not found, check the locked camerasystem inspector",
                this);
    };
    if (view.axis) {
        view.originalPivotRotationY = view.axis->localEulerAngles().y;
        view.originalCameraAxisLocalPosition = view.axis->localPosition();
    } else warnMissing("axis");
    if (view.cameraPosition) {
        view.originalCameraRotationX = view.cameraPosition->localEulerAngles().x;
        view.originalCameraLocalPosition = view.cameraPosition->localPosition();
        const vector3 forward = view.cameraPosition->forward();
        // Kept relative to the axis, so a camera that looks along its axis stores the same
        // direction whichever way the axis is turned. Without an axis it is a direction in the
        // world.
        view.originalCameraForward = view.axis ? view.axis->directionToLocal(forward) : forward;
    } else warnMissing("position");
    // Unlike the axis and the camera, the pivot is stored by its place in the world, and a view
    // without one gets no warning.
    if (view.lockedCameraPivot) view.originalLockedCameraPivotPosition = view.lockedCameraPivot->position();
}

routine lockedCameraSystem::enterInitialViews() {
    co_await seconds(0.01f);  // players' cameras are ready by then
    checkStartGameWithView();
}

void lockedCameraSystem::checkStartGameWithView() {
    // Loops over copies, so that a list changed during the handover does not break the loop; the
    // copied shared pointers keep the entries alive.
    for (const auto& zone : std::vector(lockedCameraList))
        for (const auto& view : std::vector(zone->cameraTransformList)) {
            if (!view->startGameWithThisView || !view->cameraPosition) continue;
            view->previoslyUseSmoohtTransitionState = view->smoothCameraTransition;
            // Turned off for the handover only. A view with smoothCameraTransition true and
            // smoothTransitionAtStart false is passed with false and has true again afterwards.
            if (!view->smoothTransitionAtStart) view->smoothCameraTransition = false;
            const auto singlePlayer = view->playerForView ? view->playerForView : MVX_Utils::findMainPlayerOnScene();
            // With useMultiplePlayers only the list counts, and an empty one means nobody; the
            // main player is the fallback for a single player alone.
            for (const auto& player : view->useMultiplePlayers ? std::vector(view->playerForViewList) : std::vector{singlePlayer}) {
                getPlayerSceneObject(player);
                setCameraTransform(&view->cameraPosition->object());
            }
            view->smoothCameraTransition = view->previoslyUseSmoohtTransitionState;
        }
}

// Only marks the first view of the first zone. It takes effect when checkStartGameWithView next
// runs.
void lockedCameraSystem::assignPlayerToStartOnLockedCamera(ref<sceneObject> newPlayer) {
    if (lockedCameraList.empty() || lockedCameraList[0]->cameraTransformList.empty()) return;
    viewAt(0, 0).playerForView = newPlayer;
    viewAt(0, 0).startGameWithThisView = true;
}

// Needs a currentPlayer, so findPlayerOnScene or getPlayerSceneObject has to come first.
void lockedCameraSystem::changeViewToCameraInEditor(int lockedCameraListIndex, int cameraTransformListIndex) {
    auto& view = viewAt(lockedCameraListIndex, cameraTransformListIndex);
    if (!currentPlayer || !view.cameraPosition) return;
    if (!view.smoothTransitionAtStart) view.previoslyUseSmoohtTransitionState = std::exchange(view.smoothCameraTransition, false);
    setCameraTransform(&view.cameraPosition->object());
}

void lockedCameraSystem::findPlayerOnScene() { getPlayerSceneObject(MVX_Utils::findMainPlayerOnScene()); }

void lockedCameraSystem::getPlayerSceneObject(ref<sceneObject> objectToCheck) {
    currentPlayer = objectToCheck;
    const auto vehicle = applyDamage::getVehicleHUDManager(objectToCheck);
    // An empty or parked vehicle is not replaced and stays currentPlayer itself.
    if (vehicle && vehicle->isBeingDriven) currentPlayer = vehicle->driver();
    playerCameraManager = partOf(currentPlayer, &playerComponentsManager::mainPlayerCamera);
}

void lockedCameraSystem::setCameraTransform(ref<sceneObject> cameraTransform) {
    // Coming to a second trigger of the view already in use ends here, so the view is not entered
    // again.
    if (!playerCameraManager || !cameraTransform
            || playerCameraManager->lockedCameraPosition == ref<transform>(&cameraTransform->transform))
        return;
    storeOriginalPoses();
    for (const auto& zone : std::vector(lockedCameraList)) {
        // Cleared in each zone, so that the mark stays only where the camera is found. It tells of
        // the latest call, whichever player that was for.
        zone->isCurrentCameraTransform = false;
        for (const auto& view : std::vector(zone->cameraTransformList)) {
            if (view->cameraPosition != ref<transform>(&cameraTransform->transform)) continue;
            zone->isCurrentCameraTransform = true;
            passToPlayerCamera(*zone, view);
        }
    }
}

void lockedCameraSystem::passToPlayerCamera(const cameraElement& zone, shared<cameraAxis> view) {
    using type = playerCamera::typeOfCamera;
    // The choice is the zone's: with setCameraToFree, each of its views gives the player the free
    // camera, and the view is passed along all the same.
    playerCameraManager->setCameraToFreeOrLocked(zone.setCameraToFree ? type::free : type::locked, view);
}
