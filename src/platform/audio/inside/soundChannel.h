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

    struct parameters {
        float gain, pitch;
        bool loop, spatial;
        vector3 position;
    };

    void update(const parameters&);  ///< At pitch 0 it stands still.
    void fadeOut();                  ///< It ends in a moment, unless `update` follows.
    bool isEnding() const;           ///< It still plays, but comes to an end by itself.

private:
    soundChannel() = default;
    void queueNextBuffer(bool loop);

    static constexpr int bufferCount = 8;  // of a long sound, a quarter of a second each
    unsigned source_ = 0, buffers_[bufferCount] = {};
    std::vector<unsigned> freeBuffers_;
    shared<soundFile> file_;
    std::unique_ptr<soundReader> reader_;
    bool hasStarted_ = false, isReadToEnd_ = false, loops_ = false;
    double audibleFrom_ = 0, audibleUntil_ = 0;  // silent before, over after; by the real clock
};

// The device. Without one no channel ever opens.
bool openSoundDevice(int loopbackRate = 0);  ///< With a rate: for tests, which take the samples themselves.
bool isSoundDeviceOpen();
std::vector<float> renderSound(int frames);  ///< Left and right in turn.
void setListener(vector3 position, vector3 forward, vector3 up, float volume);
