#pragma once
#include "platform/scene/component.h"

class soundClip;
class soundSource;

/// A beep that grows faster and higher: the last seconds of a grenade.
class audioClipBip : public component {
public:
    float playTime = 0;               ///< Seconds that it beeps.
    float playRate = 0;               ///< Seconds from beep to beep.
    float increasePitchSpeed = 0;     ///< With each beep.
    float increasePlayRateSpeed = 0;  ///< Seconds off each pause; 0.1 instead of none.
    bool playBipAtStart = true;
    bool playBipOnEnable = false;
    ref<::soundClip> soundClip;
    float lastTimePlayed = 0, totalTimePlayed = 0;
    bool audioPlayed = false;  ///< Its time is over.
    bool bipActivated = false;
    float originalPlayRate = 0;
    ref<soundSource> mainAudioSource;  ///< Its own object's when empty.

    void intializeBip();
    void resetBip();
    void increasePlayTime(float extraTime);  ///< Beeps for that long from now on.
    void disableBip();

protected:
    void start() override;
    void switchedOn() override;
    void step() override;

private:
    void setPitch(float);
};
