#include "world/map/playerScreenObjectivesSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "blocks/screenPoint.h"
#include "blocks/targetLists.h"
#include "camera/playerCamera.h"
#include "core/MVX_Utils.h"
#include "platform/ui/canvas.h"
#include "world/map/mapCreator.h"
#include "world/map/objectiveMark.h"

void playerScreenObjectivesSystem::start() {
    if (objectiveIconParent) iconCanvas = objectiveIconParent->object().getAbove<canvas>();
    if (!mainCamera && mainPlayerCamera) mainCamera = mainPlayerCamera->mainCamera;
    if (!screenObjectivesManager) screenObjectivesManager = MVX_Utils::findOrCreateManager<screenObjectivesSystem>(mainManagerName);
    if (screenObjectivesManager) screenObjectivesManager->addNewPlayer(this);
    else showObjectivesActive = false;
}

void playerScreenObjectivesSystem::switchedOn() { updateVisibility(); }

void playerScreenObjectivesSystem::switchedOff() {
    if (objectiveIconParent) objectiveIconParent->object().setActive(false);
}

void playerScreenObjectivesSystem::removedFromScene() {
    if (screenObjectivesManager && !world().isClearing()) screenObjectivesManager->removePlayer(this);
}

void playerScreenObjectivesSystem::getMapCreatorManagerComponent() { assignMissingFromScene(mapCreatorManager); }

void playerScreenObjectivesSystem::updateVisibility() {
    if (objectiveIconParent) objectiveIconParent->object().setActive(showObjectivesActive && !showObjectivesPaused && !isHiddenByMenus);
}

void playerScreenObjectivesSystem::addElementToList(const objectiveInfo& newObjectiveToAdd, ref<sceneObject> screenIconTemplate,
        int objectID) {
    const ref<sceneObject> icon = objectiveIconParent ? copyTemplate(screenIconTemplate, &objectiveIconParent->object()) : nullptr;
    const auto parts = icon ? icon->get<objectiveIconInfo>() : nullptr;
    if (!parts) return;
    const auto marker = std::make_shared<objectiveInfo>(newObjectiveToAdd);
    marker->materials.clear();
    marker->originalColor.clear();
    marker->ID = objectID;
    marker->iconTransform = icon->getOrAdd<uiRect>();
    marker->onScreenIcon = parts->onScreenIcon;
    marker->offScreenIcon = parts->offScreenIcon;
    marker->iconText = parts->iconText;
    marker->lastDistance = 0;
    objectiveList.push_back(marker);
}

void playerScreenObjectivesSystem::removeElementFromList(int objectID) {
    const auto marker = removeWithID(objectiveList, objectID);
    if (marker && marker->iconTransform) world().destroy(&marker->iconTransform->object());
}

void playerScreenObjectivesSystem::removeElementFromListByPlayer(shared<objectiveInfo> objectiveListElement) {
    if (!objectiveListElement) return;
    removeElementFromList(objectiveListElement->ID);
    if (screenObjectivesManager)
        screenObjectivesManager->removeElementFromObjectiveListCalledByPlayer(objectiveListElement->ID,
                player ? &player->object() : nullptr);
}

void playerScreenObjectivesSystem::removeElementFromListByPlayer(ref<sceneObject> objectToCheck) {
    const auto found = std::ranges::find_if(objectiveList, [&](const auto& marker) { return marker->mapObject == objectToCheck; });
    if (found == objectiveList.end() || (*found)->isForAll) return;
    const int ID = (*found)->ID;
    removeElementFromList(ID);
    if (screenObjectivesManager && !screenObjectivesManager->isShown(ID))
        screenObjectivesManager->removeElementFromObjectiveList(withID(screenObjectivesManager->objectiveList, ID));
}

void playerScreenObjectivesSystem::addElementToPlayerList(const objectiveMark& mark) {
    if (showObjectivesActive && screenObjectivesManager && !objectAlreadyOnList(mark.obj))
        screenObjectivesManager->addElementFromPlayerList(mark, this);
}

