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

static bool isIn(const auto& list, int index) { return index >= 0 && index < static_cast<int>(list.size()); }

float mapSystem::getDeltaTime() const { return pauseManager ? pauseManager->getDeltaTime() : frameTime(); }
void mapSystem::setMapSceneObjectState(ref<sceneObject> mapObject, bool state) { if (mapObject && mapObject->isActive() != state) mapObject->setActive(state); }
int mapSystem::getIconTypeIndexByName(const std::string& iconTypeName) const { return indexNamed(mapIconTypes, iconTypeName, &mapIconType::typeName); }

// They come …

static ref<sceneObject> copyInto(const ref<sceneObject>& pattern, const ref<uiRect>& parent, const std::string& name) {
    const ref<sceneObject> made = pattern && parent ? oneMore(pattern, &parent->object()) : nullptr;
    if (made) made->name = pattern->name + "(" + name + ")";
    return made;
}
void mapSystem::makeIcon(const shared<mapObjectInfo>& made, const mapEntry& thing) {
    mapObjectInfo& its = *made;
    const bool ownCompassSettings = thing.setCustomCompassSettings && thing.useCompassIcon;
    bool isKnown = false;
    for (const auto& kind : mapIconTypes) {
        if (kind->typeName != thing.type) continue;
        isKnown = true;
        its.typeName = thing.type;
        if (const auto icon = kind->icon ? copyInto(&kind->icon->object(), mapWindow, thing.obj->name) : nullptr) its.mapIcon = icon->getOrAdd<uiRect>();
        const auto onCompass = ownCompassSettings ? thing.compassIconTemplate : kind->useCompassIcon ? kind->compassIconTemplate : nullptr;
        const float height = ownCompassSettings ? thing.verticalOffset : kind->verticalOffset;
        if (const auto icon = copyInto(onCompass, compassElementsParent, thing.obj->name)) its.compassIcon = addCompassIcon(thing.obj, icon, height, true);
    }
    if (!isKnown) warn("WARNING: the icon type " + thing.type + " is not configured in the map icon manager, check the configuration in the map system inspector");
    if (isKnown && useTextInIcons && its.mapIcon) addMapTextIcon(made);
    activate(its, its.mapPartOwnerFound);
}
ref<sceneObject> mapSystem::addMapTextIcon(shared<mapObjectInfo> newMapObject) {
    if (!newMapObject) {
        logInformation("null");
        return {};
    }
    const ref<sceneObject> label = copyInto(mapObjectTextIcon, newMapObject->mapIcon, newMapObject->name);
    const auto words = label ? label->getBelow<uiText>() : nullptr;
    if (!words) return label;
    std::string lines = newMapObject->name;
    std::ranges::replace(lines, ' ', '\n');
    words->setText(lines);
    words->setTakesPointer(false);
    words->setColor(mapObjectTextIconColor);
    words->setFontSize(static_cast<float>(mapObjectTextSize));
    label->setActive(false);
    newMapObject->textName = label->getOrAdd<uiRect>();
    return label;
}
/// In its building. False: there is no such floor.
bool mapSystem::putOnFloor(mapObjectInfo& its, int floor) const {
    if (!isIn(buildingList, its.buildingIndex) || !isIn(buildingList[its.buildingIndex]->floors, floor)) return false;
    its.hasFloorAssigned = true;
    its.floorIndex = floor;
    its.floorNumber = buildingList[its.buildingIndex]->floors[floor]->floorNumber;
    return true;
}
void mapSystem::addMapObject(const mapEntry& thing) {
    if (!thing.obj) return;
    const auto known = std::ranges::find_if(mapObjects, [&](const auto& its) { return its->mapObject == thing.obj; });
    if (known != mapObjects.end()) {           // a door that was locked: another icon, all else stays
        takeIcon(known - mapObjects.begin());
        return makeIcon(*known, thing);
    }
    const auto onMap = thing.obj->get<mapObjectInformation>();
    const auto its = mapObjects.emplace_back(std::make_shared<mapObjectInfo>());
    its->name = onMap ? onMap->getMapObjectName() : thing.type;
    its->mapObject = thing.obj;
    its->typeName = thing.type;
    its->buildingIndex = thing.buildingIndex;
    its->offset = thing.offset;
    its->extraIconSizeOnMap = thing.extraIconSizeOnMap;
    its->followCameraRotation = thing.followCameraRotation;
    its->visibleAllBuildings = thing.visibleInAllBuildings;
    its->visibleAllFloors = thing.visibleInAllFloors;
    its->ID = thing.ID;
    its->mapPartIndex = thing.mapPartIndex;
    its->mapPartOwnerFound = true;
    makeIcon(its, thing);

    const bool byHeight = !thing.visibleInAllFloors && (!onMap || thing.calculateFloorAtStart);
    if (byHeight && !isIn(buildingList, its->buildingIndex)) warn("WARNING: the building index found is bigger than the actual list of buildings, check the settings on the map are correct");
    else if (byHeight) putOnFloor(*its, mapCreatorManager ? mapCreatorManager->floorAt(its->buildingIndex, thing.obj->transform.position().y) : -1);
    else if (onMap && !putOnFloor(*its, onMap->floorIndex) && !thing.visibleInAllFloors)           // what shows on all floors still has its room on one
        warn("WARNING: map object for " + onMap->object().name + " hasn't been configured properly, please check its settings");
    if (!onMap || !(onMap->useEventsOnChangeFloor || onMap->canChangeBuildingAndFloor)) return;
    its->mapObjectInformationManager = onMap;
    its->hasMapObjectInformation = true;
    its->useEventsOnChangeFloor = onMap->useEventsOnChangeFloor;
    onMap->setCurrentMapObjectInfo(its);
}

