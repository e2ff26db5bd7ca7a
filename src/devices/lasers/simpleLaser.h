#pragma once
#include "blocks/timestamp.h"
#include "devices/lasers/aimedLaser.h"

/// A laser pointer, held or mounted. It can burn what it touches, and call remote events of what it finds.
class simpleLaser : public aimedLaser {
public:
    bool useForwardDirection = false;  ///< Along its own axis, not straight to where one looks.
    bool applyDamageActive = false;
    onlyWith(applyDamageActive) float damageAmount = 0;  ///< Each time.
    float applyDamageRate = 0;                           ///< Seconds between; 0: all the time, so much in a fiftieth of a second.
    bool ignoreShield = false;
    int damageTypeID = -1;
    onlyWith(sendMessageOnContact) event<> contactFunctions;  ///< It has come to something else.
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameList;

    void setLaserEnabledState(bool state);

protected:
    void frame() override;  // burns
    void beforeDrawing() override;

    void onNewTarget() override { contactFunctions(); }

private:
    void callRemoteEvents();
    ref<sceneObject> lastSurfaceDetected;
    timestamp lastTimeDamageApplied;
};
