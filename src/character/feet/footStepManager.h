#pragma once
#include "platform/scene/component.h"

/// Sounds, prints and dust of a character's feet.
class footStepManager : public component {
public:
    bool delayToNewStateActive = false;

    void setFootStepState(const std::string& stateName);
    void changeFootStespType(bool state);
    void enableOrDisableFootStepsComponents(bool state);
    void enableOrDisableFootStepsWithDelay(bool state, float delayAmount);
};
