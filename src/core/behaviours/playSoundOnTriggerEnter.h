#pragma once
#include "platform/scene/component.h"

class soundClip;
class soundSource;

/// Plays a sound when somebody with one of its tags comes in, but not while it still sounds.
class playSoundOnTriggerEnter : public component {
public:
    ref<soundClip> soundToPlay;
    std::vector<std::string> tagListToCheck;
    bool playingSound = false;
    ref<soundSource> mainAudioSource;
    bool useEventTriggerSystem = false;  ///< Only `playSound`, bound to a trigger's event, plays it.

    void playSound();

protected:
    void frame() override;
    void triggerEntered(ref<collider>) override;
};
