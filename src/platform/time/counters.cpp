#include "platform/time/counters.h"
#include "platform/scene/ensureInstalled.h"
#include <chrono>
#include <fstream>
#include <unistd.h>

static const std::vector<counterInfo> availableCounters{{"Memory", "System Used Memory", "Bytes"},
        {"Internal", "Main Thread", "TimeNanoseconds"}, {"Render", "Draw Calls Count", "Count"}, {"Render", "Total Batches Count", "Count"},
        {"Render", "Triangles Count", "Count"}, {"Render", "Vertices Count", "Count"}};

const std::vector<counterInfo>& counters() { return availableCounters; }

/// How long a frame's work took, and what it drew.
class frameMeter : public frameSystem {
public:
    static frameMeter& get() { return ensureInstalled<frameMeter>(); }

    void startFrame() override { frameStart_ = std::chrono::steady_clock::now(); }

    void frameEnded() override {
        workNanoseconds = static_cast<double>(std::chrono::nanoseconds(std::chrono::steady_clock::now() - frameStart_).count());
        previousCounts = std::exchange(currentCounts, {});
    }

    double workNanoseconds = 0;
    std::array<double, 3> currentCounts{}, previousCounts{};

private:
    std::chrono::steady_clock::time_point frameStart_ = std::chrono::steady_clock::now();
};

void addToCounter(drawCounter what, double amount) { frameMeter::get().currentCounts[static_cast<std::size_t>(what)] += amount; }

static double usedMemory() {
    std::ifstream pages("/proc/self/statm");  // not every system has it: 0
    double all = 0, resident = 0;
    pages >> all >> resident;
    return resident * static_cast<double>(sysconf(_SC_PAGESIZE));
}

double counterValue(std::string_view name) {
    const frameMeter& m = frameMeter::get();
    if (name == "System Used Memory") return usedMemory();
    if (name == "Main Thread") return m.workNanoseconds;
    if (name == "Draw Calls Count" || name == "Total Batches Count") return m.previousCounts[0];
    if (name == "Triangles Count") return m.previousCounts[1];
    if (name == "Vertices Count") return m.previousCounts[2];
    return 0;
}

void counterRecorder::start(std::string_view name, int capacity) {
    *this = {};
    name_ = name;
    capacity_ = capacity;
}

void counterRecorder::sample() {
    if (capacity_ < 1) return;
    if (static_cast<int>(samples_.size()) == capacity_) samples_.erase(samples_.begin());
    samples_.push_back(counterValue(name_));
}
