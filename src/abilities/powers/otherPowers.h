#pragma once
#include "platform/scene/component.h"

/// The powers of a character.
class otherPowers : public component {
public:
    bool running = false;
    bool aimingInThirdPerson = false;

    void deactivateAimMode();
    void stopRun();
};
