#include "platform/time/counters.h"
#include "platform/scene/installed.h"
#include <chrono>
#include <fstream>
#include <unistd.h>

static const std::vector<counter> known{
    {"Memory", "System Used Memory", "Bytes"}, {"Internal", "Main Thread", "TimeNanoseconds"},
    {"Render", "Draw Calls Count", "Count"}, {"Render", "Total Batches Count", "Count"}, {"Render", "Triangles Count", "Count"}, {"Render", "Vertices Count", "Count"}};
const std::vector<counter>& counters() { return known; }

/// How long a frame's work took, and what it drew.
class frameMeter : public frameSystem {
public:
    static frameMeter& get() { return installed<frameMeter>(); }
    void readInput() override { begun_ = std::chrono::steady_clock::now(); }
    void frameEnded() override {
        took = static_cast<double>(std::chrono::nanoseconds(std::chrono::steady_clock::now() - begun_).count());
        last = std::exchange(now, {});
    }
    double took = 0;
    std::array<double, 3> now{}, last{};

private:
    std::chrono::steady_clock::time_point begun_ = std::chrono::steady_clock::now();
};
void count(counted what, double amount) { frameMeter::get().now[static_cast<std::size_t>(what)] += amount; }

static double usedMemory() {
    std::ifstream pages("/proc/self/statm");  // there is none on every system: 0
    double all = 0, resident = 0;
    pages >> all >> resident;
    return resident * static_cast<double>(sysconf(_SC_PAGESIZE));
}
double measured(std::string_view name) {
    const frameMeter& m = frameMeter::get();
    if (name == "System Used Memory") return usedMemory();
    if (name == "Main Thread") return m.took;
    if (name == "Draw Calls Count" || name == "Total Batches Count") return m.last[0];
    if (name == "Triangles Count") return m.last[1];
    if (name == "Vertices Count") return m.last[2];
    return 0;
}

void counterRecorder::begin(std::string_view name, int capacity) {
    *this = {};
    name_ = name;
    capacity_ = capacity;
}
void counterRecorder::look() {
    if (capacity_ < 1) return;
    if (static_cast<int>(samples_.size()) == capacity_) samples_.erase(samples_.begin());
    samples_.push_back(measured(name_));
}
