#include "camera/setTransparentSurfaces.h"
#include "camera/playerCamera.h"
#include "camera/setTransparentSurfacesSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

static constexpr int maxSurfaces = 128;  // between a camera and its character

void setTransparentSurfaces::start() {
    if (!setTransparentSurfacesManager)
        setTransparentSurfacesManager = MVX_Utils::findOrCreateManager<setTransparentSurfacesSystem>(mainManagerName);
    if (playerControllerManager) playerID = playerControllerManager->getPlayerID();
    if (checkSurfaceActiveAtStart) setCheckSurfaceActiveState(true);
}

void setTransparentSurfaces::setCheckSurfaceActiveState(bool state) {
    if (!checkSurfaceEnabled) return;
    checkSurfaceActive = state;
    if (!state) releaseSurfaces();
    if (state ? useEventsOnStartCheckSurface : useEventsOnStopCheckSurface) state ? eventOnStartCheckSurface() : eventOnStopCheckSurface();
}

void setTransparentSurfaces::switchedOff() { releaseSurfaces(); }

/// Nothing fades for this player any more.
void setTransparentSurfaces::releaseSurfaces() {
    currentSurfaceSceneObjectFoundList.clear();
    if (!setTransparentSurfacesManager) return;
    for (std::size_t i = 0; i < setTransparentSurfacesManager->surfaceInfoList.size(); ++i)
        setTransparentSurfacesManager->removePlayerIDToSurface(playerID, static_cast<int>(i));
}

void setTransparentSurfaces::changeSurfacesToTransparentOrRegularTemporaly(bool state) {
    if (!setTransparentSurfacesManager) return;
    for (std::size_t i = 0; i < setTransparentSurfacesManager->surfaceInfoList.size(); ++i)
        setTransparentSurfacesManager->changeSurfacesToTransparentOrRegularTemporaly(playerID, static_cast<int>(i), state);
}

/// He sits in a vehicle, whose camera he looks through; steering one from afar doesn't count.
bool setTransparentSurfaces::isInVehicle() const {
    return playerControllerManager && playerControllerManager->isPlayerDriving() && !playerControllerManager->isDrivingRemotely();
}

ref<transform> setTransparentSurfaces::cameraInVehicle() const {
    const auto rig = isInVehicle() ? playerControllerManager->getPlayerCameraManager() : nullptr;
    return rig && rig->mainCamera ? &rig->mainCamera->object().transform : nullptr;
}

/// What a capsule from the camera to the character touches.
int setTransparentSurfaces::findSurfaces(std::span<ref<sceneObject>> found) {
    const auto vehicleEye = lockedCameraActive ? nullptr : cameraInVehicle();
    const auto from = vehicleEye ? vehicleEye : lockedCameraActive ? rayOriginPositionLockedCamera : rayOriginPositionFreeCamera;
    const auto to = lockedCameraActive ? rayTargetPositionLockedCamera : rayTargetPositionFreeCamera;
    // through his own eyes nothing is in between
    if (!from || !to || distance(from->position(), to->position()) < capsuleCastRadius) return 0;
    const vector3 endInset = normalized(from->position() - to->position()) * capsuleCastRadius;
    ref<collider> hits[maxSurfaces];
    const int count = overlapCapsule(from->position() - endInset, to->position() + endInset, capsuleCastRadius, hits, layer);
    int surfaceCount = 0;
    for (int i = 0; i < count; ++i) {
        const ref<sceneObject> surface = &hits[i]->object();
        if (hits[i]->isTrigger && surface->layer() == ignoreRaycastLayer) continue;  // a zone hides nobody, nor does what lies in it
        const auto owner = surface->getAbove<playerController>();                    // a character's collider may hang on a part of him
        if (surface->hasTag("Player") || (owner && owner->object().hasTag("Player"))) continue;  // players fade by themselves
        if (!contains(found.first(surfaceCount), surface)) found[surfaceCount++] = surface;
    }
    return surfaceCount;
}

void setTransparentSurfaces::frame() {
    if (!checkSurfaceActive || !setTransparentSurfacesManager) return;
    setTransparentSurfacesSystem& registry = *setTransparentSurfacesManager;

    ref<sceneObject> surfaces[maxSurfaces];
    const std::span found(surfaces, findSurfaces(surfaces));
    surfaceFound = !found.empty();
    if (std::exchange(surfaceFoundPreviously, surfaceFound) != surfaceFound
            && (surfaceFound ? useEventOnSurfaceFound : useEventOnNoSurfaceFound))
        surfaceFound ? eventOnSurfaceFound() : eventOnNoSurfaceFound();

    for (const auto& surface : found) {
        if (!registry.listContainsSurface(surface)) registry.addNewSurface(surface, useCustomShader ? customShader : ref<shader>());
        registry.addPlayerIDToSurface(playerID, surface);
    }
    for (std::size_t i = 0; i < registry.surfaceInfoList.size(); ++i)
        if (!contains(found, registry.surfaceSceneObjectList[i])) registry.removePlayerIDToSurface(playerID, static_cast<int>(i));
    currentSurfaceSceneObjectFoundList.assign(found.begin(), found.end());

    // who works at a device looks at what is there, also at what comes in the way meanwhile; who drives looks where he goes
    playerIsUsingDevices = playerControllerManager && playerControllerManager->usingDevice && !isInVehicle();
    if (std::exchange(playerIsUsingDevicesPreviously, playerIsUsingDevices) || playerIsUsingDevices)
        changeSurfacesToTransparentOrRegularTemporaly(!playerIsUsingDevices);
}
