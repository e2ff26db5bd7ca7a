/*
 * Finds out what a sound file holds and gets its samples in one of two ways. `probeSoundFile`
 * reads only the header and decides by length. Short files go through `tryPrepareSamples` to a
 * single background thread, which decodes them whole and then sets `isReadyToPlay`; long ones
 * count as ready at once and are read piece by piece through a `soundReader`.
 */
#include "platform/audio/inside/soundFile.h"
#include <condition_variable>
#include <cstring>
#include <deque>
#include <fstream>
#include <mutex>
#include <sndfile.h>
#include <thread>

namespace {

/// One thread decodes the short sounds in the order in which they were asked for.
class decoder {
public:
    ~decoder() {
        thread_.request_stop();
        wake_.notify_all();
    }

    void add(shared<soundFile> f) {
        const std::lock_guard lock(mutex_);
        waiting_.push_back(std::move(f));
        wake_.notify_one();
    }

private:
    void work(std::stop_token stop) {
        for (;;) {
            std::unique_lock lock(mutex_);
            wake_.wait(lock, stop, [this] { return !waiting_.empty(); });
            // Files still waiting at the end of the program are dropped.
            if (stop.stop_requested()) return;
            const auto f = std::move(waiting_.front());
            waiting_.pop_front();
            // Decoding happens outside the lock, so `add` never waits for a whole file.
            lock.unlock();
            soundReader(*f, 0).read(f->samples, f->frames, false);
            // Set even when nothing could be read, or the sound would stay unready for ever. The
            // release pairs with the acquire in `tryPrepareSamples`: who sees the flag also sees
            // the samples.
            f->isReadyToPlay.store(true, std::memory_order_release);
        }
    }

    std::mutex mutex_;
    std::condition_variable_any wake_;
    std::deque<shared<soundFile>> waiting_;
    // Destroyed first, it joins the thread while the mutex and the queue still exist.
    std::jthread thread_{[this](std::stop_token s) { work(s); }};  // last: it uses the others
};

/// The first and the last page of a Vorbis file tell its size, without a decoder.
bool readVorbisInfo(const std::string& path, SF_INFO& info) {
    std::ifstream in(path, std::ios::binary | std::ios::ate);
    const std::streamoff size = in.tellg(), longestPage = 65'307;
    std::string first(44, 0), last(std::clamp<std::streamoff>(size, 0, longestPage), 0);
    if (!in.seekg(0).read(first.data(), 44) || !first.starts_with("OggS") || first.compare(28, 7, "\1vorbis") != 0) return false;
    // The last page lies wholly within the last 65307 bytes, the longest an Ogg page can be. Its
    // granule position, 8 bytes at offset 6, is the number of frames up to the end.
    if (!in.seekg(-static_cast<std::streamoff>(last.size()), std::ios::end).read(last.data(), static_cast<std::streamsize>(last.size())))
        return false;
    const std::size_t page = last.rfind("OggS");
    if (page == last.npos || page + 14 > last.size()) return false;
    std::int64_t frames;
    std::memcpy(&frames, &last[page + 6], sizeof frames);
    std::memcpy(&info.samplerate, &first[40], sizeof info.samplerate);
    info.channels = first[39];
    info.frames = frames;
    return frames > 0;
}

bool readHeader(const std::string& path, SF_INFO& info) {
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    return file && sf_close(file) == 0;
}

}

shared<soundFile> probeSoundFile(const std::string& path) {
    SF_INFO info{};
    if (!readVorbisInfo(path, info) && !readHeader(path, info)) return nullptr;
    const bool hasValidRate = info.samplerate > 0 && info.samplerate <= 384'000,
               hasValidChannels = info.channels == 1 || info.channels == 2;
    // Frames and rate above zero keep `seconds()` from dividing by zero, and lengths above zero.
    if (info.frames <= 0 || !hasValidRate || !hasValidChannels) return nullptr;
    auto f = std::make_shared<soundFile>();
    f->path = path;
    f->rate = info.samplerate;
    f->channels = info.channels;
    f->frames = info.frames;
    // A long file counts as already requested, so it never reaches the decoder.
    f->isDecodeRequested = f->isReadyToPlay = f->isStreamed();
    return f;
}

bool tryPrepareSamples(const shared<soundFile>& f) {
    static decoder background;
    // Only the first call for a file queues it. The mark is a plain bool, so all calls must come
    // from one thread.
    if (!std::exchange(f->isDecodeRequested, true)) background.add(f);
    return f->isReadyToPlay.load(std::memory_order_acquire);
}

soundReader::soundReader(const soundFile& f, double startSeconds) : channels_(f.channels) {
    SF_INFO info{};
    file_ = sf_open(f.path.c_str(), SFM_READ, &info);
    // `read` sizes its buffer by `channels_`; a file with more channels would write past its end.
    if (file_ && info.channels != channels_) sf_close(file_), file_ = nullptr;  // exchanged meanwhile
    std::int16_t first[2];  // looking for a place in a file without any sound crashes inside the library
    if (file_ && sf_readf_short(file_, first, 1) != 1) sf_close(file_), file_ = nullptr;
    if (file_) sf_seek(file_, static_cast<sf_count_t>(startSeconds * f.rate), SEEK_SET);
}

soundReader::~soundReader() {
    if (file_) sf_close(file_);
}

void soundReader::read(std::vector<std::int16_t>& into, std::int64_t frames, bool loop) {
    into.resize(frames * channels_);
    std::int64_t framesRead = 0;
    for (int rounds = 0; file_ && framesRead < frames; ++rounds) {
        const sf_count_t n = sf_readf_short(file_, into.data() + framesRead * channels_, frames - framesRead);
        framesRead += std::max<sf_count_t>(n, 0);
        // The first round may start right at the end and read nothing, so it may rewind; a second
        // empty round stops, or an unreadable file would loop for ever.
        if (framesRead >= frames || !loop || (n <= 0 && rounds)) break;
        // With 4000 frames left of 11025 wanted, the next round takes 7025 from the beginning.
        sf_seek(file_, 0, SEEK_SET);
    }
    into.resize(framesRead * channels_);
}
