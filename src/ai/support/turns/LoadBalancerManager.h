#pragma once
#include "ai/support/turns/LoadBalancer.h"

namespace PlixModules::PlixLoadBalancer {

/// Who has his turns with whom: the balancers by configuration, the callbacks by owner.
class LoadBalancerManager {
public:
    explicit LoadBalancerManager(std::string called) : name(std::move(called)) {}

    /// A callback that its owner has registered already moves to the new configuration. Throws, and changes nothing, when
    /// it has its turns there for another owner.
    void Register(const ref<entity>& owner, const balancedCall& action, const LoadBalancerConfig&);
    void Register(const ref<entity>& owner, const balancedCall& action, int tickFrequencyHz, bool calculateDeltaTime, bool useUnscaledDeltaTime);
    bool Unregister(const ref<entity>& owner);                         ///< All of the owner's. False: there was none.
    bool Unregister(const ref<entity>& owner, const balancedCall& action);
    /// Balancers whose time stands still have no turns, so that none is made up for afterwards.
    void Tick(float deltaTime, float unscaledDeltaTime);

    void EnableDebug(const shared<LoadBalancerManager>& self, const ref<sceneObject>& on, bool destroyWhenEmpty);
    const std::string& Name() const { return name; }
    int LoadBalancersCount() const { return static_cast<int>(loadBalancersList.size()); }
    const std::vector<std::unique_ptr<LoadBalancer>>& LoadBalancersDict() const { return loadBalancersList; }  ///< As they were made.
    LoadBalancer* TryGetLoadBalancer(const LoadBalancerConfig&) const; ///< Null when there is none.

private:
    struct registration { balancedCall action; LoadBalancer* with; };
    using byOwner = std::unordered_map<ref<entity>, std::vector<registration>>;
    LoadBalancer* balancerOf(const ref<entity>& owner, const balancedCall& action) const;
    void note(const ref<entity>& owner, const registration&);
    void leave(const registration&);
    void RemoveLoadBalancerIfEmpty(const LoadBalancer&);
    void putAway(byOwner::iterator);
    void forgetGoneOwners();

    const std::string name;
    std::vector<byOwner::node_type> objectToActionsDictsPool;          // coming and going takes no memory
    byOwner objectToActionsMap;
    std::vector<std::unique_ptr<LoadBalancer>> loadBalancersList;
    std::vector<std::unique_ptr<LoadBalancer>> removed;                // one of them may be at work
    std::size_t mostOwners = 256;              // with more than that, those that are gone are looked for
    bool debugMode = false, ticking = false;
};

}
