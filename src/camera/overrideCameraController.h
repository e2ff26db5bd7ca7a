#pragma once
#include "platform/scene/component.h"

class gameManager;
class overrideInputManager;

/// Looks around a thing that a player steers from afar.
class overrideCameraController : public component {
public:
    bool cameraControllerEnabled = true;
    ref<transform> targetToFollow, pivotTransform;
    ref<transform> cameraTransform;  ///< Where the main camera hangs; as far from the pivot as it is at the start.
    bool cameraActive = false;
    vector2 xLimits;  ///< Degrees up and down.
    float rotationSpeed = 10, cameraRotationSpeedVertical = 5, cameraRotationSpeedHorizontal = 5;
    layerMask layer{1};
    float clipCastRadius = 0, backClipSpeed = 0;
    float controllerRadius = 2;  ///< How far above the thing the character comes back.
    bool reapearInCertainPosition = false;
    ref<transform> positionToReapear;
    ref<overrideInputManager> overrideInput;
    ref<gameManager> mainGameManager;

    void setCameraActiveState(bool state);
    void setParentState(bool isDetached);  ///< True: it stands by itself; false: it hangs on the thing.
    void resetLocalRotationPosition();
    void resetRotation(rotation newRotation);

    ref<transform> getCameraTransform() const { return cameraTransform; }

    bool isCameraControllerEnabled() const { return cameraControllerEnabled; }

    float getControllerRadius() const { return controllerRadius; }

    bool reapearInCertainPositionActive() const { return reapearInCertainPosition; }

    vector3 getPositionToReapear() const;

protected:
    void start() override;
    void lateFrame() override;

private:
    void updateLook();
    void avoidWalls();
    float freeDistance() const;
    vector2 lookAngle;  // x: a frame's turn; y: the pitch, degrees
    float currentCameraUpRotation = 0, currentCameraDistance = 0, originalCameraDistance = 0, cameraSpeed = 0;
};