// … and go

void mapSystem::takeIcon(std::size_t index) {
    mapObjectInfo& its = *mapObjects[index];
    checkCurrentMapIconPressedParent();
    checkCompassIcon(static_cast<int>(index));
    if (its.mapIcon) world().destroy(&its.mapIcon->object());
    its.mapIcon = its.textName = nullptr;
}
void mapSystem::removeIcon(std::size_t index) {
    takeIcon(index);
    if (currentMark == mapObjects[index]) currentMark = nullptr;
    mapObjects.erase(mapObjects.begin() + index);
}
void mapSystem::removeMapObject(ref<sceneObject> obj, bool isPathElement) {
    const auto found = std::ranges::find_if(mapObjects, [&](const auto& its) { return its->mapObject == obj; });
    if (found == mapObjects.end()) return;
    const bool isMark = (*found)->typeName == "Mark";
    removeIcon(found - mapObjects.begin());
    const auto onMap = obj ? obj->get<mapObjectInformation>() : nullptr;
    const bool endsMarker = !isPathElement && onMap && !onMap->removeComponentWhenObjectiveReached;
    if (onMap && onMap->removeComponentWhenObjectiveReached) {
        onMap->mapObjectRemoved = true;
        world().destroy(onMap);
    }
    if (isMark) world().destroy(obj);
    if (endsMarker && screenObjectivesManager) screenObjectivesManager->removeSceneObjectFromList(obj);
}

// Told about them

void mapSystem::activate(mapObjectInfo& its, bool state) const {
    its.mapPartOwnerFound = state;
    its.isActivated = state && !kindsSwitchedOff.contains(its.typeName);
}
void mapSystem::enableOrDisableSingleMapIconByID(int ID, bool value) { for (const auto& its : mapObjects) if (its->ID == ID) activate(*its, value); }
void mapSystem::enableOrDisableSingleMapIconByMapPartIndex(int mapPartBuildingIndex, int mapPartIndex, int mapFloorIndex, bool value) {
    for (const auto& its : mapObjects)
        if (its->mapPartIndex == mapPartIndex && its->floorIndex == mapFloorIndex && its->buildingIndex == mapPartBuildingIndex) activate(*its, value);
}
void mapSystem::changeMapObjectIconFloor(ref<sceneObject> objectToSearch, int newFloorIndex) {
    for (const auto& its : mapObjects) if (its->mapObject == objectToSearch) its->floorNumber = newFloorIndex;
}
void mapSystem::changeMapObjectIconFloorByPosition(ref<sceneObject> objectToSearch) {
    if (!mapEnabled || !objectToSearch) return;
    const int closest = getClosestFloorToMapObject(&objectToSearch->transform);
    for (const auto& its : mapObjects) if (its->mapObject == objectToSearch && isIn(floors, closest)) its->floorNumber = floors[closest]->floorNumber;
}
int mapSystem::getClosestFloorToMapObject(ref<transform> mapObjectTransform) const {
    int best = -1;
    if (!mapObjectTransform) warn("WARNING: floor to check sent to the map is empty, make sure the map system is properly configured");
    const auto away = [&](int floor) { return std::fabs(floors[floor]->floor->position().y - mapObjectTransform->position().y); };
    for (int i = 0; mapObjectTransform && i < static_cast<int>(floors.size()); ++i) if (floors[i]->floor && (best < 0 || away(i) < away(best))) best = i;
    return best;
}
void mapSystem::setnewBuilingAndFloorIndexToMapObject(shared<mapObjectInfo> mapObjectInfoToModify, int newBuildingIndex, int newFloorIndex) {
    if (!mapObjectInfoToModify) return;
    mapObjectInfo& its = *mapObjectInfoToModify;
    its.buildingIndex = newBuildingIndex;
    its.floorIndex = newFloorIndex;
    putOnFloor(its, newFloorIndex);
    if (its.mapObjectInformationManager) its.mapObjectInformationManager->checkEventOnChangeFloor(currentBuildingIndex, currentFloorIndex);
}

