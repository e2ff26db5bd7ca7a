#pragma once
#include "world/map/mapSystemParts.h"
#include <set>

class texture;

/// One player's map: a small picture of the scene's plan that goes with him, and a large one when he opens it. Plan and things
/// belong to the scene's `mapCreator`, which tells all maps of them; what is shown is each map's own, so that two players see
/// their own floors. Opening, floors and travel stand in mapSystem.cpp, its icons in …Icons.cpp, its camera in …View.cpp, what
/// players do to the open map in …Input.cpp, the compass in …Compass.cpp.
class mapSystem : public component, public mapSystemCompass, public mapSystemIcons, public mapSystemView, public mapSystemFloors {
public:
    // Things on it; told by the map creator
    void addMapObject(const mapEntry&);
    void removeMapObject(ref<sceneObject> obj, bool isPathElement);
    void enableOrDisableSingleMapIconByID(int ID, bool value);
    void enableOrDisableSingleMapIconByMapPartIndex(int mapPartBuildingIndex, int mapPartIndex, int mapFloorIndex, bool value);
    void changeMapObjectIconFloor(ref<sceneObject> objectToSearch, int newFloorIndex);
    void changeMapObjectIconFloorByPosition(ref<sceneObject> objectToSearch);
    void setnewBuilingAndFloorIndexToMapObject(shared<mapObjectInfo> mapObjectInfoToModify, int newBuildingIndex, int newFloorIndex);

    // Kinds, texts and the chosen one
    int getIconTypeIndexByName(const std::string& iconTypeName) const;
    void enableOrDisableMapIconTypeByName(bool value, const std::string& typeName);
    void enableOrDisableMapIconType(ref<uiSlider> iconSlider);
    void enableOrDisableAllMapIconType(ref<uiSlider> iconSlider);
    void enableOrDisableTextInIcons(ref<uiSlider> textInIconsSlider);
    void enableOrDisableAllFloorsFoundMapIcon(bool value);
    int getClosestFloorToMapObject(ref<transform> mapObjectTransform) const;
    void getMapObjectInfo(int mapObjectIndex);
    void removeMapObjectInfo();
    void checkCurrentIconPressed(bool state, ref<transform> mapIconTransform);
    void checkCurrentMapIconPressedParent();
    static void setMapSceneObjectState(ref<sceneObject> mapObject, bool state);
    float getDeltaTime() const;

    void updateMapIconTypes(const std::vector<shared<mapIconType>>& newMapIconTypes) { mapIconTypes = newMapIconTypes; }

    ref<sceneObject> addMapTextIcon(shared<mapObjectInfo> newMapObject);

    // Its camera
    vector3 getCameraPosition() const;

    void setNewObjectToFollow(ref<sceneObject> newObject) { player = newObject; }

    void setMapOrientation(int mapCameraMovementTypeIndex, ref<transform> mapOrientationTransform);

    void zoomInEnabled() { zoomingIn = true; }

    void zoomInDisabled() { zoomingIn = false; }

    void zoomOutEnabled() { zoomingOut = true; }

    void zoomOutDisabled() { zoomingOut = false; }

    void inputZoomIn() {
        if (mapEnabled && mapOpened) wheelNotches = 1;
    }

    void inputZoomOut() {
        if (mapEnabled && mapOpened) wheelNotches = -1;
    }

    void setUsingScrollbarZoomState(bool state) { usingScrollbarZoom = state; }

    void setZoomByScrollBar(ref<uiScrollBar> mainZoomScrollbar);

    void setCameraSize(float value) { cameraSizeRoutine = setCameraSizeRoutine(value); }

    void assignMapCameraOrthographicValue(float value) { currentOrthographicSize = value; }

    void assignMapCameraFovValue(float value) { currentFieldOfView = value; }

    void set2dOr3ddMapView(bool is2d);  ///< True: from above.
    void setQuick2dMap();

