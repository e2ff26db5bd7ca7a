/*
 * Rebuilds in each frame a readable list of a manager's balancers and their living callbacks.
 * AssignLbm must come before the first frame, since it marks the component as made by code;
 * without that mark it sends EnableDebug to its object and destroys itself.
 */
#include "ai/support/loadBalancing/LoadBalancerManagerDebug.h"
#include "ai/support/loadBalancing/LoadBalancerManager.h"

namespace PlixModules::PlixLoadBalancer {

void LoadBalancerManagerDebug::AssignLbm(shared<LoadBalancerManager> manager, bool destroysWhenEmpty) {
    loadBalancerManager = std::move(manager);
    // Read through the member, as manager has been moved from.
    name = loadBalancerManager->Name();
    destroyWhenEmpty = destroysWhenEmpty;
    createdByCode = true;
}

static ActionObjectPair describe(const balancedCall& action) {
    auto* const owner = dynamic_cast<component*>(action.target().get());
    // A target that is no component gets no object name and an empty owner.
    return {action.qualifiedName() + (owner ? " - " + owner->object().name : ""), owner};
}

void LoadBalancerManagerDebug::frame() {
    if (!createdByCode) {
        object().send("EnableDebug");
        return world().destroy(this);
    }
    if (!loadBalancerManager) return;
    if (destroyWhenEmpty && !loadBalancerManager->LoadBalancersCount()) return world().destroy(this);
    loadBalancers.clear();
    for (const auto& balancer : loadBalancerManager->LoadBalancersDict()) {
        LoadBalancerDebug& entry = loadBalancers.emplace_back();
        entry.lbc = balancer->config().ToString();
        for (const auto& actionPair : balancer->Actions())
            if (actionPair.action) entry.actions.push_back(describe(actionPair.action));
    }
}

}
