#include "world/missions/eventObjectFoundOnCaptureSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void eventObjectFoundOnCaptureSystem::callEventOnCapture() {
    if (!eventEnabled || eventTriggered) return;
    eventTriggered = !callEventMultipleTimes;
    eventToCallOnCapture();
}
void photograph(const ray& view, float length, layerMask layers) {
    for (const rayHit& hit : castRayAll(view.origin, view.direction, length, layers)) {
        if (hit.distance == 0) continue;       // where he stands himself
        auto wanted = hit.object->get<eventObjectFoundOnCaptureSystem>();
        if (!wanted && !hit.collider->isTrigger) wanted = applyDamage::wholeOf(hit.object)->get<eventObjectFoundOnCaptureSystem>();
        if (wanted) return wanted->callEventOnCapture();
        if (!hit.collider->isTrigger) return;
    }
}
void eventObjectFoundOnRaycastSystem::checkObjectWithRaycast() {
    if (!checkObjectsEnabled || !raycastTransform || !castRay(raycastTransform->position(), raycastTransform->forward(), hit, rayDistanceToCheckObjectFound, layerToCheckObjectFound)) return;
    if (const auto wanted = hit.object->get<eventObjectFoundOnCaptureSystem>()) wanted->callEventOnCapture();
    if (useEventToCallObjecObjectDetected) eventToCallOnObjectDetected();
}
