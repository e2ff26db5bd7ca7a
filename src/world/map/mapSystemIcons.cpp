// What stands on a map, and what one reads of it.
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "core/MVX_PoolingSystem.h"
#include "platform/graphics/camera.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiSlider.h"
#include "ui/menuPause.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapSystem.h"
#include "world/map/screenObjectivesSystem.h"

static bool isValidIndex(const auto& list, int index) { return index >= 0 && index < static_cast<int>(list.size()); }

float mapSystem::getDeltaTime() const { return pauseManager ? pauseManager->getDeltaTime() : frameTime(); }

void mapSystem::setMapSceneObjectState(ref<sceneObject> mapObject, bool state) {
    if (mapObject && mapObject->isActive() != state) mapObject->setActive(state);
}

int mapSystem::getIconTypeIndexByName(const std::string& iconTypeName) const {
    return indexNamed(mapIconTypes, iconTypeName, &mapIconType::typeName);
}

// Added

static ref<sceneObject> copyInto(const ref<sceneObject>& source, const ref<uiRect>& parent, const std::string& suffix) {
    const ref<sceneObject> copy = source && parent ? copyTemplate(source, &parent->object()) : nullptr;
    if (copy) copy->name = source->name + "(" + suffix + ")";
    return copy;
}

void mapSystem::makeIcons(const shared<mapObjectInfo>& mapObject, const mapEntry& entry) {
    mapObjectInfo& info = *mapObject;
    const bool hasOwnCompassSettings = entry.setCustomCompassSettings && entry.useCompassIcon;
    bool isKnown = false;
    for (const auto& kind : mapIconTypes) {
        if (kind->typeName != entry.type) continue;
        isKnown = true;
        info.typeName = entry.type;
        if (const auto icon = kind->icon ? copyInto(&kind->icon->object(), mapWindow, entry.obj->name) : nullptr)
            info.mapIcon = icon->getOrAdd<uiRect>();
        const auto compassTemplate = hasOwnCompassSettings ? entry.compassIconTemplate
                : kind->useCompassIcon                     ? kind->compassIconTemplate
                                                           : nullptr;
        const float height = hasOwnCompassSettings ? entry.verticalOffset : kind->verticalOffset;
        if (const auto icon = copyInto(compassTemplate, compassElementsParent, entry.obj->name))
            info.compassIcon = addCompassIcon(entry.obj, icon, height, true);
    }
    if (!isKnown)
        warn("WARNING: the icon type " + entry.type
                + " is not configured in the map icon manager, check the configuration in the map system inspector");
    if (isKnown && useTextInIcons && info.mapIcon) addMapTextIcon(mapObject);
    setIconDiscovered(info, info.mapPartOwnerFound);
}

ref<sceneObject> mapSystem::addMapTextIcon(shared<mapObjectInfo> newMapObject) {
    if (!newMapObject) {
        logInformation("null");
        return {};
    }
    const ref<sceneObject> label = copyInto(mapObjectTextIcon, newMapObject->mapIcon, newMapObject->name);
    const auto text = label ? label->getBelow<uiText>() : nullptr;
    if (!text) return label;
    std::string lines = newMapObject->name;
    std::ranges::replace(lines, ' ', '\n');
    text->setText(lines);
    text->setTakesPointer(false);
    text->setColor(mapObjectTextIconColor);
    text->setFontSize(static_cast<float>(mapObjectTextSize));
    label->setActive(false);
    newMapObject->textName = label->getOrAdd<uiRect>();
    return label;
}

/// In its building. False: there is no such floor.
bool mapSystem::assignFloor(mapObjectInfo& info, int floorIndex) const {
    if (!isValidIndex(buildingList, info.buildingIndex) || !isValidIndex(buildingList[info.buildingIndex]->floors, floorIndex))
        return false;
    info.hasFloorAssigned = true;
    info.floorIndex = floorIndex;
    info.floorNumber = buildingList[info.buildingIndex]->floors[floorIndex]->floorNumber;
    return true;
}

