#pragma once
#include "platform/graphics/image.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

/// Decodes a film beside the game, a few pictures ahead of whoever watches.
class videoDecoder {
public:
    explicit videoDecoder(const std::string& path) : thread_([this, path](std::stop_token stop) { decode(path, stop); }) {}

    ~videoDecoder();

    enum class states { opening, open, failed };
    states state() const;
    /// The newest picture that is due by then; false: the last one still stands.
    bool takeFrame(double time, image& into);
    bool isOver(double time) const;  ///< The last picture has had its time.

private:
    struct decodedFrame {
        double time;
        image pixels;
    };

    void decode(const std::string& path, std::stop_token);
    void pushFrame(decodedFrame, std::stop_token);
    void setState(states);
    mutable std::mutex mutex_;
    std::condition_variable_any wake_;
    std::deque<decodedFrame> frames_;
    states state_ = states::opening;
    bool isFullyRead_ = false;
    double endTime_ = 0;
    std::jthread thread_;  // last: it uses the others
};
