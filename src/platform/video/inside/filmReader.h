#pragma once
#include "platform/graphics/image.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

/// Decodes a film beside the game, a few pictures ahead of whoever watches.
class filmReader {
public:
    explicit filmReader(const std::string& path) : thread_([this, path](std::stop_token stop) { work(path, stop); }) {}
    ~filmReader();

    enum class states { opening, open, damaged };
    states state() const;
    /// The newest picture that is due by then; false: the last one still stands.
    bool take(double time, image& into);
    bool isOver(double time) const;            ///< The last picture has had its time.

private:
    struct picture { double at; image its; };
    void work(const std::string& path, std::stop_token);
    void put(picture, std::stop_token);
    void set(states);
    mutable std::mutex guard_;
    std::condition_variable_any wake_;
    std::deque<picture> ahead_;
    states state_ = states::opening;
    bool allRead_ = false;
    double end_ = 0;
    std::jthread thread_;                      // last: it uses the others
};
