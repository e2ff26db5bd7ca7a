#include "core/remoteEventOnCameraCaptureSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/queries.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"

void remoteEventOnCameraCaptureSystem::checkCapture() {
    rayHit hit;
    if (!checkObjectFoundOnCaptureEnabled || !cameraTransform) return;
    if (!castRay(cameraTransform->position(), cameraTransform->forward(), hit, maxRaycastDistance, layermaskToUse)) return;
    if (const auto wanted = applyDamage::wholeOf(hit.object)->get<eventObjectFoundOnCaptureSystem>()) wanted->callEventOnCapture();
}
