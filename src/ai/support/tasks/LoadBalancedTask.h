#pragma once
#include "ai/support/loadBalancing/LoadBalancerConfig.h"
#include "ai/support/loadBalancing/balancedCall.h"
#include "blocks/callbackList.h"

namespace PlixModules::PlixLoadBalancer::Tasks {

/// A job that has turns for as long as it runs. A `TaskHandler` decides which of somebody's jobs may run. Whoever derives
/// from it is an `objectBase` as well, and calls `initializeTask` before its first start.
class ILoadBalancedTask {
public:
    std::string name;  ///< By which a handler finds it.
    virtual ~ILoadBalancedTask() = 0;

    virtual bool IsRunning() const { return taskRunning; }

    virtual const balancedCall& Action() const { return action; }

    virtual const std::string& Name() const { return name; }

    virtual int Priority() const { return priority; }

    virtual callbackList<>& OnTaskStart() { return onTaskStart; }

    virtual callbackList<>& OnTaskFinish() { return onTaskFinish; }

    virtual LoadBalancerConfig BalancerConfig() const { return loadBalancerConfig; }  ///< Of its last start.

    virtual const std::string& Layer() const { return layer; }  ///< A handler runs one task of a layer at a time; empty: it is in none.

    virtual void Layer(const std::string& value) { layer = value; }

    virtual void StartTask();                           ///< All tasks that start like this take turns, one in each frame.
    virtual void StartTask(const LoadBalancerConfig&);  ///< Does nothing while it runs, as the others.
    virtual void StartTask(int frequency);              ///< So many turns in a second.
    virtual void FinishTask();                          ///< Harmless when it does not run.
    void SetName(const std::string& taskName);          ///< Only of one that has none. An empty name is made up from its operation.

    /// The handler's own notice, after all others have been told.
    ::delegate<ref<ILoadBalancedTask>> OnTaskFinishInternal;

protected:
    void initializeTask(const balancedCall& callback, const callbackList<>& onStart, const callbackList<>& onFinish, int taskPriority,
            const std::string& taskName);
    std::string layer;
    callbackList<> onTaskStart, onTaskFinish;
    int priority = 0;
    balancedCall action;
    bool taskRunning = false;
    LoadBalancerConfig loadBalancerConfig;
};

/// A task made of calls.
class LoadBalancedTask : public objectBase, public ILoadBalancedTask {
public:
    LoadBalancedTask() = default;

    LoadBalancedTask(const balancedCall& callback, const callbackList<>& onStart = {}, const callbackList<>& onFinish = {},
            int taskPriority = 0, const std::string& taskName = "") {
        initializeTask(callback, onStart, onFinish, taskPriority, taskName);
    }

    const classInfo& type() const override { return classOf<LoadBalancedTask>(); }

    std::string label() const override { return name; }
};

/// A task whose work is an operation of its own.
class LoadBalancedTaskBase : public LoadBalancedTask {
public:
    LoadBalancedTaskBase(const callbackList<>& onStart, const callbackList<>& onFinish, int taskPriority, const std::string& taskName) {
        initializeTask(balancedCall::to<&LoadBalancedTaskBase::Task>(this), onStart, onFinish, taskPriority, taskName);
    }

    virtual void Task(float deltaTime) = 0;
};

/// Whoever derives from it has a task, and hears what becomes of it.
class LoadBalancedTaskWrapper : public objectBase {
public:
    LoadBalancedTaskWrapper(int priority, const std::string& name);

    LoadBalancedTask& Task() { return task; }

    static ref<ILoadBalancedTask> ToILoadBalancedTask(LoadBalancedTaskWrapper& wrapper) { return &wrapper.task; }

    const classInfo& type() const override { return classOf<LoadBalancedTaskWrapper>(); }

    std::string label() const override { return task.Name(); }

protected:
    virtual void TaskUpdate(float deltaTime) = 0;
    virtual void OnTaskStart() = 0;
    virtual void OnTaskFinish() = 0;

private:
    LoadBalancedTask task;
};

/// The same for components.
class LoadBalancedTaskComponentBase : public component {
public:
    void LoadBalancedTaskWrapper(int priority, const std::string& name);  ///< Makes its task.

    const shared<LoadBalancedTask>& Task() const { return task; }

    static ref<ILoadBalancedTask> ToILoadBalancedTask(const LoadBalancedTaskComponentBase& wrapper) { return wrapper.task.get(); }

protected:
    virtual void TaskUpdate(float deltaTime) = 0;
    virtual void OnTaskStart() = 0;
    virtual void OnTaskFinish() = 0;

private:
    shared<LoadBalancedTask> task;
};

/// Its task ends with it.
class LoadBalancedTaskComponent : public LoadBalancedTaskComponentBase {
protected:
    void removedFromScene() override {
        if (Task()) Task()->FinishTask();
    }
};

/// Marks components that do nothing.
class IDummyComponent {
public:
    virtual ~IDummyComponent() = 0;
};

class DummyComponent : public component, public IDummyComponent {};

}
