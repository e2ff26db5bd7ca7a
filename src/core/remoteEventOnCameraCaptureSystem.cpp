#include "core/remoteEventOnCameraCaptureSystem.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"

void remoteEventOnCameraCaptureSystem::checkCapture() {
    if (checkObjectFoundOnCaptureEnabled && cameraTransform)
        notifyPhotographed({cameraTransform->position(), cameraTransform->forward()}, maxRaycastDistance, layermaskToUse);
}