// Kinds, switched on and off in the list

void mapSystem::enableOrDisableMapIconTypeByName(bool value, const std::string& typeName) {
    if (value) kindsSwitchedOff.erase(typeName);
    else kindsSwitchedOff.insert(typeName);
    for (const auto& its : mapObjects) if (its->typeName == typeName && (!value || its->mapPartOwnerFound)) its->isActivated = value;
    for (const auto& line : glossaryList) if (line->typeName == typeName && line->slider) line->slider->setValue(value ? 1 : 0);
}
void mapSystem::enableOrDisableMapIconType(ref<uiSlider> iconSlider) {
    std::string type;
    for (const auto& line : glossaryList) if (line->slider == iconSlider) type = line->typeName;
    if (iconSlider) enableOrDisableMapIconTypeByName(iconSlider->value() != 0, type);
}
void mapSystem::enableOrDisableAllMapIconType(ref<uiSlider> iconSlider) {
    if (iconSlider) for (const auto& line : glossaryList) enableOrDisableMapIconTypeByName(iconSlider->value() != 0, line->typeName);
}
void mapSystem::enableOrDisableTextInIcons(ref<uiSlider> textInIconsSlider) { if (textInIconsSlider) useTextInIcons = textInIconsSlider->value() != 0; }
void mapSystem::enableOrDisableAllFloorsFoundMapIcon(bool value) {
    for (const auto& its : mapObjects) if (its->mapPartOwnerFound && its->buildingIndex == currentBuildingIndex) its->canBeShowTemporaly = value;
}

// The chosen one

void mapSystem::getMapObjectInfo(int mapObjectIndex) {
    if (!isIn(mapObjects, mapObjectIndex)) return;
    const auto its = mapObjects[mapObjectIndex];
    const auto onMap = its->mapObject ? its->mapObject->get<mapObjectInformation>() : nullptr;
    if (!onMap) return removeMapObjectInfo();
    write(mapObjectNameField, onMap->getMapObjectName());
    write(mapObjectInfoField, onMap->description);
    const bool isStation = onMap->typeName == "Beacon";
    if (quickTravelButtonImage) quickTravelButtonImage->setColor(isStation ? originalQuickTravelColor : disabledQuickTravelColor);
    if (isStation) currentQuickTravelStation = its->mapObject;
    if (its->typeName != "Mark") return;
    currentMark = its;
    if (removeMarkButtonImage) removeMarkButtonImage->setColor(originalRemoveMarkColor);
}
void mapSystem::removeMapObjectInfo() {
    write(mapObjectNameField, "");
    write(mapObjectInfoField, "");
}
void mapSystem::checkCurrentIconPressed(bool state, ref<transform> mapIconTransform) {
    if (!useCurrentMapIconPressed || !currenMapIconPressed) return;
    if (state && mapIconTransform) {
        currenMapIconPressed->transform.setParent(mapIconTransform, false);
        currenMapIconPressed->transform.setLocalPosition({});
        if (const auto place = currenMapIconPressed->get<uiRect>()) place->setAnchoredPosition({});
    }
    setMapSceneObjectState(currenMapIconPressed, state);
}
void mapSystem::checkCurrentMapIconPressedParent() {
    if (!useCurrentMapIconPressed || !currenMapIconPressed || !mapWindow) return;
    currenMapIconPressed->transform.setParent(&mapWindow->object().transform);
    setMapSceneObjectState(currenMapIconPressed, false);
}

// Placed

