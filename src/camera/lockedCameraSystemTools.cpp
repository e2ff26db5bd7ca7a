#include "camera/cameraAxisComponentsInfo.h"
#include "camera/lockedCameraSystem.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/eventTriggerSystem.h"

// For whoever builds a level: zones, their views, and what belongs to each

static ref<sceneObject> objectOf(const ref<transform>& place) { return place ? ref<sceneObject>(&place->object()) : ref<sceneObject>(); }

static void destroy(const ref<transform>& place) {
    if (place) world().destroyNow(&place->object());
}

static void destroyAll(std::vector<ref<transform>>& places) {
    for (const auto& place : places) destroy(place);
    places.clear();
}

static void copyPosition(const ref<transform>& to, const ref<transform>& from) {
    if (to && from) to->setPosition(from->position());
}

ref<transform> lockedCameraSystem::createTransform(const std::string& name, ref<transform> parent, ref<transform> poseToCopy) {
    const ref<transform> newTransform = &world().create(name, objectOf(parent))->transform;
    newTransform->setPose(poseToCopy ? poseToCopy->position() : object().transform.position(),
            poseToCopy ? poseToCopy->rotation() : rotation());
    return newTransform;
}

// Zones

void lockedCameraSystem::addNewCameraZone() {
    const auto zone = std::make_shared<cameraElement>();
    zone->name = "New Camera Zone";
    zone->parentList = createTransform(zone->name, &object().transform);
    lockedCameraList.push_back(zone);
}

void lockedCameraSystem::removeCameraZone(int index, bool eraseEntry) {
    removeAllCameraTransformElements(index);
    destroy(lockedCameraList[index]->parentList);
    if (eraseEntry) lockedCameraList.erase(lockedCameraList.begin() + index);
}

void lockedCameraSystem::removeAllCameraZones() {
    for (int i = 0; i < static_cast<int>(lockedCameraList.size()); ++i) removeCameraZone(i, false);
    lockedCameraList.clear();
}

void lockedCameraSystem::setCameraParentListName(const std::string& name, int index) {
    if (const auto& list = lockedCameraList[index]->parentList) list->object().name = name;
}

void lockedCameraSystem::setGizmosState(bool state) {
    for (const auto& zone : lockedCameraList) zone->showGizmo = state;
}

void lockedCameraSystem::setInAllViews(bool cameraAxis::*flag, bool state) {
    for (const auto& zone : lockedCameraList)
        for (const auto& view : zone->cameraTransformList) (*view).*flag = state;
}

// Views: the next one begins where the last one stands

void lockedCameraSystem::addNewCameraTransformElememnt(int index) {
    auto& zone = *lockedCameraList.at(index);
    auto& views = zone.cameraTransformList;
    const std::string number = toText(static_cast<int>(views.size()) + 1);
    const auto last = views.empty() ? ref<transform>() : views.back()->cameraParentTransform;
    const auto viewObject = world().copy(cameraTransformTemplate, last ? last->position() : object().transform.position(),
            last ? last->rotation() : rotation(), objectOf(zone.parentList));
    viewObject->name = "Locked Camera Position " + number;

    const auto view = std::make_shared<cameraAxis>();
    view->name = "Camera " + number;
    if (const auto parts = viewObject->get<cameraAxisComponentsInfo>()) {
        const cameraAxis& from = parts->cameraAxisInfo;
        view->axis = from.axis;
        view->cameraPosition = from.cameraPosition;
        view->cameraTriggerParentTransform = from.cameraTriggerParentTransform;
        view->triggerTransform = from.triggerTransform;
        view->cameraParentTransform = from.cameraParentTransform;
        world().destroyNow(parts);
    }
    if (const auto trigger = viewObject->getBelow<eventTriggerSystem>(true)) {
        if (!trigger->eventList.empty()) trigger->eventList[0]->objectToCall = &object();
        trigger->object().transform.setLocalScale(eventTriggerScale);
    }
    views.push_back(view);
}

void lockedCameraSystem::duplicateLockedCamera(int lockedCameraListIndex, int cameraTransformListIndex) {
    addNewCameraTransformElememnt(lockedCameraListIndex);
    auto& views = lockedCameraList[lockedCameraListIndex]->cameraTransformList;
    const int copyIndex = static_cast<int>(views.size()) - 1;
    const cameraAxis &from = *views[cameraTransformListIndex], &copy = *views.back();
    for (const auto part :
            {&cameraAxis::cameraParentTransform, &cameraAxis::axis, &cameraAxis::cameraPosition, &cameraAxis::cameraTriggerParentTransform})
        copyPosition(copy.*part, from.*part);
    for (std::size_t i = 0; i < from.triggerTransform.size(); ++i) {
        if (i >= copy.triggerTransform.size()) addCameraTrigger(lockedCameraListIndex, copyIndex);
        if (!from.triggerTransform[i] || !copy.triggerTransform[i]) continue;
        copyPosition(copy.triggerTransform[i], from.triggerTransform[i]);
        copy.triggerTransform[i]->setLocalScale(from.triggerTransform[i]->localScale());
    }
}

void lockedCameraSystem::removeNewCameraTransformElememnt(int lockedCameraListIndex, int cameraTransformListIndex, bool eraseEntry) {
    auto& views = lockedCameraList[lockedCameraListIndex]->cameraTransformList;
    destroy(views[cameraTransformListIndex]->cameraParentTransform);
    if (eraseEntry) views.erase(views.begin() + cameraTransformListIndex);
}

void lockedCameraSystem::removeAllCameraTransformElements(int index) {
    auto& views = lockedCameraList.at(index)->cameraTransformList;
    for (const auto& view : views) destroy(view->cameraParentTransform);
    views.clear();
}

