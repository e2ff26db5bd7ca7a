#include "ai/support/tasks/LoadBalancedTask.h"
#include "ai/support/loadBalancing/LB.h"

namespace PlixModules::PlixLoadBalancer::Tasks {

ILoadBalancedTask::~ILoadBalancedTask() = default;
IDummyComponent::~IDummyComponent() = default;

void ILoadBalancedTask::initializeTask(const balancedCall& callback, const callbackList<>& onStart, const callbackList<>& onFinish,
        int taskPriority, const std::string& taskName) {
    action = callback;
    onTaskStart = onStart;
    onTaskFinish = onFinish;
    priority = taskPriority;
    SetName(taskName);
}

void ILoadBalancedTask::SetName(const std::string& taskName) {
    if (name.empty()) name = taskName.empty() ? action.qualifiedName() : taskName;
}

void ILoadBalancedTask::StartTask() { StartTask(LoadBalancerConfig(LoadBalancerType::FixedNumberPerFrame, 1)); }

void ILoadBalancedTask::StartTask(int frequency) { StartTask(LoadBalancerConfig(LoadBalancerType::XtimesPerSecond, frequency)); }

void ILoadBalancedTask::StartTask(const LoadBalancerConfig& config) {
    if (taskRunning) return;
    loadBalancerConfig = config;
    LB::Register(dynamic_cast<objectBase*>(this), action, config);
    taskRunning = true;
    onTaskStart();
}

void ILoadBalancedTask::FinishTask() {
    if (!taskRunning) return;
    LB::Unregister(dynamic_cast<objectBase*>(this));
    taskRunning = false;
    onTaskFinish();
    OnTaskFinishInternal(this);
}

LoadBalancedTaskWrapper::LoadBalancedTaskWrapper(int priority, const std::string& name)
    : task(balancedCall::to<&LoadBalancedTaskWrapper::TaskUpdate>(this), delegate<>(this, &LoadBalancedTaskWrapper::OnTaskStart),
            delegate<>(this, &LoadBalancedTaskWrapper::OnTaskFinish), priority, name) {}

void LoadBalancedTaskComponentBase::LoadBalancedTaskWrapper(int priority, const std::string& name) {
    using self = LoadBalancedTaskComponentBase;
    task = std::make_shared<LoadBalancedTask>(balancedCall::to<&self::TaskUpdate>(this), delegate<>(this, &self::OnTaskStart),
            delegate<>(this, &self::OnTaskFinish), priority, name);
}

}
