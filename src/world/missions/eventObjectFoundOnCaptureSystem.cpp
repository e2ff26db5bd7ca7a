#include "world/missions/eventObjectFoundOnCaptureSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void eventObjectFoundOnCaptureSystem::callEventOnCapture() {
    if (!eventEnabled || eventTriggered) return;
    eventTriggered = !callEventMultipleTimes;
    eventToCallOnCapture();
}

void notifyPhotographed(const ray& view, float length, layerMask layers) {
    for (const rayHit& hit : castRayAll(view.origin, view.direction, length, layers)) {
        if (hit.distance == 0) continue;  // where he stands himself
        auto target = hit.object->get<eventObjectFoundOnCaptureSystem>();
        if (!target && !hit.collider->isTrigger) target = applyDamage::ownerOrSelf(hit.object)->get<eventObjectFoundOnCaptureSystem>();
        if (target) return target->callEventOnCapture();
        if (!hit.collider->isTrigger) return;
    }
}

void eventObjectFoundOnRaycastSystem::checkObjectWithRaycast() {
    if (!checkObjectsEnabled || !raycastTransform
            || !castRay(raycastTransform->position(), raycastTransform->forward(), hit, rayDistanceToCheckObjectFound,
                    layerToCheckObjectFound))
        return;
    if (const auto target = hit.object->get<eventObjectFoundOnCaptureSystem>()) target->callEventOnCapture();
    if (useEventToCallObjecObjectDetected) eventToCallOnObjectDetected();
}
