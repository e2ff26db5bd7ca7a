#include "benchmarks/compare.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// Choosing the nearest usable one of 500 things around a character, beside their bare distances and the same rays: none when
/// nothing hides them, or one to each until the character is seen.
static void choosingDevices(benchmark::State& state) {
    world().clear(true);
    const auto rays = static_cast<std::size_t>(state.range(0)), hidden = std::max<std::size_t>(rays, 1) - 1;
    buildFromText(
            R"([ { "template": "characterBody", "playerController": { "usedByAI": true }, "usingDevicesSystem": { "ignoreCheckIfObstacleBetweenDeviceAndPlayer": false, "raycastDistance": 100 } },
                       { "localPosition": [0, 1, -1], "localScale": [4, 4, 0.1], "boxCollider": {} }, { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } } ])");
    const auto devices = world().first<usingDevicesSystem>();
    std::vector<ref<transform>> things;
    for (std::size_t i = 0; i < 500; ++i) {
        buildFromText(R"({ "template": "devices/button", "boxCollider": { "size": [100, 2, 100] } })");
        things.push_back(world().roots().back());
        things.back()->object().get<deviceStringAction>()->checkIfObstacleBetweenDeviceAndPlayer = rays > 0;
        things.back()->setPosition({0, 1, i < hidden ? -1.5f - 0.001f * static_cast<float>(i) : 2 + 0.01f * static_cast<float>(i)});
    }
    for (int i = 0; i < 10; ++i) world().runFrame(0.02f);

    const transform& own = devices->object().transform;
    const auto ask = [&] {
        float nearest = endless;
        for (const auto& t : things) nearest = std::min(nearest, distance(t->position(), own.position()));
        benchmark::DoNotOptimize(nearest);
        for (std::size_t i = 0; i < rays; ++i) {
            const vector3 from = things[i]->position(), way = own.position() + own.up() - from;
            benchmark::DoNotOptimize(castRay(from, way, length(way), devices->layer));
        }
    };
    compare(
            state, 1.5, [&] { devices->getclosestDevice(true, true); }, ask);
    if (devices->deviceList.size() != things.size() || devices->objectToUse != &things[hidden]->object())
        state.SkipWithError("another one was chosen");
}

BENCHMARK(choosingDevices)->Arg(0)->Arg(1)->Arg(11)->UseManualTime()->Unit(benchmark::kMicrosecond);