vector2 mapSystem::placeOf(vector3 point) const {
    const vector3 seen = mainMapCamera->worldToViewport(point);
    const vector2 size = mapWindow->wholeSize();
    return {(seen.x - 0.5f) * size.x, (seen.y - 0.5f) * size.y};
}
bool mapSystem::keepInside(vector2& place) const {
    if (usingCircleMap && !mapOpened) {
        const vector2 center = mapRender ? mapRender->anchoredPosition() : vector2(), way = place - center;
        if (length(way) <= circleMapRadius) return false;
        place = center + normalized(way) * circleMapRadius;
        return true;
    }
    const vector2 most = (mapWindowBorder ? mapWindowBorder->wholeSize() : mapWindow->wholeSize()) / 2 - vector2{borderOffScreen, borderOffScreen};
    if (showOffScreenIcons) place = {clamp(place.x, -most.x, most.x), clamp(place.y, -most.y, most.y)};
    return std::fabs(place.x) == most.x || std::fabs(place.y) == most.y;
}
bool mapSystem::isOnShownFloor(const mapObjectInfo& its) const {
    if (!its.visibleAllBuildings && its.buildingIndex != currentBuildingIndex) return false;
    const bool isOnAll = !showIconsByFloor || its.visibleAllFloors || its.canBeShowTemporaly;
    return isOnAll || (its.hasFloorAssigned && its.floorNumber == currentFloorNumber);
}
void mapSystem::placeText(const mapObjectInfo& its, bool atEdge) {
    if (!its.textName) return;
    const bool showsTexts = useTextInIcons && mapOpened && !changingCameraSize;
    const bool isShown = showsTexts && !atEdge && isCloseEnough(zoomToActivateTextIcons, zoomToActivateTextIcons3d);
    setMapSceneObjectState(&its.textName->object(), isShown);
    if (!isShown || maxIconSize <= 0) return;
    const rotation upright = inverse(its.mapIcon->object().transform.localRotation());
    const vector3 place = upright * vector3{textIconsOffset.x, textIconsOffset.y, 0} * (its.mapIcon->size().x / maxIconSize);
    its.textName->object().transform.setLocalRotation(upright);
    its.textName->setAnchoredPosition({place.x, place.y});
}
/// Also for the compass, which shows them while there is no map.
void mapSystem::clearUpIcons() {
    for (std::size_t i = 0; i < mapObjects.size();) {
        const mapObjectInfo& its = *mapObjects[i];
        if (!its.mapObject) {
            removeIcon(i);
            continue;
        }
        ++i;
        if (its.compassIcon) setMapSceneObjectState(its.compassIcon->iconSceneObject, !MVX_PoolingSystem::isWaiting(*its.mapObject));
    }
}
void mapSystem::placeIcons() {
    if (!mainMapCamera || !mapWindow) return;
    const float share = clamp01(getDeltaTime() * changeIconSizeSpeed);
    if (!playerUseMapObjectInformation && playerMapIcon && player) {
        vector2 place = placeOf(player->transform.position() + playerIconOffset);
        keepInside(place);                     // the map may be dragged away from him
        playerMapIcon->setAnchoredPosition(place);
        if (playerIconChild) playerIconChild->setSize(lerp(playerIconChild->size(), originalPlayerMapIconSize * currentIconSizeMultiplier, share));
    }
    // Of the names in data, that of the view from the side counts from above, and the other way round.
    const bool isZoomedIn = mapViewIn2dActive ? currentOrthographicSize <= zoomToActivateIcons3d : showIconsOn3dView && currentFieldOfView <= zoomToActivateIcons;
    for (const auto& its : mapObjects) {
        if (!its->mapIcon) continue;           // of a kind that nobody knows, as was said when it came
        sceneObject& icon = its->mapIcon->object();
        const bool isThere = !MVX_PoolingSystem::isWaiting(*its->mapObject);   // what a pool keeps for later has no place
        if (!isThere || !its->isActivated || !isZoomedIn || !isOnShownFloor(*its)) {
            setMapSceneObjectState(&icon, false);
            continue;
        }
        vector2 place = placeOf(its->mapObject->transform.position() + its->offset);
        const bool atEdge = keepInside(place), isHidden = atEdge && !mapViewIn2dActive && hideOffscreenIconsOn3dView;
        setMapSceneObjectState(&icon, !isHidden);
        if (isHidden) continue;
        const float size = (atEdge ? offScreenIconSize : iconSize) * currentIconSizeMultiplier + its->extraIconSizeOnMap;
        its->mapIcon->setAnchoredPosition(place);
        its->mapIcon->setSize(lerp(its->mapIcon->size(), {size, size}, share));
        icon.transform.setLocalRotation(its->followCameraRotation ? rotation::fromEuler(mapCameraRotation) : rotation());
        placeText(*its, atEdge);
    }
    if (mapOpened && useMapCursor && showInfoIconInsideCursor) chooseByCursor();
}
void mapSystem::chooseByCursor() {
    if (!mapCursorRectTransform) return;
    int nearest = -1;
    float best = static_cast<float>(maxDistanceToMapIcon);
    for (std::size_t i = 0; i < mapObjects.size(); ++i) {
        const auto& icon = mapObjects[i]->mapIcon;
        if (!icon || !icon->object().isActive()) continue;
        const float away = distance(icon->anchoredPosition(), mapCursorRectTransform->anchoredPosition());
        if (away < best) best = away, nearest = static_cast<int>(i);
    }
    const ref<uiRect> chosen = nearest >= 0 ? mapObjects[nearest]->mapIcon : nullptr;
    if (chosen == currentIconOnMapCursor) return;
    const bool hadOne = !(currentIconOnMapCursor.id == identity());
    currentIconOnMapCursor = chosen;
    if (chosen) {
        getMapObjectInfo(nearest);
        checkCurrentIconPressed(true, &chosen->object().transform);
    } else if (hadOne) removeMapObjectInfo();
}
