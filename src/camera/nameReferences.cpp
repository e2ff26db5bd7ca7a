#include "platform/scene/loading.h"

/// `--check-data` reports a view that no camera has, and a shake that nobody knows.
static const nameReferences views({"playerCamera.playerCameraStates.Name"},
        {"playerCamera.setCameraState()", "playerCamera.setCameraStateOnlyOnThirdPerson()", "playerCamera.changeDefaultThirdPersonState()",
                "changePlayerStateOnTriggerSystem.cameraStateName", "IKDrivingSystem.playerCameraStateOnGetOff",
                "dashSystem.dashCameraState", "grapplingHookSystem.cameraStateNameOnGrapplingHookActivate",
                "grapplingHookSystem.cameraStateNameOnGrapplingHookDeactivate", "cuttingModeSystem.cameraStateNameOnCuttingMode",
                "freeFallCharacterActivator.newCameraStateOnFreeFall", "actionSystem.actionInfoList.newCameraStateNameOnActionStart",
                "actionSystem.actionInfoList.newCameraStateNameOnActionEnd", "wallRunningSystem.newCameraStateOnThirdPersonRightSide",
                "wallRunningSystem.newCameraStateOnThirdPersonLeftSide"});
static const nameReferences vehicleViews({"vehicleCameraController.vehicleCameraStates.name"},
        {"IKDrivingSystem.vehicleCameraStateOnGetOn"});
static const nameReferences shakes({"externalShakeListManager.externalShakeInfoList.name"},
        {"externalCameraShakeSystem.externalShakeName", "externalCameraShakeSystem.shakeTriggeredByActionList.shakeName",
                "externalCameraShakeSystem.setCameraShakeByName()"});
static const nameReferences effects({"cameraEffectSystem.cameraEffectInfoList.Name"},
        {"cameraEffectSystem.setCameraEffectByName()", "cameraEffectSystem.setMainCameraEffectByName()",
                "cameraEffectSystem.disableMainCameraEffectActiveState()"});
