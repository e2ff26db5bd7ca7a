/*
 * Shares out callbacks over ticks, in a circle. A configuration makes the balancer of its type;
 * each Tick first advances the balancer's clock, then works out how many turns are due and hands
 * them out through takeTurn and call. `actions` holds the order and `indexToTick` the next in
 * line, while `actionToApMap` finds a callback's pair. Pairs and map nodes go back to pools when a
 * callback leaves.
 */
#include "ai/support/turns/LoadBalancer.h"
#include "platform/platform.h"
#include "platform/scene/inside/turns.h"

namespace PlixModules::PlixLoadBalancer {

LoadBalancerConfig::LoadBalancerConfig(LoadBalancerType type, int x, bool calculates, bool unscaled, int y) : LoadBalancerConfig("", type, x, calculates, unscaled, y) {}
LoadBalancerConfig::LoadBalancerConfig(std::string called, LoadBalancerType type, int x, bool calculates, bool unscaled, int y)
    : name(std::move(called)), loadBalancerType(type), valueX(x), valueY(y), calculateDeltaTime(calculates), useUnscaledDeltaTime(unscaled), dontRemoveWhenEmpty(true) {}

std::string LoadBalancerConfig::ToString() const {
    // Indexed by the enumerator's value, so the order must follow the enum; a value beyond the
    // list is written as a number.
    static const char* const types[] = {"EveryXFrames", "PercentagePerFrame", "XtimesPerSecond", "FixedNumberPerFrame", "XtimesPerSecondWithYLimit"};
    const auto type = static_cast<std::size_t>(loadBalancerType);
    return name + " -" + (type < std::size(types) ? types[type] : std::to_string(type)) + " (x" + toText(valueX) + ") (y" + toText(valueY) + ")"
        + (calculateDeltaTime ? " -dt" : "") + (useUnscaledDeltaTime ? " -unscaled" : "") + (dontRemoveWhenEmpty ? " -dontRemoveEmpty" : "");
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

void LoadBalancer::AddObject(const balancedCall& action) {
    if (has(action)) throw std::invalid_argument(action.text() + " has its turns here already");
    // The pool, `actions` and the map all keep pointers into `pairs`, so that container must not
    // move its elements when it grows.
    if (actionPairPool.empty()) actionPairPool.push_back(&pairs.emplace_back());
    ActionPair* const pair = actionPairPool.back();
    actionPairPool.pop_back();
    *pair = {action, time, 0};
    actions.push_back(pair);
    if (spareNodes.empty()) { actionToApMap.emplace(action, pair); return; }
    auto node = std::move(spareNodes.back());
    spareNodes.pop_back();
    // A key may be changed only while its node is outside the map.
    node.key() = action;
    node.mapped() = pair;
    actionToApMap.insert(std::move(node));
}
void LoadBalancer::RemoveObject(const balancedCall& action) {
    auto node = actionToApMap.extract(action);
    if (!node) return;
    ActionPair* const pair = node.mapped();
    spareNodes.push_back(std::move(node));
    pair->action = {};
    actionPairPool.push_back(pair);
    const auto at = std::find(actions.begin(), actions.end(), pair);
    // With A, B, C, D and C next at index 2, removing A puts C at index 1, and the index follows
    // it.
    if (static_cast<std::size_t>(at - actions.begin()) < indexToTick) --indexToTick;   // nobody behind it misses his turn
    actions.erase(at);
}
void LoadBalancer::dropGone() {
    for (std::size_t i = 0; i < actions.size();) {
        const balancedCall its = actions[i]->action;
        // No step forward after a removal, since the next pair has slid into this place.
        // RemoveObject must still find a callback whose target is gone, or this loop would not
        // end.
        if (its) ++i;
        else RemoveObject(its);
    }
}

bool LoadBalancer::begin(float deltaTime) {
    // Without callbacks the clock stands still; a later one starts from the clock's value when it
    // joins.
    if (actions.empty()) return false;
    time += deltaTime;
    return true;
}
LoadBalancer::ActionPair* LoadBalancer::takeTurn() {
    // Tries each callback at most once, so it ends with null when none is ready. Those that still
    // await their start keep their place but lose this turn.
    for (std::size_t left = actions.size(); left && !actions.empty(); --left) {
        if (indexToTick >= actions.size()) indexToTick = 0;
        ActionPair* const pair = actions[indexToTick];
        if (!pair->action) { const balancedCall gone = pair->action; RemoveObject(gone); continue; }
        ++indexToTick;
        if (!pair->action.awaitsStart()) return pair;
    }
    return nullptr;
}
void LoadBalancer::call(ActionPair& pair) {
    const balancedCall its = pair.action;      // it may leave meanwhile, and another one take its place
    // The time since its own last call, or since it joined: called at 10 and again at 10.25, it
    // gets 0.25. Without the setting it gets -1.
    const float deltaTime = settings.calculateDeltaTime ? static_cast<float>(time - std::exchange(pair.callTime, time)) : -1;
    if (turnBegins) turnBegins(its.typeName());
    // One callback that throws must not cost the others their turns.
    try { its(deltaTime); } catch (...) { logException(its.target().get()); }
}
bool LoadBalancer::InvokeAction() {
    ActionPair* const next = takeTurn();
    if (next) call(*next);
    return next;
}

void EveryxFramesLoadBalancer::Tick(float deltaTime) {
    if (!begin(deltaTime)) return;
    dropGone();
    for (ActionPair* pair : Actions()) ++pair->callCount;
    // Rounded up by the loop: 10 callbacks with 2 skipped frames give 3.33, so 4 turns a frame.
    const float turns = 1.f / static_cast<float>(skippedFrames + 1) * static_cast<float>(ActionsCount());
    for (int k = 0; turns > static_cast<float>(k); ++k) {
        ActionPair* const next = takeTurn();
        if (!next) return;
        // Rounding up brings some round too early; they use up the turn without a call. A single
        // callback with 2 skipped frames has a turn each frame, but is called at every third.
        if (next->callCount <= skippedFrames) continue;
        next->callCount = 0;
        call(*next);
    }
}

void FixedNumberLoadBalancer::QuantityPerTick(int value) { quantityPerTick = clamp(value, 1, quantityPerTick + 1); }
void FixedNumberLoadBalancer::Tick(float deltaTime) {
    if (!begin(deltaTime)) return;
    for (int k = 0; k < quantityPerTick && InvokeAction(); ++k) {}
}

void PercentageLoadBalancer::PercentPerTick(float value) { percentPerTick = clamp(value, 1, 100); }
void PercentageLoadBalancer::Tick(float deltaTime) {
    if (!begin(deltaTime)) return;
    dropGone();
    // 25 percent of 10 is 2.5, so 3 turns. The count is read anew each time, because callbacks may
    // join or leave during a call.
    for (int k = 0; percentPerTick * static_cast<float>(ActionsCount()) * 0.01f > static_cast<float>(k) && InvokeAction(); ++k) {}
}

int TimeIntervalLoadBalancer::CalculateTickablesToUpdatePerPhase() const { return ActionsCount() * ticksPerInterval; }
int TimeIntervalWithLimitLoadBalancer::CalculateTickablesToUpdatePerPhase() const {
    // What exceeds the limit waits: 3 callbacks at 4 ticks make 12, but with a limit of 5 only 5
    // get a turn in this phase.
    return std::min(ticksPerPhaseLimit, TimeIntervalLoadBalancer::CalculateTickablesToUpdatePerPhase());
}
void TimeIntervalLoadBalancer::ResetPhase() {
    dropGone();
    waitingForNextPhase = false;
    tickablesToUpdatePerPhase = CalculateTickablesToUpdatePerPhase();
    framesPerPhase = 0;
    timeLapsedPerPhase -= intervalTime;        // what was too long counts for the next one
}
bool TimeIntervalLoadBalancer::callNext() {
    const bool called = InvokeAction();
    // The quota shrinks even when nobody could be called.
    waitingForNextPhase = --tickablesToUpdatePerPhase <= 0;
    return called && !waitingForNextPhase;
}
void TimeIntervalLoadBalancer::Tick(float deltaTime) {
    if (!begin(deltaTime)) return;
    // -1 marks that no phase has begun yet.
    if (tickablesToUpdatePerPhase == -1) ResetPhase();
    ++framesPerPhase;
    timeLapsedPerPhase += deltaTime;
    avgFrameTimePerPhase = timeLapsedPerPhase / static_cast<float>(framesPerPhase);
    const float remaining = intervalTime - timeLapsedPerPhase;
    if (!waitingForNextPhase) {
        // Quota left divided by frames left: 20 calls with 0.9 s to go at 0.1 s a frame are 2.2 a
        // frame, which the loop rounds up to 3.
        const float callsAFrame = static_cast<float>(tickablesToUpdatePerPhase) / (remaining / avgFrameTimePerPhase);
        if (callsAFrame >= 1) {
            for (int k = 1; callNext() && callsAFrame > static_cast<float>(k); ++k) {}
        } else {
            // Less than one call a frame: at 0.25 the turn comes once the counter has passed 4.
            if (1 / callsAFrame < static_cast<float>(framesToOneTick)) callNext(), framesToOneTick = 0;
            ++framesToOneTick;
            // Needed for a phase that began with a quota of 0, where callNext never runs.
            waitingForNextPhase = tickablesToUpdatePerPhase <= 0;
        }
    }
    // Ends a phase early when another average frame would not fit. At 0.95 of 1 s the next phase
    // starts at -0.05 and so lasts longer by that much.
    if (remaining < avgFrameTimePerPhase) ResetPhase();
}

}
