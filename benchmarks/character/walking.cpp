#include "benchmarks/compare.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "npc/movement/AINavMeshMoveInfo.h"
#include "platform/graphics/mesh.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// A hundred whole characters that walk in rounds over hills.
static std::vector<ref<playerController>> crowd() {
    world().clear(true);
    {
        const scene::callbackDeferral complete;
        meshShape hills;
        hills.submeshIndices.emplace_back();
        constexpr int side = 100;
        for (int z = 0; z <= side; ++z)
            for (int x = 0; x <= side; ++x) {
                hills.positions.push_back({static_cast<float>(x),
                        1.5f * noise(0.15f * static_cast<float>(x), 0.15f * static_cast<float>(z)), static_cast<float>(z)});
                const int i = z * (side + 1) + x;
                if (x < side && z < side)
                    hills.submeshIndices[0].insert(hills.submeshIndices[0].end(),
                            {i, i + side + 1, i + 1, i + 1, i + side + 1, i + side + 2});
            }
        const auto shape = assetNamed<mesh>("box");
        shape->setShape(hills);
        world().create("hills")->add<meshCollider>()->setMesh(shape);
    }
    std::vector<ref<playerController>> all;
    for (int i = 0; i < 100; ++i) {
        buildFromText(R"({ "template": "characterBody", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true } })");
        const auto body = world().roots().back();
        body->setPosition({10 + 8 * static_cast<float>(i % 10), 3, 10 + 8 * static_cast<float>(i / 10)});
        all.push_back(body->object().get<playerController>());
    }
    return all;
}

static void steer(const std::vector<ref<playerController>>& all) {
    for (std::size_t i = 0; i < all.size(); ++i) {
        const auto info = std::make_shared<AINavMeshMoveInfo>();
        info->moveInput = rotation::fromEuler(0, 60 * now() + 17 * static_cast<float>(i), 0) * vector3::forward;
        all[i]->Move(info);
    }
}

/// What a controller does in a physics step, beside the bare queries that it makes. Both move each character a little.
static void physicsSteps(benchmark::State& state) {
    const auto all = crowd();
    const auto walk = [&] {
        steer(all);
        world().runFrame(0.02f);
    };
    for (int i = 0; i < 100; ++i) walk();

    struct opened : playerController {
        static void run(playerController& c) { (c.*static_cast<void (playerController::*)()>(&opened::step))(); }
    };

    int stand = 0;
    for (const auto& c : all) stand += c->playerOnGround;
    const auto ask = [&] {
        for (const auto& c : all) {
            transform& t = c->object().transform;
            t.move(t.up() * 0.0001f);
            const vector3 from = t.position() + t.up(), way = c->currentMoveInput;
            rayHit hit;
            bool met = findSolid(from, -t.up(), hit, 1.3f, c->layer);  // below
            met |= findSolid(from, way, hit, 1, c->layer);             // a wall ahead
            // ground ahead, a slope, a step
            for (float far : {0.5f, 0.5f, 1.f}) met |= findSolid(from + way * far, -t.up(), hit, 1.3f, c->layer);
            benchmark::DoNotOptimize(met);
        }
    };
    // Two thirds of the instructions are queries, a sixth tells the animator. Each character's own lies in another place, so a
    // machine that does more besides takes a third longer.
    // both find the hills in the cache
    compare(
            state, 2.4,
            [&] {
                for (const auto& c : all) opened::run(*c);
            },
            ask,
            [&] {
                walk();
                ask();
            });
    state.counters["standing"] = stand;
}

BENCHMARK(physicsSteps)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Whole frames, with animation, physics and feet on the ground, beside the time that a frame may take.
static void walkers(benchmark::State& state) {
    const auto all = crowd();
    for (int i = 0; i < 100; ++i) steer(all), world().runFrame(1 / 60.f);
    double longest = 0, sum = 0;
    int frames = 0;
    for (auto _ : state) {
        steer(all);
        const auto start = std::chrono::steady_clock::now();
        world().runFrame(1 / 60.f);
        const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        state.SetIterationTime(t);
        longest = std::max(longest, t);
        sum += t;
        ++frames;
    }
    char text[80];
    std::snprintf(text, sizeof text, "%.1f ms, longest %.1f (goal 16.7)%s", 1000 * sum / frames, 1000 * longest,
            sum / frames > 1 / 60. ? " MISSED" : "");
    state.SetLabel(text);
}

BENCHMARK(walkers)->UseManualTime()->Unit(benchmark::kMillisecond);
