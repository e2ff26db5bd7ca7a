#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class menuPause;
class moveCameraToDevice;
class playerController;
class usingDevicesSystem;

/// A note, a sign, a plaque: whoever uses it reads its words, for a while or until the next use.
class interactionObjectMessage : public component {
public:
    std::string message;
    bool usingDevice = false;              ///< Somebody reads it.
    std::vector<std::string> tagToDetect;  ///< Who may.
    bool pausePlayerWhileReading = false, pressSecondTimeToStopReading = false;
    float showMessageTime = 0;  ///< Seconds; 0: until the next use, or until he walks on.
    bool moveCameraToPosition = false;
    bool callEventOnInteraction = false, callEventOnEveryInteraction = false;
    onlyWith(callEventOnInteraction) event<> eventOnInteraction, eventOnEndInteraction;
    bool messageRemoved = false, interactionUsed = false;
    ref<collider> mainCollider;  ///< In which one can use it.
    ref<sceneObject> currentPlayer;
    ref<playerController> currentPlayerControllerManager;
    ref<menuPause> pauseManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<moveCameraToDevice> cameraMovementManager;

    void setCurrentUser(ref<sceneObject> newPlayer);  ///< Of several who stand there, the one who uses it.

    /// Then he has to wait.
    bool isOccupiedByOther(const sceneObject& player) const { return usingDevice && currentPlayer != &player; }

    void activateDevice();
    void checkTriggerInfo(ref<collider> col, bool isEnter);
    void setDeviceState(bool state);  ///< True: the reader stands still.
    void removeMessage();

protected:
    void created() override;
    void frame() override;

    void triggerEntered(ref<collider> col) override { checkTriggerInfo(col, true); }

    void triggerLeft(ref<collider> col) override { checkTriggerInfo(col, false); }

    void switchedOff() override;

private:
    void setReading(bool isReading);
    bool staysUntilNextUse() const;
    bool shouldClose() const;
    timestamp lastTimeUsed;
    bool hasReaderLeft = false;  // while reading
};