void mapSystem::addMapObject(const mapEntry& entry) {
    if (!entry.obj) return;
    const auto existing = std::ranges::find_if(mapObjects, [&](const auto& info) { return info->mapObject == entry.obj; });
    if (existing != mapObjects.end()) {  // a door that was locked: another icon, all else stays
        destroyIcons(existing - mapObjects.begin());
        return makeIcons(*existing, entry);
    }
    const auto objectSettings = entry.obj->get<mapObjectInformation>();
    const auto info = mapObjects.emplace_back(std::make_shared<mapObjectInfo>());
    info->name = objectSettings ? objectSettings->getMapObjectName() : entry.type;
    info->mapObject = entry.obj;
    info->typeName = entry.type;
    info->buildingIndex = entry.buildingIndex;
    info->offset = entry.offset;
    info->extraIconSizeOnMap = entry.extraIconSizeOnMap;
    info->followCameraRotation = entry.followCameraRotation;
    info->visibleAllBuildings = entry.visibleInAllBuildings;
    info->visibleAllFloors = entry.visibleInAllFloors;
    info->ID = entry.ID;
    info->mapPartIndex = entry.mapPartIndex;
    info->mapPartOwnerFound = true;
    makeIcons(info, entry);

    const bool findsFloorByHeight = !entry.visibleInAllFloors && (!objectSettings || entry.calculateFloorAtStart);
    if (findsFloorByHeight && !isValidIndex(buildingList, info->buildingIndex))
        warn("WARNING: the building index found is bigger than the actual list of buildings, check the settings on the map are correct");
    else if (findsFloorByHeight)
        assignFloor(*info,
                mapCreatorManager ? mapCreatorManager->floorIndexAt(info->buildingIndex, entry.obj->transform.position().y) : -1);
    else if (objectSettings && !assignFloor(*info, objectSettings->floorIndex)
            && !entry.visibleInAllFloors)  // what shows on all floors still has its room on one
        warn("WARNING: map object for " + objectSettings->object().name + " hasn't been configured properly, please check its settings");
    if (!objectSettings || !(objectSettings->useEventsOnChangeFloor || objectSettings->canChangeBuildingAndFloor)) return;
    info->mapObjectInformationManager = objectSettings;
    info->hasMapObjectInformation = true;
    info->useEventsOnChangeFloor = objectSettings->useEventsOnChangeFloor;
    objectSettings->setCurrentMapObjectInfo(info);
}

// Removed

void mapSystem::destroyIcons(std::size_t index) {
    mapObjectInfo& info = *mapObjects[index];
    checkCurrentMapIconPressedParent();
    checkCompassIcon(static_cast<int>(index));
    if (info.mapIcon) world().destroy(&info.mapIcon->object());
    info.mapIcon = info.textName = nullptr;
}

void mapSystem::removeMapObjectAt(std::size_t index) {
    destroyIcons(index);
    if (currentMark == mapObjects[index]) currentMark = nullptr;
    mapObjects.erase(mapObjects.begin() + index);
}

void mapSystem::removeMapObject(ref<sceneObject> obj, bool isPathElement) {
    const auto found = std::ranges::find_if(mapObjects, [&](const auto& info) { return info->mapObject == obj; });
    if (found == mapObjects.end()) return;
    const bool isMark = (*found)->typeName == "Mark";
    removeMapObjectAt(found - mapObjects.begin());
    const auto objectSettings = obj ? obj->get<mapObjectInformation>() : nullptr;
    const bool removesObjective = !isPathElement && objectSettings && !objectSettings->removeComponentWhenObjectiveReached;
    if (objectSettings && objectSettings->removeComponentWhenObjectiveReached) {
        objectSettings->mapObjectRemoved = true;
        world().destroy(objectSettings);
    }
    if (isMark) world().destroy(obj);
    if (removesObjective && screenObjectivesManager) screenObjectivesManager->removeSceneObjectFromList(obj);
}

// Changed

void mapSystem::setIconDiscovered(mapObjectInfo& info, bool state) const {
    info.mapPartOwnerFound = state;
    info.isActivated = state && !disabledIconTypes.contains(info.typeName);
}

