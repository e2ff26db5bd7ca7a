#include "world/map/screenObjectivesSystem.h"
#include "blocks/byIdentifier.h"
#include "blocks/fill.h"
#include "blocks/glide.h"
#include "blocks/named.h"
#include "platform/graphics/renderer.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

void screenObjectivesSystem::created() { if (showObjectivesActive) fillFromScene(mapCreatorManager); }

// Players

void screenObjectivesSystem::addNewPlayer(ref<playerScreenObjectivesSystem> newPlayer) {
    if (!showObjectivesActive || !enter(playerScreenObjectivesList, newPlayer)) return;
    for (const auto& its : objectiveList) if (its->isForAll && !its->iconRemoved) give(*its, *newPlayer);
}
/// What only that one has marked goes with him.
void screenObjectivesSystem::removePlayer(ref<playerScreenObjectivesSystem> leaving) {
    std::erase(playerScreenObjectivesList, leaving);
    for (const auto& its : std::vector(objectiveList)) if (!its->isForAll && !isSeen(its->ID)) removeElementFromObjectiveList(its);
}
bool screenObjectivesSystem::isSeen(int objectId) const {
    return std::ranges::any_of(playerScreenObjectivesList, [&](const auto& player) { return player && withID(player->objectiveList, objectId); });
}
void screenObjectivesSystem::give(const objectiveInfo& its, playerScreenObjectivesSystem& to) const { to.addElementToList(its, &its.kind->iconInfoElement->object(), its.ID); }

// Marked

shared<screenObjectivesSystem::objectiveInfo> screenObjectivesSystem::make(const objectiveMark& mark) {
    const int ID = currentID++;
    const auto kind = firstNamed(objectiveIconList, mark.objectiveIconName, &objectiveIconElement::name);
    if (!kind || !kind->iconInfoElement) {
        logInformation("Element not found in objective icon list");
        return nullptr;
    }
    // A thing that is marked anew has the newer marker only, and the colours that it had before both.
    for (const auto& older : std::vector(objectiveList)) if (older->mapObject == mark.obj) removeElementFromObjectiveList(older);

    const auto its = std::make_shared<objectiveInfo>();
    its->Name = mark.obj->name;
    its->mapObject = mark.obj;
    its->iconOffset = mark.iconOffset;
    its->ID = ID;
    its->useCloseDistance = mark.useCloseDistance;
    its->closeDistance = mark.radiusDistance < 0 ? kind->minDefaultDistance : mark.radiusDistance;
    its->showOffScreenIcon = mark.showOffScreen;
    its->showDistance = mark.showDistanceInfo;
    its->showDistanceOffScreen = mark.showDistanceOffScreenInfo;
    its->kind = kind;
    if (kind->changeObjectiveColors && !mark.removeCustomObjectiveColor)
        for (const auto& part : mark.obj->allBelow<renderer>()) for (const auto& surface : part->ownMaterials()) {
            if (!surface || !surface->has("_Color")) continue;
            its->materials.push_back(surface);
            its->originalColor.push_back(surface->mainColor());
            surface->setMainColor(mark.useCustomObjectiveColor ? mark.objectiveColor : kind->objectiveColor);
        }
    objectiveList.push_back(its);
    return its;
}
void screenObjectivesSystem::addElementToScreenObjectiveList(const objectiveMark& mark) {
    if (!showObjectivesActive || !mark.obj) return;
    const auto its = make(mark);
    if (!its) return;
    its->isForAll = true;
    tellAll(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) { give(*its, player); });
}
void screenObjectivesSystem::addElementFromPlayerList(const objectiveMark& mark, ref<playerScreenObjectivesSystem> currentPlayer) {
    if (!showObjectivesActive || !mark.obj || !currentPlayer) return;
    // Another player has marked it already: this one sees the same marker.
    const auto known = std::ranges::find_if(objectiveList, [&](const auto& its) { return its->mapObject == mark.obj && !its->iconRemoved; });
    const auto its = known != objectiveList.end() ? *known : make(mark);
    if (!its) return;
    if (mark.addMapIcon && mark.showMapWindowIcon) {
        fillFromScene(mapCreatorManager);
        const bool isInNone = mark.buildingIndex < 0;
        if (mapCreatorManager)
            mapCreatorManager->addMapObject({.obj = mark.obj, .type = "Objective", .buildingIndex = mark.buildingIndex, .visibleInAllBuildings = isInNone, .visibleInAllFloors = isInNone});
    }
    give(*its, *currentPlayer);
    if (mark.addIconOnRestOfPlayers) tellAll(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) { if (!player.objectAlreadyOnList(mark.obj)) give(*its, player); });
}
void screenObjectivesSystem::setScreenObjectiveVisibleState(bool state, ref<sceneObject> mapObject) {
    for (const auto& its : objectiveList) {
        if (its->mapObject != mapObject) continue;
        its->showIconPaused = state;
        tellAll(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) { if (const auto copy = withID(player.objectiveList, its->ID)) copy->showIconPaused = state; });
    }
}

