// A map is opened and closed, and shows houses and floors; marks and journeys.
#include "world/map/mapSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/easedMove.h"
#include "blocks/getFrom.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiSlider.h"
#include "save/quickTravelStationSystem.h"
#include "ui/menuPause.h"
#include "ui/menus/mayOpenMenu.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/screenObjectivesSystem.h"

static bool isValidIndex(const auto& list, int index) { return index >= 0 && index < static_cast<int>(list.size()); }

void mapSystem::created() {
    assignMissing(object(), pauseManager);
    searchBuildingList();
    if (mapWindow)
        originalMapScale = mapWindow->size(), originalMapPosition = {mapWindow->anchoredPosition().x, mapWindow->anchoredPosition().y, 0};
}

void mapSystem::start() {
    if (mapEnabled) initializeOnce();
    else {
        if (useEventIfMapDisabled) eventIfMapDisabled();
        setActiveIfPresent(mapContent, false);
    }
    setCompassInitialState();
}

/// Once, as soon as the player has a map.
void mapSystem::initializeOnce() {
    if (isInitialized) return;
    // the creator came later
    if (!mapCreatorManager || !contains(mapCreatorManager->mapSystemList, ref<mapSystem>(this))) searchBuildingList();
    if (!mapCreatorManager || floors.empty() || std::ranges::any_of(floors, [](const auto& floorData) { return !floorData->floor; }))
        return disableMapSystemWhenNotMapFound();

    isInitialized = true;
    if (useEventIfMapEnabled) eventIfMapEnabled();
    if (mapCamera) cameraOffset = mapCamera->transform.localPosition();
    if (mainMapCamera) defaultCameraRotation = mainMapCamera->object().transform.localRotation();
    if (mapWindow) mapWindow->object().setActive(miniMapWindowEnabledInGame);
    if (playerIconChild) originalPlayerMapIconSize = playerIconChild->size();
    if (removeMarkButtonImage) originalRemoveMarkColor = removeMarkButtonImage->color();
    if (quickTravelButtonImage) originalQuickTravelColor = quickTravelButtonImage->color();
    disableButtons();
    removeMapObjectInfo();
    setActiveIfPresent(mapMenu, false);
    fillIndexWindow();
    if (!screenObjectivesManager)
        screenObjectivesManager = MVX_Utils::findOrCreateManager<screenObjectivesSystem>(mainScreenObjectivesManagerName);
    currentCameraSize = currentOrthographicSize = zoomWhenClose;
    currentFieldOfView = zoomWhenOpen3d;
    assignMapWindowBorder();
    lerpWindow(1);
    if (zoomScrollbar) zoomScrollbar->setValue(zoomWhenOpen / maxZoom);
    setActiveIfPresent(mapCursor, false);
    if (playerUseMapObjectInformation && playerMapIcon) playerMapIcon->object().setActive(false);
    if (mapCamera && player) mapCamera->transform.setPosition(getCameraPosition());
}

void mapSystem::disableMapSystemWhenNotMapFound() {
    warn("WARNING: Map Creator hasn't been found, The map manager is disabled, along with the map window. Drag and drop the Map System (in the Map Templates folder) to create the level map");
    mapEnabled = false;
    setActiveIfPresent(mapCamera, false);
    setActiveIfPresent(mapContent, false);
    if (useEventIfMapDisabled) eventIfMapDisabled();
}

/// Given to the player, or taken from him.
void mapSystem::setMapEnabledState(bool state) {
    if (state == mapEnabled) return;
    if (!state) closeAndReset();
    mapEnabled = state;
    setActiveIfPresent(mapContent, state);
    if (state) initializeOnce();
}

void mapSystem::switchedOff() { closeAndReset(); }

/// Nothing glides any more, so all is at once where it belongs.
void mapSystem::closeAndReset() {
    if (mapOpened) openOrCloseMap(false);
    if (!mapEnabled || world().isClearing()) return;
    lerpWindow(1);
    reparentMapRender();
    currentCameraSize = currentOrthographicSize = zoomWhenClose;
}

