#pragma once
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>

inline void nothingToTidy() {}

/// Times our way and a yardstick in turns, since machines differ and are noisy, and reports their ratio beside its goal.
/// What `tidy` does after each turn, and `between` after ours, is not timed.
template <class Ours, class Baseline, class Tidy = void (*)(), class Between = void (*)()>
void compare(benchmark::State& state, double goal, Ours&& ours, Baseline&& baseline, Tidy&& tidy = nothingToTidy,
        Between&& between = nothingToTidy) {
    const auto timed = [](auto&& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    double own = 0, other = 0;
    for (auto _ : state) {
        const double t = timed(ours);
        own += t;
        between();
        other += timed(baseline);
        state.SetIterationTime(t);
        tidy();
    }
    state.counters["ratio"] = own / other;
    char text[80];
    std::snprintf(text, sizeof text, "ours / yardstick = %.2f (goal %.1f)%s", own / other, goal, own / other > goal ? " MISSED" : "");
    state.SetLabel(text);
}