void mapSystem::enableOrDisableSingleMapIconByID(int ID, bool value) {
    for (const auto& info : mapObjects)
        if (info->ID == ID) setIconDiscovered(*info, value);
}

void mapSystem::enableOrDisableSingleMapIconByMapPartIndex(int mapPartBuildingIndex, int mapPartIndex, int mapFloorIndex, bool value) {
    for (const auto& info : mapObjects)
        if (info->mapPartIndex == mapPartIndex && info->floorIndex == mapFloorIndex && info->buildingIndex == mapPartBuildingIndex)
            setIconDiscovered(*info, value);
}

void mapSystem::changeMapObjectIconFloor(ref<sceneObject> objectToSearch, int newFloorIndex) {
    for (const auto& info : mapObjects)
        if (info->mapObject == objectToSearch) info->floorNumber = newFloorIndex;
}

void mapSystem::changeMapObjectIconFloorByPosition(ref<sceneObject> objectToSearch) {
    if (!mapEnabled || !objectToSearch) return;
    const int closest = getClosestFloorToMapObject(&objectToSearch->transform);
    for (const auto& info : mapObjects)
        if (info->mapObject == objectToSearch && isValidIndex(floors, closest)) info->floorNumber = floors[closest]->floorNumber;
}

int mapSystem::getClosestFloorToMapObject(ref<transform> mapObjectTransform) const {
    int best = -1;
    if (!mapObjectTransform) warn("WARNING: floor to check sent to the map is empty, make sure the map system is properly configured");
    const auto heightDifference = [&](int floor) {
        return std::fabs(floors[floor]->floor->position().y - mapObjectTransform->position().y);
    };
    for (int i = 0; mapObjectTransform && i < static_cast<int>(floors.size()); ++i)
        if (floors[i]->floor && (best < 0 || heightDifference(i) < heightDifference(best))) best = i;
    return best;
}

void mapSystem::setnewBuilingAndFloorIndexToMapObject(shared<mapObjectInfo> mapObjectInfoToModify, int newBuildingIndex,
        int newFloorIndex) {
    if (!mapObjectInfoToModify) return;
    mapObjectInfo& info = *mapObjectInfoToModify;
    info.buildingIndex = newBuildingIndex;
    info.floorIndex = newFloorIndex;
    assignFloor(info, newFloorIndex);
    if (info.mapObjectInformationManager)
        info.mapObjectInformationManager->checkEventOnChangeFloor(currentBuildingIndex, currentFloorIndex);
}

// Kinds, switched on and off in the list

void mapSystem::enableOrDisableMapIconTypeByName(bool value, const std::string& typeName) {
    if (value) disabledIconTypes.erase(typeName);
    else disabledIconTypes.insert(typeName);
    for (const auto& info : mapObjects)
        if (info->typeName == typeName && (!value || info->mapPartOwnerFound)) info->isActivated = value;
    for (const auto& line : glossaryList)
        if (line->typeName == typeName && line->slider) line->slider->setValue(value ? 1 : 0);
}

void mapSystem::enableOrDisableMapIconType(ref<uiSlider> iconSlider) {
    std::string type;
    for (const auto& line : glossaryList)
        if (line->slider == iconSlider) type = line->typeName;
    if (iconSlider) enableOrDisableMapIconTypeByName(iconSlider->value() != 0, type);
}

void mapSystem::enableOrDisableAllMapIconType(ref<uiSlider> iconSlider) {
    if (iconSlider)
        for (const auto& line : glossaryList) enableOrDisableMapIconTypeByName(iconSlider->value() != 0, line->typeName);
}

void mapSystem::enableOrDisableTextInIcons(ref<uiSlider> textInIconsSlider) {
    if (textInIconsSlider) useTextInIcons = textInIconsSlider->value() != 0;
}

void mapSystem::enableOrDisableAllFloorsFoundMapIcon(bool value) {
    for (const auto& info : mapObjects)
        if (info->mapPartOwnerFound && info->buildingIndex == currentBuildingIndex) info->canBeShowTemporaly = value;
}

// The selected icon

