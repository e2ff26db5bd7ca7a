#pragma once
#include <string_view>
#include <vector>

// What the platform measures of itself in each frame.

struct counterInfo {
    std::string_view category, name, unit;
};

const std::vector<counterInfo>& counters();
double counterValue(std::string_view name);  ///< In the last frame; 0 for what there is not.

/// Keeps the last values of one of them. `sample` has to be called in every frame.
class counterRecorder {
public:
    void start(std::string_view name, int capacity);

    void stop() { *this = {}; }

    void sample();

    int capacity() const { return capacity_; }

    double lastValue() const { return samples_.empty() ? 0 : samples_.back(); }

    const std::vector<double>& samples() const { return samples_; }

private:
    std::string_view name_;
    int capacity_ = 0;
    std::vector<double> samples_;
};

enum class drawCounter { drawCalls, triangles, vertices };
void addToCounter(drawCounter, double amount);  ///< For who draws.
