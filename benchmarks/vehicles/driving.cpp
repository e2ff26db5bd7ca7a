#include "input/inputActionManager.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>

using names = std::vector<std::string>;

/// So many vehicles of these kinds, far enough apart; driven, each goes round in a circle, and fires what it has.
static void fleet(int count, const names& kinds, bool driven) {
    world().clear(true);
    const scene::callbackDeferral complete;
    buildFromText(
            R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [2000, 1, 2000] } }, { "template": "input/actions" } ])");
    for (int i = 0; i < count; ++i) {
        const std::string& kind = kinds[static_cast<std::size_t>(i) % kinds.size()];
        buildFromText("{ \"template\": \"vehicles/" + kind + "\", \"localPosition\": [" + toText(static_cast<float>(i % 10) * 45)
                + ", 0.8, " + toText(static_cast<float>(i / 10) * 45)
                + "], \"children\": [ { \"name\": \"body\", \"vehicleHUDManager\": { \"usedByAI\": " + (driven ? "true" : "false")
                + ", \"infiniteFuel\": true } } ] }");
    }
}

static double frameOf(int count, const names& kinds, bool driven) {
    fleet(count, kinds, driven);
    const auto hands = world().all<inputActionManager>();
    const auto guns = world().all<vehicleWeaponSystem>();
    double best = std::numeric_limits<double>::max(), sum = 0;
    constexpr int warmUp = 240, half = 30;
    for (int frame = 0; frame < warmUp + 4 * half; ++frame) {
        if (driven)
            for (const auto& h : hands) h->overrideInputValues({0.5f, 0.6f}, 0, 0, true);
        if (driven)
            for (const auto& g : guns) g->inputShootWeapon();
        const auto start = std::chrono::steady_clock::now();
        world().runFrame(1 / 60.f);
        if (frame < warmUp) continue;
        sum += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        if ((frame + 1 - warmUp) % half == 0) best = std::min(best, std::exchange(sum, 0) / half);
    }
    return best;
}

static void vehicles(benchmark::State& state) {
    const names cars{"car"}, all{"car", "bike", "ball", "hovercraft", "board", "flyer", "plane", "turret"};
    for (auto _ : state) {
        const double none = frameOf(0, cars, false), driving = frameOf(100, cars, true), parked = frameOf(100, cars, false),
                     mixed = frameOf(50, all, true);
        char text[160];
        std::snprintf(text, sizeof text,
                "a frame of 100 driven cars: %.2f ms (goal 8), of 100 parked ones %.2f (goal 0.3), of 50 of all kinds, firing, %.2f (goal 8)%s",
                driving, parked - none, mixed, driving > 8 || parked - none > 0.3 || mixed > 8 ? " MISSED" : "");
        state.SetLabel(text);
    }
}

BENCHMARK(vehicles)->Iterations(1)->Unit(benchmark::kSecond);
