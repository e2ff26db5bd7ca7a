#pragma once
#include "blocks/timestamp.h"
#include "devices/core/interactiveDevice.h"

class deviceStringAction;
class frictionMaterial;
class playerInputManager;
class puzzleSystemPlayerManagement;
class rigidBody;
class soundClip;
class soundSource;

/// Loose pieces before the eyes of whoever uses it: they are picked up by mouse or finger, drawn through space, turned, moved
/// nearer or farther. Whoever sees a piece arrive, a placeObjectSystem say, has it counted; with the last one it is solved.
class puzzleSystem : public interactiveDevice {
public:
    std::vector<ref<sceneObject>> dragableElements;  ///< The pieces, each with body and collider.
    bool respawnDragableElements = false;            ///< One that leaves the trigger comes back: to where it began, or to a place for all.
    bool respawnDragableElementsInOriginalPosition = false;
    ref<transform> respawnPosition;
    float dragVelocity = 8;  ///< Metres a second for each metre between finger and piece.
    layerMask layer{1};      ///< Of the pieces, and of what stands before them.
    float maxRaycastDistance = 0;
    bool freezeRotationWhenGrabbed = false;
    bool objectCanBeRotated = false;
    float rotateSpeed = 0;  ///< Degrees in 0.02 seconds.
    bool horizontalRotationEnabled = true, verticalRotationEnabled = true;
    bool rotateToCameraInFixedPosition = false;  ///< A piece in the hand turns to face along the view …
    float rotationSpeed = 0;                     ///< … so quickly.
    float changeHoldDistanceSpeed = 2;           ///< Metres a second.
    bool useColliderMaterialWhileGrabbed = false;
    ref<frictionMaterial> grabbedColliderMaterial;
    bool resetObjectsWhenStopUse = false;  ///< Only then does it know where the pieces began.
    bool canResetObjectsWhileUsing = false;
    int numberObjectsToPlace = 0;                  ///< 0: it can't be solved by pieces.
    bool disableObjectActionAfterResolve = false;  ///< Solved, it can be used no more.
    onlyWith(disableObjectActionAfterResolve) float waitDelayToStopUsePuzzleAfterResolve = 0;
    bool rotateAroundPointEnabled = false;  ///< The movement keys turn the view around it.
    float rotateAroundPointSpeed = 0;       ///< Degrees in 0.02 seconds.
    ref<transform> rotationPointPivot, rotationPointCamera;
    ref<transform> cameraPosition;  ///< For tools, as are the next ones.
    bool showGizmo = false;
    color gizmoColor, gizmoArrowColor;
    float gizmoRadius = 0.1f, gizmoArrowLength = 1, gizmoArrowLineLength = 2.5f, gizmoArrowAngle = 20;
    bool useVerticalRotationLimit = false, useHorizontalRotationLimit = false;
    vector2 verticalRotationLimit{-90, 90}, horizontalRotationLimit{-90, 90};
    bool activateActionScreen = true;
    std::string actionScreenName = "Use Puzzle System";
    bool useMeshTextForClues = false;
    ref<sceneObject> meshTextSceneObject;  ///< Seen only during the use.
    bool usePuzzleSolvedSound = false;
    ref<soundClip> puzzleSolvedSound;
    bool useEventOnResetPuzzle = false;
    onlyWith(useEventOnResetPuzzle) event<> resetPuzzleEvent;
    event<> puzzleSolvedEvent;
    onlyWith(disableObjectActionAfterResolve) bool useEventAfterResolveDelay = false;
    event<> eventAfterResolveDelay;

    bool puzzleSolved = false, usingPuzzle = false;
    int currentNumberObjectsPlaced = 0;
    ref<sceneObject> currentPlayer;
    ref<sceneObject> currentGrabbedObject;  ///< The piece in the hand; who stops using the puzzle keeps it there.

    void startOrStopPuzzle();  ///< With each use.
    void setCurrentPlayer(ref<sceneObject> player);
    void increaseNumberObjectsPlaced();

    void resetNumberObjectsPlaced() { currentNumberObjectsPlaced = 0; }

    void solvePuzzle();
    void checkIfObjectGrabbed(ref<sceneObject> objectToCheck);  ///< If so, drops it.
    void dropObject();
    void resetObjects();
    ref<sceneObject> canBeDragged(ref<sceneObject> objectToCheck) const;  ///< The piece that it is, or that it belongs to.
    void removeDeviceFromList();
    void playSound(ref<soundClip> soundEffect);
    void resetCurrentObjectRotation();

    void inputSetRotateObjectState(bool state);
    void inputIncreaseObjectHolDistanceByButton(bool state);
    void inputDecreaseObjectHolDistanceByButton(bool state);
    void inputSetObjectHolDistanceByMouseWheel(bool state);  ///< True moves it away.
    void inputResetPuzzle();

protected:
    void start() override;
    void frame() override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

    ref<sceneObject> user() const override { return usingPuzzle ? currentPlayer : nullptr; }

private:
    struct grabableObjectsInfo {
        ref<sceneObject> grabableSceneObject;
        vector3 originalPosition;
        rotation originalRotation;
    };

    void setUsing(bool isUsed);
    const grabableObjectsInfo* originalPoseOf(const ref<sceneObject>& piece) const;
    void placeMotionless(const ref<sceneObject>& piece, vector3 position, rotation orientation);
    void handleTouch(const touchRecord& currentTouch);
    void grab(const touchRecord& currentTouch);
    void drag(const touchRecord& currentTouch);
    void rotatePiece();
    void updateHoldDistance();
    void orbitView();
    void setRotating(bool state);
    routine leaveAfterSolving();
    routine rotateBack(rotation targetRotation);
    routineSlot afterSolvingRoutine, resetObjectRotationRoutine;

    std::vector<grabableObjectsInfo> grabableObjectsInfoList;
    ref<playerInputManager> playerInput;
    ref<deviceStringAction> deviceStringActionManager;
    ref<soundSource> mainAudioSource;
    ref<puzzleSystemPlayerManagement> puzzleSystemPlayerManager;
    bool touching = false, movingObject = false, rotatingObject = false;
    int fingerId = -1;  // that has the piece; none after a use has ended
    ref<rigidBody> currentGrabbedObjectRigidbody;
    ref<collider> grabbedObjectCollider;
    ref<frictionMaterial> originalGrabbedColliderMaterial;
    float currentDistanceGrabbedObject = 0;  // metres ahead of the eye
    bool increaseHoldObjectDistance = false, decreaseHoldObjectDistance = false, mouseWheelUsedPreviously = false;
    timestamp lastTimeMouseWheelUsed;
    rotation originalRotationPointPivotRotation, oriinalRotationPointCameraRotation;
    vector2 lookAngle;
};
