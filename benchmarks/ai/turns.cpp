#include "ai/support/loadBalancing/LB.h"
#include "benchmarks/compare.h"
#include "benchmarks/platform/ticker.h"
#include "platform/platform.h"

using namespace PlixModules::PlixLoadBalancer;

/// Ten thousand who have a turn in each frame, beside as many who have a frame of their own; or who have ten turns a second.
/// Both mostly wait for memory; how their callers lie there makes a third's difference.
static void turnsOfTenThousand(benchmark::State& state) {
    world().clear(true);
    const auto often = static_cast<int>(state.range(0));
    LoadBalancerManager manager("bench");
    std::vector<ref<sleeper>> callers;
    std::vector<ref<ticker>> tickers;
    for (int i = 0; i < 10000; ++i) callers.push_back(world().create("caller")->add<sleeper>());
    world().runFrame(0.02f);
    const LoadBalancerConfig config(often ? LoadBalancerType::XtimesPerSecond : LoadBalancerType::EveryXFrames, often);
    for (const auto& c : callers) manager.Register(c, balancedCall::to<&sleeper::turn>(&*c), config);
    for (int i = 0; i < 10000; ++i) tickers.push_back(world().create("ticker")->add<ticker>());
    for (int i = 0; i < 60; ++i) manager.Tick(0.02f, 0.02f), world().runFrame(0.02f);
    compare(
            state, 1.5, [&] { manager.Tick(0.02f, 0.02f); }, [] { world().runFrame(0.02f); });
    if (!callers.front()->turns) state.SkipWithError("nobody had a turn");
    world().clear(true);
}

BENCHMARK(turnsOfTenThousand)->Arg(0)->Arg(10)->UseManualTime()->Unit(benchmark::kMicrosecond);
