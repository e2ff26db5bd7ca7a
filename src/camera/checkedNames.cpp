#include "platform/scene/loading.h"

/// `--check-data` tells a view that no camera has.
static const checkedNames views({"playerCamera.playerCameraStates.Name"}, {"playerCamera.setCameraState()", "playerCamera.setCameraStateOnlyOnThirdPerson()", "playerCamera.changeDefaultThirdPersonState()",
    "changePlayerStateOnTriggerSystem.cameraStateName"});
