#pragma once
#include "platform/scene/ref.h"
#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

/// What a clip knows of its file. Only the samples are written by another thread, before `isReadyToPlay` is set.
struct soundFile {
    std::string path;
    int rate = 0, channels = 0;
    std::int64_t frames = 0;  ///< Samples of each channel.

    double seconds() const { return static_cast<double>(frames) / rate; }

    bool isStreamed() const { return seconds() > 10; }  ///< Read while it plays, never held whole.

    bool isDecodeRequested = false;  ///< Somebody has asked for the samples.
    std::atomic<bool> isReadyToPlay{false};
    std::vector<std::int16_t> samples;
    unsigned deviceBuffer = 0;  ///< The device's copy, once somebody has played it.
};

/// Reads the header; empty when the file is no sound that can be played.
shared<soundFile> probeSoundFile(const std::string& path);
/// Begins to decode a short one in the background, once. True when it can be played.
bool tryPrepareSamples(const shared<soundFile>&);

/// The samples of a file, piece by piece.
class soundReader {
public:
    soundReader(const soundFile&, double startSeconds);
    ~soundReader();
    soundReader(const soundReader&) = delete;
    /// Up to so many frames; fewer only at the end. Looped, it goes on from the beginning.
    void read(std::vector<std::int16_t>& into, std::int64_t frames, bool loop);

private:
    struct sf_private_tag* file_;
    int channels_;
};