bool playerScreenObjectivesSystem::objectAlreadyOnList(ref<sceneObject> objectToCheck) const {
    return std::ranges::any_of(objectiveList, [&](const auto& marker) { return marker->mapObject == objectToCheck; });
}

// Where they are

static vector3 markedPoint(const playerScreenObjectivesSystem::objectiveInfo& marker) {
    const transform& target = marker.mapObject->transform;
    return marker.iconOffset > 0 ? target.position() + target.up() * marker.iconOffset : target.position();
}

/// Somebody who is reached, or a thing that is gone, ends its marker for everybody.
void playerScreenObjectivesSystem::step() {
    if (!showObjectivesActive || showObjectivesPaused || !player || !MVX_Utils::isPlayed(&player->object())) return;
    for (std::size_t i = 0; i < objectiveList.size(); ++i) {
        const auto marker = objectiveList[i];
        const bool isReached =
                marker->mapObject && marker->useCloseDistance && distance(markedPoint(*marker), player->position()) < marker->closeDistance;
        if (!marker->mapObject || isReached) return removeElementFromListByPlayer(marker);
    }
}

void playerScreenObjectivesSystem::beforeDrawing() {
    if (!showObjectivesActive || showObjectivesPaused) return;
    for (const auto& marker : objectiveList)
        if (marker->mapObject && marker->iconTransform) updateMarker(*marker);
}

void playerScreenObjectivesSystem::updateMarker(objectiveInfo& marker) {
    const vector3 point = markedPoint(marker);
    const screenPoint projected(point, mainCamera, iconCanvas);
    const bool isShown = !marker.showIconPaused && marker.mapObject->isActiveInScene(), isInView = isShown && projected.isOnScreen,
               isAtEdge = isShown && !isInView && marker.showOffScreenIcon;
    const bool showsDistance = isInView ? marker.showDistance : isAtEdge && marker.showDistanceOffScreen;
    setActiveIfPresent(marker.onScreenIcon, isInView);
    setActiveIfPresent(marker.offScreenIcon, isAtEdge);
    if (marker.iconText) marker.iconText->object().setActive(showsDistance);
    transform& icon = marker.iconTransform->object().transform;
    if (isInView) {
        marker.iconTransform->setAnchoredPosition(projected.canvasPosition);
        icon.setLocalRotation({});
    } else if (isAtEdge && iconCanvas) {
        const vector2 halfSize = iconCanvas->size() / 2, maxOffset = halfSize * iconOffset;
        const vector2 direction =
                vector2{(projected.viewportPosition.x - 0.5f) * halfSize.x, (projected.viewportPosition.y - 0.5f) * halfSize.y}
                * (projected.depth < 0 ? -1.f : 1.f);
        // The marker sits where the line from the middle to its target, y = slope * x, leaves
        // a smaller frame inside the screen (iconOffset of it); angle counts from upright.
        const float angle = std::atan2(direction.y, direction.x) - pi / 2, slope = std::cos(angle) / -std::sin(angle);
        vector2 edge{0, std::cos(angle) > 0 ? maxOffset.y : -maxOffset.y};
        edge.x = edge.y / slope;
        if (std::fabs(edge.x) > maxOffset.x) {
            edge.x = edge.x > 0 ? maxOffset.x : -maxOffset.x;
            edge.y = slope * edge.x;
        }
        marker.iconTransform->setAnchoredPosition(edge);
        icon.setLocalRotation(rotation::about(vector3::forward, angle * radiansToDegrees));
    }
    if (!showsDistance || !marker.iconText) return;
    marker.iconText->object().transform.setLocalRotation(inverse(icon.localRotation()));  // it is read upright
    updateDistanceText(marker, player ? distance(point, player->position()) : 0);
}

void playerScreenObjectivesSystem::updateDistanceText(objectiveInfo& marker, float metres) const {
    if (marker.lastDistance != 0 && std::fabs(marker.lastDistance - metres) <= minDifferenceToUpdateDistanceToObject) return;
    marker.lastDistance = metres;
    writeText(marker.iconText, toText(roundToInt(metres)));
}
