/*
 * Gives a component its turns with one of two hosts, LB or LBF, as useFixedUpdateLoop says when it
 * registers. The choice is remembered, so that leaving goes to the host that was joined even if
 * the public field has changed since.
 */
#include "ai/support/loadBalancing/LoadBalancedBehaviour.h"
#include "ai/support/loadBalancing/LB.h"

namespace PlixModules::PlixLoadBalancer {

void LoadBalancedBehaviour::RegisterUpdateLoop() {
    const auto callback = balancedCall::to<&LoadBalancedBehaviour::LoadBalancedUpdate>(this);
    registeredFixedUpdate = useFixedUpdateLoop;
    registered = true;
    if (useFixedUpdateLoop) LBF::Register(this, callback, LoadBalancerConfig());
    else LB::Register(this, callback, LoadBalancerConfig());
}

void LoadBalancedBehaviour::UnregisterUpdateLoop() {
    const auto callback = balancedCall::to<&LoadBalancedBehaviour::LoadBalancedUpdate>(this);
    registered = false;
    if (registeredFixedUpdate) LBF::Unregister(this, callback);
    else LB::Unregister(this, callback);
}

void LoadBalancedBehaviour::UseFixedUpdateLoop(bool value) {
    // The new value is stored even while unregistered and then counts at the next registration.
    if (std::exchange(useFixedUpdateLoop, value) == value || !registered) return;
    UnregisterUpdateLoop();
    RegisterUpdateLoop();
}

void LoadBalancedBehaviour::UnregisterAllLbMethods() {
    LB::Unregister(this);
    LBF::Unregister(this);
    registered = false;
}

}
