#pragma once
#include "platform/scene/component.h"

/// The icons over pickups on one player's screen.
class playerPickupIconManager : public component {
public:
    void pauseOrResumeShowIcons(bool state);   ///< True pauses.
};
