// A map is opened and closed, and shows houses and floors; marks and journeys.
#include "world/map/mapSystem.h"
#include "blocks/fill.h"
#include "blocks/glide.h"
#include "blocks/on.h"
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

static bool isIn(const auto& list, int index) { return index >= 0 && index < static_cast<int>(list.size()); }

void mapSystem::created() {
    fillFrom(object(), pauseManager);
    searchBuildingList();
    if (mapWindow) originalMapScale = mapWindow->size(), originalMapPosition = {mapWindow->anchoredPosition().x, mapWindow->anchoredPosition().y, 0};
}
void mapSystem::start() {
    if (mapEnabled) prepare();
    else {
        if (useEventIfMapDisabled) eventIfMapDisabled();
        show(mapContent, false);
    }
    setCompassInitialState();
}
/// Once, as soon as the player has a map.
void mapSystem::prepare() {
    if (isPrepared) return;
    if (!mapCreatorManager || !contains(mapCreatorManager->mapSystemList, ref<mapSystem>(this))) searchBuildingList();    // it came after this player
    if (!mapCreatorManager || floors.empty() || std::ranges::any_of(floors, [](const auto& level) { return !level->floor; })) return disableMapSystemWhenNotMapFound();

    isPrepared = true;
    if (useEventIfMapEnabled) eventIfMapEnabled();
    if (mapCamera) cameraOffset = mapCamera->transform.localPosition();
    if (mainMapCamera) lensAtFirst = mainMapCamera->object().transform.localRotation();
    if (mapWindow) mapWindow->object().setActive(miniMapWindowEnabledInGame);
    if (playerIconChild) originalPlayerMapIconSize = playerIconChild->size();
    if (removeMarkButtonImage) originalRemoveMarkColor = removeMarkButtonImage->color();
    if (quickTravelButtonImage) originalQuickTravelColor = quickTravelButtonImage->color();
    disableButtons();
    removeMapObjectInfo();
    show(mapMenu, false);
    fillIndexWindow();
    if (!screenObjectivesManager) screenObjectivesManager = MVX_Utils::mainManager<screenObjectivesSystem>(mainScreenObjectivesManagerName);
    currentCameraSize = currentOrthographicSize = zoomWhenClose;
    currentFieldOfView = zoomWhenOpen3d;
    assignMapWindowBorder();
    placeWindow(1);
    if (zoomScrollbar) zoomScrollbar->setValue(zoomWhenOpen / maxZoom);
    show(mapCursor, false);
    if (playerUseMapObjectInformation && playerMapIcon) playerMapIcon->object().setActive(false);
    if (mapCamera && player) mapCamera->transform.setPosition(getCameraPosition());
}
void mapSystem::disableMapSystemWhenNotMapFound() {
    warn("WARNING: Map Creator hasn't been found, The map manager is disabled, along with the map window. Drag and drop the Map System (in the Map Templates folder) to create the level map");
    mapEnabled = false;
    show(mapCamera, false);
    show(mapContent, false);
    if (useEventIfMapDisabled) eventIfMapDisabled();
}
/// Given to the player, or taken from him.
void mapSystem::setMapEnabledState(bool state) {
    if (state == mapEnabled) return;
    if (!state) putAway();
    mapEnabled = state;
    show(mapContent, state);
    if (state) prepare();
}
void mapSystem::switchedOff() { putAway(); }
/// Nothing glides any more, so all is at once where it belongs.
void mapSystem::putAway() {
    if (mapOpened) openOrCloseMap(false);
    if (!mapEnabled || world().isClosing()) return;
    placeWindow(1);
    hangPicture();
    currentCameraSize = currentOrthographicSize = zoomWhenClose;
}
void mapSystem::removedFromScene() {
    asset::discard(picture);
    if (mapCreatorManager && !world().isClosing()) mapCreatorManager->removePlayer(this);
}

