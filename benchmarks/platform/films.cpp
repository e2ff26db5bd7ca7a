/*
 * Plays one looping film for 180 frames and puts the mean and worst time of a frame into the
 * benchmark's label. The scene is built from text, the film is found by name and started, and then
 * only runFrame is timed, while the rest of a frame's time is slept away.
 */
#include "platform/platform.h"
#include "platform/scene/loading.h"
#include "platform/video/videoPlayer.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>
#include <thread>

/// What a film of 640 by 360 adds to a frame. It is decoded beside the game, which waits for its frames as a player's does.
static void films(benchmark::State& state) {
    for (auto _ : state) {
        world().clear(true);
        {
            // The inner block ends the deferral before the film is looked up and played.
            const scene::callbackDeferral complete;
            buildFromText(R"({ "name": "film", "videoPlayer": { "clip": "videos/map.ogv", "loop": true } })");
        }
        const auto film = world().find("film")->get<videoPlayer>();
        film->play();
        double sum = 0, worst = 0;
        constexpr int count = 180;
        for (int i = 0; i < count; ++i) {
            const auto start = std::chrono::steady_clock::now();
            world().runFrame(1 / 60.f);
            const double spent = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
            // The first 30 frames are left out of both figures, so the mean is taken over 180 - 30
            // = 150.
            if (i >= 30) sum += spent, worst = std::max(worst, spent);
            std::this_thread::sleep_until(start + std::chrono::microseconds(16667));
        }
        char text[120];
        std::snprintf(text, sizeof text, "%s: %.2f ms a frame, at most %.2f (goal 1)",
                film->isPlaying() && film->picture() ? "plays" : "DOES NOT PLAY", sum / (count - 30), worst);
        state.SetLabel(text);
        world().clear(true);
    }
}

BENCHMARK(films)->Iterations(1)->Unit(benchmark::kSecond);
