#pragma once
#include <memory>
#include <string>

namespace PlixModules::PlixLoadBalancer {

class LoadBalancer;

/// How callbacks share their turns.
enum class LoadBalancerType {
    EveryXFrames,              ///< X frames are skipped between two calls of one callback.
    PercentagePerFrame,        ///< X percent of the callbacks in each frame.
    XtimesPerSecond,           ///< Each callback X times a second.
    FixedNumberPerFrame,       ///< X calls in each frame, whoever's turn it is.
    XtimesPerSecondWithYLimit  ///< Each callback X times a second, all of them together at most Y times.
};

/// Callbacks that ask for equal turns share one balancer.
struct LoadBalancerConfig {
    std::string name;
    LoadBalancerType loadBalancerType = LoadBalancerType::EveryXFrames;
    int valueX = 0, valueY = 0;
    bool calculateDeltaTime = false;    ///< Whether a callback is told the time since its last turn; otherwise it gets -1.
    bool useUnscaledDeltaTime = false;  ///< Turns go on while the game's time stands still.
    bool dontRemoveWhenEmpty = false;   ///< An empty balancer stays, for whoever comes next.

    LoadBalancerConfig() = default;
    LoadBalancerConfig(LoadBalancerType, int valueX, bool calculateDeltaTime = false, bool useUnscaledDeltaTime = false, int valueY = 0);
    LoadBalancerConfig(std::string name, LoadBalancerType, int valueX, bool calculateDeltaTime = false, bool useUnscaledDeltaTime = false,
            int valueY = 0);
    bool operator==(const LoadBalancerConfig&) const = default;
    std::string ToString() const;
    std::unique_ptr<LoadBalancer> GetLoadBalancer() const;  ///< Throws when there is no such type.
};

}
