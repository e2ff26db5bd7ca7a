#pragma once
#include "platform/input/devices.h"
#include "platform/math/matrix.h"
#include "platform/scene/component.h"
#include "world/map/mapIconType.h"

class camera;
class mapCreator;
class mapObjectInformation;
class menuPause;
class playerController;
class playerInputManager;
class screenObjectivesSystem;
class uiImage;
class uiRawImage;
class uiScrollBar;
class uiSlider;
class uiText;

// The bases of `mapSystem`: data sets all their fields on the map itself.

/// A thing as it is announced to the maps of all players.
struct mapEntry {
    ref<sceneObject> obj;
    std::string type;  ///< Of its icon.
    int buildingIndex = 0, mapPartIndex = -1, ID = -1;
    bool visibleInAllBuildings = false, visibleInAllFloors = false;
    bool calculateFloorAtStart = false;  ///< By its height.
    vector3 offset;
    float extraIconSizeOnMap = 0;
    bool followCameraRotation = false;                              ///< It keeps its direction on a map that turns.
    bool setCustomCompassSettings = false, useCompassIcon = false;  ///< With both it has a mark of its own on the compass.
    ref<sceneObject> compassIconTemplate;
    float verticalOffset = 0;
};

/// A bar on which directions and things slide as one turns.
struct mapSystemCompass {
    struct compassIconInfo {
        std::string Name;
        ref<sceneObject> iconSceneObject;
        ref<transform> iconTransform;
        ref<uiRect> iconRectTransform;
        ref<transform> iconTargetTransform;
        float verticalOffset = 0;
        float lastIconAngle = 0;       ///< Chord between the directions of target and view, more than 0 to the left.
        bool useCompassClamp = false;  ///< It rests at the ends of the bar.
        float currentCompassTargetRotation = 0;
        bool firstValueAssigned = false;
    };

    ref<uiRect> compassWindow, compassElementsParent;
    ref<uiRect> north, south, east, west, northEast, southWest, southEast, northWest;
    ref<transform> compassDirections;  ///< Goes with the player and never turns; the targets hang round it.
    ref<sceneObject> northSceneObject, southSceneObject, eastSceneObject, westSceneObject, northEastSceneObject, southWestSceneObject,
            southEastSceneObject, northwestSceneObject;
    float compassScale = 1;  ///< Units of the bar for a degree.
    float compassOffset = 0;
    float maximumLeftDistance = 0, maximumRightDistance = 0;
    bool compassEnabled = false, showIntermediateDirections = false;
    bool usePlayerTransformOrientationOnCompassOnThirdPerson = false, usePlayerTransformOrientationOnCompassOnFirstPerson = true,
         usePlayerTransformOrientationOnCompassOnLockedCamera = true;
    std::vector<shared<compassIconInfo>> compassIconList;
    float minDifferenceToUpdateDistanceToObject = 0.01f;
};

/// The icons over its picture.
struct mapSystemIcons {
    struct mapObjectInfo {
        std::string name, typeName;
        ref<sceneObject> mapObject;
        ref<uiRect> mapIcon;
        int buildingIndex = 0, floorIndex = 0, floorNumber = 0;
        int mapPartIndex = -1;  ///< Its room; -1: none.
        vector3 offset;
        bool isActivated = false;  ///< Switched off with its type, or while its room is unknown.
        ref<uiRect> textName;
        int ID = -1;
        bool mapPartOwnerFound = false;
        bool canBeShowTemporaly = false;  ///< On all floors, while the whole house is seen.
        bool visibleAllFloors = false, hasFloorAssigned = false, visibleAllBuildings = false;
        bool hasMapObjectInformation = false, useEventsOnChangeFloor = false;
        ref<mapObjectInformation> mapObjectInformationManager;
        std::vector<int> lastNotifiedFloor;  ///< The building and the floor that it last heard of.
        float extraIconSizeOnMap = 0;
        bool followCameraRotation = false;  ///< It keeps its direction on a map that turns.
        shared<mapSystemCompass::compassIconInfo> compassIcon;
    };

