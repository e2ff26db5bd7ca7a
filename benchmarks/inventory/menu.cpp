#include "core/playerComponentsManager.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/playerInventoryCategoriesListManager.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"
#include <benchmark/benchmark.h>
#include <chrono>

/// 500 kinds of things, and pockets with 200 full slots: the menu opens, and shows one category, each within a frame.
static void fullPockets(benchmark::State& state) {
    world().clear(true);
    buildFromText(
            R"([ { "boxCollider": { "size": [200, 1, 200] }, "localPosition": [0, -0.5, 0] }, { "template": "input/actions" }, { "template": "character", "children": [ { "name": "pockets", "inventoryManager": { "inventorySlotAmount": 200, "checkWeightLimitToPickObjects": false } } ] } ])");
    for (int i = 0; i < 10; ++i) world().runFrame(0.02f);
    const auto pockets = world().first<inventoryManager>();
    const auto filter = world().first<playerInventoryCategoriesListManager>();
    inventoryListManager& catalogue = *pockets->mainInventoryListManager;
    const auto pattern = catalogue.inventoryList.front();
    for (int i = 0; i < 500; ++i) {
        const auto kind = std::make_shared<inventoryInfo>(*pattern);
        kind->Name = "Thing " + std::to_string(i);
        kind->inventorySceneObject = world().create("model");
        kind->inventoryObjectTemplate = pattern->inventoryObjectTemplate;
        catalogue.addNewInventoryObject(i % 3, kind);
    }
    catalogue.updateSingleInventoryList();
    for (int i = 0; i < 200; ++i) pockets->tryToPickUpObjectByName("Thing " + std::to_string(i * 2), 10);
    if (!pockets->isInventoryFull()) return state.SkipWithError("not full");
    const auto timed = [](auto act) {
        const auto start = std::chrono::steady_clock::now();
        act();
        world().runFrame(1 / 60.f);
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    double opening = 0, filtering = 0;
    for (auto _ : state) {
        const double o = timed([&] { pockets->openOrCloseInventory(true); }), f = timed([&] { filter->selectInventoryCategory("Tools"); });
        opening = std::max(opening, o);
        filtering = std::max(filtering, f);
        state.SetIterationTime(o + f);
        filter->enableAllCategories();
        pockets->openOrCloseInventory(false);
        world().runFrame(1 / 60.f);
    }
    const double worst = std::max(opening, filtering) * 60;
    char text[100];
    std::snprintf(text, sizeof text, "slowest / a frame of 60 a second = %.2f (goal 1)%s", worst, worst > 1 ? " MISSED" : "");
    state.SetLabel(text);
}

BENCHMARK(fullPockets)->UseManualTime()->Unit(benchmark::kMicrosecond);
