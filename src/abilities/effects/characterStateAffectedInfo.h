#pragma once
#include "platform/scene/component.h"

/// A status effect on a character, by name, for a while: each kind is a class of its own.
class characterStateAffectedInfo : public component {
public:
    bool stateEnabled = true;
    std::string stateAffectedName;
    bool stateAffectedActive = false;

    virtual void activateStateAffected(float, float) {}  ///< Seconds, and how much of it.

    bool isStateAffectedActive() const { return stateAffectedActive; }
};