void mapSystem::getMapObjectInfo(int mapObjectIndex) {
    if (!isValidIndex(mapObjects, mapObjectIndex)) return;
    const auto info = mapObjects[mapObjectIndex];
    const auto objectSettings = info->mapObject ? info->mapObject->get<mapObjectInformation>() : nullptr;
    if (!objectSettings) return removeMapObjectInfo();
    writeText(mapObjectNameField, objectSettings->getMapObjectName());
    writeText(mapObjectInfoField, objectSettings->description);
    const bool isQuickTravelStation = objectSettings->typeName == "Beacon";
    if (quickTravelButtonImage)
        quickTravelButtonImage->setColor(isQuickTravelStation ? originalQuickTravelColor : disabledQuickTravelColor);
    if (isQuickTravelStation) currentQuickTravelStation = info->mapObject;
    if (info->typeName != "Mark") return;
    currentMark = info;
    if (removeMarkButtonImage) removeMarkButtonImage->setColor(originalRemoveMarkColor);
}

void mapSystem::removeMapObjectInfo() {
    writeText(mapObjectNameField, "");
    writeText(mapObjectInfoField, "");
}

void mapSystem::checkCurrentIconPressed(bool state, ref<transform> mapIconTransform) {
    if (!useCurrentMapIconPressed || !currenMapIconPressed) return;
    if (state && mapIconTransform) {
        currenMapIconPressed->transform.setParent(mapIconTransform, false);
        currenMapIconPressed->transform.setLocalPosition({});
        if (const auto iconRect = currenMapIconPressed->get<uiRect>()) iconRect->setAnchoredPosition({});
    }
    setMapSceneObjectState(currenMapIconPressed, state);
}

void mapSystem::checkCurrentMapIconPressedParent() {
    if (!useCurrentMapIconPressed || !currenMapIconPressed || !mapWindow) return;
    currenMapIconPressed->transform.setParent(&mapWindow->object().transform);
    setMapSceneObjectState(currenMapIconPressed, false);
}

// Placed

vector2 mapSystem::toWindow(vector3 point) const {
    const vector3 inViewport = mainMapCamera->worldToViewport(point);
    const vector2 size = mapWindow->actualSize();
    return {(inViewport.x - 0.5f) * size.x, (inViewport.y - 0.5f) * size.y};
}

bool mapSystem::clampToWindow(vector2& position) const {
    if (usingCircleMap && !mapOpened) {
        const vector2 center = mapRender ? mapRender->anchoredPosition() : vector2(), offset = position - center;
        if (length(offset) <= circleMapRadius) return false;
        position = center + normalized(offset) * circleMapRadius;
        return true;
    }
    const vector2 maxOffset =
            (mapWindowBorder ? mapWindowBorder->actualSize() : mapWindow->actualSize()) / 2 - vector2{borderOffScreen, borderOffScreen};
    if (showOffScreenIcons) position = {clamp(position.x, -maxOffset.x, maxOffset.x), clamp(position.y, -maxOffset.y, maxOffset.y)};
    return std::fabs(position.x) == maxOffset.x || std::fabs(position.y) == maxOffset.y;
}

bool mapSystem::isOnShownFloor(const mapObjectInfo& info) const {
    if (!info.visibleAllBuildings && info.buildingIndex != currentBuildingIndex) return false;
    const bool ignoresFloor = !showIconsByFloor || info.visibleAllFloors || info.canBeShowTemporaly;
    return ignoresFloor || (info.hasFloorAssigned && info.floorNumber == currentFloorNumber);
}

void mapSystem::placeText(const mapObjectInfo& info, bool atEdge) {
    if (!info.textName) return;
    const bool showsTexts = useTextInIcons && mapOpened && !changingCameraSize;
    const bool isShown = showsTexts && !atEdge && isZoomedInEnough(zoomToActivateTextIcons, zoomToActivateTextIcons3d);
    setMapSceneObjectState(&info.textName->object(), isShown);
    if (!isShown || maxIconSize <= 0) return;
    const rotation upright = inverse(info.mapIcon->object().transform.localRotation());
    const vector3 offset = upright * vector3{textIconsOffset.x, textIconsOffset.y, 0} * (info.mapIcon->size().x / maxIconSize);
    info.textName->object().transform.setLocalRotation(upright);
    info.textName->setAnchoredPosition({offset.x, offset.y});
}

