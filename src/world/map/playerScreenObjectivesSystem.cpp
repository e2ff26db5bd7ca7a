#include "world/map/playerScreenObjectivesSystem.h"
#include "blocks/byIdentifier.h"
#include "blocks/fill.h"
#include "blocks/screenParts.h"
#include "blocks/screenPlace.h"
#include "camera/playerCamera.h"
#include "core/MVX_Utils.h"
#include "platform/ui/canvas.h"
#include "world/map/mapCreator.h"
#include "world/map/objectiveMark.h"

void playerScreenObjectivesSystem::start() {
    if (objectiveIconParent) sheet = objectiveIconParent->object().getAbove<canvas>();
    if (!mainCamera && mainPlayerCamera) mainCamera = mainPlayerCamera->mainCamera;
    if (!screenObjectivesManager) screenObjectivesManager = MVX_Utils::mainManager<screenObjectivesSystem>(mainManagerName);
    if (screenObjectivesManager) screenObjectivesManager->addNewPlayer(this);
    else showObjectivesActive = false;
}
void playerScreenObjectivesSystem::switchedOn() { showOrHide(); }
void playerScreenObjectivesSystem::switchedOff() { if (objectiveIconParent) objectiveIconParent->object().setActive(false); }
void playerScreenObjectivesSystem::removedFromScene() { if (screenObjectivesManager && !world().isClosing()) screenObjectivesManager->removePlayer(this); }
void playerScreenObjectivesSystem::getMapCreatorManagerComponent() { fillFromScene(mapCreatorManager); }
void playerScreenObjectivesSystem::showOrHide() {
    if (objectiveIconParent) objectiveIconParent->object().setActive(showObjectivesActive && !showObjectivesPaused && !isBehindMenu);
}

void playerScreenObjectivesSystem::addElementToList(const objectiveInfo& newObjectiveToAdd, ref<sceneObject> screenIconTemplate, int objectID) {
    const ref<sceneObject> icon = objectiveIconParent ? oneMore(screenIconTemplate, &objectiveIconParent->object()) : nullptr;
    const auto parts = icon ? icon->get<objectiveIconInfo>() : nullptr;
    if (!parts) return;
    const auto its = std::make_shared<objectiveInfo>(newObjectiveToAdd);
    its->materials.clear();
    its->originalColor.clear();
    its->ID = objectID;
    its->iconTransform = icon->getOrAdd<uiRect>();
    its->onScreenIcon = parts->onScreenIcon;
    its->offScreenIcon = parts->offScreenIcon;
    its->iconText = parts->iconText;
    its->lastDistance = 0;
    objectiveList.push_back(its);
}
void playerScreenObjectivesSystem::removeElementFromList(int objectID) {
    const auto its = takeWithID(objectiveList, objectID);
    if (its && its->iconTransform) world().destroy(&its->iconTransform->object());
}
void playerScreenObjectivesSystem::removeElementFromListByPlayer(shared<objectiveInfo> objectiveListElement) {
    if (!objectiveListElement) return;
    removeElementFromList(objectiveListElement->ID);
    if (screenObjectivesManager) screenObjectivesManager->removeElementFromObjectiveListCalledByPlayer(objectiveListElement->ID, player ? &player->object() : nullptr);
}
void playerScreenObjectivesSystem::removeElementFromListByPlayer(ref<sceneObject> objectToCheck) {
    const auto its = std::ranges::find_if(objectiveList, [&](const auto& copy) { return copy->mapObject == objectToCheck; });
    if (its == objectiveList.end() || (*its)->isForAll) return;
    const int ID = (*its)->ID;
    removeElementFromList(ID);
    if (screenObjectivesManager && !screenObjectivesManager->isSeen(ID)) screenObjectivesManager->removeElementFromObjectiveListCalledByPlayer(ID, player ? &player->object() : nullptr);
}
void playerScreenObjectivesSystem::addElementToPlayerList(const objectiveMark& mark) {
    if (showObjectivesActive && screenObjectivesManager && !objectAlreadyOnList(mark.obj)) screenObjectivesManager->addElementFromPlayerList(mark, this);
}
bool playerScreenObjectivesSystem::objectAlreadyOnList(ref<sceneObject> objectToCheck) const {
    return std::ranges::any_of(objectiveList, [&](const auto& its) { return its->mapObject == objectToCheck; });
}

