#include "platform/scene/loading.h"

/// `--check-data` tells a view that no camera has, and a shake that nobody knows.
static const checkedNames views({"playerCamera.playerCameraStates.Name"}, {"playerCamera.setCameraState()", "playerCamera.setCameraStateOnlyOnThirdPerson()", "playerCamera.changeDefaultThirdPersonState()",
    "changePlayerStateOnTriggerSystem.cameraStateName"});
static const checkedNames shakes({"externalShakeListManager.externalShakeInfoList.name"},
    {"externalCameraShakeSystem.externalShakeName", "externalCameraShakeSystem.shakeTriggeredByActionList.shakeName", "externalCameraShakeSystem.setCameraShakeByName()"});