void mapSystem::removedFromScene() {
    asset::discard(renderTarget);
    if (mapCreatorManager && !world().isClearing()) mapCreatorManager->removePlayer(this);
}

void mapSystem::frame() {
    if (!mapEnabled) return;
    if (!std::exchange(floorsConfiguredByTriggers, true) && changeFloorWithTriggers) {
        const int namedBuilding = mapCreatorManager->getBuldingIndexByName(currentBuildingName);
        if (namedBuilding >= 0) updateCurrentBuilding(namedBuilding);
        else warn("WARNING: Building with name " + currentBuildingName + " not found, make sure it is correctly configured on map creator");
    }
    if (mapOpened) return readInput();
    trackPlayer();
    followPlayerFloor();
}

void mapSystem::beforeDrawing() {
    syncMapObjects();
    checkUpdateCompass();
    if (!shouldBeShown() || !mapWindow || !mapWindow->object().isActiveInScene()) return;
    if (mapOpened && !moveMapRoutine.running()) lerpWindow(1);  // the screen may have been turned
    draw();
    placeIcons();
}

// The list of kinds

void mapSystem::fillIndexWindow() {
    if (!useMapIndexWindow || !mapIndexWindowContent) return;
    const ref<transform> lineTemplate = mapIndexWindowContent->transform.child(0);
    if (!lineTemplate) return;
    for (const auto& type : mapIconTypes) {
        const ref<sceneObject> line = copyTemplate(&lineTemplate->object(), mapIndexWindowContent);
        line->name = type->typeName;
        const auto text = line->getBelow<uiText>(true);
        const auto icon = line->getBelow<uiImage>(true), source = type->icon ? type->icon->object().getBelow<uiImage>(true) : nullptr;
        writeText(text, type->typeName);
        if (icon && source) {
            icon->setPicture(source->picture());
            icon->setColor(source->color());
        }
        const auto entry = line->getOrAdd<glossaryElement>()->glossaryInfo;
        entry->textName = text;
        entry->slider = line->getBelow<uiSlider>(true);
        entry->typeName = type->typeName;
        glossaryList.push_back(entry);
    }
    lineTemplate->object().setActive(false);
    if (mapIndexWindowScroller) mapIndexWindowScroller->setValue(1);
    setActiveIfPresent(mapIndexWindow, false);
}

void mapSystem::showOrHideMapIndexWindow(bool state) {
    setActiveIfPresent(mapIndexWindow, state);
    mapIndexEnabled = state;
}

void mapSystem::stepBack() { mapIndexWindow && mapIndexWindow->isActive() ? changeMapIndexWindowState() : openOrCloseMap(false); }

void mapSystem::changeMapIndexWindowState() {
    if (mapIndexWindow) showOrHideMapIndexWindow(!mapIndexWindow->isActive());
}

// Opened and closed

void mapSystem::inputOpenOrCloseMapMenu() {
    if (mapEnabled && pauseManager && !pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()) openOrCloseMap(!mapOpened);
}

void mapSystem::openOrCloseMap(bool state) {
    if (!mapEnabled || state == mapOpened || !pauseManager) return;
    if (state && !mayOpenMenu(playerControllerManager.get(), pauseManager.get())) return;
    for (routineSlot* slot :
            {&cameraSizeRoutine, &cameraProjectionChangeRoutine, &resetCameraPositionRoutine, &cameraPivotResetRotationRoutine})
        slot->stop();

    mapOpened = state;
    movingMap = zoomingIn = zoomingOut = usingScrollbarZoom = false;
    assignMapWindowBorder();
    currentIconSizeMultiplier = state ? openMapIconSizeMultiplier : 1;
    if (state) removeMapObjectInfo();
    setQuick2dMap();
    moveMapRoutine = changeMapPositionRoutine();
    setCameraSize(state ? zoomWhenOpen : zoomWhenClose);
    if (state) previousBuildingIndex = currentBuildingIndex;
    else {
        showOrHideMapIndexWindow(false);
        if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(defaultCameraRotation);
        updateCurrentBuilding(previousBuildingIndex);
        checkCurrentIconPressed(false, nullptr);
    }
    currentIconOnMapCursor = nullptr;
    if (useMapCursor && mapCursor) {
        mapCursor->setActive(state);
        mapCursor->transform.moveToLast();
    }
    pauseManager->openOrCloseIngameMenu("Map System", state, mapMenu ? &mapMenu->transform : nullptr, useBlurUIPanel, true);
}

