/*
 * Passes elapsed time to the manager each frame or physics step; a step of 0.01 at scale 0.5
 * counts as 0.02 unscaled.
 */
#include "ai/support/turns/LB.h"

namespace PlixModules::PlixLoadBalancer {

void LoadBalancerSingleton::frame() { if (!rests()) loadBalancerManager->Tick(frameTime(), realFrameTime()); }
void LoadBalancerFixedSingleton::step() {
    const gameClock& clock = gameTime();
    if (!rests()) loadBalancerManager->Tick(clock.fixedStep, clock.scale > 0 ? clock.fixedStep / clock.scale : 0);
}

}
