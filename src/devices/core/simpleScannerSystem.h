/*
 * Swaps the layers a camera draws between a scanner set and its usual set. The toggle and the
 * direct call both go through enableOrDisableCamera, which saves the camera's layers on the way in
 * so that the way out can restore them.
 */
#pragma once
#include "platform/graphics/camera.h"
#include "platform/scene/layers.h"

/// Lets a camera see other layers for a while.
class simpleScannerSystem : public component {
public:
    bool simpleScannerCameraEnabled = true;
    ref<camera> mainCamera;
    layerMask regularLayerMask = layerMask::all;  ///< All: what the camera sees before.
    layerMask scannerLayerMask = layersCalled("Scanner");
    bool cameraActive = false;
    bool useEventsOnCameraStateChange = false;
    event<> eventOnCameraActive, eventOnCameraDeactivate;

    void toggleCameraEnabledState() { enableOrDisableCamera(!cameraActive); }

    void enableOrDisableCamera(bool state) {
        if (!simpleScannerCameraEnabled || cameraActive == state) return;
        cameraActive = state;
        if (mainCamera && state) layersBefore = mainCamera->layers;
        // On the way out a regularLayerMask other than all wins; all means the saved layers come
        // back.
        if (mainCamera)
            mainCamera->layers = state ? scannerLayerMask : regularLayerMask == layerMask::all ? layersBefore : regularLayerMask;
        if (useEventsOnCameraStateChange) (state ? eventOnCameraActive : eventOnCameraDeactivate)();
    }

private:
    layerMask layersBefore = layerMask::all;
};
