#include "ai/graph/AiGraph.h"
#include "ai/support/loadBalancing/LB.h"

namespace PlixModules::PlixCognet {

using namespace PlixLoadBalancer;

void AiTask::Executing(float) {
    throw std::logic_error(simpleTypeName(*this) + " is a running task and does not say what it does in its turns");
}

/// A task that throws would do so each time: it ends, and the graph goes on.
void AiTask::executeLb(float deltaTime) {
    try {
        Executing(deltaTime);
    } catch (...) {
        AiGraph::logExceptionOnce(*this);
        StopExecuting();
    }
}

bool AiTask::StartExecutingInternal() {
    if (!StartExecuting()) return false;
    LB::Register(this, balancedCall::to<&AiTask::executeLb>(this), RunningTaskLbc());
    isExecuting = true;
    return true;
}

/// Who waits for the end is taken off the lists first, since he may start this task again at once.
void AiTask::StopExecuting() {
    isExecuting = false;
    LB::Unregister(this, balancedCall::to<&AiTask::executeLb>(this));
    const auto listeners = std::exchange(onStoppedExecuting, {});
    const auto next = std::exchange(continuation, {});
    listeners();
    next();
}

}
