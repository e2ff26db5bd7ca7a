/*
 * Plays sounds through OpenAL: one device for the program, and channels that each hold one source
 * of it. `open` answers nothing until the samples are ready, then gives a source that is set up
 * but not yet playing. `update` starts, feeds, pauses and resumes it and has to be called every
 * frame, since a long sound gets its next piece there. `fadeOut` silences a channel, and
 * `isEnding` tells its owner how long to keep it.
 */
#include "platform/audio/inside/soundChannel.h"
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

static ALCdevice* device = nullptr;

bool openSoundDevice(int loopbackRate) {
    if (device) return true;
    ALCint attributes[] = {ALC_FREQUENCY, loopbackRate, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, 0};
    if (loopbackRate) {
        const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        device = open ? open(nullptr) : nullptr;
    } else device = alcOpenDevice(nullptr);
    ALCcontext* context = device ? alcCreateContext(device, loopbackRate ? attributes : nullptr) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) {
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
        // Null again, so that a later call can try once more.
        device = nullptr;
        return false;
    }

    // Made only after the first success, so there is a context and a device to close at exit; the
    // context has to go before its device.
    static const struct closing {
        ~closing() {
            ALCcontext* context = alcGetCurrentContext();
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(context);
            alcCloseDevice(std::exchange(device, nullptr));
        }
    } closeAtExit;

    alDistanceModel(AL_NONE);  // the game works out how far a sound carries
    return true;
}

bool isSoundDeviceOpen() { return device; }

std::vector<float> renderSound(int frames) {
    std::vector<float> samples(frames * 2);
    const auto render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(device, "alcRenderSamplesSOFT"));
    // Without a device the samples stay zero: silence of the length asked for.
    if (device && render) render(device, samples.data(), frames);
    return samples;
}

// The device's space is right-handed: z is mirrored.
void setListener(vector3 position, vector3 forward, vector3 up, float volume) {
    if (!device) return;
    const float directions[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
    alListener3f(AL_POSITION, position.x, position.y, -position.z);
    alListenerfv(AL_ORIENTATION, directions);
    alListenerf(AL_GAIN, volume);
}

static ALenum formatOf(const soundFile& f) { return f.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16; }

// OpenAL copies the samples, so the vector may go afterwards. The size is in bytes: 11025 stereo
// frames are 22050 samples or 44100 bytes.
static void fill(ALuint buffer, const soundFile& f, const std::vector<std::int16_t>& samples) {
    alBufferData(buffer, formatOf(f), samples.data(), static_cast<ALsizei>(samples.size() * sizeof samples[0]), f.rate);
}

/// A wave that begins or ends on its crest clicks. The device glides from one volume to another, so loops begin in silence,
/// and whatever is paused or cut falls silent first.
constexpr double fadeTime = 0.05;

std::unique_ptr<soundChannel> soundChannel::open(shared<soundFile> f, double startSeconds, bool loop) {
    if (!device || !tryPrepareSamples(f)) return nullptr;
    std::unique_ptr<soundChannel> c(new soundChannel);
    // Clears any older error, so that the check below speaks of `alGenSources` alone.
    alGetError();
    alGenSources(1, &c->source_);
    // Source 0 tells the destructor that there is nothing to release.
    if (alGetError() != AL_NO_ERROR) return c->source_ = 0, nullptr;
    c->file_ = f;
    if (loop) c->audibleFrom_ = gameTime().realTime + fadeTime;
    if (f->isStreamed()) {
        alGenBuffers(bufferCount, c->buffers_);
        c->freeBuffers_.assign(c->buffers_, c->buffers_ + bufferCount);
        c->reader_ = std::make_unique<soundReader>(*f, startSeconds);
        // One piece is enough to start with; each `update` adds another until all 8 are queued,
        // two seconds ahead at pitch 1.
        c->queueNextBuffer(loop);
    } else {
        // The first channel hands the samples to the device; later ones of the same file share
        // that buffer.
        if (!f->deviceBuffer) {
            alGenBuffers(1, &f->deviceBuffer);
            fill(f->deviceBuffer, *f, f->samples);
            f->samples = {};
        }
        alSourcei(c->source_, AL_BUFFER, static_cast<ALint>(f->deviceBuffer));
        if (startSeconds > 0) alSourcef(c->source_, AL_SEC_OFFSET, static_cast<ALfloat>(startSeconds));
    }
    // passing by does not jump from ear to ear
    if (alIsExtensionPresent("AL_EXT_SOURCE_RADIUS")) alSourcef(c->source_, AL_SOURCE_RADIUS, 0.5f);
    return c;
}

soundChannel::~soundChannel() {
    if (!source_) return;
    alSourceStop(source_);
    // OpenAL refuses to delete a buffer that is still attached to a source.
    alSourcei(source_, AL_BUFFER, 0);
    alDeleteSources(1, &source_);
    // Only a long sound owns its buffers. That of a short one belongs to the `soundFile`, and
    // other channels may be playing it.
    if (reader_) alDeleteBuffers(bufferCount, buffers_);
}

/// Hands over the next piece of a long sound: one a call, so that no frame has much to decode.
void soundChannel::queueNextBuffer(bool loop) {
    ALint processedCount = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &processedCount);
    for (ALuint playedBuffer; processedCount > 0; --processedCount)
        alSourceUnqueueBuffers(source_, 1, &playedBuffer), freeBuffers_.push_back(playedBuffer);
    if (isReadToEnd_ || freeBuffers_.empty()) return;
    std::vector<std::int16_t> samples;
    reader_->read(samples, file_->rate / 4, loop);
    // Nothing read means the end; from then on `update` no longer takes an empty queue for a
    // starved one.
    isReadToEnd_ = samples.empty();
    if (isReadToEnd_) return;
    fill(freeBuffers_.back(), *file_, samples);
    alSourceQueueBuffers(source_, 1, &freeBuffers_.back());
    freeBuffers_.pop_back();
}

