#pragma once
#include "platform/audio/inside/soundChannel.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/scene.h"

struct soundSource::sound {
    shared<soundFile> file;
    float volumeScale;
    bool isOneShot;
    bool isNew = true;        // began in this frame: no time has passed for it yet
    double playbackTime = 0;  // seconds from the beginning

    struct fadeOutDeleter {
        void operator()(soundChannel*) const;
    };

    std::unique_ptr<soundChannel, fadeOutDeleter> channel;  // none: it is silent
};

/// Virtual voices: keeps time for every sound that plays, heard or not, and gives the loudest to the device.
class soundSystem : public frameSystem {
public:
    void addPlaying(soundSource&);         ///< It has begun to play; it leaves by itself.
    void letPlayOut(soundSource::sound&);  ///< Whoever played it is gone; the device plays it to its end.
    float volume = 1;
    bool paused = false;

private:
    friend soundSource::sound;

    struct audible {
        soundSource::sound* sound;
        soundChannel::parameters parameters;
    };

    void present() override;
    void updateListeners();
    vector3 mapToFirstListener(vector3 position) const;
    void advance(soundSource&);
    void mergeIfDuplicate(const shared<soundSource::sound>&, const soundSource&);
    void collectAudible(const soundSource&);
    void sendToDevice();
    float effectivePitch(const soundSource&, bool isOneShot) const;  ///< 0 while its time stands still.
    float distanceGain(const soundSource&, vector3 position) const;

    std::vector<ref<soundSource>> playing_;
    std::vector<audible> audible_;  // in this frame

    struct startedSound {
        shared<soundSource::sound> sound;
        vector3 position;
    };

    std::vector<startedSound> startedSounds_;                    // in this frame
    std::vector<std::unique_ptr<soundChannel>> endingChannels_;  // nobody keeps them any more, but the device still has the rest to play
    std::vector<const transform*> listeners_;                    // in this frame; the device hears as the first
};

soundSystem& sounds();
