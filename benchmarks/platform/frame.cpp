/*
 * Times three things that a game pays for frame after frame: callbacks of components, routines
 * that wait, and places worked out through long chains of parents. Each benchmark builds its own
 * objects between two clearings of the shared world and is set beside a yardstick with less or
 * simpler work. The two methods of sleeper defined here supply the waiting routines.
 */
#include "benchmarks/compare.h"
#include "benchmarks/platform/ticker.h"
#include "platform/platform.h"

/// A whole frame of 10,000 components, among 20,000 that are idle or inactive, beside 10,000 bare virtual calls.
static void frameCallbacks(benchmark::State& state) {
    world().clear(true);
    std::vector<ticker*> all;
    for (int i = 0; i < 10000; ++i) {
        const auto o = world().create("o");
        all.push_back(o->add<ticker>().get());
        o->add<sleeper>();
        const auto inactive = world().create("i");
        inactive->setActive(false);
        inactive->add<ticker>();
    }
    // One frame runs untimed, so that whatever new components need at first is not measured.
    world().runFrame(0);
    compare(
            state, 2, [] { world().runFrame(0); },
            [&] {
                for (ticker* t : all) t->tick();
            });
    world().clear(true);
}

BENCHMARK(frameCallbacks)->UseManualTime();

/// Frames while 10,000 routines wait, beside the same frames without them.
static void waitingRoutines(benchmark::State& state) {
    world().clear(true);
    std::vector<ref<sleeper>> all;
    for (int i = 0; i < 10000; ++i) all.push_back(world().create("o")->add<sleeper>());
    const auto frames = [] {
        for (int i = 0; i < 100; ++i) world().runFrame(0.001f);
    };
    const auto wait = [&] {
        for (auto& s : all) s->waitLong();
    };
    wait();
    // Both sides run the same frames. Only the preparations differ: one sets the routines waiting,
    // the other stops them.
    compare(state, 1.1, frames, frames, wait, [&] {
        for (auto& s : all) stopRoutines(*s);
    });
    world().clear(true);
}

BENCHMARK(waitingRoutines)->UseManualTime();

void sleeper::waitLong() { run(longWait()); }

// A run of 100 frames of 0.001 s moves the time on by 0.1 s, so a million seconds outlast ten
// million runs and the wait does not end while it is timed.
routine sleeper::longWait() { co_await seconds(1e6); }

/// 10,000 transforms in 100 chains: moving their root and reading one chain, a hundred times, beside moving it once and
/// reading all.
static void movingTheRoot(benchmark::State& state) {
    world().clear(true);
    const auto root = world().create("root");
    std::vector<transform*> ends;
    for (int chain = 0; chain < 100; ++chain) {
        ref<sceneObject> o = root;
        for (int i = 0; i < 100; ++i) {
            o = world().create("o", o);
            o->transform.setLocalPosition({0, 0, 1});
        }
        ends.push_back(&o->transform);
    }
    float sum = 0;
    compare(
            state, 2,
            [&] {
                for (transform* end : ends) {
                    // A move before every read leaves nothing worked out earlier to be reused. If
                    // a move went down to all 10,000 transforms at once, this side would pay for
                    // that a hundred times and the yardstick once.
                    root->transform.move({0.01f, 0, 0});
                    sum += end->position().x;
                }
            },
            [&] {
                root->transform.move({0.01f, 0, 0});
                for (transform* end : ends) sum += end->position().x;
            });
    benchmark::DoNotOptimize(sum);
    world().clear(true);
}

BENCHMARK(movingTheRoot)->UseManualTime();
