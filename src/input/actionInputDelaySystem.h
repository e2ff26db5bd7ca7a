#pragma once
#include "platform/scene/component.h"

/// Raises its event when a press lasts longer than a delay, or when it is let go before or after it.
class actionInputDelaySystem : public component {
public:
    enum class pressType { hold, up };

    bool checkInputEnabled = true;
    float actionDelay = 0;       ///< Seconds.
    bool useLowerDelay = false;  ///< Of `up`: a short tap counts, not a long press.
    pressType pressTypeCheck = pressType::hold;
    event<> actionEvent;
    bool pressedDown = false, previousPressedDown = false;
    bool eventTriggered = false;
    float lastTimePressedDown = 0;

    void inputSetPressedDownState();  ///< In each frame while it is held; after one without, a new press begins.
    void inpuSetPressedUpState();

private:
    void trigger();
    std::uint64_t lastFramePressedDown = 0;
};
