#pragma once
#include "ai/support/loadBalancing/LoadBalancerConfig.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixLoadBalancer {

/// A component with turns in place of frames: as often as its configuration says, and only while it is switched on.
class LoadBalancedBehaviour : public component {
public:
    bool useFixedUpdateLoop = false;  ///< Its turns come with the steps of the physics.

    /// Read each time that it is switched on. The usual one gives a turn in each frame.
    virtual PlixLoadBalancer::LoadBalancerConfig LoadBalancerConfig() const { return {}; }

    bool UseFixedUpdateLoop() const { return useFixedUpdateLoop; }

    void UseFixedUpdateLoop(bool);  ///< Takes its turns along.
    void UnregisterAllLbMethods();  ///< All that are in its name, with either host.

protected:
    void switchedOn() override { RegisterUpdateLoop(); }

    void switchedOff() override { UnregisterUpdateLoop(); }

    virtual void LoadBalancedUpdate(float deltaTime) = 0;  ///< Its turn.

private:
    void RegisterUpdateLoop();
    void UnregisterUpdateLoop();
    bool registeredFixedUpdate = false, registered = false;
};

}
