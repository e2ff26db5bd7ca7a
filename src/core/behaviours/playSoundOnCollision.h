#pragma once
#include "platform/scene/component.h"

class soundSource;

/// Sounds when it is hit, or only when it is hit hard.
class playSoundOnCollision : public component {
public:
    ref<soundSource> mainAudioSource;  ///< Its own object's when empty.
    bool useMinSpeedForSound = false;
    float minSpeedForSound = 0;  ///< Metres a second.

    void playSound();

protected:
    void collisionEntered(const collision&) override;
};
