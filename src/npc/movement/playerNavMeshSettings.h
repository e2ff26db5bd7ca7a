#pragma once
#include "npc/movement/AINavMeshSettings.h"

class camera;
class lineDrawer;
class menuPause;
class uiText;
class usingDevicesSystem;

/// How a character walks to where its player has clicked, and what can be clicked on.
struct playerNavMeshSettings : obstacleSteeringSettings {
    bool playerNavMeshEnabled = false;
    float lookAtTargetSpeed = 15, targetChangeTolerance = 1;
    float minDistanceToFriend = 0, minDistanceToEnemy = 0, minDistanceToObjects = 0, minDistanceToSurface = 0;
    float maxDistanceToRecalculatePath = 1;
    bool smoothSpeedWhenCloseToTarget = true;  ///< Toward friends.
    float updateNavMeshPositionRate = 0.5f, calculatePathRate = 0.5f;
    bool debugMoveEnabled = true;              ///< Off: it plans, but stands.

    layerMask layerToPress{1}, layerForGround{1}, layerForElements, layerToFindGround{1};
    bool searchCorrectSurfaceOnHighAngle = false;      ///< Who clicks on a wall means the ground below.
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

    ref<transform> transformToFollow;          ///< The mark where it goes; it makes one of its own if need be.
    ref<sceneObject> particlesInTransformToFollow;
    bool useParticlesToTargetPosition = true;
    bool showGizmo = false, showPathRenderer = true;
    color c{1, 1, 1, 1};                       ///< Of the line along its way.
    bool showCursorPaused = false;             ///< The cursor stays as it is when the mode changes.

    ref<transform> rayCastPosition;            ///< A head that turns to where it goes; the view follows it.
    ref<menuPause> pauseManager;
    ref<usingDevicesSystem> devicesManager;
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<camera> mainCamera;
    ref<navigationAgent> agent;
    ref<lineDrawer> lineRenderer;
};