void soundChannel::fadeOut() {
    // `update` calls this every frame at pitch 0, and `min` keeps the first deadline: begun at
    // 10.00 it stays 10.05, though called again at 10.02.
    audibleUntil_ = std::min(audibleUntil_, gameTime().realTime + fadeTime);
    // For a loop `isEnding` is false, and the channel would be dropped before its fade is over.
    loops_ = false;
    alSourcef(source_, AL_GAIN, 0);
}

void soundChannel::update(const parameters& wanted) {
    expects(std::isfinite(wanted.gain + wanted.pitch) && isFinite(wanted.position), "the sound device gets numbers: it ignores all else");
    const double now = gameTime().realTime;
    loops_ = wanted.loop || (loops_ && reader_);  // what was read ahead goes on beyond the end
    // `AL_LOOPING` would repeat the queued pieces, so a long sound loops in its reader instead.
    if (reader_) queueNextBuffer(wanted.loop);
    else alSourcei(source_, AL_LOOPING, wanted.loop);
    if (wanted.pitch > 0) {
        // Revokes a fade that has begun.
        audibleUntil_ = INFINITY;
        alSourcef(source_, AL_GAIN, now < audibleFrom_ ? 0 : wanted.gain);
        alSourcef(source_, AL_PITCH, wanted.pitch);
    } else fadeOut();
    alSourcei(source_, AL_SOURCE_RELATIVE, !wanted.spatial);
    alSourcei(source_, AL_SOURCE_SPATIALIZE_SOFT, wanted.spatial ? AL_TRUE : AL_AUTO_SOFT);
    if (wanted.spatial) alSource3f(source_, AL_POSITION, wanted.position.x, wanted.position.y, -wanted.position.z);
    else alSource3f(source_, AL_POSITION, 0, 0, 0);
    ALint state = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    // A queue that runs dry stops the source although there is more to read, so it has to be
    // played again.
    const bool isStarved = state == AL_STOPPED && reader_ && !isReadToEnd_;
    if (wanted.pitch <= 0) {
        // Pauses only once the fade has run; before that the wave would be cut while still
        // audible.
        if (state == AL_PLAYING && now >= audibleUntil_) alSourcePause(source_);
    } else if (!hasStarted_ || state == AL_PAUSED || isStarved) alSourcePlay(source_);
    // Keeps a short sound that came to its end from starting over: it has started, is not paused
    // and has no reader.
    hasStarted_ |= wanted.pitch > 0;
}

bool soundChannel::isEnding() const {
    ALint state = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING && !loops_ && gameTime().realTime < audibleUntil_;
}