void mapSystem::assignMapWindowBorder() {
    mapWindowBorder = miniMapWindowWithMask && mapOpened && mapWindowMask ? mapWindowMask : mapWindow;
}

/// The middle of an element as its parent sees it.
static vector2 centerOf(const uiRect& element, const transform& parent) {
    const vector2 size = element.actualSize(), pivot = element.pivot();
    const vector3 position =
            parent.pointToLocal(element.object().transform.pointToWorld({(0.5f - pivot.x) * size.x, (0.5f - pivot.y) * size.y, 0}));
    return {position.x, position.y};
}

/// By that fraction toward where the window belongs. Opened, it lies over its place in the menu.
void mapSystem::lerpWindow(float fraction) {
    if (!mapWindow) return;
    const vector2 oldSize = mapWindow->size(), closedPosition{originalMapPosition.x, originalMapPosition.y};
    const ref<transform> parent = mapWindow->object().transform.parent();
    vector2 size = originalMapScale, position = closedPosition;
    if (mapOpened && mapWindowTargetPosition && parent) {
        mapWindowTargetPosition->settle();
        size = mapWindowTargetPosition->actualSize();
        const vector2 pivot = mapWindow->pivot(), sizeChange = size - oldSize;
        position = mapWindow->anchoredPosition() + centerOf(*mapWindowTargetPosition, *parent) - centerOf(*mapWindow, *parent)
                - vector2{(0.5f - pivot.x) * sizeChange.x, (0.5f - pivot.y) * sizeChange.y};
    }
    mapWindow->setAnchoredPosition(lerp(mapWindow->anchoredPosition(), position, fraction));
    mapWindow->setSize(lerp(oldSize, size, fraction));
    if (mapRender) mapRender->setSize(mapWindow->size());
    if (const auto image = mapRender ? mapRender->object().get<uiRawImage>() : nullptr)
        image->setCornerRadius(lerp(image->cornerRadius(), usingCircleMap && !mapOpened ? originalMapScale.x / 2 : 14, fraction));
    mapWindow->settle();
}

void mapSystem::reparentWindow() {
    const ref<transform> newParent = mapOpened ? (mapWindowTargetPosition ? mapWindowTargetPosition->object().transform.parent() : nullptr)
            : mapMenu                          ? mapMenu->transform.parent()
                                               : nullptr;
    if (mapWindow && newParent) mapWindow->object().transform.setParent(newParent);
}

routine mapSystem::changeMapPositionRoutine() {
    if (mapWindow && !(miniMapWindowEnabledInGame && isHUDShown)) mapWindow->object().setActive(mapOpened);
    if (miniMapWindowEnabledInGame && miniMapWindowSmoothOpening) {
        for (easedMove ease(1); !ease.isOver();) {
            lerpWindow(ease.nextLerpFactor(getDeltaTime()));
            co_await nextFrame();
        }
        lerpWindow(1);
    } else {
        if (!miniMapWindowEnabledInGame || miniMapWindowWithMask) reparentWindow();
        lerpWindow(1);
    }
    reparentMapRender();
}

void mapSystem::reparentMapRender() {
    if (!usingCircleMap || !mapRender || !mapCircleTransform || !mapWindow) return;
    mapRender->object().transform.setParent(mapOpened ? ref<transform>(&mapWindow->object().transform) : mapCircleTransform);
    mapRender->object().transform.moveToFirst();
}

void mapSystem::enableOrDisableMiniMap(bool state) {
    if (state && !miniMapWindowEnabledInGame) return;
    if (mapWindow) mapWindow->object().setActive(state);
    if (compassWindow && (!state || compassEnabled)) compassWindow->object().setActive(state);
}

