#include "camera/setTransparentSurfaces.h"
#include "camera/setTransparentSurfacesSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void setTransparentSurfaces::start() {
    if (!setTransparentSurfacesManager) setTransparentSurfacesManager = MVX_Utils::mainManager<setTransparentSurfacesSystem>(mainManagerName);
    if (playerControllerManager) playerID = playerControllerManager->getPlayerID();
    if (checkSurfaceActiveAtStart) setCheckSurfaceActiveState(true);
}
void setTransparentSurfaces::setCheckSurfaceActiveState(bool state) {
    if (!checkSurfaceEnabled) return;
    checkSurfaceActive = state;
    if (!state) letGo();
    if (state ? useEventsOnStartCheckSurface : useEventsOnStopCheckSurface) state ? eventOnStartCheckSurface() : eventOnStopCheckSurface();
}
void setTransparentSurfaces::removedFromScene() { if (!world().isClosing()) letGo(); }
/// Nothing fades for this player any more.
void setTransparentSurfaces::letGo() {
    currentSurfaceSceneObjectFoundList.clear();
    if (!setTransparentSurfacesManager) return;
    for (std::size_t i = 0; i < setTransparentSurfacesManager->surfaceInfoList.size(); ++i) setTransparentSurfacesManager->removePlayerIDToSurface(playerID, static_cast<int>(i));
    setTransparentSurfacesManager->checkSurfacesToRemove();
}
void setTransparentSurfaces::changeSurfacesToTransparentOrRegularTemporaly(bool state) {
    for (std::size_t i = 0; i < setTransparentSurfacesManager->surfaceInfoList.size(); ++i)
        setTransparentSurfacesManager->changeSurfacesToTransparentOrRegularTemporaly(playerID, static_cast<int>(i), state);
}

/// What a capsule from the camera to the character touches.
int setTransparentSurfaces::findSurfaces(std::span<ref<sceneObject>> found) {
    const auto from = lockedCameraActive ? rayOriginPositionLockedCamera : rayOriginPositionFreeCamera;
    const auto to = lockedCameraActive ? rayTargetPositionLockedCamera : rayTargetPositionFreeCamera;
    if (!from || !to) return 0;
    const vector3 inward = normalized(from->position() - to->position()) * capsuleCastRadius;
    ref<collider> hits[32];
    const int count = overlapCapsule(from->position() - inward, to->position() + inward, capsuleCastRadius, hits, layer);
    int surfaces = 0;
    for (int i = 0; i < count; ++i) {
        const ref<sceneObject> surface = &hits[i]->object();
        if (std::find(found.begin(), found.begin() + surfaces, surface) == found.begin() + surfaces) found[surfaces++] = surface;
    }
    return surfaces;
}

void setTransparentSurfaces::frame() {
    if (!checkSurfaceActive || !setTransparentSurfacesManager) return;
    setTransparentSurfacesSystem& registry = *setTransparentSurfacesManager;
    registry.forgetDestroyedSurfaces();
    std::erase_if(currentSurfaceSceneObjectFoundList, [](const auto& o) { return !o; });

    ref<sceneObject> surfaces[32];
    const std::span found(surfaces, findSurfaces(surfaces));
    surfaceFound = !found.empty();
    if (std::exchange(surfaceFoundPreviously, surfaceFound) != surfaceFound && (surfaceFound ? useEventOnSurfaceFound : useEventOnNoSurfaceFound))
        surfaceFound ? eventOnSurfaceFound() : eventOnNoSurfaceFound();

    // who works at a device looks at what is there
    playerIsUsingDevices = playerControllerManager && playerControllerManager->usingDevice;
    if (std::exchange(playerIsUsingDevicesPreviously, playerIsUsingDevices) != playerIsUsingDevices) changeSurfacesToTransparentOrRegularTemporaly(!playerIsUsingDevices);

    const auto has = [](const auto& list, const ref<sceneObject>& o) { return std::find(list.begin(), list.end(), o) != list.end(); };
    for (const auto& surface : found) {
        if (registry.listContainsSurface(surface)) registry.checkSurfaceToSetTransparentAgain(surface);
        else registry.addNewSurface(surface, useCustomShader ? customShader : ref<shader>());
        if (has(currentSurfaceSceneObjectFoundList, surface)) continue;
        currentSurfaceSceneObjectFoundList.push_back(surface);
        registry.addPlayerIDToSurface(playerID, surface);
    }
    for (int i = static_cast<int>(registry.surfaceInfoList.size()); i--;) {
        const auto surface = registry.surfaceSceneObjectList[i];
        if (has(found, surface)) continue;
        registry.removePlayerIDToSurface(playerID, i);
        std::erase(currentSurfaceSceneObjectFoundList, surface);
        if (const auto info = registry.surfaceInfoList[i]; info->numberOfPlayersFound < 1 && (!info->changingToOriginalActive || info->changingToOriginalTemporaly)) registry.setSurfaceToRegular(i, true);
    }
}
