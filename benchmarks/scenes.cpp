#include "benchmarks/player.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/scene/loading.h"
#include "platform/time/counters.h"
#include "tests/support/allocations.h"
#include "tests/support/silentCard.h"
#include <benchmark/benchmark.h>
#include <cstdio>
#include <filesystem>

/// `benchmarks/instructions` counts what happens in here.
[[gnu::noinline]] static void countedFrames(scriptedInput& hands) {
    for (int i = 0; i < 200; ++i) frame(hands);
}

/// Each time in the same way: hands, steps of the physics and chance repeat.
static void begin(const std::string& name, scriptedInput& hands) {
    world().clear(true);
    while (gameTime().frame % 120) world().runFrame(1 / 60.f);
    seedRandom(1);
    loadScene(findOrListScene(name));
    for (int i = 0; i < 40; ++i) frame(hands);  // by then what fell has come to rest
}

/// What a frame of each scene takes, as far as the card has no part in it: most of it counted, so that it is the same on
/// every machine. A frame that takes twice as long as the others is felt as a hitch.
static void scene(benchmark::State& state, const std::string& name) {
    for (auto _ : state) {
        setScreenSize(1280, 720);
        openWindow("benchmark", true);
        setDrawing(true);
        silentCard card;
        scriptedInput hands;
        begin(name, hands);
        countedFrames(hands);
        if (std::getenv("INSTRUCTIONS")) continue;  // that was all they need

        constexpr int timed = 600;
        std::vector<long> taken;
        double calls = 0, mostCalls = 0, all = 0;
        card.programs = 0;
        for (int i = 0; i < timed; ++i) {
            const long before = allocations();
            frame(hands);
            taken.push_back(allocations() - before);
            mostCalls = std::max(mostCalls, counterValue("Draw Calls Count"));
            calls += counterValue("Draw Calls Count"), all += static_cast<double>(taken.back());
        }
        const int programs = card.programs;
        std::vector<double> times(timed, 1e9);
        for (int round = 0; round < 5; ++round) {  // the least of all: what the machine did besides is no hitch of ours
            begin(name, hands);
            for (double& least : times) {
                const double start = milliseconds(CLOCK_THREAD_CPUTIME_ID);
                frame(hands);
                least = std::min(least, milliseconds(CLOCK_THREAD_CPUTIME_ID) - start);
            }
        }
        std::sort(times.begin(), times.end());
        std::sort(taken.begin(), taken.end());
        const double usual = times[timed / 2], longest = times.back();
        constexpr double unfelt = 2;  // ms: an eighth of what a frame may take; twice next to nothing is no hitch
        const double callsGoal = name.ends_with("ForTwo") ? 450 : 250;
        char text[320];
        std::snprintf(text, sizeof text,
                "%.0f draw calls, at most %.0f (goal %.0f)%s; %.1f allocations, %ld in most frames (goal 0)%s; %.2f ms, longest %.1f times that (goal 2, or under 2 ms)%s; %d shaders made while playing (goal 0)%s",
                calls / timed, mostCalls, callsGoal, mostCalls > callsGoal ? " MISSED" : "", all / timed, taken[timed / 2],
                taken[timed / 2] ? " MISSED" : "", usual, longest / usual, longest > std::max(2 * usual, unfelt) ? " MISSED" : "", programs,
                programs ? " MISSED" : "");
        state.SetLabel(text);
        world().clear(true);
        setDrawing(false);
    }
}

static const bool areListed = [] {
    std::vector<std::string> names;
    for (const auto& f : std::filesystem::directory_iterator("data/scenes")) names.push_back(f.path().stem());
    std::sort(names.begin(), names.end());
    for (const std::string& name : names)
        benchmark::RegisterBenchmark(("scene/" + name).c_str(), scene, name)->Iterations(1)->Unit(benchmark::kSecond);
    return true;
}();