    void setCurrentMapPartIndex(int newValue) { currentMapPartIndex = newValue; }

    void resetCameraPivotRotation(vector3 pivotEulerRotation, vector3 cameraEulerRotation, bool resetCameraValues);
    void resetMapCamera3dValues();
    void BlendToMatrix(const matrix4& targetMatrix, float duration);

    static matrix4 MatrixLerp(const matrix4& from, const matrix4& to, float time) { return lerp(from, to, clamp01(time)); }

    void recenterCameraPosition();  ///< To the player, whatever building was shown.

    // Opened and closed, houses and floors
    void setMapEnabledState(bool state);
    void inputOpenOrCloseMapMenu();

    void openOrCLoseMapFromTouch() { openOrCloseMap(!mapOpened); }

    void openOrCloseMap(bool state);
    void assignMapWindowBorder();

    void inputNextFloor() {
        if (mapEnabled && mapOpened) checkNextFloor();
    }

    void inputPreviousFloor() {
        if (mapEnabled && mapOpened) checkPrevoiusFloor();
    }

    void checkNextFloor() { changeFloorBy(1); }

    void checkPrevoiusFloor() { changeFloorBy(-1); }

    void checkNextBuilding() { changeBuildingBy(1); }

    void checkPrevoiusBuilding() { changeBuildingBy(-1); }

    void updateCurrentBuilding(int buildingIndex);
    void updateCurrentBuildingNumber();
    void updateCurrentFloorNumber();
    void updateCurrentFloorEnabledState();
    void updateCurrentBuildingEnabledState();
    int getClosestFloorToPlayer();

    void setCurrentFloorNumber(int newValue) { currentFloorNumber = newValue; }

    void setCurrentFloorIndex(int newValue) { currentFloorIndex = newValue; }

    void setCurrentBuildingName(const std::string& newName) { currentBuildingName = newName; }

    void placeMark();
    void removeMark();
    void activateQuickTravel();
    void showOrHideMapIndexWindow(bool state);
    void changeMapIndexWindowState();
    void stepBack();  ///< From the list to the map, else out of it.
    void enableOrDisableMiniMap(bool state);
    void enableOrDisableCompass(bool state);
    void enableOrDisableHUD(bool state);
    void enableOrDisableMapRotation(ref<uiSlider> mapRotationSlider);
    void disableButtons();
    void checkEventOnChangeFloorForMapObjectInformation();

    // The compass
    void setCompassEnabledState(bool state) { compassEnabled = state, setCompassInitialState(); }

    void setCompassInitialState();
    shared<compassIconInfo> addCompassIcon(ref<sceneObject> objectToFollow, ref<sceneObject> newCompassIcon, float verticalOffset,
            bool useCompassClamp);
    void removeCompassIcon(ref<sceneObject> iconToRemove);
    void checkCompassIcon(int index);
    void updateCompassIcons();

    void checkUpdateCompass() {
        if (compassEnabled && !mapOpened) updateCompassIcons();
    }

    // For tools that prepare a scene
    void searchBuildingList();
    void addPlayerMapSystemToMapCreator();
    void addNewMapCreator();

    void selectMapCreatorObject() {}

    void updateEditorMapInfo() { searchBuildingList(); }

protected:
    void created() override;
    void start() override;
    void frame() override;
    void beforeDrawing() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    bool shouldBeShown() const { return mapEnabled && (mapOpened || miniMapWindowEnabledInGame); }

    void initializeOnce();
    void closeAndReset();
    void disableMapSystemWhenNotMapFound();
    void fillIndexWindow();
    void changeFloorBy(int step);
    void changeBuildingBy(int step);
    void showFloor(int buildingIndex, int floorIndex);  ///< Changes of floor go through here.
    void setArrivalBuilding(const mapObjectInformation& destination);
    routine changeMapPositionRoutine();
    void lerpWindow(float fraction);
    void reparentWindow();
    void reparentMapRender();

