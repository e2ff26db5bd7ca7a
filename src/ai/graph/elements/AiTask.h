#pragma once
#include "ai/graph/elements/AiScorer.h"
#include "ai/support/loadBalancing/LoadBalancerConfig.h"

namespace PlixModules::PlixCognet {

using PlixLoadBalancer::LoadBalancerConfig;

/// Does something: at once, or over time as a running task. While one runs, its graph waits for it.
class AiTask : public AiGraphElement {
public:
    float lastScore = 0;
    std::vector<ref<AiScorer>> taskScorers;  ///< Its own; only some kinds ask them.
    LoadBalancerConfig defaultLbc;           ///< The turns of a running task.
    callbackList<> onStoppedExecuting;       ///< Once, when it stops next.

    virtual bool IsRunningTask() const { return false; }

    bool IsExecuting() const { return isExecuting; }

    void Exec(float deltaTime) { Execute(deltaTime); }

    float Score(float deltaTime) { return lastScore = combineScores(taskScorers, deltaTime); }

    bool StartExecutingInternal();  ///< False when it does not want to.
    void StopExecuting();           ///< Whoever waits goes on within this call.

    void setContinuation(delegate<> next) { continuation = next; }  ///< Called once, when it stops.

    elements ChildGraphElements() const override;
    void RemoveNulls() override;
    std::vector<const classInfo*> GetAssignableSubElementTypes() const override;
    void AssignSubSelement(ref<IAiGraphElement>) override;

protected:
    virtual void Execute(float deltaTime) = 0;

    virtual LoadBalancerConfig RunningTaskLbc() const { return defaultLbc; }

    virtual void Executing(float deltaTime);  ///< A turn of a running task.

    virtual bool StartExecuting() { return true; }

    virtual void OnDestroy() {
        if (isExecuting) StopExecuting();
    }

    void removedFromScene() override { OnDestroy(); }

    void removeFromLists(const ref<IAiGraphElement>&) override;

private:
    void executeLb(float deltaTime);
    bool isExecuting = false;
    delegate<> continuation;
};

/// Marks tasks that ask their own scorers.
class ITaskWithScorers {
public:
    virtual ~ITaskWithScorers() = 0;
};

}
