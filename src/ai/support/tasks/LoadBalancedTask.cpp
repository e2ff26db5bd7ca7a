#include "ai/support/tasks/LoadBalancedTask.h"
#include "ai/support/turns/LB.h"

namespace PlixModules::PlixLoadBalancer::Tasks {

ILoadBalancedTask::~ILoadBalancedTask() = default;
IDummyComponent::~IDummyComponent() = default;

void ILoadBalancedTask::define(const balancedCall& act, const calls<>& onStart, const calls<>& onFinish, int itsPriority, const std::string& called) {
    action = act;
    onTaskStart = onStart;
    onTaskFinish = onFinish;
    priority = itsPriority;
    SetName(called);
}
void ILoadBalancedTask::SetName(const std::string& called) { if (name.empty()) name = called.empty() ? action.text() : called; }

void ILoadBalancedTask::StartTask() { StartTask(LoadBalancerConfig(LoadBalancerType::FixedNumberPerFrame, 1)); }
void ILoadBalancedTask::StartTask(int frequency) { StartTask(LoadBalancerConfig(LoadBalancerType::XtimesPerSecond, frequency)); }
void ILoadBalancedTask::StartTask(const LoadBalancerConfig& config) {
    if (taskRunning) return;
    loadBalancerConfig = config;
    LB::Register(dynamic_cast<entity*>(this), action, config);
    taskRunning = true;
    onTaskStart();
}
void ILoadBalancedTask::FinishTask() {
    if (!taskRunning) return;
    LB::Unregister(dynamic_cast<entity*>(this));
    taskRunning = false;
    onTaskFinish();
    OnTaskFinishInternal(this);
}

LoadBalancedTaskWrapper::LoadBalancedTaskWrapper(int priority, const std::string& name)
    : task(balancedCall::to<&LoadBalancedTaskWrapper::TaskUpdate>(this), action<>(this, &LoadBalancedTaskWrapper::OnTaskStart),
        action<>(this, &LoadBalancedTaskWrapper::OnTaskFinish), priority, name) {}
void LoadBalancedTaskComponentBase::LoadBalancedTaskWrapper(int priority, const std::string& name) {
    using base = LoadBalancedTaskComponentBase;
    task = std::make_shared<LoadBalancedTask>(balancedCall::to<&base::TaskUpdate>(this), action<>(this, &base::OnTaskStart), action<>(this, &base::OnTaskFinish), priority, name);
}

}