void mapSystem::enableOrDisableCompass(bool state) {
    if (compassWindow) compassWindow->object().setActive(state);
}

void mapSystem::enableOrDisableHUD(bool state) {
    if (mapEnabled && !mapOpened) enableOrDisableMiniMap(state);
    isHUDShown = state;
    if (compassEnabled) enableOrDisableCompass(state);
}

void mapSystem::enableOrDisableMapRotation(ref<uiSlider> mapRotationSlider) {
    if (!mapRotationSlider) return;
    rotateMap = mapRotationSlider->value() != 0;
    if (!rotateMap && mapCamera) mapCamera->transform.setLocalRotation({});
}

// Houses and floors

int mapSystem::getClosestFloorToPlayer() {
    if (std::ranges::any_of(floors, [](const auto& floorData) { return !floorData->floor; }))
        warn("WARNING: Field floor is empty in the map creator, make sure every floor of every building is properly configured");
    const int closest = player ? getClosestFloorToMapObject(&player->transform) : -1;
    if (closest >= 0) currentFloorNumber = floors[closest]->floorNumber;
    return closest;
}

void mapSystem::showFloor(int buildingIndex, int floorIndex) {
    if (isValidIndex(buildingList, buildingIndex)) {
        currentBuilding = buildingList[buildingIndex];
        floors = currentBuilding->floors;
        currentBuildingIndex = buildingIndex;
        currentBuildingName = currentBuilding->Name;
    } else warn("WARNING: building index doesn't exist in the list, make sure the map system is configured correctly");
    currentFloorIndex = floorIndex;
    if (isValidIndex(floors, floorIndex)) {
        currentFloorNumber = floors[floorIndex]->floorNumber;
        writeText(currentMapZoneText, upperCase(currentBuildingName) + " - " + upperCase(floors[floorIndex]->Name));
    } else
        warn("WARNING: The system is trying to access to a floor index too high to the current building, make sure the triggers to change floor and building are placed properly.");
    writeText(currentFloorNumberText, toText(currentFloorNumber));
    if (mapCreatorManager) mapCreatorManager->updateActiveFloors();
    checkEventOnChangeFloorForMapObjectInformation();
}

void mapSystem::updateCurrentBuilding(int buildingIndex) {
    if (!isValidIndex(buildingList, buildingIndex)) return showFloor(buildingIndex, currentFloorIndex);
    floors = buildingList[buildingIndex]->floors;
    showFloor(buildingIndex, getClosestFloorToPlayer());
}

void mapSystem::updateCurrentFloorNumber() { showFloor(currentBuildingIndex, currentFloorIndex); }

void mapSystem::updateCurrentFloorEnabledState() {
    if (mapCreatorManager) mapCreatorManager->setCurrentFloorByFloorIndex(currentBuildingIndex, currentFloorIndex);
}

void mapSystem::updateCurrentBuildingEnabledState() {
    if (mapCreatorManager) mapCreatorManager->setCurrentBuildingByBuildingIndex(currentBuildingIndex);
}

void mapSystem::changeFloorBy(int step) {
    if (mapViewIn2dActive && isValidIndex(floors, currentFloorIndex + step)) showFloor(currentBuildingIndex, currentFloorIndex + step);
}

void mapSystem::changeBuildingBy(int step) {
    if (!isValidIndex(buildingList, currentBuildingIndex + step)) return;
    if (!mapViewIn2dActive) enableOrDisableAllFloorsFoundMapIcon(false);
    currentBuildingIndex += step;
    updateCurrentBuildingNumber();
    if (!mapViewIn2dActive) enableOrDisableAllFloorsFoundMapIcon(true);
}

