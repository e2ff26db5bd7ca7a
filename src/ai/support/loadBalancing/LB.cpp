/*
 * Passes game time and real time to the manager, per frame or physics step, while this host is the
 * current one.
 */
#include "ai/support/loadBalancing/LB.h"

namespace PlixModules::PlixLoadBalancer {

void LoadBalancerSingleton::frame() {
    if (!isReplaced()) loadBalancerManager->Tick(frameTime(), realFrameTime());
}

void LoadBalancerFixedSingleton::step() {
    const gameClock& clock = gameTime();
    // At half speed a step of 0.02 is 0.04 real seconds; a stopped clock gives 0 instead of a
    // division by zero.
    if (!isReplaced()) loadBalancerManager->Tick(clock.fixedStep, clock.scale > 0 ? clock.fixedStep / clock.scale : 0);
}

}
