#pragma once
#include "devices/core/interactiveDevice.h"
#include "devices/world/IKZiplineInfo.h"

class IKSystem;
class menuPause;
class playerController;
class playerInputManager;

/// A cable with a handle that carries who holds on to it down to its end, faster or slower as he likes. Who lets go on the
/// way is thrown ahead; whoever falls from it otherwise just falls.
class zipline : public interactiveDevice {
public:
    float extraDistance = 0;                      ///< Of the cable, as a part of its length.
    float speed = 0, maxSpeed = 0, minSpeed = 0;  ///< Of the handle, metres a second; a greatest one of 0 is no limit.
    bool ziplineConnected = true;                 ///< Otherwise its cable is still to be drawn.
    float connectZiplineSpeed = 5;
    shared<IKZiplineInfo> IKZipline;  ///< How one hangs from it.
    bool usingZipline = false;
    ref<electronicDevice> deviceManager;
    ref<collider> trigger;
    ref<transform> finalPosition, initialPosition;
    ref<transform> movingTransform;              ///< The handle.
    ref<transform> middleLine, middleLinePivot;  ///< Where the cable is fixed; what is as long as it.

    ref<sceneObject> currentPlayer, currentCamera;
    float originalSpeed = 0;
    bool stoppedByPlayer = false;
    ref<playerInputManager> playerInput;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<IKSystem> currentIKSystem;
    ref<usingDevicesSystem> currentUsingDevicesSystem;
    vector3 movingTransformTargetPosition;
    vector2 axisValues;

    void setCurrentPlayer(ref<sceneObject> player);
    void activateZipLine();
    void changeZiplineState(bool state);

    void checkZiplineMovement() { ziplineMovementRoutine = ziplineMovment(); }

    void setZiplineConnectedState(bool state);
    void connectZipine();

protected:
    ref<electronicDevice> deviceAdapter() const override { return deviceManager; }

    void created() override;
    void start() override;
    void step() override;
    void frame() override;
    void switchedOff() override;

private:
    void attachPlayer();
    void detachPlayer();
    void dropPlayer();
    void updateSpeed();
    void setCableLength(float length);
    float fullCableLength() const;
    routine ziplineMovment();
    routine connectZipineRoutine();
    routineSlot ziplineMovementRoutine, connectRoutine;
    ref<transform> attachedParent;

    struct {
        ref<playerController> controller;
        vector3 force;
    } pendingThrow;  // in the next step, if he is still up

    bool connecting = false;
};
