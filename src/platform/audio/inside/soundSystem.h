#pragma once
#include "platform/audio/inside/soundChannel.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/scene.h"

/// Keeps time for every sound that plays, heard or not, and gives the audible ones to the device.
class soundSystem : public frameSystem {
public:
    void play(soundSource&, const ref<soundClip>&, float loudness, bool once);
    void stop(const soundSource&, bool onceToo = true);
    bool isPlaying(const soundSource&) const;
    double time(const soundSource&) const;
    void setTime(const soundSource&, double);
    float volume = 1;
    bool paused = false;

private:
    friend soundSystem& sounds();
    soundSystem() = default;
    struct voice {
        ref<soundSource> who;
        std::shared_ptr<soundFile> file;
        float loudness;
        bool once;
        bool fresh = true;                    // began in this frame: no time has passed for it yet
        float gain = 0;                       // at the ears, in the last frame
        double at = 0;                        // seconds from the beginning
        std::unique_ptr<soundChannel> channel;
    };
    void draw() override;
    bool advance(voice&, float seconds);      // false: it is over
    void sendToDevice(voice&, float gain, float pitch, vector3 place);
    bool roomFor(float gain);
    voice* clipOf(const soundSource&);
    float carried(const soundSource&, vector3 place) const;

    std::vector<voice> voices_;
    std::vector<std::unique_ptr<soundChannel>> ending_;  // over by our time, but the device still has the last moment to play
    std::optional<vector3> ears_;
};
soundSystem& sounds();
