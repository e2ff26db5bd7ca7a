/*
 * Makes balancers from configurations and shares out calls among the callbacks that a balancer
 * holds. Each Tick opens with beginTick, which closes gaps and moves the clock on, and then asks
 * InvokeAction for as many calls as its kind of balancer allows. InvokeAction goes round the list
 * from indexToTick, which outlasts the tick, so that the next call falls to whoever comes after
 * the last.
 */
#include "ai/support/loadBalancing/LoadBalancer.h"
#include "platform/scene/frameHooks.h"

namespace PlixModules::PlixLoadBalancer {

LoadBalancerConfig::LoadBalancerConfig(LoadBalancerType type, int x, bool withDeltaTime, bool unscaled, int y)
    : LoadBalancerConfig("", type, x, withDeltaTime, unscaled, y) {}

// A configuration built here keeps its balancer when empty, unlike a default one; the flag is
// compared too, so the two do not share a balancer.
LoadBalancerConfig::LoadBalancerConfig(std::string configName, LoadBalancerType type, int x, bool withDeltaTime, bool unscaled, int y)
    : name(std::move(configName)),
      loadBalancerType(type),
      valueX(x),
      valueY(y),
      calculateDeltaTime(withDeltaTime),
      useUnscaledDeltaTime(unscaled),
      dontRemoveWhenEmpty(true) {}

std::string LoadBalancerConfig::ToString() const {
    static const char* const types[] = {
            "EveryXFrames", "PercentagePerFrame", "XtimesPerSecond", "FixedNumberPerFrame", "XtimesPerSecondWithYLimit"};
    const auto type = static_cast<std::size_t>(loadBalancerType);
    return name + " -" + (type < std::size(types) ? types[type] : std::to_string(type)) + " (x" + toText(valueX) + ") (y" + toText(valueY)
            + ")" + (calculateDeltaTime ? " -dt" : "") + (useUnscaledDeltaTime ? " -unscaled" : "")
            + (dontRemoveWhenEmpty ? " -dontRemoveEmpty" : "");
}

std::unique_ptr<LoadBalancer> LoadBalancerConfig::GetLoadBalancer() const {
    switch (loadBalancerType) {
    case LoadBalancerType::EveryXFrames: return std::make_unique<EveryxFramesLoadBalancer>(*this);
    case LoadBalancerType::PercentagePerFrame: return std::make_unique<PercentageLoadBalancer>(*this);
    case LoadBalancerType::XtimesPerSecond: return std::make_unique<TimeIntervalLoadBalancer>(*this);
    case LoadBalancerType::FixedNumberPerFrame: return std::make_unique<FixedNumberLoadBalancer>(*this);
    case LoadBalancerType::XtimesPerSecondWithYLimit: return std::make_unique<TimeIntervalWithLimitLoadBalancer>(*this);
    }
    throw std::out_of_range("loadBalancerType");
}

LoadBalancer::LoadBalancer(const LoadBalancerConfig& c) : settings(c) {}

LoadBalancer::~LoadBalancer() = default;

// The time and tick of joining stand in for a last call, so the first elapsed time counts from
// here. Ids rise and places are added at the end, which keeps the list sorted for the search in
// RemoveObject.
void LoadBalancer::AddObject(const balancedCall& action) {
    if (has(action)) throw std::invalid_argument(action.qualifiedName() + " has its turns here already");
    ActionPair& pair = actions.emplace_back();
    pair.action = action;
    pair.callTime = time;
    pair.lastCallTick = tick;
    pair.id = ++lastId;
    if (spareMapNodes.empty()) {
        actionToApMap.emplace(action, pair.id);
        return;
    }
    auto node = std::move(spareMapNodes.back());
    spareMapNodes.pop_back();
    node.key() = action;
    node.mapped() = pair.id;
    actionToApMap.insert(std::move(node));
}

// Only blanks the place, since InvokeAction may be halfway through the list; removeGaps closes it
// at the next tick. A callback that is not here is ignored.
void LoadBalancer::RemoveObject(const balancedCall& action) {
    auto node = actionToApMap.extract(action);
    if (!node) return;
    std::ranges::lower_bound(actions, node.mapped(), {}, &ActionPair::id)->action = {};
    spareMapNodes.push_back(std::move(node));
    hasGaps = true;
}

/// Before anybody is called, so that who has left or is destroyed uses up no turn.
void LoadBalancer::removeGaps() {
    if (!std::exchange(hasGaps, false)) return;
    std::size_t keptCount = 0, nextIndex = 0;
    for (std::size_t i = 0; i < actions.size(); ++i) {
        // The place to go on from moves down by the gaps before it: with A, a gap, C and D and
        // indexToTick at 2, it becomes 1, and C is still next.
        if (i == indexToTick) nextIndex = keptCount;
        if (actions[i].action) {
            if (keptCount != i) actions[keptCount] = actions[i];
            ++keptCount;
        } else if (auto node = actionToApMap.extract(actions[i].action)) spareMapNodes.push_back(std::move(node));
    }
    indexToTick = indexToTick >= actions.size() ? 0 : nextIndex;
    actions.resize(keptCount);
}

bool LoadBalancer::beginTick(float deltaTime) {
    removeGaps();
    if (actions.empty()) return false;
    time += deltaTime;
    ++tick;
    return true;
}

/// Kept in one piece for speed: ten thousand calls go through it.
bool LoadBalancer::InvokeAction(int count, int ticksBetween) {
    std::size_t skippedCount = 0;  // in a row
    const bool passesDeltaTime = settings.calculateDeltaTime;
    while (count > 0) {
        // After a full round of gaps and callbacks that have not started, nobody can be called,
        // and the loop would not end.
        if (skippedCount >= actions.size()) return false;
        if (indexToTick >= actions.size()) indexToTick = 0;
        ActionPair& next = actions[indexToTick++];  // first: whatever it does, the others have their turns
        if (!next.action) {
            hasGaps = true, ++skippedCount;
            continue;
        }
        if (next.isNew && next.action.awaitsStart()) {
            ++skippedCount;
            continue;
        }
        skippedCount = 0;
        --count;
        // Who comes round too early still uses up the count. With ticksBetween at -1 nobody is too
        // early, even twice in one tick.
        if (tick - next.lastCallTick <= ticksBetween) continue;
        next.lastCallTick = tick;
        next.isNew = false;
        const float deltaTime = passesDeltaTime ? static_cast<float>(time - std::exchange(next.callTime, time)) : -1;
        const handle targetId = next.action.target().id;  // it may leave meanwhile, and another one take its place
        if (onProfilerSection) onProfilerSection(next.action.typeName());
        try {
            // The callback may register others and make the list grow, so next is not touched
            // after this.
            next.action.callUnchecked(deltaTime);
        } catch (...) { logException(resolve(targetId)); }
    }
    return true;
}

void EveryxFramesLoadBalancer::Tick(float deltaTime) {
    // Rounded up: 7 callbacks with 2 skipped frames make (7 + 2) / 3 = 3 places a tick. Three
    // ticks cover 9 places, so some come round early, and InvokeAction passes over those.
    if (beginTick(deltaTime)) InvokeAction((ActionsCount() + skippedFrames) / (skippedFrames + 1), skippedFrames);
}

void FixedNumberLoadBalancer::QuantityPerTick(int value) { quantityPerTick = clamp(value, 1, quantityPerTick + 1); }

void FixedNumberLoadBalancer::Tick(float deltaTime) {
    if (beginTick(deltaTime)) InvokeAction(quantityPerTick);
}

void PercentageLoadBalancer::PercentPerTick(float value) { percentPerTick = clamp(value, 1, 100); }

void PercentageLoadBalancer::Tick(float deltaTime) {
    if (!beginTick(deltaTime)) return;
    // Rounded up: 25 percent of 10 callbacks is 2.5, so k passes at 0, 1 and 2, which makes 3
    // calls.
    for (int k = 0; percentPerTick * static_cast<float>(ActionsCount()) * 0.01f > static_cast<float>(k) && InvokeAction(); ++k) {}
}

int TimeIntervalLoadBalancer::CalculateTickablesToUpdatePerPhase() const { return ActionsCount() * ticksPerInterval; }

int TimeIntervalWithLimitLoadBalancer::CalculateTickablesToUpdatePerPhase() const {
    return std::min(ticksPerPhaseLimit, TimeIntervalLoadBalancer::CalculateTickablesToUpdatePerPhase());
}

void TimeIntervalLoadBalancer::ResetPhase() {
    waitingForNextPhase = false;
    tickablesToUpdatePerPhase = CalculateTickablesToUpdatePerPhase();
    framesPerPhase = 0;
    timeLapsedPerPhase -= intervalTime;  // what was too long counts for the next one
}

bool TimeIntervalLoadBalancer::callNext() {
    const bool invoked = InvokeAction();
    waitingForNextPhase = --tickablesToUpdatePerPhase <= 0;
    return invoked && !waitingForNextPhase;
}

void TimeIntervalLoadBalancer::Tick(float deltaTime) {
    if (!beginTick(deltaTime)) return;
    if (tickablesToUpdatePerPhase == -1) ResetPhase();
    ++framesPerPhase;
    timeLapsedPerPhase += deltaTime;
    avgFrameTimePerPhase = timeLapsedPerPhase / static_cast<float>(framesPerPhase);
    const float remainingTime = intervalTime - timeLapsedPerPhase;
    if (!waitingForNextPhase) {
        // Calls still due, shared over the frames still expected. With 8 due and frames of 0.25 s,
        // a phase that starts at 0 gets 8 / 3, so 3 calls, then 5 / 2, again 3, then 2 / 1, the
        // last 2.
        const float callsPerFrame = static_cast<float>(tickablesToUpdatePerPhase) / (remainingTime / avgFrameTimePerPhase);
        if (callsPerFrame >= 1) {
            for (int k = 1; callNext() && callsPerFrame > static_cast<float>(k); ++k) {}
        } else {
            // At a quarter of a call per frame, one is made once the counter has passed 4. With
            // none due the quotient is infinite and nobody is called.
            if (1 / callsPerFrame < static_cast<float>(framesToOneTick)) callNext(), framesToOneTick = 0;
            ++framesToOneTick;
            waitingForNextPhase = tickablesToUpdatePerPhase <= 0;
        }
    }
    // A phase ends when less than an average frame is left of it. If that is early, ResetPhase
    // leaves a negative time, and the next phase runs longer.
    if (remainingTime < avgFrameTimePerPhase) ResetPhase();
}

}
