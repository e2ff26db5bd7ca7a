/*
 * Keeps the fixed views as zones that each hold a list of views, and switches a player's camera to
 * one of them. In play, a caller names the player first and the camera second; the object
 * remembers the player in between. The tool functions address the same lists by index, zone first,
 * then view, then trigger or waypoint. The setters for all cameras each pass one flag of
 * cameraAxis to a shared helper.
 */
#pragma once
#include "camera/cameraAxis.h"
#include "platform/time/routine.h"

// A declaration is enough here, since the header only holds a ref to it; sources that use its
// members include camera/playerCamera.h.
class playerCamera;

/// The fixed views of a level, in groups. A player who walks into one of a view's triggers sees the level with it, until
/// he comes to another view's trigger. The trigger tells who came and which camera it stands for.
class lockedCameraSystem : public component {
public:
    using cameraAxis = ::cameraAxis;
    using cameraElement = ::cameraElement;

    layerMask layerToPlaceNewCamera;
    bool useRaycastToPlaceCameras = false;
    vector3 eventTriggerScale;  ///< Of a new view's trigger.
    // Neither a zone nor a view in it may be null, as the loops follow the pointers without a
    // test.
    std::vector<shared<cameraElement>> lockedCameraList;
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
    ref<playerCamera> playerCameraManager;  ///< Of whoever came last; none when that was no player.
    // Set together with playerCameraManager and replaced at each getPlayerSceneObject, so it lasts
    // only until the next one comes.
    ref<sceneObject> currentPlayer;

    // Has to come before setCameraTransform, which otherwise acts on whoever came last.
    void getPlayerSceneObject(ref<sceneObject> objectToCheck);  ///< A vehicle stands for its driver.
    // Does nothing without a player's camera or when that camera is in this place already. A
    // camera that belongs to no view changes no player's view, but still clears the current mark
    // of all zones.
    void setCameraTransform(ref<sceneObject> cameraTransform);  ///< That player now looks through this camera.
    // For callers that have no trigger to tell who came: takes the main player, or the vehicle's
    // driver if that is what is found.
    void findPlayerOnScene();
    // Can be called again later; it then hands over the starting views once more, to the players
    // they name at that time.
    void checkStartGameWithView();
    // Without a zone, or without a view in the first zone, the call is ignored.
    void assignPlayerToStartOnLockedCamera(ref<sceneObject> newPlayer);
    // Both indices are used unchecked, even when there is no player to show the view to.
    void changeViewToCameraInEditor(int lockedCameraListIndex, int cameraTransformListIndex);

    // For tools that build a level. The indices are those of existing entries.
    void addNewCameraZone();
    void removeCameraZone(int index, bool eraseEntry);
    void removeAllCameraZones();
    void setCameraParentListName(const std::string& name, int index);
    void setGizmosState(bool state);
    void addNewCameraTransformElememnt(int index);
    void duplicateLockedCamera(int lockedCameraListIndex, int cameraTransformListIndex);
    void removeNewCameraTransformElememnt(int lockedCameraListIndex, int cameraTransformListIndex, bool eraseEntry);
    void removeAllCameraTransformElements(int index);
    void addCameraTrigger(int lockedCameraListIndex, int cameraTransformListIndex);
    void removeCameraTrigger(int lockedCameraListIndex, int cameraTransformListIndex, int cameraTriggerIndex, bool eraseEntry);
    void removeAllCameraTriggers(int lockedCameraListIndex, int cameraTransformListIndex);
    void selectCurrentTrigger(int lockedCameraListIndex, int cameraTransformListIndex, int cameraTriggerIndex);
    void updateTriggers();
    void addWaypoint(int lockedCameraListIndex, int cameraTransformListIndex);
    void removeWaypoint(int lockedCameraListIndex, int cameraTransformListIndex, int waypointIndex, bool eraseEntry);
    void removeAllWaypoints(int lockedCameraListIndex, int cameraTransformListIndex);
    void addLockedCameraPivot(int lockedCameraListIndex, int cameraTransformListIndex);
    void addLockedCameraPivot2_5d(int lockedCameraListIndex, int cameraTransformListIndex);
    void addLockedCameraPivotTopDown(int lockedCameraListIndex, int cameraTransformListIndex);

    // Neither index is read, so they need not belong to an entry.
    void setLockedCameraToEditorCameraPosition(int, int) {}  ///< There is no tool's camera in the game.

    void setEditorCameraPositionToLockedCamera(int lockedCameraListIndex, int cameraTransformListIndex);
    void setEditorCameraPosition(ref<transform> transformToUse);

    // True stands for the first half of the name and false for the second, as in the other setters
    // named with "Or".
    void setAllCamerasAsPointAndClickOrFree(bool state) { setInAllViews(&cameraAxis::usePointAndClickSystem, state); }

    void setCanChangeCameraToFreeViewByInputInAllCameras(bool state) {
        setInAllViews(&cameraAxis::canChangeCameraToFreeViewByInput, state);
    }

    void setAllCamerasAsTankControlsOrRegular(bool state) { setInAllViews(&cameraAxis::useTankControls, state); }

    void setAllCamerasAsRelativeMovementsOrRegular(bool state) { setInAllViews(&cameraAxis::useRelativeMovementToLockedCamera, state); }

    // Sets changeRootMotionActive and leaves useRootMotionActive alone, which has its own setter
    // next to this one.
    void setAllCamerasAsChangeRootMotionEnabledOrDisabled(bool state) { setInAllViews(&cameraAxis::changeRootMotionActive, state); }

    void setAllCamerasAsUseRootMotionEnabledOrDisabled(bool state) { setInAllViews(&cameraAxis::useRootMotionActive, state); }

    void setAllCamerasAsUseClampAimDirectionEnabledOrDisabled(bool state) { setInAllViews(&cameraAxis::clampAimDirections, state); }

protected:
    void dataLoaded() override;
    void start() override;

private:
    routine enterInitialViews();
    // Called from start() and from setCameraTransform, whichever comes first.
    void storeOriginalPoses();
    void storeOriginalPose(const cameraElement& zone, cameraAxis& view);
    // Set by the first storeOriginalPoses. A second run would take the pose of a camera that has
    // moved since for its original one.
    bool originalPosesStored = false;
    void passToPlayerCamera(const cameraElement& zone, shared<cameraAxis> view);

    // The reference is to the list's own entry, so writing to it changes the level's view. Indices
    // out of range are undefined behaviour.
    cameraAxis& viewAt(int zone, int view) { return *lockedCameraList[zone]->cameraTransformList[view]; }

    // The flag is a pointer to a member, such as &cameraAxis::useTankControls, so one function
    // serves all the switches above.
    void setInAllViews(bool cameraAxis::*flag, bool state);
    // at `poseToCopy`, or here
    ref<transform> createTransform(const std::string& name, ref<transform> parent, ref<transform> poseToCopy = {});
    // The caller chooses which two fields of the view are meant by passing pointers to members.
    void addAimPivot(cameraAxis& view, const std::string& name, ref<transform> cameraAxis::*pivot,
            ref<transform> cameraAxis::*lookDirection);
    // Holds the routine from start(), which still needs this object when its wait is over.
    routineSlot initialViewRoutine;
};
