#include "npc/movement/pointAndClickElement.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "platform/physics/collider.h"

void pointAndClickElement::start() {
    if (!mainCollider) mainCollider = object().get<collider>();
    if (followObjectToUsePosition && objectToUse) objectToFollow = &objectToUse->transform;
    elementInstantiated = true;
}

void pointAndClickElement::frame() {
    if (followObjectToUsePosition && objectToFollow) object().transform.setPosition(objectToFollow->position());
}

ref<transform> pointAndClickElement::getPositionForNavMesh(vector3 playerPosition) const {
    if (!useFrontRearPositionForNavMesh) return positionForNavMesh;
    const transform& t = object().transform;
    return dot(t.forward(), playerPosition - t.position()) > 0 ? frontPositionForNavMesh : rearPositionForNavMesh;
}

void pointAndClickElement::setElementEnabledState(bool state) {
    if (!elementInstantiated || !isEnabled()) return;
    elementEnabled = state;
    if (mainCollider) mainCollider->setEnabled(state);
    if (currentPlayerNavMeshSystem) currentPlayerNavMeshSystem->disablePanelInfo();
}

void pointAndClickElement::usePointAndClickElement() {
    usingElement = !usingElement;
    (usingElement ? activateElementEvent : deactivateElementEvent)();
}

void pointAndClickElement::setHoveringPointAndClickElementState(bool state) {
    hovervingPointAndClickElement = state;
    if (useEventsOnHover) (state ? eventOnHoverOn : eventOnHoverOff)();
}

void pointAndClickElement::removeElement() { world().destroy(&object()); }
