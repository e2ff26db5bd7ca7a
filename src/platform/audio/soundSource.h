#pragma once
#include "platform/scene/component.h"

class soundClip;

/// Plays sounds from where its object is. Whether it plays never depends on the machine: without a device, or with too
/// many sounds at once, it is only silent.
class soundSource : public component {
public:
    ref<soundClip> clip;
    setting<float> volume = 1;                ///< 0 to 1.
    float pitch = 1;                          ///< 2 is an octave up and twice as fast; at 0 the sound stands still.
    bool loop = false;
    bool spatial = true;                      ///< Off: equally loud everywhere.
    float minDistance = 1;                    ///< Full volume up to here.
    float maxDistance = 100;                  ///< Silence from here on.
    bool playAtStart = false;                 ///< Whenever it becomes active.

    void setVolume(float);
    void play();                              ///< Its clip from the beginning; cuts what it played before.
    void playOnce(ref<soundClip>);            ///< On top of whatever plays.
    void playOnce(ref<soundClip>, float loudness);
    void pause();
    void resume();
    void stop();                              ///< The sounds played once too.
    bool isPlaying() const;                   ///< Also while paused, and at pitch 0.
    float time() const;                       ///< Of its clip, in seconds.
    void setTime(float seconds);

private:
    friend class soundSystem;
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    bool paused_ = false;
};
