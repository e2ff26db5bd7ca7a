#include "benchmarks/player.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMeshMoveInfo.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>
#include <numeric>
#include <random>

/// So many characters in a yard of 80 m: three sides that fight and never fall, or bodies without a thought that walk in rounds.
static std::vector<ref<playerController>> crowd(int count, bool fighting) {
    world().clear(true);
    {
        const scene::callbackDeferral complete;
        buildFromText(
                R"([ { "name": "yard", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [80, 1, 80] } }, { "template": "managers/factions" } ])");
        const char *kinds[] = {"npc/withRifle", "npc/withFists", "npc/withSword"}, *sides[] = {"Guards", "Raiders", "Friends"};
        const int inRow = toInt(std::ceil(std::sqrt(static_cast<float>(count))));
        for (int i = 0; i < count; ++i) {
            buildFromText(fighting ? "{ \"template\": \"" + std::string(kinds[i / 3 % 3]) + "\" }"
                                   : R"({ "template": "characterBody", "playerController": { "usedByAI": true } })");
            const auto root = world().roots().back();
            root->setPosition({70 * (static_cast<float>(i % inRow) / static_cast<float>(inRow) - 0.5f), 0.1f,
                    70 * (static_cast<float>(i / inRow) / static_cast<float>(inRow) - 0.5f)});
            root->setRotation(rotation::fromEuler(0, 137 * static_cast<float>(i), 0));
            if (const auto side = root->object().getBelow<characterFactionManager>(true)) side->factionName = sides[i % 3];
            root->object().getBelow<animator>(true)->posedUnseen = true;
            if (const auto life = root->object().getBelow<health>(true)) life->invincible = true;
        }
    }
    return world().all<playerController>();
}

/// Milliseconds for each frame, once they are in the thick of it: those
/// of the quietest half second, in which everybody has had all his turns.
static double frameOf(int count, bool fighting, int& busy) {
    const auto all = crowd(count, fighting);
    constexpr int warmUp = 180, half = 30;
    double sum = 0, least = std::numeric_limits<double>::max();
    for (int frame = 0; frame < warmUp + 6 * half; ++frame) {
        if (!fighting)
            for (std::size_t i = 0; i < all.size(); ++i) {
                const auto info = std::make_shared<AINavMeshMoveInfo>();
                info->moveInput = rotation::fromEuler(0, 60 * now() + 17 * static_cast<float>(i), 0) * vector3::forward;
                all[i]->Move(info);
            }
        const double start = milliseconds(CLOCK_THREAD_CPUTIME_ID);
        world().runFrame(1 / 60.f);
        if (frame < warmUp) continue;
        sum += milliseconds(CLOCK_THREAD_CPUTIME_ID) - start;
        if ((frame + 1 - warmUp) % half == 0) least = std::min(least, std::exchange(sum, 0));
    }
    busy = 0;
    for (const auto& brain : world().all<findObjectivesSystem>()) busy += brain->isOnSpotted();
    return least / half;
}

/// What eyes, ways and blows add to walking. In instructions that is two thirds of it, for poses, queries, steering and contacts, but
/// it misses a cache of 1 MB 1.2 times as often: 1.2 to 1.6 times the time, by how much the machine does besides. With twice
/// as many, both double in instructions and more than triple in time, so what is added is told beside what walking grows by;
/// it has no goal, for memory decides it: 0.9 to 2.9 on one machine.
static void guards(benchmark::State& state) {
    for (auto _ : state) {
        int none, some, many;
        constexpr double never = std::numeric_limits<double>::max();
        double walkers = never, hundred = never, twice = never, twoHundred = never;
        for (int round = 0; round < 4; ++round) {  // machines are noisy, and what is told are differences
            walkers = std::min(walkers, frameOf(100, false, none)), hundred = std::min(hundred, frameOf(100, true, some));
            twice = std::min(twice, frameOf(200, false, none)), twoHundred = std::min(twoHundred, frameOf(200, true, many));
        }
        const double added = hundred - walkers, growth = (twoHundred - twice) / added / (twice / walkers);
        char text[240];
        std::snprintf(text, sizeof text,
                "100: %.1f ms (goal 16.7), %.1f of it walking; 200: %.1f, %.1f; added / walking = %.2f (goal 1.7), grown %.2f times as much as walking with twice as many%s; fighting %d, %d",
                hundred, walkers, twoHundred, twice, added / walkers, growth, hundred > 16.7 || added > 1.7 * walkers ? " MISSED" : "",
                some, many);
        state.SetLabel(text);
    }
}

BENCHMARK(guards)->Iterations(1)->Unit(benchmark::kSecond);

/// Nanoseconds to read one cache line after another, in no order, of as much memory as so many walkers touch in a frame.
static double lineOf(int walkers) {
    struct alignas(64) line {
        const line* next;
    };

    constexpr std::size_t each = 560;  // counted with callgrind's cache simulation
    std::vector<line> all(each * static_cast<std::size_t>(walkers));
    std::vector<std::size_t> order(all.size());
    std::iota(order.begin(), order.end(), 0);
    std::shuffle(order.begin(), order.end(), std::mt19937(1));
    for (std::size_t i = 0; i < order.size(); ++i) all[order[i]].next = &all[order[(i + 1) % order.size()]];
    const line* at = all.data();
    double least = std::numeric_limits<double>::max();
    for (int round = 0; round < 5; ++round) {
        const auto start = std::chrono::steady_clock::now();
        for (std::size_t i = 0; i < all.size(); ++i) at = at->next;
        benchmark::DoNotOptimize(at);
        least = std::min(least, std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count());
    }
    return least / static_cast<double>(all.size());
}

/// Eight times as many who walk: each may cost a little more, since the caches hold less of each. How much more depends
/// on the machine, so bare memory of that size is told beside it.
static void crowds(benchmark::State& state) {
    for (auto _ : state) {
        int none;
        double few = std::numeric_limits<double>::max(), many = few;
        for (int round = 0; round < 3; ++round)
            few = std::min(few, frameOf(100, false, none)), many = std::min(many, frameOf(800, false, none));
        char text[200];
        std::snprintf(text, sizeof text,
                "100 walkers: %.2f ms, 800: %.2f; ratio = %.1f; to read a bare cache line of theirs takes %.0f and %.0f ns", few, many,
                many / few, lineOf(100), lineOf(800));
        state.SetLabel(text);
    }
}

BENCHMARK(crowds)->Iterations(1)->Unit(benchmark::kSecond);