void mapSystem::frame() {
    if (!mapEnabled) return;
    if (!std::exchange(floorsConfiguredByTriggers, true) && changeFloorWithTriggers) {
        const int named = mapCreatorManager->getBuldingIndexByName(currentBuildingName);
        if (named >= 0) updateCurrentBuilding(named);
        else warn("WARNING: Building with name " + currentBuildingName + " not found, make sure it is correctly configured on map creator");
    }
    if (mapOpened) return readHands();
    followPlayer();
    followFloor();
}
void mapSystem::beforeDrawing() {
    clearUpIcons();
    checkUpdateCompass();
    if (!isShown() || !mapWindow || !mapWindow->object().isActiveInScene()) return;
    if (mapOpened && !moveMapRoutine.running()) placeWindow(1);            // the screen may have been turned
    draw();
    placeIcons();
}

// The list of kinds

void mapSystem::fillIndexWindow() {
    if (!useMapIndexWindow || !mapIndexWindowContent) return;
    const ref<transform> first = mapIndexWindowContent->transform.child(0);
    if (!first) return;
    for (const auto& type : mapIconTypes) {
        const ref<sceneObject> line = oneMore(&first->object(), mapIndexWindowContent);
        line->name = type->typeName;
        const auto words = line->getBelow<uiText>(true);
        const auto sign = line->getBelow<uiImage>(true), pattern = type->icon ? type->icon->object().getBelow<uiImage>(true) : nullptr;
        write(words, type->typeName);
        if (sign && pattern) {
            sign->setPicture(pattern->picture());
            sign->setColor(pattern->color());
        }
        const auto entry = line->getOrAdd<glossaryElement>()->glossaryInfo;
        entry->textName = words;
        entry->slider = line->getBelow<uiSlider>(true);
        entry->typeName = type->typeName;
        glossaryList.push_back(entry);
    }
    first->object().setActive(false);
    if (mapIndexWindowScroller) mapIndexWindowScroller->setValue(1);
    show(mapIndexWindow, false);
}
void mapSystem::showOrHideMapIndexWindow(bool state) {
    show(mapIndexWindow, state);
    mapIndexEnabled = state;
}
void mapSystem::stepBack() { mapIndexWindow && mapIndexWindow->isActive() ? changeMapIndexWindowState() : openOrCloseMap(false); }
void mapSystem::changeMapIndexWindowState() { if (mapIndexWindow) showOrHideMapIndexWindow(!mapIndexWindow->isActive()); }

// Opened and closed

