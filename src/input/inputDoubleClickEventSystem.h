#pragma once
#include "platform/scene/component.h"

/// Raises its event after several clicks in a row, each soon after the last one, or all within one time.
class inputDoubleClickEventSystem : public component {
public:
    bool checkDoubleClickEnabled = true;
    float maxTimeBetweenClicks = 0.4f;  ///< Seconds.
    bool useMaxTimeDuringAllClicks = false;
    float maxTimeForAllClicks = 0;
    int numberOfClicksToActivateInput = 0;
    int currentNumberOfClicks = 0;
    event<> eventOnActivateInput;
    float lastTimeClickUsed = 0;  ///< 0: no click counted yet.
    bool pressedInTime = false;

    void checkClickInput();

private:
    void handleClickInSeries();
};
