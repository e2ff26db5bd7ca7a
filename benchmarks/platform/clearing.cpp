#include "benchmarks/beside.h"
#include "platform/animation/clipPlayer.h"
#include "platform/platform.h"

/// The end of a scene with 20,000 things of a kind, beside that of one with 10,000: the cost of each must not rise with
/// their number.
template <class T> static void clearing(benchmark::State& state) {
    world().clear(true);
    const auto fill = [](int count) { for (int i = 0; i < count; ++i) world().create("o")->add<T>(); };
    const auto clear = [] { world().clear(true); };
    fill(20000);
    beside(state, 2.5, clear, clear, [&] { fill(20000); }, [&] { fill(10000); });
    world().clear(true);
}
BENCHMARK(clearing<clipPlayer>)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// The same with things that hang below one object, which is destroyed.
static void destroyingAFamily(benchmark::State& state) {
    world().clear(true);
    ref<sceneObject> top;
    const auto fill = [&](int count) {
        top = world().create("top");
        for (int i = 0; i < count; ++i) world().create("o", top);
    };
    const auto destroy = [&] { world().destroyNow(top); };
    const auto tidy = [&](int next) { world().oneFrame(0.02f), fill(next); };
    fill(20000);
    beside(state, 2.5, destroy, destroy, [&] { tidy(20000); }, [&] { tidy(10000); });
    world().clear(true);
}
BENCHMARK(destroyingAFamily)->UseManualTime()->Unit(benchmark::kMicrosecond);