void mapSystem::updateCurrentBuildingNumber() {
    const auto hasOwnView = [this] {
        return currentBuilding && currentBuilding->useCameraPositionOnMapMenu && currentBuilding->cameraPositionOnMapMenu;
    };
    const bool hadOwnView = hasOwnView();
    updateCurrentBuilding(currentBuildingIndex);
    if (!mapCamera || (!hadOwnView && !hasOwnView())) return;
    resetCameraPositionRoutine.stop();
    if (!hasOwnView()) return centerOnPlayer();
    const transform& cameraPose = *currentBuilding->cameraPositionOnMapMenu;
    const vector3 heightOffset{0, cameraOffset.y, 0};
    if (mapViewIn2dActive) {
        if (mainMapCamera) mainMapCamera->object().transform.setRotation(cameraPose.rotation());
        mapCamera->transform.setPosition(cameraPose.position() + (currentBuilding->useCameraOffset ? heightOffset : vector3()));
    } else if (mapSystemPivotTransform) {
        mapCamera->transform.setLocalPosition(heightOffset);
        mapSystemPivotTransform->setPosition(cameraPose.position());
    }
}

void mapSystem::followPlayerFloor() {
    if (!getClosestFloorToPlayerByDistance) return;
    const int closest = getClosestFloorToPlayer();
    const bool isSameBuilding = std::exchange(lastFollowedBuilding, currentBuildingIndex) == currentBuildingIndex;
    if (closest < 0 || (isSameBuilding && closest == previousCurrentFloorIndex && closest == currentFloorIndex)) return;
    previousCurrentFloorIndex = closest;
    showFloor(currentBuildingIndex, closest);
    if (playerMapObjectInformation) playerMapObjectInformation->setNewBuildingAndFloorIndex(currentBuildingIndex, closest);
}

void mapSystem::checkEventOnChangeFloorForMapObjectInformation() {
    const std::vector shownFloor{currentBuildingIndex, currentFloorIndex};
    for (const auto& info : std::vector(mapObjects))
        if (info->useEventsOnChangeFloor && info->mapObjectInformationManager
                && std::exchange(info->lastNotifiedFloor, shownFloor) != shownFloor)
            info->mapObjectInformationManager->checkEventOnChangeFloor(currentBuildingIndex, currentFloorIndex);
}

// Marks and journeys

void mapSystem::disableButtons() {
    if (removeMarkButtonImage) removeMarkButtonImage->setColor(disabledRemoveMarkColor);
    if (quickTravelButtonImage) quickTravelButtonImage->setColor(disabledQuickTravelColor);
}

void mapSystem::placeMark() {
    if (!isValidIndex(floors, currentFloorIndex) || !floors[currentFloorIndex]->floor || !markTemplate || !mapCamera) return;
    const vector3 center = (mapViewIn2dActive || !mapSystemPivotTransform ? mapCamera->transform : *mapSystemPivotTransform).position();
    const int number = static_cast<int>(markList.size()) + 1;
    const ref<sceneObject> mark = world().copy(markTemplate, {center.x, floors[currentFloorIndex]->floor->position().y, center.z});
    mark->name = "Mark_" + toText(number);
    markList.push_back(std::make_shared<markInfo>(markInfo{mark->name, number, mark}));
    const auto information = mark->get<mapObjectInformation>();
    if (!information) return;
    if (setMarkOnCurrenBuilding) information->buildingIndex = currentBuildingIndex;
    if (setMartOnCurrentFloor) information->floorIndex = currentFloorIndex;
    information->createMapIconInfo();
}

void mapSystem::removeMark() {
    if (!currentMark) return;
    const ref<sceneObject> mark = std::exchange(currentMark, nullptr)->mapObject;
    const auto found = std::ranges::find_if(markList, [&](const auto& info) { return info->mapObject == mark; });
    if (found != markList.end()) markList.erase(found);
    checkCurrentIconPressed(false, nullptr);
    removeMapObjectInfo();
    if (removeMarkButtonImage) removeMarkButtonImage->setColor(disabledRemoveMarkColor);
    if (screenObjectivesManager) screenObjectivesManager->takeSceneObjectAway(mark);
    if (mapCreatorManager) mapCreatorManager->removeMapObject(mark, false);  // from the maps of all
    else removeMapObject(mark, false);
    world().destroy(mark);
}

