#include "platform/audio/inside/soundFile.h"
#include <condition_variable>
#include <deque>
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
    void add(std::shared_ptr<soundFile> f) {
        const std::lock_guard lock(guard_);
        waiting_.push_back(std::move(f));
        wake_.notify_one();
    }

private:
    void work(std::stop_token stop) {
        for (;;) {
            std::unique_lock lock(guard_);
            wake_.wait(lock, stop, [this] { return !waiting_.empty(); });
            if (stop.stop_requested()) return;
            const auto f = std::move(waiting_.front());
            waiting_.pop_front();
            lock.unlock();
            soundReader(*f, 0).read(f->samples, f->frames, false);
            f->ready.store(true, std::memory_order_release);
        }
    }
    std::mutex guard_;
    std::condition_variable_any wake_;
    std::deque<std::shared_ptr<soundFile>> waiting_;
    std::jthread thread_{[this](std::stop_token s) { work(s); }};  // last: it uses the others
};

}

std::shared_ptr<soundFile> openSoundFile(const std::string& path) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) return nullptr;
    sf_close(file);
    const bool hasRate = info.samplerate > 0 && info.samplerate <= 384'000, hasChannels = info.channels == 1 || info.channels == 2;
    if (info.frames <= 0 || !hasRate || !hasChannels) return nullptr;
    auto f = std::make_shared<soundFile>();
    f->path = path;
    f->rate = info.samplerate;
    f->channels = info.channels;
    f->frames = info.frames;
    f->decodes = f->ready = f->isLong();
    return f;
}
bool decode(const std::shared_ptr<soundFile>& f) {
    static decoder background;
    if (!std::exchange(f->decodes, true)) background.add(f);
    return f->ready.load(std::memory_order_acquire);
}

soundReader::soundReader(const soundFile& f, double start) : channels_(f.channels) {
    SF_INFO info{};
    file_ = sf_open(f.path.c_str(), SFM_READ, &info);
    if (file_ && info.channels != channels_) sf_close(file_), file_ = nullptr;  // exchanged meanwhile
    std::int16_t first[2];                     // looking for a place in a file without any sound crashes inside the library
    if (file_ && sf_readf_short(file_, first, 1) != 1) sf_close(file_), file_ = nullptr;
    if (file_) sf_seek(file_, static_cast<sf_count_t>(start * f.rate), SEEK_SET);
}
soundReader::~soundReader() { if (file_) sf_close(file_); }

void soundReader::read(std::vector<std::int16_t>& into, std::int64_t frames, bool loop) {
    into.resize(frames * channels_);
    std::int64_t got = 0;
    for (int rounds = 0; file_ && got < frames; ++rounds) {
        const sf_count_t n = sf_readf_short(file_, into.data() + got * channels_, frames - got);
        got += std::max<sf_count_t>(n, 0);
        if (got >= frames || !loop || (n <= 0 && rounds)) break;
        sf_seek(file_, 0, SEEK_SET);
    }
    into.resize(got * channels_);
}
