#pragma once
#include "core/borrowedPlayer.h"
#include "platform/time/routine.h"
#include <optional>

class examineObjectSystem;
class rigidBody;
class usingDevicesSystem;

/// Brings a thing in use before the player's eyes, a note, a lock, and back to its place. Only a camera that sees nothing else
/// draws it there. Meanwhile the player stands still, with free hands and a cursor. However that ends, the thing comes home.
class moveDeviceToCamera : public component {
public:
    struct layerInfo {
        ref<::sceneObject> sceneObject;
        int layerNumber = 0;
    };

    ref<sceneObject> deviceSceneObject;  ///< What moves; its own object when empty.
    float distanceFromCamera = 0;        ///< Now; the zoom changes it.
    bool smoothCameraMovement = true, useFixedLerpMovement = true;
    float fixedLerpMovementSpeed = 2;                                              ///< Moves a second …
    float cameraMovementSpeedThirdPerson = 2, cameraMovementSpeedFirstPerson = 1;  ///< … or metres.
    bool setNewMouseCursorControllerSpeed = false;
    float newMouseCursroControllerSpeed = 0;
    float maxZoomDistance = 0, minZoomDistance = 0, zoomSpeed = 0;  ///< Metres, and metres a second.
    std::string layerToExaminateDevices;
    bool activateExaminateObjectSystem = false;  ///< It can be turned, too: the examineObjectSystem beside this one.
    bool objectHasActiveRigidbody = false;       ///< It lies about loose: its place is where it was taken from.
    bool disablePlayerMeshSceneObject = true;
    bool keepWeaponsIfCarrying = false, drawWeaponsIfPreviouslyCarrying = false, keepOnlyIfPlayerIsOnFirstPerson = false,
         disableWeaponsDirectlyOnStart = false;
    ref<collider> deviceTrigger;  ///< In which one can use it.
    bool useListOfDisabledObjects = false;
    std::vector<ref<sceneObject>> disabledObjectList;  ///< Off from the start.
    std::vector<ref<collider>> colliderListToDisable;  ///< Off before the camera.
    std::vector<ref<collider>> colliderListButtons;    ///< To be pressed there; the player does not bump into them.
    bool ignoreDeviceTriggerEnabled = false;           ///< Stays off afterwards.
    bool useBlurUIPanel = false;
    bool disableSecondaryPlayerHUD = true, disableAllPlayerHUD = false;

    bool deviceEnabled = false;  ///< Before the camera, or on the way there.
    ref<sceneObject> currentPlayer;
    ref<examineObjectSystem> examineObjectManager;
    ref<rigidBody> mainRigidbody;
    std::vector<layerInfo> layerList;  ///< Of all its parts, while it is away.

    void setCurrentPlayer(ref<sceneObject> player);  ///< Whose use comes next.
    void moveCamera(bool state);
    void changeDeviceZoom(bool zoomIn);  ///< Each frame; true moves it away.
    void resetRotation();
    void resetRotationAndPosition();
    void checkCameraPosition();          ///< On its way again.
    void setRigidbodyState(bool state);  ///< True: it does not fall.

    void setIgnoreDeviceTriggerEnabledState(bool state) { ignoreDeviceTriggerEnabled = state; }

    void setColliderListState(bool state);
    void setLayerListState(bool state);  ///< True: each back to its own.

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;  // all is back at once

private:
    void startUse();
    void endUse(bool atOnce);
    void attachToCamera(const ref<transform>& eye);
    void storeOriginalPose();
    void restoreParent();
    void finishReturn();
    void setExamineCameraEnabled(bool state);
    void moveTo(vector3 targetPosition, std::optional<rotation> targetRotation);
    routine animateTo(vector3 targetPosition, std::optional<rotation> targetRotation);
    routineSlot cameraState;  // its move to the camera, or back
    borrowedPlayer borrowed;
    float originalDistanceFromCamera = 0;
    vector3 devicePositionTarget;
    std::optional<rotation> deviceRotationTarget;  // none: it may be turned by hand on its way

    bool isOutOfPlace = false;  // until it is home again
    ref<transform> cameraTransform;
    ref<usingDevicesSystem> userDevicesSystem;
    ref<collider> playerCollider;

    struct {
        ref<transform> parent;
        vector3 localPosition, worldPosition;
        rotation localRotation, worldRotation;
        bool hadParent = false;
    } original;

    bool isFrozen = false, originalKinematicValue = false, originalUseGravityValue = false;
};
