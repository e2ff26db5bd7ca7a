#include "benchmarks/compare.h"
#include "character/ik/handsOnSurfaceIKSystem.h"
#include "core/behaviours/fieldOfViewMeshSystem.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

struct opened : component {
    static void runStep(component& c) { (c.*&opened::step)(); }

    static void runLate(component& c) { (c.*&opened::lateFrame)(); }
};

/// A hundred characters, each with a wall before it.
static void characters(const std::string& more) {
    world().clear(true);
    for (int i = 0; i < 100; ++i) {
        const vector3 place{5 * static_cast<float>(i % 10), 0, 5 * static_cast<float>(i / 10)};
        buildFromText(
                R"([ { "localScale": [3, 4, 0.2], "boxCollider": {} }, { "localScale": [5, 1, 5], "boxCollider": {} }, { "template": "characterBody", "playerController": { "usedByAI": true } )"
                + more + " } ]");
        const auto& roots = world().roots();
        roots[roots.size() - 3]->setPosition(place + vector3{0, 2, 0.5f});
        roots[roots.size() - 2]->setPosition(place + vector3{0, -0.5f, 0});
        roots.back()->setPosition(place);
    }
    for (int i = 0; i < 100; ++i) world().runFrame(0.02f);
}

/// Hands that feel for walls and rest on them, beside their bare rays.
static void handsOnWalls(benchmark::State& state) {
    characters("");
    std::vector<ref<handsOnSurfaceIKSystem>> all;
    for (const transform* t : world().roots())
        if (const auto h = t->object().get<handsOnSurfaceIKSystem>()) all.push_back(h);
    int found = 0;
    compare(
            state, 1.5,
            [&] {
                for (const auto& h : all) opened::runStep(*h);
            },
            [&] {
                found = 0;
                for (const auto& h : all)
                    for (const auto& hand : h->handsToSurfaceInfoList)
                        for (const auto& ray : hand->raycastTransformList) {
                            rayHit hit;
                            found += findSolid(ray->raycastTransform->position(), ray->raycastTransform->forward(), hit,
                                    ray->rayCastDistance, h->layerToAdjustHandsToSurfaces);
                        }
            });
    state.counters["found"] = found;
    int resting = 0;
    for (const auto& h : all) resting += h->currentWeightInBothHandsEqualTo(1);
    state.counters["resting"] = resting;
}

BENCHMARK(handsOnWalls)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Fans on the ground that show what a hundred characters see, beside their bare rays.
static void fansOfView(benchmark::State& state) {
    characters(
            R"(, "children": [ { "name": "sight", "localPosition": [0, 1, 0], "meshRenderer": {}, "fieldOfViewMeshSystem": { "fieldOfViewActive": true, "viewRadius": 6, "viewAngle": 90,
        "meshResolution": 0.3, "edgeResolveIterations": 4, "edgeDstThreshold": 0.5, "obstacleMask": ["Default"], "useObstacleRaycast": true } } ])");
    std::vector<ref<fieldOfViewMeshSystem>> all;
    for (const transform* t : world().roots())
        if (const auto f = t->object().getBelow<fieldOfViewMeshSystem>()) all.push_back(f);
    compare(
            state, 1.5,
            [&] {
                for (const auto& f : all) opened::runLate(*f);
            },
            [&] {
                for (const auto& f : all) {
                    const vector3 from = f->object().transform.position();
                    const auto& points = f->viewPoints;
                    for (std::size_t i = 0; i + static_cast<std::size_t>(f->stepCount) + 1 < 2 * points.size();
                            ++i) {  // an edge gives two points for four rays
                        rayHit hit;
                        benchmark::DoNotOptimize(findSolid(from, points[i % points.size()] - from, hit, f->viewRadius, f->obstacleMask));
                    }
                }
            });
    state.counters["fans"] = static_cast<double>(all.size());
}

BENCHMARK(fansOfView)->UseManualTime()->Unit(benchmark::kMicrosecond);
