#include "benchmarks/player.h"
#include "benchmarks/silentCard.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/scene/loading.h"
#include "platform/time/counters.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>
#include <cstdio>
#include <filesystem>

/// `benchmarks/instructions` counts what happens in here.
[[gnu::noinline]] static void countedFrames(scriptedInput& hands, int count) { while (count--) frame(hands); }

/// What a frame of each scene takes, as far as the card has no part in it: most of it counted, so that it is the same on
/// every machine. A frame that takes twice as long as others is felt as a hitch.
static void scene(benchmark::State& state, const std::string& name) {
    for (auto _ : state) {
        world().clear(true);
        setScreenSize(1280, 720);
        openWindow("benchmark", true);
        showPicture(true);
        const silentCard card;
        loadScene(sceneNamed(name));
        scriptedInput hands;
        for (int i = 0; i < 100; ++i) frame(hands);
        constexpr int told = 200, timed = 1800;
        countedFrames(hands, told);

        std::vector<double> times;
        std::vector<long> taken;
        double calls = 0;
        for (int i = 0; i < timed; ++i) {
            const long before = allocations();
            const double start = milliseconds(CLOCK_THREAD_CPUTIME_ID);
            frame(hands);
            times.push_back(milliseconds(CLOCK_THREAD_CPUTIME_ID) - start);
            taken.push_back(allocations() - before);
            calls += measured("Draw Calls Count");
        }
        long sum = 0;
        for (const long n : taken) sum += n;
        std::sort(times.begin(), times.end());
        std::sort(taken.begin(), taken.end());
        const double usual = times[timed / 2], longest = times.back();
        char text[200];
        std::snprintf(text, sizeof text, "%.0f draw calls, %.1f allocations, in most frames %ld (goal 0)%s; %.2f ms, longest %.1f times that (goal 2)%s", calls / timed,
            static_cast<double>(sum) / timed, taken[timed / 2], taken[timed / 2] ? " MISSED" : "", usual, longest / usual, longest > 2 * usual ? " MISSED" : "");
        state.SetLabel(text);
        world().clear(true);
        showPicture(false);
    }
}
static const bool areListed = [] {
    std::vector<std::string> names;
    for (const auto& f : std::filesystem::directory_iterator("data/scenes")) names.push_back(f.path().stem());
    std::sort(names.begin(), names.end());
    for (const std::string& name : names) benchmark::RegisterBenchmark(("scene/" + name).c_str(), scene, name)->Iterations(1)->Unit(benchmark::kSecond);
    return true;
}();
