#pragma once
#include "core/eventParameters.h"
#include "devices/core/interactiveDevice.h"

class canvas;
class examineObjectSystemPlayerManagement;
class moveDeviceToCamera;
class soundClip;
class soundSource;

/// A thing held before the camera, to be turned, brought closer and read. Some places on it can be pressed.
class examineObjectSystem : public interactiveDevice {
public:
    struct examinePlaceInfo {
        std::string Name;
        ref<transform> examinePlaceTransform;  ///< Which place it is.
        bool showMessageOnPress = false;
        onlyWith(showMessageOnPress) std::string messageOnPress;
        float messageDuration = 0;
        bool useEventOnPress = false;
        event<> eventOnPress;
        bool sendPlayerOnEvent = false;
        onlyWith(sendPlayerOnEvent) eventParameters::eventToCallWithSceneObject eventToSendPlayer;
        bool stopUseObjectOnPress = false;
        bool disableObjectInteractionOnPress = false, removeObjectFromDevicesList = false;  ///< It can't be used again.
        bool resumePlayerInteractionButtonOnPress = false, pausePlayerInteractionButtonOnPress = false;
        bool disableElementPlaceAfterPress = false, elementPlaceDisabled = false;
        bool useSoundOnPress = false;
        ref<soundClip> soundOnPress;
    };

    bool objectCanBeRotated = false;
    float rotationSpeed = 0;
    bool horizontalRotationEnabled = true, verticalRotationEnabled = true;
    bool zoomCanBeUsed = false;
    bool rotationEnabled = true;
    bool activateActionScreen = true;
    std::string actionScreenName = "Examine Object";
    bool useExamineMessage = false;
    std::string examineMessage;
    bool pressPlacesInOrder = false;
    int currentPlacePressedIndex = 0;  ///< The next one.
    bool useIncorrectPlacePressedMessage = false;
    std::string incorrectPlacePressedMessage;
    float incorrectPlacePressedMessageDuration = 0;
    bool objectUsesCanvas = false;
    ref<canvas> mainCanvas;  ///< A sheet on it, drawn and pressed through the devices' camera.
    bool useTriggerOnTopOfCanvas = false;
    ref<sceneObject> triggerOnTopOfCanvas;  ///< Whoever presses there does not turn it.
    bool usingDevice = false;
    ref<sceneObject> currentPlayer;
    bool rotationPaused = false;  ///< Something on it is turned instead.
    std::vector<shared<examinePlaceInfo>> examinePlaceList;
    bool useSecundaryCancelExamineFunction = false;
    event<> secundaryCancelExamineFunction;
    ref<transform> objectTransform;  ///< What is turned; its own when empty.
    ref<moveDeviceToCamera> moveDeviceToCameraManager;
    ref<electronicDevice> electronicDeviceManager;
    ref<collider> mainCollider;
    ref<soundSource> mainAudioSource;
    bool touching = false;
    bool showingMessage = false;

    void examineDevice() { setExamineDeviceState(!usingDevice); }

    void setExamineDeviceState(bool state);  ///< Called by whatever moves it to the camera.
    void showExamineMessage(bool state);

    void cancelExamine() { secundaryCancelExamineFunction(); }

    void stopExamineDevice();  ///< Its player leaves it, the usual way.
    void disableAndRemoveExamineDevice();
    void pauseOrResumePlayerInteractionButton(bool state);  ///< True: the use key does nothing while it is in use.

    void setRotationState(bool state) { rotationPaused = !state; }

    void checkExaminePlaceInfo(ref<transform> examinePlaceToCheck);
    void setExaminePlaceEnabledState(ref<transform> examinePlaceToCheck);  ///< It can be pressed no more.

    void inputSetZoomValue(bool zoomIn);
    void inputResetRotation();
    void inputResetRotationAndPosition();

    void inputCancelExamine() {
        if (usingDevice && useSecundaryCancelExamineFunction) cancelExamine();
    }

    void inputCheckIfMessage() {
        if (usingDevice && useExamineMessage) showExamineMessage(!showingMessage);
    }

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;

    ref<electronicDevice> deviceAdapter() const override { return electronicDeviceManager; }

private:
    void connectToPlayer();

    bool canTurn() const { return usingDevice && objectCanBeRotated && rotationEnabled && !rotationPaused; }

    bool isOnCanvasTrigger(vector2 pixels) const;
    void rotateByDrag(const touchRecord& finger);
    void disableInteraction(bool removeFromList);
    void showText(const std::string& text, float duration);
    void pressPlace(const shared<examinePlaceInfo>& place);
    int rotatingFinger_ = -1;
    vector2 lastFingerPosition_;
    ref<playerInputManager> playerInput;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<examineObjectSystemPlayerManagement> examineObjectSystemPlayerManager;
    ref<camera> deviceCamera;
};