// Triggers

void lockedCameraSystem::addCameraTrigger(int lockedCameraListIndex, int cameraTransformListIndex) {
    cameraAxis& view = viewAt(lockedCameraListIndex, cameraTransformListIndex);
    const auto last = view.triggerTransform.empty() ? ref<transform>() : view.triggerTransform.back();
    const auto triggerObject = world().copy(cameraTriggerTemplate, last ? last->position() : object().transform.position(),
            last ? last->rotation() : rotation());
    triggerObject->name = "Camera Event Trigger";
    triggerObject->transform.setLocalScale(last ? last->localScale() : vector3::one);
    triggerObject->transform.setParent(view.cameraTriggerParentTransform);
    if (const auto trigger = triggerObject->get<eventTriggerSystem>(); trigger && !trigger->eventList.empty()) {
        trigger->eventList[0]->objectToCall = &object();
        trigger->eventList[0]->objectToSend = objectOf(view.cameraPosition);
    }
    view.triggerTransform.push_back(&triggerObject->transform);
}

void lockedCameraSystem::removeCameraTrigger(int lockedCameraListIndex, int cameraTransformListIndex, int cameraTriggerIndex,
        bool eraseEntry) {
    auto& triggers = viewAt(lockedCameraListIndex, cameraTransformListIndex).triggerTransform;
    destroy(triggers[cameraTriggerIndex]);
    if (eraseEntry) triggers.erase(triggers.begin() + cameraTriggerIndex);
}

void lockedCameraSystem::removeAllCameraTriggers(int lockedCameraListIndex, int cameraTransformListIndex) {
    destroyAll(viewAt(lockedCameraListIndex, cameraTransformListIndex).triggerTransform);
}

void lockedCameraSystem::selectCurrentTrigger(int lockedCameraListIndex, int cameraTransformListIndex, int cameraTriggerIndex) {
    MVX_Utils::setActiveSceneObjectInEditor(objectOf(viewAt(lockedCameraListIndex, cameraTransformListIndex)
                                                             .triggerTransform[cameraTriggerIndex]));
}

void lockedCameraSystem::updateTriggers() {
    for (const auto& zone : lockedCameraList)
        for (const auto& view : zone->cameraTransformList)
            for (const auto& place : view->triggerTransform)
                if (const auto trigger = place ? place->object().get<eventTriggerSystem>() : ref<eventTriggerSystem>())
                    trigger->dontUseDelay = true;
}

// The rail

void lockedCameraSystem::addWaypoint(int lockedCameraListIndex, int cameraTransformListIndex) {
    cameraAxis& view = viewAt(lockedCameraListIndex, cameraTransformListIndex);
    auto& points = view.waypointList;
    if (!view.waypointParentTransform) view.waypointParentTransform = createTransform("Waypoint List Parent", view.cameraParentTransform);
    const auto last = points.empty() || view.useRaycastToPlaceWaypoints ? ref<transform>() : points.back();
    points.push_back(createTransform("Waypoint " + toText(static_cast<int>(points.size()) + 1), view.waypointParentTransform, last));
}

void lockedCameraSystem::removeWaypoint(int lockedCameraListIndex, int cameraTransformListIndex, int waypointIndex, bool eraseEntry) {
    auto& points = viewAt(lockedCameraListIndex, cameraTransformListIndex).waypointList;
    destroy(points[waypointIndex]);
    if (eraseEntry) points.erase(points.begin() + waypointIndex);
}

void lockedCameraSystem::removeAllWaypoints(int lockedCameraListIndex, int cameraTransformListIndex) {
    destroyAll(viewAt(lockedCameraListIndex, cameraTransformListIndex).waypointList);
}

// Pivots

void lockedCameraSystem::addLockedCameraPivot(int lockedCameraListIndex, int cameraTransformListIndex) {
    cameraAxis& view = viewAt(lockedCameraListIndex, cameraTransformListIndex);
    if (view.lockedCameraPivot) return;
    view.lockedCameraPivot = createTransform("Camera Pivot", view.cameraParentTransform, view.axis);
    if (view.axis) view.axis->setParent(view.lockedCameraPivot);
}

void lockedCameraSystem::addLockedCameraPivot2_5d(int lockedCameraListIndex, int cameraTransformListIndex) {
    addAimPivot(viewAt(lockedCameraListIndex, cameraTransformListIndex), "2.5d", &cameraAxis::pivot2_5d, &cameraAxis::lookDirection2_5d);
}

void lockedCameraSystem::addLockedCameraPivotTopDown(int lockedCameraListIndex, int cameraTransformListIndex) {
    addAimPivot(viewAt(lockedCameraListIndex, cameraTransformListIndex), "Top Down", &cameraAxis::topDownPivot,
            &cameraAxis::topDownLookDirection);
}

void lockedCameraSystem::addAimPivot(cameraAxis& view, const std::string& name, ref<transform> cameraAxis::*pivot,
        ref<transform> cameraAxis::*lookDirection) {
    if (!view.lockedCameraPivot) return;
    view.*pivot = createTransform(name + " Pivot", view.lockedCameraPivot, view.lockedCameraPivot);
    view.*lookDirection = createTransform(name + " Look Direction", view.*pivot, view.*pivot);
}

// The tool's own camera

void lockedCameraSystem::setEditorCameraPositionToLockedCamera(int lockedCameraListIndex, int cameraTransformListIndex) {
    setEditorCameraPosition(viewAt(lockedCameraListIndex, cameraTransformListIndex).cameraPosition);
}

void lockedCameraSystem::setEditorCameraPosition(ref<transform> transformToUse) { MVX_Utils::alignViewToObject(transformToUse); }
