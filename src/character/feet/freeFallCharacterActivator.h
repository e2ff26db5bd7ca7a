#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class playerCamera;
class playerController;

/// After a while in the air a fall looks like a free fall, until it ends.
class freeFallCharacterActivator : public component {
public:
    bool checkCharacterFallEnabled = true;
    float minTimeOnAirToActivateFreeFall = 2;
    int regularAirID = -1, freeFallID = 3;  ///< The controller's `currentAirID` before and during it.
    bool setNewCameraStateOnFreeFallActive = false;
    std::string newCameraStateOnFreeFall;  ///< In third person only.
    bool freeFallActive = false, freeFallPaused = false;
    ref<playerCamera> mainPlayerCamera;
    ref<playerController> mainPlayerController;

    void setFreeFallPausedState(bool state);
    void disableFreeFallActiveState();

private:
    void frame() override;
    bool isBusyInAir() const;
    void activateFreeFall();

    bool checkingFreeFall = false;
    timestamp lastTimeFalling;
    float lastTimeJump = 0;
    std::string previousCameraState;
};
