#pragma once
#include "platform/scene/ref.h"

class health;

/// A block as the character's `health` hears of it, be it held with a blade, a shield or bare fists. Only who raised it lowers it.
class raisedBlock {
public:
    struct blockSettings {
        float protection = 1;  ///< The share of a blow that it takes away.
        bool useMaxBlockRangeAngle = false;
        float maxBlockRangeAngle = 360;
        int blockID = 0;  ///< How the character reacts to what he has caught.
    };

    void raise(const ref<health>& characterHealth, const blockSettings&);  ///< Called again, it changes the settings.
    void lower();
    void setProtection(float newValue);
    void setBlockID(int newValue);

private:
    ref<health> health_;  // while it is up
};
