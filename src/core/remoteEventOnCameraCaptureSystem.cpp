#include "core/remoteEventOnCameraCaptureSystem.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"

void remoteEventOnCameraCaptureSystem::checkCapture() {
    if (checkObjectFoundOnCaptureEnabled && cameraTransform) photograph({cameraTransform->position(), cameraTransform->forward()}, maxRaycastDistance, layermaskToUse);
}
