#pragma once
#include "platform/scene/component.h"

/// The markers of objectives on one player's screen.
class playerScreenObjectivesSystem : public component {
public:
    void pauseOrResumeShowObjectives(bool state);          ///< True pauses.
};
