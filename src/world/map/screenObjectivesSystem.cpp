#include "world/map/screenObjectivesSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/easedMove.h"
#include "blocks/named.h"
#include "blocks/targetLists.h"
#include "platform/graphics/renderer.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

void screenObjectivesSystem::created() {
    if (showObjectivesActive) assignMissingFromScene(mapCreatorManager);
}

// Players

void screenObjectivesSystem::addNewPlayer(ref<playerScreenObjectivesSystem> newPlayer) {
    if (!showObjectivesActive || !tryAddPlayer(playerScreenObjectivesList, newPlayer)) return;
    for (const auto& marker : objectiveList)
        if (marker->isForAll && !marker->iconRemoved) addToPlayer(*marker, *newPlayer);
}

/// What only that one has marked goes with him.
void screenObjectivesSystem::removePlayer(ref<playerScreenObjectivesSystem> playerToRemove) {
    std::erase(playerScreenObjectivesList, playerToRemove);
    for (const auto& marker : std::vector(objectiveList))
        if (!marker->isForAll && !isShown(marker->ID)) removeElementFromObjectiveList(marker);
}

bool screenObjectivesSystem::isShown(int markerId) const {
    return std::ranges::any_of(playerScreenObjectivesList,
            [&](const auto& player) { return player && withID(player->objectiveList, markerId); });
}

void screenObjectivesSystem::addToPlayer(const objectiveInfo& marker, playerScreenObjectivesSystem& player) const {
    player.addElementToList(marker, &marker.kind->iconInfoElement->object(), marker.ID);
}

// Marked

shared<screenObjectivesSystem::objectiveInfo> screenObjectivesSystem::createMarker(const objectiveMark& mark) {
    const int ID = currentID++;
    const auto kind = firstNamed(objectiveIconList, mark.objectiveIconName, &objectiveIconElement::name);
    if (!kind || !kind->iconInfoElement) {
        logInformation("Element not found in objective icon list");
        return nullptr;
    }
    // A thing marked anew first loses its older marker, and with it that one's colour.
    for (const auto& existing : std::vector(objectiveList))
        if (existing->mapObject == mark.obj) removeElementFromObjectiveList(existing);

    const auto marker = std::make_shared<objectiveInfo>();
    marker->Name = mark.obj->name;
    marker->mapObject = mark.obj;
    marker->iconOffset = mark.iconOffset;
    marker->ID = ID;
    marker->useCloseDistance = mark.useCloseDistance;
    marker->closeDistance = mark.radiusDistance < 0 ? kind->minDefaultDistance : mark.radiusDistance;
    marker->showOffScreenIcon = mark.showOffScreen;
    marker->showDistance = mark.showDistanceInfo;
    marker->showDistanceOffScreen = mark.showDistanceOffScreenInfo;
    marker->kind = kind;
    if (kind->changeObjectiveColors && !mark.removeCustomObjectiveColor)
        for (const auto& objectRenderer : mark.obj->allBelow<renderer>())
            for (const auto& ownMaterial : objectRenderer->useOwnMaterials()) {
                if (!ownMaterial || !ownMaterial->has("_Color")) continue;
                marker->materials.push_back(ownMaterial);
                marker->originalColor.push_back(ownMaterial->mainColor());
                ownMaterial->setMainColor(mark.useCustomObjectiveColor ? mark.objectiveColor : kind->objectiveColor);
            }
    objectiveList.push_back(marker);
    return marker;
}

void screenObjectivesSystem::addElementToScreenObjectiveList(const objectiveMark& mark) {
    if (!showObjectivesActive || !mark.obj) return;
    const auto marker = createMarker(mark);
    if (!marker) return;
    marker->isForAll = true;
    forEachPlayer(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) { addToPlayer(*marker, player); });
}

void screenObjectivesSystem::addElementFromPlayerList(const objectiveMark& mark, ref<playerScreenObjectivesSystem> currentPlayer) {
    if (!showObjectivesActive || !mark.obj || !currentPlayer) return;
    // Another player has marked it already: this one sees the same marker.
    const auto existing =
            std::ranges::find_if(objectiveList, [&](const auto& marker) { return marker->mapObject == mark.obj && !marker->iconRemoved; });
    const auto marker = existing != objectiveList.end() ? *existing : createMarker(mark);
    if (!marker) return;
    if (mark.addMapIcon && mark.showMapWindowIcon) {
        assignMissingFromScene(mapCreatorManager);
        const bool isInNoBuilding = mark.buildingIndex < 0;
        if (mapCreatorManager)
            mapCreatorManager->addMapObject({.obj = mark.obj,
                    .type = "Objective",
                    .buildingIndex = mark.buildingIndex,
                    .visibleInAllBuildings = isInNoBuilding,
                    .visibleInAllFloors = isInNoBuilding});
    }
    addToPlayer(*marker, *currentPlayer);
    if (mark.addIconOnRestOfPlayers)
        forEachPlayer(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) {
            if (!player.objectAlreadyOnList(mark.obj)) addToPlayer(*marker, player);
        });
}

