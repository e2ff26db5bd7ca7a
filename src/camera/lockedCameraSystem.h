#pragma once
#include "camera/cameraAxis.h"
#include "platform/time/routine.h"

class playerCamera;

/// The fixed views of a level, in groups. A player who walks into one of a view's triggers sees the level with it, until
/// he comes to another view's trigger. The trigger tells who came and which camera it stands for.
class lockedCameraSystem : public component {
public:
    using cameraAxis = ::cameraAxis;
    using cameraElement = ::cameraElement;

    layerMask layerToPlaceNewCamera;
    bool useRaycastToPlaceCameras = false;
    vector3 eventTriggerScale;                          ///< Of a new view's trigger.
    std::vector<std::shared_ptr<cameraElement>> lockedCameraList;
    bool showGizmo = false, showGizmoOnPlaying = false;
    color gizmoColor, gizmoLabelColor;
    float gizmoRadius = 0, gizmoArrowLength = 0, gizmoArrowLineLength = 0, gizmoArrowAngle = 0;
    color gizmoArrowColor;
    ref<sceneObject> cameraTransformTemplate, cameraTriggerTemplate;
    bool useFreeHandle = false;
    float handleRadius = 0.1f;
    color handleGizmoColor, boundColor{1, 0, 0};
    bool showDoPositionHandles = false, showButtons = true;
    float buttonsSize = 0.1f;
    bool showFloorTriggersCubes = false;
    color floorTriggersCubesColor;
    bool showWaypointList = false;
    color waypointListColor;
    ref<playerCamera> playerCameraManager;              ///< Of whoever came last; none when that was no player.
    ref<sceneObject> currentPlayer;

    void getPlayerSceneObject(ref<sceneObject> objectToCheck);     ///< A vehicle stands for its driver.
    void setCameraTransform(ref<sceneObject> cameraTransform);     ///< That player now looks through this camera.
    void findPlayerOnScene();
    void checkStartGameWithView();
    void assignPlayerToStartOnLockedCamera(ref<sceneObject> newPlayer);
    void changeViewToCameraInEditor(int lockedCameraListIndex, int cameraTransformListIndex);

protected:
    void start() override;

private:
    routine startViews();
    void recordPlaces(const cameraElement& zone, cameraAxis& view);
    void handOver(const cameraElement& zone, std::shared_ptr<cameraAxis> view);
    cameraAxis& viewAt(int zone, int view) { return *lockedCameraList[zone]->cameraTransformList[view]; }
    routineSlot startRoutine;
};