void mapSystem::activateQuickTravel() {
    const ref<sceneObject> destination = std::exchange(currentQuickTravelStation, nullptr);
    const auto station = destination ? destination->get<quickTravelStationSystem>() : nullptr;
    if (!station) return;
    if (quickTravelButtonImage) quickTravelButtonImage->setColor(disabledQuickTravelColor);
    const ref<sceneObject> vehicle =
            playerControllerManager && playerControllerManager->isPlayerDriving() ? playerControllerManager->getCurrentVehicle() : nullptr;
    const auto vehicleBody = getFrom<rigidBody>(vehicle);
    const auto hub = getFrom<vehicleHUDManager>(vehicle);
    const bool isDriver = hub && hub->IKDrivingManager && hub->IKDrivingManager->driver() == player;
    // what stands firm stays, and what another one drives
    const ref<sceneObject> traveler = isDriver && vehicleBody && !vehicleBody->isKinematic ? vehicle : player;
    if (const auto information = destination->get<mapObjectInformation>()) setArrivalBuilding(*information);
    openOrCloseMap(false);
    if (traveler) station->travelToThisStation(&traveler->transform);
}

/// From now on it shows where he arrives.
void mapSystem::setArrivalBuilding(const mapObjectInformation& destination) {
    if (!isValidIndex(buildingList, destination.buildingIndex)) return;
    previousBuildingIndex = destination.buildingIndex;
    if (playerMapObjectInformation)
        playerMapObjectInformation->setNewBuildingAndFloorIndex(destination.buildingIndex, destination.floorIndex);
}

// Its setup

void mapSystem::searchBuildingList() {
    assignMissingFromScene(mapCreatorManager);
    if (!mapCreatorManager) return;
    if (updateMapIconTypesOnStart) mapIconTypes = mapCreatorManager->mapIconTypes;
    buildingList.clear();
    for (const auto& source : mapCreatorManager->buildingList) {
        const auto buildingData = std::make_shared<buildingInfo>();
        buildingData->Name = source->Name;
        buildingData->isCurrentMap = source->isCurrentMap;
        buildingData->isInterior = source->isInterior;
        buildingData->buildingFloorsParent = source->buildingFloorsParent;
        buildingData->useCameraPositionOnMapMenu = source->useCameraPositionOnMapMenu;
        buildingData->cameraPositionOnMapMenu = source->cameraPositionOnMapMenu;
        buildingData->useCameraOffset = source->useCameraOffset;
        for (const auto& floorData : source->buildingFloorsList)
            buildingData->floors.push_back(std::make_shared<floorInfo>(floorInfo{
                    floorData->Name, floorData->floorNumber, floorData->floor ? &floorData->floor->transform : nullptr}));
        if (buildingData->isCurrentMap && currentBuildingName.empty())
            currentBuildingIndex = static_cast<int>(buildingList.size()), currentBuildingName = buildingData->Name;
        buildingList.push_back(buildingData);
    }
    if (const int namedBuilding = mapCreatorManager->getBuldingIndexByName(currentBuildingName); namedBuilding >= 0)
        currentBuildingIndex = namedBuilding;
    if (isValidIndex(buildingList, currentBuildingIndex)) {
        currentBuilding = buildingList[currentBuildingIndex];
        currentBuildingName = currentBuilding->Name;
        floors = currentBuilding->floors;
    }
    addPlayerMapSystemToMapCreator();
}

void mapSystem::addPlayerMapSystemToMapCreator() {
    if (mapCreatorManager) mapCreatorManager->addNewPlayer(this, player, true);
}

void mapSystem::addNewMapCreator() {
    if (mapCreatorManager || !mapCreatorTemplate) return;
    const ref<sceneObject> creator = world().copy(mapCreatorTemplate);
    creator->name = "Map Creator";
    mapCreatorManager = creator->get<mapCreator>();
    addPlayerMapSystemToMapCreator();
}

void setMapOrientationSystem::setMapOrientation() {
    const auto parts = currentPlayer ? currentPlayer->get<playerComponentsManager>() : nullptr;
    if (parts && parts->getMapSystem())
        parts->getMapSystem()->setMapOrientation(static_cast<int>(mapCameraMovementType), mapOrientationTransform);
}