    ref<uiRect> mapWindow, mapRender;            ///< The window; in it the picture.
    bool playerUseMapObjectInformation = false;  ///< The player is a thing on the map like others.
    ref<uiRect> playerMapIcon, playerIconChild;
    ref<uiImage> removeMarkButtonImage, quickTravelButtonImage;
    ref<uiText> mapObjectNameField, mapObjectInfoField;
    bool showOffScreenIcons = false;  ///< At the edge.
    float borderOffScreen = 0;
    float iconSize = 0, maxIconSize = 0, offScreenIconSize = 0, changeIconSizeSpeed = 0;
    /// Icons: "3d" means the flat map.
    float zoomToActivateIcons = 0, zoomToActivateTextIcons = 100, zoomToActivateIcons3d = 0, zoomToActivateTextIcons3d = 100;
    bool usingCircleMap = false;
    float circleMapRadius = 0;
    color disabledRemoveMarkColor = color::clear, disabledQuickTravelColor = color::clear;
    bool showIconsByFloor = false;
    std::vector<shared<mapIconType>> mapIconTypes;
    bool useTextInIcons = false;
    ref<sceneObject> mapObjectTextIcon;
    color mapObjectTextIconColor;
    int mapObjectTextSize = 20;
    vector2 textIconsOffset;
    std::vector<shared<mapObjectInfo>> mapObjects;
    bool useMapCursor = false;
    ref<sceneObject> mapCursor;
    bool showInfoIconInsideCursor = false;  ///< Of the nearest one, without a click.
    int maxDistanceToMapIcon = 0;
    ref<uiRect> mapCursorRectTransform;
    bool useCurrentMapIconPressed = false;
    ref<sceneObject> currenMapIconPressed;  ///< Round the chosen one.
    vector3 playerIconOffset;
    bool hideOffscreenIconsOn3dView = false, showIconsOn3dView = false;
    shared<mapObjectInfo> currentMark;
    ref<sceneObject> currentQuickTravelStation;
    float currentIconSizeMultiplier = 1;
};

/// Where it looks from.
struct mapSystemView {
    enum class mapCameraMovement { XY, XZ, YZ };
    ref<sceneObject> mapCamera;  ///< Goes with the player and turns about the vertical; the lens hangs below it.
    ref<transform> mapSystemPivotTransform, mapSystemCameraTransform;  ///< What it turns about when one looks at the house from the side.
    ref<sceneObject> player;
    ref<playerInputManager> playerInput;
    ref<camera> mainMapCamera;
    float playerIconMovementSpeed = 0;
    float mouseDragMapSpeed = 4, keysDragMapSpeed = 1;  ///< At 4 a drag keeps what it began on under the pointer.
    bool rotateMap = false;
    onlyWith(rotateMap) bool smoothRotationMap = false;
    float rotationSpeed = 0, recenterCameraSpeed = 2;
    ref<uiScrollBar> zoomScrollbar;
    float zoomWhenOpen = 0, zoomWhenClose = 0, openCloseZoomSpeed = 0, zoomSpeed = 0, maxZoom = 0, minZoom = 0;
    float zoomWhenOpen3d = 0, zoomWhenClose3d = 0, openCloseZoomSpeed3d = 0, zoomSpeed3d = 0, maxZoom3d = 0, minZoom3d = 0;
    float near = 0.3f, far = 1000;
    mapCameraMovement mapCameraMovementType = mapCameraMovement::XY;
    vector3 cameraOffset;
    bool map3dEnabled = false;
    float map3dPositionSpeed = 30, map3dRotationSpeed = 10;
    vector2 rangeAngleX, rangeAngleY;
    float transtionTo3dSpeed = 0.5f, maxTimeBetweenTransition = 0.5f, reset3dCameraSpeed = 20;
    vector2 inital3dCameraRotation;
    bool use3dMeshForPlayer = false;
    ref<sceneObject> player3dMesh;
    bool setColorOnCurrent3dMapPart = false;
    color colorOnCurrent3dMapPart = color::blue;