void mapSystem::inputOpenOrCloseMapMenu() { if (mapEnabled && pauseManager && !pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()) openOrCloseMap(!mapOpened); }
void mapSystem::openOrCloseMap(bool state) {
    if (!mapEnabled || state == mapOpened || !pauseManager) return;
    if (state && !mayOpenMenu(playerControllerManager.get(), pauseManager.get())) return;
    for (routineSlot* flight : {&cameraSizeRoutine, &cameraProjectionChangeRoutine, &resetCameraPositionRoutine, &cameraPivotResetRotationRoutine}) flight->stop();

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
        if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(lensAtFirst);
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
void mapSystem::assignMapWindowBorder() { mapWindowBorder = miniMapWindowWithMask && mapOpened && mapWindowMask ? mapWindowMask : mapWindow; }

/// The middle of an element as its parent sees it.
static vector2 middle(const uiRect& its, const transform& from) {
    const vector2 size = its.wholeSize(), pivot = its.pivot();
    const vector3 place = from.pointToLocal(its.object().transform.pointToWorld({(0.5f - pivot.x) * size.x, (0.5f - pivot.y) * size.y, 0}));
    return {place.x, place.y};
}
/// So much of the way that is left to where the window belongs now. Opened, it lies over its place in the menu.
void mapSystem::placeWindow(float share) {
    if (!mapWindow) return;
    const vector2 before = mapWindow->size(), home{originalMapPosition.x, originalMapPosition.y};
    const ref<transform> parent = mapWindow->object().transform.parent();
    vector2 size = originalMapScale, place = home;
    if (mapOpened && mapWindowTargetPosition && parent) {
        mapWindowTargetPosition->settle();
        size = mapWindowTargetPosition->wholeSize();
        const vector2 pivot = mapWindow->pivot(), grown = size - before;
        place = mapWindow->anchoredPosition() + middle(*mapWindowTargetPosition, *parent) - middle(*mapWindow, *parent) - vector2{(0.5f - pivot.x) * grown.x, (0.5f - pivot.y) * grown.y};
    }
    mapWindow->setAnchoredPosition(lerp(mapWindow->anchoredPosition(), place, share));
    mapWindow->setSize(lerp(before, size, share));
    if (mapRender) mapRender->setSize(mapWindow->size());
    if (const auto shown = mapRender ? mapRender->object().get<uiRawImage>() : nullptr)
        shown->setCornerRadius(lerp(shown->cornerRadius(), usingCircleMap && !mapOpened ? originalMapScale.x / 2 : 14, share));
    mapWindow->settle();
}
void mapSystem::hangWindow() {
    const ref<transform> next = mapOpened ? (mapWindowTargetPosition ? mapWindowTargetPosition->object().transform.parent() : nullptr) : mapMenu ? mapMenu->transform.parent() : nullptr;
    if (mapWindow && next) mapWindow->object().transform.setParent(next);
}
routine mapSystem::changeMapPositionRoutine() {
    if (mapWindow && !miniMapWindowEnabledInGame) mapWindow->object().setActive(mapOpened);
    if (miniMapWindowEnabledInGame && miniMapWindowSmoothOpening) {
        for (glide way(1); !way.isOver();) {
            placeWindow(way.share(getDeltaTime()));
            co_await nextFrame();
        }
        placeWindow(1);
    } else {
        if (!miniMapWindowEnabledInGame || miniMapWindowWithMask) hangWindow();
        placeWindow(1);
    }
    hangPicture();
}
void mapSystem::hangPicture() {
    if (!usingCircleMap || !mapRender || !mapCircleTransform || !mapWindow) return;
    mapRender->object().transform.setParent(mapOpened ? ref<transform>(&mapWindow->object().transform) : mapCircleTransform);
    mapRender->object().transform.moveToFirst();
}
void mapSystem::enableOrDisableMiniMap(bool state) {
    if (state && !miniMapWindowEnabledInGame) return;
    if (mapWindow) mapWindow->object().setActive(state);
    if (compassWindow && (!state || compassEnabled)) compassWindow->object().setActive(state);
}
void mapSystem::enableOrDisableCompass(bool state) { if (compassWindow) compassWindow->object().setActive(state); }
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
    if (std::ranges::any_of(floors, [](const auto& level) { return !level->floor; }))
        warn("WARNING: Field floor is empty in the map creator, make sure every floor of every building is properly configured");
    const int closest = player ? getClosestFloorToMapObject(&player->transform) : -1;
    if (closest >= 0) currentFloorNumber = floors[closest]->floorNumber;
    return closest;
}
void mapSystem::look(int building, int floor) {
    if (isIn(buildingList, building)) {
        currentBuilding = buildingList[building];
        floors = currentBuilding->floors;
        currentBuildingIndex = building;
        currentBuildingName = currentBuilding->Name;
    } else warn("WARNING: building index doesn't exist in the list, make sure the map system is configured correctly");
    currentFloorIndex = floor;
    if (isIn(floors, floor)) {
        currentFloorNumber = floors[floor]->floorNumber;
        write(currentMapZoneText, upperCase(currentBuildingName) + " - " + upperCase(floors[floor]->Name));
    } else warn("WARNING: The system is trying to access to a floor index too high to the current building, make sure the triggers to change floor and building are placed properly.");
    write(currentFloorNumberText, toText(currentFloorNumber));
    if (mapCreatorManager) mapCreatorManager->keepWhatIsShown();
    checkEventOnChangeFloorForMapObjectInformation();
}
void mapSystem::updateCurrentBuilding(int buildingIndex) {
    if (!isIn(buildingList, buildingIndex)) return look(buildingIndex, currentFloorIndex);
    floors = buildingList[buildingIndex]->floors;
    look(buildingIndex, getClosestFloorToPlayer());
}
void mapSystem::updateCurrentFloorNumber() { look(currentBuildingIndex, currentFloorIndex); }
void mapSystem::updateCurrentFloorEnabledState() { if (mapCreatorManager) mapCreatorManager->setCurrentFloorByFloorIndex(currentBuildingIndex, currentFloorIndex); }
void mapSystem::updateCurrentBuildingEnabledState() { if (mapCreatorManager) mapCreatorManager->setCurrentBuildingByBuildingIndex(currentBuildingIndex); }
void mapSystem::leafFloors(int way) { if (mapViewIn2dActive && isIn(floors, currentFloorIndex + way)) look(currentBuildingIndex, currentFloorIndex + way); }
void mapSystem::leafBuildings(int way) {
    if (!isIn(buildingList, currentBuildingIndex + way)) return;
    if (!mapViewIn2dActive) enableOrDisableAllFloorsFoundMapIcon(false);
    currentBuildingIndex += way;
    updateCurrentBuildingNumber();
    if (!mapViewIn2dActive) enableOrDisableAllFloorsFoundMapIcon(true);
}
void mapSystem::updateCurrentBuildingNumber() {
    const auto hasOwnView = [this] { return currentBuilding && currentBuilding->useCameraPositionOnMapMenu && currentBuilding->cameraPositionOnMapMenu; };
    const bool hadOwnView = hasOwnView();
    updateCurrentBuilding(currentBuildingIndex);
    if (!mapCamera || (!hadOwnView && !hasOwnView())) return;
    resetCameraPositionRoutine.stop();
    if (!hasOwnView()) return lookAtPlayer();
    const transform& from = *currentBuilding->cameraPositionOnMapMenu;
    const vector3 above{0, cameraOffset.y, 0};
    if (mapViewIn2dActive) {
        if (mainMapCamera) mainMapCamera->object().transform.setRotation(from.rotation());
        mapCamera->transform.setPosition(from.position() + (currentBuilding->useCameraOffset ? above : vector3()));
    } else if (mapSystemPivotTransform) {
        mapCamera->transform.setLocalPosition(above);
        mapSystemPivotTransform->setPosition(from.position());
    }
}
void mapSystem::followFloor() {
    if (!getClosestFloorToPlayerByDistance) return;
    const int closest = getClosestFloorToPlayer();
    const bool isSameBuilding = std::exchange(followedBuilding, currentBuildingIndex) == currentBuildingIndex;
    if (closest < 0 || (isSameBuilding && closest == previousCurrentFloorIndex && closest == currentFloorIndex)) return;
    previousCurrentFloorIndex = closest;
    look(currentBuildingIndex, closest);
    if (playerMapObjectInformation) playerMapObjectInformation->setNewBuildingAndFloorIndex(currentBuildingIndex, closest);
}
void mapSystem::checkEventOnChangeFloorForMapObjectInformation() {
    const std::vector shown{currentBuildingIndex, currentFloorIndex};
    for (const auto& its : std::vector(mapObjects))
        if (its->useEventsOnChangeFloor && its->mapObjectInformationManager && std::exchange(its->told, shown) != shown)
            its->mapObjectInformationManager->checkEventOnChangeFloor(currentBuildingIndex, currentFloorIndex);
}

