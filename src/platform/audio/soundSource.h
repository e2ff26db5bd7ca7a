#pragma once
#include "platform/scene/component.h"

class soundClip;

/// Plays sounds from where its object is. Whether it plays never depends on the machine: without a device, or with too
/// many sounds at once, it is only silent.
class soundSource : public component {
public:
    ref<soundClip> clip;
    setting<float> volume = 1;  ///< 0 to 1.
    float pitch = 1;            ///< 2 is an octave up and twice as fast; at 0 the sound stands still.
    bool loop = false;
    bool spatial = true;        ///< Off: equally loud everywhere.
    float minDistance = 1;      ///< Full volume up to here.
    float maxDistance = 100;    ///< Silence from here on.
    bool playsInPause = false;  ///< Goes on while all sounds are paused: for menus.
    bool playAtStart = false;   ///< Whenever it becomes active.

    void setVolume(float);
    void play();                    ///< Its clip from the beginning; cuts what it played before.
    void playOnce(ref<soundClip>);  ///< On top of whatever plays.
    void playOnce(ref<soundClip>, float volumeScale);
    void pause();
    void resume();
    void stop();             ///< The sounds played once too.
    bool isPlaying() const;  ///< Also while paused, and at pitch 0.
    float time() const;      ///< Of its clip, in seconds.
    void setTime(float seconds);

private:
    friend class soundSystem;
    friend ref<soundSource> playSound(ref<soundClip>, vector3, float);
    struct sound;
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    void startSound(const ref<soundClip>&, float volumeScale, bool isOneShot);
    sound* soundOfClip() const;
    std::vector<shared<sound>> activeSounds_;                              // that of its clip and those played once
    bool paused_ = false, isInPlayingList_ = false, isTemporary_ = false;  // temporary: its object goes with its last sound
};

/// Plays a clip once at a place, whatever becomes of the caller: for things that break, explode or are picked up. Answers
/// what plays it, for another pitch or reach; empty when there is nothing to hear.
ref<soundSource> playSound(ref<soundClip>, vector3 position, float volume = 1);