    float currentCameraSize = 0;  ///< Where the zoom leads: half the height it sees, or degrees from the side.
    float currentOrthographicSize = 0, currentFieldOfView = 0;  ///< As it is now.
    bool changingCameraSize = false, resetingCameraPosition = false, mapViewIn2dActive = true, viewTo3dHasBeenActive = false;
    bool zoomingIn = false, zoomingOut = false, usingScrollbarZoom = false, movingMap = false;
    vector3 mapCameraRotation;  ///< Of icons that keep their direction.
};

/// Where one is, and the map's window, marks and lists.
struct mapSystemFloors {
    struct floorInfo {
        std::string Name;
        int floorNumber = 0;
        ref<transform> floor;  ///< Whoever is at its height is on it.
    };

    struct buildingInfo {
        std::string Name;
        std::vector<shared<floorInfo>> floors;
        bool isCurrentMap = false, isInterior = false, useCameraPositionOnMapMenu = false;
        ref<transform> cameraPositionOnMapMenu, buildingFloorsParent;
        bool useCameraOffset = false;
    };

    struct markInfo {
        std::string name;
        int index = 0;
        ref<sceneObject> mapObject;
    };

    /// A line of the list of kinds, with a switch.
    struct glossaryElementInfo {
        ref<uiText> textName;
        std::string typeName;
        ref<uiSlider> slider;
    };

    bool mapEnabled = false;
    ref<sceneObject> mapContent, mapMenu;
    ref<uiRect> mapWindowTargetPosition;  ///< Where the window goes when it is opened.
    ref<uiText> currentFloorNumberText;
    bool useMapIndexWindow = false;
    ref<sceneObject> mapIndexWindow, mapIndexWindowContent;
    ref<uiScrollBar> mapIndexWindowScroller;
    std::string mainScreenObjectivesManagerName = "Screen Objectives Manager";
    ref<menuPause> pauseManager;
    ref<screenObjectivesSystem> screenObjectivesManager;
    ref<playerController> playerControllerManager;
    ref<mapCreator> mapCreatorManager;
    ref<mapObjectInformation> playerMapObjectInformation;
    float openMapSpeed = 0, openMapIconSizeMultiplier = 0;
    ref<transform> mapCircleTransform;
    ref<sceneObject> markTemplate;
    bool setMarkOnCurrenBuilding = false, setMartOnCurrentFloor = false;
    shared<buildingInfo> currentBuilding;
    std::vector<shared<floorInfo>> floors;
    std::vector<shared<buildingInfo>> buildingList;
    bool updateMapIconTypesOnStart = true;
    std::vector<shared<markInfo>> markList;
    std::vector<shared<glossaryElementInfo>> glossaryList;
    std::string currentBuildingName;
    int currentBuildingIndex = 0, currentMapPartIndex = 0, previousBuildingIndex = 0, currentFloorIndex = 0, previousCurrentFloorIndex = -1,
        currentFloorNumber = 0;
    bool mapOpened = false;
    bool getClosestFloorToPlayerByDistance = false;  ///< The floor follows the player's height.
    bool miniMapWindowEnabledInGame = true, miniMapWindowSmoothOpening = true, miniMapWindowWithMask = false;
    ref<uiRect> mapWindowMask;
    bool useBlurUIPanel = true;
    bool mapIndexEnabled = false;
    ref<uiText> currentMapZoneText;
    ref<sceneObject> mapCreatorTemplate;
    bool useEventIfMapDisabled = false, useEventIfMapEnabled = false;
    event<> eventIfMapDisabled, eventIfMapEnabled;
    bool showWarningMessages = false;
    bool changeFloorWithTriggers = true;  ///< Doors of the map say where one is.
    bool floorsConfiguredByTriggers = false;
};
