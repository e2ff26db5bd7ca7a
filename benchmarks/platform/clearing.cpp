#include "benchmarks/compare.h"
#include "platform/animation/clipPlayer.h"
#include "platform/platform.h"

/// The end of a scene with 4,000 things of a kind, beside that of one with 2,000: the cost of each must not rise with their
/// number. A cache holds either.
template <class T>
static void clearing(benchmark::State& state) {
    world().clear(true);
    const auto fill = [](int count) {
        for (int i = 0; i < count; ++i) world().create("o")->add<T>();
    };
    const auto clear = [] { world().clear(true); };
    fill(4000);
    compare(
            state, 3, clear, clear, [&] { fill(4000); }, [&] { fill(2000); });
    world().clear(true);
}

BENCHMARK(clearing<clipPlayer>)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// 20,000 things that hang below one object, which is destroyed, beside twenty families of 1,000 each.
static void destroyingAFamily(benchmark::State& state) {
    world().clear(true);
    std::vector<ref<sceneObject>> tops;
    const auto fill = [&](int families) {
        tops.clear();
        for (int f = 0; f < families; ++f) {
            tops.push_back(world().create("top"));
            for (int i = 0; i < 20000 / families; ++i) world().create("o", tops.back());
        }
    };
    const auto destroy = [&] {
        for (const auto& top : tops) world().destroyNow(top);
    };
    const auto tidy = [&](int families) { world().runFrame(0.02f), fill(families); };
    fill(1);
    compare(
            state, 1.2, destroy, destroy, [&] { tidy(1); }, [&] { tidy(20); });
    world().clear(true);
}

BENCHMARK(destroyingAFamily)->UseManualTime()->Unit(benchmark::kMicrosecond);