/// Those gone are removed, those in a pool leave the compass.
void mapSystem::syncMapObjects() {
    for (std::size_t i = 0; i < mapObjects.size();) {
        const mapObjectInfo& info = *mapObjects[i];
        if (!info.mapObject) {
            removeMapObjectAt(i);
            continue;
        }
        ++i;
        if (info.compassIcon) setMapSceneObjectState(info.compassIcon->iconSceneObject, !MVX_PoolingSystem::isInPool(*info.mapObject));
    }
}

void mapSystem::placeIcons() {
    if (!mainMapCamera || !mapWindow) return;
    const float lerpFactor = clamp01(getDeltaTime() * changeIconSizeSpeed);
    if (!playerUseMapObjectInformation && playerMapIcon && player) {
        vector2 position = toWindow(player->transform.position() + playerIconOffset);
        clampToWindow(position);  // the map may be dragged away from him
        playerMapIcon->setAnchoredPosition(position);
        if (playerIconChild)
            playerIconChild->setSize(lerp(playerIconChild->size(), originalPlayerMapIconSize * currentIconSizeMultiplier, lerpFactor));
    }
    // The settings' names are swapped: that for the 3d view counts in the view from above, and the other way round.
    const bool isZoomedIn = mapViewIn2dActive ? currentOrthographicSize <= zoomToActivateIcons3d
                                              : showIconsOn3dView && currentFieldOfView <= zoomToActivateIcons;
    for (const auto& info : mapObjects) {
        if (!info->mapIcon) continue;  // of a kind that nobody knows, as was said when it came
        sceneObject& icon = info->mapIcon->object();
        const bool isInScene = !MVX_PoolingSystem::isInPool(*info->mapObject);  // what a pool keeps for later has no place
        if (!isInScene || !info->isActivated || !isZoomedIn || !isOnShownFloor(*info)) {
            setMapSceneObjectState(&icon, false);
            continue;
        }
        vector2 position = toWindow(info->mapObject->transform.position() + info->offset);
        const bool atEdge = clampToWindow(position), isHidden = atEdge && !mapViewIn2dActive && hideOffscreenIconsOn3dView;
        setMapSceneObjectState(&icon, !isHidden);
        if (isHidden) continue;
        const float size = (atEdge ? offScreenIconSize : iconSize) * currentIconSizeMultiplier + info->extraIconSizeOnMap;
        info->mapIcon->setAnchoredPosition(position);
        info->mapIcon->setSize(lerp(info->mapIcon->size(), {size, size}, lerpFactor));
        icon.transform.setLocalRotation(info->followCameraRotation ? rotation::fromEuler(mapCameraRotation) : rotation());
        placeText(*info, atEdge);
    }
    if (mapOpened && useMapCursor && showInfoIconInsideCursor) selectIconAtCursor();
}

void mapSystem::selectIconAtCursor() {
    if (!mapCursorRectTransform) return;
    int nearest = -1;
    float best = static_cast<float>(maxDistanceToMapIcon);
    for (std::size_t i = 0; i < mapObjects.size(); ++i) {
        const auto& icon = mapObjects[i]->mapIcon;
        if (!icon || !icon->object().isActive()) continue;
        const float cursorDistance = distance(icon->anchoredPosition(), mapCursorRectTransform->anchoredPosition());
        if (cursorDistance < best) best = cursorDistance, nearest = static_cast<int>(i);
    }
    const ref<uiRect> selected = nearest >= 0 ? mapObjects[nearest]->mapIcon : nullptr;
    if (selected == currentIconOnMapCursor) return;
    const bool hadIcon = !(currentIconOnMapCursor.id == handle());
    currentIconOnMapCursor = selected;
    if (selected) {
        getMapObjectInfo(nearest);
        checkCurrentIconPressed(true, &selected->object().transform);
    } else if (hadIcon) removeMapObjectInfo();
}
