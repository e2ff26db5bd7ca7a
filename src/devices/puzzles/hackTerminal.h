#pragma once
#include "platform/scene/component.h"

/// A game of quick hands that opens what it guards.
class hackTerminal : public component {
public:
    event<> correctHackedlyFunction, incorrectlyHackedFunction;
    bool usingPanel = false;

    void activeHack();
    void stopHacking();                        ///< One that runs has failed.
    void moveHackTerminal(bool state);         ///< Out before the player, or back.
};
