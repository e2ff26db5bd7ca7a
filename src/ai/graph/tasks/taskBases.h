#pragma once
#include "ai/graph/scorers/scorerBases.h"
#include "ai/support/tasks/TaskHandler.h"

namespace PlixModules::PlixCognet::Content::AI::Tasks {

using DataProviders::BoolProvider, DataProviders::CurveProvider, DataProviders::FloatProvider, DataProviders::StringProvider,
        DataProviders::Vector3ListProvider;
using DataProviders::Vector3Provider, DataProviders::valueOrDefault;

/// Knows the parts of whom the graph thinks for.
class AiAgentBaseTask : public AiTask, protected agentComponents {
protected:
    void OnContextUpdated() override { findComponents(context); }
};

template <class T>
class AiAgentBaseTaskParams : public AiTaskParams<T>, protected agentComponents {
protected:
    void OnContextUpdated() override { findComponents(this->context); }
};

/// A task that a `TaskHandler` can run beside the graph.
class AiJobBase : public AiTask, public PlixLoadBalancer::Tasks::ILoadBalancedTask, protected agentComponents {
public:
    /// The job's own; without one, its class.
    const std::string& Name() const override { return name.empty() ? AiGraphElement::Name() : name; }

    void Name(const std::string& value) override { AiGraphElement::Name(value); }

protected:
    void OnContextUpdated() override { findComponents(context); }
};

/// Something that takes a while and that the graph need not wait for. Its character's handler decides whether it may run;
/// while it does, winning again changes nothing.
class AiJob : public AiJobBase {
public:
    LoadBalancerConfig loadBalancingConfig;  ///< Its turns.
    int jobPriority = 0;
    std::string jobLayer;  ///< Of one layer only one runs.

    virtual bool CallOnJobFinishWhenNullContext() const { return false; }  ///< Also when his body or the job itself is gone.

    void FinishJob() { FinishTask(); }

protected:
    virtual void OnJobStart() = 0;
    virtual void OnJobUpdate(float deltaTime) = 0;
    virtual void OnJobFinish() = 0;
    void OnContextUpdated() override;
    void Execute(float deltaTime) override;
    void OnDestroy() override;
    ref<TaskHandler> jobHandler;

private:
    void update(float deltaTime);

    void handleStart() { OnJobStart(); }

    void handleFinish() { OnJobFinish(); }

    void abandonJob();
};

}