// Marks and journeys

void mapSystem::disableButtons() {
    if (removeMarkButtonImage) removeMarkButtonImage->setColor(disabledRemoveMarkColor);
    if (quickTravelButtonImage) quickTravelButtonImage->setColor(disabledQuickTravelColor);
}
void mapSystem::placeMark() {
    if (!isIn(floors, currentFloorIndex) || !floors[currentFloorIndex]->floor || !markTemplate || !mapCamera) return;
    const vector3 above = (mapViewIn2dActive || !mapSystemPivotTransform ? mapCamera->transform : *mapSystemPivotTransform).position();
    const int number = static_cast<int>(markList.size()) + 1;
    const ref<sceneObject> mark = world().copy(markTemplate, {above.x, floors[currentFloorIndex]->floor->position().y, above.z});
    mark->name = "Mark_" + toText(number);
    markList.push_back(std::make_shared<markInfo>(markInfo{mark->name, number, mark}));
    const auto its = mark->get<mapObjectInformation>();
    if (!its) return;
    if (setMarkOnCurrenBuilding) its->buildingIndex = currentBuildingIndex;
    if (setMartOnCurrentFloor) its->floorIndex = currentFloorIndex;
    its->createMapIconInfo();
}
void mapSystem::removeMark() {
    if (!currentMark) return;
    const ref<sceneObject> mark = std::exchange(currentMark, nullptr)->mapObject;
    const auto noted = std::ranges::find_if(markList, [&](const auto& its) { return its->mapObject == mark; });
    if (noted != markList.end()) markList.erase(noted);
    checkCurrentIconPressed(false, nullptr);
    removeMapObjectInfo();
    if (removeMarkButtonImage) removeMarkButtonImage->setColor(disabledRemoveMarkColor);
    if (screenObjectivesManager) screenObjectivesManager->takeSceneObjectAway(mark);
    if (mapCreatorManager) mapCreatorManager->removeMapObject(mark, false);            // from the maps of all
    else removeMapObject(mark, false);
    world().destroy(mark);
}
void mapSystem::activateQuickTravel() {
    const ref<sceneObject> to = std::exchange(currentQuickTravelStation, nullptr);
    const auto station = to ? to->get<quickTravelStationSystem>() : nullptr;
    if (!station) return;
    if (quickTravelButtonImage) quickTravelButtonImage->setColor(disabledQuickTravelColor);
    const ref<sceneObject> vehicle = playerControllerManager && playerControllerManager->isPlayerDriving() ? playerControllerManager->getCurrentVehicle() : nullptr;
    const auto solid = on<rigidBody>(vehicle);
    const auto hub = on<vehicleHUDManager>(vehicle);
    const bool isHis = hub && hub->IKDrivingManager && hub->IKDrivingManager->driver() == player;
    const ref<sceneObject> who = isHis && solid && !solid->isKinematic ? vehicle : player;     // what stands firm stays, and what another one drives
    if (const auto itsPlace = to->get<mapObjectInformation>()) travelled(*itsPlace);
    openOrCloseMap(false);
    if (who) station->travelToThisStation(&who->transform);
}
/// From now on it shows where he arrives.
void mapSystem::travelled(const mapObjectInformation& to) {
    if (!isIn(buildingList, to.buildingIndex)) return;
    previousBuildingIndex = to.buildingIndex;
    if (playerMapObjectInformation) playerMapObjectInformation->setNewBuildingAndFloorIndex(to.buildingIndex, to.floorIndex);
}

