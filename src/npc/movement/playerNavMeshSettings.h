#pragma once
#include "platform/scene/component.h"

class camera;
class menuPause;
class uiText;
class usingDevicesSystem;

/// How a character walks to where its player has clicked, and what can be clicked on.
struct playerNavMeshSettings {
    bool playerNavMeshEnabled = false;
    float lookAtTargetSpeed = 15, minDistanceToSurface = 0;
    bool debugMoveEnabled = true;  ///< Off: it plans, but stands.

    layerMask layerToPress{1}, layerForGround{1}, layerForElements, layerToFindGround{1};
    bool searchCorrectSurfaceOnHighAngle = false;  ///< A click on a wall leads to the ground below.
    float maxSurfaceAngle = 80;
    bool useDoubleClickToMoveTowardDevices = false;
    float timeBetweenClicks = 0;
    bool useCheckHoverPointAndClickElements = false;

    bool usePointAndClickPanel = false, disablePointAndClickPanelOnSurfacePressed = false;
    ref<sceneObject> pointAndClickPanel;
    bool useElementInfoText = false, useElementNameText = false;
    ref<uiText> elementInfoText, elementNameText;
    bool useDeviceButtons = false;
    ref<sceneObject> startUseDeviceButton, stopToUseDeviceButton;
    ref<uiText> startUseDeviceButtonText, stopToUseDeviceButtonText;

    ref<transform> transformToFollow;  ///< The destination marker; created if empty.
    ref<sceneObject> particlesInTransformToFollow;
    bool useParticlesToTargetPosition = true;
    color c{1, 1, 1, 1};            ///< Of the path's line.
    bool showCursorPaused = false;  ///< The cursor stays as it is when the mode changes.

    ref<menuPause> pauseManager;
    ref<usingDevicesSystem> devicesManager;
    ref<camera> mainCamera;
};