    void warn(const std::string& text) const {
        if (showWarningMessages) logWarning(text, this);
    }

    void destroyIcons(std::size_t index);
    void removeMapObjectAt(std::size_t index);
    void makeIcons(const shared<mapObjectInfo>&, const mapEntry&);
    bool assignFloor(mapObjectInfo&, int floorIndex) const;
    void syncMapObjects();
    void placeIcons();
    bool isOnShownFloor(const mapObjectInfo&) const;
    void setIconDiscovered(mapObjectInfo&, bool state) const;  ///< Unless its kind is switched off.

    bool isZoomedInEnough(float maxSize, float maxFieldOfView) const {
        return mapViewIn2dActive ? currentOrthographicSize <= maxSize : currentFieldOfView <= maxFieldOfView;
    }

    vector2 toWindow(vector3 point) const;        ///< From the middle of the window.
    bool clampToWindow(vector2& position) const;  ///< True: it is at the edge now.
    void placeText(const mapObjectInfo&, bool atEdge);
    void selectIconAtCursor();

    static vector3 headingOnMap(const transform&);  ///< Where somebody looks, as the plan shows it; also on a wall.
    void trackPlayer();
    void centerOnPlayer();  ///< Ends a building's own view.
    void followPlayerFloor();
    void readInput();
    void beginTouch(const touchRecord&);
    void drag(vector2 delta);
    void moveByKeys();
    void orbit();
    void zoom();
    void draw();
    matrix4 orthographic(float halfHeight) const;
    matrix4 perspective(float degrees) const;

    float minCameraSize() const { return mapViewIn2dActive ? minZoom : minZoom3d; }

    float maxCameraSize() const { return mapViewIn2dActive ? maxZoom : maxZoom3d; }

    routine setCameraSizeRoutine(float value);
    routine blendProjection(matrix4 from, matrix4 to, float duration);
    routine rotatePivot(rotation pivotRotation, rotation cameraRotation, bool leaves3dView);
    routine glideToPlayer();
    void beginOrbit();
    void setPlayerRoomColored(bool state);

    routineSlot moveMapRoutine, cameraSizeRoutine, cameraProjectionChangeRoutine, resetCameraPositionRoutine,
            cameraPivotResetRotationRoutine;
    shared<matrix4> blendedProjection;  // while one view becomes the other
    ref<texture> renderTarget;
    ref<uiRect> mapWindowBorder;
    vector3 originalMapPosition, targetMapPosition;
    vector2 originalMapScale, targetScale, originalPlayerMapIconSize, currentLookAngle, beginTouchPosition;
    rotation defaultCameraRotation;
    color originalRemoveMarkColor, originalQuickTravelColor;
    ref<uiRect> currentIconOnMapCursor;
    std::set<std::string> disabledIconTypes;
    vector2 orbitDrag;
    int wheelNotches = 0, draggingFingerId = -1;
    bool isDragging = false;                     // by that finger: until then it only taps
    std::array<int, 3> coloredRoom{-1, -1, -1};  // its building, floor and place
    int lastFollowedBuilding = -1;               // the one whose floors the player was last followed through
    bool isInitialized = false;
    bool isHUDShown = true;  // the compass is part of it
    bool isUpdatingZoomBar = false;
};

/// On each line of the list of kinds.
class glossaryElement : public component {
public:
    shared<mapSystem::glossaryElementInfo> glossaryInfo = std::make_shared<mapSystem::glossaryElementInfo>();
};

/// Sets the plane in which the map follows whoever a zone reports.
class setMapOrientationSystem : public component {
public:
    using mapCameraMovement = mapSystem::mapCameraMovement;
    mapCameraMovement mapCameraMovementType = mapCameraMovement::XY;
    ref<transform> mapOrientationTransform;
    ref<sceneObject> currentPlayer;

    void setCurrentPlayer(ref<sceneObject> newPlayer) { currentPlayer = newPlayer; }

    void setMapOrientation();
};
