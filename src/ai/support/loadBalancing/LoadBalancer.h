#pragma once
#include "ai/support/loadBalancing/LoadBalancerConfig.h"
#include "ai/support/loadBalancing/balancedCall.h"
#include <algorithm>
#include <unordered_map>
#include <vector>

namespace PlixModules::PlixLoadBalancer {

/// Gives its callbacks their turns, one after the other. Who is new has none before his start, who is gone uses up none,
/// and what a callback throws costs nobody else his turn.
class LoadBalancer {
public:
    class ActionPair {
    public:
        balancedCall action;
        double callTime = 0;        ///< The balancer's time at its last turn.
        unsigned id = 0;            ///< Rises from one to the next.
        int lastCallTick : 31 = 0;  ///< Which of the balancer's ticks that was.
        bool isNew : 1 = true;      ///< It has had none yet; perhaps it has not even started.
    };

    explicit LoadBalancer(const LoadBalancerConfig&);
    virtual ~LoadBalancer();
    LoadBalancer(const LoadBalancer&) = delete;

    virtual void Tick(float deltaTime) = 0;
    virtual void AddObject(const balancedCall& action);  ///< Throws when it has it already.
    virtual void RemoveObject(const balancedCall& action);

    bool has(const balancedCall& action) const { return actionToApMap.contains(action); }

    bool UseUnscaledDeltaTime() const { return settings.useUnscaledDeltaTime; }

    bool CalculateDeltaTime() const { return settings.calculateDeltaTime; }

    const std::vector<ActionPair>& Actions() const { return actions; }  ///< In the order in which they came; some may have left just now.

    int ActionsCount() const { return static_cast<int>(actionToApMap.size()); }

    const LoadBalancerConfig& config() const { return settings; }

protected:
    bool beginTick(float deltaTime);  ///< False when there is nobody to call.
    /// Goes on by `count` of them and calls those whose last turn is more than `ticksBetween` ticks ago. False when nobody can be called.
    bool InvokeAction(int count = 1, int ticksBetween = -1);

private:
    using callMap = std::unordered_map<balancedCall, unsigned>;
    void removeGaps();
    const LoadBalancerConfig settings;
    std::size_t indexToTick = 0;
    double time = 0;
    int tick = 0;
    unsigned lastId = 0;
    std::vector<ActionPair> actions;                // ten thousand lie side by side, so that calling them costs little
    callMap actionToApMap;                          // their ids
    std::vector<callMap::node_type> spareMapNodes;  // of the map, so that coming and going takes no memory
    bool hasGaps = false;                           // where somebody has left
};

class EveryxFramesLoadBalancer : public LoadBalancer {
public:
    explicit EveryxFramesLoadBalancer(const LoadBalancerConfig& c) : LoadBalancer(c), skippedFrames(std::max(c.valueX, 0)) {}

    void Tick(float deltaTime) override;

    int SkippedFrames() const { return skippedFrames; }

private:
    int skippedFrames;
};

class FixedNumberLoadBalancer : public LoadBalancer {
public:
    explicit FixedNumberLoadBalancer(const LoadBalancerConfig& c) : LoadBalancer(c), quantityPerTick(c.valueX) {}

    void Tick(float deltaTime) override;

    int QuantityPerTick() const { return quantityPerTick; }

    void QuantityPerTick(int);  ///< At least 1, and at most one more than it was.

private:
    int quantityPerTick;
};

class PercentageLoadBalancer : public LoadBalancer {
public:
    explicit PercentageLoadBalancer(const LoadBalancerConfig& c) : LoadBalancer(c), percentPerTick(static_cast<float>(c.valueX)) {}

    void Tick(float deltaTime) override;

    float PercentPerTick() const { return percentPerTick; }

    void PercentPerTick(float);  ///< 1 to 100.

private:
    float percentPerTick;
};

/// Spreads the calls of each second evenly over the frames that it is likely to have. A new one is silent for its first second.
class TimeIntervalLoadBalancer : public LoadBalancer {
public:
    explicit TimeIntervalLoadBalancer(const LoadBalancerConfig& c) : LoadBalancer(c), ticksPerInterval(c.valueX) {}

    void Tick(float deltaTime) override;
    void ResetPhase();
    virtual int CalculateTickablesToUpdatePerPhase() const;

private:
    bool callNext();  // false when that was the last call of the phase
    int ticksPerInterval;
    float intervalTime = 1;  // seconds of a phase
    int framesPerPhase = 0;
    float timeLapsedPerPhase = 0, avgFrameTimePerPhase = 0.0166f;
    int tickablesToUpdatePerPhase = 0;  // calls that are still due
    int framesToOneTick = 0;            // frames since the last call, when there is less than one in each
    bool waitingForNextPhase = false;
};

class TimeIntervalWithLimitLoadBalancer : public TimeIntervalLoadBalancer {
public:
    explicit TimeIntervalWithLimitLoadBalancer(const LoadBalancerConfig& c) : TimeIntervalLoadBalancer(c), ticksPerPhaseLimit(c.valueY) {}

    int CalculateTickablesToUpdatePerPhase() const override;

private:
    int ticksPerPhaseLimit;
};

}