void screenObjectivesSystem::setScreenObjectiveVisibleState(bool state, ref<sceneObject> mapObject) {
    for (const auto& marker : objectiveList) {
        if (marker->mapObject != mapObject) continue;
        marker->showIconPaused = state;
        forEachPlayer(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) {
            if (const auto copy = withID(player.objectiveList, marker->ID)) copy->showIconPaused = state;
        });
    }
}

// Taken away

void screenObjectivesSystem::restoreColors(objectiveInfo& marker) {
    for (std::size_t i = 0; i < marker.materials.size(); ++i)
        if (marker.materials[i]) marker.materials[i]->setMainColor(marker.originalColor[i]);
    marker.materials.clear();
    marker.originalColor.clear();
}

void screenObjectivesSystem::removeElementFromObjectiveList(shared<objectiveInfo> objectiveListElement) {
    if (!objectiveListElement) return;
    restoreColors(*objectiveListElement);
    removeWithID(objectiveList, objectiveListElement->ID);
    forEachPlayer(playerScreenObjectivesList,
            [&](playerScreenObjectivesSystem& player) { player.removeElementFromList(objectiveListElement->ID); });
}

/// The event comes last: a listener may mark something new, or the same thing again.
void screenObjectivesSystem::removeMarker(shared<objectiveInfo> marker, endReason reason, bool hidesAtOnce) {
    if (!showObjectivesActive || !marker || std::exchange(marker->iconRemoved, true)) return;
    if (hidesAtOnce)
        forEachPlayer(playerScreenObjectivesList, [&](playerScreenObjectivesSystem& player) { player.removeElementFromList(marker->ID); });
    if (marker->materials.empty()) removeElementFromObjectiveList(marker);
    else changeObjectColors(marker, true);
    finishOnMap(*marker, reason);
}

void screenObjectivesSystem::finishOnMap(const objectiveInfo& marker, endReason reason) {
    if (!marker.mapObject) return;
    const ref<mapObjectInformation> information = marker.mapObject->get<mapObjectInformation>();
    if (mapCreatorManager) mapCreatorManager->removeMapObject(marker.mapObject, information && information->typeName == "Path Element");
    if (information && reason == endReason::reached) information->checkPointReachedEvent();
}

void screenObjectivesSystem::checkObjectiveInfoOnMapSystem(shared<objectiveInfo> objectiveListElement) {
    if (!objectiveListElement || !objectiveListElement->mapObject) return;
    objectiveListElement->iconRemoved = true;
    finishOnMap(*objectiveListElement, endReason::reached);
}

void screenObjectivesSystem::removeElementFromList(shared<objectiveInfo> objectiveListElement) {
    removeMarker(objectiveListElement, endReason::reached, false);
}

void screenObjectivesSystem::removeElementFromObjectiveListCalledByPlayer(int objectId, ref<sceneObject>) {
    removeMarker(withID(objectiveList, objectId), endReason::reached, true);
}

void screenObjectivesSystem::removeSceneObjectFromList(ref<sceneObject> objectToSearch) {
    for (const auto& marker : std::vector(objectiveList))
        if (marker->mapObject == objectToSearch) removeMarker(marker, endReason::reached, false);
}

void screenObjectivesSystem::takeSceneObjectAway(ref<sceneObject> objectToSearch) {
    for (const auto& marker : std::vector(objectiveList))
        if (marker->mapObject == objectToSearch) removeMarker(marker, endReason::cancelled, true);
}

void screenObjectivesSystem::removeSceneObjectListFromList(const std::vector<ref<sceneObject>>& list) {
    for (const auto& target : list)
        for (const auto& marker : std::vector(objectiveList)) {
            if (marker->mapObject != target) continue;
            if (mapCreatorManager) mapCreatorManager->removeMapObject(target, true);
            removeElementFromObjectiveList(marker);
        }
}

routine screenObjectivesSystem::fadeColorsBack(shared<objectiveInfo> marker, bool removeElement) {
    easedMove ease(3);  // after one second nobody sees a difference
    for (float time = 0; time < 1 && contains(objectiveList, marker);) {
        co_await nextFrame();
        time += frameTime();
        const float fraction = ease.nextLerpFactor();
        for (std::size_t i = 0; i < marker->materials.size(); ++i)
            if (marker->materials[i])
                marker->materials[i]->setMainColor(lerp(marker->materials[i]->mainColor(), marker->originalColor[i], fraction));
    }
    if (removeElement && contains(objectiveList, marker)) removeElementFromObjectiveList(marker);
}
