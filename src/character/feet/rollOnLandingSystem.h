#pragma once
#include "platform/scene/component.h"

class playerController;

/// Who presses the key shortly before a hard landing rolls, and is not hurt.
class rollOnLandingSystem : public component {
public:
    bool rollOnlandingEnabled = true;
    float rollOnLandingCheckDuration = 1;  ///< Seconds for which a press counts.
    float eventsOnRollLandingDelay = 0;
    float distanceFromGroundToActivateRollOnLanding = 1;
    float minWaitToActivateRollOnLandingInput = 0.5f;
    layerMask raycastLayermask{1};
    bool useMaxTimeOnAirToActivateRollOnLanding = false;  ///< After a longer fall it is of no use.
    float maxTimeOnAirToActivateRollOnLanding = 0;
    bool showDebugPrint = false;
    event<> eventsOnRollOnLandingThirdPerson, eventsOnRollOnLandingFirstPerson;
    bool rollOnLandingCheckActive = false;
    ref<playerController> mainPlayerController;
    ref<transform> playerTransform;  ///< The controller's when empty.

    void inputActivateRollOnLanding();
    void inputDeactivateRollOnLanding();
    void stopActivateRollOnLandingRoutine();

private:
    routine protectLanding();
    bool isGroundNear() const;
    float lastTimeRollOnLandingInputActive = -100;
    routineSlot landingRoutine;
};
