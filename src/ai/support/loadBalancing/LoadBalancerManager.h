#pragma once
#include "ai/support/loadBalancing/LoadBalancer.h"

namespace PlixModules::PlixLoadBalancer {

/// Who has his turns with whom: the balancers by configuration, the callbacks by owner.
class LoadBalancerManager {
public:
    explicit LoadBalancerManager(std::string managerName) : name(std::move(managerName)) {}

    /// A callback that its owner has registered already moves to the new configuration. Throws, and changes nothing, when
    /// it has its turns there for another owner.
    void Register(const ref<objectBase>& owner, const balancedCall& action, const LoadBalancerConfig&);
    void Register(const ref<objectBase>& owner, const balancedCall& action, int tickFrequencyHz, bool calculateDeltaTime,
            bool useUnscaledDeltaTime);
    bool Unregister(const ref<objectBase>& owner);  ///< All of the owner's. False: there was none.
    bool Unregister(const ref<objectBase>& owner, const balancedCall& action);
    /// Balancers whose time stands still have no turns, so that none is made up for afterwards.
    void Tick(float deltaTime, float unscaledDeltaTime);

    void EnableDebug(const shared<LoadBalancerManager>& self, const ref<sceneObject>& host, bool destroyWhenEmpty);

    const std::string& Name() const { return name; }

    int LoadBalancersCount() const { return static_cast<int>(loadBalancersList.size()); }

    const std::vector<std::unique_ptr<LoadBalancer>>& LoadBalancersDict() const { return loadBalancersList; }  ///< The oldest first.

    LoadBalancer* TryGetLoadBalancer(const LoadBalancerConfig&) const;  ///< Null when there is none.

private:
    struct registration {
        balancedCall action;
        LoadBalancer* balancer;
    };

    using ownerMap = std::unordered_map<ref<objectBase>, std::vector<registration>>;
    LoadBalancer* balancerOf(const ref<objectBase>& owner, const balancedCall& action) const;
    void addRegistration(const ref<objectBase>& owner, const registration&);
    void removeFromBalancer(const registration&);
    void RemoveLoadBalancerIfEmpty(const LoadBalancer&);
    void removeOwner(ownerMap::iterator);
    void removeDestroyedOwners();

    const std::string name;
    std::vector<ownerMap::node_type> objectToActionsDictsPool;  // coming and going takes no memory
    ownerMap objectToActionsMap;
    std::vector<std::unique_ptr<LoadBalancer>> loadBalancersList;
    std::vector<std::unique_ptr<LoadBalancer>> removedBalancers;  // one of them may be at work
    std::size_t cleanupThreshold = 256;                           // with more than that, those that are gone are looked for
    bool debugMode = false, ticking = false;
};

}
