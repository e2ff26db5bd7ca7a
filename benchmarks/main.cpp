#include "platform/log.h"
#include <benchmark/benchmark.h>
#include <cstdio>

/// The table stands alone: of what scenes say, only faults are told.
class faults : public logListener {
    void onLogLine(const logLine& line) override {
        if (line.level != severity::information) std::fprintf(stderr, "%s: %s\n", line.source.c_str(), line.text.c_str());
    }
};

int main(int argc, char** argv) {
    setConsoleLogging(false);
    const faults told;
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
