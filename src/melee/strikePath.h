#pragma once
#include "platform/scene/transform.h"

class hitCombat;

/// What a fist or a blade passes through on its way. Bodies are posed once a frame, so a fast one is in front of a foe in one
/// step and behind him in the next; contacts would miss him.
class strikePath {
public:
    void begin() { known_ = false; }                    ///< With each blow.
    /// After each physics step of a blow. What lies on the way since the last one is told to the trigger, if it is on.
    void follow(ref<hitCombat> striking);

private:
    vector3 position_;
    rotation turned_;
    bool known_ = false;
};
