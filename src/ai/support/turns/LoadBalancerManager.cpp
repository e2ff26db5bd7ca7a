/*
 * Keeps two records in step: the list of balancers, one for each configuration in use, and for
 * each owner the callbacks with the balancer they are in. Register finds or makes the balancer and
 * notes the owner; Unregister undoes both. Tick passes time to the balancers in the order they
 * were made. Callbacks may register and unregister while it runs, so a balancer dropped then lives
 * on in `removed` until the round is over.
 */
#include "ai/support/turns/LoadBalancerManager.h"
#include "ai/support/turns/LoadBalancerManagerDebug.h"

namespace PlixModules::PlixLoadBalancer {

LoadBalancer* LoadBalancerManager::TryGetLoadBalancer(const LoadBalancerConfig& config) const {
    for (const auto& b : loadBalancersList) if (b->config() == config) return b.get();
    return nullptr;
}

void LoadBalancerManager::Register(const ref<entity>& owner, const balancedCall& action, int frequency, bool calculates, bool unscaled) {
    Register(owner, action, {LoadBalancerType::XtimesPerSecond, frequency, calculates, unscaled});
}
void LoadBalancerManager::Register(const ref<entity>& owner, const balancedCall& action, const LoadBalancerConfig& config) {
    if (!owner || !action) return;
    LoadBalancer* with = TryGetLoadBalancer(config);
    if (!with) with = loadBalancersList.emplace_back(config.GetLoadBalancer()).get();
    const bool comesAnew = with == balancerOf(owner, action);
    // Goes straight to the balancer, since `leave` could delete it once empty while `with` is
    // still needed. The callback then starts afresh at the end of the order.
    if (comesAnew) with->RemoveObject(action);
    with->AddObject(action);                   // refuses what it has for somebody else
    if (comesAnew) return;
    // Only after AddObject has succeeded, so that a throw leaves the old registration as it was.
    Unregister(owner, action);
    note(owner, {action, with});
}
void LoadBalancerManager::note(const ref<entity>& owner, const registration& r) {
    auto at = objectToActionsMap.find(owner);
    if (at == objectToActionsMap.end()) {
        // Must come before the insertion, as it takes entries out of the map and `at` is set anew
        // afterwards.
        forgetGoneOwners();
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

LoadBalancer* LoadBalancerManager::balancerOf(const ref<entity>& owner, const balancedCall& action) const {
    const auto at = objectToActionsMap.find(owner);
    if (at != objectToActionsMap.end()) for (const registration& r : at->second) if (r.action == action) return r.with;
    return nullptr;
}

bool LoadBalancerManager::Unregister(const ref<entity>& owner) {
    const auto at = objectToActionsMap.find(owner);
    if (at == objectToActionsMap.end()) return false;
    for (const registration& r : at->second) leave(r);
    putAway(at);
    return true;
}
bool LoadBalancerManager::Unregister(const ref<entity>& owner, const balancedCall& action) {
    const auto at = objectToActionsMap.find(owner);
    if (at == objectToActionsMap.end()) return false;
    auto& its = at->second;
    const auto r = std::find_if(its.begin(), its.end(), [&](const registration& one) { return one.action == action; });
    if (r == its.end()) return false;
    leave(*r);
    its.erase(r);
    if (its.empty()) putAway(at);
    return true;
}
void LoadBalancerManager::leave(const registration& r) {
    // Compares addresses only, because `with` may point to a deleted balancer: one that had
    // dropped this callback as gone, and was removed when its last other callback left.
    if (std::ranges::none_of(loadBalancersList, [&](const auto& b) { return b.get() == r.with; })) return;   // it went when nobody was left
    r.with->RemoveObject(r.action);
    RemoveLoadBalancerIfEmpty(*r.with);
}
void LoadBalancerManager::putAway(byOwner::iterator at) {
    // Emptied but not freed, so the next owner to take this node also gets the vector's memory.
    at->second.clear();
    objectToActionsDictsPool.push_back(objectToActionsMap.extract(at));
}
/// Who is destroyed without a word has lost his turns already; here his name goes, too.
void LoadBalancerManager::forgetGoneOwners() {
    if (objectToActionsMap.size() < mostOwners) return;
    for (auto at = objectToActionsMap.begin(); at != objectToActionsMap.end();) {
        // Taken beforehand, because putAway extracts the node at `at`; iterators to the other
        // nodes stay valid.
        const auto next = std::next(at);
        if (!at->first) {
            for (const registration& r : at->second) leave(r);
            putAway(at);
        }
        at = next;
    }
    // The limit grows with those still there, so a search is not repeated at each new owner: 300
    // left set it to 600, 100 left keep it at 256.
    mostOwners = std::max<std::size_t>(256, objectToActionsMap.size() * 2);
}
void LoadBalancerManager::RemoveLoadBalancerIfEmpty(const LoadBalancer& balancer) {
    // Both configuration constructors set this flag, so a balancer goes only if its configuration
    // had it cleared afterwards.
    if (balancer.config().dontRemoveWhenEmpty || balancer.ActionsCount()) return;
    const auto at = std::find_if(loadBalancersList.begin(), loadBalancersList.end(), [&](const auto& b) { return b.get() == &balancer; });
    if (at == loadBalancersList.end()) return;
    if (ticking) removed.push_back(std::move(*at));
    loadBalancersList.erase(at);
}

void LoadBalancerManager::Tick(float deltaTime, float unscaledDeltaTime) {
    ticking = true;
    // By index, since a callback may register under a new configuration and make the list grow;
    // that balancer still gets its Tick in this round.
    for (std::size_t i = 0; i < loadBalancersList.size(); ++i) {
        LoadBalancer& balancer = *loadBalancersList[i];
        const float passed = balancer.UseUnscaledDeltaTime() ? unscaledDeltaTime : deltaTime;
        if (passed > 0) balancer.Tick(passed);
    }
    ticking = false;
    removed.clear();
}

void LoadBalancerManager::EnableDebug(const shared<LoadBalancerManager>& self, const ref<sceneObject>& on, bool destroyWhenEmpty) {
    // Only the first call adds the component; later ones change nothing, even with another object.
    if (std::exchange(debugMode, true)) return;
    on->add<LoadBalancerManagerDebug>()->AssignLbm(self, destroyWhenEmpty);
}

}
