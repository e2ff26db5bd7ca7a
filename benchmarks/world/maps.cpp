#include "platform/platform.h"
#include "platform/scene/loading.h"
#include "world/map/mapSystem.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>

/// A yard of 120 rooms with 200 things that have icons, and one player with his map.
static void makeYard() {
    world().clear(true);
    const scene::callbackDeferral complete;
    std::string rooms, things;
    for (int i = 0; i < 120; ++i)
        rooms += std::string(i ? "," : "") + "{ \"name\": \"room\", \"template\": \"map/part\", \"localPosition\": [" + toText(i % 12 * 8)
                + ", 0, " + toText(i / 12 * 8) + "], \"localScale\": [7, 7, 1] }";
    for (int i = 0; i < 200; ++i)
        things += ", { \"name\": \"chest\", \"localPosition\": [" + toText(i % 20 * 4) + ", 0, " + toText(i / 20 * 7)
                + "], \"mapObjectInformation\": { \"typeName\": \"Chest\", \"removeComponentWhenObjectiveReached\": false } }";
    buildFromText(
            R"([ { "name": "plan", "mapCreator": { "buildingList": [ { "Name": "Yard", "isCurrentMap": true } ], "mapIconTypes": [ { "typeName": "Chest", "icon": "signs/chest" } ] },
        "children": [ { "name": "signs", "active": false, "children": [ { "name": "chest", "uiRect": {}, "uiImage": {} } ] },
          { "name": "Yard", "children": [ { "name": "Building Content", "children": [ { "name": "Ground", "children": [ )"
            + rooms + R"( ] } ] } ] } ] },
      { "template": "input/actions" }, { "name": "player", "template": "playgroundPlayer", "localPosition": [30, 0.05, 30] }, { "localPosition": [40, -0.5, 40], "boxCollider": { "size": [200, 1, 200] } })"
            + things + " ]");
}

static double frameOf() {
    double best = std::numeric_limits<double>::max(), sum = 0;
    constexpr int half = 40;
    for (int i = 0; i < 8 * half; ++i) {
        const auto start = std::chrono::steady_clock::now();
        world().runFrame(1 / 60.f);
        sum += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        if ((i + 1) % half == 0) best = std::min(best, std::exchange(sum, 0) / half);
    }
    return best;
}

/// What the map adds to a frame, small in its corner and large before the eyes.
static void maps(benchmark::State& state) {
    for (auto _ : state) {
        makeYard();
        const auto map = world().first<mapSystem>();
        const double small = frameOf();
        map->openOrCloseMap(true);
        const double large = frameOf();
        map->openOrCloseMap(false);
        map->setEnabled(false);
        const double without = frameOf();
        char text[160];
        std::snprintf(text, sizeof text, "%d icons: small %.2f ms, large %.2f (goal 0.2 each) on top of %.2f",
                static_cast<int>(map->mapObjects.size()), small - without, large - without, without);
        state.SetLabel(text);
        world().clear(true);
    }
}

BENCHMARK(maps)->Iterations(1)->Unit(benchmark::kSecond);
