#pragma once
#include "platform/scene/component.h"

namespace PlixModules::PlixLoadBalancer {

class LoadBalancerManager;

struct ActionObjectPair {
    std::string info;      ///< "LodHandler.UpdateLod - statue"
    ref<component> owner;  ///< Whose operation it is; empty when that is no component.
};

struct LoadBalancerDebug {
    std::string lbc;  ///< The configuration as text.
    std::vector<ActionObjectPair> actions;
};

/// Shows who has turns with a host, for `dump` and debugging. Put on the host's object by hand, it asks the host for one.
class LoadBalancerManagerDebug : public component {
public:
    std::string name;
    bool destroyWhenEmpty = false;                 ///< Goes with the last balancer.
    std::vector<LoadBalancerDebug> loadBalancers;  ///< Made anew in each frame.

    void AssignLbm(shared<LoadBalancerManager> manager, bool destroysWhenEmpty);

private:
    void frame() override;
    shared<LoadBalancerManager> loadBalancerManager;
    bool createdByCode = false;
};

}