// For tools

void mapSystem::searchBuildingList() {
    fillFromScene(mapCreatorManager);
    if (!mapCreatorManager) return;
    if (updateMapIconTypesOnStart) mapIconTypes = mapCreatorManager->mapIconTypes;
    buildingList.clear();
    for (const auto& from : mapCreatorManager->buildingList) {
        const auto its = std::make_shared<buildingInfo>();
        its->Name = from->Name;
        its->isCurrentMap = from->isCurrentMap;
        its->isInterior = from->isInterior;
        its->buildingFloorsParent = from->buildingFloorsParent;
        its->useCameraPositionOnMapMenu = from->useCameraPositionOnMapMenu;
        its->cameraPositionOnMapMenu = from->cameraPositionOnMapMenu;
        its->useCameraOffset = from->useCameraOffset;
        for (const auto& level : from->buildingFloorsList)
            its->floors.push_back(std::make_shared<floorInfo>(floorInfo{level->Name, level->floorNumber, level->floor ? &level->floor->transform : nullptr}));
        if (its->isCurrentMap && currentBuildingName.empty()) currentBuildingIndex = static_cast<int>(buildingList.size()), currentBuildingName = its->Name;
        buildingList.push_back(its);
    }
    if (const int named = mapCreatorManager->getBuldingIndexByName(currentBuildingName); named >= 0) currentBuildingIndex = named;
    if (isIn(buildingList, currentBuildingIndex)) {
        currentBuilding = buildingList[currentBuildingIndex];
        currentBuildingName = currentBuilding->Name;
        floors = currentBuilding->floors;
    }
    addPlayerMapSystemToMapCreator();
}
void mapSystem::addPlayerMapSystemToMapCreator() { if (mapCreatorManager) mapCreatorManager->addNewPlayer(this, player, true); }
void mapSystem::addNewMapCreator() {
    if (mapCreatorManager || !mapCreatorTemplate) return;
    const ref<sceneObject> made = world().copy(mapCreatorTemplate);
    made->name = "Map Creator";
    mapCreatorManager = made->get<mapCreator>();
    addPlayerMapSystemToMapCreator();
}

void setMapOrientationSystem::setMapOrientation() {
    const auto parts = currentPlayer ? currentPlayer->get<playerComponentsManager>() : nullptr;
    if (parts && parts->getMapSystem()) parts->getMapSystem()->setMapOrientation(static_cast<int>(mapCameraMovementType), mapOrientationTransform);
}
