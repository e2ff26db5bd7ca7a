#pragma once
#include "platform/audio/inside/soundFile.h"
#include "platform/math/math.h"
#include "platform/scene/ref.h"

/// One sound that the device really plays. There are only so many; who gets none is silent.
class soundChannel {
public:
    static std::unique_ptr<soundChannel> open(shared<soundFile>, double startSeconds, bool loop);
    ~soundChannel();
    soundChannel(const soundChannel&) = delete;

    struct sounding { float gain, pitch; bool loop, spatial; vector3 place; };
    void set(const sounding&);                ///< At pitch 0 it stands still.
    void hush();                              ///< It comes to an end in a moment, unless it is set again.
    bool isEnding() const;                    ///< It still plays, but comes to an end by itself.

private:
    soundChannel() = default;
    void feed(bool loop);

    static constexpr int pieces = 8;          // of a long sound, a quarter of a second each
    unsigned source_ = 0, pieces_[pieces] = {};
    std::vector<unsigned> free_;
    shared<soundFile> file_;
    std::unique_ptr<soundReader> reader_;
    bool running_ = false, drained_ = false, loops_ = false;
    double begin_ = 0, end_ = 0;              // of what is heard, by the real clock
};

// The device. Without one no channel ever opens.
bool openSoundDevice(int renderedRate = 0);   ///< With a rate: for tests, which take the samples themselves.
bool isSoundDeviceOpen();
std::vector<float> renderSound(int frames);   ///< Left and right in turn.
void placeEars(vector3 position, vector3 forward, vector3 up, float volume);
