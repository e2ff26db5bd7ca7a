/*
 * Ties a job to its character's handler on each context update, queues it there when the graph
 * executes it, and ends it when its update throws or its context is gone.
 */
#include "ai/graph/AiGraph.h"
#include "ai/graph/tasks/taskBases.h"

namespace PlixModules::PlixCognet::Content::AI::Tasks {

using PlixLoadBalancer::balancedCall;

void AiJob::OnContextUpdated() {
    AiJobBase::OnContextUpdated();
    if (!context) return;
    const auto provider = GetComponentFromContext<IJobHandlerProvider>();
    jobHandler = provider ? provider->AiJobHandler() : nullptr;
    if (!jobHandler) return logError("AiJob requires IJobHandlerProvider context!", this);
    initializeTask(balancedCall::to<&AiJob::update>(this), ::delegate<>(this, &AiJob::handleStart),
            ::delegate<>(this, &AiJob::handleFinish), jobPriority, name.empty() ? simpleTypeName(*this) : name);
}

void AiJob::Execute(float) {
    if (!jobHandler) return;  // reported already
    // Copied at each run, so that a layer or priority changed since the last context update still
    // counts.
    if (layer != jobLayer) layer = jobLayer;
    priority = jobPriority;
    jobHandler->ScheduleTask(this, loadBalancingConfig);
}

void AiJob::update(float deltaTime) {
    if (!context) return abandonJob();
    try {
        OnJobUpdate(deltaTime);
    } catch (...) {
        AiGraph::logExceptionOnce(*this);
        FinishJob();
    }
}

void AiJob::abandonJob() {
    // Cleared before FinishTask, as otherwise OnJobFinish would run for a job whose body is gone.
    if (!CallOnJobFinishWhenNullContext()) onTaskFinish.clear();
    FinishTask();
}

void AiJob::OnDestroy() {
    AiJobBase::OnDestroy();
    abandonJob();
}

}
