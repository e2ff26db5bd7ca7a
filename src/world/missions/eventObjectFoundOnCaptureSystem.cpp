#include "world/missions/eventObjectFoundOnCaptureSystem.h"
#include "platform/physics/queries.h"

void eventObjectFoundOnCaptureSystem::callEventOnCapture() {
    if (!eventEnabled || eventTriggered) return;
    eventTriggered = !callEventMultipleTimes;
    eventToCallOnCapture();
}
void eventObjectFoundOnRaycastSystem::checkObjectWithRaycast() {
    if (!checkObjectsEnabled || !raycastTransform || !castRay(raycastTransform->position(), raycastTransform->forward(), hit, rayDistanceToCheckObjectFound, layerToCheckObjectFound)) return;
    if (const auto wanted = hit.object->get<eventObjectFoundOnCaptureSystem>()) wanted->callEventOnCapture();
    if (useEventToCallObjecObjectDetected) eventToCallOnObjectDetected();
}
