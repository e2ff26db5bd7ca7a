/*
 * Finds or makes a balancer for a configuration, and notes for each owner which callbacks have
 * their turns where. Both sides are kept in step: Register adds to the balancer and then to the
 * owner's list, Unregister takes out of both, and a balancer may go with its last callback. Tick
 * passes the elapsed time on to the balancers, whose callbacks may register and unregister
 * meanwhile.
 */
#include "ai/support/loadBalancing/LoadBalancerManager.h"
#include "ai/support/loadBalancing/LoadBalancerManagerDebug.h"

namespace PlixModules::PlixLoadBalancer {

LoadBalancer* LoadBalancerManager::TryGetLoadBalancer(const LoadBalancerConfig& config) const {
    // The whole configuration is compared, so two that differ in the name alone have separate
    // balancers.
    for (const auto& b : loadBalancersList)
        if (b->config() == config) return b.get();
    return nullptr;
}

void LoadBalancerManager::Register(const ref<objectBase>& owner, const balancedCall& action, int tickFrequencyHz, bool calculateDeltaTime,
        bool useUnscaledDeltaTime) {
    Register(owner, action, {LoadBalancerType::XtimesPerSecond, tickFrequencyHz, calculateDeltaTime, useUnscaledDeltaTime});
}

void LoadBalancerManager::Register(const ref<objectBase>& owner, const balancedCall& action, const LoadBalancerConfig& config) {
    if (!owner || !action) return;
    LoadBalancer* balancer = TryGetLoadBalancer(config);
    if (!balancer) balancer = loadBalancersList.emplace_back(config.GetLoadBalancer()).get();
    const bool wasInBalancer = balancer == balancerOf(owner, action);
    // It joins the same balancer anew, at the end. removeFromBalancer would not do here, as it may
    // drop a balancer that this empties.
    if (wasInBalancer) balancer->RemoveObject(action);
    balancer->AddObject(action);  // throws if somebody else has registered it there
    if (wasInBalancer) return;
    // The old entry goes only after AddObject has succeeded, so that a throw leaves the former
    // turns in place. The new one is not in the map yet, so it cannot be taken for the old.
    Unregister(owner, action);
    addRegistration(owner, {action, balancer});
}

void LoadBalancerManager::addRegistration(const ref<objectBase>& owner, const registration& r) {
    auto at = objectToActionsMap.find(owner);
    if (at == objectToActionsMap.end()) {
        // Only an owner who is not in the map leads to this sweep. The balancer in r holds its
        // callback by now, so it is not empty and stays.
        removeDestroyedOwners();
        if (objectToActionsDictsPool.empty()) at = objectToActionsMap.try_emplace(owner).first;
        else {
            auto node = std::move(objectToActionsDictsPool.back());
            objectToActionsDictsPool.pop_back();
            node.key() = owner;
            at = objectToActionsMap.insert(std::move(node)).position;
        }
    }
    at->second.push_back(r);
}

LoadBalancer* LoadBalancerManager::balancerOf(const ref<objectBase>& owner, const balancedCall& action) const {
    const auto at = objectToActionsMap.find(owner);
    if (at != objectToActionsMap.end())
        for (const registration& r : at->second)
            if (r.action == action) return r.balancer;
    return nullptr;
}

bool LoadBalancerManager::Unregister(const ref<objectBase>& owner) {
    const auto at = objectToActionsMap.find(owner);
    if (at == objectToActionsMap.end()) return false;
    for (const registration& r : at->second) removeFromBalancer(r);
    removeOwner(at);
    return true;
}

bool LoadBalancerManager::Unregister(const ref<objectBase>& owner, const balancedCall& action) {
    const auto at = objectToActionsMap.find(owner);
    if (at == objectToActionsMap.end()) return false;
    auto& registrations = at->second;
    const auto r = std::find_if(registrations.begin(), registrations.end(), [&](const registration& one) { return one.action == action; });
    if (r == registrations.end()) return false;
    removeFromBalancer(*r);
    registrations.erase(r);
    if (registrations.empty()) removeOwner(at);
    return true;
}

// Balancers drop destroyed callbacks by themselves and may then go as empty while a registration
// still points to them. So the pointer is looked for in the list before it is followed.
void LoadBalancerManager::removeFromBalancer(const registration& r) {
    // an empty balancer may be gone
    if (std::ranges::none_of(loadBalancersList, [&](const auto& b) { return b.get() == r.balancer; })) return;
    r.balancer->RemoveObject(r.action);
    RemoveLoadBalancerIfEmpty(*r.balancer);
}

void LoadBalancerManager::removeOwner(ownerMap::iterator at) {
    // Clearing keeps the vector's memory for the next owner who takes the node from the pool.
    at->second.clear();
    objectToActionsDictsPool.push_back(objectToActionsMap.extract(at));
}

/// Who was destroyed without Unregister is called no more; here his entry goes, too.
void LoadBalancerManager::removeDestroyedOwners() {
    if (objectToActionsMap.size() < cleanupThreshold) return;
    for (auto at = objectToActionsMap.begin(); at != objectToActionsMap.end();) {
        // Taken beforehand, as removeOwner extracts the node and so invalidates at, but no other
        // iterator.
        const auto next = std::next(at);
        if (!at->first) {
            for (const registration& r : at->second) removeFromBalancer(r);
            removeOwner(at);
        }
        at = next;
    }
    // Doubling keeps the sweeps rare: with 300 owners left the next comes at 600, with 100 at 256.
    cleanupThreshold = std::max<std::size_t>(256, objectToActionsMap.size() * 2);
}

void LoadBalancerManager::RemoveLoadBalancerIfEmpty(const LoadBalancer& balancer) {
    if (balancer.config().dontRemoveWhenEmpty || balancer.ActionsCount()) return;
    const auto at = std::find_if(loadBalancersList.begin(), loadBalancersList.end(), [&](const auto& b) { return b.get() == &balancer; });
    if (at == loadBalancersList.end()) return;
    // A callback may have emptied the very balancer whose Tick is still running, so that one lives
    // on until the loop over the balancers is done.
    if (ticking) removedBalancers.push_back(std::move(*at));
    loadBalancersList.erase(at);
}

void LoadBalancerManager::Tick(float deltaTime, float unscaledDeltaTime) {
    ticking = true;
    for (std::size_t i = 0; i < loadBalancersList.size(); ++i) {
        LoadBalancer& balancer = *loadBalancersList[i];
        const float elapsed = balancer.UseUnscaledDeltaTime() ? unscaledDeltaTime : deltaTime;
        if (elapsed > 0) balancer.Tick(elapsed);
    }
    ticking = false;
    removedBalancers.clear();
}

void LoadBalancerManager::EnableDebug(const shared<LoadBalancerManager>& self, const ref<sceneObject>& host, bool destroyWhenEmpty) {
    // Only the first call adds a component.
    if (std::exchange(debugMode, true)) return;
    host->add<LoadBalancerManagerDebug>()->AssignLbm(self, destroyWhenEmpty);
}

}