// Where they are

static vector3 markedPoint(const playerScreenObjectivesSystem::objectiveInfo& its) {
    const transform& target = its.mapObject->transform;
    return its.iconOffset > 0 ? target.position() + target.up() * its.iconOffset : target.position();
}
/// Somebody who is reached, or a thing that is gone, ends its marker for everybody.
void playerScreenObjectivesSystem::step() {
    if (!showObjectivesActive || showObjectivesPaused || !player) return;
    for (std::size_t i = 0; i < objectiveList.size(); ++i) {
        const auto its = objectiveList[i];
        const bool isReached = its->mapObject && its->useCloseDistance && distance(markedPoint(*its), player->position()) < its->closeDistance;
        if (!its->mapObject || isReached) return removeElementFromListByPlayer(its);
    }
}
void playerScreenObjectivesSystem::beforeDrawing() {
    if (!showObjectivesActive || showObjectivesPaused) return;
    for (const auto& its : objectiveList) if (its->mapObject && its->iconTransform) place(*its);
}
void playerScreenObjectivesSystem::place(objectiveInfo& its) {
    const vector3 point = markedPoint(its);
    const screenPlace seen(point, mainCamera, sheet);
    const bool isShown = !its.showIconPaused && its.mapObject->isActiveInScene(), isOver = isShown && seen.isOnScreen, isAtEdge = isShown && !isOver && its.showOffScreenIcon;
    const bool tells = isOver ? its.showDistance : isAtEdge && its.showDistanceOffScreen;
    show(its.onScreenIcon, isOver);
    show(its.offScreenIcon, isAtEdge);
    if (its.iconText) its.iconText->object().setActive(tells);
    transform& icon = its.iconTransform->object().transform;
    if (isOver) {
        its.iconTransform->setAnchoredPosition(seen.onCanvas);
        icon.setLocalRotation({});
    } else if (isAtEdge && sheet) {
        const vector2 half = sheet->size() / 2, most = half * iconOffset;
        const vector2 way = vector2{(seen.inView.x - 0.5f) * half.x, (seen.inView.y - 0.5f) * half.y} * (seen.depth < 0 ? -1.f : 1.f);
        // The marker sits where the line from the middle to its target, y = slope * x, leaves a smaller frame inside the screen (iconOffset of it); angle counts from upright.
        const float angle = std::atan2(way.y, way.x) - pi / 2, slope = std::cos(angle) / -std::sin(angle);
        vector2 edge{0, std::cos(angle) > 0 ? most.y : -most.y};
        edge.x = edge.y / slope;
        if (std::fabs(edge.x) > most.x) {
            edge.x = edge.x > 0 ? most.x : -most.x;
            edge.y = slope * edge.x;
        }
        its.iconTransform->setAnchoredPosition(edge);
        icon.setLocalRotation(rotation::about(vector3::forward, angle * radiansToDegrees));
    }
    if (!tells || !its.iconText) return;
    its.iconText->object().transform.setLocalRotation(inverse(icon.localRotation()));      // it is read upright
    tellDistance(its, player ? distance(point, player->position()) : 0);
}
void playerScreenObjectivesSystem::tellDistance(objectiveInfo& its, float metres) const {
    if (its.lastDistance != 0 && std::fabs(its.lastDistance - metres) <= minDifferenceToUpdateDistanceToObject) return;
    its.lastDistance = metres;
    write(its.iconText, toText(roundToInt(metres)));
}