// Taken away

void screenObjectivesSystem::giveColorsBack(objectiveInfo& its) {
    for (std::size_t i = 0; i < its.materials.size(); ++i) if (its.materials[i]) its.materials[i]->setMainColor(its.originalColor[i]);
    its.materials.clear();
    its.originalColor.clear();
}
void screenObjectivesSystem::removeElementFromObjectiveList(shared<objectiveInfo> objectiveListElement) {
    if (!objectiveListElement) return;
    giveColorsBack(*objectiveListElement);
    takeWithID(objectiveList, objectiveListElement->ID);
    tellAll(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) { player.removeElementFromList(objectiveListElement->ID); });
}
/// The one way out. Whoever hears of it last may mark something new, or the same thing again.
void screenObjectivesSystem::remove(shared<objectiveInfo> its, ending how, bool atOnce) {
    if (!showObjectivesActive || !its || std::exchange(its->iconRemoved, true)) return;
    if (atOnce) tellAll(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) { player.removeElementFromList(its->ID); });
    if (its->materials.empty()) removeElementFromObjectiveList(its);
    else changeObjectColors(its, true);
    leaveMap(*its, how);
}
void screenObjectivesSystem::leaveMap(const objectiveInfo& its, ending how) {
    if (!its.mapObject) return;
    const ref<mapObjectInformation> onMap = its.mapObject->get<mapObjectInformation>();
    if (mapCreatorManager) mapCreatorManager->removeMapObject(its.mapObject, onMap && onMap->typeName == "Path Element");
    if (onMap && how == ending::reached) onMap->checkPointReachedEvent();
}
void screenObjectivesSystem::checkObjectiveInfoOnMapSystem(shared<objectiveInfo> objectiveListElement) {
    if (!objectiveListElement || !objectiveListElement->mapObject) return;
    objectiveListElement->iconRemoved = true;
    leaveMap(*objectiveListElement, ending::reached);
}
void screenObjectivesSystem::removeElementFromList(shared<objectiveInfo> objectiveListElement) { remove(objectiveListElement, ending::reached, false); }
void screenObjectivesSystem::removeElementFromObjectiveListCalledByPlayer(int objectId, ref<sceneObject>) { remove(withID(objectiveList, objectId), ending::reached, true); }
void screenObjectivesSystem::removeSceneObjectFromList(ref<sceneObject> objectToSearch) {
    for (const auto& its : std::vector(objectiveList)) if (its->mapObject == objectToSearch) remove(its, ending::reached, false);
}
void screenObjectivesSystem::takeSceneObjectAway(ref<sceneObject> objectToSearch) {
    for (const auto& its : std::vector(objectiveList)) if (its->mapObject == objectToSearch) remove(its, ending::takenAway, true);
}
void screenObjectivesSystem::removeSceneObjectListFromList(const std::vector<ref<sceneObject>>& list) {
    for (const auto& gone : list) for (const auto& its : std::vector(objectiveList)) {
        if (its->mapObject != gone) continue;
        if (mapCreatorManager) mapCreatorManager->removeMapObject(gone, true);
        removeElementFromObjectiveList(its);
    }
}
routine screenObjectivesSystem::fade(shared<objectiveInfo> its, bool removeElement) {
    glide way(3);                              // by a second later nobody sees a difference
    for (float time = 0; time < 1 && contains(objectiveList, its);) {
        co_await nextFrame();
        time += frameTime();
        const float share = way.share();
        for (std::size_t i = 0; i < its->materials.size(); ++i) if (its->materials[i]) its->materials[i]->setMainColor(lerp(its->materials[i]->mainColor(), its->originalColor[i], share));
    }
    if (removeElement && contains(objectiveList, its)) removeElementFromObjectiveList(its);
}
