#pragma once
#include "platform/audio/inside/soundChannel.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/scene.h"

struct soundSource::sound {
    shared<soundFile> file;
    float loudness;
    bool once;
    bool fresh = true;                        // began in this frame: no time has passed for it yet
    double at = 0;                            // seconds from the beginning
    struct letGo { void operator()(soundChannel*) const; };
    std::unique_ptr<soundChannel, letGo> channel;          // none: it is silent
};

/// Virtual voices: keeps time for every sound that plays, heard or not, and gives the loudest to the device.
class soundSystem : public frameSystem {
public:
    void enter(soundSource&);                 ///< It has begun to play; it leaves by itself.
    void ringOut(soundSource::sound&);        ///< Whoever played it is gone; the device plays it to its end.
    float volume = 1;
    bool paused = false;

private:
    friend soundSource::sound;
    struct audible { soundSource::sound* what; soundChannel::sounding how; };
    void draw() override;
    void placeEars();
    vector3 asHeard(vector3 place) const;
    void advance(soundSource&);
    void joinItsTwin(const shared<soundSource::sound>&, const soundSource&);
    void hear(const soundSource&);
    void sendToDevice();
    float pitchOf(const soundSource&, bool once) const;    ///< 0 while it stands still.
    float carried(const soundSource&, vector3 place) const;

    std::vector<ref<soundSource>> playing_;
    std::vector<audible> audible_;            // in this frame
    struct beginning { shared<soundSource::sound> what; vector3 place; };
    std::vector<beginning> begun_;            // the same
    std::vector<std::unique_ptr<soundChannel>> ending_;  // nobody keeps them any more, but the device still has the rest to play
    std::vector<const transform*> ears_;      // in this frame: first those that the device has
};
soundSystem& sounds();
