#pragma once
#include "platform/scene/component.h"
#include <span>

class playerController;
class setTransparentSurfacesSystem;
class shader;

/// Lets a player look through what stands between the camera and the character.
class setTransparentSurfaces : public component {
public:
    bool checkSurfaceEnabled = true;
    bool checkSurfaceActiveAtStart = false;
    bool checkSurfaceActive = false;
    bool lockedCameraActive = false;  ///< Then `rayOriginPositionLockedCamera` and its target count.
    layerMask layer;                  ///< What fades.
    float capsuleCastRadius = 0.3f;   ///< How much room the look needs.
    bool useCustomShader = false;
    ref<shader> customShader;
    std::string mainManagerName = "Set Transparent Surfaces Manager";
    bool surfaceFound = false, surfaceFoundPreviously = false;
    bool playerIsUsingDevices = false, playerIsUsingDevicesPreviously = false;
    std::vector<ref<sceneObject>> currentSurfaceSceneObjectFoundList;
    bool useEventsOnStartCheckSurface = false, useEventsOnStopCheckSurface = false, useEventOnSurfaceFound = false,
         useEventOnNoSurfaceFound = false;
    event<> eventOnStartCheckSurface, eventOnStopCheckSurface, eventOnSurfaceFound, eventOnNoSurfaceFound;
    bool showGizmo = false;
    color sphereColor = color::green, cubeColor = color::blue;
    ref<playerController> playerControllerManager;
    int playerID = 0;
    ref<transform> rayOriginPositionFreeCamera, rayTargetPositionFreeCamera;  ///< The camera, the character.
    ref<transform> rayOriginPositionLockedCamera, rayTargetPositionLockedCamera;
    ref<setTransparentSurfacesSystem> setTransparentSurfacesManager;

    void setCheckSurfaceActiveState(bool state);

    void setLockedCameraActiveState(bool state) { lockedCameraActive = state; }

    void changeSurfacesToTransparentOrRegularTemporaly(bool state);

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    bool isInVehicle() const;
    ref<transform> cameraInVehicle() const;
    int findSurfaces(std::span<ref<sceneObject>> found);
    void releaseSurfaces();
};
